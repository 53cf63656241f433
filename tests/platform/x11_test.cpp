// x11_test.cpp: windows on an X11 screen of the tests' own, seen and touched from outside as by a person.
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "platform/screen/clipboard.h"
#include "platform/screen/presenter.h"
#include "platform/windows/window.h"
#include "tests/platform/hearing.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <memory>
#include <thread>

// These define many plain words as macros.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

/* Of windows/window_tree.h, where other names clash with those of X11. */
HWND MakeWindow(CREATESTRUCTW create, NativeWindow native_parent, POINT origin);

namespace {

/// A program that runs beside the tests, and ends with this object.
class Program {
public:
    // The list is taken by value because exec wants a null pointer after the last argument and
    // pushing one must not change the caller's list. It needs at least one entry: the first is the
    // program's name, which posix_spawnp looks up in PATH.
    explicit Program(std::vector<const char*> arguments) {
        arguments.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        // Standard output and standard error go to /dev/null, so that the program's words do not
        // mix with the report of the tests. Other descriptors are inherited, which is how the pipe
        // of Screen reaches the server.
        for (const int output : {1, 2}) posix_spawn_file_actions_addopen(&actions, output, "/dev/null", 1, 0);
        // On failure posix_spawnp returns an error number instead of zero. The id is then set back
        // to 0, the mark for "nothing to end".
        if (posix_spawnp(&id, arguments[0], &actions, nullptr, const_cast<char**>(arguments.data()), environ)) id = 0;
        posix_spawn_file_actions_destroy(&actions);
    }
    ~Program() {
        // This is more than a shortcut: kill with an id of 0 would signal the whole process group,
        // the tests included. The id is 0 if the program did not start or if Wait has already
        // collected it.
        if (!id) return;
        kill(id, SIGKILL);
        waitpid(id, nullptr, 0);
    }
    Program(const Program&) = delete;
    /// What it answers in the end.
    int Wait() {
        // The id is cleared before the wait, so that the destructor cannot kill a process that has
        // got the same number later. An exit code comes back as 0 to 255, a deadly signal as a
        // negative number, for example -9 for SIGKILL, so the two cannot be confused.
        int status = 0;
        waitpid(std::exchange(id, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }

private:
    pid_t id = 0;
};

/// An X11 server without a monitor. It ends with the last connection, so that none is left when the tests break off.
class Screen {
public:
    // With -displayfd the server picks a free display number itself and writes it to the pipe once
    // it is ready. Reading that number therefore both names the screen and waits for its start,
    // and several test runs can go on side by side. If anything fails, eye stays null, which SetUp
    // checks.
    explicit Screen(const std::vector<const char*>& options = {}) {
        int ends[2];
        if (pipe(ends)) return;
        const std::string descriptor = std::to_string(ends[1]);
        std::vector<const char*> arguments = {
            "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "800x600x24", "-nolisten", "tcp", "-terminate"};
        arguments.insert(arguments.end(), options.begin(), options.end());
        server = std::make_unique<Program>(arguments);
        // Our copy of the writing end must go before the read. Otherwise a server that dies
        // without a word would leave the pipe open, and the read would block forever instead of
        // seeing its end.
        close(ends[1]);
        // Zeros all over, and a read of one byte less than there is room for, make sure that atoi
        // finds an end. "99" and a newline become ":99".
        char number[16]{};
        if (read(ends[0], number, sizeof number - 1) > 0) name = ":" + std::to_string(std::atoi(number));
        close(ends[0]);
        eye = XOpenDisplay(name.c_str());
    }
    ~Screen() { End(); }
    // May be called twice, as when a test ends the screen and the destructor follows: the exchange
    // leaves a null pointer, and resetting an empty server does nothing. Our own connection is
    // closed first, as Xlib would end this process on finding it broken.
    void End() {
        if (eye) XCloseDisplay(std::exchange(eye, nullptr));
        server.reset();
    }
    /// The next windows appear here.
    void Use() const {
        // DISPLAY also steers the programs that tests start, such as xdotool and setxkbmap. The
        // presenter is dropped along with the change, since one made for the former screen, or for
        // none, would go on being used.
        setenv("DISPLAY", name.c_str(), true);
        SetPresenter(nullptr);
    }

    std::string name;
    Display* eye = nullptr;  ///< sees what a person would see

private:
    std::unique_ptr<Program> server;
};

/// Takes messages until the condition holds. The time is only there for tests that fail.
bool WaitFor(const std::function<bool()>& holds) {
    const int connection = GetMessageConnection();
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    for (TakeMessages(); !holds(); TakeMessages()) {
        if (std::chrono::steady_clock::now() > end) return false;
        // What others see may still change when we have nothing left to do.
        pollfd waiting{connection, POLLIN, 0};
        // Word on the connection ends the pause at once. Without any, the condition is checked
        // again every 20 milliseconds, because pixels can change on the server without an event
        // for us.
        poll(&waiting, 1, 20);
    }
    return true;
}

// Looks for the whole line, not a part of it, and anywhere in what was heard. An old line of the
// same words would satisfy it at once, which is why tests clear the list before they touch
// something.
bool WaitForLine(const std::string& line) {
    return WaitFor([&] { return std::find(heard.begin(), heard.end(), line) != heard.end(); });
}

Window GetXWindow(HWND window) { return GetPresenter().GetNativeWindow(window); }

// Returns when xdotool has ended, but the events may still be on their way to us, so a wait has to
// follow. A failed assertion here leaves only this function; the test goes on, marked as failed.
void Touch(const std::string& commands) { ASSERT_EQ(std::system(("xdotool " + commands).c_str()), 0) << commands; }
std::string Name(HWND window) { return std::to_string(GetXWindow(window)); }

class X11Test : public testing::Test {
protected:
    // One server serves all tests of the suite, so what a test changes on it, such as pointer, key
    // repeat or keyboard layout, is still there for the next one unless it is set back.
    static void SetUpTestSuite() { screen = new Screen; }
    static void TearDownTestSuite() { delete screen; }

    void SetUp() override {
        // Taken anew for each test, because a test may turn its eye to another screen.
        eye = screen->eye;
        ASSERT_TRUE(eye) << "Xvfb did not start";
        // A key that a slow machine holds down for long must not repeat.
        XAutoRepeatOff(eye);
        // To the last pixel of the 800x600 screen, well away from the host, which covers 100 to
        // 499 across and 50 to 349 down. A pointer left there by the test before would add mouse
        // lines that nobody expects.
        XWarpPointer(eye, 0, DefaultRootWindow(eye), 0, 0, 0, 0, 799, 599);
        // The eye and the windows under test use different connections, and the server keeps no
        // order between those. Only after this round trip is it certain that the requests above
        // come first.
        XSync(eye, false);
        screen->Use();
        RegisterHearingClasses();
        DriveIdle(nullptr, nullptr);
        host = CreateWindowExW(0, u"Plain", u"host", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 50, 400, 300, nullptr,
                               nullptr, nullptr, nullptr);
        // The child's corner lies at 120,80 on the screen: the host's 100,50 plus 20,30, as
        // without a window manager there is no frame to push it. All mouse positions in the tests
        // are reckoned from there.
        child = CreateWindowExW(0, u"DoubleClicks", u"child", WS_CHILD | WS_VISIBLE, 20, 30, 100, 80, host, nullptr,
                                nullptr, nullptr);
        React(child, WM_PAINT, [this](WPARAM, LPARAM) { Fill(child, RGB(0, 0, 200)); });
        // The pixel lies 5,5 inside the child. RGB packs red into the lowest byte while the screen
        // has blue there, so a blue of 200 is seen as 0x0000C8. Once it shows, creation and first
        // painting are over, and their lines can be cleared.
        ASSERT_TRUE(WaitFor([this] { return GetScreenPixel(125, 85) == 0x0000C8; }));
        heard.clear();
    }
    void TearDown() override {
        DestroyWindow(host);
        SetPresenter(nullptr);
        unsetenv("DISPLAY");
        heard.clear();
        // Reactions hold references to the test object and to variables of its body, so none of
        // them may live on into the next test. The lines are cleared after the windows are gone,
        // since their end may be heard as well.
        reactions.clear();
        DriveReset();
    }

    // For use while WM_PAINT is handled: BeginPaint marks the window as painted, without which the
    // message would come again and again. Only the part that needs it is filled.
    static void Fill(HWND window, COLORREF color) {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const HGDIOBJ brush = CreateSolidBrush(color);
        FillRect(dc, &paint.rcPaint, brush);
        DeleteObject(brush);
        EndPaint(window, &paint);
    }

    /// What a person sees there, as RRGGBB.
    std::vector<uint32_t> Look(int x, int y, int width, int height) const {
        std::vector<uint32_t> pixels;
        // An image of the root window includes the windows that lie above it, whichever program
        // they belong to. The rectangle must be within the screen, or the server answers with an
        // error. Pixels are gathered row by row, without the unused top byte.
        XImage* const image = XGetImage(eye, DefaultRootWindow(eye), x, y, width, height, AllPlanes, ZPixmap);
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column)
                pixels.push_back(static_cast<uint32_t>(XGetPixel(image, column, row)) & 0xFFFFFF);
        XDestroyImage(image);
        return pixels;
    }
    uint32_t GetScreenPixel(int x, int y) const { return Look(x, y, 1, 1)[0]; }
    // Window managers that follow the common desktop conventions put this property on the root
    // window when they are at work. Its content does not matter: if it is missing, the type comes
    // back as 0.
    bool HasManager() const {
        Atom type = 0;
        int format;
        unsigned long count, left;
        unsigned char* data = nullptr;
        XGetWindowProperty(eye, DefaultRootWindow(eye), XInternAtom(eye, "_NET_SUPPORTING_WM_CHECK", false), 0, 1,
                           false, AnyPropertyType, &type, &format, &count, &left, &data);
        if (data) XFree(data);
        return type != 0;
    }

    static inline const Screen* screen = nullptr;
    Display* eye = nullptr;
    HWND host = nullptr, child = nullptr;
};

/// A window with a bit of everything: frames, bars, lines, text, a child over another.
std::vector<uint32_t> DrawAndCopy(HWND& window) {
    window = CreateWindowExW(0, u"Plain", u"picture", WS_POPUP | WS_VISIBLE, 10, 10, 300, 200, nullptr, nullptr,
                             nullptr, nullptr);
    const HWND lower = CreateWindowExW(WS_EX_CLIENTEDGE, u"Plain", u"", WS_CHILD | WS_VISIBLE | WS_VSCROLL | WS_HSCROLL,
                                       10, 10, 200, 150, window, nullptr, nullptr, nullptr);
    CreateWindowExW(0, u"Plain", u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 150, 100, 100, 80, window, nullptr, nullptr,
                    nullptr);
    // The first painting must be over before anything is drawn by hand, or it would wipe the
    // drawing out.
    TakeMessages();
    const HDC dc = GetDC(lower);
    MoveToEx(dc, 3, 5, nullptr);
    LineTo(dc, 160, 90);
    Ellipse(dc, 20, 20, 90, 70);
    TextOutW(dc, 30, 90, u"Text", 4);
    ReleaseDC(lower, dc);
    TakeMessages();
    SIZE size;
    int stride;
    const uint32_t* const pixels = DrivePicture(window, &size, &stride);
    std::vector<uint32_t> copy;
    // The stride counts pixels, not bytes, and may be larger than the width, hence a copy for each
    // row.
    for (int y = 0; y < size.cy; ++y) copy.insert(copy.end(), pixels + y * stride, pixels + y * stride + size.cx);
    return copy;
}

TEST_F(X11Test, ShowsTheSamePixelsAsWithoutAScreen) {
    // The host was made on the real screen, so it goes before the presenter is exchanged.
    DestroyWindow(host);
    SetPresenter(MakeOffscreenPresenter());
    HWND window;
    const std::vector<uint32_t> expected = DrawAndCopy(window);
    DestroyWindow(window);

    // As one on another machine, the second shares no memory with us.
    const Screen far({"-extension", "MIT-SHM"});
    for (const Screen* const used : {screen, &far}) {
        used->Use();
        // Look reads through this connection, so it has to change together with the screen that is
        // used.
        eye = used->eye;
        DrawAndCopy(window);
        EXPECT_TRUE(WaitFor([&] { return Look(10, 10, 300, 200) == expected; })) << used->name;
        DestroyWindow(window);
    }
}

TEST_F(X11Test, HearsTheMouse) {
    SetFocus(child);
    heard.clear();
    // 130,90 on the screen is 10,10 in the child, whose corner lies at 120,80.
    Touch("mousemove 130 90 click 1");
    ASSERT_TRUE(WaitForLine("child release 10,10"));
    EXPECT_EQ(heard, (Lines{"child move 10,10", "child press 10,10 1", "child release 10,10"}));
    heard.clear();
    // The numbers after a position are the flags of held buttons and keys: 1 left, 2 right, 4
    // Shift, 16 middle. So a right press with Shift gives 6 and its release 4. X11 has no wheel
    // events; buttons 4 and 5 stand for one notch up and one down.
    Touch("mousemove 150 100 click --repeat 2 --delay 1 1 keydown shift click 3 keyup shift click 2 click 4 click 5");
    // The wheel's turn sits in the upper half of the number: 120 << 16 is 7864320, and -120
    // becomes 4287102976. Unlike the other mouse messages, this one gives its position on the
    // screen, so it says 150,100 and not 30,20.
    ASSERT_TRUE(WaitForLine("child wheel 150,100 " + std::to_string(uint32_t(-120) << 16)));
    // Shift is heard as a key too, since the child has the focus. These lines are of no interest
    // here.
    std::erase_if(heard, [](const std::string& line) { return line.find(" key") != std::string::npos; });
    EXPECT_EQ(heard, (Lines{"child move 30,20", "child press 30,20 1", "child release 30,20", "child double 30,20 1",
                            "child release 30,20", "child right press 30,20 6", "child right release 30,20 4",
                            "child middle press 30,20 16", "child middle release 30,20",
                            "child wheel 150,100 " + std::to_string(120 << 16),
                            "child wheel 150,100 " + std::to_string(uint32_t(-120) << 16)}));
}

TEST_F(X11Test, FollowsTheMouseOut) {
    // A request to be told of leaving is used up by the message that it brings, so each move asks
    // anew.
    React(child, WM_MOUSEMOVE, [&](WPARAM, LPARAM) {
        TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, child, 0};
        TrackMouseEvent(&leave);
    });
    Touch("mousemove 130 90");
    ASSERT_TRUE(WaitForLine("child move 10,10"));
    Touch("mousemove 700 500");
    ASSERT_TRUE(WaitForLine("child leave"));
    heard.clear();
    // As a window does that draws its crosshair anew after painting.
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, child, 0};
    TrackMouseEvent(&leave);
    ASSERT_TRUE(WaitForLine("child leave")) << "the pointer is away already";

