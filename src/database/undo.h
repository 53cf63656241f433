// undo.h: the steps that can be undone in a block.
//
// Whoever edits tells what has been done when the edit is complete, and never asks whether the block records:
//     block.RecordUndo({.appeared = {piece1, piece2}, .vanished = {trimmed}});
//
//     QmUndoStep step;
//     step.Keep(*polyline);  // before it is changed in place: by a grip, or by a vertex more or less
//     polyline->PutGrip(3, to, 0, true);
//     block.RecordUndo(std::move(step));
#pragma once

#include "database/entity.h"

#include <functional>
#include <memory>
#include <vector>

/// What one edit has done.
struct QmUndoStep {
    struct Change {
        QmDbEntity* entity;
        /// From before the edit; once that is undone, from behind it.
        std::unique_ptr<QmEntValue> value;
    };

    /// New entities, and those that are erased.
    std::vector<QmDbEntity*> appeared, vanished;
    std::vector<Change> changed;

    void Keep(const QmDbEntity& entity) { changed.push_back({const_cast<QmDbEntity*>(&entity), entity.TakeValue()}); }
    bool IsEmpty() const { return appeared.empty() && vanished.empty() && changed.empty(); }
    /// Takes the edit back, or with `redo` makes it again.
    void Apply(bool redo);
};

class QmUndoStack {
public:
    static constexpr size_t MaxSteps = 100;

    /// Clear while a step is applied: then nothing is recorded.
    bool open = true;

    /// Steps that could still be redone go, and beyond 100 the oldest.
    void Push(QmUndoStep step);
    /// Takes the last step back, or makes the next one again. False when there is none.
    bool Apply(bool redo);
    void Clear();

private:
    std::vector<QmUndoStep> steps;
    /// How many of the steps are done; the others can be redone.
    size_t done = 0;
};
