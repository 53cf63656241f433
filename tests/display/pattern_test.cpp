// pattern_test.cpp: linetypes along lines: where dashes, gaps, dots and symbols fall.
#include "canvas.h"
#include "display/curves.h"
#include "display/linetype.h"
#include "display/shape.h"

#include <chrono>

// Draws lines, shapes and circles with small dash patterns and checks where the lit pixels fall,
// by comparing one row of the picture or by counting. A test makes a pattern, passes Canvas::Add a
// builder that sets the entity's linetype and puts the curve into the display list, and then
// draws. The entity holds a bare pointer to the pattern, so the pattern has to live until the
// drawing is done. Outside the test that sets its own scale, one unit covers one pixel.
struct Pattern : CDispLinetype {
    Pattern(std::vector<Element> elements) { SetElements(std::move(elements)); }
};
using Element = CDispLinetype::Element;
constexpr auto Dot = CDispLinetype::Dot, Gap = CDispLinetype::Gap, Dash = CDispLinetype::Dash,
               Shape = CDispLinetype::Shape;

/// The row of the picture through its middle.
static std::string ShowMiddle(Canvas& canvas) {
    canvas.Draw();
    // Show puts one character ahead of the rows, and a row takes one more than the width. At 30 by
    // 9 pixels the middle row starts at 31 * 4 + 1 = 125.
    return canvas.Show().substr(static_cast<size_t>((canvas.width + 1) * ((canvas.height - 1) / 2) + 1),
                                static_cast<size_t>(canvas.width));
}

TEST(DispPattern, AlongALine) {
    struct Case {
        const char* name;
        std::vector<Element> elements;
        double length;
        const char* row;
    };
    // With 6 on and 4 off, a line of 18 has dashes at 0 to 6 and 10 to 16; the gap from 16 would
    // hold the end, so it is drawn through and the last dash is 8 long. In the fifth row the dots
    // fall at 9 and 19, and the line is solid from 19 to its end at 28. A pattern of 9 is drawn
    // unbroken, while those of 10 keep their gaps.
    const Case cases[] = {
        {"dashes", {{Dash, 6}, {Gap, 4}}, 24, "######....######....####......"},
        {"the end is never in a gap", {{Dash, 6}, {Gap, 4}}, 18, "######....########............"},
        {"a whole number of patterns", {{Dash, 6}, {Gap, 4}}, 20, "######....##########.........."},
        {"dots", {{Dot, 0}, {Gap, 10}}, 25, "#.........#.........#........."},
        {"an end in a gap that comes first", {{Gap, 9}, {Dot, 0}, {Gap, 1}}, 28, ".........#.........#########.."},
        {"too short to be seen", {{Dash, 6}, {Gap, 3}}, 20, "####################.........."},
    };
    for (const Case& c : cases) {
        Canvas canvas(30, 9);
        Pattern pattern(c.elements);
        // The division is one of integers, so x is -14 and not -14.5: the line starts on a whole
        // coordinate, in the first column of the row.
        const double x = -(30 - 1) / 2;
        canvas.Add([&](TestEntity& entity) {
            entity.linetype = &pattern;
            canvas.list.AddLine(&entity, {x, 0}, {x + c.length, 0}, false);
        });
        EXPECT_EQ(ShowMiddle(canvas), c.row) << c.name;
        // Panning may draw linetypes in another way; with pan_linetypes set the row has to stay
        // the same.
        canvas.request.pan = true;
        canvas.request.settings.pan_linetypes = true;
        EXPECT_EQ(ShowMiddle(canvas), c.row) << c.name << ", panning";
    }
}

TEST(DispPattern, GoesOnAroundCorners) {
    Canvas canvas(21, 21);
    Pattern pattern({{Dash, 12}, {Gap, 3}});
    canvas.Add([&](TestEntity& entity) {
        entity.linetype = &pattern;
        CDispShape* shape = canvas.list.AddShape(&entity, 3, 1, false, false);
        // The path is 8 + 9 = 17 long. The dash of 12 covers the first side and 4 of the second,
        // the gap takes 3, and 2 are left for the next dash. Going down from the corner at pixel
        // (10, 10), row 13 is therefore the last one lit before the gap.
        shape->SetPoint(0, {-8, 0});
        shape->SetPoint(1, {0, 0});
        shape->SetPoint(2, {0, -9});
        shape->SetPoint(3, {10, 10});
    });
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 12 + 2) << canvas.Show();
    EXPECT_EQ(canvas.At(10, 13), 0xFFFFFFu);
    EXPECT_EQ(canvas.At(10, 14), 0u);
}

