#include "geometry/vertices.h"

void CGeVertexList::SetPoints(const CGePoint* points, size_t count, bool is_closed) {
    Clear();
    if (count < 2) return;
    vertices.reserve(count);
    for (size_t i = 0; i < count; ++i) AddVertex(points[i]);
    closed = is_closed && count > 2;
}

void CGeVertexList::CopyPoints(const CGeVertexList& other) {
    std::vector<CGeVertex> copies(other.vertices.size());
    for (size_t i = 0; i < copies.size(); ++i) copies[i].point = other.vertices[i].point;
    vertices = std::move(copies);
    closed = other.closed;
}

void CGeVertexList::SetRect(const CGeRect& box) {
    CGePoint corners[4];
    box.GetCorners(corners);
    SetPoints(corners, 4, true);
}

size_t CGeVertexList::GetPoints(CGePoint* points, size_t count) const {
    count = std::min(count, vertices.size());
    for (size_t i = 0; i < count; ++i) points[i] = vertices[i].point;
    return count;
}

bool CGeVertexList::GetPointAt(size_t index, CGePoint& point) const {
    if (index >= vertices.size()) return false;
    point = vertices[index].point;
    return true;
}

CGeRect CGeVertexList::GetExtents() const {
    if (vertices.empty()) return {};
    CGeRect box(vertices[0].point, vertices[0].point);
    for (const CGeVertex& v : vertices) box.AddPoint(v.point);
    return box;
}

double CGeVertexList::GetLength() const {
    double length = 0;
    for (size_t i = 0, n = CountSides(closed); i < n; ++i) length += GetSide(i).GetLength();
    return length;
}

double CGeVertexList::GetArea(bool absolute) const {
    if (vertices.size() < 3) return 0;
    // Measured from the first vertex, or map coordinates would swallow the area of a small outline.
    const CGePoint origin = vertices[0].point;
    double twice = 0;
    CGePoint a = vertices.back().point - origin;
    for (const CGeVertex& v : vertices) {
        const CGePoint b = v.point - origin;
        twice += b.x * a.y - a.x * b.y;
        a = b;
    }
    return (absolute ? std::fabs(twice) : twice) * 0.5;
}

void CGeVertexList::UpdateStations() {
    double station = 0;
    const CGeVertex* before = nullptr;
    for (CGeVertex& v : vertices) {
        if (before) station += GeDistance(before->point, v.point);
        v.station = station;
        before = &v;
    }
}

int CGeVertexList::ClassifyPoint(const CGePoint& p) const {
    if (vertices.size() < 3) return Outside;
    bool inside = false;
    CGePoint a = vertices.back().point;
    for (const CGeVertex& v : vertices) {
        const CGePoint b = v.point;
        // A side counts when it passes the point's height. An end on that height counts as above it, for both its sides.
        if ((a.y < p.y) != (b.y < p.y) && !(p.x > a.x && p.x > b.x)) {
            const double x = a.x == b.x ? a.x : a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x);
            if (std::fabs(x - p.x) < GeTolerance) return OnEdge;
            if (x > p.x) inside = !inside;
        }
        a = b;
    }
    return inside ? Inside : Outside;
}

bool CGeVertexList::SegmentCrosses(const CGeLine& segment) const {
    for (size_t i = 0, n = CountSides(closed); i < n; ++i)
        if (GeIntersectSegmentsEx(GetSide(i), segment, {0, 1}, {0, 1}, nullptr) == SegmentsMeet) return true;
    return false;
}

bool CGeVertexList::ContainsList(const CGeVertexList& other) const {
    if (vertices.size() < 3 || other.vertices.size() < 2) return false;
    for (const CGeVertex& v : other.vertices)
        if (ClassifyPoint(v.point) == Outside) return false;
    for (size_t i = 0, n = other.CountSides(other.closed); i < n; ++i)
        if (SegmentCrosses(other.GetSide(i))) return false;
    return true;
}

bool CGeVertexList::ContainsRect(const CGeRect& box) const {
    CGeVertexList outline;
    outline.SetRect(box);
    return ContainsList(outline);
}

bool CGeVertexList::CrossesRect(const CGeRect& box) const {
    for (size_t i = 0, n = CountSides(true); i < n; ++i)
        if (GeSegmentCrossesRect(GetSide(i), box)) return true;
    return false;
}

void CGeVertexList::Rotate(const CGePoint& center, double angle) {
    for (CGeVertex& v : vertices) GeRotatePoint(center, v.point, angle);
}

bool CGeVertexList::TrimStartAt(double station, const CGePoint& point) {
    UpdateStations();
    for (size_t i = 0; i + 1 < vertices.size() && vertices[i].station < station; ++i) {
        if (station >= vertices[i + 1].station) continue;
        vertices.erase(vertices.begin(), vertices.begin() + static_cast<ptrdiff_t>(i));
        vertices[0].point = point;
        UpdateStations();
        return true;
    }
    return false;
}

bool CGeVertexList::TrimEndAt(double station, const CGePoint& point) {
    for (size_t i = vertices.size(); i-- > 1 && vertices[i].station > station;) {
        if (station <= vertices[i - 1].station) continue;
        vertices.resize(i + 1);
        vertices[i].point = point;
        return true;
    }
    return false;
}

bool CGeVertexList::Split(CGeVertexList& rest, double station1, const CGePoint& point1, double station2,
                          const CGePoint& point2) {
    rest.CopyPoints(*this);
    const bool first = TrimEndAt(station1, point1);
    return rest.TrimStartAt(station2, point2) && first;
}

double CGeVertexList::GetSignedOffset(const CGePoint& point) const {
    double best = 0, best_size = 1e21;
    for (size_t i = 0, n = CountSides(closed); i < n; ++i) {
        const CGeLine side = GetSide(i);
        const CGePoint u = GeUnitDirection(side.start, side.end), p = point - side.start;
        const double along = p.x * u.x + p.y * u.y, offset = u.y * p.x - u.x * p.y;
        if (along < 0 || along > side.GetLength() || std::fabs(offset) >= best_size) continue;
        best = offset;
        best_size = std::fabs(offset);
    }
    return best;
}

double CGeVertexList::NearestPoint(const CGePoint& point, CGePoint* nearest, double* station) const {
    double best = 0, best_station = 0, before = 0;
    for (size_t i = 0, n = CountSides(false); i < n; ++i) {
        const CGeLine side = GetSide(i);
        CGePoint at;
        const double distance = GeNearestPointOnSegment(side, point, &at);
        if (i == 0 || distance < best) {
            best = distance;
            best_station = before + GeDistance(side.start, at);
            if (nearest) *nearest = at;
        }
        before += side.GetLength();
    }
    if (station) *station = best_station;
    return best;
}

bool CGeVertexList::PerpendicularFoot(const CGePoint& point, const CGePoint& reference, double margin, CGePoint* foot) const {
    double best = 1e18;
    for (size_t i = 0, n = CountSides(false); i < n; ++i) {
        const CGeLine side = GetSide(i);
        const GeProjection on = GeProjectPointOnLine(side, point);
        if (on.distance <= 0.0001 || on.along + margin <= 0 || side.GetLength() < on.along - margin) continue;
        const double distance = GeDistance(reference, on.foot);
        if (distance >= best) continue;
        best = distance;
        if (foot) *foot = on.foot;
    }
    return best < 1e18;
}
