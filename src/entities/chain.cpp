/*
 * Edits a chain of vertices, which may consist of several paths, and finds what lies at a point.
 * The vertices are in the polyline, while the handles given out for them and the `current` index
 * go by position, so an edit that shifts vertices has to shift the handles too. Edits end in
 * Reshaped or TellVertex, and many set EntNeedsUpdate before that. Grips are numbered with the
 * vertices first and then the arcs, which FindArc looks up.
 */
#include "entities/chain.h"

#include "foundation/events.h"
#include "geometry/arc.h"

#include <algorithm>
#include <utility>

void QmDbChain::ChangedSilently() {
    flags |= EntNeedsUpdate;
    // Lasts to the end of the method and so covers the call of Reshaped.
    const KwQuiet quiet;
    Reshaped();
}

QmVertex* QmDbChain::GetVertex(size_t index) const {
    // The handle serves for changes too, so it needs a chain that is not const. An index past the
    // end gives null.
    return index < GetCount() ? &handles.Get(const_cast<QmDbChain&>(*this), false, index) : nullptr;
}

void QmDbChain::Retire() {
    QmDbEntity::Retire();
    handles.Retire();
}

/* Vertices that come and go. */

void QmDbChain::InsertVertex(size_t before, CGePlineVertex vertex) {
    CGePolyline& line = EditLine();
    line.vertices.insert(line.vertices.begin() + static_cast<std::ptrdiff_t>(before), vertex);
    line.KeepRadius(before);
    // Makes room for one handle at the same index, so the later ones stay with their vertices.
    handles.Replace(before, 0, 1);
    current = before;
    line.NoteWidths(vertex);
    flags |= EntNeedsUpdate;
    Reshaped();
}

size_t QmDbChain::InsertVertexAfter(size_t index, double most) {
    CGePolyline& line = EditLine();
    auto& vertices = line.vertices;
    const CGePoint at = vertices[index].point;
    const size_t next = line.NextOf(index), prev = line.PrevOf(index);
    CGePlineVertex added{at + CGePoint(most, 0)};
    added.z = vertices[index].z;
    if (next < vertices.size()) {
        const CGeLine way(at, vertices[next].point);
        // Goes `most` along the segment but never past its middle: with `most` 3, a segment of 10
        // gives 0.3, and one of 4 gives 0.5 and so 2 units.
        const double part = std::min(most / way.GetLength(), 0.5);
        added.point = way.PointAt(part);
        added.z += part * (vertices[next].z - added.z);
    } else if (prev < vertices.size()) {
        // At an open end the last segment is continued by `most`. A lone vertex gets its neighbor
        // to the right, as set above.
        added.point = at + CGeLine(vertices[prev].point, at).GetDirection() * most;
    }
    // After the last vertex of a path the new one becomes its end, so the mark moves over. Between
    // two neighbors the exchange is not run and the mark stays.
    added.ends_path = next != index + 1 && std::exchange(vertices[index].ends_path, false);
    InsertVertex(index + 1, added);
    return index + 1;
}

bool QmDbChain::DeleteVertex(size_t index) {
    CGePolyline& line = EditLine();
    auto& vertices = line.vertices;
    if (index >= vertices.size() || vertices.size() == 1) return false;
    size_t first = index, end = index + 1;
    // One vertex is no path: with it, nothing of the chain would be shown.
    if (vertices.size() > 2) {
        // A path of two goes as a whole, from whichever end. With paths 0-1 and 2-3-4, deleting 1
        // takes 0 along. Deleting 4 hands the end mark to 3, or the path would run on into the
        // next.
        if (line.EndsPath(index) && !line.BeginsPath(index) && line.BeginsPath(index - 1))
            --first;
        else if (line.BeginsPath(index) && !line.EndsPath(index) && line.EndsPath(end))
            ++end;
        else if (!line.BeginsPath(index))
            vertices[index - 1].ends_path = vertices[index].ends_path;
    }
    vertices.erase(vertices.begin() + static_cast<std::ptrdiff_t>(first),
                   vertices.begin() + static_cast<std::ptrdiff_t>(end));
    handles.Replace(first, end - first, 0);
    // Keeps `current` at its vertex: with 0 and 1 deleted, 3 becomes 1. If its own vertex is gone,
    // it goes to the one before, or to 0.
    if (current >= end)
        current -= end - first;
    else if (current >= first)
        current = first ? first - 1 : 0;
    line.KeepRadius(first);
    flags |= EntNeedsUpdate;
    if (vertices.size() == 1) SetClosed(false);
    Reshaped();
    return true;
}

void QmDbChain::ClearVertices() {
    // Comes first, since the count is needed before the vertices are cleared.
    handles.Replace(0, GetCount(), 0);
    EditLine().vertices.clear();
    current = 0;
    ChangedSilently();
}

void QmDbChain::Reverse() {
    EditLine().Reverse();
    handles.Reverse(GetCount());
    flags |= EntNeedsUpdate;
    Reshaped();
}

/* What lies where. */

