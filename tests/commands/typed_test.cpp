/*
 * Types into a drawing window that has a command line and checks what comes of it: points for
 * commands and grips, words for a host's command, and what stands in the line and the history. A
 * command waits for its input, so answers are given to Plan before it is started, or typed in one
 * go behind its name. Rest stands between typing and checking, so that what was typed has taken
 * effect.
 */
#include "tests/window_scene.h"

namespace {

struct Typing : TypingScene {
    Typing() { Zoom(); }

    std::string GetLine() const { return GetText(FindWindowExW(frame, nullptr, u"WClassCmdLine", nullptr)); }
    std::string GetLastLine() const {
        const std::string text = GetText(history);
        // Without a line end rfind gives npos, and npos + 1 is 0, so the whole text counts as the
        // last line.
        return text.substr(text.rfind('\n') + 1);
    }
};

TEST_F(Typing, DrawsALine) {
    // The second point lies 50 above the first, at (10, 70). Esc ends the command, which goes on
    // asking for points.
    Plan({[this] { Type("10,20\n"); }, [this] { Type("@50<90\n"); }, [this] { Press(VK_ESCAPE); }});
    Type("l\n");
    Rest();
    ASSERT_EQ(Int(model, 1319), 1);
    void* const made = qmBlockGetFirstEnt(model);
    EXPECT_EQ(Real(made, 3121), 10);
    EXPECT_EQ(Real(made, 3122), 20);
    EXPECT_EQ(Real(made, 3124), 10);
    EXPECT_EQ(Real(made, 3125), 70);
    EXPECT_TRUE(GetText(history).starts_with("Command: L\r\nFirst point: 10,20\r\n")) << GetText(history);
    EXPECT_EQ(GetLine(), "Command: ");
}

TEST_F(Typing, KnowsManyWaysToTellAPoint) {
    struct Case {
        const char* text;
        double x, y;
    };
    // The last point is (10, 20), the cursor at (110, 20).
    const Case cases[] = {
        {"10,20", 10, 20},
        {"10,20,5", 10, 20},
        {"@10,20", 20, 40},
        {"100<90", 0, 100},
        {"@100<0", 110, 20},
        {"50", 60, 20},
        {"-1.5E1,.5", -15, 0.5},
        {"A,INF", 0, 0},
        {"10<45_30", 7.0090926, 7.1325045},
        {"10<30D15'36", 8.6374757, 5.0392474},
    };
    void* const command = qmCreateCommand(window, 30001, u"AAA", 0);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        // With this on, 45_30 is 45 degrees and 30 minutes, or 45.5, and 30D15'36 is 30 + 15/60 +
        // 36/3600 = 30.26 degrees.
        const bool dms = std::string_view(c.text).find_first_of("_D") != std::string_view::npos;
        qmPropPutInt(drawing, 425, dms);
        double x = 1e9, y = 1e9;
        // Pixel row 100 is y = 120 - 100 = 20. From the last point (10, 20) the cursor lies
        // straight to the right, so a lone 50 leads to (60, 20).
        Move(110, 100);
        Plan({[&, this] {
            qmCmdSetBasePoint(command, 1, 10, 20);
            Type(std::string(c.text) + "\n");
        }});
        EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 0, &x, &y), 1);
        EXPECT_NEAR(x, c.x, 1e-7);
        EXPECT_NEAR(y, c.y, 1e-7);
    }
}

TEST_F(Typing, PutsGripsDown) {
    void* const made = qmBlockAddLine(model, 20, 20, 120, 20);
    qmDrwRegenViews(drawing, nullptr);
    qmBlockSelectEnt(model, made, 1);
    // Clicks the grip at the line's end, then types where it goes: from y = 20, @0,30 leads to 50,
    // while 130,60 is taken as it stands.
    const auto drag = [&](const char* text) {
        Click(static_cast<int>(Real(made, 3124)), 120 - static_cast<int>(Real(made, 3125)));
        Rest();
        Type(text);
        Rest();
        return Real(made, 3125);
    };
    EXPECT_EQ(drag("@0,30\n"), 50);
    EXPECT_EQ(drag("130,60\n"), 60);
    EXPECT_EQ(drag("10,\n"), 60) << "no point";
    Press(VK_ESCAPE);
    Rest();
    EXPECT_EQ(Int(model, 1320), 0);
    // The line's end is at this pixel, as 120 - 60 = 60. The click after it would move the end if
    // the grip were still held.
    Click(130, 60);
    Click(10, 10);
    Rest();
    EXPECT_EQ(Real(made, 3125), 60) << "let go";
}

