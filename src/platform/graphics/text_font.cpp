/*
 * Finds a font for a wish and makes the measures, letters and pictures of it at that size.
 * SizedFont::Find answers from a cache in order of use or builds a font on a FontFace; the font
 * then fills itself as GetGlyph and GetImage are asked. Characters that the face lacks are passed
 * on to helper fonts, which the asking font owns and which stay out of the cache's list. The bytes
 * of pictures are counted in their font and in the cache, so both counts must change together.
 */
#include "platform/graphics/text_font.h"

#include <cmath>
#include <cstring>
#include <list>
#include <unordered_map>

/* The fonts that are kept. */

namespace {

/// A wish as bytes that are equal when the fonts are.
using FontKey = std::string;

// The numbers and the name are compared byte by byte, so names that differ only in case give two
// entries.
FontKey GetKey(const LOGFONTW& wish) {
    // A face name may have anything behind its end.
    const auto* const end = std::find(std::begin(wish.lfFaceName), std::end(wish.lfFaceName), u'\0');
    return FontKey(reinterpret_cast<const char*>(&wish), reinterpret_cast<const char*>(end));
}

FontStyle GetStyle(const LOGFONTW& wish) { return {wish.lfWeight ? wish.lfWeight : FW_NORMAL, wish.lfItalic != 0}; }

struct FontCache {
    struct Entry {
        FontKey key;
        std::shared_ptr<SizedFont> font;
    };
    // A list, because its iterators stay good when entries move to the front, and `places` holds
    // such iterators.
    std::list<Entry> entries;  ///< the one used last comes first
    std::unordered_map<FontKey, std::list<Entry>::iterator> places;
    size_t bytes = 0;

    /// Drops what was not used for longest. A few at a time: there may be many that are still in use.
    void MakeRoom() {
        constexpr size_t most = 64 << 20, most_fonts = 4096;
        for (int i = 0; i < 8 && !entries.empty() && (bytes > most || entries.size() > most_fonts); ++i) {
            const auto last = std::prev(entries.end());
            // Someone besides the cache holds this font. Moved to the front, it leaves the next
            // round another one to look at.
            if (last->font.use_count() > 1) {
                entries.splice(entries.begin(), entries, last);
                continue;
            }
            // The key lives in the entry, so this has to come before the entry goes. The font's
            // destructor then lowers `bytes`, which the loop tests again.
            places.erase(last->key);
            entries.erase(last);
        }
    }
};

/// Never destroyed: texts may be drawn while the program ends.
FontCache& GetCache() {
    static FontCache& cache = *new FontCache;
    return cache;
}

}  // namespace

std::shared_ptr<SizedFont> SizedFont::Find(const LOGFONTW& wish) {
    FontCache& cache = GetCache();
    const FontKey key = GetKey(wish);
    if (const auto found = cache.places.find(key); found != cache.places.end()) {
        // The entry itself moves, so `found` still leads to it.
        cache.entries.splice(cache.entries.begin(), cache.entries, found->second);
        return found->second->font;
    }
    const char16_t* const name = wish.lfFaceName;
    const std::u16string_view family(
        name, static_cast<size_t>(std::find(name, name + std::size(wish.lfFaceName), u'\0') - name));
    std::shared_ptr<FontFace> face = FontFace::Find(family, GetStyle(wish));
    // A failure is not kept, so the next call searches again.
    if (!face) return nullptr;
    // Only a new font makes room; finding a kept one drops nothing.
    cache.MakeRoom();
    auto font = std::make_shared<SizedFont>(std::move(face), wish);
    cache.entries.push_front({key, font});
    cache.places[key] = cache.entries.begin();
    return font;
}

/* Sizes. */

