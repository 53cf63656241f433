// hatch_test.cpp: hatches: where their strokes lie, what they follow, and patterns of all sorts.
#include "annotation/hatch.h"
#include "commands/preview.h"
#include "tests/entities/scene.h"

#include <ctime>
#include <fstream>

namespace {

using Loop = std::vector<CGePoint>;

// With strokes one unit apart, their total length equals the filled area, which makes expected
// totals easy to work out: 100 for the square, and 100 - 16 = 84 when the 4 by 4 island is left
// out.
const Loop Square = {{0, 0}, {10, 0}, {10, 10}, {0, 10}}, Island = {{3, 3}, {7, 3}, {7, 7}, {3, 7}};

struct Hatches : Scene {
    // The hatch is created with no entities selected and its association is switched off, so that
    // it is bounded by nothing but the given points.
    void* Add(const std::vector<Loop>& loops) const {
        void* const hatch = qmBlockAddHatch(model, nullptr, nullptr, 1, 0);
        qmPropPutBool(hatch, 3636, 0);
        SetArea(hatch, loops);
        return hatch;
    }
    // A boundary is given in a fixed order: start, the points of a loop, the end of that loop,
    // further loops, and the final end. Every call is expected to succeed, so a loop must not
    // repeat a point directly after itself.
    static void SetArea(void* hatch, const std::vector<Loop>& loops) {
        EXPECT_EQ(qmHatchBoundStart(hatch), 1);
        for (const Loop& loop : loops) {
            for (const CGePoint& p : loop) EXPECT_EQ(qmHatchBoundPoint(hatch, p.x, p.y), 1);
            EXPECT_EQ(qmHatchBoundEndLoop(hatch), 1);
        }
        EXPECT_EQ(qmHatchBoundEnd(hatch), 1);
    }

    struct Strokes {
        std::vector<CGeLine> lines;
        double total = 0;
    };
    /// What the hatch falls into; the pieces are gone again.
    static Strokes Explode(void* hatch) {
        // The pieces are read and then erased at once, so the hatch can be exploded again and the
        // block looks as before. Each piece must be a line, so a solid hatch or one too dense for
        // strokes can't be measured this way.
        std::vector<QmDbEntity*> made;
        Strokes strokes;
        Entity(hatch).Explode(made);
        for (QmDbEntity* piece : made) {
            void* const line = KwToHandle(piece);
            EXPECT_EQ(qmPropGetInt(line, 3025), 101);
            strokes.lines.push_back({GetPoint(line, 3121), GetPoint(line, 3124)});
            strokes.total += strokes.lines.back().GetLength();
            piece->SetErased(true);
        }
        return strokes;
    }
    std::u16string Path(const char* name) const { return (engine.folder / name).u16string(); }
};

TEST_F(Hatches, StrokesFillTheInsideOnly) {
    // A pattern line holds an angle, an origin, the offset to the next stroke and then dashes,
    // with gaps as negative numbers. Ten rows of 10 make 100; the island cuts four of them in two,
    // which gives 14 strokes. Dashes of 1 with gaps of 1 halve the total to 50, and a dash of 0
    // leaves 100 dots without length. Two pattern lines simply add up: 100 + 50.
    const struct {
        const char16_t* text;
        double scale;
        bool has_island;
        size_t count;
        double total;
    } cases[] = {
        {u"0,0,0,0,1", 1, false, 10, 100},
        {u"0,0,0,0,1", 1, true, 14, 84},
        {u"45,0,0,0,1", 1, false, 15, 100.13},
        {u"225,0,0,0,-1", 1, false, 15, 100.13},
        {u"0,0,0,0,1,1,-1", 1, false, 59, 50},
        {u"0,0,0,0,1,0,-1", 1, false, 100, 0},
        {u"0,0,0,0.5,1,1,-1", 1, false, 54, 50},
        {u"0,0,0,0,1,3", 1, false, 10, 100},
        {u"0,0,0,0,1\n90,0,0,0,2", 1, false, 16, 150},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::filesystem::path(c.text).string());
        void* const hatch = Add(c.has_island ? std::vector<Loop>{Square, Island} : std::vector<Loop>{Square});
        EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, c.text, c.scale, 0), 1);
        const Strokes strokes = Explode(hatch);
        EXPECT_EQ(strokes.lines.size(), c.count);
        EXPECT_NEAR(strokes.total, c.total, 0.01);
    }
    void* const hatch = Add({Square});
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1", 1, 0);
    const Strokes strokes = Explode(hatch);
    // Strokes come from the top down: the first one lies at y = 9.
    ExpectNear(strokes.lines[0].start, {0, 9}, 0.01);
    ExpectNear(strokes.lines[0].end, {10, 9}, 0.01);
}

