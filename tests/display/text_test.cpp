// text_test.cpp: texts in the system's fonts, and letters as outlines.
#include "display/text.h"
#include "canvas.h"
#include "geometry/vertices.h"

/// The box around all pixels that are not black; right and bottom lie outside.
static RECT FindInk(const Canvas& canvas) {
    // The box starts inside out, so the first lit pixel sets all four sides. A black picture
    // leaves it that way, with left greater than right.
    RECT box{canvas.width, canvas.height, 0, 0};
    for (int y = 0; y < canvas.height; ++y)
        for (int x = 0; x < canvas.width; ++x) {
            // Any colour but black counts, so the faint edge pixels of smoothed letters belong to
            // the ink as well.
            if (!canvas.At(x, y)) continue;
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                   std::max(box.bottom, y + 1)};
        }
    return box;
}

TEST(DispText, StylesAreShared) {
    CDispList list;
    const auto get = [&](const char16_t* face, double height, double factor = 0, bool bold = false) {
        return list.GetTStyle(face, bold, false, false, false, height, factor, 0);
    };
    // Equal styles are the same object, so pointers can be compared. A width factor of 0, 1 or
    // below 0 gives one and the same style, while the case of the font name and the sign of the
    // height make a difference.
    const CDispTStyle* style = get(u"Arial", 10);
    EXPECT_EQ(get(u"Arial", 10, 1), style);
    EXPECT_EQ(get(u"Arial", 10, -3), style);
    EXPECT_NE(get(u"arial", 10), style);
    EXPECT_NE(get(u"Arial", -10), style);
    EXPECT_NE(get(u"Arial", 10, 2), style);
    EXPECT_NE(get(u"Arial", 10, 0, true), style);
}

TEST(DispText, CapitalLettersHaveTheHeight) {
    struct Case {
        const char* name;
        double height, angle;
        // In these cases 0 starts the text at the point, 2 ends it there, 3 puts its middle at the
        // height of the point and 6 hangs it below. With 40 pixels of height the top is then at
        // 100 - 40 = 60, at 80 or at 100.
        int alignment;
        CGePoint offset;
        int left, right, top;
    };
    // The picture is 201 pixels wide and high with the point in its middle.
    const Case cases[] = {
        {"on the line", 40, 0, 0, {}, 103, 153, 60},        {"below the point", 40, 0, 6, {}, 103, 153, 100},
        {"through the middle", 40, 0, 3, {}, 103, 153, 80}, {"to the left", 40, 0, 2, {}, 47, 97, 60},
        {"in pixels", -40, 0, 0, {}, 103, 153, 60},         {"in pixels, moved", -40, 0, 0, {20, 30}, 123, 173, 30},
    };
    for (const Case& c : cases) {
        // Both scales must give the same pixels: a height in units is multiplied by the scale, so
        // 40 becomes 20 units at 0.5, while a negative height already means pixels and is left
        // alone.
        for (const double units : {1.0, 0.5}) {
            Canvas canvas(201, 201);
            canvas.request.units_per_pixel = units;
            canvas.request.center = {0, 0};
            canvas.Add([&](TestEntity& entity) {
                const CDispTStyle* style = canvas.list.GetTStyle(
                    u"DejaVu Sans", false, false, false, false, c.height < 0 ? c.height : c.height * units, 0, c.angle);
                // The offset is in pixels with y pointing up: {20, 30} moves the left side from
                // 103 to 123 and the top from 60 to 30.
                canvas.list.AddText(&entity, u"HI", {0, 0}, c.alignment, style,
                                    {static_cast<LONG>(c.offset.x), static_cast<LONG>(c.offset.y)});
            });
            canvas.Draw();
            const RECT ink = FindInk(canvas);
            EXPECT_NEAR(ink.top, c.top, 1) << c.name;
            EXPECT_NEAR(ink.bottom - ink.top, 40, 1) << c.name;
            EXPECT_NEAR(ink.left, c.left, 5) << c.name;
            EXPECT_NEAR(ink.right, c.right, 5) << c.name;
        }
    }
}

