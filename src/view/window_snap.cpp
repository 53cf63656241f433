// window_snap.cpp: from the pixel under the mouse to the point that it stands for.
#include "database/block.h"
#include "database/drawing.h"
#include "foundation/events.h"
#include "foundation/options.h"
#include "view/command.h"
#include "view/window_messages.h"

#include <cmath>

/// Whether the next point goes into the drawing. While the user selects it doesn't.
static bool IsDrawing(const QmWindow& window) {
    const QmCommand* const command = window.command;
    return command ? command->wants_points && !command->selecting : static_cast<bool>(window.drag);
}

uint32_t ViewWndGetSnapModes(const QmWindow& window) {
    if (!window.view || !IsDrawing(window)) return 0;
    const QmOsnapSettings& osnap = window.view->osnap;
    if (osnap.override_modes) return osnap.override_modes & ~uint32_t{SnapNone};
    if (window.command && window.command->snap_modes) return window.command->snap_modes;
    return osnap.on && !(window.command && window.command->hides_snaps) ? osnap.modes : 0;
}

/* Each may move the cursor's point, and answers whether the mouse goes with it. The first one decides. */

static bool AskHost(QmWindow& window, double aperture) {
    CGePoint at = window.cursor;
    if (!HostEvents.MouseSnap.Fire(KwToHandle(&window), aperture, &at.x, &at.y)) return false;
    if (!std::isfinite(at.x + at.y)) return false;
    window.cursor = at;
    return true;
}

/// Between vertical and horizontal, whichever is nearer.
static void KeepStraight(const QmDbView& view, const CGePoint& base, CGePoint& point) {
    const auto round = [&](double way) { return view.polar.distance_on ? ViewRoundTo(view.polar.distance, way) : way; };
    const CGePoint way = point - base;
    point = base;
    if (std::fabs(way.y) > std::fabs(way.x))
        point.y += round(way.y);
    else
        point.x += round(way.x);
}

static bool FollowRay(QmWindow& window, double aperture, uint32_t modes) {
    QmDbView& view = *window.view;
    const QmBasePoints& base = window.base;
    // As the only kind for the next point, or one of those that are on.
    bool crossing = view.osnap.override_modes ? modes == SnapIntersection : modes & SnapIntersection;
    CGePoint& cursor = window.cursor;
    if (!view.PolarTrack(cursor, aperture, base.point, base.has_previous ? &base.previous : nullptr, crossing))
        return false;
    window.caught = {crossing ? uint32_t{SnapIntersection} : 0, cursor, true, CGeLine(base.point, cursor)};
    return true;
}

static bool Snap(QmWindow& window, bool click) {
    const double aperture = Options->snap_aperture_size * window.GetPixelSize();
    CGePoint& cursor = window.cursor;
    if (AskHost(window, aperture)) return true;
    if (!window.view) return false;
    QmDbView& view = *window.view;
    if (Options->grips && view.SnapToGrip(cursor, window.drag ? &window.drag.start : nullptr, aperture)) return true;

    if (IsDrawing(window)) {
        const QmBasePoints& base = window.base;
        const uint32_t modes = ViewWndGetSnapModes(window);
        view.Refresh();
        if (window.view != &view) return false;
        if (modes) {
            CGePoint point = cursor;
            if (const uint32_t kind = view.FindSnap(point, aperture, modes, base.is_set ? &base.point : nullptr)) {
                window.caught = {kind, point, false, {}};
                // Without the magnet only the marker shows where a click would go.
                if (click || Options->snap_magnet) cursor = point;
                return Options->snap_magnet;
            }
        }
        if (base.is_set) {
            if (FollowRay(window, aperture, modes)) return true;
            if (view.ortho_on && (!window.command || window.command->ortho_allowed)) {
                KeepStraight(view, base.point, cursor);
                return true;
            }
        }
    }
    return view.grid_snap_on && !(window.command && window.command->hides_snaps) && view.SnapToGrid(cursor);
}

void CursorToDrawPoint(QmWindow& window, POINT& pixel, bool click) {
    window.caught = {};
    if (!window.view) return;
    window.cursor = window.view->PixelToPoint(pixel);
    // While viewports are being moved there is nothing else to catch.
    if (QmDbBlock* const block = window.view->block; block && !block->active_viewports.empty()) {
        const double aperture = Options->snap_aperture_size * window.GetPixelSize();
        const bool takes = click && !block->drawing->read_only;
        if (block->HitActVportHandle(window.cursor, takes, aperture)) pixel = window.view->PointToPixel(window.cursor);
        return;
    }
    if (Snap(window, click) && window.view) pixel = window.view->PointToPixel(window.cursor);
}
