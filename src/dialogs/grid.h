// grid.h: records below each other, with a column for each thing that there is to say of them.
//
//     using L = QmDbLinetype;
//     const DgColumns<L> columns = {
//         {0, u"DG_LT_H_STATUS", 50, PaintStatus, SortBy(&L::use_count)},
//         {1, u"DG_LT_H_NAME", 150, &L::GetDisplayName, &Rename},
//         {4, u"DG_LT_H_REFS", 50, &L::use_count, ToRight},
//     };
//
// Behind id, key of the title and width stand, in any order: what answers the text or the number that the cell shows, what
// takes a text that was typed into it, what paints it instead, and what rows are sorted by if not by that.
//
// Where there is nothing to type, a click can switch a value or ask for another one, and so can Enter. Either changes the
// row that was clicked, or all that are marked:
//
//     {2, u"DG_LAY_H_ON", 50, PaintOn, SortBy(&L::IsOn), DgSwitch(&L::IsOn, &L::SetVisible), ForAllMarked},
//     {5, u"DG_LAY_H_LTYPE", 100, GetLinetypeName, DgPick{AskLinetype, &L::SetLinetype}, KeepsMarks},
#pragma once

#include "database/property.h"
#include "foundation/text.h"
#include "platform/controls/table_view.h"

#include <functional>
#include <optional>

/// A cell that is painted by a function of its own.
struct DgCell {
    HDC dc;
    RECT place;
    COLORREF color;  ///< of the text
};

/// A small built-in picture, on a light ground also where the row is chosen.
void DgDrawSign(const DgCell& cell, int resource);

/// By the number, and where that is the same by the text.
struct DgSortKey {
    double number = 0;
    std::u16string text;
};

enum DgColumnRule {
    ToRight,
    KeepsMarks,     ///< a click on a marked row leaves the others marked
    ForAllMarked,   ///< so it does, and what it changes, it changes for all of them
    AtSecondClick,  ///< the first one only chooses the row
    Unsorted
};
template <class Key>
struct SortBy {
    Key key;
    explicit SortBy(Key key) : key(key) {}
};
/// Only the cells of some rows can be typed into.
template <class Test>
struct EditableIf {
    Test test;
    explicit EditableIf(Test test) : test(test) {}
};

/// What a click does. `ask` takes the record and the window of the grid and answers the new value, unless the user
/// thought better of it; `put` gives it to a record. Behind `ask`, the host may have changed or deleted anything.
template <class Ask, class Put>
struct DgPick {
    Ask ask;
    Put put;
};
template <class Ask, class Put>
DgPick(Ask, Put) -> DgPick<Ask, Put>;
template <class Get, class Put>
auto DgSwitch(Get is_on, Put put) {
    return DgPick{[=](const auto& record, HWND) { return std::optional(!std::invoke(is_on, record)); }, put};
}

struct CKwGridCol {
    int id;
    const char16_t* title;  ///< a key; when no column has one, there is no header
    int width;
    bool is_right = false, keeps_marks = false, for_all_marked = false, waits = false, can_sort = true;
    std::function<std::u16string(const void* record)> text;
    std::function<void(void* record, std::u16string_view text)> put;
    std::function<void(const void* record, const DgCell& cell)> paint;
    std::function<DgSortKey(const void* record)> key;
    std::function<bool(const void* record)> is_editable;
    /// See `DgPick`.
    using Change = std::function<void(void* record)>;
    std::function<Change(const void* record, HWND grid)> ask;

    std::u16string GetText(const void* record) const { return text ? text(record) : std::u16string(); }
};

template <class Record>
struct DgColumn : CKwGridCol {
    template <class... Rules>
    DgColumn(int id, const char16_t* title, int width, const Rules&... rules) : CKwGridCol{id, title, width} {
        (Add(rules), ...);
    }

private:
    /// Records of tables come as what all of them are.
    using Root = QmPropRoot<Record>;
    static const Record& See(const void* record) {
        return static_cast<const Record&>(*static_cast<const Root*>(record));
    }
    static Record& Get(void* record) { return static_cast<Record&>(*static_cast<Root*>(record)); }

    template <class Get>
    static DgSortKey MakeKey(const Get& get, const void* record) {
        using Key = std::remove_cvref_t<std::invoke_result_t<const Get&, const Record&>>;
        if constexpr (std::is_same_v<Key, DgSortKey>)
            return std::invoke(get, See(record));
        else if constexpr (std::is_arithmetic_v<Key>)
            return {static_cast<double>(std::invoke(get, See(record))), {}};
        else
            return {0, std::u16string(std::invoke(get, See(record)))};
    }

    void Add(DgColumnRule rule) {
        is_right |= rule == ToRight;
        keeps_marks |= rule == KeepsMarks || rule == ForAllMarked;
        for_all_marked |= rule == ForAllMarked;
        waits |= rule == AtSecondClick;
        can_sort &= rule != Unsorted;
    }
    template <class Key>
    void Add(const SortBy<Key>& by) {
        key = [get = by.key](const void* record) { return MakeKey(get, record); };
    }
    template <class Test>
    void Add(const EditableIf<Test>& when) {
        is_editable = [test = when.test](const void* record) { return std::invoke(test, See(record)); };
    }
    template <class Ask, class Put>
    void Add(const DgPick<Ask, Put>& pick) {
        ask = [pick](const void* record, HWND grid) -> Change {
            const auto value = std::invoke(pick.ask, See(record), grid);
            if (!value) return nullptr;
            return [put = pick.put, value = *value](void* changed) { std::invoke(put, Get(changed), value); };
        };
    }
    template <class What>
    void Add(const What& what) {
        if constexpr (std::is_invocable_v<const What&, Record&, std::u16string_view>) {
            put = [what](void* record, std::u16string_view text) { std::invoke(what, Get(record), text); };
        } else if constexpr (std::is_invocable_v<const What&, const Record&, const DgCell&>) {
            paint = [what](const void* record, const DgCell& cell) { std::invoke(what, See(record), cell); };
        } else {
            text = [what](const void* record) -> std::u16string {
                if constexpr (std::is_arithmetic_v<std::remove_cvref_t<std::invoke_result_t<What, const Record&>>>)
                    return FormatText(u"%d", std::invoke(what, See(record)));
                else
                    return std::u16string(std::invoke(what, See(record)));
            };
            if (!key) Add(SortBy(what));
        }
    }
};
template <class Record>
using DgColumns = std::vector<DgColumn<Record>>;

