// cursor.h: the pointer over drawing windows where they draw no crosshair.
#pragma once

#include "platform/windows/window.h"

/// 0 none, 1 arrow, 2 cross, 3 hand, 4 "no", 5 four arrows, 6 hourglass, 7 and 8 our own open and closed hand. From 20
/// on it is a cursor of the host. False for others.
bool ViewSetCursorShape(uintptr_t shape);
HCURSOR ViewGetCursor();
