// Dimensions: what they measure and say, how they are edited and drawn, and files.
#include "annotation/create.h"
#include "annotation/leader.h"
#include "tests/entities/scene.h"
#include "tests/text/small_font.h"

// Creates dimensions and leaders through the C-style qm calls, edits them by property number, grip
// or whole-entity change, and compares what they then report with figures worked out by hand. The
// measurement is read back through property 4003, the wording through GetShownText, and the drawn
// result through extents or a rasterized picture. The dimension style is fetched once when the
// fixture is built, and tests change it to see dimensions follow. Later tests put one dimension of
// each kind through the same edits, stretches, explosions and file round trips. MeasurePoints
// works out the expected size there from the stored points alone.
struct Dimensions : Scene {
    void* const style = qmPropGetHandle(drawing, 536);

    QmDbDim& Dim(void* handle) const { return static_cast<QmDbDim&>(Entity(handle)); }
    std::u16string Shown(void* handle) const { return Dim(handle).GetShownText(); }
    // The views are regenerated first so that pending edits reach the picture. The first rasterize
    // call gets no buffer and only yields the size in bytes; the second fills a buffer of that
    // size, so both calls must keep the same window and resolution.
    std::vector<uint8_t> GetPicture() const {
        qmDrwRegenViews(drawing, nullptr);
        std::vector<uint8_t> file(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, -20, -20, 50, 50, 5)));
        qmViewRasterizeMem(view, file.data(), -20, -20, 50, 50, 5);
        return file;
    }
    // A missing grip is reported with its index but does not stop the test, because EXPECT_TRUE
    // goes on; the returned point then means nothing.
    CGePoint Grip(void* handle, int index) const {
        QmGrip grip;
        EXPECT_TRUE(Entity(handle).GetGrip(index, grip)) << index;
        return grip.point;
    }
};

TEST_F(Dimensions, AlongALine) {
    // The points (0, 0) and (10, 5) are measured along a line at angle 0 through (5, 8), so only
    // the x difference of 10 counts, and grips 3 and 4 sit where the points project onto y = 8.
    void* const rotated = qmBlockAddDimRot(model, 0, 0, 10, 5, 5, 8, 0, nullptr);
    EXPECT_NEAR(Get(rotated, 4003), 10, 1e-12);
    ExpectNear(Grip(rotated, 3), {0, 8});
    ExpectNear(Grip(rotated, 4), {10, 8});
    // With the line upright it runs through x = 5, the grips move to (5, 0) and (5, 5), and the y
    // difference of 5 becomes the measurement. Raising the second point's y to 7 below then gives
    // 7.
    qmPropPutFloat(rotated, 4121, Pi / 2);
    EXPECT_NEAR(Get(rotated, 4003), 5, 1e-12);
    ExpectNear(Grip(rotated, 3), {5, 0});
    ExpectNear(Grip(rotated, 4), {5, 5});
    qmPropPutFloat(rotated, 4125, 7);
    EXPECT_NEAR(Get(rotated, 4003), 7, 1e-12) << "after an edit by its number";

    // An aligned dimension measures the direct distance: the square root of 10² + 5² is 11.18.
    // Setting 4054 to 0 levels the second point with the first and leaves 10.
    void* const aligned = qmBlockAddDimAli2(model, 0, 0, 10, 5, 3, nullptr);
    EXPECT_NEAR(Get(aligned, 4003), 11.180340, 1e-6);
    qmPropPutFloat(aligned, 4054, 0);
    EXPECT_NEAR(Get(aligned, 4003), 10, 1e-12);
    EXPECT_EQ(Get(aligned, 4052), 0) << "the other point stays";

    // The first place of the text is where the line runs, however close to the axes.
    void* const low = qmBlockAddDimHor(model, 0, 0, 10, 0, 1, nullptr);
    ExpectNear(Grip(low, 3), {0, 1});
    void* const upright = qmBlockAddDimVer(model, 0, 0, 0, 10, 1, nullptr);
    ExpectNear(Grip(upright, 4), {1, 10});
}

