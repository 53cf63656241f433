// layer.h: layers, which give their entities colour, linetype and lineweight and can be switched off or locked.
#pragma once

#include "database/drawing.h"
#include "database/layer_filter.h"
#include "database/layer_state.h"
#include "database/record.h"
#include "database/table.h"
#include "display/dbent.h"

#include <functional>
#include <memory>
#include <vector>

enum QmLweight : int32_t { LweightByLayer = -1, LweightByBlock = -2, LweightDefault = -3 };
constexpr bool DbIsLineweight(int32_t value) { return LweightDefault <= value && value <= 300; }
/// Hundredths of a millimetre, as dialogs offer them.
constexpr int32_t StandardLineweights[] = {0,  5,  9,  13, 15, 18,  20,  25,  30,  35,  40,  50,
                                           53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};

enum QmLayerFlag : uint32_t { LayLocked = 0x2, LayNotPrinted = 0x4, LayOff = 0x8, LayFree = 0x10 };

class QmDbLayer : public QmDbTableRecord, public CDispLayer {
public:
    uint32_t color;
    uint32_t border_color = KwColorByColor;
    QmDbLinetype* linetype;
    int32_t lineweight;
    /// Kept for the host.
    double pixel_size_min = 0, pixel_size_max = 0;

    QmDbLayer(QmDrawing* drawing, uint32_t color, QmDbLinetype* linetype, int32_t lineweight)
        : QmDbTableRecord(drawing, TableLayer), color(color), linetype(linetype), lineweight(lineweight) {}

    QmDbLayer* GetNext() const { return static_cast<QmDbLayer*>(next); }

    void OnNameSet() override {
        if (GetName() == u"0") flags |= RecFixed;
    }
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;

    bool IsOn() const override { return !(flags & LayOff); }
    bool IsPrintable() const override { return !(flags & LayNotPrinted); }
    bool IsCurrent() const override { return table && table->active == this; }
    bool IsUnlocked() const override { return !(flags & LayLocked); }

    void SetLocked(bool on) { SetFlag(LayLocked, on); }
    void SetVisible(bool on) { SetFlag(LayOff, !on); }
    void SetPrintable(bool on) { SetFlag(LayNotPrinted, !on); }
    void SetLinetype(QmDbLinetype* value);
    void SetColor(uint32_t value);
    void SetBorderColor(uint32_t value);
    void SetLineweight(int32_t value);

    /// Everything but the name from a layer of another drawing.
    void CopyFrom(const QmDbLayer& other);
    /// Deletes its entities in one block, or in all.
    void ClearEntities();

private:
    void SetFlag(uint32_t flag, bool on);
};

class QmDbLayerTable : public QmDbTableOf<QmDbLayer, TableLayer> {
public:
    /// The filters of the layer dialog and of hosts, and the saved states.
    QmLayFilter filters;
    std::vector<std::unique_ptr<QmLayState>> states;
    bool invert_filter = false, filter_toolbar = false;

    using QmDbTableOf::QmDbTableOf;

    /// An empty name takes the next free one, and no linetype is a continuous one. Null when the name is taken.
    QmDbLayer* Add(std::u16string_view name, uint32_t color, QmDbLinetype* linetype, int32_t lineweight,
                   bool locked = false, bool visible = true);
    void AddDefault();
    /// The layer of that name, or a copy of a layer of another drawing.
    QmDbLayer* FindOrCopy(const QmDbLayer& other);
    QmDbLayer* FindFixed() const;
    /// Also drops filters and states.
    void Clear();

    /// The current filter, or if that is inverted, all others. The uses have to be counted before.
    bool Passes(const QmDbLayer& layer) const;

    /// Switch the layers that pass a filter. Before the current one goes off, `keep_current` is asked if it is given.
    void SetFilteredVisible(const QmLayFilter& filter, bool on, const std::function<bool()>& keep_current = nullptr);
    void SetFilteredLocked(const QmLayFilter& filter, bool locked);

    /// A snapshot of all layers under a name.
    QmLayState* NewState(std::u16string_view name);
    QmLayState* FindState(uint64_t id) const;
    /// After reading: drops states whose id came before, and from states and groups the layers that are not there.
    /// Otherwise a new layer with such an id would belong to them.
    void Tidy();
};
