// pick_test.cpp: what lies in a box, a window or a polygon, and the extents that it is found by.
#include "canvas.h"
#include "display/curves.h"
#include "display/shape.h"
#include "geometry/vertices.h"

#include <random>

// Asks the display list what lies near a spot, in a window or in a polygon, and checks the
// entities and extents that it answers with. A spot becomes a square two units wide about the
// given point. Tables of builders put one entity at a time into an emptied list and state which
// queries must find it; a larger test compares the answers with a plain walk over the groups. The
// rest covers the bookkeeping behind this: groups that are opened, reused and closed, their
// extents, and entities that stand in more than one list.
static CGeRect Around(double x, double y) { return {x - 1, y - 1, x + 1, y + 1}; }

TEST(DispPick, TheOneOnTop) {
    Canvas canvas(10, 10);
    // The two lines coincide, so only their order decides: the one added later lies on top. Where
    // that one is locked or hidden, the pick has to fall through to the one below.
    TestEntity &first = canvas.AddLine(10, 10, 60, 10), &second = canvas.AddLine(10, 10, 60, 10);
    TestLayer locked;
    locked.unlocked = false;
    const auto pick = [&](bool current_only = false) {
        return canvas.list.PickEntity(Around(30, 10), current_only, false);
    };
    EXPECT_EQ(pick(), &second);
    second.layer = &locked;
    EXPECT_EQ(pick(), &first);
    second.layer = &canvas.layer;
    second.hidden = true;
    EXPECT_EQ(pick(), &first);
    // The layer belongs to both lines, so a pick limited to the current layer finds nothing, while
    // an ordinary pick still finds the visible line.
    canvas.layer.current = false;
    EXPECT_EQ(pick(true), nullptr);
    EXPECT_EQ(pick(), &first);
    EXPECT_EQ(canvas.list.PickEntity(Around(30, 20), false, false), nullptr);
}

