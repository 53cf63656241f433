#include "fonts/registry.h"
#include "fonts/code_page.h"
#include "fonts/fontmap.h"
#include "platform/system/resources.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

static void Write(const std::filesystem::path& file, std::string_view bytes) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
}

/// A built-in font under another name.
static std::string MakeFont(const std::string& name) {
    std::string font(FindResource("BINARY", 109));
    return font.replace(8, 48, name + std::string(48 - name.size(), '\0'));
}

TEST(FontRegistry, FindsFontsByNameAndFile) {
    TestEngine engine(TestEngine::WithoutConfig, false);
    const std::filesystem::path folder = engine.folder / "Fonts";
    Write(folder / "Quorum.QMF", MakeFont("Gothic77"));
    Write(folder / "broken.qmf", std::string(200, 'x'));
    ASSERT_TRUE(KwSetAppFolder(u"./Fonts", FolderFonts));
    qmInitialize();
    EXPECT_EQ(TxtFindFont(u"SIMPLEX")->name, u"simplex");
    EXPECT_EQ(TxtFindFont(u"Simplx")->name, u"simplex");
    EXPECT_EQ(TxtFindFont(u"@@")->name, u"simplex") << "the first one stands in";
    QmFont* font = TxtFindFont(u"gothic77");
    EXPECT_EQ(font->name, u"Gothic77");
    EXPECT_EQ(font->loaded_glyphs, 0u);
    EXPECT_TRUE(font->GetGlyph(u'A'));
    EXPECT_EQ(font->loaded_glyphs, 1u);
    for (const char16_t* file : {u"quorum.shx", u"QUORUM.qmf", u"quorum.pat"}) EXPECT_EQ(TxtFindFont(file), font);
    EXPECT_EQ(TxtFindFont(u"broken.shx"), TxtFindFont(u"simplex"));
    EXPECT_EQ(TxtFindFont(u"nowhere.shx"), TxtFindFont(u"simplex"));
    QmFont* system = TxtFindFont(u"dejavu sans");
    EXPECT_TRUE(system->is_truetype);
    EXPECT_EQ(TxtFindFont(u"DejaVu Sans"), system);
    EXPECT_TRUE(system->GetGlyph(u' ')->strokes.empty());
    EXPECT_GT(system->GetGlyph(u' ')->advance, 0);
    for (const char16_t* name : {u"Arial", u"Times New Roman", u"Courier New", u"Helvetica"}) {
        QmFont* usual = TxtFindFont(name);
        EXPECT_EQ(usual->name, name);
        EXPECT_TRUE(usual->is_truetype);
    }
    EXPECT_EQ(TxtFindFont(u"Arial")->GetGlyph(u'W')->advance, TxtFindFont(u"Liberation Sans")->GetGlyph(u'W')->advance);
}

TEST(FontRegistry, ADamagedFontInMemoryIsNotReadBeyondItsEnd) {
    TestEngine engine;
    std::string font = MakeFont("Damaged");
    const uint32_t count = static_cast<uint8_t>(font[56]) + 256u * static_cast<uint8_t>(font[57]);
    // The last letter is said to stand two gigabytes away.
    font.replace(100 + 6 * count - 4, 4, std::string("\0\0\0\x7F", 4));
    auto* added = static_cast<QmFont*>(qmAddFontBin(font.data(), u"Damaged"));
    ASSERT_TRUE(added);
    EXPECT_EQ(added->loaded_glyphs, count - 1);
    EXPECT_TRUE(added->GetGlyph(u'A'));
    EXPECT_FALSE(added->GetGlyph(u'\u2205'));
}

TEST(FontRegistry, AFileThatIsNoFontChangesNothing) {
    TestEngine engine;
    const std::filesystem::path good = engine.folder / "good.qmf", bad = engine.folder / "bad.qmf";
    const std::string font = MakeFont("Reread");
    Write(good, font);
    void* const added = qmAddFontFile(good.u16string().c_str(), u"Reread");
    ASSERT_TRUE(added);
    const QmGlyph* letter = TxtFindFont(u"Reread")->GetGlyph(u'A');
    std::string no_units = font;
    no_units[58] = no_units[59] = 0;
    for (const std::string& damaged : {std::string(), font.substr(0, 99), font.substr(0, 500), no_units}) {
        Write(bad, damaged);
        EXPECT_FALSE(qmAddFontFile(bad.u16string().c_str(), u"Reread"));
        EXPECT_FALSE(qmAddFontFile(bad.u16string().c_str(), u"NeverThere"));
    }
    EXPECT_EQ(TxtFindFont(u"Reread")->GetGlyph(u'A'), letter);
    EXPECT_NE(TxtFindFont(u"NeverThere")->name, u"NeverThere");
    // A host may bring the same font along for every drawing.
    EXPECT_EQ(qmAddFontFile(good.u16string().c_str(), u"reread"), added);
    EXPECT_EQ(TxtFindFont(u"Reread")->GetGlyph(u'A'), letter);
    EXPECT_EQ(qmAddFontBin(font.data(), u"Twice"), qmAddFontBin(font.data(), u"Twice"));
    EXPECT_EQ(qmAddFontFile(good.u16string().c_str(), nullptr), added) << "by its own name";
    // Linetypes keep letters: they stay when another font takes the place of theirs.
    std::string other = font;
    other[58] ^= 1;
    Write(good, other);
    EXPECT_EQ(qmAddFontFile(good.u16string().c_str(), u"reread"), added);
    EXPECT_NE(TxtFindFont(u"Reread")->GetGlyph(u'A'), letter);
    EXPECT_EQ(letter->width, 0.761);
    EXPECT_FALSE(qmAddFontRes(nullptr, 4711, u"x"));
}

TEST(FontMap, KeepsItsPairs) {
    TestEngine engine;
    const std::filesystem::path file = engine.folder / "map.fmp";
    Write(file, "romans;simplex\r\n\r\nno pair\r\n;x\r\ntxt;mono;txt");
    ASSERT_TRUE(TxtReadFontMap(file.u16string()));
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(RepFontList->size(), 2u);
        EXPECT_EQ((*RepFontList)[0].replacement, u"simplex");
        EXPECT_EQ((*RepFontList)[1].name, u"txt");
        EXPECT_EQ((*RepFontList)[1].replacement, u"monotxt");
        EXPECT_TRUE(TxtWriteFontMap());
        EXPECT_TRUE(TxtReadFontMap(file.u16string()));
    }
    RepFontList->clear();
}

TEST(CodePages, TurnBytesIntoCharacters) {
    const struct {
        int page;
        std::string_view bytes;
        std::u16string_view text;
    } cases[] = {
        {0, "\xC3\xA4", u"ä"},
        {1, "a\xB9", u"aą"},
        {2, "\xC6", u"Ж"},
        {4, "\xE1", u"α"},
        {7, "\x8A", std::u16string_view(u"\0", 1)},
        {10, "t1", u"\u05D01"},
        {12, "abc", u""},
        {13, "\x82\xA0z", u"\u3042z"},
        {16, "\xA4\x40", u"\u4E00"},
        {13, "a\x82", u"a"},
        {14,
         "\x81\x20"
         "b",
         u""},
        {99, "a", u""},
    };
    for (const auto& [page, bytes, text] : cases) EXPECT_EQ(KwMultiByteToWide(bytes, page, 10), text) << page;
    EXPECT_EQ(KwMultiByteToWide("\x82\xA0\x82\xA0", 13, 1), u"\u3042");
}
