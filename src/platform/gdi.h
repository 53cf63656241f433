// gdi.h: drawing functions that only the engine calls.
#pragma once

#include "morvelant_windows.h"

struct TRIVERTEX {
    LONG x, y;
    WORD Red, Green, Blue, Alpha;  ///< the full range of 16 bits
};
struct GRADIENT_TRIANGLE {
    DWORD Vertex1, Vertex2, Vertex3;
};
enum { GRADIENT_FILL_TRIANGLE = 2 };

BOOL GradientFill(HDC dc, const TRIVERTEX* vertices, DWORD count, const void* mesh, DWORD triangles, DWORD mode);

/// A bitmap whose pixels the caller can read: 32 bits each, or 24 with rows padded to 4 bytes. Those of 24 bits are up to
/// date after `GdiFlush`.
HGDIOBJ CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HGDIOBJ section, DWORD offset);
BOOL GdiFlush();

/// The pixels of a bitmap as they lie in memory, for copying some of them quickly.
struct BitmapPixels {
    uint32_t* pixels = nullptr;  ///< 0x00RRGGBB, the top row first
    int width = 0, height = 0;
    ptrdiff_t stride = 0;  ///< pixels from one row to the next
};
BitmapPixels GetBitmapPixels(HGDIOBJ bitmap);
