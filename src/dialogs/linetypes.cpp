/*
 * Paints samples of linetypes, and runs the dialog that lists those of a drawing. A static table
 * leads buttons and grid events to one object, which works on the linetype table through its base
 * and passes the chosen record to the painter. Loading is left to the library dialog, which
 * reports whether linetypes that were there already got a new definition. When the dialog has
 * closed, the records are finished first; only then, after OK, are fonts resolved and views
 * regenerated.
 */
#include "dialogs/linetypes.h"

#include "commands/dialogs.h"
#include "database/text_style.h"
#include "dialogs/records.h"
#include "display/strokes.h"
#include "foundation/units.h"
#include "view/paint.h"

void DgPaintLinetype(const QmDbLinetype* linetype, const QmDbView& view, const DRAWITEMSTRUCT& item) {
    const RECT& place = item.rcItem;
    Look::Fill(item.hDC, place, view.GetColor(ColorBackground));
    if (linetype) {
        constexpr double repeats = 10, margin = 0.01;
        const double pattern = linetype->GetPatternLength() * linetype->GetScale();
        // A linetype without a pattern has length zero, which would give no scale at all, so its
        // line is one unit long.
        const double length = pattern > 0 ? repeats * pattern : 1;
        // The line and a margin of 1% at both ends fill the width. A pattern of 1 gives a length
        // of 10, and on 102 pixels that is 10 * 1.02 / 102 = 0.1 units per pixel. An empty
        // rectangle counts as one pixel wide, against division by zero.
        const double units_per_pixel = length * (1 + 2 * margin) / std::max(GetWidth(place), 1);
        const CDispTransform transform = CDispTransform::FromMiddle(place, {length / 2, 0}, units_per_pixel, 0);
        const CDispStrokes strokes(item.hDC, transform, {-length, -length, 2 * length, length});
        const QmPaintTool pen(item.hDC, CreatePen(PS_SOLID, 1, view.GetColor(ColorForeground)));
        // The pattern is walked only where it can be told apart at this scale; otherwise one plain
        // segment stands for it.
        if (linetype->IsVisible(linetype->GetScale(), units_per_pixel))
            CDispPatternWalk(*linetype, strokes, linetype->GetScale(), 0).Draw({{0, 0}, {length, 0}});
        else
            strokes.DrawSegment({0, 0}, {length, 0});
    }
    // Drawn last, so that neither background nor line covers it.
    Look::DrawFrame(item.hDC, place, Look::SoftLine);
}

namespace {

using L = QmDbLinetype;

struct Linetypes : DgRecords {
    /// Texts have to look for their symbols again.
    bool reloaded = false;

    void Open(HWND control);
    void Hear(DgDialog& dialog) {
        // Double-clicks in the columns behind the scale do not make a linetype current.
        if (dialog.event == GRN_DBLCLK && grid->GetClicked().column <= 3) MakeCurrent(dialog);
        if (dialog.event == GRN_INSERT) Load(dialog);
        if (dialog.event == GRN_DELETE) MarkDeleted(dialog);
    }
    void Load(DgDialog& dialog) {
        DgLoaded loaded;
        if (!CanEdit() || !DgLoadLtypes(dialog.window, *drawing, loaded)) return;
        // Collects over several loads: a later one that only adds new linetypes must not clear
        // what an earlier one has set.
        reloaded |= loaded.again;
        Fill(loaded.last);
    }
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        // With nothing chosen this passes null, and the preview stays empty.
        DgPaintLinetype(static_cast<const L*>(GetChosen()), *drawing->views->GetActive(), item);
    }
};

void Linetypes::Open(HWND control) {
    // Serves both the text and the order of the length column. Sorted as text, 10.000 would come
    // before 9.000.
    const auto get_length = [](const L& linetype) { return linetype.GetLength() * linetype.GetScale(); };
    const DgColumns<L> columns = {
        {1, u"DG_LT_H_NAME", 150, &L::GetDisplayName, DgRename},
        {2, u"DG_LT_H_PATLEN", 50, [=](const L& linetype) { return FormatText(u"%.3f", get_length(linetype)); },
         SortBy(get_length), ToRight},
        {3, u"DG_LT_H_SCALE", 50, [](const L& linetype) { return KwFormatFloat(linetype.GetScale(), 3); },
         [](L& linetype, std::u16string_view text) { linetype.SetScale(ParseFloat(WithDecimalPoint(text))); },
         SortBy(&L::GetScale), ToRight, KeepsMarks},
        {4, u"DG_LT_H_REFS", 50, &L::use_count, ToRight},
        {5, u"DG_LT_H_DESCR", 200, &L::GetDescription, &L::SetDescription},
        {6, u"DG_LT_H_FORMAT", 250, &L::GetDefinition},
    };
    OpenGrid(control, u"DG_LT_H_STATUS", columns, DialogLinetypes);
    // Zero when the table has no active linetype.
    Fill(table->active ? table->active->id : 0);
}

}  // namespace

bool DgLinetypes(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = Linetypes;
    static const DgTable<D> table({.number = 1925,
                                   .title = u"DG_LINETYPES",
                                   .help = 14,
                                   .resizable = true,
                                   .least = {399, 199},
                                   .settings = DialogLinetypes},
                                  {{ToolButton, 101, u"DG_LT_TT_NEW", DgPicture{171}, &D::Load},
                                   {ToolButton, 102, u"DG_LT_TT_DELETE", DgPicture{172}, Beside, &D::MarkDeleted},
                                   {ToolButton, 103, u"DG_LT_TT_CURRENT", DgPicture{173}, Beside, &D::MakeCurrent},
                                   {Label, 104, &D::DescribeCurrent, Beside, Wide},
                                   {Custom, 105, CKwGrid::ClassName, SIZE{360, 90}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {Picture, 106, SIZE{360, 38}, Wide, &D::PaintPreview},
                                   {DefaultButton, 901, u"DG_OK"}});
    Linetypes values{{&drawing, drawing.linetypes.get(), u"DG_LT_"}};
    const bool accepted = DgRun(table, values, owner, &drawing);
    // Called after Cancel as well, and told which it was.
    values.Finish(accepted);
    // Needed only where an existing linetype was redefined. All styles are resolved before the
    // views are regenerated, so that these draw with the new result.
    if (accepted && values.reloaded) {
        for (QmDbTextStyle* style = drawing.text_styles->GetFirst(); style; style = style->GetNext())
            style->ResolveFont();
        drawing.RegenViews();
    }
    return accepted;
}
