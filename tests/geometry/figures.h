// figures.h: random figures of the sizes that drawings have.
#pragma once

#include "geometry/point.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <random>

struct Scale {
    const char* name;
    CGePoint origin;
    double size;

    /// What rounding may cost: some of the last digits of a coordinate.
    double GetSlack() const { return 200 * std::numeric_limits<double>::epsilon() * (std::fabs(origin.x) + size); }
};

class Figures {
public:
    const Scale& scale;

    explicit Figures(const Scale& scale) : scale(scale) {}

    double Number(double low, double high) { return std::uniform_real_distribution(low, high)(source); }
    double Length(double low = 0.1, double high = 1) { return scale.size * Number(low, high); }
    double Angle() { return Number(0, TwoPi); }
    CGePoint Point() { return scale.origin + CGePoint(Number(-1, 1), Number(-1, 1)) * scale.size; }
    bool Flip() { return Number(0, 1) < 0.5; }

private:
    std::mt19937_64 source{7};
};

/// Runs a test many times with small drawings, map coordinates and tiny parts.
inline void AtAllScales(int times, const std::function<void(Figures&)>& test) {
    static constexpr Scale scales[] = {{"unit size", {0, 0}, 1}, {"map", {5e6, 5e6}, 100}, {"tiny", {0, 0}, 1e-3}};
    for (const Scale& scale : scales) {
        Figures figures(scale);
        for (int i = 0; i < times && !testing::Test::HasFailure(); ++i) {
            SCOPED_TRACE(testing::Message() << scale.name << ", run " << i);
            test(figures);
        }
    }
}
