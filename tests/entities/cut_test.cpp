// cut_test.cpp: what is left of entities that are trimmed, extended and broken.
#include "entities/cut.h"

#include "database/snap.h"
#include "entities/intersect.h"
#include "entities/polyline.h"
#include "tests/entities/scene.h"
#include "tests/geometry/figures.h"

#include <numbers>

using std::numbers::pi;

namespace {

// Lines made by Edge are collected in `edges` and cut others, those made by Line do not. Each
// operation empties `made` first, so Made tells of the last one alone.
struct Cuts : Scene {
    std::vector<QmDbEntity*> edges, made;

    void* Line(double x1, double y1, double x2, double y2) const { return qmBlockAddLine(model, x1, y1, x2, y2); }
    void* Edge(double x1, double y1, double x2, double y2) {
        void* const line = Line(x1, y1, x2, y2);
        edges.push_back(&Entity(line));
        return line;
    }
    void* Polyline(bool closed, std::initializer_list<CGePoint> points) const {
        void* const line = qmBlockAddPolyline(model, 0, closed, closed);
        for (const CGePoint& p : points) qmPlineAddVer(line, nullptr, p.x, p.y);
        return line;
    }
    bool Trim(void* entity, const CGePoint& pick) {
        made.clear();
        return EntTrim(Entity(entity), edges, pick, made);
    }
    bool Extend(void* entity, const CGePoint& pick) {
        made.clear();
        return EntExtend(Entity(entity), edges, pick, 0.3, made);
    }
    bool Break(void* entity, const CGePoint& first, const CGePoint& second) {
        made.clear();
        return EntBreak(Entity(entity), first, second, made);
    }
    /// Lines as "x,y-x,y", arcs by their angles in degrees, and the vertices of polylines.
    std::string Made() const {
        std::string all;
        const auto add = [&](const char* format, auto... values) {
            char text[100];
            // Adding 0.0 turns a negative zero into a plain one, which would otherwise be printed
            // as "-0".
            std::snprintf(text, sizeof text, format, (values + 0.0)...);
            all += text;
        };
        for (QmDbEntity* piece : made) {
            if (!all.empty()) all += " | ";
            void* const handle = KwToHandle(piece);
            const double turn = 180 / pi;
            if (piece->kind == EntLine)
                add("%.4g,%.4g-%.4g,%.4g", Get(handle, 3121), Get(handle, 3122), Get(handle, 3124), Get(handle, 3125));
            else if (piece->kind == EntArc)
                add("%.3g by %.3g", Get(handle, 3235) * turn, Get(handle, 3236) * turn);
            else if (piece->kind == EntEllipse)
                add("%.3g by %.3g", Get(handle, 3268) * turn, Get(handle, 3269) * turn);
            else
                for (void* v = qmPlineGetFirstVer(handle); v; v = qmPlineGetNextVer(handle, v))
                    add(qmPlineGetNextVer(handle, v) ? "%.4g,%.4g " : "%.4g,%.4g", Get(v, 5001), Get(v, 5002));
        }
        return all;
    }
};

}  // namespace

