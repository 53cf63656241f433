/*
 * Draws a chain of vertices as several parallel lines, whose offsets, colours and linetypes come
 * from a style. Regen traces the chain once, shifts that trace for every line of the style, and
 * hands the outermost two to RegenEnds for caps and joints. GetStyle decides which style applies
 * and can return null, so its users check for that. Setters that alter the shape or style also set
 * EntNeedsUpdate before they report the change. Mirroring needs an extra step, because the order
 * of the lines depends on the direction of the chain.
 */
#include "entities/multiline.h"

#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/property.h"
#include "database/view.h"
#include "display/shape.h"
#include "entities/chain_rows.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "geometry/trace.h"

#include <algorithm>

// Both the check of incoming codes and the property row for the fit use this list.
static constexpr GePlineFit Fits[] = {FitBulge, FitQuad, FitCubic, FitRound};

/// Null for a code that multilines don't have.
static const GePlineFit* FindFit(int32_t code) {
    const auto found = std::find(std::begin(Fits), std::end(Fits), code);
    return found == std::end(Fits) ? nullptr : found;
}

/* The style. */

QmDbMlineStyle* QmDbMline::GetStyle() const {
    // Without a style of its own, a multiline follows the active one of its drawing, or else the
    // first in the table. Outside a block there is no drawing to ask, and the result is null.
    if (style || !block) return style;
    const QmDbMlineStyleTable& styles = *block->drawing->mline_styles;
    return styles.active ? static_cast<QmDbMlineStyle*>(styles.active) : styles.GetFirst();
}

void QmDbMline::SetStyle(QmDbMlineStyle* value) {
    style = value;
    flags |= EntNeedsUpdate;
    Changed(3351);
}

void QmDbMline::TakeCurrent() {
    const QmDrawingHeader& header = block->drawing->header;
    // Looks pointless but fixes the choice: the style active now is stored, so a later change of
    // the active style no longer affects this multiline. The entity must be in a block.
    SetStyle(GetStyle());
    SetScale(header.mline_scale);
    SetJustification(header.mline_justify);
}

void QmDbMline::CopyValue(const QmDbEntity& source) {
    QmDbChainOf::CopyValue(source);
    // Copies the plain pointer, null included, so the copy shares the style record. CopyRefs
    // replaces it for a copy that goes to another drawing.
    style = static_cast<const QmDbMline&>(source).style;
}

void QmDbMline::CopyRefs(const QmDbEntity& source, QmDrawing& target) {
    // Asks GetStyle and not the field, so that a source which merely follows its active style
    // keeps its looks in the target drawing.
    const QmDbMlineStyle* original = static_cast<const QmDbMline&>(source).GetStyle();
    style = original ? target.mline_styles->FindOrCopy(*original) : nullptr;
}

// Passes on null when there is no style at all.
void QmDbMline::ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const { visit(GetStyle()); }

uint32_t QmDbMline::GetPartColor(int32_t part) const {
    return part > 0 && GetStyle() ? GetStyle()->GetLineColor(part - 1) : color;
}

/* Files. */

bool QmDbMline::SaveData(CKwStream& stream) const {
    // Writes the style that applies, even if it is only the active one, and 0 when there is none.
    stream.WriteInt8("Multiline style ID", GetStyle() ? static_cast<int64_t>(GetStyle()->id) : 0);
    stream.WriteInt4("Flags", static_cast<int32_t>(traits));
    stream.WriteInt1("Fit type, QM_PLFIT_...", fit);
    stream.WriteInt1("Justification", static_cast<uint8_t>(justification));
    stream.WriteFloat8("Mline scale", scale);
    stream.WriteFloat8("Const radius", radius);
    stream.WriteInt4("Number of vertices", static_cast<int32_t>(vertices.size()));
    for (const CGePlineVertex& v : vertices) {
        stream.WriteFloat8("X", v.point.x);
        stream.WriteFloat8("Y", v.point.y);
        stream.WriteFloat8("Z", v.z);
        stream.WriteFloat8("Bulge/Radius/Fix", v.value);
    }
    return !stream.HasError();
}

