// file_list.h: what is in a folder, for the user to choose from.
#pragma once

#include "platform/controls/row_list.h"
#include "platform/system/files.h"

/// Reports as WM_COMMAND that another file or folder is chosen, or that one is to be opened.
enum { FLN_CHOSEN = 1, FLN_OPENED = 2 };

class FileList : public RowList {
public:
    static constexpr char16_t ClassName[] = u"MorvelantFiles";

    /// Folders come first. The patterns, as "*.qmd;*.qmt", are for the files; an empty one leaves only folders.
    void Fill(std::u16string_view folder, std::u16string_view patterns);
    /// Null: none.
    const FileInfo* GetChosen() const { return chosen < 0 ? nullptr : &entries[static_cast<size_t>(chosen)]; }
    void Choose(std::u16string_view name);

    std::u16string GetValue() const override { return GetChosen() ? GetChosen()->name : u""; }
    void ChooseValue(std::u16string_view name) override { Choose(name); }

private:
    std::vector<FileInfo> entries;
    int chosen = -1;

    int GetRowCount() const override { return static_cast<int>(entries.size()); }
    int GetCurrentRow() const override { return chosen; }
    std::u16string GetRowText(int row) const override { return entries[static_cast<size_t>(row)].name; }
    void GoTo(int row) override;
    void PaintRow(HDC dc, const RECT& place, int row) override;
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;
};

/// Whether a name fits one of the patterns, whatever the case; "*" stands for any letters.
bool FitsPattern(std::u16string_view name, std::u16string_view patterns);
