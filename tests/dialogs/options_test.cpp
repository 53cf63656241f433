// options_test.cpp: the dialogs that show what the user prefers, and what there is to know of a drawing, as lists of values.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "database/drawing.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "platform/controls/tree_view.h"

#include <fstream>

namespace {

// Drives the options dialog (command 118) and the one with the drawing's data (517), which show
// values as rows of a grid, and checks which input they take, refuse or give back. Change does a
// user's work on one row and waits for the result, so a step can read the value right after it.
// Where a test opens a dialog twice, one Plan holds the steps of both openings, and the step that
// closes the first dialog lets the second command run.
class ValuesTest : public DialogScene {
protected:
    static int GetHeight(HWND control) {
        RECT place{};
        GetWindowRect(control, &place);
        return place.bottom - place.top;
    }
    static CKwGrid& GetGrid(int id) { return static_cast<CKwGrid&>(*Control::Find(GetDlgItem(GetDialog(), id))); }

    /// Clicks the value in this row, counted from 0, and types over it where that can be done.
    void Change(int grid, int row, const std::u16string& text = {}) {
        const HWND control = GetDlgItem(GetDialog(), grid);
        // The ids of the rows count from 1. A failed ASSERT leaves just this function; the step
        // that called it goes on.
        ASSERT_TRUE(GetGrid(grid).Select(static_cast<uint64_t>(row) + 1));
        // Enter edits, or does what a click does.
        SetFocus(control);
        Press(VK_RETURN);
        Rest();
        const HWND editor = GetDlgItem(control, 102);
        // Without a field, Return has already done its work, such as switching to the next choice,
        // and `text` goes unused.
        if (!editor) return;
        static_cast<Control*>(Control::Find(editor))->ChooseValue(text);
        Press(VK_RETURN);
        Rest();
    }
};

/* Options. */

constexpr int Tree = 101, OptionGrid = 102, Ok = 901;

TEST_F(ValuesTest, OptionsKeepToTheirBounds) {
    const auto choose = [](const char16_t* category) {
        Control::Find(GetDlgItem(GetDialog(), Tree))->ChooseValue(category);
    };
    Plan({[&] {
              choose(u"Selection");
              // 31 is one past the upper bound and is refused rather than cut to 30: the old 4
              // stays.
              Change(OptionGrid, 0, u"31");
              EXPECT_EQ(Int(nullptr, 47), 4);
              Change(OptionGrid, 0, u"30");
              EXPECT_EQ(Int(nullptr, 47), 30) << "counts at once";
              Change(OptionGrid, 2);
              EXPECT_EQ(Options->select_pen_style, 0);
              Press(VK_ESCAPE);
          },
          [&] {
              EXPECT_EQ(GetText(Tree), u"Selection") << "the one shown last";
              Change(OptionGrid, 0, u"30");
              choose(u"Selection Modes");
              Change(OptionGrid, 4);
              choose(u"Pan view");
              // Text that is no number ends as a pan step of 0, while nan further down is not
              // stored: the zoom step reads 1.3 afterwards.
              Change(OptionGrid, 0, u"abc");
              choose(u"Resolution");
              Change(OptionGrid, 5, u"nan");
              Change(OptionGrid, 6, u"0.25");
              PressButton(Ok);
          }});
    qmWndExeCommand(window, 118, 0);
    EXPECT_EQ(Int(nullptr, 47), 4) << "cancelled";
    EXPECT_EQ(Options->select_pen_style, 2);
    qmWndExeCommand(window, 118, 0);
    EXPECT_EQ(Int(nullptr, 47), 30);
    EXPECT_FALSE(Options->pick_add);
    EXPECT_EQ(Options->pan_step, 0);
    EXPECT_EQ(Options->zoom_step, 1.3);
    EXPECT_EQ(Options->pan_horizontal_step, 0.25);
}

TEST_F(ValuesTest, ProfilesLeaveTheSettingsWhereTheyAre) {
    const std::filesystem::path config = engine.folder / "Config", other = engine.folder / "other";
    std::filesystem::create_directory(config);
    std::filesystem::create_directory(other);
    ASSERT_TRUE(KwSetAppFolder(config.u16string(), FolderConfig));
    const std::u16string profile = (other / "mine.qpr").u16string();
    // Answers are queued ahead, since the questions come up while a button is being pressed. Those
    // of one kind are used in the order given: mine.qpr is opened first, none.qpr second. The name
    // to save under has no ending, and .qpr is added to it.
    DriveAnswer(ASK_SAVE_FILE, 1, (other / "mine").u16string().c_str());
    DriveAnswer(ASK_OPEN_FILE, 1, profile.c_str());
    DriveAnswer(ASK_MESSAGE, IDYES, u"");
    const std::u16string none = (other / "none.qpr").u16string();
    // Has a setting but not the first line that a saved profile has, so loading must fail and
    // leave the grip size at 9, not 2.
    std::ofstream(other / "none.qpr") << "GRIPSIZE=2\n";
    DriveAnswer(ASK_OPEN_FILE, 1, none.c_str());
    Plan({[&] {
        Options->grip_size = 9;
        PressButton(908);
        PressButton(1038);
        EXPECT_EQ(Options->grip_size, 4);
        PressButton(907);
        EXPECT_EQ(Options->grip_size, 9);
        PressButton(907);
        EXPECT_EQ(Options->grip_size, 9);
        std::u16string complaint;
        for (QUESTION asked; DriveAsked(&asked);)
            if (asked.kind == ASK_MESSAGE) complaint = asked.text;
        EXPECT_EQ(complaint, u"Error of loading file\n" + none);
        PressButton(Ok);
    }});
    qmWndExeCommand(window, 118, 0);
    std::string first;
    std::ifstream written(other / "mine.qpr");
    std::getline(written, first);
    EXPECT_EQ(first.substr(0, first.find('\r')), "Quenmar profile");
    // Shutting down writes the settings file. It must land in Config, though a profile was just
    // saved to and read from the other folder. The library is started again below for whatever
    // runs after this test.
    qmUninitialize(1);
    EXPECT_TRUE(std::filesystem::exists(config / (KwEngine().settings_file)));
    EXPECT_FALSE(std::filesystem::exists(other / (KwEngine().settings_file)));
    qmInitialize();
}

TEST_F(ValuesTest, TheTreeTakesTheWidthThatTheUserGivesIt) {
    const auto get_width = [] {
        RECT place{};
        GetWindowRect(GetDlgItem(GetDialog(), Tree), &place);
        return place.right - place.left;
    };
    Plan({[&] {
              const HWND splitter = GetDlgItem(GetDialog(), 103);
              const int before = get_width();
              EXPECT_EQ(GetHeight(splitter), GetHeight(GetDlgItem(GetDialog(), Tree)));
              DriveMouse(splitter, WM_LBUTTONDOWN, 2, 20, MK_LBUTTON);
              DriveMouse(splitter, WM_MOUSEMOVE, 42, 20, MK_LBUTTON);
              Rest();
              EXPECT_EQ(get_width(), before + 40);
              // So far to the left the tree would have no width left. The move is ignored rather
              // than cut to a smallest width, so the 40 gained by going from 2 to 42 stay.
              DriveMouse(splitter, WM_MOUSEMOVE, -2000, 20, MK_LBUTTON);
              DriveMouse(splitter, WM_LBUTTONUP, -2000, 20, 0);
              Rest();
              EXPECT_EQ(get_width(), before + 40) << "it stays to be seen";
              Press(VK_ESCAPE);
          },
          [&] {
              // The width is kept in the settings even though Escape closed the first dialog.
              EXPECT_EQ(get_width(), Settings->dialogs[DialogOptions].pane_width);
              Press(VK_ESCAPE);
          }});
    qmWndExeCommand(window, 118, 0);
    qmWndExeCommand(window, 118, 0);
}

/* The drawing. */

TEST_F(ValuesTest, DrawingInfoReadsNumbersAndKeepsTheFile) {
    constexpr int grid = 101, path = 1, comment = 3, first_int = 21, first_real = 31, first_text = 41;
    qmPropPutStr(drawing, 402, u"/plans/hall.qmd");
    const std::u16string long_text(4000, u'x');
    Plan({[&] {
              // This is row 24, which goes to property 563. The digits before the letters count,
              // so 12abc gives 12.
              Change(grid, first_int + 3, u"12abc");
              Change(grid, first_real, u"2.50");
              Change(grid, first_text + 9, long_text);
              // The path is shown but cannot be changed here: property 402 must still be hall.qmd
              // afterwards.
              Change(grid, path, u"/plans/other.qmd");
              Change(grid, comment, u"Hall");
              SavePicture(GetDialog(), "drawing info");
              PressButton(Ok);
          },
          [&] {
              // Set while the dialog is already open, so looking at it on opening would not be
              // enough. The comment must stay Hall even though Ok is pressed.
              qmPropPutBool(drawing, 403, 1);
              Change(grid, comment, u"none");
              PressButton(Ok);
          }});
    qmWndExeCommand(window, 517, 0);
    EXPECT_EQ(Int(drawing, 563), 12);
    EXPECT_EQ(Real(drawing, 570), 2.5);
    EXPECT_EQ(std::u16string_view(qmPropGetStr(drawing, 589)), long_text);
    EXPECT_EQ(std::u16string_view(qmPropGetStr(drawing, 402)), u"/plans/hall.qmd");
    qmWndExeCommand(window, 517, 0);
    EXPECT_EQ(std::u16string_view(qmPropGetStr(drawing, 559)), u"Hall");
}

}  // namespace
