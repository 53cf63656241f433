/*
 * Opens an edit field over a cell of a list and reads back what it holds. The field is a child of
 * the list, so the cell's coordinates serve for it unchanged.
 */
#include "platform/controls/cell_editor.h"

#include "platform/controls/control.h"

HWND OpenCellEditor(HWND list, const RECT& cell, int id, const std::u16string& text, size_t limit) {
    const int height = std::max(Look::GetLineHeight() + 4, GetHeight(cell));
    // The field is centred on a cell that may be lower than itself: a cell from 10 to 26 and a
    // height of 20 give a top of 8.
    const int top = std::max<int>((cell.top + cell.bottom - height) / 2, 0);
    RECT client{};
    GetClientRect(list, &client);
    // What can be seen of the cell, but at least a few letters.
    const int left = std::max<int>(cell.left, 0), right = std::max<int>(std::min(cell.right, client.right), left + 40);
    const HWND editor =
        CreateWindowExW(0, u"EDIT", text.c_str(), WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL | ES_INPLACE, left,
                        top, right - left, height, list, reinterpret_cast<HMENU>(intptr_t{id}), nullptr, nullptr);
    SendMessageW(editor, EM_LIMITTEXT, limit, 0);
    SendMessageW(editor, EM_SETSEL, 0, -1);
    SetFocus(editor);
    return editor;
}

std::u16string GetEditedText(HWND editor) {
    const Control* const control = Control::Find(editor);
    return control ? control->GetValue() : u"";
}
