#include "database/leaving.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/nesting.h"
#include "database/view.h"

static constexpr void (*Holders[])(const QmLeaving&) = {DbLetGo, ViewLetGo, CmdLetGo};

void DbTellLeaving(const QmLeaving& leaving) {
    for (const auto let_go : Holders) let_go(leaving);
}

void DbWithdraw(QmDbEntity& entity) {
    QmDbBlock& block = *entity.block;
    entity.id = 0;
    DbTellLeaving({.drawing = *block.drawing, .block = &block, .entity = &entity});
    // Mostly it is the last one, and need not be looked for.
    block.entities.tail == &entity ? block.entities.DeleteLast() : block.entities.DeleteItem(&entity);
}

/// The picture of a large drawing is not made anew for one entity that it does not show. References show those of other
/// blocks.
static bool CanStay(const QmDbView& view, const QmLeaving& leaving) {
    CGeRect box;
    return leaving.entity && leaving.block->type != BlockUser &&
           (view.block != leaving.block || !view.list.GetEntityExtents(leaving.entity, box));
}

void DbLetGo(const QmLeaving& leaving) {
    // Display groups point at entities, layers and linetypes: they are made anew before the next look at them.
    for (QmDbView* view = leaving.drawing.views->GetFirst(); view; view = view->GetNext())
        if (!CanStay(*view, leaving)) view->ForgetDisplay();
    if (leaving.entity && !leaving.entity->bounds_hatch) {
        // No other entity knows it.
        leaving.block->selection.DropDeleted();
        leaving.block->undo.DropDeleted();
        leaving.block->ForgetIndex();
        leaving.block->ForgetContents();
    } else if (leaving.block) {
        leaving.block->DropDeleted();
    }
    if (leaving.record && leaving.record->kind == TableBlock) DbForgetBlock(static_cast<QmDbBlock&>(*leaving.record));
}
