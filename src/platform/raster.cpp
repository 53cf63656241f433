/*
 * Draws lines and fills polygons by writing pixels straight into a context's surface, within its
 * clip. For thin lines WalkLine first works out which steps the clip leaves, so that a clipped
 * line hits the same pixels as a whole one. Polygons go through ScanPolygons, which turns outlines
 * into spans of a row; these are painted by FillRow or gathered into a Region. Wide lines are left
 * to Cairo, which works on the same memory. ScanPolygons keeps its lists in static storage, so it
 * must not be entered again from its own callback.
 */
#include "platform/raster.h"

#include <algorithm>
#include <cstdlib>

// Operations without a case here act like a plain copy of the pen. The mask keeps the top byte 0
// after the inversion: R2_NOTXORPEN with pen 0 turns 0xFF0000 into 0x00FFFF, and a second pass
// brings 0xFF0000 back.
uint32_t MixPixels(int rop, uint32_t pen, uint32_t old) {
    constexpr uint32_t all = 0xFFFFFF;
    switch (rop) {
        case R2_BLACK: return 0;
        case R2_WHITE: return all;
        case R2_XORPEN: return pen ^ old;
        case R2_NOTXORPEN: return ~(pen ^ old) & all;
        default: return pen;
    }
}

/* Lines. */

std::span<const uint8_t> GetDashes(int style) {
    // Entries at even places are drawn, those at odd places left out. The lengths add up to 24, 6,
    // 24 and 24; DashWalk::GoTo reduces positions by 24, so the sum of a new pattern has to divide
    // 24.
    static constexpr uint8_t dash[] = {18, 6}, dot[] = {3, 3}, dash_dot[] = {9, 6, 3, 6}, dash_dot_dot[] = {9, 3, 3, 3, 3, 3};
    switch (style) {
        case PS_DASH: return dash;
        case PS_DOT: return dot;
        case PS_DASHDOT: return dash_dot;
        case PS_DASHDOTDOT: return dash_dot_dot;
        default: return {};
    }
}

bool DashWalk::Take() {
    const std::span<const uint8_t> dashes = GetDashes(style);
    // A solid line leaves `position` as it is.
    if (dashes.empty()) return true;
    unsigned place = position;
    for (size_t i = 0;; ++i) {
        // A whole pattern has been passed, so it is taken off `position` too. With {18, 6},
        // position 20 leaves 2 in the gap of 6: not drawn. Position 24 leaves 0, starts over in
        // the 18 and ends as 1.
        if (i == dashes.size()) {
            i = 0;
            position = place;
        }
        if (place < dashes[i]) {
            ++position;
            return i % 2 == 0;
        }
        place -= dashes[i];
    }
}

namespace {

using Wide = __int128;

// Division in C++ cuts towards zero; this rounds down for either sign. -7 / 2 gives -3 with a
// remainder, so the result is -4, while DivideUp gives -3.
Wide DivideDown(Wide a, Wide b) { return a / b - (a % b != 0 && (a < 0) != (b < 0)); }
Wide DivideUp(Wide a, Wide b) { return -DivideDown(-a, b); }

/// The steps of a line along its longer axis, of which the clip leaves those from `first` up to `last`.
struct LineSteps {
    // `along` is at least as long as `across`, so one step moves across by one pixel at the most.
    // Steps count from 0, and `last` is itself left out, so the end point of the line is not
    // drawn.
    int64_t along, across;  // both positive
    int64_t first = 0, last;

    LineSteps(int64_t along, int64_t across) : along(along), across(across), last(along) {}

    /// How far the line has moved across after so many steps along.
    int64_t GetAcross(int64_t step) const { return static_cast<int64_t>((Wide(2) * step * across + along - 1) / (2 * along)); }

