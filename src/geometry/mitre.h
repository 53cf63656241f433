// mitre.h: where the sides of a line with a width meet at its corners.
#pragma once

#include "geometry/point.h"

/// Whether the way turns back at a vertex, so that its sides meet nowhere.
bool GeTurnsBack(const CGePoint& before, const CGePoint& vertex, const CGePoint& after);
/// The points on both sides of a vertex, seen along the way; either can be null, and so can one of the neighbours. At a
/// corner so sharp that they would lie far off they stay nearer.
void GeOffsetVertex(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double half_width,
                    CGePoint* left, CGePoint* right);
/// On the right side, or on the left for a negative distance.
CGePoint GeOffsetVertexOneSide(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double distance);
