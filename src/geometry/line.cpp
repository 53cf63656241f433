/*
 * Reckons where lines and segments cross, on which side of a segment a point lies, and which point
 * of it is nearest. The crossing tests rest on `Cross`, which gives the place along its first line
 * as a share of that line's length; callers swap the two lines to learn the place along the other,
 * then apply their own limits. Parallel and collinear lines are told apart by classifying a point
 * of one against the other. Nothing is kept between calls, and output pointers may be null.
 */
#include "geometry/line.h"

#include <iterator>

void CGeLine::TurnAboutMid() {
    // All three are taken before `start` changes. From (0,0) to (2,0), `turned` is (0,-1), so the
    // line then runs from (1,1) to (1,-1).
    const CGePoint mid = GetMidPoint(), half = end - mid, turned(half.y, -half.x);
    start = mid - turned;
    end = mid + turned;
}

CGeLine CGeXline::GetLine() const {
    return {ray ? base : GePolarPoint(base, angle, -GeFarDistance), GePolarPoint(base, angle, GeFarDistance)};
}

bool CGeXline::CrossesRect(const CGeRect& box) const {
    const CGePoint d = GeDirFromAngle(angle);
    // How far along the line the box lies, by each axis.
    double from = ray ? 0 : -HUGE_VAL, to = HUGE_VAL;
    // Each call narrows the stretch `from`..`to` to what lies between two sides of the box. A
    // negative `way` meets the high side first. For a ray at x = 0 going right, a box from -5 to
    // -2 leaves 0..-2, which is empty.
    const auto cut = [&](double way, double low, double high) {
        // Without movement on this axis the base itself must lie between the sides, and there is
        // nothing to divide by.
        if (way == 0) return low <= 0 && 0 <= high;
        from = std::max(from, (way > 0 ? low : high) / way);
        to = std::min(to, (way > 0 ? high : low) / way);
        return from <= to;
    };
    return cut(d.x, box.xmin - base.x, box.xmax - base.x) && cut(d.y, box.ymin - base.y, box.ymax - base.y);
}

int GeClassifyPointToSegment(const CGeLine& segment, const CGePoint& point) {
    const CGePoint d = segment.end - segment.start, p = point - segment.start;
    const double cross = d.x * p.y - d.y * p.x;
    // This product is the distance from the line times the segment's length, so the longer the
    // segment, the nearer a point must be to count as on it.
    if (cross > GeTolerance) return LeftOfSegment;
    if (cross < -GeTolerance) return RightOfSegment;
    if (d.x * p.x < -GeTolerance || d.y * p.y < -GeTolerance) return BehindStart;
    if (GeIsNearPoint(point, segment.start, GeTolerance)) return AtStart;
    if (GeIsNearPoint(point, segment.end, GeTolerance)) return AtEnd;
    // Only points in line with the segment and not behind its start get here, so comparing lengths
    // is enough.
    return GeLength(p.x, p.y) > GeLength(d.x, d.y) ? BeyondEnd : OnSegment;
}

/// Where `a` crosses the endless line `b`, measured along `a`. False when they are parallel, or the figures are beyond
/// all reckoning.
static bool Cross(const CGeLine& a, const CGeLine& b, double& t) {
    // For a from (0,0) to (4,0) and b from (1,-1) to (1,1), `normal` is (2,0), `from` (1,-1) and
    // `along` (4,0), so t = 2 / 8 = 0.25.
    const CGePoint normal(b.end.y - b.start.y, b.start.x - b.end.x), from = b.start - a.start, along = a.end - a.start;
    const double under = normal.x * along.x + normal.y * along.y;
    // Short lines cross at small figures, too.
    const auto square = [](const CGePoint& p) { return p.x * p.x + p.y * p.y; };
    // The second test is relative: it asks for a sine above 1e-10 between the two, whatever their
    // lengths. A line without length fails both.
    const bool cross = std::fabs(under) > GeTolerance || under * under > 1e-20 * square(normal) * square(along);
    t = cross ? (normal.x * from.x + normal.y * from.y) / under : HUGE_VAL;
    return std::fabs(t) < HUGE_VAL;
}

int GeIntersectLinesParam(const CGeLine& a, const CGeLine& b, double& t) {
    if (Cross(a, b, t)) return LinesCross;
    // Relies on left and right being the two lowest values of `GePointOnSegment`.
    return GeClassifyPointToSegment(b, a.start) <= RightOfSegment ? LinesParallel : LinesCollinear;
}

int GeIntersectSegmentsEx(const CGeLine& a, const CGeLine& b, GeWindow window_a, GeWindow window_b, CGePoint* point) {
    double t = 0, u = 0;
    const int lines = GeIntersectLinesParam(a, b, t);
    const auto answer = [&](int relation, const CGePoint& at) {
        if (point) *point = at;
        return relation;
    };
    if (lines == LinesParallel) return answer(SegmentsParallel, {});

    // Stays negative unless the end of a touches an end of b, so the order of the segments
    // matters.
    double joint = -1;
    if (GeIsNearPoint(a.end, b.start, GeTolerance))
        joint = GeAngleAtVertex(a.end, b.end, a.start);
    else if (GeIsNearPoint(a.end, b.end, GeTolerance))
        joint = GeAngleAtVertex(a.end, b.start, a.start);
    if (joint >= 0) {
        // Collinear segments that share this end go straight on at an angle near Pi, and fold back
        // at one near 0.
        const bool goes_on = std::fabs(joint - Pi) < 0.01;
        return answer(lines == LinesCross || goes_on ? SegmentsMeet : SegmentsFold, a.end);
    }
    // The only return that leaves `*point` as it was.
    if (lines == LinesCollinear) return SegmentsFold;

    const CGePoint at = a.PointAt(t);
    if (!(window_a.min <= t && t <= window_a.max)) return answer(SegmentsMiss, at);
    const bool hit = GeIntersectLinesParam(b, a, u) == LinesCross && window_b.min <= u && u <= window_b.max;
    return answer(hit ? SegmentsMeet : SegmentsMiss, at);
}

