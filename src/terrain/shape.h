// shape.h: the geometry of one triangle of a terrain.
#pragma once

#include "geometry/box.h"

/// The plan is what is seen from above. A triangle that stands upright has no inside there.
struct CTinShape {
    CGePoint3 corners[3];

    static constexpr CGePoint InPlan(const CGePoint3& p) { return {p.x, p.y}; }
    constexpr CGePoint GetCorner(int i) const { return InPlan(corners[i]); }

    /// Twice the area in the plan; positive when the corners run counter-clockwise.
    constexpr double GetTurn() const { return GeTriangleArea2(GetCorner(0), GetCorner(1), GetCorner(2)); }
    CGeRect GetBox() const {
        CGeRect box(GetCorner(0), GetCorner(1));
        box.AddPoint(GetCorner(2));
        return box;
    }

    CGePoint GetMiddle() const { return (GetCorner(0) + GetCorner(1) + GetCorner(2)) * (1.0 / 3); }

    /// With or without the edges.
    bool Covers(const CGePoint& p) const { return GetSide(p) != Outside && GetTurn() != 0; }
    bool Contains(const CGePoint& p) const { return GetSide(p) == Inside && GetTurn() != 0; }

    /// How much the plane rises along x and y.
    CGePoint GetSlope() const {
        const auto& [a, b, c] = corners;
        const double turn = GetTurn(), rise1 = b.z - a.z, rise2 = c.z - a.z;
        if (turn == 0) return {};
        return {(rise1 * (c.y - a.y) - rise2 * (b.y - a.y)) / turn, (rise2 * (b.x - a.x) - rise1 * (c.x - a.x)) / turn};
    }
    /// Measured from a corner, or map coordinates would swallow the height.
    double GetHeight(const CGePoint& p) const {
        const CGePoint slope = GetSlope();
        return corners[0].z + slope.x * (p.x - corners[0].x) + slope.y * (p.y - corners[0].y);
    }

private:
    enum Side { Outside, OnEdge, Inside };
    Side GetSide(const CGePoint& p) const {
        bool left = false, right = false, on = false;
        for (int i = 0; i < 3; ++i) {
            const double side = GeTriangleArea2(GetCorner(i), GetCorner((i + 1) % 3), p);
            left |= side > 0;
            right |= side < 0;
            on |= side == 0;
        }
        return left && right ? Outside : on ? OnEdge : Inside;
    }
};
