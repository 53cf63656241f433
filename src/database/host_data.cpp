/*
 * Keeps a host's bytes in one vector behind a two-byte head, whose first byte is the kind. SetText
 * and SetGuidFromText begin with SetSize, which replaces the buffer, so the old data is gone even
 * when the new size is refused.
 */
#include "database/host_data.h"

#include "platform/system/uuid.h"

#include <cstring>

bool QmHostData::SetSize(int64_t size, QmXDataKind kind) {
    const bool valid = size >= 1 && size <= MaxSize;
    all = valid ? std::make_unique<std::vector<uint8_t>>(size + HeadSize) : nullptr;
    if (valid) all->front() = kind;
    return valid;
}

bool QmHostData::SetBytes(const void* bytes) {
    if (!all || !bytes) return false;
    std::memcpy(GetBytes(), bytes, GetSize());
    return true;
}

void QmHostData::SetText(std::u16string_view text) {
    // One more unit than the text leaves a closing zero from the fresh buffer: "ab" takes 6 bytes,
    // 4 of them copied.
    if (SetSize(static_cast<int64_t>(text.size() + 1) * 2, XDataText))
        std::memcpy(GetBytes(), text.data(), text.size() * 2);
}

std::u16string QmHostData::GetText() const {
    if (GetKind() != XDataText) return {};
    // The bytes may come from a file, so the text ends with them at the latest.
    std::u16string text(GetSize() / 2, u'\0');
    std::memcpy(text.data(), GetBytes(), text.size() * 2);
    return text.substr(0, text.find(u'\0'));
}

bool QmHostData::SetGuidFromText(std::u16string_view text) {
    const std::optional<Uuid> guid = text == u"<create>" ? CreateUuid() : UuidFromText(text);
    // Without a GUID the size is 0, which SetSize refuses, so the empty optional is not read.
    return SetSize(guid ? sizeof guid->bytes : 0, XDataGuid) && SetBytes(guid->bytes.data());
}

std::u16string QmHostData::GetGuidText() const {
    Uuid guid;
    if (GetKind() != XDataGuid || GetSize() < static_cast<int32_t>(sizeof guid.bytes)) return {};
    std::memcpy(guid.bytes.data(), GetBytes(), sizeof guid.bytes);
    return UuidToText(guid);
}
