/*
 * Turns a point's mode and size into a mark on the canvas. A negative mode takes both from the
 * drawing's settings, so such a point changes its looks with them. The size becomes pixels first,
 * and the figures are then drawn around the point's pixel.
 */
#include "display/point.h"

#include "display/canvas.h"
#include "display/markers.h"
#include "geometry/vertices.h"

int DispGetMarkPixels(double size, const CDispDrawParams& request) {
    const RECT& picture = request.pixels;
    // The bottom row is included: rows 0 to 599 make 600, so a size of -3 gives 18 pixels and a
    // size of 0 gives 12.
    const double height = picture.bottom - picture.top + 1.0;
    const double pixels = size > 0 ? size / request.units_per_pixel : size < 0 ? -size / 100 * height : 0.02 * height;
    constexpr double most = 1 << 20;
    return static_cast<int>(std::min(most, pixels + 0.5));
}

void CDispPoint::CalcExtents() {
    CGeRect box;
    // How large others are is known when they are drawn.
    box.SetCenterHalf(*this, mode >= 0 && mark_size > 0 ? mark_size / 2 : 0);
    SetExtents(box);
}

void CDispPoint::Draw(const CDispCanvas& canvas) const {
    const int32_t looks = GetLooks(canvas.settings);
    const double chosen_size = mode < 0 ? canvas.settings.point_size : mark_size;
    // A mark sized by the picture keeps a half size of at least 1; one in drawing units may shrink
    // to 0.
    const int size = DispGetMarkPixels(chosen_size, canvas.request),
              half = chosen_size > 0 ? size / 2 : std::max(size / 2, 1);
    const auto [x, y] = canvas.ToPixel(*this);
    const HDC dc = canvas.dc;
    const bool filled = looks & PointFilled;

    if (looks & PointSquare) DispDrawSquareMarker(half, dc, x, y, filled);
    if (looks & PointCircle) DispDrawCircleMarker(half, dc, x, y, filled);
    if (looks & PointDiamond) DispDrawDiamondMarker(half, dc, filled, x, y);
    // The mark comes after the shapes, so a filled one doesn't cover it. A mode of 66 is a square
    // with a plus.
    switch (looks & PointMark) {
        case PointDot:
            canvas.DrawDot(*this);
            break;
        case PointPlus:
            DispDrawPlusMarker(size, dc, x, y);
            break;
        case PointCross:
            // Dividing by about the square root of 2 makes the diagonal arms nearly as long as
            // those of the plus: 18 becomes 12.
            DispDrawCrossMarker(static_cast<int>(size * int64_t{1000} / 1414), dc, x, y);
            break;
        case PointTick: {
            const POINT line[] = {{x, y}, {x, y - half}};
            Polyline(dc, line, 2);
            break;
        }
    }
}

// Only the position counts, not the mark around it.
bool CDispPoint::InsideRegion(const CGeVertexList& polygon) const {
    return polygon.ClassifyPoint(*this) == CGeVertexList::Inside;
}
