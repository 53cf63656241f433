/*
 * Checks a drawing window from the outside: the tests zoom, pan, type and paint through qm calls
 * or driven input, then read back the visible rectangle, properties or single pixels. Driven input
 * and redraws wait in the message queue, so Rest has to run before their effect is checked, while
 * a command that asks for points runs its own loop and is fed by Plan. After Zoom one pixel is one
 * drawing unit with y counted upward, and the expected numbers rest on that. Command 405 steps
 * back through earlier views.
 */
#include "tests/window_scene.h"

#include "foundation/errors.h"
#include "platform/screen/input_keys.h"
#include "platform/windows/message.h"
#include "platform/windows/window.h"

namespace {

using DrawingWindow = WindowScene;

TEST_F(DrawingWindow, ShowsWhatTheUserZoomsTo) {
    EXPECT_EQ(Real(view, 1373), 1);
    EXPECT_EQ(Shown(), "-70 -10 170 110");
    // The visible rectangle begins at x -70 and ends at y 110, so the point (0, 0) lies 70 pixels
    // from the left and 110 from the top.
    int32_t px = 0, py = 0;
    double x = -1, y = -1;
    EXPECT_EQ(qmCoordDrwToWnd(window, 0, 0, &px, &py), 1);
    EXPECT_EQ(px, 70);
    EXPECT_EQ(py, 110);
    EXPECT_EQ(qmCoordWndToDrw(window, px, py, &x, &y), 1);
    EXPECT_EQ(x, 0);
    EXPECT_EQ(y, 0);

    qmWndZoomRect(window, 0, 0, 24, 12);
    EXPECT_EQ(qmWndZoomScale(window, 2), 1);
    EXPECT_EQ(qmWndZoomMove(window, 1, 0), 1);
    EXPECT_EQ(Shown(), "7 3 19 9");
    // A factor of 0 leaves the rectangle alone but still returns 1 and counts as a step, which is
    // why the first step back below shows the same rectangle again.
    EXPECT_EQ(qmWndZoomScale(window, 0), 1);
    EXPECT_EQ(Shown(), "7 3 19 9");
    for (const char* const before : {"7 3 19 9", "6 3 18 9", "0 0 24 12", "-70 -10 170 110"}) {
        EXPECT_EQ(qmWndExeCommand(window, 405, 0), 1);
        EXPECT_EQ(Shown(), before);
    }
}

TEST_F(DrawingWindow, GoesNoFurtherThanNumbersReach) {
    Zoom();
    for (const double far : {1e20, -1e300, 1.7e308}) {
        EXPECT_EQ(qmWndZoomMove(window, far, 0), 1);
        EXPECT_EQ(qmWndZoomRect(window, far, 0, far, 100), 1);
        EXPECT_EQ(Shown(), "0 0 240 120");
    }
    qmBlockAddLine(model, -1e15, 0, 1e15, 0);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(qmWndResize(window, INT32_MAX, 0, INT32_MAX, -5), 1);
    EXPECT_EQ(qmWndResize(window, 0, 0, 240, 120), 1);
    EXPECT_EQ(Shown(), "0 0 240 120");
    // From end to end this line measures 3.4e308, more than a double can hold, so a width computed
    // from its ends is infinite. The view has to stay as it was.
    qmBlockAddLine(model, -1.7e308, 0, 1.7e308, 0);
    qmDrwRegenViews(drawing, nullptr);
    qmWndZoomRect(window, 0, 0, 0, 0);
    EXPECT_EQ(Shown(), "0 0 240 120");
}

TEST_F(DrawingWindow, ZoomsWithTheWheelAboutTheMouse) {
    Zoom();
    const auto turn = [this] {
        DriveWheel(hwnd, 60, 60, 120, 0);
        Rest();
    };
    turn();
    // One notch divides the units per pixel by 1.3 and keeps the point (60, 60) under the mouse.
    // The left edge moves to 60 - 60 / 1.3 = 13.846 and the top to 60 + 60 / 1.3 = 106.154.
    EXPECT_NEAR(Real(view, 1373), 0.769230769, 1e-9);
    EXPECT_NEAR(Real(view, 1369), 13.8461538, 1e-7);
    EXPECT_NEAR(Real(view, 1372), 106.153846, 1e-6);
    turn();
    turn();
    qmWndExeCommand(window, 405, 0);
    EXPECT_EQ(Shown(), "0 0 240 120") << "a run of the wheel is one step back";
}

TEST_F(DrawingWindow, ScrollsFarInLargeDrawings) {
    qmBlockAddLine(model, 0, 0, 200000, 0);
    qmDrwRegenViews(drawing, nullptr);
    void* const other = qmCreateWindow(host, 3, 300, 0, 240, 120);
    const HWND bars = qmPropGetHandle(other, 308);
    qmWndSelectView(other, view);
    int32_t width = 0, height = 0;
    qmGetClientSize(bars, &width, &height);
    EXPECT_LT(width, 240) << "a bar takes its place";
    qmWndZoomRect(other, 0, 0, width, height);
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_POS, 0, 0, 0, 0, 0};
    GetScrollInfo(bars, SB_HORZ, &info);
    EXPECT_EQ(info.nMax, 50000) << "messages hold 16 bits";
    // The thumb goes to half of the way.
    SendMessageW(bars, WM_HSCROLL, SB_THUMBPOSITION | 25000 << 16, 0);
    // The bar has 50000 positions for 200000 units, so one position is worth 4 units and 25000
    // stands for x = 100000.
    EXPECT_EQ(Real(view, 1369), 100000);
    // SB_LINEDOWN has the same value as SB_LINERIGHT, so the horizontal bar takes it as a step to
    // the right.
    SendMessageW(bars, WM_HSCROLL, SB_LINEDOWN, 0);
    EXPECT_EQ(Real(view, 1369), 100016);
    qmDeleteWindow(other);
}

