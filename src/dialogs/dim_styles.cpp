// dim_styles.cpp: the dimension styles of a drawing, on several pages with a sample of the one that is edited.
//
// What is changed counts at once, and stays after Cancel; only with OK the dimensions of the drawing follow.
#include "annotation/arrow.h"
#include "commands/dialogs.h"
#include "database/layer.h"
#include "database/text_style.h"
#include "dialogs/dim_sample.h"
#include "dialogs/items.h"
#include "dialogs/precision.h"
#include "dialogs/preview.h"
#include "dialogs/records.h"
#include "dialogs/strokes.h"
#include "foundation/handle.h"
#include "foundation/remembered.h"
#include "platform/graphics/gdi.h"

namespace {

// The state behind the pages. Settings are edited in set, and Follow calls Store to bring them
// into the record. A difference between set and stored is an edit made here; if there is none, the
// record leads. The name and the text style go to the record directly.
struct Styles {
    QmDrawing* drawing;
    /// As the record has them, for all copies of this.
    QmDimSettings* stored;
    DgPreview preview;

    /// The one that is edited.
    int32_t serial = 0;
    QmDimSettings set;
    /// Stays while a style has no centre marks.
    double mark_size = 0;
    /// Then the second arrow goes with the first one.
    bool arrows_alike = false;

    // stored belongs to the caller and is written here already, by way of ChooseCurrent and Load,
    // so it has to exist before this object and outlast it.
    Styles(QmDrawing& drawing, QmDimSettings& stored) : drawing(&drawing), stored(&stored), preview(drawing) {
        ChooseCurrent();
    }
    // Takes the active style, or the first one if none is active. If there is neither, serial
    // stays as it was.
    void ChooseCurrent() {
        const QmDbDimStyleTable& table = *drawing->dim_styles;
        if (const QmDbDimStyle* const style = table.active ? table.GetActive() : table.GetFirst())
            serial = style->serial;
        Load();
    }

    bool IsReadOnly() const { return drawing->read_only; }
    // Looked up by serial each time instead of kept as a pointer, since the host can delete the
    // style while the dialog is open. Callers have to expect null.
    QmDbDimStyle* GetStyle() const { return drawing->dim_styles->FindBySerial(serial); }
    // A style that is gone counts as kept too, so SetName has no null to rename.
    bool IsKept() const { return IsReadOnly() || !GetStyle() || GetStyle()->IsFixed(); }

    // Takes over the record and drops what was not stored. Without a style, set keeps its former
    // values and just mark_size and arrows_alike are worked out from it. The absolute value is
    // needed because center_mark is negative for centre lines.
    void Load() {
        if (const QmDbDimStyle* const style = GetStyle()) set = *stored = style->set;
        mark_size = std::abs(set.center_mark);
        CompareArrows();
    }
    // Settles set against the record. Say the text height is 2.5 and the field makes it 3.5: set
    // differs from stored, so the record and stored both get 3.5. If the host then makes it 5, set
    // still equals stored, and both take over the 5.
    void Store() {
        QmDbDimStyle* const style = GetStyle();
        // The host may have deleted it.
        if (!style) return ChooseCurrent();
        // In a drawing that can only be read, this branch is taken even with a difference, which
        // puts set back to the record.
        if (set == *stored || IsReadOnly()) {
            // The host may have changed it.
            set = *stored = style->set;
            return;
        }
        // All three have to be equal afterwards. Were stored left behind, the next call would take
        // the same edit for a new one and write over what the host did meanwhile.
        style->set = *stored = set;
        style->Changed();
    }

    /* The list. */

