// intersect_test.cpp: where entities of all kinds meet, as hosts and snapping ask it.
#include "entities/intersect.h"

#include "entities/ellipse.h"
#include "entities/polyline.h"
#include "tests/entities/scene.h"
#include "tests/geometry/figures.h"

#include <numbers>

using std::numbers::pi;

namespace {

// Checks where pairs of entities meet. The tests build entities in the model block and mostly go
// through Find, which lets qmIntersection compute the points of a pair and then reads them back by
// index with qmInterGetPoint. Those points are shared state that the next successful pair
// replaces, so Find copies them out at once. Other tests call EntIntersect,
// DbIntersectNearestInBox and IntersectSegment directly, for extended entities and for snapping.
// Expected points come from simple figures worked out by hand, or from outlines sampled so finely
// that straight lines can stand for them.
struct Intersections : Scene {
    // The count that qmIntersection returns sizes the vector, and each index below it must then be
    // answered with 1. A point that cannot be read fails the test but does not end the loop.
    static std::vector<CGePoint> Find(void* a, void* b) {
        std::vector<CGePoint> points(static_cast<size_t>(qmIntersection(a, b)));
        for (size_t i = 0; i < points.size(); ++i)
            EXPECT_EQ(qmInterGetPoint(static_cast<uint32_t>(i), &points[i].x, &points[i].y), 1);
        return points;
    }
    // The value of a vertex bends the side that leaves it: it is the tangent of a quarter of the
    // sweep, so 1 or -1 gives a half circle. The sides of vertices with only a point are straight.
    void* Polyline(bool closed, std::initializer_list<CGePlineVertex> vertices) const {
        void* const line = qmBlockAddPolyline(model, 0, closed, 0);
        for (const CGePlineVertex& v : vertices) qmPlineAddVer2(line, nullptr, v.point.x, v.point.y, v.value, 0, 0);
        return line;
    }
};

}  // namespace

