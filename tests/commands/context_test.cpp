/*
 * Drives a window with clicks, keys, menu choices and commands, and checks what in-place editing
 * leaves in the drawing. Each test starts with one line in the model and mixes two ways in: input
 * to the window, and direct qm calls as a host program makes them, since neither may upset the
 * other. In the first view the pixel (x, y) shows the point (x, 120 - y). Answers to menus,
 * dialogs and messages are laid in with DriveAnswer before the action that asks, and DriveAsked
 * reads afterwards what was asked.
 */
#include "tests/window_scene.h"

namespace {

constexpr int32_t Count = 1319, Selected = 1320;

struct InPlace : WindowScene {
    // The base class is complete before this member is made, so model already exists. The right
    // end (120, 20) lies at pixel (120, 100), which is where the grip tests click.
    void* const line = qmBlockAddLine(model, 20, 20, 120, 20);

    InPlace() {
        Zoom();
        Show();
    }
    // Needed after entities are added by direct calls: clicks and pixel checks work on the
    // regenerated picture, not on the model alone.
    void Show() {
        qmDrwRegenViews(drawing, nullptr);
        Rest();
    }
    /// Of the line: "20 20 120 20".
    std::string Ends() const {
        // Nine significant digits hide the rounding noise of dragging, so that the ends can be
        // compared as text.
        char text[100];
        std::snprintf(text, sizeof text, "%.9g %.9g %.9g %.9g", Real(line, 3121), Real(line, 3122), Real(line, 3124),
                      Real(line, 3125));
        return text;
    }
    void ClickAndRest(int x, int y) {
        Click(x, y);
        Rest();
    }
    // Picks an item from the context menu. The answer is laid in first, since the right click is
    // what opens the menu. The default pixel (200, 10) is the point (200, 110), far from the
    // fixture's line.
    void Choose(int item, int x = 200, int y = 10) {
        DriveAnswer(ASK_MENU, item, nullptr);
        RightClick(x, y);
        Rest();
    }
};

TEST_F(InPlace, GripsAreDragged) {
    qmBlockSelectEnt(model, line, 1);
    qmWndRedraw(window);
    Rest();
    // Two pixels off the end in both directions, so the colour comes from the grip and not from
    // the line itself.
    EXPECT_EQ(Pixel(118, 98), 0x003FFFu) << "a grip";
    // One pixel beside the grip on purpose. The end then goes exactly to the second click, (170,
    // 120 - 50) = (170, 70); if the miss were carried along, x would become 171.
    ClickAndRest(119, 101);
    Move(170, 50);
    Rest();
    EXPECT_EQ(Ends(), "20 20 120 20") << "only shown so far";
    ClickAndRest(170, 50);
    EXPECT_EQ(Ends(), "20 20 170 70");
    // Finishing a drag keeps the selection, so the grips are there for the next one.
    EXPECT_EQ(Int(model, Selected), 1);
    // Command 304 undoes the last step, and 305, used further down, redoes it.
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Ends(), "20 20 120 20");

    // Straight on, with the grip as the point that it begins at.
    qmPropPutBool(view, 1386, 1);
    // The click at pixel (170, 90) is the point (170, 30). With 1386 on, the drag keeps to the
    // direction in which it went further, 50 across against 10 up, so the end lands on y = 20.
    qmBlockSelectEnt(model, line, 1);
    ClickAndRest(120, 100);
    ClickAndRest(170, 90);
    EXPECT_EQ(Ends(), "20 20 170 20");
    qmWndExeCommand(window, 304, 0);
    qmPropPutBool(view, 1386, 0);

    qmBlockSelectEnt(model, line, 1);
    ClickAndRest(120, 100);
    // The menu is opened in the middle of a drag. This item drops the grip, so the click that
    // follows must not move the end.
    Choose(32101, 170, 50);
    QUESTION menu{};
    EXPECT_TRUE(DriveAsked(&menu));
    EXPECT_TRUE(std::u16string_view(menu.text).starts_with(u"32102\t"));
    ClickAndRest(170, 50);
    EXPECT_EQ(Ends(), "20 20 120 20") << "let go";
    Press(VK_ESCAPE);
    Rest();
    EXPECT_EQ(Int(model, Selected), 0);
}

