// window_test.cpp: windows as a host uses them, driven through the real queue and without a screen.
#include "platform/windows/window.h"

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "platform/graphics/region.h"
#include "platform/windows/message.h"
#include "tests/platform/hearing.h"
#include "tests/platform/noting_presenter.h"

#include <gtest/gtest.h>

namespace {

// Gives each test a visible host at 100,50 on the screen with a child at 20,30 inside it, so the
// child's own origin is at 120,80. The windows write what reaches them into the shared list heard,
// and React adds a test's own handler for one message of one window.
class WindowTest : public testing::Test {
protected:
    HWND host = nullptr, child = nullptr;

    void SetUp() override {
        RegisterHearingClasses();
        // Time moves only when a test drives it, so timers and double clicks come out the same on
        // each run.
        DriveClock(0);
        host = CreateWindowExW(0, u"Plain", u"host", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 50, 400, 300, nullptr,
                               nullptr, nullptr, nullptr);
        child = Make(u"child", 20, 30, 100, 80);
        // Drops what the creation of the windows caused, so that a test starts with an empty list.
        Settle();
    }
    void TearDown() override {
        // The windows go first, because they still add lines to heard while they are destroyed.
        DestroyWindow(host);
        heard.clear();
        reactions.clear();
        DriveReset();
    }

    HWND Make(const char16_t* title, int x, int y, int width, int height, DWORD style = 0, DWORD ex_style = 0,
              HWND parent = nullptr, const char16_t* name = u"DoubleClicks") {
        // Without a parent of its own the window becomes a child of the host, and x and y count
        // from the parent's client area.
        return CreateWindowExW(ex_style, name, title, WS_CHILD | WS_VISIBLE | style, x, y, width, height,
                               parent ? parent : host, nullptr, nullptr, nullptr);
    }

    /// Handles all there is and forgets it.
    void Settle() {
        Run();
        heard.clear();
    }
    /// Handles what waits, without waiting for more.
    static Lines Run() {
        // Forgets earlier lines first. What a call sends at once, as SetFocus does, must therefore
        // be read from heard before the next Run.
        heard.clear();
        TakeMessages();
        return heard;
    }

