/*
 * Checks arcs and the functions that build them in two ways: against values worked out by hand,
 * and against a slow model made of many sampled points. The random part runs inside AtAllScales,
 * whose callback gets a Figures object that supplies the input and, through its scale, the slack
 * to allow. Sweeps are signed, positive running counterclockwise, and many expected values rest on
 * that. The later tests go from the points of a random arc back to the arc, and end with input
 * that must be refused or at least leave finite values.
 */
#include "geometry/arc.h"
#include "tests/geometry/scales.h"

// Writes the fields directly, so a test gets just the angles it asks for, such as a start of -2 or
// a sweep of TwoPi, with no setter in between.
static CGeArc MakeArc(const CGePoint& center, double radius, double start, double sweep, bool sector = false) {
    CGeArc arc;
    arc.center = center;
    arc.radius = radius;
    arc.start = start;
    arc.sweep = sweep;
    arc.sector = sector;
    return arc;
}

// The sweep's size lies between 0.01 and 6.28, just short of TwoPi, with either sign. Empty arcs
// and full turns don't occur here and need cases of their own.
static CGeArc MakeArc(Figures& f) {
    return MakeArc(f.Point(), f.Length(), f.Angle(), f.Number(0.01, 6.28) * (f.Flip() ? -1 : 1), f.Flip());
}

/// Many points of the arc, found the slow way.
static std::vector<CGePoint> Walk(const CGeArc& arc, int count = 2000) {
    std::vector<CGePoint> points;
    // Runs to count inclusive, so there are count + 1 points and both ends are among them. The
    // centre of a sector isn't visited.
    for (int i = 0; i <= count; ++i) {
        const double angle = arc.start + arc.sweep * i / count;
        points.push_back(arc.center + CGePoint(std::cos(angle), std::sin(angle)) * arc.radius);
    }
    return points;
}

TEST(Arc, SweepsStayWithinAFullTurn) {
    // Whole turns come off and the sign stays: 5 * Pi leaves Pi. A multiple of a full turn ends as
    // TwoPi rather than 0, while a sweep close to zero or infinite leaves a new arc with 1.
    const std::pair<double, double> cases[] = {{0.00005, 1},   {TwoPi, TwoPi},     {5 * Pi, Pi},
                                               {-5 * Pi, -Pi}, {2 * TwoPi, TwoPi}, {-2, -2},
                                               {HUGE_VAL, 1},  {-HUGE_VAL, 1},     {Nonsense[0], 1}};
    for (const auto& [value, sweep] : cases) {
        CGeArc arc;
        arc.SetSweep(value);
        EXPECT_NEAR(arc.sweep, sweep, 1e-12) << value;
    }
}

TEST(Arc, ExtentsReachTheAxisPoints) {
    struct Case {
        const char* name;
        CGeArc arc;
        CGeRect box;
    };
    const double half = std::sqrt(0.75), d = std::sqrt(0.5);
    // The box needs the ends plus each axis point inside the sweep. From 45 degrees over 225 the
    // arc passes 90 and 180 and ends at 270, so it reaches 1, -1 and -1 there, and the right side,
    // d = 0.707, comes from the start.
    const Case cases[] = {
        {"top inside the sweep", MakeArc({10, 10}, 1, Pi / 6, 5 * Pi / 6), {9, 10, 10 + half, 11}},
        {"from 30 to 150 degrees", MakeArc({}, 1, Pi / 6, 2 * Pi / 3), {-half, 0.5, half, 1}},
        {"top and left", MakeArc({}, 1, Pi / 4, 5 * Pi / 4), {-1, -1, d, 1}},
        {"clockwise half turn", MakeArc({10, 10}, 1, 0, -Pi), {9, 9, 11, 10}},
        {"sector", MakeArc({}, 1, Pi / 6, Pi / 6, true), {0, 0, half, half}},
        {"full turn", MakeArc({}, 1, 1, TwoPi), {-1, -1, 1, 1}},
    };
    for (const Case& c : cases) {
        const CGeRect box = c.arc.GetExtents();
        ExpectNear(c.box.GetLowerLeft(), box.GetLowerLeft());
        ExpectNear(c.box.GetUpperRight(), box.GetUpperRight());
        // Prints the case's name. HasFailure covers the whole test so far, so after one bad case
        // the names of later ones appear too; the first name is the one to look at.
        EXPECT_FALSE(testing::Test::HasFailure()) << c.name;
    }
    AtAllScales(500, [](Figures& f) {
        const CGeArc arc = MakeArc(f);
        const std::vector<CGePoint> points = Walk(arc);
        // Seeded with the first point, so that nothing but the arc's own points can stretch the
        // box.
        CGeRect slow(points[0], points[0]);
        for (const CGePoint& p : points) slow.AddPoint(p);
        if (arc.sector) slow.AddPoint(arc.center);
        const CGeRect box = arc.GetExtents();
        // Between two of the points the arc rises by no more than this.
        const double rise = arc.radius * 2e-6 + f.scale.GetSlack();
        // A step is at most 6.28 / 2000 = 0.00314, and an axis point halfway along it stands
        // 0.00157^2 / 2 = 1.23e-6 radii above its neighbours, within the 2e-6 allowed.
        ExpectNear(slow.GetLowerLeft(), box.GetLowerLeft(), rise);
        ExpectNear(slow.GetUpperRight(), box.GetUpperRight(), rise);
    });
}

