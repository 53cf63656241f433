/*
 * Plays typing, clicks, menu choices and dialog answers to a window's drawing commands and checks
 * what they leave in the model block. A test writes its input as a string of words; these become
 * steps that are planned before the command starts and carried out while it runs, after which the
 * newest entity is read back through numbered properties. Commands remember radii, angles, ways
 * and dialog values from one run to the next, so the order of cases within a test is part of what
 * is tested. The later tests let event callbacks clear blocks, pump messages or set steps in the
 * middle of a run.
 */
#include "platform/dialogs/dialog.h"
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"

#include <algorithm>
#include <sstream>

namespace {

/// A pixel is a tenth of a unit, and the middle of the window is the point (0, 0).
struct Draws : TypingScene {
    // 400 pixels show 40 units and 300 show 30, so the point (x, y) lies at pixel (200 + 10x, 150
    // - 10y): (5, 5) is at (250, 100). Tests that look at fixed pixels or click just beside a
    // point count on this size and zoom.
    Draws() {
        qmWndResize(window, 0, 0, 400, 300);
        qmWndZoomRect(window, -20, -15, 20, 15);
    }

    /// What a person does, in words: `10,5` is typed, with Enter behind it; `c10,5` a click there, `m10,5` only the
    /// mouse; `r4` a right click, and item 4 of its menu; `d7` goes before an item that opens a dialog, and answers it.
    std::vector<std::function<void()>> Read(const std::string& words) {
        std::vector<std::function<void()>> steps;
        std::istringstream input(words);
        // Each step holds its own copy of its word, because the steps run after this loop has
        // ended.
        for (std::string word; input >> word;) steps.emplace_back([this, word] { Do(word); });
        return steps;
    }
    // The first letter decides: a word that begins with c, m, d or r is taken as a gesture, so
    // only words with other first letters can be typed, such as `v`, `@10,0` or `nan`. The word
    // must not be empty; Read cannot make an empty one.
    void Do(const std::string& word) {
        const std::string rest = word.substr(1);
        const std::u16string text(rest.begin(), rest.end());
        // Goes through the window's own conversion, so that clicks stay right after a test has
        // zoomed. The result is a whole pixel, and a click is therefore only as exact as the zoom
        // allows.
        const auto point = [&] {
            double x = 0, y = 0;
            std::sscanf(rest.c_str(), "%lf,%lf", &x, &y);
            int32_t px = 0, py = 0;
            qmWndCoordFromDrw(window, x, y, &px, &py);
            return POINT{px, py};
        };
        if (word == "esc") return Press(VK_ESCAPE);
        if (word == "enter") return Press(VK_RETURN);
        if (word[0] == 'c') return mouse = point(), Click(mouse.x, mouse.y);
        if (word[0] == 'm') return mouse = point(), Move(mouse.x, mouse.y);
        // Opens nothing by itself: the answer waits for the dialog that a later word brings up, as
        // in `d102=3 r8`. Wake is needed since this step gives the window no input of its own.
        if (word[0] == 'd') return DriveAnswer(ASK_DIALOG, IDOK, text.c_str()), Wake();
        // The answer has to be there before the click, because the menu asks for it as soon as it
        // opens. The click comes where the mouse was last put by a `c` or `m` word; typed points
        // don't move it.
        if (word[0] == 'r') {
            DriveAnswer(ASK_MENU, std::stoi(rest), nullptr);
            return RightClick(mouse.x, mouse.y);
        }
        Type(word + '\n');
    }
    /// A loop looks again after a message.
    void Wake() const { PostMessageW(hwnd, 0, 0, 0); }
    // The middle of the window, for a right click that comes before any mouse word.
    POINT mouse{200, 150};

    // The plan has to stand before the command is called, as the command takes its input while it
    // runs. Rest comes before anything is read, so that messages left over are dealt with first.
    void Run(int32_t command, int32_t parameter, const std::string& words) {
        Plan(Read(words));
        qmWndExeCommand(window, command, parameter);
        Rest();
    }
    int32_t Count() const { return Int(model, 1319); }
    /// Which must not draw the cursor away from an outline that is to be picked.
    void SnapToCenters() const {
        qmPropPutInt(view, 1384, 8);
        qmPropPutBool(view, 1383, 1);
    }

    struct Case {
        const char* name;
        int32_t command, parameter;
        const char* words;
        /// Of the last entity.
        std::vector<std::pair<int32_t, double>> values;
    };
    // Every case must add exactly one entity, counted against the number just before it, so that
    // cases can follow each other in one drawing. A wrong count ends the whole list, since the
    // last entity would then be that of another case. A case without values checks the count
    // alone.
    void Check(const std::vector<Case>& cases) {
        for (const auto& [name, command, parameter, words, values] : cases) {
            SCOPED_TRACE(name);
            const int32_t before = Count();
            Run(command, parameter, words);
            ASSERT_EQ(Count(), before + 1);
            void* const made = qmBlockGetLastEnt(model);
            for (const auto& [property, value] : values) EXPECT_NEAR(Real(made, property), value, 1e-7) << property;
        }
    }
};

}  // namespace

// Parameter 0 goes on in the way that was used last. After the case with diameters, `@10,0` lies
// 10 from the centre and so gives a radius of 5, while after the one with a radius the distance
// itself is taken.
TEST_F(Draws, Circles) {
    constexpr int32_t x = 3201, y = 3202, radius = 3204;
    // Enter gives 7 again even after a circle with a clicked radius of 5, so only typed radii are
    // offered. In the case with many tries, the click one pixel away, 0, -3 and nan are all
    // refused and the command goes on asking until 4. Three points on one line are refused in the
    // same way, and only the last of them is asked for again.
    Check({
        {"centre and radius", 208, 1, "1,2 7", {{x, 1}, {y, 2}, {radius, 7}}},
        {"the last radius again", 208, 0, "0,0 enter", {{radius, 7}}},
        {"clicked", 208, 0, "c0,0 c5,0", {{radius, 5}}},
        {"which is not offered", 208, 0, "0,0 enter", {{radius, 7}}},
        {"a click too near, nothing, less than nothing", 208, 1, "0,0 c0.1,0 0 -3 nan 4", {{radius, 4}}},
        {"diameter", 208, 2, "0,0 10", {{radius, 5}}},
        {"a point in place of the diameter", 208, 0, "0,0 @10,0", {{radius, 5}}},
        {"two points", 208, 3, "0,0 10,0", {{x, 5}, {y, 0}, {radius, 5}}},
        {"three points, the first try on a line", 208, 4, "0,0 10,0 5,0 5,5", {{x, 5}, {y, 0}, {radius, 5}}},
        {"another way from the menu", 208, 4, "r6 0,0 10,0", {{x, 5}, {radius, 5}}},
        {"the radius from a dialog", 208, 1, "0,0 d102=3 r8", {{radius, 3}}},
        {"0 there keeps what the mouse shows", 208, 0, "0,0 m6,0 d102=0 r8", {{radius, 6}}},
    });
}