TEST_F(Dimensions, TextsAreCaughtByTheMiddleOfTheirLine) {
    void* const dim = qmBlockAddDimHor(model, 0, 0, 20, 0, 10, nullptr);
    // Letting go of the text 1 beside the middle and 0.5 above the line pulls it back to the
    // middle, (10, 10). The snap also keeps it centred: when the second point goes to x = 40, the
    // text follows to x = 20.
    EXPECT_EQ(qmEntPutGrip(dim, 2, 11, 10.5), 1);
    ExpectNear(GetPoint(dim, 4126), {10, 10});
    qmPropPutFloat(dim, 4124, 40);
    ExpectNear(GetPoint(dim, 4126), {20, 10});  // it stays there
    // Here the text is 10 away from the middle but only 0.5 off the line, so just its y is
    // snapped. At y = 15 it is too far from the line and stays where it was dropped.
    EXPECT_EQ(qmEntPutGrip(dim, 2, 30, 10.5), 1);
    ExpectNear(GetPoint(dim, 4126), {30, 10});
    EXPECT_EQ(qmEntPutGrip(dim, 2, 30, 15), 1);
    ExpectNear(GetPoint(dim, 4126), {30, 15});
    // The flag is cleared right before the grip is moved, so that finding it set afterwards proves
    // that this edit alone marks the drawing as changed. The text takes y = 4 from the grip but
    // keeps its x of 30.
    IsModified() = false;
    EXPECT_EQ(qmEntPutGrip(dim, 3, 7, 4), 1);
    ExpectNear(GetPoint(dim, 4126), {30, 4});
    EXPECT_TRUE(IsModified());
}

TEST_F(Dimensions, OfACoordinate) {
    // An ordinate dimension measures a place, not a distance: x = 10 or y = 20 of its point,
    // chosen by 4101. That is why moving it by 5 changes the value to 15, while other kinds keep
    // theirs.
    void* const dim = qmBlockAddDimOrd(model, 10, 20, 12, 50, 1, nullptr);
    EXPECT_EQ(Get(dim, 4003), 10);
    IsModified() = false;
    qmPropPutBool(dim, 4101, 0);
    EXPECT_TRUE(IsModified());
    EXPECT_EQ(Get(dim, 4003), 20);
    qmPropPutBool(dim, 4101, 1);
    qmEntMove(dim, 5, 0);
    EXPECT_EQ(Get(dim, 4003), 15);
}

TEST_F(Dimensions, OfACircle) {
    void* const dim = qmBlockAddDimRad(model, 0, 0, 10, 0, 15, 0, nullptr);
    EXPECT_EQ(Get(dim, 4003), 10);
    // The centre goes to (0, 5) while the point on the circle stays at (10, 0), so the radius is
    // 11.18. The text keeps its distance of 5 beyond that point in the new direction (0.894,
    // -0.447): 10 + 4.472 and 0 - 2.236.
    qmPropPutFloat(dim, 4087, 5);
    EXPECT_NEAR(Get(dim, 4003), 11.180340, 1e-6);
    ExpectNear(GetPoint(dim, 4090), {14.472136, -2.236068}, 1e-6);
    // The other end of a diameter leads the way, and its text can stand beyond it.
    void* const diameter = qmBlockAddDimDia2(model, 0, 0, 10, 0, -15, nullptr);
    EXPECT_EQ(Get(diameter, 4003), 20);
    ExpectNear(GetPoint(diameter, 4073), {-10, 0});
    // The dragged grip puts 4075 at the pointer, and 4073 swings to the opposite place across the
    // centre, from (-10, 0) to (0, -20).
    EXPECT_EQ(qmEntPutGrip(diameter, 2, 0, 20), 1);
    ExpectNear(GetPoint(diameter, 4073), {0, -20});
    ExpectNear(GetPoint(diameter, 4075), {0, 20});
}

