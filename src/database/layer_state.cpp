/*
 * Records how layers look and puts it back later. CopyLayer makes the entry for one layer,
 * RestoreLayer finds it again by the layer's id and applies it through the layer's setters, and
 * Save and Load carry the list through a stream. Layers and linetypes are held as ids, not
 * pointers, so a state can outlive them.
 */
#include "database/layer_state.h"

#include "database/layer.h"
#include "database/linetype.h"
#include "foundation/stream.h"

#include <algorithm>

// Other flags, such as RecFixed, belong to the layer itself and stay out of the snapshot.
constexpr uint32_t Kept = LayOff | LayLocked | LayNotPrinted;

QmLayState::Snapshot QmLayState::CopyLayer(const QmDbLayer& layer) {
    return {
        layer.id,        layer.flags & Kept, layer.color, layer.border_color, layer.linetype ? layer.linetype->id : 0,
        layer.lineweight};
}

bool QmLayState::RestoreLayer(QmDbLayer& layer) const {
    const auto found =
        std::find_if(layers.begin(), layers.end(), [&](const Snapshot& one) { return one.layer == layer.id; });
    // A layer that is not in the snapshot, such as one added later, stays as it is.
    if (found == layers.end()) return false;
    layer.SetColor(found->color);
    layer.SetBorderColor(found->border_color);
    // If the linetype is gone, the lookup yields null, which SetLinetype ignores, and the layer
    // keeps its present one.
    if (found->linetype) layer.SetLinetype(layer.drawing->linetypes->FindRecord(found->linetype));
    layer.SetLocked(found->flags & LayLocked);
    layer.SetVisible(!(found->flags & LayOff));
    layer.SetPrintable(!(found->flags & LayNotPrinted));
    layer.SetLineweight(found->lineweight);
    return true;
}

bool QmLayState::Save(CKwStream& stream) const {
    stream.WriteInt8("LAYER STATES ID", static_cast<int64_t>(id));
    stream.WriteText("LAYER STATES Name", name);
    stream.WriteInt4("Number of layers", static_cast<int32_t>(layers.size()));
    for (const Snapshot& one : layers) {
        stream.WriteInt8("Layer ID", static_cast<int64_t>(one.layer));
        stream.WriteInt1("Visible", !(one.flags & LayOff));
        stream.WriteInt1("Locked", (one.flags & LayLocked) != 0);
        stream.WriteInt1("Printable", !(one.flags & LayNotPrinted));
        stream.WriteInt4("Color", static_cast<int32_t>(one.color));
        stream.WriteInt4("Border color", static_cast<int32_t>(one.border_color));
        // Fills a place that Load reads and drops. Both sides need it, or the lineweight behind it
        // would be read from the wrong position.
        stream.WriteInt8(nullptr, 0);
        stream.WriteInt2("Lineweight", static_cast<int16_t>(one.lineweight));
    }
    return !stream.HasError();
}

bool QmLayState::Load(CKwStream& stream) {
    id = stream.ReadId();
    name = stream.ReadText(MaxName);
    constexpr uint32_t smallest = 21;
    const uint32_t count = stream.ReadCount(smallest);
    layers.clear();
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
        Snapshot one;
        one.layer = stream.ReadId();
        // The stream says what is visible and printable, while the flags say the opposite, so a 0
        // sets the bit here. Locked has the same sense in both.
        if (!stream.ReadInt1()) one.flags |= LayOff;
        if (stream.ReadInt1()) one.flags |= LayLocked;
        if (!stream.ReadInt1()) one.flags |= LayNotPrinted;
        one.color = static_cast<uint32_t>(stream.ReadInt4());
        one.border_color = static_cast<uint32_t>(stream.ReadInt4());
        stream.ReadId();
        one.lineweight = stream.ReadInt2();
        layers.push_back(one);
    }
    return !stream.HasError();
}
