// select_font.cpp: one of all the fonts that there are, by its name: none is read to show the list.
#include "dialogs/records.h"
#include "dialogs/text_styles.h"
#include "fonts/registry.h"

#include <algorithm>
#include <numeric>

namespace {

// A row of the list, with its own copies of the texts. A font that isn't loaded keeps 0 for memory
// and glyphs, which DescribeMemory shows as 0K.
struct Font {
    std::u16string name, file;
    uint64_t size = 0, memory = 0, glyphs = 0;
    bool is_truetype = false, is_loaded = false;

    Font(const QmFont& font)
        : name(font.name),
          file(font.file_name),
          size(font.file_size),
          memory(font.memory_used),
          glyphs(font.glyph_count),
          is_truetype(font.is_truetype),
          is_loaded(true) {}
    Font(const QmAvaFont& font) : name(font.name), file(font.file), size(font.size), is_truetype(font.is_truetype) {}
};

// A font from the second list is added only while it has no loaded font, so it doesn't appear
// twice. Loaded ones go in first because the cut takes from the end: with 30 loaded and 1200
// others, all 30 stay and 970 of the others.
std::vector<Font> ListFonts() {
    constexpr size_t most = 1000;
    std::vector<Font> fonts;
    for (const auto& font : TxtGetLoadedFonts()) fonts.emplace_back(*font);
    for (const QmAvaFont& font : TxtGetAvaFonts())
        if (!font.font) fonts.emplace_back(font);
    if (fonts.size() > most) fonts.erase(fonts.begin() + most, fonts.end());
    return fonts;
}

/* What the cells show. */

int ToKilobytes(uint64_t bytes) { return static_cast<int>((bytes + 512) / 1024); }

// Sizes are rounded to the nearest kilobyte: 1535 bytes give 1K, 1536 give 2K, and less than 512
// give 0K.
std::u16string DescribeSize(const Font& font) { return FormatText(u"%dK", ToKilobytes(font.size)); }
// 20480 bytes with 95 glyphs show as "20K (95)".
std::u16string DescribeMemory(const Font& font) {
    return font.glyphs ? FormatText(u"%dK (%d)", ToKilobytes(font.memory), static_cast<int>(font.glyphs)) : u"0K";
}

void PaintName(const Font& font, const DgCell& cell) {
    enum { Strokes = 189, Outlines };
    DgDrawSign(cell, font.is_truetype ? Outlines : Strokes);
    Look::DrawLine(cell.dc, {cell.place.left + 29, cell.place.top, cell.place.right, cell.place.bottom}, font.name,
                   cell.color);
}

/// Loaded fonts stand before the others, and each kind for itself if the user likes that.
auto SortFonts(std::u16string Font::*text, uint64_t Font::*number = nullptr) {
    return SortBy([=](const Font& font) {
        // Read whenever a key is made and not when the column is, so the check box works on
        // columns that exist already.
        const bool is_apart = Settings->dialogs[DialogSelectFont].option && font.is_truetype;
        constexpr double largest = 0x1p40;
        // The groups lie 2^40 apart: 0 for loaded fonts, 2 for the others, and 1 more for TrueType
        // if the kinds are kept apart. A font not loaded with a size of 5000 gets 2 * 2^40 + 5000.
        // Sizes must stay below 2^40, or groups would mix. Equal numbers are settled by the text
        // in lower case.
        return DgSortKey{(2 * !font.is_loaded + is_apart) * largest + (number ? static_cast<double>(font.*number) : 0),
                         LowerCase(font.*text)};
    });
}

/* The dialog. */

struct FontChoice {
    std::u16string name;
    std::vector<Font> fonts = ListFonts();
    CKwGrid* grid = nullptr;

    void Open(HWND control);
    void Fill() const;
    // Ids of rows are indexes plus 1, so 0 is free to mean that no row is chosen; then `name`
    // stays as it was.
    bool Take(DgDialog&) {
        if (!grid->GetCurrent()) return false;
        name = fonts[grid->GetCurrent() - 1].name;
        return true;
    }
    // A double-click on a row does the same as OK; one with row 0 is passed over.
    bool Hear(DgDialog& dialog) { return dialog.event == GRN_DBLCLK && grid->GetClicked().row && Take(dialog); }
    bool AreApart() const { return Settings->dialogs[DialogSelectFont].option; }
    void SetApart(bool on) {
        // The option has to be stored before Fill, as SortFonts reads it for the new order.
        Settings->dialogs[DialogSelectFont].option = on;
        Fill();
        grid->Focus();
    }
};

void FontChoice::Open(HWND control) {
    const DgColumns<Font> columns = {
        {0, u"DG_SF_H_NAME", 200, &Font::name, PaintName, SortFonts(&Font::name)},
        {1, u"DG_SF_H_FILE", 130, &Font::file, SortFonts(&Font::file)},
        {2, u"DG_SF_H_FSIZE", 75, DescribeSize, SortFonts(&Font::name, &Font::size), ToRight},
        {3, u"DG_SF_H_MSIZE", 80, DescribeMemory, SortFonts(&Font::name, &Font::memory), ToRight},
    };
    grid = static_cast<CKwGrid*>(Control::Find(control));
    // For id 0 the subtraction wraps to the largest number, so it fails the comparison and gives
    // null like an id past the end. The grid gets pointers into `fonts`, which therefore must not
    // grow or be reordered while the dialog is open.
    grid->SetColumns({columns.begin(), columns.end()}, Settings->dialogs[DialogSelectFont].column_widths,
                     [this](uint64_t id) { return id - 1 < fonts.size() ? &fonts[id - 1] : nullptr; });
    grid->row_color = [](const void* font) {
        return static_cast<const Font*>(font)->is_loaded ? Look::Color(0xE6FFE6) : Look::Field;
    };
    grid->SortRows(0);
    Fill();
    const auto chosen =
        std::find_if(fonts.begin(), fonts.end(), [this](const Font& font) { return EqualNoCase(font.name, name); });
    // A match at index 4 selects id 5. Without a match it is id 1, the first in `fonts`, which
    // needn't be the top row after sorting.
    grid->Select(chosen == fonts.end() ? 1 : static_cast<uint64_t>(chosen - fonts.begin()) + 1);
}

// The ids are the same at each call, 1 to 3 for three fonts; SetApart calls this again only for
// the order.
void FontChoice::Fill() const {
    std::vector<uint64_t> ids(fonts.size());
    std::iota(ids.begin(), ids.end(), 1);
    grid->Fill(ids);
}

}  // namespace

bool DgSelFont(HWND owner, QmDrawing& drawing, std::u16string& name) {
    using enum ControlKind;
    using D = FontChoice;
    static const DgTable<D> table({.number = 1935,
                                   .title = u"DG_SELFONT",
                                   .help = 13,
                                   .resizable = true,
                                   .least = {300, 300},
                                   .settings = DialogSelectFont},
                                  {{Custom, 101, CKwGrid::ClassName, SIZE{400, 200}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {Check, 102, u"DG_SF_SEPARATE", DgValue{&D::AreApart, &D::SetApart}},
                                   {DefaultButton, 901, u"DG_OK", &D::Take}});
    // Only the name is given; the default of `fonts` calls ListFonts, so each opening gathers the
    // list anew.
    D choice{name};
    if (!DgRun(table, choice, owner, &drawing)) return false;
    name = choice.name;
    return true;
}
