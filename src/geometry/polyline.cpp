/*
 * Turns polylines into what can be drawn and measured, and transforms them. What a vertex's
 * `value` means depends on `fit`: a bulge, a corner radius, or for `FitLinQuad` whether the vertex
 * is smooth. `Tracer` makes the pieces of one path, each a chord with a bulge and the index of its
 * vertex, and points, lengths and areas are derived from these. `GetTrace` first tries to hand
 * curves on as cubics and falls back on pieces. Scaling, mirroring and reversing have to keep
 * values, widths and end directions in step with the points.
 */
#include "geometry/polyline.h"

#include "foundation/lasting.h"
#include "geometry/arc.h"
#include "geometry/fillet.h"
#include "geometry/spline.h"
#include "geometry/trace.h"

#include <algorithm>
#include <utility>

/// Where a curve ends at its start.
constexpr double CloseEnough = 0.0001;

/* Pieces. */

double GePiece::GetLength() const {
    // Where chord and bulge make no arc, the piece counts as straight.
    CGeArc arc;
    return GeArcFromChordHeight(start, end, bulge, arc) ? arc.GetLength() : GeDistance(start, end);
}

CGePoint GePiece::GetMidPoint() const {
    CGeArc arc;
    return GeArcFromChordHeight(start, end, bulge, arc) ? arc.GetMidPoint() : GeMidPoint(start, end);
}

int GeCountArcPoints(double bulge, int steps) {
    constexpr int most = 180;
    const double size = std::fabs(bulge);
    // Stronger arcs get more points: 8 steps become 16 at bulge 0.5 and 24 at bulge 2, while 100
    // steps at bulge 2 stop at 180.
    return std::min(size < 0.1 ? steps : size <= 1 ? 2 * steps : 3 * steps, most);
}

/* Neighbours and paths. */

bool CGePolyline::IsStraight() const {
    return fit == FitBulge && !HasWidths() &&
           std::none_of(vertices.begin(), vertices.end(), [](const CGePlineVertex& v) { return v.value != 0; });
}

void CGePolyline::NoteWidths(const CGePlineVertex& vertex) {
    // Written so that a NaN width counts as none, like zero and negative ones.
    if (!(vertex.start_width > 0) && !(vertex.end_width > 0)) return;
    Set(PlineWide, true);
    if (vertex.start_width != width || vertex.end_width != width) Set(PlineConstWidth, false);
}

// The number of vertices stands for "none". In a closed polyline whose path covers vertices 3 to
// 5, the one after 5 is 3, and a path of one vertex is its own neighbour.
size_t CGePolyline::NextOf(size_t index) const {
    if (index < vertices.size() && !EndsPath(index)) return index + 1;
    if (index >= vertices.size() || !IsClosed()) return vertices.size();
    while (!BeginsPath(index)) --index;
    return index;
}

size_t CGePolyline::PrevOf(size_t index) const {
    if (index < vertices.size() && !BeginsPath(index)) return index - 1;
    if (index >= vertices.size() || !IsClosed()) return vertices.size();
    while (!EndsPath(index)) ++index;
    return index;
}

size_t CGePolyline::CountPaths() const {
    size_t count = 0;
    ForEachPath([&](Path) { ++count; });
    return std::max<size_t>(count, 1);
}

void CGePolyline::CloseSpline() {
    if (fit != FitSpline || !IsClosed() || vertices.empty()) return;
    // A last vertex that already lies on the first one is left alone, so a second call adds
    // nothing.
    if (!GeIsNearPoint(vertices.front().point, vertices.back().point, CloseEnough))
        vertices.push_back({vertices[0].point});
    // One direction on both sides of the seam keeps the closed curve smooth there.
    end_angle = start_angle;
}

void CGePolyline::SetRadii(double value) {
    radius = value;
    for (size_t i = 0; i < vertices.size(); ++i) vertices[i].value = IsOpenEnd(i) ? 0 : value;
}

void CGePolyline::KeepRadius(size_t index) {
    if (!HasConstRadius()) return;
    // Inserting or removing a vertex can turn an end into a corner or a corner into an end, so the
    // neighbours are set too: for index 4, vertices 3 to 5.
    for (size_t i = index ? index - 1 : 0; i < std::min(index + 2, vertices.size()); ++i)
        vertices[i].value = IsOpenEnd(i) ? 0 : radius;
}

/* What is drawn. */

