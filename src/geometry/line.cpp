#include "geometry/line.h"

#include <iterator>

void CGeLine::Offset(double distance) {
    const double side = GetAngle() - HalfPi;
    start.MovePolar(side, distance);
    end.MovePolar(side, distance);
}

void CGeLine::Extend(double before_start, double behind_end) {
    const double angle = GetAngle();
    if (before_start != 0) start.MovePolar(angle, -before_start);
    if (behind_end != 0) end.MovePolar(angle, behind_end);
}

void CGeLine::TurnAboutMid() {
    const CGePoint mid = GetMidPoint(), half = end - mid, turned(half.y, -half.x);
    start = mid - turned;
    end = mid + turned;
}

CGeLine CGeXline::GetLine() const {
    return {ray ? base : GePolarPoint(base, angle, -GeFarDistance), GePolarPoint(base, angle, GeFarDistance)};
}

int GeClassifyPointToSegment(const CGeLine& segment, const CGePoint& point) {
    const CGePoint d = segment.end - segment.start, p = point - segment.start;
    const double cross = d.x * p.y - d.y * p.x;
    if (cross > GeTolerance) return LeftOfSegment;
    if (cross < -GeTolerance) return RightOfSegment;
    if (d.x * p.x < -GeTolerance || d.y * p.y < -GeTolerance) return BehindStart;
    if (GeIsNearPoint(point, segment.start, GeTolerance)) return AtStart;
    if (GeIsNearPoint(point, segment.end, GeTolerance)) return AtEnd;
    return std::hypot(p.x, p.y) > std::hypot(d.x, d.y) ? BeyondEnd : OnSegment;
}

GeWindow GeParamWindow(const CGeLine& line) {
    const double hair = 1e-5 / std::max(1.0, line.GetLength());
    return {-hair, 1 + hair};
}

static bool IsParallel(double denominator) { return -GeTolerance <= denominator && denominator <= GeTolerance; }

/// Where `a` crosses the endless line `b`: t is `over` divided by `under`.
struct Crossing {
    double over, under;

    Crossing(const CGeLine& a, const CGeLine& b) {
        const CGePoint normal(b.end.y - b.start.y, b.start.x - b.end.x), from = a.start - b.start, along = a.end - a.start;
        over = -(normal.x * from.x + normal.y * from.y);
        under = normal.x * along.x + normal.y * along.y;
    }
};

int GeIntersectLinesParam(const CGeLine& a, const CGeLine& b, double& t) {
    const Crossing at(a, b);
    if (IsParallel(at.under)) return GeClassifyPointToSegment(b, a.start) <= RightOfSegment ? LinesParallel : LinesCollinear;
    t = at.over / at.under;
    return LinesCross;
}

int GeIntersectSegmentsEx(const CGeLine& a, const CGeLine& b, GeWindow window_a, GeWindow window_b, CGePoint* point) {
    double t = 0, u = 0;
    const int lines = GeIntersectLinesParam(a, b, t);
    const auto answer = [&](int relation, const CGePoint& at) {
        if (point) *point = at;
        return relation;
    };
    if (lines == LinesParallel) return answer(SegmentsParallel, {});

    double joint = -1;
    if (GeIsNearPoint(a.end, b.start, GeTolerance))
        joint = GeAngleAtVertex(a.end, b.end, a.start);
    else if (GeIsNearPoint(a.end, b.end, GeTolerance))
        joint = GeAngleAtVertex(a.end, b.start, a.start);
    if (joint >= 0) {
        const bool goes_on = std::fabs(joint - Pi) < 0.01;
        return answer(lines == LinesCross || goes_on ? SegmentsMeet : SegmentsFold, a.end);
    }
    if (lines == LinesCollinear) return SegmentsFold;

    const CGePoint at = a.PointAt(t);
    if (!(window_a.min <= t && t <= window_a.max)) return answer(SegmentsMiss, at);
    const bool hit = GeIntersectLinesParam(b, a, u) == LinesCross && window_b.min <= u && u <= window_b.max;
    return answer(hit ? SegmentsMeet : SegmentsMiss, at);
}

