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

/* Inside the engine these functions have C++ names; what it exports is guarded (cmake/border.cmake). */
#if defined(__cplusplus) && !defined(MORVELANT_BUILDING)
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

typedef struct {
    LONG x, y;
} POINT;
typedef struct {
    LONG cx, cy;
} SIZE;
typedef struct {
    LONG left, top, right, bottom;
} RECT; /* right and bottom lie outside */

static inline COLORREF RGB(unsigned r, unsigned g, unsigned b) {
    return (r & 255u) | (g & 255u) << 8 | (b & 255u) << 16;
}

/* ---- Drawing -------------------------------------------------------------------------------------------------- */

enum { PS_SOLID = 0, PS_DASH = 1, PS_DOT = 2, PS_DASHDOT = 3, PS_DASHDOTDOT = 4, PS_NULL = 5 };
enum { HS_HORIZONTAL = 0, HS_VERTICAL = 1, HS_FDIAGONAL = 2, HS_BDIAGONAL = 3, HS_CROSS = 4, HS_DIAGCROSS = 5 };
enum { TRANSPARENT = 1, OPAQUE = 2 };
enum { ALTERNATE = 1, WINDING = 2 };
enum { R2_BLACK = 1, R2_XORPEN = 7, R2_NOTXORPEN = 10, R2_COPYPEN = 13, R2_WHITE = 16 };
enum { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_TOP = 0, TA_BOTTOM = 8, TA_BASELINE = 24 };
enum { FW_NORMAL = 400, FW_BOLD = 700, DEFAULT_CHARSET = 1 };
enum {
    DT_TOP = 0,
    DT_LEFT = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_VCENTER = 4,
    DT_BOTTOM = 8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_NOCLIP = 0x100,
    DT_CALCRECT = 0x400,
    DT_NOPREFIX = 0x800
};
enum {
    WHITE_BRUSH = 0,
    LTGRAY_BRUSH = 1,
    GRAY_BRUSH = 2,
    DKGRAY_BRUSH = 3,
    BLACK_BRUSH = 4,
    NULL_BRUSH = 5,
    WHITE_PEN = 6,
    BLACK_PEN = 7,
    NULL_PEN = 8,
    SYSTEM_FONT = 13,
    DEFAULT_GUI_FONT = 17
};
#define SRCCOPY 0x00CC0020u
#define PATCOPY 0x00F00021u
#define DSTINVERT 0x00550009u
enum { COLORONCOLOR = 3, HALFTONE = 4, BI_RGB = 0, DIB_RGB_COLORS = 0, CBM_INIT = 4 };
enum { AC_SRC_OVER = 0, AC_SRC_ALPHA = 1 }; /* the latter: the source has an opacity in its fourth byte */

