// file_test.cpp: drawings as files and in memory, through the functions that hosts call.
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/layer.h"
#include "database/recent.h"
#include "morvelant.h"
#include "morvelant_windows.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <set>

namespace {

// Gives each test an engine, a drawing and short ways to files in the engine's folder. The member
// model is the one of the new drawing; tests that load a file ask for the model again afterwards.
class DrawingFile : public testing::Test {
protected:
    TestEngine engine;
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);

    ~DrawingFile() override { qmDeleteDrawing(drawing); }

    std::u16string GetPath(const char* name) const { return (engine.folder / name).u16string(); }
    std::string GetBytes(const char* name) const {
        std::ifstream in(engine.folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    void SetBytes(const char* name, std::string_view bytes) const {
        std::ofstream(engine.folder / name, std::ios::binary) << bytes;
    }
    QmDrawing& GetDrawing() const { return *AsDrawing(drawing); }
    /// What is in the drawing, byte by byte, but for its GUID.
    std::string GetImage() const {
        // Without a buffer the function only returns the size needed, so it is called twice.
        std::string image(qmDrwSaveMem(drawing, nullptr, 0), '\0');
        qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size()));
        // Skips 86 bytes: the signature of 8, then 4, then the GUID with a length of 2 and 36
        // characters of 2 bytes. The GUID changes with each save and would make any two images
        // differ.
        return image.substr(8 + 4 + 2 + 2 * 36);
    }
    int Save(const char* name) const { return qmDrwSave(drawing, GetPath(name).c_str(), 0, nullptr); }
    int Load(const char* name) const { return qmDrwLoad(drawing, GetPath(name).c_str(), nullptr, nullptr); }
};

}  // namespace

TEST_F(DrawingFile, SizesInMemory) {
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1820);
    std::vector<char> block(2000, 'x');
    // Eight bytes too few are refused with code 5, but the needed size is still returned, so the
    // host can try again with a larger block.
    EXPECT_EQ(qmDrwSaveMem(drawing, block.data(), 1812), 1820);
    EXPECT_EQ(qmGetErrorCode(), 5);
    EXPECT_EQ(qmDrwSaveMem(drawing, block.data(), 1820), 1820);
    EXPECT_EQ(qmGetErrorCode(), 0);
    // The needed size is more than what gets written: with all 1820 bytes offered, the one at 1812
    // is still the filler.
    EXPECT_EQ(block[1812], 'x');
    qmBlockAddLine(model, 0, 0, 10, 10);
    // A line takes 100 bytes.
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1920);
    // The block still holds the drawing without the line, so loading it brings the size back to
    // 1820.
    EXPECT_EQ(qmDrwLoadMem(drawing, block.data(), nullptr), 1);
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1820);
}

TEST_F(DrawingFile, TextFormNamesItsFields) {
    ASSERT_EQ(Save("a.qmt"), 1);
    const std::string text = GetBytes("a.qmt");
    // The text form puts a comment with kind, size and name before each value. The eight numbers
    // are the characters of QMD0062 and a closing zero.
    EXPECT_TRUE(text.starts_with(
        "// Data 8 Format Signature (QMD0062)\r\n81,77,68,48,48,54,50,0\r\n// Text 74 GUID\r\n36\r\n"));
    EXPECT_TRUE(text.ends_with("\r\n// Total bytes 1808\r\n"));
    ASSERT_EQ(Load("a.qmt"), 1);
}

