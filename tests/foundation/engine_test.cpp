#include "tests/engine.h"

#include <gtest/gtest.h>

#include <fstream>

namespace fs = std::filesystem;
using Text = std::u16string;

TEST(EngineState, FilesAreNamedAfterTheBaseName) {
    TestEngine engine(TestEngine::WithConfig, false);
    EXPECT_EQ(KwEngine().settings_file, u"Morvelant.cfg");
    EXPECT_EQ(KwGetConfigPath(u"a.b"), (engine.folder / "Config/a.b").u16string());
    KwSetBaseName(Text(40, u'n'));
    EXPECT_EQ(KwEngine().base_name, Text(26, u'n'));
    EXPECT_EQ(KwEngine().plugin_file, u"nnnnnnnnnnnnnnnnnnnnnnnnnn.plc");
    EXPECT_EQ(KwEngine().version, u"1.0.0.0");
}

TEST(EngineState, OnlyAnExistingVisibleFolderIsTaken) {
    TestEngine engine(TestEngine::WithoutConfig, false);
    fs::create_directories(engine.folder / "Sub/Fonts");
    fs::create_directory(engine.folder / ".hidden");
    fs::create_directory(engine.folder / "locked");
    fs::permissions(engine.folder / "locked", fs::perms::owner_read | fs::perms::owner_exec);
    std::ofstream(engine.folder / "file") << "x";
    const Text root = engine.folder.u16string();

    const struct {
        const char* name;
        Text path;
        int32_t which;
        bool taken;
    } cases[] = {
        {"below the library, either separator", u".\\Sub\\Fonts", FolderFonts, true},
        {"slashes", u"./Sub/Fonts", FolderFonts, true},
        {"a path of its own", root + u"/Sub", FolderFonts, true},
        {"none of the four", u".\\Sub", 15, false},
        {"empty", u"", FolderFonts, false},
        {"missing", u".\\Other", FolderFonts, false},
        {"a file", u".\\file", FolderFonts, false},
        {"hidden", u".\\.hidden", FolderFonts, false},
        {"hidden, with a separator at the end", u"./.hidden/", FolderFonts, false},
        {"read-only templates", u".\\locked", FolderTemplates, true},
        {"read-only configuration", u".\\locked", FolderConfig, false},
    };
    for (const auto& c : cases) EXPECT_EQ(KwSetAppFolder(c.path, c.which), c.taken) << c.name;
    EXPECT_EQ(KwEngine().font_folder, root + u"/Sub");
    EXPECT_EQ(KwEngine().config_folder, u"");
}
