// mline_styles.cpp: the multiline styles of a drawing, with the lines of the one that is shown, and how new multilines are
// drawn. Who cancels gets every style back that was there before.
#include "commands/dialogs.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "dialogs/items.h"
#include "dialogs/layers.h"
#include "dialogs/preview.h"
#include "dialogs/records.h"
#include "entities/multiline.h"

#include <algorithm>
#include <numeric>

namespace {

using S = QmDbMlineStyle;

// Edits the multiline styles of a drawing in place: what the user does goes straight into the
// styles, and DgMlStyles takes backups before the dialog runs and puts them back when it is
// cancelled or the drawing is read-only. The scale and the justification are held here instead and
// reach the header after acceptance. The shown style is kept as a serial number and looked up anew
// by the methods, because the host may delete it while the dialog is open. Show sets that number
// and refills the grid, in which row n stands for line n - 1.
struct MlineStyles {
    QmDrawing* drawing;
    DgPreview preview;
    double scale;
    int32_t justification;
    /// The serial number of the style that is shown.
    int32_t shown = 0;

    // Null until OpenLines has run. The constructor already comes to FillLines before that, so
    // whatever uses the grid has to bear null.
    CKwGrid* grid = nullptr;
    /// What the rows of the grid stand for.
    std::array<int32_t, S::MaxLines> lines{};

    explicit MlineStyles(QmDrawing& drawing)
        : drawing(&drawing),
          preview(drawing),
          scale(drawing.header.mline_scale),
          justification(drawing.header.mline_justify) {
        // Element i holds i. The grid gets pointers to these elements, so they have to live as
        // long as it does.
        std::iota(lines.begin(), lines.end(), 0);
        ShowCurrent();
    }
    bool IsReadOnly() const { return drawing->read_only; }
    QmDbMlineStyleTable& GetTable() const { return *drawing->mline_styles; }

    /* Styles. */

    S* GetStyle() const { return GetTable().FindBySerial(shown); }
    /// The host may have deleted it.
    void Warn(DgDialog& dialog) {
        if (!GetStyle()) MessageBoxW(dialog.window, u"Can't get multiline style", u"ERROR", MB_ICONWARNING);
    }
    // The name is locked for a read-only drawing, for a fixed style and when there is no style to
    // rename.
    bool KeepsName() const { return IsReadOnly() || !GetStyle() || GetStyle()->IsFixed(); }
    int32_t GetShown() const { return shown; }
    void Show(int32_t serial);
    /// The host may have deleted the one that is shown.
    void Follow(DgDialog&) {
        // A style that still exists stays shown, so the user's choice is not replaced by the
        // current style.
        if (!GetStyle()) ShowCurrent();
    }
    void ShowCurrent() { Show(GetTable().active ? GetTable().active->serial : 0); }
    std::vector<DgChoice> ListStyles() const { return DgListStyles(GetTable()); }
    std::u16string DescribeCurrent() const {
        const QmDbTableRecord* const current = GetTable().active;
        return KwTranslateFormat(u"DG_MLS_CURRENT", current ? current->GetDisplayName() : std::u16string());
    }
    void New(DgDialog&) {
        if (GetTable().Add({})) ShowCurrent();
    }
    void MakeCurrent(DgDialog&) {
        S* const style = GetStyle();
        // Choosing the current style again must not mark the drawing as modified.
        if (!style || style == GetTable().active) return;
        GetTable().active = style;
        drawing->SetModified();
    }
    std::u16string GetName() const { return GetStyle() ? GetStyle()->GetDisplayName() : std::u16string(); }
    void Rename(std::u16string_view name) {
        if (GetStyle()) DgRename(*GetStyle(), name);
    }

    /* The lines of a style. */

    void OpenLines(HWND control);
    void FillLines() const;
    /// What depends on the chosen one follows by itself.
    void HearLines(DgDialog&) {}
    void AddLine(DgDialog&);
    void DeleteLine(DgDialog&);
    int32_t GetLine() const { return grid ? static_cast<int32_t>(grid->GetCurrent()) - 1 : -1; }
    // MaxLines is also the size of the array lines: one more line would have no element to stand
    // for its row.
    bool CanAdd() const { return GetStyle() && GetStyle()->GetLines().size() < S::MaxLines; }
    // More than two are needed before one may go, so at least two remain.
    bool CanDelete() const { return GetLine() >= 0 && GetStyle() && GetStyle()->GetLines().size() > 2; }

