/*
 * Takes edits of a block back and makes them again. An editor keeps old values in a step, changes
 * the entities and passes the step to RecordUndo, which finishes it and pushes it on the stack.
 * Applying a step swaps stored and present values, so one step serves both directions. The
 * versions noted when the step is finished or applied show whether an entity has been changed in
 * between, and then the step falls back on its edit function or its grip drags.
 */
#include "database/undo.h"

#include "database/block.h"
#include "database/drawing.h"
#include "foundation/temporary.h"

#include <algorithm>
#include <utility>

/* Steps. */

void QmUndoStep::Keep(QmDbEntity& entity) {
    Change& change = changed.emplace_back(Change{&entity, nullptr});
    // The change is listed even without a value, so that `edit` can still reach the entity. The
    // value that crosses the limit is itself still kept.
    if (kept > MaxKept) return;
    change.value = entity.TakeValue();
    if (change.value) kept += change.value->GetSize();
}

void QmUndoStep::DropLastKept() {
    if (changed.back().value) kept -= changed.back().value->GetSize();
    changed.pop_back();
}

void QmUndoStep::DropValues() {
    for (Change& change : changed) change.value.reset();
    kept = 0;
}

static bool IsDeleted(const QmDbEntity* entity) { return entity->id == 0; }
static bool IsOfDeleted(const QmUndoStep::Change& change) { return IsDeleted(change.entity); }

bool QmUndoStep::HasDeleted() const {
    return std::any_of(appeared.begin(), appeared.end(), IsDeleted) ||
           std::any_of(vanished.begin(), vanished.end(), IsDeleted) ||
           std::any_of(changed.begin(), changed.end(), IsOfDeleted);
}

bool QmUndoStep::DropDeleted() {
    // Undoing would erase the new pieces without bringing back what they replaced. If a trimmed
    // line is deleted while its two pieces remain, the step is given up.
    if (std::erase_if(vanished, IsDeleted) && !appeared.empty()) return false;
    std::erase_if(appeared, IsDeleted);
    std::erase_if(changed, IsOfDeleted);
    return !IsEmpty();
}

void QmUndoStep::Finish() {
    const auto is_gone = [](const QmDbEntity* entity) { return entity->IsGone(); };
    std::erase_if(vanished, is_gone);
    std::erase_if(changed, [=](const Change& change) { return is_gone(change.entity); });
    // What was erased in a block that has been exploded is to stay so.
    std::erase_if(appeared, [=](const QmDbEntity* entity) { return is_gone(entity) || entity->IsErased(); });
    for (Change& change : changed) {
        change.version = change.entity->version;
        change.vertices = change.entity->CountVertices();
        // With an `edit` the whole value stays. Otherwise it is reduced against the finished
        // entity, and its size is taken off and added again to keep the sum right.
        if (edit || !change.value) continue;
        kept -= change.value->GetSize();
        change.entity->KeepDifference(*change.value);
        kept += change.value->GetSize();
    }
}

void QmUndoStep::Change::Swap() {
    if (!value) return;
    entity->SwapValue(*value);
    // Noted anew, so that the next Apply compares with the state this swap has left.
    version = entity->version;
    vertices = entity->CountVertices();
    if (entity->bounds_hatch) entity->block->NotifyHatchBoundary(*entity);
    entity->Changed();
}

void QmUndoStep::Change::PutGrips(bool redo) {
    // The old value would also undo what came in between, so from here on this change works by its
    // drags alone.
    value.reset();
    for (size_t i = 0; i < drags.size() && !entity->IsGone(); ++i) {
        // Undo goes backwards: of three drags it puts back 2, 1, 0. A host may delete the entity
        // on the way, which ends the loop.
        const Drag& drag = drags[redo ? i : drags.size() - 1 - i];
        entity->EditFinite([&] {
            return redo ? entity->PutGrip(drag.grip, drag.to, drag.to_angle, true)
                        : entity->PutGrip(drag.grip, drag.from, drag.from_angle, true);
        });
    }
}

