// cross_section.h: the areas between two lines of a cross section, such as the ground and a road.
#pragma once

#include "geometry/vertices.h"

#include <cstddef>
#include <cstdint>
#include <vector>

/// Both lines run to the right. Between any two places where they meet or cross lies one area.
class CRoadCrossSection {
public:
    static constexpr size_t MaxAreas = 50;

    void Clear() { *this = {}; }
    /// Begins a piece of line 0 or, for any other number, of line 1.
    void Begin(int32_t line);
    /// False for a point that is nearly the last one.
    bool AddPoint(const CGePoint& point);
    void End();

    /// Cuts line 0 off where line 1 ends, and both at each other's vertices. Without areas when line 0 is shorter than
    /// line 1.
    void CalcAreas();
    /// Each is a polygon, along line 0 and back along line 1.
    const std::vector<CGeVertexList>& GetAreas() const { return areas; }

private:
    int32_t current = 0;
    std::vector<CGePoint> points;
    std::vector<CGeLine> lines[2];
    std::vector<CGeVertexList> areas;

    void AddArea(const std::vector<CGePoint>& there, const std::vector<CGePoint>& back);
};
