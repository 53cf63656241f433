/*
 * Runs the editing commands in a window on a small drawing and compares the entities they leave
 * behind. A test queues its clicks, typed answers and keys with Plan, then starts the command,
 * whose message loop works through the queue; so the order is plan, execute, check. Edits supplies
 * a selected line and renders its ends as text for comparing, and command 304 undoes an edit so
 * that the next case starts from the same place. Grips builds on Edits but calls the grip
 * functions directly, without the mouse. The handles of model, view and window are shared state,
 * which some tests replace.
 */
#include "commands/edit_selection.h"
#include "database/block.h"
#include "database/kinds.h"
#include "database/view.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "platform/dialogs/dialog.h"
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"
#include "view/command.h"
#include "view/window.h"

#include <cmath>
#include <filesystem>

namespace {

/// A line from (40, 40) to (60, 40), selected. A click at the pixel (x, y) is one at the point (x, 120 - y).
struct Edits : WindowScene {
    // The line that is edited. Not const, because a test that clears the block has to put a new
    // line in its place.
    void* line = nullptr;

    Edits() {
        Zoom();
        line = Add(40, 40, 60, 40);
        Select(line);
    }

    void* Add(double x0, double y0, double x1, double y1) const {
        void* const made = qmBlockAddLine(model, x0, y0, x1, y1);
        // Brings the new line onto the screen, where clicks can find it.
        qmDrwRegenViews(drawing, nullptr);
        return made;
    }
    void Select(void* entity) const { qmBlockSelectEnt(model, entity, 1); }
    /// As if it had been typed, and Enter.
    void Answer(const char16_t* text) const {
        // Hands the text straight to the running command, past the keyboard. Without a command the
        // text is dropped, though the message below is still posted.
        if (QmCommand* const command = KwFromHandle<QmWindow>(window, SignWindow)->command) command->OnText(text);
        // The loop looks whether the command goes on.
        PostMessageW(hwnd, 0, 0, 0);
    }
    void ClickAt(double x, double y) { Click(static_cast<int>(x), static_cast<int>(120 - y)); }
    void MoveTo(double x, double y) { Move(static_cast<int>(x), static_cast<int>(120 - y)); }
    /// Runs a command whose points are clicked at.
    void Run(int32_t command, int32_t parameter, std::vector<CGePoint> points, bool ends = true) {
        std::vector<std::function<void()>> clicks;
        // The clicks happen later, inside the command's loop, so each closure keeps its own copy
        // of the point.
        for (const CGePoint& p : points) clicks.emplace_back([=, this] { ClickAt(p.x, p.y); });
        // A command that goes on asking after the last point needs Escape, or its loop would not
        // return.
        if (!ends) clicks.emplace_back([this] { Press(VK_ESCAPE); });
        // Queued before the command starts, because the call below does not come back until the
        // command has ended.
        Plan(clicks);
        EXPECT_EQ(qmWndExeCommand(window, command, parameter), 1);
    }
    /// Start and end, as in "40,40 60,40".
    std::string GetEnds(void* entity) const {
        char text[100];
        // Rounds to six decimals, so that the noise of a rotation does not show. Adding 0.0 turns
        // a negative zero into a plain one: -1e-9 rounds to -0, which would be printed as "-0".
        const auto get = [&](int32_t id) { return std::round(Real(entity, id) * 1e6) / 1e6 + 0.0; };
        std::snprintf(text, sizeof text, "%g,%g %g,%g", get(3121), get(3122), get(3124), get(3125));
        return text;
    }
    // Looked up at each call, so it follows model when a test puts another handle there.
    QmDbBlock& Block() const { return *static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(model, TagRecord)); }
    CDorvaView& View() const { return *static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(view, TagRecord)); }
    std::vector<char> GetSaved() const {
        // The first call has no buffer and gives the size, the second fills the image.
        std::vector<char> image(static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)));
        qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size()));
        return image;
    }
};

}  // namespace