TEST_F(Hatches, StrokesStayExactFarFromTheOrigin) {
    // Doubles near 4e6 are about 4.7e-10 apart, so the 1e-8 allowed below leaves room for only a
    // few rounding steps. Strokes worked out carelessly from the pattern's distant origin would
    // miss the edge by more.
    constexpr double far = 4e6;
    Loop square = Square;
    for (CGePoint& p : square) p.Move(far, far);
    void* const hatch = Add({square});
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1,1,-1", 1, 0);
    const Strokes strokes = Explode(hatch);
    EXPECT_NEAR(strokes.total, 50, 0.01);
    for (const CGeLine& line : strokes.lines) {
        EXPECT_GE(line.start.x, far - 1e-8);
        EXPECT_LE(line.end.x, far + 10 + 1e-8);
    }
}

TEST_F(Hatches, EveryHoleStaysEmptyHoweverMany) {
    // A comb with 40 teeth.
    Loop comb = {{79, 0}, {0, 0}};
    for (int i = 0; i < 40; ++i) {
        const double x = 2 * i;
        for (const CGePoint& p : {CGePoint(x, 10), {x + 1, 10}, {x + 1, 1}, {x + 2, 1}}) comb.push_back(p);
    }
    // The last two points would lead on to a 41st tooth. Without them the outline closes from (79,
    // 10) straight down to (79, 0). The lowest row is one stroke of 79, and nine rows cross 40
    // teeth of width 1: 361 strokes and 79 + 360 = 439.
    comb.pop_back();
    comb.pop_back();
    comb[0] = {79, 0};
    void* const hatch = Add({comb});
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1", 1, 0);
    const Strokes strokes = Explode(hatch);
    EXPECT_EQ(strokes.lines.size(), 361u);
    EXPECT_NEAR(strokes.total, 439, 0.02);
}

TEST_F(Hatches, NoPatternHangs) {
    // Of the processor, which others may want as well.
    const std::clock_t start = std::clock();
    const char16_t* const texts[] = {u"0,0,0,0,1,0,0",
                                     u"0,0,0,0,1,1e-9,-1e-9",
                                     u"0,0,0,0,0",
                                     u"0,0,0,1,0",
                                     u"0,0,0,0,1e-300",
                                     u"0,1e300,1e300,1e300,1e300",
                                     u"0,0,0,0,1,0.001,-0.001",
                                     u"1e300,0,0,0,1",
                                     u"0,0,0,0,1e-300,1,-1\n0,0,0,0,5",
                                     u"0,0,0,0,1,1e-300,-5",
                                     u"0,0,0,0,1e-5,5,-5",
                                     u"nan,inf,x,-,1"};
    void* const hatch = Add({Square});
    for (const char16_t* const text : texts) {
        SCOPED_TRACE(std::filesystem::path(text).string());
        // Each text is taken at all three scales and must leave a finite scale above zero. The 36
        // regenerations together have to stay within ten seconds of processor time.
        for (const double scale : {1.0, 1e-12, 1e12}) {
            EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, text, scale, 0), 1);
            EXPECT_TRUE(std::isfinite(Get(hatch, 3633)) && Get(hatch, 3633) > 0);
            qmDrwRegenViews(drawing, nullptr);
        }
    }
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);
}

TEST_F(Hatches, TooManyLinesAreAFullArea) {
    void* const hatch = Add({{{0, 0}, {3000, 0}, {3000, 3000}, {0, 3000}}});
    // Rows 0.1 apart over a height of 3000 are 30000, each with 25 dashes of 100 and gaps of 20.
    // Instead of some 750000 lines, exploding must give a single polyline.
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,0.1,100,-20", 1, 0);
    std::vector<QmDbEntity*> made;
    Entity(hatch).Explode(made);
    ASSERT_EQ(made.size(), 1u);
    EXPECT_EQ(made[0]->kind, EntPolyline);
}

TEST_F(Hatches, ScaleFitsTheArea) {
    void* const hatch = Add({Square});
    // The wanted scale is kept only while the pattern suits the area. For a side of 10, a scale of
    // 100 is cut to 10 / 3, which leaves room for three strokes, and 0.0001 is raised to 0.002,
    // which is 5000 steps along a side.
    for (const auto& [scale, fitting] : {std::pair(100.0, 10 / 3.0), {0.0001, 0.002}, {1.5, 1.5}}) {
        qmHatchSetPattern(hatch, nullptr, u"45,0,0,0,1", scale, 0);
        EXPECT_NEAR(Get(hatch, 3633), fitting, 1e-9);
    }
    IsModified() = false;
    // A scale of 0 is refused, whereas a negative angle is accepted and brought into the full
    // turn: -90 degrees reads back as 270.
    EXPECT_EQ(qmPropPutFloat(hatch, 3633, 0), 0);
    EXPECT_EQ(qmPropPutFloat(hatch, 3634, -HalfPi), 1);
    EXPECT_NEAR(Get(hatch, 3634), ThreeHalfPi, 1e-12);
    EXPECT_TRUE(IsModified());
}