TEST_F(DrawingWindow, SwitchesAids) {
    for (const auto& [key, property] :
         {std::pair{VK_F1 + 6, 1381}, {VK_F1 + 8, 1382}, {VK_F1 + 2, 1383}, {VK_F1 + 7, 1385}, {VK_F1 + 1, 1386}}) {
        const bool before = qmPropGetBool(view, property);
        // The second press has to bring the old value back, so a key that only switches on or only
        // switches off fails here.
        for (const bool expected : {!before, before}) {
            Press(key);
            Rest();
            EXPECT_EQ(qmPropGetBool(view, property), expected) << property;
        }
    }
}

TEST_F(DrawingWindow, ZoomsToEverythingByAKey) {
    qmBlockAddLine(model, 0, 0, 480, 240);
    qmDrwRegenViews(drawing, nullptr);
    DriveKey(VK_CONTROL, true);
    Press('E');
    DriveKey(VK_CONTROL, false);
    Rest();
    EXPECT_NEAR(Real(view, 1369), 0, 5);
    EXPECT_NEAR(Real(view, 1371), 480, 5);
}

TEST_F(DrawingWindow, TakesWhatTheUsersOwnKeyboardWrites) {
    void* const line = qmCreateCmdwin(host, 0, 130, 240, 60);
    qmWndSetCmdwin(window, line);
    Zoom();
    const auto press = [](int code, char16_t written, UINT held = 0) {
        DeviceEvent key{DeviceEvent::KeyDown};
        key.code = code;
        key.held = held;
        key.text[0] = written;
        AddDeviceEvent(key);
    };
    Plan({[&] {
              // As a French and a German keyboard have them.
              press('1', u'1', MK_SHIFT);
              press('0', u'0', MK_SHIFT);
              press(VK_OEM_COMMA, u',');
              press('2', u'2');
              press(VK_RETURN, u'\r');
          },
          [&] {
              // This step writes @-5,6.5, an offset from the first point (10, 2). The comma from
              // VK_DECIMAL counts as a decimal point, the one from VK_OEM_COMMA as the separator,
              // so the line ends at 10 - 5 = 5 and 2 + 6.5 = 8.5.
              press('Q', u'@');
              press(KeyOfText, u'-');
              press('5', u'5');
              press(VK_OEM_COMMA, u',');
              press('6', u'6');
              press(VK_DECIMAL, u',');
              press('5', u'5');
              press(VK_RETURN, u'\r');
          },
          [&] { press(VK_ESCAPE, 27); }});
    qmWndExeCommand(window, 202, 0);
    void* const made = qmBlockGetFirstEnt(model);
    ASSERT_TRUE(made);
    EXPECT_EQ(Real(made, 3124), 5);
    EXPECT_EQ(Real(made, 3125), 8.5);

    press('E', u'\u0443', MK_CONTROL);
    Rest();
    // The line spans x 5 to 10 and y 2 to 8.5. The window is twice as wide as high, so a height of
    // 6.5 shows a width of 13, which starts at x = 1 when centred on 7.5.
    EXPECT_NEAR(Real(view, 1369), 1, 0.1) << "Ctrl+E on a Russian keyboard";
}

