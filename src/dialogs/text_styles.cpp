// text_styles.cpp: the text styles of a drawing, with a sample of the one that is chosen.
#include "dialogs/text_styles.h"

#include "commands/dialogs.h"
#include "database/text_style.h"
#include "dialogs/preview.h"
#include "dialogs/records.h"
#include "foundation/units.h"
#include "geometry/point.h"
#include "text/text.h"

namespace {

using S = QmDbTextStyle;

constexpr uint32_t KeptFlag = 0x800;

/* What cells show. */

/// Whether texts have the font that the style asks for.
bool HasOwnFont(const S& style) { return style.font && style.font->NameMatchesFile(style.font_name); }

// Empty while no font is loaded. It is also what the column sorts by and the name that the choice
// of a font begins with.
std::u16string GetFontName(const S& style) { return style.font ? style.font->name : std::u16string(); }

/// With the font that stands in for one that is missing.
void PaintFont(const S& style, const DgCell& cell) {
    // A cell from 100 to 250 is written between 105 and 245.
    const RECT place{cell.place.left + 5, cell.place.top, cell.place.right - 5, cell.place.bottom};
    if (HasOwnFont(style)) return Look::DrawLine(cell.dc, place, style.font_name, cell.color);
    // On a marked row the text keeps the colour of the cell; the red is only for the other rows.
    const bool is_marked = cell.color == Look::AccentText;
    Look::DrawLine(cell.dc, place, style.font_name + u" (" + GetFontName(style) + u")",
                   is_marked ? cell.color : RGB(0xC0, 0, 0));
}

// The flag is a parameter of the template, so that Has<StyUpsideDown> is a plain function which
// the table of columns can name without a lambda.
template <uint32_t flag>
bool Has(const S& style) {
    return style.flags & flag;
}
template <uint32_t flag>
std::u16string DescribeFlag(const S& style) {
    return KwTranslate(Has<flag>(style) ? u"PROP_YES" : u"PROP_NO");
}
template <uint32_t flag>
void SetFlag(S& style, bool on) {
    // Goes through the method of the style instead of writing to `flags`.
    style.SetFlag(flag, on);
}

// The style keeps the angle in radians: Pi / 12 is shown as 15. The column turns it back with Pi /
// 180 when it takes a typed value.
double GetDegrees(const S& style) { return style.oblique * 180 / Pi; }

/* The dialog. */

struct TextStyles : DgRecords {
    DgPreview preview;
    // What the edit field changes. PaintPreview reads the setting instead, so typed text is not in
    // the picture until TakeSample has run.
    std::u16string sample = Settings->sample_text;

