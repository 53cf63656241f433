/*
 * Stores, edits, shows, snaps to and explodes a polyline: a list of vertices and a fit that
 * decides what the value at each vertex means. The geometry comes from CGePolyline; curves are
 * divided by the spline_segments option, so length, area and picture follow the same setting.
 * Setters first restore what depends on the changed value, such as a closed spline, a shared
 * radius or the absence of a fill, and then Tell reports the change. A polyline may hold several
 * paths, which are shown, snapped to and exploded one by one. Lines of varying width take a way of
 * their own through RegenWide.
 */
#include "entities/polyline.h"

#include "database/property.h"
#include "database/view.h"
#include "display/shape.h"
#include "entities/arc.h"
#include "entities/chain_rows.h"
#include "entities/line.h"
#include "entities/outline.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "geometry/mitre.h"

#include <algorithm>

static int32_t Steps() { return Options->spline_segments; }

/* Files. */

bool QmDbPolyline::SaveData(CKwStream& stream) const {
    // A value belongs to the segment that starts at its vertex, and the last vertex of an open
    // line starts none. If three open vertices have the values 0, 0 and 0.5, no segment uses a
    // value, and the file gets no value field for any vertex.
    const auto starts_segment = [this](size_t i) { return i + 1 < vertices.size() || IsClosed(); };
    bool has_values = false;
    for (size_t i = 0; i < vertices.size(); ++i) has_values |= vertices[i].value != 0 && starts_segment(i);
    const bool has_paths = CountPaths() > 1;
    // These two flags are worked out anew from the vertices instead of being copied from the
    // traits. LoadData learns from them which fields each vertex has, so they must agree with what
    // the loop below writes.
    uint32_t written = traits & ~(PlineHasValues | PlineHasPaths);
    if (has_values) written |= PlineHasValues;
    if (has_paths) written |= PlineHasPaths;
    stream.WriteInt4("Flags", static_cast<int32_t>(written));
    stream.WriteInt1("Fit type, QM_PLFIT_...", fit);
    if (Is(PlineConstWidth)) stream.WriteFloat8("Const width", width);
    if (fit == FitSpline && Is(PlineStartAngle)) stream.WriteFloat8("Start tangent angle", start_angle);
    if (fit == FitSpline && Is(PlineEndAngle)) stream.WriteFloat8("End tangent angle", end_angle);
    if (fit == FitRound && Is(PlineConstRadius)) stream.WriteFloat8("Const radius", radius);
    stream.WriteInt4("Number of vertices", static_cast<int32_t>(vertices.size()));
    for (const CGePlineVertex& v : vertices) {
        stream.WriteFloat8("X", v.point.x);
        stream.WriteFloat8("Y", v.point.y);
        stream.WriteFloat8("Z", v.z);
        if (has_values) stream.WriteFloat8("Bulge/Weight/Radius/Fix", v.value);
        if (HasWidths()) {
            stream.WriteFloat8("Start Width", v.start_width);
            stream.WriteFloat8("End Width", v.end_width);
        }
        if (has_paths) stream.WriteInt1("End of a path", v.ends_path);
    }
    return !stream.HasError();
}

