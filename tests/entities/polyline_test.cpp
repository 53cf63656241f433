// polyline_test.cpp: chains of vertices, as hosts make, measure and edit them.
#include "entities/polyline.h"
#include "foundation/options.h"
#include "tests/entities/scene.h"

#include <cmath>
#include <numbers>

using std::numbers::pi;

namespace {

// Builds polylines in the model of the scene and boils results down to values that one comparison
// can check: Walk turns a chain into a string, and CountPoints turns a picture into a number.
struct Polylines : Scene {
    /// Three numbers for each vertex: x, y and the bulge or whatever the value means.
    void* Make(int32_t fit, bool closed, std::initializer_list<CGePlineVertex> vertices) {
        void* const line = qmBlockAddPolyline(model, fit, closed, 0);
        // Null as the vertex puts the new one at the end, so the order of the list is that of the
        // chain. Numbers left out of a vertex keep their defaults, a straight segment without
        // width.
        for (const CGePlineVertex& v : vertices)
            qmPlineAddVer2(line, nullptr, v.point.x, v.point.y, v.value, v.start_width, v.end_width);
        return line;
    }
    // Runs counterclockwise with sides of 10, so the plain figures behind the expected values are
    // a length of 40 and an area of 100.
    void* MakeSquare(int32_t fit) { return Make(fit, true, {{{0, 0}}, {{10, 0}}, {{10, 10}}, {{0, 10}}}); }

    static QmDbPolyline& Line(void* handle) { return static_cast<QmDbPolyline&>(Entity(handle)); }
    /// The vertices that a host walks through, as "x,y bulge".
    static std::string Walk(void* line) {
        std::string all;
        for (void* v = qmPlineGetFirstVer(line); v; v = qmPlineGetNextVer(line, v)) {
            char text[100];
            std::snprintf(text, sizeof text, "%s%.4g,%.4g", all.empty() ? "" : " ", Get(v, 5001), Get(v, 5002));
            all += text;
            // Five characters of the bulge are kept, sign included: 1 reads "b1.000", 0.5 reads
            // "b0.500" and -0.5 reads "b-0.50". A straight segment gets no mark.
            if (Get(v, 5021) != 0) all += " b" + std::to_string(Get(v, 5021)).substr(0, 5);
        }
        return all;
    }
    static CGePoint GetGrip(void* line, int32_t index) {
        CGePoint at;
        EXPECT_EQ(qmEntGetGrip(line, index, &at.x, &at.y), 1);
        return at;
    }
    size_t CountPoints(void* line) const {
        // Fills the view's list that is walked below. A shape counts with its points, anything
        // else as one.
        Show(line);
        size_t count = 0;
        View().list.ForEachGroup([&](const CDispGroup& group) {
            for (CDispObj* object = group.first; object; object = object->next)
                count += object->kind == DispShape ? static_cast<CDispShape*>(object)->GetPoints().size() : 1;
        });
        return count;
    }
};

}  // namespace

TEST_F(Polylines, AreMeasuredWithTheirArcsAndCorners) {
    // A bulge of 1 is half a circle over the chord, here with radius 5: 5 pi long. Closing adds
    // the chord of 10 to the length, and the area becomes 25 pi / 2 = 39.27.
    void* const half = Make(0, false, {{{0, 0}, 1}, {{10, 0}}});
    EXPECT_EQ(qmEntUpdate(half), 1);
    EXPECT_NEAR(Get(half, 3308), 5 * pi, 1e-12);
    EXPECT_EQ(Get(half, 3309), 0) << "open";
    qmPropPutBool(half, 3310, 1);
    qmEntUpdate(half);
    EXPECT_NEAR(Get(half, 3308), 25.707963267948966, 1e-12);
    EXPECT_NEAR(Get(half, 3309), 39.269908169872416, 1e-12);
    EXPECT_EQ(qmPropGetBool(half, 3317), 0);
    // Mirroring at the x axis turns the path from counterclockwise to clockwise, which is what
    // 3317 tells.
    EXPECT_EQ(qmEntMirror(half, 0, 0, 1, 0), 1);
    EXPECT_EQ(qmPropGetBool(half, 3317), 1);

    void* const square = MakeSquare(101);
    // Rounding by 1 takes 2 from the sides at each corner and adds a quarter circle: 40 - 8 + 2 pi
    // = 38.28 long, with an area of 100 - 4 + pi.
    EXPECT_EQ(qmPropPutFloat(square, 3306, 1), 1);
    EXPECT_NEAR(Get(square, 3308), 38.283185307179586, 1e-9);
    EXPECT_NEAR(Get(square, 3309), 99.14159265358979, 1e-9);
    // The corners are now cut straight instead: 40 - 8 + 4 * sqrt(2) = 37.66 long, with four
    // triangles of 0.5 gone from the area.
    EXPECT_EQ(qmPropPutBool(square, 3307, 1), 1);
    EXPECT_NEAR(Get(square, 3308), 37.65685424949238, 1e-9);
    EXPECT_NEAR(Get(square, 3309), 98, 1e-9);

    void* const two = Make(0, true, {{{0, 0}}, {{1, 0}}, {{1, 1}}, {{0, 1}}, {{5, 0}}, {{6, 0}}, {{6, 1}}, {{5, 1}}});
    // The mark ends a path at this vertex, so the eight vertices are two squares with sides of 1.
    // The point with x = 3 tested below lies in the gap between them.
    qmPropPutBool(qmPlineGetVer(two, 3), 5005, 1);
    EXPECT_EQ(qmPropGetInt(two, 3303), 2);
    EXPECT_NEAR(Get(two, 3308), 8, 1e-12) << "each path is closed by itself";
    EXPECT_NEAR(Get(two, 3309), 2, 1e-12);
    EXPECT_EQ(qmPlineContainPoint(two, 0.5, 0.5), 1);
    EXPECT_EQ(qmPlineContainPoint(two, 3, 0.5), 0);
}