    void PaintPreview(const DRAWITEMSTRUCT& item) const;
};

/// What a check box switches.
template <uint32_t flag>
constexpr DgValue Flag{[](const MlineStyles& dialog) { return dialog.GetStyle() && dialog.GetStyle()->flags & flag; },
                       [](MlineStyles& dialog, bool on) {
                           S* const style = dialog.GetStyle();
                           if (!style) return;
                           style->SetFlag(flag, on);
                           style->Changed();
                       }};

/* Styles. */

void MlineStyles::Show(int32_t serial) {
    // Has to be set first, as FillLines finds the style by it.
    shown = serial;
    FillLines();
}

/* Lines. */

/// For what opens where the window was clicked, or else in its middle.
POINT GetClickIn(HWND window) {
    POINT at{};
    RECT client{};
    GetCursorPos(&at);
    ScreenToClient(window, &at);
    GetClientRect(window, &client);
    // A point inside the client area has no negative coordinates, as its corner is at 0, 0. So -1,
    // -1 is free to stand for the middle, for instance when the keyboard opened the field.
    return IsInside(client, at) ? at : POINT{-1, -1};
}

void MlineStyles::OpenLines(HWND control) {
    const auto show_offset = [this](int32_t line) { return KwFormatFloat(GetStyle()->GetLineOffset(line), 5); };
    const auto ask_offset = [=](int32_t line, HWND owner) {
        const std::u16string before = show_offset(line);
        std::u16string text = before;
        // Compared as text, because the text may be a rounded form of the offset: confirming it
        // unchanged must not store the rounded number.
        const bool is_new = DgInputValue(owner, GetClickIn(owner), KwTranslate(u"MLS_OFF_TITLE"),
                                         KwTranslate(u"MLS_OFF_PROMPT"), text, 30) &&
                            text != before;
        return is_new ? std::optional(ParseFloat(WithDecimalPoint(text))) : std::nullopt;
    };
    const auto show_color = [this](int32_t line, const DgCell& cell) {
        DgDrawColorItem(cell.dc, cell.place, GetStyle()->GetLineColor(line), drawing->views->GetActive());
    };
    const auto ask_color = [this](int32_t line, HWND owner) {
        KwColor color = GetStyle()->GetLineColor(line);
        // DgColor changes the local copy. Nothing is stored unless it returns true.
        return DgColor(owner, color, *drawing->views->GetActive(), true) ? std::optional(color) : std::nullopt;
    };
    const auto show_linetype = [this](int32_t line) {
        const QmDbLinetype* const linetype = GetStyle()->GetLineLinetype(line);
        return linetype ? linetype->GetDisplayName() : std::u16string();
    };
    const auto ask_linetype = [this](int32_t line, HWND owner) {
        QmDbLinetype* linetype = GetStyle()->GetLineLinetype(line);
        return DgSelLtype(owner, *drawing, linetype) ? std::optional(linetype) : std::nullopt;
    };
    const auto put = [this](auto set) {
        // Holds the setter by value, since the columns go on using this function after OpenLines
        // has returned.
        return [=, this](int32_t line, const auto& value) {
            // The setter tells whether it took the value; without that, the style does not count
            // as changed.
            if ((GetStyle()->*set)(line, value)) GetStyle()->Changed();
        };
    };
    // Below the labels, and up to the edge.
    const auto get_left = [=](int id) {
        // In screen coordinates, which is enough because only differences are used. An id of 0
        // means the grid itself.
        RECT place{};
        GetWindowRect(id ? GetDlgItem(GetParent(control), id) : control, &place);
        return place.left;
    };
    RECT all{};
    GetClientRect(control, &all);
    // Each column is as wide as the way from its label to the next. With the grid at 100 and the
    // labels 125 and 126 at 160 and 250, the offsets get 60 and the colors 90; in a client area
    // 278 wide, 128 are left for the linetypes.
    const int offsets = get_left(125) - get_left(0), colors = get_left(126) - get_left(125);
    const DgColumns<int32_t> columns = {
        {0, u"", offsets, show_offset, DgPick{ask_offset, put(&S::SetLineOffset)}, AtSecondClick},
        {1, u"", colors, show_color, DgPick{ask_color, put(&S::SetLineColor)}, AtSecondClick},
        {2, u"", GetWidth(all) - offsets - colors, show_linetype, DgPick{ask_linetype, put(&S::SetLineLinetype)},
         AtSecondClick},
    };
    grid = static_cast<CKwGrid*>(Control::Find(control));
    grid->can_edit = !IsReadOnly();
    grid->SetColumns({columns.begin(), columns.end()}, nullptr, [this](uint64_t id) {
        // The drawing itself may be gone while the grid still asks, so its handle is checked
        // before GetStyle reaches into it.
        const S* const style = KwIsHandle(KwToHandle(drawing), SignDrawing) ? GetStyle() : nullptr;
        // The ids are unsigned: 0 wraps round to a huge number and fails the comparison like a row
        // whose line no longer exists. Both give null.
        return style && id - 1 < style->GetLines().size() ? &lines[id - 1] : nullptr;
    });
    // The call from the constructor found no grid to fill, so the first rows come from here.
    FillLines();
}

/// The highest first, and none chosen.
void MlineStyles::FillLines() const {
    S* const style = GetStyle();
    if (!grid) return;
    if (!style) return grid->Fill({});
    // Sorts the lines of the style itself and not just the rows. It has to come before the ids are
    // handed out, or a row would edit another line than it shows.
    style->SortLines();
    std::vector<uint64_t> ids(style->GetLines().size());
    std::iota(ids.begin(), ids.end(), 1);
    // Emptied first, so that no choice is carried over to a row with the same id.
    grid->Fill({});
    grid->Fill(ids);
}

void MlineStyles::AddLine(DgDialog&) {
    S* const style = GetStyle();
    if (!style) return;
    style->AddLineLikeLast();
    style->Changed();
    FillLines();
    // Among equal ones, the new one is the last.
    const std::vector<S::Line>& all = style->GetLines();
    const auto behind = std::find_if(all.begin(), all.end(), [](const S::Line& line) { return line.offset < 0; });
    // The index of the first line below 0 is the row id of the line before it, as ids are one
    // higher. Offsets of 0.5, 0, 0 and -0.5 give index 3, and row 3 is the second 0. Without a
    // negative offset it is the last row. This relies on FillLines having sorted the lines.
    grid->Select(static_cast<uint64_t>(behind - all.begin()));
}

void MlineStyles::DeleteLine(DgDialog&) {
    S* const style = GetStyle();
    // GetLine has to be asked before the refill, which drops the choice. The style counts as
    // changed only if DelLine reports success.
    if (style && style->DelLine(GetLine())) style->Changed();
    FillLines();
}

void MlineStyles::PaintPreview(const DRAWITEMSTRUCT& item) const {
    const S* const style = GetStyle();
    if (style)
        preview.ShowSample(std::tuple(shown, drawing->change_count), [&](QmDrawing& own, QmDbBlock& space) {
            // The sample drawing has styles of its own; its first one is overwritten with a copy,
            // so nothing done here touches the style that is edited.
            S& sample = *own.mline_styles->GetFirst();
            sample.CopyFrom(*style);
            // Makes the sample six times as long as the style is wide: offsets of 0.5 and -0.5
            // give a half of 3 and a line from -3 to 3. The vertex at 0 gives a joint something to
            // show at.
            const double half = 3 * (sample.GetHighestOffset() - sample.GetLowestOffset());
            auto* const line = static_cast<QmDbMline*>(space.AddMline(0, false));
            for (const double x : {-half, 0.0, half}) line->AddVertex({{x, 0}});
        });
    preview.Paint(item);
}

/// New styles stay, but may have taken a name that belongs to an old one again.
void Restore(QmDbMlineStyleTable& styles) {
    // All names have to be back before any is compared, hence two loops. Say A was renamed to B
    // and a new style was called A: after the first loop there are two of A, and the one that
    // FindByName does not return gets a free name.
    for (S* style = styles.GetFirst(); style; style = style->GetNext()) style->RestoreBackup();
    for (S* style = styles.GetFirst(); style; style = style->GetNext())
        if (styles.FindByName(style->GetName()) != style) styles.SetNameIfFree(styles.ChooseStyleName({}), style);
}

}  // namespace

