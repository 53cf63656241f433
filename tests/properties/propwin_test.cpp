// propwin_test.cpp: the property window beside a drawing, used as a person does.
#include "database/block.h"
#include "database/layer.h"
#include "database/property.h"
#include "foundation/handle.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "properties/rows.h"
#include "tests/dialogs/dialog_scene.h"
#include "view/tabs.h"
#include "view/window.h"

namespace {

// Drives a property window with simulated clicks and keys, then checks the outcome through the
// property API, the text of the window's controls and the events that were recorded. The fixture
// places the window beside a drawing window; a test usually puts entities into the model, selects
// them, edits a row and reads the stored value back. Mouse and keyboard helpers end with Rest, so
// that the window has caught up before anything is checked. Rows are found either by a fixed
// number or by a property id, which is looked up in a second list of rows built from the same
// view. Dialogs are answered by steps or answers that are set up before the click that opens them.
class PropwinTest : public DialogScene {
protected:
    // Must stay before frame: members are initialised in the order of their declaration, and the
    // search for the child window finds it once this call has created it.
    void* const values = qmCreatePropwin(host, 300, 0, 320, 560);
    const HWND frame = FindWindowExW(host, nullptr, u"QmPropWnd", nullptr);
    std::string told;

    PropwinTest() {
        qmWndSetPropwin(window, values);
        Rest();
    }

