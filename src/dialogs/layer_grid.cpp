// layer_grid.cpp: layers below each other, with all that a click can change of them.
#include "dialogs/items.h"
#include "dialogs/layers.h"

#include "commands/dialogs.h"
#include "database/linetype.h"

#include <tuple>

using L = QmDbLayer;

namespace {

// The numbers go to DgDrawSign as they are and count up from the first, so a sign put in between
// shifts those after it.
enum Sign { SignOn = 133, SignOff, SignLocked, SignUnlocked, SignPrinted, SignNotPrinted };

bool IsLocked(const L& layer) { return !layer.IsUnlocked(); }

// Makes the drawing function of a column with two signs. It copies the member pointer and both
// signs, as it is called long after this has returned.
auto Show(bool (L::*is_on)() const, Sign on, Sign off) {
    return [=](const L& layer, const DgCell& cell) { DgDrawSign(cell, (layer.*is_on)() ? on : off); };
}

}  // namespace

// Most of the functions made here capture this object, so it has to stay in place for as long as
// the grid uses its columns. The caller supplies the text for the linetype, because the two layer
// dialogs name it differently.
void DgLayerGrid::Open(HWND control, KwDialog settings, std::u16string (*get_linetype)(const L& layer)) {
    window = GetParent(control);
    // A column for the colour, or that of borders.
    const auto show_color = [this](auto member) {
        return [=, this](const L& layer, const DgCell& cell) {
            DgDrawColorItem(cell.dc, cell.place, layer.*member, view);
        };
    };
    const auto ask_color = [this](auto member) {
        return [=, this](const L& layer, HWND owner) {
            KwColor color = layer.*member;
            // Nothing is returned if the user cancels, which is different from choosing the same
            // colour again.
            return DgColor(owner, color, *view, false) ? std::optional(color) : std::nullopt;
        };
    };
    const auto sort_color = [this](auto member) {
        // Sorted by the colour as the view shows it, not by its number.
        return SortBy([=, this](const L& layer) { return KwColorToRgb(layer.*member, view); });
    };
    const auto show_lweight = [this](const L& layer, const DgCell& cell) {
        DgDrawLweightItem(cell.dc, cell.place, *drawing, layer.lineweight);
    };
    const auto ask_lweight = [this](const L& layer, HWND owner) {
        int32_t lineweight = layer.lineweight;
        return DgLayLweight(owner, *drawing, lineweight) ? std::optional(lineweight) : std::nullopt;
    };
    const auto ask_linetype = [this](const L& layer, HWND owner) {
        QmDbLinetype* linetype = layer.linetype;
        // The optional tells a cancelled dialog from a chosen linetype, whatever the pointer is.
        return DgSelLtype(owner, *drawing, linetype) ? std::optional(linetype) : std::nullopt;
    };
    // Goes through the grid's own SetVisible and not the layer's, so that the user is asked before
    // the current layer disappears.
    const auto set_visible = [this](L& layer, bool on) { SetVisible(layer, on); };
    // The first number of each column is the one that Hear compares with the clicked column, so
    // both have to be changed together.
    const DgColumns<L> columns = {
        {1, u"DG_LAY_H_NAME", 150, &L::GetName, DgRename},
        {2, u"DG_LAY_H_ON", 50, Show(&L::IsOn, SignOn, SignOff), SortBy(&L::IsOn), DgSwitch(&L::IsOn, set_visible),
         ForAllMarked},
        {3, u"DG_LAY_H_LOCK", 50, Show(&L::IsUnlocked, SignUnlocked, SignLocked), SortBy(IsLocked),
         DgSwitch(IsLocked, &L::SetLocked), ForAllMarked},
        {4, u"DG_LAY_H_COLOR", 80, show_color(&L::color), sort_color(&L::color),
         DgPick{ask_color(&L::color), &L::SetColor}, ForAllMarked},
        {5, u"DG_LAY_H_LTYPE", 100, get_linetype, DgPick{ask_linetype, &L::SetLinetype}, KeepsMarks},
        {6, u"DG_LAY_H_LW", 100, show_lweight, SortBy(&L::lineweight), DgPick{ask_lweight, &L::SetLineweight},
         ForAllMarked},
        {7, u"DG_LAY_H_PRINT", 50, Show(&L::IsPrintable, SignPrinted, SignNotPrinted), SortBy(&L::IsPrintable),
         DgSwitch(&L::IsPrintable, &L::SetPrintable), ForAllMarked},
        {8, u"DG_LAY_H_OBJS", 50, &L::use_count, ToRight},
        {9, u"DG_LAY_H_DESCR", 250, &L::GetDescription, &L::SetDescription},
        {10, u"DG_LAY_H_COLOR2", 80, show_color(&L::border_color), sort_color(&L::border_color),
         DgPick{ask_color(&L::border_color), &L::SetBorderColor}, ForAllMarked},
    };
    OpenGrid(control, u"DG_LAY_H_STATUS", columns, settings);
}

