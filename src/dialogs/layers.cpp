// layers.cpp: the layers of a drawing, found by filters, and the smaller dialog without them.
#include "dialogs/layers.h"

#include "commands/layer.h"
#include "database/linetype.h"
#include "platform/controls/tree_view.h"
#include "platform/dialogs/menu.h"

namespace {

using L = QmDbLayer;

// One numbering for the menus over filters and over layers, so that Choose can serve both dialogs.
enum MenuId {
    MenuTree = 1,
    MenuCurrent,
    MenuNew,
    MenuDelete,
    MenuRemove,
    MenuVisible,
    MenuHidden,
    MenuLock,
    MenuUnlock,
    MenuRename,
    MenuDeleteFilter,
    MenuAdd,
    MenuReplace,
    MenuProperties,
    MenuConvert
};
// The last two belong to no control. The dialog ends with them when the user is to select objects,
// and DgLayers turns them into its answer.
constexpr int TreeId = 108, SplitterId = 109, LayersToAddId = 972, LayersToReplaceId = 973;

/// Filters are known by their numbers: the host may have made others meanwhile.
QmLayFilter* FindFilter(QmLayFilter& from, intptr_t number) {
    // The filter itself is compared first, then its children in depth, so a search from the root
    // covers the whole tree. The numbers are those that FillTree gave out last; null means that
    // the filter is gone.
    if (from.number == number) return &from;
    for (const auto& child : from.children)
        if (QmLayFilter* const found = FindFilter(*child, number)) return found;
    return nullptr;
}

/// The menu over a layer.
std::vector<DgMenuLine> GetLayerMenu(const L* layer) {
    // Beside the rows there is nothing to delete or to make current, so only a new layer is
    // offered.
    if (!layer) return {{MenuNew, u"DG_LAY_M2_NEW"}};
    return {{MenuCurrent, u"DG_LAY_M2_CURRENT"},
            {MenuNew, u"DG_LAY_M2_NEW"},
            {MenuDelete, layer->IsMarked() ? u"DG_LAY_M2_UNDELETE" : u"DG_LAY_M2_DELETE"}};
}

// Carries out the commands that both dialogs have in common. Other numbers do nothing, so a dialog
// with more commands handles its own before it calls this.
void Choose(DgLayerGrid& layers, DgDialog& dialog, int chosen) {
    if (chosen == MenuCurrent) layers.MakeCurrent(dialog);
    if (chosen == MenuNew) layers.New(dialog);
    if (chosen == MenuDelete) layers.MarkDeleted(dialog);
}

/* With filters. */

struct Layers : DgLayerGrid {
    // Null until OpenTree has run.
    TreeView* tree = nullptr;
    /// New ones are shown, whatever the filter says of them.
    std::vector<uint64_t> added;

    using DgLayerGrid::DgLayerGrid;

    // Its option tells whether the tree of filters is shown.
    KwDialogState& GetSettings() const { return Settings->dialogs[DialogLayerProperties]; }
    QmLayFilter& GetFilter() const {
        QmLayFilter* const filter = GetLayers().filters.FindCurrent();
        // Without a current filter the root is used, so callers get a filter in any case.
        return filter ? *filter : GetLayers().filters;
    }
    bool Shows(const QmDbTableRecord& layer) const {
        // Unequal means shown: a layer that passes is shown if the filter is not inverted, and one
        // that fails is shown if it is. Layers in the added list are shown either way.
        return GetFilter().Passes(static_cast<const L&>(layer)) != GetLayers().invert_filter ||
               std::find(added.begin(), added.end(), layer.id) != added.end();
    }

    void OpenTree(HWND control);
    void OpenLayers(HWND control);
    void Refill();
    void FillTree();
    // The setting and both controls change together, so the next dialog opens as this one was
    // left. The splitter goes with the tree, as it has nothing to divide without it.
    void ShowTree(bool on) const {
        GetSettings().option = on;
        for (const int id : {TreeId, SplitterId}) ShowDlgItem(window, id, on);
    }

