// two_windows_test.cpp: one drawing in two windows, where whatever is done in one shows in the other.
#include "tests/window_scene.h"

#include "api/arguments.h"
#include "view/window.h"

namespace {

/// The second window is a square.
class TwoWindows : public WindowScene {
protected:
    void* const other = qmCreateWindow(host, 0, 300, 0, 120, 120);
    // Read from the window just made, so it has to stand after it.
    const HWND other_hwnd = qmPropGetHandle(other, 308);

    // Both windows show the same view from the start, although they differ in size and shape.
    TwoWindows() { qmWndSelectView(other, view); }
    ~TwoWindows() override { qmDeleteWindow(other); }

    /// At (60, 60).
    static void AddRedDisc(void* block) {
        qmPropPutInt(qmBlockAddCircle(block, 60, 60, 10, true), 3010, RGB(255, 0, 0));
    }
    /// Whether the other window shows it where the mouse finds it.
    bool ShowsDisc() {
        int32_t px = 0, py = 0;
        // Between the dots of the grid.
        qmCoordDrwToWnd(other, 64, 64, &px, &py);
        // The point asked for is 4 right of and 4 above the centre, about 5.7 away and so well
        // inside the radius of 10. Its pixel comes from the window's own mapping, so a picture
        // that lags behind that mapping fails here.
        SIZE size;
        int stride;
        const uint32_t* const pixels = DrivePicture(other_hwnd, &size, &stride);
        // The bounds are checked before the pixel is read. Red is 0xFF0000 in the picture,
        // although RGB(255, 0, 0) has it in the lowest byte; the mask drops the top byte.
        return px >= 0 && py >= 0 && px < size.cx && py < size.cy && (pixels[py * stride + px] & 0xFFFFFF) == 0xFF0000;
    }
    void MoveOverOther() {
        DriveMouse(other_hwnd, WM_MOUSEMOVE, 110, 110, 0);
        Rest();
    }
};

TEST_F(TwoWindows, ShowWhereTheMouseIs) {
    void* const sheets[] = {qmDrwAddViewPaper(drawing, u"A", 0, 0, 200, 200),
                            qmDrwAddViewPaper(drawing, u"B", 0, 0, 200, 200)};
    AddRedDisc(model);
    // The disc stands in the model and on sheet B, the two things that the other window shows in
    // the cases.
    AddRedDisc(qmPropGetHandle(sheets[1], 1355));
    qmDrwRegenViews(drawing, nullptr);
    // Lets layouts zoom together, which the third case needs.
    qmPropPutBool(drawing, 436, true);
    struct Case {
        const char* name;
        void *left, *right;
        std::function<void()> move;
    };
    const Case cases[] = {
        {"one view, zoomed in one of them", view, view, [&] { qmWndZoomRect(window, 30, 30, 90, 90); }},
        {"moved by the host, who tells only one of them", view, view,
         [&] {
             // Changes the view without going through a window. Just the first window is told to
             // redraw, and the other one has to follow.
             qmViewSetRect2(view, 20, 20, 80, 80);
             qmWndRedraw(window);
         }},
        {"layouts that zoom together", sheets[0], sheets[1], [&] { qmWndZoomRect(window, 30, 30, 90, 90); }},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        qmWndSelectView(window, each.left);
        qmWndSelectView(other, each.right);
        // Pulls the other window away from what the case before left behind, so that the disc is
        // found at the right place only if the movement reached it.
        qmWndZoomRect(other, 0, 0, 500, 500);
        Rest();
        each.move();
        Rest();
        MoveOverOther();
        EXPECT_TRUE(ShowsDisc());
    }
}

TEST_F(TwoWindows, ShowWhatIsDrawnAndWhichBlockIsEdited) {
    qmWndZoomRect(other, 0, 0, 120, 120);
    Rest();
    EXPECT_FALSE(ShowsDisc());
    AddRedDisc(model);
    qmDrwRegenViews(drawing, nullptr);
    // Only the first window is asked to redraw; the check looks at the other one.
    qmWndRedraw(window);
    Rest();
    EXPECT_TRUE(ShowsDisc());

    void* const block = qmDrwAddBlock(drawing, u"Part", 0, 0);
    qmBlockAddLine(block, 0, 0, 100, 100);
    // Block editing begins in the first window, but the other shows the same view and changes to
    // the block as well. The disc is in the model, so it vanishes until the command is stopped.
    ViewWndBeginBlockEdit(*KwFromHandle<QmWindow>(window, SignWindow), AsBlock(block));
    Rest();
    EXPECT_FALSE(ShowsDisc()) << "who draws there now draws in the block";
    qmWndStopCommand(window);
    Rest();
    EXPECT_TRUE(ShowsDisc());
}

TEST_F(TwoWindows, EndTheirCommandsTogether) {
    // The second command runs inside the loop of the first one. Neither finds anything else to do.
    Plan({[this] { qmWndExeCommand(other, 202, 0); }, [this] { DestroyWindow(host); }});
    // Returns when both commands have ended, so the steps are planned before it. The last step
    // destroys the host of both windows, and that has to end the inner loop and the outer one.
    qmWndExeCommand(window, 202, 0);
}

TEST_F(TwoWindows, KeepTheirZoomWithinLimits) {
    qmViewSetLimits(view, 0, 0, 200, 200);
    qmPropPutBool(view, 1375, true);
    // The windows differ in shape but share this view and its limits. Moving the mouse over one
    // and then the other must not make them push the zoom back and forth.
    qmWndZoomRect(window, 50, 50, 190, 120);
    const std::string before = Shown();
    MoveOverOther();
    Move(50, 50);
    Rest();
    EXPECT_EQ(Shown(), before);
}

}  // namespace