TEST_F(Dimensions, OfAnAngle) {
    // The arc goes through (5, 5), so its radius is the square root of 50, 7.07. The stored arc
    // point is not (5, 5) itself but lies on that arc at a quarter of the angle, 22.5 degrees.
    void* const dim = qmBlockAddDimAng(model, 0, 0, 10, 0, 0, 10, 5, 5, 0.5, nullptr);
    EXPECT_NEAR(Get(dim, 4003), Pi / 2, 1e-12);
    EXPECT_NEAR(Get(dim, 4033), 7.071068, 1e-6);
    ExpectNear(GetPoint(dim, 4029), {6.532815, 2.705981}, 1e-6);
    EXPECT_EQ(Shown(dim), u"90\u00B0");
    // The same legs with the arc on the far side, through (-5, -5), measure the other way round:
    // 270 degrees.
    void* const outer = qmBlockAddDimAng(model, 0, 0, 10, 0, 0, 10, -5, -5, 0.5, nullptr);
    EXPECT_NEAR(Get(outer, 4003), 3 * Pi / 2, 1e-12);

    // Between two lines that end where they meet, in each of the four corners.
    for (const CGePoint at : {CGePoint(5, 3), {-5, 3}, {-5, -3}, {5, -3}}) {
        // Both lines end at the origin, so neither shows by its extent which corner is meant; the
        // given arc place decides. The products below are positive only if the stored arc point
        // lies in the same quadrant as that place.
        void* const lines = qmBlockAddDimAng2(model, 10, 0, 0, 0, 0, 10, 0, 0, at.x, at.y, 0.5, nullptr);
        EXPECT_NEAR(Get(lines, 4003), Pi / 2, 1e-12);
        EXPECT_GT(Get(lines, 4029) * at.x, 0);
        EXPECT_GT(Get(lines, 4030) * at.y, 0);
    }
    void* const none = qmBlockAddDimAng2(model, 0, 0, 10, 0, 0, 5, 10, 9, 3, 3, 0.5, nullptr);
    EXPECT_GT(Get(none, 4003), 0);
    // The second line's end drops from y = 9 to y = 5, level with its start, so the lines never
    // meet and there is no angle. The dimension counts as degenerate, refuses the grip, and still
    // shows the stretch between (10, 0) and (10, 5).
    qmPropPutFloat(none, 4018, 5);
    EXPECT_TRUE(Dim(none).Is(DimDegenerate));
    EXPECT_EQ(Get(none, 4003), 0) << "its lines are parallel now";
    EXPECT_EQ(qmEntPutGrip(none, 5, 4, 4), 0);
    ExpectNear(Show(none), {10, 0, 10, 5});  // there is something left to pick

    // The text position is a fraction of the angle and must lie strictly between -10 and 10; the
    // limits themselves and NaN are refused without an error.
    for (const auto& [value, taken] : {std::pair(10.0, 0), {-10.0, 0}, {9.99, 1}, {std::nan(""), 0}})
        EXPECT_EQ(qmPropPutFloat(dim, 4034, value), taken);
    // The pointer is at about 43.9 degrees of 90, a fraction of 0.49, which is close enough to the
    // middle to snap to 0.5. The next drag goes just below the first leg and must still end within
    // the range.
    EXPECT_EQ(qmEntPutGrip(dim, 4, 5.1, 4.9), 1);
    EXPECT_EQ(Get(dim, 4034), 0.5);
    EXPECT_EQ(qmEntPutGrip(dim, 4, 1e6, -5), 1);
    EXPECT_GT(Get(dim, 4034), -10);
    // Mirroring swaps the two legs, so the fraction is counted from the other one: 0.25 becomes 1
    // - 0.25 = 0.75.
    qmPropPutFloat(dim, 4034, 0.25);
    qmEntMirror(dim, 0, 0, 1, 0);
    EXPECT_EQ(Get(dim, 4034), 0.75) << "the text stays on its side";
}

