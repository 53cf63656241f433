/*
 * Starts and stops the engine and checks what a start builds in memory and what a stop leaves on
 * disk. The tests own a TestEngine, whose arguments decide whether a Config folder stands beside
 * the library and whether the engine is already running when the test begins. Settings travel from
 * the global Settings through a stop that saves into a .cfg file, and come back with the next
 * start, so the order of change, stop, wipe and start matters. Where that file lies depends on the
 * Config folder, on the environment and on a folder that the host may name.
 */
#include "database/plugins.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"
#include "foundation/settings.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

namespace fs = std::filesystem;

// Goes through all depths and counts folders as well as files. The folder has to exist, since the
// iterator throws otherwise.
static size_t CountFiles(const fs::path& folder) {
    return std::distance(fs::recursive_directory_iterator(folder), fs::recursive_directory_iterator());
}

TEST(Startup, OnlyTheFirstStartAndTheLastStopWork) {
    TestEngine engine(TestEngine::WithConfig, false);
    EXPECT_EQ(qmUninitialize(1), 0);
    EXPECT_EQ(qmInitialize(), 1);
    EXPECT_EQ(qmInitialize(), 0);
    // Starts are counted: after two of them the first stop returns 0 and writes nothing, and the
    // second returns 1 and saves.
    EXPECT_EQ(qmUninitialize(1), 0);
    EXPECT_EQ(CountFiles(engine.folder / "Config"), 0u);
    EXPECT_EQ(qmUninitialize(1), 1);
    for (const char* file : {"Morvelant.cfg", "Morvelant.fmp", "Morvelant.plc"})
        EXPECT_TRUE(fs::exists(engine.folder / "Config" / file)) << file;
    EXPECT_EQ(qmUninitialize(1), 0);
}

TEST(Startup, WithoutSavingNothingIsWritten) {
    for (const auto kept : {TestEngine::WithConfig, TestEngine::WithoutConfig}) {
        TestEngine engine(kept);
        const size_t files = CountFiles(engine.folder);
        EXPECT_EQ(qmUninitialize(0), 1);
        EXPECT_EQ(CountFiles(engine.folder), files);
    }
}

TEST(Startup, WithoutAFolderBesideTheLibrarySettingsAreTheUsersOwn) {
    TestEngine engine;
    const fs::path folder = engine.user_folder / "morvelant";
    Settings->command_font_size = 20;
    EXPECT_EQ(qmUninitialize(1), 1);
    EXPECT_TRUE(fs::exists(folder / "Morvelant.cfg"));
    EXPECT_EQ(fs::status(folder).permissions(), fs::perms::owner_all);
    *Settings = {};
    // The settings in memory have just been wiped, so a 20 after this start can come from the
    // saved file alone.
    qmInitialize();
    EXPECT_EQ(Settings->command_font_size, 20);

    // Without a word from the system, they are at home; without that, or where nobody may write, nowhere.
    const std::string home = getenv("HOME") ? getenv("HOME") : "";
    unsetenv("XDG_CONFIG_HOME");
    setenv("HOME", engine.folder.c_str(), true);
    EXPECT_EQ(KwGetConfigPath(u"a"), (engine.folder / ".config/morvelant/a").u16string());
    unsetenv("HOME");
    EXPECT_EQ(KwGetConfigPath(u"a"), u"");
    // No folder can be made under /proc, so saving fails and the stop reports 0. HOME belongs to
    // the whole process and is put back afterwards.
    setenv("XDG_CONFIG_HOME", "/proc/none", true);
    EXPECT_EQ(qmUninitialize(1), 0);
    setenv("HOME", home.c_str(), true);
}

TEST(Startup, AHostCanNameTheFolderForSettingsWhenItHasStarted) {
    TestEngine engine;
    const fs::path own = engine.folder / "own";
    fs::create_directory(own);
    ASSERT_EQ(qmPropPutStr(nullptr, 17, own.u16string().c_str()), 1);
    EXPECT_EQ(qmUninitialize(1), 1);
    EXPECT_TRUE(fs::exists(own / "Morvelant.cfg"));
    EXPECT_FALSE(fs::exists(engine.user_folder));
}

TEST(Startup, LinetypesComeWithTheLibrary) {
    TestEngine engine(TestEngine::WithConfig, false);
    const fs::path own = engine.folder / "linetypes.lin", other = engine.folder / "acadiso.lin";
    const fs::path settings = engine.folder / "Config/Morvelant.cfg";
    // Writes a settings file with the given path, then attaches and reads it, in that order. The
    // stream is a temporary, closed before the engine reads the file.
    const auto find = [&](const std::string& kept) {
        std::ofstream(settings) << "LINETYPES=" << kept << "\n";
        KwOnProcessAttach(engine.folder.u16string());
        KwReadSettingsFile(settings.u16string());
        return fs::path(KwEngine().linetype_file);
    };
    EXPECT_EQ(find(""), "");
    EXPECT_EQ(find("/gone/some.lin"), "/gone/some.lin");
    std::ofstream{own} << "\n";
    EXPECT_EQ(find(""), own) << "as the settings of everybody are who had none";
    EXPECT_EQ(find("/gone/linetypes.lin"), own) << "the library was somewhere else then";
    std::ofstream{other} << "\n";
    EXPECT_EQ(find(""), other);
    EXPECT_EQ(find(own.string()), own);
}

TEST(Startup, ASecondStartAddsNothingTwice) {
    TestEngine engine;
    for (int i = 0; i < 2; ++i) {
        // Both rounds must see the same counts. A start that appended to a table still filled
        // would show 18 hot keys in the second round.
        EXPECT_EQ(HotKeys.count, 9);
        EXPECT_EQ(CommandAliasList->GetCount(), 27u);
        EXPECT_EQ(KwBuiltInStrings().GetCount(), 1799u);
        EXPECT_EQ(OpenFileTypes->size(), 1u);
        EXPECT_EQ(SaveFileTypes->size(), 2u);
        qmUninitialize(0);
        qmInitialize();
    }
}

TEST(Startup, SettingsComeBackUnderTheNameTheyWereSavedBy) {
    TestEngine engine(TestEngine::WithConfig);
    KwSetBaseName(u"Plans");
    Settings->command_font_size = 20;
    qmUninitialize(1);
    EXPECT_TRUE(fs::exists(engine.folder / "Config/Plans.cfg"));
    *Settings = {};
    qmInitialize();
    EXPECT_EQ(Settings->command_font_size, 20);
}

TEST(Startup, NativeFileTypesCanBeHidden) {
    TestEngine engine(TestEngine::WithoutConfig, false);
    // Has to be set before the start, which fills both lists; hence an engine that is not running
    // yet.
    KwEngine().hide_native_types = true;
    qmInitialize();
    EXPECT_TRUE(OpenFileTypes->empty());
    EXPECT_TRUE(SaveFileTypes->empty());
}
