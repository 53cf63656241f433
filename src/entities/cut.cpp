/*
 * Trims, breaks and extends entities by measuring places along their way and making new entities
 * of the stretches that stay. MakeCutter picks a Cutter for the kind of entity, FindCrossings
 * collects where the edges meet it, and GeTrim, GeBreak, GeBreakAt or GeExtend choose the
 * stretches. Cutter::Make then builds a piece of each, and Replace erases the original and records
 * the exchange for undo. A polyline is extended differently, by moving an end vertex in a copy of
 * its chain. The original is erased only once its pieces exist.
 */
#include "entities/cut.h"

#include "database/block.h"
#include "entities/arc.h"
#include "entities/circle.h"
#include "entities/ellipse.h"
#include "entities/intersect.h"
#include "entities/line.h"
#include "entities/polyline.h"
#include "entities/rectangle.h"
#include "foundation/options.h"
#include "geometry/cut.h"

#include <memory>
#include <utility>

namespace {

/// An entity that is measured along its way, and makes others of parts of it.
class Cutter {
public:
    // Places are distances from its start, which is at 0, up to its length at `end.at`.
    GeWay way;
    /// Once round the circle or ellipse that the way lies on; else 0.
    double turn = 0;
    /// Two points that are nearer to each other don't break it.
    double least_gap = 0;
    /// How far new arcs reach beyond their ends.
    double reach = 0;
    // Set by EntTrim before any piece is made. It lets lines keep their heights and outlines come
    // apart where a ring began.
    bool trims = false;

    virtual ~Cutter() = default;
    /// The place next to a point.
    virtual GeStation Find(const CGePoint& point) const = 0;
    virtual void Make(const GeStretch& part, std::vector<QmDbEntity*>& made) const = 0;

    /// The nearer end for what lies beyond both.
    GeStation FindWithin(const CGePoint& point) const {
        // Places beyond the end of an arc can be nearer to its start, going on round. A quarter of
        // a circle with radius 10 ends at 15.7 and its turn is 62.8: a point at 60 is 2.8 from the
        // start and 44.3 from the end, so it goes to the start, while one at 20 goes to the end.
        GeStation found = Find(point);
        if (way.ring || found.at <= way.end.at) return found.at < 0 ? way.start : found;
        return turn > 0 && turn - found.at < found.at - way.end.at ? way.start : way.end;
    }
};

class LineCutter : public Cutter {
public:
    explicit LineCutter(const QmDbLine& source) : source(source), line(source.GetValue()) {
        way = {{0, line.start}, {line.GetLength(), line.end}};
    }
    GeStation Find(const CGePoint& point) const override {
        // `along` isn't held between the ends: below 0 or above the length it tells EntExtend that
        // a crossing lies outside the line.
        const GeProjection on = GeProjectPointOnLine(line, point);
        return {on.along, on.foot};
    }
    void Make(const GeStretch& part, std::vector<QmDbEntity*>& made) const override {
        auto* piece = new QmDbLine(source.block, 0);
        const auto get_height = [this](double at) {
            // A line of length 10 that rises from 0 to 5 has height 2 at 4. The end is answered
            // directly, so that rounding can't shift it.
            return at == way.end.at ? line.end_z : line.start_z + at / way.end.at * (line.end_z - line.start_z);
        };
        QmLineValue value{{part.from.point, part.to.point}};
        // Only trimmed lines keep their slope.
        if (trims) {
            value.start_z = get_height(part.from.at);
            value.end_z = get_height(part.to.at);
        }
        piece->SetValue(value);
        source.AddPiece(piece, made);
    }

private:
    const QmDbLine& source;
    const QmLineValue line;
};

/// `Shape` is that of arcs, for circles too, or that of ellipses.
template <class Shape, class Piece>
class RoundCutter : public Cutter {
public:
    RoundCutter(const QmDbEntity& source, const Shape& whole, double radius, bool ring)
        : source(source), shape(whole), radius(radius) {
        // A ring is measured from angle 0 all the way round, wherever a closed ellipse has its own
        // start.
        if (ring) {
            shape.start = 0;
            shape.sweep = TwoPi;
        }
        // The pieces are bare arcs, even when the source is a slice.
        shape.sector = false;
        turn = TwoPi * radius;
        // The sweep may be negative, but places grow from the start either way. For an ellipse
        // they are angles times its first radius, not true lengths, and Make divides by the same
        // radius to get the angle back.
        way = {{0, shape.GetStartPoint()}, {std::fabs(shape.sweep) * radius, shape.GetEndPoint()}, ring};
    }
    // Hands back the point itself, not the nearest one on the curve: Make takes only its direction
    // from the centre.
    GeStation Find(const CGePoint& point) const override { return {shape.DistanceToPoint(point), point}; }
    void Make(const GeStretch& part, std::vector<QmDbEntity*>& made) const override {
        Shape value = shape;
        // A piece that begins where the source does keeps the source's start angle, without a
        // detour through a point.
        if (way.ring || part.from.at != 0) value.SetStartAngle(GetDirection(part.from.point));
        // With radius 10 a stretch of 5 becomes a sweep of 0.5, running the same way round as the
        // source.
        value.sweep = std::copysign(way.GetLength(part) / radius, shape.sweep);
        if (reach > 0) value.Lengthen(reach);
        auto* piece = new Piece(source.block, 0);
        piece->SetValue(value);
        source.AddPiece(piece, made);
    }

private:
    const QmDbEntity& source;
    Shape shape;
    const double radius;

