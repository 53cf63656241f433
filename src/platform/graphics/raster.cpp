#include "platform/graphics/raster.h"

#include "platform/graphics/slope.h"

#include <cmath>

void PixelMix::Combine(int rop) {
    // A bit each for what becomes of 0 under a 0 of the pen, of 1 under 0, of 0 under 1 and of 1 under 1.
    const int results = rop - 1;
    const uint32_t pen = flipped;
    const auto get = [=](int old) { return (results >> old & 1 ? ~pen : 0) | (results >> (old + 2) & 1 ? pen : 0); };
    kept = get(0) ^ get(1);
    flipped = get(0) & 0xFFFFFF;
}

PixelMix GetGapMix(const DeviceContext& dc) {
    constexpr int leave = 11;
    return {dc.state.back_mode == OPAQUE ? dc.state.rop : leave, GetPixelOf(dc.state.back_color)};
}

/* Thin lines. */

/// All dashes repeat after so many pixels.
constexpr uint32_t DashPeriod = 24, Solid = (1 << DashPeriod) - 1;

std::span<const uint8_t> GetDashes(int style) {
    static constexpr uint8_t dash[] = {18, 6}, dot[] = {3, 3}, dash_dot[] = {9, 6, 3, 6},
                             dash_dot_dot[] = {9, 3, 3, 3, 3, 3};
    static constexpr std::span<const uint8_t> all[] = {{}, dash, dot, dash_dot, dash_dot_dot};
    return PS_DASH <= style && style <= PS_DASHDOTDOT ? all[style] : all[PS_SOLID];
}

static uint32_t GetDashBits(int style) {
    const std::span<const uint8_t> dashes = GetDashes(style);
    if (dashes.empty()) return Solid;
    uint32_t bits = 0;
    for (uint32_t i = 0, at = 0; at < DashPeriod; ++i) {
        const uint32_t length = dashes[i % dashes.size()];
        if (i % 2 == 0) bits |= ((1u << length) - 1) << at;
        at += length;
    }
    return bits;
}

ThinPen::ThinPen(const DeviceContext& dc)
    : dc(dc),
      dashes(GetDashBits(dc.GetPen().style)),
      mix(dc.state.rop, GetPixelOf(dc.GetPen().color)),
      gap_mix(dashes == Solid ? PixelMix(R2_COPYPEN, 0) : GetGapMix(dc)) {}

void ThinPen::DrawPixel(const FarPoint& place) {
    const PixelMix& one = dashes >> position & 1 ? mix : gap_mix;
    if (uint32_t* const pixel = FindPixel(dc, place)) *pixel = one(*pixel);
    position = (position + 1) % DashPeriod;
}

static bool IsInside(const FarPoint& p, const RECT& box) {
    return p.x >= box.left && p.x < box.right && p.y >= box.top && p.y < box.bottom;
}

/// Calls `put(pixel, step)` for all pixels of a line that lie in the box, but for the line's last one.
template <class Number, class Put>
static void WalkLine(const Surface& surface, const FarPoint& from, const FarPoint& to, const RECT& box, Put put) {
    const int64_t dx = to.x - from.x, dy = to.y - from.y;
    const bool steep = std::abs(dy) > std::abs(dx);
    const int64_t along = steep ? dy : dx, length = std::abs(along);
    if (length == 0) return;
    // Of two pixels that are equally near the upper or left one is taken, whichever way the line runs.
    Slope<Number> slope(steep ? dx : dy, length, Slope<Number>::One / 2);
    int64_t first = 0, last = length;
    if (!IsInside(from, box) || !IsInside(to, box)) {
        // The box as seen from the start of the line; it never moves further across than along.
        const int64_t left = box.left - from.x, right = box.right - from.x, top = box.top - from.y,
                      bottom = box.bottom - from.y;
        const int64_t low = steep ? top : left, high = steep ? bottom : right;
        first = std::clamp<int64_t>(along > 0 ? low : 1 - high, 0, length);
        last = std::clamp<int64_t>(along > 0 ? high : 1 - low, first, length);
        slope.Clip(std::clamp(steep ? left : top, -length, length + 1),
                   std::clamp(steep ? right : bottom, -length, length + 1), first, last);
        slope.Skip(first);
    }
    const ptrdiff_t along_step = (steep ? surface.stride : 1) * (along > 0 ? 1 : -1);
    const ptrdiff_t across_step = steep ? 1 : surface.stride;
    uint32_t* const pixels = surface.pixels;
    ptrdiff_t at = from.y * surface.stride + from.x + first * along_step;
    for (int64_t step = first; step < last; ++step) {
        put(pixels[at + slope.GetPixel() * across_step], step);
        at += along_step;
        slope.Step();
    }
}

void DrawLineInside(uint32_t* at, int dx, int dy, ptrdiff_t stride, uint32_t color) {
    // As above, but most lines are short and each runs another way: few choices are left to the processor's guess.
    const int wide = std::abs(dx), high = std::abs(dy);
    const bool steep = high > wide;
    const int length = steep ? high : wide;
    const ptrdiff_t right = dx > 0 ? 1 : -1, down = dy > 0 ? stride : -stride;
    const ptrdiff_t along = steep ? down : right, across = steep ? 1 : stride;
    Slope<NearNumber> slope(steep ? dx : dy, std::max(length, 1), Slope<NearNumber>::One / 2);
    for (int i = 0; i < length; ++i, at += along, slope.Step()) at[slope.GetPixel() * across] = color;
}

