/*
 * Tests work on UTF-16 text: comparing and searching without regard to case, cutting, reading
 * numbers, formatting like printf, and converting to UTF-8 and back. The Take functions move a
 * view past what they read and answer whether they found something, so calls in a row take a line
 * apart. Functions that fill a buffer count the terminating zero in its capacity and drop a
 * character that does not fit whole.
 */
#include "foundation/text.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

using Text = std::u16string;

TEST(Text, CaseDoesNotCount) {
    // The letters outside ASCII are capital on the left and small on the right, so folding only A
    // to Z would fail here.
    EXPECT_TRUE(EqualNoCase(u"Ebene \u00C4\u0410\u03A9", u"EBENE \u00E4\u0430\u03C9"));
    EXPECT_FALSE(EqualNoCase(u"a", u"ab"));
    EXPECT_LT(CompareNoCase(u"abc", u"ABD"), 0);
    EXPECT_GT(CompareNoCase(u"ABCD", u"abc"), 0);
    EXPECT_EQ(NoCaseHash()(u"Layer"), NoCaseHash()(u"lAYER"));
    EXPECT_EQ(FindNoCase(u"Arial Bold Italic", u"bold"), 6u);
    EXPECT_EQ(FindNoCase(u"Arial Bold", u"bold", 7), Text::npos);
    EXPECT_EQ(FindNoCase(u"Bo", u"bold"), Text::npos);
    EXPECT_EQ(LowerCase(u"\u0416A1"), u"\u0436a1");
    EXPECT_EQ(UpperCase(u"\u0436a1"), u"\u0416A1");
}

TEST(Text, FontNamesAreSimilar) {
    const Text same(40, u'x');
    EXPECT_TRUE(KwNamesSimilar(u"Arial", u"ARIAL Black"));
    EXPECT_TRUE(KwNamesSimilar(u"Simplx", u"simplex"));
    EXPECT_TRUE(KwNamesSimilar(same, same));
    EXPECT_FALSE(KwNamesSimilar(u"Arial", u"Times"));
    EXPECT_FALSE(KwNamesSimilar(u"ab", u"ab"));
    EXPECT_FALSE(KwNamesSimilar(u"abababababababababababababababxyz", u"cdcdcdcdcdcdcdcdcdcdcdcdcdcdcdxyz"))
        << "only 31 characters count";
}

TEST(Text, IsNeverCutInsideACharacter) {
    // The character before c takes two code units, at 2 and 3. A limit of 3 would split the pair,
    // so the cut falls back to 2.
    EXPECT_EQ(CutText(u"ab\U0001F600c", 3), u"ab");
    EXPECT_EQ(CutText(u"ab\U0001F600c", 4), u"ab\U0001F600");
    EXPECT_EQ(CutText(u"ab", 0), u"");
    char16_t out[4];
    EXPECT_TRUE(CopyText(out, u"abc"));
    // Of the four places one is for the zero, so only half of the pair would fit. What fits whole
    // is stored, and false tells that something is missing.
    EXPECT_FALSE(CopyText(out, u"ab\U0001F600"));
    EXPECT_EQ(Text(out), u"ab");
    EXPECT_FALSE(CopyText(out, 0, u"x"));
}

TEST(Text, WholeNumbersEndAtTheFirstOtherCharacterAndSaturate) {
    const struct {
        const char16_t* text;
        int32_t value;
    } cases[] = {
        {u"12", 12},
        {u" \t-5mm", -5},
        {u"+7", 7},
        {u"", 0},
        {u"x1", 0},
        {u"- 1", 0},
        {u"0x10", 0},
        {u"3.9", 3},
        {u"2147483647", INT_MAX},
        {u"2147483648", INT_MAX},
        {u"-2147483648", INT_MIN},
        {u"-99999999999999", INT_MIN},
    };
    for (const auto& c : cases) EXPECT_EQ(ParseInt(c.text), c.value) << ToUtf8(c.text);
    // This is 2^32 + 2, which would come out as 2 if it went through 32 bits.
    EXPECT_EQ(ParseInt64(u"4294967298"), 4294967298);
    EXPECT_EQ(ParseInt64(u"-99999999999999999999"), LLONG_MIN);

    uint64_t hex = 0;
    std::u16string_view rest = u" 1aFg";
    EXPECT_TRUE(TakeHex(rest, hex));
    EXPECT_EQ(hex, 0x1AFu);
    EXPECT_EQ(rest, u"g");
}

