// draw.cpp: lines, areas, single pixels and paths on device contexts.
#include "platform/graphics/gdi.h"
#include "platform/graphics/printer_page.h"
#include "platform/graphics/raster.h"

/* Lines. */

void DrawOutline(const DeviceContext& dc, const POINT* points, size_t count, bool closed) {
    const PenObject& pen = dc.GetPen();
    if (pen.style == PS_NULL || count < 2) return;
    // The printer is asked before the width is looked at, so it gets thin and wide pens alike.
    if (dc.printer) return dc.printer->Stroke(dc, points, count, closed);
    if (pen.width > 1) return DrawWideLine(dc, points, count, closed);
    ThinPen thin(dc);
    for (size_t i = 1; i < count; ++i) thin.DrawLine(points[i - 1], points[i]);
    if (closed) thin.DrawLine(points[count - 1], points[0]);
}

// Leaves the current position alone. While a path is open nothing is drawn: the points become a
// figure of their own, kept in the context's own coordinates.
BOOL Polyline(HDC handle, const POINT* points, int count) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc || !points || count < 2) return false;
    if (dc->path_state != DeviceContext::OpenPath) {
        DrawOutline(*dc, points, static_cast<size_t>(count), false);
        return true;
    }
    dc->path.points.insert(dc->path.points.end(), points, points + count);
    dc->path.ends.push_back(dc->path.points.size());
    // A `LineTo` that follows must begin a new figure at the current position, not lengthen this
    // one.
    dc->line_goes_on = false;
    return true;
}

BOOL MoveToEx(HDC handle, int x, int y, POINT* previous) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc) return false;
    if (previous) *previous = dc->state.position;
    dc->state.position = {x, y};
    // Nothing is added to the path yet; the next `LineTo` enters this position as the first point
    // of a new figure.
    dc->line_goes_on = false;
    return true;
}

// In an open path the first line goes through `Polyline` as a figure of two points, and the
// following ones lengthen it. From (0, 0), lines to (5, 0) and (5, 5) make `ends` first {2}, then
// {3}, so the shared corner is stored once.
BOOL LineTo(HDC handle, int x, int y) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc) return false;
    const POINT ends[] = {dc->state.position, {x, y}};
    dc->state.position = ends[1];
    if (dc->path_state != DeviceContext::OpenPath || !dc->line_goes_on) {
        const BOOL done = Polyline(handle, ends, 2);
        // Has to come after the call, because `Polyline` clears the flag.
        dc->line_goes_on = dc->path_state == DeviceContext::OpenPath;
        return done;
    }
    dc->path.points.push_back(ends[1]);
    // There is a last figure to lengthen: the flag is set only after `Polyline` has added one, and
    // `BeginPath` clears the flag together with the figures.
    dc->path.ends.back() = dc->path.points.size();
    return true;
}

/* Areas. */

void FillInside(const DeviceContext& dc, const Outlines& outlines) {
    dc.printer ? dc.printer->Fill(dc, outlines) : FillOutlines(dc, outlines);
}

BOOL Polygon(HDC handle, const POINT* points, int count) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc || !points || count < 2) return false;
    const auto size = static_cast<size_t>(count);
    // Filled first, so that the outline lies on top of the area's edge.
    FillInside(*dc, {{points, points + size}, {size}});
    DrawOutline(*dc, points, size, true);
    return true;
}

