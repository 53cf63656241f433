/*
 * Finds the points where two chains of straight sides and elliptic curves meet. Once both tracks
 * are filled, GeIntersect either tries their sides against each other directly or narrows the
 * pairs down through trees of boxes; both ways end in Pairs::Try. There each side becomes a Part,
 * the endless lines or whole ellipses are intersected, and points outside the real extent of
 * either side are dropped. What remains is appended to the caller's vector, whose size also serves
 * as the count towards the limit. The tracks must not change meanwhile, because Parts point into
 * them and the boxes describe them.
 */
#include "geometry/intersect.h"

#include <algorithm>
#include <span>
#include <utility>

/* Tracks. */

/// Where an ellipse reaches farthest in a direction, seen from its centre.
static CGePoint GetFarthest(const CGeEllipse& ellipse, const CGePoint& direction) {
    // Works in the axes of the ellipse, and the length of `direction` cancels out. With radii 4
    // and 3, no rotation and the direction (0.6, 0.8), x and y are both 2.4, so the point is 0.707
    // times (4, 3), about (2.83, 2.12).
    const CGePoint axis = GeDirFromAngle(ellipse.rotation);
    const double x = ellipse.radius1 * (direction.x * axis.x + direction.y * axis.y);
    const double y = ellipse.radius2 * (direction.y * axis.x - direction.x * axis.y), far = GeLength(x, y);
    const double along = ellipse.radius1 * x / far, across = ellipse.radius2 * y / far;
    return {along * axis.x - across * axis.y, along * axis.y + across * axis.x};
}

/// Directions that differ by less are the same.
static double GetSlack(const CGeEllipse& ellipse) {
    return GeGetDirectionSlack(ellipse.center, std::min(ellipse.radius1, ellipse.radius2));
}

/// Both ends belong to it.
static bool Reaches(const CGeEllipse& ellipse, const CGePoint& point) {
    return ellipse.IsClosed() || ellipse.GetTurnTo(point) <= std::fabs(ellipse.sweep) + GetSlack(ellipse);
}

GeCurve::GeCurve(const CGeEllipse& ellipse) : CGeEllipse(ellipse), box(ellipse.GetStartPoint(), ellipse.GetEndPoint()) {
    // The ends alone don't bound a curve that bulges past them, so each extreme point that the
    // sweep reaches is added. A quarter circle from 0 to 90 degrees gains nothing on the left and
    // at the bottom; a closed one takes all four.
    for (const CGePoint& direction : {CGePoint(1, 0), {0, 1}, {-1, 0}, {0, -1}})
        if (const CGePoint farthest = center + GetFarthest(*this, direction); Reaches(*this, farthest))
            box.AddPoint(farthest);
    // What touches it may miss it by so much.
    box = {box.xmin - GeWideCircleTolerance, box.ymin - GeWideCircleTolerance, box.xmax + GeWideCircleTolerance,
           box.ymax + GeWideCircleTolerance};
}

void GeTrack::AddPath(const std::vector<CGePoint>& points) {
    // Starting at 1 makes an empty path or a single point add nothing. AddSide drops repeated
    // points.
    for (size_t i = 1; i < points.size(); ++i) AddSide(points[i - 1], points[i]);
}

void GeTrack::AddCurve(const CGeEllipse& ellipse) {
    const CGePoint start = ellipse.GetStartPoint(), end = ellipse.GetEndPoint();
    // The index is taken before the curve is appended, so these two lines must keep their order.
    // The side bypasses AddSide, because a closed curve starts and ends at the same point and
    // would be dropped there.
    sides.emplace_back(CGeLine(start, end), static_cast<int32_t>(curves.size()));
    curves.emplace_back(ellipse);
    if (ellipse.IsClosed() || !ellipse.sector) return;
    // The two legs run on from the end of the curve through the centre, which keeps the sides in
    // the order of the outline.
    AddSide(end, ellipse.center);
    AddSide(ellipse.center, start);
}

void GeTrack::AddArc(const CGeArc& arc) {
    CGeEllipse ellipse;
    ellipse.center = arc.center;
    ellipse.radius1 = ellipse.radius2 = arc.radius;
    ellipse.start = arc.start;
    // A full turn or more, in either direction, is stored as 0; a smaller sweep keeps its sign.
    ellipse.sweep = std::fabs(arc.sweep) < TwoPi ? arc.sweep : 0;
    ellipse.sector = arc.sector;
    AddCurve(ellipse);
}

