// dialog_color.cpp: a colour, chosen from a palette or given by its numbers.
#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"

#include <cmath>

namespace {

// Runs a modal dialog in which a colour is picked from a computed palette, picked from the
// caller's own colours, or typed as three numbers. Both grids are the same control, which reports
// a choice to the dialog; the Chooser turns each command into its one current colour, then
// refreshes the swatch and, unless numbers were typed, the number fields. ChooseColorW keeps the
// Chooser on its stack and passes it along with WM_INITDIALOG, where Open must set up both
// palettes before a command can use them. The chosen colour is handed back only on OK.
constexpr int PaletteId = 201, OwnId = 202, KeepId = 203, SwatchId = 204, RedId = 101;
constexpr int Columns = 16, Rows = 6, Pitch = 20, CellSize = 17, OwnCount = 16;
constexpr char16_t PaletteClass[] = u"MorvelantPalette";

// ---- The palette

/// Cells of colours in rows of 16.
class Palette : public Control {
public:
    std::vector<COLORREF> colors;
    int chosen = -1;

    // Cells out of range are ignored, so an arrow key at either end or a click below the last row
    // changes nothing. The notification comes last because the dialog reads chosen when it handles
    // it.
    void Choose(int cell) {
        if (cell < 0 || cell >= static_cast<int>(colors.size())) return;
        chosen = cell;
        Repaint();
        Notify(BN_CLICKED);
    }
    // Sends no notification: the dialog would answer it by looking up the colour at chosen, which
    // is now -1.
    void Forget() {
        chosen = -1;
        Repaint();
    }
    void Set(int cell, COLORREF color) {
        colors[static_cast<size_t>(cell)] = color;
        Repaint();
    }

private:
    // Cell 17 is in column 1 of row 1 and covers 21 to 38 both ways. The spare pixels, one before
    // and two after, are for the frame of the chosen cell, here 20 to 40, which so stays within
    // its own pitch.
    static RECT GetPlace(int cell) {
        const int x = cell % Columns * Pitch + 1, y = cell / Columns * Pitch + 1;
        return {x, y, x + CellSize, y + CellSize};
    }

    void Paint(HDC dc, const RECT& client) override {
        Look::Fill(dc, client, Look::Face);
        for (int cell = 0; cell < static_cast<int>(colors.size()); ++cell) {
            const RECT place = GetPlace(cell);
            Look::DrawBox(dc, place, colors[static_cast<size_t>(cell)], Look::Line, 1, 2);
            if (cell == chosen)
                Look::DrawFrame(dc, {place.left - 1, place.top - 1, place.right + 2, place.bottom + 2},
                                HasFocus() ? Look::Accent : Look::Text);
        }
    }

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS;
            case WM_SETFOCUS:
                if (chosen < 0) chosen = 0;
                break;
            case WM_LBUTTONDOWN:
            case WM_LBUTTONDBLCLK: {
                SetFocus(window);
                const int column = GetX(lparam) / Pitch;
                // A click right of the last column, say at x = 325, would otherwise count as the
                // first cell of the next row.
                if (column < Columns) Choose(GetY(lparam) / Pitch * Columns + column);
                return 0;
            }
            case WM_KEYDOWN: {
                // In the order of the key codes: left, up, right, down. From cell 20, up leads to
                // 4; from 16, left leads to 15, the end of the row above.
                const int steps[] = {-1, -Columns, 1, Columns};
                if (wparam >= VK_LEFT && wparam <= VK_DOWN) Choose(chosen + steps[wparam - VK_LEFT]);
                return 0;
            }
        }
        return Control::Handle(message, wparam, lparam);
    }
};

const bool HasPalette = RegisterControl<Palette>(PaletteClass);