static bool IsWithin(double t, const CGeLine& line) {
    if (0 <= t && t <= 1) return true;
    // The hair shrinks with length: at 1000 units it is 1e-8 of the line, still 1e-5 units.
    const GeWindow window = GeParamWindow(line);
    return window.min <= t && t <= window.max;
}

bool GeIntersectLineLine(const CGeLine& a, const CGeLine& b, int bounds, CGePoint& point) {
    double t, u;
    if (!Cross(a, b, t) || !Cross(b, a, u)) {
        // The same segment twice shares two ends, so no single point could be the answer.
        if (GeIsSameSegment(a, b) || GeIsReversedSegment(a, b)) return false;
        for (const CGePoint& end : {b.start, b.end})
            if (a.start == end || a.end == end) {
                point = end;
                return true;
            }
        return false;
    }
    const bool a_ends = bounds == BothBounded || bounds == FirstBounded;
    const bool b_ends = bounds == BothBounded || bounds == SecondBounded;
    if (bounds < BothBounded || bounds > BothInfinite || (a_ends && !IsWithin(t, a)) || (b_ends && !IsWithin(u, b)))
        return false;
    point = a_ends ? a.PointAt(t) : b.PointAt(u);
    return true;
}

bool GeSegmentsCross(const CGeLine& a, const CGeLine& b) {
    double t, u;
    return Cross(a, b, t) && 0 < t && t < 1 && Cross(b, a, u) && 0 < u && u < 1;
}

bool GeSegmentCrossesAny(const CGeLine& segment, const CGeLine (&sides)[4]) {
    return std::any_of(std::begin(sides), std::end(sides),
                       [&](const CGeLine& side) { return GeSegmentsCross(segment, side); });
}

bool GeIsSameSegment(const CGeLine& a, const CGeLine& b) {
    return GeIsNearPoint(a.start, b.start, GeTolerance) && GeIsNearPoint(a.end, b.end, GeTolerance);
}

bool GeIsReversedSegment(const CGeLine& a, const CGeLine& b) { return GeIsSameSegment(a, {b.end, b.start}); }

double GeSignedDistToLine(const CGeLine& segment, const CGePoint& point) {
    const CGePoint u = GeUnitDirection(segment.start, segment.end), p = point - segment.start;
    // Along (0,0) to (1,0), the point (0,-2) gives 2, being on the right. Without a direction the
    // plain distance is left, which has no side.
    return u.IsNonZero() ? u.y * p.x - u.x * p.y : GeLength(p.x, p.y);
}

GeProjection GeProjectPointOnLine(const CGeLine& line, const CGePoint& point) {
    const CGePoint u = line.GetDirection(), p = point - line.start;
    const double along = p.x * u.x + p.y * u.y;
    return {along, line.start + u * along, std::fabs(u.x * p.y - u.y * p.x)};
}

double GeNearestPointOnSegment(const CGeLine& segment, const CGePoint& point, CGePoint* nearest) {
    const GeProjection on = GeProjectPointOnLine(segment, point);
    // A segment without length counts as running right, so only a point straight above or below it
    // is inside, and its foot is then the start.
    const bool inside = on.along >= 0 && on.along <= segment.GetLength();
    const CGePoint at = inside ? on.foot : on.along > 0 ? segment.end : segment.start;
    if (nearest) *nearest = at;
    return inside ? on.distance : GeDistance(point, at);
}

int GePerpendicularFoot(const CGeLine& line, const CGePoint& point, CGePoint* foot) {
    const CGePoint d = line.end - line.start, p = point - line.start;
    // A share of the length, found without a root: on (0,0) to (4,0), the point (1,3) gives 4 / 16
    // = 0.25.
    const double t = (p.x * d.x + p.y * d.y) / (d.x * d.x + d.y * d.y);
    const bool found = std::fabs(t) < HUGE_VAL;
    if (foot) *foot = found ? line.PointAt(t) : CGePoint();
    return !found ? OnSegment : t < 0 ? BehindStart : t > 1 ? BeyondEnd : t == 0 ? AtStart : t == 1 ? AtEnd : OnSegment;
}

double GeDistPointToLine(const CGePoint& point, const CGeLine& line) {
    CGePoint foot;
    GePerpendicularFoot(line, point, &foot);
    return GeDistance(point, foot);
}

bool GeSegmentCrossesRect(const CGeLine& segment, const CGeRect& box) {
    const CGeRect range = segment.GetExtents();
    if (!box.Overlaps(range)) return false;
    const CGePoint &s = segment.start, d = segment.end - s;
    // Such a segment fills its own extents, so their overlap settles it. This also keeps zero out
    // of the divisions below.
    if (d.x == 0 || d.y == 0) return true;

    for (double y : {box.ymin, box.ymax}) {
        const double x = s.x + (y - s.y) / d.y * d.x;
        if (range.ymin <= y && y <= range.ymax && box.xmin <= x && x <= box.xmax) return true;
    }
    // Catches a segment that passes only through the left or right side.
    for (double x : {box.xmin, box.xmax}) {
        const double y = s.y + (x - s.x) / d.x * d.y;
        if (range.xmin <= x && x <= range.xmax && box.ymin <= y && y <= box.ymax) return true;
    }
    return false;
}
