#include "commands/make_block.h"

#include "database/block_table.h"
#include "database/view.h"

#include <algorithm>
#include <utility>

bool QmDbBlock::SelectionHasBlockRef(const QmDbBlock& redefined) const {
    if (redefined.type != BlockUser || &redefined == this) return true;
    bool contains = false;
    selection.ForEachEdited([&](QmDbEntity& entity) {
        const QmDbBlock* inner = entity.GetReferencedBlock();
        contains |= inner && inner->ContainsBlock(redefined);
    });
    return contains;
}

void QmDbBlock::RegenSelectionPreview(CDorvaView& view) const {
    selection.ForEachEdited([&](QmDbEntity& entity) {
        view.list.BeginGroup(&entity);
        entity.Regen(view, nullptr, false);
        view.list.EndGroup();
    });
}

QmDbBlock* QmDbBlock::MakeBlockFromSelection(const QmBlockRequest& request, QmDbBlock& space, QmDbEntity** reference) {
    *reference = nullptr;
    QmDbBlock* made = request.redefined;
    if (made && SelectionHasBlockRef(*made)) return nullptr;
    if (made)
        made->ClearEntities();
    else
        made = drawing->blocks->Add(request.name);
    if (!made) return nullptr;
    made->SetBasePoint(request.base.x, request.base.y, request.base_z);
    made->SetDescription(request.description);
    selection.ForEachEdited([&](QmDbEntity& entity) { entity.CloneTransformed(made, nullptr); });

    QmUndoStep step;
    if (request.objects == QmBlockRequest::Convert) {
        *reference = space.AddBlockRef(*made, request.base, 1, 1, 0);
        if (&space == this) step.appeared = {*reference};
    }
    if (request.objects != QmBlockRequest::Retain)
        EraseSelection(std::move(step));
    else
        UnselectAll();
    // References that were there before keep the values of their attributes.
    drawing->SyncBlockRefs(made, false);
    drawing->RegenViews();
    return made;
}

bool QmDbBlock::SelectionBoundaryExtents(const CDorvaView* view, CGeRect* box) const {
    constexpr QmEntType bounding[] = {EntPolyline, EntCircle, EntArc, EntEllipse, EntRect};
    bool any = false, is_first = true;
    if (box) *box = {};
    selection.ForEachEdited([&](QmDbEntity& entity) {
        if (std::find(std::begin(bounding), std::end(bounding), entity.kind) == std::end(bounding)) return;
        any = true;
        CGeRect extents;
        if (!view || !box || !view->GetEntityExtents(entity, extents)) return;
        if (std::exchange(is_first, false)) *box = extents;
        box->AddRect(extents);
    });
    return any;
}
