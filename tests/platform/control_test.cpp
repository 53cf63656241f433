// control_test.cpp: controls in a window, driven as a person does.
#include "platform/control.h"
#include "tests/platform/hearing.h"
#include "tests/platform/pictures.h"

#include <gtest/gtest.h>

namespace {

class ControlTest : public testing::Test {
protected:
    HWND host = nullptr;

    void SetUp() override {
        RegisterHearingClasses();
        DriveClock(0);
        host = CreateWindowExW(0, u"Plain", u"host", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 50, 700, 500, nullptr,
                               nullptr, nullptr, nullptr);
        React(host, WM_PAINT, [&](WPARAM, LPARAM) {
            PAINTSTRUCT paint;
            Look::Fill(BeginPaint(host, &paint), {0, 0, 700, 500}, Look::Face);
            EndPaint(host, &paint);
            pass_on = false;
        });
    }
    void TearDown() override {
        DestroyWindow(host);
        heard.clear();
        reactions.clear();
        DriveReset();
    }

    HWND Make(const char16_t* name, int id, const char16_t* text, DWORD style, const RECT& place) {
        return CreateWindowExW(0, name, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top, GetWidth(place),
                               GetHeight(place), host, reinterpret_cast<HMENU>(intptr_t{id}), nullptr, nullptr);
    }
    static Lines Run() {
        heard.clear();
        TakeMessages();
        return heard;
    }
};

TEST_F(ControlTest, ShowsTheirStates) {
    int id = 100;
    const auto row = [&](const char16_t* name, const char16_t* text, DWORD style, int y, int height) {
        std::vector<HWND> made;
        for (int x : {12, 152, 292, 432, 572})
            made.push_back(Make(name, id++, text, style, {x, y, x + 120, y + height}));
        EnableWindow(made[1], false);
        SendMessageW(made[2], WM_MOUSEMOVE, 0, 0);
        SendMessageW(made[3], BM_SETCHECK, 1, 0);
        SendMessageW(made[4], BM_SETCHECK, 1, 0);
        EnableWindow(made[4], false);
        return made;
    };
    row(u"STATIC", u"Current layer:", 0, 8, 23);
    const auto push = row(u"BUTTON", u"Load…", BS_PUSHBUTTON, 40, 23);
    row(u"BUTTON", u"OK", BS_DEFPUSHBUTTON, 72, 23);
    row(u"BUTTON", u"Grid on", BS_AUTOCHECKBOX, 104, 17);
    row(u"BUTTON", u"Polar", BS_AUTORADIOBUTTON, 130, 17);
    row(u"BUTTON", u"Insertion point", BS_GROUPBOX, 160, 40);
    SetFocus(push[3]);
    Run();
    SavePicture(host, "controls");
}

}  // namespace