void GeTrack::KeepSidesIn(const CGeRect& box) {
    // An endless side is known by being the first or the last, so removing sides could make
    // another one endless; such tracks stay whole. The curves stay as well, since the remaining
    // sides refer to them by index.
    if (!no_start && !no_end) std::erase_if(sides, [&](const GeSide& side) { return !box.Overlaps(GetBox(side)); });
}

/* Circles. */

int GeIntersectLineCircle(const CGeLine& line, GeWindow window, const CGeCircle& circle, double tolerance,
                          CGePoint* points) {
    const CGePoint u = line.GetDirection(), p = circle.center - line.start;
    // `foot` is how far along the line the centre's perpendicular lands, `apart` how far the
    // centre is from the line.
    const double foot = p.x * u.x + p.y * u.y, apart = std::fabs(u.x * p.y - u.y * p.x), radius = circle.radius;
    if (!(apart < radius + tolerance)) return 0;
    // Both are lengths, whereas the window counts in multiples of the line's length. The share of
    // the length keeps the overhang small on very short lines.
    const double length = line.GetLength(), hair = std::min(GeTolerance, length * 1e-5);
    int count = 0;
    const auto add = [&](double along) {
        if (window.min * length - hair <= along && along <= window.max * length + hair)
            points[count++] = line.start + u * along;
    };
    // Within the tolerance the two points would nearly coincide, so the foot stands for both. This
    // also takes in circles smaller than the tolerance.
    if (apart > radius - tolerance) {
        add(foot);
    } else {
        // Half the chord. The product keeps digits that a difference of squares would lose when
        // the line nearly touches. With radius 5 and a distance of 3 it is the root of 2 * 8, so
        // 4; a foot at 10 gives points at 6 and 14.
        const double half = std::sqrt((radius - apart) * (radius + apart));
        add(foot - half);
        add(foot + half);
    }
    return count;
}

int GeIntersectCircles(const CGeCircle& a, const CGeCircle& b, double tolerance, CGePoint* points) {
    const double distance = GeDistance(a.center, b.center), most = a.radius + b.radius;
    const CGePoint u = CGeLine(a.center, b.center).GetDirection();
    if (!(distance - tolerance < most)) return 0;
    // The distance of the centres at which the smaller circle touches the larger one from within.
    const double inside = std::fabs(a.radius - b.radius);
    if (most < distance + tolerance || std::fabs(distance - inside) < tolerance) {
        // When `a` touches `b` from within, the point lies behind a's centre as seen from `b`. In
        // the other cases it lies from a's centre towards `b`: between the centres, or beyond b's
        // centre when `b` is the inner one.
        const bool within_b = most >= distance + tolerance && a.radius < b.radius;
        points[0] = within_b ? b.center - u * b.radius : a.center + u * a.radius;
        return 1;
    }
    if (distance < inside) return 0;
    // From a's centre to the foot of the common chord. Radii 3 and 4 at a distance of 5 give (5 -
    // 1 * 7 / 5) / 2 = 1.8, and below half a chord of 24 / 10 = 2.4. The distance can't be 0 here,
    // since it exceeds `inside` by at least the tolerance.
    const double along = (distance + (a.radius - b.radius) * (most / distance)) / 2;
    // The height of a triangle with these three sides.
    const double half =
        std::sqrt((most - distance) * (most + distance) * (distance - inside) * (distance + inside)) / (2 * distance);
    // `across` points to the left of the way from `a` to `b`, which puts the left point first.
    const CGePoint middle = a.center + u * along, across = CGePoint(-u.y, u.x) * half;
    points[0] = middle + across;
    points[1] = middle - across;
    return 2;
}

/* Ellipses. */

