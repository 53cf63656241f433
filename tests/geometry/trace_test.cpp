/*
 * Checks traces of polylines and ellipses: turning them into short lines, moving them sideways,
 * and finding nearest points and feet of right angles. A polyline or an ellipse fills a CGeTrace,
 * and Flatten turns that into points, given the deviation allowed and the box in view. GetDistance
 * then measures between those points and a finely divided curve, a place known to be on the curve,
 * or a foot.
 */
#include "geometry/trace.h"
#include "figures.h"
#include "geometry/ellipse.h"
#include "geometry/polyline.h"

namespace {

// The points are joined into segments, so with fewer than two of them the result is HUGE_VAL and
// an upper limit fails.
double GetDistance(const std::vector<CGePoint>& line, const CGePoint& point) {
    double least = HUGE_VAL;
    for (size_t i = 1; i < line.size(); ++i)
        least = std::min(least, GeNearestPointOnSegment({line[i - 1], line[i]}, point, nullptr));
    return least;
}

CGeRect Around(const CGePoint& at, double half) {
    CGeRect box;
    box.SetCenterHalf(at, half);
    return box;
}

}  // namespace

TEST(Traces, AreFollowedWithinWhatIsAllowed) {
    AtAllScales(100, [](Figures& any) {
        CGePolyline line;
        line.traits = any.Flip() ? uint32_t{PlineClosed} : 0u;
        const GePlineFit fits[] = {FitQuad, FitCubic, FitSpline, FitLinQuad, FitRound, FitBulge};
        line.fit = fits[static_cast<size_t>(any.Number(0, 5.99))];
        const int count = static_cast<int>(any.Number(2, 9));
        for (int i = 0; i < count; ++i) {
            const double value = line.fit == FitBulge   ? any.Number(-2, 2)
                                 : line.fit == FitRound ? any.Length(0, 0.2)
                                                        : any.Flip();
            line.vertices.push_back({any.Point(), value});
        }
        CGeTrace trace;
        line.GetTrace(line.vertices, trace);
        CGeRect box(trace.points[0], trace.points[0]);
        for (const CGePoint& p : trace.points) box.AddPoint(p);
        // Three times the box of the trace's points leaves no part of the curve out of sight,
        // where it might stay coarse.
        box.Scale(3, true);
        // The same by many short lines.
        constexpr int steps = 60;
        std::vector<CGePoint> fine, shown;
        line.GetPoints(line.vertices, steps, fine);
        for (const double part : {0.01, 0.001}) {
            const double allowed = part * any.scale.size;
            trace.Flatten({allowed, box}, shown);
            // Both directions are needed: this loop finds parts of the curve that were skipped,
            // the next one finds detours. The extra 0.0005 makes up for the fine line being made
            // of chords itself. The limit below does not grow with allowed, so the points shown
            // must lie close to the curve even when it is 0.01 of the size.
            for (const CGePoint& p : fine)
                EXPECT_LE(GetDistance(shown, p), allowed + 0.0005 * any.scale.size) << line.fit;
            for (const CGePoint& p : shown) EXPECT_LE(GetDistance(fine, p), 0.002 * any.scale.size) << line.fit;
        }
    });
}

TEST(Traces, MayEndWhereTheyBegin) {
    // All points lie on the x axis, so the distance of the curve from its chord tells nothing
    // about how far it runs. The third line is x = 14t - 16t*t: it gets to 3.0625 at t = 7/16 and
    // turns back to -2, which makes 5.0625.
    const struct {
        const char* name;
        GePlineFit fit;
        std::vector<CGePlineVertex> vertices;
        double length;
    } lines[] = {
        {"there and back", FitQuad, {{{-10, 0}}, {{10, 0}}, {{-10, 0}}}, 10},
        {"closed", FitLinQuad, {{{-10, 0}, 1}, {{10, 0}, 1}}, 10},
        {"a part of the way leads there and back", FitQuad, {{{0, 0}}, {{7, 0}}, {{-2, 0}}}, 5.0625},
    };
    for (const auto& [name, fit, vertices, length] : lines) {
        CGePolyline line;
        line.fit = fit;
        line.vertices = vertices;
        line.Set(PlineClosed, fit == FitLinQuad);
        CGeTrace trace;
        std::vector<CGePoint> shown;
        line.GetTrace(line.vertices, trace);
        trace.Flatten({0.01, {-100, -100, 100, 100}}, shown);
        const auto [left, right] = std::minmax_element(shown.begin(), shown.end(),
                                                       [](const CGePoint& a, const CGePoint& b) { return a.x < b.x; });
        EXPECT_NEAR(right->x - left->x, length, 0.02) << name;
    }
}

TEST(Traces, StayRoundWhenSeenFromNearby) {
    AtAllScales(100, [](Figures& any) {
        CGeEllipse ellipse;
        ellipse.Set(any.Point(), any.Length(), any.Length(), any.Angle(), any.Angle(),
                    any.Flip() ? any.Number(-6, 6) : 0);
        CGeTrace trace;
        ellipse.GetTrace(trace);
        const double turn = ellipse.IsClosed() ? any.Angle() : ellipse.start + ellipse.sweep * any.Number(0, 1);
        const CGePoint at = ellipse.PointAtAngle(turn);
        for (const double nearer : {1e2, 1e4, 1e5}) {
            // A picture of a thousand pixels.
            const double pixel = any.scale.size / nearer / 1000;
            std::vector<CGePoint> shown;
            trace.Flatten({pixel / 4, Around(at, 500 * pixel)}, shown);
            EXPECT_LE(GetDistance(shown, at), 0.2501 * pixel + any.scale.GetSlack()) << nearer;
            // At the nearest view, a whole circle with a radius of one size would take about 44000
            // lines for a quarter of a pixel, so the count stays low only if fine division is kept
            // to the box.
            EXPECT_LT(shown.size(), 3000u) << "what is out of sight is left alone";
        }
    });
}

