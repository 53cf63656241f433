// bezier.h: the smooth curve that leaves one point and reaches another in given directions.
#pragma once

#include "geometry/point.h"

#include <vector>

class CGeTrace;

class CGeBezier {
public:
    CGePoint start, end;
    /// Directions of travel.
    double start_angle = 0, end_angle = 0;

    /// Where the tangents of both ends meet. When they don't, the curve is the straight line.
    struct Corner {
        CGePoint vertex;
        /// From one tangent to the other; a half turn for a straight line.
        double angle = Pi;
        bool IsStraight() const { return angle == Pi; }
    };
    Corner GetCorner() const;
    void SetVertex(const CGePoint& vertex) {
        start_angle = GeAngleOfLine(start, vertex);
        end_angle = GeAngleOfLine(vertex, end);
    }
    /// Replaces the list: by so many points, at least 3, or by the two ends of a straight line.
    void GetPoints(int count, std::vector<CGePoint>& points) const;

    void GetTrace(CGeTrace& trace) const;

    void Move(double dx, double dy);
    void Rotate(const CGePoint& center, double angle);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
};
