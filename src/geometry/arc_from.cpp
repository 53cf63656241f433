// arc_from.cpp: arcs made from what is known of them.
#include "geometry/arc.h"

/// Writes the arc unless it is beyond all measure.
static bool Make(const CGePoint& center, const CGePoint& center_to_start, double sweep, CGeArc& arc) {
    const double radius = GeLength(center_to_start.x, center_to_start.y);
    // The sum of the coordinates is finite only if both are, so one test covers them. The arc is
    // untouched on failure.
    if (!GeIsSize(radius) || !GeIsSize(std::fabs(sweep)) || !std::isfinite(center.x + center.y)) return false;
    arc.center = center;
    arc.radius = radius;
    arc.start = center_to_start.GetAngle();
    arc.sweep = sweep;
    return true;
}

/// The centre lies so many half chords to the left of the chord: that is the cotangent of half the sweep.
static bool MakeOnChord(const CGePoint& start, const CGePoint& end, double left, double sweep, CGeArc& arc) {
    // Half the chord, turned a quarter to the left, points to the centre. From (0, 0) to (2, 0)
    // with `left` 1 the centre is (1, 1), and the sweep belonging to it is pi/2.
    const CGePoint half = (end - start) * 0.5, to_center(-half.y * left, half.x * left);
    return start != end && Make(GeMidPoint(start, end) + to_center, -half - to_center, sweep, arc);
}

bool GeArcFromThreePoints(const CGePoint& start, const CGePoint& middle, const CGePoint& end, CGeArc& arc) {
    const CGePoint a = middle - start, b = end - start, c = end - middle;
    const double cross = a.x * b.y - a.y * b.x;
    // The cross product of a and b equals that of a and c, so this bounds the sine between the two
    // legs, whatever their size. Points that coincide or lie in line fail.
    if (!(std::fabs(cross) > GeTolerance * GeLength(a.x, a.y) * GeLength(c.x, c.y))) return false;
    const double aa = a.x * a.x + a.y * a.y, bb = b.x * b.x + b.y * b.y;
    // Reckoned relative to the start, at equal distance from all three points. For (1, 0), (0, 1),
    // (-1, 0) it is (-1, 0), so the centre is the origin.
    const CGePoint to_center((b.y * aa - a.y * bb) / (2 * cross), (a.x * bb - b.x * aa) / (2 * cross));
    const double turn = (b - to_center).GetAngle() - (-to_center).GetAngle();
    // The sign of the cross product tells which way round the middle point is passed, and so which
    // of the two arcs is meant.
    const double sweep = cross > 0 ? GeWrapAngle(turn) : -GeWrapAngle(-turn);
    return Make(start + to_center, -to_center, sweep, arc);
}

bool GeCircleFromThreePoints(const CGePoint& a, const CGePoint& b, const CGePoint& c, CGeCircle& circle) {
    CGeArc arc;
    if (!GeArcFromThreePoints(a, b, c, arc)) return false;
    circle = {arc.center, arc.radius};
    return true;
}

bool GeArcFromStartTangentEnd(const CGePoint& start, const CGePoint& end, double tangent, CGeArc& arc) {
    // Between tangent and chord lies half the sweep.
    const double half = std::remainder(GeAngleOfLine(start, end) - tangent, TwoPi);
    if (!(std::fabs(half) > 0.001 && std::fabs(half) < Pi - 0.001)) return false;
    return MakeOnChord(start, end, 1 / std::tan(half), 2 * half, arc);
}

bool GeArcFromChordHeight(const CGePoint& start, const CGePoint& end, double bulge, CGeArc& arc) {
    // Half the sweep is twice the arctangent of the bulge, and the first term is its cotangent. A
    // bulge of 1 gives 0 and a half circle.
    return std::fabs(bulge) > 0.001 && MakeOnChord(start, end, (1 / bulge - bulge) * 0.5, 4 * std::atan(bulge), arc);
}

bool GeArcFromStartEndRadius(const CGePoint& start, const CGePoint& end, double radius, bool clockwise, CGeArc& arc) {
    const double half_chord = GeDistance(start, end) * 0.5, wider = std::max(radius / half_chord, 1.0);
    // For half a chord of 3 and radius 5, `left` is 4/3, which puts the centre 4 from the chord.
    const double left = std::sqrt((wider - 1) * (wider + 1)), sweep = 2 * std::asin(1 / wider);
    return MakeOnChord(start, end, clockwise ? -left : left, clockwise ? -sweep : sweep, arc);
}

bool GeArcFromStartEndSweep(const CGePoint& start, const CGePoint& end, double sweep, CGeArc& arc) {
    if (!(sweep != 0 && std::fabs(sweep) < TwoPi)) return false;
    // The tangent of a rounded pi/2 is huge but finite, so a half circle gets its exact 0 here.
    // Beyond a half turn the cotangent changes sign and the centre moves to the other side.
    return MakeOnChord(start, end, std::fabs(sweep) == Pi ? 0 : 1 / std::tan(sweep * 0.5), sweep, arc);
}

bool GeArcFromCenterStartEnd(const CGePoint& center, const CGePoint& start, const CGePoint& end, bool clockwise,
                             CGeArc& arc) {
    // The order of the two points decides which of the two angles around the centre is taken.
    const double turn = clockwise ? GeAngleAtVertex(center, start, end) : GeAngleAtVertex(center, end, start);
    return turn > 0.0001 && Make(center, start - center, clockwise ? -turn : turn, arc);
}

bool GeArcFromCenterStartSweep(const CGePoint& center, const CGePoint& start, double sweep, CGeArc& arc) {
    return Make(center, start - center, sweep, arc);
}

bool GeArcFromCenterStartChord(const CGePoint& center, const CGePoint& start, double chord, CGeArc& arc) {
    // A chord is twice the radius times the sine of half the sweep: radius 5 and chord 5 give
    // pi/3.
    const double part = std::fabs(chord) / (2 * GeDistance(center, start));
    return Make(center, start - center, part > 0 && part < 1 ? 2 * std::asin(part) : Pi, arc);
}
