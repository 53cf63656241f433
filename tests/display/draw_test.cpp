// draw_test.cpp: which pixels the objects of a drawing set, and which entities are drawn at all.
#include "canvas.h"
#include "display/curves.h"
#include "display/markers.h"
#include "display/point.h"
#include "display/shape.h"

// Adds one part made of all the points, so the count serves as the array of part sizes as well. It
// must be called while a group of the entity is open, as inside Canvas::Add. The shape is returned
// so that a test can set its width before drawing.
static CDispShape* AddShape(Canvas& canvas, TestEntity& entity, std::vector<CGePoint> points, bool filled,
                            bool outline = false) {
    const auto count = static_cast<uint32_t>(points.size());
    CDispShape* shape = canvas.list.AddShape(&entity, count, 1, filled, outline);
    shape->SetPoints(points.data(), &count);
    return shape;
}

TEST(DispDraw, LineWithoutItsLastPixel) {
    Canvas canvas(100, 100);
    canvas.request.center = {50, 50};
    canvas.AddLine(10, 10, 60, 10);
    EXPECT_TRUE(canvas.Draw());
    for (int x = 10; x <= 58; ++x) EXPECT_EQ(canvas.At(x, 89), 0xFFFFFFu) << x;
    // 49 is just the run from 10 to 58 checked above, so no pixel is set anywhere else.
    EXPECT_EQ(canvas.Count(0xFFFFFF), 49);
}

TEST(DispDraw, LinesStayWhereTheyAreWhenTheirEndsAreCutOff) {
    Canvas whole(41, 41), cut(41, 41);
    // The right and lower edges do not belong to a clip rectangle, so the pixels 1 to 39 remain
    // and the outermost ring of the 41 by 41 canvas is cut off. Only the pixels inside that ring
    // are compared.
    IntersectClipRect(cut.request.dc, 1, 1, 40, 40);
    const auto compare = [&](const CGePoint& from, const CGePoint& to) {
        for (Canvas* canvas : {&whole, &cut}) {
            canvas->list.Clear();
            canvas->AddLine(from.x, from.y, to.x, to.y);
            canvas->Draw();
        }
        // Each end is 20 pixels away along the longer axis, and the last pixel is not drawn.
        EXPECT_EQ(whole.Count(0xFFFFFF), 20);
        int different = 0;
        for (int y = 1; y < 40; ++y)
            for (int x = 1; x < 40; ++x) different += whole.At(x, y) != cut.At(x, y);
        EXPECT_EQ(different, 0) << from.x << ", " << from.y << " to " << to.x << ", " << to.y;
    };
    // The ends run along all four sides of the square, so each slope occurs. Each line is drawn in
    // both directions, because the rounding between two pixels may depend on where a line starts.
    for (int i = -20; i <= 20; ++i)
        for (const CGePoint end : {CGePoint(i, 20), CGePoint(i, -20), CGePoint(20, i), CGePoint(-20, i)}) {
            compare({0, 0}, end);
            compare(end, {0, 0});
        }
}

TEST(DispDraw, PointMarks) {
    struct Case {
        int32_t mode;
        double size;
        const char* picture;
    };
    // Sizes are counted differently: a plus reaches its full size to each side, so size 2 gives
    // two pixels, while the others reach half of it, with 1.5 rounded up to 2 for the cross of
    // size 3. The tick goes up by 2 from the middle but lacks its last pixel. PointNothing is
    // added to a square or diamond to keep the dot out of its middle.
    const Case cases[] = {
        {PointDot, 5,
         "\n......."
         "\n......."
         "\n......."
         "\n...#..."
         "\n......."
         "\n......."
         "\n......."},
        {PointNothing, 5,
         "\n......."
         "\n......."
         "\n......."
         "\n......."
         "\n......."
         "\n......."
         "\n......."},
        {PointPlus, 2,
         "\n......."
         "\n...#..."
         "\n...#..."
         "\n.#####."
         "\n...#..."
         "\n...#..."
         "\n......."},
        {PointCross, 3,
         "\n......."
         "\n.#...#."
         "\n..#.#.."
         "\n...#..."
         "\n..#.#.."
         "\n.#...#."
         "\n......."},
        {PointTick, 4,
         "\n......."
         "\n......."
         "\n...#..."
         "\n...#..."
         "\n......."
         "\n......."
         "\n......."},
        {PointSquare + PointNothing, 4,
         "\n......."
         "\n.#####."
         "\n.#...#."
         "\n.#...#."
         "\n.#...#."
         "\n.#####."
         "\n......."},
        {PointDiamond + PointNothing, 4,
         "\n......."
         "\n...#..."
         "\n..#.#.."
         "\n.#...#."
         "\n..#.#.."
         "\n...#..."
         "\n......."},
        {PointFilled + PointSquare + PointNothing, 4,
         "\n......."
         "\n.bbbbb."
         "\n.b###b."
         "\n.b###b."
         "\n.b###b."
         "\n.bbbbb."
         "\n......."},
    };
    for (const Case& c : cases) {
        Canvas canvas(7, 7);
        canvas.Add([&](TestEntity& entity) {
            // Only the filled mark has a border in its own colour; the marks made of lines stay
            // white although a border colour is set.
            entity.border = Blue;
            canvas.list.AddPoint(&entity, {0, 0}, c.mode, c.size);
        });
        canvas.Draw();
        EXPECT_EQ(canvas.Show(), c.picture) << "mode " << c.mode;
    }
}

