// row_list.h: what lists, trees and grids share: rows below each other that scroll, and how keys and letters lead from one
// to another.
#pragma once

#include "platform/controls/control.h"

/// Rows that a person goes through by keys and letters.
class Rows {
protected:
    virtual ~Rows() = default;
    virtual int GetRowCount() const = 0;
    /// Where keys start from; -1: no row.
    virtual int GetCurrentRow() const = 0;
    /// A person goes to a row: it is chosen, and whoever cares is told.
    virtual void GoTo(int row) = 0;
    /// What typed letters are compared with.
    virtual std::u16string GetRowText(int row) const = 0;

    /// Up, Down, Home, End and the pages; of how many rows, the caller says. False for other keys.
    bool GoByKey(WPARAM key, int page);
    /// To the next row that begins with the letters that came quickly one after the other.
    void GoByLetter(char16_t letter);

private:
    std::u16string typed;
    uint64_t typed_at = 0;
};

class RowList : public Control, protected Rows {
public:
    /// From the border to the text of a row.
    static constexpr int Indent = 5;

protected:
    int top = 0;  ///< the first row to be seen

    virtual int GetRowHeight() const { return Look::GetLineHeight() + 6; }
    virtual void PaintRow(HDC dc, const RECT& place, int row) = 0;
    /// Whether what is chosen has the colour of the focus; not while a part of it is edited.
    virtual bool IsActive() const { return HasFocus(); }
    /// Without what stands above the rows.
    virtual RECT GetRowsArea() const { return GetClient(); }

    /// How many rows there is room for.
    int GetVisibleRows() const { return std::max(GetHeight(GetRowsArea()) / GetRowHeight(), 1); }
    RECT GetRowPlace(int row) const;
    /// -1: below the last one, or above all.
    int FindRow(int y) const;
    void ScrollTo(int first);
    /// Scrolls just as far as it takes to see a row.
    void Show(int row);
    /// Behind a row that is chosen. Its text stands out from it in the colour of the answer.
    COLORREF PaintBack(HDC dc, const RECT& place, bool is_chosen) const;

    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};
