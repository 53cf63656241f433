// grips.cpp: the handles on what is selected, and what happens when the user drags them.
#include "commands/preview.h"
#include "foundation/options.h"
#include "foundation/temporary.h"
#include "view/command.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

CGePoint QmGrip::GetDrawPos(double pixel_size) const {
    const double size = Options->grip_size;
    const double pixels[] = {0, 32, size + 12, size + 25, 32, size * 3.7, 0};
    if (kind >= std::size(pixels)) return {};
    return pixels[kind] == 0 ? point : GePolarPoint(point, angle, pixels[kind] * pixel_size);
}

void QmSelSet::BuildGrips() {
    grips.clear();
    if (!Options->grips || count > static_cast<uint32_t>(Options->grip_object_limit)) return;
    for (QmDbEntity* entity : GetMembers()) {
        if (!entity->IsInDrawing()) continue;
        QmGrip grip;
        for (int i = 0; entity->GetGrip(i, grip); ++i) {
            // A stretch moves plain points inside its windows and nothing else.
            if (!stretch_windows.empty() && (grip.kind != 0 || !InStretchWindow(grip.point))) continue;
            grip.entity = entity;
            grip.index = i;
            grips.push_back(grip);
        }
    }
}

void QmSelSet::AddStretchRect(const CGeRect& window) {
    stretch_windows.push_back(window);
    BuildGrips();
}

/* Dragging. */

/// Calls `put(entity, its hot grips)`: all of them are moved before the entity is shown anew.
template <class Put>
static void ForEachHotEntity(const QmSelSet& selection, Put put) {
    // The host may change the selection, and with it the grips.
    std::vector<QmGrip> hot;
    std::copy_if(selection.grips.begin(), selection.grips.end(), std::back_inserter(hot),
                 [](const QmGrip& grip) { return grip.hot; });
    // Those of an entity stand in a row.
    for (auto first = hot.begin(); first != hot.end();) {
        QmDbEntity& entity = *first->entity;
        const auto end = std::find_if(first, hot.end(), [&](const QmGrip& grip) { return grip.entity != &entity; });
        if (!entity.IsGone()) put(entity, std::span<const QmGrip>(first, end));
        first = end;
    }
}

/// The host may put the grip elsewhere, and with it those that follow, or leave it where it is: then the answer is false.
static bool AskHost(const QmGrip& grip, CGePoint& point, double& angle, int32_t preview) {
    const KwTemporary rebuilds(GripRebuildOnRegen, false);
    CGePoint at = point;
    double value = angle;
    const bool refused = HostEvents.GripMove.FireAnyway(grip.entity, grip.index, &at.x, &at.y, &value, preview);
    if (refused || grip.entity->IsGone() || !std::isfinite(at.x + at.y + value)) return false;
    point = at;
    angle = value;
    return true;
}

void CmdMoveGrips(QmDbBlock& block, CGePoint point, double angle) {
    const KwTemporary records(block.recording_undo, 1);
    QmUndoStep step;
    ForEachHotEntity(block.selection, [&](QmDbEntity& entity, std::span<const QmGrip> grips) {
        bool kept = false, moved = false;
        for (const QmGrip& grip : grips) {
            if (entity.IsGone() || (HostEvents.enabled && !AskHost(grip, point, angle, 0))) continue;
            // Another grip may have drawn it away from there.
            if (!moved && grip.kind == 0 && point == grip.point) continue;
            if (!std::exchange(kept, true)) step.Keep(entity);
            step.changed.back().drags.push_back({grip.index, grip.point, point, grip.angle, angle});
            moved |= entity.EditFinite([&] { return entity.PutGrip(grip.index, point, angle, true); });
        }
        // Without a move there is nothing to undo, and what could be redone stays.
        if (kept && !moved) step.DropLastKept();
        if (moved && !entity.IsGone()) block.drawing->RegenViews(entity);
    });
    block.RecordUndo(std::move(step));
    block.selection.BuildGrips();
}

void CmdGripDragPreview(QmDbBlock& block, CDorvaView& view, CGePoint point, double angle) {
    const QmPreview preview(block);
    ForEachHotEntity(block.selection, [&](QmDbEntity& entity, std::span<const QmGrip> grips) {
        preview.Show(view, entity, [&] {
            bool moved = false;
            for (const QmGrip& grip : grips) {
                if (entity.IsGone() || (preview.tells_host && !AskHost(grip, point, angle, 1))) continue;
                moved |= preview.Edit([&] { return entity.PutGrip(grip.index, point, angle, false); });
            }
            return moved;
        });
    });
}
