// drawing.cpp: the properties of drawings.
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/events.h"
#include "foundation/text.h"
#include "geometry/point.h"
#include "properties/tables.h"

using D = QmDrawing;
using H = QmDrawingHeader;
using Exchange = QmPropExchange;

/// A variable of the header that is stored without telling anybody.
template <class V, class Owner>
static QmProp<D> Header(int32_t id, const char* name, V Owner::*member, QmStored range = Stored) {
    // The lambda hands out a reference to the member itself, const for a const drawing: no setter
    // is given, so a write has to go through it. `range` says what may be written.
    return {id, name, [=](auto& drawing) -> decltype(auto) { return drawing.header.*member; }, range};
}

/// A colour of the screen, as a number or as three: "255, 0, 0".
template <uint32_t H::*color>
static QmProp<D> ScreenColor(int32_t id, const char* name) {
    return {id, name,
            [](auto& drawing) {
                const KwColor rgb = drawing.header.*color;
                return std::pair(rgb, FormatText(u"%d, %d, %d", GetRed(rgb), GetGreen(rgb), GetBlue(rgb)));
            },
            [](D& drawing, const Exchange& in) {
                // Only the lowest 24 bits of a number count: 0x12345678 becomes 0x345678. For a
                // text this value is overwritten by KwParseColor.
                KwColor rgb = in.number & 0xFFFFFF;
                // A text that parses can still give a colour that is no RGB value; the screen
                // colours keep only RGB, so it is refused and the old colour stays.
                if (in.cell == in.Text && !(KwParseColor(in.text, false, rgb) && IsRgb(rgb))) return false;
                if (in.cell != in.Text && in.cell != in.Int) return false;
                drawing.header.*color = rgb;
                return true;
            }};
}

/// The current record of a table. `shown` is a name for hosts, or the format and the key of a row.
template <class Record, class... Shown>
static QmProp<D> Active(int32_t id, const Shown&... shown) {
    // TableOf picks the table by the record's type, which is why the cast from the common base to
    // Record fits. One argument in `shown` makes a line for hosts with flag 0; two, a format and a
    // key, make a row marked PropRowOnly.
    return {id, shown...,
            [](auto& drawing) { return static_cast<Record*>(drawing.GetTable(TableOf<Record>())->active); },
            [](D& drawing, Record* record) { drawing.GetTable(TableOf<Record>())->active = record; },
            sizeof...(shown) == 1 ? 0 : PropRowOnly};
}

/// What new entities get, for the property window. The view adds what belongs to its block.
static std::vector<QmProp<D>> GetRows() {
    // The numbers 431, 432, 501, 511, 512 and 514 to 516 occur a second time among the lines for
    // hosts. These copies carry a format and a key instead of a name, and PropRowOnly tells them
    // apart. A new row for a value that hosts reach as well should use the same setter as the
    // host's line, as 431 and 432 do.
    return {
        {501, AsCurrentColor, u"PROP_DWG_COLOR", [](auto& d) { return d.header.color; }, &D::SetActiveColor,
         PropRowOnly},
        Active<QmDbLayer>(511, AsLayer, u"PROP_DWG_LAYER"),
        Active<QmDbLinetype>(512, AsLinetype, u"PROP_DWG_LINETYPE"),
        {431, AsLength, u"PROP_DWG_LTSCALE", [](auto& d) { return d.header.ltscale; }, &D::SetActiveLtScale,
         PropRowOnly},
        {432, AsLineweight, u"PROP_DWG_LWEIGHT", [](auto& d) { return d.header.lineweight; }, &D::SetActiveLineweight,
         PropRowOnly},
        Active<QmDbTextStyle>(514, AsTextStyle, u"PROP_DWG_TEXTSTYLE"),
        Active<QmDbDimStyle>(515, AsDimStyle, u"PROP_DWG_DIMSTYLE"),
        Active<QmDbMlineStyle>(516, AsMlineStyle, u"PROP_DWG_MLSTYLE"),
    };
}

/// The first record of a table that cannot be deleted.
static QmDbTableRecord* FindFixed(const D& drawing, QmTableKind table) {
    // Goes through the table in its own order and gives null when it is empty or no record in it
    // is fixed.
    QmDbTableRecord* record = drawing.GetTable(table)->GetFirst();
    while (record && !record->IsFixed()) record = record->GetNext();
    return record;
}
template <QmTableKind table>
static QmProp<D> Fixed(int32_t id, const char* name) {
    // No setter is given: hosts can read which record it is but cannot put another in its place.
    return {id, name, [](auto& drawing) { return FindFixed(drawing, table); }};
}
template <QmLinetypeKind kind>
static QmProp<D> FixedLinetype(int32_t id, const char* name) {
    return {id, name, [](auto& drawing) {
                // Fixed takes the first fixed record, but here three linetypes have to be told
                // apart, so the search goes by GetKind. The result is null when the table holds
                // none of that kind.
                QmDbLinetype* linetype = drawing.linetypes->GetFirst();
                while (linetype && linetype->GetKind() != kind) linetype = linetype->GetNext();
                return linetype;
            }};
}