TEST(DispDraw, ThickFrame) {
    Canvas canvas(10, 9);
    // The function gets no colour, so the frame takes the pen that is selected in the device
    // context. A stock pen need not be deleted.
    SelectObject(canvas.request.dc, GetStockObject(WHITE_PEN));
    DispDrawThickRectOutline({2, 2, 7, 6}, canvas.request.dc);
    EXPECT_EQ(canvas.Show(),
              "\n.........."
              "\n..#####..."
              "\n..#####..."
              "\n.########."
              "\n.###..###."
              "\n.########."
              "\n.########."
              "\n..#####..."
              "\n..........");
}

TEST(DispDraw, WhatReachesIntoThePictureIsInSight) {
    struct Case {
        const char* name;
        std::function<void(Canvas&, TestEntity&)> add;
    };
    // The canvas shows about 10 units to each side, so everything placed at x = 15 has its middle
    // outside. An entity is left out by its extents, which therefore have to include the size of a
    // mark and half the width of a line: 15 - 20 / 2 = 5 is in sight.
    const Case cases[] = {
        {"a mark with its own size",
         [](Canvas& canvas, TestEntity& e) {
             canvas.list.AddPoint(&e, {15, 0}, PointPlus, 20);
         }},
        {"one with that of the drawing",
         [](Canvas& canvas, TestEntity& e) {
             // Mode -1 takes the mode and size from the settings of the request, which the loop
             // below sets to a plus of 20.
             canvas.list.AddPoint(&e, {15, 0}, -1, 0);
         }},
        {"a wide line",
         [](Canvas& canvas, TestEntity& e) {
             AddShape(canvas, e, {{15, -50}, {15, 50}}, false)->width = 20;
         }},
    };
    for (const Case& c : cases) {
        Canvas canvas(21, 21);
        canvas.request.settings.point_mode = PointPlus;
        canvas.request.settings.point_size = 20;
        canvas.Add([&](TestEntity& entity) { c.add(canvas, entity); });
        canvas.Draw();
        EXPECT_TRUE(canvas.At(18, 10)) << c.name;
    }
}

TEST(DispDraw, AWideLineThatCrossesItselfHasNoHole) {
    Canvas canvas(41, 41);
    canvas.Add([&](TestEntity& entity) {
        // The last stretch crosses the first at the origin, pixel (20, 20), where the outline of
        // the wide line covers itself twice. Filling by counting the crossed edges would leave
        // that place empty. Pixel (27, 12) is the point (7, 8), further than half the width of 6
        // from each stretch.
        AddShape(canvas, entity, {{-15, 0}, {15, 0}, {15, 15}, {0, 15}, {0, -15}}, false)->width = 6;
    });
    canvas.Draw();
    EXPECT_TRUE(canvas.At(20, 20)) << canvas.Show();
    EXPECT_FALSE(canvas.At(27, 12)) << "inside the loop";
}

TEST(DispDraw, AWideLineMayTurnBack) {
    // Where a line turns straight back, the two edges beside it are parallel and have no corner
    // where they meet. The first line turns at its right end, the second at its left.
    const std::vector<CGePoint> lines[] = {{{-15, 0}, {15, 0}, {-15, 0}}, {{0, 0}, {-15, 0}, {15, 0}, {15, 15}}};
    for (const auto& line : lines) {
        Canvas canvas(41, 41);
        canvas.Add([&](TestEntity& entity) { AddShape(canvas, entity, line, false)->width = 6; });
        canvas.Draw();
        for (const int x : {7, 14, 20, 26, 33})
            for (const int y : {18, 22}) EXPECT_TRUE(canvas.At(x, y)) << x << ',' << y << canvas.Show();
    }
}

