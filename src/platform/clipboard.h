// clipboard.h: what programs hand to each other: texts, and data whose form only they know.
#pragma once

#include "morvelant_windows.h"

#include <string>
#include <string_view>

enum { CF_UNICODETEXT = 13 };

/// The number of a private form, the same for the same name.
UINT RegisterClipboardFormatW(const char16_t* name);
/// False while another call has it open.
BOOL OpenClipboard(HWND window);
BOOL CloseClipboard();
BOOL EmptyClipboard();
/// The clipboard owns the block from then on. Null when it takes nothing: then the caller still owns it.
HGLOBAL SetClipboardData(UINT format, HGLOBAL data);
/// It stays the clipboard's. Null when there is nothing in that form.
HGLOBAL GetClipboardData(UINT format);

/// All in one step. Line ends are those of the clipboard, CR LF.
void SetClipboardText(std::u16string_view text);
std::u16string GetClipboardText();
