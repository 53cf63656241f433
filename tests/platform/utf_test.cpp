/*
 * Checks the conversion between UTF-8 bytes and UTF-16 text, and the mapping of single characters
 * to their other case. Bytes that are not valid UTF-8 are expected to be read as Windows-1252,
 * while broken UTF-16 gets replacement characters. The conversion tables print the name of a case
 * when it fails.
 */
#include "platform/system/utf.h"

#include <gtest/gtest.h>

TEST(Utf, BytesAndTextMatch) {
    const struct {
        const char* name;
        std::string bytes;
        std::u16string text;
    } cases[] = {
        {"empty", "", u""},
        {"one to four bytes", "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", u"a\u00E9\u20AC\U0001F600"},
        {"a zero in the middle", std::string("a\0b", 3), std::u16string(u"a\0b", 3)},
        {"last character of each length", "\x7F\xDF\xBF\xEF\xBF\xBF\xF4\x8F\xBF\xBF", u"\u007F\u07FF\uFFFF\U0010FFFF"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ToUtf16(c.bytes), c.text) << c.name;
        EXPECT_EQ(ToUtf8(c.text), c.bytes) << c.name;
    }
}

// One bad byte changes the reading of the whole text: in C3 A9 20 E9 the first two bytes would be
// a valid letter, but the lone E9 makes them two characters.
TEST(Utf, WhatIsNotUtf8IsReadAsWindows1252) {
    const struct {
        const char* name;
        std::string bytes;
        std::u16string text;
    } cases[] = {
        {"an accented letter", "caf\xE9", u"caf\u00E9"},
        {"the euro and a quote", "\x80\x93", u"\u20AC\u201C"},
        {"the whole text, not single bytes", "\xC3\xA9 \xE9", u"\u00C3\u00A9 \u00E9"},
        {"cut inside a character", "a\xE2\x82", u"a\u00E2\u201A"},
        {"a slash in two bytes", "\xC0\xAF", u"\u00C0\u00AF"},
        {"a surrogate", "\xED\xA0\x80", u"\u00ED\u00A0\u20AC"},
        {"beyond Unicode", "\xF4\x90\x80\x80", u"\u00F4\u0090\u20AC\u20AC"},
    };
    for (const auto& c : cases) {
        EXPECT_FALSE(IsUtf8(c.bytes)) << c.name;
        EXPECT_EQ(ToUtf16(c.bytes), c.text) << c.name;
    }
}

TEST(Utf, HalfASurrogatePairIsReplaced) {
    const char16_t halves[] = {u'a', 0xD83D, u'b', 0xDE00, 0xD83D};
    // DE00 followed by D83D is a pair in the wrong order, so each half gets its own EF BF BD. The
    // literal is split because the b would be read as another hex digit.
    EXPECT_EQ(ToUtf8({halves, 5}),
              "a\xEF\xBF\xBD"
              "b\xEF\xBF\xBD\xEF\xBF\xBD");
}

TEST(Utf, LettersHaveTwoCases) {
    // Both strings are matched by index, so a new letter needs its partner at the same place.
    const std::u16string capitals =
        u"AZ\u00C0\u00D6\u00DE\u0102\u0139\u0160\u0178\u017D\u1EA0\u0386\u038C\u038F\u03A9\u0401\u042F\u04D8";
    const std::u16string small =
        u"az\u00E0\u00F6\u00FE\u0103\u013A\u0161\u00FF\u017E\u1EA1\u03AC\u03CC\u03CE\u03C9\u0451\u044F\u04D9";
    for (size_t i = 0; i < capitals.size(); ++i) {
        EXPECT_EQ(ToLower(capitals[i]), small[i]) << i;
        EXPECT_EQ(ToUpper(small[i]), capitals[i]) << i;
        EXPECT_EQ(ToLower(small[i]), small[i]) << i;
    }
    // The signs D7 and F7 lie 32 apart amid letters that do pair up that way, yet they must stay
    // as they are.
    for (char16_t none : std::u16string(u"@[0\u00D7\u00F7\u00DF\u0130\u0131\u4E00\uFFFF")) {
        EXPECT_EQ(ToLower(none), none);
        EXPECT_EQ(ToUpper(none), none);
    }
    EXPECT_EQ(FoldCase(u'\u03C2'), FoldCase(u'\u03A3'));
}
