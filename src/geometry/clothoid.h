// clothoid.h: the curves of a road plan: an arc that can be entered and left through clothoids, whose curvature grows
// with their length.
#pragma once

#include "geometry/point.h"

/// One curve between two straight roads. Its points are local: the roads meet at the origin, and the first comes along
/// the x axis.
class CGeTransCurve {
public:
    bool left = false;
    /// From one road's direction to the other's.
    double deflection = 0;
    double radius = 0;
    /// Of the clothoids at the entry and the exit; 0 for none.
    double length1 = 0, length2 = 0;
    /// Where the curve begins, the first clothoid ends, the second one begins, and the curve ends.
    CGePoint start, arc_start, arc_end, end;
    CGePoint center;
    double total_length = 0, arc_length = 0;
    /// How far each clothoid turns, and the arc between them.
    double spiral1 = 0, spiral2 = 0, arc_angle = 0;
    /// From the origin to the start and to the end.
    double tangent1 = 0, tangent2 = 0;
    /// Where a clothoid pushes the foot of the centre along the road, and the circle away from it.
    double shift1 = 0, shift2 = 0, offset1 = 0, offset2 = 0;
    /// From the origin to the arc.
    double external = 0;
    /// What the curve saves against the way through the origin.
    double excess = 0;
};

/// How many further terms of the clothoid's series are used: 0, 1 or 2.
extern constinit int GeClothoidTerms;

/// A point of a clothoid of this length that ends on this radius, seen along its tangent at the start.
CGePoint GeClothoidPoint(double radius, double length, double along);

/// False when the clothoids turn further than the roads do. Without a deflection or radius there is no curve, and
/// everything becomes 0.
bool GeTransCurveSolve(bool left, CGeTransCurve& curve, double deflection, double radius, double length1,
                       double length2);
void GeTransCurveClear(CGeTransCurve& curve);
/// The point at a way along the curve, or at its end for -1, where the roads meet at `corner` and the first has
/// `direction`. False beside the curve.
bool GeTransCurvePoint(const CGeTransCurve& curve, const CGePoint& corner, double direction, double along,
                       CGePoint& point, double* travel = nullptr);