// Every kind is tried with four things that lie on the x axis, in both orders, so the result may
// not depend on which entity is named first.
TEST_F(Intersections, OfAllPairsLieOnTheAxis) {
    // Each crosses the x axis going up or down, and most of them at 1 and at -1.
    const struct {
        const char* name;
        void* entity;
        // The x values of the expected points in ascending order, as the points are sorted before
        // they are compared. Empty means that the entity never reaches the axis.
        std::vector<double> at;
    } kinds[] = {
        {"line", qmBlockAddLine(model, 1, -4, 1, 4), {1}},
        {"construction line", qmBlockAddXline(model, 1, 50, pi / 2, 0), {1}},
        {"ray", qmBlockAddXline(model, 1, -50, pi / 2, 1), {1}},
        {"ray away", qmBlockAddXline(model, 1, 50, pi / 2, 1), {}},
        {"circle", qmBlockAddCircle(model, 0, 0, 1, 0), {-1, 1}},
        {"arc", qmBlockAddArc(model, 0, 0, 1, pi / 2, pi), {-1}},
        {"ellipse", qmBlockAddEllipse(model, 0, 0, 3, 1, pi / 2, 0, 0), {-1, 1}},
        {"elliptic arc", qmBlockAddEllipse(model, 0, 0, 3, 1, pi / 2, 0, pi), {-1}},
        {"polyline", Polyline(true, {{{-1, -2}}, {{1, -2}}, {{1, 2}}, {{-1, 2}}}), {-1, 1}},
        {"rectangle", qmBlockAddRect(model, 0, 0, 2, 4, 0, 0), {-1, 1}},
    };
    // The rectangle is given by its centre, so with a height of 10 around y = -5 its top side lies
    // on the axis and its bottom side at y = -10.
    void* const axes[] = {qmBlockAddLine(model, -9, 0, 9, 0), qmBlockAddXline(model, 0, 0, 0, 0),
                          Polyline(false, {{{-9, 0}}, {{0, 0}}, {{9, 0}}}), qmBlockAddRect(model, 0, -5, 30, 10, 0, 0)};
    for (const auto& [name, entity, at] : kinds)
        for (void* const axis : axes)
            for (const bool swap : {false, true}) {
                SCOPED_TRACE(testing::Message() << name << " and " << Entity(axis).kind);
                std::vector<CGePoint> points = swap ? Find(axis, entity) : Find(entity, axis);
                // Drops what the bottom side of the rectangle adds. The construction line at x =
                // 1, for example, meets it at (1, -10) as well as at (1, 0).
                std::erase_if(points, [](const CGePoint& p) { return p.y < -1; });
                std::sort(points.begin(), points.end(), [](auto& a, auto& b) { return a.x < b.x; });
                // The corners of two chains count for each side.
                const auto is_same = [](auto& a, auto& b) { return GeIsNearPoint(a, b, GeTolerance); };
                // std::unique only merges neighbours, so this needs the sorted order.
                points.erase(std::unique(points.begin(), points.end(), is_same), points.end());
                // Stops here on a wrong count, because the loop below indexes points by the size
                // of the expected list.
                ASSERT_EQ(points.size(), at.size());
                for (size_t i = 0; i < at.size(); ++i) ExpectNear(points[i], {at[i], 0}, 1e-4);
            }
    // Pairs of curved entities. Several rows reuse entities of the table above by position: 4 is
    // the unit circle, 5 its left half and 6 the upright ellipse, so a row put in before them
    // changes what is tested. The unit circles around x = 0 and x = 1 meet at x = 0.5, which the
    // left half does not reach, hence 2 and 0. In the small ellipses the four points are only
    // about 0.002 apart and must not be merged.
    const struct {
        const char* name;
        void *a, *b;
        size_t count;
    } round[] = {
        {"circles", kinds[4].entity, qmBlockAddCircle(model, 1, 0, 1, 0), 2},
        {"circle and arc", qmBlockAddCircle(model, 1, 0, 1, 0), kinds[5].entity, 0},
        {"arcs", kinds[5].entity, qmBlockAddArc(model, -1, 0, 1, 0, pi), 1},
        {"circle and ellipse", qmBlockAddCircle(model, 0, 0, 2, 0), kinds[6].entity, 4},
        {"arc and ellipse", qmBlockAddArc(model, 0, 0, 2, 0, pi), kinds[6].entity, 2},
        {"ellipses", qmBlockAddEllipse(model, 0, 0, 3, 1, 0, 0, 0), kinds[6].entity, 4},
        {"small ellipses", qmBlockAddEllipse(model, 0, 0, 3e-3, 1e-3, 0.1, 0, 0),
         qmBlockAddEllipse(model, 0, 0, 1e-3, 3e-3, 0.2, 0, 0), 4},
        {"concentric circles", qmBlockAddCircle(model, 0, 0, 2, 0), kinds[4].entity, 0},
    };
    for (const auto& [name, a, b, count] : round) {
        EXPECT_EQ(Find(a, b).size(), count) << name;
        EXPECT_EQ(Find(b, a).size(), count) << name << ", swapped";
    }
}

