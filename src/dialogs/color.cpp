// color.cpp: a colour of entities and layers: from the palette, by its numbers, or as the layer or block has it.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "foundation/questions.h"
#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"

#include <array>

namespace {

// The chart has 24 * 10 cells for the indexes 10 to 249. The strip has 1 to 9 and 250 to 255, so
// together they offer each index from 1 to 255 once.
constexpr int StandardColors = 9, Greys = 6, FirstGrey = 250, Columns = 24, Rows = 10, FirstInChart = 10;
/// The frame of what is chosen needs 2 pixels around the cells.
constexpr int Cell = 15, Edge = 2;
// 24 * 15 + 3 = 363 wide and 10 * 15 + 3 = 153 high.
constexpr SIZE ChartSize{Columns * Cell + Edge + 1, Rows* Cell + Edge + 1};
// 9 * 32 + 3 = 291 wide. In the height of 52, the rows of cells take 2 to 23 and 29 to 50, with a
// gap of 6.
constexpr SIZE StripCell{32, 21}, StripSize{StandardColors * StripCell.cx + Edge + 1, 52};
constexpr int EditId = 113;

/// A cell of the palette, in its control.
struct PaletteCell {
    int32_t index;
    RECT place;
};

// Each column holds ten indexes that follow each other, and order says which of them stands in
// which row. Column 3, row 4 has order 0, so it is index 10 + 30 + 0 = 40, at x = 47 and y = 62.
std::vector<PaletteCell> GetChart() {
    // The pure colours meet in the middle: darker ones go up, paler ones down.
    constexpr int order[Rows] = {8, 6, 4, 2, 0, 1, 3, 5, 7, 9};
    std::vector<PaletteCell> cells;
    for (int column = 0; column < Columns; ++column)
        for (int row = 0; row < Rows; ++row) {
            const int x = Edge + column * Cell, y = Edge + row * Cell;
            cells.push_back({FirstInChart + Rows * column + order[row], {x, y, x + Cell, y + Cell}});
        }
    return cells;
}

/// The greys stand below.
std::vector<PaletteCell> GetStrip() {
    std::vector<PaletteCell> cells;
    const auto add = [&](int first, int count, LONG top) {
        for (int i = 0; i < count; ++i) {
            const LONG left = Edge + i * StripCell.cx;
            cells.push_back({first + i, {left, top, left + StripCell.cx, top + StripCell.cy}});
        }
    };
    add(1, StandardColors, Edge);
    add(FirstGrey, Greys, StripSize.cy - Edge - StripCell.cy);
    return cells;
}

// The fields text and color are set together by Choose, but typing changes text alone. What is
// typed reaches color only in Check, so until then the swatch shows the colour chosen before.
struct ColorChoice {
    KwColor old, color;
    const QmDbView* view;
    bool allows_by_layer;
    /// Comes back when the user returns from a true colour.
    int32_t index = 7;
    std::u16string text = KwFormatColor(color);

    void Choose(KwColor chosen) {
        color = chosen;
        text = KwFormatColor(color);
    }
    void ChooseAndType(KwColor chosen, const DgDialog& dialog) {
        Choose(chosen);
        FocusControl(GetDlgItem(dialog.window, EditId));
    }
    bool HasIndex() const { return !IsRgb(color); }
    bool AllowsNoLayer() const { return !allows_by_layer; }

    void SetIndexed(bool indexed) {
        // Without this, choosing the true colour once more would replace the remembered index with
        // one worked out from the RGB value.
        if (indexed == HasIndex()) return;
        if (indexed) {
            KwColor chosen = color;
            KwColorFromIndex(index, chosen);
            return Choose(chosen);
        }
        // The index has to be taken before the colour becomes RGB. Index 30 turned into a true
        // colour and back is 30 again, even if another RGB value was chosen in between.
        index = KwColorGetIndex(color);
        Choose(KwColorToRgb(color));
    }
    void SelectTrueColor(DgDialog& dialog) {
        KwColor chosen = KwColorToRgb(color);
        // The chooser starts from the present colour; when it is cancelled, nothing changes, not
        // even the kind of colour.
        if (KwChooseColor(dialog.window, chosen)) ChooseAndType(chosen, dialog);
    }
    void ChooseByLayer(DgDialog& dialog) { ChooseAndType(KwColorByLayer, dialog); }
    void ChooseByBlock(DgDialog& dialog) { ChooseAndType(KwColorByBlock, dialog); }

    std::u16string DescribeRgb() const {
        const KwColor rgb = KwColorToRgb(color);
        return HasIndex() ? FormatText(u"RGB: %d, %d, %d", GetRed(rgb), GetGreen(rgb), GetBlue(rgb)) : u" ";
    }
    std::u16string DescribeOld() const { return KwColorDisplayName(old); }

    /* The palette. */

