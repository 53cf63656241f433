/*
 * Measures clothoid points against a plain numeric sum, and whole transition curves against arc
 * formulas and against their own sampled way. GeTransCurveSolve fills a CGeTransCurve from the
 * turn, the radius and the two clothoid lengths; GeTransCurvePoint then needs that curve, the
 * corner and the incoming direction to place a point on it. The number of series terms is a global
 * that tests change, so those tests have to run in the fixture that puts it back.
 */
#include "geometry/clothoid.h"
#include "tests/geometry/scales.h"

/// The curve whose direction turns with the square of the way, added up in small steps.
static CGePoint Integrate(double radius, double length, double along) {
    // Taking the direction at the middle of each step leaves an error of about 1e-8 for radius,
    // length and way of 1, which still fits under the smallest bound below, 3e-8. Far fewer steps
    // would not.
    constexpr int steps = 2000;
    CGePoint sum;
    for (int i = 0; i < steps; ++i) {
        const double at = along * (i + 0.5) / steps;
        sum = sum + GeDirFromAngle(at * at / (2 * radius * length)) * (along / steps);
    }
    return sum;
}

struct Clothoid : testing::Test {
    // GeClothoidTerms outlives a test, so a value left behind would change the results of the
    // tests that follow.
    ~Clothoid() override { GeClothoidTerms = 1; }
};

TEST_F(Clothoid, PointsAreAsExactAsTheTermsAllow) {
    // What the first term left out comes to at the largest angle, 0.5.
    const double errors[] = {4e-4, 4e-6, 3e-8};
    for (int terms : {0, 1, 2}) {
        GeClothoidTerms = terms;
        double worst = 0;
        for (double along = 0.05; along <= 1; along += 0.05)
            worst = std::max(worst, GeDistance(Integrate(1, 1, along), GeClothoidPoint(1, 1, along)));
        EXPECT_LT(worst, errors[terms]) << terms;
        // The lower bound shows that the setting has an effect: with 0 terms the worst error has
        // to lie between 2e-5 and 4e-4, so a result that is far too exact fails as well.
        EXPECT_GT(worst, errors[terms] / 20) << terms;
    }
    // A way past the length stops at the end of the clothoid, and a clothoid without length stays
    // at the origin.
    EXPECT_EQ(GeClothoidPoint(100, 40, 0), CGePoint());
    EXPECT_EQ(GeClothoidPoint(100, 40, 50), GeClothoidPoint(100, 40, 40));
    EXPECT_EQ(GeClothoidPoint(100, 0, 50), CGePoint());
}

TEST_F(Clothoid, ACurveWithoutClothoidsIsAnArc) {
    for (bool left : {true, false}) {
        const double side = left ? 1 : -1;
        CGeTransCurve curve;
        // The corner is the origin and the road comes along the x axis. A right angle with radius
        // 10 has tangents of 10 * tan(45 degrees) = 10 and a length of 10 * Pi / 2.
        ASSERT_TRUE(GeTransCurveSolve(left, curve, HalfPi, 10, 0, 0));
        EXPECT_NEAR(curve.tangent1, 10, 1e-12);
        EXPECT_NEAR(curve.tangent2, 10, 1e-12);
        EXPECT_NEAR(curve.total_length, 5 * Pi, 1e-12);
        ExpectNear({-10, 0}, curve.start);
        ExpectNear({0, 10 * side}, curve.end);
        ExpectNear({-10, 10 * side}, curve.center);
        EXPECT_NEAR(curve.external, 10 * (std::sqrt(2.0) - 1), 1e-12);
    }
}