/// From light to dark in each column: a grey, then the hues around the circle.
COLORREF GetPaletteColor(int cell) {
    const double row = cell / Columns, lightness = 1 - row / (Rows - 1);
    if (cell % Columns == 0) return RGB(0, 0, 0) + 0x010101u * static_cast<unsigned>(std::lround(255 * lightness));
    const double hue = (cell % Columns - 1) * 12.0 / (Columns - 1), light = 0.9 - row * 0.15;
    // One channel by the usual HSL formula at full saturation, with the hue counted in twelfths of
    // a circle. Cell 1 has hue 0 and light 0.9: part(0) gives 1.0 and the others 0.8, a pale red
    // of 255, 204, 204.
    const auto part = [&](double from) {
        const double at = std::fmod(from + hue, 12);
        const double value = light - std::min(light, 1 - light) * std::clamp(std::min(at - 3, 9 - at), -1.0, 1.0);
        return static_cast<unsigned>(std::lround(255 * value));
    };
    return RGB(part(0), part(8), part(4));
}

// ---- The dialog

struct Chooser {
    CHOOSECOLORW& dialog;
    COLORREF color;
    // True while Show writes the number fields, as each write raises EN_CHANGE just like typing.
    bool is_filling = false;
    /// They stay as long as the dialog, also when the host destroys their windows.
    Palette *palette = nullptr, *own = nullptr;

    intptr_t Handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    void Open(HWND window);
    void Show(HWND window, bool with_numbers);
    void Draw(const DRAWITEMSTRUCT& item) const;
};

void Chooser::Open(HWND window) {
    if (dialog.position)
        SetWindowPos(window, nullptr, dialog.position->x, dialog.position->y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    palette = static_cast<Palette*>(Control::Find(GetDlgItem(window, PaletteId)));
    for (int i = 0; i < Columns * Rows; ++i) palette->colors.push_back(GetPaletteColor(i));
    own = static_cast<Palette*>(Control::Find(GetDlgItem(window, OwnId)));
    // Gives the control its 16 cells even without an array from the caller; a given one must hold
    // 16 colours.
    own->colors.assign(OwnCount, Look::Field);
    if (dialog.lpCustColors) own->colors.assign(dialog.lpCustColors, dialog.lpCustColors + OwnCount);
    for (int i = 0; i < 3; ++i) SendDlgItemMessageW(window, RedId + i, EM_LIMITTEXT, 3, 0);
    Show(window, true);
    FocusControl(GetDlgItem(window, RedId));
}

void Chooser::Show(HWND window, bool with_numbers) {
    InvalidateRect(GetDlgItem(window, SwatchId), nullptr, true);
    // Typed numbers are not written back: that would turn an emptied field into 0 under the user's
    // hands.
    if (!with_numbers) return;
    is_filling = true;
    // COLORREF has red in its lowest byte, so 0x336699 fills the fields with 153, 102 and 51.
    for (int i = 0; i < 3; ++i)
        SetDlgItemTextW(window, RedId + i, ToDecimal(static_cast<intptr_t>(color >> 8 * i & 0xFF)).c_str());
    is_filling = false;
}

/// The new colour lies beside the old one.
void Chooser::Draw(const DRAWITEMSTRUCT& item) const {
    const RECT& rect = item.rcItem;
    Look::Fill(item.hDC, rect, Look::Line);
    const int middle = (rect.left + rect.right) / 2;
    Look::Fill(item.hDC, {rect.left + 1, rect.top + 1, middle, rect.bottom - 1}, dialog.rgbResult);
    Look::Fill(item.hDC, {middle, rect.top + 1, rect.right - 1, rect.bottom - 1}, color);
}

intptr_t Chooser::Handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const int id = LowWord(wparam), code = HighWord(wparam);
    switch (message) {
        case WM_INITDIALOG:
            Open(window);
            return false;
        case WM_DRAWITEM:
            Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lparam));
            return true;
        case WM_COMMAND:
            if (id >= RedId && id < RedId + 3) {
                if (code != EN_CHANGE || is_filling) return true;
                char16_t text[8];
                GetDlgItemTextW(window, id, text, 8);
                unsigned value = 0;
                // Reads up to the first character that is no digit; an empty field counts as 0. At
                // most seven digits fit in the buffer, so value can't overflow.
                for (const char16_t* at = text; *at >= u'0' && *at <= u'9'; ++at) value = value * 10 + (*at - u'0');
                const int shift = 8 * (id - RedId);
                // Replaces one byte only: 300 typed for green in 0x336699 is cut to 255 and gives
                // 0x33FF99.
                color = (color & ~(0xFFu << shift)) | std::min(value, 255u) << shift;
                // Only the palette forgets its cell; that of the own colours still marks where
                // KeepId will store.
                palette->Forget();
                Show(window, false);
            } else if (id == PaletteId || id == OwnId) {
                const Palette& clicked = id == OwnId ? *own : *palette;
                color = clicked.colors[static_cast<size_t>(clicked.chosen)];
                Show(window, true);
            } else if (id == KeepId) {
                // The next one takes the next place.
                own->chosen = std::max(own->chosen, 0);
                own->Set(own->chosen, color);
                // Reaches the caller at once, so a kept colour stays even if the dialog is
                // cancelled.
                if (dialog.lpCustColors) dialog.lpCustColors[own->chosen] = color;
                own->chosen = (own->chosen + 1) % OwnCount;
            } else if (id == IDOK || id == IDCANCEL) {
                EndDialog(window, id);
            }
            return true;
    }
    return false;
}

