// blocks_test.cpp: how blocks are made, looked through, brought in from other drawings, and inserted.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "database/block_table.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "platform/windows/message.h"

namespace {

// The tests act on the drawing through its handle, as a host does, and look at the outcome in the
// objects behind it.
class BlocksTest : public DialogScene {
protected:
    // Bound while the fixture is being constructed, so the base class must have made the drawing
    // by then.
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);

    // Finds a block that is marked as deleted too, so a hit alone doesn't prove that the block is
    // still in use.
    QmDbBlock* Find(const char16_t* name) const { return plan.blocks->FindByName(name); }
    /// With a circle in it.
    void* Add(const char16_t* name, double radius = 1) const {
        void* const block = qmDrwAddBlock(drawing, name, 0, 0);
        qmBlockAddCircle(block, 0, 0, radius, 0);
        return block;
    }
    // The dialogs run inside the command, so the steps have to be planned before it. When Open
    // returns they are closed and the results can be looked at.
    void Open(int32_t command, std::vector<std::function<void()>> steps, int32_t parameter = 0) {
        Plan(std::move(steps));
        qmWndExeCommand(window, command, parameter);
    }
    // The cast is not checked, so the number must be that of a grid. Numbers belong to the dialog
    // in front: 103 is the list of blocks in one and a text or a button in others.
    static CKwGrid& GetGrid(int id = 103) { return *static_cast<CKwGrid*>(Control::Find(GetField(id))); }
    static void Choose(const char16_t* name) { GetGrid().ChooseValue(name); }
    static bool CanPress(int id) { return IsWindowEnabled(GetField(id)); }
    /// What was asked by message boxes.
    static std::u16string TakeMessages() {
        QUESTION question;
        std::u16string asked;
        // Each call takes one question off the record, so nothing is left for a second
        // TakeMessages. Questions of other kinds, such as for a file, are taken off as well but
        // not reported.
        while (DriveAsked(&question))
            if (question.kind == ASK_MESSAGE) asked += std::u16string(question.text) + u"|";
        return asked;
    }
};

/* Making them. */

TEST_F(BlocksTest, ABlockTakesThePlaceOfWhatItIsMadeOf) {
    Zoom();
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    qmBlockSelectEnt(model, line, 1);
    Open(508, {[&] {
                   SavePicture(GetDialog(), "define a block");
                   EXPECT_EQ(GetText(110), u"1 objects selected");
                   Type(101, u"Beam"), Type(112, u"Made of one line");
                   PressButton(102);
               },
               [&] { Click(100, 100); },
               [&] {
                   // Zoom makes a pixel one unit, with y counted from the bottom of a view 120
                   // high. The click at (100, 100) is thus the point 100, 120 - 100 = 20.
                   EXPECT_EQ(GetText(103) + u" " + GetText(104), u"100.0000 20.0000") << "where it was clicked";
                   // The dialog went away for the click, and what was typed before must have come
                   // back with it.
                   EXPECT_EQ(GetText(101), u"Beam");
                   PressButton(IDOK);
               }});
    const QmDbBlock* const made = Find(u"Beam");
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetDescription(), u"Made of one line");
    EXPECT_EQ(made->base_x, 100);
    void* const reference = qmBlockGetLastEnt(model);
    EXPECT_EQ(Int(reference, 3025), 105);
    // 3026 tells whether an entity is deleted. Making the block deletes the line and puts the
    // reference in its place; undo turns both around.
    EXPECT_TRUE(qmPropGetBool(line, 3026));
    // One step takes back all that has changed in the drawing.
    qmWndExeCommand(window, 304, 0);
    EXPECT_FALSE(qmPropGetBool(line, 3026));
    EXPECT_TRUE(qmPropGetBool(reference, 3026));
}

