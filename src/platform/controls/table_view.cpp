/*
 * Draws rows divided into columns and handles the header above them, while RowList does the rows
 * themselves. Places are summed up from the column widths and shifted by how far the table is
 * scrolled across, so painting, finding and scrolling agree without stored positions. Mouse
 * messages go through HandleHeader first, which pulls edges, marks the title under the pointer and
 * asks for sorting; what it doesn't take goes on to RowList. Whoever changes the columns must call
 * LayOutColumns, which brings the scroll position and the bar in line again.
 */
#include "platform/controls/table_view.h"

namespace {

constexpr int EdgeReach = 4, LeastWidth = 8, ArrowRoom = 14, LineStep = 20, SplitterCursor = 134;

}  // namespace

// The answer 0 switches the header off everywhere: the rows begin at the top, nothing is painted
// above them and no point counts as inside it.
int TableView::GetHeaderHeight() const {
    const bool has_titles =
        std::any_of(columns.begin(), columns.end(), [](const TableColumn& column) { return !column.title.empty(); });
    return has_titles ? Look::GetLineHeight() + 8 : 0;
}

// The column may equal the count, which gives the right end of the last one. With widths of 50 and
// 80, scrolled by 20, GetLeft(2) is -20 + 130 = 110.
int TableView::GetLeft(int column) const {
    int x = GetClient().left - scrolled;
    for (int i = 0; i < column; ++i) x += columns[static_cast<size_t>(i)].width;
    return x;
}

// Both ends are shifted alike, so the scrolling cancels out.
int TableView::GetColumnsWidth() const { return GetLeft(GetColumnCount()) - GetLeft(0); }

// A column without width is never found, since x is already past its right edge when its turn
// comes.
int TableView::FindColumn(int x) const {
    int right = GetLeft(0);
    if (x < right) return -1;
    for (int i = 0; i < GetColumnCount(); ++i)
        if (x < (right += columns[static_cast<size_t>(i)].width)) return i;
    return -1;
}

int TableView::FindEdge(POINT at) const {
    if (at.y >= GetHeaderHeight()) return -1;
    // Of columns without width the last one is pulled open first.
    for (int i = GetColumnCount() - 1; i >= 0; --i)
        if (std::abs(GetLeft(i + 1) - at.x) <= EdgeReach) return i;
    return -1;
}

RECT TableView::GetCellPlace(int row, int column) const {
    RECT place = GetRowPlace(row);
    place.left = GetLeft(column);
    // No text is cut beside free room.
    const bool takes_rest = column + 1 == GetColumnCount() && !columns.back().is_right;
    // With widths of 50 and 80 in a row 300 wide, the last cell reaches from 50 to 300. A column
    // aligned to the right keeps its width, or its text would leave its title.
    place.right = std::max<int>(GetLeft(column + 1), takes_rest ? place.right : 0);
    return place;
}

RECT TableView::GetRowsArea() const {
    RECT area = GetClient();
    // A window lower than its header gets an empty area, not one turned upside down.
    area.top = std::min<int>(area.top + GetHeaderHeight(), area.bottom);
    return area;
}

void TableView::ScrollAcross(int x) {
    const int width = GetColumnsWidth(), page = GetWidth(GetClient());
    scrolled = std::clamp(x, 0, std::max(width - page, 0));
    // The greatest value of a bar is inclusive, and a page is taken off its end: 500 pixels with a
    // page of 200 give 0 to 499, and the last position is 300, the same as the clamp above allows.
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, std::max(width - 1, 0), static_cast<UINT>(page),
                    scrolled};
    SetScrollInfo(window, SB_HORZ, &info, true);
    Repaint();
}

void TableView::ShowColumn(int column) {
    // Adding what is scrolled gives places that scrolling doesn't change.
    const int left = GetLeft(column) + scrolled, right = GetLeft(column + 1) + scrolled;
    // A column from 300 to 400 in a page of 200 scrolls 0 to 200 and 350 to 300. The left edge is
    // applied last, so it wins for a column wider than the page.
    ScrollAcross(std::min(std::max(scrolled, right - GetWidth(GetClient())), left));
}

void TableView::LayOutColumns() { ScrollAcross(scrolled); }

// ---- What it looks like

