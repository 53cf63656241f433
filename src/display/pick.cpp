/*
 * Finds the entities that lie under a box, in a window or polygon, or near the cursor. The picking
 * methods walk the groups bunch by bunch and accept only what IsEligible allows. The lookups for
 * shown entities use a tree that UpdateTree rebuilds when too many groups are outside it, and they
 * do not ask about layers. In both ways extents are compared first, and the exact tests of the
 * objects follow only where those leave the answer open.
 */
#include "display/list.h"
#include "geometry/vertices.h"

// An entity without a layer can't be picked, nor can one on a locked layer.
static bool IsEligible(const CDispGroup& group, bool current_layer_only) {
    if (group.GetState() & (DispErased | DispNotShown | DispNotPicked)) return false;
    const CDispLayer* layer = group.entity->GetLayer();
    return layer && layer->IsUnlocked() && (!current_layer_only || layer->IsCurrent());
}

static bool IsHit(const CDispGroup& group, const CGeRect& box, bool inside_for_all, const CDispTransform& picture) {
    for (const CDispObj* object = group.first; object; object = object->next) {
        // The extents of an unbounded object prove nothing, so it skips both comparisons and goes
        // straight to the exact test.
        const bool bounded = !object->IsUnbounded();
        if (bounded && box.ContainsRect(object->extents)) return true;
        if ((!bounded || box.Overlaps(object->extents)) && object->HitRect(box, picture)) return true;
        // This catches an area whose border is far from the box. With `inside_for_all` objects
        // that are not filled are asked, too.
        if ((object->IsFilled() || inside_for_all) && object->HitPoint(box.GetCenter())) return true;
    }
    return false;
}

CDispDbEnt* CDispList::PickEntity(const CGeRect& box, bool current_layer_only, bool inside_for_all) const {
    // What was drawn last lies on top.
    for (size_t shelf = shelves.size(), end = bunches.size(); shelf-- > 0; end = shelf * ShelfSize) {
        if (!shelves[shelf].CanTouch(box)) continue;
        // `end` is where the shelf visited before began, or the number of bunches at first. With a
        // ShelfSize of 4, 10 bunches would be walked as 9 to 8, 7 to 4 and 3 to 0.
        for (size_t at = end; at-- > shelf * ShelfSize;) {
            const Bunch& bunch = bunches[at];
            if (!bunch.CanTouch(box)) continue;
            // The comparison comes before the decrement, so the body starts at the last group and
            // an empty bunch is left at once.
            for (const CDispGroup* group = bunch.end(); group-- != bunch.begin();) {
                if (!group->CanTouch(box) || !IsEligible(*group, current_layer_only)) continue;
                if (box.ContainsRect(group->extents) || IsHit(*group, box, inside_for_all, picture))
                    return group->entity;
            }
        }
    }
    return nullptr;
}

template <class Visit>
void CDispList::ForEachTouching(const CGeRect& box, Visit visit) const {
    // This goes forward, from the bottom of the drawing to the top, and the found entities keep
    // that order.
    for (const Bunch& bunch : bunches) {
        if (!bunch.CanTouch(box)) continue;
        for (const CDispGroup& group : bunch)
            if (group.CanTouch(box)) visit(group);
    }
}

std::vector<CDispDbEnt*> CDispList::PickInWindow(const CGeRect& box, bool crossing, bool current_layer_only,
                                                 bool inside_for_all) const {
    std::vector<CDispDbEnt*> found;
    ForEachTouching(box, [&](const CDispGroup& group) {
        if (!IsEligible(group, current_layer_only)) return;
        // Lying wholly inside is enough in both modes; `crossing` adds what is only partly inside.
        if (box.ContainsRect(group.extents) || (crossing && IsHit(group, box, inside_for_all, picture)))
            found.push_back(group.entity);
    });
    return found;
}

std::vector<CDispDbEnt*> CDispList::PickInPolygon(const CGeVertexList& polygon, bool crossing,
                                                  bool current_layer_only) const {
    std::vector<CDispDbEnt*> found;
    // The polygon's extents merely narrow the search; the group's own tests decide.
    ForEachTouching(polygon.GetExtents(), [&](const CDispGroup& group) {
        if (!IsEligible(group, current_layer_only)) return;
        if (group.InsideRegion(polygon) || (crossing && group.HitFence(polygon, picture)))
            found.push_back(group.entity);
    });
    return found;
}