    /// A pixel of the host's client area as RRGGBB.
    uint32_t GetPicturePixel(int x, int y) const {
        SIZE size;
        int stride;
        const uint32_t* const pixels = DrivePicture(host, &size, &stride);
        // The stride counts pixels, not bytes. The value for a missing picture or a place beyond
        // it has its top byte set, so it equals no RRGGBB colour.
        return pixels && x < size.cx && y < size.cy ? pixels[y * stride + x] : 0xFF000000;
    }
    static void Fill(HDC dc, RECT rect, COLORREF color) {
        // A COLORREF keeps red in its lowest byte, while the picture has it in the highest:
        // RGB(255, 0, 0) is read back as 0xFF0000.
        const HGDIOBJ brush = CreateSolidBrush(color);
        FillRect(dc, &rect, brush);
        DeleteObject(brush);
    }
};

TEST_F(WindowTest, TakesPostedAndInputInOrderThenPaintsThenTimers) {
    // The timer is already due when the clock stands at 20, and still has to wait behind
    // everything else.
    SetTimer(child, 7, 1, nullptr);
    DriveClock(20);
    // Two calls before the next paint make a single WM_PAINT.
    InvalidateRect(child, nullptr, false);
    InvalidateRect(child, nullptr, false);
    PostMessageW(child, WM_USER, 1, 0);
    DriveMouse(child, WM_MOUSEMOVE, 5, 6, 0);
    PostMessageW(child, WM_USER, 2, 0);
    // Ends the timer while it is still waiting. Had it come before the paint, its line would be in
    // the list.
    React(child, WM_PAINT, [&](WPARAM, LPARAM) { KillTimer(child, 7); });
    React(child, WM_USER, [&](WPARAM which, LPARAM) {
        // A sent message is handled inside the call, so command 3 is heard before the move that
        // was queued earlier.
        if (which == 1) SendMessageW(child, WM_COMMAND, 3, 0);
    });
    EXPECT_EQ(Run(), (Lines{"child user 1", "child command 3", "child move 5,6", "child user 2", "child paint"}));
    SetTimer(child, 7, 1, nullptr);
    DriveClock(9);
    EXPECT_EQ(Run(), Lines{}) << "a timer of 1 ms runs every 10";
    DriveClock(1);
    EXPECT_EQ(Run(), Lines{"child timer 7"});
}

TEST_F(WindowTest, KeepsOnlyTheLatestMoveOfADeviceButEveryPostedOne) {
    DriveMouse(child, WM_MOUSEMOVE, 1, 1, 0);
    DriveKeyState(VK_CONTROL, -1);
    PostMessageW(child, WM_USER, 0, 0);
    DriveKeyState(VK_CONTROL, 0);
    // This move takes the place of the first one in the queue, so it is heard ahead of the message
    // that was posted between them. The 4 in its line is MK_SHIFT.
    DriveMouse(child, WM_MOUSEMOVE, 2, 2, MK_SHIFT);
    React(child, WM_USER, [](WPARAM, LPARAM) {
        POINT pointer;
        GetCursorPos(&pointer);
        // The host at 100, the child at 20 in it and the pointer at 2 make 122.
        EXPECT_EQ(pointer.x, 122) << "where it is by now";
        EXPECT_TRUE(GetKeyState(VK_CONTROL) < 0) << "as when it was posted";
    });
    EXPECT_EQ(Run(), (Lines{"child move 2,2 4", "child user"}));
    // The position is packed into LPARAM with x in the low word, so a plain 1 means 1,0.
    for (int x : {1, 2, 3}) PostMessageW(child, WM_MOUSEMOVE, 0, x);
    EXPECT_EQ(Run(), (Lines{"child move 1,0", "child move 2,0", "child move 3,0"}));
}

TEST_F(WindowTest, MovesToWhereAButtonIsPressedAndMakesDoubleClicks) {
    // A press at a new place is preceded by a move to it. That move carries just the Shift key, 4,
    // and the press adds the left button, 1, which makes 5.
    DriveMouse(child, WM_LBUTTONDOWN, 10, 20, MK_SHIFT);
    DriveMouse(child, WM_LBUTTONUP, 10, 20, 0);
    // One pixel aside and with the clock standing still, this still counts as the second press of
    // a double click.
    DriveMouse(child, WM_LBUTTONDOWN, 11, 20, 0);
    EXPECT_EQ(Run(), (Lines{"child move 10,20 4", "child press 10,20 5", "child release 10,20", "child move 11,20",
                            "child double 11,20 1"}));
    DriveMouse(child, WM_LBUTTONUP, 11, 20, 0);
    DriveClock(501);
    DriveMouse(child, WM_LBUTTONDOWN, 11, 20, 0);
    EXPECT_EQ(Run(), (Lines{"child release 11,20", "child press 11,20 1"})) << "too late for a double click";

    const HWND plain = Make(u"plain", 200, 0, 50, 50, 0, 0, nullptr, u"Plain");
    // Brings the pointer to its place beforehand, so that no move is heard before the presses.
    DriveMouse(plain, WM_LBUTTONUP, 5, 5, 0);
    Settle();
    // The class Plain does not ask for double clicks and gets two ordinary presses.
    for (int i = 0; i < 2; ++i) DriveMouse(plain, WM_LBUTTONDOWN, 5, 5, 0);
    EXPECT_EQ(Run(), (Lines{"plain press 5,5 1", "plain press 5,5 1"}));
    // Posted presses are passed on as they are, even to a class that takes double clicks.
    for (int i = 0; i < 2; ++i) PostMessageW(child, WM_LBUTTONDOWN, 1, 0);
    EXPECT_EQ(Run(), (Lines{"child press 0,0 1", "child press 0,0 1"}));
}

TEST_F(WindowTest, HandsTheFocusOver) {
    const HWND other = Make(u"other", 200, 0, 50, 50);
    const HWND inner = Make(u"inner", 0, 0, 10, 10, 0, 0, other);
    Settle();
    EXPECT_EQ(SetFocus(child), host);
    SetFocus(inner);
    // The messages are sent within SetFocus, so they can be read without Run, and the old window
    // hears of it before the new one.
    EXPECT_EQ(heard, (Lines{"host unfocus", "child focus", "child unfocus", "inner focus"}));
    heard.clear();
    DestroyWindow(inner);
    EXPECT_EQ(heard, (Lines{"inner unfocus", "other focus", "inner destroy"})) << "the parent takes over";
    EnableWindow(other, false);
    // A disabled window cannot take the focus, and by now the host has it instead of the one just
    // disabled.
    EXPECT_FALSE(SetFocus(other));
    EXPECT_EQ(GetFocus(), host);

    // A message box gives it back to the control that had it; a menu does not touch it.
    SetFocus(child);
    heard.clear();
    const HMENU menu = CreatePopupMenu();
    // No answer has been prepared, so the menu returns as dismissed and does not wait.
    TrackPopupMenu(menu, 0, 0, 0, 0, child, nullptr);
    DestroyMenu(menu);
    EXPECT_EQ(heard, Lines{});
    MessageBoxW(child, u"Text", u"Caption", MB_OK);
    EXPECT_EQ(heard, (Lines{"child unfocus", "host focus", "host unfocus", "child focus"}));
}

TEST_F(WindowTest, SendsKeysToTheFocusWithTheStateOfTheirTime) {
    SetFocus(child);
    heard.clear();
    std::vector<bool> shift;
    // Notes Shift at the time each key is handled. All four keys are queued before that, and Shift
    // is already up again by then.
    React(child, WM_KEYDOWN, [&](WPARAM, LPARAM) { shift.push_back(GetKeyState(VK_SHIFT) < 0); });
    for (const auto& [key, down] : {std::pair{int('A'), 1}, {VK_SHIFT, 1}, {int('A'), 1}, {VK_SHIFT, 0}})
        DriveKey(key, down);
    // A without Shift gives 97, a small letter, and with it 65. Shift itself, key 16, makes no
    // character.
    EXPECT_EQ(Run(), (Lines{"child key 65", "child char 97", "child key 16", "child key 65", "child char 65",
                            "child key up 16"}));
    EXPECT_EQ(shift, (std::vector<bool>{false, true, true}));
    EXPECT_FALSE(GetKeyState(VK_SHIFT) < 0);

    // In a key state, 1 means switched on and a negative value means held down.
    DriveKeyState(VK_CAPITAL, 1);
    PostMessageW(child, WM_KEYDOWN, 'B', 0);
    DriveKeyState(VK_CAPITAL, 0);
    React(child, WM_KEYDOWN, [&](WPARAM, LPARAM) { EXPECT_EQ(GetKeyState(VK_CAPITAL), 1); });
    EXPECT_EQ(Run(), (Lines{"child key 66", "child char 66"}));
}

TEST_F(WindowTest, FollowsThePointerOutOfTheWindow) {
    const auto track = [&](WPARAM, LPARAM) {
        // Such a request is used up by one leave message, so the handler renews it at each move
        // over the child.
        TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, child, 0};
        TrackMouseEvent(&leave);
    };
    React(child, WM_MOUSEMOVE, track);
    DriveMouse(child, WM_MOUSEMOVE, 1, 1, 0);
    Settle();
    SetCapture(child);
    DriveMouse(host, WM_MOUSEMOVE, 0, 0, 0);
    // The host's 0,0 is seen from the child, whose origin is at 20,30. With the capture the
    // pointer has not left it.
    EXPECT_EQ(Run(), Lines{"child move -20,-30"}) << "captured";
    AddDeviceEvent({DeviceEvent::PointerLeft, host});
    EXPECT_EQ(Run(), Lines{}) << "it still hears of the pointer";
    ReleaseCapture();
    DriveMouse(host, WM_MOUSEMOVE, 1, 0, 0);
    EXPECT_EQ(Run(), (Lines{"child leave", "host move 1,0"}));
    DriveMouse(host, WM_MOUSEMOVE, 2, 0, 0);
    EXPECT_EQ(Run(), Lines{"host move 2,0"}) << "only once";
    // The pointer is over the host, so a request for the child is answered with a leave straight
    // away.
    track(0, 0);
    EXPECT_EQ(Run(), Lines{"child leave"}) << "the pointer had left before anybody asked";

