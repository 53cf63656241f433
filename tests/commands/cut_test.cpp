// cut_test.cpp: TRIM, EXTEND, BREAK, FILLET and OFFSET, as a person uses them.
#include "tests/window_scene.h"

#include <algorithm>
#include <cmath>

namespace {

/// The pixel (x, y) is the point (x, 120 - y), and lines are drawn where they are clicked.
struct Cutting : WindowScene {
    // The tests add their lines after this, so Run regenerates the view before the first click.
    Cutting() { Zoom(); }

    void* Line(double x1, double y1, double x2, double y2) const { return qmBlockAddLine(model, x1, y1, x2, y2); }
    // Takes y as a point and turns it into a pixel, so the steps use the same numbers as the lines
    // they aim at.
    void ClickAt(int x, int y, UINT keys = 0) { Button(WM_LBUTTONDOWN, x, 120 - y, keys); }
    /// Runs a command with one step for each message loop that rests.
    void Run(int32_t command, int32_t parameter, std::vector<std::function<void()>> planned) {
        qmDrwRegenViews(drawing, nullptr);
        // Trim, extend and the like go on picking until they are told to stop, so Esc always comes
        // as the last step. The list is taken by value, so callers can use theirs again.
        planned.push_back([this] { Press(VK_ESCAPE); });
        // The steps must be planned first: the command runs message loops of its own and returns
        // only when it is over.
        Plan(std::move(planned));
        qmWndExeCommand(window, command, parameter);
    }
    /// What can be seen, lines as "x,y-x,y" and others by their kind.
    std::string Seen() const {
        std::string all;
        for (void* entity = qmBlockGetFirstEnt(model); entity; entity = qmBlockGetNextEnt(model, entity)) {
            // Erased entities stay in the list, so they are passed over here.
            if (qmPropGetBool(entity, 3026)) continue;
            char text[100];
            if (Int(entity, 3025) == 101)
                std::snprintf(text, sizeof text, "%.4g,%.4g-%.4g,%.4g ", Real(entity, 3121), Real(entity, 3122),
                              Real(entity, 3124), Real(entity, 3125));
            else
                std::snprintf(text, sizeof text, "%d ", Int(entity, 3025));
            // Each entry ends with a blank, and so do the expected texts. The order is that of the
            // model, where an entity made by a command comes after the older ones.
            all += text;
        }
        return all;
    }
};

}  // namespace

TEST_F(Cutting, TrimAndExtendAreOneAnothersWithShift) {
    Line(10, 50, 100, 50);
    Line(40, 10, 40, 90);
    Line(150, 10, 150, 90);
    // Two edges, a right click to finish choosing them, then the line at the side that is to go.
    // The part from 10 to 40 is cut off; only this last step is exchanged below.
    std::vector<std::function<void()>> steps = {[this] { ClickAt(40, 20); }, [this] { ClickAt(150, 20); },
                                                [this] { RightClick(5, 5); }, [this] { ClickAt(20, 50); }};
    Run(318, 0, steps);
    EXPECT_EQ(Seen(), "40,10-40,90 150,10-150,90 40,50-100,50 ");
    // With Shift, trim extends instead: the end nearest to the click, at 100, goes on to the edge
    // at 150.
    steps.back() = [this] { ClickAt(90, 50, MK_SHIFT); };
    Run(318, 0, steps);
    EXPECT_EQ(Seen(), "40,10-40,90 150,10-150,90 40,50-150,50 ");
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    // Two commands, two steps: both undone, the first line stands in its old place in the list
    // again.
    for (int i = 0; i < 2; ++i) qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Seen(), "10,50-100,50 40,10-40,90 150,10-150,90 ");
    steps.back() = [this] { ClickAt(90, 50); };
    Run(319, 0, steps);
    EXPECT_EQ(Seen(), "40,10-40,90 150,10-150,90 10,50-150,50 ");
    // Nothing to cut at: the command is over.
    Plan({[this] { RightClick(5, 5); }});
    // No Esc is planned here, so the command has to end by itself.
    qmWndExeCommand(window, 318, 0);
}

