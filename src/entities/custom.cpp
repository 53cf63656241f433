/*
 * Keeps the data of an unknown entity as raw bytes, written as a size and then that many bytes;
 * without data only the size is written.
 */
#include "entities/custom.h"

#include "foundation/stream.h"

bool QmDbCustom::SaveData(CKwStream& stream) const {
    stream.WriteInt4("Data size, bytes", static_cast<int32_t>(data.size()));
    if (!data.empty()) stream.WriteData("Data", data.data(), data.size());
    return !stream.HasError();
}

bool QmDbCustom::LoadData(CKwStream& stream) {
    data.assign(stream.ReadSize(), 0);
    if (!data.empty() && !stream.ReadData(data.data(), data.size())) data.clear();
    return !stream.HasError();
}