    HWND Child(int id) const { return GetDlgItem(frame, id); }
    // Reads the texts out of the combo box itself. If there is no such child the count is 0 and
    // the result is empty. CB_GETLBTEXT is told no length, so an item may have at most 199
    // characters beside its terminator.
    std::vector<std::u16string> Items(int id) const {
        std::vector<std::u16string> items;
        for (int i = 0; i < SendMessageW(Child(id), CB_GETCOUNT, 0, 0); ++i) {
            char16_t text[200] = u"";
            SendMessageW(Child(id), CB_GETLBTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
            items.emplace_back(text);
        }
        return items;
    }
    // Leaves exactly these entities selected, since the old selection is dropped first. An empty
    // list therefore shows the drawing's own properties.
    void Select(std::initializer_list<void*> entities) {
        qmBlockUnselect(model);
        for (void* const entity : entities) qmBlockSelectEnt(model, entity, 1);
        qmPropwinUpdate(values, 1);
        Rest();
    }
    /// Counted with the headings. At most one more may stand before it, which keeps a distance.
    void ClickRow(int row, UINT message = WM_LBUTTONDOWN, int distance = 0) {
        // The rows begin below the combo box, so its height on screen is part of their offset.
        RECT list{};
        GetWindowRect(Child(701), &list);
        // With a line height of 16 a row is 20 high, and row 6 is clicked at top + 6 * 20 + 10,
        // the middle of the row.
        const int height = Look::GetLineHeight() + 4, top = list.bottom - list.top + 15 + distance;
        DriveMouse(frame, message, 250, top + row * height + height / 2, 0);
        // The message for releasing a button is one above that for pressing it, for the left and
        // the right button alike.
        DriveMouse(frame, message + 1, 250, top + row * height + height / 2, 0);
        Rest();
    }
    /// The row of a property, wherever it stands.
    void ClickValue(int32_t id, UINT message = WM_LBUTTONDOWN) {
        // Builds the rows anew from the view, as the window's own are out of reach here. The kind
        // is chosen just when it is the sole one. Scrolling isn't reckoned with, so the row has to
        // be in sight with the list at its top.
        QmSelRows shown(*KwFromHandle<QmWindow>(window, SignWindow)->view);
        if (const std::vector<QmSelKind> kinds = shown.ListKinds(); kinds.size() == 1) shown.Choose(kinds[0].type);
        QmPropDesc row;
        int headings = 0;
        for (int i = 0; shown.GetSelPropDesc(i, row); ++i) {
            headings += row.kind == PropCategory;
            // The first heading adds no distance and each later one adds 8: a row under the second
            // heading is clicked 8 lower, one under the third 16. The index i already counts the
            // headings as rows.
            if (row.id == id) return ClickRow(i, message, 8 * (headings - 1));
        }
        ADD_FAILURE() << "there is no row " << id;
    }
    void Keys(std::initializer_list<int> keys) {
        for (const int key : keys) Press(key);
        Rest();
    }
    // Does nothing when no field is open, so tests may also call it where the field could be
    // missing. The text replaces what the field held and is not stored until a key such as Enter
    // follows.
    void TypeText(const std::u16string& text) {
        if (Control* const field = Control::Find(Child(703))) field->ChooseValue(text);
    }
    // The key decides what becomes of the text: Enter, Tab and the arrows store it, Escape drops
    // it.
    void Edit(int row, const std::u16string& text, int key = VK_RETURN) {
        ClickRow(row);
        TypeText(text);
        Keys({key});
    }
    // Tells a missing text from an empty one, which a comparison with null could not report
    // readably.
    std::u16string Str(void* object, int32_t id) const {
        const char16_t* const text = qmPropGetStr(object, id);
        return text ? text : u"(none)";
    }
};

// Positions for a selected line, counted from the first heading as row 0. They stand under that
// heading alone, so ClickRow needs no distance for them. Rows that are added above them shift
// these numbers.
constexpr int ColorRow = 3, LayerRow = 4, ScaleRow = 6;

TEST_F(PropwinTest, ListsTheKindsThatAreSelected) {
    using Names = std::vector<std::u16string>;
    // The combo box is never blank while a drawing is shown: a single entry says that nothing is
    // selected.
    EXPECT_EQ(Items(701), Names{u"No selection"});
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    Select({line, qmBlockAddLine(model, 0, 0, 9, 9), qmBlockAddLine(model, 0, 0, 9, 9),
            qmBlockAddCircle(model, 0, 0, 3, 0), qmBlockAddCircle(model, 0, 0, 4, 0)});
    // The entry for all comes first, and counts are given because there are several kinds. A
    // single kind, as below, has neither.
    EXPECT_EQ(Items(701), (Names{u"All (5)", u"Line (3)", u"Circle (2)"}));
    SavePicture(host, "properties mixed");
    SetFocus(Child(701));
    Keys({VK_F4, VK_DOWN, VK_RETURN});
    EXPECT_EQ(GetFocus(), frame) << "what is typed next goes to the command line";
    Select({line});
    EXPECT_EQ(Items(701), Names{u"Line"});
    SavePicture(host, "properties line");
}

TEST_F(PropwinTest, HasPropertiesOfItsOwn) {
    // The order matters. 0.2 comes back as 0.5 although 0.25 is nearer and allowed, so a value out
    // of range is not moved to the closest limit; the call still answers 1.
    for (const auto& [put, got] : {std::pair(0.9, 0.5), {0.2, 0.5}, {0.25, 0.25}}) {
        EXPECT_EQ(qmPropPutFloat(values, 9003, put), 1);
        EXPECT_EQ(qmPropGetFloat(values, 9003), got);
    }
    EXPECT_EQ(qmPropPutBool(values, 9002, 0), 1);
    EXPECT_FALSE(IsWindowVisible(frame));
    EXPECT_EQ(qmPropGetBool(values, 9002), 0);
    // A drawing has no such property, and the calls below get a handle of the wrong kind. Each is
    // answered with 0.
    EXPECT_EQ(qmPropGetBool(drawing, 9002), 0);
    EXPECT_EQ(qmPropwinResize(drawing, 0, 0, 9, 9), 0);
    EXPECT_EQ(qmPropwinUpdate(window, 1), 0);
    EXPECT_EQ(qmWndSetPropwin(window, drawing), 0);
}

TEST_F(PropwinTest, TypedValuesAreTakenWhenTheyAreRight) {
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    Select({line});
    Edit(ScaleRow, u"2");
    EXPECT_EQ(Real(line, 3015), 2);
    Edit(ScaleRow, u"5", VK_ESCAPE);
    EXPECT_EQ(Real(line, 3015), 2);
    // Not a number, a number with letters behind it, one too large, nothing at all, and 5000
    // digits: each has to leave the 2 in place.
    for (const std::u16string& text : {std::u16string(u"nan"), std::u16string(u"12abc"), std::u16string(u"1e17"),
                                       std::u16string(u""), std::u16string(5000, u'7')}) {
        Edit(ScaleRow, text);
        EXPECT_EQ(Real(line, 3015), 2);
    }
    qmPropPutInt(drawing, 425, 1);
    // Angles are typed in degrees and stored in radians: 30d30' is 30.5 degrees, about 0.5323. The
    // last two texts are refused, so the 30.5 from before stays; they have to come after it.
    for (const auto& [text, degrees] :
         {std::pair(u"12.5", 12.5), {u"30d30'", 30.5}, {u"12 30", 30.5}, {u"45'", 30.5}}) {
        ClickValue(3130);
        TypeText(text);
        Keys({VK_RETURN});
        EXPECT_NEAR(Real(line, 3130), degrees * Pi / 180, 1e-9) << ToUtf8(text);
    }
    // Tab and the arrows take it, too, and go on to the next row that can be changed.
    Edit(ScaleRow, u"3", VK_UP);
    EXPECT_EQ(Real(line, 3015), 3);
    // Together with the Up that ended the edit these climb from the scale to the row of property
    // 3002, where Enter opens the field.
    Keys({VK_UP, VK_UP, VK_UP, VK_RETURN});
    TypeText(u"77");
    Keys({VK_TAB});
    EXPECT_EQ(Int(line, 3002), 77);
}

TEST_F(PropwinTest, WhatVariesStaysUntilItIsChanged) {
    void* const lines[] = {qmBlockAddLine(model, 0, 0, 9, 9), qmBlockAddLine(model, 0, 0, 9, 9)};
    // The other line keeps its scale of 1, so the row has no common value to show.
    qmPropPutFloat(lines[1], 3015, 3);
    Select({lines[0], lines[1]});
    // Recording starts after the selection, so that an event can come just from the rows that are
    // opened and left.
    engine.RecordEvents();
    ClickRow(ScaleRow);
    Keys({VK_RETURN});
    ClickRow(ColorRow);
    Keys({VK_ESCAPE});
    EXPECT_EQ(engine.TakeEvents(), "");
    EXPECT_EQ(Real(lines[0], 3015), 1);
    EXPECT_EQ(Real(lines[1], 3015), 3);

    // Nothing is chosen by Enter alone where there are several layers.
    qmPropPutHandle(lines[1], 3013, qmDrwAddLayer(drawing, u"Walls", u"", nullptr, 25));
    qmPropwinUpdate(values, 0);
    Rest();
    ClickRow(LayerRow);
    Keys({VK_RETURN});
    // Had Enter taken the first entry of the list, this line would now be on layer 0.
    EXPECT_EQ(Str(lines[1], 3013), u"Walls");
}

TEST_F(PropwinTest, ChoosesFromLists) {
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    for (const char16_t* const name : {u"b", u"A", u"C"}) qmDrwAddLayer(drawing, name, u"", nullptr, 25);
    Select({line});
    ClickRow(LayerRow);
    // Sorted without regard to case, not in the order they were added: b, A, C becomes A, b, C
    // behind 0.
    EXPECT_EQ(Items(702), (std::vector<std::u16string>{u"0", u"A", u"b", u"C"}));
    EXPECT_TRUE(SendMessageW(Child(702), CB_GETDROPPEDSTATE, 0, 0));
    SavePicture(host, "properties list");
    // The list opens on the line's present layer, 0, so one step down is A.
    Keys({VK_DOWN, VK_RETURN});
    EXPECT_EQ(Str(line, 3013), u"A");
    EXPECT_FALSE(Child(702));
    EXPECT_EQ(GetFocus(), hwnd);
    ClickRow(LayerRow);
    // The highlight has moved to C by then, but Escape leaves A stored.
    Keys({VK_END, VK_ESCAPE});
    EXPECT_EQ(Str(line, 3013), u"A");
    ClickRow(LayerRow);
    Keys({VK_DOWN, VK_TAB});
    EXPECT_EQ(Str(line, 3013), u"b");
    EXPECT_EQ(GetFocus(), frame) << "it goes on to the next row";
    ClickRow(LayerRow);
    // Typing a letter jumps to the entry that begins with it, again without regard to case.
    SendMessageW(Child(702), WM_CHAR, u'c', 0);
    Keys({VK_RETURN});
    EXPECT_EQ(Str(line, 3013), u"C");
}

TEST_F(PropwinTest, ListsFilteredLayersOnlyWhenTheUserWantsThat) {
    void* const lines[] = {qmBlockAddLine(model, 0, 0, 9, 9), qmBlockAddLine(model, 0, 0, 5, 9)};
    for (const char16_t* const name : {u"a", u"b"}) qmDrwAddLayer(drawing, name, u"", nullptr, 25);
    // Puts layer b in use. Layer 0 is used by the other line, which leaves a as the one without
    // entities.
    qmPropPutStr(lines[1], 3013, u"b");
    QmDbLayerTable& layers = *KwFromHandle<QmDrawing>(drawing, SignDrawing)->layers;
    layers.filters.SetCurrent(layers.filters.children[0].get());
    using Names = std::vector<std::u16string>;
    // The same filter is current both times; the flag alone decides whether lists obey it. When
    // they do, a drops out and 0 and b remain.
    for (const auto& [for_lists, names] : {std::pair(false, Names{u"0", u"a", u"b"}), {true, Names{u"0", u"b"}}}) {
        layers.filter_toolbar = for_lists;
        Select({lines[0]});
        ClickRow(LayerRow);
        EXPECT_EQ(Items(702), names) << for_lists;
        Keys({VK_ESCAPE});
    }
}

TEST_F(PropwinTest, AnyColourCanBeChosen) {
    for (int i = 0; i < 200; ++i) {
        const std::u16string color = FormatText(u"%d, 7, 9", i);
        qmPropPutStr(qmBlockAddLine(model, i, 0, i, 9), 3003, color.c_str());
    }
    const std::string bytes = [&] {
        // The first call has no buffer and returns the size needed, the second fills the string.
        std::string memory(static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)), '\0');
        qmDrwSaveMem(drawing, memory.data(), static_cast<int32_t>(memory.size()));
        return memory;
    }();
    qmDrwLoadMem(drawing, const_cast<char*>(bytes.data()), window);
    // Loading has replaced the contents, so model and view are fetched again before anything is
    // added.
    model = qmDrwGetFirstObject(drawing, 5);
    qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    Select({line});
    ClickRow(ColorRow);
    // The drawing holds 200 different colours, yet the list stops at 151 entries, the last of
    // which opens the dialog.
    EXPECT_EQ(Items(702).size(), 151u);
    EXPECT_EQ(Items(702).back(), u"Select Color...");
    // Planned before End and Enter choose the last entry, because the steps run inside the dialog
    // which that opens.
    Plan({[this] {
        Type(113, u"1, 2, 3");
        Press(VK_RETURN);
    }});
    Press(VK_END);
    Press(VK_RETURN);
    Rest();
    EXPECT_EQ(Str(line, 3003), u"1, 2, 3");
    // It is not among the colours in use, and yet it is shown and can stay.
    ClickRow(ColorRow);
    // The list writes the colour without blanks, while the property gives it back with them.
    EXPECT_EQ(Items(702).front(), u"1,2,3");
    Keys({VK_RETURN});
    EXPECT_EQ(Str(line, 3003), u"1, 2, 3");
}

