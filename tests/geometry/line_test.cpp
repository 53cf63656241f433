/*
 * Checks how points lie to lines, where lines cross, how segments are edited, and how the sides of
 * a wide line meet at a corner. Small cases have results worked out by hand; random ones are
 * compared with a slower way or with distances measured back. A positive signed distance lies to
 * the right of a line's direction in each of these functions, while a positive triangle area means
 * left.
 */
#include "geometry/line.h"
#include "geometry/mitre.h"
#include "tests/geometry/scales.h"

TEST(Line, PointsBesideAndOnASegment) {
    const std::pair<CGePoint, int> cases[] = {
        {{5, 1}, LeftOfSegment}, {{5, -1}, RightOfSegment}, {{-2, 0}, BehindStart}, {{12, 0}, BeyondEnd},
        {{5, 0}, OnSegment},     {{0, 0}, AtStart},         {{10, 0}, AtEnd}};
    // The same when everything is turned: to the vertical, then to a slant.
    for (const CGePoint& turn : {CGePoint(1, 0), CGePoint(0, 1), CGePoint(0.6, 0.8)}) {
        // This turns p by the direction of turn, which has length 1, so distances stay the same.
        // For the slant the results are rounded, and the codes still have to hold.
        const auto turned = [&](const CGePoint& p) {
            return CGePoint(p.x * turn.x - p.y * turn.y, p.x * turn.y + p.y * turn.x);
        };
        for (const auto& [point, code] : cases)
            EXPECT_EQ(GeClassifyPointToSegment({turned({0, 0}), turned({10, 0})}, turned(point)), code)
                << point.x << ", " << point.y;
    }
}

TEST(Line, RelationsOfEndlessLines) {
    double t = 0;
    // Both lines count as endless, and t is the place on the first one, from 0 at its start to 1
    // at its end. That is why two pieces 10 apart on one line are collinear.
    EXPECT_EQ(GeIntersectLinesParam({0, 0, 10, 0}, {5, -5, 5, 5}, t), LinesCross);
    EXPECT_EQ(t, 0.5);
    EXPECT_EQ(GeIntersectLinesParam({0, 0, 10, 0}, {0, 1, 10, 1}, t), LinesParallel);
    EXPECT_EQ(GeIntersectLinesParam({0, 0, 10, 0}, {20, 0, 30, 0}, t), LinesCollinear);
}

TEST(Line, SegmentsMeetAtTheirEndsAndNotFarBeyond) {
    // The ray comes as an ordinary, very long segment, so it is used with BothBounded like the
    // others.
    const CGeLine ray = CGeXline{{0, 0}, 0, true}.GetLine();
    struct Case {
        const char* name;
        CGeLine a, b;
        int bounds;
        bool meet;
    };
    // The allowance past an end is no share of the length: 5e-6 beyond a line of length 1 still
    // meets, but 5 beyond a line of 1e6, the same share, does not. Parallel segments meet in a
    // single common end, but not when they share both. Bounds limit just the line they name, so
    // with SecondBounded the upright line from y = 1 to 2 does not reach the first.
    const Case cases[] = {
        {"a hair beyond the end", {0, 0, 1, 0}, {1.000005, -1, 1.000005, 1}, BothBounded, true},
        {"more than a hair", {0, 0, 1, 0}, {1.0001, -1, 1.0001, 1}, BothBounded, false},
        {"endless", {0, 0, 1, 0}, {7, 1, 7, 2}, BothInfinite, true},
        {"second one endless", {0, 0, 1, 0}, {0.5, 1, 0.5, 2}, FirstBounded, true},
        {"second one ends", {0, 0, 1, 0}, {0.5, 1, 0.5, 2}, SecondBounded, false},
        {"before a ray", ray, {1, -1, 1, 1}, BothBounded, true},
        {"behind a ray", ray, {-1, -1, -1, 1}, BothBounded, false},
        {"beyond a long line", {0, 0, 1e6, 0}, {1e6 + 5, -1, 1e6 + 5, 1}, BothBounded, false},
        {"parallel with a common end", {0, 0, 1, 0}, {1, 0, 2, 0}, BothBounded, true},
        {"parallel and apart", {0, 0, 1, 0}, {2, 0, 3, 0}, BothInfinite, false},
        {"the same twice", {0, 0, 1, 0}, {0, 0, 1, 0}, BothBounded, false},
        {"the same, reversed", {0, 0, 1, 0}, {1, 0, 0, 0}, BothBounded, false},
        {"no such bounds", {0, 0, 1, 0}, {0.5, -1, 0.5, 1}, 4, false},
    };
    CGePoint p;
    for (const Case& c : cases) EXPECT_EQ(GeIntersectLineLine(c.a, c.b, c.bounds, p), c.meet) << c.name;
}