bool QmDbMline::LoadData(CKwStream& stream) {
    // Older files have neither the radius nor a value for each vertex.
    const bool has_values = stream.file_version >= 58;
    const uint64_t style_id = stream.ReadId();
    style = block ? static_cast<QmDbMlineStyle*>(block->drawing->mline_styles->FindRecord(style_id)) : nullptr;
    // Collects the shape apart from the entity, which gets it in one step at the end.
    QmMlineValue line;
    line.traits = static_cast<uint32_t>(stream.ReadInt4());
    // An unknown code leaves the default fit, as too high a justification does below.
    if (const GePlineFit* found = FindFit(stream.ReadInt1())) line.fit = *found;
    const int32_t side = stream.ReadInt1();
    if (side <= JustifyBottom) line.justification = side;
    stream.ReadFloat8(line.scale);
    // The negated test also turns a scale that is not a number into 1.
    if (!(line.scale > 0)) line.scale = 1;
    if (has_values) stream.ReadFloat8(line.radius);
    // Bytes of one vertex: four reals of 8 each, or three without the value.
    const size_t vertex_size = has_values ? 32 : 24;
    const uint32_t count = stream.ReadCount(vertex_size);
    // Stops at the first error, so a wrong count doesn't add vertices that were never read.
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
        CGePlineVertex v;
        stream.ReadFloat8(v.point.x);
        stream.ReadFloat8(v.point.y);
        stream.ReadFloat8(v.z);
        if (has_values) stream.ReadFloat8(v.value);
        line.vertices.push_back(v);
    }
    SetValue(line);
    flags |= EntNeedsUpdate;
    return !stream.HasError();
}

/* Properties. */

static const QmPropFormat AsJustification = {
    PropState,
    PrintLike<AsWhole>,
    ParseLike<AsWhole>,
    [](QmPropDesc& row, const QmPropOwner&) {
        row.SetValueLabels(KwTranslate(u"MLINE_TOP"), KwTranslate(u"MLINE_ZERO"), KwTranslate(u"MLINE_BOTTOM"));
    },
};

const QmPropTable<QmDbEntity>& QmDbMline::GetProps() const {
    using M = QmDbMline;
    // Rows that only some fits have.
    const auto only = [](GePlineFit fit) { return HiddenIf([=](auto& line) { return line.fit != fit; }); };
    // Built once for all multilines. The row for the fit is marked PropRebuildsRows because the
    // fit decides which of the vertex and segment rows are hidden.
    static const QmProps<M> props(
        u"PROP_MLINE",
        {
            {3351, AsMlineStyle, u"PROP_MLINE_STYLE", &M::GetStyle, &M::SetStyle},
            {3352, AsJustification, u"PROP_MLINE_JUST", &M::justification, &M::SetJustification, Between(0, 2)},
            {3353, AsLength, u"PROP_MLINE_SCALE", &M::scale, &M::SetScale},
            {3355, AsYesNo, u"PROP_PLINE_CLOSED", [](auto& line) { return line.IsClosed(); }, &M::SetClosed},
            PropZ(),
            {3357, AsLength, u"PROP_PLINE_LEN", [](const M& line) { return line.GetLength(); }},
            {3358, AsReal, u"PROP_PLINE_AREA", [](const M& line) { return line.GetArea(); }},
            {3356, AsFitOf<Fits>, u"PROP_PLINE_FIT", [](auto& line) { return int32_t{line.fit}; }, &M::SetFitType,
             PropRebuildsRows},
            {3354, AsWhole, u"PROP_PLINE_NVERS", &M::GetCount},

            PropCaption(u"PROP_PLINE_VER"),
            EntCurrentVertex(),
            EntVertexRow(5001, AsLength, u"PROP_PLINE_VERX"),
            EntVertexRow(5002, AsLength, u"PROP_PLINE_VERY"),
            {EntVertexRow(5021, AsReal, u"PROP_PLINE_BULGE"), only(FitBulge)},
            {EntCornerRadius(), only(FitRound)},
            {EntCornerTangent(), only(FitRound)},
            {EntCornerApex(), only(FitRound)},

            {PropCaption(u"PROP_PLINE_SEGMENT"), only(FitBulge)},
            {EntSegmentVertices(), only(FitBulge)},
            {EntVertexRow(5013, AsLength, u"PROP_PLINE_SEGDX"), only(FitBulge)},
            {EntVertexRow(5014, AsLength, u"PROP_PLINE_SEGDY"), only(FitBulge)},
            {EntVertexRow(5015, AsTurn, u"PROP_PLINE_SEGANG"), only(FitBulge)},
            {EntVertexRow(5016, AsLength, u"PROP_PLINE_SEGLEN"), only(FitBulge)},
            {EntVertexRow(5022, AsSweep, u"PROP_PLINE_SEGARCANG"), only(FitBulge)},
            {EntVertexRow(5023, AsLength, u"PROP_PLINE_SEGARCH"), only(FitBulge)},
            {EntVertexRow(5024, AsLength, u"PROP_PLINE_SEGARCLEN"), only(FitBulge)},
            {EntVertexRow(5025, AsLength, u"PROP_PLINE_SEGARCRAD"), only(FitBulge)},
        });
    return props;
}

