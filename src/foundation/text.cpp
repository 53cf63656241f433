/*
 * Turns UTF-16 text into numbers, words, UTF-8 and other forms of itself, one 16-bit unit at a
 * time, and keeps no state between calls. The Take functions share one pattern: they skip blanks
 * on a copy of the view, read the item there, and move the caller's view only once the item is
 * complete. A caller such as `TakeDms` can therefore chain them and stop at the first that fails.
 * The Parse functions start from 0 and let a Take function overwrite it. The two UTF-8 conversions
 * at the end serve the text form of the stream, and count the final 0 in their capacity.
 */
#include "foundation/text.h"

#include <algorithm>
#include <charconv>
#include <limits>

int CompareNoCase(std::u16string_view a, std::u16string_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        if (a[i] == b[i]) continue;
        const int difference = FoldCase(a[i]) - FoldCase(b[i]);
        if (difference) return difference;
    }
    // The common part is equal here, so the shorter text sorts first: "ab" before "ABC".
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

size_t FindNoCase(std::u16string_view text, std::u16string_view part, size_t from) {
    // Testing `from` first keeps the subtraction from wrapping when the search starts beyond the
    // end.
    for (; from <= text.size() && text.size() - from >= part.size(); ++from)
        if (EqualNoCase(text.substr(from, part.size()), part)) return from;
    return text.npos;
}

size_t NoCaseHash::operator()(std::u16string_view text) const {
    uint64_t hash = 0xCBF29CE484222325;
    // Names that differ only in case must hash alike, because `NoCaseEqual` finds them equal;
    // hence each unit is folded before it is mixed in.
    for (char16_t unit : text) hash = (hash ^ FoldCase(unit)) * 0x100000001B3;
    return hash;
}

std::u16string LowerCase(std::u16string_view text) {
    std::u16string result(text);
    std::transform(result.begin(), result.end(), result.begin(), ToLower);
    return result;
}

std::u16string UpperCase(std::u16string_view text) {
    std::u16string result(text);
    std::transform(result.begin(), result.end(), result.begin(), ToUpper);
    return result;
}

std::u16string_view CutText(std::u16string_view text, size_t most) {
    if (text.size() <= most) return text;
    // A cut between the halves of a pair moves one unit back: with `most` 3, "ab" and a pair leave
    // "ab".
    if (most > 0 && IsHighSurrogate(text[most - 1]) && IsLowSurrogate(text[most])) --most;
    return text.substr(0, most);
}

bool CopyText(char16_t* out, size_t capacity, std::u16string_view text) {
    // Without room for the final 0 nothing is written, and even an empty text gives false.
    if (capacity == 0) return false;
    const std::u16string_view kept = CutText(text, capacity - 1);
    *std::copy(kept.begin(), kept.end(), out) = 0;
    return kept.size() == text.size();
}

// Only the space goes; tabs and line ends, which `IsBlank` knows too, stay.
void KwTrimRight(std::u16string& text) {
    while (text.ends_with(u' ')) text.pop_back();
}

bool KwNamesSimilar(std::u16string_view a, std::u16string_view b) {
    constexpr size_t most = 31, enough = 3;
    const size_t common = std::min({a.size(), b.size(), most});
    size_t run = 0;
    // One difference starts the run again: "Arial" and "Aryal" share two and two characters, which
    // is not enough. Names of fewer than three characters are never similar, not even to
    // themselves.
    for (size_t i = 0; i < common && run < enough; ++i) run = FoldCase(a[i]) == FoldCase(b[i]) ? run + 1 : 0;
    return run >= enough;
}

static bool IsBlank(char16_t unit) { return unit == u' ' || (unit >= u'\t' && unit <= u'\r'); }
static bool IsDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }

static std::u16string_view SkipBlanks(std::u16string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    return text;
}

static bool TakeSign(std::u16string_view& text) {
    const bool negative = text.starts_with(u'-');
    if (negative || text.starts_with(u'+')) text.remove_prefix(1);
    return negative;
}