void TableView::PaintHeader(HDC dc, const RECT& client) const {
    const int bottom = GetHeaderHeight();
    Look::Fill(dc, {client.left, client.top, client.right, bottom}, Look::Face);
    const COLORREF color = IsEnabled() ? Look::Text : Look::DimText;
    for (int i = 0; i < GetColumnCount(); ++i) {
        const TableColumn& column = columns[static_cast<size_t>(i)];
        const RECT place{GetLeft(i), client.top, GetLeft(i + 1), bottom - 1};
        if (i == hot && column.can_sort && IsEnabled()) Look::Fill(dc, place, Look::Hover);
        RECT text{place.left + Indent, place.top, place.right - Indent, place.bottom};
        if (i == sorted) {
            // The arrow takes its room from the title, and is left out where the column is too
            // narrow for both.
            text.right -= ArrowRoom;
            if (text.right > text.left)
                Look::DrawArrow(dc, {text.right, place.top, text.right + ArrowRoom, place.bottom},
                                is_ascending ? Look::Arrow::Up : Look::Arrow::Down, Look::DimText);
        }
        if (text.right > text.left) Look::DrawLine(dc, text, column.title, color, column.is_right ? DT_RIGHT : DT_LEFT);
        Look::Fill(dc, {place.right - 1, place.top + 3, place.right, place.bottom - 3}, Look::SoftLine);
    }
    Look::Fill(dc, {client.left, bottom - 1, client.right, bottom}, Look::SoftLine);
}

void TableView::PaintRow(HDC dc, const RECT& place, int row) {
    const COLORREF color = PaintRowBack(dc, place, row);
    for (int i = 0; i < GetColumnCount(); ++i) {
        const RECT cell = GetCellPlace(row, i);
        if (cell.right <= place.left || cell.left >= place.right || cell.left >= cell.right) continue;
        // Clipping can only shrink, so without going back to the saved state the next cell would
        // be clipped to this one as well.
        SaveDC(dc);
        IntersectClipRect(dc, cell.left, cell.top, cell.right, cell.bottom);
        PaintCell(dc, cell, row, i, color);
        RestoreDC(dc, -1);
    }
}

void TableView::Paint(HDC dc, const RECT& client) {
    RowList::Paint(dc, client);
    // Last, so that no row can cover it.
    if (GetHeaderHeight()) PaintHeader(dc, client);
}

// ---- The header under the mouse

bool TableView::HandleHeader(UINT message, POINT at) {
    if (message == WM_LBUTTONUP && dragged >= 0) {
        dragged = -1;
        ReleaseCapture();
        // The scroll position stays as it is during the pull and is fitted only now; otherwise a
        // table that shrinks could slide away under the pointer.
        LayOutColumns();
        return true;
    }
    if (message == WM_MOUSEMOVE && dragged >= 0) {
        // The grip keeps the edge where it was under the pointer: an edge at 180 pressed at 183
        // gives 3, and a move to 203 makes a column that starts at 100 just 100 wide.
        columns[static_cast<size_t>(dragged)].width = std::max<int>(at.x - grip - GetLeft(dragged), LeastWidth);
        Repaint();
        return true;
    }
    // While this window holds the mouse for something else, the header doesn't react.
    const bool is_inside = at.y >= 0 && at.y < GetHeaderHeight() && GetCapture() != window;
    // An edge goes before the column it lies in, so a press there pulls and doesn't sort.
    const int edge = is_inside ? FindEdge(at) : -1, over = is_inside && edge < 0 ? FindColumn(at.x) : -1;
    if (over != hot) {
        hot = over;
        Repaint();
    }
    if (!is_inside || (message != WM_LBUTTONDOWN && message != WM_LBUTTONDBLCLK)) return is_inside;
    SetFocus(window);
    if (edge >= 0) {
        dragged = edge;
        grip = at.x - GetLeft(edge + 1);
        SetCapture(window);
    } else if (over >= 0 && columns[static_cast<size_t>(over)].can_sort) {
        Sort(over);
    }
    return true;
}

LRESULT TableView::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // The wheel is left out because its point counts from the screen. Moves are handed to the
    // header too, but go on to the rows in any case.
    if (message >= WM_MOUSEMOVE && message < WM_MOUSEWHEEL && HandleHeader(message, {::GetX(lparam), ::GetY(lparam)}) &&
        message != WM_MOUSEMOVE)
        return 0;
    switch (message) {
        case WM_SIZE:
            LayOutColumns();
            break;
        case WM_MOUSELEAVE:
            hot = -1;
            break;
        // Also comes when another window takes the mouse away, which ends the pull.
        case WM_CAPTURECHANGED:
            dragged = -1;
            break;
        // This message brings no point along, so the pointer is asked. During a pull the cursor
        // stays, even away from the header.
        case WM_SETCURSOR: {
            POINT at{};
            GetCursorPos(&at);
            ScreenToClient(window, &at);
            if (dragged < 0 && FindEdge(at) < 0) break;
            // Any module stands for our own.
            SetCursor(LoadCursorW(OwnPictures, MAKEINTRESOURCEW(SplitterCursor)));
            return true;
        }
        case WM_HSCROLL: {
            const int code = LowWord(wparam), page = GetWidth(GetClient());
            // In the order of the codes for line left, line right, page left and page right, which
            // count from 0.
            const int steps[] = {-LineStep, LineStep, -page, page};
            if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
                ScrollAcross(HighWord(wparam));
            else if (code <= SB_PAGEDOWN)
                ScrollAcross(scrolled + steps[code]);
            return 0;
        }
    }
    return RowList::Handle(message, wparam, lparam);
}
