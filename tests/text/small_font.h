// small_font.h: fonts of a few plain letters, whose measures are easy to reckon with.
#pragma once

#include <cstring>
#include <string>
#include <string_view>
#include <vector>

/// A letter of one line from its lower left corner, in ten thousandths of the text height.
struct SmallLetter {
    char16_t code;
    int16_t width, advance;
    /// Where the line ends; a blank has none.
    int16_t x = 0, y = 0;
};

inline std::string MakeSmallFont(std::string_view name, const std::vector<SmallLetter>& letters) {
    std::string font = "YKFONT02" + std::string(name), records;
    const auto put = [](std::string& out, auto value) {
        char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        out.append(bytes, sizeof value);
    };
    font.resize(56);
    put(font, static_cast<uint16_t>(letters.size()));
    put(font, uint16_t{10000});
    put(font, uint32_t{0});
    put(font, static_cast<uint32_t>(100 + 6 * letters.size()));
    put(font, uint32_t{1});
    font.resize(100);
    for (const SmallLetter& letter : letters) {
        put(font, letter.code);
        put(font, static_cast<uint32_t>(records.size()));
        const bool has_line = letter.x || letter.y;
        for (const int16_t value : {letter.width, letter.advance, int16_t{10000}}) put(records, value);
        put(records, static_cast<uint16_t>(has_line));
        if (!has_line) continue;
        put(records, uint8_t{2});
        for (const int16_t value : {int16_t{0}, int16_t{0}, letter.x, letter.y}) put(records, value);
    }
    return font + records;
}