TEST_F(Cutting, HatchesHideNoEdges) {
    Line(10, 50, 100, 50);
    void* const circle = qmBlockAddCircle(model, 50, 50, 20, 0);
    qmBlockSelectEnt(model, circle, 1);
    // The hatch is made from the selected circle and covers the line as well.
    ASSERT_TRUE(qmBlockAddHatch(model, u"", u"SOLID", 1, 0));
    qmBlockUnselect(model);
    // The point (50, 70) is the top of the circle, and the click has to find the circle although
    // the hatch lies there too. The circle crosses the line at 50 - 20 = 30 and 50 + 20 = 70.
    Run(318, 0, {[this] { ClickAt(50, 70); }, [this] { RightClick(5, 5); }, [this] { ClickAt(50, 50); }});
    EXPECT_EQ(Seen(), "103 124 10,50-30,50 70,50-100,50 ");
}

TEST_F(Cutting, BreakTakesOutWhatLiesBetweenTwoClicks) {
    Line(10, 50, 100, 50);
    // The first click picks the line, the other two bound the gap. The last one is 2 above the
    // line and counts as the point (60, 50) on it.
    Plan({[this] { ClickAt(20, 50); }, [this] { ClickAt(30, 50); }, [this] { ClickAt(60, 52); }});
    qmDrwRegenViews(drawing, nullptr);
    qmWndExeCommand(window, 321, 0);
    EXPECT_EQ(Seen(), "10,50-30,50 60,50-100,50 ");
    // Points only one pixel apart count as the same: the line is split at 20 and no gap from 20 to
    // 21 appears.
    Plan({[this] { ClickAt(20, 50); }, [this] { ClickAt(20, 50); }, [this] { ClickAt(21, 50); }});
    qmWndExeCommand(window, 321, 0);
    EXPECT_EQ(Seen(), "60,50-100,50 10,50-20,50 20,50-30,50 ");
}

TEST_F(Cutting, FilletMakesLinesMeet) {
    Line(10, 50, 100, 50);
    Line(120, 60, 120, 100);
    Line(10, 10, 100, 10);
    // The second line is parallel to the first and can't meet it. The first stays picked, so the
    // third click pairs with it, and both are drawn out to (120, 50).
    Run(323, 0, {[this] { ClickAt(50, 50); }, [this] { ClickAt(50, 10); }, [this] { ClickAt(120, 80); }});
    EXPECT_EQ(Seen(), "10,10-100,10 10,50-120,50 120,50-120,100 ");
}

TEST_F(Cutting, FilletRoundsCornersByTheRadiusThatIsSet) {
    void* const corner = qmBlockAddPolyline(model, 0, 0, 0);
    qmPlineAddVer(corner, nullptr, 10, 90);
    qmPlineAddVer(corner, nullptr, 10, 50);
    qmPlineAddVer(corner, nullptr, 60, 50);
    Line(110, 90, 110, 30);
    Line(100, 20, 200, 20);
    // The right click opens the menu, and this item asks for the radius, which the dialog answers
    // with 10.
    DriveAnswer(ASK_MENU, 3, nullptr);
    DriveAnswer(ASK_DIALOG, 1, u"10");
    // At the corner of the polyline; at one of its ends, which is none; and at both lines.
    Run(323, 0,
        {[this] { RightClick(5, 5); }, [this] { ClickAt(10, 50); }, [this] { ClickAt(10, 90); },
         [this] { ClickAt(110, 60); }, [this] { ClickAt(150, 20); }});
    EXPECT_EQ(Int(corner, 3302), 4);
    // The bulge of an arc is the tangent of a quarter of its angle. For the right angle here that
    // is tan(22.5°), about 0.414.
    EXPECT_NEAR(Real(qmPlineGetVer(corner, 1), 5021), std::tan(std::atan(1) / 2), 1e-12);
    // The lines would meet at (110, 20). With radius 10 the arc runs from (110, 30) to (120, 20),
    // so the upright line already ends in the right place and only the other is shortened.
    EXPECT_EQ(Seen(), "102 110,90-110,30 104 120,20-200,20 ");
    bool refused = false;
    // Reads every question, menu and dialog included, to find the message that the click on the
    // polyline's end has caused.
    for (QUESTION question; DriveAsked(&question);) refused |= question.kind == ASK_MESSAGE;
    EXPECT_TRUE(refused);
}