// Moving from (10, 10) to (15, 30) shifts by (5, 20). The click at (11, 11) must not count as the
// second point, or the line would start at (41, 41). Both rotations turn by 90 degrees about (40,
// 40). Scaling takes the distances 20 and 50 from the base point, a factor of 2.5, so the end goes
// from 60 to 40 + 20 * 2.5 = 90. The mirror axis is x = 40, which sends 60 to 20.
TEST_F(Edits, GoFromPointToPoint) {
    const struct {
        const char* name;
        int32_t command, parameter;
        std::vector<CGePoint> points;
        const char* ends;
    } cases[] = {
        {"move", 308, 0, {{10, 10}, {15, 30}}, "45,60 65,60"},
        {"a second point beside the first", 308, 0, {{10, 10}, {11, 11}, {15, 30}}, "45,60 65,60"},
        {"rotate by an angle", 309, 1, {{40, 40}, {40, 90}}, "40,40 40,60"},
        {"rotate between two points", 309, 2, {{40, 40}, {80, 40}, {40, 90}}, "40,40 40,60"},
        {"scale", 310, 0, {{40, 40}, {60, 40}, {90, 40}}, "40,40 90,40"},
        {"mirror", 311, 0, {{40, 10}, {40, 100}}, "40,40 20,40"},
    };
    for (const auto& [name, command, parameter, points, ends] : cases) {
        SCOPED_TRACE(name);
        Select(line);
        Run(command, parameter, points);
        EXPECT_EQ(GetEnds(line), ends);
        // One undo has to take back the whole edit; the next case relies on it too.
        qmWndExeCommand(window, 304, 0);
        EXPECT_EQ(GetEnds(line), "40,40 60,40");
    }
}

// An empty answer at the second point makes the first one the displacement. A quarter turn about
// the origin sends (60, 40) to (-40, 60). The distances 20 and 50 give the factor 2.5 again, here
// about the origin. Answers that are refused, 360 degrees and the factors 0 and 1000000, leave the
// command asking, so the answer after them is the one that counts.
TEST_F(Edits, TakeWhatIsTyped) {
    const struct {
        const char* name;
        int32_t command, parameter;
        std::vector<const char16_t*> answers;
        const char* ends;
    } cases[] = {
        {"the base point as displacement", 308, 0, {u"2,3", u""}, "42,43 62,43"},
        {"between two points", 309, 2, {u"0,0", u"10,0", u"0,10"}, "-40,40 -40,60"},
        {"360 degrees are no angle", 309, 1, {u"0,0", u"360", u"90"}, "-40,40 -40,60"},
        {"by a point", 309, 1, {u"0,0", u"0,50"}, "-40,40 -40,60"},
        {"by two distances", 310, 0, {u"0,0", u"20,0", u"50,0"}, "100,100 150,100"},
        {"nothing is scaled by 0", 310, 0, {u"0,0", u"0", u"1000000", u"2"}, "80,80 120,80"},
    };
    for (const auto& [name, command, parameter, answers, ends] : cases) {
        SCOPED_TRACE(name);
        Select(line);
        std::vector<std::function<void()>> steps;
        // One step for each answer, so that the command can get to its next question in between.
        for (const char16_t* answer : answers) steps.emplace_back([=, this] { Answer(answer); });
        Plan(steps);
        EXPECT_EQ(qmWndExeCommand(window, command, parameter), 1);
        EXPECT_EQ(GetEnds(line), ends);
        qmWndExeCommand(window, 304, 0);
        EXPECT_EQ(GetEnds(line), "40,40 60,40");
    }
}

