// outline.h: letters of the system's TrueType fonts, as outlines.
#pragma once

#include "fonts/glyph.h"

#include <memory>
#include <string>
#include <string_view>

class QmOutlineCtx {
public:
    explicit QmOutlineCtx(std::u16string_view face);

    /// Null when there is no outline to be had for the character.
    std::unique_ptr<QmGlyph> MakeGlyph(char16_t code) const;

private:
    std::u16string face;
    /// Of a capital I, in the units of the outlines.
    double cap_height;

    std::unique_ptr<QmGlyph> ReadOutline(char16_t code, double scale) const;
};
