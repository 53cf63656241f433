#include "platform/dialog.h"
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"

#include <charconv>
#include <sstream>

namespace {

/// A pixel is a tenth of a unit, and the middle of the window is the point (0, 0).
struct Draws : TypingScene {
    Draws() {
        qmWndResize(window, 0, 0, 400, 300);
        qmWndZoomRect(window, -20, -15, 20, 15);
    }

    /// What a person does, in words: `10,5` is typed, with Enter behind it; `c10,5` a click there, `m10,5` only the
    /// mouse; `r4` a right click, and item 4 of its menu; `d7` goes before an item that opens a dialog, and answers it.
    std::vector<std::function<void()>> Read(const std::string& words) {
        std::vector<std::function<void()>> steps;
        std::istringstream input(words);
        for (std::string word; input >> word;) steps.emplace_back([this, word] { Do(word); });
        return steps;
    }
    void Do(const std::string& word) {
        const std::string rest = word.substr(1);
        const std::u16string text(rest.begin(), rest.end());
        const auto point = [&] {
            double x = 0, y = 0;
            std::sscanf(rest.c_str(), "%lf,%lf", &x, &y);
            int32_t px = 0, py = 0;
            qmWndCoordFromDrw(window, x, y, &px, &py);
            return POINT{px, py};
        };
        if (word == "esc") return Press(VK_ESCAPE);
        if (word == "enter") return Press(VK_RETURN);
        if (word[0] == 'c') return mouse = point(), Click(mouse.x, mouse.y);
        if (word[0] == 'm') return mouse = point(), Move(mouse.x, mouse.y);
        if (word[0] == 'd') return DriveAnswer(ASK_DIALOG, IDOK, text.c_str()), Wake();
        if (word[0] == 'r') {
            DriveAnswer(ASK_MENU, std::stoi(rest), nullptr);
            return RightClick(mouse.x, mouse.y);
        }
        Type(word + '\n');
    }
    /// A loop looks again after a message.
    void Wake() const { PostMessageW(hwnd, 0, 0, 0); }
    POINT mouse{200, 150};

    void Run(int32_t command, int32_t parameter, const std::string& words) {
        Plan(Read(words));
        qmWndExeCommand(window, command, parameter);
        Rest();
    }
    int32_t Count() const { return Int(model, 1319); }

    struct Case {
        const char* name;
        int32_t command, parameter;
        const char* words;
        /// Of the last entity.
        std::vector<std::pair<int32_t, double>> values;
    };
    void Check(const std::vector<Case>& cases) {
        for (const auto& [name, command, parameter, words, values] : cases) {
            SCOPED_TRACE(name);
            const int32_t before = Count();
            Run(command, parameter, words);
            ASSERT_EQ(Count(), before + 1);
            void* const made = qmBlockGetLastEnt(model);
            for (const auto& [property, value] : values) EXPECT_NEAR(Real(made, property), value, 1e-7) << property;
        }
    }
};

}  // namespace

TEST_F(Draws, Circles) {
    constexpr int32_t x = 3201, y = 3202, radius = 3204;
    Check({
        {"centre and radius", 208, 1, "1,2 7", {{x, 1}, {y, 2}, {radius, 7}}},
        {"the last radius again", 208, 0, "0,0 enter", {{radius, 7}}},
        {"clicked", 208, 0, "c0,0 c5,0", {{radius, 5}}},
        {"which is not offered", 208, 0, "0,0 enter", {{radius, 7}}},
        {"a click too near, nothing, less than nothing", 208, 1, "0,0 c0.1,0 0 -3 nan 4", {{radius, 4}}},
        {"diameter", 208, 2, "0,0 10", {{radius, 5}}},
        {"a point in place of the diameter", 208, 0, "0,0 @10,0", {{radius, 5}}},
        {"two points", 208, 3, "0,0 10,0", {{x, 5}, {y, 0}, {radius, 5}}},
        {"three points, the first try on a line", 208, 4, "0,0 10,0 5,0 5,5", {{x, 5}, {y, 0}, {radius, 5}}},
        {"another way from the menu", 208, 4, "r6 0,0 10,0", {{x, 5}, {radius, 5}}},
        {"the radius from a dialog", 208, 1, "0,0 d102=3 r8", {{radius, 3}}},
        {"0 there keeps what the mouse shows", 208, 0, "0,0 m6,0 d102=0 r8", {{radius, 6}}},
    });
}

