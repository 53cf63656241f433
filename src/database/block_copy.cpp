// block_copy.cpp: entities that go from one block to another, of the same drawing or not.
#include "database/block.h"
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/nesting.h"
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

/// A reference needs its block here too, and that block needs others. Null when there can be none.
static QmDbBlock* BringBlock(QmDbBlock& source, QmDrawing& drawing, QmBlockMode mode, HWND window) {
    const auto find = [&](const QmDbBlock& original) -> QmDbBlock* {
        QmDbBlock* found = drawing.blocks->FindByName(original.GetName());
        return found && found->type == BlockUser ? found : nullptr;
    };
    const auto is_wanted = [&](QmDbBlock*, const QmDbBlock& original) {
        bool existed = false;
        QmDbBlock* block = drawing.blocks->Add(original.GetName(), &existed);
        if (!block || block->type != BlockUser || (block->flags & BlkFilled)) return false;
        // Also when the user wants to keep it: one answer is enough.
        block->flags |= BlkFilled;
        return !existed || mode == BlockReplace || (mode == BlockAsk && DgAskBlockReload(window, block->GetName()));
    };
    QmBlockWalk().Visit(source, is_wanted, [&](QmDbBlock& original) {
        if (QmDbBlock* block = find(original)) block->CopyFrom(original, true, false, mode, window);
    });
    return find(source);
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
        if (!entity->IsInDrawing() || (marked_only && !entity->Has(EntCopyMark))) continue;
        QmDbBlock* inserted = entity->GetReferencedBlock();
        if (inserted) {
            if (!same_drawing) inserted = BringBlock(*inserted, *drawing, mode, window);
            // No block can stand in itself.
            if (!inserted || inserted->ContainsBlock(*this)) continue;
        }
        QmDbEntity* copy = same_drawing ? entity->CloneTransformed(this, nullptr) : entity->CopyToDrawing(*this);
        if (copy && inserted && !same_drawing) copy->SetReferencedBlock(inserted);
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
    ActivateViewport(false, nullptr);
    editing = false;
    changed_hatches.clear();
    selection.grips.clear();
    for (QmDbEntity* entity : selection.GetMembers()) entity->SetFlag(EntCopyMark, false);
    return count;
}
