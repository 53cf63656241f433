// recent.h: the drawing files that were opened or saved last.
#pragma once

#include "foundation/lasting.h"

#include <string>
#include <string_view>
#include <vector>

class QmRecentFiles {
public:
    static constexpr size_t MaxFiles = 100, MaxPath = 255;

    /// Full paths, newest first.
    std::vector<std::u16string> files;
    /// The one chosen in the dialog.
    size_t selected = 0;

    /// Reads the list and remembers the file for saving it. Drawings that are gone are left out. False when there was
    /// nothing to read, or less than there should be.
    bool Load(const std::u16string& path);
    bool Save() const;
    /// Puts a file in front, wherever it was before.
    void Push(std::u16string_view path);

    /// Empty when there is none.
    std::u16string GetSelected() const;
    std::u16string GetSelectedTitle() const;

private:
    bool Has(std::u16string_view path) const;

    std::u16string list_file;
};

/// The one list of the engine.
extern KwLasting<QmRecentFiles> RecentFiles;
