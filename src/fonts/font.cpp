/*
 * Loads vector fonts from files or memory and TrueType fonts by family, and finds their glyphs by
 * character code. A load fills a new Content on the side and hands it to Take, which sets the
 * public fields and appends it as the present one. GetGlyph looks in the pages first; FindGlyph is
 * the slow way behind it, which reads or makes the glyph and enters it in a page. Older contents
 * stay in the list, so that glyph pointers given out before remain valid.
 */
#include "fonts/font.h"

#include "fonts/outline.h"
#include "fonts/vector.h"
#include "foundation/paths.h"
#include "foundation/text.h"

#include <algorithm>
#include <cstring>

struct QmFont::Content {
    QmVectorFont vector;
    /// Open as long as glyphs may still be read from it.
    File file;
    /// In place of these, for a font of the system's.
    std::unique_ptr<QmOutlineCtx> outlines;
    std::vector<std::unique_ptr<QmGlyph>> outline_glyphs;
};

QmFont::QmFont() { SetTag(TagFont); }
QmFont::~QmFont() = default;

// Seeks on every call, so glyphs may be read in any order, long after the header.
static bool ReadFromFile(void* source, uint64_t at, void* bytes, size_t count) {
    File& file = *static_cast<File*>(source);
    return at + count <= file.GetSize() && file.Seek(at) && file.Get(bytes, count);
}

struct MemoryBlock {
    const uint8_t* bytes;
    size_t size;
};

static bool ReadFromMemory(void* source, uint64_t at, void* bytes, size_t count) {
    const MemoryBlock& block = *static_cast<MemoryBlock*>(source);
    // A subtraction, since at + count could wrap around when the size is SIZE_MAX. In 10 bytes, 3
    // bytes from 8 on fail, as 3 > 2.
    if (at > block.size || count > block.size - at) return false;
    if (count) std::memcpy(bytes, block.bytes + at, count);
    return true;
}

void QmFont::Take(std::unique_ptr<Content> loaded, std::u16string_view file, uint64_t size) {
    const QmVectorFont& font = loaded->vector;
    // A name set before loading wins over the one in the font; TxtAddFontFile and OpenOutlines
    // rely on this.
    if (name.empty()) name = font.name;
    file_name = CutText(file, MaxFileName);
    file_size = static_cast<uint32_t>(std::min<uint64_t>(size, UINT32_MAX));
    version = font.version;
    units = font.units;
    filled = font.filled;
    has_pens = font.has_pens;
    is_truetype = false;
    glyph_count = static_cast<uint32_t>(font.entries.size());
    loaded_glyphs = 0;
    // Six bytes for each table entry, as in LoadMem: 100 glyphs begin with 600. Count adds the
    // decoded ones.
    memory_used = 6 * glyph_count;
    for (const QmVectorFont::Entry& entry : font.entries)
        if (entry.glyph) Count(*entry.glyph);
    // What was there stays, since linetypes keep glyphs. A host that brings the same font along each time adds nothing.
    if (!contents.empty() && !contents.back()->outlines && contents.back()->vector.IsSameAs(font)) return;
    // The pages still point to glyphs of the older content, which GetGlyph would go on returning.
    pages = {};
    contents.push_back(std::move(loaded));
}

void QmFont::Count(const QmGlyph& glyph) {
    ++loaded_glyphs;
    memory_used += glyph.GetMemSize();
}

bool QmFont::LoadFile(std::u16string_view path, bool read_all) {
    auto loaded = std::make_unique<Content>();
    QmVectorFont& font = loaded->vector;
    if (!loaded->file.Open(path, File::Read) || !font.ReadHeader(ReadFromFile, &loaded->file)) return false;
    // Asked for now, because the file may be closed before Take needs the size.
    const size_t size = loaded->file.GetSize();
    if (read_all) {
        for (QmVectorFont::Entry& entry : font.entries) font.ReadGlyph(entry, ReadFromFile, &loaded->file);
        loaded->file.Close();
    }
    Take(std::move(loaded), KwGetFileName(path, true), size);
    return true;
}