// Angles are in radians, and a negative sweep runs clockwise. Typed angles are in degrees.
TEST_F(Draws, Arcs) {
    constexpr int32_t x = 3231, y = 3232, radius = 3234, start = 3235, sweep = 3236;
    constexpr double right = 1.5707963267948966;
    // Sweeps of 0 and 360 are refused before -90 is taken. A chord of 20 at radius 10 is the
    // diameter, hence half a turn. Ends that are 10 apart cannot be joined with radius 3, so the
    // arc gets the smallest that fits, 5. The last two cases belong together: the line ends at
    // (10, 0) heading right, and the arc that leaves it smoothly for (10, 10) has its centre at
    // (10, 5).
    Check({
        {"three points", 209, 1, "10,0 0,10 -10,0", {{x, 0}, {y, 0}, {radius, 10}, {sweep, 2 * right}}},
        {"start, centre, end", 209, 2, "10,0 0,0 0,3", {{x, 0}, {radius, 10}, {start, 0}, {sweep, right}}},
        {"a clockwise angle", 209, 3, "10,0 0,0 0 360 -90", {{radius, 10}, {start, 0}, {sweep, -right}}},
        {"an angle that the mouse shows", 209, 0, "10,0 0,0 c0,5", {{start, 0}, {sweep, right}}},
        {"a chord", 209, 4, "10,0 0,0 20", {{x, 0}, {radius, 10}, {sweep, 2 * right}}},
        {"the ends and an angle", 209, 5, "10,0 0,10 90", {{x, 0}, {y, 0}, {radius, 10}}},
        {"the ends and a direction", 209, 6, "10,0 0,10 90", {{x, 0}, {y, 0}, {radius, 10}}},
        {"a radius that is too small", 209, 7, "0,0 10,0 3", {{x, 5}, {y, 0}, {radius, 5}, {sweep, -2 * right}}},
        {"centre, start, end", 209, 8, "0,0 10,0 0,5", {{radius, 10}, {sweep, right}}},
        {"centre, start, angle", 209, 9, "0,0 10,0 d102=90 r4", {{radius, 10}, {sweep, right}}},
        {"centre, start, chord", 209, 10, "0,0 0,10 d102=20 r5", {{radius, 10}, {start, right}}},
        {"a line to go on from", 202, 1, "0,0 10,0 esc", {}},
        {"going on", 209, 11, "10,10", {{x, 10}, {y, 5}, {radius, 5}, {sweep, 2 * right}}},
    });
}

TEST_F(Draws, ArcsWhoseAnglesDontCountFromTheBase) {
    constexpr int32_t sweep = 3236;
    constexpr double right = 1.5707963267948966;
    // With a quarter turn set here, a typed 90 must still sweep a quarter turn: the angle between
    // two ends is a difference and has no base.
    qmPropPutFloat(drawing, 427, right);
    Check({{"centre and angle", 209, 3, "10,0 0,0 90", {{sweep, right}}},
           {"the ends and an angle", 209, 5, "10,0 0,10 90", {{sweep, right}}}});
    // The sense of turning does matter to a sweep, unlike the base: the same 90 now comes out as
    // minus a quarter turn.
    qmPropPutBool(drawing, 428, 1);
    Check({{"clockwise", 209, 9, "0,0 10,0 90", {{sweep, -right}}}});
}

// Width runs along the first side and height across it, so a rectangle begun upwards from (0, 0)
// to (0, 10) has width 10, and a third point 4 to its left puts the centre at (-2, 5).
TEST_F(Draws, Rectangles) {
    constexpr int32_t x = 3371, y = 3372, width = 3374, height = 3375, angle = 3376, corner = 3377;
    // A second corner at (10, 0) would leave no height and is refused. A typed height has no sign
    // of its own and goes to the side where the mouse is: with the mouse below, 4 puts the centre
    // at y = -2. From a centre, the point gives half the size: (6, 3) seen from (1, 1) makes 10 by
    // 4. The last case starts at (2, 2), the first corner of the one before, so a size of 6 by 8
    // has its centre at (5, 6).
    Check({
        {"corners", 207, 1, "0,0 10,0 10,4", {{x, 5}, {y, 2}, {width, 10}, {height, 4}, {angle, 0}}},
        {"a height to the side of the mouse", 207, 2, "0,0 10,0 m5,-3 4", {{x, 5}, {y, -2}, {width, 10}, {height, 4}}},
        {"a third point", 207, 2, "0,0 0,10 -4,2", {{x, -2}, {y, 5}, {width, 10}, {height, 4}}},
        {"centre, size, angle", 207, 3, "1,1 6,3 90", {{x, 1}, {y, 1}, {width, 10}, {height, 4}, {angle, 1.57079633}}},
        {"the angle of the same point", 207, 3, "0,0 c4,4 c4,4", {{width, 8}, {height, 8}, {angle, 0.78539816}}},
        {"round corners", 207, 1, "d102=1 r7 0,0 10,4", {{width, 10}, {corner, 1}}},
        {"sharp ones again", 207, 1, "0,0 m5,5 d102=0 r7 10,4", {{width, 10}, {corner, 0}}},
        {"another way with the same corner", 207, 1, "2,2 r5 12,2 12,6", {{x, 7}, {y, 4}, {width, 10}, {height, 4}}},
        {"a size, from where the last one began", 207, 1, "d102=6 r9", {{x, 5}, {y, 6}, {width, 6}, {height, 8}}},
    });
}

TEST_F(Draws, Ellipses) {
    constexpr int32_t x = 3261, y = 3262, major = 3264, minor = 3265, rotation = 3267;
    // The third point counts by its distance: (5, 3) is 3 from the centre (5, 0). At 9 the minor
    // radius stops at the major one, 5. In the last case 0 is refused as a radius, and the click
    // at (1, 5) is 3 from the centre (1, 2).
    Check({
        {"axis", 210, 1, "0,0 10,0 5,3", {{x, 5}, {y, 0}, {major, 5}, {minor, 3}, {rotation, 0}}},
        {"no more than round", 210, 1, "0,0 10,0 5,9", {{major, 5}, {minor, 5}}},
        {"centre", 210, 2, "1,2 0 8 c1,5 90", {{x, 1}, {y, 2}, {major, 8}, {minor, 3}, {rotation, 1.57079633}}},
    });
}

// These commands go on asking for further lines, which is why the words end with `esc`.
TEST_F(Draws, LinesWithoutAnEnd) {
    constexpr int32_t x = 3141, y = 3142, angle = 3144;
    constexpr double eighth = 0.78539816339744831;
    // A second point equal to the first gives no direction and is refused, as is an angle of 360.
    // The dialog takes a comma for the decimal point: `22,5` is half of 45 degrees. That angle is
    // used again by the last check of this test.
    Check({
        {"at a height", 203, 1, "7 esc", {{y, 7}, {angle, 0}}},
        {"at a place", 203, 2, "7 esc", {{x, 7}, {angle, 2 * eighth}}},
        {"by a letter", 203, 0, "5 v 7 esc", {{x, 7}, {angle, 2 * eighth}}},
        {"through two points", 203, 0, "1,1 1,1 3,3 esc", {{x, 1}, {angle, eighth}}},
        {"at an angle, not at a whole turn", 203, 4, "1,1 360 45 esc", {{x, 1}, {angle, eighth}}},
        {"at an angle from the menu", 203, 0, "d45 r6 3,1 esc", {{x, 3}, {angle, eighth}}},
        {"with a comma", 203, 0, "d22,5 r6 3,1 esc", {{x, 3}, {angle, eighth / 2}}},
        {"a ray", 204, 0, "0,0 45 esc", {{angle, eighth}}},
        {"a ray through a point", 204, 0, "0,0 5,5 esc", {{angle, eighth}}},
    });
    // Tells a ray from a line without ends on both sides; the last two cases made rays.
    EXPECT_TRUE(qmPropGetBool(qmBlockGetLastEnt(model), 3147));
    const int32_t before = Count();
    // One run draws two rays: the first at 45 degrees, the second turned from it by 30, which
    // makes 75, or 45 * 5 / 3.
    Run(204, 0, "0,0 45 d30 r5 esc");
    EXPECT_EQ(Count(), before + 2);
    EXPECT_NEAR(Real(qmBlockGetLastEnt(model), angle), eighth * 5 / 3, 1e-7) << "a relative angle";
    // Two answers for one command: 400 is refused and the dialog asks again, and the second answer
    // cancels it. No words are planned, so the command has to return by itself.
    DriveAnswer(ASK_DIALOG, IDOK, u"400");
    DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
    EXPECT_EQ(qmWndExeCommand(window, 203, 3), 1) << "without an angle there is nothing to do";
    EXPECT_EQ(Count(), before + 2);
    // The letter `a` brings back 22.5 degrees from the case with a comma. Neither the 400 that was
    // refused nor the relative 30 has taken its place.
    Check({{"at the last angle, not at one that was refused", 203, 0, "a 3,1 esc", {{x, 3}, {angle, eighth / 2}}}});
}

