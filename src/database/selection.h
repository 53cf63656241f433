// selection.h: what is selected in a block, the grips shown on it, and the windows of a stretch.
#pragma once

#include "foundation/list.h"
#include "geometry/box.h"
#include "geometry/point.h"

#include <functional>
#include <vector>

class QmDbEntity;

/// A handle on an entity by which it is edited.
class QmGrip {
public:
    QmDbEntity* entity = nullptr;
    /// What the entity knows it by.
    int32_t index = 0;
    CGePoint point;
    /// Where it was when it was read from the entity.
    CGePoint start_point;
    /// 0 and 6 are drawn at the point, 1 to 5 away from it along the angle.
    uint8_t kind = 0;
    double angle = 0;
    /// Picked for dragging.
    bool hot = false;

    void Set(const CGePoint& at, uint8_t grip_kind) {
        point = start_point = at;
        kind = grip_kind;
    }
    /// Where it is drawn in a view with that many drawing units per pixel; defined in commands/.
    CGePoint GetDrawPos(double pixel_size) const;
};

/// Clear while the host hears of a grip: what it regenerates then leaves the grips as they are.
inline bool GripRebuildOnRegen = true;

/// An entity is a member exactly while its selected flag is set.
class QmSelSet {
public:
    std::vector<QmGrip> grips;
    std::vector<CGeRect> stretch_windows;

    uint32_t GetCount() const { return count; }
    /// Another one after each change of the members.
    uint32_t GetVersion() const { return version; }
    /// In the order in which they were selected. A list of its own, for whoever goes through it may change the selection.
    std::vector<QmDbEntity*> GetMembers() const;
    /// For all that can be seen: what has been erased stays so, and is no part of any edit. Hosts that hear of one may
    /// delete others.
    void ForEachEdited(const std::function<void(QmDbEntity& entity)>& edit) const;
    uint32_t CountEdited() const;

    void Clear();
    /// False when the entity is in the wanted state already, or held by a command. Grips stay as they are.
    bool AddRemove(QmDbEntity* entity, bool select);
    /// Takes out all entities that are about to be deleted: those whose id is 0.
    void DropDeleted();
    /// Strictly inside one of the windows.
    bool InStretchWindow(const CGePoint& point) const;

    /// The host's walk through the members, which may come and go meanwhile. Null at the end.
    void BeginWalk() { walk = 0; }
    QmDbEntity* Walk();

    /* Defined in commands/. */

    void BuildGrips();
    void AddStretchRect(const CGeRect& window);

private:
    /// Each knows its place. Those that are no longer selected leave a gap.
    std::vector<QmDbEntity*> places;
    uint32_t count = 0, version = 0;
    /// The place that the walk comes to next.
    size_t walk = 0;

    void CloseGaps();
};