// The edges stand at x = 4 and x = -2. They cut the circle of radius 5 at 36.9 degrees, where the
// cosine is 0.8, so taking out the part around angle 0 leaves 360 - 2 * 36.9, or 286.
TEST_F(Cuts, TrimTakesOutThePartAtThePick) {
    Edge(4, -9, 4, 9);
    Edge(-2, -9, -2, 9);
    const auto arc = [this](double start, double sweep) { return qmBlockAddArc(model, 0, 0, 5, start, sweep); };
    const auto ellipse = [this](double sweep) { return qmBlockAddEllipse(model, 0, 0, 5, 3, 0, 0, sweep); };
    // The entities lie on top of each other but do not cut one another, as they are not in
    // `edges`. An arc keeps its direction, hence the negative sweep, and a pick slightly before
    // its start counts as the start. A ring that is left with its first vertex in the middle comes
    // out as two pieces that meet there.
    const struct {
        const char* name;
        void* entity;
        CGePoint pick;
        const char* left;
    } cases[] = {
        {"line, at its end", Line(0, 0, 10, 0), {8, 0}, "0,0-4,0"},
        {"line, between edges", Line(-10, 0, 10, 0), {0, 0}, "-10,0--2,0 | 4,0-10,0"},
        {"line that no edge crosses", Line(-1, 0, 3, 0), {0, 0}, ""},
        {"line that ends at the edges", Line(-2, 0, 4, 0), {0, 0}, ""},
        {"circle across angle 0", qmBlockAddCircle(model, 0, 0, 5, 0), {5, 0}, "36.9 by 286"},
        {"arc, clockwise", arc(pi / 2, -pi / 2), {0, 5}, "36.9 by -36.9"},
        {"arc, near its start", arc(pi / 2, -pi / 2), {-0.1, 5}, "36.9 by -36.9"},
        {"half an ellipse", ellipse(pi), {0, 3}, "360 by 24.5 | 126 by 54.3"},
        {"polyline", Polyline(false, {{0, 0}, {6, 0}, {6, 5}, {0, 5}}), {6, 2}, "0,0 4,0 | 4,5 0,5"},
        {"ring, beyond its first vertex", Polyline(true, {{0, 0}, {0, 5}, {6, 5}, {6, 0}}), {0, 2}, "4,5 6,5 6,0 4,0"},
        {"ring, on the other side", Polyline(true, {{0, 0}, {0, 5}, {6, 5}, {6, 0}}), {6, 2}, "4,0 0,0 | 0,0 0,5 4,5"},
        {"rectangle", qmBlockAddRect2(model, 0, 0, 6, 5, 0, 1), {0, 2}, "4,5 6,5 6,0 4,0"},
        {"construction line", qmBlockAddXline(model, 0, 0, 0, 0), {0, 0}, ""},
    };
    for (const auto& [name, entity, pick, left] : cases) {
        // An empty text stands for a refusal: nothing is made and the entity is not erased.
        EXPECT_EQ(Trim(entity, pick), *left != 0) << name;
        EXPECT_EQ(Made(), left) << name;
        EXPECT_EQ(qmPropGetBool(entity, 3026), *left != 0) << name;
        // What is left of a filled ring or rectangle is open and must not stay filled.
        for (const QmDbEntity* piece : made) EXPECT_FALSE(piece->Has(EntFilled)) << name;
    }
}

TEST_F(Cuts, TrimmedLinesKeepTheirSlopeAndCirclesReachALittleFarther) {
    Edge(4, -5, 4, 5);
    void* const line = Line(0, 0, 10, 0);
    qmPropPutFloat(line, 3126, 10);
    qmPropPutInt(line, 3031, 8);
    EXPECT_TRUE(Trim(line, {2, 0}));
    // 3126 is 10 at the far end and the near end has 0, so at the cut, four tenths of the way, it
    // has to be 4.
    EXPECT_EQ(Get(KwToHandle(made[0]), 3123), 4);
    EXPECT_EQ(Get(KwToHandle(made[0]), 3126), 10);
    EXPECT_EQ(qmPropGetInt(KwToHandle(made[0]), 3031), 0) << "the host's data stay with the old line";
    edges.clear();
    Edge(3, -10, 3, 10);
    EXPECT_TRUE(Trim(qmBlockAddCircle(model, 0, 0, 5, 0), {5, 0}));
    // The edge at 3 meets the circle at acos(3/5) = 0.92729522. The arc starts 0.00002 before that
    // and is longer by twice as much, so that it surely still meets the edge at both ends.
    EXPECT_NEAR(Get(KwToHandle(made[0]), 3235), 0.92727522, 1e-8);
    EXPECT_NEAR(Get(KwToHandle(made[0]), 3236), 4.42863487, 1e-8);
    edges.clear();
    // The edge meets the circle in a single point, which leaves no part to take out.
    Edge(5, -10, 5, 10);
    EXPECT_FALSE(Trim(qmBlockAddCircle(model, 0, 0, 5, 0), {5, 0})) << "only touched";
}