TEST_F(Dimensions, SayTheirMeasurement) {
    // The two kinds differ in their trailing zeros: 25 reads "25,0" on a rotated dimension and
    // "25" on an aligned one.
    const auto rotated = [&](double size) { return qmBlockAddDimHor(model, 0, 0, size, 0, 5, nullptr); };
    const auto aligned = [&](double size) { return qmBlockAddDimAli2(model, 0, 0, size, 0, 5, nullptr); };
    EXPECT_EQ(Shown(rotated(25)), u"25,0");
    EXPECT_EQ(Shown(aligned(25)), u"25");
    EXPECT_EQ(Shown(aligned(12.346)), u"12,35");
    EXPECT_EQ(Shown(qmBlockAddDimRad(model, 0, 0, 5, 0, 9, 0, nullptr)), u"R5");
    EXPECT_EQ(Shown(qmBlockAddDimDia(model, 0, 0, 5, 0, 9, 0, nullptr)), u"\u220510");

    struct Case {
        int32_t format, precision;
        double size;
        const char16_t* text;
    };
    // Feet and inches must be rounded before they are split, or 11.999 at two places would read as
    // 12 inches instead of 1'-0". In the same way 35.99999999999999 must carry into 3'-0".
    const Case cases[] = {
        {1, 3, 150, u"1.500E+02"}, {1, 3, 1.5e-10, u"1.500E-010"}, {3, 0, 30, u"2'-6\""},
        {3, 0, 7, u"7\""},         {3, 0, 35, u"2'-11\""},         {3, 0, 35.99999999999999, u"3'-0\""},
        {3, 2, 30.5, u"2'-6.5\""}, {3, 2, 11.999, u"1'-0\""},      {3, 0, 1.2e12, u"100000000000'-0\""},
        {2, 0, 12.5, u"13"},
    };
    // The decimal sign becomes a point for the rest of this test; the texts above were still
    // written with the comma.
    qmPropPutInt(style, 1222, '.');
    for (const Case& c : cases) {
        qmPropPutInt(style, 1237, c.format);
        qmPropPutInt(style, 1221, c.precision);
        EXPECT_EQ(Shown(aligned(c.size)), c.text);
    }

    void* const dim = aligned(10);
    // The cases share one dimension and depend on their order: the third expects the text that the
    // second has left. Only the first <> stands for the measurement, and %%C turns into the
    // diameter sign.
    const struct {
        const char16_t *text, *shown;
    } texts[] = {
        {u"about <>, not <>", u"about 10, not <>"}, {u"%%C25", u"\u220525"}, {u"", u"\u220525"}, {u"<>", u"10"}};
    for (const auto& t : texts) {
        qmPropPutStr(dim, 4004, t.text);
        EXPECT_EQ(Shown(dim), t.shown);
    }
    // The style's pattern is used by a dimension that has no text of its own. The older one has
    // "<>" set by hand, which wins over the style, so it still shows the bare number.
    qmPropPutStr(style, 1230, u"~<> mm");
    EXPECT_EQ(Shown(aligned(10)), u"~10 mm");
    EXPECT_EQ(Shown(dim), u"10");
}

TEST_F(Dimensions, SayAngles) {
    struct Case {
        int32_t format, precision;
        double degrees;
        const char16_t* text;
    };
    // This is 12 degrees, 30 minutes and 15.4 seconds. For format 1 the precision says how far to
    // go: 0 stops at degrees, 1 at minutes, 2 at seconds and 3 adds tenths. The case of 12.99999
    // degrees is 59.964 seconds short of nothing but the carry, and must become 13 full degrees.
    const double exact = 12 + 30 / 60.0 + 15.4 / 3600;
    const Case cases[] = {
        {0, 0, 30, u"30\u00B0"},
        {1, 0, 30, u"30\u00B0"},
        {1, 1, 30, u"30\u00B000'"},
        {1, 2, 30, u"30\u00B000'00\""},
        {1, 2, exact, u"12\u00B030'15\""},
        {1, 1, exact, u"12\u00B030'"},
        {1, 3, exact, u"12\u00B030'15,4\""},
        {1, 2, 12.99999, u"13\u00B000'00\""},
        {2, 0, 90, u"100g"},
        {3, 2, 90, u"1,57r"},
    };
    for (const Case& c : cases) {
        qmPropPutInt(style, 1213, c.format);
        qmPropPutInt(style, 1211, c.precision);
        // The arc place lies at half the angle, since Pi / 360 is half of Pi / 180. It is
        // therefore between the legs, and the angle itself is measured, not the rest of the full
        // turn.
        const CGePoint end = GeDirFromAngle(c.degrees * Pi / 180) * 10, arc = GeDirFromAngle(c.degrees * Pi / 360) * 5;
        EXPECT_EQ(Shown(qmBlockAddDimAng(model, 0, 0, 10, 0, end.x, end.y, arc.x, arc.y, 0.5, nullptr)), c.text);
    }
}

TEST_F(Dimensions, AreDrawnInTheirStyle) {
    // The text style is the drawing's first one, named or not.
    void* const dim = qmBlockAddDimHor(model, 0, 0, 30, 0, 10, nullptr);
    const auto usual = GetPicture();
    qmPropPutHandle(style, 1236, qmPropGetHandle(drawing, 535));
    EXPECT_TRUE(GetPicture() == usual);
    // Typing the text that the measurement gives anyway must not change a pixel. The "30,1" after
    // it shows that the comparison does notice a single digit.
    qmPropPutStr(dim, 4004, u"30,0");
    EXPECT_TRUE(GetPicture() == usual);
    qmPropPutStr(dim, 4004, u"30,1");
    EXPECT_FALSE(GetPicture() == usual);

    // Arrows go outside when there is no room for them.
    ExpectNear(Show(qmBlockAddDimHor(model, 0, 0, 5.75, 0, 10, u" ")), {0, 0, 5.75, 11.25}, 0.01);
    ExpectNear(Show(qmBlockAddDimHor(model, 0, 0, 5.74, 0, 10, u" ")), {-5, 0, 10.74, 11.25}, 0.01);
    // What is turned by a hair is not turned over.
    for (double angle : {0.0, 1e-4, TwoPi - 1e-4, HalfPi}) EXPECT_EQ(DimMakeReadable(angle), angle);
    EXPECT_NEAR(DimMakeReadable(3), 3 + Pi, 1e-12);
}

