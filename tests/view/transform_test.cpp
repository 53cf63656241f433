/*
 * Checks the arithmetic of a view that belongs to no drawing, and the sizes of paper. The View
 * fixture starts with one unit per pixel, so world and pixel distances read alike in the expected
 * boxes. A box that is asked for goes through the pixel size and the limits before it becomes the
 * box shown, and zooming, panning and history all work on that one box. Later tests turn to the
 * aids for drawing, which copies of a view hold for themselves until SetAids hands them back. The
 * Paper tests need no view: they match measured sizes with known sheets and turn a page setup into
 * a box and a text.
 */
#include "tests/engine.h"

#include "database/drawing.h"
#include "database/view.h"
#include "foundation/options.h"

#include <cmath>
#include <limits>

namespace {

std::string Text(const CGeRect& box) {
    char text[100];
    // Six significant digits hide the noise of floating-point sums, so boxes can be compared as
    // text.
    std::snprintf(text, sizeof text, "%.6g %.6g %.6g %.6g", box.xmin, box.ymin, box.xmax, box.ymax);
    return text;
}

/// A view on nothing, 200 pixels wide and 100 high, that shows 0, 0 to 200, 100.
struct View : testing::Test {
    TestEngine engine;
    CDorvaView view{nullptr};

    View() {
        view.SetPixelSize(200, 100);
        view.ZoomBox(CGeRect(0, 0, 200, 100));
    }
};

TEST_F(View, TheWholeBoxIsShownInTheMiddle) {
    view.SetPixelSize(200, 200);
    // The width needs 100 / 200 = 0.5 units per pixel and the height 50 / 200 = 0.25. The larger
    // one wins, so 100 units fit in height and the spare 50 are split: 25 below and 25 above.
    view.ZoomBox(CGeRect(0, 0, 100, 50));
    EXPECT_EQ(view.units_per_pixel, 0.5);
    EXPECT_EQ(Text(view.visible_box), "0 -25 100 75");
}

TEST_F(View, WithoutPixelsItShowsWhatWasAskedFor) {
    CDorvaView bare(nullptr);
    bare.SetViewBox(CGeRect(-10, -10, 110, 110));
    // With no pixel size there is no scale to work out. The box is taken as it is at 1 unit per
    // pixel, and ZoomBox leaves it alone.
    bare.UpdateTransform();
    EXPECT_EQ(Text(bare.visible_box), "-10 -10 110 110");
    EXPECT_EQ(bare.units_per_pixel, 1);
    bare.ZoomBox(CGeRect(0, 0, 10, 10));
    EXPECT_EQ(Text(bare.view_box), "-10 -10 110 110");
}

TEST_F(View, PixelsLoseTheirFractionTowardsZero) {
    // The results fit a half that is added before the fraction is cut: -1.4 becomes -0.9 and then
    // 0, -1.6 becomes -1.1 and then -1, 10.5 becomes 11.
    EXPECT_EQ(view.WorldToPixel(-0.5, 99.5).x, 0);
    EXPECT_EQ(view.WorldToPixel(-1.4, 99.5).x, 0);
    EXPECT_EQ(view.WorldToPixel(-1.6, 99.4).x, -1);
    EXPECT_EQ(view.WorldToPixel(10.5, 99.4).x, 11);
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Far outside the range of a pixel number. No result is compared; the calls just have to
    // return.
    for (const double far : {1e300, -1e300, nan}) view.WorldToPixel(far, far);

    // Both edges belong to the rectangle: 20 to 219 makes 200 pixels. Its top row, 30, shows the
    // top of the box, y = 100, since y grows upwards in the world and downwards in pixels.
    view.SetPixelRect(20, 30, 219, 129, false);
    EXPECT_EQ(view.pixel_width, 200);
    EXPECT_EQ(view.WorldToPixel(0, 100).y, 30);
    EXPECT_EQ(view.PixelToPoint({20, 30}), CGePoint(0, 100));
}

TEST_F(View, ZoomingKeepsThePointUnderTheCursor) {
    const CGePoint cursor(50, 25);
    // The box shrinks to 100 x 50 while the cursor keeps its share of it. It stood a quarter from
    // the left, so the left edge is 50 - 100 / 4 = 25, and the lower edge is 25 - 50 / 4 = 12.5.
    view.Zoom(2, &cursor);
    EXPECT_EQ(Text(view.view_box), "25 12.5 125 62.5");
    view.Zoom(0.5, &cursor);
    EXPECT_EQ(Text(view.view_box), "0 0 200 100");
    // Zero, negative, far too large, far too small and not a number: each is refused and leaves
    // the box as it was.
    for (const double factor : {0.0, -1.0, 2e5, 2e-7, std::numeric_limits<double>::quiet_NaN()}) {
        view.Zoom(factor, nullptr);
        EXPECT_EQ(Text(view.view_box), "0 0 200 100") << factor;
    }
    view.ZoomRect(7, 7, 7, 7);
    EXPECT_EQ(Text(view.view_box), "0 0 200 100");
}

TEST_F(View, PansByPartsOfItselfAndByPixels) {
    // A quarter of the box: 50 across and 25 up or down.
    Options->pan_horizontal_step = Options->pan_vertical_step = 0.25;
    struct Case {
        const char* name;
        void (*pan)(CDorvaView&);
        const char* shown;
    };
    // OnScroll takes the Windows scroll codes. At one unit per pixel a line is 16 and a page 64,
    // while a thumb moves by the 9 given, downwards for a vertical bar. Code 5 comes while the
    // thumb is still held and counts only if the last argument is true.
    const Case cases[] = {
        {"left", [](CDorvaView& v) { v.PanStep(0); }, "-50 0 150 100"},
        {"up", [](CDorvaView& v) { v.PanStep(1); }, "0 25 200 125"},
        {"right", [](CDorvaView& v) { v.PanStep(2); }, "50 0 250 100"},
        {"down", [](CDorvaView& v) { v.PanStep(3); }, "0 -25 200 75"},
        {"line up", [](CDorvaView& v) { v.OnScroll(true, 0, 9, false); }, "0 16 200 116"},
        {"page right", [](CDorvaView& v) { v.OnScroll(false, 3, 9, false); }, "64 0 264 100"},
        {"vertical thumb", [](CDorvaView& v) { v.OnScroll(true, 4, 9, false); }, "0 -9 200 91"},
        {"horizontal thumb on its way", [](CDorvaView& v) { v.OnScroll(false, 5, 9, true); }, "9 0 209 100"},
        {"a thumb not to be followed", [](CDorvaView& v) { v.OnScroll(false, 5, 9, false); }, "0 0 200 100"},
        {"end of scrolling", [](CDorvaView& v) { v.OnScroll(false, 8, 9, true); }, "0 0 200 100"},
    };
    for (const Case& one : cases) {
        CDorvaView copy(view);
        one.pan(copy);
        EXPECT_EQ(Text(copy.view_box), one.shown) << one.name;
    }
}

TEST_F(View, KeepsToItsLimits) {
    view.SetLimits({0, 0}, {100, 100});
    view.SetHasLimits(true);
    // Two pixels more on each side, of the size that pixels had before.
    EXPECT_EQ(Text(view.view_box), "-2 24 102 76");
    // The box is 40 wide, so a pixel is 0.2 and the margin 0.4. The right edge may reach 100.4 and
    // the box is pushed left, keeping its size: 100.4 - 40 = 60.4.
    view.ZoomBox(CGeRect(80, 80, 120, 100));
    EXPECT_EQ(Text(view.view_box), "60.4 80 100.4 100");

    // Limits without an area hold nothing.
    view.SetLimits({10, 10}, {10, 10});
    view.ZoomBox(CGeRect(0, 0, 200, 100));
    EXPECT_EQ(Text(view.visible_box), "0 0 200 100");
    view.SetLimits({}, {});
    view.ZoomLimits();
    EXPECT_EQ(Text(view.visible_box), "0 0 200 100");
}

TEST_F(View, OneMovementLeavesOneViewBehind) {
    // Each call moves the box by 1, so no two views in the history are alike. count_back depends
    // on that, as it stops when going back changes nothing.
    const auto go = [&](int32_t tag) {
        view.PushHistory(tag);
        view.Pan(1, 0);
    };
    const auto count_back = [&] {
        int steps = 0;
        for (CGeRect last; last = view.view_box, view.ZoomPrevious(), view.view_box != last;) ++steps;
        return steps;
    };
    go(0);
    for (int i = 0; i < 20; ++i) go(1);
    go(2);
    go(2);
    // One for tag 0, one for the twenty with tag 1, one for the two with tag 2: pushes that repeat
    // a tag other than 0 are merged.
    EXPECT_EQ(count_back(), 3);
    EXPECT_EQ(Text(view.view_box), "0 0 200 100");
    // Tag 0 is not merged. Of 101 views 100 are kept, so the way back ends at the second one,
    // which begins at x = 1.
    for (int i = 0; i < 101; ++i) go(0);
    EXPECT_EQ(count_back(), 100);
    EXPECT_EQ(Text(view.view_box), "1 0 201 100") << "the oldest one went";
}

TEST_F(View, CopiesHaveSettingsOfTheirOwn) {
    view.polar.SetIncrementType(0);
    CDorvaView copy(view);
    copy.polar.SetIncrementType(7);
    EXPECT_EQ(view.polar.GetAngles().size(), 4u);
    engine.RecordEvents();
    copy.SetGridOn(false);
    copy.SetOsnapOn(true);
    EXPECT_EQ(engine.TakeEvents(), "") << "hosts do not know of copies";
    const size_t angles = view.polar.GetAngles().size();
    // The view gets a handle before it takes over the aids, and the two switches that differ are
    // then reported. The polar angles come along too.
    view.handle = &view;
    view.SetAids(copy);
    EXPECT_EQ(engine.TakeEvents(), "PropChanged 1381; PropChanged 1383") << "what is switched over";
    EXPECT_GT(view.polar.GetAngles().size(), angles);
}

/* Aids for drawing. */

TEST_F(View, PolarAnglesFollowTheIncrement) {
    const size_t counts[] = {4, 8, 12, 16, 20, 25, 37, 73};
    for (int32_t type = 0; type < 8; ++type) {
        view.polar.SetIncrementType(type);
        EXPECT_EQ(view.polar.GetAngles().size(), counts[type]) << type;
    }
    // 8 is past the last type, and the 7 set by the loop stays.
    view.polar.SetIncrementType(8);
    EXPECT_EQ(view.polar.increment, 7);

    view.polar.SetAddAnglesOn(true);
    int32_t code = 0;
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(view.polar.AddAngle(0.01 + i * 0.1, &code));
    // 73 angles from the increment and 50 added ones would make 123, but the list comes out at
    // 100.
    EXPECT_EQ(view.polar.GetAngles().size(), 100u);
    EXPECT_FALSE(view.polar.AddAngle(7, &code));
    EXPECT_EQ(code, 2);
    // Frees a place, so that the next refusal, with code 1, is for an angle that is there already.
    // With 49 left the last index is 48, and 49 is refused.
    EXPECT_TRUE(view.polar.DeleteAngle(0));
    EXPECT_FALSE(view.polar.AddAngle(view.polar.GetAngle(5), &code));
    EXPECT_EQ(code, 1);
    EXPECT_FALSE(view.polar.DeleteAngle(49));
    view.polar.SetAddAnglesOn(false);
    EXPECT_EQ(view.polar.GetAngles().size(), 73u);
}

TEST_F(View, GridSettingsStayInRange) {
    view.SetBoldStepX(1);
    view.SetBoldStepX(101);
    EXPECT_EQ(view.bold_step_x, 10);
    view.SetBoldStepY(100);
    EXPECT_EQ(view.bold_step_y, 100);
    // The origin is held inside the limits. With none it stays at (0, 0); with 50 x 4 the y of 5
    // is cut to 4.
    view.SetGridOrigin({5, 5});
    EXPECT_EQ(view.grid_origin, CGePoint(0, 0)) << "there are no limits yet";
    view.SetLimits({0, 0}, {50, 4});
    view.SetGridOrigin({5, 5});
    EXPECT_EQ(view.grid_origin, CGePoint(5, 4));
}

TEST_F(View, AnOverrideOfNoneSwitchesObjectSnapOff) {
    view.SetOsnapOn(true);
    view.osnap.modes = SnapEnd | SnapIntersection;
    EXPECT_TRUE(view.osnap.IsActive() && view.osnap.HasIntersection());
    // SnapNone is an override like others and beats the modes set before. It is not the same as
    // having no override, where the modes count.
    view.osnap.override_modes = SnapNone;
    EXPECT_FALSE(view.osnap.IsActive() || view.osnap.HasIntersection());
    view.osnap.override_modes = SnapIntersection;
    EXPECT_TRUE(view.osnap.IsActive() && view.osnap.HasIntersection());
}

/* Paper. */

TEST(Paper, IsRecognisedByItsSize) {
    struct Case {
        double width, height;
        int32_t code;
        bool landscape;
        double shorter;
    };
    // 0.05 off still finds the sheet, and the exact 210 is returned instead of 209.95. 0.1 off is
    // a size of its own with code 0. A square counts as landscape.
    const Case cases[] = {{297.05, 209.95, 5, true, 210},
                          {297.1, 210, 0, true, 210},
                          {216, 279, 31, false, 216},
                          {100, 100, 0, true, 100},
                          {840, 1188, 1, false, 840}};
    for (const Case& one : cases) {
        const QmPaperSize paper = ViewFindPaperSize(one.width, one.height);
        EXPECT_EQ(paper.code, one.code) << one.width;
        EXPECT_EQ(paper.landscape, one.landscape) << one.width;
        EXPECT_EQ(paper.width, one.shorter) << one.width;
    }
}

TEST(Paper, IsMeasuredInTheUnitsOfItsLayout) {
    TestEngine engine;
    QmPageSetup page(true);
    EXPECT_EQ(Text(ViewGetPaperBox(page)), "0 0 210 297");
    EXPECT_EQ(ViewGetPageSetupText(page), u"A4,  210 x 297 (8.3 x 11.7 in.), Book");
    // Unit 1 is inches: 210 / 25.4 = 8.26772 and 297 / 25.4 = 11.6929.
    page.units = 1;
    EXPECT_EQ(Text(ViewGetPaperBox(page)), "0 0 8.26772 11.6929");
    // The paper keeps its shorter side first, and the landscape flag lays the longer one across:
    // from the origin 10 to 10 + 150.26. The text rounds to one decimal and leaves the origin out.
    page.paper = {0, true, 100, 150.26};
    page.units = 4;
    page.origin_x = 10;
    EXPECT_EQ(Text(ViewGetPaperBox(page)), "10 0 160.26 100");
    EXPECT_EQ(ViewGetPageSetupText(page), u"100.0 x 150.3 mm, Album");
    EXPECT_EQ(ViewGetPageSetupText(QmPageSetup(false)), u"");
}

}  // namespace
