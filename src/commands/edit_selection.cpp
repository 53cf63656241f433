/*
 * Changes the selected entities of a block, and draws what a change would give while the mouse
 * moves. Moving, scaling, rotating and mirroring are each described by one QmSelEdit, which
 * TransformSelection applies for good and PreviewSelection applies for the picture, so that both
 * show the same result. Erasing, exploding and transforming gather what they did in one QmUndoStep
 * during the loop over the selection, and record it when the loop is over. The selection is
 * emptied or replaced only after such a loop, because the loop walks through it.
 */
#include "commands/edit_selection.h"

#include "commands/preview.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/options.h"

#include <functional>

/* Erasing and exploding. */

void CmdEraseSelection(QmDbBlock& block, QmUndoStep step) {
    // An erased entity is only marked, and its pointer goes to the undo step, which needs it to
    // bring the entity back. The step comes from the caller and may hold other changes already;
    // then one undo takes back all of them together.
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.SetErased(true);
        if (entity.bounds_hatch) block.NotifyHatchBoundary(entity);
        step.vanished.push_back(&entity);
    });
    block.RecordUndo(std::move(step));
    block.UnselectAll();
}

void CmdExplodeSelection(QmDbBlock& block) {
    QmUndoStep step;
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        // The parts of all exploded entities gather in step.appeared. An entity that cannot be
        // exploded is neither erased nor recorded: if one of three refuses, two are in
        // step.vanished.
        if (!entity.Explode(step.appeared)) return;
        entity.SetErased(true);
        step.vanished.push_back(&entity);
    });
    block.RecordUndo(std::move(step));
    block.drawing->RegenViews();
    block.UnselectAll();
}

/* Moving and the like. */

/// The same for the edit and for the picture of it that follows the mouse.
struct QmSelEdit {
    // With `back` it does the reverse. The undo step keeps this function, so it must hold its
    // values by copy and not refer to anything of the command that made it.
    std::function<void(QmDbEntity& entity, bool back)> apply;
    /// Tells the host what was done.
    std::function<void(QmDbEntity& entity, int32_t preview)> tell;
    /// The host hears of copies as of new entities.
    bool announces_copies = false;
};

// Back is the opposite way: (3, -4) becomes (-3, 4). Of the four edits only this one has its
// copies announced as new entities.
static QmSelEdit MakeMove(const CGePoint& by) {
    return {[=](auto& entity, bool back) { entity.Move(back ? by * -1 : by); },
            [=](auto& entity, int32_t preview) { HostEvents.EntMove.FireAnyway(&entity, by.x, by.y, preview); }, true};
}
static QmSelEdit MakeScale(const CGePoint& base, double factor) {
    const auto scale = [=](QmDbEntity& entity, bool back) {
        // A factor of 4 is taken back by 0.25. The factor must not be 0, which has no reverse.
        const double by = back ? 1 / factor : factor;
        entity.Scale(base, by, by);
    };
    return {scale, [=](auto& entity, int32_t preview) {
                HostEvents.EntScale.FireAnyway(&entity, base.x, base.y, factor, preview);
            }};
}
static QmSelEdit MakeRotation(const CGePoint& base, double angle) {
    return {[=](auto& entity, bool back) { entity.Rotate(base, back ? -angle : angle); },
            [=](auto& entity, int32_t preview) {
                HostEvents.EntRotate.FireAnyway(&entity, base.x, base.y, angle, preview);
            }};
}
// Mirroring twice at the same line gives the first state again, so the direction does not matter
// here.
static QmSelEdit MakeMirror(const CGeLine& line) {
    const CGePoint a = line.start, b = line.end;
    return {
        [=](auto& entity, bool) { entity.Mirror(a, b); },
        [=](auto& entity, int32_t preview) { HostEvents.EntMirror.FireAnyway(&entity, a.x, a.y, b.x, b.y, preview); }};
}

// Grips belong to the block that the active view shows, which need not be the one that was edited.
// There may be no active view, or none with a block.
static void BuildShownGrips(const QmDrawing& drawing) {
    const auto* view = drawing.views->GetActive();
    if (view && view->block) view->block->selection.BuildGrips();
}

/// False, and nothing changed, when it leads beyond what numbers can hold. The value from before may be known already.
static bool Apply(const QmSelEdit& edit, QmDbEntity& entity, const QmEntValue* before) {
    // Without a value from before, EditFinite has to guard the edit itself. With one, the value
    // that the undo step holds serves for going back, too: scaling a coordinate of 1e200 by 1e200
    // gives infinity, and PutValue restores the entity.
    if (!before) return entity.EditFinite([&] { edit.apply(entity, false); });
    edit.apply(entity, false);
    if (entity.IsFinite()) return true;
    entity.PutValue(*before);
    return false;
}

// Without `copy` the members themselves change, and their old values go to step.changed. With it
// the members stay as they are, and their changed clones go to step.appeared.
static void TransformSelection(QmDbBlock& block, const QmSelEdit& edit, bool copy, bool select_copies) {
    QmUndoStep step;
    step.edit = edit.apply;
    std::vector<QmDbEntity*> changed;
    changed.reserve(block.selection.GetCount());
    if (!copy && block.IsRecording()) step.changed.reserve(block.selection.GetCount());
    block.selection.ForEachEdited([&](QmDbEntity& member) {
        QmDbEntity* entity = &member;
        const QmEntValue* before = nullptr;
        if (copy) {
            // A member that cannot be cloned is left out, and the others go on.
            entity = member.CloneTransformed(&block, nullptr);
            if (!entity) return;
            if (edit.announces_copies) block.NotifyEntityAdded(entity);
        } else if (block.IsRecording()) {
            // The value must be kept before Apply changes the entity. The pointer to it is used
            // only in this pass of the loop, before the next one is added.
            step.Keep(*entity);
            before = step.changed.back().value.get();
        }
        // The host hears only of an edit that succeeded; 0 says that it is a real one, where the
        // preview passes 1.
        if (Apply(edit, *entity, before) && HostEvents.enabled) edit.tell(*entity, 0);
        changed.push_back(entity);
    });
    block.drawing->RegenViews(changed);
    // Copied, not moved, since the list is needed once more below to select the copies.
    if (copy) step.appeared = changed;
    block.RecordUndo(std::move(step));

    // With unselect_after nothing stays selected, even if copies were to be. Without it, copies
    // replace their originals in the selection when select_copies is set; else the originals stay
    // selected.
    if (Options->unselect_after || select_copies) block.UnselectAll();
    if (!Options->unselect_after && select_copies && copy)
        for (QmDbEntity* entity : changed) block.selection.AddRemove(entity, true);
    // Last, because the grips follow from the selection as it has become.
    BuildShownGrips(*block.drawing);
}