TEST_F(Hatches, PatternsComeAsText) {
    void* const hatch = Add({Square});
    // The doubled comma counts as one separator, so the five leading numbers are 45, 0, 0, 0 and
    // 0.5. Of the nine dashes after them only six are kept, which is why the last one reads -6.
    // The angle is given in degrees but read back in radians.
    EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, u"45,,0,0,0,0.5,1,-2,3,-4,5,-6,7,-8,9", 1, 0), 1);
    EXPECT_EQ(qmPropPutInt(hatch, 3642, 0), 1);
    EXPECT_EQ(qmPropGetInt(hatch, 3656), 6);
    EXPECT_NEAR(Get(hatch, 3651), Pi / 4, 1e-12);
    EXPECT_EQ(Get(hatch, 3662), -6);
    EXPECT_EQ(std::u16string(qmPropGetStr(hatch, 3631)), u"CUSTOM");
    EXPECT_EQ(std::u16string(qmPropGetStr(hatch, 3632)), u"45.0, 0.0,0.0, 0.0,0.5,  1.0,-2.0,3.0,-4.0,5.0,-6.0");
    std::u16string many;
    // Blank lines between pattern lines are skipped. Only 22 of the 30 lines are taken, so 21 is
    // the last index that can be selected.
    for (int i = 0; i < 30; ++i) many += u"0,0,0,0,1\r\n\r\n";
    EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, many.c_str(), 1, 0), 1);
    EXPECT_EQ(qmPropGetInt(hatch, 3641), 22);
    EXPECT_EQ(qmPropPutInt(hatch, 3642, 22), 0);
    // A line with too few numbers is refused, and the hatch is left solid rather than with its
    // former pattern.
    for (const char16_t* const text : {u"0,", u"0,0"}) {
        EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, text, 1, 0), 0);
        EXPECT_EQ(qmPropGetBool(hatch, 3637), 1);
    }
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1", 2, 0);
    // The word is recognized in small letters, too. The scale of 9 passed along is ignored, and
    // the 2 from the call before stays.
    EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, u"solid", 9, 9), 1);
    EXPECT_EQ(qmPropGetBool(hatch, 3637), 1);
    EXPECT_EQ(Get(hatch, 3633), 2);
}

TEST_F(Hatches, PatternsComeFromFiles) {
    for (const std::string end : {"\n", "\r\n"}) {
        // Binary mode keeps the line ends exactly as written, so both kinds are tried on any
        // platform.
        std::ofstream file(engine.folder / "my.pat", std::ios::binary);
        for (const char* const line : {"; mine", "*OTHER", "1,2,3,4,5", "", "*GRID,Square grid", "0, 0,0, 0,1",
                                       "; and up", "90, 0,0, 0,1", "", "7,7,7,7,7"})
            file << line << end;
        file.close();
        void* const hatch = Add({Square});
        // The pattern is found by its name alone or by its whole header line, and keeps whichever
        // was given as its name. It has two lines: the comment between them is skipped, and the
        // numbers after the blank line no longer belong to it.
        for (const char16_t* const name : {u"GRID", u"GRID,Square grid"}) {
            EXPECT_EQ(qmHatchSetPattern(hatch, u"my.pat", name, 2, 0), 1);
            EXPECT_EQ(qmPropGetInt(hatch, 3641), 2);
            EXPECT_EQ(std::u16string(qmPropGetStr(hatch, 3631)), name);
        }
        // Names must match in full and in case. OTHER is refused as well; its header has no comma
        // and description. A refused call leaves the scale of 2 untouched.
        for (const char16_t* const name : {u"grid", u"GRI", u"OTHER", u""}) {
            EXPECT_EQ(qmHatchSetPattern(hatch, Path("my.pat").c_str(), name, 3, 0), 0);
            EXPECT_EQ(Get(hatch, 3633), 2);
        }
        EXPECT_EQ(qmHatchSetPattern(hatch, u"none.pat", u"GRID", 3, 0), 0);
    }
}

