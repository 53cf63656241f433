/*
 * Edits single layers, reads and writes them, and runs the operations that span the whole layer
 * table. The setters end in Changed(), whereas CopyFrom and LoadRecord write most fields directly.
 * A layer points at its linetype in memory but stores an id in the stream, so the linetypes have
 * to be there before LoadRecord runs. Bulk switching goes through ChangeFiltered, which holds ids
 * instead of pointers. Tidy compares filters and states with the layers present, so it belongs
 * after all three have been read.
 */
#include "database/layer.h"

#include "database/block.h"
#include "database/block_table.h"
#include "database/linetype.h"
#include "foundation/stream.h"

#include <algorithm>
#include <unordered_set>

void QmDbLayer::SetFlag(uint32_t flag, bool on) {
    flags = on ? flags | flag : flags & ~flag;
    Changed();
}

void QmDbLayer::SetLinetype(QmDbLinetype* value) {
    if (!value) return;
    linetype = value;
    Changed();
}

void QmDbLayer::SetColor(uint32_t value) {
    color = value;
    Changed();
}

void QmDbLayer::SetBorderColor(uint32_t value) {
    border_color = value;
    Changed();
}

void QmDbLayer::SetLineweight(int32_t value) {
    // Accepts -3 to 300. Anything else leaves the layer as it was and Changed() is not called.
    if (!DbIsLineweight(value)) return;
    lineweight = value;
    Changed();
}

void QmDbLayer::CopyFrom(const QmDbLayer& other) {
    flags = other.flags;
    SetDescription(other.GetDescription());
    CopyUserValues(other);
    order = other.order;
    color = other.color;
    border_color = other.border_color;
    lineweight = other.lineweight;
    pixel_size_min = other.pixel_size_min;
    pixel_size_max = other.pixel_size_max;
    // The other layer's pointer belongs to its own drawing, so the matching linetype is looked up
    // or copied in this one.
    if (other.linetype) linetype = drawing->linetypes->FindOrCopy(*other.linetype);
}

void QmDbLayer::ClearEntities() {
    for (QmDbBlock* block = drawing->blocks->GetFirst(); block; block = block->GetNext()) block->ClearLayer(*this);
}

bool QmDbLayer::SaveRecord(CKwStream& stream) const {
    // The order of the fields from here on has to match LoadRecord, which reads them by position.
    SaveBase(stream, "LAYER");
    stream.WriteInt4("Color", static_cast<int32_t>(color));
    stream.WriteInt4("Border color", static_cast<int32_t>(border_color));
    stream.WriteInt8("Linetype ID", linetype ? static_cast<int64_t>(linetype->id) : 0);
    stream.WriteInt2("Lineweight", static_cast<int16_t>(lineweight));
    stream.WriteFloat8("PixelSizeMin", pixel_size_min);
    stream.WriteFloat8("PixelSizeMax", pixel_size_max);
    return !stream.HasError();
}

/// A layer cannot take its colour from a layer or a block.
static uint32_t ReadColor(CKwStream& stream) {
    const auto color = static_cast<uint32_t>(stream.ReadInt4());
    // Such a value is replaced by KwColorByBlock + 7, the colour that AddDefault also uses.
    return color == KwColorByLayer || color == KwColorByBlock ? KwColorByBlock + 7 : color;
}

bool QmDbLayer::LoadRecord(CKwStream& stream) {
    if (!LoadBase(stream)) return false;
    color = ReadColor(stream);
    border_color = ReadColor(stream);
    linetype = drawing->linetypes->FindRecord(stream.ReadId());
    // An unknown linetype makes the whole load fail, while a lineweight out of range just falls
    // back to the default.
    if (!linetype) stream.SetError();
    lineweight = stream.ReadInt2();
    if (!DbIsLineweight(lineweight)) lineweight = LweightDefault;
    pixel_size_min = stream.ReadFloat8();
    pixel_size_max = stream.ReadFloat8();
    return !stream.HasError();
}

QmDbLayer* QmDbLayerTable::Add(std::u16string_view name, uint32_t color, QmDbLinetype* linetype, int32_t lineweight,
                               bool locked, bool visible) {
    // Cut before the search, so that FindByName compares the name as it will be stored. Two long
    // names that differ only behind MaxName count as the same.
    name = CutText(name, QmDbTableRecord::MaxName);
    // Lives outside the branch because `name` is a view that may point into it until SetName at
    // the end.
    std::u16string free_name;
    if (name.empty())
        name = free_name = MakeNumberedName(u"Layer%d", 1, INT32_MAX - 1);
    else if (FindByName(name))
        return nullptr;
    if (name.empty()) return nullptr;

    if (!linetype) linetype = drawing->linetypes->FindContinuous();
    auto* layer =
        new QmDbLayer(drawing, color, linetype, DbIsLineweight(lineweight) ? lineweight : int32_t{LweightDefault});
    QmDbSymbolTable::Add(layer);
    // The first layer added to a table without a current one becomes current.
    if (!active) active = layer;
    layer->SetLocked(locked);
    layer->SetVisible(visible);
    layer->SetName(name);
    return layer;
}

