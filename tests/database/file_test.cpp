// file_test.cpp: drawings as files and in memory, through the functions that hosts call.
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/layer.h"
#include "morvelant.h"
#include "morvelant_windows.h"

#include <gtest/gtest.h>

#include <clocale>
#include <fstream>
#include <iterator>

namespace {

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
    void SetBytes(const char* name, std::string_view bytes) const { std::ofstream(engine.folder / name, std::ios::binary) << bytes; }
    QmDrawing& GetDrawing() const { return *AsDrawing(drawing); }
    /// What is in the drawing, byte by byte, but for its GUID.
    std::string GetImage() const {
        std::string image(qmDrwSaveMem(drawing, nullptr, 0), '\0');
        qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size()));
        return image.substr(8 + 4 + 2 + 2 * 36);
    }
    int Save(const char* name) const { return qmDrwSave(drawing, GetPath(name).c_str(), 0, nullptr); }
    int Load(const char* name) const { return qmDrwLoad(drawing, GetPath(name).c_str(), nullptr, nullptr); }
};

}  // namespace

TEST_F(DrawingFile, SizesInMemory) {
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1820);
    std::vector<char> block(2000, 'x');
    EXPECT_EQ(qmDrwSaveMem(drawing, block.data(), 1812), 1820);
    EXPECT_EQ(qmGetErrorCode(), 5);
    EXPECT_EQ(qmDrwSaveMem(drawing, block.data(), 1820), 1820);
    EXPECT_EQ(qmGetErrorCode(), 0);
    EXPECT_EQ(block[1812], 'x');
    qmBlockAddLine(model, 0, 0, 10, 10);
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1920);
    EXPECT_EQ(qmDrwLoadMem(drawing, block.data(), nullptr), 1);
    EXPECT_EQ(qmDrwSaveMem(drawing, nullptr, 0), 1820);
}

TEST_F(DrawingFile, TextFormNamesItsFields) {
    ASSERT_EQ(Save("a.qmt"), 1);
    const std::string text = GetBytes("a.qmt");
    EXPECT_TRUE(text.starts_with("// Data 8 Format Signature (QMD0062)\r\n81,77,68,48,48,54,50,0\r\n// Text 74 GUID\r\n36\r\n"));
    EXPECT_TRUE(text.ends_with("\r\n// Total bytes 1808\r\n"));
    ASSERT_EQ(Load("a.qmt"), 1);
}

TEST_F(DrawingFile, WhatWasSavedIsLoaded) {
    // With numbers that the text form keeps whole.
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25,[\"GAS\",Standard,S=.5]");
    void* layer = qmDrwAddLayer(drawing, u"W\u00E4nde", u"red", dashed, 25);
    void* block = qmDrwAddBlock(drawing, u"Door", 1, 2);
    void* layout = qmDrwAddViewPaper(drawing, u"", 5, 1, 0, 0);
    void* paper = qmDrwGetNextObject(drawing, block);
    for (void* where : {model, block, paper}) AsEntity(qmBlockAddLine(where, 0, 0.5, 1e6, -0.25))->SetXDataText(u"Data 1\n2\r\n3\U0001F600");
    AsRecord(layer)->SetXDataText(u"\n");
    QmDrawing& own = GetDrawing();
    own.comment = u"a\nb";
    own.user_strings[9] = std::u16string(5000, u'\u4E2D');
    own.SetExtraDataSize(300);
    own.header.angbase = 0.5;
    own.header.mline_scale = 0.25;
    own.layers->filters.AddChild(FilterGroup, u"Group")->AddLayerId(AsRecord(layer)->id);
    own.layers->NewState(u"State");
    ASSERT_NE(layout, nullptr);
    ASSERT_EQ(Save("a.qmd"), 1);
    ASSERT_EQ(Load("a.qmd"), 1);
    const std::string image = GetImage();

    for (const char* name : {"b.qmt", "c.qmd"}) {
        ASSERT_EQ(Save(name), 1);
        EXPECT_EQ(qmDrwNew(drawing, u"", nullptr), 1);
        EXPECT_NE(GetImage(), image);
        ASSERT_EQ(Load(name), 1);
        EXPECT_TRUE(GetImage() == image) << name;
        EXPECT_EQ(own.GetFileName(), GetPath(name));
        EXPECT_FALSE(own.modified);
    }
    EXPECT_EQ(own.comment, u"a\nb");
    EXPECT_EQ(qmDrwCountObjects(drawing, 7), 2);
    EXPECT_EQ(own.layers->filters.CountDescendants(), 2);
    EXPECT_EQ(own.layers->states.size(), 1u);
    void* line = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
    EXPECT_EQ(AsEntity(line)->GetXDataText(), u"Data 1\n2\r\n3\U0001F600");
}

TEST_F(DrawingFile, WhatIsNoDrawingLeavesANewOne) {
    ASSERT_EQ(Save("a.qmd"), 1);
    const std::string good = GetBytes("a.qmd");
    const struct { const char *signature, *message; } cases[] = {
        {"QMD0030", "Error: old file format version"},
        {"XMD0062", "Error: not Quenmar drawing"},
        {"", "Error: not Quenmar drawing"},
        {"QMD0063", nullptr},
    };
    for (const auto& c : cases) {
        DriveReset();
        qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 1, 1);
        SetBytes("a.qmd", *c.signature ? c.signature + good.substr(7) : "");
        EXPECT_EQ(Load("a.qmd"), c.message == nullptr) << c.signature;
        EXPECT_EQ(qmGetErrorCode(), c.message ? 4 : 0);
        EXPECT_EQ(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)), nullptr);
        QUESTION asked;
        ASSERT_EQ(DriveAsked(&asked), c.message != nullptr);
        if (c.message) {
            EXPECT_EQ(asked.text, std::u16string(c.message, c.message + strlen(c.message)));
        }
    }
    DriveReset();
}

TEST_F(DrawingFile, ProgressIsAlwaysReported) {
    qmBlockAddLine(model, 0, 0, 1, 1);
    qmEventsEnable(0);
    engine.RecordEvents();
    const std::string path = (engine.folder / "a.qmd").string();
    ASSERT_EQ(Save("a.qmd"), 1);
    EXPECT_EQ(engine.TakeEvents(), "FioProgress 1 0 " + path + "; FioProgress 2 1; FioProgress 3 1; FioProgress 1 1 " + path);
    ASSERT_EQ(Load("a.qmd"), 1);
    EXPECT_TRUE(engine.TakeEvents().starts_with("FioProgress 0 0 " + path + "; FioProgress 2 1; FioProgress 3 1; FioProgress 2 0; "));
}