    SetFocus(child);
    DriveWheel(host, 300, 10, -120, MK_CONTROL);
    // The host's 300,10 is 400,60 on the screen. The last number is the wheel's WPARAM: the turn
    // of -120 in the high word and MK_CONTROL, 8, in the low one.
    EXPECT_EQ(Run(), Lines{"child wheel 400,60 " + std::to_string(uint32_t(-120) << 16 | 8)})
        << "the focus counts, and the place on the screen";

    DriveMouse(host, WM_MOUSEMOVE, 3, 0, 0);
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, host, 0};
    TrackMouseEvent(&leave);
    // A request for the child, which the pointer is not over, must not push out the one the host
    // has just made. Settle swallows the child's own leave.
    track(0, 0);
    Settle();
    DriveMouse(child, WM_MOUSEMOVE, 1, 1, 0);
    EXPECT_EQ(Run(), (Lines{"host leave", "child move 1,1"})) << "whatever others ask for";
}

TEST_F(WindowTest, LaysOutFrameAndTellsTheSizeAtOnce) {
    const HWND framed = Make(u"framed", 0, 0, 100, 90, WS_VSCROLL | WS_HSCROLL | WS_BORDER, WS_EX_CLIENTEDGE);
    Settle();
    MoveWindow(framed, 10, 10, 200, 150, false);
    // The border takes 1 and the client edge 2 on each side, and a scroll bar takes 17: 200 - 6 -
    // 17 is 177 and 150 - 6 - 17 is 127. It is heard without Run because it is sent within
    // MoveWindow.
    EXPECT_EQ(heard, Lines{"framed size 177x127"});
    RECT rect;
    GetClientRect(framed, &rect);
    EXPECT_EQ(rect.right, 200 - 2 * 3 - 17);
    GetWindowRect(framed, &rect);
    EXPECT_EQ(rect.left, 110);
    EXPECT_EQ(rect.right - rect.left, 200);
    POINT point{};
    ClientToScreen(framed, &point);
    // Host at 100, window at 10 and a frame of 3 make 113.
    EXPECT_EQ(point.x, 113);
    EXPECT_EQ(Run(), Lines{}) << "nobody asked for painting";
    EXPECT_EQ(GetPicturePixel(10, 10), 0xA0A0A0u) << "the frame is drawn all the same";
}

