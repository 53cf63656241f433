// snap.cpp: where a point near the cursor goes: onto an entity, a ray from the last point, or the grid.
#include "database/entity.h"
#include "database/view.h"
#include "geometry/line.h"
#include "view/window.h"

#include <cmath>

// The nearest multiple of step, with halves going away from zero: for a step of 5, 12 gives 10 and
// 12.5 gives 15. A step of 0 leads to NaN, so the value comes back as it was.
double ViewRoundTo(double step, double value) {
    const double rounded = step * std::round(value / step);
    // There are more steps than numbers can tell apart.
    return std::isfinite(rounded) ? rounded : value;
}

uint32_t CDorvaView::FindSnap(CGePoint& point, double aperture, uint32_t modes, const CGePoint* base) {
    constexpr size_t most = 8;
    CGeRect square;
    square.SetCenterHalf(point, aperture);
    std::vector<QmDbEntity*> near;
    for (CDispDbEnt* const entity : list.GetShownInBox(square, most)) near.push_back(static_cast<QmDbEntity*>(entity));

    // Where two of them meet comes before all that one of them offers.
    if (modes & SnapIntersection)
        for (size_t i = 0; i < near.size(); ++i)
            for (size_t j = i + 1; j < near.size(); ++j)
                if (DbIntersectNearestInBox(*near[i], *near[j], square, point)) return SnapIntersection;

    // One request serves all entities. Its cursor stays where it was while point moves to the best
    // place so far, so all are measured from the same spot.
    QmSnapRequest request;
    request.modes = modes;
    request.cursor = point;
    request.base_valid = base;
    if (base) request.base = *base;
    request.aperture = aperture;
    request.view = this;
    uint32_t kind = 0;
    double distance = HUGE_VAL;
    for (QmDbEntity* const entity : near) {
        if (!entity->GetSnapPoint(request) || !(request.distance < distance)) continue;
        kind = request.kind;
        point = request.point;
        distance = request.distance;
    }
    // An entity may have put itself down as deferred without giving a point to take now. It is
    // remembered in osnap, and the answer is still 0.
    if (!kind && request.deferred) {
        osnap.last_entity = request.deferred->id;
        osnap.last_kind = request.kind;
        osnap.last_point = request.point;
    }
    return kind;
}

bool CDorvaView::PolarTrack(CGePoint& point, double tolerance, const CGePoint& base, const CGePoint* previous,
                            bool& crossing) {
    // crossing is a question on the way in and an answer on the way out, so it is cleared before
    // the first return.
    const bool wants_crossing = std::exchange(crossing, false);
    if (!polar.on) return false;
    const double offset = polar.relative && previous ? GeAngleOfLine(*previous, base) : 0;
    for (const double angle : polar.GetAngles()) {
        const double direction = offset + angle;
        // As if the ray ran to the right.
        const CGePoint on_ray = GeRotatedPoint(base, point, -direction);
        // x tells how far along the ray the point lies, y how far beside it. With the base at 0,0
        // and a ray straight up, 0.2,10 turns into 10,-0.2. Points behind the base are not taken,
        // and the first angle that fits wins.
        if (!(on_ray.x > base.x && std::fabs(on_ray.y - base.y) < tolerance)) continue;
        const auto get_point = [&](double along) { return base + GeVector(direction, along); };
        double along = on_ray.x - base.x;
        if (wants_crossing) {
            CGeRect square;
            square.SetCenterHalf(get_point(along), tolerance);
            // Two tolerances each way cross the whole square at any slant, as its corners are
            // about 1.41 tolerances from the middle.
            const CGeLine segment(get_point(along - 2 * tolerance), get_point(along + 2 * tolerance));
            if (list.IntersectSegment(segment, square, point)) return crossing = true;
        }
        if (polar.distance_on) along = ViewRoundTo(polar.distance, along);
        point = get_point(along);
        return true;
    }
    return false;
}

bool CDorvaView::SnapToGrid(CGePoint& point) const {
    // A step must be below a quarter of the longer side: in a box of 200 by 100, 10 is used and 50
    // is not. With an origin of 3 and a step of 10, 17 goes to 13. Each axis is judged alone.
    const double most = std::max(visible_box.GetWidth(), visible_box.GetHeight()) / 4;
    const auto snap = [=](double& value, double origin, double step) {
        if (!(step > 0 && step < most)) return false;
        value = origin + ViewRoundTo(step, value - origin);
        return true;
    };
    const bool x = snap(point.x, grid_origin.x, grid_step.x), y = snap(point.y, grid_origin.y, grid_step.y);
    return x || y;
}
