// button.cpp: buttons to press, check boxes, radio buttons and the boxes around groups.
#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/windows/window_tree.h"

namespace {

// One class for all kinds of button, told apart by the type bits of the style, which BM_SETSTYLE
// can change later. The mouse and the space bar set `is_down`; a release while it is set leads to
// Click, which changes the mark of the automatic kinds and then tells the parent.
class Button : public Control {
public:
    std::u16string GetValue() const override { return !IsCheck() && !IsRadio() ? GetText() : checked ? u"1" : u"0"; }
    // Goes through Click, so that the parent hears of it as of a press. A radio button can be
    // chosen but not cleared this way: its mark goes when another of its group is chosen.
    void ChooseValue(std::u16string_view value) override {
        const bool wanted = value == u"1";
        if ((IsCheck() || (IsRadio() && wanted)) && wanted != (checked != 0) && IsEnabled()) Click();
    }

private:
    int checked = 0;
    bool is_down = false;  ///< held, and the pointer or the key is still on it
    HGDIOBJ image = nullptr;

    UINT GetKind() const { return GetStyle() & BS_TYPEMASK; }
    bool IsCheck() const { return GetKind() == BS_CHECKBOX || GetKind() == BS_AUTOCHECKBOX; }
    bool IsPush() const { return GetKind() == BS_PUSHBUTTON || GetKind() == BS_DEFPUSHBUTTON; }
    /// Enter presses it: it has the focus, or is the default one and no other has.
    bool IsPressedByEnter() const {
        // A push button that has the focus answers with one of these two flags, as it takes Enter
        // for itself. The default button then gives up its accent.
        const LRESULT focus = SendMessageW(GetFocus(), WM_GETDLGCODE, 0, 0);
        return HasFocus() || (GetKind() == BS_DEFPUSHBUTTON && !(focus & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)));
    }
    bool IsRadio() const { return GetKind() == BS_RADIOBUTTON || GetKind() == BS_AUTORADIOBUTTON; }

    void SetDown(bool down) {
        if (is_down == down) return;
        is_down = down;
        Repaint();
    }
    void Click();
    void ChooseInGroup();

