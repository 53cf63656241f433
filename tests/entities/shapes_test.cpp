// shapes_test.cpp: what is special about single kinds.
#include "tests/entities/scene.h"

#include "foundation/options.h"

#include <limits>
#include <numbers>

using std::numbers::pi;

/// How many points, lines or curves of the list show the entity.
static size_t CountPoints(const CDispList& list) {
    // Shapes count by their points, other objects as one each, over all groups of the list. Show
    // clears the list first, so after it the sum belongs to one entity.
    size_t count = 0;
    list.ForEachGroup([&](const CDispGroup& group) {
        for (CDispObj* object = group.first; object; object = object->next)
            count += object->kind == DispShape ? static_cast<CDispShape*>(object)->GetPoints().size() : 1;
    });
    return count;
}

TEST_F(Scene, SizesNextToNothingAreRefused) {
    void* const circle = qmBlockAddCircle(model, 0, 0, 2, 0);
    engine.RecordEvents();
    for (const int32_t id : {3204, 3205, 3206, 3207})
        for (const double value : {0.0, -2.0, 1e-6, std::numeric_limits<double>::infinity()})
            EXPECT_EQ(qmPropPutFloat(circle, id, value), 0);
    // Setting a row reports success even for a refused size, but the radius stays 2 and no event
    // is sent.
    EXPECT_TRUE(Entity(circle).SetPropValue(3204, u"0"));
    EXPECT_EQ(Get(circle, 3204), 2);
    EXPECT_EQ(engine.TakeEvents(), "");

    EXPECT_TRUE(Entity(circle).SetPropValue(3205, u"10"));
    // 3205 is the diameter: 10 is kept as a radius of 5, and the event names 3204, not the
    // property that was set.
    EXPECT_EQ(engine.TakeEvents(), "PropChanged 599; EntProp 3204");
    EXPECT_EQ(Get(circle, 3204), 5);
    EXPECT_EQ(qmPropPutFloat(circle, 3207, pi), 1);
    EXPECT_NEAR(Get(circle, 3206), 2 * pi, 1e-12);

    // A new one keeps its usual size.
    EXPECT_EQ(Get(qmBlockAddCircle(model, 0, 0, 0, 0), 3204), 1);
    EXPECT_EQ(Get(qmBlockAddArc(model, 0, 0, -1, 0, 0), 3234), 1);
    EXPECT_EQ(qmBlockAddCircle(model, std::nan(""), 0, 1, 0), nullptr);
}

TEST_F(Scene, OnlyWhatIsFilledGetsABorderByHand) {
    void* const circle = qmBlockAddCircle(model, 0, 0, 2, 0);
    // Accepted but without effect while the circle is not filled; 3208 has to be set first.
    EXPECT_TRUE(Entity(circle).SetPropValue(3209, u"1"));
    EXPECT_EQ(Row(circle, 3209), u"0");
    qmPropPutBool(circle, 3208, 1);
    EXPECT_TRUE(Entity(circle).SetPropValue(3209, u"1"));
    EXPECT_EQ(Row(circle, 3209), u"1");
}

TEST_F(Scene, ArcsTurnBothWays) {
    void* const arc = qmBlockAddArc(model, 0, 0, 10, 0, pi / 2);
    // The area between arc and chord: 10 * 10 / 2 * (pi / 2 - 1).
    EXPECT_NEAR(Get(arc, 3246), 28.53981633974483, 1e-12);
    EXPECT_NEAR(Get(arc, 3245), 10 * std::sqrt(2), 1e-12);
    EXPECT_EQ(qmPropGetBool(arc, 3247), 1);
    EXPECT_EQ(qmEntMirror(arc, 0, 0, 1, 0), 1);
    // Mirroring changes the sign of the sweep, and 3247 tells whether it is positive.
    EXPECT_NEAR(Get(arc, 3236), -pi / 2, 1e-12);
    EXPECT_EQ(qmPropGetBool(arc, 3247), 0);
    // Whole turns are taken off, 5 pi leaving pi. A sweep of 0 is ignored, so pi stays, and even
    // 1e300 must end within one turn.
    EXPECT_EQ(qmPropPutFloat(arc, 3236, 5 * pi), 1);
    EXPECT_NEAR(Get(arc, 3236), pi, 1e-9);
    qmPropPutFloat(arc, 3236, 0);
    EXPECT_NEAR(Get(arc, 3236), pi, 1e-9);
    qmPropPutFloat(arc, 3236, 1e300);
    EXPECT_LE(Get(arc, 3236), 2 * pi);
    EXPECT_EQ(qmPropPutFloat(arc, 3237, 1), 0) << "an end angle follows from the others";

    void* const through = qmBlockAddArc3P(model, 1, 0, 0, 1, -1, 0);
    EXPECT_NEAR(Get(through, 3236), pi, 1e-12);
    EXPECT_EQ(qmBlockAddArc3P(model, 0, 0, 1, 1, 2, 2), nullptr);
}

