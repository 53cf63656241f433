// dialog_keys.h: how the keyboard moves about among the controls of a dialog.
#pragma once

#include "morvelant_windows.h"

#include <vector>

/// For a dialog of several pages: Ctrl+Tab, not 0 for back; and to the page of this index.
enum { WM_NEXTPAGE = 0x8001, WM_GOTOPAGE = 0x8002 };

/// All controls in the order of their making. What is on a page stands in its place.
std::vector<HWND> GetDialogControls(HWND dialog);
/// The controls from the last one with WS_GROUP up to the next one; the arrow keys stay among them.
std::vector<HWND> GetControlGroup(HWND control);
/// The next control in a dialog that Tab leads to, or the one before; those of the pages inside count. Null: none.
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
/// The button that Enter presses. Null: none.
HWND GetDefaultButton(HWND dialog);
/// Gives a control the focus as Tab does: all text in it is selected.
void FocusControl(HWND control);
/// Does what a key does in a dialog: Tab, arrows, Enter, Esc. False when the message is still to be dispatched.
BOOL IsDialogMessageW(HWND dialog, const MSG* message);
