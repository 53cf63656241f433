// window_paint.cpp: every top-level window is one picture in memory. What is drawn in its children goes into the same
// pixels, cut off where other windows lie.
#include "platform/windows/window_paint.h"

#include "platform/graphics/device.h"
#include "platform/windows/host_loop.h"
#include "platform/windows/window.h"
#include "platform/windows/window_frame.h"

#include <algorithm>
#include <chrono>

// Keeps the pixels of top-level windows, records which parts of windows are out of date and brings
// finished changes to the screen. Invalidate collects areas in `update`, in client coordinates;
// FindWindowToPaint or UpdateWindow finds them, and BeginPaint turns them into a device context
// clipped to what is visible. Closing that context adds its area, now in picture coordinates, to
// `changed`, which FlushPictures hands to the presenter. `paint_waits` and `changes_wait` spare
// both ends a search when nothing is due, so whoever adds work must set them and wake the loop.
struct WindowPixels {
    std::shared_ptr<Surface> surface;
    RECT changed{};  ///< not on the screen yet
};

namespace {

constexpr auto LongestDelay = std::chrono::milliseconds(16);
/// No screen shows more of a window.
constexpr int LongestSide = 16384;

struct OpenDC {
    HDC dc;
    HWND window;
    RECT area;  ///< in the picture
};

/// Never destroyed, as the windows themselves.
std::vector<OpenDC>& open_dcs = *new std::vector<OpenDC>;
// The first stays true until a search through all windows finds nothing to paint, the second until
// the next flush.
bool paint_waits = false, changes_wait = false;
std::chrono::steady_clock::time_point last_flush;

RECT Join(const RECT& a, const RECT& b) {
    // An empty rectangle must not count: {0, 0, 0, 0} joined with {50, 50, 60, 60} would otherwise
    // reach up to the picture's corner.
    if (IsEmpty(a)) return b;
    if (IsEmpty(b)) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

/// The part of the picture that belongs to the client area, or to the whole window.
Region GetVisibleRegion(const WindowRecord& window, bool with_frame) {
    if (!IsShown(window)) return {};
    const POINT origin = GetClientOrigin(window);
    const int width = GetWidth(window.client), height = GetHeight(window.client);
    RECT rect{origin.x, origin.y, origin.x + width, origin.y + height};
    // The origin is that of the client area; going back by the client area's offset leads to the
    // window's outer corner.
    if (with_frame)
        rect = Offset({0, 0, GetWidth(window.place), GetHeight(window.place)}, origin.x - window.client.left,
                      origin.y - window.client.top);
    Region region(rect);
    if (window.style & WS_CLIPCHILDREN && !with_frame)
        for (const WindowRecord* const child : window.children)
            if (child->style & WS_VISIBLE) region.Subtract(Offset(child->place, origin.x, origin.y));
    // Going up, the region is cut to the client area of each window around it, and windows lying
    // above at that level are taken out if the style asks for it.
    for (const WindowRecord* at = &window; at->parent; at = at->parent) {
        const WindowRecord& parent = *at->parent;
        const POINT corner = GetClientOrigin(parent);
        region.Intersect(
            RECT{corner.x, corner.y, corner.x + GetWidth(parent.client), corner.y + GetHeight(parent.client)});
        if (!(at->style & WS_CLIPSIBLINGS)) continue;
        for (const WindowRecord* const above : parent.children) {
            // Children are listed from the top down, so those before this one cover it and those
            // after it do not.
            if (above == at) break;
            if (above->style & WS_VISIBLE) region.Subtract(Offset(above->place, corner.x, corner.y));
        }
    }
    return region;
}

/// A window that does not leave its children out when it draws makes all that is inside invalid. `all_inside`: any
/// does.
void Invalidate(WindowRecord& window, const RECT& area, bool erase, bool all_inside) {
    // Cut to the client area first; an empty rest ends the descent into the children.
    const RECT part = Intersect(area, {0, 0, GetWidth(window.client), GetHeight(window.client)});
    if (IsEmpty(part)) return;
    window.update.Add(part);
    // Added to what was asked before, so that a later request without erasing does not cancel an
    // earlier one with it.
    window.erase |= erase;
    paint_waits = true;
    WakeHostLoop();
    if (window.style & WS_CLIPCHILDREN && !all_inside) return;
    for (WindowRecord* const child : window.children) {
        if (!(child->style & WS_VISIBLE) || IsEmpty(Intersect(part, child->place))) continue;
        child->frame_invalid = true;
        // From the client area of the parent to that of the child: with the child at 10 and a
        // border of 2, 20 becomes 8. What lies further inside is included whatever its parent's
        // style.
        Invalidate(*child, Offset(part, -child->place.left - child->client.left, -child->place.top - child->client.top),
                   erase, true);
    }
}

/// What a window paints before those around it do, they must not paint over afterwards.
void ValidateParents(const WindowRecord& window, Region region) {
    for (const WindowRecord* at = &window; at->parent; at = at->parent) {
        // The region starts in the window's own client coordinates and is moved out by one level
        // before each subtraction, hence the copy in the parameter.
        region.Offset(at->place.left + at->client.left, at->place.top + at->client.top);
        at->parent->update.Subtract(region);
    }
}

// Needs the top-level window, whose `pixels` are used, and an area in picture coordinates.
void NoteChange(WindowRecord& top_level, const RECT& area) {
    top_level.pixels->changed = Join(top_level.pixels->changed, area);
    changes_wait = true;
    WakeHostLoop();
}

HDC Open(WindowRecord& window, const Region& region) {
    const HDC dc = CreateSurfaceDC(GetTopLevel(&window)->pixels->surface, GetClientOrigin(window), region);
    // The bounds stand for whatever will be drawn; nobody tracks the single strokes.
    open_dcs.push_back({dc, window.handle, region.GetBounds()});
    return dc;
}

void UpdateFrame(WindowRecord& window) {
    if (!window.frame_invalid) return;
    window.frame_invalid = false;
    DrawFrame(window);
}

// Goes depth first and stops at the first hit, so frames behind it wait for a later search. A
// hidden window hides what is inside it as well.
HWND FindInvalid(WindowRecord& window, bool draw_frames) {
    if (!(window.style & WS_VISIBLE)) return nullptr;
    if (draw_frames) UpdateFrame(window);
    if (!window.update.IsEmpty()) return window.handle;
    for (WindowRecord* const child : window.children)
        if (const HWND found = FindInvalid(*child, draw_frames)) return found;
    return nullptr;
}

/// Each window once: one that makes itself invalid again waits for its turn.
void Update(HWND handle) {
    WindowRecord* window = FindWindowRecord(handle);
    if (!window || !(window->style & WS_VISIBLE)) return;
    UpdateFrame(*window);
    if (!window->update.IsEmpty()) SendMessageW(handle, WM_PAINT, 0, 0);
    // Looked up again, because the handler of WM_PAINT may have destroyed the window.
    window = FindWindowRecord(handle);
    if (!window) return;
    // Handles are copied since painting may add, remove or reorder children. One that has gone in
    // the meantime is passed over at the top of Update.
    std::vector<HWND> children;
    for (const WindowRecord* const child : window->children) children.push_back(child->handle);
    for (const HWND child : children) Update(child);
}

WindowPicture GetPicture(const Surface& surface) {
    return {surface.pixels, surface.width, surface.height, static_cast<int>(surface.stride)};
}

}  // namespace

// ---- What has to be painted

void ResizePicture(WindowRecord& window) {
    const int width = std::min(GetWidth(window.place), LongestSide);
    const int height = std::min(GetHeight(window.place), LongestSide);
    if (!window.pixels) window.pixels = std::make_shared<WindowPixels>();
    std::shared_ptr<Surface>& surface = window.pixels->surface;
    const std::shared_ptr<Surface> old = std::exchange(surface, CreateSurface(width, height));
    // When no surface can be made, an empty one takes its place, so that the others can use the
    // pointer without a test.
    if (!surface) surface = CreateSurface(0, 0);
    const Surface& made = *surface;
    // The old picture stays until the window has painted the new one.
    for (int y = 0; old && y < std::min(old->height, made.height); ++y)
        std::copy_n(old->GetRow(y), std::min(old->width, made.width), made.GetRow(y));
    InvalidateAll(window);
}

void InvalidateAll(WindowRecord& window) {
    InvalidateFrame(window);
    if (IsShown(window)) Invalidate(window, {0, 0, GetWidth(window.client), GetHeight(window.client)}, true, true);
}

void InvalidateFrame(WindowRecord& window) {
    window.frame_invalid = true;
    paint_waits = true;
    WakeHostLoop();
}

void Uncover(WindowRecord& window, const RECT& area) {
    if (IsShown(window)) Invalidate(window, area, true, true);
}

HWND FindWindowToPaint(HWND inside, bool draw_frames) {
    // The search costs a walk through the windows, and this is asked often enough to spare it when
    // nothing was invalidated.
    if (!paint_waits) return nullptr;
    if (WindowRecord* const window = FindWindowRecord(inside))
        return IsShown(*window) ? FindInvalid(*window, draw_frames) : nullptr;
    for (WindowRecord* const window : GetTopLevelWindows())
        if (const HWND found = FindInvalid(*window, draw_frames)) return found;
    // Cleared after a full search that drew frames. A search inside one window says nothing about
    // the others, and one that just wants to know may have passed frames still to be drawn.
    if (draw_frames) paint_waits = false;
    return nullptr;
}

BOOL InvalidateRect(HWND handle, const RECT* rect, BOOL erase) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    const RECT client{0, 0, GetWidth(window->client), GetHeight(window->client)};
    // A hidden window reports success but collects nothing.
    if (IsShown(*window)) Invalidate(*window, rect ? *rect : client, erase, false);
    return true;
}