TEST_F(InPlace, UndoPutsBackOnlyTheGripWhereSomethingElseHasChanged) {
    void* const circle = qmBlockAddCircle(model, 60, 60, 20, 0);
    void* const chain = qmBlockAddPolyline(model, 0, 0, 0);
    // The vertices are (140, 60), (180, 100) and (220, 60).
    for (const double at : {140.0, 180.0, 220.0}) qmPlineAddVer(chain, nullptr, at, at == 180 ? 100 : 60);
    Show();
    // Moves one grip 20 to the right. Everything else is unselected first, so that only the grips
    // of this entity can be caught. Pixel and point agree at y = 60, because 120 - 60 = 60.
    const auto drag = [&](void* entity, int x, int y) {
        qmBlockUnselect(model);
        qmBlockSelectEnt(model, entity, 1);
        ClickAndRest(x, y);
        ClickAndRest(x + 20, y);
    };
    drag(circle, 60, 60);
    ASSERT_EQ(Real(circle, 3201), 80);
    // A direct change between the drag and its undo. Undo has to put back the centre alone;
    // restoring the whole circle as it was before the drag would lose the 7.
    qmPropPutFloat(circle, 3204, 7);
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Real(circle, 3201), 60);
    EXPECT_EQ(Real(circle, 3204), 7) << "typed behind it";
    qmWndExeCommand(window, 305, 0);
    EXPECT_EQ(Real(circle, 3201), 80);
    EXPECT_EQ(Real(circle, 3204), 7);

    drag(chain, 140, 60);
    ASSERT_EQ(Real(qmPlineGetFirstVer(chain), 5001), 160);
    // With a fourth vertex the chain no longer matches what the drag remembers, so undo leaves it
    // alone: the first vertex stays at 160 and does not return to 140.
    qmPlineAddVer(chain, nullptr, 230, 20);
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Int(chain, 3302), 4) << "a chain with other vertices stays as it is";
    EXPECT_EQ(Real(qmPlineGetFirstVer(chain), 5001), 160);
}

TEST_F(InPlace, GripsMayGoWhileTheyAreDragged) {
    // Each entry takes the grip away between the two clicks of a drag. "no drawing" has to come
    // last, as nothing is left to select or show after it.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"unselected", [this] { qmBlockUnselect(model); }},
        {"made anew", [this] { qmBlockSelectEnt(model, qmBlockAddLine(model, 0, 0, 5, 5), 1); }},
        {"another view", [this] { qmWndSelectView(window, qmDrwAddViewPaper(drawing, u"", 0, 0, 297, 210)); }},
        {"deleted", [this] { qmBlockClear(model, nullptr); }},
        {"no drawing", [this] { qmDeleteDrawing(drawing); }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        // The entry "another view" leaves the window on a paper view, so each round returns to the
        // first one.
        qmWndSelectView(window, view);
        Zoom();
        qmBlockSelectEnt(model, line, 1);
        ClickAndRest(120, 100);
        end();
        // Moving, resting and clicking would each use the grip that is gone. There is nothing to
        // compare: the test is that they run through.
        Move(170, 50);
        Rest();
        ClickAndRest(170, 50);
    }
}

TEST_F(InPlace, TheMenuEditsVertices) {
    qmBlockClear(model, nullptr);
    void* const polyline = qmBlockAddPolyline(model, 0, 0, 0);
    // The middle vertex (120, 20) is pixel (120, 100), the place where choose opens the menu.
    for (const double x : {20, 120, 200}) qmPlineAddVer(polyline, nullptr, x, x == 120 ? 20 : 60);
    Show();
    const auto count = [&] { return Int(polyline, 3302); };
    const auto choose = [&](int item) {
        qmBlockUnselect(model);
        qmBlockSelectEnt(model, polyline, 1);
        Choose(item, 120, 100);
    };
    Move(120, 100);
    Rest();
    choose(32122);
    EXPECT_EQ(count(), 4);
    // Rounding puts two vertices in place of the corner, so the count goes from 4 to 5. Each menu
    // edit is a step of its own, hence two undos to get back to 3.
    DriveAnswer(ASK_DIALOG, 1, u"10");
    choose(32125);
    EXPECT_EQ(count(), 5) << "rounded";
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(count(), 4);
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(count(), 3);
    Rest();
    choose(32124);
    EXPECT_EQ(count(), 2);
    qmWndExeCommand(window, 304, 0);
    // With 403 set the drawing is read-only, and the same item that has just removed a vertex must
    // leave all three.
    qmPropPutBool(drawing, 403, 1);
    choose(32124);
    EXPECT_EQ(count(), 3);
}

