// hatch_fill.h: the strokes that a pattern leaves inside a boundary.
#pragma once

#include "annotation/hatch_pattern.h"
#include "geometry/line.h"

#include <vector>

/// Closed loops, one behind the other. What lies inside an even number of them is outside.
struct QmHatchLoops {
    std::vector<CGePoint> points;
    /// How many points each loop has. There can be more points than the loops take.
    std::vector<uint32_t> sizes;
};

/// Nobody could tell more apart.
constexpr size_t MostHatchStrokes = 2'000'000;

/// Adds the strokes of one family of lines; dots begin where they end. False when there would be too many.
bool HatFillWithLine(const QmHatchLoops& loops, const QmHatchPatternLine& line, double scale, double angle,
                     std::vector<CGeLine>& strokes);
