// splitter.cpp: the edge between two parts of a dialog.
#include "platform/controls/control.h"
#include "platform/dialogs/dialog_box.h"

namespace {

// The part before the splitter stays wider than LeastWidth and leaves more than LeastRest of the
// dialog; Step is what an arrow key moves.
constexpr int LeastWidth = 30, LeastRest = 200, Step = 10, SplitterCursor = 134;

class Splitter : public Control {
    int grip = 0;  ///< from the right edge of what is before it to the pointer
    bool is_held = false;

    // The neighbour in window order, so the splitter must directly follow the control it resizes.
    HWND GetBefore() const { return GetWindow(window, GW_HWNDPREV); }
    RECT GetPlaceBefore() const {
        RECT place{};
        GetWindowRect(GetBefore(), &place);
        return place;
    }
    void GiveWidth(int width) const {
        const HWND dialog = GetParent(window);
        RECT all{};
        GetClientRect(dialog, &all);
        // A width out of range is dropped, not clamped: in a dialog 600 wide, 31 to 399 are taken,
        // and beyond that the last width stays.
        if (width <= LeastWidth || width >= GetWidth(all) - LeastRest) return;
        SetItemWidth(dialog, static_cast<int>(GetWindowLongPtrW(GetBefore(), GWLP_ID)), width);
        Notify(BN_CLICKED);
    }

    void Paint(HDC dc, const RECT& client) override {
        const int middle = (client.left + client.right) / 2;
        Look::Fill(dc, client, is_held || is_hot ? Look::Hover : Look::Face);
        Look::Fill(dc, {middle, client.top, middle + 1, client.bottom}, HasFocus() ? Look::Accent : Look::SoftLine);
    }

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        POINT at{GetX(lparam), GetY(lparam)};
        // On the screen, since the splitter itself moves while it is dragged and its own
        // coordinates would shift with it.
        ClientToScreen(window, &at);
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS;
            case WM_SETCURSOR:
                // Any module stands for our own.
                SetCursor(LoadCursorW(OwnPictures, MAKEINTRESOURCEW(SplitterCursor)));
                return true;
            case WM_KEYDOWN:
                if (wparam == VK_LEFT || wparam == VK_RIGHT)
                    GiveWidth(GetWidth(GetPlaceBefore()) + (wparam == VK_LEFT ? -Step : Step));
                return 0;
            case WM_LBUTTONDOWN:
                // Keeps the edge from jumping to the pointer. With the part from 50 to 200 and a
                // press at 203, grip is 3; at 253 the width becomes 253 - 3 - 50 = 200.
                grip = at.x - GetPlaceBefore().right;
                is_held = true;
                SetCapture(window);
                return 0;
            case WM_MOUSEMOVE:
                if (!is_held) break;
                GiveWidth(at.x - grip - GetPlaceBefore().left);
                return 0;
            case WM_LBUTTONUP:
                // Letting go brings WM_CAPTURECHANGED, which ends the drag, also when the capture
                // is lost in another way.
                ReleaseCapture();
                return 0;
            case WM_CAPTURECHANGED:
                is_held = false;
                Repaint();
                return 0;
        }
        return Control::Handle(message, wparam, lparam);
    }
};

const bool HasSplitter = RegisterControl<Splitter>(SplitterClass, 0);

}  // namespace
