/*
 * Computes directions, angles, lengths and reflections of points in double precision. The angle of
 * a line starts as a difference vector whose direction `GetAngle` finds, with the axes handled
 * apart so that they come out exact. Polar steps and rotations go through one global cache of a
 * cosine and sine, so they write shared state.
 */
#include "geometry/point.h"

constinit GePolarCache PolarCache;

void GePolarCache::Compute(double to) {
    const CGePoint u = GeDirFromAngle(to);
    angle = to;
    cosine = u.x;
    sine = u.y;
}

CGePoint GeVector(double angle, double length) {
    const CGePoint way = GePolarPoint({}, angle, length);
    // A quarter turn with length 10 leaves x near 6e-16, which is below the limit of 1e-14 and
    // becomes 0.
    const double nothing = std::fabs(length) * 1e-15;
    return {std::fabs(way.x) > nothing ? way.x : 0, std::fabs(way.y) > nothing ? way.y : 0};
}

double GeLengthOfExtreme(double dx, double dy) {
    const double length = std::hypot(dx, dy);
    return length >= 0 ? length : HUGE_VAL;
}

double CGePoint::GetAngle() const {
    if (x == 0) return y == 0 ? 0 : y > 0 ? HalfPi : ThreeHalfPi;
    if (y == 0) return x > 0 ? 0 : Pi;
    // The arctangent covers only the right half plane: (-1, -1) gives pi/4, and adding pi makes it
    // 5 pi/4.
    const double a = std::atan(y / x), angle = x < 0 ? a + Pi : y > 0 ? a : a + TwoPi;
    // A hair below the x axis rounds to a full turn.
    return angle < TwoPi ? angle : 0;
}

double GeAngleOfLine(const CGePoint& from, const CGePoint& to) { return (to - from).GetAngle(); }

double GeAngleAtVertex(const CGePoint& vertex, const CGePoint& a, const CGePoint& b) {
    return GeWrapAngle(GeAngleOfLine(vertex, a) - GeAngleOfLine(vertex, b));
}

double GeNormalizeAngle(double angle) {
    if (std::fabs(angle) > 1e6) return 0;
    angle = GeWrapAngle(angle);
    return angle < 1e-6 || angle > TwoPi - 1e-6 ? 0 : angle;
}

CGePoint GeUnitDirection(const CGePoint& from, const CGePoint& to) {
    const double length = GeDistance(from, to);
    return length > 0 && length < HUGE_VAL ? CGePoint((to.x - from.x) / length, (to.y - from.y) / length) : CGePoint();
}

double GeSignedDistAlong(const CGePoint& p, const CGePoint& reference, double angle) {
    const CGePoint d = p - reference, u = GeDirFromAngle(angle);
    // Only the sign comes from the projection: at angle 0, (3, 4) seen from the origin gives 5,
    // not 3.
    return d.x * u.x + d.y * u.y < 0 ? -GeDistance(p, reference) : GeDistance(p, reference);
}

/// Reflects about the line through `on` with the unit direction `u`. Only the small way across the line is computed, so
/// that nothing is lost at map coordinates.
static void MirrorAbout(CGePoint& p, const CGePoint& on, const CGePoint& u) {
    const double across = 2 * ((p.x - on.x) * u.y - (p.y - on.y) * u.x);
    p = {p.x - across * u.y, p.y + across * u.x};
}

void GeMirrorPointSlope(CGePoint& p, double slope, double intercept) {
    MirrorAbout(p, {0, intercept}, GeUnitDirection({}, {1, slope}));
}

void GeMirrorPoint(const CGePoint& a, const CGePoint& b, CGePoint& p) {
    // Equal points count as a vertical line, as in `GeMirrorAngle`.
    if (a.x == b.x)
        p.x = 2 * a.x - p.x;
    else if (a.y == b.y)
        p.y = 2 * a.y - p.y;
    else
        MirrorAbout(p, a, GeUnitDirection(a, b));
}
