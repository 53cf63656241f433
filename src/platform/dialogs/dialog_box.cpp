/*
 * Builds windows with controls from a template and, for modal dialogs, runs a message loop of its
 * own until there is a result. RunModal disables what lies behind, has Make create the dialog and
 * send WM_INITDIALOG, then either plays prepared answers through Fill and Press or hands out
 * messages. EndDialog writes into a result that lives in RunDialog; the loop sees it and the
 * dialog is destroyed on the way out. Pages go through Make too, but have no result and no loop.
 * Dialogs that can be resized keep their template, so that places can be worked out again whenever
 * size, width or visibility changes.
 */
#include "platform/dialogs/dialog_box.h"

#include "platform/controls/control.h"
#include "platform/controls/control_frame.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/input.h"
#include "platform/windows/message.h"
#include "platform/windows/window_tree.h"

#include <optional>

namespace {

class DialogWindow : public Control {
public:
    // Null until all controls exist, so nothing that happens while they are created reaches it.
    DLGPROC procedure = nullptr;
    std::optional<intptr_t>* result = nullptr;  ///< of the loop that waits for it; null for pages
    // Set by RunModal after Make, so still null during WM_INITDIALOG.
    HWND asker = nullptr;                       ///< the window that wants to know
    DialogTemplate made;                        ///< only of one that can be resized
    // Has the same indexes as `made.items`. Empty when the dialog cannot be resized, which the
    // functions below use as their test.
    std::vector<HWND> controls;                 ///< of each item; null for what is none

    void Resize();

private:
    HWND focus = nullptr;  ///< who had it when the dialog was active last

    void KeepLarge(RECT& wanted, WPARAM edge) const;