TEST_F(InPlace, TheMenuEditsRoads) {
    qmBlockClear(model, nullptr);
    void* const road = qmBlockAddRPlan(model);
    // The vertices are (20, 20), (120, 20) and (200, 80). Both legs are 100 long, the second as
    // the root of 80² + 60².
    for (const double x : {20, 120, 200}) qmRPlanAddVer(road, x, x == 200 ? 80 : 20);
    Show();
    const auto choose = [&](int item, int x) {
        qmBlockUnselect(model);
        qmBlockSelectEnt(model, road, 1);
        Move(x, 100);
        Rest();
        Choose(item, x, 100);
    };
    const auto count = [&] { return Int(road, 3781); };
    // Pixel (70, 100) is the point (70, 20), halfway along the first leg, where there is no vertex
    // yet.
    choose(32143, 70);
    EXPECT_EQ(count(), 4) << "on a straight line";
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(count(), 3);

    const double length = Real(road, 3771);
    DriveAnswer(ASK_DIALOG, 1, u"1037=20");
    choose(32146, 120);
    EXPECT_LT(Real(road, 3771), length - 0.1) << "a curve cuts the corner";
    qmWndExeCommand(window, 304, 0);
    EXPECT_EQ(Real(road, 3771), length);
    // The dialog is accepted with nothing altered. That must not count as a step, since a new step
    // would discard the curve that 305 is to bring back.
    DriveAnswer(ASK_DIALOG, 1, nullptr);
    choose(32146, 120);
    qmWndExeCommand(window, 305, 0);
    EXPECT_LT(Real(road, 3771), length - 0.1) << "who changes nothing can still redo";
    qmWndExeCommand(window, 304, 0);

    choose(32144, 120);
    EXPECT_EQ(count(), 2);
    // Only the two ends are left now, so removing one of them is refused.
    choose(32144, 20);
    EXPECT_EQ(count(), 2) << "a road has two ends";
}

TEST_F(InPlace, BlocksAreEdited) {
    void* const block = qmDrwAddBlock(drawing, u"Part", 0, 0);
    void* const inside = qmBlockAddLine(block, 0, 0, 1000, 500);
    // Opens the block by the menu command, with property 518 telling which block is meant.
    const auto edit = [&] {
        qmPropPutHandle(drawing, 518, block);
        SendMessageW(hwnd, WM_COMMAND, 32151, 0);
        Rest();
    };
    edit();
    EXPECT_EQ(qmPropGetHandle(window, 303), block);
    // The view has moved to the block, whose line reaches to x = 1000, well outside the 240 of the
    // model view.
    EXPECT_GT(Real(view, 1371), 900);
    qmBlockSelectEnt(block, inside, 1);
    Press(VK_ESCAPE);
    Rest();
    EXPECT_EQ(qmPropGetHandle(window, 303), block) << "Esc takes back the selection first";
    // With nothing selected any more, the second Esc asks before it leaves the block. Leaving also
    // brings back the part of the model that was shown before.
    DriveAnswer(ASK_MESSAGE, 6, nullptr);
    Press(VK_ESCAPE);
    Rest();
    EXPECT_EQ(qmPropGetHandle(window, 303), model);
    EXPECT_EQ(Shown(), "0 0 240 120");
    edit();
    qmWndExeCommand(window, 317, 0);
    EXPECT_EQ(qmPropGetHandle(window, 303), model);
    // What hosts do afterwards is no step, neither there nor here.
    for (const auto& [space, entity] : {std::pair{block, inside}, {model, line}}) {
        qmBlockSelectEnt(space, entity, 1);
        // Moves a copy by (5, 5), so each space then holds two entities, and undo must not take
        // the copy away.
        qmBlockSelMove(space, 5, 5, 1, 0);
        qmPropPutHandle(view, 1355, space);
        DriveAnswer(ASK_MESSAGE, 1, nullptr);
        qmWndExeCommand(window, 304, 0);
        EXPECT_EQ(Int(space, Count), 2) << "the copy stays";
    }
    Show();

    void* const reference = qmBlockAddBlockRef(model, block, 0, 100, 0.1, 0);
    Show();
    qmBlockSelectEnt(model, reference, 1);
    Choose(32151);
    EXPECT_EQ(qmPropGetHandle(window, 303), block) << "that of the reference";
    // Stopping returns 0 when it has ended an edit and 1 when there was none.
    EXPECT_EQ(qmWndStopCommand(window), 0);
    EXPECT_EQ(qmPropGetHandle(window, 303), model);
    EXPECT_EQ(Shown(), "0 0 240 120");
    EXPECT_EQ(qmWndStopCommand(window), 1) << "nothing to stop";

    qmPropPutBool(drawing, 403, 1);
    edit();
    EXPECT_EQ(qmPropGetHandle(window, 303), model) << "read-only";
    EXPECT_EQ(qmWndExeCommand(window, 202, 0), 0);
    EXPECT_EQ(qmWndExeCommand(window, 999, 0), 0) << "no command";
}

