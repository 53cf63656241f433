// ids.h: object ids as hosts write them: 1 to 16 hexadecimal digits.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// 0 for a text of any other length; a character that is no digit counts as 0.
uint64_t KwHexToId(std::u16string_view text);
/// In lower case without leading zeros; empty for 0.
std::u16string KwIdToHex(uint64_t id);
