// aids_test.cpp: what the cursor catches, what a click selects, and how both look.
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"

#include "foundation/handle.h"
#include "foundation/options.h"
#include "view/window.h"

#include <cmath>
#include <cstdlib>

namespace {

// Property numbers: Selected is read from the model, the others are set on the view.
constexpr int32_t SnapOn = 1383, SnapModes = 1384, GridSnapOn = 1382, PolarOn = 1385, OrthoOn = 1386, Selected = 1320;

// Two lines that cross at (60, 20). One pixel is one unit and y is turned over, so the pixel (px,
// py) is the point (px, 120 - py): a click at (63, 97) means (63, 23). The expected points below
// rest on this.
struct Aids : WindowScene {
    void* a = nullptr;
    void* b = nullptr;

    Aids() {
        Zoom();
        a = qmBlockAddLine(model, 20, 20, 120, 20);
        b = qmBlockAddLine(model, 60, 0, 60, 80);
        qmDrwRegenViews(drawing, nullptr);
        Rest();
    }

    /// "60 20".
    static std::string Tell(double x, double y) {
        // Ten significant digits swallow rounding noise, so that points can be compared as text.
        char text[60];
        std::snprintf(text, sizeof text, "%.10g %.10g", x, y);
        return text;
    }
    std::string AskPoint(int px, int py, int32_t mode = 0) {
        double x = -1, y = -1;
        // The click comes first, as nothing here could click while the call waits for a point.
        Click(px, py);
        EXPECT_EQ(qmWndGetPoint(window, u"p", mode, 0, &x, &y), 1);
        return Tell(x, y);
    }
};

TEST_F(Aids, CatchEntities) {
    struct Case {
        const char* name;
        int32_t modes, override_modes;
        const char* point;
    };
    // The point asked for is (63, 23), 3 units from both lines. Mode 2 takes ends, and the nearest
    // is (60, 0). Mode 16 finds (63, 20) on a and (60, 23) on b, equally near, and a was drawn
    // first. A mode given with the question replaces those of the view: 4 takes the middle of a,
    // (70, 20), and 1024 catches nothing.
    const Case cases[] = {
        {"an intersection before a nearer end", 2 + 32, 0, "60 20"}, {"the nearest end, however far", 2, 0, "60 0"},
        {"of two as near the earlier one", 16, 0, "63 20"},          {"nothing for this point", 2 + 32, 1024, "63 23"},
        {"only this kind for this point", 2 + 32, 4, "70 20"},
    };
    qmPropPutBool(view, SnapOn, 1);
    for (const Case& c : cases) {
        qmPropPutInt(view, SnapModes, c.modes);
        EXPECT_EQ(AskPoint(63, 97, c.override_modes), c.point) << c.name;
    }
}

TEST_F(Aids, CatchWhatWasJustDrawn) {
    // More than anybody keeps in mind, and none of it painted.
    for (int i = 0; i < 5000; ++i) qmBlockAddLine(model, 0, 100, i, 100);
    void* const last = qmBlockAddLine(model, 200, 50, 200, 60);
    qmDrwRegenViews(drawing, nullptr);
    qmPropPutBool(view, SnapOn, 1);
    qmPropPutInt(view, SnapModes, 2);
    EXPECT_EQ(AskPoint(197, 73), "200 50");
    // It moves, and then it is gone.
    qmPropPutFloat(last, 3122, 52);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(AskPoint(197, 73), "200 52");
    qmPropPutBool(last, 3026, 1);
    // The plain point comes back, though the row at y = 100 still has an end at (197, 100), 53
    // units away.
    EXPECT_EQ(AskPoint(197, 73), "197 47");
}

TEST_F(Aids, RoundToTheGrid) {
    qmPropPutBool(view, GridSnapOn, 1);
    qmViewSetGrid(view, 0, 0, 10, 10);
    EXPECT_EQ(AskPoint(63, 97), "60 20");
    qmViewSetGrid(view, 0, 0, 60, 60);
    EXPECT_EQ(AskPoint(63, 97), "63 23") << "a quarter of the view is too coarse";
    // Dividing 63 by so small a step gives infinity, so x must stay unrounded while y still goes
    // to 20.
    qmViewSetGrid(view, 0, 0, 1e-320, 10);
    EXPECT_EQ(AskPoint(63, 97), "63 20");
}

// Straight lines follow the larger distance from the base point: (130, 90) is 30 off both ways and
// stays level, (129, 90) goes up. A ray takes a point close to it: (150, 112) is off by (50, 52),
// and its foot on the diagonal is off by (51, 51), which gives (151, 111). (150, 80) is too far
// from a ray to be moved. Without a base point neither aid has anything to start from.
TEST_F(Aids, FollowStraightLinesAndRays) {
    struct Case {
        const char* name;
        bool ortho, polar, base;
        int px, py;
        const char* point;
    };
    // The base point is (100, 60).
    const Case cases[] = {
        {"straight", true, false, true, 130, 30, "130 60"},
        {"up", true, false, true, 129, 30, "100 90"},
        {"on a ray", false, true, true, 150, 8, "151 111"},
        {"beside the rays", false, true, true, 150, 40, "150 80"},
        {"behind the point", false, true, true, 50, 61, "50 60"},
        {"rays before straight lines", true, true, true, 150, 8, "151 111"},
        {"without a point to begin at", true, true, false, 150, 8, "150 112"},
    };
    void* const command = qmCreateCommand(window, 30001, u"AAA", 0);
    const Case* now = nullptr;
    std::string point;
    engine.RecordEvents();
    // Runs inside qmWndExeCommand: the start of the command sets the base point, and the mouse
    // press hands over the adjusted point and ends the command, so that the call returns.
    engine.during = [&](const FiredEvent& event) {
        if (event.what.starts_with("CmdStart")) qmCmdSetBasePoint(command, now->base, 100, 60);
        int button, flags, px, py;
        double x, y;
        if (std::sscanf(event.what.c_str(), "CmdMouseDown %d %d %d %d %lf %lf", &button, &flags, &px, &py, &x, &y) != 6)
            return;
        point = Tell(x, y);
        qmCmdExit();
    };
    for (const Case& c : cases) {
        now = &c;
        qmPropPutBool(view, OrthoOn, c.ortho);
        qmPropPutBool(view, PolarOn, c.polar);
        Click(c.px, c.py);
        qmWndExeCommand(window, 30001, 0);
        EXPECT_EQ(point, c.point) << c.name;
    }
    // The function refers to locals of this test and must not outlive them.
    engine.during = nullptr;
}

TEST_F(Aids, GoWhereTheHostSays) {
    engine.RecordEvents();
    // A lambda that becomes a plain function pointer cannot capture, so the value is static; it is
    // set apart from the declaration because a static is initialized only once.
    static double wanted;
    wanted = 77;
    qmOnEventMouseSnap(reinterpret_cast<void*>(+[](void*, double, double* x, double*) {
        *x = wanted;
        qmEventReturnCode(1);
    }));
    EXPECT_EQ(AskPoint(63, 97), "77 23");
    // A point that is not a number is dropped in favour of the mouse's own.
    wanted = NAN;
    EXPECT_EQ(AskPoint(63, 97), "63 23");
    qmOnEventMouseSnap(nullptr);
}

TEST_F(Aids, ClicksSelect) {
    Click(10, 10);
    Click(130, 30);
    Rest();
    EXPECT_EQ(Int(model, Selected), 0) << "nothing there";
    // From left to right the window spans (10, 10) to (130, 30): line a lies wholly inside, b only
    // crosses it. The same corners from right to left take both.
    Click(10, 110);
    Click(130, 90);
    Rest();
    EXPECT_EQ(Int(model, Selected), 1) << "what lies inside";
    qmBlockUnselect(model);
    Click(130, 90);
    Click(10, 110);
    Rest();
    EXPECT_EQ(Int(model, Selected), 2) << "also what crosses";
    qmBlockUnselect(model);

    Click(100, 100);
    Rest();
    EXPECT_EQ(Int(model, Selected), 1);
    Click(100, 100);
    Click(60, 70);
    Rest();
    EXPECT_EQ(Int(model, Selected), 2) << "a click on what is selected begins no window";
    // With Shift, a click on a selected line takes it out again.
    Button(WM_LBUTTONDOWN, 100, 100, MK_SHIFT);
    Rest();
    EXPECT_EQ(Int(model, Selected), 1);

    // Without pick_add a plain click replaces the selection, and Shift is what adds to it.
    Options->pick_add = false;
    Click(100, 100);
    Rest();
    EXPECT_EQ(qmBlockGetFirstSel(model), a);
    EXPECT_EQ(Int(model, Selected), 1);
    Button(WM_LBUTTONDOWN, 60, 70, MK_SHIFT);
    Rest();
    EXPECT_EQ(Int(model, Selected), 2);
    Click(200, 10);
    Click(210, 20);
    Rest();
    EXPECT_EQ(Int(model, Selected), 0) << "an empty window";

    // With pick_drag one press, move and release make the window; it runs from right to left and
    // so takes both lines.
    Options->pick_drag = true;
    DriveMouse(hwnd, WM_LBUTTONDOWN, 130, 90, 0);
    DriveMouse(hwnd, WM_MOUSEMOVE, 10, 110, 0);
    DriveMouse(hwnd, WM_LBUTTONUP, 10, 110, 0);
    Rest();
    EXPECT_EQ(Int(model, Selected), 2);
}

TEST_F(Aids, TheHostHearsOfTheMouse) {
    SetFocus(host);
    engine.RecordEvents();
    // An answer of 1 keeps the window from acting on the press itself.
    engine.answers["MouseDown"] = 1;
    Click(100, 100);
    Rest();
    EXPECT_EQ(engine.TakeEvents().find("MouseDown"), std::string::npos) << "that one only brought the focus";
    EXPECT_EQ(Int(model, Selected), 0);
    Click(100, 100);
    Rest();
    EXPECT_NE(engine.TakeEvents().find("MouseDown 1 0 100 100 100 20; MouseUp 1 0 100 100 100 20"), std::string::npos);
    EXPECT_EQ(Int(model, Selected), 0) << "it wants nothing to happen";
    engine.answers.clear();
    Click(100, 100);
    Rest();
    EXPECT_EQ(Int(model, Selected), 1);
    engine.TakeEvents();
    Move(90, 50);
    // Redrawing under a resting mouse must not report the same place twice.
    qmWndRedraw(window);
    Rest();
    const std::string told = engine.TakeEvents();
    EXPECT_NE(told.find("MouseMove 0 0 90 50 90 70"), told.npos);
    EXPECT_EQ(told.find("MouseMove"), told.rfind("MouseMove")) << "the mouse rests";

    // A menu is about what lies under the mouse, also in a window that had no focus.
    SetFocus(host);
    engine.TakeEvents();
    RightClick(30, 40);
    Rest();
    EXPECT_NE(engine.TakeEvents().find("MouseDown 2 0 30 40 30 80"), std::string::npos);
}

TEST_F(Aids, TheMenuFitsWhatIsSelected) {
    // Boils the menu down to its command numbers: each line holds a number, a tab and a caption,
    // and an empty line, a separator, becomes "|".
    const auto open_menu = [this] {
        RightClick(200, 10);
        Rest();
        QUESTION menu{};
        EXPECT_TRUE(DriveAsked(&menu));
        std::string ids;
        for (std::u16string_view rest = menu.text; !rest.empty();) {
            const std::u16string_view line = rest.substr(0, rest.find(u'\n'));
            for (const char16_t digit : line.substr(0, line.find(u'\t'))) ids += static_cast<char>(digit);
            ids += line.empty() ? "| " : " ";
            // The last line may have no newline after it, so the step is held to what is left.
            rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        }
        return ids;
    };
    EXPECT_EQ(open_menu(), "403 421 405 | 106 ");
    // Planned beforehand, as the command runs until Escape; afterwards the menu begins with 1002.
    Plan({[this] { Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 421, 0);
    EXPECT_EQ(open_menu(), "1002 | 403 421 405 | 106 ");

    const std::string edits = "1002 1003 | 306 302 308 309 310 311 312 314 ";
    // 320 is offered for a single line and gone once two are selected.
    qmBlockSelectEnt(model, a, 1);
    EXPECT_EQ(open_menu(), edits + "320 | 307 | 508 ");
    qmBlockSelectEnt(model, b, 1);
    EXPECT_EQ(open_menu(), edits + "| 307 | 508 ");

    // On a vertex.
    qmBlockUnselect(model);
    void* const polyline = qmBlockAddPolyline(model, 0, 0, 0);
    // The middle vertex, (200, 110), lies just under the pixel (200, 10) that open_menu clicks.
    for (const double x : {150, 200, 230}) qmPlineAddVer(polyline, nullptr, x, 110);
    qmBlockSelectEnt(model, polyline, 1);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(open_menu(), "32122 32124 | 32125 ");
    engine.RecordEvents();
    engine.answers["MouseDown"] = 1;
    RightClick(200, 10);
    Rest();
    QUESTION menu{};
    EXPECT_FALSE(DriveAsked(&menu)) << "the host wants none";
}

TEST_F(Aids, ReadOnlyDrawingsStayAsTheyAre) {
    qmPropPutBool(drawing, 403, 1);
    Click(100, 100);
    Rest();
    EXPECT_EQ(Int(model, Selected), 0);
    // Selecting by this command still works, so what follows tries to move an end of a line that
    // is selected.
    qmWndExeCommand(window, 128, 0);
    EXPECT_EQ(Int(model, Selected), 2);
    // Takes the end of a at (120, 20) and sets it down at (150, 70); the coordinates must not
    // change.
    Click(120, 100);
    Click(150, 50);
    Rest();
    EXPECT_EQ(Real(a, 3121), 20);
    EXPECT_EQ(Real(a, 3124), 120);
}

TEST_F(Aids, VerticesAreNumberedWhileTheirValuesAreShown) {
    void* const polyline = qmBlockAddPolyline(model, 0, 0, 0);
    for (const double x : {130, 170, 210}) qmPlineAddVer(polyline, nullptr, x, 60);
    qmBlockSelectEnt(model, polyline, 1);
    // Counts the magenta pixels in a box of 20 by 17 to the upper right of a vertex, which is
    // where its number is drawn.
    const auto count = [&](int left) {
        qmDrwRegenViews(drawing, nullptr);
        qmWndRedraw(window);
        Rest();
        int pixels = 0;
        for (int x = left; x < left + 20; ++x)
            for (int y = 35; y < 52; ++y) pixels += Pixel(x, y) == 0xFF00FF;
        return pixels;
    };
    EXPECT_EQ(count(132), 0);
    // Numbers appear only while a property window is set; the test's own window will do.
    KwFromHandle<QmWindow>(window, SignWindow)->property_window = hwnd;
    for (const int left : {132, 172, 212}) EXPECT_GT(count(left), 0);
    SavePicture(hwnd, "vertex_numbers");
    qmBlockSelectEnt(model, a, 1);
    EXPECT_EQ(count(132), 0) << "there is another one";
}

TEST_F(Aids, ThePromptStaysInTheWindow) {
    const auto see = [&] { return Pixel(200, 90) == 0xFFFFC8 || Pixel(200, 91) == 0xFFFFC8; };
    Plan({[&] { Move(100, 50); },
          [&] {
              EXPECT_FALSE(see());
              // Close to the lower right corner the prompt has to move left and up, which brings
              // it over the pixels that see looks at.
              Move(235, 115);
          },
          [&] {
              EXPECT_TRUE(see());
              Press(VK_ESCAPE);
          }});
    qmWndExeCommand(window, 202, 0);
}

TEST_F(Aids, WindowsThatSelectAreTinted) {
    qmPropPutBool(view, 1381, 0);
    const auto see = [&](int from, int to, uint32_t expected) {
        Click(from, 10);
        Move(to, 60);
        Rest();
        // This pixel lies inside the window in both directions and on neither line, so it shows
        // just the tinted background.
        const uint32_t seen = Pixel(150, 30);
        // Compares channel by channel, allowing 1 for rounding when colors are blended.
        for (const int shift : {0, 8, 16}) {
            const auto channel = [=](uint32_t color) { return static_cast<int>(color >> shift & 0xFF); };
            EXPECT_NEAR(channel(seen), channel(expected), 1) << std::hex << seen;
        }
        SavePicture(hwnd, from < to ? "select_inside" : "select_crossing");
        // The second corner closes the window, so that the next call begins a new one.
        Click(to, 60);
        Rest();
    };
    see(130, 200, 0x001E3D);
    see(200, 130, 0x003D0F);
}

}  // namespace
