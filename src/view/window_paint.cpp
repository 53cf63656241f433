// window_paint.cpp: the picture of a drawing window, and what lies over it while the mouse moves.
#include "database/block.h"
#include "database/drawing.h"
#include "display/markers.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "view/command.h"
#include "view/cursor.h"
#include "view/marks.h"
#include "view/paint.h"
#include "view/print.h"
#include "view/window_messages.h"

#include <algorithm>
#include <utility>

/* The picture. */

/// Makes room for the whole client area, and more, so that a window that grows under the mouse seldom needs another.
static void PreparePicture(QmWindow& window, HDC screen) {
    // The picture only ever grows. A window of 1000 by 700 without a picture gets 1256 by 956.
    // Widened to 1200 it keeps that one, and at 1300 it gets 1556 by 956.
    const SIZE old = window.picture_size;
    if (window.width <= old.cx && window.height <= old.cy) return;
    constexpr int more = 256;
    const SIZE size{std::max(old.cx, window.width + more), std::max(old.cy, window.height + more)};
    // A bitmap can't be deleted while a device context holds it, so whoever selects the picture
    // has to take it out again before the next paint comes here.
    DeleteObject(window.picture);
    window.picture = CreateCompatibleBitmap(screen, size.cx, size.cy);
    // After a failure the size is zero, so the next paint tries again instead of taking the
    // missing picture for one that is large enough.
    window.picture_size = window.picture ? size : SIZE{};
}

static void PaintIdle(const QmWindow& window, HDC dc) {
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, RGB(0, 0, 0)));
    const QmPaintTool brush(dc, CreateSolidBrush(RGB(255, 240, 216)));
    Rectangle(dc, 0, 0, window.width, window.height);
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_CENTER | TA_BASELINE);
    const std::u16string_view text = window.idle_text;
    constexpr int distance = 18;
    const auto lines = static_cast<int>(std::count(text.begin(), text.end(), u';')) + 1;
    // The baselines lie evenly around the middle. With three lines in a height of 400 the first is
    // at 200 + (18 - 54) / 2 = 182, the others at 200 and 218.
    int y = window.height / 2 + (distance - distance * lines) / 2;
    // Running up to and including text.size() gives a semicolon at the end its empty last line, as
    // the count above assumes.
    for (size_t from = 0, to; from <= text.size(); from = to + 1, y += distance) {
        to = std::min(text.find(u';', from), text.size());
        TextOutW(dc, window.width / 2, y, text.data() + from, static_cast<int>(to - from));
    }
}

/// False when the view has to be painted once more: waiting input has ended it, or the window shows another one now.
static bool PaintView(QmWindow& window, HDC dc) {
    QmDbView& view = *window.view;
    view.UpdateTransform();
    // Noted before painting starts, so it holds the state that the painting began with. Id 0
    // stands for a view without a block.
    window.painted = {view.block ? view.block->id : 0, view.visible_box, view.drawing->GetChanges()};
    view.show_lineweights = view.drawing->header.show_lineweights;
    const bool finished = view.Paint({.dc = dc,
                                      .view = &view,
                                      .window = KwToHandle(&window),
                                      .input = window.hwnd,
                                      .pan = window.panning || window.fast_pan});
    // Only the address of the view is compared here. Its members are read again below, once it is
    // known to be still the window's own.
    if (!finished || window.view != &view) return false;
    if (Options->grips && view.block) {
        ViewDrawGrips(window, dc);
        ViewDrawVertexNumbers(window, dc);
    }
    // These go into the picture itself, unlike what DrawMouseOverlay puts on the screen, so
    // ShowPicture brings them back with the rest.
    ViewDrawActiveViewports(window, dc);
    if (window.command) window.command->Paint(dc);
    if (window.print_preview) ViewDrawPrintPreview(window, dc);
    return true;
}

