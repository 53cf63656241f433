// draw.cpp: lines, areas and single pixels on device contexts.
#include "platform/gdi.h"
#include "platform/printer_page.h"
#include "platform/raster.h"

#include <algorithm>
#include <cmath>

// Callers count from the context's origin, the surface from its own corner. What is passed to
// Stroke, Fill and FillBox has been moved already.
static POINT ToSurface(const DeviceContext& dc, POINT p) { return {p.x + dc.origin.x, p.y + dc.origin.y}; }

/* Lines. */

/// Through points in pixels of the surface, with the context's pen.
static void Stroke(const DeviceContext& dc, const POINT* points, size_t count, bool closed) {
    const PenObject& pen = dc.GetPen();
    if (pen.style == PS_NULL || count < 2) return;
    if (dc.printer) return dc.printer->Stroke(dc, points, count, closed);
    if (pen.width > 1) return DrawWideLine(dc, {points, points + count}, closed);
    const uint32_t pixel = GetPixelOf(pen.color);
    DashWalk dashes{pen.style};
    // One walk serves all segments, so the dashes run on round the corners instead of starting
    // anew at each point. A solid pen needs none.
    DashWalk* const walk = pen.style == PS_SOLID ? nullptr : &dashes;
    for (size_t i = 1; i < count; ++i) DrawThinLine(dc, points[i - 1], points[i], pixel, walk);
    if (closed) DrawThinLine(dc, points[count - 1], points[0], pixel, walk);
}

BOOL Polyline(HDC handle, const POINT* points, int count) {
    DeviceContext* dc = FindContext(handle);
    if (!dc || !points || count < 2) return false;
    // Without an origin the points are those of the surface already, so the copy is spared. A path
    // needs one in any case, as it keeps the points.
    if (!dc->in_path && dc->origin.x == 0 && dc->origin.y == 0) {
        Stroke(*dc, points, static_cast<size_t>(count), false);
        return true;
    }
    std::vector<POINT> moved(static_cast<size_t>(count));
    std::transform(points, points + count, moved.begin(), [=](POINT p) { return ToSurface(*dc, p); });
    // The path holds points of the surface, so a later change of the origin does not move what was
    // recorded.
    if (dc->in_path)
        dc->path.push_back(std::move(moved));
    else
        Stroke(*dc, moved.data(), moved.size(), false);
    return true;
}

BOOL MoveToEx(HDC handle, int x, int y, POINT* previous) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    if (previous) *previous = dc->state.position;
    // Kept without the origin added; Polyline adds it when LineTo draws from here.
    dc->state.position = {x, y};
    return true;
}

BOOL LineTo(HDC handle, int x, int y) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    const POINT ends[] = {dc->state.position, {x, y}};
    // The position moves on before the drawing, whatever comes of that. Within a path each call
    // adds a figure of its own with two points.
    dc->state.position = ends[1];
    return Polyline(handle, ends, 2);
}

/* Areas. */

static void Fill(const DeviceContext& dc, const std::vector<std::vector<POINT>>& outlines) {
    if (dc.printer) return dc.printer->Fill(dc, outlines);
    FillPolygons(dc, outlines);
}

BOOL Polygon(HDC handle, const POINT* points, int count) {
    DeviceContext* dc = FindContext(handle);
    if (!dc || !points || count < 2) return false;
    std::vector<std::vector<POINT>> outline(1, std::vector<POINT>(static_cast<size_t>(count)));
    std::transform(points, points + count, outline[0].begin(), [=](POINT p) { return ToSurface(*dc, p); });
    // Filled first, so that the outline lies on top of the area.
    Fill(*dc, outline);
    Stroke(*dc, outline[0].data(), outline[0].size(), true);
    return true;
}

BOOL Rectangle(HDC handle, int left, int top, int right, int bottom) {
    // An empty box draws nothing but counts as done if the context exists.
    if (right - left < 1 || bottom - top < 1) return FindContext(handle) != nullptr;
    // The right and bottom edges lie outside: 0, 0, 10, 5 has its last corner at 9, 4.
    const POINT corners[] = {{left, top}, {right - 1, top}, {right - 1, bottom - 1}, {left, bottom - 1}};
    return Polygon(handle, corners, 4);
}