TEST_F(Hatches, OurOwnPatternsCanAllBeDrawn) {
    void* const hatch = Add({{{0, 0}, {200, 0}, {200, 200}, {0, 200}}});
    std::ifstream file(HATCH_FILE);
    int count = 0;
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with('*')) continue;
        // The name lies between the star and the first comma, so each header in the file needs a
        // comma.
        const std::u16string name(line.begin() + 1, line.begin() + static_cast<long>(line.find(',')));
        EXPECT_EQ(qmHatchSetPattern(hatch, std::filesystem::path(HATCH_FILE).u16string().c_str(), name.c_str(), 1, 0),
                  1);
        EXPECT_EQ(qmPropGetBool(hatch, 3637), name == u"SOLID") << line;
        // The scale has to stay 1 on an area of 200 by 200, so no pattern is so coarse or so fine
        // that it would be fitted.
        EXPECT_EQ(Get(hatch, 3633), 1) << line;
        ++count;
    }
    // Without this, a file that can't be opened would let the test pass without having tried a
    // single pattern.
    EXPECT_GT(count, 10);
}

TEST_F(Hatches, PatternsAndLoopsComePieceByPiece) {
    void* const hatch = qmBlockAddHatch(model, nullptr, nullptr, 1, 0);
    // Eight dash values are passed each time, and the count says how many of them are meant.
    // Counts of 9 and -1 are refused.
    const auto add_line = [&](int32_t dashes) {
        return qmHatchPatLine(hatch, 0, 0, 0, 0, 1, dashes, 1, -1, 1, -1, 1, -1, 1, -1);
    };
    EXPECT_EQ(add_line(2), 0) << "not started";
    qmHatchPatStart(hatch);
    EXPECT_EQ(add_line(9), 0);
    EXPECT_EQ(add_line(-1), 0);
    // Given line by line, a hatch holds 100 lines with eight dashes each; the 101st is refused and
    // the others stay.
    for (int i = 0; i < 100; ++i) EXPECT_EQ(add_line(8), 1);
    EXPECT_EQ(add_line(8), 0);
    qmHatchPatEnd(hatch);
    EXPECT_EQ(add_line(2), 0) << "ended";
    EXPECT_EQ(qmPropGetInt(hatch, 3641), 100);

    EXPECT_EQ(qmHatchBoundPoint(hatch, 1, 1), 0) << "not started";
    qmHatchBoundStart(hatch);
    EXPECT_EQ(qmHatchBoundPoint(hatch, 0, 0), 1);
    EXPECT_EQ(qmHatchBoundPoint(hatch, 0, 0), 0) << "the same again";
    qmHatchBoundPoint(hatch, 9, 0);
    qmHatchBoundPoint(hatch, 9, 9);
    qmHatchBoundEndLoop(hatch);
    // This point comes after the only finished loop, and no loop end follows it. It is still kept
    // as point 3, the fourth and last, while loop 1 reports a size of 0.
    qmHatchBoundPoint(hatch, 5, 5);
    qmHatchBoundEnd(hatch);
    EXPECT_EQ(qmHatchBoundPoint(hatch, 7, 7), 0) << "ended";
    EXPECT_EQ(qmHatchGetLoopSize(hatch, 0), 3);
    EXPECT_EQ(qmHatchGetLoopSize(hatch, 1), 0);
    double x = 0, y = 0;
    EXPECT_EQ(qmHatchGetPoint(hatch, 3, &x, &y), 1);
    EXPECT_EQ(x, 5);
    EXPECT_EQ(qmHatchGetPoint(hatch, 4, &x, &y), 0);
    EXPECT_EQ(qmHatchGetPoint(hatch, -1, &x, &y), 0);
    qmEntUpdate(hatch);
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 4) << "it has no entities to follow, and keeps its points";

    qmHatchBoundStart(hatch);
    int loops = 0;
    // Each loop has a single point here. After 1000 loops no more are taken, and the points of the
    // surplus ones don't remain either: 1000 are counted.
    for (int i = 0; i < 1100; ++i) {
        qmHatchBoundPoint(hatch, i, 1);
        loops += qmHatchBoundEndLoop(hatch);
    }
    EXPECT_EQ(loops, 1000);
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 1000);
    qmHatchBoundStart(hatch);
    int points = 0;
    // The x changes every time, so no point is refused as a repetition and only the limit of 32000
    // can stop them.
    for (int i = 0; i < 33000; ++i) points += qmHatchBoundPoint(hatch, i, 1);
    EXPECT_EQ(points, 32000);
}

