/*
 * Intersects circles, lines and whole tracks, and compares the hits with tables, with the
 * distances to both figures, or with a slow search over pairs of sides. Chain and Round build the
 * tracks, and Intersect collects the hits. Several tests compare the full list, so the order of
 * hits is part of what they demand: along the first track, then along the second.
 */
#include "geometry/intersect.h"
#include "tests/geometry/scales.h"

static GeTrack Chain(std::vector<CGePoint> points) {
    GeTrack track;
    track.AddPath(points);
    return track;
}

static GeTrack Round(const CGePoint& center, double radius) {
    CGeArc circle;
    circle.center = center;
    circle.radius = radius;
    circle.sweep = TwoPi;
    GeTrack track;
    track.AddArc(circle);
    // The arc makes the full turn, but the flag is set separately and has to go with it.
    track.is_circle = true;
    return track;
}

static std::vector<CGePoint> Intersect(const GeTrack& a, const GeTrack& b) {
    std::vector<CGePoint> hits;
    GeIntersect(a, b, hits);
    return hits;
}

TEST(Intersection, CirclesMeetTouchOrMiss) {
    // Circles that touch or are the same give one point. Radii of 5 with centres 6 apart cross at
    // x = 3 and y = 4 or -4. In the last case the overlap of 1e-6 is above the tolerance of 1e-7,
    // so there are two points, at a height of sqrt(1e-6) = 1e-3.
    const struct {
        const char* name;
        CGeCircle a, b;
        int count;
        CGePoint first;
    } cases[] = {
        {"cross", {{0, 0}, 5}, {{6, 0}, 5}, 2, {3, 4}},
        {"touch from outside", {{0, 0}, 1}, {{3, 0}, 2}, 1, {1, 0}},
        {"touch from inside", {{0, 0}, 1}, {{-1, 0}, 2}, 1, {1, 0}},
        {"touched from inside", {{0, 0}, 2}, {{1, 0}, 1}, 1, {2, 0}},
        {"the same", {{0, 0}, 2}, {{0, 0}, 2}, 1, {2, 0}},
        {"about one centre", {{0, 0}, 2}, {{0, 0}, 1}, 0, {}},
        {"one inside the other", {{0, 0}, 5}, {{1, 0}, 1}, 0, {}},
        {"apart", {{0, 0}, 1}, {{3, 0}, 1}, 0, {}},
        {"tiny", {{0, 0}, 0.0005}, {{0.0005, 0}, 0.0005}, 2, {0.00025, 0.0005 * std::sqrt(0.75)}},
        {"next to touching", {{0, 0}, 1}, {{2 - 1e-6, 0}, 1}, 2, {1 - 5e-7, 1e-3}},
    };
    for (const auto& [name, a, b, count, first] : cases) {
        CGePoint points[2];
        ASSERT_EQ(GeIntersectCircles(a, b, 1e-7, points), count) << name;
        // Just the first point is compared, and for two crossings that is the upper one in these
        // cases.
        if (count) ExpectNear(first, points[0], 1e-9);
    }
}

TEST(Intersection, OfLinesAndCirclesLieOnBoth) {
    int found = 0;
    AtAllScales(2000, [&](Figures& f) {
        const CGeLine line(f.Point(), f.Point());
        const CGeCircle circle(f.Point(), f.Length());
        CGePoint points[2];
        const int count = GeIntersectLineCircle(line, {0, 1}, circle, 1e-12 * f.scale.size, points);
        // It crosses where an end lies inside, or the middle is nearer than both ends.
        const bool inside[] = {GeDistance(line.start, circle.center) < circle.radius,
                               GeDistance(line.end, circle.center) < circle.radius};
        const double nearest = GeNearestPointOnSegment(line, circle.center, nullptr);
        // So close to touching, rounding decides between no hit and two, so such runs prove
        // nothing.
        if (std::fabs(nearest - circle.radius) < 1e-6 * f.scale.size) return;
        // One end inside means one crossing. With both outside there are two if the segment dips
        // into the circle, and with both inside there is none.
        EXPECT_EQ(count, inside[0] != inside[1] ? 1 : nearest < circle.radius && !inside[0] ? 2 : 0);
        for (int i = 0; i < count; ++i) {
            // At 1e-6 from touching, half the chord is about 1e-3 of the size, which magnifies
            // rounding errors along the line roughly a thousandfold.
            EXPECT_NEAR(GeDistance(points[i], circle.center), circle.radius, 1e4 * f.scale.GetSlack());
            EXPECT_LE(GeNearestPointOnSegment(line, points[i], nullptr), 1e4 * f.scale.GetSlack());
        }
        found += count;
    });
    EXPECT_GT(found, 1000);
}

