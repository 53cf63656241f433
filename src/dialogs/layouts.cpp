// layouts.cpp: the layouts of a drawing, and what they are printed on.
#include "commands/dialogs.h"
#include "database/block_table.h"
#include "dialogs/records.h"
#include "view/tabs.h"

namespace {

using V = QmDbView;

// Changes reach the drawing at different times. New, marks for deletion and a new paper act on it
// while the dialog is open, but the viewports of new layouts and the zoom setting wait for Finish,
// which runs only after OK.
struct Layouts : DgRecords {
    QmWindow* window;
    // Ids of the layouts that New has added. They are ids and not pointers, so that Finish can
    // look each one up again and pass over those that are gone.
    std::vector<uint64_t> made{};
    // The check box changes this copy only. Finish writes it to the drawing, so Cancel has nothing
    // to put back.
    bool zoom_together = drawing->header.sync_zoom;

    // Null when no view has the id, so callers test before they use it.
    V* GetLayout(uint64_t id) const { return drawing->views->FindRecord(id); }
    static uint32_t CountObjects(const V& view) { return view.block ? view.block->CountNonErased() : 0; }
    std::u16string DescribeShown() const {
        const V* const shown = window->view;
        return Translate(u"CURRENT") + std::u16string(u" : ") + (shown ? shown->GetDisplayName() : u"");
    }

    void Open(HWND control);
    void Hear(DgDialog& dialog) {
        const auto [row, column] = grid->GetClicked();
        // A double-click on paper is left out, because that column has a picker of its own.
        if (dialog.event == GRN_DBLCLK && row && column != PaperColumn) MakeCurrent(dialog);
        if (dialog.event == GRN_INSERT) New(dialog);
        if (dialog.event == GRN_DELETE) Delete(dialog);
    }
    void New(DgDialog&);
    void Delete(DgDialog& dialog);
    void MakeCurrent(DgDialog& dialog);
    void Show(V& view);
    /// Who finds something in the model sees it on new paper, too.
    void Finish();

private:
    enum { StatusColumn, NameColumn, PaperColumn, ObjectsColumn };
};

void Layouts::Open(HWND control) {
    const auto is_shown = [this](const V& view) { return window->view == &view; };
    const auto draw_status = [=](const V& view, const DgCell& cell) {
        DgDrawStatus(cell, view, is_shown(view), CountObjects(view));
    };
    // Asks on a copy of the paper and answers nothing when the view is no layout or the user
    // cancels. Only put_paper stores a choice in the view.
    const auto ask_paper = [](const V& view, HWND owner) {
        QmPaperSize paper = view.page->paper;
        return view.IsLayout() && DgPageProp(owner, paper, view.drawing) ? std::optional(paper) : std::nullopt;
    };
    const auto put_paper = [](V& view, const QmPaperSize& paper) {
        view.SetPaper(paper);
        view.Changed();
    };
    // Paper sorts by twice its code plus its orientation, so both orientations of one size stay
    // together: code 9 gives 18 and, with landscape as 1, 19.
    const DgColumns<V> columns = {
        {StatusColumn, u"DG_LO_H_STATUS", 50, draw_status, SortBy(is_shown)},
        {NameColumn, u"DG_LO_H_NAME", 150, &V::GetDisplayName, DgRename},
        {PaperColumn, u"DG_LO_H_PAGE", 250, [](const V& view) { return ViewGetPageSetupText(*view.page); },
         SortBy([](const V& view) { return 2 * view.page->paper.code + view.page->paper.landscape; }),
         DgPick{ask_paper, put_paper}},
        {ObjectsColumn, u"DG_LO_H_ENTS", 50, &CountObjects, ToRight},
    };
    // Holds for each view but the first of the table. It is set before the grid is opened and
    // filled.
    passes = [this](const QmDbTableRecord& view) { return &view != table->GetFirst(); };
    OpenGrid(control, {columns.begin(), columns.end()}, DialogLayouts);
    Fill(window->view ? window->view->id : 0);
}

void Layouts::New(DgDialog&) {
    V* view = nullptr;
    // CanEdit comes first, so that a drawing that can only be read never gets a layout.
    if (!CanEdit() || !drawing->blocks->AddViewPaper({}, &view) || !view) return;
    view->RegenAll();
    made.push_back(view->id);
    // The grid is filled again with the new layout's id, and then takes the focus back from the
    // tool button.
    Fill(view->id);
    grid->Focus();
}

void Layouts::Show(V& view) {
    ViewWndSetView(*window, &view);
    // The drawing follows only when it is still there and the window really shows the view by now.
    // IsThere has to come first, since the rest relies on the drawing.
    if (IsThere() && window->view == &view) drawing->SetActiveView(&view);
}

void Layouts::MakeCurrent(DgDialog& dialog) {
    V* const view = GetLayout(grid->GetCurrent());
    if (!view) return;
    if (view->IsMarked()) return void(dialog.Ask(Translate(u"NOCUR")));
    if (!view->IsHiddenName()) return Show(*view);
    // Only translations have words for it.
    const std::u16string_view refusal = Translate(u"NOCUR2");
    // A text without a translation comes back as its whole key, the prefix DG_LO_ and NOCUR2, and
    // that is how it is recognised here.
    dialog.Ask(refusal == u"DG_LO_NOCUR2" ? u"A hidden view cannot be made current." : refusal);
}

// Works on the first marked row only, and switches its mark for deletion: a second call takes the
// mark away again.
void Layouts::Delete(DgDialog& dialog) {
    const std::vector<uint64_t> marked = grid->GetMarked();
    V* const view = CanEdit() && !marked.empty() ? GetLayout(marked.front()) : nullptr;
    if (!view) return;
    // Only setting the mark is refused for a layout with objects. Taking it away is always
    // possible.
    if (!view->IsMarked() && CountObjects(*view)) {
        dialog.Ask(Translate(u"NODEL") + std::u16string(Translate(u"NODEL3")));
        return grid->Focus();
    }
    view->SetMarked(!view->IsMarked());
    // A view that is about to go must not stay in the window, so another one is shown at once.
    if (IsThere() && window->view == view && view->IsMarked()) {
        // The model can always be shown.
        const auto is_shown = [](const V* other) { return !other || !(other->IsMarked() || other->IsHiddenName()); };
        // Looks forward first, then back; null ends the first search. With A, B and C, where B is
        // shown and now marked and C is marked already, C is skipped and A is shown. The search
        // back has to end at a view, because Show takes a reference.
        V* other = view->GetNext();
        while (!is_shown(other)) other = other->GetNext();
        if (!other) other = static_cast<V*>(view->prev);
        while (!is_shown(other)) other = static_cast<V*>(other->prev);
        Show(*other);
    }
    grid->Focus();
}

void Layouts::Finish() {
    const bool has_model = drawing->GetModelSpace()->CountNonErased();
    for (const uint64_t id : made) {
        V* const view = GetLayout(id);
        // New paper stays empty when the model has nothing to show, and layouts that are gone,
        // marked or without a block get no viewport.
        if (!has_model || !view || view->IsMarked() || !view->block) continue;
        CGeRect frame = ViewGetPaperBox(*view->page);
        frame.Scale(0.9, true);
        constexpr double to_fit = 0;
        view->block->AddViewport(frame, {}, to_fit, 0);
        view->RegenAll();
    }
    // An OK that leaves the setting as it was does not make the drawing count as modified.
    if (!CanEdit() || drawing->header.sync_zoom == zoom_together) return;
    drawing->SetSyncLayoutZoom(zoom_together);
    drawing->SetModified();
}

}  // namespace