TEST_F(Clothoid, ClothoidsNeedRoomToTurn) {
    CGeTransCurve curve;
    // A clothoid of length 40 at radius 100 turns by 40 / 200 = 0.2, so two of them use up 0.4. A
    // turn of 0.3 is too small for that, and 0.5 leaves 0.1 to the arc.
    EXPECT_FALSE(GeTransCurveSolve(true, curve, 0.3, 100, 40, 40));
    EXPECT_EQ(curve.radius, 100);
    EXPECT_TRUE(GeTransCurveSolve(true, curve, 0.5, 100, 40, 40));
    EXPECT_NEAR(curve.arc_angle, 0.1, 1e-12);
    // These deflections succeed with an empty curve, in which even the flag for left is cleared
    // although the call passes true.
    for (double none : {0.0, -1.0, Nonsense[0], HUGE_VAL}) {
        EXPECT_TRUE(GeTransCurveSolve(true, curve, none, 100, 40, 40));
        EXPECT_TRUE(curve.radius == 0 && curve.length1 == 0 && curve.total_length == 0 && !curve.left) << none;
    }
    CGePoint p;
    double travel = 7;
    // An empty curve has no points, yet both outputs are written: the corner goes to p, and 0
    // replaces the 7 in travel.
    EXPECT_FALSE(GeTransCurvePoint(curve, {3, 4}, 1, 0, p, &travel));
    EXPECT_EQ(p, CGePoint(3, 4));
    EXPECT_EQ(travel, 0);
}

TEST_F(Clothoid, TheWayAlongTheCurveIsSmooth) {
    GeClothoidTerms = 2;
    AtAllScales(300, [](Figures& f) {
        const double deflection = f.Number(0.2, 2.5), radius = f.Length(), direction = f.Angle();
        // Any share of the turn, so that the middle of the way can lie on a clothoid.
        const double share1 = f.Number(0, 0.4), share2 = f.Number(0, 0.4 - share1);
        const CGePoint corner = f.Point();
        CGeTransCurve curve;
        // A clothoid of length share * 2 * radius turns by just share, so refusing is allowed only
        // where both shares together exceed the deflection.
        ASSERT_TRUE(GeTransCurveSolve(f.Flip(), curve, deflection, radius, share1 * 2 * radius, share2 * 2 * radius) ||
                    share1 + share2 > deflection);
        if (share1 + share2 > deflection) return;

        constexpr int steps = 400;
        const double step = curve.total_length / steps;
        CGePoint before, p;
        double travel, travel_before = direction;
        for (int i = 0; i <= steps; ++i) {
            // Without std::min the last step could be rounded past the total length, which is
            // refused.
            ASSERT_TRUE(
                GeTransCurvePoint(curve, corner, direction, std::min(i * step, curve.total_length), p, &travel));
            if (i) {
                // The whole way is below 3 radii, so a chord is shorter than its step by some 2e-6
                // of it at most. The part with the radius leaves room for what the clothoid series
                // omits.
                EXPECT_NEAR(GeDistance(before, p), step, step * 1e-4 + radius * 1e-7 + f.scale.GetSlack()) << i;
                // The chord points midway between the directions at its ends.
                const double chord = std::remainder(GeAngleOfLine(before, p) - travel_before, TwoPi);
                EXPECT_NEAR(chord, std::remainder(travel - travel_before, TwoPi) / 2, step / radius / 5) << i;
            }
            before = p;
            travel_before = travel;
        }
        // From one road onto the other.
        const double out = direction + (curve.left ? deflection : -deflection);
        EXPECT_NEAR(std::remainder(travel - out, TwoPi), 0, 1e-12);
        ExpectNear(GePolarPoint(corner, out, curve.tangent2), p, 10 * f.scale.GetSlack());
        // A negative way stands for the end of the curve.
        ASSERT_TRUE(GeTransCurvePoint(curve, corner, direction, -1, before));
        ExpectNear(before, p, f.scale.GetSlack());
        ASSERT_TRUE(GeTransCurvePoint(curve, corner, direction, 0, p));
        ExpectNear(GePolarPoint(corner, direction, -curve.tangent1), p, 10 * f.scale.GetSlack());
        EXPECT_FALSE(GeTransCurvePoint(curve, corner, direction, curve.total_length + 0.001, p));
    });
}
