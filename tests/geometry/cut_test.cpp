/*
 * Checks how trimming, breaking and extending change a way, given as stations along it. Each
 * operation returns the stretches that remain, and Print turns them into short text to compare
 * with a table. An empty text covers both a refused edit and one that leaves nothing.
 */
#include "geometry/cut.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// The way runs along the x axis, so the distance along it is also the x coordinate.
static GeStation At(double at) { return {at, {at, 0}}; }

/// As "from-to" for each part.
static std::string Print(const std::vector<GeStretch>& parts) {
    std::string all;
    for (const GeStretch& part : parts) {
        char text[50];
        // %g writes at most 13 characters, so two numbers with a space, a dash and the final zero
        // fit in 50 bytes.
        std::snprintf(text, sizeof text, "%s%g-%g", all.empty() ? "" : " ", part.from.at, part.to.at);
        all += text;
    }
    return all;
}

// On the ring 10 is the same place as 0, and a stretch may run through it: "6-2" goes from 6 over
// 10 to 2.
static const GeWay Line{At(0), At(10), false}, Ring{At(0), At(10), true};

TEST(Cut, TrimTakesOutThePartWithThePick) {
    const struct {
        const char* name;
        GeWay way;
        std::vector<GeStation> cuts;
        double pick;
        const char* left;
    } cases[] = {
        {"the start", Line, {At(4)}, 2, "4-10"},
        {"the end", Line, {At(4)}, 7, "0-4"},
        {"the middle, with cuts in any order", Line, {At(8), At(1), At(4)}, 5, "0-4 8-10"},
        {"at a cut", Line, {At(4)}, 4, ""},
        {"no cuts", Line, {}, 4, ""},
        {"nothing left of the start", Line, {At(0), At(4)}, 2, "4-10"},
        {"nothing left at all", Line, {At(0), At(10)}, 2, ""},
        {"two cuts at one place", Line, {At(4), At(4)}, 2, "4-10"},
        {"ring, through the start", Ring, {At(2), At(6)}, 1, "2-6"},
        {"ring, through the start, from behind", Ring, {At(2), At(6)}, 9, "2-6"},
        {"ring, on the other side", Ring, {At(2), At(6)}, 4, "6-2"},
        {"ring, cut once", Ring, {At(2)}, 4, ""},
        {"ring, cut at its start", Ring, {At(0), At(5)}, 2, "5-0"},
    };
    // The part between the cuts on either side of the pick goes. A line needs one cut for that, a
    // ring two different ones, and a pick right on a cut belongs to no part.
    for (const auto& [name, way, cuts, pick, left] : cases) EXPECT_EQ(Print(GeTrim(way, cuts, pick)), left) << name;
}

TEST(Cut, BreakTakesOutWhatLiesBetween) {
    const struct {
        const char* name;
        GeWay way;
        double first, second;
        const char* left;
    } cases[] = {
        {"middle", Line, 3, 6, "0-3 6-10"},
        {"the other way round", Line, 6, 3, "0-3 6-10"},
        {"from the start", Line, 0, 6, "6-10"},
        {"to the end", Line, 6, 10, "0-6"},
        {"all of it", Line, 0, 10, ""},
        {"ring", Ring, 3, 6, "6-3"},
        {"ring, through the start", Ring, 6, 3, "3-6"},
        {"ring, at one point", Ring, 6, 6, ""},
    };
    // Order matters on the ring alone: from 3 to 6 leaves "6-3", while from 6 to 3 takes out the
    // start and leaves "3-6".
    for (const auto& [name, way, first, second, left] : cases)
        EXPECT_EQ(Print(GeBreak(way, At(first), At(second))), left) << name;
    // One point parts a line in two, but at the end of a line or on a ring there is nothing to
    // part.
    EXPECT_EQ(Print(GeBreakAt(Line, At(3))), "0-3 3-10");
    EXPECT_EQ(Print(GeBreakAt(Line, At(0))), "");
    EXPECT_EQ(Print(GeBreakAt(Ring, At(3))), "");
}

TEST(Cut, ExtendGoesToTheNearestEdge) {
    // The flag selects the start. The edge at 5 lies within the line and is passed over for both
    // ends.
    const std::vector<GeStation> edges{At(20), At(12), At(5), At(-7), At(-3)};
    EXPECT_EQ(Print(GeExtend(Line, edges, false)), "0-12");
    EXPECT_EQ(Print(GeExtend(Line, edges, true)), "-3-10");
    // An edge exactly at the end adds no length, so it does not count.
    EXPECT_EQ(Print(GeExtend(Line, {At(5), At(10)}, false)), "");
    EXPECT_EQ(Print(GeExtend(Line, {At(12)}, true)), "");
}