bool QmDbPolyline::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    // The fields come in the order in which SaveData writes them, with those of older versions in
    // between. The traits and the fit have to be read first, as they decide which of the optional
    // fields follow. An unknown fit code leaves the default fit.
    CGePolyline line;
    line.traits = static_cast<uint32_t>(stream.ReadInt4());
    const uint8_t code = stream.ReadInt1();
    if (std::find(std::begin(GePlineFits), std::end(GePlineFits), code) != std::end(GePlineFits))
        line.fit = static_cast<GePlineFit>(code);
    if (version < 41) stream.SkipReals(3);
    if (version < 54) stream.ReadFloat8(z);
    if (line.Is(PlineConstWidth)) stream.ReadFloat8(line.width);
    if (line.fit == FitSpline && line.Is(PlineStartAngle)) stream.ReadFloat8(line.start_angle);
    if (line.fit == FitSpline && line.Is(PlineEndAngle)) stream.ReadFloat8(line.end_angle);
    if (line.fit == FitRound && line.Is(PlineConstRadius)) stream.ReadFloat8(line.radius);

    const bool has_values = line.Is(PlineHasValues), has_paths = line.Is(PlineHasPaths), has_widths = line.HasWidths();
    // The least that a vertex takes in any version: x and y, two reals of 8 bytes each. Height,
    // value, widths and path mark may come on top.
    constexpr size_t smallest_vertex = 16;
    const uint32_t count = stream.ReadCount(smallest_vertex);
    // A line of text can claim more than there is.
    if (!stream.text_mode) line.vertices.reserve(count);
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
        CGePlineVertex v;
        stream.ReadFloat8(v.point.x);
        stream.ReadFloat8(v.point.y);
        if (version >= 54) stream.ReadFloat8(v.z);
        if (has_values) stream.ReadFloat8(v.value);
        // Tiny bulges and radii count as none: 0.0004 becomes 0, while 0.002 stays. For the other
        // fits the value is something else and is kept as read.
        if ((line.fit == FitBulge || line.fit == FitRound) && std::fabs(v.value) < 0.001) v.value = 0;
        if (line.Is(PlineConstWidth)) v.start_width = v.end_width = line.width;
        if (has_widths) {
            stream.ReadFloat8(v.start_width);
            stream.ReadFloat8(v.end_width);
        }
        if (has_paths) v.ends_path = stream.ReadInt1();
        // The line has to hear of the widths of each vertex while loading, since they are put
        // straight into the vertex and pass no setter.
        line.NoteWidths(v);
        line.vertices.push_back(v);
    }
    if (line.HasConstRadius()) line.SetRadii(line.radius);
    if (version < 62) line.CloseSpline();
    // Two vertices have no way back but by an arc.
    if (line.vertices.size() == 2 && line.fit == FitBulge && !has_values) line.Set(PlineClosed, false);
    // The vertices are gathered in a local line and handed over together. This happens after a
    // stream error as well, with the vertices read up to then, and the result tells the caller of
    // the error.
    SetValue(line);
    flags |= EntNeedsUpdate;
    return !stream.HasError();
}

/* Properties. */

/// A length that not all vertices may have in common.
static const QmPropFormat AsSharedLength = {
    PropEdit,
    [](const QmPropExchange& value, const QmPropOwner& owner) {
        return value.flag ? AsLength.print(value, owner) : u"*";
    },
    ParseLike<AsLength>,
};

