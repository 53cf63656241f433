// window_tree.h: the windows themselves, as the files of the window manager see them.
#pragma once

#include "morvelant_windows.h"
#include "platform/graphics/region.h"
#include "platform/screen/presenter.h"

#include <memory>
#include <string>
#include <vector>

struct WindowClass {
    std::u16string name;
    WNDCLASSW info;
};

struct ScrollBar {
    int minimum = 0, maximum = 100, page = 0, position = 0;
    int track = 0;  ///< where the thumb is while it is dragged
    bool disabled = false;
};

struct WindowPixels;
class Control;

/// Any call of a window procedure may destroy any window: look it up again behind one.
struct WindowRecord {
    HWND handle = nullptr;
    WindowClass* window_class = nullptr;
    WNDPROC procedure = nullptr;
    WindowRecord* parent = nullptr;       ///< null for top-level windows
    std::vector<WindowRecord*> children;  ///< the topmost first
    HWND owner = nullptr;
    DWORD style = 0, ex_style = 0;
    intptr_t id = 0, user_data = 0;
    std::vector<intptr_t> extra;  ///< what the class asked for
    std::u16string text;
    bool dying = false;
    Control* control = nullptr;  ///< what it does when it is one of ours

    RECT place{};   ///< in the parent's client area, or on the screen
    RECT client{};  ///< from the top left corner of `place`: without border and scroll bars
    ScrollBar bars[2];

    Region update;  ///< of the client area, what WM_PAINT is for
    bool erase = false;
    bool frame_invalid = true;
    bool embedded = false;                 ///< top-level: inside a window of another toolkit
    std::shared_ptr<WindowPixels> pixels;  ///< top-level: the pixels of all that is inside

    bool IsTopLevel() const { return !parent; }
};

/// Null for a window that never was, or is gone.
WindowRecord* FindWindowRecord(HWND window);
/// The windows on the screen, the topmost first.
const std::vector<WindowRecord*>& GetTopLevelWindows();
WindowRecord* GetTopLevel(WindowRecord* window);

/// Where the client area begins in the picture of the top-level window.
POINT GetClientOrigin(const WindowRecord& window);
/// The deepest window that takes input at a point of the top-level window's picture. Disabled ones leave it to their
/// parents. Null when there is none.
WindowRecord* FindWindowAt(WindowRecord& top_level, POINT point);

/// The window and all around it are shown.
bool IsShown(const WindowRecord& window);
/// The window and all around it take input.
bool IsUsable(const WindowRecord& window);

/// CreateWindowExW, also for a top-level window inside one of the surrounding system.
HWND MakeWindow(CREATESTRUCTW create, NativeWindow native_parent, POINT origin = {});

/// After scroll bars came or went.
void ChangeFrame(HWND window);

/// The user or the screen gave a top-level window a new place.
void AcceptPlace(HWND window, const RECT& place);
