// dim_sample.h: a plan to try a dimension style on.
#pragma once

#include "database/block.h"
#include "database/dim_style.h"

/// An outline with a round corner, a circle, and five dimensions. They grow with the texts of the style.
void DgAddDimSample(QmDbBlock& space, QmDbDimStyle& style);
