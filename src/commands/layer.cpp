// layer.cpp: LAYER: the layers of the drawing. From there, objects can be selected whose layers belong into a group.
#include "commands/layer.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/layer.h"
#include "foundation/handle.h"

namespace {

class Layer : public QmCommand {
public:
    using QmCommand::QmCommand;

    bool Start(int32_t) override { return Open(); }
    void OnRButtonDown(const CGePoint&) override {
        Collect();
        if (!Open()) Stop();
    }
    /// Whoever thinks better of selecting does not see the dialog again, in which layers are marked.
    void Finish() override {
        QmDrawing* const marked = KwFromHandle<QmDrawing>(drawing, SignDrawing);
        if (answer != LayersClosed && marked) DgForgetMarks(*marked);
    }

private:
    QmLayersAnswer answer = LayersClosed;
    /// The window may show another one by now.
    void* drawing = nullptr;

    /// False when there is nothing to select.
    bool Open();
    void Collect() const;
};

bool Layer::Open() {
    drawing = KwToHandle(window.GetDrawing());
    answer = DgLayers(window.hwnd, *window.view);
    if (answer == LayersClosed || !window.view) return false;
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
    BeginSelect();
    return true;
}

/// The layers of what is selected join the current group, or take the place of those that it had.
void Layer::Collect() const {
    QmDbBlock* const block = window.GetBlock();
    const bool is_same = block && KwToHandle(block->drawing) == drawing;
    QmLayFilter* const group = is_same ? block->drawing->layers->filters.FindCurrent() : nullptr;
    if (!group || group->type != FilterGroup || !block->selection.GetCount()) return;
    if (answer == LayersToReplace) group->layers.clear();
    for (const QmDbEntity* entity : block->selection.GetMembers())
        if (entity->layer) group->AddLayerId(entity->layer->id);
    block->drawing->SetModified();
}

}  // namespace

void CmdEditLayers(QmWindow& window) { DgLayersNoFilter(window.hwnd, *window.view); }
void CmdAskLineweight(QmWindow& window) { DgLweight(window.hwnd, *window.GetDrawing()); }

QmCommand* CmdMakeLayer(QmWindow& window) { return new Layer(window); }
