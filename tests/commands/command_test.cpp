#include "tests/window_scene.h"

namespace {

using Commands = WindowScene;

TEST_F(Commands, GiveTheHostAPoint) {
    Zoom();
    double x = 0, y = 0;
    Click(70, 50);
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 1);
    EXPECT_EQ(x, 70);
    EXPECT_EQ(y, 70);
    x = y = 0;
    EXPECT_EQ(qmWndGetPointBuf(window, 3, &x, &y), 1);
    EXPECT_EQ(x, 70);
    EXPECT_EQ(y, 70);
    EXPECT_EQ(qmWndGetPointBuf(window, 100, &x, &y), 0);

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
    EXPECT_EQ(qmWndGetPoint(window, u"Pick", 0, 3, &x, &y), 0);
}

TEST_F(Commands, AreNotMeantByAClickThatOnlyBringsTheFocus) {
    Zoom();
    double x = 0, y = 0;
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

}  // namespace
