// ecw_adapter.cpp: an adapter for ECW images that knows one picture: the cell at (x, y) has x % 256 as its red and
// y % 256 as its green.
#include "morvelant_ecw.h"

static struct { uint32_t x0, y0, x1, y1, width, height, line; } window;

extern "C" MORVELANT_ECW_API const uint32_t* GetWindow() { return &window.x0; }

void* QmEcw_Open(const char*) { return &window; }
void QmEcw_Close(void*) {}

int32_t QmEcw_GetInfo(void*, QmEcwFile* file) {
    *file = {2000, 4000, 1000, 5000, 0.5, -0.5, 1, 3, 10, "WGS84", "GEODETIC"};
    return 1;
}

int32_t QmEcw_SetWindow(void*, uint32_t x0, uint32_t y0, uint32_t x1, uint32_t y1, uint32_t width, uint32_t height) {
    window = {x0, y0, x1, y1, width, height, 0};
    return x0 <= x1 && x1 < 2000 && y0 <= y1 && y1 < 4000 && 0 < width && width <= x1 - x0 + 1 && 0 < height &&
           height <= y1 - y0 + 1;
}

int32_t QmEcw_ReadLine(void*, uint8_t* bgr) {
    const uint32_t y = window.y0 + window.line++ * (window.y1 - window.y0 + 1) / window.height;
    for (uint32_t i = 0; i < window.width; ++i, bgr += 3) {
        bgr[0] = 0;
        bgr[1] = static_cast<uint8_t>(y);
        bgr[2] = static_cast<uint8_t>(window.x0 + i * (window.x1 - window.x0 + 1) / window.width);
    }
    return 1;
}