namespace {

/// Makes the pieces of one path.
class Tracer {
public:
    // The path must be a view into the vertices of `line`, because its offset is the difference of
    // two pointers. `pieces` has to be empty, as `Trace` takes anything in it for a finished
    // curve.
    Tracer(const CGePolyline& line, CGePolyline::Path path, int steps, std::vector<GePiece>& pieces)
        : line(line),
          path(path),
          closed(line.IsClosed()),
          steps(steps),
          offset(static_cast<size_t>(path.data() - line.vertices.data())),
          pieces(pieces) {}

    void Trace() {
        if (steps >= 2) {
            if (line.fit == FitBulge)
                AddBulges();
            else if (line.fit == FitLinQuad && path.size() == 2)
                AddSmooth();
            else if (path.size() > 2)
                line.fit == FitRound ? AddRounded() : line.fit == FitSpline ? AddSpline() : AddSmooth();
        }
        // What makes no curve is drawn from vertex to vertex.
        if (pieces.empty())
            for (size_t i = 0; i < path.size(); ++i) GoTo(path[i].point, Before(i));
    }

    /// False for what is not made of curves.
    bool TraceCurve(CGeTrace& trace) {
        const bool smooth = line.fit == FitQuad || line.fit == FitCubic || line.fit == FitLinQuad;
        if (smooth && (path.size() > 2 || (line.fit == FitLinQuad && path.size() == 2))) {
            TraceSmooth(trace);
            return true;
        }
        CGeVertexList curve;
        // Three steps a span are enough: four points at even parameter steps fix a cubic exactly.
        if (line.fit == FitSpline && path.size() > 2) GeFitNaturalSpline(GetGuides(), 3, curve);
        if (curve.IsEmpty()) return false;
        std::vector<CGePoint> points;
        for (const CGeVertex& v : curve.vertices) points.push_back(v.point);
        trace.AddCubics(points);
        return true;
    }

private:
    /// Round the ends of a closed path; those of an open one stand for what lies beyond.
    const CGePlineVertex& At(size_t index, int by) const {
        // Signed, because the index can fall below 0. With 5 vertices in a closed path, one before
        // 0 is 4 and two after 4 is 1; in an open path both stay at the end.
        const auto count = static_cast<std::ptrdiff_t>(path.size());
        const auto at = static_cast<std::ptrdiff_t>(index) + by;
        return path[static_cast<size_t>(closed ? (at + count) % count : std::clamp<std::ptrdiff_t>(at, 0, count - 1))];
    }
    // The vertex whose segment leads to this one.
    size_t Before(size_t index) const { return index ? index - 1 : closed ? path.size() - 1 : 0; }
    bool IsBack() const { return GeIsNearPoint(path.front().point, path.back().point, CloseEnough); }
    bool IsEnd(size_t index) const { return !closed && (index == 0 || index + 1 == path.size()); }

    void Add(const CGePoint& start, const CGePoint& end, double bulge, size_t vertex) {
        // Pieces without length are dropped, so a path whose points all coincide yields none. The
        // index counts within the path and is stored as one within the whole polyline.
        if (start != end) pieces.push_back({start, end, bulge, static_cast<uint32_t>(offset + vertex)});
    }
    void GoTo(const CGePoint& point, size_t vertex) {
        if (started)
            Add(last, point, 0, vertex);
        else
            first = point;
        started = true;
        last = point;
    }

    void AddBulges() {
        // The last vertex of an open path begins no segment: 4 vertices make 3 pieces, or 4 when
        // closed.
        for (size_t i = 0; i + !closed < path.size(); ++i) Add(path[i].point, At(i, 1).point, path[i].value, i);
    }

    void AddRounded() {
        const auto get_corner = [this](size_t i) {
            const CGePoint& point = path[i].point;
            // At the ends of an open path this stays a corner of no extent, which `Add` drops.
            GeFillet corner{point, point, point};
            if (!IsEnd(i)) GeFilletCorner(At(i, -1).point, point, At(i, 1).point, path[i].value, corner);
            return corner;
        };
        // Kept for the closing segment, which then ends exactly where the first corner starts.
        const GeFillet head = get_corner(0);
        GeFillet corner = head;
        for (size_t i = 0; i < path.size(); ++i) {
            // A chamfer uses the same two points as the round corner, joined by a straight piece.
            Add(corner.start, corner.end, line.Is(PlineChamfer) ? 0 : corner.bulge, i);
            const bool is_last = i + 1 == path.size();
            if (is_last && !closed) return;
            const GeFillet next = is_last ? head : get_corner(i + 1);
            Add(corner.end, next.start, 0, i);
            corner = next;
        }
    }