TEST_F(DrawingWindow, IsIdleWithoutAView) {
    EXPECT_EQ(qmWndSelectView(window, qmDrwGetFirstObject(drawing, 1)), 0) << "a layer";
    EXPECT_EQ(qmPropGetHandle(window, 302), view);
    EXPECT_EQ(qmWndSelectView(window, nullptr), 1);
    Rest();
    EXPECT_EQ(Pixel(5, 5), 0xFFF0D8u);
    EXPECT_EQ(Pixel(0, 0), 0u) << "the outline";

    // The values start at 7 so that the sum of 0 below proves that the refused calls clear their
    // results.
    int32_t px = 7, py = 7;
    double x = 7, y = 7;
    EXPECT_EQ(qmCoordDrwToWnd(window, 1, 1, &px, &py), 0);
    EXPECT_EQ(qmWndGetCursorCoord(window, nullptr, nullptr, &x, &y), 0);
    EXPECT_EQ(px + py + x + y, 0);
    EXPECT_EQ(qmWndExeCommand(window, 202, 0), 0);
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 0);
}

TEST_F(DrawingWindow, GoesOnWithoutTheViewOrDrawingThatItShowed) {
    void* const sheet = qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 297, 210);
    qmWndSelectView(window, sheet);
    EXPECT_EQ(qmDrwDeleteObject(drawing, sheet), 1);
    Rest();
    EXPECT_EQ(qmPropGetHandle(window, 302), view);
    qmDeleteDrawing(drawing);
    Rest();
    EXPECT_EQ(qmPropGetHandle(window, 302), nullptr);
    EXPECT_EQ(Pixel(5, 5), 0xFFF0D8u);
}

TEST_F(DrawingWindow, RefusesHandlesOfOtherThings) {
    for (void* wrong : {drawing, view, static_cast<void*>(nullptr)}) {
        EXPECT_EQ(qmDeleteWindow(wrong), 0);
        EXPECT_EQ(qmGetErrorCode(), ErrWrongObject);
        EXPECT_EQ(qmWndRedraw(wrong), 0);
        EXPECT_EQ(qmPaintBegin(wrong), 0);
        EXPECT_EQ(qmCreateCommand(wrong, 30001, u"A", 0), nullptr);
    }
    DestroyWindow(hwnd);
    EXPECT_EQ(qmWndRedraw(window), 0) << "the host's window went, and ours with it";
    // The object outlives its window on screen and still has to be deleted once. The fixture's
    // destructor deletes it yet again, which by the next line just returns 0.
    EXPECT_EQ(qmDeleteWindow(window), 1);
    EXPECT_EQ(qmDeleteWindow(window), 0) << "once is enough";
}

TEST_F(DrawingWindow, LetsTheHostPaintAlong) {
    Zoom();
    Rest();
    engine.RecordEvents();
    engine.during = [this](const FiredEvent& event) {
        if (event.what.starts_with("Paint 1")) {
            EXPECT_EQ(qmPaintBegin(window), 1);
            qmPaintPlineVer(0, 0);
            qmPaintPlineVer(10, 10);
            EXPECT_EQ(qmPaintPline(0, 0, 1), 0) << "it takes three";
            // A refused polyline discards its points, so this one stands alone and the next try
            // fails too.
            qmPaintPlineVer(20, 20);
            EXPECT_EQ(qmPaintPline(0, 0, 1), 0) << "nothing was left of the first two";
            qmPaintSetBrush(255, 0, 0);
            EXPECT_EQ(qmPaintCircle(120, 60, 20, 1, 0), 1);
            EXPECT_EQ(qmPaintArc(120, 60, 50, 0, -1.5), 1) << "clockwise";
            EXPECT_EQ(qmPaintArc(120, 60, 50, 0, 0), 0);
            EXPECT_EQ(qmPaintLine(300, 0, 400, 10), 0) << "out of sight";
            EXPECT_EQ(qmPaintPixel(5, 115, 2, 0, 0, 255), 1);
            EXPECT_EQ(qmPaintEnd(), 1);
        }
    };
    qmWndRedraw(window);
    Rest();
    ASSERT_GE(engine.events.size(), 2u);
    EXPECT_EQ(engine.events[0].what, "Paint 0 0 0 239 119");
    EXPECT_EQ(engine.events[0].handles[0], window);
    EXPECT_EQ(engine.events[0].handles[1], view);
    EXPECT_EQ(engine.events[1].what, "Paint 1 0 0 239 119");
    // Pixel (115, 65) is the point (115, 55), about 7 units from the centre of the filled circle
    // with radius 20.
    EXPECT_EQ(Pixel(115, 65), 0xFF0000u);
    EXPECT_EQ(Pixel(4, 4), 0x0000FFu);
    EXPECT_EQ(qmPaintLine(0, 0, 10, 10), 0) << "nothing is being painted";
    EXPECT_EQ(qmPaintEnd(), 0);
}

