// input.cpp: focus, capture, the pointer and its shape; and which messages the devices' reports become.
#include "platform/windows/input.h"

#include "platform/screen/input_keys.h"
#include "platform/windows/window.h"
#include "platform/windows/window_frame.h"
#include "platform/windows/window_tree.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr uint64_t DoubleClickTime = 500;
constexpr int DoubleClickDistance = 2;

// What has the input now, kept as handles and not as records. A message sent from here runs a
// window's own code, which may end windows or move the focus, so handles are looked up or tested
// again afterwards.
struct Input {
    HWND active = nullptr, focus = nullptr, capture = nullptr;
    HWND tracking = nullptr;     ///< waits for word that the pointer left
    bool pointer_known = false;  ///< a device, or whoever drives us, has said where it is
    bool pointer_away = false;   ///< over none of our windows, even where one of them lies below
    // Where the last accepted WM_MOUSEMOVE went, with its packed position. `AddPointerMessages`
    // compares it to see whether a press or release needs a move before it.
    struct {
        HWND window;
        LPARAM at;
    } last_move{};
    // The window is null after a double click, so that a third quick press counts as a first one
    // again.
    struct {
        HWND window;
        int button;
        POINT at;
        uint64_t time;
    } last_press{};
};

/// Never destroyed: a host may end its windows from its last exit handlers.
Input& input = *new Input;

struct ButtonMessages {
    int button;
    UINT down, up, double_click;
};
constexpr ButtonMessages Buttons[] = {{MK_LBUTTON, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK},
                                      {MK_RBUTTON, WM_RBUTTONDOWN, WM_RBUTTONUP, WM_RBUTTONDBLCLK},
                                      {MK_MBUTTON, WM_MBUTTONDOWN, WM_MBUTTONUP, WM_MBUTTONDBLCLK}};

/// The window that the pointer's messages go to, and whether the pointer is in its client area.
struct PointerTarget {
    WindowRecord* window = nullptr;
    bool in_client = false;
};

// A captured pointer belongs to its holder wherever it is, and counts as inside the client area.
// Otherwise the top-level window of the event must be usable and lie under the pointer, and the
// search goes down from there.
PointerTarget FindTarget(const DeviceEvent& event, POINT pointer) {
    if (WindowRecord* const holder = FindWindowRecord(input.capture)) return {holder, true};
    WindowRecord* const top_level = FindWindowRecord(event.window);
    if (!top_level || event.kind == DeviceEvent::PointerLeft || !IsUsable(*top_level)) return {};
    const RECT& place = top_level->place;
    // While a button is held, reports come from everywhere.
    if (!IsInside(place, pointer)) return {};
    // The search wants a point relative to the top-level window: with its left edge at 100, a
    // pointer at 130 is asked for as 30.
    WindowRecord* const window = FindWindowAt(*top_level, {pointer.x - place.left, pointer.y - place.top});
    RECT client{};
    POINT at = pointer;
    GetClientRect(window->handle, &client);
    ScreenToClient(window->handle, &at);
    // A window may be found with the pointer on its frame. `HandleDeviceEvent` needs that window
    // for the frame, while `AddPointerMessages` drops it.
    return {window, IsInside(client, at)};
}

// The press must come in time, with the same button on the same window, and at most 2 away in each
// direction, as a square and not a circle. Windows whose class lacks CS_DBLCLKS get two plain
// presses.
bool IsDoubleClick(const WindowRecord& window, const DeviceEvent& event, POINT pointer) {
    const auto& last = input.last_press;
    return window.window_class->info.style & CS_DBLCLKS && last.window == window.handle && last.button == event.code &&
           event.time - last.time <= DoubleClickTime && std::abs(pointer.x - last.at.x) <= DoubleClickDistance &&
           std::abs(pointer.y - last.at.y) <= DoubleClickDistance;
}

