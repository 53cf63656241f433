// lineweights.cpp: the lineweight of a layer, and that of a drawing with all that says how lineweights look.
#include "commands/layer.h"
#include "dialogs/dialog.h"
#include "dialogs/items.h"
#include "dialogs/layers.h"
#include "foundation/handle.h"

namespace {

using Lineweights = std::vector<int32_t>;

/// The standard ones behind those that have a name.
Lineweights List(Lineweights named) {
    // The names come first, so the front of a list is a named entry if there is one. FindIn falls
    // back on that.
    named.insert(named.end(), std::begin(StandardLineweights), std::end(StandardLineweights));
    return named;
}
// A drawing can choose from all names, a layer only the default one. Widths has no names, since
// the default itself has to be a real width.
const Lineweights All = List({LweightByLayer, LweightByBlock, LweightDefault}), OfLayers = List({LweightDefault}),
                  Widths = List({});

/// What is not in the list stays as it is until the user chooses something else, and seems to be the first.
int32_t FindIn(const Lineweights& list, int32_t lineweight) {
    // The list must not be empty. Asked for LweightByLayer, OfLayers answers its front,
    // LweightDefault.
    return std::find(list.begin(), list.end(), lineweight) == list.end() ? list.front() : lineweight;
}

/* The entries of a list, and what paints them. */

template <const Lineweights& list>
auto ListOf() {
    return DgListOf{[](const auto&) {
        std::vector<DgChoice> entries;
        // Entries keep the order of the list, because Paint uses the number of an item as an index
        // into the same list.
        for (const int32_t lineweight : list) entries.push_back({lineweight, DgDescribeLweight(lineweight)});
        return entries;
    }};
}
template <const Lineweights& list>
void Paint(const QmDrawing& drawing, const DRAWITEMSTRUCT& item) {
    // Windows passes -1 as the item of an empty list. As an unsigned number that is beyond any
    // size, so nothing is painted.
    if (item.itemID < list.size()) DgDrawLweightItem(item.hDC, item.rcItem, drawing, list[item.itemID]);
}

// Works on copies: the caller's lineweight changes only after OK.
struct OfLayer {
    const QmDrawing* drawing;
    // The order matters, as lineweight takes its start value from old.
    int32_t old, lineweight = old;

    // Only what is displayed falls back to an entry of the list. The member keeps its value, so OK
    // without a choice hands back what came in.
    int32_t Get() const { return FindIn(OfLayers, lineweight); }
    void Set(int32_t chosen) { lineweight = chosen; }
    std::u16string DescribeOld() const { return DgDescribeLweight(FindIn(OfLayers, old)); }
    std::u16string Describe() const { return DgDescribeLweight(Get()); }
    void PaintItem(const DRAWITEMSTRUCT& item) const { Paint<OfLayers>(*drawing, item); }
};

/// All but the current lineweight is changed at once, so that it can be looked at.
struct OfDrawing {
    QmDrawing* drawing;
    // Waits here for OK, unlike the other settings, whose setters go straight to the drawing.
    int32_t lineweight;
    /// The default that was applied last: that one comes back with Cancel.
    int32_t* applied;

    bool IsReadOnly() const { return drawing->read_only; }
    int32_t Get() const { return FindIn(All, lineweight); }
    void Set(int32_t chosen) { lineweight = chosen; }
    std::u16string Describe() const { return KwTranslateFormat(u"DG_LW_CURRENT", DgDescribeLweight(Get())); }
    void PaintItem(const DRAWITEMSTRUCT& item) const { Paint<All>(*drawing, item); }

    bool AreInches() const { return *DgLweightInches; }
    // This setting is outside the drawing, and Cancel does not put it back.
    void SetInches(bool on) { *DgLweightInches = on; }
    bool AreShown() const { return drawing->header.show_lineweights; }
    void Show(bool on) { drawing->SetShowLineweights(on); }
    int32_t GetScale() const { return drawing->header.lineweight_scale; }
    void SetScale(int32_t pixels) { drawing->SetLineweightScale(pixels); }
    int32_t GetDefault() const { return FindIn(Widths, drawing->header.default_lineweight); }
    void SetDefault(int32_t width) { drawing->SetDefaultLineweight(width); }
    void PaintWidth(const DRAWITEMSTRUCT& item) const { Paint<Widths>(*drawing, item); }