const QmPropTable<QmDbEntity>& QmDbPolyline::GetProps() const {
    using P = QmDbPolyline;
    // These helpers make functions that take the line as an argument. The table below is static
    // and serves all polylines, so nothing in it may depend on the one that was asked first.
    const auto is = [](GePlineTrait trait) { return [=](auto& line) { return line.Is(trait); }; };
    const auto is_not = [](GePlineTrait trait) { return [=](auto& line) { return !line.Is(trait); }; };
    // Rows that only some fits have.
    const auto only = [](auto... fits) { return HiddenIf([=](auto& line) { return ((line.fit != fits) && ...); }); };
    // Only a closed line without widths can be filled. ClearFill keeps the same rule from the
    // other side, when a line is opened or gets a width.
    const auto no_fill = GreyIf([](auto& line) { return !line.IsClosed() || line.Is(PlineWide); });
    const auto no_border = GreyIf([](const P& line) { return !line.Has(EntFilled); });
    // For values that tell something else besides the length.
    const auto by_length = [](void (P::*set)(double)) {
        // The value is taken without its flag, as these rows show a length together with whether
        // all vertices share it. Input that holds no length is refused before the setter runs.
        return [=](P& line, const QmPropExchange& in) {
            double length;
            if (!in.Take(length, nullptr)) return false;
            (line.*set)(length);
            return true;
        };
    };
    // Conditions behind a row add up: the end tangent, for one, is hidden for other fits, and grey
    // both without its trait and in a closed line. A row without a setter, such as length or area,
    // is only shown.
    static const QmProps<P> props(
        u"PROP_PLINE",
        {
            {3301, AsFitOf<GePlineFits>, u"PROP_PLINE_FIT", [](auto& line) { return int32_t{line.fit}; },
             &P::SetFitType, PropRebuildsRows},
            {3310, AsYesNo, u"PROP_PLINE_CLOSED", is(PlineClosed), &P::SetClosed},
            {PropFilled(3311, u"PROP_PLINE_FILLED"), no_fill},
            {PropHasBorder(3312, u"PROP_PLINE_BORDER"), no_fill, no_border},
            {PropBorderColor(), no_fill, no_border},
            {3319, AsSharedLength, u"PROP_PLINE_Z", [](auto& line) { return std::pair(line.z, line.HasUniformZ()); },
             by_length(&P::SetElevation), PropRowOnly},
            {3305, AsSharedLength, u"PROP_PLINE_W",
             [](auto& line) { return std::pair(line.width, line.Is(PlineConstWidth)); }, by_length(&P::SetConstWidth)},
            {3308, AsLength, u"PROP_PLINE_LEN", [](const P& line) { return line.GetLength(); }},
            {3309, AsReal, u"PROP_PLINE_AREA", [](const P& line) { return line.GetArea(); }},
            {3313, AsYesNo, u"PROP_PLINE_HASANGSTA", is(PlineStartAngle), &P::SetHasStartTangent, only(FitSpline)},
            {3314, AsTurn, u"PROP_PLINE_ANGSTA", &P::start_angle, &P::SetStartTangent, only(FitSpline),
             GreyIf(is_not(PlineStartAngle))},
            {3315, AsYesNo, u"PROP_PLINE_HASANGEND", is(PlineEndAngle), &P::SetHasEndTangent, only(FitSpline),
             GreyIf(is(PlineClosed))},
            {3316, AsTurn, u"PROP_PLINE_ANGEND", &P::end_angle, &P::SetEndTangent, only(FitSpline),
             GreyIf(is_not(PlineEndAngle)), GreyIf(is(PlineClosed))},
            {2, AsYesNo, u"PROP_PLINE_HASCRAD", is(PlineConstRadius), &P::SetHasConstRadius, PropRowOnly,
             only(FitRound)},
            {3306, AsLength, u"PROP_PLINE_CRAD",
             [](auto& line) { return std::pair(line.radius, line.Is(PlineConstRadius)); },
             by_length(&P::SetConstRadius), only(FitRound), GreyIf(is_not(PlineConstRadius))},
            {3307, AsYesNo, u"PROP_PLINE_CHAMFER", is(PlineChamfer), &P::SetChamfer, only(FitRound)},
            {3302, AsWhole, u"PROP_PLINE_NVERS",
             [](const P& line) { return line.GetVertices(line.HasSimpleVertices()).size(); }},

            PropCaption(u"PROP_PLINE_VER"),
            EntCurrentVertex(),
            EntVertexRow(5001, AsLength, u"PROP_PLINE_VERX"),
            EntVertexRow(5002, AsLength, u"PROP_PLINE_VERY"),
            EntVertexRow(5003, AsLength, u"PROP_PLINE_VERZ"),
            {EntVertexRow(5021, AsReal, u"PROP_PLINE_BULGE"), only(FitBulge)},
            {EntCornerRadius(), only(FitRound)},
            {EntCornerTangent(), only(FitRound)},
            {EntCornerApex(), only(FitRound)},
            {EntVertexRow(5006, AsYesNo, u"PROP_PLINE_FIX"), only(FitLinQuad),
             GreyIf([](const P& line) { return line.IsOpenEnd(line.current); })},
            {EntVertexRow(5005, AsYesNo, u"PROP_PLINE_ENDPATH"), only(FitBulge, FitQuad, FitCubic, FitLinQuad)},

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
            {EntVertexRow(5011, AsLength, u"PROP_PLINE_WSTA"), only(FitBulge)},
            {EntVertexRow(5012, AsLength, u"PROP_PLINE_WEND"), only(FitBulge)},

            {3303, "number of paths", [](auto& line) { return line.CountPaths(); }},
            {3317, "runs clockwise", [](const P& line) { return line.IsClockwise(); }},
            {3318, "runs counter-clockwise", [](const P& line) { return !line.IsClockwise(); }},
            {3320, "all vertices have the height of the polyline", &P::HasUniformZ},
        });
    return props;
}