TEST_F(Polylines, AreDrawnAsLinesAndCurves) {
    const CGePlineVertex a{{0, 0}}, b{{10, 0}}, c{{10, 10}}, d{{0, 10}};
    // Changes its own copy and returns it through the comma operator, so a to d stay plain for the
    // other cases.
    const auto smooth = [](CGePlineVertex v) { return v.value = 1, v; };
    const auto bulged = [](CGePlineVertex v, double bulge) { return v.value = bulge, v; };
    const struct {
        const char* name;
        void* line;
        // Curves in a row share their end points, so n of them take 3n + 1 points: half a circle
        // is made of 16 and gives 49. A round corner of 8 curves brings 24 points and one for the
        // straight piece, and closing adds one more: 4 * 25 + 1 = 101.
        size_t points;
    } cases[] = {
        {"one vertex", Make(0, false, {a}), 1},
        {"lines", Make(0, false, {a, b, c}), 3},
        {"closed lines", Make(0, true, {a, b, c, d}), 5},
        // Three points for each curve that a bend is made of.
        {"flat arc", Make(0, false, {bulged(a, 0.05), b}), 3 * 2 + 1},
        {"half a circle", Make(0, false, {bulged(a, 1), b}), 3 * 16 + 1},
        {"an arc too flat to be one", Make(0, false, {bulged(a, 0.001), b}), 2},
        {"B-spline of two vertices", Make(5, false, {a, b}), 2},
        {"quadratic B-spline", Make(5, false, {a, b, c, d}), 3 * 2 + 1},
        {"closed quadratic B-spline", Make(5, true, {a, b, c, d}), 3 * 4 + 1},
        {"cubic B-spline", Make(6, false, {a, b, c, d}), 1 + 3 * 3 + 1 + 1},
        {"closed cubic B-spline", Make(6, true, {a, b, c, d}), 3 * 4 + 1},
        {"curve through the vertices", Make(99, false, {a, b, c}), 3 * 2 + 1},
        {"round corners", Make(101, true, {bulged(a, 1), bulged(b, 1), bulged(c, 1), bulged(d, 1)}),
         4 * (3 * 8 + 1) + 1},
        {"corners of which none is smooth", Make(102, true, {a, b, c, d}), 5},
        {"one of them smooth", Make(102, false, {a, smooth(b), c}), 3 + 1},
    };
    for (const auto& test : cases) EXPECT_EQ(CountPoints(test.line), test.points) << test.name;
}

TEST_F(Polylines, VerticesKeepTheirHandlesWhileOthersComeAndGo) {
    void* const line = Make(0, false, {{{0, 0}}, {{10, 0}}});
    void* const second = qmPlineGetVer(line, 1);
    // The vertex that is passed is the one that the new vertex goes in front of.
    void* const inserted = qmPlineAddVer(line, second, 5, 5);
    EXPECT_EQ(Walk(line), "0,0 5,5 10,0");
    EXPECT_EQ(qmPlineGetVer(line, 2), second);
    // 5008 is the place in the chain, not an identity: the same handle answers 2 here and 1 once a
    // vertex before it is gone.
    EXPECT_EQ(qmPropGetInt(second, 5008), 2);
    EXPECT_EQ(qmPlineGetPrevVer(line, second), inserted);
    EXPECT_EQ(qmPlineGetNextVer(line, second), nullptr);
    // The vertex passed here tells where to measure from, 5 units at angle 0 from (0,0). The new
    // one goes to the end of the chain.
    EXPECT_NE(qmPlineAddVerDir(line, qmPlineGetFirstVer(line), 0, 5), nullptr);
    EXPECT_EQ(Walk(line), "0,0 5,5 10,0 5,0");
    EXPECT_EQ(qmPlineDeleteVer(line, inserted), 1);
    EXPECT_EQ(qmPropGetInt(second, 5008), 1);
    EXPECT_EQ(qmPlineReverse(line), 1);
    EXPECT_EQ(Walk(line), "5,0 10,0 0,0");
    EXPECT_EQ(qmPlineGetVer(line, 1), second);

    // Undo and redo.
    const uint32_t version = Line(line).version;
    QmUndoStep step;
    // Keep comes before the change and Finish after it. Apply can then go back with false and
    // forward with true.
    step.Keep(Line(line));
    qmPlineAddVer(line, second, 7, 7);
    step.Finish();
    // A full copy of the line would hold at least three vertices. Staying below the size of two
    // shows that the step stores just what changed.
    EXPECT_LT(step.changed[0].value->GetSize(), sizeof(CGePolyline) + sizeof(CGePlineVertex) * 2);
    step.Apply(false);
    EXPECT_EQ(Walk(line), "5,0 10,0 0,0");
    // Hosts hold on to handles across an undo, so the same handle must name the same vertex again,
    // at index 1 here and at 2 after the redo.
    EXPECT_EQ(qmPlineGetVer(line, 1), second);
    EXPECT_EQ(Line(line).version, version);
    step.Apply(true);
    EXPECT_EQ(Walk(line), "5,0 7,7 10,0 0,0");
    EXPECT_EQ(qmPlineGetVer(line, 2), second);

    // Null empties the chain. Afterwards there is no vertex to measure from, so qmPlineAddVerDir
    // has to fail.
    EXPECT_EQ(qmPlineDeleteVer(line, nullptr), 1);
    EXPECT_EQ(qmPlineGetFirstVer(line), nullptr);
    EXPECT_EQ(qmPlineGetLastVer(line), nullptr);
    EXPECT_EQ(qmPlineAddVerDir(line, nullptr, 0, 5), nullptr);
}