TEST_F(DrawingWindow, ShowsWhereTheHostLooksWhilePainting) {
    Zoom();
    qmViewSetGrid(view, 0, 0, 100, 100);
    qmBlockAddLine(model, 0, 40, 480, 40);
    qmDrwRegenViews(drawing, nullptr);
    Rest();
    double width = 480;
    engine.RecordEvents();
    engine.during = [&](const FiredEvent& event) {
        if (event.what.starts_with("Paint 0")) qmViewSetRect2(view, 0, 0, width, 240);
    };
    qmWndRedraw(window);
    Rest();
    // The rectangle set during painting puts 2 units into a pixel: the line at y 40 appears 20
    // pixels above the bottom, and the grid point (100, 100) 50 pixels right and 50 up. With the
    // old rectangle both would lie elsewhere.
    EXPECT_EQ(Pixel(20, 99), 0xFFFFFFu);
    EXPECT_EQ(Pixel(50, 70), 0xFFFFFFu) << "a point of the grid";
    // That many points of the grid are never there at once.
    width = 1e17;
    qmWndRedraw(window);
    Rest();
}

TEST_F(DrawingWindow, KeepsLinesThinWhereABoxHasNoWidth) {
    // Doubles near 1e17 are 16 apart, so adding 5 gives the same number and the 5 x 5 rectangle
    // set below has no width.
    constexpr double far = 1e17;
    void* const layout = qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 100, 100);
    qmBlockAddViewport(qmPropGetHandle(layout, 1355), far - 1000, -1000, 2000, 2000, far, 0, 1, 0);
    qmWndSelectView(window, layout);
    const auto look = [&] {
        qmDrwRegenViews(drawing, nullptr);
        EXPECT_EQ(qmViewSetRect(layout, far, 0, 5, 5), 1);
        qmWndRedraw(window);
        Rest();
        return Pixel(20, 20);
    };
    qmPropPutBool(drawing, 435, 1);
    const uint32_t empty = look();
    qmPropPutInt(qmBlockAddLine(model, far - 1000, -1000, far + 1000, 1000), 3016, 0);
    EXPECT_EQ(look(), empty);
}

TEST_F(DrawingWindow, ShowsACrosshairThatFollowsTheMouse) {
    Zoom();
    qmPropPutBool(view, 1381, 0);
    Rest();
    Move(30, 40);
    Rest();
    EXPECT_EQ(Pixel(30, 100), 0xFFFFFFu);
    EXPECT_EQ(Pixel(200, 40), 0xFFFFFFu);
    Move(60, 50);
    Rest();
    EXPECT_EQ(Pixel(30, 100), 0u);
    EXPECT_EQ(Pixel(60, 100), 0xFFFFFFu);
    double x, y;
    qmWndGetCursorCoord(window, nullptr, nullptr, &x, &y);
    EXPECT_EQ(x, 60);
    EXPECT_EQ(y, 70);
}

TEST_F(DrawingWindow, ShowsAllOfANewPictureWhenAPartWasUncovered) {
    Zoom();
    Rest();
    qmBlockAddLine(model, 10, 20, 100, 20);
    // Only the top right corner is invalidated, while the new line passes through pixel (50, 99).
    // It shows there only if the regenerated picture is painted beyond that corner.
    const RECT uncovered{200, 0, 240, 30};
    InvalidateRect(hwnd, &uncovered, false);
    qmDrwRegenViews(drawing, nullptr);
    Rest();
    EXPECT_EQ(Pixel(50, 99), 0xFFFFFFu);
}

TEST_F(DrawingWindow, PansWithTheMiddleButton) {
    Zoom();
    Rest();
    DriveMouse(hwnd, WM_MBUTTONDOWN, 100, 50, 0);
    Rest();
    Move(130, 70);
    Rest();
    // The mouse went 30 right and 20 down and the drawing goes with it, so the visible part moves
    // 30 left and 20 up.
    EXPECT_EQ(Shown(), "-30 20 210 140");
    DriveMouse(hwnd, WM_MBUTTONUP, 130, 70, 0);
    Rest();
    EXPECT_EQ(GetCapture(), nullptr);
    Move(10, 10);
    Rest();
    EXPECT_EQ(Shown(), "-30 20 210 140");
    qmWndExeCommand(window, 405, 0);
    EXPECT_EQ(Shown(), "0 0 240 120");
}

TEST_F(DrawingWindow, KeepsItsHandleOfAMouseLeftOfIt) {
    Zoom();
    // A captured mouse reports places outside, as 16 bits.
    SendMessageW(hwnd, WM_MOUSEMOVE, 0, 0xFFFF | 20 << 16);
    double x, y;
    qmWndGetCursorCoord(window, nullptr, nullptr, &x, &y);
    // The low word 0xFFFF has to be read as a signed number; unsigned it would give x = 65535.
    EXPECT_EQ(x, -1);
    EXPECT_EQ(y, 100);
}

}  // namespace
