/*
 * Checks texts in stroke fonts and in system fonts: measured width, start point, fitting, drawing,
 * control codes, refused values, property rows, mirroring and the round trip through a stream.
 * Most tests go through the fixture: Add makes a text in the model and updates it, Text turns the
 * handle into the object, and Show, Get or GetValue reads the result. The drawing's style,
 * property 535, is shared state: UseFont changes it, and with it texts that already exist. Where a
 * test changes flips or the second point by hand, it calls Update before it reads the layout.
 */
#include "display/text.h"
#include "database/text_style.h"
#include "fonts/registry.h"
#include "foundation/stream.h"
#include "tests/entities/scene.h"
#include "text/text.h"
#include "text/text_win.h"

#include <numbers>

using std::numbers::pi;

/// A font with one letter: an "A" that is 0.8 wide and 1 high, one stroke from its lower left to the upper middle.
static std::string MakeOneLetter() {
    // The lengths are given because both pieces hold zero bytes, and a view made from the bare
    // literal would end at the first of them.
    constexpr std::string_view head("\x01\x00\x10\x27\x00\x00\x00\x00\x6A\x00\x00\x00\x01", 13);
    constexpr std::string_view letter(
        "\x41\x00\x00\x00\x00\x00\x40\x1F\x10\x27\x10\x27\x01\x00\x02\x00\x00\x00\x00\x88\x13\x10\x27", 23);
    std::string font = "YKFONT02T1";
    // Zeros fill the gap after the name, so that head begins at byte 56; the next resize pads up
    // to byte 100, where letter begins.
    font.resize(56);
    font += head;
    font.resize(100);
    return font += letter;
}

struct TextEntity : Scene {
    // The update comes before the handle is returned, so width and box can be read at once.
    void* Add(const char16_t* text, double x = 0, double y = 0, int32_t align = 0, double height = 1,
              double angle = 0) const {
        void* made = qmBlockAddText2(model, text, x, y, align, height, 1, angle, 0);
        qmEntUpdate(made);
        return made;
    }
    // Changes the style and not a text, so whatever uses that style follows.
    void UseFont(const char16_t* name) const {
        void* style = qmPropGetHandle(drawing, 535);
        qmPropPutStr(style, 1175, name);
    }
    void UseOneLetter() const {
        qmAddFontBin(MakeOneLetter().data(), u"T1");
        UseFont(u"T1");
    }
    // The cast is unchecked: the handle must be that of a text.
    static QmDbText& Text(void* handle) { return static_cast<QmDbText&>(Entity(handle)); }
};

// The last letter counts with its width, those before it with their advance: "A" gives 0.761, and
// "AA" adds an advance of 1.048 to make 1.809.
TEST_F(TextEntity, IsAsWideAsItsLetters) {
    void* font = qmPropGetHandle(qmPropGetHandle(drawing, 535), 1176);
    ASSERT_TRUE(font);
    EXPECT_EQ(static_cast<QmFont*>(font)->name, u"simplex");
    EXPECT_EQ(qmPropGetFloat(font, 283), 10000);
    EXPECT_NEAR(Get(Add(u"A"), 3416), 0.761, 1e-9);
    EXPECT_NEAR(Get(Add(u"AA"), 3416), 1.809, 1e-9);
    EXPECT_NEAR(Get(Add(u"\u4E00"), 3416), 0.8, 1e-9) << "the box for what is missing";
}

TEST_F(TextEntity, HasTheFontOfItsStyleAtOnce) {
    void* text = Add(u"AA");
    // The text keeps its style while the font under it changes; the update has to measure anew.
    UseFont(u"complex");
    qmEntUpdate(text);
    EXPECT_NE(Get(text, 3416), 1.809) << "after a change of the font";
    // The first style stays on complex, so the old width can return only if the text follows its
    // new style.
    void* style = qmDrwAddTextStyle(drawing, u"New", u"simplex");
    EXPECT_TRUE(qmPropPutHandle(text, 3401, style));
    qmEntUpdate(text);
    EXPECT_NEAR(Get(text, 3416), 1.809, 1e-9) << "in a new style";
}

