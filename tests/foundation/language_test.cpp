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

TEST_F(Language, AFormatIsTranslatedOnlyWithTheSamePlaceholders) {
    const struct { const char* name; const char16_t* text; bool used; } cases[] = {
        {"same", u"%d von %d, 100%%", true},
        {"fewer", u"%d", false},
        {"other kind", u"%d %s", false},
        {"wider", u"%d %99999999d", false},
        {"written count", u"%d %d %n", false},
        {"cut off", u"%d %d %", false},
        {"blank flag", u"%d %d 100% s", false},
    };
    for (const auto& c : cases) {
        Translate(u"SELECTED", c.text);
        EXPECT_EQ(KwTranslateFormat(u"SELECTED"), Text(c.used ? c.text : u"%d found,  %d total")) << c.name;
    }
    EXPECT_EQ(KwTranslateFormat(u"NOKEY %s"), Text(u"NOKEY %s"));
}
