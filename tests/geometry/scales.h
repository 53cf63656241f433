// scales.h: what the tests of geometry have in common.
#pragma once

#include "tests/geometry/figures.h"

inline void ExpectNear(const CGePoint& expected, const CGePoint& actual, double tolerance = 1e-12) {
    EXPECT_TRUE(GeDistance(expected, actual) <= tolerance)
        << "expected (" << expected.x << ", " << expected.y << "), got (" << actual.x << ", " << actual.y << ")";
}

/// Numbers that no geometry makes sense with.
constexpr double Nonsense[] = {std::numeric_limits<double>::quiet_NaN(), HUGE_VAL, -HUGE_VAL, 1e308, 1e-320};
