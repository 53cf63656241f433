/*
 * Shows records as rows that can be marked, sorted, edited in place and dragged to another window.
 * Rows hold only ids, and a record is looked up through find whenever it is needed, as it may be
 * gone by then. Handle passes the mouse to Press, Drag and Release and the keys to HandleKey and
 * HearEditor; these move the current row, open a field with Edit or ask for a value with Pick, and
 * tell the parent by Notify. The parent may destroy the window or change the columns while it is
 * told, so what follows such a call has to check again. SetColumns has to come before Fill.
 */
#include "dialogs/grid.h"

#include "dialogs/dialog.h"
#include "foundation/language.h"
#include "platform/controls/cell_editor.h"

#include <utility>

namespace {

// DragDistance is in pixels: shorter moves of a pressed mouse still count as a click.
constexpr int EditorId = 102, DragDistance = 4;

// The constant exists for its initializer, which registers the window class at program start,
// before a dialog can ask for it by name.
const bool HasGrid = RegisterControl<CKwGrid>(CKwGrid::ClassName);

}  // namespace

// The picture gets a box 20 pixels wide, 4 from the left edge of the cell, whatever the width of
// the column.
void DgDrawSign(const DgCell& cell, int resource) {
    const RECT place{cell.place.left + 4, cell.place.top + 1, cell.place.left + 24, cell.place.bottom - 1};
    Look::DrawBox(cell.dc, place, Look::Field, Look::Field);
    Look::DrawPicture(cell.dc, place, DgGetPicture(resource), true);
}

/* Columns and rows. */

void CKwGrid::SetColumns(std::vector<CKwGridCol> made, int32_t* widths, Find how) {
    cols = std::move(made);
    // Only the pointer is kept and it is written when the window is destroyed, so the array has to
    // live that long and have an entry for each column.
    kept_widths = widths;
    find = std::move(how);
    columns.clear();
    for (size_t i = 0; i < cols.size(); ++i) {
        const std::u16string title = KwTranslate(cols[i].title);
        // A title has to fit with its indent on both sides. A width left by the user wins even
        // when it is smaller.
        const int needed = Look::Measure(title).cx + 2 * Indent + 1;
        const int width = widths && widths[i] > 0 ? widths[i] : std::max(cols[i].width, needed);
        columns.push_back({title, width, cols[i].is_right, cols[i].can_sort});
    }
    // One entry for each column by position; 0 means that no click is remembered.
    remembered.assign(cols.size(), 0);
    LayOutColumns();
}

void CKwGrid::Widen(int column) {
    int longest = 0, others = 0;
    for (int row = 0; row < static_cast<int>(rows.size()); ++row)
        longest = std::max<int>(longest, Look::Measure(GetCol(column).GetText(GetRecord(row))).cx);
    for (const TableColumn& each : columns) others += each.width;
    RECT client{};
    GetClientRect(window, &client);
    int& width = columns[static_cast<size_t>(column)].width;
    // The room is what the other columns leave. With 500 pixels in the window and 320 for the
    // others, a text that needs 200 gets 180. The outer maximum keeps a column from ever shrinking
    // here.
    width = std::max(width, std::min<int>(longest + 2 * Indent + 1, client.right - (others - width)));
    LayOutColumns();
}

int CKwGrid::FindRowOf(uint64_t id) const {
    const auto found = std::find_if(rows.begin(), rows.end(), [=](const Row& row) { return row.id == id; });
    // Id 0 stands for no row, so it gives -1 without regard to what the search found.
    return id && found != rows.end() ? static_cast<int>(found - rows.begin()) : -1;
}

// Takes the text from the sorted column, or from the first one while nothing is sorted. A record
// that is gone gives an empty text.
std::u16string CKwGrid::GetRowText(int row) const {
    const void* const record = GetRecord(row);
    return record ? GetCol(GetTextColumn()).GetText(record) : std::u16string();
}

void CKwGrid::Fill(const std::vector<uint64_t>& ids) {
    EndEdit(false);
    // Marks are carried over by id, as the positions may all change. They are sorted for the
    // binary search below.
    std::vector<uint64_t> marked = GetMarked();
    std::sort(marked.begin(), marked.end());
    rows.clear();
    for (const uint64_t id : ids) rows.push_back({id, std::binary_search(marked.begin(), marked.end(), id)});
    SortAll();
    // The number of rows may have shrunk, so the old scroll position is set again for the new
    // list.
    ScrollTo(top);
    // The current row survives when its id is still listed. Otherwise the remembered clicks go
    // with it, so that the next click counts as a first one.
    if (current && FindRowOf(current) < 0) {
        current = 0;
        remembered.assign(cols.size(), 0);
        Notify(GRN_SELCHANGE);
    }
}