TEST(DispDraw, PointFollowsTheDrawing) {
    Canvas canvas(100, 100);
    canvas.request.center = {50, 50};
    // With mode -1 the size of 1 given here does not count; the mark follows the settings.
    canvas.Add([&](TestEntity& entity) { canvas.list.AddPoint(&entity, {30, 30}, -1, 1); });
    canvas.Draw();
    // Three percent of the height, drawn as a cross: two pixels to each corner.
    EXPECT_EQ(canvas.Count(0xFFFFFF), 9);
    // The bitwise and is white only if all five pixels are: the four corners of the cross and its
    // middle.
    EXPECT_EQ(canvas.At(28, 67) & canvas.At(32, 71) & canvas.At(28, 71) & canvas.At(32, 67) & canvas.At(30, 69),
              0xFFFFFFu);
    // Only the setting changes and the list stays as it was, so the mode has to be looked up at
    // each drawing.
    canvas.request.settings.point_mode = PointDot;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 1);
}

TEST(DispDraw, AreasWithHolesAndBorders) {
    Canvas canvas(9, 9);
    canvas.Add([&](TestEntity& entity) {
        entity.color = Red;
        // Both squares run in the same direction and neither repeats its first point. The hole
        // comes from the inner square being a second part, not from the way it turns.
        const CGePoint points[] = {{-4, 4}, {4, 4}, {4, -4}, {-4, -4}, {-2, 2}, {2, 2}, {2, -2}, {-2, -2}};
        const uint32_t parts[] = {4, 4};
        canvas.list.AddShape(&entity, 8, 2, true, false)->SetPoints(points, parts);
    });
    canvas.Draw();
    // An area from -4 to 4 is 8 pixels wide, since its right and lower edges are left out.
    EXPECT_EQ(canvas.Show(),
              "\nrrrrrrrr."
              "\nrrrrrrrr."
              "\nrr....rr."
              "\nrr....rr."
              "\nrr....rr."
              "\nrr....rr."
              "\nrrrrrrrr."
              "\nrrrrrrrr."
              "\n.........");

    canvas.list.Clear();
    canvas.Add([&](TestEntity& entity) {
        entity.color = Red;
        entity.border = Blue;
        // The first point is repeated, because the border is a line that has to come back to its
        // start. The border covers the right and lower edge as well, so -3 to 3 takes 7 pixels.
        AddShape(canvas, entity, {{-3, 3}, {3, 3}, {3, -3}, {-3, -3}, {-3, 3}}, true, true);
    });
    canvas.Draw();
    EXPECT_EQ(canvas.Show(),
              "\n........."
              "\n.bbbbbbb."
              "\n.brrrrrb."
              "\n.brrrrrb."
              "\n.brrrrrb."
              "\n.brrrrrb."
              "\n.brrrrrb."
              "\n.bbbbbbb."
              "\n.........");
}

TEST(DispDraw, DiscIsOneColorWithoutABorder) {
    Canvas canvas(40, 40);
    canvas.AddLine(-19, 19, -10, 19).color = Green;
    canvas.Add([&](TestEntity& entity) {
        entity.color = Red;
        canvas.list.AddCircle(&entity, {0, 0}, 8, true, false);
    });
    canvas.Draw();
    // A disc of radius 8 has an area of about 201 pixels; 180 leaves room for its ragged edge.
    EXPECT_GT(canvas.Count(0xFF0000), 180);
    // The pen of the line before must not be seen.
    EXPECT_EQ(canvas.Count(0xFF0000) + canvas.Count(0xFFFFFF) + canvas.Count(0), 1600);
    // These are the pixels of the line, from -19 to -10 without the last. Its entity gets another
    // colour only after the line was added, and the sum above leaves no room for a fourth colour.
    EXPECT_EQ(canvas.Count(0xFFFFFF), 9);
}

