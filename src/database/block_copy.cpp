// block_copy.cpp: entities that go from one block to another, of the same drawing or not.
#include "database/block.h"
#include "database/block_table.h"
#include "database/drawing.h"
#include "foundation/text.h"

QmBlockCopy::QmBlockCopy(QmDrawing& drawing) : drawing(drawing), changes_before(drawing.change_count) {
    ++drawing.block_copies;
}

QmBlockCopy::~QmBlockCopy() {
    if (--drawing.block_copies) return;
    DgForgetBlockReload();
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext()) block->flags &= ~BlkFilled;
    if (drawing.change_count != changes_before) KwFirePropChanged(&drawing, 599, &drawing);
}

/// A reference needs its block here too. Null when there can be none.
static QmDbBlock* BringBlock(QmDbBlock& source, QmDrawing& drawing, QmBlockMode mode, HWND window) {
    bool existed = false;
    QmDbBlock* block = drawing.blocks->Add(source.GetName(), &existed);
    if (!block) return nullptr;
    const bool may_fill = !(block->flags & BlkFilled) &&
                          (mode == BlockReplace || (mode == BlockAsk && DgAskBlockReload(window, block->GetName())));
    if (!existed || may_fill) block->CopyFrom(source, true, false, mode, window);
    return block;
}

uint32_t QmDbBlock::CopyFrom(QmDbBlock& source, bool clear_first, bool marked_only, QmBlockMode mode, HWND window) {
    const bool same_drawing = source.drawing == drawing;
    const QmBlockCopy copying(*drawing);
    if (source.drawing->guid == drawing->guid) mode = BlockKeep;
    if (clear_first) ClearEntities();
    // A block that stands in itself would fill itself without end.
    flags |= BlkFilled;

    uint32_t count = 0;
    const QmDbEntity* last = source.GetLast();
    for (QmDbEntity* entity = source.GetFirst(); entity; entity = entity == last ? nullptr : entity->GetNext()) {
        if (entity->IsErased() || (marked_only && !entity->Has(EntCopyMark))) continue;
        QmDbEntity* copy = nullptr;
        QmDbBlock* const inserted = entity->GetReferencedBlock();
        if (same_drawing) {
            // No block can stand in itself.
            if (inserted && inserted->ContainsBlock(*this)) continue;
            copy = entity->CloneTransformed(this, nullptr);
        } else if (inserted) {
            QmDbBlock* block = BringBlock(*inserted, *drawing, mode, window);
            if (!block) continue;
            copy = entity->CopyToDrawing(*this);
            if (copy) copy->SetReferencedBlock(block);
        } else {
            copy = entity->CopyToDrawing(*this);
        }
        if (copy && marked_only && !same_drawing) SelectEntity(copy, true);
        ++count;
    }

    if (clear_first) {
        base_x = source.base_x;
        base_y = source.base_y;
        base_z = source.base_z;
        units = source.units;
        flags = source.flags;
        SetDescription(source.GetDescription());
        CopyUserValues(source);
        order = source.order;
    }
    if (count) drawing->SetModified();
    // Entities that only come in addition change nothing else of the block itself.
    constexpr uint32_t holds = BlkHasReferences | BlkHasAttributes;
    flags = (flags | BlkFilled | BlkChanged | (source.flags & holds)) & ~BlkCopied;
    active_viewports.clear();
    editing = hatches_dirty = false;
    selection.grips.clear();
    for (QmDbEntity* entity : selection.GetMembers()) entity->SetFlag(EntCopyMark, false);
    return count;
}
