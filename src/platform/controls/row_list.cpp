#include "platform/controls/row_list.h"

#include "platform/system/clock.h"
#include "platform/system/utf.h"

namespace {

constexpr uint64_t TypingPause = 1000;
constexpr int WheelRows = 3, WheelNotch = 120;

}  // namespace

bool Rows::GoByKey(WPARAM key, int page) {
    const int row = GetCurrentRow(), last = GetRowCount() - 1;
    // From page up to down.
    const int rows[] = {row - page, row + page, last, 0, -1, row - 1, -1, row + 1};
    if (key < VK_PRIOR || key > VK_DOWN || key == VK_LEFT || key == VK_RIGHT) return false;
    if (last >= 0) GoTo(std::clamp(rows[key - VK_PRIOR], 0, last));
    return true;
}

void Rows::GoByLetter(char16_t letter) {
    const uint64_t now = GetTickCount();
    if (now - typed_at > TypingPause) typed.clear();
    // No text begins with a blank, and none goes on with a sign that is not seen.
    if (letter < u' ' || (letter == u' ' && typed.empty())) return;
    typed_at = now;
    typed += letter;
    const int count = GetRowCount(), from = std::max(GetCurrentRow() + (typed.size() == 1), 0);
    for (int i = 0; i < count; ++i) {
        const int row = (from + i) % count;
        if (EqualNoCase(std::u16string_view(GetRowText(row)).substr(0, typed.size()), typed)) return GoTo(row);
    }
}

RECT RowList::GetRowPlace(int row) const {
    const RECT area = GetRowsArea();
    const int y = area.top + (row - top) * GetRowHeight();
    return {area.left, y, area.right, y + GetRowHeight()};
}

int RowList::FindRow(int y) const {
    const int from_top = y - GetRowsArea().top;
    const int row = top + from_top / GetRowHeight();
    return from_top < 0 || row >= GetRowCount() ? -1 : row;
}

void RowList::ScrollTo(int first) {
    const int count = GetRowCount(), visible = GetVisibleRows();
    top = std::clamp(first, 0, std::max(count - visible, 0));
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, std::max(count - 1, 0), static_cast<UINT>(visible),
                    top};
    SetScrollInfo(window, SB_VERT, &info, true);
    Repaint();
}

void RowList::Show(int row) { ScrollTo(std::clamp(top, row - GetVisibleRows() + 1, std::max(row, 0))); }

COLORREF RowList::PaintBack(HDC dc, const RECT& place, bool is_chosen) const {
    const bool is_enabled = IsEnabled(), is_strong = is_chosen && is_enabled && IsActive();
    if (is_chosen) Look::Fill(dc, place, is_strong ? Look::Accent : Look::Resting);
    return is_strong ? Look::AccentText : is_enabled ? Look::Text : Look::DimText;
}

void RowList::Paint(HDC dc, const RECT&) {
    const RECT area = GetRowsArea();
    Look::Fill(dc, area, IsEnabled() ? Look::Field : Look::Face);
    const int height = GetRowHeight(), count = GetRowCount();
    int y = area.top;
    for (int row = top; row < count && y < area.bottom; ++row, y += height)
        PaintRow(dc, {area.left, y, area.right, y + height}, row);
}

LRESULT RowList::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SIZE:
        case WM_SETFONT:
            Control::Handle(message, wparam, lparam);
            ScrollTo(top);
            return 0;
        case WM_MOUSEWHEEL:
            ScrollTo(top - WheelRows * HighWord(wparam) / WheelNotch);
            return 0;
        case WM_VSCROLL: {
            const int code = LowWord(wparam), page = GetVisibleRows();
            if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION) {
                // The message itself has no room for high numbers.
                SCROLLINFO info{sizeof info, SIF_TRACKPOS};
                GetScrollInfo(window, SB_VERT, &info);
                ScrollTo(info.nTrackPos);
                return 0;
            }
            const int steps[] = {-1, 1, -page, page};
            if (code <= SB_PAGEDOWN) ScrollTo(top + steps[code]);
            return 0;
        }
        case WM_KEYDOWN:
            GoByKey(wparam, GetVisibleRows());
            return 0;
        case WM_CHAR:
            GoByLetter(static_cast<char16_t>(wparam));
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}
