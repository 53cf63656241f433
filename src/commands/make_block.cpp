/*
 * Copies the selected entities into a new block, or into an existing one that is emptied first,
 * and then keeps, erases or replaces the originals. The tests for an empty selection and for a
 * block that would hold itself come before the old content is cleared, so that a refused request
 * costs nothing. The preview takes the same selection into a display list, with one group for each
 * entity.
 */
#include "commands/make_block.h"

#include "commands/edit_selection.h"
#include "database/block_table.h"
#include "database/view.h"

#include <algorithm>
#include <utility>

bool CmdSelectionHasBlockRef(const QmDbBlock& block, const QmDbBlock& redefined) {
    if (redefined.type != BlockUser || &redefined == &block) return true;
    bool contains = false;
    // A selected reference whose block contains the redefined one would close a circle: its copy
    // would lie inside the block that it leads to.
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        const QmDbBlock* inner = entity.GetReferencedBlock();
        contains |= inner && inner->ContainsBlock(redefined);
    });
    return contains;
}

void CmdRegenSelectionPreview(const QmDbBlock& block, CDorvaView& view) {
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        view.list.BeginGroup(&entity);
        entity.Regen(view, nullptr, false);
        view.list.EndGroup();
    });
}

QmDbBlock* CmdMakeBlockFromSelection(QmDbBlock& block, const QmBlockRequest& request, QmDbBlock& space,
                                     QmDbEntity** reference) {
    *reference = nullptr;
    QmDbBlock* made = request.redefined;
    // One that is redefined would lose all that it shows.
    if (!block.selection.CountEdited()) return nullptr;
    if (made && (made->IsGone() || CmdSelectionHasBlockRef(block, *made))) return nullptr;
    if (made)
        made->ClearEntities();
    else
        made = block.drawing->blocks->Add(request.name);
    if (!made) return nullptr;
    made->SetBasePoint(request.base.x, request.base.y, request.base_z);
    made->SetDescription(request.description);
    // The originals are still needed here, so erasing them has to wait until the copies are made.
    block.selection.ForEachEdited([&](QmDbEntity& entity) { entity.CloneTransformed(made, nullptr); });
    // The host has heard of it, and may have deleted it again.
    if (made->IsGone()) return nullptr;

    QmUndoStep step;
    if (request.objects == QmBlockRequest::Convert) {
        *reference = space.AddBlockRef(*made, request.base, 1, 1, 0);
        // The step erases in block, so it takes the new reference along just when that was put
        // into the same block.
        if (&space == &block) step.appeared = {*reference};
    }
    if (request.objects != QmBlockRequest::Retain)
        CmdEraseSelection(block, std::move(step));
    else
        block.UnselectAll();
    // References that were there before keep the values of their attributes.
    block.drawing->SyncBlockRefs(made, false);
    block.drawing->RegenViews();
    return made;
}
