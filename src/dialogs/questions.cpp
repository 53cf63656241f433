// questions.cpp: what the engine asks the user in between. Nobody can be asked yet: everything counts as cancelled.
#include "commands/command.h"
#include "database/block_table.h"

bool DgAskBlockReload(HWND, const std::u16string&) { return false; }

bool DgInputCoord(QmWindow&, CGePoint&) { return false; }
bool DgInputValue(HWND, POINT, std::u16string_view, std::u16string_view, std::u16string&, size_t) { return false; }
