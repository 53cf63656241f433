/*
 * Carries a drawing window from its creation through changes of view, size and scroll position to
 * its deletion. The list `Windows` holds each QmWindow from constructor to destructor, and lets
 * one window find the others that show the same drawing. Changes usually end in ViewWndRedraw,
 * which only invalidates; painting follows with the messages. The host hears of events in the
 * middle of some functions and may change the window there, so what was true before has to be
 * tested again afterwards.
 */
#include "view/window.h"

#include "database/block_table.h"
#include "database/drawing.h"
#include "database/leaving.h"
#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/lasting.h"
#include "foundation/lifetime.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/module.h"
#include "platform/windows/message.h"
#include "view/command.h"
#include "view/tabs.h"
#include "view/window_messages.h"

#include <algorithm>
#include <cmath>
#include <utility>

/* From the host's wish for a window to its end. */

static constinit KwLasting<std::vector<QmWindow*>> Windows;

static constexpr char16_t ClassName[] = u"ClassQmWindow2";

// The scroll bars are settled here for good: ViewWndShowScrollBars fills in only those whose style
// it finds.
static DWORD GetStyle(int32_t flags) {
    return WS_CHILD | WS_VISIBLE | (flags & WndScrollX ? WS_HSCROLL : 0) | (flags & WndScrollY ? WS_VSCROLL : 0) |
           (flags & WndThinBorder ? WS_BORDER : 0);
}

static DWORD GetExStyle(int32_t flags) {
    return (flags & WndSunkenEdge ? WS_EX_CLIENTEDGE : 0) | (flags & WndStaticEdge ? WS_EX_STATICEDGE : 0);
}

// The other constructor delegates to this one, so a window is in the list before the rest of its
// setup runs.
QmWindow::QmWindow() : CKwHandled(SignWindow) { Windows->push_back(this); }

