// records.h: what dialogs share that show a table of the drawing in a grid, as those of linetypes, layers and styles do.
//
// Such a dialog begins with `DgRecords`. It adds its columns, and what only it can do; `linetypes.cpp` is the shortest one:
//
//     const DgColumns<L> columns = {{1, u"DG_LT_H_NAME", 150, &L::GetDisplayName, DgRename}, ...};
//     OpenGrid(control, u"DG_LT_H_STATUS", columns, DialogLinetypes);
//     Fill(table->active ? table->active->id : 0);
//
// The first column tells what becomes of a record: one is the current one, and others can be marked. They are deleted when
// the dialog ends with OK, unless something has come to use them by then. All else is changed at once and stays, also after
// Cancel.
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
    /// Which records are shown; null: all.
    std::function<bool(const QmDbTableRecord& record)> passes;

    /// The host may delete the drawing while the dialog is open.
    bool IsThere() const;
    bool CanEdit() const { return !drawing->read_only; }
    const char16_t* Translate(std::u16string_view end) const;
    QmDbTableRecord* GetChosen() const { return table->FindRecord(grid->GetCurrent()); }

    /// Of a custom control that is a grid. The widths of the columns are kept with the place of the dialog. `status` is the
    /// title of the first column.
    template <class Record>
    void OpenGrid(HWND control, const char16_t* status, const DgColumns<Record>& columns, KwDialog settings) {
        std::vector<CKwGridCol> all = {MakeStatusColumn(status)};
        all.insert(all.end(), columns.begin(), columns.end());
        OpenGrid(control, std::move(all), settings);
    }
    void OpenGrid(HWND control, std::vector<CKwGridCol> columns, KwDialog settings);
    /// Shows the records, and chooses the one with this id.
    void Fill(uint64_t chosen);

    /// The name of the current one, and what there is to say of it.
    std::u16string DescribeCurrent() const;
    bool CanBeCurrent(const QmDbTableRecord& record) const { return !record.IsMarked() && !(record.flags & kept_flag); }
    /// Of what is chosen in the grid.
    void MakeCurrent(DgDialog& dialog);
    /// What is marked already stays after all.
    void MarkDeleted(DgDialog& dialog);

    /// After the dialog, or when its changes are applied. With OK, what is marked goes unless something uses it; all others
    /// lose their marks.
    void Finish(bool accepted) const;

private:
    static CKwGridCol MakeStatusColumn(const char16_t* title);
};

/// The sign in the first column.
void DgDrawStatus(const DgCell& cell, const QmDbTableRecord& record, bool is_current, bool is_used);

/// Entries for a list of records: their serial numbers and names.
std::vector<DgChoice> DgListRecords(const QmDbSymbolTable& table,
                                    const std::function<bool(const QmDbTableRecord& record)>& passes = nullptr);

/// Those of styles: the ones with a higher place come first, and others go by their names. What is marked is not there.
std::vector<DgChoice> DgListStyles(const QmDbSymbolTable& table);

/// What was to be deleted stays.
void DgClearMarks(const QmDbSymbolTable& table);
/// For the column of names. The fixed ones stay, and so does one whose new name another record has.
void DgRename(QmDbTableRecord& record, std::u16string_view name);
