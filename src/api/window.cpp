// window.cpp: drawing windows as hosts reach them.
#include "view/window.h"
#include "api/arguments.h"
#include "commands/cmdwin.h"
#include "commands/host.h"
#include "commands/prompt.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "properties/propwin.h"

#include "morvelant.h"

#include <algorithm>
#include <optional>

/// A window during a call: the host's callbacks may delete it meanwhile.
class WindowCall {
public:
    enum Need { Live, Any };

    explicit WindowCall(void* handle, Need need = Live) : window(KwFromHandle<QmWindow>(handle, SignWindow)) {
        if (window && need == Live && !window->IsLive()) window = nullptr;
        if (!window) return;
        use.emplace(*window);
        window->FitView();
    }
    explicit operator bool() const { return window; }
    QmWindow& operator*() const { return *window; }
    QmWindow* operator->() const { return window; }

private:
    QmWindow* window;
    std::optional<QmWindowUse> use;
};

/// As far as windows reach.
static RECT GetPlace(int32_t x, int32_t y, int32_t width, int32_t height) {
    constexpr int32_t most = INT16_MAX;
    const int32_t left = std::clamp(x, -most, most), top = std::clamp(y, -most, most);
    return {left, top, left + std::clamp(width, 0, most), top + std::clamp(height, 0, most)};
}

void* qmCreateWindow(void* parent, int32_t flags, int32_t x, int32_t y, int32_t width, int32_t height) {
    auto* const window = new QmWindow(parent, flags, GetPlace(x, y, width, height));
    const QmWindowUse use(*window);
    void* const handle = KwToHandle(window);
    HostEvents.AddCommand.Fire(handle);
    return KwIsHandle(handle, SignWindow) ? handle : nullptr;
}

int32_t qmDeleteWindow(void* handle) {
    const WindowCall window(handle, WindowCall::Any);
    LastErrorCode = window ? ErrNone : ErrWrongObject;
    if (window) window->Delete();
    return static_cast<bool>(window);
}

/* What it shows. */

int32_t qmWndResize(void* handle, int32_t x, int32_t y, int32_t width, int32_t height) {
    const WindowCall window(handle);
    if (window) ViewWndResize(*window, GetPlace(x, y, width, height));
    return static_cast<bool>(window);
}

int32_t qmWndSelectView(void* handle, void* view_handle) {
    const WindowCall window(handle);
    QmDbView* const view = AsRecord<QmDbView>(view_handle, TableView);
    if (!window || (view_handle && !view)) return 0;
    ViewWndSetView(*window, view);
    return 1;
}

int32_t qmWndZoomRect(void* handle, double x1, double y1, double x2, double y2) {
    const WindowCall window(handle);
    if (!window) return 0;
    if (x1 == 0 && y1 == 0 && x2 == 0 && y2 == 0)
        ViewWndZoomExtents(*window);
    else
        ViewWndZoomRect(*window, {x1, y1}, {x2, y2});
    return 1;
}

int32_t qmWndZoomScale(void* handle, double factor) {
    const WindowCall window(handle);
    if (window) ViewWndZoomScale(*window, factor);
    return static_cast<bool>(window);
}

int32_t qmWndZoomMove(void* handle, double dx, double dy) {
    const WindowCall window(handle);
    if (!window || !std::isfinite(dx) || !std::isfinite(dy)) return 0;
    ViewWndPan(*window, dx, dy);
    return 1;
}

int32_t qmWndRedraw(void* handle) {
    const WindowCall window(handle);
    if (window) ViewWndRedraw(*window);
    return static_cast<bool>(window);
}

int32_t qmWndSetFocus(void* handle) {
    const WindowCall window(handle);
    if (window) ViewWndSetFocus(*window);
    return static_cast<bool>(window);
}

/* Places. */

int32_t qmWndCoordFromDrw(void* handle, double x, double y, int32_t* px, int32_t* py) {
    const WindowCall window(handle);
    const bool known = window && window->view;
    const POINT pixel = known ? window->view->WorldToPixel(x, y) : POINT{};
    Put(px, py, pixel);
    return known;
}

int32_t qmWndCoordToDrw(void* handle, int32_t px, int32_t py, double* x, double* y) {
    const WindowCall window(handle);
    const bool known = window && window->view;
    const CGePoint point = known ? window->view->PixelToPoint({px, py}) : CGePoint();
    Put(x, y, point);
    return known;
}

int32_t qmCoordDrwToWnd(void* window, double x, double y, int32_t* px, int32_t* py) {
    return qmWndCoordFromDrw(window, x, y, px, py);
}
int32_t qmCoordWndToDrw(void* window, int32_t px, int32_t py, double* x, double* y) {
    return qmWndCoordToDrw(window, px, py, x, y);
}

