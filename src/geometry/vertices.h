// vertices.h: chains of points: what curves are flattened to and outlines are kept in.
#pragma once

#include "geometry/box.h"
#include "geometry/line.h"

#include <cstddef>
#include <cstdint>
#include <vector>

struct CGeVertex {
    CGePoint point;
    /// 1 on the last vertex of each path, where a chain holds several.
    int32_t mark = 0;
    /// The way along the chain from its first vertex; see `UpdateStations`.
    double station = 0;
};

/// Area and inside always mean the closed polygon; length and crossings take the closing side only of a closed chain.
class CGeVertexList {
public:
    std::vector<CGeVertex> vertices;
    bool closed = false;

    size_t GetCount() const { return vertices.size(); }
    bool IsEmpty() const { return vertices.empty(); }
    void Clear() {
        vertices.clear();
        closed = false;
    }

    void AddVertex(const CGePoint& point) { vertices.push_back({point}); }
    /// One point makes no chain, and two no closed one.
    void SetPoints(const CGePoint* points, size_t count, bool is_closed);
    /// Without marks and stations.
    void CopyPoints(const CGeVertexList& other);
    void SetRect(const CGeRect& box);
    /// Copies at most `count` points and answers how many.
    size_t GetPoints(CGePoint* points, size_t count) const;
    bool GetPointAt(size_t index, CGePoint& point) const;
    /// The closing side, from the last vertex to the first, comes last.
    size_t CountSides(bool with_closing) const { return vertices.size() < 2 ? 0 : vertices.size() - !with_closing; }
    CGeLine GetSide(size_t i) const { return {vertices[i].point, vertices[i + 1 < vertices.size() ? i + 1 : 0].point}; }

    CGeRect GetExtents() const;
    double GetLength() const;
    /// Positive for clockwise order.
    double GetArea(bool absolute = false) const;
    void UpdateStations();

    enum { Outside = 0, Inside = 1, OnEdge = 2 };
    int ClassifyPoint(const CGePoint& point) const;
    bool SegmentCrosses(const CGeLine& segment) const;
    /// No point outside, and no side that meets one of this polygon.
    bool ContainsList(const CGeVertexList& other) const;
    bool ContainsRect(const CGeRect& box) const;
    bool CrossesRect(const CGeRect& box) const;

    void Rotate(const CGePoint& center, double angle);
    /// Cut off what lies before or behind a station; the end that remains moves to the point. `TrimEndAt` and `Split`
    /// need stations that are up to date.
    bool TrimStartAt(double station, const CGePoint& point);
    bool TrimEndAt(double station, const CGePoint& point);
    /// Leaves here what lies before the first station; `rest` takes what lies behind the second.
    bool Split(CGeVertexList& rest, double station1, const CGePoint& point1, double station2, const CGePoint& point2);

    /// Answers the distance.
    double NearestPoint(const CGePoint& point, CGePoint* nearest, double* station) const;
};
