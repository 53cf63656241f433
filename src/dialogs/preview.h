// preview.h: small pictures of drawings in dialogs.
#pragma once

#include "database/view.h"
#include "platform/control_messages.h"

/// All of the control shows this box of the view. What has changed in its block is drawn anew.
void DgPaintView(QmDbView& view, const DRAWITEMSTRUCT& item, const CGeRect& box);
