/*
 * Links loose line pieces into a chain and compares the order, the direction of each piece and
 * whether the chain closes. Find writes a chain as text for the table of small cases. Random
 * pieces are then checked link by link against a plain search through all of them, which spells
 * out the rule for choosing the next piece.
 */
#include "geometry/join.h"
#include "tests/geometry/scales.h"

#include <random>

/// The pieces by their numbers from 1, negative when reversed; "closed" behind a chain that ends where it began.
static std::string Find(const std::vector<CGeLine>& pieces, double tolerance = 0) {
    std::vector<GeChainLink> chain;
    const bool closed = GeFindChain(pieces, tolerance, chain);
    std::string text;
    // Counting from 1 gives the first piece a sign too; 0 could not show that it is reversed.
    for (const GeChainLink& link : chain)
        text +=
            (text.empty() ? "" : " ") + std::to_string((link.reversed ? -1 : 1) * (static_cast<int>(link.piece) + 1));
    return text + (closed ? " closed" : "");
}

TEST(Join, GoesAlongWhatMeets) {
    const CGeLine across(0, 0, 10, 0), up(10, 0, 10, 5), back(10, 5, 0, 0), far(50, 0, 60, 0);
    // The chain starts at an end that meets nothing else, so the lone piece 4 goes before a closed
    // ring. Without such an end it starts with the first piece. Nearness goes by each axis: (10,
    // 0) and (10.5, -0.5) meet at a tolerance of 0.5 although they are 0.71 apart. The largest
    // case spans 3.4e308, more than a double holds, and a negative tolerance keeps even equal
    // points apart.
    const struct {
        const char* name;
        std::vector<CGeLine> pieces;
        double tolerance;
        const char* chain;
    } cases[] = {
        {"end to start", {across, up}, 0, "1 2"},
        {"begins at a free end", {{10, 0, 0, 0}, up}, 0, "-1 2"},
        {"begins further on", {up, back, {0, 0, 1, 1}}, 0, "1 2 3"},
        {"closed", {across, up, back}, 0, "1 2 3 closed"},
        {"only what can be reached",
         {across, up, back, {20, 0, 30, 0}, {30, 0, 20, 5}, {20, 5, 20, 0}},
         0,
         "1 2 3 closed"},
        {"what has a free end comes first", {across, up, back, far}, 0, "4"},
        {"the first of several", {across, {10, 0, 11, 0}, {10, 0, 12, 0}}, 0, "1 2"},
        {"three ways between two points", {across, across, across}, 0, "1 -2 3"},
        {"a gap as wide as the tolerance", {across, {10.5, -0.5, 20, 0}}, 0.5, "1 2"},
        {"a wider one", {across, {10.5, -0.5, 20, 0}}, 0.49, "1"},
        {"all in one point", {{1, 1, 1, 1}, {1, 1, 1, 1}}, 0, "1 2 closed"},
        {"larger than any number", {{-1.7e308, 0, 1.7e308, 0}, {1.7e308, 0, 0, 1.7e308}}, 0, "1 2"},
        {"nothing is near", {across, up}, -1, "1"},
    };
    for (const auto& c : cases) EXPECT_EQ(Find(c.pieces, c.tolerance), c.chain) << c.name;
}

TEST(Join, IsQuickWithALargeTolerance) {
    std::vector<CGeLine> pieces(100000);
    // The pieces have gaps of 1 between them, but at this tolerance all ends are near each other.
    // Comparing each with all the others would take billions of steps.
    for (size_t i = 0; i < pieces.size(); ++i) pieces[i] = {i * 2.0, 0, i * 2.0 + 1, 0};
    std::vector<GeChainLink> chain;
    EXPECT_TRUE(GeFindChain(pieces, 1e17, chain));
    EXPECT_EQ(chain.size(), pieces.size());
}

TEST(Join, TakesWhatASearchThroughAllWouldTake) {
    std::mt19937 source(1);
    for (const double tolerance : {0.0, 0.5, 1.0, 3.0}) {
        for (int round = 0; round < 100; ++round) {
            // With 9 by 9 places for 24 ends, many ends coincide or lie exactly one tolerance
            // apart, where mistakes would show.
            std::uniform_int_distribution<int> place(0, 8);
            const auto point = [&] { return CGePoint(place(source) + 1e6, place(source) * 0.5); };
            std::vector<CGeLine> pieces(12);
            for (CGeLine& piece : pieces) piece = {point(), point()};
            std::vector<GeChainLink> chain;
            GeFindChain(pieces, tolerance, chain);

            std::vector<bool> used(pieces.size());
            for (size_t i = 0; i < chain.size(); ++i) {
                const auto& [piece, reversed] = chain[i];
                EXPECT_FALSE(used[piece]);
                used[piece] = true;
                // A reversed piece is left at its start, so that is where the next one has to
                // meet.
                const CGePoint end = reversed ? pieces[piece].start : pieces[piece].end;
                size_t next = 0;
                const auto meets = [&](const CGePoint& p) { return GeIsNearPoint(p, end, tolerance); };
                // The next link has to be the unused piece with the lowest number that meets the
                // end with either of its own ends.
                while (next < pieces.size() && (used[next] || !(meets(pieces[next].start) || meets(pieces[next].end))))
                    ++next;
                if (i + 1 == chain.size()) {
                    // The chain may stop only when no unused piece is in reach.
                    EXPECT_EQ(next, pieces.size());
                } else {
                    EXPECT_EQ(next, chain[i + 1].piece);
                    // If both ends of the next piece meet, it is taken forwards; it is reversed
                    // only when its start does not meet.
                    EXPECT_EQ(!meets(pieces[next].start), chain[i + 1].reversed);
                }
            }
        }
    }
}