TEST(DispPick, ByWhatItIs) {
    Canvas canvas(10, 10);
    // Two closed rings, 20 and 10 units wide, each repeating its first point as its fifth. With
    // one part the shape is the outer ring alone; with two, the inner ring is a hole.
    const CGePoint square[] = {{-10, -10}, {10, -10}, {10, 10}, {-10, 10}, {-10, -10},
                               {-5, -5},   {5, -5},   {5, 5},   {-5, 5},   {-5, -5}};
    const auto add_shape = [&](TestEntity& e, uint32_t parts, bool area) {
        const uint32_t sizes[] = {5, 5};
        CDispShape* shape = canvas.list.AddShape(&e, parts * 5, parts, false, false);
        shape->SetPoints(square, sizes);
        // The flag makes the inside count as a hit even where the pick does not ask for insides. A
        // hole stays outside either way: (0, 0) is missed with two parts, while (7.5, 0), between
        // the rings, is hit.
        shape->pick_as_area = area;
    };
    CGeArc sector;
    // A quarter of a disc to the upper right of the origin. (3, 3) is about 4.2 from the centre
    // and lies in it; the box about (-3, 3) ends at x = -2, left of its straight side.
    sector.radius = 10;
    sector.start = 0;
    sector.sweep = HalfPi;
    sector.sector = true;
    struct Case {
        const char* name;
        std::function<void(TestEntity&)> build;
        CGePoint at;
        // The answers expected from PickEntity with its last argument false and true.
        bool hit, hit_inside_too;
    };
    const Case cases[] = {
        {"a point",
         [&](TestEntity& e) {
             canvas.list.AddPoint(&e, {3, 3}, 0, 1);
         },
         {3.5, 3},
         true,
         true},
        {"the side of an outline", [&](TestEntity& e) { add_shape(e, 1, false); }, {10, 0}, true, true},
        {"inside an outline", [&](TestEntity& e) { add_shape(e, 1, false); }, {0, 0}, false, true},
        {"inside an area", [&](TestEntity& e) { add_shape(e, 1, true); }, {0, 0}, true, true},
        {"in the hole of an area", [&](TestEntity& e) { add_shape(e, 2, true); }, {0, 0}, false, false},
        {"beside the hole of an area", [&](TestEntity& e) { add_shape(e, 2, true); }, {7.5, 0}, true, true},
        {"a circle", [&](TestEntity& e) { canvas.list.AddCircle(&e, {}, 10, false, false); }, {0, 10}, true, true},
        {"inside a circle",
         [&](TestEntity& e) { canvas.list.AddCircle(&e, {}, 10, false, false); },
         {0, 5},
         false,
         true},
        {"inside a disc",
         [&](TestEntity& e) { canvas.list.AddCircle(&e, {}, 10, true, false)->pick_as_area = true; },
         {0, 5},
         true,
         true},
        {"in a sector",
         [&](TestEntity& e) { canvas.list.AddArc(&e, sector, true, false)->pick_as_area = true; },
         {3, 3},
         true,
         true},
        {"beside a sector",
         [&](TestEntity& e) { canvas.list.AddArc(&e, sector, true, false)->pick_as_area = true; },
         {-3, 3},
         false,
         false},
        {"a construction line far from its base",
         [&](TestEntity& e) {
             canvas.list.AddXline(&e, {-1e6, 0}, 0, false);
         },
         {5, 0},
         true,
         true},
        {"a slanted one farther still",
         [&](TestEntity& e) {
             // The direction of atan2(3, 4) follows a 3-4-5 triangle, so the ray passes through
             // the origin and (4, 3) after some 5e8 units. The hit must not be lost to rounding
             // over that distance.
             canvas.list.AddXline(&e, {-4e8, -3e8}, std::atan2(3, 4), true);
         },
         {4, 3},
         true,
         true},
        {"behind a ray",
         [&](TestEntity& e) {
             // The ray runs to the right from x = 10, and the box ends at x = 6. Without the last
             // argument set, the line would run both ways and be hit.
             canvas.list.AddXline(&e, {10, 0}, 0, true);
         },
         {5, 0},
         false,
         false},
        {"beside a wide segment's line",
         [&](TestEntity& e) {
             // The axis is at y = 0, but the box spans y from 4 to 6, so it is the side at y = 5
             // that is found.
             canvas.list.AddWidseg(&e, {0, 0}, {50, 0}, {{0, 5}, {50, 5}, {50, -5}, {0, -5}}, 10);
         },
         {20, 5},
         true,
         true},
        {"a picture",
         [&](TestEntity& e) {
             canvas.list.AddImage(&e, nullptr, {0, 0}, 50, 50, 0);
         },
         {20, 20},
         true,
         true},
    };
    for (const Case& c : cases) {
        // Without clearing, an entity of an earlier case could lie under the box and be picked.
        canvas.list.Clear();
        TestEntity& entity = canvas.Add(c.build);
        EXPECT_EQ(canvas.list.PickEntity(Around(c.at.x, c.at.y), false, false) == &entity, c.hit) << c.name;
        EXPECT_EQ(canvas.list.PickEntity(Around(c.at.x, c.at.y), false, true) == &entity, c.hit_inside_too) << c.name;
    }
}

