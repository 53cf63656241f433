// raster.h: lines and areas straight into pixels, without any smoothing. Their points are in the coordinates of the
// device context, anywhere in the 32-bit range; rows and boxes of pixels are in those of its surface.
#pragma once

#include "platform/graphics/device.h"

#include <algorithm>
#include <span>

struct TRIVERTEX;

/// What a raster operation makes of a pixel.
class PixelMix {
public:
    PixelMix(int rop, uint32_t pen) : kept(0), flipped(pen) {
        if (rop != R2_COPYPEN) Combine(rop);
    }

    uint32_t operator()(uint32_t old) const { return (old & kept) ^ flipped; }
    /// The old pixel does not matter.
    bool IsPlain() const { return kept == 0; }

private:
    uint32_t kept, flipped;

    void Combine(int rop);
};

/// For what a pen or a brush leaves out: it stays as it is when the background is transparent.
PixelMix GetGapMix(const DeviceContext& dc);

/// Calls `fill(first pixel, count, x, y)` for what the clip leaves of a row of pixels. `y` must lie inside the area's
/// box.
template <class Fill>
void ForEachRun(const DeviceContext& dc, int y, int left, int right, Fill fill) {
    left = std::max(left, dc.area_box.left);
    right = std::min(right, dc.area_box.right);
    if (left >= right) return;
    uint32_t* const row = dc.surface->GetRow(y);
    if (dc.is_simple) return fill(row + left, right - left, left, y);
    dc.ForEachPart(y, y, [=](const RECT& part) {
        const int from = std::max(left, part.left), to = std::min(right, part.right);
        if (from < to) fill(row + from, to - from, from, y);
    });
}

/// Null where nothing may be drawn.
inline uint32_t* FindPixel(const DeviceContext& dc, const FarPoint& p) {
    const RECT& box = dc.area_box;
    if (p.x < box.left || p.x >= box.right || p.y < box.top || p.y >= box.bottom) return nullptr;
    if (!dc.is_simple && !dc.area.Contains(static_cast<int>(p.x), static_cast<int>(p.y))) return nullptr;
    return dc.surface->GetRow(static_cast<int>(p.y)) + p.x;
}

/// A line without its last pixel, none of which lies outside of the picture. `at` is its first one.
void DrawLineInside(uint32_t* at, int dx, int dy, ptrdiff_t stride, uint32_t color);

/* Lines, with the context's pen. */

/// How many pixels a pen draws, leaves out, draws ...; nothing for a solid one.
std::span<const uint8_t> GetDashes(int style);

/// A pen that is one pixel wide. Its dashes go on from line to line.
class ThinPen {
public:
    explicit ThinPen(const DeviceContext& dc);

    /// Leaves out the last pixel.
    void DrawLine(POINT from, POINT to);
    void DrawPixel(const FarPoint& place);

private:
    const DeviceContext& dc;
    uint32_t dashes;  ///< a bit for each of the pixels after which they repeat
    PixelMix mix, gap_mix;
    uint32_t position = 0;

    template <class Number>
    void Draw(const FarPoint& from, const FarPoint& to, const RECT& box) const;
};

/// As wide as the pen, with round ends.
void DrawWideLine(const DeviceContext& dc, const POINT* points, size_t count, bool closed);

/// With the context's pen, whatever it is and whatever the context draws on.
void DrawOutline(const DeviceContext& dc, const POINT* points, size_t count, bool closed);

/* Areas. */

/// Puts the context's brush on rows of pixels.
class BrushRows {
public:
    explicit BrushRows(const DeviceContext& dc);

    /// `y` must lie inside the area's box.
    void Fill(int y, int left, int right) const;
    void Fill(const RECT& box) const;

private:
    const DeviceContext& dc;
    int hatch;
    PixelMix mix, gap_mix;
};

/// What lies inside the outlines, with the context's brush; right and bottom edges lie outside.
void FillOutlines(const DeviceContext& dc, const Outlines& outlines);
/// The same, whatever the context draws on.
void FillInside(const DeviceContext& dc, const Outlines& outlines);
Region GetPolygonRegion(const std::vector<POINT>& corners, POINT origin, const RECT& within);
/// The colours of the corners run into each other.
void ShadeTriangle(const DeviceContext& dc, const TRIVERTEX* const (&corners)[3]);