    std::vector<DgChoice> ListStyles() const { return DgListStyles(*drawing->dim_styles); }
    // Works from serial, which has to name the picked entry already. If that style was deleted
    // since the list was filled, set stays as it was and the user is told.
    void Choose(DgDialog& dialog) {
        if (GetStyle()) return Load();
        MessageBoxW(dialog.window, u"Can't get Dim style", u"ERROR", MB_ICONWARNING);
    }
    std::u16string GetName() const { return GetStyle() ? GetStyle()->GetDisplayName() : std::u16string(); }
    void SetName(const std::u16string& name) {
        if (!IsKept()) drawing->dim_styles->RenameRecord(name, GetStyle());
    }
    std::u16string GetCurrent() const {
        const QmDbTableRecord* const current = drawing->dim_styles->active;
        return current ? current->GetDisplayName() : std::u16string();
    }
    // The active style is left alone, so the drawing is not marked as modified for nothing.
    // Neither this nor New asks IsReadOnly; the list page greys their buttons instead.
    void MakeCurrent(DgDialog&) {
        QmDbDimStyle* const style = GetStyle();
        if (!style || style == drawing->dim_styles->active) return;
        drawing->dim_styles->active = style;
        drawing->SetModified();
    }
    // The new style becomes the edited one at once, and Load fills set from it. If Add fails, the
    // former style stays.
    void New(DgDialog&) {
        QmDbDimStyle* const style = drawing->dim_styles->Add(u"");
        if (!style) return;
        serial = style->serial;
        Load();
        style->Changed();
    }

    /* Two fields of one value. */

    enum MarkKind : int32_t { NoMark, Mark, CenterLines };
    // One number holds kind and size: 2.5 is a mark of that size, -2.5 is centre lines of that
    // size, and 0 is neither.
    int32_t GetMarkKind() const { return set.center_mark > 0 ? Mark : set.center_mark < 0 ? CenterLines : NoMark; }
    double GetMarkSize() const { return mark_size; }
    // The size is remembered apart from the kind. Going from Mark with 2.5 to NoMark stores 0 but
    // keeps mark_size, so going on to CenterLines stores -2.5.
    void SetMark(int32_t kind, double size) {
        mark_size = std::abs(size);
        set.center_mark = kind == Mark ? mark_size : kind == CenterLines ? -mark_size : 0;
    }
    /// A mark without a size would be none.
    void SetMarkKind(int32_t kind) { SetMark(kind, mark_size || !kind ? mark_size : QmDimSettings().center_mark); }
    void SetMarkSize(double size) { SetMark(GetMarkKind(), size); }

    // The sign of text_gap carries the frame, its absolute value the gap, and each setter has to
    // keep the other half. With -0.6, a new gap of 1 gives -1, and taking the frame away then
    // gives 1.
    bool IsFramed() const { return set.text_gap < 0; }
    void SetFramed(bool on) { set.text_gap = on ? -std::abs(set.text_gap) : std::abs(set.text_gap); }
    double GetGap() const { return std::abs(set.text_gap); }
    void SetGap(double gap) { set.text_gap = IsFramed() ? -std::abs(gap) : std::abs(gap); }

    template <int part>
    std::u16string GetAffix() const {
        std::u16string parts[2];
        set.SplitTemplate(parts[0], parts[1]);
        return parts[part];
    }
    /// Before the measurement, or behind it. What has no room is cut at its end.
    template <int part>
    void SetAffix(std::u16string text) {
        // Both characters are taken out wherever they stand, so that the template has one
        // placeholder to split at. With "a<b>" as the new prefix and " mm" behind, the result is
        // "ab<> mm".
        constexpr std::u16string_view mark = u"<>";
        std::erase_if(text, [&](char16_t c) { return mark.find(c) != mark.npos; });
        // The other half comes from the present template, so it has to be read before
        // text_template is replaced.
        const std::u16string before = part ? GetAffix<0>() : text, behind = part ? text : GetAffix<1>();
        // Room for the placeholder is held back here, so the final cut cannot reach it. A prefix
        // that fills the rest leaves nothing for the text behind.
        std::u16string all(CutText(before, QmDimSettings::MaxTemplate - mark.size()));
        (all += mark) += behind;
        set.text_template = CutText(all, QmDimSettings::MaxTemplate);
    }

    /* The others. */