/* Setters. */

void QmDbPolyline::Tell(int32_t property) {
    // The flag is raised before the change is reported, so it is already set for whatever Reshaped
    // sets off.
    flags |= EntNeedsUpdate;
    Reshaped(property);
}

void QmDbPolyline::SetTrait(GePlineTrait trait, bool on, int32_t property) {
    Set(trait, on);
    Tell(property);
}

void QmDbPolyline::ClearFill() {
    if (Has(EntFilled)) SetFilled(false);
}

void QmDbPolyline::SetClosed(bool on) {
    if (on == IsClosed()) return;
    Set(PlineClosed, on);
    // Closing or opening changes which vertices are corners, so the spline's closure and the
    // shared radius are applied again after the trait is set. Opening also takes away the fill and
    // the bulge of the last vertex, which belonged to the segment back to the start.
    CloseSpline();
    if (HasConstRadius()) SetRadii(radius);
    if (!on) {
        ClearFill();
        if (fit == FitBulge && !vertices.empty()) vertices.back().value = 0;
    }
    Tell(3310);
}

void QmDbPolyline::SetFitType(int32_t code) {
    const auto found = std::find(std::begin(GePlineFits), std::end(GePlineFits), code);
    if (found == std::end(GePlineFits) || *found == fit) return;
    fit = *found;
    // The same field holds a bulge, a weight, a radius or a fix mark, depending on the fit, so a
    // number left from the old fit would be read as something else. Going from FitQuad to FitCubic
    // keeps the values. A spline has no separate paths, so the path marks go too.
    for (CGePlineVertex& v : vertices) {
        if (fit != FitQuad && fit != FitCubic) v.value = 0;
        if (fit == FitSpline) v.ends_path = false;
    }
    CloseSpline();
    if (HasConstRadius()) SetRadii(radius);
    Tell(3301);
}

void QmDbPolyline::SetConstWidth(double value) {
    // A negative width counts as 0. The width is written into all vertices, and the two traits
    // follow it: 0 clears both, and anything above sets both and removes the fill, since a wide
    // line has none.
    width = std::max(value, 0.0);
    for (CGePlineVertex& v : vertices) v.start_width = v.end_width = width;
    Set(PlineConstWidth, width > 0);
    Set(PlineWide, width > 0);
    if (width > 0) ClearFill();
    Tell(3305);
}

void QmDbPolyline::OnWidthChange(double value) {
    // A width above 0 at one vertex is enough to make the whole line wide and unfilled. The shared
    // width ends as soon as a vertex differs from it: if all have 2, setting one to 3 or to 0
    // drops PlineConstWidth and reports 3305, while setting it to 2 again changes nothing.
    if (value > 0) {
        Set(PlineWide, true);
        ClearFill();
    }
    if (value != width && Is(PlineConstWidth)) SetTrait(PlineConstWidth, false, 3305);
}

void QmDbPolyline::SetHasConstRadius(bool on) {
    Set(PlineConstRadius, on);
    if (HasConstRadius()) {
        // Without a shared radius yet, that of the current vertex is taken, and if this is 0 too,
        // the first in the line that is not. With radii 0, 0 and 2.5 and the first vertex current,
        // all corners get 2.5. If none has a radius, it stays 0.
        if (radius == 0 && current < vertices.size()) radius = vertices[current].value;
        for (size_t i = 0; radius == 0 && i < vertices.size(); ++i) radius = vertices[i].value;
        SetRadii(radius);
    }
    Tell(3306);
}

void QmDbPolyline::SetConstRadius(double value) {
    if (fit != FitRound) return;
    SetRadii(value);
    Tell(3306);
}

void QmDbPolyline::SetStartTangent(double angle) {
    start_angle = angle;
    // The ends of a closed spline meet in one point, so they share one tangent; the end tangent
    // has no editable row of its own then.
    if (fit == FitSpline && IsClosed()) end_angle = angle;
    Tell(3314);
}

