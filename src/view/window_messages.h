// window_messages.h: what a drawing window does when it is painted and with the mouse and the keyboard.
#pragma once

#include "view/window.h"

LRESULT DrawingWndProc(HWND hwnd, UINT message, WPARAM wparam, LPARAM lparam);

void OnWndPaint(QmWindow& window);
void OnWndMouseMove(QmWindow& window, POINT at, uint32_t keys);
/// Draws what follows the mouse: the crosshair, the rubber band of a command, the text beside the cursor.
void DrawMouseOverlay(QmWindow& window);

/* What lies under the mouse. */

/// Takes the window's cursor point from the pixel, which moves onto what the point snaps to. False when it is just the
/// point under the pixel.
bool CursorToDrawPoint(QmWindow& window, POINT& pixel, bool click);
/// A click that no command wants.
void OnWndPick(QmWindow& window, POINT pixel, uint32_t keys);
/// Fills the menu of a right click. False when there is nothing to choose.
bool BuildWndContextMenu(QmWindow& window, HMENU menu);
