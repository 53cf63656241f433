// text.h: work on UTF-16 text: comparing, cutting, numbers in text, and texts made from a format. No locale has a say.
#pragma once

#include "platform/system/utf.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

/// Below, equal to or above 0, as the first text sorts before, with or after the second when case does not count.
int CompareNoCase(std::u16string_view a, std::u16string_view b);
/// Where the first text holds the second, from `from` on; `npos` when it does not.
size_t FindNoCase(std::u16string_view text, std::u16string_view part, size_t from = 0);

/// For containers that look names up without regard to case.
struct NoCaseHash {
    using is_transparent = void;
    size_t operator()(std::u16string_view text) const;
};
struct NoCaseEqual {
    using is_transparent = void;
    bool operator()(std::u16string_view a, std::u16string_view b) const { return EqualNoCase(a, b); }
};

std::u16string LowerCase(std::u16string_view text);
std::u16string UpperCase(std::u16string_view text);

/// At most the first `most` units, and never half a surrogate pair.
std::u16string_view CutText(std::u16string_view text, size_t most);

/// Copies what fits in front of the final 0. False when something was cut off.
bool CopyText(char16_t* out, size_t capacity, std::u16string_view text);
template <size_t N>
bool CopyText(char16_t (&out)[N], std::u16string_view text) {
    return CopyText(out, N, text);
}

/// Removes the blanks at the end.
void KwTrimRight(std::u16string& text);

/// Whether two font names have three characters in a row in common at the same place, among their first 31.
bool KwNamesSimilar(std::u16string_view a, std::u16string_view b);

/* Each of these takes one item off the front of a text, blanks before it included. False, and nothing taken, when
 * there is none. */

/// A decimal number. One that is too large becomes the largest, as with `ParseInt`.
bool TakeInt(std::u16string_view& text, int32_t& value);
bool TakeInt(std::u16string_view& text, int64_t& value);
bool TakeHex(std::u16string_view& text, uint64_t& value);
/// A real with a point, as in "-1.5e3". "nan", "inf" and what no double can hold are no numbers.
bool TakeFloat(std::u16string_view& text, double& value);
/// Characters up to the next blank.
bool TakeWord(std::u16string_view& text, std::u16string& word);

/// The number that the text begins with; 0 when there is none.
int32_t ParseInt(std::u16string_view text);
int64_t ParseInt64(std::u16string_view text);
double ParseFloat(std::u16string_view text);
/// What a person types where there is one number, and no list: a single comma between digits is the decimal point.
std::u16string WithDecimalPoint(std::u16string_view typed);

/// One value for a format. It knows its own type, so a format that does not fit can print nonsense but do no harm.
class FormatValue {
public:
    template <std::integral T>
    FormatValue(T value)
        : kind(Whole), whole(static_cast<int64_t>(value)), bits(static_cast<std::make_unsigned_t<T>>(value)) {}
    FormatValue(bool value) : FormatValue(static_cast<int>(value)) {}
    FormatValue(double value) : kind(Real), real(value) {}
    FormatValue(std::u16string_view value) : kind(Text), text(value) {}
    FormatValue(const std::u16string& value) : kind(Text), text(value) {}
    FormatValue(const char16_t* value) : kind(Text), text(value ? value : u"") {}

    int64_t GetWhole() const;
    uint64_t GetBits() const;
    double GetReal() const;
    /// A number gives its decimal text.
    std::u16string GetText() const;

private:
    enum { Whole, Real, Text } kind;
    int64_t whole = 0;
    uint64_t bits = 0;
    double real = 0;
    std::u16string_view text;
};

/// Fills a printf format: %d %i %u %x %X %c %s %f %e %g with flags, width and precision (also "*"). Sizes as in "%lld"
/// are read over. A conversion without a value prints nothing; anything else behind a "%" is text.
std::u16string FormatValues(std::u16string_view format, const FormatValue* values, size_t count);

template <class... Values>
std::u16string FormatText(std::u16string_view format, const Values&... values) {
    const FormatValue all[] = {values..., 0};
    return FormatValues(format, all, sizeof...(values));
}

/// Stores what fits in front of the final 0.
template <size_t N, class... Values>
void KwSprintf(char16_t (&out)[N], std::u16string_view format, const Values&... values) {
    CopyText(out, FormatText(format, values...));
}

/// Whether two formats take the same kinds of values in the same order; width and precision may differ.
bool HaveSameConversions(std::u16string_view a, std::u16string_view b);

/// Stores what fits in front of a final 0 and answers its size. Characters beyond U+FFFF become surrogate pairs; bytes
/// that are not UTF-8 are left out.
size_t KwUtf8ToWide(std::string_view text, char16_t* out, size_t capacity);
/// Stores what fits in front of a final 0 and answers its size. Each half of a surrogate pair takes 3 bytes of its own.
size_t KwWideToUtf8(std::u16string_view text, size_t capacity, char* out);