TEST_F(Draws, Chains) {
    constexpr int32_t count = 3302, fit = 3301, closed = 3310, filled = 3311, erased = 3026;
    // Fields that a case leaves out are false or 0, so open, unfilled and straight is what is
    // expected unless a case says otherwise.
    const struct {
        const char* name;
        int32_t command, parameter;
        const char* words;
        /// None: nothing is left.
        int32_t vertices;
        bool closed, filled;
        double end_bulge;
    } cases[] = {
        {"open", 205, 0, "0,0 10,0 10,10 esc", 3},
        {"a double click", 205, 0, "c0,0 c5,0 c5,0 esc", 2},
        {"one point", 205, 0, "0,0 esc", 0},
        {"cancelled", 205, 0, "0,0 10,0 10,10 r21", 0},
        {"closed", 205, 0, "0,0 10,0 10,10 r2", 3, true},
        {"filled", 205, 0, "0,0 10,0 10,10 r3", 3, true, true},
        {"undone twice", 205, 0, "0,0 10,0 10,10 r15 r15 5,5 esc", 2},
        {"an arc that goes on from a line", 205, 0, "0,0 10,0 r13 10,10 r10 esc", 3, false, false, 1},
        {"a multiline", 240, 0, "0,0 10,0 10,10 r1", 3},
        {"a closed one", 240, 0, "0,0 10,0 10,10 r2", 3, true},
        {"a curve", 241, 0, "0,0 10,0 10,10 esc", 3},
        {"a curve of one point", 241, 0, "0,0 r1", 0},
        {"a road", 242, 0, "0,0 10,0 10,10 r1", 3},
        {"a road of one point", 242, 0, "0,0 esc", 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const int32_t before = Count();
        Run(c.command, c.parameter, c.words);
        // A chain with fewer than two vertices must not stay behind as an empty entity.
        ASSERT_EQ(Count(), before + (c.vertices > 0));
        if (!c.vertices) continue;
        void* const made = qmBlockGetLastEnt(model);
        if (c.command != 242) {
            const bool is_mline = c.command == 240;
            EXPECT_EQ(Int(made, is_mline ? 3354 : count), c.vertices);
            EXPECT_EQ(qmPropGetBool(made, is_mline ? 3355 : closed), c.closed);
        }
        if (c.command == 205) {
            EXPECT_EQ(qmPropGetBool(made, filled), c.filled);
            // A bulge is kept at the vertex where its side begins, so that of the last side is at
            // the last vertex but one.
            EXPECT_NEAR(Real(qmPlineGetVer(made, c.vertices - 2), 5021), c.end_bulge, 1e-9);
        }
        // The vertices came one by one, yet a single undo must take the whole entity away. The
        // handle can still be asked afterwards, as the entity is only marked as erased.
        qmWndExeCommand(window, 304, 0);
        EXPECT_TRUE(qmPropGetBool(made, erased)) << "one step for all of it";
    }
    // After the curve is ended, two more points give its directions at the ends. The first lies
    // behind the start, so from (-5, 0) to (0, 0) is angle 0; the second lies ahead, and from (10,
    // 10) to (10, 20) is 90 degrees.
    Run(241, 0, "0,0 10,0 10,10 r1 -5,0 10,20");
    void* const curve = qmBlockGetLastEnt(model);
    EXPECT_EQ(Int(curve, fit), 99);
    EXPECT_TRUE(qmPropGetBool(curve, 3313) && qmPropGetBool(curve, 3315));
    EXPECT_NEAR(Real(curve, 3314), 0, 1e-9);
    EXPECT_NEAR(Real(curve, 3316), 1.57079633, 1e-7);
}

// Going on with a polyline must change the entity that is there and count as one step for undo,
// whichever way the run ends.
TEST_F(Draws, OnFromTheEndOfAPolyline) {
    void* const polyline = qmBlockAddPolyline(model, 0, 0, 0);
    for (const double x : {0, 5, 10}) qmPlineAddVer(polyline, nullptr, x, 0);
    qmDrwRegenViews(drawing, nullptr);
    engine.RecordEvents();
    // From the menu of its last vertex.
    const auto go_on = [&](const std::string& words, const char* last = "m10,0") {
        qmBlockSelectEnt(model, polyline, 1);
        Do(last);
        Rest();
        Plan(Read(words));
        Do("r32123");
        Rest();
        return Int(polyline, 3302);
    };
    EXPECT_EQ(go_on("10,5 r13 0,5 r21"), 3) << "cancelled";
    EXPECT_EQ(Real(qmPlineGetLastVer(polyline), 5001), 10);
    // One vertex was added and three are undone; the three that were there before must stay.
    EXPECT_EQ(go_on("10,5 r15 r15 r15 esc"), 3) << "undone no further than this run";
    EXPECT_EQ(go_on("10,5 0,5 esc"), 5);
    // Undo takes back both new vertices together and leaves the polyline itself alone; redo brings
    // both back.
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Int(polyline, 3302), 3);
    EXPECT_FALSE(qmPropGetBool(polyline, 3026));
    qmWndExeCommand(window, 305, 0);
    EXPECT_EQ(Int(polyline, 3302), 5);
    // Recording began after the polyline was made, so an added entity would mean that the command
    // had drawn a second one.
    EXPECT_EQ(engine.TakeEvents().find("AddEntity"), std::string::npos);

    // A step that is made again cannot come in between.
    qmBlockSelectEnt(model, polyline, 1);
    // Moves the polyline up by 3 and undoes that, only to have a step that redo could make again.
    Run(308, 0, "0,0 0,3");
    qmWndExeCommand(window, 304, 0);
    qmBlockSelectEnt(model, polyline, 1);
    Do("m0,5");
    Rest();
    // The redo is tried after a vertex was added, while the command still runs. If it went
    // through, the polyline would be 3 higher; the first vertex at y = 0 shows that it did not.
    // Wake follows because the call gives the window no message to go on with.
    Plan({[&] { Do("-5,5"); }, [&] { qmWndExeCommand(window, 305, 0), Wake(); }});
    Do("r32123");
    Rest();
    EXPECT_EQ(Int(polyline, 3302), 6);
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Int(polyline, 3302), 5);
    EXPECT_EQ(Real(qmPlineGetFirstVer(polyline), 5002), 0);

    constexpr int32_t closed = 3310, filled = 3311;
    const auto look = [&] { return std::pair(qmPropGetBool(polyline, closed), qmPropGetBool(polyline, filled)); };
    // The last vertex is at (0, 5) by now, so that is where the menu has to be opened.
    go_on("r3", "m0,5");
    EXPECT_EQ(look(), std::pair(1, 1));
    // Closing and filling are one step: both flags change together in undo and redo.
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(look(), std::pair(0, 0));
    qmWndExeCommand(window, 305, 0);
    EXPECT_EQ(look(), std::pair(1, 1));
}