// Reads `input` but does not change it: what the messages bring about is recorded in
// `AcceptInput`, when they are accepted. A frame that is being dragged keeps all pointer events
// from the windows.
void AddPointerMessages(const DeviceEvent& event, const InputState& state, InputMessages& messages) {
    if (IsFrameHeld()) return;
    const PointerTarget target = FindTarget(event, state.pointer);
    const HWND handle = target.in_client ? target.window->handle : nullptr;
    // The leave comes before the messages of the window that the pointer is on now. `tracking` is
    // not cleared here but when the WM_MOUSELEAVE is accepted. While a window has the capture, no
    // leave is made.
    if (input.tracking && !input.capture && handle != input.tracking) messages.Add(input.tracking, WM_MOUSELEAVE, 0, 0);
    if (!handle || event.kind == DeviceEvent::PointerLeft) return;

    POINT point = state.pointer;
    ScreenToClient(handle, &point);
    const LPARAM at = Pack(point.x, point.y);
    messages.complete = true;
    if (event.kind == DeviceEvent::PointerMoved) return messages.Add(handle, WM_MOUSEMOVE, state.held, at);
    const bool down = event.kind == DeviceEvent::ButtonDown;
    // What a press means depends on the last move: there has to be one at the same place.
    if (input.last_move.window != handle || input.last_move.at != at)
        messages.Add(handle, WM_MOUSEMOVE, down ? state.held & ~event.code : state.held | event.code, at);
    // The search stops short of the last entry, so the result is always an entry: a code that is
    // neither left nor right gets the messages of the middle button.
    const auto* const button = std::find_if(std::begin(Buttons), std::end(Buttons) - 1,
                                            [&](const ButtonMessages& known) { return known.button == event.code; });
    UINT message = down ? button->down : button->up;
    if (down && IsDoubleClick(*target.window, event, state.pointer)) message = button->double_click;
    messages.Add(handle, message, state.held, at);
}

void AddKeyMessage(const DeviceEvent& event, const InputState& state, InputMessages& messages) {
    if (!IsWindow(input.focus)) return;
    const bool up = event.kind == DeviceEvent::KeyUp;
    // The layout that Windows gives key messages: a count of 1, the scan code from bit 16, bit 24
    // for extended keys, 29 for Alt, 30 for a key that was down before, 31 for a release. Scan
    // code 0x1E gives 0x001E0001 when pressed and 0xC01E0001 when released.
    const uint32_t data = 1u | (event.scan_code & 0xFFu) << 16 | (event.scan_code & 0x100u ? 1u << 24 : 0u) |
                          (state.alt ? 1u << 29 : 0u) | (event.repeated || up ? 1u << 30 : 0u) | (up ? 1u << 31 : 0u);
    messages.complete = true;
    // Adding `up` works because each release message is numbered one above its press: WM_KEYDOWN
    // is 0x100 and WM_KEYUP 0x101, and the pair for Alt is 0x104 and 0x105.
    messages.Add(input.focus, (state.alt ? WM_SYSKEYDOWN : WM_KEYDOWN) + up, event.code, static_cast<LPARAM>(data));
}

/// The shape over a window is asked for again with each step of the pointer.
void UpdateCursor(HWND window, int area, UINT message) {
    if (!input.capture) SendMessageW(window, WM_SETCURSOR, reinterpret_cast<WPARAM>(window), Pack(area, message));
}

// The new focus is set before anyone is told, so a handler that asks sees it already. If the
// handler of WM_KILLFOCUS moves the focus on, that inner call has told the right window, and
// WM_SETFOCUS is not sent from here.
void MoveFocus(HWND window) {
    const HWND old = input.focus;
    if (old == window) return;
    input.focus = window;
    if (IsWindow(old)) SendMessageW(old, WM_KILLFOCUS, reinterpret_cast<WPARAM>(window), 0);
    if (input.focus == window && IsWindow(window))
        SendMessageW(window, WM_SETFOCUS, reinterpret_cast<WPARAM>(IsWindow(old) ? old : nullptr), 0);
}

/// Who becomes active when this top-level window no longer can be: the one it belongs to, or the next on the screen.
HWND FindNextActive(const WindowRecord& gone) {
    // Leaves out the window that goes, since it may still be in the list, visible and usable at
    // this moment.
    const auto fits = [&](const WindowRecord* window) {
        return window && window != &gone && !window->dying && window->style & WS_VISIBLE && IsUsable(*window);
    };
    const WindowRecord* const owner = FindWindowRecord(gone.owner);
    // The owner is taken even if it is topmost; those styles rule out only the windows of the list
    // below.
    if (fits(owner)) return owner->handle;
    for (const WindowRecord* const window : GetTopLevelWindows())
        if (fits(window) && !(window->ex_style & (WS_EX_TOPMOST | WS_EX_TRANSPARENT))) return window->handle;
    return nullptr;
}

