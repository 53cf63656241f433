// block.cpp: the entities of a block, as hosts walk, find, select and delete them.
#include "api/arguments.h"
#include "database/layer.h"
#include "foundation/ids.h"
#include "foundation/options.h"

#include "morvelant.h"

int32_t qmBlockClear(void* handle, void* layer) {
    QmDbBlock* block = AsBlock(handle);
    if (block) block->ClearEntities(AsRecord<QmDbLayer>(layer, TableLayer));
    return block != nullptr;
}

int32_t qmBlockPurge(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    if (block) block->Purge();
    return block != nullptr;
}

int32_t qmBlockSortEnts(void* handle, int32_t by_layer) {
    QmDbBlock* block = AsBlock(handle);
    if (block) block->SortEntities(by_layer);
    return block != nullptr;
}

/* Walking and finding. */

/// The entity, or the next one in the direction that the option lets hosts see.
static void* Show(QmDbEntity* entity, QmDbEntity* (QmDbEntity::*next)() const) {
    while (entity && Options->skip_erased && entity->IsErased()) entity = (entity->*next)();
    return KwToHandle(entity);
}

void* qmBlockGetFirstEnt(void* handle) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? Show(block->GetFirst(), &QmDbEntity::GetNext) : nullptr;
}

void* qmBlockGetLastEnt(void* handle) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? Show(block->GetLast(), &QmDbEntity::GetPrev) : nullptr;
}

void* qmBlockGetNextEnt(void* block, void* handle) {
    const QmDbEntity* entity = AsBlock(block) ? AsEntity(handle) : nullptr;
    return entity ? Show(entity->GetNext(), &QmDbEntity::GetNext) : nullptr;
}

void* qmBlockGetPrevEnt(void* block, void* handle) {
    const QmDbEntity* entity = AsBlock(block) ? AsEntity(handle) : nullptr;
    return entity ? Show(entity->GetPrev(), &QmDbEntity::GetPrev) : nullptr;
}

void* qmBlockGetEntByID(void* handle, int32_t id) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? KwToHandle(block->FindEntity(AsId(id))) : nullptr;
}

void* qmBlockGetEntByIDH(void* handle, const char16_t* id) {
    const QmDbBlock* block = AsBlock(handle);
    return block && !AsText(id).empty() ? KwToHandle(block->FindEntity(KwHexToId(AsText(id)))) : nullptr;
}

void* qmBlockGetEntByKey(void* handle, int32_t key) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? KwToHandle(block->FindByKey(key)) : nullptr;
}

void* qmBlockGetTIN(void* handle, int32_t index) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? KwToHandle(block->GetTIN(index)) : nullptr;
}

/* Selection. */

/// Where the host's walk stands; the block's selection may have changed since.
static struct {
    QmDbBlock* block;
    size_t next;
} SelectionWalk;

int32_t qmBlockUnselect(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    if (!block) return 0;
    block->UnselectAll();
    SelectionWalk = {};
    return 1;
}

int32_t qmBlockSelectEnt(void* handle, void* entity, int32_t select) {
    QmDbBlock* block = AsBlock(handle);
    QmDbEntity* one = AsEntity(entity);
    if (!block || (entity && !one)) return 0;
    if (one) {
        block->SelectEntity(one, select);
        return 1;
    }
    if (select)
        block->SelectAll();
    else
        block->UnselectAll();
    SelectionWalk = {};
    return 1;
}

void* qmBlockGetFirstSel(void* handle) {
    SelectionWalk = {AsBlock(handle), 0};
    return qmBlockGetNextSel(handle);
}

void* qmBlockGetNextSel(void* handle) {
    QmDbBlock* block = AsBlock(handle);
    if (!block || SelectionWalk.block != block) return nullptr;
    const auto& members = block->selection.GetMembers();
    if (SelectionWalk.next < members.size()) return KwToHandle(members[SelectionWalk.next++]);
    SelectionWalk = {};
    return nullptr;
}
