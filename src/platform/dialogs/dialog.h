// dialog.h: questions to the user that the platform asks for the engine.
#pragma once

#include "platform/windows/questions.h"

#include <optional>
#include <string>
#include <string_view>

/// A text by its key in resources/own.txt: in the user's language, or in English where that has none. Defined in
/// foundation/. A key that is not there is shown as it is.
const char16_t* GetOwnText(const char16_t* key);
/// Puts something in place of the first "%s".
std::u16string InsertText(std::u16string_view text, std::u16string_view what);

enum { OFN_OVERWRITEPROMPT = 2, OFN_HIDEREADONLY = 4, OFN_PATHMUSTEXIST = 0x800, OFN_FILEMUSTEXIST = 0x1000 };

struct OPENFILENAMEW {
    DWORD lStructSize;
    HWND hwndOwner;
    const char16_t* lpstrFilter;  ///< pairs of name and pattern, each ended by a 0, the last by two
    DWORD nFilterIndex;           ///< counts from 1
    char16_t* lpstrFile;
    DWORD nMaxFile;
    const char16_t* lpstrInitialDir;
    const char16_t* lpstrTitle;
    DWORD Flags;
    const char16_t* lpstrDefExt;

    /// Draws what the selected file holds into a pane beside the list; null: there is no pane.
    void (*preview)(HDC dc, const RECT& rect, const char16_t* path) = nullptr;
    /// Completes a name to be saved, before anybody is asked whether to overwrite that file. The type counts from 1.
    std::u16string (*finish)(std::u16string_view path, int type) = nullptr;
    /// Where the window opens, unless it is negative, and where it was when a file was chosen.
    POINT* position = nullptr;
};

BOOL GetOpenFileNameW(OPENFILENAMEW* dialog);
BOOL GetSaveFileNameW(OPENFILENAMEW* dialog);
/// The same for a folder that is there.
BOOL BrowseForFolder(OPENFILENAMEW* dialog);
/// The next file is looked for as if none had been chosen yet.
void ForgetLastFolder();

enum { CC_RGBINIT = 1, CC_FULLOPEN = 2 };

struct CHOOSECOLORW {
    DWORD lStructSize;
    HWND hwndOwner;
    COLORREF rgbResult;      ///< with CC_RGBINIT also where it starts
    COLORREF* lpCustColors;  ///< 16 of the user's own, which stay with the caller
    DWORD Flags;
    const POINT* position;  ///< on the screen; null: in the middle of the owner
};

BOOL ChooseColorW(CHOOSECOLORW* dialog);

enum { PD_PRINTSETUP = 0x40, PD_RETURNDC = 0x100, PD_RETURNDEFAULT = 0x400 };
enum { PDERR_NODEFAULTPRN = 0x1008 };

struct PRINTDLGW {
    DWORD lStructSize;
    HWND hwndOwner;
    HGLOBAL hDevMode;
    HGLOBAL hDevNames;  ///< a DEVNAMES, made when there is none yet; the caller frees it
    HDC hDC;
    DWORD Flags;
    WORD nFromPage, nToPage, nMinPage, nMaxPage, nCopies;
};

/// Where the texts begin that follow it, counted in characters from its own beginning.
struct DEVNAMES {
    WORD wDriverOffset, wDeviceOffset, wOutputOffset, wDefault;
};

/// With PD_RETURNDEFAULT the printer there is, without asking. An answer of 1 is upright paper, 2 lies on its side.
BOOL PrintDlgW(PRINTDLGW* dialog);
/// Why the last dialog failed; 0 when the user cancelled it.
DWORD CommDlgExtendedError();
