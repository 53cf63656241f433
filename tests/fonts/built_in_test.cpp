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
        for (const char16_t code : std::u16string_view(u"°±×ÄßñŁłőΩωЁЙяї\u2205"))
            EXPECT_TRUE(font->GetGlyph(code)) << int{code};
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
