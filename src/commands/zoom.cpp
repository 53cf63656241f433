// zoom.cpp: ZOOM to a rectangle; ZOOMRT and PANRT, which follow the mouse.
#include "commands/box.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "foundation/options.h"

#include <algorithm>
#include <cstdlib>

namespace {

class Zoom : public QmBoxCommand {
public:
    explicit Zoom(QmWindow& window) : QmBoxCommand(window) {}

private:
    void Take(const CGeRect& box) override {
        ViewWndZoomRect(window, box.GetLowerLeft(), box.GetUpperRight());
        Stop();
    }
};

/// Moves the view while the left button is down.
class Drag : public QmCommand {
public:
    Drag(QmWindow& window, int cursor_resource) : QmCommand(window) {
        // LoadCursorW gives a shared cursor, which nobody has to destroy.
        cursor = LoadCursorW(OwnPictures, MAKEINTRESOURCEW(cursor_resource));
        tells_where = true;
    }

    bool Start(int32_t) override {
        dragging = false;
        step = 1;
        hides_crosshair = true;
        CmdSetPrompt(window, u"ZOOM_RT");
        ViewWndShowBuffer(window);
        return true;
    }
    // The command can end with the button still down; PanRT would then leave `fast_pan` set.
    void Finish() override { hides_crosshair = window.fast_pan = false; }
    void OnLButtonDown(const CGePoint& at) override {
        // Kept in pixels, because the same drawing point lies under another pixel once the view
        // has moved.
        if (window.view) anchor = window.view->PointToPixel(at);
        dragging = true;
    }
    void OnLButtonUp(const CGePoint&) override { dragging = false; }
    void OnRButtonDown(const CGePoint&) override { Stop(); }
    void OnMouseMove(HDC, const CGePoint& at) override {
        CursorPrompt(u"ZOOM_RT");
        if (!dragging || !window.view) return;
        const POINT now = window.view->PointToPixel(at);
        // The anchor moves only when the view did, so short steps add up: two moves of 3 pixels
        // pass ZoomRT's limit of 5 together.
        if (Follow(now.x - anchor.x, now.y - anchor.y)) anchor = now;
    }

private:
    bool dragging = false;
    POINT anchor{};

    /// By so many pixels; false while that is too little to show.
    virtual bool Follow(int32_t dx, int32_t dy) = 0;
};

class ZoomRT : public Drag {
public:
    explicit ZoomRT(QmWindow& window) : Drag(window, 103) {}

private:
    bool Follow(int32_t, int32_t dy) override {
        if (std::abs(dy) <= 5) return false;
        // 30 pixels down give a factor of 1.1, 30 up give 0.9. The divisor is a double, since
        // whole numbers would round small moves to 0.
        ViewWndMoveView(window, 1, [=](QmDbView& view) { view.Zoom(1 + dy / 300.0, nullptr); });
        return true;
    }
};

class PanRT : public Drag {
public:
    explicit PanRT(QmWindow& window) : Drag(window, 101) {}

    void OnLButtonDown(const CGePoint& at) override {
        Drag::OnLButtonDown(at);
        window.fast_pan = true;
    }
    void OnLButtonUp(const CGePoint& at) override {
        Drag::OnLButtonUp(at);
        window.fast_pan = false;
        // Comes after `fast_pan` is cleared, so this redraw no longer runs in the mode of the
        // drag.
        ViewWndRedraw(window);
    }

private:
    bool Follow(int32_t dx, int32_t dy) override {
        if (std::max(std::abs(dx), std::abs(dy)) <= Options->pan_step) return false;
        // x is negated and y is not, because pixels count downwards and the drawing's y upwards:
        // 10 right and 4 down at 0.5 units per pixel give Pan(-5, 2).
        ViewWndMoveView(window, 5,
                        [=](QmDbView& view) { view.Pan(-dx * view.units_per_pixel, dy * view.units_per_pixel); });
        return true;
    }
};

}  // namespace

QmCommand* CmdMakeZoom(QmWindow& window) { return new Zoom(window); }
QmCommand* CmdMakeZoomRT(QmWindow& window) { return new ZoomRT(window); }
QmCommand* CmdMakePanRT(QmWindow& window) { return new PanRT(window); }
