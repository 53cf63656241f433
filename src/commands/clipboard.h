// clipboard.h: entities that go from one drawing to another, or to another program that has this engine.
#pragma once

#include "view/window.h"

/// Copies what is selected, and erases it with `cut`. False, and everything is as before, when that fails.
bool CmdCopySelToClipboard(QmWindow& window, bool cut);

/// Adds what was copied to the block that the window shows, and selects it. `base` becomes the lower left corner around
/// it; without that the window shows it. Empty when there is nothing to add: the user hears why.
std::vector<QmDbEntity*> PasteFromClipboard(QmWindow& window, CGePoint* base);