/// One of each kind.
static std::vector<void*> AddAll(void* block, const char16_t* text) {
    // InFilesAndOtherDrawings relies on this order: it walks the loaded block from its first
    // entity and compares each one with the size noted at the same index.
    return {qmBlockAddDimRot(block, 0, 0, 10, 5, 5, 8, 0.5, text),
            qmBlockAddDimAli(block, 0, 0, 10, 5, 5, 8, text),
            qmBlockAddDimOrd(block, 10, 20, 12, 50, 1, text),
            qmBlockAddDimRad(block, 0, 0, 10, 0, 15, 0, text),
            qmBlockAddDimDia(block, 0, 0, 10, 0, 15, 0, text),
            qmBlockAddDimAng(block, 0, 0, 10, 0, 0, 10, 5, 5, 0.5, text),
            qmBlockAddDimAng2(block, 0, 0, 10, 0, 0, 0, 0, 10, 5, 5, 0.5, text),
            qmBlockAddLeader(block, text, 10, 5, 1, 0, 0, 0, 0)};
}

TEST_F(Dimensions, StayRightAfterEveryEdit) {
    for (void* dim : AddAll(model, nullptr)) {
        SCOPED_TRACE(qmPropGetInt(dim, 3025));
        qmEntMove(dim, 3, 3);
        const double size = Get(dim, 4003);
        // The value is saved before the edits and put back at the end. Update has to follow
        // PutValue, so that the measurement and the extents are worked out again from the restored
        // points.
        const auto kept = Entity(dim).TakeValue();
        const CGeRect place = Show(dim);
        qmEntMove(dim, 100, 0);
        const bool is_coordinate = qmPropGetInt(dim, 3025) == EntDimOrd;
        EXPECT_NEAR(Get(dim, 4003), size + (is_coordinate ? 100 : 0), 1e-9);
        if (!is_coordinate) {
            ExpectNear(Show(dim), {place.xmin + 100, place.ymin, place.xmax + 100, place.ymax}, 1e-6);
        }
        qmEntMove(dim, -100, 0);
        qmEntRotate(dim, 0, 0, Pi);
        // Half a turn about the origin takes the ordinate from 13 to -13, so only the amount is
        // compared; distances and angles don't change at all.
        EXPECT_NEAR(std::fabs(Get(dim, 4003)), size, 1e-9);
        qmEntMirror(dim, 0, 0, 1, 1);
        qmEntScale(dim, 0, 0, 2);
        Entity(dim).PutValue(*kept);
        Entity(dim).Update();
        EXPECT_NEAR(Get(dim, 4003), size, 1e-12);
        ExpectNear(Show(dim), place, 1e-9);
    }
}

/// What the points of a dimension say, without its help.
static double MeasurePoints(const QmDbDim& dim) {
    // A rotated dimension projects the way between its points onto its direction: (10, 5) at 0.5
    // radians gives 10 · 0.878 + 5 · 0.479 = 11.17. Angles come from the cross and dot products
    // and lie between 0 and Pi, so this can't check an arc on the far side. Leaders must not be
    // passed in, as they would be taken for angles.
    const QmDimValue& v = dim.GetValue();
    const CGePoint way = v.def2 - v.def1, along = GeDirFromAngle(v.angle);
    const auto get_angle = [](const CGePoint& a, const CGePoint& b) {
        return std::atan2(std::fabs(a.x * b.y - a.y * b.x), a.x * b.x + a.y * b.y);
    };
    switch (dim.kind) {
        case EntDimRot:
            return std::fabs(way.x * along.x + way.y * along.y);
        case EntDimAli:
            return GeDistance(v.def1, v.def2);
        case EntDimOrd:
            return dim.Is(DimAlongX) ? v.def1.x : v.def1.y;
        case EntDimRad:
            return GeDistance(v.center, v.def1);
        case EntDimDia:
            return GeDistance(v.center, v.def1) * 2;
        default:
            return dim.Is(DimTwoLines) ? get_angle(v.def1 - v.def3, v.def2 - v.def4)
                                       : get_angle(v.def1 - v.center, v.def2 - v.center);
    }
}