TEST(DispDraw, CirclesHaveNoCorners) {
    // How far the pixels lie from the middle, on the average. Wherever that is, or their rounding would count too.
    const auto measure = [](const std::function<void(Canvas&, TestEntity&, const CGePoint&)>& add) {
        double sum = 0;
        int count = 0;
        for (int i = 0; i < 10; ++i) {
            Canvas canvas(421, 421);
            // Even the largest circle stays inside: 206 and a shift of up to 2.7 is less than the
            // 210 pixels from the middle to the edge.
            const CGePoint middle(i * 0.1, i * 0.3);
            canvas.Add([&](TestEntity& entity) { add(canvas, entity, middle); });
            canvas.Draw();
            for (int y = 0; y < canvas.height; ++y)
                for (int x = 0; x < canvas.width; ++x)
                    if (canvas.At(x, y)) sum += GeDistance({x - 210.0, 210.0 - y}, middle), ++count;
        }
        // If nothing was drawn this is 0 / 0, a NaN, and the comparisons below fail as they
        // should.
        return sum / count;
    };
    for (const double radius : {5.0, 7.9, 13.0, 39.5, 51.0, 149.0, 206.0}) {
        const double exact = measure([&](Canvas& canvas, TestEntity& entity, const CGePoint& middle) {
            std::vector<CGePoint> points;
            CGeCircle(middle, radius).GetPoints(1000, points);
            // GetPoints does not close the circle, so the first point is added again at the end.
            // With 1000 corners it serves as the measure for the two others.
            points.push_back(points.front());
            AddShape(canvas, entity, points, false);
        });
        const double circle = measure([&](Canvas& canvas, TestEntity& entity, const CGePoint& middle) {
            canvas.list.AddCircle(&entity, middle, radius, false, false);
        });
        const double arc = measure([&](Canvas& canvas, TestEntity& entity, const CGePoint& middle) {
            CGeArc whole;
            whole.center = middle;
            whole.radius = radius;
            whole.sweep = TwoPi;
            canvas.list.AddArc(&entity, whole, false, false);
        });
        // Chords that are a quarter of a pixel off in the middle are two thirds of that on the average.
        EXPECT_NEAR(circle, exact, 0.2) << radius;
        EXPECT_NEAR(arc, exact, 0.2) << radius;
    }
}

TEST(DispDraw, LargeCurvesPassThroughTheirPoints) {
    // Between two of the points that a whole circle has at any size.
    const CGePoint direction = GeDirFromAngle(0.795);
    for (const double radius : {1e4, 1e6, 1e9, 1e12}) {
        CGeArc arc;
        // The centre lies one radius back from the origin, so the curve passes through the middle
        // of the canvas. A polygon of 1000 corners would miss the middle of its chords by about
        // five millionths of the radius: 5 pixels at 1e6 and some 5000 at 1e9.
        arc.center = direction * -radius;
        arc.radius = radius;
        arc.sweep = 2;
        for (const bool whole : {true, false}) {
            Canvas canvas(101, 101);
            canvas.Add([&](TestEntity& entity) {
                if (whole)
                    canvas.list.AddCircle(&entity, arc.center, radius, false, false);
                else
                    canvas.list.AddArc(&entity, arc, false, false);
            });
            canvas.Draw();
            // The curve runs through the corner of these pixels or close to it, and rounding
            // decides which is set, so any one of the four will do.
            EXPECT_TRUE(canvas.At(49, 49) | canvas.At(50, 49) | canvas.At(49, 50) | canvas.At(50, 50)) << radius;
        }
    }
}

TEST(DispDraw, PolylineIsThinnedOut) {
    Canvas canvas(100, 20);
    canvas.Add([&](TestEntity& entity) {
        std::vector<CGePoint> zigzag;
        // The points swing by less than a third of a pixel, so the line has to look straight: 80
        // pixels without the last one.
        for (int i = 0; i <= 80; ++i) zigzag.emplace_back(-40 + i, i % 2 ? 0.3 : 0);
        AddShape(canvas, entity, zigzag, false);
    });
    // This corner must survive the thinning. With it the line has 4 + 10 pixels; cut short it
    // would have only 10.
    canvas.Add([&](TestEntity& entity) { AddShape(canvas, entity, {{-40, 2}, {-40, 6}, {-30, 6}}, false); });
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 80 + 14);
}

TEST(DispDraw, WidthNeedsPixelsToShow) {
    Canvas canvas(21, 21);
    canvas.Add([&](TestEntity& entity) { AddShape(canvas, entity, {{-8, 0}, {8, 0}}, false)->width = 6; });
    canvas.Draw();
    // The line is 16 long and 6 wide, and its ends are flat: the width adds nothing to the length.
    EXPECT_EQ(canvas.Count(0xFFFFFF), 16 * 6);
    // Now 6 units are only 1.5 pixels, too few for a width, and a thin line remains.
    canvas.request.units_per_pixel = 4;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 3);
}

