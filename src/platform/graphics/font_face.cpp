/*
 * Measures an opened FreeType face and hands out its glyph numbers, advances and outlines, all in
 * the font's own units. The constructor settles the measures once, and the OS/2 table overrules
 * the face's general values where there is one. GetAdvance and ChangeStyle share Boldness, so that
 * letters made bold take up more room as well. The object owns the face and closes it at its end.
 */
#include "platform/graphics/font_face.h"

#include FT_ADVANCES_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>

FT_Library GetFreeType() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

FontFace::FontFace(FT_Face file, const char* path, bool made_bold, bool made_italic)
    : file(file), path(path), made_bold(made_bold), made_italic(made_italic) {
    // Has to come before GetGlyph is called below: without a Unicode table FreeType may have
    // chosen none by itself.
    if (!file->charmap) FT_Select_Charmap(file, FT_ENCODING_MS_SYMBOL);
    em = file->units_per_EM;
    ascent = file->ascender;
    descent = -file->descender;
    line_gap = std::max(file->height - ascent - descent, 0.0);
    average_width = 0;
    strike = em * 0.28;
    strike_size = underline_size = std::max<double>(file->underline_thickness, em / 40);
    // FreeType gives the middle of the line; half the thickness leads to its upper edge.
    underline = file->underline_position + underline_size / 2;
    widest = file->max_advance_width;
    if (const auto* const table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(file, FT_SFNT_OS2))) {
        if (table->usWinAscent + table->usWinDescent > 0) {
            // Comes before ascent and descent are overwritten, as it needs the old ones: 1900 +
            // 500 with a gap of 100, against 1950 + 530, leaves a gap of 20.
            line_gap = std::max(line_gap + ascent + descent - table->usWinAscent - table->usWinDescent, 0.0);
            ascent = table->usWinAscent;
            descent = table->usWinDescent;
        }
        average_width = table->xAvgCharWidth;
        if (table->yStrikeoutSize > 0) {
            strike = table->yStrikeoutPosition;
            strike_size = table->yStrikeoutSize;
        }
    }
    if (ascent + descent <= 0) ascent = em;
    if (average_width <= 0) average_width = GetAdvance(GetGlyph(U'x'));
    if (average_width <= 0) average_width = em / 2;
}

FontFace::~FontFace() { FT_Done_Face(file); }

uint32_t FontFace::GetGlyph(char32_t character) const {
    const uint32_t glyph = FT_Get_Char_Index(file, character);
    // Fonts of signs keep them out of the way of letters.
    const bool has_signs = file->charmap && file->charmap->encoding == FT_ENCODING_MS_SYMBOL;
    // An 'A', 0x41, is then looked for at 0xF041.
    return !glyph && has_signs && character < 0x100 ? FT_Get_Char_Index(file, 0xF000 + character) : glyph;
}

/// How much wider letters become when they are made bold, as a part of the em.
static constexpr double Boldness = 1 / 24.0;

double FontFace::GetAdvance(uint32_t glyph) const {
    FT_Fixed advance = 0;
    if (FT_Get_Advance(file, glyph, FT_LOAD_NO_SCALE, &advance)) return 0;
    return static_cast<double>(advance) + (made_bold && advance ? em * Boldness : 0);
}

FT_Outline* FontFace::LoadOutline(uint32_t glyph) const {
    if (FT_Load_Glyph(file, glyph, FT_LOAD_NO_SCALE) || file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;
    // Works in place on the outline just loaded, so the style is never applied twice.
    ChangeStyle(file->glyph->outline, em);
    return &file->glyph->outline;
}

void FontFace::ChangeStyle(FT_Outline& outline, double size) const {
    if (made_bold)
        FT_Outline_EmboldenXY(&outline, static_cast<FT_Pos>(size * Boldness), static_cast<FT_Pos>(size * Boldness / 2));
    if (made_italic) {
        // In 16.16 numbers, where 0x10000 is 1. A point 1000 units up moves 220 to the right.
        const FT_Matrix lean{0x10000, static_cast<FT_Fixed>(Lean * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&outline, &lean);
    }
}
