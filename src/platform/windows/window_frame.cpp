// window_frame.cpp: draws borders and scroll bars, and turns what the mouse does there into scroll messages.
#include "platform/windows/window_frame.h"

#include "platform/graphics/look.h"
#include "platform/windows/message.h"
#include "platform/windows/window.h"
#include "platform/windows/window_paint.h"

#include <algorithm>

namespace {

// Splits a window's place into border, scroll bars and client area, draws the first two as
// coloured rectangles and turns presses on them into WM_HSCROLL and WM_VSCROLL. Drawing, hit
// testing and dragging take their measures from GetBarShape, so what is seen and what is hit
// agree. A press fills `held`, which DragFrame, the repeat timer and ReleaseFrame then work from
// until ForgetFrame empties it. A scroll message does not move the bar by itself: the window
// answers it with SetScrollInfo, while a dragged thumb follows `track` in the meantime.
constexpr int ShortestThumb = 8;
// The first is the wait after the press, the second the pace from then on; RepeatScroll changes
// from one to the other.
constexpr UINT FirstRepeat = 400, NextRepeat = 50;  // milliseconds

struct Edge {
    COLORREF top_left, bottom_right;
};
const Edge Border = {RGB(100, 100, 100), RGB(100, 100, 100)}, Sunken = {RGB(160, 160, 160), RGB(255, 255, 255)},
           SunkenInside = {RGB(105, 105, 105), RGB(227, 227, 227)};

/// Around a control: its line, or the ring of the focus.
std::vector<Edge> GetControlEdges(const WindowRecord& window) {
    // Apart from this empty case there are two edges whatever the state. LayOutFrame counts them,
    // so a change of focus or of usability alters colours but leaves the client area where it was.
    if (IsFramedByScreen(window) || !(window.style & WS_BORDER || window.ex_style & WS_EX_CLIENTEDGE)) return {};
    if (!IsUsable(window)) return {{Look::SoftLine, Look::SoftLine}, {Look::Face, Look::Face}};
    if (GetFocus() == window.handle || IsChild(window.handle, GetFocus()))
        return {{Look::Accent, Look::Accent}, {Look::Accent, Look::Accent}};
    return {{Look::Line, Look::Line}, {Look::Field, Look::Field}};
}

/// From the outside to the inside, each one pixel wide.
std::vector<Edge> GetEdges(const WindowRecord& window) {
    if (window.control) return GetControlEdges(window);
    std::vector<Edge> edges;
    if (window.ex_style & WS_EX_CLIENTEDGE) edges = {Sunken, SunkenInside};
    if (window.ex_style & WS_EX_STATICEDGE) edges.push_back(Sunken);
    if (window.style & WS_BORDER && !IsFramedByScreen(window)) edges.push_back(Border);
    return edges;
}

/// One scroll bar, measured along its length.
struct BarShape {
    RECT rect{};  ///< in the window
    bool vertical = false;
    // `arrow` is the length of one end, `thumb` the distance from the bar's start to the thumb,
    // and `room` how many pixels the thumb can travel. A `thumb_length` of 0 means that there is
    // nothing to scroll.
    int length = 0, arrow = 0, thumb = 0, thumb_length = 0, room = 0;

