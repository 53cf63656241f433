// area.cpp: the insides of outlines, filled with a brush or shaded.
#include "platform/graphics/gdi.h"
#include "platform/graphics/printer_page.h"
#include "platform/graphics/raster.h"
#include "platform/graphics/slope.h"

/* Brushes. */

BrushRows::BrushRows(const DeviceContext& dc)
    : dc(dc), hatch(dc.GetBrush().hatch), mix(dc.state.rop, GetPixelOf(dc.GetBrush().color)), gap_mix(GetGapMix(dc)) {}

/// Whether a hatch has a line through a pixel; all of them repeat after 8.
static bool IsOnHatch(int hatch, int x, int y) {
    enum { Across = 1, Upright = 2, Falling = 4, Rising = 8 };
    // Indexed by the hatch style, so it must be 0 to 5; CreateHatchBrush lets no other through.
    static constexpr int lines[] = {Across, Upright, Falling, Rising, Across | Upright, Falling | Rising};
    // Masking with 7 also finds multiples of 8 among negative numbers, so the pattern goes on
    // unbroken to the left of and above the origin.
    const auto is_on = [=](int line, int way) { return lines[hatch] & line && (way & 7) == 0; };
    return is_on(Across, y) || is_on(Upright, x) || is_on(Falling, x - y) || is_on(Rising, x + y);
}

// Takes a row in pixels of the surface, not in the coordinates of the caller. It does not test for
// a brush that draws nothing; callers do so first.
void BrushRows::Fill(int y, int left, int right) const {
    ForEachRun(dc, y, left, right, [&](uint32_t* at, int count, int x, int) {
        // A plain mix does not need the old pixel, so the whole run gets one value.
        if (hatch == BrushObject::Solid && mix.IsPlain()) {
            std::fill_n(at, count, mix(0));
            return;
        }
        for (int i = 0; i < count; ++i) {
            // Counted from the origin of the context, so that the hatch moves along with it.
            const bool on = hatch == BrushObject::Solid || IsOnHatch(hatch, x + i - dc.origin.x, y - dc.origin.y);
            at[i] = (on ? mix : gap_mix)(at[i]);
        }
    });
}

void BrushRows::Fill(const RECT& box) const {
    if (hatch == BrushObject::Nothing) return;
    // Rows outside the clipped area are cut off here, which spares walking through a box that is
    // far taller than the surface.
    const int bottom = std::min(box.bottom, dc.area_box.bottom);
    for (int y = std::max(box.top, dc.area_box.top); y < bottom; ++y) Fill(y, box.left, box.right);
}

/* Outlines. */

namespace {

/// A side of an outline on its way down.
template <class Number>
struct Edge {
    Slope<Number> x;  ///< in this row, rounded up to a pixel
    int top;
    // The first row that the side no longer reaches. A signed field of 2 bits is just enough for
    // the turn of 1 or -1.
    int bottom : 30;
    int turn : 2;  ///< 1 or -1: whether its outline goes down or up here
};

/// The sides that reach into the rows from `top` to `bottom`, in the order in which they begin there.
template <class Number>
const std::vector<Edge<Number>>& GetEdges(const Outlines& outlines, POINT origin, int top, int bottom) {
    // Kept between calls to reuse its memory. The result is therefore overwritten by the next call
    // with the same number type.
    static std::vector<Edge<Number>> edges;
    edges.clear();
    size_t start = 0;
    for (const size_t end : outlines.ends) {
        for (size_t i = start; i < end; ++i) {
            // The first point of each outline is joined to its last, which closes it. With ends at
            // 3 and 7, the second outline starts with the side from point 6 to point 3.
            FarPoint a = Offset(outlines.points[i > start ? i - 1 : end - 1], origin),
                     b = Offset(outlines.points[i], origin);
            const bool up = a.y > b.y;
            if (up) std::swap(a, b);
            // A side covers the rows from its upper end up to, but not including, its lower end.
            // So a corner between two sides counts once, and level sides add nothing.
            if (a.y == b.y || b.y <= top || a.y >= bottom) continue;
            Slope<Number> x(b.x - a.x, b.y - a.y, (a.x + 1) * Slope<Number>::One);
            const int64_t first = std::max<int64_t>(a.y, top);
            // Jumps straight to the first row wanted: a side that begins 100 rows above it is
            // moved on by 100 at once.
            x.Skip(first - a.y);
            edges.push_back(
                {x, static_cast<int>(first), static_cast<int>(std::min<int64_t>(b.y, bottom)), up ? -1 : 1});
        }
        start = end;
    }
    std::sort(edges.begin(), edges.end(),
              [](const Edge<Number>& a, const Edge<Number>& b) { return a.top != b.top ? a.top < b.top : a.x < b.x; });
    return edges;
}

// Walks down row by row with the sides that cross the current one and passes on the spans between
// them. The edges must come sorted by their first row, as GetEdges leaves them.
template <class Number, class Span>
void ScanEdges(const std::vector<Edge<Number>>& edges, bool winding, const RECT& box, Span span) {
    // Those in the current row, from left to right.
    static std::vector<Edge<Number>> active;
    active.clear();
    // Moves sides that lie further right up by one place until the new one fits. The place at the
    // given index must exist already, and its content is lost.
    const auto put = [](size_t at, const Edge<Number>& edge) {
        for (; at && edge.x < active[at - 1].x; --at) active[at] = active[at - 1];
        active[at] = edge;
    };
    const auto get_column = [&](const Edge<Number>& edge) {
        return static_cast<int>(std::clamp<int64_t>(edge.x.GetPixel(), box.left, box.right));
    };
    auto next = edges.begin();
    for (int y = 0; next != edges.end() || !active.empty(); ++y) {
        // Skips the empty rows between outlines that lie one above the other.
        if (active.empty()) y = next->top;
        for (; next != edges.end() && next->top == y; ++next) {
            active.push_back(*next);
            put(active.size() - 1, *next);
        }
        // Without winding, the sides are taken in pairs, so an outline within another leaves a
        // hole.
        for (size_t i = 0; i + 1 < active.size(); i += 2) {
            const int left = get_column(active[i]);
            // What is wound around more than once reaches to where it is not any more.
            for (int turns = active[i].turn; winding && (turns += active[i + 1].turn) && i + 2 < active.size();) ++i;
            const int right = get_column(active[i + 1]);
            if (left < right) span(y, left, right);
        }
        // From one row to the next the order hardly changes.
        size_t kept = 0;
        for (Edge<Number>& edge : active) {
            // This was the last row of the side; the places behind it close up.
            if (edge.bottom == y + 1) continue;
            edge.x.Step();
            const bool stays = &edge == &active[kept] && (!kept || !(edge.x < active[kept - 1].x));
            // The copy is needed because moving the others up can overwrite the very element that
            // the reference stands for.
            if (!stays) put(kept, Edge<Number>(edge));
            ++kept;
        }
        active.erase(active.begin() + static_cast<ptrdiff_t>(kept), active.end());
    }
}

/// Calls `span(y, left, right)` for the pixels in the box that lie inside the outlines.
template <class Span>
void ScanOutlines(const Outlines& outlines, POINT origin, const RECT& box, Span span) {
    if (IsEmpty(box)) return;
    const auto is_near = [=](POINT p) { return IsNear(Offset(p, origin)); };
    // One corner too far away is enough to have all sides computed with the wider numbers.
    if (std::all_of(outlines.points.begin(), outlines.points.end(), is_near))
        ScanEdges(GetEdges<NearNumber>(outlines, origin, box.top, box.bottom), outlines.winding, box, span);
    else
        ScanEdges(GetEdges<FarNumber>(outlines, origin, box.top, box.bottom), outlines.winding, box, span);
}

}  // namespace

