// glyph.h: the outlines of letters.
#pragma once

#include "platform/graphics/font_face.h"

#include <vector>

struct GlyphPoint {
    double x, y;
    bool on_curve;  ///< else it pulls the curve towards itself; between two of those the curve passes half way
};

/// Begins on the curve, and closes itself.
using GlyphContour = std::vector<GlyphPoint>;

/// Every curve becomes a quadratic one; `tolerance` says, in scaled units, how far it may leave its old course.
std::vector<GlyphContour> GetContours(const FT_Outline& outline, double scale_x, double scale_y, double tolerance);