void QmDbPolyline::SetEndTangent(double angle) {
    end_angle = angle;
    Tell(3316);
}

void QmDbPolyline::SetElevation(double value) {
    // The vertices are changed before SetZ, so HasUniformZ already holds for them and the new
    // height once the change is complete.
    for (CGePlineVertex& v : vertices) v.z = value;
    SetZ(value);
}

bool QmDbPolyline::HasUniformZ() const {
    // True for a line without vertices. The comparison is exact, so even a tiny difference in
    // height counts.
    return std::all_of(vertices.begin(), vertices.end(), [this](const CGePlineVertex& v) { return v.z == z; });
}

void QmDbPolyline::Update() {
    // These marks mean nothing.
    if (!vertices.empty()) vertices.front().ends_path = vertices.back().ends_path = false;
}

double QmDbPolyline::GetLength() const { return CGePolyline::GetLength(Steps()); }
double QmDbPolyline::GetArea() const { return IsClosed() ? CGePolyline::GetArea(Steps()) : 0; }
bool QmDbPolyline::IsClockwise() const { return CGePolyline::IsClockwise(Steps()); }

/* In views. */

void QmDbPolyline::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    // There are three ways to show a line. A single bulge path with widths goes to RegenWide, a
    // single straight path is written point by point into its shape, and everything else becomes a
    // trace with one part for each path.
    const size_t paths = CountPaths();
    if (vertices.empty()) return;
    // Curves are as wide everywhere.
    if (HasWidths() && paths == 1 && fit == FitBulge) return RegenWide(view, chain);

    const bool filled = Has(EntFilled), border = Has(EntHasBorder);
    CDispShape* shape = nullptr;
    if (paths == 1 && IsStraight()) {
        const bool returns = IsClosed() && vertices.size() > 1;
        // The shape's size is fixed before its points are written, so the point that closes the
        // line must be counted in: four closed vertices need five points. A single vertex has
        // nothing to return to.
        const auto count = static_cast<uint32_t>(vertices.size() + returns);
        shape = view.list.AddShape(this, count, 1, filled, border);
        if (!shape) return;
        CGePoint* to = shape->GetPoints().data();
        for (const CGePlineVertex& v : vertices) *to++ = GeTransformedPoint(chain, v.point);
        if (returns) *to = GeTransformedPoint(chain, vertices.front().point);
    } else {
        CGeTrace& outline = EntOutline();
        std::vector<uint32_t> sizes;
        bool is_whole = true;
        ForEachPath([&](Path path) {
            const size_t before = outline.points.size();
            // If there are several paths and one of them has fewer than two vertices, nothing of
            // the line is shown. The check waits until all paths are traced, and the shared
            // outline can be left half used, as the next call of EntOutline clears it.
            is_whole &= paths == 1 || path.size() > 1;
            outline.BeginPart();
            GetTrace(path, outline);
            // Each part's size is the growth of the outline, not its total: parts that end at 5
            // and 9 points have the sizes 5 and 4. The display list needs them to tell the paths
            // apart.
            sizes.push_back(static_cast<uint32_t>(outline.points.size() - before));
        });
        if (!is_whole) return;
        outline.Transform(chain);
        shape = view.list.AddTrace(this, outline, sizes, filled, border);
        if (!shape) return;
    }
    // Once vertices have widths of their own, no file keeps that of all.
    if (Is(PlineWide) && Is(PlineConstWidth) && width > 0) shape->width = width * GeGetMeanScale(chain);
    EntPickInside(*this, shape);
}

