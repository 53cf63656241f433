/*
 * Checks lines drawn at a given distance beside a polyline, where a positive distance lies to the
 * right of the way the line runs. Small shapes from Make go through GeGetParallel and are compared
 * as text from Print. Random rings from MakeRing are split into pieces, and GetDistance measures
 * how far points of one line are from the pieces of the other. The last test goes the other way:
 * GeGetOffsetTo finds the distance for a clicked point, and the parallel at that distance has to
 * pass through it.
 */
#include "geometry/parallel.h"
#include "geometry/arc.h"
#include "geometry/line.h"
#include "geometry/vertices.h"
#include "tests/geometry/scales.h"

static CGePolyline Make(std::vector<CGePlineVertex> vertices, bool closed, GePlineFit fit = FitBulge) {
    CGePolyline line;
    line.vertices = std::move(vertices);
    line.Set(PlineClosed, closed);
    line.fit = fit;
    return line;
}

/// The vertices as "x,y" with the bulge behind, if there is one.
static std::string Print(const CGePolyline& line) {
    std::string all;
    for (const CGePlineVertex& v : line.vertices) {
        char text[100];
        // Adding 0.0 turns a negative zero into a plain one, which keeps "-0" out of the text.
        std::snprintf(text, sizeof text, "%s%.4g,%.4g", all.empty() ? "" : " ", v.point.x + 0.0, v.point.y + 0.0);
        all += text;
        // snprintf runs first and returns a count above zero, so it is the newly filled text that
        // gets added.
        if (v.value != 0) all += std::snprintf(text, sizeof text, " b%.3g", v.value) ? text : "";
    }
    return all;
}

TEST(Parallel, GoesRoundCorners) {
    // A bulge is the tangent of a quarter of the arc's sweep. A quarter circle sweeps Pi / 2, so
    // its bulge is tan(Pi / 8), printed as b0.414.
    const double quarter = std::tan(Pi / 8);
    // The two closed lines with FitBulge come back starting at their second vertex: the ring from
    // 0,0 gives 1,9 first and 1,1 last. Bulge 1 is a counterclockwise half circle, here of radius
    // 5: distance 1 widens it to 6, from -1,0 to 11,0, while -5 leaves no radius and an empty
    // result.
    const struct {
        const char* name;
        CGePolyline line;
        double distance;
        const char* parallel;
    } cases[] = {
        {"outside of a corner", Make({{{0, 0}}, {{10, 0}}, {{10, 10}}}, false), 1, "0,-1 11,-1 11,10"},
        {"inside of a corner", Make({{{0, 0}}, {{10, 0}}, {{10, 10}}}, false), -1, "0,1 9,1 9,10"},
        {"ring", Make({{{0, 0}}, {{0, 10}}, {{10, 10}}, {{10, 0}}}, true), 1, "1,9 9,9 9,1 1,1"},
        {"straight on", Make({{{0, 0}}, {{5, 0}}, {{10, 0}}}, false), 1, "0,-1 5,-1 10,-1"},
        {"there and back", Make({{{0, 0}}, {{10, 0}}, {{0, 0}}}, false), 1, "0,-1 10,-1 0,1"},
        {"needle, which is cut off", Make({{{0, 0}}, {{10, 0}}, {{0, 0.3}}}, false), 1, "0,-1 0.02999,1.3"},
        {"half circle", Make({{{0, 0}, 1}, {{10, 0}}}, false), 1, "-1,0 b1 11,0"},
        {"half circle of which nothing is left", Make({{{0, 0}, 1}, {{10, 0}}}, false), -5, ""},
        {"circle of two halves", Make({{{0, 0}, 1}, {{10, 0}, 1}}, true), 1, "11,0 b1 -1,0 b1"},
        {"arc into a line", Make({{{0, 0}}, {{8, 0}, quarter}, {{10, 2}}, {{10, 9}}}, false), 1,
         "0,-1 8,-1 b0.414 11,2 11,9"},
        {"an arc too flat to be one", Make({{{0, 0}, 0.0005}, {{10, 0}}}, false), 1, "0,-1 10,-1"},
        {"a line that misses its arc", Make({{{0, 0}}, {{10, 0}, -1}, {{14, 0}}}, false), 1.5,
         "0,-1.5 10,-1.5 b0.414 11.5,0 b-1 12.5,0"},
        {"an arc that misses its line", Make({{{0, 0}, -1}, {{4, 0}}, {{14, 0}}}, false), 1.5,
         "1.5,0 b-1 2.5,0 b0.414 4,-1.5 14,-1.5"},
        {"an arc that turns back across its line", Make({{{0, 0}}, {{10, 0}, 0.33}, {{4, -4}}}, false), 0.5,
         "0,-0.5 6.208,-0.5 b0.168 3.53,-3.831"},
        {"a loop across its line", Make({{{-10, 0}}, {{20, 0}, std::tan(0.375 * Pi)}, {{10, -10}}}, false), 1,
         "-10,-1 20.95,-1 b2.58 10,-11"},
        {"corners of a curve", Make({{{0, 0}}, {{10, 0}}, {{10, 10}}}, false, FitQuad), 1, "0,-1 11,-1 11,10"},
        {"round corners", Make({{{0, 0}, 1}, {{10, 0}, 1}, {{10, 10}, 1}}, false, FitRound), 1, "0,-1 11,-1 b2 11,10"},
        {"corners that get sharp", Make({{{0, 0}}, {{10, 0}, 1}, {{10, 10}}}, false, FitRound), -2, "0,2 8,2 8,10"},
        {"closed curve that ends at its first vertex",
         Make({{{0, 0}}, {{10, 0}}, {{10, 10}}, {{0, 10}}, {{0, 0}}}, true, FitSpline), 1,
         "-1,-1 11,-1 11,11 -1,11 -1,-1"},
    };
    // Where a line and an arc no longer meet, an arc around the old corner joins them: in the line
    // that misses its arc, a quarter circle of radius 1.5 around 10,0 leads from 10,-1.5 to
    // 11.5,0. Where they still cross, both end there: the loop grows from radius 10 to 11 and
    // meets y = -1 at x = 10 + sqrt(120), about 20.95.
    for (const auto& [name, line, distance, parallel] : cases)
        EXPECT_EQ(Print(GeGetParallel(line, distance)), parallel) << name;
}

