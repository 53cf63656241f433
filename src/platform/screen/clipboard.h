// clipboard.h: what programs hand to each other: texts, and data whose form only they know.
#pragma once

#include "morvelant_windows.h"

#include <string>
#include <string_view>
#include <vector>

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

/// What we have copied, for other programs: the names of its forms, and the bytes of one. Texts are UTF-8.
std::vector<std::string> GetClipboardNames();
std::string GetClipboardBytes(const std::string& name);

/// All in one step. Line ends are those of the clipboard, CR LF.
void SetClipboardText(std::u16string_view text);
std::u16string GetClipboardText();
