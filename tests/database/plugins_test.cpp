// plugins_test.cpp: libraries that read and write other formats, the good ones and those that try to take the host along.
#include "database/plugins.h"
#include "morvelant_windows.h"
#include "platform/system/module.h"
#include "tests/database/odd_plugin.h"
#include "tests/engine.h"
#include "tests/full_disk.h"

#include <gtest/gtest.h>

#include <cstring>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;
using Text = std::u16string;

namespace {

// Both are only read or copied, so a test can give a library any file name it likes; the engine
// lists it under that name without the extension.
const fs::path Odd = PLUGIN_FOLDER "/odd.qmplug", Sketch = PLUGIN_FOLDER "/sketch.qmplug";

// A test and the engine share one loaded library. Install copies and loads it first, so the
// OddPlugin that a test changes is the one whose functions the engine calls later. The engine
// starts only when a test calls Start.
class PluginTest : public testing::Test {
protected:
    TestEngine engine{TestEngine::WithConfig, false};
    const fs::path states = engine.folder / "Config/Morvelant.plc";
    // Held for as long as the fixture lives, because plugin points into one of these libraries.
    std::vector<Module> libraries;
    OddPlugin* plugin = nullptr;
    void* drawing = nullptr;

    void SetUp() override {
        plugin = Install("my conv");
        // The comma makes the function return 0, the answer for a failed read, after the failure
        // has been recorded. A test that expects a read puts its own function here.
        plugin->import = [](auto...) { return ADD_FAILURE() << "nobody asked to read", 0; };
    }
    /// Before the engine starts, so that it can be told how to begin.
    OddPlugin* Install(const std::string& name) {
        const fs::path file = engine.folder / (name + ".qmplug");
        fs::copy_file(Odd, file);
        // Each copy has a path of its own and so is loaded as a separate library with its own
        // settings. That lets one test set up several plug-ins that differ.
        return libraries.emplace_back(file.u16string()).Find<decltype(&GetOddPlugin)>("GetOddPlugin")();
    }
    void Start() {
        ASSERT_EQ(qmInitialize(), 1);
        // A second start, after qmUninitialize, goes on with the same drawing. TearDown deletes
        // just one.
        if (!drawing) drawing = qmCreateDrawing();
    }
    // Members are destroyed only after TearDown, so the list is emptied while the fixture still
    // holds its libraries.
    void TearDown() override {
        qmDeleteDrawing(drawing);
        Plugins->clear();
    }