TEST_F(PropwinTest, ShowsTheDrawingWithNothingSelected) {
    Zoom();
    SavePicture(host, "properties drawing");
    Edit(4, u"2.5");
    EXPECT_EQ(Real(drawing, 431), 2.5);
    // Past the heading of the view, and what can't be changed of the model's.
    ClickRow(12);
    // Escape closes the field but keeps the row, from which the arrows go on to the next rows that
    // can be changed.
    Keys({VK_ESCAPE, VK_DOWN, VK_DOWN, VK_DOWN});
    const double height = Real(view, 1368);
    Keys({VK_RETURN});
    TypeText(u"240");
    Keys({VK_RETURN});
    // Compared with the height read before typing, as the height itself depends on the zoom.
    EXPECT_NEAR(Real(view, 1368), 2 * height, 1);
    // Makes the drawing's property 431 read-only. The window has to be updated to learn of it.
    qmPropPutBool(drawing, 403, 1);
    qmPropwinUpdate(values, 0);
    Edit(4, u"7");
    EXPECT_EQ(Real(drawing, 431), 2.5) << "it can only be read";
}

TEST_F(PropwinTest, LayoutsHavePaper) {
    void* const layout = qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0);
    ASSERT_TRUE(layout);
    qmWndSelectView(window, layout);
    qmPropwinUpdate(values, 1);
    Rest();
    SavePicture(host, "properties layout");
}

