// guides.cpp: what commands and hosts draw over a view: lines, marks, and entities on their way to another place.
#include "database/drawing.h"
#include "database/view.h"
#include "display/markers.h"
#include "foundation/options.h"
#include "geometry/trace.h"
#include "view/paint.h"

CDispStrokes CDorvaView::GetStrokes(HDC dc) const { return {OrHostDC(dc), GetTransform(), visible_box}; }

void CDorvaView::DrawCross(HDC dc, const CGePoint& at) const {
    const POINT pixel = PointToPixel(at);
    DispDrawPlusMarker(2, OrHostDC(dc), pixel.x, pixel.y);
}

void CDorvaView::DrawLine(HDC dc, const CGePoint& a, const CGePoint& b) const { GetStrokes(dc).DrawSegment(a, b); }

void CDorvaView::DrawRect(HDC dc, const CGeRect& rect) const {
    CGePoint corners[4];
    rect.GetCorners(corners);
    DrawPolyline(dc, corners, 4, true);
}

void CDorvaView::DrawPolyline(HDC dc, const CGePoint* points, size_t count, bool closed) const {
    // Points beyond this number are left out. A single point becomes a dot, and with none nothing
    // is drawn.
    constexpr size_t most = 16380;
    if (count == 1)
        GetStrokes(dc).DrawDot(*points);
    else if (count)
        GetStrokes(dc).DrawPolyline(points, std::min(count, most), closed);
}

// The arc is turned into short straight lines, with a tolerance of a quarter of a pixel: at 2
// units per pixel that is 0.5 units.
void CDorvaView::DrawArc(HDC dc, const CGeArc& arc) const {
    CGeTrace trace;
    trace.AddArc(arc);
    std::vector<CGePoint> points;
    // A host may have asked for a far larger box, which shows when the view is painted next.
    trace.Flatten(GeSight::Near(visible_box, 0.25 * units_per_pixel), points);
    DrawPolyline(dc, points.data(), points.size(), false);
}

void CDorvaView::DrawDottedLine(HDC dc, const CGePoint& a, const CGePoint& b, uint32_t color) const {
    POINT ends[2];
    if (!GetStrokes(dc).ToPixels(a, b, ends)) return;
    const CGePoint start(ends[0].x, ends[0].y), way = CGePoint(ends[1].x, ends[1].y) - start;
    const double length = GeDistance({}, way);
    constexpr double step = 7;
    // The step is added before a dot is set, so the start gets none and the last dot may lie past
    // the end: a length of 20 gives dots at 7, 14 and 21. With a length of 0 the loop does not
    // run, which also keeps the division below from meeting a zero.
    for (double done = 0; done < length;) {
        done += step;
        const CGePoint at = start + way * (done / length);
        if (at.x < 0 || at.x > pixel_width || at.y < 0 || at.y > pixel_height) continue;
        // Adding 0.5 before the cast rounds to the nearest pixel; this holds because negative
        // places were skipped above.
        SetPixelV(OrHostDC(dc), static_cast<int>(at.x + 0.5), static_cast<int>(at.y + 0.5), color);
    }
}

void CDorvaView::DrawDottedRay(HDC dc, const CGePoint& from, const CGePoint& through, uint32_t color) const {
    CGeLine line(from, through);
    // Only the far end is moved, by the longer side of the visible box, so that the ray goes on
    // past its second point.
    line.Extend(0, std::max(visible_box.GetWidth(), visible_box.GetHeight()));
    DrawDottedLine(dc, line.start, line.end, color);
}

void CDorvaView::DrawGuideLine(HDC dc, const CGePoint& a, const CGePoint& b, bool ray) const {
    // Settled first, so that the pen, the background mode and the line all go to the same DC.
    dc = OrHostDC(dc);
    const double beyond = std::max(visible_box.GetWidth(), visible_box.GetHeight());
    CGeLine line(a, b);
    line.Extend(ray ? 0 : beyond, beyond);
    const QmPaintTool pen(dc, CreatePen(PS_DOT, 1, GetColor(ColorForeground)));
    // Otherwise the gaps of the dotted pen would be filled with the background colour.
    const int old_mode = SetBkMode(dc, TRANSPARENT);
    DrawLine(dc, line.start, line.end);
    SetBkMode(dc, old_mode);
}

/* Entities. */

bool CDorvaView::DrawPreview(HDC dc, const CGeInsertLink* placed) {
    CDispDrawParams drawing = GetDrawing(dc);
    // The entities in the list stay as they are; the view is changed by the inverse of the
    // placement instead: moved, scaled, then turned back. With an insertion at (10, 0), a scale of
    // 2 and no rotation, a centre at (14, 0) becomes (2, 0), and 1 unit per pixel becomes 0.5,
    // which shows everything twice as large.
    if (placed) {
        // From what is placed, the view seems to go the other way.
        drawing.center = (drawing.center - placed->insertion) * (1 / placed->scale_x);
        drawing.center.Rotate({}, -placed->rotation);
        drawing.units_per_pixel /= placed->scale_x;
        drawing.rotation = placed->rotation;
    }
    drawing.settings.background = GetBackColor();
    drawing.settings.show_lineweights = false;
    drawing.pass = DispPass::DrawAll;
    drawing.clip = explicit_origin;
    return list.Draw(drawing);
}

bool CDorvaView::DrawDrag(HDC dc) {
    CDispDrawParams drawing = GetDrawing(dc);
    // In a layout the XOR with white inverts the drag colour. In the model it is mixed with the
    // background, so over black it stays unchanged.
    drawing.pass = DispPass::Drag;
    // A colour that stands out from the background.
    drawing.settings.drag.color ^= IsLayout() ? RGB(255, 255, 255) : GetColor(ColorBackground);
    return list.Draw(drawing);
}
