// window_layouts.cpp: from the model to its layouts and back, also through the viewports that show it.
#include "database/block_table.h"
#include "database/drawing.h"
#include "entities/viewport.h"
#include "view/command.h"
#include "view/window.h"

// Answers whether a view was found, not whether the window shows it in the end. The null test of
// window.view also covers the view argument, since both callers pass that same pointer.
static bool ShowLayout(QmWindow& window, QmDbView* view, QmDbView* (*go_on)(const QmDbView& view)) {
    if (!window.view || window.IsEditingBlock()) return false;
    // Stepping comes before the test, so the search starts behind the current view. Hidden names
    // are passed over until a visible one or the end of the list.
    do view = go_on(*view);
    while (view && view->IsHiddenName());
    if (view) ViewWndSetView(window, view);
    return view;
}

bool ViewWndNextLayout(QmWindow& window) {
    return ShowLayout(window, window.view, [](const QmDbView& view) { return view.GetNext(); });
}

bool ViewWndPrevLayout(QmWindow& window) {
    return ShowLayout(window, window.view, [](const QmDbView& view) { return static_cast<QmDbView*>(view.prev); });
}

void ViewWndShowModel(QmWindow& window) {
    if (!window.view || window.IsEditingBlock() || window.GetBlock() == window.GetDrawing()->GetModelSpace()) return;
    // A user's block can be shown here although this window is not editing it. Then the view stays
    // the same and gets the model back, instead of another view being set.
    if (window.GetBlock() && window.GetBlock()->type == BlockUser) {
        ViewWndLeaveBlock(window);
        ViewWndRedraw(window);
    } else {
        ViewWndSetView(window, window.GetDrawing()->views->GetFirst());
    }
}

/* Viewports. */

/// Shows a view of the drawing and there what a viewport does, with something around it.
static void GoTo(QmWindow& window, QmDbView* view, CGeRect box) {
    // FindByBlock may find no view for a viewport's block.
    if (!view) return;
    ViewWndSetView(window, view);
    // The host may want to see something else.
    if (window.view != view) return;
    box.Scale(1.5, true);
    ViewWndZoomRect(window, box.GetLowerLeft(), box.GetUpperRight());
}

/// The model, with the handles of the viewport.
static void GoToModel(QmWindow& window, QmDbViewport& viewport) {
    const QmDrawing& drawing = *window.GetDrawing();
    QmDbBlock& model = *drawing.GetModelSpace();
    // The box is copied first, so that the viewport is not needed once ActivateViewport has run.
    const CGeRect box = viewport.GetModelBox();
    model.ActivateViewport(true, &viewport);
    model.UnselectAll();
    // The window may show another drawing by now. The old one is compared by address and used
    // further if it is still the same.
    if (window.GetDrawing() == &drawing) GoTo(window, drawing.views->GetFirst(), box);
}

void ViewWndSwitchViewport(QmWindow& window) {
    const QmDbBlock* const block = window.GetBlock();
    if (!block || window.IsEditingBlock()) return;
    // In a layout the viewport under the cursor leads to the model. In the model an active
    // viewport's entry leads back to the view of the block that holds the viewport, zoomed to its
    // frame.
    if (window.view->IsLayout()) {
        if (QmDbViewport* const viewport = block->FindViewportAt(window.cursor)) GoToModel(window, *viewport);
    } else if (const QmActVport* const entry = block->FindActVportAt(window.cursor)) {
        const auto& viewport = static_cast<const QmDbViewport&>(*entry->viewport);
        GoTo(window, window.GetDrawing()->views->FindByBlock(viewport.block), viewport.GetValue().frame);
    }
}

void ViewWndSetViewportActive(QmWindow& window, bool activate) {
    const QmDbBlock* const block = window.GetBlock();
    QmDbViewport* const viewport = block && window.view->IsLayout() ? block->FindViewportAt(window.cursor) : nullptr;
    if (!viewport || viewport->active == activate) return;
    // Activating moves the window to the model, while deactivating stays in the layout and cancels
    // the running command.
    if (activate) return GoToModel(window, *viewport);
    window.GetDrawing()->GetModelSpace()->ActivateViewport(false, viewport);
    CancelWndCommand(window);
}