TEST_F(PropwinTest, TabsFollowTheNameOfALayout) {
    enum { WithTabs = 256 };
    // The new window is created and stored before the old one is deleted. It starts without a view
    // or a property window, so both are set again below.
    qmDeleteWindow(std::exchange(window, qmCreateWindow(host, WithTabs, 0, 0, 240, 160)));
    qmWndSelectView(window, qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0));
    qmWndSetPropwin(window, values);
    Rest();
    ClickValue(31);
    TypeText(u"Cellar");
    Keys({VK_RETURN});
    const QmViewTabs* const tabs = QmViewTabs::Find(*KwFromHandle<QmWindow>(window, SignWindow));
    ASSERT_TRUE(tabs);
    // The layout was added last, so its tab is the last one.
    EXPECT_EQ(tabs->GetTabs().back().text, u"Cellar");
}

TEST_F(PropwinTest, LongTextsHaveAWindowOfTheirOwn) {
    void* const text = qmBlockAddText(model, u"One", 5, 5);
    Select({text});
    SavePicture(host, "properties text");
    // Behind the heading of the kind, which keeps its distance.
    ClickRow(9, WM_LBUTTONDOWN, 8);
    EXPECT_FALSE(GetDialog()) << "the first click only chooses the row";
    // The row is chosen by now, so the next click opens the dialog, where these steps are carried
    // out.
    Plan({[this] {
        Type(102, u"Two");
        PressButton(IDOK);
    }});
    ClickRow(9, WM_LBUTTONDOWN, 8);
    EXPECT_EQ(Str(text, 3402), u"Two");
}

