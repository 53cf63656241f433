#include "geometry/fillet.h"

#include <iterator>

namespace {

/// How a way turns at a corner.
struct Turn {
    CGePoint in, out;
    double angle = 0;
    bool left = false;
    /// Of half the angle; 0 at a corner that counts as straight.
    double tangent = 0;

    Turn(const CGePoint& before, const CGePoint& corner, const CGePoint& after)
        : in(GeUnitDirection(before, corner)), out(GeUnitDirection(corner, after)) {
        const double cross = in.x * out.y - in.y * out.x;
        angle = std::atan2(std::fabs(cross), in.x * out.x + in.y * out.y);
        left = cross > 0;
        if (angle >= 1e-9) tangent = std::tan(angle * 0.5);
    }
    /// From the corner to the arc's middle, for a radius of 1: the root of 1 + tangent^2, less 1, in a form that small
    /// angles don't spoil.
    double GetApex() const { return tangent * tangent / (std::sqrt(1 + tangent * tangent) + 1); }
};

}  // namespace

bool GeFilletCorner(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double radius,
                    GeFillet& fillet) {
    const Turn turn(before, corner, after);
    const double length = radius * turn.tangent, room = std::min(GeDistance(before, corner), GeDistance(corner, after));
    // A radius worked out to use up a leg must not fail for its last digit.
    if (!GeIsSize(length) || length > room * (1 + 1e-12)) return false;
    fillet.start = corner - turn.in * length;
    fillet.end = corner + turn.out * length;
    // The middle lies on the way from the corner to the centre.
    const CGePoint inwards = GeUnitDirection({}, turn.out - turn.in);
    fillet.middle = corner + inwards * (radius * turn.GetApex());
    fillet.bulge = std::tan(turn.angle * 0.25) * (turn.left ? 1 : -1);
    return true;
}

bool GeFilletTangentLength(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double radius,
                           double* tangent, double* apex) {
    if (!GeIsSize(radius)) return false;
    const Turn turn(before, corner, after);
    if (tangent) *tangent = radius * turn.tangent;
    if (apex) *apex = radius * turn.GetApex();
    return true;
}

/// What is left of a size for a radius of 1.
static double DivideSize(double size, double by) { return GeIsSize(size) && by > 0 ? size / by : 0; }

double GeFilletRadiusFromTangent(const CGePoint& before, const CGePoint& corner, const CGePoint& after,
                                 double tangent) {
    return DivideSize(tangent, Turn(before, corner, after).tangent);
}

double GeFilletRadiusFromApex(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double apex) {
    return DivideSize(apex, Turn(before, corner, after).GetApex());
}

bool QmFilletState::SetLines(const CGeLine& first, const CGeLine& second) {
    double t;
    valid = GeIntersectLinesParam(first, second, t) == LinesCross;
    if (!valid) return false;
    const CGePoint corner = first.PointAt(t);
    const auto far_end = [&](const CGeLine& line) {
        return GeDistance(line.start, corner) > GeDistance(line.end, corner) ? line.start : line.end;
    };
    std::fill(std::begin(points), std::end(points), corner);
    points[0] = far_end(first);
    points[4] = far_end(second);
    return true;
}

bool QmFilletState::Fillet(double radius, double apex, double tangent) {
    if (!valid) return false;
    const CGePoint &before = points[0], &corner = points[5], &after = points[4];
    if (!(radius > 0) && !(apex > 0) && !(tangent > 0)) {
        points[1] = points[2] = points[3] = corner;
        return true;
    }
    if (!(radius > 0))
        radius = apex > 0 ? GeFilletRadiusFromApex(before, corner, after, apex)
                          : GeFilletRadiusFromTangent(before, corner, after, tangent);
    GeFillet fillet;
    if (!GeFilletCorner(before, corner, after, radius, fillet)) return false;
    points[1] = fillet.start;
    points[2] = fillet.middle;
    points[3] = fillet.end;
    return true;
}