TEST_F(Typing, ReachesCommandsOfHosts) {
    qmCreateCommand(window, 30001, u"AAA", 0);
    engine.RecordEvents();
    engine.TakeEvents();
    struct Case {
        std::string typed, told;
    };
    for (const Case& c : {Case{"10,20", "CmdMouseDown 1 "},
                          {"10,20,5", "CmdMouseDown 1 "},
                          {"10,", "CmdString 10,"},
                          {",20", "CmdString ,20"},
                          {"10,20,", "CmdString 10,20,"},
                          {"50", "CmdString 50"},
                          {"hello", "CmdString HELLO"}}) {
        Plan({[&] { Type(c.typed + "\n"); }, [this] { Press(VK_ESCAPE); }});
        qmWndExeCommand(window, 30001, 0);
        const std::string events = engine.TakeEvents();
        EXPECT_NE(events.find(c.told), events.npos) << events;
        // The fourth letter tells CmdMouseDown from CmdString: a full point reaches the host like
        // a click, anything else as text in capitals.
        const bool is_point = c.told[3] == 'M';
        EXPECT_EQ(events.find(" 10 20") != events.npos, is_point) << events;
    }
}

TEST_F(Typing, AnswersWhatIsNoCommand) {
    Type("fc\n");
    Rest();
    EXPECT_EQ(GetLastLine(), "Unknown command \"FC\".  Press F1 for help. ");
    Type("hello\n");
    Rest();
    EXPECT_EQ(GetLastLine(), "Unknown command \"HELLO\".  Press F1 for help. ");
    Type(std::string(1000, 'a'));
    Rest();
    // The line takes 63 letters and drops the rest, so a single backspace leaves 62.
    EXPECT_EQ(GetLine(), "Command: " + std::string(63, 'A'));
    Type("\b");
    Rest();
    EXPECT_EQ(GetLine(), "Command: " + std::string(62, 'A'));
    Press(VK_ESCAPE);
    Type("x");
    DriveKey(VK_CONTROL, true);
    Type("ab\b");
    DriveKey(VK_CONTROL, false);
    Rest();
    EXPECT_EQ(GetLine(), "Command: X") << "Esc begins anew, and keys with Ctrl are no letters";
}

TEST_F(Typing, StaysInTheHistory) {
    Type("c\n10,20\n7\n");
    Rest();
    EXPECT_EQ(GetLastLine(), "Specify radius of circle: 7");
    EXPECT_EQ(GetLine(), "Command: ");
}

TEST_F(Typing, RepeatsTheLastCommand) {
    Plan({[this] { Press(VK_ESCAPE); }});
    qmWndExeCommand(window, 202, 0);
    Plan({[this] { Type("10,20\n30,40\n"); }, [this] { Press(VK_ESCAPE); }});
    // An empty line repeats the last command, though that one was started by its number and
    // cancelled.
    Type("\n");
    Rest();
    EXPECT_EQ(Int(model, 1319), 1);
    EXPECT_NE(GetText(history).find("\r\nLINE \r\n"), std::string::npos);
}

TEST_F(Typing, ForgetsTheOldestLines) {
    // Each round adds "Command: REGEN" and a line end, 16 characters, so 400 make 6400. The
    // history stays below 4096 by dropping whole lines at the top, and no more of them than it
    // must.
    for (int i = 0; i < 400; ++i) Type("regen\n"), Rest();
    const std::string text = GetText(history);
    EXPECT_LT(text.size(), 4096u);
    EXPECT_GT(text.size(), 3900u);
    EXPECT_TRUE(text.starts_with("Command: ")) << text.substr(0, 40);
}

TEST_F(Typing, GoesOnBesideTheDrawing) {
    qmWndSetPropwin(window, qmCreatePropwin(host, 240, 0, 200, 300));
    const HWND values = FindWindowExW(host, nullptr, u"QmPropWnd", nullptr);
    for (const HWND clicked : {history, values}) {
        SetFocus(clicked);
        Press(VK_SHIFT);
        Rest();
        EXPECT_EQ(GetFocus(), clicked);
        Type("regen\n");
        Rest();
        EXPECT_EQ(GetLastLine(), "Command: REGEN");
    }
}

TEST_F(Typing, NeedsACommandLineThatIsThere) {
    EXPECT_EQ(qmWndSetCmdwin(window, view), 0);
    EXPECT_EQ(qmCmdwinResize(line, 10, 140, 200, 80), 1);
    RECT place{};
    GetWindowRect(frame, &place);
    EXPECT_EQ(place.right - place.left, 200);
    EXPECT_EQ(qmCmdwinUpdate(line), 1);
    EXPECT_EQ(qmPropPutBool(line, 9001, 0), 1);
    EXPECT_FALSE(IsWindowVisible(frame));
    // With the window gone the handle is still accepted as an argument, but the calls answer 0,
    // and typing must come through without a line to show it.
    DestroyWindow(frame);
    EXPECT_EQ(qmCmdwinUpdate(line), 0);
    EXPECT_EQ(qmCmdwinResize(line, 0, 0, 1, 1), 0);
    Type("regen\n");
    Rest();
    EXPECT_EQ(qmCreateCmdwin(nullptr, 0, 0, 100, 100), nullptr);
    EXPECT_EQ(qmWndSetCmdwin(window, nullptr), 1);
}

}  // namespace
