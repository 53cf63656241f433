/*
 * Checks quadratic pieces, glyph outlines, cubic spans and natural splines. Divide works out
 * reference points for the quadratic and cubic curves; the natural spline has no such reference
 * and is tested by how it bends, taken from neighbouring points. The counts asserted before the
 * points are read show which ends a call includes.
 */
#include "geometry/spline.h"
#include "tests/geometry/scales.h"

/// The curve by repeated division, the slow and certain way.
static CGePoint Divide(std::vector<CGePoint> points, double t) {
    // A round replaces each point but the last by the one at t on the way to its successor, then
    // drops the last. From 0,0 1,1 2,0 at t = 0.5 come 0.5,0.5 and 1.5,0.5, then 1,0.5. The list
    // must not be empty.
    for (; points.size() > 1; points.pop_back())
        for (size_t i = 0; i + 1 < points.size(); ++i) points[i] = CGeLine(points[i], points[i + 1]).PointAt(t);
    return points[0];
}

TEST(Spline, QuadraticPieces) {
    AtAllScales(100, [](Figures& f) {
        const CGePoint a = f.Point(), b = f.Point(), c = f.Point();
        GeSplineBuffer open, whole;
        // The appended piece leaves out its end, so that a next piece can begin there without a
        // double point.
        ASSERT_TRUE(GeAppendQuadBezier(a, b, c, 10, open));
        GeQuadBezierPoints(a, b, c, 11, whole);
        ASSERT_EQ(open.size(), 10u);
        ASSERT_EQ(whole.size(), 11u);
        for (size_t i = 0; i < 11; ++i) ExpectNear(Divide({a, b, c}, double(i) / 10), whole[i], f.scale.GetSlack());
        EXPECT_TRUE(std::equal(open.begin(), open.end(), whole.begin()));
        EXPECT_TRUE(whole.front() == a && whole.back() == c);
    });
    GeSplineBuffer two, full(110);
    GeQuadBezierPoints({0, 0}, {1, 1}, {2, 0}, 2, two);
    EXPECT_EQ(two, (GeSplineBuffer{{0, 0}, {2, 0}}));
    // Ten more points on top of 110 are refused and none is added; nine are accepted, which makes
    // 119.
    EXPECT_FALSE(GeAppendQuadBezier({0, 0}, {1, 1}, {2, 0}, 10, full));
    EXPECT_TRUE(GeAppendQuadBezier({0, 0}, {1, 1}, {2, 0}, 9, full));
    EXPECT_EQ(full.size(), 119u);
}

TEST(Spline, GlyphOutlinesAreNeverCutShort) {
    const std::vector<CGePoint> four = {{0, 0}, {0, 2}, {4, 2}, {4, 0}};
    GeSplineBuffer points;
    // Four points make two pieces that join at 2,2, midway between the inner two: 2 * 4 steps and
    // the end give 9 points.
    GeQuadSplinePoints(four, 4, points);
    ASSERT_EQ(points.size(), 9u);
    EXPECT_EQ(points[4], CGePoint(2, 2));
    EXPECT_EQ(points[8], CGePoint(4, 0));
    // What is there already stays.
    GeQuadSplinePoints(four, 1, points);
    EXPECT_EQ(points.size(), 13u);
    GeQuadSplinePoints({four.data(), 2}, 8, points);
    EXPECT_EQ(points.size(), 15u);
    GeQuadSplinePoints({four.data(), 1}, 8, points);
    EXPECT_EQ(points.size(), 15u);

    const std::vector<CGePoint> long_run(255, CGePoint(1, 1));
    points.clear();
    // 255 points make 253 pieces and so 2025 points, far more than GeAppendQuadBezier accepts
    // above.
    GeQuadSplinePoints(long_run, 8, points);
    EXPECT_EQ(points.size(), 253u * 8 + 1);
}

