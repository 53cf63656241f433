// tabs_test.cpp: layout tabs, and the ways between the model and its layouts.
#include "view/tabs.h"

#include "database/drawing.h"
#include "entities/viewport.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"
#include "view/command.h"
#include "view/window.h"

namespace {

/// A window with tabs, in a host of its own beside the other one.
class Tabs : public WindowScene {
protected:
    // Members are made in the order they stand: the host first, then the window inside it, then
    // the two layouts. The strip therefore has to take up layouts that are added after its window
    // was made.
    HWND around = MakeHost();
    void* tabbed = qmCreateWindow(around, 256, 0, 0, 400, 300);
    void* sheets[2] = {qmDrwAddViewPaper(drawing, u"Plan", 5, 0, 0, 0),
                       qmDrwAddViewPaper(drawing, u"Sections", 4, 1, 0, 0)};

    Tabs() {
        qmWndSelectView(tabbed, view);
        qmWndSetFocus(tabbed);
        Rest();
    }
    // The window goes before the host it stands in. Some tests have deleted the window by then, so
    // this may be the second call for it.
    ~Tabs() override {
        qmDeleteWindow(tabbed);
        DestroyWindow(around);
    }

    // Looked up afresh at each call, because tests delete the window and make another one. Null
    // means that the host has no strip, and GetTabs() may not be called then.
    HWND GetStrip() const { return FindWindowExW(around, nullptr, u"CKwTabsClass", nullptr); }
    CKwCtrlTabs& GetTabs() const { return *static_cast<CKwCtrlTabs*>(Control::Find(GetStrip())); }
    /// The texts, the current one in brackets.
    std::string Shown() const {
        std::string out;
        // Two empty states are kept apart: no strip gives "(none)", a strip without tabs gives "".
        // GoWithWhatTheyStandFor passes through both.
        if (!GetStrip()) return "(none)";
        for (const CKwBaseTab& tab : GetTabs().GetTabs()) {
            const std::string text(tab.text.begin(), tab.text.end());
            out += (out.empty() ? "" : " ") + (tab.object == GetTabs().GetCurrent() ? '[' + text + ']' : text);
        }
        return out;
    }
    // Takes a button-down message and sends the matching button-up as message + 1, which holds for
    // the left and the right button alike. The clock is driven on first, so that clicks in a row
    // lie apart in time.
    void ClickStrip(UINT message, int x) {
        DriveClock(1000);
        DriveMouse(GetStrip(), message, x, 8, 0);
        DriveMouse(GetStrip(), message + 1, x, 8, 0);
        Rest();
    }
    // Gives an x for ClickStrip. The bounds stored in a tab are 13 less than the x that the mouse
    // needs, so a tab from 20 to 60 is clicked at 40 + 13 = 53.
    int GetMiddle(size_t tab) const {
        const CKwBaseTab& at = GetTabs().GetTabs()[tab];
        return (at.left + at.right) / 2 + 13;
    }
    void* GetView() const { return qmPropGetHandle(tabbed, 302); }
    void Do(int32_t command) const { qmWndExeCommand(tabbed, command, 0); }
};

}  // namespace

TEST_F(Tabs, StandBelowTheDrawing) {
    qmWndResize(tabbed, 0, 0, 400, 300);
    EXPECT_EQ(Int(tabbed, 306), 394);
    EXPECT_EQ(Int(tabbed, 307), 272);
    RECT strip{};
    GetWindowRect(GetStrip(), &strip);
    // The strip takes 23 of the 28 pixels by which 272 falls short of the window's height of 300.
    EXPECT_EQ(strip.bottom - strip.top, 23);
    EXPECT_EQ(Shown(), "[Model] Plan Sections");
    SavePicture(around, "tabs");
    // Tab 0 is the model, so tab 2 belongs to sheets[1].
    ClickStrip(WM_LBUTTONDOWN, GetMiddle(2));
    EXPECT_EQ(Shown(), "Model Plan [Sections]");
    EXPECT_EQ(GetView(), sheets[1]);
    SavePicture(around, "tabs-layout");
}

TEST_F(Tabs, FollowTheKeysThroughTheLayouts) {
    // 424 steps back. The model is the first tab, so the view stays as it is and does not wrap
    // round to the last layout.
    Do(424);
    EXPECT_EQ(GetView(), view);
    // 423 steps forward: to Plan, to Sections, and then it stays on Sections, because there is no
    // wrapping at this end either.
    for (const int expected : {0, 1, 1}) {
        Do(423);
        EXPECT_EQ(GetView(), sheets[expected]);
    }
    EXPECT_EQ(Shown(), "Model Plan [Sections]");
    // 425 goes straight to the model, past the Plan tab that lies between.
    Do(425);
    EXPECT_EQ(Shown(), "[Model] Plan Sections");
    EXPECT_EQ(GetView(), view);
}