// Fills the drawing with things that are easily lost, such as line breaks, characters beyond 16
// bits, long texts and host data, and sends it through both forms. Comparing whole images catches
// a lost field that no single check names.
TEST_F(DrawingFile, WhatWasSavedIsLoaded) {
    // With numbers that the text form keeps whole.
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25,[\"GAS\",Standard,S=.5]");
    void* layer = qmDrwAddLayer(drawing, u"W\u00E4nde", u"red", dashed, 25);
    void* block = qmDrwAddBlock(drawing, u"Door", 1, 2);
    void* layout = qmDrwAddViewPaper(drawing, u"", 5, 1, 0, 0);
    // Adding the layout made a block for its paper, which follows Door in the table.
    void* paper = qmDrwGetNextObject(drawing, block);
    for (void* where : {model, block, paper})
        AsEntity(qmBlockAddLine(where, 0, 0.5, 1e6, -0.25))->xdata.SetText(u"Data 1\n2\r\n3\U0001F600");
    AsRecord(layer)->xdata.SetText(u"\n");
    QmDrawing& own = GetDrawing();
    own.comment = u"a\nb";
    own.user_strings[9] = std::u16string(5000, u'\u4E2D');
    own.extra_data.SetSize(300);
    own.header.angbase = 0.5;
    own.header.mline_scale = 0.25;
    own.layers->filters.AddChild(FilterGroup, u"Group")->AddLayerId(AsRecord(layer)->id);
    own.layers->NewState(u"State");
    ASSERT_NE(layout, nullptr);
    ASSERT_EQ(Save("a.qmd"), 1);
    // Loaded once before the image is taken, so that the comparison is between drawings that have
    // both come from a file.
    ASSERT_EQ(Load("a.qmd"), 1);
    const std::string image = GetImage();

    for (const char* name : {"b.qmt", "c.qmd"}) {
        ASSERT_EQ(Save(name), 1);
        // The drawing is emptied in between; otherwise a load that did nothing would pass.
        EXPECT_EQ(qmDrwNew(drawing, u"", nullptr), 1);
        EXPECT_NE(GetImage(), image);
        ASSERT_EQ(Load(name), 1);
        EXPECT_TRUE(GetImage() == image) << name;
        EXPECT_EQ(own.GetFileName(), GetPath(name));
        // Loading must not leave the drawing marked as changed.
        EXPECT_FALSE(own.modified);
    }
    EXPECT_EQ(own.comment, u"a\nb");
    EXPECT_EQ(qmDrwCountObjects(drawing, 7), 2);
    // The filter of any new table and the group that was added.
    EXPECT_EQ(own.layers->filters.CountDescendants(), 2);
    EXPECT_EQ(own.layers->states.size(), 1u);
    void* line = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
    EXPECT_EQ(AsEntity(line)->xdata.GetText(), u"Data 1\n2\r\n3\U0001F600");
}

// Version control may turn the line ends of a text file from two characters into one. The file
// must still load, and line breaks inside texts and host data must come back as they were.
TEST_F(DrawingFile, TextFormSurvivesVersionControl) {
    QmDrawing& own = GetDrawing();
    own.comment = u"a\r\nb\r\n";
    own.user_strings[0] = u"1\r\n2";
    // Six bytes, of which two pairs look like line ends. Were they written as they are, the
    // conversion below would leave four.
    const std::string data = "x\r\n\r\ny";
    QmHostData& host_data = AsEntity(qmBlockAddLine(model, 0, 0, 1, 1))->xdata;
    host_data.SetSize(static_cast<int64_t>(data.size()));
    host_data.SetBytes(data.data());
    ASSERT_EQ(Save("a.qmt"), 1);
    std::string bytes = GetBytes("a.qmt");
    // Takes the first character out of each pair. The position then stands on the second, and the
    // increment moves past it.
    for (size_t at = 0; (at = bytes.find("\r\n", at)) != bytes.npos; ++at) bytes.erase(at, 1);
    SetBytes("b.qmt", bytes);
    ASSERT_EQ(Load("b.qmt"), 1);
    EXPECT_EQ(own.comment, u"a\r\nb\r\n");
    EXPECT_EQ(own.user_strings[0], u"1\r\n2");
    const QmHostData& read = AsEntity(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)))->xdata;
    ASSERT_EQ(read.GetSize(), static_cast<int32_t>(data.size()));
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(read.GetBytes()), data.size()), data);
}

// A file that is refused costs the drawing its old content too: the host gets an empty drawing,
// error code 4 and a message. A newer signature is no reason to refuse.
TEST_F(DrawingFile, WhatIsNoDrawingLeavesANewOne) {
    ASSERT_EQ(Save("a.qmd"), 1);
    const std::string good = GetBytes("a.qmd");
    const struct {
        const char *signature, *message;
    } cases[] = {
        {"QMD0030", "Error: old file format version"},
        {"XMD0062", "Error: not Quenmar drawing"},
        {"", "Error: not Quenmar drawing"},
        {"QMD0063", nullptr},
    };
    for (const auto& c : cases) {
        DriveReset();
        // Something has to be in the drawing, or its loss could not be seen.
        qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 1, 1);
        // Only the first seven characters are exchanged and the rest stays valid, so the signature
        // alone decides. The empty case writes an empty file.
        SetBytes("a.qmd", *c.signature ? c.signature + good.substr(7) : "");
        EXPECT_EQ(Load("a.qmd"), c.message == nullptr) << c.signature;
        EXPECT_EQ(qmGetErrorCode(), c.message ? 4 : 0);
        // This also holds for the file that loads, since it was saved before a line was added.
        EXPECT_EQ(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)), nullptr);
        QUESTION asked;
        // A message must have come up exactly when the file was refused.
        ASSERT_EQ(DriveAsked(&asked), c.message != nullptr);
        if (c.message) {
            EXPECT_EQ(asked.text, std::u16string(c.message, c.message + strlen(c.message)));
        }
    }
    DriveReset();
}