BOOL UpdateWindow(HWND handle) {
    if (!IsWindow(handle)) return false;
    if (IsWindowVisible(handle)) Update(handle);
    FlushPictures(FlushWhen::Due);
    return true;
}

// ---- Drawing

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window || !paint) return nullptr;
    UpdateFrame(*window);
    // Valid from now on, so that what becomes invalid while the window paints is painted again.
    Region region = std::exchange(window->update, Region());
    const bool erase = std::exchange(window->erase, false);
    *paint = {nullptr, erase, region.GetBounds()};
    // Has to come before the region is moved, as it expects client coordinates; the rectangle in
    // `paint` is in client coordinates too.
    ValidateParents(*window, region);
    const POINT origin = GetClientOrigin(*window);
    region.Offset(origin.x, origin.y);
    // The window may have been covered since it was invalidated, and drawing must not reach into
    // others that share the picture.
    region.Intersect(GetVisibleRegion(*window, false));
    paint->hdc = Open(*window, region);
    // Sent once the context is open, because the background is drawn through it. `fErase` stays
    // true when the handler did not erase, which leaves that to the painting window.
    if (erase) paint->fErase = !SendMessageW(handle, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc), 0);
    return paint->hdc;
}

static bool CloseDC(HDC dc) {
    const auto found =
        std::find_if(open_dcs.begin(), open_dcs.end(), [=](const OpenDC& open) { return open.dc == dc; });
    if (found == open_dcs.end()) return false;
    // A window destroyed in the meantime, or none for the screen, has no picture to mark; the
    // context is still taken off the list and deleted.
    if (WindowRecord* const window = FindWindowRecord(found->window)) NoteChange(*GetTopLevel(window), found->area);
    open_dcs.erase(found);
    return DeleteDC(dc);
}