    Touch("mousemove 130 90 mousedown 2");
    ASSERT_TRUE(WaitForLine("child middle press 10,10 16"));
    // With the capture the child gets the mouse wherever it is: 700,20 on the screen is 700-120 =
    // 580 and 20-80 = -60 in the child.
    SetCapture(child);
    Touch("mousemove 700 20");
    ASSERT_TRUE(WaitForLine("child move 580,-60 16")) << "far outside of every window";
    Touch("mouseup 2");
    ASSERT_TRUE(WaitForLine("child middle release 580,-60"));
    // The leave has to come after the capture ends, not before. Clearing here makes sure that the
    // line found next is not the earlier one.
    heard.clear();
    ReleaseCapture();
    ASSERT_TRUE(WaitForLine("child leave"));
    Touch("mousemove 130 90");
    ASSERT_TRUE(WaitForLine("child move 10,10"));
}

TEST_F(X11Test, HearsKeys) {
    SetFocus(child);
    heard.clear();
    std::vector<int> states;
    React(child, WM_KEYDOWN, [&](WPARAM, LPARAM) {
        // Adds up to one number for each press: 1 for Shift, 2 for Control, 4 for Caps Lock being
        // on. The first two are read from the sign, which tells whether a key is down, the last
        // from the value itself, which tells whether it is switched on.
        states.push_back((GetKeyState(VK_SHIFT) < 0) + 2 * (GetKeyState(VK_CONTROL) < 0) + 4 * GetKeyState(VK_CAPITAL));
    });
    // Escape comes last, so its release shows that everything before it has come through.
    Touch("key a shift+a ctrl+z Caps_Lock a Caps_Lock comma Return Prior KP_Add F5 Escape");
    ASSERT_TRUE(WaitForLine("child key up 27"));
    std::erase_if(heard, [](const std::string& line) { return line.find("key up") != std::string::npos; });
    // A press gives the key's number, which is the same for a and A, and then the character if
    // there is one: 97 for a, 65 for A with Shift or Caps Lock, 26 for Ctrl+Z as the 26th letter.
    // Prior and F5 write nothing, so 33 and 116 stand alone.
    EXPECT_EQ(heard, (Lines{"child key 65",  "child char 97", "child key 16",  "child key 65",  "child char 65",
                            "child key 17",  "child key 90",  "child char 26", "child key 20",  "child key 65",
                            "child char 65", "child key 20",  "child key 188", "child char 44", "child key 13",
                            "child char 13", "child key 33",  "child key 107", "child char 43", "child key 116",
                            "child key 27",  "child char 27"}));
    EXPECT_EQ(states, (std::vector<int>{0, 1, 1, 2, 2, 4, 4, 0, 0, 0, 0, 0, 0, 0}));

    heard.clear();
    // While a key is held, an X server by default reports each repetition as a release and a new
    // press. The child must hear the presses only, and one release at the true end.
    XAutoRepeatOn(eye);
    XSync(eye, false);
    Touch("keydown x");
    const auto is_press = [](const std::string& line) { return line == "child key 88"; };
    ASSERT_TRUE(WaitFor([&] { return std::count_if(heard.begin(), heard.end(), is_press) >= 3; }));
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "child key up 88"), 0);
    Touch("keyup x");
    ASSERT_TRUE(WaitForLine("child key up 88"));
}