    double GetDirection(const CGePoint& point) const {
        const double angle = GeAngleOfLine(shape.center, point);
        // Chosen at compile time: an ellipse counts its angles from its own axis, so a direction
        // of 0.8 with a rotation of 0.5 gives 0.3. Arcs have no rotation.
        if constexpr (requires { shape.rotation; })
            return angle - shape.rotation;
        else
            return angle;
    }
};

// Cuts polylines and rectangles by the points of their outline. The pieces get points only, so a
// curved part of the source becomes a row of short straight segments.
class OutlineCutter : public Cutter {
public:
    OutlineCutter(const QmDbEntity& source, CGeVertexList chain, bool ring)
        : source(source), outline(std::move(chain)) {
        // Has to come before the last station is read below. The outline must not be empty.
        outline.UpdateStations();
        const CGeVertex &first = outline.vertices.front(), &last = outline.vertices.back();
        way = {{0, first.point}, {last.station, last.point}, ring};
    }
    GeStation Find(const CGePoint& point) const override {
        GeStation found;
        outline.NearestPoint(point, &found.point, &found.at);
        return found;
    }
    void Make(const GeStretch& part, std::vector<QmDbEntity*>& made) const override {
        std::vector<GeStretch> runs = {part};
        // A stretch that runs past the start of a ring ends at a smaller place than it begins: on
        // a ring of length 100, from 80 to 10 becomes 80 to 100 and 0 to 10. When breaking, both
        // runs go into one polyline.
        if (part.to.at < part.from.at) runs = {{part.from, way.end}, {way.start, part.to}};
        // A run no longer than a hair would only put two vertices on one spot.
        std::erase_if(runs, [this](const GeStretch& run) { return run.to.at - run.from.at <= way.GetHair(); });
        std::vector<CGePlineVertex> vertices;
        for (const GeStretch& run : runs) {
            // A trimmed ring stays open where it began.
            if (trims && !vertices.empty()) AddPolyline(vertices, made);
            AddRun(run, vertices);
        }
        AddPolyline(vertices, made);
    }

private:
    const QmDbEntity& source;
    CGeVertexList outline;

