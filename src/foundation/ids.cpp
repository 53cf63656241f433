#include "foundation/ids.h"

#include "foundation/text.h"

uint64_t KwHexToId(std::u16string_view text) {
    if (text.size() > 16) return 0;
    uint64_t id = 0;
    for (const char16_t unit : text) {
        const char16_t letter = unit | 0x20;
        const bool is_digit = u'0' <= unit && unit <= u'9', is_letter = u'a' <= letter && letter <= u'f';
        id = id << 4 | (is_digit ? unit - u'0' : is_letter ? letter - u'a' + 10 : 0);
    }
    return id;
}

std::u16string KwIdToHex(uint64_t id) { return id ? FormatText(u"%llx", id) : std::u16string(); }
