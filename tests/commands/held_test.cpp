// held_test.cpp: what a running command still holds, and what others do with the drawing and its windows meanwhile.
#include "database/view.h"
#include "foundation/handle.h"
#include "platform/dialogs/dialog.h"
#include "platform/screen/clipboard.h"
#include "properties/rows.h"
#include "tests/platform/pdf.h"
#include "tests/window_scene.h"

#include <cmath>
#include <filesystem>
#include <utility>

namespace {

/// A line far from the origin, where new things begin.
struct Meanwhile : TypingScene {
    // Count leaves out erased entities, while a walk through the block still meets them; hence the
    // check in GetStarts.
    static constexpr int32_t Count = 1319, Selected = 1320, Erased = 3026;
    void* const line = qmBlockAddLine(model, 1020, 1020, 1120, 1020);
    // Shares the view with the first window, so commands can run in both on the same drawing.
    void* const second = qmCreateWindow(host, 0, 300, 0, 240, 120);

    Meanwhile() {
        qmDrwRegenViews(drawing, nullptr);
        qmWndSelectView(second, view);
        // One pixel is one unit here: a click at the pixel (60, 40) is one at the point (1060,
        // 1080).
        qmWndZoomRect(window, 1000, 1000, 1240, 1120);
        qmWndSetFocus(window);
        Rest();
    }
    // Empties the clipboard too, so that a later test does not find what this one has copied.
    ~Meanwhile() override {
        qmDeleteWindow(second);
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
    }
    // Also called from planned steps, where it starts a command inside the loop of another.
    void Do(int32_t command, void* in = nullptr) const { qmWndExeCommand(in ? in : window, command, 0); }
    void Escape() { Press(VK_ESCAPE); }
    /// A loop looks again after a message.
    void Wake() const { PostMessageW(hwnd, 0, 0, 0); }
    void Copy() const {
        qmBlockSelectEnt(model, line, 1);
        Do(302);
    }
    /// Of those that are there.
    std::string GetStarts() const {
        std::string text;
        for (void* at = qmBlockGetFirstEnt(model); at; at = qmBlockGetNextEnt(model, at))
            if (!qmPropGetBool(at, Erased)) text += std::to_string(std::lround(Real(at, 3121))) + " ";
        return text;
    }
};

// A command that has just begun holds an entity near the origin. If it counted, zooming to
// everything would bring the left edge down to about 0, selecting everything would find two, and
// the cut would take it along.
TEST_F(Meanwhile, NobodySeesOrCutsWhatHasNoShapeYet) {
    for (const int32_t command : {205, 206, 207, 208, 209, 210, 241, 240, 219, 242, 237, 231, 234, 236}) {
        SCOPED_TRACE(command);
        Plan({[&] {
                  Do(403);
                  EXPECT_GT(Real(view, 1369), 900) << "all that there is";
                  Do(128);
                  EXPECT_EQ(Int(model, Count), 1);
                  Do(301);
                  EXPECT_EQ(Int(model, Count), 0);
                  EXPECT_EQ(qmDrwSaveExploded(drawing, (engine.folder / "lines.qmd").u16string().c_str(), 0, nullptr),
                            1);
              },
              [&] { Escape(); }});
        DriveAnswer(ASK_DIALOG, IDOK, u"");
        Do(command);
        // Brings back the line that was cut. If the cancelled command had left an undo step of its
        // own, this would undo that one instead.
        Do(304);
        EXPECT_EQ(GetStarts(), "1020 ");
        qmDrwRegenViews(drawing, nullptr);
    }
}

TEST_F(Meanwhile, HostsPrintersAndPropertiesPassOverWhatIsHeld) {
    const auto count = [&] {
        int entities = 0;
        for (void* at = qmBlockGetFirstEnt(model); at; at = qmBlockGetNextEnt(model, at)) ++entities;
        return entities;
    };
    // Prints into a file and reads the page back, so that two prints can be compared.
    const auto print = [&] {
        const std::filesystem::path file = engine.folder / "plan.pdf";
        SetPrinterFile(ToUtf16(file.string()).c_str());
        EXPECT_EQ(qmViewPrint(view, nullptr, 1000, 1000, 1240, 1120, 1, 0, 0), 1);
        SetPrinterFile(nullptr);
        return ReadPdfPage(file);
    };
    // Made while the line is alone in the drawing, as the measure for the print during the paste.
    const std::string printed = print();
    Copy();
    void* const other = qmBlockAddArc(model, 1100, 1060, 10, 0, 1);
    Move(20, 100), Rest();
    Plan({[&] {
              EXPECT_EQ(count(), 2) << "the pasted one has no place yet";
              qmPropPutBool(other, 3023, 1);
              EXPECT_EQ(print(), printed);
              auto* const shown = static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(view, TagRecord));
              EXPECT_TRUE(QmSelRows(*shown).ListKinds().empty());
              // Runs inside the step: the next two steps are worked off by the loop of this inner
              // command, the last one by the paste.
              Do(320, second);
          },
          [&] {
              // Click goes to hwnd, so the second window takes its place for a moment.
              const HWND own = std::exchange(hwnd, qmPropGetHandle(second, 308));
              Click(60, 40);
              hwnd = own;
          },
          [&] {
              qmWndStopCommand(second);
              EXPECT_EQ(count(), 2) << "no parallel of it";
              Wake();
          },
          [&] {
              qmWndSetFocus(window);
              // The paste is still waiting after all this; its click places the line, which counts
              // from now on.
              Click(60, 40);
          }});
    Do(303);
    EXPECT_EQ(count(), 3);
}