TEST(Parallel, KeepsWhatIsNotItsShape) {
    CGePolyline line = Make({{{0, 0}}, {{10, 0}}, {{0, 5}}, {{10, 5}}}, false);
    // The vertex that ends a path keeps the two paths apart, so no corner is made between 10,0 and
    // 0,5 and both paths just move down by 1.
    line.vertices[1].ends_path = true;
    line.vertices[1].z = 7;
    const CGePolyline paths = GeGetParallel(line, 1);
    EXPECT_EQ(Print(paths), "0,-1 10,-1 0,4 10,4");
    EXPECT_EQ(paths.CountPaths(), 2u);
    EXPECT_EQ(paths.vertices[1].z, 7);
}

/// A star-shaped ring with arcs here and there, each side longer than half the size.
static CGePolyline MakeRing(Figures& f) {
    const int count = 3 + static_cast<int>(f.Number(0, 6));
    const double size = f.scale.size, turn = f.Angle();
    std::vector<CGePlineVertex> vertices;
    for (int i = 0; i < count; ++i) {
        // The angles grow with i, so the ring runs counterclockwise and a positive distance makes
        // it larger. Corners 2 to 2.6 sizes out keep the sides long compared with the distances
        // used below.
        const CGePoint at = GePolarPoint(f.scale.origin, turn + i * TwoPi / count, size * f.Number(2, 2.6));
        vertices.push_back({at, f.Flip() ? 0 : f.Number(-0.3, 0.3)});
    }
    return Make(vertices, true);
}

static double GetDistance(const std::vector<GePiece>& pieces, const CGePoint& point) {
    double nearest = HUGE_VAL;
    for (const GePiece& piece : pieces) {
        CGeArc arc;
        const bool is_arc = GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc);
        // The distance to the circle counts only where the arc covers that direction. If the turn
        // to the point exceeds the sweep, one of the two ends is nearest.
        const bool is_beside = is_arc && arc.GetTurnTo(point) <= std::fabs(arc.sweep);
        const double away = is_beside ? std::fabs(GeDistance(arc.center, point) - arc.radius)
                            : is_arc  ? std::min(GeDistance(piece.start, point), GeDistance(piece.end, point))
                                      : GeNearestPointOnSegment({piece.start, piece.end}, point, nullptr);
        nearest = std::min(nearest, away);
    }
    return nearest;
}

TEST(Parallel, KeepsItsDistance) {
    int measured = 0;
    AtAllScales(400, [&](Figures& f) {
        const CGePolyline ring = MakeRing(f);
        const double distance = f.Length(-0.1, 0.1), slack = 1e-6 * std::fabs(distance) + f.scale.GetSlack() * 100;
        const CGePolyline parallel = GeGetParallel(ring, distance);
        ASSERT_GE(parallel.vertices.size(), ring.vertices.size());
        std::vector<GePiece> from, to;
        ring.GetPieces(ring.vertices, 2, from);
        parallel.GetPieces(parallel.vertices, 2, to);
        std::vector<CGePoint> points;
        parallel.GetPoints(parallel.vertices, 20, points);
        // There is only a lower limit here, because a sharp corner lies farther out: at a square
        // corner the new vertex is 1.414 times the distance from the old one.
        for (const CGePoint& point : points) ASSERT_GE(GetDistance(from, point), std::fabs(distance) - slack);
        measured += static_cast<int>(points.size());
        // Beside the middle of each side it is no farther away either.
        for (const GePiece& side : from) {
            CGeArc arc;
            const bool is_arc = GeArcFromChordHeight(side.start, side.end, side.bulge, arc);
            const CGePoint middle = is_arc ? arc.GetMidPoint() : GeMidPoint(side.start, side.end);
            EXPECT_NEAR(GetDistance(to, middle), std::fabs(distance), slack);
        }
        // There and back again.
        const CGePolyline back = GeGetParallel(parallel, -distance);
        if (parallel.vertices.size() != ring.vertices.size()) return;
        ASSERT_EQ(back.vertices.size(), ring.vertices.size());
        for (const CGePlineVertex& v : ring.vertices) {
            double nearest = HUGE_VAL;
            // The parallel of a ring may start at another vertex, so the nearest one is looked for
            // instead of the one with the same index.
            for (const CGePlineVertex& w : back.vertices) nearest = std::min(nearest, GeDistance(v.point, w.point));
            EXPECT_LE(nearest, slack + 1e-6 * f.scale.size);
        }
    });
    EXPECT_GT(measured, 10000);
}

