// window_scene.h: a drawing window with a host around it, used as a person would use it.
#pragma once

#include "platform/screen/clipboard.h"
#include "platform/system/utf.h"
#include "tests/engine.h"

#include "morvelant.h"
#include "morvelant_windows.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

/// The host's window is 800 x 600, the drawing window 240 x 120. After `Zoom` the pixel (x, y) is the point
/// (x, 120 - y).
class WindowScene : public testing::Test {
protected:
    // Members are initialised in the order written, and later ones use earlier ones: the host and
    // the drawing come before the window, and the window before its handle.
    TestEngine engine;
    HWND host = MakeHost();
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* view = qmDrwGetFirstObject(drawing, 7);
    void* window = qmCreateWindow(host, 0, 0, 0, 240, 120);
    HWND hwnd = qmPropGetHandle(window, 308);

    WindowScene() {
        DriveClock(0);
        qmWndSelectView(window, view);
        qmWndSetFocus(window);
        Rest();
    }
    ~WindowScene() override {
        // The window goes before the drawing it shows and before its host. The clipboard is
        // emptied too, since its content would outlive the test.
        qmDeleteWindow(window);
        qmDeleteDrawing(drawing);
        DestroyWindow(host);
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
        DriveReset();
    }

    void Zoom() { qmWndZoomRect(window, 0, 0, 240, 120); }

    /* What the person does waits until a loop takes it. */

    void Move(int x, int y) { DriveMouse(hwnd, WM_MOUSEMOVE, x, y, 0); }
    // The message has to be a button's down message, because Windows numbers the matching up
    // message one higher.
    void Button(UINT message, int x, int y, UINT keys = 0) {
        DriveClock(1000);
        DriveMouse(hwnd, message, x, y, keys);
        DriveMouse(hwnd, message + 1, x, y, keys);
    }
    void Click(int x, int y) { Button(WM_LBUTTONDOWN, x, y); }
    void RightClick(int x, int y) { Button(WM_RBUTTONDOWN, x, y); }
    void Press(int key) {
        DriveKey(key, true);
        DriveKey(key, false);
    }

    /// With the keys that the characters have on a US keyboard.
    void Type(std::string_view text) {
        struct Key {
            char character;
            int key;
            bool shift;
        };
        static constexpr Key others[] = {{'@', '2', true},           {'<', VK_OEM_COMMA, true},
                                         {',', VK_OEM_COMMA, false}, {'.', VK_OEM_PERIOD, false},
                                         {'-', VK_OEM_MINUS, false}, {'_', VK_OEM_MINUS, true},
                                         {'\'', VK_OEM_7, false},    {'\n', VK_RETURN, false},
                                         {'\b', VK_BACK, false}};
        for (const char character : text) {
            // Letters and digits have their upper case character as key code; punctuation needs an
            // entry above. So "@5" becomes Shift with 2, then 5.
            Key found{character, std::toupper(character), false};
            for (const Key& other : others)
                if (other.character == character) found = other;
            if (found.shift) DriveKey(VK_SHIFT, true);
            Press(found.key);
            if (found.shift) DriveKey(VK_SHIFT, false);
        }
    }

    /// Runs all that waits.
    static void Rest() {
        // PeekMessageW returns false on an empty queue instead of waiting. A WM_QUIT is taken out
        // like other messages and does not end this loop.
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    }
    /// Takes a step whenever a loop has nothing else to do. There has to be one for each time.
    void Plan(std::vector<std::function<void()>> planned) {
        // This destroys the steps kept so far, so a running step must not call Plan.
        steps = std::move(planned);
        next = 0;
        DriveIdle(TakeStep, this);
    }

    int32_t Int(void* object, int32_t property) const { return qmPropGetInt(object, property); }
    double Real(void* object, int32_t property) const { return qmPropGetFloat(object, property); }
    /// What is visible: left, bottom, right and top.
    std::string Shown() const {
        // Nine digits hide small rounding errors, so tests can compare the text. A number takes at
        // most 16 characters here, and four with spaces fit.
        char text[100];
        std::snprintf(text, sizeof text, "%.9g %.9g %.9g %.9g", Real(view, 1369), Real(view, 1370), Real(view, 1371),
                      Real(view, 1372));
        return text;
    }
    /// 0xRRGGBB.
    uint32_t Pixel(int x, int y) const {
        SIZE size;
        int stride;
        const uint32_t* const pixels = DrivePicture(hwnd, &size, &stride);
        // The stride counts pixels, not bytes. Colours are cut to 24 bits, so the 0xFFFFFFFF for
        // no picture or a place beyond it differs from white. x and y must not be negative.
        return pixels && x < size.cx && y < size.cy ? pixels[y * stride + x] & 0xFFFFFF : 0xFFFFFFFF;
    }

    static HWND MakeHost() {
        WNDCLASSW known{};
        known.lpfnWndProc = DefWindowProcW;
        known.lpszClassName = u"TestHost";
        // When an earlier scene has registered the class this call fails, and the window is then
        // made from that first registration.
        RegisterClassW(&known);
        return CreateWindowExW(0, u"TestHost", u"", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 800, 600, nullptr, nullptr,
                               nullptr, nullptr);
    }

private:
    std::vector<std::function<void()>> steps;
    size_t next = 0;

    static BOOL TakeStep(void* data) {
        auto& scene = *static_cast<WindowScene*>(data);
        if (scene.next < scene.steps.size()) {
            // The index moves on before the step runs, so a step that opens a loop of its own gets
            // the following step there, not itself again.
            scene.steps[scene.next++]();
        } else {
            ADD_FAILURE() << "a message loop has nothing left to do";
            // Lets the loop end after the failure instead of waiting for input that will not come.
            PostQuitMessage(0);
        }
        return true;
    }
};

/// With a command line.
class TypingScene : public WindowScene {
protected:
    // The base class is complete by now, so the host exists. The frame is looked up after the
    // command line is made, and the history inside the frame, so the order matters.
    void* const line = qmCreateCmdwin(host, 0, 130, 240, 60);
    const HWND frame = FindWindowExW(host, nullptr, u"WClassCmdFrame", nullptr);
    const HWND history = FindWindowExW(frame, nullptr, u"EDIT", nullptr);

    TypingScene() { EXPECT_EQ(qmWndSetCmdwin(window, line), 1); }

    static std::string GetText(HWND control) {
        char16_t text[5000];
        // The returned length leaves out the terminating null, and text beyond 4999 characters is
        // cut.
        return ToUtf8({text, static_cast<size_t>(GetWindowTextW(control, text, 5000))});
    }
};