SizedFont::SizedFont(std::shared_ptr<FontFace> found, const LOGFONTW& wish) : wish(wish), face(std::move(found)) {
    // A negative height is that of the em, a positive one that of the whole line.
    constexpr int usual = -12;
    // With em 1000, ascent 900 and descent 300, a height of -12 gives the scale 0.012, and 12
    // gives 12 / 1200 = 0.01.
    const double wanted = wish.lfHeight ? wish.lfHeight : usual;
    scale_y = wanted < 0 ? -wanted / face->em : wanted / (face->ascent + face->descent);
    // Without a width the letters keep their proportions. The sign of a width does not count.
    scale_x = wish.lfWidth ? std::abs(double(wish.lfWidth)) / face->average_width : scale_y;

    // Tenths of a degree: 900 is a quarter turn, and 3600 is upright again.
    is_turned = wish.lfEscapement % 3600 != 0;
    const double angle = wish.lfEscapement % 3600 * M_PI / 1800;
    cosine = std::cos(angle);
    sine = std::sin(angle);

    ascent = ToPixel(std::round(face->ascent * scale_y));
    // A wished line height is kept exactly, whatever the rounding of its parts. For -12 in the
    // example above, the ascent is 11 and the descent 4, so the height is 15 and the internal
    // leading 3.
    height = wanted > 0 ? wish.lfHeight : ToPixel(ascent + std::round(face->descent * scale_y));
    internal_leading = ToPixel(std::round(height - face->em * scale_y));
    external_leading = ToPixel(std::round(face->line_gap * scale_y));
    average_width = ToPixel(std::round(face->average_width * scale_x));
    widest = ToPixel(std::round(face->widest * scale_x));
    weight = wish.lfWeight ? wish.lfWeight : FW_NORMAL;
    underlined = wish.lfUnderline;
    struck_out = wish.lfStrikeOut;
}

// Helpers take off their own bytes when they are destroyed.
SizedFont::~SizedFont() { GetCache().bytes -= bytes; }

/* Letters. */

Glyph& SizedFont::GetGlyph(char32_t character) {
    constexpr uint32_t unknown = ~0u;
    // 'A' is 65, so it is in page 1 at place 1. Each page has its own storage, so glyphs stay
    // where they are when `pages` grows and callers may keep pointers to them.
    const size_t page = character / PageSize;
    if (page >= pages.size()) pages.resize(page + 1);
    if (!pages[page]) {
        pages[page] = std::make_unique<Glyph[]>(PageSize);
        for (int i = 0; i < PageSize; ++i) pages[page][i].index = unknown;
    }
    Glyph& glyph = pages[page][character % PageSize];
    // Not looked up yet, unlike 0, which says that the face lacks the character.
    if (glyph.index == unknown) {
        // Control characters leave a gap.
        const char32_t shown = character < U' ' || character == 0x7F ? U' ' : character;
        glyph.index = face->GetGlyph(shown);
        // The sign for diameters looks like a letter that most fonts have.
        if (!glyph.index && shown == U'\u2205') glyph.index = face->GetGlyph(U'\u00D8');
        // If no other font has it either, FindHelper returns this font, and glyph 0 is drawn.
        glyph.font = glyph.index ? this : &FindHelper(shown);
        glyph.advance = face->GetAdvance(glyph.index) * scale_x;
    }
    // The entry here only points the way; the helper has its own with its own index and advance.
    return glyph.font == this ? glyph : glyph.font->GetGlyph(character);
}

SizedFont& SizedFont::FindHelper(char32_t character) {
    std::shared_ptr<FontFace> other = FontFace::FindWith(character, GetStyle(wish));
    if (!other) return *this;
    // One helper serves all characters that come from the same face.
    for (const std::unique_ptr<SizedFont>& helper : helpers)
        if (helper->face == other) return *helper;
    SizedFont& helper = *helpers.emplace_back(std::make_unique<SizedFont>(std::move(other), wish));
    // Gives both fonts an em of the same size in pixels, which a positive height would not do by
    // itself: em 1000 at 0.02 is 20 pixels, so em 2000 gets 0.01. It has to be set before the
    // helper's first glyph, whose advance uses it.
    helper.scale_x = scale_x * face->em / helper.face->em;
    helper.scale_y = scale_y * face->em / helper.face->em;
    return helper;
}

bool SizedFont::HasImages() const {
    constexpr double largest = 100;
    // The em may be up to 100 pixels in its larger direction; beyond that DrawLetters fills
    // outlines.
    return face->em * std::max(scale_x, scale_y) <= largest;
}

// Indexes and advances stay, so only the pictures have to be made again.
void SizedFont::DropImages() {
    for (const std::unique_ptr<Glyph[]>& page : pages)
        for (int i = 0; page && i < PageSize; ++i) page[i].images = nullptr;
    GetCache().bytes -= std::exchange(bytes, 0);
}