TEST(Text, RealsHaveAPointAndAreFinite) {
    // An e belongs to the number only if an exponent follows: 2elf leaves elf, 2e- leaves e-. A
    // number too small for a double is read as 0, while 1e999 below is refused.
    const struct {
        const char16_t* text;
        double value;
        const char16_t* rest;
    } cases[] = {
        {u" -1.5 mm", -1.5, u" mm"}, {u"+.25", .25, u""},  {u"3.", 3, u""},    {u"1e3", 1000, u""},
        {u"1e+3x", 1000, u"x"},      {u"2elf", 2, u"elf"}, {u"2e-", 2, u"e-"}, {u"1,5", 1, u",5"},
        {u"0x10", 0, u"x10"},        {u"1e-999", 0, u""},
    };
    for (const auto& c : cases) {
        double value = 7;
        std::u16string_view text = c.text;
        EXPECT_TRUE(TakeFloat(text, value)) << ToUtf8(c.text);
        EXPECT_EQ(value, c.value) << ToUtf8(c.text);
        EXPECT_EQ(text, c.rest) << ToUtf8(c.text);
    }
    // A failure changes neither the view nor the value. The last text is a full-width digit one,
    // which is not taken for a digit.
    for (std::u16string_view text : {u"", u"nan", u"-inf", u"infinity", u".", u"-", u"e5", u"1e999", u"\uFF11"}) {
        double value = 7;
        const std::u16string_view before = text;
        EXPECT_FALSE(TakeFloat(text, value)) << ToUtf8(text);
        EXPECT_EQ(text, before);
        EXPECT_EQ(value, 7);
    }
    Text longest(1000, u'0');
    longest.replace(500, 3, u"1.5");
    EXPECT_EQ(ParseFloat(longest), 1.5);
    // A comma becomes a point only if it is the only one, stands between two digits, and the text
    // has no point yet.
    EXPECT_EQ(WithDecimalPoint(u"-3,5 mm"), u"-3.5 mm");
    for (const char16_t* const text : {u"1,2,3", u"1.000,5", u",5", u"3,", u"3, 5", u""})
        EXPECT_EQ(WithDecimalPoint(text), text);
    EXPECT_TRUE(std::signbit(ParseFloat(u"-0")));
}

TEST(Text, ALineIsTakenApart) {
    std::u16string_view line = u"conv  1 0";
    Text name;
    int32_t index = 0, enabled = 7, more = 7;
    EXPECT_TRUE(TakeWord(line, name) && TakeInt(line, index) && TakeInt(line, enabled));
    EXPECT_EQ(name, u"conv");
    EXPECT_EQ(index, 1);
    EXPECT_EQ(enabled, 0);
    EXPECT_FALSE(TakeInt(line, more) || TakeWord(line, name));
}