// With the line given first, the points are ordered from its start to its end.
TEST_F(Intersections, ComeAlongTheLineAndStayUntilTheNextOnes) {
    void *const circle = qmBlockAddCircle(model, 0, 0, 1, 0), *const line = qmBlockAddLine(model, -2, 0, 2, 0);
    EXPECT_EQ(Find(line, circle), (std::vector{CGePoint(-1, 0), CGePoint(1, 0)}));
    void* const text = qmBlockAddText(model, u"A", 0, 0);
    // A text and a block give no points, and neither call may disturb the two points found before,
    // which are read below.
    EXPECT_EQ(qmIntersection(text, line), 0);
    EXPECT_EQ(qmIntersection(line, model), 0);
    double x = 5, y = 5;
    EXPECT_EQ(qmInterGetPoint(1, &x, &y), 1);
    EXPECT_EQ(x, 1);
    // Only indexes 0 and 1 exist. An index past the end returns 0 and also clears both
    // coordinates, so x goes from 1 back to 0.
    EXPECT_EQ(qmInterGetPoint(2, &x, &y), 0);
    EXPECT_EQ(CGePoint(x, y), CGePoint(0, 0));
    EXPECT_EQ(Find(qmBlockAddLine(model, -2, 1, 2, 1), circle), std::vector{CGePoint(0, 1)}) << "touches";

    // Far to the left of the origin: a ray that starts there and runs right misses it, while a
    // construction line runs both ways and finds it.
    void* const behind = qmBlockAddLine(model, -5000, -1, -5000, 1);
    EXPECT_TRUE(Find(qmBlockAddXline(model, 0, 0, 0, 1), behind).empty());
    EXPECT_EQ(Find(qmBlockAddXline(model, 0, 0, 0, 0), behind), std::vector{CGePoint(-5000, 0)});
    // Two lines on top of each other share no single point, so the overlap from 1 to 2 gives
    // nothing. The line from -1 to 0 shares just the start of the ray, and that counts.
    void* const ray = qmBlockAddXline(model, 0, 0, 0, 1);
    EXPECT_TRUE(Find(ray, qmBlockAddLine(model, 1, 0, 2, 0)).empty()) << "it runs along the line";
    EXPECT_EQ(Find(ray, qmBlockAddLine(model, -1, 0, 0, 0)), std::vector{CGePoint(0, 0)}) << "and begins at its end";
    void* const paths = Polyline(false, {{{0, 5}}, {{1, 5}}, {{1, 9}}, {{0, 9}}});
    EXPECT_EQ(Find(paths, qmBlockAddLine(model, 0, 7, 3, 7)).size(), 1u);
    // Ends the first path at the vertex with index 1, which is (1, 5). The side from there to (1,
    // 9), the only one that y = 7 crosses, is then gone.
    qmPropPutBool(qmPlineGetVer(paths, 1), 5005, 1);
    EXPECT_TRUE(Find(paths, qmBlockAddLine(model, 0, 7, 3, 7)).empty()) << "between two paths there is nothing";
}

TEST_F(Intersections, OnlyWhatIsExtendedGoesOnBeyondItsEnds) {
    std::vector<CGePoint> points;
    // EntIntersect must return true even when there are no points. The vector is shared by all
    // calls, and counts that fall from 1 to 0 show that each call starts it afresh.
    const auto count = [&](void* a, void* b, EntExtended extended) {
        EXPECT_TRUE(EntIntersect(Entity(a), Entity(b), extended, points));
        return points.size();
    };
    void *const line = qmBlockAddLine(model, 0, 0, 1, 0), *const edge = qmBlockAddLine(model, 5, -1, 5, 1);
    void *const right = qmBlockAddArc(model, 0, 0, 3, -pi / 2, pi), *const top = qmBlockAddArc(model, 4, 0, 3, 0, pi);
    void* const oval = qmBlockAddEllipse(model, 0, 0, 5, 2, 0, pi / 2, pi);
    void* const hook = Polyline(false, {{{0, 2}}, {{3, 2}}, {{3, -9}}});
    EXPECT_EQ(count(line, edge, ExtendNone), 0u);
    EXPECT_EQ(count(line, edge, ExtendFirst), 1u);
    // Extending goes by the order of the arguments: the upright edge at x = 5 gets longer, but the
    // line still ends at x = 1.
    EXPECT_EQ(count(edge, line, ExtendFirst), 0u);
    // The longer line would meet a full circle at -3 and 3. The arc is only its right half and is
    // not the one extended, so (3, 0) remains.
    EXPECT_EQ(count(line, right, ExtendFirst), 1u) << "the other side of the circle is not there";
    EXPECT_EQ(count(right, top, ExtendNone), 1u);
    // The circles meet at x = 2, at plus and minus the root of 5. The upper arc reaches one of
    // these points by itself, and both once it is extended to its full circle.
    EXPECT_EQ(count(top, right, ExtendFirst), 2u);
    // The left half of the ellipse grows into all of it, which touches the edge at (5, 0).
    EXPECT_EQ(count(oval, edge, ExtendFirst), 1u);
    // A polyline grows only at its two open ends. The first side runs back along y = 2 to x = -7,
    // but not forward past the corner at (3, 2).
    EXPECT_EQ(count(hook, qmBlockAddLine(model, -7, 0, -7, 3), ExtendFirst), 1u);
    EXPECT_EQ(count(hook, qmBlockAddLine(model, 5, 0, 5, 3), ExtendFirst), 0u) << "beyond the corner";
}

