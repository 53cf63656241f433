// text_styles.h: what the dialog of text styles asks for.
#pragma once

#include "database/drawing.h"
#include "morvelant_windows.h"

#include <string>

/// One of the loaded fonts and of those that can be loaded, by its name. False when the user cancels.
bool DgSelFont(HWND owner, QmDrawing& drawing, std::u16string& name);