TEST_F(TextEntity, StandsWhereItsAlignmentSays) {
    UseOneLetter();
    // An "A" of this font advances by 1 and is 0.8 wide, so "AAA" measures (1 + 1 + 0.8) * 2 = 5.6
    // at height 2; centred on 100 that runs from 97.2 to 102.8.
    EXPECT_NEAR(Get(Add(u"AAA", 100, 50, 1, 2), 3416), 5.6, 1e-9);
    ExpectNear(Show(Add(u"AAA", 100, 50, 1, 2)), CGeRect(97.2, 50, 102.8, 52));
    const double w = 2.8, h = 1;
    for (int32_t align = 0; align <= 8; ++align) {
        QmDbText& text = Text(Add(u"AAA", 10, 20, align));
        // The remainder by 3 picks left, middle or right, the quotient bottom, middle or top.
        // Alignment 5 gives the offset (2.8, 0.5), so the text starts at (7.2, 19.5).
        const CGePoint offset(w * (align % 3) / 2, h * (align / 3) / 2);
        ExpectNear(text.GetValue().start, CGePoint(10, 20) - offset);
        text.SetBackward(true);
        text.SetUpsideDown(true);
        text.Update();
        // Flipped both ways the text runs left and down from its start, which therefore lies on
        // the other side of the insertion point: (12.8, 20.5) for alignment 5.
        ExpectNear(text.GetValue().start, CGePoint(10, 20) + offset);
    }
    ExpectNear(Text(Add(u"AAA", 10, 20, 2, 1, pi / 2)).GetValue().start, {10, 20 - w});
}

TEST_F(TextEntity, FitsBetweenTwoPoints) {
    UseOneLetter();
    // At height 1 "AAA" is 2.8 wide, and in the first two cases the points lie 5.6 apart.
    // Alignment 11 reaches that by doubling the height, 12 by doubling the width factor. With
    // coinciding points or no letters there is no ratio to take, and height, factor and angle stay
    // as they were.
    struct {
        int32_t align;
        const char16_t* text;
        CGePoint end;
        double height, factor, angle;
    } cases[] = {
        {11, u"AAA", {0, 5.6}, 2, 1, pi / 2},
        {12, u"AAA", {5.6, 0}, 1, 2, 0},
        {11, u"AAA", {0, 0}, 1, 1, 0},
        {12, u"", {5, 0}, 1, 1, 0},
    };
    for (const auto& one : cases) {
        QmDbText& text = Text(Add(one.text, 0, 0, one.align));
        text.SetSecondPoint(one.end);
        text.Update();
        EXPECT_NEAR(text.GetValue().height, one.height, 1e-9);
        EXPECT_NEAR(text.GetValue().width_factor, one.factor, 1e-9);
        EXPECT_NEAR(text.GetValue().rotation, one.angle, 1e-9);
    }
}

TEST_F(TextEntity, DrawsItsLetters) {
    UseOneLetter();
    ExpectNear(Show(Add(u"A", 10, 0, 0, 2)), CGeRect(10, 0, 11.6, 2));
    CGeInsertLink link;
    link.insertion = {100, 0};
    link.scale_x = link.scale_y = 3;
    // The reference scales by 3 and then moves by 100: x from 10 to 11.6 becomes 130 to 134.8.
    ExpectNear(Show(Add(u"A", 10, 0, 0, 2), &link), CGeRect(130, 0, 134.8, 6));
    for (const char16_t* nothing : {u"", u"  ", u"%%u %%o"}) ExpectNear(Show(Add(nothing, 7, 8)), CGeRect(7, 8, 7, 8));
    UseFont(u"DejaVu Sans");
    const auto* font = static_cast<QmFont*>(qmPropGetHandle(qmPropGetHandle(drawing, 535), 1176));
    // Stops if another font was taken instead, since the outline expected below is that of this
    // one.
    ASSERT_EQ(font->name, u"DejaVu Sans");
    EXPECT_TRUE(font->filled && font->is_truetype);
    // The "I" is a bare rectangle: one contour with four corners, standing on the baseline and
    // scaled so that the capital is 1 high.
    const QmGlyph& letter = const_cast<QmFont*>(font)->GetShape(u'I');
    const auto outline = letter.GetOutline(3);
    ASSERT_EQ(outline.sizes.size(), 1u);
    EXPECT_EQ(outline.points.size(), 4u);
    const auto [low, high] =
        std::minmax_element(outline.points.begin(), outline.points.end(), [](auto& a, auto& b) { return a.y < b.y; });
    EXPECT_NEAR(low->y, 0, 0.001);
    EXPECT_NEAR(high->y, 1, 0.001);
    UseFont(u"simplex");
}