// The box is in pixels of the surface, its right and bottom edges outside. Rows are cut to the
// drawable area here, while FillRow is given the full width.
static void FillBox(const DeviceContext& dc, const RECT& box) {
    if (dc.printer) {
        const std::vector<std::vector<POINT>> outline{
            {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}};
        return dc.printer->Fill(dc, outline);
    }
    if (dc.GetBrush().hatch == BrushObject::Nothing) return;
    const int top = std::max(box.top, dc.area_box.top), bottom = std::min(box.bottom, dc.area_box.bottom);
    for (int y = top; y < bottom; ++y) FillRow(dc, y, box.left, box.right);
}

int FillRect(HDC handle, const RECT* rect, HGDIOBJ token) {
    DeviceContext* dc = FindContext(handle);
    const auto brush = FindObject(token, GdiObject::Brush);
    if (!dc || !rect || !brush) return 0;
    // The brush is lent to the context for this one call, and the mode set to plain copying, so
    // that a mode chosen for pens does not mix the colour. Both are put back below.
    const auto old = std::exchange(dc->state.brush, brush);
    const int rop = std::exchange(dc->state.rop, R2_COPYPEN);
    FillBox(*dc, Offset(*rect, dc->origin.x, dc->origin.y));
    dc->state.brush = old;
    dc->state.rop = rop;
    return 1;
}

/// Calls `change(pixel)` for every pixel of a box that may be drawn on.
template <class Change>
static void ForEachPixel(const DeviceContext& dc, const RECT& box, Change change) {
    // A printer page has no pixels to read and change.
    if (dc.printer) return;
    const int top = std::max(box.top, dc.area_box.top), bottom = std::min(box.bottom, dc.area_box.bottom);
    for (int y = top; y < bottom; ++y)
        ForEachRun(dc, y, box.left, box.right, [&](uint32_t* at, int count, int x, int) {
            for (int i = 0; i < count; ++i) change(at[i], x + i, y);
        });
}

BOOL PatBlt(HDC handle, int x, int y, int width, int height, DWORD rop) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    const RECT box = Offset({x, y, x + width, y + height}, dc->origin.x, dc->origin.y);
    if (rop == DSTINVERT) {
        // Inverts the three colour bytes and leaves the top one alone; doing it twice restores the
        // picture.
        ForEachPixel(*dc, box, [](uint32_t& pixel, int, int) { pixel ^= 0xFFFFFF; });
        return true;
    }
    // Apart from the inversion above, filling with the context's brush is the one operation known
    // here.
    if (rop != PATCOPY) return false;
    const int mode = std::exchange(dc->state.rop, R2_COPYPEN);
    FillBox(*dc, box);
    dc->state.rop = mode;
    return true;
}

BOOL DrawFocusRect(HDC handle, const RECT* rect) {
    DeviceContext* dc = FindContext(handle);
    if (!dc || !rect) return false;
    const RECT box = Offset(*rect, dc->origin.x, dc->origin.y);
    // Every second pixel of the border, inverted: drawn again it is gone.
    ForEachPixel(*dc, box, [&](uint32_t& pixel, int x, int y) {
        const bool on_border = x == box.left || x == box.right - 1 || y == box.top || y == box.bottom - 1;
        // The choice hangs on the place on the surface, so a second call with the same box meets
        // the same pixels. On a top edge at y = 10, x = 10 and 12 are inverted and 11 is not.
        if (on_border && ((x + y) & 1) == 0) pixel ^= 0xFFFFFF;
    });
    return true;
}

BOOL SetPixelV(HDC handle, int x, int y, COLORREF color) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    const POINT p = ToSurface(*dc, {x, y});
    if (dc->printer) {
        // On paper a pixel is a box of 1 x 1, filled with a brush made for the purpose.
        const auto old = std::exchange(dc->state.brush, std::make_shared<BrushObject>(BrushObject::Solid, color));
        FillBox(*dc, {p.x, p.y, p.x + 1, p.y + 1});
        dc->state.brush = old;
        return true;
    }
    const RECT& box = dc->area_box;
    if (p.x < box.left || p.x >= box.right || p.y < box.top || p.y >= box.bottom) return false;
    // The box alone does not settle it when the area has another shape, so the area itself is
    // asked.
    if (!dc->is_simple && !dc->area.Contains(p.x, p.y)) return false;
    uint32_t& pixel = dc->surface->GetRow(p.y)[p.x];
    // Depends on the old pixel as well as the colour, so setting the same pixel twice may give
    // another result than once.
    pixel = MixPixels(dc->state.rop, GetPixelOf(color), pixel);
    return true;
}