TEST_F(BlocksTest, MoreCanBeSelectedBeforeTheBlockIsMade) {
    Zoom();
    // Stands at x 50 from y 10 to 100, so the click at (50, 60) hits it. The right click beside it
    // ends the selecting.
    qmBlockAddLine(model, 50, 10, 50, 100);
    // This line is picked on the screen and not selected by a call, so the view must show it
    // first.
    qmDrwRegenViews(drawing, nullptr);
    Open(508, {[&] {
                   EXPECT_EQ(GetText(110), u"No objects selected");
                   Type(101, u"Post");
                   PressButton(106);
               },
               [&] { Click(50, 60); }, [&] { RightClick(150, 60); },
               [&] {
                   EXPECT_EQ(GetText(110), u"1 objects selected");
                   // 107 keeps the objects: the block gets its own copy of the line, and no
                   // reference takes the line's place in the model space.
                   PressButton(107), PressButton(IDOK);
               }});
    ASSERT_TRUE(Find(u"Post"));
    EXPECT_EQ(Find(u"Post")->CountEntities(), 1u);
    EXPECT_EQ(plan.GetModelSpace()->CountNonErased(), 1u) << "the line is still there";
    EXPECT_EQ(plan.GetModelSpace()->selection.GetCount(), 0u);
}

TEST_F(BlocksTest, WhatCannotBecomeABlockIsRefused) {
    void *const a = Add(u"A"), *const b = Add(u"B");
    // B shows A, so an A made of a reference to B would hold itself by way of B.
    qmBlockAddBlockRef(b, a, 0, 0, 1, 0);
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    void* const reference = qmBlockAddBlockRef(model, b, 0, 0, 1, 0);
    // The order of the checks shows here. The name "a" also belongs to a block, but with nothing
    // selected the question about redefining isn't reached.
    const struct {
        const char* what;
        void* selected;
        const char16_t *name, *asked;
    } cases[] = {
        {"no name", line, u"", u"You must specify a block name|"},
        {"nothing to make it of", nullptr, u"a", u"Nothing selected for block\n\"a\"|"},
        {"it would hold itself, one level deeper", reference, u"A",
         u"Block \"A\" already exist.\n Do you want to redefine it?|Block \"A\" references itself.|"},
        {"no block of the user's", line, u"*Model_Space",
         u"Block \"*Model_Space\" already exist.\n Do you want to redefine it?|"
         u"Block \"*Model_Space\" references itself.|"},
    };
    for (const auto& [what, selected, name, asked] : cases) {
        // Leaving the dialog must have dropped the selection of the case before, or the second
        // case would still have the line to make a block of.
        if (selected) qmBlockSelectEnt(model, selected, 1);
        // One answer is laid ready for each message expected, counted by the bars. Yes goes on
        // from the question to the refusal, and it merely closes a plain message.
        for (const char16_t* at = asked; *at; ++at)
            if (*at == u'|') DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
        Open(508, {[&, name = name] {
                 Type(101, name);
                 PressButton(IDOK);
                 // A refusal must leave the dialog open, so that the input can be corrected.
                 EXPECT_TRUE(GetDialog());
                 Press(VK_ESCAPE);
             }});
        EXPECT_EQ(TakeMessages(), asked) << what;
    }
    // Redefining was agreed to, and yet A has only its circle, and the model space still has the
    // line and the reference.
    EXPECT_EQ(Find(u"A")->CountEntities(), 1u);
    EXPECT_EQ(plan.GetModelSpace()->CountNonErased(), 2u);
}

TEST_F(BlocksTest, ChoosingABlockToRedefineBringsWhatItWasMadeWith) {
    qmPropPutStr(Add(u"Valve"), 1003, u"Old");
    // Three different values, so that mixed-up coordinates would be noticed: the dialog must show
    // 4 for y.
    Find(u"Valve")->SetBasePoint(3, 4, 5);
    Open(508, {[&] {
                   FocusControl(GetField(101));
                   // The arrow key in the name field picks the first block of the list, here the
                   // only one.
                   Press(VK_DOWN);
               },
               [&] {
                   EXPECT_EQ(GetText(101) + u" " + GetText(112) + u" " + GetText(104), u"Valve Old 4.0000");
                   Press(VK_ESCAPE);
               }});
}

/* Looking through them. */

