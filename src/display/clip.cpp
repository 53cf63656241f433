/*
 * Trims segments and closed polygons to a box, side by side: for a segment the four sides narrow
 * one range of fractions along it, while a polygon gets a new list of corners from each side,
 * which the next side cuts again.
 */
#include "display/clip.h"

bool DispClipSegment(const CGeRect& box, CGePoint& a, CGePoint& b) {
    double from = 0, to = 1;
    const CGePoint d = b - a;
    const auto clip = [&](double along, double room) {
        if (along == 0) return room >= 0;
        const double t = room / along;
        // From (-5, 5) to (15, 5) in a box from 0 to 10 the left side gives from = -5 / -20 =
        // 0.25, and the right side to = 15 / 20 = 0.75.
        if (along < 0)
            from = std::max(from, t);
        else
            to = std::min(to, t);
        return from <= to;
    };
    if (!clip(-d.x, a.x - box.xmin) || !clip(d.x, box.xmax - a.x) || !clip(-d.y, a.y - box.ymin) ||
        !clip(d.y, box.ymax - a.y))
        return false;
    const CGePoint start = a;
    if (from > 0) a = start + d * from;
    if (to < 1) b = start + d * to;
    // Where a very long line meets the box is no exact number any more.
    for (CGePoint* end : {&a, &b})
        *end = {std::clamp(end->x, box.xmin, box.xmax), std::clamp(end->y, box.ymin, box.ymax)};
    return true;
}

std::vector<CGePoint> DispClipArea(const CGeRect& box, std::vector<CGePoint> area) {
    const auto cut = [&](auto depth) {
        std::vector<CGePoint> kept;
        for (size_t i = 0; i < area.size(); ++i) {
            const CGePoint &a = area[i ? i - 1 : area.size() - 1], &b = area[i];
            const double in_a = depth(a), in_b = depth(b);
            // The signs differ here, so the divisor is not 0: depths of -2 and 6 cut at a quarter
            // of the edge.
            if ((in_a < 0) != (in_b < 0)) kept.push_back(a + (b - a) * (in_a / (in_a - in_b)));
            if (in_b >= 0) kept.push_back(b);
        }
        area = std::move(kept);
    };
    cut([&](const CGePoint& p) { return p.x - box.xmin; });
    cut([&](const CGePoint& p) { return box.xmax - p.x; });
    cut([&](const CGePoint& p) { return p.y - box.ymin; });
    cut([&](const CGePoint& p) { return box.ymax - p.y; });
    return area;
}