TEST(Arc, PointsFromStartToEnd) {
    std::vector<CGePoint> points;
    for (bool sector : {false, true}) {
        // The same vector serves both rounds, so the size check also shows that GetPoints drops
        // what was there. A sector spends its last point on the centre: five points give four on
        // the arc, 30 degrees apart, instead of five at 22.5.
        MakeArc({}, 1, 0, HalfPi, sector).GetPoints(5, points);
        ASSERT_EQ(points.size(), 5u);
        for (size_t i = 0; i < 5; ++i)
            ExpectNear(sector && i == 4 ? CGePoint() : GePolarPoint({}, HalfPi * double(i) / (sector ? 3 : 4), 1),
                       points[i]);
    }
    AtAllScales(200, [&](Figures& f) {
        const CGeArc arc = MakeArc(f);
        // Counts below 3 are raised to 3. A sector gives up one point to the centre, so a count of
        // 0 leaves 2 on its arc, just the ends.
        const int count = static_cast<int>(f.Number(0, 400)), on_arc = std::max(count, 3) - arc.sector;
        arc.GetPoints(count, points);
        // Walk takes steps, not points, hence one less.
        const std::vector<CGePoint> slow = Walk(arc, on_arc - 1);
        for (int i = 0; i < on_arc; ++i) ExpectNear(slow[size_t(i)], points[size_t(i)], f.scale.GetSlack());
        // The ends are held to equality, not to the slack that the points between them get.
        EXPECT_EQ(points[0], arc.GetStartPoint());
        EXPECT_EQ(points[size_t(on_arc) - 1], arc.GetEndPoint());
    });
}

TEST(Arc, TheStartBelongsToTheSweepAndTheEndDoesNot) {
    const CGeArc left = MakeArc({}, 1, 0, HalfPi), right = MakeArc({}, 1, 0, -HalfPi);
    // Only the direction from the centre counts: (2, 0) lies off the arc but in line with its
    // start.
    EXPECT_TRUE(left.IsPointInSweep({1, 1}) && left.IsPointInSweep({2, 0}));
    EXPECT_FALSE(left.IsPointInSweep({0, 1}) || left.IsPointInSweep({-1, 0}));
    EXPECT_TRUE(right.IsPointInSweep({1, -1}));
    AtAllScales(1000, [](Figures& f) {
        const CGeArc arc = MakeArc(f);
        // The tiny radius makes the rounding of the coordinates large as an angle, and even then
        // the start must fall inside and the end outside.
        for (const double radius : {arc.radius, arc.radius * 1e-4}) {
            const CGeArc one = MakeArc(arc.center, radius, arc.start, arc.sweep);
            EXPECT_TRUE(one.IsPointInSweep(one.GetStartPoint()));
            EXPECT_TRUE(one.IsPointInSweep(one.GetMidPoint()));
            EXPECT_FALSE(one.IsPointInSweep(one.GetEndPoint()));
        }
        EXPECT_NEAR(arc.DistanceToPoint(arc.GetStartPoint()), 0, f.scale.GetSlack());
        // DistanceToPoint measures along the arc from its start, so it has to undo
        // PointAtDistance. The way is positive for clockwise arcs too.
        const double way = f.Number(0, 1) * arc.GetLength();
        EXPECT_NEAR(arc.DistanceToPoint(arc.PointAtDistance(way)), way, f.scale.GetSlack());
    });
}