TEST_F(Tabs, CloseOnlyEmptyLayouts) {
    // The x of the close button, counted from the right edge: 388 in a window 400 wide.
    const int close = 400 - 18 + 6;
    // The model is current here. The click changes no tab, and DriveAsked confirms that no
    // question came up.
    ClickStrip(WM_LBUTTONDOWN, close);
    EXPECT_EQ(Shown(), "[Model] Plan Sections");
    QUESTION question{};
    EXPECT_FALSE(DriveAsked(&question));

    // Property 1355 is the block of a layout. One line in it is enough to make Plan count as not
    // empty.
    qmBlockAddLine(qmPropGetHandle(sheets[0], 1355), 0, 0, 10, 10);
    Do(423);
    ClickStrip(WM_LBUTTONDOWN, close);
    ASSERT_TRUE(DriveAsked(&question));
    EXPECT_EQ(std::u16string(question.text), u"Layout 'Plan' can't be deleted because it contains objects");
    // Plan has stayed current after the refusal, so this step leads to Sections. That one is
    // empty: its tab closes and Plan, its neighbour, becomes current.
    Do(423);
    ClickStrip(WM_LBUTTONDOWN, close);
    EXPECT_EQ(Shown(), "Model [Plan]");
    EXPECT_EQ(GetView(), sheets[0]);
    // Closing took the tab off the strip, but the layout is still in the drawing, and a step
    // forward from Plan reaches sheets[1].
    Do(423);
    EXPECT_EQ(GetView(), sheets[1]) << "the keys still find it";
}

TEST_F(Tabs, MakeLayoutsThatShowTheModel) {
    const auto choose_new = [this] {
        // The answer is laid ready before the click, because the menu is asked for while the click
        // is handled. The new layout becomes current, which is why its block can be read through
        // GetView().
        DriveAnswer(ASK_MENU, 2, nullptr);
        ClickStrip(WM_RBUTTONDOWN, GetMiddle(0));
        return qmPropGetHandle(GetView(), 1355);
    };
    EXPECT_EQ(Int(choose_new(), 1319), 0) << "there is nothing to show";
    EXPECT_EQ(Shown(), "Model [Layout1] Plan Sections");
    // The second layout is made with a line in the model. Now there is something to show, and the
    // sheet gets a viewport as its one entity.
    qmBlockAddLine(model, 0, 0, 100, 50);
    qmDrwRegenViews(drawing, nullptr);
    void* const paper = choose_new();
    ASSERT_EQ(Int(paper, 1319), 1);
    const auto& viewport = *static_cast<QmDbViewport*>(KwFromHandle<QmDbEntity>(qmBlockGetFirstEnt(paper), TagEntity));
    // On an upright sheet of 210 x 297 the frame is 0.8 * 210 = 168 wide, and its lower edge lies
    // 0.1 * 297 = 29.7 above the sheet's.
    EXPECT_NEAR(viewport.GetValue().frame.GetWidth(), 0.8 * 210, 1e-9);
    EXPECT_NEAR(viewport.GetValue().frame.ymin, 0.1 * 297, 1e-9);
    Rest();
    SavePicture(around, "tabs-viewport");

    // Through the viewport to the model, and back.
    DriveMouse(qmPropGetHandle(tabbed, 308), WM_MOUSEMOVE, 197, 136, 0);
    Rest();
    // Kept before 426 leads into the model, so that the way back can be compared with it.
    void* const layout = GetView();
    Do(426);
    EXPECT_EQ(GetView(), view);
    EXPECT_GT(Real(view, 1371) - Real(view, 1369), 100);
    Rest();
    SavePicture(around, "tabs-active-viewport");
    DriveMouse(qmPropGetHandle(tabbed, 308), WM_MOUSEMOVE, 196, 136, 0);
    Rest();
    // The same command leads back to the layout when it is given from the model while the viewport
    // is active.
    Do(426);
    EXPECT_EQ(GetView(), layout);
}