    void Paint(HDC, const RECT&) override {}
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

constexpr char16_t ClassName[] = u"#32770";
// Its initialization registers the class before any dialog is made.
const bool HasDialogWindow = RegisterControl<DialogWindow>(ClassName);

DialogWindow* FindDialog(HWND dialog) { return dynamic_cast<DialogWindow*>(Control::Find(dialog)); }

/// Whether it is gone, or the dialog that it is part of has nobody left to answer to.
bool IsGone(HWND asker) {
    WindowRecord* const record = FindWindowRecord(asker);
    // No asker at all counts as still there; a handle without a window counts as gone.
    if (!record) return asker;
    const DialogWindow* const dialog = FindDialog(GetTopLevel(record)->handle);
    // Follows the chain: if a window asked by dialog A, and A asked by dialog B, the end of that
    // window ends B's loop too.
    return dialog && IsGone(dialog->asker);
}

LRESULT DialogWindow::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // The procedure has the first say. A nonzero answer ends the matter with what it left in
    // DWLP_MSGRESULT; 0 lets the handling below go on.
    if (procedure) {
        // Cleared each time, so a procedure that sets nothing answers 0 and not the result of an
        // earlier message.
        SetWindowLongPtrW(window, DWLP_MSGRESULT, 0);
        const intptr_t handled = procedure(window, message, wparam, lparam);
        // Make needs the bare answer, since it decides about the focus by it.
        if (message == WM_INITDIALOG) return handled;
        if (handled) return GetWindowLongPtrW(window, DWLP_MSGRESULT);
    }
    switch (message) {
        case WM_CLOSE:
            // Closing is only a request: the procedure gets the same command as from a Cancel
            // button and may refuse.
            SendMessageW(window, WM_COMMAND, IDCANCEL, 0);
            return 0;
        case WM_SIZE:
            // Sizes also arrive while the window is being created, when there are no controls to
            // move yet.
            if (!controls.empty()) Resize();
            return 0;
        case WM_SIZING:
            if (!controls.empty()) KeepLarge(*reinterpret_cast<RECT*>(lparam), wparam);
            return true;
        case WM_ERASEBKGND:
            Look::Fill(reinterpret_cast<HDC>(wparam), GetClient(), Look::Face);
            return true;
        case WM_ACTIVATE:
            // On leaving, remembers the focus only if it is inside. On return it goes back there,
            // or to the dialog itself, which passes it on under WM_SETFOCUS. A focus already
            // inside stays.
            if (!wparam)
                focus = IsChild(window, GetFocus()) ? GetFocus() : nullptr;
            else if (!IsChild(window, GetFocus()))
                SetFocus(IsWindow(focus) ? focus : window);
            return 0;
        case WM_SETFOCUS:
            // It has no use for the keyboard itself: the next of its controls has, after one that was disabled.
            if (const HWND next = GetNextDlgTabItem(window, reinterpret_cast<HWND>(wparam), false)) SetFocus(next);
            return 0;
        case WM_KILLFOCUS:
        case WM_MOUSEMOVE:
        case WM_MOUSELEAVE:
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}

void DialogWindow::Resize() {
    const RECT client = GetClient();
    // Works from the template and not from the present places, so rounding cannot add up over many
    // steps.
    const DialogLayout layout = LayOutDialog(made, {client.right, client.bottom});
    for (size_t i = 0; i < layout.places.size(); ++i) {
        const RECT& place = layout.places[i];
        // Items without a control, such as Box and End, have a null here.
        if (controls[i]) MoveWindow(controls[i], place.left, place.top, GetWidth(place), GetHeight(place), true);
    }
    Repaint();
}

/// The edge that the user drags stops where all texts just fit.
void DialogWindow::KeepLarge(RECT& wanted, WPARAM edge) const {
    const SIZE needed = LayOutDialog(made).size;
    const SIZE least{std::max(needed.cx, made.least.cx), std::max(needed.cy, made.least.cy)};
    // 1, 4 and 7 are the left edge and its corners, 3 to 5 the top edge and its corners. The
    // opposite side has to stay where it is.
    const bool left = edge == 1 || edge == 4 || edge == 7, top = edge >= 3 && edge <= 5;
    // With a least width of 200, dragging the left edge of 100 to 250 puts it at 50; dragging the
    // right edge puts that at 300.
    if (GetWidth(wanted) < least.cx)
        (left ? wanted.left = wanted.right - least.cx : wanted.right = wanted.left + least.cx);
    if (GetHeight(wanted) < least.cy)
        (top ? wanted.top = wanted.bottom - least.cy : wanted.bottom = wanted.top + least.cy);
}

struct KindOfControl {
    // Null for a custom control, whose item gives the class in its text.
    const char16_t* name;
    DWORD style;
};

/// In the order of ControlKind.
constexpr KindOfControl Kinds[] = {
    {u"STATIC", SS_LEFT},
    {u"STATIC", SS_OWNERDRAW},
    {u"BUTTON", BS_PUSHBUTTON | WS_TABSTOP},
    {u"BUTTON", BS_DEFPUSHBUTTON | WS_TABSTOP},
    {u"BUTTON", BS_PUSHBUTTON | BS_BITMAP | WS_TABSTOP},
    {u"BUTTON", BS_OWNERDRAW | WS_TABSTOP},
    {u"BUTTON", BS_AUTOCHECKBOX | WS_TABSTOP},
    {u"BUTTON", BS_AUTORADIOBUTTON | WS_TABSTOP},
    {u"EDIT", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {u"EDIT", ES_MULTILINE | ES_AUTOVSCROLL | WS_BORDER | WS_VSCROLL | WS_TABSTOP},
    {u"LISTBOX", LBS_NOTIFY | WS_BORDER | WS_VSCROLL | WS_TABSTOP},
    {u"LISTBOX", LBS_NOTIFY | LBS_OWNERDRAWFIXED | WS_BORDER | WS_VSCROLL | WS_TABSTOP},
    {u"COMBOBOX", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP},
    {u"COMBOBOX", CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | WS_VSCROLL | WS_TABSTOP},
    {u"COMBOBOX", CBS_DROPDOWN | WS_VSCROLL | WS_TABSTOP},
    {u"msctls_trackbar32", WS_TABSTOP},
    {nullptr, WS_TABSTOP},
    {u"BUTTON", BS_GROUPBOX},
};

/// A list that drops down is as high as it is then.
constexpr int DropHeight = 300;

std::vector<HWND> MakeControls(HWND dialog, const DialogTemplate& made, const DialogLayout& layout) {
    std::vector<HWND> controls(made.items.size());
    // True at first, so the first control opens a group.
    bool new_group = true;
    for (size_t i = 0; i < made.items.size(); ++i) {
        const DialogItem& item = made.items[i];
        // Arrow keys stay among what stands together.
        new_group |= item.kind == ControlKind::Group || item.kind == ControlKind::Box || item.kind == ControlKind::End;
        // These make no window, but the mark they have set waits for the next control.
        if (item.kind == ControlKind::Box || item.kind == ControlKind::End) continue;
        const KindOfControl& kind = Kinds[static_cast<size_t>(item.kind)];
        const RECT& place = layout.places[i];
        // For lists that drop down, the height from the layout would leave no room for the open
        // list.
        const bool drops = item.kind >= ControlKind::Choice && item.kind <= ControlKind::EditChoice;
        // Without a name in the table, the item's text is the class and the window text stays
        // empty.
        controls[i] = CreateWindowExW(0, kind.name ? kind.name : item.text.c_str(), kind.name ? item.text.c_str() : u"",
                                      WS_CHILD | WS_VISIBLE | kind.style | item.style | (new_group ? WS_GROUP : 0),
                                      place.left, place.top, GetWidth(place), drops ? DropHeight : GetHeight(place),
                                      dialog, reinterpret_cast<HMENU>(intptr_t{item.id}), nullptr, nullptr);
        // A frame is a group start itself and so is the control after it. For Group, Radio, Radio,
        // End, Button, WS_GROUP falls on the frame, the first radio button and the button.
        new_group = item.kind == ControlKind::Group;
    }
    return controls;
}

/// Hidden, with all its controls, and ready to be used.
HWND Make(const DialogTemplate& made, HWND parent, DWORD style, DWORD ex_style, DLGPROC procedure, LPARAM data,
          std::optional<intptr_t>* result) {
    const DialogLayout layout = LayOutDialog(made, made.least);
    const SIZE size = layout.size;
    POINT at{};
    // Pages skip this and begin at the upper left corner of their parent.
    if (style & WS_POPUP) {
        // In the middle of what it belongs to.
        RECT around = GetPresenter().GetFreeArea();
        // A parent that cannot be seen is no guide, so the free area of the screen stands in. With
        // a parent from 100 to 500 and a width of 200, the dialog begins at 200.
        if (IsWindowVisible(parent)) GetWindowRect(parent, &around);
        at =
            KeepInSight({(around.left + around.right - size.cx) / 2, (around.top + around.bottom - size.cy) / 2}, size);
    }
    const HWND dialog = CreateWindowExW(ex_style, ClassName, made.title.c_str(), style, at.x, at.y, size.cx, size.cy,
                                        parent, nullptr, nullptr, nullptr);
    if (!dialog) return nullptr;
    NewWindow unfinished(dialog);
    DialogWindow& window = *FindDialog(dialog);
    std::vector<HWND> controls = MakeControls(dialog, made, layout);
    // Only now, as the sizes sent during creation must not find controls to move.
    if (made.resizable) {
        window.made = made;
        window.controls = std::move(controls);
    }
    window.procedure = procedure;
    // Has to stand before WM_INITDIALOG, in which the procedure may already call EndDialog.
    window.result = result;
    // The procedure learns which control would get the focus. If it answers nonzero, a popup looks
    // for the first one again, since the procedure may have changed the controls. Pages take no
    // focus here.
    if (CallWindow(dialog, WM_INITDIALOG, reinterpret_cast<WPARAM>(GetNextDlgTabItem(dialog, nullptr, false)), data) &&
        style & WS_POPUP)
        if (const HWND first = GetNextDlgTabItem(dialog, nullptr, false)) FocusControl(first);
    return unfinished.Keep();
}

/// The owner waits while one lives. However that ends, the owner goes on and the dialog is gone.
class Modality {
public:
    explicit Modality(HWND owner) : focus(owner) {
        WindowRecord* const record = FindWindowRecord(owner);
        // The owner may be a page or a control; what has to wait is the whole window around it.
        if (record) behind = GetTopLevel(record)->handle;
        // If it was disabled before, an outer dialog still holds it up, and the destructor leaves
        // it that way.
        was_disabled = EnableWindow(behind, false);
    }
    ~Modality() {
        // Comes before the focus goes back, as a disabled window could not use it.
        if (!was_disabled) EnableWindow(behind, true);
        focus.GiveBack();
        DestroyWindow(dialog);
        // The dialog behind it may have gone as well, and its loop still has to hear of that.
        WakeLoops();
    }
    // RunModal puts the dialog in here, for the destructor to destroy.
    HWND behind = nullptr, dialog = nullptr;

private:
    ModalFocus focus;
    bool was_disabled;
};

// ---- Prepared answers

/// A line for each control, as answers have them, too.
std::u16string Describe(HWND dialog) {
    std::u16string text;
    for (const HWND control : GetDialogControls(dialog)) {
        const Control* const found = Control::Find(control);
        const intptr_t id = GetWindowLongPtrW(control, GWLP_ID);
        // Controls without a positive id, such as plain labels, cannot be named in an answer and
        // are left out.
        if (!found || id <= 0) continue;
        if (!text.empty()) text += u'\n';
        text += ToDecimal(id) + u'=' + found->GetValue();
    }
    return text;
}

/// With an id of 0, the only field of a dialog that asks for one value.
HWND FindField(HWND dialog, int id) {
    for (const HWND control : GetDialogControls(dialog))
        if (id ? GetWindowLongPtrW(control, GWLP_ID) == id
               : SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_WANTCHARS && IsWindowEnabled(control))
            return control;
    return nullptr;
}

// Takes lines such as "101=text" or "page=2", or a text without an id, which goes whole into the
// only field. Each round checks the dialog again, because setting a value may have closed it.
void Fill(HWND dialog, std::u16string_view text) {
    while (!text.empty() && IsWindow(dialog)) {
        // In the last line find gives npos, which becomes the length.
        const size_t end = std::min(text.find(u'\n'), text.size());
        const std::u16string_view line = text.substr(0, end);
        // Just one character may follow: "page=2" sends 2, while "page=12" is treated as text.
        if (constexpr std::u16string_view page = u"page="; line.size() == page.size() + 1 && line.starts_with(page)) {
            SendMessageW(dialog, WM_GOTOPAGE, line.back() - u'0', 0);
            // The last line has no line break behind it, and remove_prefix must not go past the
            // end.
            text.remove_prefix(std::min(end + 1, text.size()));
            continue;
        }
        size_t digits = 0;
        int id = 0;
        // Six digits at most, so the number cannot overflow. "12=ab" gives 12 with 2 digits; in
        // "1234567=x" the seventh digit stands where "=" should, so it has no id.
        while (digits < std::min<size_t>(line.size(), 6) && line[digits] >= u'0' && line[digits] <= u'9')
            id = id * 10 + line[digits++] - u'0';
        const bool has_id = digits && line.substr(digits, 1) == u"=";
        const HWND field = FindField(dialog, has_id ? id : 0);
        // Some dialogs take a value when its field is left.
        if (IsWindowEnabled(field)) FocusControl(field);
        // Looked up after the focus has moved, as that may have run code that removed the field.
        if (Control* const control = Control::Find(field))
            control->ChooseValue(has_id ? line.substr(digits + 1) : text);
        // The field has received all that was left, line breaks included.
        if (!has_id) return;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

void Press(HWND dialog, int id) {
    const HWND button = GetDlgItem(dialog, id);
    if (!button) {
        // Without such a button the command goes straight to the dialog, with 0 turned into
        // IDCANCEL.
        SendMessageW(dialog, WM_COMMAND, id ? id : IDCANCEL, 0);
    } else if (IsWindowEnabled(button)) {
        // The field used last hears that it is left before the button acts, as with a real click.
        // A disabled button does nothing and the dialog stays open.
        SetFocus(button);
        SendMessageW(button, BM_CLICK, 0, 0);
    }
}

}  // namespace

POINT KeepInSight(POINT at, SIZE size) {
    // With a free area from 0 to 1000, a width of 300 moves 900 back to 700. A width of 1200 would
    // put the upper limit below the lower one, which clamp does not allow, so both become 0.
    const RECT free = GetPresenter().GetFreeArea();
    return {std::clamp(at.x, free.left, std::max(free.left, free.right - size.cx)),
            std::clamp(at.y, free.top, std::max(free.top, free.bottom - size.cy))};
}

static void RunModal(const DialogTemplate& made, HWND owner, DLGPROC procedure, LPARAM data, bool may_be_prepared,
                     std::optional<intptr_t>& result) {
    // Declared first, so it is undone last, on each way out.
    Modality modality(owner);
    const DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | (made.resizable ? WS_THICKFRAME : 0);
    const HWND dialog = modality.dialog = Make(made, modality.behind, style, 0, procedure, data, &result);
    // Asked again after each step that runs the procedure, since any of them may end or destroy
    // the dialog.
    const auto is_open = [&] { return IsWindow(dialog) && !result; };
    if (DialogWindow* const window = FindDialog(dialog)) window->asker = owner;

    Answer answer;
    // Notes the question even if no answer is prepared. The fields are described after
    // WM_INITDIALOG has filled them.
    if (may_be_prepared && is_open())
        answer = Ask(ASK_DIALOG, made.number, owner, Control::Find(dialog)->GetValue(), Describe(dialog));
    if (is_open()) ShowWindow(dialog, SW_SHOW);
    if (answer.prepared) {
        // One that refuses it stays open for the next.
        for (; is_open() && answer.prepared; answer = is_open() ? TakeAnswer(ASK_DIALOG) : Answer()) {
            Fill(dialog, answer.text);
            if (is_open()) Press(dialog, answer.result);
        }
    } else if (GetPresenter().HasScreen() || IsDriven()) {
        // Ends with a result, with the dialog or its owner gone, or when no more messages come.
        for (MSG message; is_open() && !IsGone(owner) && GetModalMessage(&message);) {
            // Keys that move among the controls are used up here and must not be dispatched as
            // well.
            if (IsDialogMessageW(dialog, &message)) continue;
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    }
    // Whatever ended the wait, a dialog still open is cancelled through its procedure, which can
    // then clean up.
    if (is_open()) SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
}

intptr_t RunDialog(const DialogTemplate& made, HWND owner, DLGPROC procedure, LPARAM data, bool may_be_prepared) {
    const ControlFrame frame;
    // Lives outside of RunModal because the dialog points to it until Modality has destroyed it.
    std::optional<intptr_t> result;
    RunModal(made, owner, procedure, data, may_be_prepared, result);
    // Stays empty if the procedure never called EndDialog.
    return result.value_or(IDCANCEL);
}

intptr_t DialogBoxParamW(const DialogTemplate& made, HWND owner, DLGPROC procedure, LPARAM data) {
    return RunDialog(made, owner, procedure, data, true);
}

HWND CreateDialogParamW(const DialogTemplate& made, HWND parent, DLGPROC procedure, LPARAM data) {
    // Without a result to write to, EndDialog answers false for a page.
    return Make(made, parent, WS_CHILD, WS_EX_CONTROLPARENT, procedure, data, nullptr);
}

BOOL EndDialog(HWND dialog, intptr_t result) {
    DialogWindow* const window = FindDialog(dialog);
    // Does not destroy the window; RunModal does, once the procedure has returned.
    if (!window || !window->result) return false;
    // Whoever has pressed the button may run in another loop.
    *window->result = result;
    WakeLoops();
    return true;
}

void SetItemWidth(HWND dialog, int id, int width) {
    DialogWindow* const window = FindDialog(dialog);
    if (!window || window->controls.empty()) return;
    // The width is changed in the template, from which Resize then works out all places.
    for (DialogItem& item : window->made.items)
        if (item.id == id) item.size.cx = width;
    window->Resize();
}

void ShowDlgItem(HWND dialog, int id, bool is_shown) {
    DialogWindow* const window = FindDialog(dialog);
    if (!window || window->controls.empty()) return;
    // Marked before Resize, so that the layout already leaves the item out or takes it in.
    for (DialogItem& item : window->made.items)
        if (item.id == id) item.is_hidden = !is_shown;
    ShowWindow(GetDlgItem(dialog, id), is_shown ? SW_SHOW : SW_HIDE);
    window->Resize();
}

// ---- Fields

BOOL SetDlgItemTextW(HWND dialog, int id, const char16_t* text) { return SetWindowTextW(GetDlgItem(dialog, id), text); }

UINT GetDlgItemTextW(HWND dialog, int id, char16_t* text, int size) {
    return static_cast<UINT>(GetWindowTextW(GetDlgItem(dialog, id), text, size));
}

LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wparam, LPARAM lparam) {
    return SendMessageW(GetDlgItem(dialog, id), message, wparam, lparam);
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check) {
    SendDlgItemMessageW(dialog, id, BM_SETCHECK, check, 0);
    // Tells whether the control exists, not whether it was checked before.
    return GetDlgItem(dialog, id) != nullptr;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return static_cast<UINT>(SendDlgItemMessageW(dialog, id, BM_GETCHECK, 0, 0));
}