TEST_F(PropwinTest, HatchPatternsAreChosenByLookingAtThem) {
    KwEngine().hatch_file = std::filesystem::path(HATCH_FILE).u16string();
    void* const hatch = qmBlockAddHatch(model, u"GRID", KwEngine().hatch_file.c_str(), 1, 0);
    Select({hatch});
    const auto choose = [&](const char16_t* pattern) {
        // Two steps, so that the picture is taken after the pattern has been typed. The pointer is
        // captured by value.
        Plan({[=] { Type(120, pattern); },
              [] {
                  SavePicture(GetDialog(), "select hatch pattern");
                  PressButton(IDOK);
              }});
        ClickRow(9, WM_LBUTTONDOWN, 8);
    };
    // Chooses the row once; each click in choose can then open the dialog straight away.
    ClickRow(9, WM_LBUTTONDOWN, 8);
    choose(u"  *SOLID*");
    EXPECT_EQ(qmPropGetBool(hatch, 3637), 1);
    choose(u"CONCRETE,Concrete: stones and sand");
    EXPECT_EQ(Str(hatch, 3631), u"CONCRETE,Concrete: stones and sand");
}

TEST_F(PropwinTest, UnchangedTextsStay) {
    void* const texts[] = {qmBlockAddText(model, u"One", 5, 5), qmBlockAddText(model, u"Two", 5, 9)};
    Select({texts[0], texts[1]});
    Plan({[this] { PressButton(IDOK); }});
    ClickValue(3402);
    engine.RecordEvents();
    ClickValue(3402);
    // Looks for property events alone, since others may be fired. Taking over the shown text would
    // have given both entities the same one.
    EXPECT_EQ(engine.TakeEvents().find("EntProp"), std::string::npos);
    EXPECT_EQ(Str(texts[0], 3402), u"One");
    EXPECT_EQ(Str(texts[1], 3402), u"Two");
}

TEST_F(PropwinTest, WhatIsTypedBelongsToWhatWasSelected) {
    void* const lines[] = {qmBlockAddLine(model, 0, 0, 9, 9), qmBlockAddLine(model, 0, 0, 5, 9)};
    Select({lines[0]});
    ClickValue(3015);
    TypeText(u"4");
    // The host selects something else, and Enter comes before the window has been painted.
    qmBlockUnselect(model);
    // Select is not used here, as it would update the window and hide the case that is tested.
    qmBlockSelectEnt(model, lines[1], 1);
    Keys({VK_RETURN});
    EXPECT_EQ(Real(lines[1], 3015), 1);
}

TEST_F(PropwinTest, WhatWasNotTypedIsNotStored) {
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    Select({line});
    ClickValue(3015);
    // The field still holds the old scale of 1. Enter without typing must not write that over the
    // 7.
    qmPropPutFloat(line, 3015, 7);
    qmPropwinUpdate(values, 0);
    Rest();
    Keys({VK_RETURN});
    EXPECT_EQ(Real(line, 3015), 7) << "what the host has changed meanwhile stays";
}

