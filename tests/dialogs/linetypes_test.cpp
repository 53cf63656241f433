// linetypes_test.cpp: the linetypes of a drawing in their dialog, and how more of them are loaded.
#include "tests/dialogs/dialog_scene.h"

#include "database/linetype.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "platform/windows/message.h"

#include <fstream>

namespace {

// Drives the linetypes dialog by buttons, keys and list choices, and then checks what is left in
// the drawing. Open queues the steps before command 505 shows the dialog, so they run while that
// call is still under way, and expectations after it see the finished result. A step that brings
// up another window or a field ends there, and the next one works in what came up. `drawing` and
// `plan` are one drawing, as a handle and as an object, and tests change it through either.
class LinetypesTest : public DialogScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);

    /// Opens the dialog for each list of steps, in which each waits until all that came before is done.
    void Open(std::vector<std::function<void()>> steps) {
        Plan(std::move(steps));
        qmWndExeCommand(window, 505, 0);
    }
    static CKwGrid& GetGrid() { return *static_cast<CKwGrid*>(Control::Find(GetDlgItem(GetDialog(), 105))); }
    static void Choose(const char16_t* names) { GetGrid().ChooseValue(names); }
    /// A library with three linetypes that can be read.
    void WriteLibrary() {
        const std::filesystem::path path = engine.folder / "more.lin";
        // Binary mode keeps the \r\n as written. Of the five entries, BAD has no comma after its
        // name, D2 has an empty line before its pattern, and D4 ends without a line break but
        // still counts. The unnamed stream closes at the end of the statement, so the file is
        // complete before a dialog reads it.
        std::ofstream(path, std::ios::binary)
            << "*D1,first\r\nA,.5,-.25\r\n*BAD\r\nA,1,-1\r\n*D2,second\r\n\r\nA,1,-1\r\n"
               "*D3,third\r\nA,2,-1\r\n*D4,at the end\r\nA,4,-1";
        KwEngine().linetype_file = path.u16string();
    }
    QmDbLinetype* Find(const char16_t* name) const { return plan.linetypes->FindByName(name); }
};

TEST_F(LinetypesTest, OpensWhereItWasLeft) {
    RECT first{}, second{};
    Open({[&] {
        GetWindowRect(GetDialog(), &first);
        SetWindowPos(GetDialog(), nullptr, 50, 60, 0, 0, SWP_NOSIZE);
        Press(VK_ESCAPE);
    }});
    const int x = (GetSystemMetrics(SM_CXSCREEN) - 600) / 2, y = (GetSystemMetrics(SM_CYSCREEN) - 400) / 2;
    EXPECT_EQ(first, (RECT{x, y, x + 600, y + 400})) << "in the middle of the screen";
    Open({[&] {
              GetWindowRect(GetDialog(), &second);
              // Dragging the left edge from 50 to 350 would leave a width of 300. The right edge
              // must hold at 650 and the left one stop at 251, as 650 - 251 + 1 = 400.
              AddDeviceEvent({DeviceEvent::Moved, GetDialog(), {350, 60, 650, 460}});
          },
          [&] {
              RECT place{};
              GetWindowRect(GetDialog(), &place);
              EXPECT_EQ(place.right, 650);
              EXPECT_EQ(place.right - place.left + 1, 400) << "no smaller";
              Press(VK_ESCAPE);
          }});
    EXPECT_EQ(second, (RECT{50, 60, 650, 460}));
}