bool QmDbMline::SetJustification(int32_t value) {
    if (value < JustifyTop || value > JustifyBottom) return false;
    Put(justification, value, 3352);
    return true;
}

bool QmDbMline::SetScale(double value) {
    if (!GeIsSize(value)) return false;
    Put(scale, value, 3353);
    return true;
}

bool QmDbMline::SetFitType(int32_t code) {
    const GePlineFit* found = FindFit(code);
    // False also when the fit is the present one, so nothing is reported without a change.
    if (!found || *found == fit) return false;
    fit = *found;
    // What a vertex's value means depends on the fit. Values left from another fit would be taken
    // for bulges or radii, so these two start from 0.
    if (fit == FitBulge || fit == FitRound)
        for (CGePlineVertex& v : vertices) v.value = 0;
    flags |= EntNeedsUpdate;
    Reshaped(3356);
    return true;
}

void QmDbMline::SetClosed(bool on) {
    if (on == IsClosed()) return;
    CGePolyline::Set(PlineClosed, on);
    flags |= EntNeedsUpdate;
    Reshaped(3355);
}

void QmDbMline::ChangeSides() {
    // Exchanges the two sides of the chain. Without a style there are no lines whose sides could
    // matter.
    if (!GetStyle()) return;
    const auto& lines = GetStyle()->GetLines();
    const auto is_alike = [](const QmDbMlineStyle::Line& one, const QmDbMlineStyle::Line& other) {
        // Compares the style with its own reflection. Offsets 0.5, 0, -0.5 match if colours and
        // linetypes do as well; 0.5, 0 don't.
        return one.offset == -other.offset && one.color == other.color && one.linetype == other.linetype;
    };
    if (std::equal(lines.begin(), lines.end(), lines.rbegin(), is_alike))
        justification = JustifyBottom - justification;
    else
        // Without the handles of its vertices: undo knows nothing of them.
        CGePolyline::Reverse();
}

void QmDbMline::Mirror(const CGePoint& a, const CGePoint& b) {
    ChangeSides();
    QmDbChainOf::Mirror(a, b);
}

void QmDbMline::Scale(const CGePoint& base, double sx, double sy) {
    // Exactly one negative factor mirrors the plane. Two of them only turn it by half, and the
    // sides stay.
    if ((sx < 0) != (sy < 0)) ChangeSides();
    // Unequal factors are averaged so that the area agrees: 2 and 8 widen the multiline by 4. A
    // product of 0 leaves the scale as it is.
    if (const double factor = std::sqrt(std::fabs(sx * sy)); GeIsSize(factor)) scale *= factor;
    QmDbChainOf::Scale(base, sx, sy);
}

