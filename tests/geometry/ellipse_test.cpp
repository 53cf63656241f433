/*
 * Checks full ellipses and elliptic arcs by reaching the same result in a second way: through the
 * equation of the curve, a dense chain of points, or the same edit made to single points. One
 * MakeEllipse gives fixed shapes at the origin with results worked out by hand, the other gives
 * random ones for AtAllScales. A sweep of 0 stands for a closed ellipse throughout, and otherwise
 * its sign tells the way round. Many checks therefore have a closed and an open case.
 */
#include "geometry/ellipse.h"
#include "tests/geometry/scales.h"

static CGeEllipse MakeEllipse(double radius1, double radius2, double start = 0, double sweep = 0) {
    CGeEllipse ellipse;
    ellipse.Set({}, radius1, radius2, 0, start, sweep);
    return ellipse;
}

static CGeEllipse MakeEllipse(Figures& f) {
    CGeEllipse ellipse;
    // Radii from 0.05 to 1 of the size keep the shape at most 20 times as long as wide. Sweeps
    // from 0.01 to 6.27 stay clear of 0 and of a full turn, where SetSweep would close the
    // ellipse.
    ellipse.Set(f.Point(), f.Length(0.05), f.Length(0.05), f.Angle(), f.Angle(),
                f.Number(0.01, 6.27) * (f.Flip() ? -1 : 1));
    if (f.Flip()) ellipse.SetSweep(0);
    return ellipse;
}

TEST(Ellipse, SweepsCloseAtNothingAndAFullTurn) {
    // Sweeps within 0.0005 of nothing or of a full turn become 0, and larger ones lose their full
    // turns: -3 Pi becomes -Pi.
    const std::pair<double, double> cases[] = {{0.0005, 0}, {TwoPi - 0.0005, 0}, {TwoPi, 0},
                                               {4 * Pi, 0}, {-3 * Pi, -Pi},      {2, 2}};
    for (const auto& [value, sweep] : cases) {
        CGeEllipse ellipse = MakeEllipse(2, 1, 0.5, 1);
        ellipse.SetSweep(value);
        EXPECT_NEAR(ellipse.sweep, sweep, 1e-12) << value;
        // Closing also moves the start from 0.5 to 0, so closed ellipses begin at the same
        // parameter.
        EXPECT_EQ(ellipse.start, sweep == 0 ? 0 : 0.5) << value;
    }
}

TEST(Ellipse, RadiiWithAndWithoutAMajorOne) {
    CGeEllipse ellipse;
    // The ratio is radius2 / radius1, so 2 with a radius1 of 2 gives 4. A ratio of 0 is taken as
    // 1.
    EXPECT_TRUE(ellipse.SetRadii(2, 5) && ellipse.SetRatio(2));
    EXPECT_EQ(ellipse.radius2, 4);
    EXPECT_TRUE(ellipse.SetRatio(0));
    EXPECT_EQ(ellipse.radius2, 2);

    // From here on radius1 may not be the smaller one. Set swaps 2 and 5, while the single setters
    // stop at the other radius: 1 is raised to 2, and 3 is lowered to 2.
    ellipse.keep_major = true;
    EXPECT_TRUE(ellipse.Set({}, 2, 5, 0, 0, 0));
    EXPECT_EQ(ellipse.radius1, 5);
    EXPECT_EQ(ellipse.radius2, 2);
    EXPECT_TRUE(ellipse.SetRadius1(1));
    EXPECT_EQ(ellipse.radius1, 2);
    EXPECT_TRUE(ellipse.SetRadius2(3));
    EXPECT_EQ(ellipse.radius2, 2);
    for (double bad : {-1.0, HUGE_VAL, Nonsense[0]})
        EXPECT_FALSE(ellipse.SetRatio(bad) || ellipse.SetRadius1(bad) || ellipse.SetRadius2(bad) ||
                     ellipse.SetRadii(1, bad))
            << bad;
    // A ratio above 1 would make the second radius the major one, and a radius of 0 is no ellipse.
    // Both are refused and leave the radii as they were.
    EXPECT_FALSE(ellipse.SetRatio(2) || ellipse.Set({}, 0, 1, 0, 0, 0));
    EXPECT_EQ(ellipse.radius1, 2);
}