// The end nearer to the pick grows to the next edge on its way. The arc from 0 to 90 degrees
// reaches x = -3 at 127, and the one from 180 to 270 goes back to 127, which makes it 143 long.
TEST_F(Cuts, ExtendGoesToTheNextEdge) {
    Edge(8, -9, 8, 9);
    Edge(12, -9, 12, 9);
    Edge(-3, -9, -3, 9);
    const auto arc = [this](double start, double sweep) { return qmBlockAddArc(model, 0, 0, 5, start, sweep); };
    // An end that is a hair beyond the edge at 8 counts as being on it and goes on to 12. Where no
    // edge lies beyond the picked end, a polyline with one segment grows at its other end, but a
    // line does not. What has no ends, and a segment between two others, cannot grow.
    const struct {
        const char* name;
        void* entity;
        CGePoint pick;
        const char* longer;
    } cases[] = {
        {"line, at its end", Line(0, 0, 5, 0), {4, 0}, "0,0-8,0"},
        {"line, at its start", Line(0, 0, 5, 0), {1, 0}, "-3,0-5,0"},
        {"line, beyond the first edge", Line(0, 0, 9, 0), {8.5, 0}, "0,0-12,0"},
        {"line, without an edge", Line(0, 0, 20, 0), {19, 0}, ""},
        {"arc", arc(0, pi / 2), {0, 5}, "360 by 127"},
        {"arc, at its start", arc(pi, pi / 2), {-5, 0}, "127 by 143"},
        {"polyline", Polyline(false, {{0, 0}, {0, 5}, {5, 5}}), {4, 5.1}, "0,0 0,5 8,5"},
        {"polyline, a hair beyond an edge", Polyline(false, {{0, 0}, {0, 5}, {8.000005, 5}}), {7, 5}, "0,0 0,5 12,5"},
        {"polyline, in the middle", Polyline(false, {{0, 0}, {5, 0}, {5, 5}, {0, 5}}), {5, 2}, ""},
        {"single segment, at its end", Polyline(false, {{0, 0}, {5, 0}}), {4, 0}, "0,0 8,0"},
        {"single segment, where there is no edge", Polyline(false, {{20, 0}, {15, 0}}), {19, 0}, "20,0 12,0"},
        {"ring", Polyline(true, {{0, 0}, {5, 0}, {5, 5}}), {4, 0}, ""},
        {"circle", qmBlockAddCircle(model, 0, 0, 5, 0), {5, 0}, ""},
    };
    for (const auto& [name, entity, pick, longer] : cases) {
        EXPECT_EQ(Extend(entity, pick), *longer != 0) << name;
        EXPECT_EQ(Made(), longer) << name;
    }
}

// Points beside an entity count as the nearest ones on it, so (6, 1) and (3, -1) take out 3 to 6
// of the line. On a circle the part from the first point counterclockwise to the second goes, so
// exchanging them leaves the other part.
TEST_F(Cuts, BreakTakesOutWhatLiesBetween) {
    const auto arc = [this] { return qmBlockAddArc(model, 0, 0, 10, 0, pi); };
    const auto square = [this](bool closed) { return Polyline(closed, {{0, 0}, {10, 0}, {10, 10}, {0, 10}}); };
    // The second point may lie beyond the end of a line, but not the first. Points just outside an
    // arc count as its nearer end. A ring comes out in one piece here, even across its first
    // vertex.
    const struct {
        const char* name;
        void* entity;
        CGePoint first, second;
        const char* left;
    } cases[] = {
        {"line", Line(0, 0, 10, 0), {6, 1}, {3, -1}, "0,0-3,0 | 6,0-10,0"},
        {"line, beyond its end", Line(0, 0, 10, 0), {6, 0}, {20, 0}, "0,0-6,0"},
        {"line, from beyond", Line(0, 0, 10, 0), {-1, 0}, {5, 0}, ""},
        {"circle", qmBlockAddCircle(model, 0, 0, 10, 0), {10, 0}, {0, 10}, "90 by 270"},
        {"circle, the other way round", qmBlockAddCircle(model, 0, 0, 10, 0), {0, 10}, {10, 0}, "0 by 90"},
        {"circle, at one point", qmBlockAddCircle(model, 0, 0, 10, 0), {10, 0}, {10, -0.001}, ""},
        {"arc", arc(), {0, 10}, {7, 7}, "0 by 45 | 90 by 90"},
        {"arc, just past its end", arc(), {0, 10}, {-10, -1}, "0 by 90"},
        {"arc, just before its start", arc(), {0, 10}, {10, -1}, "90 by 90"},
        {"ellipse", qmBlockAddEllipse(model, 0, 0, 10, 5, 0, 0, 0), {10, 0}, {0, 5}, "90 by 270"},
        {"polyline", square(false), {5, 0}, {10, 5}, "0,0 5,0 | 10,5 10,10 0,10"},
        {"polyline, from its start", square(false), {0, 0}, {10, 5}, "10,5 10,10 0,10"},
        {"ring", square(true), {5, 0}, {10, 5}, "10,5 10,10 0,10 0,0 5,0"},
        {"ring, through its first vertex", square(true), {0, 5}, {5, 0}, "5,0 10,0 10,10 0,10 0,5"},
        {"rectangle", qmBlockAddRect2(model, 0, 0, 10, 10, 0, 0), {5, 0}, {10, 5}, ""},
    };
    for (const auto& [name, entity, first, second, left] : cases) {
        EXPECT_EQ(Break(entity, first, second), *left != 0) << name;
        EXPECT_EQ(Made(), left) << name;
    }
    made.clear();
    // One point takes nothing out: both halves meet at (4, 0). A ring would have to be opened
    // instead of divided, and is refused.
    EXPECT_TRUE(EntBreakAt(Entity(Line(0, 0, 10, 0)), {4, 1}, made));
    EXPECT_EQ(Made(), "0,0-4,0 | 4,0-10,0");
    EXPECT_FALSE(EntBreakAt(Entity(square(true)), {5, 0}, made));
}

