#include "display/image.h"

#include "display/canvas.h"
#include "display/dib.h"
#include "geometry/vertices.h"
#include "platform/gdi.h"

void DispPlace::GetCorners(CGePoint (&corners)[4]) const {
    CGeRect(at.x, at.y, at.x + width, at.y + height).GetCorners(corners);
    if (angle != 0)
        for (CGePoint& corner : corners) GeRotatePoint(at, corner, angle);
}

CGeRect DispPlace::GetExtents() const {
    CGePoint corners[4];
    GetCorners(corners);
    CGeRect box(corners[0], corners[0]);
    for (const CGePoint& corner : corners) box.AddPoint(corner);
    return box;
}

void CDispImage::DrawPicture(const CDispCanvas& canvas) const {
    if (!picture) return;
    const HDC dc = canvas.dc;
    const int saved = place.angle != 0 ? SaveDC(dc) : 0;
    if (saved) {
        POINT outline[4];
        std::transform(corners, corners + 4, outline, [&](const CGePoint& corner) { return canvas.ToPixel(corner); });
        const HGDIOBJ region = CreatePolygonRgn(outline, 4, ALTERNATE);
        ExtSelectClipRgn(dc, region, RGN_AND);
        DeleteObject(region);
    }
    const CGeRect box = place.GetExtents();
    const auto to_pixels = [&](double size) {
        return static_cast<uint32_t>(std::min(size / canvas.GetUnitsPerPixel() + 0.5, 1e9));
    };
    const POINT corner = canvas.ToPixel(box.GetLowerLeft());
    CKwDibDrawReq request;
    request.dc = dc;
    request.x = corner.x;
    request.y = corner.y;
    request.width = to_pixels(box.GetWidth());
    request.height = to_pixels(box.GetHeight());
    request.clip = true;
    request.clip_box = canvas.request.pixels;
    // Without a size the picture would be drawn at its own.
    if (request.width && request.height) picture->Draw(request);
    if (saved) RestoreDC(dc, saved);
}

void CDispImage::Draw(const CDispCanvas& canvas) const {
    const DispPass pass = canvas.pass;
    // Pixels can't be turned with the view.
    if (!canvas.request.inside_viewport || canvas.request.rotation == 0) {
        if (pass == DispPass::Normal || pass == DispPass::Highlight) DrawPicture(canvas);
        if (pass == DispPass::Normal || pass == DispPass::DrawAll) return;
    }
    canvas.DrawPolyline(corners, 4, true);
    canvas.DrawGrid(place, 16);
}

bool CDispImage::HitRect(const CGeRect& box, const CDispTransform&) const {
    for (int i = 0; i < 4; ++i)
        if (GeSegmentCrossesRect({corners[i], corners[(i + 1) % 4]}, box)) return true;
    return false;
}

bool CDispImage::InsideRegion(const CGeVertexList& polygon) const {
    return std::all_of(corners, corners + 4, [&](const CGePoint& corner) { return polygon.ClassifyPoint(corner); });
}

bool CDispImage::HitPoint(const CGePoint& point) const {
    CGeVertexList outline;
    outline.SetPoints(corners, 4, true);
    return outline.ClassifyPoint(point);
}
