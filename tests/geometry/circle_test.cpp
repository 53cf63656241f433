/*
 * Checks circles, the points on their outline, their crossing with boxes and the tangent lines
 * that touch them. Fixed cases with known answers come first in the tangent tests, and random
 * circles at many scales then check what defines a tangent: its distance from the centre and its
 * right angle to the radius.
 */
#include "geometry/circle.h"
#include "geometry/line.h"
#include "tests/geometry/scales.h"

TEST(Circle, SizesOnlyFromSizes) {
    CGeCircle circle({1, 1}, 3);
    // A radius of 0 is refused but the centre still moves, so the radius is 3 in the loop below.
    circle.Set({2, 2}, 0);
    EXPECT_EQ(circle.center, CGePoint(2, 2));
    for (double bad : {0.0, -1.0, HUGE_VAL, Nonsense[0]}) {
        // The calls are chained with ||, so each one runs only if those before it returned false.
        EXPECT_FALSE(circle.SetRadius(bad) || circle.SetDiameter(bad) || circle.SetCircumference(bad) ||
                     circle.SetArea(bad));
        // A factor of -1 is a valid mirroring, so 0 takes its place among the bad ones.
        circle.Scale({}, bad == -1 ? 0 : bad, 5);
        EXPECT_EQ(circle.radius, 3) << bad;
    }
    // The radius follows the size of the x factor, 3 * 2 = 6, while the centre takes both. It
    // lands on (4, -6) only if the refused scalings left it at (2, 2).
    circle.Scale({}, 2, -3);
    EXPECT_EQ(circle.radius, 6);
    EXPECT_EQ(circle.center, CGePoint(4, -6));
    EXPECT_TRUE(circle.SetCircumference(TwoPi) && std::fabs(circle.radius - 1) < 1e-15);
    EXPECT_TRUE(circle.SetArea(4 * Pi) && std::fabs(circle.radius - 2) < 1e-15);
}

TEST(Circle, PointsRunClockwiseFromTheRight) {
    std::vector<CGePoint> points;
    // Three points are too few, and the circle gives eight.
    CGeCircle({}, 1).GetPoints(3, points);
    const double d = std::sqrt(0.5);
    const CGePoint eight[] = {{1, 0}, {d, -d}, {0, -1}, {-d, -d}, {-1, 0}, {-d, d}, {0, 1}, {d, d}};
    ASSERT_EQ(points.size(), 8u);
    for (int i = 0; i < 8; ++i) ExpectNear(eight[i], points[static_cast<size_t>(i)]);

    // With and without the table, in quarters and in one go.
    const CGeCircle circle({5e6, -5e6}, 1000);
    // 9 and 90 don't divide by four, the others do. Doubles near 5e6 lie about 9e-10 apart, so the
    // 5e-9 below allows only a few steps of rounding.
    for (int count : {8, 9, 12, 16, 20, 32, 64, 90, 120, 128, 360}) {
        circle.GetPoints(count, points);
        ASSERT_EQ(points.size(), static_cast<size_t>(count));
        for (int i = 0; i < count; ++i)
            ExpectNear(GePolarPoint(circle.center, -i * TwoPi / count, 1000), points[static_cast<size_t>(i)], 5e-9);
    }
}

TEST(Circle, MeetsABox) {
    struct Case {
        const char* name;
        CGeRect box;
        bool meets;
    };
    // The outline has to meet the box, so neither figure may simply contain the other, but
    // touching counts. The far corner of the box close to the outline is 0.996 from the centre,
    // still inside; the corner at (0.8, 0.8) is 1.13 away, outside.
    const Case cases[] = {{"one corner inside", {0.5, 0.5, 2, 2}, true},
                          {"box inside", {-0.5, -0.5, 0.5, 0.5}, false},
                          {"box inside, close to the outline", {0.98, 0.14, 0.985, 0.15}, false},
                          {"bar across", {-2, -0.1, 2, 0.1}, true},
                          {"circle inside", {-2, -2, 2, 2}, false},
                          {"touches a side", {1, -1, 2, 1}, true},
                          {"outline bulges in", {0.9999, -0.1, 2, 0.1}, true},
                          {"beside a corner", {0.8, 0.8, 2, 2}, false}};
    for (const Case& c : cases) EXPECT_EQ(CGeCircle({}, 1).CrossesRect(c.box), c.meets) << c.name;
}