TEST(Traces, HaveParallels) {
    // A road: straight on, a bend to the left, and straight on again.
    CGePolyline line;
    // The bend is a quarter circle of radius 10 around 10,10. A positive distance lies to the
    // right, so 2 moves the start down and the end to the right and widens the radius to 12, while
    // -3 narrows it to 7.
    line.vertices = {{{0, 0}}, {{10, 0}, std::tan(Pi / 8)}, {{20, 10}}, {{20, 20}}};
    CGeTrace trace, parallel;
    line.GetTrace(line.vertices, trace);
    for (const double distance : {2.0, -3.0}) {
        trace.GetParallel(distance, parallel);
        std::vector<CGePoint> shown;
        parallel.Flatten({1e-6, {-100, -100, 100, 100}}, shown);
        EXPECT_NEAR(shown.front().y, -distance, 1e-12);
        EXPECT_NEAR(shown.back().x, 20 + distance, 1e-12);
        for (const CGePoint& p : shown)
            if (p.x > 10 && p.y < 10) {
                EXPECT_NEAR(GeDistance(p, {10, 10}), 10 + distance, 1e-6);
            }
    }
    // An arc stays round up to a corner.
    line.vertices = {{{0, 0}, 1}, {{10, 0}}, {{20, 0}}};
    // The trace still holds the road, which would upset the count of bends below.
    trace.Clear();
    line.GetTrace(line.vertices, trace);
    trace.GetParallel(1, parallel);
    // The circle of radius 6 around 5,0 meets the moved line y = -1 at x = 5 + sqrt(35). The arc
    // is cut there but has to remain a single bend, and below that line there is nothing but arc.
    ASSERT_EQ(parallel.bends.size(), 1u);
    std::vector<CGePoint> shown;
    parallel.Flatten({1e-6, {-100, -100, 100, 100}}, shown);
    for (const CGePoint& p : shown)
        if (p.y < -1.0001) {
            EXPECT_NEAR(GeDistance(p, {5, 0}), 6, 1e-6);
        }
}

TEST(Traces, AreMetAtRightAngles) {
    AtAllScales(100, [](Figures& any) {
        CGePolyline line;
        const GePlineFit fits[] = {FitQuad, FitCubic, FitSpline};
        line.fit = fits[static_cast<size_t>(any.Number(0, 2.99))];
        for (int i = 0; i < 5; ++i) line.vertices.push_back({any.Point()});
        CGeTrace trace;
        line.GetTrace(line.vertices, trace);
        const CGePoint from = any.Point(), near = any.Point(), nearest = trace.GetNearest(near);
        std::vector<CGePoint> fine;
        line.GetPoints(line.vertices, 100, fine);
        // Distances are compared and not places, as two parts of a curve may be equally near.
        EXPECT_NEAR(GeDistance(nearest, near), GetDistance(fine, near), 0.001 * any.scale.size);
        CGePoint foot;
        if (!trace.GetFoot(from, near, 0, foot)) return;
        // A little circle around the foot is cut by the line on both sides, as far from the point.
        std::vector<CGePoint> shown;
        const double around = 1e-5 * any.scale.size;
        trace.Flatten({1e-4 * around, Around(foot, 2 * around)}, shown);
        EXPECT_LE(GetDistance(shown, foot), 2e-4 * around + any.scale.GetSlack());
        for (size_t i = 1; i < shown.size(); ++i) {
            const CGeLine piece(shown[i - 1], shown[i]);
            // Only short pieces that pass the foot show the direction there. The limit of 0.02
            // below is the cosine of an angle about 1.1 degrees off a right one.
            if (GeNearestPointOnSegment(piece, foot, nullptr) > 2e-4 * around || piece.GetLength() > around) continue;
            const CGePoint along = piece.GetDirection(), way = GeUnitDirection(from, foot);
            EXPECT_NEAR(along.x * way.x + along.y * way.y, 0, 0.02);
        }
    });
    // An open line goes on a little; at a corner there is no right angle.
    CGeTrace corner;
    for (const CGePoint& p : {CGePoint(0, 0), CGePoint(10, 0), CGePoint(10, 10)}) corner.AddPoint(p);
    CGePoint foot;
    EXPECT_TRUE(corner.GetFoot({5, 4}, {9, 9}, 0, foot));
    EXPECT_EQ(foot, CGePoint(10, 4));
    EXPECT_TRUE(corner.GetFoot({5, 0}, {5, 0}, 0.5, foot)) << "the point itself is no foot";
    EXPECT_EQ(foot, CGePoint(10, 0));
    // This foot lies 1 before the open start, which the 2 given here allows.
    EXPECT_TRUE(corner.GetFoot({-1, 20}, {0, 0}, 2, foot));
    EXPECT_EQ(foot, CGePoint(-1, 0));
    // The feet would be 12,0 and 10,-1, both past the corner, where neither line goes on.
    EXPECT_FALSE(corner.GetFoot({12, -1}, {0, 0}, 0, foot));
}