// Codes that do not parse stay as written. %% takes a letter in either case or three digits, so
// %%065 is "A" while %%10, %%300 and %%000 stay; %%o and %%u vanish from what is shown. \U+ takes
// four hexadecimal digits. \M+ takes a digit for the encoding and four hexadecimal ones: 1 reads
// 82A0 as Shift-JIS, 2 reads A440 as Big5, and the "b" after it is plain text.
TEST_F(TextEntity, ControlCodes) {
    const struct {
        std::u16string_view text, shown;
    } cases[] = {
        {u"%%c20", u"\u220520"},
        {u"45%%D %%p1", u"45\u00B0 \u00B11"},
        {u"%%%", u"%"},
        {u"%%065%%10", u"A%%10"},
        {u"%%300", u"%%300"},
        {u"%%x%%", u"%%x%%"},
        {u"%%oa%%u", u"a"},
        {u"\\U+2205!", u"\u2205!"},
        {u"\\U+xyzw", u"\\U+xyzw"},
        {u"\\M+182A0", u"\u3042"},
        {u"\\M+2A440b", u"\u4E00b"},
        {u"\\M+182", u"\\M+182"},
        {u"\\u+0041", u"\\u+0041"},
        {u"%%000", u"%%000"},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(QmDbText::ExpandCodes(text), shown);
}

TEST_F(TextEntity, RefusesWhatItCannotBe) {
    QmDbText& text = Text(Add(u"A"));
    EXPECT_FALSE(text.SetHeight(-1));
    EXPECT_FALSE(text.SetWidthFactor(0.01));
    // Zero is let through although 0.01 is too small.
    EXPECT_TRUE(text.SetWidthFactor(0));
    EXPECT_FALSE(text.SetOblique(1.3));
    EXPECT_FALSE(text.SetCharSpace(4));
    EXPECT_FALSE(text.SetAlign(9));
    EXPECT_FALSE(text.SetStyleByName(u"none of these"));
    // Too long a text is cut, and tabs and newlines are dropped.
    text.SetText(std::u16string(5000, u'x') + u"\n");
    EXPECT_EQ(text.text.size(), 4095u);
    text.SetText(u"a\tb\n");
    EXPECT_EQ(text.text, u"ab");
}

TEST_F(TextEntity, Rows) {
    void* text = Add(u"A", 1, 2);
    EXPECT_EQ(Entity(text).GetPropCount(), 16);
    qmPropPutFloat(text, 3411, 0);
    EXPECT_EQ(Row(text, 3411), u"By Style");
    EXPECT_EQ(Row(text, 3419), u"");
    // Typed angles are in degrees, stored ones in radians: 30 becomes pi / 6 and is shown as 30.0.
    EXPECT_TRUE(Entity(text).SetPropValue(3414, u"30"));
    EXPECT_NEAR(Get(text, 3414), pi / 6, 1e-12);
    EXPECT_EQ(Row(text, 3414), u"30.0");
    QmPropDesc row;
    ASSERT_TRUE(Entity(text).GetPropDesc(7, row));
    EXPECT_TRUE(row.id == 3419 && row.disabled);
    qmPropPutInt(text, 3405, 11);
    ASSERT_TRUE(Entity(text).GetPropDesc(9, row));
    EXPECT_TRUE(row.id == 3411 && row.read_only && !row.disabled);
}

TEST_F(TextEntity, MirroredItKeepsReadingInItsDirection) {
    QmDbText& flat = Text(Add(u"A"));
    flat.Mirror({0, 0}, {1, 0});
    EXPECT_NEAR(flat.GetValue().rotation, 0, 1e-12);
    EXPECT_TRUE(flat.GetValue().upside_down);
    QmDbText& across = Text(Add(u"A"));
    // A half turn maps (x, y) to (-x, -y), and upside down turns y back; together that is the
    // reflection in the y axis.
    across.Mirror({0, 0}, {0, 1});
    EXPECT_NEAR(across.GetValue().rotation, pi, 1e-12);
    EXPECT_TRUE(across.GetValue().upside_down);
}

TEST_F(TextEntity, StaysWhereItStoodInAMirroredReference) {
    UseOneLetter();
    CGeInsertLink link;
    link.insertion = {100, 50};
    link.SetRotation(0.4);
    for (const int32_t align : {0, 1, 2, 3, 4, 5, 6, 7, 8, 11, 12})
        for (const auto& [sx, sy] : {std::pair(2, 2), {-2, 2}, {2, -2}, {-2, -2}}) {
            SCOPED_TRACE(testing::Message() << align << " scaled by " << sx << ", " << sy);
            link.scale_x = sx;
            link.scale_y = sy;
            QmDbText& text = Text(Add(u"AAA", 10, 20, align, 1, 0.3));
            text.SetSecondPoint({14, 23});
            text.Update();
            // The copy has the reference's transformation built in and must cover the same box as
            // the original seen through the reference.
            QmDbEntity& copy = *text.CloneTransformed(nullptr, &link);
            copy.Update();
            ExpectNear(Show(KwToHandle(&copy)), Show(KwToHandle(&text), &link), 1e-9);
        }
}

TEST_F(TextEntity, ComesBackFromFiles) {
    for (void* made :
         {Add(u"%%c \u0416", 1, 2, 12, 3, 0.5), qmBlockAddTextWin2(model, u"label", 3, 4, 2, -12, 1.5, 0.25, 0)}) {
        QmDbEntity& entity = Entity(made);
        char record[1000], again[1000];
        CKwStream stream;
        stream.OpenMemory(record, sizeof record);
        ASSERT_TRUE(entity.SaveBase(stream));
        const size_t size = stream.Close();
        QmDbEntity& copy = *Block().New(static_cast<QmEntType>(entity.kind));
        stream.OpenMemory(record, sizeof record);
        ASSERT_TRUE(copy.LoadBase(stream));
        stream.Close();
        // Set alike on both, so that this flag cannot make the two records differ.
        copy.SetFlag(EntNeedsUpdate, entity.Has(EntNeedsUpdate));
        stream.OpenMemory(again, sizeof again);
        ASSERT_TRUE(copy.SaveBase(stream));
        stream.Close();
        EXPECT_EQ(std::string_view(record, size), std::string_view(again, size));
    }
}

TEST_F(TextEntity, AStyleInUseStays) {
    Add(u"A");
    QmDbTextStyle* other = KwFromHandle<QmDrawing>(drawing, SignDrawing)->text_styles->Add(u"Other", u"complex");
    Text(Add(u"A")).SetStyle(other);
    // 0 means that the deletion was refused, as the second text still refers to the style.
    EXPECT_EQ(qmDrwDeleteObject(drawing, KwToHandle(other)), 0);
}

TEST_F(TextEntity, OfTheSystem) {
    auto& text = static_cast<QmDbTextWin&>(Entity(qmBlockAddTextWin2(model, u"Room", 10, 20, 0, 4, 1, 0, 0)));
    // With simplex in the style the box is a 2 by 2 square around (10, 20), although the height is
    // 4.
    ExpectNear(Show(KwToHandle(&text)), CGeRect(9, 19, 11, 21));
    UseFont(u"DejaVu Sans");
    const CGeRect box = Show(KwToHandle(&text));
    EXPECT_NEAR(box.GetHeight(), 4, 1e-9);
    EXPECT_GT(box.GetWidth(), 8);
    text.SetHeight(-12);
    // The positive height replaces the value but leaves the label flag set.
    text.SetHeight(3);
    EXPECT_TRUE(text.Has(EntLabel));
    EXPECT_EQ(text.GetValue().height, 3);
    text.Mirror({0, 0}, {0, 1});
    EXPECT_NEAR(text.GetValue().rotation, pi, 1e-12);
    UseFont(u"simplex");
}