TEST(Circle, TangentsFromAPointAreSquareToTheRadius) {
    CGePoint points[2];
    ASSERT_TRUE(GeTangentPointsOfCircle({2, 0}, {{}, 1}, points));
    ExpectNear({0.5, -std::sqrt(0.75)}, points[0]);
    ExpectNear({0.5, std::sqrt(0.75)}, points[1]);
    EXPECT_FALSE(GeTangentPointsOfCircle({1, 0}, {{}, 1}, points));
    AtAllScales(500, [](Figures& f) {
        const CGeCircle circle(f.Point(), f.Length());
        const CGePoint from = f.Point();
        CGePoint touching[2];
        const double distance = GeDistance(from, circle.center);
        // A point on the circle or inside it has no tangents, and the two points are then not
        // looked at.
        ASSERT_EQ(GeTangentPointsOfCircle(from, circle, touching), distance > circle.radius);
        if (distance <= circle.radius) return;
        for (const CGePoint& p : touching) {
            EXPECT_NEAR(GeDistance(circle.center, p), circle.radius, f.scale.GetSlack());
            const CGePoint spoke = p - circle.center, way = from - p;
            // The product of two lengths grows with the square of the scale, so the slack is
            // multiplied by a length.
            EXPECT_NEAR(spoke.x * way.x + spoke.y * way.y, 0, 2 * f.scale.GetSlack() * distance);
        }
        // Fixes the order of the two points: seen from the given point, the first lies
        // counterclockwise from the centre.
        EXPECT_GT(GeTriangleArea2(from, circle.center, touching[0]), 0);
    });
}

TEST(Circle, CommonTangentsTouchBothCircles) {
    CGePoint points[8];
    // Four lines of two points each. The first point of a pair lies on the second circle, the next
    // on the first circle.
    EXPECT_EQ(GeCircleTangentLines({{3, 0}, 1}, {{}, 1}, points), 8);
    ExpectNear({0, 1}, points[0]);
    ExpectNear({3, 1}, points[1]);
    // Overlapping circles keep only the two outer tangents, and a circle inside the other has
    // none.
    EXPECT_EQ(GeCircleTangentLines({{1.5, 0}, 1}, {{}, 1}, points), 4);
    EXPECT_EQ(GeCircleTangentLines({{1, 0}, 3}, {{}, 1}, points), 0);
    EXPECT_EQ(GeCircleTangentLines({{Nonsense[0], 0}, 3}, {{}, 1}, points), 0);
    AtAllScales(500, [](Figures& f) {
        const CGeCircle a(f.Point(), f.Length()), b(f.Point(), f.Length());
        CGePoint found[8];
        const int count = GeCircleTangentLines(a, b, found);
        const double distance = GeDistance(a.center, b.center), slack = 10 * f.scale.GetSlack();
        EXPECT_EQ(count, distance <= std::fabs(a.radius - b.radius) ? 0 : distance <= a.radius + b.radius ? 4 : 8);
        for (int i = 0; i < count; i += 2) {
            EXPECT_NEAR(GeDistance(b.center, found[i]), b.radius, slack);
            EXPECT_NEAR(GeDistance(a.center, found[i + 1]), a.radius, slack);
            // Too close together they show no direction.
            if (GeDistance(found[i], found[i + 1]) < 0.1 * f.scale.size) continue;
            // The line is drawn through two rounded points and extends their error, hence the
            // wider slack.
            EXPECT_NEAR(GeDistPointToLine(a.center, {found[i], found[i + 1]}), a.radius, 20 * slack);
            EXPECT_NEAR(GeDistPointToLine(b.center, {found[i], found[i + 1]}), b.radius, 20 * slack);
        }
    });
}
