// dialog_box.h: dialogs that hold up everything behind them until they are answered, and their fields.
#pragma once

#include "platform/controls/control_messages.h"
#include "platform/dialogs/dialog_template.h"

enum { WM_INITDIALOG = 0x110 };
enum { DWLP_MSGRESULT = 0, DWLP_USER = 16 };

/// Answers whether it has handled the message; what WM_NOTIFY returns then stands in DWLP_MSGRESULT. After
/// WM_INITDIALOG, 0 means that it has given somebody the focus itself.
using DLGPROC = intptr_t (*)(HWND dialog, UINT message, WPARAM wparam, LPARAM lparam);

/// Answers what EndDialog is given; IDCANCEL when nobody answers, or the owner goes. A prepared answer fills the fields
/// and presses the button, as a person does.
intptr_t DialogBoxParamW(const DialogTemplate& made, HWND owner, DLGPROC procedure, LPARAM data);
/// The same, for questions that take answers of another kind.
intptr_t RunDialog(const DialogTemplate& made, HWND owner, DLGPROC procedure, LPARAM data, bool may_be_prepared);
/// The dialog ends as soon as its procedure returns.
BOOL EndDialog(HWND dialog, intptr_t result);
/// A page inside of a window: a dialog without a frame, hidden, and as large as its controls need.
HWND CreateDialogParamW(const DialogTemplate& made, HWND parent, DLGPROC procedure, LPARAM data);

/// The nearest place where all of a dialog can be seen, or if it is too large, its upper left part.
POINT KeepInSight(POINT at, SIZE size);

/// Of a dialog that can be resized: gives a control another width, and all others their new places.
void SetItemWidth(HWND dialog, int id, int width);
/// Of such a dialog, too: what is hidden leaves its room to the others.
void ShowDlgItem(HWND dialog, int id, bool is_shown);
/// A custom control between two others, by which the user gives the one before it another width. Its parent hears of it
/// by WM_COMMAND.
constexpr char16_t SplitterClass[] = u"MorvelantSplitter";

BOOL SetDlgItemTextW(HWND dialog, int id, const char16_t* text);
UINT GetDlgItemTextW(HWND dialog, int id, char16_t* text, int size);
LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wparam, LPARAM lparam);
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
UINT IsDlgButtonChecked(HWND dialog, int id);
