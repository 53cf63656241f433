// view_bench.cpp: what people feel in a drawing window that shows half a million lines.
#include "platform/windows/window.h"
#include "ratio.h"

#include "morvelant.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <vector>

// Drives a window without a user and times repaints and mouse moves in it. Draw makes a drawing of
// half a million lines, Show puts its view into the window, and Rest empties the message queue so
// that requested work is done before a clock stops or the next step begins. The long lines serve
// only the test of interrupted painting, the short ones the rest. Each measurement lowers the
// shared flag good when it misses its limit, and that flag decides the exit status.
constexpr int Width = 1920, Height = 1080, Lines = 500'000;

// The engine's own object, for the qmWnd calls; hwnd is the window handle belonging to it, for
// messages and driven input.
static void* window;
static HWND hwnd;
static bool good = true;

static void Rest() {
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
}

/// Lines all over a site of 1920 x 1080. Answers the view that shows it.
static void* Draw(double length) {
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    void* const view = qmDrwGetFirstObject(drawing, 7);
    qmPropPutBool(view, 1381, 0);
    for (int i = 0; i < Lines; ++i) {
        // The products need LL: 499,999 * 104,729 is about 52 billion, far beyond an int. For i =
        // 1 the line begins at 319 + 1/17 and 939 + 1/13.
        const double x = i * 7919LL % 1900 + i % 17 / 17.0, y = i * 104729LL % 1070 + i % 13 / 13.0, turn = i * 0.1;
        qmBlockAddLine(model, x, y, x + length * std::cos(turn), y + length * std::sin(turn));
    }
    qmDrwRegenViews(drawing, nullptr);
    return view;
}

static void Show(void* view) {
    qmWndSelectView(window, view);
    qmWndZoomRect(window, 0, 0, Width, Height);
    Rest();
}

static void Repaint(void* view) {
    // Called without a buffer, the function answers the size that the picture needs; the baseline
    // then fills that buffer with the same view.
    std::vector<char> picture(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, 0, 0, Width, Height, 1)));
    good &= PrintRatio(
        "repaint of 500,000 lines", 1.2,
        [] {
            qmWndRedraw(window);
            Rest();
        },
        [&] { qmViewRasterizeMem(view, picture.data(), 0, 0, Width, Height, 1); });
}

/// A turn of the wheel does not wait for the picture.
static void Interrupt() {
    using Clock = std::chrono::steady_clock;
    double longest = 0;
    const auto whole = Clock::now();
    qmWndRedraw(window);
    Rest();
    const double all = std::chrono::duration<double, std::milli>(Clock::now() - whole).count();
    for (int i = 0; i < 9; ++i) {
        // Finishes what the last round left, so that each round times one fresh repaint with one
        // wheel message waiting.
        Rest();
        qmWndRedraw(window);
        DriveWheel(hwnd, Width / 2, Height / 2, i % 2 ? 120 : -120, 0);
        const auto start = Clock::now();
        UpdateWindow(hwnd);
        // The worst of nine rounds counts, not the mean, since a single long wait is felt. The
        // time of a whole repaint is printed only for comparison.
        longest = std::max(longest, std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    constexpr double most = 120;
    std::printf("%-52s %9.3f ms of %.0f (at most %.0f)%s\n", "a waiting wheel ends a repaint after", longest, all, most,
                longest <= most ? "" : "  TOO SLOW");
    good &= longest <= most;
    Rest();
}

/// With crosshair, rubber line, object snap, marks and a text beside the cursor.
static void MoveMouse() {
    SIZE size;
    int stride;
    const uint32_t* const shown = DrivePicture(hwnd, &size, &stride);
    std::vector<uint32_t> copy(size_t(Width) * Height);
    int step = 0;
    good &= PrintRatio(
        "mouse move while a line is drawn", 1.5,
        [&] {
            ++step;
            // Each call moves to another place, first (301, 201); the pair repeats only after
            // 7,000 steps.
            DriveMouse(hwnd, WM_MOUSEMOVE, 300 + step % 1000, 200 + step % 700, 0);
            Rest();
        },
        [&] {
            // The stride counts pixels, not bytes, as it is added to a uint32_t pointer.
            for (int y = 0; y < Height; ++y) std::memcpy(&copy[size_t(y) * Width], shown + y * stride, Width * 4);
        },
        101);
}

// Plays the user while the line command runs: a click sets the first point, the next call measures
// moves with the line hanging on the cursor and then presses Escape. True asks for another call,
// false ends the series. The static counter never goes back, so the series runs once per process.
static BOOL RunStep(void*) {
    static int step = 0;
    switch (step++) {
        case 0:
            DriveMouse(hwnd, WM_MOUSEMOVE, 900, 500, 0);
            DriveMouse(hwnd, WM_LBUTTONDOWN, 900, 500, 0);
            DriveMouse(hwnd, WM_LBUTTONUP, 900, 500, 0);
            break;
        case 1:
            MoveMouse();
            DriveKey(VK_ESCAPE, true);
            break;
        default:
            return false;
    }
    return true;
}

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    WNDCLASSW host_class{};
    host_class.lpszClassName = u"Bench";
    host_class.lpfnWndProc = DefWindowProcW;
    RegisterClassW(&host_class);
    const HWND host = CreateWindowExW(0, u"Bench", u"", WS_POPUP | WS_VISIBLE, 0, 0, Width, Height, nullptr, nullptr,
                                      nullptr, nullptr);
    window = qmCreateWindow(host, 0, 0, 0, Width, Height);
    hwnd = qmPropGetHandle(window, 308);
    qmWndSetFocus(window);

    // Lines so long that a picture takes its time.
    Show(Draw(1000));
    Interrupt();
    void* const view = Draw(8);
    Show(view);
    Repaint(view);
    // Ends, middles and intersections.
    qmPropPutInt(view, 1384, 2 + 4 + 32);
    qmPropPutBool(view, 1383, 1);
    // Set before the command starts, because the command gets its input from these steps.
    DriveIdle(RunStep, nullptr);
    qmWndExeCommand(window, 202, 1);
    return !good;
}
