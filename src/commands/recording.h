// recording.h: when the edits of a block can be undone.
#pragma once

#include "database/block_table.h"
#include "database/drawing.h"
#include "foundation/handle.h"
#include "foundation/temporary.h"
#include "view/window.h"

#include <utility>

/// For the block of an entity, even if the window shows another one by now.
inline void CmdRecord(QmDbBlock& block, QmUndoStep step) {
    const KwTemporary records(block.recording_undo, true);
    block.RecordUndo(std::move(step));
}

/// While one lives, what is drawn in the block that the window shows can be undone. A command in another window may run
/// meanwhile, and end first: then the block goes on recording.
class QmUndoRecording {
public:
    explicit QmUndoRecording(QmWindow& window) : window(window) { Follow(); }
    ~QmUndoRecording() { Set(before); }

    /// The window may show another block by now.
    void Follow() {
        const QmDbBlock* const block = window.GetBlock();
        if (block && block->id == block_id && KwToHandle(block->drawing) == drawing) return;
        Set(before);
        drawing = block ? KwToHandle(block->drawing) : nullptr;
        block_id = block ? block->id : 0;
        before = block && block->recording_undo;
        Set(true);
    }

private:
    QmWindow& window;
    void* drawing = nullptr;
    uint64_t block_id = 0;
    bool before = false;

    void Set(bool on) const {
        const QmDrawing* const owner = KwFromHandle<QmDrawing>(drawing, SignDrawing);
        if (auto* const block = owner ? owner->blocks->FindRecord(block_id) : nullptr) block->recording_undo = on;
    }
};