    // No test puts an x.dxf on the disk; the extension is enough to bring the call to the plug-in.
    int32_t Load(const char16_t* file = u"x.dxf") { return qmDrwLoad(drawing, file, nullptr, nullptr); }
    int32_t Save(const char16_t* file = u"x.dxf") { return qmDrwSave(drawing, file, 0, nullptr); }
    int32_t CountEntities() const { return qmPropGetInt(qmDrwGetFirstObject(drawing, 5), 1319); }
};

// A missing or empty file gives an empty string: inserting nothing only sets the failbit of the
// text stream, and str() doesn't mind that.
std::string Read(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

}  // namespace

TEST_F(PluginTest, AreListedWithWhatTheySayOfThemselvesAndStayOff) {
    Start();
    ASSERT_EQ(Plugins->size(), 2u) << "the third interface is of no kind that we know";
    const QmPlugin& writer = Plugins->back();
    EXPECT_EQ(writer.id, 2u);
    EXPECT_EQ(writer.type, PluginExport);
    // The place within the library, which is handed back to it with each call: the tests below see
    // 0 when reading and 1 when writing.
    EXPECT_EQ(writer.index, 1);
    EXPECT_EQ(writer.library, u"my conv");
    EXPECT_EQ(writer.name, u"Odd");
    EXPECT_EQ(writer.copyright, u"Nobody's");
    EXPECT_EQ(writer.version[3], 4);
    EXPECT_EQ(writer.file_size, fs::file_size(Odd));
    EXPECT_EQ(OpenFileTypes->size(), 3u) << "ours, dxf and dwg";
    // Starting alone makes these two calls. Nothing has been read, written or previewed yet.
    EXPECT_EQ(plugin->calls, " load load");

    EXPECT_EQ(qmUninitialize(1), 1);
    EXPECT_EQ(Read(states), "my conv 0 1\r\nmy conv 1 1\r\n");
    // A line holds library, index and state. "MY Conv 0 0" switches the reader off, whatever the
    // case of its name. "my conv 7 0" has an index that isn't there and "my conv 1 x" a state that
    // is no number, so the writer stays on.
    std::ofstream(states) << "no number\nmy conv 7 0\nMY Conv 0 0\nmy conv 1 x\n";
    fs::copy_file(Sketch, engine.folder / "sketch.qmplug");
    Start();
    ASSERT_EQ(Plugins->size(), 4u) << "nothing twice, and what has come meanwhile";
    EXPECT_FALSE(Plugins->front().enabled);
    EXPECT_TRUE((*Plugins)[1].enabled);
    EXPECT_EQ(Load(), 0) << "the plug-in would have failed the test";
    EXPECT_EQ(qmGetErrorCode(), 4);
}

TEST_F(PluginTest, ReadFilesIntoNewDrawings) {
    Start();
    // Put in before the load, so that the plug-in can be seen to get a drawing without it.
    qmPropPutStr(drawing, 559, u"old");
    engine.RecordEvents();
    plugin->import = [&](int32_t index, void* handle, std::u16string file, QmPlugProgress progress, char16_t*) {
        EXPECT_EQ(index, 0);
        EXPECT_EQ(file, u"plans/x.DXF");
        EXPECT_EQ(Text(qmPropGetStr(handle, 402)), u"plans/x.DXF");
        EXPECT_EQ(Text(qmPropGetStr(handle, 559)), u"");
        // Kind 2 announces two steps and each kind 3 counts one on, whatever value comes with it:
        // the events read 2 2, then 3 1 and 3 2.
        for (const int32_t kind : {2, 3, 3}) progress(kind, 2);
        return qmBlockAddLine(qmDrwGetFirstObject(handle, 5), 0, 0, 3, 4) ? 1 : 0;
    };
    EXPECT_EQ(Load(u"plans/x.DXF"), 1);
    // Only the beginning is compared; what events follow the closing one is left open.
    EXPECT_TRUE(
        engine.TakeEvents().starts_with("FioProgress 0 0 plans/x.DXF; FioProgress 2 2; FioProgress 3 1; "
                                        "FioProgress 3 2; FioProgress 0 1 plans/x.DXF"));
    EXPECT_EQ(CountEntities(), 1);
    EXPECT_EQ(qmPropGetBool(drawing, 599), 0);
    // Runs the same function with the same expectations, so an insertion hands the plug-in an
    // empty drawing too. Its line then joins the loaded one: 1 + 1 = 2.
    EXPECT_EQ(qmDrwInsert(drawing, u"plans/x.DXF", 0, nullptr), 1);
    EXPECT_EQ(CountEntities(), 2);

    plugin->import = [](int32_t, void*, std::u16string, QmPlugProgress, char16_t* message) {
        // Only the three letters are written, with no null after them, so the text ends rightly
        // only if the place was zeroed before the call.
        std::u16string(u"bad").copy(message, 256);
        return 0;
    };
    EXPECT_EQ(Load(), 0);
    EXPECT_EQ(qmGetErrorCode(), 4);
    EXPECT_EQ(Text(qmGetErrorStr()), u"bad");
    plugin->import = [](int32_t, void*, std::u16string, QmPlugProgress, char16_t* message) {
        // All 256 places are filled and none is null. The host has to end the text itself, which
        // leaves 255 letters.
        std::fill_n(message, 256, u'x');
        return 0;
    };
    EXPECT_EQ(qmDrwInsert(drawing, u"x.dxf", 0, nullptr), 0);
    EXPECT_EQ(std::u16string_view(qmGetErrorStr()).size(), 255u);
}

TEST_F(PluginTest, WriteFilesAndLeaveTheOptionsAlone) {
    Start();
    qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 3, 4);
    // This option belongs to no drawing, so what a plug-in does to it would stay with the host. It
    // is raised by one during the save and must have its old value afterwards.
    const int32_t size = qmPropGetInt(nullptr, 47);
    plugin->write = [&](int32_t index, void* handle, std::u16string file, QmPlugProgress, char16_t*) {
        EXPECT_EQ(index, 1);
        EXPECT_EQ(file, u"x.dxf");
        EXPECT_EQ(qmPropPutInt(nullptr, 47, size + 1), 1);
        // Must be other than 0 for the save to succeed. A drawing that is being written may thus
        // be saved to memory, unlike one that is still being read.
        return qmDrwSaveMem(handle, nullptr, 0);
    };
    EXPECT_EQ(Save(), 1);
    EXPECT_EQ(plugin->calls, " load load preview BM");
    EXPECT_EQ(qmPropGetInt(nullptr, 47), size);
    EXPECT_EQ(Text(qmPropGetStr(drawing, 402)), u"x.dxf");
    plugin->write = [](auto...) { return 0; };
    EXPECT_EQ(Save(u"y.dwg"), 0);
    EXPECT_EQ(qmGetErrorCode(), 5);
    // Only a save that succeeds gives the drawing its new name.
    EXPECT_EQ(Text(qmPropGetStr(drawing, 402)), u"x.dxf");
    EXPECT_EQ(Text(qmGetErrorStr()), u"Save error");
    plugin->write = [](int32_t, void*, std::u16string, QmPlugProgress, char16_t* message) {
        std::u16string(u"no room").copy(message, 256);
        return 0;
    };
    EXPECT_EQ(Save(), 0);
    EXPECT_EQ(Text(qmGetErrorStr()), u"no room");
    EXPECT_EQ(Save(u"y.dxfx"), 0) << "another extension";
    // The whole extension has to match, dxf at its beginning is not enough. The message of the
    // failure before must not show up again either.
    EXPECT_EQ(Text(qmGetErrorStr()), u"Save error");
}

