// mtext_layout.h: texts of several lines: the codes in them, how they break, and where each letter stands.
#pragma once

#include "geometry/box.h"

#include <cstdint>
#include <string_view>
#include <vector>

class QmDbTextStyle;
class QmFont;

/// How a text is laid out. 0 as height, width factor or obliquing angle stands for the style's.
struct QmMTextFormat {
    double height = 1, width_factor = 1, oblique = 0;
    /// For whoever draws it: the layout is upright.
    double rotation = 0;
    /// Lines break at this width; 0 for never.
    double wrap_width = 0;
    double line_spacing = 1;
    /// Added to every advance, in letter heights.
    double char_spacing = 0;
    /// Which point of the text stands at its position: over left, centre and right, first of the last line's base line,
    /// then of the middle, then of the top.
    int8_t attachment = 0;
    bool mirrored = false;
};

/// A letter, or the bar of a fraction.
struct QmMTextCell {
    enum Code : char16_t { Removed = 0, HardBlank = 1, Bar = 7, Break = 10 };

    /// From the text's position.
    double x = 0, y = 0;
    QmFont* font = nullptr;
    float height = 0, width_factor = 0, oblique = 0;
    /// What is to be seen, and the way to the next letter.
    float width = 0, advance = 0;
    /// Of a part of a fraction above the base line.
    float raised = 0;
    uint32_t line = 0;
    char16_t code = 0;
    /// Of the palette; 0 for the text's own.
    uint8_t color = 0;
    bool overline = false, underline = false;

    bool IsLetter() const { return code > u' '; }
};

class QmMTextLayout {
public:
    std::vector<QmMTextCell> cells;
    uint32_t lines = 0;
    double width = 0, height = 0;

    /// Without a style letters are boxes.
    void LayOut(std::u16string_view text, const QmMTextFormat& format, const QmDbTextStyle* style);

private:
    void Wrap(double most);
    void Align(const QmMTextFormat& format);
};