    void HearTree(DgDialog& dialog);
    void RenameFilter(DgDialog& dialog, const NMTREEVIEW& notice);
    void AskFilterMenu(DgDialog& dialog);
    void NewFilter(DgDialog&);
    void DeleteFilter();

    void HearLayers(DgDialog& dialog);
    void AskLayerMenu(DgDialog& dialog);
    void NewLayer(DgDialog&);
    QmLayFilter* FindTarget() const;
    void Drop();
    void RemoveFromFilter();
    void EditStates(DgDialog& dialog) {
        // True means that a state was restored, and the user goes on in the grid.
        if (DgLayStateMan(dialog.window, *drawing)) grid->Focus();
    }

    bool IsInverted() const { return GetLayers().invert_filter; }
    void Invert(bool on) {
        // Set before Refill, which asks Shows about each layer and so needs the new value.
        GetLayers().invert_filter = on;
        Refill();
    }
    bool IsForToolbar() const { return GetLayers().filter_toolbar; }
    void SetForToolbar(bool on) { GetLayers().filter_toolbar = on; }
    std::u16string DescribeFilter() const {
        // The label may be asked for its text before the grid is there, which then counts as 0
        // shown. The total includes the layers that the filter hides.
        const int shown = grid ? grid->GetCount() : 0, all = static_cast<int>(table->GetCount());
        return GetFilter().name + u" : " + KwTranslateFormat(u"DG_LAY_STATUS", shown, all);
    }
};

void Layers::Refill() {
    // From here on new layers have to pass the filter like all others. This is what sets Refill
    // apart from a plain Fill, which keeps them in view.
    added.clear();
    Fill(table->active ? table->active->id : 0);
}

/* Filters. */

void Layers::OpenTree(HWND control) {
    tree = static_cast<TreeView*>(Control::Find(control));
    // The order matters: FillTree refers to these pictures as 0, 1 and 2.
    for (const int picture : {121, 122, 123}) tree->pictures.push_back(DgGetPicture(picture));
    FillTree();
}

void Layers::FillTree() {
    int32_t count = 0;
    int current = 0;
    tree->Clear();
    // Takes itself as an argument, since a lambda can't call itself by name. A filter is added
    // before its children, so the root is item 0.
    const auto add = [&](auto& self, QmLayFilter& filter, int depth) -> void {
        // Numbers are given out anew at each filling, from 1 at the root: its first child is 2,
        // and a child of that one 3. They are stored with the items, which lets a click find its
        // filter without keeping a pointer.
        filter.number = ++count;
        const int picture = filter.type == FilterAll ? 0 : filter.type == FilterGroup ? 2 : 1;
        const int item = tree->Add(filter.name, depth, picture, filter.number);
        // If no filter is current, the item stays 0, which selects the root.
        if (filter.current) current = item;
        for (const auto& child : filter.children) self(self, *child, depth + 1);
    };
    add(add, GetLayers().filters, 0);
    tree->Expand(0, true);
    tree->Select(current);
}

void Layers::HearTree(DgDialog& dialog) {
    const auto& notice = *reinterpret_cast<const NMTREEVIEW*>(dialog.notice);
    switch (dialog.event) {
        case TVN_SELCHANGED:
            // The data of an item is the number of its filter. Refill then shows the layers of the
            // filter that has become current.
            GetLayers().filters.SetCurrentByNumber(static_cast<int32_t>(tree->GetData(notice.item)));
            return Refill();
        case TVN_BEGINLABELEDIT:
            // A true answer forbids the editing. The built-in filters, whose types come before
            // FilterProperties, keep their names, and so do all filters in a read-only drawing.
            dialog.answer = IsReadOnly() || GetFilter().type < FilterProperties;
            return;
        case TVN_ENDLABELEDIT:
            // Without a text the user has cancelled the editing.
            if (notice.text) RenameFilter(dialog, notice);
            return;
        case NM_RCLICK:
            // The menu works on the current filter, so the one under the mouse has to be selected
            // first.
            tree->Select(notice.item);
            return AskFilterMenu(dialog);
    }
}

void Layers::RenameFilter(DgDialog& dialog, const NMTREEVIEW& notice) {
    QmLayFilter& root = GetLayers().filters;
    QmLayFilter* const filter = FindFilter(root, tree->GetData(notice.item));
    // Cut before the comparisons, so that they see the name as it would be stored.
    const std::u16string name(CutText(notice.text, QmLayFilter::MaxName));
    if (!filter || filter->name == name) return;
    const QmLayFilter* const owner = root.FindByName(name);
    // An empty name is refused, and so is one that another filter has. Finding the filter itself
    // under the new name is no clash.
    if (name.empty() || (owner && owner != filter)) {
        dialog.Ask(Translate(u"F_BADNAME"));
        return;
    }
    filter->name = name;
    drawing->SetModified();
    // The tree takes the text as it was typed.
    dialog.answer = name == notice.text;
    // The name was cut, so the text as typed is refused and the tree filled again to show what was
    // stored.
    if (!dialog.answer) FillTree();
}

void Layers::AskFilterMenu(DgDialog& dialog) {
    // The lines depend on the type: all filters can switch and lock their layers, while renaming
    // and deleting start at FilterProperties in the order of the types.
    const int32_t type = GetFilter().type;
    const UINT grey = IsReadOnly() ? MF_GRAYED : 0;
    std::vector<DgMenuLine> lines = {{MenuVisible, u"DG_LAY_M_VISON", grey},
                                     {MenuHidden, u"DG_LAY_M_VISOFF", grey},
                                     {MenuLock, u"DG_LAY_M_LOCK", grey},
                                     {MenuUnlock, u"DG_LAY_M_UNLOCK", grey}};
    const auto add = [&](const std::vector<DgMenuLine>& more) { lines.insert(lines.end(), more.begin(), more.end()); };
    if (type >= FilterProperties)
        add({{}, {MenuRename, u"DG_LAY_M_RENAME", grey}, {MenuDeleteFilter, u"DG_LAY_M_DELETE", grey}, {}});
    if (type == FilterGroup) add({{MenuAdd, u"DG_LAY_M_LAYADD", grey}, {MenuReplace, u"DG_LAY_M_LAYREP", grey}});
    if (type == FilterProperties) add({{MenuProperties, u"DG_LAY_M_PROPS"}, {MenuConvert, u"DG_LAY_M_CONVERT", grey}});
    const int chosen = dialog.AskMenu(lines);
    QmDbLayerTable& layers = GetLayers();
    switch (chosen) {
        case MenuVisible:
        case MenuHidden:
            layers.SetFilteredVisible(GetFilter(), chosen == MenuVisible, [&] {
                // As for a single layer, anything but No counts as a yes here.
                return dialog.Ask(Translate(u"CUROFF"), MB_YESNO | MB_ICONQUESTION) != IDNO;
            });
            return;
        case MenuLock:
        case MenuUnlock:
            return layers.SetFilteredLocked(GetFilter(), chosen == MenuLock);
        case MenuRename:
            // The new name arrives later as TVN_ENDLABELEDIT, and RenameFilter stores it.
            return tree->EditLabel(tree->GetSelected());
        case MenuDeleteFilter:
            return DeleteFilter();
        case MenuAdd:
        case MenuReplace:
            // The user selects objects in the drawing next, which can't be done while this dialog
            // is open. The caller learns from the answer whether to add or to replace.
            EndDialog(dialog.window, chosen == MenuAdd ? LayersToAddId : LayersToReplaceId);
            return;
        case MenuProperties:
            MessageBoxW(dialog.window, u"Under construction...", u"Properties", MB_ICONINFORMATION);
            return;
        case MenuConvert:
            GetFilter().type = FilterGroup;
            drawing->SetModified();
            // The picture depends on the type, so the tree is filled again.
            return FillTree();
    }
}

void Layers::NewFilter(DgDialog&) {
    if (IsReadOnly()) return;
    QmLayFilter& root = GetLayers().filters;
    std::u16string name;
    // Gives up if no free name can be made.
    if (!root.MakeUniqueName(Translate(u"F_GROUP"), name)) return;
    // Made current before the tree is filled, since FillTree selects the current filter.
    root.SetCurrent(root.AddChild(FilterGroup, name));
    drawing->SetModified();
    FillTree();
    // The tree may be hidden, and the new filter would then be nowhere to be seen. This also turns
    // the setting on.
    ShowTree(true);
}

void Layers::DeleteFilter() {
    // Nothing else happens if the root does not delete the filter. After a deletion FillTree gives
    // out new numbers, as the old ones have a gap.
    if (!GetLayers().filters.DeleteChild(&GetFilter())) return;
    drawing->SetModified();
    FillTree();
}

/* Layers. */

void Layers::OpenLayers(HWND control) {
    Open(control, DialogLayerProperties,
         [](const L& layer) { return layer.linetype ? layer.linetype->GetDisplayName() : std::u16string(); });
    // Has to be set before the first Refill, or the grid would be filled without regard to the
    // filter.
    passes = [this](const QmDbTableRecord& layer) { return Shows(layer); };
    grid->drop_target = GetDlgItem(window, TreeId);
    Refill();
    // The controls start out visible, so only the hidden state needs a call.
    if (!GetSettings().option) ShowTree(false);
}

void Layers::HearLayers(DgDialog& dialog) {
    // Caught before the base class sees it, whose AddLayer knows neither groups nor the list of
    // added layers.
    if (dialog.event == GRN_INSERT) return NewLayer(dialog);
    if (dialog.event == GRN_RCLICK) return AskLayerMenu(dialog);
    if (dialog.event == GRN_DRAG) {
        // Tells the grid whether the rows could be dropped here. FindTarget also moves the
        // highlight in the tree along with the mouse.
        dialog.answer = FindTarget() != nullptr;
        return;
    }
    if (dialog.event == GRN_DROP) return Drop();
    DgLayerGrid::Hear(dialog);
}

void Layers::AskLayerMenu(DgDialog& dialog) {
    if (IsReadOnly()) return;
    // Null if the click was beside the rows, which leaves the menu with fewer lines.
    const L* const layer = GetLayers().FindRecord(grid->GetClicked().row);
    std::vector<DgMenuLine> lines = {{MenuTree, u"DG_LAY_M2_FILTER", GetSettings().option ? UINT{MF_CHECKED} : 0}, {}};
    const std::vector<DgMenuLine> more = GetLayerMenu(layer);
    lines.insert(lines.end(), more.begin(), more.end());
    if (layer) {
        lines.push_back({});
        // A layer can be taken out of a group only, since other filters don't hold a list of
        // layers to take it from.
        lines.push_back({MenuRemove, u"DG_LAY_M2_REMOVE", GetFilter().type == FilterGroup ? 0 : UINT{MF_GRAYED}});
    }
    const int chosen = dialog.AskMenu(lines);
    if (chosen == MenuTree) return ShowTree(!GetSettings().option);
    if (chosen == MenuRemove) return RemoveFromFilter();
    // Handled here and not in Choose, so that a new layer enters the current group and stays in
    // view.
    if (chosen == MenuNew) return NewLayer(dialog);
    Choose(*this, dialog, chosen);
}

void Layers::NewLayer(DgDialog&) {
    if (IsReadOnly()) return;
    // It is there before the grid is filled with it.
    L* const layer = GetLayers().Add({}, KwColorByBlock + 7, nullptr, LweightDefault);
    if (!layer) return;
    // In a group the layer becomes a member at once, so it is still there when the list is filled
    // anew.
    if (GetFilter().type == FilterGroup) GetFilter().AddLayerId(layer->id);
    // Noted before Fill, which would otherwise leave out a layer that the filter rejects, and the
    // user would not see what was made.
    added.push_back(layer->id);
    Fill(layer->id);
    grid->Focus();
}

/// The group that rows are dragged over.
QmLayFilter* Layers::FindTarget() const {
    POINT at{};
    GetCursorPos(&at);
    // The mouse is given in screen coordinates, while the tree looks for items in its own.
    ScreenToClient(GetDlgItem(window, TreeId), &at);
    const int item = tree->FindItem(at);
    // Below 0 there is no item at that place. A read-only drawing has no targets at all.
    QmLayFilter* const filter =
        item < 0 || IsReadOnly() ? nullptr : FindFilter(GetLayers().filters, tree->GetData(item));
    const bool is_group = filter && filter->type == FilterGroup;
    // -1 takes the highlight away, so it doesn't stay on a group that the mouse has left.
    tree->ShowTarget(is_group ? item : -1);
    return is_group ? filter : nullptr;
}

void Layers::Drop() {
    // The target is looked up again where the mouse is now, and its highlight is cleared even if
    // nothing can be dropped.
    QmLayFilter* const filter = FindTarget();
    tree->ShowTarget(-1);
    if (!filter) return;
    for (const uint64_t id : grid->GetMarked()) filter->AddLayerId(id);
    drawing->SetModified();
}

void Layers::RemoveFromFilter() {
    for (const uint64_t id : grid->GetMarked()) {
        GetFilter().RemoveLayerId(id);
        // Without this a layer made in this dialog would stay in the list, since Shows lets added
        // ones pass whatever the filter says.
        std::erase(added, id);
    }
    drawing->SetModified();
    // Fill and not Refill, so that the other added layers stay in view. 0 stands for no layer to
    // select.
    Fill(0);
    grid->Focus();
}

/* Without filters. */

struct PlainLayers : DgLayerGrid {
    using DgLayerGrid::DgLayerGrid;

