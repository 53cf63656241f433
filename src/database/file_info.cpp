// file_info.cpp: what can be told of a drawing file from its first bytes.
#include "database/file.h"
#include "database/plugins.h"
#include "foundation/compress.h"
#include "foundation/paths.h"
#include "foundation/stream.h"
#include "platform/system/uuid.h"

/// Opens a binary file of a version that we know.
static bool OpenHead(std::u16string_view file, int32_t oldest, CKwStream& stream) {
    // The order matters: `DbReadSignature` sets the version that is then compared. `oldest` is the
    // caller's choice, so a preview can come from a version too old to load.
    return KwGetFileExt(file) == u"qmd" && stream.Open(file, false) && DbReadSignature(stream) &&
           oldest <= stream.file_version && stream.file_version <= DrawingVersion;
}

int64_t DbReadFilePreview(std::u16string_view file, void* picture, size_t capacity) {
    if (KwGetFileExt(file) != u"qmd") return DbGetPluginPreview(std::u16string(file), picture, capacity);
    CKwStream stream;
    if (!OpenHead(file, 1, stream)) return 0;
    std::vector<uint8_t> packed(stream.ReadSize());
    if (!stream.ReadData(packed.data(), packed.size()) || packed.empty()) return 0;
    return KwUncompress(picture, capacity, packed.data(), packed.size());
}

bool DbReadFileInfo(std::u16string_view file, QmFileInfo& info) {
    constexpr int32_t with_guid = 34, with_comment = 46;
    // Emptied first, so that a failure leaves nothing of an earlier file.
    info = {};
    CKwStream stream;
    // The preview stands between the signature and the GUID and has to be passed over.
    if (!OpenHead(file, with_guid, stream) || !stream.SkipData(stream.ReadSize())) return false;
    const std::u16string guid = stream.ReadText();
    if (stream.HasError()) return false;
    if (UuidFromText(guid)) info.guid = guid;
    // A file of version 40 has a GUID but no comment here: the answer is true, with an empty
    // comment and zeros.
    if (stream.file_version < with_comment) return true;
    info.comment = stream.ReadText();
    for (int32_t& value : info.user_ints) value = stream.ReadInt4();
    return true;
}