// The line drawn first leaves (40, 40) as the last point. A relative (5, 3) counted from there
// would be (45, 43) and would carry the start of the line to (85, 83); as a displacement it has to
// count from the origin and give (45, 43).
TEST_F(Edits, GoByADisplacementThatCountsFromTheOrigin) {
    // Where the last line ended.
    Run(202, 1, {{10, 10}, {40, 40}}, false);
    for (const int32_t command : {308, 306, 322}) {
        SCOPED_TRACE(command);
        const bool copies = command == 306, stretches = command == 322;
        Select(line);
        std::vector<std::function<void()>> steps;
        // Stretching asks for a window first. This one holds both ends of the line, so the line
        // moves as a whole.
        if (stretches) steps = {[&] { ClickAt(30, 30); }, [&] { ClickAt(70, 50); }, [&] { RightClick(100, 100); }};
        steps.emplace_back([&] {
            // The answers must be waiting before the right click, which opens the menu that leads
            // to the dialog.
            DriveAnswer(ASK_MENU, command == 308 ? 2 : 1, nullptr);
            DriveAnswer(ASK_DIALOG, IDOK, u"102=Cartesian relative\n104=5\n105=3");
            RightClick(100, 100);
        });
        Plan(steps);
        EXPECT_EQ(qmWndExeCommand(window, command, 0), 1);
        EXPECT_EQ(GetEnds(copies ? qmBlockGetLastEnt(model) : line), "45,43 65,43");
        // A stretch cannot be undone, so it comes last in the list, where no later command needs
        // the line back in its place.
        if (!stretches) qmWndExeCommand(window, 304, 0);
    }
}

// Both rounds have to ask for a selection: in the first nothing is selected, in the second the
// selection is there but pick_first is off. The same four clicks therefore serve both: pick the
// line, end the selection, then move it from (10, 10) to (10, 20).
TEST_F(Edits, LetTheUserSelectFirst) {
    for (const bool has_selection : {false, true}) {
        // What is selected counts only when the options say so.
        Options->pick_first = !has_selection;
        has_selection ? Select(line) : void(qmBlockUnselect(model));
        Plan({[this] { ClickAt(50, 40); }, [this] { RightClick(100, 100); }, [this] { ClickAt(10, 10); },
              [this] { ClickAt(10, 20); }});
        qmWndExeCommand(window, 308, 0);
        EXPECT_EQ(GetEnds(line), "40,50 60,50");
        qmWndExeCommand(window, 304, 0);
    }
    // The loop has left pick_first off, so a right click at once means an empty selection, and
    // erasing must do nothing.
    Plan({[this] { RightClick(100, 100); }});
    qmWndExeCommand(window, 307, 0);
    EXPECT_EQ(Int(model, 1319), 1) << "nothing was selected";

    // What the host has erased meanwhile is nothing to edit.
    Options->pick_first = true;
    void* const gone = qmBlockAddLine(model, 10, 10, 20, 10);
    Select(gone);
    // The erased line was selected, and pick_first is on. If it still counted, the command would
    // skip the selection and take the first click as its base point.
    qmEntErase(gone, 1);
    Plan({[this] { ClickAt(50, 40); }, [this] { RightClick(100, 100); }, [this] { ClickAt(10, 10); },
          [this] { ClickAt(10, 20); }});
    qmWndExeCommand(window, 308, 0);
    EXPECT_EQ(GetEnds(line), "40,50 60,50");
}

// Displacements count from the base point (10, 10), and the copies are made from the original: the
// second lies at 40 + 20 = 60. Made from the first copy, it would lie at 70.
TEST_F(Edits, CopiesAreMadeOfWhatWasSelected) {
    Run(306, 0, {{10, 10}, {10, 20}, {10, 30}}, false);
    ASSERT_EQ(Int(model, 1319), 3);
    void* const first = qmBlockGetNextEnt(model, line);
    void* const second = qmBlockGetLastEnt(model);
    EXPECT_EQ(GetEnds(line), "40,40 60,40");
    EXPECT_EQ(GetEnds(first), "40,50 60,50");
    EXPECT_EQ(GetEnds(second), "40,60 60,60");
    // Each copy is an undo step of its own. The handles stay usable afterwards, with the entity
    // marked as erased.
    for (int i = 0; i < 2; ++i) qmWndExeCommand(window, 304, 0);
    EXPECT_TRUE(qmPropGetBool(first, 3026) && qmPropGetBool(second, 3026));
    EXPECT_FALSE(qmPropGetBool(line, 3026));
}

