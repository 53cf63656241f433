// text_draw.h: letters in pixels.
#pragma once

#include "platform/graphics/text_font.h"

#include <functional>

struct Vector {
    double x, y;
};

struct Box {
    double left, top, right, bottom;
};

/// A letter and how far along the base line it stands.
struct PlacedGlyph {
    Glyph* glyph;
    double along;
};

/// One line of text in pixels of the surface, ready to be drawn.
struct TextLine {
    SizedFont& font;
    Vector start;  ///< of the base line
    double width;
    const std::vector<PlacedGlyph>& glyphs;

    /// A point so far along the base line and above it.
    Vector GetPoint(double along, double above) const {
        return {start.x + along * font.cosine - above * font.sine, start.y - along * font.sine - above * font.cosine};
    }
};

void DrawLetters(const DeviceContext& dc, const TextLine& line, uint32_t pixel);

/// Calls `take` with the outlines of each letter that may reach into a box; what is outside it need not look round.
void ForEachOutline(const TextLine& line, const Box& box,
                    const std::function<void(const std::vector<std::vector<Vector>>&)>& take);
/// Leaves of an outline what is inside a box. It closes itself.
void CutOff(std::vector<Vector>& outline, const Box& box);

/// The inside of outlines that close themselves, with smooth edges.
void FillSmooth(const DeviceContext& dc, const std::vector<std::vector<Vector>>& outlines, uint32_t pixel);