COLORREF GetPixel(HDC handle, int x, int y) {
    constexpr COLORREF none = 0xFFFFFFFF;
    DeviceContext* dc = FindContext(handle);
    if (!dc || dc->printer) return none;
    const POINT p = ToSurface(*dc, {x, y});
    const RECT& box = dc->area_box;
    if (p.x < box.left || p.x >= box.right || p.y < box.top || p.y >= box.bottom) return none;
    // The conversion serves in both directions: a COLORREF has red in its lowest byte and a pixel
    // has it in bits 16 to 23, and swapping red and blue twice changes nothing.
    return GetPixelOf(dc->surface->GetRow(p.y)[p.x]);
}

// Gives the colour that is there afterwards, which need not be the one asked for if the mode
// mixes.
COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) { return SetPixelV(dc, x, y, color) ? GetPixel(dc, x, y) : 0xFFFFFFFF; }

/* Ellipses. */

/// The pixels of an ellipse's outline that fills a box, whose right and bottom edges lie outside it.
template <class Put>
static void WalkEllipse(const RECT& box, Put put) {
    // Starts at the left and right ends in the middle rows and works towards top and bottom,
    // setting four mirrored pixels a step. Where the halves meet a pixel may come more than once,
    // so `put` must bear that.
    int64_t x0 = box.left, x1 = box.right - 1, y0 = box.top, y1 = box.bottom - 1;
    int64_t a = x1 - x0, b = y1 - y0, odd = b & 1;
    // The terms grow with the third power of the size, soon beyond 32 bits, hence the doubles.
    double dx = 4.0 * (1 - a) * b * b, dy = 4.0 * (odd + 1) * a * a, error = dx + dy + double(odd) * a * a;
    // An even height has two middle rows, an odd one a single row: 6 rows from 0 give b = 5 and y0
    // = 3, y1 = 2; 5 rows give 2 for both.
    y0 += (b + 1) / 2;
    y1 = y0 - odd;
    const double step_y = 8.0 * a * a, step_x = 8.0 * b * b;
    do {
        for (const int64_t x : {x0, x1})
            for (const int64_t y : {y0, y1}) put(static_cast<int>(x), static_cast<int>(y));
        const double twice = 2 * error;
        if (twice <= dy) {
            ++y0;
            --y1;
            // First dy grows by its step, then the error by the new dy. Both this branch and the
            // next may run, which makes a diagonal step.
            error += dy += step_y;
        }
        if (twice >= dx || 2 * error > dy) {
            ++x0;
            --x1;
            error += dx += step_x;
        }
    } while (x0 <= x1);
    // A flat ellipse ends before its tips.
    for (; y0 - y1 < b; ++y0, --y1)
        for (const int64_t x : {x0 - 1, x1 + 1})
            for (const int64_t y : {y0, y1}) put(static_cast<int>(x), static_cast<int>(y));
}

