// Areas of cross sections, and sections of a surface.
#include "morvelant.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

// Checks two sets of functions that work on global data instead of handles: areas between two
// lines of a cross section, and heights and sections of a surface of triangles. Lines, triangles
// and plan vertices are entered first, then a calculation returns a count, and the results are
// fetched by index. What one test enters is still there in the next, so each clears what it is
// going to use. A section also needs the buffer from qmSurfInitialize, which callers may read
// directly.
struct Point {
    double x, y;
};
using Line = std::vector<Point>;

// Number 0 is the ground and 1 the road. Points are accepted between begin and end, and each must
// be.
void EnterLine(int32_t number, const Line& line) {
    qmCSectBegin(number);
    for (const Point& p : line) EXPECT_EQ(qmCSectAddPoint(p.x, p.y), 1);
    qmCSectEnd();
}

TEST(CrossSection, AreasBetweenTheGroundAndARoad) {
    // The size is positive where the road lies above the ground and negative below. The points
    // count the whole outline, with those on the ground under the vertices of the road: a triangle
    // on flat ground has 4.
    struct Area {
        double size;
        int32_t points;
    };
    struct Case {
        const char* name;
        Line ground, road;
        std::vector<Area> areas;
    };
    // An area needs both ends on the ground. A foot 0.0004 above it still counts but is not moved,
    // hence 3.0006 and not 3. On the steep bank the road ends 0.004 above the ground, which is
    // 0.00097 at right angles to a slope of 4. Over the wall, (5.01, 3.2) is just 0.0007 beside
    // the wall's line prolonged, but 0.2 from the ground itself, and so is no foot.
    const Case cases[] = {
        {"above and then below", {{0, 0}, {20, 0}}, {{0, 0}, {4, 2}, {12, -2}, {16, 0}}, {{8, 4}, {-8, 4}}},
        {"begins beside the ground", {{0, 0}, {8, 0}}, {{0, -1}, {4, 1}, {8, 0}}, {{3, 4}}},
        {"a part of the ground", {{0, 0}, {10, 0}}, {{2, 0}, {5, 1}, {8, 0}}, {{3, 4}}},
        {"feet in whole millimetres",
         {{0, 0}, {20, 0}},
         {{2, 0.0004}, {5, 1}, {8, 0}, {12, -1}, {16, 0.0004}},
         {{3.0006, 5}, {-3.9992, 5}}},
        {"and on a steep bank", {{0, 0}, {9, 0}, {11, 8}}, {{2, 0}, {8, 3}, {10, 4.004}}, {{14.004, 7}}},
        {"low above the top of a wall",
         {{0, 0}, {5, 0}, {5.01, 3}, {30, 3}},
         {{0, 0}, {4, 3.2}, {5.01, 3.2}, {25.01, 2.8}, {30, 3}},
         {{10.617, 8}, {-1.499, 4}}},
        {"the two never meet", {{0, 0}, {10, 0}}, {{2, 1}, {8, 1}}, {}},
        {"ends beside the ground", {{0, 0}, {10, 0}}, {{0, 0}, {4, 2}, {8, 1}}, {}},
        {"the ground is shorter", {{0, 0}, {10, 0}}, {{-1, 0}, {5, 1}, {8, 0}}, {}},
        {"two areas that touch in a vertex",
         {{0, 0}, {8, 0}},
         {{0, 0}, {2, 1}, {4, 0}, {6, 1}, {8, 0}},
         {{2, 4}, {2, 4}}},
        {"upright sides", {{0, 0}, {10, 0}}, {{2, 0}, {2, 3}, {4, 3}, {4, 0}}, {{6, 4}}},
        {"a step through the ground", {{0, 0}, {9, 0}}, {{0, 0}, {3, 2}, {3, -2}, {6, 0}}, {{3, 3}, {-3, 3}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        qmCSectClear();
        EnterLine(0, c.ground);
        EnterLine(1, c.road);
        // Again with what the first time has left.
        for (int time = 0; time < 2; ++time) {
            // The loop below takes this count for granted, so a wrong one has to end the test.
            ASSERT_EQ(qmCSectCalcArea(), static_cast<int32_t>(c.areas.size()));
            for (int32_t i = 0; i < static_cast<int32_t>(c.areas.size()); ++i) {
                double area = 0;
                int32_t points = 0;
                EXPECT_EQ(qmCSectGetArea(i, &area, &points), 1);
                EXPECT_NEAR(area, c.areas[i].size, 1e-9);
                EXPECT_EQ(points, c.areas[i].points);
            }
        }
    }
}

TEST(CrossSection, PointsOfAnAreaAndWhatIsNone) {
    qmCSectClear();
    EnterLine(0, {{0, 0}, {10, 0}});
    EnterLine(1, {{2, 0}, {5, 1}, {8, 0}});
    // The road has been ended, so points are refused, and the area below is that of the three
    // points entered before.
    EXPECT_EQ(qmCSectAddPoint(8.001, 0.001), 0);
    EXPECT_EQ(qmCSectAddPoint(std::nan(""), 0), 0);
    EXPECT_EQ(qmCSectCalcArea(), 1);
    // The outline follows the ground from left to right, with a point below each vertex of the
    // road, and comes back along the road.
    const Point outline[] = {{2, 0}, {5, 0}, {8, 0}, {5, 1}};
    double x = 0, y = 0;
    for (int32_t i = 0; i < 4; ++i) {
        EXPECT_EQ(qmCSectGetAreaPoint(0, i, &x, &y), 1);
        EXPECT_EQ(x, outline[i].x);
        EXPECT_EQ(y, outline[i].y);
    }
    // The area 0 has the points 0 to 3; each pair lies one step outside of what exists.
    for (auto [area, point] : {std::pair(0, 4), {0, -1}, {1, 0}, {-1, 0}})
        EXPECT_EQ(qmCSectGetAreaPoint(area, point, &x, &y), 0);
}

TEST(CrossSection, KeepsFiftyAreas) {
    qmCSectClear();
    EnterLine(0, {{0, 0}, {1000, 0}});
    Line zigzag;
    // The line crosses the ground 99 times and closes 98 areas between the crossings, more than
    // are kept.
    for (int i = 0; i < 100; ++i) zigzag.push_back({2.0 * i, i % 2 ? 1.0 : -1.0});
    EnterLine(1, zigzag);
    EXPECT_EQ(qmCSectCalcArea(), 50);
}

// A square of 10 units with z = x + y, divided along its diagonal.
void MakeSurface() {
    qmSurfClearTriangles();
    qmSurfClearPlan();
    EXPECT_EQ(qmSurfAddTriangle(0, 0, 0, 10, 0, 10, 10, 10, 20), 1);
    EXPECT_EQ(qmSurfAddTriangle(0, 0, 0, 10, 10, 20, 0, 10, 10), 1);
}

TEST(SurfaceSections, SectionAlongALine) {
    const auto* buffer = static_cast<double*>(qmSurfInitialize(100, 5));
    MakeSurface();
    EXPECT_EQ(qmSurfAddPlanVer(-5, 5, 0), 1);
    // A vertex at the place of the one before is refused, so the plan has no piece without length.
    EXPECT_EQ(qmSurfAddPlanVer(-5, 5, 0), 0);
    EXPECT_EQ(qmSurfAddPlanVer(15, 5, 0), 1);
    ASSERT_EQ(qmSurfMakeSection(), 5);
    // Both ends lie beside the surface and are recorded with a height of 0. The diagonal at x = 5
    // belongs to two triangles, but gives one point.
    const double xs[] = {-5, 0, 5, 10, 15}, zs[] = {0, 5, 10, 15, 0};
    double x, y, z;
    for (int32_t i = 0; i < 5; ++i) {
        EXPECT_EQ(qmSurfGetSectPoint(i, &x, &y, &z), 1);
        EXPECT_NEAR(x, xs[i], 1e-12);
        EXPECT_NEAR(z, zs[i], 1e-12);
        // Hosts read the buffer, too.
        EXPECT_EQ(buffer[4 * i], x);
        EXPECT_EQ(buffer[4 * i + 2], z);
        EXPECT_NEAR(buffer[4 * i + 3], xs[i] + 5, 1e-12);
    }
    EXPECT_EQ(qmSurfGetSectPoint(5, &x, &y, &z), 0);

    // What was recorded first stays: the start, and what the first triangle has found.
    qmSurfInitialize(2, 5);
    EXPECT_EQ(qmSurfMakeSection(), 2);
    // Without a buffer there is no section.
    qmSurfUnInitialize();
    EXPECT_EQ(qmSurfMakeSection(), 0);
    EXPECT_EQ(qmSurfGetSectPoint(0, &x, &y, &z), 0);
    EXPECT_EQ(qmSurfInitialize(-1, 5), nullptr);
}

TEST(SurfaceSections, ArcsOfThePlanAreDivided) {
    qmSurfClearTriangles();
    EXPECT_EQ(qmSurfAddTriangle(-1000, -1000, 1, 1000, -1000, 1, 0, 3000, 1), 1);
    struct Case {
        const char* name;
        double bulge, step;
        int32_t points;
    };
    // A bulge of 1 is half a circle, and the step is in degrees: 180 / 10 = 18 points, 180 / 0.5 =
    // 360. With 80 there would be fewer than three steps, so just the two ends remain, as with a
    // step that is no positive number.
    const Case cases[] = {{"half a circle", 1, 10, 18},           {"more points than two hundred", 1, 0.5, 360},
                          {"a step of nothing", 1, 0, 2},         {"a step backwards", 1, -1, 2},
                          {"no step at all", 1, std::nan(""), 2}, {"an arc that is none", 0.0005, 10, 2},
                          {"fewer than three steps", 1, 80, 2}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto* buffer = static_cast<double*>(qmSurfInitialize(1000, c.step));
        qmSurfClearPlan();
        qmSurfAddPlanVer(-10, 0, c.bulge);
        qmSurfAddPlanVer(10, 0, 0);
        ASSERT_EQ(qmSurfMakeSection(), c.points);
        // The last distance is that of the chord, 20, or the length of the polygon, which is a
        // little shorter than the arc of 31.4159.
        EXPECT_NEAR(buffer[4 * (c.points - 1) + 3], c.points == 2 ? 20 : 31.4159, 0.06);
    }
    qmSurfUnInitialize();
}

TEST(SurfaceSections, Heights) {
    qmSurfClearTriangles();
    EXPECT_EQ(qmSurfAddTriangle(1, 1, 0, 1, 1, 5, 1, 1, 9), 0);
    // It stands upright, and hides no other one.
    EXPECT_EQ(qmSurfAddTriangle(0, 0, 7, 5, 5, 7, 10, 10, 7), 1);
    EXPECT_EQ(qmSurfAddTriangle(0, 0, 1, 10, 0, 1, 0, 10, 1), 1);
    struct Case {
        const char* name;
        double x, y;
        int32_t found;
    };
    const Case cases[] = {{"on the long edge", 5, 5, 1},      {"inside", 2, 2, 1},
                          {"on a corner", 10, 0, 1},          {"in line with an edge", 50, 0, 0},
                          {"in line with another", 0, -3, 0}, {"nowhere", std::nan(""), 1, 0}};
    for (const Case& c : cases) {
        double z = 5, corner = 5;
        EXPECT_EQ(qmSurfGetZ(c.x, c.y, &z), c.found) << c.name;
        // The surface is 1 high, so the height equals the result: 1 where it was found, and 0 in
        // place of the 5 where not.
        EXPECT_EQ(z, c.found) << c.name;
        EXPECT_EQ(qmSurfGetZ_dbg(c.x, c.y, nullptr, nullptr, nullptr, nullptr, &corner, nullptr, nullptr, nullptr,
                                 nullptr, nullptr),
                  c.found);
        EXPECT_EQ(corner, c.found ? 10 : 0) << c.name;
    }
    // A slope at the coordinates of a map.
    qmSurfClearTriangles();
    // Products of such coordinates are about 2.4e13, where neighbouring doubles are 0.004 apart.
    // An exact 300.25 comes out if differences are taken before anything is multiplied.
    const double x = 4'512'345.25, y = 5'412'345.5;
    qmSurfAddTriangle(x, y, 300, x + 1, y, 301, x, y + 1, 300);
    double z;
    EXPECT_EQ(qmSurfGetZ(x + 0.25, y + 0.25, &z), 1);
    EXPECT_EQ(z, 300.25);
    qmSurfClearTriangles();
}

}  // namespace
