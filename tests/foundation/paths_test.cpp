/*
 * Checks how paths are split, how filter texts are prepared, where files are looked for, how
 * backups are named, and that unpacking refuses bad input. The file tests work in a fresh
 * temporary folder, which the fixture removes afterwards. The search test changes the current
 * folder and PATH, state of the whole process that has to be put back for later tests.
 */
#include "foundation/paths.h"

#include "foundation/compress.h"
#include "platform/system/files.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;
using Text = std::u16string;

TEST(Paths, AreTakenApart) {
    // Both slashes separate folders, a dot in a folder name starts no extension, and extensions
    // come back in lower case. A long extension such as abcdefg stays part of the bare name if the
    // path has no folder, but is taken off if it has one.
    const struct {
        const char16_t *path, *extension, *folder, *name, *bare_name;
    } cases[] = {
        {u"C:\\a\\b.txt", u"txt", u"C:\\a", u"b.txt", u"b"},
        {u"/home/a.b/plan", u"", u"/home/a.b", u"plan", u"plan"},
        {u"/home\\x/Plan.QMD", u"qmd", u"/home\\x", u"Plan.QMD", u"Plan"},
        {u"/plan.qmd", u"qmd", u"/", u"plan.qmd", u"plan"},
        {u"C:\\a\\x.abcdefg", u"abcdefg", u"C:\\a", u"x.abcdefg", u"x"},
        {u"x.abcdefg", u"abcdefg", u"", u"x.abcdefg", u"x.abcdefg"},
        {u"x.abcd", u"abcd", u"", u"x.abcd", u"x"},
        {u"a.b", u"b", u"", u"a.b", u"a"},
        {u"ab", u"", u"", u"ab", u"ab"},
        {u"a.", u"", u"", u"a.", u"a"},
        {u"", u"", u"", u"", u""},
    };
    for (const auto& c : cases) {
        const fs::path path = c.path;
        EXPECT_EQ(KwGetFileExt(c.path), c.extension) << path;
        EXPECT_EQ(KwGetFileFolder(c.path, false), c.folder) << path;
        // With true the folder keeps its last separator, so folder and name put together give the
        // path again.
        EXPECT_EQ(KwGetFileFolder(c.path, true) + c.name, c.path) << path;
        EXPECT_EQ(KwGetFileName(c.path, true), c.name) << path;
        EXPECT_EQ(KwGetFileName(c.path, false), c.bare_name) << path;
    }
}

TEST(Paths, FiltersAreSplit) {
    // The length is 7 + 1 + 5 + 2 = 15 and has to be given, because a string made from the literal
    // alone would end at the first zero.
    const Text expected(u"Drawing\0*.qmd\0\0", 15);
    EXPECT_EQ(KwPrepareFilter(u"Drawing|*.qmd|"), expected);
    EXPECT_EQ(KwPrepareFilter(u"Drawing|*.qmd"), expected);
    EXPECT_EQ(KwPrepareFilter(Text(3000, u'x')).size(), 2042u);
}

class FoundFiles : public testing::Test {
protected:
    fs::path folder, before = fs::current_path();

    void SetUp() override {
        std::string name = (fs::temp_directory_path() / "morvelant.XXXXXX").string();
        // Writes the made-up letters over the X signs in name itself, which therefore has to be a
        // changeable string.
        folder = mkdtemp(name.data());
    }
    void TearDown() override {
        // Leaves the folder before it is removed; otherwise later tests would start in a current
        // folder that no longer exists.
        fs::current_path(before);
        fs::remove_all(folder);
    }

    Text Make(const char* name) const {
        fs::create_directories((folder / name).parent_path());
        // The file holds its own name as text, so a copy shows which file it came from.
        std::ofstream(folder / name) << name;
        return (folder / name).u16string();
    }
};