TEST_F(PropwinTest, OnlyWhatCanBeSeenIsEdited) {
    Select({qmBlockAddLine(model, 0, 0, 9, 9)});
    ClickValue(3015);
    Keys({VK_ESCAPE});
    // Row 0 is the heading: the first click closes it, the one further down opens it again.
    ClickRow(0);
    Keys({VK_RETURN});
    EXPECT_FALSE(Child(703)) << "under a heading that is closed";
    ClickRow(0);
    // Scrolled away, it comes back.
    qmPropwinResize(values, 300, 0, 320, 200);
    ClickValue(3002);
    Keys({VK_ESCAPE});
    // The wheel's turn stands in the upper half of the parameter. -120 is one notch towards the
    // user, so nine of them scroll the chosen row away.
    for (int i = 0; i < 9; ++i) SendMessageW(frame, WM_MOUSEWHEEL, static_cast<WPARAM>(-120) << 16, 0);
    Keys({VK_RETURN});
    RECT field{}, list{};
    GetWindowRect(Child(703), &field);
    GetWindowRect(Child(701), &list);
    // The field must lie below the combo box, not at the place the row was scrolled to.
    EXPECT_GT(field.top, list.bottom);
}

TEST_F(PropwinTest, FollowsTheLanguage) {
    // A reference into the strings that the program uses, so the English text has to be put back
    // at the end. The checks are EXPECT, which lets the test get that far.
    std::u16string& text = KwCurrentStrings().Find(u"PROP_NOSEL")->text;
    const std::u16string english = std::exchange(text, u"Nichts gewählt");
    qmPropwinUpdate(values, 1);
    EXPECT_EQ(Items(701).front(), u"Nichts gewählt");
    text = english;
    qmPropwinUpdate(values, 1);
    EXPECT_EQ(Items(701).front(), u"No selection");
}

TEST_F(PropwinTest, ARightClickEditsWhatCanBeChosen) {
    // Returns the title of the dialog that a right click on the row opens. The step fills the
    // local title while ClickValue runs, then closes the dialog with Escape.
    const auto open = [this](int32_t row) {
        std::u16string title;
        Plan({[&] {
            title = Control::Find(GetDialog())->GetValue();
            Press(VK_ESCAPE);
        }});
        ClickValue(row, WM_RBUTTONDOWN);
        return title;
    };
    Select({qmBlockAddDimHor(model, 0, 0, 20, 0, 10, nullptr)});
    EXPECT_EQ(open(3014), u"Linetype Manager");
    EXPECT_NE(open(4001).find(u"Dimension Style"), std::u16string::npos);
    Select({qmBlockAddImageRef(model, qmDrwAddImage2(drawing, u"plan", 8, 4, 24), 1, 2, 8, 3, 1)});
    EXPECT_EQ(open(3566), u"Image Manager");
    EXPECT_EQ(open(3551), u"Image Manager");
    Select({});
    EXPECT_EQ(open(501), u"Select Color");
    EXPECT_EQ(open(514), u"Text Styles Manager");
    EXPECT_EQ(open(516), u"Multiline styles");
    // Numbers have nothing to open.
    ClickValue(431, WM_RBUTTONDOWN);
    EXPECT_FALSE(GetDialog());
}

TEST_F(PropwinTest, AButtonSaysHowClicksSelect) {
    RECT list{}, all{};
    GetWindowRect(Child(701), &list);
    GetClientRect(frame, &all);
    // Buttons are as wide as the combo box is high, plus 1, with a gap of 4. For a size of 25 and
    // a client width of 320 the three are clicked at 247, 276 and 305.
    const int size = list.bottom - list.top + 1;
    const bool before = Options->pick_add;
    // The others are for commands that nobody has made yet.
    for (const int button : {0, 1, 2}) {
        const int x = all.right - 85 + button * (size + 4) + size / 2;
        DriveMouse(frame, WM_LBUTTONDOWN, x, 10, 0);
        DriveMouse(frame, WM_LBUTTONUP, x, 10, 0);
        Rest();
        // The first button switches the option. The others must leave it so: a second switch would
        // bring back the value from before.
        EXPECT_NE(Options->pick_add, before) << button;
    }
}