TEST_F(BlocksTest, OnlyWhatIsTypedBecomesTheComment) {
    const std::u16string comment(600, u'x'), long_name(45, u'B');
    qmPropPutStr(Add(u"A"), 1003, comment.c_str());
    Add(long_name.c_str());
    Open(509, {[&] {
             SavePicture(GetDialog(), "blocks");
             // Each choice puts the comment of a block into the field. Nothing is typed, so
             // nothing may be written back on leaving it: the 600 letters stay whole, and the
             // other block gets no comment.
             for (const char16_t* name : {u"A", long_name.c_str(), u"A"}) Choose(name);
             PressButton(111);
         }});
    EXPECT_EQ(Find(u"A")->GetDescription(), comment);
    EXPECT_EQ(Find(long_name.c_str())->GetDescription(), u"");

    Open(509, {[&] {
             Choose(long_name.c_str());
             EXPECT_EQ(GetText(124), long_name) << "the list may show less of it";
             // Kept as soon as another block is chosen, with its percent sign as it is. The text
             // typed after that is still in the field when Escape closes the dialog, so it is
             // dropped.
             Type(124, u"100 % typed");
             Choose(u"A");
             Type(124, u"lost");
             Press(VK_ESCAPE);
         }});
    EXPECT_EQ(Find(long_name.c_str())->GetDescription(), u"100 % typed");
    EXPECT_EQ(Find(u"A")->GetDescription(), comment);
}

TEST_F(BlocksTest, ABlockInUseCannotBeDeleted) {
    qmBlockAddBlockRef(model, Add(u"Used"), 0, 0, 1, 0);
    Add(u"Free"), Add(u"Other"), Add(u"*Hidden");
    Options->show_hidden_blocks = false;
    Open(509, {[&] {
                   // Used, Free and Other; the block with a star is left out as long as hidden
                   // blocks aren't shown.
                   EXPECT_EQ(GetGrid().GetCount(), 3);
                   EXPECT_EQ(GetText(107) + u" " + GetText(105), u"1 0");
                   Choose(u"Used");
                   EXPECT_FALSE(CanPress(115));
                   Choose(u"Free");
                   PressButton(115);
               },
               [&] { PressButton(IDOK); },
               [&] {
                   // Deleting only marks the block. It can still be found by its name, while the
                   // list has two rows instead of three.
                   EXPECT_TRUE(Find(u"Free")->IsMarked());
                   EXPECT_EQ(GetGrid().GetCount(), 2);
                   // The message with the number comes up during the next step, so its answer has
                   // to be waiting before that.
                   DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
                   PressButton(115);
               },
               [&] { PressButton(103), PressButton(IDOK); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(TakeMessages(), u"3 blocks have been deleted|");
    // The block that is in use survives the deletion of all others and is the active one
    // afterwards.
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"Used"));
}

TEST_F(BlocksTest, ADeletedBlockComesBackWithWhatShowsIt) {
    void* const reference = qmBlockAddBlockRef(model, Add(u"A"), 0, 0, 1, 0);
    // The reference goes first, so that nothing shows the block when it is deleted.
    qmPropPutBool(reference, 3026, 1);
    QmDbBlock* const deleted = Find(u"A");
    deleted->SetMarked(true);
    // Its name is free.
    QmDbBlock* const other = plan.blocks->Add(u"A");
    ASSERT_TRUE(other && other != deleted);
    // The reference belongs to the deleted block and not to the new one of that name. Bringing it
    // back needs the old block again, also after the drawing has been saved and loaded.
    qmPropPutBool(reference, 3026, 0);
    const std::u16string file = (engine.folder / "plan.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
    // Asked for anew, as the load has replaced what the drawing held.
    void* const first = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
    ASSERT_TRUE(first);
    EXPECT_FALSE(qmPropGetBool(first, 3026));
}

TEST_F(BlocksTest, NoTwoBlocksHaveOneName) {
    Add(u"A"), Add(u"B");
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open(509, {[&] {
                   Choose(u"A");
                   PressButton(112);
               },
               [&] {
                   EXPECT_EQ(GetText(102), u"A");
                   // There is a B, and case makes no difference, so this is refused. The dialog
                   // for the name stays open, and the next step can try C in it.
                   Type(102, u"b"), PressButton(IDOK);
               },
               [&] { Type(102, u"C"), PressButton(IDOK); }, [&] { PressButton(111); }});
    EXPECT_EQ(TakeMessages(), u"The specified block name already exist|");
    EXPECT_TRUE(Find(u"C") && !Find(u"A"));
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"C"));
}

