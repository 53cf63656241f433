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

void DbLetGo(const QmLeaving& leaving) {
    // Display groups point at entities, layers and linetypes: they are made anew before the next look at them. But the
    // picture of a large drawing loses no more than one entity for which no other one stands.
    const bool is_one = leaving.entity && leaving.block->type != BlockUser;
    for (QmDbView* view = leaving.drawing.views->GetFirst(); view; view = view->GetNext()) {
        if (!is_one)
            view->ForgetDisplay();
        else if (view->block == leaving.block)
            view->list.LetGo(leaving.entity);
    }
    if (leaving.entity && !leaving.entity->bounds_hatch && leaving.entity->kind != EntHatch) {
        // No other entity knows it.
        leaving.block->selection.DropDeleted();
        leaving.block->undo.DropDeleted();
        leaving.block->ForgetIndex();
        leaving.block->ForgetContents();
    } else if (leaving.block) {
        leaving.block->DropDeleted();
    }
    if (leaving.record && leaving.record->kind == TableBlock) {
        auto& block = static_cast<QmDbBlock&>(*leaving.record);
        DbForgetBlock(block);
        std::erase_if(leaving.drawing.GetModelSpace()->active_viewports,
                      [&](const auto& entry) { return entry->viewport->block == &block; });
    }
}
