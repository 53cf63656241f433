#include "geometry/parallel.h"

#include "geometry/intersect.h"
#include "geometry/mitre.h"

namespace {

/// A segment and its parallel.
struct Piece {
    CGePoint start, end;
    /// Of the vertex at its end.
    double z = 0;
    bool is_arc = false;
    CGeArc arc;
    CGeLine line;
    /// The line with as much beyond its corners as it may need to reach its neighbours.
    CGeLine reach;

    CGeCircle GetCircle() const { return {arc.center, arc.radius}; }
    /// The parallel of an arc begins and ends in the direction of a corner.
    CGePoint GetStartAt(const CGePoint& corner) const { return is_arc ? Toward(corner) : line.start; }
    CGePoint GetEndAt(const CGePoint& corner) const { return is_arc ? Toward(corner) : line.end; }
    /// For a point of its circle, or of the endless line.
    bool Reaches(const CGePoint& point) const {
        if (is_arc) return arc.GetTurnTo(point) <= std::fabs(arc.sweep);
        const double along = GeProjectPointOnLine(line, point).along;
        return 0 <= along && along <= line.GetLength();
    }

private:
    CGePoint Toward(const CGePoint& point) const {
        return arc.center + GeUnitDirection(arc.center, point) * arc.radius;
    }
};

/// Makes the parallel of one path of lines and arcs.
class Parallel {
public:
    Parallel(const CGePolyline& line, CGePolyline::Path path, double distance)
        : path(path), closed(line.IsClosed()), distance(distance) {
        std::vector<GePiece> segments;
        line.GetPieces(path, 2, segments);
        for (const GePiece& segment : segments) AddPiece(line, segment);
        if (closed || pieces.empty()) return;
        pieces.front().reach.start = pieces.front().line.start;
        pieces.back().reach.end = pieces.back().line.end;
    }

    std::vector<CGePlineVertex> Trace() {
        const size_t count = pieces.size();
        // A ring needs two.
        if (count < 1u + closed) return {};
        if (!closed) Put(pieces.front().GetStartAt(pieces.front().start), path.front().z);
        for (size_t i = 0; i + !closed < count; ++i) Join(pieces[i], pieces[(i + 1) % count]);
        if (closed && !vertices.empty())
            BendTo(vertices.front().point, pieces.front());
        else if (!closed)
            End(pieces.back(), pieces.back().GetEndAt(pieces.back().end));
        DropSpikes();
        return std::move(vertices);
    }

private:
    void AddPiece(const CGePolyline& line, const GePiece& segment) {
        Piece piece;
        piece.start = segment.start;
        piece.end = segment.end;
        const size_t last = static_cast<size_t>(&path.back() - line.vertices.data());
        piece.z = segment.vertex == last ? path.front().z : line.vertices[segment.vertex + 1].z;
        piece.is_arc = GeArcFromChordHeight(segment.start, segment.end, segment.bulge, piece.arc);
        if (piece.is_arc) {
            piece.arc.radius += piece.arc.IsCounterClockwise() ? distance : -distance;
            if (!(piece.arc.radius > 0)) return;
        } else {
            piece.line = {segment.start, segment.end};
            piece.line.Offset(distance);
            piece.reach = piece.line;
            piece.reach.Extend(100 * std::fabs(distance), 100 * std::fabs(distance));
        }
        pieces.push_back(piece);
    }

    void Put(const CGePoint& point, double z) {
        vertices.push_back({point});
        vertices.back().z = z;
    }
    /// Makes the last segment the arc about a centre to the point.
    void BendTo(const CGePoint& point, const CGePoint& center, bool clockwise) {
        CGeArc arc;
        vertices.back().value =
            GeArcFromCenterStartEnd(center, vertices.back().point, point, clockwise, arc) ? arc.GetBulge() : 0;
    }
    void BendTo(const CGePoint& point, const Piece& piece) {
        if (piece.is_arc && !vertices.empty()) BendTo(point, piece.arc.center, !piece.arc.IsCounterClockwise());
    }
    /// The parallel of a piece ends at the point.
    void End(const Piece& piece, const CGePoint& point) {
        BendTo(point, piece);
        Put(point, piece.z);
    }

    void Join(const Piece& piece, const Piece& next) {
        const CGePoint& corner = piece.is_arc && !next.is_arc ? next.start : piece.end;
        const CGePoint end = piece.GetEndAt(corner), start = next.GetStartAt(corner);
        const bool neighbours = piece.end == next.start;
        CGePoint at;
        // Where the way goes on without a corner, figures would not say where the two cross.
        const double hair = 1e-6 * std::fabs(distance) + 10 * GeGetRounding(end);
        if (neighbours && GeIsNearPoint(end, start, hair)) return End(piece, end);
        if (FindCrossing(piece, next, at)) return End(piece, at);
        if (!piece.is_arc && !next.is_arc) {
            if (neighbours) End(piece, end);
            return;
        }
        const Piece& bent = piece.is_arc ? piece : next;
        const bool inside = piece.is_arc && next.is_arc && piece.arc.radius > next.arc.radius &&
                            piece.arc.radius + next.arc.radius > GeDistance(piece.arc.center, next.arc.center);
        End(piece, end);
        BendTo(start, corner, bent.arc.IsCounterClockwise() != inside);
        Put(start, piece.z);
    }