TEST_F(PropwinTest, StatesGoOnWithEachClick) {
    void* const arc = qmBlockAddArc(model, 0, 0, 3, 0, 1);
    Select({arc});
    ClickValue(3250);
    EXPECT_FALSE(qmPropGetBool(arc, 3250)) << "the first click only chooses the row";
    ClickValue(3250);
    EXPECT_TRUE(qmPropGetBool(arc, 3250));
    Keys({VK_RETURN});
    EXPECT_FALSE(qmPropGetBool(arc, 3250));
}

TEST_F(PropwinTest, HatchesAreTakenOffTheirEntitiesOnlyWhenTheUserSaysSo) {
    // The hatch is given no boundary of its own; it takes the circle that is selected when it is
    // made.
    qmBlockSelectEnt(model, qmBlockAddCircle(model, 5, 5, 5, 0), 1);
    void* const hatch = qmBlockAddHatch(model, nullptr, u"0,0,0,0,1", 1, 0);
    Select({hatch});
    // No comes first: after Yes the hatch is already taken off, and No could not show that it
    // stays.
    for (const int answer : {IDNO, IDYES}) {
        DriveAnswer(ASK_MESSAGE, answer, nullptr);
        ClickValue(3636);
        EXPECT_EQ(qmPropGetBool(hatch, 3636) != 0, answer == IDNO);
    }
}

TEST_F(PropwinTest, SomeColoursAreChosenFreely) {
    void* const tin = qmBlockAddTIN(model);
    // High enough for all the rows down to the colour, because ClickValue does not scroll.
    qmPropwinResize(values, 300, 0, 320, 1500);
    Select({tin});
    const int32_t before = Int(tin, 3863);
    Plan({[this] { Press(VK_ESCAPE); }});
    ClickValue(3863);
    EXPECT_EQ(Int(tin, 3863), before);
    DriveAnswer(ASK_DIALOG, IDOK, u"101=1\n102=2\n103=3");
    ClickValue(3863);
    // The field 101 goes into the lowest byte and 103 into the highest: 1 + 2 * 256 + 3 * 65536.
    EXPECT_EQ(Int(tin, 3863), 0x030201);
}

TEST_F(PropwinTest, ListsOpenAtOnceWithThousandsOfLayers) {
    for (int i = 0; i < 5000; ++i) qmDrwAddLayer(drawing, FormatText(u"Layer %d", i).c_str(), u"", nullptr, 25);
    void* const line = qmBlockAddLine(model, 0, 0, 9, 9);
    Select({line});
    ClickValue(3013);
    // The 5000 that were added, and layer 0.
    EXPECT_EQ(Items(702).size(), 5001u);
    Keys({VK_END, VK_RETURN});
    // Names are sorted as text, where 999 stands behind 4999 because 9 is greater than 4.
    EXPECT_EQ(Str(line, 3013), u"Layer 999");
}

TEST_F(PropwinTest, AnOpenListOutlivesWhatItChoosesFrom) {
    // The window goes last, since every round begins by choosing a view in it. The drawing is
    // replaced at once, so the next round has one.
    const std::function<void()> ends[] = {
        [this] { qmBlockClear(model, nullptr); },
        [this] { qmWndSelectView(window, nullptr); },
        [this] { qmDeleteDrawing(std::exchange(drawing, qmCreateDrawing())); },
        [this] { qmDeleteWindow(std::exchange(window, nullptr)); },
    };
    for (const auto& end : ends) {
        model = qmDrwGetFirstObject(drawing, 5);
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
        Select({qmBlockAddLine(model, 0, 0, 9, 9)});
        ClickValue(3003);
        ASSERT_TRUE(Child(702));
        end();
        // The keys arrive when the choice has lost its object. They must find no list that could
        // still store something.
        Keys({VK_UP, VK_RETURN});
        EXPECT_FALSE(Child(702));
    }
}

