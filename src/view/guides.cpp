// guides.cpp: what commands and hosts draw over a view: lines, marks, and entities on their way to another place.
#include "database/drawing.h"
#include "database/view.h"
#include "display/clip.h"
#include "display/markers.h"
#include "foundation/options.h"
#include "geometry/arc.h"
#include "geometry/line.h"
#include "view/paint.h"

/// In pixels. What lies farther away is cut off first, because as a pixel it would be rounded to somewhere else.
constexpr int32_t FarAway = 1 << 21;

static CGeRect GetNearBox(const CDorvaView& view) {
    CGeRect box;
    box.SetCenterSize(view.visible_box.GetCenter(), FarAway * view.units_per_pixel, FarAway * view.units_per_pixel);
    return box;
}

void CDorvaView::DrawCross(HDC dc, const CGePoint& at) const {
    const POINT pixel = PointToPixel(at);
    DispDrawPlusMarker(2, dc ? dc : default_dc, pixel.x, pixel.y);
}

void CDorvaView::DrawLine(HDC dc, CGePoint a, CGePoint b) const {
    if (!DispClipSegment(GetNearBox(*this), a, b)) return;
    const POINT ends[] = {PointToPixel(a), PointToPixel(b)};
    Polyline(dc ? dc : default_dc, ends, 2);
}

void CDorvaView::DrawRect(HDC dc, const CGeRect& rect) const {
    CGePoint corners[4];
    rect.GetCorners(corners);
    DrawPolyline(dc, corners, 4, true);
}

void CDorvaView::DrawPolyline(HDC dc, const CGePoint* points, size_t count, bool closed) const {
    constexpr size_t most = 16380;
    count = std::min(count, most);
    if (!count) return;
    std::vector<POINT> line;
    line.reserve(count + 1);
    bool is_near = true;
    for (size_t i = 0; i < count; ++i) {
        line.push_back(PointToPixel(points[i]));
        is_near &= std::max(std::abs(line[i].x), std::abs(line[i].y)) < FarAway;
    }
    if (count == 1)
        line.push_back({line[0].x + 1, line[0].y + 1});
    else if (closed)
        line.push_back(line[0]);
    if (is_near || count == 1) {
        Polyline(dc ? dc : default_dc, line.data(), static_cast<int>(line.size()));
        return;
    }
    for (size_t i = 1; i < line.size(); ++i) DrawLine(dc, points[i - 1], points[i == count ? 0 : i]);
}

void CDorvaView::DrawArc(HDC dc, const CGeArc& arc, int32_t count) const {
    std::vector<CGePoint> points;
    arc.GetPoints(std::min(count, 190), points);
    DrawPolyline(dc, points.data(), points.size(), false);
}

void CDorvaView::DrawDottedLine(HDC dc, CGePoint a, CGePoint b, uint32_t color) const {
    if (!DispClipSegment(GetNearBox(*this), a, b)) return;
    const POINT from = PointToPixel(a), to = PointToPixel(b);
    const CGePoint start(from.x, from.y), way(to.x - from.x, to.y - from.y);
    const double length = GeDistance({}, way);
    constexpr double step = 7;
    for (double done = 0; done < length;) {
        done += step;
        const CGePoint at = start + way * (done / length);
        if (at.x < 0 || at.x > pixel_width || at.y < 0 || at.y > pixel_height) continue;
        SetPixelV(dc ? dc : default_dc, static_cast<int>(at.x + 0.5), static_cast<int>(at.y + 0.5), color);
    }
}

void CDorvaView::DrawDottedRay(HDC dc, const CGePoint& from, const CGePoint& through, uint32_t color) const {
    CGeLine line(from, through);
    line.Extend(0, std::max(visible_box.GetWidth(), visible_box.GetHeight()));
    DrawDottedLine(dc, line.start, line.end, color);
}

void CDorvaView::DrawGuideLine(HDC dc, const CGePoint& a, const CGePoint& b, bool ray) const {
    if (!dc) dc = default_dc;
    const double beyond = std::max(visible_box.GetWidth(), visible_box.GetHeight());
    CGeLine line(a, b);
    line.Extend(ray ? 0 : beyond, beyond);
    const QmPaintTool pen(dc, CreatePen(PS_DOT, 1, GetColor(ColorForeground)));
    const int old_mode = SetBkMode(dc, TRANSPARENT);
    DrawLine(dc, line.start, line.end);
    SetBkMode(dc, old_mode);
}

/* Entities. */

bool CDorvaView::DrawPreview(HDC dc) {
    DrawSettings.foreground = GetColor(ColorForeground);
    DrawSettings.background = GetBackColor();
    DrawSettings.show_lineweights = false;
    CDispDrawParams drawing = GetDrawing(dc);
    drawing.draw_all = true;
    drawing.clip = explicit_origin;
    return list.Draw(drawing);
}

bool CDorvaView::DrawDrag(HDC dc) {
    CDispDrawParams drawing = GetDrawing(dc);
    drawing.drag = true;
    return list.Draw(drawing);
}
