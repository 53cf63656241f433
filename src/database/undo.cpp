#include "database/undo.h"

#include "database/block.h"
#include "database/drawing.h"

void QmUndoStep::Apply(bool redo) {
    for (QmDbEntity* entity : appeared) entity->SetErased(!redo);
    for (QmDbEntity* entity : vanished) entity->SetErased(redo);
    for (Change& change : changed) {
        if (!change.value) continue;
        change.entity->SwapValue(*change.value);
        change.entity->Reshaped();
    }
}

void QmUndoStack::Push(QmUndoStep step) {
    steps.resize(done);
    if (steps.size() == MaxSteps) steps.erase(steps.begin());
    steps.push_back(std::move(step));
    done = steps.size();
}

bool QmUndoStack::Apply(bool redo) {
    if (!open || done == (redo ? steps.size() : 0)) return false;
    if (!redo) --done;
    open = false;
    steps[done].Apply(redo);
    open = true;
    if (redo) ++done;
    return true;
}

void QmUndoStack::Clear() {
    steps.clear();
    done = 0;
}

void QmDbBlock::RecordUndo(QmUndoStep step) {
    if (recording_undo && undo.open && !step.IsEmpty()) undo.Push(std::move(step));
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
    selection.BuildGrips();
    drawing->RegenViews();
    return true;
}
