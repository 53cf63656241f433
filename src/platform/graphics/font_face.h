// font_face.h: a font file, found by the name of its family and measured in its own units.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cstdint>
#include <memory>
#include <string_view>

/// Reads font files and fills outlines.
FT_Library GetFreeType();

struct FontStyle {
    int weight = 400;
    bool is_italic = false;

    auto operator<=>(const FontStyle&) const = default;
};

class FontFace {
public:
    /// An unknown family gets the sans family that is there. Null when no font is installed.
    static std::shared_ptr<FontFace> Find(std::u16string_view family, FontStyle style);

    /// Any font that has the character; null when there is none.
    static std::shared_ptr<FontFace> FindWith(char32_t character, FontStyle style);

    FontFace(FT_Face file, const char* path, bool made_bold, bool made_italic);
    ~FontFace();
    FontFace(const FontFace&) = delete;

    FT_Face const file;
    const char* const path;
    const bool made_bold, made_italic;  ///< the file has no such style, so each glyph is changed

    /// How far each point of a letter made italic moves to the right, for its height.
    static constexpr double Lean = 0.22;

    /// In units, of which `em` are as much as the font is high. Everything counts from the base line upwards.
    double em, ascent, descent, line_gap, average_width, widest;
    double underline, underline_size, strike, strike_size;  ///< the upper edges of the lines, and how thick they are

    /// 0, the sign for what is missing, when the font has none for the character.
    uint32_t GetGlyph(char32_t character) const;
    double GetAdvance(uint32_t glyph) const;
    /// In units; null when there is none. It stays until the next glyph is loaded.
    FT_Outline* LoadOutline(uint32_t glyph) const;
    /// Makes an outline bold or italic if the file can't; `size` is that of the em in the outline's units.
    void ChangeStyle(FT_Outline& outline, double size) const;
};