TEST_F(Scene, AnEllipseKeepsItsLongerRadiusFirst) {
    void* const ellipse = qmBlockAddEllipse(model, 0, 0, 1, 3, 0, 1, 2);
    EXPECT_EQ(Get(ellipse, 3264), 3);
    EXPECT_EQ(Get(ellipse, 3277), 0) << "the area of an arc";
    // A sweep next to nothing means the whole ellipse: the start goes to 0 and the area becomes pi
    // * 3 * 1.
    EXPECT_EQ(qmPropPutFloat(ellipse, 3269, 0.0005), 1);
    EXPECT_EQ(Get(ellipse, 3268), 0);
    EXPECT_EQ(qmPropGetBool(ellipse, 3278), 1);
    EXPECT_NEAR(Get(ellipse, 3277), 3 * pi, 1e-12);
    // The shorter radius is held at the longer one, so 4 becomes 3. 3266 is their ratio, and 0.5
    // gives 1.5.
    qmPropPutFloat(ellipse, 3265, 4);
    EXPECT_EQ(Get(ellipse, 3265), 3);
    qmPropPutFloat(ellipse, 3266, 0.5);
    EXPECT_EQ(Get(ellipse, 3265), 1.5);
    EXPECT_EQ(qmPropPutFloat(ellipse, 3264, 0), 0);
}

TEST_F(Scene, RowsOfConstructionLinesHaveFiveDecimals) {
    void* const line = qmBlockAddXline(model, 1.2345678, 0, 3 * pi, 0);
    EXPECT_EQ(Row(line, 3141), u"1.23457");
    EXPECT_NEAR(Get(line, 3144), 3 * pi, 1e-12) << "kept as it was given";
    EXPECT_EQ(Row(line, 3144), u"180.0");
    EXPECT_EQ(Row(line, 3145), u"-1.0");
    EXPECT_FALSE(Entity(line).SetPropValue(3145, u"1"));
}

TEST_F(Scene, CurvesAreStraightWhenTheirTangentsDoNotMeet) {
    // Gives the point where the two tangents meet and the angle there; 180 degrees stands for a
    // straight curve, whose corner is put halfway between the ends.
    const auto corner = [&](double angle0, double x1, double y1, double angle1) {
        void* const curve = qmBlockAddBezier(model, 0, 0, angle0, x1, y1, angle1);
        return Row(curve, 3747) + u" " + Row(curve, 3748) + u" " + Row(curve, 3750);
    };
    EXPECT_EQ(corner(0, 10, 10, pi / 2), u"10.0 0.0 90.0");
    EXPECT_EQ(corner(pi / 2, 10, 0, -pi / 2), u"5.0 0.0 180.0") << "parallel";
    EXPECT_EQ(corner(0, 10, 10, 0), u"5.0 5.0 180.0");
    EXPECT_EQ(corner(pi, 10, 10, pi / 2), u"5.0 5.0 180.0") << "they meet behind the start";

    void* const line = qmBlockAddBezier(model, 0, 0, 0, 3, 4, 0);
    EXPECT_EQ(Row(line, 3749), u"5.0");
    EXPECT_EQ(Row(line, 3743), u"53.13");
    // Together the two edits move the corner to 0, 4, straight above the start, so the direction
    // there turns to 90 degrees.
    EXPECT_TRUE(Entity(line).SetPropValue(3747, u"0"));
    EXPECT_TRUE(Entity(line).SetPropValue(3748, u"4"));
    EXPECT_EQ(Row(line, 3743), u"90.0");
    EXPECT_FALSE(Entity(line).SetPropValue(3749, u"1"));
}

