// scroll_bar.cpp: a scroll bar that stands alone. It is a window whose frame is nothing but the bar.
#include "platform/controls/control.h"

namespace {

class ScrollBarControl : public Control {
    void Paint(HDC, const RECT&) override {}

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == WM_NCCREATE) {
            const DWORD bar = GetStyle() & SBS_VERT ? WS_VSCROLL : WS_HSCROLL;
            SetWindowLongPtrW(window, GWL_STYLE, GetStyle() | bar);
        }
        if (message == WM_VSCROLL || message == WM_HSCROLL)
            return SendMessageW(GetParent(window), message, wparam, reinterpret_cast<LPARAM>(window));
        return Control::Handle(message, wparam, lparam);
    }
};

const bool HasScrollBar = RegisterControl<ScrollBarControl>(u"SCROLLBAR", 0);

}  // namespace