    /// Leaves the steps whose distance along, or across, lies from `low` to `high`.
    void ClipAlong(int64_t low, int64_t high) {
        first = std::max(first, low);
        last = std::min(last, high + 1);
    }
    void ClipAcross(int64_t low, int64_t high) {
        // Such a line stays at 0 across: it is either wholly in the range or wholly out. This also
        // keeps the divisions below from dividing by zero.
        if (across == 0) {
            if (low > 0 || high < 0) last = first;
            return;
        }
        // Solves GetAcross for the step. That rounds to the nearest pixel and halves down, hence
        // the + 1 here. With along 4 and across 2 the steps 0 to 3 lie 0, 0, 1, 1 across; for low
        // = high = 1 this gives first = 2 and last = 4. The products can pass 64 bits, so they are
        // made in Wide.
        first = static_cast<int64_t>(std::max<Wide>(first, DivideUp(Wide(2) * low * along - along + 1, 2 * across)));
        last = static_cast<int64_t>(std::min<Wide>(last, DivideDown(Wide(2) * (high + 1) * along - along, 2 * across) + 1));
    }
};

/// Calls `skip(count)` for the pixels that the clip cuts off at the start, and then `put(pixel)` for each that it leaves.
template <class Skip, class Put>
void WalkLine(const Surface& surface, POINT from, POINT to, const RECT& box, Skip skip, Put put) {
    const int64_t dx = int64_t(to.x) - from.x, dy = int64_t(to.y) - from.y;
    const bool steep = std::abs(dy) > std::abs(dx);
    LineSteps steps(steep ? std::abs(dy) : std::abs(dx), steep ? std::abs(dx) : std::abs(dy));
    // Both ends are the same point: there is nothing to draw, and `along` would be a divisor of 0.
    if (steps.along == 0) return;

    const auto is_inside = [&](POINT p) { return p.x >= box.left && p.x < box.right && p.y >= box.top && p.y < box.bottom; };
    int64_t moved = 0;
    // A rectangle that holds both ends holds the line between them, so the divisions can be left
    // out.
    if (!is_inside(from) || !is_inside(to)) {
        // The range of each axis, seen from the start in the direction of the line.
        const auto range = [](int64_t start, int64_t delta, int64_t low, int64_t high) {
            // Distances are counted in the line's direction, so for a falling coordinate the
            // limits change places. From 10 downwards, columns 2 to 7 are the distances 3 to 8.
            return delta < 0 ? std::pair(start - high, start - low) : std::pair(low - start, high - start);
        };
        const auto columns = range(from.x, dx, box.left, int64_t(box.right) - 1);
        const auto rows = range(from.y, dy, box.top, int64_t(box.bottom) - 1);
        const auto [along, across] = steep ? std::pair(rows, columns) : std::pair(columns, rows);
        steps.ClipAlong(along.first, along.second);
        steps.ClipAcross(across.first, across.second);
        // Neither `skip` nor `put` is called in this case; a caller that counts pixels has to
        // allow for that.
        if (steps.first >= steps.last) return;
        moved = steps.GetAcross(steps.first);
    }

    const int sign_x = dx < 0 ? -1 : 1, sign_y = dy < 0 ? -1 : 1;
    const int64_t x = from.x + sign_x * (steep ? moved : steps.first), y = from.y + sign_y * (steep ? steps.first : moved);
    uint32_t* pixel = surface.GetRow(static_cast<int>(y)) + x;
    const ptrdiff_t step_x = sign_x, step_y = sign_y * surface.stride;
    const ptrdiff_t along_step = steep ? step_y : step_x, across_step = steep ? step_x : step_y;
    skip(steps.first);
    // Above 0 the line has come closer to the next row.
    int64_t error = static_cast<int64_t>(Wide(2) * (steps.first + 1) * steps.across - Wide(2 * moved + 1) * steps.along);
    // `error` tells whether the next step moves across, by the same rounding as GetAcross. With
    // along 4 and across 2 it is 0, 4, 0, 4 at the four pixels, which puts them 0, 0, 1, 1 across.
    for (int64_t left = steps.last - steps.first; left > 0; --left) {
        put(pixel);
        pixel += along_step;
        if (error > 0) {
            pixel += across_step;
            error -= 2 * steps.along;
        }
        error += 2 * steps.across;
    }
}

}  // namespace

void DrawThinLine(const DeviceContext& dc, POINT from, POINT to, uint32_t pixel, DashWalk* dashes) {
    const Surface& surface = *dc.surface;
    const int rop = dc.state.rop;
    const auto skip = [](int64_t) {};
    // Kept aside because the walk through one rectangle of the clip moves `position`, and the next
    // rectangle must count from the same start.
    const unsigned start = dashes ? dashes->position : 0;
    const auto draw = [&](const RECT& box) {
        if (dashes) {
            const bool fills_gaps = dc.state.back_mode == OPAQUE;
            const uint32_t gap = GetPixelOf(dc.state.back_color);
            // The dashes lie where they would without a clip.
            const auto skip_dashes = [&](int64_t count) { dashes->GoTo(start + count); };
            return WalkLine(surface, from, to, box, skip_dashes, [&](uint32_t* at) {
                // Take must run for gaps as well, even when they are not painted, since it moves
                // the position on.
                if (dashes->Take())
                    *at = MixPixels(rop, pixel, *at);
                else if (fills_gaps)
                    *at = MixPixels(rop, gap, *at);
            });
        }
        if (rop == R2_COPYPEN) return WalkLine(surface, from, to, box, skip, [=](uint32_t* at) { *at = pixel; });
        WalkLine(surface, from, to, box, skip, [=](uint32_t* at) { *at = MixPixels(rop, pixel, *at); });
    };
    if (dc.is_simple)
        draw(dc.area_box);
    else
        for (int i = 0, n = dc.area.GetCount(); i < n; ++i) draw(dc.area.GetRect(i));
    // Set from the full length, whatever the clip left, so that the next line goes on with the
    // pattern where this one ends.
    if (dashes) dashes->GoTo(start + std::max(std::abs(int64_t(to.x) - from.x), std::abs(int64_t(to.y) - from.y)));
}