TEST(DispDraw, TinyThingsAreOnePixel) {
    Canvas canvas(20, 20);
    canvas.request.units_per_pixel = 10;
    // At 10 units to a pixel this is 1.5 pixels each way, small enough to be replaced by a single
    // pixel. With the setting turned off below, such a thing is not drawn at all.
    canvas.AddLine(0, 0, 15, 15);
    canvas.Draw();
    EXPECT_EQ(canvas.At(9, 9), 0xFFFFFFu);
    EXPECT_EQ(canvas.Count(0xFFFFFF), 1);
    canvas.request.settings.tiny_as_pixel = false;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 0);

    // An area without a border is seen in its own colour.
    canvas.request.settings.tiny_as_pixel = true;
    canvas.list.Clear();
    canvas.Add([&](TestEntity& entity) {
        entity.color = Red;
        AddShape(canvas, entity, {{0, 0}, {15, 0}, {15, 15}}, true);
    });
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFF0000), 1);
}

TEST(DispDraw, FarEndsKeepTheDirection) {
    Canvas canvas(50, 50);
    // GDI takes coordinates of 32 bits, which end at about 2.1e9, so 1e15 cannot be passed on as
    // it is. The line has to be cut to the neighbourhood of the picture along its own direction.
    for (const double far : {1e6, 1e9, 1e15}) {
        canvas.list.Clear();
        canvas.AddLine(-far, -far, far, far);
        canvas.AddLine(0, 0, far, 0);
        canvas.Draw();
        for (int i = 0; i < 49; ++i) EXPECT_EQ(canvas.At(i, 48 - i), 0xFFFFFFu) << far << " " << i;
        EXPECT_EQ(canvas.At(49, 24), 0xFFFFFFu);
        // The level line begins in the middle, so nothing may appear to the left of it.
        EXPECT_EQ(canvas.At(10, 24), 0u);

        canvas.list.Clear();
        // The triangle opens upwards from the middle at 45 degrees. Pixel (40, 23) is about 16 to
        // the right but only 1 up, so it lies outside, as does everything below the middle.
        canvas.Add([&](TestEntity& entity) { AddShape(canvas, entity, {{0, 0}, {far, far}, {-far, far}}, true); });
        canvas.Draw();
        EXPECT_EQ(canvas.At(24, 5), 0xFFFFFFu) << far;
        EXPECT_EQ(canvas.At(40, 23), 0u) << far;
        EXPECT_EQ(canvas.At(24, 40), 0u) << far;
    }
}

TEST(DispDraw, ConstructionLinesCrossThePicture) {
    struct Case {
        const char* name;
        CGePoint base;
        double angle;
        bool ray;
        int left, right;
    };
    // Left and right tell on which side of the middle something has to be seen. A ray goes one way
    // from its base, so one that starts at 30 and leads to the right never enters a picture that
    // ends at 20.
    const Case cases[] = {
        {"seen from afar", {1e5, 0}, 0, false, 1, 1},     {"a ray away from the picture", {30, 0}, 0, true, 0, 0},
        {"a ray from the middle", {0, 0}, 0, true, 0, 1}, {"a ray towards the left", {0, 0}, Pi, true, 1, 0},
        {"far above", {0, 200}, 0, false, 0, 0},
    };
    for (const Case& c : cases) {
        Canvas canvas(41, 41);
        canvas.Add([&](TestEntity& entity) { canvas.list.AddXline(&entity, c.base, c.angle, c.ray); });
        canvas.Draw();
        int left = 0, right = 0;
        // The columns 18 to 22 are not looked at, so it does not matter to which pixel the base of
        // a ray is rounded.
        for (int x = 0; x < 18; ++x) left += canvas.At(x, 20) != 0;
        for (int x = 23; x < 41; ++x) right += canvas.At(x, 20) != 0;
        EXPECT_EQ(left > 0, c.left) << c.name;
        EXPECT_EQ(right > 0, c.right) << c.name;
    }
}