bool GeIntersectLineLine(const CGeLine& a, const CGeLine& b, int bounds, CGePoint& point) {
    const Crossing on_b(b, a);
    if (IsParallel(on_b.under)) {
        if (GeIsSameSegment(a, b) || GeIsReversedSegment(a, b)) return false;
        for (const CGePoint& end : {b.start, b.end})
            if (a.start == end || a.end == end) {
                point = end;
                return true;
            }
        return false;
    }
    const Crossing on_a(a, b);
    const double u = on_b.over / on_b.under, t = on_a.over / on_a.under;
    const auto within = [](double at, const CGeLine& line) {
        const GeWindow window = GeParamWindow(line);
        return window.min <= at && at <= window.max;
    };
    if (bounds < BothBounded || bounds > BothInfinite) return false;
    if ((bounds == BothBounded || bounds == FirstBounded) && !within(t, a)) return false;
    if ((bounds == BothBounded || bounds == SecondBounded) && !within(u, b)) return false;
    point = bounds == BothBounded || bounds == FirstBounded ? a.PointAt(t) : b.PointAt(u);
    return true;
}

bool GeSegmentsCross(const CGeLine& a, const CGeLine& b) {
    double t, u;
    return GeIntersectLinesParam(a, b, t) == LinesCross && 0 < t && t < 1 && GeIntersectLinesParam(b, a, u) == LinesCross &&
           0 < u && u < 1;
}

bool GeSegmentCrossesAny(const CGeLine& segment, const CGeLine (&sides)[4]) {
    return std::any_of(std::begin(sides), std::end(sides), [&](const CGeLine& side) { return GeSegmentsCross(segment, side); });
}

bool GeIsSameSegment(const CGeLine& a, const CGeLine& b) {
    return GeIsNearPoint(a.start, b.start, GeTolerance) && GeIsNearPoint(a.end, b.end, GeTolerance);
}

bool GeIsReversedSegment(const CGeLine& a, const CGeLine& b) { return GeIsSameSegment(a, {b.end, b.start}); }

double GeSignedDistToLine(const CGeLine& segment, const CGePoint& point) {
    const CGePoint u = GeUnitDirection(segment.start, segment.end), p = point - segment.start;
    return u.IsNonZero() ? u.y * p.x - u.x * p.y : std::hypot(p.x, p.y);
}

GeProjection GeProjectPointOnLine(const CGeLine& line, const CGePoint& point) {
    const CGePoint u = GeDirFromAngle(line.GetAngle()), p = point - line.start;
    const double along = p.x * u.x + p.y * u.y;
    return {along, line.start + u * along, std::fabs(u.x * p.y - u.y * p.x)};
}

double GeNearestPointOnSegment(const CGeLine& segment, const CGePoint& point, CGePoint* nearest) {
    const GeProjection on = GeProjectPointOnLine(segment, point);
    const bool inside = on.along >= 0 && on.along <= segment.GetLength();
    const CGePoint at = inside ? on.foot : on.along < 0 ? segment.start : segment.end;
    if (nearest) *nearest = at;
    return inside ? on.distance : GeDistance(point, at);
}

int GePerpendicularFoot(const CGeLine& line, const CGePoint& point, CGePoint* foot) {
    const CGePoint d = line.end - line.start, p = point - line.start;
    const double length2 = d.x * d.x + d.y * d.y;
    if (length2 == 0) {
        if (foot) *foot = {};
        return OnSegment;
    }
    const double t = (p.x * d.x + p.y * d.y) / length2;
    if (foot) *foot = line.PointAt(t);
    return t < 0 ? BehindStart : t > 1 ? BeyondEnd : t == 0 ? AtStart : t == 1 ? AtEnd : OnSegment;
}

double GeDistPointToLine(const CGePoint& point, const CGeLine& line) {
    CGePoint foot;
    GePerpendicularFoot(line, point, &foot);
    return GeDistance(point, foot);
}

bool GeSegmentCrossesRect(const CGeLine& segment, const CGeRect& box) {
    const CGePoint &s = segment.start, d = segment.end - s;
    if (d.x == 0 || d.y == 0) return box.Overlaps(segment.GetExtents());

    const CGeRect range = segment.GetExtents();
    for (double y : {box.ymin, box.ymax}) {
        const double x = s.x + (y - s.y) / d.y * d.x;
        if (range.ymin <= y && y <= range.ymax && box.xmin <= x && x <= box.xmax) return true;
    }
    for (double x : {box.xmin, box.xmax}) {
        const double y = s.y + (x - s.x) / d.x * d.y;
        if (range.xmin <= x && x <= range.xmax && box.ymin <= y && y <= box.ymax) return true;
    }
    return false;
}