    void SetLeaderArrow(int32_t kind) { set.leader_arrow = kind; }
    void CompareArrows() { arrows_alike = set.arrow1 == set.arrow2; }
    // arrows_alike is not worked out again here. From 3 and 3, choosing 5 gives 5 and 5. From 3
    // and 4, choosing 4 and then 5 gives 5 and 4, unless CompareArrows ran in between: merely
    // passing the kind of the second arrow does not tie the two.
    void SetArrow1(int32_t kind) {
        set.arrow1 = kind;
        if (arrows_alike) set.arrow2 = kind;
    }
    // Chosen by itself, so the tie is worked out again: a different kind undoes it, the kind of
    // arrow1 restores it.
    void SetArrow2(int32_t kind) {
        set.arrow2 = kind;
        CompareArrows();
    }

    std::vector<DgChoice> ListTextStyles() const { return DgListRecords(*drawing->text_styles); }
    // A style without a text style of its own falls back on the first one of the drawing. The
    // result can still be null, which GetTextStyleSerial turns into 0 and PaintPreview checks for.
    const QmDbTextStyle* GetTextStyle() const {
        const QmDbDimStyle* const style = GetStyle();
        return style && style->text_style ? style->text_style : drawing->text_styles->GetFirst();
    }
    int32_t GetTextStyleSerial() const { return GetTextStyle() ? GetTextStyle()->serial : 0; }
    // Goes straight to the record, since a style holds its text style beside set. Store does not
    // see this change, so the checks for a missing style and a read-only drawing are made here.
    void SetTextStyle(int32_t chosen) {
        QmDbTextStyle* const text_style = drawing->text_styles->FindBySerial(chosen);
        if (text_style && GetStyle() && !IsReadOnly()) GetStyle()->SetTextStyle(text_style);
    }

    // Anything but a point or a comma is shown as a space, so the field has a matching entry
    // whatever the record holds. Reading does not change set.
    int32_t GetSeparator() const { return set.separator == u'.' ? u'.' : set.separator == u',' ? u',' : u' '; }
    void SetSeparator(int32_t separator) { set.separator = static_cast<char16_t>(separator); }
    // The texts are made with the format of the moment, so they follow the format field, while the
    // values stay 0 to 8.
    std::vector<DgChoice> ListPrecisions() const {
        return ListSamples([&](int32_t precision) { return DgSampleLength(set.format, precision); });
    }
    std::vector<DgChoice> ListAnglePrecisions() const {
        return ListSamples([&](int32_t precision) { return DgSampleAngle(set.angle_format, precision, u"d'\""); });
    }
    template <class Sample>
    static std::vector<DgChoice> ListSamples(Sample sample) {
        constexpr int32_t most = 8;
        std::vector<DgChoice> entries;
        for (int32_t precision = 0; precision <= most; ++precision) entries.push_back({precision, sample(precision)});
        return entries;
    }

    /* What is seen. */

    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        constexpr double part = 0.97;
        const QmDbTextStyle* const text_style = GetTextStyle();
        // Writes to the styles of sample, not to those of the edited drawing. The tuple names what
        // the sample is made from; the text style has to be listed separately because set does not
        // contain it.
        preview.ShowSample(std::tuple(set, GetTextStyleSerial()), [&](QmDrawing& sample, QmDbBlock& space) {
            QmDbDimStyle& shown = *sample.dim_styles->GetFirst();
            shown.set = set;
            if (text_style) sample.text_styles->GetFirst()->CopyFrom(*text_style);
            DgAddDimSample(space, shown);
        });
        preview.Paint(item, part);
    }
    void PaintLineweight(const DRAWITEMSTRUCT& item) const {
        const QmDbLayer* const layer = drawing->layers->GetActive();
        // Has to be built just as lineweights in GetLinesPage, since itemID is a place in that
        // list. Windows can give -1 for an empty list, which is huge as an unsigned number and
        // fails the test below.
        const std::vector<DgChoice> entries = DgListChoices(AsLineweight, {});
        if (item.itemID < entries.size())
            DgDrawLweightItem(item.hDC, item.rcItem, *drawing, entries[item.itemID].value,
                              layer ? layer->lineweight : 0);
    }
};

/* Lists, and what paints their entries. */

constexpr int32_t Colors = 257, ByLayer = 256;

