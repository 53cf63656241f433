// control_test.cpp: controls in a window, driven as a person does.
#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"
#include "platform/dialogs/dialog_print.h"
#include "platform/dialogs/menu.h"
#include "platform/dialogs/property_sheet.h"
#include "platform/graphics/gdi.h"
#include "platform/screen/clipboard.h"
#include "platform/windows/message.h"
#include "tests/platform/control_scene.h"

#include <unistd.h>
#include <map>

#include <cmath>
#include <filesystem>

namespace {

/// How much lighter one colour is than another, as people see it.
double GetContrast(COLORREF a, COLORREF b) {
    // Relative luminance as WCAG defines it, with the 0.05 that its ratio adds to both sides
    // already inside. Black gives 0.05 and white 1.05, so their contrast is 21.
    const auto get_light = [](COLORREF color) {
        double light = 0.05;
        // A COLORREF holds red in the lowest byte, then green, then blue. The weights add up to 1.
        for (const auto& [shift, weight] : {std::pair{0, 0.2126}, {8, 0.7152}, {16, 0.0722}}) {
            const double part = (color >> shift & 0xFF) / 255.0;
            // Undoes the sRGB curve, which is a straight line near black and a power above it.
            light += weight * (part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4));
        }
        return light;
    };
    const double first = get_light(a), second = get_light(b);
    // The lighter one is divided by the darker one, so the order of the arguments does not matter
    // and the result is at least 1.
    return std::max(first, second) / std::min(first, second);
}

TEST_F(ControlTest, CanBeReadInEveryState) {
    // 4.5 is the ratio that WCAG asks for normal text, and 3 the one for parts of controls such as
    // outlines. Plain text has to do on all five backgrounds, the other colours on the two that
    // they are checked against below.
    for (const COLORREF under : {Look::Face, Look::Field, Look::Hover, Look::Pressed, Look::Resting})
        EXPECT_GE(GetContrast(Look::Text, under), 4.5) << std::hex << under;
    for (const COLORREF under : {Look::Face, Look::Field}) {
        EXPECT_GE(GetContrast(Look::DimText, under), 4.5) << std::hex << under;
        EXPECT_GE(GetContrast(Look::Accent, under), 4.5) << std::hex << under;
        EXPECT_GE(GetContrast(Look::Line, under), 3) << std::hex << under;
    }
    EXPECT_GE(GetContrast(Look::AccentText, Look::Accent), 4.5);
}

TEST_F(ControlTest, LooksDifferentInEachState) {
    struct Kind {
        const char16_t* name;
        const char16_t* text;
        DWORD style;
        int height;
    };
    const Kind kinds[] = {
        {u"BUTTON", u"Load…", BS_PUSHBUTTON, 24},
        {u"BUTTON", u"OK", BS_DEFPUSHBUTTON, 24},
        {u"BUTTON", u"Grid on", BS_AUTOCHECKBOX, 18},
        {u"BUTTON", u"Polar", BS_AUTORADIOBUTTON, 18},
        {u"EDIT", u"12.5", ES_AUTOHSCROLL | WS_BORDER, 24},
        {u"EDIT", u"Several lines of text that go on and on\r\nup to the very end of all",
         ES_MULTILINE | WS_BORDER | WS_VSCROLL, 66},
    };
    int y = 8, id = 100;
    for (const Kind& kind : kinds) {
        std::vector<std::vector<uint32_t>> seen;
        // The table has no column for the kind, so the height tells it: 18 means a check box or
        // radio button. The one-line edit field is as high as a push button, hence the look at the
        // first letter of the class.
        const bool has_mark = kind.height == 18, is_button = kind.height < 50 && kind.name[0] == u'B';
        // As it is, disabled, with the focus, under the pointer, and chosen.
        for (int state = 0; state < (has_mark ? 5 : is_button ? 4 : 3); ++state) {
            // Columns are 120 wide with 16 between them. The fifth starts at 12 + 4 * 136 = 556
            // and ends at 676, still inside the host's 700.
            const int x = 12 + state * 136;
            // A new control for every state keeps the states from adding up: the one under the
            // pointer was never disabled or given the focus by this loop.
            const HWND control = Make(kind.name, id++, kind.text, kind.style, {x, y, x + 120, y + kind.height});
            if (state == 1) EnableWindow(control, false);
            if (state == 2) FocusControl(control);
            if (state == 3) SendMessageW(control, WM_MOUSEMOVE, 0, 0);
            if (state == 4) SendMessageW(control, BM_SETCHECK, 1, 0);
            Run();
            // The copy is taken before the next turn, which may move the focus away and change the
            // look of this control.
            seen.push_back(CopyPicture(control));
            for (int other = 0; other < state; ++other)
                EXPECT_NE(seen[size_t(other)], seen.back()) << "row " << y << ", states " << other << " and " << state;
        }
        y += kind.height + 8;
    }
    SavePicture(host, "controls");
}

class EditTest : public ControlTest {
protected:
    HWND edit = nullptr;

    void Open(const char16_t* text, DWORD style, const RECT& place = {10, 10, 110, 33}) {
        // The field before goes first, so a test can open one after another under the same id 5.
        // Run at the end takes the messages of opening out of the way.
        DestroyWindow(edit);
        edit = Make(u"EDIT", 5, text, style | WS_BORDER, place);
        SetFocus(edit);
        Run();
    }
    std::u16string GetText() const {
        char16_t text[200];
        return {text, static_cast<size_t>(GetWindowTextW(edit, text, 200))};
    }
};