TEST_F(InPlace, BlocksAreLeftWithTheWindow) {
    const auto edit = [this] {
        void* const block = qmDrwAddBlock(drawing, u"Part", 0, 0);
        qmBlockAddLine(block, 0, 0, 1000, 500);
        qmPropPutHandle(drawing, 518, block);
        SendMessageW(hwnd, WM_COMMAND, 32151, 0);
        EXPECT_EQ(qmPropGetHandle(view, 1355), block);
    };
    edit();
    // The window goes away while the block is open. The view outlives it and must be back on the
    // model, not stuck in the block.
    qmDeleteWindow(window);
    EXPECT_EQ(qmPropGetHandle(view, 1355), model);
    EXPECT_EQ(Shown(), "0 0 240 120");

    // With another drawing, the window knows nothing of it any more.
    window = qmCreateWindow(host, 0, 0, 0, 240, 120);
    // edit sends its message to hwnd, so the handle has to follow the new window.
    hwnd = qmPropGetHandle(window, 308);
    qmWndSelectView(window, view);
    // edit adds a block named Part again, so the old one is removed first.
    qmDrwDeleteObject(drawing, qmDrwGetObjectByName(drawing, 5, u"Part"));
    edit();
    qmWndSelectView(window, nullptr);
    qmDeleteDrawing(drawing);
    drawing = qmCreateDrawing();
    void* const sheet = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    // From here on the members model and view belong to the deleted drawing, so its successors are
    // looked up by kind.
    qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
    qmWndExeCommand(window, 423, 0);
    EXPECT_EQ(qmPropGetHandle(window, 302), sheet);

    // Another window looks on, and goes.
    view = qmDrwGetFirstObject(drawing, 7);
    qmWndSelectView(window, view);
    void* const other = qmCreateWindow(host, 0, 0, 200, 240, 120);
    qmWndSelectView(other, view);
    // The edit belongs to window. That other turns to the sheet must not end it, but a command in
    // other, once it shows the same view again, does.
    edit();
    qmWndSelectView(other, sheet);
    EXPECT_NE(qmPropGetHandle(view, 1355), qmDrwGetFirstObject(drawing, 5)) << "the work goes on";
    qmWndSelectView(other, view);
    qmWndExeCommand(other, 425, 0);
    EXPECT_EQ(qmPropGetHandle(view, 1355), qmDrwGetFirstObject(drawing, 5));
    qmWndExeCommand(window, 423, 0);
    EXPECT_EQ(qmPropGetHandle(window, 302), sheet) << "nothing is edited any more";
    qmDeleteWindow(other);
}