void FillOutlines(const DeviceContext& dc, const Outlines& outlines) {
    // Must come before the rows are filled, since the fill for single rows does not ask.
    if (dc.GetBrush().hatch == BrushObject::Nothing) return;
    const BrushRows brush(dc);
    ScanOutlines(outlines, dc.origin, dc.area_box, [&](int y, int left, int right) { brush.Fill(y, left, right); });
}

Region GetPolygonRegion(const std::vector<POINT>& corners, POINT origin, const RECT& within) {
    std::vector<RECT> rows;
    // Each span becomes a box one row high; a concave polygon can give several in the same row.
    const auto add = [&](int y, int left, int right) { rows.push_back({left, y, right, y + 1}); };
    ScanOutlines({corners, {corners.size()}}, origin, within, add);
    return Region(rows);
}

void ShadeTriangle(const DeviceContext& dc, const TRIVERTEX* const (&corners)[3]) {
    Outlines outline{{}, {3}};
    for (const TRIVERTEX* const corner : corners) outline.points.push_back({corner->x, corner->y});
    const POINT* const p = outline.points.data();
    if (dc.printer) return dc.printer->Shade(dc, p, corners);
    // Converted before subtracting, so that corners far apart cannot overflow. The cross product
    // is twice the area, with a sign that tells the direction of the corners.
    const double x1 = double(p[1].x) - p[0].x, y1 = double(p[1].y) - p[0].y, x2 = double(p[2].x) - p[0].x,
                 y2 = double(p[2].y) - p[0].y, twice_area = x1 * y2 - y1 * x2;
    // All corners lie on one line; there is nothing to fill, and the divisions below would be by
    // zero.
    if (twice_area == 0) return;

    // How a channel changes from pixel to pixel.
    struct Channel {
        double start, across, down;
    } channels[3];
    constexpr WORD TRIVERTEX::*members[] = {&TRIVERTEX::Red, &TRIVERTEX::Green, &TRIVERTEX::Blue};
    for (int i = 0; i < 3; ++i) {
        const double start = corners[0]->*members[i], way1 = corners[1]->*members[i] - start,
                     way2 = corners[2]->*members[i] - start;
        // Solves for the plane through the three corner values. With corners (0,0), (10,0), (0,10)
        // and red 0, 65280, 0, the doubled area is 100, red grows by 6528 per column and not at
        // all per row.
        channels[i] = {start, (way1 * y2 - way2 * y1) / twice_area, (way2 * x1 - way1 * x2) / twice_area};
    }
    const FarPoint first = Offset(p[0], dc.origin);
    ScanOutlines(outline, dc.origin, dc.area_box, [&](int y, int left, int right) {
        ForEachRun(dc, y, left, right, [&](uint32_t* at, int count, int x, int) {
            const double across = static_cast<double>(x - first.x), down = static_cast<double>(y - first.y);
            for (int i = 0; i < count; ++i) {
                uint32_t pixel = 0;
                for (const Channel& channel : channels) {
                    const double value = channel.start + (across + i) * channel.across + down * channel.down;
                    // Rounded edges can put a pixel slightly outside the triangle, so the value is
                    // clamped before the conversion. The upper 8 of 16 bits are kept: 32640
                    // becomes 127. Red goes in first and ends up highest.
                    pixel = pixel << 8 | static_cast<uint32_t>(std::clamp(value, 0.0, 65535.0)) >> 8;
                }
                at[i] = pixel;
            }
        });
    });
}