template <class Int>
static bool TakeWhole(std::u16string_view& text, Int& value) {
    using Limits = std::numeric_limits<Int>;
    std::u16string_view rest = SkipBlanks(text);
    const bool negative = TakeSign(rest);
    // A sign with no digit right behind it is no number, and `text` still has its blanks and sign.
    if (rest.empty() || !IsDigit(rest.front())) return false;
    Int sum = 0;
    bool fits = true;
    for (; !rest.empty() && IsDigit(rest.front()); rest.remove_prefix(1)) {
        const int digit = rest.front() - u'0';
        // The sum of a negative number is built downwards, so that the smallest value, -2147483648
        // for 32 bits, is reached without overflow. After an overflow the loop still takes the
        // remaining digits: "99999999999 x" gives 2147483647 and leaves " x".
        fits = fits && !__builtin_mul_overflow(sum, 10, &sum) &&
               !__builtin_add_overflow(sum, negative ? -digit : digit, &sum);
    }
    value = fits ? sum : negative ? Limits::min() : Limits::max();
    text = rest;
    return true;
}

bool TakeInt(std::u16string_view& text, int32_t& value) { return TakeWhole(text, value); }
bool TakeInt(std::u16string_view& text, int64_t& value) { return TakeWhole(text, value); }

bool TakeHex(std::u16string_view& text, uint64_t& value) {
    std::u16string_view rest = SkipBlanks(text);
    if (rest.empty() || GetHexDigit(rest.front()) < 0) return false;
    value = 0;
    // A value with any of its top four bits set would lose them in the shift. It becomes all ones
    // instead and stays so for the digits that follow.
    for (; !rest.empty() && GetHexDigit(rest.front()) >= 0; rest.remove_prefix(1))
        value = value >> 60 ? ~uint64_t{0} : value << 4 | GetHexDigit(rest.front());
    text = rest;
    return true;
}

/// How many units from the front make up a real without its sign.
static size_t MeasureFloat(std::u16string_view text) {
    const auto skip_digits = [&](size_t at) {
        while (at < text.size() && IsDigit(text[at])) ++at;
        return at;
    };
    size_t end = skip_digits(0);
    // Digits on both sides of the point count together, so "5." and ".5" are numbers and "." is
    // none.
    size_t digits = end;
    if (end < text.size() && text[end] == u'.') {
        const size_t fraction = end + 1;
        end = skip_digits(fraction);
        digits += end - fraction;
    }
    if (digits == 0) return 0;
    if (end < text.size() && ToLower(text[end]) == u'e') {
        size_t exponent = end + 1;
        if (exponent < text.size() && (text[exponent] == u'-' || text[exponent] == u'+')) ++exponent;
        // An "e" without digits behind it is not part of the number: "1.5em" measures 3.
        if (const size_t last = skip_digits(exponent); last > exponent) end = last;
    }
    return end;
}

bool TakeFloat(std::u16string_view& text, double& value) {
    std::u16string_view rest = SkipBlanks(text);
    const bool negative = TakeSign(rest);
    const size_t length = MeasureFloat(rest);
    if (length == 0) return false;

    char few[64];
    std::string many;
    char* digits = few;
    if (length > sizeof few) {
        many.resize(length);
        digits = many.data();
    }
    // `MeasureFloat` lets only digits, a point, signs and an "e" through, so the narrowing loses
    // nothing.
    for (size_t i = 0; i < length; ++i) digits[i] = static_cast<char>(rest[i]);

    double magnitude = 0;
    if (std::from_chars(digits, digits + length, magnitude).ec != std::errc()) {
        // Out of range: what is too close to 0 becomes 0.
        const std::string_view number(digits, length);
        const size_t exponent = number.find_first_of("eE");
        // Both ends of the range give the same error, so the spelling has to decide: "1e-400"
        // becomes 0, while "1e400" fails and leaves `text` as it was.
        const bool small = exponent == number.npos ? number[0] == '0' || number[0] == '.' : number[exponent + 1] == '-';
        if (!small) return false;
        magnitude = 0;
    }
    // The sign comes last so that "-0" gives a negative zero. `TakeDms` needs it to make the
    // minutes behind "-0" negative.
    value = negative ? -magnitude : magnitude;
    rest.remove_prefix(length);
    text = rest;
    return true;
}