TEST_F(InPlace, HostsMayShowSomethingElseMeanwhile) {
    qmBlockAddLine(qmDrwAddBlock(drawing, u"Part", 0, 0), 0, 0, 1000, 500);
    const auto edit_block = [this] {
        qmPropPutHandle(drawing, 518, qmDrwGetObjectByName(drawing, 5, u"Part"));
        SendMessageW(hwnd, WM_COMMAND, 32151, 0);
    };
    // Each case names an event and the action during which it fires; the view is then taken from
    // the window inside the event handler.
    const struct {
        const char* event;
        std::function<void()> act;
    } cases[] = {
        {"GripSelect", [this] { ClickAndRest(120, 100); }},
        {"Regen", [this] { qmWndStopCommand(window); }},
        {"Zoom", [this] { qmWndStopCommand(window); }},
    };
    engine.RecordEvents();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.event);
        qmWndSelectView(window, view);
        Zoom();
        Rest();
        // The grip case needs a selected line, the other two an open block. This runs before the
        // handler is set, so events fired on entering the block are not counted.
        c.event[0] == 'G' ? void(qmBlockSelectEnt(model, line, 1)) : edit_block();
        bool heard = false;
        engine.during = [&](const FiredEvent& event) {
            // Only the first matching event acts. The name is tested first, so other events do not
            // use up that one chance.
            if (event.what.starts_with(c.event) && !std::exchange(heard, true)) qmWndSelectView(window, nullptr);
        };
        c.act();
        // The handler refers to heard, which ends with this round, so it must be removed here.
        engine.during = nullptr;
        EXPECT_TRUE(heard);
    }
}

TEST_F(InPlace, TerrainsAreLoaded) {
    const std::u16string file = (engine.folder / "hill.tin").u16string();
    void* const tin = qmBlockAddTIN(model);
    // The corners are (1000, 2000), (1500, 3000) and (2000, 2000), far outside the first view, so
    // the checks below can only hold if loading moves the view.
    for (const double x : {1000, 1500, 2000}) qmTinAddPoint(tin, 0, x, x == 1500 ? 3000 : 2000, 5);
    ASSERT_EQ(qmTinSave(tin, file.c_str(), 0), 1);
    qmBlockClear(model, nullptr);

    DriveAnswer(ASK_OPEN_FILE, 1, file.c_str());
    EXPECT_EQ(qmWndExeCommand(window, 244, 0), 1);
    EXPECT_EQ(Int(model, Count), 1);
    void* const loaded = qmBlockGetTIN(model, 0);
    EXPECT_EQ(Int(loaded, 3841), 3);
    EXPECT_GT(Real(view, 1369), 0) << "it is shown";
    EXPECT_LT(Real(view, 1370), 2000);
    EXPECT_GT(Real(view, 1372), 3000);
    qmWndExeCommand(window, 304, 0);
    // Undo marks the terrain as erased and does not free it, so the pointer can still be asked.
    EXPECT_EQ(qmPropGetBool(loaded, 3026), 1);

    // Cuts the file short, so that it exists but can't be read.
    std::filesystem::resize_file(engine.folder / "hill.tin", 20);
    DriveAnswer(ASK_OPEN_FILE, 1, file.c_str());
    qmWndExeCommand(window, 244, 0);
    QUESTION message{};
    // Skips the questions asked earlier, such as those for the file name. The loop also ends when
    // none are left, and the ASSERT then reports the lack of a message.
    while (message.kind != ASK_MESSAGE && DriveAsked(&message)) {
    }
    ASSERT_EQ(message.kind, ASK_MESSAGE);
    EXPECT_EQ(message.text, u"Can't open TIN file\n" + file);
    EXPECT_EQ(qmBlockGetTIN(model, 1), nullptr);
}

TEST_F(InPlace, DrawingsAreSaved) {
    const std::filesystem::path file = engine.folder / "plan.qmd";
    // Gives the drawing its path, so that command 4 can save there without asking, and provides
    // the earlier file that becomes plan.bak.
    ASSERT_EQ(qmDrwSave(drawing, file.u16string().c_str(), 0, nullptr), 1);
    qmBlockAddLine(model, 0, 0, 1, 1);
    EXPECT_EQ(qmWndExeCommand(window, 4, 0), 1);
    EXPECT_TRUE(std::filesystem::exists(engine.folder / "plan.bak"));
    EXPECT_EQ(qmPropGetBool(drawing, 599), 0);

    std::filesystem::remove_all(engine.folder / "gone");
    std::filesystem::create_directory(engine.folder / "gone");
    // The drawing now remembers a path in a folder that is deleted next, which makes the following
    // save fail.
    qmDrwSave(drawing, (engine.folder / "gone/plan.qmd").u16string().c_str(), 0, nullptr);
    std::filesystem::remove_all(engine.folder / "gone");
    qmWndExeCommand(window, 4, 0);
    QUESTION message{};
    ASSERT_TRUE(DriveAsked(&message));
    EXPECT_NE(std::u16string_view(message.text).find(u"gone/plan.qmd"), std::u16string_view::npos);
}

}  // namespace
