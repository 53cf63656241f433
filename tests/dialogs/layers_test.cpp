// layers_test.cpp: the layers of a drawing in their dialogs, with filters, saved states and all that is chosen for them.
#include "tests/dialogs/dialog_scene.h"

#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "foundation/settings.h"
#include "platform/controls/tree_view.h"
#include "platform/system/clock.h"
#include "platform/windows/message.h"

namespace {

constexpr int WithFilters = 501, Plain = 502;

class LayersTest : public DialogScene {
protected:
    // Both references point into the drawing behind the handle, so they must not be used once a
    // test has deleted it. The order matters too, as the second is reached through the first.
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    QmDbLayerTable& layers = *plan.layers;

    /// Opens a dialog for a list of steps, in which each waits until all that came before is done.
    void Open(int32_t command, std::vector<std::function<void()>> steps) {
        // The steps have to be planned before the command runs: the dialog lives inside of that
        // call, and tests look at the results as soon as it returns.
        Plan(std::move(steps));
        qmWndExeCommand(window, command, 0);
    }
    // The cast isn't checked, so the id must belong to a grid of the dialog that is open at that
    // moment.
    static CKwGrid& GetGrid(int id = 159) { return *static_cast<CKwGrid*>(Control::Find(GetDlgItem(GetDialog(), id))); }
    static TreeView& GetTree() { return *static_cast<TreeView*>(Control::Find(GetDlgItem(GetDialog(), 108))); }
    // Several names are separated by tabs, as in "a\tb". The last one becomes the current row.
    static void Choose(const char16_t* names) { GetGrid().ChooseValue(names); }
    // The layer starts with colour 7 and the default lineweight. Without a linetype given it gets
    // Continuous, which the linetype test relies on.
    QmDbLayer* Add(const char16_t* name) const { return layers.Add(name, KwColorByBlock + 7, nullptr, LweightDefault); }
    QmDbLayer* Find(const char16_t* name) const { return layers.FindByName(name); }
    /// Enter on a cell of the current row does what a click does.
    void ClickCell(int column) {
        GetGrid().ChooseColumn(column);
        // The key goes to whatever has the focus, so the grid must have it before Enter is
        // pressed.
        GetGrid().Focus();
        Press(VK_RETURN);
    }
    /// What was asked by message boxes, each cut after so many letters.
    static std::u16string TakeMessages(size_t letters = 60) {
        // This empties the whole queue of questions and drops those that aren't messages, so a
        // later call sees only what was asked since.
        QUESTION question;
        std::u16string asked;
        while (DriveAsked(&question))
            if (question.kind == ASK_MESSAGE) asked += std::u16string(question.text).substr(0, letters) + u"|";
        return asked;
    }