/// What stands for another colour comes first.
KwColor GetColor(int32_t place, int32_t& index) {
    KwColor color = KwColorByLayer;
    // Place 0 gives index 256, place 1 gives 0, place 8 gives 7 and place 256 gives 255. The index
    // is what a field stores, the place is what Windows counts.
    index = place ? place - 1 : ByLayer;
    KwColorFromIndex(index, color);
    return color;
}

std::vector<DgChoice> ListColors(const Styles&) {
    std::vector<DgChoice> entries(Colors);
    for (int32_t place = 0; place < Colors; ++place) {
        DgChoice& entry = entries[static_cast<size_t>(place)];
        // The call fills entry.value on the way. PaintColor uses the same function, so text and
        // painted colour belong to the same place.
        entry.text = KwColorDisplayName(GetColor(place, entry.value));
    }
    return entries;
}

void PaintColor(const Styles&, const DRAWITEMSTRUCT& item) {
    int32_t index = 0;
    if (item.itemID < Colors)
        DgDrawColorItem(item.hDC, item.rcItem, GetColor(static_cast<int32_t>(item.itemID), index));
}

// The place in the list is the kind itself; PaintArrow relies on this when it uses itemID for both
// the arrow and its text.
std::vector<DgChoice> ListArrows(const Styles&) {
    std::vector<DgChoice> entries;
    for (int32_t kind = 0; kind < DbArrowKinds; ++kind)
        entries.push_back({kind, KwTranslate(FormatText(u"DIMS_ARR_%d", kind).c_str())});
    return entries;
}

/// At the end of a short line.
void PaintArrow(const Styles& styles, const DRAWITEMSTRUCT& item) {
    constexpr int room = 32, tip = 11;
    constexpr double size = 14;
    if (item.itemID >= DbArrowKinds) return;
    const RECT& place = item.rcItem;
    const COLORREF color = GetTextColor(item.hDC);
    const double left = place.left + tip, middle = (place.top + place.bottom) / 2.0;
    const QmDimArrow& arrow = DimGetArrow(item.itemID);
    std::vector<CGePoint> outline;
    // Points count in arrow sizes with y upwards, while the screen has y downwards. With left at
    // 11 and middle at 10, the point (1, 0.5) lands at (25, 3).
    for (const CGePoint& point : arrow.outline) outline.emplace_back(left + point.x * size, middle - point.y * size);
    if (arrow.filled) {
        std::vector<Look::ShapePoint> shape;
        for (const CGePoint& point : outline) shape.push_back({point.x, point.y});
        Look::DrawShape(item.hDC, {0, 0}, shape, color);
    } else if (!outline.empty()) {
        DgDrawStroke(item.hDC, outline, 1, color);
    }
    // Starts pull_back arrow sizes behind the tip: at 0 it covers the 21 pixels from the tip to
    // room, at 1 just the last 7.
    DgDrawStroke(item.hDC, {{left + arrow.pull_back * size, middle}, {1.0 * place.left + room, middle}}, 1, color);
    Look::DrawLine(item.hDC, {place.left + room + Look::Gap, place.top, place.right, place.bottom},
                   ListArrows(styles)[item.itemID].text, color);
}

/* The pages. */

using S = Styles;
using V = QmDimSettings;
using enum ControlKind;

template <class T>
auto Setting(T V::*member) {
    // For fields that just read and write one member of set. Those that share a value or change a
    // second one get a pair of methods instead.
    return DgPart(&S::set, member);
}
/// Kinds that a file has, but nobody knows, look like the first one until another is chosen.
template <class Put>
auto Arrow(int64_t V::*member, Put put) {
    // Only what is shown is replaced: an unknown kind appears as 0 while set keeps its number.
    const auto get = [=](const S& styles) {
        const int64_t kind = styles.set.*member;
        return DbArrowBlockName(kind) ? static_cast<int32_t>(kind) : 0;
    };
    return DgValue{get, put};
}
/// One bit of a number.
template <class T>
auto Bit(T V::*member, int mask) {
    return DgValue{[=](const S& styles) { return (styles.set.*member & mask) != 0; },
                   [=](S& styles, bool on) {
                       // The other bits survive: with mask 8, a value of 4 becomes 12 when
                       // switched on, and 12 goes back to 4 when switched off.
                       const int others = styles.set.*member & ~mask;
                       styles.set.*member = static_cast<T>(on ? others | mask : others);
                   }};
}