TEST_F(Dimensions, TellWhatIsThereWhateverBecomesOfThem) {
    void* const inner = qmDrwAddBlock(drawing, u"inner", 1, 2);
    // The inner block is emptied first, so it holds just the one clone. After the reference to it
    // is exploded, the newest entity of the model is the dimension that came out.
    const auto explode = [&](void* dim, double sx, double sy) {
        qmBlockClear(inner, nullptr);
        qmBlockAddClone(inner, dim);
        void* const reference = qmBlockAddBlockRef(model, inner, 30, 40, 1, 0.7);
        qmPropPutFloat(reference, 3536, sx);
        qmPropPutFloat(reference, 3537, sy);
        EXPECT_EQ(qmEntExplode(reference, 0), 1);
        return qmBlockGetLastEnt(model);
    };
    // Only points inside the window move. A window around everything makes this a plain move, and
    // the small box of is_at picks out a single end.
    const auto stretch = [&](void* dim, const CGeRect& window, const CGePoint& by) {
        Block().selection.stretch_windows = {window};
        Entity(dim).Stretch(by);
        return dim;
    };
    const auto is_at = [](const CGePoint& p) { return CGeRect(p.x - 0.1, p.y - 0.1, p.x + 0.1, p.y + 0.1); };
    const CGePoint base(3, 4), axis(5, 11), by(3, -2);
    // Each case pairs an edit of the whole dimension with the same change for a lone point, which
    // says where the text has to end up. The factor is what lengths are multiplied by.
    const struct {
        const char* name;
        double factor;
        std::function<void*(void*)> edit;
        std::function<void(CGePoint&)> follow;
    } cases[] = {
        {"mirrored", 1, [&](void* dim) { return Entity(dim).Mirror(base, axis), dim; },
         [&](CGePoint& p) { p.Mirror(base, axis); }},
        {"scaled", 3, [&](void* dim) { return Entity(dim).Scale(base, 3, 3), dim; },
         [&](CGePoint& p) { p.Scale(base, 3, 3); }},
        {"moved by stretching", 1,
         [&](void* dim) {
             return stretch(dim, {-1e3, -1e3, 1e3, 1e3}, by);
         },
         [&](CGePoint& p) { p = p + by; }},
        {"exploded", 2, [&](void* dim) { return explode(dim, 2, 2); },
         [&](CGePoint& p) {
             // The block's base point is (1, 2) and it is inserted at (30, 40), so points are
             // scaled and turned about the base and then moved by the difference, (29, 38).
             p.Scale({1, 2}, 2, 2), p.Rotate({1, 2}, 0.7), p.Move(29, 38);
         }},
        {"exploded out of a mirror", 2, [&](void* dim) { return explode(dim, -2, 2); },
         [&](CGePoint& p) {
             p.Scale({1, 2}, -2, 2), p.Rotate({1, 2}, 0.7), p.Move(29, 38);
         }},
    };
    // Stretched: lines are longer, circles are not.
    const double slant = std::atan2(5, 10);
    EXPECT_NEAR(Get(explode(qmBlockAddDimRot(model, 0, 0, 10, 5, 5, 8, slant, nullptr), 3, 1), 4003), GeLength(30, 5),
                1e-9);
    EXPECT_NEAR(Get(explode(qmBlockAddDimRot(model, 0, 0, 10, 5, 5, 8, slant, nullptr), 1, -3), 4003), GeLength(10, 15),
                1e-9);
    // A circle can't have two radii: with the scales 3 and 2, the radius of 10 becomes 20. The
    // point (6, 8) also has a radius of 10, and its diameter of 20 becomes 40.
    EXPECT_NEAR(Get(explode(qmBlockAddDimRad(model, 0, 0, 10, 0, 15, 0, nullptr), 3, 2), 4003), 20, 1e-9);
    EXPECT_NEAR(Get(explode(qmBlockAddDimDia(model, 0, 0, 6, 8, 15, 20, nullptr), -3, 2), 4003), 40, 1e-9);
    for (int turn = 0; turn < 24; ++turn) {
        const std::vector<void*> sheet = {
            qmBlockAddDimRot(model, 0, 0, 10, 5, 5, 8, 0.5, nullptr),
            qmBlockAddDimAli2(model, 0, 0, 10, 5, 5, nullptr),
            qmBlockAddDimOrd(model, 10, 20, 12, 50, 1, nullptr),
            qmBlockAddDimOrd(model, 10, 20, 40, 20, 0, nullptr),
            qmBlockAddDimRad(model, 0, 0, 10, 0, 15, 0, nullptr),
            qmBlockAddDimDia(model, 0, 0, 10, 0, 15, 0, nullptr),
            qmBlockAddDimAng(model, 0, 0, 10, 0, 4, 10, 5, 5, 0.1, nullptr),
            qmBlockAddDimAng2(model, 10, 0, 1, 0, 4, 10, 0.4, 1, 5, 5, 0.1, nullptr),
        };
        for (size_t i = 0; i < sheet.size(); ++i) {
            // The 24 turns of 15 degrees go once around. The sheet is built anew for each turn
            // because this rotates the originals, while the edits below work on clones.
            Entity(sheet[i]).Rotate({2, 1}, turn * Pi / 12);
            const double size = MeasurePoints(Dim(sheet[i]));
            EXPECT_NEAR(Get(sheet[i], 4003), size, 1e-9);
            for (const auto& c : cases) {
                SCOPED_TRACE(testing::Message() << i << " turned by " << 15 * turn << ", " << c.name);
                void* const dim = c.edit(qmBlockAddClone(model, sheet[i]));
                EXPECT_NEAR(Get(dim, 4003), MeasurePoints(Dim(dim)), 1e-9);
                // Scaling leaves an angle as it is. Ordinates are left out, because their value
                // depends on where they stand and not on a length.
                const bool is_angle = Dim(dim).kind == EntDimAng;
                if (Dim(dim).kind != EntDimOrd) {
                    EXPECT_NEAR(Get(dim, 4003), size * (is_angle ? 1 : c.factor), 1e-9);
                }
                CGePoint text = Dim(sheet[i]).GetValue().text_point;
                c.follow(text);
                ExpectNear(Dim(dim).GetValue().text_point, text, 1e-6);
            }
            // One end alone is somewhere else.
            for (const auto end : {&QmDimValue::def1, &QmDimValue::def2})
                for (const CGePoint& way : {CGePoint(-5, 3), {4, -6}, {0, 2}, {-3, 7}}) {
                    void* const dim = qmBlockAddClone(model, sheet[i]);
                    // With one end dragged away the old size says nothing any more, so the
                    // measurement is compared only with what the points now give.
                    stretch(dim, is_at(Dim(dim).GetValue().*end), way);
                    EXPECT_NEAR(Get(dim, 4003), MeasurePoints(Dim(dim)), 1e-9) << i << " turned by " << 15 * turn;
                }
        }
    }
}

