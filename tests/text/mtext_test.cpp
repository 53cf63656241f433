// mtext_test.cpp: texts of several lines, and those along an arc.
#include "text/mtext.h"
#include "database/text_style.h"
#include "fonts/registry.h"
#include "tests/entities/scene.h"
#include "tests/text/small_font.h"
#include "text/arc_text.h"

#include <numbers>

using std::numbers::pi;

namespace {

/// Its letters are as wide as they are high.
struct Letters : Scene {
    // The font has to be registered before the text style can name it. At a height of 1 each
    // letter, like the blank, is 1 wide, so widths in these tests are counts of letters.
    Letters() {
        std::vector<SmallLetter> letters{{u' ', 0, 10000}};
        for (const char16_t c : std::u16string_view(u"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"))
            letters.push_back({c, 10000, 10000, 10000, 10000});
        qmAddFontBin(MakeSmallFont("T2", letters).data(), u"T2");
        qmPropPutStr(qmPropGetHandle(drawing, 535), 1175, u"T2");
    }
    // Runs before the destructor of Scene, while the drawing and its style are still there.
    ~Letters() override { qmPropPutStr(qmPropGetHandle(drawing, 535), 1175, u"simplex"); }

    // Every text stands at (0, 0); a wrap of 0 means that it has no width at which its lines
    // break. The update makes the layout and the measured size ready for reading.
    void* Add(const char16_t* text, double wrap = 0, int32_t align = 0, double height = 1, double angle = 0) const {
        void* const made = qmBlockAddMText(model, text, 0, 0, wrap, align, angle, height, 1);
        qmEntUpdate(made);
        return made;
    }
    static QmDbMText& Text(void* handle) { return static_cast<QmDbMText&>(Entity(handle)); }

    /// The letters of each line, parted by "|".
    static std::u16string GetLines(void* text) {
        std::u16string lines;
        uint32_t line = 0;
        for (const QmMTextCell& cell : Text(text).GetLayout().cells) {
            // One bar for each line that is passed, so lines without letters show as two bars side
            // by side. Codes below the blank are shown as a hyphen.
            for (; line < cell.line; ++line) lines += u'|';
            lines += cell.code < u' ' ? u'-' : cell.code;
        }
        return lines;
    }
};

}  // namespace

TEST_F(Letters, LinesBreakBetweenWords) {
    // Lines are 1 / 0.6 apart. Blanks at a break vanish. A word too long for a line starts on a
    // new one and breaks after the letter that passes the limit, here the 11th. Empty lines add
    // nothing to the height, and breaks at the end leave no line. The blank that must not break is
    // 0.9 wide, hence 4.9.
    const struct {
        const char16_t* text;
        double wrap;
        const char16_t* lines;
        double width, height;
    } cases[] = {
        {u"AAAA BBBB CCCC", 10, u"AAAA BBBB|CCCC", 9, 1 + 1 / 0.6},
        {u"AAAAAAAA BB CCCCCCCC", 10, u"AAAAAAAA|BB|CCCCCCCC", 8, 1 + 2 / 0.6},
        {u"AAAAAAAAAAAAAA", 10, u"|AAAAAAAAAAA|AAA", 11, 1 + 1 / 0.6},
        {u"AAAA   BBBB", 6, u"AAAA|BBBB", 4, 1 + 1 / 0.6},
        {u"AA\\~BB CC", 6, u"AA-BB|CC", 4.9, 1 + 1 / 0.6},
        {u"A\\PB\\P\\PC\\P\\P", 0, u"A|B||C", 1, 1 + 2 / 0.6},
        {u"A\\pi1;B", 0, u"AB", 2, 1},
        {u"\\P\\P", 10, u"", 0, 0},
        {u"", 10, u"", 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << std::string(c.text, c.text + std::char_traits<char16_t>::length(c.text)));
        void* const text = Add(c.text, c.wrap);
        EXPECT_EQ(GetLines(text), c.lines);
        EXPECT_NEAR(Get(text, 3462), c.width, 1e-5);
        EXPECT_NEAR(Get(text, 3463), c.height, 1e-5);
    }
}

