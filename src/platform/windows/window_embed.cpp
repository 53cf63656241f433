// window_embed.cpp: windows inside those of another toolkit.
#include "platform/windows/input.h"
#include "platform/windows/window_tree.h"

/// Nothing around it would bring the focus back to the child that had it. A click says itself where the focus belongs.
static LRESULT HandleMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message != WM_ACTIVATE) return DefWindowProcW(window, message, wparam, lparam);
    const HWND kept = reinterpret_cast<HWND>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (wparam == WA_INACTIVE)
        SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<intptr_t>(GetFocus()));
    else
        SetFocus(wparam == WA_ACTIVE && IsWindow(kept) ? kept : window);
    return 0;
}

HWND EmbedWindow(uintptr_t native, int x, int y, int width, int height) {
    WNDCLASSW made{};
    made.lpfnWndProc = HandleMessage;
    made.hCursor = LoadCursorW(nullptr, MAKEINTRESOURCEW(IDC_ARROW));
    made.lpszClassName = u"MorvelantEmbedded";
    RegisterClassW(&made);
    const std::optional<POINT> origin = GetPresenter().GetOrigin(native);
    if (!native || !origin) return nullptr;
    return MakeWindow({nullptr, nullptr, nullptr, nullptr, height, width, origin->y + y, origin->x + x,
                       WS_POPUP | WS_VISIBLE, u"", made.lpszClassName, 0},
                      native, *origin);
}