TEST(Intersection, OfLongChainsAreThoseOfTheirSides) {
    AtAllScales(60, [](Figures& f) {
        const auto wander = [&](int count) {
            std::vector<CGePoint> points{f.Point()};
            for (int i = 1; i < count; ++i)
                points.push_back(points.back() + CGePoint(f.Length(-0.2, 0.2), f.Length(-0.2, 0.2)));
            return points;
        };
        // The second chain has either 2 points, a single side, or 152.
        GeTrack a = Chain(wander(2 + static_cast<int>(f.Number(0, 200)))), b = Chain(wander(2 + f.Flip() * 150));
        std::vector<CGePoint> slow;
        for (const CGeLine& from : a.sides)
            for (const CGeLine& to : b.sides)
                if (CGePoint at; GeIntersectLineLine(from, to, BothBounded, at)) slow.push_back(at);
        // A single side counts a corner once where the slow search counts it for both sides, and a
        // list longer than GeMostHits is cut off. Neither can be compared.
        if (a.sides.size() == 1 || b.sides.size() == 1 || slow.size() > GeMostHits) return;
        EXPECT_EQ(Intersect(a, b), slow);
    });
    std::vector<CGePoint> comb;
    // A comb of 100 upright strokes, each 100 high, and the same comb laid across it meet about
    // 10000 times, so the result has to stop at the limit. The shift by 0.5 keeps the crossings
    // away from the corners.
    for (int i = 0; i < 100; ++i) comb.insert(comb.end(), {CGePoint(i, i % 2 * 100), CGePoint(i, 100 - i % 2 * 100)});
    std::vector<CGePoint> across = comb;
    for (CGePoint& p : across) p = {p.y + 0.5, p.x + 0.5};
    EXPECT_EQ(Intersect(Chain(comb), Chain(across)).size(), GeMostHits);
}

TEST(Intersection, ACornerCountsOnceForALineAndOnceForEachSideElse) {
    const GeTrack corner = Chain({{0, 0}, {1, 1}, {2, 0}});
    // The corner at (1, 1) belongs to two sides. A lone side reports it once, while a chain of two
    // sides or a circle gets a hit from each.
    EXPECT_EQ(Intersect(Chain({{1, 0}, {1, 2}}), corner).size(), 1u);
    EXPECT_EQ(Intersect(Chain({{1, 0}, {1, 2}, {5, 2}}), corner).size(), 2u);
    EXPECT_EQ(Intersect(Round({1, 2}, 1), corner).size(), 2u);
    // Neither an empty chain nor a single point has a side that could meet anything.
    EXPECT_TRUE(Intersect(Chain({}), corner).empty());
    EXPECT_TRUE(Intersect(Chain({{3, 3}}), Round({3, 3}, 1)).empty());
}

TEST(Intersection, EndlessSidesReachEverything) {
    GeTrack ray = Chain({{0, 0}, {1, 0}});
    // The last side now goes on without end, far enough to meet something 5 million units away,
    // but still not backwards.
    ray.no_end = true;
    const GeTrack ahead = Chain({{5e6, -1}, {5e6, 1}}), behind = Chain({{-5e6, -1}, {-5e6, 1}});
    EXPECT_EQ(Intersect(ray, ahead), std::vector{CGePoint(5e6, 0)});
    EXPECT_TRUE(Intersect(behind, ray).empty());
    EXPECT_EQ(Intersect(ray, Round({0, 0}, 7)), std::vector{CGePoint(7, 0)});
    ray.no_start = true;
    EXPECT_EQ(Intersect(behind, ray), std::vector{CGePoint(-5e6, 0)});
    EXPECT_EQ(Intersect(ray, Round({0, 0}, 7)), (std::vector{CGePoint(-7, 0), CGePoint(7, 0)}));
}