void QmDbPolyline::RegenWide(CDorvaView& view, const CGeInsertLink* chain) {
    // First the pieces are laid out as one trace, with a width for each of its points. Then the
    // trace is walked again, and each straight step or bend is shown as an area between its left
    // and right side. The sides are found in the line's own coordinates and only then carried
    // through the insertions, so a distorting insertion distorts the width as well.
    std::vector<GePiece> pieces;
    GetPieces(vertices, Steps(), pieces);
    CGeTrace& line = EntOutline();
    // At each of its points, where the line arrives and where it goes on.
    struct Width {
        double arriving, leaving;
    };
    std::vector<Width> widths;
    for (const GePiece& piece : pieces) {
        const CGePlineVertex& v = vertices[piece.vertex];
        const double from = v.start_width, to = v.end_width;
        if (widths.empty()) widths.push_back({from, from});
        // Two segments can meet with different widths, so the point they share keeps both: the
        // arriving one from the segment before, the leaving one from this segment.
        widths.back().leaving = from;
        line.AddPiece(piece.start, piece.end, piece.bulge);
        // There is one width for each point so far, so the difference is what this piece has
        // added. The width grows evenly over these points: from 2 to 8 over three points gives 4,
        // 6 and 8. A piece that adds no point adds no width, and the two lists stay equally long.
        const size_t added = line.points.size() - widths.size();
        for (size_t k = 1; k <= added; ++k) {
            const double here = from + (to - from) * static_cast<double>(k) / static_cast<double>(added);
            widths.push_back({here, here});
        }
    }
    const double scale = GeGetMeanScale(chain);
    const size_t count = line.points.size();
    const bool closed = line.IsClosed();
    std::vector<CGePoint> before, after;
    line.GetNeighbours(before, after);
    const auto show = [&](const CGePoint& p) { return GeTransformedPoint(chain, p); };
    // Finds the two side points half the width away from the line. A neighbour is passed only if
    // the caller wants the sides to meet there and the line has one: the first and last point of
    // an open line have just one neighbour, those of a closed line have both.
    const auto get_sides = [&](size_t at, double width, bool comes, bool goes, CGePoint& left, CGePoint& right) {
        GeOffsetVertex(comes && (at || closed) ? &before[at] : nullptr, line.points[at],
                       goes && (at + 1 < count || closed) ? &after[at] : nullptr, width / 2, &left, &right);
        left = show(left);
        right = show(right);
    };
    auto bend = line.bends.begin();
    for (size_t i = 0; i + 1 < count;) {
        while (bend != line.bends.end() && bend->last <= i) ++bend;
        const bool curved = bend != line.bends.end() && bend->first <= i;
        // A bend is taken as four points, so three steps lead from its start to its end, where the
        // next bend may begin. A straight piece takes one step. The bends are in order along the
        // trace, so one iterator moving forward is enough.
        const size_t steps = curved ? 3 : 1;
        CGePoint middle[4], left[4], right[4];
        for (size_t k = 0; k <= steps; ++k) {
            const size_t at = i + k;
            const double width = k ? widths[at].arriving : widths[at].leaving;
            middle[k] = show(line.points[at]);
            const bool inner = closed || (at && at + 1 < count);
            // Where the line turns back, the next segment begins anew.
            const bool begins = k == 0 && inner && GeTurnsBack(before[at], line.points[at], after[at]);
            get_sides(at, width, !begins, true, left[k], right[k]);
            // Only the two ends of a bend, k = 0 and k = 3, can be corners; the points between
            // them shape the curve. The ends of an open line are passed over as well, having no
            // second neighbour.
            if (!curved || k % 3 || !inner || !GeIsCorner(before[at], line.points[at], after[at])) continue;
            // A bend keeps its shape up to a corner; the rest, to where the sides meet, is a piece of its own.
            CGePoint own_left, own_right;
            // Here the sides are taken as if the line ended at the corner, with only the neighbour
            // inside the bend: the next point at k = 0, the previous one at k = 3. The area
            // between them and the joined sides is shown separately, and the bend then goes on
            // with its own sides.
            get_sides(at, width, k > 0, k == 0, own_left, own_right);
            view.list.AddWidseg(this, middle[k], middle[k], {own_left, left[k], right[k], own_right}, scale * width);
            left[k] = own_left;
            right[k] = own_right;
        }
        // One width stands for the whole step, and it is the larger of those at its two ends:
        // leaving with 2 and arriving with 5 gives 5 times the scale.
        const double width = scale * std::max(widths[i].leaving, widths[i + steps].arriving);
        if (curved)
            view.list.AddWideBend(this, {middle, left, right}, width);
        else
            view.list.AddWidseg(this, middle[0], middle[1], {left[0], left[1], right[1], right[0]}, width);
        i += steps;
    }
}