TEST_F(DrawingFile, ProgressIsAlwaysReported) {
    qmBlockAddLine(model, 0, 0, 1, 1);
    // Progress is sent even while the host has switched events off.
    qmEventsEnable(0);
    engine.RecordEvents();
    const std::string path = (engine.folder / "a.qmd").string();
    ASSERT_EQ(Save("a.qmd"), 1);
    EXPECT_EQ(engine.TakeEvents(),
              "FioProgress 1 0 " + path + "; FioProgress 2 1; FioProgress 3 1; FioProgress 1 1 " + path);
    ASSERT_EQ(Load("a.qmd"), 1);
    // Only the beginning is compared, as more reports follow while loading.
    EXPECT_TRUE(engine.TakeEvents().starts_with("FioProgress 0 0 " + path +
                                                "; FioProgress 2 1; FioProgress 3 1; FioProgress 2 0; "));
}

// Reads comment, numbers and preview straight from the file, without a drawing to load it into.
TEST_F(DrawingFile, TellsOfItselfWithoutBeingLoaded) {
    GetDrawing().comment = u"about";
    // The first number stays 0 and the second becomes 7, so that swapped results would be noticed.
    GetDrawing().user_ints[1] = 7;
    qmBlockAddLine(model, 0, 0, 100, 100);
    qmDrwRegenViews(drawing, nullptr);
    ASSERT_EQ(Save("a.qmd"), 1);
    char16_t guid[40], comment[4096];
    int32_t first = -1, second = -1;
    EXPECT_EQ(qmExtractFileInfo(GetPath("a.qmd").c_str(), guid, comment, &first, &second), 1);
    // The buffer of 40 leaves room for the 36 characters and the closing zero.
    EXPECT_EQ(std::u16string_view(guid).size(), 36u);
    EXPECT_NE(guid, GetDrawing().GetGuidText()) << "each file is a drawing of its own";
    EXPECT_EQ(comment, std::u16string(u"about"));
    EXPECT_EQ(first, 0);
    EXPECT_EQ(second, 7);

    void* memory = GlobalAlloc(GMEM_MOVEABLE, 300'000);
    const int32_t size = qmExtractPreview(GetPath("a.qmd").c_str(), memory, 1'000'000);
    ASSERT_GT(size, 200 * 200 * 3);
    const auto* picture = static_cast<const uint8_t*>(GlobalLock(memory));
    EXPECT_EQ(picture[0], 'B');
    // The headers of a bitmap take 14 and 40 bytes, so the pixels begin at 54. One that differs
    // from the first byte there shows that the picture is not blank.
    EXPECT_TRUE(std::any_of(picture + 54, picture + size, [&](uint8_t byte) { return byte != picture[54]; }));
    GlobalUnlock(memory);
    // A buffer that is one byte too small gives -1, while 0 below means that there is no preview.
    EXPECT_EQ(qmExtractPreview(GetPath("a.qmd").c_str(), memory, size - 1), -1);

    ASSERT_EQ(Save("a.qmt"), 1);
    // The first is in the text form, which gives neither preview nor information here; the second
    // does not exist.
    for (const char* none : {"a.qmt", "b.qmd"}) {
        EXPECT_EQ(qmExtractPreview(GetPath(none).c_str(), memory, size), 0);
        // Results that the caller does not want may be null. The others are reset even on failure,
        // so nothing of the earlier file remains in them.
        EXPECT_EQ(qmExtractFileInfo(GetPath(none).c_str(), guid, nullptr, nullptr, &second), 0);
        EXPECT_EQ(guid[0], 0);
        EXPECT_EQ(second, 0);
    }
    GlobalFree(memory);
}

TEST_F(DrawingFile, NamesThatAreNone) {
    const std::u16string long_name(255, u'a');
    const struct {
        const char16_t* name;
        // Error codes after loading, inserting and saving under that name. The functions return 0
        // in all cases, even for inserting <Recent>, which leaves no error.
        int load, insert, save;
    } cases[] = {
        {u"<Dialog>", 1, 1, 1}, {u"<Recent>", 1, 0, 5},       {u"<Origin>", 4, 4, 1}, {u"", 1, 1, 3},
        {nullptr, 1, 1, 3},     {long_name.c_str(), 3, 3, 3}, {u"a.dwg", 4, 4, 5},    {u"/no/folder/a.qmd", 4, 4, 5},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(qmDrwLoad(drawing, c.name, nullptr, nullptr), 0);
        EXPECT_EQ(qmGetErrorCode(), c.load);
        EXPECT_EQ(qmDrwInsert(drawing, c.name, 0, nullptr), 0);
        EXPECT_EQ(qmGetErrorCode(), c.insert);
        EXPECT_EQ(qmDrwSave(drawing, c.name, 0, nullptr), 0);
        EXPECT_EQ(qmGetErrorCode(), c.save);
    }
    // A pointer to something that is no drawing is recognised and refused with code 2.
    EXPECT_EQ(qmDrwSave(&engine, u"a.qmd", 0, nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 2);
}

TEST_F(DrawingFile, OnlyAChosenNameKeepsABackup) {
    ASSERT_EQ(Save("a.qmd"), 1);
    const std::string first = GetBytes("a.qmd");
    // <Origin> saves to the file that the drawing came from. Although a backup is asked for, none
    // is made in this case.
    ASSERT_EQ(qmDrwSave(drawing, u"<Origin>", 1, nullptr), 1);
    // The drawing has not changed, but each save writes a new GUID.
    EXPECT_NE(GetBytes("a.qmd"), first);
    EXPECT_FALSE(std::filesystem::exists(engine.folder / "a.bak"));
    const std::string second = GetBytes("a.qmd");
    ASSERT_EQ(qmDrwSave(drawing, GetPath("a.qmd").c_str(), 1, nullptr), 1);
    // The backup holds the file as it was right before this save, not the first version.
    EXPECT_EQ(GetBytes("a.bak"), second);
}

// Unlike an ordinary save, an exploded one makes the backup for <Origin> too, because the file
// loses its texts as such and the backup is the only copy that still has them.
TEST_F(DrawingFile, AnExplodedCopyLeavesTheDrawingAsABackup) {
    qmPropPutInt(drawing, 424, 6);
    qmBlockAddText(model, u"all of it", 0, 0);
    // The second spelling leads to the same file, and must be recognised as that although the
    // strings differ.
    const std::u16string file = GetPath("a.qmd"), respelt = GetPath("./a.qmd");
    for (const char16_t* const name : {u"<Dialog>", u"<Origin>", respelt.c_str()}) {
        ASSERT_EQ(Save("a.qmd"), 1);
        const std::string before = GetBytes("a.qmd");
        // Answers are laid ready for the file dialog and for a question. Not each name needs both,
        // so DriveReset drops what is left.
        DriveAnswer(ASK_SAVE_FILE, 1, file.c_str());
        DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
        ASSERT_EQ(qmDrwSaveExploded(drawing, name, 1, nullptr), 1) << ToUtf8(name);
        EXPECT_EQ(GetBytes("a.bak"), before) << ToUtf8(name);
        EXPECT_NE(GetBytes("a.qmd"), before) << ToUtf8(name);
        std::filesystem::remove(engine.folder / "a.bak");
        DriveReset();
    }
    // The setting must be the same in the exploded file as in the drawing.
    ASSERT_EQ(Load("a.qmd"), 1);
    EXPECT_EQ(qmPropGetInt(drawing, 424), 6) << "still metres";
}

TEST_F(DrawingFile, NothingIsSavedWithoutTheBackupThatWasAskedFor) {
    ASSERT_EQ(Save("a.qmd"), 1);
    const std::string old = GetBytes("a.qmd");
    // A folder in the place of the backup makes it impossible to write one. The save must then
    // stop before it touches the old file.
    std::filesystem::create_directory(engine.folder / "a.bak");
    EXPECT_EQ(qmDrwSave(drawing, GetPath("a.qmd").c_str(), 1, nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 5);
    EXPECT_EQ(GetBytes("a.qmd"), old);
}

TEST_F(DrawingFile, ANameInAnotherCaseMeansTheSameFile) {
    ASSERT_EQ(Save("here.qmd"), 1);
    // The file system tells the two names apart, so the file has to be looked for without regard
    // to case. The drawing then takes over the spelling found on the disk.
    ASSERT_EQ(Load("HERE.QMD"), 1);
    EXPECT_EQ(GetDrawing().GetFileName(), GetPath("here.qmd"));
    ASSERT_EQ(qmDrwSave(drawing, u"<Origin>", 0, nullptr), 1);
    // Saving under yet another spelling must write to the existing file instead of making a second
    // one beside it.
    ASSERT_EQ(Save("Here.qmd"), 1);
    EXPECT_FALSE(std::filesystem::exists(engine.folder / "HERE.QMD"));
    EXPECT_FALSE(std::filesystem::exists(engine.folder / "Here.qmd"));
}

TEST_F(DrawingFile, NumbersThatAreNotFiniteCostNoDrawing) {
    constexpr double infinite = std::numeric_limits<double>::infinity(),
                     none = std::numeric_limits<double>::quiet_NaN();
    // The host functions refuse such numbers at the door: no block, layout or line of a style is
    // made.
    EXPECT_EQ(qmDrwAddBlock(drawing, u"b", none, 0), nullptr);
    EXPECT_EQ(qmDrwAddViewPaper(drawing, u"L", 0, 0, infinite, 100), nullptr);
    EXPECT_EQ(qmMLStyleAddLine(qmDrwGetFirstObject(drawing, 8), none, u"", nullptr), 0);

    // Should one get in nevertheless, only the number is lost, and the host hears of it.
    void* line = qmBlockAddLine(model, 1, 2, 3, 4);
    // Writes to the object itself, past the checks of the host functions.
    AsEntity(line)->z = infinite;
    for (const char* name : {"a.qmd", "a.qmt"}) {
        EXPECT_EQ(Save(name), 1);
        // The save succeeds, but code 5 tells the host that a number could not be kept.
        EXPECT_EQ(qmGetErrorCode(), 5);
        EXPECT_EQ(Load(name), 1);
        line = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
        // Infinity comes back as the largest finite number.
        EXPECT_EQ(qmPropGetFloat(line, 3035), std::numeric_limits<double>::max());
        // Loading brought in the finite number, so the line is spoilt again for the next form and
        // for the memory image below.
        AsEntity(line)->z = infinite;
    }
    const int32_t size = qmDrwSaveMem(drawing, nullptr, 0);
    // Merely asking for the size reports the bad number as well.
    EXPECT_EQ(qmGetErrorCode(), 5);
    std::vector<char> block(size);
    EXPECT_EQ(qmDrwSaveMem(drawing, block.data(), size), size);
    EXPECT_EQ(qmDrwLoadMem(drawing, block.data(), nullptr), 1);
}

TEST_F(DrawingFile, TextsFromEditorsAndWithTinyShapesAreRead) {
    // Scaling takes the radius from 1 to 4e-9, which is smaller than what a drawing accepts when
    // it is read.
    for (void* shape : {qmBlockAddCircle(model, 0, 0, 1, 0), qmBlockAddArc(model, 0, 0, 1, 0, 1)})
        ASSERT_EQ(qmEntScale(shape, 0, 0, 4e-9), 1);
    ASSERT_EQ(Save("a.qmt"), 1);
    // Puts the mark in front that some editors write at the start of UTF-8 files.
    SetBytes("b.qmt", "\xEF\xBB\xBF" + GetBytes("a.qmt"));
    ASSERT_EQ(Load("b.qmt"), 1);
    void* const circle = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
    void* const arc = qmBlockGetLastEnt(qmDrwGetFirstObject(drawing, 5));
    // Too small a radius is raised to 1e-6, so the shape is kept and the rest of the file can be
    // read.
    EXPECT_EQ(qmPropGetFloat(circle, 3204), 1e-6);
    EXPECT_EQ(qmPropGetFloat(arc, 3234), 1e-6);
}

TEST_F(DrawingFile, ABrokenOneLeavesNothingOfItself) {
    // Remembers what a new drawing has, to compare with after the failed load.
    const int32_t back = qmPropGetInt(drawing, 414);
    qmPropPutInt(drawing, 414, 0x123456);
    qmPropPutFloat(drawing, 431, 5);
    ASSERT_EQ(Save("a.qmd"), 1);
    // Only the last 20 bytes are missing, so much has been read by the time the damage shows. The
    // settings read until then must be undone, not just the objects.
    SetBytes("a.qmd", GetBytes("a.qmd").substr(0, GetBytes("a.qmd").size() - 20));
    ASSERT_EQ(Load("a.qmd"), 0);
    EXPECT_EQ(qmPropGetInt(drawing, 414), back);
    // A new drawing has 1 here, while the file had 5.
    EXPECT_EQ(qmPropGetFloat(drawing, 431), 1);
}

TEST_F(DrawingFile, AnotherDrawingComesIn) {
    void* other = qmCreateDrawing();
    qmDrwAddLayer(other, u"Walls", u"red", nullptr, 25);
    qmDrwAddBlock(other, u"Door", 0, 0);
    qmBlockAddLine(qmDrwGetFirstObject(other, 5), 0, 0, 1, 1);
    qmBlockAddLine(qmDrwGetObjectByName(other, 5, u"Door"), 0, 0, 5, 5);
    ASSERT_EQ(qmDrwSave(other, GetPath("other.qmd").c_str(), 0, nullptr), 1);
    qmDeleteDrawing(other);

    qmBlockAddLine(model, 2, 2, 3, 3);
    ASSERT_EQ(qmDrwInsert(drawing, GetPath("other.qmd").c_str(), 0, nullptr), 1);
    // The line from the file joins the one that was here. The line in Door does not count, as it
    // belongs to another block.
    EXPECT_EQ(AsBlock(model)->CountEntities(), 2u);

    const std::u16string file = GetPath("other.qmd");
    // The file has no block of this name, so nothing is added.
    EXPECT_EQ(qmDrwAddBlockFromFile(drawing, u"Window", file.c_str(), 0, nullptr), nullptr);
    // An empty name takes the blocks of the file without naming one; Door is its only block of
    // that kind.
    void* door = qmDrwAddBlockFromFile(drawing, u"", file.c_str(), 0, nullptr);
    ASSERT_NE(door, nullptr);
    EXPECT_EQ(AsRecord(door)->GetName(), u"Door");
    // This makes the model of the file one block, named after the file when no name is given.
    void* whole = qmDrwAddBlockFile(drawing, u"", file.c_str(), 0, nullptr);
    ASSERT_NE(whole, nullptr);
    EXPECT_EQ(AsRecord(whole)->GetName(), u"other");
    EXPECT_EQ(AsBlock(whole)->CountEntities(), 1u);

    // An existing block is replaced only when that is asked for, and each time it is.
    for (const int mode : {0, 1, 1}) {
        qmBlockAddLine(door, 0, 0, 1, 0);
        EXPECT_EQ(qmDrwAddBlockFromFile(drawing, u"Door", file.c_str(), mode, nullptr), door);
        EXPECT_EQ(AsBlock(door)->CountEntities(), mode ? 1u : 2u);
    }
}

TEST_F(DrawingFile, OnlyTheDrawingThatChangesTellsOfOneThatComesIn) {
    void* other = qmCreateDrawing();
    qmBlockAddLine(qmDrwAddBlock(other, u"Door", 0, 0), 0, 0, 5, 5);
    qmBlockAddLine(qmDrwGetFirstObject(other, 5), 0, 0, 1, 1);
    const std::u16string file = GetPath("other.qmd");
    ASSERT_EQ(qmDrwSave(other, file.c_str(), 0, nullptr), 1);
    qmDeleteDrawing(other);
    // Recording starts after the other drawing has gone, so that its own events are not among
    // those counted.
    engine.RecordEvents();
    const struct {
        const char* name;
        std::function<bool()> bring;
        // How many PropChanged events are expected: none when the blocks are there already and are
        // kept.
        int heard;
    } cases[] = {
        {"its model", [&] { return qmDrwInsert(drawing, file.c_str(), 0, nullptr); }, 1},
        {"its blocks", [&] { return qmDrwAddBlockFromFile(drawing, u"", file.c_str(), 0, nullptr); }, 1},
        {"the same again", [&] { return qmDrwAddBlockFromFile(drawing, u"", file.c_str(), 0, nullptr); }, 0},
        {"the same anew", [&] { return qmDrwAddBlockFromFile(drawing, u"", file.c_str(), 1, nullptr); }, 1},
        {"as a block", [&] { return qmDrwAddBlockFile(drawing, u"", file.c_str(), 0, nullptr); }, 1},
    };
    for (const auto& c : cases) {
        EXPECT_TRUE(c.bring()) << c.name;
        int heard = 0;
        for (const FiredEvent& event : engine.events) {
            if (!event.what.starts_with("PropChanged")) continue;
            // The event must name the drawing that takes the file in, since that is the only one
            // the host knows of.
            EXPECT_EQ(event.handles.front(), drawing) << c.name;
            ++heard;
        }
        EXPECT_EQ(heard, c.heard) << c.name;
        // Empties the list so that the next case starts from nothing.
        engine.TakeEvents();
    }
}

TEST_F(DrawingFile, NewOnesBeginAsATemplate) {
    GetDrawing().comment = u"of the template";
    qmBlockAddLine(model, 0, 0, 1, 1);
    std::filesystem::create_directory(engine.folder / "Templates");
    ASSERT_EQ(Save("Templates/plan.qmd"), 1);
    // A template given as \plan.qmd is looked up in this folder, so both names in the loop mean
    // the same file.
    KwSetAppFolder(u".\\Templates", FolderTemplates);
    std::set<std::u16string> guids;
    for (const std::u16string& name : {GetPath("Templates/plan.qmd"), std::u16string(u"\\plan.qmd")}) {
        EXPECT_EQ(qmDrwNewT(drawing, u"new.qmd", name.c_str(), nullptr), 1);
        // The entities of the template come along, but its comment and its GUID do not.
        EXPECT_NE(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)), nullptr);
        EXPECT_EQ(GetDrawing().GetFileName(), u"new.qmd");
        EXPECT_EQ(GetDrawing().comment, u"");
        EXPECT_TRUE(guids.insert(qmPropGetStr(drawing, 401)).second) << "else it would pass for the same drawing";
    }
    for (const char16_t* name : {u"", u"none.qmd"}) {
        // Without a usable template the call fails, yet the drawing has been emptied and has the
        // new name.
        EXPECT_EQ(qmDrwNewT(drawing, u"new.qmd", name, nullptr), 0);
        EXPECT_EQ(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)), nullptr);
        EXPECT_EQ(GetDrawing().GetFileName(), u"new.qmd");
    }
    // Templates do not count as drawings that the user has opened.
    EXPECT_TRUE(RecentFiles->files.empty());
}