    template <std::vector<PaletteCell> (*get_cells)()>
    void PaintCells(const DRAWITEMSTRUCT& item) const {
        // Points into cells, which must not change any more. The frame is drawn after the loop
        // because it reaches over the neighbours, and a cell filled later would cover it.
        const PaletteCell* chosen = nullptr;
        const std::vector<PaletteCell> cells = get_cells();
        Look::Fill(item.hDC, item.rcItem, Look::Face);
        for (const PaletteCell& cell : cells) {
            // A cell is compared as an indexed colour. A true colour that looks just the same gets
            // no frame.
            const KwColor shown = KwColorIndexed | static_cast<KwColor>(cell.index);
            Look::Fill(item.hDC, cell.place, KwColorToRgb(shown, view));
            if (shown == color) chosen = &cell;
        }
        // The chosen colour may be in the other picture, or in neither.
        if (!chosen) return;
        // Stands out on every colour.
        RECT frame = chosen->place;
        // Four frames, each one pixel larger than the last: white, black, black, white.
        for (const COLORREF line : {0xFFFFFF, 0, 0, 0xFFFFFF}) {
            Look::DrawFrame(item.hDC, frame, line);
            frame = {frame.left - 1, frame.top - 1, frame.right + 1, frame.bottom + 1};
        }
    }
    /// On the border between two, none is meant.
    template <std::vector<PaletteCell> (*get_cells)()>
    void ClickCells(DgDialog& dialog) {
        // The click counts from the corner of the picture, as the cells do. Both ends are left
        // out: of cells from 2 to 17 and from 17 to 32, a click at 17 hits neither.
        const POINT at = dialog.click;
        for (const auto& [index, place] : get_cells())
            if (place.left < at.x && at.x < place.right && place.top < at.y && at.y < place.bottom)
                return ChooseAndType(KwColorIndexed | static_cast<KwColor>(index), dialog);
    }

    /// The new colour lies over the old one.
    void PaintSwatch(const DRAWITEMSTRUCT& item) const {
        const RECT& all = item.rcItem;
        // With a picture of 80 by 54, the steps are 16 and 10: the old colour takes 16 to 80
        // across and 0 to 44 down, the new one 0 to 64 and 10 to 54. So a strip of the old one
        // stays in sight at the top and at the right.
        const int across = GetWidth(all) / 5, down = GetHeight(all) / 5;
        Look::Fill(item.hDC, all, Look::Face);
        Look::DrawBox(item.hDC, {all.left + across, all.top, all.right, all.bottom - down}, KwColorToRgb(old, view),
                      Look::Line);
        Look::DrawBox(item.hDC, {all.left, all.top + down, all.right - across, all.bottom}, KwColorToRgb(color, view),
                      Look::Line);
    }

    // Runs when the user accepts. False keeps the dialog open, with the focus back in the text
    // that was not understood.
    bool Check(DgDialog& dialog) {
        if (KwParseColor(text, allows_by_layer, color)) return true;
        dialog.Ask(KwTranslate(u"DG_COL_INVALID"));
        FocusControl(GetDlgItem(dialog.window, EditId));
        return false;
    }
};

}  // namespace

bool DgColor(HWND owner, KwColor& color, QmDbView& view, bool allows_by_layer) {
    using enum ControlKind;
    using C = ColorChoice;
    // Both radio buttons share this pair: one stands for true, the other for false, and either of
    // them stores through SetIndexed.
    static const DgValue indexed{&C::HasIndex, &C::SetIndexed};
    static const DgTable<C> table({.number = 1921, .title = u"DG_COLOR", .help = 17},
                                  {{Box},
                                   {Radio, 102, u"DG_COL_INDEX", indexed, DgIs{true}},
                                   {Radio, 101, u"DG_COL_RGB", indexed, DgIs{false}, Beside},
                                   {Button, 103, u"DG_COL_RGBSEL", Beside, &C::SelectTrueColor, GreyIf(&C::HasIndex)},
                                   {End},
                                   {Group, 104, u"DG_COL_ACI"},
                                   {Picture, 105, ChartSize, &C::PaintCells<GetChart>, &C::ClickCells<GetChart>},
                                   {Picture, 106, StripSize, &C::PaintCells<GetStrip>, &C::ClickCells<GetStrip>},
                                   {Label, 107, &C::DescribeRgb, Wide},
                                   {End},
                                   {Box},
                                   {Label, 110, u"DG_COL_ACTIVE"},
                                   {Label, 111, &C::DescribeOld, Beside, Wide},
                                   {Label, 112, u"DG_COL_NEW"},
                                   {Edit, EditId, &C::text, First},
                                   {End},
                                   {Box, 0, Beside},
                                   {Button, 108, u"DG_COL_BYLAYER", &C::ChooseByLayer, GreyIf(&C::AllowsNoLayer)},
                                   {Button, 109, u"DG_COL_BYBLOCK", &C::ChooseByBlock, GreyIf(&C::AllowsNoLayer)},
                                   {End},
                                   {Picture, 114, SIZE{80, 54}, Beside, &C::PaintSwatch},
                                   {DefaultButton, IDOK, u"DG_OK", &C::Check}});
    // The text is made from color, which stands before it in the struct and so has its value by
    // then.
    C choice{color, color, &view, allows_by_layer};
    QmDrawing* const drawing = view.drawing;
    // Nothing is written to a drawing that can only be read.
    if (!DgRun(table, choice, owner, drawing) || drawing->read_only) return false;
    // The caller's colour changes only here, so it stays as it was whenever the answer is false.
    color = choice.color;
    return true;
}