TEST_F(Edits, ChangeTheOrderOfDrawing) {
    void* const b = Add(0, 0, 240, 0);
    Add(100, 50, 200, 50);
    // Gives the order of the block as letters, A and B being the selected ones. It is not reset,
    // so a call starts from what the one before has left: ABC, BAC, CBA, ABC, CAB. Parameters 2
    // and 4 put the pair before C and swap it, 3 and 1 put it behind C and keep its order.
    const auto order = [&](int32_t parameter, const std::vector<CGePoint>& points) {
        qmBlockUnselect(model);
        Select(line), Select(b);
        Run(316, parameter, points);
        std::string text;
        for (void* entity = qmBlockGetFirstEnt(model); entity; entity = qmBlockGetNextEnt(model, entity))
            text += entity == line ? 'A' : entity == b ? 'B' : 'C';
        return text;
    };
    EXPECT_EQ(order(2, {}), "BAC");
    EXPECT_EQ(order(3, {{150, 90}, {150, 50}}), "CBA") << "nothing lies under the first click";
    EXPECT_EQ(order(4, {{150, 50}}), "ABC");
    EXPECT_EQ(order(1, {}), "CAB");
}

// The window from (55, 30) to (70, 50) holds the end of the line but not its start, so the end
// alone moves, by (5, 10) in the first run.
TEST_F(Edits, StretchWhatLiesInWindows) {
    const auto run = [this](const std::function<void()>& from, const std::function<void()>& to) {
        Plan({[this] { ClickAt(55, 30); }, [this] { MoveTo(70, 50); },
              [this] {
                  int seen = 0;
                  // The corners lie in the pixel rows 90 and 70, so rows 71 to 88 of column 55 are
                  // inside the left side. Dots fill just a part of these 18 pixels.
                  for (int y = 71; y < 89; ++y) seen += Pixel(55, y) == 0xFFFFFF;
                  EXPECT_GT(seen, 5) << "a side of the window, in dots";
                  ClickAt(70, 50);
              },
              [this] { RightClick(80, 80); }, from, to});
        qmWndExeCommand(window, 322, 0);
        EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
        return GetEnds(line);
    };
    EXPECT_EQ(run([this] { ClickAt(100, 100); }, [this] { ClickAt(105, 110); }), "40,40 65,50");
    EXPECT_FALSE(Block().Undo()) << "cannot be undone";
    qmBlockClear(model, nullptr);
    line = Add(40, 40, 60, 40);
    EXPECT_EQ(run([this] { Answer(u"0,0"); }, [this] { Answer(u"5,0"); }), "40,40 65,40");
    // Goes on from the stretched line: the end at (65, 40) moves by (-5, 3) to (60, 43).
    EXPECT_EQ(run([this] { Answer(u"-5,3"); }, [this] { Answer(u""); }), "40,40 60,43") << "by the base point";

    // Its windows don't stay where the user has left.
    void* const layout = qmDrwAddViewPaper(drawing, nullptr, 0, 0, 0, 0);
    // Switches the window to the layout in the middle of the command; the posted message lets the
    // loop notice it.
    run([&] { qmWndSelectView(window, layout), PostMessageW(hwnd, 0, 0, 0); }, [this] { Press(VK_ESCAPE); });
    EXPECT_TRUE(Block().selection.stretch_windows.empty());
}

