// Road plans: their curves, stations and what is refused.
#include "terrain/road_plan.h"
#include "tests/entities/scene.h"

// Checks road plans made of vertices joined by straight lines, with optional curves at the inner
// ones. Each test starts from the same road, (0, 0) to (100, 0) to (100, 100), changes it through
// the qm functions or the entity itself, and then reads back lengths, stations, vertices and
// numbered properties. Stations count along the curved road, so setting a curve moves whatever
// lies behind it. Refused calls are followed by a look at the length or the values, which must not
// have changed.
struct Road : Scene {
    // The members are initialised in the order of their declaration, so the plan must come before
    // its vertices, and these must stand in the order of the road.
    void* const plan = qmBlockAddRPlan(model);
    void* const first = qmRPlanAddVer(plan, 0, 0);
    void* const corner = qmRPlanAddVer(plan, 100, 0);
    void* const last = qmRPlanAddVer(plan, 100, 100);

    QmDbRPlan& Plan() const { return static_cast<QmDbRPlan&>(Entity(plan)); }
    double GetLength() const { return Get(plan, 3771); }

    struct Place {
        int32_t found;
        CGePoint point;
        // Neither -1 nor -7 is expected by a test, so an output that the call leaves unwritten
        // makes the comparison fail.
        double direction = -1;
        int32_t side = -7;
    };
    Place At(double station) const {
        Place p{};
        p.found = qmRPlanGetPoint(plan, station, &p.point.x, &p.point.y, &p.direction, &p.side);
        return p;
    }
};

TEST_F(Road, CurvesAndStations) {
    EXPECT_EQ(GetLength(), 200);
    EXPECT_EQ(qmRPlanSetCurve(corner, 50, 0, 0), 1);
    // The turn is a right angle, so the tangents are 50 * tan(45°) = 50 long: 200 - 2 * 50 + 50 *
    // Pi / 2 = 178.54.
    EXPECT_NEAR(GetLength(), 178.5398163397, 1e-9);
    struct Case {
        const char* name;
        double station;
        CGePoint point;
        double direction;
        int32_t side;
    };
    // The curve runs from station 50 to 50 + 78.54 = 128.54, and both of its ends count as curve.
    // Its middle is at 50 + 39.27 and lies on the circle around (50, 50). The side is 1 in a curve
    // to the left and 0 on a straight line.
    const Case cases[] = {{"start", 0, {0, 0}, 0, 0},
                          {"on the first line", 20, {20, 0}, 0, 0},
                          {"where the curve begins", 50, {50, 0}, 0, 1},
                          {"the middle of the curve", 89.2699081699, {85.3553390593, 14.6446609407}, Pi / 4, 1},
                          {"where it ends", 128.5398163397, {100, 50}, Pi / 2, 1},
                          {"on the second line", 138.5398163397, {100, 60}, Pi / 2, 0},
                          {"end", 178.5398163397, {100, 100}, Pi / 2, 0}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Place p = At(c.station);
        EXPECT_EQ(p.found, 1);
        ExpectNear(p.point, c.point, 1e-9);
        EXPECT_NEAR(p.direction, c.direction, 1e-5);
        EXPECT_EQ(p.side, c.side);
    }
    for (double station : {-1.0, 179.0, std::nan("")}) EXPECT_EQ(At(station).found, 0);

    double x, y, station, distance;
    // The point lies to the right of the first line, and the distance is positive all the same.
    EXPECT_EQ(qmRPlanGetDist(plan, 25, -10, &x, &y, &station, &distance), 1);
    ExpectNear({x, y}, {25, 0});
    EXPECT_NEAR(station, 25, 1e-9);
    EXPECT_NEAR(distance, 10, 1e-9);

    EXPECT_EQ(qmRPlanSetCurve(corner, 50, 20, 20), 1);
    EXPECT_NEAR(GetLength(), 177.9007380228, 1e-9);
    // Each clothoid turns by 20 / (2 * 50) = 0.2, and the tangents grow to 60.32. The curve
    // therefore begins at station 39.68, and 20 further on, at 59.68, the first clothoid meets the
    // arc.
    ExpectNear(At(59.6804608415).point, {59.6006089897, 1.3295286580}, 1e-6);

    // To the right, the side is the other one.
    qmRPlanSetCurve(corner, 0, 0, 0);
    EXPECT_EQ(GetLength(), 200);
    qmRPlanSetPos(last, 100, -100);
    EXPECT_EQ(qmRPlanSetCurve(corner, 50, 0, 0), 1);
    EXPECT_EQ(At(80).side, -1);
    EXPECT_LT(At(80).point.y, 0);
}

