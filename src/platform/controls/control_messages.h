// control_messages.h: how the engine and its dialogs speak with controls: styles, messages, and what controls report.
#pragma once

#include "morvelant_windows.h"

constexpr int LowWord(uintptr_t value) { return static_cast<int16_t>(value & 0xFFFF); }
constexpr int HighWord(uintptr_t value) { return static_cast<int16_t>(value >> 16 & 0xFFFF); }

// ---- All controls

enum {
    WM_SETREDRAW = 0x0B,
    WM_DRAWITEM = 0x2B,
    WM_MEASUREITEM = 0x2C,
    WM_SETFONT = 0x30,  ///< the lower word of the last argument: paint at once
    WM_GETFONT = 0x31,
    WM_GETDLGCODE = 0x87,
    WM_SETICON = 0x80,
    WM_CUT = 0x300,
    WM_COPY = 0x301,
    WM_PASTE = 0x302,
    WM_CLEAR = 0x303,
    WM_UNDO = 0x304
};
#define WS_GROUP 0x00020000u  // begins a group of radio buttons, which ends before the next one
#define WS_TABSTOP 0x00010000u

/// What a control answers WM_GETDLGCODE with: which keys it wants itself, and what it is.
enum {
    DLGC_WANTARROWS = 1,
    DLGC_WANTTAB = 2,
    DLGC_WANTALLKEYS = 4,  ///< Enter and Esc, too
    DLGC_HASSETSEL = 8,    ///< text that is selected when Tab leads there
    DLGC_DEFPUSHBUTTON = 0x10,
    DLGC_UNDEFPUSHBUTTON = 0x20,
    DLGC_RADIOBUTTON = 0x40,
    DLGC_WANTCHARS = 0x80,
    DLGC_STATIC = 0x100,
    DLGC_BUTTON = 0x2000
};

/// What WM_NOTIFY carries, at the beginning of more.
struct NMHDR {
    HWND hwndFrom;
    uintptr_t idFrom;
    UINT code;
};
/// Of any control, as WM_NOTIFY.
enum { NM_CLICK = -2, NM_DBLCLK = -3, NM_RETURN = -4, NM_RCLICK = -5, NM_RDBLCLK = -6 };