static bool DrawEllipse(HDC handle, const RECT& given, bool filled, POINT from, POINT to) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    const RECT box = Offset(given, dc->origin.x, dc->origin.y);
    if (IsEmpty(box)) return true;
    // Equal points stand for the full turn; Ellipse passes two of them.
    const bool whole = from.x == to.x && from.y == to.y;
    // The middle between the first and the last pixel: a box from 0 to 10 ends at pixel 9, so its
    // centre is 4.5.
    const double cx = (box.left + box.right - 1) / 2.0, cy = (box.top + box.bottom - 1) / 2.0;
    constexpr int most = 1 << 15;
    // The walk below sets single pixels of a thin line, so paper, wide pens and boxes above 32768
    // pixels go through polygons instead.
    if (dc->printer || dc->GetPen().width > 1 || GetWidth(box) > most || GetHeight(box) > most) {
        // Corners a pixel apart make the curve, counter-clockwise as seen on the screen.
        const double rx = GetWidth(box) / 2.0, ry = GetHeight(box) / 2.0;
        // The y axis is turned over, since rows count downwards and angles upwards.
        const auto angle_to = [&](POINT p) { return std::atan2(cy - (p.y + dc->origin.y), (p.x + dc->origin.x) - cx); };
        const double start = whole ? 0 : angle_to(from);
        double sweep = whole ? 2 * M_PI : angle_to(to) - start;
        // An end at or behind the start goes on round: from 90 degrees to 0 the difference is -90,
        // and the arc takes 270.
        if (sweep <= 0) sweep += 2 * M_PI;
        // The length of the arc for the larger radius: 100 pixels and a full turn give 628
        // corners.
        const int count = std::clamp(static_cast<int>(std::max(rx, ry) * sweep), 16, 4096);
        std::vector<POINT> curve;
        // An arc needs its end point as well, so it takes one corner more. A whole ellipse is
        // closed by Stroke and would repeat its first.
        for (int i = 0; i < count + !whole; ++i) {
            const double angle = start + sweep * i / count;
            curve.push_back({static_cast<LONG>(std::lround(cx + rx * std::cos(angle))), static_cast<LONG>(std::lround(cy - ry * std::sin(angle)))});
        }
        if (filled) Fill(*dc, {curve});
        Stroke(*dc, curve.data(), curve.size(), whole);
        return true;
    }
    // Every row starts as an empty span, its left end beyond its right one, so that the first
    // pixel met sets both.
    std::vector<std::pair<int, int>> rows(static_cast<size_t>(GetHeight(box)), {box.right, box.left - 1});
    if (filled) {
        WalkEllipse(box, [&](int x, int y) {
            // The clamp keeps the index within the rows even if the walk gives a point above or
            // below the box.
            auto& [left, right] = rows[static_cast<size_t>(std::clamp(y, box.top, box.bottom - 1) - box.top)];
            left = std::min(left, x);
            right = std::max(right, x);
        });
        // Rows outside the drawable area are left out. The span includes the outline, and FillRow
        // wants the column after the last, hence the 1 added.
        if (dc->GetBrush().hatch != BrushObject::Nothing)
            for (int y = std::max(box.top, dc->area_box.top); y < std::min(box.bottom, dc->area_box.bottom); ++y)
                FillRow(*dc, y, rows[static_cast<size_t>(y - box.top)].first, rows[static_cast<size_t>(y - box.top)].second + 1);
    }
    if (dc->GetPen().style == PS_NULL) return true;
    // Positive when the second direction lies counter-clockwise of the first by less than half a
    // turn, negative when clockwise; this spares an angle for each pixel.
    const auto turn = [](double ax, double ay, double bx, double by) { return ax * by - ay * bx; };
    const double fx = from.x + dc->origin.x - cx, fy = cy - (from.y + dc->origin.y), tx = to.x + dc->origin.x - cx,
                 ty = cy - (to.y + dc->origin.y);
    // For an arc of more than half a turn one of the two tests is enough, else both must hold.
    // From the right (1, 0) to the top (0, 1) turn gives 1, a quarter; the other way it gives -1,
    // three quarters.
    const bool wide = turn(fx, fy, tx, ty) < 0;
    std::vector<POINT> dots;
    WalkEllipse(box, [&](int x, int y) {
        const double px = x - cx, py = cy - y;
        const bool behind_start = turn(fx, fy, px, py) >= 0, before_end = turn(px, py, tx, ty) >= 0;
        if (whole || (wide ? behind_start || before_end : behind_start && before_end)) dots.push_back({x, y});
    });
    // Each pixel once, or mixing with what is there would take it back.
    std::sort(dots.begin(), dots.end(), [](POINT a, POINT b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    // unique drops equal neighbours alone, so it relies on the sorting before it.
    dots.erase(std::unique(dots.begin(), dots.end(), [](POINT a, POINT b) { return a.x == b.x && a.y == b.y; }), dots.end());
    const COLORREF color = dc->GetPen().color;
    // SetPixelV adds the origin again, so it is taken off here. It also keeps to the drawable area
    // and applies the mode.
    for (const POINT p : dots) SetPixelV(handle, p.x - dc->origin.x, p.y - dc->origin.y, color);
    return true;
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom) { return DrawEllipse(dc, {left, top, right, bottom}, true, {}, {}); }

BOOL Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    return DrawEllipse(dc, {left, top, right, bottom}, false, {x1, y1}, {x2, y2});
}

/* Paths. */

BOOL BeginPath(HDC handle) {
    DeviceContext* dc = FindContext(handle);
    if (!dc) return false;
    // What an earlier path left behind is dropped.
    dc->path.clear();
    return dc->in_path = true;
}

BOOL EndPath(HDC handle) {
    DeviceContext* dc = FindContext(handle);
    // False when no path was begun. The figures stay for FillPath or StrokeAndFillPath, which use
    // them up.
    return dc && std::exchange(dc->in_path, false);
}

