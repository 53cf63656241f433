#include "foundation/language.h"

#include <gtest/gtest.h>

namespace {

using Text = std::u16string;

class Language : public testing::Test {
protected:
    void SetUp() override {
        KwLangReset();
        KwLangAdd(u"COMMAND", u"Command:");
        KwLangAdd(u"SELECTED", u"%d found,  %d total");
        KwLangAdd(u"FLAT", u"plain");
    }
    void TearDown() override { KwLangReset(); }
    static void Translate(const char16_t* key, const char16_t* text) { KwCurrentStrings().Find(key)->text = text; }
};

}  // namespace

TEST_F(Language, AnEmptyTranslationShowsEnglishAndAnUnknownKeyItself) {
    EXPECT_EQ(KwTranslate(u"COMMAND"), Text(u"Command:"));
    Translate(u"COMMAND", u"Befehl:");
    EXPECT_EQ(KwTranslate(u"COMMAND"), Text(u"Befehl:"));
    Translate(u"COMMAND", u"");
    EXPECT_EQ(KwTranslate(u"COMMAND"), Text(u"Command:"));
    EXPECT_EQ(KwTranslate(u"command"), Text(u"command"));
    KwLangAdd(u"COMMAND", u"second");
    EXPECT_EQ(KwTranslate(u"COMMAND"), Text(u"Command:"));
}

TEST_F(Language, AFormatIsTranslatedOnlyWhenItTakesTheSameValues) {
    const struct {
        const char* name;
        const char16_t *translation, *shown;
    } cases[] = {
        {"same", u"%d von %d, 100%%", u"2 von 5, 100%"},
        {"fewer", u"%d", u"2 found,  5 total"},
        {"other kind", u"%s %d", u"2 found,  5 total"},
        {"one more", u"%d %d %s%s%s", u"2 found,  5 total"},
    };
    for (const auto& c : cases) {
        Translate(u"SELECTED", c.translation);
        EXPECT_EQ(KwTranslateFormat(u"SELECTED", 2, 5), c.shown) << c.name;
    }
    EXPECT_EQ(KwTranslateFormat(u"NOKEY"), u"NOKEY");
}