    /// The second of two begins where the first one ends.
    void AddRun(const GeStretch& run, std::vector<CGePlineVertex>& vertices) const {
        if (vertices.empty()) vertices.push_back({run.from.point});
        // Vertices within a hair of either end are left out, as the end points already stand
        // there.
        for (const CGeVertex& v : outline.vertices)
            if (run.from.at + way.GetHair() < v.station && v.station < run.to.at - way.GetHair())
                vertices.push_back({v.point});
        vertices.push_back({run.to.point});
    }
    /// Takes the vertices.
    void AddPolyline(std::vector<CGePlineVertex>& vertices, std::vector<QmDbEntity*>& made) const {
        CGePolyline line;
        line.vertices = std::exchange(vertices, {});
        // The runs carry no heights, so the pieces of a polyline take the one of the entity.
        if (source.kind == EntPolyline)
            for (CGePlineVertex& v : line.vertices) v.z = source.z;
        auto* piece = new QmDbPolyline(source.block, 0);
        piece->SetValue(line);
        source.AddPiece(piece, made);
    }
};

}  // namespace

/// Null for a kind that cannot be cut.
static std::unique_ptr<Cutter> MakeCutter(const QmDbEntity& entity) {
    constexpr double least_angle = 0.001;
    // The pieces are made in the block of the source, and Replace records the undo there.
    if (!entity.block) return nullptr;
    std::unique_ptr<Cutter> cutter;
    CGeVertexList outline;
    if (entity.kind == EntLine) {
        cutter = std::make_unique<LineCutter>(static_cast<const QmDbLine&>(entity));
    } else if (entity.kind == EntArc) {
        const CGeArc& arc = static_cast<const QmDbArc&>(entity).GetValue();
        cutter = std::make_unique<RoundCutter<CGeArc, QmDbArc>>(entity, arc, arc.radius, false);
    } else if (entity.kind == EntCircle) {
        const CGeCircle& circle = static_cast<const QmDbCircle&>(entity).GetValue();
        CGeArc arc;
        arc.center = circle.center;
        arc.radius = circle.radius;
        cutter = std::make_unique<RoundCutter<CGeArc, QmDbArc>>(entity, arc, circle.radius, true);
        // With radius 100, two points have to be at least 0.1 apart.
        cutter->least_gap = least_angle * circle.radius;
    } else if (entity.kind == EntEllipse) {
        const CGeEllipse& ellipse = static_cast<const QmDbEllipse&>(entity).GetValue();
        cutter = std::make_unique<RoundCutter<CGeEllipse, QmDbEllipse>>(entity, ellipse, ellipse.radius1,
                                                                        ellipse.IsClosed());
        cutter->least_gap = least_angle * ellipse.radius1;
    } else if (entity.kind == EntPolyline) {
        const auto& polyline = static_cast<const QmDbPolyline&>(entity);
        const CGePolyline& line = polyline.GetValue();
        // Only a chain with a single path can be measured from one end to the other, and it takes
        // two points to have a length.
        if (line.CountPaths() == 1 && polyline.GetBoundary(outline) && outline.vertices.size() > 1)
            cutter = std::make_unique<OutlineCutter>(entity, std::move(outline), line.IsClosed());
    } else if (entity.kind == EntRect) {
        static_cast<const QmDbRect&>(entity).GetBoundary(outline, Options->spline_segments);
        cutter = std::make_unique<OutlineCutter>(entity, std::move(outline), true);
    }
    // A way without length is turned away, since the cutters divide by the length or the radius.
    return cutter && cutter->way.end.at > 0 ? std::move(cutter) : nullptr;
}

/* Edges. */

constexpr size_t MostCuts = 50;

/// Calls `take(point)` for each crossing, until it answers false.
template <class Take>
static void FindCrossings(const QmDbEntity& entity, const GeTrack& track, const std::vector<QmDbEntity*>& edges,
                          Take take) {
    std::vector<CGePoint> hits;
    GeTrack other;
    for (const QmDbEntity* edge : edges) {
        // The entity may be among its own edges. Edges that are no longer in the drawing, or that
        // have no track, are passed over.
        if (edge == &entity || !edge->IsInDrawing() || !EntGetTrack(*edge, false, other)) continue;
        hits.clear();
        GeIntersect(track, other, hits);
        // Limits what one edge can add; `take` limits the total.
        for (size_t i = 0; i < std::min(hits.size(), MostCuts); ++i)
            if (!take(hits[i])) return;
    }
}