    /// Where the parallels of two pieces meet, nearest to the corner.
    static bool FindCrossing(const Piece& piece, const Piece& next, CGePoint& at) {
        if (!piece.is_arc && !next.is_arc) return GeIntersectLineLine(piece.reach, next.reach, BothBounded, at);
        const double tolerance = 1e-9 * (piece.is_arc ? piece : next).arc.radius;
        CGePoint points[2];
        const int count = piece.is_arc && next.is_arc
                              ? GeIntersectCircles(piece.GetCircle(), next.GetCircle(), tolerance, points)
                              : GeIntersectLineCircle(piece.is_arc ? next.reach : piece.reach, {0, 1},
                                                      (piece.is_arc ? piece : next).GetCircle(), tolerance, points);
        if (!count) return false;
        at = points[0];
        if (count == 1) return true;
        const CGeLine between(points[0], points[1]);
        const double part = GeProjectPointOnLine(between, piece.end).along / between.GetLength();
        const bool nearest = part > 0.5;
        // The corner lies about in the middle where the way turns back. Then the nearest one may be far beyond it, while the
        // other one cuts off next to nothing.
        const auto is_on_both = [&](const CGePoint& point) { return piece.Reaches(point) && next.Reaches(point); };
        const bool takes_other =
            std::fabs(part - 0.5) < 0.1 && !is_on_both(points[nearest]) && is_on_both(points[!nearest]);
        at = points[nearest != takes_other];
        return true;
    }

    /// Takes out the vertices at which the chain turns back on itself.
    void DropSpikes() {
        constexpr double most = Pi - Pi / 90;
        for (size_t i = 0; i < vertices.size() && vertices.size() > 1;) {
            const size_t count = vertices.size(), before = i ? i - 1 : count - 1, after = i + 1 < count ? i + 1 : 0;
            const bool is_end = !closed && (i == 0 || i + 1 == count);
            const bool is_corner = !is_end && vertices[before].value == 0 && vertices[i].value == 0;
            const CGePoint &at = vertices[i].point, &from = vertices[before].point, &to = vertices[after].point;
            if (!is_corner || !(std::fabs(GeDeflectionAtVertex(at, from, to)) > most)) {
                ++i;
                continue;
            }
            vertices.erase(vertices.begin() + static_cast<std::ptrdiff_t>(i));
            // Its neighbours have another corner now.
            i = i + 1 == count ? 0 : before < i ? before : 0;
        }
        if (vertices.size() < 2) vertices.clear();
    }

    const CGePolyline::Path path;
    const bool closed;
    const double distance;
    std::vector<Piece> pieces;
    std::vector<CGePlineVertex> vertices;
};

}  // namespace

/// Moves the vertices of a path, and changes the radii of its corners so that the arcs have one centre.
static std::vector<CGePlineVertex> MoveVertices(const CGePolyline& line, CGePolyline::Path path, double distance) {
    std::vector<CGePlineVertex> moved(path.begin(), path.end());
    const size_t count = path.size();
    /// The next vertex before or behind one that lies elsewhere; null beyond an end.
    const auto find = [&](size_t from, bool behind) -> const CGePoint* {
        for (size_t k = 1; k < count; ++k) {
            if (!line.IsClosed() && (behind ? from + k >= count : k > from)) return nullptr;
            const CGePoint& point = path[(behind ? from + k : from + count - k) % count].point;
            if (point != path[from].point) return &point;
        }
        return nullptr;
    };
    for (size_t i = 0; i < count; ++i) {
        const CGePoint &at = path[i].point, *const before = find(i, false), *const after = find(i, true);
        moved[i].point = GeOffsetVertexOneSide(before, at, after, distance);
        if (line.fit != FitRound || moved[i].value == 0) continue;
        const double angle = before && after ? GeAngleAtVertex(at, *before, *after) : 0;
        // The slant of a cut corner moves as far as the sides do.
        const double more = line.Is(PlineChamfer) ? distance / (1 + std::fabs(std::sin(angle / 2))) : distance;
        moved[i].value = before && after ? std::max(moved[i].value + (angle >= Pi ? -more : more), 0.0) : 0;
    }
    return moved;
}

