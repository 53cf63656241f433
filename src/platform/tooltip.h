// tooltip.h: short texts beside the pointer, once it rests on something.
#pragma once

#include "morvelant_windows.h"

/// The pointer went on, or something was pressed: `window` got the message, null when it is none of ours.
void FollowPointer(HWND window, UINT message, POINT client);
