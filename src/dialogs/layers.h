// layers.h: what the dialogs of layers have in common: their grid, and what it does.
#pragma once

#include "database/layer.h"
#include "database/view.h"
#include "dialogs/records.h"

struct DgLayerGrid : DgRecords {
    /// Has the colours of what is drawn.
    QmDbView* view;
    /// As the layers were when views were regenerated last.
    std::vector<QmLayState::Snapshot> seen;
    HWND window = nullptr;

    explicit DgLayerGrid(QmDbView& view)
        : DgRecords{view.drawing, view.drawing->layers.get(), u"DG_LAY_"}, view(&view), seen(GetState()) {}

    QmDbLayerTable& GetLayers() const { return static_cast<QmDbLayerTable&>(*table); }
    bool IsReadOnly() const { return !CanEdit(); }

    void Open(HWND control, KwDialog settings, std::u16string (*get_linetype)(const QmDbLayer& layer));
    /// A click that makes a layer current, and the keys.
    void Hear(DgDialog& dialog);
    /// Answers the new one; null when the drawing can only be read.
    QmDbLayer* AddLayer();
    void New(DgDialog&) { AddLayer(); }
    void MakeCurrent(DgDialog& dialog);

    /// Deletes what is marked, and shows the rest.
    void Apply(bool accepted) {
        Finish(accepted);
        ShowChanges();
    }
    /// Views show what has become of the layers.
    void ShowChanges();

private:
    std::vector<QmLayState::Snapshot> GetState() const;
    void SetVisible(QmDbLayer& layer, bool on) const;
};

/// One of the linetypes of a drawing. False when the user cancels.
bool DgSelLtype(HWND owner, QmDrawing& drawing, QmDbLinetype*& linetype);
/// A lineweight for a layer.
bool DgLayLweight(HWND owner, QmDrawing& drawing, int32_t& lineweight);
/// The saved states of the layers. True when one was restored.
bool DgLayStateMan(HWND owner, QmDrawing& drawing);