TEST(Arc, MeasuresAgreeWithAChain) {
    // The bulge is the tangent of a quarter of the sweep: tan(Pi / 4) = 1 for a half turn, and
    // -tan(Pi / 8) = 1 - sqrt(2) for a quarter turn clockwise.
    EXPECT_DOUBLE_EQ(MakeArc({}, 1, 0, Pi).GetBulge(), 1);
    EXPECT_NEAR(MakeArc({}, 1, 0, -HalfPi).GetBulge(), 1 - std::sqrt(2.0), 1e-15);
    EXPECT_EQ(MakeArc({}, 3, 0, Pi).GetChordLength(), 6);
    AtAllScales(100, [](Figures& f) {
        const CGeArc arc = MakeArc(f);
        const std::vector<CGePoint> points = Walk(arc);
        double length = 0, area = 0;
        for (size_t i = 1; i < points.size(); ++i) {
            length += GeDistance(points[i - 1], points[i]);
            // A fan of triangles from the first point adds up to the area between arc and chord.
            // Its sign follows the direction of the sweep and is dropped at the comparison.
            area += GeTriangleArea2(points[0], points[i - 1], points[i]) / 2;
        }
        // Sectors are among the arcs, yet their two radii add nothing to the length or the area.
        EXPECT_NEAR(arc.GetLength(), length, length * 1e-5);
        EXPECT_NEAR(arc.GetSegmentArea(), std::fabs(area), arc.radius * arc.radius * 1e-4);
        EXPECT_NEAR(arc.GetChordLength(), GeDistance(points.front(), points.back()), f.scale.GetSlack());
        // Of a chord close to the end.
        const double travel = GeAngleOfLine(points[points.size() - 2], points.back());
        // The last chord lags the end tangent by half a step, at most 6.28 / 4000 = 0.00157. The
        // remainder makes angles a whole turn apart count as equal.
        EXPECT_NEAR(std::remainder(arc.GetEndTangentAngle() - travel, TwoPi), 0, 0.002);
    });
}

TEST(Arc, MeetsABox) {
    int hits = 0;
    AtAllScales(1000, [&](Figures& f) {
        const CGeArc arc = MakeArc(f);
        const CGeRect box(f.Point(), f.Point());
        std::vector<CGePoint> points = Walk(arc);
        // CrossesRect counts the two radii of a sector as outline, so they are sampled too.
        if (arc.sector)
            for (int i = 0; i <= 1000; ++i)
                for (const CGePoint& end : {arc.GetStartPoint(), arc.GetEndPoint()})
                    points.push_back(CGeLine(arc.center, end).PointAt(i / 1000.0));
        // Well inside and well outside, so that the gaps between the points don't matter.
        const double gap = 0.01 * f.scale.size;
        CGeRect inner = box, outer = box;
        inner.SetCenterSize(box.GetCenter(), box.GetWidth() - gap, box.GetHeight() - gap);
        outer.SetCenterSize(box.GetCenter(), box.GetWidth() + gap, box.GetHeight() + gap);
        int inside = 0, near = 0;
        for (const CGePoint& p : points) {
            inside += inner.ContainsPoint(p);
            near += outer.ContainsPoint(p);
        }
        const int all = static_cast<int>(points.size());
        // Some points well inside and some well outside prove a crossing.
        if (inside && near < all) {
            EXPECT_TRUE(arc.CrossesRect(box));
            ++hits;
        } else if (!near || (inside == all && !arc.sector)) {
            // A box that lies within a sector's area without reaching its outline lands here as
            // well. What is left, such as a near miss or a sector wholly inside the box, is not
            // judged.
            EXPECT_FALSE(arc.CrossesRect(box));
        }
    });
    // Without this the test could pass on figures that hardly ever cross.
    EXPECT_GT(hits, 500);
    // A small pick box on the outline of a large arc.
    const CGeArc large = MakeArc({}, 1e5, 0.1, 1.3);
    // A chain of 64 chords would stray 1e5 * (1.3 / 64)^2 / 8, about 5 units, from this arc and
    // miss a box that reaches 1 unit from its centre. PointAt takes the angle itself, not one
    // counted from the start.
    for (double angle = 0.11; angle < 1.4; angle += 0.01) {
        CGeRect box;
        box.SetCenterHalf(large.PointAt(angle), 1);
        EXPECT_TRUE(large.CrossesRect(box)) << angle;
    }
}

