/*
 * Turns text of a numbered code page into UTF-16, at most a given number of units. One page goes
 * through `ToUtf16`, one through a table of Hebrew keys, and the others through iconv, a character
 * at a time, so that a bad byte can be handled by itself.
 */
#include "fonts/code_page.h"

#include "platform/system/utf.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <iterator>

namespace {

// Indexed by page number. A null marks a page that iconv is not asked for.
constexpr const char* Names[] = {nullptr,  "CP1250", "CP1251", "CP1252", "CP1253", "CP1254",
                                 "CP1255", "CP1256", "CP1257", "CP862",  nullptr,  "CP874",
                                 nullptr,  "CP932",  "CP936",  "CP949",  "CP950"};
constexpr int System = 0, Arabic = 7, HebrewKeys = 10, FirstOfDoubleBytes = 13;

/// Turns single characters into UTF-16.
class Converter {
public:
    enum Result { Done, Wrong, NeedsMore };

    // The byte order is named so that iconv puts no byte order mark before the letter.
    explicit Converter(const char* page) : handle(iconv_open("UTF-16LE", page)) {}
    ~Converter() {
        if (IsOpen()) iconv_close(handle);
    }
    Converter(const Converter&) = delete;

    bool IsOpen() const { return handle != reinterpret_cast<iconv_t>(-1); }
    Result Convert(std::string_view character, char16_t& out) {
        char16_t result[4];
        char *from = const_cast<char*>(character.data()), *to = reinterpret_cast<char*>(result);
        size_t left = character.size(), room = sizeof result;
        // Resets the state that an earlier character, perhaps a failed one, has left behind.
        iconv(handle, nullptr, nullptr, nullptr, nullptr);
        if (iconv(handle, &from, &left, &to, &room) == static_cast<size_t>(-1))
            return errno == EINVAL ? NeedsMore : Wrong;
        // A letter that could still combine with the next is held back until it is asked for.
        iconv(handle, nullptr, nullptr, &to, &room);
        // Nothing was written, so there is no letter to return.
        if (room == sizeof result) return Wrong;
        out = result[0];
        return Done;
    }

private:
    iconv_t handle;
};

/// The letter that shares its key with a Latin one.
char16_t GetHebrewLetter(char key) {
    // A key's position is its distance from U+05D0: 't' is at 0 and gives U+05D0, 'c' gives
    // U+05D1. Other bytes keep their number.
    static constexpr std::string_view keys_from_alef = "tcdsvuzjyhlfkonibxg;p.mera,";
    const size_t letter = keys_from_alef.find(key);
    return letter == keys_from_alef.npos ? static_cast<uint8_t>(key) : static_cast<char16_t>(0x05D0 + letter);
}

/// Glibc knows these, but texts of that code page never had them.
bool IsLaterArabic(char byte) {
    return byte && std::string_view("\x8A\x8F\x98\x9A\x9F\xAA\xC0\xFF").find(byte) != std::string_view::npos;
}

}  // namespace

std::u16string KwMultiByteToWide(std::string_view bytes, int page, size_t most) {
    // Text ends at the first zero byte, even if the view is longer.
    bytes = bytes.substr(0, bytes.find('\0'));
    if (page == System) return ToUtf16(bytes).substr(0, most);
    std::u16string text;
    if (page == HebrewKeys) {
        std::transform(bytes.begin(), bytes.begin() + std::min(bytes.size(), most), std::back_inserter(text),
                       GetHebrewLetter);
        return text;
    }
    // A page out of range or without a name gives an empty text.
    const char* const name = 0 < page && page < static_cast<int>(std::size(Names)) ? Names[page] : nullptr;
    if (!name) return text;
    Converter converter(name);
    if (!converter.IsOpen()) return text;

    const bool has_pairs = page >= FirstOfDoubleBytes;
    while (!bytes.empty() && text.size() < most) {
        char16_t character = static_cast<uint8_t>(bytes[0]);
        size_t size = 1;
        // Bytes below 128 are taken as they are, without iconv.
        if (character >= 128) {
            Converter::Result result = converter.Convert(bytes.substr(0, 1), character);
            // Half a pair is reported as incomplete, so the next byte is added. If that fails too,
            // or there is none, the text ends with what was read so far.
            if (has_pairs && result == Converter::NeedsMore) {
                size = 2;
                result = converter.Convert(bytes.substr(0, size), character);
                if (result != Converter::Done) break;
            }
            // On pages of single bytes the 0 is still appended, so each byte keeps its place in
            // the text.
            if (result != Converter::Done || (page == Arabic && IsLaterArabic(bytes[0]))) character = 0;
        }
        // A byte that begins no pair stands for nothing there.
        if (character || !has_pairs) text += character;
        bytes.remove_prefix(size);
    }
    return text;
}