TEST_F(EditTest, KeepsTheHabitsOfTyping) {
    // Key codes fit into the low byte, so these two bits above it can travel in the same number;
    // the mask 0xFF takes them off again.
    constexpr int shift = 0x100, control = 0x200;
    struct Case {
        const char* name;
        const char16_t* text;
        std::vector<int> keys;
        const char16_t* result;
    };
    // A new field has its caret at the beginning. In "Shift selects" the caret steps behind the w,
    // Shift+End marks "ord", and the letter replaces it: "wa". In "word by word" Ctrl+Right stops
    // before "two", the x makes it "xtwo", and Ctrl+Backspace from the end takes that whole word
    // but leaves the blank. The face in the last case is two UTF-16 units, which must go together.
    const Case cases[] = {
        {"at the beginning, then at the end", u"12", {'0', VK_END, '3'}, u"0123"},
        {"Shift selects", u"word", {VK_RIGHT, VK_END | shift, 'A'}, u"wa"},
        {"Home and Delete", u"12", {VK_END, VK_HOME, VK_DELETE}, u"2"},
        {"all cut, and pasted twice", u"ab", {'A' | control, 'X' | control, 'V' | control, 'V' | control}, u"abab"},
        {"copied", u"ab", {'A' | control, 'C' | control, VK_END, 'V' | control}, u"abab"},
        {"a step back takes all letters typed", u"", {'A', 'B', 'Z' | control}, u""},
        {"word by word", u"one two", {VK_RIGHT | control, 'X', VK_END, VK_BACK | control}, u"one "},
        {"Backspace takes a pair", u"a\U0001F600", {VK_END, VK_BACK}, u"a"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Open(c.text, ES_AUTOHSCROLL);
        for (const int key : c.keys) {
            if (key & shift) DriveKey(VK_SHIFT, true);
            if (key & control) DriveKey(VK_CONTROL, true);
            Press(key & 0xFF);
            // Both are let go after every key, held or not, so that no modifier reaches the next
            // one. Letters typed without Shift therefore arrive in lower case.
            DriveKey(VK_SHIFT, false);
            DriveKey(VK_CONTROL, false);
        }
        Run();
        EXPECT_EQ(GetText(), c.result);
    }
}

TEST_F(EditTest, KeepsWhatIsMarkedWhenNothingIsPasted) {
    // A field of one line takes a pasted text up to its first line break, so both of these come
    // down to nothing. The marked word must not be deleted to make room for it.
    for (const char16_t* const copied : {u"", u"\r\nbelow"}) {
        SetClipboardText(copied);
        Open(u"word", ES_AUTOHSCROLL);
        SendMessageW(edit, EM_SETSEL, 0, -1);
        SendMessageW(edit, WM_PASTE, 0, 0);
        EXPECT_EQ(GetText(), u"word");
    }
}

TEST_F(EditTest, TellsWhatChanges) {
    Open(u"1", ES_AUTOHSCROLL);
    // WM_COMMAND carries the notification in the high word and the id of the control, here 5, in
    // the low one.
    const auto told = [](int code) { return "host command " + std::to_string(uint32_t(code) << 16 | 5); };
    // Setting the text tells the host at once, within the call. So the list is cleared by hand and
    // read without Run, which would throw the lines away.
    heard.clear();
    SetWindowTextW(edit, u"25");
    EXPECT_EQ(heard, (Lines{told(EN_UPDATE), told(EN_CHANGE)}));
    EXPECT_FALSE(SendMessageW(edit, EM_GETMODIFY, 0, 0)) << "only a person's changes count";
    Press('7');
    EXPECT_EQ(Run(), (Lines{told(EN_UPDATE), told(EN_CHANGE)}));
    EXPECT_TRUE(SendMessageW(edit, EM_GETMODIFY, 0, 0));
    SetFocus(host);
    // Run clears what was heard during SetFocus itself; this looks at what was left in the queue,
    // and no late word of the change may be there.
    EXPECT_EQ(Run(), Lines{}) << "all was told at once";
    // Whoever hears of a change may end the field.
    React(host, WM_COMMAND, [&](WPARAM, LPARAM) { DestroyWindow(edit); });
    // Sent, not posted, so the field is destroyed while it still handles the letter. After telling
    // its parent it must not touch its own data without checking that it lives.
    SendMessageW(edit, WM_CHAR, 'a', 0);
    EXPECT_FALSE(IsWindow(edit));
}

TEST_F(EditTest, FollowsTheMouse) {
    Open(u"one two three", ES_AUTOHSCROLL);
    Click(edit, 30, 8);
    // The clock has not moved since the click before, so this press makes a double click. The
    // letter is typed while the button is still down and replaces the marked word.
    DriveMouse(edit, WM_LBUTTONDOWN, 30, 8, 0);
    Run();
    Press('X');
    DriveMouse(edit, WM_LBUTTONUP, 30, 8, 0);
    Run();
    EXPECT_EQ(GetText(), u"one x three") << "a double click takes the word";
    // Time passes so that the next press starts afresh and does not count as one more click of the
    // same series.
    DriveClock(1000);
    DriveMouse(edit, WM_LBUTTONDOWN, 0, 8, 0);
    // The pointer goes far beyond the field, which is 100 wide; the selection then reaches to the
    // end of the text.
    DriveMouse(edit, WM_MOUSEMOVE, 500, 8, 0);
    DriveMouse(edit, WM_LBUTTONUP, 500, 8, 0);
    Press('Y');
    Run();
    EXPECT_EQ(GetText(), u"y") << "dragged over all";
}

TEST_F(EditTest, BreaksLines) {
    Open(u"one two three four five", ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL, {10, 10, 90, 80});
    // Down goes to the second line as it is shown, which starts at "three", so the letter lands
    // there. Return puts a real break behind it. End then stops behind "bthree", before the blank
    // where the line wraps. Only the typed break shows up in the text, as \r\n; places where lines
    // merely wrap leave no trace.
    for (const int key : std::vector<int>{VK_DOWN, 'A', VK_RETURN, 'B', VK_END, 'C'}) Press(key);
    Run();
    EXPECT_EQ(GetText(), u"one two a\r\nbthreec four five");
}

TEST_F(ControlTest, LooksTheSameBehindADialog) {
    const HWND control = Make(u"BUTTON", 1, u"Text...", BS_PUSHBUTTON, {10, 10, 110, 34});
    Run();
    const std::vector<uint32_t> before = CopyPicture(control);
    DriveMouse(control, WM_MOUSEMOVE, 5, 5, 0);
    Run();
    // Makes sure that the pointer changed the look at all; without that the last comparison would
    // prove nothing.
    EXPECT_NE(CopyPicture(control), before);
    // The host is disabled, not the button. The button should lose the mark of the pointer but not
    // turn grey.
    EnableWindow(host, false);
    Run();
    EXPECT_EQ(CopyPicture(control), before);
}

TEST_F(ControlTest, ShowsTextsBesideAPointerThatRests) {
    const HWND button = Make(u"BUTTON", 5, u"", BS_BITMAP, {10, 10, 32, 32});
    const HWND tip = CreateWindowExW(WS_EX_TOPMOST, u"tooltips_class32", u"", WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX,
                                     0, 0, 0, 0, host, nullptr, nullptr, nullptr);
    char16_t text[] = u"Load Linetype...";
    // TTF_SUBCLASS lets the tip listen to the mouse messages of the tool's window by itself, so
    // nobody has to relay them.
    TOOLINFOW tool{sizeof tool, TTF_SUBCLASS, button, 1, {}, nullptr, text};
    EXPECT_TRUE(SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool)));
    tool.hwnd = host;
    // With this value in place of a text the tip asks by WM_NOTIFY when it is about to show. The
    // answer is handed over as a pointer, so the string has to live as long as the tip may read
    // it.
    tool.lpszText = LPSTR_TEXTCALLBACKW;
    SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
    std::u16string answer = u"Asked for";
    React(host, WM_NOTIFY,
          [&](WPARAM, LPARAM data) { reinterpret_cast<NMTTDISPINFOW*>(data)->lpszText = answer.data(); });
    const auto rests = [&](HWND window, int after) {
        DriveMouse(window, WM_MOUSEMOVE, 5, 5, 0);
        Run();
        DriveClock(after);
        Run();
        return IsWindowVisible(tip);
    };
    // Half a second is the limit: at 499 nothing shows yet, at 500 the tip is there.
    EXPECT_FALSE(rests(button, 499));
    EXPECT_TRUE(rests(button, 500));
    RECT place{};
    GetWindowRect(tip, &place);
    // The sum is the top of the host, the button in it, the pointer in the button, and 20 below
    // the pointer: 85.
    EXPECT_EQ(place.top, 50 + 10 + 5 + 20);
    SavePicture(tip, "tooltip");
    EXPECT_FALSE(rests(host, 1)) << "it moved on";
    EXPECT_TRUE(rests(host, 500));
    answer.clear();
    // The tip asks again on an update. An empty answer takes it away at once, without a move of
    // the pointer.
    SendMessageW(tip, TTM_UPDATE, 0, 0);
    EXPECT_FALSE(IsWindowVisible(tip)) << "nothing to say here";
    DriveMouse(button, WM_LBUTTONDOWN, 5, 5, 0);
    EXPECT_FALSE(rests(button, 0));
}

