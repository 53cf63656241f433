// items.h: how lists, fields and cells show colours and lineweights. Both are in the text colour of the device context.
#pragma once

#include "database/drawing.h"
#include "database/property.h"
#include "foundation/color.h"
#include "foundation/remembered.h"

/// A square in the colour, and its name. A view has a colour of its own for what contrasts with its background.
void DgDrawColorItem(HDC dc, const RECT& place, KwColor color, const QmDbView* view = nullptr);

/// Lineweights are read in inches, in all dialogs.
extern KwRemembered<bool> DgLweightInches;
std::u16string DgDescribeLweight(int32_t lineweight);
/// Its name or width, and to the left a line as wide as it is in a view. `by_layer` is the one that the layer has.
void DgDrawLweightItem(HDC dc, const RECT& place, const QmDrawing& drawing, int32_t lineweight, int32_t by_layer = 0);
