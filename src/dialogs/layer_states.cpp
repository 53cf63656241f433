// layer_states.cpp: what all layers looked like at some time, saved under a name, to be brought back.
#include "dialogs/layers.h"
#include "foundation/handle.h"

namespace {

using S = QmLayState;

/// Stays chosen when the dialog opens again.
uint64_t last_state = 0;

// What the dialog works on. The states themselves belong to the layer table; the grid only holds
// their ids and is null until Open has run.
struct States {
    QmDrawing* drawing;
    CKwGrid* grid = nullptr;

    QmDbLayerTable& GetLayers() const { return *drawing->layers; }
    bool IsReadOnly() const { return drawing->read_only; }
    // The grid is tested before its row, as the buttons may ask this before the grid is opened.
    bool CanNotChoose() const { return IsReadOnly() || !grid || !grid->GetCurrent(); }

    void Open(HWND control);
    void Fill();
    void Hear(DgDialog& dialog);
    void New(DgDialog&);
    void Delete(DgDialog&);
    bool Restore(DgDialog&);
    // Only opens the editor in the name column. The new name is stored by the function that Open
    // gives to that column.
    void Rename(DgDialog&) { grid->EditCell(0); }
};

void States::Open(HWND control) {
    const auto rename = [drawing = drawing](S& state, std::u16string_view name) {
        // An empty name is ignored and the old one stays.
        if (name.empty()) return;
        state.name = CutText(name, S::MaxName);
        drawing->SetModified();
    };
    const DgColumns<S> columns = {{0, u"DG_LAY_H_NAME", 260, &S::name, rename}};
    grid = static_cast<CKwGrid*>(Control::Find(control));
    grid->can_edit = !IsReadOnly();
    // Rows are found by id through this function, so they don't depend on where a state is in the
    // list.
    grid->SetColumns({columns.begin(), columns.end()}, nullptr,
                     [this](uint64_t id) { return GetLayers().FindState(id); });
    grid->SortRows(0);
    auto& states = GetLayers().states;
    // This sorts the list in the drawing itself, and Fill takes its order from there. States of
    // the same name keep their order.
    std::stable_sort(states.begin(), states.end(), [](const auto& a, const auto& b) { return a->name < b->name; });
    Fill();
}

void States::Fill() {
    std::vector<uint64_t> ids;
    for (const auto& state : GetLayers().states) ids.push_back(state->id);
    grid->Fill(ids);
    // The state chosen last is selected again; if it is gone, the first one takes its place. An
    // empty list selects nothing.
    if (!grid->Select(last_state) && !ids.empty()) grid->Select(ids.front());
}

void States::Hear(DgDialog& dialog) {
    // Remembered at each message while there is a current row, so the choice outlives the dialog.
    if (grid->GetCurrent()) last_state = grid->GetCurrent();
    if (dialog.event == GRN_INSERT) New(dialog);
    if (dialog.event == GRN_DELETE) Delete(dialog);
    // Ends with the number of the restore button, so that DgLayStateMan sees no difference between
    // the two ways.
    if (dialog.event == GRN_DBLCLK && Restore(dialog)) EndDialog(dialog.window, 104);
}

void States::New(DgDialog&) {
    if (IsReadOnly()) return;
    const auto is_taken = [this](const std::u16string& name) {
        const auto& states = GetLayers().states;
        return std::any_of(states.begin(), states.end(), [&](auto& state) { return EqualNoCase(state->name, name); });
    };
    std::u16string name;
    int number = 0;
    // Counts up from 1 to the first free name, regardless of case: if the names with 1 and 2 are
    // taken, the new one gets 3.
    do name = FormatText(u"%s %d", KwTranslate(u"DG_LAY_STATENAME"), ++number);
    while (is_taken(name));
    // Set before Fill, which then selects the new state.
    last_state = GetLayers().NewState(name)->id;
    drawing->SetModified();
    Fill();
}

void States::Delete(DgDialog&) {
    if (IsReadOnly()) return;
    const std::vector<uint64_t> marked = grid->GetMarked();
    // The number of erased states decides: if none of the marked ones was there, the drawing does
    // not count as modified.
    if (!std::erase_if(GetLayers().states, [&](const auto& state) {
            return std::find(marked.begin(), marked.end(), state->id) != marked.end();
        }))
        return;
    drawing->SetModified();
    Fill();
}

bool States::Restore(DgDialog&) {
    const S* const state = GetLayers().FindState(grid->GetCurrent());
    if (IsReadOnly() || !state) return false;
    // The host hears of each layer, and may delete others, or the state.
    const S restored = *state;
    std::vector<uint64_t> ids;
    // All ids are gathered before the first layer is changed, because a layer deleted on the way
    // would break the walk from one to the next.
    for (const QmDbLayer* layer = GetLayers().GetFirst(); layer; layer = layer->GetNext()) ids.push_back(layer->id);
    // A layer that has gone since then is skipped, and the others are still restored.
    for (const uint64_t id : ids)
        if (QmDbLayer* const layer = GetLayers().FindRecord(id)) restored.RestoreLayer(*layer);
    return true;
}

}  // namespace

bool DgLayStateMan(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = States;
    static const auto grey = GreyIf(&D::IsReadOnly);
    // Deleting, restoring and renaming need a current row, while a new state can be made in an
    // empty list.
    static const auto grey_without = GreyIf(&D::CanNotChoose);
    static const DgTable<D> table({.number = 1924, .title = u"DG_LAYSTATMAN", .help = 9, .has_own_buttons = true},
                                  {{Box},
                                   {Custom, 101, CKwGrid::ClassName, SIZE{300, 220}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {End},
                                   {Box, 0, Beside},
                                   {Button, 102, u"DG_LSM_NEW", &D::New, grey},
                                   {Button, 103, u"DG_LSM_DELETE", &D::Delete, grey_without},
                                   {Button, 104, u"DG_LSM_RESTORE", &D::Restore, grey_without},
                                   {Button, 105, u"DG_RENAME", &D::Rename, grey_without},
                                   {End},
                                   {Button, 8, u"DG_CLOSE"}});
    D states{&drawing};
    // True only if a state was restored, by the button or by a double click. Just closing the
    // dialog gives false.
    return DgRun(table, states, owner, &drawing) == 104;
}
