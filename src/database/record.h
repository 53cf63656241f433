// record.h: what the named objects of a drawing have in common.
#pragma once

#include "database/host_data.h"
#include "display/dbent.h"
#include "foundation/object.h"

#include <memory>
#include <string>
#include <string_view>

class CKwStream;
class QmDbSymbolTable;
class QmDrawing;

enum QmTableKind : uint16_t {
    TableLayer = 1,
    TableLinetype,
    TableTextStyle,
    TableDimStyle,
    TableBlock,
    TableImage,
    TableView,
    TableMlineStyle,
};
constexpr int TableKinds = 8;

/// Bits that every kind of record has; the kinds add their own.
enum QmRecordFlag : uint32_t {
    /// Can be neither deleted nor renamed.
    RecFixed = 0x80,
    /// Will be deleted; is counted and saved no more.
    RecMarked = 0x80000000,
};

class QmDbTableRecord : public CKwObject {
public:
    static constexpr size_t MaxName = 159, MaxDescription = 1023;

    /// The drawing whose table holds the record, and that table; null for a record that is in none yet.
    QmDrawing* const drawing;
    QmDbSymbolTable* table = nullptr;

    /// Those of a layer decide what is to be seen.
    CDispCounted<uint32_t> flags;
    /// How often it is used, and how often also by what is erased but can come back. `QmDrawing::CountTableRefs` has to
    /// be called before.
    int32_t use_count = 0, lasting_use_count = 0;
    /// Sorts some tables. Not saved.
    int32_t order = 0;
    /// Tells the record apart while the engine runs. Not saved.
    const int32_t serial;
    /// The host's own identifier. Not saved.
    uint64_t key = 0;
    int32_t user_ints[5] = {};
    double user_reals[5] = {};
    QmHostData xdata;

    QmDbTableRecord(QmDrawing* drawing, QmTableKind kind);

    QmDbTableRecord* GetNext() const { return static_cast<QmDbTableRecord*>(next); }
    bool IsMarked() const { return flags & RecMarked; }

    const std::u16string& GetName() const { return name; }
    /// Keeps 159 characters and does not look whether another record has the name.
    void SetName(std::u16string_view text);
    const std::u16string& GetDescription() const { return description; }
    void SetDescription(std::u16string_view text);
    void SetMarked(bool on);
    void SetId(uint64_t value);

    /// The name to show, which for built-in records is a translated one.
    std::u16string GetDisplayName() const;
    std::u16string GetSerialText() const;

    /// Keeps the name, description, flags and order for `RestoreState`, or drops what was kept.
    void SaveState(bool keep);
    void RestoreState();

    void ClearUserValues();
    void CopyUserValues(const QmDbTableRecord& other);

    /// The part of the file record that all kinds begin with. The label names the kind.
    bool SaveBase(CKwStream& stream, const char* label) const;
    bool LoadBase(CKwStream& stream);

    /// Sets the flags that follow from the name.
    virtual void OnNameSet() {}
    virtual bool SaveRecord(CKwStream& stream) const = 0;
    virtual bool LoadRecord(CKwStream& stream) = 0;
    /// Whether the record can be neither deleted nor renamed.
    virtual bool IsFixed() const { return flags & RecFixed; }

    /// Marks the drawing modified and tells the host.
    void Changed();

private:
    struct Saved {
        std::u16string name, description;
        uint32_t flags;
        int32_t order;
    };

    std::u16string name, description;
    std::unique_ptr<Saved> saved;
};