TEST_F(Dimensions, InFilesAndOtherDrawings) {
    const std::u16string text(300, u'x');
    const std::vector<void*> all = AddAll(model, text.c_str());
    std::vector<double> sizes;
    for (void* dim : all) sizes.push_back(Get(dim, 4003));

    void* const other = qmCreateDrawing();
    void* const target = qmDrwGetFirstObject(other, 5);
    qmPropPutFloat(style, 1212, 7);
    for (void* dim : all) {
        // The clone must not keep a link into the source drawing: its style is the target
        // drawing's own one, although the source's style has just been changed.
        void* const copy = qmBlockAddClone(target, dim);
        ASSERT_TRUE(copy);
        EXPECT_EQ(qmPropGetHandle(copy, 4001), qmPropGetHandle(other, 536)) << "of the same name";
    }
    qmDeleteDrawing(other);

    for (const char16_t* name : {u"/a.qmd", u"/a.qmt"}) {
        const std::u16string file = engine.folder.u16string() + name;
        ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
        ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
        // The handles from before the load are not used again; block and entities are fetched
        // anew, and only the sizes noted as plain numbers carry over.
        void* dim = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
        for (size_t i = 0; i < sizes.size(); ++i, dim = qmBlockGetNextEnt(qmDrwGetFirstObject(drawing, 5), dim)) {
            ASSERT_TRUE(dim);
            EXPECT_NEAR(Get(dim, 4003), sizes[i], 1e-7);
            EXPECT_EQ(qmPropGetStr(dim, 4004), text);
        }
    }
}

