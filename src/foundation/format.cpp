// format.cpp: texts made from printf formats.
#include "foundation/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

/// One conversion of a format, as "%-8.3f".
struct Conversion {
    // Formats come from language files too: none may ask for more than a screen full of blanks.
    static constexpr int MaxWidth = 1000, MaxPrecision = 100;

    bool left = false, plus = false, blank = false, zeros = false, prefix = false;
    int width = 0, precision = -1;
    bool width_given = false, precision_given = false;  // as "*", by a value of their own
    char16_t letter = 0;                                // 0 when this is no conversion but plain text
};

}  // namespace

/// Reads digits or "*" at `at`.
static int TakeSize(std::u16string_view format, size_t& at, int most, bool& given) {
    if (at < format.size() && format[at] == u'*') {
        given = true;
        ++at;
        return 0;
    }
    int size = 0;
    for (; at < format.size() && format[at] >= u'0' && format[at] <= u'9'; ++at)
        size = std::min(size * 10 + format[at] - u'0', most);
    return size;
}

/// Reads the conversion behind the "%" in front of `at`, and moves `at` behind it if it is one.
static Conversion TakeConversion(std::u16string_view format, size_t& start) {
    Conversion c;
    size_t at = start;
    for (; at < format.size(); ++at) {
        if (format[at] == u'-')
            c.left = true;
        else if (format[at] == u'+')
            c.plus = true;
        else if (format[at] == u' ')
            c.blank = true;
        else if (format[at] == u'0')
            c.zeros = true;
        else if (format[at] == u'#')
            c.prefix = true;
        else
            break;
    }
    c.width = TakeSize(format, at, Conversion::MaxWidth, c.width_given);
    if (at < format.size() && format[at] == u'.') {
        ++at;
        c.precision = TakeSize(format, at, Conversion::MaxPrecision, c.precision_given);
    }
    at = std::min(format.find_first_not_of(u"hlLqjzt", at), format.size());
    if (at < format.size() && std::u16string_view(u"diuxXcsfeg").find(format[at]) != std::u16string_view::npos) {
        c.letter = format[at];
        start = at + 1;
    }
    return c;
}

/// Pads a text to the width. `sign` of its characters stay in front of leading zeros.
static void AppendPadded(std::u16string& out, const Conversion& c, std::u16string_view text, size_t sign, bool zeros) {
    const size_t padding = static_cast<size_t>(c.width) > text.size() ? c.width - text.size() : 0;
    if (c.left) {
        out.append(text).append(padding, u' ');
    } else if (zeros) {
        out.append(text.substr(0, sign)).append(padding, u'0').append(text.substr(sign));
    } else {
        out.append(padding, u' ').append(text);
    }
}

static std::u16string GetSign(const Conversion& c, bool negative) {
    return negative ? u"-" : c.plus ? u"+" : c.blank ? u" " : u"";
}

static void AppendWhole(std::u16string& out, const Conversion& c, const FormatValue& value) {
    char digits[24];
    std::u16string text;
    std::to_chars_result end{};
    if (c.letter == u'd' || c.letter == u'i') {
        const int64_t whole = value.GetWhole();
        text = GetSign(c, whole < 0);
        const uint64_t magnitude = whole < 0 ? 0 - static_cast<uint64_t>(whole) : whole;
        end = std::to_chars(digits, std::end(digits), magnitude);
    } else {
        const bool hex = c.letter != u'u';
        if (hex && c.prefix && value.GetBits()) text = c.letter == u'x' ? u"0x" : u"0X";
        end = std::to_chars(digits, std::end(digits), value.GetBits(), hex ? 16 : 10);
        if (c.letter == u'X') std::transform(digits, end.ptr, digits, ToUpper);
    }
    const size_t sign = text.size();
    const int count = static_cast<int>(end.ptr - digits);
    text.append(std::max(c.precision - count, 0), u'0').append(digits, end.ptr);
    AppendPadded(out, c, text, sign, c.zeros && c.precision < 0);
}

