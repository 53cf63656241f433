// control_scene.h: a window with controls, and a person in front of it.
#pragma once

#include "platform/controls/control.h"
#include "tests/platform/hearing.h"
#include "tests/platform/noting_presenter.h"
#include "tests/platform/pictures.h"

#include <gtest/gtest.h>

// Gives each test a host window of a fixed size. What the windows say collects in heard, and
// reactions hold what a test wants done on a message.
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
        // The window goes first, while its reactions still stand. They hold references into the
        // test, so they must not outlive it.
        DestroyWindow(host);
        heard.clear();
        reactions.clear();
        DriveReset();
    }

    HWND Make(const char16_t* name, int id, const char16_t* text, DWORD style, const RECT& place) {
        return CreateWindowExW(0, name, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top, GetWidth(place),
                               GetHeight(place), host, reinterpret_cast<HMENU>(intptr_t{id}), nullptr, nullptr);
    }
    // Lines heard before the call are dropped; what comes back was heard while the queue emptied.
    static Lines Run() {
        heard.clear();
        TakeMessages();
        return heard;
    }
};

inline std::vector<uint32_t> CopyPicture(HWND window) {
    SIZE size{};
    int stride;
    const uint32_t* const pixels = DrivePicture(window, &size, &stride);
    std::vector<uint32_t> copy;
    // The stride counts pixels and may be wider than the window. Going row by row leaves the rest
    // out, so copies compare.
    for (int y = 0; y < size.cy; ++y) copy.insert(copy.end(), pixels + y * stride, pixels + y * stride + size.cx);
    return copy;
}

/// What a person does while a loop of ours waits for it: one step whenever there is nothing else to do.
class Person {
public:
    Person() {
        // The idle hook keeps this address, so a Person must stay where it was made.
        DriveIdle([](void* self) { return static_cast<Person*>(self)->Act(); }, this);
    }
    ~Person() { DriveIdle(nullptr, nullptr); }
    std::vector<std::function<void()>> steps;

private:
    size_t done = 0;
    BOOL Act() {
        if (done == steps.size()) return false;
        // The count moves on before the step runs. A step that opens a loop of its own is then
        // followed by the next step, not by itself again.
        steps[done++]();
        return true;
    }
};

inline void Press(int key) {
    DriveKey(key, true);
    DriveKey(key, false);
}
inline void Click(HWND window, int x, int y) {
    DriveMouse(window, WM_LBUTTONDOWN, x, y, 0);
    DriveMouse(window, WM_LBUTTONUP, x, y, 0);
}

class BoxTest : public ControlTest {
protected:
    void SetUp() override {
        // The presenter has to be there before the host window is made, and goes after it.
        SetPresenter(std::make_unique<NotingPresenter>());
        ControlTest::SetUp();
    }
    void TearDown() override {
        ControlTest::TearDown();
        SetPresenter(nullptr);
    }
    /// The one opened last.
    static HWND GetDialog() { return FindWindowExW(nullptr, nullptr, u"#32770", nullptr); }
};
