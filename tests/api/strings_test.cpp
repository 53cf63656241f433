/*
 * Checks the table of texts kept under keys: reading and replacing them, walking through them,
 * adding keys of the host, and language files in both directions. LanguageFile builds the exact
 * bytes of a file, and the Strings fixture writes them to x.lng, has the engine load them, or
 * reads back what the engine saved there for comparison. The tables and the positions of the
 * enumeration are global, so what one call leaves behind is seen by the next one in the same test.
 */
#include "foundation/language.h"
#include "foundation/options.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

namespace {

namespace fs = std::filesystem;
using Text = std::u16string;

/// The bytes of a language file, built field by field.
struct LanguageFile {
    std::string bytes;

    // The header is filled with zeros up to 16 bytes, and the name of the language follows as a
    // text. The digits in the header come back as the id: QMLNG07 gives 7.
    explicit LanguageFile(const char* header = "QMLNG07", const Text& name = u"Deutsch") {
        bytes = header;
        bytes.resize(16, '\0');
        Put(name);
    }
    // Low byte first: 250 becomes the bytes FA 00.
    LanguageFile& Number(uint16_t value) {
        bytes += static_cast<char>(value);
        bytes += static_cast<char>(value >> 8);
        return *this;
    }
    // A text is its length in UTF-16 units and then the units, with no terminator: Ж, which is
    // U+0416, becomes 01 00 16 04.
    LanguageFile& Put(const Text& text) {
        Number(static_cast<uint16_t>(text.size()));
        for (char16_t unit : text) Number(unit);
        return *this;
    }
    // Stands where the length of the next key would. It can't be mistaken for one, as keys of more
    // than 40 units are refused.
    LanguageFile& End() { return Number(31333); }
};

class Strings : public testing::Test {
protected:
    TestEngine engine;
    // Built from the engine's folder, so it must stay declared after the engine.
    const Text path = (engine.folder / "x.lng").u16string();

    int32_t Load(const LanguageFile& file) const {
        // The stream is a temporary and closes at the end of this statement; the load below sees
        // the whole file.
        std::ofstream(engine.folder / "x.lng", std::ios::binary) << file.bytes;
        return qmStrFileLoad(path.c_str());
    }
    std::string Saved() const {
        std::ostringstream bytes;
        bytes << std::ifstream(engine.folder / "x.lng", std::ios::binary).rdbuf();
        return bytes.str();
    }
    static Text Get(const char16_t* key) { return qmStrGet(key); }
    // An empty key with *F goes to the first entry and *N to the next, until 0 tells the end. This
    // moves the global positions, so it can't be used in the middle of another walk.
    static size_t CountKeys() {
        size_t count = 0;
        for (int32_t more = qmStrSet(u"", u"*F"); more; more = qmStrSet(nullptr, u"*N")) ++count;
        return count;
    }
};

}  // namespace

TEST_F(Strings, ATextIsReplacedAndComesBack) {
    EXPECT_EQ(Get(u"COMMAND"), u"Command:");
    EXPECT_EQ(Get(u"LMI_ERASE"), u"Erase\tDel");
    EXPECT_EQ(Get(u"ECW_CANTOPEN"), u"Can't open ECW file\n%s");
    EXPECT_EQ(qmStrSet(u"COMMAND", u"X"), 1);
    EXPECT_EQ(Get(u"COMMAND"), u"X");
    // An empty text does not blank the entry but brings the built-in one back.
    EXPECT_EQ(qmStrSet(u"COMMAND", u""), 1);
    EXPECT_EQ(Get(u"COMMAND"), u"Command:");

    // Setting needs a key that exists and leaves error 6 otherwise; adding creates it.
    EXPECT_EQ(qmStrSet(u"NOKEY", u"X"), 0);
    EXPECT_EQ(qmGetErrorCode(), 6);
    EXPECT_EQ(Text(qmGetErrorStr()), u"String tag is not found");
    EXPECT_EQ(qmStrAdd(u"NOKEY", u"mine"), 1);
    EXPECT_EQ(Get(u"NOKEY"), u"mine");
    EXPECT_EQ(Get(nullptr), u"");
}

TEST_F(Strings, TheEnumerationVisitsEveryKeyAndSurvivesAReload) {
    const size_t count = CountKeys();
    EXPECT_EQ(count, KwBuiltInStrings().GetCount());
    EXPECT_EQ(count, KwCurrentStrings().GetCount());
    EXPECT_EQ(qmStrSet(u"", u"*X"), 0);

    // A walk is under way when the tables are rebuilt. The positions point at entries of the old
    // tables, so the reload has to clear them, and *N then ends the walk.
    qmStrSet(u"", u"*F");
    EXPECT_EQ(LangPositions.built_in->key, u"COMMAND");
    EXPECT_EQ(qmStrFileLoad(nullptr), 1);
    EXPECT_EQ(LangPositions.built_in, nullptr);
    EXPECT_EQ(LangPositions.current, nullptr);
    EXPECT_EQ(qmStrSet(u"", u"*N"), 0);
    EXPECT_EQ(CountKeys(), count);
}

TEST_F(Strings, TheHostAddsItsKeysWheneverTheEngineRebuildsItsOwn) {
    HostEvents.AddStr.callback = [] { qmStrAdd(u"HOST", u"Host's own"); };
    const size_t count = CountKeys();
    for (int i = 0; i < 2; ++i) {
        // An empty name rebuilds the built-in texts and calls the host again. Its key counts once
        // in both rounds, so the old one went with the old table.
        EXPECT_EQ(qmStrFileLoad(u""), 1);
        EXPECT_EQ(Get(u"HOST"), u"Host's own");
        EXPECT_EQ(CountKeys(), count + 1);
    }
}