TEST_F(X11Test, NamesAndWritesKeysAsTheUsersOwnKeyboardDoes) {
    SetFocus(child);
    struct Case {
        const char *layout, *keys;
        Lines expected;
    };
    // Keys are numbered by what they mean in the layout. On the French one, digits need Shift, so
    // 1 is heard as key 16, then 49, and the bare key writes the ampersand, 38. A dead key writes
    // nothing by itself: with e it gives 234, with x nothing at all. Under the Russian layout the
    // key behind 52 still is 90, so that Ctrl+Z works, but writes 1103.
    const Case cases[] = {
        {"de", "ctrl+z ctrl+y", {"key 17", "key 90", "char 26", "key 17", "key 89", "char 25"}},
        {"de", "minus plus", {"key 189", "char 45", "key 187", "char 43"}},
        {"de", "ssharp odiaeresis less", {"key 231", "char 223", "key 186", "char 246", "key 226", "char 60"}},
        {"de", "dead_circumflex e", {"key 222", "key 69", "char 234"}},
        {"de", "dead_circumflex x", {"key 222", "key 88"}},
        {"fr", "1 ampersand comma", {"key 16", "key 49", "char 49", "key 49", "char 38", "key 188", "char 44"}},
        {"fr", "KP_Add asterisk", {"key 107", "char 43", "key 220", "char 42"}},
        {"ru", "ctrl+52 52", {"key 17", "key 90", "char 26", "key 90", "char 1103"}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(std::string(each.layout) + " " + each.keys);
        // The layout changes on the running server while our windows are open, so they have to
        // notice it without being made anew.
        ASSERT_EQ(std::system((std::string("setxkbmap ") + each.layout).c_str()), 0);
        heard.clear();
        Touch(std::string("key ") + each.keys + " Escape");
        ASSERT_TRUE(WaitForLine("child key up 27"));
        Lines found;
        for (const std::string& line : heard)
            if (line.find("key up") == line.npos) found.push_back(line.substr(6));
        found.resize(found.size() - 2);  // Esc
        EXPECT_EQ(found, each.expected);
    }
    // The server is shared with the other tests, which expect this layout.
    ASSERT_EQ(std::system("setxkbmap us"), 0);
}

TEST_F(X11Test, ComesBackWholeWhenResizedOrCovered) {
    // A window of another connection, over 110 to 159 across and 70 to 129 down, and so over the
    // pixel at 125,85 in the child.
    const Window cover = XCreateSimpleWindow(eye, DefaultRootWindow(eye), 110, 70, 50, 60, 0, 0, 0xFF0000);
    XMapRaised(eye, cover);
    ASSERT_TRUE(WaitFor([&] { return GetScreenPixel(125, 85) == 0xFF0000; }));
    XDestroyWindow(eye, cover);
    EXPECT_TRUE(WaitFor([&] { return GetScreenPixel(125, 85) == 0x0000C8; }));
    EXPECT_EQ(heard, Lines{}) << "the picture is still there: nobody has to paint";

    React(host, WM_PAINT, [this](WPARAM, LPARAM) { Fill(host, RGB(0, 99, 0)); });
    Touch("windowsize " + Name(host) + " 500 400");
    ASSERT_TRUE(WaitForLine("host size 500x400"));
    // From 100,50 a size of 500x400 reaches to the pixel 599,449. The host's green of 99 is 0x63
    // there, and the child must have kept its blue.
    EXPECT_TRUE(WaitFor([&] { return GetScreenPixel(599, 449) == 0x006300 && GetScreenPixel(125, 85) == 0x0000C8; }));
    Touch("windowmove " + Name(host) + " 200 60");
    EXPECT_TRUE(WaitFor([&] {
        RECT place;
        GetWindowRect(child, &place);
        return place.left == 220 && place.top == 90;
    }));
    heard.clear();
    // The server reports this change back to us. Only the call itself may be heard as a new size;
    // if the report were taken for another change, the count would be 2. The pixel at 250,199 is
    // the first one beyond the window and shows the bare screen.
    MoveWindow(host, 0, 0, 250, 200, true);
    EXPECT_TRUE(WaitFor([&] { return GetScreenPixel(249, 199) == 0x006300 && GetScreenPixel(250, 199) == 0; }));
    EXPECT_EQ(std::count_if(heard.begin(), heard.end(), [](auto& line) { return line.find("size") != line.npos; }), 1)
        << "the echo of our own change is none";
}

TEST_F(X11Test, HandsTheFocusOver) {
    SetFocus(child);
    const HWND other = CreateWindowExW(0, u"Plain", u"other", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 550, 50, 100, 100,
                                       nullptr, nullptr, nullptr, nullptr);
    TakeMessages();
    EXPECT_EQ(heard, (Lines{"host unfocus", "child focus", "other size 100x100", "child unfocus", "other focus",
                            "other paint"}));
    Touch("key a");
    ASSERT_TRUE(WaitForLine("other key up 65"));
    heard.clear();
    // The display gives the keyboard to a whole top window. The message then goes to the host
    // itself, not to the child that had the focus earlier.
    Touch("windowfocus " + Name(host) + " key b");
    ASSERT_TRUE(WaitForLine("host key up 66"));
    EXPECT_EQ(heard, (Lines{"other unfocus", "host focus", "host key 66", "host char 98", "host key up 66"}));

    // Back and forth faster than the display can tell.
    for (int i = 0; i < 20; ++i) SetFocus(i % 2 ? host : other);
    SetFocus(child);
    heard.clear();
    Touch("key c");
    ASSERT_TRUE(WaitForLine("child key up 67"));
    EXPECT_EQ(heard, (Lines{"child key 67", "child char 99", "child key up 67"}));
    DestroyWindow(other);
}

TEST_F(X11Test, KeepsAKeyboardThatIsLeftToThePointer) {
    const auto leave_at = [&](const char* place) {
        Touch(std::string("mousemove ") + place);
        // In this state no window owns the keyboard, and keys go to whatever lies under the
        // pointer. The test sees whether our window takes the keyboard back.
        XSetInputFocus(eye, PointerRoot, RevertToPointerRoot, CurrentTime);
        XSync(eye, false);
    };
    const auto has_keyboard = [&] {
        Window owner;
        int revert;
        XGetInputFocus(eye, &owner, &revert);
        return owner == GetXWindow(host);
    };
    SetFocus(child);
    heard.clear();
    // The first place is in the host, the second over the bare screen. In neither case may the
    // child hear that it lost the focus.
    for (const char* place : {"400 300", "700 500"}) {
        leave_at(place);
        EXPECT_TRUE(WaitFor(has_keyboard)) << "in our window, or where there is none at all";
    }
    Touch("key a");
    ASSERT_TRUE(WaitForLine("child key up 65"));
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "child unfocus"), 0);

    // Covers 600 to 749 across and 400 to 549 down, so the pointer at 700,500 is now over a window
    // that is not ours. The keyboard then really is somebody else's, until the pointer comes back
    // to the host.
    const Window other = XCreateSimpleWindow(eye, DefaultRootWindow(eye), 600, 400, 150, 150, 0, 0, 0xFF0000);
    XMapRaised(eye, other);
    leave_at("700 500");
    ASSERT_TRUE(WaitForLine("child unfocus")) << "the window of somebody else";
    heard.clear();
    Touch("mousemove 400 300");
    EXPECT_TRUE(WaitFor(has_keyboard));
    XDestroyWindow(eye, other);
}

