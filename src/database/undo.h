// undo.h: the steps that can be undone in a block.
//
// Whoever edits tells what has been done when the edit is complete, and need not ask whether the block records:
//     block.RecordUndo({.appeared = {piece1, piece2}, .vanished = {trimmed}});
//
//     QmUndoStep step;
//     step.Keep(*polyline);  // before it is changed in place: by a grip, or by a vertex more or less
//     polyline->PutGrip(3, to, 0, true);
//     block.RecordUndo(std::move(step));
#pragma once

#include "database/entity.h"
#include "geometry/point.h"

#include <functional>
#include <memory>
#include <vector>

/// What one edit has done.
struct QmUndoStep {
    /// In bytes. What a step keeps beyond that, and older steps when all together have more, is taken back by `edit`.
    static constexpr size_t MaxKept = size_t{1} << 28;

    /// Where a grip was dragged from and to.
    struct Drag {
        int32_t grip;
        CGePoint from, to;
        double from_angle, to_angle;
    };
    struct Change {
        QmDbEntity* entity;
        /// From before the edit; once that is undone, from behind it.
        std::unique_ptr<QmEntValue> value;
        /// Of the entity as the edit, or undoing it, has left it.
        uint32_t version = 0;
        size_t vertices = 0;
        /// When something that no step knows of has come between, only these are put back.
        std::vector<Drag> drags;

        void Swap();
        void PutGrips(bool redo);
    };

    /// New entities, and those that are erased.
    std::vector<QmDbEntity*> appeared, vanished;
    std::vector<Change> changed;
    /// Changes one of them again, or `back`. Only their old values are exact; but these would undo as well what no step
    /// knows of, and are not used for an entity to which such a thing has happened.
    std::function<void(QmDbEntity& entity, bool back)> edit;
    size_t kept = 0;

    void Keep(QmDbEntity& entity);
    /// The last one stays as it is after all.
    void DropLastKept();
    void DropValues();

    bool IsEmpty() const { return appeared.empty() && vanished.empty() && changed.empty(); }
    /// Whether it knows an entity that is about to be deleted: one whose id is 0.
    bool HasDeleted() const;
    /// Lets go of them. False when the step has no sense without them: nothing is left, or one had made room for others.
    bool DropDeleted();
    /// The edit is complete.
    void Finish();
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
    /// Whether the last step that was done has dragged grips or changed vertices.
    bool HasReshaped() const { return done && !steps[done - 1].changed.empty() && !steps[done - 1].edit; }
    /// Forgets what is about to be deleted.
    void DropDeleted();

private:
    std::vector<QmUndoStep> steps;
    /// How many of the steps are done; the others can be redone.
    size_t done = 0;
};