static void AppendReal(std::u16string& out, const Conversion& c, double value) {
    const std::chars_format form = c.letter == u'f'   ? std::chars_format::fixed
                                   : c.letter == u'e' ? std::chars_format::scientific
                                                      : std::chars_format::general;
    char digits[std::numeric_limits<double>::max_exponent10 + Conversion::MaxPrecision + 8];
    const auto end =
        std::to_chars(digits, std::end(digits), std::fabs(value), form, c.precision < 0 ? 6 : c.precision).ptr;
    std::u16string text = GetSign(c, std::signbit(value));
    const size_t sign = text.size();
    text.append(digits, end);
    AppendPadded(out, c, text, sign, c.zeros && std::isfinite(value));
}

static void AppendValue(std::u16string& out, const Conversion& c, const FormatValue& value) {
    switch (c.letter) {
        case u'd':
        case u'i':
        case u'u':
        case u'x':
        case u'X':
            return AppendWhole(out, c, value);
        case u'f':
        case u'e':
        case u'g':
            return AppendReal(out, c, value.GetReal());
        case u'c': {
            const char16_t unit = static_cast<char16_t>(value.GetBits());
            return AppendPadded(out, c, {&unit, 1}, 0, false);
        }
        case u's': {
            const std::u16string text = value.GetText();
            const size_t most = c.precision < 0 ? text.size() : c.precision;
            return AppendPadded(out, c, CutText(text, most), 0, false);
        }
    }
}

std::u16string FormatValues(std::u16string_view format, const FormatValue* values, size_t count) {
    std::u16string out;
    size_t used = 0;
    const auto next = [&] { return used < count ? &values[used++] : nullptr; };
    const auto next_size = [&](int most) {
        const FormatValue* value = next();
        return value ? static_cast<int>(std::clamp<int64_t>(value->GetWhole(), -most, most)) : 0;
    };
    for (size_t at = 0; at < format.size();) {
        const size_t percent = std::min(format.find(u'%', at), format.size());
        out.append(format.substr(at, percent - at));
        if (percent == format.size()) break;
        at = percent + 1;
        if (format.substr(at).starts_with(u'%')) {
            out += u'%';
            ++at;
            continue;
        }
        Conversion c = TakeConversion(format, at);
        if (!c.letter) {
            out += u'%';
            continue;
        }
        if (c.width_given) {
            c.width = next_size(Conversion::MaxWidth);
            if (c.width < 0) {
                c.left = true;
                c.width = -c.width;
            }
        }
        if (c.precision_given) c.precision = next_size(Conversion::MaxPrecision);
        if (const FormatValue* value = next()) AppendValue(out, c, *value);
    }
    return out;
}

/// The kinds of values that a format takes, one letter each: "%d %5.2f %%" gives "df".
static std::u16string GetConversions(std::u16string_view format) {
    std::u16string letters;
    for (size_t at = 0; (at = format.find(u'%', at)) != format.npos;) {
        if (format.substr(++at).starts_with(u'%')) {
            ++at;
            continue;
        }
        const Conversion c = TakeConversion(format, at);
        if (!c.letter) continue;
        if (c.width_given) letters += u'*';
        if (c.precision_given) letters += u'*';
        letters += c.letter;
    }
    return letters;
}

bool HaveSameConversions(std::u16string_view a, std::u16string_view b) {
    return GetConversions(a) == GetConversions(b);
}

int64_t FormatValue::GetWhole() const {
    if (kind == Real) return std::fabs(real) < 0x1p63 ? static_cast<int64_t>(real) : 0;
    return whole;
}

uint64_t FormatValue::GetBits() const { return kind == Whole ? bits : static_cast<uint64_t>(GetWhole()); }
double FormatValue::GetReal() const { return kind == Whole ? static_cast<double>(whole) : real; }

std::u16string FormatValue::GetText() const {
    if (kind == Text) return std::u16string(text);
    return kind == Whole ? FormatText(u"%d", whole) : FormatText(u"%g", real);
}