// `text` must not look into `word`, which is overwritten while the rest of the text is still
// needed.
bool TakeWord(std::u16string_view& text, std::u16string& word) {
    const std::u16string_view rest = SkipBlanks(text);
    const size_t length = std::find_if(rest.begin(), rest.end(), IsBlank) - rest.begin();
    if (length == 0) return false;
    word = rest.substr(0, length);
    text = rest.substr(length);
    return true;
}

// The view is a copy, so the caller's text does not move, and what follows the number is ignored:
// "12abc" gives 12.
int32_t ParseInt(std::u16string_view text) {
    int32_t value = 0;
    TakeInt(text, value);
    return value;
}

int64_t ParseInt64(std::u16string_view text) {
    int64_t value = 0;
    TakeInt(text, value);
    return value;
}

double ParseFloat(std::u16string_view text) {
    double value = 0;
    TakeFloat(text, value);
    return value;
}

std::u16string WithDecimalPoint(std::u16string_view typed) {
    std::u16string text(typed);
    const size_t comma = text.find(u',');
    const auto is_digit = [&](size_t at) { return at < text.size() && text[at] >= u'0' && text[at] <= u'9'; };
    // The comma must be both the first and the last of the signs: "1,5" becomes "1.5", but
    // "1,234.5" and "1,2,3" stay.
    const bool is_only_sign = comma == text.find_last_of(u".,") && comma == text.find_first_of(u".,");
    // For a comma at the front, or none at all, `comma - 1` is a huge index, which `is_digit`
    // answers with false.
    if (is_only_sign && is_digit(comma - 1) && is_digit(comma + 1)) text[comma] = u'.';
    return text;
}

size_t KwUtf8ToWide(std::string_view text, char16_t* out, size_t capacity) {
    if (capacity == 0) return 0;
    size_t stored = 0;
    for (size_t at = 0; at < text.size();) {
        const auto lead = static_cast<uint8_t>(text[at++]);
        // 4 marks a byte that cannot begin a character.
        const size_t more = lead < 0x80 ? 0 : lead < 0xC0 ? 4 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : 4;
        if (more > 3 || text.size() - at < more) continue;
        char32_t character = more ? lead & (0x3F >> more) : lead;
        size_t used = 0;
        for (; used < more && (text[at + used] & 0xC0) == 0x80; ++used)
            character = character << 6 | (text[at + used] & 0x3F);
        // Only the first byte is skipped, so characters behind a broken one survive: E2 41 42
        // gives "AB". Half a surrogate pair in 3 bytes passes as one unit, which brings back what
        // `KwWideToUtf8` writes.
        if (used < more || character > 0x10FFFF) continue;
        at += more;

        const size_t size = character < 0x10000 ? 1 : 2;
        // One unit stays free for the final 0, and a pair is stored whole or not at all.
        if (stored + size >= capacity) break;
        if (size == 1) {
            out[stored++] = static_cast<char16_t>(character);
        } else {
            // 0xD7C0 is 0xD800 less the 0x40 that 0x10000 contributes after the shift: U+1F600
            // becomes D83D DE00.
            out[stored++] = static_cast<char16_t>(0xD7C0 + (character >> 10));
            out[stored++] = static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
    }
    out[stored] = 0;
    return stored;
}

size_t KwWideToUtf8(std::u16string_view text, size_t capacity, char* out) {
    // Below 3 not even the final 0 is written. `WriteTextLines` comes here with 1 for an empty
    // line and uses only the count.
    if (capacity < 3) return 0;
    size_t stored = 0;
    for (char16_t unit : text) {
        const size_t size = unit < 0x80 ? 1 : unit < 0x800 ? 2 : 3;
        // Stopping at the first unit that does not fit keeps its bytes together and the result a
        // true beginning of the text.
        if (stored + size > capacity - 1) break;
        if (size == 1) {
            out[stored++] = static_cast<char>(unit);
            continue;
        }
        // The first byte tells the length and the others carry 6 bits each: U+20AC becomes E2 82
        // AC.
        out[stored++] = static_cast<char>(size == 2 ? 0xC0 | unit >> 6 : 0xE0 | unit >> 12);
        if (size == 3) out[stored++] = static_cast<char>(0x80 | (unit >> 6 & 0x3F));
        out[stored++] = static_cast<char>(0x80 | (unit & 0x3F));
    }
    out[stored] = 0;
    return stored;
}