TEST(DispText, BoxFitsTheText) {
    // A factor of 0 stands for the natural width; the others halve and double it. The extents have
    // to follow the width but keep the height of 50.
    for (const double factor : {0.0, 0.5, 2.0}) {
        Canvas canvas(801, 201);
        TestEntity& entity = canvas.Add([&](TestEntity& e) {
            const CDispTStyle* style = canvas.list.GetTStyle(u"DejaVu Sans", false, false, false, false, 50, factor, 0);
            canvas.list.AddText(&e, u"HIMMEL", {-300, 0}, 0, style);
        });
        canvas.Draw();
        const RECT ink = FindInk(canvas);
        CGeRect box;
        canvas.list.GetEntityExtents(&entity, box);
        EXPECT_NEAR(box.GetWidth(), ink.right - ink.left, 20) << factor;
        EXPECT_DOUBLE_EQ(box.GetHeight(), 50);
        // Highlighted texts show their box, dragged ones nothing else.
        entity.selected = true;
        canvas.request.settings.highlight = canvas.request.settings.drag = {PS_SOLID, 1, Blue};
        canvas.Draw();
        // The sides of the box are 2 * (width + 50) pixels. There may be more blue than that in a
        // highlighted text, so this is a lower bound; in the drag pass the count must match.
        EXPECT_GE(canvas.Count(0x0000FF), 2 * (box.GetWidth() + 50) - 4) << factor;
        EXPECT_EQ(canvas.Count(0xFFFFFF), 0);
        canvas.request.pass = DispPass::Drag;
        canvas.Draw();
        EXPECT_NEAR(canvas.Count(0x0000FF), 2 * (box.GetWidth() + 50), 4) << factor;
    }
}

TEST(DispText, TurnedAboutItsPoint) {
    Canvas canvas(201, 201);
    TestEntity& entity = canvas.Add([&](TestEntity& e) {
        // Turned by 90 degrees, the text runs upwards from the point. Alignment 3 puts its middle
        // on the point, so the height of 20 spreads from -10 to 10 in x, which is pixel 90 to 110.
        canvas.list.AddText(&e, u"HHH", {0, 0}, 3,
                            canvas.list.GetTStyle(u"DejaVu Sans", false, false, false, false, 20, 0, 90));
    });
    canvas.Draw();
    const RECT ink = FindInk(canvas);
    EXPECT_NEAR(ink.left, 90, 2);
    EXPECT_NEAR(ink.right, 110, 2);
    EXPECT_NEAR(ink.bottom, 100, 4);
    CGeRect box;
    canvas.list.GetEntityExtents(&entity, box);
    EXPECT_NEAR(box.xmin, -10, 1e-6);
    EXPECT_NEAR(box.ymin, 0, 1e-6);
    EXPECT_EQ(canvas.list.PickEntity({-1, 20, 1, 22}, false, false), &entity);
    EXPECT_EQ(canvas.list.PickEntity({-1, -20, 1, -22}, false, false), nullptr);
}

TEST(DispText, InPixelsIsFoundWhereItIsSeen) {
    Canvas canvas(201, 201);
    TestEntity& entity = canvas.Add([&](TestEntity& e) {
        canvas.list.AddText(&e, u"", {0, 0}, 0,
                            canvas.list.GetTStyle(u"DejaVu Sans", false, false, false, false, -40, 0, 0));
        // No style is given here, yet the picks below find a text 40 pixels high, which is the
        // height in the style that came with the empty text.
        canvas.list.AddText(&e, u"HHHH", {0, 0}, 0, nullptr);
    });
    const auto pick = [&](double x, double y) {
        return canvas.list.PickEntity({x - 1, y - 1, x + 1, y + 1}, false, false) == &entity;
    };
    canvas.Draw();
    EXPECT_TRUE(pick(50, 20));
    EXPECT_FALSE(pick(50, 60));
    // The picks are in units but the text keeps its size in pixels. At 0.1 units per pixel, x = 50
    // is 500 pixels away and past the text, while (5, 2) is the spot 50 pixels right and 20 up
    // that was hit before. The new scale reaches the list with the drawing, so Draw has to come
    // before the picks.
    canvas.request.units_per_pixel = 0.1;
    canvas.Draw();
    EXPECT_FALSE(pick(50, 20));
    EXPECT_TRUE(pick(5, 2));
}