TEST_F(Hatches, StayFilledAsTheyAreWhileAnEditIsTried) {
    void* const hatch = Add({Square});
    EXPECT_EQ(qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1", 1, 0), 1);
    qmEntUpdate(hatch);
    const CGeRect shown = Show(hatch);
    CDorvaView copy(View());
    // The trial shrinks the square to a side of 1, where a scale of 1 would be fitted down to a
    // third. Finding the scale still 1 and the extents unchanged afterwards shows that nothing of
    // the trial has reached the real hatch.
    QmPreview(Block()).Show(copy, Entity(hatch), [&] {
        Entity(hatch).Scale({50, 50}, 0.1, 0.1);
        return true;
    });
    EXPECT_EQ(Get(hatch, 3633), 1) << "and so it is saved";
    EXPECT_EQ(Show(hatch), shown);
}

TEST_F(Hatches, AreFilledWhenTheHostEditsThemWhileAnotherEditIsTried) {
    void* const tried = Add({Square});
    void* const other = Add({Square});
    qmHatchSetPattern(tried, nullptr, u"0,0,0,0,1", 1, 0);
    qmDrwRegenViews(drawing, nullptr);
    void* added = nullptr;
    CDorvaView copy(View());
    QmPreview(Block()).Show(copy, Entity(tried), [&] {
        // While one hatch is being tried, the callback changes a second, adds a third and
        // regenerates everything. The trial must be undone for the first alone: the changes to the
        // other two are real, and all three end up with ten strokes.
        Entity(tried).Scale({50, 50}, 0.1, 0.1);
        qmHatchSetPattern(other, nullptr, u"0,0,0,0,1", 1, 0);
        added = Add({Square});
        qmHatchSetPattern(added, nullptr, u"0,0,0,0,1", 1, 0);
        qmDrwRegenViews(drawing, nullptr);
        return true;
    });
    for (void* const hatch : {tried, other, added}) EXPECT_EQ(Explode(hatch).lines.size(), 10u);
}

/* What they follow. */

struct Followers : Hatches {
    void* const circle = qmBlockAddCircle(model, 0, 0, 5, 0);
    void* hatch = nullptr;

    // A new hatch takes the selected entities as its boundary, so the circle has to be selected
    // before the hatch is added. The selection is cleared afterwards so that hatches created later
    // in a test don't pick up the circle as well.
    Followers() {
        Block().SelectEntity(&Entity(circle), true);
        hatch = qmBlockAddHatch(model, nullptr, u"0,0,0,0,1", 1, 0);
        Block().UnselectAll();
    }
    bool IsAssociative() const { return qmPropGetBool(hatch, 3636); }
};

TEST_F(Followers, GoWhereTheirEntitiesGo) {
    EXPECT_TRUE(IsAssociative());
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 73);
    EXPECT_EQ(qmPropGetInt(hatch, 3640), 1);
    // Moving a hatch that follows something has no lasting effect, and it offers no grips. After
    // the circle has gone 100 to the right, the centre is at 100 and not at 101.
    qmEntMove(hatch, 1, 0);
    double x = 0, y = 0;
    EXPECT_EQ(qmEntGetGrip(hatch, 0, &x, &y), 0);
    qmEntMove(circle, 100, 0);
    qmDrwRegenViews(drawing, circle);
    CGeRect box;
    View().list.GetEntityExtents(&Entity(hatch), box);
    EXPECT_NEAR(box.GetCenter().x, 100, 0.1);

    // A copy stands on its own: it doesn't follow the circle but keeps the 73 points traced from
    // it.
    void* const copy = qmBlockAddClone(model, hatch);
    EXPECT_EQ(qmPropGetBool(copy, 3636), 0);
    EXPECT_EQ(qmPropGetInt(copy, 3639), 73);
}

TEST_F(Followers, AreSeenInEveryView) {
    CDorvaView& other = *KwFromHandle<QmDrawing>(drawing, SignDrawing)->views->AddView(u"other", &Block());
    qmDrwRegenViews(drawing, nullptr);
    qmEntMove(circle, 100, 0);
    // Only the circle is named as changed, yet the hatch must be redrawn along with it, and in the
    // second view just as in the first.
    qmDrwRegenViews(drawing, circle);
    for (CDorvaView* const shown : {&View(), &other}) {
        CGeRect box;
        shown->list.GetEntityExtents(&Entity(hatch), box);
        EXPECT_NEAR(box.GetCenter().x, 100, 0.1);
    }
}

TEST_F(Followers, AreAsDenseAsBeforeWhenTheirShapeIsItself) {
    // The circle is now 1 wide, so the scale is fitted to a third. Once the circle has its old
    // size, the scale is exactly 1 again, so fitting must not overwrite the scale that was asked
    // for.
    qmEntScale(circle, 0, 0, 0.1);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_NEAR(Get(hatch, 3633), 1 / 3.0, 0.001) << "at least three lines";
    qmEntScale(circle, 0, 0, 10);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(Get(hatch, 3633), 1);
}

