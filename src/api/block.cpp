// block.cpp: the entities of a block, as hosts walk, find and delete them.
#include "api/arguments.h"
#include "database/layer.h"
#include "foundation/ids.h"
#include "foundation/options.h"

#include "morvelant.h"

int32_t qmBlockClear(void* handle, void* layer) {
    QmDbBlock* block = EditBlock(handle);
    if (!block) return 0;
    // The handle itself is tested, before it is looked up. Only a null one means the whole block,
    // so a handle that is no layer of this drawing deletes nothing and returns 0.
    if (!layer) {
        block->ClearEntities();
        return 1;
    }
    auto* one = AsRecord<QmDbLayer>(layer, TableLayer, block->drawing);
    if (one) block->ClearLayer(*one);
    return one != nullptr;
}

int32_t qmBlockPurge(void* handle) {
    QmDbBlock* block = EditBlock(handle);
    if (block) block->Purge();
    // This says that the block could be edited, not that anything was purged. It is 0 while the
    // drawing is being read or written.
    return block != nullptr;
}

int32_t qmBlockSortEnts(void* handle, int32_t by_layer) {
    QmDbBlock* block = EditBlock(handle);
    if (block) block->SortEntities(by_layer);
    return block != nullptr;
}

/* Walking and finding. */

/// The entity, or the next one in the direction that the option lets hosts see. What a command holds would go into their
/// lists and files.
static void* Show(QmDbEntity* entity, QmDbEntity* (QmDbEntity::*next)() const) {
    while (entity && (entity->Has(EntHeld) || (Options->skip_erased && entity->IsErased()))) entity = (entity->*next)();
    // Either the first entity that may be shown, or null when the walk ran off the end.
    return KwToHandle(entity);
}

void* qmBlockGetFirstEnt(void* handle) {
    const QmDbBlock* block = AsBlock(handle);
    return block ? Show(block->GetFirst(), &QmDbEntity::GetNext) : nullptr;
}

void* qmBlockGetLastEnt(void* handle) {
    const QmDbBlock* block = AsBlock(handle);
    // Skipping has to go backwards here, or a hidden last entity would end the walk at once.
    return block ? Show(block->GetLast(), &QmDbEntity::GetPrev) : nullptr;
}

void* qmBlockGetNextEnt(void* block, void* handle) {
    const QmDbEntity* entity = AsBlock(block) ? AsEntity(handle) : nullptr;
    // The step comes before the skipping, so the given entity is not returned again. The block's
    // handle must be valid, but the walk follows the entity's own links.
    return entity ? Show(entity->GetNext(), &QmDbEntity::GetNext) : nullptr;
}

void* qmBlockGetPrevEnt(void* block, void* handle) {
    const QmDbEntity* entity = AsBlock(block) ? AsEntity(handle) : nullptr;
    return entity ? Show(entity->GetPrev(), &QmDbEntity::GetPrev) : nullptr;
}

void* qmBlockGetEntByID(void* handle, int32_t id) {
    const QmDbBlock* block = AsBlock(handle);
    // Show is not used here, so this function does not look at skip_erased. An id of -1 asks for
    // the one with all 64 bits set.
    return block ? KwToHandle(block->FindEntity(AsId(id))) : nullptr;
}

void* qmBlockGetEntByIDH(void* handle, const char16_t* id) {
    const QmDbBlock* block = AsBlock(handle);
    // Text can hold ids too large for the 32-bit number above. A null or empty one finds nothing,
    // and is not read as a number.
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
