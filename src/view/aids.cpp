// aids.cpp: the settings of what bends the cursor's point: object snap, polar tracking, grid and ortho.
#include "database/view.h"
#include "foundation/events.h"

#include <algorithm>
#include <utility>

/* Polar tracking. */

void QmPolarSettings::SetIncrementType(int32_t type) {
    // The type indexes the eight steps in GetAngle, which does not check it again, so a type
    // outside 0 to 7 is dropped here and the old one stays.
    if (type < 0 || type > 7) return;
    increment = type;
    BuildAngles();
}

void QmPolarSettings::SetSnapDistance(double value) {
    // Put as a negation so that NaN is refused together with negative values.
    if (!(value >= 0)) return;
    distance = value;
    if (value == 0) distance_on = false;
}

void QmPolarSettings::SetAddAnglesOn(bool value) {
    more_angles_on = value;
    BuildAngles();
}

double QmPolarSettings::GetAngle(int32_t index) const {
    static constexpr double degrees[] = {90, 45, 30, 22.5, 18, 15, 10, 5};
    // Index -1 asks for the step itself, in radians: type 1 gives 45 * Pi / 180. Other indexes
    // read the added angles, and 0 comes back for one out of range.
    if (index == -1) return degrees[increment] * Pi / 180;
    return 0 <= index && index < GetAngleCount() ? more_angles[static_cast<size_t>(index)] : 0;
}

bool QmPolarSettings::AddAngle(double angle, int32_t* code) {
    // A full list is reported as 2 even if the angle is also a duplicate, which alone gives 1. On
    // success the code is left unwritten.
    const bool is_full = more_angles.size() == MaxAngles;
    if (is_full || std::find(more_angles.begin(), more_angles.end(), angle) != more_angles.end()) {
        if (code) *code = is_full ? 2 : 1;
        return false;
    }
    // The list stays sorted, so the indexes of larger angles move up by one.
    more_angles.insert(std::upper_bound(more_angles.begin(), more_angles.end(), angle), angle);
    BuildAngles();
    return true;
}

bool QmPolarSettings::DeleteAngle(int32_t index) {
    if (index < 0 || index >= GetAngleCount()) return false;
    more_angles.erase(more_angles.begin() + index);
    BuildAngles();
    return true;
}

// Builds the list anew from the step and the added angles. Whatever changes either of them, or the
// switch for the added ones, has to call this afterwards.
void QmPolarSettings::BuildAngles() {
    constexpr size_t most = 100;
    angles.clear();
    // A step of 90 degrees gives 0, 90, 180 and 270; the full turn is left out, being the same
    // direction as 0.
    for (double sum = 0; sum < TwoPi; sum += GetAngle(-1)) angles.push_back(sum);
    if (more_angles_on)
        for (const double angle : more_angles)
            if (angles.size() < most && std::find(angles.begin(), angles.end(), angle) == angles.end())
                angles.push_back(angle);
    std::sort(angles.begin(), angles.end());
}

/* Of a view. */

/// Hosts do not know of the copies that commands and dialogs work on.
void CDorvaView::TellOf(int32_t property) {
    if (handle) KwFirePropChanged(drawing, property, handle);
}

void CDorvaView::SetAids(const CDorvaAids& aids) {
    // Kept for the comparison, as the next line overwrites all settings at once. Hosts hear of
    // changes only after that, so they find the new state complete.
    const CDorvaAids old = *this;
    static_cast<CDorvaAids&>(*this) = aids;
    const struct {
        int32_t property;
        bool before, now;
    } switches[] = {
        {1381, old.grid_on, grid_on},
        {1382, old.grid_snap_on, grid_snap_on},
        {1383, old.osnap.IsActive(), osnap.IsActive()},
        {1385, old.polar.on, polar.on},
        {1386, old.ortho_on, ortho_on},
    };
    for (const auto& one : switches)
        if (one.before != one.now) TellOf(one.property);
}

void CDorvaView::SetGridOn(bool on) {
    // Tells the host even if nothing changed, unlike the switches for object snap and polar
    // tracking.
    grid_on = on;
    TellOf(1381);
}

void CDorvaView::SetGridSnapOn(bool on) {
    grid_snap_on = on;
    TellOf(1382);
}

void CDorvaView::SetOrthoOn(bool on) {
    ortho_on = on;
    TellOf(1386);
}

void CDorvaView::SetOsnapOn(bool on) {
    if (std::exchange(osnap.on, on) != on) TellOf(1383);
}

void CDorvaView::SetPolarOn(bool on) {
    if (std::exchange(polar.on, on) != on) TellOf(1385);
}

void CDorvaView::SetGridOrigin(const CGePoint& origin) {
    // The lower corner first, then the upper one, whichever of them is the larger.
    grid_origin.x = std::min(std::max(origin.x, limits_low.x), limits_high.x);
    // With a lower limit of 10 and an upper one of 0, any origin ends at 0.
    grid_origin.y = std::min(std::max(origin.y, limits_low.y), limits_high.y);
}

void CDorvaView::SetBoldStepX(int32_t n) {
    // A value out of range is ignored, not moved to the nearest bound.
    if (2 <= n && n <= 100) bold_step_x = n;
}

void CDorvaView::SetBoldStepY(int32_t n) {
    if (2 <= n && n <= 100) bold_step_y = n;
}