BOOL FillPath(HDC handle) {
    DeviceContext* dc = FindContext(handle);
    // A path that is still being recorded cannot be filled; EndPath must come first.
    if (!dc || dc->in_path) return false;
    Fill(*dc, dc->path);
    dc->path.clear();
    return true;
}

BOOL StrokeAndFillPath(HDC handle) {
    DeviceContext* dc = FindContext(handle);
    if (!dc || dc->in_path) return false;
    Fill(*dc, dc->path);
    // After the filling, so that the lines stay visible. Each figure is closed on its own.
    for (const std::vector<POINT>& figure : dc->path) Stroke(*dc, figure.data(), figure.size(), true);
    dc->path.clear();
    return true;
}

HGDIOBJ CreatePolygonRgn(const POINT* points, int count, int) {
    // Fewer than three points enclose nothing.
    if (!points || count < 3) return nullptr;
    RECT box{points[0].x, points[0].y, points[0].x, points[0].y};
    for (int i = 1; i < count; ++i)
        box = {std::min(box.left, points[i].x), std::min(box.top, points[i].y), std::max(box.right, points[i].x),
               std::max(box.bottom, points[i].y)};
    // No picture is larger than this.
    const RECT within = Intersect(box, {-32768, -32768, 32767, 32767});
    return AddObject(std::make_shared<RegionObject>(GetPolygonRegion({{points, points + count}}, within)));
}

/* Shades. */

BOOL GradientFill(HDC handle, const TRIVERTEX* vertices, DWORD count, const void* mesh, DWORD triangles, DWORD mode) {
    DeviceContext* dc = FindContext(handle);
    if (!dc || !vertices || !mesh || mode != GRADIENT_FILL_TRIANGLE) return false;
    for (DWORD t = 0; t < triangles; ++t) {
        const GRADIENT_TRIANGLE& one = static_cast<const GRADIENT_TRIANGLE*>(mesh)[t];
        // Tested triangle by triangle, so those before a bad index are drawn already when this
        // returns false.
        if (one.Vertex1 >= count || one.Vertex2 >= count || one.Vertex3 >= count) return false;
        const TRIVERTEX* const v[] = {&vertices[one.Vertex1], &vertices[one.Vertex2], &vertices[one.Vertex3]};
        std::vector<POINT> outline;
        for (const TRIVERTEX* vertex : v) outline.push_back(ToSurface(*dc, {vertex->x, vertex->y}));
        if (dc->printer) {
            dc->printer->Shade(*dc, outline.data(), v);
            continue;
        }
        const double ux = double(outline[1].x) - outline[0].x, uy = double(outline[1].y) - outline[0].y;
        const double wx = double(outline[2].x) - outline[0].x, wy = double(outline[2].y) - outline[0].y;
        const double twice_area = ux * wy - uy * wx;
        // The three points lie on one line: there is nothing to fill, and the weights below would
        // divide by zero.
        if (twice_area == 0) continue;
        // Cutting to the drawable box here saves work on parts that could not be seen.
        const Region inside = GetPolygonRegion({outline}, dc->area_box);
        for (int i = 0, n = inside.GetCount(); i < n; ++i)
            ForEachPixel(*dc, inside.GetRect(i), [&](uint32_t& pixel, int x, int y) {
                const double px = double(x) - outline[0].x, py = double(y) - outline[0].y;
                // The weights of the second and third corner; the first has the rest. For corners
                // (0, 0), (10, 0), (0, 10) and the pixel (5, 0), s is 50 / 100 = 0.5 and r is 0,
                // halfway between the first two. The sign of the area cancels out, so the corners
                // may run either way round.
                const double s = (px * wy - py * wx) / twice_area, r = (ux * py - uy * px) / twice_area;
                const auto blend = [&](WORD TRIVERTEX::*channel) {
                    const double value = v[0]->*channel + s * (v[1]->*channel - v[0]->*channel) + r * (v[2]->*channel - v[0]->*channel);
                    // Channels have 16 bits and pixels 8: 0xFF00 / 256 is 255. The clamp catches
                    // pixels at an edge whose centre lies a little outside, where the weights
                    // reach beyond the corners' colours.
                    return static_cast<uint32_t>(std::clamp(value / 256, 0.0, 255.0));
                };
                pixel = blend(&TRIVERTEX::Red) << 16 | blend(&TRIVERTEX::Green) << 8 | blend(&TRIVERTEX::Blue);
            });
    }
    return true;
}