std::vector<uint64_t> CKwGrid::GetMarked() const {
    std::vector<uint64_t> marked;
    for (const Row& row : rows)
        if (row.is_marked) marked.push_back(row.id);
    return marked;
}

// An unknown id changes nothing, not even the marks. The parent is told only when the current row
// really becomes another one.
bool CKwGrid::Select(uint64_t id) {
    const int row = FindRowOf(id);
    if (row < 0) return false;
    for (Row& other : rows) other.is_marked = other.id == id;
    const bool is_new = id != std::exchange(current, id);
    Show(row);
    if (is_new) Notify(GRN_SELCHANGE);
    return true;
}

/* Sorting. */

/// What rows are compared by is asked of each only once.
void CKwGrid::SortAll() {
    // Without a sorted column, or with one that has no key, the rows keep the order they were
    // given in.
    if (sorted < 0 || !GetCol(sorted).key) return;
    keyed.clear();
    key_texts.clear();
    std::vector<uint32_t> order(rows.size());
    for (size_t i = 0; i < rows.size(); ++i) {
        const void* const record = find(rows[i].id);
        // A record that is gone sorts as 0 with an empty text. NaN is made 0 below, because it
        // compares as neither less nor greater than any number and would break the consistent
        // order that the sort requires.
        const DgSortKey key = record ? GetCol(sorted).key(record) : DgSortKey();
        // Rows without a number stand in no order.
        const double number = std::isnan(key.number) ? 0 : key.number;
        keyed.push_back({rows[i], number, key_texts.size(), key.text.size()});
        // All texts stand in one string. It may move while it grows, so the rows note offsets, and
        // the view of it is taken only after the loop.
        key_texts += key.text;
        order[i] = static_cast<uint32_t>(i);
    }
    const std::u16string_view texts = key_texts;
    const auto comes_before = [&](const Keyed& a, const Keyed& b) {
        // Keys made of text all have the number 0, so for them the text decides.
        return a.number != b.number ? a.number < b.number
                                    : texts.substr(a.begin, a.size) < texts.substr(b.begin, b.size);
    };
    // Sorts indices instead of the rows. Descending swaps the arguments rather than reversing the
    // result, so equal rows keep their order in both directions.
    std::stable_sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) {
        return is_ascending ? comes_before(keyed[a], keyed[b]) : comes_before(keyed[b], keyed[a]);
    });
    // The entries hold copies of the rows, so the originals can be overwritten in place.
    for (size_t i = 0; i < rows.size(); ++i) rows[i] = keyed[order[i]].row;
}

void CKwGrid::Sort(int column) {
    EndEdit(false);
    // The column that is sorted already changes direction; any other starts ascending.
    is_ascending = column != sorted || !is_ascending;
    sorted = column;
    SortAll();
    Repaint();
}

// An id that no column has leaves the choice as it was.
void CKwGrid::ChooseColumn(int column) {
    for (size_t i = 0; i < cols.size(); ++i)
        if (cols[i].id == column) current_column = static_cast<int>(i);
}

void CKwGrid::SortRows(int column) {
    for (size_t i = 0; i < cols.size(); ++i) {
        if (cols[i].id != column) continue;
        // Makes Sort see a new column, so the order is ascending even if this one was sorted
        // before.
        sorted = -1;
        current_column = static_cast<int>(i);
        Sort(current_column);
    }
}

/* Marks and the current row. */

void CKwGrid::Move(int row, bool keeps_marks) {
    EndEdit(false);
    // Without a current row a range starts at the first one.
    const int from = std::max(GetCurrentRow(), 0);
    // While a letter is typed, Shift and Ctrl belong to the letter and must not act on the marks.
    const bool shift = !is_typing && GetKeyState(VK_SHIFT) < 0, control = !is_typing && GetKeyState(VK_CONTROL) < 0;
    if (shift) {
        // Shift adds the range to what is marked: from row 2 to row 5 it marks 2, 3, 4 and 5 and
        // leaves the others alone. With Ctrl alone no mark changes and only the current row moves.
        for (int i = std::min(from, row); i <= std::max(from, row); ++i) rows[static_cast<size_t>(i)].is_marked = true;
    } else if (!control) {
        if (!keeps_marks)
            for (Row& other : rows) other.is_marked = false;
        rows[static_cast<size_t>(row)].is_marked = true;
    }
    const uint64_t id = rows[static_cast<size_t>(row)].id;
    const bool is_new = id != std::exchange(current, id);
    Show(row);
    if (is_new) Notify(GRN_SELCHANGE);
}

