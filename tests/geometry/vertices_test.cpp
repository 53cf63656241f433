/*
 * Checks a vertex list both as an open path and as an outline: its length, signed area, extents,
 * cuts, and the place of points and rectangles against it. MakeList builds a list from plain
 * points and GetAll reads the points back, so results compare as vectors. Fixed figures pin down
 * the edge cases with numbers that can be worked out by hand. Two tests also draw random figures
 * through AtAllScales and compare the answer with a slower sum made from the list's own sides.
 */
#include "geometry/vertices.h"
#include "tests/geometry/scales.h"

static CGeVertexList MakeList(std::vector<CGePoint> points, bool closed = false) {
    CGeVertexList list;
    list.SetPoints(points.data(), points.size(), closed);
    return list;
}

// The vector gets its size from GetCount first, so GetPoints has room for the whole list.
static std::vector<CGePoint> GetAll(const CGeVertexList& list) {
    std::vector<CGePoint> points(list.GetCount());
    list.GetPoints(points.data(), points.size());
    return points;
}

TEST(Vertices, TooFewPointsMakeNoPolygon) {
    // Three points are the least that can close. One point leaves an empty list, and two stay an
    // open path even when closing is asked for.
    EXPECT_TRUE(MakeList({{1, 1}}).IsEmpty());
    EXPECT_FALSE(MakeList({{1, 1}, {2, 2}}, true).closed);
    EXPECT_TRUE(MakeList({{1, 1}, {2, 2}, {3, 1}}, true).closed);
    CGePoint p;
    EXPECT_FALSE(MakeList({{1, 1}, {2, 2}}).GetPointAt(2, p));
}

TEST(Vertices, LengthAndArea) {
    // Out and back is 5 + 5. The closed one below adds the side from the last point to the first:
    // 3 + 4 + 5 = 12.
    EXPECT_EQ(MakeList({{0, 0}, {3, 4}, {0, 0}}).GetLength(), 10);
    EXPECT_EQ(MakeList({{0, 0}, {0, 3}, {4, 3}}, true).GetLength(), 12);
    // The area of a small square stays exact on a map.
    for (double at : {0.0, 5e6}) {
        // The corners run up, right and down, which counts as positive; the reversed order gives
        // the same area below zero, and the argument true drops the sign. The list is not marked
        // closed, yet its area is taken as if it were.
        const CGeVertexList square = MakeList({{at, at}, {at, at + 1}, {at + 1, at + 1}, {at + 1, at}});
        CGeVertexList reverse = square;
        std::reverse(reverse.vertices.begin(), reverse.vertices.end());
        EXPECT_EQ(square.GetArea(), 1);
        EXPECT_EQ(reverse.GetArea(), -1);
        EXPECT_EQ(reverse.GetArea(true), 1);
    }
}

TEST(Vertices, InsideOutsideOrOnAnEdge) {
    const CGeVertexList square = MakeList({{0, 0}, {0, 1}, {1, 1}, {1, 0}}),
                        diamond = MakeList({{-1, 0}, {0, 1}, {1, 0}, {0, -1}});
    struct Case {
        const char* name;
        const CGeVertexList& list;
        CGePoint point;
        int place;
    };
    // The results fit a count of sides to one hand of the point, where a side holds its upper end
    // but not its lower one. So y = 0 is outside the square and y = 1 inside. Level with the
    // diamond's top both upper sides count, level with its bottom none does, and either way the
    // point stays outside.
    const Case cases[] = {{"inside", square, {0.5, 0.5}, CGeVertexList::Inside},
                          {"outside", square, {2, 0.5}, CGeVertexList::Outside},
                          {"left edge", square, {0, 0.5}, CGeVertexList::OnEdge},
                          {"right edge", square, {1, 0.5}, CGeVertexList::OnEdge},
                          {"bottom edge", square, {0.5, 0}, CGeVertexList::Outside},
                          {"top edge", square, {0.5, 1}, CGeVertexList::Inside},
                          {"level with the highest corner", diamond, {-5, 1}, CGeVertexList::Outside},
                          {"level with the lowest corner", diamond, {-5, -1}, CGeVertexList::Outside},
                          {"level with the outer corners", diamond, {-5, 0}, CGeVertexList::Outside},
                          {"level with the outer corners, inside", diamond, {-0.5, 0}, CGeVertexList::Inside}};
    for (const Case& c : cases) EXPECT_EQ(c.list.ClassifyPoint(c.point), c.place) << c.name;
    // Two points enclose nothing, so even a point on the segment between them is outside.
    EXPECT_EQ(MakeList({{0, 0}, {1, 1}}).ClassifyPoint({0.5, 0.5}), CGeVertexList::Outside);
}

