// combo_box.cpp: fields that drop a list down, to choose from or also to type into.
#include "platform/controls/list_items.h"
#include "platform/controls/row_list.h"
#include "platform/screen/presenter.h"
#include "platform/windows/window_frame.h"

#include <utility>

namespace {

// A list may grow to MostRows rows even if the window's own height leaves less for it. Edges is
// what a window's height has beyond its rows or its field.
constexpr int ArrowRoom = 18, EditId = 1001, MostRows = 12, Edges = 4;

/// The list tells its field which row was chosen, -1 for none.
enum { WM_LISTDONE = WM_USER + 1 };

class DropList;

// The field owns the entries and takes the keys. Open makes a DropList, which takes the pointer
// and reports a row by WM_LISTDONE; Close destroys it and then tells the parent. GetCurrentRow and
// GoTo serve both states: they work on the lit row while the list is open, and on the chosen entry
// while it is closed.
class ComboBox : public Control, Rows {
public:
    std::u16string GetValue() const override { return GetText(); }
    // An entry is chosen as if by hand, with notice to the parent. Other text goes to the edit
    // field, and without one it is ignored.
    void ChooseValue(std::u16string_view value) override {
        const int item = items.Find(value);
        if (item >= 0)
            Choose(item);
        else if (Control* const typed = Control::Find(edit))
            typed->ChooseValue(value);
    }

    const ListItems& GetItems() const { return items; }
    void PaintItem(HDC dc, const RECT& place, int item, COLORREF color, bool is_lit) const;

private:
    ListItems items;
    HWND edit = nullptr;                                    ///< where it can be typed into
    HWND list = nullptr;                                    ///< while it is open
    int most_height = 0, field_height = 0, row_height = 0;  ///< 0: what is usual
    // `is_filling` marks text that the field sets itself and that must not count as typed.
    // `is_opening` keeps WM_SETFOCUS from handing the focus on to the edit field.
    bool is_filling = false, is_opening = false;

    int GetRowCount() const override { return items.GetCount(); }
    int GetCurrentRow() const override;
    std::u16string GetRowText(int row) const override { return items.Get(row)->text; }
    void GoTo(int row) override;

    DropList* GetList() const;
    bool IsInPlace() const { return GetStyle() & CBS_INPLACE; }
    void Choose(int item);
    void ShowSelected();
    void Settle();
    void Open();
    void Close(int chosen);
    bool HandleKey(WPARAM key);
    void FollowEdit();
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

/// The list while it is open. It holds the pointer; the keys stay with the field.
class DropList : public RowList {
public:
    HWND field = nullptr;
    int lit = -1, row_height = 0;

    using RowList::GetVisibleRows;