TEST_F(WindowTest, PaintsWhatIsInvalidAndCutsTheRest) {
    const RECT part{10, 10, 20, 20};
    InvalidateRect(child, &part, false);
    React(child, WM_PAINT, [&](WPARAM, LPARAM) {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(child, &paint);
        Fill(dc, {0, 0, 1000, 1000}, RGB(255, 0, 0));
        // The line is noted before this handler runs, so the size is 1 during the first paint.
        // Without that condition each paint would ask for another and Run would not come to an
        // end.
        if (heard.size() == 1) InvalidateRect(child, &part, false);
        EndPaint(child, &paint);
        pass_on = false;
    });
    Run();
    EXPECT_EQ(heard, (Lines{"child paint", "child paint"})) << "what becomes invalid meanwhile stays so";
    // The part starts at 10,10 in the child, which is 30,40 in the host, and ends before 40,50.
    // The next two points lie just outside it.
    EXPECT_EQ(GetPicturePixel(30, 40), 0xFF0000u);
    EXPECT_NE(GetPicturePixel(29, 40), 0xFF0000u);
    EXPECT_NE(GetPicturePixel(40, 50), 0xFF0000u);

    const HDC dc = GetDC(child);
    // Far larger than the child on purpose: the DC must cut it to 20 to 119 across and 30 to 109
    // down.
    Fill(dc, {-50, -50, 1000, 1000}, RGB(0, 0, 255));
    ReleaseDC(child, dc);
    EXPECT_EQ(GetPicturePixel(119, 109), 0x0000FFu);
    EXPECT_NE(GetPicturePixel(120, 109), 0x0000FFu);
    EXPECT_NE(GetPicturePixel(19, 30), 0x0000FFu);
}

TEST_F(WindowTest, PaintsParentsBeforeTheirChildren) {
    const HWND clipping = Make(u"clipping", 200, 0, 100, 100, WS_CLIPCHILDREN);
    const HWND inner = Make(u"inner", 0, 0, 50, 50, 0, 0, clipping);
    Settle();
    InvalidateRect(host, nullptr, false);
    EXPECT_EQ(Run(), (Lines{"host paint", "child paint", "clipping paint", "inner paint"}));
    // With WS_CLIPCHILDREN the area of the inner window is left out, so that window does not
    // become invalid.
    InvalidateRect(clipping, nullptr, false);
    EXPECT_EQ(Run(), Lines{"clipping paint"});
    const HDC dc = GetDC(clipping);
    Fill(dc, {0, 0, 100, 100}, RGB(0, 255, 0));
    ReleaseDC(clipping, dc);
    // The inner window covers 200 to 249 of the host, so 250 is the first column the parent may
    // draw.
    EXPECT_EQ(GetPicturePixel(250, 0), 0x00FF00u);
    EXPECT_NE(GetPicturePixel(249, 0), 0x00FF00u);

    // A frame that paints a child from its own WM_PAINT.
    React(clipping, WM_PAINT, [&](WPARAM, LPARAM) {
        PAINTSTRUCT paint;
        // BeginPaint makes the inner window valid, which is why it gets no paint message of its
        // own afterwards.
        Fill(BeginPaint(inner, &paint), {0, 0, 50, 50}, RGB(1, 2, 3));
        EndPaint(inner, &paint);
    });
    // Without this style the inner window becomes invalid together with its parent, so the
    // parent's handler has something to paint in it.
    SetWindowLongPtrW(clipping, GWL_STYLE, GetWindowLongPtrW(clipping, GWL_STYLE) & ~WS_CLIPCHILDREN);
    InvalidateRect(clipping, nullptr, false);
    EXPECT_EQ(Run(), Lines{"clipping paint"});
    EXPECT_EQ(GetPicturePixel(210, 10), 0x010203u);

    // A child that is painted first is not painted over.
    React(host, WM_PAINT, [&](WPARAM, LPARAM) {
        PAINTSTRUCT paint;
        Fill(BeginPaint(host, &paint), {0, 0, 400, 300}, RGB(9, 9, 9));
        EndPaint(host, &paint);
    });
    InvalidateRect(host, nullptr, false);
    // Paints this window, and through its handler the inner one, ahead of the host. The host then
    // fills its whole area, but what was painted before is no longer part of what it may draw.
    UpdateWindow(clipping);
    Run();
    EXPECT_EQ(GetPicturePixel(210, 10), 0x010203u);
    EXPECT_EQ(GetPicturePixel(390, 290), 0x090909u);
    reactions.erase({host, WM_PAINT});

    ShowWindow(clipping, SW_HIDE);
    EXPECT_EQ(Run(), Lines{"host paint"}) << "what lay below";
}