bool QmDbPolyline::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    // With these two fits the line runs through its vertices, so all of them are offered as ends.
    // With the others, vertices may lie off the curve, and only the two ends of an open line are
    // sure to be on it.
    if (fit == FitBulge || fit == FitSpline) {
        for (const CGePlineVertex& v : vertices) choice.Add(SnapEnd, v.point);
    } else if (!IsClosed() && !vertices.empty()) {
        choice.Add(SnapEnd, vertices.front().point);
        choice.Add(SnapEnd, vertices.back().point);
    }
    if (fit == FitBulge) {
        SnapToPieces(request, choice);
    } else {
        ForEachPath([&](Path path) {
            CGeTrace trace;
            GetTrace(path, trace);
            EntSnapToTrace(trace, request, choice);
        });
    }
    return choice.Answer();
}

/// Where the perpendicular from a point meets a piece that touches the box.
static bool FindFoot(const GePiece& piece, const CGeRect& box, const CGePoint& from, CGePoint& foot) {
    // For a straight piece the foot lies on the endless line through it, so it may fall outside
    // the piece; only the piece itself has to cross the box. A start point on the line has no
    // perpendicular. A circle has two feet, the near one and the one opposite: around the centre
    // (0, 0), near (5, 0) gives (-5, 0) as the second. The first that lies on the arc and is not
    // the start point is taken.
    CGeArc arc;
    if (!GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc)) {
        const GeProjection on = GeProjectPointOnLine({piece.start, piece.end}, from);
        foot = on.foot;
        return on.distance > 0.0001 && GeSegmentCrossesRect({piece.start, piece.end}, box);
    }
    if (!arc.CrossesRect(box)) return false;
    const CGePoint near = arc.PointAt(GeAngleOfLine(arc.center, from));
    for (const CGePoint& point : {near, arc.center * 2 - near}) {
        if (GeDistance(point, from) <= GeTolerance || !arc.IsPointInSweep(point)) continue;
        foot = point;
        return true;
    }
    return false;
}

void QmDbPolyline::SnapToPieces(const QmSnapRequest& request, QmSnapChoice& choice) const {
    // The pieces of all paths are gathered first, as the middle, the nearest point and the
    // perpendicular are each looked for in all of them.
    std::vector<GePiece> pieces, path_pieces;
    ForEachPath([&](Path path) {
        GetPieces(path, Steps(), path_pieces);
        pieces.insert(pieces.end(), path_pieces.begin(), path_pieces.end());
    });
    for (const GePiece& piece : pieces) choice.Add(SnapMid, piece.GetMidPoint());
    for (const GePiece& piece : pieces) {
        CGeArc arc;
        CGePoint at;
        // The call tells straight pieces from arcs. On an arc the nearest point lies in the
        // direction of the cursor from the centre, provided that the arc covers this direction;
        // otherwise only its ends come into question, and only within the aperture.
        if (!GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc)) {
            GeNearestPointOnSegment({piece.start, piece.end}, request.cursor, &at);
            choice.Add(SnapNear, at);
        } else if (arc.IsPointInSweep(request.cursor)) {
            choice.Add(SnapNear, arc.PointAt(GeAngleOfLine(arc.center, request.cursor)));
        } else {
            for (const CGePoint& end : {piece.start, piece.end})
                if (GeDistance(end, request.cursor) <= request.aperture) choice.Add(SnapNear, end);
        }
    }
    CGeRect box;
    box.SetCenterHalf(request.cursor, request.aperture);
    CGePoint foot;
    const auto has_foot = [&](const GePiece& piece) { return FindFoot(piece, box, request.base, foot); };
    // The search stops at the first piece with a foot and leaves that point in foot, so the order
    // of the pieces decides between several. Without a valid base there is no search.
    if (request.base_valid && std::any_of(pieces.begin(), pieces.end(), has_foot)) choice.Add(SnapPerpendicular, foot);
}

