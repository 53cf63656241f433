// undo.h: the steps that can be undone in a block.
#pragma once

#include "geometry/point.h"

#include <cstdint>
#include <memory>
#include <vector>

class QmDbBlock;
class QmDbEntity;

/// One entity that the edit in progress has touched.
struct QmUndoData {
    QmDbEntity* entity;
    int32_t grip = 0;
    CGePoint old_point, new_point;
    double old_value = 0, new_value = 0;
};

class QmUndoCmd {
public:
    std::vector<QmDbEntity*> entities;

    virtual ~QmUndoCmd() = default;
    /// Takes the edit back, or with `redo` makes it again.
    virtual void Apply(QmDbBlock& block, bool redo) = 0;
    virtual uint32_t GetDataSize() const { return 0; }
};

class QmUndoStack {
public:
    static constexpr size_t MaxSteps = 100;

    /// Clear while a step is applied: then nothing is recorded.
    bool open = true;
    std::vector<QmUndoData> pending;

    /// Steps that could still be redone go, and beyond 100 the oldest.
    void Push(std::unique_ptr<QmUndoCmd> step);
    void Clear();
    bool IsEmpty() const { return steps.empty(); }

private:
    std::vector<std::unique_ptr<QmUndoCmd>> steps;
    /// How many of the steps are done; the others can be redone.
    size_t done = 0;
};
