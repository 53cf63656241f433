// geometry_bench.cpp: outlines of 100,000 vertices, and curves as points.
#include "ratio.h"

#include "geometry/arc.h"
#include "geometry/vertices.h"

#include <random>

/// Keeps the compiler from dropping work whose result nobody reads.
template <class Value>
static void Use(const Value& value) {
    // The empty instruction takes the address and claims to read memory, so the value has to be
    // computed and stored.
    asm volatile("" : : "g"(&value) : "memory");
}

int main() {
    constexpr int count = 100'000;
    // A round outline, and one as ragged as a coast.
    CGeVertexList smooth, ragged;
    std::mt19937 source(1);
    std::uniform_real_distribution<double> reach(0.9, 1.1);
    for (int i = 0; i < count; ++i) {
        // Spreads the vertices evenly over one turn: number 25,000 stands at a quarter of it.
        const CGePoint u = GeDirFromAngle(i * TwoPi / count);
        smooth.AddVertex(u);
        // Moves each vertex in or out by up to a tenth, independently of its neighbours.
        ragged.AddVertex(u * reach(source));
    }
    smooth.closed = ragged.closed = true;

    bool fast = true;
    for (const auto& [name, list] : {std::pair("round", &smooth), {"ragged", &ragged}}) {
        // Every vertex once, its coordinates added up.
        const auto walk = [&] {
            // Twenty passes, as many as there are queries below, so the ratio tells what one query
            // costs in walks over the outline.
            for (int i = 0; i < 20; ++i) {
                double x = 0, y = 0;
                for (const CGeVertex& v : list->vertices) x += v.point.x, y += v.point.y;
                Use(x + y);
            }
        };
        char title[80];
        const auto title_of = [&](const char* work) {
            // Writes into the one shared buffer and answers it, so a title holds only until the
            // next call.
            return std::snprintf(title, sizeof title, "%s, %s outline", work, name), title;
        };
        fast &= PrintRatio(
            title_of("point in polygon"), 2,
            [&] {
                // The points climb from y = 0 to y = 0.95. All lie inside the round outline, but
                // the last two are more than 0.9 from the center, where the ragged edge may pass
                // on either side.
                for (int i = 0; i < 20; ++i) Use(list->ClassifyPoint({0.1, i * 0.05}));
            },
            walk);
        fast &= PrintRatio(
            title_of("extents"), 2,
            [&] {
                for (int i = 0; i < 20; ++i) Use(list->GetExtents());
            },
            walk);
    }

    std::vector<CGePoint> points;
    for (int n : {16, 32, 120, 360}) {
        const auto sines = [&] {
            for (int i = 0; i < 2000; ++i) {
                double sum = 0;
                // One sine and one cosine for each point, as if every point were computed alone.
                // Adding i makes each round differ, so none can be reused.
                for (int k = 0; k < n; ++k) sum += std::cos(i + k * TwoPi / n) + std::sin(i + k * TwoPi / n);
                Use(sum);
            }
        };
        char title[80];
        std::snprintf(title, sizeof title, "circle of %d points", n);
        fast &= PrintRatio(
            title, 2,
            [&] {
                for (int i = 0; i < 2000; ++i) CGeCircle({1, 2}, i).GetPoints(n, points), Use(points[0]);
            },
            sines);
        std::snprintf(title, sizeof title, "arc of %d points", n);
        fast &= PrintRatio(
            title, 2,
            [&] {
                CGeArc arc;
                // The start moves on by 0.001 before each call, so no round repeats the arc of the
                // one before.
                for (int i = 0; i < 2000; ++i) arc.start = i * 0.001, arc.GetPoints(n, points), Use(points[0]);
            },
            sines);
    }
    return !fast;
}