TEST(DispDraw, WhatIsDrawn) {
    Canvas canvas(20, 20);
    TestEntity &below = canvas.AddLine(-5, 0, 5, 0), &above = canvas.AddLine(-5, 3, 5, 3);
    above.color = Green;
    TestLayer off;
    // Each call draws anew without adding anything, so a change to an entity or its layer has to
    // show by itself. The two pixels lie on the lower and the upper line.
    const auto seen = [&] {
        canvas.Draw();
        return std::pair(canvas.At(9, 9) != 0, canvas.At(9, 6) != 0);
    };
    EXPECT_EQ(seen(), std::pair(true, true));
    below.erased = true;
    EXPECT_EQ(seen(), std::pair(false, true));
    below.erased = false;
    off.on = false;
    above.layer = &off;
    EXPECT_EQ(seen(), std::pair(true, false));

    // A layer that is not to be printed still shows on the screen. It disappears only once the
    // request has a print.
    off.on = true;
    off.printable = false;
    EXPECT_EQ(seen(), std::pair(true, true));
    canvas.request.print = {.all_black = true};
    EXPECT_EQ(seen(), std::pair(true, false));

    // These pixels begin left of the canvas, and Draw answers false.
    canvas.request.pixels = {-20, 0, 0, 19};
    EXPECT_FALSE(canvas.Draw());
}

TEST(DispDraw, StatesThatAreCounted) {
    // What changes by itself is asked each time; the others only after a change.
    struct Entity : TestEntity {
        // The second argument picks the bits whose change counts: with 1, setting bit 2 below does
        // not lead to another question, but setting bit 1 does.
        CDispCounted<uint32_t, 1> flags;
        mutable int asked = 0;
        uint8_t GetState() const override {
            ++asked;
            return flags & 1 ? DispErased | DispNotShown : 0;
        }
    } entity;
    Canvas canvas(20, 20);
    canvas.list.BeginGroup(&entity);
    canvas.list.AddLine(&entity, {-5, 0}, {5, 0}, false);
    canvas.list.EndGroup();
    canvas.Draw();
    // The first drawing may ask as often as it needs. From here on the number must stay the same
    // until a counted bit changes.
    const int asked = entity.asked;
    canvas.Draw();
    entity.flags |= 2;
    canvas.Draw();
    EXPECT_EQ(entity.asked, asked);
    EXPECT_EQ(canvas.Count(0xFFFFFF), 10);
    EXPECT_TRUE(canvas.list.GetExtents().IsNonZero());
    entity.flags |= 1;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 0);
    // An erased entity gives up its place in the extents too, not just its pixels.
    EXPECT_TRUE(canvas.list.GetExtents().IsZero());
}

TEST(DispDraw, SelectedEntitiesAreHighlighted) {
    Canvas canvas(20, 20);
    canvas.request.settings.highlight = {PS_SOLID, 1, Blue};
    TestEntity& entity = canvas.Add([&](TestEntity& e) {
        AddShape(canvas, e, {{-8, 8}, {8, 8}, {8, -8}, {-8, -8}, {-8, 8}}, true);
    });
    entity.selected = true;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 0);
    EXPECT_GT(canvas.Count(0x0000FF), 64);
    // The square and its edge take at most 17 by 17 pixels, so more black than 400 - 289 = 111
    // means that some pixels inside it are not filled.
    EXPECT_GT(canvas.Count(0), 400 - 17 * 17) << "a hatch, not an area";

    canvas.request.pass = DispPass::Drag;
    canvas.request.settings.drag = {PS_SOLID, 1, Green};
    canvas.Draw();
    // While being dragged, the entity is only an outline of 4 * 16 pixels, without a hatch.
    EXPECT_EQ(canvas.Count(0x00FF00), 64);
    canvas.request.pass = DispPass::Normal;
    // A print with default values is enough to switch the highlight off: the area is white again,
    // 16 * 16 pixels.
    canvas.request.print.emplace();
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 256);
}

TEST(DispDraw, PicturesWithoutEndAreHighlighted) {
    // The lines of the second one have numbers that can be counted up, but not from each to the next.
    for (const CGeRect& box : {CGeRect(-1e18, -1e18, 1e18, 1e18), CGeRect(-1.6e17, 2, 1e17, 1e17)}) {
        Canvas canvas(40, 40);
        canvas.Add([&](TestEntity& entity) {
            entity.selected = true;
            canvas.list.AddImage(&entity, nullptr, box.GetLowerLeft(), box.GetWidth(), box.GetHeight(), 0);
        });
        EXPECT_TRUE(canvas.Draw());
    }
}

