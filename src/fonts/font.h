// font.h: loaded fonts: the engine's own vector fonts and the system's TrueType fonts.
#pragma once

#include "fonts/glyph.h"
#include "foundation/object.h"
#include "platform/system/files.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class QmFont : public CKwObject {
public:
    static constexpr size_t MaxName = 158, MaxFileName = 62;

    std::u16string name;
    /// Without its folder; "<embedded>" for a font that came from memory.
    std::u16string file_name;
    /// Glyphs are closed outlines that texts fill.
    bool filled = false;
    bool has_pens = false;
    bool is_truetype = false;
    int32_t version = 0;
    double units = 1;
    uint32_t glyph_count = 0, loaded_glyphs = 0, memory_used = 0, file_size = 0;
    /// For hosts that look at single glyphs.
    int32_t current_character = 0;

    QmFont();
    ~QmFont() override;

    /// Reads a vector font, or leaves everything as it was. Glyphs are decoded now, or when they are first needed.
    bool LoadFile(std::u16string_view path, bool read_all);
    /// Without a size only what the data says of itself can be checked.
    bool LoadMem(const void* data, size_t size = SIZE_MAX);
    /// Makes it a font of the system's: its glyphs come from the outlines of that family.
    void OpenOutlines(std::u16string_view family, std::u16string_view file, uint64_t size);

    /// Null for a character that the font lacks. A glyph lives as long as the font, even if that is read anew.
    const QmGlyph* GetGlyph(char16_t code) {
        const Page* page = pages[code >> 8].get();
        const QmGlyph* known = page ? (*page)[code & 0xFF] : nullptr;
        return known ? known : FindGlyph(code);
    }
    /// The glyph, or the box that stands for what is missing.
    const QmGlyph& GetShape(char16_t code) {
        const QmGlyph* glyph = GetGlyph(code);
        return glyph ? *glyph : QmGlyph::GetDefaultBox();
    }
    /// The first one of that name; null in TrueType fonts.
    const QmGlyph* FindGlyphByName(std::u16string_view glyph_name, char16_t* code = nullptr);
    bool NameMatchesFile(std::u16string_view file) const;
    /// The same name, and the same glyphs from the same kind of place.
    bool IsSameAs(const QmFont& other) const;

private:
    struct Content;
    using Page = std::array<const QmGlyph*, 256>;

    const QmGlyph* FindGlyph(char16_t code);
    void Take(std::unique_ptr<Content> loaded, std::u16string_view file, uint64_t size);
    void Count(const QmGlyph& glyph);

    /// The present content is the last one.
    std::vector<std::unique_ptr<Content>> contents;
    /// The glyphs that were asked for, by code.
    std::array<std::unique_ptr<Page>, 256> pages;
};