TEST_F(ControlTest, ScrollsAlone) {
    // The height is 234: an arrow of 17 at each end and 200 between them. The click at 230 falls
    // into the last 17, so it means one line down.
    const HWND bar = Make(u"SCROLLBAR", 5, u"", SBS_VERT, {10, 10, 27, 10 + 34 + 200});
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 999, 100, 0};
    SetScrollInfo(bar, SB_CTL, &info, true);
    LPARAM from = 0;
    React(host, WM_VSCROLL, [&](WPARAM, LPARAM who) { from = who; });
    Run();
    Click(bar, 8, 230);
    // Further lines may follow when the button is let go; the first one tells what the click
    // meant.
    EXPECT_EQ(Run().front(), "host vscroll " + std::to_string(SB_LINEDOWN));
    // A bar that is a control gives its own handle here, where the bars that belong to a window
    // give 0.
    EXPECT_EQ(from, reinterpret_cast<LPARAM>(bar));
}

class MenuTest : public ControlTest {
protected:
    HMENU menu = CreatePopupMenu(), inner = CreatePopupMenu();

    void SetUp() override {
        SetPresenter(std::make_unique<NotingPresenter>());
        ControlTest::SetUp();
        AppendMenuW(menu, MF_STRING, 1, u"Exit");
        AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
        AppendMenuW(menu, MF_GRAYED, 2, u"Copy\tCtrl+C");
        AppendMenuW(menu, MF_CHECKED, 3, u"Grid\tF7");
        AppendMenuW(inner, MF_STRING, 1101, u"Endpoint");
        AppendMenuW(inner, MF_STRING, 1102, u"Midpoint");
        // From here on the inner menu belongs to the outer one, and DestroyMenu in TearDown ends
        // both.
        AppendMenuW(menu, MF_POPUP, reinterpret_cast<uintptr_t>(inner), u"Object snap");
    }
    void TearDown() override {
        ControlTest::TearDown();
        DestroyMenu(menu);
        SetPresenter(nullptr);
    }
    /// The one opened last.
    static HWND GetMenu() { return FindWindowExW(nullptr, nullptr, u"#32768", nullptr); }
    // TPM_RETURNCMD makes the call return the chosen id instead of sending a command to the host;
    // 0 means that nothing was chosen.
    int Track(int x = 200, int y = 100) const { return TrackPopupMenu(menu, TPM_RETURNCMD, x, y, 0, host, nullptr); }
};

TEST_F(MenuTest, FollowsKeysAndMouse) {
    struct Case {
        const char* name;
        std::vector<std::function<void()>> steps;
        int result;
    };
    const auto key = [](int code) { return [=] { Press(code); }; };
    // The menu is looked up when the step runs. While the table is built there is no menu yet, so
    // a handle taken here would be empty.
    const auto move = [](int x, int y) { return [=] { DriveMouse(GetMenu(), WM_MOUSEMOVE, x, y, 0); }; };
    const auto click = [](int x, int y) { return [=] { Click(GetMenu(), x, y); }; };
    const auto rest = [] { DriveClock(200); };
    // The menu holds Exit, a line, the greyed Copy, Grid and Object snap. Down twice therefore
    // goes from Exit straight to Grid, 3. Up goes to the last item, and Right opens the inner menu
    // on its first, so Down reaches Midpoint, 1102. Clicks go to the menu opened last, which is
    // why the same spot means Exit in one case and Endpoint in another. The case that destroys the
    // host has to stay last, as the others need it.
    const Case cases[] = {
        {"greyed items are passed over", {key(VK_DOWN), key(VK_DOWN), key(VK_RETURN)}, 3},
        {"from the end into the inner one", {key(VK_UP), key(VK_RIGHT), key(VK_DOWN), key(VK_RETURN)}, 1102},
        {"out again", {key(VK_UP), key(VK_RIGHT), key(VK_LEFT), key(VK_UP), key(VK_RETURN)}, 3},
        {"Esc", {key(VK_DOWN), key(VK_ESCAPE)}, 0},
        {"a click", {click(30, 10)}, 1},
        {"a greyed item stays open", {click(30, 40), click(30, 10)}, 1},
        {"a press elsewhere", {[&] { Click(host, 1, 1); }}, 0},
        {"the inner one opens below a pointer that rests", {move(30, 85), rest, click(30, 10)}, 1101},
        {"the release of the press that opened it",
         {[] { DriveMouse(GetMenu(), WM_LBUTTONUP, 30, 10, 0); }, key(VK_ESCAPE)},
         0},
        {"its owner goes", {[&] { DestroyWindow(host); }}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        SetFocus(host);
        Run();
        // A new one for every case: it starts at its first step again, and at the end of the turn
        // its hook is gone.
        Person person;
        person.steps = c.steps;
        EXPECT_EQ(Track(), c.result);
        EXPECT_FALSE(GetMenu());
        EXPECT_EQ(GetFocus(), IsWindow(host) ? host : nullptr);
        // A press that closes the menu is used up by that and must not reach the window below it
        // as well.
        for (const std::string& line : Run()) EXPECT_EQ(line.find("press"), line.npos) << line;
    }
}

TEST_F(MenuTest, StaysOnTheScreen) {
    RECT place{}, inside{};
    Person person;
    person.steps = {[] { Press(VK_UP); }, [] { Press(VK_RIGHT); },
                    [&] {
                        GetWindowRect(GetMenu(), &inside);
                        SavePicture(GetMenu(), "menu inside");
                        // The search starts behind the inner menu, which was opened last and lies
                        // on top, and so finds the outer one.
                        const HWND first = FindWindowExW(nullptr, GetMenu(), u"#32768", nullptr);
                        GetWindowRect(first, &place);
                        SavePicture(first, "menu");
                    }};
    // The point is 10 from the right and lower edges of a screen of 800 by 600. The menu is pushed
    // left until it ends at 800, and opens upwards, with its bottom at the point. The inner one
    // finds no room on the right and opens on the left. When the steps run out the menu ends with
    // 0.
    EXPECT_EQ(Track(790, 590), 0);
    EXPECT_EQ(place.right, 800);
    EXPECT_EQ(place.bottom, 590);
    EXPECT_EQ(inside.right, place.left);
    EXPECT_LE(inside.bottom, 600);
}

TEST_F(BoxTest, Asks) {
    const auto key = [](int code) { return [=] { Press(code); }; };
    const auto click = [](int id) { return [=] { Click(GetDlgItem(GetDialog(), id), 5, 5); }; };
    struct Case {
        const char* name;
        UINT type;
        std::vector<std::function<void()>> steps;
        int result;
    };
    // Left from the first button goes round to the last, Cancel. Esc means Cancel where there is
    // such a button, No in a box with Yes and No, and closing a box that has just OK counts as OK.
    const Case cases[] = {
        {"the first one is the default", MB_YESNOCANCEL | MB_ICONQUESTION, {key(VK_RETURN)}, IDYES},
        {"Tab leads on", MB_YESNOCANCEL | MB_ICONWARNING, {key(VK_TAB), key(VK_RETURN)}, IDNO},
        {"arrows, too", MB_YESNOCANCEL | MB_ICONERROR, {key(VK_LEFT), key(VK_SPACE)}, IDCANCEL},
        {"Esc", MB_YESNOCANCEL, {key(VK_ESCAPE)}, IDCANCEL},
        {"Esc without a Cancel button", MB_YESNO, {key(VK_ESCAPE)}, IDNO},
        {"the mouse", MB_OKCANCEL | MB_ICONINFORMATION, {click(IDCANCEL)}, IDCANCEL},
        {"closed",
         MB_OK,
         {[] {
             AddDeviceEvent({DeviceEvent::CloseAsked, GetDialog()});
         }},
         IDOK},
    };
    // Holds the focus before each box, so the test can see that it comes back to the very control
    // that had it.
    const HWND button = Make(u"BUTTON", 7, u"Delete", 0, {10, 10, 100, 33});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        SetFocus(button);
        Person person;
        person.steps = c.steps;
        // Put before the steps of the case, as the first of them may already close the box.
        person.steps.insert(person.steps.begin(), [&] {
            EXPECT_FALSE(IsWindowEnabled(host));
            SavePicture(GetDialog(), c.name);
        });
        EXPECT_EQ(MessageBoxW(host, u"Save changes to the file?\n/home/anna/Plans/Ground floor.qmd", u"Plan", c.type),
                  c.result);
        EXPECT_TRUE(IsWindowEnabled(host));
        EXPECT_EQ(GetFocus(), button);
    }
}

