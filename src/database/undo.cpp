#include "database/undo.h"

void QmUndoStack::Push(std::unique_ptr<QmUndoCmd> step) {
    steps.resize(done);
    if (steps.size() == MaxSteps) steps.erase(steps.begin());
    steps.push_back(std::move(step));
    done = steps.size();
}

void QmUndoStack::Clear() {
    steps.clear();
    pending.clear();
    done = 0;
}
