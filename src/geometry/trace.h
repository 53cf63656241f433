// trace.h: lines with curved stretches, which can be drawn and measured as finely as anybody looks.
#pragma once

#include "geometry/arc.h"
#include "geometry/box.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

/// The points from one index to another lie on cubics, three steps on each: it passes through its four points at even
/// steps of its parameter. Nothing but the points has to be moved, turned or scaled with it.
struct GeBend {
    uint32_t first, last;
};

/// How exactly a curve is to be followed: at most so far beside it, and only where it touches the box.
struct GeSight {
    double allowed;
    CGeRect box;
    /// Of a line with a width, whose outer side has to be exact.
    double half_width = 0;

    /// To find what touches the box. It can be far larger than the picture for which so much is allowed: then a billionth
    /// of it is exact enough.
    static GeSight Near(const CGeRect& box, double allowed) {
        return {std::max(allowed, 1e-9 * std::max(box.GetWidth(), box.GetHeight())), box};
    }
};

/// One cubic of a bend.
class GeCubic {
public:
    explicit GeCubic(const CGePoint* points)
        : points(points),
          step(points[1] - points[0]),
          bend(points[2] - points[1] - step),
          twist(points[3] - points[2] * 3 + points[1] * 3 - points[0]) {}

    /// How many chords it needs; a fraction when it could be part of a longer one.
    double CountChords(const GeSight& sight) const;
    /// Adds the points behind its start, with its end.
    void Flatten(const GeSight& sight, std::vector<CGePoint>& line) const;
    /// Grows the box by what lies beyond the four points.
    void AddExtents(CGeRect& box) const;
    /// The parameter runs from 0 to 3, with a point at each whole number.
    CGePoint PointAt(double at) const;
    CGePoint GetTangent(double at) const;

private:
    const CGePoint* const points;
    /// Differences of the points, of the first, second and third order.
    const CGePoint step, bend, twist;

    /// The largest second derivative, and more where a width needs it.
    double GetBend(const GeSight& sight) const;
};

/// Whether a line turns at a point, seen from another one on each side.
bool GeIsCorner(const CGePoint& before, const CGePoint& at, const CGePoint& after);

class CGeTrace {
public:
    std::vector<CGePoint> points;
    std::vector<GeBend> bends;

    void Clear() {
        points.clear();
        bends.clear();
        part = 0;
    }
    /// What is added next has nothing to do with what is there.
    void BeginPart() { part = points.size(); }
    /// Straight on; a point that was reached already is not added again.
    void AddPoint(const CGePoint& point) {
        if (points.size() == part || points.back() != point) points.push_back(point);
    }
    /// Three points for each cubic, and one before them. The line goes straight there, or smoothly on from a bend.
    void AddCubics(std::span<const CGePoint> on_curve, bool smoothly = false);
    /// From one angle on, where the axes are the ways from the centre at the angles 0 and 90 degrees.
    void AddEllipse(const CGePoint& center, const CGePoint& axis, const CGePoint& other, double from, double sweep);
    void AddArc(const CGeArc& arc) { AddEllipse(arc.center, {arc.radius, 0}, {0, arc.radius}, arc.start, arc.sweep); }
    /// A line, or an arc when it has a bulge.
    void AddPiece(const CGePoint& start, const CGePoint& end, double bulge);

    void Transform(const CGeInsertLink* chain) {
        for (CGePoint& p : points) GeTransformPoint(chain, p);
    }
    /// For each point, another one in the direction that the line comes from, and one where it goes. The ends of an open
    /// one have only one of them.
    void GetNeighbours(std::vector<CGePoint>& before, std::vector<CGePoint>& after) const;
    bool IsClosed() const { return points.size() > 2 && points.front() == points.back(); }
    /// The line so far to the right of this one, with mitred corners. A closed one ends at its first point.
    void GetParallel(double distance, CGeTrace& parallel) const;
    CGePoint GetNearest(const CGePoint& to) const;
    /// Of the places that a line from a point meets at a right angle, the nearest to another point. Beyond its ends an
    /// open line goes on straight, but only so far.
    bool GetFoot(const CGePoint& from, const CGePoint& near, double beyond, CGePoint& foot) const;
    /// As straight lines.
    void Flatten(const GeSight& sight, std::vector<CGePoint>& line) const;

private:
    size_t part = 0;

    template <class Visit>
    void ForEachFoot(const CGePoint& from, double beyond, Visit visit) const;
};
