// device.h: pixels in memory, and device contexts that draw on them.
#pragma once

#include "platform/region.h"

#include <memory>
#include <vector>

/// Pixels 0x00RRGGBB, the top row first.
struct Surface {
    int width = 0, height = 0;
    int stride = 0;  ///< pixels from one row to the next
    uint32_t* pixels = nullptr;
    std::vector<uint32_t> memory;
};

/// The pixel for a colour whose red is in the low byte.
constexpr uint32_t GetPixelOf(COLORREF color) {
    return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

/// All white. Null when there is not that much memory.
std::shared_ptr<Surface> CreateSurface(int width, int height);

/// Draws only inside `clip`, given in pixels of the surface; its own coordinates begin at `origin`.
HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const Region& clip);
/// Draws nothing, but measures.
HDC CreateScreenDC();