TEST(Arc, TangentPointsWithinTheSweep) {
    CGePoint points[2];
    const double d = std::sqrt(0.75);
    // From (2, 0) the unit circle is touched at plus and minus 60 degrees. The upper half holds
    // one of these points, the sweep from -2 to 2 radians holds both, and a point on the circle
    // itself gets none.
    ASSERT_EQ(MakeArc({}, 1, 0, Pi).GetTangentPoints({2, 0}, points), 1);
    ExpectNear({0.5, d}, points[0], 1e-3);
    EXPECT_EQ(MakeArc({}, 1, -2, 4).GetTangentPoints({2, 0}, points), 2);
    EXPECT_EQ(MakeArc({}, 1, -2, 4).GetTangentPoints({1, 0}, points), 0);
}

TEST(Arc, EditsMoveEveryPointAlike) {
    AtAllScales(500, [](Figures& f) {
        const CGeArc arc = MakeArc(f);
        const CGePoint base = f.Point(), other = f.Point();
        const double angle = f.Angle(), factor = f.Number(0.5, 2), slack = 20 * f.scale.GetSlack();
        // Pairs an edit of the arc with the same move of a single point. Both scale factors have
        // the same size, so the arc stays round; one negative factor mirrors it, two make a half
        // turn.
        const std::pair<std::function<void(CGeArc&)>, std::function<void(CGePoint&)>> edits[] = {
            {[&](CGeArc& a) { a.Rotate(base, angle); }, [&](CGePoint& p) { GeRotatePoint(base, p, angle); }},
            {[&](CGeArc& a) { a.Mirror(base, other); }, [&](CGePoint& p) { GeMirrorPoint(base, other, p); }},
            {[&](CGeArc& a) { a.Scale(base, factor, factor); },
             [&](CGePoint& p) { GeScalePoint(base, p, factor, factor); }},
            {[&](CGeArc& a) { a.Scale(base, -factor, factor); },
             [&](CGePoint& p) { GeScalePoint(base, p, -factor, factor); }},
            {[&](CGeArc& a) { a.Scale(base, -1, -1); }, [&](CGePoint& p) { GeScalePoint(base, p, -1, -1); }}};
        for (const auto& [edit, move] : edits) {
            CGeArc edited = arc;
            edit(edited);
            // The ends alone would also fit the other arc between them; the middle point settles
            // which way the sweep runs.
            CGePoint points[] = {arc.GetStartPoint(), arc.GetMidPoint(), arc.GetEndPoint()};
            for (CGePoint& p : points) move(p);
            // A start angle within a millionth of 0 is taken for 0.
            ExpectNear(points[0], edited.GetStartPoint(), slack);
            ExpectNear(points[1], edited.GetMidPoint(), slack);
            ExpectNear(points[2], edited.GetEndPoint(), slack);
        }
    });
    // Ends that coincide can't show a reversed sweep, so the full turn is checked by its field:
    // mirrored, it stays full and changes sign.
    CGeArc full = MakeArc({}, 1, 1, TwoPi);
    full.Scale({}, -1, 1);
    EXPECT_EQ(full.sweep, -TwoPi);
}

TEST(Arc, LengthensBothEndsWithinAFullTurn) {
    struct Case {
        double distance, start, sweep;
    };
    // At radius 1 a distance equals an angle and is added at both ends: 0.5 moves the start to 0.5
    // and the sweep to 2. The arc stays as it was when the sweep would pass a full turn (1 + 5.4)
    // or drop below zero (1 - 1.2).
    const Case cases[] = {{0.5, 0.5, 2}, {2.7, 1, 1}, {-0.25, 1.25, 0.5}, {-0.6, 1, 1}};
    for (const Case& c : cases) {
        CGeArc arc = MakeArc({}, 1, 1, 1);
        arc.Lengthen(c.distance);
        EXPECT_NEAR(arc.start, c.start, 1e-15) << c.distance;
        EXPECT_NEAR(arc.sweep, c.sweep, 1e-15) << c.distance;
    }
}

