// colors.cpp: what colours are to be seen in a view.
#include "foundation/options.h"

// There are no views yet that have colours of their own.
KwColor ViewGetForeground(const QmDbView&) { return Options->color_fore_model; }
KwColor ViewGetCurrentLayerColor(const QmDbView&) { return KwColorForeground; }
