/*
 * Manages the entities that a block owns, from their entry to their deletion and display.
 * AddEntity appends them to the list and stamps id, layer and colours; deletion sets the id to 0,
 * makes whatever points to such entities let go, and only then frees them. Look-ups by id and by
 * key are built from the list on first use and dropped when entities are deleted. A changed
 * outline queues its hatches by id in `changed_hatches`, and the next regeneration updates and
 * draws them.
 */
#include "database/block.h"

#include "database/block_table.h"
#include "database/drawing.h"
#include "database/kinds.h"
#include "database/layer.h"
#include "database/leaving.h"
#include "database/linetype.h"
#include "database/view.h"
#include "foundation/events.h"

#include <algorithm>

QmDbBlock::QmDbBlock(QmDrawing* drawing, QmBlockType type) : QmDbTableRecord(drawing, TableBlock), type(type) {
    if (type != BlockUser) flags = BlkAnonymous;
}

QmDbBlock::~QmDbBlock() = default;

void QmDbBlock::OnNameSet() {
    if (GetName().starts_with(u'*')) flags |= BlkAnonymous;
}

/* Its own values. */

void QmDbBlock::SetBasePoint(double x, double y, double z) {
    base_x = x;
    base_y = y;
    base_z = z;
    Changed();
}

void QmDbBlock::SetUnits(int32_t code) {
    // The codes index the 21 entries of the table in GetUnitsScale, hence the upper limit. The
    // spaces keep their own `units` unchanged; GetUnits answers for them in another way.
    if (type != BlockUser || code < 0 || code > 20) return;
    units = code;
    Changed();
}

int32_t QmDbBlock::GetUnits() const {
    constexpr int32_t millimetres = 4;
    return type == BlockUser ? units : type == BlockModel ? drawing->header.insunits : millimetres;
}

double QmDbBlock::GetUnitsScale() const {
    static constexpr double metres[] = {0,    0.0254,  0.3048,  1609.344, 0.001,      0.01,     1,
                                        1000, 2.54e-8, 2.54e-5, 0.9144,   1e-10,      1e-9,     1e-6,
                                        0.1,  10,      100,     1e9,      1.49598e11, 9.461e15, 3.0857e16};
    const int32_t outer = drawing->header.insunits;
    // A block of code 1 in a drawing of code 4 gives 0.0254 / 0.001 = 25.4. Code 0 on either side
    // gives 1, which also keeps the table's 0 out of the division.
    return outer == units || !outer || !units ? 1 : metres[units] / metres[outer];
}

void QmDbBlock::SetUniformScale(bool on) {
    flags = on ? flags | BlkUniformScale : flags & ~BlkUniformScale;
    Changed();
}

/* Looking for entities. */

uint32_t QmDbBlock::CountNonErased() const {
    uint32_t count = 0;
    for (const QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) count += entity->IsInDrawing();
    return count;
}

QmDbEntity* QmDbBlock::FindEntity(uint64_t id) const {
    if (!indexed) {
        for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) index.try_emplace(entity->id, entity);
        indexed = true;
    }
    const auto found = index.find(id);
    return found == index.end() ? nullptr : found->second;
}

void QmDbBlock::OnKeyChange(QmDbEntity& entity, int32_t key) const {
    // Runs while `entity.key` still holds the old key. Before the first look-up by key there is no
    // map to keep up.
    if (!has_keys || key == entity.key) return;
    const auto old = keys.find(entity.key);
    // An entry of null stands for several entities and stays, even if only one is left; FindByKey
    // then walks the list and still gets it right.
    if (old != keys.end() && old->second == &entity) keys.erase(old);
    if (!key) return;
    const auto [place, is_only] = keys.try_emplace(key, &entity);
    if (!is_only) place->second = nullptr;
}

QmDbEntity* QmDbBlock::FindByKey(int32_t key) const {
    if (!has_keys) {
        for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) {
            if (!entity->key) continue;
            const auto [place, is_only] = keys.try_emplace(entity->key, entity);
            if (!is_only) place->second = nullptr;
        }
        has_keys = true;
    }
    if (key) {
        const auto found = keys.find(key);
        // A missing entry settles it, since the map covers the keys other than 0. A null entry
        // falls through to the walk below, which finds the first in drawing order.
        if (found == keys.end()) return nullptr;
        if (found->second) return found->second;
    }
    QmDbEntity* entity = GetFirst();
    while (entity && entity->key != key) entity = entity->GetNext();
    return entity;
}

QmDbEntity* QmDbBlock::GetTIN(int32_t at) const {
    if (at < 0) return nullptr;
    // `at` counts down only at entities of the kind, as && stops before it at others: with 1 the
    // first is passed over and the second returned.
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext())
        if (entity->kind == EntTIN && at-- == 0) return entity;
    return nullptr;
}

/* Adding. */