/// Behind those of the vertices stand the grips of the tangents at the ends.
static bool IsStartTangent(const CGePolyline& line, int index) {
    // With five vertices the grips 0 to 4 are theirs, 5 is the start tangent and 6 the end
    // tangent. Without a start tangent the end tangent moves up to 5. A closed line has no grip
    // for the end, as its ends share one tangent.
    return line.Is(PlineStartAngle) && index == static_cast<int>(line.vertices.size());
}
static bool IsEndTangent(const CGePolyline& line, int index) {
    return line.Is(PlineEndAngle) && !line.IsClosed() &&
           index == static_cast<int>(line.vertices.size()) + line.Is(PlineStartAngle);
}

bool QmDbPolyline::GetGrip(int index, QmGrip& grip) const {
    if (QmDbChain::GetGrip(index, grip)) return true;
    if (fit != FitSpline || vertices.empty()) return false;
    const bool start = IsStartTangent(*this, index);
    if (!start && !IsEndTangent(*this, index)) return false;
    grip.Set(start ? vertices.front().point : vertices.back().point, 3);
    // The start grip points backwards, away from the line, so it is turned by half a circle from
    // the stored angle. PutGrip turns it back; the two must be changed together.
    grip.angle = start ? start_angle - Pi : end_angle;
    return true;
}

bool QmDbPolyline::PutGrip(int index, const CGePoint& point, double angle, bool final) {
    QmGrip grip;
    if (QmDbChain::PutGrip(index, point, angle, final)) return true;
    // GetGrip serves as the check that the index is one of a tangent. After it, whatever is not
    // the start tangent can only be the end tangent.
    if (!GetGrip(index, grip)) return false;
    IsStartTangent(*this, index) ? SetStartTangent(GeNormalizeAngle(angle + Pi)) : SetEndTangent(angle);
    return true;
}

bool QmDbPolyline::Explode(std::vector<QmDbEntity*>& made) {
    // The line is taken apart by one level. Several paths become one polyline each and keep their
    // fit; a single curve of another fit than FitBulge becomes a polyline along its points; a
    // single bulge path becomes separate arcs and lines. The caller's list may already hold
    // entities, so success is measured by its growth.
    const size_t before = made.size();
    const auto add = [&](CGePolyline value) {
        auto* piece = new QmDbPolyline(block, 0);
        piece->SetValue(std::move(value));
        AddPiece(piece, made);
    };
    CGePolyline part;
    part.traits = traits & PlineClosed;
    if (CountPaths() > 1) {
        // Copies, for whoever hears of the pieces may change this one.
        std::vector<CGePolyline> parts;
        part.traits = traits & (PlineClosed | PlineChamfer);
        part.fit = fit;
        ForEachPath([&](Path path) {
            part.vertices.assign(path.begin(), path.end());
            part.vertices.back().ends_path = false;
            parts.push_back(part);
        });
        for (CGePolyline& value : parts) add(std::move(value));
    } else if (fit != FitBulge) {
        std::vector<CGePoint> points;
        // Fewer than two vertices give no points, and then no piece is made. For a closed line the
        // last point repeats the first and is dropped, because the new polyline is closed by its
        // trait.
        if (vertices.size() > 1) GetPoints(vertices, Steps(), points);
        // Two vertices make one line, which does not end where it begins.
        if (IsClosed() && points.size() > 2) points.pop_back();
        for (const CGePoint& p : points) part.vertices.push_back({p});
        if (!points.empty()) add(std::move(part));
    } else {
        std::vector<GePiece> pieces;
        GetPieces(vertices, Steps(), pieces);
        for (const GePiece& piece : pieces) {
            CGeArc value;
            // A piece with a real bulge gives an arc; one without gives a line between the same
            // ends.
            if (GeArcFromChordHeight(piece.start, piece.end, piece.bulge, value)) {
                auto* arc = new QmDbArc(block, 0);
                arc->SetValue(value);
                AddPiece(arc, made);
            } else {
                auto* line = new QmDbLine(block, 0);
                line->SetValue({{piece.start, piece.end}});
                AddPiece(line, made);
            }
        }
    }
    return made.size() > before;
}