void ActivateByPress(WindowRecord& window) {
    const WindowRecord& top_level = *GetTopLevel(&window);
    if (!(top_level.ex_style & WS_EX_NOACTIVATE)) ActivateWindow(top_level.handle, true);
}

/// A window behind a dialog leaves it to the dialog to be active.
HWND FindInFront(HWND handle) {
    // A dialog may itself wait for another one, so the search goes on from the dialog until it
    // meets a window that is usable or has no visible one of its own in front.
    const WindowRecord* const window = FindWindowRecord(handle);
    if (window && !IsUsable(*window))
        for (const WindowRecord* const other : GetTopLevelWindows())
            if (other->owner == handle && other->style & WS_VISIBLE && !(other->ex_style & WS_EX_TRANSPARENT))
                return FindInFront(other->handle);
    return handle;
}

/// The user or the screen has chosen a window. A dialog in front of it may have got lost behind others.
void ActivateInFront(HWND handle) {
    const HWND front = FindInFront(handle);
    ActivateWindow(front);
    if (front != handle) GetPresenter().Raise(front);
}

}  // namespace

// Translates an event and changes nothing in `input`; activation, frames and the cursor are the
// business of `HandleDeviceEvent`.
InputMessages GetInputMessages(const DeviceEvent& event, const InputState& state) {
    InputMessages messages;
    switch (event.kind) {
        case DeviceEvent::PointerMoved:
        case DeviceEvent::PointerLeft:
        case DeviceEvent::ButtonDown:
        case DeviceEvent::ButtonUp:
            AddPointerMessages(event, state, messages);
            break;
        case DeviceEvent::KeyDown:
        case DeviceEvent::KeyUp:
            AddKeyMessage(event, state, messages);
            break;
        case DeviceEvent::Wheel:
            // The wheel goes to the window with the focus, not to the one under the pointer, and
            // its position stays in screen coordinates, unlike that of the other pointer messages.
            if (!IsWindow(input.focus)) break;
            messages.complete = true;
            messages.Add(input.focus, WM_MOUSEWHEEL, Pack(state.held, event.code),
                         Pack(state.pointer.x, state.pointer.y));
            break;
        default:
            break;
    }
    return messages;
}

void HandleDeviceEvent(const DeviceEvent& event) {
    WindowRecord* const window = FindWindowRecord(event.window);
    const POINT pointer = GetInputState().pointer;
    switch (event.kind) {
        case DeviceEvent::Moved:
            AcceptPlace(event.window, event.area);
            break;
        case DeviceEvent::CloseAsked:
            if (window && IsUsable(*window)) PostMessageW(event.window, WM_CLOSE, 0, 0);
            break;
        case DeviceEvent::Gone:
            DestroyWindow(event.window);
            break;
        case DeviceEvent::Activated:
            ActivateInFront(event.window);
            break;
        case DeviceEvent::Deactivated:
            // Word of this may come after another window has become active here; that one must
            // stay so.
            if (input.active == event.window) ActivateWindow(nullptr);
            break;
        case DeviceEvent::ScreenLost:
            PostQuitMessage(0);
            break;
        case DeviceEvent::PointerLeft:
            // It is known that the pointer is over none of our windows. `TrackMouseEvent` then
            // need not ask what lies below its last position.
            input.pointer_known = input.pointer_away = true;
            FollowPointer(nullptr, WM_MOUSEMOVE, {});
            break;
        case DeviceEvent::PointerMoved:
        case DeviceEvent::ButtonDown:
        case DeviceEvent::ButtonUp: {
            input.pointer_known = true;
            input.pointer_away = false;
            // From press to release the frame has the pointer for itself: moves drag it, and
            // releasing the left button ends that. Other presses are swallowed.
            if (IsFrameHeld()) {
                if (event.kind == DeviceEvent::ButtonUp && event.code == MK_LBUTTON) ReleaseFrame(pointer);
                if (event.kind == DeviceEvent::PointerMoved) DragFrame(pointer);
                break;
            }
            const PointerTarget target = FindTarget(event, pointer);
            // No target means, for one, that a dialog blocks the window that was pressed. The
            // press then brings that dialog to the front.
            if (event.kind == DeviceEvent::ButtonDown && !target.window) ActivateInFront(event.window);
            if (!target.window) break;
            // The handle is copied because activation and the cursor message run window code that
            // may end the window. The record must not be used after that; `GetWindowRect` below
            // fails for a window that is gone.
            const HWND handle = target.window->handle;
            if (event.kind == DeviceEvent::ButtonDown) ActivateByPress(*target.window);
            UpdateCursor(handle, 0, 0);
            RECT place;
            if (event.kind == DeviceEvent::ButtonDown && event.code == MK_LBUTTON && GetWindowRect(handle, &place))
                PressFrame(handle, {pointer.x - place.left, pointer.y - place.top});
            break;
        }
        default:
            break;
    }
}