TEST(Vertices, InsideAgreesWithTheAngleThatTheOutlineTurns) {
    AtAllScales(500, [](Figures& f) {
        std::vector<CGePoint> corners(3 + static_cast<size_t>(f.Number(0, 20)));
        for (CGePoint& p : corners) p = f.Point();
        const CGeVertexList list = MakeList(corners, true);
        const CGePoint point = f.Point();
        double turned = 0, nearest = HUGE_VAL;
        for (size_t i = 0; i < corners.size(); ++i) {
            const CGeLine side = list.GetSide(i);
            // The remainder folds each angle into half a turn either way. Round a point inside a
            // square four quarters add up to one full turn; for a point outside, the turns cancel
            // to 0.
            turned += std::remainder(GeAngleAtVertex(point, side.end, side.start), TwoPi);
            nearest = std::min(nearest, GeNearestPointOnSegment(side, point, nullptr));
        }
        // So close to a side the answer may be OnEdge, or rounding may tip it over. The return
        // skips this one figure.
        if (nearest < 1e-6) return;
        // Outlines that cross themselves: a part that is walked round twice lies outside.
        const bool inside = std::lround(turned / TwoPi) % 2 != 0;
        EXPECT_EQ(list.ClassifyPoint(point), inside ? CGeVertexList::Inside : CGeVertexList::Outside);
    });
}

TEST(Vertices, ContainmentAndCrossing) {
    const CGeVertexList big = MakeList({{0, 0}, {0, 9}, {9, 9}, {9, 0}}, true);
    // A notch between x = 4 and x = 5 is open from the top down to y = 2. All four corners of the
    // rectangle below lie inside the outline, so a look at corners alone would miss it.
    const CGeVertexList notched = MakeList({{0, 0}, {0, 9}, {4, 9}, {4, 2}, {5, 2}, {5, 9}, {9, 9}, {9, 0}}, true);
    EXPECT_TRUE(big.ContainsRect({1, 5, 8, 6}));
    EXPECT_FALSE(notched.ContainsRect({1, 5, 8, 6}));
    EXPECT_FALSE(big.ContainsRect({1, 5, 10, 6}));
    EXPECT_TRUE(notched.SegmentCrosses({1, 5, 8, 6}));
    EXPECT_FALSE(big.SegmentCrosses({1, 5, 8, 6}));
    CGeVertexList open = MakeList({{0, 0}, {0, 9}, {9, 9}});
    // The gap runs from (9, 9) back to (0, 0). That diagonal passes through this square, but is a
    // side once the flag is set, without new points.
    const CGeRect across_the_gap(4, 4, 5, 5);
    EXPECT_FALSE(open.CrossesRect(across_the_gap));
    open.closed = true;
    EXPECT_TRUE(open.CrossesRect(across_the_gap));
}