static bool SetActiveBlock(D& drawing, const Exchange& in) {
    if (in.cell == in.Text) return drawing.blocks->SetCurrentBlockByName(in.text);
    QmDbBlock* block = nullptr;
    // A null handle passes with `block` still null and leaves the decision to D::SetActiveBlock.
    // Another handle has to be turned into a block by Take, which also gets the drawing; cells
    // other than text and handle are refused.
    if (in.cell != in.Handle || (in.handle && !in.Take(block, &drawing))) return false;
    return drawing.SetActiveBlock(block);
}

static std::vector<QmProp<D>> GetSavedLines() {
    using Color = QmColorProps<D, [](auto& d) { return d.header.color; }, &D::SetActiveColor>;
    using Border = QmColorProps<D, [](auto& d) { return d.header.border_color; }, &D::SetActiveBorderColor>;
    // Color and Border each offer one header colour in five ways: as text, by layer, by block, by
    // index and as RGB. So 501, 503, 504, 507 and 508 all read header.color, and writing one of
    // them can change what the others answer.
    std::vector<QmProp<D>> lines = {
        ScreenColor<&H::back_model>(414, "background colour of the model"),
        ScreenColor<&H::back_paper>(415, "background colour of layouts"),
        ScreenColor<&H::fore_model>(416, "foreground colour of the model"),
        ScreenColor<&H::fore_paper>(417, "foreground colour of layouts"),
        ScreenColor<&H::cursor_model>(418, "cursor colour of the model"),
        ScreenColor<&H::cursor_paper>(419, "cursor colour of layouts"),
        ScreenColor<&H::paper>(420, "colour of paper"),
        ScreenColor<&H::paper_shadow>(421, "colour of the paper's shadow"),
        Header(422, "form of lengths; kept for the host", &H::lunits, Between(1, 5)),
        Header(423, "decimals of lengths", &H::luprec, Between(0, 8)),
        Header(424, "unit: 0 none, 1 inches, 2 feet, 4 mm, 5 cm, 6 m", &H::insunits, Between(0, 20)),
        Header(425, "form of angles: degrees, degrees and minutes, grads, radians, surveyor's", &H::aunits,
               Between(0, 4)),
        Header(426, "decimals of angles", &H::auprec, Between(0, 8)),
        {427, "direction of the angle 0", [](auto& d) { return d.header.angbase; },
         [](D& d, double angle) { d.header.angbase = GeNormalizeAngle(angle); }},
        {428, "angles run clockwise", [](auto& d) { return std::pair(int32_t{d.header.angdir}, d.header.angdir != 0); },
         [](D& d, const Exchange& in) {
             if (in.cell != in.Int && in.cell != in.Bool) return false;
             // Any number but 0 counts as clockwise: 5 is stored as 1 and read back as 1, with the
             // flag set.
             d.header.angdir = in.cell == in.Int ? in.number != 0 : in.flag;
             return true;
         }},
        Header(429, "display mode of points", &H::pdmode),
        Header(430, "size of points", &H::pdsize),
        {431, "linetype scale of new entities", [](auto& d) { return d.header.ltscale; }, &D::SetActiveLtScale},
        {432, "lineweight of new entities", [](auto& d) { return d.header.lineweight; }, &D::SetActiveLineweight},
        {433, "default lineweight", [](auto& d) { return d.header.default_lineweight; }, &D::SetDefaultLineweight},
        {434, "pixels for a millimetre of lineweight", [](auto& d) { return d.header.lineweight_scale; },
         &D::SetLineweightScale},
        {435, "lineweights are shown", [](auto& d) { return d.header.show_lineweights; }, &D::SetShowLineweights},
        {436, "layouts zoom together", [](auto& d) { return d.header.sync_zoom; }, &D::SetSyncLayoutZoom},
        Header(437, "justification of new multilines", &H::mline_justify, Between(0, 2)),
        {438, "scale of new multilines", [](auto& d) { return d.header.mline_scale; },
         [](D& d, double scale) {
             // Both bounds are excluded. At 0, at 100000 or with a negative scale the old one
             // stays as it was.
             if (0 < scale && scale < 100000) d.header.mline_scale = scale;
         }},

        Color::Text(501, "colour of new entities"),
        Border::Text(502, "border colour of new entities"),
        Color::ByLayer(503, "that colour is the layer's"),
        Color::ByBlock(504, "that colour is the block's"),
        Border::ByLayer(505, "that border colour is the layer's"),
        Border::ByBlock(506, "that border colour is the block's"),
        Color::Index(507, "that colour by its index"),
        Color::Rgb(508, "that colour as RGB"),
        Border::Index(509, "that border colour by its index"),
        Border::Rgb(510, "that border colour as RGB"),
        {559, "comment", &D::comment, Stored},
        {590, "size of the host's data in bytes", [](auto& d) { return d.extra_data.GetSize(); },
         [](D& d, int32_t size) { d.extra_data.SetSize(size); }},
        {591, "the host's data", [](auto& d) { return d.extra_data.GetBytes(); },
         [](D& d, void* bytes) {
             // The pointer comes without a length; a host states the size through 590, which
             // therefore has to be written before 591.
             d.extra_data.SetBytes(bytes);
             if (bytes) d.modified = true;
             return bytes != nullptr;
         }},
    };
    // Three blocks of ten numbers: 560 to 569 for whole numbers, 570 to 579 for reals, 580 to 589
    // for texts. With i = 3 the lines are 563, 573 and 583. An eleventh round would run into the
    // next block, and the texts into 590.
    for (int i = 0; i < 10; ++i) {
        // `i` is captured by value because the lambda outlives the loop; the reference it returns
        // is what a write goes to.
        lines.push_back(
            {560 + i, "numbers of the host", [i](auto& d) -> decltype(auto) { return d.user_ints[i]; }, Stored});
        lines.push_back(
            {570 + i, "numbers of the host", [i](auto& d) -> decltype(auto) { return d.user_reals[i]; }, Stored});
        lines.push_back(
            {580 + i, "texts of the host", [i](auto& d) -> decltype(auto) { return d.user_strings[i]; }, Stored});
    }
    return lines;
}