TEST_F(X11Test, ClosesWhenAskedAndGoesWhenEnded) {
    // This is how window managers ask a window to close: a message of the type WM_PROTOCOLS whose
    // first 32-bit value names WM_DELETE_WINDOW. The same event is sent twice, first with a
    // reaction that refuses, then without one.
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = GetXWindow(host);
    event.xclient.message_type = XInternAtom(eye, "WM_PROTOCOLS", false);
    event.xclient.format = 32;
    event.xclient.data.l[0] = XInternAtom(eye, "WM_DELETE_WINDOW", false);
    const HWND other = CreateWindowExW(0, u"Plain", u"other", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 550, 50, 100, 100,
                                       nullptr, nullptr, nullptr, nullptr);
    // Stops the message before the default handling, which would destroy the window.
    React(host, WM_CLOSE, [](WPARAM, LPARAM) { pass_on = false; });
    XSendEvent(eye, event.xclient.window, false, 0, &event);
    XSync(eye, false);
    ASSERT_TRUE(WaitForLine("host close"));
    EXPECT_TRUE(IsWindow(host)) << "it has the last word";
    reactions.clear();
    XSendEvent(eye, event.xclient.window, false, 0, &event);
    XSync(eye, false);
    EXPECT_TRUE(WaitFor([&] { return !IsWindow(host); }));

    // Here nobody asks: the X11 window is gone at once, and ours has to follow when it learns of
    // that.
    XDestroyWindow(eye, GetXWindow(other));
    XSync(eye, false);
    EXPECT_TRUE(WaitFor([&] { return !IsWindow(other); }));
}