QmWindow::QmWindow(HWND parent, int32_t flags, const RECT& place) : QmWindow() {
    KnowWindowClass(ClassName, DrawingWndProc, CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS);
    ViewWndSetIdleText(*this, {});
    ViewWndResetSelectState(*this);
    CmdCreateCommands(*this);
    hwnd = CreateWindowExW(GetExStyle(flags), ClassName, u"", GetStyle(flags), place.left, place.top,
                           place.right - place.left, place.bottom - place.top, parent, nullptr, nullptr, nullptr);
    // Messages sent during CreateWindowExW, the first size among them, came before this pointer
    // was there. That is why the client size is read separately below.
    SetWindowLongPtrW(hwnd, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    ReadClientSize();
    if (!(flags & WndTabs) || !hwnd) return;
    ViewWndCreateTabs(*this);
    // `place` is the whole room. The window was created to fill it and now shrinks to leave space
    // for tabs and frame.
    ViewWndResize(*this, place);
}

QmWindow::~QmWindow() {
    CloseWindows();
    std::erase(*Windows, this);
    DeleteObject(picture);
}

void QmWindow::CloseWindows() {
    ViewWndDestroyTabs(*this);
    // DestroyWindow still sends messages. With the pointer cleared first, they can no longer lead
    // to this object.
    SetWindowLongPtrW(hwnd, GWLP_USERDATA, 0);
    DestroyWindow(hwnd);
}

// Ends the window for the host and the user but does not free the object here, since callers
// further up may still be using it.
void QmWindow::Delete() {
    const QmWindowUse use(*this);
    deleted = true;
    KwFrame::EndObject(this);
    SetHandleWord(0);
    // The command stops and the block is left while the view is still set: without a view
    // IsEditingBlock answers false and the block would stay open.
    if (command) command->Stop();
    // Nobody else could end that.
    if (IsEditingBlock()) ViewWndLeaveBlock(*this);
    view = nullptr;
    // Comes after the view is cleared, so the property window no longer finds anything of it.
    PropWndRefresh(*this);
    CloseWindows();
}

void QmWindow::ReadClientSize() {
    RECT client{};
    GetClientRect(hwnd, &client);
    // The client area starts at 0, 0, so right and bottom are its size.
    width = client.right;
    height = client.bottom;
    FitView();
}

void QmWindow::FitView() {
    // A window without an area, such as a minimized one, keeps the view's last size. An equal size
    // is skipped, as SetPixelSize would also reset the pixel origin.
    if (view && width > 0 && height > 0 && (view->pixel_width != width || view->pixel_height != height))
        view->SetPixelSize(width, height);
}

QmDrawing* QmWindow::GetDrawing() const { return view ? view->drawing : nullptr; }
QmDbBlock* QmWindow::GetBlock() const { return view ? view->block : nullptr; }
// The flag alone is not enough: the block in the view must also be one of the user's, and not a
// model or paper.
bool QmWindow::IsEditingBlock() const { return block_edit && GetBlock() && GetBlock()->type == BlockUser; }
// An id of 0 stands for no block, both in what was painted and in what is set.
bool QmWindow::ShowsItsBlock() const { return painted.block == (GetBlock() ? GetBlock()->id : 0); }
double QmWindow::GetPixelSize() const { return view ? view->units_per_pixel : 0; }

/* What it shows. */

/// The tabs may have to follow.
static void FillTabs(QmWindow& window) {
    if (QmViewTabs* const tabs = QmViewTabs::Find(window)) tabs->Fill();
}

/// Who looks on from another window may go without an end to the work.
static bool IsEditedElsewhere(const QmDbView& view, const QmWindow& window) {
    // The window itself does not count, nor do those that only look on.
    return std::any_of(Windows->begin(), Windows->end(), [&](const QmWindow* other) {
        return other != &window && other->view == &view && other->IsEditingBlock();
    });
}

// Null takes the view away. What belongs to the old view, its grips, preview and block editing,
// ends first, while window.view still points to it.
void ViewWndSetView(QmWindow& window, QmDbView* view) {
    ViewWndDropGrips(window);
    ViewWndEndPrintPreview(window);
    if (view && window.view && !IsEditedElsewhere(*window.view, window)) ViewWndLeaveBlock(window);
    // The host may have heard of that, or of a view just made, and deleted it.
    if (view && view->IsGone()) return;
    window.view = view;
    if (view) view->Refresh();
    // The view may last have been shown in a window of another size.
    window.FitView();
    // The host hears of each of these, and may want another one.
    const auto shows_it = [&] { return view && window.view == view; };
    if (shows_it() && window.HasFocus()) view->drawing->SetActiveView(view);
    // Runs even if the host has chosen another view meanwhile, since Fill goes by what the window
    // shows now.
    FillTabs(window);
    if (shows_it()) HostEvents.SelectView.Fire(KwToHandle(&window), KwToHandle(view));
    ViewWndRefreshCmdwin(window);
    ViewWndUpdateScrollBars(window);
    ViewWndRedraw(window);
}

// To be called while the drawing or record still exists, so that no window keeps a pointer to it.
// If everything goes, the windows are left without a view; if one view goes, those that showed it
// turn to the first in the table.
void ViewLetGo(const QmLeaving& leaving) {
    for (QmWindow* const window : *Windows) {
        if (window->GetDrawing() != &leaving.drawing) continue;
        QmViewTabs* const tabs = QmViewTabs::Find(*window);
        if (tabs && leaving.IsAll()) tabs->Clear();
        if (tabs && leaving.record && leaving.record->kind == TableView) tabs->Drop(leaving.record->id);
        // Windows on other views of the drawing stop here; they have only lost a tab.
        if (!leaving.IsAll() && window->view != leaving.record) continue;
        window->view = leaving.IsAll() ? nullptr : leaving.drawing.views->GetFirst();
        if (tabs && window->view) tabs->Show(window->view->id);
        window->drag = {};
        window->print_preview = false;
        window->FitView();
        ViewWndRedraw(*window);
    }
}

void ViewWndResize(QmWindow& window, const RECT& around) {
    if (!window.IsLive()) return;
    // The tabs and the frame take their share first, and the drawing window gets the rest. Only
    // then is the client size right for the view, and the view for the scroll bars.
    const RECT place = ViewWndPlaceTabs(window, around);
    MoveWindow(window.hwnd, place.left, place.top, place.right - place.left, place.bottom - place.top, false);
    window.ReadClientSize();
    ViewWndUpdateScrollBars(window);
    ViewWndRedraw(window);
}

void ViewWndSetFocus(QmWindow& window) {
    if (window.IsLive() && !window.HasFocus()) {
        SetFocus(window.hwnd);
        ViewWndShowBuffer(window);
    }
    // Happens even if the window already had the focus.
    ViewWndResetSelectState(window);
}

void ViewWndTakeKey(QmWindow* window, HWND from, WPARAM key, LPARAM data) {
    const std::u16string text = GetKeyText(from, key);
    // Enter, Escape and keys that give a visible character go on to the drawing window. A space
    // does not, as it is not greater than itself.
    const bool is_typed = key == VK_RETURN || key == VK_ESCAPE || (!text.empty() && text[0] > u' ');
    if (window && is_typed) PassKeyOn(window->hwnd, key, data);
}

QmWindow* ViewFindWndOfLine(HWND command_line) {
    const auto uses = [=](const QmWindow* window) { return window->command_line == command_line; };
    const auto found = std::find_if(Windows->begin(), Windows->end(), uses);
    return found != Windows->end() ? *found : nullptr;
}

// A running command decides whether picking is on; without one it is the user's option.
void ViewWndResetSelectState(QmWindow& window) {
    const bool picks = window.command ? window.command->selecting : Options->auto_select;
    window.select_state = picks ? SelectPick : SelectNothing;
}

// Brings the transform up to date and invalidates the window, and with it those others whose
// picture is older than the drawing.
void ViewWndRedraw(QmWindow& window) {
    if (!window.IsLive()) return;
    if (window.view) window.view->UpdateTransform();
    // The others follow when the drawing has changed, but not whenever this one is zoomed.
    const QmDrawing* const drawing = window.GetDrawing();
    const auto has_changed = [=](const QmWindow& other) {
        // A window is behind if the drawing's change count differs from the one it painted, or if
        // it painted another block.
        return drawing && other.GetDrawing() == drawing &&
               !(other.painted.changes == drawing->GetChanges() && other.ShowsItsBlock());
    };
    for (QmWindow* const one : *Windows) {
        if (one != &window && !has_changed(*one)) continue;
        // False leaves the old picture standing until the new one is painted over it, which avoids
        // flicker.
        InvalidateRect(one->hwnd, nullptr, false);
        PropWndRefresh(*one);
    }
}

// Expects a view. Its transform comes first, because the visible box compared below is derived
// from it. UpdateWindow then paints at once instead of waiting for the message.
void ViewWndCatchUp(QmWindow& window) {
    window.view->UpdateTransform();
    const bool is_current = window.ShowsItsBlock() && window.painted.box == window.view->visible_box;
    // What nobody sees is never painted.
    if (is_current || !IsWindowVisible(window.hwnd)) return;
    ViewWndShowScrollBars(window);
    ViewWndRedraw(window);
    UpdateWindow(window.hwnd);
}

void ViewWndEndPrintPreview(QmWindow& window) {
    // The flag is cleared before the redraw, and a second call finds it false and does nothing.
    if (std::exchange(window.print_preview, false)) ViewWndRedraw(window);
}

/* Scroll bars. */

/// In one direction; everything in pixels.
struct Extent {
    double range, page, position;
};

// With all from 0 to 1000, 200 to 500 shown and 0.5 units per pixel, the range is 2000, the page
// 600 and the position 400 of at most 1400. If everything is in sight, the position is half the
// range.
static Extent Measure(double all_from, double all_to, double from, double to, double pixel_size) {
    constexpr double most = 1e9;
    // The cap keeps the later conversion to 32 bits in range.
    const auto to_pixels = [=](double length) { return std::fmin(std::floor(length / pixel_size + 0.5), most); };
    const double range = to_pixels(all_to - all_from), page = to_pixels(to - from);
    const double position =
        range > page ? std::clamp(to_pixels(from - all_from), 0.0, range - page) : std::floor(range / 2);
    return {range, page, position};
}

void ViewWndShowScrollBars(QmWindow& window) {
    const QmDbView& view = *window.view;
    const CGeRect& shown = view.visible_box;
    // Joined with what is shown, so the range still covers the window when it looks beyond the
    // drawing.
    CGeRect all = shown;
    all.AddRect(view.GetExtents());
    const double unit = view.units_per_pixel;
    // From left to right and from top to bottom.
    const Extent extents[] = {Measure(all.xmin, all.xmax, shown.xmin, shown.xmax, unit),
                              Measure(-all.ymax, -all.ymin, -shown.ymax, -shown.ymin, unit)};
    // Messages tell of a thumb in 16 bits.
    int32_t factor = 1;
    while (std::max(extents[0].range, extents[1].range) / factor > UINT16_MAX) factor *= 2;
    const auto style = static_cast<DWORD>(GetWindowLongPtrW(window.hwnd, GWL_STYLE));
    for (const int bar : {SB_HORZ, SB_VERT}) {
        // The factor doubles until the larger range fits into 16 bits: 200000 needs 4 and is told
        // to the bar as 50000. Both bars share it.
        const auto scale = [=](double pixels) { return static_cast<int32_t>(pixels / factor); };
        const Extent& extent = extents[bar];
        // Stored before the style is looked at, and in the bar's own steps; ViewWndScroll
        // multiplies by the factor again.
        window.bars[bar] = {scale(extent.position), factor};
        if (!(style & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL))) continue;
        // SIF_DISABLENOSCROLL greys out a bar that is not needed. Hiding it would change the
        // client area and with it the view.
        const SCROLLINFO info{sizeof info,
                              SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
                              1,
                              scale(extent.range),
                              static_cast<UINT>(scale(extent.page)),
                              scale(extent.position),
                              0};
        SetScrollInfo(window.hwnd, bar, &info, true);
    }
}