TEST_F(LinetypesTest, LoadsMore) {
    WriteLibrary();
    int rows = 0, questions = 0;
    const auto load = [] { PressButton(101); };
    const auto choose_all = [&] {
        SavePicture(GetDialog(), "load linetypes");
        DriveKey(VK_CONTROL, true);
        Press('A');
        DriveKey(VK_CONTROL, false);
    };
    const auto accept = [&] {
        rows = static_cast<int>(GetGrid().GetMarked().size());
        Press(VK_RETURN);
    };
    Open({load, choose_all, accept, [&] {
              EXPECT_EQ(GetGrid().GetCurrent(), Find(u"D4")->id) << "the last one";
              SavePicture(GetDialog(), "linetypes");
              PressButton(901);
          }});
    EXPECT_EQ(rows, 3);
    EXPECT_EQ(qmDrwCountObjects(drawing, 2), 6);
    // Makes D1 differ from the library, so that a reload shows: A,.5,-.25 comes back if the file
    // is read again.
    Find(u"D1")->SetDefinition(u"A,9,-9");
    Open({load, choose_all, accept,
          [&] {
              ++questions;
              SavePicture(GetDialog(), "reload question");
              EXPECT_EQ(GetText(101), u"Linetype \"D1\" is already loaded. Reload it?");
              PressButton(903);
          },
          [&] { PressButton(901); }});
    EXPECT_EQ(questions, 1) << "for all";
    EXPECT_EQ(Find(u"D1")->GetDefinition(), u"A,.5,-.25");
}

TEST_F(LinetypesTest, DeletesWhatNothingUses) {
    for (const char16_t* name : {u"a", u"b", u"c"}) plan.linetypes->Add(name, u"A,1,-1", u"");
    // The drawing itself refers to c from here on, so c counts as used.
    qmPropPutHandle(drawing, 512, Find(u"c"));
    const auto marked = [&] { return Find(u"a")->IsMarked(); };
    const auto remove = [&] { PressButton(102); };
    Open({[&] {
        Choose(u"a");
        remove();
        EXPECT_TRUE(marked());
        remove();
        EXPECT_FALSE(marked()) << "the second time it stays";
        remove();
        Press(VK_ESCAPE);
    }});
    EXPECT_FALSE(marked()) << "cancelled";
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open({[&] { Choose(u"a\tb\tContinuous\tc"), remove(); },
          [&] {
              Choose(u"a");
              PressButton(103);
              // Something comes to use one of them while it is marked.
              void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
              // The mark on b was set while nothing used it. Use is therefore looked at again when
              // 901 closes the dialog: a goes, b stays and loses its mark.
              qmPropPutHandle(line, 3014, Find(u"b"));
              PressButton(901);
          }});
    EXPECT_FALSE(Find(u"a"));
    ASSERT_TRUE(Find(u"b"));
    EXPECT_FALSE(Find(u"b")->IsMarked());
    QUESTION question;
    std::u16string asked;
    while (DriveAsked(&question))
        if (question.kind == ASK_MESSAGE) asked += std::u16string(question.text).substr(0, 20) + u"|";
    EXPECT_EQ(asked, u"2 of the 4 selected |A deleted linetypes |");
}

TEST_F(LinetypesTest, EditsInPlace) {
    plan.linetypes->Add(u"a", u"A,1,-1", u"");
    const auto type = [&](std::vector<int> keys) {
        for (const int key : keys) Press(key);
    };
    Open({[&] {
              // Two steps right lead from the name to the scale, and Return opens the field there.
              Choose(u"a"), GetGrid().Focus(), type({VK_RIGHT, VK_RIGHT, VK_RETURN});
          },
          [&] {
              type({'7', VK_RETURN});
          },
          [&] {
              EXPECT_EQ(Find(u"a")->GetScale(), 7);
              // Typing replaces the old value; otherwise 7 followed by 0 would be 70. A scale of 0
              // is not taken and becomes 1.
              type({VK_RETURN, '0', VK_RETURN});
          },
          [&] {
              EXPECT_EQ(Find(u"a")->GetScale(), 1);
              type({VK_RETURN, '5', VK_ESCAPE});
          },
          [&] {
              EXPECT_TRUE(GetDialog()) << "only the field has closed";
              type({VK_LEFT, VK_LEFT, VK_RETURN, 'B', VK_RETURN});
          },
          [&] { Press(VK_ESCAPE); }});
    // Edits in the grid stay, although the dialog was closed with Escape.
    EXPECT_TRUE(Find(u"b"));
    EXPECT_EQ(Find(u"b")->GetScale(), 1);
}

}  // namespace