/// Up to two points of the endless line.
static int IntersectLineEllipse(const CGeLine& line, const CGeEllipse& ellipse, double tolerance, CGePoint* points) {
    const CGePoint u = line.GetDirection(), normal(-u.y, u.x), from = line.start - ellipse.center;
    const CGePoint top = GetFarthest(ellipse, normal);
    // `height` is how far the ellipse extends at right angles to the line; `apart` is the line's
    // distance from the centre, with a sign that tells the side.
    const double height = top.x * normal.x + top.y * normal.y, apart = from.x * normal.x + from.y * normal.y;
    if (!(std::fabs(apart) < height + tolerance)) return 0;
    if (std::fabs(apart) > height - tolerance) {
        points[0] = ellipse.center + top * std::copysign(1, apart);
        return 1;
    }
    // Chords beside one another have their middles on one line through the centre. The one through the centre itself is
    // the area of both radii divided by half the height.
    const double along = apart / height, widest = ellipse.radius1 * ellipse.radius2 / height;
    const CGePoint middle = ellipse.center + top * along, half = u * (widest * std::sqrt((1 - along) * (1 + along)));
    points[0] = middle - half;
    points[1] = middle + half;
    return 2;
}

/// Where between two angles the answer of a test changes.
template <class Test>
static double FindChange(double low, double high, Test test) {
    // The answers at both angles must differ, otherwise the search just runs to `high`. Each
    // halving keeps an end with either answer; the result is the end that still answers as `low`
    // did.
    const bool before = test(low);
    for (int halved = 0; halved < 52; ++halved) {
        const double middle = (low + high) / 2;
        (test(middle) == before ? low : high) = middle;
    }
    return low;
}

/// Up to four points; none for equal ones.
static int IntersectEllipses(const CGeEllipse& a, const CGeEllipse& b, double tolerance, CGePoint* points) {
    // Seen from b, and stretched so that b is the circle with the radius 1, a runs about `center` with these two axes.
    const CGePoint axis = GeDirFromAngle(b.rotation), own = GeDirFromAngle(a.rotation);
    const auto stretch = [&](const CGePoint& p) {
        return CGePoint((p.x * axis.x + p.y * axis.y) / b.radius1, (p.y * axis.x - p.x * axis.y) / b.radius2);
    };
    const CGePoint center = stretch(a.center - b.center), first = stretch(own * a.radius1),
                   second = stretch(CGePoint(-own.y, own.x) * a.radius2);
    const auto get_place = [&](const CGePoint& u) { return center + first * u.x + second * u.y; };
    // How far a point of a lies outside of b; exact where it is next to nothing.
    const auto get_gap = [&](double param) {
        // The excess over the unit circle divided by its slope in real lengths, which gives a
        // distance with a sign, below 0 inside. For radii 4 and 2, a point at (4.1, 0) from b's
        // centre yields 0.0506 / 0.5125, about 0.099 instead of 0.1.
        const CGePoint at = get_place(GeDirFromAngle(param));
        return (at.x * at.x + at.y * at.y - 1) / (2 * GeLength(at.x / b.radius1, at.y / b.radius2));
    };
    const auto goes_away = [&](double param) {
        // `way` is the derivative of the place by the angle. Its product with the place is above 0
        // while the distance from b's centre grows.
        const CGePoint u = GeDirFromAngle(param), at = get_place(u), way = second * u.x - first * u.y;
        return at.x * way.x + at.y * way.y > 0;
    };
    const auto is_outside = [&](double param) { return get_gap(param) > 0; };

    // Where a turns back to b or away from it; off the axes, on which that happens too often.
    constexpr double start = 0.01, step = Pi / 45;
    // Room for four turning points and the first one again, a full turn later.
    double turns[5] = {};
    int turn_count = 0, count = 0;
    for (int i = 0; i < 90; ++i) {
        const double from = start + i * step, to = start + (i + 1) * step;
        if (goes_away(from) == goes_away(to)) continue;
        // A squared distance from a centre has at most four turning points along an ellipse. More
        // of them come from rounding, when that distance hardly changes at all, and then there is
        // no crossing to find.
        if (turn_count == 4) return 0;
        turns[turn_count++] = FindChange(from, to, goes_away);
    }
    // Closes the ring, so that the last stretch leads from the last turning point back to the
    // first.
    turns[turn_count] = turns[0] + TwoPi;
    const auto touches = [&](double param) { return std::fabs(get_gap(param)) < tolerance; };
    // Ellipses that touch at all turning points coincide within the tolerance. The test also holds
    // when there are no turning points, where the stretches below would make no sense.
    if (std::all_of(turns, turns + turn_count, touches)) return 0;
    // Between two of these it crosses b once or not at all.
    for (int i = 0; i < turn_count; ++i) {
        const double from = turns[i], to = turns[i + 1];
        // A touch is reported by the stretch that begins with it, and the stretch that ends there
        // skips it. A shallow crossing around a turning point thus yields one point instead of two
        // close ones.
        if (touches(from))
            points[count++] = a.PointAtParam(from);
        else if (!touches(to) && is_outside(from) != is_outside(to))
            points[count++] = a.PointAtParam(FindChange(from, to, is_outside));
    }
    return count;
}