    void OpenLayers(HWND control) {
        Open(control, DialogLayers,
             [](const L& layer) { return layer.linetype ? layer.linetype->GetName() : std::u16string(); });
        // Layers flagged as free are kept out of this list. Set before Fill, which uses it.
        passes = [](const QmDbTableRecord& layer) { return !(layer.flags & LayFree); };
        Fill(table->active ? table->active->id : 0);
    }
    void HearLayers(DgDialog& dialog) {
        // Only the menu differs from the base class. A new layer needs no further care here, as
        // there are no groups.
        if (dialog.event != GRN_RCLICK) return Hear(dialog);
        if (CanEdit())
            Choose(*this, dialog, dialog.AskMenu(GetLayerMenu(GetLayers().FindRecord(grid->GetClicked().row))));
    }
    bool ApplyNow(DgDialog&) {
        // Taken as an id before the changes are applied, because the chosen layer may be among
        // those deleted. The list is then filled anew from what is left.
        const uint64_t chosen = grid->GetCurrent();
        Apply(true);
        Fill(chosen);
        // Applying does not end the dialog.
        return false;
    }
};

}  // namespace

QmLayersAnswer DgLayers(HWND owner, QmDbView& view) {
    using enum ControlKind;
    using D = Layers;
    static const auto grey = GreyIf(&D::IsReadOnly);
    static const DgTable<D> table(
        {.number = 1922,
         .title = u"DG_LAYERS",
         .help = 8,
         .resizable = true,
         .least = {600, 200},
         .settings = DialogLayerProperties},
        {{Box},
         {ToolButton, 102, u"DG_LAY_TT_FGROUP", DgPicture{125}, &D::NewFilter, grey},
         {ToolButton, 103, u"DG_LAY_TT_STATES", DgPicture{126}, Beside, &D::EditStates},
         {ToolButton, 104, u"DG_LAY_TT_NEW", DgPicture{127}, Beside, &D::NewLayer, grey},
         {ToolButton, 105, u"DG_LAY_TT_DELETE", DgPicture{128}, Beside, &D::MarkDeleted, grey},
         {ToolButton, 106, u"DG_LAY_TT_CURRENT", DgPicture{129}, Beside, &D::MakeCurrent, grey},
         {Label, 107, &D::DescribeCurrent, Beside, Wide},
         {End},
         {Box},
         {Custom, TreeId, TreeView::ClassName, SIZE{100, 90}, Pane, DgStyle{WS_BORDER | WS_TABSTOP | TVS_EDITLABELS},
          DgOpen{&D::OpenTree}, &D::HearTree},
         {Custom, SplitterId, SplitterClass, SIZE{5, 90}, Beside},
         {Custom, 159, CKwGrid::ClassName, SIZE{180, 90}, Beside, Wide, First, DgStyle{WS_BORDER | WS_TABSTOP},
          DgOpen{&D::OpenLayers}, &D::HearLayers},
         {End},
         {Label, 111, &D::DescribeFilter, Wide},
         {Check, 112, u"DG_LAY_INVERT", DgValue{&D::IsInverted, &D::Invert}, grey},
         {Check, 113, u"DG_LAY_TOOLBAR", DgValue{&D::IsForToolbar, &D::SetForToolbar}, Beside, grey},
         {DefaultButton, 901, u"DG_OK"}});
    Layers layers(view);
    const int button = DgRun(table, layers, owner, view.drawing);
    // What is marked stays so while the user selects for a group.
    const bool selects = button == LayersToAddId || button == LayersToReplaceId;
    // Finish is put off if the user goes on to select objects, so that the marks are still there
    // when the dialog comes back.
    if (!selects) layers.Finish(button);
    // Done in both cases, so that the views show the new look of the layers while the user selects
    // in them.
    layers.ShowChanges();
    return !selects ? LayersClosed : button == LayersToAddId ? LayersToAdd : LayersToReplace;
}

