/*
 * Checks angles, polar points, mirroring, rotation and nested insertions of points, and finally
 * the borders and scaling of a box. Tables of cases hold exact results and limits, while
 * AtAllScales repeats a comparison with complex numbers on random figures, with a slack taken from
 * the scale. Angles are in radians, counterclockwise from the x axis. In the cache test the order
 * of the calls matters, as one call is meant to disturb the next.
 */
#include "geometry/box.h"
#include "tests/geometry/scales.h"

#include <complex>

TEST(Point, DirectionsAreExactOnTheAxesAndBelowAFullTurn) {
    struct Case {
        CGePoint to;
        double angle;
    };
    const Case cases[] = {{{0, 0}, 0},
                          {{3, 0}, 0},
                          {{0, 5}, HalfPi},
                          {{-3, 0}, Pi},
                          {{0, -1}, ThreeHalfPi},
                          {{1, 1}, Pi / 4},
                          {{-1, -1}, 5 * Pi / 4},
                          {{1, -1e-30}, 0}};
    // In the last case the angle is -1e-30, and adding a full turn to it rounds to TwoPi itself,
    // which has to come out as 0.
    for (const Case& c : cases) EXPECT_EQ(GeAngleOfLine({}, c.to), c.angle) << c.to.x << ", " << c.to.y;
    EXPECT_DOUBLE_EQ(GeAngleOfLine({}, {1, -1}), 7 * Pi / 4);
    for (double bad : Nonsense) {
        // A comparison with NaN is false, so this also demands that a NaN going in does not come
        // out.
        EXPECT_TRUE(GeAngleOfLine({}, {bad, 1}) >= 0);
        EXPECT_TRUE(GeDistance({1, 2}, {bad, 1}) >= 0);
    }
}

TEST(Point, AngleAtVertexRunsFromBToA) {
    EXPECT_DOUBLE_EQ(GeAngleAtVertex({}, {0, 1}, {1, 0}), HalfPi);
    EXPECT_DOUBLE_EQ(GeAngleAtVertex({}, {1, 0}, {0, 1}), ThreeHalfPi);
    EXPECT_EQ(GeDeflectionAtVertex({}, {-1, 0}, {1, 0}), 0);
}

TEST(Point, NormalizedAnglesSnapToZero) {
    // Angles just above zero or just below a full turn become 0, and so do those that are not
    // finite. So does -2e6, although its remainder would be about 0.715.
    const std::pair<double, double> cases[] = {{-HalfPi, ThreeHalfPi}, {7 * Pi, Pi},     {TwoPi, 0},
                                               {TwoPi - 1e-7, 0},      {5e-7, 0},        {-2e6, 0},
                                               {HUGE_VAL, 0},          {Nonsense[0], 0}, {2, 2}};
    for (const auto& [angle, normal] : cases) EXPECT_NEAR(GeNormalizeAngle(angle), normal, 1e-12) << angle;
}

TEST(Point, TheAngleCacheIsNeverStale) {
    const CGePoint once = GePolarPoint({1, 2}, 0.7, 3);
    GeSignedDistAlong({1, 1}, {0, 0}, 2.5);
    EXPECT_EQ(GePolarPoint({1, 2}, 0.7, 3), once);
    // NaN is unequal even to itself, so a cache that compares angles must not let this call spoil
    // the next ones.
    GePolarPoint({}, Nonsense[0], 1);
    ExpectNear(GePolarPoint({}, 0, 1), {1, 0});
    ExpectNear(GePolarPoint({1, 2}, 0.7, 3), once);
    EXPECT_EQ(GeSignedDistAlong({0, 0}, {1, 0}, 0), -1);
    EXPECT_EQ(GeSignedDistAlong({0, 0}, {1, 0}, Pi), 1);
}