QmDbEntity* QmDbBlock::AddEntity(QmDbEntity* entity) {
    if (!entity) return nullptr;
    entities.Append(entity);
    // A host deleted the block while somebody was filling it.
    if (IsGone()) entity->Retire();
    const QmDrawingHeader& header = drawing->header;
    entity->id = drawing->TakeId();
    entity->layer = drawing->layers->GetActive();
    entity->linetype = drawing->linetypes->GetActive();
    entity->ltscale = static_cast<float>(header.ltscale);
    entity->color = header.color;
    entity->border_color = header.border_color;
    entity->lineweight = static_cast<int16_t>(header.lineweight);
    entity->flags |= EntNeedsUpdate;
    if (entity->kind == EntBlockRef) flags |= BlkHasReferences;
    if (entity->kind == EntAttrib) flags |= BlkHasAttributes;
    if (indexed) index.try_emplace(entity->id, entity);
    ForgetContents();
    drawing->modified = true;
    ++drawing->change_count;
    return entity;
}

QmDbEntity* QmDbBlock::New(QmEntType kind) {
    const QmEntKind* found = DbFindKind(kind);
    return found && found->create ? AddEntity(found->create(this)) : nullptr;
}

void QmDbBlock::NotifyEntityAdded(QmDbEntity* entity) {
    // Let go before the event, so the host's callback meets an entity that is no longer held.
    entity->SetHeld(false);
    HostEvents.AddEntity.Fire(drawing, this, entity);
    drawing->SetModified();
}

/* Deleting. */

void QmDbBlock::DropDeleted() {
    // Runs while the entities are still in memory: the tests below read their ids through the
    // pointers that are about to go.
    selection.DropDeleted();
    undo.DropDeleted();
    ForgetIndex();
    ForgetContents();
    auto& active = drawing->GetModelSpace()->active_viewports;
    std::erase_if(active, [](const auto& entry) { return entry->viewport->id == 0; });
    std::erase_if(followers, [](const auto& pair) { return !pair.first->id || !pair.second->id; });
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) entity->DropDeleted();
}

uint32_t QmDbBlock::DeleteWithoutId() {
    // Everybody lets go first; the other way round pointers to freed entities would remain.
    DbTellLeaving({*drawing, this});
    return entities.DeleteWithoutId();
}

template <class Test>
uint32_t QmDbBlock::DeleteWhere(Test test) {
    bool any = false;
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext())
        if (test(*entity)) {
            // Marking first and deleting in one go keeps the walk from stepping on from a freed
            // entity.
            entity->id = 0;
            any = true;
        }
    if (!any) return 0;
    const uint32_t deleted = DeleteWithoutId();
    drawing->SetModified();
    return deleted;
}

void QmDbBlock::ClearLayer(const QmDbLayer& layer) {
    selection.Clear();
    DeleteWhere([&](const QmDbEntity& entity) { return entity.layer == &layer; });
}

void QmDbBlock::ClearEntities() {
    selection.Clear();
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) entity->id = 0;
    DeleteWithoutId();
    drawing->SetModified();
}

void QmDbBlock::Purge() {
    DeleteWhere([](const QmDbEntity& entity) { return entity.IsErased(); });
}

void QmDbBlock::DeleteMarked() {
    DeleteWhere([](const QmDbEntity& entity) { return entity.Has(EntPickMark); });
}

/* All at once. */

void QmDbBlock::SortEntities(bool by_layer) {
    // The keys side by side: with many entities, looking for each costs more than the sorting.
    struct Item {
        uint64_t key;
        QmDbEntity* entity;
    };
    std::vector<Item> items;
    const auto sort = [&] {
        const auto by_key = [](const Item& a, const Item& b) { return a.key < b.key; };
        if (std::is_sorted(items.begin(), items.end(), by_key)) return;
        std::stable_sort(items.begin(), items.end(), by_key);
        drawing->modified = true;
    };
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext())
        items.push_back({entity->sort_key, entity});
    sort();
    if (by_layer) {
        uint32_t place = 0;
        for (QmDbLayer* layer = drawing->layers->GetFirst(); layer; layer = layer->GetNext()) layer->place = ++place;
        // The second sort is stable and so keeps the order by `sort_key` within a layer: keys 3,
        // 1, 2 on layers 1, 2, 1 become 1, 2, 3 and then 2, 3, 1.
        for (Item& item : items) item.key = item.entity->layer->place;
        sort();
    }
    std::vector<CKwObject*> order;
    order.reserve(items.size());
    for (const Item& item : items) order.push_back(item.entity);
    entities.SetOrder(order);
}

void QmDbBlock::ScaleAll(double sx, double sy) {
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext())
        if (!entity->IsErased()) entity->Scale({}, sx, sy);
}

/* Regeneration. */

static void RegenGroup(QmDbEntity& entity, CDorvaView& view, bool preview) {
    entity.Regen(view, nullptr, preview);
    view.list.EndGroup();
}

static void ReuseOrBegin(QmDbEntity& entity, CDorvaView& view) {
    // Reusing the entity's group keeps a second one from being made for it. RegenGroup has to
    // follow, as it ends the group.
    if (!view.list.ReuseGroup(&entity)) view.list.BeginGroup(&entity);
}