void QmDbLayerTable::AddDefault() {
    filters = QmLayFilter();
    // "0" is the name for which OnNameSet sets RecFixed.
    Add(u"0", KwColorByBlock + 7, nullptr, LweightDefault);
}

QmDbLayer* QmDbLayerTable::FindOrCopy(const QmDbLayer& other) {
    // A layer that is already here wins: it is returned unchanged, even if its colour or linetype
    // differs from the other one's.
    if (QmDbLayer* found = FindByName(other.GetName())) return found;
    QmDbLayer* layer = Add(other.GetName(), KwColorByBlock + 7, nullptr, LweightDefault);
    if (layer) layer->CopyFrom(other);
    return layer;
}

QmDbLayer* QmDbLayerTable::FindFixed() const {
    QmDbLayer* layer = GetFirst();
    while (layer && !layer->IsFixed()) layer = layer->GetNext();
    return layer;
}

void QmDbLayerTable::Clear() {
    QmDbSymbolTable::Clear();
    states.clear();
}

bool QmDbLayerTable::Passes(const QmDbLayer& layer) const {
    // The cast is needed only because FindCurrent returns a pointer that can be written through;
    // the search changes nothing.
    const QmLayFilter* filter = const_cast<QmLayFilter&>(filters).FindCurrent();
    // Comparing with the flag inverts the answer: an unused layer fails the filter for used ones,
    // and false != true lets it pass when inverted. Without a current filter no layer passes,
    // inverted or not.
    return filter && filter->Passes(layer) != invert_filter;
}

/// The host hears of each change, and may delete others.
static void ChangeFiltered(const QmDbLayerTable& layers, const QmLayFilter& filter,
                           const std::function<void(QmDbLayer& layer)>& change) {
    // The ids are gathered before the first change, because a layer deleted by the host would
    // break a walk along the next pointers. The second loop looks each one up again and skips
    // those that are gone.
    std::vector<uint64_t> ids;
    for (const QmDbLayer* layer = layers.GetFirst(); layer; layer = layer->GetNext())
        if (filter.Passes(*layer) != layers.invert_filter) ids.push_back(layer->id);
    for (const uint64_t id : ids)
        if (QmDbLayer* const layer = layers.FindRecord(id)) change(*layer);
}

void QmDbLayerTable::SetFilteredVisible(const QmLayFilter& filter, bool on, const std::function<bool()>& keep_current) {
    ChangeFiltered(*this, filter, [&](QmDbLayer& layer) {
        // `keep_current` is called only when switching off, and only for the current layer.
        // Without the callback that layer goes off like the others.
        layer.SetVisible(on || (&layer == active && keep_current && keep_current()));
    });
}

void QmDbLayerTable::SetFilteredLocked(const QmLayFilter& filter, bool locked) {
    ChangeFiltered(*this, filter, [=](QmDbLayer& layer) { layer.SetLocked(locked); });
}

QmLayState* QmDbLayerTable::NewState(std::u16string_view name) {
    auto state = std::make_unique<QmLayState>();
    // An empty name gives a bare state without a new id or snapshots, which can then be filled by
    // Load.
    if (!name.empty()) {
        // The new id ends up one above the highest in the list, so gaps below it are not filled.
        for (const auto& other : states) state->id = std::max(state->id, other->id);
        ++state->id;
        state->name = CutText(name, QmLayState::MaxName);
        for (const QmDbLayer* layer = GetFirst(); layer; layer = layer->GetNext())
            state->layers.push_back(QmLayState::CopyLayer(*layer));
    }
    // The list owns the state. The returned pointer stays good when the vector grows, since only
    // the unique_ptr moves.
    return states.emplace_back(std::move(state)).get();
}

QmLayState* QmDbLayerTable::FindState(uint64_t id) const {
    const auto found = std::find_if(states.begin(), states.end(), [=](const auto& state) { return state->id == id; });
    return found == states.end() ? nullptr : found->get();
}

void QmDbLayerTable::Tidy() {
    for (const auto& group : filters.children)
        std::erase_if(group->layers, [this](uint64_t id) { return !FindRecord(id); });
    std::unordered_set<uint64_t> seen;
    // The insert fails for an id seen before, so of the ids 1, 2, 1 the third state goes.
    // FindState returns the first match and could not reach it anyway.
    std::erase_if(states, [&](const auto& state) { return !seen.insert(state->id).second; });
    for (const auto& state : states)
        std::erase_if(state->layers, [&](const QmLayState::Snapshot& one) { return !FindRecord(one.layer); });
}
