/*
 * Checks the calculation of polar points and of fillets between two lines. The fillet functions
 * share state: qmFilletSetLines keeps the lines, qmFillet works out the arc and qmFilletGetPoint
 * reads the points 0 to 6, so they must be called in this order.
 */
#include "morvelant.h"

#include <gtest/gtest.h>

#include <cmath>

static void ExpectPoint(int32_t index, double x, double y) {
    double px = 0, py = 0;
    EXPECT_EQ(qmFilletGetPoint(index, &px, &py), 1) << index;
    EXPECT_NEAR(px, x, 1e-9) << index;
    EXPECT_NEAR(py, y, 1e-9) << index;
}

TEST(Calculations, PolarPoint) {
    double x, y;
    qmGetPolarPoint(1, 2, std::acos(0.0), 3, &x, &y);
    EXPECT_NEAR(x, 1, 1e-12);
    EXPECT_NEAR(y, 5, 1e-12);
}

TEST(Calculations, FilletOfTwoLines) {
    ASSERT_EQ(qmFilletSetLines(0, 0, 10, 0, 20, 5, 20, 15), 1);
    // The arc has its centre at (15, 5) and radius 5, so its middle lies about 1.464 from both
    // lines, at (18.536, 1.464).
    const double middle = 5 * (1 - std::sqrt(0.5));
    // The radius, the distance of the middle and that of the ends all give the same arc.
    const double ways[][3] = {{5, 9, 9}, {0, 5 * (std::sqrt(2.0) - 1), 9}, {0, 0, 5}};
    for (const auto& way : ways) {
        // Collapses the arc into the corner (20, 0), so that a result left from the previous way
        // cannot pass.
        ASSERT_EQ(qmFillet(0, 0, 0), 1);
        for (int32_t i : {1, 2, 3, 5, 6}) ExpectPoint(i, 20, 0);
        // The first value that is not zero decides; the 9s after it must be ignored.
        ASSERT_EQ(qmFillet(way[0], way[1], way[2]), 1);
        ExpectPoint(0, 0, 0);
        ExpectPoint(1, 15, 0);
        ExpectPoint(2, 20 - middle, middle);
        ExpectPoint(3, 20, 5);
        ExpectPoint(4, 20, 15);
        ExpectPoint(5, 20, 0);
    }
    // At a right angle the arc starts one radius from the corner, and the second line ends 15 from
    // it. Radius 16 is refused and the former arc stays.
    EXPECT_EQ(qmFillet(16, 0, 0), 0);
    ExpectPoint(1, 15, 0);
    double x, y;
    EXPECT_EQ(qmFilletGetPoint(7, &x, &y), 0);
    EXPECT_EQ(qmFilletGetPoint(-1, &x, &y), 0);
}

TEST(Calculations, ParallelLinesHaveNoFillet) {
    double x, y;
    ASSERT_EQ(qmFilletSetLines(0, 0, 10, 0, 20, 5, 20, 15), 1);
    // Refused lines also drop the good ones set before, so the calls below have nothing to work
    // on.
    EXPECT_EQ(qmFilletSetLines(0, 0, 1, 0, 0, 1, 1, 1), 0);
    EXPECT_EQ(qmFillet(1, 0, 0), 0);
    EXPECT_EQ(qmFilletGetPoint(0, &x, &y), 0);
    EXPECT_EQ(qmFilletSetLines(0, 0, NAN, 0, 0, 1, 1, 2), 0);
}
