// selection.cpp: selecting; how grips are made and what is selected is edited stands with the commands.
#include "database/selection.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/layer.h"
#include "foundation/options.h"

#include <algorithm>

/* The set. */

std::vector<QmDbEntity*> QmSelSet::GetMembers() const {
    std::vector<QmDbEntity*> members;
    members.reserve(count);
    std::copy_if(places.begin(), places.end(), std::back_inserter(members), [](QmDbEntity* entity) { return entity; });
    return members;
}

void QmSelSet::ForEachEdited(const std::function<void(QmDbEntity&)>& edit) const {
    for (QmDbEntity* entity : GetMembers())
        if (!entity->IsGone() && entity->IsInDrawing()) edit(*entity);
}

uint32_t QmSelSet::CountEdited() const {
    return static_cast<uint32_t>(std::count_if(
        places.begin(), places.end(), [](const QmDbEntity* entity) { return entity && entity->IsInDrawing(); }));
}

void QmSelSet::Clear() {
    // What a command holds stays as it is.
    for (QmDbEntity*& entity : places) {
        if (!entity || entity->Has(EntHeld)) continue;
        entity->SetFlag(EntSelected, false);
        entity = nullptr;
        --count;
    }
    CloseGaps();
    ++version;
    walk = 0;
    grips.clear();
    stretch_windows.clear();
}

bool QmSelSet::AddRemove(QmDbEntity* entity, bool select) {
    if (entity->IsSelected() == select || entity->IsGone() || entity->GetOwner() || entity->Has(EntHeld)) return false;
    entity->SetFlag(EntSelected, select);
    ++version;
    if (select) {
        entity->place = static_cast<uint32_t>(places.size());
        places.push_back(entity);
        ++count;
    } else {
        places[entity->place] = nullptr;
        --count;
        // Now and then, so that it costs next to nothing for each.
        if (places.size() > 2 * count + 16) CloseGaps();
    }
    return true;
}

void QmSelSet::CloseGaps() {
    uint32_t place = 0;
    size_t walked = 0;
    for (size_t i = 0; i < places.size(); ++i) {
        if (i == walk) walked = place;
        if (!places[i]) continue;
        places[i]->place = place;
        places[place++] = places[i];
    }
    walk = walk < places.size() ? walked : place;
    places.resize(place);
}

QmDbEntity* QmSelSet::Walk() {
    while (walk < places.size())
        if (QmDbEntity* entity = places[walk++]) return entity;
    return nullptr;
}

void QmSelSet::DropDeleted() {
    for (QmDbEntity*& entity : places)
        if (entity && entity->id == 0) {
            entity = nullptr;
            --count;
            ++version;
        }
    CloseGaps();
    std::erase_if(grips, [](const QmGrip& grip) { return grip.entity->id == 0; });
}

bool QmSelSet::InStretchWindow(const CGePoint& point) const {
    return std::any_of(stretch_windows.begin(), stretch_windows.end(),
                       [&](const CGeRect& r) { return r.ContainsPoint(point); });
}

/* Selecting in a block. */

void QmDbBlock::FireSelection(bool added, int32_t changed, QmDbEntity* entity) {
    HostEvents.Selection.Fire(drawing, this, added, changed, entity, static_cast<int32_t>(selection.GetCount()));
}

void QmDbBlock::UnselectAll() {
    const uint32_t before = selection.GetCount();
    selection.Clear();
    if (selection.GetCount() != before) FireSelection(false, 0, nullptr);
}

bool QmDbBlock::SelectEntity(QmDbEntity* entity, bool select) {
    // Only its own entities take their leave of the selection before they are deleted.
    if (entity->block != this || !selection.AddRemove(entity, select)) return false;
    selection.BuildGrips();
    FireSelection(select, 1, entity);
    return true;
}

template <class Test>
uint32_t QmDbBlock::SelectWhere(Test test) {
    UnselectAll();
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext())
        if (test(*entity)) selection.AddRemove(entity, true);
    FireSelection(true, 0, nullptr);
    return selection.GetCount();
}

uint32_t QmDbBlock::SelectAll() {
    return SelectWhere([](const QmDbEntity&) { return true; });
}

uint32_t QmDbBlock::SelectCurrentLayer() {
    return SelectWhere([this](const QmDbEntity& entity) { return entity.layer == drawing->layers->active; });
}

void QmDbBlock::SelectPicked(const std::vector<QmDbEntity*>& picked, bool toggle) {
    const bool adds = !(Options->pick_add && toggle);
    if (!Options->pick_add && !toggle) UnselectAll();
    int32_t changed = 0;
    QmDbEntity* last = nullptr;
    for (QmDbEntity* const entity : picked) {
        if (!selection.AddRemove(entity, adds)) continue;
        ++changed;
        last = entity;
    }
    if (!changed) return;
    selection.BuildGrips();
    FireSelection(adds, changed, changed == 1 ? last : nullptr);
}