TEST(Spline, CubicSpansJoinSmoothly) {
    AtAllScales(100, [](Figures& f) {
        const CGePoint p[] = {f.Point(), f.Point(), f.Point(), f.Point(), f.Point()};
        GeSplineBuffer points;
        GeCubicBSplinePoints({p[0], p[1], p[2], p[3]}, 100, points);
        GeCubicBSplinePoints({p[1], p[2], p[3], p[4]}, 100, points);
        ASSERT_EQ(points.size(), 200u);
        ExpectNear((p[0] + p[1] * 4 + p[2]) * (1 / 6.0), points[0], f.scale.GetSlack());
        // The same span as a Bezier curve.
        const CGePoint inner1 = (p[1] * 2 + p[2]) * (1 / 3.0), inner2 = (p[1] + p[2] * 2) * (1 / 3.0);
        const CGePoint end = (p[1] + p[2] * 4 + p[3]) * (1 / 6.0);
        for (size_t i = 0; i < 100; ++i)
            ExpectNear(Divide({points[0], inner1, inner2, end}, double(i) / 100), points[i], f.scale.GetSlack());
        ExpectNear(end, points[100], f.scale.GetSlack());
    });
}

TEST(Spline, NaturalSplinePassesThroughItsPoints) {
    const auto fit = [](std::vector<CGePoint> through, int steps) {
        CGeVertexList list, curve;
        list.SetPoints(through.data(), through.size(), false);
        GeFitNaturalSpline(list, steps, curve);
        return curve;
    };
    const CGeVertexList three = fit({{0, 0}, {1, 1}, {2, 0}}, 4);
    ASSERT_EQ(three.GetCount(), 9u);
    EXPECT_EQ(three.vertices[4].point, CGePoint(1, 1));
    // The doubled point makes a span of no length, which must neither lead to NaN nor push the
    // curve off the diagonal.
    for (const CGeVertex& v : fit({{0, 0}, {1, 1}, {1, 1}, {3, 3}}, 8).vertices)
        EXPECT_NEAR(v.point.x, v.point.y, 1e-12);
    EXPECT_TRUE(fit({{0, 0}, {Nonsense[0], 1}, {2, 0}}, 4).IsEmpty());
    EXPECT_TRUE(fit({{0, 0}}, 4).IsEmpty());

    AtAllScales(100, [&](Figures& f) {
        std::vector<CGePoint> through(3 + static_cast<size_t>(f.Number(0, 8)));
        for (CGePoint& p : through) p = f.Point();
        constexpr size_t steps = 64;
        const std::vector<CGeVertex> v = fit(through, steps).vertices;
        ASSERT_EQ(v.size(), (through.size() - 1) * steps + 1);
        // How it bends, from three neighbouring points: nothing at the ends, and the same on both sides of every point.
        const auto bend = [&](size_t i, size_t span) {
            const double h = GeDistance(through[span], through[span + 1]) / steps;
            return (v[i - 1].point - v[i].point * 2 + v[i + 1].point) * (1 / (h * h));
        };
        // The weights 1, 2 and 1 let rounding enter up to four times, and dividing by h * h
        // magnifies it. The slack reckons with spans as short as 0.001 of the size.
        const double slack = 1e-6 + 4 * f.scale.GetSlack() / std::pow(0.001 * f.scale.size / steps, 2);
        for (size_t i = 0; i < through.size(); ++i) EXPECT_EQ(v[i * steps].point, through[i]);
        for (size_t i = 1; i + 1 < through.size(); ++i) {
            // A bend taken at the point itself would mix two spans with different h, so two bends
            // on each side are used, which stay within their own span.
            const size_t at = i * steps;
            // Carried on to the point itself, as the bend changes evenly along a span.
            const CGePoint before = bend(at - 1, i - 1) * 2 - bend(at - 2, i - 1),
                           behind = bend(at + 1, i) * 2 - bend(at + 2, i);
            ExpectNear(before, behind, slack * (1 + GeLength(before.x, before.y)));
        }
    });
}
