// list_box.cpp: lists of texts, or of what their parent draws.
#include "platform/controls/list_items.h"
#include "platform/controls/row_list.h"

namespace {

class ListBox : public RowList {
public:
    std::u16string GetValue() const override { return items.GetSelected() ? items.GetSelected()->text : u""; }
    void ChooseValue(std::u16string_view value) override {
        const int item = items.Find(value);
        if (item >= 0) Choose(item);
    }

private:
    ListItems items;
    int row_height = 0;  ///< 0: what the font needs

    int GetRowCount() const override { return items.GetCount(); }
    int GetRowHeight() const override { return row_height ? row_height : RowList::GetRowHeight(); }
    int GetCurrentRow() const override { return items.selected; }
    std::u16string GetRowText(int row) const override { return items.Get(row)->text; }
    void GoTo(int row) override {
        if (row != items.selected) Choose(row);
    }

    void Choose(int item) {
        items.selected = item;
        Show(item);
        if (GetStyle() & LBS_NOTIFY) Notify(LBN_SELCHANGE);
    }

    void PaintRow(HDC dc, const RECT& place, int row) override {
        const bool is_chosen = row == items.selected;
        const COLORREF color = PaintBack(dc, place, is_chosen);
        const ListItem& item = *items.Get(row);
        if (!(GetStyle() & LBS_OWNERDRAWFIXED))
            return Look::DrawLine(dc, {place.left + Indent, place.top, place.right - Indent, place.bottom}, item.text,
                                  color);
        SetTextColor(dc, color);
        const UINT state = (is_chosen ? ODS_SELECTED : 0) | (is_chosen && HasFocus() ? ODS_FOCUS : 0) |
                           (IsEnabled() ? 0 : ODS_DISABLED);
        AskToDraw(ODT_LISTBOX, {0, 0, static_cast<UINT>(row), ODA_DRAWENTIRE, state, nullptr, dc, place,
                                static_cast<uintptr_t>(item.data)});
    }

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        if (const auto answer = items.Handle(message, wparam, lparam)) {
            if (message == LB_SETCURSEL) Show(items.selected);
            if (message == LB_ADDSTRING || message == LB_RESETCONTENT) ScrollTo(top);
            if (message == LB_SETITEMDATA) Repaint();
            return *answer;
        }
        switch (message) {
            case WM_COMMAND:
                // An entry that is edited in place is the parent's business.
                return SendMessageW(GetParent(window), message, wparam, lparam);
            case LB_GETITEMRECT:
                *reinterpret_cast<RECT*>(lparam) = GetRowPlace(static_cast<int>(wparam));
                return items.Get(static_cast<int>(wparam)) ? 0 : LB_ERR;
            case LB_SETITEMHEIGHT:
                row_height = std::max(static_cast<int>(lparam), 0);
                ScrollTo(top);
                return 0;
            case WM_LBUTTONDOWN:
            case WM_LBUTTONDBLCLK: {
                SetFocus(window);
                const int row = FindRow(GetY(lparam));
                if (row < 0) return 0;
                if (message == WM_LBUTTONDOWN)
                    Choose(row);
                else if (GetStyle() & LBS_NOTIFY)
                    Notify(LBN_DBLCLK);
                return 0;
            }
        }
        return RowList::Handle(message, wparam, lparam);
    }
};

const bool HasListBox = RegisterControl<ListBox>(u"LISTBOX");

}  // namespace
