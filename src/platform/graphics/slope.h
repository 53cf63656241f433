// slope.h: where a straight line lies in each row or column of pixels: exact, and without a division for each.
#pragma once

#include "platform/graphics/region.h"

#include <algorithm>
#include <cstdlib>

/// Numbers with a fixed point: quick ones for lines that are near, and others that reach from any pixel to any other.
using NearNumber = int64_t;
using FarNumber = __int128;

inline bool IsNear(const FarPoint& place) {
    constexpr int64_t limit = 1 << 19;  // runs of 2^20 pixels
    return std::abs(place.x) <= limit && std::abs(place.y) <= limit;
}

/// The line rises by `rise` pixels in `run` steps. Its place comes out too low by at most run + 1 of the last digit.
/// Places that can occur lie further apart, so the whole pixels are right; one just on a border belongs to the pixel
/// before.
template <class Number>
class Slope {
public:
    static constexpr int Bits = sizeof(Number) == 8 ? 42 : 80;
    static constexpr Number One = Number{1} << Bits;

    /// Pixels are rounded down from `start`.
    Slope(int64_t rise, int64_t run, Number start) : at(start - run - 1), step(rise * One / run + (rise >= 0)) {}

    int64_t GetPixel() const { return static_cast<int64_t>(at >> Bits); }
    void Step() { at += step; }
    void Skip(int64_t steps) { at += steps * step; }
    bool operator<(const Slope& other) const { return at < other.at; }

    /// Leaves of the steps from `first` to `last` those at which the line lies from `low` up to, but not at, `high`.
    void Clip(int64_t low, int64_t high, int64_t& first, int64_t& last) const {
        if (step < 0) std::swap(low, high);
        first = static_cast<int64_t>(std::clamp<Number>(GetStep(low), first, last));
        last = static_cast<int64_t>(std::clamp<Number>(GetStep(high), first, last));
    }

private:
    Number at, step;

    /// The first step at which a line that rises has reached a pixel, or one that falls has left it.
    Number GetStep(int64_t pixel) const {
        const Number way = step > 0 ? pixel * One - at : at - pixel * One + 1;
        return way <= 0 ? 0 : (way - 1) / (step > 0 ? step : -step) + 1;
    }
};
