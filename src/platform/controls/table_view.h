// table_view.h: rows with columns below a header, which sorts them and gives each column its width.
#pragma once

#include "platform/controls/row_list.h"

#include <vector>

struct TableColumn {
    std::u16string title;
    int width = 1;
    bool is_right = false;  ///< where its texts stand
    bool can_sort = false;
};

class TableView : public RowList {
protected:
    std::vector<TableColumn> columns;
    int sorted = -1;  ///< the column that rows are sorted by; -1: as they come
    bool is_ascending = true;

    /// Answers the colour of the row's text.
    virtual COLORREF PaintRowBack(HDC dc, const RECT& place, int row) = 0;
    /// The cell is clipped.
    virtual void PaintCell(HDC dc, const RECT& cell, int row, int column, COLORREF color) = 0;
    /// A press on the header of a column that can be sorted.
    virtual void Sort(int column) = 0;

    int GetColumnCount() const { return static_cast<int>(columns.size()); }
    /// -1: behind the last one.
    int FindColumn(int x) const;
    RECT GetCellPlace(int row, int column) const;
    /// Scrolls across as far as it takes to see a column.
    void ShowColumn(int column);
    /// After columns came, went or changed their widths.
    void LayOutColumns();

    RECT GetRowsArea() const override;
    void PaintRow(HDC dc, const RECT& place, int row) override;
    void Paint(HDC dc, const RECT& client) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;

private:
    int scrolled = 0;  ///< pixels across
    int hot = -1;      ///< the header under the pointer
    int dragged = -1;  ///< the column whose edge is held
    int grip = 0;      ///< from that edge to the pointer

    /// Without titles there is none.
    int GetHeaderHeight() const;
    int GetColumnsWidth() const;
    int GetLeft(int column) const;
    /// The column whose right edge is here, if any.
    int FindEdge(POINT at) const;
    void ScrollAcross(int x);
    void PaintHeader(HDC dc, const RECT& client) const;
    bool HandleHeader(UINT message, POINT at);
};