// Records what a message means for later ones, as it is accepted. `event` is the device event
// behind it, or null. False means that the window has ended, perhaps through what was sent from
// here, and the message has nowhere to go. One without a window passes.
bool AcceptInput(const MSG& message, const DeviceEvent* event) {
    if (message.message >= WM_KEYDOWN && message.message <= WM_SYSKEYUP && message.message != WM_CHAR) {
        KeepKeyText(message, event ? event->text : nullptr);
    } else if (message.message == WM_MOUSELEAVE) {
        if (input.tracking == message.hwnd) input.tracking = nullptr;
    } else if (message.message == WM_MOUSEMOVE) {
        input.last_move = {message.hwnd, message.lParam};
        // Who posts moves plays the mouse himself: where the real one is says nothing then.
        input.pointer_known = false;
    }
    // The halves are widened with their sign, since a captured pointer may be left of or above the
    // window: 0xFFFB is -5, not 65531.
    if (message.message >= WM_MOUSEMOVE && message.message <= WM_MOUSEWHEEL)
        FollowPointer(message.hwnd, message.message,
                      {static_cast<int16_t>(message.lParam), static_cast<int16_t>(message.lParam >> 16)});
    // This has to follow the branch for WM_MOUSEMOVE, which has just set `pointer_known` to false:
    // a move with a device behind it sets it again.
    if (event && event->kind >= DeviceEvent::PointerMoved && event->kind <= DeviceEvent::ButtonUp) {
        input.pointer_known = true;
        input.pointer_away = false;
        if (event->kind == DeviceEvent::ButtonDown) {
            const bool second = message.message == WM_LBUTTONDBLCLK || message.message == WM_RBUTTONDBLCLK ||
                                message.message == WM_MBUTTONDBLCLK;
            // Stored before the activation below, whose handlers may run for long or call back in
            // here.
            input.last_press = {second ? nullptr : message.hwnd, event->code, message.pt, event->time};
            if (WindowRecord* const window = FindWindowRecord(message.hwnd)) ActivateByPress(*window);
        }
        if (event->kind != DeviceEvent::ButtonUp) UpdateCursor(message.hwnd, HTCLIENT, message.message);
    }
    return !message.hwnd || IsWindow(message.hwnd);
}

// Takes frame, tracking, capture, activity and focus from a window and from those inside it. The
// order matters, as several steps send messages.
void ReleaseInput(HWND handle) {
    const auto is_inside = [=](HWND window) { return window && (window == handle || IsChild(handle, window)); };
    ForgetFrame(handle);
    if (is_inside(input.tracking)) {
        const HWND left = std::exchange(input.tracking, nullptr);
        if (const WindowRecord* const record = FindWindowRecord(left); record && !record->dying)
            PostMessageW(left, WM_MOUSELEAVE, 0, 0);
    }
    if (is_inside(input.capture)) ReleaseCapture();
    // Looked up only now: giving up the capture sends WM_CAPTURECHANGED, and its handler may have
    // ended the window.
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return;
    if (window->IsTopLevel()) {
        // Another window is made active first and may take the focus in its WM_ACTIVATE. Only a
        // focus that is still inside this window is then dropped.
        if (input.active == handle) ActivateWindow(FindNextActive(*window));
        if (is_inside(input.focus)) MoveFocus(nullptr);
    } else if (is_inside(input.focus)) {
        const WindowRecord* const parent = window->parent;
        MoveFocus(IsUsable(*parent) ? parent->handle : nullptr);
    }
}

