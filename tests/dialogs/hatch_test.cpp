// hatch_test.cpp: HATCH, and how its pattern is chosen.
#include "tests/dialogs/dialog_scene.h"

#include "foundation/handle.h"
#include "geometry/point.h"

#include <fstream>

namespace {

constexpr int HatchCommand = 218;

// Each test starts with a circle and a pattern file. A command returns only when its dialog is
// over, so the steps are planned before it is executed, and its outcome can be checked right after
// the call.
class HatchTest : public DialogScene {
protected:
    void* const circle = qmBlockAddCircle(model, 100, 60, 50, 0);

    HatchTest() {
        Zoom();
        qmDrwRegenViews(drawing, 0);
        // DOTS has dashes, LINES has none, and EMPTY has no lines at all and ends without a line
        // break. The line with the semicolon must not show up as a pattern.
        UsePatterns(
            "*DOTS,Little dots\r\n0,0,0,1,2,0,-4\r\n*LINES,Parallel lines\r\n45,0,0,0,10\r\n; last\r\n*EMPTY,No end");
    }
    /// A pattern file that the dialogs begin with.
    void UsePatterns(const std::string& text) const {
        const std::filesystem::path path = engine.folder / "some.pat";
        // Binary mode keeps each \r\n as written. The unnamed stream is closed at the end of the
        // statement, so the file is complete before a dialog reads it.
        std::ofstream(path, std::ios::binary) << text;
        KwEngine().hatch_file = path.u16string();
    }
    void Open(std::vector<std::function<void()>> steps) {
        Plan(std::move(steps));
        // With the circle selected beforehand, the command goes straight to its dialog.
        qmBlockSelectEnt(model, circle, 1);
        qmWndExeCommand(window, HatchCommand, 0);
    }
    static std::vector<std::u16string> GetNames() {
        std::vector<std::u16string> names;
        for (LRESULT i = 0; i < SendMessageW(GetField(105), CB_GETCOUNT, 0, 0); ++i) {
            char16_t text[200];
            SendMessageW(GetField(105), CB_GETLBTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
            names.emplace_back(text);
        }
        return names;
    }
    /// Null when none was made.
    void* GetHatch() const {
        // Finds only the first hatch, which is enough as long as a test makes no more than one.
        for (void* entity = qmBlockGetFirstEnt(model); entity; entity = qmBlockGetNextEnt(model, entity))
            if (Int(entity, 3025) == 124) return entity;
        return nullptr;
    }
};

TEST_F(HatchTest, FillsWithAPatternOfTheFile) {
    Open({[&] { Type(105, u"  *SOLID*"); },
          [&] {
              SavePicture(GetDialog(), "hatch solid");
              EXPECT_EQ(GetNames(), (std::vector<std::u16string>{u"  *SOLID*", u"DOTS,Little dots",
                                                                 u"LINES,Parallel lines", u"EMPTY,No end"}));
              EXPECT_FALSE(IsWindowEnabled(GetField(109)) || IsWindowEnabled(GetField(111)));
              EXPECT_EQ(GetText(112), u" ");
              Type(105, u"LINES,Parallel lines");
              // The density falls as field 111 grows: 10.0 here becomes 5.0 with a 2, and for 0
              // there is none, hence the stars.
              EXPECT_EQ(GetText(112), u"Density = 10.0");
              Type(111, u"0");
              EXPECT_EQ(GetText(112), u"Density = ***");
              Type(111, u"2"), Type(109, u"90");
              EXPECT_EQ(GetText(112), u"Density = 5.0");
          },
          [&] {
              SavePicture(GetDialog(), "hatch");
              Press(VK_RETURN);
          }});
    void* const hatch = GetHatch();
    ASSERT_TRUE(hatch);
    EXPECT_STREQ(ToUtf8(qmPropGetStr(hatch, 3631)).c_str(), "LINES,Parallel lines");
    EXPECT_EQ(Real(hatch, 3633), 2);
    // Typed in degrees, kept in radians.
    EXPECT_NEAR(Real(hatch, 3634), Pi / 2, 1e-12);
    EXPECT_TRUE(qmPropGetBool(hatch, 3636));
    EXPECT_FALSE(qmBlockGetFirstSel(model));
    Rest();
    SavePicture(hwnd, "hatched circle");

    // The next one begins where this one was left.
    Open({[&] {
        EXPECT_EQ(GetText(105), u"LINES,Parallel lines");
        EXPECT_EQ(GetText(111), u"2.0");
        Press(VK_ESCAPE);
    }});
    qmWndExeCommand(window, 129, 0);
}

TEST_F(HatchTest, LetsTheUserSelectFirst) {
    // Nothing is selected yet. The point 150, 60 is on the rim of the circle, 50 to the right of
    // its centre, and the right click ends the selecting; only then does the dialog come.
    Plan({[&] { Click(150, 60), RightClick(10, 10); }, [&] { Type(105, u"  *SOLID*"), Press(VK_RETURN); }});
    EXPECT_EQ(qmWndExeCommand(window, HatchCommand, 0), 1);
    ASSERT_TRUE(GetHatch());
    EXPECT_TRUE(qmPropGetBool(GetHatch(), 3637));
}

TEST_F(HatchTest, LeavesNothingInOpenLines) {
    qmBlockSelectEnt(model, circle, 0);
    void* const open = qmBlockAddPolyline(model, 0, 0, 0);
    // The points 0,0 and 1,1 and 2,4 make a bend, so the line would surround something if it were
    // closed. That it is open is the only reason for getting no hatch.
    for (int i = 0; i < 3; ++i) qmPlineAddVer(open, nullptr, i, i * i);
    qmDrwRegenViews(drawing, 0);
    qmBlockSelectEnt(model, open, 1);
    Plan({[&] { Press(VK_RETURN); }});
    qmWndExeCommand(window, HatchCommand, 0);
    EXPECT_FALSE(GetHatch());
}

TEST_F(HatchTest, WaitsWithLinesOnly) {
    qmBlockSelectEnt(model, qmBlockAddLine(model, 0, 0, 1, 1), 1);
    // A line alone cannot be filled, so the command waits for more instead of opening its dialog,
    // and the right click ends it.
    Plan({[&] { RightClick(10, 10); }});
    qmWndExeCommand(window, HatchCommand, 0);
    EXPECT_FALSE(GetHatch());
    EXPECT_FALSE(qmBlockGetFirstSel(model));
}

TEST_F(HatchTest, AsksForAMissingFileFirst) {
    KwEngine().hatch_file = u"none.pat";
    DriveAnswer(ASK_OPEN_FILE, 0, nullptr);
    // No steps are planned, because refusing to name a file has to end the command before there is
    // a dialog.
    Open({});
    EXPECT_FALSE(GetHatch());
    const std::u16string path = (engine.folder / "some.pat").u16string();
    // The engine still names the missing file, so the question comes again.
    DriveAnswer(ASK_OPEN_FILE, 1, path.c_str());
    Open({[&] {
        EXPECT_EQ(GetText(101), path);
        Press(VK_RETURN);
    }});
    EXPECT_TRUE(GetHatch());
}

}  // namespace
