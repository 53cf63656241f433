/*
 * Runs commands as a person with mouse and keyboard and as a host through the API, and checks the
 * points, entities, pixels, undo steps, menus and events that result. A command keeps its own loop
 * until it ends, so a test hands its steps to Plan first and then starts the command, whose loop
 * runs them one by one. HostCommands writes down the events of commands made by the host and lets
 * a test act in the middle of them. Chaos and the two scenes built on it act at random, from the
 * idle loop and from inside events.
 */
#include "platform/screen/clipboard.h"
#include "tests/window_scene.h"

#include <cmath>
#include <random>

namespace {

using Commands = WindowScene;

TEST_F(Commands, GiveTheHostAPoint) {
    // Afterwards a pixel is a unit and y counts upwards from the lower edge of 120, so the click
    // at (70, 50) is the point (70, 70).
    Zoom();
    double x = 0, y = 0;
    Click(70, 50);
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 1);
    EXPECT_EQ(x, 70);
    EXPECT_EQ(y, 70);
    x = y = 0;
    // The point was also kept under the index given, from where it can be read again later.
    // Indices run from 0 to 99.
    EXPECT_EQ(qmWndGetPointBuf(window, 3, &x, &y), 1);
    EXPECT_EQ(x, 70);
    EXPECT_EQ(y, 70);
    EXPECT_EQ(qmWndGetPointBuf(window, 100, &x, &y), 0);

    // An index out of range still gives the point to the caller but keeps it nowhere. The loop
    // below proves it: slot 3 holds its 70 and the others hold 0.
    for (const int32_t index : {-1, 100}) {
        Click(20, 20);
        EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, index, &x, &y), 1);
        EXPECT_EQ(x, 20);
    }
    for (int32_t index = 0; index < 100; ++index) {
        qmWndGetPointBuf(window, index, &x, nullptr);
        EXPECT_EQ(x, index == 3 ? 70 : 0);
    }
    RightClick(20, 20);
    // A right click refuses the point, and the call returns 0.
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 0);
}

TEST_F(Commands, AreNotMeantByAClickThatOnlyBringsTheFocus) {
    Zoom();
    double x = 0, y = 0;
    // The host takes the focus first, so the click at (30, 30) merely brings it back. The point
    // comes from the second click.
    Plan({[this] {
              SetFocus(host);
              Click(30, 30);
          },
          [this] { Click(70, 50); }});
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 1);
    EXPECT_EQ(x, 70);
}

TEST_F(Commands, DrawLines) {
    Zoom();
    // In units these are (10, 10), (110, 10) and (110, 60), which makes two lines. The fourth
    // click is one pixel from the third and adds none.
    Plan({[this] { Click(10, 110); }, [this] { Click(110, 110); }, [this] { Click(110, 60); },
          [this] { Click(111, 60); }, [this] { Press(VK_ESCAPE); }});
    EXPECT_EQ(qmWndExeCommand(window, 202, 1), 1);
    ASSERT_EQ(Int(model, 1319), 2) << "too close to the last point";
    void* const first = qmBlockGetFirstEnt(model);
    void* const second = qmBlockGetNextEnt(model, first);
    EXPECT_EQ(Real(first, 3121), 10);
    EXPECT_EQ(Real(first, 3122), 10);
    EXPECT_EQ(Real(second, 3121), 110);
    EXPECT_EQ(Real(second, 3125), 60);
    Rest();
    EXPECT_EQ(Pixel(50, 109), 0xFFFFFFu);
}