CGePolyline GeGetParallel(const CGePolyline& line, double distance) {
    CGePolyline parallel = line;
    parallel.vertices.clear();
    if (line.fit == FitRound) parallel.Set(PlineConstRadius, false);
    if (!line.Is(PlineConstWidth)) {
        parallel.Set(PlineWide, false);
        parallel.width = 0;
    }
    line.ForEachPath([&](CGePolyline::Path path) {
        std::vector<CGePlineVertex> vertices =
            line.fit == FitBulge ? Parallel(line, path, distance).Trace() : MoveVertices(line, path, distance);
        if (vertices.empty()) return;
        vertices.back().ends_path = true;
        for (CGePlineVertex& v : vertices) v.start_width = v.end_width = parallel.width;
        parallel.vertices.insert(parallel.vertices.end(), vertices.begin(), vertices.end());
    });
    if (!parallel.vertices.empty()) parallel.vertices.back().ends_path = false;
    return parallel;
}

/* Through a point. */

namespace {

/// How a point lies beside a piece.
struct Beside {
    /// From the endless line or the whole circle, positive to the right.
    double offset = 0;
    double distance = HUGE_VAL;
    /// An end is nearest.
    bool at_start = false, at_end = false;
};

}  // namespace

static Beside Measure(const GePiece& piece, const CGePoint& point) {
    Beside beside;
    bool has_foot;
    if (CGeArc arc; GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc)) {
        beside.offset = (GeDistance(arc.center, point) - arc.radius) * (arc.IsCounterClockwise() ? 1 : -1);
        has_foot = arc.GetTurnTo(point) <= std::fabs(arc.sweep);
    } else {
        const CGeLine line(piece.start, piece.end);
        const double along = GeProjectPointOnLine(line, point).along;
        beside.offset = GeSignedDistToLine(line, point);
        has_foot = 0 <= along && along <= line.GetLength();
    }
    const double to_start = GeDistance(piece.start, point), to_end = GeDistance(piece.end, point);
    beside.distance = has_foot ? std::fabs(beside.offset) : std::min(to_start, to_end);
    beside.at_start = !has_foot && to_start < to_end;
    beside.at_end = !has_foot && !beside.at_start;
    return beside;
}

/// For a point that is nearest to the corner of two pieces.
static double GetOffsetAtCorner(const GePiece& before, const GePiece& after, const CGePoint& point) {
    // Beside the corner itself an arc is as good as straight.
    const auto get_offset = [&](const GePiece& piece, double from, double to) {
        CGeArc arc;
        CGeLine line(piece.start, piece.end);
        if (GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc))
            line = {arc.PointAt(arc.start + from * arc.sweep), arc.PointAt(arc.start + to * arc.sweep)};
        return GeSignedDistToLine(line, point);
    };
    constexpr double near = 0.001;
    const double straight[] = {get_offset(before, 1 - near, 1), get_offset(after, 0, near)};
    const double side = straight[std::fabs(straight[1]) > std::fabs(straight[0])] < 0 ? -1 : 1;
    // The parallels of the two go on until they meet, or an arc about the corner joins them.
    const double sharp = side * std::max(side * Measure(before, point).offset, side * Measure(after, point).offset);
    if (before.bulge == 0 && after.bulge == 0) return sharp;
    CGePolyline corner;
    corner.vertices = {{before.start, before.bulge}, {after.start, after.bulge}, {after.end}};
    std::vector<GePiece> pieces;
    const CGePolyline parallel = GeGetParallel(corner, sharp);
    if (!parallel.vertices.empty()) parallel.GetPieces(parallel.vertices, 2, pieces);
    const double round = GeDistance(before.end, point);
    const double hair = 1e-6 * round + 10 * GeGetRounding(point);
    for (const GePiece& piece : pieces)
        if (Measure(piece, point).distance < hair) return sharp;
    return side * round;
}

static double MeasureOffset(const CGePolyline& line, const CGePoint& point) {
    constexpr int steps = 20;
    Beside nearest;
    GePiece before, after;
    std::vector<GePiece> pieces;
    line.ForEachPath([&](CGePolyline::Path path) {
        line.GetPieces(path, steps, pieces);
        for (size_t i = 0, count = pieces.size(); i < count; ++i) {
            const Beside beside = Measure(pieces[i], point);
            if (!(beside.distance < nearest.distance)) continue;
            nearest = beside;
            before = pieces[beside.at_start ? (i + count - 1) % count : i];
            after = pieces[beside.at_end ? (i + 1) % count : i];
        }
    });
    const bool is_corner = (nearest.at_start || nearest.at_end) && before.end == after.start;
    return is_corner ? GetOffsetAtCorner(before, after, point) : nearest.offset;
}

double GeGetOffsetTo(const CGePolyline& line, const CGePoint& point) {
    double distance = MeasureOffset(line, point);
    if (line.fit == FitBulge || line.fit == FitRound) return distance;
    // The parallel of a curve has moved vertices, and is not as far away everywhere.
    double missed = HUGE_VAL;
    for (int tries = 0; tries < 30; ++tries) {
        const CGePolyline parallel = GeGetParallel(line, distance);
        const double missing = parallel.vertices.empty() ? HUGE_VAL : MeasureOffset(parallel, point);
        if (!(std::fabs(missing) < missed)) break;
        missed = std::fabs(missing);
        distance += missing;
    }
    return distance;
}
