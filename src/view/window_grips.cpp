// window_grips.cpp: grips of what is selected: a click picks them, they follow the mouse, and another click puts them down.
#include "database/block.h"
#include "database/drawing.h"
#include "foundation/options.h"
#include "view/command.h"
#include "view/window_messages.h"

#include <algorithm>

// Entries are matched by entity id and index at each call, so no pointer to a grip has to survive
// between two mouse moves. A grip that is not in the drag loses its hot mark here.
const QmGrip* ViewWndGetDraggedGrip(QmWindow& window) {
    QmDbBlock* const block = window.GetBlock();
    if (!window.drag || !block) return nullptr;
    // They may have been made anew.
    const auto& dragged = window.drag.grips;
    const QmGrip* first = nullptr;
    for (QmGrip& grip : block->selection.grips) {
        const std::pair key(grip.entity->id, grip.index);
        grip.hot = std::find(dragged.begin(), dragged.end(), key) != dragged.end();
        if (key == dragged.front()) first = &grip;
    }
    if (!first) ViewWndDropGrips(window);
    return first;
}

bool ViewWndPickGrip(QmWindow& window) {
    QmDbView& view = *window.view;
    // The aperture is given in pixels and the hit test works in drawing units: 10 pixels at 0.5
    // units per pixel make 5 units.
    const double aperture = Options->snap_aperture_size * view.units_per_pixel;
    const QmGrip* const hit = view.HitGrips(window.cursor, aperture);
    if (!hit || window.view != &view) return false;
    const auto get_key = [](const QmGrip& grip) { return std::pair(grip.entity->id, grip.index); };
    // The hit grip must come first, because ViewWndGetDraggedGrip looks for the front entry and
    // ends the drag without it. Grips that were hot already join behind it.
    window.drag = {{get_key(*hit)}, window.cursor};
    for (const QmGrip& grip : window.GetBlock()->selection.grips)
        if (grip.hot && &grip != hit) window.drag.grips.push_back(get_key(grip));
    window.base.Set(hit->point);
    window.select_state = SelectNothing;
    ViewWndShowBuffer(window);
    return true;
}

void ViewWndDropGrips(QmWindow& window) {
    QmDbBlock* const block = window.GetBlock();
    // The handle of a viewport follows the mouse in the same way.
    if (QmActVport* const handle = block ? block->GetHotActVport() : nullptr) handle->hot = -1;
    // This test stands after the release of the viewport's handle, which has to be let go even
    // when no grips are dragged.
    if (!window.drag) return;
    window.drag = {};
    window.base.Clear();
    if (block)
        for (QmGrip& grip : block->selection.grips) grip.hot = false;
    if (window.view) window.view->osnap.override_modes = 0;
    ViewWndResetSelectState(window);
    ViewWndRedraw(window);
}

void ViewWndPlaceGrips(QmWindow& window, const CGePoint& at) {
    // In a read-only drawing nothing is moved, but the drag ends all the same. The angle is that
    // of the line from the base point to the new place.
    if (ViewWndGetDraggedGrip(window) && !window.GetDrawing()->read_only)
        CmdMoveGrips(*window.GetBlock(), at, GeAngleOfLine(window.base.point, at));
    ViewWndDropGrips(window);
}

void DrawDraggedGrips(QmWindow& window, HDC dc) {
    const QmGrip* const grip = ViewWndGetDraggedGrip(window);
    if (!grip) return;
    const QmDbView& view = *window.view;
    const CGePoint at = window.cursor, from = window.base.point;
    // While the cursor is still on the grip there is nothing to preview.
    if (at == grip->GetDrawPos(view.units_per_pixel)) return;
    view.DrawLine(dc, from, at);
    window.touched.AddLine(view.PointToPixel(from), view.PointToPixel(at));
    CDorvaView preview(view);
    CmdGripDragPreview(*view.block, preview, at, GeAngleOfLine(from, at));
    preview.DrawDrag(dc);
    window.touched.AddAll();
}
