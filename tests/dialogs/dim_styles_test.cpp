// dim_styles_test.cpp: the dialog of dimension styles.
#include "tests/dialogs/dialog_scene.h"

#include "database/block.h"
#include "database/dim_style.h"
#include "dialogs/dim_sample.h"
#include "foundation/handle.h"

namespace {

// The values are sent as they are with WM_GOTOPAGE and are the same numbers as in the "page="
// lines given to Answer, so LinesPage is "page=1" and TextPage "page=2". The order must stay that
// of the pages in the dialog.
enum Page { ListPage, LinesPage, TextPage, UnitsPage, PreviewPage };

// Run and Answer both lay down what will happen in the dialog first and then execute command 512,
// which opens it. The tests read the style as soon as that call is over, so they count on the
// command coming back after the dialog has closed. Run suits steps with checks in between, Answer
// plain lists of fields.
class DimStylesTest : public DialogScene {
protected:
    // Read once while the fixture is constructed, so DialogScene must have its drawing by then.
    // After qmDrwNew the handle has to be fetched again, as the last test does.
    void* const standard = qmPropGetHandle(drawing, 536);

    /// Turns to the page, does something there and presses a button.
    void Run(Page page, const std::function<void()>& use, int button = IDOK) {
        // The step refers to the parameters of Run, so it has to be carried out before Run
        // returns.
        Plan({[&] {
            SendMessageW(GetDialog(), WM_GOTOPAGE, page, 0);
            use();
            Rest();
            PressButton(button);
        }});
        qmWndExeCommand(window, 512, 0);
    }
    // Fields are lines of "number=value", taken in the order written; a "page=" line turns the
    // page for those after it. The dialog is left with OK.
    void Answer(const char16_t* fields) {
        DriveAnswer(ASK_DIALOG, IDOK, fields);
        qmWndExeCommand(window, 512, 0);
    }
    QmDrawing& GetDrawing() const { return *KwFromHandle<QmDrawing>(drawing, SignDrawing); }
    std::u16string Text(void* object, int32_t property) const { return qmPropGetStr(object, property); }
    bool IsModified() const { return qmPropGetBool(drawing, 599) != 0; }
    // GetWindowTextW returns the length without the closing zero, so the string gets just the
    // title; one of 200 characters or more would be cut to 199.
    std::u16string GetTitle() const {
        char16_t text[200];
        return {text, static_cast<size_t>(GetWindowTextW(GetDialog(), text, 200))};
    }
};

TEST_F(DimStylesTest, LookingChangesNothing) {
    // A size too small for the usual number of decimals: if OK wrote the shown text back into the
    // style, the comparison at the end would fail.
    qmPropPutFloat(standard, 1227, 0.0000254);
    // Cleared after the test's own edit, so that a flag found later can come from nothing but the
    // dialog.
    GetDrawing().modified = false;
    const std::u16string next_id = Text(drawing, 558);
    engine.RecordEvents();
    // Ten visits, each of the five pages left once with Cancel and once with OK.
    for (const int button : {IDCANCEL, IDOK})
        for (const Page page : {ListPage, LinesPage, TextPage, UnitsPage, PreviewPage})
            Run(
                page, [] {}, button);
    for (const FiredEvent& event : engine.events) EXPECT_EQ(event.what.substr(0, 6), "Paint ");
    EXPECT_FALSE(IsModified());
    EXPECT_EQ(Text(drawing, 558), next_id);
    EXPECT_EQ(Real(standard, 1227), 0.0000254);
}

TEST_F(DimStylesTest, PagesEditTheStyle) {
    Answer(
        u"page=1\n203=ByLayer\n205=0.50 mm\n217=3\n233=Line\n235=1.5\n247=Dot\n249=12345678901\n"
        u"page=2\n305=Red\n307=5\n308=1\n313=Centered\n315=Horizontal\n"
        u"page=3\n403=Architectural\n405=0'-0 1/8\"\n407=Period\n409=0.5\n411=R\n413=mm\n416=0\n423=Radians\n"
        u"425=0.00r\n426=0\n452=2");
    // The sign of 1217 tells the kind of mark: "Line" with 1.5 is kept as -1.5. The eleven digits
    // of 249 would fit neither a 32-bit integer nor a float, so they show that the value stays a
    // double on its way.
    struct {
        int32_t property;
        double value;
    } const wanted[] = {{1217, -1.5}, {1223, 3}, {1212, 12345678901}, {1235, 5}, {1225, -0.625},
                        {1231, 0.5},  {1232, 2}};
    for (const auto& [property, value] : wanted) EXPECT_EQ(Real(standard, property), value) << property;
    // Choices come out as numbers here: ByLayer is 256, a width of 0.50 mm is 50, and the period
    // is its character code.
    struct {
        int32_t property, value;
    } const whole[] = {{1218, 256}, {1228, 50},  {1226, 3}, {1220, 1}, {1233, 0}, {1234, 1}, {1237, 4},
                       {1221, 3},   {1222, '.'}, {1238, 0}, {1213, 3}, {1211, 2}, {1214, 0}};
    for (const auto& [property, value] : whole) EXPECT_EQ(Int(standard, property), value) << property;
    // Fields 411 and 413 are joined around "<>", which holds the place of the measurement.
    EXPECT_EQ(Text(standard, 1230), u"R<>mm");
    EXPECT_TRUE(IsModified());
}

TEST_F(DimStylesTest, TheMeasurementKeepsItsRoomBetweenLongTexts) {
    // The joined text has room for 15 characters: ten of the prefix and two of "<>" leave three
    // for the suffix, hence "012".
    Answer(u"page=3\n411=abcdefghij\n413=0123456789");
    EXPECT_EQ(Text(standard, 1230), u"abcdefghij<>012");
    // The angle brackets are dropped from the prefix, as they would look like the measurement. Of
    // its 17 letters 13 remain, and with "<>" the 15 are full, so nothing is left of the earlier
    // suffix.
    Answer(u"page=3\n411=<abcdefghijklmnopq>");
    EXPECT_EQ(Text(standard, 1230), u"abcdefghijklm<>");
}

TEST_F(DimStylesTest, TheSecondArrowFollowsWhileBothAreAlike) {
    Answer(u"page=1\n243=Architectural tick");
    EXPECT_EQ(Int(standard, 1215), 4);
    EXPECT_EQ(Int(standard, 1216), 4);
    // The order counts: Dot in the second field makes the arrows differ, so the Oblique that
    // follows changes the first one alone.
    Answer(u"page=1\n245=Dot\n243=Oblique");
    EXPECT_EQ(Int(standard, 1215), 5);
    EXPECT_EQ(Int(standard, 1216), 3);
    // With the keys, the first one comes past the second.
    Run(LinesPage, [&] {
        // Three steps up lead from 5 over 4 and 3 to 2. At 3 both arrows are alike for a moment,
        // yet the second must stay at 3 and not start to follow.
        FocusControl(GetField(243));
        for (int i = 0; i < 3; ++i) Press(VK_UP);
    });
    EXPECT_EQ(Int(standard, 1215), 2);
    EXPECT_EQ(Int(standard, 1216), 3);
}

TEST_F(DimStylesTest, AMarkThatIsChosenHasASize) {
    Answer(u"page=1\n233=None");
    EXPECT_EQ(Real(standard, 1217), 0);
    // The stored 0 has lost the former size, and a zero has no sign to tell the kind by, so
    // choosing a mark again has to bring a size of its own, 2.5.
    Answer(u"page=1\n233=Line");
    EXPECT_EQ(Real(standard, 1217), -2.5);
}

/// On the way to 60 the style has a 6, but what is no number leaves nothing behind.
TEST_F(DimStylesTest, TypedNumbersCountAtOnce) {
    Run(
        TextPage,
        [&] {
            Type(307, u"6");
            EXPECT_EQ(Real(standard, 1235), 6);
            Type(307, u"6x");
            // Text that is no number brings back the 2.5 from before the typing, not the 6 that
            // was valid a moment ago.
            EXPECT_EQ(Real(standard, 1235), 2.5);
            Type(307, u"60");
        },
        IDCANCEL);
    EXPECT_EQ(Real(standard, 1235), 60) << "also when the dialog is cancelled";
    EXPECT_TRUE(IsModified());
}

TEST_F(DimStylesTest, StylesAreMadeAndNamed) {
    Run(ListPage, [&] {
        EXPECT_FALSE(IsWindowEnabled(GetField(104))) << "Standard keeps its name";
        EXPECT_FALSE(IsWindowEnabled(GetField(110)));
        PressButton(109);
        EXPECT_EQ(GetText(104), u"Style1");
        // Differs from Standard in case alone, so names are compared without regard to case.
        // Leaving the field is what makes the dialog judge the name.
        Type(104, u"STANDARD");
        FocusControl(GetField(102));
        Rest();
        EXPECT_EQ(GetText(104), u"Style1") << "a name that is taken";
        Type(104, u"Machines");
        EXPECT_EQ(GetText(102), u"Style1") << "only when it is complete";
        FocusControl(GetField(102));
        Rest();
        EXPECT_EQ(GetText(102), u"Machines");
        PressButton(111);
        EXPECT_EQ(GetText(106), u"Machines");
        EXPECT_EQ(GetTitle(), u"Dimension Styles");
        SendMessageW(GetDialog(), WM_GOTOPAGE, LinesPage, 0);
        EXPECT_EQ(GetTitle(), u"Modify Dimension Style: Machines");
        Type(249, u"4");
        SendMessageW(GetDialog(), WM_GOTOPAGE, ListPage, 0);
        // Choosing another style in the list must load its values into the other pages: 249 shows
        // 2.5 again, while the 4 stays with Machines.
        Type(102, u"Standard");
        SendMessageW(GetDialog(), WM_GOTOPAGE, LinesPage, 0);
        EXPECT_EQ(GetText(249), u"2.5");
    });
    void* const current = qmPropGetHandle(drawing, 515);
    EXPECT_EQ(Text(current, 1002), u"Machines");
    EXPECT_EQ(Real(current, 1212), 4);
}

TEST_F(DimStylesTest, ANameThatIsNotTakenIsForgotten) {
    void* const style = qmDrwAddDimStyle(drawing, u"Machines");
    // Made current so that the dialog opens with it; the name of Standard could not be edited.
    qmPropPutHandle(drawing, 515, style);
    Plan({[&] {
        SendMessageW(GetDialog(), WM_GOTOPAGE, ListPage, 0);
        Type(104, u"Roads");
        // Escape comes while the field still has the focus. Closing takes the focus away too, but
        // this must not count as finishing the name.
        Press(VK_ESCAPE);
    }});
    qmWndExeCommand(window, 512, 0);
    EXPECT_EQ(Text(style, 1002), u"Machines");
}

TEST_F(DimStylesTest, ADrawingThatCanOnlyBeReadStaysAsItIs) {
    // Set before the dialog opens. The values expected below are those of an untouched style, and
    // the switch itself must not mark the drawing as modified either.
    qmPropPutBool(drawing, 403, 1);
    Answer(u"page=0\n104=A\npage=1\n203=ByLayer\n249=7\npage=2\n307=9\npage=3\n411=R");
    EXPECT_EQ(Int(standard, 1218), 0);
    EXPECT_EQ(Real(standard, 1212), 2.5);
    EXPECT_EQ(Real(standard, 1235), 2.5);
    EXPECT_EQ(Text(standard, 1230), u"");
    EXPECT_FALSE(IsModified());
}

TEST_F(DimStylesTest, OpensWhereItWasAndCanBeSeen) {
    POINT first{}, later{};
    Run(ListPage, [&] {
        first = GetPlace(GetDialog());
        RECT place{};
        GetWindowRect(GetDialog(), &place);
        EXPECT_LE(place.bottom, GetSystemMetrics(SM_CYSCREEN));
        // SWP_NOSIZE makes the two zeros for width and height count for nothing. The next dialog,
        // though opened for another page, has to appear at 11, 22.
        SetWindowPos(GetDialog(), nullptr, 11, 22, 0, 0, SWP_NOSIZE);
    });
    EXPECT_EQ(first.x, 200);
    Run(UnitsPage, [&] { later = GetPlace(GetDialog()); });
    EXPECT_EQ(later.x, 11);
    EXPECT_EQ(later.y, 22);
}

TEST_F(DimStylesTest, TheSampleGrowsWithTheTexts) {
    QmDbBlock& space = *GetDrawing().GetModelSpace();
    auto& style = static_cast<QmDbDimStyle&>(*KwFromHandle<QmDbTableRecord>(standard, TagRecord));
    // A scale of 0 counts as 1, so the expected values are 6.1, 12.2 and 6.1.
    for (const double scale : {1.0, 2.0, 0.0}) {
        // Without this the sample of the round before would stay, and the count would be 14
        // instead of 7.
        space.ClearEntities();
        style.set.overall_scale = scale;
        DgAddDimSample(space, style);
        EXPECT_EQ(space.entities.GetCount(), 7u);
        // Takes the second entity of the block, so the order in which DgAddDimSample adds its
        // entities matters here.
        EXPECT_DOUBLE_EQ(Real(KwToHandle(space.GetFirst()->GetNext()), 3204), 6.1 * (scale ? scale : 1));
    }
}

TEST_F(DimStylesTest, EditsTheCurrentStyleWhenTheHostHasDeletedTheOther) {
    for (const Page page : {ListPage, TextPage}) {
        Run(page, [&] {
            // Empties the drawing under the open dialog, so the style being edited is gone.
            // Turning to a different page first makes sure that a page is really entered anew
            // before the 7 is typed.
            qmDrwNew(drawing, u"", nullptr);
            SendMessageW(GetDialog(), WM_GOTOPAGE, page == ListPage ? TextPage : ListPage, 0);
            SendMessageW(GetDialog(), WM_GOTOPAGE, TextPage, 0);
            Type(307, u"7");
        });
        EXPECT_EQ(Real(qmPropGetHandle(drawing, 536), 1235), 7) << page;
    }
}

}  // namespace
