// questions.h: files, folders and colours that the user chooses, and fields of dialogs, as all of the engine asks for
// them.
#pragma once

#include "foundation/color.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"

/// "Name  (*.ext)|*.ext|", with a name that `GetOwnText` knows.
std::u16string KwFileType(const char16_t* key, std::u16string_view extension);

struct KwFileQuestion {
    HWND owner;
    /// Pairs of "name|pattern|".
    std::u16string types;
    /// Where it begins; later the folder of what was chosen, with its separator.
    std::u16string folder;
    /// What is proposed, and what was chosen: at most 254 characters.
    std::u16string file;
    /// Counts from 1.
    int32_t type = 1;
    /// Added to a name that has none.
    const char16_t* extension = nullptr;
    const char16_t* title = nullptr;
    /// See OPENFILENAMEW.
    decltype(OPENFILENAMEW::preview) preview = nullptr;
    decltype(OPENFILENAMEW::finish) finish = nullptr;
    POINT* position = nullptr;
};

/* Each answers false, and leaves everything as it was, when the user cancelled. */

/// The file has to be there.
bool KwOpenFileDialog(KwFileQuestion& question);
/// Asks before a file is overwritten.
bool KwSaveFileDialog(KwFileQuestion& question);
bool KwBrowseFolder(HWND owner, std::u16string& path, const char16_t* title);
/// An RGB colour. The user's own ones stay until the library is unloaded.
bool KwChooseColor(HWND owner, KwColor& color, const POINT* position = nullptr);

/// Shows a text made from a format in a control. False for an empty one.
template <class... Values>
bool KwDlgPrintf(HWND dialog, int id, std::u16string_view format, const Values&... values) {
    const std::u16string text = FormatText(format, values...);
    SetDlgItemTextW(dialog, id, text.c_str());
    return !text.empty();
}
/// Reads all of a control's text. What does not begin with a number is 0, and answers false.
bool KwDlgScanf(HWND dialog, int id, int32_t& value);
bool KwDlgScanf(HWND dialog, int id, double& value);
bool KwDlgScanf(HWND dialog, int id, std::u16string& text);
