/*
 * Keeps an ellipse or elliptic arc valid as it is set and changed, and turns it into points,
 * lengths and feet of perpendiculars. Start and sweep are directions seen from the centre, but
 * even drawing steps are taken in the parameter, so GetPoints and GetTrace first convert both ends
 * through GetLead. Place then carries points from the ellipse's own axes to the drawing. A sweep
 * of exactly 0 means closed; SetSweep brings near misses to that value, and the other methods rely
 * on it through IsClosed.
 */
#include "geometry/ellipse.h"

#include "geometry/trace.h"
#include "geometry/turn.h"

bool CGeEllipse::Set(const CGePoint& at, double value1, double value2, double turned, double from, double swept) {
    center = at;
    rotation = turned;
    start = from;
    // After the start, because a sweep that closes the ellipse also sets the start to 0.
    SetSweep(swept);
    sector = false;
    return SetRadii(value1, value2);
}

bool CGeEllipse::SetRadii(double value1, double value2) {
    if (!GeIsSize(value1) || !GeIsSize(value2)) return false;
    if (keep_major && value1 < value2) std::swap(value1, value2);
    radius1 = value1;
    radius2 = value2;
    return true;
}

bool CGeEllipse::SetRadius1(double value) {
    if (!GeIsSize(value)) return false;
    // Clamped rather than refused: with radii 5 and 3, a value of 2 gives 3 and still answers
    // true.
    radius1 = keep_major ? std::max(value, radius2) : value;
    return true;
}

bool CGeEllipse::SetRadius2(double value) {
    if (!GeIsSize(value)) return false;
    radius2 = keep_major ? std::min(value, radius1) : value;
    return true;
}

bool CGeEllipse::SetRatio(double ratio) {
    if (ratio == 0) ratio = 1;
    if (!GeIsSize(ratio * radius1) || (ratio > 1 && keep_major)) return false;
    radius2 = ratio * radius1;
    return true;
}

void CGeEllipse::SetSweep(double value) {
    if (!std::isfinite(value)) return;
    // The remainder keeps its sign: 7 becomes about 0.717 and -7 about -0.717, while two full
    // turns leave 0 and close the ellipse.
    sweep = std::fabs(value) > TwoPi ? std::fmod(value, TwoPi) : value;
    if (std::fabs(sweep) < 0.001 || std::fabs(sweep) > TwoPi - 0.001) start = sweep = 0;
}

/// From the ellipse's own axes to the drawing.
static CGePoint Place(const CGeEllipse& e, const CGePoint& axis, double x, double y) {
    return {e.center.x + x * axis.x - y * axis.y, e.center.y + x * axis.y + y * axis.x};
}

CGePoint CGeEllipse::PointAtAngle(double angle) const {
    const CGePoint u = GeDirFromAngle(angle);
    // Where the ray in this direction leaves the ellipse. Radii 4 and 2 at 45 degrees give 8 /
    // 3.162, about 2.53.
    const double distance = radius1 * radius2 / GeLength(radius2 * u.x, radius1 * u.y);
    return Place(*this, GeDirFromAngle(rotation), distance * u.x, distance * u.y);
}

CGePoint CGeEllipse::PointAtParam(double param) const {
    const CGePoint u = GeDirFromAngle(param);
    return Place(*this, GeDirFromAngle(rotation), radius1 * u.x, radius2 * u.y);
}

double CGeEllipse::GetEndAngle() const {
    const double end = start + sweep;
    return end < 0 ? end + TwoPi : end > TwoPi ? end - TwoPi : end;
}

void CGeEllipse::GetAxisPoints(CGePoint (&points)[4]) const {
    const CGePoint u = GeDirFromAngle(rotation), along = u * radius1, across = CGePoint(-u.y, u.x) * radius2;
    points[0] = center + along;
    points[1] = center - along;
    points[2] = center + across;
    points[3] = center - across;
}