static void PaintPicture(QmWindow& window, HDC screen) {
    PreparePicture(window, screen);
    const HDC dc = CreateCompatibleDC(screen);
    const HGDIOBJ before = SelectObject(dc, window.picture);
    // While window.dc is set the window counts as being drawn: OnWndPaint starts no second
    // picture, and ViewWndShowBuffer and DrawMouseOverlay return at once.
    window.dc = dc;
    if (!window.view)
        PaintIdle(window, dc);
    else if (!PaintView(window, dc))
        ViewWndRedraw(window);
    window.dc = nullptr;
    BitBlt(screen, 0, 0, window.width, window.height, dc, 0, 0, SRCCOPY);
    // The copy has covered the whole client area, so nothing of the overlay is left to take away.
    window.touched.Clear();
    SelectObject(dc, before);
    DeleteDC(dc);
    // Set by an OnWndPaint that came in while window.dc was set and so painted nothing. Its
    // request is made up for here.
    if (std::exchange(window.paint_again, false)) ViewWndRedraw(window);
}

void OnWndPaint(QmWindow& window) {
    PAINTSTRUCT paint;
    // The whole picture is painted, so all of it is shown, also where only a part of the window had been covered.
    InvalidateRect(window.hwnd, nullptr, false);
    // BeginPaint and EndPaint run even when nothing is painted, because otherwise Windows would
    // keep sending the paint message.
    const HDC screen = BeginPaint(window.hwnd, &paint);
    // A host that shows a dialog while it paints along makes us come here again.
    window.paint_again = window.dc;
    // A view needs two pixels to have a size.
    if (window.width > 1 && window.height > 1 && !window.dc) PaintPicture(window, screen);
    EndPaint(window.hwnd, &paint);
    // The new picture has wiped out what followed the mouse, so the mouse is handled again where
    // it last was. A nested call leaves this to the outer one.
    if (!window.dc) OnWndMouseMove(window, window.mouse, 0);
}

/// Puts the clean picture back on the screen.
static void ShowPicture(QmWindow& window, HDC screen) {
    const HDC dc = CreateCompatibleDC(screen);
    const HGDIOBJ before = SelectObject(dc, window.picture);
    // A window that has just grown may be larger than its picture until the next paint, so the
    // smaller extent of the two is the limit.
    const int32_t width = std::min(window.width, window.picture_size.cx);
    const int32_t height = std::min(window.height, window.picture_size.cy);
    window.touched.ForEach(width, height, [=](const RECT& part) {
        BitBlt(screen, part.left, part.top, part.right - part.left, part.bottom - part.top, dc, part.left, part.top,
               SRCCOPY);
    });
    window.touched.Clear();
    SelectObject(dc, before);
    DeleteDC(dc);
}

void ViewWndShowBuffer(QmWindow& window) {
    // During a paint the picture is selected into another device context, and a bitmap can be in
    // only one at a time.
    if (!window.IsLive() || !window.picture || window.dc) return;
    const HDC screen = GetDC(window.hwnd);
    ShowPicture(window, screen);
    ReleaseDC(window.hwnd, screen);
}

/* What follows the mouse. */

