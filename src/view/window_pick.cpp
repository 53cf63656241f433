// window_pick.cpp: clicks that no command wants: they pick grips and entities, and draw a window that selects.
#include "database/block.h"
#include "database/drawing.h"
#include "foundation/events.h"
#include "foundation/options.h"
#include "view/command.h"
#include "view/window_messages.h"

#include <algorithm>

/* Entities. */

/// Answers whether there is one. Clicked once more it stays selected, and nothing else begins there.
static bool PickEntity(QmWindow& window, bool shift) {
    QmDbView& view = *window.view;
    CGeRect box;
    box.SetCenterHalf(window.cursor, view.GetPickboxSize());
    view.Refresh();
    // True here means that the click is used up, so OnWndPick doesn't open a window in a view that
    // has been replaced.
    if (window.view != &view) return true;
    QmDbEntity* const entity = view.PickEntity(box, false);
    if (!entity) return false;
    QmDbBlock& block = *view.block;
    // With pick_add a click adds and shift removes. Without it shift toggles the entity, and a
    // plain click selects it alone, after the rest has been unselected.
    const bool adds = Options->pick_add ? !shift : !shift || !entity->IsSelected();
    if (!Options->pick_add && !shift) block.UnselectAll();
    if (block.IsGone() || !block.SelectEntity(entity, adds)) return true;
    CmdReportSelection(window, 1);
    ViewWndRedraw(window);
    return true;
}

void ViewWndSelectWindow(QmWindow& window, const CGeRect& box, bool crossing, bool shift) {
    QmDbView& view = *window.view;
    view.Refresh();
    if (window.view == &view) ViewWndSelectFound(window, view.PickInWindow(box, crossing, false), shift);
}

void ViewWndSelectFound(QmWindow& window, const std::vector<QmDbEntity*>& found, bool shift) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return;
    // An empty result keeps the selection when pick_add is on and clears it otherwise, even with
    // shift.
    if (!found.empty())
        block->SelectPicked(found, shift);
    else if (!Options->pick_add)
        block->UnselectAll();
    CmdReportSelection(window, static_cast<uint32_t>(found.size()));
    ViewWndRedraw(window);
}

/* Clicks. */

static void SelectWindowTo(QmWindow& window, const CGePoint& at, bool shift) {
    // Reset first, so that a redraw caused by the selecting no longer shows the frame.
    window.select_state = SelectPick;
    // From right to left it takes what it crosses, too.
    ViewWndSelectWindow(window, CGeRect(window.corner, at), at.x <= window.corner.x, shift);
}

void OnWndPick(QmWindow& window, POINT pixel, uint32_t keys) {
    // The host has been asked where the cursor is.
    if (!window.view) return;
    const bool read_only = window.GetDrawing()->read_only, shift = keys & MK_SHIFT;
    if (!window.command) {
        // Without a command the click goes first to a drag under way, then to the grips, then to
        // the host, and only then to the entities.
        if (window.drag) return ViewWndPlaceGrips(window, window.cursor);
        if (window.select_state == SelectPick && !read_only && ViewWndPickGrip(window)) return;
        if (FireWndMouse(HostEvents.MouseDown, window, 1, pixel, keys) || !window.view) return;
    }
    if (read_only) return;
    if (window.select_state == SelectWindow) {
        // With pick_drag on, the release of the button closes the window instead, in OnWndPickEnd.
        if (!Options->pick_drag) SelectWindowTo(window, window.cursor, shift);
    } else if (window.select_state == SelectPick && !PickEntity(window, shift) && Options->pick_auto) {
        window.corner = window.cursor;
        window.select_state = SelectWindow;
        // Shows the start of the window at once, without waiting for the mouse to move.
        DrawMouseOverlay(window);
    }
}

bool OnWndPickEnd(QmWindow& window, uint32_t keys) {
    if (!Options->pick_drag || window.select_state != SelectWindow) return false;
    SelectWindowTo(window, window.cursor, keys & MK_SHIFT);
    return true;
}