namespace {

/// An entity with points so close together that lines between them make no difference.
struct Sampled {
    void* entity;
    // Neighbours are joined by straight lines, so a closed outline needs its first point again at
    // the end.
    std::vector<CGePoint> points;
};

// Makes a random entity along with an outline for comparison. Kinds 0 to 5 have branches of their
// own, and anything above is a rectangle.
Sampled MakeAny(void* model, int kind, Figures& f) {
    constexpr int count = 400;
    const CGePoint at = f.Point(), to = f.Point();
    const double size = f.Length(0.3, 1), other = f.Length(0.2, 0.9), turn = f.Angle(), sweep = f.Number(1, 6);
    Sampled made;
    const auto add_arc = [&](CGeArc arc) {
        std::vector<CGePoint> points;
        arc.GetPoints(count, points);
        made.points.insert(made.points.end(), points.begin(), points.end());
    };
    if (kind == 0) {
        made.entity = qmBlockAddLine(model, at.x, at.y, to.x, to.y);
        made.points = {at, to};
    } else if (kind == 1) {
        const bool ray = f.Flip();
        made.entity = qmBlockAddXline(model, at.x, at.y, turn, ray);
        // Something endless can only be sampled in part. Found points are measured against this
        // piece, so it reaches 9 times the scale size from its base.
        made.points = {ray ? at : GePolarPoint(at, turn, -9 * f.scale.size), GePolarPoint(at, turn, 9 * f.scale.size)};
    } else if (kind == 2) {
        made.entity = qmBlockAddCircle(model, at.x, at.y, size, 0);
        CGeArc arc;
        arc.center = at, arc.radius = size, arc.sweep = TwoPi;
        add_arc(arc);
    } else if (kind == 3) {
        made.entity = qmBlockAddArc(model, at.x, at.y, size, turn, sweep);
        CGeArc arc;
        arc.center = at, arc.radius = size, arc.start = turn, arc.sweep = sweep;
        add_arc(arc);
    } else if (kind == 4) {
        // A sweep of 0 stands for the whole ellipse.
        made.entity = qmBlockAddEllipse(model, at.x, at.y, size, other, turn, 0, f.Flip() ? 0 : sweep);
        // The outline comes from the value that the entity holds, so this kind tests the crossings
        // and not how the arguments are turned into an ellipse.
        const CGeEllipse& ellipse = static_cast<const QmDbEllipse&>(Scene::Entity(made.entity)).GetValue();
        ellipse.GetPoints(count, made.points);
        if (ellipse.IsClosed()) made.points.push_back(made.points.front());
    } else if (kind == 5) {
        made.entity = qmBlockAddPolyline(model, 0, 0, 0);
        CGePoint from = at;
        for (int i = 0; i < 4; ++i) {
            const CGePoint next = f.Point();
            CGeArc arc;
            const double bulge = f.Flip() ? 0 : f.Number(-1, 1);
            qmPlineAddVer2(made.entity, nullptr, from.x, from.y, bulge, 0, 0);
            made.points.push_back(from);
            // Four vertices make three sides, so the value of the last one bends nothing. Where no
            // arc can be made, the outline runs straight on to the next vertex.
            if (i < 3 && GeArcFromChordHeight(from, next, bulge, arc)) add_arc(arc);
            from = next;
        }
    } else {
        made.entity = qmBlockAddRect(model, at.x, at.y, size, other, turn, 0);
        // The first corner comes twice to close the outline. Size and other are whole side lengths
        // here, so each corner lies half of them from the centre before it is turned.
        for (const CGePoint& corner : {CGePoint(-1, -1), {1, -1}, {1, 1}, {-1, 1}, {-1, -1}})
            made.points.push_back(at + GeRotatedPoint({}, {corner.x * size / 2, corner.y * other / 2}, turn));
    }
    return made;
}

}  // namespace

