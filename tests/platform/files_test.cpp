/*
 * Exercises file reading, writing, listing, copying and deleting on Linux against a real folder.
 * Every test gets a fresh temporary folder from the fixture, builds its starting state there, and
 * then compares what the file functions report with what std::filesystem or a second read shows.
 * Writing is the common thread: new content counts only once Close succeeds, so the helper that
 * creates files checks Close. One test also lowers the rights of the running thread and has to
 * restore them before the folder is removed.
 */
#include "platform/system/files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/capability.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

/// An empty folder that is gone after the test.
class Files : public testing::Test {
protected:
    fs::path folder;

    void SetUp() override {
        std::string name = (fs::temp_directory_path() / "morvelant.XXXXXX").string();
        // mkdtemp replaces the X's in place, so it needs the writable string and not a temporary
        // path.
        folder = mkdtemp(name.data());
    }
    void TearDown() override { fs::remove_all(folder); }

    std::u16string At(const char* name) const { return (folder / name).u16string(); }
    std::string Read(const char* name) const { return File(At(name), File::Read).GetRest(); }
    // Creates missing parent folders too, as for "Sub.lin/x". A failed ASSERT_TRUE leaves only
    // this helper; the calling test goes on.
    void Make(const char* name, std::string_view content = "") const {
        fs::create_directories((folder / name).parent_path());
        File file(At(name), File::Write);
        file.Put(content);
        ASSERT_TRUE(file.Close()) << name;
    }
    // Counts direct entries only, but hidden ones and symbolic links as well, so a leftover
    // temporary file shows up.
    size_t Count() const { return std::distance(fs::directory_iterator(folder), fs::directory_iterator()); }
};

TEST_F(Files, AreFoundWithEitherSeparatorAndInAnyCase) {
    Make("Fonts/\u00C4rial.qmf", "one");
    Make("Fonts/Times.qmf", "two");
    // This has to become a second file beside Times.qmf. Were it written into that one, the
    // renamed file would later read "three" instead of "two".
    Make("Fonts/times.qmf", "three");
    // The lone byte E9 is not valid UTF-8 and cannot pass through At(), so the file gets this name
    // by a direct rename.
    fs::rename(folder / "Fonts/Times.qmf", folder / "Fonts/caf\xE9.qmf");
    EXPECT_EQ(File(At("fonts\\\u00E4RIAL.QMF"), File::Read).GetRest(), "one");
    EXPECT_EQ(File(At("FONTS/TIMES.qmf"), File::Read).GetRest(), "three");
    EXPECT_EQ(File(At("Fonts/caf\u00E9.qmf"), File::Read).GetRest(), "two") << "a name that is not UTF-8";
    EXPECT_TRUE(FileExists(At("fonts/times.qmf")));
    EXPECT_FALSE(FileExists(At("fonts")));
    EXPECT_FALSE(FileExists(At("fonts/none.qmf")));
    EXPECT_FALSE(FileExists(u""));

    Make("Plan.txt", "old");
    File file(At("plan.txt"), File::Write);
    EXPECT_TRUE(file.Put("new") && file.Close());
    EXPECT_EQ(Read("Plan.txt"), "old") << "writing must not take another file for the one named";
    // Case and separator are forgiven for the folder part even when writing: the file lands in the
    // existing Fonts.
    File inside(At("FONTS\\new.qmf"), File::Write);
    EXPECT_TRUE(inside.Close());
    EXPECT_TRUE(fs::exists(folder / "Fonts/new.qmf"));
}

TEST_F(Files, AreDescribedAndListed) {
    Make(".hidden.lin", "123");
    Make("b.LIN", "12345");
    Make("a.lin");
    Make("lin");
    Make("Sub.lin/x");
    fs::permissions(folder / "a.lin", fs::perms::owner_read);
    const auto hidden = GetFileInfo(At(".hidden.lin")), locked = GetFileInfo(At("a.lin"));
    ASSERT_TRUE(hidden && locked);
    EXPECT_TRUE(hidden->is_hidden && !hidden->is_read_only && !hidden->is_folder);
    EXPECT_TRUE(!locked->is_hidden && locked->is_read_only);
    EXPECT_NEAR(static_cast<double>(hidden->change_time), static_cast<double>(time(nullptr)), 60);
    EXPECT_TRUE(GetFileInfo(At("Sub.lin/"))->is_folder);

    const auto files = ListFiles(folder.u16string(), u"lin");
    // The three are .hidden.lin, a.lin and b.LIN. "lin" has no extension and Sub.lin is a folder.
    ASSERT_EQ(files.size(), 3u);
    EXPECT_EQ(files[1].name, u"a.lin");
    EXPECT_EQ(files[2].name, u"b.LIN");
    EXPECT_EQ(files[2].size, 5u);
    ASSERT_EQ(ListFolders(folder.u16string()).size(), 1u);
    EXPECT_TRUE(ListFiles(At("none")).empty());
}