    void PaintPush(HDC dc, const RECT& client);
    void PaintMark(HDC dc, const RECT& client);
    void PaintGroup(HDC dc, const RECT& client);
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

void Button::Click() {
    // The mark changes before the parent is told, so that BM_GETCHECK already answers the new
    // state. BS_CHECKBOX and BS_RADIOBUTTON leave the mark to the parent.
    if (GetKind() == BS_AUTOCHECKBOX) SendMessageW(window, BM_SETCHECK, !checked, 0);
    if (GetKind() == BS_AUTORADIOBUTTON) ChooseInGroup();
    Notify(BN_CLICKED);
}

/// The others of its group lose their mark.
void Button::ChooseInGroup() {
    // A radio button is sent the result of `other == window`: 1 for this one, 0 for the rest.
    // Other controls of the group are passed over.
    for (const HWND other : GetControlGroup(window))
        if (SendMessageW(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            SendMessageW(other, BM_SETCHECK, other == window, 0);
}

void Button::PaintPush(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Look::Face);
    const bool enabled = IsEnabled(), focused = HasFocus();
    // The first state that holds decides: disabled, held, under the pointer.
    const COLORREF fill = !enabled ? Look::Face : is_down ? Look::Pressed : is_hot ? Look::Hover : Look::Field;
    const COLORREF line = !enabled ? Look::SoftLine : IsPressedByEnter() ? Look::Accent : Look::Line;
    Look::DrawBox(dc, client, fill, line, focused ? 2 : 1);
    if (image) {
        Look::DrawPicture(dc, client, image, enabled);
        return;
    }
    Look::DrawLine(dc, {client.left + 4, client.top, client.right - 4, client.bottom}, GetText(),
                   enabled ? Look::Text : Look::DimText, DT_CENTER);
}

void Button::PaintMark(HDC dc, const RECT& client) {
    Look::Fill(dc, client, Look::Face);
    const bool enabled = IsEnabled();
    const int size = Look::GetMarkSize(), top = client.top + (GetHeight(client) - size) / 2;
    const RECT mark{client.left + 1, top, client.left + 1 + size, top + size};
    const COLORREF on = enabled ? Look::Accent : Look::DimText;
    const COLORREF empty = !enabled ? Look::Face : is_down ? Look::Pressed : is_hot ? Look::Hover : Look::Field;
    const COLORREF line = checked ? on : enabled ? Look::Line : Look::SoftLine;
    if (IsRadio()) {
        // A mark of 16 has an inset of 4, which leaves a dot of 8.
        const int inset = size / 4;
        const RECT dot{mark.left + inset, mark.top + inset, mark.right - inset, mark.bottom - inset};
        Look::DrawBox(dc, mark, empty, line, 1, size);
        if (checked) Look::DrawBox(dc, dot, on, on, 1, size);
    } else {
        Look::DrawBox(dc, mark, checked ? on : empty, line, 1, 2);
        if (checked) Look::DrawCheckMark(dc, mark, Look::AccentText);
    }
    const std::u16string text = GetText();
    const RECT place{client.left + Look::GetMarkRoom(), client.top, client.right, client.bottom};
    Look::DrawLine(dc, place, text, enabled ? Look::Text : Look::DimText);
    if (!HasFocus()) return;
    // The focus frame goes round the text with 3 pixels to spare at either side, but not past the
    // client area. Without text it goes round the whole button.
    const int right = std::min<int>(place.left + Look::Measure(text, -1, GetFont()).cx + 3, client.right);
    const int height = std::min(Look::GetLineHeight() + 4, GetHeight(client));
    const int y = client.top + (GetHeight(client) - height) / 2;
    Look::DrawFrame(dc, text.empty() ? client : RECT{place.left - 3, y, right, y + height}, Look::Accent);
}

void Button::PaintGroup(HDC dc, const RECT& client) {
    const std::u16string text = GetText();
    const int height = Look::GetLineHeight();
    Look::Fill(dc, {client.left, client.top, client.right, client.top + height}, Look::Face);
    Look::DrawLine(dc, {client.left, client.top, client.right, client.top + height}, text,
                   IsEnabled() ? Look::Text : Look::DimText);
    // The line begins behind the title. Nothing is filled below the title's strip, where the
    // controls of the group lie.
    const int from = text.empty() ? client.left : client.left + Look::Measure(text, -1, GetFont()).cx + Look::Gap;
    Look::Fill(dc, {from, client.top + height / 2, client.right, client.top + height / 2 + 1}, Look::SoftLine);
}

void Button::Paint(HDC dc, const RECT& client) {
    if (GetKind() == BS_GROUPBOX) return PaintGroup(dc, client);
    if (IsCheck() || IsRadio()) return PaintMark(dc, client);
    if (GetKind() != BS_OWNERDRAW) return PaintPush(dc, client);
    // An owner-drawn button paints nothing itself and only hands its state over.
    const UINT state = (is_down ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
    AskToDraw(ODT_BUTTON, {0, 0, 0, ODA_DRAWENTIRE, state, nullptr, dc, client, 0});
}

LRESULT Button::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const bool is_group = GetKind() == BS_GROUPBOX;
    switch (message) {
        case WM_NCCREATE:
            // The mouse belongs to what is inside.
            if (is_group)
                SetWindowLongPtrW(window, GWL_EXSTYLE, GetWindowLongPtrW(window, GWL_EXSTYLE) | WS_EX_TRANSPARENT);
            break;
        // IsPressedByEnter and ChooseInGroup read these flags from other controls, so a new kind
        // of button needs a fitting answer here.
        case WM_GETDLGCODE:
            if (is_group) return DLGC_STATIC;
            if (IsRadio()) return DLGC_BUTTON | DLGC_RADIOBUTTON;
            if (IsCheck() || GetKind() == BS_OWNERDRAW) return DLGC_BUTTON;
            return DLGC_BUTTON | (GetKind() == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
        case BM_GETCHECK:
            return checked;
        // Sends no notice to the parent, or ChooseInGroup would report the radio buttons that it
        // clears. Any value but 0 counts as checked.
        case BM_SETCHECK:
            checked = wparam != 0;
            Repaint();
            return 0;
        case BM_SETSTYLE:
            SetWindowLongPtrW(window, GWL_STYLE, (GetStyle() & ~BS_TYPEMASK) | (wparam & BS_TYPEMASK));
            Repaint();
            return 0;
        // The old image goes back to the caller; the button deletes neither.
        case BM_SETIMAGE: {
            const LRESULT old = reinterpret_cast<LRESULT>(image);
            image = reinterpret_cast<HGDIOBJ>(lparam);
            Repaint();
            return old;
        }
        case BM_CLICK:
            Click();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (is_group) break;
            // The focus has to come first: WM_SETFOCUS calls SetDown(false) and would undo the
            // press.
            SetFocus(window);
            SetCapture(window);
            SetDown(true);
            return 0;
        case WM_MOUSEMOVE:
            // While the button is held, leaving it lets it up and coming back presses it again.
            if (GetCapture() == window) SetDown(IsInside(GetClient(), {GetX(lparam), GetY(lparam)}));
            break;
        case WM_LBUTTONUP: {
            // Has to be read before ReleaseCapture, because WM_CAPTURECHANGED clears `is_down`.
            const bool clicked = is_down && GetCapture() == window;
            if (GetCapture() == window) ReleaseCapture();
            if (clicked) Click();
            return 0;
        }
        case WM_CAPTURECHANGED:
            SetDown(false);
            break;
        // A press begun with the space bar is dropped when the focus moves, so that the later
        // release of the key clicks nothing.
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            SetDown(false);
            // The default one looks like it only as long as no other is.
            if (IsPush())
                InvalidateRect(GetDefaultButton(GetTopLevel(FindWindowRecord(window))->handle), nullptr, true);
            break;
        case WM_KEYDOWN:
            if (wparam == VK_SPACE) SetDown(true);
            return 0;
        case WM_KEYUP:
            if (wparam == VK_SPACE && is_down) {
                SetDown(false);
                Click();
            }
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}

// Registers the class while the static objects of the program are set up; no other call is needed
// here.
const bool HasButton = RegisterControl<Button>(u"BUTTON");

}  // namespace