void QmDbBlock::Regen(QmDbEntity& entity, CDorvaView& view) {
    // An owned entity gets no group of its own here; its owner is regenerated instead.
    if (QmDbEntity* owner = entity.GetOwner()) return Regen(*owner, view);
    if (entity.block == this && !entity.IsSeen()) {
        // Its group stays, empty, for when it comes back.
        if (view.list.ReuseGroup(&entity)) view.list.EndGroup();
    } else if (entity.block == this) {
        entity.UpdateIfNeeded();
        ReuseOrBegin(entity, view);
        RegenGroup(entity, view, false);
    }
    RegenHatches(view);
}

/// Those whose boundary has changed. What a reference shows was updated on the way.
void QmDbBlock::RegenHatches(CDorvaView& view) {
    // The set is emptied before the loop, so hatches queued meanwhile wait for the next round, and
    // the Regen calls for other views don't start over on the same ones.
    for (const uint64_t id : std::exchange(changed_hatches, {})) {
        QmDbEntity* const hatch = FindEntity(id);
        if (!hatch) continue;
        hatch->UpdateIfNeeded();
        ReuseOrBegin(*hatch, view);
        RegenGroup(*hatch, view, false);
        // The other views have no other way to hear of it.
        for (QmDbView* other = drawing->views->GetFirst(); other; other = other->GetNext())
            if (other != &view && other->block == this) other->Regen(*hatch);
    }
}

void QmDbBlock::RegenAll(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    // Views that the host does not know are no matter of its.
    const bool reports = !chain && view.handle && HostEvents.Regen.callback && GetFirst();
    const double total = reports ? CountEntities() : 0;
    int32_t reported = 0, done = 0;
    // The host may have had some of them shown meanwhile, or all.
    bool has_others = false;
    const auto tell_host = [&](int32_t percent) {
        // A changed count of begun groups tells that the callback itself had something
        // regenerated, into this same list.
        const uint32_t begun = view.list.GetBegun();
        HostEvents.Regen.Fire(drawing, view.handle, percent);
        has_others |= view.list.GetBegun() != begun;
    };
    if (reports) tell_host(0);
    // Behind one that the host has deleted nothing follows: then all have their turn again.
    const auto next = [&](const QmDbEntity& entity) {
        if (chain || !entity.IsGone() || IsGone()) return entity.GetNext();
        has_others = true;
        return GetFirst();
    };
    for (QmDbEntity* entity = GetFirst(); entity; entity = next(*entity)) {
        if (entity->IsSeen()) {
            entity->UpdateIfNeeded();
            if (chain) {
                entity->Regen(view, chain, preview);
            } else {
                // Once the host may have drawn some entities, a plain BeginGroup could make a
                // second group for one of them.
                has_others ? ReuseOrBegin(*entity, view) : view.list.BeginGroup(entity);
                RegenGroup(*entity, view, preview);
            }
        }
        if (!reports) continue;
        // Of 3 entities the first gives 33.3 + 0.5, cut to 33. The limit of 100 matters after a
        // restart, when `done` can pass `total`.
        const auto percent = static_cast<int32_t>(std::min(++done * 100.0 / total + 0.5, 100.0));
        if (percent <= reported) continue;
        reported = percent;
        tell_host(percent);
    }
    if (reports && reported > 0) tell_host(100);
    if (!chain) RegenHatches(view);
}

bool QmDbBlock::IsHatchBoundary(const QmDbEntity& entity) const { return followers.contains(&entity); }

void QmDbBlock::DropFollower(const QmDbEntity& entity, const QmDbEntity& hatch) {
    // Takes out one pair at most, so a hatch that was added twice for an entity has to be dropped
    // twice.
    auto pair = followers.find(&entity);
    while (pair != followers.end() && pair->first == &entity && pair->second != &hatch) ++pair;
    if (pair != followers.end() && pair->first == &entity) followers.erase(pair);
}

bool QmDbBlock::NotifyHatchBoundary(QmDbEntity& entity) {
    // Previewed changes are passing, so hatches stay as they are; only an erased edge is
    // remembered, for ForgetErasedEdges.
    if (previewing) {
        erased_edge |= entity.IsErased();
        return false;
    }
    std::vector<QmDbEntity*> hatches;
    const auto [first, last] = followers.equal_range(&entity);
    // Copied out first, so that a hatch may add or drop followers in LetFollow without disturbing
    // this walk.
    for (auto pair = first; pair != last; ++pair) hatches.push_back(pair->second);
    LetFollow(hatches, entity.IsErased());
    return !hatches.empty();
}

void QmDbBlock::LetFollow(const std::vector<QmDbEntity*>& hatches, bool is_erased) {
    for (QmDbEntity* const hatch : hatches) {
        is_erased ? hatch->LoseBoundary() : hatch->FollowAgain();
        hatch->flags |= EntNeedsUpdate;
        changed_hatches.insert(hatch->id);
    }
}

void QmDbBlock::ForgetErasedEdges() {
    // Reads and clears the flag in one step; without an erased edge the whole map need not be
    // walked.
    if (!std::exchange(erased_edge, false)) return;
    std::vector<QmDbEntity*> hatches;
    for (const auto& [edge, hatch] : followers)
        if (edge->IsErased()) hatches.push_back(hatch);
    LetFollow(hatches, true);
}