TEST_F(Polylines, TheCurrentVertexIsOneOfThoseThatUndoLeaves) {
    void* const line = Make(0, false, {{{0, 0}}, {{10, 0}}});
    QmUndoStep step;
    step.Keep(Line(line));
    // Holds the line with its two vertices, to be put back at the end without going through the
    // undo step.
    const auto kept = Line(line).TakeValue();
    qmPlineAddVer(line, nullptr, 20, 0);
    step.Finish();
    // Row 1 shows the index of the current vertex, which is the one just added. Without that
    // vertex the indices end at 1, so a 2 left standing would point behind the chain.
    EXPECT_EQ(Row(line, 1), u"2");
    step.Apply(false);
    EXPECT_EQ(Row(line, 1), u"1");
    step.Apply(true);
    EXPECT_TRUE(Entity(line).SetPropValue(1, u"2"));
    Line(line).PutValue(*kept);
    EXPECT_EQ(Row(line, 1), u"1") << "a command that was cancelled";
}

TEST_F(Polylines, OnlyTheirOwnVerticesAreTaken) {
    void *const line = Make(0, false, {{{0, 0}, 1}, {{10, 0}}}), *const other = Make(0, false, {{{1, 1}}, {{2, 2}}});
    // The arc is replaced by 16 simple vertices for as long as this is on. They can be walked and
    // read, but writing to them is refused.
    EXPECT_EQ(qmPlineSimple(line, 1, 8), 1);
    void* const simple = qmPlineGetFirstVer(line);
    EXPECT_EQ(qmPropGetInt(line, 3302), 16);
    EXPECT_EQ(qmPropPutFloat(simple, 5001, 3), 0);
    // A simple vertex, a vertex of another line, an entity and a block: each is a valid handle,
    // and none is an own vertex of this line, so the calls must tell them apart.
    for (void* wrong : {simple, qmPlineGetFirstVer(other), line, model}) {
        double unused;
        EXPECT_EQ(qmPlineAddVer(line, wrong, 3, 3), nullptr);
        EXPECT_EQ(qmPlineAddVer2(line, wrong, 3, 3, 0, 0, 0), nullptr);
        EXPECT_EQ(qmPlineAddVerDir(line, wrong, 3, 3), nullptr);
        EXPECT_EQ(qmPlineDeleteVer(line, wrong), 0);
        EXPECT_EQ(qmPlineGetRoundPrm(line, wrong, &unused, &unused, &unused, &unused, &unused), 0);
    }
    // Switching back brings out the own vertices unchanged, with the bulge that the simple ones
    // had replaced.
    EXPECT_EQ(qmPlineSimple(line, 0, 0), 1);
    EXPECT_EQ(Walk(line), "0,0 b1.000 10,0");
    EXPECT_EQ(qmPlineSimple(other, 1, 30), 0) << "no more points than vertices";
    EXPECT_EQ(qmPlineAddVer(line, nullptr, std::nan(""), 0), nullptr);
}

TEST_F(Polylines, SegmentsKeepTheirShapeWhenReversed) {
    void* const line = Make(0, false, {{{0, 0}, 0.5, 1, 2}, {{10, 0}}, {{10, 10}}});
    // Bulge and widths are stored at the vertex where a segment begins. That is now index 1, the
    // bulge changes its sign, and the widths 1 and 2 swap places.
    qmPlineReverse(line);
    EXPECT_EQ(Walk(line), "10,10 10,0 b-0.50 0,0");
    EXPECT_EQ(Get(qmPlineGetVer(line, 1), 5011), 2);
    EXPECT_EQ(Get(qmPlineGetVer(line, 1), 5012), 1);
    qmPlineReverse(line);
    EXPECT_EQ(Walk(line), "0,0 b0.500 10,0 10,10");
    // The picture of a curve does not change, whatever leads into it.
    void* const curve = Make(99, false, {{{0, 0}}, {{10, 5}}, {{20, 0}}});
    qmPropPutBool(curve, 3313, 1);
    // Fixes the direction at the start. Reversing has to hand it over to the other end, or the
    // curve would take another course and its length would differ.
    qmPropPutFloat(curve, 3314, pi / 2);
    const double length = Get(curve, 3308);
    qmPlineReverse(curve);
    EXPECT_NEAR(Get(curve, 3308), length, 1e-6);
}

