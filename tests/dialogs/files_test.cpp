// files_test.cpp: drawings that the user chooses: to open, to save in, from those opened last, and templates.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "database/plugins.h"
#include "database/recent.h"
#include "dialogs/files.h"
#include "foundation/options.h"
#include "foundation/settings.h"

#include <fstream>
#include <random>
#include <set>

namespace {

// The questions of the program are answered in advance with DriveAnswer or Plan. For a file dialog
// the number is the position of the chosen file type, counted from 1, and the text is what the
// user types as a name.
class FilesTest : public DialogScene {
protected:
    std::u16string Path(const char* name) const { return (engine.folder / name).u16string(); }
    // Read in binary, so that the bytes can be compared exactly. A file that does not exist gives
    // an empty string.
    std::string Read(const char* name) const {
        std::ifstream file(engine.folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    int32_t Save(const char* name) { return qmDrwSave(drawing, Path(name).c_str(), 0, nullptr); }
    // The type selects the question: 0 a file to open, 1 the files opened last, 2 the templates.
    // The answer is a path, a word in angle brackets such as <New>, or empty when the user gives
    // up.
    std::u16string AskName(int type) const { return qmDgGetFileName(host, type); }
    // Empties the whole queue, also of questions of other kinds, and returns the texts of the
    // wanted kind. Calls that drop the result just clear it before the next check.
    static std::vector<std::u16string> GetQuestions(int kind) {
        std::vector<std::u16string> texts;
        for (QUESTION asked; DriveAsked(&asked);)
            if (asked.kind == kind) texts.push_back(asked.text);
        return texts;
    }

    // Names without a folder, such as "a.qmd", are looked for in the last folder, so this keeps
    // them inside the folder of the test.
    FilesTest() { KwEngine().last_folder = engine.folder.u16string(); }
};

TEST_F(FilesTest, CompletesANameBeforeItAsks) {
    ASSERT_EQ(Save("plan2.qmd"), 1);
    const std::string before = Read("plan2.qmd");
    // Makes the drawing differ from its file, so an overwrite despite the No below would show in
    // the bytes.
    qmBlockAddLine(model, 0, 0, 1, 1);
    GetQuestions(0);
    // The bare name must become plan2.qmd before the check for an existing file. Otherwise plan2
    // would seem free and the older file would be replaced without a question.
    DriveAnswer(ASK_SAVE_FILE, 1, u"plan2");
    DriveAnswer(ASK_MESSAGE, IDNO, u"");
    EXPECT_EQ(qmDrwSave(drawing, u"<Dialog>", 0, host), 0);
    EXPECT_EQ(qmGetErrorCode(), 1);
    EXPECT_EQ(GetQuestions(ASK_MESSAGE).size(), 1u) << "asks about the file that would be written";
    EXPECT_EQ(Read("plan2.qmd"), before);

    // The extension typed decides the format, also in capitals and although the chosen type is the
    // first one.
    DriveAnswer(ASK_SAVE_FILE, 1, u"plan2.QMT");
    EXPECT_EQ(qmDrwSave(drawing, u"<Dialog>", 0, host), 1);
    EXPECT_EQ(Read("plan2.QMT").substr(0, 2), "//") << "as text";
    // The type of the drawing stands first now.
    GetQuestions(0);
    // The dot and the space at the end are dropped before the extension is added, which gives
    // hall.qmt.
    DriveAnswer(ASK_SAVE_FILE, 1, u"hall. ");
    EXPECT_EQ(qmDrwSave(drawing, u"<Dialog>", 0, host), 1);
    // If the words are missing, find returns npos, which is far above 200, so this checks both
    // that they occur and that they stand near the start of the list.
    EXPECT_EQ(GetQuestions(ASK_SAVE_FILE).front().find(u"(text mode)") < 200, true);
    EXPECT_FALSE(Read("hall.qmt").empty());
}

TEST_F(FilesTest, OpensWhatTheUserChooses) {
    qmBlockAddLine(model, 0, 0, 1, 1);
    ASSERT_EQ(Save("a.qmd"), 1);
    void* const other = qmCreateDrawing();
    // No answer is prepared, which counts as cancelling: the result is 0 and the error code 1.
    EXPECT_EQ(qmDrwLoad(other, u"<Dialog>", host, nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 1);
    DriveAnswer(ASK_OPEN_FILE, 1, u"a.qmd");
    EXPECT_EQ(qmDrwLoad(other, u"<Dialog>", host, window), 1);
    EXPECT_EQ(qmPropGetHandle(window, 304), other) << "the window shows it";
    DriveAnswer(ASK_OPEN_FILE, 1, u"a.qmd");
    EXPECT_EQ(qmDrwInsert(other, u"<Dialog>", 0, host), 1);
    // One line came with loading and the same one again with inserting, hence 2.
    EXPECT_EQ(qmPropGetInt(qmDrwGetFirstObject(other, 5), 1319), 2);
    qmDeleteDrawing(other);
}

TEST_F(FilesTest, OffersTheFilesOpenedLast) {
    EXPECT_EQ(AskName(7), u"");
    GetQuestions(0);
    EXPECT_EQ(AskName(1), u"");
    EXPECT_EQ(GetQuestions(ASK_MESSAGE), std::vector<std::u16string>{u"Recent Files List is empty"});

    ASSERT_EQ(Save("a.qmd") && Save("b.qmd") && Save("c.qmt"), true);
    // The file pushed last comes first in the list, so the dialog opens on c.qmt.
    for (const char* name : {"a.qmd", "b.qmd", "c.qmt"}) RecentFiles->Push(Path(name));
    // Three steps for the next three calls of AskName(1): one chooses a file, one asks for a new
    // drawing, one gives up.
    Plan({[&] {
              EXPECT_EQ(GetText(101), u"c.qmt");
              PressButton(IDOK);
              EXPECT_TRUE(GetDialog()) << "there is no reader for it";
              Type(101, u"a.qmd");
              EXPECT_EQ(GetText(135), Path("a.qmd"));
              Rest();
              SavePicture(GetDialog(), "recent files chosen");
              // Switches off show_recent, which is checked after the dialog has closed.
              PressButton(104);
              PressButton(IDOK);
          },
          [&] { PressButton(106); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(AskName(1), Path("a.qmd"));
    EXPECT_FALSE(Settings->show_recent);
    EXPECT_EQ(AskName(1), u"<New>");
    EXPECT_EQ(AskName(1), u"");
    // Button 105 leads on to the ordinary file dialog, so that one needs an answer too.
    DriveAnswer(ASK_DIALOG, 105, u"");
    DriveAnswer(ASK_OPEN_FILE, 1, u"b.qmd");
    EXPECT_EQ(AskName(1), Path("b.qmd"));

    DriveAnswer(ASK_DIALOG, 1, u"101=b.qmd");
    EXPECT_EQ(qmDrwLoad(drawing, u"<Recent>", host, nullptr), 1);
    EXPECT_EQ(std::u16string_view(qmPropGetStr(drawing, 402)), Path("b.qmd"));
    // Button 106 asks for a new drawing. The load reports 0 without a template, but the drawing no
    // longer has the name of b.qmd.
    DriveAnswer(ASK_DIALOG, 106, u"");
    EXPECT_EQ(qmDrwLoad(drawing, u"<Recent>", host, nullptr), 0) << "there is no template";
    EXPECT_EQ(std::u16string_view(qmPropGetStr(drawing, 402)), u"");
}

TEST_F(FilesTest, OffersTemplates) {
    const auto folder = engine.folder / "Templates";
    std::filesystem::create_directories(folder / "Template");
    std::filesystem::create_directories(engine.folder / "own");
    ASSERT_TRUE(KwSetAppFolder(folder.u16string(), FolderTemplates));
    qmPropPutStr(drawing, 559, u"A4, metres");
    ASSERT_EQ(Save("Templates/a.qmd") && Save("Templates/Template/b.qmd") && Save("own/c.qmd"), true);
    // Has the ending of a drawing but just three bytes of content. One step down from a.qmd must
    // lead to b.qmd in the subfolder and not to this file.
    std::ofstream(folder / "broken.qmd") << "QMD";
    // Button 102 asks for another folder; the answer adds "own", whose c.qmd is then reached as
    // the last entry.
    DriveAnswer(ASK_FOLDER, 1, Path("own").c_str());
    Plan({[&] {
              EXPECT_EQ(GetText(101), u"\\a.qmd");
              SavePicture(GetDialog(), "templates");
              Press(VK_DOWN);
              Rest();
              EXPECT_EQ(GetText(101), u"\\Template\\b.qmd");
              PressButton(102);
              Press(VK_END);
              Rest();
              PressButton(IDOK);
          },
          [&] { PressButton(103); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(AskName(2), Path("own/c.qmd"));
    EXPECT_EQ(AskName(2), u"<NoTemplate>");
    EXPECT_EQ(AskName(2), u"");
}

TEST_F(FilesTest, DamagedDrawingsHaveNoPicture) {
    for (int i = 0; i < 50; ++i) qmBlockAddCircle(model, i, i * i % 17, 1 + i % 7, i % 2);
    qmDrwRegenViews(drawing, nullptr);
    ASSERT_EQ(Save("a.qmd"), 1);
    const std::string whole = Read("a.qmd");
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, 100, 80), before = SelectObject(dc, bitmap);
    // Counts the different colors of the painted preview: a single one means an empty area, more
    // than two a picture.
    const auto count_colors = [&](const char* name) {
        DgPaintFilePreview(dc, {0, 0, 100, 80}, Path(name).c_str());
        std::set<COLORREF> colors;
        for (int x = 0; x < 100; ++x)
            for (int y = 0; y < 80; ++y) colors.insert(GetPixel(dc, x, y));
        return colors.size();
    };
    EXPECT_GT(count_colors("a.qmd"), 2u);
    EXPECT_EQ(count_colors("none.qmd"), 1u);
    // Starts from its default seed, so each run damages the files in the same way and a failure
    // can be repeated.
    std::minstd_rand random;
    for (int i = 0; i < 200; ++i) {
        // Every third file (i = 0, 3, 6 and so on) is also cut off at a random length. The four
        // changed bytes fall within the first 400, or within what is left of a shorter file.
        std::string damaged = whole.substr(0, i % 3 ? whole.size() : random() % whole.size());
        for (int k = 0; k < 4; ++k)
            damaged[random() % std::min<size_t>(damaged.size(), 400)] = static_cast<char>(random());
        std::ofstream(engine.folder / "b.qmd", std::ios::binary) << damaged;
        // The number of colors does not matter here; what counts is that the painting comes back
        // from any such file.
        count_colors("b.qmd");
    }
    // A bitmap cannot be deleted while it is selected into a device context, so the former one
    // goes back first.
    SelectObject(dc, before);
    DeleteObject(bitmap);
    DeleteDC(dc);
}

TEST_F(FilesTest, NamesCanBeTooLong) {
    const std::u16string name(5000, u'a');
    // Both answers are laid down together, and each dialog takes the one of its kind. Names this
    // long end like a cancelled dialog.
    for (const int kind : {ASK_OPEN_FILE, ASK_SAVE_FILE}) DriveAnswer(kind, 1, name.c_str());
    EXPECT_EQ(AskName(0), u"");
    EXPECT_EQ(qmDrwSave(drawing, u"<Dialog>", 0, host), 0);
    EXPECT_EQ(qmGetErrorCode(), 1);

    // Whatever the dialog takes is what the drawing is called then.
    std::filesystem::path deep = engine.folder;
    while (deep.string().size() < 200) deep /= "a folder with a name";
    std::filesystem::create_directories(deep);
    // The longest name that is accepted and the first that is not.
    for (const size_t size : {254, 255}) {
        // The 5 stands for the separator and ".qmd". With a folder of 210 characters, 254 leaves
        // 39 letters: 210 + 1 + 39 + 4 = 254.
        const std::string file = (deep / std::string(size - 5 - deep.string().size(), 'a')).string() + ".qmd";
        ASSERT_EQ(file.size(), size);
        DriveAnswer(ASK_SAVE_FILE, 1, ToUtf16(file).c_str());
        EXPECT_EQ(qmDrwSave(drawing, u"<Dialog>", 0, host), size == 254);
        EXPECT_EQ(std::filesystem::exists(file), size == 254);
    }
    // Saves under the drawing's own name, so the refused one of 255 characters must not have
    // replaced the one of 254.
    EXPECT_EQ(qmDrwSave(drawing, u"<Origin>", 0, host), 1);
}

TEST_F(FilesTest, PluginsCanBeSwitchedOff) {
    *Plugins = {{1, PluginImport, 0, u"conv", {1, 2, 0, 4}, 0, 1500, u"DXF reader"},
                {2, PluginExport, 1, u"conv", {1, 2, 0, 4}, 0, 1023, u"DXF writer"}};
    // Both plugins get the same extensions and filter, one for reading and one for writing.
    for (QmPlugin& plugin : *Plugins) {
        plugin.extensions = u"dxf,dwg";
        plugin.filter = u"DXF  (*.dxf;*.dwg)|*.dxf;*.dwg|";
    }
    // The lists of file types are made from Plugins, so they have to be built again after each
    // change to it by hand.
    DbBuildFileFilters(true);
    EXPECT_EQ(OpenFileTypes->size(), 3u);
    EXPECT_EQ(SaveFileTypes->size(), 4u);
    // The type used last stands first.
    std::ofstream(engine.folder / "a.dxf") << "0";
    GetQuestions(0);
    DriveAnswer(ASK_OPEN_FILE, 2, u"a");
    EXPECT_EQ(AskName(0), Path("a.dxf")) << "a name gets the extension of its type";
    // Asked once more without an answer, just to record how the list of types begins now.
    AskName(0);
    EXPECT_EQ(GetQuestions(ASK_OPEN_FILE).back().substr(0, 4), u"\nDXF");
    Plan({[&] {
        SavePicture(GetDialog(), "plugins");
        EXPECT_EQ(GetText(131), u"Disable Plugin");
        PressButton(131);
        EXPECT_EQ(GetText(131), u"Enable Plugin");
        // Goes on to the second plugin, which must still be enabled: the switch affects the
        // selected one alone.
        Press(VK_DOWN);
        Rest();
        EXPECT_EQ(GetText(131), u"Disable Plugin");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetDialog(), 132)));
        Press(VK_ESCAPE);
    }});
    qmWndExeCommand(window, 119, 0);
    // Two of the three types came from the reader and are gone, although the dialog was left with
    // Escape. The writer still has its own, so the types for saving stay at 4.
    EXPECT_EQ(OpenFileTypes->size(), 1u);
    EXPECT_EQ(SaveFileTypes->size(), 4u);
    AskName(0);
    EXPECT_EQ(GetQuestions(ASK_OPEN_FILE).back().substr(0, 4), u"\nMor");
    // The list of plugins is shared by the whole program. Without clearing it and building the
    // filters again, later tests would find these types.
    Plugins->clear();
    DbBuildFileFilters(true);
}

TEST_F(FilesTest, PluginsSayWhyTheyCannotSave) {
    std::filesystem::copy_file(PLUGIN_FOLDER "/sketch.qmplug", engine.folder / "sketch.qmplug");
    DbLoadPlugins();
    DbBuildFileFilters(true);
    // A text is something the sketch format cannot hold, so saving has to fail with the reason
    // that the plugin gives.
    qmBlockAddText(model, u"would be lost", 0, 0);
    // The first file type is chosen, but the extension in the name sends the drawing to the
    // plugin.
    DriveAnswer(ASK_SAVE_FILE, 1, Path("a.sketch").c_str());
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    qmWndExeCommand(window, 5, 0);
    EXPECT_TRUE(GetQuestions(ASK_MESSAGE).back().ends_with(u"\n\nA sketch can only keep lines and circles."));
    Plugins->clear();
    DbBuildFileFilters(true);
}

TEST_F(FilesTest, PluginsShowTheirOptions) {
    std::filesystem::copy_file(PLUGIN_FOLDER "/sketch.qmplug", engine.folder / "sketch.qmplug");
    DbLoadPlugins();
    // Needs the plugins to be loaded already, as the options belong to them.
    DbLoadPluginOptions();
    Plan({[&] {
              SavePicture(GetDialog(), "plugins with options");
              // Opens the options, which the second step fills in. The Escape after it then closes
              // the list of plugins, and the 7 confirmed with Return must remain.
              PressButton(132);
              Press(VK_ESCAPE);
          },
          [&] {
              SavePicture(GetDialog(), "options of a plugin");
              Press(u'7');
              Press(VK_RETURN);
          }});
    qmWndExeCommand(window, 119, 0);
    EXPECT_EQ(*static_cast<const int32_t*>(qmPlugGetOption(u"sketch", 1)), 7);
    Plugins->clear();
    DbBuildFileFilters(true);
}

}  // namespace