/// The host may do so from a timer.
TEST_F(BlocksTest, MayGoWhileTheirDialogIsOpen) {
    // The buttons for renaming, editing, deleting and inserting, all of which need a block.
    for (const int button : {112, 113, 115, 116}) {
        SCOPED_TRACE(button);
        void* const block = Add(u"A");
        Open(509, {[&] {
                       // The list still shows A when the button is pressed, so the press itself
                       // has to find out that the block has gone.
                       qmDrwDeleteObject(drawing, block);
                       PressButton(button);
                   },
                   [&] {
                       EXPECT_FALSE(CanPress(button)) << "there is nothing to do that to";
                       Press(VK_ESCAPE);
                   }});
    }
    // Renaming and deleting open a dialog of their own. Here the block goes while that one is
    // open, and its OK must then do nothing.
    for (const int button : {112, 115}) {
        SCOPED_TRACE(button);
        void* const block = Add(u"A");
        Open(509, {[&] { PressButton(button); },
                   [&] {
                       qmDrwDeleteObject(drawing, block);
                       PressButton(IDOK);
                   },
                   [&] { Press(VK_ESCAPE); }});
        EXPECT_FALSE(Find(u"A"));
    }
}

/* Out of other drawings. */

/// With blocks of other sizes.
class FromFile : public BlocksTest {
protected:
    const std::u16string file = (engine.folder / "symbols.qmd").u16string();

    void Save(std::initializer_list<const char16_t*> names) const {
        void* const other = qmCreateDrawing();
        // The radius is 50 where Add gives 1, so GetRadius tells whether a block came out of the
        // file or was there before.
        for (const char16_t* name : names) qmBlockAddCircle(qmDrwAddBlock(other, name, 0, 0), 0, 0, 50, 0);
        // Gives the drawing itself something to show when all of it is brought in as one block.
        qmBlockAddLine(qmDrwGetFirstObject(other, 5), 0, 0, 1, 1);
        ASSERT_EQ(qmDrwSave(other, file.c_str(), 0, nullptr), 1);
        qmDeleteDrawing(other);
    }
    static void PressAdd(const std::u16string& from) {
        // The file is asked for while the button is being pressed, so the answer must be waiting.
        DriveAnswer(ASK_OPEN_FILE, 1, from.c_str());
        PressButton(114);
    }
    // For a block that exists and begins with a circle; neither is checked.
    double GetRadius(const char16_t* block) const { return Real(Find(block)->GetFirst(), 3204); }
};

TEST_F(FromFile, EachTimeAsksAnewWhetherToRedefine) {
    Save({u"X", u"Y", u"*U1"});
    int questions = 0;
    for (const char16_t* name : {u"X", u"Y"}) {
        Add(name);
        Open(509, {[&] { PressAdd(file); },
                   [&, name = name] {
                       // Four rows for three blocks: the first stands for the drawing as a whole.
                       EXPECT_EQ(GetText(103), u"1/4");
                       GetGrid(104).ChooseValue(name);
                       // Return in this column marks the row as one to bring in, and the count in
                       // 102 then says 1.
                       GetGrid(104).ChooseColumn(1);
                       GetGrid(104).Focus();
                       Press(VK_RETURN);
                   },
                   [&] {
                       SavePicture(GetDialog(), "blocks of a file");
                       EXPECT_EQ(GetText(102), u"1");
                       PressButton(IDOK);
                   },
                   [&, name = name] {
                       ++questions;
                       EXPECT_EQ(GetText(101), u"Block \"" + std::u16string(name) +
                                                   u"\" already exist.\nDo you want to redefine it?");
                       PressButton(903);
                   },
                   [&] { PressButton(111); }});
        // The block made by Add had radius 1, so 50 proves that the one of the file has replaced
        // it.
        EXPECT_EQ(GetRadius(name), 50);
        EXPECT_EQ(plan.blocks->GetActive(), Find(name));
    }
    // The answer of the first round must not be remembered in the second, so both have to ask.
    EXPECT_EQ(questions, 2);
}