std::u16string CKwGrid::GetValue() const {
    std::u16string value;
    for (int row = 0; row < GetRowCount(); ++row)
        if (rows[static_cast<size_t>(row)].is_marked) (value += value.empty() ? u"" : u"\t") += GetRowText(row);
    return value;
}

void CKwGrid::ChooseValue(std::u16string_view value) {
    // Tabs on both sides make only whole texts match: in a value of Wall2 and Door, a row named
    // Wall is not found.
    const std::u16string wanted = u'\t' + std::u16string(value) + u'\t';
    uint64_t last = 0;
    for (int row = 0; row < GetRowCount(); ++row) {
        rows[static_cast<size_t>(row)].is_marked = wanted.find(u'\t' + GetRowText(row) + u'\t') != wanted.npos;
        if (rows[static_cast<size_t>(row)].is_marked) last = rows[static_cast<size_t>(row)].id;
    }
    Repaint();
    // The last row that matches becomes the current one. When none does, all marks are gone but
    // the current row stays.
    if (last && last != std::exchange(current, last)) Notify(GRN_SELCHANGE);
}

/* Editing in place. */

bool CKwGrid::IsEditable(int row, int column) const {
    const CKwGridCol& col = GetCol(column);
    // The row may be -1, as when none is current. The column has to exist, since GetCol does not
    // check it.
    const void* const record = 0 <= row && row < GetRowCount() ? GetRecord(row) : nullptr;
    return record && col.put && (!col.is_editable || col.is_editable(record));
}

void CKwGrid::Edit(int column) {
    const int row = GetCurrentRow();
    if (!can_edit || !IsEditable(row, column)) return;
    const void* const record = GetRecord(row);
    EndEdit(false);
    current_column = column;
    // Scrolling comes first, because the place of the cell is taken from where it stands
    // afterwards.
    ShowColumn(column);
    Show(row);
    // The id is kept apart from the current row, so that the text goes to the record the field was
    // opened for.
    edited = current;
    editor = OpenCellEditor(window, GetCellPlace(row, column), EditorId, GetCol(column).GetText(record), longest_text);
}

void CKwGrid::EditCell(int column) {
    for (size_t i = 0; i < cols.size(); ++i)
        if (cols[i].id == column) return Edit(static_cast<int>(i));
}

void CKwGrid::EndEdit(bool accept) {
    if (!editor) return;
    const std::u16string text = GetEditedText(editor);
    // The handle is cleared before the window goes. Losing the focus may make the field report
    // back, and that call must not end the edit a second time.
    DestroyWindow(std::exchange(editor, nullptr));
    void* const record = find(std::exchange(edited, 0));
    // A cell that was only looked at keeps what its text may not show.
    if (accept && record && text != GetCol(current_column).GetText(record)) {
        // Edit opened the field only for a column with put, and current_column still has to be
        // that column.
        GetCol(current_column).put(record, text);
        if (IsWindow(window)) Notify(GRN_EDITED);
    }
    Repaint();
}

void CKwGrid::HearEditor(int code) {
    // The field reports the key that ended it as EN_ENDKEY plus its virtual key code.
    const int key = code - EN_ENDKEY;
    // Who clicks elsewhere has thought better of it.
    if (code == EN_KILLFOCUS || key == VK_ESCAPE) return EndEdit(false);
    if (key != VK_RETURN && key != VK_UP && key != VK_DOWN) return;
    EndEdit(true);
    // Asked only after EndEdit, as the parent may have filled the grid anew. From row 4, Down goes
    // to 5, Up to 3, and Enter stays.
    const int row = GetCurrentRow() + (key == VK_DOWN) - (key == VK_UP);
    if (IsWindow(window) && row >= 0 && row < GetRowCount()) Select(rows[static_cast<size_t>(row)].id);
}

void CKwGrid::Pick(int column) {
    const void* const record = find(clicked.row);
    // The grid can get other columns while it asks.
    const CKwGridCol col = GetCol(column);
    if (!col.ask || !can_edit || !record) return;
    // Kept in a local variable, because clicked may change while the question is open.
    const uint64_t row = clicked.row;
    const CKwGridCol::Change change = col.ask(record, window);
    if (!change) return;
    // The clicked row comes first and is left out below, so it is changed once even when it is
    // marked.
    std::vector<uint64_t> changed = {row};
    if (col.for_all_marked)
        for (const uint64_t id : GetMarked())
            if (id != row) changed.push_back(id);
    // Each record is looked up just before its change, since an earlier change may have deleted it
    // or closed the window.
    for (const uint64_t id : changed)
        if (void* const found = IsWindow(window) ? find(id) : nullptr) change(found);
    if (!IsWindow(window)) return;
    // Sent once for all changed rows together.
    Notify(GRN_EDITED);
    Repaint();
}

