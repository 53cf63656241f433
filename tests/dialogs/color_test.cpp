// color_test.cpp: the dialog that asks for a colour.
#include "tests/dialogs/dialog_scene.h"

namespace {

// Runs the color dialog, command 503, first with planned answers and then button by button, and
// reads property 501 of the drawing after each run to see which value was taken or kept.
class ColorTest : public DialogScene {
protected:
    void Open(std::vector<std::function<void()>> steps) {
        Plan(std::move(steps));
        qmWndExeCommand(window, 503, 0);
    }
};

TEST_F(ColorTest, SetsTheColorOfWhatIsDrawnNext) {
    const auto current = [&] { return std::u16string_view(qmPropGetStr(drawing, 501)); };
    DriveAnswer(ASK_DIALOG, IDOK, u"113=10, 20, 30");
    qmWndExeCommand(window, 503, 0);
    EXPECT_EQ(current(), u"10, 20, 30");

    // Empties the questions of the first run, so that the message found below must come from the
    // value 300.
    QUESTION question;
    while (DriveAsked(&question)) {
    }
    DriveAnswer(ASK_DIALOG, IDOK, u"113=300");
    qmWndExeCommand(window, 503, 0);
    EXPECT_EQ(current(), u"10, 20, 30");
    bool told = false;
    while (DriveAsked(&question))
        told = told || (question.kind == ASK_MESSAGE && question.text == std::u16string_view(u"Invalid color value"));
    EXPECT_TRUE(told);

    DriveAnswer(ASK_DIALOG, IDOK, u"113=30");
    qmWndExeCommand(window, 503, 0);
    Open({[&] {
        // Button 101 turns 30 into its three parts and 102 turns them back, so Escape leaves 30.
        PressButton(101);
        EXPECT_EQ(GetText(113), u"255, 127, 0");
        EXPECT_EQ(GetText(107), u" ");
        PressButton(102);
        EXPECT_EQ(GetText(113), u"30");
        EXPECT_EQ(GetText(107), u"RGB: 255, 127, 0");
        Press(VK_ESCAPE);
    }});
    EXPECT_EQ(current(), u"30");
}

}  // namespace
