/*
 * Turns two ends with their directions into a quadratic curve. GetCorner finds the middle control
 * point where the tangents meet, and both outputs ask it first, falling back to a straight line.
 * The corner is reckoned anew each time, so the changing methods must keep ends and angles in
 * step.
 */
#include "geometry/bezier.h"

#include "geometry/spline.h"
#include "geometry/trace.h"

CGeBezier::Corner CGeBezier::GetCorner() const {
    // Tangents that are nearly parallel meet so far away that the curve would leave the drawing.
    const double reach = 50.1 * GeDistance(start, end);
    const CGeLine chord(start, end), leaving(start, GePolarPoint(start, start_angle, reach));
    // Backwards from the end, since its angle is the direction of travel. Ends (0, 0) and (2, 0)
    // with angles of 45 and -45 degrees meet at (1, 1).
    const CGeLine arriving(end, GePolarPoint(end, end_angle, -reach));
    constexpr GeWindow inside{0, 1};
    CGePoint vertex;
    if (GeIntersectSegmentsEx(leaving, arriving, inside, inside, &vertex) == SegmentsMeet) {
        // The side decides the order of the arguments for the angle; a vertex on neither side
        // leaves the curve straight.
        const int side = GeClassifyPointToSegment(chord, vertex);
        if (side == RightOfSegment) return {vertex, GeAngleAtVertex(vertex, start, end)};
        if (side == LeftOfSegment) return {vertex, GeAngleAtVertex(vertex, end, start)};
    }
    return {GeMidPoint(start, end)};
}

void CGeBezier::GetPoints(int count, std::vector<CGePoint>& points) const {
    points.clear();
    const Corner corner = GetCorner();
    if (corner.IsStraight() || count < 3) {
        points = {start, end};
        return;
    }
    // The end twice, as it has always been.
    GeQuadBezierPoints(start, corner.vertex, end, count - 1, points);
    points.push_back(end);
}

void CGeBezier::GetTrace(CGeTrace& trace) const {
    const Corner corner = GetCorner();
    std::vector<CGePoint> points;
    if (!corner.IsStraight()) GeQuadBezierPoints(start, corner.vertex, end, 4, points);
    trace.AddPoint(start);
    // The list is still empty only for a straight line.
    points.empty() ? trace.AddPoint(end) : trace.AddCubics(points);
}

void CGeBezier::Move(double dx, double dy) {
    start.Move(dx, dy);
    end.Move(dx, dy);
}

void CGeBezier::Rotate(const CGePoint& center, double angle) {
    start.Rotate(center, angle);
    end.Rotate(center, angle);
    start_angle = GeNormalizeAngle(start_angle + angle);
    end_angle = GeNormalizeAngle(end_angle + angle);
}

void CGeBezier::Scale(const CGePoint& base, double sx, double sy) {
    start.Scale(base, sx, sy);
    end.Scale(base, sx, sy);
    // Uneven factors tilt a direction: with 2 and 1, 45 degrees become about 26.6.
    start_angle = GeScaleAngle(start_angle, sx, sy);
    end_angle = GeScaleAngle(end_angle, sx, sy);
}

void CGeBezier::Mirror(const CGePoint& a, const CGePoint& b) {
    start.Mirror(a, b);
    end.Mirror(a, b);
    start_angle = GeMirrorAngle(a, b, start_angle);
    end_angle = GeMirrorAngle(a, b, end_angle);
}
