// ellipse.cpp: ellipses and their arcs, in a box whose right and bottom edges lie outside.
#include "platform/graphics/raster.h"

#include <cmath>

/// How many pixels are missing at either end of each row, from the top one to that in the middle.
static std::vector<int> GetGaps(int width, int height) {
    // Everything is measured in half pixels from the centre, to stay in integers: a pixel is
    // inside when dx²/a + dy²/b < 1. At least 1, because a height of one would otherwise make both
    // sides zero and leave nothing but the middle. Sides up to 2^15 keep the products below 2^62;
    // `DrawEllipse` sends larger ones elsewhere.
    const int64_t a = std::max<int64_t>(int64_t{width} * width - 1, 1),
                  b = std::max<int64_t>(int64_t{height} * height - 1, 1);
    std::vector<int> gaps;
    // Starts at the middle, so no row ends up empty. Rows only get wider on the way down, so the
    // gap is carried on from one to the next. For 5 by 5 the gaps are 1, 0, 0, which makes rows of
    // 3, 5, 5, 5 and 3 pixels.
    int gap = (width - 1) / 2;
    for (int y = 0; 2 * y < height; ++y) {
        const int64_t dy = height - 1 - 2 * y;
        const auto is_inside = [&](int x) {
            const int64_t dx = width - 1 - 2 * x;
            return dx * dx * b + dy * dy * a < a * b;
        };
        while (gap && is_inside(gap - 1)) --gap;
        gaps.push_back(gap);
    }
    return gaps;
}

/// The pixels of the outline in order, each once: from the top to the left and around.
static std::vector<FarPoint> TraceOutline(const RECT& box, const std::vector<int>& gaps) {
    const int width = GetWidth(box), height = GetHeight(box);
    std::vector<POINT> quarter;
    int next = (width - 1) / 2;
    for (int y = 0; 2 * y < height; ++y) {
        const int gap = gaps[static_cast<size_t>(y)];
        // From where the row above stopped out to this row's own end, and at least one pixel where
        // the side is steep. For 5 by 5 the quarter is (2, 0), (1, 0), (0, 1), (0, 2).
        for (int x = std::max(next, gap); x >= gap; --x) quarter.push_back({x, y});
        next = gap - 1;
    }
    std::vector<FarPoint> outline;
    const auto add = [&](POINT p, bool left, bool upper) {
        // What lies on an axis belongs to the upper and to the left half.
        if ((!left && 2 * p.x == width - 1) || (!upper && 2 * p.y == height - 1)) return;
        outline.push_back({left ? box.left + p.x : box.right - 1 - p.x, upper ? box.top + p.y : box.bottom - 1 - p.y});
    };
    // Every other quarter is walked backwards, so that each begins where the one before ended. 5
    // by 5 gives 4 + 3 + 2 + 3 = 12 pixels.
    for (auto p = quarter.begin(); p != quarter.end(); ++p) add(*p, true, true);
    for (auto p = quarter.rbegin(); p != quarter.rend(); ++p) add(*p, true, false);
    for (auto p = quarter.begin(); p != quarter.end(); ++p) add(*p, false, false);
    for (auto p = quarter.rbegin(); p != quarter.rend(); ++p) add(*p, false, true);
    return outline;
}

namespace {

/// Counter-clockwise as seen on the screen, from the direction of one point to that of another; all of it when they
/// are the same.
class Sweep {
public:
    Sweep(const RECT& box, const FarPoint& from, const FarPoint& to)
        : x(box.left + (double(box.right) - box.left - 1) / 2),
          y(box.top + (double(box.bottom) - box.top - 1) / 2),
          is_whole(from.x == to.x && from.y == to.y),
          start(is_whole ? 0 : GetAngle(from)),
          length(is_whole ? 2 * M_PI : GetTurn(to)) {}

    bool Contains(const FarPoint& p) const { return is_whole || GetTurn(p) <= length; }
    double GetAngle(const FarPoint& p) const {
        // Rows count downwards, so y is turned round to make angles grow counter-clockwise.
        return std::atan2(y - static_cast<double>(p.y), static_cast<double>(p.x) - x);
    }

