// input_drive.cpp: input from tests and demonstrations, through the same queue as that of devices.
#include "platform/screen/input_keys.h"
#include "platform/system/clock.h"
#include "platform/windows/input.h"
#include "platform/windows/message.h"
#include "platform/windows/questions.h"
#include "platform/windows/window_tree.h"

#include <algorithm>

// Builds reports of mouse, wheel and keys on top of the latest input state and gives them to
// AddDeviceEvent, so that a button pressed by one call is still held in the next. They take effect
// only when a loop takes them. DriveKeyState and DriveCursor go around the queue and change the
// state at once. DriveReset puts messages, input, questions and clock back.
static void SetFlag(UINT& held, UINT flag, bool on) { held = on ? held | flag : held & ~flag; }

/// A report of a pointer at a client pixel of the window.
static bool MakeEvent(HWND handle, int x, int y, UINT keys, DeviceEvent& event) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    const POINT origin = GetClientOrigin(*window);
    const InputState& state = GetLatestInputState();
    event.window = GetTopLevel(window)->handle;
    // LocatePointer adds the place of the top-level window later, so this is relative to that
    // window: a client origin of 8, 30 and the pixel 5, 6 give 13, 36.
    event.at = {origin.x + x, origin.y + y};
    // Buttons come from earlier reports, Shift and Control from the caller; button flags in `keys`
    // are ignored.
    event.held = (state.held & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON)) | (keys & (MK_SHIFT | MK_CONTROL));
    event.caps_lock = state.caps_lock;
    event.time = GetTickCount();
    return true;
}

void DriveReset() {
    ResetMessages();
    ResetInput();
    ResetQuestions();
    DriveClock(-1);
}

BOOL DriveMouse(HWND window, UINT message, int x, int y, UINT keys) {
    struct Action {
        UINT message;
        DeviceEvent::Kind kind;
        int button;
    };
    static constexpr Action Actions[] = {
        {WM_MOUSEMOVE, DeviceEvent::PointerMoved, 0},      {WM_LBUTTONDOWN, DeviceEvent::ButtonDown, MK_LBUTTON},
        {WM_LBUTTONUP, DeviceEvent::ButtonUp, MK_LBUTTON}, {WM_RBUTTONDOWN, DeviceEvent::ButtonDown, MK_RBUTTON},
        {WM_RBUTTONUP, DeviceEvent::ButtonUp, MK_RBUTTON}, {WM_MBUTTONDOWN, DeviceEvent::ButtonDown, MK_MBUTTON},
        {WM_MBUTTONUP, DeviceEvent::ButtonUp, MK_MBUTTON},
    };
    const Action* const action = std::find_if(std::begin(Actions), std::end(Actions),
                                              [=](const Action& known) { return known.message == message; });
    DeviceEvent event{};
    if (action == std::end(Actions) || !MakeEvent(window, x, y, keys, event)) return false;
    event.kind = action->kind;
    event.code = action->button;
    // A move has button 0, and clearing no flag leaves `held` as it was.
    SetFlag(event.held, action->button, action->kind == DeviceEvent::ButtonDown);
    AddDeviceEvent(event);
    return true;
}

BOOL DriveWheel(HWND window, int x, int y, int delta, UINT keys) {
    DeviceEvent event{DeviceEvent::Wheel};
    if (!MakeEvent(window, x, y, keys, event)) return false;
    event.code = delta;
    AddDeviceEvent(event);
    return true;
}

BOOL DriveKey(int key, BOOL down) {
    const KeyPosition* const position = FindKey(key);
    if (!position) return false;
    const InputState& state = GetLatestInputState();
    DeviceEvent event{down ? DeviceEvent::KeyDown : DeviceEvent::KeyUp};
    event.code = key;
    event.scan_code = position->scan_code;
    event.held = state.held;
    event.alt = key == VK_MENU ? down : state.alt;
    // Only a press of the key turns the lock over: on becomes off, off becomes on. Its release
    // keeps what is there.
    event.caps_lock = state.caps_lock != (key == VK_CAPITAL && down);
    if (key == VK_SHIFT) SetFlag(event.held, MK_SHIFT, down);
    if (key == VK_CONTROL) SetFlag(event.held, MK_CONTROL, down);
    // Needs the flags and the lock as they are after this key, so it comes below them.
    event.text[0] = GetKeyCharacter(key, event.held & MK_SHIFT, event.caps_lock);
    event.time = GetTickCount();
    AddDeviceEvent(event);
    return true;
}

void DriveKeyState(int key, short value) {
    InputState state = GetLatestInputState();
    // As with GetKeyState, a negative value means held down, and the lowest bit, used for Caps
    // Lock below, means switched on.
    if (key == VK_SHIFT) SetFlag(state.held, MK_SHIFT, value < 0);
    if (key == VK_CONTROL) SetFlag(state.held, MK_CONTROL, value < 0);
    if (key == VK_MENU) state.alt = value < 0;
    if (key == VK_CAPITAL) state.caps_lock = value & 1;
    SetInputState(state);
}

void DriveCursor(int x, int y) {
    InputState state = GetLatestInputState();
    state.pointer = {x, y};
    SetInputState(state);
}