void ResetInput() {
    // Comes first, since the handler of WM_CAPTURECHANGED may start tracking again, which the
    // lines below undo. The active window and the focus stay as they are.
    ReleaseCapture();
    input.tracking = nullptr;
    input.pointer_known = input.pointer_away = false;
    input.last_move = {};
    input.last_press = {};
}

// Null makes no window active. A window that is gone or not usable is refused without a word, and
// activating the active one again does nothing.
void ActivateWindow(HWND handle, bool clicked) {
    const HWND old = input.active;
    const WindowRecord* const window = FindWindowRecord(handle);
    if (old == handle || (handle && (!window || !IsUsable(*window)))) return;
    input.active = handle;
    if (IsWindow(old)) SendMessageW(old, WM_ACTIVATE, 0, reinterpret_cast<LPARAM>(handle));
    // The old window may have made another one active while it heard of its loss. That inner call
    // has done everything, and going on would undo it.
    if (input.active != handle) return;
    if (!handle || IsWindow(handle)) GetPresenter().Activate(handle);
    // Without an active window there is no focus either. Otherwise the focus is not moved here:
    // the new window decides on that when it gets WM_ACTIVATE.
    if (!handle) return MoveFocus(nullptr);
    SendMessageW(handle, WM_ACTIVATE, clicked ? WA_CLICKACTIVE : WA_ACTIVE, reinterpret_cast<LPARAM>(old));
}

HWND GetActiveWindow() { return input.active; }

HWND SetFocus(HWND handle) {
    const HWND old = input.focus;
    if (handle) {
        WindowRecord* const window = FindWindowRecord(handle);
        if (!window || !IsUsable(*window)) return nullptr;
        // Activation comes before the focus moves, since the handler of WM_ACTIVATE may set a
        // focus of its own; the window asked for has the last word. It may also have ended by
        // then, hence the next test.
        ActivateWindow(GetTopLevel(window)->handle);
        if (!IsWindow(handle)) return old;
    } else if (const WindowRecord* const active = FindWindowRecord(input.active); active && active->embedded) {
        // The toolkit around it has the keyboard again.
        ActivateWindow(nullptr);
    }
    MoveFocus(handle);
    return IsWindow(old) ? old : nullptr;
}

HWND GetFocus() { return input.focus; }

HWND SetCapture(HWND handle) {
    WindowRecord* const window = FindWindowRecord(handle);
    const HWND old = input.capture;
    if (!window && !old) return nullptr;
    // A handle that no window has counts as null and ends the capture.
    input.capture = window ? handle : nullptr;
    GetPresenter().HoldPointer(window ? GetTopLevel(window)->handle : nullptr);
    // Told after the change, so that `GetCapture` already gives the new holder. A window that
    // captures again what it holds hears nothing.
    if (old != handle && IsWindow(old)) SendMessageW(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(handle));
    return old;
}

HWND GetCapture() { return input.capture; }

BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return true;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* track) {
    if (!track || !(track->dwFlags & TME_LEAVE) || !IsWindow(track->hwndTrack)) return false;
    // A window that draws at a pointer which is elsewhere already hears of it at once. The one that has it goes on waiting.
    const HWND under = input.pointer_away ? nullptr : WindowFromPoint(GetLatestInputState().pointer);
    // The answer is posted at once only if the position can be relied on. With a capture, or after
    // posted moves, the window is remembered instead. One window waits at a time: a later call
    // replaces it.
    if (input.pointer_known && !input.capture && under != track->hwndTrack)
        PostMessageW(track->hwndTrack, WM_MOUSELEAVE, 0, 0);
    else
        input.tracking = track->hwndTrack;
    return true;
}

BOOL GetCursorPos(POINT* point) {
    *point = GetInputState().pointer;
    return true;
}

// ---- Keys

short GetKeyState(int key) {
    const InputState& state = GetInputState();
    // The highest bit of the short says that a key is down, which makes the value negative. Caps
    // Lock is given as 0 or 1, the bit for a key that is switched on, and says nothing of whether
    // it is held.
    const auto get = [](bool held) { return static_cast<short>(held ? 0x8000 : 0); };
    switch (key) {
        case VK_SHIFT:
            return get(state.held & MK_SHIFT);
        case VK_CONTROL:
            return get(state.held & MK_CONTROL);
        case VK_MENU:
            return get(state.alt);
        case VK_CAPITAL:
            return state.caps_lock;
    }
    return 0;
}