TEST_F(Letters, CodesChangeWhatFollows) {
    // Factors multiply, 0.5 * 0.5 = 0.25, and a brace ends what was set inside it; the color is
    // then 0, even if another was set before the group. Heights of 0 or no number and colors such
    // as 300 are ignored. What cannot be read as a code is shown in part or as it stands, so text
    // does not vanish without a trace.
    const struct {
        const char16_t* text;
        const char16_t* shown;
        /// Of the last letter.
        double height;
        int color;
        bool underline;
    } cases[] = {
        {u"{\\H2x;A}B", u"AB", 1, 0, false},
        {u"\\H0.5x;\\H0.5x;A", u"A", 0.25, 0, false},
        {u"\\h3;A", u"A", 3, 0, false},
        {u"\\H0;A", u"A", 1, 0, false},
        {u"\\Hnan;A", u"A", 1, 0, false},
        {u"\\C1;A", u"A", 1, 1, false},
        {u"\\C300;A", u"A", 1, 0, false},
        {u"\\C1;{\\C2;\\LB}A", u"BA", 1, 0, false},
        {u"{\\LA}\\LB", u"AB", 1, 0, true},
        {u"%%d%%176%%256", u"\u00B0\u00B0%%256", 1, 0, false},
        {u"%%oA", u"%%oA", 1, 0, false},
        {u"\\\\{", u"\\{", 1, 0, false},
        {u"\\{A\\}", u"{A}", 1, 0, false},
        {u"\\U+00B0\\U+zzzz\\U+00", u"\u00B0+zzzzU+00", 1, 0, false},
        {u"\\K\\Tabc;B\\", u"KB", 1, 0, false},
        {u"\\H2{A", u"A", 1, 0, false},
        {u"\\Fnone of these|b1;A", u"A", 1, 0, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << std::string(c.text, c.text + std::char_traits<char16_t>::length(c.text)));
        void* const text = Add(c.text);
        EXPECT_EQ(GetLines(text), c.shown);
        // Each case shows at least one letter, so there is a last cell.
        const QmMTextCell& last = Text(text).GetLayout().cells.back();
        EXPECT_NEAR(last.height, c.height, 1e-6);
        EXPECT_EQ(last.color, c.color);
        EXPECT_EQ(last.underline, c.underline);
    }
}

TEST_F(Letters, FractionsAreStacked) {
    // The lower letter is 1 high and the upper one stands at 1.333; the bar lies in the middle of
    // the gap, (1 + 1.333) / 2 = 1.1665, and is as wide as the wider part. It is the last cell.
    // With \A1 the fraction is centred on half the height of the text, 0.5, and with \A2 its upper
    // part stands on the base line.
    const struct {
        const char16_t* text;
        std::vector<double> raised;
        double bar;
    } cases[] = {
        // One above the other, with a third of a letter between them.
        {u"\\S1/2;", {1.333, 0, 1.1665}, 1},
        {u"\\S1^2;", {1.333, 0}, 0},
        {u"\\S12;", {0.333, 0.333}, 0},
        {u"\\S1#22", {1.333, 0, 0, 1.1665}, 2},
        {u"\\H2x;\\A1;\\S1/2;", {0.833, -1.833, 0.5}, 2},
        {u"\\A2;\\S1/2;", {0, -1.333, -0.1665}, 1},
    };
    for (const auto& c : cases) {
        const auto& cells = Text(Add(c.text)).GetLayout().cells;
        ASSERT_EQ(cells.size(), c.raised.size());
        for (size_t i = 0; i < cells.size(); ++i) EXPECT_NEAR(cells[i].raised, c.raised[i], 1e-5) << i;
        // Without a bar the last cell is a letter, and 0 is compared instead of its width.
        EXPECT_NEAR(cells.back().code == QmMTextCell::Bar ? cells.back().width : 0, c.bar, 1e-5);
    }
    void* const text = Add(u"\\SA/B;", 0, 0, 3);
    ASSERT_EQ(qmEntExplode(text, 0), 1);
    // Exploding keeps the text and adds the upper part, then the lower one. Nothing follows for
    // the bar.
    void* const lower = qmBlockGetLastEnt(model);
    void* const upper = qmBlockGetPrevEnt(model, lower);
    EXPECT_EQ(qmBlockGetPrevEnt(model, upper), text);
    // The upper letter is raised by 1.333 times the height: 3 * 1.333 = 3.999.
    ExpectNear(Show(upper), {0, 3.999, 3, 6.999}, 1e-5);
    ExpectNear(Show(lower), {0, 0, 3, 3}, 1e-5);
}

