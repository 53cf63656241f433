/* morvelant_windows.h: the windows, messages and drawing surfaces that host programs share with the engine.
 *
 * Handles are tokens: a call with one that is dead, or of another kind, answers 0 and does nothing.
 * Everything here is called from one thread. Texts are UTF-16 and end with 0.
 */
#ifndef MORVELANT_WINDOWS_H
#define MORVELANT_WINDOWS_H

#include <stddef.h>
#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#ifndef MORVELANT_API
#define MORVELANT_API __attribute__((visibility("default")))
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Types ---------------------------------------------------------------------------------------------------- */

typedef int32_t BOOL;
typedef uint8_t BYTE;
typedef uint16_t WORD;
typedef uint32_t DWORD;
typedef uint32_t UINT;
typedef int32_t LONG;
typedef char16_t WCHAR;

typedef void* HWND;
typedef void* HDC;
typedef void* HGDIOBJ; /* a pen, brush, font, bitmap or region */
typedef void* HMENU;
typedef void* HCURSOR;
typedef void* HICON;
typedef void* HMODULE;
typedef void* HGLOBAL;

typedef uintptr_t WPARAM;
typedef intptr_t LPARAM;
typedef intptr_t LRESULT;

typedef uint32_t COLORREF; /* 0x00BBGGRR: red in the low byte */

typedef struct { LONG x, y; } POINT;
typedef struct { LONG cx, cy; } SIZE;
typedef struct { LONG left, top, right, bottom; } RECT; /* right and bottom lie outside */

static inline COLORREF RGB(unsigned r, unsigned g, unsigned b) {
    return (r & 255u) | (g & 255u) << 8 | (b & 255u) << 16;
}

/* ---- Drawing -------------------------------------------------------------------------------------------------- */

enum { PS_SOLID = 0, PS_DASH = 1, PS_DOT = 2, PS_DASHDOT = 3, PS_DASHDOTDOT = 4, PS_NULL = 5 };
enum { HS_HORIZONTAL = 0, HS_VERTICAL = 1, HS_FDIAGONAL = 2, HS_BDIAGONAL = 3, HS_CROSS = 4, HS_DIAGCROSS = 5 };
enum { TRANSPARENT = 1, OPAQUE = 2 };
enum { ALTERNATE = 1 };
enum { R2_BLACK = 1, R2_XORPEN = 7, R2_NOTXORPEN = 10, R2_COPYPEN = 13, R2_WHITE = 16 };
enum { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_TOP = 0, TA_BOTTOM = 8, TA_BASELINE = 24 };
enum { FW_NORMAL = 400, FW_BOLD = 700, DEFAULT_CHARSET = 1 };
enum {
    DT_TOP = 0, DT_LEFT = 0, DT_CENTER = 1, DT_RIGHT = 2, DT_VCENTER = 4, DT_BOTTOM = 8, DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20, DT_NOCLIP = 0x100, DT_CALCRECT = 0x400, DT_NOPREFIX = 0x800
};
enum {
    WHITE_BRUSH = 0, LTGRAY_BRUSH = 1, GRAY_BRUSH = 2, DKGRAY_BRUSH = 3, BLACK_BRUSH = 4, NULL_BRUSH = 5,
    WHITE_PEN = 6, BLACK_PEN = 7, NULL_PEN = 8, SYSTEM_FONT = 13, DEFAULT_GUI_FONT = 17
};
#define SRCCOPY 0x00CC0020u
#define PATCOPY 0x00F00021u
#define DSTINVERT 0x00550009u
enum { COLORONCOLOR = 3, HALFTONE = 4, BI_RGB = 0, DIB_RGB_COLORS = 0, CBM_INIT = 4 };

typedef struct {
    LONG lfHeight, lfWidth, lfEscapement, lfOrientation, lfWeight;
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet, lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily;
    WCHAR lfFaceName[32];
} LOGFONTW;

typedef struct {
    LONG tmHeight, tmAscent, tmDescent, tmInternalLeading, tmExternalLeading, tmAveCharWidth, tmMaxCharWidth;
    LONG tmWeight;
} TEXTMETRICW;

typedef struct {
    DWORD biSize;
    LONG biWidth, biHeight; /* a positive height: the bottom row comes first */
    WORD biPlanes, biBitCount;
    DWORD biCompression, biSizeImage;
    LONG biXPelsPerMeter, biYPelsPerMeter;
    DWORD biClrUsed, biClrImportant;
} BITMAPINFOHEADER;

typedef struct { BYTE rgbBlue, rgbGreen, rgbRed, rgbReserved; } RGBQUAD;
typedef struct { BITMAPINFOHEADER bmiHeader; RGBQUAD bmiColors[1]; } BITMAPINFO;
typedef struct { BYTE BlendOp, BlendFlags, SourceConstantAlpha, AlphaFormat; } BLENDFUNCTION;

