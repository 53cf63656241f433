/*
 * Works on one symbol table of a drawing through a grid that is filled with record ids. OpenGrid
 * has to come before Fill, MarkDeleted and GetChosen, since it sets the grid pointer they use. A
 * mark is kept on the record itself: MarkDeleted only switches it, and Finish later deletes what
 * is marked and clears the marks that are left. Ids are looked up again when they are needed,
 * because records can disappear in between.
 */
#include "dialogs/records.h"

#include "foundation/handle.h"

const char16_t* DgRecords::Translate(std::u16string_view end) const {
    return KwTranslate((std::u16string(prefix) += end).c_str());
}

void DgRecords::OpenGrid(HWND control, std::vector<CKwGridCol> columns, KwDialog settings) {
    grid = static_cast<CKwGrid*>(Control::Find(control));
    grid->can_edit = CanEdit();
    grid->SetColumns(std::move(columns), Settings->dialogs[settings].column_widths, [records = table](uint64_t id) {
        const bool is_there = KwIsHandle(KwToHandle(records->drawing), SignDrawing);
        return is_there ? records->FindRecord(id) : nullptr;
    });
    // Column 1 is the first after the status column, which the template overload puts in front
    // with number 0.
    grid->SortRows(1);
}

// The uses are counted before the rows are filled in, because the status column takes both its
// sign and its sort key from use_count.
void DgRecords::Fill(uint64_t chosen) {
    drawing->CountTableRefs();
    std::vector<uint64_t> ids;
    for (const QmDbTableRecord* record = table->GetFirst(); record; record = record->GetNext())
        if (!passes || passes(*record)) ids.push_back(record->id);
    grid->Fill(ids);
    grid->Select(chosen);
}

// Gives the translated word alone if no record is active, else for example "Current : Walls :
// Outer walls"; an empty description leaves out the last part.
std::u16string DgRecords::DescribeCurrent() const {
    const QmDbTableRecord* const current = table->active;
    std::u16string text = Translate(u"CURRENT");
    if (!current) return text;
    (text += u" : ") += current->GetDisplayName();
    if (!current->GetDescription().empty()) (text += u" : ") += current->GetDescription();
    return text;
}

void DgRecords::MakeCurrent(DgDialog& dialog) {
    QmDbTableRecord* const chosen = GetChosen();
    // Choosing the current record again ends here, so the drawing isn't set to modified for
    // nothing.
    if (!chosen || !CanEdit() || chosen == table->active) return;
    if (!CanBeCurrent(*chosen)) {
        dialog.Ask(Translate(u"NOCUR"));
        return;
    }
    table->active = chosen;
    drawing->SetModified();
}

void DgRecords::MarkDeleted(DgDialog& dialog) {
    if (!CanEdit()) return;
    // The test below relies on use_count; an old count of 0 would let a record be marked that has
    // come into use since.
    drawing->CountTableRefs();
    const std::vector<uint64_t> marked = grid->GetMarked();
    int refused = 0;
    for (const uint64_t id : marked) {
        QmDbTableRecord* const record = table->FindRecord(id);
        if (!record) continue;
        // This comes before the tests, so a mark can be taken off even if the record has become
        // used or current meanwhile.
        if (record->IsMarked())
            record->SetMarked(false);
        else if (record->IsFixed() || record == table->active || record->flags & kept_flag || record->use_count)
            ++refused;
        else
            record->SetMarked(true);
    }
    // For one row the short text is enough. With several, both numbers are told: if 2 of 5 rows
    // were refused, the text gets 2 and 5. NODEL3 follows in both cases.
    if (refused) {
        const int count = static_cast<int>(marked.size());
        const std::u16string several = std::u16string(prefix) + u"NODEL2";
        dialog.Ask((count < 2 ? Translate(u"NODEL") : KwTranslateFormat(several.c_str(), refused, count)) +
                   std::u16string(Translate(u"NODEL3")));
    }
    grid->Focus();
}

// Without `accepted` the first loop gathers nothing, so only the marks are cleared. If the drawing
// is gone, its table must not be touched at all.
void DgRecords::Finish(bool accepted) const {
    if (!IsThere()) return;
    // The ids are gathered first, as deleting a record during the walk would break the way to the
    // next one.
    std::vector<uint64_t> marked;
    for (const QmDbTableRecord* record = table->GetFirst(); record && accepted; record = record->GetNext())
        if (record->IsMarked()) marked.push_back(record->id);
    // The host hears of each, and may delete others. Those that stay keep their marks up to the end: otherwise the uses
    // had to be counted for each anew.
    for (const uint64_t id : marked)
        if (QmDbTableRecord* const record = table->FindRecord(id)) drawing->DeleteUnused(record);
    DgClearMarks(*table);
}

std::vector<DgChoice> DgListRecords(const QmDbSymbolTable& table,
                                    const std::function<bool(const QmDbTableRecord& record)>& passes) {
    std::vector<DgChoice> entries;
    for (const QmDbTableRecord* record = table.GetFirst(); record; record = record->GetNext())
        if (!passes || passes(*record)) entries.push_back({record->serial, std::u16string(record->GetDisplayName())});
    return entries;
}

std::vector<DgChoice> DgListStyles(const QmDbSymbolTable& table) {
    std::vector<DgChoice> entries = DgListRecords(table, [](auto& record) { return !record.IsMarked(); });
    // The serial numbers were read from this same table just before, so each is expected to be
    // found and the result isn't tested for null.
    const auto get_order = [&](const DgChoice& entry) { return table.FindBySerial(entry.value)->order; };
    // An order of 5 comes before one of 2. Equal orders go by name without regard to case, and
    // equal names keep the order of the table, as the sort is stable.
    std::stable_sort(entries.begin(), entries.end(), [&](const DgChoice& a, const DgChoice& b) {
        const int32_t first = get_order(a), second = get_order(b);
        return first != second ? first > second : CompareNoCase(a.text, b.text) < 0;
    });
    return entries;
}

void DgClearMarks(const QmDbSymbolTable& table) {
    std::vector<uint64_t> marked;
    for (const QmDbTableRecord* record = table.GetFirst(); record; record = record->GetNext())
        if (record->IsMarked()) marked.push_back(record->id);
    for (const uint64_t id : marked)
        if (QmDbTableRecord* const record = table.FindRecord(id)) record->SetMarked(false);
}

bool DgRecords::IsThere() const { return KwIsHandle(KwToHandle(drawing), SignDrawing); }

void DgRename(QmDbTableRecord& record, std::u16string_view name) { record.table->RenameRecord(name, &record); }

void DgDrawStatus(const DgCell& cell, const QmDbTableRecord& record, bool is_current, bool is_used) {
    enum { Used = 174, Current = 175, Marked = 176, Unused = 177 };
    // The order of the tests matters: the current record shows its own sign even if it is used,
    // and a mark hides whether there are uses.
    DgDrawSign(cell, is_current ? Current : record.IsMarked() ? Marked : is_used ? Used : Unused);
}

// The sort key is the number of uses, and HUGE_VAL is above any such number. Both functions find
// the current record through the table of the record, so the column needs no pointer to the
// dialog's values.
CKwGridCol DgRecords::MakeStatusColumn(const char16_t* title) {
    using R = QmDbTableRecord;
    // The current one stands behind all others.
    const SortBy order([](const R& record) { return record.table->active == &record ? HUGE_VAL : record.use_count; });
    return DgColumn<R>(0, title, 50, order, [](const R& record, const DgCell& cell) {
        DgDrawStatus(cell, record, record.table->active == &record, record.use_count);
    });
}
