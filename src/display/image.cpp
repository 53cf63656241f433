#include "display/image.h"

#include "display/dib.h"
#include "display/list.h"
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

void CDispImage::DrawPicture(HDC dc, const CDispList& list) const {
    if (!picture) return;
    const int saved = place.angle != 0 ? SaveDC(dc) : 0;
    if (saved) {
        POINT outline[4];
        std::transform(corners, corners + 4, outline, [&](const CGePoint& corner) { return list.ToPixel(corner); });
        const HGDIOBJ region = CreatePolygonRgn(outline, 4, ALTERNATE);
        ExtSelectClipRgn(dc, region, RGN_AND);
        DeleteObject(region);
    }
    const CGeRect box = place.GetExtents();
    const auto to_pixels = [&](double size) {
        return static_cast<uint32_t>(std::min(size / list.GetUnitsPerPixel() + 0.5, 1e9));
    };
    const POINT corner = list.ToPixel(box.GetLowerLeft());
    CKwDibDrawReq request;
    request.dc = dc;
    request.x = corner.x;
    request.y = corner.y;
    request.width = to_pixels(box.GetWidth());
    request.height = to_pixels(box.GetHeight());
    request.clip = true;
    request.clip_box = list.GetPixelRect();
    // Without a size the picture would be drawn at its own.
    if (request.width && request.height) picture->Draw(request);
    if (saved) RestoreDC(dc, saved);
}

void CDispImage::Draw(HDC dc, CDispList& list) {
    const DispPass pass = list.GetPass();
    // Pixels can't be turned with the view.
    if (!list.IsInsideViewport() || list.GetTransform().GetRotation() == 0) {
        if (pass == DispPass::Normal || pass == DispPass::Highlight) DrawPicture(dc, list);
        if (pass == DispPass::Normal || pass == DispPass::DrawAll) return;
    }
    list.DrawPolyline(dc, corners, 4, true);
    list.DrawGrid(dc, place, 16);
}

bool CDispImage::HitRect(const CGeRect& box, const CDispList&) const {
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