TEST(DispPick, WindowsAndPolygons) {
    Canvas canvas(10, 10);
    struct Case {
        const char* name;
        std::function<void(TestEntity&)> build;
        // How often the entity must be reported, 0 or 1. Window and polygon want it wholly inside;
        // crossing and fence are content with a part of it.
        int window, crossing, polygon, fence;
    };
    const CGeRect window(0, 0, 100, 100);
    // A triangle: the lower left half of the window.
    CGeVertexList triangle;
    const CGePoint corners[] = {{0, 0}, {100, 0}, {0, 100}};
    // The slanted side is the line x + y = 100, so a point of the window lies in the triangle when
    // its coordinates add up to at most 100.
    triangle.SetPoints(corners, 3, true);
    const auto line = [&](CGePoint a, CGePoint b) {
        // The points are captured by value because the builder runs after this call has returned;
        // the canvas outlives the table and can be captured by reference.
        return [&canvas, a, b](TestEntity& e) {
            CDispShape* shape = canvas.list.AddShape(&e, 2, 1, false, false);
            shape->SetPoint(0, a);
            shape->SetPoint(1, b);
        };
    };
    const auto viewport = [&](CGeRect frame) {
        return [&canvas, frame](TestEntity& e) {
            // The entity is the viewport together with the four sides of its frame; the remainder
            // leads from the last corner back to the first. The frame from 10 to 50 has its corner
            // (50, 50) exactly on the slanted side of the triangle, and touching still counts as
            // inside.
            canvas.list.AddViewport(&e, frame, {}, nullptr, 1, 0);
            CGePoint corners[4];
            frame.GetCorners(corners);
            for (int i = 0; i < 4; ++i) canvas.list.AddLine(&e, corners[i], corners[(i + 1) % 4], true);
        };
    };
    const Case cases[] = {
        {"inside", line({10, 10}, {20, 30}), 1, 1, 1, 1},
        {"in the window, beside the triangle", line({80, 80}, {90, 95}), 1, 1, 0, 0},
        {"in the window, across the triangle", line({10, 10}, {90, 95}), 1, 1, 0, 1},
        {"across both", line({-10, 10}, {30, 10}), 0, 1, 0, 1},
        {"elsewhere", line({200, 10}, {230, 10}), 0, 0, 0, 0},
        {"a circle across",
         [&](TestEntity& e) {
             // The circle fits into the window, but its centre lies on the slanted side, so half
             // of it is outside the triangle.
             canvas.list.AddCircle(&e, {50, 50}, 20, false, false);
         },
         1, 1, 0, 1},
        {"a circle inside",
         [&](TestEntity& e) {
             // The centre is 44 / sqrt(2), about 31, from the slanted side, so a radius of 27
             // fits. The corner (55, 55) of its bounding box does not, so a test of the box alone
             // would give the wrong answer for the polygon.
             canvas.list.AddCircle(&e, {28, 28}, 27, false, false);
         },
         1, 1, 1, 1},
        {"a circle around",
         [&](TestEntity& e) {
             // The corners of the window are about 71 from the centre and the curve is 500 away.
             // Surrounding the window is not the same as crossing it.
             canvas.list.AddCircle(&e, {50, 50}, 500, false, false);
         },
         0, 0, 0, 0},
        {"a continuous line across",
         [&](TestEntity& e) {
             canvas.list.AddLine(&e, {-10, 10}, {30, 10}, true);
         },
         0, 1, 0, 1},
        {"a construction line across",
         [&](TestEntity& e) {
             // A line without ends can cross a window but cannot lie wholly inside one.
             canvas.list.AddXline(&e, {-1e6, 10}, 0, false);
         },
         0, 1, 0, 1},
        {"a ray that starts behind it",
         [&](TestEntity& e) {
             canvas.list.AddXline(&e, {110, 10}, 0, true);
         },
         0, 0, 0, 0},
        {"the side of a wide segment",
         [&](TestEntity& e) {
             // The axis at y = -8 is below the window. The width of 20 brings the upper side to y
             // = 2, and that alone makes the crossing.
             canvas.list.AddWidseg(&e, {20, -8}, {50, -8}, {{20, 2}, {50, 2}, {50, -18}, {20, -18}}, 20);
         },
         0, 1, 0, 1},
        {"a text across",
         [&](TestEntity& e) {
             const CDispTStyle* style = canvas.list.GetTStyle(u"Sans", false, false, false, false, 10, 0, 0);
             canvas.list.AddText(&e, u"across", {-5, 20}, 0, style);
         },
         0, 1, 0, 1},
        {"one line inside and one elsewhere",
         [&](TestEntity& e) {
             // One line inside is enough for a crossing, but the other keeps the entity from being
             // wholly inside.
             canvas.list.AddLine(&e, {10, 10}, {20, 10}, true);
             canvas.list.AddLine(&e, {500, 10}, {520, 10}, true);
         },
         0, 1, 0, 1},
        {"a viewport elsewhere", viewport({-50, 30, -20, 70}), 0, 0, 0, 0},
        {"a viewport across", viewport({-50, 30, 20, 70}), 0, 1, 0, 1},
        {"a viewport that touches a side from inside", viewport({10, 10, 50, 50}), 1, 1, 1, 1},
    };
    for (const Case& c : cases) {
        canvas.list.Clear();
        TestEntity& entity = canvas.Add(c.build);
        const auto expect = [&](const std::vector<CDispDbEnt*>& found, int count) {
            // Comparing whole lists also catches an entity that is reported twice.
            EXPECT_EQ(found, std::vector<CDispDbEnt*>(count, &entity)) << c.name;
        };
        expect(canvas.list.PickInWindow(window, false, false, false), c.window);
        expect(canvas.list.PickInWindow(window, true, false, false), c.crossing);
        expect(canvas.list.PickInPolygon(triangle, false, false), c.polygon);
        expect(canvas.list.PickInPolygon(triangle, true, false), c.fence);
    }
}