// Clears the marks that DgLayers leaves in place when it ends for a selection.
void DgForgetMarks(QmDrawing& drawing) { DgClearMarks(*drawing.layers); }

void DgLayersNoFilter(HWND owner, QmDbView& view) {
    using enum ControlKind;
    using D = PlainLayers;
    static const auto grey = GreyIf(&D::IsReadOnly);
    static const DgTable<D> table(
        {.number = 1923,
         .title = u"DG_LAYERS",
         .help = 8,
         .resizable = true,
         .least = {600, 200},
         .settings = DialogLayers},
        {{ToolButton, 104, u"DG_LAY_TT_NEW", DgPicture{127}, &D::New, grey},
         {ToolButton, 105, u"DG_LAY_TT_DELETE", DgPicture{128}, Beside, &D::MarkDeleted, grey},
         {ToolButton, 106, u"DG_LAY_TT_CURRENT", DgPicture{129}, Beside, &D::MakeCurrent, grey},
         {Label, 107, &D::DescribeCurrent, Beside, Wide},
         {Custom, 159, CKwGrid::ClassName, SIZE{180, 90}, Wide, First, DgStyle{WS_BORDER | WS_TABSTOP},
          DgOpen{&D::OpenLayers}, &D::HearLayers},
         {DefaultButton, 901, u"DG_OK"},
         {Button, IDCANCEL, u"DG_CANCEL"},
         {Button, 906, u"DG_APPLY", &D::ApplyNow, grey}});
    PlainLayers layers(view);
    // The result of the dialog goes straight to Apply, the same function that the apply button
    // calls with true while the dialog is open.
    layers.Apply(DgRun(table, layers, owner, view.drawing));
}