typedef struct {
    LONG lfHeight, lfWidth, lfEscapement, lfOrientation, lfWeight;
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet, lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily;
    WCHAR lfFaceName[160];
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

typedef struct {
    BYTE rgbBlue, rgbGreen, rgbRed, rgbReserved;
} RGBQUAD;
typedef struct {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
} BITMAPINFO;
typedef struct {
    BYTE BlendOp, BlendFlags, SourceConstantAlpha, AlphaFormat;
} BLENDFUNCTION;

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
enum {
    COLOR_WINDOW = 5,
    COLOR_WINDOWTEXT = 8,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_BTNFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_BTNHIGHLIGHT = 20
};
MORVELANT_API COLORREF GetSysColor(int which);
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

/* Printing. The printer writes PDF files: 600 dots per inch, a file for each copy. This one has A4 paper. */
MORVELANT_API HDC CreatePrinterDC(BOOL landscape);
/* The same with paper of any size, as it lies, in millimetres: from 20 to 5080, else the nearest of these. */
MORVELANT_API HDC CreatePaperDC(double width, double height);
/* Where the next document goes; those that follow it get a number. 0: into the user's home folder, by their names. */
MORVELANT_API void SetPrinterFile(const WCHAR* path);

/* ---- Memory blocks -------------------------------------------------------------------------------------------- */

enum { GMEM_FIXED = 0, GMEM_MOVEABLE = 2, GMEM_ZEROINIT = 0x40 };

MORVELANT_API HGLOBAL GlobalAlloc(UINT flags, size_t size);
MORVELANT_API void* GlobalLock(HGLOBAL block);
MORVELANT_API BOOL GlobalUnlock(HGLOBAL block);
MORVELANT_API size_t GlobalSize(HGLOBAL block);
MORVELANT_API HGLOBAL GlobalFree(HGLOBAL block); /* 0 when the block was freed */

/* ---- Windows and messages ------------------------------------------------------------------------------------- */

enum { CS_VREDRAW = 1, CS_HREDRAW = 2, CS_DBLCLKS = 8, CS_OWNDC = 0x20, CS_BYTEALIGNCLIENT = 0x1000 };

#define WS_POPUP 0x80000000u
#define WS_CHILD 0x40000000u
#define WS_VISIBLE 0x10000000u
#define WS_DISABLED 0x08000000u
#define WS_CLIPSIBLINGS 0x04000000u
#define WS_CLIPCHILDREN 0x02000000u
#define WS_CAPTION 0x00C00000u /* with a caption, and a frame that the screen draws around the window */
#define WS_BORDER 0x00800000u
#define WS_VSCROLL 0x00200000u
#define WS_HSCROLL 0x00100000u
#define WS_SYSMENU 0x00080000u
#define WS_THICKFRAME 0x00040000u /* the user can resize it */
#define WS_OVERLAPPEDWINDOW 0x00CF0000u
#define WS_EX_TOPMOST 8u
#define WS_EX_CLIENTEDGE 0x200u
#define WS_EX_STATICEDGE 0x20000u

enum {
    WM_CREATE = 0x01,
    WM_DESTROY = 0x02,
    WM_MOVE = 0x03,
    WM_SIZE = 0x05,
    WM_ACTIVATE = 0x06,
    WM_SETFOCUS = 0x07,
    WM_KILLFOCUS = 0x08,
    WM_ENABLE = 0x0A,
    WM_SETTEXT = 0x0C,
    WM_GETTEXT = 0x0D,
    WM_GETTEXTLENGTH = 0x0E,
    WM_PAINT = 0x0F,
    WM_CLOSE = 0x10,
    WM_QUIT = 0x12,
    WM_ERASEBKGND = 0x14,
    WM_SHOWWINDOW = 0x18,
    WM_SETCURSOR = 0x20,
    WM_NOTIFY = 0x4E,
    WM_NCCREATE = 0x81,
    WM_NCDESTROY = 0x82,
    WM_KEYDOWN = 0x100,
    WM_KEYUP = 0x101,
    WM_CHAR = 0x102,
    WM_SYSKEYDOWN = 0x104,
    WM_SYSKEYUP = 0x105,
    WM_COMMAND = 0x111,
    WM_TIMER = 0x113,
    WM_HSCROLL = 0x114,
    WM_VSCROLL = 0x115,
    WM_MOUSEMOVE = 0x200,
    WM_LBUTTONDOWN = 0x201,
    WM_LBUTTONUP = 0x202,
    WM_LBUTTONDBLCLK = 0x203,
    WM_RBUTTONDOWN = 0x204,
    WM_RBUTTONUP = 0x205,
    WM_RBUTTONDBLCLK = 0x206,
    WM_MBUTTONDOWN = 0x207,
    WM_MBUTTONUP = 0x208,
    WM_MBUTTONDBLCLK = 0x209,
    WM_MOUSEWHEEL = 0x20A,
    WM_SIZING = 0x214,
    WM_CAPTURECHANGED = 0x215,
    WM_MOUSELEAVE = 0x2A3,
    WM_USER = 0x400
};

/* What is held down with a mouse message. */
enum { MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8, MK_MBUTTON = 16 };

/* Keys. Those that write a letter, a digit or a sign on the user's own keyboard are named by that, wherever they are:
   digits and letters have the codes of their characters, '0' and 'A'. What else they write comes as WM_CHAR. */
enum {
    VK_BACK = 0x08,
    VK_TAB = 0x09,
    VK_RETURN = 0x0D,
    VK_SHIFT = 0x10,
    VK_CONTROL = 0x11,
    VK_MENU = 0x12,
    VK_PAUSE = 0x13,
    VK_CAPITAL = 0x14,
    VK_ESCAPE = 0x1B,
    VK_SPACE = 0x20,
    VK_PRIOR = 0x21,
    VK_NEXT = 0x22,
    VK_END = 0x23,
    VK_HOME = 0x24,
    VK_LEFT = 0x25,
    VK_UP = 0x26,
    VK_RIGHT = 0x27,
    VK_DOWN = 0x28,
    VK_INSERT = 0x2D,
    VK_DELETE = 0x2E,
    VK_NUMPAD0 = 0x60,
    VK_MULTIPLY = 0x6A,
    VK_ADD = 0x6B,
    VK_SUBTRACT = 0x6D,
    VK_DECIMAL = 0x6E,
    VK_DIVIDE = 0x6F,
    VK_F1 = 0x70,
    VK_F2,
    VK_F3,
    VK_F4,
    VK_F7 = 0x76,
    VK_F8,
    VK_F9,
    VK_NUMLOCK = 0x90,
    VK_OEM_1 = 0xBA,
    VK_OEM_PLUS = 0xBB,
    VK_OEM_COMMA = 0xBC,
    VK_OEM_MINUS = 0xBD,
    VK_OEM_PERIOD = 0xBE,
    VK_OEM_2 = 0xBF,
    VK_OEM_3 = 0xC0,
    VK_OEM_4 = 0xDB,
    VK_OEM_5 = 0xDC,
    VK_OEM_6 = 0xDD,
    VK_OEM_7 = 0xDE
};

enum {
    IDC_ARROW = 32512,
    IDC_IBEAM = 32513,
    IDC_WAIT = 32514,
    IDC_CROSS = 32515,
    IDC_SIZEALL = 32646,
    IDC_NO = 32648,
    IDC_HAND = 32649,
    IDC_HELP = 32651
};
enum { GWLP_WNDPROC = -4, GWLP_ID = -12, GWL_STYLE = -16, GWL_EXSTYLE = -20, GWLP_USERDATA = -21 };
enum { SW_HIDE = 0, SW_SHOW = 5, SW_SHOWNA = 8 }; /* the last shows without giving the focus */
enum { SWP_NOSIZE = 1, SWP_NOMOVE = 2, SWP_NOZORDER = 4, SWP_NOREDRAW = 8, SWP_NOACTIVATE = 0x10 };
enum { PM_NOREMOVE = 0, PM_REMOVE = 1 };
enum { SM_CXSCREEN = 0, SM_CYSCREEN = 1, SM_CXVSCROLL = 2, SM_CYHSCROLL = 3 };
#define HWND_TOP ((HWND)0)
#define HWND_TOPMOST ((HWND)-1)

typedef LRESULT (*WNDPROC)(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
typedef void (*TIMERPROC)(HWND window, UINT message, uintptr_t timer, DWORD time);

typedef struct {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra, cbWndExtra;
    HMODULE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HGDIOBJ hbrBackground; /* 0: the window paints all of itself */
    const WCHAR* lpszMenuName;
    const WCHAR* lpszClassName;
} WNDCLASSW;

/* What WM_NCCREATE and WM_CREATE carry. */
typedef struct {
    void* lpCreateParams;
    HMODULE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    int cy, cx, y, x;
    DWORD style;
    const WCHAR* lpszName;
    const WCHAR* lpszClass;
    DWORD dwExStyle;
} CREATESTRUCTW;

typedef struct {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt;
} MSG;

typedef struct {
    HDC hdc;
    BOOL fErase;
    RECT rcPaint;
} PAINTSTRUCT;

/* Windows. One without a parent stands on the screen by itself; `menu` of a child is its id. */
MORVELANT_API WORD RegisterClassW(const WNDCLASSW* window_class);
MORVELANT_API BOOL GetClassInfoW(HMODULE module, const WCHAR* name, WNDCLASSW* window_class);
MORVELANT_API HWND CreateWindowExW(DWORD ex_style, const WCHAR* class_name, const WCHAR* title, DWORD style, int x,
                                   int y, int width, int height, HWND parent, HMENU menu, HMODULE module, void* param);
/* A frame for windows of ours inside one of another toolkit: `native` is its X11 id, and it has to be on the server already.
 * The frame closes with it. The place counts inside that window, but that of MoveWindow on the screen: SetWindowPos with
 * SWP_NOMOVE changes the size alone.
 * What the host has to do itself: a press in a field of its own calls SetFocus(0), which gives the keyboard back; its
 * buttons rest while IsWindowEnabled answers 0 for the frame, since a dialog of ours is open then; a modal dialog of its own
 * disables the frame with EnableWindow; a menu of its own opens from a timer after MouseDown, which it answers with a code,
 * for until the button goes up the pointer is ours; and before its window closes or hides for good, DestroyWindow ends what
 * still waits in the frame. */
MORVELANT_API HWND EmbedWindow(uintptr_t native, int x, int y, int width, int height);
MORVELANT_API BOOL DestroyWindow(HWND window);
MORVELANT_API BOOL IsWindow(HWND window);
MORVELANT_API LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
MORVELANT_API BOOL ShowWindow(HWND window, int show);
MORVELANT_API BOOL IsWindowVisible(HWND window);
MORVELANT_API BOOL EnableWindow(HWND window, BOOL enable);
MORVELANT_API BOOL IsWindowEnabled(HWND window);
MORVELANT_API HWND GetParent(HWND window);
MORVELANT_API HWND GetDlgItem(HWND window, int id);
enum { GW_HWNDNEXT = 2, GW_HWNDPREV = 3, GW_OWNER = 4, GW_CHILD = 5 };
MORVELANT_API HWND GetWindow(HWND window, UINT which);
/* The child behind `after`, or the first, of this class and with this text; each may be 0. Without a parent, windows on
 * the screen: a dialog is a "#32770", a menu a "#32768". */
MORVELANT_API HWND FindWindowExW(HWND parent, HWND after, const WCHAR* class_name, const WCHAR* text);
MORVELANT_API intptr_t GetWindowLongPtrW(HWND window, int index);
MORVELANT_API intptr_t SetWindowLongPtrW(HWND window, int index, intptr_t value);
MORVELANT_API BOOL SetWindowTextW(HWND window, const WCHAR* text);
MORVELANT_API int GetWindowTextW(HWND window, WCHAR* text, int size);

/* Places. A window's rectangle is on the screen, with its border and scroll bars; the client area begins at 0, 0. */
MORVELANT_API BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
MORVELANT_API BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
MORVELANT_API BOOL GetWindowRect(HWND window, RECT* rect);
MORVELANT_API BOOL GetClientRect(HWND window, RECT* rect);
MORVELANT_API BOOL ClientToScreen(HWND window, POINT* point);
MORVELANT_API BOOL ScreenToClient(HWND window, POINT* point);
MORVELANT_API int GetSystemMetrics(int index);

/* Painting. WM_PAINT comes when no other message waits; GetDC draws at any time, without a window on the screen. */
MORVELANT_API BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
MORVELANT_API BOOL UpdateWindow(HWND window);
MORVELANT_API HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
MORVELANT_API BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
MORVELANT_API HDC GetDC(HWND window);
MORVELANT_API int ReleaseDC(HWND window, HDC dc);

/* Tells or asks something, and answers with the button that was pressed. */
enum {
    MB_OK = 0,
    MB_OKCANCEL = 1,
    MB_YESNOCANCEL = 3,
    MB_YESNO = 4,
    MB_ICONERROR = 0x10,
    MB_ICONQUESTION = 0x20,
    MB_ICONWARNING = 0x30,
    MB_ICONINFORMATION = 0x40
};
enum { IDOK = 1, IDCANCEL = 2, IDYES = 6, IDNO = 7 };
MORVELANT_API int MessageBoxW(HWND owner, const WCHAR* text, const WCHAR* caption, UINT type);

/* Messages. GetMessageW answers 0 when the loop is to end, and -1 for a window that is gone. */
MORVELANT_API int GetMessageW(MSG* message, HWND window, UINT first, UINT last);
MORVELANT_API BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove);
MORVELANT_API BOOL TranslateMessage(const MSG* message);
MORVELANT_API LRESULT DispatchMessageW(const MSG* message);
MORVELANT_API LRESULT SendMessageW(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
MORVELANT_API BOOL PostMessageW(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
MORVELANT_API void PostQuitMessage(int result);
/* For hosts with a loop of their own: a file descriptor that can be read whenever there is something to do. Take all
 * messages with PeekMessageW then. Commands and dialogs run loops inside of ours; the host's windows live on meanwhile
 * when DriveIdle is given a procedure that waits for one round of the host's loop, leaves our messages alone and answers
 * 1. That round has to end when the descriptor can be read, also inside of a message that was taken on its account: GLib
 * listens then only after `g_source_set_can_recurse`. */
MORVELANT_API int GetMessageConnection(void);
MORVELANT_API uintptr_t SetTimer(HWND window, uintptr_t timer, UINT milliseconds, TIMERPROC procedure);
MORVELANT_API BOOL KillTimer(HWND window, uintptr_t timer);

/* Input. */
MORVELANT_API HWND SetFocus(HWND window);
MORVELANT_API HWND GetFocus(void);
MORVELANT_API HWND SetCapture(HWND window);
MORVELANT_API HWND GetCapture(void);
MORVELANT_API BOOL ReleaseCapture(void);
MORVELANT_API short GetKeyState(int key); /* negative while held; the lowest bit: switched on */
MORVELANT_API BOOL GetCursorPos(POINT* point);
#define MAKEINTRESOURCEW(id) ((const WCHAR*)(uintptr_t)(WORD)(id))
MORVELANT_API HCURSOR LoadCursorW(HMODULE module, const WCHAR* name); /* no module: MAKEINTRESOURCEW(IDC_ARROW) ... */
MORVELANT_API HCURSOR SetCursor(HCURSOR cursor);                      /* 0: no cursor */

/* ---- Driving it ----------------------------------------------------------------------------------------------- */

/* For tests, which press the keys, move the mouse and answer the questions themselves. */

/* Forgets what was driven so far: input that waits, what is held down, the idle procedure, answers and questions. The
 * clock runs again. */
MORVELANT_API void DriveReset(void);

/* Input as from a device, through the queue: `message` is WM_MOUSEMOVE, WM_LBUTTONDOWN ... at a client pixel of the
 * window; `keys` may hold MK_SHIFT and MK_CONTROL. Two quick presses at one place make a double click. */
MORVELANT_API BOOL DriveMouse(HWND window, UINT message, int x, int y, UINT keys);
MORVELANT_API BOOL DriveWheel(HWND window, int x, int y, int delta, UINT keys);
/* A key of the US keyboard goes down or up; the window with the focus gets it. */
MORVELANT_API BOOL DriveKey(int key, BOOL down);

/* Key states and pointer position for messages that are posted or sent from now on, without any input. */
MORVELANT_API void DriveKeyState(int key, short state);
MORVELANT_API void DriveCursor(int x, int y);

/* Stops the clock that timers and double clicks follow, and moves it on; a negative value lets it run again. */
MORVELANT_API void DriveClock(int64_t milliseconds);

/* Called whenever a message loop finds nothing to do. It answers 1 when the loop is to look again, else the loop
 * sleeps. Without a screen, a loop that would sleep for ever ends with WM_QUIT. */
typedef BOOL (*IDLEPROC)(void* data);
MORVELANT_API void DriveIdle(IDLEPROC procedure, void* data);

/* Questions to the user. Each takes the oldest answer prepared for its kind; without one, a person answers on the
 * screen. Where there is no screen, a dialog is shown all the same while DriveIdle has a procedure, and keys and clicks
 * reach its controls; other questions count as cancelled, and so does a dialog that nobody drives. A dialog ends as
 * cancelled, too, when its owner is destroyed or the idle procedure answers 0. */
enum {
    ASK_MENU = 1,
    ASK_MESSAGE = 2,
    ASK_DIALOG = 3,
    ASK_PRINTER = 4,
    ASK_OPEN_FILE = 5,
    ASK_SAVE_FILE = 6,
    ASK_FOLDER = 7
};

typedef struct {
    int kind;
    int number; /* the flags of a menu, message box or file dialog, the template of a dialog */
    HWND owner;
    const WCHAR* title;
    /* A menu: a line for each item with its id, `*` when checked, `-` when greyed, a tab and its text; empty for a
     * separator, one more tab in front in a submenu. A file dialog: the name proposed, then a line for each type. A
     * dialog: a line for each control, `113=10, 20, 30`; check boxes and radio buttons are 0 or 1. */
    const WCHAR* text;
} QUESTION;

/* `result` is the button, menu item or file type chosen, or 1 for upright and 2 for lying paper; `text` the file or folder,
 * or the code of the paper as `qmViewSetPaperSize` knows it: without one it is A4. For a dialog, `text` says what to fill
 * in before the button is pressed: lines as above, or just the value where there is one field. While the dialog refuses
 * and stays open, it takes the next answer; without one it is cancelled. */
MORVELANT_API void DriveAnswer(int kind, int result, const WCHAR* text);
/* The oldest question not yet looked at; its texts stay until the next call. */
MORVELANT_API BOOL DriveAsked(QUESTION* question);

/* The picture of a window with all its children: pixels 0x00RRGGBB, the top row first, each `stride` pixels long. */
MORVELANT_API const uint32_t* DrivePicture(HWND window, SIZE* size, int* stride);

#if defined(__cplusplus) && !defined(MORVELANT_BUILDING)
}
#endif

#endif