/// What a grid tells its parent by WM_COMMAND. `GetClicked` answers where.
enum {
    GRN_SELCHANGE = 1,  ///< another row is the current one
    GRN_DBLCLK = 2,
    GRN_CLICK = 3,  ///< also Enter on a cell that can't be edited
    GRN_RCLICK = 4,
    GRN_EDITED = 5,  ///< something has got a new value
    GRN_DRAG = 6,    ///< the marked rows are dragged over the drop target: 1 when they may be dropped here
    GRN_DROP = 7,
    GRN_INSERT = 8,  ///< the keys
    GRN_DELETE = 9
};

class CKwGrid : public TableView {
public:
    static constexpr char16_t ClassName[] = u"KwGridWnd";
    /// Records are known by their ids, as the host may delete them at any time. Null: this one is gone.
    using Find = std::function<void*(uint64_t id)>;
    struct Clicked {
        uint64_t row;  ///< 0: below the last one
        int column;    ///< its id; -1: behind the last one
    };

    bool can_edit = true;
    bool edits_at_once = false;  ///< else a second click on the same cell does
    HWND drop_target = nullptr;
    size_t longest_text = 2047;  ///< that can be typed
    int row_height = 18;         ///< at least
    /// Under rows that are not marked; null: white.
    std::function<COLORREF(const void* record)> row_color;

    /// The widths are those that the user left, 0: as the column says. They are kept there, too, when the grid goes.
    void SetColumns(std::vector<CKwGridCol> made, int32_t* widths, Find find);
    /// The column is given by its id.
    void SortRows(int column);
    /// Where keys edit, at first.
    void ChooseColumn(int column);
    void Fill(const std::vector<uint64_t>& ids);
    /// Makes a column as wide as its longest text, as far as there is room beside the others.
    void Widen(int column);
    /// Makes a row the current and only marked one. False when there is none with this id.
    bool Select(uint64_t id);
    int GetCount() const { return static_cast<int>(rows.size()); }
    /// Opens the field over a cell of the current row. The column is given by its id.
    void EditCell(int column);
    uint64_t GetCurrent() const { return current; }  ///< 0: none
    std::vector<uint64_t> GetMarked() const;
    Clicked GetClicked() const { return clicked; }
    void Focus() const { SetFocus(window); }

    std::u16string GetValue() const override;
    /// The row whose text in the sorted column this is; several are parted by tabs.
    void ChooseValue(std::u16string_view value) override;

private:
    struct Row {
        uint64_t id = 0;
        bool is_marked = false;
    };
    /// A row and what it is compared by; its text stands among those of all rows. Their memory stays for the next time.
    struct Keyed {
        Row row;
        double number;
        size_t begin, size;
    };
    std::vector<Keyed> keyed;
    std::u16string key_texts;

    std::vector<CKwGridCol> cols;
    int32_t* kept_widths = nullptr;
    Find find;
    std::vector<Row> rows;
    uint64_t current = 0;
    int current_column = 0;
    std::vector<uint64_t> remembered;  ///< of each column the row that was clicked last: the next click edits
    Clicked clicked{0, -1};
    struct {
        int row = -1, column = -1;
        POINT at{};
        bool marks_later = false, is_dragging = false;
    } held;
    HWND editor = nullptr;
    uint64_t edited = 0;
    bool is_typing = false;

    const CKwGridCol& GetCol(int column) const { return cols[static_cast<size_t>(column)]; }
    bool IsEditable(int row, int column) const;
    void* GetRecord(int row) const { return find(rows[static_cast<size_t>(row)].id); }
    int GetTextColumn() const { return sorted < 0 ? 0 : sorted; }
    int FindRowOf(uint64_t id) const;
    void SortAll();
    void Move(int row, bool keeps_marks);
    /// Opens a field over a cell of the current row.
    void Edit(int column);
    void EndEdit(bool accept);
    void HearEditor(int code);
    /// Lets a cell of the row that was clicked ask for its new value.
    void Pick(int column);
    void Press(POINT at, UINT message);
    void Release(POINT at);
    void Drag(POINT at);
    bool HandleKey(WPARAM key);

    int GetRowCount() const override { return static_cast<int>(rows.size()); }
    int GetRowHeight() const override { return std::max(row_height, Look::GetLineHeight() + 4); }
    int GetCurrentRow() const override { return FindRowOf(current); }
    std::u16string GetRowText(int row) const override;
    void GoTo(int row) override { Move(row, false); }
    void Sort(int column) override;
    COLORREF PaintRowBack(HDC dc, const RECT& place, int row) override;
    void PaintCell(HDC dc, const RECT& cell, int row, int column, COLORREF color) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};