TEST_F(WindowTest, AnswersNothingForDeadWindows) {
    const HWND inner = Make(u"inner", 0, 0, 10, 10, 0, 0, child);
    // Its window is gone before the message can be handled, and Run has to get along with that.
    PostMessageW(inner, WM_USER, 0, 0);
    DestroyWindow(child);
    Run();
    // A destroyed window, one that went with its parent, null, and a number that never was a
    // window.
    for (const HWND dead : {child, inner, HWND(nullptr), HWND(12345)}) {
        PAINTSTRUCT paint;
        RECT rect;
        MSG message;
        EXPECT_FALSE(IsWindow(dead));
        EXPECT_FALSE(InvalidateRect(dead, nullptr, false));
        EXPECT_FALSE(SetWindowTextW(dead, u"x"));
        EXPECT_FALSE(MoveWindow(dead, 0, 0, 1, 1, true));
        EXPECT_FALSE(GetClientRect(dead, &rect));
        EXPECT_FALSE(BeginPaint(dead, &paint));
        EXPECT_FALSE(DestroyWindow(dead));
        EXPECT_EQ(SendMessageW(dead, WM_USER, 0, 0), 0);
        // For GetMessageW null stands for all windows and is no error.
        if (!dead) continue;
        EXPECT_EQ(GetMessageW(&message, dead, 0, 0), -1);
    }
    // Fails for its dead parent, while the next call fails for a class nobody registered.
    EXPECT_FALSE(CreateWindowExW(0, u"Plain", u"", WS_CHILD, 0, 0, 1, 1, child, nullptr, nullptr, nullptr));
    EXPECT_FALSE(CreateWindowExW(0, u"Unknown", u"", WS_CHILD, 0, 0, 1, 1, host, nullptr, nullptr, nullptr));
}

TEST_F(WindowTest, SurvivesWindowsThatEndEachOther) {
    const HWND inner = Make(u"inner", 0, 0, 10, 10, 0, 0, child);
    // From its own handler, and from that of a child that is itself about to go.
    React(inner, WM_DESTROY, [&](WPARAM, LPARAM) { DestroyWindow(child); });
    // The press destroys the inner window, whose handler then destroys the child around it while
    // the inner one is still on its way out.
    React(inner, WM_LBUTTONDOWN, [&](WPARAM, LPARAM) { DestroyWindow(inner); });
    DriveMouse(inner, WM_LBUTTONDOWN, 1, 1, 0);
    DriveMouse(inner, WM_LBUTTONUP, 1, 1, 0);
    Run();
    EXPECT_FALSE(IsWindow(inner));
    EXPECT_FALSE(IsWindow(child));
    // The inner window's 1,1 is 21,31 in the host. The release is the last line but one.
    EXPECT_EQ(heard[heard.size() - 2], "host release 21,31") << "what lies below gets the rest";
}

/// As a command, a dialog and a message box do: a loop inside a handler, which passes the end of the program on.
void RunLoop(int depth, std::vector<int>& ends) {
    // Declared outside the loop because its wParam is needed afterwards: it holds the exit code
    // that WM_QUIT brought.
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0) DispatchMessageW(&message);
    ends.push_back(depth);
    // Every loop but the outermost, of depth 0, passes the code on; GetMessageW takes the quit
    // message away, so the next loop out needs a new one.
    if (depth) PostQuitMessage(static_cast<int>(message.wParam));
}

TEST_F(WindowTest, EndsNestedLoops) {
    std::vector<int> ends;
    int depth = 0;
    React(child, WM_USER, [&](WPARAM, LPARAM) {
        if (depth == 3) {
            DestroyWindow(child);
            PostQuitMessage(5);
            return;
        }
        // Has to be posted before the loop starts, because that loop finds it and goes one level
        // deeper. After depths 1, 2 and 3 the handler ends the program instead, and the loops
        // return as 3, 2, 1, 0.
        PostMessageW(child, WM_USER, 0, 0);
        RunLoop(++depth, ends);
    });
    PostMessageW(child, WM_USER, 0, 0);
    RunLoop(0, ends);
    EXPECT_EQ(ends, (std::vector<int>{3, 2, 1, 0}));
    EXPECT_FALSE(IsWindow(child));
}

TEST_F(WindowTest, AsksTheIdleHookBeforeItSleeps) {
    int calls = 0;
    // The counter travels through the data pointer, as the hook is a plain function and can
    // capture nothing.
    DriveIdle(
        [](void* data) -> BOOL {
            // The clock stands still: without this the timer would never come.
            if (++*static_cast<int*>(data) == 3) DriveClock(500);
            return true;
        },
        &calls);
    // Due at 500, just where the third call of the hook puts the clock. The first two calls change
    // nothing, and the hook is asked again.
    SetTimer(child, 349, 500, nullptr);
    MSG message;
    EXPECT_EQ(GetMessageW(&message, nullptr, 0, 0), 1);
    EXPECT_EQ(message.message, UINT(WM_TIMER));
    EXPECT_EQ(calls, 3);
    DriveIdle(nullptr, nullptr);
    EXPECT_EQ(GetMessageW(&message, nullptr, 0, 0), 0) << "without a screen and on a stopped clock, nothing can come";
}