const GlyphImage& SizedFont::GetImage(Glyph& glyph, int phase_x, int phase_y) {
    // A font may have more letters than there is room for.
    constexpr size_t most = 32 << 20;
    // Done before the picture is looked for, so the one returned is not among those dropped.
    if (bytes > most) DropImages();
    if (!glyph.images)
        glyph.images = std::make_unique<std::unique_ptr<GlyphImage>[]>(is_turned ? Phases * Phases : Phases);
    // Turned fonts have 16 places, and phases 3 and 2 are at 2 * 4 + 3 = 11. Upright ones have 4,
    // so `phase_y` must be 0.
    std::unique_ptr<GlyphImage>& image = glyph.images[phase_y * Phases + phase_x];
    if (!image) {
        // A picture that fails is kept too, empty, and not tried again.
        image = MakeImage(glyph.index, phase_x, phase_y);
        const size_t more = sizeof *image + static_cast<size_t>(image->width * image->height);
        bytes += more;
        GetCache().bytes += more;
    }
    return *image;
}

std::unique_ptr<GlyphImage> SizedFont::MakeImage(uint32_t index, int phase_x, int phase_y) const {
    // All zero at first, so each early return gives a picture of no size and no coverage.
    auto image = std::make_unique<GlyphImage>();
    const FT_Face file = face->file;
    // In 64ths of a point, which are 64ths of a pixel at FreeType's usual 72 dots per inch. A 0
    // would mean "as the other one".
    const auto size = [&](double scale) { return static_cast<FT_F26Dot6>(std::max(face->em * scale * 64, 1.0)); };
    // Set each time, since fonts of other sizes may share this file.
    if (FT_Set_Char_Size(file, size(scale_x), size(scale_y), 0, 0)) return image;
    // Upright letters get their feet and heads on whole pixels, which makes small ones easier to read.
    const FT_Int32 flags = FT_LOAD_NO_BITMAP | (is_turned ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT);
    if (FT_Load_Glyph(file, index, flags) || file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return image;
    FT_Outline& outline = file->glyph->outline;
    face->ChangeStyle(outline, face->em * scale_y * 64);
    if (is_turned) {
        const auto fixed = [](double value) { return static_cast<FT_Fixed>(std::lround(value * 65536)); };
        const FT_Matrix turn{fixed(cosine), fixed(-sine), fixed(sine), fixed(cosine)};
        FT_Outline_Transform(&outline, &turn);
    }
    // A phase is 16 of 64 parts. FreeType counts upwards, hence the minus. The shift follows the
    // turn because phases run along the screen, not along the text.
    FT_Outline_Translate(&outline, phase_x * 64 / Phases, -phase_y * 64 / Phases);
    if (FT_Render_Glyph(file->glyph, FT_RENDER_MODE_NORMAL)) return image;
    const FT_Bitmap& bitmap = file->glyph->bitmap;
    image->left = file->glyph->bitmap_left;
    // FreeType gives the top as a height above the base line; here y grows downwards.
    image->top = -file->glyph->bitmap_top;
    image->width = static_cast<int>(bitmap.width);
    image->height = static_cast<int>(bitmap.rows);
    image->coverage =
        std::make_unique<uint8_t[]>(static_cast<size_t>(image->width) * static_cast<size_t>(image->height));
    // Rows of the bitmap may be longer than its width, so they are copied one at a time.
    for (int y = 0; y < image->height; ++y)
        std::copy_n(bitmap.buffer + y * bitmap.pitch, image->width, image->coverage.get() + y * image->width);
    return image;
}

/* Tools. */

HGDIOBJ CreateFontIndirectW(const LOGFONTW* font) {
    return font ? AddObject(std::make_shared<FontObject>(*font)) : nullptr;
}

HGDIOBJ CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                    DWORD strike_out, DWORD charset, DWORD, DWORD, DWORD, DWORD, const WCHAR* face) {
    LOGFONTW wish{};
    wish.lfHeight = height;
    wish.lfWidth = width;
    wish.lfEscapement = escapement;
    wish.lfOrientation = orientation;
    wish.lfWeight = weight;
    wish.lfItalic = italic != 0;
    wish.lfUnderline = underline != 0;
    wish.lfStrikeOut = strike_out != 0;
    wish.lfCharSet = static_cast<BYTE>(charset);
    // Stops one short of the end, so a long name is cut and the zero behind it stays.
    for (size_t i = 0; face && face[i] && i + 1 < std::size(wish.lfFaceName); ++i) wish.lfFaceName[i] = face[i];
    return CreateFontIndirectW(&wish);
}

// The wish has no face name, so the choice of family is left to FontFace::Find.
std::shared_ptr<GdiObject> MakeStockFont(int which) {
    LOGFONTW wish{};
    wish.lfHeight = which == SYSTEM_FONT ? -13 : -12;
    wish.lfWeight = which == SYSTEM_FONT ? FW_BOLD : FW_NORMAL;
    return std::make_shared<FontObject>(wish);
}