// The second box stands beside the first. KeepId stays in its box because an End follows it, while
// the last two buttons form the row at the bottom.
DialogTemplate MakeChooser() {
    using enum ControlKind;
    const auto beside = DialogItem::Beside;
    return {.title = GetOwnText(u"DG_COLOR"),
            .items = {{Box},
                      {Custom, PaletteId, PaletteClass, {Columns * Pitch, Rows * Pitch}},
                      {Label, 0, GetOwnText(u"DG_COL_OWN")},
                      {Custom, OwnId, PaletteClass, {Columns * Pitch, Pitch}},
                      {End},
                      {Box, 0, u"", {}, beside},
                      {Picture, SwatchId, u"", {120, 48}},
                      {Label, 0, GetOwnText(u"COLOR_RED")},
                      {Edit, RedId, u"", {6}},
                      {Label, 0, GetOwnText(u"COLOR_GREEN")},
                      {Edit, RedId + 1, u"", {6}},
                      {Label, 0, GetOwnText(u"COLOR_BLUE")},
                      {Edit, RedId + 2, u"", {6}},
                      {Button, KeepId, GetOwnText(u"DG_COL_KEEP")},
                      {End},
                      {DefaultButton, IDOK, GetOwnText(u"DG_OK")},
                      {Button, IDCANCEL, GetOwnText(u"DG_CANCEL")}}};
}

}  // namespace

BOOL ChooseColorW(CHOOSECOLORW* dialog) {
    if (!dialog) return false;
    if (!(dialog->Flags & CC_RGBINIT)) dialog->rgbResult = 0;
    Chooser chooser{*dialog, dialog->rgbResult & 0xFFFFFF};
    // Captures nothing, so that it can serve as a plain function pointer; the Chooser comes in
    // through lparam and is kept in DWLP_USER. Messages before WM_INITDIALOG find null there.
    const auto procedure = [](HWND window, UINT message, WPARAM wparam, LPARAM lparam) -> intptr_t {
        if (message == WM_INITDIALOG) SetWindowLongPtrW(window, DWLP_USER, lparam);
        Chooser* const chooser = reinterpret_cast<Chooser*>(GetWindowLongPtrW(window, DWLP_USER));
        return chooser && chooser->Handle(window, message, wparam, lparam);
    };
    if (DialogBoxParamW(MakeChooser(), dialog->hwndOwner, procedure, reinterpret_cast<LPARAM>(&chooser)) != IDOK)
        return false;
    dialog->rgbResult = chooser.color;
    return true;
}