// Saving clears the modified flag, and a command that is cancelled before its first click must not
// set it again. A save between two vertices does not help: the second vertex is a change after it.
TEST_F(Meanwhile, WhatWasOnlyBegunIsNothingToSave) {
    const auto save = [&] {
        EXPECT_EQ(qmDrwSave(drawing, (engine.folder / "plan.qmd").u16string().c_str(), 0, nullptr), 1);
    };
    save();
    for (const int32_t command : {205, 206, 207, 208, 209, 210, 241}) {
        Plan({[&] { Move(50, 50); }, [&] { Escape(); }});
        Do(command);
        EXPECT_FALSE(qmPropGetBool(drawing, 599)) << command;
    }
    Plan({[&] { Click(20, 20); },
          [&] {
              save();
              Click(60, 40);
          },
          [&] { Escape(); }});
    Do(205);
    EXPECT_TRUE(qmPropGetBool(drawing, 599)) << "from the second vertex on it stays";
}

TEST_F(Meanwhile, PasteMovesWhatItHasPasted) {
    Copy();
    // The first step meddles while the pasted line hangs on the pointer, the second one places it.
    // The result lists the x of each start: 1020 is the original, 1060 the line placed by the
    // click.
    const auto paste = [&](std::function<void()> first, std::function<void()> then) {
        Move(20, 100), Rest();
        Plan({std::move(first), std::move(then)});
        Do(303);
        Rest();
        return GetStarts();
    };
    EXPECT_EQ(paste([&] { Do(128); }, [&] { Click(60, 40); }), "1020 1060 ") << "whatever is selected";
    Do(304);
    EXPECT_EQ(paste([&] { Do(301), Wake(); }, [&] { Click(60, 40); }), "1020 1060 ") << "nothing to cut";
    Do(304);
    EXPECT_EQ(paste([&] { Do(304); }, [] {}), "1020 ") << "an undo takes it back";
    // Redo brings the pasted line back where it was copied from, since it was never placed.
    Do(305);
    EXPECT_EQ(GetStarts(), "1020 1020 ");
    Do(304);
    EXPECT_EQ(paste([&] { Escape(); }, [] {}), "1020 ");
    // Escape has erased the pasted line as a step of its own: the first undo brings it back, the
    // second takes back the paste.
    Do(304);
    EXPECT_EQ(GetStarts(), "1020 1020 ") << "it comes back";
    Do(304);
    EXPECT_EQ(GetStarts(), "1020 ");

    void* const sheet = qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0);
    void* const on_sheet = qmBlockAddLine(qmPropGetHandle(sheet, 1355), 0, 0, 5, 5);
    // The window changes to the sheet during the paste. The click must then place nothing, and the
    // line on the sheet must not be erased in place of the pasted one.
    EXPECT_EQ(paste([&] { Do(423), Wake(); }, [&] { Click(60, 40); }), "1020 ") << "another block";
    EXPECT_EQ(qmPropGetHandle(window, 303), qmPropGetHandle(sheet, 1355));
    EXPECT_FALSE(qmPropGetBool(on_sheet, Erased));
}

// The loop of the second window's command runs inside that of the first. Stopping the outer one
// marks it as done, but it cannot return before the inner one has; until then it must take no
// clicks, and a third command must be able to run.
TEST_F(Meanwhile, CommandsOfTwoWindowsEndInAnyOrder) {
    const HWND hwnd_of_second = qmPropGetHandle(second, 308);
    Plan({[&] { Do(202, second); },
          [&] {
              qmWndStopCommand(window);
              Wake();
          },
          [&] {
              qmWndSetFocus(window);
              Click(20, 20);
          },
          [&] { Click(80, 20); },
          [&] {
              EXPECT_EQ(GetStarts(), "1020 ") << "what is done takes no clicks";
              qmBlockUnselect(model);
              Do(201);
          },
          [&] { Click(50, 50); }, [&] { Escape(); },
          [&] {
              EXPECT_EQ(Int(model, Count), 2) << "another one can begin";
              qmWndStopCommand(second);
              PostMessageW(hwnd_of_second, 0, 0, 0);
          }});
    Do(202);
    // Takes back what command 201 has made, the one entity added here.
    Do(304);
    EXPECT_EQ(Int(model, Count), 1);
}