    /// What a curve through the vertices passes.
    CGeVertexList GetGuides() const {
        constexpr double near = 0.0001;
        const bool from = line.Is(PlineStartAngle), to = line.Is(PlineEndAngle);
        CGeVertexList through;
        through.vertices.reserve(path.size() + 2);
        // A point next to an end gives the direction there.
        if (from) through.AddVertex(GePolarPoint(path.front().point, line.start_angle, -near));
        for (const CGePlineVertex& v : path) through.AddVertex(v.point);
        // One that was closed before it had its vertices does not end at the first one yet.
        if (closed && !IsBack()) through.AddVertex(path.front().point);
        // Measured from the last point, so the closing vertex has to be in the list by now. A
        // closed path with only a start direction uses it here as well.
        if (to || (from && closed))
            through.AddVertex(
                GePolarPoint(through.vertices.back().point, to ? line.end_angle : line.start_angle, near));
        return through;
    }

    void AddSpline() {
        CGeVertexList curve;
        GeFitNaturalSpline(GetGuides(), steps, curve);
        // With a start direction the first span lies before vertex 0 and is counted with it. With
        // 8 steps and no such span, points 1 to 8 end pieces of vertex 0 and point 9 begins those
        // of vertex 1.
        const auto count = static_cast<size_t>(steps), begin = line.Is(PlineStartAngle) ? count : 0;
        for (size_t i = 0; i < curve.vertices.size(); ++i)
            GoTo(curve.vertices[i].point, std::min(i > begin ? (i - begin - 1) / count : 0, path.size() - 1));
    }

    /// The curves that are made of a part for each vertex, or for each segment.
    void AddSmooth() {
        constexpr int most = 119;
        const int count = std::min(steps, most);
        std::vector<CGePoint> part;
        for (size_t i = 0; i < path.size(); ++i) {
            const CGePoint& point = path[i].point;
            const bool is_corner = IsEnd(i) || (line.fit == FitLinQuad && path[i].value == 0);
            // A cubic part at an open end starts a sixth of the way to the next vertex: from 0
            // towards 6 it starts at 1. Going to the vertex itself fills that gap with a straight
            // piece.
            if (is_corner) GoTo(point, Before(i));
            part.clear();
            if (line.fit == FitCubic) {
                if (closed || i + 1 < path.size())
                    GeCubicBSplinePoints({At(i, -1).point, point, At(i, 1).point, At(i, 2).point}, count, part);
            } else if (!is_corner) {
                GeAppendQuadBezier(GetJoint(i, -1), point, GetJoint(i, 1), count, part);
            }
            // A quadratic part runs from joint to joint around its vertex, so its first half
            // belongs to the segment before: of 8 points, 0 to 4. A cubic part lies along its own
            // segment, and only the piece that leads to its first point belongs to the one before.
            const size_t turn = line.fit == FitCubic ? 0 : part.size() / 2;
            for (size_t k = 0; k < part.size(); ++k) GoTo(part[k], k <= turn ? Before(i) : i);
        }
        // The parts leave out their end points, so the last one is joined to where the curve
        // began, which need not be a vertex.
        if (closed) GoTo(first, path.size() - 1);
    }
    void TraceSmooth(CGeTrace& trace) const {
        // The trace may already hold other paths, so closing must go back to this index and not to
        // 0.
        const size_t first = trace.points.size();
        std::vector<CGePoint> part;
        // True while the part before ended where the next one begins.
        bool goes_on = false;
        for (size_t i = 0; i < path.size(); ++i) {
            const CGePoint& point = path[i].point;
            const bool is_corner = IsEnd(i) || (line.fit == FitLinQuad && path[i].value == 0);
            if (is_corner) {
                trace.AddPoint(point);
                goes_on = false;
            }
            part.clear();
            if (line.fit == FitCubic) {
                if (!closed && i + 1 == path.size()) break;
                const CGePoint next = At(i, 1).point, last = At(i, 2).point;
                GeCubicBSplinePoints({At(i, -1).point, point, next, last}, 3, part);
                // The end of the span, with weights 1, 4 and 1: for 0, 6 and 12 it is 36 / 6 = 6.
                // It is also where the next span starts.
                part.push_back((point + next * 4 + last) * (1 / 6.0));
            } else if (!is_corner) {
                GeAppendQuadBezier(GetJoint(i, -1), point, GetJoint(i, 1), 3, part);
                part.push_back(GetJoint(i, 1));
            }
            if (!part.empty()) trace.AddCubics(part, goes_on);
            goes_on = !part.empty();
        }
        if (!closed) return;
        // Rounding can leave the end slightly off the start. It is then put exactly on it, instead
        // of adding a tiny closing line.
        if (GeIsNearPoint(trace.points.back(), trace.points[first], GeTolerance))
            trace.points.back() = trace.points[first];
        else
            trace.AddPoint(trace.points[first]);
    }
    /// Where the part of a vertex meets that of its neighbour.
    CGePoint GetJoint(size_t i, int by) const {
        const CGePlineVertex& neighbour = At(i, by);
        // At a corner the curve reaches the neighbour itself, otherwise it meets the neighbour's
        // part halfway: between (4, 0) and (4, 4) at (4, 2). In an open path this is asked only
        // for inner vertices, so i - 1 does not fall below 0.
        const bool is_corner = line.fit == FitLinQuad ? neighbour.value == 0 : IsEnd(by < 0 ? i - 1 : i + 1);
        return is_corner ? neighbour.point : GeMidPoint(neighbour.point, path[i].point);
    }

