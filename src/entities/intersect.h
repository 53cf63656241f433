// intersect.h: where entities meet. Lines, construction lines, circles, arcs, ellipses, polylines and rectangles do.
#pragma once

#include "entities/offset.h"
#include "geometry/intersect.h"

/// Whether the kind takes part.
inline bool EntCanMeet(uint16_t type) { return type == EntLine || EntIsOffsetType(type); }
/// What an entity is for this purpose. False for a kind that takes no part.
bool EntGetTrack(const QmDbEntity& entity, bool extended, GeTrack& track);

/// Which of them go on beyond their ends: lines for ever, arcs all round.
enum EntExtended { ExtendNone, ExtendFirst };

/// Replaces the list by the points, of which there are at most 1000. False, and nothing changed, when a kind takes no
/// part.
bool EntIntersect(const QmDbEntity& a, const QmDbEntity& b, EntExtended extended, std::vector<CGePoint>& points);
