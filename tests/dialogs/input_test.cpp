// input_test.cpp: dialogs that ask for values.
#include "tests/dialogs/dialog_scene.h"

#include "commands/dialogs.h"
#include "foundation/handle.h"
#include "view/window.h"

namespace {

class InputTest : public DialogScene {};

TEST_F(InputTest, AsksForAValue) {
    struct Case {
        const char* name;
        const char16_t* typed;
        // The size is what the call is told about the buffer, counted with the closing zero. With
        // 5, "123456789" is cut to "1234", four characters and the zero.
        int button, size, result;
        const char16_t* text;
    };
    const Case cases[] = {
        {"taken", u"12", IDOK, 5, 1, u"12"},
        {"as long as the buffer is", u"123456789", IDOK, 5, 1, u"1234"},
        {"cancelled", u"12", IDCANCEL, 5, 0, u"old"},
        {"no room at all", u"12", IDOK, 0, 0, u"old"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Only the first five places are offered at most, so the x in the sixth shows any write
        // past the given size.
        char16_t text[6] = {u'o', u'l', u'd', 0, u'x', u'x'};
        // No answer is prepared for size 0, as the call is expected to return 0 and leave "old" in
        // place.
        if (c.size) DriveAnswer(ASK_DIALOG, c.button, c.typed);
        EXPECT_EQ(qmDgGetValue2(host, 10, 20, u"Size", u"How long?", text, c.size), c.result);
        EXPECT_EQ(std::u16string_view(text), c.text);
        EXPECT_EQ(text[5], u'x');
    }

    // Of 300 letters only the first 254 come back when the preset text is confirmed unchanged.
    const std::u16string line(300, u'a');
    // One step for each of the two calls below. Enter takes the preset text, while Escape gives an
    // empty text even though "5" was preset.
    Plan({[&] { Press(VK_RETURN); }, [&] { Press(VK_ESCAPE); }});
    EXPECT_EQ(std::u16string_view(qmDgGetValue(host, -1, -1, u"", u"", line.c_str())), line.substr(0, 254));
    EXPECT_EQ(std::u16string_view(qmDgGetValue(host, -1, -1, u"", u"", u"5")), u"");
}

TEST_F(InputTest, OpensWhereItIsWanted) {
    POINT at{}, middle{};
    SIZE size{};
    // The places are read inside of the steps because each dialog exists only while its call runs.
    Plan({[&] {
              at = GetPlace(GetDialog());
              SavePicture(GetDialog(), "value");
              Press(VK_ESCAPE);
          },
          [&] {
              middle = GetPlace(GetDialog());
              int stride;
              DrivePicture(GetDialog(), &size, &stride);
              Press(VK_ESCAPE);
          }});
    qmDgGetValue(hwnd, 30, 40, u"Multiline", u"Distance between the lines", u"2.5");
    // The place -1, -1 stands for the middle of the window instead of an offset from its corner.
    qmDgGetValue(hwnd, -1, -1, u"", u"", u"");
    RECT window{};
    GetWindowRect(hwnd, &window);
    EXPECT_EQ(at.x, window.left + 30);
    EXPECT_EQ(at.y, window.top + 40);
    // For a window from 100 to 900 and a dialog 300 wide this is (100 + 900 - 300) / 2 = 350. A
    // dialog too wide for that would get a negative place, so it is held at 0.
    EXPECT_EQ(middle.x, std::max<int>((window.left + window.right - size.cx) >> 1, 0));
}

TEST_F(InputTest, LongQuestionsStayOnTheScreen) {
    // The repeated piece has 27 characters, so the text ends up with 34 of them, 918 in all.
    std::u16string question;
    while (question.size() < 900) question += u"Distance between the lines ";
    const auto look = [&] {
        RECT dialog{}, button{};
        GetWindowRect(GetDialog(), &dialog);
        GetWindowRect(GetField(IDOK), &button);
        EXPECT_LE(button.right, GetSystemMetrics(SM_CXSCREEN));
        EXPECT_LE(dialog.bottom, GetSystemMetrics(SM_CYSCREEN));
        SavePicture(GetDialog(), "long question");
        Press(VK_ESCAPE);
    };
    // The same look serves two dialogs: the long text is passed as the fifth argument first, then
    // as the fourth.
    Plan({look, look});
    qmDgGetValue(host, -1, -1, u"", question.c_str(), u"");
    qmDgGetValue(host, -1, -1, question.c_str(), u"", u"");
}

struct PolygonCase {
    const char* name;
    // Each line is "control=value", and several are separated by line breaks. An empty text
    // changes nothing before the button is pressed.
    const char16_t* typed;
    QmPolygonChoice expected;
};

TEST_F(InputTest, TakesOnlyWhatAPolygonCanBe) {
    // A third and the angle 0.1 have no short decimal form. They survive the exact comparisons
    // below only if fields that nobody touched are not read back from their text.
    const QmPolygonChoice before{5, {1.0 / 3, 2}, 4, 0.1, true, 0};
    // Expected values start as a copy of those before, so a case names just what it changes.
    const auto with = [&](auto change) {
        QmPolygonChoice polygon = before;
        change(polygon);
        return polygon;
    };
    // 60 vertices are taken, 2 and 61 are not. A refused value doesn't spoil the others: with
    // 109=-1 the radius stays 4, yet the centre typed along with it is taken. Angles are typed in
    // degrees and kept in radians, so 180 becomes Pi.
    const PolygonCase cases[] = {
        {"untouched values stay exact", u"", before},
        {"too few", u"101=2", before},
        {"too many", u"101=61", before},
        {"as many as can be", u"101=60", with([](auto& p) { p.vertices = 60; })},
        {"around the circle", u"103=1", with([](auto& p) { p.inscribed = false; })},
        {"no size", u"109=0", before},
        {"all digits count", u"109=-1\n105=-12345678.1234567", with([](auto& p) { p.center.x = -12345678.1234567; })},
        {"degrees", u"111=180", with([](auto& p) { p.rotation = Pi; })},
        {"to be shown", u"104=1\n108=1", with([](auto& p) { p.on_screen = PlaceOnScreen | SizeOnScreen; })},
    };
    for (const PolygonCase& c : cases) {
        SCOPED_TRACE(c.name);
        QmPolygonChoice polygon = before;
        // The same input is cancelled first and then confirmed on the same polygon, so the second
        // round also starts from the old values.
        DriveAnswer(ASK_DIALOG, IDCANCEL, c.typed);
        EXPECT_FALSE(DgPolygon(hwnd, polygon));
        EXPECT_EQ(polygon.vertices, before.vertices) << "cancelled";
        DriveAnswer(ASK_DIALOG, IDOK, c.typed);
        EXPECT_TRUE(DgPolygon(hwnd, polygon));
        EXPECT_EQ(polygon.vertices, c.expected.vertices);
        EXPECT_EQ(polygon.center.x, c.expected.center.x);
        EXPECT_EQ(polygon.center.y, c.expected.center.y);
        EXPECT_EQ(polygon.radius, c.expected.radius);
        EXPECT_EQ(polygon.rotation, c.expected.rotation);
        EXPECT_EQ(polygon.inscribed, c.expected.inscribed);
        EXPECT_EQ(polygon.on_screen, c.expected.on_screen);
    }
}

TEST_F(InputTest, OpensWhereItWasLeft) {
    QmPolygonChoice polygon;
    POINT at{};
    Plan({[&] {
              // SWP_NOSIZE makes the two zeros for the size count for nothing. The place is
              // remembered although the dialog is left by Escape.
              SetWindowPos(GetDialog(), nullptr, 50, 60, 0, 0, SWP_NOSIZE);
              Press(VK_ESCAPE);
          },
          [&] {
              at = GetPlace(GetDialog());
              Press(VK_ESCAPE);
          }});
    DgPolygon(hwnd, polygon);
    DgPolygon(hwnd, polygon);
    EXPECT_EQ(at.x, 50);
    EXPECT_EQ(at.y, 60);
}

TEST_F(InputTest, ShowsWhatCanBeTyped) {
    // The size is to be shown on the screen, so its field 109 starts disabled, while the place is
    // typed and 105 is enabled.
    QmPolygonChoice polygon{5, {}, 1, 0, true, SizeOnScreen | TurnOnScreen};
    Plan({[&] {
        const auto is_enabled = [](int id) { return IsWindowEnabled(GetDlgItem(GetDialog(), id)); };
        EXPECT_TRUE(is_enabled(105));
        EXPECT_FALSE(is_enabled(109));
        PressButton(104);
        EXPECT_FALSE(is_enabled(105));
        Type(101, u"61");
        // This has to come before the focus moves to 109, as a disabled control can't take it.
        // Leaving field 101 is what puts 5 back in place of 61.
        PressButton(108);
        EXPECT_TRUE(is_enabled(109));
        FocusControl(GetDlgItem(GetDialog(), 109));
        EXPECT_EQ(GetText(101), u"5") << "what is not taken goes";
        Press(VK_ESCAPE);
    }});
    DgPolygon(hwnd, polygon);
}

TEST_F(InputTest, FollowsCoordinates) {
    QmWindow& shown = *KwFromHandle<QmWindow>(window, SignWindow);
    shown.base.Set({10, 10});
    // The point 3, 4 lies 5 from the origin. Seen from the base at 10, 10 its x is 3 - 10 = -7.
    CGePoint point{3, 4};
    Plan({[&] {
              EXPECT_EQ(GetText(111), u"5.0");
              Type(102, u"Polar relative");
              EXPECT_EQ(GetText(104), u"-7.0");
              // An angle counts also while there is no distance.
              Type(111, u"0");
              Type(109, u"90");
              Type(111, u"5");
              EXPECT_EQ(GetText(104), u"0.0");
              EXPECT_EQ(GetText(105), u"5.0");
              Press(VK_RETURN);
          },
          [&] {
              EXPECT_EQ(GetText(102), u"Polar relative");
              Type(102, u"Cartesian absolute");
              Type(104, u"-7.5");
              EXPECT_EQ(GetText(105), u"15.0");
              Press(VK_RETURN);
          }});
    EXPECT_TRUE(DgInputCoord(shown, point));
    // The point is the base plus 5 at 90 degrees: 10 + 0 and 10 + 5. It went through an angle,
    // whose cosine isn't exactly zero in floating point, hence the tolerance. The typed -7.5 below
    // is compared exactly.
    EXPECT_NEAR(point.x, 10, 1e-12);
    EXPECT_NEAR(point.y, 15, 1e-12);
    EXPECT_TRUE(DgInputCoord(shown, point));
    EXPECT_EQ(point.x, -7.5);
    EXPECT_NEAR(point.y, 15, 1e-12);
}

TEST_F(InputTest, LosesTheTextThatItIsAbout) {
    for (const auto& [command, field] : {std::pair{211, 102}, {212, 102}, {213, 102}, {217, 112}, {220, 102}}) {
        SCOPED_TRACE(command);
        DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
        Plan({[&, id = field] {
                  // The model is emptied while the dialog is open, so confirming it has to cope
                  // with an entity that is gone. The message that follows is answered in advance.
                  qmBlockClear(model, nullptr);
                  Type(id, u"Hall");
                  PressButton(IDOK);
              },
              [] { PostQuitMessage(0); }});
        qmWndExeCommand(window, command, 0);
        EXPECT_EQ(Int(model, 1319), 0);
    }
}

}  // namespace
