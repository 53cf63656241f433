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

#include <cstring>

using D = QmDrawing;
using H = QmDrawingHeader;
using Exchange = QmPropExchange;

/// A variable of the header that is stored without telling anybody.
template <class V, class Owner>
static QmProp<D> Header(int32_t id, V Owner::*member, QmStored range = Stored) {
    return {id, [=](auto& drawing) -> decltype(auto) { return drawing.header.*member; }, range};
}

/// A colour of the screen, as a number or as three: "255, 0, 0".
template <uint32_t H::*color>
static QmProp<D> ScreenColor(int32_t id) {
    return {id,
            [](auto& drawing, Exchange& out) {
                const KwColor rgb = drawing.header.*color;
                out.number = static_cast<int32_t>(rgb);
                out.text = FormatText(u"%d, %d, %d", GetRed(rgb), GetGreen(rgb), GetBlue(rgb));
            },
            [](D& drawing, const Exchange& in) {
                KwColor rgb = in.number & 0xFFFFFF;
                if (in.cell == in.Text && !(KwParseColor(in.text, false, rgb) && IsRgb(rgb))) return false;
                if (in.cell != in.Text && in.cell != in.Int) return false;
                drawing.header.*color = rgb;
                return true;
            }};
}

/// The current record of a table.
template <class Record>
static QmProp<D> Active(int32_t id) {
    return {id, [](auto& drawing) { return static_cast<Record*>(drawing.GetTable(TableOf<Record>())->active); },
            [](D& drawing, Record* record) { drawing.GetTable(TableOf<Record>())->active = record; }};
}

/// The first record of a table that cannot be deleted.
static QmDbTableRecord* FindFixed(const D& drawing, QmTableKind table) {
    QmDbTableRecord* record = drawing.GetTable(table)->GetFirst();
    while (record && !record->IsFixed()) record = record->GetNext();
    return record;
}
template <QmTableKind table>
static QmProp<D> Fixed(int32_t id) {
    return {id, [](auto& drawing) { return FindFixed(drawing, table); }};
}
template <QmLinetypeKind kind>
static QmProp<D> FixedLinetype(int32_t id) {
    return {id, [](auto& drawing) {
                QmDbLinetype* linetype = drawing.linetypes->GetFirst();
                while (linetype && linetype->GetKind() != kind) linetype = linetype->GetNext();
                return linetype;
            }};
}

static bool SetActiveBlock(D& drawing, const Exchange& in) {
    if (in.cell == in.Text) return drawing.blocks->SetCurrentBlockByName(in.text);
    QmDbBlock* block = nullptr;
    if (in.cell != in.Handle || (in.handle && !in.Take(block, &drawing))) return false;
    return drawing.SetActiveBlock(block);
}

static bool CopyExtraData(D& drawing, void* bytes) {
    if (!bytes) return false;
    if (!drawing.extra_data.empty()) std::memcpy(drawing.extra_data.data(), bytes, drawing.extra_data.size());
    return drawing.modified = true;
}