/* Device contexts. A new one holds a white brush, a black pen, the system font and an opaque white background. */
MORVELANT_API HDC CreateCompatibleDC(HDC dc);
MORVELANT_API BOOL DeleteDC(HDC dc);
MORVELANT_API int SaveDC(HDC dc);
MORVELANT_API BOOL RestoreDC(HDC dc, int saved);
MORVELANT_API HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
MORVELANT_API BOOL DeleteObject(HGDIOBJ object);
MORVELANT_API HGDIOBJ GetStockObject(int which);
MORVELANT_API int SetBkMode(HDC dc, int mode);
MORVELANT_API COLORREF SetBkColor(HDC dc, COLORREF color);
MORVELANT_API COLORREF SetTextColor(HDC dc, COLORREF color);
MORVELANT_API UINT SetTextAlign(HDC dc, UINT align);
MORVELANT_API int SetROP2(HDC dc, int mode);

/* Pens, brushes and regions. */
MORVELANT_API HGDIOBJ CreatePen(int style, int width, COLORREF color);
MORVELANT_API HGDIOBJ CreateSolidBrush(COLORREF color);
MORVELANT_API HGDIOBJ CreateHatchBrush(int hatch, COLORREF color);
MORVELANT_API HGDIOBJ CreateRectRgn(int left, int top, int right, int bottom);
MORVELANT_API HGDIOBJ CreatePolygonRgn(const POINT* points, int count, int fill_mode);
MORVELANT_API int SelectClipRgn(HDC dc, HGDIOBJ region);
MORVELANT_API int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);

/* Lines and areas. A line leaves out its last pixel; right and bottom edges lie outside. */
MORVELANT_API BOOL MoveToEx(HDC dc, int x, int y, POINT* previous);
MORVELANT_API BOOL LineTo(HDC dc, int x, int y);
MORVELANT_API BOOL Polyline(HDC dc, const POINT* points, int count);
MORVELANT_API BOOL Polygon(HDC dc, const POINT* points, int count);
MORVELANT_API BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
MORVELANT_API BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);
MORVELANT_API BOOL Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
MORVELANT_API int FillRect(HDC dc, const RECT* rect, HGDIOBJ brush);
MORVELANT_API BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD rop);
MORVELANT_API BOOL DrawFocusRect(HDC dc, const RECT* rect);
MORVELANT_API COLORREF SetPixel(HDC dc, int x, int y, COLORREF color);
MORVELANT_API BOOL SetPixelV(HDC dc, int x, int y, COLORREF color);
MORVELANT_API COLORREF GetPixel(HDC dc, int x, int y);
MORVELANT_API BOOL BeginPath(HDC dc);
MORVELANT_API BOOL EndPath(HDC dc);
MORVELANT_API BOOL FillPath(HDC dc);
MORVELANT_API BOOL StrokeAndFillPath(HDC dc);

/* Text. */
MORVELANT_API HGDIOBJ CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                                  DWORD underline, DWORD strike_out, DWORD charset, DWORD out_precision,
                                  DWORD clip_precision, DWORD quality, DWORD pitch_and_family, const WCHAR* face);
MORVELANT_API HGDIOBJ CreateFontIndirectW(const LOGFONTW* font);
MORVELANT_API BOOL GetTextMetricsW(HDC dc, TEXTMETRICW* metrics);
MORVELANT_API BOOL GetTextExtentPoint32W(HDC dc, const WCHAR* text, int length, SIZE* size);
MORVELANT_API BOOL TextOutW(HDC dc, int x, int y, const WCHAR* text, int length);
MORVELANT_API int DrawTextW(HDC dc, const WCHAR* text, int length, RECT* rect, UINT format);

/* Pictures. */
MORVELANT_API HGDIOBJ CreateCompatibleBitmap(HDC dc, int width, int height);
MORVELANT_API BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, DWORD rop);
MORVELANT_API int SetStretchBltMode(HDC dc, int mode);
MORVELANT_API int StretchDIBits(HDC dc, int x, int y, int width, int height, int sx, int sy, int swidth, int sheight,
                                const void* bits, const BITMAPINFO* info, UINT usage, DWORD rop);
MORVELANT_API int GetDIBits(HDC dc, HGDIOBJ bitmap, UINT first, UINT rows, void* bits, BITMAPINFO* info, UINT usage);
MORVELANT_API int SetDIBits(HDC dc, HGDIOBJ bitmap, UINT first, UINT rows, const void* bits, const BITMAPINFO* info,
                            UINT usage);
MORVELANT_API BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth,
                                  int sheight, UINT color);
MORVELANT_API BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth,
                              int sheight, BLENDFUNCTION blend);

/* ---- Memory blocks -------------------------------------------------------------------------------------------- */

enum { GMEM_FIXED = 0, GMEM_MOVEABLE = 2, GMEM_ZEROINIT = 0x40 };

MORVELANT_API HGLOBAL GlobalAlloc(UINT flags, size_t size);
MORVELANT_API void* GlobalLock(HGLOBAL block);
MORVELANT_API BOOL GlobalUnlock(HGLOBAL block);
MORVELANT_API size_t GlobalSize(HGLOBAL block);
MORVELANT_API HGLOBAL GlobalFree(HGLOBAL block); /* 0 when the block was freed */

/* ---- Windows and messages ------------------------------------------------------------------------------------- */

#ifdef __cplusplus
}
#endif

#endif