TEST_F(Meanwhile, SavingABlockThatIsEditedEndsTheCommandFirst) {
    ASSERT_EQ(qmDrwSave(drawing, (engine.folder / "plan.qmd").u16string().c_str(), 0, nullptr), 1);
    void* const block = qmDrwAddBlock(drawing, u"Part", 0, 0);
    qmBlockAddLine(block, 0, 0, 1000, 500);
    // Names the block; the message below opens it in the window.
    qmPropPutHandle(drawing, 518, block);
    SendMessageW(hwnd, WM_COMMAND, 32151, 0);
    Rest();
    ASSERT_EQ(qmPropGetHandle(window, 303), block);
    // The last step saves while the line command still waits for its next point.
    Plan({[&] { Click(20, 20); }, [&] { Click(90, 40); }, [&] { Do(4); }});
    Do(202);
    Rest();
    EXPECT_EQ(qmPropGetHandle(window, 303), model);
    // Had the command lived on, this click would add a line from the block's last point to the
    // model.
    Click(50, 50);
    Rest();
    EXPECT_EQ(Int(block, Count), 2);
    EXPECT_EQ(Int(model, Count), 1);
    EXPECT_FALSE(qmPropGetBool(drawing, 599));
}

// The right click opens the menu and its answer a dialog, so the third step runs inside the
// dialog's loop. Return then closes a dialog whose command has already been stopped.
TEST_F(Meanwhile, AHostMayEndTheCommandWhoseDialogIsOpen) {
    for (const int32_t command : {201, 202, 205, 243, 245}) {
        SCOPED_TRACE(command);
        Plan({[&] { Click(20, 20); },
              [&] {
                  DriveAnswer(ASK_MENU,
                              command == 201 || command == 202 || command == 243 ? 3
                              : command == 205                                   ? 23
                                                                                 : 5,
                              nullptr);
                  RightClick(60, 60);
              },
              [&] {
                  qmWndStopCommand(window);
                  Press(VK_RETURN);
              }});
        const int32_t before = Int(model, Count);
        Do(command);
        // Command 201 has made its entity with the first click and keeps it; the others are not
        // finished after one point and leave nothing.
        EXPECT_EQ(Int(model, Count), before + (command == 201));
    }
}

TEST_F(Meanwhile, EdgesStaySelectedNowhere) {
    qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0);
    // Hits the line at (1070, 1020). The window then goes to another block, yet the selection in
    // the model has to be cleared.
    Plan({[&] { Click(70, 100); },
          [&] {
              EXPECT_EQ(Int(model, Selected), 1);
              Do(423), Wake();
          },
          [&] { Escape(); }});
    Do(318);
    EXPECT_EQ(Int(model, Selected), 0);
}

// The save in the middle writes the change made in the dialog. Cancelling takes that change back,
// so the drawing differs from its file and has to count as modified.
TEST_F(Meanwhile, CancelledStylesAreToBeSavedAgain) {
    const std::u16string file = (engine.folder / "plan.qmd").u16string();
    Plan({[&] {
        // The focus is in one of the dialog's controls, whose parent is the dialog itself.
        const HWND dialog = GetParent(GetFocus());
        SendMessageW(dialog, WM_COMMAND, 133, 0);
        EXPECT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
        EXPECT_FALSE(qmPropGetBool(drawing, 599));
        Escape();
    }});
    Do(513);
    EXPECT_TRUE(qmPropGetBool(drawing, 599));
}

// During a command the minus key of the number pad types a sign, so the line starts at -5 and the
// view keeps its width. Without a command the same key zooms out.
TEST_F(Meanwhile, TheNumberPadTypesNumbers) {
    const double size = Real(view, 1371) - Real(view, 1369);
    const auto get_size = [&] { return Real(view, 1371) - Real(view, 1369); };
    Plan({[&] {
              Press(VK_SUBTRACT);
              Type("5,0\n");
          },
          [&] { Type("0,0\n"); }, [&] { Escape(); }});
    Do(202);
    EXPECT_EQ(GetStarts(), "1020 -5 ");
    EXPECT_EQ(get_size(), size);
    Press(VK_SUBTRACT);
    Rest();
    EXPECT_GT(get_size(), size);
}

}  // namespace