int32_t qmWndGetCursorCoord(void* handle, int32_t* px, int32_t* py, double* x, double* y) {
    const WindowCall window(handle);
    const bool known = window && window->view;
    const POINT pixel = known ? CmdGetCursorPixel(*window) : POINT{};
    const CGePoint point = known ? window->cursor : CGePoint();
    Put(px, py, pixel);
    Put(x, y, point);
    return known;
}

void* qmWndGetEntByPoint(void* handle, int32_t px, int32_t py) {
    const WindowCall window(handle, WindowCall::Any);
    return window ? KwToHandle(CmdPickEntity(*window, {px, py})) : nullptr;
}

/* Commands. */

int32_t qmWndSetCmdwin(void* handle, void* command_line) {
    const WindowCall window(handle);
    const auto* const line = KwFromHandle<QmCmdwin>(command_line, SignCmdwin);
    if (!window || (command_line && !line)) return 0;
    window->command_line = line ? line->frame : nullptr;
    ViewWndRefreshCmdwin(*window);
    return 1;
}

void* qmCreateCmdwin(void* parent, int32_t x, int32_t y, int32_t width, int32_t height) {
    return KwToHandle(QmCmdwin::Create(parent, GetPlace(x, y, width, height)));
}

int32_t qmCmdwinResize(void* handle, int32_t x, int32_t y, int32_t width, int32_t height) {
    const auto* const line = KwFromHandle<QmCmdwin>(handle, SignCmdwin);
    if (!line) return 0;
    const RECT place = GetPlace(x, y, width, height);
    MoveWindow(line->frame, place.left, place.top, place.right - place.left, place.bottom - place.top, true);
    return 1;
}

int32_t qmCmdwinUpdate(void* handle) {
    auto* const line = KwFromHandle<QmCmdwin>(handle, SignCmdwin);
    if (line) line->SetPrompt();
    return line != nullptr;
}

int32_t qmWndSetPropwin(void* handle, void* property_window) {
    const WindowCall window(handle);
    auto* const values = KwFromHandle<QmPropWnd>(property_window, SignPropwin);
    if (!window || (property_window && !values)) return 0;
    if (values)
        values->Attach(&*window);
    else if (QmPropWnd* const old = QmPropWnd::Find(window->property_window))
        old->Attach(nullptr);
    return 1;
}

void* qmCreatePropwin(void* parent, int32_t x, int32_t y, int32_t width, int32_t height) {
    return KwToHandle(QmPropWnd::Create(parent, GetPlace(x, y, width, height)));
}

int32_t qmPropwinResize(void* handle, int32_t x, int32_t y, int32_t width, int32_t height) {
    auto* const values = KwFromHandle<QmPropWnd>(handle, SignPropwin);
    if (values) values->Resize(GetPlace(x, y, width, height));
    return values != nullptr;
}

int32_t qmPropwinUpdate(void* handle, int32_t rebuild) {
    auto* const values = KwFromHandle<QmPropWnd>(handle, SignPropwin);
    if (values) values->Update(rebuild);
    return values != nullptr;
}

int32_t qmWndExeCommand(void* handle, int32_t id, int32_t parameter) {
    const WindowCall window(handle);
    if (!window) return 0;
    ViewWndSetFocus(*window);
    return ExecWndCommand(*window, id, parameter);
}

int32_t qmWndStopCommand(void* handle) {
    const WindowCall window(handle);
    if (!window) return 0;
    // Those who ask whether it was quiet rely on the 1.
    const bool runs = window->command;
    if (runs) CancelWndCommand(*window);
    return !ViewWndEndBlockEdit(*window) && !runs;
}

int32_t qmWndGetPoint(void* handle, const char16_t* prompt, int32_t snap, int32_t index, double* x, double* y) {
    const WindowCall window(handle);
    if (!window) return 0;
    QmUserPointCommand& command = CmdGetUserPoint(*window);
    command.prompt = CutText(AsText(prompt), QmUserPointCommand::MaxPrompt);
    command.snap = static_cast<uint32_t>(snap);
    command.got_point = false;
    if (!ExecWndCommand(*window, CmdUserPoint, index) || !command.got_point) return 0;
    Put(x, y, command.point);
    return 1;
}

int32_t qmWndGetPointBuf(void* handle, int32_t index, double* x, double* y) {
    const WindowCall window(handle, WindowCall::Any);
    if (!window || index < 0 || index >= static_cast<int32_t>(QmWindow::MaxPoints)) return 0;
    Put(x, window->points[index].x);
    Put(y, window->points[index].y);
    return 1;
}