TEST_F(FromFile, AllOfADrawingBecomesOneBlock) {
    Save({u"X", u"Y"});
    Open(509, {[&] { PressAdd(file); },
               [&] {
                   // No name is chosen before, so the mark goes to the first row, the drawing as a
                   // whole. The block is called symbols after the file, and X and Y don't come
                   // along, as nothing in the model space shows them.
                   GetGrid(104).ChooseColumn(1);
                   GetGrid(104).Focus();
                   Press(VK_RETURN);
               },
               [&] { PressButton(106), PressButton(IDOK); }, [&] { PressButton(111); }});
    EXPECT_TRUE(Find(u"symbols") && !Find(u"X"));

    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    const std::u16string missing = (engine.folder / "missing.qmd").u16string();
    Open(509, {[&] { PressAdd(missing); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(TakeMessages(), u"Can't open file\n" + missing + u"|");
}

/// A drawing of a valve may show a block "Valve". Who keeps his own loses nothing.
TEST_F(FromFile, ADrawingThatShowsABlockOfItsNameIsRefused) {
    // Yes and No are buttons of the question about redefining. Ask is the mode that makes the
    // calls from the host put the same question.
    enum { Yes = 902, No = 904, Ask = 2 };
    void* const other = qmCreateDrawing();
    void* const symbol = qmDrwAddBlock(other, u"Symbols", 0, 0);
    qmBlockAddCircle(symbol, 0, 0, 50, 0);
    // From a file called symbols.qmd the drawing becomes a block "symbols". This reference to
    // "Symbols" inside it would then show the very block that holds it, as case makes no
    // difference.
    qmBlockAddBlockRef(qmDrwGetFirstObject(other, 5), symbol, 0, 0, 1, 0);
    ASSERT_EQ(qmDrwSave(other, file.c_str(), 0, nullptr), 1);
    // Goes all the way through the dialogs and returns the messages that came. The answers are put
    // between the OK and the closing of the list, where the question appears; without a block of
    // that name there is no question, and none are given.
    const auto add_by_dialog = [&](std::vector<std::function<void()>> answers) {
        DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
        std::vector<std::function<void()>> steps = {[&] { PressAdd(file); },
                                                    [&] {
                                                        GetGrid(104).ChooseColumn(1);
                                                        GetGrid(104).Focus();
                                                        Press(VK_RETURN);
                                                    },
                                                    [&] { PressButton(IDOK); }};
        steps.insert(steps.end(), answers.begin(), answers.end());
        steps.emplace_back([&] { PressButton(111); });
        Open(509, steps);
        return TakeMessages();
    };
    const std::u16string refusal = u"Block \"symbols\" references itself.|";
    EXPECT_EQ(add_by_dialog({}), refusal);
    EXPECT_FALSE(Find(u"symbols"));

    void* const own = Add(u"Symbols");
    const std::pair<const char*, std::function<void()>> answers[] = {
        {"yes", [] { PressButton(Yes); }}, {"no", [] { PressButton(No); }}, {"cancel", [&] { Press(VK_ESCAPE); }}};
    for (const auto& [name, answer] : answers) {
        SCOPED_TRACE(name);
        // Compares pointers and not texts, which works because name was taken from the same array.
        const bool replaces = name == answers[0].first;
        // Only yes gets as far as the refusal. With no or Escape the own block is kept, and there
        // is nothing to report.
        EXPECT_EQ(add_by_dialog({answer}), replaces ? refusal : u"");
        // The same by calls from the host: out of the open drawing with a name given, and out of
        // the file with none, where the name of the file serves.
        const std::function<void*()> ways[] = {
            [&] { return qmDrwAddBlockFromDrw(drawing, u"Symbols", other, Ask, nullptr); },
            [&] { return qmDrwAddBlockFile(drawing, nullptr, file.c_str(), Ask, nullptr); },
        };
        for (const auto& add : ways) {
            Plan({answer});
            // Keeping the own block counts as an answer and returns its handle. Only the refusal
            // returns null.
            EXPECT_EQ(add(), replaces ? nullptr : own);
        }
        EXPECT_EQ(GetRadius(u"Symbols"), 1);
    }
    // The block is deleted while the question about it is open. No would return the own block, but
    // there is none any more.
    Plan({[&] { qmDrwDeleteObject(drawing, own), PressButton(No); }});
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Symbols", other, Ask, nullptr), nullptr) << "it has gone meanwhile";
    qmDeleteDrawing(other);
}

/* Inserting them. */

class InsertTest : public BlocksTest {
protected:
    /// With circles that reach 10 units far.
    void* const valve = Add(u"Valve", 10);

    InsertTest() { Zoom(); }

    void* GetLast() const { return qmBlockGetLastEnt(model); }
    // Point, both scales and the angle in radians. Six digits hide the rounding: 90 degrees come
    // out as 1.5708.
    std::string Describe(void* reference) const {
        char text[100];
        std::snprintf(text, sizeof text, "%.6g,%.6g x%.6g,%.6g @%.6g", Real(reference, 3532), Real(reference, 3533),
                      Real(reference, 3536), Real(reference, 3537), Real(reference, 3540));
        return text;
    }
    // What is checked is left to be shown on the screen: 103 the point, 107 the scale, 112 the
    // angle. Pressing turns a check around, so that is done only where it isn't yet as wanted.
    static void Leave(std::initializer_list<int> checked) {
        for (const int id : {103, 107, 112}) {
            const bool on = std::find(checked.begin(), checked.end(), id) != checked.end();
            if (GetText(id) != (on ? u"1" : u"0")) PressButton(id);
        }
    }
};

TEST_F(InsertTest, TheHostRepeatsAnInsertion) {
    qmPropPutHandle(nullptr, 5301, valve);
    // As the outcome shows, these are the point, the scale for both directions and the angle in
    // radians.
    for (const auto& [id, value] : {std::pair(5302, 10.0), {5303, 20.0}, {5304, 2.0}, {5305, 0.5}})
        qmPropPutFloat(nullptr, id, value);
    for (const int id : {5306, 5307, 5308}) qmPropPutBool(nullptr, id, 0);
    // With 2 the command takes everything from the properties and opens no dialog, so no steps are
    // planned.
    EXPECT_EQ(qmWndExeCommand(window, 214, 2), 1);
    EXPECT_EQ(Describe(GetLast()), "10,20 x2,2 @0.5");
    EXPECT_EQ(qmPropGetHandle(nullptr, 5309), GetLast());
    qmWndExeCommand(window, 304, 0);
    // The undone reference is still the last entity, only marked as deleted.
    EXPECT_TRUE(qmPropGetBool(GetLast(), 3026));

    qmPropPutFloat(nullptr, 5304, 1e17);
    qmWndExeCommand(window, 214, 2);
    EXPECT_EQ(Describe(GetLast()), "10,20 x1,1 @0.5") << "no reference is as large as that";

    // A block of another drawing can't be meant here.
    void* const other = qmCreateDrawing();
    qmPropPutHandle(nullptr, 5301, qmDrwAddBlock(other, u"Pump", 0, 0));
    for (int i = 0; i < 2; ++i) {
        qmWndExeCommand(window, 214, 2);
        EXPECT_EQ(static_cast<QmDbEntity*>(GetLast())->GetReferencedBlock(), Find(u"Valve"));
        // The second round finds a handle whose drawing has gone. Both times the command must see
        // that the block is none of this drawing's and take Valve.
        if (i == 0) qmDeleteDrawing(other);
    }
}

TEST_F(InsertTest, WhatTheDialogLeavesIsShownOnTheScreen) {
    Open(214,
         {[&] {
              SavePicture(GetDialog(), "insert a block");
              Type(113, u"90");
              Leave({103, 107});
              // What is left to the screen can't be typed as well.
              EXPECT_FALSE(CanPress(104) || CanPress(108) || CanPress(111));
              PressButton(IDOK);
          },
          [&] { Click(100, 60); }, [&] { Move(120, 60); },
          [&] {
              SavePicture(host, "inserting a block");
              // The valve reaches 10 units, so the mouse 20 away from the point means a scale of
              // 2, and the circle passes at y 60 - 20 = 40. The pixels beside it allow for
              // rounding. The click 30 away then makes the scale 3.
              EXPECT_TRUE(Pixel(100, 39) | Pixel(100, 40) | Pixel(100, 41)) << "twice as large";
              Click(130, 60);
          }},
         1);
    EXPECT_EQ(Describe(GetLast()), "100,60 x3,3 @1.5708");
    void* const placed = GetLast();
    Open(214, {[&] {
                   EXPECT_EQ(GetText(104) + u" " + GetText(108), u"100.0 3.0") << "as the last one";
                   Leave({103});
                   PressButton(IDOK);
               },
               [&] { RightClick(50, 50); }});
    EXPECT_EQ(GetLast(), placed) << "nothing is left of one that was not placed";
    Open(214, {[&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(GetLast(), placed);
}

TEST_F(InsertTest, WhatFollowsTheMouseIsWhatComes) {
    // Lies on the x axis and reaches to one side only, so the place where it is seen tells the
    // angle.
    qmBlockAddLine(qmDrwAddBlock(drawing, u"Arrow", 0, 0), 0, 0, 40, 0);
    qmPropPutHandle(drawing, 518, Find(u"Arrow"));
    // In the middle of the arrow, with the point at (100, 60).
    const auto shows_arrow = [&](double angle) {
        // Scaled by 1.5 the arrow is 60 long, and its middle is 30 from the point. At 30 degrees
        // that is about (126, 45), as y runs downwards on the screen.
        const double x = 100 + 30 * std::cos(angle), y = 60 - 30 * std::sin(angle);
        // One of the nine pixels around that place is enough if it differs from the empty corner
        // at (1, 1), since a line may be drawn a pixel beside it.
        bool any = false;
        for (int i = 0; i < 9; ++i)
            any |= Pixel(static_cast<int>(x) - 1 + i % 3, static_cast<int>(y) - 1 + i / 3) != Pixel(1, 1);
        return any;
    };
    const double angle = Pi / 6;
    // A prompt beside the cursor could colour the pixels that are looked at.
    Options->cursor_prompt = 0;
    Open(214,
         {[&] {
              Leave({103});
              Type(104, u"0"), Type(113, u"30"), Type(108, u"1.5"), Type(109, u"-1");
              PressButton(IDOK);
          },
          [&] { Move(100, 60); },
          [&] {
              EXPECT_TRUE(shows_arrow(angle));
              // The negative y scale has to mirror the block before it is turned. The other way
              // round, the arrow would point downwards, at -30 degrees.
              EXPECT_FALSE(shows_arrow(-angle));
              Click(100, 60);
          }},
         1);
    Rest();
    // Now the reference itself is looked at, which must lie where the preview was.
    EXPECT_TRUE(shows_arrow(angle));
    EXPECT_EQ(Describe(GetLast()), "100,60 x1.5,-1 @0.523599");
}

TEST_F(InsertTest, WithTheDialogAloneItIsPlacedAtOnce) {
    Add(u"Pump");
    Open(214, {[&] {
             Leave({});
             Type(101, u"Pump");
             Type(104, u"7"), Type(106, u"3");
             // Ties the y scale to that of x: 109 then follows what is typed into 108 and can't be
             // changed itself.
             PressButton(111);
             Type(108, u"-2");
             EXPECT_EQ(GetText(109), u"-2.0");
             EXPECT_FALSE(CanPress(109));
             PressButton(IDOK);
         }},
         1);
    EXPECT_EQ(Describe(GetLast()), "7,0 x-2,-2 @0");
    EXPECT_EQ(Real(GetLast(), 3035), 3);
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"Pump"));
    Open(214, {[&] { Type(101, u"Valve"), Press(VK_ESCAPE); }});
    // Only OK makes the block chosen in the dialog the active one.
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"Pump"));
}

TEST_F(InsertTest, PartsComeAndGoInOneStep) {
    Open(214, {[&] {
             Leave({});
             PressButton(114);
             PressButton(IDOK);
         }},
         1);
    // The reference is made first and is still the first entity, though it is deleted once its
    // parts have been placed.
    void *const part = GetLast(), *const reference = qmBlockGetFirstEnt(model);
    // The tens stand for the reference and the ones for the part: 1 is the part alone and 0
    // neither. A reference that came back with undo or redo would show as 10 or 11.
    const auto shown = [&] { return !qmPropGetBool(part, 3026) + 10 * !qmPropGetBool(reference, 3026); };
    EXPECT_EQ(Int(part, 3025), 103);
    EXPECT_EQ(shown(), 1);
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(shown(), 0);
    qmWndExeCommand(window, 305, 0);
    EXPECT_EQ(shown(), 1);
}

TEST_F(InsertTest, NoBlockIsInsertedIntoItself) {
    // Opens the chosen block for editing, so the view shows Valve instead of the model space.
    Open(509, {[&] { PressButton(113); }});
    EXPECT_EQ(plan.views->GetFirst()->block, Find(u"Valve"));
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open(509, {[&] { PressButton(116); }});
    EXPECT_EQ(TakeMessages(), u"Can't insert this block at 'Edit Block' mode|");
    EXPECT_EQ(Find(u"Valve")->CountEntities(), 1u);
    Open(509, {[&] { PressButton(111); }});
    EXPECT_EQ(plan.views->GetFirst()->block, plan.GetModelSpace()) << "the block is no longer edited";
}

TEST_F(InsertTest, AHiddenBlockIsTheOneThatWasChosen) {
    Add(u"*U1");
    Options->show_hidden_blocks = true;
    // Valve is there too, so a command that passed over names with a star would take the wrong
    // block.
    Open(509, {[&] { Choose(u"*U1"), PressButton(116); }, [&] { Leave({}), PressButton(IDOK); }});
    EXPECT_EQ(static_cast<QmDbEntity*>(GetLast())->GetReferencedBlock(), Find(u"*U1"));
    Open(509, {[&] { Choose(u"*U1"), PressButton(113); }});
    EXPECT_EQ(plan.views->GetFirst()->block, Find(u"*U1"));
}

TEST_F(InsertTest, FromTheListOfBlocks) {
    Open(509, {[&] { PressButton(116); },
               [&] {
                   Leave({103});
                   PressButton(102);
               },
               [&] {
                   // This list was opened by the insert dialog, which waits below it for a name.
                   EXPECT_FALSE(CanPress(113) || CanPress(116)) << "only to choose one";
                   PressButton(111);
               },
               [&] { PressButton(IDOK); }, [&] { Click(10, 10); }});
    // The click was at y 10 from the top, so 120 - 10 = 110.
    EXPECT_EQ(Describe(GetLast()), "10,110 x1,1 @0");
}

TEST_F(BlocksTest, WithoutBlocksThereIsNothingToInsert) {
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    qmWndExeCommand(window, 214, 1);
    EXPECT_EQ(TakeMessages(), u"The drawing don't have blocks.|");
    EXPECT_EQ(plan.GetModelSpace()->CountEntities(), 0u);
    Open(509, {[&] {
             SavePicture(GetDialog(), "no blocks");
             for (const int id : {109, 112, 113, 115, 116, 124}) EXPECT_FALSE(CanPress(id)) << id;
             // Blocks out of a file can be brought in even when there are none yet.
             EXPECT_TRUE(CanPress(114));
             Press(VK_ESCAPE);
         }});
}

TEST_F(BlocksTest, LongNamesMakeNoWideDialogs) {
    const std::u16string name =
        u"Ball valve with electric actuator, flanged, PN 16, DN 80, with position switch and a heating jacket for the "
        u"cold months of the year";
    Add(name.c_str());
    // Measures the dialog in front, which must stay narrower than 750 pixels though the name has
    // well over a hundred letters.
    const auto check = [](const char* shown) {
        RECT place{};
        GetWindowRect(GetDialog(), &place);
        EXPECT_LT(place.right - place.left, 750) << shown;
        SavePicture(GetDialog(), shown);
    };
    // Insert, list and delete stand on top of each other, so it takes three Escapes to close them.
    Open(214,
         {[&] { check("insert a long name"), PressButton(102); },
          [&] { check("blocks with a long name"), PressButton(115); },
          [&] { check("delete a long name"), Press(VK_ESCAPE); }, [&] { Press(VK_ESCAPE); }, [&] { Press(VK_ESCAPE); }},
         1);
    Open(508, {[&] { check("define beside a long name"), Press(VK_ESCAPE); }});
}

}  // namespace