TEST_F(Strings, AFileChangesKnownTextsOrReplacesThemAll) {
    const LanguageFile file = LanguageFile().Put(u"COMMAND").Put(u"Befehl:").Put(u"OTHER").Put(u"x").End();
    EXPECT_EQ(Load(file), 1);
    EXPECT_EQ(Get(u"COMMAND"), u"Befehl:");
    // OTHER is unknown and was not taken from the file; asking for a key without a text gives the
    // key itself.
    EXPECT_EQ(Get(u"OTHER"), u"OTHER");
    EXPECT_EQ(Get(u"GRID_ON"), u"<Grid on>");
    EXPECT_EQ(KwCurrentStrings().id, 7);
    EXPECT_EQ(KwCurrentStrings().GetName(), u"Deutsch");

    qmStrSet(u"", u"*F");
    // Now the file replaces the table: its two keys are all there is, and GRID_ON has lost its
    // text.
    Options->rebuild_language = true;
    EXPECT_EQ(Load(file), 1);
    EXPECT_EQ(LangPositions.built_in, nullptr);
    EXPECT_EQ(Get(u"OTHER"), u"x");
    EXPECT_EQ(Get(u"GRID_ON"), u"GRID_ON");
    EXPECT_EQ(KwCurrentStrings().GetCount(), 2u);
}

TEST_F(Strings, ADamagedFileIsRefused) {
    // A file takes effect while it is read. What stands before the damage stays, which read_before
    // tells; a bad header or name stops it before the first key. The lengths 41 and 251 are one
    // above what a key and a text may have.
    const struct {
        const char* name;
        LanguageFile file;
        bool read_before;
    } cases[] = {
        {"other signature", LanguageFile("QMLNX07").Put(u"COMMAND").Put(u"bad").End(), false},
        {"no room for the header",
         [] {
             LanguageFile f;
             f.bytes.resize(15);
             return f;
         }(),
         false},
        {"endless language name", LanguageFile("QMLNG01", Text(512, u'n')).Put(u"COMMAND").Put(u"bad").End(), false},
        {"no end", LanguageFile().Put(u"COMMAND").Put(u"read"), true},
        {"long key", LanguageFile().Put(u"COMMAND").Put(u"read").Put(Text(41, u'K')).Put(u"").End(), true},
        {"long text", LanguageFile().Put(u"COMMAND").Put(u"read").Put(u"GRID_ON").Put(Text(251, u't')).End(), true},
        {"cut inside a text", LanguageFile().Put(u"COMMAND").Put(u"read").Put(u"GRID_ON").Number(200), true},
    };
    for (const auto& c : cases) {
        // Takes back what the case before has left, so that a changed text must come from this
        // file.
        qmStrSet(u"COMMAND", u"");
        EXPECT_EQ(Load(c.file), 0) << c.name;
        EXPECT_EQ(Get(u"COMMAND"), c.read_before ? u"read" : u"Command:") << c.name;
        EXPECT_EQ(Get(u"GRID_ON"), u"<Grid on>") << c.name;
    }
    EXPECT_EQ(qmStrFileLoad((path + u".missing").c_str()), 0);
    EXPECT_EQ(qmStrFileLoad(engine.folder.u16string().c_str()), 0);
}

TEST_F(Strings, WhatIsSavedCanBeLoaded) {
    KwLangReset();
    qmStrAdd(u"A", u"first");
    qmStrAdd(u"B", u"second");
    qmStrAdd(Text(41, u'K').c_str(), u"longer than any key");
    qmStrSet(u"A", u"Ж");
    qmStrSet(u"B", Text(251, u'b').c_str());
    // Too long a name or text is cut, here from 40 to 31 and from 251 to 250 units, while the key
    // of 41 units does not get into the file at all.
    ASSERT_EQ(qmStrFileSave(path.c_str(), Text(40, u'n').c_str(), 0), 1);
    EXPECT_EQ(Saved(),
              LanguageFile("QMLNG01", Text(31, u'n')).Put(u"A").Put(u"Ж").Put(u"B").Put(Text(250, u'b')).End().bytes);
    EXPECT_EQ(qmStrFileLoad(path.c_str()), 1);

    ASSERT_EQ(qmStrFileSave(path.c_str(), u"N", 1), 1);
    EXPECT_EQ(Saved(), LanguageFile("QMLNG01", u"N").Put(u"A").Put(u"").Put(u"B").Put(u"").End().bytes);
    EXPECT_EQ(qmStrFileLoad(path.c_str()), 1);
    // With 1 as its last argument the save wrote keys with empty texts. Loading such a text
    // restores the one the key was added with, not the Ж set later.
    EXPECT_EQ(Get(u"A"), u"first");
}

TEST_F(Strings, ABareNameLiesInTheLanguagesFolder) {
    EXPECT_EQ(qmStrFileSave(u"German.lng", u"German", 0), 0) << "there is no such folder";
    fs::create_directory(engine.folder / "Languages");
    // Saving does not create the folder, so it is made first and then named relative to the
    // engine's.
    ASSERT_TRUE(KwSetAppFolder(u".\\Languages", FolderLanguages));
    EXPECT_EQ(qmStrFileSave(u"German.lng", u"German", 0), 1);
    EXPECT_TRUE(fs::exists(engine.folder / "Languages/German.lng"));
    EXPECT_EQ(qmStrFileLoad(u"German.lng"), 1);
    EXPECT_EQ(qmStrFileSave((engine.folder.u16string() + u"/none/x.lng").c_str(), u"German", 0), 0);
}