// Compares both ways: each point found must lie on both outlines, and each clear crossing of the
// outlines must have a found point nearby.
TEST_F(Intersections, AreWhereFinelySampledOutlinesCross) {
    int crossings = 0;
    AtAllScales(300, [&](Figures& f) {
        const Sampled a = MakeAny(model, static_cast<int>(f.Number(0, 7)), f);
        const Sampled b = MakeAny(model, static_cast<int>(f.Number(0, 7)), f);
        const std::vector<CGePoint> found = Find(a.entity, b.entity);
        // Lines still meet a hair beyond their ends.
        const double slack = 4e-4 * f.scale.size * 3 + f.scale.GetSlack() + 1e-5;
        for (const Sampled* one : {&a, &b})
            for (const CGePoint& point : found) {
                double nearest = HUGE_VAL;
                for (size_t i = 1; i < one->points.size(); ++i)
                    nearest = std::min(nearest,
                                       GeNearestPointOnSegment({one->points[i - 1], one->points[i]}, point, nullptr));
                EXPECT_LE(nearest, slack) << Entity(a.entity).kind << " and " << Entity(b.entity).kind;
            }
        for (size_t i = 1; i < a.points.size(); ++i)
            for (size_t k = 1; k < b.points.size(); ++k) {
                const CGeLine from(a.points[i - 1], a.points[i]), to(b.points[k - 1], b.points[k]);
                CGePoint at;
                if (!GeSegmentsCross(from, to) || !GeIntersectLineLine(from, to, BothBounded, at)) continue;
                // Where they nearly touch, fewer points may miss each other.
                const double sine = std::fabs(std::sin(from.GetAngle() - to.GetAngle()));
                // Leaves out pairs that cross at less than about 11.5 degrees.
                if (sine < 0.2) continue;
                // If nothing was found this stays infinite, so a missed crossing fails the check
                // below.
                double nearest = HUGE_VAL;
                for (const CGePoint& point : found) nearest = std::min(nearest, GeDistance(point, at));
                // Moving one line sideways by d shifts its crossing with another by about d
                // divided by the sine of the angle between them. At a sine of 0.2 that is five
                // times the slack.
                EXPECT_LE(nearest, slack / sine) << Entity(a.entity).kind << " and " << Entity(b.entity).kind;
                ++crossings;
            }
        qmBlockClear(model, nullptr);
    });
    // Without this the test would also pass if hardly any outlines crossed.
    EXPECT_GT(crossings, 300);
}

TEST_F(Intersections, OfArcsInPolylinesAreExact) {
    void* const half = Polyline(false, {{{-5, 0}, -1}, {{5, 0}}});
    void* const rect = qmBlockAddRect2(model, -4, -4, 8, 8, 3, 0);
    const auto expect_on = [](const std::vector<CGePoint>& points, size_t count, const CGePoint& center,
                              double radius) {
        ASSERT_EQ(points.size(), count);
        // Much closer than the sampled test allows: a point on a chord of the arc instead of on
        // the arc would show.
        for (const CGePoint& p : points) EXPECT_NEAR(GeDistance(p, center), radius, 1e-7);
    };
    expect_on(Find(half, qmBlockAddLine(model, -9, 3.3, 9, 3.3)), 2, {}, 5);
    expect_on(Find(qmBlockAddCircle(model, 4, 1, 3, 0), half), 1, {}, 5);
    // The circles around 0 and 3.5 with radii 5 and 5.5 meet at x = 1. Both half circles lie above
    // the axis, so only the upper point counts.
    expect_on(Find(half, Polyline(false, {{{-2, 0}, -1}, {{9, 0}}})), 1, {}, 5);
    // Unlike qmBlockAddRect, this rectangle is given by a corner. It reaches from -4 to 4, so its
    // corner at (4, 4) is rounded around (1, 1).
    expect_on(Find(rect, qmBlockAddLine(model, 0, 0, 9, 9)), 1, {1, 1}, 3);
}

