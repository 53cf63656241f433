// block_file.cpp: blocks and their entities in drawing files.
#include "database/block.h"
#include "database/drawing.h"
#include "database/file.h"
#include "database/kinds.h"
#include "foundation/stream.h"
#include "foundation/text.h"

#include <algorithm>

// The number of entities goes into the file before the entities themselves, so the loop has to
// write just as many as were counted. Erased entities are neither counted nor written.
bool QmDbBlock::SaveRecord(CKwStream& stream) const {
    SaveBase(stream, "BLOCK");
    stream.WriteInt1("Block Type", type);
    stream.WriteFloat8("Base point X", base_x);
    stream.WriteFloat8("Base point Y", base_y);
    stream.WriteFloat8("Base point Z", base_z);
    stream.WriteInt1("Units (QM_UNIT_...)", static_cast<uint8_t>(units));
    // Starts at the number written to the file and drops by one with each entity. Anything but
    // zero after the loop means that the two disagree.
    uint32_t left = CountNonErased();
    stream.WriteInt4("Number of entities", static_cast<int32_t>(left));
    for (const QmDbEntity* entity = GetFirst(); entity && !stream.HasError(); entity = entity->GetNext()) {
        if (!entity->IsInDrawing()) continue;
        // The label is made only where it is written.
        const std::string label =
            stream.text_mode ? ToUtf8(UpperCase(FormatText(u"ENTITY type: %s -----------", entity->GetTypeName())))
                             : std::string();
        // The kind goes ahead of the entity's own data because LoadRecord must know which object
        // to create before it can read the rest.
        stream.WriteInt2(label.c_str(), static_cast<int16_t>(entity->kind));
        if (!entity->SaveBase(stream)) return false;
        --left;
        DbStepProgress(*drawing);
    }
    // A file whose numbers don't match could not be read.
    if (left) stream.SetError();
    return !stream.HasError();
}

bool QmDbBlock::LoadRecord(CKwStream& stream) {
    const int32_t version = stream.file_version;
    if (!LoadBase(stream)) return false;
    const uint8_t read_type = stream.ReadInt1();
    // A bad type does not return at once: the error keeps the entity loop from running, and the
    // last line reports it.
    if (read_type < BlockModel || read_type > BlockUser) stream.SetError();
    type = static_cast<QmBlockType>(read_type);
    base_x = stream.ReadFloat8();
    base_y = stream.ReadFloat8();
    base_z = stream.ReadFloat8();
    SetUnits(static_cast<int8_t>(stream.ReadInt1()));
    // Versions 36 to 53, both included, have six more numbers here in blocks other than paper.
    // They must be read past, or the entity count would be taken from the wrong place.
    if (36 <= version && version <= 53 && type != BlockPaper) stream.SkipReals(6);

    constexpr uint32_t smallest_entity = 30;
    const uint32_t count = stream.ReadCount(smallest_entity);
    flags &= ~BlkHasReferences;
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
        const auto code = static_cast<uint16_t>(stream.ReadInt2());
        // What no kind is known for is kept as it is. A kind that is known but not there cannot be read over.
        QmDbEntity* entity = New(DbFindKind(code) ? static_cast<QmEntType>(code) : EntCustom);
        if (!entity || (code == EntViewport && type != BlockPaper)) {
            stream.SetError();
            break;
        }
        if (entity->kind == EntCustom) entity->SetFileCode(code);
        entity->LoadBase(stream);
        if (stream.HasError()) break;
        if (entity->kind == EntBlockRef || entity->kind == EntHatch || !entity->id) unresolved.push_back(entity);
        drawing->AddUsedColorsOf(*entity);
        DbStepProgress(*drawing);
    }
    ForgetIndex();
    // Both bits are marks of work in progress. With BlkFilled left on, IsWanted would take the
    // block for one that a running copy has already dealt with.
    flags &= ~(uint32_t{BlkFilled} | RecMarked);
    return !stream.HasError();
}