TEST_F(WindowTest, AsksWithMenusAndBoxes) {
    const HMENU menu = CreatePopupMenu(), inner = CreatePopupMenu();
    AppendMenuW(menu, MF_STRING, 1, u"Exit");
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    AppendMenuW(menu, MF_CHECKED | MF_GRAYED, 2, u"Copy\tCtrl+C");
    AppendMenuW(inner, MF_STRING, 1102, u"Endpoint");
    AppendMenuW(menu, MF_POPUP, reinterpret_cast<uintptr_t>(inner), u"Snap");
    // The inner menu already hangs in the outer one, so taking that in turn would close a circle.
    EXPECT_FALSE(AppendMenuW(inner, MF_POPUP, reinterpret_cast<uintptr_t>(menu), u"Round in circles"));

    struct Case {
        const char* name;
        int answer;
        UINT flags;
        int result;
        Lines heard;
    };
    // With TPM_RETURNCMD the result is the chosen id, or 0 if nothing could be chosen. Without it
    // the result is 1 even when the menu is dismissed, and a choice is heard as a command.
    const Case cases[] = {
        {"returned", 1102, TPM_RETURNCMD | TPM_NONOTIFY, 1102, {}},
        {"posted", 1, 0, 1, {"child command 1"}},
        {"greyed", 2, TPM_RETURNCMD, 0, {}},
        {"not in the menu", 77, TPM_RETURNCMD, 0, {}},
        {"dismissed", 0, 0, 1, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The answer has to be there before the menu is asked for, because nobody is there to
        // choose.
        DriveAnswer(ASK_MENU, c.answer, nullptr);
        EXPECT_EQ(TrackPopupMenu(menu, c.flags, 0, 0, 0, child, nullptr), c.result);
        EXPECT_EQ(Run(), c.heard);
        QUESTION question;
        ASSERT_TRUE(DriveAsked(&question));
        // Each item is a line of id, tab and text. The star marks a checked item and the minus a
        // greyed one, an empty line is the separator, and the items of a submenu follow with a tab
        // before them.
        EXPECT_EQ(std::u16string(question.text), u"1\tExit\n\n2*-\tCopy\tCtrl+C\n\tSnap\n\t1102\tEndpoint\n");
    }
    DestroyMenu(menu);
    EXPECT_FALSE(DestroyMenu(inner)) << "it went with the other";

    DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
    EXPECT_EQ(MessageBoxW(child, u"Close?", u"Name", MB_YESNO | MB_ICONQUESTION), IDYES);
    // A prepared answer serves once. With none left the box gives the declining one, IDNO, or IDOK
    // where there is just that button.
    EXPECT_EQ(MessageBoxW(child, u"Close?", u"Name", MB_YESNO | MB_ICONQUESTION), IDNO);
    EXPECT_EQ(MessageBoxW(child, u"Done", u"Name", MB_OK), IDOK);
    QUESTION question;
    // The oldest question comes out first, so this is "Close?" and not "Done".
    ASSERT_TRUE(DriveAsked(&question));
    EXPECT_EQ(std::u16string(question.text), u"Close?");

    PRINTDLGW print{sizeof print, child, nullptr, nullptr, nullptr, PD_PRINTSETUP | PD_RETURNDC};
    EXPECT_FALSE(PrintDlgW(&print));
    EXPECT_EQ(CommDlgExtendedError(), 0u) << "cancelled is no error";

    char16_t file[20] = u"a.qmd";
    // The filter is a list of names and patterns, each ended by a zero. The literal's own final
    // zero is the second one that closes the list.
    OPENFILENAMEW dialog{sizeof dialog, child, u"Drawings\0*.qmd\0All\0*.*\0", 1, file, 20};
    EXPECT_FALSE(GetOpenFileNameW(&dialog));
    // The 2 is the filter the user picks, which comes back in nFilterIndex.
    DriveAnswer(ASK_OPEN_FILE, 2, u"/tmp/b.qmd");
    EXPECT_TRUE(GetOpenFileNameW(&dialog));
    EXPECT_EQ(std::u16string(file), u"/tmp/b.qmd");
    EXPECT_EQ(dialog.nFilterIndex, 2u);
    // Takes out all questions, so that the last one stays in the variable. Its text still starts
    // with a.qmd, so the cancelled dialog left the name alone.
    while (DriveAsked(&question)) {
    }
    EXPECT_EQ(std::u16string(question.text), u"a.qmd\nDrawings\t*.qmd\nAll\t*.*");
    // The buffer holds 20 units, and a name that does not fit makes the call fail.
    DriveAnswer(ASK_OPEN_FILE, 2, u"/a name that is too long for the room");
    EXPECT_FALSE(GetOpenFileNameW(&dialog));
}

TEST_F(WindowTest, ScrollsWithTheThumbUnderTheMouse) {
    // Two arrow buttons of 17 leave a track of 200 for the thumb.
    const HWND scrolled = Make(u"it", 200, 0, 100, 17 + 17 + 200, WS_VSCROLL);
    // With a range of 1 to 1000 and a page of 100, the last position is 1000 - 100 + 1 = 901. The
    // thumb takes a tenth of the track, 20, and so has 180 to move in.
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL, 1, 1000, 100, 1};
    SetScrollInfo(scrolled, SB_VERT, &info, true);
    // The engine halves what it is told, as after a zoom; the thumb must not jump.
    React(scrolled, WM_VSCROLL, [&](WPARAM what, LPARAM) {
        SCROLLINFO back{sizeof back, SIF_POS, 0, 0, 0, int(what >> 16) / 2};
        if ((what & 0xFFFF) == SB_THUMBTRACK) SetScrollInfo(scrolled, SB_VERT, &back, true);
    });
    Settle();
    // Builds the line for a WPARAM with the position in the high word and the code in the low one.
    const auto scroll = [](int code, int position) { return "it vscroll " + std::to_string(position << 16 | code); };
    DriveMouse(scrolled, WM_LBUTTONDOWN, 90, 20, 0);
    // Half of the 180 pixels is half of the 900 steps, so 1 + 450 gives 451.
    DriveMouse(scrolled, WM_MOUSEMOVE, 90, 20 + 90, 0);
    EXPECT_EQ(Run(), Lines{scroll(SB_THUMBTRACK, 451)});
    // The full 180 pixels lead to 901, even with the pointer far to the side and the position
    // halved by the handler in between. The drag is measured from where it began.
    DriveMouse(scrolled, WM_MOUSEMOVE, -500, 20 + 180, 0);
    DriveMouse(scrolled, WM_LBUTTONUP, -500, 20 + 180, 0);
    EXPECT_EQ(Run(), (Lines{scroll(SB_THUMBTRACK, 901), scroll(SB_THUMBPOSITION, 901), scroll(SB_ENDSCROLL, 0)}));

    // The lower button starts at 17 + 200 = 217, so 230 lies on it.
    DriveMouse(scrolled, WM_LBUTTONDOWN, 90, 230, 0);
    EXPECT_EQ(Run(), Lines{scroll(SB_LINEDOWN, 0)});
    DriveClock(400);
    EXPECT_EQ(Run(), Lines{scroll(SB_LINEDOWN, 0)}) << "held down";
    DriveMouse(scrolled, WM_LBUTTONUP, 90, 230, 0);
    EXPECT_EQ(Run(), Lines{scroll(SB_ENDSCROLL, 0)});

    // The page is larger than the whole range, and SIF_DISABLENOSCROLL is not given this time, so
    // the bar goes away and is not merely greyed.
    info = {sizeof info, SIF_RANGE | SIF_PAGE, 0, 50, 100};
    SetScrollInfo(scrolled, SB_VERT, &info, true);
    EXPECT_FALSE(GetWindowLongPtrW(scrolled, GWL_STYLE) & WS_VSCROLL) << "nothing to scroll";
}