TEST(DispPattern, WidthAndSymbols) {
    Canvas canvas(41, 21);
    Pattern pattern({{Dash, 10}, {Gap, 5}, {Shape, 0, {{0, -3}, {0, 3}}}, {Gap, 5}, {Shape, 0, {{1, 1}}}});
    TestEntity& entity = canvas.Add([&](TestEntity& e) {
        e.linetype = &pattern;
        // The line is 19 long and the pattern 20, so the second symbol, due at 20, is not reached.
        // The dash gives 10 pixels, the upright symbol at 15 gives 6, and the filled gap from 15
        // to 19 gives 4, one of which the symbol has already lit.
        canvas.list.AddLine(&e, {-20, 0}, {-20 + 19, 0}, false);
    });
    canvas.Draw();
    // The rest of the last gap is filled.
    EXPECT_EQ(canvas.Count(0xFFFFFF), 10 + 6 + 4 - 1) << canvas.Show();
    // The group is filled anew for the same entity, which keeps its linetype. The band is as long
    // as the first dash, so no gap shows: 10 * 4 = 40 pixels.
    canvas.list.ReuseGroup(&entity);
    CDispShape* band = canvas.list.AddShape(&entity, 2, 1, false, false);
    band->SetPoint(0, {-20, 0});
    band->SetPoint(1, {-10, 0});
    band->width = 4;
    canvas.list.EndGroup();
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 40) << canvas.Show();
}

TEST(DispPattern, NeverTakesForEver) {
    Canvas canvas(200, 200);
    // Nothing but dots has no length to walk.
    Pattern dots({{Dot, 0}, {Dot, 0}}), dashes({{Dash, 0.0005}, {Gap, 0.0005}});
    canvas.Add([&](TestEntity& entity) {
        entity.linetype = &dots;
        canvas.list.AddLine(&entity, {-50, 0}, {50, 0}, false);
    });
    canvas.request.pan = true;
    canvas.request.settings.pan_linetypes = true;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 100);

    // Ten thousand million dashes, of which the picture shows eight.
    canvas.list.Clear();
    // The picture is now 200 * 0.00004 = 0.008 units wide. One dash and gap take 0.001 units, or
    // 25 pixels, which makes eight of them.
    canvas.request.units_per_pixel = 0.00004;
    canvas.request.center = {0, 0};
    for (const double far : {1e7, 1e18})
        canvas.Add([&](TestEntity& entity) {
            entity.linetype = &dashes;
            canvas.list.AddLine(&entity, {-far, 0.0005}, {far, 0.0005}, false);
        });
    // So long that nobody can tell where it meets the picture.
    canvas.Add([&](TestEntity& entity) {
        entity.linetype = &dashes;
        canvas.list.AddLine(&entity, {-0.001, 1e34}, {-0.001, -1e15}, false);
    });
    const auto start = std::chrono::steady_clock::now();
    canvas.Draw();
    // Dash by dash it would take years.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
    EXPECT_NEAR(canvas.Count(0xFFFFFF), 200, 40);
}

TEST(DispPattern, AlmostUpright) {
    // At map coordinates: one end is a few of the smallest steps to the side.
    for (const int steps : {1, 12, 40}) {
        Canvas canvas(101, 101);
        Pattern pattern({{Dash, 5}, {Gap, 5}});
        canvas.request.center = {5e6, 5e6};
        canvas.Add([&](TestEntity& entity) {
            entity.linetype = &pattern;
            // Between 2^22 and 2^23 neighbouring doubles lie 2^-30 apart, so the upper end is 1,
            // 12 or 40 representable steps to the right. The length of 100 holds ten patterns with
            // 50 pixels of dashes, and the last gap is filled, which gives 55.
            canvas.list.AddLine(&entity, {5e6, 5e6 - 50}, {5e6 + steps * 0x1p-30, 5e6 + 50}, false);
        });
        canvas.Draw();
        EXPECT_NEAR(canvas.Count(0xFFFFFF), 55, 2) << steps;
    }
}

TEST(DispPattern, Circles) {
    Canvas canvas(201, 201);
    // Dash and gap are equally long, so about half of the circle is lit. Its length of about 565
    // holds nine patterns of 60 and 25 of one more dash, hence the tolerance.
    Pattern pattern({{Dash, 30}, {Gap, 30}});
    canvas.Add([&](TestEntity& entity) {
        entity.linetype = &pattern;
        canvas.list.AddCircle(&entity, {0, 0}, 90, false, false);
    });
    canvas.Draw();
    const int patterned = canvas.Count(0xFFFFFF);
    // The whole circle is counted in the drag pass, where it is drawn with the white pen set here
    // because it is selected.
    canvas.request.pass = DispPass::Drag;
    canvas.request.settings.drag = {PS_SOLID, 1, 0xFFFFFF};
    TestEntity& whole = canvas.Add([&](TestEntity& entity) {
        canvas.list.AddCircle(&entity, {0, 0}, 90, false, false);
    });
    whole.selected = true;
    canvas.Draw();
    EXPECT_NEAR(patterned, canvas.Count(0xFFFFFF) / 2, 30);
}