TEST_F(Followers, KeepTheirShapeWithoutThem) {
    qmEntMove(circle, 50, 0);
    // Nothing has been regenerated since the circle moved. Cloning must therefore bring the
    // boundary up to date by itself, or the copy would lie at 0.
    EXPECT_NEAR(Show(qmBlockAddClone(model, hatch)).GetCenter().x, 50, 0.1);
    qmEntErase(circle, 1);
    EXPECT_FALSE(IsAssociative());
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 73);
    // With the circle gone the hatch is free, so this move counts: it adds to the 50 that the
    // circle had moved, which makes 150.
    qmEntMove(hatch, 100, 0);
    qmEntUpdate(hatch);
    EXPECT_NEAR(Show(hatch).GetCenter().x, 150, 0.1);
}

TEST_F(Followers, GoOnOnceAllTheyFollowedIsBack) {
    void* const other = qmBlockAddCircle(model, 20, 0, 5, 0);
    ASSERT_TRUE(static_cast<QmDbHatch&>(Entity(hatch)).AddBoundaryEntity(Entity(other)));
    // Undo steps are recorded only from here on, and each erase below is a step of its own.
    // Undoing goes backwards, so the first circle returns before the second, and only then is the
    // boundary complete.
    Block().recording_undo = true;
    const auto erase = [&](std::vector<QmDbEntity*> edges) {
        for (QmDbEntity* const edge : edges) edge->SetErased(true);
        Block().RecordUndo({.vanished = std::move(edges)});
    };
    erase({&Entity(other)});
    erase({&Entity(circle)});
    Block().Undo();
    EXPECT_FALSE(IsAssociative()) << "one is missing";
    Block().Undo();
    EXPECT_TRUE(IsAssociative());
    for (void* const edge : {circle, other}) qmEntMove(edge, 0, 30);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_NEAR(Show(hatch).GetCenter().y, 30, 1);

    erase({&Entity(circle)});
    // The association is ended while the edge is missing. Bringing the edge back must not revive
    // it, unlike above, where nobody had touched it.
    qmPropPutBool(hatch, 3636, 0);
    Block().Undo();
    EXPECT_FALSE(IsAssociative()) << "somebody has ended it";
}

TEST_F(Followers, StayWhereTheyWereMovedToWhenTheHostBringsTheirShapeBack) {
    qmEntErase(circle, 1);
    // The hatch is moved while it has nothing to follow. If it took up the returning circle again,
    // it would jump to (0, 30) and lose this move; it has to stay at (50, 0).
    qmEntMove(hatch, 50, 0);
    qmEntErase(circle, 0);
    qmEntMove(circle, 0, 30);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_FALSE(IsAssociative());
    ExpectNear(Show(hatch).GetCenter(), {50, 0}, 0.5);
}

TEST_F(Followers, SurviveWhenTheirLayerIsCleared) {
    void* const layer = qmDrwAddLayer(drawing, u"other", u"red", nullptr, -3);
    // The hatch goes to a layer of its own because the clearing below removes what lies on the
    // circle's layer. It loses its edge that way without being erased itself.
    qmPropPutHandle(hatch, 3013, layer);
    qmBlockClear(model, qmPropGetHandle(circle, 3013));
    EXPECT_FALSE(IsAssociative());
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 73);
}

TEST_F(Followers, FindThemAgainInAFile) {
    for (const char* const name : {"a.qmd", "a.qmt"}) {
        // Loading replaces what is in the drawing, so block and hatch are looked up again; the
        // fixture's circle handle is not used after this.
        ASSERT_EQ(qmDrwSave(drawing, Path(name).c_str(), 0, nullptr), 1);
        ASSERT_EQ(qmDrwLoad(drawing, Path(name).c_str(), nullptr, nullptr), 1);
        void* const block = qmDrwGetFirstObject(drawing, 5);
        hatch = qmBlockGetLastEnt(block);
        EXPECT_TRUE(IsAssociative());
        EXPECT_EQ(qmPropGetInt(hatch, 3639), 73);
        EXPECT_EQ(qmPropGetBool(hatch, 3026), 0);
    }
    // Points without entities outlast the file, too, although a new hatch is associative.
    void* const block = qmDrwGetFirstObject(drawing, 5);
    qmBlockClear(block, nullptr);
    // No entities are selected here, so the square and the island, four points each, have to come
    // back from the file as the 8 points counted below.
    SetArea(qmBlockAddHatch(block, nullptr, u"0,0,0,0,1,1,-1", 1, 0), {Square, Island});
    qmDrwSave(drawing, Path("b.qmt").c_str(), 0, nullptr);
    ASSERT_EQ(qmDrwLoad(drawing, Path("b.qmt").c_str(), nullptr, nullptr), 1);
    hatch = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
    EXPECT_EQ(qmPropGetBool(hatch, 3026), 0);
    EXPECT_EQ(qmPropGetInt(hatch, 3639), 8);

    // Numbers that can't be right.
    std::ifstream in(engine.folder / "b.qmt", std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(in), {}};
    for (const auto& [label, value] : {std::pair("Num of dashes in a line", "9999"),
                                       {"Number of boundary vertices", "-1"},
                                       {"Path size", "2000000000"},
                                       {"Number of pattern lines", "200"}}) {
        std::string bad = good;
        // A value stands on the line after its label, and lines end with a carriage return and a
        // line feed. Just the digits between them are replaced, so the file is sound except for
        // this one number, and loading must refuse it.
        const size_t begin = bad.find('\n', bad.find(label)) + 1;
        bad.replace(begin, bad.find('\r', begin) - begin, value);
        std::ofstream(engine.folder / "bad.qmt", std::ios::binary) << bad;
        EXPECT_EQ(qmDrwLoad(drawing, Path("bad.qmt").c_str(), nullptr, nullptr), 0) << label;
    }
}