BOOL Rectangle(HDC handle, int x1, int y1, int x2, int y2) {
    const auto [left, right] = std::minmax(x1, x2);
    const auto [top, bottom] = std::minmax(y1, y2);
    // A box without width or height draws nothing, and that counts as success if the context
    // exists.
    if (left == right || top == bottom) return FindContext(handle) != nullptr;
    // The right and bottom edges lie outside: for (0, 0, 10, 5) the far corner is the pixel (9,
    // 4).
    const POINT corners[] = {{left, top}, {right - 1, top}, {right - 1, bottom - 1}, {left, bottom - 1}};
    // In 64 bits, since the distance between two ints may not fit into one.
    if (int64_t{right} - left > 1 && int64_t{bottom} - top > 1) return Polygon(handle, corners, 4);
    // The sides lie on each other.
    const POINT line[] = {corners[0], int64_t{right} - left > 1 ? POINT{right, top} : POINT{left, bottom}};
    // (0, 0, 10, 1) becomes the line from (0, 0) to (10, 0), and (0, 0, 1, 1) the one from (0, 0)
    // to (0, 1): the end is one past the box's last pixel.
    return Polyline(handle, line, 2);
}

/// With the brush alone, whatever the raster operation.
static void FillBox(DeviceContext& dc, const RECT& box, std::shared_ptr<GdiObject> brush) {
    // The brush is lent to the context for one fill, and `brush` holds the context's own until the
    // second swap. It is taken by value so that a caller may pass `dc.state.brush` itself. The box
    // has the origin in it already.
    std::swap(dc.state.brush, brush);
    const int rop = std::exchange(dc.state.rop, R2_COPYPEN);
    if (dc.printer)
        dc.printer->Fill(
            dc, {{{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}, {4}});
    else
        BrushRows(dc).Fill(box);
    dc.state.rop = rop;
    std::swap(dc.state.brush, brush);
}

int FillRect(HDC handle, const RECT* rect, HGDIOBJ token) {
    DeviceContext* const dc = FindContext(handle);
    const auto brush = FindObject(token, GdiObject::Brush);
    if (!dc || !rect || !brush) return 0;
    FillBox(*dc, dc->GetBox(rect->left, rect->top, rect->right, rect->bottom), brush);
    return 1;
}

/// Calls `change(pixel, x, y)` for every pixel of a box that may be drawn on.
template <class Change>
static void ForEachPixel(const DeviceContext& dc, const RECT& box, Change change) {
    // A printer has no pixels to change, so inverting does nothing there.
    if (dc.printer) return;
    // Only rows are cut to the area here; the columns go to `ForEachRun` as they are.
    const int top = std::max(box.top, dc.area_box.top), bottom = std::min(box.bottom, dc.area_box.bottom);
    for (int y = top; y < bottom; ++y)
        ForEachRun(dc, y, box.left, box.right, [&](uint32_t* at, int count, int x, int) {
            for (int i = 0; i < count; ++i) change(at[i], x + i, y);
        });
}

BOOL PatBlt(HDC handle, int x, int y, int width, int height, DWORD rop) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc || (rop != PATCOPY && rop != DSTINVERT)) return false;
    // The sums are made in 64 bits, as x + width may exceed an int.
    const RECT box = dc->GetBox(x, y, int64_t{x} + width, int64_t{y} + height);
    // `FillBox` sets the context's own raster operation aside, so PATCOPY means a plain copy.
    // Inverting flips all three colours, and doing it twice restores the pixel.
    if (rop == PATCOPY)
        FillBox(*dc, box, dc->state.brush);
    else
        ForEachPixel(*dc, box, [](uint32_t& pixel, int, int) { pixel ^= 0xFFFFFF; });
    return true;
}

BOOL DrawFocusRect(HDC handle, const RECT* rect) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc || !rect) return false;
    const RECT box = dc->GetBox(rect->left, rect->top, rect->right, rect->bottom);
    // Every second pixel of the border, inverted: drawn again it is gone.
    ForEachPixel(*dc, box, [&](uint32_t& pixel, int x, int y) {
        // The right and bottom edges lie outside the box. The pattern hangs on surface
        // coordinates, not on the corner: a box from (2, 2) to (6, 5) gets (2, 2) and (4, 2) in
        // its top row and (5, 3) at its right.
        const bool on_border = x == box.left || x == box.right - 1 || y == box.top || y == box.bottom - 1;
        if (on_border && ((x + y) & 1) == 0) pixel ^= 0xFFFFFF;
    });
    return true;
}

