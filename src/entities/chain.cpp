#include "entities/chain.h"

#include "foundation/events.h"
#include "geometry/arc.h"

#include <algorithm>

void QmDbChain::ChangedSilently() {
    flags |= EntNeedsUpdate;
    const KwQuiet quiet;
    Reshaped();
}

QmVertex* QmDbChain::GetVertex(size_t index) const {
    return index < GetCount() ? &handles.Get(const_cast<QmDbChain&>(*this), false, index) : nullptr;
}

void QmDbChain::Retire() {
    QmDbEntity::Retire();
    handles.Retire();
}

/* Vertices that come and go. */

void QmDbChain::InsertVertex(size_t before, CGePlineVertex vertex) {
    CGePolyline& line = EditLine();
    if (line.fit == FitRound && line.Is(PlineConstRadius)) vertex.value = line.radius;
    line.vertices.insert(line.vertices.begin() + static_cast<std::ptrdiff_t>(before), vertex);
    handles.Replace(before, 0, 1);
    current = before;
    line.NoteWidths(vertex);
    flags |= EntNeedsUpdate;
    Reshaped();
}

size_t QmDbChain::InsertVertexAfter(size_t index, double most) {
    const CGePolyline& line = GetLine();
    const auto& vertices = line.vertices;
    const CGePoint at = vertices[index].point;
    const size_t next = line.NextOf(index);
    CGePoint to = at + CGePoint(most, 0);
    if (next < vertices.size()) {
        const CGePoint& end = vertices[next].point;
        to = CGeLine(at, end).PointAtDistance(std::min(most, GeDistance(at, end) / 2));
    } else if (index > 0) {
        to = at + CGeLine(vertices[index - 1].point, at).GetDirection() * most;
    }
    InsertVertex(index + 1, {to});
    return index + 1;
}

bool QmDbChain::DeleteVertex(size_t index) {
    auto& vertices = EditLine().vertices;
    if (index >= vertices.size() || vertices.size() == 1) return false;
    vertices.erase(vertices.begin() + static_cast<std::ptrdiff_t>(index));
    handles.Replace(index, 1, 0);
    if (current >= index && current > 0) --current;
    flags |= EntNeedsUpdate;
    if (vertices.size() == 1) SetClosed(false);
    Reshaped();
    return true;
}

void QmDbChain::ClearVertices() {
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
        if (found < GetCount()) return;
        GetLine().GetPieces(path, steps, pieces);
        for (const GePiece& piece : pieces) {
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
    while (walk.vertex < vertices.size() && (vertices[walk.vertex].value == 0 || walk.arc < arc)) {
        walk.arc += vertices[walk.vertex].value != 0;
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
    return size < 0.001 || size > 1000 ? 0 : arc.GetBulge();
}

bool QmDbChain::PutGrip(int index, const CGePoint& point, double, bool final) {
    QmGrip grip;
    if (!QmDbChain::GetGrip(index, grip)) return false;
    const auto at = static_cast<size_t>(index);
    auto& vertices = EditLine().vertices;
    if (at < vertices.size()) {
        vertices[at].point = point;
    } else {
        CGePlineVertex& v = vertices[FindArc(index)];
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
