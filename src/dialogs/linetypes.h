// linetypes.h: what the dialogs that show linetypes have in common.
#pragma once

#include "database/linetype.h"
#include "database/view.h"
#include "platform/control_messages.h"

/// A line with ten repeats of the pattern, in the colours of a view. Null paints only its background.
void DgPaintLinetype(const QmDbLinetype* linetype, const QmDbView& view, const DRAWITEMSTRUCT& item);

/// What was loaded from a library last, and whether the drawing had some of it already.
struct DgLoaded {
    QmDbLinetype* last = nullptr;
    bool again = false;
};
/// False when nothing was loaded.
bool DgLoadLtypes(HWND owner, QmDrawing& drawing, DgLoaded& loaded);
