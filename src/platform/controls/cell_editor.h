// cell_editor.h: the field in which a cell of a list, a tree or a grid is edited.
#pragma once

#include "platform/controls/control_messages.h"
#include "platform/graphics/region.h"

#include <string>

/// Opens it over a cell of a list, with all its text selected. The list, or who it belongs to, hears by WM_COMMAND when it
/// ends: EN_ENDKEY plus Enter, Esc, Tab, Up or Down, or EN_KILLFOCUS. Then it reads the text and destroys the field.
HWND OpenCellEditor(HWND list, const RECT& cell, int id, const std::u16string& text, size_t limit);
std::u16string GetEditedText(HWND editor);
