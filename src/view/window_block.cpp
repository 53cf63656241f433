// window_block.cpp: editing a block in place: for a while the view of the model shows it instead.
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/text_style.h"
#include "view/window.h"

#include <utility>

bool ViewWndBeginBlockEdit(QmWindow& window, QmDbBlock* block) {
    if (!window.view || !block || block->type != BlockUser) return false;
    QmDbView& model = *window.GetDrawing()->views->GetFirst();
    // Whoever goes on to another block comes back to where the first was begun.
    const QmBlockEdit edit =
        window.IsEditingBlock() ? window.block_edit : QmBlockEdit{window.view->id, model.visible_box};
    if (window.view != &model) ViewWndSetView(window, &model);
    // The host has heard of it.
    if (window.view != &model || block->IsGone() || !model.SetBlock(block, true)) return false;
    window.block_edit = edit;
    ViewWndZoomExtents(window);
    model.ClearHistory();
    return true;
}

void ViewWndLeaveBlock(QmWindow& window) {
    QmDbView& view = *window.view;
    const QmBlockEdit edit = std::exchange(window.block_edit, {});
    if (!view.block || view.block->type != BlockUser) return;
    QmDrawing& drawing = *window.GetDrawing();
    QmDbBlock* const edited = view.block;
    // Texts are as long as they were unless there are other fonts now.
    if (drawing.text_styles->FindFonts()) drawing.FlagTextsForUpdate(nullptr);
    // From here the view shows nothing, so that references are shown anew with all the others.
    view.SetBlock(drawing.GetModelSpace(), false);
    drawing.SyncBlockRefs(edited, true);
    view.Refresh();
    edit ? view.ZoomBox(edit.model_box) : view.ZoomExtents(false);
    view.ClearHistory();
}

bool ViewWndEndBlockEdit(QmWindow& window) {
    if (!window.IsEditingBlock()) return false;
    const uint64_t before = window.block_edit.view;
    const QmDrawing* const drawing = window.GetDrawing();
    ViewWndLeaveBlock(window);
    // The host has heard of much.
    if (!window.view || window.GetDrawing() != drawing) return true;
    QmDbView* const view = window.GetDrawing()->views->FindRecord(before);
    ViewWndSetView(window, view ? view : window.view);
    return true;
}