bool DgMlStyles(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = MlineStyles;
    static const auto grey = GreyIf(&D::IsReadOnly);
    static const DgTable<D> table(
        {.number = 2015, .title = u"DG_MLSTYLES", .help = 37},
        {{Label, 101, &D::DescribeCurrent, Wide},
         {Box},
         {List, 102, DgValue{&D::GetShown, &D::Show}, DgListOf{&D::ListStyles}, &D::Warn, DgDoubleClick{135}, Wide,
          First},
         {Button, 133, u"DG_MLS_ADD", &D::New, grey},
         {Button, 134, u"DG_MLS_DELETE", Beside, GreyIf([](const D&) { return true; })},
         {Button, 135, u"DG_MLS_BTNCUR", Beside, &D::MakeCurrent, grey},
         {End},
         {Box, 0, Beside},
         {Label, 103, u"DG_MLS_NAME"},
         {Edit, 104, DgValue{&D::GetName, &D::Rename}, WhenLeft, GreyIf(&D::KeepsName), Wide},
         {Check, 105, u"DG_MLS_JOINTS", Flag<MlsShowJoints>, grey},
         {Group, 106, u"DG_MLS_CAPS"},
         {Label},
         {Label, 107, u"DG_MLS_START", Beside},
         {Label, 108, u"DG_MLS_END", Beside},
         {Label, 109, u"DG_MLS_LINE"},
         {Check, 111, Flag<MlsStartLine>, Beside, grey},
         {Check, 113, Flag<MlsEndLine>, Beside, grey},
         {Label, 110, u"DG_MLS_OUTARC"},
         {Check, 112, Flag<MlsStartArc>, Beside, grey},
         {Check, 114, Flag<MlsEndArc>, Beside, grey},
         {End},
         {End},
         {Group, 123, u"DG_MLS_ELEMENTS"},
         {Label, 124, u"DG_MLS_OFFSET", SIZE{6, 1}},
         {Label, 125, u"DG_MLS_COLOR", SIZE{10, 1}, Beside},
         {Label, 126, u"DG_MLS_LINETYPE", Beside},
         {Custom, 127, CKwGrid::ClassName, SIZE{280, 90}, Wide, DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::OpenLines},
          &D::HearLines},
         {Box},
         {Button, 128, u"DG_MLS_ADDLINE", &D::AddLine,
          GreyIf([](const D& d) { return d.IsReadOnly() || !d.CanAdd(); })},
         {Button, 129, u"DG_MLS_DELLINE", &D::DeleteLine, Beside,
          GreyIf([](const D& d) { return d.IsReadOnly() || !d.CanDelete(); })},
         {End},
         {End},
         {Group, 121, u"DG_MLS_PREVIEW", Beside},
         {Picture, 122, SIZE{220, 148}, Wide, &D::PaintPreview, DgFollow{&D::Follow}},
         {End},
         {Label, 151, u"DG_MLS_CSCALE"},
         {Edit, 141, AsReal, &D::scale},
         {Label, 152, u"DG_MLS_CJUST", Beside},
         {Choice, 142, &D::justification, DgChoices{0, {u"DG_MLS_TOP", u"DG_MLS_CENTER", u"DG_MLS_BOTTOM"}}}});
    QmDbMlineStyleTable& styles = *drawing.mline_styles;
    D values(drawing);
    styles.SaveBackups(true);
    // Compared after the dialog to tell whether anything has changed in the drawing meanwhile.
    const uint32_t changes = drawing.change_count;
    const bool accepted = DgRun(table, values, owner, &drawing);
    // The host may have deleted the drawing during the dialog. The references styles and drawing
    // are not to be used before this check.
    if (!KwIsHandle(KwToHandle(&drawing), SignDrawing)) return false;
    if (!accepted || drawing.read_only) {
        // A file that was saved meanwhile has what goes now.
        if (drawing.change_count != changes && !drawing.modified) drawing.SetModified();
        Restore(styles);
        // OK in a read-only drawing still returns true, although its styles have been put back.
        return accepted;
    }
    styles.SaveBackups(false);
    QmDrawingHeader& header = drawing.header;
    // Written as a negation so that a NaN is turned down as well. Whatever is not between 0 and
    // 100000, such as 0 or -1, leaves the former scale without a message.
    if (!(0 < values.scale && values.scale < 100000)) values.scale = header.mline_scale;
    if (values.scale != header.mline_scale || values.justification != header.mline_justify) {
        header.mline_scale = values.scale;
        header.mline_justify = values.justification;
        drawing.SetModified();
    }
    if (drawing.change_count == changes) return true;
    // An offset typed into the grid does not sort the lines by itself, and several styles may have
    // been edited, so all are sorted before the views are drawn again.
    for (S* style = styles.GetFirst(); style; style = style->GetNext()) style->SortLines();
    drawing.RegenViews();
    return true;
}
