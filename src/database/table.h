// table.h: the list of all records of one kind in a drawing.
#pragma once

#include "database/record.h"
#include "foundation/list.h"
#include "foundation/text.h"

#include <unordered_map>

/// The order of the list is the order in which records are shown and saved. Names are looked up without regard to case.
class QmDbSymbolTable : public CKwList {
public:
    QmDrawing* const drawing;
    const QmTableKind kind;
    /// The current layer, linetype, style, view or block; null for none.
    QmDbTableRecord* active = nullptr;

    QmDbSymbolTable(QmDrawing* drawing, QmTableKind kind) : drawing(drawing), kind(kind) {}

    QmDbTableRecord* GetFirst() const { return static_cast<QmDbTableRecord*>(head); }

    /// Appends a record, which gets the drawing's next id when `new_id` is set.
    void Add(QmDbTableRecord* record, bool new_id = true);
    /// The first record takes the place of an active one. Who refers to it is for the caller to know.
    virtual bool Delete(QmDbTableRecord* record);
    uint32_t DeleteMarked();
    void Clear();

    /// The first one in the order of the list, or null.
    QmDbTableRecord* FindByName(std::u16string_view name) const;
    QmDbTableRecord* FindRecord(uint64_t id) const;
    QmDbTableRecord* FindBySerial(int32_t serial) const;

    /// False when the name is empty or taken.
    bool SetNameIfFree(std::u16string_view name, QmDbTableRecord* record);
    /// The same for a record that is not fixed.
    bool RenameRecord(std::u16string_view name, QmDbTableRecord* record);
    /// The first free name that the format gives for a number from `first` to `last`; empty when all are taken.
    std::u16string MakeNumberedName(const char16_t* format, int first, int last) const;
    /// For a new style: the name, or the next free one where none is given. Empty when it is taken.
    std::u16string ChooseStyleName(std::u16string_view name) const;

    void ClearXData();
    /// By order value; fixed records keep their places and part the others into runs.
    void SortByOrder();

    /// Called by records when their name or id changes.
    void ForgetIndex() const { indexed = false; }
    void OnRenamed(QmDbTableRecord* record, std::u16string_view old_name) const;

private:
    void BuildIndex() const;

    // Built on the first look-up and kept up while records are added and renamed.
    mutable std::unordered_map<std::u16string, QmDbTableRecord*, NoCaseHash, NoCaseEqual> by_name;
    mutable std::unordered_map<uint64_t, QmDbTableRecord*> by_id;
    mutable std::unordered_map<int32_t, QmDbTableRecord*> by_serial;
    mutable QmDbTableRecord* last_found = nullptr;
    mutable bool indexed = false;
    mutable bool has_twins = false;
};

/// The table of one class of records, which it answers as what they are.
template <class Record, QmTableKind Kind>
class QmDbTableOf : public QmDbSymbolTable {
public:
    explicit QmDbTableOf(QmDrawing* drawing) : QmDbSymbolTable(drawing, Kind) {}

    Record* GetFirst() const { return static_cast<Record*>(head); }
    Record* GetActive() const { return static_cast<Record*>(active); }
    Record* FindByName(std::u16string_view name) const {
        return static_cast<Record*>(QmDbSymbolTable::FindByName(name));
    }
    Record* FindRecord(uint64_t id) const { return static_cast<Record*>(QmDbSymbolTable::FindRecord(id)); }
    Record* FindBySerial(int32_t serial) const { return static_cast<Record*>(QmDbSymbolTable::FindBySerial(serial)); }
};