// The one place where Store is called, hung on the sample picture of the pages other than the
// list. Store comes first because it may move on to another style, whose name then belongs in the
// title.
void Follow(S& styles, DgDialog& dialog) {
    styles.Store();
    const std::u16string title = KwTranslate(u"DG_DIMSTYLE2") + (u' ' + styles.GetName());
    SetWindowTextW(GetParent(dialog.window), title.c_str());
}
// The list page edits no settings, so nothing is stored here. A style that is gone is replaced
// before the page goes on with it.
void ShowListTitle(S& styles, DgDialog& dialog) {
    if (!styles.GetStyle()) styles.ChooseCurrent();
    SetWindowTextW(GetParent(dialog.window), KwTranslate(u"DG_DIMSTYLE"));
}

constexpr SIZE PreviewSize{280, 280}, LargeSize{584, 480};

/// One that edits the style: to the right of the sample, which has the same place on all pages. Nobody can change the
/// fields while the drawing can only be read.
DgTable<S> MakePage(const DgFrame& frame, const std::vector<DgItem<S>>& items) {
    // The first box holds the sample, the second one the items of the page. Those have to close
    // each group they open, or the End added last would not match the second box.
    std::vector<DgItem<S>> all = {
        {Box}, {Picture, 108, PreviewSize, &S::PaintPreview, DgFollow{Follow}}, {End}, {Box, 0, Beside}};
    all.insert(all.end(), items.begin(), items.end());
    all.push_back({End});
    DgTable<S> page(frame, all);
    for (DgLine& line : page.lines) {
        // Lines that write nothing, such as labels, need neither the width nor the greying.
        if (!line.put) continue;
        line.item.wide = line.item.kind != Check;
        line.is_grey = [](const void* values) { return static_cast<const S*>(values)->IsReadOnly(); };
    }
    return page;
}

const DgTable<S>& GetListPage() {
    static const auto read_only = GreyIf(&S::IsReadOnly);
    // Not made by MakePage, since choosing a style to look at has to work in a read-only drawing
    // too. So the items here say for themselves when they are grey.
    static const DgTable<S> page(
        {.number = 2001, .title = u"DG_DS_CAPLIST", .first_place = POINT{200, 320}},
        {{Box},
         {Label, 107, u"DG_DS_PREVIEW"},
         {Picture, 108, PreviewSize, &S::PaintPreview, DgFollow{ShowListTitle}},
         {End},
         {Box, 0, Beside},
         {Label, 101, u"DG_DS_STYLES"},
         {List, 102, &S::serial, DgListOf{&S::ListStyles}, &S::Choose, Below, Wide, SIZE{0, 16}},
         {Label, 103, u"DG_DS_NAME"},
         {Edit, 104, DgValue{&S::GetName, &S::SetName}, WhenLeft, GreyIf(&S::IsKept), Wide},
         {Label, 105, u"DG_DS_CURRENT"},
         {Label, 106, &S::GetCurrent, Beside, Wide},
         {Button, 109, u"DG_NEW", &S::New, read_only},
         {Button, 110, u"DG_DELETE", GreyIf([](const S&) { return true; }), Beside},
         {Button, 111, u"DG_DS_SETCUR", &S::MakeCurrent, read_only, Beside},
         {End}});
    return page;
}

