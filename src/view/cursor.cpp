/*
 * Keeps one pointer shape for all callers and hands it out, with the arrow until a shape has been
 * chosen.
 */
#include "view/cursor.h"

#include <iterator>

static HCURSOR Cursor = nullptr;
static bool Chosen = false;

bool ViewSetCursorShape(uintptr_t shape) {
    constexpr int system[] = {0, IDC_ARROW, IDC_CROSS, IDC_HAND, IDC_NO, IDC_SIZEALL, IDC_WAIT};
    constexpr int own[] = {101, 102};
    if (9 <= shape && shape < 20) return false;
    if (shape >= 20)
        Cursor = reinterpret_cast<HCURSOR>(shape);
    else if (shape >= std::size(system))
        Cursor = LoadCursorW(OwnPictures, MAKEINTRESOURCEW(own[shape - std::size(system)]));
    else
        Cursor = shape ? LoadCursorW(nullptr, MAKEINTRESOURCEW(system[shape])) : nullptr;
    return Chosen = true;
}

HCURSOR ViewGetCursor() {
    // Shape 0 also leaves the cursor null, so only the flag tells "none" from "not chosen yet".
    if (!Chosen) ViewSetCursorShape(1);
    return Cursor;
}