TEST(ArcFrom, KnownArcs) {
    CGeArc arc;
    // Reads the shared arc, so it has to follow the builder call it checks.
    const auto is = [&](const CGePoint& center, double radius, double start, double sweep) {
        ExpectNear(center, arc.center);
        EXPECT_NEAR(arc.radius, radius, 1e-12);
        EXPECT_NEAR(arc.start, start, 1e-12);
        EXPECT_NEAR(arc.sweep, sweep, 1e-12);
    };
    // The third argument is the bulge, height over half the chord: 1 is a half turn
    // counterclockwise, -1 the same clockwise.
    EXPECT_TRUE(GeArcFromChordHeight({1, 0}, {-1, 0}, 1, arc));
    is({}, 1, 0, Pi);
    EXPECT_TRUE(GeArcFromChordHeight({1, 0}, {-1, 0}, -1, arc));
    is({}, 1, 0, -Pi);
    // No circle of radius 0.5 spans a chord of 2, so the radius grows to half the chord.
    EXPECT_TRUE(GeArcFromStartEndRadius({0, 0}, {2, 0}, 0.5, false, arc));
    is({1, 0}, 1, Pi, Pi);
    // The sign of the chord is ignored. A chord as long as the radius spans 60 degrees.
    EXPECT_TRUE(GeArcFromCenterStartChord({}, {2, 0}, -2, arc));
    is({}, 2, 0, Pi / 3);
    // A chord of zero, of the diameter or beyond it gives a half turn.
    for (double chord : {0.0, 4.0, 9.0}) {
        EXPECT_TRUE(GeArcFromCenterStartChord({}, {2, 0}, chord, arc));
        is({}, 2, 0, Pi);
    }
    EXPECT_TRUE(GeArcFromStartTangentEnd({0, 0}, {2, 0}, -HalfPi, arc));
    is({1, 0}, 1, Pi, Pi);
    // The end only gives a direction, its distance of 5 is ignored. Clockwise from 0 to 90 degrees
    // is -270.
    EXPECT_TRUE(GeArcFromCenterStartEnd({}, {1, 0}, {0, 5}, true, arc));
    is({}, 1, 0, -ThreeHalfPi);
}

TEST(ArcFrom, EveryWayFindsTheSameArc) {
    AtAllScales(2000, [](Figures& f) {
        CGeArc arc = MakeArc(f);
        // Leaves out arcs that are almost empty or almost closed, whose ends are too close
        // together to fix a centre well.
        if (std::fabs(arc.sweep) < 0.1 || std::fabs(arc.sweep) > TwoPi - 0.1) return;
        const CGePoint start = arc.GetStartPoint(), middle = arc.GetMidPoint(), end = arc.GetEndPoint();
        const bool clockwise = arc.sweep < 0, shorter = std::fabs(arc.sweep) < Pi - 0.01;
        const double tangent = arc.start + (clockwise ? -HalfPi : HalfPi);
        // Flat arcs multiply the rounding of their ends.
        const double slack = 4000 * f.scale.GetSlack();
        const std::pair<const char*, std::function<bool(CGeArc&)>> ways[] = {
            {"three points", [&](CGeArc& a) { return GeArcFromThreePoints(start, middle, end, a); }},
            {"tangent", [&](CGeArc& a) { return GeArcFromStartTangentEnd(start, end, tangent, a); }},
            {"bulge", [&](CGeArc& a) { return GeArcFromChordHeight(start, end, arc.GetBulge(), a); }},
            {"sweep", [&](CGeArc& a) { return GeArcFromStartEndSweep(start, end, arc.sweep, a); }},
            {"radius",
             [&](CGeArc& a) {
                 // Two ends, a radius and a direction fit two arcs, and this builder yields the
                 // one within a half turn. Other arcs are passed along as they are.
                 return !shorter ? (a = arc, true) : GeArcFromStartEndRadius(start, end, arc.radius, clockwise, a);
             }},
            {"centre and end",
             [&](CGeArc& a) { return GeArcFromCenterStartEnd(arc.center, start, end, clockwise, a); }},
            {"centre and sweep",
             [&](CGeArc& a) { return GeArcFromCenterStartSweep(arc.center, start, arc.sweep, a); }}};
        for (const auto& [name, make] : ways) {
            SCOPED_TRACE(name);
            CGeArc found;
            ASSERT_TRUE(make(found));
            ExpectNear(arc.center, found.center, slack);
            // Each way is handed the start point, so it gets the tight slack.
            ExpectNear(start, found.GetStartPoint(), f.scale.GetSlack());
            ExpectNear(middle, found.GetMidPoint(), slack);
            ExpectNear(end, found.GetEndPoint(), slack);
            // This also holds for the arc copied in the radius case, so f.Angle() has to stay in
            // this range.
            EXPECT_TRUE(found.start >= 0 && found.start < TwoPi);
        }
    });
}

