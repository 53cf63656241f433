// utf.h: UTF-16 text, the bytes that files and the system keep it in, and the case of its letters.
#pragma once

#include <string>
#include <string_view>

/// Whether the bytes are well-formed UTF-8.
bool IsUtf8(std::string_view bytes);

/// The bytes are UTF-8; a text that is not is taken as Windows-1252, which reads every byte.
std::u16string ToUtf16(std::string_view bytes);

/// Always well-formed: half a surrogate pair becomes U+FFFD.
std::string ToUtf8(std::u16string_view text);

/// The value of a digit of a hexadecimal number, in either case; -1 for all else.
constexpr int GetHexDigit(char16_t unit) {
    if (unit >= u'0' && unit <= u'9') return unit - u'0';
    if (unit >= u'a' && unit <= u'f') return unit - u'a' + 10;
    if (unit >= u'A' && unit <= u'F') return unit - u'A' + 10;
    return -1;
}

constexpr bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

/// One letter to one letter, for Latin, Greek and Cyrillic; anything else stays. No locale has a say.
char16_t ToLower(char16_t letter);
char16_t ToUpper(char16_t letter);

/// The form that letters are compared in when case does not count. It differs from lower case in the final sigma.
char16_t FoldCase(char16_t letter);
bool EqualNoCase(std::u16string_view a, std::u16string_view b);
