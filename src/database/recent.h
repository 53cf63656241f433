// recent.h: the drawing files that were opened or saved last.
#pragma once

#include "foundation/lasting.h"

#include <string>

class QmRecentFiles {
public:
    /// Reads the list, newest first, and remembers the file for saving it. False when it cannot be read.
    bool Load(const std::u16string& path);
};

/// The one list of the engine.
extern KwLasting<QmRecentFiles> RecentFiles;