void DgLayerGrid::Hear(DgDialog& dialog) {
    const int column = grid->GetClicked().column;
    // A double click makes a layer current only in columns without a switch or a dialog of their
    // own: the name, the object count and the description. Row 0 is no layer.
    if (dialog.event == GRN_DBLCLK && grid->GetClicked().row && (column <= 1 || column == 8 || column == 9))
        MakeCurrent(dialog);
    if (dialog.event == GRN_INSERT) AddLayer();
    if (dialog.event == GRN_DELETE) MarkDeleted(dialog);
}

L* DgLayerGrid::AddLayer() {
    if (!CanEdit()) return nullptr;
    // The new layer gets colour 7 counted from by-block, no linetype and the default lineweight;
    // its name is left empty for the table to deal with.
    L* const layer = GetLayers().Add({}, KwColorByBlock + 7, nullptr, LweightDefault);
    if (!layer) return nullptr;
    Fill(layer->id);
    grid->Focus();
    return layer;
}

/// Before the current layer goes off, the user is asked.
void DgLayerGrid::SetVisible(L& layer, bool on) const {
    // The host or the user may delete the layer while the question is open. From there on only the
    // id is used, and the layer is looked up again.
    const uint64_t id = layer.id;
    // Every answer but No leaves the layer on.
    if (!on && table->active == &layer &&
        DgDialog{window, drawing}.Ask(Translate(u"CUROFF"), MB_YESNO | MB_ICONQUESTION) != IDNO)
        return;
    if (L* const found = GetLayers().FindRecord(id)) found->SetVisible(on);
}

void DgLayerGrid::MakeCurrent(DgDialog& dialog) {
    const auto* const layer = static_cast<const L*>(GetChosen());
    // Yes switches the layer on first; with another answer it becomes current while it is off. The
    // chosen row is fetched again after the question, since the layer may have gone meanwhile.
    if (layer && CanEdit() && !layer->IsOn() && CanBeCurrent(*layer) &&
        dialog.Ask(Translate(u"CUROFF"), MB_YESNO | MB_ICONQUESTION) == IDYES)
        if (auto* const found = static_cast<L*>(GetChosen())) found->SetVisible(true);
    DgRecords::MakeCurrent(dialog);
}

std::vector<QmLayState::Snapshot> DgLayerGrid::GetState() const {
    std::vector<QmLayState::Snapshot> all;
    // Copies in the order of the table, so that two states can be compared one by one after the
    // layers have changed.
    for (const L* layer = GetLayers().GetFirst(); layer; layer = layer->GetNext())
        all.push_back(QmLayState::CopyLayer(*layer));
    return all;
}

void DgLayerGrid::ShowChanges() {
    if (!IsThere()) return;
    std::vector<QmLayState::Snapshot> now = GetState();
    // Only what changes the picture is compared. A new description, for instance, causes no
    // redrawing.
    const auto looks_same = [](const QmLayState::Snapshot& a, const QmLayState::Snapshot& b) {
        const auto look = [](const auto& of) {
            return std::tie(of.layer, of.flags, of.color, of.border_color, of.linetype, of.lineweight);
        };
        return look(a) == look(b);
    };
    // The lengths are compared as well, so a layer more or less counts as a change.
    if (std::equal(now.begin(), now.end(), seen.begin(), seen.end(), looks_same)) return;
    // Becomes the state for the next comparison, so a second call without changes draws nothing.
    seen = std::move(now);
    drawing->RegenViews();
}
