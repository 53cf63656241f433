// drafting_test.cpp: the dialog of drafting settings, and those of units, points, limits and roads.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "terrain/road_plan.h"
#include "view/window.h"

namespace {

// The last three open the dialog at a page of their own, while Settings106 opens it at the page
// shown last.
enum : int { Settings106 = 106, GridCommand = 107, PolarCommand = 108, SnapCommand = 109 };

// Dialogs are answered through Run or Plan, and the outcome is read from the view, the options or
// the drawing's properties. Field numbers belong to a page or dialog: 112 is the origin of the
// grid on one page and a snap mode on another.
class DraftingTest : public DialogScene {
protected:
    QmDbView& GetView() const { return *KwFromHandle<QmWindow>(window, SignWindow)->view; }
    void Run(int command, const char16_t* fields, int button = IDOK) {
        DriveAnswer(ASK_DIALOG, button, fields);
        qmWndExeCommand(window, command, 0);
    }
    // Takes every recorded question out of the queue and keeps the text of the last message, or an
    // empty text if there was none. Calling it without using the result clears what earlier steps
    // have left.
    static std::u16string TakeMessage() {
        std::u16string text;
        for (QUESTION asked; DriveAsked(&asked);)
            if (asked.kind == ASK_MESSAGE) text = asked.text;
        return text;
    }
};

TEST_F(DraftingTest, TheGridKeepsToWhatItCanBe) {
    QmDbView& view = GetView();
    // Neither step survives being written with a few decimals, and the origin lies far outside the
    // limits. Pressing OK on the snap page must neither round the one nor move the other.
    view.SetGridStep({0.00004, 1.0 / 3});
    view.grid_origin = {1e7, -1e7};
    view.limits_high = {100, 100};
    Run(SnapCommand, u"111=1");
    EXPECT_EQ(view.grid_step.x, 0.00004) << "what was not touched stays exact";
    EXPECT_EQ(view.grid_origin.x, 1e7);
    EXPECT_EQ(view.osnap.modes & SnapEnd, uint32_t{SnapEnd});

    // The same kind of input as in the next call, but cancelled, so that nothing of it may reach
    // the view.
    Run(GridCommand, u"122=abc\n124=0.5\n132=101\n134=100\n101=1", IDCANCEL);
    EXPECT_EQ(view.grid_step.x, 0.00004);
    // One bad or extreme value for each rule: "abc" counts as 0 and ends as step 1, "0.5 m" is
    // read with its unit, 101 ends as 10 while 100 is still accepted, and the origin 500 is pulled
    // back to the upper limit of 100.
    Run(GridCommand, u"122=abc\n124=0.5 m\n132=101\n134=100\n101=1\n112=500");
    EXPECT_EQ(view.grid_step.x, 1) << "what is no number is 0, and 0 is no grid";
    EXPECT_EQ(view.grid_step.y, 0.5);
    EXPECT_EQ(view.bold_step_x, 10);
    EXPECT_EQ(view.bold_step_y, 100);
    EXPECT_TRUE(view.grid_snap_on);
    EXPECT_EQ(view.grid_origin.x, 100) << "inside of the limits";
}

TEST_F(DraftingTest, AnglesCountAsTheDrawingDoes) {
    // Angles now count clockwise, while the view keeps them counterclockwise: 30 typed is stored
    // as 360 - 30 = 330.
    qmPropPutInt(drawing, 428, 1);
    struct Case {
        const char16_t* typed;
        const char16_t* message;
        std::vector<double> angles;  ///< in degrees, counterclockwise
    };
    // The cases build on one another, since the list of angles stays in the view. The second 30 is
    // refused because the first one is there, and 360 is in range but kept as 0, which sorts
    // before 330. Changing the order changes the expected lists.
    const Case cases[] = {
        {u"30", u"", {330}},
        {u"400", u"The angle must be in range 0..360 degrees", {330}},
        {u"-1", u"The angle must be in range 0..360 degrees", {330}},
        {u"30", u"This angle is already present in the list", {330}},
        {u"360", u"", {0, 330}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::PrintToString(std::u16string(c.typed)));
        TakeMessage();
        Plan({[&] {
            // Button 107 can be used while 105 is on. It is pressed just when needed, as pressing
            // it again in a later round would switch it off.
            if (!IsWindowEnabled(GetField(107))) PressButton(105);
            // Must be ready before 107 is pressed, since that button asks for the angle in a
            // dialog of its own.
            DriveAnswer(ASK_DIALOG, IDOK, c.typed);
            PressButton(107);
            PressButton(IDOK);
        }});
        qmWndExeCommand(window, PolarCommand, 0);
        EXPECT_EQ(TakeMessage(), c.message);
        const QmPolarSettings& polar = GetView().polar;
        // Stops here on a wrong count, as the loop below would otherwise ask for angles that do
        // not exist.
        ASSERT_EQ(polar.GetAngleCount(), static_cast<int32_t>(c.angles.size()));
        for (size_t i = 0; i < c.angles.size(); ++i)
            EXPECT_NEAR(polar.GetAngle(static_cast<int32_t>(i)) * 180 / Pi, c.angles[i], 1e-9);
    }
}

TEST_F(DraftingTest, APolarStepCanBeTyped) {
    GetView().polar.SetSnapDistanceOn(true);
    Run(PolarCommand, u"115=0.5");
    EXPECT_EQ(GetView().polar.distance, 0.5);
    EXPECT_TRUE(GetView().polar.distance_on);
    // A step of 0 gives nothing to snap to, so it switches the distance off instead of being kept
    // as a step.
    Run(PolarCommand, u"115=0");
    EXPECT_FALSE(GetView().polar.distance_on);
}

TEST_F(DraftingTest, OpensAtThePageShownLast) {
    // Opened by the grid command but left on page 2, which is thereby the page shown last.
    Run(GridCommand, u"page=2\n111=1\n112=1");
    EXPECT_EQ(GetView().osnap.modes, uint32_t{SnapEnd | SnapMid});
    // No page is named, so 111 reaches the End mode only if the dialog opens on page 2 by itself.
    // Mid is left.
    Run(Settings106, u"111=0");
    EXPECT_EQ(GetView().osnap.modes, uint32_t{SnapMid});
    Plan({[&] {
        PressButton(103);
        EXPECT_EQ(GetText(120), u"1");
        PressButton(IDOK);
    }});
    qmWndExeCommand(window, Settings106, 0);
    // 1023 has the lowest ten bits set, so button 103 turns on ten modes at once.
    EXPECT_EQ(GetView().osnap.modes, 1023u);
}

TEST_F(DraftingTest, SnapOptionsCountAtOnce) {
    const auto leave = [&] { Press(VK_ESCAPE); };
    // Three steps for two dialogs: the first opens the options from the snap dialog, the second
    // edits and leaves them, the third leaves the snap dialog. Both are left with Escape, and
    // still the new values stay.
    Plan({[&] { PressButton(104); },
          [&] {
              Type(123, u"12");
              PressButton(104);
              Rest();
              SavePicture(GetDialog(), "snap options");
              leave();
          },
          leave});
    qmWndExeCommand(window, SnapCommand, 0);
    EXPECT_EQ(Options->snap_mark_size, 12);
    EXPECT_FALSE(Options->snap_magnet);
}

TEST_F(DraftingTest, UnitsShowSamples) {
    // One step for each of the two times that command 516 runs below.
    Plan({[&] {
              Type(105, u"0.00");
              // Two decimals at most: 1.5708 becomes 1.57, but 2.00 is shortened to 2.0, as one
              // decimal is kept.
              EXPECT_EQ(GetText(121), u"1.57, 2.0, 3.14");
              Type(118, u"30");
              PressButton(IDOK);
          },
          [&] {
              Type(116, u"Clockwise");
              // The direction is the same, counted the other way round: 360 - 30. The drawing
              // keeps 30 degrees as 0.5236 radians, and Escape leaves 428 at 0.
              EXPECT_EQ(GetText(118), u"330.0");
              Press(VK_ESCAPE);
          }});
    qmWndExeCommand(window, 516, 0);
    EXPECT_NEAR(Real(drawing, 427), 0.5235987756, 1e-9);
    qmWndExeCommand(window, 516, 0);
    EXPECT_EQ(Int(drawing, 428), 0);
}

TEST_F(DraftingTest, PointsHaveASizeInUnitsOrOfTheWindow) {
    const int mode = Int(drawing, 429);
    Run(511, u"110=5\n111=% of window height\n104=1", IDCANCEL);
    EXPECT_EQ(Int(drawing, 429), mode);
    EXPECT_EQ(Int(drawing, 599), 0);
    Run(511, u"110=5\n111=% of window height\n104=1");
    // The sign tells what the size refers to: a negative one is a share of the window height, so 5
    // % is kept as -5.
    EXPECT_EQ(Real(drawing, 430), -5);
    EXPECT_EQ(Int(drawing, 429), mode ^ 0x20);
    EXPECT_NE(qmPropGetBool(drawing, 599), 0);
    Run(511, u"110=0");
    // The percentage is still chosen, and negating 0 would give -0.0. That equals 0 in a
    // comparison, so the sign bit is looked at.
    EXPECT_FALSE(std::signbit(Real(drawing, 430)));
}

TEST_F(DraftingTest, LimitsKeepAllDigits) {
    Run(515, u"104=-123456789.125\n106=7");
    // Leaves 104 alone but closes with OK, so the twelve digits checked below must also survive a
    // second visit. "abc" becomes 0.
    Run(515, u"106=abc");
    Plan({[&] {
        EXPECT_EQ(GetText(104), u"-123456789.125");
        EXPECT_EQ(GetText(106), u"0.0");
        Press(VK_ESCAPE);
    }});
    qmWndExeCommand(window, 515, 0);
}

TEST_F(DraftingTest, VerticesOfARoadCanBeTyped) {
    void* const handle = qmBlockAddRPlan(model);
    for (const auto& [x, y] : {std::pair(20, 20), {120, 20}, {120, 100}}) qmRPlanAddVer(handle, x, y);
    auto& road = *static_cast<QmDbRPlan*>(KwFromHandle<QmDbEntity>(handle, TagEntity));
    // The clicks below need the road on screen, so the views are built and zoomed first.
    qmDrwRegenViews(drawing, nullptr);
    Zoom();
    qmBlockSelectEnt(model, handle, 1);
    // The menu item is chosen in advance, because the right click opens the menu at once. Window y
    // runs downwards: a click at 120, 100 meets the vertex at 120, 20.
    const auto choose = [&](int x, int y, int item) {
        DriveAnswer(ASK_MENU, item, u"");
        RightClick(x, y);
        Rest();
    };
    DriveAnswer(ASK_DIALOG, IDOK, u"1037=10\n1039=5");
    choose(120, 100, 32146);
    EXPECT_EQ(road.GetCurrent(), 1u);
    EXPECT_EQ(road.GetValue().vertices[1].radius, 10);
    EXPECT_EQ(road.GetValue().vertices[1].clothoid2, 5);
    // The legs at this corner are 100 and 80 long, and a right angle needs as much of each as the
    // radius, so 1000 is refused and 10 stays.
    DriveAnswer(ASK_DIALOG, IDOK, u"1037=1000");
    choose(120, 100, 32146);
    EXPECT_EQ(road.GetValue().vertices[1].radius, 10) << "does not fit";
    // Meets the first leg at 50, 20. The new vertex therefore goes between the first two and gets
    // index 1; item 32144 at the same place removes it again.
    choose(50, 100, 32143);
    ASSERT_EQ(road.GetCount(), 4u);
    EXPECT_EQ(road.GetValue().vertices[1].point, CGePoint(50, 20));
    choose(50, 100, 32144);
    EXPECT_EQ(road.GetCount(), 3u);
}

}  // namespace
