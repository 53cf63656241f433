#include "fonts/registry.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

TEST(BuiltInFonts, HaveTheLettersOfDrawings) {
    TestEngine engine;
    for (const char16_t* name : {u"simplex", u"complex", u"monotxt"}) {
        QmFont* font = TxtFindFont(name);
        ASSERT_TRUE(font);
        EXPECT_EQ(font->name, name);
        EXPECT_EQ(font->units, 10000);
        EXPECT_EQ(font->glyph_count, font->loaded_glyphs);
        for (char16_t code = 33; code < 127; ++code) {
            const QmGlyph* glyph = font->GetGlyph(code);
            ASSERT_TRUE(glyph) << int{code};
            EXPECT_FALSE(glyph->points.empty()) << int{code};
            EXPECT_GT(glyph->advance, glyph->width) << int{code};
        }
        // Latin, Greek and Cyrillic as Europe writes them, and what stands between words and behind numbers.
        static constexpr char16_t ranges[][2] = {{0xA1, 0x17F},    {0x386, 0x38A},   {0x38C, 0x38C},  {0x38E, 0x3A1},
                                                 {0x3A3, 0x3CE},   {0x400, 0x45F},   {0x490, 0x491},  {0x2010, 0x2026},
                                                 {0x20AC, 0x20AC}, {0x2116, 0x2116}, {0x2205, 0x2205}};
        for (const auto& [first, last] : ranges)
            for (char16_t code = first; code <= last; ++code) {
                const QmGlyph* glyph = font->GetGlyph(code);
                ASSERT_TRUE(glyph) << std::hex << int{code};
                EXPECT_FALSE(glyph->points.empty()) << std::hex << int{code};
            }
        EXPECT_TRUE(font->GetGlyph(u' ')->points.empty());
        EXPECT_GT(font->GetGlyph(u' ')->advance, 0);
        EXPECT_FALSE(font->GetGlyph(1));
    }
    const QmGlyph* letter = TxtFindFont(u"simplex")->GetGlyph(u'A');
    EXPECT_EQ(letter->strokes, (std::vector<uint32_t>{3, 2}));
    EXPECT_EQ(letter->width, 0.761);
    EXPECT_EQ(letter->advance, 1.048);
    char16_t code = 0;
    EXPECT_TRUE(TxtFindFont(u"complex")->FindGlyphByName(u"EMPTY SET", &code));
    EXPECT_EQ(code, 0x2205);
}