void QmUndoStep::Apply(bool redo) {
    // The host hears of each, and may delete others.
    const auto erase = [](std::vector<QmDbEntity*>& entities, bool on) {
        // What somebody has erased without a step must not come back with this one.
        if (on) std::erase_if(entities, [](const QmDbEntity* entity) { return entity->IsErased(); });
        for (QmDbEntity* entity : entities)
            if (!entity->IsGone()) entity->SetErased(on);
    };
    erase(appeared, !redo);
    erase(vanished, redo);
    for (Change& change : changed) {
        QmDbEntity& entity = *change.entity;
        if (entity.IsGone()) continue;
        if (change.value && change.version == entity.version) {
            change.Swap();
        } else if (edit) {
            // The entity has changed since, or its value was dropped for size; the edit function
            // does the work instead.
            change.value.reset();
            entity.EditFinite([&] { edit(entity, !redo); });
            change.version = entity.version;
        } else if (change.vertices == entity.CountVertices()) {
            // With as many vertices as before, the grip numbers still fit. With another count the
            // entity is left as it is.
            change.drags.empty() ? change.Swap() : change.PutGrips(redo);
        }
    }
}

/* The stack. */

void QmUndoStack::Push(QmUndoStep step) {
    steps.resize(done);
    if (steps.size() == MaxSteps) steps.erase(steps.begin());
    steps.push_back(std::move(step));
    done = steps.size();

    size_t kept = 0;
    // Adds up from the newest step back. With 100 MiB in each of three steps, the oldest brings
    // the sum to 300, over the limit of 256, and loses its values if it has an `edit` to replace
    // them.
    for (size_t i = done; i-- > 0;) {
        kept += steps[i].kept;
        if (kept > QmUndoStep::MaxKept && steps[i].edit) steps[i].DropValues();
    }
}

bool QmUndoStack::Apply(bool redo) {
    if (!open || done == (redo ? steps.size() : 0)) return false;
    // Now steps[done] is the right step in both directions: with 3 done, undo takes index 2, and a
    // redo after it takes index 2 again.
    if (!redo) --done;
    // Its place stays, while other steps may go with what a host deletes.
    QmUndoStep step = std::exchange(steps[done], {});
    {
        // What the host does in answer is not recorded as a new step, and an undo from within is
        // refused.
        const KwTemporary closed(open, false);
        step.Apply(redo);
    }
    if (step.HasDeleted() && !step.DropDeleted()) {
        // The count is right without a correction: undo has already lowered it, and redo has not
        // raised it yet.
        steps.erase(steps.begin() + static_cast<std::ptrdiff_t>(done));
    } else {
        steps[done] = std::move(step);
        if (redo) ++done;
    }
    return true;
}

void QmUndoStack::DropDeleted() {
    // Backwards, so that erasing does not shift the steps still to be looked at.
    for (size_t i = steps.size(); i-- > 0;) {
        if (!steps[i].HasDeleted() || steps[i].DropDeleted()) continue;
        steps.erase(steps.begin() + static_cast<std::ptrdiff_t>(i));
        // Takes off 1 just for a step that was done: with 3 done, erasing index 1 leaves 2,
        // erasing index 4 leaves 3.
        done -= i < done;
    }
}

/* The block. */

void QmDbBlock::RecordUndo(QmUndoStep step) {
    if (!IsRecording()) return;
    step.Finish();
    // Finish may have emptied the step, for example when the edit erased again what it had made.
    if (!step.IsEmpty()) undo.Push(std::move(step));
}

bool QmDbBlock::Undo() {
    if (!undo.Apply(false)) return false;
    UnselectAll();
    drawing->RegenViews();
    return true;
}

bool QmDbBlock::Redo() {
    if (!undo.Apply(true)) return false;
    // What is selected may have moved.
    undo.HasReshaped() ? UnselectAll() : selection.BuildGrips();
    drawing->RegenViews();
    return true;
}