// These commands work on the selection without asking for points, so nothing is planned. Joining a
// single line still returns 1 and reports its failure in a message.
TEST_F(Edits, AtOnce) {
    EXPECT_EQ(qmWndExeCommand(window, 314, 0), 1);
    QUESTION question{};
    EXPECT_TRUE(DriveAsked(&question));
    EXPECT_STREQ(std::filesystem::path(question.text).c_str(), "Can not join objects");
    // Starts where the first line ends, so the two can be joined into one entity with three
    // points. Command 312 then takes it apart into two again.
    void* const next = Add(60, 40, 60, 90);
    Select(line), Select(next);
    qmWndExeCommand(window, 314, 0);
    EXPECT_EQ(Int(qmBlockGetLastEnt(model), 3302), 3);
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    Select(qmBlockGetLastEnt(model));
    qmWndExeCommand(window, 312, 0);
    EXPECT_EQ(Int(model, 1319), 2);
    Select(qmBlockGetLastEnt(model));
    qmWndExeCommand(window, 307, 0);
    // An erased entity stays in the block's list, so the last one is still the one just erased.
    EXPECT_TRUE(qmPropGetBool(qmBlockGetLastEnt(model), 3026));
}

// Previews must change neither the drawing nor its modified flag. The saved image is the measure:
// any trace in an entity that gets saved would alter its bytes.
TEST_F(Edits, ShownButNotDoneLeaveNoTrace) {
    ASSERT_EQ(
        qmDrwLoad(drawing, std::filesystem::path(TEST_DATA "/drawings/kinds.qmt").u16string().c_str(), nullptr, window),
        1);
    // Taken anew after loading, as the handles from the fixture belong to what the drawing held
    // before.
    model = qmDrwGetFirstObject(drawing, 5);
    qmWndSelectView(window, view = qmDrwGetFirstObject(drawing, 7));
    // Adds a new entity of each kind that can be created, so that the previews meet those as well
    // as the ones from the file.
    for (const QmEntKind& kind : DbGetKinds())
        if (kind.create) Block().New(kind.type);
    qmDrwRegenViews(drawing, nullptr);
    qmWndExeCommand(window, 403, 0);
    Rest();
    const int32_t modified = qmPropGetBool(drawing, 599);
    // Taken after the zoom and the rest, so that neither can show up later as a difference.
    const auto saved = GetSaved();
    const auto wander = [this] {
        // Resting after each move gives the preview time to be drawn at that place.
        for (int i = 0; i < 10; ++i) Move(20 + i * 17, 110 - i * 9), Rest();
        SavePicture(hwnd, "edits");
    };
    for (const int32_t command : {308, 309, 310, 311}) {
        SCOPED_TRACE(command);
        qmBlockSelectEnt(model, nullptr, 1);
        std::vector<std::function<void()>> steps{[this] { Click(50, 50); }, wander};
        // Two distances make a factor.
        if (command == 310) steps.insert(steps.end(), {[this] { Click(90, 50); }, wander});
        steps.emplace_back([this] { Press(VK_ESCAPE); });
        Plan(steps);
        EXPECT_EQ(qmWndExeCommand(window, command, 0), 1);
        EXPECT_TRUE(saved == GetSaved());
        EXPECT_EQ(qmPropGetBool(drawing, 599), modified);
    }
    qmBlockSelectEnt(model, nullptr, 1);
    // Large enough to hold the whole drawing, so that the points of its entities count as inside.
    Block().selection.AddStretchRect({-1e6, -1e6, 1e6, 1e6});
    // The previews draw into this copy and leave the window's own view alone.
    CDorvaView copy(View());
    CmdStretchDragPreview(Block(), {10, 5}, nullptr, copy);
    EXPECT_TRUE(saved == GetSaved());
    Block().selection.stretch_windows.clear();
    Block().selection.BuildGrips();
    // With every grip hot, the preview has to move all the grips of an entity together.
    for (QmGrip& grip : Block().selection.grips) grip.hot = true;
    CmdGripDragPreview(Block(), copy, {30, 40}, 1);
    EXPECT_TRUE(saved == GetSaved());
    EXPECT_EQ(qmPropGetBool(drawing, 599), modified);
}

