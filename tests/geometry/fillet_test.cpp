/*
 * Rounds random corners and rebuilds the arc from the fillet's ends and bulge, to see that it has
 * the radius asked for and touches both legs. The tangent length and the apex distance are then
 * turned back into the radius. Straight, folded and senseless corners must give no fillet.
 */
#include "geometry/fillet.h"
#include "geometry/arc.h"
#include "tests/geometry/scales.h"

TEST(Fillet, TouchesBothLegs) {
    int made = 0;
    AtAllScales(2000, [&](Figures& f) {
        const CGePoint before = f.Point(), corner = f.Point(), after = f.Point();
        const double radius = f.Length(0.01, 0.5), slack = 100 * f.scale.GetSlack();
        double tangent, apex;
        ASSERT_TRUE(GeFilletTangentLength(before, corner, after, radius, &tangent, &apex));
        GeFillet fillet;
        // The tangent runs from the corner along both legs, so the shorter leg decides whether the
        // fillet fits.
        const double room = std::min(GeDistance(before, corner), GeDistance(corner, after));
        ASSERT_EQ(GeFilletCorner(before, corner, after, radius, fillet), tangent <= room);
        CGeArc arc;
        if (tangent > room || !GeArcFromChordHeight(fillet.start, fillet.end, fillet.bulge, arc)) return;
        ++made;
        // A nearly straight corner leaves little chord to tell the radius from.
        const double flat = slack / std::min(1.0, std::fabs(fillet.bulge));
        EXPECT_NEAR(arc.radius, radius, 20 * flat);
        for (const CGeLine& leg : {CGeLine(before, corner), CGeLine(corner, after)})
            EXPECT_NEAR(GeDistPointToLine(arc.center, leg), radius, 20 * flat);
        ExpectNear(arc.GetMidPoint(), fillet.middle, slack);
        EXPECT_NEAR(GeDistance(corner, fillet.start), tangent, slack);
        EXPECT_NEAR(GeDistance(corner, fillet.middle), apex, slack);
        // A positive bulge means a turn to the left, the same sign as the area of the three
        // points.
        EXPECT_EQ(fillet.bulge > 0, GeTriangleArea2(before, corner, after) > 0);

        EXPECT_NEAR(GeFilletRadiusFromTangent(before, corner, after, tangent), radius, radius * 1e-9);
        EXPECT_NEAR(GeFilletRadiusFromApex(before, corner, after, apex), radius, radius * 1e-9);
        // The largest radius there is room for fits.
        EXPECT_TRUE(
            GeFilletCorner(before, corner, after, GeFilletRadiusFromTangent(before, corner, after, room), fillet));
    });
    // Runs without room return early. Of 6000 runs, more than 1000 have to reach the checks, or
    // the test would pass without testing much.
    EXPECT_GT(made, 1000);
}

TEST(Fillet, AStraightCornerHasNone) {
    const CGePoint before(-1, 0), corner(0, 0);
    GeFillet fillet;
    // Straight on, as good as straight on, and a second leg without length.
    for (const CGePoint& after : {CGePoint(1, 0), CGePoint(1, 1e-10), CGePoint(0, 0)}) {
        EXPECT_FALSE(GeFilletCorner(before, corner, after, 0.1, fillet));
        EXPECT_EQ(GeFilletRadiusFromTangent(before, corner, after, 0.5), 0);
        EXPECT_EQ(GeFilletRadiusFromApex(before, corner, after, 0.5), 0);
    }
    // A bend of 1e-8 does count as a corner. In doubles 1 / cos(half the bend) is exactly 1 here,
    // so dividing by what it exceeds 1 by would give infinity.
    EXPECT_LT(GeFilletRadiusFromApex(before, corner, {1, 1e-8}, 0.5), HUGE_VAL);
    // Here the second leg runs back over the first.
    EXPECT_FALSE(GeFilletCorner(before, corner, before, 0.1, fillet));
    for (double bad : {0.0, -1.0, HUGE_VAL, Nonsense[0]}) {
        EXPECT_FALSE(GeFilletCorner(before, corner, {0, 1}, bad, fillet)) << bad;
        EXPECT_FALSE(GeFilletTangentLength(before, corner, {0, 1}, bad, nullptr, nullptr)) << bad;
        EXPECT_EQ(GeFilletRadiusFromTangent(before, corner, {0, 1}, bad), 0) << bad;
    }
}