TEST_F(Draws, NothingAnewWhenAPolylineIsCancelled) {
    for (int i = 0; i < 3; ++i) qmBlockAddLine(model, i, 0, i, 5);
    qmDrwRegenViews(drawing, nullptr);
    qmWndRedraw(window);
    engine.RecordEvents();
    // Counts what is lit in pixel row 125, which is y = 2.5 and so crosses all three lines halfway
    // up.
    const auto count_shown = [&] {
        Rest();
        int shown = 0;
        for (int x = 0; x < 400; ++x) shown += Pixel(x, 125) != 0;
        return shown;
    };
    // The crosshair can light pixels in that row as well. The run below only types and
    // right-clicks at this same place, so its share is equal in both counts.
    Do("m0,0");
    const int before = count_shown();
    // Drops the events of the first picture, so that a regeneration found later can only come from
    // the run.
    engine.events.clear();
    Run(205, 0, "-5,0 -5,5 5,5 r21");
    EXPECT_EQ(count_shown(), before);
    EXPECT_EQ(engine.TakeEvents().find("Regen"), std::string::npos) << "the lines are as they were";
    EXPECT_EQ(Count(), 3);
}

TEST_F(Draws, WhatFollowsTheMouseAlsoWhenItRests) {
    // With the mouse at (5, 5) the crosshair runs along pixel row 100. Column 300 is 50 pixels
    // away from its middle, so the lit pixel is part of the long horizontal line.
    const auto see_crosshair = [&] { EXPECT_EQ(Pixel(300, 100), 0xFFFFFFu); };
    // The mouse moves only once. The second look comes after that move and the third after a typed
    // point, when nothing but the command itself could have drawn the crosshair again.
    Plan({[&] { Do("m5,5"); }, [&] { see_crosshair(), Do("0,0"); }, [&] { see_crosshair(), Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 202, 1);
}

// Each view keeps its own place to go on from.
TEST_F(Draws, OnWhereTheViewHadItsLastLine) {
    void* const layout = qmDrwAddViewPaper(drawing, nullptr, 0, 0, 0, 0);
    Run(202, 1, "0,0 10,0 esc");
    qmWndSelectView(window, layout);
    // Gives the layout the same scale as the model, so that words mean the same points in both.
    qmWndZoomRect(window, -20, -15, 20, 15);
    // The line in the model ended at (10, 0), but this arc starts at (0, 0) heading right, and (0,
    // 6) puts its centre at y = 3. Back in the model the end of the line still counts: from (10,
    // 0) to (10, 10) the centre is at y = 5.
    Run(209, 11, "0,6");
    void* const arc = qmBlockGetLastEnt(qmPropGetHandle(layout, 1355));
    EXPECT_NEAR(Real(arc, 3232), 3, 1e-9) << "nothing was drawn here";
    qmWndSelectView(window, view);
    Run(209, 11, "10,10");
    EXPECT_NEAR(Real(qmBlockGetLastEnt(model), 3232), 5, 1e-9);
}

TEST_F(Draws, AsTheStepsTell) {
    // Hosts see the step that the click was for, and may go on with messages. None of that leads the command astray.
    constexpr int32_t step = 5103;
    std::string seen;
    void* command = nullptr;
    engine.RecordEvents();
    // Acts while the command is still busy with the click: it notes the step and then lets a mouse
    // move through the message loop. That move doesn't fire the event it listens to, so it isn't
    // called again from within.
    engine.during = [&](const FiredEvent& event) {
        if (!event.what.starts_with("CmdMouseDown")) return;
        command = event.handles[0];
        seen += std::to_string(Int(command, step));
        Do("m3,3");
        Rest();
    };
    Run(125, 0, "c0,0 c9,0 c9,9 c0,0 esc");
    // One digit for each click: the first is for step 1, the three after it for step 2, although a
    // mouse move came in between each time.
    EXPECT_EQ(seen, "1222");
    engine.during = nullptr;
    // Sets the step before any point is given and then moves the mouse. Nothing is expected of the
    // result; the run has to come to its end.
    Plan({[&] { Do("m1,1"); },
          [&] {
              qmPropPutInt(command, step, 2);
              Do("m2,2");
          },
          [&] { Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 125, 0);
}

TEST_F(Draws, PointsFacesAndCentres) {
    // The click on the point just made adds nothing, so two remain of three.
    Run(201, 0, "1,1 c1,1 2,2 esc");
    EXPECT_EQ(Count(), 2);
    Run(245, 1, "0,0 10,0 10,10");
    // With parameter 2 a fourth corner is asked for, as the prompt in the history shows; with 1
    // the face is done after three. Given up after two corners, it leaves nothing.
    Run(245, 2, "0,0 10,0 10,10 0,10");
    EXPECT_EQ(Count(), 4);
    EXPECT_NE(GetText(history).find("Fourth point: 0,10"), std::string::npos) << GetText(history);
    Run(245, 1, "0,0 10,0 esc");
    EXPECT_EQ(Count(), 4);
    Run(243, 0, "0,0 10,0 10,10 esc");
    EXPECT_EQ(Count(), 6);

    void* const circle = qmBlockAddCircle(model, 0, 0, 10, 0);
    qmDrwRegenViews(drawing, nullptr);
    SnapToCenters();
    // The first click, at (5, 5), misses the outline, which is 10 from the centre, and the command
    // asks again. The second hits it and adds two entities: 6, the circle and these make 9. The
    // mark reaches a quarter of the radius to the left, to -2.5.
    Run(238, 0, "c5,5 c-10,0");
    EXPECT_EQ(Count(), 9);
    EXPECT_EQ(Real(qmBlockGetNextEnt(model, circle), 3121), -2.5);

    // Stores the point in the block and draws nothing.
    Run(216, 0, "3,4");
    EXPECT_EQ(Real(model, 1305), 3);
}

TEST_F(Draws, Dimensions) {
    constexpr int32_t measured = 4003, angle = 4121, text_x = 4126, text_y = 4127;
    constexpr double right = 1.5707963267948966;
    // The line stands to the side for a click on something without a radius, which must be
    // refused. The arc of radius 2 around (10, 0) passes near (11.4, 1.4), since 10 + 2 cos 45° is
    // 11.41.
    qmBlockAddLine(model, -18, -14, -18, 14);
    qmBlockAddCircle(model, 0, 0, 5, 0);
    qmBlockAddArc(model, 10, 0, 2, 0, right);
    qmDrwRegenViews(drawing, nullptr);
    SnapToCenters();
    // The third point decides between a horizontal and a vertical measure, and a typed point
    // outweighs the mouse. The angle from the dialog stays for later runs, so 10 units along the
    // axis measure 10 cos 45° = 7.07 at 45 degrees; the case with clicks that are too near relies
    // on it too. At 233 the same point (3, 4) gives 3 or 4, depending on the side. Beyond the
    // corner an angle is the rest of the turn, 270 degrees instead of 90.
    Check({
        {"a radius", 234, 0, "c-18,0 c5,0 8,0", {{measured, 5}, {4086, 0}, {4087, 0}, {4088, 5}, {4090, 8}}},
        {"a diameter", 235, 0, "c11.4,1.4 10,4", {{measured, 4}, {4071, 10}, {4074, 2}}},
        {"above", 231, 0, "0,0 10,5 5,20", {{angle, 0}, {measured, 10}}},
        {"beside", 231, 0, "0,0 10,5 m15,2 15,2", {{angle, right}, {measured, 5}}},
        {"above again", 231, 0, "0,0 10,5 m5,9 5.2,9", {{angle, 0}, {measured, 10}, {text_x, 5}, {text_y, 9}}},
        {"typed beside, while the mouse is above", 231, 0, "0,0 10,5 m5,9 15,2", {{angle, right}, {measured, 5}}},
        {"at an angle, not at a whole turn", 231, 0, "0,0 d102=360 r4 d102=45 r4 10,0 m5,9 5,9", {{angle, right / 2}}},
        {"and once more", 231, 0, "0,0 10,0 m5,9 5,9", {{angle, right / 2}, {measured, 7.0710678}}},
        {"with a comma", 231, 0, "0,0 d102=22,5 r4 10,0 5,9", {{angle, right / 4}}},
        {"back again", 231, 0, "0,0 d102=45 r4 10,0 5,9", {{angle, right / 2}}},
        {"clicks that are too near", 231, 0, "0,0 c0.9,0.9 10,0 c10.9,0 c0,0.9 5,9", {{measured, 7.0710678}}},
        {"from point to point", 232, 0, "0,0 3,4 0,9", {{measured, 5}}},
        {"straight above", 233, 0, "3,4 m3.5,9 3.5,9", {{measured, 3}, {4104, 3}}},
        {"straight beside", 233, 0, "3,4 m9,4.5 9,4.5", {{measured, 4}, {4105, 4}}},
        {"typed above, while the mouse is beside", 233, 0, "3,4 m9,4.5 3,9", {{measured, 3}}},
        {"seen from a centre", 236, 0, "0,0 10,0 0,10 5,5", {{measured, right}}},
        {"on the other side", 236, 0, "0,0 10,0 0,10 -5,-5", {{measured, 3 * right}}},
        {"between two lines from one point", 236, 0, "r6 0,0 10,0 0,0 10,10 8,3", {{measured, right / 2}}},
        {"two lines again", 236, 0, "0,0 10,0 0,5 0,10 5,5", {{measured, right}}},
    });
    qmPropPutBool(view, 1386, 1);
    Check({{"where the user wants it, also with straight lines only", 232, 0, "0,0 c10,5 c5,9", {{4055, 5}}}});
    qmWndExeCommand(window, 304, 0);
    EXPECT_TRUE(qmPropGetBool(qmBlockGetLastEnt(model), 3026));
    SavePicture(hwnd, "dimensions");
}

TEST_F(Draws, BoundariesFromCornerToCorner) {
    constexpr int32_t count = 3302, closed = 3310, bulge = 5021;
    const double corners[] = {0, 0, 10, 0, 10, 10, 0, 0};
    // Takes pairs of neighbouring points: the array repeats the first corner at its end, and
    // stopping at 6 leaves the last pair whole. That makes the three sides of a triangle.
    for (const double* at = corners; at < corners + 6; at += 2) qmBlockAddLine(model, at[0], at[1], at[2], at[3]);
    qmDrwRegenViews(drawing, nullptr);
    // Gives null when the run added nothing, so that the last of the triangle's lines is not taken
    // for an outline.
    const auto draw = [&](const char* words) {
        const int32_t before = Count();
        Run(219, 0, words);
        return Count() > before ? qmBlockGetLastEnt(model) : nullptr;
    };
    // The clicks are up to 0.2 beside the corners, and the second is on the first corner again and
    // adds nothing. The vertices must be at the corners exactly: 10, not the 9.9 that was clicked.
    void* outline = draw("c0.2,0.1 c0.2,0 c9.9,0.2 c9.8,9.9 c0.1,0.2");
    ASSERT_TRUE(outline);
    EXPECT_EQ(Int(outline, count), 3);
    EXPECT_TRUE(qmPropGetBool(outline, closed));
    EXPECT_EQ(Real(qmPlineGetLastVer(outline), 5002), 10);
    EXPECT_TRUE(qmPropGetBool(outline, 3028)) << "selected, for a hatch";
    qmWndExeCommand(window, 304, 0);
    EXPECT_TRUE(qmPropGetBool(outline, 3026));

    // An arc that is undone leaves no trace in the side that follows, and a polyline leads nowhere.
    outline = draw("c0,0 r13 c5,0 c10,10 r15 c10,0 c10,10 r14 c5,5 c3,3 r15 r13 c5,0 c0,0");
    ASSERT_TRUE(outline);
    EXPECT_EQ(Int(outline, count), 3);
    EXPECT_EQ(Real(qmPlineGetFirstVer(outline), bulge), 0);
    // The arc from (10, 10) through (5, 0) to (0, 0) lies around (2.5, 7.5) and turns 126.87
    // degrees clockwise. A quarter of that is 31.72 degrees, whose tangent is 0.618; the minus
    // sign stands for clockwise.
    EXPECT_NEAR(Real(qmPlineGetLastVer(outline), bulge), -0.618034, 1e-6);
    // An outline that isn't closed is dropped however it ends, and nothing stays selected.
    EXPECT_FALSE(draw("c0,0 c10,0 c10,10 r11"));
    EXPECT_FALSE(draw("c0,0 c10,0 c10,10 esc"));
    EXPECT_EQ(Int(model, 1320), 0);
}

TEST_F(Draws, TypedPointsAsTheyAreHoweverSmall) {
    // A pixel is 15 units.
    qmWndZoomRect(window, -3000, -2250, 3000, 2250);
    // 24 units are 1.6 pixels here, which must not count as too near for a typed point. `@0,0` is
    // the last point itself and adds no line, so there are three.
    Run(202, 1, "0,0 1000,0 1000,24 0,24 @0,0 esc");
    ASSERT_EQ(Count(), 3);
    void* const line = qmBlockGetLastEnt(model);
    EXPECT_EQ(Real(line, 3122), 24);
    EXPECT_EQ(Real(line, 3124), 0);
    qmBlockSelectEnt(model, line, 1);
    Run(308, 0, "0,0 10,0");
    EXPECT_EQ(Real(line, 3124), 10);
    // Sizes down to less than a pixel are taken as typed or from the dialog, while the click at
    // (15, 0), one pixel from the centre, is still refused.
    Check({
        {"a rectangle", 207, 1, "0,0 25,15", {{3374, 25}, {3375, 15}}},
        {"a circle", 208, 1, "0,0 12,0", {{3204, 12}}},
        {"a point from the dialog", 208, 1, "0,0 m0,0 d104=12 r3", {{3204, 12}}},
        {"a click too near, as before", 208, 1, "0,0 c15,0 20", {{3204, 20}}},
    });
    Run(125, 0, "0,0 100,0 100,60 0,60 0,0 esc");
    EXPECT_NE(GetText(history).find("Last Area = 6000.0,  Total = 6000.0"), std::string::npos) << GetText(history);
}

TEST_F(Draws, MultilinesAsTheyAreSetThatStaySo) {
    constexpr int32_t style = 3351, justification = 3352, scale = 3353;
    void* const wall = qmDrwAddMlineStyle(drawing, u"Wall");
    // These are set on the drawing; a new multiline must take them over, 0.315 without rounding.
    qmPropPutInt(drawing, 437, 2);
    qmPropPutFloat(drawing, 438, 0.315);
    Check({{"a thin wall", 240, 0, "0,0 10,0 r1", {{scale, 0.315}}}});
    void* const made = qmBlockGetLastEnt(model);
    EXPECT_EQ(Int(made, justification), 2);
    void* const before = qmPropGetHandle(made, style);
    // Changes the style for multilines to come. The one already made must keep the handle it had.
    ASSERT_EQ(qmPropPutHandle(drawing, 516, wall), 1);
    EXPECT_EQ(qmPropGetHandle(made, style), before);
    EXPECT_NE(before, wall);
}

TEST_F(Draws, NothingToMeasure) {
    // From (0, 0) to (3, 4) is 5, and on to (3, 0) another 4, which brings the sum to 9.
    Run(124, 0, "0,0 3,4 3,0 esc");
    const std::string distances = GetText(history);
    const size_t first = distances.find("Dist = 5.0,  Perimeter = 5.0");
    EXPECT_NE(first, distances.npos) << distances;
    // Searches on from the first distance, so the order counts as well.
    EXPECT_NE(distances.find("Dist = 4.0,  Perimeter = 9.0", first), distances.npos) << distances;
    Run(125, 0, "0,0 10,0 10,10 0,10 0,0 esc");
    EXPECT_NE(GetText(history).find("Last Area = 100.0,  Total = 100.0"), std::string::npos) << GetText(history);
    // More triangles than there used to be room for.
    std::string many;
    // Makes 680 points, and every fourth closes a triangle, all in one run. The run only has to
    // get through them.
    for (int i = 0; i < 170; ++i) many += "0,0 2,0 0,2 0,0 ";
    Run(125, 0, many + "m5,5 esc");

    void* const inside = qmBlockAddCircle(model, 0, 0, 1, 0);
    qmBlockAddCircle(model, 10, 0, 1, 0);
    qmDrwRegenViews(drawing, nullptr);
    // Coming back to the first corner closes the outline. It goes around the circle at (0, 0),
    // which gets selected, and leaves out the one at (10, 0).
    Run(126, 0, "-5,-5 5,-5 5,5 -5,5 -5,-5");
    EXPECT_EQ(Int(model, 1320), 1);
    EXPECT_TRUE(qmPropGetBool(inside, 3028));
    // Just the two circles: neither the measuring nor the outline for selecting leaves entities
    // behind.
    EXPECT_EQ(Count(), 2);
}

TEST_F(Draws, PolygonsFromADialog) {
    // Without anything to be shown; then all of it.
    DriveAnswer(ASK_DIALOG, IDOK, u"101=6\n104=0\n108=0\n110=0\n105=1\n106=2\n109=5");
    Run(206, 0, "");
    ASSERT_EQ(Count(), 1);
    EXPECT_EQ(Int(qmBlockGetLastEnt(model), 3302), 6);
    DriveAnswer(ASK_DIALOG, IDOK, u"101=4\n104=1\n108=1\n110=1");
    // A radius of 0 is refused before 10 is taken. At 90 degrees the first vertex is straight
    // above the centre (1, 0), at (1, 10).
    Run(206, 0, "1,0 0 10 90");
    ASSERT_EQ(Count(), 2);
    void* const square = qmPlineGetFirstVer(qmBlockGetLastEnt(model));
    EXPECT_NEAR(Real(square, 5001), 1, 1e-9);
    EXPECT_NEAR(Real(square, 5002), 10, 1e-9);
    // Cancelled at once, and in the middle.
    DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
    Run(206, 0, "");
    DriveAnswer(ASK_DIALOG, IDOK, u"");
    Plan({[&] { Do("1,0"); },
          [&] {
              // The right click opens the dialog again during the run. No `esc` follows, so it is
              // the cancelled dialog that must end the command.
              DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
              RightClick(50, 50);
          }});
    qmWndExeCommand(window, 206, 0);
    EXPECT_EQ(Count(), 2);
}

/* Texts. */

TEST_F(Draws, TextsFromADialog) {
    constexpr double right = 1.57079633;
    const struct {
        const char16_t* answers;
        Case made;
        int32_t text;
        const char* content;
    } cases[] = {
        {u"102=Hall",
         {"all on the screen, words are no numbers",
          211,
          0,
          "10,20 m5,5 three nan 3 up 90",
          {{3406, 10}, {3407, 20}, {3411, 3}, {3413, right}}},
         3402,
         "Hall"},
        {u"",
         {"Enter for what the dialog has, whatever the mouse tries",
          211,
          0,
          "1,2 m5,5 enter m1,9 enter",
          {{3411, 2.5}, {3413, 0}}},
         3402,
         "Hall"},
        {u"122=0\n123=0\n124=0\n112=7",
         {"nothing on the screen", 211, 0, "", {{3406, 7}, {3407, 0}, {3411, 2.5}, {3413, 0}}},
         3402,
         "Hall"},
        {u"104=0\n106=50\n108=70\n110=90",
         {"as the last one, without a height, too wide",
          211,
          0,
          "",
          {{3411, 0}, {3412, 1}, {3413, right}, {3414, 1.22173048}}},
         3402,
         "Hall"},
        {u"119=Aligned\n122=1",
         {"between two points that move together", 211, 0, "5,5", {{3406, 5}, {3411, 2.5}, {3419, 5}}},
         3402,
         "Hall"},
        {u"102=Gate\n108=9",
         {"a click for the place on a circle",
          213,
          0,
          "1,2 1,7 m1,8 3",
          {{3486, 2}, {3487, 5}, {3488, right}, {3492, 3}}},
         3482,
         "Gate"},
        {u"121=0\n122=0\n112=3\n113=4",
         {"the angle, and the height over the circle", 213, 0, "180 c-2,4", {{3485, 3}, {3487, 1}, {3492, 4}}},
         3482,
         "Gate"},
        {u"112=part no\n126=5",
         {"a definition", 217, 0, "10,20", {{3507, 10}, {3508, 20}, {3510, 5}}},
         3503,
         "PART_NO"},
        {u"112=next\n141=0\n143=1", {"which keeps its height", 217, 0, "", {{3507, 1}, {3510, 5}}}, 3503, "NEXT"},
        {u"112=below\n148=1", {"a line below", 217, 0, "", {{3507, 1}, {3508, -5 / 0.6}, {3510, 5}}}, 3503, "BELOW"},
    };
    for (const auto& [answers, made, text, content] : cases) {
        // The dialog opens as soon as the command starts, so its answer has to be there before
        // Check runs it.
        DriveAnswer(ASK_DIALOG, IDOK, answers);
        Check({made});
        EXPECT_EQ(ToUtf8(qmPropGetStr(qmBlockGetLastEnt(model), text)), content) << made.name;
    }
}

TEST_F(Draws, DefinitionsBelowWhatIsThere) {
    constexpr int32_t y = 3508, height = 3510, width_factor = 3511;
    const auto define = [&](const char16_t* answers) {
        DriveAnswer(ASK_DIALOG, IDOK, answers);
        Run(217, 0, "");
        return qmBlockGetLastEnt(model);
    };
    // The width factor is changed on the finished entity, not in the dialog, so a later definition
    // can only get the 2 from the entity above it.
    qmPropPutFloat(define(u"148=0\n112=A\n141=0\n144=0\n126=6"), width_factor, 2);
    define(u"112=B\n141=0\n144=-90\n126=9");
    // Takes back B, the one at y = -90. C must then stand below A: with height 6 that is 6 / 0.6 =
    // 10 under y = 0.
    qmWndExeCommand(window, 304, 0);
    void* const below = define(u"112=C\n148=1");
    EXPECT_EQ(Real(below, y), -10) << "nothing stands below what is undone";
    EXPECT_EQ(Real(below, height), 6);
    EXPECT_EQ(Real(below, width_factor), 2);
}

TEST_F(Draws, LabelsInPixels) {
    constexpr int32_t height = 3438, is_label = 3439;
    // Command 220 refuses to write without a TrueType font in the current style.
    qmPropPutHandle(drawing, 514, qmDrwAddTextStyle(drawing, u"Outlines", u"DejaVu Sans"));
    // Gives the height of the new entity and whether it is a label. A negative height in the
    // dialog asks for a label and is stored without its sign: -12 becomes 12.
    const auto write = [&](const char16_t* answers, const char* words) {
        DriveAnswer(ASK_DIALOG, IDOK, answers);
        Run(220, 0, words);
        void* const made = qmBlockGetLastEnt(model);
        return std::pair(Real(made, height), qmPropGetBool(made, is_label));
    };
    EXPECT_EQ(write(u"102=A\n122=0\n123=0\n124=0\n104=-12", ""), std::pair(12., 1));
    EXPECT_EQ(write(u"", ""), std::pair(12., 1)) << "as the last one";
    EXPECT_EQ(write(u"104=3", ""), std::pair(3., 0));
    write(u"104=-12", "");
    // A height typed in the window is in units, so the text is no label although the dialog still
    // had -12.
    EXPECT_EQ(write(u"124=1", "4"), std::pair(4., 0)) << "shown on the screen";
}

TEST_F(Draws, TextsAsTheDialogHasThemWhenItOpensAgain) {
    DriveAnswer(ASK_DIALOG, IDOK, u"102=A");
    // The point is given, then the mouse tries out a height. The dialog, opened again by the right
    // click, switches off the remaining questions, so the run ends with its values: the place from
    // the window and the height 2.5 from the dialog.
    Plan({[&] { Do("1,2"); }, [&] { Do("m5,5"); },
          [&] {
              DriveAnswer(ASK_DIALOG, IDOK, u"123=0\n124=0");
              RightClick(50, 50);
          }});
    qmWndExeCommand(window, 211, 0);
    void* const made = qmBlockGetLastEnt(model);
    EXPECT_EQ(Real(made, 3406), 1);
    EXPECT_EQ(Real(made, 3411), 2.5) << "the mouse has only tried others";
}

TEST_F(Draws, NoTextThatTheUserDidNotWrite) {
    // Takes questions off the record up to the first message. Dialogs that were answered before
    // are passed over, and each call starts where the last one stopped.
    const auto complaint = [] {
        QUESTION asked{};
        while (DriveAsked(&asked) && asked.kind != ASK_MESSAGE) {
        }
        return ToUtf8(asked.text);
    };
    for (const int32_t command : {211, 213, 217}) {
        DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
        Run(command, 0, "");
        // In the middle, too.
        DriveAnswer(ASK_DIALOG, IDOK, command == 217 ? u"112=A" : u"102=A");
        // The second answer is given only in the step that opens the dialog again, after the first
        // dialog has let the command start.
        Plan({[&] { Do("m1,1"); },
              [&] {
                  DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
                  RightClick(50, 50);
              }});
        qmWndExeCommand(window, command, 0);
    }
    DriveAnswer(ASK_DIALOG, IDOK, u"102=");
    Run(211, 0, "");
    EXPECT_EQ(complaint(), "Text string is empty");
    DriveAnswer(ASK_DIALOG, IDOK, u"112=");
    Run(217, 0, "");
    EXPECT_EQ(complaint(), "The tag cannot be empty");
    Run(220, 0, "");
    EXPECT_EQ(complaint(), "Current text style don't have TrueType font");
    // Counts for everything above: no cancelled or refused run has left an entity.
    EXPECT_EQ(Count(), 0);
}

TEST_F(Draws, TextsOfSeveralLines) {
    constexpr int32_t content = 3452, alignment = 3454, x = 3455, y = 3456, width = 3464;
    void* made = nullptr;
    std::string shown;
    /// In the dialog behind the last point: text, and Tab to the button.
    const auto write = [&](int32_t command, const std::string& words, const char* text) {
        auto steps = Read(words);
        steps.emplace_back([&, text] {
            shown = GetText(GetFocus());
            if (!text) return Press(VK_ESCAPE);
            Type(text);
            Press(VK_TAB);
            Press(VK_RETURN);
        });
        Plan(steps);
        qmWndExeCommand(window, command, 0);
        Rest();
        made = qmBlockGetLastEnt(model);
    };
    // The second click is one pixel from the first and is refused as a corner. The box then
    // reaches from (0, 10) to (8, 0), and clicks are exact to a pixel, hence the 0.1 below.
    write(212, "c0,10 c0.1,10 m4,4 c8,0", "wall\nof oak");
    // A line break is kept as `\P` in the entity and shown as `\r\n` in the dialog.
    EXPECT_EQ(ToUtf8(qmPropGetStr(made, content)), "wall\\Pof oak");
    EXPECT_EQ(Int(made, alignment), 6) << "it hangs from the top of the box";
    EXPECT_NEAR(Real(made, x), 0, 0.1);
    EXPECT_NEAR(Real(made, y), 10, 0.1);
    EXPECT_NEAR(Real(made, width), 8, 0.1);
    // The dialog offers the last text again, and leaving it with Escape adds nothing.
    write(212, "c8,0 c0,10", nullptr);
    EXPECT_EQ(shown, "wall\r\nof oak");
    EXPECT_EQ(Count(), 1);

    write(237, "0,0 m3,3 c10,5", "door");
    EXPECT_EQ(ToUtf8(qmPropGetStr(made, 4503)), "door");
    EXPECT_NEAR(Real(made, 4505), 10, 0.1);
    EXPECT_EQ(Real(made, 4507), 0);
    // The menu item turns the order of the points around: (0, 0) is now the place of the text and
    // (10, 5) that of the arrow. Typing replaces the text that was offered, so no `door` is left
    // in front.
    write(237, "r4 0,0 10,5", "gate");
    EXPECT_EQ(ToUtf8(qmPropGetStr(made, 4503)), "gate") << "in place of the last text";
    EXPECT_EQ(Real(made, 4505), 0) << "first the text, then the arrow";
    EXPECT_EQ(Real(made, 4507), 10);
    write(237, "0,0 10,5", nullptr);
    EXPECT_EQ(Count(), 3);
}

/* A run that does not go as planned. */

TEST_F(Draws, NothingThatTheUserGaveUp) {
    // Gives up each command after every number of its points but the last. Only chains may leave
    // something, and only once they have two points.
    const struct {
        int32_t command;
        const char* words;
    } cases[] = {{205, "0,0 10,0 10,10"}, {207, "0,0 10,5"},     {208, "0,0 5"},        {209, "0,0 5,5 10,0"},
                 {231, "0,0 10,5"},       {232, "0,0 10,5"},     {233, "0,0"},          {236, "0,0 10,0 5,5"},
                 {210, "0,0 10,0 5,3"},   {240, "0,0 10,0 5,3"}, {241, "0,0 10,0 5,3"}, {242, "0,0 10,0 5,3"}};
    void* const layout = qmDrwAddViewPaper(drawing, nullptr, 0, 0, 0, 0);
    for (const auto& [command, text] : cases) {
        const std::string words = text;
        const bool is_chain = command == 205 || command >= 240;
        // Cuts the words at each space, beginning with none of them. For `0,0 10,0 10,10` that
        // gives nothing, one point and two points; the search ends at the last space, so the full
        // list is never played.
        for (size_t end = 0; end < words.size(); end = words.find(' ', end + 1)) {
            const std::string begun = end ? words.substr(0, end) + " m7,7 " : "m7,7 ";
            SCOPED_TRACE(std::to_string(command) + " " + begun);
            // Each point has one comma, and one comma belongs to the `m7,7` that was put behind.
            const size_t points = static_cast<size_t>(std::count(begun.begin(), begun.end(), ',')) - 1;
            Run(command, 1 + (is_chain ? 1 : 0), begun + "esc");
            EXPECT_EQ(Count(), is_chain && points > 1);

            // The same with a view of another block.
            auto steps = Read(begun);
            // Shows another block in the middle of the run. Wake makes the command notice, and the
            // mouse move after it already goes to the other view, where nothing may be drawn.
            steps.emplace_back([&] { qmWndSelectView(window, layout), Wake(); });
            steps.emplace_back([&] { Do("m3,3"); });
            steps.emplace_back([&] { Press(VK_ESCAPE); });
            Plan(steps);
            qmWndExeCommand(window, command, 2);
            Rest();
            EXPECT_EQ(Int(qmPropGetHandle(layout, 1355), 1319), 0);
            qmWndSelectView(window, view);
            // A chain of two points is kept in this run as well, so with the one from before there
            // are two. Clearing the block then lets the next round count from nothing.
            EXPECT_EQ(Count(), 2 * (is_chain && points > 1));
            qmBlockClear(model, nullptr);
        }
    }
}

// Clears the model or deletes a vertex right inside an event about a changed property, while the
// command is at work on the entity. There are no expectations on the result: each run has to come
// to its end.
TEST_F(Draws, WhileTheHostDeletesWhatTheyMake) {
    const std::function<void()> deeds[] = {
        [&] { qmBlockClear(model, nullptr); },
        [&] { qmPlineDeleteVer(qmBlockGetLastEnt(model), nullptr); },
    };
    const struct {
        int32_t command;
        const char* words;
    } cases[] = {
        {205, "1,1 r13 m5,5 5,5 m7,3 7,3 r15 r3"},
        {241, "1,1 m5,5 5,5 m7,3 r1 m0,0 0,0 m9,3 9,3"},
        {241, "1,1 5,5 7,3 r3 m0,0 0,0"},
        {207, "1,1 m5,5 5,5"},
        {208, "1,1 m5,5 5,5"},
        {242, "1,1 m5,5 5,5 m7,3 7,3 r2 r1"},
        {219, "c0,0 m9,1 c10,0 c10,10 r13 c5,8 m3,6 c2,6 r15"},
    };
    int wait = -1;
    const std::function<void()>* deed = nullptr;
    engine.RecordEvents();
    engine.during = [&](const FiredEvent& event) {
        const bool of_edit = event.what.starts_with("PropChanged") || event.what.starts_with("EntProp");
        // Counts down to one chosen event: with 2 it lets two pass and acts at the third. By then
        // the counter is already at -1, so events that the deed itself sets off don't start it
        // again.
        if (of_edit && wait >= 0 && wait-- == 0) (*deed)();
    };
    for (const auto& [command, words] : cases)
        for (const auto& done : deeds)
            for (int first = 0; first < 16; ++first) {
                SCOPED_TRACE(std::to_string(command) + " " + words + ", event " + std::to_string(first));
                auto steps = Read(words);
                // After a deletion the command may use up fewer words than planned or ask for
                // more, so three Escapes see to it that the run ends.
                steps.insert(steps.end(), 3, [&] { Press(VK_ESCAPE); });
                Plan(steps);
                deed = &done;
                wait = first;
                qmWndExeCommand(window, command, 1 + (command == 205 || command > 240));
                Rest();
                // Stops the count if the run had fewer events than that, so that clearing the
                // block below doesn't set off the deed.
                wait = -1;
                qmBlockClear(model, nullptr);
            }
    engine.during = nullptr;
}

TEST_F(Draws, WhileTheHostMeddles) {
    bool armed = false;
    engine.RecordEvents();
    engine.during = [&](const FiredEvent&) {
        // Switches itself off before it clears the model, because clearing can fire events and
        // would otherwise call this again.
        if (std::exchange(armed, false)) qmBlockClear(model, nullptr);
    };
    for (const int32_t command :
         {205, 207, 208, 209, 210, 211, 212, 213, 217, 219, 231, 232, 233, 234, 236, 237, 240, 241, 242}) {
        for (const char* const words :
             {"m1,1 c1,1 m5,5 c5,5 m7,3 c7,3 esc", "1,1 5,5 nan 1e300 1e17,1e17 -1e300,5 m3,3 r1 esc"}) {
            for (size_t at = 1; at < 6; ++at) {
                SCOPED_TRACE(std::to_string(command) + " " + words);
                // The circle around (1, 5) with radius 4 passes through both (1, 1) and (5, 5), so
                // commands that pick an outline find one at the first clicks. It is made anew each
                // time, as every round ends with an empty model.
                qmBlockAddCircle(model, 1, 5, 4, 0);
                qmDrwRegenViews(drawing, nullptr);
                auto steps = Read(words);
                // Sets the trap between two words; the next event then clears the model. Both word
                // lists have at least seven steps, so places 1 to 5 are always within them.
                steps.insert(steps.begin() + static_cast<std::ptrdiff_t>(at), [&] { armed = true, Wake(); });
                steps.insert(steps.end(), 3, [&] { Press(VK_ESCAPE); });
                // These commands start with a dialog, which needs its answer before the run.
                if (command == 211 || command == 213) DriveAnswer(ASK_DIALOG, IDOK, u"102=A");
                if (command == 217) DriveAnswer(ASK_DIALOG, IDOK, u"112=A");
                Plan(steps);
                qmWndExeCommand(window, command, 0);
                Rest();
                armed = false;
                qmBlockClear(model, nullptr);
            }
        }
    }
    engine.during = nullptr;
}

TEST_F(Draws, NoStepThatTheHostChooses) {
    void* command = nullptr;
    engine.RecordEvents();
    engine.during = [&](const FiredEvent& event) {
        if (event.what.starts_with("CmdMouseDown")) command = event.handles[0];
    };
    // Serves only to get hold of the command's handle; a chain of one point leaves no entity.
    Run(205, 0, "c1,1 esc");
    engine.during = nullptr;
    // It would go on from a vertex that is not there yet.
    auto steps = Read("c1,1 c5,5 esc");
    // Tries to jump to step 2 before the first point is given. The call must report 0, and the run
    // must go on as if nothing had happened: two clicks, one polyline.
    steps.insert(steps.begin(), [&] { EXPECT_EQ(qmPropPutInt(command, 5103, 2), 0), Wake(); });
    Plan(steps);
    qmWndExeCommand(window, 205, 0);
    EXPECT_EQ(Count(), 1);
}