bool DgLayouts(QmWindow& window) {
    using enum ControlKind;
    using L = Layouts;
    static const DgTable<L> table({.number = 1966,
                                   .title = u"DG_LAYOUTS",
                                   .help = 26,
                                   .resizable = true,
                                   .least = {400, 200},
                                   .settings = DialogLayouts},
                                  {{ToolButton, 102, u"DG_LO_TT_NEWPAP", DgPicture{171}, &L::New},
                                   {ToolButton, 103, u"DG_LO_TT_DELETE", DgPicture{172}, Beside, &L::Delete},
                                   {ToolButton, 104, u"DG_LO_TT_CURRENT", DgPicture{173}, Beside, &L::MakeCurrent},
                                   {Label, 105, &L::DescribeShown, Beside, Wide},
                                   {Custom, 106, CKwGrid::ClassName, SIZE{460, 90}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&L::Open}, &L::Hear},
                                   {Check, 107, u"DG_LO_SYNCZOOM", &L::zoom_together},
                                   {DefaultButton, 901, u"DG_OK"}});
    QmDrawing& drawing = *window.GetDrawing();
    // The base is initialised first, which is why zoom_together can read its start value from the
    // drawing.
    Layouts layouts{{&drawing, drawing.views.get(), u"DG_LO_"}, &window};
    const bool accepted = DgRun(table, layouts, window.hwnd, &drawing);
    // The drawing may have gone while the dialog was open, and Finish would use it.
    if (accepted && layouts.IsThere()) layouts.Finish();
    // The tabs are filled after Cancel, too, because New has added its layouts by then.
    if (QmViewTabs* const tabs = QmViewTabs::Find(window)) tabs->Fill();
    return accepted;
}
