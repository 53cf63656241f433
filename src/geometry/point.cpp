#include "geometry/point.h"

constinit GePolarCache PolarCache;

double CGePoint::GetAngle() const {
    if (x == 0) return y == 0 ? 0 : y > 0 ? HalfPi : ThreeHalfPi;
    if (y == 0) return x > 0 ? 0 : Pi;
    const double a = std::atan(y / x);
    return x < 0 ? a + Pi : y > 0 ? a : a + TwoPi;
}

double GeAngleOfLine(const CGePoint& from, const CGePoint& to) { return (to - from).GetAngle(); }

double GeAngleAtVertex(const CGePoint& vertex, const CGePoint& a, const CGePoint& b) {
    const double angle = GeAngleOfLine(vertex, a) - GeAngleOfLine(vertex, b);
    return angle < 0 ? angle + TwoPi : angle;
}

double GeNormalizeAngle(double angle) {
    // Written so that "not a number" gives 0 too.
    if (!(std::fabs(angle) <= 1e6)) return 0;
    if (angle < 0 || angle >= TwoPi) {
        angle = std::fmod(angle, TwoPi);
        if (angle < 0) angle += TwoPi;
    }
    return angle < 1e-6 || angle > TwoPi - 1e-6 ? 0 : angle;
}

CGePoint GeUnitDirection(const CGePoint& from, const CGePoint& to) {
    const double length = GeDistance(from, to);
    return length == 0 ? CGePoint() : CGePoint((to.x - from.x) / length, (to.y - from.y) / length);
}

double GeSignedDistAlong(const CGePoint& p, const CGePoint& reference, double angle) {
    const CGePoint d = p - reference;
    const double along = d.x * std::cos(angle) + d.y * std::sin(angle);
    return along < 0 ? -GeDistance(p, reference) : GeDistance(p, reference);
}

/// Reflects about the line through `on` with the direction (dx, dy). Working from a point of the line keeps the figures
/// small, so that nothing is lost at map coordinates.
static void MirrorAbout(CGePoint& p, const CGePoint& on, double dx, double dy) {
    const double t = ((p.x - on.x) * dx + (p.y - on.y) * dy) / (dx * dx + dy * dy);
    p = {2 * (on.x + t * dx) - p.x, 2 * (on.y + t * dy) - p.y};
}

void GeMirrorPointSlope(CGePoint& p, double slope, double intercept) { MirrorAbout(p, {0, intercept}, 1, slope); }

void GeMirrorPoint(const CGePoint& a, const CGePoint& b, CGePoint& p) {
    if (a.x == b.x)
        p.x = 2 * a.x - p.x;
    else if (a.y == b.y)
        p.y = 2 * a.y - p.y;
    else
        MirrorAbout(p, a, b.x - a.x, b.y - a.y);
}
