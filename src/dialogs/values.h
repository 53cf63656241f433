// values.h: named values below each other, each changed in its place, as the dialogs of options and of a drawing show
// them.
#pragma once

#include "dialogs/dialog.h"
#include "dialogs/grid.h"

#include <functional>
#include <memory>

struct DgValueRow {
    std::u16string name;
    std::function<std::u16string()> text;
    /// Takes what was typed. A row without it is changed by a click, or not at all.
    std::function<void(std::u16string_view text)> put = nullptr;
    std::function<void(HWND owner)> click = nullptr;
    /// Shown in place of the text.
    std::function<KwColor()> color = nullptr;
};

class DgValueList {
public:
    struct Column {
        const char16_t* title;
        int width;
    };
    /// Of the custom control that is a grid. The widths of its columns are kept with the place of the dialog.
    void Open(HWND control, Column names, Column values, KwDialog settings);
    void Fill(std::vector<DgValueRow> rows);
    /// What the grid tells.
    void Hear(DgDialog& dialog) const;
    CKwGrid& GetGrid() const { return *grid; }

private:
    /// Copies of a dialog's values show the same.
    std::shared_ptr<std::vector<DgValueRow>> rows = std::make_shared<std::vector<DgValueRow>>();
    CKwGrid* grid = nullptr;
};

/// The row of a colour, which the user chooses in a dialog.
DgValueRow DgColorRow(const char16_t* name, std::function<KwColor()> get, std::function<void(KwColor)> put);
