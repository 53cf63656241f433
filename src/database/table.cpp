#include "database/table.h"

#include "database/drawing.h"
#include "database/leaving.h"

#include <utility>

void QmDbSymbolTable::Add(QmDbTableRecord* record, bool new_id) {
    Append(record);
    record->table = this;
    if (new_id) record->id = drawing->TakeId();
    // It is none until all three know the record.
    if (!std::exchange(indexed, false)) return;
    by_id.try_emplace(record->id, record);
    by_serial.emplace(record->serial, record);
    if (!by_name.try_emplace(record->GetName(), record).second) has_twins = true;
    indexed = true;
}

bool QmDbSymbolTable::Delete(QmDbTableRecord* record) {
    if (record->table != this) return false;
    const bool was_active = record == active;
    DbTellLeaving({.drawing = *drawing, .record = record});
    // Where no two records share anything, the index stays right without this one: thousands may go in a row.
    const size_t count = GetCount();
    const auto drop = [&](auto& known, const auto& key) {
        const auto found = known.find(key);
        if (known.size() != count || found == known.end() || found->second != record) return false;
        known.erase(found);
        return true;
    };
    last_found = nullptr;
    if (!indexed || !drop(by_id, record->id) || !drop(by_serial, record->serial) || !drop(by_name, record->GetName()))
        ForgetIndex();
    DeleteItem(record);
    if (was_active) active = GetFirst();
    return true;
}

uint32_t QmDbSymbolTable::DeleteMarked() {
    uint32_t deleted = 0;
    for (QmDbTableRecord *record = GetFirst(), *after; record; record = after) {
        after = record->GetNext();
        if (record->IsMarked()) deleted += Delete(record);
    }
    return deleted;
}

void QmDbSymbolTable::Clear() {
    ForgetIndex();
    active = nullptr;
    DeleteAll();
}

void QmDbSymbolTable::BuildIndex() const {
    by_name.clear();
    by_id.clear();
    by_serial.clear();
    has_twins = false;
    last_found = nullptr;
    for (QmDbTableRecord* record = GetFirst(); record; record = record->GetNext()) {
        by_id.try_emplace(record->id, record);
        by_serial.emplace(record->serial, record);
        if (!by_name.try_emplace(record->GetName(), record).second) has_twins = true;
    }
    indexed = true;
}

void QmDbSymbolTable::OnRenamed(QmDbTableRecord* record, std::u16string_view old_name) const {
    if (!std::exchange(indexed, false)) return;
    // With two records of one name, which of them comes first is known to the list alone.
    const auto old = by_name.find(old_name);
    if (has_twins || old == by_name.end() || old->second != record) return;
    by_name.erase(old);
    indexed = by_name.try_emplace(record->GetName(), record).second;
}

QmDbTableRecord* QmDbSymbolTable::FindByName(std::u16string_view name) const {
    if (!indexed) BuildIndex();
    const auto found = by_name.find(name);
    return found == by_name.end() ? nullptr : found->second;
}

QmDbTableRecord* QmDbSymbolTable::FindRecord(uint64_t id) const {
    if (!indexed) BuildIndex();
    // The entities of a file mostly ask for the same one.
    if (last_found && last_found->id == id) return last_found;
    const auto found = by_id.find(id);
    return last_found = found == by_id.end() ? nullptr : found->second;
}

QmDbTableRecord* QmDbSymbolTable::FindBySerial(int32_t serial) const {
    if (!indexed) BuildIndex();
    const auto found = by_serial.find(serial);
    return found == by_serial.end() ? nullptr : found->second;
}

bool QmDbSymbolTable::SetNameIfFree(std::u16string_view name, QmDbTableRecord* record) {
    const QmDbTableRecord* const owner = FindByName(CutText(name, QmDbTableRecord::MaxName));
    if (name.empty() || (owner && owner != record)) return false;
    record->SetName(name);
    return true;
}

bool QmDbSymbolTable::RenameRecord(std::u16string_view name, QmDbTableRecord* record) {
    return !record->IsFixed() && SetNameIfFree(name, record);
}

std::u16string QmDbSymbolTable::MakeNumberedName(const char16_t* format, int first, int last) const {
    for (int n = first; n <= last; ++n) {
        std::u16string name = FormatText(format, n);
        if (!FindByName(name)) return name;
    }
    return {};
}

std::u16string QmDbSymbolTable::ChooseStyleName(std::u16string_view name) const {
    if (name.empty()) return MakeNumberedName(u"Style%d", 1, 99);
    const std::u16string_view chosen = CutText(name, QmDbTableRecord::MaxName);
    return std::u16string(FindByName(chosen) ? std::u16string_view() : chosen);
}

void QmDbSymbolTable::ClearXData() {
    for (QmDbTableRecord* record = GetFirst(); record; record = record->GetNext()) record->ClearUserValues();
}

void QmDbSymbolTable::SortByOrder() {
    const auto by_order = [](CKwObject* a, CKwObject* b) -> int32_t {
        return static_cast<QmDbTableRecord*>(a)->order > static_cast<QmDbTableRecord*>(b)->order;
    };
    const auto list = [this] {
        std::vector<const QmDbTableRecord*> records;
        for (const QmDbTableRecord* record = GetFirst(); record; record = record->GetNext()) records.push_back(record);
        return records;
    };
    const auto before = list();
    Sort(by_order, [](const CKwObject* record) { return static_cast<const QmDbTableRecord*>(record)->IsFixed(); });
    ForgetIndex();
    if (list() != before) drawing->SetModifiedQuietly();
}