// With synchronized zoom the other layouts of the drawing take over the box of this one. The host
// is told last.
void ViewWndUpdateScrollBars(QmWindow& window) {
    if (!window.view) return;
    QmDbView& view = *window.view;
    const CGeRect shown = view.visible_box;
    if (view.IsLayout() && view.drawing->header.sync_zoom)
        for (QmDbView* other = view.drawing->views->GetFirst(); other; other = other->GetNext()) {
            if (other == &view || !other->IsLayout()) continue;
            // Sets both boxes, of which the next line corrects one. If 200 by 100 was asked for
            // and a square window shows 200 by 200, a window of shape 2 to 1 would need 400 by 200
            // to hold that.
            other->SetViewBox(shown);
            // A window of another shape would show more each time.
            other->view_box = view.view_box;
        }
    ViewWndShowScrollBars(window);
    HostEvents.Zoom.Fire(KwToHandle(&window), shown.xmin, shown.ymin, shown.xmax, shown.ymax, view.units_per_pixel);
}

void ViewWndScroll(QmWindow& window, bool vertical, int32_t code, int32_t thumb) {
    // Relies on false and true being the same numbers as SB_HORZ and SB_VERT.
    const auto& bar = window.bars[vertical];
    const bool by_thumb = code == SB_THUMBPOSITION || code == SB_THUMBTRACK;
    // The way since the bar was last set, in pixels: from 100 to 110 with a factor of 4 is 40. For
    // lines and pages it stays 0, as OnScroll has steps of its own.
    const int32_t way = by_thumb ? (thumb - bar.position) * bar.factor : 0;
    ViewWndMoveView(window, vertical ? 3 : 2,
                    [=](QmDbView& view) { view.OnScroll(vertical, code, way, Options->realtime_scrollbar); });
}