/* Sides. */

constexpr double Endless = HUGE_VAL;

static bool IsWithin(double t, GeWindow window, const CGeLine& line) {
    if (window.min <= t && t <= window.max) return true;
    // The overhang that counts as still on the line, as a fraction of its length. It is worked out
    // only for values outside the exact window.
    const double hair = GeParamWindow(line).max - 1;
    return window.min - hair <= t && t <= window.max + hair;
}

static GeWindow GetWindow(const GeTrack& chain, size_t side) {
    // A chain of one side can be endless both ways, since that side is both first and last.
    return {side == 0 && chain.no_start ? -Endless : 0, side + 1 == chain.sides.size() && chain.no_end ? Endless : 1};
}

namespace {

/// A side, as much of it as there is.
struct Part {
    // These refer into the chain, so its vectors must not grow or shrink while a Part exists.
    const GeSide& side;
    const GeCurve* const curve;
    const GeWindow window;

    Part(const GeTrack& chain, size_t index)
        : side(chain.sides[index]), curve(chain.GetCurve(side)), window(GetWindow(chain, index)) {}

    /// For a point of the endless line or the whole ellipse.
    bool Holds(const CGePoint& at) const { return curve ? Reaches(*curve, at) : IsWithin(GetParam(at), window, side); }
    /// Whether the endless line or the whole ellipse leads through the point.
    bool Touches(const CGePoint& at) const {
        // The allowance grows with the coordinates, whose last digit is worth more far from the
        // origin.
        const double hair = 1e-9 + GeGetRounding(at);
        if (!curve) return std::fabs(GeSignedDistToLine(side, at)) < hair;
        // The curve's point in the same direction from the centre stands in for the nearest one.
        const CGePoint from = at - curve->center, on = curve->PointAtAngle(from.GetAngle() - curve->rotation);
        return GeDistance(on, at) < hair + curve->GetRounding();
    }
    /// Whether it ends on the other one.
    bool EndsOn(const Part& other, CGePoint& at) const {
        if (curve && curve->IsClosed()) return false;
        for (const CGePoint& end : {side.start, side.end}) {
            // The stored end of an endless side is just a point on its way and doesn't count. `at`
            // stays untouched unless an end is found, which the callers rely on.
            const bool is_end = end == side.start ? window.min == 0 : window.max == 1;
            if (!is_end || !other.Touches(end) || !other.Holds(end)) continue;
            at = end;
            return true;
        }
        return false;
    }

private:
    double GetParam(const CGePoint& at) const {
        // Projects the point onto the side: 0 at its start, 1 at its end. For a side from (0, 0)
        // to (4, 0), the point (3, 1) gives 12 / 16 = 0.75. The side must have a length.
        const CGePoint way = side.end - side.start, to = at - side.start;
        return (to.x * way.x + to.y * way.y) / (way.x * way.x + way.y * way.y);
    }
};

}  // namespace

/// Parallel lines meet only where one begins or ends at an end of the other.
static bool FindCommonEnd(const Part& a, const Part& b, CGePoint& at) {
    // The same segment, in either direction, shares two ends, so no single point could be named.
    if (GeIsSameSegment(a.side, b.side) || GeIsReversedSegment(a.side, b.side)) return false;
    const auto ends_at = [](const Part& part, const CGePoint& point) {
        return (part.window.min == 0 && part.side.start == point) || (part.window.max == 1 && part.side.end == point);
    };
    for (const CGePoint& end : {b.side.start, b.side.end}) {
        if (!ends_at(a, end) || !ends_at(b, end)) continue;
        at = end;
        return true;
    }
    return false;
}