TEST(Line, JoinedSegmentsMeetUnlessOneFoldsBack) {
    CGePoint p;
    EXPECT_EQ(GeIntersectSegmentsEx({0, 0, 1, 0}, {1, 0, 2, 0}, {0, 1}, {0, 1}, &p), SegmentsMeet);
    EXPECT_EQ(p, CGePoint(1, 0));
    EXPECT_EQ(GeIntersectSegmentsEx({0, 0, 1, 0}, {1, 0, 0.5, 0}, {0, 1}, {0, 1}, &p), SegmentsFold);
    EXPECT_EQ(GeIntersectSegmentsEx({0, 0, 1, 0}, {0, 1, 1, 1}, {0, 1}, {0, 1}, &p), SegmentsParallel);
    // A miss still gives the point where the endless lines would cross.
    EXPECT_EQ(GeIntersectSegmentsEx({0, 0, 2, 0}, {1, 1, 1, 2}, {0, 1}, {0, 1}, &p), SegmentsMiss);
    EXPECT_EQ(p, CGePoint(1, 0));
}

TEST(Line, CrossingsLieOnBothLines) {
    int crossings = 0;
    AtAllScales(2000, [&](Figures& f) {
        const CGeLine a(f.Point(), f.Point()), b(f.Point(), f.Point());
        // On both sides of each other: the slow way to see that they cross.
        const auto side = [](const CGeLine& l, const CGePoint& p) {
            return (long double)(l.end.x - l.start.x) * (p.y - l.start.y) -
                   (long double)(l.end.y - l.start.y) * (p.x - l.start.x);
        };
        // Two segments cross when each has its ends on opposite sides of the other, which makes
        // both products negative.
        const bool cross = side(a, b.start) * side(a, b.end) < 0 && side(b, a.start) * side(b, a.end) < 0;
        // The sine times both lengths is the cross product of the two directions, the measure used
        // here for parallel.
        const double sine = std::fabs(std::sin(a.GetAngle() - b.GetAngle()));
        if (sine * a.GetLength() * b.GetLength() < 2 * GeTolerance) return;  // counts as parallel
        EXPECT_EQ(GeSegmentsCross(a, b), cross);
        CGePoint p;
        if (!cross) return;
        ++crossings;
        ASSERT_TRUE(GeIntersectLineLine(a, b, BothBounded, p));
        // The flatter the crossing, the further rounding moves it along the lines, hence the
        // division by the sine.
        for (const CGeLine& line : {a, b}) EXPECT_LE(GeProjectPointOnLine(line, p).distance, f.scale.GetSlack() / sine);
    });
    EXPECT_GT(crossings, 500);
}

