// window_messages.h: what a drawing window does when it is painted and with the mouse and the keyboard.
#pragma once

#include "foundation/events.h"
#include "view/window.h"

LRESULT DrawingWndProc(HWND hwnd, UINT message, WPARAM wparam, LPARAM lparam);

void OnWndPaint(QmWindow& window);
void OnWndMouseMove(QmWindow& window, POINT at, uint32_t keys);
/// Draws what follows the mouse: the crosshair, the rubber band of a command, the text beside the cursor.
void DrawMouseOverlay(QmWindow& window);
/// The host may draw along.
void TellHostOfMove(QmWindow& window, int32_t buttons, uint32_t keys);

/// Tells the host of the mouse. `keys` are those of the message. Answers the host's code.
bool FireWndMouse(const HostEvent<QmOnMouseDown>& event, QmWindow& window, int32_t buttons, POINT at, uint32_t keys);

/* What lies under the mouse. */

/// Takes the window's cursor point from the pixel, which moves onto what the point snaps to.
void CursorToDrawPoint(QmWindow& window, POINT& pixel, bool click);
/// A click that no command wants.
void OnWndPick(QmWindow& window, POINT pixel, uint32_t keys);
/// Takes the grips at the cursor, if there are any, to drag them.
bool ViewWndPickGrip(QmWindow& window);
/// How the selection looks with them where the mouse is.
void DrawDraggedGrips(QmWindow& window, HDC dc);
/// The release of it. Answers whether it was for the window that selects.
bool OnWndPickEnd(QmWindow& window, uint32_t keys);
/// Fills the menu of a right click. False when there is nothing to choose.
bool BuildWndContextMenu(QmWindow& window, HMENU menu);
