#include "geometry/intersect.h"

#include "foundation/lasting.h"

#include <algorithm>
#include <span>
#include <utility>

/* Tracks. */

void GeTrack::AddPath(const std::vector<CGePoint>& points) {
    for (size_t i = 1; i < points.size(); ++i) AddSide(points[i - 1], points[i]);
}

void GeTrack::AddArc(const CGeArc& arc, int count) {
    static constinit KwLasting<std::vector<CGePoint>> points;
    arc.GetPoints(count, *points);
    const size_t before = sides.size();
    AddPath(*points);
    for (size_t i = before; i < sides.size(); ++i) sides[i].circle = static_cast<int32_t>(circles.size());
    circles.emplace_back(arc.center, arc.radius);
}

void GeTrack::KeepSidesIn(const CGeRect& box) {
    if (!no_start && !no_end)
        std::erase_if(sides, [&](const GeSide& side) { return !box.Overlaps(side.GetExtents()); });
}

/* Circles. */

int GeIntersectLineCircle(const CGeLine& line, GeWindow window, const CGeCircle& circle, double tolerance,
                          CGePoint (&points)[2]) {
    const CGePoint u = line.GetDirection(), p = circle.center - line.start;
    const double foot = p.x * u.x + p.y * u.y, apart = std::fabs(u.x * p.y - u.y * p.x), radius = circle.radius;
    if (!(apart < radius + tolerance)) return 0;
    const double length = line.GetLength(), hair = std::min(GeTolerance, length * 1e-5);
    int count = 0;
    const auto add = [&](double along) {
        if (window.min * length - hair <= along && along <= window.max * length + hair)
            points[count++] = line.start + u * along;
    };
    if (apart > radius - tolerance) {
        add(foot);
    } else {
        const double half = std::sqrt((radius - apart) * (radius + apart));
        add(foot - half);
        add(foot + half);
    }
    return count;
}

int GeIntersectCircles(const CGeCircle& a, const CGeCircle& b, double tolerance, CGePoint (&points)[2]) {
    const double distance = GeDistance(a.center, b.center), most = a.radius + b.radius;
    const CGePoint u = CGeLine(a.center, b.center).GetDirection();
    if (!(distance - tolerance < most)) return 0;
    const double inside = std::fabs(a.radius - b.radius);
    if (most < distance + tolerance || std::fabs(distance - inside) < tolerance) {
        const bool within_b = most >= distance + tolerance && a.radius < b.radius;
        points[0] = within_b ? b.center - u * b.radius : a.center + u * a.radius;
        return 1;
    }
    if (distance < inside) return 0;
    const double along = (distance + (a.radius - b.radius) * (most / distance)) / 2;
    // The height of a triangle with these three sides.
    const double half =
        std::sqrt((most - distance) * (most + distance) * (distance - inside) * (distance + inside)) / (2 * distance);
    const CGePoint middle = a.center + u * along, across = CGePoint(-u.y, u.x) * half;
    points[0] = middle + across;
    points[1] = middle - across;
    return 2;
}

/* Chains. */

constexpr double Endless = HUGE_VAL;

static bool Ends(GeWindow window) { return window.min == 0 && window.max == 1; }

static bool IsWithin(double t, GeWindow window, const CGeLine& line) {
    if (window.min <= t && t <= window.max) return true;
    const double hair = GeParamWindow(line).max - 1;
    return window.min - hair <= t && t <= window.max + hair;
}

static bool IntersectLines(const CGeLine& a, GeWindow window_a, const CGeLine& b, GeWindow window_b, CGePoint& at) {
    double t, u;
    // Parallel ones can still have an end in common.
    if (GeIntersectLinesParam(a, b, t) != LinesCross || GeIntersectLinesParam(b, a, u) != LinesCross)
        return GeIntersectLineLine(a, b, BothBounded, at);
    if (!IsWithin(t, window_a, a) || !IsWithin(u, window_b, b)) return false;
    at = Ends(window_a) || !Ends(window_b) ? a.PointAt(t) : b.PointAt(u);
    return true;
}

static GeWindow GetWindow(const GeTrack& chain, size_t side) {
    return {side == 0 && chain.no_start ? -Endless : 0, side + 1 == chain.sides.size() && chain.no_end ? Endless : 1};
}

/// Where the circles themselves meet that two sides, or a side and a circle, stand for.
static CGePoint Refine(const CGePoint& at, const CGeCircle* a, const CGeCircle* b, const CGeLine& straight) {
    if (!a && !b) return at;
    CGePoint points[2];
    const int count = a && b ? GeIntersectCircles(*a, *b, 0, points)
                             : GeIntersectLineCircle(straight, {0, 1}, a ? *a : *b, 0, points);
    if (!count) return at;
    const CGePoint& nearest = points[count == 2 && GeDistance(points[1], at) < GeDistance(points[0], at)];
    // Where they all but touch, it may be another crossing.
    constexpr double most = 0.05;
    return GeDistance(nearest, at) < most * (a ? a : b)->radius ? nearest : at;
}

