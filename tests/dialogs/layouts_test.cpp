// layouts_test.cpp: the layouts of a drawing in their dialog, and the paper they have.
#include "tests/dialogs/dialog_scene.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/view.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"

namespace {

class LayoutsTest : public DialogScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    void* const sheet = qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0);

    void Open(std::vector<std::function<void()>> steps) {
        Plan(std::move(steps));
        qmWndExeCommand(window, 514, 0);
    }
    static CKwGrid& GetGrid() { return *static_cast<CKwGrid*>(Control::Find(GetDlgItem(GetDialog(), 106))); }
    static void Choose(const char16_t* name) { GetGrid().ChooseValue(name); }
    bool IsMarked(void* record) const { return qmPropGetBool(record, 1005); }
    std::vector<double> GetPaper() const {
        // The sizes are kept for upright paper, and the last number tells whether it is turned. A
        // sheet typed as 600 by 400.5 and turned is stored as 400.5, 600, 0, 1.
        return {Real(sheet, 1393), Real(sheet, 1394), double(Int(sheet, 1391)), double(Int(sheet, 1392))};
    }
    static std::u16string TakeMessage() {
        QUESTION question;
        // Only the first message is taken and later ones stay in the queue, so a test can ask for
        // them one by one.
        while (DriveAsked(&question))
            if (question.kind == ASK_MESSAGE) return question.text;
        return {};
    }
    /// The paper is in the third column.
    void OpenPaper() {
        Choose(u"Sheet");
        // The grid needs the focus before Enter, which then opens the dialog for the paper on top
        // of this one.
        GetGrid().ChooseColumn(2), GetGrid().Focus();
        Press(VK_RETURN);
    }
};

TEST_F(LayoutsTest, NewOnesShowTheModel) {
    qmBlockAddLine(model, 0, 0, 9, 9);
    Open({[&] { PressButton(102); }, [&] { SavePicture(GetDialog(), "layouts"), PressButton(901); }});
    const QmDbView* const made = plan.views->FindByName(u"Layout1");
    ASSERT_TRUE(made);
    ASSERT_EQ(made->block->CountNonErased(), 1u);
    EXPECT_EQ(made->block->GetFirst()->kind, 116);
    // Cancelling doesn't take the new layout away. It stays in the drawing with an empty block, as
    // only confirming puts the view of the model into it.
    Open({[&] { PressButton(102), Press(VK_ESCAPE); }});
    ASSERT_TRUE(plan.views->FindByName(u"Layout2"));
    EXPECT_EQ(plan.views->FindByName(u"Layout2")->block->CountNonErased(), 0u) << "cancelled";
}

TEST_F(LayoutsTest, OnlyEmptyOnesAreDeleted) {
    void* const other = qmDrwAddViewPaper(drawing, u"Tall", 5, 0, 0, 0);
    qmWndSelectView(window, sheet);
    // Two messages are expected: one for making a marked layout current, one for deleting a layout
    // that isn't empty.
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open({[&] {
        // The button only marks the layout, and pressing it again takes the mark off, as "Sheet"
        // shows below.
        Choose(u"Tall"), PressButton(103);
        EXPECT_TRUE(IsMarked(other));
        PressButton(104);
        EXPECT_EQ(TakeMessage(), u"A deleted layout cannot be made current.");
        // What comes next is deleted already, so the model is shown.
        Choose(u"Sheet"), PressButton(103);
        EXPECT_TRUE(IsMarked(sheet));
        EXPECT_EQ(GetText(105), u"Current Layout : Model");
        PressButton(103);
        EXPECT_FALSE(IsMarked(sheet));
        PressButton(104);
        EXPECT_EQ(GetText(105), u"Current Layout : Sheet");
        // The layout gets its first line while the dialog is open, so the button has to look at
        // the block as it is now and refuse.
        plan.views->FindByName(u"Sheet")->block->AddLine({0, 0}, {9, 9});
        PressButton(103);
        EXPECT_FALSE(IsMarked(sheet));
        Press(VK_ESCAPE);
    }});
    EXPECT_TRUE(TakeMessage().starts_with(u"The selected layout was not deleted.\n\nThe following"));
    EXPECT_EQ(plan.views->active, plan.views->FindByName(u"Sheet"));
}

TEST_F(LayoutsTest, HavePaperOfAnySize) {
    const auto edit = [&](std::vector<std::function<void()>> steps) {
        // The given steps are wrapped: the paper is opened first, Enter confirms it, and Escape
        // closes the list of layouts. The paper keeps its new size in spite of that Escape.
        steps.insert(steps.begin(), [&] { OpenPaper(); });
        steps.push_back([&] { Press(VK_RETURN); });
        steps.push_back([&] { Press(VK_ESCAPE); });
        Open(std::move(steps));
        return GetPaper();
    };
    using Paper = std::vector<double>;
    const char16_t custom[] = u"User-defined";
    EXPECT_EQ(edit({[&] { Type(104, custom), Type(106, u"600"), Type(108, u"400.5"); },
                    [&] { SavePicture(GetDialog(), "page setup"), PressButton(111); }}),
              (Paper{400.5, 600, 0, 1}));
    // 110 sets the sheet upright, so 297 by 210 becomes 210 by 297. That size is recognised and
    // stored as 5, although it was typed as a user-defined one.
    EXPECT_EQ(edit({[&] { Type(106, u"297"), Type(108, u"210"), PressButton(110); }}), (Paper{210, 297, 5, 0}));
    for (const char16_t* wrong : {u"0", u"-5", u"wide"}) {
        // Enter is refused for zero, a negative number and a word alike, so two Escapes are
        // needed, one for each open dialog.
        Open({[&] { OpenPaper(); }, [&] { Type(104, custom), Type(108, u"300"), Type(106, wrong), Press(VK_RETURN); },
              [&] {
                  EXPECT_EQ(GetText(106), wrong) << "the dialog waits for another one";
                  Press(VK_ESCAPE);
              },
              [&] { Press(VK_ESCAPE); }});
        EXPECT_EQ(GetPaper(), (Paper{210, 297, 5, 0}));
    }
    EXPECT_EQ(edit({[&] {
                  PressButton(111), Type(104, custom);
                  // Turning the sheet swaps the two fields, while the stored sizes stay 210 and
                  // 297 and only the last number changes.
                  EXPECT_EQ(GetText(106) + u" x " + GetText(108), u"297.0 x 210.0");
              }}),
              (Paper{210, 297, 5, 1}));
}

TEST_F(LayoutsTest, ZoomTogetherOnceConfirmed) {
    // Here the choice is written only on confirmation, so Escape must leave the header as it was.
    Open({[&] { PressButton(107), Press(VK_ESCAPE); }});
    EXPECT_FALSE(plan.header.sync_zoom);
    Open({[&] { PressButton(107), PressButton(901); }});
    EXPECT_TRUE(plan.header.sync_zoom);
}

}  // namespace
