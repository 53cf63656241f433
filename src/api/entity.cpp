// entity.cpp: what hosts do to single entities of any kind.
#include "api/arguments.h"
#include "entities/offset.h"
#include "entities/xline.h"
#include "foundation/events.h"

#include "morvelant.h"

// An edit here turns the host's handle into an entity pointer through AsEntity or EditEntity, and
// a null pointer ends it with 0 and no change. Moving, scaling, rotating and mirroring run their
// change inside EditFinite and fire an event once it has succeeded. Draw order is changed by
// moving the entity within its block's list, through two helpers that the four order functions
// share.
int32_t qmEntErase(void* handle, int32_t erase) {
    QmDbEntity* entity = EditEntity(handle);
    if (entity) entity->SetErased(erase);
    return entity != nullptr;
}

/* Moving. The last argument of each event says that the entity is alone. */

int32_t qmEntMove(void* handle, double dx, double dy) {
    QmDbEntity* entity = AsEntity(handle, dx, dy);
    // The event comes only after this test, so a callback hears of finished moves; when EditFinite
    // answers false, nothing is announced.
    if (!entity || !entity->EditFinite([&] { entity->Move({dx, dy}); })) return 0;
    HostEvents.EntMove.Fire(entity, dx, dy, 0);
    return 1;
}

int32_t qmEntScale(void* handle, double x, double y, double factor) {
    QmDbEntity* entity = AsEntity(handle, x, y, factor);
    if (!entity || !entity->EditFinite([&] { entity->Scale({x, y}, factor, factor); })) return 0;
    HostEvents.EntScale.Fire(entity, x, y, factor, 0);
    return 1;
}

int32_t qmEntRotate(void* handle, double x, double y, double angle) {
    QmDbEntity* entity = AsEntity(handle, x, y, angle);
    if (!entity || !entity->EditFinite([&] { entity->Rotate({x, y}, angle); })) return 0;
    HostEvents.EntRotate.Fire(entity, x, y, angle, 0);
    return 1;
}

int32_t qmEntMirror(void* handle, double x1, double y1, double x2, double y2) {
    QmDbEntity* entity = AsEntity(handle, x1, y1, x2, y2);
    if (!entity || !entity->EditFinite([&] { entity->Mirror({x1, y1}, {x2, y2}); })) return 0;
    HostEvents.EntMirror.Fire(entity, x1, y1, x2, y2, 0);
    return 1;
}

/* Making others of it. */

int32_t qmEntExplode(void* handle, int32_t) {
    QmDbEntity* entity = EditEntity(handle);
    // Explode needs a list to put its results in. Only the pointers are dropped on return, and the
    // host learns just whether it worked.
    std::vector<QmDbEntity*> made;
    return entity && entity->Explode(made);
}

int32_t qmEntOffset(void* handle, double distance) {
    QmDbEntity* entity = EditEntity(handle, distance);
    std::vector<QmDbEntity*> made;
    return entity && EntOffsetWithUndo(*entity, distance, made);
}

/* The order in which a block is drawn. */

static int32_t MoveToEnd(void* handle, bool top) {
    QmDbEntity* entity = EditEntity(handle);
    if (!entity || entity->GetOwner()) return 0;
    CKwList& entities = entity->block->entities;
    // Tail is top and head is bottom: the list runs from what is drawn first to what is drawn
    // last.
    top ? entities.MoveToTail(entity) : entities.MoveToHead(entity);
    return entity->block->drawing->modified = true;
}

int32_t qmEntToTop(void* entity) { return MoveToEnd(entity, true); }
int32_t qmEntToBottom(void* entity) { return MoveToEnd(entity, false); }

static int32_t MoveBeside(void* handle, void* other_handle, bool above) {
    // The second entity only marks the place, so it is not fetched for editing.
    QmDbEntity *entity = EditEntity(handle), *other = AsEntity(other_handle);
    // Both must stand in one block, because the move relinks one beside the other within a single
    // list.
    if (!entity || !other || entity->block != other->block || entity->GetOwner() || other->GetOwner()) return 0;
    CKwList& entities = entity->block->entities;
    // Above means later in the list. The drawing counts as modified only if the list answers true,
    // but the host gets 1 either way.
    if (above ? entities.MoveAfter(entity, other) : entities.MoveBefore(entity, other))
        entity->block->drawing->modified = true;
    return 1;
}

int32_t qmEntToAbove(void* entity, void* other) { return MoveBeside(entity, other, true); }
int32_t qmEntToUnder(void* entity, void* other) { return MoveBeside(entity, other, false); }

/* Grips. */

int32_t qmEntGetGrip(void* handle, int32_t index, double* x, double* y) {
    const QmDbEntity* entity = AsEntity(handle);
    QmGrip grip;
    const bool found = entity && entity->GetGrip(index, grip);
    // Without such a grip a default point is passed on, so the host must go by the return value
    // and not by the coordinates.
    const CGePoint at = found ? grip.GetDrawPos(1) : CGePoint();
    Put(x, y, at);
    return found;
}

int32_t qmEntPutGrip(void* handle, int32_t index, double x, double y) {
    QmDbEntity* entity = AsEntity(handle, x, y);
    QmGrip grip;
    // Some grips turn something towards the point.
    return entity && entity->GetGrip(index, grip) && entity->EditFinite([&] {
        // The grip has to be read first, since the angle runs from its present point to the
        // target: from (2, 1) to (2, 5) it is a quarter turn.
        return entity->PutGrip(index, {x, y}, GeAngleOfLine(grip.point, {x, y}), true);
    });
}

/* Other edits. */

int32_t qmEntUpdate(void* handle) {
    QmDbEntity* entity = AsEntity(handle);
    if (entity) entity->Update();
    return entity != nullptr;
}

int32_t qmEntCopyBase(void* handle, void* source_handle) {
    QmDbEntity* entity = EditEntity(handle);
    const QmDbEntity* source = AsEntity(source_handle);
    if (!entity || !source) return 0;
    // What is selected is known by its block as well.
    QmSelSet& selection = entity->block->selection;
    // The entity leaves the selection before its attributes are overwritten, and the grips are
    // rebuilt only if AddRemove answers true.
    if (selection.AddRemove(entity, false)) selection.BuildGrips();
    entity->CopyAttribsFrom(*source, true);
    // It may be erased now, or no longer.
    entity->block->ForgetContents();
    entity->block->NotifyHatchBoundary(*entity);
    return 1;
}

int32_t qmXlinePutDir(void* handle, double dx, double dy) {
    QmDbEntity* entity = AsEntity(handle, dx, dy);
    // The cast below is valid only for this kind, so other entities are refused.
    if (!entity || entity->kind != EntXline) return 0;
    static_cast<QmDbXline*>(entity)->SetDirection({dx, dy});
    return 1;
}
