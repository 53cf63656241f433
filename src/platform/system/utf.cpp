/*
 * Turns bytes into UTF-16 and back, and compares letters without regard to case. `TakeCharacter`
 * is the one decoder: `IsUtf8` asks it whether all bytes pass, and `ToUtf16` gives up on UTF-8 for
 * the whole text at its first refusal. The case functions look letters up in two tables that the
 * compiler fills from a short list of ranges, so they need no setup at run time.
 */
#include "platform/system/utf.h"

#include <algorithm>
#include <array>
#include <cstdint>

// `Bad` lies above 0x10FFFF, so no decoded character can be mistaken for it.
static constexpr char32_t Replacement = 0xFFFD, Bad = 0xFFFFFFFF;

/// Takes the next character off the bytes; `Bad` when they do not begin with a well-formed one.
static char32_t TakeCharacter(std::string_view& bytes) {
    const auto lead = static_cast<uint8_t>(bytes[0]);
    // 0 refuses the byte: 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin
    // an overlong one, and from 0xF5 on the value would pass 0x10FFFF.
    const size_t length = lead < 0x80 ? 1 : lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 0;
    if (length == 0 || bytes.size() < length) return Bad;
    // The mask keeps the value bits of the lead byte. E2 82 AC: 0xE2 & 0x0F is 2, then 0x82, then
    // 0x20AC.
    char32_t character = length == 1 ? lead : lead & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        const auto byte = static_cast<uint8_t>(bytes[i]);
        if ((byte & 0xC0) != 0x80) return Bad;
        character = character << 6 | (byte & 0x3F);
    }
    // Overlong forms of two bytes need no test here, since their lead bytes have been refused
    // above.
    const bool overlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    const bool surrogate = character >= 0xD800 && character < 0xE000;
    if (overlong || surrogate || character > 0x10FFFF) return Bad;
    bytes.remove_prefix(length);
    return character;
}

static void Append(std::u16string& text, char32_t character) {
    if (character < 0x10000) {
        text += static_cast<char16_t>(character);
    } else {
        // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction. U+1F600 gives 0xD7C0 +
        // 0x7D = 0xD83D, then 0xDE00.
        text += static_cast<char16_t>(0xD7C0 + (character >> 10));
        text += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
    }
}

/// The characters of Windows-1252 from 0x80 to 0x9F; all others are those of Unicode.
static constexpr char16_t Windows1252[] = {
    0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x8D,   0x017D, 0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178,
};

bool IsUtf8(std::string_view bytes) {
    while (!bytes.empty())
        if (TakeCharacter(bytes) == Bad) return false;
    return true;
}

std::u16string ToUtf16(std::string_view bytes) {
    std::u16string text;
    text.reserve(bytes.size());
    for (std::string_view rest = bytes; !rest.empty();) {
        const char32_t character = TakeCharacter(rest);
        if (character != Bad) {
            Append(text, character);
            continue;
        }
        // What was decoded so far is dropped and the text read again from its start, so that one
        // text never mixes two encodings. A lone E9 becomes U+00E9 this way.
        text.clear();
        for (char c : bytes) {
            const auto byte = static_cast<uint8_t>(c);
            text += byte >= 0x80 && byte < 0xA0 ? Windows1252[byte - 0x80] : byte;
        }
        break;
    }
    return text;
}

std::string ToUtf8(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    const auto add = [&](unsigned byte) { bytes += static_cast<char>(byte); };
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        // The low half is looked at before it is taken, so a high half at the end or before
        // another character is replaced alone. D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600.
        if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]))
            character = 0x10000 + ((character & 0x3FF) << 10) + (text[++i] & 0x3FF);
        else if (IsHighSurrogate(text[i]) || IsLowSurrogate(text[i]))
            character = Replacement;

        if (character < 0x80) {
            add(character);
            continue;
        }
        if (character < 0x800) {
            add(0xC0 | character >> 6);
        } else {
            if (character < 0x10000) {
                add(0xE0 | character >> 12);
            } else {
                add(0xF0 | character >> 18);
                add(0x80 | (character >> 12 & 0x3F));
            }
            add(0x80 | (character >> 6 & 0x3F));
        }
        add(0x80 | (character & 0x3F));
    }
    return bytes;
}

namespace {

/// Capital letters from `first` to `last`, every one or every second, and how far their small letters are away.
struct Capitals {
    // `distance` is added to the capital and may be negative: 0x178 - 121 is 0xFF.
    char16_t first, last;
    int step, distance;
};

constexpr Capitals AllCapitals[] = {
    // Latin
    {u'A', u'Z', 1, 32},
    {0xC0, 0xD6, 1, 32},
    {0xD8, 0xDE, 1, 32},
    {0x100, 0x12E, 2, 1},
    {0x132, 0x136, 2, 1},
    {0x139, 0x147, 2, 1},
    {0x14A, 0x176, 2, 1},
    {0x178, 0x178, 1, -121},
    {0x179, 0x17D, 2, 1},
    {0x1CD, 0x1DB, 2, 1},
    {0x1DE, 0x1EE, 2, 1},
    {0x1F8, 0x21E, 2, 1},
    {0x222, 0x232, 2, 1},
    {0x1E00, 0x1E94, 2, 1},
    {0x1EA0, 0x1EFE, 2, 1},
    // Greek
    {0x386, 0x386, 1, 38},
    {0x388, 0x38A, 1, 37},
    {0x38C, 0x38C, 1, 64},
    {0x38E, 0x38F, 1, 63},
    {0x391, 0x3A1, 1, 32},
    {0x3A3, 0x3AB, 1, 32},
    // Cyrillic
    {0x400, 0x40F, 1, 80},
    {0x410, 0x42F, 1, 32},
    {0x460, 0x480, 2, 1},
    {0x48A, 0x4BE, 2, 1},
    {0x4C0, 0x4C0, 1, 15},
    {0x4C1, 0x4CD, 2, 1},
    {0x4D0, 0x52E, 2, 1},
};

constexpr char16_t FinalSigma = 0x3C2, SmallSigma = 0x3C3, CapitalSigma = 0x3A3;

struct CaseTables {
    // The last index, 0x1EFF, is the small letter of the last Latin capital, 0x1EFE. A row beyond
    // that needs larger tables.
    std::array<char16_t, 0x1F00> lower{}, upper{};

    constexpr CaseTables() {
        for (size_t i = 0; i < lower.size(); ++i) lower[i] = upper[i] = static_cast<char16_t>(i);
        for (const Capitals& row : AllCapitals) {
            for (int capital = row.first; capital <= row.last; capital += row.step) {
                lower[capital] = static_cast<char16_t>(capital + row.distance);
                upper[capital + row.distance] = static_cast<char16_t>(capital);
            }
        }
        // Two small letters share one capital. `lower` leads back from it to the ordinary sigma,
        // so `FoldCase` has to treat the final one apart.
        upper[FinalSigma] = CapitalSigma;
    }
};

constexpr CaseTables Cases;

}  // namespace

char16_t ToLower(char16_t letter) { return letter < Cases.lower.size() ? Cases.lower[letter] : letter; }
char16_t ToUpper(char16_t letter) { return letter < Cases.upper.size() ? Cases.upper[letter] : letter; }
char16_t FoldCase(char16_t letter) { return letter == FinalSigma ? SmallSigma : ToLower(letter); }

bool EqualNoCase(std::u16string_view a, std::u16string_view b) {
    const auto same = [](char16_t x, char16_t y) { return x == y || FoldCase(x) == FoldCase(y); };
    // The sizes are compared first because `std::equal` reads as many units of `b` as `a` has.
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), same);
}