TEST_F(X11Test, StaysWhenACopyOfTheProgramEnds) {
    const pid_t copy = fork();
    // A forked copy shares the connection to the screen. std::exit runs the destructors of static
    // objects, which could send requests over it; none of these may take away the parent's
    // windows.
    if (!copy) std::exit(0);
    waitpid(copy, nullptr, 0);
    TakeMessages();
    EXPECT_EQ(GetScreenPixel(125, 85), 0x0000C8u);
    EXPECT_TRUE(IsWindow(host));
}

TEST_F(X11Test, LivesUnderAWindowManager) {
    const Program manager({"evilwm", "-bw", "3", "-fn", "fixed"});
    ASSERT_TRUE(WaitFor([this] { return HasManager(); }));
    React(host, WM_SIZING, [](WPARAM, LPARAM data) {
        // The message hands over the rectangle itself, so changing it here changes the size that
        // the window gets. A width of 100 becomes 250.
        RECT& rect = *reinterpret_cast<RECT*>(data);
        rect.right = std::max(rect.right, rect.left + 250);
    });
    // A manager takes a window over when it is about to be shown, so the host is hidden, placed
    // and shown anew.
    ShowWindow(host, SW_HIDE);
    MoveWindow(host, 200, 150, 400, 300, true);
    ShowWindow(host, SW_SHOW);
    // Managers of this kind put a window into a frame window of their own, so its parent is no
    // longer the root.
    const auto has_frame = [&] {
        Window root, parent, *children;
        unsigned count;
        XQueryTree(eye, GetXWindow(host), &root, &parent, &children, &count);
        if (children) XFree(children);
        return parent != root;
    };
    // Wherever the frame has pushed it, both sides know.
    POINT corner{};
    ASSERT_TRUE(WaitFor([&] {
        if (!has_frame()) return false;
        corner = {};
        ClientToScreen(child, &corner);
        // Blue at the corner, but not one pixel to the left or above, means that this is exactly
        // where the child begins. So the place that we reckon agrees with what is seen, however
        // thick the frame is.
        return corner.x >= 220 && GetScreenPixel(corner.x, corner.y) == 0x0000C8 &&
               GetScreenPixel(corner.x - 1, corner.y) != 0x0000C8 && GetScreenPixel(corner.x, corner.y - 1) != 0x0000C8;
    }));
    heard.clear();
    Touch("mousemove " + std::to_string(corner.x + 10) + " " + std::to_string(corner.y + 20) + " click 1");
    ASSERT_TRUE(WaitForLine("child release 10,20"));
    Touch("windowsize " + Name(host) + " 100 280");
    ASSERT_TRUE(WaitForLine("host size 250x280")) << "no smaller than it wants to be";
    // The manager takes this combination for itself and asks the window to close.
    Touch("key ctrl+alt+Escape");
    EXPECT_TRUE(WaitForLine("host close"));
    EXPECT_FALSE(IsWindow(host));
}

TEST_F(X11Test, EndsLoopsWhenTheScreenIsLost) {
    DestroyWindow(host);
    // A server of its own, because ending the shared one would take the screen from all later
    // tests.
    Screen lost;
    lost.Use();
    host = CreateWindowExW(0, u"Plain", u"host", WS_VISIBLE, 0, 0, 99, 99, nullptr, nullptr, nullptr, nullptr);
    TakeMessages();
    // An hour from now, so the loop has something to wait for but nothing that comes soon. If it
    // ends, it was woken by the loss of the connection.
    SetTimer(host, 1, 3'600'000, nullptr);
    lost.End();
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0) DispatchMessageW(&message);
    EXPECT_EQ(message.message, UINT(WM_QUIT));
    EXPECT_TRUE(IsWindow(host)) << "the host still has time to save what it has";
    // Painting must still be possible, though there is no screen left to show it.
    InvalidateRect(host, nullptr, false);
    TakeMessages();
}

/// Runs in a program of its own, which ends when Xlib gives up.
TEST(LostScreen, DISABLED_IsSurvived) {
    setenv("DISPLAY", std::getenv("TEST_SCREEN"), true);
    RegisterHearingClasses();
    CreateWindowExW(0, u"Plain", u"host", WS_VISIBLE, 0, 0, 99, 99, nullptr, nullptr, nullptr, nullptr);
    TakeMessages();
    SetPresenter(nullptr);
    // Leaves without running destructors, and with a code that neither the test framework nor
    // Xlib's own exit gives. So 42 proves that the program came this far.
    std::quick_exit(42);
}

/// Stands between a program and the screen, and breaks the connection after so many messages from the program.
void Forward(int listening, const sockaddr_un& screen, int messages) {
    // Serves one connection and blocks until the program has made it.
    const int program = accept(listening, nullptr, nullptr), server = socket(AF_UNIX, SOCK_STREAM, 0);
    connect(server, reinterpret_cast<const sockaddr*>(&screen), sizeof screen);
    pollfd ends[] = {{program, POLLIN, 0}, {server, POLLIN, 0}};
    char data[1 << 16];
    while (poll(ends, 2, -1) > 0) {
        const int from = ends[0].revents ? program : server;
        const ssize_t size = read(from, data, sizeof data);
        // What counts is a read from the program, not a single X11 request. With 0 the very first
        // one is dropped; with 3 three pass and the fourth breaks the connection. Data from the
        // server does not count, as the comparison before it fails first. An end on either side
        // also stops the loop.
        if (size <= 0 || (from == program && messages-- == 0)) break;
        // Without MSG_NOSIGNAL, a receiver that has gone would end the tests by SIGPIPE.
        if (send(from == program ? server : program, data, static_cast<size_t>(size), MSG_NOSIGNAL) != size) break;
    }
    close(program);
    close(server);
}