TEST_F(Tabs, GoWithWhatTheyStandFor) {
    Do(423);
    // The deleted layout is the current one, so the window falls back to the model. Deleting
    // sheets[1] later takes away a tab that is not current and leaves the view alone.
    qmDrwDeleteObject(drawing, sheets[0]);
    EXPECT_EQ(Shown(), "[Model] Sections");
    EXPECT_EQ(GetView(), view);
    qmDrwDeleteObject(drawing, sheets[1]);
    EXPECT_EQ(Shown(), "[Model]");
    // Without its drawing the window lives on with an empty strip. The strip goes when the window
    // is deleted.
    qmDeleteDrawing(drawing);
    EXPECT_EQ(Shown(), "");
    qmDeleteWindow(tabbed);
    EXPECT_EQ(Shown(), "(none)");
    EXPECT_EQ(GetWindow(around, GW_CHILD), nullptr) << "nothing paints from a window that is gone";
    // Makes the host paint once more after its child is gone. Nothing is compared; the test just
    // has to get through it.
    InvalidateRect(around, nullptr, true);
    Rest();
}

TEST_F(Tabs, LetHostsCloseTheWindowWhenOneIsChosen) {
    engine.RecordEvents();
    // The host deletes the window from inside the event, while the click that chose the tab is
    // still being handled. What remains of that click has to cope with a strip that is gone.
    engine.during = [this](const FiredEvent& event) {
        if (event.what.starts_with("SelectView")) qmDeleteWindow(tabbed);
    };
    ClickStrip(WM_LBUTTONDOWN, GetMiddle(1));
    EXPECT_EQ(Shown(), "(none)");
}

TEST_F(Tabs, ScrollWhenThereAreMany) {
    for (int i = 0; i < 20; ++i) qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    qmWndSelectView(tabbed, view);
    // There are 23 tabs: the model, 20 unnamed layouts, Plan and Sections. From the model 22 steps
    // reach the last one.
    for (int i = 0; i < 22; ++i) Do(423);
    EXPECT_EQ(GetView(), sheets[1]);
    Rest();
    SavePicture(around, "tabs-many");
    // Held, it goes faster and faster, to the first tab.
    const int back = 400 - 46 + 6;
    DriveMouse(GetStrip(), WM_LBUTTONDOWN, back, 8, 0);
    // The button stays down for 300 rounds of 10, and pending work gets its turn in each round,
    // since the scrolling goes on while the button is held.
    for (int i = 0; i < 300; ++i) {
        DriveClock(10);
        Rest();
    }
    DriveMouse(GetStrip(), WM_LBUTTONUP, back, 8, 0);
    ClickStrip(WM_LBUTTONDOWN, GetMiddle(0));
    EXPECT_EQ(GetView(), view);
}

/// A viewport covers a sheet, and its handles stand in the model.
class ViewportHandles : public Tabs {
protected:
    HWND drawn = nullptr;
    void *sheet = nullptr, *paper = nullptr, *viewport = nullptr;

    ViewportHandles() { Activate(); }

    // Brings the fixture to the point where the handles stand in the model: a fresh sheet, a
    // viewport over all of it that looks at (50, 50), then 427 with the mouse over it.
    // MayGoWhileTheyAreMoved calls it again for a new round, so a window that was deleted is
    // replaced first.
    void Activate() {
        if (!qmPropGetHandle(tabbed, 308)) tabbed = qmCreateWindow(around, 256, 0, 0, 400, 300);
        drawn = qmPropGetHandle(tabbed, 308);
        sheet = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
        paper = qmPropGetHandle(sheet, 1355);
        viewport = qmBlockAddViewport(paper, 0, 0, 210, 297, 50, 50, 1, 0);
        qmWndSelectView(tabbed, sheet);
        qmWndSetFocus(tabbed);
        PointAtSheet();
        Do(427);
    }
    void PointAtSheet() {
        // (197, 136) is the middle of a drawing area of 394 x 272, so the mouse lies over the
        // viewport that 427 and 428 are meant for.
        DriveMouse(drawn, WM_MOUSEMOVE, 197, 136, 0);
        Rest();
    }
    void ClickAt(double x, double y) {
        int32_t px = 0, py = 0;
        // Clicks are given in model coordinates and go through the window's own mapping, so they
        // hold whatever the zoom is. The picture is taken after the move and before the button,
        // which shows a drag under way.
        qmCoordDrwToWnd(tabbed, x, y, &px, &py);
        DriveClock(1000);
        DriveMouse(drawn, WM_MOUSEMOVE, px, py, 0);
        Rest();
        SavePicture(around, "tabs-drag-" + std::to_string(static_cast<int>(x)));
        DriveMouse(drawn, WM_LBUTTONDOWN, px, py, 0);
        DriveMouse(drawn, WM_LBUTTONUP, px, py, 0);
        Rest();
    }
    /// Of the model: what the viewport shows in its middle.
    std::string Middle() const {
        // Rounded to tens, because a click lands on a whole pixel and not exactly on the point:
        // 79.7 and 80.2 both give "8".
        return std::to_string(std::lround(Real(viewport, 3709) / 10)) + " " +
               std::to_string(std::lround(Real(viewport, 3710) / 10));
    }
};

