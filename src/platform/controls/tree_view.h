// tree_view.h: rows that open and close what lies below them.
#pragma once

#include "platform/controls/row_list.h"

#include <vector>

/// What a tree tells its parent by WM_NOTIFY.
struct NMTREEVIEW {
    NMHDR hdr;
    int item;
    const char16_t* text;  ///< TVN_ENDLABELEDIT: null when the name stays as it was
    WPARAM key;            ///< TVN_KEYDOWN
};
enum {
    TVN_SELCHANGED = -451,      ///< also when code chooses
    TVN_KEYDOWN = -412,         ///< of the function keys
    TVN_BEGINLABELEDIT = -459,  ///< 1 refuses
    TVN_ENDLABELEDIT = -460     ///< 1 gives the item the new name
};
enum { TVS_EDITLABELS = 8 };  ///< a second press on an item edits its name

class TreeView : public RowList {
public:
    static constexpr char16_t ClassName[] = u"SysTreeView32";

    std::vector<HGDIOBJ> pictures;  ///< belong to the caller

    /// Below the last item that is less deep; those that nothing lies above have the depth 0. Answers its number.
    int Add(std::u16string_view text, int depth, int picture, intptr_t data);
    void Clear();
    intptr_t GetData(int item) const { return items[static_cast<size_t>(item)].data; }
    int GetSelected() const { return selected; }  ///< -1: none
    /// Opens all above it.
    void Select(int item);
    void Expand(int item, bool open);
    void EditLabel(int item);
    /// -1: none.
    int FindItem(POINT client) const;
    /// The one that something is about to be dropped on; -1: none.
    void ShowTarget(int item);

    std::u16string GetValue() const override;
    void ChooseValue(std::u16string_view value) override;

private:
    struct Item {
        std::u16string text;
        int depth, picture;
        intptr_t data;
        bool is_open = false;
    };
    std::vector<Item> items;
    std::vector<int> shown;  ///< the item of each row
    int selected = -1, target = -1, edited = -1;
    HWND editor = nullptr;

    const Item& Get(int item) const { return items[static_cast<size_t>(item)]; }
    bool HasInner(int item) const;
    int FindAbove(int item) const;
    int FindRowOf(int item) const;
    RECT GetLabelPlace(int row) const;
    void LayOut();
    LRESULT Tell(int code, int item, const char16_t* text = nullptr, WPARAM key = 0) const;
    void EndEdit(bool accept);
    bool HandleKey(WPARAM key);
    void Press(POINT at);

    int GetRowCount() const override { return static_cast<int>(shown.size()); }
    int GetCurrentRow() const override { return FindRowOf(selected); }
    std::u16string GetRowText(int row) const override { return Get(shown[static_cast<size_t>(row)]).text; }
    void GoTo(int row) override { Select(shown[static_cast<size_t>(row)]); }
    void PaintRow(HDC dc, const RECT& place, int row) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};
