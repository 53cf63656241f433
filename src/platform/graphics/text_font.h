// text_font.h: a font in the size, width and direction that texts are drawn in, with pictures of its letters.
#pragma once

#include "platform/graphics/device.h"
#include "platform/graphics/font_face.h"

#include <algorithm>

/// A whole pixel, whatever the size of a text may have led to.
inline int ToPixel(double value) { return static_cast<int>(std::clamp(value, -2147483648.0, 2147483647.0)); }

/// How much of each pixel a letter covers, up to 255.
struct GlyphImage {
    int left, top, width, height;  ///< the corner as seen from the letter's place on the base line
    std::unique_ptr<uint8_t[]> coverage;
};

class SizedFont;

struct Glyph {
    SizedFont* font;
    uint32_t index;  ///< in the file
    double advance;  ///< to the next letter, in pixels
    std::unique_ptr<std::unique_ptr<GlyphImage>[]> images;
};

class SizedFont {
public:
    /// Null when no font is installed. The same wish is answered with the same font while there is room to keep it.
    static std::shared_ptr<SizedFont> Find(const LOGFONTW& wish);

    SizedFont(std::shared_ptr<FontFace> face, const LOGFONTW& wish);
    ~SizedFont();

    const LOGFONTW wish;
    const std::shared_ptr<FontFace> face;
    double scale_x, scale_y;  ///< pixels for each unit of the file
    bool is_turned;
    double cosine, sine;  ///< of the direction, counter-clockwise
    int ascent, height;
    int internal_leading, external_leading, average_width, widest, weight;
    bool underlined, struck_out;

    /// Of another font, in the same size, when this one lacks the character.
    Glyph& GetGlyph(char32_t character);

    /// A place between pixels is rounded to one of these.
    static constexpr int PhaseBits = 2, Phases = 1 << PhaseBits;
    bool HasImages() const;
    const GlyphImage& GetImage(Glyph& glyph, int phase_x, int phase_y);

private:
    static constexpr int PageSize = 64;
    std::vector<std::unique_ptr<Glyph[]>> pages;
    size_t bytes = 0;  ///< taken by the images
    std::vector<std::unique_ptr<SizedFont>> helpers;

    /// This font when no other has the character.
    SizedFont& FindHelper(char32_t character);
    void DropImages();
    std::unique_ptr<GlyphImage> MakeImage(uint32_t index, int phase_x, int phase_y) const;
};

struct FontObject : GdiObject {
    const LOGFONTW wish;

    explicit FontObject(const LOGFONTW& wish) : GdiObject(Font), wish(wish) {}
    SizedFont* Get() const {
        if (!font) font = SizedFont::Find(wish);
        return font.get();
    }

private:
    /// Looked for when the first text needs it.
    mutable std::shared_ptr<SizedFont> font;
};

/// Null when no font is installed.
inline SizedFont* GetSelectedFont(const DeviceContext& dc) {
    return dc.state.font ? static_cast<const FontObject&>(*dc.state.font).Get() : nullptr;
}

/// SYSTEM_FONT or DEFAULT_GUI_FONT.
std::shared_ptr<GdiObject> MakeStockFont(int which);