double QmDbMline::GetLength() const { return CGePolyline::GetLength(Options->spline_segments); }
// An open chain encloses nothing.
double QmDbMline::GetArea() const { return IsClosed() ? CGePolyline::GetArea(Options->spline_segments) : 0; }

/* In views. */

static void AddLine(QmDbEntity& entity, CDorvaView& view, const CGeInsertLink* chain, CGeTrace trace,
                    const QmDbLinetype* linetype) {
    // The trace comes by value, since it is transformed in place and the caller still needs the
    // original points for the ends.
    const auto count = static_cast<uint32_t>(trace.points.size());
    trace.Transform(chain);
    view.list.AddTrace(&entity, trace, {&count, 1}, false, false, linetype, entity.ltscale);
}

void QmDbMline::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    const QmDbMlineStyle* shown = GetStyle();
    if (!shown || shown->GetLines().empty() || vertices.size() < 2) return;
    CGeTrace line, parallel, highest;
    GetTrace(vertices, line);
    // The first point is repeated at the end, so that the closing side is traced like the others.
    // RegenEnds counts on this.
    if (IsClosed()) line.AddPoint(line.points.front());
    if (line.points.size() < 2) return;

    // The offset that runs through the vertices themselves: the highest, the lowest or the zero
    // line.
    const double through = justification == JustifyTop      ? shown->GetHighestOffset()
                           : justification == JustifyBottom ? shown->GetLowestOffset()
                                                            : 0;
    const auto& lines = shown->GetLines();
    for (size_t i = 0; i < lines.size(); ++i) {
        const QmDbLinetype* linetype = lines[i].linetype;
        // Then it is the entity's own.
        if (linetype && (linetype->GetKind() == LtypeByLayer || linetype->GetKind() == LtypeByBlock))
            linetype = nullptr;
        // Tells GetPartColor which line of the style is being drawn.
        view.list.part = static_cast<int32_t>(i) + 1;
        // With offsets 0.5, 0, -0.5, top justification and a scale of 2, the distances are 0, 1
        // and 2.
        line.GetParallel((through - lines[i].offset) * scale, parallel);
        AddLine(*this, view, chain, parallel, linetype);
        // The first line is kept here, and after the loop `parallel` still holds the last. With a
        // single line, both are the same.
        if (i == 0) highest = parallel;
    }
    // Back to the entity itself before the ends are drawn; otherwise they would take the colour of
    // the last line.
    view.list.part = 0;
    RegenEnds(view, chain, highest.points, parallel.points);
}

// Connects points of equal index, so both lists need the same length and at least one point. Regen
// has checked the style before it calls this.
void QmDbMline::RegenEnds(CDorvaView& view, const CGeInsertLink* chain, const std::vector<CGePoint>& highest,
                          const std::vector<CGePoint>& lowest) {
    const uint32_t looks = GetStyle()->flags;
    const auto add_line = [&](size_t i) {
        view.list.AddLine(this, GeTransformedPoint(chain, highest[i]), GeTransformedPoint(chain, lowest[i]), false);
    };
    const auto add_arc = [&](const CGePoint& from, const CGePoint& to) {
        CGeArc arc;
        // A half circle over the gap, centred between the two outer lines. When they coincide
        // there may be no arc, and nothing is drawn.
        if (!GeArcFromCenterStartEnd(GeMidPoint(from, to), from, to, false, arc)) return;
        CGeTrace half;
        half.AddArc(arc);
        AddLine(*this, view, chain, half, nullptr);
    };
    const size_t last = highest.size() - 1;
    if (!IsClosed()) {
        if (looks & MlsStartLine) add_line(0);
        if (looks & MlsStartArc) add_arc(highest.front(), lowest.front());
        if (looks & MlsEndLine) add_line(last);
        // The points are given the other way round than at the start, so that this cap bulges away
        // from the chain too.
        if (looks & MlsEndArc) add_arc(lowest.back(), highest.back());
    }
    if (looks & MlsShowJoints)
        for (size_t i = !IsClosed(); i < last; ++i) add_line(i);
}