TEST(ArcFrom, NoArcIsRefused) {
    const CGePoint a(1, 1), b(2, 2), c(3, 3);
    CGeArc arc = MakeArc(a, 5, 1, 1);
    // Refused are three points in line, an end on the start and a middle on the start.
    EXPECT_FALSE(GeArcFromThreePoints(a, b, c, arc) || GeArcFromThreePoints(a, b, a, arc) ||
                 GeArcFromThreePoints(a, a, b, arc));
    // The chord runs at Pi / 4. A tangent almost along it gives a straight line, and one pointing
    // straight away from the end gives no arc either.
    EXPECT_FALSE(GeArcFromStartTangentEnd(a, b, Pi / 4 + 0.0005, arc) ||
                 GeArcFromStartTangentEnd(a, b, 5 * Pi / 4, arc));
    EXPECT_FALSE(GeArcFromChordHeight(a, b, 0.001, arc) || GeArcFromChordHeight(a, a, 1, arc));
    EXPECT_FALSE(GeArcFromStartEndRadius(a, a, 1, false, arc));
    // A full turn ends where it began and can't join two different points.
    EXPECT_FALSE(GeArcFromStartEndSweep(a, b, 0, arc) || GeArcFromStartEndSweep(a, b, -TwoPi, arc));
    // First the start lies on the centre and leaves no radius, then start and end lie in the same
    // direction and leave no sweep.
    EXPECT_FALSE(GeArcFromCenterStartEnd(a, a, b, false, arc) || GeArcFromCenterStartEnd(a, b, c, false, arc));
    EXPECT_FALSE(GeArcFromCenterStartSweep(a, a, 1, arc) || GeArcFromCenterStartSweep(a, b, 0, arc));
    EXPECT_FALSE(GeArcFromCenterStartChord(a, a, 1, arc));
    // Whether these calls accept the value is left open; what counts is that the arc they share
    // stays finite.
    for (double bad : Nonsense) {
        const CGePoint p(bad, 0);
        GeArcFromThreePoints(a, p, b, arc);
        GeArcFromStartTangentEnd(a, b, bad, arc);
        GeArcFromStartTangentEnd(a, p, 1, arc);
        GeArcFromChordHeight(a, b, bad, arc);
        GeArcFromChordHeight(a, p, 1, arc);
        GeArcFromStartEndRadius(a, b, bad, false, arc);
        GeArcFromStartEndRadius(a, p, 1, false, arc);
        GeArcFromStartEndSweep(a, b, bad, arc);
        GeArcFromCenterStartEnd(a, b, p, false, arc);
        GeArcFromCenterStartSweep(a, b, bad, arc);
        GeArcFromCenterStartChord(a, b, bad, arc);
        // One infinite or undefined term spoils the sum, so a single check covers all five fields.
        EXPECT_TRUE(std::isfinite(arc.center.x + arc.center.y + arc.radius + arc.start + arc.sweep)) << bad;
        arc.SetStartAngle(bad);
        arc.Lengthen(bad);
        arc.Scale(a, bad, -1);
        EXPECT_TRUE(std::isfinite(arc.radius + arc.start + arc.sweep)) << bad;
    }
}