TEST_F(Road, FindsTheStationsOfWideCurves) {
    qmRPlanSetPos(corner, 4000, 0);
    qmRPlanSetPos(last, 7300, 2260);
    // If the curve were refused, the loop below would run along two straight lines and say nothing
    // about clothoids.
    ASSERT_EQ(qmRPlanSetCurve(corner, 5000, 400, 400), 1);
    for (double station = 0; station < GetLength(); station += 17) {
        const Place at = At(station);
        // A point 30 to the left of the road, at right angles to it. That is far less than the
        // radius of 5000, so the way back must lead to the same station.
        const CGePoint beside = at.point + GeVector(at.direction + HalfPi, 30);
        CGePoint near;
        double found, distance;
        EXPECT_EQ(qmRPlanGetDist(plan, beside.x, beside.y, &near.x, &near.y, &found, &distance), 1);
        ExpectNear(near, at.point, 1e-6);
        EXPECT_NEAR(found, station, 1e-6);
        EXPECT_NEAR(distance, 30, 1e-6);
    }
}

TEST_F(Road, RefusesWhatDoesNotFit) {
    for (void* end : {first, last}) EXPECT_EQ(qmRPlanSetCurve(end, 10, 0, 0), 0);
    struct Case {
        const char* name;
        double radius, clothoid1, clothoid2;
    };
    // A radius of 100 needs tangents of 100, which is the whole line and already too much. With a
    // radius of 10 each clothoid of 20 turns by 1, together 2, but the corner turns by just 1.57.
    const Case cases[] = {{"as long as the line", 100, 0, 0}, {"clothoids that turn too far", 10, 20, 20},
                          {"a negative radius", -50, 0, 0},   {"a negative length", 50, -20, 0},
                          {"no number", std::nan(""), 0, 0},  {"an endless clothoid", 50, 0, HUGE_VAL}};
    for (const Case& c : cases) EXPECT_EQ(qmRPlanSetCurve(corner, c.radius, c.clothoid1, c.clothoid2), 0) << c.name;
    EXPECT_EQ(GetLength(), 200);

    qmRPlanSetCurve(corner, 50, 0, 0);
    // The tangent of 50 no longer fits on a second line of 40. Moving the vertex and dragging its
    // grip are both refused, and the road stays as it was; a line of 60 is long enough.
    EXPECT_EQ(qmRPlanSetPos(last, 100, 40), 0);
    EXPECT_EQ(qmEntPutGrip(plan, 2, 100, 40), 0);
    EXPECT_NEAR(GetLength(), 178.5398163397, 1e-9);
    EXPECT_EQ(qmEntPutGrip(plan, 2, 100, 60), 1);
    ExpectNear(At(GetLength()).point, {100, 60});
}

TEST_F(Road, VerticesComeAndGo) {
    EXPECT_EQ(qmRPlanGetFirstVer(plan), first);
    EXPECT_EQ(qmRPlanGetNextVer(plan, first), corner);
    EXPECT_EQ(qmRPlanGetPrevVer(plan, last), corner);
    EXPECT_EQ(qmRPlanGetLastVer(plan), last);
    EXPECT_EQ(qmRPlanGetPrevVer(plan, first), nullptr);
    EXPECT_EQ(qmRPlanGetNextVer(plan, last), nullptr);
    EXPECT_EQ(qmRPlanGetVer(plan, 3), nullptr);
    EXPECT_EQ(qmRPlanGetVer(plan, -1), nullptr);

    void* const other = qmBlockAddRPlan(model);
    EXPECT_EQ(qmRPlanDeleteVer(other, corner), 0) << "it belongs to another road";
    EXPECT_EQ(qmRPlanGetDist(other, 0, 0, nullptr, nullptr, nullptr, nullptr), 0);

    // A deleted vertex makes the one before it the current one.
    EXPECT_EQ(qmPropGetInt(plan, 3782), 2);
    EXPECT_EQ(qmRPlanDeleteVer(plan, last), 1);
    EXPECT_EQ(qmPropGetInt(plan, 3782), 1);
    // The handle of a deleted vertex is refused.
    EXPECT_EQ(qmRPlanSetPos(last, 5, 5), 0);
    EXPECT_EQ(qmRPlanDeleteVer(plan, first), 1);
    EXPECT_EQ(qmRPlanGetVer(plan, 0), corner);
    EXPECT_EQ(qmRPlanDeleteVer(plan, corner), 0) << "the last one that is left";
    EXPECT_EQ(qmRPlanGetDist(plan, 0, 0, nullptr, nullptr, nullptr, nullptr), 0) << "a point is no road";
    // Null in place of a vertex removes them all, even the last one that could not be deleted by
    // its handle.
    EXPECT_EQ(qmRPlanDeleteVer(plan, nullptr), 1);
    EXPECT_EQ(qmPropGetInt(plan, 3781), 0);
    EXPECT_EQ(qmPropGetInt(plan, 3782), -1);
    EXPECT_EQ(Row(plan, 3783), u"");
    qmRPlanAddVer(plan, 1, 2);
    EXPECT_EQ(Row(plan, 3783), u"1.0");
}

