// rectangle_test.cpp: rectangles, and the polylines they can become.
#include "tests/entities/scene.h"

#include <numbers>

using std::numbers::pi;

struct Rectangles : Scene {
    void* Make() const { return qmBlockAddRect(model, 0, 0, 10, 4, 0, 0); }
    static CGePoint GetSize(void* rect) { return GetPoint(rect, 3374); }
};

TEST_F(Rectangles, HaveRoundOrCutCorners) {
    void* const rect = qmBlockAddRect2(model, 0, 0, 10, 4, 1, 0);
    EXPECT_EQ(GetPoint(rect, 3371), CGePoint(5, 2));
    // Straight sides of 2 * (8 + 2) and a full circle of radius 1 give 20 + 2 pi; the area is 40 -
    // 4 + pi.
    EXPECT_NEAR(Get(rect, 3381), 26.283185307179586, 1e-12);
    EXPECT_NEAR(Get(rect, 3382), 39.14159265358979, 1e-12);
    ExpectNear(Show(rect), {0, 0, 10, 4}, 1e-6);
    double x[8], y[8], bulge[8];
    ASSERT_EQ(qmRectGetPolyline(rect, x, y, bulge), 8);
    EXPECT_EQ(CGePoint(x[0], y[0]), CGePoint(1, 0));
    // The outline runs clockwise, here from 1, 0 to 0, 1. A bulge is the tangent of a quarter of
    // the arc's angle, negative for clockwise, and this arc is a quarter circle.
    EXPECT_NEAR(bulge[0], -std::tan(pi / 8), 1e-8);
    EXPECT_EQ(bulge[1], 0);
    EXPECT_EQ(qmPropPutBool(rect, 3378, 1), 1);
    EXPECT_NEAR(Get(rect, 3381), 25.6568542496, 1e-9);
    EXPECT_NEAR(Get(rect, 3382), 38, 1e-12);
    EXPECT_EQ(qmPropPutFloat(rect, 3377, 3), 1);
    EXPECT_EQ(Get(rect, 3377), 2) << "half the smaller side";
    EXPECT_EQ(qmPropPutFloat(rect, 3374, 0), 0);
    EXPECT_EQ(qmRectGetPolyline(Make(), x, y, bulge), 4);
    EXPECT_EQ(qmRectGetPolyline(qmBlockAddCircle(model, 0, 0, 1, 0), x, y, bulge), 0);
}

TEST_F(Rectangles, AreOffsetWhileSomethingIsLeft) {
    void* const rect = Make();
    // Each side moves by the distance, so -2 would leave 6 by 0 and is refused.
    EXPECT_EQ(qmEntOffset(rect, -2), 0);
    EXPECT_EQ(qmEntOffset(rect, -1), 1);
    EXPECT_EQ(GetSize(qmBlockGetLastEnt(model)), CGePoint(8, 2));
    double distance;
    EXPECT_TRUE(Entity(rect).OffsetDistanceTo({0, 5}, distance));
    EXPECT_NEAR(distance, 3, 1e-12);
    // The slant of a cut corner, too, is as far away as asked.
    qmPropPutFloat(rect, 3377, 1);
    qmPropPutBool(rect, 3378, 1);
    // The sides grow to 14 by 8 and the cut from 1 to about 2.17, for 4.5, 1.5, the middle of the
    // old slant, has to lie 2 inside the new one.
    EXPECT_EQ(qmEntOffset(rect, 2), 1);
    EXPECT_TRUE(Entity(qmBlockGetLastEnt(model)).OffsetDistanceTo({4.5, 1.5}, distance));
    EXPECT_NEAR(distance, -2, 1e-12);
}

TEST_F(Rectangles, GripsChangeTheSizeAboutTheMiddle) {
    // A side becomes twice the grip's distance from the middle. Grip 4 keeps the proportions by
    // the larger factor: 6, 6 asks for 1.2 and 3, giving 30 by 12. Grips 3 and 9 change one side
    // only, and a grip put on the middle changes nothing.
    const struct {
        int32_t grip;
        CGePoint to, size;
    } cases[] = {
        {4, {10, 3}, {20, 8}},  {4, {6, 6}, {30, 12}}, {3, {-7, 9}, {14, 4}},
        {9, {9, -5}, {10, 10}}, {2, {0, 0}, {10, 4}},
    };
    for (const auto& c : cases) {
        void* const rect = Make();
        EXPECT_EQ(qmEntPutGrip(rect, c.grip, c.to.x, c.to.y), 1);
        ExpectNear(GetSize(rect), c.size);
        EXPECT_EQ(GetPoint(rect, 3371), CGePoint(0, 0));
    }
}

TEST_F(Rectangles, StayWhatTheyAreWhenMirrored) {
    void* const rect = qmBlockAddRect(model, 0, 0, 10, 4, pi / 6, 0);
    qmPropPutFloat(rect, 3377, 1);
    qmEntMirror(rect, 0, 0, 1, 0);
    EXPECT_NEAR(Get(rect, 3376), 11 * pi / 6, 1e-12);
    // A negative factor counts by its size, so neither the sides nor the corner radius turn
    // negative.
    EXPECT_EQ(qmEntScale(rect, 0, 0, -1), 1);
    EXPECT_EQ(GetSize(rect), CGePoint(10, 4));
    EXPECT_EQ(Get(rect, 3377), 1);
}

TEST_F(Rectangles, BecomePolylinesWithTheSameOutline) {
    void* const rect = qmBlockAddRect2(model, 0, 0, 10, 4, 1, 1);
    EXPECT_EQ(qmEntExplode(rect, 0), 1);
    void* const line = qmBlockGetLastEnt(model);
    EXPECT_EQ(qmPropGetInt(line, 3302), 8);
    EXPECT_EQ(qmPropGetBool(line, 3311), 1);
    // Equal areas show that the bulges kept the corners round: with straight ones it would be 38,
    // not 39.14.
    EXPECT_NEAR(Get(line, 3309), Get(rect, 3382), 1e-6);
}