static std::vector<QmProp<D>> GetSavedLines() {
    using Color = QmColorProps<D, [](auto& d) { return d.header.color; }, &D::SetActiveColor>;
    using Border = QmColorProps<D, [](auto& d) { return d.header.border_color; }, &D::SetActiveBorderColor>;
    std::vector<QmProp<D>> lines = {
        ScreenColor<&H::back_model>(414),
        ScreenColor<&H::back_paper>(415),
        ScreenColor<&H::fore_model>(416),
        ScreenColor<&H::fore_paper>(417),
        ScreenColor<&H::cursor_model>(418),
        ScreenColor<&H::cursor_paper>(419),
        ScreenColor<&H::paper>(420),
        ScreenColor<&H::paper_shadow>(421),
        Header(422, &H::lunits, Between(1, 5)),
        Header(423, &H::luprec, Between(0, 8)),
        Header(424, &H::insunits, Between(0, 20)),
        Header(425, &H::aunits, Between(0, 4)),
        Header(426, &H::auprec, Between(0, 8)),
        {427, [](auto& d) { return d.header.angbase; },
         [](D& d, double angle) { d.header.angbase = GeNormalizeAngle(angle); }},
        {428, [](auto& d, Exchange& out) { out.number = out.flag = d.header.angdir; },
         [](D& d, const Exchange& in) {
             if (in.cell != in.Int && in.cell != in.Bool) return false;
             d.header.angdir = in.cell == in.Int ? in.number != 0 : in.flag;
             return true;
         }},
        Header(429, &H::pdmode),
        Header(430, &H::pdsize),
        {431, [](auto& d) { return d.header.ltscale; }, &D::SetActiveLtScale},
        {432, [](auto& d) { return d.header.lineweight; }, &D::SetActiveLineweight},
        {433, [](auto& d) { return d.header.default_lineweight; }, &D::SetDefaultLineweight},
        {434, [](auto& d) { return d.header.lineweight_scale; }, &D::SetLineweightScale},
        {435, [](auto& d) { return d.header.show_lineweights; }, &D::SetShowLineweights},
        {436, [](auto& d) { return d.header.sync_zoom; }, &D::SetSyncLayoutZoom},
        Header(437, &H::mline_justify, Between(0, 2)),
        {438, [](auto& d) { return d.header.mline_scale; },
         [](D& d, double scale) {
             if (0 < scale && scale < 100000) d.header.mline_scale = scale;
         }},

        Color::Text(501),
        Border::Text(502),
        Color::ByLayer(503),
        Color::ByBlock(504),
        Border::ByLayer(505),
        Border::ByBlock(506),
        Color::Index(507),
        Color::Rgb(508),
        Border::Index(509),
        Border::Rgb(510),
        {559, &D::comment, Stored},
        {590, [](auto& d) { return static_cast<int32_t>(d.extra_data.size()); },
         [](D& d, int32_t size) { d.SetExtraDataSize(size); }},
        {591, [](auto& d) { return const_cast<void*>(static_cast<const void*>(d.extra_data.data())); }, CopyExtraData},
    };
    for (int i = 0; i < 10; ++i) {
        lines.push_back({560 + i, [i](auto& d) -> decltype(auto) { return d.user_ints[i]; }, Stored});
        lines.push_back({570 + i, [i](auto& d) -> decltype(auto) { return d.user_reals[i]; }, Stored});
        lines.push_back({580 + i, [i](auto& d) -> decltype(auto) { return d.user_strings[i]; }, Stored});
    }
    return lines;
}

/// What is not saved, or is no change that a user would want to save.
static std::vector<QmProp<D>> GetOtherLines() {
    return {
        {401, &D::GetGuidText, &D::SetGuidText},
        {402, &D::GetFileName, &D::SetFileName},
        {403, &D::read_only, Stored},

        Active<QmDbLayer>(511),
        Active<QmDbLinetype>(512),
        Active<QmDbTextStyle>(514),
        Active<QmDbDimStyle>(515),
        Active<QmDbMlineStyle>(516),
        {517, [](auto& d) { return static_cast<QmDbView*>(d.views->active); },
         [](D& d, QmDbView* view) { d.SetActiveView(view); }},
        {518, [](auto& d) { return static_cast<QmDbBlock*>(d.blocks->active); }, SetActiveBlock},

        Fixed<TableLayer>(531),
        FixedLinetype<LtypeContinuous>(532),
        FixedLinetype<LtypeByLayer>(533),
        FixedLinetype<LtypeByBlock>(534),
        Fixed<TableTextStyle>(535),
        Fixed<TableDimStyle>(536),
        Fixed<TableMlineStyle>(537),
        {538, [](auto& d) { return d.views->GetFirst(); }},
        {539, &D::GetModelSpace},

        {558, [](auto& d, Exchange& out) { out.SetId(d.last_id + 1); }},
        {598, &D::host_pointer, Stored},
        {599, &D::modified,
         [](D& d, bool on) {
             d.modified = on;
             KwFirePropChanged(&d, 599, &d);
         }},
    };
}

const QmPropTable<QmDrawing>& GetDrawingProps() {
    static const QmProps<QmDrawing> props(Saved(GetSavedLines(), GetOtherLines()));
    return props;
}
