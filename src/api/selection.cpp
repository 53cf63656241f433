// selection.cpp: what hosts select, and what they do to all of it.
#include "api/arguments.h"

#include "commands/edit_selection.h"
#include "morvelant.h"

/* Selecting. */

/// The block whose selection the host walks. Only compared: it may be gone.
static const QmDbBlock* WalkedBlock;

// A null entity stands for the whole block, and 0 for unselecting.
int32_t qmBlockUnselect(void* handle) { return qmBlockSelectEnt(handle, nullptr, 0); }

int32_t qmBlockSelectEnt(void* handle, void* entity, int32_t select) {
    QmDbBlock* block = AsBlock(handle);
    QmDbEntity* one = AsEntity(entity);
    // An entity that was given but not found has to stop here. It would otherwise pass for null,
    // and the whole block would be selected or unselected.
    if (!block || (entity && (!one || one->block != block))) return 0;
    if (one) {
        block->SelectEntity(one, select);
        return 1;
    }
    // This ends the walk, even one in another block; the host has to begin again with
    // qmBlockGetFirstSel.
    WalkedBlock = nullptr;
    if (select)
        block->SelectAll();
    else
        block->UnselectAll();
    return 1;
}

void* qmBlockGetFirstSel(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    if (block) block->selection.BeginWalk();
    // A bad handle stores null here, which also ends an earlier walk.
    WalkedBlock = block;
    return qmBlockGetNextSel(handle);
}

void* qmBlockGetNextSel(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    // There is one walk at a time: after one begins in block B, the next call for block A gives
    // null.
    if (!block || WalkedBlock != block) return nullptr;
    QmDbEntity* entity = block->selection.Walk();
    // Once the end is reached, further calls give null until a new walk begins.
    if (!entity) WalkedBlock = nullptr;
    return KwToHandle(entity);
}

/* Editing. */

/// Nothing is added to a drawing that is being read or written.
template <class... Reals>
static QmDbBlock* GetForEdit(void* handle, int32_t copy, Reals... reals) {
    // Copies are new entities, so they need EditBlock; changing what is there needs AsBlock alone.
    return copy ? EditBlock(handle, reals...) : AsBlock(handle, reals...);
}

int32_t qmBlockSelErase(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    if (block) CmdEraseSelection(*block);
    // The result says that the block was found, even if nothing in it was selected.
    return block != nullptr;
}

int32_t qmBlockSelMove(void* handle, double dx, double dy, int32_t copy, int32_t select_copies) {
    QmDbBlock* block = GetForEdit(handle, copy, dx, dy);
    if (block) CmdMoveSelection(*block, {dx, dy}, copy, select_copies);
    return block != nullptr;
}

int32_t qmBlockSelScale(void* handle, double x, double y, double factor, int32_t copy, int32_t select_copies) {
    QmDbBlock* block = GetForEdit(handle, copy, x, y, factor);
    if (block) CmdScaleSelection(*block, {x, y}, copy, select_copies, factor);
    return block != nullptr;
}

int32_t qmBlockSelRotate(void* handle, double x, double y, double angle, int32_t copy, int32_t select_copies) {
    QmDbBlock* block = GetForEdit(handle, copy, x, y, angle);
    if (block) CmdRotateSelection(*block, {x, y}, copy, select_copies, angle);
    return block != nullptr;
}

int32_t qmBlockSelMirror(void* handle, double x1, double y1, double x2, double y2, int32_t copy,
                         int32_t select_copies) {
    QmDbBlock* block = GetForEdit(handle, copy, x1, y1, x2, y2);
    if (block) CmdMirrorSelection(*block, {x1, y1, x2, y2}, copy, select_copies);
    return block != nullptr;
}

int32_t qmBlockSelExplode(void* handle) {
    // Exploding puts new entities in the block, so EditBlock is asked for without a choice.
    QmDbBlock* block = EditBlock(handle);
    if (block) CmdExplodeSelection(*block);
    return block != nullptr;
}

void* qmBlockSelJoin(void* handle, double tolerance) {
    QmDbBlock* block = EditBlock(handle, tolerance);
    // This stays null, and so does the answer, if there is no block or the join sets no polyline.
    QmDbEntity* polyline = nullptr;
    if (block) CmdJoinSelection(*block, &polyline, tolerance);
    return KwToHandle(polyline);
}
