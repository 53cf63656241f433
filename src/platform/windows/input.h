// input.h: how the reports of devices become messages: to which window, and what comes before them.
#pragma once

#include "platform/windows/message.h"
#include "platform/windows/window_tree.h"

/// Two numbers as one argument of a message.
inline LPARAM Pack(int low, int high) {
    return static_cast<LPARAM>(static_cast<uint32_t>(high & 0xFFFF) << 16 | (low & 0xFFFF));
}

/// The messages that a report leads to, in order. Before the message itself come a mouse move, so that no press
/// happens where no move went before, and word to the window that the pointer has left.
///
/// Who takes them asks anew after each one. That ends: `AcceptInput` keeps the last move and which window was told, so
/// that neither comes a second time, and the report itself goes with its last message.
struct InputMessages {
    struct Item {
        HWND window;
        UINT message;
        WPARAM wparam;
        LPARAM lparam;
    };
    Item items[3];
    int count = 0;
    bool complete = false;  ///< the last one is the message itself; else the report has work to do besides

    void Add(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
        items[count++] = {window, message, wparam, lparam};
    }
};

/// Changes nothing: who only looks at the queue calls it too.
InputMessages GetInputMessages(const DeviceEvent& event, const InputState& state);

/// Does what a report without a message of its own asks for: a window was moved, a scroll bar pressed.
void HandleDeviceEvent(const DeviceEvent& event);

/// Everything that goes with taking a message of a device or of the keyboard from the queue. False when it must not be
/// delivered: the window went. `event` is null for posted messages.
bool AcceptInput(const MSG& message, const DeviceEvent* event);

/// A window goes, is hidden or disabled: nobody there has the focus or the pointer any more.
void ReleaseInput(HWND window);

/// Nothing is known of the pointer any more, and nobody holds it.
void ResetInput();

/// How a window became active, as WM_ACTIVATE tells it.
enum { WA_INACTIVE = 0, WA_ACTIVE = 1, WA_CLICKACTIVE = 2 };

/// Makes a top-level window the active one, null: none. The focus follows.
void ActivateWindow(HWND window, bool clicked = false);
HWND GetActiveWindow();

/// What DefWindowProcW does for WM_SETCURSOR: the cursor of the class, if any.
bool SetDefaultCursor(const WindowRecord& window, HWND under_pointer, int area);
HCURSOR GetCursor();

/* Defined in controls/tooltip.cpp. */

/// The pointer went on, or something was pressed: `window` got the message, null when it is none of ours.
void FollowPointer(HWND window, UINT message, POINT client);