TEST_F(PluginTest, CannotTakeTheDrawingOrTheHostAlong) {
    Start();
    // The answer is what load, insertion and save must each return. qmDeleteDrawing refuses with 0
    // while the plug-in is at work: handed on as it is, that fails the call, and with 1 added it
    // counts as success.
    const struct {
        const char* name;
        std::function<int32_t(void* handle)> act;
        int32_t answer;
    } cases[] = {
        {"deletes the drawing", [](void* handle) { return qmDeleteDrawing(handle); }, 0},
        {"deletes it and is content", [](void* handle) { return qmDeleteDrawing(handle) + 1; }, 1},
        {"throws", [](void*) -> int32_t { throw std::runtime_error("no"); }, 0},
        {"loads what it was asked to load", [](void* handle) { return qmDrwLoad(handle, u"x.dxf", nullptr, nullptr); },
         0},
        {"saves what it was asked to save", [](void* handle) { return qmDrwSave(handle, u"x.dxf", 0, nullptr); }, 0},
        {"starts the engine anew", [](void*) { return qmUninitialize(0) && qmInitialize(); }, 1},
        {"empties the drawing", [](void* handle) { return qmDrwNew(handle, u"", nullptr); }, 1},
    };
    for (const auto& c : cases) {
        // One function serves for reading and writing, so each act runs in a load, in an insertion
        // and in a save. Those that load or save again would call themselves without end if the
        // inner call weren't refused.
        plugin->import = plugin->write = [&](int32_t, void* handle, auto...) { return c.act(handle); };
        EXPECT_EQ(Load(), c.answer) << c.name;
        EXPECT_EQ(qmDrwInsert(drawing, u"x.dxf", 0, nullptr), c.answer) << c.name;
        EXPECT_EQ(Save(), c.answer) << c.name;
        // The drawing has to be usable and not just present: it has its one block, and that takes
        // a new line.
        EXPECT_EQ(qmDrwCountObjects(drawing, 5), 1) << c.name;
        EXPECT_NE(qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 3, 4), nullptr) << c.name;
    }
}

/// Any message of the plug-in lets the host run, and save what it has.
TEST_F(PluginTest, ReadDrawingsThatAreSavedOnlyWhole) {
    Start();
    const Text file = (engine.folder / "plan.qmd").u16string();
    plugin->import = [&](int32_t, void* handle, auto...) {
        char block[100];
        // The drawing is only half read here, so each way of saving it must answer 0, and no file
        // may appear.
        EXPECT_EQ(qmDrwSave(handle, file.c_str(), 0, nullptr), 0);
        EXPECT_EQ(qmDrwSaveExploded(handle, file.c_str(), 0, nullptr), 0);
        EXPECT_EQ(qmDrwSaveMem(handle, block, sizeof block), 0);
        return 1;
    };
    EXPECT_EQ(Load(), 1);
    EXPECT_FALSE(fs::exists(file));
    // The same save works as soon as the reading is over.
    EXPECT_EQ(Save(file.c_str()), 1);
}

