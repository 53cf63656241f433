/*
 * Turns entities into tracks of sides and arcs, then lets GeIntersect find where two tracks meet.
 * EntGetTrack picks the conversion by the entity's kind, and the functions after it filter or
 * order the points found. They share two static tracks and a static list of pieces, so each call
 * overwrites what the one before left there. A track must not be kept, nor may these functions run
 * at the same time on several threads.
 */
#include "entities/intersect.h"

#include "database/entity.h"
#include "entities/arc.h"
#include "entities/circle.h"
#include "entities/ellipse.h"
#include "entities/line.h"
#include "entities/polyline.h"
#include "entities/rectangle.h"
#include "entities/xline.h"
#include "foundation/lasting.h"

/// For each part of a curve.
constexpr int Steps = 50;

/// Contours have so many sides that room for them is taken once.
static constinit KwLasting<GeTrack> First, Second;
// Scratch space for AddPolyline, read only until the next curved path is split.
static constinit KwLasting<std::vector<GePiece>> Pieces;

/* What each kind is for this purpose. */

static void AddTrack(const QmDbLine& line, bool extended, GeTrack& track) {
    track.sides.push_back(line.GetValue());
    track.no_start = track.no_end = extended;
}

static void AddTrack(const QmDbXline& line, bool, GeTrack& track) {
    const CGeXline& value = line.GetValue();
    // Far from the origin, a point next to the base would not keep the direction.
    const double length = 1 + std::fabs(value.base.x) + std::fabs(value.base.y);
    // For a base of (300, 400) the second point lies 701 away.
    track.AddSide(value.base, value.base + GeDirFromAngle(value.angle) * length);
    // A ray still begins at its base; a construction line goes on in both directions.
    track.no_start = !value.ray;
    track.no_end = true;
}

static void AddTrack(const QmDbCircle& circle, bool, GeTrack& track) {
    CGeArc whole;
    whole.center = circle.GetValue().center;
    whole.radius = circle.GetValue().radius;
    whole.sweep = TwoPi;
    track.AddArc(whole);
    track.is_circle = true;
}

static void AddTrack(const QmDbArc& arc, bool extended, GeTrack& track) {
    CGeArc value = arc.GetValue();
    if (extended) value.sweep = TwoPi;
    track.AddArc(value);
    track.is_circle = true;
}

static void AddTrack(const QmDbEllipse& ellipse, bool extended, GeTrack& track) {
    CGeEllipse value = ellipse.GetValue();
    // The whole ellipse is given as a sweep of 0, where an arc gets TwoPi.
    if (extended) value.sweep = 0;
    track.AddCurve(value);
}

static void AddPolyline(const CGePolyline& line, GeTrack& track) {
    // When no vertex bends its side, the sides are added directly and the splitting into pieces is
    // saved.
    const bool is_plain = line.fit == FitBulge && std::all_of(line.vertices.begin(), line.vertices.end(),
                                                              [](const CGePlineVertex& v) { return v.value == 0; });
    track.sides.reserve(line.vertices.size());
    line.ForEachPath([&](CGePolyline::Path path) {
        if (is_plain) {
            // Four points give three sides, and a closed path gets a fourth one back to its start.
            for (size_t i = 1; i < path.size(); ++i) track.AddSide(path[i - 1].point, path[i].point);
            if (line.IsClosed()) track.AddSide(path.back().point, path.front().point);
            return;
        }
        // Any other path is split first. A piece that yields no arc from its chord and bulge is
        // added as a straight side.
        line.GetPieces(path, Steps, *Pieces);
        for (const GePiece& piece : *Pieces)
            if (CGeArc arc; GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc))
                track.AddArc(arc);
            else
                track.AddSide(piece.start, piece.end);
    });
}

static void AddTrack(const QmDbPolyline& polyline, bool extended, GeTrack& track) {
    AddPolyline(polyline.GetValue(), track);
    // A closed outline has no ends to go on from.
    track.no_start = track.no_end = extended && !polyline.GetValue().IsClosed();
}

static void AddTrack(const QmDbRect& rect, bool, GeTrack& track) { AddPolyline(rect.GetValue().GetPolyline(), track); }