TEST_F(Polylines, SegmentsAreEditedByTheirVertices) {
    void* const line = Make(0, false, {{{0, 0}, 1}, {{10, 0}}});
    void *const first = qmPlineGetFirstVer(line), *const last = qmPlineGetLastVer(line);
    // The half circle over the chord from (0,0) to (10,0): it turns by pi with radius 5, is 5 pi
    // long and has its centre at x = 5.
    const std::pair<int32_t, double> values[] = {{5013, 10}, {5014, 0}, {5015, 0},      {5016, 10},
                                                 {5022, pi}, {5023, 5}, {5024, 5 * pi}, {5025, 5}};
    for (const auto& [id, value] : values) EXPECT_NEAR(Get(first, id), value, 1e-12) << id;
    EXPECT_EQ(qmPropPutFloat(last, 5021, 1), 1);
    EXPECT_EQ(Get(last, 5021), 0) << "no segment begins there";
    EXPECT_EQ(qmPropPutFloat(last, 5016, 5), 0);
    // The bulge is the tangent of a quarter of this angle, which has no value for a full turn. The
    // segment becomes straight instead.
    EXPECT_EQ(qmPropPutFloat(first, 5022, 2 * pi), 1);
    EXPECT_EQ(Get(first, 5021), 0);
    EXPECT_EQ(qmPropPutFloat(first, 5016, -1), 0);
    // A new length moves the vertex at the segment's end, so the last one goes to (20,0).
    EXPECT_EQ(qmPropPutFloat(first, 5016, 20), 1);
    EXPECT_EQ(Walk(line), "0,0 20,0");
    qmPropPutFloat(first, 5016, 20);
    // A radius of 10 over a chord of 20 is just half a circle, hence the bulge of 1.
    EXPECT_EQ(qmPropPutFloat(first, 5023, 10), 1);
    EXPECT_EQ(Get(first, 5021), 1);
    // There is no arc without a chord.
    qmPropPutFloat(last, 5001, 0);
    EXPECT_EQ(qmPropPutFloat(first, 5023, 10), 1);
    EXPECT_EQ(Get(first, 5021), 0);
    qmPropPutBool(line, 3310, 1);
    // The segment that closes the line runs from the last vertex, now at (0,0), to the first. Its
    // run of 2 therefore moves the first vertex.
    qmPropPutFloat(last, 5013, 2);
    EXPECT_EQ(GetPoint(first, 5001), CGePoint(2, 0)) << "round the end";
}

TEST_F(Polylines, WidthsGivenInAnyWayAreDrawnAndSaved) {
    void* const line = Make(0, false, {{{0, 0}}, {{10, 0}}});
    ExpectNear(Show(line), {0, 0, 10, 0});
    // The width of 2 belongs to the second half, from (5,0) on, and reaches 1 to either side.
    qmPlineAddVer2(line, qmPlineGetVer(line, 1), 5, 0, 0, 2, 2);
    ExpectNear(Show(line), {0, -1, 10, 1});
    EXPECT_EQ(qmPropPutFloat(line, 3305, 4), 1);
    EXPECT_EQ(qmPropGetBool(line, 3305), 1);
    EXPECT_EQ(Get(qmPlineGetVer(line, 0), 5011), 4);
    // One differing value is enough to end the common width, and the row then shows a star in
    // place of a number. The widest place, 6 at the end of the first segment, sets the box to 3 on
    // either side.
    EXPECT_EQ(qmPropPutFloat(qmPlineGetVer(line, 0), 5012, 6), 1);
    EXPECT_EQ(qmPropGetBool(line, 3305), 0);
    EXPECT_EQ(Row(line, 3305), u"*");
    ExpectNear(Show(line), {0, -3, 10, 3});
    qmPropPutFloat(line, 3305, -1);
    ExpectNear(Show(line), {0, 0, 10, 0});
}

TEST_F(Polylines, ClosedCurvesOfTwoVerticesAreExplodedWhole) {
    for (const int32_t fit : {5, 6, 99, 101, 102}) {
        SCOPED_TRACE(fit);
        void* const line = Make(fit, true, {{{0, 0}}, {{10, 0}}});
        // Measured before the explosion, to be compared with what then lies last in the model.
        const CGeRect shown = Show(line);
        EXPECT_EQ(qmEntExplode(line, 0), 1);
        ExpectNear(Show(qmBlockGetLastEnt(model)), shown);
    }
}

TEST_F(Polylines, CurvesAreAsWideWhenOpenedAgain) {
    void* const line = Make(6, false, {{{0, 0}}, {{10, 0}}, {{20, 0}}});
    qmPropPutFloat(line, 3305, 8);
    ExpectNear(Show(line), {0, -4, 20, 4});
    // Differs from the common 8, so the file has to keep the widths of single vertices too.
    qmPropPutFloat(qmPlineGetVer(line, 1), 5011, 3);
    const CGeRect shown = Show(line);
    const std::u16string path = (engine.folder / "curve.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, path.c_str(), 0, nullptr), 1);
    // Loads into the same drawing, so block and line are looked up anew instead of through the
    // handles from before.
    ASSERT_EQ(qmDrwLoad(drawing, path.c_str(), nullptr, nullptr), 1);
    ExpectNear(Show(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5))), shown);
}

