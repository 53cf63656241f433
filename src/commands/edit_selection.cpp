// edit_selection.cpp: what is done to all selected entities at once.
#include "database/block.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/options.h"

#include <functional>

/* Erasing and exploding. */

void QmDbBlock::EraseSelection() {
    QmUndoStep step;
    selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.SetErased(true);
        if (entity.bounds_hatch) NotifyHatchBoundary(entity);
        step.vanished.push_back(&entity);
    });
    RecordUndo(std::move(step));
    UnselectAll();
}

void QmDbBlock::ExplodeSelection() {
    QmUndoStep step;
    selection.ForEachEdited([&](QmDbEntity& entity) {
        if (!entity.Explode(step.appeared)) return;
        entity.SetErased(true);
        step.vanished.push_back(&entity);
    });
    RecordUndo(std::move(step));
    drawing->RegenViews();
    UnselectAll();
}

/* Moving and the like. */

struct QmSelEdit {
    std::function<void(QmDbEntity& entity, bool back)> apply;
    /// Tells the host what was done.
    std::function<void(QmDbEntity& entity)> tell;
    /// The host hears of copies as of new entities.
    bool announces_copies = false;
};

static void BuildShownGrips(const QmDrawing& drawing) {
    const auto* view = drawing.views->GetActive();
    if (view && view->block) view->block->selection.BuildGrips();
}

void QmDbBlock::TransformSelection(const QmSelEdit& edit, bool copy, bool select_copies) {
    QmUndoStep step;
    step.edit = edit.apply;
    std::vector<QmDbEntity*> changed;
    selection.ForEachEdited([&](QmDbEntity& member) {
        QmDbEntity* entity = &member;
        if (copy) {
            entity = member.CloneTransformed(this, nullptr);
            if (!entity) return;
            if (edit.announces_copies) NotifyEntityAdded(entity);
        } else if (IsRecording()) {
            step.Keep(*entity);
        }
        if (entity->EditFinite([&] { edit.apply(*entity, false); })) edit.tell(*entity);
        changed.push_back(entity);
    });
    for (QmDbEntity* entity : changed) drawing->RegenViews(*entity);
    if (copy) step.appeared = changed;
    RecordUndo(std::move(step));

    if (Options->unselect_after || select_copies) UnselectAll();
    if (!Options->unselect_after && select_copies && copy)
        for (QmDbEntity* entity : changed) selection.AddRemove(entity, true);
    BuildShownGrips(*drawing);
}

void QmDbBlock::MoveSelection(const CGePoint& by, bool copy, bool select_copies) {
    TransformSelection({[=](auto& entity, bool back) { entity.Move(back ? by * -1 : by); },
                        [=](auto& entity) { HostEvents.EntMove.Fire(&entity, by.x, by.y, 0); }, true},
                       copy, select_copies);
}

void QmDbBlock::ScaleSelection(const CGePoint& base, bool copy, bool select_copies, double factor) {
    const auto scale = [=](QmDbEntity& entity, bool back) {
        const double by = back ? 1 / factor : factor;
        entity.Scale(base, by, by);
    };
    TransformSelection({scale, [=](auto& entity) { HostEvents.EntScale.Fire(&entity, base.x, base.y, factor, 0); }},
                       copy, select_copies);
}

void QmDbBlock::RotateSelection(const CGePoint& base, bool copy, bool select_copies, double angle) {
    TransformSelection({[=](auto& entity, bool back) { entity.Rotate(base, back ? -angle : angle); },
                        [=](auto& entity) { HostEvents.EntRotate.Fire(&entity, base.x, base.y, angle, 0); }},
                       copy, select_copies);
}

void QmDbBlock::MirrorSelection(const CGeLine& line, bool copy, bool select_copies) {
    const CGePoint a = line.start, b = line.end;
    TransformSelection({[=](auto& entity, bool) { entity.Mirror(a, b); },
                        [=](auto& entity) { HostEvents.EntMirror.Fire(&entity, a.x, a.y, b.x, b.y, 0); }},
                       copy, select_copies);
}

void QmDbBlock::StretchSelection(const CGePoint& by) {
    selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.EditFinite([&] {
            return entity.TellOf([&] {
                entity.Stretch(by);
                return true;
            });
        });
        drawing->RegenViews(entity);
    });
    if (Options->unselect_after) UnselectAll();
    BuildShownGrips(*drawing);
}

void QmDbBlock::SetSelectionColor(uint32_t value) {
    selection.ForEachEdited([&](QmDbEntity& entity) {
        entity.SetColor(value);
        drawing->RegenViews(entity);
    });
    if (Options->unselect_after) UnselectAll();
}

/* The order in which they are drawn. */

void QmDbBlock::ReorderSelection(const std::function<void(QmDbEntity&)>& move) {
    for (QmDbEntity* entity : selection.GetMembers()) {
        move(*entity);
        drawing->modified = true;
    }
    UnselectAll();
    drawing->RegenViews();
}

void QmDbBlock::SelectionToFront() {
    ReorderSelection([this](QmDbEntity& entity) { entities.MoveToTail(&entity); });
}
void QmDbBlock::SelectionToBack() {
    ReorderSelection([this](QmDbEntity& entity) { entities.MoveToHead(&entity); });
}
void QmDbBlock::SelectionAbove(QmDbEntity& other) {
    ReorderSelection([&](QmDbEntity& entity) { entities.MoveAfter(&entity, &other); });
}
void QmDbBlock::SelectionUnder(QmDbEntity& other) {
    ReorderSelection([&](QmDbEntity& entity) { entities.MoveBefore(&entity, &other); });
}
