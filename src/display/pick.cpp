#include "display/list.h"
#include "geometry/vertices.h"

static bool IsEligible(const CDispGroup& group, bool current_layer_only) {
    if (group.GetState() & (DispErased | DispNotShown)) return false;
    const CDispLayer* layer = group.entity->GetLayer();
    return layer && layer->IsUnlocked() && (!current_layer_only || layer->IsCurrent());
}

static bool IsHit(const CDispGroup& group, const CGeRect& box, bool inside_for_all, const CDispTransform& picture) {
    for (const CDispObj* object = group.first; object; object = object->next) {
        const bool bounded = !object->IsUnbounded();
        if (bounded && box.ContainsRect(object->extents)) return true;
        if ((!bounded || box.Overlaps(object->extents)) && object->HitRect(box, picture)) return true;
        if ((object->IsFilled() || inside_for_all) && object->HitPoint(box.GetCenter())) return true;
    }
    return false;
}

CDispDbEnt* CDispList::PickEntity(const CGeRect& box, bool current_layer_only, bool inside_for_all) const {
    // What was drawn last lies on top.
    for (auto bunch = bunches.rbegin(); bunch != bunches.rend(); ++bunch) {
        if (!bunch->CanTouch(box)) continue;
        for (const CDispGroup* group = bunch->end(); group-- != bunch->begin();) {
            if (!group->CanTouch(box) || !IsEligible(*group, current_layer_only)) continue;
            if (box.ContainsRect(group->extents) || IsHit(*group, box, inside_for_all, picture)) return group->entity;
        }
    }
    return nullptr;
}

template <class Visit>
void CDispList::ForEachTouching(const CGeRect& box, Visit visit) const {
    for (const Bunch& bunch : bunches) {
        if (!bunch.CanTouch(box)) continue;
        for (const CDispGroup& group : bunch)
            if (group.CanTouch(box)) visit(group);
    }
}

int32_t CDispList::PickInWindow(const CGeRect& box, bool crossing, bool current_layer_only, bool inside_for_all) {
    int32_t count = 0;
    ForEachTouching(box, [&](const CDispGroup& group) {
        if (!IsEligible(group, current_layer_only)) return;
        if (!box.ContainsRect(group.extents) && !(crossing && IsHit(group, box, inside_for_all, picture))) return;
        group.entity->SetPickMark(true);
        ++count;
    });
    return count;
}

int32_t CDispList::PickInPolygon(const CGeVertexList& polygon, bool crossing, bool current_layer_only) {
    const CGeRect box = polygon.GetExtents();
    int32_t count = 0;
    ForEachTouching(box, [&](const CDispGroup& group) {
        if (!IsEligible(group, current_layer_only)) return;
        if (!group.InsideRegion(polygon) && !(crossing && group.HitFence(polygon))) return;
        group.entity->SetPickMark(true);
        ++count;
    });
    return count;
}

std::vector<CDispList::Drawn> CDispList::GetDrawnInBox(const CGeRect& box, size_t most) const {
    std::vector<Drawn> found;
    for (const Drawn& one : drawn) {
        if (found.size() >= most) break;
        if (box.ContainsRect(one.group->extents) || (one.group->CanTouch(box) && one.group->HitRect(box, picture)))
            found.push_back(one);
    }
    return found;
}

bool CDispList::IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) const {
    for (const Drawn& one : drawn)
        if (one.entity && one.entity->IntersectSegment(segment, box, point)) return true;
    return false;
}
