// raster.h: lines and areas straight into pixels, in whole numbers and without any smoothing.
#pragma once

#include "platform/device.h"

#include <algorithm>
#include <span>

/// How a new pixel and the one that is there make the result.
uint32_t MixPixels(int rop, uint32_t pen, uint32_t old);

/// Calls `fill(first pixel, count, x, y)` for what the clip leaves of a row of pixels. `y` must lie inside the area's box.
template <class Fill>
void ForEachRun(const DeviceContext& dc, int y, int left, int right, Fill fill) {
    left = std::max(left, dc.area_box.left);
    right = std::min(right, dc.area_box.right);
    if (left >= right) return;
    uint32_t* const row = dc.surface->GetRow(y);
    if (dc.is_simple) return fill(row + left, right - left, left, y);
    for (int i = 0, n = dc.area.GetCount(); i < n; ++i) {
        const RECT part = dc.area.GetRect(i);
        if (part.top > y) return;
        const int from = std::max(left, part.left), to = std::min(right, part.right);
        if (part.bottom > y && from < to) fill(row + from, to - from, from, y);
    }
}

/// How many pixels a pen draws, leaves out, draws ...; nothing for a solid one.
std::span<const uint8_t> GetDashes(int style);

/// Places of a dashed line that are drawn, and a position in it that goes on from line to line.
struct DashWalk {
    int style = PS_SOLID;
    unsigned position = 0;

    /// Whether the next pixel belongs to a dash.
    bool Take();
    /// All patterns repeat after 24 pixels.
    void GoTo(int64_t pixel) { position = static_cast<unsigned>(pixel % 24); }
};

/// From the first point up to, but not including, the last, in pixels of the surface.
void DrawThinLine(const DeviceContext& dc, POINT from, POINT to, uint32_t pixel, DashWalk* dashes);

/// The pixels inside an odd number of outlines; right and bottom edges lie outside.
Region GetPolygonRegion(const std::vector<std::vector<POINT>>& outlines, const RECT& within);
/// Fills with the context's brush.
void FillPolygons(const DeviceContext& dc, const std::vector<std::vector<POINT>>& outlines);
void FillRow(const DeviceContext& dc, int y, int left, int right);

/// Lines of any width with round ends, through points in pixels of the surface.
void DrawWideLine(const DeviceContext& dc, const std::vector<POINT>& points, bool closed);