TEST_F(DrawingFile, TheLastOnesAreRemembered) {
    std::filesystem::create_directory(engine.folder / "Config");
    const std::u16string list = GetPath("Config/list.mru");
    // There is no such file yet; the call still sets where the list is kept from now on.
    RecentFiles->Load(list);
    // B.qmd is the same file as b.qmd, so the last pass moves that entry to the front instead of
    // adding a fourth.
    for (const char* name : {"a.qmd", "b.qmd", "c.qmt", "B.qmd"}) {
        ASSERT_EQ(Save(name), 1);
        ASSERT_EQ(Load(name), 1);
    }
    const std::vector<std::u16string> files = {GetPath("b.qmd"), GetPath("c.qmt"), GetPath("a.qmd")};
    EXPECT_EQ(RecentFiles->files, files);
    EXPECT_EQ(RecentFiles->GetSelectedTitle(), u"b.qmd");

    std::filesystem::remove(engine.folder / "c.qmt");
    // The list was never saved by hand here, so it must have been written as the files were used.
    // Entries whose file has gone are left out on reading.
    EXPECT_TRUE(RecentFiles->Load(list));
    EXPECT_EQ(RecentFiles->files, (std::vector{files[0], files[2]}));
    for (int i = 0; i < 150; ++i) RecentFiles->Push(GetPath(std::to_string(i).c_str()));
    // Only the newest 100 are kept.
    EXPECT_EQ(RecentFiles->files.size(), 100u);
    // When the list cannot be read, the old entries must not stay behind.
    EXPECT_FALSE(RecentFiles->Load(GetPath("none")));
    EXPECT_TRUE(RecentFiles->files.empty());
}