size_t QmDbChain::FindVertexAt(const CGePoint& point, double half_size) const {
    // Tests a square, borders excluded, and gives the first vertex in it, or the number of
    // vertices if there is none.
    const auto& vertices = GetLine().vertices;
    const auto is_near = [&](const CGePlineVertex& v) {
        return std::fabs(v.point.x - point.x) < half_size && std::fabs(v.point.y - point.y) < half_size;
    };
    return static_cast<size_t>(std::find_if(vertices.begin(), vertices.end(), is_near) - vertices.begin());
}

size_t QmDbChain::FindSegmentAt(const CGePoint& point, double half_size) const {
    constexpr int steps = 30;
    CGeRect box;
    box.SetCenterHalf(point, half_size);
    CGePoint c[4];
    box.GetCorners(c);
    const CGeLine sides[] = {{c[0], c[1]}, {c[1], c[2]}, {c[2], c[3]}, {c[3], c[0]}};
    size_t found = GetCount();
    std::vector<GePiece> pieces;
    std::vector<CGePoint> points;
    GetLine().ForEachPath([&](CGePolyline::Path path) {
        // The walk over the paths cannot be broken off from here, so those after a hit are passed
        // over.
        if (found < GetCount()) return;
        GetLine().GetPieces(path, steps, pieces);
        for (const GePiece& piece : pieces) {
            // A piece is tested as a row of chords, so that arcs are found along their curve. The
            // vertex of the piece is the answer.
            points.assign(1, piece.start);
            GeAppendInnerPoints(piece, steps, points);
            points.push_back(piece.end);
            for (size_t i = 1; i < points.size(); ++i)
                if (GeSegmentCrossesAny({points[i - 1], points[i]}, sides)) {
                    found = piece.vertex;
                    return;
                }
        }
    });
    return found;
}

/* Grips. */

size_t QmDbChain::FindArc(int index) const {
    const auto& vertices = GetLine().vertices;
    if (GetLine().fit != FitBulge) return vertices.size();
    const size_t arc = static_cast<size_t>(index) - vertices.size();
    // Whoever asks for all grips asks for one after the other.
    if (walk.version != version || arc < walk.arc) walk = {version, 0, 0};
    const auto has_arc = [&](size_t i) {
        return vertices[i].value != 0 && (GetLine().IsClosed() || !GetLine().EndsPath(i));
    };
    // With four vertices of a closed chain and arcs at 1 and 3, index 5 asks for arc 1: vertex 1
    // is counted and passed, and the walk stops at 3. If there is no such arc, it ends at the
    // number of vertices.
    while (walk.vertex < vertices.size() && (!has_arc(walk.vertex) || walk.arc < arc)) {
        walk.arc += has_arc(walk.vertex);
        ++walk.vertex;
    }
    return walk.vertex;
}

bool QmDbChain::GetGrip(int index, QmGrip& grip) const {
    const auto& vertices = GetLine().vertices;
    if (index < 0) return false;
    if (static_cast<size_t>(index) < vertices.size()) {
        grip.Set(vertices[static_cast<size_t>(index)].point, 0);
        return true;
    }
    const size_t arc = FindArc(index), next = GetLine().NextOf(arc);
    if (arc >= vertices.size() || next >= vertices.size()) return false;
    grip.Set(GePiece{vertices[arc].point, vertices[next].point, vertices[arc].value}.GetMidPoint(), 0);
    return true;
}

/// Of the arc from one point to another through a third; 0 for next to none and for one that is nearly a full circle.
static double GetBulgeThrough(const CGePoint& start, const CGePoint& middle, const CGePoint& end) {
    CGeArc arc;
    if (!GeArcFromThreePoints(start, middle, end, arc)) return 0;
    const double size = std::fabs(arc.GetBulge());
    // A bulge is the tangent of a quarter of the arc's angle, so 1 is a half circle, and very
    // large values come close to a full one.
    return size < 0.001 || size > 1000 ? 0 : arc.GetBulge();
}

bool QmDbChain::PutGrip(int index, const CGePoint& point, double, bool final) {
    QmGrip grip;
    // Named with its class, so that an override in a derived class does not change which indices
    // are accepted here.
    if (!QmDbChain::GetGrip(index, grip)) return false;
    const auto at = static_cast<size_t>(index);
    auto& vertices = EditLine().vertices;
    if (at < vertices.size()) {
        vertices[at].point = point;
    } else {
        CGePlineVertex& v = vertices[FindArc(index)];
        // If this gives 0, the segment becomes straight and loses its grip, and the indices of the
        // arcs after it go down by one.
        v.value = GetBulgeThrough(v.point, point, vertices[GetLine().NextOf(FindArc(index))].point);
    }
    TellVertex(at < vertices.size() ? 5031 : 5021);
    if (final) flags |= EntNeedsUpdate;
    return true;
}

void QmDbChain::Stretch(const CGePoint& by) {
    for (CGePlineVertex& v : EditLine().vertices)
        if (block->selection.InStretchWindow(v.point)) v.point = v.point + by;
    Reshaped();
}
