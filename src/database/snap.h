// snap.h: object snap and polar tracking as a view keeps them, and the question that is put to each entity.
#pragma once

#include "geometry/point.h"

#include <cstdint>
#include <vector>

class CDorvaView;
class QmDbEntity;

/// One bit each; settings and requests hold sets of them.
enum QmOsnapMode : uint32_t {
    SnapNode = 1,
    SnapEnd = 2,
    SnapMid = 4,
    SnapCenter = 8,
    SnapNear = 16,
    SnapIntersection = 32,
    SnapPerpendicular = 64,
    SnapTangent = 128,
    SnapQuadrant = 256,
    SnapInsert = 512,
    /// Only as an override: no snap for the next point.
    SnapNone = 1024,
};

struct QmSnapRequest {
    uint32_t modes = 0;
    CGePoint cursor;
    /// The last point that the running command has fixed.
    bool base_valid = false;
    CGePoint base;
    /// Half the side of the square searched, in drawing units.
    double aperture = 0;
    CDorvaView* view = nullptr;

    /* The answer. */
    uint32_t kind = 0;
    CGePoint point;
    double distance = 0;
    /// Set by an entity that needs a base point which is not there yet.
    QmDbEntity* deferred = nullptr;
};

/// Collects the points that an entity offers and keeps the nearest to the cursor; of equally near ones the first.
class QmSnapChoice {
public:
    explicit QmSnapChoice(QmSnapRequest& request) : request(request) {}

    /// Counts only when the request asks for the kind.
    void Add(QmOsnapMode kind, const CGePoint& point);
    /// For a kind that needs a base point while there is none.
    void Defer(QmOsnapMode kind, QmDbEntity* entity);
    /// Writes the choice into the request; false when there was none.
    bool Answer();

private:
    QmSnapRequest& request;
    uint32_t kind = 0;
    CGePoint point;
    double distance = 1e15;
};

struct QmOsnapSettings {
    uint32_t modes = 0;
    /// For the next point alone; 0 for none.
    uint32_t override_modes = 0;
    bool on = false;

    /// A snap that its entity can only finish with the next base point. The entity's id: it can be gone by then.
    uint64_t last_entity = 0;
    uint32_t last_kind = 0;
    CGePoint last_point;

    bool IsActive() const { return override_modes ? override_modes != SnapNone : on; }
    bool HasIntersection() const {
        return override_modes ? override_modes == SnapIntersection : on && (modes & SnapIntersection);
    }
    void ClearLastSnap() {
        last_entity = last_kind = 0;
        last_point = {};
    }
};

/// Defined in view/.
class QmPolarSettings {
public:
    static constexpr size_t MaxAngles = 50;

    bool on = false;
    /// 0 to 7: 90, 45, 30, 22.5, 18, 15, 10 or 5 degrees.
    int32_t increment = 1;
    bool more_angles_on = false;
    /// Measured from the last segment instead of the x axis.
    bool relative = false;
    bool distance_on = false;
    double distance = 1;

    QmPolarSettings() { BuildAngles(); }

    void SetIncrementType(int32_t type);
    void SetAbsolute(bool absolute) { relative = !absolute; }
    void SetSnapDistanceOn(bool value) { distance_on = value; }
    void SetSnapDistance(double value);
    void SetAddAnglesOn(bool value);
    /// Index -1 is the increment, others are the additional angles; radians.
    double GetAngle(int32_t index) const;
    int32_t GetAngleCount() const { return static_cast<int32_t>(more_angles.size()); }
    bool AddAngle(double angle, int32_t* code = nullptr);
    bool DeleteAngle(int32_t index);

    /// All angles to try, kept up with the settings above.
    const std::vector<double>& GetAngles() const { return angles; }

private:
    void BuildAngles();

    std::vector<double> more_angles, angles;
};
