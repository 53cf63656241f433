/*
 * Shows named values in a grid of two columns, where each row brings its own functions for its
 * text, typing, clicks and colour. Open ties the grid to the shared list of rows, Fill replaces
 * that list, and Hear hands clicks on a value to its row. Fill does nothing before Open, but Hear
 * needs the grid to be there.
 */
#include "dialogs/values.h"

#include "dialogs/items.h"
#include "foundation/questions.h"

namespace {

enum ColumnId { NameColumn, ValueColumn };

void PaintValue(const DgValueRow& row, const DgCell& cell) {
    // The swatch is drawn in full by the other function, so the text is left out.
    if (row.color) return DgDrawColorItem(cell.dc, cell.place, row.color());
    const RECT& place = cell.place;
    Look::DrawLine(cell.dc, {place.left + CKwGrid::Indent, place.top, place.right - CKwGrid::Indent, place.bottom},
                   row.text(), cell.color);
}

}  // namespace

void DgValueList::Open(HWND control, Column names, Column values, KwDialog settings) {
    using R = DgValueRow;
    const DgColumns<R> columns = {
        {NameColumn, names.title, names.width, &R::name, Unsorted},
        {ValueColumn, values.title, values.width, [](const R& row) { return row.text(); },
         [](R& row, std::u16string_view text) { row.put(text); },
         EditableIf([](const R& row) { return bool(row.put); }), &PaintValue, Unsorted},
    };
    grid = static_cast<CKwGrid*>(Control::Find(control));
    grid->edits_at_once = true;
    // Rows count from 1.
    grid->SetColumns({columns.begin(), columns.end()}, Settings->dialogs[settings].column_widths,
                     [rows = rows](uint64_t id) { return id - 1 < rows->size() ? &(*rows)[id - 1] : nullptr; });
    grid->ChooseColumn(ValueColumn);
}

void DgValueList::Fill(std::vector<DgValueRow> made) {
    if (!grid) return;
    // No cell may be edited when its row goes.
    grid->Fill({});
    *rows = std::move(made);
    std::vector<uint64_t> ids;
    for (size_t i = 1; i <= rows->size(); ++i) ids.push_back(i);
    grid->Fill(ids);
    grid->Widen(0);
    // An empty list has no row to select.
    if (!ids.empty()) grid->Select(ids.front());
}

void DgValueList::Hear(DgDialog& dialog) const {
    const auto [id, column] = grid->GetClicked();
    // An id of 0 wraps to the largest number, so this test drops it too.
    if (dialog.event != GRN_CLICK || column != ValueColumn || id - 1 >= rows->size()) return;
    // The row may be replaced meanwhile.
    if (const auto click = (*rows)[id - 1].click) click(dialog.window);
}

// The row keeps copies of both functions, so whatever they refer to must live as long as the row.
DgValueRow DgColorRow(const char16_t* name, std::function<KwColor()> get, std::function<void(KwColor)> put) {
    return {KwTranslate(name), [get] { return KwColorDisplayName(get()); }, nullptr,
            [get, put = std::move(put)](HWND owner) {
                // Starts from the colour of now; `put` runs only if the user confirms.
                KwColor color = get();
                if (KwChooseColor(owner, color)) put(color);
            },
            get};
}
