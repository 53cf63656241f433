/*
 * Works out the points, directions and extents of a circular arc and moves or reshapes it. The end
 * is not stored but reckoned as start plus sweep, so changing the start alone turns the whole arc.
 * Tests of directions go through GetTurnTo, which measures along the direction of travel and so
 * serves both signs of the sweep.
 */
#include "geometry/arc.h"

#include "geometry/turn.h"

void CGeArc::SetSweep(double value) {
    const double size = std::fabs(value);
    // Written so that NaN fails as well and leaves the old sweep.
    if (!(size > 0.0001 && size < HUGE_VAL)) return;
    const double rest = std::fmod(size, TwoPi);
    // A sweep of 7 becomes about 0.717, while 4 pi leaves no rest and becomes a full turn instead
    // of nothing.
    sweep = std::copysign(size <= TwoPi ? size : rest > 0.0001 ? rest : TwoPi, value);
}

/// By one turn; a full turn stays.
static double PutInTurn(double angle) { return angle < 0 ? angle + TwoPi : angle > TwoPi ? angle - TwoPi : angle; }

// One correction is enough as long as the start lies within one turn and the sweep is at most a
// full one.
double CGeArc::GetEndAngle() const { return PutInTurn(start + sweep); }

double CGeArc::GetEndTangentAngle() const { return PutInTurn(GetEndAngle() + (sweep >= 0 ? HalfPi : -HalfPi)); }

double CGeArc::GetTurnTo(double angle) const {
    const double turn = GeWrapAngle(sweep >= 0 ? angle - start : start - angle);
    // A direction a hair before the start would otherwise count as nearly a full turn away.
    return turn > TwoPi - GetHair() ? 0 : turn;
}

CGeRect CGeArc::GetExtents() const {
    CGeRect box(GetStartPoint(), GetEndPoint());
    // Between the ends, only the four axis directions can be extreme.
    const CGePoint axes[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    for (int i = 0; i < 4; ++i)
        if (GetTurnTo(i * HalfPi) < std::fabs(sweep)) box.AddPoint(center + axes[i] * radius);
    // From a half turn on, the box of the arc already holds the centre.
    if (sector && std::fabs(sweep) < Pi) box.AddPoint(center);
    return box;
}

void CGeArc::GetPoints(int count, std::vector<CGePoint>& points) const {
    count = std::max(count, 3);
    points.resize(static_cast<size_t>(count));
    CGePoint* const out = points.data();
    // Index of the arc's end. A sector gives up one point for its centre, so 3 points are start,
    // end and centre.
    const int last = count - 1 - sector;
    GeTurn(start, sweep / last, last, [&](int i, double x, double y) {
        out[i] = {center.x + radius * x, center.y + radius * y};
    });
    // The very point that the arc's end is elsewhere.
    out[last] = GetEndPoint();
    if (sector) out[last + 1] = center;
}

CGePoint CGeArc::PointAtDistance(double distance, double* angle) const {
    // Not limited to the sweep: a negative distance lies before the start, a long one beyond the
    // end.
    const double at = start + (sweep >= 0 ? distance : -distance) / radius;
    if (angle) *angle = GeNormalizeAngle(at);
    return PointAt(at);
}

int CGeArc::GetTangentPoints(const CGePoint& from, CGePoint (&points)[2]) const {
    if (!(GeDistance(from, center) > radius)) return 0;
    CGePoint found[2];
    GeTangentPointsOfCircle(from, {center, radius * 0.9999}, found);
    int count = 0;
    for (const CGePoint& p : found)
        if (IsPointInSweep(p)) points[count++] = p;
    return count;
}

bool CGeArc::CrossesRect(const CGeRect& box) const {
    if (sector &&
        (GeSegmentCrossesRect({center, GetStartPoint()}, box) || GeSegmentCrossesRect({center, GetEndPoint()}, box)))
        return true;
    // Where the circle crosses the sides of the box. Here the arc's end counts too.
    const auto sweeps = [&](double x, double y) {
        return GetTurnTo(CGePoint(x, y).GetAngle()) <= std::fabs(sweep) + GetHair();
    };
    for (double side : {box.xmin, box.xmax}) {
        // With radius 5 and a side 3 from the centre, half is 4. A side beyond the circle gives
        // NaN, which fails the comparisons below.
        const double x = side - center.x, half = std::sqrt(radius * radius - x * x);
        for (double y : {half, -half})
            if (box.ymin <= center.y + y && center.y + y <= box.ymax && sweeps(x, y)) return true;
    }
    for (double side : {box.ymin, box.ymax}) {
        const double y = side - center.y, half = std::sqrt(radius * radius - y * y);
        for (double x : {half, -half})
            if (box.xmin <= center.x + x && center.x + x <= box.xmax && sweeps(x, y)) return true;
    }
    return false;
}

void CGeArc::Rotate(const CGePoint& about, double angle) {
    GeRotatePoint(about, center, angle);
    SetStartAngle(start + angle);
}

void CGeArc::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    GeScalePoint(base, center, sx, sy);
    if (sx > 0 && sy > 0) {
        radius *= std::min(sx, sy);
        return;
    }
    // A negative factor turns the arc or mirrors it.
    const CGePoint from = GeDirFromAngle(start), to = GeDirFromAngle(start + sweep);
    const CGePoint new_from(from.x * sx, from.y * sy), new_to(to.x * sx, to.y * sy);
    // One negative factor mirrors and reverses the travel; two only turn the arc. With -1 and 1,
    // an arc from 0 to pi/2 starts at pi and sweeps -pi/2.
    const bool clockwise = (sweep < 0) != ((sx < 0) != (sy < 0));
    const double turn = GeWrapAngle((new_to.GetAngle() - new_from.GetAngle()) * (clockwise ? -1 : 1));
    constexpr double hair = 1e-9;
    // Both ends of a full circle have the same direction, so rounding may give a turn of nearly 0
    // or nearly 2 pi.
    const bool full = turn < hair || turn > TwoPi - hair;
    radius *= GeLength(new_from.x, new_from.y);
    start = new_from.GetAngle();
    sweep = (full ? TwoPi : turn) * (clockwise ? -1 : 1);
}

void CGeArc::Mirror(const CGePoint& a, const CGePoint& b) {
    GeMirrorPoint(a, b, center);
    start = GeMirrorAngle(a, b, start);
    sweep = -sweep;
}

bool CGeArc::Offset(double distance) {
    if (!GeIsVisibleSize(radius + distance)) return false;
    radius += distance;
    return true;
}

bool CGeArc::Insert(const CGeInsertLink* chain) {
    CGeCircle circle(center, radius);
    if (!circle.Insert(chain)) return false;
    if (!chain) return true;
    // Must come before centre and radius are replaced, because GetStartPoint still needs the old
    // ones.
    start = GeAngleOfLine(circle.center, GeTransformedPoint(chain, GetStartPoint()));
    if (GeIsMirrored(chain)) sweep = -sweep;
    center = circle.center;
    radius = circle.radius;
    return true;
}

void CGeArc::Lengthen(double distance) {
    // With radius 10, sweep 1 and distance 1, each end moves by 0.1 and the sweep becomes 1.2. A
    // negative distance shortens the arc.
    const double turn = distance / radius, size = std::fabs(sweep) + 2 * turn;
    if (!(size > 0.0001 && size < TwoPi)) return;
    SetStartAngle(start + (sweep >= 0 ? -turn : turn));
    SetSweep(std::copysign(size, sweep));
}
