// window_paint.h: the pictures of top-level windows, what in them has to be painted, and bringing them to the screen.
#pragma once

#include "platform/windows/window_tree.h"

/// After a top-level window got a new size.
void ResizePicture(WindowRecord& window);

/// The whole window with its frame and all that is inside.
void InvalidateAll(WindowRecord& window);
/// Border and scroll bars only.
void InvalidateFrame(WindowRecord& window);
/// A part of the client area with all that is inside, after something there moved.
void Uncover(WindowRecord& window, const RECT& area);

/// The next window that needs WM_PAINT, parents before their children; frames that come first are drawn on the way,
/// unless one only wants to know. With `inside`, only this window and what is inside.
HWND FindWindowToPaint(HWND inside, bool draw_frames);

/// Answers WM_ERASEBKGND: false when the class has no background.
bool EraseBackground(WindowRecord& window, HDC dc);

/// What was drawn appears on the screen at the latest when a loop waits, and else every 16 ms.
enum class FlushWhen { Due, Now };
void FlushPictures(FlushWhen when);
/// Shows a part of the picture once more.
void ShowPicture(HWND window, const RECT& area);

struct ColoredRect {
    RECT rect;
    COLORREF color;
};
/// Draws on border and scroll bars; the rectangles count from the window's top left corner.
void FillFrame(WindowRecord& window, const std::vector<ColoredRect>& rects);
