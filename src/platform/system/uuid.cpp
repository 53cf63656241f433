/*
 * Makes random identifiers and turns them into text and back. Both directions walk the table
 * `Order`, so a change to it keeps them each other's inverse.
 */
#include "platform/system/uuid.h"

#include "platform/system/utf.h"

#include <sys/random.h>

/// Which byte each pair of digits stands for, and the places of the dashes.
static constexpr int Order[] = {3, 2, 1, 0, -1, 5, 4, -1, 7, 6, -1, 8, 9, -1, 10, 11, 12, 13, 14, 15};
static constexpr size_t TextSize = 36;

std::optional<Uuid> CreateUuid() {
    Uuid uuid;
    if (getrandom(uuid.bytes.data(), uuid.bytes.size(), 0) != static_cast<ssize_t>(uuid.bytes.size())) return {};
    // Version 4, all random.
    uuid.bytes[7] = (uuid.bytes[7] & 0x0F) | 0x40;
    // The two highest bits become 10, so the fourth group of the text begins with 8, 9, a or b.
    uuid.bytes[8] = (uuid.bytes[8] & 0x3F) | 0x80;
    return uuid;
}

std::u16string UuidToText(const Uuid& uuid) {
    constexpr char16_t digits[] = u"0123456789abcdef";
    std::u16string text;
    for (int byte : Order) {
        if (byte < 0) {
            text += u'-';
        } else {
            text += digits[uuid.bytes[byte] >> 4];
            text += digits[uuid.bytes[byte] & 15];
        }
    }
    return text;
}

std::optional<Uuid> UuidFromText(std::u16string_view text) {
    // `Order` has 16 bytes of two digits and 4 dashes, 36 units in all. With the length known, the
    // loop can read `at + 1` without a test.
    if (text.size() != TextSize) return {};
    Uuid uuid;
    size_t at = 0;
    for (int byte : Order) {
        if (byte < 0) {
            if (text[at++] != u'-') return {};
            continue;
        }
        const int high = GetHexDigit(text[at]), low = GetHexDigit(text[at + 1]);
        if (high < 0 || low < 0) return {};
        uuid.bytes[byte] = static_cast<uint8_t>(high << 4 | low);
        at += 2;
    }
    return uuid;
}