TEST(Line, NearestPointIsNearerThanAnyOther) {
    CGePoint p;
    // The foot would lie before the start, so the start is nearest: 3 and 4 give 5.
    EXPECT_EQ(GeNearestPointOnSegment({0, 0, 10, 0}, {-3, 4}, &p), 5);
    EXPECT_EQ(p, CGePoint(0, 0));
    EXPECT_EQ(GeNearestPointOnSegment({0, 0, 10, 0}, {5, 4}, &p), 4);
    EXPECT_EQ(p, CGePoint(5, 0));
    EXPECT_EQ(GeNearestPointOnSegment({1, 1, 1, 1}, {4, 5}, &p), 5);
    AtAllScales(300, [](Figures& f) {
        const CGeLine line(f.Point(), f.Point());
        const CGePoint point = f.Point();
        double best = HUGE_VAL;
        for (int i = 0; i <= 1000; ++i) best = std::min(best, GeDistance(line.PointAt(i / 1000.0), point));
        CGePoint nearest;
        const double distance = GeNearestPointOnSegment(line, point, &nearest);
        EXPECT_NEAR(distance, GeDistance(nearest, point), f.scale.GetSlack());
        EXPECT_LE(distance, best + f.scale.GetSlack());
        // The samples are a thousandth of the length apart, so the best of them cannot be farther
        // than the true distance by more than that.
        EXPECT_GE(distance, best - line.GetLength() / 1000);
        EXPECT_NEAR(std::fabs(GeSignedDistToLine(line, point)), GeDistPointToLine(point, line), f.scale.GetSlack());
        EXPECT_EQ(GeSignedDistToLine(line, point) > 0, GeTriangleArea2(line.start, line.end, point) < 0);
    });
}

TEST(Line, FootsAndTheirPlaces) {
    CGePoint foot;
    const std::pair<double, int> cases[] = {
        {-1, BehindStart}, {0, AtStart}, {1, OnSegment}, {2, AtEnd}, {3, BeyondEnd}};
    for (const auto& [x, code] : cases) {
        // The foot is not held within the segment: for x = -1 it is (-1, 0), and just the code
        // tells that this is before the start.
        EXPECT_EQ(GePerpendicularFoot({0, 0, 2, 0}, {x, 5}, &foot), code) << x;
        EXPECT_EQ(foot, CGePoint(x, 0));
    }
    // Without length there is no direction to drop a foot on, so the foot becomes (0, 0) and not
    // the point (3, 3).
    EXPECT_EQ(GePerpendicularFoot({3, 3, 3, 3}, {1, 5}, &foot), OnSegment);
    EXPECT_EQ(foot, CGePoint(0, 0));
}

TEST(Line, MeetsABox) {
    struct Case {
        const char* name;
        CGeLine line;
        bool meets;
    };
    // A slanted segment wholly inside touches no side and does not count, while a level one or a
    // point inside does. The one that passes a corner crosses x = 0 at y = 12 and misses, although
    // the box around it overlaps the rectangle.
    const Case cases[] = {{"level, inside", {2, 5, 3, 5}, true},
                          {"slanted, inside", {2, 2, 3, 3}, false},
                          {"through a corner region", {-1, 5, 5, 11}, true},
                          {"ends on a side", {-5, 3, 0, 5}, true},
                          {"passes a corner", {-3, 9, 2, 14}, false},
                          {"upright, beside", {11, 0, 11, 9}, false},
                          {"a point, inside", {4, 4, 4, 4}, true}};
    for (const Case& c : cases) EXPECT_EQ(GeSegmentCrossesRect(c.line, {0, 0, 10, 10}), c.meets) << c.name;
}

TEST(Line, Edits) {
    CGeLine line(0, 0, 2, 0);
    // A quarter turn clockwise about (1, 0) makes the line point down.
    line.TurnAboutMid();
    EXPECT_EQ(line.start, CGePoint(1, 1));
    EXPECT_EQ(line.end, CGePoint(1, -1));
    // The start moves out by 1 and the end by 2.
    line.Extend(1, 2);
    EXPECT_EQ(line.start, CGePoint(1, 2));
    EXPECT_EQ(line.end, CGePoint(1, -3));
    // To the right of a line that points down is towards smaller x.
    line.Offset(1);
    EXPECT_EQ(line.start, CGePoint(0, 2));
    // The start stays where it is and the end moves.
    line.SetLength(4);
    EXPECT_EQ(line.end, CGePoint(0, -2));
    AtAllScales(300, [](Figures& f) {
        const CGeLine source(f.Point(), f.Point());
        const double distance = f.Length(-1, 1);
        CGeLine moved = source;
        moved.Offset(distance);
        for (const CGePoint& p : {moved.start, moved.end})
            EXPECT_NEAR(GeSignedDistToLine(source, p), distance, f.scale.GetSlack());
    });
}

