// intersect.h: where figures meet: chains of lines and arcs, circles, ellipses.
#pragma once

#include "geometry/arc.h"
#include "geometry/ellipse.h"
#include "geometry/line.h"

#include <cstddef>
#include <vector>

/// A circle that misses a line or another circle by less touches it. Making parallels of polylines widens it until the
/// engine ends, which hosts have come to rely on.
constexpr double GeNarrowCircleTolerance = 1e-7, GeWideCircleTolerance = 1e-4;
inline double GeCircleTolerance = GeNarrowCircleTolerance;

/// One of the lines and arcs that a chain is made of.
struct GeSide : CGeLine {
    /// That of the chain's curves which leads from its start to its end; -1 for a straight one.
    int32_t curve = -1;

    GeSide(const CGeLine& line, int32_t curve = -1) : CGeLine(line), curve(curve) {}
};

/// An ellipse or a part of one; circles are ellipses, too.
struct GeCurve : CGeEllipse {
    CGeRect box;

    explicit GeCurve(const CGeEllipse& ellipse);
    bool IsCircle() const { return radius1 == radius2; }
    CGeCircle GetCircle() const { return {center, radius1}; }
    /// Of its points.
    double GetRounding() const { return GeGetRounding(center) + 1e-15 * (radius1 + radius2); }
};

/// What a figure is for this purpose.
struct GeTrack {
    /// One after the other, though they need not be joined.
    std::vector<GeSide> sides;
    std::vector<GeCurve> curves;
    /// The first side goes on for ever at its start, and the last one at its end, if they are straight.
    bool no_start = false, no_end = false;
    /// Its points come in their order along what meets it, not along itself.
    bool is_circle = false;

    /// Keeps the memory.
    void Clear() {
        sides.clear();
        curves.clear();
        no_start = no_end = is_circle = false;
    }
    /// Nothing between equal points.
    void AddSide(const CGePoint& from, const CGePoint& to) {
        if (from != to) sides.push_back(CGeLine(from, to));
    }
    /// Adds a path from point to point.
    void AddPath(const std::vector<CGePoint>& points);
    /// With the straight sides of a slice.
    void AddCurve(const CGeEllipse& ellipse);
    void AddArc(const CGeArc& arc);
    /// Leaves out the sides that don't touch the box.
    void KeepSidesIn(const CGeRect& box);

    /// Null for a straight side.
    const GeCurve* GetCurve(const GeSide& side) const {
        return side.curve < 0 ? nullptr : &curves[static_cast<size_t>(side.curve)];
    }
    /// Of a side that ends.
    CGeRect GetBox(const GeSide& side) const { return side.curve < 0 ? side.GetExtents() : GetCurve(side)->box; }
};

/// No more points than these are ever found.
constexpr size_t GeMostHits = 1000;

/// Adds the points in the order in which the sides of `a` and then those of `b` come. A corner that a single line passes
/// through counts once, others once for each side.
void GeIntersect(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits);

/// Up to two points, in their order along the line.
int GeIntersectLineCircle(const CGeLine& line, GeWindow window, const CGeCircle& circle, double tolerance,
                          CGePoint* points);
/// Up to two points, the first of them to the left of the way from `a` to `b`. Equal circles have one in common.
int GeIntersectCircles(const CGeCircle& a, const CGeCircle& b, double tolerance, CGePoint* points);