TEST_F(Polylines, WidthsThatAreNoNumbersAreRefused) {
    void* const line = MakeSquare(0);
    EXPECT_EQ(qmPropPutFloat(line, 3305, std::nan("")), 0);
    ExpectNear(Show(line), {0, 0, 10, 10});
}

TEST_F(Polylines, WideArcsHaveNoGapsWhenSeenFromAfar) {
    Make(0, false, {{{0, 0}, 1, 0.1, 0.2}, {{60, 0}}});
    qmPropPutBool(view, 1381, 0);
    qmDrwRegenViews(drawing, nullptr);
    // Without a buffer the call tells the size that is needed; the second call fills it.
    std::vector<char> picture(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, -5, -35, 65, 5, 1)));
    qmViewRasterizeMem(view, picture.data(), -5, -35, 65, 5, 1);
    const auto get = [&](size_t at) { return *reinterpret_cast<const int32_t*>(&picture[at]); };
    // These are fields of a bitmap's header: where the pixels begin, width, height and bits per
    // pixel. The last has two bytes, so the mask drops the field behind it.
    const int32_t offset = get(10), width = get(18), height = get(22), bits = get(28) & 0xFFFF;
    // Rows are filled up to whole groups of four bytes: 70 pixels of 24 bits take 210 bytes, and
    // the row 212.
    const int32_t row = (width * bits + 31) / 32 * 4;
    int32_t gaps = 0;
    // The picture begins at x = -5 with one pixel per unit, so the arc covers columns 5 to 65.
    // Those a little inside its ends must each show something.
    for (int32_t x = 8; x < 62; ++x) {
        bool any = false;
        for (int32_t y = 0; y < height; ++y) any |= picture[static_cast<size_t>(offset + y * row + x * bits / 8)] != 0;
        gaps += !any;
    }
    EXPECT_EQ(gaps, 0);
}

TEST_F(Polylines, WideOnesMayLeadBack) {
    qmPropPutBool(view, 1381, 0);
    for (const double end_width : {4.0, 5.0}) {
        qmBlockClear(model, nullptr);
        // The second segment runs straight back over the first, once with even widths and once
        // widening from 4 to 5. Where the two overlap, the area has to stay filled.
        Make(0, true, {{{-10, 0}, 0, 4, 4}, {{10, 0}, 0, 4, end_width}});
        qmDrwRegenViews(drawing, nullptr);
        std::vector<char> picture(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, -20, -10, 20, 10, 5)));
        qmViewRasterizeMem(view, picture.data(), -20, -10, 20, 10, 5);
        const auto dark = std::count(picture.begin() + 54, picture.end(), 0);
        // A strip of 20 by 4 at 5 pixels per unit has 20 * 4 * 25 = 2000 pixels. Behind the header
        // of 54 bytes a pixel takes three, and more than 1800 must not be black.
        EXPECT_GT((static_cast<double>(picture.size()) - 54 - static_cast<double>(dark)) / 3, 20 * 4 * 5 * 5 * 0.9);
    }
}

TEST_F(Polylines, ValuesAndMarksAreSavedWithoutARegeneration) {
    Make(0, false, {{{0, 0}, 0.5}, {{10, 0}}});
    void* const paths = Make(0, false, {{{0, 0}}, {{10, 0}}, {{0, 5}}, {{10, 5}}});
    qmPropPutBool(qmPlineGetVer(paths, 1), 5005, 1);
    std::vector<char> memory(100000);
    ASSERT_GT(qmDrwSaveMem(drawing, memory.data(), static_cast<int32_t>(memory.size())), 0);
    void* const copy = qmCreateDrawing();
    ASSERT_EQ(qmDrwLoadMem(copy, memory.data(), nullptr), 1);
    void* const first = qmBlockGetFirstEnt(qmDrwGetFirstObject(copy, 5));
    EXPECT_EQ(Get(qmPlineGetVer(first, 0), 5021), 0.5);
    // The mark splits the four vertices into two paths, so a count of 2 in the copy shows that it
    // was saved.
    EXPECT_EQ(qmPropGetInt(qmBlockGetNextEnt(qmDrwGetFirstObject(copy, 5), first), 3303), 2);
    qmDeleteDrawing(copy);
}

TEST_F(Polylines, ACurveThroughItsVerticesIsClosedByACopyOfTheFirst) {
    void* const line = MakeSquare(0);
    qmPropPutInt(line, 3301, 99);
    // Going over to fit 99 adds a copy of the first vertex to the closed square. Going back to 0
    // below does not take it away.
    EXPECT_EQ(qmPropGetInt(line, 3302), 5);
    qmPropPutInt(line, 3301, 3);
    EXPECT_EQ(qmPropGetInt(line, 3301), 99) << "no such fit";
    qmPropPutInt(line, 3301, 0);
    EXPECT_EQ(qmPropGetInt(line, 3302), 5);
    // It is drawn closed even before somebody adds that copy.
    void* const empty_first = MakeSquare(99);
    EXPECT_EQ(CountPoints(empty_first), 4 * 3 + 1u);
}

