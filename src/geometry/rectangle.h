// rectangle.h: rectangles in any direction, whose corners can be round or cut.
#pragma once

#include "geometry/polyline.h"

class CGeRectangle {
public:
    CGePoint center;
    /// Along its own axes.
    double width = 1, height = 1;
    double angle = 0;
    /// Of the corners; 0 for sharp ones.
    double radius = 0;
    /// They are cut instead of rounded.
    bool chamfer = false;

    static constexpr double Smallest = 0.00001;

    double GetPerimeter() const;
    double GetArea() const;

    /// From a corner clockwise: 4 vertices, or 8 with the bulges of the corners.
    std::vector<CGePlineVertex> GetOutline() const;
    CGePolyline GetPolyline() const;
    /// Replaces the list by the outline, with so many points for each corner and the first one again.
    void GetPoints(int steps, std::vector<CGePoint>& points) const;
    void GetTrace(CGeTrace& trace) const;
    /// The sharp corners, and behind each the middle of the next side.
    void GetKeyPoints(CGePoint (&points)[8]) const;
    /// Seen along its own axes.
    CGePoint ToOwnAxes(const CGePoint& point) const { return GeRotatedPoint({}, point - center, -angle); }

    /// No more than half the smaller side.
    void SetRadius(double value);

    void Move(double dx, double dy) { center.Move(dx, dy); }
    void Rotate(const CGePoint& about, double by) {
        center.Rotate(about, by);
        angle = GeNormalizeAngle(angle + by);
    }
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b) {
        center.Mirror(a, b);
        angle = GeMirrorAngle(a, b, angle);
    }
    /// Larger by the distance on each side. False when nothing is left.
    bool Offset(double distance);
};