static bool IntersectLines(const Part& a, const Part& b, CGePoint& at) {
    double t, u;
    if (GeIntersectLinesParam(a.side, b.side, t) != LinesCross ||
        GeIntersectLinesParam(b.side, a.side, u) != LinesCross)
        return FindCommonEnd(a, b, at);
    // The point is taken from a side that ends, if there is one. On an endless side the parameter
    // may be huge and would magnify the rounding of its direction.
    const bool a_ends = a.window.min == 0 && a.window.max == 1, b_ends = b.window.min == 0 && b.window.max == 1;
    at = a_ends || !b_ends ? a.side.PointAt(t) : b.side.PointAt(u);
    if (IsWithin(t, a.window, a.side) && IsWithin(u, b.window, b.side)) return true;
    // Where they are nearly parallel, rounding moves the crossing far beyond the end of one that ends at the other.
    return a.EndsOn(b, at) || b.EndsOn(a, at);
}

/// Where two sides meet of which at least one is a curve. Up to four points.
static int IntersectCurves(const Part& a, const Part& b, CGePoint* points) {
    const GeCurve& curve = a.curve ? *a.curve : *b.curve;
    // Read anew for every pair, so a change of the global tolerance takes effect at once.
    const double tolerance = GeCircleTolerance + curve.GetRounding();
    int count, held = 0;
    if (a.curve && b.curve)
        count = a.curve->IsCircle() && b.curve->IsCircle()
                    ? GeIntersectCircles(a.curve->GetCircle(), b.curve->GetCircle(), tolerance, points)
                    : IntersectEllipses(*a.curve, *b.curve, tolerance, points);
    else if (const CGeLine& line = a.curve ? b.side : a.side; curve.IsCircle())
        count = GeIntersectLineCircle(line, {-Endless, Endless}, curve.GetCircle(), tolerance, points);
    else
        count = IntersectLineEllipse(line, curve, tolerance, points);
    // The points belong to whole ellipses and endless lines up to here. Filtering in place is
    // possible because `held` never overtakes `i`.
    for (int i = 0; i < count; ++i)
        if (a.Holds(points[i]) && b.Holds(points[i])) points[held++] = points[i];
    // If no point is left, an end of one side that lies on the other still counts as a single
    // point.
    return held ? held : a.EndsOn(b, points[0]) || b.EndsOn(a, points[0]);
}

/* Chains. */

namespace {

/// Boxes round every eight sides of a chain that ends, round every eight of those, and so on.
class ChainBoxes {
public:
    static constexpr size_t Fan = 8;

    explicit ChainBoxes(const GeTrack& chain) {
        const size_t sides = chain.sides.size();
        // An eighth, a sixty-fourth and so on of the sides add up to a seventh; the extra Fan
        // leaves room for groups that are not full.
        boxes.reserve(sides / Fan * Fan / (Fan - 1) + Fan);
        for (size_t i = 0; i < sides; i += Fan) {
            CGeRect box = chain.GetBox(chain.sides[i]);
            for (size_t k = i + 1; k < std::min(i + Fan, sides); ++k) box.AddRect(chain.GetBox(chain.sides[k]));
            boxes.push_back(box);
        }
        levels.push_back(0);
        // Each round groups the boxes of the round before, until one box holds everything. 100
        // sides give 13 boxes, then 2, then 1, and `levels` becomes 0, 13, 15.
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
        // The children begin at index * Fan, and this is the index behind the last one, cut off
        // where the level below ends. With 100 sides, box 1 of level 1 ends at min(16, 13) = 13.
        // Level 0 has no level below it and must not be passed.
        return std::min((index + 1) * Fan, levels[level] - levels[level - 1]);
    }

private:
    /// Level by level.
    std::vector<CGeRect> boxes;
    // Where each level begins in `boxes`.
    std::vector<size_t> levels;
};

}  // namespace