TEST_F(Followers, OutlastWhatNoLongerBoundsThem) {
    const struct {
        const char* name;
        std::function<void(void*)> edit;
    } cases[] = {
        {"opened", [](void* shape) { qmPropPutBool(shape, 3310, 0); }},
        {"without corners", [](void* shape) { qmPlineDeleteVer(shape, qmPlineGetFirstVer(shape)); }},
        {"erased", [](void* shape) { qmEntErase(shape, 1); }},
    };
    for (const auto& c : cases)
        for (const bool is_shown : {false, true}) {
            SCOPED_TRACE(c.name);
            qmDrwNew(drawing, u"", nullptr);
            void* const block = qmDrwGetFirstObject(drawing, 5);
            void* const shape = qmBlockAddPolyline(block, 0, 1, 0);
            for (const CGePoint& p : {Square[0], Square[1], Square[2]}) qmPlineAddVer(shape, nullptr, p.x, p.y);
            qmBlockSelectEnt(block, shape, 1);
            qmBlockSelectEnt(block, qmBlockAddCircle(block, 50, 0, 5, 0), 1);
            qmBlockAddHatch(block, nullptr, u"0,0,0,0,1", 1, 0);
            // The ASSERTs in here leave only this lambda; the test itself goes on after a failure.
            const auto save_and_load = [this] {
                ASSERT_EQ(qmDrwSave(drawing, Path("a.qmd").c_str(), 0, nullptr), 1);
                ASSERT_EQ(qmDrwLoad(drawing, Path("a.qmd").c_str(), nullptr, nullptr), 1);
            };
            save_and_load();
            c.edit(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5)));
            // The edit is saved once before and once after the hatch has had a chance to notice
            // it. Both ways it must come back with its two loops, one for the triangle and one for
            // the circle, and no longer follow anything.
            if (is_shown) qmDrwRegenViews(drawing, nullptr);
            save_and_load();
            hatch = qmBlockGetLastEnt(qmDrwGetFirstObject(drawing, 5));
            ASSERT_EQ(qmPropGetInt(hatch, 3025), EntHatch);
            EXPECT_EQ(qmPropGetBool(hatch, 3026), 0);
            EXPECT_EQ(qmPropGetInt(hatch, 3640), 2);
            EXPECT_FALSE(IsAssociative());
        }
}