TEST_F(Files, TextIsKeptWithCrLfAndAnyBytesSurvive) {
    // Contains CR LF, doubled CR and bare LF, to show that the conversion can be undone. The
    // length is given to the constructor as 9.
    std::string all("a\r\nb\r\r\n\n\r", 9);
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    File out(At("t"), File::WriteText);
    out.Put("one\n");
    // Long enough that a CR ends up as the last byte of what is read at once.
    std::string many;
    for (int i = 0; i < 40000; ++i) many += i % 7 ? "\r" : "\r\n";
    EXPECT_TRUE(out.Put(all) && out.Put(many) && out.Close());
    // Read() does not convert, so this sees the stored bytes. Each LF gains a CR even after an
    // existing one: "a\r\n" is stored as "a\r\r\n", and reading takes just one CR away again.
    EXPECT_EQ(Read("t").substr(0, 9), "one\r\na\r\r\n");

    File in(At("t"), File::ReadText);
    std::string line;
    EXPECT_TRUE(in.GetLine(line));
    EXPECT_EQ(line, "one\n");
    std::string back(all.size(), 0);
    // The size counts converted bytes, and reading continues right behind the line taken by
    // GetLine.
    EXPECT_TRUE(in.Get(back.data(), back.size()));
    EXPECT_EQ(back, all);
    EXPECT_EQ(in.GetRest(), many);

    Make("unix", "a\nb");
    File plain(At("unix"), File::ReadText);
    EXPECT_TRUE(plain.GetLine(line) && plain.GetLine(line));
    EXPECT_EQ(line, "b") << "the last line may lack its end";
    EXPECT_FALSE(plain.GetLine(line));
}

TEST_F(Files, AreReadAnywhere) {
    std::string bytes;
    // Running numbers make neighbouring stretches differ, so a read from a wrong offset is
    // noticed. They add up to 238890 bytes.
    for (int i = 0; i < 50000; ++i) bytes += std::to_string(i);
    Make("f", bytes);
    File file(At("f"), File::Read);
    EXPECT_EQ(file.GetSize(), bytes.size());
    // The order mixes jumps forward, a short step back from 200000 to 199990, and returns to the
    // start.
    for (size_t at : {0, 200000, 199990, 70000, 5, 0}) {
        char some[20];
        EXPECT_TRUE(file.Seek(at) && file.Get(some, sizeof some));
        EXPECT_EQ(std::string(some, sizeof some), bytes.substr(at, sizeof some)) << at;
    }
    std::string large(150000, 0);
    EXPECT_TRUE(file.Seek(3) && file.Get(large.data(), large.size()));
    EXPECT_EQ(large, bytes.substr(3, large.size()));
    // The large read ended at 150003, so this steps back two bytes.
    EXPECT_TRUE(file.Seek(150001) && file.Get(large.data(), 1));
    EXPECT_EQ(large[0], bytes[150001]);

    // The position is 150002, which leaves 88888 bytes for a request of 150000.
    EXPECT_FALSE(file.Get(large.data(), large.size())) << "too few left";
    EXPECT_TRUE(file.Failed());
    // A failure sticks: even a Seek to a valid position and Close report it from then on.
    EXPECT_FALSE(file.Get(large.data(), 1) || file.Seek(0) || file.Close());
}

TEST_F(Files, TheOldFileStaysUntilTheNewOneIsComplete) {
    Make("plan", "old");
    {
        File file(At("plan"), File::Write);
        EXPECT_TRUE(file.Put("half"));
        EXPECT_EQ(Read("plan"), "old");
    }
    EXPECT_EQ(Read("plan"), "old") << "never closed";
    EXPECT_EQ(Count(), 1u) << "nothing may be left behind";

    fs::permissions(folder / "plan", fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read);
    fs::create_symlink("plan", folder / "link");
    fs::create_symlink("later", folder / "dangling");
    // Writing through a link changes its target and keeps the link; for the dangling one the
    // target "later" is created.
    Make("link", "new");
    Make("dangling", "made");
    EXPECT_EQ(Read("plan"), "new");
    EXPECT_EQ(Read("later"), "made");
    EXPECT_TRUE(fs::is_symlink(folder / "link") && fs::is_symlink(folder / "dangling"));
    // The replacement takes over the mode of the old file, 0640.
    EXPECT_EQ(fs::status(folder / "plan").permissions(), static_cast<fs::perms>(0640));
    // These are plan, link, dangling and later.
    EXPECT_EQ(Count(), 4u);

    // Replacing a file needs rights on its folder only, so a read-only file has to be refused on
    // its own account.
    fs::permissions(folder / "plan", fs::perms::owner_read);
    EXPECT_FALSE(File(At("plan"), File::Write).IsOpen()) << "protected";
    EXPECT_FALSE(File(At("none/plan"), File::Write).IsOpen());
    EXPECT_FALSE(File(folder.u16string(), File::Write).IsOpen());
    EXPECT_FALSE(File(folder.u16string(), File::Read).IsOpen());
}