TEST_F(Scene, PointsFollowTheDrawingOrThemselves) {
    void* const point = qmBlockAddPoint(model, 3, 4);
    QmPropDesc row;
    ASSERT_TRUE(Entity(point).GetPropDesc(6, row));
    EXPECT_TRUE(row.disabled);
    row.ListChoices({nullptr, &Entity(point)});
    EXPECT_EQ(row.choices, std::vector<int32_t>({0, 1, 2, 3, 4}));
    // From here on the point has a style of its own, taken over from the drawing, and the row that
    // was disabled can be edited.
    EXPECT_EQ(qmPropPutBool(point, 3105, 1), 1);
    ASSERT_TRUE(Entity(point).GetPropDesc(6, row));
    EXPECT_FALSE(row.read_only);
    EXPECT_EQ(qmPropGetInt(point, 3107), 3) << "the drawing's, now its own";

    void* const styled = qmBlockAddPoint2(model, 3, 4, 34, 1.5);
    // 34 is shape 2 plus 32. Row 3107 shows the shape alone, rows 1 and 2 show the 32 and the 64,
    // while the property gives the sum.
    EXPECT_EQ(Row(styled, 3107), u"2");
    EXPECT_EQ(Row(styled, 1), u"1");
    EXPECT_EQ(Row(styled, 2), u"0");
    EXPECT_TRUE(Entity(styled).SetPropValue(3107, u"4"));
    EXPECT_TRUE(Entity(styled).SetPropValue(2, u"1"));
    EXPECT_EQ(qmPropGetInt(styled, 3107), 4 + 32 + 64);
}

TEST_F(Scene, ATriangleStaysOne) {
    void* const triangle = qmBlockAddFace(model, 0, 0, 0, 0, 1, 0, 0, 0, 1, 5);
    // The fourth point of a triangle repeats the third, so it must follow it on either path, by
    // property or by grip, and cannot be moved alone.
    EXPECT_TRUE(Entity(triangle).SetPropValue(3927, u"7"));
    EXPECT_EQ(Get(triangle, 3930), 7);
    EXPECT_EQ(qmEntPutGrip(triangle, 2, 8, 9), 1);
    EXPECT_EQ(GetPoint(triangle, 3930), CGePoint(8, 9));
    EXPECT_EQ(Get(triangle, 3932), 5) << "the height stays";
    EXPECT_EQ(qmEntPutGrip(triangle, 3, 0, 0), 0);
    EXPECT_EQ(qmPropPutFloat(triangle, 3930, 1), 0);

    void* const quadrilateral = qmBlockAddFace4(model, 0, 0, 0, 0, 4, 0, 0, 4, 4, 0, 0, 4, 0);
    EXPECT_EQ(qmEntPutGrip(quadrilateral, 2, 8, 9), 1);
    EXPECT_EQ(GetPoint(quadrilateral, 3930), CGePoint(0, 4));

    // Hosts ask what is visible, the window shows what is hidden.
    EXPECT_EQ(qmPropPutBool(quadrilateral, 3935, 0), 1);
    EXPECT_EQ(qmPropPutBool(quadrilateral, 3933, 0), 1);
    // The number has a bit for each hidden edge: 1 for 3933 and 4 for 3935. The rows below show
    // the opposite of what the single properties were given.
    EXPECT_EQ(qmPropGetInt(quadrilateral, 3937), 5);
    EXPECT_EQ(Row(quadrilateral, 3933), u"1");
    EXPECT_EQ(Row(quadrilateral, 3934), u"0");
    Show(quadrilateral);
    EXPECT_EQ(CountPoints(View().list), 2u);
}

TEST_F(Scene, OutlinesAreFewCurves) {
    CGeInsertLink flattened;
    // Stretching x alone turns a circle into an ellipse, so it has to be drawn through points
    // instead of as one object.
    flattened.scale_x = 2;
    // A full turn is drawn in 96 steps, which takes 97 points; a half takes 49 and a quarter 25. A
    // curve needs 4 points, or 2 when it is straight.
    const struct {
        const char* name;
        void* entity;
        const CGeInsertLink* chain;
        size_t points;
    } cases[] = {
        {"a circle is one object", qmBlockAddCircle(model, 0, 0, 1, 0), nullptr, 1},
        {"a flattened circle", qmBlockAddCircle(model, 0, 0, 1, 0), &flattened, 97},
        {"an arc is one object", qmBlockAddArc(model, 0, 0, 1, 0, 1), nullptr, 1},
        {"a flattened half circle", qmBlockAddArc(model, 0, 0, 1, 0, pi), &flattened, 49},
        {"ellipse", qmBlockAddEllipse(model, 0, 0, 2, 1, 0, 0, 0), nullptr, 97},
        {"quarter of an ellipse", qmBlockAddEllipse(model, 0, 0, 2, 1, 0, 0, pi / 2), nullptr, 25},
        {"curve", qmBlockAddBezier(model, 0, 0, 0, 10, 10, pi / 2), nullptr, 4},
        {"straight curve", qmBlockAddBezier(model, 0, 0, 0, 10, 10, 0), nullptr, 2},
    };
    for (const auto& c : cases) {
        Show(c.entity, c.chain);
        EXPECT_EQ(CountPoints(View().list), c.points) << c.name;
    }
}

