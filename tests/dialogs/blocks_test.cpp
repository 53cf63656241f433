// blocks_test.cpp: how blocks are made, looked through, brought in from other drawings, and inserted.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "database/block_table.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "platform/message.h"

namespace {

class BlocksTest : public DialogScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);

    QmDbBlock* Find(const char16_t* name) const { return plan.blocks->FindByName(name); }
    /// With a circle in it.
    void* Add(const char16_t* name, double radius = 1) const {
        void* const block = qmDrwAddBlock(drawing, name, 0, 0);
        qmBlockAddCircle(block, 0, 0, radius, 0);
        return block;
    }
    void Open(int32_t command, std::vector<std::function<void()>> steps, int32_t parameter = 0) {
        Plan(std::move(steps));
        qmWndExeCommand(window, command, parameter);
    }
    static CKwGrid& GetGrid(int id = 103) { return *static_cast<CKwGrid*>(Control::Find(GetField(id))); }
    static void Choose(const char16_t* name) { GetGrid().ChooseValue(name); }
    static bool CanPress(int id) { return IsWindowEnabled(GetField(id)); }
    /// What was asked by message boxes.
    static std::u16string TakeMessages() {
        QUESTION question;
        std::u16string asked;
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
                   EXPECT_EQ(GetText(103) + u" " + GetText(104), u"100.0000 20.0000") << "where it was clicked";
                   EXPECT_EQ(GetText(101), u"Beam");
                   PressButton(IDOK);
               }});
    const QmDbBlock* const made = Find(u"Beam");
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetDescription(), u"Made of one line");
    EXPECT_EQ(made->base_x, 100);
    void* const reference = qmBlockGetLastEnt(model);
    EXPECT_EQ(Int(reference, 3025), 105);
    EXPECT_TRUE(qmPropGetBool(line, 3026));
    // One step takes back all that has changed in the drawing.
    qmWndExeCommand(window, 304, 0);
    EXPECT_FALSE(qmPropGetBool(line, 3026));
    EXPECT_TRUE(qmPropGetBool(reference, 3026));
}

TEST_F(BlocksTest, WhatCannotBecomeABlockIsRefused) {
    void *const a = Add(u"A"), *const b = Add(u"B");
    qmBlockAddBlockRef(b, a, 0, 0, 1, 0);
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    void* const reference = qmBlockAddBlockRef(model, b, 0, 0, 1, 0);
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
        if (selected) qmBlockSelectEnt(model, selected, 1);
        for (const char16_t* at = asked; *at; ++at)
            if (*at == u'|') DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
        Open(508, {[&, name = name] {
                 Type(101, name);
                 PressButton(IDOK);
                 EXPECT_TRUE(GetDialog());
                 Press(VK_ESCAPE);
             }});
        EXPECT_EQ(TakeMessages(), asked) << what;
    }
    EXPECT_EQ(Find(u"A")->CountEntities(), 1u);
    EXPECT_EQ(plan.GetModelSpace()->CountNonErased(), 2u);
}

TEST_F(BlocksTest, ChoosingABlockToRedefineBringsWhatItWasMadeWith) {
    qmPropPutStr(Add(u"Valve"), 1003, u"Old");
    Find(u"Valve")->SetBasePoint(3, 4, 5);
    Open(508, {[&] {
                   FocusControl(GetField(101));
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
             for (const char16_t* name : {u"A", long_name.c_str(), u"A"}) Choose(name);
             PressButton(111);
         }});
    EXPECT_EQ(Find(u"A")->GetDescription(), comment);
    EXPECT_EQ(Find(long_name.c_str())->GetDescription(), u"");

    Open(509, {[&] {
             Choose(long_name.c_str());
             EXPECT_EQ(GetText(124), long_name) << "the list may show less of it";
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
                   EXPECT_EQ(GetGrid().GetCount(), 3);
                   EXPECT_EQ(GetText(107) + u" " + GetText(105), u"1 0");
                   Choose(u"Used");
                   EXPECT_FALSE(CanPress(115));
                   Choose(u"Free");
                   PressButton(115);
               },
               [&] { PressButton(IDOK); },
               [&] {
                   EXPECT_TRUE(Find(u"Free")->IsMarked());
                   EXPECT_EQ(GetGrid().GetCount(), 2);
                   DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
                   PressButton(115);
               },
               [&] { PressButton(103), PressButton(IDOK); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(TakeMessages(), u"3 blocks have been deleted|");
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"Used"));
}

TEST_F(BlocksTest, ADeletedBlockComesBackWithWhatShowsIt) {
    void* const reference = qmBlockAddBlockRef(model, Add(u"A"), 0, 0, 1, 0);
    qmPropPutBool(reference, 3026, 1);
    QmDbBlock* const deleted = Find(u"A");
    deleted->SetMarked(true);
    // Its name is free.
    QmDbBlock* const other = plan.blocks->Add(u"A");
    ASSERT_TRUE(other && other != deleted);
    qmPropPutBool(reference, 3026, 0);
    const std::u16string file = (engine.folder / "plan.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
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
                   Type(102, u"b"), PressButton(IDOK);
               },
               [&] { Type(102, u"C"), PressButton(IDOK); }, [&] { PressButton(111); }});
    EXPECT_EQ(TakeMessages(), u"The specified block name already exist|");
    EXPECT_TRUE(Find(u"C") && !Find(u"A"));
    EXPECT_EQ(plan.blocks->GetActive(), Find(u"C"));
}

}  // namespace