TEST(DispPick, NearTheCursorAmongMany) {
    Canvas canvas(100, 100);
    CDispList& list = canvas.list;
    // The fixed seed gives the same numbers on every run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto any = [&](int most) { return static_cast<double>(random() % static_cast<uint32_t>(most)); };
    const auto put_line = [&](TestEntity& entity) {
        const CGePoint at(any(1000), any(1000));
        // The line goes up to 49 units right and up, and may shrink to a point when both numbers
        // are 0.
        list.AddLine(&entity, at, at + CGePoint(any(50), any(50)), true);
    };
    std::vector<TestEntity*> entities;
    const auto add = [&](int count) {
        while (count--) entities.push_back(&canvas.Add(put_line));
    };
    const auto expect_all = [&](const char* name) {
        for (int i = 0; i < 200; ++i) {
            const CGeRect box = Around(any(1000), any(1000));
            std::vector<CDispDbEnt*> expected;
            list.ForEachGroup([&](const CDispGroup& group) {
                // The plain rule that the quicker queries are held to: the group lies wholly in
                // the box or something in it touches the box. Groups are visited from bottom to
                // top, so the last one found is the one to be picked.
                const bool hit = box.ContainsRect(group.extents) || group.HitRect(box, list.GetPicture());
                if (hit && !group.entity->IsErased()) expected.push_back(group.entity);
            });
            EXPECT_EQ(list.GetShownInBox(box, 5000), expected) << name;
            EXPECT_EQ(list.PickEntity(box, false, false), expected.empty() ? nullptr : expected.back()) << name;
            // With a limit of 2 the answer must be the first two from below, not any two.
            expected.resize(std::min<size_t>(expected.size(), 2));
            EXPECT_EQ(list.GetShownInBox(box, 2), expected) << name;
        }
    };
    add(900);
    expect_all("few");
    add(8000);
    // This line has no ends, so boxes far from its base can meet it. It is not put into entities
    // and is therefore neither replaced nor erased below.
    canvas.Add([&](TestEntity& entity) { list.AddXline(&entity, {500, 500}, 1, false); });
    expect_all("many");
    add(50);
    for (int i = 0; i < 500; ++i) {
        TestEntity& entity = *entities[random() % entities.size()];
        // The new line takes the old one's place in the order. These changes follow queries on the
        // same list, so an answer that rests on an earlier state would show up in the next
        // comparison.
        list.ReuseGroup(&entity);
        put_line(entity);
        list.EndGroup();
    }
    // The flag is set on the entities without a call to the list, so the queries have to ask the
    // entity.
    for (int i = 0; i < 3000; ++i) entities[static_cast<size_t>(i)]->erased = true;
    expect_all("some have changed");
    list.Clear();
    EXPECT_TRUE(list.GetShownInBox({0, 0, 1000, 1000}, 5).empty());
}

