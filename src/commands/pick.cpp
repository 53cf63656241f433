/*
 * Keeps track of the block in which the user picks entities, so that its selection can be cleared
 * later. BeginPicking notes the block, Select follows when the window shows another one, and
 * Finish unselects in the block noted last.
 */
#include "commands/pick.h"

#include "database/drawing.h"

void QmPickCommand::BeginPicking() {
    space = KwToHandle(&GetSpace());
    Unselect();
    hides_crosshair = hides_snaps = true;
    ViewWndRedraw(window);
}

QmDbEntity* QmPickCommand::FindPicked() const {
    QmDbEntity* const entity = picked.Find();
    return entity && !entity->IsErased() && entity->block == window.GetBlock() ? entity : nullptr;
}

void QmPickCommand::Finish() {
    EndPicking();
    Unselect();
    if (!window.HasFocus()) ViewWndSetFocus(window);
}

void QmPickCommand::Unselect() const {
    // Looked up by handle, since the block may be gone by now.
    if (auto* const picked_in = KwFromHandle<QmDbTableRecord>(space, TagRecord))
        static_cast<QmDbBlock*>(picked_in)->UnselectAll();
}

void QmPickCommand::Select(QmDbEntity* entity, bool on) {
    // The old block loses its selection before the new one is noted.
    if (void* const shown = KwToHandle(&GetSpace()); shown != space) {
        Unselect();
        space = shown;
    }
    GetSpace().SelectEntity(entity, on);
    if (QmDbBlock* const block = window.GetBlock()) block->selection.grips.clear();
    ViewWndRedraw(window);
}

void QmPickCommand::Show(const std::vector<QmDbEntity*>& changed) {
    for (QmDbEntity* entity : changed)
        if (!entity->IsGone()) entity->GetDrawing()->RegenViews(*entity);
    ViewWndRedraw(window);
}