TEST_F(Polylines, GripsOfArcsAndTangentsFollowThoseOfTheVertices) {
    void* const line = Make(0, false, {{{0, 0}, 1}, {{10, 0}}, {{20, 0}, 0}});
    double x, y;
    // Grips 0 to 2 are the vertices. Next come the middles of arcs; the straight segment has none,
    // so there is no grip 4.
    EXPECT_EQ(qmEntGetGrip(line, 3, &x, &y), 1);
    ExpectNear({x, y}, {5, -5});
    EXPECT_EQ(qmEntGetGrip(line, 4, &x, &y), 0);
    // Pulling the middle to the other side of the chord, as far as before, turns the bulge from 1
    // to -1.
    EXPECT_EQ(qmEntPutGrip(line, 3, 5, 5), 1);
    EXPECT_NEAR(Get(qmPlineGetVer(line, 0), 5021), -1, 1e-12);

    void* const curve = Make(99, false, {{{0, 0}}, {{10, 0}}, {{20, 0}}});
    EXPECT_EQ(qmEntGetGrip(curve, 3, &x, &y), 0);
    qmPropPutBool(curve, 3313, 1);
    qmPropPutBool(curve, 3315, 1);
    // The grips of the tangents exist once 3313 and 3315 are on. The one at the start turns its
    // angle by half a circle, 0 becoming pi, while the one at the end keeps the 0.5.
    EXPECT_TRUE(Entity(curve).PutGrip(3, {}, 0, true));
    EXPECT_TRUE(Entity(curve).PutGrip(4, {}, 0.5, true));
    EXPECT_NEAR(Get(curve, 3314), pi, 1e-12);
    EXPECT_EQ(Get(curve, 3316), 0.5);
}

TEST_F(Polylines, AreExplodedIntoWhatTheyAreMadeOf) {
    const auto explode = [&](void* line) {
        // Just a list of the pieces. They lie in the model already, as the look at its last entity
        // below relies on, so nothing is deleted here.
        std::vector<QmDbEntity*> made;
        Entity(line).Explode(made);
        std::string kinds;
        for (const QmDbEntity* piece : made) kinds += std::to_string(piece->kind) + " ";
        return kinds;
    };
    EXPECT_EQ(explode(Make(0, true, {{{0, 0}, 1}, {{10, 0}}, {{10, 10}}, {{0, 10}}})), "104 101 101 101 ");
    EXPECT_EQ(explode(Make(5, false, {{{0, 0}}, {{10, 0}}, {{10, 10}}})), "102 ");
    EXPECT_EQ(qmPropGetInt(qmBlockGetLastEnt(model), 3301), 0);
    void* const paths = Make(0, false, {{{0, 0}}, {{1, 0}}, {{0, 1}}, {{1, 1}}, {{0, 2}}, {{1, 2}}});
    for (int32_t i : {1, 3}) qmPropPutBool(qmPlineGetVer(paths, i), 5005, 1);
    EXPECT_EQ(explode(paths), "102 102 102 ");
    EXPECT_EQ(explode(Make(0, false, {})), "");
}

TEST_F(Polylines, NewCornersLieAsHighAsTheContour) {
    void* const line = Make(0, false, {{{0, 0}}, {{10, 0}}, {{10, 10}}});
    const double heights[] = {104, 106, 110};
    for (int32_t i = 0; i < 3; ++i) qmPropPutFloat(qmPlineGetVer(line, i), 5003, heights[i]);
    EXPECT_TRUE(Line(line).FilletVertex(1, 2));
    // After the rounding the first segment is 8 long and climbs from 104 to 106, so 2 units along
    // it the height is 104 + 2 * 2 / 8 = 104.5. Behind the open end there is no slope to follow,
    // and the height stays 110.
    Line(line).InsertVertexAfter(0, 2);
    Line(line).InsertVertexAfter(4, 2);
    std::vector<double> found;
    for (void* v = qmPlineGetFirstVer(line); v; v = qmPlineGetNextVer(line, v)) found.push_back(Get(v, 5003));
    EXPECT_EQ(found, (std::vector<double>{104, 104.5, 106, 106, 110, 110}));
}

TEST_F(Polylines, ChangesKeepAnArcRound) {
    void* const line = Make(0, true, {{{0, 0}}, {{10, 0}}, {{10, 10}}});
    double x1, y1, bulge, x2, y2;
    EXPECT_EQ(qmPlineGetRoundPrm(line, qmPlineGetVer(line, 1), &x1, &y1, &bulge, &x2, &y2), 0);
    EXPECT_EQ(CGePoint(x1, y1), CGePoint(x2, y2));
    // At a right angle the sides are cut back by the radius, to (8,0) and (10,2). The arc turns by
    // 90 degrees, and its bulge is tan(22.5 degrees) = 0.414.
    EXPECT_TRUE(Line(line).FilletVertex(1, 2));
    EXPECT_EQ(Walk(line), "0,0 8,0 b0.414 10,2 10,10");
    EXPECT_FALSE(Line(line).FilletVertex(2, 1)) << "an arc leads there";
    // With true the corners lie on the circle of radius 1, which gives an area of 2. With false
    // the sides touch it, which gives 4. A refused number of corners leaves the line as it was.
    EXPECT_TRUE(Line(line).SetPolygon(4, {}, true, 1, 0));
    EXPECT_FALSE(Line(line).SetPolygon(101, {}, true, 1, 0));
    EXPECT_EQ(qmPropGetInt(line, 3302), 4);
    EXPECT_NEAR(Get(line, 3309), 2, 1e-12);
    EXPECT_TRUE(Line(line).SetPolygon(4, {}, false, 1, 0));
    EXPECT_NEAR(Get(line, 3309), 4, 1e-12);
}