/// As the dialogs of the engine are: a table and a procedure.
struct TextDialog {
    // Goes into the field 102 when the dialog opens and is replaced when OK is accepted; Cancel
    // leaves it as it was.
    std::u16string text;
    // The ids of the buttons that were pressed, in order. Notifications of edit fields have a code
    // in the high word and are not noted.
    Lines heard;
    // Gets the key that an editor in place did not keep. It has to be set before such an editor is
    // used, as calling an empty function throws.
    std::function<void(int key)> hear_ended;
};

DialogTemplate MakeTextDialog() {
    using enum ControlKind;
    // The items are a tree written flat: Box and Group open a level and End closes it, so they
    // must pair up. The order of the table is also the order of the Tab key and of the question
    // that a driver reads.
    return {.number = 1936,
            .title = u"New Text object",
            .items = {{Label, 101, u"Text contents"},
                      {Edit, 102, u"", {}, DialogItem::Usual, true},
                      {Label, 103, u"Height"},
                      {Edit, 104, u"2.5"},
                      {Check, 124, u"Specify on screen", {}, DialogItem::Beside},
                      {Label, 109, u"Rotation angle"},
                      {Edit, 110, u"0"},
                      {Check, 123, u"Specify on screen", {}, DialogItem::Beside},
                      {Box},
                      {Group, 111, u"Insertion point"},
                      {Check, 122, u"Specify on screen"},
                      {Label, 0, u"X"},
                      {Edit, 112},
                      {Label, 0, u"Y"},
                      {Edit, 113},
                      {End},
                      {Group, 0, u"Direction", {}, DialogItem::Beside},
                      {Radio, 131, u"Left to right"},
                      {Radio, 132, u"Right to left"},
                      {Radio, 133, u"Top to bottom"},
                      {End},
                      {End},
                      {DefaultButton, 1, u"OK"},
                      {Button, 2, u"Cancel"},
                      {Button, 9, u"Help"}}};
}

// A dialog procedure is a plain function and cannot carry a test with it, so it finds its data
// here. SetUp points it to the state of the running test before a dialog opens.
TextDialog* dialog_state;

intptr_t HandleTextDialog(HWND dialog, UINT message, WPARAM wparam, LPARAM lparam) {
    TextDialog& state = *dialog_state;
    switch (message) {
        case WM_INITDIALOG:
            EXPECT_TRUE(GetDlgItem(dialog, 9)) << "all controls are there";
            EXPECT_FALSE(IsWindowVisible(dialog));
            CheckDlgButton(dialog, 131, true);
            SetDlgItemTextW(dialog, 102, state.text.c_str());
            return true;
        case WM_COMMAND:
            // The code of an editor in place is EN_ENDKEY with the key added, so taking it off
            // gives the key back.
            if (HighWord(wparam) & EN_ENDKEY) state.hear_ended(HighWord(wparam) - EN_ENDKEY);
            if (!HighWord(wparam)) state.heard.push_back(std::to_string(LowWord(wparam)));
            if (wparam == IDOK) {
                char16_t text[100];
                GetDlgItemTextW(dialog, 102, text, 100);
                // Returning without EndDialog keeps the dialog open after the message; the text
                // and the rest of the entries stay for another try.
                if (!*text) return MessageBoxW(dialog, u"Text string is empty", u"", MB_ICONERROR);
                state.text = text;
                EndDialog(dialog, 1);
            }
            if (wparam == IDCANCEL) EndDialog(dialog, 2);
            return true;
        case WM_CLOSE:
            // Its own number tells closing by the frame from Cancel, which gives 2.
            EndDialog(dialog, 16);
            return true;
    }
    return false;
}

class DialogTest : public BoxTest {
protected:
    TextDialog state{u"Hall"};

    void SetUp() override {
        // Without a screen: whoever drives answers.
        ControlTest::SetUp();
        dialog_state = &state;
    }
    intptr_t Open() {
        // The text is left as it is, so the cases that follow in one test start with what the one
        // before left behind.
        state.heard.clear();
        return DialogBoxParamW(MakeTextDialog(), host, HandleTextDialog, 0);
    }
};

