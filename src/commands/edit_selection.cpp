// edit_selection.cpp: what is done to all selected entities at once, and how it looks before it is done.
#include "commands/preview.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/options.h"

#include <functional>

/* Erasing and exploding. */

void QmDbBlock::EraseSelection(QmUndoStep step) {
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

/// The same for the edit and for the picture of it that follows the mouse.
struct QmSelEdit {
    std::function<void(QmDbEntity& entity, bool back)> apply;
    /// Tells the host what was done.
    std::function<void(QmDbEntity& entity, int32_t preview)> tell;
    /// The host hears of copies as of new entities.
    bool announces_copies = false;
};

static QmSelEdit MakeMove(const CGePoint& by) {
    return {[=](auto& entity, bool back) { entity.Move(back ? by * -1 : by); },
            [=](auto& entity, int32_t preview) { HostEvents.EntMove.FireAnyway(&entity, by.x, by.y, preview); }, true};
}
static QmSelEdit MakeScale(const CGePoint& base, double factor) {
    const auto scale = [=](QmDbEntity& entity, bool back) {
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
static QmSelEdit MakeMirror(const CGeLine& line) {
    const CGePoint a = line.start, b = line.end;
    return {
        [=](auto& entity, bool) { entity.Mirror(a, b); },
        [=](auto& entity, int32_t preview) { HostEvents.EntMirror.FireAnyway(&entity, a.x, a.y, b.x, b.y, preview); }};
}

static void BuildShownGrips(const QmDrawing& drawing) {
    const auto* view = drawing.views->GetActive();
    if (view && view->block) view->block->selection.BuildGrips();
}

/// False, and nothing changed, when it leads beyond what numbers can hold. The value from before may be known already.
static bool Apply(const QmSelEdit& edit, QmDbEntity& entity, const QmEntValue* before) {
    if (!before) return entity.EditFinite([&] { edit.apply(entity, false); });
    edit.apply(entity, false);
    if (entity.IsFinite()) return true;
    entity.PutValue(*before);
    return false;
}

void QmDbBlock::TransformSelection(const QmSelEdit& edit, bool copy, bool select_copies) {
    QmUndoStep step;
    step.edit = edit.apply;
    std::vector<QmDbEntity*> changed;
    changed.reserve(selection.GetCount());
    if (!copy && IsRecording()) step.changed.reserve(selection.GetCount());
    selection.ForEachEdited([&](QmDbEntity& member) {
        QmDbEntity* entity = &member;
        const QmEntValue* before = nullptr;
        if (copy) {
            entity = member.CloneTransformed(this, nullptr);
            if (!entity) return;
            if (edit.announces_copies) NotifyEntityAdded(entity);
        } else if (IsRecording()) {
            step.Keep(*entity);
            before = step.changed.back().value.get();
        }
        if (Apply(edit, *entity, before) && HostEvents.enabled) edit.tell(*entity, 0);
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
    TransformSelection(MakeMove(by), copy, select_copies);
}
void QmDbBlock::ScaleSelection(const CGePoint& base, bool copy, bool select_copies, double factor) {
    TransformSelection(MakeScale(base, factor), copy, select_copies);
}
void QmDbBlock::RotateSelection(const CGePoint& base, bool copy, bool select_copies, double angle) {
    TransformSelection(MakeRotation(base, angle), copy, select_copies);
}
void QmDbBlock::MirrorSelection(const CGeLine& line, bool copy, bool select_copies) {
    TransformSelection(MakeMirror(line), copy, select_copies);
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

/* What follows the mouse. */

void QmDbBlock::PreviewSelection(const QmSelEdit& edit, HDC dc, const CDorvaView& view) {
    CDorvaView shown(view);
    {
        const QmPreview preview(*this);
        selection.ForEachEdited([&](QmDbEntity& entity) {
            preview.Show(shown, entity, [&] {
                preview.Edit([&] { edit.apply(entity, false); });
                if (preview.tells_host && edit.tell) edit.tell(entity, 1);
                return true;
            });
        });
    }
    shown.DrawDrag(dc);
}

void QmDbBlock::MoveDragPreview(const CGePoint& by, HDC dc, const CDorvaView& view) {
    PreviewSelection(MakeMove(by), dc, view);
}
void QmDbBlock::ScaleDragPreview(const CGePoint& base, double factor, HDC dc, const CDorvaView& view) {
    PreviewSelection(MakeScale(base, factor), dc, view);
}
void QmDbBlock::RotateDragPreview(const CGePoint& base, double angle, HDC dc, const CDorvaView& view) {
    PreviewSelection(MakeRotation(base, angle), dc, view);
}
void QmDbBlock::MirrorDragPreview(const CGeLine& line, HDC dc, const CDorvaView& view) {
    PreviewSelection(MakeMirror(line), dc, view);
}
void QmDbBlock::StretchDragPreview(const CGePoint& by, HDC dc, const CDorvaView& view) {
    PreviewSelection({[=](QmDbEntity& entity, bool) { entity.Stretch(by); }, {}}, dc, view);
}

/* The order in which they are drawn. */

void QmDbBlock::ReorderSelection(const std::function<void(QmDbEntity&)>& move) {
    selection.ForEachEdited([&](QmDbEntity& entity) {
        move(entity);
        drawing->modified = true;
    });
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