TEST_F(Polylines, AreSnappedTo) {
    const auto snap = [&](void* line, uint32_t modes, const CGePoint& cursor) {
        QmSnapRequest request;
        request.modes = modes;
        request.cursor = cursor;
        request.aperture = 1;
        request.base = {5, 20};
        request.base_valid = true;
        // A point far from the lines below stands for nothing found.
        return Entity(line).GetSnapPoint(request) ? request.point : CGePoint(-99, -99);
    };
    void* const line = Make(0, false, {{{0, 0}, 1}, {{10, 0}}, {{20, 0}}});
    ExpectNear(snap(line, SnapEnd, {9, 1}), {10, 0});
    ExpectNear(snap(line, SnapMid, {5, 0}), {5, -5});
    ExpectNear(snap(line, SnapNear, {13, 1}), {13, 0});
    ExpectNear(snap(line, SnapNear, {5, -9}), {5, -5});
    // The perpendicular from the base (5,20) runs through the arc's centre (5,0) and meets the arc
    // at (5,-5).
    ExpectNear(snap(line, SnapPerpendicular, {5, -5}), {5, -5});
    void* const curve = Make(5, true, {{{0, 0}}, {{10, 0}}, {{20, 0}}});
    // A closed curve has no ends, so even a cursor right on a vertex finds none.
    ExpectNear(snap(curve, SnapEnd, {0, 0}), {-99, -99});
}

TEST_F(Polylines, HaveParallels) {
    void* const line = Make(0, false, {{{0, 0}}, {{10, 0}}, {{10, 10}}});
    // Positive distances lie to the right of the direction of travel, here below and outside the
    // corner; negative ones lie to the left.
    EXPECT_EQ(qmEntOffset(line, 1), 1);
    EXPECT_EQ(Walk(qmBlockGetLastEnt(model)), "0,-1 11,-1 11,10");
    EXPECT_EQ(qmEntOffset(line, -1), 1);
    EXPECT_EQ(Walk(qmBlockGetLastEnt(model)), "0,1 9,1 9,10");
    void* const half = Make(0, false, {{{0, 0}, 1}, {{10, 0}}});
    // The centre is on the left, so a shift of 5 shrinks the radius of 5 to nothing. No entity is
    // added, and the half circle stays the last one.
    EXPECT_EQ(qmEntOffset(half, -5), 1) << "done, though nothing is left";
    EXPECT_EQ(qmBlockGetLastEnt(model), half);

    // Since then, a circle counts as touched from a little farther away.
    EXPECT_EQ(qmIntersection(qmBlockAddCircle(model, 0, 0, 1, 0), qmBlockAddLine(model, -1, 1.00005, 1, 1.00005)), 1);

    void* const rounded = Make(101, false, {{{0, 0}}, {{10, 0}}, {{10, 10}}});
    Line(rounded).SetHasConstRadius(true);
    Line(rounded).SetConstRadius(1);
    EXPECT_EQ(Get(qmPlineAddVer(rounded, qmPlineGetVer(rounded, 1), 5, 0), 5007), 1);
    // The path turns left, so its parallel on the right has the wider corner, 1 + 1 = 2. The copy
    // gives up the common radius, and the original keeps it.
    EXPECT_EQ(qmEntOffset(rounded, 1), 1);
    EXPECT_FALSE(Line(qmBlockGetLastEnt(model)).GetValue().Is(PlineConstRadius));
    EXPECT_EQ(Get(qmPlineGetVer(qmBlockGetLastEnt(model), 2), 5007), 2);
    EXPECT_TRUE(Line(rounded).GetValue().Is(PlineConstRadius));
}

TEST_F(Polylines, SegmentsAreFoundByAPointNearThem) {
    void* const line = Make(0, true, {{{0, 0}, 1.5}, {{10, 0}}, {{10, 10}}});
    const auto index = [&](double x, double y) {
        void* const vertex = qmPlineGetSeg(line, x, y, 0.5);
        return vertex ? qmPropGetInt(vertex, 5008) : -1;
    };
    // The arc's height is the bulge times half the chord, 1.5 * 5 = 7.5.
    EXPECT_EQ(index(5, -7.5), 0);
    EXPECT_EQ(index(10, 5), 1);
    EXPECT_EQ(index(5, 5.2), 2);
    EXPECT_EQ(index(50, 50), -1);
    EXPECT_EQ(qmPlineGetVerPt(line, 10, 0, 0), nullptr);
    // 0.4 off in both directions is 0.57 away, more than the tolerance of 0.5. The vertex is found
    // all the same, so the tolerance is no plain radius.
    EXPECT_EQ(qmPlineGetVerPt(line, 10.4, 0.4, 0.5), qmPlineGetVer(line, 1));
}