template <class Number>
void ThinPen::Draw(const FarPoint& from, const FarPoint& to, const RECT& box) const {
    const Surface& surface = *dc.surface;
    if (dashes != Solid) {
        // They lie where they would without a clip.
        WalkLine<Number>(surface, from, to, box, [this](uint32_t& pixel, int64_t step) {
            const uint64_t place = (position + static_cast<uint64_t>(step)) % DashPeriod;
            pixel = (dashes >> place & 1 ? mix : gap_mix)(pixel);
        });
    } else if (mix.IsPlain()) {
        WalkLine<Number>(surface, from, to, box, [color = mix(0)](uint32_t& pixel, int64_t) { pixel = color; });
    } else {
        WalkLine<Number>(surface, from, to, box, [mix = mix](uint32_t& pixel, int64_t) { pixel = mix(pixel); });
    }
}

void ThinPen::DrawLine(POINT start, POINT end) {
    const FarPoint from = Offset(start, dc.origin), to = Offset(end, dc.origin);
    if (from.y == to.y && dashes == Solid && mix.IsPlain()) {
        // Many lines of a plan lie in one row, which is filled at once.
        const RECT row = from.x < to.x ? MakeRect(from.x, from.y, to.x, from.y + 1)
                                       : MakeRect(to.x + 1, from.y, from.x + 1, from.y + 1);
        if (row.top >= dc.area_box.top && row.top < dc.area_box.bottom)
            ForEachRun(dc, row.top, row.left, row.right,
                       [=, this](uint32_t* at, int count, int, int) { std::fill_n(at, count, mix(0)); });
        return;
    }
    const bool near = IsNear(from) && IsNear(to);
    const auto draw = [&](const RECT& box) { near ? Draw<NearNumber>(from, to, box) : Draw<FarNumber>(from, to, box); };
    if (dc.is_simple)
        draw(dc.area_box);
    else
        dc.ForEachPart(std::min(from.y, to.y), std::max(from.y, to.y), draw);
    const int64_t length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
    position = static_cast<uint32_t>((position + length) % DashPeriod);
}

/* Wide lines. */

/// What is no farther than `radius` from a line, row by row: two arcs with straight sides between them.
class WideLine {
public:
    WideLine(double x1, double y1, double x2, double y2, double radius)
        : x1(x1), y1(y1), x2(x2), y2(y2), radius(radius) {
        if (y1 > y2) {
            std::swap(this->x1, this->x2);
            std::swap(this->y1, this->y2);
        }
        const double dx = this->x2 - this->x1, dy = this->y2 - this->y1, length = std::hypot(dx, dy);
        if (length > 0) {
            cosine = dx / length;
            sine = dy / length;
            slant = dy > 0 ? dx / dy : 0;
        }
    }

    double GetTop() const { return y1 - radius; }
    double GetBottom() const { return y2 + radius; }
    /// Where the left side lies for -1, the right one for 1.
    double GetSide(double y, int side) const {
        const double turn = -side * radius * cosine;
        if (y < y1 + turn) return x1 + side * GetReach(y - y1);
        if (y >= y2 + turn) return x2 + side * GetReach(y - y2);
        return x1 + side * radius * sine + (y - y1 - turn) * slant;
    }

private:
    double x1, y1, x2, y2, radius;
    double cosine = 1, sine = 0, slant = 0;

    double GetReach(double dy) const { return std::sqrt(std::max(radius * radius - dy * dy, 0.0)); }
};

void DrawWideLine(const DeviceContext& dc, const POINT* points, size_t count, bool closed) {
    const RECT& clip = dc.area_box;
    const int width = dc.GetPen().width;
    const PixelMix mix(dc.state.rop, GetPixelOf(dc.GetPen().color));
    // The middle of an even number of pixels lies between two of them.
    const double shift = width % 2 ? 0 : -0.5;
    const auto round_up = [](double value, int low, int high) {
        const double near = std::clamp<double>(value, low, high);
        const int whole = static_cast<int>(near);
        return whole + (whole < near);
    };
    const auto for_each_row = [&](auto take) {
        for (size_t i = closed ? 0 : 1; i < count; ++i) {
            const FarPoint a = Offset(points[i ? i - 1 : count - 1], dc.origin), b = Offset(points[i], dc.origin);
            const WideLine line(static_cast<double>(a.x) + shift, static_cast<double>(a.y) + shift,
                                static_cast<double>(b.x) + shift, static_cast<double>(b.y) + shift, width / 2.0);
            const int last = round_up(line.GetBottom(), clip.top, clip.bottom);
            for (int y = round_up(line.GetTop(), clip.top, clip.bottom); y < last; ++y)
                take(y, round_up(line.GetSide(y, -1), clip.left, clip.right),
                     round_up(line.GetSide(y, 1), clip.left, clip.right));
        }
    };
    if (mix.IsPlain()) {
        const uint32_t pixel = mix(0);
        for_each_row([&](int y, int left, int right) {
            ForEachRun(dc, y, left, right, [=](uint32_t* at, int length, int, int) { std::fill_n(at, length, pixel); });
        });
        return;
    }
    // Where lines overlap, each pixel is to be changed once.
    std::vector<RECT> rows;
    for_each_row([&](int y, int left, int right) { rows.push_back({left, y, right, y + 1}); });
    const Region region(rows);
    for (int i = 0, n = region.GetCount(); i < n; ++i) {
        const RECT part = region.GetRect(i);
        for (int y = part.top; y < part.bottom; ++y)
            ForEachRun(dc, y, part.left, part.right,
                       [&](uint32_t* at, int length, int, int) { std::transform(at, at + length, at, mix); });
    }
}
