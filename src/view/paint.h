// paint.h: what it takes to paint a view.
#pragma once

#include "morvelant_windows.h"

class QmDbView;
struct QmPrintSettings;

struct QmPaintCtx {
    HDC dc = nullptr;
    /// The host hears of the painting when a view is named. The window is the drawing window's handle, or null.
    QmDbView* view = nullptr;
    void* window = nullptr;
    /// Whose waiting input ends the painting early; null: nothing does.
    HWND input = nullptr;
    /// The user is moving the view.
    bool pan = false;
    /// Only for a page that is printed: the drawing alone, with nothing under or over it.
    const QmPrintSettings* print = nullptr;
};
