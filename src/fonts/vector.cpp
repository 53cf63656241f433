/*
 * Decodes vector fonts through a reader callback, so the bytes may come from a file or from
 * memory. ReadHeader must succeed first: it sets the version, the units and the pen flag that
 * ReadGlyph needs, and makes entries that hold offsets but no glyphs. ReadGlyph then fills one
 * entry at a time from its record. All numbers wider than a byte are stored with the low byte
 * first.
 */
#include "fonts/vector.h"

#include "foundation/text.h"

#include <algorithm>
#include <cstring>
#include <numeric>

static uint16_t Read16(const uint8_t* bytes) { return static_cast<uint16_t>(bytes[0] | bytes[1] << 8); }
static uint32_t Read32(const uint8_t* bytes) { return Read16(bytes) | static_cast<uint32_t>(Read16(bytes + 2)) << 16; }

/// Names end with a 0 or with their field.
static std::u16string ReadName(const uint8_t* bytes, size_t count, size_t most) {
    const auto* const end = std::find(bytes, bytes + count, 0);
    return std::u16string(
        CutText(ToUtf16({reinterpret_cast<const char*>(bytes), static_cast<size_t>(end - bytes)}), most));
}

// The field fills bytes 8 to 55, right up to the glyph count at 56.
std::u16string QmVectorFont::GetNameIn(const uint8_t (&head)[HeaderSize]) { return ReadName(head + 8, 48, 30); }

bool QmVectorFont::IsSameAs(const QmVectorFont& other) const {
    // An entry whose glyph was not read equals nothing, so a partly read font differs even from
    // itself.
    const auto same = [](const Entry& a, const Entry& b) {
        return a.code == b.code && a.glyph && b.glyph && a.glyph->HasShapeOf(*b.glyph);
    };
    return name == other.name && version == other.version && units == other.units && filled == other.filled &&
           has_pens == other.has_pens &&
           std::equal(entries.begin(), entries.end(), other.entries.begin(), other.entries.end(), same);
}

bool QmVectorFont::ReadHeader(QmFontReader read, void* source) {
    uint8_t head[HeaderSize];
    if (!read(source, 0, head, sizeof head) || std::memcmp(head, "YKFONT", 6) != 0) return false;
    const int tens = head[6] - '0', ones = head[7] - '0';
    if (tens != 0 || ones < 0 || ones > 2) return false;
    version = ones;
    name = GetNameIn(head);
    const size_t count = Read16(head + 56);
    units = Read16(head + 58);
    // Every coordinate is divided by the units later.
    if (units == 0) return false;
    filled = head[60] & 1;
    // The base is signed and the sum is made in 64 bits, so it can be negative: offset 20 with
    // base -50 gives -30, which ReadGlyph refuses as lying before the end of the header.
    const auto base = static_cast<int32_t>(Read32(head + 64));
    has_pens = head[68] == 0;

    std::vector<uint8_t> table(count * 6);
    if (!read(source, HeaderSize, table.data(), table.size())) return false;
    entries.clear();
    for (size_t i = 0; i < count; ++i)
        entries.push_back({static_cast<char16_t>(Read16(&table[i * 6])), int64_t{Read32(&table[i * 6 + 2])} + base});
    return true;
}

bool QmVectorFont::ReadGlyph(Entry& entry, QmFontReader read, void* source) const {
    // Version 1 has the stroke count in byte 4 and neither advance nor name; the others have an
    // advance at 2, the stroke count at 6 and the name's length at 7.
    const size_t head_size = version == 1 ? 5 : 8;
    uint8_t head[8];
    if (entry.offset < static_cast<int64_t>(HeaderSize)) return false;
    auto at = static_cast<uint64_t>(entry.offset);
    if (!read(source, at, head, head_size)) return false;
    at += head_size;
    const size_t stroke_count = version == 1 ? head[4] : head[6], name_size = version == 1 ? 0 : head[7];

    // Both lengths come from single bytes, so 255 is the most that can be read.
    uint8_t name_bytes[255], sizes[255];
    if (!read(source, at, name_bytes, name_size) || !read(source, at + name_size, sizes, stroke_count)) return false;
    at += name_size + stroke_count;
    const size_t count = std::accumulate(sizes, sizes + stroke_count, size_t{0}), point_size = has_pens ? 5 : 4;
    // Set before the limit is checked, so a glyph refused as too large still has its size. Strokes
    // of 3 and 4 points with pens, in version 2 without a name, take 8 + 0 + 2 + 7 * 5 = 45 bytes.
    entry.size = static_cast<uint32_t>(head_size + name_size + stroke_count + count * point_size);
    if (count * point_size > MaxGlyphBytes) return false;
    std::vector<uint8_t> data(count * point_size);
    if (!read(source, at, data.data(), data.size())) return false;

    auto glyph = std::make_unique<QmGlyph>();
    glyph->name = ReadName(name_bytes, name_size, 59);
    glyph->strokes.assign(sizes, sizes + stroke_count);
    glyph->width = Read16(head) / units;
    glyph->advance = version == 1 ? glyph->width : Read16(head + 2) / units;
    for (size_t i = 0; i < count; ++i) {
        const uint8_t* point = &data[i * point_size];
        glyph->points.emplace_back(static_cast<int16_t>(Read16(point)) / units,
                                   static_cast<int16_t>(Read16(point + 2)) / units);
        if (has_pens) glyph->pens.push_back(point[4]);
    }
    // Handed over only when all was read; a failure leaves the entry's glyph as it was.
    entry.glyph = std::move(glyph);
    return true;
}
