// vector.h: the engine's own font format, read from bytes.
#pragma once

#include "fonts/glyph.h"

#include <memory>
#include <string>
#include <vector>

/// Bytes from anywhere in a font: a file, or a block of memory. False when they are not there.
using QmFontReader = bool (*)(void* source, uint64_t at, void* bytes, size_t count);

/// What a font says of itself and where its glyphs stand.
struct QmVectorFont {
    static constexpr size_t HeaderSize = 100, MaxGlyphBytes = 10000;

    struct Entry {
        char16_t code;
        int64_t offset;
        std::unique_ptr<QmGlyph> glyph;
        /// How many bytes its record takes, known once it was read.
        uint32_t size = 0;
    };

    std::u16string name;
    int32_t version = 0;
    double units = 1;
    bool filled = false, has_pens = false;
    /// By ascending code.
    std::vector<Entry> entries;

    /// The name in the first bytes of a file, whatever it holds.
    static std::u16string GetNameIn(const uint8_t (&head)[HeaderSize]);

    /// Whether both were read whole, and every glyph is the same.
    bool IsSameAs(const QmVectorFont& other) const;

    bool ReadHeader(QmFontReader read, void* source);
    bool ReadGlyph(Entry& entry, QmFontReader read, void* source) const;
};