TEST(Parallel, CutCornersKeepTheirDistance) {
    AtAllScales(200, [](Figures& f) {
        CGePolyline ring = MakeRing(f);
        ring.fit = FitRound;
        ring.Set(PlineChamfer, true);
        for (CGePlineVertex& v : ring.vertices) v.value = f.Length(0.1, 0.2);
        const double distance = f.Length(-0.05, 0.05);
        const CGePolyline parallel = GeGetParallel(ring, distance);
        std::vector<GePiece> from, to;
        ring.GetPieces(ring.vertices, 2, from);
        parallel.GetPieces(parallel.vertices, 2, to);
        // The cuts are pieces too, so their middles are measured as well. A cut that merely moved
        // along with its corner would go 1.414 times the distance at a square corner, so its size
        // has to change.
        for (const GePiece& side : from)
            EXPECT_NEAR(GetDistance(to, side.GetMidPoint()), std::fabs(distance),
                        1e-6 * f.scale.size + f.scale.GetSlack() * 100);
    });
}

TEST(Parallel, PassesThroughThePointOnItsSide) {
    const struct {
        const char* name;
        CGePolyline line;
    } shapes[] = {
        {"triangle", Make({{{10, 10}}, {{40, 10}}, {{25, 35}}}, true)},
        {"square, clockwise", Make({{{10, 10}}, {{10, 40}}, {{40, 40}}, {{40, 10}}}, true)},
        {"L", Make({{{10, 10}}, {{40, 10}}, {{40, 20}}, {{20, 20}}, {{20, 40}}, {{10, 40}}}, true)},
        {"two half circles", Make({{{10, 20}, 1}, {{25, 20}, 1}, {{40, 20}}}, true)},
        {"two half circles of a ring", Make({{{10, 20}, 1}, {{40, 20}, 1}}, true)},
    };
    const Scale around{"", {25, 22}, 35};
    for (const auto& [name, line] : shapes) {
        CGeVertexList outline;
        std::vector<CGePoint> points;
        line.GetPoints(line.vertices, 200, points);
        outline.SetPoints(points.data(), points.size(), true);
        // Right is outside a counterclockwise ring and inside a clockwise one. With this factor, a
        // negative product means inside for both.
        const double right = line.IsClockwise(20) ? -1 : 1;
        Figures f(around);
        for (int i = 0; i < 2000; ++i) {
            const CGePoint click = f.Point();
            const bool inside = outline.ClassifyPoint(click) == CGeVertexList::Inside;
            const double offset = GeGetOffsetTo(line, click);
            ASSERT_EQ(offset * right < 0, inside) << name << ' ' << click.x << ',' << click.y;
            const CGePolyline parallel = GeGetParallel(line, offset);
            std::vector<GePiece> pieces;
            // If nothing were left at this offset, pieces would stay empty and GetDistance would
            // give HUGE_VAL, so the check below also demands that the parallel exists.
            if (!parallel.vertices.empty()) parallel.GetPieces(parallel.vertices, 2, pieces);
            ASSERT_LT(GetDistance(pieces, click), 1e-6) << name << ' ' << click.x << ',' << click.y << " by " << offset;
        }
    }
    for (const GePlineFit fit : {FitQuad, FitCubic, FitSpline}) {
        const CGePolyline curve = Make({{{0, 0}}, {{30, 40}}, {{60, 0}}, {{90, 20}}}, false, fit);
        for (const CGePoint& click : {CGePoint(30, 30), {30, 8}, {45, 28}, {60, 2}}) {
            const CGePolyline parallel = GeGetParallel(curve, GeGetOffsetTo(curve, click));
            std::vector<GePiece> pieces;
            parallel.GetPieces(parallel.vertices, 20, pieces);
            EXPECT_LT(GetDistance(pieces, click), 1e-3) << fit << ' ' << click.x << ',' << click.y;
        }
    }
    const CGePolyline steps = Make({{{10, 10}}, {{40, 10}}, {{40, 30}}, {{70, 30}}}, false);
    // 42,8 is 2 to the right of both lines that meet at 40,10, so the new corner falls on it,
    // although the old corner is 2.83 away.
    EXPECT_EQ(GeGetOffsetTo(steps, {42, 8}), 2);
    // The first line counts as going on beyond its start: 5,7 is 3 to its right, while the end
    // itself is 5.83 away.
    EXPECT_EQ(GeGetOffsetTo(steps, {5, 7}), 3) << "beyond an open end";
}
