// message.h: the queue of messages, as the files of the window manager see it.
#pragma once

#include "morvelant_windows.h"
#include "platform/screen/presenter.h"

/// Where the pointer is and what is held down. Each message in the queue keeps what held when it came.
struct InputState {
    POINT pointer{};  ///< on the screen
    UINT held = 0;    ///< MK_ flags
    bool alt = false;
    bool caps_lock = false;
};

/// The state as of the message being handled.
const InputState& GetInputState();
/// The state after everything that waits.
const InputState& GetLatestInputState();
/// Changes both.
void SetInputState(const InputState& state);

/// Queues what a device reported, or injected input. Of pointer moves only the latest waits.
void AddDeviceEvent(const DeviceEvent& event);

/// For loops that wait for a person's answer, as GetMessageW. False, too, when nobody is there to give one: without a
/// screen, or when the idle procedure says so. A WM_QUIT waits for the loop around this one.
bool GetModalMessage(MSG* message);
/// Without a screen, somebody answers dialogs all the same.
bool IsDriven();

/// What a loop waits for has come without a message: each that waits gets an empty one, also those around others.
void WakeLoops();

/// SendMessageW where all that follows depends on it: when memory runs out, the sender hears of it.
LRESULT CallWindow(HWND window, UINT message, WPARAM wparam, LPARAM lparam);

/// Drops all that waits, and the idle procedure.
void ResetMessages();
/// Drops what waits for a window that goes: messages and timers.
void ForgetMessages(HWND window);
/// Drops the places that the user gave a window before the program gave it another.
void ForgetPlaces(HWND window);

/// Keeps the characters of a key message that is being taken. Null: those of a US keyboard.
void KeepKeyText(const MSG& key, const char16_t* text);
/// What the key of the message being handled writes on the user's own keyboard, whether Ctrl is held or not.
std::u16string GetKeyText(HWND window, WPARAM key);
/// Gives that key, with what it writes, and the focus to another window.
void PassKeyOn(HWND window, WPARAM key, LPARAM data);