double CGeEllipse::GetLength() const {
    const double a = radius1, b = radius2;
    // Ramanujan's approximation; for equal radii it comes to 2 * Pi * a.
    if (IsClosed()) return Pi * (3 * (a + b) - std::sqrt((a + 3 * b) * (3 * a + b)));
    // Even chords of at most half a degree.
    const int chords = static_cast<int>(std::ceil(std::fabs(sweep) / (Pi / 360)));
    double length = 0;
    CGePoint before;
    GeTurn(start, sweep / chords, chords + 1, [&](int i, double x, double y) {
        const CGePoint at = CGePoint(x, y) * (a * b / GeLength(b * x, a * y));
        if (i) length += GeDistance(before, at);
        before = at;
    });
    return length;
}

double CGeEllipse::GetTurnTo(const CGePoint& point) const {
    // Measured the way the arc runs, so a clockwise one flips the sign. A point a hair before the
    // start would come out as almost a full turn, and counts as the start instead.
    const double away = GeAngleOfLine(center, point) - rotation - start, turn = GeWrapAngle(sweep >= 0 ? away : -away);
    return turn > TwoPi - GetHair() ? 0 : turn;
}

bool CGeEllipse::IsPointInSweep(const CGePoint& point) const {
    // The start belongs to the sweep, the end does not.
    return IsClosed() || GetTurnTo(point) < std::fabs(sweep) - GetHair();
}

int CGeEllipse::GetFeet(const CGePoint& from, CGePoint (&feet)[4]) const {
    const CGePoint axis = GeDirFromAngle(rotation), to = from - center;
    const double along = to.x * axis.x + to.y * axis.y, across = to.y * axis.x - to.x * axis.y;
    // How far the way to the point at a parameter leans along the ellipse: at a foot, not at all.
    const auto leans_back = [&](double param) {
        const CGePoint u = GeDirFromAngle(param);
        const double bend = (radius2 - radius1) * (radius2 + radius1) * u.x * u.y;
        // The dot product of the tangent with the way from `from` to the point. Its sign changes
        // at a foot, which the loop below looks for in steps of 2 degrees. From the centre of a
        // circle it is 0 throughout, and no foot is found.
        return bend + radius1 * along * u.y - radius2 * across * u.x < 0;
    };
    // Off the axes, on which there are feet too often.
    constexpr double first = 0.01, step = Pi / 90;
    int count = 0;
    for (int i = 0; i < 180 && count < 4; ++i) {
        double low = first + i * step, high = first + (i + 1) * step;
        const bool back = leans_back(low);
        if (leans_back(high) == back) continue;
        // 48 halvings shrink the 2 degree step to about 1e-16.
        for (int halved = 0; halved < 48; ++halved) {
            const double middle = (low + high) / 2;
            (leans_back(middle) == back ? low : high) = middle;
        }
        feet[count++] = PointAtParam(low);
    }
    return count;
}

/// What the parameter is ahead of the direction: less than a quarter turn, and without a jump at any angle.
static double GetLead(double angle, double radius1, double radius2) {
    const CGePoint u = GeDirFromAngle(angle);
    // The tangent of the parameter is radius1 / radius2 times that of the direction; this is the
    // difference of the two angles. Radii 2 and 1 at 45 degrees give atan(1/3), about 18.4, and
    // the parameter 63.4.
    return std::atan2((radius1 - radius2) * u.x * u.y, radius2 * u.x * u.x + radius1 * u.y * u.y);
}

double GeEllipseParamAngle(double angle, double ratio) { return GeWrapAngle(angle + GetLead(angle, 1, ratio)); }