/* The mouse. */

void CKwGrid::Press(POINT at, UINT message) {
    SetFocus(window);
    EndEdit(false);
    const int row = FindRow(at.y), column = FindColumn(at.x);
    // Set before Move, whose message may lead the parent to ask where the click was.
    clicked = {row < 0 ? 0 : rows[static_cast<size_t>(row)].id, column < 0 ? -1 : GetCol(column).id};
    if (row < 0) return Show(std::max(GetCurrentRow(), 0));
    if (column >= 0) current_column = column;

    Row& pressed = rows[static_cast<size_t>(row)];
    const bool shift = GetKeyState(VK_SHIFT) < 0, control = GetKeyState(VK_CONTROL) < 0;
    const bool is_menu = message == WM_RBUTTONDOWN, keeps = column >= 0 && GetCol(column).keeps_marks;
    // A plain press on a marked row may be the start of a drag, so the other marks are taken away
    // only on release. Without a drop target this happens at once.
    held = {row, column, at, !shift && !control && !keeps && pressed.is_marked && drop_target};
    if (control && !shift && !keeps) {
        // Ctrl switches only the mark; the current row stays where it was.
        pressed.is_marked = !pressed.is_marked;
        Repaint();
    } else {
        // What is marked can be dragged away together, or have a menu.
        Move(row, pressed.is_marked && (keeps || is_menu || held.marks_later));
    }
    // What a click switches, two quick ones switch back. Elsewhere the second one means something of its own.
    const bool is_double = message == WM_LBUTTONDBLCLK, is_click = !is_double || (column >= 0 && GetCol(column).ask);
    // Only a press that can become a click or a drag is held. In other cases the release finds no
    // row and does nothing.
    if (!is_menu && is_click)
        SetCapture(window);
    else
        held = {};
    if (is_double && IsWindow(window)) Notify(GRN_DBLCLK);
}

void CKwGrid::Release(POINT at) {
    // Taken out first, because giving up the capture sends WM_CAPTURECHANGED, which empties held.
    const auto was = std::exchange(held, {});
    if (GetCapture() == window) ReleaseCapture();
    if (was.is_dragging) {
        ClientToScreen(window, &at);
        SetCursor(LoadCursorW(nullptr, MAKEINTRESOURCEW(IDC_ARROW)));
        // A drag that ends elsewhere is dropped silently. Either way it is no click, so the marks
        // stay.
        if (WindowFromPoint(at) == drop_target) Notify(GRN_DROP);
        return;
    }
    // A button released over another row than it was pressed on is no click.
    if (was.row < 0 || FindRow(at.y) != was.row) return;
    if (was.marks_later) Move(was.row, false);
    Notify(GRN_CLICK);
    // The parent has just been told and may have closed the window or set fewer columns.
    if (!IsWindow(window) || was.column < 0 || was.column >= GetColumnCount()) return;
    // What was clicked before counts until something is clicked that can't be edited.
    uint64_t& last = remembered[static_cast<size_t>(was.column)];
    // Both are read before the entries are overwritten below.
    const bool is_second = last == clicked.row, waits = GetCol(was.column).waits;
    if (!IsEditable(was.row, was.column)) {
        // In a column that waits, the row is noted for all columns: the first click on row 7 only
        // chooses it, and the next one there asks. Otherwise all entries are cleared.
        remembered.assign(cols.size(), waits ? clicked.row : 0);
        if (is_second || !waits) Pick(was.column);
    } else if ((edits_at_once || is_second) && clicked.row == current) {
        // Edit works on the current row, which after a click with Ctrl may be another than the
        // clicked one; hence the test above.
        Edit(was.column);
    } else {
        last = clicked.row;
    }
}

void CKwGrid::Drag(POINT at) {
    if (held.row < 0 || GetCapture() != window || !drop_target) return;
    const int way = std::max(std::abs(at.x - held.at.x), std::abs(at.y - held.at.y));
    // Once begun, a drag goes on even if the mouse returns to where it started.
    held.is_dragging = held.is_dragging || way >= DragDistance;
    if (!held.is_dragging) return;
    ClientToScreen(window, &at);
    // The parent is asked only while the mouse is over the drop target, and its answer chooses the
    // cursor.
    const bool accepted = WindowFromPoint(at) == drop_target && Notify(GRN_DRAG);
    SetCursor(LoadCursorW(nullptr, MAKEINTRESOURCEW(accepted ? IDC_HAND : IDC_NO)));
}

