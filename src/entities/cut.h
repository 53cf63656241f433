// cut.h: lines, arcs, outlines and the like that are trimmed, extended and broken.
//
// The entity itself is erased for new ones, which is one step of undo. Each function adds these to `made`, and answers
// false when nothing was done.
#pragma once

#include "geometry/point.h"

#include <vector>

class QmDbEntity;

/// Takes out the part at the pick, up to where other entities cross it. At most 50 crossings count.
bool EntTrim(QmDbEntity& entity, const std::vector<QmDbEntity*>& edges, const CGePoint& pick,
             std::vector<QmDbEntity*>& made);
/// Lengthens the end nearer to the pick to the next of the edges. A polyline has to be picked at its first or last
/// segment, no farther away than `reach`.
bool EntExtend(QmDbEntity& entity, const std::vector<QmDbEntity*>& edges, const CGePoint& pick, double reach,
               std::vector<QmDbEntity*>& made);
/// Takes out what lies between two points; on a closed one that is from the first on to the second, counter-clockwise or
/// along its vertices.
bool EntBreak(QmDbEntity& entity, const CGePoint& first, const CGePoint& second, std::vector<QmDbEntity*>& made);
/// Only divides it.
bool EntBreakAt(QmDbEntity& entity, const CGePoint& point, std::vector<QmDbEntity*>& made);
