// intersect.cpp: where entities meet, as snapping and tracking ask it. No kind answers yet.
#include "database/entity.h"

bool QmDbEntity::IntersectSegment(const CGeLine&, const CGeRect&, CGePoint&) { return false; }

bool DbIntersectNearestInBox(QmDbEntity&, QmDbEntity&, const CGeRect&, CGePoint&) { return false; }
