// entity_file.cpp: the record that stands before that of each kind of entity.
#include "database/block.h"
#include "database/drawing.h"
#include "database/entity.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "foundation/stream.h"

#include <algorithm>

/// Flags that stand for `bounds_hatch`, and for data of the host.
constexpr uint32_t FileBoundsHatch = 0x40000, FileHasXData = 0x80000;

// `LoadBase` reads the fields back in this order, so a change here needs its counterpart there and
// a new file version.
bool QmDbEntity::SaveBase(CKwStream& stream) const {
    stream.WriteInt8("ID", static_cast<int64_t>(id));
    if (block) {
        stream.WriteInt8("Layer ID", layer ? static_cast<int64_t>(layer->id) : 0);
        stream.WriteInt8("Linetype ID", linetype ? static_cast<int64_t>(linetype->id) : 0);
    } else {
        // Two zeros keep the record the same length when there is no block, and so no layer or
        // linetype to name.
        stream.WriteInt8("id", 0);
        stream.WriteInt8("id", 0);
    }
    stream.WriteInt4("Color", static_cast<int32_t>(color));
    stream.WriteFloat4("Linetype scale", ltscale);
    const std::vector<uint8_t>* const bytes = xdata.GetWithHead();
    // The two file bits are added only on the way out: a filled entity (0x10) that bounds a hatch
    // is written as 0x40010. Being selected is not saved.
    stream.WriteInt4("Flags", static_cast<int32_t>((flags & ~EntSelected) | (bounds_hatch ? FileBoundsHatch : 0) |
                                                   (bytes ? FileHasXData : 0)));
    stream.WriteInt2("Lineweight", lineweight);
    // Written only with its flag, which the reader has already seen by then.
    if (Has(EntHasBorder)) stream.WriteInt4("Border Color", static_cast<int32_t>(border_color));
    stream.WriteFloat8("Z coord", z);
    stream.WriteInt4("UserData", key);
    if (bytes) {
        // The size given is that of `GetSize`, while the bytes that follow include the head;
        // `LoadBase` passes this size to `SetSize` and then reads as many bytes as the buffer with
        // its head has.
        stream.WriteInt4("XData size", xdata.GetSize());
        stream.WriteRawInText(bytes->data(), bytes->size());
    }
    return !stream.HasError() && SaveData(stream);
}

bool QmDbEntity::LoadBase(CKwStream& stream) {
    // Hides the member `version`, which counts changes of the geometry; below, the name means the
    // file's version.
    const int32_t version = stream.file_version;
    uint64_t layer_id = 0, linetype_id = 0;
    uint32_t read_flags = 0;
    if (version >= 54) {
        stream.ReadNumbers(id, layer_id, linetype_id, color, ltscale, read_flags, lineweight);
    } else {
        for (uint64_t* const read : {&id, &layer_id, &linetype_id}) *read = stream.ReadId();
        stream.ReadNumbers(color, ltscale);
        read_flags = static_cast<uint32_t>(version >= 41 ? stream.ReadInt4() : stream.ReadInt2());
        lineweight = stream.ReadInt2();
    }
    flags = version < 58 ? read_flags & ~EntOldMark : read_flags;
    // Written as a negation so that NaN is replaced as well as zero and negative scales.
    if (!(ltscale > 0)) ltscale = 1;
    border_color = Has(EntHasBorder) ? static_cast<uint32_t>(stream.ReadInt4()) : KwColorByBlock;
    z = 0;
    version >= 54 ? stream.ReadNumbers(z, key) : stream.ReadNumbers(key);
    if (block) {
        QmDrawing& drawing = *block->drawing;
        drawing.NoteReadId(id);
        // A new entity has the current ones already.
        if (!layer || layer->id != layer_id) layer = drawing.layers->FindRecord(layer_id);
        // An id that the drawing does not know falls back to the first layer, and for the linetype
        // to the continuous one.
        if (!layer) layer = drawing.layers->GetFirst();
        if (!linetype || linetype->id != linetype_id) linetype = drawing.linetypes->FindRecord(linetype_id);
        if (!linetype) linetype = drawing.linetypes->FindContinuous();
    }

    constexpr uint32_t HasOldData = 0x1000;
    if (version == 51 && (flags & HasOldData)) stream.SkipData(16);
    if (xdata.SetSize(version >= 51 && (flags & FileHasXData) ? stream.ReadSize() : 0)) {
        std::vector<uint8_t>& bytes = *xdata.GetWithHead();
        stream.ReadRawInText(bytes.data(), bytes.size());
    }
    // These files hold three more reals here; they must be passed over or the kind's record would
    // be read from the wrong place.
    if (41 <= version && version <= 53) stream.SkipReals(3);
    // Each hatch marks anew what it follows.
    flags &= ~(EntReserved | EntSelected | EntPickMark | EntExplodeMark | EntHeld | FileBoundsHatch | FileHasXData);
    return !stream.HasError() && LoadData(stream);
}

// Writes the kind's record to memory and asks the stream whether it had to mend a number. Common
// values such as `z` are not part of that record and are not tested.
bool QmDbEntity::IsFinite() const {
    // Most need little room, and this is asked at each edit.
    char room[512];
    CKwStream stream;
    stream.OpenMemory(room, sizeof room);
    SaveData(stream);
    // An error here means that the record did not fit into `room`, so it is written again from its
    // start without a buffer, and that run gives the answer.
    if (stream.HasError()) {
        stream.OpenMemory(nullptr, 1);
        SaveData(stream);
    }
    return !stream.HasMended();
}