TEST_F(Intersections, CountAtBothEndsOfAnArc) {
    // The value for a quarter circle: its sweep of pi / 2 divided by 4 is pi / 8.
    const double quarter = std::tan(pi / 8);
    void* const arcs[] = {qmBlockAddArc(model, 0, 0, 20, 0, pi / 2), qmBlockAddArc(model, 0, 0, 20, pi / 2, -pi / 2),
                          qmBlockAddEllipse(model, 0, 0, 20, 20, 0, 0, pi / 2),
                          Polyline(false, {{{20, 0}, quarter}, {{0, 20}}})};
    void *const across = qmBlockAddLine(model, 9, 0, 29, 0), *const up = qmBlockAddLine(model, 0, 9, 0, 29);
    for (void* const arc : arcs)
        for (const auto& [line, end] : {std::pair(across, CGePoint(20, 0)), {up, {0, 20}}})
            for (const std::vector<CGePoint>& found : {Find(arc, line), Find(line, arc)}) {
                // Both lines pass exactly through an end of the arc, where rounding may neither
                // lose the point nor count it twice.
                ASSERT_EQ(found.size(), 1u);
                ExpectNear(found[0], end);
            }
}

TEST_F(Intersections, OfSlicesAreThoseOfTheirOutline) {
    void *const arc = qmBlockAddArc(model, 0, 0, 5, 0, pi / 2), *const across = qmBlockAddLine(model, -1, 3, 9, 3);
    void* const oval = qmBlockAddEllipse(model, 0, 0, 5, 5, 0, 0, pi / 2);
    for (const auto& [slice, property] : {std::pair(arc, 3250), {oval, 3282}}) {
        EXPECT_EQ(Find(slice, across), std::vector{CGePoint(4, 3)});
        // The slice gets straight sides from the centre to its ends, and the one up to (0, 5)
        // meets the line at (0, 3). That point comes after the one on the arc, although it lies
        // first along the line.
        qmPropPutBool(slice, property, 1);
        const std::vector<CGePoint> both = Find(slice, across);
        ASSERT_EQ(both.size(), 2u);
        ExpectNear(both[1], {0, 3});
    }
}

TEST_F(Intersections, AreSnappedTo) {
    void *const circle = qmBlockAddCircle(model, 0, 0, 5, 0), *const line = qmBlockAddLine(model, -9, 3, 9, 3);
    CGePoint at;
    // Circle and line meet at -4 and 4. The box, given as left, bottom, right and top, selects the
    // second, and a box that holds neither gives false.
    EXPECT_TRUE(DbIntersectNearestInBox(Entity(circle), Entity(line), {3, 2, 5, 4}, at));
    ExpectNear(at, {4, 3});
    EXPECT_FALSE(DbIntersectNearestInBox(Entity(circle), Entity(line), {0, 2, 2, 4}, at));
    void* const contour = Polyline(false, {{{-9, 4}}, {{-4, 4}}, {{-4, 0}}, {{9, 0}}});
    EXPECT_TRUE(DbIntersectNearestInBox(Entity(contour), Entity(line), {-5, 2, -3, 4}, at));
    ExpectNear(at, {-4, 3});
    EXPECT_TRUE(Entity(circle).IntersectSegment({0, 0, 9, 0}, {4, -1, 6, 1}, at));
    ExpectNear(at, {5, 0});
    // This rectangle has a side through (5, 0) too, but the call is expected to find nothing for
    // it.
    EXPECT_FALSE(Entity(qmBlockAddRect(model, 0, 0, 10, 2, 0, 0)).IntersectSegment({0, 0, 9, 0}, {4, -1, 6, 1}, at));
}