    RECT GetPart(int from, int to) const {
        return vertical ? RECT{rect.left, rect.top + from, rect.right, rect.top + to}
                        : RECT{rect.left + from, rect.top, rect.left + to, rect.bottom};
    }
    int Along(POINT at) const { return vertical ? at.y - rect.top : at.x - rect.left; }
};

// The position at which the last page is in view: 0 to 99 with a page of 10 ends at 90, and
// without a page at 99. A page longer than the range gives the minimum, so the result can serve as
// an upper bound for clamping.
int GetLastPosition(const ScrollBar& bar) {
    return static_cast<int>(std::max<int64_t>(bar.minimum, int64_t{bar.maximum} - std::max(bar.page - 1, 0)));
}

/// What the pointer holds.
struct {
    // Null when nothing is held. It has to be compared first, since 0 in the next two fields is
    // also a valid bar and a valid code.
    HWND window = nullptr;
    int bar = 0, code = 0;
    int grip = 0;  ///< thumb: from its start to the pointer
    // On the screen, not in the window, and kept up to date for arrows and pages too.
    POINT pointer{};
} held;

bool IsThumbHeld(const WindowRecord& window, int bar) {
    return held.window == window.handle && held.bar == bar && held.code == SB_THUMBTRACK;
}

BarShape GetBarShape(const WindowRecord& window, int which) {
    BarShape shape;
    shape.vertical = which == SB_VERT;
    const RECT& client = window.client;
    // Bars lie just outside the client area, so LayOutFrame has to have run since the last change
    // of size or style.
    if (shape.vertical)
        shape.rect = {client.right, client.top, client.right + ScrollBarWidth, client.bottom};
    else
        shape.rect = {client.left, client.bottom, client.right, client.bottom + ScrollBarWidth};
    shape.length = shape.vertical ? GetHeight(shape.rect) : GetWidth(shape.rect);
    // In a short bar the arrows share the length instead of overlapping: 20 pixels give two arrows
    // of 10 and no trough.
    shape.arrow = std::min(ScrollBarWidth, shape.length / 2);

    const ScrollBar& bar = window.bars[which];
    const int64_t range = int64_t{bar.maximum} - bar.minimum + 1, last = GetLastPosition(bar);
    const int trough = shape.length - 2 * shape.arrow;
    shape.thumb = shape.arrow;
    // Returning here leaves `thumb_length` at 0, which the callers take as a bar that cannot be
    // used. It also keeps the division below from a zero divisor.
    if (bar.disabled || last == bar.minimum || trough <= ShortestThumb) return shape;
    shape.thumb_length =
        bar.page ? std::max<int>(trough * bar.page / range, ShortestThumb) : std::min(ScrollBarWidth, trough / 2);
    shape.room = trough - shape.thumb_length;
    const int position = IsThumbHeld(window, which) ? bar.track : bar.position;
    // With a range of 0 to 99, a page of 10 and a trough of 200, the thumb is 20 long and has 180
    // to travel. Position 45 of 90 then puts it 90 pixels behind the arrow. The product is taken
    // in 64 bits because positions may be large.
    shape.thumb += static_cast<int>(int64_t{shape.room} * (position - bar.minimum) / (last - bar.minimum));
    return shape;
}

bool HasBar(const WindowRecord& window, int which) {
    return window.style & (which == SB_VERT ? WS_VSCROLL : WS_HSCROLL);
}

using Rects = std::vector<ColoredRect>;

// Four strips, 1, 3, 5 and 7 pixels long, make a triangle around the middle of the end piece.
// Forward, the tip lies at +2 and the base at -1; backward, the tip lies at -1 and the base at +2.
void DrawArrow(Rects& out, const BarShape& shape, bool forward, COLORREF color) {
    const RECT place =
        forward ? shape.GetPart(shape.length - shape.arrow, shape.length) : shape.GetPart(0, shape.arrow);
    const int x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
    for (int i = 0; i < 4; ++i) {
        const int at = forward ? 2 - i : i - 1;
        out.push_back(
            {shape.vertical ? RECT{x - i, y + at, x + i + 1, y + at + 1} : RECT{x + at, y - i, x + at + 1, y + i + 1},
             color});
    }
}

void DrawBar(Rects& out, const WindowRecord& window, int which) {
    const BarShape shape = GetBarShape(window, which);
    out.push_back({shape.rect, Look::Face});
    const bool usable = shape.thumb_length && IsUsable(window);
    const COLORREF arrow = usable ? Look::DimText : Look::SoftLine;
    DrawArrow(out, shape, false, arrow);
    DrawArrow(out, shape, true, arrow);
    // Without a thumb the trough stays empty between two pale arrows.
    if (!shape.thumb_length) return;
    constexpr int inset = 3;
    RECT thumb = shape.GetPart(shape.thumb, shape.thumb + shape.thumb_length);
    (shape.vertical ? thumb.left : thumb.top) += inset;
    (shape.vertical ? thumb.right : thumb.bottom) -= inset;
    out.push_back({thumb, !usable ? Look::SoftLine : IsThumbHeld(window, which) ? Look::Line : Look::Thumb});
}

// The code goes into the low word and the position into the high one, which holds 16 bits: 70000
// arrives as 4464. A window with longer ranges has to ask GetScrollInfo for SIF_TRACKPOS. The
// handler runs before this returns and may destroy the window, so callers must not use its record
// afterwards.
void SendScroll(int code, int position) {
    const WPARAM what = static_cast<uint32_t>(position & 0xFFFF) << 16 | code;
    SendMessageW(held.window, held.bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, what, 0);
}

/// The part under the pointer, -1 for none.
int FindPart(const WindowRecord& window, int which, POINT at) {
    // A bar without a thumb has no parts, not even its arrows. The comparisons below build on each
    // other: what comes before the thumb is a page up because the arrow was ruled out already.
    const BarShape shape = GetBarShape(window, which);
    const int along = shape.Along(at);
    if (at.x < shape.rect.left || at.y < shape.rect.top || at.x >= shape.rect.right || at.y >= shape.rect.bottom ||
        !shape.thumb_length)
        return -1;
    if (along < shape.arrow) return SB_LINEUP;
    if (along >= shape.length - shape.arrow) return SB_LINEDOWN;
    if (along < shape.thumb) return SB_PAGEUP;
    return along < shape.thumb + shape.thumb_length ? SB_THUMBTRACK : SB_PAGEDOWN;
}

POINT GetPointIn(HWND window, POINT screen) {
    RECT place{};
    GetWindowRect(window, &place);
    return {screen.x - place.left, screen.y - place.top};
}

/// An arrow or a page keeps scrolling while it is held, until the thumb has come to the pointer.
void RepeatScroll(HWND window, UINT, uintptr_t timer, DWORD) {
    const WindowRecord* const record = FindWindowRecord(window);
    if (held.window != window || !record) return;
    // The same id replaces the timer of 400 ms by one of 50. This comes before the message, whose
    // handler may end the hold and kill the timer; set afterwards, it would run on.
    SetTimer(window, timer, NextRepeat, RepeatScroll);
    if (FindPart(*record, held.bar, GetPointIn(window, held.pointer)) == held.code) SendScroll(held.code, 0);
}

// An address, so that it stays clear of the small numbers a window picks for its own timers.
// Starting and killing must use the same id.
uintptr_t GetRepeatTimer() { return reinterpret_cast<uintptr_t>(&held); }

// The mean of two colours, channel by channel. The mask drops the bit that the shift carries over
// from the neighbouring channel; 100 and 200 give 50 + 100 = 150, and no sum exceeds 254.
constexpr COLORREF Mix(COLORREF a, COLORREF b) { return (a >> 1 & 0x7F7F7F) + (b >> 1 & 0x7F7F7F); }

/// As round as those of buttons.
void SoftenCorners(Rects& rects, int width, int height) {
    // Needs the edges in `rects` already, as the first one gives the colour of the line. The
    // corner pixels are appended because FillFrame lets later rectangles cover earlier ones.
    const COLORREF line = rects.front().color;
    for (const int x : {0, width - 1})
        for (const int y : {0, height - 1}) {
            const int dx = x ? -1 : 1, dy = y ? -1 : 1;
            rects.push_back({{x, y, x + 1, y + 1}, Look::Face});
            rects.push_back({{x + dx, y, x + dx + 1, y + 1}, Mix(line, Look::Face)});
            rects.push_back({{x, y + dy, x + 1, y + dy + 1}, Mix(line, Look::Face)});
            rects.push_back({{x + dx, y + dy, x + dx + 1, y + dy + 1}, line});
        }
}

}  // namespace