void CGeEllipse::GetPoints(int count, std::vector<CGePoint>& points) const {
    if (count < 2) {
        points = {GetStartPoint(), GetStartPoint() + CGePoint(1, 0)};
        return;
    }
    points.resize(static_cast<size_t>(count));
    const CGePoint axis = GeDirFromAngle(rotation);
    const auto put = [&, out = points.data()](int i, double x, double y) {
        out[i] = Place(*this, axis, radius1 * x, radius2 * y);
    };
    if (IsClosed()) {
        GeTurn(0, TwoPi / count, count, put);
        return;
    }
    const double end = start + sweep, first = start + GetLead(start, radius1, radius2);
    // As the lead never jumps, the difference keeps the sign of the sweep, even across a full
    // turn's boundary.
    const double way = end + GetLead(end, radius1, radius2) - first;
    // A sector gives up one point for the centre. The rest have one step fewer than points, so
    // that the last falls on the arc's end.
    const int on_arc = count - sector;
    GeTurn(first, way / std::max(on_arc - 1, 1), on_arc, put);
    if (sector) points.back() = center;
}

void CGeEllipse::GetTrace(CGeTrace& trace) const {
    const CGePoint u = GeDirFromAngle(rotation), along = u * radius1, across = CGePoint(-u.y, u.x) * radius2;
    const double end = start + sweep, first = IsClosed() ? 0 : start + GetLead(start, radius1, radius2);
    trace.AddEllipse(center, along, across, first, IsClosed() ? TwoPi : end + GetLead(end, radius1, radius2) - first);
    if (sector) trace.AddPoint(center);
}

void CGeEllipse::GetVertexList(int count, CGeVertexList& outline) const {
    std::vector<CGePoint> points;
    GetPoints(std::max(count, 3), points);
    outline.SetPoints(points.data(), points.size(), IsClosed() || sector);
}

void CGeEllipse::Rotate(const CGePoint& about, double angle) {
    GeRotatePoint(about, center, angle);
    // The start stays, since it is measured from the first axis, which turns along.
    SetRotation(rotation + angle);
}

void CGeEllipse::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    const double factor = std::min(std::fabs(sx), std::fabs(sy));
    GeScalePoint(base, center, sx, sy);
    radius1 *= factor;
    radius2 *= factor;
    // A negative factor mirrors. The centre has been moved already, so lines through the origin do
    // for the angles; two negative factors mirror twice, and the sweep gets its sign back.
    if (sx < 0) MirrorAngles({0, 0}, {0, 1});
    if (sy < 0) MirrorAngles({0, 0}, {1, 0});
}

void CGeEllipse::Mirror(const CGePoint& a, const CGePoint& b) {
    center.Mirror(a, b);
    MirrorAngles(a, b);
}

bool CGeEllipse::Offset(double distance) {
    if (!GeIsVisibleSize(radius1 + distance)) return false;
    // Before radius1 changes, as the ratio needs its old value: radii 4 and 2 offset by 1 become 5
    // and 2.5.
    radius2 *= (radius1 + distance) / radius1;
    radius1 += distance;
    return true;
}

void CGeEllipse::MirrorAngles(const CGePoint& a, const CGePoint& b) {
    rotation = GeMirrorAngle(a, b, rotation);
    if (IsClosed()) return;
    start = GeWrapAngle(-start);
    sweep = -sweep;
}

void CGeEllipse::Lengthen(double distance) {
    // The distance becomes an angle on the mean radius, and each end moves by it. With radii 4 and
    // 2, a distance of 0.3 turns each end by 0.1, and a sweep of 1 grows to 1.2.
    const double turn = distance / ((radius1 + radius2) * 0.5), size = std::fabs(sweep) + 2 * turn;
    if (IsClosed() || !(size >= 0.001 && size < TwoPi)) return;
    SetStartAngle(start + (sweep >= 0 ? -turn : turn));
    SetSweep(std::copysign(size, sweep));
}

void CGeEllipse::RestoreState(const State& state) {
    // Written past the setters, so the saved values return unclamped. `keep_major` is not part of
    // the state and stays as it is.
    center = state.center;
    radius1 = state.radius1;
    radius2 = state.radius2;
    rotation = state.rotation;
    start = state.start;
    sweep = state.sweep;
    sector = state.sector;
}
