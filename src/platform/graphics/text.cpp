// text.cpp: one line of text on a device context, and its measures.
#include "platform/graphics/printer_page.h"
#include "platform/graphics/raster.h"
#include "platform/graphics/text_draw.h"
#include "platform/system/utf.h"

#include <cmath>

/// Calls `take(letter)` for each character of the text.
template <class Take>
static void ForEachLetter(SizedFont& font, std::u16string_view text, Take take) {
    // A pair of surrogates becomes one character, and the extra step of `i` passes over its second
    // half: D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. Half a pair on its own is looked
    // up as it stands.
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]))
            character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
        take(font.GetGlyph(character));
    }
}

/// A part of the line's room, from the base line upwards.
static void FillPart(DeviceContext& dc, const TextLine& line, double top, double bottom, COLORREF color, bool smooth) {
    // The corners go round in order, as an outline needs them.
    const Vector corners[] = {line.GetPoint(0, top), line.GetPoint(line.width, top), line.GetPoint(line.width, bottom),
                              line.GetPoint(0, bottom)};
    if (smooth && !dc.printer) return FillSmooth(dc, {{std::begin(corners), std::end(corners)}}, GetPixelOf(color));
    Outlines outline{{}, {4}};
    // TextOutW added the origin to the line's place, so it is taken off again here.
    for (const Vector& p : corners)
        outline.points.push_back({ToPixel(std::round(p.x - dc.origin.x)), ToPixel(std::round(p.y - dc.origin.y))});
    // FillInside is given no colour, so brush and raster operation are lent to the context and put
    // back afterwards.
    const auto brush = std::exchange(dc.state.brush, std::make_shared<BrushObject>(BrushObject::Solid, color));
    const int rop = std::exchange(dc.state.rop, R2_COPYPEN);
    FillInside(dc, outline);
    dc.state.brush = brush;
    dc.state.rop = rop;
}

BOOL TextOutW(HDC handle, int x, int y, const WCHAR* text, int length) {
    DeviceContext* const dc = FindContext(handle);
    SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    // A null text will do only when the length is 0.
    if (!font || length < 0 || (!text && length)) return false;

    // The line refers to this list and does not copy it, so it must stay unchanged until the last
    // letter is drawn.
    static std::vector<PlacedGlyph> glyphs;
    glyphs.clear();
    double width = 0;
    ForEachLetter(*font, {text, static_cast<size_t>(length)}, [&](Glyph& glyph) {
        glyphs.push_back({&glyph, width});
        width += glyph.advance;
    });

    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so the masked
    // values are compared whole and not tested for being set.
    const UINT across = dc->state.text_align & TA_CENTER, along = dc->state.text_align & TA_BASELINE;
    const double before = across == TA_CENTER ? width / 2 : across == TA_RIGHT ? width : 0;
    const int descent = font->height - font->ascent, above = along == TA_BASELINE ? 0
                                                             : along == TA_BOTTOM ? descent
                                                                                  : -font->ascent;
    TextLine line{*font, {double(x) + dc->origin.x, double(y) + dc->origin.y}, width, glyphs};
    line.start = line.GetPoint(-before, above);

    // Whatever the direction, no part is taken to be further from the start than this. A line out
    // of sight still counts as drawn.
    const double reach = width + 2.0 * font->height;
    const RECT& box = dc->area_box;
    if (line.start.x + reach < box.left || line.start.x - reach > box.right || line.start.y + reach < box.top ||
        line.start.y - reach > box.bottom)
        return true;

    const COLORREF color = dc->state.text_color;
    // The ground goes first, or it would cover the letters.
    if (dc->state.back_mode == OPAQUE) FillPart(*dc, line, font->ascent, -descent, dc->state.back_color, false);
    if (dc->printer)
        dc->printer->DrawLetters(*dc, line);
    else
        DrawLetters(*dc, line, GetPixelOf(color));
    // Takes units of the file. At a scale of 0.01 a line at -100 with size 20 starts one pixel
    // below the base line, and its 0.2 pixels become one.
    const auto draw_line = [&](double top, double size) {
        top = std::round(top * font->scale_y);
        FillPart(*dc, line, top, top - std::max(std::round(size * font->scale_y), 1.0), color, font->is_turned);
    };
    // The letters do not stand on their underline, however small they are.
    if (font->underlined) draw_line(std::min(font->face->underline, -1 / font->scale_y), font->face->underline_size);
    if (font->struck_out) draw_line(font->face->strike, font->face->strike_size);
    return true;
}

BOOL GetTextExtentPoint32W(HDC handle, const WCHAR* text, int length, SIZE* size) {
    const DeviceContext* const dc = FindContext(handle);
    SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    if (!font || !size || length < 0 || (!text && length)) return false;
    double width = 0;
    // The sum is rounded once at the end, so the widths of parts need not add up to that of the
    // whole.
    ForEachLetter(*font, {text, static_cast<size_t>(length)}, [&](const Glyph& glyph) { width += glyph.advance; });
    *size = {ToPixel(std::round(width)), font->height};
    return true;
}

// The measures are those of the selected font alone, even where helpers supply some of its
// letters.
BOOL GetTextMetricsW(HDC handle, TEXTMETRICW* metrics) {
    const DeviceContext* const dc = FindContext(handle);
    const SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    if (!font || !metrics) return false;
    *metrics = {font->height,
                font->ascent,
                font->height - font->ascent,
                font->internal_leading,
                font->external_leading,
                font->average_width,
                font->widest,
                font->weight};
    return true;
}