TEST(Ellipse, PointsOfAClosedOne) {
    std::vector<CGePoint> points;
    // A closed ellipse does not repeat its first point, so 4 points are a quarter turn apart.
    MakeEllipse(2, 1).GetPoints(4, points);
    const CGePoint four[] = {{2, 0}, {0, 1}, {-2, 0}, {0, -1}};
    ASSERT_EQ(points.size(), 4u);
    for (size_t i = 0; i < 4; ++i) ExpectNear(four[i], points[i]);
    // PointAtAngle goes by the direction seen from the centre, hence x equals y at 45 degrees.
    // Taken as a parameter, the same angle would give (1.41, 0.71).
    const CGePoint diagonal = MakeEllipse(2, 1).PointAtAngle(Pi / 4);
    EXPECT_NEAR(diagonal.x, diagonal.y, 1e-15);
    // Asked for a single point it still gives two, and asked for none the outline gets 3, the
    // fewest that enclose an area.
    MakeEllipse(2, 1).GetPoints(1, points);
    EXPECT_EQ(points, (std::vector<CGePoint>{{2, 0}, {3, 0}}));
    CGeVertexList outline;
    MakeEllipse(2, 1).GetVertexList(0, outline);
    EXPECT_TRUE(outline.closed && outline.GetCount() == 3);
}

TEST(Ellipse, PointsLieOnItAndWithinTheSweep) {
    AtAllScales(1000, [](Figures& f) {
        CGeEllipse ellipse = MakeEllipse(f);
        // The slack grows as the smaller radius shrinks, since the check below divides by the
        // radii: with a radius of 0.05 of the size it is 400 times the usual one.
        const double small = std::min(ellipse.radius1, ellipse.radius2),
                     slack = 20 * f.scale.GetSlack() / (small / f.scale.size);
        std::vector<CGePoint> points;
        const int count = static_cast<int>(f.Number(3, 100));
        ellipse.GetPoints(count, points);
        ASSERT_EQ(points.size(), static_cast<size_t>(count));
        for (const CGePoint& p : points) {
            // Moving the centre to the origin and undoing the rotation brings the point into the
            // ellipse's own axes, where (x / radius1, y / radius2) has length 1.
            const CGePoint own = GeRotatedPoint({}, p - ellipse.center, -ellipse.rotation);
            EXPECT_NEAR(GeLength(own.x / ellipse.radius1, own.y / ellipse.radius2), 1, slack / f.scale.size);
        }
        const double angle = f.Angle(), param = GeEllipseParamAngle(angle, ellipse.GetRatio());
        ExpectNear(ellipse.PointAtAngle(angle), ellipse.PointAtParam(param), slack);
        EXPECT_TRUE(param >= 0 && param < TwoPi);
        // A closed ellipse has no ends to compare; this leaves the current run, not the whole
        // test.
        if (ellipse.IsClosed()) return;
        ExpectNear(ellipse.GetStartPoint(), points.front(), slack);
        ExpectNear(ellipse.GetEndPoint(), points.back(), slack);
        // Both end points are left out because they have a rule of their own, checked next: the
        // start belongs to the sweep and the end does not.
        for (size_t i = 1; i + 1 < points.size(); ++i) EXPECT_TRUE(ellipse.IsPointInSweep(points[i])) << i;
        EXPECT_TRUE(ellipse.IsPointInSweep(ellipse.GetStartPoint()));
        EXPECT_FALSE(ellipse.IsPointInSweep(ellipse.GetEndPoint()));
        // A sector adds its centre behind the arc, which makes the end of the arc the last point
        // but one.
        ellipse.sector = true;
        ellipse.GetPoints(count, points);
        EXPECT_EQ(points.back(), ellipse.center);
        ExpectNear(ellipse.GetEndPoint(), points[points.size() - 2], slack);
    });
}

TEST(Ellipse, LengthAgreesWithAChain) {
    EXPECT_NEAR(MakeEllipse(1, 1).GetLength(), TwoPi, 1e-12);
    EXPECT_NEAR(MakeEllipse(2, 1).GetLength(), 9.6884, 1e-4);
    // Backwards from 0.5 to 0 covers the same piece as forwards from 0 to 0.5, so the sign must
    // not show in the length.
    EXPECT_NEAR(MakeEllipse(2, 1, 0.5, -0.5).GetLength(), MakeEllipse(2, 1, 0, 0.5).GetLength(), 1e-12);
    AtAllScales(100, [](Figures& f) {
        const CGeEllipse ellipse = MakeEllipse(f);
        CGeVertexList outline;
        ellipse.GetVertexList(5000, outline);
        // The chain of 5000 points is short by much less than 0.3 percent, so the tolerance is
        // there for GetLength itself.
        EXPECT_NEAR(ellipse.GetLength(), outline.GetLength(), outline.GetLength() * 0.003);
        // An open arc has an area of 0, which also makes the tolerance 0, so that case has to
        // match exactly.
        EXPECT_NEAR(ellipse.GetArea(), ellipse.IsClosed() ? outline.GetArea(true) : 0, ellipse.GetArea() * 1e-5);
    });
}