TEST_F(DialogTest, IsAnsweredByWhoeverDrives) {
    const auto key = [](int code) { return [=] { Press(code); }; };
    struct Case {
        const char* name;
        std::vector<std::function<void()>> steps;
        intptr_t result;
        Lines heard;
        const char16_t* text;
    };
    // The first field opens with its text marked, so one letter replaces "Hall"; later cases begin
    // with that "a". Two Tabs lead from 102 over 104 to the box 124, which Space presses. Up from
    // the first radio button goes round to the last, 133. The three are one stop for Tab: from 131
    // it goes to OK and then to Cancel, which Return presses. The refusal shows a message that
    // uses up none of the steps, or the letter and the second Return would be missing.
    const Case cases[] = {
        {"typed into the first field", {key('A'), key(VK_RETURN)}, 1, {"1"}, u"a"},
        {"Tab goes by the table", {key(VK_TAB), key(VK_TAB), key(VK_SPACE), key(VK_ESCAPE)}, 2, {"124", "2"}, u"a"},
        {"arrows choose among radio buttons",
         {[] { FocusControl(GetDlgItem(GetDialog(), 131)); }, key(VK_UP), key(VK_RETURN)},
         1,
         {"133", "1"},
         u"a"},
        {"Tab goes past the others",
         {[] { FocusControl(GetDlgItem(GetDialog(), 131)); }, key(VK_TAB), key(VK_TAB), key(VK_RETURN)},
         2,
         {"2"},
         u"a"},
        {"refused, and still open", {key(VK_DELETE), key(VK_RETURN), key('B'), key(VK_RETURN)}, 1, {"1", "1"}, u"b"},
        {"closed by its frame",
         {[] {
             AddDeviceEvent({DeviceEvent::CloseAsked, GetDialog()});
         }},
         16,
         {},
         u"b"},
        {"nobody goes on", {}, 2, {"2"}, u"b"},
    };
    const HWND field = Make(u"EDIT", 7, u"", 0, {10, 10, 100, 33});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        SetFocus(field);
        Person person;
        person.steps = c.steps;
        EXPECT_EQ(Open(), c.result);
        EXPECT_EQ(state.heard, c.heard);
        EXPECT_EQ(state.text, c.text);
        EXPECT_EQ(GetFocus(), field);
    }
    // A timer always has one more message to come. It must not keep the dialog waiting for an
    // answer that nobody will give.
    SetTimer(host, 5, 10, nullptr);
    EXPECT_EQ(Open(), 2) << "nobody drives, whatever timers run";
    Person person;
    person.steps = {[&] { DestroyWindow(host); }};
    EXPECT_EQ(Open(), 2) << "its owner went";
    MSG message;
    // The loop of a dialog that loses its owner ends by itself and must not leave a WM_QUIT
    // behind, which would end the program's loop too.
    EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE)) << "the host's own loop goes on";
}

TEST_F(DialogTest, LeavesAnEditorInPlaceItsKeys) {
    HWND editor = nullptr;
    Person person;
    std::vector<int> ended;
    person.steps = {[&] {
                        editor =
                            CreateWindowExW(0, u"EDIT", u"7", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | ES_INPLACE, 0, 0,
                                            50, 15, GetDialog(), reinterpret_cast<HMENU>(77), nullptr, nullptr);
                        SetFocus(editor);
                        // All keys that a dialog would use for itself. They wait in the queue
                        // together, and the next step comes when they are done, so it sees what
                        // they led to.
                        for (const int key : {VK_TAB, VK_UP, VK_DOWN, VK_RETURN, VK_ESCAPE}) Press(key);
                    },
                    [&] {
                        EXPECT_TRUE(IsWindow(editor)) << "the dialog stays open";
                        EXPECT_EQ(GetFocus(), editor);
                        // With the editor gone, Esc belongs to the dialog again and ends it with
                        // 2.
                        DestroyWindow(editor);
                        Press(VK_ESCAPE);
                    }};
    dialog_state->hear_ended = [&](int key) { ended.push_back(key); };
    EXPECT_EQ(Open(), 2);
    EXPECT_EQ(ended, (std::vector<int>{VK_TAB, VK_UP, VK_DOWN, VK_RETURN, VK_ESCAPE}));
}

TEST_F(DialogTest, TakesPreparedAnswers) {
    // One line for each control, its id and its new value; the 1 is the button that is pressed
    // afterwards. The first answer empties the text, is refused, and the same dialog then takes
    // the second.
    DriveAnswer(ASK_DIALOG, 1, u"102=\n124=1");
    DriveAnswer(ASK_DIALOG, 1, u"102=Kitchen\n132=1");
    EXPECT_EQ(Open(), 1);
    EXPECT_EQ(state.text, u"Kitchen");
    // Marks that change are heard like presses, before the button; texts that are filled in are
    // not.
    EXPECT_EQ(state.heard, (Lines{"124", "1", "132", "1"}));
    QUESTION question;
    ASSERT_TRUE(DriveAsked(&question));
    EXPECT_EQ(question.number, 1936);
    EXPECT_EQ(std::u16string(question.title), u"New Text object");
    // The state at opening, in the order of the table: fields with their text, marks with 0 or 1.
    // Items without an id, such as the labels X and Y and the boxes, are left out.
    EXPECT_EQ(std::u16string(question.text),
              u"101=Text contents\n102=Hall\n103=Height\n104=2.5\n124=0\n109=Rotation angle\n110=0\n123=0\n"
              u"111=Insertion point\n122=0\n112=\n113=\n131=1\n132=0\n133=0\n1=OK\n2=Cancel\n9=Help");
    // The refused dialog is not asked about again; the next question is the message that it
    // showed.
    ASSERT_TRUE(DriveAsked(&question));
    EXPECT_EQ(std::u16string(question.text), u"Text string is empty");
    EXPECT_FALSE(DriveAsked(&question));
    DriveAnswer(ASK_DIALOG, 1, u"102=");
    EXPECT_EQ(Open(), 2) << "refused, and nobody says more";
}