    const CGePolyline& line;
    const CGePolyline::Path path;
    const bool closed;
    const int steps;
    const size_t offset;
    std::vector<GePiece>& pieces;
    // Where `GoTo` began and where its next piece starts; they mean nothing until `started` is
    // set.
    CGePoint first, last;
    bool started = false;
};

}  // namespace

void CGePolyline::GetPieces(Path path, int steps, std::vector<GePiece>& pieces) const {
    pieces.clear();
    Tracer(*this, path, steps, pieces).Trace();
}

void CGePolyline::GetTrace(Path path, CGeTrace& trace) const {
    static constinit KwLasting<std::vector<GePiece>> pieces;
    // The least with which `Trace` still makes arcs and round corners. More would gain nothing, as
    // these are passed on with their bulge.
    constexpr int steps = 2;
    // The buffer lasts between calls, and leftovers would keep `Trace` from falling back on
    // straight pieces.
    pieces->clear();
    Tracer tracer(*this, path, steps, *pieces);
    if (tracer.TraceCurve(trace)) return;
    tracer.Trace();
    if (pieces->empty()) trace.AddPoint(path.front().point);
    for (const GePiece& piece : *pieces) trace.AddPiece(piece.start, piece.end, piece.bulge);
}

void GeAppendInnerPoints(const GePiece& piece, int steps, std::vector<CGePoint>& points) {
    static constinit KwLasting<std::vector<CGePoint>> on_arc;
    CGeArc arc;
    const int count = GeCountArcPoints(piece.bulge, steps);
    // Fewer than three steps leave the chord: 2 steps at bulge 0.05 add nothing, while at bulge
    // 0.5 they become 4.
    if (count < 3 || !GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc)) return;
    arc.GetPoints(count, *on_arc);
    // Both ends are left out because `GetPoints` adds the ends of the pieces itself.
    points.insert(points.end(), on_arc->begin() + 1, on_arc->end() - 1);
}

void CGePolyline::GetPoints(Path path, int steps, std::vector<CGePoint>& points) const {
    static constinit KwLasting<std::vector<GePiece>> pieces;
    GetPieces(path, steps, *pieces);
    // Points are appended to what the caller has. The path needs at least one vertex, which stands
    // for it when there are no pieces.
    points.push_back(pieces->empty() ? path.front().point : pieces->front().start);
    for (const GePiece& piece : *pieces) {
        GeAppendInnerPoints(piece, steps, points);
        points.push_back(piece.end);
    }
}

/* Measures. */

double CGePolyline::GetLength(int steps) const {
    double length = 0;
    std::vector<GePiece> pieces;
    ForEachPath([&](Path path) {
        GetPieces(path, steps, pieces);
        // Arcs are measured as arcs, but splines and smooth curves by their chords, so more steps
        // come closer to their length.
        for (const GePiece& piece : pieces) length += piece.GetLength();
    });
    return length;
}

/// Positive when it runs counter-clockwise.
double CGePolyline::GetSignedArea(Path path, int steps) const {
    std::vector<GePiece> pieces;
    GetPieces(path, steps, pieces);
    double area = 0;
    for (const GePiece& piece : pieces) {
        // A fan of triangles from the first point. For a counter-clockwise square of side 2 they
        // give 0, 2, 2 and 0, together 4. An open path is measured as if a straight line closed
        // it.
        area += GeTriangleArea2(pieces[0].start, piece.start, piece.end) * 0.5;
        CGeArc arc;
        if (GeArcFromChordHeight(piece.start, piece.end, piece.bulge, arc))
            area += std::copysign(arc.GetSegmentArea(), piece.bulge);
    }
    return area;
}