template <class Kind>
static bool Add(const QmDbEntity& entity, bool extended, GeTrack& track) {
    // The cast is checked by nothing here: `Kind` has to be the class that belongs to the entity's
    // kind, as the switch in EntGetTrack ensures.
    AddTrack(static_cast<const Kind&>(entity), extended, track);
    return true;
}

bool EntGetTrack(const QmDbEntity& entity, bool extended, GeTrack& track) {
    // Cleared before the kind is known, so a refused entity leaves an empty track.
    track.Clear();
    switch (entity.kind) {
        case EntLine:
            return Add<QmDbLine>(entity, extended, track);
        case EntPolyline:
            return Add<QmDbPolyline>(entity, extended, track);
        case EntCircle:
            return Add<QmDbCircle>(entity, extended, track);
        case EntArc:
            return Add<QmDbArc>(entity, extended, track);
        case EntXline:
            return Add<QmDbXline>(entity, extended, track);
        case EntEllipse:
            return Add<QmDbEllipse>(entity, extended, track);
        case EntRect:
            return Add<QmDbRect>(entity, extended, track);
        default:
            return false;
    }
}

/* Pairs. */

bool EntIntersect(const QmDbEntity& a, const QmDbEntity& b, EntExtended extended, std::vector<CGePoint>& points) {
    GeTrack &first = *First, &second = *Second;
    // Only the first entity can be extended. Both conversions come before the list is cleared,
    // which is why a refusal leaves the caller's points alone.
    if (!EntGetTrack(a, extended == ExtendFirst, first) || !EntGetTrack(b, false, second)) return false;
    points.clear();
    const auto is_straight = [](const QmDbEntity& entity) { return entity.kind == EntLine || entity.kind == EntXline; };
    // The points of an ellipse come in the order of its outline.
    b.kind == EntEllipse&& a.kind != EntEllipse ? GeIntersect(second, first, points)
                                                : GeIntersect(first, second, points);
    // The outline of a slice begins at a corner, which a line can meet twice.
    const auto is_slice = [](const QmDbEntity& entity) { return entity.kind == EntEllipse || entity.kind == EntArc; };
    // A straight line crosses a circle or an ellipse at most twice, so further points are
    // repetitions.
    if ((is_slice(a) && is_straight(b)) || (is_slice(b) && is_straight(a)))
        points.resize(std::min<size_t>(points.size(), 2));
    return true;
}

bool DbIntersectNearestInBox(QmDbEntity& a, QmDbEntity& b, const CGeRect& box, CGePoint& point) {
    GeTrack &first = *First, &second = *Second;
    if (!EntGetTrack(a, false, first) || !EntGetTrack(b, false, second)) return false;
    // Sides away from the box are dropped before the tracks are compared. What is kept may still
    // reach beyond it, hence the test of each point below.
    first.KeepSidesIn(box);
    second.KeepSidesIn(box);
    std::vector<CGePoint> points;
    GeIntersect(first, second, points);
    double nearest = HUGE_VAL;
    for (const CGePoint& at : points) {
        const double distance = GeDistance(at, box.GetCenter());
        // Nearness is measured from the centre of the box, and the first of equally near points
        // stays. Without a hit, `point` keeps its value.
        if (!box.ContainsPoint(at) || !(distance < nearest)) continue;
        nearest = distance;
        point = at;
    }
    return nearest < HUGE_VAL;
}

bool QmDbEntity::IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) {
    GeTrack &own = *First, &other = *Second;
    // EntGetTrack clears only the track it fills, and this one is filled by hand with the segment.
    other.Clear();
    if (kind == EntEllipse || kind == EntRect || !EntGetTrack(*this, false, own)) return false;
    other.sides.push_back(segment);
    own.KeepSidesIn(box);
    std::vector<CGePoint> points;
    GeIntersect(own, other, points);
    // Takes the first point inside the box, not the nearest.
    for (const CGePoint& at : points) {
        if (!box.ContainsPoint(at)) continue;
        point = at;
        return true;
    }
    return false;
}