// A host may change or delete things from within an event while a command runs. Seven deeds, ten
// commands and three moments make 210 runs. Nothing is compared at the end: what counts is that
// each run gets through.
TEST_F(Edits, HostsMayDeleteWhatIsEdited) {
    // The last deed empties the member before it deletes the window, so later code finds null and
    // not a dead handle.
    const std::vector<std::function<void()>> deeds = {
        [this] { qmBlockClear(model, nullptr); },
        [this] { qmBlockUnselect(model); },
        [this] { qmEntErase(qmBlockGetFirstEnt(model), 1), qmBlockPurge(model); },
        [this] { qmBlockSelErase(model); },
        [this] { qmDrwNew(drawing, u"", nullptr); },
        [this] { qmWndExeCommand(window, 304, 0); },
        [this] { qmDeleteWindow(std::exchange(window, nullptr)); },
    };
    for (const auto& deed : deeds)
        for (const int32_t command : {306, 307, 308, 309, 310, 311, 312, 314, 316, 322})
            // Not always at the first event.
            for (int wait : {0, 3, 10}) {
                if (!window) {
                    window = qmCreateWindow(host, 0, 0, 0, 240, 120);
                    hwnd = qmPropGetHandle(window, 308);
                }
                // Takes off the handlers of the run before, so that setting up the drawing does
                // not reach them.
                HostEvents = {};
                qmDrwNew(drawing, u"", nullptr);
                model = qmDrwGetFirstObject(drawing, 5);
                qmWndSelectView(window, view = qmDrwGetFirstObject(drawing, 7));
                qmWndSetFocus(window);
                Zoom();
                // Four lines end to end, from x = 50 to x = 90, so that joining has something to
                // do.
                for (int i = 0; i < 4; ++i) qmBlockAddLine(model, 50 + 10 * i, 50, 60 + 10 * i, 50);
                qmDrwRegenViews(drawing, nullptr);
                if (command != 322) qmBlockSelectEnt(model, nullptr, 1);
                engine.RecordEvents();
                engine.during = [&](const FiredEvent&) {
                    // With 3 the deed happens at the fourth event. The count goes down before the
                    // deed runs and is negative from then on, so events fired by the deed itself
                    // do not start it again.
                    if (wait-- == 0) deed();
                };
                std::vector<std::function<void()>> steps;
                // Clicks at 0, 3, 6 and 9, with two moves after each, enough to carry a command
                // through several points.
                for (int i = 0; i < 12; ++i)
                    steps.emplace_back(
                        [=, this] { i % 3 ? Move(40 + 10 * i, 20 + 7 * i) : Click(40 + 8 * i, 100 - 9 * i); });
                steps.emplace_back([this] { Press(VK_ESCAPE); });
                // Ends a loop that Escape could not reach, for instance because its window is
                // gone.
                steps.emplace_back([this] { PostQuitMessage(0); });
                Plan(steps);
                qmWndExeCommand(window, command, 0);
                // Taken off before the rest, since the handler refers to wait and deed, which do
                // not outlive this round.
                engine.during = nullptr;
                Rest();
            }
}

/* Grips. */

namespace {

// Hot grips are the ones that get moved. The line is already selected by Edits, so its grips are
// there to be heated.
struct Grips : Edits {
    /// Those of the line: start, end, middle.
    void Heat(std::initializer_list<size_t> indexes) const {
        auto& grips = Block().selection.grips;
        for (const size_t index : indexes) grips.at(index).hot = true;
    }
};

}  // namespace