    void Apply(DgDialog& dialog) {
        *applied = drawing->header.default_lineweight;
        // Repaints the window behind the dialog, so that the new settings can be seen while it
        // stays open.
        InvalidateRect(GetWindow(dialog.window, GW_OWNER), nullptr, true);
    }
};

}  // namespace

bool DgLayLweight(HWND owner, QmDrawing& drawing, int32_t& lineweight) {
    using enum ControlKind;
    using D = OfLayer;
    static const DgTable<D> table(
        {.number = 1932, .title = u"DG_LAYLWEIGHT", .help = 19},
        {{Label, 101, u"DG_LW_LIST"},
         {DrawnList, 102, DgValue{&D::Get, &D::Set}, ListOf<OfLayers>(), &D::PaintItem, Below, Wide, First},
         {Label, 103, u"DG_LLW_ORIGINAL"},
         {Label, 105, &D::DescribeOld, Beside, Wide},
         {Label, 104, u"DG_LLW_NEW"},
         {Label, 106, &D::Describe, Beside, Wide}});
    // Names only the old lineweight; the chosen one starts as its copy.
    D choice{&drawing, lineweight};
    if (!DgRun(table, choice, owner, &drawing)) return false;
    lineweight = choice.lineweight;
    return true;
}

bool DgLweight(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = OfDrawing;
    static const auto grey = GreyIf(&D::IsReadOnly);
    // Both radio buttons share this value, and DgIs tells which answer each stands for.
    static const DgValue inches{&D::AreInches, &D::SetInches};
    static const DgTable<D> table(
        {.number = 1931, .title = u"DG_LWEIGHT", .help = 19},
        {{Group, 121, u"DG_LW_LIST"},
         {DrawnList, 101, DgValue{&D::Get, &D::Set}, ListOf<All>(), &D::PaintItem, SIZE{26, 0}, Wide, First, grey},
         {End},
         {Box, 0, Beside},
         {Group, 122, u"DG_LW_UNITS"},
         {Radio, 102, u"DG_LW_MM", inches, DgIs{false}},
         {Radio, 103, u"DG_LW_INCH", inches, DgIs{true}},
         {End},
         {Check, 105, u"DG_LW_DISPLAY", DgValue{&D::AreShown, &D::Show}, grey},
         {Label, 123, u"DG_LW_DEFAULT"},
         {DrawnChoice, 104, SIZE{18, 0}, DgValue{&D::GetDefault, &D::SetDefault}, ListOf<Widths>(), &D::PaintWidth,
          grey},
         {Group, 124, u"DG_LW_SCALE"},
         {Label, 125, u"DG_LW_MIN"},
         {Slider, 106, DgValue{&D::GetScale, &D::SetScale}, Between(2, 20), grey},
         {Label, 126, u"DG_LW_MAX", Beside},
         {End},
         {End},
         // Has room for any of them.
         {Label, 107, &D::Describe, Wide},
         {DefaultButton, IDOK, u"DG_OK"},
         {Button, IDCANCEL, u"DG_CANCEL"},
         {Button, 108, u"DG_APPLY", &D::Apply, grey}});
    // A copy and not a reference, because the controls change the header while the dialog runs.
    const QmDrawingHeader before = drawing.header;
    int32_t applied = before.default_lineweight;
    // The third member points to the local above, so what Apply notes can be read here after the
    // dialog has closed.
    D settings{&drawing, before.lineweight, &applied};
    const bool accepted = DgRun(table, settings, owner, &drawing);
    // The drawing may have been closed meanwhile. Its handle is made from the address alone, and
    // has to be checked before any member is read. A drawing that can only be read had its
    // controls grey, so nothing needs to be put back.
    if (!KwIsHandle(KwToHandle(&drawing), SignDrawing) || drawing.read_only) return false;
    if (accepted) {
        drawing.SetActiveLineweight(settings.lineweight);
    } else {
        // Goes back to the last Apply, not to the start: with 25 at first, 50 applied and 70
        // chosen after that, Cancel leaves 50. Scale and display return to what they were when the
        // dialog opened.
        drawing.SetDefaultLineweight(applied);
        drawing.SetLineweightScale(before.lineweight_scale);
        drawing.SetShowLineweights(before.show_lineweights);
    }
    return accepted;
}