    static constexpr int On = 2, Locked = 3, Color = 4, Linetype = 5, Lineweight = 6, Printed = 7;
};

TEST_F(LayersTest, MakesNewOnes) {
    Open(Plain, {[&] {
             // The two new layers are numbered by the dialog, and the last one made is still
             // selected when 106 makes it current. Confirming with 901 keeps all this.
             PressButton(104), PressButton(104), PressButton(106);
             EXPECT_EQ(GetText(107), u"Current Layer : Layer2");
             PressButton(901);
         }});
    void* const made = Find(u"Layer1");
    ASSERT_TRUE(made && Find(u"Layer2"));
    EXPECT_EQ(Int(made, 1132), -3);
    EXPECT_EQ(Int(made, 1127), 7);
    EXPECT_EQ(layers.active, Find(u"Layer2"));
    // In a read-only drawing the button must add nothing in either dialog. The count stays at 3:
    // "0", "Layer1" and "Layer2".
    plan.read_only = true;
    for (const int command : {Plain, WithFilters}) Open(command, {[&] { PressButton(104), Press(VK_ESCAPE); }});
    EXPECT_EQ(layers.GetCount(), 3u);
}

TEST_F(LayersTest, DeletesWhatNothingUses) {
    Add(u"Layer1"), Add(u"a");
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    // Layer "0" can't be deleted but doesn't hold back the other one, which goes when the dialog
    // is confirmed.
    Open(Plain, {[&] { Choose(u"0\tLayer1"), PressButton(105), PressButton(901); }});
    // 46 letters reach just to the first one of the next paragraph, so the explanation after it
    // isn't compared.
    EXPECT_EQ(TakeMessages(46), u"1 of the 2 selected layers was not deleted.\n\nT|");
    EXPECT_TRUE(Find(u"0") && !Find(u"Layer1"));

    // A mark doesn't outlive the dialog, and is looked at again in the end.
    Open(WithFilters, {[&] { Choose(u"a"), PressButton(105), Press(VK_ESCAPE); }});
    EXPECT_FALSE(Find(u"a")->IsMarked());
    void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
    Open(Plain, {[&] {
             Choose(u"a"), PressButton(105);
             // The layer is marked while unused and gets its first line afterwards. Confirming has
             // to check the use again, keep the layer and clear its mark.
             qmPropPutHandle(line, 3013, Find(u"a"));
             PressButton(901);
         }});
    ASSERT_TRUE(Find(u"a"));
    EXPECT_FALSE(Find(u"a")->IsMarked());

    // What is erased can come back.
    qmBlockSelectEnt(model, line, 1);
    qmWndExeCommand(window, 307, 0);
    Open(WithFilters, {[&] { Choose(u"a"), PressButton(105), PressButton(901); }});
    qmWndExeCommand(window, 304, 0);
    // The line's layer and the one found by name must be the same object, so a line that returns
    // never refers to a layer outside of the table.
    EXPECT_EQ(qmPropGetHandle(line, 3013), Find(u"a"));
}

TEST_F(LayersTest, AppliesWhileOpen) {
    Add(u"a");
    Open(Plain, {[&] {
             // 906 carries out the deletion and leaves the dialog open, unlike 901, which closes
             // it.
             Choose(u"a"), PressButton(105), PressButton(906);
             EXPECT_FALSE(Find(u"a"));
             EXPECT_TRUE(GetDialog());
             Press(VK_ESCAPE);
         }});
}

TEST_F(LayersTest, ChangesAllMarkedLayers) {
    Add(u"a"), Add(u"b"), Add(u"c");
    // The steps read the layers themselves and not the grid, because a click in a cell changes the
    // drawing at once, without any confirmation. Layer "c" is never chosen and shows that nothing
    // else is changed.
    const QmDbLayer *const a = Find(u"a"), *const b = Find(u"b"), *const c = Find(u"c"), *const current = Find(u"0");
    // The current one goes off only when the user says so.
    DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
    // Answers are used up in order: Yes for the click on all three layers, No for the click on "0"
    // alone.
    DriveAnswer(ASK_MESSAGE, IDNO, nullptr);
    Open(WithFilters, {[&] { Choose(u"a\tb"), ClickCell(Locked); },
                       [&] {
                           EXPECT_TRUE(!a->IsUnlocked() && !b->IsUnlocked() && c->IsUnlocked());
                           ClickCell(Printed);
                       },
                       [&] {
                           EXPECT_TRUE(!a->IsPrintable() && !b->IsPrintable() && c->IsPrintable());
                           // The question concerns only the current layer. "a" and "b" go off
                           // whatever the answer is.
                           Choose(u"0\ta\tb"), ClickCell(On);
                       },
                       [&] {
                           EXPECT_TRUE(!a->IsOn() && !b->IsOn() && current->IsOn()) << "Yes keeps it on";
                           Choose(u"0"), ClickCell(On);
                       },
                       [&] {
                           EXPECT_FALSE(current->IsOn());
                           Press(VK_ESCAPE);
                       }});
    // 22 letters are just "The current layer will". Two of them prove that one question was asked
    // for each click that included the current layer.
    EXPECT_EQ(TakeMessages(22), u"The current layer will|The current layer will|");
}

TEST_F(LayersTest, ChoosesColorsLinetypesAndLineweights) {
    plan.linetypes->Add(u"DASHED", u"A,1,-1", u"");
    Add(u"a"), Add(u"b");
    const QmDbLayer *const a = Find(u"a"), *const b = Find(u"b");
    // A click on the colour opens another dialog on top, so the next step already types into that
    // one. Its result goes to both chosen layers.
    Open(WithFilters, {[&] { Choose(u"a\tb"), ClickCell(Color); }, [&] { Type(113, u"1"), Press(VK_RETURN); },
                       [&] {
                           EXPECT_EQ(a->color, KwColorIndexed | 1);
                           EXPECT_EQ(b->color, KwColorIndexed | 1);
                           ClickCell(Lineweight);
                       },
                       [&] {
                           SavePicture(GetDialog(), "lineweight of a layer");
                           // New layers have the default lineweight, so the list opens there, and
                           // one step down reaches 0.00 mm.
                           EXPECT_EQ(GetText(105), u"Default");
                           Press(VK_DOWN);
                       },
                       [&] {
                           EXPECT_EQ(GetText(106), u"0.00 mm");
                           Press(VK_RETURN);
                       },
                       [&] {
                           EXPECT_EQ(a->lineweight, 0);
                           EXPECT_EQ(b->lineweight, 0);
                           ClickCell(Linetype);
                       },
                       // From Continuous to the next one.
                       [&] { Press(VK_DOWN); },
                       [&] {
                           SavePicture(GetDialog(), "select linetype");
                           Press(VK_RETURN);
                       },
                       [&] { Press(VK_ESCAPE); }});
    // Both rows are still chosen, yet only the current one, "b", gets the linetype. Colour and
    // lineweight went to both of them.
    EXPECT_EQ(b->linetype->GetName(), u"DASHED") << "the one that was clicked";
    EXPECT_EQ(a->linetype->GetName(), u"Continuous");
}

TEST_F(LayersTest, AreFoundByFilters) {
    Add(u"a"), Add(u"b");
    void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
    qmPropPutHandle(line, 3013, Find(u"b"));
    Open(WithFilters, {[&] {
                           // Each press adds a group with the next free number and selects it. The
                           // third one is empty, so it shows 0 of the layers "0", "a" and "b".
                           for (int i = 0; i < 3; ++i) PressButton(102);
                           EXPECT_EQ(GetText(111), u"Group Filter3 : 0 layers displayed of 3 total layers");
                           // 112 turns the filter round to what is not in the group: all 3 layers
                           // here. It has to be pressed again before the group is tested with a
                           // new layer.
                           PressButton(112);
                           EXPECT_EQ(GetText(111), u"Group Filter3 : 3 layers displayed of 3 total layers");
                           PressButton(112), PressButton(104);
                           EXPECT_EQ(GetText(111), u"Group Filter3 : 1 layers displayed of 4 total layers")
                               << "the new one joins";
                           // Only "b" counts as used, because the single line in the model was put
                           // on it.
                           GetTree().ChooseValue(u"All Used Layers");
                           EXPECT_EQ(GetText(111), u"All Used Layers : 1 layers displayed of 4 total layers");
                           GetTree().ChooseValue(u"Group Filter3");
                           GetTree().EditLabel(GetTree().GetSelected());
                           // These are key codes without Shift, so the label becomes "wall" in
                           // small letters.
                           for (const char key : {'W', 'A', 'L', 'L'}) Press(key);
                           Press(VK_RETURN);
                       },
                       [&] {
                           EXPECT_EQ(GetText(111), u"wall : 1 layers displayed of 4 total layers");
                           Press(VK_ESCAPE);
                       }});
    // Filters are changed at once, so the new groups, the new name and the current filter outlast
    // the Escape.
    EXPECT_TRUE(layers.filters.FindByName(u"Group Filter2") && !layers.filters.FindByName(u"Group Filter3"));
    // A group keeps the ids of its layers, here only that of the layer made while it was shown.
    EXPECT_EQ(layers.filters.FindCurrent()->layers, std::vector{Find(u"Layer1")->id});
}

TEST_F(LayersTest, AreCarriedIntoGroups) {
    Add(u"a"), Add(u"b");
    QmLayFilter* const group = layers.filters.AddChild(FilterGroup, u"Group");
    // From the row of "a" to one of the tree.
    const auto carry = [](int item) {
        const HWND grid = GetDlgItem(GetDialog(), 159), tree = GetDlgItem(GetDialog(), 108);
        // With a line height of 16 this is 16 + 8 + 18 + 9 = 51, a point inside the row of "a",
        // which comes after "0".
        const int row = Look::GetLineHeight() + 8 + 18 + 9;
        // Lines of the tree are 6 pixels higher than the text. With a line height of 16, item 2 is
        // met at 2 * 22 + 5 = 49.
        POINT at{60, item * (Look::GetLineHeight() + 6) + 5};
        ClientToScreen(tree, &at);
        // The grid gets all the mouse messages until the button is released, also those over the
        // tree, so the target has to be given in the grid's own coordinates.
        ScreenToClient(grid, &at);
        DriveClock(GetTickCount() + 1000);
        DriveMouse(grid, WM_LBUTTONDOWN, 100, row, 0);
        DriveMouse(grid, WM_MOUSEMOVE, 80, row, 0);
        DriveMouse(grid, WM_MOUSEMOVE, at.x, at.y, 0);
        DriveMouse(grid, WM_LBUTTONUP, at.x, at.y, 0);
    };
    // Item 0 shows all layers and takes none in, so the first drop must leave the group empty.
    // Item 2 is the group.
    Open(WithFilters, {[&] { Choose(u"a\tb"), carry(0); },
                       [&] {
                           EXPECT_TRUE(group->layers.empty());
                           carry(2);
                       },
                       [&] { Press(VK_ESCAPE); }});
    // Only the row of "a" was dragged, but all chosen layers went along with it.
    EXPECT_EQ(group->layers, (std::vector{Find(u"a")->id, Find(u"b")->id}));
}

TEST_F(LayersTest, JoinAGroupByWhatIsSelected) {
    Add(u"a"), Add(u"b"), Add(u"marked");
    QmLayFilter* const group = layers.filters.AddChild(FilterGroup, u"Group");
    layers.filters.SetCurrent(group);
    group->AddLayerId(Find(u"a")->id);
    // The line runs at the height of 60, where the clicks below look for it once the view is drawn
    // anew and zoomed.
    void* const line = qmBlockAddLine(model, 0, 60, 240, 60);
    qmPropPutHandle(line, 3013, Find(u"b"));
    qmDrwRegenViews(drawing, nullptr);
    Zoom();
    const auto choose = [&](const char16_t* item) {
        const HWND tree = GetDlgItem(GetDialog(), 108);
        // The menu answers by the number of its line.
        DriveAnswer(ASK_MENU, item[0] == u'A' ? 12 : 13, nullptr);
        // The third line of the tree, which is the group below the two filters for all and for
        // used layers.
        const int y = 2 * (Look::GetLineHeight() + 6) + 5;
        DriveMouse(tree, WM_RBUTTONDOWN, 60, y, 0);
        DriveMouse(tree, WM_RBUTTONUP, 60, y, 0);
    };
    Open(WithFilters, {[&] { GetTree().ChooseValue(u"All"), Choose(u"marked"), PressButton(105), choose(u"Add"); },
                       [&] {
                           // The dialog is away while something is selected in the drawing. Marks
                           // for deletion must live through that, as it comes back afterwards.
                           EXPECT_FALSE(GetDialog());
                           EXPECT_TRUE(Find(u"marked")->IsMarked());
                           // The left click selects the line and the right click ends the
                           // selection, after which the dialog opens again for the next step.
                           Click(100, 60), RightClick(100, 60);
                       },
                       [&] {
                           EXPECT_EQ(group->layers, (std::vector{Find(u"a")->id, Find(u"b")->id}));
                           choose(u"Replace");
                       },
                       [&] { RightClick(100, 60); },
                       [&] {
                           // Replacing leaves just the layer of the selected line, so "a" has
                           // dropped out.
                           EXPECT_EQ(group->layers, std::vector{Find(u"b")->id});
                           choose(u"Add");
                       },
                       [&] { Press(VK_ESCAPE); }});
    EXPECT_FALSE(Find(u"marked")->IsMarked()) << "never confirmed";

    // The host shows another drawing before anything is selected.
    void* const other = qmCreateDrawing();
    Open(WithFilters, {[&] { Choose(u"marked"), PressButton(105), choose(u"Replace"); },
                       [&] {
                           // The window now shows a view of the other drawing. Escape must still
                           // clear the mark in the drawing that the dialog was opened for.
                           qmWndSelectView(window, qmDrwGetFirstObject(other, 7));
                           Press(VK_ESCAPE);
                       }});
    EXPECT_FALSE(Find(u"marked")->IsMarked());
    qmDeleteDrawing(other);
}

TEST_F(LayersTest, KeepTheirStates) {
    Add(u"a");
    QmDbLayer* const a = Find(u"a");
    Open(WithFilters, {[&] { PressButton(103); },
                       [&] {
                           // Two states are saved under the first free numbers. After "Layer
                           // states 1" is removed with 103, the next one takes that number again
                           // and not 3.
                           PressButton(102), PressButton(102);
                           EXPECT_EQ(GetText(101), u"Layer states 2");
                           GetGrid(101).ChooseValue(u"Layer states 1");
                           PressButton(103), PressButton(102);
                           EXPECT_EQ(GetText(101), u"Layer states 1") << "its name is free again";
                           PressButton(105);
                       },
                       [&] {
                           SavePicture(GetDialog(), "layer states");
                           // The old name is replaced as a whole by the first letter typed, so "x"
                           // is all that is left of it.
                           Press('X'), Press(VK_RETURN);
                       },
                       [&] {
                           EXPECT_EQ(GetText(101), u"x");
                           // The colour changes after the states were saved. 104 brings back what
                           // was saved, colour 7, and Escape doesn't undo that.
                           a->SetColor(KwColorIndexed | 1);
                           PressButton(104);
                       },
                       [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(a->color, KwColorIndexed | 7);
}

TEST_F(LayersTest, LineweightsOfTheDrawing) {
    const int lineweight = 506;
    // The list has no entry for 17. It shows ByLayer instead, which must not be written back
    // unless somebody chooses it.
    plan.header.lineweight = 17;
    Open(lineweight, {[&] {
             EXPECT_EQ(GetText(101), u"ByLayer") << "what is not in the list";
             // 0.020 inches are 0.508 mm, and the entry for it is stored as 50.
             PressButton(103), PressButton(105), Type(104, u"0.020 \"");
             SavePicture(GetDialog(), "lineweights");
             EXPECT_EQ(GetText(107), u"Current Lineweight:  ByLayer");
             // 108 applies the 50 and moves the point to which Escape returns. The 100 chosen
             // afterwards is seen in the drawing at once but is taken back.
             PressButton(108), PressButton(102), Type(104, u"1.00 mm");
             EXPECT_EQ(plan.header.default_lineweight, 100);
             Press(VK_ESCAPE);
         }});
    EXPECT_EQ(plan.header.default_lineweight, 50) << "as it was applied last";
    EXPECT_FALSE(plan.header.show_lineweights);
    Open(lineweight, {[&] { PressButton(1); }});
    EXPECT_EQ(plan.header.lineweight, 17) << "not touched";
    Open(lineweight, {[&] { Type(101, u"0.25 mm"), PressButton(1); }});
    EXPECT_EQ(plan.header.lineweight, 25);
}

/// The host gets rid of everything while the dialog is open.
TEST_F(LayersTest, MayGoWhileTheyAreShown) {
    for (const int command : {Plain, WithFilters}) {
        // Layers without a name get numbers, which is how the step below can choose "Layer2" and
        // "Layer18".
        for (int i = 0; i < 20; ++i) layers.Add({}, 1, nullptr, 0);
        Open(command, {[&] {
                           SavePicture(GetDialog(), "layers that go");
                           // Ten times the layer after the first one is deleted, so the open grid
                           // has rows whose layers are gone when the next lines choose among them
                           // and click.
                           for (int i = 1; i < 20; i += 2) qmDrwDeleteObject(drawing, layers.GetFirst()->GetNext());
                           Choose(u"Layer2\tLayer18"), ClickCell(Locked);
                       },
                       [&] {
                           // All content is replaced under the open dialog. Painting, adding a
                           // layer and closing must still work after that.
                           qmDrwNew(drawing, u"", nullptr);
                           SavePicture(GetDialog(), "layers that are gone");
                           PressButton(104);
                           Press(VK_ESCAPE);
                       }});
        // It went with the old content.
        EXPECT_EQ(qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7)), 1);
    }
    // From inside of the events: first another layer that is to be locked, then the whole drawing.
    Add(u"a"), Add(u"b"), Add(u"c");
    const QmDbLayer* waits_for = Find(u"a");
    std::function<void()> act = [&] { qmDrwDeleteObject(drawing, Find(u"b")); };
    engine.RecordEvents();
    engine.during = [&](const FiredEvent&) {
        // The pointer is cleared before acting, because what is done here can fire events itself
        // and would otherwise start again.
        if (waits_for && !waits_for->IsUnlocked()) waits_for = nullptr, act();
    };
    // Locking "a" deletes "b" in the middle of the round. The round has to skip it and still reach
    // "c".
    Open(WithFilters, {[&] { Choose(u"a\tb\tc"), ClickCell(Locked); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_TRUE(!Find(u"b") && !Find(u"a")->IsUnlocked() && !Find(u"c")->IsUnlocked());
    // The menu over a filter does the same to all that pass it.
    Add(u"b");
    // "0" is locked through the filter's menu this time, and "b" goes while the layers of the
    // filter are being worked through.
    waits_for = Find(u"0");
    Open(WithFilters, {[&] {
                           const HWND tree = GetDlgItem(GetDialog(), 108);
                           DriveAnswer(ASK_MENU, 8, nullptr);
                           DriveMouse(tree, WM_RBUTTONDOWN, 60, 5, 0);
                           DriveMouse(tree, WM_RBUTTONUP, 60, 5, 0);
                       },
                       [&] { Press(VK_ESCAPE); }});
    EXPECT_TRUE(!Find(u"b") && !Find(u"0")->IsUnlocked());
    waits_for = Add(u"d");
    // The handle is set to null as the drawing goes, so nothing that reads it later can use the
    // deleted one.
    act = [&] { qmDeleteDrawing(std::exchange(drawing, nullptr)); };
    // There is no step to close the dialog: it has to go by itself, or the command would not
    // return.
    Open(WithFilters, {[&] { Choose(u"a\td"), ClickCell(Locked); }});
    EXPECT_FALSE(drawing || GetDialog()) << "nothing is left to show";
}

TEST_F(LayersTest, CanBeLookedAt) {
    const std::u16string long_name = u"Ground floor, walls that carry the load of what is above them ";
    for (int i = 0; i < 100; ++i) {
        // Every seventh layer, from 0 to 98, gets the long name. The layers chosen below are not
        // among them.
        QmDbLayer* const layer = Add((i % 7 ? FormatText(u"Layer %d", i) : long_name + FormatText(u"%d", i)).c_str());
        layer->SetColor(KwColorIndexed | static_cast<KwColor>(i + 1));
        // The remainder keeps the index within the first 24 entries however many layers are made.
        layer->SetLineweight(StandardLineweights[i % 24]);
        layer->SetVisible(i % 5);
        layer->SetLocked(i % 3 == 0);
        layer->SetPrintable(i % 4);
        // Twelve layers get a description far longer than any column, each filled with a single
        // letter.
        if (i % 9 == 0) layer->SetDescription(std::u16string(5000, char16_t(u'A' + i % 26)));
    }
    layers.filters.AddChild(FilterGroup, u"Electricity");
    layers.filters.AddChild(FilterGroup, long_name);
    Open(WithFilters, {[&] { Choose(u"Layer 1\tLayer 10\tLayer 11"), PressButton(105); },
                       [&] {
                           SavePicture(GetDialog(), "layers");
                           const HWND edge = GetDlgItem(GetDialog(), 109);
                           DriveMouse(edge, WM_LBUTTONDOWN, 2, 50, 0);
                           // The edge keeps following the mouse outside of itself: from 2 to -48
                           // it moves 50 pixels to the left, and the tree gets narrower by as
                           // much.
                           DriveMouse(edge, WM_MOUSEMOVE, -48, 50, 0);
                           DriveMouse(edge, WM_LBUTTONUP, -48, 50, 0);
                       },
                       [&] {
                           RECT tree{};
                           GetWindowRect(GetDlgItem(GetDialog(), 108), &tree);
                           EXPECT_EQ(tree.right - tree.left, 140);
                           // The new size is only announced here and is in effect by the next
                           // step, which takes the picture.
                           AddDeviceEvent({DeviceEvent::Moved, GetDialog(), {0, 0, 800, 500}});
                       },
                       [&] {
                           SavePicture(GetDialog(), "layers in a large window");
                           Press(VK_ESCAPE);
                       }});
    // The width of the tree is kept in the settings even when the dialog is left by Escape.
    EXPECT_EQ(Settings->dialogs[DialogLayerProperties].pane_width, 140);
    Open(Plain, {[&] {
             SavePicture(GetDialog(), "layers without filters");
             Press(VK_ESCAPE);
         }});
}

}  // namespace