TEST_F(DialogTest, HasRoomForAnyText) {
    // A negative height asks for the size of the letters themselves, here 20 pixels.
    const HGDIOBJ big = CreateFontW(-20, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, nullptr);
    for (const auto& [name, longer, font] :
         {std::tuple{"dialog", false, HGDIOBJ()}, {"dialog long", true, HGDIOBJ()}, {"dialog big", false, big}}) {
        SCOPED_TRACE(name);
        // The font comes before the layout, because both LayOutDialog and the measuring below have
        // to work with the same one.
        Look::SetFont(font);
        DialogTemplate made = MakeTextDialog();
        // Makes every text half as long again, as a translation might: 6 letters become 9.
        for (DialogItem& item : made.items)
            if (longer) item.text += std::u16string(item.text.size() / 2, u'x');
        const DialogLayout layout = LayOutDialog(made);
        for (size_t i = 0; i < made.items.size(); ++i) {
            const DialogItem& item = made.items[i];
            const RECT& place = layout.places[i];
            // The kinds from Group on hold others or mark an end. Those lie over their contents on
            // purpose, so they are left out of the checks for room and overlap. A new kind in the
            // enumeration has to go on the proper side of Group.
            if (item.kind >= ControlKind::Group) continue;
            EXPECT_GE(GetWidth(place), Look::Measure(item.text).cx) << item.id;
            EXPECT_TRUE(place.left >= 0 && place.right <= layout.size.cx && place.bottom <= layout.size.cy) << item.id;
            // Comparing with the items before this one covers each pair once.
            for (size_t k = 0; k < i; ++k)
                EXPECT_TRUE(made.items[k].kind >= ControlKind::Group || IsEmpty(Intersect(layout.places[k], place)))
                    << item.id << " lies over " << made.items[k].id;
        }
        Person person;
        person.steps = {[&, picture = name] {
            Run();
            SavePicture(GetDialog(), picture);
        }};
        // Opened for its picture alone; after the one step nobody goes on, and the dialog ends.
        DialogBoxParamW(made, host, HandleTextDialog, 0);
    }
    // The look must let go of the font before it is deleted.
    Look::SetFont(nullptr);
    DeleteObject(big);
}

TEST(LayoutTest, LinesUpFieldsOfAllGroups) {
    using enum ControlKind;
    // A picture 100 wide on the left, and beside it two groups whose labels differ much in length.
    const DialogTemplate made{.items = {{Box},
                                        {Picture, 1, u"", {100, 100}},
                                        {End},
                                        {Box, 0, u"", {}, DialogItem::Beside},
                                        {Group, 2, u"Text"},
                                        {Label, 0, u"Height of capital letters"},
                                        {Edit, 3},
                                        {End},
                                        {Group, 4, u"Arrows"},
                                        {Label, 0, u"Size"},
                                        {Edit, 5},
                                        {End},
                                        {End}}};
    for (const int more : {0, 100}) {
        // The first layout tells the width that the dialog needs; the second gets exactly that, or
        // 100 more.
        const DialogLayout layout = LayOutDialog(made, {LayOutDialog(made).size.cx + more, 0});
        std::map<int, RECT> places;
        // Items without an id overwrite one another under 0. The checks read ids that occur once.
        for (size_t i = 0; i < made.items.size(); ++i) places[made.items[i].id] = layout.places[i];
        // The field after the short label "Size" starts as far right as the one after the long
        // label in the other group.
        EXPECT_EQ(places[3].left, places[5].left);
        EXPECT_EQ(places[4].left, Look::Edge + 100 + Look::GroupGap) << "a picture does not need more room";
        // The right end moves along with the window, so the 100 more go to the groups.
        EXPECT_EQ(places[4].right, layout.size.cx - Look::Edge);
    }
}

/// What the pages of a sheet heard.
Lines told;
int refusing = 0;  ///< what is answered with "no"

template <int Page>
intptr_t HandlePage(HWND page, UINT message, WPARAM wparam, LPARAM lparam) {
    // Page 0 is called a, 1 is b and 2 is c, so one list shows the order across all pages.
    const std::string name(1, static_cast<char>('a' + Page));
    if (message == WM_INITDIALOG) told.push_back(name + " made");
    if (message != WM_NOTIFY) return false;
    const UINT code = reinterpret_cast<const NMHDR*>(lparam)->code;
    for (const auto& [known, text] : {std::pair{PSN_SETACTIVE, " shown"},
                                      {PSN_KILLACTIVE, " left"},
                                      {PSN_APPLY, " applied"},
                                      {PSN_RESET, " reset"},
                                      {PSN_HELP, " help"}})
        if (code == static_cast<UINT>(known)) {
            told.push_back(name + text);
            // The value returned by a dialog procedure says just that the message was handled. The
            // answer itself goes into DWLP_MSGRESULT, where 1 means no: the page stays, or nothing
            // is applied.
            SetWindowLongPtrW(page, DWLP_MSGRESULT, known == refusing);
        }
    return true;
}