TEST_F(PluginTest, HaveOptions) {
    Start();
    plugin->set_option = [](int32_t option, int32_t value, int32_t flag) { return 100 * option + 10 * value + flag; };
    // The digits show what arrives: 3 and 7 come unchanged, but the flag 5 comes as 1, so 300 + 70
    // + 1 = 371.
    EXPECT_EQ(qmPlugSetOption(u"MY CONV", 3, 7, 5), 371);
    EXPECT_EQ(qmPlugSetOption(u"none", 3, 7, 5), 0);
    int32_t answer[128] = {258};
    // All 128 numbers are compared, so those behind the first must be zero. For an unknown library
    // the first is zero as well, though the call before had an answer.
    EXPECT_EQ(std::memcmp(qmPlugGetOption(u"My conv", 258), answer, sizeof answer), 0);
    answer[0] = 0;
    EXPECT_EQ(std::memcmp(qmPlugGetOption(u"none", 258), answer, sizeof answer), 0);
    DbShowPluginOptions(Plugins->back(), nullptr);
    EXPECT_EQ(plugin->calls, " load load options 1 1");
}

TEST_F(PluginTest, HavePreviewsThatFit) {
    Start();
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, 8);
    plugin->preview = [](void* handle, int32_t capacity) {
        std::memcpy(GlobalLock(handle), "picture", 8);
        GlobalUnlock(handle);
        return capacity;
    };
    // The caller claims 1000 bytes but the memory has 8. The function returns the capacity it was
    // told, so the 8 shows that the real size was passed on.
    EXPECT_EQ(qmExtractPreview(u"x.dxf", memory, 1000), 8);
    EXPECT_STREQ(static_cast<const char*>(GlobalLock(memory)), "picture");
    plugin->preview = [](void*, int32_t capacity) { return capacity + 1; };
    // Claiming 9 bytes where 8 fit counts as no preview at all.
    EXPECT_EQ(qmExtractPreview(u"x.dxf", memory, 8), 0);
    // GlobalFree returns null when it succeeds, so this answers 8 with its memory gone. It must
    // have been given other memory than the caller's, which is still used and freed below.
    plugin->preview = [](void* handle, int32_t) { return GlobalFree(handle) ? 0 : 8; };
    EXPECT_EQ(qmExtractPreview(u"x.dxf", memory, 8), 0);
    EXPECT_EQ(qmExtractPreview(u"x.dxx", memory, 8), 0);
    GlobalFree(memory);
}

TEST_F(PluginTest, WithNonsenseInThemDoNoHarm) {
    const std::string whole = Read(Odd);
    const auto put = [&](const char* name, const std::string& bytes) {
        std::ofstream(engine.folder / name, std::ios::binary) << bytes;
    };
    // Five things with the extension of a plug-in that can't be loaded as one: two cut libraries,
    // an empty file, a text and a folder. None may be listed or keep the engine from starting.
    put("a cut.qmplug", whole.substr(0, 5000));
    put("a head.qmplug", whole.substr(0, 100));
    put("an empty.qmplug", "");
    put("a text.qmplug", "This is no library.");
    fs::create_directory(engine.folder / "a folder.qmplug");
    // A count that the engine won't take leaves out the whole library, not just some of its
    // interfaces.
    Install("too many")->interfaces = 101;
    Install("less than none")->interfaces = -1;
    plugin->name = std::string(300, 'n');
    plugin->extensions = "a,,b|c,dxf,abcdefghijk";
    plugin->filter = "Without an end (*.dxf)|*.dxf";
    Start();
    ASSERT_EQ(Plugins->size(), 2u);
    // Texts that are too long are cut to their places: the name keeps 62 of its 300 letters, and
    // the extensions keep 14 characters, though that turns the last of them into abc.
    EXPECT_EQ(Plugins->front().name.size(), 62u);
    EXPECT_EQ(Plugins->front().description.size(), 254u);
    EXPECT_EQ(Plugins->front().extensions, u"a,,b|c,dxf,abc");

    // Each type is one line of the dialog, or the others would be taken for something else.
    plugin->filter = "|";
    // Still the filter read at the start, with the missing last bar added. The new one counts only
    // after the restart.
    EXPECT_EQ((*OpenFileTypes)[1].filter, u"Without an end (*.dxf)|*.dxf|");
    qmUninitialize(0);
    Start();
    // A bar alone is no usable filter, so each extension gets a type of its own. Of
    // "a,,b|c,dxf,abc" the empty one and the one with a bar drop out, which leaves ours, a, dxf
    // and abc.
    ASSERT_EQ(OpenFileTypes->size(), 4u);
    EXPECT_EQ((*OpenFileTypes)[2].filter, u"*.dxf|*.dxf|");
}

