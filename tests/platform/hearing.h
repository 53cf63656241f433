// hearing.h: windows that write down what they are told.
#pragma once

#include "morvelant_windows.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

using Lines = std::vector<std::string>;

// Decides which messages leave a line in heard, and by what word. A message missing here is not
// written down, but a reaction to it still runs.
inline const std::map<UINT, const char*> Names = {{WM_DESTROY, "destroy"},
                                                  {WM_SIZE, "size"},
                                                  {WM_SETFOCUS, "focus"},
                                                  {WM_KILLFOCUS, "unfocus"},
                                                  {WM_PAINT, "paint"},
                                                  {WM_CLOSE, "close"},
                                                  {WM_KEYDOWN, "key"},
                                                  {WM_KEYUP, "key up"},
                                                  {WM_CHAR, "char"},
                                                  {WM_COMMAND, "command"},
                                                  {WM_TIMER, "timer"},
                                                  {WM_HSCROLL, "hscroll"},
                                                  {WM_VSCROLL, "vscroll"},
                                                  {WM_MOUSEMOVE, "move"},
                                                  {WM_LBUTTONDOWN, "press"},
                                                  {WM_LBUTTONUP, "release"},
                                                  {WM_LBUTTONDBLCLK, "double"},
                                                  {WM_RBUTTONDOWN, "right press"},
                                                  {WM_RBUTTONUP, "right release"},
                                                  {WM_MBUTTONDOWN, "middle press"},
                                                  {WM_MBUTTONUP, "middle release"},
                                                  {WM_MOUSEWHEEL, "wheel"},
                                                  {WM_MOUSELEAVE, "leave"},
                                                  {WM_USER, "user"}};

/// What the windows of a test were told, as "child press 10,20 1": window, message, point, value.
inline Lines heard;
/// What a window does with a message besides; it may keep the message from DefWindowProcW.
inline bool pass_on;
// Holds at most one reaction for a window and message. Hear runs it after the line for the message
// has been written.
inline std::map<std::pair<HWND, UINT>, std::function<void(WPARAM, LPARAM)>> reactions;

// Serves as the window procedure: notes the message, runs its reaction, and ends in DefWindowProcW
// unless the reaction has cleared pass_on, in which case the sender gets 0.
inline LRESULT Hear(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const auto name = Names.find(message);
    if (name != Names.end()) {
        // Room for 19 characters and the closing zero; a longer title is cut.
        char16_t title[20];
        GetWindowTextW(window, title, 20);
        std::string line;
        for (const char16_t* at = title; *at; ++at) line += static_cast<char>(*at);
        line = line + " " + name->second;
        // The point is packed with x in the low word and y in the high one. The casts keep the
        // sign, so a word of 0xFFFF is written as -1 and not as 65535.
        if (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL)
            line += " " + std::to_string(int16_t(lparam)) + "," + std::to_string(int16_t(lparam >> 16));
        if (message == WM_SIZE) line += " " + std::to_string(lparam & 0xFFFF) + "x" + std::to_string(lparam >> 16);
        // A value of 0 is left out, so a line may end with the name. The focus messages fall below
        // the bound because their value is a window handle, which can differ from run to run.
        if (message != WM_SIZE && wparam && message > WM_KILLFOCUS) line += " " + std::to_string(wparam);
        heard.push_back(line);
    }
    const auto reaction = reactions.find({window, message});
    if (reaction != reactions.end()) {
        // A copy, because the reaction may itself call React for this window and message and so
        // replace the function that is running.
        const auto react = reaction->second;
        // Set anew before each reaction, so that one which cleared it earlier has no effect on
        // this message.
        pass_on = true;
        react(wparam, lparam);
        if (!pass_on) return 0;
    }
    return DefWindowProcW(window, message, wparam, lparam);
}

// A second call for the same window and message replaces the first reaction.
inline void React(HWND window, UINT message, std::function<void(WPARAM, LPARAM)> reaction) {
    reactions[{window, message}] = std::move(reaction);
}

// The two classes differ in CS_DBLCLKS alone: without that style a window gets a second plain
// press in place of WM_LBUTTONDBLCLK.
inline void RegisterHearingClasses() {
    for (const auto& [name, style] : {std::pair{u"Plain", 0}, {u"DoubleClicks", CS_DBLCLKS}}) {
        WNDCLASSW made{};
        made.lpfnWndProc = Hear;
        made.lpszClassName = name;
        made.style = style;
        RegisterClassW(&made);
    }
}

/// Handles all that waits.
inline void TakeMessages() {
    // TranslateMessage posts WM_CHAR for a key, and the loop takes that too before it finds the
    // queue empty.
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}