bool QmFont::LoadMem(const void* data, size_t size) {
    auto loaded = std::make_unique<Content>();
    // The block lives on the stack and ends with this call, so glyphs are decoded here and not on
    // demand as with a file.
    MemoryBlock block{static_cast<const uint8_t*>(data), size};
    if (!data || !loaded->vector.ReadHeader(ReadFromMemory, &block)) return false;
    // Where the memory ends may be unknown. A damaged offset leads far away, so a glyph has to begin in the bytes that
    // the table and the glyphs in front of it take.
    std::vector<QmVectorFont::Entry*> entries;
    for (QmVectorFont::Entry& entry : loaded->vector.entries) entries.push_back(&entry);
    // Pointers are sorted, not the entries themselves: FindGlyph's binary search needs those in
    // the order of their codes.
    std::sort(entries.begin(), entries.end(), [](auto* a, auto* b) { return a->offset < b->offset; });
    auto reached = static_cast<int64_t>(QmVectorFont::HeaderSize + 6 * entries.size());
    for (QmVectorFont::Entry* entry : entries) {
        // All later entries begin at least as far away, so none of them could pass either.
        if (entry->offset > reached) break;
        loaded->vector.ReadGlyph(*entry, ReadFromMemory, &block);
        // With 200 reached, a glyph of 40 bytes at 200 moves the limit to 240, and one at 300 then
        // ends the loop. The maximum keeps a glyph that lies inside an earlier one from moving it
        // back.
        reached = std::max(reached, entry->offset + entry->size);
    }
    Take(std::move(loaded), u"<embedded>", size == SIZE_MAX ? 0 : size);
    return true;
}

void QmFont::OpenOutlines(std::u16string_view family, std::u16string_view file, uint64_t size) {
    auto opened = std::make_unique<Content>();
    opened->outlines = std::make_unique<QmOutlineCtx>(family);
    // Set before Take, which would otherwise keep the name of an earlier load.
    name = CutText(family, MaxName);
    Take(std::move(opened), file, size);
    // Has to follow Take, which sets these three from the vector font, and that is empty here.
    is_truetype = filled = has_pens = true;
}

const QmGlyph* QmFont::FindGlyph(char16_t code) {
    if (contents.empty()) return nullptr;
    Content& content = *contents.back();
    const QmGlyph* glyph = nullptr;
    if (content.outlines) {
        std::unique_ptr<QmGlyph> made = content.outlines->MakeGlyph(code);
        if (!made) return nullptr;
        // The content owns the glyph through a pointer, so its address holds when the vector
        // grows.
        glyph = content.outline_glyphs.emplace_back(std::move(made)).get();
        Count(*glyph);
    } else {
        auto& entries = content.vector.entries;
        const auto found =
            std::lower_bound(entries.begin(), entries.end(), code,
                             [](const QmVectorFont::Entry& entry, char16_t value) { return entry.code < value; });
        if (found == entries.end() || found->code != code) return nullptr;
        // Happens for fonts loaded without read_all, whose file is still open. Counting here, at
        // the first decoding, keeps a glyph from being counted twice.
        if (!found->glyph && content.file.IsOpen() && content.vector.ReadGlyph(*found, ReadFromFile, &content.file))
            Count(*found->glyph);
        glyph = found->glyph.get();
        if (!glyph) return nullptr;
    }
    // The high byte picks the page and the low byte the place in it: 0x2205 is place 0x05 of page
    // 0x22. Characters without a glyph aren't entered, so they are looked up again each time.
    std::unique_ptr<Page>& page = pages[code >> 8];
    if (!page) page = std::make_unique<Page>();
    return (*page)[code & 0xFF] = glyph;
}

const QmGlyph* QmFont::FindGlyphByName(std::u16string_view glyph_name, char16_t* code) {
    if (contents.empty()) return nullptr;
    for (const QmVectorFont::Entry& entry : contents.back()->vector.entries) {
        // The name is part of the glyph, so the search decodes glyphs up to the one that matches.
        const QmGlyph* glyph = GetGlyph(entry.code);
        if (!glyph || glyph->name != glyph_name) continue;
        if (code) *code = entry.code;
        return glyph;
    }
    return nullptr;
}

bool QmFont::IsSameAs(const QmFont& other) const {
    if (name != other.name || file_name != other.file_name || contents.empty() != other.contents.empty()) return false;
    if (contents.empty()) return true;
    const Content &mine = *contents.back(), &its = *other.contents.back();
    // TrueType contents never count as the same, not even for one family. Two fonts without any
    // content do, if their names agree.
    return !mine.outlines && !its.outlines && mine.vector.IsSameAs(its.vector);
}

/// The part in front of the last dot.
static std::u16string_view CutExtension(std::u16string_view text) { return text.substr(0, text.rfind(u'.')); }

bool QmFont::NameMatchesFile(std::u16string_view file) const {
    if (file.find(u'.') == file.npos) return EqualNoCase(file, name);
    // A font from memory has no file name to compare, so its own name takes that place: one named
    // "abc" matches "abc.shx".
    return EqualNoCase(CutExtension(file), CutExtension(file_name == u"<embedded>" ? name : file_name));
}