TEST_F(Grips, MoveAsTheHostAllows) {
    engine.RecordEvents();
    engine.events.clear();
    Heat({0});
    CmdMoveGrips(Block(), {10, 10}, 0);
    EXPECT_EQ(GetEnds(line), "10,10 60,40");
    // Index and place of the grip; the last number is 0 for a real move and 1 for a preview.
    EXPECT_TRUE(engine.TakeEvents().starts_with("GripMove 0 10 10 0 0; "));
    EXPECT_FALSE(Block().selection.grips.at(0).hot);
    EXPECT_TRUE(Block().Undo());
    EXPECT_EQ(GetEnds(line), "40,40 60,40");
    EXPECT_TRUE(Block().Redo());
    EXPECT_EQ(GetEnds(line), "10,10 60,40");

    Select(line);
    Heat({1});
    // An answer of 1 forbids the move.
    engine.answers["GripMove"] = 1;
    CmdMoveGrips(Block(), {20, 20}, 0);
    EXPECT_EQ(GetEnds(line), "10,10 60,40");
    EXPECT_TRUE(Block().Undo()) << "the step before: this one is none";
    EXPECT_EQ(GetEnds(line), "40,40 60,40");
}

// A new undo step would throw away what can be redone. After one move is undone, two drags that
// change nothing must therefore begin no step, and the redo at the end still has to work.
TEST_F(Grips, ThatStayWhereTheyAreLeaveWhatCanBeRedone) {
    void* const road = qmBlockAddRPlan(model);
    for (const double x : {0, 40, 80}) qmRPlanAddVer(road, x, x == 40 ? 30 : 0);
    ASSERT_EQ(qmRPlanSetCurve(qmRPlanGetVer(road, 1), 20, 0, 0), 1);
    Heat({0});
    CmdMoveGrips(Block(), {10, 10}, 0);
    ASSERT_TRUE(Block().Undo());
    const auto drag = [&](void* entity, size_t grip, const CGePoint& to) {
        // Leaves the grips of one entity, so that the index counts from its first.
        Block().UnselectAll();
        Select(entity);
        Heat({grip});
        CmdMoveGrips(Block(), to, 0);
    };
    drag(line, 0, {40, 40});
    drag(road, 1, {2, 1});  // where its curve has no room
    EXPECT_TRUE(Block().Redo());
    EXPECT_EQ(GetEnds(line), "10,10 60,40");
}

TEST_F(Grips, GoWhereTheHostPutsThem) {
    // The host changes x and leaves y, so both ends land at (5, 20) and not at (20, 20).
    HostEvents.GripMove.callback = [](void*, int32_t, double* x, double*, double*, int32_t) { *x = 5; };
    Heat({0, 1});
    CmdMoveGrips(Block(), {20, 20}, 0);
    EXPECT_EQ(GetEnds(line), "5,20 5,20");
    EXPECT_TRUE(Block().Undo());
    EXPECT_EQ(GetEnds(line), "40,40 60,40") << "both at once";

    // The centre goes, and the side of the circle back to where it was.
    void* const circle = qmBlockAddCircle(model, 0, 0, 10, 0);
    HostEvents.GripMove.callback = [](void*, int32_t index, double* x, double* y, double*, int32_t) {
        *x = index ? 10 : 4;
        *y = 0;
    };
    Block().UnselectAll();
    Select(circle);
    Heat({0, 1});
    // The host puts the centre at (4, 0) and the side at (10, 0), so the radius becomes 10 - 4 =
    // 6. That holds only if the side is measured from the new centre.
    CmdMoveGrips(Block(), {4, 0}, 0);
    EXPECT_NEAR(Real(circle, 3204), 6, 1e-9);
}

TEST_F(Grips, ShowWhereTheyWouldGo) {
    Heat({0, 1});
    engine.RecordEvents();
    engine.events.clear();
    CDorvaView copy(View());
    CmdGripDragPreview(Block(), copy, {10, 100}, 0);
    // Both ends fall on one point. Moving one grip at a time would leave the other end at its old
    // place and widen the extents.
    EXPECT_EQ(copy.list.GetExtents(), CGeRect(10, 100, 10, 100)) << "with both where they would go";
    EXPECT_EQ(engine.TakeEvents(), "GripMove 0 10 100 0 1; GripMove 1 10 100 0 1");
    EXPECT_EQ(GetEnds(line), "40,40 60,40");
    EXPECT_EQ(Block().selection.grips.size(), 3u);
}