/// Administrators may write everywhere, unless they do without that for a while.
static void HeedPermissions(bool on) {
    __user_cap_header_struct self{_LINUX_CAPABILITY_VERSION_3, 0};
    // Version 3 of the interface fills two structures; CAP_DAC_OVERRIDE lies in the first.
    __user_cap_data_struct rights[2];
    ASSERT_EQ(syscall(SYS_capget, &self, rights), 0);
    constexpr uint32_t anywhere = 1 << CAP_DAC_OVERRIDE;
    // Only the effective set changes. The permitted set keeps the right so that it can be raised
    // again, and masking with it adds nothing for ordinary users.
    rights[0].effective = on ? rights[0].effective & ~anywhere : rights[0].effective | (rights[0].permitted & anywhere);
    ASSERT_EQ(syscall(SYS_capset, &self, rights), 0);
}

TEST_F(Files, AreWrittenOverWhereTheyCannotBeReplaced) {
    Make("plan", "old");
    fs::permissions(folder / "plan", static_cast<fs::perms>(0666));
    // Without write permission on the folder no file can be created or renamed in it, while plan
    // itself stays writable.
    fs::permissions(folder, static_cast<fs::perms>(0555));
    HeedPermissions(true);
    // Confirms that the folder really refuses new files; otherwise the rest would not test
    // overwriting in place.
    const bool made_another = File(At("other"), File::Write).IsOpen();
    {
        File file(At("plan"), File::Write);
        EXPECT_TRUE(file.Put("half"));
    }
    // The first writer was dropped without Close, so "half" must not have reached the old file.
    const std::string unfinished = Read("plan");
    File file(At("plan"), File::Write);
    const bool written = file.Put("new") && file.Close(true);
    // Rights and folder mode are restored before the results are judged, as TearDown must be able
    // to delete the content.
    HeedPermissions(false);
    fs::permissions(folder, static_cast<fs::perms>(0755));
    EXPECT_FALSE(made_another);
    EXPECT_EQ(unfinished, "old");
    EXPECT_TRUE(written);
    EXPECT_EQ(Read("plan"), "new");
}

TEST_F(Files, WhatKilledProgramsHaveLeftIsRemoved) {
    std::ofstream(folder / ".morvelant-1") << "left";
    std::ofstream(folder / ".morvelant-2") << "being written";
    const int handle = open((folder / ".morvelant-2").c_str(), O_RDWR);
    // flock binds the lock to this open handle and not to the process, so another open of the same
    // file conflicts with it even here. The lock marks the file as still in use.
    flock(handle, LOCK_EX);
    // Writing any file in the folder triggers the removal.
    Make("plan");
    EXPECT_FALSE(fs::exists(folder / ".morvelant-1"));
    EXPECT_TRUE(fs::exists(folder / ".morvelant-2"));
    close(handle);
}

TEST_F(Files, AFullDiskIsNoticed) {
    // Writes to /dev/full fail for lack of space. A small amount may wait in a buffer until Close,
    // a large one may fail earlier; Close must report both.
    for (size_t size : {10u, 100000u}) {
        File file(u"/dev/full", File::WriteText);
        ASSERT_TRUE(file.IsOpen());
        file.Put(std::string(size, 'x'));
        EXPECT_FALSE(file.Close()) << size;
        EXPECT_TRUE(file.Failed());
    }
}

TEST_F(Files, AreCopiedRenamedAndDeleted) {
    Make("a", std::string(200000, 'x'));
    fs::permissions(folder / "a", fs::perms::owner_read | fs::perms::owner_write);
    Make("b", "old");
    EXPECT_TRUE(CopyFile(At("a"), At("b")));
    EXPECT_EQ(Read("b"), Read("a"));
    EXPECT_EQ(fs::status(folder / "b").permissions(), static_cast<fs::perms>(0600)) << "still private";
    EXPECT_FALSE(CopyFile(At("a"), At("a")));
    EXPECT_FALSE(CopyFile(At("none"), At("b")));
    // Neither refused copy may have cut the target short.
    EXPECT_EQ(fs::file_size(folder / "b"), 200000u);
    Make("c", "c");
    EXPECT_TRUE(RenameFile(At("c"), At("b")));
    EXPECT_EQ(Read("b"), "c");
    // Deleting finds the file in any case, unlike writing.
    EXPECT_TRUE(DeleteFile(At("B")));
    EXPECT_FALSE(DeleteFile(At("b")) || DeleteFile(folder.u16string()));
    EXPECT_EQ(Count(), 1u);
}