TEST_F(ViewportHandles, AreMovedInTheModel) {
    EXPECT_EQ(GetView(), view) << "it is moved in the model";
    // The first click takes the handle in the middle, the second puts it down. From (50, 50) to
    // (80, 20) the middle moves to "8 2".
    ClickAt(50, 50);
    ClickAt(80, 20);
    EXPECT_EQ(Middle(), "8 2");
    qmWndSelectView(tabbed, sheet);
    PointAtSheet();
    Do(428);
    EXPECT_EQ(GetView(), sheet);
    Do(425);
    Do(426);
    EXPECT_EQ(GetView(), view) << "nothing is active any more";
}

TEST_F(ViewportHandles, StayWhereTheyAreUnlessASecondClickComes) {
    const struct {
        const char* name;
        std::function<void()> between;
    } cases[] = {
        {"Esc",
         [this] {
             Press(VK_ESCAPE);
             Rest();
         }},
        {"away and back",
         [this] {
             qmWndSelectView(tabbed, sheet);
             Do(425);
         }},
        {"nothing, but the drawing is read-only", [] {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The third name alone begins with 'n', so property 403 is set for that case and cleared
        // for the others.
        qmPropPutBool(drawing, 403, c.name[0] == 'n');
        ClickAt(50, 50);
        c.between();
        ClickAt(80, 20);
        // "5 5" is the middle that Activate() gave the viewport. As no case moves it, the next one
        // starts from the same place.
        EXPECT_EQ(Middle(), "5 5");
    }
}

TEST_F(ViewportHandles, LeaveTheModelWhenTheyAreErased) {
    void* const line = qmBlockAddLine(model, 0, 0, 100, 100);
    qmDrwRegenViews(drawing, nullptr);
    qmWndSelectView(tabbed, sheet);
    qmBlockSelectEnt(paper, viewport, 1);
    // 307 erases the selected viewport, and its handles leave the model with it. The click at (70,
    // 70) then hits the line from (0, 0) to (100, 100) and selects it.
    Do(307);
    Do(425);
    ClickAt(70, 70);
    EXPECT_EQ(qmPropGetBool(line, 3028), 1) << "clicks select again";
    qmWndSelectView(tabbed, sheet);
    Do(304);
    PointAtSheet();
    Do(428);
    EXPECT_EQ(GetView(), sheet) << "it came back, but not into the model";
}

TEST_F(ViewportHandles, MayGoWhileTheyAreMoved) {
    // The order matters: Activate() puts a new sheet into the drawing before each round but the
    // first, so the case that deletes the drawing has to be the last.
    const struct {
        const char* name;
        std::function<void()> act;
    } ends[] = {
        {"erased", [this] { qmEntErase(viewport, 1); }},
        {"deleted", [this] { qmBlockClear(paper, nullptr); }},
        {"its layout deleted", [this] { qmDrwDeleteObject(drawing, sheet); }},
        {"its window closed", [this] { qmDeleteWindow(tabbed); }},
        {"its drawing deleted", [this] { qmDeleteDrawing(drawing); }},
    };
    engine.RecordEvents();
    // False for the first round, where the constructor has already activated the viewport. Later
    // it tells that the round before did its damage and the scene must be set up again.
    bool heard = false;
    for (const auto& end : ends) {
        SCOPED_TRACE(end.name);
        if (heard) Activate();
        ClickAt(50, 50);
        heard = false;
        engine.during = [&](const FiredEvent& event) {
            // The change to the viewport is reported in the middle of the second click.
            // std::exchange lets the action run once, even if the action itself sets off the same
            // event.
            if (event.what.starts_with("EntProp 3716") && !std::exchange(heard, true)) end.act();
        };
        ClickAt(80, 20);
        // Taken off before the next round, because Activate() would otherwise run with a handler
        // that refers to the case just finished.
        engine.during = nullptr;
        EXPECT_TRUE(heard);
    }
}
