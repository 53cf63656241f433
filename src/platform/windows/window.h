// window.h: what the engine calls of windows beyond the functions that hosts call, too.
#pragma once

#include "morvelant_windows.h"

#include <utility>

/// Destroys the window that it was given unless somebody keeps it: who makes one may fail on the way.
class NewWindow {
public:
    explicit NewWindow(HWND window) : window(window) {}
    ~NewWindow() { DestroyWindow(window); }
    NewWindow(const NewWindow&) = delete;
    /// Null when it is gone.
    HWND Keep() {
        const HWND kept = std::exchange(window, nullptr);
        return IsWindow(kept) ? kept : nullptr;
    }

private:
    HWND window;
};

enum { IMAGE_BITMAP = 0, IMAGE_ICON = 1, IMAGE_CURSOR = 2, LR_LOADFROMFILE = 0x10, LR_DEFAULTSIZE = 0x40 };
enum { HTCLIENT = 1 };
#define WS_EX_TRANSPARENT 0x20u       // the mouse goes through to what lies below
#define WS_EX_NOACTIVATE 0x08000000u  // a press leaves the focus where it is
#define WS_EX_CONTROLPARENT 0x10000u  // a page whose controls belong to the dialog around it

/// Makes a class of windows known, unless it is.
void KnowWindowClass(const char16_t* name, WNDPROC procedure, UINT style = CS_HREDRAW | CS_VREDRAW);

bool IsChild(HWND parent, HWND window);
/// The deepest visible and enabled window at a point of the screen.
HWND WindowFromPoint(POINT point);
/// Stands for the pictures that are built into the library, where a module is asked for.
inline constexpr const char OwnPicturesMark = 0;
inline const HMODULE OwnPictures = const_cast<char*>(&OwnPicturesMark);
/// A cursor by the number of a system cursor or, with `OwnPictures`, of one of ours.
void* LoadImageW(HMODULE module, const char16_t* name, UINT type, int width, int height, UINT flags);

// ---- Scroll bars

enum { SB_HORZ = 0, SB_VERT = 1, SB_CTL = 2 };  // the last: of a control that is nothing else
enum {
    SB_LINEUP = 0,
    SB_LINEDOWN = 1,
    SB_PAGEUP = 2,
    SB_PAGEDOWN = 3,
    SB_THUMBPOSITION = 4,
    SB_THUMBTRACK = 5,
    SB_ENDSCROLL = 8
};
enum { SIF_RANGE = 1, SIF_PAGE = 2, SIF_POS = 4, SIF_DISABLENOSCROLL = 8, SIF_TRACKPOS = 16 };

struct SCROLLINFO {
    UINT cbSize, fMask;
    int nMin, nMax;
    UINT nPage;
    int nPos, nTrackPos;
};

/// The new position.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);

// ---- Mouse tracking

enum { TME_LEAVE = 2 };

struct TRACKMOUSEEVENT {
    DWORD cbSize, dwFlags;
    HWND hwndTrack;
    DWORD dwHoverTime;
};

/// WM_MOUSELEAVE comes once, when the pointer has left the client area.
BOOL TrackMouseEvent(TRACKMOUSEEVENT* track);