double CGePolyline::GetArea(int steps) const {
    double area = 0;
    // Areas add up whatever way the paths run, so a path inside another is not taken off.
    ForEachPath([&](Path path) { area += std::fabs(GetSignedArea(path, steps)); });
    return area;
}

bool CGePolyline::IsClockwise(int steps) const {
    bool is_first = true, clockwise = false;
    ForEachPath([&](Path path) {
        // The first path decides for the whole polyline; without any area it does not count as
        // clockwise.
        if (std::exchange(is_first, false)) clockwise = GetSignedArea(path, steps) < 0;
    });
    return clockwise;
}

/* Transformations. */

void CGePolyline::Move(double dx, double dy) {
    for (CGePlineVertex& v : vertices) v.point.Move(dx, dy);
}

void CGePolyline::Rotate(const CGePoint& center, double angle) {
    for (CGePlineVertex& v : vertices) v.point.Rotate(center, angle);
    start_angle = GeNormalizeAngle(start_angle + angle);
    end_angle = GeNormalizeAngle(end_angle + angle);
}

void CGePolyline::Scale(const CGePoint& base, double sx, double sy) {
    // Widths and radii have no direction, so they take the geometric mean: factors 2 and 8 give 4.
    const double factor = std::sqrt(std::fabs(sx * sy));
    for (CGePlineVertex& v : vertices) {
        v.point.Scale(base, sx, sy);
        v.start_width *= factor;
        v.end_width *= factor;
        // Bulges are ratios and keep their size under scaling; only radii are lengths.
        if (fit == FitRound) v.value *= factor;
    }
    width *= factor;
    radius *= factor;
    start_angle = GeScaleAngle(start_angle, sx, sy);
    end_angle = GeScaleAngle(end_angle, sx, sy);
    // One negative factor mirrors the figure and turns its arcs over; two make a half turn, which
    // leaves them as they are.
    if ((sx < 0) != (sy < 0)) NegateBulges();
}

void CGePolyline::Mirror(const CGePoint& a, const CGePoint& b) {
    for (CGePlineVertex& v : vertices) v.point.Mirror(a, b);
    start_angle = GeMirrorAngle(a, b, start_angle);
    end_angle = GeMirrorAngle(a, b, end_angle);
    NegateBulges();
}

void CGePolyline::NegateBulges() {
    // Radii and the marks of smooth vertices have no side to change.
    if (fit != FitBulge) return;
    // Zero is passed over so that it does not become minus zero.
    for (CGePlineVertex& v : vertices)
        if (v.value != 0) v.value = -v.value;
}

void CGePolyline::Reverse() {
    std::reverse(vertices.begin(), vertices.end());
    // What belongs to the segment behind a vertex stands one vertex too late now. At the end of a path it is that of the
    // closing segment, which was the first one's.
    CGePlineVertex head;
    // Goes forward because each step reads the next vertex before that one is changed. From A, B,
    // C comes C, B, A: C takes the segment data of B, B that of A, and A, when closed, that of C,
    // which `head` saved before it was overwritten.
    for (size_t i = 0, count = vertices.size(), begin = 0; i < count; ++i) {
        CGePlineVertex& v = vertices[i];
        if (i == begin) head = v;
        // The marks have moved along with the vertices, so a marked vertex now begins its path and
        // the one before it is the end.
        const bool ends = i + 1 == count || (i + 2 < count && vertices[i + 1].ends_path);
        const CGePlineVertex segment = !ends ? vertices[i + 1] : IsClosed() ? head : CGePlineVertex();
        // The same arc run backwards bends to the other side. Values of other fits belong to the
        // vertex, not to a segment, and stay.
        if (fit == FitBulge) v.value = segment.value == 0 ? 0 : -segment.value;
        v.start_width = segment.end_width;
        v.end_width = segment.start_width;
        // The last vertex of all carries no mark.
        v.ends_path = ends && i + 1 < count;
        if (ends) begin = i + 1;
    }
    const bool from = Is(PlineStartAngle), to = Is(PlineEndAngle);
    Set(PlineStartAngle, to);
    Set(PlineEndAngle, from);
    // The ends change places and each direction turns by half: start 0 and end pi/2 become start 3
    // pi/2 and end pi. The new end is computed from the old start before that is overwritten.
    start_angle = GeNormalizeAngle(std::exchange(end_angle, GeNormalizeAngle(start_angle + Pi)) + Pi);
}
