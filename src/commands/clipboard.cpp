// clipboard.cpp: drawings on the clipboard. None gets there yet.
#include "view/command.h"

bool CmdClipboardHasDrawing() { return false; }