static void DrawCrosshair(QmWindow& window, HDC dc) {
    const int32_t size = Options->cross_size;
    const int32_t screen = std::max(GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    // A negative size is an arm in pixels, 2 to 99 a percentage of the longer side of the screen,
    // and anything else the full length. On 1920 by 1080, 5 gives 96 pixels, -40 gives 40, and 100
    // gives 1920.
    const int32_t arm = size < 0 ? -size : 2 <= size && size <= 99 ? screen * size / 100 : screen;
    const auto [x, y] = window.pixel;
    const POINT across[] = {{std::max(0, x - arm), y}, {std::min(window.width, x + arm), y}};
    const POINT up[] = {{x, std::max(0, y - arm)}, {x, std::min(window.height + 1, y + arm)}};
    for (const auto& line : {across, up}) {
        Polyline(dc, line, 2);
        window.touched.AddLine(line[0], line[1]);
    }
}

/// What a click would pick, or the window that selects.
static void DrawSelecting(QmWindow& window, HDC dc, COLORREF color) {
    const auto [x, y] = window.pixel;
    if (window.select_state == SelectWindow) {
        // The corner is kept as a point of the drawing, so it stays in its place there when the
        // view moves.
        const POINT corner = window.view->PointToPixel(window.corner);
        const RECT box{std::min(corner.x, x), std::min(corner.y, y), std::max(corner.x, x), std::max(corner.y, y)};
        ViewDrawSelectionWindow(dc, box, window.cursor.x <= window.corner.x, color);
        // The right and bottom of a RECT lie outside it, so one more pixel is needed to take in
        // the frame's last column and row.
        window.touched.AddBox({box.left, box.top, box.right + 1, box.bottom + 1});
    } else if (window.select_state == SelectPick || window.shows_pickbox) {
        DispDrawSquareMarker(Options->pick_box, dc, x, y, false);
        window.touched.AddSquare(window.pixel, Options->pick_box);
    }
}

/// A small circle around the point that the next one refers to.
static void DrawBasePoint(QmWindow& window, HDC dc) {
    if (!window.view || !window.base.is_set) return;
    const POINT at = window.view->PointToPixel(window.base.point);
    const QmPaintTool outline(dc, GetStockObject(NULL_BRUSH));
    // Ellipse leaves out the right and bottom edges, so -3 and +4 give a circle seven pixels wide
    // with the point at its centre.
    Ellipse(dc, at.x - 3, at.y - 3, at.x + 4, at.y + 4);
    window.touched.AddSquare(at, 3);
}

/// What the cursor has caught.
static void DrawCaught(QmWindow& window, HDC dc, COLORREF color) {
    const QmDbView& view = *window.view;
    const QmCaught& caught = window.caught;
    if (ViewWndGetSnapModes(window) && Options->snap_aperture_box) {
        ViewDrawApertureBox(dc, window.pixel, Options->snap_aperture_size);
        window.touched.AddSquare(window.pixel, Options->snap_aperture_size);
    }
    if (caught.follows) {
        // Only this copy is extended, to measure what has been touched. The drawing call gets the
        // ray as it was caught.
        CGeLine ray = caught.ray;
        ray.Extend(0, std::max(view.visible_box.GetWidth(), view.visible_box.GetHeight()));
        view.DrawDottedRay(dc, caught.ray.start, caught.ray.end, color);
        window.touched.AddLine(view.PointToPixel(ray.start), view.PointToPixel(ray.end));
    }
    // A ray followed without an intersection has kind 0 and gets no marker.
    if (caught.kind && Options->snap_mark) {
        const POINT at = view.PointToPixel(caught.point);
        ViewDrawSnapMarker(dc, at, caught.kind, Options->snap_mark_size, Options->snap_mark_color, false);
        window.touched.AddSquare(at, Options->snap_mark_size + 2);
    }
}

static void DrawCommand(QmWindow& window, HDC dc) {
    QmCommand& command = *window.command;
    if (command.selecting) return command.CursorPrompt(u"SELECT_OBJECTS");
    if (command.cursor) SetCursor(command.cursor);
    command.pixel = window.pixel;
    command.OnMouseMove(dc, window.cursor);
    // Unless the command keeps track of where it draws, the whole window has to be restored before
    // the next overlay.
    if (!command.tells_where) window.touched.AddAll();
    DrawBasePoint(window, dc);
}

static void DrawCursorPrompt(QmWindow& window, HDC dc) {
    const std::u16string& text = window.cursor_prompt;
    const HGDIOBJ font = SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SetTextColor(dc, RGB(0, 0, 0));
    SetBkColor(dc, RGB(255, 255, 200));
    SetBkMode(dc, OPAQUE);
    SetTextAlign(dc, TA_LEFT | TA_TOP);
    const int length = static_cast<int>(text.size());
    SIZE size{};
    GetTextExtentPoint32W(dc, text.data(), length, &size);
    // On the other side of the cursor where the window ends.
    const auto place = [](int32_t cursor, int32_t apart, int32_t extent, int32_t end) {
        // In a window 800 wide, a text of 100 goes to 618 for a cursor at 600. At 700 it would end
        // at 818, so it goes before the cursor, to 582. Where neither side has room it is pushed
        // against the end, but never below 0.
        const int32_t behind = cursor + apart, before = cursor - apart - extent;
        return behind + extent <= end ? behind : before >= 0 ? before : std::max(0, end - extent);
    };
    const POINT at{place(window.pixel.x, 18, size.cx, window.width), place(window.pixel.y, 16, size.cy, window.height)};
    TextOutW(dc, at.x, at.y, text.data(), length);
    // Letters may reach a little beyond their places.
    window.touched.AddBox({at.x - 2, at.y - 2, at.x + size.cx + 2, at.y + size.cy + 2});
    SelectObject(dc, font);
}

void DrawMouseOverlay(QmWindow& window) {
    if (!window.IsLive() || !window.view || !window.picture || window.dc || window.mouse_away) return;
    const HDC screen = GetDC(window.hwnd);
    // The last overlay is taken away first, by way of window.touched. Everything drawn below has
    // to add its place there, or it stays on the screen as a trace.
    ShowPicture(window, screen);
    window.dc = screen;
    {
        const COLORREF color = window.view->GetColor(ColorCursor);
        const QmPaintTool pen(screen, CreatePen(PS_SOLID, 1, color));
        const bool crosshair = Options->cursor_cross && !(window.command && window.command->hides_crosshair);
        if (crosshair && window.select_state != SelectWindow) DrawCrosshair(window, screen);
        DrawSelecting(window, screen, color);
        if (window.drag) DrawDraggedGrips(window, screen);
        ViewDrawDraggedViewport(window, screen);
        if (window.command && !window.command->done) DrawCommand(window, screen);
        // Asked again because a command that ran just before may have left the window without a
        // view.
        if (window.view) DrawCaught(window, screen, color);
        if (!window.cursor_prompt.empty()) DrawCursorPrompt(window, screen);
    }
    window.dc = nullptr;
    ReleaseDC(window.hwnd, screen);
    if (std::exchange(window.paint_again, false)) ViewWndRedraw(window);
}

void TellHostOfMove(QmWindow& window, int32_t buttons, uint32_t keys) {
    if (!HostEvents.MouseMove.callback || !window.view) return;
    // Nothing is drawn that could not be taken away again.
    const bool shown = window.IsLive() && window.picture && !window.dc && !window.mouse_away;
    // The host is told of the move even when nothing may be drawn, then with a null device
    // context.
    const HDC screen = shown ? GetDC(window.hwnd) : nullptr;
    {
        const QmPaintTool pen(screen, CreatePen(PS_SOLID, 1, window.view->GetColor(ColorCursor)));
        // Declared after the pen and inside the braces, so it ends first, and both end before the
        // device context is released.
        const QmHostDrawing drawing(window, screen);
        FireWndMouse(HostEvents.MouseMove, window, buttons, window.pixel, keys);
    }
    // Goes by the answer from before the call, so that GetDC and ReleaseDC stay paired whatever
    // the host changes meanwhile.
    if (shown) ReleaseDC(window.hwnd, screen);
}

QmHostDrawing::QmHostDrawing(QmWindow& window, HDC dc) : window(window), view(window.view) {
    // The window must have a view here. Clearing host_draws lets the destructor tell whether it
    // was set in between.
    view->default_dc = dc;
    view->host_draws = false;
}

QmHostDrawing::~QmHostDrawing() {
    // The window may show another view by now, or none.
    const bool is_there = window.view == view;
    if (is_there) view->default_dc = nullptr;
    // The old view is not read once the window has another one. The whole window then counts as
    // touched.
    if (!is_there || view->host_draws) window.touched.AddAll();
}