/* Near the cursor. */

void CDispList::UpdateTree() const {
    // Groups outside the tree are searched one by one, so a few of them are cheaper than a rebuild
    // after each addition.
    if (loose.size() + (count - tree_count) <= loose_limit) return;
    std::vector<CDispTree::Box> boxes;
    boxes.reserve(count);
    loose.clear();
    for (uint32_t place = 0; place < count; ++place) {
        const CDispGroup& group = GetGroup(place);
        const CGeRect& box = group.extents;
        // One infinite or NaN coordinate makes the whole sum infinite or NaN, so a single test
        // covers all four. A sum that overflows only sends the group to the loose ones, where it
        // is still found.
        if (group.unbounded || !std::isfinite(box.xmin + box.ymin + box.xmax + box.ymax))
            loose.push_back(place);
        else
            boxes.emplace_back(box, place);
    }
    tree.Build(std::move(boxes));
    tree_count = count;
    // The loose groups are counted in the limit because a rebuild can't get rid of them. With a
    // fixed limit, a drawing with many unbounded groups would rebuild its tree on every call.
    loose_limit = loose.size() + MostLoose;
}

template <class Visit>
void CDispList::ForEachShown(const CGeRect& box, Visit visit) const {
    UpdateTree();
    std::vector<uint32_t> others;
    const auto add = [&](uint32_t place) {
        if (GetGroup(place).CanTouch(box)) others.push_back(place);
    };
    // Neither the loose groups nor those from `tree_count` on are in the tree, so they are checked
    // here and handed to the search.
    for (const uint32_t place : loose) add(place);
    for (uint32_t place = tree_count; place < count; ++place) add(place);
    tree.Find(box, others, [&](uint32_t place) {
        const CDispGroup& group = GetGroup(place);
        // True means go on with the next group; only the visitor's own false ends the search.
        if (!group.first || !group.CanTouch(box) || group.GetState() & (DispErased | DispHidden)) return true;
        if (!box.ContainsRect(group.extents) && !group.HitRect(box, picture)) return true;
        return visit(*group.entity);
    });
}

std::vector<CDispDbEnt*> CDispList::GetShownInBox(const CGeRect& box, size_t most) const {
    std::vector<CDispDbEnt*> found;
    // The visitor compares the count after adding, so without this a limit of 0 would still let
    // one entity in.
    if (!most) return found;
    ForEachShown(box, [&](CDispDbEnt& entity) {
        found.push_back(&entity);
        return found.size() < most;
    });
    return found;
}

CDispList::Parts CDispList::GetPartsInBox(const CDispDbEnt& reference, const CGeRect& box) const {
    Parts found;
    const uint32_t place = FindGroup(&reference);
    if (place == CDispDbEnt::NoGroup) return found;
    for (const CDispObj* object = GetGroup(place).first; object; object = object->next) {
        const bool bounded = !object->IsUnbounded();
        if (bounded && !box.Overlaps(object->extents)) continue;
        if (!(bounded && box.ContainsRect(object->extents)) && !object->HitRect(box, picture)) continue;
        if (object->IsLeftOut(reference, false)) continue;
        const CDispDbEnt* part = object->entity;
        // Goes from the innermost reference outwards. For a line L in the block of B, which itself
        // stands in the block of `reference` A, this adds (B, L), and the last step adds (A, B).
        for (const CDispNested* nested = object->nested; nested; nested = nested->outer) {
            found.emplace(nested->reference, part);
            part = nested->reference;
        }
        found.emplace(&reference, part);
    }
    return found;
}

bool CDispList::IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) const {
    // Where more lie on one another, nobody can tell them apart.
    int left = 3000;
    bool found = false;
    ForEachShown(box, [&](CDispDbEnt& entity) {
        found = entity.IntersectSegment(segment, box, point);
        // Ends at the first hit, which need not be the nearest, or after 3000 entities without
        // one.
        return !found && --left;
    });
    return found;
}