TEST_F(X11Test, SurvivesAScreenThatGoesWhileItIsOpened) {
    // Xlib finds a local display by this path: ":5" is the socket X5.
    const auto get_address = [](int number) {
        sockaddr_un address{AF_UNIX, {}};
        std::snprintf(address.sun_path, sizeof address.sun_path, "/tmp/.X11-unix/X%d", number);
        return address;
    };
    // The process id keeps test runs that go on at the same time apart, and the offset keeps clear
    // of the low numbers that servers use.
    const int number = 10'000 + getpid();
    const sockaddr_un own = get_address(number), real = get_address(std::atoi(screen->name.c_str() + 1));
    const int listening = socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(listening, reinterpret_cast<const sockaddr*>(&own), sizeof own), 0);
    // Listening starts before the program does, so its connection waits in the queue until Forward
    // accepts it.
    listen(listening, 1);
    setenv("TEST_SCREEN", (":" + std::to_string(number)).c_str(), true);
    unsetenv("GTEST_TOTAL_SHARDS");
    unsetenv("GTEST_SHARD_INDEX");
    // The low counts break the connection while it is being set up, the higher ones later on. If
    // the program needs fewer messages, it ends by itself and Forward returns too.
    for (const int messages : {0, 1, 2, 3, 4, 6, 9, 15, 30}) {
        Program other({"/proc/self/exe", "--gtest_also_run_disabled_tests", "--gtest_filter=LostScreen.*"});
        Forward(listening, real, messages);
        EXPECT_EQ(other.Wait(), 42) << messages;
    }
    close(listening);
    // Closing does not remove the file that bind has made.
    unlink(own.sun_path);
}

/// A host of another toolkit: a window and a loop of its own.
class HostToolkit {
public:
    explicit HostToolkit(Display* display) : display(display) {
        outer = XCreateSimpleWindow(display, DefaultRootWindow(display), 50, 40, 300, 200, 0, 0, 0x808080);
        inner = XCreateSimpleWindow(display, outer, 5, 7, 200, 150, 0, 0, 0x404040);
        XSelectInput(display, outer, KeyPressMask | KeyReleaseMask);
        // The inner window is shown first but appears only with the outer one. The focus can be
        // given right after, because the server handles the requests of a connection in order and
        // a window must be visible to get it.
        XMapWindow(display, inner);
        XMapWindow(display, outer);
        XSetInputFocus(display, outer, RevertToParent, CurrentTime);
        XSync(display, false);
    }

    /// One round of the loop: waits for events of its own and for word from the engine.
    void Run() {
        while (XPending(display)) {
            XEvent event;
            XNextEvent(display, &event);
            // Counts the keys that reached the host, so tests can tell them from those that went
            // to the engine.
            keys += event.type == KeyPress;
            if (event.type == SelectionRequest) GiveText(event.xselectionrequest);
            if (event.type != ButtonPress) continue;
            // As some window managers do, before the click goes to the window that it is for.
            XSetInputFocus(display, outer, RevertToParent, CurrentTime);
            // The test's grab freezes the pointer with the press. Replaying lets it go on and
            // sends the click to the window beneath; without this, no further mouse event would
            // arrive.
            XAllowEvents(display, ReplayPointer, event.xbutton.time);
        }
        pollfd waiting[] = {{ConnectionNumber(display), POLLIN, 0}, {GetMessageConnection(), POLLIN, 0}};
        // What we see may change without word to us; but only word from the engine lets us take its messages.
        poll(waiting, 2, 20);
        // Inside a loop of the engine, that loop takes the messages itself; taking them here would
        // snatch them away from it.
        if (!in_our_loop && waiting[1].revents) TakeMessages();
    }
    // The default argument is evaluated where the function is called, so a failure names the line
    // of the test and not one in here.
    void RunUntil(const std::function<bool()>& holds, int line = __builtin_LINE()) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!holds() && std::chrono::steady_clock::now() < end) Run();
        EXPECT_TRUE(holds()) << "in line " << line;
    }

    Display* const display;
    Window outer, inner;
    int keys = 0;
    bool in_our_loop = false;

private:
    void GiveText(const XSelectionRequestEvent& request) {
        // The data must be in place before the notice goes out, because the asker reads the
        // property as soon as it hears. The length of 6 leaves out the closing zero.
        XChangeProperty(display, request.requestor, request.property, request.target, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>("copied"), 6);
        XEvent answer{};
        answer.xselection = {
            SelectionNotify,  0,           True, display, request.requestor, request.selection, request.target,
            request.property, request.time};
        XSendEvent(display, request.requestor, False, 0, &answer);
        // Pushes the answer out now, as no later request is sure to do so.
        XFlush(display);
    }
};