void CmdMoveSelection(QmDbBlock& block, const CGePoint& by, bool copy, bool select_copies) {
    TransformSelection(block, MakeMove(by), copy, select_copies);
}
void CmdScaleSelection(QmDbBlock& block, const CGePoint& base, bool copy, bool select_copies, double factor) {
    TransformSelection(block, MakeScale(base, factor), copy, select_copies);
}
void CmdRotateSelection(QmDbBlock& block, const CGePoint& base, bool copy, bool select_copies, double angle) {
    TransformSelection(block, MakeRotation(base, angle), copy, select_copies);
}
void CmdMirrorSelection(QmDbBlock& block, const CGeLine& line, bool copy, bool select_copies) {
    TransformSelection(block, MakeMirror(line), copy, select_copies);
}

// Stretching makes no QmSelEdit: each entity is edited, told of and drawn anew by itself, with
// EditFinite around it all.
void CmdStretchSelection(QmDbBlock& block, const CGePoint& by) {
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.EditFinite([&] {
            return entity.TellOf([&] {
                entity.Stretch(by);
                return true;
            });
        });
        block.drawing->RegenViews(entity);
    });
    if (Options->unselect_after) block.UnselectAll();
    BuildShownGrips(*block.drawing);
}

void CmdSetSelectionColor(QmDbBlock& block, uint32_t value) {
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.SetColor(value);
        block.drawing->RegenViews(entity);
    });
    // Only the option ends the selection here, so otherwise the same entities can be changed
    // further.
    if (Options->unselect_after) block.UnselectAll();
}

/* What follows the mouse. */

static void PreviewSelection(QmDbBlock& block, const QmSelEdit& edit, HDC dc, const CDorvaView& view) {
    // The picture is built in a copy, as the given view must stay unchanged.
    CDorvaView shown(view);
    {
        // The inner braces end the preview before anything is drawn to the screen; DrawDrag then
        // needs only what was gathered in `shown`.
        const QmPreview preview(block);
        block.selection.ForEachEdited([&](QmDbEntity& entity) {
            preview.Show(shown, entity, [&] {
                preview.Edit([&] { edit.apply(entity, false); });
                // `tell` may be empty, as it is for stretching, and calling an empty std::function
                // would throw.
                if (preview.tells_host && edit.tell) edit.tell(entity, 1);
                return true;
            });
        });
    }
    shown.DrawDrag(dc);
}

void CmdMoveDragPreview(QmDbBlock& block, const CGePoint& by, HDC dc, const CDorvaView& view) {
    PreviewSelection(block, MakeMove(by), dc, view);
}
void CmdScaleDragPreview(QmDbBlock& block, const CGePoint& base, double factor, HDC dc, const CDorvaView& view) {
    PreviewSelection(block, MakeScale(base, factor), dc, view);
}
void CmdRotateDragPreview(QmDbBlock& block, const CGePoint& base, double angle, HDC dc, const CDorvaView& view) {
    PreviewSelection(block, MakeRotation(base, angle), dc, view);
}
void CmdMirrorDragPreview(QmDbBlock& block, const CGeLine& line, HDC dc, const CDorvaView& view) {
    PreviewSelection(block, MakeMirror(line), dc, view);
}
void CmdStretchDragPreview(QmDbBlock& block, const CGePoint& by, HDC dc, const CDorvaView& view) {
    PreviewSelection(block, {[=](QmDbEntity& entity, bool) { entity.Stretch(by); }, {}}, dc, view);
}

/* The order in which they are drawn. */

static void ReorderSelection(QmDbBlock& block, const std::function<void(QmDbEntity&)>& move) {
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        move(entity);
        // Set inside the loop, so that a drawing with nothing selected does not count as modified.
        block.drawing->modified = true;
    });
    block.UnselectAll();
    block.drawing->RegenViews();
}

void CmdSelectionToFront(QmDbBlock& block) {
    // What is last in the list lies on top. If the loop meets A and then B, both end at the tail
    // as A, B, with B uppermost.
    ReorderSelection(block, [&](QmDbEntity& entity) { block.entities.MoveToTail(&entity); });
}
void CmdSelectionToBack(QmDbBlock& block) {
    ReorderSelection(block, [&](QmDbEntity& entity) { block.entities.MoveToHead(&entity); });
}
void CmdSelectionAbove(QmDbBlock& block, QmDbEntity& other) {
    ReorderSelection(block, [&](QmDbEntity& entity) { block.entities.MoveAfter(&entity, &other); });
}
void CmdSelectionUnder(QmDbBlock& block, QmDbEntity& other) {
    // Each one is put directly before the other entity: A and then B give A, B, other, so they
    // keep their order.
    ReorderSelection(block, [&](QmDbEntity& entity) { block.entities.MoveBefore(&entity, &other); });
}
