// window_pick.cpp: what lies under the mouse. So far nothing is found: the cursor's point is that of its pixel.
#include "view/window_messages.h"

bool CursorToDrawPoint(QmWindow& window, POINT& pixel, bool) {
    if (window.view) window.cursor = window.view->PixelToPoint(pixel);
    return false;
}

void OnWndPick(QmWindow&, POINT, uint32_t) {}

bool BuildWndContextMenu(QmWindow&, HMENU) { return false; }
