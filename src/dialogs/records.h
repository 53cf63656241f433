// records.h: what dialogs share that show a table of the drawing in a grid, as those of linetypes, layers and styles do.
// One record is the current one. Others can be marked; they are deleted when the dialog ends with OK.
#pragma once

#include "database/drawing.h"
#include "database/table.h"
#include "dialogs/dialog.h"
#include "dialogs/grid.h"

/// The values of such a dialog begin with these.
struct DgRecords {
    QmDrawing* drawing;
    QmDbSymbolTable* table;
    /// The keys of its texts begin so, as in "DG_LT_NODEL".
    std::u16string_view prefix;
    /// A record with this flag can neither go nor be the current one.
    uint32_t kept_flag = 0x100;
    CKwGrid* grid = nullptr;

    bool CanEdit() const { return !drawing->read_only; }
    const char16_t* Translate(std::u16string_view end) const;
    QmDbTableRecord* GetChosen() const { return table->FindRecord(grid->GetCurrent()); }

    /// Of a custom control that is a grid. The widths of the columns are kept with the place of the dialog.
    void OpenGrid(HWND control, std::vector<CKwGridCol> columns, KwDialog settings);
    /// Shows all records, and chooses the one with this id.
    void Fill(uint64_t chosen);

    /// The name of the current one, and what there is to say of it.
    std::u16string DescribeCurrent() const;
    /// Of what is chosen in the grid.
    void MakeCurrent(DgDialog& dialog);
    /// What is marked already stays after all.
    void MarkDeleted(DgDialog& dialog);

    /// After the dialog. With OK, what is marked goes unless something uses it; all others lose their marks.
    void Finish(bool accepted) const;
};

/// A column with a picture that tells what becomes of a record.
CKwGridCol DgStatusColumn(const char16_t* title);