/// Often a window draws more at once: what follows the mouse. Both reach the screen together.
BOOL EndPaint(HWND, const PAINTSTRUCT* paint) { return paint && CloseDC(paint->hdc); }

HDC GetDC(HWND handle) {
    if (!handle) {
        // A context for the screen belongs to no window and has an empty area, so closing or
        // flushing marks nothing for it.
        open_dcs.push_back({CreateScreenDC(), nullptr, {}});
        return open_dcs.back().dc;
    }
    WindowRecord* const window = FindWindowRecord(handle);
    // Covers what is visible, whether it is invalid or not, and leaves `update` as it is.
    return window ? Open(*window, GetVisibleRegion(*window, false)) : nullptr;
}

int ReleaseDC(HWND, HDC dc) {
    if (!CloseDC(dc)) return false;
    FlushPictures(FlushWhen::Due);
    return true;
}

bool EraseBackground(WindowRecord& window, HDC dc) {
    const HGDIOBJ brush = window.window_class->info.hbrBackground;
    const RECT client{0, 0, GetWidth(window.client), GetHeight(window.client)};
    return brush && FillRect(dc, &client, brush);
}

void FillFrame(WindowRecord& window, const std::vector<ColoredRect>& rects) {
    WindowRecord& top_level = *GetTopLevel(&window);
    const Surface& surface = *top_level.pixels->surface;
    const POINT origin = GetClientOrigin(window);
    const int dx = origin.x - window.client.left, dy = origin.y - window.client.top;
    // Includes the client area, so the rectangles themselves have to stay on border and bars.
    const Region visible = GetVisibleRegion(window, true);
    for (int i = 0; i < visible.GetCount(); ++i) {
        // The picture can be smaller than the window, as its sides are limited and it may be
        // empty; rows outside it must not be written.
        const RECT part = Intersect(visible.GetRect(i), {0, 0, surface.width, surface.height});
        for (const ColoredRect& colored : rects) {
            const RECT rect = Intersect(Offset(colored.rect, dx, dy), part);
            const uint32_t pixel = GetPixelOf(colored.color);
            for (int y = rect.top; y < rect.bottom && rect.left < rect.right; ++y)
                std::fill_n(surface.GetRow(y) + rect.left, GetWidth(rect), pixel);
        }
    }
    NoteChange(top_level, visible.GetBounds());
}

