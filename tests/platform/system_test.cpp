/*
 * Checks the system services beneath the program: memory blocks, identifiers, the clock, loaded
 * libraries, paths and built-in resources. Handles are followed past their end, where they must
 * answer failure. Results are compared with known values, with a second answer from the same
 * service, or with what the system and the files on disk say.
 */
#include "morvelant_windows.h"
#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/module.h"
#include "platform/system/resources.h"
#include "platform/system/uuid.h"

#include <gtest/gtest.h>

#include <filesystem>

TEST(MemoryBlocks, AreCheckedHandles) {
    for (int flags : {GMEM_FIXED + 0, GMEM_MOVEABLE | GMEM_ZEROINIT}) {
        const HGLOBAL block = GlobalAlloc(flags, 100);
        auto* const bytes = static_cast<char*>(GlobalLock(block));
        ASSERT_TRUE(bytes);
        EXPECT_EQ(bytes[99], 0);
        EXPECT_EQ(GlobalLock(block), bytes);
        // Locks are counted. The answer tells whether the block is still locked, so the last
        // unlock gives false.
        EXPECT_TRUE(GlobalUnlock(block)) << "still locked once";
        EXPECT_FALSE(GlobalUnlock(block));
        EXPECT_EQ(GlobalSize(block), 100u);
        EXPECT_EQ(GlobalFree(block), nullptr);
        EXPECT_EQ(GlobalFree(block), block) << "a dead one";
        EXPECT_EQ(GlobalLock(block), nullptr);
        EXPECT_EQ(GlobalSize(block), 0u);
    }
    const HGLOBAL fixed = GlobalAlloc(GMEM_FIXED, 4);
    // For a fixed block the handle is itself the address.
    EXPECT_EQ(GlobalLock(fixed), fixed);
    GlobalFree(fixed);
    EXPECT_EQ(GlobalAlloc(GMEM_MOVEABLE, SIZE_MAX / 2), nullptr);
}

TEST(Uuid, HasOneTextForm) {
    const std::u16string text = u"33221100-5544-7766-8899-aabbccddeeff";
    const auto uuid = UuidFromText(u"33221100-5544-7766-8899-AABBCCDDEEFF");
    ASSERT_TRUE(uuid);
    // The first three groups are stored with their lowest byte first, so 33221100 becomes 00 11 22
    // 33; the last two groups keep their order.
    for (int i = 0; i < 16; ++i) EXPECT_EQ(uuid->bytes[i], i * 0x11) << "as it is stored in drawings";
    EXPECT_EQ(UuidToText(*uuid), text);
    for (const char16_t* wrong :
         {u"", u"{33221100-5544-7766-8899-aabbccddeeff}", u"33221100-5544-7766-8899-aabbccddeef",
          u"33221100-5544-7766-8899-aabbccddeefg", u"3322110055447766-8899-aabbccddeeff----"})
        EXPECT_FALSE(UuidFromText(wrong));
    const auto one = CreateUuid(), other = CreateUuid();
    EXPECT_TRUE(one && other && *one != *other);
    EXPECT_EQ(UuidFromText(UuidToText(*one)), one);
}

TEST(Clock, CanBeStopped) {
    SetTickCount(500);
    EXPECT_EQ(GetTickCount(), 500u);
    // An empty value lets the clock run again, which later tests in the process need.
    SetTickCount({});
    const uint64_t now = GetTickCount();
    EXPECT_NE(now, 500u);
    EXPECT_GE(GetTickCount(), now);
}

TEST(Modules, AreFoundByForeignNames) {
    // Every program of ours has the compression library loaded.
    const Module zlib(u"C:\\Program\\Z.dll");
    ASSERT_TRUE(zlib);
    EXPECT_TRUE(zlib.Find<int (*)()>("compress2"));
    // Names must match exactly; the decoration is not stripped.
    EXPECT_FALSE(zlib.Find<int (*)()>("_compress2@20"));
    EXPECT_FALSE(Module(u"NoSuchLibrary.dll"));
    EXPECT_FALSE(Module(u"libz.so.1")) << "a file is only looked for where it is said to be";
    EXPECT_FALSE(Module(u""));
    EXPECT_FALSE(Module(GetCurrentFolder()));
}

TEST(Modules, KnowWhereTheyLie) {
    EXPECT_EQ(GetProgramPath(), std::filesystem::read_symlink("/proc/self/exe").u16string());
    EXPECT_EQ(GetLibraryPath(), GetProgramPath()) << "the tests hold the engine themselves";
}

TEST(Resources, AreTheFilesAsTheyAre) {
    const std::string_view text = FindResource("TEXT", 1);
    const auto file = std::filesystem::path(TEST_DATA).parent_path().parent_path() / "resources/english.txt";
    EXPECT_TRUE(text == File(file.u16string(), File::Read).GetRest());
    EXPECT_GT(text.size(), 100u);
    // The text is followed by a zero outside its size, so it can also be read as a C string.
    EXPECT_EQ(*text.end(), 0);
    EXPECT_TRUE(FindResource("TEXT", 999999).empty());
    EXPECT_TRUE(FindResource("OTHER", 1).empty());
}