TEST_F(X11Test, LivesInsideTheWindowOfAnotherToolkit) {
    DestroyWindow(host);
    EXPECT_FALSE(EmbedWindow(4711, 0, 0, 10, 10)) << "no such window";
    HostToolkit toolkit(eye);
    // The frame's corner is at 65,67 on the screen: 50+5+10 across and 40+7+20 down. The pixel
    // 99,79 further on is its last; the next one to the right shows the host's grey.
    const HWND frame = EmbedWindow(toolkit.inner, 10, 20, 100, 80);
    const HWND inside =
        CreateWindowExW(0, u"Plain", u"inside", WS_CHILD | WS_VISIBLE, 0, 0, 100, 80, frame, nullptr, nullptr, nullptr);
    React(inside, WM_PAINT, [=](WPARAM, LPARAM) { Fill(inside, RGB(200, 0, 0)); });
    toolkit.RunUntil([&] { return GetScreenPixel(65 + 99, 67 + 79) == 0xC80000; });
    EXPECT_EQ(GetScreenPixel(65 + 100, 67 + 79), 0x404040u);

    // Drawn outside of any message, and a timer: the host's loop wakes for both.
    heard.clear();
    // The host takes our messages only when the engine's connection has word. Two ticks therefore
    // show that timers make it readable too, not only events of the display.
    SetTimer(inside, 5, 20, nullptr);
    toolkit.RunUntil([&] { return std::count(heard.begin(), heard.end(), "inside timer 5") > 1; });
    KillTimer(inside, 5);
    TakeMessages();
    const HDC dc = GetDC(inside);
    SetPixel(dc, 3, 3, RGB(1, 2, 3));
    ReleaseDC(inside, dc);
    toolkit.RunUntil([&] { return GetScreenPixel(65 + 3, 67 + 3) == 0x010203; });

    // The keyboard belongs to the host until somebody clicks into our window, and again when it asks for it.
    Touch("mousemove 75 77 key a");
    toolkit.RunUntil([&] { return toolkit.keys == 1; });
    Touch("click 1");
    toolkit.RunUntil([&] { return heard.back() == "inside release 10,10"; });
    SetFocus(inside);
    heard.clear();
    Touch("key b");
    toolkit.RunUntil([&] { return !heard.empty() && heard.back() == "inside key up 66"; });
    EXPECT_EQ(toolkit.keys, 1);
    // Acts as a window manager that takes each click first: Run gives the focus to the host and
    // then lets the click through. Our window must win the keyboard back without ever hearing that
    // it was away.
    XGrabButton(eye, 1, AnyModifier, toolkit.outer, false, ButtonPressMask, GrabModeSync, GrabModeAsync, 0, 0);
    XSync(eye, false);
    heard.clear();
    Touch("click 1");
    toolkit.RunUntil([&] { return !heard.empty() && heard.back() == "inside release 10,10"; });
    Touch("key b");
    toolkit.RunUntil([&] { return heard.back() == "inside key up 66"; });
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "inside unfocus"), 0);
    XUngrabButton(eye, 1, AnyModifier, toolkit.outer);
    // Gives the keyboard back to the host, which then counts its second key.
    SetFocus(nullptr);
    Touch("key c");
    toolkit.RunUntil([&] { return toolkit.keys == 2; });

    // The host moves its window.
    XMoveWindow(eye, toolkit.outer, 150, 140);
    toolkit.RunUntil([&] {
        RECT place;
        GetWindowRect(inside, &place);
        return place.left == 165 && place.top == 167;
    });
    // The frame is placed in screen coordinates, although it lies inside the host's window. It
    // keeps its corner and becomes 50 wide, so the pixel at 215 belongs to the host again.
    MoveWindow(frame, 165, 167, 50, 80, true);
    toolkit.RunUntil([&] { return GetScreenPixel(165 + 50, 167) == 0x404040; });
    EXPECT_EQ(GetScreenPixel(165 + 49, 167), 0xC80000u);

    // A window manager may move the host's window while ours is being made.
    const HWND late =
        MakeWindow({nullptr, nullptr, nullptr, nullptr, 10, 10, 110, 130, WS_POPUP | WS_VISIBLE, u"", u"Plain", 0},
                   toolkit.inner, {115, 107});
    toolkit.RunUntil([&] {
        RECT place;
        GetWindowRect(late, &place);
        return place.left == 170 && place.top == 150;
    });
    DestroyWindow(late);

    // A loop of the engine's own, as a command runs it: the host's loop goes on inside.
    DriveIdle(
        [](void* data) -> BOOL {
            // Running the host's loop from the engine's idle function nests one loop in the other.
            // The flag is set only for that round, and returning true asks to be called again.
            HostToolkit& toolkit = *static_cast<HostToolkit*>(data);
            toolkit.in_our_loop = true;
            toolkit.Run();
            toolkit.in_our_loop = false;
            return true;
        },
        &toolkit);
    XSetInputFocus(eye, toolkit.outer, RevertToParent, CurrentTime);
    XSync(eye, false);
    Touch("key d mousemove 170 170 click 3");
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0 && message.message != WM_RBUTTONUP) DispatchMessageW(&message);
    toolkit.RunUntil([&] { return toolkit.keys == 3; });
    // What the host has copied, it hands over in that loop.
    XSetSelectionOwner(eye, XInternAtom(eye, "CLIPBOARD", false), toolkit.outer, CurrentTime);
    XSync(eye, false);
    // The owner of the clipboard lives in this same thread. It can answer only if the engine keeps
    // calling the idle function while it waits for the text; otherwise both would wait for each
    // other.
    EXPECT_EQ(GetClipboardText(), u"copied");
    // The idle function points to the toolkit, which ends with this test.
    DriveIdle(nullptr, nullptr);

    // The server destroys the inner window and ours along with the outer one, so the frame has to
    // go as well as the window inside it.
    XDestroyWindow(eye, toolkit.outer);
    toolkit.RunUntil([&] { return !IsWindow(inside); });
    EXPECT_FALSE(IsWindow(frame));
}

/// Does one thing after the other while a loop of ours waits, each when the one before has come through.
struct Hand {
    std::vector<std::function<void()>> steps;
    size_t next = 0;

    explicit Hand(HWND window, std::vector<std::function<void()>> given) : steps(std::move(given)), window(window) {
        // A timer's function gets no pointer of its own, so the object is found through this
        // static one. Only one Hand can therefore be at work at a time.
        current = this;
        SetTimer(window, 1, 100, [](HWND, UINT, uintptr_t, DWORD) {
            // The index is raised before the step runs, so TryAgain, called from within a step,
            // lowers it to that same step.
            if (current->next < current->steps.size()) current->steps[current->next++]();
        });
    }
    ~Hand() { KillTimer(window, 1); }
    /// The step that runs is tried again, for a minute at most.
    static void TryAgain() {
        // 600 ticks of 100 milliseconds make the minute. The count is shared by all steps of one
        // Hand.
        if (++current->tries < 600) --current->next;
    }

private:
    HWND window;
    int tries = 0;
    static inline Hand* current = nullptr;
};

TEST_F(X11Test, IsAskedByMenusAndBoxes) {
    const HMENU menu = CreatePopupMenu();
    AppendMenuW(menu, MF_STRING, 1, u"Exit");
    AppendMenuW(menu, MF_STRING, 2, u"Zoom Extents");
    const auto touch = [](const std::string& commands) { return [=] { Touch(commands); }; };
    // Returns the number of the chosen item, or 0 if there is none. It does not return while the
    // menu is open, so a Hand must be set up before and acts through its timer.
    const auto track = [&] { return TrackPopupMenu(menu, TPM_RETURNCMD, 300, 200, 0, child, nullptr); };
    SetFocus(child);
    ASSERT_TRUE(WaitForLine("child focus"));
    {
        const Hand hand(host, {touch("mousemove 340 230 click 1")});
        EXPECT_EQ(track(), 2) << "by the mouse";
    }
    {
        const Hand hand(host, {touch("key Down"), touch("key Return")});
        EXPECT_EQ(track(), 1) << "the focus stays, and yet the menu has the keys";
    }
    {
        const Hand hand(host, {touch("mousemove 700 500 click 1")});
        EXPECT_EQ(track(), 0) << "a press outside of all our windows";
    }
    EXPECT_EQ(GetFocus(), child);
    DestroyMenu(menu);
    // Tab moves from Yes to No, and Return presses that button.
    const Hand hand(host, {touch("key Tab"), touch("key Return")});
    EXPECT_EQ(MessageBoxW(child, u"Close?", u"Name", MB_YESNO | MB_ICONQUESTION), IDNO);
    EXPECT_EQ(GetFocus(), child);
}

TEST_F(X11Test, KeepsDialogsInFrontOfAWindowWithoutACaption) {
    const Program manager({"evilwm", "-bw", "3", "-fn", "fixed"});
    ASSERT_TRUE(WaitFor([this] { return HasManager(); }));
    const HWND kiosk = CreateWindowExW(0, u"Plain", u"kiosk", WS_POPUP | WS_VISIBLE, 0, 0, 800, 600, nullptr, nullptr,
                                       nullptr, nullptr);
    React(kiosk, WM_PAINT, [&](WPARAM, LPARAM) { Fill(kiosk, RGB(200, 0, 0)); });
    ASSERT_TRUE(WaitFor([&] { return GetScreenPixel(400, 300) == 0xC80000; }));
    int seen = 0;
    // The window fills the screen with red, so another colour in the middle means that the box is
    // in front. A step that does not yet find what it waits for asks to be run again; otherwise it
    // counts.
    const auto wait_for = [&](bool is_in_front) {
        return [=, this, &seen] {
            const bool holds = (GetScreenPixel(400, 300) != 0xC80000) == is_in_front;
            holds ? void(++seen) : Hand::TryAgain();
        };
    };
    // The box appears in front, the kiosk is raised over it from outside, and a click on the kiosk
    // must bring the box back. Escape then closes the box and lets MessageBoxW return.
    const Hand hand(kiosk,
                    {wait_for(true), [&] { XRaiseWindow(eye, GetXWindow(kiosk)), XSync(eye, false); }, wait_for(false),
                     [] { Touch("mousemove 20 20 click 1"); }, wait_for(true), [] { Touch("key Escape"); }});
    MessageBoxW(kiosk, u"Close?", u"Name", MB_OKCANCEL);
    EXPECT_EQ(seen, 3) << "in front, behind, and in front again";
    DestroyWindow(kiosk);
}