TEST(Format, FillsInValuesAsPrintfDoes) {
    // %d takes an int64_t whole, -1 as an int stays within 32 bits under %u, a precision cancels
    // the 0 flag (%05.3d), and %.1s gives nothing rather than half a pair.
    const struct {
        Text made;
        const char16_t* expected;
    } cases[] = {
        {FormatText(u"%d of %d", 3, int64_t{1} << 40), u"3 of 1099511627776"},
        {FormatText(u"%lld|%u|%i", INT64_MIN, -1, -1), u"-9223372036854775808|4294967295|-1"},
        {FormatText(u"%02d:%5d|%-5d|%+d|% d", 7, -42, -42, 5, 5), u"07:  -42|-42  |+5| 5"},
        {FormatText(u"%04d|%.3d|%05.3d", -7, 7, 7), u"-007|007|  007"},
        {FormatText(u"%x %X %04x %#x", 255, 255, 0x1F, 16), u"ff FF 001f 0x10"},
        {FormatText(u"%.3f|%f|%8.2f|%-8.2f|%08.2f", 2.0005, 1.0, -1.5, -1.5, -1.5),
         u"2.001|1.000000|   -1.50|-1.50   |-0001.50"},
        {FormatText(u"%g %g %e %.*f", 0.1, 1e20, 12345.678, 2, 3.14159), u"0.1 1e+20 1.234568e+04 3.14"},
        {FormatText(u"%s\\%s", u"C:", Text(u"a\u00E9")), u"C:\\a\u00E9"},
        {FormatText(u"%5s|%-5s|%.2s|%.1s", u"ab", u"ab", u"abc", u"\U0001F600"), u"   ab|ab   |ab|"},
        {FormatText(u"%d%c%02d%c", 11, u'd', 0, u'\''), u"11d00'"},
        {FormatText(u"100%% %*d", 4, 1), u"100%    1"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.made, c.expected) << ToUtf8(c.made);
    EXPECT_EQ(FormatText(u"%.8f", -1e300).size(), 1 + 301 + 1 + 8u);
}

TEST(Format, FillsABuffer) {
    char16_t out[6];
    KwSprintf(out, u"%s-%d", u"abc", 123);
    EXPECT_EQ(Text(out), u"abc-1");
}

TEST(Format, AWrongFormatDoesNoHarm) {
    EXPECT_EQ(FormatText(u"%s %s %d", 5), u"5  ");
    EXPECT_EQ(FormatText(u"%d %f %c", u"text", u"text", 65.0), u"0 0.000000 A");
    // Unknown conversions stay as they are and use up no argument, so the 5 goes to %d.
    EXPECT_EQ(FormatText(u"%n 5% of %d%", 5), u"%n 5% of 5%");
    EXPECT_EQ(FormatText(u"%s", static_cast<const char16_t*>(nullptr)), u"");
    // Width stops at 1000 and precision at 100: one digit, the point and 100 decimals make 102.
    EXPECT_EQ(FormatText(u"%999999999999d", 1).size(), 1000u);
    EXPECT_EQ(FormatText(u"%.999999999999f", 1.0).size(), 102u);
}

TEST(Format, ATranslationNeedsTheSameConversions) {
    // Kind and order of the conversions must agree; flags, width, precision, an l and %% make no
    // difference.
    EXPECT_TRUE(HaveSameConversions(u"%d of %s, 100%%", u"%3d von %-s"));
    EXPECT_TRUE(HaveSameConversions(u"%.2f", u"%.3lf"));
    for (const char16_t* other : {u"%s", u"%d %d", u"", u"%", u"%*d", u"%n"})
        EXPECT_FALSE(HaveSameConversions(u"%d", other)) << ToUtf8(other);
}

TEST(Utf8Fields, KeepToTheirCapacity) {
    char bytes[8];
    EXPECT_EQ(KwWideToUtf8(u"ab", 3, bytes), 2u);
    EXPECT_EQ(KwWideToUtf8(u"\u4E00", 3, bytes), 0u);
    EXPECT_EQ(KwWideToUtf8(u"ab", 2, bytes), 0u);
    EXPECT_EQ(KwWideToUtf8(u"a\u00E9\u4E00\u4E00", 8, bytes), 6u);
    EXPECT_STREQ(bytes, "a\xC3\xA9\xE4\xB8\x80");
    // Each half of the pair becomes three bytes of its own, where standard UTF-8 has four for the
    // whole character. KwUtf8ToWide joins the halves again.
    EXPECT_EQ(KwWideToUtf8(u"\U0001F600", 8, bytes), 6u);

    char16_t text[4];
    EXPECT_EQ(KwUtf8ToWide(bytes, text, 4), 2u);
    EXPECT_EQ(Text(text), u"\U0001F600");
    // The stray bytes 0x80 and 0xC3 are skipped. The literal is in pieces because a hex escape
    // would swallow the letters a, b and c behind it.
    EXPECT_EQ(KwUtf8ToWide("\x80"
                           "a\xC3"
                           "b\xE4\xB8\x80"
                           "cd",
                           text, 4),
              3u);
    EXPECT_EQ(Text(text), u"ab\u4E00");
    EXPECT_EQ(KwUtf8ToWide("ab\xF0\x9F\x98\x80", text, 4), 2u);
}