TEST_F(Commands, LeaveNoTraceOfWhatFollowedTheMouse) {
    Zoom();
    // A fan of lines across the window, so that whatever follows the mouse passes over something
    // it has to restore.
    for (int i = 0; i < 40; ++i) qmBlockAddLine(model, i * 6, 0, 240 - i * 6, 120);
    qmDrwRegenViews(drawing, nullptr);
    const auto get_picture = [this] {
        Rest();
        std::vector<uint32_t> pixels;
        for (int y = 0; y < 120; ++y)
            for (int x = 0; x < 240; ++x) pixels.push_back(Pixel(x, y));
        return pixels;
    };
    const auto look = [&] {
        // Jumps about in a fixed pattern that also leaves the window of 240 by 120: step 8 goes to
        // (256, 98).
        for (int i = 0; i < 30; ++i) Move(i * 97 % 260, i * 61 % 130), Rest();
        const auto moved = get_picture();
        // A full redraw shows how the picture ought to be. A pixel that differs from the one
        // before was left behind by the mouse.
        qmWndRedraw(window);
        EXPECT_TRUE(moved == get_picture());
    };
    for (const int32_t command : {202, 421}) {
        SCOPED_TRACE(command);
        Plan({[this] { Click(100, 50); }, look, [this] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, command, 1);
        // Once more without a command, since the cursor alone must not leave traces either.
        look();
    }
}

TEST_F(Commands, CanBeUndone) {
    constexpr int32_t erased = 3026;
    Zoom();
    Plan({[this] { Click(10, 110); }, [this] { Click(110, 110); }, [this] { Click(110, 60); },
          [this] {
              // Control counts as held just while the Z is posted, so later keys are plain ones.
              DriveKeyState(VK_CONTROL, -1), PostMessageW(hwnd, WM_KEYDOWN, 'Z', 0), DriveKeyState(VK_CONTROL, 0);
          }});
    EXPECT_EQ(qmWndExeCommand(window, 202, 1), 1) << "the command ends, and then its last line goes";
    void* const first = qmBlockGetFirstEnt(model);
    EXPECT_FALSE(qmPropGetBool(first, erased));
    EXPECT_TRUE(qmPropGetBool(qmBlockGetLastEnt(model), erased));

    // Nothing is recorded between commands.
    void* const of_host = qmBlockAddLine(model, 0, 0, 5, 5);
    // Undo passes over the line of the host, though it is the newest, and takes back the first
    // drawn one.
    qmWndExeCommand(window, 304, 0);
    EXPECT_TRUE(qmPropGetBool(first, erased));
    EXPECT_FALSE(qmPropGetBool(of_host, erased));
    qmWndExeCommand(window, 305, 0);
    EXPECT_FALSE(qmPropGetBool(first, erased));

    qmWndExeCommand(window, 304, 0);
    // The first undo takes back the line that redo had restored, and the second finds nothing left
    // and says so.
    qmWndExeCommand(window, 304, 0);
    QUESTION question{};
    EXPECT_TRUE(DriveAsked(&question));
    EXPECT_STREQ(std::filesystem::path(question.text).c_str(), "Undo buffer is empty");
    EXPECT_EQ(GetFocus(), hwnd) << "the next click is one for the drawing";
}

TEST_F(Commands, CanBeUndoneAfterAnotherWindowHadOne) {
    Zoom();
    void* const other = qmCreateWindow(host, 0, 300, 0, 240, 120);
    qmWndSelectView(other, view);
    // A command in the other window starts and ends while the one here is waiting for its second
    // point. The line made after that must still be one step that undo can take back.
    Plan({[this] { Click(10, 110); }, [&] { qmWndExeCommand(other, 202, 1); }, [this] { Press(VK_ESCAPE); },
          [this] { qmWndSetFocus(window); }, [this] { Click(110, 110); }, [this] { Press(VK_ESCAPE); }});
    EXPECT_EQ(qmWndExeCommand(window, 202, 1), 1);
    ASSERT_EQ(Int(model, 1319), 1);
    qmWndExeCommand(window, 304, 0);
    EXPECT_TRUE(qmPropGetBool(qmBlockGetFirstEnt(model), 3026));
    qmDeleteWindow(other);
}

TEST_F(Commands, FollowAMouseThatRests) {
    Zoom();
    // The mouse comes to rest over the window before the command starts, and without the focus.
    // The crosshair has to appear without another move; the pixel at (200, 50) lies on its
    // horizontal line, far from the mouse at 70.
    SetFocus(host);
    Move(70, 50);
    Rest();
    qmWndSetFocus(window);
    const auto see_crosshair = [this] { EXPECT_EQ(Pixel(200, 50), 0xFFFFFFu); };
    Plan({[&, this] {
              see_crosshair();
              DriveMouse(hwnd, WM_LBUTTONDOWN, 70, 50, 0);
          },
          [&, this] {
              see_crosshair();
              Click(20, 50);
          },
          [this] { Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 202, 1);
    EXPECT_EQ(Int(model, 1319), 1) << "the first click counts";
}

TEST_F(Commands, DrawTangentsToWhatIsClickedAt) {
    // Circles of radius 10 at (50, 60) and (150, 60), clicked at where no tangent runs.
    struct Case {
        const char* name;
        int from_y, to_y;
        double start_y, end_y;
    };
    // Clicks are in pixels and results in units: 53 is 67 in units, above the centre at 60, so the
    // tangent touches at 60 + 10 = 70. A crossing tangent leans: with both radii making 20 over a
    // distance of 100 its sine is 0.2, its cosine about 0.98, and it touches at 60 + 9.8 and 60 -
    // 9.8.
    const Case cases[] = {{"above both", 53, 53, 70, 70},
                          {"below both", 67, 67, 50, 50},
                          {"from above to below", 53, 67, 69.8, 50.2},
                          {"from below to above", 67, 53, 50.2, 69.8}};
    Zoom();
    qmBlockAddCircle(model, 50, 60, 10, 0);
    qmBlockAddCircle(model, 150, 60, 10, 0);
    qmDrwRegenViews(drawing, nullptr);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Plan({[&] { Click(43, c.from_y); }, [&] { Click(157, c.to_y); }, [&] { Press(VK_ESCAPE); }});
        EXPECT_EQ(qmWndExeCommand(window, 202, 3), 1);
        void* const line = qmBlockGetLastEnt(model);
        // The line may run either way, so its left end is found by comparing x before the heights
        // are checked.
        const bool forth = Real(line, 3121) < Real(line, 3124);
        EXPECT_NEAR(Real(line, forth ? 3122 : 3125), c.start_y, 0.01);
        EXPECT_NEAR(Real(line, forth ? 3125 : 3122), c.end_y, 0.01);
    }
}

TEST_F(Commands, AskInAMenuHowToGoOn) {
    Zoom();
    QUESTION menu{};
    Plan({[this] { Click(10, 10); },
          [this] {
              DriveAnswer(ASK_MENU, 5, nullptr);  // separate lines from now on
              RightClick(50, 50);
          },
          [this] { Click(20, 20); }, [this] { Click(60, 20); }, [this] { Click(100, 100); },
          [&, this] {
              // This takes the menu of the first right click, so the star still stands at Serial.
              DriveAsked(&menu);
              const std::u16string_view items(menu.text);
              EXPECT_TRUE(items.starts_with(u"1\tExit\n\n4*\tSerial\n5\tSeparate\n6\tDouble Tangent\n\n3\tInput"));
              EXPECT_NE(items.find(u"\n\t1102\tEndpoint\n"), items.npos);
              DriveAnswer(ASK_MENU, 1, nullptr);
              RightClick(50, 50);
          }});
    EXPECT_EQ(qmWndExeCommand(window, 202, 1), 1);
    EXPECT_EQ(Int(model, 1319), 1);
    Plan({[this] { Click(20, 20); }, [this] { Click(60, 20); }, [this] { Click(100, 100); },
          [this] { Press(VK_ESCAPE); }});
    // Three more clicks add one line with separate lines; in a series they would have added two.
    qmWndExeCommand(window, 202, 0);
    EXPECT_EQ(Int(model, 1319), 2) << "the mode stays";
}

struct HostCommands : WindowScene {
    void* const first = qmCreateCommand(window, 30001, u"AAA", 0);
    void* const second = qmCreateCommand(window, 30002, u"BBB", 0);

    // A command made later than these two, by a test itself, is told as a question mark.
    std::string Name(void* command) const { return command == first ? "A" : command == second ? "B" : "?"; }
    /// The events of the commands: "Start A 5; Down A; Finish A".
    std::string told;
    std::function<void(const std::string&)> during;

    HostCommands() {
        engine.RecordEvents();
        engine.during = [this](const FiredEvent& event) {
            if (!event.what.starts_with("Cmd") || event.what.starts_with("CmdMouseMove")) return;
            // With the first of its numbers.
            const std::string what = event.what.substr(3, event.what.find(' ', event.what.find(' ') + 1) - 3);
            const std::string one = Name(event.handles[0]) + " " + what;
            // Written down before the test may act on it, so the record holds the event even if
            // the reaction closes everything.
            told += (told.empty() ? "" : "; ") + one;
            if (during) during(one);
        };
    }
};

TEST_F(HostCommands, FollowOneAnother) {
    Zoom();
    int32_t asked = -1;
    during = [&](const std::string& what) {
        // Asked for from inside an event of A, the command is put off and the call returns 0. B
        // starts after A has finished, and the outer call comes back when both are done.
        if (what == "A MouseDown 1") asked = qmWndExeCommand(window, 30002, 7);
        if (what == "B Start 5") qmCmdExit();
    };
    Plan({[this] { Click(10, 10); }});
    EXPECT_EQ(qmWndExeCommand(window, 30001, 5), 1);
    EXPECT_EQ(asked, 0) << "it has to wait";
    EXPECT_EQ(told, "A Start 5; A MouseDown 1; A Finish; B Start 5; B Finish");
}

TEST_F(HostCommands, MayWantASelectionFirst) {
    Zoom();
    void* const line = qmBlockAddLine(model, 20, 20, 120, 20);
    qmDrwRegenViews(drawing, nullptr);
    // The 1 at the end makes the command want a selection before it starts.
    void* const third = qmCreateCommand(window, 30003, u"CCC", 1);
    const auto run = [&](std::vector<std::function<void()>> steps) {
        told.clear();
        Plan(std::move(steps));
        qmWndExeCommand(window, 30003, 5);
        Rest();
        return told;
    };
    // A right click says that choosing is over. With nothing chosen the command finishes without
    // having started.
    EXPECT_EQ(run({[&] { RightClick(50, 50); }}), "? Finish") << "nothing selected";
    // The click at (50, 100) is the point (50, 20) and hits the line, and the right click confirms
    // it. The command has started by the time that button comes up, so it gets the MouseUp 2.
    EXPECT_EQ(run({[&] { Click(50, 100); }, [&] { RightClick(50, 50); }, [&] { Press(VK_ESCAPE); }}),
              "? Start 5; ? MouseUp 2; ? Finish");
    qmBlockSelectEnt(model, line, 1);
    EXPECT_EQ(run({[&] { Press(VK_ESCAPE); }}), "? Start 5; ? Finish") << "it is there";
    EXPECT_EQ(Int(third, 5102), 30003);
}

TEST_F(HostCommands, MayChangeThePictureWhileTheMouseMoves) {
    Zoom();
    bool changed = false;
    engine.during = [&](const FiredEvent& event) {
        // Reacts to the first move alone; the flag is set before the work, as Rest runs the loop
        // again and could bring further moves.
        if (!event.what.starts_with("CmdMouseMove") || std::exchange(changed, true)) return;
        qmBlockAddLine(model, 0, 100, 240, 100);
        qmDrwRegenViews(drawing, nullptr);
        qmWndRedraw(window);
        Rest();  // as a dialog would
    };
    Plan({[this] { Move(60, 60); },
          [&, this] {
              EXPECT_TRUE(changed);
              // The new line at height 100 lies in row 20 of the window. It must survive what the
              // engine restores under the cursor after the event.
              EXPECT_EQ(Pixel(100, 20), 0xFFFFFFu);
              Press(VK_ESCAPE);
          }});
    qmWndExeCommand(window, 30001, 0);
}

TEST_F(HostCommands, NeedANameAndAnIdOfTheirOwn) {
    struct Case {
        int32_t id;
        const char16_t* name;
    };
    // Refused are an id below the range, an id already taken, and names in use by the host's or
    // the engine's own commands and aliases, whatever their case: aaa collides with AAA.
    for (const auto& [id, name] : {Case{30000, u"C"}, Case{30001, u"C"}, Case{30003, u"aaa"}, Case{30003, u"zoom"},
                                   Case{30003, u"Z"}, Case{30003, u"OSNAP"}, Case{30003, u"CIRCLE"}})
        EXPECT_EQ(qmCreateCommand(window, id, name, 0), nullptr) << id;
    EXPECT_NE(qmCreateCommand(window, 30003, u"FCOLOR", 0), nullptr) << "an alias waits for one";
}

TEST_F(HostCommands, KeepPointsAndValues) {
    EXPECT_EQ(qmCmdAddPoint(first, -7, 1, 2), 1);
    // The same index again replaces the point, so the sum is 3 + 4 and the count stays 1. Indices
    // may be negative, and the points belong to one command: the second has none.
    EXPECT_EQ(qmCmdAddPoint(first, -7, 3, 4), 1);
    double x = 0, y = 0;
    EXPECT_EQ(qmCmdGetPoint(first, -7, &x, &y), 1);
    EXPECT_EQ(x + y, 7);
    EXPECT_EQ(Int(first, 5119), 1);
    EXPECT_EQ(qmCmdGetPoint(second, -7, &x, &y), 0);
    EXPECT_EQ(qmPropPutFloat(first, 5139, 2.5), 1);
    EXPECT_EQ(Real(first, 5139), 2.5);
    EXPECT_EQ(Int(first, 5102), 30001);
    // The id can be read but not changed.
    EXPECT_EQ(qmPropPutInt(first, 5102, 5), 0);
}

TEST_F(HostCommands, MayCloseWhatTheyRunIn) {
    const struct {
        const char* name;
        std::function<void()> act;
    } ends[] = {
        {"the window", [this] { EXPECT_EQ(qmDeleteWindow(window), 1); }},
        {"the host's window", [this] { DestroyWindow(host); }},
        {"the drawing", [this] { qmDeleteDrawing(drawing); }},
        {"the view", [this] { qmWndSelectView(window, nullptr); }},
    };
    // The rounds below make windows of their own, so the one of the fixture goes first.
    qmDeleteWindow(window);
    for (const auto& end : ends) {
        for (const char* const when : {"A Start 5", "A MouseDown 1", "A MouseUp 1", "A Finish"}) {
            SCOPED_TRACE(std::string(end.name) + " at " + when);
            // Makes again what the round before has destroyed, from the outside in: the host's
            // window, the drawing, the window and then its command.
            host = IsWindow(host) ? host : MakeHost();
            if (qmPropGetHandle(drawing, 539) == nullptr) drawing = qmCreateDrawing();
            window = qmCreateWindow(host, 0, 0, 0, 240, 120);
            hwnd = qmPropGetHandle(window, 308);
            qmWndSelectView(window, qmDrwGetFirstObject(drawing, 7));
            qmCreateCommand(window, 30001, u"AAA", 0);
            told.clear();
            during = [&](const std::string& what) {
                // Compared without the letter in front, because the command made in this round is
                // neither of the two that Name knows and is told differently.
                if (what.substr(1) == std::string(when).substr(1)) end.act();
                // Ends the command when what was closed did not, or its loop would wait for more
                // input.
                if (what.ends_with("MouseUp 1")) qmCmdExit();
            };
            Plan({[this] { Click(10, 10); }});
            qmWndExeCommand(window, 30001, 5);
            // Whatever was closed and whenever, the command must still be told its end, and as the
            // last thing.
            EXPECT_TRUE(told.ends_with("Finish")) << told;
            Rest();
            qmDeleteWindow(window);
        }
    }
}

TEST_F(WindowScene, CommandsEndAtOnceWhenTheHostEndsThem) {
    const struct {
        const char* name;
        std::function<void()> act;
    } ends[] = {
        {"stopped", [this] { qmWndStopCommand(window); }},
        {"another one", [this] { qmWndExeCommand(window, 501, 0); }},
        {"the window closed", [this] { qmDeleteWindow(window); }},
        {"the host's window closed", [this] { DestroyWindow(host); }},
    };
    for (const auto& end : ends) {
        SCOPED_TRACE(end.name);
        // Ready for a dialog that one of the commands may put up, so that it does not wait for a
        // person.
        DriveAnswer(ASK_DIALOG, IDCANCEL, nullptr);
        // Its loop finds nothing else to do: no mouse moves.
        Plan({end.act});
        qmWndExeCommand(window, 202, 0);
        // The first two ends leave the window alive, and it is used again. Closing the host's
        // window has to stay the last case, as no new host is made here.
        if (qmPropGetHandle(window, 308)) continue;
        window = qmCreateWindow(host, 0, 0, 0, 240, 120);
        qmWndSelectView(window, view);
    }
}

/// Two windows on one drawing, a person who does anything, and a host that answers events by doing anything.
struct Chaos : WindowScene {
    // A fixed seed makes the same run come again, so a failure can be repeated.
    std::mt19937 random{1};
    int calls = 0;
    void* other = nullptr;
    // Holds the windows opened on the way, since window and other remember just two of them.
    std::vector<void*> made;

    ~Chaos() override {
        for (void* const one : made) qmDeleteWindow(one);
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
    }

    // Gives 0 to below - 1; below must be greater than 0.
    int Any(int below) { return static_cast<int>(random() % static_cast<uint32_t>(below)); }

    // Builds again what is gone and replaces the window. Model and view are fetched anew, as they
    // may belong to a drawing that no longer exists.
    void Open() {
        if (!IsWindow(host)) host = MakeHost();
        if (!qmPropGetHandle(drawing, 539)) drawing = qmCreateDrawing();
        model = qmDrwGetFirstObject(drawing, 5);
        view = qmDrwGetFirstObject(drawing, 7);
        qmDeleteWindow(window);
        window = qmCreateWindow(host, Any(4) + 256 * Any(2), Any(2) * 240, 0, 240, 120);
        made.push_back(window);
        qmCreateCommand(window, 30001, u"AAA", Any(2));
        qmWndSelectView(window, view);
    }

    /// Everybody acts so many times.
    void Run(int times) {
        engine.RecordEvents();
        int depth = 0;
        engine.during = [&](const FiredEvent& event) {
            // These come from the middle of work on the drawing.
            for (const char* const inner : {"PropChanged", "Selection", "Regen", "AddEntity", "Paint", "FontReplace"})
                if (event.what.starts_with(inner)) return;
            // An event is answered about one time in six, and answers can lie four deep. Without
            // that limit, acts that fire events would answer one another without end.
            if (depth > 3 || Any(6)) return;
            ++depth;
            Act();
            --depth;
        };
        DriveIdle(
            [](void* data) -> BOOL {
                auto& self = *static_cast<Chaos*>(data);
                // A loop that nothing ends otherwise.
                if (++self.calls % 50 == 0) PostQuitMessage(0);
                self.Act();
                return true;
            },
            this);
        for (int i = 0; i < times; ++i) {
            Act();
            Rest();
        }
        // The handler refers to depth, a local of this call, and must not outlive it.
        engine.during = nullptr;
    }

    // Numbers 16 to 23 fall to the default, so a third of the acts are clicks, which drive running
    // commands on. Deleting the host's window is rare, one in 96, since little else can happen
    // until Open makes another.
    virtual void Act() {
        static constexpr int32_t commands[] = {202,  421,   420,   419,  405, 403, 407, 120, 128, 129, 304,
                                               1003, 30001, 32201, 1014, 318, 319, 320, 321, 323, 124, 125,
                                               126,  201,   203,   204,  205, 206, 207, 208, 209, 210, 211,
                                               212,  213,   217,   237,  216, 238, 240, 241, 242, 243, 245};
        static constexpr int keys[] = {VK_ESCAPE, VK_RETURN, VK_LEFT, VK_ADD, VK_SPACE, 'L', VK_F1 + 6};
        // At the first exchange other is still null, so the acts also meet a window that does not
        // exist until Open makes one.
        if (!Any(20)) std::swap(window, other);
        if (HWND current = qmPropGetHandle(window, 308)) hwnd = current;
        switch (Any(24)) {
            case 0:
                return void(qmDeleteWindow(window));
            case 1:
                return Any(4) ? void() : void(DestroyWindow(host));
            case 2:
                return void(qmWndSelectView(window, Any(3) ? qmDrwGetFirstObject(drawing, 7) : nullptr));
            case 3:
                return void(qmWndStopCommand(window));
            case 4:
                return void(qmWndResize(window, 0, 0, Any(300), Any(200)));
            case 5:
                return Open();
            case 6:
                return void(SetFocus(host));
            case 7:
                return RightClick(Any(240), Any(120));
            case 8:
                return Press(keys[Any(std::size(keys))]);
            case 9:
                return DriveAnswer(ASK_MENU, 1 + Any(6), nullptr);
            case 10:
                return void(qmWndGetPoint(window, u"Pick", 0, Any(4), nullptr, nullptr));
            case 11:
                return void(DriveWheel(hwnd, Any(240), Any(120), Any(2) ? 120 : -120, 0));
            case 12:
                return Button(WM_MBUTTONDOWN, Any(240), Any(120));
            case 13:
            case 14:
            case 15:
                return void(qmWndExeCommand(window, commands[Any(std::size(commands))], Any(4)));
            default:
                return Click(Any(240), Any(120));
        }
    }
};

// Checks no values of its own: it passes when 3000 acts come to their end.
TEST_F(Chaos, EndsWell) { Run(3000); }

/// The same with sheets, on which viewports show the model and blocks are used, and with all that leads from one to
/// another.
struct ChaosOnPaper : Chaos {
    // Goes up to three steps along the list. When the list is shorter the result is null, which is
    // passed on on purpose like any other choice.
    void* AnyView() {
        void* chosen = qmDrwGetFirstObject(drawing, 7);
        for (int i = Any(4); i > 0 && chosen; --i) chosen = qmDrwGetNextObject(drawing, chosen);
        return chosen;
    }
    void* AnyEntity() {
        void* const block = qmPropGetHandle(AnyView(), 1355);
        void* chosen = qmBlockGetFirstEnt(block);
        for (int i = Any(4); i > 0 && chosen; --i) chosen = qmBlockGetNextEnt(block, chosen);
        return chosen;
    }

    void Draw() {
        void* const block = qmPropGetHandle(AnyView(), 1355);
        void* part = qmDrwGetObjectByName(drawing, 5, u"Part");
        // TakeAway may have deleted the block, so it is made again when it is missing. The
        // assignment inside the argument keeps the new handle for the cases below.
        if (!part) qmBlockAddLine(part = qmDrwAddBlock(drawing, u"Part", 0, 0), 0, 0, 50, 50);
        switch (Any(4)) {
            case 0:
                return void(qmDrwAddViewPaper(drawing, u"", 5, Any(2), 0, 0));
            case 1:
                return void(qmBlockAddBlockRef(block, part, Any(200), Any(100), 1, 0));
            case 2:
                return void(qmBlockAddLine(block, Any(200), Any(100), Any(200), Any(100)));
            default:
                return void(qmBlockAddViewport(block, Any(100), Any(50), 100, 100, 50, 50, Any(2), 0));
        }
    }
    void TakeAway() {
        // Chosen before anything is taken away. The whole drawing goes about once in thirty calls,
        // as case 0 does nothing four times out of five.
        void* const entity = AnyEntity();
        switch (Any(6)) {
            case 0:
                return Any(5) ? void() : void(qmDeleteDrawing(drawing));
            case 5:
                return void(qmDrwDeleteObject(drawing, AnyView()));
            case 1:
                return void(qmDrwDeleteObject(drawing, qmDrwGetObjectByName(drawing, 5, u"Part")));
            case 2:
                return void(qmBlockClear(qmPropGetHandle(AnyView(), 1355), nullptr));
            case 3:
                return void(qmBlockPurge(qmPropGetHandle(AnyView(), 1355)));
            default:
                return void(qmEntErase(entity, Any(3)));
        }
    }

    /// Also on a window's tabs, and what their menu offers.
    void ChooseTab() {
        const HWND strip = FindWindowExW(host, nullptr, u"CKwTabsClass", nullptr);
        const bool right = !Any(3);
        const int x = Any(240);
        // One choice in three is a right click, and the answer has to wait before the menu opens.
        if (right) DriveAnswer(ASK_MENU, 2 + Any(9), nullptr);
        for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            DriveMouse(strip, message + (right ? WM_RBUTTONDOWN - WM_LBUTTONDOWN : 0), x, 8, 0);
    }

    // Run calls this through the virtual Act, both when idle and inside events. Numbers 10 and 11
    // fall back to the acts of Chaos, so windows and drawings keep being opened and closed.
    void Act() override {
        static constexpr int32_t ids[] = {423, 424, 425, 426, 427, 428, 317, 301, 302, 303,
                                          304, 305, 7,   8,   215, 501, 514, 307, 308, 312};
        if (HWND current = qmPropGetHandle(window, 308)) hwnd = current;
        switch (Any(13)) {
            case 12:
                return ChooseTab();
            case 0:
            case 1:
                return Draw();
            case 2:
                return TakeAway();
            case 3:
            case 4:
            case 5:
                return void(qmWndExeCommand(window, ids[Any(std::size(ids))], Any(3)));
            case 6:
                return void(DriveMouse(hwnd, WM_LBUTTONDBLCLK, Any(240), Any(120), 0));
            case 7:
                qmPropPutHandle(drawing, 518, qmDrwGetObjectByName(drawing, 5, u"Part"));
                // Posted and not sent, so it is handled later, when the block just set may already
                // be deleted.
                return void(PostMessageW(hwnd, WM_COMMAND, 32151, 0));
            case 8:
                return void(qmBlockSelectEnt(qmPropGetHandle(AnyView(), 1355), AnyEntity(), 1));
            case 9:
                return void(qmWndSelectView(window, AnyView()));
            default:
                return Chaos::Act();
        }
    }
};

TEST_F(ChaosOnPaper, EndsWell) { Run(3000); }

/// The same with a command line, into which anything is typed, and with numbers that no drawing has.
struct ChaosInNumbers : Chaos {
    double AnyNumber() {
        // Half the numbers are ordinary. The others are the edges of double: minus zero, a value
        // too small for full precision, sizes at which adding a unit changes nothing, and 1.7e308,
        // which overflows when doubled.
        static constexpr double numbers[] = {0, -0.0, 1, -5, 1e-320, 1e17, -1e17, 1e300, 1.7e308, NAN, INFINITY};
        return Any(2) ? Any(240) : numbers[Any(std::size(numbers))];
    }

    void Act() override {
        // The line end enters the text. Names of commands, points, distances and nonsense mix
        // freely, so a number may meet whichever command is waiting.
        static constexpr const char* texts[] = {
            "\n",        "l\n",      "10,20\n",   "@50<90\n", "1e17,5\n", "@1e308,1e308\n",
            "nan,inf\n", "10<nan\n", "0\n",       "-5\n",     "20\n",     "1e300\n",
            "1e-320\n",  "c\n",      "pline\n",   "move\n",   "scale\n",  "rotate\n",
            "100<45\n",  "@<\n",     ",\n",       "1e400\n",  "arc\n",    "offset\n",
            "fillet\n",  "a\n",      "ellipse\n", "mirror\n", "copy\n",   "xline\n"};
        if (HWND current = qmPropGetHandle(window, 308)) hwnd = current;
        const auto any = [this] { return AnyNumber(); };
        switch (Any(16)) {
            case 0:
                // Gives the window a new command line each time; until the first one, what is
                // typed goes to the window without it.
                return void(qmWndSetCmdwin(window, qmCreateCmdwin(host, 0, 130, 240, 60)));
            case 1:
                // The order in which the four arguments are drawn is left to the compiler, so the
                // same seed may lead to another run elsewhere.
                return void(qmWndZoomRect(window, any(), any(), any(), any()));
            case 2:
                return void(qmWndZoomScale(window, any()));
            case 3:
                return void(qmViewSetGrid(view, any(), any(), any(), any()));
            case 4:
                return void(qmBlockAddLine(model, any(), any(), any(), any()));
            case 5:
                return void(qmWndExeCommand(window, 128, 0));
            case 6:
                for (const int32_t aid : {1382, 1383, 1385, 1386}) qmPropPutBool(view, aid, Any(2));
                return void(qmPropPutInt(view, 1384, Any(1024)));
            case 7:
                // One of paste, undo and redo, the commands 303 to 305.
                return void(qmWndExeCommand(window, 303 + Any(3), 0));
            case 8:
                return Chaos::Act();
            case 9:
            case 10:
                return Click(Any(240), Any(120));
            default:
                return Type(texts[Any(std::size(texts))]);
        }
    }
};

TEST_F(ChaosInNumbers, EndsWell) { Run(3000); }

}  // namespace