TEST(Ellipse, EditsMoveEveryPointAlike) {
    AtAllScales(500, [](Figures& f) {
        const CGeEllipse ellipse = MakeEllipse(f);
        const CGePoint base = f.Point(), other = f.Point();
        const double angle = f.Angle(), slack = 50 * f.scale.GetSlack();
        // Each pair makes one edit twice, to the ellipse and to a lone point. Both scale factors
        // are equal because unequal ones would not carry the axes of a slanted ellipse onto the
        // axes of the result.
        const std::pair<std::function<void(CGeEllipse&)>, std::function<void(CGePoint&)>> edits[] = {
            {[&](CGeEllipse& e) { e.Rotate(base, angle); }, [&](CGePoint& p) { GeRotatePoint(base, p, angle); }},
            {[&](CGeEllipse& e) { e.Mirror(base, other); }, [&](CGePoint& p) { GeMirrorPoint(base, other, p); }},
            {[&](CGeEllipse& e) { e.Scale(base, 0.5, 0.5); }, [&](CGePoint& p) { GeScalePoint(base, p, 0.5, 0.5); }}};
        for (const auto& [edit, move] : edits) {
            CGeEllipse edited = ellipse;
            edit(edited);
            CGePoint start = ellipse.GetStartPoint(), end = ellipse.GetEndPoint(), axis[4], edited_axis[4];
            ellipse.GetAxisPoints(axis);
            edited.GetAxisPoints(edited_axis);
            move(start);
            move(end);
            move(axis[0]);
            ExpectNear(start, edited.GetStartPoint(), slack);
            ExpectNear(end, edited.GetEndPoint(), slack);
            ExpectNear(axis[0], edited_axis[0], slack);
            // The saved state comes from the ellipse before the edit and is restored rather than
            // calculated back, hence the exact comparison.
            edited.RestoreState(ellipse.SaveState());
            EXPECT_EQ(edited.GetEndPoint(), ellipse.GetEndPoint());
        }
    });
}

TEST(Ellipse, NearestAndFarthestPointsAreFeet) {
    AtAllScales(200, [](Figures& f) {
        CGeEllipse ellipse = MakeEllipse(f);
        // A full ellipse has 2 feet for a point far out and 4 for one near its middle. An arc
        // could lack some of them.
        ellipse.SetSweep(0);
        const CGePoint from = f.Point();
        CGePoint feet[4];
        const int count = ellipse.GetFeet(from, feet);
        ASSERT_TRUE(count == 2 || count == 4) << count;
        const auto by_distance = [&](const CGePoint& a, const CGePoint& b) {
            return GeDistance(from, a) < GeDistance(from, b);
        };
        std::vector<CGePoint> points;
        ellipse.GetPoints(2000, points);
        // Where the distance to a closed smooth curve is smallest or largest, the curve is square
        // to the line from the point. The extremes among the samples must therefore come close to
        // feet.
        const auto [nearest, farthest] = std::minmax_element(points.begin(), points.end(), by_distance);
        const auto [near_foot, far_foot] = std::minmax_element(feet, feet + count, by_distance);
        // No point lies nearer or farther than the feet, and some lie almost there.
        const double slack = 1e-4 * f.scale.size;
        EXPECT_NEAR(GeDistance(from, *nearest), GeDistance(from, *near_foot), slack);
        EXPECT_NEAR(GeDistance(from, *farthest), GeDistance(from, *far_foot), slack);
    });
}

TEST(Ellipse, LengthensArcsWithinAFullTurn) {
    struct Case {
        double sweep, distance, start, result;
    };
    // Each end moves by 0.3 / 1.5 = 0.2, with 1.5 the mean of the radii 2 and 1, so a sweep of 1
    // becomes 1.4. A distance of 5 would pass a full turn, and -1 would take 1.33 from a sweep of
    // 1; both change nothing, and a closed ellipse stays as it is.
    const Case cases[] = {{1, 0.3, 0.8, 1.4}, {-1, 0.3, 1.2, -1.4}, {1, 5, 1, 1}, {1, -1, 1, 1}, {0, 1, 0, 0}};
    for (const Case& c : cases) {
        CGeEllipse ellipse = MakeEllipse(2, 1, 1, c.sweep);
        ellipse.Lengthen(c.distance);
        EXPECT_NEAR(ellipse.start, c.start, 1e-15) << c.sweep << ", " << c.distance;
        EXPECT_NEAR(ellipse.sweep, c.result, 1e-15) << c.sweep << ", " << c.distance;
    }
}
