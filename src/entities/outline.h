// outline.h: what circles, arcs, ellipses and curves have in common: how their outlines are shown, filled and stored.
#pragma once

#include "database/property.h"
#include "foundation/options.h"
#include "geometry/trace.h"

class CDorvaView;
class CKwStream;
class QmSnapChoice;
struct QmSnapRequest;

/// Reads the centre as each file version keeps it; old ones keep the entity's height with it.
void EntLoadCenter(CKwStream& stream, QmDbEntity& entity, CGePoint& center);
/// Text files have rounded the smallest ones to 0: they become as small as users can make them.
void EntLoadRadius(CKwStream& stream, double& radius);

/// One line for all outlines, so that showing a million of them allocates nothing. It is empty.
CGeTrace& EntOutline();
/// Shows a line, carried through a chain of insertions. A closed one gets its first point again.
void EntShowOutline(QmDbEntity& entity, CDorvaView& view, const CGeInsertLink* chain, CGeTrace& trace, bool closed);

/// Offers the nearest point, and where the perpendicular from the last point arrives.
void EntSnapToTrace(const CGeTrace& trace, const QmSnapRequest& request, QmSnapChoice& choice);

/// What circles, arcs and ellipses are exploded into, if the user wants that: a polyline along these points.
bool EntExplodeOutline(const QmDbEntity& entity, const std::vector<CGePoint>& points, bool closed,
                       std::vector<QmDbEntity*>& made);
/// With how many points, by how far they turn.
int EntCountExploded(double sweep);

/// Lets a filled shape be picked by a point inside it, if the user wants that.
template <class Shown>
void EntPickInside(const QmDbEntity& entity, Shown* shown) {
    if (shown && entity.Has(EntFilled)) shown->pick_as_area = Options->select_in_polygon;
}

/// These rows have another number in every kind.
QmPropLine<QmDbEntity> PropFilled(int32_t id, const char16_t* key);
QmPropLine<QmDbEntity> PropHasBorder(int32_t id, const char16_t* key);