TEST(Line, NonsenseMeetsNothing) {
    // The answers themselves do not matter here, but whatever comes back must be usable. That is
    // why p begins with finite values: a call that leaves it alone passes too.
    for (double bad : Nonsense) {
        const CGeLine good(0, 0, 1, 1), other(0, bad, 1, 0);
        CGePoint p(7, 7), foot;
        double t;
        GeIntersectLineLine(good, other, BothInfinite, p);
        EXPECT_TRUE(std::isfinite(p.x) && std::isfinite(p.y)) << bad;
        EXPECT_TRUE(GeIntersectLinesParam(other, good, t) != LinesCross || std::isfinite(t)) << bad;
        // Any comparison with a NaN is false, so this also rules out a distance that is not a
        // number.
        EXPECT_TRUE(GeNearestPointOnSegment(good, {bad, 0}, nullptr) >= 0) << bad;
        GePerpendicularFoot(good, {bad, 0}, &foot);
        EXPECT_FALSE(std::isnan(foot.x)) << bad;
    }
}

TEST(Mitre, SidesOfAWideLine) {
    const CGePoint before(-1, 0), corner(0, 0), ahead(1, 0), left_turn(0, 1);
    CGePoint left, right;
    GeOffsetVertex(&before, corner, &ahead, 1, &left, &right);
    ExpectNear({0, 1}, left);
    ExpectNear({0, -1}, right);
    // At a right angle both side points move out to sqrt(2), where the two offset lines meet.
    GeOffsetVertex(&before, corner, &left_turn, 1, &left, &right);
    ExpectNear({-1, 1}, left);
    ExpectNear({1, -1}, right);
    // A missing neighbour, or one that lies on the corner itself, leaves a single leg, and the
    // point goes square to that.
    for (const auto& [from, to] :
         {std::pair(&before, (const CGePoint*)nullptr), {nullptr, &ahead}, {&before, &corner}}) {
        GeOffsetVertex(from, corner, to, 1, &left, nullptr);
        ExpectNear({0, 1}, left);
    }
    // Legs 10 degrees apart would put the points 11.47 away, legs 1 degree apart 114 away.
    const CGePoint sharp = GePolarPoint(corner, Pi - Pi / 18, 1), folded = GePolarPoint(corner, Pi - Pi / 180, 1);
    // The point is held at 10 times the distance. For legs 1 degree apart the mitre is given up,
    // and the point goes square to the first leg.
    EXPECT_NEAR(GeDistance(corner, GeOffsetVertexOneSide(&before, corner, &sharp, 1)), 10, 1e-12);
    ExpectNear({0, -1}, GeOffsetVertexOneSide(&before, corner, &folded, 1));
}

TEST(Mitre, KeepsItsDistanceFromBothLegs) {
    AtAllScales(1000, [](Figures& f) {
        const CGePoint before = f.Point(), corner = f.Point(), after = f.Point();
        // Legs at least 0.21 apart put the point at most 1 / sin(0.105) = 9.5 distances away,
        // below the limit of 10. Past the limit the point could not keep its distance from both
        // legs.
        if (std::fabs(GeDeflectionAtVertex(corner, before, after)) > Pi - 0.21) return;  // too sharp
        const double distance = f.Length(-1, 1);
        const CGePoint p = GeOffsetVertexOneSide(&before, corner, &after, distance);
        EXPECT_NEAR(GeSignedDistToLine({before, corner}, p), distance, 20 * f.scale.GetSlack());
        EXPECT_NEAR(GeSignedDistToLine({corner, after}, p), distance, 20 * f.scale.GetSlack());
    });
}
