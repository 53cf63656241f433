// dialog_keys.h: how the keyboard moves about among the controls of a window.
#pragma once

#include "morvelant_windows.h"

#include <vector>

/// The controls from the last one with WS_GROUP up to the next one; the arrow keys stay among them.
std::vector<HWND> GetControlGroup(HWND control);
