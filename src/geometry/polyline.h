// polyline.h: chains of vertices between which run lines, arcs or a curve.
#pragma once

#include "geometry/point.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

class CGeTrace;

/// How the chain follows its vertices, and what the value of a vertex means.
enum GePlineFit : uint8_t {
    /// Straight, or an arc; the value is the bulge of the segment behind the vertex.
    FitBulge = 0,
    /// B-splines with the vertices as control points.
    FitQuad = 5,
    FitCubic = 6,
    /// A curve through the vertices.
    FitSpline = 99,
    /// Straight, and corners rounded by the radius that the value is.
    FitRound = 101,
    /// Smooth, but for the vertices whose value is 0.
    FitLinQuad = 102,
};
constexpr GePlineFit GePlineFits[] = {FitBulge, FitQuad, FitCubic, FitSpline, FitRound, FitLinQuad};

enum GePlineTrait : uint32_t {
    PlineClosed = 0x1,
    PlineConstWidth = 0x4,
    PlineConstRadius = 0x8,
    /// Corners are cut instead of rounded.
    PlineChamfer = 0x10,
    PlineStartAngle = 0x20,
    PlineEndAngle = 0x40,
    /// These two only in files: whether each vertex has a value, and a mark.
    PlineHasValues = 0x80,
    PlineHasPaths = 0x100,
    /// Some segment has a width.
    PlineWide = 0x400,
};

struct CGePlineVertex {
    CGePoint point;
    double value = 0;
    /// Of the segment behind the vertex.
    double start_width = 0, end_width = 0;
    /// Carried for the host; no computation in the plane uses it.
    double z = 0;
    /// The next vertex begins a path of its own.
    bool ends_path = false;

    bool operator==(const CGePlineVertex&) const = default;
};

/// A line, or an arc when it has a bulge: the tangent of a quarter of the sweep.
struct GePiece {
    CGePoint start, end;
    double bulge = 0;
    /// Whose segment it is part of.
    uint32_t vertex = 0;

    double GetLength() const;
    CGePoint GetMidPoint() const;
};

class CGePolyline {
public:
    std::vector<CGePlineVertex> vertices;
    uint32_t traits = 0;
    GePlineFit fit = FitBulge;
    /// Of all segments, and of all corners, if the traits say so.
    double width = 0, radius = 0;
    /// Directions at the ends of a curve through the vertices, if the traits say so.
    double start_angle = 0, end_angle = 0;

    bool Is(GePlineTrait trait) const { return traits & trait; }
    void Set(GePlineTrait trait, bool on) { traits = on ? traits | trait : traits & ~trait; }
    bool IsClosed() const { return Is(PlineClosed); }
    /// Whether segments have widths of their own.
    bool HasWidths() const { return Is(PlineWide) && !Is(PlineConstWidth); }
    /// For a vertex that has just come.
    void NoteWidths(const CGePlineVertex& vertex);
    /// Whether the vertices are all there is to draw.
    bool IsStraight() const;

    /* Each path of a closed chain is closed by itself. */

    using Path = std::span<const CGePlineVertex>;
    size_t CountPaths() const;
    bool BeginsPath(size_t index) const { return index == 0 || EndsPath(index - 1); }
    bool EndsPath(size_t index) const {
        return index + 1 >= vertices.size() || (index > 0 && vertices[index].ends_path);
    }
    /// The neighbours in the path, round its end when it is closed; the number of vertices when there is none.
    size_t NextOf(size_t index) const;
    size_t PrevOf(size_t index) const;
    /// Whether there is no corner.
    bool IsOpenEnd(size_t index) const { return !IsClosed() && (BeginsPath(index) || EndsPath(index)); }
    /// Calls `visit(path)` for each.
    template <class Visit>
    void ForEachPath(Visit visit) const {
        for (size_t first = 0, i = 0; i < vertices.size(); ++i) {
            if (!EndsPath(i)) continue;
            visit(Path(vertices).subspan(first, i + 1 - first));
            first = i + 1;
        }
    }

    /// What a curve through the vertices needs when it becomes a closed one: it ends at its first vertex.
    void CloseSpline();
    /// Whether all corners have the same radius.
    bool HasConstRadius() const { return fit == FitRound && Is(PlineConstRadius); }
    void SetRadii(double value);
    /// After a change at a vertex: what has become a corner gets the radius of all.
    void KeepRadius(size_t index);

    /// Replaces the list by the lines and arcs of a path. A curve is made of lines, so many for each of its parts.
    void GetPieces(Path path, int steps, std::vector<GePiece>& pieces) const;
    /// Adds the path as it is meant, however near anybody looks.
    void GetTrace(Path path, CGeTrace& trace) const;
    /// Adds points; arcs get some more than curves. None follows on itself.
    void GetPoints(Path path, int steps, std::vector<CGePoint>& points) const;

    double GetLength(int steps) const;
    /// Of the closed outline, arcs included.
    double GetArea(int steps) const;
    /// Of the first path.
    bool IsClockwise(int steps) const;

    void Move(double dx, double dy);
    void Rotate(const CGePoint& center, double angle);
    /// Widths and radii grow by the mean of both factors.
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
    /// Each segment keeps its bulge and its widths, each corner its radius.
    void Reverse();

private:
    void NegateBulges();
    double GetSignedArea(Path path, int steps) const;
};

/// How many points an arc is drawn with, where each part of a curve has so many.
int GeCountArcPoints(double bulge, int steps);
/// Adds the points of a piece that lie between its ends.
void GeAppendInnerPoints(const GePiece& piece, int steps, std::vector<CGePoint>& points);
