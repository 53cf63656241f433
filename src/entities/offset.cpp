/*
 * Tells by a fixed list which kinds of entity can be offset, and runs an offset so that its new
 * copies become one undo step; copies already in the caller's list stay out of that step.
 */
#include "entities/offset.h"

#include "database/block.h"

#include <algorithm>

bool EntIsOffsetType(uint16_t type) {
    static constexpr QmEntType types[] = {EntPolyline, EntCircle, EntArc, EntXline, EntEllipse, EntRect};
    return std::find(std::begin(types), std::end(types), type) != std::end(types);
}

bool EntOffsetWithUndo(QmDbEntity& entity, double distance, std::vector<QmDbEntity*>& made) {
    const auto before = static_cast<std::ptrdiff_t>(made.size());
    // A copy on top of the entity itself would never be found.
    if (distance == 0 || !entity.Offset(distance, made)) return false;
    entity.block->RecordUndo({.appeared = {made.begin() + before, made.end()}});
    return true;
}
