#include "commands/insert.h"

#include "database/drawing.h"
#include "database/entity.h"
#include "database/leaving.h"
#include "foundation/handle.h"

constinit KwLasting<QmInsertSettings> InsertSettings;

void CmdLetGo(const QmLeaving& leaving) {
    const auto* block = KwFromHandle<QmDbTableRecord>(InsertSettings->block, TagRecord);
    if (block && (block == leaving.record || (leaving.IsAll() && block->drawing == &leaving.drawing)))
        InsertSettings->block = nullptr;
    const auto* reference = KwFromHandle<QmDbEntity>(InsertSettings->last_reference, TagEntity);
    if (reference && reference->GetDrawing() == &leaving.drawing && (leaving.IsAll() || reference->id == 0))
        InsertSettings->last_reference = nullptr;
}