/// A plate with a hole.
TEST_F(Polylines, PathsKeepToThemselves) {
    const auto make = [this] {
        void* const plate =
            Make(0, true, {{{0, 0}}, {{40, 0}}, {{40, 40}}, {{0, 40}}, {{10, 10}}, {{20, 10}}, {{20, 20}}});
        qmPropPutBool(qmPlineGetVer(plate, 3), 5005, 1);
        return plate;
    };
    void* const plate = make();
    // The areas of the paths are added up: 1600 for the square and 50 for the triangle in it.
    ASSERT_EQ(Get(plate, 3309), 1650);
    // The side that closes the outer path.
    void* const last = qmPlineGetVer(plate, 3);
    // The side leads back to (0,0), where its own path began, and not on to (10,10), the next
    // vertex in the chain.
    EXPECT_EQ(Get(last, 5014), -40);
    EXPECT_EQ(Get(last, 5016), 40);
    qmPropPutFloat(last, 5021, 1);
    EXPECT_EQ(Get(last, 5025), 0);
    // Seven vertices take the grips 0 to 6, so the arc's middle is 7, half the chord of 40 out to
    // the left.
    ExpectNear(GetGrip(plate, 7), {-20, 20});
    qmPropPutFloat(last, 5021, 0);

    struct Case {
        const char* name;
        // A plain function pointer is enough, because the lambdas below capture nothing.
        void (*edit)(QmDbPolyline& line);
        const char* vertices;
        double area;
    };
    // The mark that ends the outer path sits on corner 3, so edits there must keep it at that
    // path's end. Without the corner a triangle is left, 800 + 50 = 850. A new corner 5 behind it
    // comes at (0,35), still in the outer path. A distance of 100 is more than the hole's last
    // side has, and the corner goes to its middle, (15,15).
    const Case cases[] = {
        {"the last corner goes", [](auto& line) { line.DeleteVertex(3); }, "0,0 40,0 40,40 10,10 20,10 20,20", 850},
        {"a corner comes behind it", [](auto& line) { line.InsertVertexAfter(3, 5); },
         "0,0 40,0 40,40 0,40 0,35 10,10 20,10 20,20", 1650},
        {"and behind the last of all", [](auto& line) { line.InsertVertexAfter(6, 100); },
         "0,0 40,0 40,40 0,40 10,10 20,10 20,20 15,15", 1650},
        {"it is rounded", [](auto& line) { line.FilletVertex(3, 10); },
         "0,0 40,0 40,40 10,40 b0.414 0,30 10,10 20,10 20,20", 1650 - 100 + 25 * pi},
        {"and a corner of the hole", [](auto& line) { line.FilletVertex(5, 2); },
         "0,0 40,0 40,40 0,40 10,10 18,10 b0.414 20,12 20,20", 1650 - 4 + pi},
        {"two corners are no hole",
         [](auto& line) {
             // The higher index goes first, so that the lower one still names the same corner.
             // What is left of the hole is too little for a path and disappears with them.
             line.DeleteVertex(6);
             line.DeleteVertex(4);
         },
         "0,0 40,0 40,40 0,40", 1600},
    };
    for (const Case& c : cases) {
        // Edits shift indices and marks, so each case works on a plate of its own.
        void* const line = make();
        c.edit(Line(line));
        EXPECT_EQ(Walk(line), c.vertices) << c.name;
        EXPECT_NEAR(Get(line, 3309), c.area, 1e-9) << c.name;
    }
}

TEST_F(Polylines, OneRadiusIsThatOfAllCorners) {
    void* const line = Make(101, false, {{{0, 0}}, {{20, 0}, 2}, {{20, 20}}, {{0, 20}}});
    const auto radii = [=] {
        // One digit for each vertex, which works because the radii here are whole numbers below
        // 10.
        std::string all;
        for (void* v = qmPlineGetFirstVer(line); v; v = qmPlineGetNextVer(line, v))
            all += std::to_string(static_cast<int>(Get(v, 5007)));
        return all;
    };
    // Switching to one radius spreads the 2 of vertex 1 to the other corner. The ends of an open
    // line are no corners and show 0, until a vertex is added behind one or the line is closed.
    EXPECT_TRUE(Entity(line).SetPropValue(2, u"1"));
    EXPECT_EQ(radii(), "0220") << "that of the first round one";
    qmPlineAddVer(line, nullptr, -20, 20);
    EXPECT_EQ(radii(), "02220");
    qmPropPutBool(line, 3310, 1);
    EXPECT_EQ(radii(), "22222");
    qmPropPutFloat(line, 3306, 3);
    EXPECT_EQ(radii(), "33333");
    // A single vertex can't have its own radius while the common one is on.
    EXPECT_EQ(qmPropPutFloat(qmPlineGetFirstVer(line), 5007, 1), 0);
    EXPECT_EQ(qmEntScale(line, 0, 0, 2), 1);
    EXPECT_EQ(Get(line, 3306), 6);
    EXPECT_EQ(radii(), "66666");
}