TEST_F(WindowTest, LetsTheUserResizeAndClose) {
    React(host, WM_SIZING, [&](WPARAM edge, LPARAM data) {
        RECT& rect = *reinterpret_cast<RECT*>(data);
        // 8 is WMSZ_BOTTOMRIGHT.
        EXPECT_EQ(edge, 8u);
        if (rect.right - rect.left < 250) rect.right = rect.left + 250;
    });
    // The device reports 100 by 250, and the WM_SIZING handler widens that to 250 by 250.
    AddDeviceEvent({DeviceEvent::Moved, host, {100, 50, 200, 300}});
    EXPECT_EQ(Run(), (Lines{"host size 250x250", "host paint", "child paint"}));
    AddDeviceEvent({DeviceEvent::Moved, host, {0, 0, 300, 300}});
    // Comes before the reported size is handled, which is then out of date and dropped. Run clears
    // the list first, so the size line of this call itself does not show.
    MoveWindow(host, 0, 0, 260, 260, false);
    EXPECT_EQ(Run(), (Lines{"host paint", "child paint"})) << "the program had the last word";
    AddDeviceEvent({DeviceEvent::Deactivated, host});
    EXPECT_EQ(Run(), Lines{"host unfocus"});
    AddDeviceEvent({DeviceEvent::Activated, host});
    EXPECT_EQ(Run(), Lines{"host focus"});
    // A host that is disabled, as under a modal dialog, ignores the wish to close.
    EnableWindow(host, false);
    AddDeviceEvent({DeviceEvent::CloseAsked, host});
    EXPECT_EQ(Run(), Lines{}) << "a dialog is open";
    EnableWindow(host, true);
    AddDeviceEvent({DeviceEvent::CloseAsked, host});
    Run();
    EXPECT_FALSE(IsWindow(host));
}

