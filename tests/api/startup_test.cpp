#include "database/plugins.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"
#include "foundation/settings.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

static size_t CountFiles(const fs::path& folder) {
    return std::distance(fs::recursive_directory_iterator(folder), fs::recursive_directory_iterator());
}

TEST(Startup, OnlyTheFirstStartAndTheLastStopWork) {
    TestEngine engine(TestEngine::WithConfig, false);
    EXPECT_EQ(qmUninitialize(1), 0);
    EXPECT_EQ(qmInitialize(), 1);
    EXPECT_EQ(qmInitialize(), 0);
    EXPECT_EQ(qmUninitialize(1), 0);
    EXPECT_EQ(CountFiles(engine.folder / "Config"), 0u);
    EXPECT_EQ(qmUninitialize(1), 1);
    for (const char* file : {"Morvelant.cfg", "Morvelant.fmp", "Morvelant.plc"})
        EXPECT_TRUE(fs::exists(engine.folder / "Config" / file)) << file;
    EXPECT_EQ(qmUninitialize(1), 0);
}

TEST(Startup, WithoutSavingOrAFolderForItNothingIsWritten) {
    for (const auto kept : {TestEngine::WithConfig, TestEngine::WithoutConfig}) {
        TestEngine engine(kept);
        const size_t files = CountFiles(engine.folder);
        EXPECT_EQ(qmUninitialize(kept == TestEngine::WithoutConfig), 1);
        EXPECT_EQ(CountFiles(engine.folder), files);
    }
}

TEST(Startup, ASecondStartAddsNothingTwice) {
    TestEngine engine;
    for (int i = 0; i < 2; ++i) {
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
    KwEngine().hide_native_types = true;
    qmInitialize();
    EXPECT_TRUE(OpenFileTypes->empty());
    EXPECT_TRUE(SaveFileTypes->empty());
}
