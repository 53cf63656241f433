// layer.cpp: LAYER: the layers of the drawing. From there, objects can be selected whose layers belong into a group.
#include "database/layer.h"
#include "commands/layers.h"
#include "database/block.h"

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
        if (answer != LayersClosed && window.view) DgForgetMarks(*window.GetDrawing());
    }

private:
    QmLayersAnswer answer = LayersClosed;

    /// False when there is nothing to select.
    bool Open();
    void Collect() const;
};

bool Layer::Open() {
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
    QmLayFilter* const group = block ? block->drawing->layers->filters.FindCurrent() : nullptr;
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