TEST_F(FoundFiles, AreLookedForInAFixedOrder) {
    const Text given = Make("given/mv.lin"), here = Make("here/mv.lin"), extra = Make("extra/mv.lin");
    const Text path = Make("path/mv.lin");
    const char* const old = getenv("PATH");
    const std::string old_path = old ? old : "";
    // The missing folder and the empty entry between the colons must not stop the search before
    // the last entry.
    setenv("PATH", ("/none::" + (folder / "path").string()).c_str(), 1);
    fs::current_path(folder / "here");

    Text found;
    // Nothing exists under this path, so only its name, mv.lin, is looked for in the other places.
    const Text missing = u"C:\\other\\mv.lin", extra_folder = (folder / "extra").u16string();
    EXPECT_EQ(KwFindFile(given, &found, extra_folder), FoundAsGiven);
    EXPECT_EQ(found, given);
    EXPECT_EQ(KwFindFile(missing, &found, extra_folder), FoundInCurrentFolder);
    EXPECT_EQ(found, here);
    // From here on the current folder holds no mv.lin itself, so the search has to go a step
    // further.
    fs::current_path(folder);
    EXPECT_EQ(KwFindFile(missing, &found, extra_folder), FoundInExtraFolder);
    EXPECT_EQ(found, extra);
    EXPECT_EQ(KwFindFile(missing, &found), FoundInSearchPath);
    EXPECT_EQ(found, path);

    // A folder of its own beside this program, as hosts have them.
    const fs::path below = fs::read_symlink("/proc/self/exe").parent_path() / "morvelant_paths_test";
    fs::create_directory(below);
    std::ofstream(below / "mv.lin") << "x";
    // PATH still leads to a copy, so this also shows that folders beside the program come before
    // it.
    EXPECT_EQ(KwFindFile(missing, &found), FoundBelowHostFolder);
    EXPECT_EQ(found, (below / "mv.lin").u16string());
    fs::remove_all(below);
    setenv("PATH", old_path.c_str(), 1);

    EXPECT_EQ(KwFindFile(u"mv_no_such.lin", &found), NotFound);
    // A failed search empties the result instead of leaving the path found before.
    EXPECT_EQ(found, u"");
    EXPECT_EQ(KwFindFile(u""), NotFound);
}

TEST_F(FoundFiles, AreBackedUpUnderTheirOwnName) {
    EXPECT_TRUE(KwMakeBackup(Make("a.b/plan.qmd")));
    EXPECT_TRUE(KwMakeBackup(Make("a.b/other")));
    EXPECT_EQ(File((folder / "a.b/plan.bak").u16string(), File::Read).GetRest(), "a.b/plan.qmd");
    EXPECT_EQ(File((folder / "a.b/other.bak").u16string(), File::Read).GetRest(), "a.b/other");
    // The backup of a .bak file would have the same name, and copying it onto itself could empty
    // it; the 12 bytes of "a.b/plan.qmd" must still be there.
    EXPECT_FALSE(KwMakeBackup((folder / "a.b/plan.bak").u16string())) << "onto itself";
    EXPECT_EQ(fs::file_size(folder / "a.b/plan.bak"), 12u);
    EXPECT_FALSE(KwMakeBackup((folder / "none").u16string()));
}

TEST(Compression, RefusesWhatDoesNotFit) {
    const std::string data(1000, 'x');
    Bytef packed[100];
    uLongf size = sizeof packed;
    ASSERT_EQ(compress2(packed, &size, reinterpret_cast<const Bytef*>(data.data()), data.size(), 6), Z_OK);
    std::string out(1000, 0);
    EXPECT_EQ(KwUncompress(out.data(), out.size(), packed, size), 1000);
    EXPECT_EQ(out, data);
    // One byte too few gives -1 and not a shortened result.
    EXPECT_EQ(KwUncompress(out.data(), 999, packed, size), -1);
    // Turning over the bits of one packed byte damages the stream, which must be reported as well.
    packed[5] ^= 0xFF;
    EXPECT_EQ(KwUncompress(out.data(), out.size(), packed, size), -1);
}
