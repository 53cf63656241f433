// menu.h: popup menus.
#pragma once

#include "morvelant_windows.h"

#include <string>
#include <vector>

enum { MF_STRING = 0, MF_GRAYED = 1, MF_DISABLED = 2, MF_CHECKED = 8, MF_POPUP = 0x10, MF_SEPARATOR = 0x800 };
enum { TPM_LEFTALIGN = 0, TPM_TOPALIGN = 0, TPM_LEFTBUTTON = 0, TPM_NONOTIFY = 0x80, TPM_RETURNCMD = 0x100 };

HMENU CreatePopupMenu();
/// With MF_POPUP, `id` is the menu that opens there; it goes with this one.
BOOL AppendMenuW(HMENU menu, UINT flags, uintptr_t id, const char16_t* text);
BOOL DestroyMenu(HMENU menu);
/// The choice is posted to the window as WM_COMMAND or, with TPM_RETURNCMD, returned: 0 for none. The focus stays.
int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND window, const RECT* rect);

struct MenuItem {
    UINT flags;
    uintptr_t id;
    std::u16string text;  ///< behind a tab stands the key that does the same

    bool CanChoose() const { return !(flags & (MF_GRAYED | MF_DISABLED | MF_SEPARATOR)); }
    HMENU GetInner() const { return flags & MF_POPUP ? reinterpret_cast<HMENU>(id) : nullptr; }
};

/// Null for a menu that is gone.
const std::vector<MenuItem>* FindMenuItems(HMENU menu);
/// Lets a person choose: the id, 0 for none.
int ShowMenu(HMENU menu, POINT at, HWND owner);
