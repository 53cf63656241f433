// message_box.cpp: a message with a picture that tells how serious it is, and buttons to answer it.
#include "platform/controls/control.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"
#include "platform/screen/presenter.h"

namespace {

// LettersInLine caps the width of the text, counted in widths of the digit 0, the unit ShowBox
// measures in.
constexpr int IconId = 20, IconSize = 32, LettersInLine = 60;

// The order of ids matters: ShowBox makes the first one the default button, and MessageBoxW falls
// back on the last.
struct Answers {
    UINT type;
    std::vector<int> ids;
};
const Answers Boxes[] = {
    {MB_OK, {IDOK}},
    {MB_OKCANCEL, {IDOK, IDCANCEL}},
    {MB_YESNOCANCEL, {IDYES, IDNO, IDCANCEL}},
    {MB_YESNO, {IDYES, IDNO}},
};

// The low four bits of a type choose the buttons. MB_YESNO | MB_ICONWARNING is 0x34; 0x34 & 15 is
// 4, which finds IDYES and IDNO. The reference stays good, as the table lives as long as the
// program.
const std::vector<int>& GetButtons(UINT type) {
    for (const Answers& box : Boxes)
        if (box.type == (type & 15)) return box.ids;
    // A type without a row gets the first one, a lone OK button, so callers may use front() and
    // back() without a test.
    return Boxes->ids;
}

const char16_t* GetLabel(int id) {
    switch (id) {
        case IDYES:
            return GetOwnText(u"DG_YES");
        case IDNO:
            return GetOwnText(u"DG_NO");
        case IDCANCEL:
            return GetOwnText(u"DG_CANCEL");
    }
    return GetOwnText(u"DG_OK");
}

/// A triangle warns; all else is round. The sign inside tells it without colour.
void DrawIcon(HDC dc, const RECT& rect, UINT type) {
    // The signs leave the corners of the square bare, so the ground is laid first.
    Look::Fill(dc, rect, Look::Face);
    const POINT at{rect.left, rect.top};
    const COLORREF white = Look::AccentText;
    // Coordinates count from the corner of the picture, in a square of 32. The bar narrows from
    // 3.6 at its top to 2.4 at its bottom; the dot is 3.4 wide and 3.2 high.
    const auto draw_mark = [&](double top, double bottom, double dot, COLORREF color) {
        Look::DrawShape(dc, at, {{14.2, top}, {17.8, top}, {17.2, bottom}, {14.8, bottom}}, color);
        Look::DrawShape(dc, at, {{14.3, dot}, {17.7, dot}, {17.7, dot + 3.2}, {14.3, dot + 3.2}}, color);
    };
    switch (type & 0xF0) {
        case MB_ICONWARNING:
            Look::DrawShape(dc, at, {{16, 2}, {31, 29}, {1, 29}}, Look::Warning);
            return draw_mark(11, 20.5, 22.5, Look::Text);
        case MB_ICONERROR:
            Look::DrawBox(dc, {rect.left + 1, rect.top + 1, rect.left + 31, rect.top + 31}, Look::Error, Look::Error, 1,
                          15);
            Look::DrawShape(dc, at, {{9, 11.5}, {11.5, 9}, {23, 20.5}, {20.5, 23}}, white);
            return Look::DrawShape(dc, at, {{20.5, 9}, {23, 11.5}, {11.5, 23}, {9, 20.5}}, white);
    }
    Look::DrawBox(dc, {rect.left + 1, rect.top + 1, rect.left + 31, rect.top + 31}, Look::Accent, Look::Accent, 1, 15);
    if ((type & 0xF0) == MB_ICONQUESTION) {
        const HGDIOBJ font = CreateFontW(-22, 0, 0, 0, FW_BOLD, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, nullptr);
        SelectObject(dc, font);
        Look::DrawLine(dc, rect, u"?", white, DT_CENTER);
        // The font must leave the context before it goes: GDI does not delete a font that is still
        // selected.
        SelectObject(dc, GetStockObject(SYSTEM_FONT));
        DeleteObject(font);
        return;
    }
    Look::DrawShape(dc, at, {{14.3, 8}, {17.7, 8}, {17.7, 11.2}, {14.3, 11.2}}, white);
    Look::DrawShape(dc, at, {{14.4, 13.5}, {17.6, 13.5}, {17.6, 24}, {14.4, 24}}, white);
}

intptr_t HandleBox(HWND box, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message == WM_INITDIALOG) {
        // The type comes in as the dialog's parameter and is kept here, as WM_DRAWITEM needs it
        // whenever the picture is painted.
        SetWindowLongPtrW(box, DWLP_USER, lparam);
        return true;
    }
    const UINT type = static_cast<UINT>(GetWindowLongPtrW(box, DWLP_USER));
    if (message == WM_DRAWITEM) {
        const DRAWITEMSTRUCT& item = *reinterpret_cast<DRAWITEMSTRUCT*>(lparam);
        DrawIcon(item.hDC, item.rcItem, type);
        return true;
    }
    if (message != WM_COMMAND) return false;
    EndDialog(box, LowWord(wparam));
    return true;
}

int ShowBox(HWND owner, const char16_t* text, const char16_t* caption, UINT type) {
    using enum ControlKind;
    DialogTemplate made{0, caption, {}, false};
    if (type & 0xF0) made.items.push_back({Picture, IconId, u"", {IconSize, IconSize}});
    // As wide as its longest line, up to what is easy to read.
    const int letters = Look::Measure(text).cx / Look::Measure(u"0").cx + 1;
    // The 1 added to the letters makes up for the division rounding down. Text of 300 pixels with
    // a 0 of 7 gives 42 + 1 = 43; text of 600 would give 86 and is held at 60.
    made.items.push_back({Label, 0xFFFF, text, {std::min(letters, LettersInLine)}, DialogItem::Beside});
    for (const int id : GetButtons(type))
        made.items.push_back({id == GetButtons(type).front() ? DefaultButton : Button, id, GetLabel(id)});
    return static_cast<int>(RunDialog(made, owner, HandleBox, static_cast<LPARAM>(type), false));
}

}  // namespace

int MessageBoxW(HWND owner, const char16_t* text, const char16_t* caption, UINT type) {
    if (!text) text = u"";
    if (!caption) caption = u"";
    const Answer answer = Ask(ASK_MESSAGE, static_cast<int>(type), owner, caption, text);
    // This stands when there is no screen to ask on: MB_OKCANCEL then yields IDCANCEL, and
    // MB_YESNO yields IDNO through the last line.
    int result = IDCANCEL;
    if (answer.prepared || !GetPresenter().HasScreen()) {
        const ModalFocus focus(owner);
        // A prepared answer goes back as it is, without the check against the buttons below.
        if (answer.prepared) return answer.result;
    } else {
        result = ShowBox(owner, text, caption, type);
    }
    // A box without a Cancel button is left by its last one.
    const std::vector<int>& buttons = GetButtons(type);
    return std::find(buttons.begin(), buttons.end(), result) == buttons.end() ? buttons.back() : result;
}
