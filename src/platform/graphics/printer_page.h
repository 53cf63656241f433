// printer_page.h: what a printer is given instead of pixels.
#pragma once

#include "platform/graphics/device.h"

struct TextLine;
struct TRIVERTEX;

/// Points are in the printer's pixels, and the context says which tools and clip to use.
class PrinterPage {
public:
    virtual ~PrinterPage() = default;

    virtual void Stroke(const DeviceContext& dc, const POINT* points, size_t count, bool closed) = 0;
    /// What lies inside an odd number of outlines.
    virtual void Fill(const DeviceContext& dc, const Outlines& outlines) = 0;
    /// A triangle whose colours run into each other.
    virtual void Shade(const DeviceContext& dc, const POINT* corners, const TRIVERTEX* const* colors) = 0;
    /// In the context's text colour; what lies behind and under the letters comes as areas.
    virtual void DrawLetters(const DeviceContext& dc, const TextLine& line) = 0;
    /// Pixels 0xAARRGGBB, the top row first, whose colours are already as dim as their opacity makes them.
    virtual void DrawPicture(const DeviceContext& dc, int64_t left, int64_t top, int64_t width, int64_t height,
                             const uint32_t* pixels, int columns, int rows) = 0;
};
