#include "foundation/ids.h"

#include "foundation/text.h"

#include <algorithm>

uint64_t KwHexToId(std::u16string_view text) {
    if (text.size() > 16) return 0;
    uint64_t id = 0;
    for (const char16_t unit : text) id = id << 4 | std::max(GetHexDigit(unit), 0);
    return id;
}

std::u16string KwIdToHex(uint64_t id) { return id ? FormatText(u"%llx", id) : std::u16string(); }