static bool Replace(QmDbEntity& entity, const std::vector<QmDbEntity*>& pieces, std::vector<QmDbEntity*>& made) {
    // The pieces must be complete by now. The original is only marked as erased, so that undo can
    // bring it back while the pieces vanish.
    entity.SetErased(true);
    entity.block->RecordUndo({.appeared = pieces, .vanished = {&entity}});
    made.insert(made.end(), pieces.begin(), pieces.end());
    return true;
}

static bool Replace(QmDbEntity& entity, const Cutter& cutter, const std::vector<GeStretch>& parts,
                    std::vector<QmDbEntity*>& made) {
    // Nothing to keep means that the operation doesn't apply, and the entity stays as it is.
    if (parts.empty()) return false;
    std::vector<QmDbEntity*> pieces;
    for (const GeStretch& part : parts) cutter.Make(part, pieces);
    // When all are made: a host that hears of one may clear the drawing.
    for (QmDbEntity* piece : pieces)
        if (piece->kind == EntPolyline && piece->Has(EntFilled) && !piece->IsGone()) piece->SetFilled(false);
    return Replace(entity, pieces, made);
}

/* Trimming and breaking. */

bool EntTrim(QmDbEntity& entity, const std::vector<QmDbEntity*>& edges, const CGePoint& pick,
             std::vector<QmDbEntity*>& made) {
    const std::unique_ptr<Cutter> cutter = MakeCutter(entity);
    GeTrack track;
    if (!cutter || !EntGetTrack(entity, false, track)) return false;
    cutter->trims = true;
    // Of a slice only its arc is cut.
    if (cutter->turn > 0) track.sides.erase(track.sides.begin() + 1, track.sides.end());
    // Only arcs and ellipses use this; lines and outlines end exactly at the cut.
    cutter->reach = entity.kind == EntEllipse ? 0.01 : 0.0001;
    std::vector<GeStation> cuts;
    FindCrossings(entity, track, edges, [&](const CGePoint& point) {
        // Pairs the place along the way with the crossing itself, so that a piece ends on the
        // edge.
        cuts.push_back({cutter->Find(point).at, point});
        return cuts.size() < MostCuts;
    });
    return Replace(entity, *cutter, GeTrim(cutter->way, cuts, cutter->FindWithin(pick).at), made);
}

/// Null for a rectangle.
static std::unique_ptr<Cutter> MakeBreaker(const QmDbEntity& entity, const CGePoint& first) {
    std::unique_ptr<Cutter> cutter = entity.kind == EntRect ? nullptr : MakeCutter(entity);
    // Rings and polylines can be broken from any point. Anything else needs the first point
    // strictly between its ends: on a line of length 10 neither 0 nor 10 will do.
    if (!cutter || cutter->way.ring || entity.kind == EntPolyline) return cutter;
    const double at = cutter->Find(first).at;
    return 0 < at && at < cutter->way.end.at ? std::move(cutter) : nullptr;
}

bool EntBreak(QmDbEntity& entity, const CGePoint& first, const CGePoint& second, std::vector<QmDbEntity*>& made) {
    const std::unique_ptr<Cutter> cutter = MakeBreaker(entity, first);
    if (!cutter) return false;
    // A second point beyond the ends counts as the nearer end, so the break then takes away all
    // that follows on that side.
    const GeStation from = cutter->FindWithin(first), to = cutter->FindWithin(second);
    double gap = std::fabs(from.at - to.at);
    // On a ring the shorter way round counts: with length 100, places 5 and 95 are 10 apart, not
    // 90.
    if (cutter->way.ring) gap = std::min(gap, cutter->way.end.at - gap);
    return gap >= cutter->least_gap && Replace(entity, *cutter, GeBreak(cutter->way, from, to), made);
}

bool EntBreakAt(QmDbEntity& entity, const CGePoint& point, std::vector<QmDbEntity*>& made) {
    const std::unique_ptr<Cutter> cutter = MakeBreaker(entity, point);
    return cutter && Replace(entity, *cutter, GeBreakAt(cutter->way, cutter->FindWithin(point)), made);
}

/* Extending. */