static const CGeCircle* GetCircle(const GeTrack& chain, size_t side) {
    const int32_t circle = chain.sides[side].circle;
    return circle < 0 ? nullptr : &chain.circles[static_cast<size_t>(circle)];
}

static CGeRect GetSideBox(const GeTrack& chain, size_t side) {
    return Ends(GetWindow(chain, side)) ? chain.sides[side].GetExtents()
                                        : CGeRect(-Endless, -Endless, Endless, Endless);
}

namespace {

/// Boxes round every eight sides of a chain that ends, round every eight of those, and so on.
class ChainBoxes {
public:
    static constexpr size_t Fan = 8;

    explicit ChainBoxes(const GeTrack& chain) {
        const size_t sides = chain.sides.size();
        boxes.reserve(sides / Fan * Fan / (Fan - 1) + Fan);
        for (size_t i = 0; i < sides; i += Fan) {
            CGeRect box = chain.sides[i].GetExtents();
            for (size_t k = i + 1; k < std::min(i + Fan, sides); ++k) box.AddRect(chain.sides[k].GetExtents());
            boxes.push_back(box);
        }
        levels.push_back(0);
        for (size_t first = 0, end = boxes.size(); end - first > 1; first = std::exchange(end, boxes.size())) {
            levels.push_back(end);
            for (size_t i = first; i < end; i += Fan) {
                CGeRect box = boxes[i];
                for (size_t k = i + 1; k < std::min(i + Fan, end); ++k) box.AddRect(boxes[k]);
                boxes.push_back(box);
            }
        }
    }

    /// Level 0 is that of the groups of sides.
    size_t GetTop() const { return levels.size() - 1; }
    const CGeRect& GetBox(size_t level, size_t index) const { return boxes[levels[level] + index]; }
    /// Of what a box of a higher level holds.
    size_t GetEnd(size_t level, size_t index) const {
        return std::min((index + 1) * Fan, levels[level] - levels[level - 1]);
    }

private:
    /// Level by level.
    std::vector<CGeRect> boxes;
    std::vector<size_t> levels;
};

}  // namespace

/// Sides meet a hair beyond their ends, too.
static CGeRect GetReach(const CGeRect& box) {
    constexpr double hair = 3e-5;
    CGeRect reach = box;
    reach.xmin -= hair;
    reach.ymin -= hair;
    reach.xmax += hair;
    reach.ymax += hair;
    return reach;
}

namespace {

/// Collects what pairs of sides have in common.
class Pairs {
public:
    Pairs(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits)
        : a(a), b(b), hits(hits), once(a.sides.size() == 1 || b.sides.size() == 1) {}

    bool IsFull() const { return hits.size() == GeMostHits; }
    void Try(size_t i, size_t k) {
        CGePoint at;
        if (IsFull() || !IntersectLines(a.sides[i], GetWindow(a, i), b.sides[k], GetWindow(b, k), at)) return;
        const CGeCircle *const from = GetCircle(a, i), *const to = GetCircle(b, k);
        at = Refine(at, from, to, from ? b.sides[k] : a.sides[i]);
        if (!once || hits.empty() || !GeIsNearPoint(hits.back(), at, GeTolerance)) hits.push_back(at);
    }

private:
    const GeTrack &a, &b;
    std::vector<CGePoint>& hits;
    const bool once;
};

}  // namespace

static void IntersectSideBySide(const GeTrack& a, const GeTrack& b, Pairs& pairs) {
    CGeRect all = GetSideBox(b, 0);
    for (size_t k = 1; k < b.sides.size(); ++k) all.AddRect(GetSideBox(b, k));
    for (size_t i = 0; i < a.sides.size(); ++i) {
        const CGeRect reach = GetReach(GetSideBox(a, i));
        if (!reach.Overlaps(all)) continue;
        for (size_t k = 0; k < b.sides.size(); ++k)
            if (reach.Overlaps(GetSideBox(b, k))) pairs.Try(i, k);
    }
}

namespace {

/// Goes down the boxes of two chains side by side, and leaves out what does not touch.
class Descent {
public:
    Descent(const GeTrack& a, const GeTrack& b, Pairs& pairs) : a(a), b(b), pairs(pairs), from(a), to(b) {}

    void Run() {
        touching.resize(from.GetTop() + to.GetTop() + 1);
        touching[0] = {0};
        Compare(from.GetTop(), 0, to.GetTop(), 0);
    }

private:
    static constexpr size_t Fan = ChainBoxes::Fan;