/* Leaders. */

TEST_F(Dimensions, LeadersAreAsWideAsTheirLetters) {
    qmAddFontBin(MakeSmallFont("T9", {{u' ', 0, 10000}, {u'A', 10000, 10000, 10000, 10000}}).data(), u"T9");
    void* const letters = qmPropGetHandle(drawing, 535);
    qmPropPutStr(letters, 1175, u"T9");
    qmPropPutHandle(style, 1236, letters);
    void* const leader = qmBlockAddLeader(model, u"AAAA", 10, 5, 1, 0, 0, 0, 0);
    // In this font an A is as wide as the text is high, so four letters of 2.5 make 10. The leader
    // ends 0.625 before the text, at 10 - 5 - 0.625 = 4.375, and the landing of 1 begins at 3.375.
    qmEntUpdate(leader);
    EXPECT_EQ(Get(leader, 4516), 10);
    EXPECT_EQ(Get(leader, 4517), 2.5);
    EXPECT_EQ(Get(leader, 4511), 4.375);
    EXPECT_EQ(Get(leader, 4509), 3.375);
    qmPropPutFloat(style, 1235, 5);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(Get(leader, 4516), 20) << "the style has changed";
    // The raw line break is dropped, while \P splits the text into AA and AAA. The longer line
    // decides the width: three letters of 5 are 15.
    qmPropPutStr(leader, 4503, u"A\nA\\PAAA");
    EXPECT_EQ(qmPropGetStr(leader, 4503), std::u16string(u"AA\\PAAA")) << "only codes end a line";
    EXPECT_EQ(Get(leader, 4516), 15);
    qmPropPutStr(letters, 1175, u"simplex");
}

TEST_F(Dimensions, LeadersEndBesideTheirText) {
    void* const leader = qmBlockAddLeader(model, u"AAAA", 10, 5, 1, 0, 0, 0, 0);
    // Half the size of the text plus the gap of 0.625 is how far from the text's centre the leader
    // ends.
    const CGePoint half(Get(leader, 4516) / 2 + 0.625, Get(leader, 4517) / 2 + 0.625);
    EXPECT_EQ(Get(leader, 4517), 2.5);
    struct Case {
        const char* name;
        CGePoint origin;
        int32_t vertical, corner;
        CGePoint start, end;
    };
    const Case cases[] = {
        {"from the left", {0, 0}, 0, 0, {9 - half.x, 5}, {10 - half.x, 5}},
        {"from the right", {30, 0}, 0, 0, {11 + half.x, 5}, {10 + half.x, 5}},
        {"to the lower corner", {0, 0}, 0, 1, {9 - half.x, 5 - half.y}, {10 - half.x, 5 - half.y}},
        {"from above", {0, 40}, 1, 0, {10, 6 + half.y}, {10, 5 + half.y}},
    };
    // One leader serves all cases, so each sets its origin and both switches again. The end lies
    // on the side of the text that faces the origin, and the start one landing further out.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        qmPropPutFloat(leader, 4507, c.origin.x);
        qmPropPutFloat(leader, 4508, c.origin.y);
        qmPropPutBool(leader, 4514, c.vertical);
        qmPropPutBool(leader, 4515, c.corner);
        ExpectNear(GetPoint(leader, 4509), c.start);
        ExpectNear(GetPoint(leader, 4511), c.end);
    }
    EXPECT_EQ(qmPropPutFloat(leader, 4513, -1), 0);
    // A value out of range is accepted by the call but read back as 0.
    EXPECT_EQ(qmPropPutInt(leader, 4504, 7), 1);
    EXPECT_EQ(qmPropGetInt(leader, 4504), 0);
    EXPECT_EQ(qmEntPutGrip(leader, 1, 10, 5), 1);
    EXPECT_EQ(Get(leader, 4513), 0) << "a landing can't go back";
    qmPropPutFloat(leader, 4513, 3);
    // The text at (10, 5) and the origin at (0, 40), left by the last case, are doubled and then
    // mirrored at the y axis, which gives (-20, 10) and (0, 80). The landing grows along, from 3
    // to 6.
    qmEntScale(leader, 0, 0, 2);
    EXPECT_EQ(Get(leader, 4513), 6);
    qmEntMirror(leader, 0, 0, 0, 1);
    ExpectNear(GetPoint(leader, 4505), {-20, 10});
    ExpectNear(GetPoint(leader, 4507), {0, 80});
}