    // Keep this order of members: `start` is computed from the centre, and `length` from `start`.
    const double x, y;  ///< the centre
    const bool is_whole;
    const double start, length;

private:
    double GetTurn(const FarPoint& p) const {
        // Angles jump from π to -π at the left. From 3π/4 to -3π/4 the difference is -3π/2, and a
        // full turn more makes it the true π/2.
        const double turn = GetAngle(p) - start;
        return turn < 0 ? turn + 2 * M_PI : turn;
    }
};

}  // namespace

/// Corners so close that no pixel shows them.
static std::vector<POINT> GetCorners(const RECT& box, POINT origin, const Sweep& sweep) {
    const double rx = (double(box.right) - box.left - 1) / 2, ry = (double(box.bottom) - box.top - 1) / 2;
    // Steps of 1/√r radians keep a chord within about an eighth of a pixel of the curve. A whole
    // circle of radius 100 gets 62 corners.
    const double needed = sweep.length * std::sqrt(std::max(rx, ry));
    const int count = std::clamp(static_cast<int>(needed), 16, 100'000);
    std::vector<POINT> corners;
    // An arc needs a corner at both ends. A whole ellipse leaves the last one out, since closing
    // the outline leads back to the first.
    for (int i = 0; i < count + !sweep.is_whole; ++i) {
        const double angle = sweep.start + sweep.length * i / count;
        // The origin is taken off again, because `FillInside` and `DrawOutline` expect the
        // context's own coordinates.
        corners.push_back({static_cast<LONG>(std::lround(sweep.x + rx * std::cos(angle) - origin.x)),
                           static_cast<LONG>(std::lround(sweep.y - ry * std::sin(angle) - origin.y))});
    }
    return corners;
}

static bool DrawEllipse(HDC handle, int x1, int y1, int x2, int y2, bool filled, POINT from, POINT to) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc) return false;
    const RECT given{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
    const RECT box = dc->GetBox(given.left, given.top, given.right, given.bottom);
    if (IsEmpty(box)) return true;
    const Sweep sweep(box, Offset(from, dc->origin), Offset(to, dc->origin));
    constexpr int64_t most = 1 << 15;
    // Printers, wide pens and very large boxes get a polygon; the rest is drawn pixel by pixel.
    if (dc->printer || dc->GetPen().width > 1 || int64_t{box.right} - box.left > most ||
        int64_t{box.bottom} - box.top > most) {
        const std::vector<POINT> corners = GetCorners(box, dc->origin, sweep);
        if (filled) FillInside(*dc, {corners, {corners.size()}});
        DrawOutline(*dc, corners.data(), corners.size(), sweep.is_whole);
        return true;
    }
    const std::vector<int> gaps = GetGaps(GetWidth(box), GetHeight(box));
    if (filled && dc->GetBrush().hatch != BrushObject::Nothing) {
        const BrushRows brush(*dc);
        for (int y = std::max(box.top, dc->area_box.top); y < std::min(box.bottom, dc->area_box.bottom); ++y) {
            // The gaps cover the upper half only, and the lower one mirrors it: of 5 rows, the
            // last uses the first gap.
            const int gap = gaps[static_cast<size_t>(std::min(y - box.top, box.bottom - 1 - y))];
            brush.Fill(y, box.left + gap, box.right - gap);
        }
    }
    // `DrawOutline`, which would check this, is not used on this way.
    if (dc->GetPen().style == PS_NULL) return true;
    ThinPen pen(*dc);
    for (const FarPoint& place : TraceOutline(box, gaps))
        if (sweep.Contains(place)) pen.DrawPixel(place);
    return true;
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom) {
    // Two equal points make the sweep a whole one.
    return DrawEllipse(dc, left, top, right, bottom, true, {}, {});
}

BOOL Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    // Only the directions of the two points from the centre matter; they need not lie on the
    // ellipse.
    return DrawEllipse(dc, left, top, right, bottom, false, {x1, y1}, {x2, y2});
}