    const GeTrack &a, &b;
    Pairs& pairs;
    const ChainBoxes from, to;
    /// For each step down: the boxes of `b` that may touch the one of `a`.
    std::vector<std::vector<size_t>> touching;
    std::vector<std::pair<size_t, CGeRect>> near;

    void Compare(size_t level_a, size_t index, size_t level_b, size_t depth) {
        if (pairs.IsFull()) return;
        const std::vector<size_t>& others = touching[depth];
        if (level_a == 0 && level_b == 0) return CompareSides(index, others);
        std::vector<size_t>& next = touching[depth + 1];
        if (level_b > 0 && level_b >= level_a) {
            const CGeRect reach = GetReach(from.GetBox(level_a, index));
            next.clear();
            for (const size_t other : others)
                for (size_t k = other * Fan; k < to.GetEnd(level_b, other); ++k)
                    if (reach.Overlaps(to.GetBox(level_b - 1, k))) next.push_back(k);
            if (!next.empty()) Compare(level_a, index, level_b - 1, depth + 1);
            return;
        }
        for (size_t i = index * Fan; i < from.GetEnd(level_a, index); ++i) {
            const CGeRect reach = GetReach(from.GetBox(level_a - 1, i));
            next.clear();
            for (const size_t other : others)
                if (reach.Overlaps(to.GetBox(level_b, other))) next.push_back(other);
            if (!next.empty()) Compare(level_a - 1, i, level_b, depth + 1);
        }
    }

    void CompareSides(size_t group, const std::vector<size_t>& others) {
        const CGeRect reach = GetReach(from.GetBox(0, group));
        near.clear();
        for (const size_t other : others)
            for (size_t k = other * Fan; k < std::min((other + 1) * Fan, b.sides.size()); ++k)
                if (const CGeRect box = b.sides[k].GetExtents(); reach.Overlaps(box)) near.emplace_back(k, box);
        if (near.empty()) return;
        for (size_t i = group * Fan; i < std::min((group + 1) * Fan, a.sides.size()); ++i) {
            const CGeRect side = GetReach(a.sides[i].GetExtents());
            for (const auto& [k, box] : near)
                if (side.Overlaps(box)) pairs.Try(i, k);
        }
    }
};

}  // namespace

static void IntersectChains(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits) {
    if (a.sides.empty() || b.sides.empty()) return;
    Pairs pairs(a, b, hits);
    const bool is_endless = a.no_start || a.no_end || b.no_start || b.no_end;
    const bool is_short = std::min(a.sides.size(), b.sides.size()) <= ChainBoxes::Fan;
    is_short || is_endless ? IntersectSideBySide(a, b, pairs) : Descent(a, b, pairs).Run();
}

static bool Reaches(const CGeArc& arc, const CGePoint& at) {
    return arc.GetTurnTo(at) <= std::fabs(arc.sweep) + GeGetDirectionSlack(arc.center, arc.radius);
}

static void IntersectWithCircle(const GeTrack& chain, const GeTrack& round, std::vector<CGePoint>& hits) {
    const CGeCircle circle(round.arc.center, round.arc.radius);
    const CGeRect reach = GetReach(CGeCircle(circle.center, circle.radius + GeCircleTolerance).GetExtents());
    for (size_t i = 0; i < chain.sides.size(); ++i) {
        if (!reach.Overlaps(GetSideBox(chain, i))) continue;
        CGePoint points[2];
        const int count = GeIntersectLineCircle(chain.sides[i], GetWindow(chain, i), circle, GeCircleTolerance, points);
        for (CGePoint& at : std::span(points, static_cast<size_t>(count))) {
            if (const CGeCircle* own = GetCircle(chain, i)) at = Refine(at, own, &circle, {});
            if (hits.size() < GeMostHits && (round.shape == GeTrack::Circle || Reaches(round.arc, at)))
                hits.push_back(at);
        }
    }
}

void GeIntersect(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits) {
    if (a.shape == GeTrack::Chain && b.shape == GeTrack::Chain) return IntersectChains(a, b, hits);
    if (a.shape == GeTrack::Chain) return IntersectWithCircle(a, b, hits);
    if (b.shape == GeTrack::Chain) return IntersectWithCircle(b, a, hits);
    CGePoint points[2];
    const int count =
        GeIntersectCircles({a.arc.center, a.arc.radius}, {b.arc.center, b.arc.radius}, GeCircleTolerance, points);
    for (int i = 0; i < count; ++i)
        if ((a.shape == GeTrack::Circle || Reaches(a.arc, points[i])) &&
            (b.shape == GeTrack::Circle || Reaches(b.arc, points[i])))
            hits.push_back(points[i]);
}