/// What is not saved, or is no change that a user would want to save.
static std::vector<QmProp<D>> GetOtherLines() {
    return {
        {401, "GUID; an empty text makes a new one", &D::GetGuidText, &D::SetGuidText},
        {402, "file", &D::GetFileName, &D::SetFileName},
        {403, "cannot be edited", &D::read_only, Stored},

        Active<QmDbLayer>(511, "current layer"),
        Active<QmDbLinetype>(512, "current linetype"),
        Active<QmDbTextStyle>(514, "current text style"),
        Active<QmDbDimStyle>(515, "current dimension style"),
        Active<QmDbMlineStyle>(516, "current multiline style"),
        {517, "current view", [](auto& d) { return d.views->GetActive(); },
         [](D& d, QmDbView* view) { d.SetActiveView(view); }},
        {518, "current block; takes only those that can be inserted", [](auto& d) { return d.blocks->GetActive(); },
         SetActiveBlock},

        Fixed<TableLayer>(531, "layer 0"),
        FixedLinetype<LtypeContinuous>(532, "linetype Continuous"),
        FixedLinetype<LtypeByLayer>(533, "linetype ByLayer"),
        FixedLinetype<LtypeByBlock>(534, "linetype ByBlock"),
        Fixed<TableTextStyle>(535, "text style Standard"),
        Fixed<TableDimStyle>(536, "dimension style Standard"),
        Fixed<TableMlineStyle>(537, "multiline style Standard"),
        {538, "view of the model", [](auto& d) { return d.views->GetFirst(); }},
        {539, "model", &D::GetModelSpace},

        {558, "identifier of the next entity", [](auto& d) { return QmPropId{d.last_id + 1}; }},
        {598, "pointer of the host; not saved", &D::host_pointer, Stored},
        {599, "changed since it was saved", &D::modified,
         [](D& d, bool on) {
             // The event comes after the assignment, so that a listener who asks the drawing finds
             // the new state. It is sent even when the flag already had that value.
             d.modified = on;
             KwFirePropChanged(&d, 599, &d);
         }},
    };
}

// The table is put together at the first call and then stays for the rest of the run, so callers
// may keep the reference.
const QmPropTable<QmDrawing>& GetDrawingProps() {
    static const QmProps<QmDrawing> props(u"PROP_GENERAL", [] {
        std::vector<QmProp<D>> lines = GetOtherLines(), rows = GetRows();
        // Rows are joined to the lines that are not saved. The current colour thus stands in both
        // groups: as a saved line for hosts and here as a row.
        lines.insert(lines.end(), rows.begin(), rows.end());
        return Saved(GetSavedLines(), lines);
    }());
    return props;
}
