/*
 * Turns keys pressed in a dialog into moves of the focus, clicks and commands. IsDialogMessageW
 * first asks the focused control by WM_GETDLGCODE which keys it keeps; of the others, Tab walks a
 * flat list of the dialog's controls, the arrows stay in a group of siblings, Enter clicks a
 * button and Esc sends IDCANCEL. Lists and groups are gathered from the window records at each
 * call, so nothing has to be kept up to date between keys.
 */
#include "platform/controls/dialog_keys.h"

#include "platform/controls/control_messages.h"
#include "platform/windows/questions.h"
#include "platform/windows/window.h"
#include "platform/windows/window_tree.h"

#include <algorithm>

namespace {

// With a message, the control learns which key is meant and can claim that one alone, as a field
// of several lines does with Enter.
LRESULT GetCode(HWND control, const MSG* message = nullptr) {
    return SendMessageW(control, WM_GETDLGCODE, message ? message->wParam : 0, reinterpret_cast<LPARAM>(message));
}

void AddControls(const WindowRecord& dialog, std::vector<const WindowRecord*>& out) {
    for (const WindowRecord* const child : dialog.children)
        if (child->ex_style & WS_EX_CONTROLPARENT) {
            // A container is replaced by its children, and a hidden one adds nothing. Other
            // controls are listed even when hidden, so callers check CanUse.
            if (child->style & WS_VISIBLE) AddControls(*child, out);
        } else {
            out.push_back(child);
        }
}

std::vector<const WindowRecord*> GetControls(HWND dialog) {
    std::vector<const WindowRecord*> controls;
    if (const WindowRecord* const record = FindWindowRecord(dialog)) AddControls(*record, controls);
    return controls;
}

bool CanUse(const WindowRecord& control) { return control.style & WS_VISIBLE && !(control.style & WS_DISABLED); }

/// Another one of the same group; radio buttons are chosen by it.
void MoveInGroup(HWND control, int step) {
    const std::vector<HWND> group = GetControlGroup(control);
    const LRESULT kind = GetCode(control) & (DLGC_RADIOBUTTON | DLGC_BUTTON);
    const int count = static_cast<int>(group.size());
    int at = static_cast<int>(std::find(group.begin(), group.end(), control) - group.begin());
    // One step fewer than there are members, so the search never comes back to where it began.
    // Adding count keeps the remainder from being negative: of 3, back from 0 is (0 - 1 + 3) % 3 =
    // 2.
    for (int i = 1; i < count; ++i) {
        at = (at + step + count) % count;
        const HWND other = group[static_cast<size_t>(at)];
        if (!CanUse(*FindWindowRecord(other)) || (GetCode(other) & (DLGC_RADIOBUTTON | DLGC_BUTTON)) != kind) continue;
        SetFocus(other);
        if (kind & DLGC_RADIOBUTTON) SendMessageW(other, BM_CLICK, 0, 0);
        return;
    }
}

void PressEnter(HWND dialog, HWND focus) {
    // A push button with the focus goes before the default one. After that comes the control with
    // IDOK, and without one the bare command. If the button found is disabled, nothing happens.
    HWND button = GetCode(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON) ? focus : GetDefaultButton(dialog);
    if (!button) button = GetDlgItem(dialog, IDOK);
    if (!button)
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
    else if (IsWindowEnabled(button))
        SendMessageW(button, BM_CLICK, 0, 0);
}

}  // namespace

std::vector<HWND> GetDialogControls(HWND dialog) {
    std::vector<HWND> controls;
    for (const WindowRecord* const control : GetControls(dialog)) controls.push_back(control->handle);
    return controls;
}

std::vector<HWND> GetControlGroup(HWND control) {
    const WindowRecord* const record = FindWindowRecord(control);
    std::vector<HWND> group;
    if (!record || !record->parent) return group;
    bool is_inside = false;
    // Collecting starts over at each WS_GROUP until the control has been met, and the next
    // WS_GROUP then ends it. With A and C beginning groups in A, B, C, D, asking for B gives A and
    // B, asking for D gives C and D.
    for (const WindowRecord* const other : record->parent->children) {
        if (other->style & WS_GROUP) {
            if (is_inside) break;
            group.clear();
        }
        group.push_back(other->handle);
        is_inside |= other == record;
    }
    return group;
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<const WindowRecord*> controls = GetControls(dialog);
    const int count = static_cast<int>(controls.size());
    // The focus may be in a child of a listed control, such as the field inside a combo box; then
    // the outer one is the place to go on from.
    int at = static_cast<int>(std::find_if(controls.begin(), controls.end(),
                                           [=](const WindowRecord* known) {
                                               return known->handle == control || IsChild(known->handle, control);
                                           }) -
                              controls.begin());
    // From outside the list, the first step has to reach an end: -1 leads to 0 going forward,
    // count leads to count - 1 going back.
    if (at == count) at = previous ? count : -1;
    // The last of the count steps is the starting control itself, so a lone tab stop is returned
    // again.
    for (int i = 0; i < count; ++i) {
        at = (at + (previous ? -1 : 1) + count) % count;
        const WindowRecord& next = *controls[static_cast<size_t>(at)];
        if (!(next.style & WS_TABSTOP) || !CanUse(next)) continue;
        if (!(GetCode(next.handle) & DLGC_RADIOBUTTON)) return next.handle;
        // Of radio buttons, Tab leads to the one that is chosen, and from there out of the group.
        const std::vector<HWND> group = GetControlGroup(next.handle);
        if (std::find(group.begin(), group.end(), control) != group.end() && GetCode(control) & DLGC_RADIOBUTTON)
            continue;
        for (const HWND other : group)
            if (GetCode(other) & DLGC_RADIOBUTTON && SendMessageW(other, BM_GETCHECK, 0, 0) && IsWindowEnabled(other))
                return other;
        return next.handle;
    }
    return nullptr;
}

HWND GetDefaultButton(HWND dialog) {
    for (const WindowRecord* const control : GetControls(dialog))
        if (GetCode(control->handle) & DLGC_DEFPUSHBUTTON) return control->handle;
    return nullptr;
}

void FocusControl(HWND control) {
    SetFocus(control);
    // Handlers of the focus change may have moved it elsewhere, so it is asked for before
    // selecting.
    if (GetFocus() == control && GetCode(control) & DLGC_HASSETSEL) SendMessageW(control, EM_SETSEL, 0, -1);
}

BOOL IsDialogMessageW(HWND dialog, const MSG* message) {
    const HWND focus = message->hwnd;
    if (message->message != WM_KEYDOWN || (focus != dialog && !IsChild(dialog, focus))) return false;
    const LRESULT wanted = GetCode(focus, message);
    if (wanted & DLGC_WANTALLKEYS) return false;
    switch (message->wParam) {
        case VK_TAB:
            if (wanted & DLGC_WANTTAB) return false;
            if (GetKeyState(VK_CONTROL) < 0)
                SendMessageW(dialog, WM_NEXTPAGE, GetKeyState(VK_SHIFT) < 0, 0);
            else if (const HWND next = GetNextDlgTabItem(dialog, focus, GetKeyState(VK_SHIFT) < 0))
                FocusControl(next);
            return true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            // Arrows move only between buttons; for anything else the key is dispatched as usual.
            if (wanted & DLGC_WANTARROWS || !(wanted & DLGC_BUTTON)) return false;
            MoveInGroup(focus, message->wParam == VK_LEFT || message->wParam == VK_UP ? -1 : 1);
            return true;
        case VK_RETURN:
            PressEnter(dialog, focus);
            return true;
        case VK_ESCAPE:
            SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
            return true;
    }
    return false;
}