/* Areas. */

namespace {

/// A side of an outline on its way down: where it enters the next row, rounded up to a pixel.
struct Edge {
    int64_t x;
    int64_t error, step_error, height;  // x is too large by error / height
    int64_t step;
    int top, bottom;

    // `a` must lie above `b`, as `height` is a divisor. An edge that begins above `first_row` is
    // moved down to it at once, without walking the rows between.
    Edge(POINT a, POINT b, int first_row) : height(int64_t(b.y) - a.y), top(std::max(a.y, first_row)), bottom(b.y) {
        const int64_t dx = int64_t(b.x) - a.x;
        const Wide over = Wide(dx) * (int64_t(top) - a.y);
        const Wide up = DivideUp(over, height);
        x = a.x + static_cast<int64_t>(up);
        error = static_cast<int64_t>(up * height - over);
        step = static_cast<int64_t>(DivideUp(dx, height));
        step_error = step * height - dx;
    }
    // Both errors are below `height`, so one correction is enough. For an edge from (0, 0) to (2,
    // 3), step and step_error are 1: x runs 0, 1, 2, which is 0, 2/3 and 4/3 rounded up.
    void GoDown() {
        x += step;
        error += step_error;
        if (error >= height) {
            error -= height;
            --x;
        }
    }
};

}  // namespace

/// Calls `span(y, left, right)` for the pixels inside an odd number of outlines.
template <class Span>
static void ScanPolygons(const std::vector<std::vector<POINT>>& outlines, int first_row, int last_row, Span span) {
    // Static so that the memory is used again by the next call. `active` points into this vector,
    // which therefore must not grow once the rows are being walked.
    static std::vector<Edge> edges;
    edges.clear();
    for (const std::vector<POINT>& outline : outlines) {
        for (size_t i = 0; i < outline.size(); ++i) {
            // The first point is paired with the last, which closes the outline.
            POINT a = outline[i ? i - 1 : outline.size() - 1], b = outline[i];
            // A level side crosses no row, and its height of 0 could not be divided by.
            if (a.y == b.y) continue;
            if (a.y > b.y) std::swap(a, b);
            // A side covers the rows from a.y up to, but not including, b.y. Where one side ends
            // and the next goes on downwards, the row is thus counted once, and the crossings of a
            // row stay even in number.
            if (b.y > first_row && a.y < last_row) edges.emplace_back(a, b, first_row);
        }
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.top < b.top; });

    static std::vector<Edge*> active;
    active.clear();
    size_t next = 0;
    for (int y = edges.empty() ? last_row : edges.front().top; y < last_row; ++y) {
        for (; next < edges.size() && edges[next].top == y; ++next) active.push_back(&edges[next]);
        // Between outlines that lie one above the other there can be empty rows; the scan ends
        // when no edge is still to come.
        if (active.empty()) {
            if (next == edges.size()) break;
            continue;
        }
        // From one row to the next the order hardly changes.
        for (size_t i = 1; i < active.size(); ++i) {
            Edge* const edge = active[i];
            size_t at = i;
            for (; at && active[at - 1]->x > edge->x; --at) active[at] = active[at - 1];
            active[at] = edge;
        }
        // Crossings taken in pairs give the odd-even rule. As x is rounded up, `left` is the first
        // pixel inside and `right` the first one outside.
        for (size_t i = 0; i + 1 < active.size(); i += 2)
            if (active[i]->x < active[i + 1]->x) span(y, active[i]->x, active[i + 1]->x);
        // Packs the edges that go on to the front of the list. One that ends is dropped before it
        // would step past its last row.
        size_t kept = 0;
        for (Edge* const edge : active) {
            if (edge->bottom == y + 1) continue;
            edge->GoDown();
            active[kept++] = edge;
        }
        active.resize(kept);
    }
}

/// Whether a hatch has a line through a pixel; all of them repeat after 8.
static bool IsOnHatch(int hatch, int x, int y) {
    // `& 7` also repeats evenly left of and above the origin: -3 & 7 is 5, whereas -3 % 8 would
    // stay -3.
    const bool across = (y & 7) == 0, up = (x & 7) == 0, down_right = ((x - y) & 7) == 0, up_right = ((x + y) & 7) == 0;
    switch (hatch) {
        case HS_HORIZONTAL: return across;
        case HS_VERTICAL: return up;
        case HS_FDIAGONAL: return down_right;
        case HS_BDIAGONAL: return up_right;
        case HS_CROSS: return across || up;
        default: return down_right || up_right;
    }
}