/// What WM_DRAWITEM carries to the parent of a control that it paints.
struct DRAWITEMSTRUCT {
    UINT CtlType, CtlID, itemID, itemAction, itemState;
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    uintptr_t itemData;
};
enum { ODT_MENU = 1, ODT_LISTBOX = 2, ODT_COMBOBOX = 3, ODT_BUTTON = 4, ODT_STATIC = 5, ODT_LISTVIEW = 102 };
enum { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum { ODS_SELECTED = 1, ODS_GRAYED = 2, ODS_DISABLED = 4, ODS_CHECKED = 8, ODS_FOCUS = 0x10 };

struct MEASUREITEMSTRUCT {
    UINT CtlType, CtlID, itemID, itemWidth, itemHeight;
    uintptr_t itemData;
};

// ---- STATIC: text or a picture that only shows something

enum { SS_LEFT = 0, SS_CENTER = 1, SS_RIGHT = 2, SS_OWNERDRAW = 0xD, SS_TYPEMASK = 0x1F, SS_SUNKEN = 0x1000 };

// ---- BUTTON

enum {
    BS_PUSHBUTTON = 0,
    BS_DEFPUSHBUTTON = 1,
    BS_CHECKBOX = 2,
    BS_AUTOCHECKBOX = 3,
    BS_RADIOBUTTON = 4,
    BS_GROUPBOX = 7,
    BS_AUTORADIOBUTTON = 9,
    BS_OWNERDRAW = 11,
    BS_TYPEMASK = 15,
    BS_BITMAP = 0x80
};
enum { BM_GETCHECK = 0xF0, BM_SETCHECK = 0xF1, BM_SETSTYLE = 0xF4, BM_CLICK = 0xF5, BM_SETIMAGE = 0xF7 };
enum { BST_UNCHECKED = 0, BST_CHECKED = 1 };
enum { BN_CLICKED = 0 };

// ---- LISTBOX and COMBOBOX

// What the parent draws of them is filled and has the colour of its text before it is asked to.

enum { LBS_NOTIFY = 1, LBS_OWNERDRAWFIXED = 0x10 };
enum {
    LB_ADDSTRING = 0x180,
    LB_RESETCONTENT = 0x184,
    LB_SETCURSEL = 0x186,  ///< nobody is told
    LB_GETCURSEL = 0x188,
    LB_GETTEXT = 0x189,
    LB_GETTEXTLEN = 0x18A,
    LB_GETCOUNT = 0x18B,
    LB_GETITEMRECT = 0x198,
    LB_GETITEMDATA = 0x199,
    LB_SETITEMDATA = 0x19A,
    LB_SETITEMHEIGHT = 0x1A0
};
constexpr LRESULT LB_ERR = -1;
enum { LBN_SELCHANGE = 1, LBN_DBLCLK = 2 };  ///< the first with each press on an entry, also on the one that is chosen

/// A window that drops a list down is as high as it is with the list, but takes only the room of its field.
enum {
    CBS_DROPDOWN = 2,  ///< can be typed into
    CBS_DROPDOWNLIST = 3,
    CBS_OWNERDRAWFIXED = 0x10,
    CBS_INPLACE = 0x4000  ///< in a cell: Enter, Esc and Tab end it, and no dialog hears of them
};
enum {
    CB_GETCOUNT = 0x146,
    CB_GETCURSEL = 0x147,
    CB_ADDSTRING = 0x143,
    CB_GETLBTEXT = 0x148,
    CB_GETLBTEXTLEN = 0x149,
    CB_RESETCONTENT = 0x14B,
    CB_SETCURSEL = 0x14E,  ///< nobody is told
    CB_SHOWDROPDOWN = 0x14F,
    CB_GETITEMDATA = 0x150,
    CB_SETITEMDATA = 0x151,
    CB_SETITEMHEIGHT = 0x153,  ///< of entry 0: all in the list; of entry -1: the field
    CB_GETDROPPEDSTATE = 0x157
};
enum {
    CBN_SELCHANGE = 1,
    CBN_SETFOCUS = 3,
    CBN_EDITCHANGE = 5,
    CBN_DROPDOWN = 7,
    CBN_CLOSEUP = 8,
    CBN_SELENDOK = 9,    ///< chosen from the list that was open; comes before CBN_SELCHANGE
    CBN_ENDKEY = 0x4000  ///< plus the key that ends a list in place
};

// ---- EDIT

enum {
    ES_MULTILINE = 4,
    ES_AUTOVSCROLL = 0x40,
    ES_AUTOHSCROLL = 0x80,
    ES_READONLY = 0x800,
    ES_WANTRETURN = 0x1000,
    ES_INPLACE = 0x4000  ///< in a cell: Enter, Esc, Tab, Up and Down end it, and no dialog hears of them
};
enum {
    EM_GETSEL = 0xB0,
    EM_SETSEL = 0xB1,  ///< from 0 to -1: all
    EM_GETMODIFY = 0xB8,
    EM_SETMODIFY = 0xB9,
    EM_REPLACESEL = 0xC2,
    EM_LIMITTEXT = 0xC5,
    EM_SETREADONLY = 0xCF
};
enum {
    EN_SETFOCUS = 0x100,
    EN_KILLFOCUS = 0x200,
    EN_CHANGE = 0x300,
    EN_UPDATE = 0x400,
    EN_ENDKEY = 0x4000  ///< plus the key that ends an editor in place
};

// ---- SCROLLBAR

enum { SBS_HORZ = 0, SBS_VERT = 1 };

// ---- msctls_trackbar32

enum {
    TBM_GETPOS = WM_USER,
    TBM_SETPOS = WM_USER + 5,    ///< nobody is told
    TBM_SETRANGE = WM_USER + 6,  ///< the least in the lower word, the most in the upper one
    TBM_SETTICFREQ = WM_USER + 20
};
/// What a person does with it comes as WM_HSCROLL.
enum {
    TB_LINEUP = 0,
    TB_LINEDOWN = 1,
    TB_PAGEUP = 2,
    TB_PAGEDOWN = 3,
    TB_THUMBPOSITION = 4,
    TB_THUMBTRACK = 5,
    TB_TOP = 6,
    TB_BOTTOM = 7,
    TB_ENDTRACK = 8
};

// ---- tooltips_class32

enum { TTS_ALWAYSTIP = 1, TTS_NOPREFIX = 2 };
enum { TTF_IDISHWND = 1, TTF_SUBCLASS = 0x10 };
enum { TTDT_AUTOMATIC = 0, TTDT_INITIAL = 3 };
enum {
    TTM_ACTIVATE = WM_USER + 1,
    TTM_SETDELAYTIME = WM_USER + 3,
    TTM_UPDATE = WM_USER + 29,
    TTM_ADDTOOLW = WM_USER + 50
};
enum { TTN_GETDISPINFOW = -530 };
#define LPSTR_TEXTCALLBACKW (reinterpret_cast<char16_t*>(-1))  // the owner is asked by TTN_GETDISPINFOW

struct TOOLINFOW {
    UINT cbSize, uFlags;
    HWND hwnd;
    uintptr_t uId;
    RECT rect;  ///< empty: all of the window
    HMODULE hinst;
    char16_t* lpszText;
};
struct NMTTDISPINFOW {
    NMHDR hdr;
    char16_t* lpszText;  ///< of the owner's own, when it does not fit into the next
    char16_t szText[80];
};
