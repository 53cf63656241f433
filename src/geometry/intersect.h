// intersect.h: where figures meet: chains of lines, circles, and parts of circles.
#pragma once

#include "geometry/arc.h"
#include "geometry/line.h"

#include <cstddef>
#include <vector>

/// A circle that misses a line or another circle by less touches it. Making parallels of polylines widens it for good,
/// which hosts have come to rely on.
inline double GeCircleTolerance = 1e-7;
constexpr double GeWideCircleTolerance = 1e-4;

/// One of the lines that a chain is made of.
struct GeSide : CGeLine {
    /// That of the chain's circles which it runs along; -1 for a straight one.
    int32_t circle = -1;

    using CGeLine::CGeLine;
    GeSide(const CGeLine& line) : CGeLine(line) {}
};

/// What a figure is for this purpose.
struct GeTrack {
    enum Shape { Chain, Circle, Arc } shape = Chain;
    /// One after the other, though they need not be joined.
    std::vector<GeSide> sides;
    std::vector<CGeCircle> circles;
    /// The first side goes on for ever at its start, and the last one at its end.
    bool no_start = false, no_end = false;
    /// For a whole circle the angles don't matter.
    CGeArc arc;

    /// Keeps the memory.
    void Clear() {
        shape = Chain;
        sides.clear();
        circles.clear();
        no_start = no_end = false;
    }
    /// Nothing between equal points.
    void AddSide(const CGePoint& from, const CGePoint& to) {
        if (from != to) sides.emplace_back(from, to);
    }
    /// Adds a path from point to point.
    void AddPath(const std::vector<CGePoint>& points);
    /// Adds so many points of an arc. What meets the sides between them meets the arc itself.
    void AddArc(const CGeArc& arc, int count);
    /// Leaves out the sides that don't touch the box.
    void KeepSidesIn(const CGeRect& box);
};

/// No more points than these are ever found.
constexpr size_t GeMostHits = 1000;

/// Adds the points in the order in which the sides of `a` and then those of `b` come; those on the side of a chain that
/// meets a circle along that side. A corner that a single line passes through counts once, others once for each side.
void GeIntersect(const GeTrack& a, const GeTrack& b, std::vector<CGePoint>& hits);

/// Up to two points, in their order along the line.
int GeIntersectLineCircle(const CGeLine& line, GeWindow window, const CGeCircle& circle, double tolerance,
                          CGePoint (&points)[2]);
/// Up to two points, the first of them to the left of the way from `a` to `b`. Equal circles have one in common.
int GeIntersectCircles(const CGeCircle& a, const CGeCircle& b, double tolerance, CGePoint (&points)[2]);
