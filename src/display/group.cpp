/*
 * Answers for an entity's chain of objects what drawing and picking ask: its cached state, its
 * joint box, and whether a rectangle or polygon hits or encloses it. CalcExtents must follow a
 * change to the chain, as the boxes it stores are what the later tests use to avoid looking at
 * single lines.
 */
#include "display/object.h"
#include "geometry/vertices.h"

uint32_t DispStateChanges = 0;

// A line that crosses no side lies wholly in or out, so one end settles it.
bool CDispObj::HitFence(const CGeVertexList& polygon, const CDispTransform& picture) const {
    return AnyLine(polygon.GetExtents(), picture, [&](const CGeLine& line) {
        return polygon.SegmentCrosses(line) || polygon.ClassifyPoint(line.start);
    });
}

bool CDispObj::HitRect(const CGeRect& box, const CDispTransform& picture) const {
    return AnyLine(box, picture, [&](const CGeLine& line) { return GeSegmentCrossesRect(line, box); });
}

void CDispGroup::Clear() {
    first = nullptr;
    extents.SetZero();
    // One behind the counter marks the state as out of date; at 0 this wraps to 0xFFFFFFFF, which
    // still differs.
    state_time = DispStateChanges - 1;
}

void CDispGroup::AskState() const {
    // Without an entity the group counts as erased, and DrawGroups passes over it.
    state = entity ? entity->GetState() : uint8_t{DispErased};
    state_time = DispStateChanges - (state & DispUncounted ? 1 : 0);
}

void CDispGroup::CalcExtents() {
    unbounded = false;
    extents.SetZero();
    color = first ? first->GetMainColor() : 0;
    for (CDispObj* object = first; object; object = object->next) {
        if (object->IsUnbounded()) unbounded = true;
        object->CalcExtents();
        // A zero box means no extent. Joined in, it would stretch the group to the origin.
        if (object->extents.IsZero()) continue;
        if (extents.IsZero())
            extents = object->extents;
        else
            extents.AddRect(object->extents);
    }
}

bool CDispGroup::HitRect(const CGeRect& box, const CDispTransform& picture) const {
    for (const CDispObj* object = first; object; object = object->next) {
        const bool bounded = !object->IsUnbounded();
        // An object wholly in the box is hit without a look at its lines.
        if (bounded && box.ContainsRect(object->extents)) return true;
        if (bounded && !box.Overlaps(object->extents)) continue;
        if (object->HitRect(box, picture)) return true;
    }
    return false;
}

bool CDispGroup::HitFence(const CGeVertexList& polygon, const CDispTransform& picture) const {
    const CGeRect box = polygon.GetExtents();
    for (const CDispObj* object = first; object; object = object->next)
        if ((object->IsUnbounded() || box.Overlaps(object->extents)) && object->HitFence(polygon, picture)) return true;
    return false;
}

bool CDispGroup::InsideRegion(const CGeVertexList& polygon) const {
    if (!first) return false;
    if (!unbounded && polygon.ContainsRect(extents)) return true;
    for (const CDispObj* object = first; object; object = object->next) {
        const bool inside = !object->IsUnbounded() && polygon.ContainsRect(object->extents);
        // A box may stick out of the polygon though its object does not, so the object decides.
        if (!inside && !object->InsideRegion(polygon)) return false;
    }
    return true;
}