TEST(DispList, GroupsAndExtents) {
    Canvas canvas(10, 10);
    CDispList& list = canvas.list;
    TestEntity& unknown = canvas.Add();
    EXPECT_FALSE(list.ReuseGroup(&unknown));
    // No group is open for this entity, so there is nothing to add the line to and the result is
    // null.
    EXPECT_EQ(list.AddLine(&unknown, {0, 0}, {1, 1}, false), nullptr);

    TestEntity &a = canvas.AddLine(10, 10, 20, 30), &b = canvas.AddLine(50, 10, 90, 20);
    EXPECT_EQ(list.GetExtents(), CGeRect(10, 10, 90, 30));
    b.hidden = true;
    EXPECT_EQ(list.GetExtents(), CGeRect(10, 10, 20, 30));
    b.hidden = false;

    // The entity keeps its place below the other.
    EXPECT_TRUE(list.ReuseGroup(&a));
    // The part number is valid until the group is closed; EndGroup sets it back to 0.
    list.part = 3;
    list.AddLine(&a, {50, 10}, {60, 10}, false);
    list.EndGroup();
    EXPECT_EQ(list.part, 0);
    EXPECT_EQ(list.GetCount(), 2u);
    // The old line of a, which began at x = 10, no longer counts. Both lines now meet at (50, 10),
    // where b is still the upper one.
    EXPECT_EQ(list.GetExtents(), CGeRect(50, 10, 90, 20));
    EXPECT_EQ(list.PickEntity(Around(50, 10), false, false), &b);
    CGeRect box;
    EXPECT_TRUE(list.GetEntityExtents(&a, box));
    EXPECT_EQ(box, CGeRect(50, 10, 60, 10));
    // A failed query also clears the box, which held the extents of a before.
    EXPECT_FALSE(list.GetEntityExtents(&unknown, box));
    EXPECT_TRUE(box.IsZero());

    // A group without anything counts as the point (0, 0).
    canvas.Add([](TestEntity&) {});
    EXPECT_EQ(list.GetExtents(), CGeRect(0, 0, 90, 20));
}

TEST(DispList, EntitiesInSeveralLists) {
    Canvas first(10, 10), second(10, 10);
    std::vector<TestEntity*> entities;
    for (int i = 0; i < 200; ++i) entities.push_back(&first.AddLine(i, 0, i, 5));
    // Another order, so that no entity is where it was in the first list.
    for (int i = 199; i >= 0; --i) {
        // Entity i is at place i in the first list and at 199 - i in the second, and these are
        // never equal for a whole i. An entity has a single group_hint, so a hint written by one
        // list must not mislead the other; the different heights of the lines would reveal it.
        second.list.BeginGroup(entities[i]);
        second.list.AddLine(entities[i], {i * 1.0, 7}, {i * 1.0, 9}, false);
        second.list.EndGroup();
    }
    for (int i = 0; i < 200; ++i) {
        CGeRect box;
        EXPECT_TRUE(first.list.GetEntityExtents(entities[i], box));
        EXPECT_EQ(box, CGeRect(i, 0, i, 5));
    }
    // The entity is the 201st of the first list, and the hint counts from 0.
    EXPECT_EQ(first.AddLine(500, 0, 500, 5).group_hint, 200u);
}

TEST(DispList, ShapesFromVertices) {
    Canvas canvas(10, 10);
    CGeVertexList vertices;
    for (int i = 0; i < 5; ++i) vertices.AddVertex({i * 1.0, i * 2.0});
    canvas.Add([&](TestEntity& e) {
        // No vertex is marked, so no part ever ends and the shape stays without points.
        EXPECT_TRUE(canvas.list.AddShapeFromVertices(&e, vertices, false)->GetPoints().empty());
    });
    // A mark ends a part at its vertex: vertices 0 and 1 form the first part, 2 to 4 the second.
    vertices.vertices[1].mark = vertices.vertices[4].mark = 1;
    canvas.Add([&](TestEntity& e) {
        CDispShape* shape = canvas.list.AddShapeFromVertices(&e, vertices, false);
        // A failed ASSERT leaves the builder, so the sizes below are not read when there are too
        // few.
        ASSERT_EQ(shape->GetPartSizes().size(), 2u);
        EXPECT_EQ(shape->GetPartSizes()[0], 2u);
        EXPECT_EQ(shape->GetPartSizes()[1], 3u);
        EXPECT_EQ(shape->GetPoints()[4], CGePoint(4, 8));
    });
}