TEST_F(Letters, LinesMakeWayForFractions) {
    // A fraction reaches 2.333 above its base line, more than the usual 1.667 between lines, so
    // the lines move apart. Half as large it reaches 1.1665 and fits. With \A2 it hangs below its
    // line and pushes the next one down.
    const struct {
        const char16_t* text;
        double apart;
    } cases[] = {
        {u"A\\PA\\S1/2;", 2 + 0.333 + 1 / 3.0},  // with a third of a letter between the 1 and the line above
        {u"A\\S1/2;\\PA", 1 / 0.6},
        {u"A\\PA{\\H0.5x;\\S1/2;}", 1 / 0.6},
        {u"\\A2;A\\S1/2;\\PA", 2 + 0.333 + 1 / 3.0},
    };
    for (const auto& c : cases) {
        const auto& cells = Text(Add(c.text)).GetLayout().cells;
        // The y of a cell is the base line of its line, without what the cell is raised by; the
        // last cell may be the bar.
        EXPECT_NEAR(cells.front().y - cells.back().y, c.apart, 1e-5);
    }
}

TEST_F(Letters, ATextStandsAtItsPosition) {
    const double high = 1 + 1 / 0.6;
    for (int32_t align = 0; align <= 8; ++align) {
        SCOPED_TRACE(align);
        // The remainder is the column, from left to right, and the quotient the row, from bottom
        // to top. The division must stay one of integers: 5 is the right end at half the height,
        // so left is -4 and bottom -high / 2. The width is that of the letters, 4, and not the
        // wrap of 10.
        const double left = -4.0 * (align % 3) / 2, bottom = -high * (align / 3) / 2;
        void* const text = Add(u"AAAA\\PBBBB", 10, align);
        ExpectNear(Show(text), {left, bottom, left + 4, bottom + high}, 1e-5);
        // Mirrored back, it stands on the other side.
        Entity(text).Mirror({0, 0}, {0, 1});
        // Mirrored at the y axis, the text is not turned; its alignment changes sides instead.
        EXPECT_NEAR(Get(text, 3460), 0, 1e-12);
        Entity(text).Update();
        ExpectNear(Show(text), {-left - 4, bottom, -left, bottom + high}, 1e-5);
        // Where it may be widened.
        QmGrip grip;
        ASSERT_TRUE(Entity(text).GetGrip(4, grip));
        // The number is the alignment before the mirroring. The grip is put where it already is,
        // so the wrap width stays 10 either way.
        EXPECT_EQ(Entity(text).PutGrip(4, grip.point, 0, true), align % 3 != 2);
        EXPECT_NEAR(Get(text, 3464), 10, 1e-9);
    }
    void* const turned = Add(u"AB", 0, 0, 1, pi / 2);
    ExpectNear(Show(turned), {-1, 0, 0, 2}, 1e-5);
    QmGrip grip;
    EXPECT_FALSE(Entity(turned).GetGrip(2, grip)) << "it has no width of its own";
}

TEST_F(Letters, RefuseWhatTheyCannotBe) {
    QmDbMText& text = Text(Add(u"A"));
    EXPECT_TRUE(text.SetLineSpacing(4));
    EXPECT_FALSE(text.SetLineSpacing(4.01));
    EXPECT_FALSE(text.SetLineSpacing(NAN));
    EXPECT_EQ(text.GetValue().line_spacing, 4);
    EXPECT_FALSE(text.SetOblique(1.23));
    EXPECT_FALSE(text.SetCharSpacing(3.1));
    EXPECT_FALSE(text.SetAlign(9));
    // A height of 0 is accepted and leaves the height to the style.
    EXPECT_TRUE(text.SetHeight(0));
    EXPECT_TRUE(text.SetLineSpacingDist(text.style->height)) << "the height is the style's";
    // A factor of 1 stands for a distance of height / 0.6, so a distance of one height is 0.6.
    EXPECT_NEAR(text.GetValue().line_spacing, 0.6, 1e-12);
}