TEST(DispDraw, Lineweights) {
    Canvas canvas(40, 40);
    canvas.Add([&](TestEntity& entity) {
        entity.lineweight = 5;
        entity.raw_lineweight = 300;
        canvas.list.AddLine(&entity, {-30, 0}, {30, 0}, false);
    });
    const auto get_width = [&] {
        canvas.Draw();
        // The line is longer than the canvas, so each row of its width has 40 pixels and the
        // division gives the number of rows.
        return canvas.Count(0xFFFFFF) / 40;
    };
    EXPECT_EQ(get_width(), 5);
    canvas.request.settings.show_lineweights = false;
    EXPECT_EQ(get_width(), 1);
    // Three millimetres of paper, and half of them for a print at scale 2 whose lineweights stay.
    canvas.request.settings.show_lineweights = canvas.request.pan = true;
    EXPECT_EQ(get_width(), 1);
    // Inside a viewport the width comes from the raw lineweight of 300 and the scale of the paper,
    // no longer from the 5 pixels: 3 units at 1 unit to a pixel are 3 pixels, once the panning
    // ends.
    canvas.request.inside_viewport = true;
    canvas.request.paper_units_per_pixel = 1;
    canvas.request.paper_pixels = canvas.request.pixels;
    EXPECT_EQ(get_width(), 1) << "nor while the user pans the paper";
    canvas.request.pan = false;
    EXPECT_EQ(get_width(), 3);
    canvas.request.inside_viewport = false;
    // With scaled lineweights the scale of 2 makes no difference to the 3 pixels. Without them, as
    // in the next print, the width is divided by the scale: 3 / 3 = 1.
    canvas.request.print = {.scale_lineweights = true, .scale = 2};
    EXPECT_EQ(get_width(), 3);
    canvas.request.print = {.scale = 3};
    EXPECT_EQ(get_width(), 1);
}

TEST(DispDraw, Panning) {
    Canvas canvas(40, 40);
    canvas.request.pan = true;
    canvas.Add([&](TestEntity& entity) {
        entity.color = 0;
        AddShape(canvas, entity, {{-8, 8}, {8, 8}, {8, -8}, {-8, -8}, {-8, 8}}, true);
    });
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 64) << "the outline of a black area on black";
    TestEntity& hatch = canvas.AddLine(-15, 15, 15, 15);
    // The group of the line is opened again and its content replaced, this time by a hatch line.
    // If the old line remained, 30 more white pixels would be counted while panning.
    canvas.list.ReuseGroup(&hatch);
    canvas.list.AddLine(&hatch, {-15, 15}, {15, 15}, true)->hatch_line = true;
    canvas.list.EndGroup();
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 64);
    // Now the area is filled, black on black, and its white outline is gone. What remains is the
    // hatch line with its 30 pixels.
    canvas.request.settings.pan_fills = canvas.request.settings.pan_hatches = true;
    canvas.Draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 30);
}

TEST(DispDraw, ViewportShowsTheModelInItsFrameOnly) {
    Canvas model(10, 10), paper(40, 40);
    model.AddLine(-100, 0, 100, 0);
    TestEntity& entity = paper.Add([&](TestEntity& e) {
        paper.list.AddViewport(&e, {-10, -10, 10, 10}, {0, 0}, &model.list, 1, 0);
        // This line belongs to the same entity as the viewport and stands for its frame, so it
        // comes and goes with it. The line added below has its own entity and shows where the
        // paper is clipped.
        paper.list.AddLine(&e, {-100, 5}, {100, 5}, false);
    });
    paper.request.pixels = {5, 0, 34, 39};
    paper.AddLine(-100, -5, 100, -5);
    paper.Draw();
    const int middle = (5 + 34) / 2;
    // The frame reaches 10 pixels to each side of the middle. The line of the model is far longer,
    // so the dark pixels at a distance of 11 show that it is cut there.
    EXPECT_EQ(paper.At(middle - 10, 19), 0xFFFFFFu);
    EXPECT_EQ(paper.At(middle - 11, 19), 0u);
    EXPECT_EQ(paper.At(middle + 11, 19), 0u);
    // What follows is clipped to the paper's rectangle again.
    EXPECT_EQ(paper.At(5, 24), 0xFFFFFFu);
    EXPECT_EQ(paper.At(4, 24), 0u);
    EXPECT_EQ(paper.At(35, 24), 0u);
    EXPECT_EQ(paper.At(middle, 14), 0xFFFFFFu);
    entity.active = true;
    paper.Draw();
    EXPECT_EQ(paper.At(middle, 14), 0u) << "the frame of the viewport being edited is not drawn";
    paper.request.aside = true;
    paper.Draw();
    EXPECT_EQ(paper.At(middle, 14), 0xFFFFFFu) << "but in a file and on paper it is";
    paper.request.aside = false;

    // Zoomed in until the frame is far larger than the picture, the model is where it was.
    entity.active = false;
    model.Add([&](TestEntity& e) { model.list.AddXline(&e, {0, 0}, HalfPi / 2, false); });
    // At 1e-5 units to a pixel, 0.0001 units are 10 pixels to the right of the middle. So the
    // pixel 5 to the right must be set, and the one 5 to the left must not.
    model.AddLine(3, 3, 3.0001, 3);
    paper.request.units_per_pixel = 1e-5;
    paper.request.settings.show_lineweights = false;
    paper.request.center = {3, 3};
    paper.Draw();
    EXPECT_EQ(paper.At(middle + 5, 20), 0xFFFFFFu);
    EXPECT_EQ(paper.At(middle - 5, 20), 0u);
    EXPECT_NEAR(paper.Count(0xFFFFFF), 10 + 30 / 2, 3);
    paper.request.units_per_pixel = 1;

    // A viewport that shows itself ends somewhere.
    paper.Add([&](TestEntity& e) { paper.list.AddViewport(&e, {-10, -10, 10, 10}, {0, 0}, &paper.list, 1, 0); });
    EXPECT_TRUE(paper.Draw());
}