TEST_F(Cuts, TrimLeavesNothingAtThePickAndAllTheRest) {
    const auto get_length = [](void* entity) {
        // The property that holds the length depends on the kind; a kind that is not listed counts
        // as 0.
        static constexpr std::pair<int32_t, int32_t> ids[] = {{101, 3131}, {102, 3308}, {103, 3206}, {104, 3244}};
        for (const auto& [kind, id] : ids)
            if (Entity(entity).kind == kind) return Get(entity, id);
        return 0.0;
    };
    int trimmed = 0;
    AtAllScales(300, [&](Figures& f) {
        const CGePoint center = f.Point();
        const double size = f.Length(0.5, 1), turn = f.Angle();
        // All four are made and one is chosen. The others stay in the model without being edges,
        // so they must not matter.
        void* const entities[] = {
            Line(center.x - size, center.y, center.x + size, center.y),
            qmBlockAddCircle(model, center.x, center.y, size, 0),
            qmBlockAddArc(model, center.x, center.y, size, turn, f.Number(-6, 6)),
            Polyline(f.Flip(), {center, center + CGePoint(size, 0), center + CGePoint(size, size)}),
        };
        void* const entity = entities[static_cast<int>(f.Number(0, 4))];
        // The edges of the last run went with the model that was cleared, so their pointers must
        // not be used again.
        edges.clear();
        for (int i = 0; i < 3; ++i) {
            const CGePoint from = f.Point(), to = f.Point();
            Edge(from.x, from.y, to.x, to.y);
        }
        GeTrack track;
        ASSERT_TRUE(EntGetTrack(Entity(entity), false, track));
        const double part = f.Number(0, 1);
        const auto on_curve = [&](const CGeEllipse& curve) {
            return curve.PointAtAngle(curve.start + part * (curve.IsClosed() ? TwoPi : curve.sweep));
        };
        // The pick has to lie exactly on the entity: on the middle side of what is straight, or on
        // the curve at the same share of its sweep.
        const CGePoint pick =
            track.curves.empty() ? track.sides[track.sides.size() / 2].PointAt(part) : on_curve(track.curves[0]);
        if (Trim(entity, pick)) {
            ++trimmed;
            double left = 0;
            for (QmDbEntity* piece : made) {
                left += get_length(KwToHandle(piece));
                QmSnapRequest request;
                request.modes = SnapNear;
                request.cursor = pick;
                // New arcs reach a little into what was taken out, which counts where all is tiny.
                const bool is_clear = piece->kind != EntArc || f.scale.size > 0.01;
                if (is_clear && piece->GetSnapPoint(request)) {
                    // If the nearest point of a piece were the pick itself, the picked part would
                    // still be there.
                    EXPECT_GT(GeDistance(request.point, pick), 0);
                }
            }
            EXPECT_GT(left, 0);
            // The allowance is for arcs, which are made a little longer than the cut.
            EXPECT_LT(left, get_length(entity) + 0.0005);
        }
        qmBlockClear(model, nullptr);
    });
    // Runs in which no edge cuts the entity check nothing, so enough of them must have been cut.
    EXPECT_GT(trimmed, 100);
}

