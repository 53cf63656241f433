// label.cpp: texts beside other controls, and pictures that their parent draws.
#include "platform/controls/control.h"

namespace {

class Label : public Control {
    void Paint(HDC dc, const RECT& client) override {
        const UINT kind = GetStyle() & SS_TYPEMASK;
        const UINT state = IsEnabled() ? 0 : UINT{ODS_DISABLED};
        if (kind == SS_OWNERDRAW)
            return AskToDraw(ODT_STATIC, {0, 0, 0, ODA_DRAWENTIRE, state, nullptr, dc, client, 0});
        Look::Fill(dc, client, Look::Face);
        const UINT align = kind == SS_CENTER ? DT_CENTER : kind == SS_RIGHT ? DT_RIGHT : DT_LEFT;
        const COLORREF color = IsEnabled() ? Look::Text : Look::DimText;
        const std::u16string text = GetText();
        // What has room for one line stands on one, in the middle, as the fields beside it do.
        if (GetHeight(client) < 2 * Look::GetLineHeight()) return Look::DrawLine(dc, client, text, color, align);
        SetTextColor(dc, color);
        RECT place = client;
        DrawTextW(dc, text.c_str(), -1, &place, align | DT_WORDBREAK | DT_NOPREFIX);
    }

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == WM_GETDLGCODE) return DLGC_STATIC;
        // The mouse belongs to what lies below.
        if (message == WM_NCCREATE)
            SetWindowLongPtrW(window, GWL_EXSTYLE, GetWindowLongPtrW(window, GWL_EXSTYLE) | WS_EX_TRANSPARENT);
        return Control::Handle(message, wparam, lparam);
    }
};

const bool HasLabel = RegisterControl<Label>(u"STATIC", 0);

}  // namespace