TEST_F(Draws, Arcs) {
    constexpr int32_t x = 3231, y = 3232, radius = 3234, start = 3235, sweep = 3236;
    constexpr double right = 1.5707963267948966;
    Check({
        {"three points", 209, 1, "10,0 0,10 -10,0", {{x, 0}, {y, 0}, {radius, 10}, {sweep, 2 * right}}},
        {"start, centre, end", 209, 2, "10,0 0,0 0,3", {{x, 0}, {radius, 10}, {start, 0}, {sweep, right}}},
        {"a clockwise angle", 209, 3, "10,0 0,0 0 360 -90", {{radius, 10}, {start, 0}, {sweep, -right}}},
        {"an angle that the mouse shows", 209, 0, "10,0 0,0 c0,5", {{start, 0}, {sweep, right}}},
        {"a chord", 209, 4, "10,0 0,0 20", {{x, 0}, {radius, 10}, {sweep, 2 * right}}},
        {"the ends and an angle", 209, 5, "10,0 0,10 90", {{x, 0}, {y, 0}, {radius, 10}}},
        {"the ends and a direction", 209, 6, "10,0 0,10 90", {{x, 0}, {y, 0}, {radius, 10}}},
        {"a radius that is too small", 209, 7, "0,0 10,0 3", {{x, 5}, {y, 0}, {radius, 5}, {sweep, -2 * right}}},
        {"centre, start, end", 209, 8, "0,0 10,0 0,5", {{radius, 10}, {sweep, right}}},
        {"centre, start, angle", 209, 9, "0,0 10,0 d102=90 r4", {{radius, 10}, {sweep, right}}},
        {"centre, start, chord", 209, 10, "0,0 0,10 d102=20 r5", {{radius, 10}, {start, right}}},
        {"a line to go on from", 202, 1, "0,0 10,0 esc", {}},
        {"going on", 209, 11, "10,10", {{x, 10}, {y, 5}, {radius, 5}, {sweep, 2 * right}}},
    });
}

TEST_F(Draws, Rectangles) {
    constexpr int32_t x = 3371, y = 3372, width = 3374, height = 3375, angle = 3376, corner = 3377;
    Check({
        {"corners", 207, 1, "0,0 10,0 10,4", {{x, 5}, {y, 2}, {width, 10}, {height, 4}, {angle, 0}}},
        {"a height to the side of the mouse", 207, 2, "0,0 10,0 m5,-3 4", {{x, 5}, {y, -2}, {width, 10}, {height, 4}}},
        {"a third point", 207, 2, "0,0 0,10 -4,2", {{x, -2}, {y, 5}, {width, 10}, {height, 4}}},
        {"centre, size, angle", 207, 3, "1,1 6,3 90", {{x, 1}, {y, 1}, {width, 10}, {height, 4}, {angle, 1.57079633}}},
        {"round corners", 207, 1, "d102=1 r7 0,0 10,4", {{width, 10}, {corner, 1}}},
        {"sharp ones again", 207, 1, "0,0 m5,5 d102=0 r7 10,4", {{width, 10}, {corner, 0}}},
        {"another way with the same corner", 207, 1, "2,2 r5 12,2 12,6", {{x, 7}, {y, 4}, {width, 10}, {height, 4}}},
    });
}

TEST_F(Draws, Ellipses) {
    constexpr int32_t x = 3261, y = 3262, major = 3264, minor = 3265, rotation = 3267;
    Check({
        {"axis", 210, 1, "0,0 10,0 5,3", {{x, 5}, {y, 0}, {major, 5}, {minor, 3}, {rotation, 0}}},
        {"no more than round", 210, 1, "0,0 10,0 5,9", {{major, 5}, {minor, 5}}},
        {"centre", 210, 2, "1,2 0 8 c1,5 90", {{x, 1}, {y, 2}, {major, 8}, {minor, 3}, {rotation, 1.57079633}}},
    });
}