TEST(Vertices, CutsAtStations) {
    const std::vector<CGePoint> way = {{0, 0}, {4, 0}, {8, 0}};
    using Points = std::vector<CGePoint>;
    struct Case {
        double station;
        bool cut;
        Points behind, before;
    };
    // Station 5 lies 1 behind the corner at 4, so that corner stays in the front part. A cut right
    // at 4 does not double the corner. At both ends, and for a station that is no number on the
    // way, nothing changes and the answer is false.
    const Case cases[] = {{5, true, {{5, 0}, {8, 0}}, {{0, 0}, {4, 0}, {5, 0}}},
                          {1, true, {{1, 0}, {4, 0}, {8, 0}}, {{0, 0}, {1, 0}}},
                          {4, true, {{4, 0}, {8, 0}}, {{0, 0}, {4, 0}}},
                          {0, false, way, way},
                          {8, false, way, way},
                          {Nonsense[0], false, way, way}};
    for (const Case& c : cases) {
        CGeVertexList behind = MakeList(way), before = behind;
        before.UpdateStations();
        // The way runs along the x axis, so a station is also the x of its point.
        EXPECT_EQ(behind.TrimStartAt(c.station, {c.station, 0}), c.cut) << c.station;
        EXPECT_EQ(before.TrimEndAt(c.station, {c.station, 0}), c.cut) << c.station;
        EXPECT_EQ(GetAll(behind), c.behind) << c.station;
        EXPECT_EQ(GetAll(before), c.before) << c.station;
    }
    CGeVertexList first = MakeList(way), rest;
    first.UpdateStations();
    // What lies between the two stations, with the corner at 4, ends up in neither part.
    EXPECT_TRUE(first.Split(rest, 3, {3, 0}, 5, {5, 0}));
    EXPECT_EQ(GetAll(first), (Points{{0, 0}, {3, 0}}));
    EXPECT_EQ(GetAll(rest), (Points{{5, 0}, {8, 0}}));
}

TEST(Vertices, NearestPointAndItsStation) {
    CGePoint nearest;
    double station;
    // The nearest point is (10, 5), 2 away; its station is the first side, 10, and 5 along the
    // second.
    EXPECT_EQ(MakeList({{0, 0}, {10, 0}, {10, 10}}).NearestPoint({12, 5}, &nearest, &station), 2);
    EXPECT_EQ(nearest, CGePoint(10, 5));
    EXPECT_EQ(station, 15);
    AtAllScales(300, [](Figures& f) {
        std::vector<CGePoint> points(2 + static_cast<size_t>(f.Number(0, 9)));
        for (CGePoint& p : points) p = f.Point();
        const CGeVertexList list = MakeList(points);
        const CGePoint point = f.Point();
        double best = HUGE_VAL, best_station = 0, before = 0;
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            CGePoint at;
            const double distance = GeNearestPointOnSegment(list.GetSide(i), point, &at);
            // The strict comparison keeps the first of several sides that are equally near.
            if (distance < best) best = distance, best_station = before + GeDistance(points[i], at);
            before += list.GetSide(i).GetLength();
        }
        double found;
        EXPECT_NEAR(list.NearestPoint(point, nullptr, &found), best, f.scale.GetSlack());
        EXPECT_NEAR(found, best_station, 20 * f.scale.GetSlack());
    });
}

TEST(Vertices, OneBadPointSpoilsNoExtents) {
    for (size_t at : {0, 1, 2}) {
        // Both corners come twice, so with one of them spoilt the other copy still holds the
        // extents.
        std::vector<CGePoint> points = {{1, 1}, {3, 4}, {1, 1}, {3, 4}};
        points[at] = {Nonsense[0], Nonsense[0]};
        EXPECT_EQ(MakeList(points).GetExtents(), CGeRect(1, 1, 3, 4)) << at;
        EXPECT_EQ(MakeList(points).GetArea(), 0);
        // A comparison with NaN is false, so this also fails if the bad point leaks into the
        // distance.
        EXPECT_TRUE(MakeList(points).NearestPoint({0, 0}, nullptr, nullptr) >= 0);
    }
    EXPECT_TRUE(CGeVertexList().GetExtents().IsZero());
}
