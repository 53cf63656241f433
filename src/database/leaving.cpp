#include "database/leaving.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/nesting.h"
#include "database/view.h"

static constexpr void (*Holders[])(const QmLeaving&) = {DbLetGo, ViewLetGo, CmdLetGo};

void DbTellLeaving(const QmLeaving& leaving) {
    for (const auto let_go : Holders) let_go(leaving);
}

void DbLetGo(const QmLeaving& leaving) {
    // Display groups point at entities, layers and linetypes: they are made anew before the next look at them.
    for (QmDbView* view = leaving.drawing.views->GetFirst(); view; view = view->GetNext()) view->ForgetDisplay();
    if (leaving.block) leaving.block->DropDeleted();
    if (leaving.record && leaving.record->kind == TableBlock) DbForgetBlock(static_cast<QmDbBlock&>(*leaving.record));
}