TEST_F(Letters, ATextIsLaidOutAgainOnlyWhenItHasTo) {
    QmDbMText& text = Text(Add(u"AB", 5));
    // Cleared by hand, so that the flag shows what each of the following calls does.
    text.flags &= ~EntNeedsUpdate;
    text.Move({1, 1});
    text.Rotate({0, 0}, 1);
    EXPECT_FALSE(text.Has(EntNeedsUpdate));
    // Scaling by 2 and 3 changes the wrap width by the first factor and the height by the second,
    // so line breaks may fall elsewhere.
    text.Scale({0, 0}, 2, 3);
    EXPECT_TRUE(text.Has(EntNeedsUpdate));
    EXPECT_EQ(text.GetValue().wrap_width, 10);
    EXPECT_EQ(text.GetValue().height, 3);
}

TEST_F(Letters, RunAlongAnArc) {
    // Two letters of width 1 on a radius of 10 take 2 / 10 = 0.2 of the angle. Clockwise the angle
    // falls from start to end, otherwise it rises.
    const struct {
        const char* name;
        int32_t clockwise, align;
        double start, end;
    } cases[] = {
        {"over the circle", 1, 0, pi / 2, pi / 2 - 0.2},
        {"with its middle there", 1, 1, pi / 2 + 0.1, pi / 2 - 0.1},
        {"ending there", 1, 2, pi / 2 + 0.2, pi / 2},
        {"under it", 0, 0, pi / 2, pi / 2 + 0.2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        void* const text = qmBlockAddArcText(model, u"AA", 0, 0, 10, pi / 2, c.clockwise, 1, 1, c.align);
        EXPECT_NEAR(Get(text, 3489), c.start, 1e-9);
        EXPECT_NEAR(Get(text, 3490), c.end, 1e-9);
        // Base lines stand on the circle, or one height outside, where the tops turn back to it.
        const CGeRect box = Show(text);
        EXPECT_NEAR(box.ymax, 11, 0.06);
        // The ends of the text lie lower on the circle, 10 * cos(0.2) = 9.8, hence the wide
        // tolerance.
        EXPECT_NEAR(box.ymin, 10, 0.3);
        EXPECT_EQ(qmEntExplode(text, 0), 1);
        EXPECT_EQ(qmPropGetInt(qmBlockGetLastEnt(model), 3025), 102);
    }
    void* const text = qmBlockAddArcText(model, u"AA", 0, 0, 10, 0, 1, 1, 1, 0);
    auto& arc = static_cast<QmDbArcText&>(Entity(text));
    // The limit itself is refused; a radius has to be greater.
    EXPECT_FALSE(arc.SetRadius(1e-6));
    EXPECT_TRUE(arc.SetRadius(1.1e-6));
    arc.SetRadius(10);
    EXPECT_FALSE(arc.SetAlign(3));
    EXPECT_FALSE(arc.SetHeight(NAN));
    // The factor 0 is ignored, and of -2 just the size counts: 10 becomes 20.
    for (const double factor : {0.0, -2.0}) arc.Scale({0, 0}, factor, factor);
    EXPECT_EQ(arc.GetValue().radius, 20);
    IsModified() = false;
    arc.PutGrip(0, {1, 1}, 0, true);
    EXPECT_TRUE(IsModified());
}

/// Files once cut such texts, or could not be read again.
TEST_F(Letters, LongTextsComeBackFromFiles) {
    const std::u16string text(3000, u'A'), shorter(600, u'B'), chinese(4095, u'\u4E00');
    qmBlockAddText(model, chinese.c_str(), 0, 0);
    qmBlockAddMText(model, text.c_str(), 0, 0, 50, 0, 0, 1, 1);
    qmBlockAddArcText(model, shorter.c_str(), 0, 0, 10, 0, 1, 1, 1, 0);
    qmBlockAddAttDef(model, 0, u"part no", u"", text.c_str(), 0, 0, 0, 1, 1, 0, 0);
    // Loading replaces the drawing's contents, so the second format saves what was read from the
    // first.
    for (const char* name : {"a.qmd", "a.qmt"}) {
        const std::u16string file = (engine.folder / name).u16string();
        ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
        ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
        // The handles from before the loading are of no more use. The entities come in the order
        // in which they were added, which is also that of the list below.
        void* entity = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
        const std::pair<int32_t, const std::u16string&> all[] = {
            {3402, chinese}, {3452, text}, {3482, shorter}, {3505, text}};
        for (const auto& [id, expected] : all) {
            EXPECT_EQ(qmPropGetStr(entity, id), expected) << id;
            entity = qmBlockGetNextEnt(qmDrwGetFirstObject(drawing, 5), entity);
        }
    }
}

TEST_F(Letters, AStyleInUseStaysAndACopyFindsItsOwn) {
    void* const style = qmDrwAddTextStyle(drawing, u"Mine", u"complex");
    void* const text = Add(u"A");
    void* const arc = qmBlockAddArcText(model, u"AA", 0, 0, 10, 0, 1, 1, 1, 0);
    void* const block = qmDrwAddBlock(drawing, u"B", 0, 0);
    void* const attribute = qmBlockAddAttDef(block, 0, u"A", u"", u"x", 0, 0, 0, 1, 1, 0, 0);
    for (const auto& [entity, id] : {std::pair(text, 3451), {arc, 3481}, {attribute, 3502}}) {
        EXPECT_EQ(qmPropPutHandle(entity, id, style), 1);
        EXPECT_EQ(qmDrwDeleteObject(drawing, style), 0) << id;
        // Sets the entity back to another style by name. Otherwise the next round would be refused
        // because of this one, and prove nothing about its own entity.
        qmPropPutStr(entity, id, u"Standard");
    }
    qmPropPutHandle(attribute, 3502, style);
    void* const other = qmCreateDrawing();
    void* const copy = qmBlockAddClone(qmDrwGetFirstObject(other, 5), attribute);
    // The copy must refer to the style of that name in its own drawing, not to the one of the
    // drawing it came from.
    EXPECT_EQ(qmPropGetHandle(copy, 3502), qmDrwGetObjectByName(other, 3, u"Mine"));
    qmDeleteDrawing(other);
}

TEST_F(Letters, AttributesArePlacedAsTexts) {
    void* const attribute = qmBlockAddAttDef(model, 0, u"part no", u"", u"", 0, 0, 11, 0, 1, 0, 0);
    // Names of attributes are put in capitals, with an underscore for a blank.
    EXPECT_EQ(std::u16string(qmPropGetStr(attribute, 3503)), u"PART_NO");
    qmPropPutFloat(attribute, 3516, 10);
    qmPropPutFloat(attribute, 3517, 0);
    qmEntMove(attribute, 5, 5);
    qmEntUpdate(attribute);
    EXPECT_EQ(Get(attribute, 3512), 0);
    // Moving takes both points along, so the direction between them and the angle stay the same.
    ExpectNear(GetPoint(attribute, 3516), {15, 5});
    ExpectNear(GetPoint(attribute, 3514), {5, 5});
    // A copy beside it needs a name of its own.
    void* const first = qmBlockAddClone(model, attribute);
    EXPECT_EQ(std::u16string(qmPropGetStr(first, 3503)), u"TAG1");
    EXPECT_EQ(std::u16string(qmPropGetStr(qmBlockAddClone(model, attribute), 3503)), u"TAG2");
    void* const block = qmDrwAddBlock(drawing, u"B", 0, 0);
    // No attribute in the other block has this name, so the copy keeps it.
    EXPECT_EQ(std::u16string(qmPropGetStr(qmBlockAddClone(block, attribute), 3503)), u"PART_NO");
}
