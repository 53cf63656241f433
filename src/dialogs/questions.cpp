// questions.cpp: what the engine asks the user in between. Nobody can be asked yet, so nothing is replaced.
#include "database/block_table.h"

bool DgAskBlockReload(HWND, const std::u16string&) { return false; }
