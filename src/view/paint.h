// paint.h: the request to paint a view, and the tools for it.
#pragma once

#include "geometry/box.h"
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

/// Very far out numbers are too coarse for a view: its edges would coincide.
bool ViewIsInReach(const CGeRect& box);

/// A pen or brush that is selected, and there, as long as this lives.
class QmPaintTool {
public:
    QmPaintTool(HDC dc, HGDIOBJ tool) : dc(dc), tool(tool), old(SelectObject(dc, tool)) {}
    ~QmPaintTool() {
        SelectObject(dc, old);
        DeleteObject(tool);
    }
    QmPaintTool(const QmPaintTool&) = delete;
    QmPaintTool& operator=(const QmPaintTool&) = delete;

private:
    const HDC dc;
    const HGDIOBJ tool, old;
};