TEST_F(WindowTest, KeepsTheFocusInsideAForeignWindow) {
    // Stands for a window of another program, here with a made-up number, and is not a child of
    // the host.
    const HWND frame = EmbedWindow(4711, 0, 0, 100, 100);
    const HWND inner = Make(u"inner", 0, 0, 50, 50, 0, 0, frame);
    EXPECT_EQ(GetFocus(), host);
    SetFocus(inner);
    AddDeviceEvent({DeviceEvent::Deactivated, frame});
    Run();
    EXPECT_FALSE(GetFocus());
    AddDeviceEvent({DeviceEvent::Activated, frame});
    Run();
    // The focus returns to the inner window that had it, not to the frame.
    EXPECT_EQ(GetFocus(), inner);
    // When the foreign window is gone, the windows inside it are destroyed as well.
    AddDeviceEvent({DeviceEvent::Gone, frame});
    Run();
    EXPECT_FALSE(IsWindow(inner));
}

TEST_F(WindowTest, BringsToTheScreenWhatWasDrawnBeforeItWaits) {
    // The host of SetUp was made without a screen, so it goes before there is one, and a new pair
    // is made afterwards.
    DestroyWindow(host);
    auto made = std::make_unique<NotingPresenter>();
    // Kept because the ownership moves into SetPresenter. It must not be used after the presenter
    // is replaced at the end.
    NotingPresenter& screen = *made;
    SetPresenter(std::move(made));
    EXPECT_EQ(GetSystemMetrics(SM_CXSCREEN), 800);
    host =
        CreateWindowExW(0, u"Plain", u"host", WS_OVERLAPPEDWINDOW, 0, 0, 400, 300, nullptr, nullptr, nullptr, nullptr);
    child = Make(u"child", 20, 30, 100, 80);
    // Set while the host is still hidden, since the smallest size is found through WM_SIZING by
    // the time it is shown.
    React(host, WM_SIZING, [](WPARAM, LPARAM data) {
        RECT& rect = *reinterpret_cast<RECT*>(data);
        rect.right = std::max(rect.right, rect.left + 250);
    });
    ShowWindow(host, SW_SHOW);
    EXPECT_EQ(screen.minimum.cx, 250);
    Run();
    screen.shown.clear();

    const HDC dc = GetDC(child);
    Fill(dc, {0, 0, 100, 80}, RGB(0, 0, 200));
    ReleaseDC(child, dc);
    Run();
    ASSERT_EQ(screen.shown.size(), 1u);
    // The child's area in the coordinates of the host: 20 + 100 and 30 + 80.
    EXPECT_EQ(screen.shown[0], (RECT{20, 30, 120, 110}));
    EXPECT_EQ(screen.last_pixel, 0x0000C8u);
    Run();
    EXPECT_EQ(screen.shown.size(), 1u) << "nothing new";
    screen.reports = {{DeviceEvent::Exposed, host, {0, 0, 50, 50}}};
    EXPECT_EQ(Run(), Lines{}) << "the picture is still there: nobody has to paint";
    EXPECT_EQ(screen.shown.back(), (RECT{0, 0, 50, 50}));

    // The window goes before its presenter does. TearDown destroys it once more, which for a dead
    // window just answers false.
    DestroyWindow(host);
    SetPresenter(nullptr);
}

TEST_F(WindowTest, ShowsTheCursorOfTheWindowBelow) {
    const HCURSOR cross = LoadCursorW(nullptr, MAKEINTRESOURCEW(IDC_CROSS));
    const HCURSOR hand = LoadCursorW(HMODULE(1), MAKEINTRESOURCEW(101));
    ASSERT_TRUE(cross && hand);
    EXPECT_FALSE(LoadCursorW(nullptr, MAKEINTRESOURCEW(1)));
    EXPECT_FALSE(LoadCursorW(HMODULE(1), MAKEINTRESOURCEW(9999)));
    SetCursor(cross);
    DriveMouse(child, WM_MOUSEMOVE, 1, 1, 0);
    Run();
    // SetCursor returns the cursor that was set before, which is how the test learns what is
    // shown.
    EXPECT_EQ(SetCursor(hand), cross) << "a class without a cursor leaves it alone";
    SetCursor(HCURSOR(777));
    // The unknown handle 777 changed nothing, so the hand is still the one that comes back.
    EXPECT_EQ(SetCursor(nullptr), hand);
}

}  // namespace