TEST_F(Road, ACurveThatLosesItsPlaceGoes) {
    void* const end = qmRPlanAddVer(plan, 200, 100);
    EXPECT_EQ(qmRPlanSetCurve(corner, 20, 0, 0), 1);
    // The two curves share the line between them, which is 100 long: 20 + 70 fits, 20 + 85 does
    // not.
    EXPECT_EQ(qmRPlanSetCurve(last, 70, 0, 0), 1);
    EXPECT_EQ(qmRPlanSetCurve(last, 85, 0, 0), 0) << "the tangents would overlap";
    // The vertex before it becomes the end of the road and loses its curve, while the one at the
    // corner stays.
    qmRPlanDeleteVer(plan, end);
    qmPropPutInt(plan, 3782, 1);
    EXPECT_EQ(Get(plan, 3787), 20);
    qmPropPutInt(plan, 3782, 2);
    EXPECT_EQ(Get(plan, 3797), 0) << "there is no curve at the end";
}

TEST_F(Road, ValuesOfTheCurrentVertex) {
    qmRPlanSetCurve(corner, 50, 20, 20);
    EXPECT_EQ(qmPropPutInt(plan, 3782, 3), 0);
    EXPECT_EQ(qmPropPutInt(plan, 3782, 1), 1);
    EXPECT_NEAR(Get(plan, 3785), Pi / 2, 1e-12);
    EXPECT_NEAR(Get(plan, 3786), Pi / 2, 1e-12);
    // The two clothoids and the arc make up the whole turn: 0.2 + 1.17 + 0.2.
    EXPECT_NEAR(Get(plan, 3790) + Get(plan, 3791) + Get(plan, 3792), Pi / 2, 1e-12);
    EXPECT_NEAR(Get(plan, 3796) + Get(plan, 3797), 100, 1e-9) << "the line and the tangent";
    EXPECT_NEAR(Get(plan, 3801) - Get(plan, 3800), Get(plan, 3795), 1e-9);
    EXPECT_TRUE(Row(plan, 3785).ends_with(u" Left"));
    // An index beyond the last vertex leaves the current one as it is.
    Entity(plan).SetPropValue(3782, u"7");
    EXPECT_EQ(qmPropGetInt(plan, 3782), 1);
    Entity(plan).SetPropValue(3782, u"0");
    EXPECT_EQ(Row(plan, 3785).find(u' '), std::u16string::npos);
    EXPECT_EQ(Entity(plan).GetPropCount(), 26);
}

TEST_F(Road, IsUndoneWithTheHandlesOfItsVertices) {
    qmRPlanSetCurve(corner, 50, 0, 0);
    const auto before = Plan().TakeValue();
    Plan().InsertVertex(1, {{50, 0}});
    qmRPlanDeleteVer(plan, last);
    // Swapping works both ways: the plan gets its old state, and the value keeps the changed one,
    // so that the second swap does the edit again. That one has vertices at 0, 50 and 100, hence
    // the length of 100.
    Plan().SwapValue(*before);
    EXPECT_NEAR(GetLength(), 178.5398163397, 1e-9);
    EXPECT_EQ(qmRPlanGetVer(plan, 0), first);
    Plan().SwapValue(*before);
    EXPECT_EQ(GetLength(), 100);
    // A preview that ends after vertices have gone.
    const auto kept = Plan().TakeValue();
    qmRPlanDeleteVer(plan, qmRPlanGetLastVer(plan));
    // The kept value has three vertices and the plan two; putting it back does not bring the
    // deleted one to life again.
    Plan().PutValue(*kept);
    EXPECT_EQ(qmPropGetInt(plan, 3781), 2);
}

TEST_F(Road, FindsVerticesAndStraightLines) {
    qmRPlanSetCurve(corner, 50, 0, 0);
    CGePoint foot;
    EXPECT_EQ(Plan().FindVertexAt({101, 1}, 2), 1u);
    // A vertex exactly as far away as the reach is not found.
    EXPECT_EQ(Plan().FindVertexAt({102, 0}, 2), QmDbRPlan::None);
    EXPECT_EQ(Plan().FindStraightAt({20, 1}, 2, foot), 0u);
    ExpectNear(foot, {20, 0});
    // The first straight piece ends at x = 50, where the tangent of the curve begins.
    EXPECT_EQ(Plan().FindStraightAt({60, 1}, 2, foot), QmDbRPlan::None) << "the curve has begun";
    EXPECT_EQ(Plan().FindStraightAt({99, 70}, 2, foot), 1u);
}

TEST_F(Road, IsDrawnWithMarkersToTheInside) {
    qmRPlanSetCurve(corner, 50, 0, 0);
    qmPropPutBool(plan, 3772, 0);
    ExpectNear(Show(plan), {0, 0, 100, 100});
    qmPropPutBool(plan, 3772, 1);
    // With the markers on, the box grows by 3 below the first line and by 3 to the right of the
    // second.
    ExpectNear(Show(plan), {0, -3, 103, 100});
}
