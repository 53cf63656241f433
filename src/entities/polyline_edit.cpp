// polyline_edit.cpp: what commands and hosts do to the vertices of a polyline, and what they ask about them.
#include "entities/polyline.h"
#include "foundation/options.h"
#include "geometry/fillet.h"
#include "geometry/intersect.h"
#include "geometry/parallel.h"
#include "geometry/vertices.h"

/* Whole outlines. */

bool QmDbPolyline::SetPolygon(int32_t corners, const CGePoint& center, bool inscribed, double size, double start) {
    // The limits and the size are tested before anything is built, so a refused call leaves the
    // polyline as it was.
    if (corners < 3 || corners > 100 || !GeIsSize(size)) return false;
    CGeVertexList list;
    if (!inscribed) {
        // Here size is the radius of the circle that the sides touch, and start points at the
        // middle of a side. The corners lie half a step further round and further out: 6 corners
        // with size 10 turn by 30 degrees and get a radius of 10 / cos(30°), about 11.55.
        start += Pi / corners;
        size /= std::cos(Pi / corners);
    }
    for (int32_t i = 0; i < corners; ++i) list.AddVertex(GePolarPoint(center, start + i * TwoPi / corners, size));
    list.closed = true;
    return SetVertexList(list);
}

// An empty list is refused before ClearVertices, so the old vertices survive it. Only the points
// are taken over; marks in the list are ignored.
bool QmDbPolyline::SetVertexList(const CGeVertexList& list) {
    if (list.IsEmpty()) return false;
    ClearVertices();
    for (const CGeVertex& v : list.vertices) vertices.push_back({v.point});
    // The constant radius has to be given out after the loop, since it is the new vertices that
    // must carry it. SetClosed follows for a like reason: closing a curve may copy the first
    // vertex.
    if (HasConstRadius()) SetRadii(radius);
    SetClosed(list.closed);
    Tell(0);
    return true;
}

// Puts the points of all paths into one list, one path after the other. A mark of 1 on the last
// point of a path is what tells a reader where the next begins.
bool QmDbPolyline::GetBoundary(CGeVertexList& outline) const {
    std::vector<CGePoint> points;
    outline.Clear();
    ForEachPath([&](Path path) {
        points.clear();
        GetPoints(path, Options->spline_segments, points);
        for (const CGePoint& p : points) outline.AddVertex(p);
        outline.vertices.back().mark = 1;
    });
    return !outline.IsEmpty();
}

int QmDbPolyline::ContainsPoint(const CGePoint& point) const {
    std::vector<CGePoint> points;
    // What lies in a hole is outside.
    bool inside = false, on_edge = false;
    // Every path is classified by itself, and inside flips for each one that holds the point.
    // Within the outer path and one hole it flips twice and ends false; on an island in that hole
    // it flips a third time and ends true. Touching any path outranks the count.
    ForEachPath([&](Path path) {
        points.clear();
        GetPoints(path, Options->spline_segments, points);
        CGeVertexList outline;
        outline.SetPoints(points.data(), points.size(), false);
        const int place = outline.ClassifyPoint(point);
        on_edge |= place == CGeVertexList::OnEdge;
        inside ^= place == CGeVertexList::Inside;
    });
    return on_edge ? CGeVertexList::OnEdge : inside ? CGeVertexList::Inside : CGeVertexList::Outside;
}

bool QmDbPolyline::GetRectParams(CGePoint& center, double& across, double& along, double& angle) const {
    if (!IsClosed() || vertices.size() != 4) return false;
    const auto corner = [this](size_t i) {
        return GeAngleAtVertex(vertices[i].point, vertices[(i + 3) % 4].point, vertices[(i + 1) % 4].point);
    };
    // Four equal angles in a closed outline of four corners are right angles, so comparing them
    // with the first is enough. The negated test also turns down a NaN.
    for (size_t i = 1; i < 4; ++i)
        if (!(std::fabs(corner(i) - corner(0)) < 0.01)) return false;
    const CGePoint& first = vertices[0].point;
    center = GeMidPoint(first, vertices[2].point);
    across = GeDistance(first, vertices[3].point);
    along = GeDistance(first, vertices[1].point);
    angle = GeAngleOfLine(first, vertices[3].point);
    return true;
}

/* Parallels. */