TEST_F(Cuts, AreOneStepOfUndo) {
    Block().recording_undo = true;
    Edge(4, -5, 4, 5);
    void* const line = Line(0, 0, 10, 0);
    EXPECT_TRUE(Trim(line, {2, 0}));
    // A single Undo has to bring back the old line and remove the new one. The new one is just
    // marked as erased, so `made` may still be read.
    EXPECT_TRUE(Block().Undo());
    EXPECT_FALSE(qmPropGetBool(line, 3026));
    EXPECT_TRUE(made[0]->IsErased());
}

namespace {

/// Any kind that can meet others.
void* MakeAny(void* model, Figures& f) {
    const CGePoint at = f.Point(), to = f.Point();
    const double size = f.Length(), other = f.Length(), turn = f.Angle(), sweep = f.Number(-6, 6);
    // The numbers 6 and 7 both lead to the default, so polylines come up twice as often as each of
    // the others.
    switch (static_cast<int>(f.Number(0, 8))) {
        case 0:
            return qmBlockAddLine(model, at.x, at.y, to.x, to.y);
        case 1:
            return qmBlockAddXline(model, at.x, at.y, turn, f.Flip());
        case 2:
            return qmBlockAddCircle(model, at.x, at.y, size, 0);
        case 3: {
            void* const arc = qmBlockAddArc(model, at.x, at.y, size, turn, sweep);
            qmPropPutBool(arc, 3250, f.Flip());
            return arc;
        }
        case 4: {
            // A sweep of 0 makes the whole ellipse, so half of them are closed.
            void* const ellipse =
                qmBlockAddEllipse(model, at.x, at.y, size, other, turn, f.Angle(), f.Flip() ? 0 : sweep);
            qmPropPutBool(ellipse, 3282, f.Flip());
            return ellipse;
        }
        case 5: {
            void* const rect = qmBlockAddRect(model, at.x, at.y, size, other, turn, 0);
            qmPropPutFloat(rect, 3377, f.Length(0, 0.2));
            qmPropPutBool(rect, 3378, f.Flip());
            return rect;
        }
        default: {
            // Bulges are listed three times to be chosen in three of five cases.
            constexpr GePlineFit fits[] = {FitBulge, FitBulge, FitBulge, FitRound, FitSpline};
            const GePlineFit fit = fits[static_cast<int>(f.Number(0, 5))];
            void* const line = qmBlockAddPolyline(model, fit, f.Flip(), 0);
            for (int i = 0; i < 4; ++i) {
                const CGePoint point = f.Point();
                // The meaning of the value depends on the fit. Rounded corners get a length that
                // is not negative; for the others half of the values are 0 and the rest lie
                // between -1 and 1, to both sides.
                const double value = fit == FitRound ? f.Length(0, 0.3) : f.Flip() ? 0 : f.Number(-1, 1);
                qmPlineAddVer2(line, nullptr, point.x, point.y, value, 0, 0);
            }
            return line;
        }
    }
}

// `along` is the direction of the entity at `at`, with a length of 1, from which lines and circles
// that touch it there can be made.
struct Place {
    CGePoint at, along;
    bool is_curved;
};

/// Somewhere on an entity.
Place GetAnywhere(void* entity, Figures& f) {
    GeTrack track;
    EXPECT_TRUE(EntGetTrack(Scene::Entity(entity), false, track));
    const GeSide& side = track.sides[static_cast<size_t>(f.Number(0, static_cast<double>(track.sides.size())))];
    const double part = f.Number(0, 1);
    // Null for a straight side. Otherwise the point is taken from the whole curve, not just from
    // the side that was chosen.
    const GeCurve* const curve = track.GetCurve(side);
    // Construction lines go on for ever.
    if (!curve)
        return {side.PointAtDistance(part * std::min(side.GetLength(), f.scale.size)), side.GetDirection(), false};
    const CGePoint at = curve->PointAtAngle(curve->start + part * (curve->IsClosed() ? TwoPi : curve->sweep));
    // Moved to the centre and turned back, so that the radii lie along x and y.
    const CGePoint own = GeRotatedPoint({}, at - curve->center, -curve->rotation);
    // At right angles to (x / r1², y / r2²), which points straight out of the ellipse. With radii
    // 2 and 1 the point (2, 0) gives (0, 0.5), which is straight up once its length is 1.
    const CGePoint along(-own.y / (curve->radius2 * curve->radius2), own.x / (curve->radius1 * curve->radius1));
    return {at, GeRotatedPoint({}, GeUnitDirection({}, along), curve->rotation), true};
}

}  // namespace

