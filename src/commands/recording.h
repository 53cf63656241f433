// recording.h: when the edits of a block can be undone.
#pragma once

#include "database/block_table.h"
#include "database/drawing.h"
#include "foundation/handle.h"
#include "foundation/temporary.h"
#include "view/window.h"

#include <algorithm>
#include <utility>

/// For the block of an entity, even if the window shows another one by now.
inline void CmdRecord(QmDbBlock& block, QmUndoStep step) {
    const KwTemporary records(block.recording_undo, 1);
    block.RecordUndo(std::move(step));
}

/// While one lives, what is drawn in the block that the window shows can be undone. Others may live for other windows, and
/// end in any order.
class QmUndoRecording {
public:
    explicit QmUndoRecording(QmWindow& window) : window(window) { Follow(); }
    ~QmUndoRecording() { Count(-1); }
    QmUndoRecording(const QmUndoRecording&) = delete;

    /// The window may show another block by now.
    void Follow() {
        const QmDbBlock* const block = window.GetBlock();
        if (block && block->id == block_id && KwToHandle(block->drawing) == drawing) return;
        Count(-1);
        drawing = block ? KwToHandle(block->drawing) : nullptr;
        block_id = block ? block->id : 0;
        Count(1);
    }

private:
    QmWindow& window;
    void* drawing = nullptr;
    uint64_t block_id = 0;

    void Count(int32_t more) const {
        const QmDrawing* const owner = KwFromHandle<QmDrawing>(drawing, SignDrawing);
        // The drawing may have been read anew, and its blocks know nothing of those who live.
        if (auto* const block = owner ? owner->blocks->FindRecord(block_id) : nullptr)
            block->recording_undo = std::max(block->recording_undo + more, 0);
    }
};