const DgTable<S>& GetLinesPage() {
    // Built at the first call and then reused, like the pages. So they hold functions and member
    // pointers, which get the Styles object passed in, and nothing that belongs to one run of the
    // dialog.
    static const DgListOf colors{ListColors}, arrows{ListArrows};
    static const DgListOf lineweights{[](const S&) { return DgListChoices(AsLineweight, {}); }};
    static const DgTable<S> page =
        MakePage({.number = 2002, .title = u"DG_DS_CAPGEOM"},
                 {{Group, 201, u"DG_DS_DIMLINE"},
                  {Label, 202, u"DG_DS_DIMCOLOR"},
                  {DrawnChoice, 203, Setting(&V::line_color), colors, PaintColor},
                  {Label, 204, u"DG_DS_DIMLW"},
                  {DrawnChoice, 205, Setting(&V::line_lineweight), lineweights, &S::PaintLineweight},
                  {End},
                  {Group, 211, u"DG_DS_EXT"},
                  {Label, 212, u"DG_DS_EXTCOLOR"},
                  {DrawnChoice, 213, Setting(&V::extension_color), colors, PaintColor},
                  {Label, 214, u"DG_DS_EXTLW"},
                  {DrawnChoice, 215, Setting(&V::extension_lineweight), lineweights, &S::PaintLineweight},
                  {Label, 216, u"DG_DS_EXTEXT"},
                  {Edit, 217, AsReal, Setting(&V::extension_beyond)},
                  {Label, 218, u"DG_DS_EXTOFF"},
                  {Edit, 219, AsReal, Setting(&V::extension_offset)},
                  {End},
                  {Group, 231, u"DG_DS_CMARK"},
                  {Label, 232, u"DG_DS_CMARKTYPE"},
                  {Choice, 233, DgValue{&S::GetMarkKind, &S::SetMarkKind},
                   DgChoices{S::NoMark, {u"DIMS_NONE", u"DIMS_MARK", u"DIMS_LINE"}}},
                  {Label, 234, u"DG_DS_CMARKSIZE"},
                  {Edit, 235, AsReal, DgValue{&S::GetMarkSize, &S::SetMarkSize}},
                  {End},
                  {Group, 241, u"DG_DS_ARROW"},
                  {Label, 242, u"DG_DS_ARR1"},
                  {DrawnChoice, 243, Arrow(&V::arrow1, &S::SetArrow1), arrows, PaintArrow, DgEnter{&S::CompareArrows}},
                  {Label, 244, u"DG_DS_ARR2"},
                  {DrawnChoice, 245, Arrow(&V::arrow2, &S::SetArrow2), arrows, PaintArrow},
                  {Label, 246, u"DG_DS_ARRLEADER"},
                  {DrawnChoice, 247, Arrow(&V::leader_arrow, &S::SetLeaderArrow), arrows, PaintArrow},
                  {Label, 248, u"DG_DS_ARRSIZE"},
                  {Edit, 249, AsReal, Setting(&V::arrow_size)},
                  {End}});
    return page;
}

const DgTable<S>& GetTextPage() {
    static const DgTable<S> page =
        MakePage({.number = 2003, .title = u"DG_DS_CAPTEXT"},
                 {{Group, 301, u"DG_DS_TEXT"},
                  {Label, 302, u"DG_DS_TSTYLE"},
                  {Choice, 303, DgValue{&S::GetTextStyleSerial, &S::SetTextStyle}, DgListOf{&S::ListTextStyles}},
                  {Label, 304, u"DG_DS_TCOLOR"},
                  {DrawnChoice, 305, Setting(&V::text_color), DgListOf{ListColors}, PaintColor},
                  {Label, 306, u"DG_DS_TH"},
                  {Edit, 307, AsReal, Setting(&V::text_height)},
                  {Check, 308, u"DG_DS_TRECT", DgValue{&S::IsFramed, &S::SetFramed}},
                  {End},
                  {Group, 311, u"DG_DS_TPLACE"},
                  {Label, 312, u"DG_DS_TVERT"},
                  {Choice, 313, Setting(&V::text_above), DgChoices{0, {u"DIMS_CENTERED", u"DIMS_ABOVE"}}},
                  {Label, 314, u"DG_DS_TALIGN"},
                  {Choice, 315, Setting(&V::text_horizontal), DgChoices{0, {u"DIMS_ALIGNED", u"DIMS_HORIZ"}}},
                  {Label, 316, u"DG_DS_TOFF"},
                  {Edit, 317, AsReal, DgValue{&S::GetGap, &S::SetGap}},
                  {End}});
    return page;
}

