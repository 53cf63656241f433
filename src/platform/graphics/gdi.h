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

/// Which parts of a path that crosses itself lie inside: every second, or all that it winds around.
int SetPolyFillMode(HDC dc, int mode);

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

/// Without CBM_INIT it is white.
HGDIOBJ CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD init, const void* bits, const BITMAPINFO* info,
                       UINT usage);
/// A picture that is built into the library.
HGDIOBJ LoadBitmapW(HMODULE module, const char16_t* name);
/// A bitmap with an opacity in the fourth byte of its pixels.
HGDIOBJ LoadIconW(HMODULE module, const char16_t* name);

COLORREF GetTextColor(HDC dc);

HDC CreateDCW(const char16_t* driver, const char16_t* device, const char16_t* output, const void* mode);

/* Outlines of letters. */

enum { GGO_METRICS = 0, GGO_NATIVE = 2 };
enum { TT_PRIM_LINE = 1, TT_PRIM_QSPLINE = 2, TT_POLYGON_TYPE = 24 };
constexpr DWORD GDI_ERROR = 0xFFFFFFFF;

struct FIXED {
    WORD fract;
    int16_t value;
};
struct MAT2 {
    FIXED eM11, eM12, eM21, eM22;
};
struct POINTFX {
    FIXED x, y;
};
/// One contour: curves follow until `cb` bytes are through. It closes itself.
struct TTPOLYGONHEADER {
    DWORD cb, dwType;
    POINTFX pfxStart;
};
/// Points of a line, or of a curve whose last point alone lies on it.
struct TTPOLYCURVE {
    WORD wType, cpfx;
    POINTFX apfx[1];
};
struct GLYPHMETRICS {
    UINT gmBlackBoxX, gmBlackBoxY;
    POINT gmptGlyphOrigin;  ///< top left corner of the black box, seen from the base line upwards
    int16_t gmCellIncX, gmCellIncY;
};

/// With GGO_NATIVE the size in bytes, and the contours when there is a buffer. Only for the identity matrix.
DWORD GetGlyphOutlineW(HDC dc, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD size, void* buffer,
                       const MAT2* matrix);

struct WCRANGE {
    char16_t wcLow;
    WORD cGlyphs;
};
struct GLYPHSET {
    DWORD cbThis, flAccel, cGlyphsSupported, cRanges;
    WCRANGE ranges[1];
};
/// The size in bytes; fills `ranges` when it is given.
DWORD GetFontUnicodeRanges(HDC dc, GLYPHSET* ranges);

/* Printing. Each answers more than 0 when all went well. */

struct DOCINFOW {
    int cbSize;
    const char16_t* lpszDocName;
};
int StartDocW(HDC printer, const DOCINFOW* document);
int StartPage(HDC printer);
int EndPage(HDC printer);
/// The file is there, and complete, only when this went well.
int EndDoc(HDC printer);
int AbortDoc(HDC printer);

enum {
    TECHNOLOGY = 2,
    HORZSIZE = 4,
    VERTSIZE = 6,
    HORZRES = 8,
    VERTRES = 10,
    BITSPIXEL = 12,
    NUMCOLORS = 24,
    RASTERCAPS = 38,
    LOGPIXELSX = 88,
    LOGPIXELSY = 90,
    PHYSICALWIDTH = 110,
    PHYSICALHEIGHT = 111,
    PHYSICALOFFSETX = 112,
    PHYSICALOFFSETY = 113
};
int GetDeviceCaps(HDC dc, int index);
