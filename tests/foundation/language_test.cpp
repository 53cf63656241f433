/*
 * Exercises the lookup of texts shown to the user: keys with an English text and a translation,
 * formats filled in from them, and the program's own texts behind GetOwnText. The fixture resets
 * the shared string table around a test and adds three keys to it. The last test also reads the
 * source tree to see that the keys used there have a text.
 */
#include "foundation/language.h"
#include "database/kinds.h"
#include "platform/dialogs/dialog.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string_view>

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
    // The key must have been added before, since the result of Find is used without a check.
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
    // Adding a known key again changes nothing; the first English text stays.
    KwLangAdd(u"COMMAND", u"second");
    EXPECT_EQ(KwTranslate(u"COMMAND"), Text(u"Command:"));
}

TEST_F(Language, AFormatIsTranslatedOnlyWhenItTakesTheSameValues) {
    // A translation must take the same kinds of values in the same order, and %% takes none. With
    // "%d %d %s%s%s" the format would ask for three texts that the caller never passed, so the
    // English one is used.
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

TEST_F(Language, TextsOfOurOwnAreTranslatedToo) {
    EXPECT_EQ(GetOwnText(u"DG_FOLDER"), Text(u"Folder"));
    EXPECT_EQ(GetOwnText(u"DG_OK"), Text(u"OK")) << "before the engine has started";
    EXPECT_EQ(qmStrSet(u"DG_FOLDER", u"Ordner"), 1);
    EXPECT_EQ(GetOwnText(u"DG_FOLDER"), Text(u"Ordner"));
    EXPECT_EQ(qmStrSet(u"DG_FOLDER", u""), 1);
    EXPECT_EQ(GetOwnText(u"DG_FOLDER"), Text(u"Folder"));
    EXPECT_EQ(qmStrSet(u"DG_NOWHERE", u"x"), 0);

    KwLoadDefaultStrings();
    EXPECT_EQ(KwTranslate(u"FACE_POINT_4"), Text(u"Fourth point:")) << "as tables of prompts ask for it";
    // A lookup that fails returns the key itself, so a result equal to the key means a missing
    // text.
    for (const QmEntKind& kind : DbGetKinds()) EXPECT_NE(GetOwnText(kind.key), Text(kind.key));
    // Also those that hardly anybody ever sees.
    size_t count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(TEST_DATA "/../../src")) {
        if (!file.is_regular_file()) continue;
        std::ifstream stream(file.path());
        const std::string code{std::istreambuf_iterator<char>(stream), {}};
        for (const std::string_view call : {"GetOwnText(u\"", "KwFileType(u\""}) {
            // The position moves past the opening quote, and the key runs from there to the
            // closing one.
            for (size_t at = 0; (at = code.find(call, at)) != code.npos; ++count) {
                at += call.size();
                const std::string name = code.substr(at, code.find('"', at) - at);
                const Text key(name.begin(), name.end());
                EXPECT_NE(GetOwnText(key.c_str()), key) << name << " is not in resources/own.txt";
            }
        }
    }
    // Without this the test would also pass if the scan found no calls, for instance in a wrong
    // folder.
    EXPECT_GT(count, 20u);
}