/// Sides meet a hair beyond their ends, too.
static CGeRect GetReach(const CGeRect& box) {
    // Without this margin the boxes would rule out pairs that the tests for sides accept. Widening
    // one box of a pair is enough.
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
        : a(a), b(b), hits(hits), once(IsLine(a) || IsLine(b)) {}

    // Points that the caller's vector already held count, too.
    bool IsFull() const { return hits.size() == GeMostHits; }
    void Try(size_t i, size_t k) {
        if (IsFull()) return;
        const Part from(a, i), to(b, k);
        if (CGePoint at; !from.curve && !to.curve) {
            if (IntersectLines(from, to, at)) Add(at);
            return;
        }
        CGePoint points[4];
        const std::span<CGePoint> found(points, static_cast<size_t>(IntersectCurves(from, to, points)));
        // The points are put in order along a's curve, or else along b's, but a track marked as a
        // circle doesn't set the order. If neither curve qualifies, they stay as found, which for
        // a line and a circle is along the line.
        if (const GeCurve* const along = from.curve && !a.is_circle ? from.curve : b.is_circle ? nullptr : to.curve)
            std::sort(found.begin(), found.end(), [&](const CGePoint& one, const CGePoint& other) {
                return along->GetTurnTo(one) < along->GetTurnTo(other);
            });
        for (const CGePoint& at : found) Add(at);
    }

private:
    const GeTrack &a, &b;
    std::vector<CGePoint>& hits;
    const bool once;

    static bool IsLine(const GeTrack& track) { return track.sides.size() == 1 && track.curves.empty(); }
    void Add(const CGePoint& at) {
        // Where a single straight line is involved, a point close to the last hit is the same
        // corner met by the next side. Between other chains such repeats are kept.
        const bool is_new = !once || hits.empty() || !GeIsNearPoint(hits.back(), at, GeTolerance + GeGetRounding(at));
        if (is_new && !IsFull()) hits.push_back(at);
    }
};

}  // namespace

static CGeRect GetSideBox(const GeTrack& chain, size_t side) {
    const GeWindow window = GetWindow(chain, side);
    // An endless side gets a box that overlaps everything finite, so it is not ruled out by its
    // stored points.
    return window.min == 0 && window.max == 1 ? chain.GetBox(chain.sides[side])
                                              : CGeRect(-Endless, -Endless, Endless, Endless);
}

static void IntersectSideBySide(const GeTrack& a, const GeTrack& b, Pairs& pairs) {
    // One box round all of `b` lets a side of `a` that is far from it be skipped without a look at
    // the single sides.
    CGeRect all = GetSideBox(b, 0);
    for (size_t k = 1; k < b.sides.size(); ++k) all.AddRect(GetSideBox(b, k));
    all = GetReach(all);
    for (size_t i = 0; i < a.sides.size(); ++i) {
        const CGeRect box = GetSideBox(a, i), reach = GetReach(box);
        if (!all.Overlaps(box)) continue;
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
        // Each step goes down one level in one of the trees, so the depth is at most the sum of
        // both tops. Sizing the lists beforehand matters: Compare keeps references to them while
        // it calls itself, and a later resize would invalidate those.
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
    // Sides of `b` near the current group of `a`, with their boxes. It can be shared because
    // CompareSides doesn't call itself.
    std::vector<std::pair<size_t, CGeRect>> near;

    void Compare(size_t level_a, size_t index, size_t level_b, size_t depth) {
        if (pairs.IsFull()) return;
        const std::vector<size_t>& others = touching[depth];
        if (level_a == 0 && level_b == 0) return CompareSides(index, others);
        std::vector<size_t>& next = touching[depth + 1];
        // The taller tree is opened first, and `b` when they are equal. Boxes of `b` stay together
        // in one list while those of `a` are followed one by one; going down pair by pair would
        // mix up the order of the hits along `a`.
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
            // The list is reused for each child, which is possible because the call for the
            // previous one has returned.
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
                if (const CGeRect box = b.GetBox(b.sides[k]); reach.Overlaps(box)) near.emplace_back(k, box);
        if (near.empty()) return;
        // Sides of `a` form the outer loop and `near` is in rising order, so the hits come in the
        // order that the plain loop gives.
        for (size_t i = group * Fan; i < std::min((group + 1) * Fan, a.sides.size()); ++i) {
            const CGeRect side = GetReach(a.GetBox(a.sides[i]));
            for (const auto& [k, box] : near)
                if (side.Overlaps(box)) pairs.Try(i, k);
        }
    }
};

}  // namespace

void GeIntersect(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits) {
    if (a.sides.empty() || b.sides.empty()) return;
    Pairs pairs(a, b, hits);
    // The trees are built from boxes of sides that end, so an endless side forces the plain loop
    // however long the chains are.
    const bool is_endless = a.no_start || a.no_end || b.no_start || b.no_end;
    // Trees don't pay off if one chain fits into a single group: 8 sides against 5000 are tried
    // directly, 9 against 9 go through the boxes.
    const bool is_short = std::min(a.sides.size(), b.sides.size()) <= ChainBoxes::Fan;
    is_short || is_endless ? IntersectSideBySide(a, b, pairs) : Descent(a, b, pairs).Run();
}
