// arrow.h: the kinds of arrowheads.
#pragma once

#include "geometry/point.h"

#include <cstdint>
#include <span>

/// Lengths are parts of the arrow's size.
struct QmDimArrow {
    /// Around the tip, with the body to the right. Empty: there is nothing to draw.
    std::span<const CGePoint> outline;
    bool filled = false;
    /// By how much a line that ends there is shorter, and how much room the arrow needs on it.
    double pull_back = 0, length = 0;
};

/// What is no kind looks like the usual one, but takes no room.
const QmDimArrow& DimGetArrow(int64_t kind);
