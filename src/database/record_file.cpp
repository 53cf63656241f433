// record_file.cpp: the part of a file record that all kinds of table records share.
#include "database/drawing.h"
#include "database/record.h"
#include "foundation/stream.h"

#include <algorithm>

/// Flags that stand for data of the host.
constexpr uint32_t FileXDataIsText = 0x20000000, FileHasXData = 0x40000000;

bool QmDbTableRecord::SaveBase(CKwStream& stream, const char* label) const {
    stream.WriteInt8((std::string(label) + " ID -----------").c_str(), static_cast<int64_t>(id));
    stream.WriteText("Name", name);
    stream.WriteText("Description", description);
    const int32_t size = xdata.GetSize();
    stream.WriteInt4("Flags", static_cast<int32_t>(flags | (size ? FileHasXData : 0) |
                                                   (xdata.GetKind() == XDataText ? FileXDataIsText : 0)));
    for (const int32_t value : user_ints) stream.WriteInt4("User Int", value);
    for (const double value : user_reals) stream.WriteFloat8("User Float", value);
    if (size) {
        stream.WriteInt4("XData size", size);
        stream.WriteRawInText(xdata.GetBytes(), size);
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
    const auto read_flags = static_cast<uint32_t>(stream.ReadInt4());
    flags = read_flags & ~(FileHasXData | FileXDataIsText);
    if (stream.file_version < VersionWithUserValues) return !stream.HasError();
    for (int32_t& value : user_ints) value = stream.ReadInt4();
    for (double& value : user_reals) value = stream.ReadFloat8();
    if (xdata.SetSize(read_flags & FileHasXData ? stream.ReadSize() : 0,
                      read_flags & FileXDataIsText ? XDataText : XDataRaw))
        stream.ReadRawInText(xdata.GetBytes(), xdata.GetSize());
    return !stream.HasError();
}