TEST_F(Cuts, MeetTheirEdgesAgain) {
    // Far out the numbers get coarse: near 5e9 neighbouring doubles are about a millionth apart,
    // so computed points can miss their edge by that much.
    static constexpr Scale scales[] = {{"origin", {0, 0}, 30}, {"map", {1e6, 1e6}, 30}, {"far away", {5e9, 5e9}, 30}};
    enum Relation { Any, Ends, Touches, TouchesRound };
    // Asked both ways round, as the answer must not depend on the order.
    const auto meet = [](void* a, void* b) { return qmIntersection(a, b) > 0 && qmIntersection(b, a) > 0; };
    int cut[2] = {};
    for (const Scale& scale : scales) {
        Figures f(scale);
        for (int run = 0; run < 2000 && !HasFailure(); ++run) {
            void* const entity = MakeAny(model, f);
            const auto [at, along, is_curved] = GetAnywhere(entity, f);
            const auto relation = static_cast<Relation>(f.Number(0, 4));
            const double size = f.Length();
            const CGePoint to = f.Point(), way = along * size;
            // The circle has its centre at a distance of `size` to the side of the point and
            // `size` as its radius, so it touches there. For (0, 0), the direction (1, 0) and size
            // 2 the centre is (0, 2).
            void* const edge = relation == Ends ? Line(at.x, at.y, to.x, to.y)
                               : relation == Touches && is_curved
                                   ? Line(at.x - way.x, at.y - way.y, at.x + way.x, at.y + way.y)
                               : relation == TouchesRound ? qmBlockAddCircle(model, at.x - way.y, at.y + way.x, size, 0)
                                                          : MakeAny(model, f);
            SCOPED_TRACE(testing::Message() << scale.name << ", run " << run << ": " << Entity(entity).kind << " and "
                                            << Entity(edge).kind << ", relation " << relation);
            // Nothing is promised for two entities made at random, nor for Touches on a straight
            // side, where the edge is made at random as well.
            if (relation != Any && (relation != Touches || is_curved)) {
                EXPECT_TRUE(meet(entity, edge));
            }
            edges = {&Entity(edge)};
            for (const bool extends : {false, true}) {
                const CGePoint pick = GetAnywhere(entity, f).at;
                // A refusal is no failure, as the edge may not reach the picked part; just what
                // was cut or extended is judged.
                if (!(extends ? Extend(entity, pick) : Trim(entity, pick))) continue;
                ++cut[extends];
                for (QmDbEntity* piece : made) {
                    // What is left of an arc between two cuts can be so short that it is a line, which lies on the edge.
                    const bool is_chord = Entity(entity).kind != EntLine && piece->kind == EntPolyline &&
                                          static_cast<QmDbPolyline*>(piece)->GetCount() == 2;
                    EXPECT_TRUE(is_chord || meet(KwToHandle(piece), edge)) << (extends ? "extended" : "trimmed");
                }
                // Trimming has erased the entity, and extending needs it back.
                Entity(entity).SetErased(false);
            }
            qmBlockClear(model, nullptr);
        }
    }
    // Out of 6000 runs, so that the test cannot pass because hardly anything was cut.
    EXPECT_GT(cut[false], 1000);
    EXPECT_GT(cut[true], 200);
}