/* Texts. */

static std::u16string DescribeVersion(std::u16string_view format) {
    const std::string built = __DATE__;
    return FormatText(format, KwEngine().base_name, KwEngine().version, std::u16string(built.begin(), built.end()),
                      GetLibraryPath());
}

// An empty text brings back the version. The redraw is needed only without a view, when the window
// is idle.
void ViewWndSetIdleText(QmWindow& window, std::u16string_view text) {
    window.idle_text = text;
    if (text.empty()) window.idle_text = DescribeVersion(u"%s version %s;Compiled at %s;Path: %s");
    if (!window.view) ViewWndRedraw(window);
}

int ViewWndAsk(QmWindow& window, std::u16string_view text, UINT type) {
    // The copy gives the text the closing zero that a string_view need not have.
    const int answer = MessageBoxW(window.hwnd, std::u16string(text).c_str(), KwEngine().base_name.c_str(), type);
    // The message box took the focus, and the drawing window gets it back whatever the answer.
    ViewWndSetFocus(window);
    return answer;
}

void ViewWndShowAbout(QmWindow& window) {
    ViewWndAsk(window, DescribeVersion(u"%s.DLL version %s\nCompiled at %s\nPath: %s"), MB_ICONINFORMATION);
    ViewWndRedraw(window);
}

/* Zooming and panning. */

void ViewWndZoomRect(QmWindow& window, const CGePoint& a, const CGePoint& b) {
    ViewWndMoveView(window, 0, [&](QmDbView& view) { view.ZoomRect(a.x, a.y, b.x, b.y); });
}

// Null instead of a point zooms about the center of the view.
void ViewWndZoomScale(QmWindow& window, double factor) {
    ViewWndMoveView(window, 0, [=](QmDbView& view) { view.Zoom(factor, nullptr); });
}

void ViewWndPan(QmWindow& window, double dx, double dy) {
    ViewWndMoveView(window, 0, [=](QmDbView& view) { view.Pan(dx, dy); });
}

// The base point of a block is left out of the extents here.
void ViewWndZoomExtents(QmWindow& window) {
    ViewWndMoveView(window, 0, [](QmDbView& view) { view.ZoomExtents(false); });
}