TEST_F(PluginTest, TheExampleKeepsLinesAndCircles) {
    fs::copy_file(Sketch, engine.folder / "sketch.qmplug");
    Start();
    const std::u16string file = (engine.folder / u"Skizze \u00fc.sketch").u16string();
    // Both kinds of line ends, an empty line and an exponent are read; when the sketch is saved
    // again, only plain line feeds come out.
    std::ofstream(fs::path(file)) << "layer W\u00e4nde\r\nline 0 0.5 3 4\r\n\ncircle 1 2 1e3\n";
    ASSERT_EQ(Load(file.c_str()), 1) << fs::path(qmGetErrorStr());
    EXPECT_EQ(CountEntities(), 2);
    // Case is ignored beyond the plain letters too.
    EXPECT_NE(qmDrwGetObjectByName(drawing, 1, u"W\u00c4NDE"), nullptr);
    // Option 1 is the number of significant digits. With 3 of them 1.23456 is written as 1.23 and
    // 1000 as 1e+03.
    EXPECT_EQ(qmPlugSetOption(u"sketch", 1, 3, 0), 1);
    EXPECT_EQ(*static_cast<const int32_t*>(qmPlugGetOption(u"sketch", 1)), 3);
    qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 1.23456, 0, 0, 0);
    EXPECT_EQ(Save(file.c_str()), 1);
    EXPECT_EQ(Read(file), "layer W\u00e4nde\nline 0 0.5 3 4\ncircle 1 2 1e+03\nline 1.23 0 0 0\n");

    // One text is enough to refuse the save as a whole; the lines that could be kept aren't
    // written either.
    const std::string before = Read(file);
    qmBlockAddText(qmDrwGetFirstObject(drawing, 5), u"would be lost", 0, 0);
    EXPECT_EQ(Save(file.c_str()), 0);
    EXPECT_EQ(Text(qmGetErrorStr()), u"A sketch can only keep lines and circles.");
    EXPECT_EQ(Read(file), before);

    std::ofstream(fs::path(file)) << "line 0 0 3 4\nlien 0 0 3 4\n";
    EXPECT_EQ(Load(file.c_str()), 0);
    EXPECT_EQ(Text(qmGetErrorStr()), u"Line 2 of the sketch is wrong: lien 0 0 3 4");
    std::ofstream(fs::path(file)) << "line 0 0 3 4,5\n";
    EXPECT_EQ(Load(file.c_str()), 0) << "a comma is no decimal point";
}

TEST_F(PluginTest, TheExampleKeepsItsDigitsWhenTheirFileIsDamaged) {
    fs::copy_file(Sketch, engine.folder / "sketch.qmplug");
    // Written before the start, so that it is there whenever the plug-in first looks for it. 15
    // digits are what it falls back to.
    std::ofstream(states.parent_path() / "sketch.cfg") << "damaged";
    Start();
    EXPECT_EQ(*static_cast<const int32_t*>(qmPlugGetOption(u"sketch", 1)), 15);
}

TEST_F(PluginTest, TheExampleLeavesTheOldFileWhenThereIsNoRoom) {
    fs::copy_file(Sketch, engine.folder / "sketch.qmplug");
    Start();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    for (int i = 0; i < 1000; ++i) qmBlockAddLine(model, 0, 0, 3, i);
    const fs::path file = engine.folder / "plan.sketch";
    std::ofstream(file) << "line 0 0 1 1\n";
    {
        // The shortage ends with this scope, before the files are looked at.
        const FullDisk full(100);
        EXPECT_EQ(Save(file.u16string().c_str()), 0);
    }
    EXPECT_EQ(Read(file), "line 0 0 1 1\n");
    // The unfinished sketch must not be left beside the old one as plan.sketch.new.
    EXPECT_FALSE(fs::exists(fs::path(file) += ".new"));
}
