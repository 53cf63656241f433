// linetypes.h: what the dialogs that show linetypes have in common.
#pragma once

#include "database/linetype.h"
#include "database/view.h"
#include "platform/controls/control_messages.h"

/// A line with ten repeats of the pattern, in the colours of a view. Null paints only its background.
void DgPaintLinetype(const QmDbLinetype* linetype, const QmDbView& view, const DRAWITEMSTRUCT& item);

/// The id of what was loaded last, and whether the drawing had some of it already.
struct DgLoaded {
    uint64_t last = 0;
    bool again = false;
};
/// False when nothing was loaded.
bool DgLoadLtypes(HWND owner, QmDrawing& drawing, DgLoaded& loaded);