void LayOutFrame(WindowRecord& window) {
    const int edge = static_cast<int>(GetEdges(window).size());
    const int width = GetWidth(window.place), height = GetHeight(window.place);
    RECT& client = window.client;
    client = {std::min(edge, width), std::min(edge, height), std::max(width - edge, edge),
              std::max(height - edge, edge)};
    // A bar takes its 17 pixels from the client area: 100 wide with two edges gives 2 to 98, and
    // with a bar 2 to 81. If there is less, the client area becomes empty but not negative.
    if (HasBar(window, SB_VERT)) client.right = std::max(client.right - ScrollBarWidth, client.left);
    if (HasBar(window, SB_HORZ)) client.bottom = std::max(client.bottom - ScrollBarWidth, client.top);
    // For windows narrower than their border: with a width of 1 and two edges, left is 1 and right
    // 2, which this brings back to 1.
    client.right = std::min(client.right, std::max(width, client.left));
    client.bottom = std::min(client.bottom, std::max(height, client.top));
}

void DrawFrame(WindowRecord& window) {
    Rects rects;
    RECT rect{0, 0, GetWidth(window.place), GetHeight(window.place)};
    for (const Edge& edge : GetEdges(window)) {
        rects.insert(rects.end(), {{{rect.left, rect.top, rect.right, rect.top + 1}, edge.top_left},
                                   {{rect.left, rect.top, rect.left + 1, rect.bottom}, edge.top_left},
                                   {{rect.left, rect.bottom - 1, rect.right, rect.bottom}, edge.bottom_right},
                                   {{rect.right - 1, rect.top, rect.right, rect.bottom}, edge.bottom_right}});
        // The next edge goes inside this one. After the loop `rect` is what the border leaves
        // free, which bounds the corner between two bars.
        rect = {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
    }
    if (window.control && !rects.empty()) SoftenCorners(rects, GetWidth(window.place), GetHeight(window.place));
    const bool across = HasBar(window, SB_HORZ), down = HasBar(window, SB_VERT);
    if (across) DrawBar(rects, window, SB_HORZ);
    if (down) DrawBar(rects, window, SB_VERT);
    if (across && down)
        rects.push_back({{window.client.right, window.client.bottom, rect.right, rect.bottom}, Look::Face});
    if (!rects.empty()) FillFrame(window, rects);
}

// ---- The mouse on scroll bars

void PressFrame(HWND handle, POINT at) {
    WindowRecord* const window = FindWindowRecord(handle);
    for (int which : {SB_HORZ, SB_VERT}) {
        const int part = HasBar(*window, which) ? FindPart(*window, which, at) : -1;
        if (part < 0) continue;
        const BarShape shape = GetBarShape(*window, which);
        ScrollBar& bar = window->bars[which];
        // A thumb released without having moved thus reports the position it had.
        bar.track = bar.position;
        // The grip keeps the thumb from jumping to the pointer: pressed at 112 with the thumb
        // starting at 107, it stays 5 pixels ahead.
        held = {handle, which, part, shape.Along(at) - shape.thumb, GetInputState().pointer};
        GetPresenter().HoldPointer(GetTopLevel(window)->handle);
        InvalidateFrame(*window);
        // A thumb scrolls when it is dragged; arrows and pages scroll at once and then by the
        // timer.
        if (part == SB_THUMBTRACK) return;
        SetTimer(handle, GetRepeatTimer(), FirstRepeat, RepeatScroll);
        return SendScroll(part, 0);
    }
}

void DragFrame(POINT screen) {
    // Stored before the test for the thumb, since RepeatScroll needs to know whether the pointer
    // is still on the held part.
    held.pointer = screen;
    WindowRecord* const window = FindWindowRecord(held.window);
    if (!window || held.code != SB_THUMBTRACK) return;
    const BarShape shape = GetBarShape(*window, held.bar);
    ScrollBar& bar = window->bars[held.bar];
    const int start = std::clamp(shape.Along(GetPointIn(held.window, screen)) - held.grip - shape.arrow, 0, shape.room);
    const int64_t span = int64_t{GetLastPosition(bar)} - bar.minimum;
    // Rounded to the nearest position: with 180 pixels for 90 positions, pixel 91 gives (8190 +
    // 90) / 180 = 46. Without room the thumb stays at the minimum.
    const int position =
        bar.minimum + (shape.room ? static_cast<int>((start * span + shape.room / 2) / shape.room) : 0);
    if (position == bar.track) return;
    // Set before the message, so that a handler asking for SIF_TRACKPOS gets the new position in
    // full.
    bar.track = position;
    InvalidateFrame(*window);
    SendScroll(SB_THUMBTRACK, position);
}

void ReleaseFrame(POINT screen) {
    DragFrame(screen);
    // ForgetFrame empties `held`, but the last message still needs the window and the bar.
    // SendScroll reads `held` itself and so has to come before ForgetFrame. The record is looked
    // up after the drag, whose handler may have destroyed the window.
    const auto was = held;
    WindowRecord* window = FindWindowRecord(was.window);
    if (was.code == SB_THUMBTRACK && window) SendScroll(SB_THUMBPOSITION, window->bars[was.bar].track);
    ForgetFrame(was.window);
    SendMessageW(was.window, was.bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, SB_ENDSCROLL, 0);
}

bool IsFrameHeld() { return held.window; }

void ForgetFrame(HWND handle) {
    // Another window that goes must not end this hold.
    if (!handle || held.window != handle) return;
    held = {};
    KillTimer(handle, GetRepeatTimer());
    GetPresenter().HoldPointer(nullptr);
    // Drawn again because the thumb loses its held colour and returns from `track` to the position
    // that the window has set.
    if (WindowRecord* const window = FindWindowRecord(handle)) InvalidateFrame(*window);
}

// ---- Scroll positions

int SetScrollInfo(HWND handle, int which, const SCROLLINFO* info, BOOL redraw) {
    WindowRecord* const window = FindWindowRecord(handle);
    const bool is_control = which == SB_CTL;
    if (window && is_control) which = HasBar(*window, SB_VERT) ? SB_VERT : SB_HORZ;
    if (!window || !info || (which != SB_HORZ && which != SB_VERT)) return 0;
    ScrollBar& bar = window->bars[which];
    if (info->fMask & SIF_RANGE) bar.minimum = info->nMin, bar.maximum = std::max(info->nMin, info->nMax);
    // A page beyond the range of int would otherwise turn negative.
    if (info->fMask & SIF_PAGE) bar.page = static_cast<int>(std::min<UINT>(info->nPage, INT32_MAX));
    if (info->fMask & SIF_POS) bar.position = info->nPos;
    // Done whatever the mask says, since a new range or page can leave the old position outside:
    // at 90 with a page of 10, a new maximum of 49 brings it to 40.
    bar.position = std::clamp(bar.position, bar.minimum, GetLastPosition(bar));

    const bool needed = GetLastPosition(bar) > bar.minimum;
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) {
        bar.disabled = !needed;
        // A bar with nothing to scroll is greyed when asked for, else it goes until there is.
        if (needed != HasBar(*window, which) && !(info->fMask & SIF_DISABLENOSCROLL) && !is_control) {
            // The two differ here, so flipping the bit shows a missing bar or hides one that is
            // not needed. The position is read before ChangeFrame, and the record is not touched
            // after it.
            window->style ^= which == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
            const int position = bar.position;
            ChangeFrame(handle);
            return position;
        }
    }
    if (redraw) InvalidateFrame(*window);
    return bar.position;
}

BOOL GetScrollInfo(HWND handle, int which, SCROLLINFO* info) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (window && which == SB_CTL) which = HasBar(*window, SB_VERT) ? SB_VERT : SB_HORZ;
    if (!window || !info || (which != SB_HORZ && which != SB_VERT)) return false;
    const ScrollBar& bar = window->bars[which];
    if (info->fMask & SIF_RANGE) info->nMin = bar.minimum, info->nMax = bar.maximum;
    if (info->fMask & SIF_PAGE) info->nPage = bar.page;
    if (info->fMask & SIF_POS) info->nPos = bar.position;
    // The full position under a dragged thumb, without the 16-bit limit of the scroll messages.
    if (info->fMask & SIF_TRACKPOS) info->nTrackPos = IsThumbHeld(*window, which) ? bar.track : bar.position;
    return true;
}