    void Open(HWND control);
    void Hear(DgDialog& dialog);
    void New(DgDialog&);
    void TakeSample(DgDialog&) {
        // Cut before it is stored, and the field's own text with it, so both stay the same and
        // within the limit.
        sample = CutText(sample, KwSettings::MaxSampleText);
        Settings->sample_text = sample;
    }
    void PaintPreview(const DRAWITEMSTRUCT& item) const;
};

// Makes the functions that the columns need, then opens the grid and fills it. The functions are
// used after this method has returned, so they hold copies of their settings.
void TextStyles::Open(HWND control) {
    const auto ask_font = [this](const S& style, HWND owner) {
        std::u16string name = GetFontName(style);
        // The name goes in as the font of now and comes out as the chosen one. An empty result
        // tells that the user cancelled.
        return DgSelFont(owner, *drawing, name) ? std::optional(name) : std::nullopt;
    };
    const auto show = [](const auto& get, int32_t decimals) {
        // std::invoke lets `get` be a field such as &S::height as well as a function such as
        // GetDegrees.
        return [=](const S& style) { return KwFormatFloat(std::invoke(get, style), decimals); };
    };
    const auto take = [](bool (S::*put)(double), double scale = 1) {
        return [=](S& style, std::u16string_view text) {
            // Text that is not a number changes nothing. For the slant the scale is Pi / 180, so a
            // typed 15 is passed on as about 0.2618.
            if (QmPropExchange value; AsReal.parse(text, {}, value)) (style.*put)(value.real * scale);
        };
    };
    // Hear compares with these numbers, so they must change together with it.
    const DgColumns<S> columns = {
        {1, u"DG_TS_H_NAME", 150, &S::GetDisplayName, DgRename},
        {2, u"DG_TS_H_FONT", 150, PaintFont, SortBy(GetFontName), DgPick{ask_font, &S::SetFontName}, KeepsMarks},
        {3, u"DG_TS_H_HEIGHT", 50, show(&S::height, 3), take(&S::SetHeight), SortBy(&S::height), ToRight, KeepsMarks},
        {4, u"DG_TS_H_WIDTH", 50, show(&S::width_factor, 3), take(&S::SetWidthFactor), SortBy(&S::width_factor),
         ToRight, KeepsMarks},
        {5, u"DG_TS_H_OBLIQ", 50, show(GetDegrees, 2), take(&S::SetOblique, Pi / 180), SortBy(&S::oblique), ToRight,
         KeepsMarks},
        {6, u"DG_TS_H_UPDOWN", 50, DescribeFlag<StyUpsideDown>, DgSwitch(Has<StyUpsideDown>, SetFlag<StyUpsideDown>),
         ToRight, KeepsMarks},
        {7, u"DG_TS_H_BACKWA", 50, DescribeFlag<StyBackward>, DgSwitch(Has<StyBackward>, SetFlag<StyBackward>), ToRight,
         KeepsMarks},
        {8, u"DG_TS_H_REFS", 50, &S::use_count, ToRight},
        {9, u"DG_TS_H_DESCR", 250, &S::GetDescription, &S::SetDescription},
    };
    OpenGrid(control, u"DG_TS_H_STATUS", columns, DialogTextStyle);
    // The grid has to be open before this. An id of 0 stands for no active style.
    Fill(table->active ? table->active->id : 0);
}

void TextStyles::Hear(DgDialog& dialog) {
    const auto [row, column] = grid->GetClicked();
    // In columns 2 to 8 a double click does not make the style current; most of these have values
    // to be changed in the cell.
    if (dialog.event == GRN_DBLCLK && row && (column <= 1 || column == 9)) MakeCurrent(dialog);
    if (dialog.event == GRN_INSERT) New(dialog);
    if (dialog.event == GRN_DELETE) MarkDeleted(dialog);
}

void TextStyles::New(DgDialog&) {
    if (!CanEdit()) return;
    // The result is null when no style could be added; then the list and the choice in it stay
    // untouched.
    const S* const style = drawing->text_styles->Add({}, {});
    if (!style) return;
    // Filled again because the list does not hold the new style yet; its id is passed along as the
    // one to show.
    Fill(style->id);
    grid->Focus();
}

void TextStyles::PaintPreview(const DRAWITEMSTRUCT& item) const {
    // Null when no style is chosen. Then no new sample is made, but the picture is still painted
    // at the end.
    const auto* const style = static_cast<const S*>(GetChosen());
    const std::u16string& text = Settings->sample_text;
    // The tuple names what the sample takes from the setting and the style. The height is not
    // among them, as it is replaced by a fixed one.
    if (style)
        preview.ShowSample(std::tuple(text, style->font, style->width_factor, style->oblique, uint32_t{style->flags}),
                           [&](QmDrawing& own, QmDbBlock& space) {
                               // The first text style of the preview's own drawing is overwritten,
                               // never the one in the user's drawing, so at least one must exist
                               // there.
                               S& shown = *own.text_styles->GetFirst();
                               shown.CopyFrom(*style);
                               // Set after the copying, which would otherwise replace it. A style
                               // 0.2 high and one 50 high give samples of the same height.
                               shown.height = 1;
                               shown.rotation = 0;
                               shown.alignment = 0;
                               space.AddText(text, {});
                           });
    preview.Paint(item, 0.97);
}

}  // namespace

bool DgTextStyles(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = TextStyles;
    // Built once and used by each call, so it names members only; the values belong to the call.
    static const DgTable<D> table({.number = 1934,
                                   .title = u"DG_TEXTSTYLES",
                                   .help = 10,
                                   .resizable = true,
                                   .least = {400, 300},
                                   .settings = DialogTextStyle},
                                  {{ToolButton, 101, u"DG_TS_TT_NEW", DgPicture{181}, &D::New},
                                   {ToolButton, 102, u"DG_TS_TT_DELETE", DgPicture{182}, Beside, &D::MarkDeleted},
                                   {ToolButton, 103, u"DG_TS_TT_CURRENT", DgPicture{183}, Beside, &D::MakeCurrent},
                                   {Label, 104, &D::DescribeCurrent, Beside, Wide},
                                   {Custom, 105, CKwGrid::ClassName, SIZE{360, 90}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {Group, 106, u"DG_TS_PREVIEW"},
                                   {Edit, 108, &D::sample, Wide},
                                   {Button, 109, u"DG_TS_BTNPREVIEW", Beside, &D::TakeSample},
                                   {Picture, 107, SIZE{360, 70}, Wide, &D::PaintPreview},
                                   {End},
                                   {DefaultButton, 901, u"DG_OK"}});
    // This must come before `values` is made, because its `sample` copies the setting at that
    // moment.
    if (Settings->sample_text.empty()) Settings->sample_text = u"ABCDefgh 1234567890";
    // The inner braces fill the base DgRecords, the next value is the preview, and `sample` keeps
    // its initial value.
    D values{{&drawing, drawing.text_styles.get(), u"DG_TS_", KeptFlag}, DgPreview(drawing)};
    // Remembered before the dialog, to tell afterwards whether anything was changed.
    const uint32_t changes = drawing.change_count;
    const bool accepted = DgRun(table, values, owner, &drawing);
    // Called after Cancel too, which is why it is told how the dialog ended.
    values.Finish(accepted);
    // IsThere is asked first, so that the count is not read from a drawing that is gone.
    if (!values.IsThere() || drawing.change_count == changes) return accepted;
    // What was changed stays, also after Cancel: texts show it.
    drawing.text_styles->ResolveFonts();
    // Comes after the fonts are resolved, so that the views are made with the right ones.
    drawing.RegenViews();
    return accepted;
}