/* Keys. */

bool CKwGrid::HandleKey(WPARAM key) {
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            if (cols.empty()) return true;
            current_column = std::clamp(current_column + (key == VK_LEFT ? -1 : 1), 0, GetColumnCount() - 1);
            ShowColumn(current_column);
            return true;
        case VK_RETURN:
            if (cols.empty() || !current) return true;
            if (IsEditable(GetCurrentRow(), current_column)) return Edit(current_column), true;
            // Enter acts like a click on the current cell, so the parent finds it in GetClicked.
            // It asks at once, even in a column that waits for a second click.
            clicked = {current, GetCol(current_column).id};
            Notify(GRN_CLICK);
            if (IsWindow(window)) Pick(current_column);
            return true;
        case VK_INSERT:
            Notify(GRN_INSERT);
            return true;
        case VK_DELETE:
            Notify(GRN_DELETE);
            return true;
        case 'A':
            // Without Ctrl it is an ordinary letter and left to the base class.
            if (GetKeyState(VK_CONTROL) >= 0) return false;
            for (Row& row : rows) row.is_marked = true;
            Repaint();
            return true;
    }
    return false;
}

/* What it looks like. */

COLORREF CKwGrid::PaintRowBack(HDC dc, const RECT& place, int row) {
    const Row& shown = rows[static_cast<size_t>(row)];
    // A marked row shows its mark instead of its own colour, so its record is not even looked up.
    const void* const record = row_color && !shown.is_marked ? find(shown.id) : nullptr;
    if (record) Look::Fill(dc, place, row_color(record));
    return PaintBack(dc, place, shown.is_marked);
}

void CKwGrid::PaintCell(HDC dc, const RECT& cell, int row, int column, COLORREF color) {
    const Row& shown = rows[static_cast<size_t>(row)];
    if (shown.id == current && column == current_column && IsActive())
        Look::DrawFrame(dc, {cell.left + 1, cell.top + 1, cell.right - 1, cell.bottom - 1},
                        shown.is_marked ? Look::AccentText : Look::Accent);
    const void* const record = find(shown.id);
    // A record that is gone leaves its cells empty until the grid is filled again.
    if (!record) return;
    const CKwGridCol& col = GetCol(column);
    SetTextColor(dc, color);
    if (col.paint) return col.paint(record, {dc, cell, color});
    Look::DrawLine(dc, {cell.left + Indent, cell.top, cell.right - Indent, cell.bottom}, col.GetText(record), color,
                   col.is_right ? DT_RIGHT : DT_LEFT);
}

LRESULT CKwGrid::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT at{::GetX(lparam), ::GetY(lparam)};
    switch (message) {
        case WM_GETDLGCODE: {
            // Enter is claimed from the dialog only when some column can be typed into or asks for
            // a value. Otherwise it still reaches the default button.
            const bool edits =
                can_edit && std::any_of(cols.begin(), cols.end(), [](auto& col) { return col.put || col.ask; });
            return DLGC_WANTARROWS | (wparam == VK_RETURN && edits ? DLGC_WANTALLKEYS : 0);
        }
        case WM_DESTROY:
            // The last moment at which the widths can be handed back to the array given to
            // SetColumns.
            for (size_t i = 0; kept_widths && i < columns.size(); ++i) kept_widths[i] = columns[i].width;
            break;
        case WM_COMMAND:
            if (reinterpret_cast<HWND>(lparam) == editor) HearEditor(HighWord(wparam));
            return 0;
        case WM_SIZE:
        case WM_VSCROLL:
        case WM_HSCROLL:
        case WM_MOUSEWHEEL:
            // The field lies over a cell and would not move along with it, so it is closed and its
            // text dropped.
            EndEdit(false);
            break;
        case WM_KEYDOWN:
            if (HandleKey(wparam)) return 0;
            break;
        case WM_CHAR:
            // A capital letter marks nothing.
            is_typing = true;
            TableView::Handle(message, wparam, lparam);
            is_typing = false;
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
            // Presses on the header are left to the base class.
            if (at.y < GetRowsArea().top) break;
            Press(at, message);
            return 0;
        case WM_LBUTTONUP:
            if (held.row < 0) break;
            Release(at);
            return 0;
        case WM_RBUTTONUP:
            if (at.y >= GetRowsArea().top) Notify(GRN_RCLICK);
            return 0;
        case WM_CAPTURECHANGED:
            // Whoever takes the capture away ends the click or drag that was under way.
            held = {};
            break;
        case WM_MOUSEMOVE:
            Drag(at);
            break;
    }
    return TableView::Handle(message, wparam, lparam);
}