TEST_F(Scene, StretchMovesWhatLiesInTheWindow) {
    // 0, 0 lies in the window, so line, arc and curve move their start and keep their end. For the
    // circle the center decides, although its outline is far outside.
    Block().selection.AddStretchRect({-1, -1, 1, 1});
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    void* const arc = qmBlockAddArc3P(model, 0, 0, 5, 5, 10, 0);
    void* const curve = qmBlockAddBezier(model, 0, 0, 0, 10, 10, pi / 2);
    void* const circle = qmBlockAddCircle(model, 0, 0, 10, 0);
    for (void* entity : {line, arc, curve, circle}) Entity(entity).Stretch({0, -2});
    EXPECT_EQ(GetPoint(line, 3121), CGePoint(0, -2));
    EXPECT_EQ(GetPoint(line, 3124), CGePoint(10, 0));
    ExpectNear(GetPoint(arc, 3238), {0, -2});
    ExpectNear(GetPoint(arc, 3241), {10, 0});
    EXPECT_EQ(Row(curve, 3742), u"-2.0");
    EXPECT_EQ(Row(curve, 3745), u"10.0");
    EXPECT_EQ(GetPoint(circle, 3201), CGePoint(0, -2));
}

TEST_F(Scene, RoundShapesAreExplodedOnlyWhenTheUserWantsIt) {
    // A full turn gives 120 vertices, a half 60 and a quarter 30. The tiny arc still gets 3,
    // though 0.01 is far less than one step of 3 degrees.
    const struct {
        const char* name;
        void* entity;
        int32_t vertices;
        bool closed, filled;
    } cases[] = {
        {"circle", qmBlockAddCircle(model, 3, 4, 2, 1), 120, true, true},
        {"half circle", qmBlockAddArc(model, 3, 4, 2, 1, pi), 60, false, false},
        {"tiny arc", qmBlockAddArc(model, 3, 4, 2, 1, -0.01), 3, false, false},
        {"ellipse", qmBlockAddEllipse(model, 3, 4, 3, 1, 0.5, 0, 0), 120, true, false},
        {"quarter of an ellipse", qmBlockAddEllipse(model, 3, 4, 3, 1, 0.5, 0.4, pi / 2), 30, false, false},
    };
    qmPropPutBool(cases[1].entity, 3248, 1);
    for (const auto& c : cases) EXPECT_EQ(qmEntExplode(c.entity, 0), 0) << c.name;
    // 117 is set through a null handle instead of the drawing's; until then each explosion above
    // returns 0.
    qmPropPutBool(nullptr, 117, 1);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(qmEntExplode(c.entity, 0), 1);
        void* const line = qmBlockGetLastEnt(model);
        EXPECT_EQ(qmPropGetInt(line, 3302), c.vertices);
        EXPECT_EQ(qmPropGetBool(line, 3310), c.closed);
        EXPECT_EQ(qmPropGetBool(line, 3311), c.filled);
    }
}

/// How far something turns has nothing to do with where the drawing counts from.
TEST_F(Scene, TurnsAreNoDirections) {
    // Angles now count clockwise from straight up, so a direction d is shown as 90 - d: the arc's
    // start at 0 as 90, its end at 90 as 0. A sweep ignores the base and only changes its sign.
    qmPropPutFloat(drawing, 427, pi / 2);
    qmPropPutInt(drawing, 428, 1);
    void* const arc = qmBlockAddArc(model, 0, 0, 1, 0, pi / 2);
    EXPECT_EQ(Row(arc, 3235), u"90.0");
    EXPECT_EQ(Row(arc, 3236), u"-90.0");
    EXPECT_EQ(Row(arc, 3237), u"0.0");
    EXPECT_TRUE(Entity(arc).SetPropValue(3236, u"30"));
    // A typed 30 is clockwise, thus -pi / 6, and the end at -30 degrees shows as 90 + 30.
    EXPECT_NEAR(Get(arc, 3236), -pi / 6, 1e-9);
    EXPECT_EQ(Row(arc, 3237), u"120.0");

    void* const curve = qmBlockAddBezier(model, 0, 0, 0, 10, 10, pi / 2);
    EXPECT_EQ(Row(curve, 3750), u"90.0");
    void* const road = qmBlockAddRPlan(model);
    // The road goes right, then down: at 100, 0 it turns by 90 degrees to the right, whichever way
    // the drawing counts its angles.
    for (const CGePoint& at : {CGePoint(0, 0), CGePoint(100, 0), CGePoint(100, -100)}) qmRPlanAddVer(road, at.x, at.y);
    Entity(road).SetPropValue(3782, u"1");
    EXPECT_EQ(Row(road, 3785), u"90.0 Right");
}
