// circle.h: circles: their size, their outline as points, and the lines that touch them.
#pragma once

#include "geometry/box.h"

#include <vector>

class CGeCircle {
public:
    double radius = 1;
    CGePoint center;

    constexpr CGeCircle() = default;
    constexpr CGeCircle(const CGePoint& center, double radius) : radius(radius), center(center) {}

    /// What is no size leaves the radius as it is.
    CGeCircle& Set(const CGePoint& at, double size) {
        center = at;
        SetRadius(size);
        return *this;
    }
    bool SetRadius(double value) {
        if (GeIsSize(value)) radius = value;
        return GeIsSize(value);
    }
    bool SetDiameter(double value) { return SetRadius(value * 0.5); }
    bool SetCircumference(double value) { return SetRadius(value * 0.15915494309189535); }
    bool SetArea(double value) { return value > 0 && SetRadius(std::sqrt(value * 0.3183098861837907)); }

    const CGePoint& GetCenter() const { return center; }
    CGeRect GetExtents() const {
        CGeRect box;
        box.SetCenterHalf(center, radius);
        return box;
    }
    /// Replaces the list by so many points of the outline, at least 8: clockwise from the right, the first not
    /// repeated.
    void GetPoints(int count, std::vector<CGePoint>& points) const;
    /// Whether the outline meets the box; false when one lies inside the other.
    bool CrossesRect(const CGeRect& box) const;

    void Move(double dx, double dy) { center.Move(dx, dy); }
    void Rotate(const CGePoint& about, double angle) { GeRotatePoint(about, center, angle); }
    /// A circle stays one: of unequal factors the smaller one counts for the radius.
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b) { center.Mirror(a, b); }
    /// Outwards for a positive distance. False, and nothing changed, when no circle is left.
    bool Offset(double distance) { return GeIsVisibleSize(radius + distance) && SetRadius(radius + distance); }
    /// Carries it from a block out to the drawing. False, and nothing changed, when it becomes an ellipse on the way.
    bool Insert(const CGeInsertLink* chain);
};

/// Where lines from a point outside touch the circle. Seen from there, the first lies to the left of the centre.
bool GeTangentPointsOfCircle(const CGePoint& from, const CGeCircle& circle, CGePoint (&points)[2]);

/// The lines that touch two circles, as pairs of points: first on b, then on a. First the two outer ones, then, when
/// the circles lie apart, the two that cross between them. Answers the number of points: 0, 4 or 8.
int GeCircleTangentLines(const CGeCircle& a, const CGeCircle& b, CGePoint (&points)[8]);