TEST_F(DialogTest, TurnsPages) {
    using enum ControlKind;
    const DialogTemplate first{
        .number = 1992, .title = u"Grid", .items = {{Check, 101, u"Grid on"}, {Edit, 102, u"10"}}};
    DialogTemplate second = MakeTextDialog();
    // OK, Cancel and Help at the end of the table are dropped, as the sheet has buttons of its
    // own. They have to stay the last three there.
    second.items.resize(second.items.size() - 3);
    const PropertySheet sheet{u"Drafting Settings",
                              {{first, HandlePage<0>}, {second, HandlePage<1>}, {first, HandlePage<2>}},
                              0,
                              true,
                              [](HWND window) { MoveWindow(window, 200, 320, 400, 300, false); }};
    const auto key = [](int code) { return [=] { Press(code); }; };
    const auto next = [] {
        DriveKey(VK_CONTROL, true);
        Press(VK_TAB);
        DriveKey(VK_CONTROL, false);
    };
    // The refusal is set when its turn comes among the steps, not while the table is built.
    const auto refuse = [](int code) { return [=] { refusing = code; }; };
    struct Case {
        const char* name;
        std::vector<std::function<void()>> steps;
        bool result;
        Lines told;
    };
    // A page is made when it is first shown, so c does not occur until its tab is reached, and
    // pages never made are neither applied nor reset. Return asks the page in front whether it may
    // be left before anything is applied. In "a page that holds on" Ctrl+Tab and the first Return
    // are refused; after the refusal is lifted the second Return gets through, hence "a left"
    // three times.
    const Case cases[] = {
        {"only what was seen is applied",
         {next, key(VK_RETURN)},
         true,
         {"a made", "a shown", "a left", "b made", "b shown", "b left", "a applied", "b applied"}},
        {"the keyboard goes along",
         {next, [] { told.push_back(std::to_string(GetWindowLongPtrW(GetFocus(), GWLP_ID))); }, key(VK_ESCAPE)},
         false,
         {"a made", "a shown", "a left", "b made", "b shown", "102", "a reset", "b reset"}},
        {"cancelled", {key(VK_ESCAPE)}, false, {"a made", "a shown", "a reset"}},
        {"a page that holds on",
         {refuse(PSN_KILLACTIVE), next, key(VK_RETURN), refuse(0), key(VK_RETURN)},
         true,
         {"a made", "a shown", "a left", "a left", "a left", "a applied"}},
        {"the tabs, by the mouse and arrows",
         {[] { Click(GetDlgItem(GetDialog(), 0x3020), 60, 10); }, key(VK_RIGHT), key(VK_ESCAPE)},
         false,
         {"a made", "a shown", "a left", "b made", "b shown", "b left", "c made", "c shown", "a reset", "b reset",
          "c reset"}},
        {"help", {[] { Click(GetDlgItem(GetDialog(), 9), 5, 5); }}, false, {"a made", "a shown", "a help", "a reset"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        told.clear();
        Person person;
        person.steps = c.steps;
        person.steps.insert(person.steps.begin(), [] {
            RECT place{};
            GetWindowRect(GetDialog(), &place);
            // The function given with the sheet moved it to 320 before it was shown.
            EXPECT_EQ(place.top, 320);
            SavePicture(GetDialog(), "sheet");
        });
        person.steps.push_back([] {
            if (GetDialog()) SavePicture(GetDialog(), "sheet 2");
        });
        EXPECT_EQ(PropertySheetW(sheet, host), c.result);
        EXPECT_EQ(told, c.told);
    }
    // 12320 is 0x3020, the row of tabs that was clicked above. Naming the title of a page there
    // turns to it, so that 104, a field of the second page, can be filled in.
    DriveAnswer(ASK_DIALOG, IDOK, u"12320=New Text object\n104=7");
    EXPECT_TRUE(PropertySheetW(sheet, host));
}

TEST_F(DialogTest, ChoosesColors) {
    COLORREF own[16];
    std::fill(std::begin(own), std::end(own), RGB(255, 255, 255));
    const POINT position{300, 200};
    CHOOSECOLORW dialog{sizeof dialog, host, RGB(10, 20, 30), own, CC_RGBINIT | CC_FULLOPEN, &position};
    Person person;
    // 102 is green. Two nines replace its 20, and button 203 puts the mixed colour, 10, 99, 30,
    // among the own ones.
    person.steps = {[] { FocusControl(GetDlgItem(GetDialog(), 102)); },
                    [] { Press('9'); },
                    [] { Press('9'); },
                    [] { Click(GetDlgItem(GetDialog(), 203), 5, 5); },
                    [] { SavePicture(GetDialog(), "color"); },
                    [] { Press(VK_ESCAPE); }};
    // Cancel gives up the chosen colour, but the list of own colours has been written already.
    EXPECT_FALSE(ChooseColorW(&dialog));
    EXPECT_EQ(dialog.rgbResult, RGB(10, 20, 30));
    EXPECT_EQ(own[0], RGB(10, 99, 30)) << "own colours stay";
    // The same person goes on: the first six steps are done, so the second dialog gets just these
    // two. The click takes the own colour that was kept before.
    person.steps.insert(person.steps.end(),
                        {[] { Click(GetDlgItem(GetDialog(), 202), 5, 5); }, [] { Press(VK_RETURN); }});
    EXPECT_TRUE(ChooseColorW(&dialog));
    EXPECT_EQ(dialog.rgbResult, RGB(10, 99, 30));
    // 300 is more than a byte holds and becomes 255. Green is not named and keeps the 99 that the
    // dialog started with.
    DriveAnswer(ASK_DIALOG, IDOK, u"101=300\n103=7");
    EXPECT_TRUE(ChooseColorW(&dialog));
    EXPECT_EQ(dialog.rgbResult, RGB(255, 99, 7));
}

TEST_F(BoxTest, AsksForThePaper) {
    PRINTDLGW dialog{sizeof dialog, host, nullptr, nullptr, nullptr, PD_PRINTSETUP | PD_RETURNDC};
    // Sizes are in millimetres. The 5 at the end is the number of the paper chosen at first, A4.
    const PrinterPapers papers{{{5, u"A4,  210 x 297 (8.3 x 11.7 in.)", 210, 297}, {4, u"A3,  297 x 420", 297, 420}},
                               5};
    Person person;
    // Down goes from A4 to A3, Tab leads to the direction of the paper, and Down there lays it on
    // its side.
    person.steps = {[] { SavePicture(GetDialog(), "printer"); }, [] { Press(VK_DOWN); }, [] { Press(VK_TAB); },
                    [] { Press(VK_DOWN); }, [] { Press(VK_RETURN); }};
    ASSERT_TRUE(PrintDlgW(&dialog, papers));
    // Dots divided by dots per inch give inches, and 25.4 makes them millimetres. A3 is 297 by
    // 420, so the long side as width shows that the sheet was turned.
    const double width = GetDeviceCaps(dialog.hDC, PHYSICALWIDTH) * 25.4 / GetDeviceCaps(dialog.hDC, LOGPIXELSX);
    EXPECT_NEAR(width, 420, 0.1) << "A3 that lies on its side";
    // The device context and the memory now belong to the caller, who has to free them.
    DeleteDC(dialog.hDC);
    GlobalFree(dialog.hDevNames);
    EXPECT_FALSE(PrintDlgW(&dialog, papers)) << "nobody chose any";
}

class FileTest : public BoxTest {
protected:
    // The process id keeps test programs that run at the same time out of each other's folder,
    // which TearDown removes whole.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("morvelant-files-" + std::to_string(getpid()));
    char16_t file[200] = u"";
    // Names and patterns alternate, each ended by a zero, and an empty one ends the list. Types
    // count from 1. The chosen path is written into the 200 characters of file.
    OPENFILENAMEW dialog{sizeof dialog, nullptr, u"Drawings (*.qmd)\0*.qmd\0All (*.*)\0*.*\0", 1, file, 200};

    void SetUp() override {
        BoxTest::SetUp();
        std::filesystem::create_directories(folder / "Plans");
        for (const char* const name : {"a.qmd", "b.QMD", "notes.txt", "Plans/c.qmd", ".hidden.qmd"})
            std::ofstream(folder / name) << "x";
        text = folder.u16string();
        dialog.hwndOwner = host;
        // The dialog keeps a pointer into this string, so text must not change while the test
        // runs.
        dialog.lpstrInitialDir = text.c_str();
    }
    void TearDown() override {
        std::filesystem::remove_all(folder);
        BoxTest::TearDown();
    }
    std::u16string GetChosen() const {
        const std::u16string chosen = file;
        // Takes the folder of the test off, so that a case can say "/a.qmd". A path from elsewhere
        // comes back whole and fails the comparison visibly.
        return chosen.starts_with(text) ? chosen.substr(text.size()) : chosen;
    }

private:
    std::u16string text;
};

TEST_F(FileTest, OpensWhatIsThere) {
    const auto key = [](int code) { return [=] { Press(code); }; };
    const auto focus = [](int id) { return [=] { FocusControl(GetDlgItem(GetDialog(), id)); }; };
    // Being constants, these can be used in the steps below without a capture.
    constexpr int folder_edit = 101, up = 102, list = 103, type = 106;
    struct Case {
        const char* name;
        std::vector<std::function<void()>> steps;
        bool result;
        const char16_t* file;
    };
    // Folders come first in the list, so Home and Return open Plans. After going up again Plans is
    // still the current row, and Down reaches a.qmd. The keys type small letters, so the path
    // comes back as "/plans", though the folder on disk has a capital P and is found all the same.
    // For a name that is not there the first Return brings a message, the second closes it, and
    // Esc leaves the dialog.
    const Case cases[] = {
        {"typed", {key('A'), key(VK_OEM_PERIOD), key('Q'), key('M'), key('D'), key(VK_RETURN)}, true, u"/a.qmd"},
        {"by its first letter", {focus(list), key('B'), key(VK_RETURN)}, true, u"/b.QMD"},
        {"in a folder inside",
         {focus(list), key(VK_HOME), key(VK_RETURN), key(VK_DOWN), key(VK_RETURN)},
         true,
         u"/Plans/c.qmd"},
        {"in and out again",
         {focus(list), key(VK_HOME), key(VK_RETURN), [] { Click(GetDlgItem(GetDialog(), up), 5, 5); }, focus(list),
          key(VK_DOWN), key(VK_RETURN)},
         true,
         u"/a.qmd"},
        {"of another type", {focus(type), key(VK_DOWN), focus(list), key(VK_END), key(VK_RETURN)}, true, u"/notes.txt"},
        {"another type from the list",
         {focus(type), key(VK_SPACE), key(VK_DOWN), key(VK_RETURN), focus(list), key('N'), key(VK_RETURN)},
         true,
         u"/notes.txt"},
        {"not there", {key('Z'), key(VK_RETURN), key(VK_RETURN), key(VK_ESCAPE)}, false, u""},
        {"a double click",
         {[] {
             Click(GetDlgItem(GetDialog(), list), 50, 25);
             Click(GetDlgItem(GetDialog(), list), 50, 25);
         }},
         true,
         u"/a.qmd"},
        {"a name in a folder that was typed before",
         {focus(folder_edit), key(VK_END), key(VK_OEM_2), key('P'), key('L'), key('A'), key('N'), key('S'), key(VK_TAB),
          [] { FocusControl(GetDlgItem(GetDialog(), 105)); }, key('C'), key(VK_OEM_PERIOD), key('Q'), key('M'),
          key('D'), key(VK_RETURN)},
         true,
         u"/plans/c.qmd"},
        {"a typed folder, and the button",
         {focus(folder_edit), key(VK_END), key(VK_OEM_2), key('P'), key('L'), key('A'), key('N'), key('S'),
          [] { Click(GetDlgItem(GetDialog(), IDOK), 5, 5); }, focus(list), key('C'), key(VK_RETURN)},
         true,
         u"/plans/c.qmd"},
        {"the folder as it is typed",
         {focus(folder_edit), key(VK_END), key(VK_OEM_2), key('X'), key(VK_RETURN), key(VK_RETURN), key(VK_ESCAPE)},
         false,
         u""},
    };
    dialog.Flags = OFN_FILEMUSTEXIST;
    dialog.preview = [](HDC dc, const RECT& rect, const char16_t*) { Look::Fill(dc, rect, Look::Pressed); };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        *file = 0;
        // Cases that switch to another type leave their choice here, and the next one must start
        // with drawings again.
        dialog.nFilterIndex = 1;
        Person person;
        person.steps = c.steps;
        // Goes in as the second step, so the picture shows what the first one did. Every case
        // therefore needs at least one step.
        person.steps.insert(person.steps.begin() + 1, [&] {
            if (GetDialog()) SavePicture(GetDialog(), std::string("file ") + c.name);
        });
        EXPECT_EQ(GetOpenFileNameW(&dialog), c.result);
        EXPECT_EQ(GetChosen(), c.file);
    }
}

TEST_F(FileTest, AsksBeforeItOverwritesTheFinalName) {
    dialog.Flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST;
    // Adds the ending that belongs to the type: 1 gives ".qmd" and 2 gives ".qmt".
    dialog.finish = [](std::u16string_view path, int type) {
        return std::u16string(path) + (type == 1 ? u".qmd" : u".qmt");
    };
    // The typed "a" does not exist, but "a.qmd" does, so the question has to be asked about the
    // finished name. After No the dialog goes on with the next answer, whose "a.qmt" is new and
    // needs no question.
    DriveAnswer(ASK_SAVE_FILE, 1, u"a");
    DriveAnswer(ASK_MESSAGE, IDNO, nullptr);
    DriveAnswer(ASK_SAVE_FILE, 2, u"a");
    EXPECT_TRUE(GetSaveFileNameW(&dialog));
    EXPECT_EQ(GetChosen(), u"/a.qmt");
    EXPECT_EQ(dialog.nFilterIndex, 2u);
    QUESTION question;
    // The first question is the dialog itself, the second the one about overwriting, and that one
    // stays in the variable.
    ASSERT_TRUE(DriveAsked(&question) && DriveAsked(&question));
    EXPECT_NE(std::u16string(question.text).find(u"a.qmd"), std::u16string::npos);
    // There is no folder of that name, so a message comes instead of a result. With no answer left
    // after it, the dialog is given up.
    DriveAnswer(ASK_SAVE_FILE, 1, u"nowhere/a");
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    EXPECT_FALSE(GetSaveFileNameW(&dialog));
}

TEST_F(FileTest, BrowsesFolders) {
    dialog.lpstrFilter = nullptr;
    Person person;
    person.steps = {[] { FocusControl(GetDlgItem(GetDialog(), 103)); }, [] { SavePicture(GetDialog(), "folder"); },
                    [] { Press(VK_RETURN); }};
    EXPECT_TRUE(BrowseForFolder(&dialog));
    EXPECT_EQ(GetChosen(), u"/Plans");
}

TEST_F(FileTest, GrowsWithItsWindow) {
    Person person;
    RECT before{}, after{}, buttons{};
    person.steps = {
        [&] {
            GetWindowRect(GetDlgItem(GetDialog(), 103), &before);
            RECT place{};
            GetWindowRect(GetDialog(), &place);
            // Tells the dialog that its frame was pulled 100 wider and 50 higher, as a screen
            // would; the next step sees the controls moved.
            AddDeviceEvent(
                {DeviceEvent::Moved, GetDialog(), {place.left, place.top, place.right + 100, place.bottom + 50}});
        },
        [&] {
            GetWindowRect(GetDlgItem(GetDialog(), 103), &after);
            GetWindowRect(GetDlgItem(GetDialog(), IDCANCEL), &buttons);
            RECT place{};
            GetWindowRect(GetDialog(), &place);
            // The buttons keep their distance from the lower right corner, while the list takes up
            // all that was gained.
            EXPECT_EQ(place.right - buttons.right, Look::Edge);
            EXPECT_EQ(place.bottom - buttons.bottom, Look::Edge);
            // Asks for a width of 50, far less than the controls need; the dialog has to hold
            // against it.
            AddDeviceEvent({DeviceEvent::Moved, GetDialog(), {place.right - 50, place.top, place.right, place.bottom}});
        },
        [&] {
            RECT place{};
            GetWindowRect(GetDialog(), &place);
            EXPECT_GE(GetWidth(place), GetWidth(before)) << "no smaller than its texts";
        }};
    EXPECT_FALSE(GetOpenFileNameW(&dialog));
    EXPECT_EQ(GetWidth(after), GetWidth(before) + 100);
    EXPECT_EQ(GetHeight(after), GetHeight(before) + 50);
}

}  // namespace