TEST(DispDraw, TurnedViews) {
    Canvas canvas(21, 21);
    canvas.AddLine(0, 0, 8, 0);
    canvas.request.center = {0, 0};
    canvas.request.rotation = HalfPi;
    canvas.Draw();
    // A quarter turn makes the line along x go up, from row 10 to about row 3. The pixel (14, 10)
    // lies where it would be without the turn.
    EXPECT_EQ(canvas.At(10, 4), 0xFFFFFFu);
    EXPECT_EQ(canvas.At(14, 10), 0u);
    // The way back undoes the turn as well: 6 pixels above the middle is the point 6 units along
    // x. The picture is the one of the last drawing, so Draw has to come first.
    const CGePoint back = canvas.list.GetPicture().ToWorld({10, 4});
    EXPECT_NEAR(back.x, 6, 1e-9);
    EXPECT_NEAR(back.y, 0, 1e-9);
}

TEST(DispDraw, WaitingInputEndsIt) {
    DriveReset();
    WNDCLASSW window_class{};
    window_class.lpfnWndProc = DefWindowProcW;
    window_class.lpszClassName = u"DispDraw";
    RegisterClassW(&window_class);
    const HWND window =
        CreateWindowExW(0, u"DispDraw", u"", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, nullptr, nullptr, nullptr, nullptr);
    // Creating a window may put messages into the queue. They are taken out first, so that only
    // those posted below can end a drawing.
    MSG message;
    while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) DispatchMessageW(&message);

    struct Slow : TestEntity {
        // Each object moves the clock on by one, so 20000 of them make a long drawing, during
        // which there is time to look for input.
        void Draw(const CDispCanvas&) override { DriveClock(1); }
        uint8_t GetState() const override { return 0; }
    } slow;
    Canvas canvas(20, 20);
    canvas.list.BeginGroup(&slow);
    for (int i = 0; i < 20000; ++i) canvas.list.AddCustom(&slow, {-5, -5, 5, 5});
    canvas.list.EndGroup();
    canvas.request.window = window;
    struct Case {
        const char* name;
        UINT message;
        WPARAM key;
        bool pan, finished;
    };
    // Input ends a drawing only if it would make the picture out of date: a wheel and a key that
    // pans do, the return key does not. A moving mouse does so only while the user pans. Draw then
    // answers false.
    const Case cases[] = {
        {"nothing waits", 0, 0, true, true},
        {"a wheel", WM_MOUSEWHEEL, 0, false, false},
        {"a mouse that moves over a picture at rest", WM_MOUSEMOVE, 0, false, true},
        {"a mouse that pans", WM_MOUSEMOVE, 0, true, false},
        {"a key that pans", WM_KEYDOWN, VK_LEFT, false, false},
        {"a key that does not", WM_KEYDOWN, VK_RETURN, false, true},
    };
    for (const Case& c : cases) {
        if (c.message) PostMessageW(window, c.message, c.key, 0);
        canvas.request.pan = c.pan;
        EXPECT_EQ(canvas.Draw(), c.finished) << c.name;
        // A message may still wait after Draw, whether it ended the drawing or not. It is removed
        // here, or it would count for the next case.
        while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
        }
    }
    DestroyWindow(window);
    DriveReset();
}
