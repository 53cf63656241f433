#include "entities/offset.h"

#include "database/block.h"

#include <algorithm>

bool EntIsOffsetType(uint16_t type) {
    static constexpr QmEntType types[] = {EntPolyline, EntCircle, EntArc, EntXline, EntEllipse, EntRect};
    return std::find(std::begin(types), std::end(types), type) != std::end(types);
}

class QmUndoOffset : public QmUndoCmd {
public:
    explicit QmUndoOffset(const std::vector<QmDbEntity*>& made) { entities = made; }

    void Apply(QmDbBlock&, bool redo) override {
        for (QmDbEntity* entity : entities) entity->SetErased(!redo);
    }
};

bool EntOffsetWithUndo(QmDbEntity& entity, double distance, std::vector<QmDbEntity*>& made) {
    if (!entity.Offset(distance, made)) return false;
    QmDbBlock& block = *entity.block;
    if (block.recording_undo && block.undo.open && !made.empty()) block.undo.Push(std::make_unique<QmUndoOffset>(made));
    return true;
}