const DgTable<S>& GetUnitsPage() {
    // Other bits of zeros and angle_zeros have no field here and pass through unchanged.
    constexpr int no_zeros = 8, no_angle_zeros = 2;
    // The values are the characters themselves, the same three that GetSeparator can return.
    static const DgListOf separators{[](const S&) {
        return std::vector<DgChoice>{{u'.', KwTranslate(u"DIMS_PERIOD")},
                                     {u',', KwTranslate(u"DIMS_COMMA")},
                                     {u' ', KwTranslate(u"DIMS_SPACE")}};
    }};
    static const DgTable<S> page = MakePage(
        {.number = 2004, .title = u"DG_DS_CAPUNIT"},
        {{Group, 401, u"DG_DS_LUNIT"},
         {Label, 402, u"DG_DS_LUFMT"},
         {Choice, 403, Setting(&V::format),
          DgChoices{1, {u"DIMS_SCIENTIFIC", u"DIMS_DECIMAL", u"DIMS_ENGINEER", u"DIMS_ARCHITEC", u"DIMS_FRACTION"}}},
         {Label, 404, u"DG_DS_LUPREC"},
         {Choice, 405, Setting(&V::precision), DgListOf{&S::ListPrecisions}},
         {Label, 406, u"DG_DS_LUDEC"},
         {Choice, 407, DgValue{&S::GetSeparator, &S::SetSeparator}, separators},
         {Label, 408, u"DG_DS_ROUND"},
         {Edit, 409, AsReal, Setting(&V::round_off)},
         {Label, 410, u"DG_DS_PREFIX"},
         {Edit, 411, DgValue{&S::GetAffix<0>, &S::SetAffix<0>}},
         {Label, 412, u"DG_DS_SUFFIX"},
         {Edit, 413, DgValue{&S::GetAffix<1>, &S::SetAffix<1>}},
         {Label, 414, u"DG_DS_MSCALE"},
         {Edit, 415, AsReal, Setting(&V::measure_scale)},
         {Check, 416, u"DG_DS_SUPZERO", Bit(&V::zeros, no_zeros)},
         {End},
         {Group, 421, u"DG_DS_AUNITS"},
         {Label, 422, u"DG_DS_AUFMT"},
         {Choice, 423, Setting(&V::angle_format),
          DgChoices{0, {u"AUNIT_DEGREE", u"AUNIT_DMS", u"AUNIT_GRAD", u"AUNIT_RADIAN"}}},
         {Label, 424, u"DG_DS_AUPREC"},
         {Choice, 425, Setting(&V::angle_precision), DgListOf{&S::ListAnglePrecisions}},
         {Check, 426, u"DG_DS_SUPZERO", Bit(&V::angle_zeros, no_angle_zeros)},
         {End},
         {Label, 451, u"DG_DS_SCALE"},
         {Edit, 452, AsReal, Setting(&V::overall_scale)}});
    return page;
}

const DgTable<S>& GetPreviewPage() {
    // There are no fields here, yet Follow has a use: with nothing edited, Store takes over what
    // the host has changed in the record.
    static const DgTable<S> page({.number = 2005, .title = u"DG_DS_CAPPICT"},
                                 {{Picture, 108, LargeSize, &S::PaintPreview, DgFollow{Follow}}});
    return page;
}

}  // namespace

bool DgDimStyles(HWND owner, QmDrawing& drawing) {
    // Outlives the call, so that the sheet can open on the page shown last.
    static constinit KwRemembered<int32_t> shown;
    QmDimSettings stored;
    Styles styles(drawing, stored);
    const bool accepted = DgRunSheet<S>(
        u"DG_DIMSTYLE", {&GetListPage(), &GetLinesPage(), &GetTextPage(), &GetUnitsPage(), &GetPreviewPage()}, styles,
        *shown, owner, &drawing);
    // The drawing may have been closed while the sheet was open, so its handle is checked before
    // the reference is used again. False does not mean that the styles are unchanged.
    if (!accepted || !KwIsHandle(KwToHandle(&drawing), SignDrawing)) return false;
    // Dimensions are flagged and fonts resolved before the views are rebuilt, so that one pass can
    // show both.
    drawing.FlagDimsForUpdate();
    drawing.text_styles->ResolveFonts();
    drawing.RegenViews();
    return true;
}