TEST(Point, MirrorsAboutALine) {
    struct Case {
        CGePoint a, b, from, to;
    };
    const Case cases[] = {{{2, 0}, {2, 9}, {5, 7}, {-1, 7}},
                          {{0, 1}, {9, 1}, {5, 7}, {5, -5}},
                          {{0, 0}, {1, 1}, {2, 0}, {0, 2}},
                          {{500000, 5000000}, {500100, 5000000.0000001}, {500050, 5000010}, {500050, 4999990}}};
    for (const Case& c : cases) {
        CGePoint p = c.from;
        GeMirrorPoint(c.a, c.b, p);
        ExpectNear(c.to, p, 1e-6);
    }
    CGePoint p(2, 0);
    GeMirrorPointSlope(p, 1, 0);
    ExpectNear({0, 2}, p);
}

TEST(Point, RotationAndMirrorAgreeWithComplexNumbers) {
    using Complex = std::complex<long double>;
    const auto complex = [](const CGePoint& p) { return Complex(p.x, p.y); };
    const auto point = [](const Complex& z) { return CGePoint(double(z.real()), double(z.imag())); };
    AtAllScales(1000, [&](Figures& f) {
        const CGePoint a = f.Point(), b = f.Point(), p = f.Point();
        const double angle = f.Angle();
        ExpectNear(point(complex(a) + (complex(p) - complex(a)) * std::polar(1.0L, (long double)angle)),
                   GeRotatedPoint(a, p, angle), f.scale.GetSlack());

        const Complex along = complex(b) - complex(a);
        CGePoint mirrored = p;
        GeMirrorPoint(a, b, mirrored);
        // Dividing by the line's direction turns the line onto the real axis, conj mirrors there,
        // and the product turns it back. With a = 0, b = 1+i and p = 2, the quotient is 1-i, its
        // conjugate 1+i, and the result 2i.
        ExpectNear(point(complex(a) + std::conj((complex(p) - complex(a)) / along) * along), mirrored,
                   f.scale.GetSlack());
        // A direction goes the same way as the points.
        CGePoint ahead = GePolarPoint(p, angle, f.scale.size);
        GeMirrorPoint(a, b, ahead);
        ExpectNear(ahead, GePolarPoint(mirrored, GeMirrorAngle(a, b, angle), f.scale.size), 4 * f.scale.GetSlack());
    });
}

TEST(Point, NestedInsertionsApplyTheInnerOneFirst) {
    CGeInsertLink inner, outer;
    inner.base = {1, 0};
    inner.scale_x = 2;
    inner.insertion = {10, 0};
    inner.next = &outer;
    outer.SetRotation(HalfPi);
    EXPECT_EQ(GeTransformedPoint(nullptr, {3, 4}), CGePoint(3, 4));
    // The inner one gives (3 - 1) * 2 + 10 = 14, so 14,4, and the quarter turn makes it -4,14. The
    // other order would end at 0,3.
    ExpectNear({-4, 14}, GeTransformedPoint(&inner, {3, 4}));
}

TEST(Box, BordersAndScaling) {
    // The corners are given out of order and have to be sorted. A point on the border is not
    // contained, yet boxes that share just a corner overlap.
    const CGeRect box(5, 1, 2, 4);
    EXPECT_EQ(box.GetLowerLeft(), CGePoint(2, 1));
    EXPECT_FALSE(box.ContainsPoint({2, 2}));
    EXPECT_TRUE(box.Overlaps({5, 4, 9, 9}));
    EXPECT_FALSE(box.Overlaps({5.1, 4, 9, 9}));

    struct Case {
        double factor;
        bool about_center;
        CGeRect result;
    };
    const Case cases[] = {
        {2, true, {-1, -1, 3, 3}}, {2, false, {0, 0, 4, 4}}, {0, true, {0, 0, 2, 2}}, {-1, false, {0, 0, 2, 2}}};
    for (const Case& c : cases) {
        CGeRect scaled(0, 0, 2, 2);
        scaled.Scale(c.factor, c.about_center);
        EXPECT_EQ(scaled, c.result) << c.factor;
    }
}
