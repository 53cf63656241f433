// select_linetype.cpp: one of the linetypes of a drawing, with a picture of it.
#include "database/linetype.h"
#include "dialogs/layers.h"
#include "dialogs/linetypes.h"

using L = QmDbLinetype;

namespace {

// `chosen` is kept beside the grid because DgSelLtype needs the id after the dialog, when the
// control no longer exists.
struct LinetypeChoice {
    QmDrawing* drawing;
    uint64_t chosen;
    CKwGrid* grid = nullptr;

    const L* GetChosen() const { return drawing->linetypes->FindRecord(grid->GetCurrent()); }
    void Open(HWND control) {
        const DgColumns<L> columns = {{0, u"DG_SLT_H_NAME", 150, &L::GetName},
                                      {1, u"DG_SLT_H_DESCR", 350, &L::GetDescription}};
        grid = static_cast<CKwGrid*>(Control::Find(control));
        grid->SetColumns({columns.begin(), columns.end()}, Settings->dialogs[DialogSelectLinetype].column_widths,
                         [linetypes = drawing->linetypes.get()](uint64_t id) { return linetypes->FindRecord(id); });
        grid->SortRows(0);
        std::vector<uint64_t> ids;
        // ByLayer and ByBlock are left out: they refer to the linetype of a layer or a block and
        // have no pattern of their own.
        for (const L* linetype = drawing->linetypes->GetFirst(); linetype; linetype = linetype->GetNext())
            if (linetype->GetKind() != LtypeByLayer && linetype->GetKind() != LtypeByBlock) ids.push_back(linetype->id);
        grid->Fill(ids);
        grid->Select(chosen);
    }
    void Hear(DgDialog&) {
        // Without a current row the earlier id stays, so OK can still give back the linetype that
        // was passed in, even one that isn't in the list.
        if (grid->GetCurrent()) chosen = grid->GetCurrent();
    }
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        DgPaintLinetype(GetChosen(), *drawing->views->GetActive(), item);
    }
};

}  // namespace

bool DgSelLtype(HWND owner, QmDrawing& drawing, QmDbLinetype*& linetype) {
    using enum ControlKind;
    using D = LinetypeChoice;
    static const DgTable<D> table({.number = 1927, .title = u"DG_SELLTYPE", .help = 16},
                                  {{Custom, 102, CKwGrid::ClassName, SIZE{520, 240}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {Picture, 103, SIZE{520, 38}, Wide, &D::PaintPreview},
                                   {DefaultButton, 901, u"DG_OK"}});
    // An id of 0 stands for no linetype at the start.
    D choice{&drawing, linetype ? linetype->id : 0};
    if (!DgRun(table, choice, owner, &drawing)) return false;
    // The host may have deleted it meanwhile.
    QmDbLinetype* const chosen = drawing.linetypes->FindRecord(choice.chosen);
    // If the id finds no record, the caller's pointer is left alone and the result is false, as
    // after a Cancel.
    if (chosen) linetype = chosen;
    return chosen;
}