    void GoTo(int row) override {
        lit = row;
        Show(row);
    }
    /// As high as its rows, below the field or above it, and wide enough for them.
    void Place(int most_height);

private:
    const ComboBox& GetField() const { return *static_cast<const ComboBox*>(Control::Find(field)); }
    // Open sets `field` only after the window is made. Until then there are no rows, so that
    // nothing asks GetField for them.
    int GetRowCount() const override { return field ? GetField().GetItems().GetCount() : 0; }
    int GetRowHeight() const override { return row_height ? row_height : RowList::GetRowHeight(); }
    int GetCurrentRow() const override { return lit; }
    std::u16string GetRowText(int row) const override { return GetField().GetItems().Get(row)->text; }
    bool IsActive() const override { return true; }
    // The field paints the rows of the list too, so owner-drawn entries take the same way in both
    // places.
    void PaintRow(HDC dc, const RECT& place, int row) override {
        GetField().PaintItem(dc, place, row, PaintBack(dc, place, row == lit), row == lit);
    }
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

const bool HasComboBox = RegisterControl<ComboBox>(u"COMBOBOX") && RegisterControl<DropList>(u"ComboLBox", 0);

// ---- The list

void DropList::Place(int most_height) {
    RECT place{};
    GetWindowRect(field, &place);
    const SIZE screen = GetPresenter().GetScreenSize();
    int text = 0;
    for (const ListItem& item : GetField().GetItems().all)
        text = std::max<int>(text, Look::Measure(item.text, -1, GetFont()).cx);
    // At least one row, so that an empty list has a height too. With rows of 20, a `most_height`
    // of 100 allows only 5, so MostRows counts; 400 allows 20.
    const int rows = std::clamp(GetRowCount(), 1, std::max(most_height / GetRowHeight(), MostRows));
    const int below = screen.cy - place.bottom, above = place.top;
    // Below is taken when the rows fit there or when there is no more room above. A list of 244
    // with 100 below and 476 above goes above.
    const int room = rows * GetRowHeight() + Edges <= below || below >= above ? below : above;
    // Only whole rows are shown: a room of 100 takes (100 - 4) / 20 = 4 rows of 20.
    const int height = std::min(rows, std::max((room - Edges) / GetRowHeight(), 1)) * GetRowHeight() + Edges;
    const int needed = text + 2 * Indent + Edges + (rows < GetRowCount() ? GetSystemMetrics(SM_CXVSCROLL) : 0);
    // The upper limit is raised to the width of the field where the screen is narrower, because
    // std::clamp needs limits in order.
    const int width = std::clamp<int>(needed, GetWidth(place), std::max<int>(screen.cx, GetWidth(place)));
    SetWindowPos(window, nullptr, std::clamp<int>(place.left, 0, std::max<int>(screen.cx - width, 0)),
                 room == below ? place.bottom : place.top - height, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}

LRESULT DropList::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT at{GetX(lparam), GetY(lparam)};
    const int row = IsInside(GetClient(), at) ? FindRow(at.y) : -1;
    switch (message) {
        case WM_MOUSEMOVE:
            if (row >= 0 && row != lit) {
                lit = row;
                Repaint();
            }
            return 0;
        case WM_LBUTTONDOWN: {
            // A press on an entry does nothing yet; the release chooses it.
            if (IsInside(GetClient(), at)) return 0;
            // It holds the pointer, also over its own scroll bar.
            POINT corner{};
            ClientToScreen(window, &corner);
            RECT place{};
            GetWindowRect(window, &place);
            const POINT screen{corner.x + at.x, corner.y + at.y};
            if (IsInside(place, screen))
                PressFrame(window, {screen.x - place.left, screen.y - place.top});
            else
                SendMessageW(field, WM_LISTDONE, static_cast<WPARAM>(-1), 0);
            return 0;
        }
        case WM_LBUTTONUP:
            // A press on the field opens the list, which then also gets the release. Over the
            // field that finds no row and the list stays open; dragged onto an entry, the same
            // press chooses it.
            if (row >= 0) SendMessageW(field, WM_LISTDONE, static_cast<WPARAM>(row), 0);
            return 0;
        case WM_CAPTURECHANGED:
            // Whoever takes the pointer away closes the list without a choice. If this comes while
            // Close destroys the list, the field no longer knows a list and does nothing.
            SendMessageW(field, WM_LISTDONE, static_cast<WPARAM>(-1), 0);
            return 0;
        case WM_VSCROLL:
            RowList::Handle(message, wparam, lparam);
            // The scroll bar has let go of the pointer.
            if (LowWord(wparam) == SB_ENDSCROLL) SetCapture(window);
            return 0;
    }
    return RowList::Handle(message, wparam, lparam);
}

// ---- The field

DropList* ComboBox::GetList() const { return static_cast<DropList*>(Control::Find(list)); }

int ComboBox::GetCurrentRow() const { return list ? GetList()->lit : items.selected; }

/// While the list is open, keys only look for an entry.
void ComboBox::GoTo(int row) {
    // A closed field chooses at once, but not the same row again, or the parent would hear of a
    // change that is none.
    if (list)
        GetList()->GoTo(row);
    else if (row != items.selected)
        Choose(row);
}

void ComboBox::Choose(int item) {
    items.selected = item;
    // What was typed before is still there when the parent is told.
    if (!edit) ShowSelected();
    Notify(CBN_SELCHANGE);
    if (!edit) return;
    ShowSelected();
    SendMessageW(edit, EM_SETSEL, 0, -1);
}

/// As the text of the window.
void ComboBox::ShowSelected() {
    const ListItem* const item = items.GetSelected();
    // Without the flag, FollowEdit would take the new text for typing and send CBN_EDITCHANGE. A
    // field without an edit field sets its text through DefWindowProcW, because its own WM_SETTEXT
    // refuses. With nothing selected, typed text stays.
    is_filling = true;
    if (!edit)
        DefWindowProcW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(item ? item->text.c_str() : u""));
    else if (item)
        SetWindowTextW(edit, item->text.c_str());
    is_filling = false;
    Repaint();
}

/// The window is as high as its field. What it was given beyond that is for the list.
void ComboBox::Settle() {
    RECT place{};
    GetWindowRect(window, &place);
    const int wanted = field_height ? field_height + Edges : Look::GetControlHeight(), width = GetWidth(place);
    // SetWindowPos brings WM_SIZE and with it this method again; by then the height is as wanted,
    // and `most_height` is kept. A window made 200 high with 24 wanted leaves 176 to the list.
    if (GetHeight(place) != wanted) {
        most_height = GetHeight(place) - wanted;
        SetWindowPos(window, nullptr, 0, 0, width, wanted, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    const RECT client = GetClient();
    MoveWindow(edit, 0, 0, client.right - ArrowRoom, client.bottom, true);
}

void ComboBox::Open() {
    if (list || !IsEnabled()) return;
    // The parent can still fill in entries here, before the list is measured. It can also destroy
    // the field, hence the check that follows.
    Notify(CBN_DROPDOWN);
    if (!IsWindow(window)) return;
    is_opening = true;
    SetFocus(window);
    is_opening = false;
    list = CreateWindowExW(WS_EX_TOPMOST | WS_EX_NOACTIVATE, u"ComboLBox", u"", WS_POPUP | WS_BORDER, 0, 0, 0, 0,
                           window, nullptr, nullptr, nullptr);
    if (!list) return;
    // Font, field and row height have to be set before Place, which measures the entries with
    // them.
    SendMessageW(list, WM_SETFONT, reinterpret_cast<WPARAM>(font), false);
    DropList& made = *GetList();
    made.field = window;
    made.row_height = row_height;
    made.Place(most_height);
    // In a cell, Enter alone must not choose what nobody has pointed at.
    made.GoTo(IsInPlace() ? items.selected : std::max(items.selected, 0));
    ShowWindow(list, SW_SHOWNA);
    SetCapture(list);
    Repaint();
}

void ComboBox::Close(int chosen) {
    if (!list) return;
    // `list` is cleared before its window goes, so that messages sent meanwhile find no open list.
    // SetFocus below brings WM_KILLFOCUS, which calls Close again, and that call returns at once.
    DestroyWindow(std::exchange(list, nullptr));
    if (edit && HasFocus()) SetFocus(edit);
    Repaint();
    // The parent hears CBN_SELENDOK, then CBN_CLOSEUP, then CBN_SELCHANGE from Choose. It may
    // destroy the field at either of the first two, so the window is checked before going on.
    if (chosen >= 0) {
        items.selected = chosen;
        Notify(CBN_SELENDOK);
    }
    if (IsWindow(window)) Notify(CBN_CLOSEUP);
    if (IsWindow(window) && chosen >= 0) Choose(chosen);
}

bool ComboBox::HandleKey(WPARAM key) {
    switch (key) {
        case VK_F4:
            list ? Close(-1) : Open();
            return true;
        case VK_SPACE:
            if (!list) Open();
            return true;
        case VK_RETURN:
            // In a cell there may be no lit row; then -1 closes the list without a choice. If the
            // list is closed already, the parent gets the key as CBN_ENDKEY plus its code.
            if (list)
                Close(GetList()->lit);
            else if (IsInPlace())
                Notify(CBN_ENDKEY + int{VK_RETURN});
            return true;
        case VK_TAB:
        case VK_ESCAPE:
            if (IsInPlace() && list && key == VK_TAB) {
                // What is lit is taken on the way to the next cell: the parent hears of it while the list is still open.
                items.selected = GetList()->lit;
                Notify(CBN_ENDKEY + int{VK_TAB});
                // The entry is taken already, so -1 closes the list without choosing a second
                // time.
                if (IsWindow(window)) Close(-1);
                return true;
            }
            Close(-1);
            if (IsInPlace() && IsWindow(window)) Notify(CBN_ENDKEY + static_cast<int>(key));
            return true;
    }
    return GoByKey(key, list ? GetList()->GetVisibleRows() : MostRows);
}

void ComboBox::FollowEdit() {
    const Control* const typed = Control::Find(edit);
    if (!typed) return;
    const std::u16string text = typed->GetValue();
    // The window keeps a copy of what is typed, since GetValue answers the field's own text. It is
    // renewed even while the field fills itself.
    DefWindowProcW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
    if (is_filling) return;
    items.selected = items.Find(text);
    Notify(CBN_EDITCHANGE);
}

void ComboBox::PaintItem(HDC dc, const RECT& place, int item, COLORREF color, bool is_lit) const {
    const ListItem* const shown = items.Get(item);
    if (!shown) return;
    const RECT inside{place.left + RowList::Indent - 2, place.top, place.right, place.bottom};
    if (!(GetStyle() & CBS_OWNERDRAWFIXED)) return Look::DrawLine(dc, inside, shown->text, color);
    SetTextColor(dc, color);
    const UINT state = (is_lit ? ODS_SELECTED : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
    AskToDraw(ODT_COMBOBOX, {0, 0, static_cast<UINT>(item), ODA_DRAWENTIRE, state, nullptr, dc, place,
                             static_cast<uintptr_t>(shown->data)});
}

void ComboBox::Paint(HDC dc, const RECT& client) {
    const bool is_enabled = IsEnabled();
    Look::Fill(dc, client,
               !is_enabled       ? Look::Face
               : list            ? Look::Pressed
               : is_hot && !edit ? Look::Hover
                                 : Look::Field);
    const COLORREF color = is_enabled ? Look::Text : Look::DimText;
    const RECT arrow{client.right - ArrowRoom, client.top, client.right, client.bottom};
    Look::DrawArrow(dc, arrow, Look::Arrow::Down, color);
    if (edit) return;
    const RECT field{client.left, client.top, arrow.left, client.bottom};
    // Keeps long texts and owner drawing out of the arrow's room.
    SaveDC(dc);
    IntersectClipRect(dc, field.left, field.top, field.right, field.bottom);
    PaintItem(dc, field, items.selected, color, false);
    RestoreDC(dc, -1);
}

/// What lists are asked, as fields are.
constexpr struct {
    // `asked` is the message that the field gets, `known` the one for list boxes that ListItems
    // answers in its place. Handle counts on that answer, so a pair added here needs a `known`
    // that ListItems handles.
    UINT asked, known;
} ListMessages[] = {{CB_ADDSTRING, LB_ADDSTRING}, {CB_RESETCONTENT, LB_RESETCONTENT}, {CB_SETCURSEL, LB_SETCURSEL},
                    {CB_GETCURSEL, LB_GETCURSEL}, {CB_GETLBTEXT, LB_GETTEXT},         {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
                    {CB_GETCOUNT, LB_GETCOUNT},   {CB_GETITEMDATA, LB_GETITEMDATA},   {CB_SETITEMDATA, LB_SETITEMDATA}};

LRESULT ComboBox::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    for (const auto& [asked, known] : ListMessages)
        if (message == asked) {
            const LRESULT answer = *items.Handle(known, wparam, lparam);
            if (message == CB_RESETCONTENT || message == CB_SETCURSEL) ShowSelected();
            return answer;
        }
    switch (message) {
        case WM_NCCREATE:
            // A scroll bar that was asked for is meant for the list; the field itself must not
            // show one.
            SetWindowLongPtrW(window, GWL_STYLE, (GetStyle() | WS_BORDER) & ~WS_VSCROLL);
            break;
        case WM_CREATE:
            // CBS_DROPDOWNLIST is 3 and contains the bit of CBS_DROPDOWN, 2. Testing that bit
            // alone would give an edit field to those that only choose.
            if ((GetStyle() & CBS_DROPDOWNLIST) == CBS_DROPDOWN)
                edit = CreateWindowExW(0, u"EDIT", reinterpret_cast<const CREATESTRUCTW*>(lparam)->lpszName,
                                       WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 0, 0, 0, 0, window,
                                       reinterpret_cast<HMENU>(EditId), nullptr, nullptr);
            break;
        case WM_DESTROY:
            DestroyWindow(std::exchange(list, nullptr));
            break;
        case WM_SIZE:
            Settle();
            return 0;
        case WM_SETFONT:
            Control::Handle(message, wparam, lparam);
            SendMessageW(edit, message, wparam, lparam);
            return 0;
        case WM_SETTEXT:
            if (edit) return SetWindowTextW(edit, reinterpret_cast<const char16_t*>(lparam));
            return false;
        case WM_ENABLE:
            EnableWindow(edit, wparam != 0);
            break;
        // An index of -1 sets the height of the field, others that of the rows. A height of 0 goes
        // back to what is usual.
        case CB_SETITEMHEIGHT:
            (static_cast<int32_t>(wparam) < 0 ? field_height : row_height) = std::max(static_cast<int>(lparam), 0);
            Settle();
            return 0;
        case CB_SHOWDROPDOWN:
            wparam ? Open() : Close(-1);
            return true;
        case CB_GETDROPPEDSTATE:
            return list != nullptr;
        case WM_LISTDONE:
            Close(static_cast<int32_t>(wparam));
            return 0;
        case WM_GETDLGCODE:
            // While the list is open, Enter, Esc and Tab have to come here and not to the dialog.
            return DLGC_WANTARROWS | (list || IsInPlace() ? DLGC_WANTALLKEYS : 0);
        case WM_SETFOCUS:
            Control::Handle(message, wparam, lparam);
            // Only for an open list the field takes the keys itself.
            if (edit && !list && !is_opening) {
                SetFocus(edit);
                SendMessageW(edit, EM_SETSEL, 0, -1);
            }
            Notify(CBN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            Control::Handle(message, wparam, lparam);
            Close(-1);
            return 0;
        case WM_COMMAND:
            // `edit` is still null while the edit field is being created, so notices from that
            // time are passed over.
            if (HighWord(wparam) == EN_CHANGE && edit) FollowEdit();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            SetFocus(window);
            Open();
            return 0;
        case WM_MOUSEWHEEL:
            // Nobody wants to change a field in passing.
            return SendMessageW(list, message, wparam, lparam);
        case WM_SYSKEYDOWN:
            if (wparam == VK_DOWN || wparam == VK_UP) HandleKey(VK_F4);
            return 0;
        case WM_KEYDOWN:
            HandleKey(wparam);
            return 0;
        case WM_CHAR:
            // The space bar has done its work in WM_KEYDOWN, and control characters begin no
            // entry.
            if (wparam > u' ') GoByLetter(static_cast<char16_t>(wparam));
            return 0;
    }
    return Control::Handle(message, wparam, lparam);
}

}  // namespace