/// One of each kind takes whatever its rows let pass, and can be shown and saved afterwards.
TEST_F(PropwinTest, AnythingCanBeTypedForAnyKind) {
    qmDrwLoad(drawing, std::filesystem::path(TEST_DATA "/drawings/kinds.qmt").u16string().c_str(), nullptr, window);
    model = qmDrwGetFirstObject(drawing, 5);
    qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    QmDbView& shown = *KwFromHandle<QmWindow>(window, SignWindow)->view;
    std::vector<void*> entities;
    // Gathered beforehand, so that the loop doesn't depend on how the edits change the chain of
    // entities.
    for (void* entity = qmBlockGetFirstEnt(model); entity; entity = qmBlockGetNextEnt(model, entity))
        entities.push_back(entity);
    for (void* const entity : entities) {
        qmBlockUnselect(model);
        qmBlockSelectEnt(model, entity, 1);
        for (const char16_t* const text : {u"0", u"-1", u"1e-17", u"1e17", u"-1e300", u"2147483647"}) {
            std::vector<QmPropDesc> rows;
            // Hides the fixture's member of the same name, which is why the update below is
            // written with this.
            QmSelRows values(shown);
            values.Choose(values.ListKinds()[0].type);
            for (QmPropDesc row; values.GetSelPropDesc(static_cast<int>(rows.size()), row);) rows.push_back(row);
            for (const QmPropDesc& row : rows) {
                if (row.read_only || !row.id) continue;
                SCOPED_TRACE(ToUtf8(row.name) + " " + ToUtf8(text));
                // Built again for each value, as the one before may have changed which rows there
                // are, or left nothing selected.
                QmSelRows now(shown);
                if (now.ListKinds().empty()) break;
                now.Choose(now.ListKinds()[0].type);
                now.PropSetSelValue(row.id, text);
                qmPropwinUpdate(this->values, 0);
                Rest();
            }
        }
    }
    // Shows that none of the values has left the drawing in a state that can't be saved.
    EXPECT_EQ(qmDrwSave(drawing, (engine.folder / "a.qmd").u16string().c_str(), 0, nullptr), 1);
    EXPECT_EQ(qmGetErrorCode(), 0);
}

TEST_F(PropwinTest, SurvivesWhatHostsDeleteMeanwhile) {
    // Each is run in the middle of storing a value. The property window itself is destroyed last,
    // because the loop makes a new window and drawing but not a new frame.
    const std::function<void()> ends[] = {
        [this] { qmBlockClear(model, nullptr); },
        [this] { qmWndSetPropwin(window, nullptr); },
        [this] { qmPropwinUpdate(values, 1); },
        [this] { qmDeleteWindow(std::exchange(window, nullptr)); },
        [this] { qmDeleteDrawing(std::exchange(drawing, nullptr)); },
        [this] { DestroyWindow(frame); },
    };
    engine.RecordEvents();
    for (const auto& end : ends) {
        void* const lines[] = {qmBlockAddLine(model, 0, 0, 9, 9), qmBlockAddLine(model, 0, 0, 5, 9)};
        Select({lines[0], lines[1]});
        qmWndSetPropwin(window, values);
        Rest();
        bool done = false;
        engine.during = [&](const FiredEvent& event) {
            // Acts on the first change of the scale and no other: the second line, or the ending
            // itself, may fire again. The name is compared first, so other events don't use up the
            // flag.
            if (event.what != "EntProp 3015" || std::exchange(done, true)) return;
            end();
        };
        ClickRow(ScaleRow);
        TypeText(u"4");
        Keys({VK_RETURN});
        // Without this the test would pass even if the value had never been stored.
        EXPECT_TRUE(done);
        // The function refers to locals of this round and must not outlive them.
        engine.during = nullptr;
        Rest();
        if (!window) window = qmCreateWindow(host, 0, 0, 0, 240, 120);
        if (!drawing) drawing = qmCreateDrawing();
        model = qmDrwGetFirstObject(drawing, 5);
        qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    }
}

TEST_F(PropwinTest, IsEmptyWithoutADrawing) {
    Select({qmBlockAddLine(model, 0, 0, 9, 9)});
    qmWndSetPropwin(window, nullptr);
    qmDeleteWindow(std::exchange(window, nullptr));
    Rest();
    // Unlike a drawing with nothing selected, no drawing at all leaves the combo box without any
    // entry.
    EXPECT_TRUE(Items(701).empty());
    SavePicture(host, "properties none");
    // A size of nothing, then a usable one: the layout has to bear both while there is nothing to
    // show.
    qmPropwinResize(values, 0, 0, 0, 0);
    Rest();
    qmPropwinResize(values, 0, 0, 300, 200);
    Rest();
}

}  // namespace
