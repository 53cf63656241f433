/*
 * Solves a road curve of entry clothoid, arc and exit clothoid, and finds points on it.
 * GeTransCurveSolve lays the curve out in a local frame with the corner of the roads at the
 * origin; GeTransCurvePoint reads that result, then turns and moves one point into the drawing.
 * Both take a clothoid's shape from GeClothoidPoint, whose precision follows the global
 * GeClothoidTerms. Changing that number between the two calls leaves the clothoids slightly off
 * the arc that was solved.
 */
#include "geometry/clothoid.h"

// One less than the highest index into the four-entry term tables, so it must stay within 0 to 2.
constinit int GeClothoidTerms = 1;

CGePoint GeClothoidPoint(double radius, double length, double along) {
    if (!(length > 0) || along == 0) return {};
    if (!(along > 0 && along < length)) along = length;
    // Powers of the angle at the point. Two terms are always used.
    constexpr double x_terms[] = {1, -1 / 10.0, 1 / 216.0, -1 / 9360.0};
    constexpr double y_terms[] = {1 / 3.0, -1 / 42.0, 1 / 1320.0, -1 / 75600.0};
    // The curvature grows evenly from 0 to 1 / radius, so the angle grows with the square of the
    // way. Radius 100 and length 50 give 0.25 at the end, and a point near (49.69, 4.15).
    const double angle = along * along / (2 * radius * length), square = angle * angle;
    double x = 0, y = 0;
    for (int i = GeClothoidTerms + 1; i >= 0; --i) {
        x = x * square + x_terms[i];
        y = y * square + y_terms[i];
    }
    return {along * x, along * angle * y};
}

/// How a clothoid moves the arc that follows it: the foot of its centre along the tangent, and the circle away from it.
static CGePoint GetShift(double radius, double spiral, const CGePoint& end) {
    return {end.x - radius * std::sin(spiral), end.y - radius * (1 - std::cos(spiral))};
}

bool GeTransCurveSolve(bool left, CGeTransCurve& curve, double deflection, double radius, double length1,
                       double length2) {
    CGeTransCurve& c = curve;
    if (!GeIsSize(deflection) || !GeIsSize(radius)) {
        c = {};
        return true;
    }
    c.left = left;
    c.deflection = deflection;
    c.radius = radius;
    c.length1 = length1;
    c.length2 = length2;
    const double spiral1 = length1 / (2 * radius), spiral2 = length2 / (2 * radius);
    // Too small a deflection fails here, with the inputs already stored and the other fields as
    // they were. Two lengths of 50 on radius 100 need at least 0.5.
    if (!(spiral1 + spiral2 <= deflection)) return false;
    c.spiral1 = spiral1;
    c.spiral2 = spiral2;
    c.arc_angle = deflection - spiral1 - spiral2;
    c.arc_length = radius * c.arc_angle;
    c.total_length = length1 + c.arc_length + length2;

    const CGePoint spiral_end1 = GeClothoidPoint(radius, length1, length1),
                   spiral_end2 = GeClothoidPoint(radius, length2, length2);
    const CGePoint moved1 = GetShift(radius, spiral1, spiral_end1), moved2 = GetShift(radius, spiral2, spiral_end2);
    c.shift1 = moved1.x;
    c.offset1 = moved1.y;
    c.shift2 = moved2.x;
    c.offset2 = moved2.y;
    // Clothoids of unequal length push the circle away from the two roads by different amounts.
    // This shifts length from one tangent to the other; with equal clothoids it is 0.
    const double half = std::tan(deflection * 0.5), uneven = (c.offset2 - c.offset1) / std::sin(deflection);
    c.tangent1 = c.shift1 + (radius + c.offset1) * half + uneven;
    c.tangent2 = c.shift2 + (radius + c.offset2) * half - uneven;
    c.external = (1 / std::cos(deflection * 0.5) - 1) * (radius + c.offset1);
    c.excess = c.tangent1 + c.tangent2 - c.total_length;

    const double side = left ? 1 : -1;
    const CGePoint out = GeDirFromAngle(side * deflection), inwards = CGePoint(-out.y, out.x) * side;
    c.start = {-c.tangent1, 0};
    c.end = out * c.tangent2;
    c.arc_start = c.start + CGePoint(spiral_end1.x, side * spiral_end1.y);
    c.arc_end = c.end - out * spiral_end2.x + inwards * spiral_end2.y;
    c.center = c.start + CGePoint(c.shift1, side * (radius + c.offset1));
    return true;
}

void GeTransCurveClear(CGeTransCurve& curve) { curve = {}; }

bool GeTransCurvePoint(const CGeTransCurve& c, const CGePoint& corner, double direction, double along, CGePoint& point,
                       double* travel) {
    // Set before the checks, so a failed call answers the corner and a travel of 0.
    point = corner;
    if (travel) *travel = 0;
    if (along == -1) along = c.total_length;
    if (c.radius == 0 || !(along >= 0 && along <= c.total_length + 0.00001)) return false;

    // The first half is measured from the start, the rest from the end backwards. They part in the middle of the arc,
    // so that neither has to know of the other's clothoid.
    const bool entry = along < c.length1 + c.arc_length * 0.5;
    const double way = entry ? along : std::max(0.0, c.total_length - along), length = entry ? c.length1 : c.length2;
    double turned;
    CGePoint at;
    // Strictly less, so that a clothoid of length 0 goes to the arc and nothing is divided by 0.
    if (way < length) {
        turned = way * way / (2 * c.radius * length);
        at = GeClothoidPoint(c.radius, length, way);
    } else {
        // A clothoid turns half as much as an arc of its length would, so where the two meet both
        // branches give length / (2 * radius).
        turned = (way - length * 0.5) / c.radius;
        at = {(entry ? c.shift1 : c.shift2) + c.radius * std::sin(turned),
              (entry ? c.offset1 : c.offset2) + c.radius * (1 - std::cos(turned))};
    }

    const double side = c.left ? 1 : -1;
    const CGePoint out = GeDirFromAngle(side * c.deflection), inwards = CGePoint(-out.y, out.x) * side;
    const CGePoint local = entry ? c.start + CGePoint(at.x, side * at.y) : c.end - out * at.x + inwards * at.y;
    point = corner + GeRotatedPoint({}, local, direction);
    if (travel) *travel = GeWrapAngle(direction + side * (entry ? turned : c.deflection - turned));
    return true;
}