// ---- To the screen

void FlushPictures(FlushWhen when) {
    // An open context is reason enough to go on, since drawing through it sets no flag.
    if (!changes_wait && open_dcs.empty()) return;
    const auto now = std::chrono::steady_clock::now();
    // Returns with `changes_wait` still set, so what is too early now goes out with a later flush.
    if (when == FlushWhen::Due && now - last_flush < LongestDelay) return;
    last_flush = now;
    changes_wait = false;
    // Who keeps a device context may have drawn on it at any time.
    for (const OpenDC& open : open_dcs)
        if (WindowRecord* const window = FindWindowRecord(open.window)) {
            WindowPixels& pixels = *GetTopLevel(window)->pixels;
            pixels.changed = Join(pixels.changed, open.area);
        }
    // `changed` is emptied before the presenter is called, so what is drawn from then on counts
    // for the next flush.
    for (WindowRecord* const window : GetTopLevelWindows())
        ShowPicture(window->handle, std::exchange(window->pixels->changed, {}));
}

// Takes the pixels as they are and sends no WM_PAINT.
void ShowPicture(HWND handle, const RECT& area) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window || !(window->style & WS_VISIBLE)) return;
    const Surface& surface = *window->pixels->surface;
    const RECT part = Intersect(area, {0, 0, surface.width, surface.height});
    if (!IsEmpty(part)) GetPresenter().Present(handle, GetPicture(surface), part);
}

const uint32_t* DrivePicture(HWND handle, SIZE* size, int* stride) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return nullptr;
    // The caller reads the pixels directly, so a border still waiting to be drawn has to be in
    // them first.
    UpdateFrame(*window);
    const Surface& surface = *GetTopLevel(window)->pixels->surface;
    const POINT origin = GetClientOrigin(*window);
    const RECT place = Offset({0, 0, GetWidth(window->place), GetHeight(window->place)}, origin.x - window->client.left,
                              origin.y - window->client.top);
    const RECT part = Intersect(place, {0, 0, surface.width, surface.height});
    if (IsEmpty(part)) return nullptr;
    *size = {GetWidth(part), GetHeight(part)};
    *stride = surface.stride;
    // Points into the shared picture, at the first pixel of the window that lies within it, and
    // rows are `stride` apart. ResizePicture replaces that surface, so the pointer should not be
    // kept. On null, `size` and `stride` are left untouched.
    return surface.GetRow(part.top) + part.left;
}
