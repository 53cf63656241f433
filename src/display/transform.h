// transform.h: from drawing units to the pixels of a picture and back.
#pragma once

#include "geometry/box.h"
#include "morvelant_windows.h"

#include <cstdint>

/// Small enough to be copied into a loop that converts many points.
///
/// Fractions of pixels are cut off towards the pixel that the others are counted from. There are two ways to choose it,
/// and both are wanted: what is drawn and what is put over it can lie one pixel apart.
class CDispTransform {
public:
    /// The drawing point at the pixel that the others are counted from.
    CGePoint origin;
    double units_per_pixel = 1;

    CDispTransform() = default;
    /// For the drawing. The right and bottom pixels of the rectangle are part of it.
    static CDispTransform FromMiddle(const RECT& pixels, const CGePoint& center, double units_per_pixel,
                                     double rotation) {
        return {
            {(pixels.left + pixels.right) / 2, (pixels.top + pixels.bottom) / 2}, center, units_per_pixel, rotation};
    }
    /// For the cursor, the grid and all marks and guides over the drawing.
    static CDispTransform FromCorner(POINT corner, const CGePoint& origin, double units_per_pixel) {
        return {corner, origin, units_per_pixel, 0};
    }

    double GetRotation() const { return rotation; }

    /// Pixels far outside the picture are only as far away as sums of them stay whole numbers.
    static int32_t CutFraction(double value) {
        constexpr double farthest = 1 << 29;
        return static_cast<int32_t>(std::max(-farthest, std::min(farthest, value)));
    }
    POINT ToPixel(const CGePoint& p) const {
        double u = p.x - origin.x, v = origin.y - p.y, round = 0.5;
        if (rotation != 0) {
            const double turned = u * cosine + v * sine;
            v = v * cosine - u * sine;
            u = turned;
            round = 0;
        }
        return {CutFraction(u / units_per_pixel + round) + from.x, CutFraction(v / units_per_pixel + round) + from.y};
    }
    CGePoint ToWorld(POINT pixel) const {
        const double u = (pixel.x - from.x) * units_per_pixel, v = (pixel.y - from.y) * units_per_pixel;
        return {u * cosine - v * sine + origin.x, origin.y - (v * cosine + u * sine)};
    }

private:
    CDispTransform(POINT from, const CGePoint& origin, double units_per_pixel, double rotation)
        : origin(origin), units_per_pixel(units_per_pixel), from(from) {
        if (rotation == 0) return;
        this->rotation = rotation;
        cosine = std::cos(rotation);
        sine = std::sin(rotation);
    }

    double rotation = 0, cosine = 1, sine = 0;
    POINT from{};
};