bool QmDbPolyline::Offset(double distance, std::vector<QmDbEntity*>& made) {
    if (!block || !std::isfinite(distance)) return false;
    if (fit == FitBulge) GeCircleTolerance = GeWideCircleTolerance;
    const CGePolyline parallel = GeGetParallel(*this, distance);
    if (parallel.vertices.empty()) return true;
    auto piece = std::make_unique<QmDbPolyline>(block, 0);
    piece->SetValue(parallel);
    // The piece stays with the unique_ptr until it is known to be finite, so a bad one is deleted
    // here. Only then does release hand it to AddPiece.
    return piece->IsFinite() && AddPiece(piece.release(), made);
}

bool QmDbPolyline::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    // Zero stands for no distance found, and it is written to the caller's variable even when the
    // answer is false.
    distance = GeGetOffsetTo(*this, point);
    return distance != 0;
}

/* Corners. */

bool QmDbPolyline::CanFilletVertex(size_t index) const {
    // At the ends of an open polyline a neighbour's index falls outside the vertices, so all three
    // are checked before any is read. A segment's value is kept at the vertex where it starts: the
    // one before holds the segment coming in, this one the segment going out.
    const size_t before = PrevOf(index), count = vertices.size();
    return index < count && before < count && NextOf(index) < count && vertices[before].value == 0 &&
           vertices[index].value == 0;
}

bool QmDbPolyline::FilletVertex(size_t index, double size) {
    if (!CanFilletVertex(index)) return false;
    const CGePlineVertex before = vertices[PrevOf(index)], v = vertices[index];
    GeFillet fillet;
    if (!GeFilletCorner(before.point, v.point, vertices[NextOf(index)].point, size, fillet)) return false;
    // The new vertex takes the corner's index and carries the arc, while the old corner moves up
    // by one and becomes the arc's end. With radius 2 at (10,0) between (0,0) and (10,10), the arc
    // runs from (8,0) to (10,2). Its width leads from that of the segment before to that of the
    // one after.
    InsertVertex(index, {fillet.start, fillet.bulge, before.end_width, v.start_width, v.z});
    // The host has heard of it, and may have taken it away.
    if (QmVertex* const end = GetVertex(index + 1)) end->SetPoint(fillet.end);
    return true;
}

bool QmDbPolyline::GetRoundParams(size_t index, GeFillet& corner) const {
    const CGePoint& at = vertices[index].point;
    // Filled in first so that a sharp corner still yields usable points. The index must be that of
    // an existing vertex, and value is read as a radius here, not as a bulge.
    corner = {at, at, at};
    return fit == FitRound && PrevOf(index) < vertices.size() && NextOf(index) < vertices.size() &&
           GeFilletCorner(vertices[PrevOf(index)].point, at, vertices[NextOf(index)].point, vertices[index].value,
                          corner);
}

/* The curve as vertices. */

bool QmDbPolyline::BuildSimpleVertices(bool on, int32_t steps) {
    // Dropped before anything else, so after a false answer there are no simple vertices, not even
    // the former ones.
    simple.reset();
    if (!on) return true;
    if (steps < 1 || steps > 1000) steps = Options->spline_segments;
    auto made = std::make_unique<Simple>();
    const bool has_paths = CountPaths() > 1;
    bool is_whole = true;
    std::vector<CGePoint> points;
    ForEachPath([&](Path path) {
        is_whole &= !has_paths || path.size() > 1;
        points.clear();
        GetPoints(path, steps, points);
        for (const CGePoint& p : points) made->vertices.push_back({p});
        made->vertices.back().ends_path = true;
    });
    if (!is_whole || made->vertices.size() <= vertices.size()) return false;
    // The mark separates paths, and nothing follows the last one. With paths of 20 and 30 points,
    // only index 19 keeps it.
    made->vertices.back().ends_path = false;
    simple = std::move(made);
    return true;
}

QmVertex* QmDbPolyline::GetSimpleVertex(size_t index) const {
    return simple && index < simple->vertices.size()
               ? &simple->handles.Get(const_cast<QmDbPolyline&>(*this), true, index)
               : nullptr;
}

const std::vector<CGePlineVertex>& QmDbPolyline::GetVertices(bool of_curve) const {
    // The reference into the simple vertices holds only until BuildSimpleVertices is called again.
    // Without them, a request for the curve gets the real vertices.
    return of_curve && simple ? simple->vertices : vertices;
}

size_t QmDbPolyline::FindVertex(const QmVertex& vertex) const {
    // The two lists number their vertices independently, so the handle's own flag decides which
    // one is searched.
    return vertex.simple && simple ? simple->handles.Find(vertex) : QmDbChain::FindVertex(vertex);
}

void QmDbPolyline::Retire() {
    QmDbChain::Retire();
    // These handles are kept apart from those of the base class, whose Retire doesn't know of
    // them.
    if (simple) simple->handles.Retire();
}