const UINT Drawings = RegisterClipboardFormatW(u"TEST_DRAWING");

void Copy(std::u16string_view text, const std::string& drawing) {
    SetClipboardText(text);
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, drawing.size());
    drawing.copy(static_cast<char*>(GlobalLock(block)), drawing.size());
    GlobalUnlock(block);
    // The clipboard is not emptied here, as that would throw away the text just set. Once handed
    // over, the block belongs to the clipboard and must not be freed.
    OpenClipboard(nullptr);
    SetClipboardData(Drawings, block);
    CloseClipboard();
}

std::string GetDrawing() {
    OpenClipboard(nullptr);
    const HGLOBAL block = GetClipboardData(Drawings);
    const void* const memory = GlobalLock(block);
    // The block stays the clipboard's own, so its content is copied before closing. If there is no
    // drawing, the result is empty.
    const std::string drawing = memory ? std::string(static_cast<const char*>(memory), GlobalSize(block)) : "";
    GlobalUnlock(block);
    CloseClipboard();
    return drawing;
}

/// Runs in a program of its own, beside the next test: copies twice what it finds on the clipboard.
TEST(OtherProgram, DISABLED_CopiesWhatItFinds) {
    const char* const screen = std::getenv("TEST_SCREEN");
    ASSERT_TRUE(screen);
    setenv("DISPLAY", screen, true);
    DriveIdle(nullptr, nullptr);
    std::u16string text;
    std::string drawing;
    // The drawing is asked for only once there is a text, and the test goes on when both are
    // there.
    ASSERT_TRUE(WaitFor([&] { return !(text = GetClipboardText()).empty() && !(drawing = GetDrawing()).empty(); }));
    // Doubling lets the other side tell this answer from what it has copied itself.
    Copy(text + text, drawing + drawing);
    // On X11 copied data stays with the program that copied it and is handed out on request. So
    // this one keeps taking messages until the minute is over or the tests end it.
    WaitFor([] { return false; });
}

TEST_F(X11Test, HandsOutWhatItCopiedWhileItsHostWaits) {
    std::string drawing(500'000, '\0');
    // The bytes vary along the whole length, so pieces that are lost or swapped show up.
    for (size_t i = 0; i < drawing.size(); ++i) drawing[i] = static_cast<char>(i * 7 >> 3);
    Copy(u"Wall", drawing);
    // Never shown: it only serves as the address to which the clipboard's data is sent.
    const Window window = XCreateSimpleWindow(eye, DefaultRootWindow(eye), 0, 0, 1, 1, 0, 0, 0);
    const auto get_atom = [this](const char* name) { return XInternAtom(eye, name, false); };
    const Atom property = get_atom("TEST_DATA");
    // As toolkits do it: no message of ours is taken meanwhile.
    const auto wait_for = [](const auto& holds) {
        // 3000 rounds of 20 milliseconds, a minute. Since our messages rest, the answers have to
        // come without the help of the message loop.
        for (int tries = 0; tries < 3000 && !holds(); ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    };
    const auto take = [&] {
        Atom type = 0;
        int format;
        unsigned long count, left;
        unsigned char* data = nullptr;
        wait_for([&] {
            if (data) XFree(std::exchange(data, nullptr));
            // Reading also deletes the property, which tells the sender of large data to write the
            // next piece. The length is counted in units of four bytes, so a piece is read as a
            // whole.
            XGetWindowProperty(eye, window, property, 0, 1'000'000, true, AnyPropertyType, &type, &format, &count,
                               &left, &data);
            return type != 0;
        });
        // Only byte data counts. The notice that pieces will follow has another format and gives
        // an empty string, as does the empty piece that ends the transfer.
        const std::string taken(reinterpret_cast<char*>(data), data && format == 8 ? count : 0);
        if (data) XFree(data);
        return taken;
    };
    const auto ask = [&](const char* form) {
        XEvent event;
        XConvertSelection(eye, get_atom("CLIPBOARD"), get_atom(form), property, window, CurrentTime);
        wait_for([&] { return XCheckTypedWindowEvent(eye, window, SelectionNotify, &event); });
        return take();
    };
    EXPECT_EQ(ask("UTF8_STRING"), "Wall");
    // Large data comes in pieces. Who gives up and asks again gets it from its beginning.
    ask("TEST_DRAWING");
    // Takes the first piece and then leaves the transfer unfinished, as one who gives up.
    take();
    EXPECT_EQ(ask("TEST_DRAWING"), "") << "only says that pieces follow";
    std::string taken;
    for (std::string piece; !(piece = take()).empty();) taken += piece;
    // Compared outside of the macro, so that a failure does not print half a million bytes twice.
    EXPECT_TRUE(taken == drawing);
    XDestroyWindow(eye, window);
}

TEST_F(X11Test, CopiesToOtherProgramsAndFromThem) {
    // A line break, a letter beyond ASCII and one beyond Latin-1 must all survive the way to the
    // other program and back.
    const std::u16string text = u"Wall\r\n\u00C4 \u4E2D";
    // More than a display takes at once.
    std::string drawing(500'000, '\0');
    for (size_t i = 0; i < drawing.size(); ++i) drawing[i] = static_cast<char>(i * 7 >> 3);
    Copy(text, drawing);
    setenv("TEST_SCREEN", screen->name.c_str(), true);
    // When tests run in parts, the other program's one test may belong to another part.
    unsetenv("GTEST_TOTAL_SHARDS");
    unsetenv("GTEST_SHARD_INDEX");
    const Program other({"/proc/self/exe", "--gtest_also_run_disabled_tests", "--gtest_filter=OtherProgram.*"});
    // Waiting also takes messages, so the other program can fetch our copy meanwhile. Only a
    // doubled text can come from it.
    EXPECT_TRUE(WaitFor([&] { return GetClipboardText() == text + text; }));
    EXPECT_TRUE(WaitFor([&] { return GetDrawing() == drawing + drawing; }));
}

}  // namespace
