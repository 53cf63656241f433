// record_file.cpp: the part of a file record that all kinds of table records share.
#include "database/drawing.h"
#include "database/record.h"
#include "foundation/stream.h"

#include <algorithm>

bool QmDbTableRecord::SaveBase(CKwStream& stream, const char* label) const {
    stream.WriteInt8((std::string(label) + " ID -----------").c_str(), static_cast<int64_t>(id));
    stream.WriteText("Name", name);
    stream.WriteText("Description", description);
    stream.WriteInt4("Flags", static_cast<int32_t>(flags));
    for (const int32_t value : user_ints) stream.WriteInt4("User Int", value);
    for (const double value : user_reals) stream.WriteFloat8("User Float", value);
    if (flags & RecHasXData) {
        stream.WriteInt4("XData size", static_cast<int32_t>(xdata.size()));
        stream.WriteRaw(xdata.data(), xdata.size());
    }
    return !stream.HasError();
}

bool QmDbTableRecord::LoadBase(CKwStream& stream) {
    constexpr int VersionWithUserValues = 45;
    ClearUserValues();
    SetId(stream.ReadId());
    drawing->NoteReadId(id);
    SetName(stream.ReadText());
    SetDescription(stream.ReadText());
    flags = static_cast<uint32_t>(stream.ReadInt4());
    if (stream.file_version < VersionWithUserValues) {
        flags &= ~(RecHasXData | RecXDataIsText);
        return !stream.HasError();
    }
    for (int32_t& value : user_ints) value = stream.ReadInt4();
    for (double& value : user_reals) value = stream.ReadFloat8();
    if (flags & RecHasXData) {
        const uint32_t size = stream.ReadSize();
        xdata.resize(size);
        stream.ReadRawInText(xdata.data(), size);
        if (!size) flags &= ~(RecHasXData | RecXDataIsText);
    }
    return !stream.HasError();
}
