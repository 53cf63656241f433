#include "commands/pick.h"

#include "database/drawing.h"

void QmPickCommand::BeginPicking() {
    GetSpace().UnselectAll();
    hides_crosshair = hides_snaps = true;
    ViewWndRedraw(window);
}

QmDbEntity* QmPickCommand::FindPicked() const {
    QmDbEntity* const entity = picked.Find();
    return entity && !entity->IsErased() && entity->block == window.GetBlock() ? entity : nullptr;
}

void QmPickCommand::Finish() {
    EndPicking();
    if (QmDbBlock* const block = window.GetBlock()) block->UnselectAll();
    if (!window.HasFocus()) ViewWndSetFocus(window);
}

void QmPickCommand::Select(QmDbEntity* entity, bool on) {
    GetSpace().SelectEntity(entity, on);
    if (QmDbBlock* const block = window.GetBlock()) block->selection.grips.clear();
    ViewWndRedraw(window);
}

void QmPickCommand::Show(const std::vector<QmDbEntity*>& changed) {
    for (QmDbEntity* entity : changed)
        if (!entity->IsGone()) entity->GetDrawing()->RegenViews(*entity);
    ViewWndRedraw(window);
}