/* Single pixels. */

BOOL SetPixelV(HDC handle, int x, int y, COLORREF color) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc) return false;
    // Without pixels to set, a printer gets a filled box of one unit instead.
    if (dc->printer) {
        FillBox(*dc, dc->GetBox(x, y, int64_t{x} + 1, int64_t{y} + 1),
                std::make_shared<BrushObject>(BrushObject::Solid, color));
        return true;
    }
    uint32_t* const pixel = FindPixel(*dc, Offset({x, y}, dc->origin));
    // The new colour is mixed with what is there, as the raster operation says.
    if (pixel) *pixel = PixelMix(dc->state.rop, GetPixelOf(color))(*pixel);
    return pixel != nullptr;
}

COLORREF GetPixel(HDC handle, int x, int y) {
    const DeviceContext* const dc = FindContext(handle);
    const uint32_t* const pixel = dc && !dc->printer ? FindPixel(*dc, Offset({x, y}, dc->origin)) : nullptr;
    // Swapping red and blue is its own inverse, so one function serves both ways: 0xFF8000 becomes
    // 0x0080FF. The top byte comes out as zero, hence 0xFFFFFFFF can't be mistaken for a colour.
    return pixel ? GetPixelOf(*pixel) : 0xFFFFFFFF;
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    // Read back, because the raster operation may have made another colour of it.
    return SetPixelV(dc, x, y, color) ? GetPixel(dc, x, y) : 0xFFFFFFFF;
}

/* Paths. */

BOOL BeginPath(HDC handle) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc) return false;
    // Drops an earlier path, whether it was still open or already ended.
    dc->path_state = DeviceContext::OpenPath;
    dc->path.points.clear();
    dc->path.ends.clear();
    dc->line_goes_on = false;
    return true;
}

BOOL EndPath(HDC handle) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc || dc->path_state != DeviceContext::OpenPath) return false;
    dc->path_state = DeviceContext::ClosedPath;
    return true;
}

/// The path is gone afterwards.
static const DeviceContext* UsePath(HDC handle) {
    DeviceContext* const dc = FindContext(handle);
    if (!dc || dc->path_state != DeviceContext::ClosedPath) return nullptr;
    // Only the state is reset. Points and ends stay until the next `BeginPath`, and
    // `StrokeAndFillPath` still reads them after this call.
    dc->path_state = DeviceContext::NoPath;
    // The fill mode counts as it is now, not as it was while the path was recorded.
    dc->path.winding = dc->state.fill_mode == WINDING;
    FillInside(*dc, dc->path);
    return dc;
}

BOOL FillPath(HDC handle) { return UsePath(handle) != nullptr; }

BOOL StrokeAndFillPath(HDC handle) {
    const DeviceContext* const dc = UsePath(handle);
    if (!dc) return false;
    size_t start = 0;
    for (const size_t end : dc->path.ends) {
        // Each figure is closed, even if its last point is not its first. With `ends` {3, 7} the
        // figures are points 0 to 2 and 3 to 6.
        DrawOutline(*dc, &dc->path.points[start], end - start, true);
        start = end;
    }
    return true;
}

/* Shades. */

BOOL GradientFill(HDC handle, const TRIVERTEX* vertices, DWORD count, const void* mesh, DWORD triangles, DWORD mode) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc || !vertices || !mesh || mode != GRADIENT_FILL_TRIANGLE) return false;
    for (DWORD i = 0; i < triangles; ++i) {
        const auto& [a, b, c] = static_cast<const GRADIENT_TRIANGLE*>(mesh)[i];
        // A wrong index ends the call, but triangles before it have been drawn.
        if (a >= count || b >= count || c >= count) return false;
        ShadeTriangle(*dc, {&vertices[a], &vertices[b], &vertices[c]});
    }
    return true;
}