TEST_F(Followers, NeverAreTooManyForAFile) {
    // The larger count doesn't fit into 16 bits with a sign, of which 32767 is the highest; stored
    // that way, 40001 becomes 40001 - 65536 = -25535.
    constexpr int most = 32767, more = 40001;
    qmBlockClear(model, nullptr);
    void* const shape = qmBlockAddPolyline(model, 0, 1, 0);
    for (const CGePoint& p : {Square[0], Square[1], Square[2]}) qmPlineAddVer(shape, nullptr, p.x, p.y);
    auto& follower = static_cast<QmDbHatch&>(Entity(qmBlockAddHatch(model, nullptr, u"0,0,0,0,5", 1, 0)));
    ASSERT_TRUE(follower.AddBoundaryEntity(Entity(shape)));
    ASSERT_EQ(qmDrwSave(drawing, Path("one.qmt").c_str(), 0, nullptr), 1);
    int taken = 1;
    while (taken < more && follower.AddBoundaryEntity(Entity(shape))) ++taken;
    EXPECT_EQ(taken, most);

    // There are files with more. As numbers with a sign, their counts are negative.
    std::ifstream in(engine.folder / "one.qmt", std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(in), {}};
    // The count stands on the line after its label, and the first record, two lines long, follows
    // directly. That record is copied 40000 times to make 40001.
    const size_t count = text.find('\n', text.find("Number of boundary entities")) + 1,
                 record = text.find('\n', count) + 1;
    const size_t end = text.find('\n', text.find('\n', record) + 1) + 1;
    const std::string one = text.substr(record, end - record);
    std::string all;
    for (int i = 1; i < more; ++i) all += one;
    // The records go in before the count is replaced. The new count is longer than the single
    // digit it replaces, so the other order would shift the place where the records belong.
    text.insert(record, all);
    text.replace(count, 1, std::to_string(static_cast<int16_t>(more)));
    std::ofstream(engine.folder / "many.qmt", std::ios::binary) << text;
    // Each round loads what the round before has saved, so the large count must survive being
    // written as well as read. The last round ends the association before saving, and the check
    // after the loop finds it ended with the loops still there.
    for (const bool follows : {true, true, false}) {
        ASSERT_EQ(qmDrwLoad(drawing, Path("many.qmt").c_str(), nullptr, nullptr), 1);
        hatch = qmBlockGetLastEnt(qmDrwGetFirstObject(drawing, 5));
        EXPECT_EQ(qmPropGetBool(hatch, 3026), 0);
        qmDrwRegenViews(drawing, nullptr);
        EXPECT_EQ(qmPropGetInt(hatch, 3640), more);
        if (!follows) qmPropPutBool(hatch, 3636, 0);
        qmDrwSave(drawing, Path("many.qmt").c_str(), 0, nullptr);
    }
    ASSERT_EQ(qmDrwLoad(drawing, Path("many.qmt").c_str(), nullptr, nullptr), 1);
    hatch = qmBlockGetLastEnt(qmDrwGetFirstObject(drawing, 5));
    EXPECT_FALSE(IsAssociative());
    EXPECT_EQ(qmPropGetInt(hatch, 3640), more);
}

TEST_F(Followers, StayWhenTheirEdgeTakesOverThatItIsErased) {
    void* const circle = qmBlockAddCircle(model, 0, 0, 1, 0);
    void* const erased = qmBlockAddLine(model, 0, 0, 1, 1);
    qmEntErase(erased, 1);
    auto& follower = static_cast<QmDbHatch&>(Entity(qmBlockAddHatch(model, nullptr, nullptr, 1, 0)));
    ASSERT_TRUE(follower.AddBoundaryEntity(Entity(circle)));
    // Copying the base data also carries over that the line is erased, so the circle vanishes
    // without qmEntErase being called on it. The hatch must notice this as well and keep the
    // points it has.
    EXPECT_EQ(qmEntCopyBase(circle, erased), 1);
    EXPECT_FALSE(follower.Follows());
    EXPECT_FALSE(follower.GetValue().points.empty());
}

TEST_F(Followers, TakeClosedShapesOnly) {
    void* const line = qmBlockAddPolyline(model, 0, 0, 0);
    for (const CGePoint& p : Square) qmPlineAddVer(line, nullptr, p.x, p.y);
    void* const arc = qmBlockAddArc(model, 0, 0, 5, 0, 2);
    auto& follower = static_cast<QmDbHatch&>(Entity(qmBlockAddHatch(model, nullptr, nullptr, 1, 0)));
    for (void* const open :
         {line, arc, qmBlockAddLine(model, 0, 0, 1, 1), qmBlockAddEllipse(model, 0, 0, 3, 2, 0, 0, 1)})
        EXPECT_FALSE(follower.AddBoundaryEntity(Entity(open)));
    void* const erased = qmBlockAddCircle(model, 0, 0, 1, 0);
    qmEntErase(erased, 1);
    EXPECT_FALSE(follower.AddBoundaryEntity(Entity(erased)));
    // The polyline and the arc refused above are now closed by a property, and the same entities
    // must then be accepted.
    qmPropPutBool(line, 3310, 1);
    qmPropPutBool(arc, 3250, 1);
    const struct {
        void* entity;
        // A 0 means that the number of points is not checked; it is fixed only for the polyline,
        // which has one for each of its four corners.
        uint32_t points;
    } closed[] = {{line, 4},
                  {arc, 0},
                  {qmBlockAddRect(model, 0, 0, 4, 3, 0, 0), 0},
                  {qmBlockAddEllipse(model, 0, 0, 3, 2, 0, 0, 0), 0}};
    size_t loops = 0;
    for (const auto& c : closed) {
        EXPECT_TRUE(follower.AddBoundaryEntity(Entity(c.entity)));
        // The loops are traced by the update, so it has to come before the sizes are read. Each
        // accepted entity must add exactly one loop, after the ones already there.
        follower.Update();
        ASSERT_EQ(follower.GetValue().sizes.size(), ++loops);
        if (c.points) {
            EXPECT_EQ(follower.GetValue().sizes.back(), c.points);
        }
    }
}

}  // namespace