void FillRow(const DeviceContext& dc, int y, int left, int right) {
    const BrushObject& brush = dc.GetBrush();
    const uint32_t pixel = GetPixelOf(brush.color), back = GetPixelOf(dc.state.back_color);
    const int rop = dc.state.rop;
    const bool fills_back = dc.state.back_mode == OPAQUE;
    ForEachRun(dc, y, left, right, [&](uint32_t* at, int count, int x, int row) {
        if (brush.hatch == BrushObject::Solid) {
            if (rop == R2_COPYPEN)
                std::fill_n(at, count, pixel);
            else
                for (int i = 0; i < count; ++i) at[i] = MixPixels(rop, pixel, at[i]);
            return;
        }
        for (int i = 0; i < count; ++i) {
            // Counted from the context's origin, not from the start of the run, so the pieces of a
            // clipped row fit together.
            const bool on = IsOnHatch(brush.hatch, x + i - dc.origin.x, row - dc.origin.y);
            if (on || fills_back) at[i] = MixPixels(rop, on ? pixel : back, at[i]);
        }
    });
}

void FillPolygons(const DeviceContext& dc, const std::vector<std::vector<POINT>>& outlines) {
    if (dc.GetBrush().hatch == BrushObject::Nothing) return;
    const RECT& box = dc.area_box;
    // The scan is limited to the rows of the box, as FillRow needs. Edges can lie far outside, so
    // x is brought into the box before it is narrowed to int.
    ScanPolygons(outlines, box.top, box.bottom, [&](int y, int64_t left, int64_t right) {
        FillRow(dc, y, static_cast<int>(std::clamp<int64_t>(left, box.left, box.right)),
                static_cast<int>(std::clamp<int64_t>(right, box.left, box.right)));
    });
}

Region GetPolygonRegion(const std::vector<std::vector<POINT>>& outlines, const RECT& within) {
    Region region;
    ScanPolygons(outlines, within.top, within.bottom, [&](int y, int64_t left, int64_t right) {
        region.Add(RECT{static_cast<int>(std::clamp<int64_t>(left, within.left, within.right)), y,
                        static_cast<int>(std::clamp<int64_t>(right, within.left, within.right)), y + 1});
    });
    return region;
}

/* Wide lines. */

void DrawWideLine(const DeviceContext& dc, const std::vector<POINT>& points, bool closed) {
    const PenObject& pen = dc.GetPen();
    const Surface& surface = *dc.surface;
    // Cairo wants the rows from the top down; pixels of a picture kept the other way are drawn upside down.
    const bool upside_down = surface.stride < 0;
    // With a negative stride the last row has the lowest address, and Cairo gets its memory from
    // there with a positive stride in bytes, 4 for a pixel.
    auto* const memory = reinterpret_cast<unsigned char*>(upside_down ? surface.GetRow(surface.height - 1) : surface.pixels);
    cairo_surface_t* target = cairo_image_surface_create_for_data(memory, CAIRO_FORMAT_RGB24, surface.width, surface.height,
                                                                  static_cast<int>(std::abs(surface.stride) * 4));
    cairo_t* context = cairo_create(target);
    // Turns y into height - y. In a surface 100 rows high, row 0 becomes Cairo's row 99, which is
    // where its pixels are.
    if (upside_down) {
        cairo_translate(context, 0, surface.height);
        cairo_scale(context, 1, -1);
    }
    for (int i = 0, n = dc.area.GetCount(); i < n; ++i) {
        const RECT part = dc.area.GetRect(i);
        cairo_rectangle(context, part.left, part.top, GetWidth(part), GetHeight(part));
    }
    // Clips to the union of the rectangles and clears the path; otherwise they would be stroked
    // along with the line.
    cairo_clip(context);
    cairo_set_antialias(context, CAIRO_ANTIALIAS_NONE);
    cairo_set_line_cap(context, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_width(context, pen.width);
    const uint32_t pixel = GetPixelOf(pen.color);
    cairo_set_source_rgb(context, (pixel >> 16) / 255.0, (pixel >> 8 & 0xFF) / 255.0, (pixel & 0xFF) / 255.0);
    // Far points only have to keep the direction; Cairo's numbers end at 8 million.
    constexpr double farthest = 4e6;
    for (const POINT& p : points)
        cairo_line_to(context, std::clamp(p.x + 0.5, -farthest, farthest), std::clamp(p.y + 0.5, -farthest, farthest));
    // Joins the last point to the first with a round join instead of leaving two caps.
    if (closed) cairo_close_path(context);
    cairo_stroke(context);
    cairo_destroy(context);
    cairo_surface_destroy(target);
}
