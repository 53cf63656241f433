/*
 * Lines become filled polygons here: DgDrawStroke goes forwards along one side of the points and
 * back along the other, then fills that outline in one go. DgDrawArrow works on its own copy of
 * the points, shortens it to make room for the head, draws the rest as a stroke and sets a
 * triangle on the end.
 */
#include "dialogs/strokes.h"

void DgDrawStroke(HDC dc, const std::vector<CGePoint>& points, double width, COLORREF color) {
    // One side there and the other one back.
    std::vector<Look::ShapePoint> outline;
    const size_t count = points.size();
    for (size_t i = 0; i < 2 * count; ++i) {
        const bool is_back = i >= count;
        // With three points `at` runs 0, 1, 2, 2, 1, 0.
        const size_t at = is_back ? 2 * count - 1 - i : i;
        const CGePoint &from = points[at ? at - 1 : 0], &to = points[std::min(at + 1, count - 1)];
        // The least length keeps points that coincide from dividing by zero.
        const double length = std::max(GeDistance(from, to), 1e-9), side = (is_back ? -width : width) / 2 / length;
        outline.push_back({points[at].x - (to.y - from.y) * side, points[at].y + (to.x - from.x) * side});
    }
    Look::DrawShape(dc, {0, 0}, outline, color);
}

void DgDrawArrow(HDC dc, std::vector<CGePoint> points, double width, COLORREF color) {
    const double size = 4 + 2 * width;
    // At least two points are needed: the tip, and one before it for the direction.
    const CGePoint tip = points.back();
    // The line ends inside of the head, which points along it.
    while (points.size() > 2 && GeDistance(points[points.size() - 2], tip) < size) points.erase(points.end() - 2);
    const CGePoint from = points[points.size() - 2];
    const double length = std::max(GeDistance(from, tip), 1e-9), x = (tip.x - from.x) / length,
                 y = (tip.y - from.y) / length;
    const CGePoint back(tip.x - size * x, tip.y - size * y);
    points.back() = back;
    DgDrawStroke(dc, points, width, color);
    const double half = size / 2.5;
    Look::DrawShape(dc, {0, 0},
                    {{tip.x, tip.y}, {back.x - half * y, back.y + half * x}, {back.x + half * y, back.y - half * x}},
                    color);
}