static bool ExtendPolyline(const QmDbPolyline& polyline, const std::vector<QmDbEntity*>& edges, const CGePoint& pick,
                           double reach, std::vector<QmDbEntity*>& pieces) {
    CGePolyline line = polyline.GetValue();
    // Wraps round for an empty chain, but the check below returns before it is used.
    const size_t last = line.vertices.size() - 1;
    if (line.IsClosed() || line.vertices.size() < 2 || line.CountPaths() > 1 ||
        (line.fit != FitBulge && line.fit != FitRound))
        return false;
    const auto extend = [&](size_t end, size_t before) {
        CGePoint& point = line.vertices[end].point;
        // Always runs from the inner vertex to the end that is to move, whichever end of the chain
        // that is. So GeExtend is asked for the far end each time, and its `at_start` is false.
        const CGeLine segment(line.vertices[before].point, point);
        const GeProjection on = GeProjectPointOnLine(segment, pick);
        // The pick has to be near this segment and between its ends, otherwise this end isn't the
        // one that is meant.
        if (!(on.distance < reach && 0 < on.along && on.along < segment.GetLength())) return false;
        GeTrack ray;
        ray.AddSide(segment.start, point);
        // Lets the ray run on beyond the end vertex, where the edges are looked for.
        ray.no_end = true;
        const GeWay way{{0, segment.start}, {segment.GetLength(), point}};
        std::vector<GeStation> found;
        FindCrossings(polyline, ray, edges, [&](const CGePoint& at) {
            const double along = GeProjectPointOnLine(segment, at).along;
            // Crossings on the segment itself can't make it longer.
            if (along > way.end.at) found.push_back({along, at});
            return found.size() < MostCuts;
        });
        const std::vector<GeStretch> longer = GeExtend(way, found, false);
        if (!longer.empty()) point = longer[0].to.point;
        return !longer.empty();
    };
    // Of a single segment the nearer end comes first.
    const bool from_start =
        last > 1 || GeDistance(pick, line.vertices[0].point) <= GeDistance(pick, line.vertices[1].point);
    // Stops at the first end that can be moved, so a call moves at most one.
    if (!(from_start ? extend(0, 1) || extend(last, last - 1) : extend(1, 0) || extend(0, 1))) return false;
    auto* piece = new QmDbPolyline(polyline.block, 0);
    piece->SetValue(line);
    polyline.AddPiece(piece, pieces);
    if (piece->Has(EntFilled)) piece->SetFilled(false);
    return true;
}

bool EntExtend(QmDbEntity& entity, const std::vector<QmDbEntity*>& edges, const CGePoint& pick, double reach,
               std::vector<QmDbEntity*>& made) {
    if (entity.kind == EntPolyline) {
        std::vector<QmDbEntity*> pieces;
        // Replace runs only after the longer piece has been made, so a failure leaves the entity
        // alone.
        return entity.block && ExtendPolyline(static_cast<QmDbPolyline&>(entity), edges, pick, reach, pieces) &&
               Replace(entity, pieces, made);
    }
    const std::unique_ptr<Cutter> cutter = MakeCutter(entity);
    GeTrack track;
    // A ring has no end to extend.
    if (!cutter || cutter->way.ring || !EntGetTrack(entity, true, track)) return false;
    cutter->reach = 0.0001;
    const GeWay& way = cutter->way;
    std::vector<GeStation> found;
    FindCrossings(entity, track, edges, [&](const CGePoint& point) {
        const double at = cutter->Find(point).at;
        // Only crossings outside the way count. Those of an arc are then entered a second time,
        // one turn back: for a quarter circle of radius 10, a crossing at 47.1 also stands at
        // -15.7, just before the start.
        if (at < 0 || at > way.end.at) found.push_back({at, point});
        return found.size() < MostCuts;
    });
    // What lies beyond the end of an arc lies behind its start, too.
    if (cutter->turn > 0)
        for (size_t i = 0, count = found.size(); i < count; ++i)
            found.push_back({found[i].at - cutter->turn, found[i].point});
    // The half that was picked decides which end grows.
    const bool at_start = cutter->FindWithin(pick).at < way.end.at / 2;
    return Replace(entity, *cutter, GeExtend(way, found, at_start), made);
}