TEST_F(Cutting, OffsetGoesOnFromCopyToCopy) {
    void* const line = Line(10, 50, 100, 50);
    qmBlockSelectEnt(model, line, 1);
    // The line is already selected, so the first click only gives the side. The copy lies 1 away.
    Run(320, 2, {[this] { ClickAt(50, 70); }});
    EXPECT_EQ(Seen(), "10,50-100,50 10,51-100,51 ");
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Seen(), "10,50-100,50 ");
    // This item lets each copy run through the clicked point instead of keeping a distance.
    DriveAnswer(ASK_MENU, 5, nullptr);
    Run(320, 1,
        {[this] { RightClick(5, 5); }, [this] { ClickAt(50, 50); }, [this] { ClickAt(50, 70); },
         [this] { ClickAt(50, 40); }});
    EXPECT_EQ(Seen(), "10,50-100,50 10,70-100,70 10,40-100,40 ");

    // Each copy on one side lies one distance further away.
    qmBlockClear(model, nullptr);
    Line(10, 50, 100, 50);
    DriveAnswer(ASK_MENU, 4, nullptr);
    DriveAnswer(ASK_DIALOG, 1, u"5");
    // Copies are counted on each side separately: two clicks above give 50 + 5 and 50 + 10, the
    // one below starts over with 50 - 5.
    Run(320, 2,
        {[this] { RightClick(5, 5); }, [this] { ClickAt(50, 50); }, [this] { ClickAt(50, 70); },
         [this] { ClickAt(50, 70); }, [this] { ClickAt(50, 30); }});
    EXPECT_EQ(Seen(), "10,50-100,50 10,55-100,55 10,60-100,60 10,45-100,45 ");
}

TEST_F(Cutting, WhatIsErasedMeanwhileStaysSo) {
    struct Case {
        int32_t command;
        std::pair<int, int> then[2];
    };
    // The same course for offset, break and fillet. The fillet's clicks at (60, 20) hit the second
    // line, whose middle that is; the others aim where the erased line was.
    for (const Case& c : {Case{320, {{50, 70}, {50, 90}}}, {321, {{30, 50}, {60, 50}}}, {323, {{60, 20}, {60, 20}}}}) {
        void* const line = Line(10, 50, 100, 50);
        Line(20, 10, 100, 30);
        Run(c.command, 2,
            {[this] { ClickAt(50, 50); },
             [&, line] {
                 // Erased by a direct call after the command has picked it. The command must
                 // neither bring it back nor make anything from it.
                 qmEntErase(line, 1);
                 ClickAt(c.then[0].first, c.then[0].second);
             },
             [&] { ClickAt(c.then[1].first, c.then[1].second); }});
        EXPECT_EQ(Seen(), "20,10-100,30 ") << c.command;
        qmBlockClear(model, nullptr);
    }
}

TEST_F(Cutting, WhatAFilletHasReplacedDoesNotComeBack) {
    // The lines are drawn by a command and not by Line, so that there are steps to undo and redo.
    Run(202, 2,
        {[this] { ClickAt(10, 50); }, [this] { ClickAt(100, 50); }, [this] { ClickAt(120, 60); },
         [this] { ClickAt(120, 100); }});
    Run(323, 0, {[this] { ClickAt(50, 50); }, [this] { ClickAt(120, 80); }});
    const std::string rounded = "10,50-120,50 120,50-120,100 ";
    EXPECT_EQ(Seen(), rounded);
    // The fillet itself is no step.
    for (const int32_t command : {304, 304, 305, 305, 304}) {
        qmWndExeCommand(window, command, 0);
        EXPECT_EQ(Seen(), rounded);
    }
}
