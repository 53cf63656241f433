/*
 * Places a raster picture on the paper and draws it, upright by plain scaling or turned by
 * stepping through its pixels. The placement yields four corners, which serve the outline, the hit
 * tests and the area to be painted. Without pixels the picture is skipped, while highlighting and
 * dragging still show the outline.
 */
#include "display/image.h"

#include "display/canvas.h"
#include "display/dib.h"
#include "geometry/vertices.h"
#include "platform/graphics/region.h"

void DispPlace::GetCorners(CGePoint (&corners)[4]) const {
    CGeRect(at.x, at.y, at.x + width, at.y + height).GetCorners(corners);
    if (angle != 0)
        for (CGePoint& corner : corners) GeRotatePoint(at, corner, angle);
}

// A 4 by 2 picture at the origin, given a quarter turn counter-clockwise, gets a box from (-2, 0)
// to (0, 4).
CGeRect DispPlace::GetExtents() const {
    CGePoint corners[4];
    GetCorners(corners);
    CGeRect box(corners[0], corners[0]);
    for (const CGePoint& corner : corners) box.AddPoint(corner);
    return box;
}

void CDispImage::DrawPicture(const CDispCanvas& canvas) const {
    if (!picture || !picture->HasPixels()) return;
    const CGeRect box = place.GetExtents();
    const double unit = canvas.GetUnitsPerPixel();
    // Rounds to the nearest pixel, so 2.6 becomes 3 and 0.4 becomes 0; the cap keeps the cast
    // within 32 bits.
    const auto to_pixels = [=](double size) { return static_cast<uint32_t>(std::min(size / unit + 0.5, 1e9)); };
    const POINT corner = canvas.ToPixel(box.GetLowerLeft());
    const uint32_t width = to_pixels(box.GetWidth()), height = to_pixels(box.GetHeight());
    RECT pixels = canvas.request.pixels;
    // The whole frame, which grows with the zoom: only a part is in sight.
    if (canvas.request.inside_viewport) pixels = Intersect(pixels, canvas.request.paper_pixels);
    const double turn = canvas.request.rotation;
    if (place.angle == 0 && turn == 0) {
        // Without a size the picture would be drawn at its own.
        if (width && height) picture->Draw({canvas.dc, corner.x, corner.y, width, height, true, pixels});
        return;
    }
    RECT seen{corner.x, corner.y, corner.x, corner.y};
    for (const CGePoint& each : corners) {
        // Some more on each side, for what was rounded.
        const POINT at = canvas.ToPixel(each);
        seen = {std::min(seen.left, at.x - 2), std::min(seen.top, at.y - 2), std::max(seen.right, at.x + 3),
                std::max(seen.bottom, at.y + 3)};
    }
    // The right and bottom of `pixels` are still drawn on, those of `seen` are not, hence the 1.
    seen = Intersect(seen, {pixels.left, pixels.top, pixels.right + 1, pixels.bottom + 1});
    const CGePoint axis = GeDirFromAngle(place.angle);
    const double column = picture->header.biWidth / place.width, row = picture->header.biHeight / place.height;
    // Turns a paper direction into the picture's own axes, then scales it: 200 pixels across a
    // width of 50 give 4 per unit.
    const auto to_picture = [&](const CGePoint& way) {
        return CGePoint((way.x * axis.x + way.y * axis.y) * column, (way.y * axis.x - way.x * axis.y) * row);
    };
    // From one pixel to the next.
    const CGePoint right = GeDirFromAngle(-turn) * unit, down(right.y, -right.x);
    // The centre of pixel (0, 0), seen from the turning point. The pixel at `corner` has its
    // centre half a pixel right of and above the box's corner; from there it goes back corner.x
    // columns and corner.y rows.
    const CGePoint first = box.GetLowerLeft() - place.at + right * (0.5 - corner.x) - down * (0.5 + corner.y);
    picture->DrawSlanting(canvas.dc, seen, {to_picture(first), to_picture(right), to_picture(down)});
}

void CDispImage::Draw(const CDispCanvas& canvas) const {
    const DispPass pass = canvas.pass;
    if (pass == DispPass::Normal || pass == DispPass::Highlight) DrawPicture(canvas);
    // Highlighting goes on to add the outline and grid to the picture; dragging shows these alone.
    if (pass == DispPass::Normal || pass == DispPass::DrawAll) return;
    canvas.DrawPolyline(corners, 4, true);
    canvas.DrawGrid(place, 16);
}

bool CDispImage::InsideRegion(const CGeVertexList& polygon) const {
    return std::all_of(corners, corners + 4, [&](const CGePoint& corner) { return polygon.ClassifyPoint(corner); });
}

// Tests the turned rectangle, not the larger box around it.
bool CDispImage::HitPoint(const CGePoint& point) const {
    CGeVertexList outline;
    outline.SetPoints(corners, 4, true);
    return outline.ClassifyPoint(point);
}
