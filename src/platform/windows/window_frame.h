// window_frame.h: the border and the scroll bars around a client area.
#pragma once

#include "platform/windows/window_tree.h"

constexpr int ScrollBarWidth = 17;

/// A caption and the border that goes with it are drawn by the screen.
inline bool IsFramedByScreen(const WindowRecord& window) {
    return window.IsTopLevel() && (!(window.style & WS_POPUP) || (window.style & WS_CAPTION) == WS_CAPTION);
}

/// Puts the client area into the window's place.
void LayOutFrame(WindowRecord& window);
void DrawFrame(WindowRecord& window);

/// The pointer over border and scroll bars, or dragging a thumb; `at` counts from the window's top left corner.
void PressFrame(HWND window, POINT at);
void DragFrame(POINT screen);
void ReleaseFrame(POINT screen);
bool IsFrameHeld();
/// Ends the dragging in a window that goes.
void ForgetFrame(HWND window);