TEST(DispText, InPixelsHasAnySizeAndPlace) {
    // The offsets go to both ends of LONG; -most - 1 reaches the lowest value without overflowing
    // on the way.
    constexpr LONG most = std::numeric_limits<LONG>::max();
    const struct {
        const char* name;
        double height, angle;
        int alignment;
        POINT offset;
    } cases[] = {
        {"high", -1e17, 0, 0, {}},
        {"high and turned", -1e17, 30, 8, {}},
        {"without end", -1.7e308, 30, 8, {}},
        {"far to the right", -4, 0, 0, {most, most}},
        {"far to the left", -4, 0, 0, {-most - 1, -most - 1}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Canvas canvas(40, 40);
        canvas.Add([&](TestEntity& entity) {
            const CDispTStyle* style =
                canvas.list.GetTStyle(u"DejaVu Sans", false, false, false, false, c.height, 0, c.angle);
            canvas.list.AddText(&entity, u"x", {0, 0}, c.alignment, style, c.offset);
        });
        for (const DispPass pass : {DispPass::Normal, DispPass::Drag}) {
            canvas.request.pass = pass;
            // No particular picture is expected: drawing has to succeed and the pick below has to
            // return, whatever the size. 1.7e308 is close to the largest double, so any further
            // scaling up can become infinite.
            EXPECT_TRUE(canvas.Draw());
        }
        canvas.list.PickEntity({-1, -1, 1, 1}, false, false);
    }
}

TEST(DispText, LettersAsOutlines) {
    Canvas canvas(41, 41);
    const auto add = [&](bool filled) {
        canvas.list.Clear();
        return &canvas.Add([&](TestEntity& entity) {
            // Two rings, 20 and 10 units wide, that do not repeat their first point. The cell
            // around them is 24 wide.
            const CGePoint points[] = {{-10, -10}, {10, -10}, {10, 10}, {-10, 10}, {-5, -5}, {5, -5}, {5, 5}, {-5, 5}};
            const CGePoint cell[] = {{-12, -12}, {12, -12}, {12, 12}, {-12, 12}};
            const uint32_t sizes[] = {4, 4};
            canvas.list.AddChar(&entity, 8, 2, 20, filled)->SetPoints(points, sizes, &cell);
        });
    };
    const auto count = [&] {
        canvas.Draw();
        return canvas.Count(0xFFFFFF);
    };
    TestEntity* outlines = add(true);
    EXPECT_EQ(count(), 400 - 100) << "filled, with a hole";
    // The box is on the left side, between the last point and the first, which a filled letter
    // closes without being told.
    EXPECT_EQ(canvas.list.PickEntity({-11, -1, -9, 1}, false, false), outlines) << "where the outline closes itself";
    // The letter has the size 20, which is below the limit of 21, so it is no longer filled. What
    // remains is the two outlines, 4 * 20 and 4 * 10 pixels.
    canvas.request.settings.glyph_fill_size = 21;
    EXPECT_EQ(count(), 80 + 40) << "outlines";
    // Both limits now apply, and the box wins over the outlines: 4 * 24 = 96 pixels.
    canvas.request.settings.glyph_box_size = 21;
    EXPECT_EQ(count(), 96) << "the cell";
    // The limits are cleared so that what follows depends on panning and its own settings.
    canvas.request.settings.glyph_box_size = canvas.request.settings.glyph_fill_size = 0;
    canvas.request.pan = true;
    EXPECT_EQ(count(), 80 + 40) << "panning";
    canvas.request.settings.pan_glyph_fills = true;
    EXPECT_EQ(count(), 400 - 100) << "panning with letters filled";
    canvas.request.settings.pan_glyph_boxes = 21;
    EXPECT_EQ(count(), 96) << "panning with small letters as boxes";
    // The panning settings stay as they are but have no effect without pan.
    canvas.request.pan = false;
    // Without filling, three sides of each ring are drawn. The left side is missing, so the pick
    // that succeeded there above must now fail.
    TestEntity* strokes = add(false);
    EXPECT_EQ(count(), 60 + 30) << "strokes, which are not closed";
    EXPECT_EQ(canvas.list.PickEntity({9, -1, 11, 1}, false, false), strokes);
    EXPECT_EQ(canvas.list.PickEntity({-11, -1, -9, 1}, false, false), nullptr);
    EXPECT_EQ(canvas.list.PickEntity({-1, -1, 1, 1}, false, false), nullptr);
}

TEST(DispText, SmallLettersKeepTheirDots) {
    Canvas canvas(41, 41);
    canvas.Add([&](TestEntity& entity) {
        // The first stroke gives 10 pixels. The next two are at most 0.2 long and must still leave
        // one pixel each, while the last part, a single point, draws nothing.
        const CGePoint points[] = {{-5, 0}, {5, 0}, {-3.1, 8}, {-2.9, 8.1}, {3, 8}, {3, 8.1}, {0, 15}};
        const uint32_t sizes[] = {2, 2, 2, 1};
        canvas.list.AddChar(&entity, 7, 4, 20, false)->SetPoints(points, sizes, nullptr);
    });
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 10 + 2);
}
