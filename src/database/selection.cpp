// selection.cpp: what belongs to every selection; how it is shown and edited stands with the commands.
#include "database/selection.h"

#include "database/entity.h"

#include <algorithm>

void QmSelSet::Clear() {
    for (QmDbEntity* entity : members) entity->SetFlag(EntSelected, false);
    members.clear();
    grips.clear();
    stretch_windows.clear();
}

bool QmSelSet::AddRemove(QmDbEntity* entity, bool select) {
    if (entity->IsSelected() == select) return false;
    entity->SetFlag(EntSelected, select);
    if (select)
        members.push_back(entity);
    else
        std::erase(members, entity);
    return true;
}

void QmSelSet::DropDeleted() {
    std::erase_if(members, [](const QmDbEntity* entity) { return entity->id == 0; });
    std::erase_if(grips, [](const QmGrip& grip) { return grip.entity->id == 0; });
}

bool QmSelSet::InStretchWindow(const CGePoint& point) const {
    return std::any_of(stretch_windows.begin(), stretch_windows.end(),
                       [&](const CGeRect& r) { return r.ContainsPoint(point); });
}
