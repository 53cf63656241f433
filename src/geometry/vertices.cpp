/*
 * Builds, measures, tests and cuts a chain of points, read as a line or as the outline of a
 * polygon. Length and crossings walk the sides that CountSides allows, while area and point tests
 * start from the last vertex and so close the outline in either case. The trims search by station,
 * the way from the first vertex, which is stored in the vertices and goes stale when points
 * change. TrimStartAt renews the stations itself; TrimEndAt and Split rely on the caller.
 */
#include "geometry/vertices.h"

void CGeVertexList::SetPoints(const CGePoint* points, size_t count, bool is_closed) {
    Clear();
    if (count < 2) return;
    vertices.reserve(count);
    for (size_t i = 0; i < count; ++i) AddVertex(points[i]);
    closed = is_closed && count > 2;
}

void CGeVertexList::CopyPoints(const CGeVertexList& other) {
    // The copy is built aside, so a chain can also be copied onto itself.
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
    CGeRect box;
    // The box starts inside out, so that the first point sets both ends. Without vertices it stays
    // that way, and a default box is returned.
    box.xmin = box.ymin = HUGE_VAL;
    box.xmax = box.ymax = -HUGE_VAL;
    for (const CGeVertex& v : vertices) box.AddPoint(v.point);
    return box.GetWidth() >= 0 && box.GetHeight() >= 0 ? box : CGeRect();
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
    // A sum of cross products. For (0,0), (0,1), (1,1), (1,0) the terms are 0, 0, 1 and 1, so the
    // area is 1.
    double twice = 0;
    CGePoint a = vertices.back().point - origin;
    for (const CGeVertex& v : vertices) {
        const CGePoint b = v.point - origin;
        twice += b.x * a.y - a.x * b.y;
        a = b;
    }
    if (!std::isfinite(twice)) return 0;
    return (absolute ? std::fabs(twice) : twice) * 0.5;
}

void CGeVertexList::UpdateStations() {
    // The closing side gets no station. Stations do not fall along the chain, which the binary
    // searches of the trims need.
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
    // Counts the sides met on the way from the point towards larger x; an odd number means inside.
    // In the square from 0 to 2, the point (1,1) skips the side at x = 0 and meets the one at x =
    // 2.
    bool inside = false;
    CGePoint a = vertices.back().point;
    for (const CGeVertex& v : vertices) {
        const CGePoint b = v.point;
        // A side counts when it passes the point's height. An end on that height counts as above it, for both its
        // sides.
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
    // In a concave polygon both ends of a side can be inside while its middle passes through a
    // notch, so the vertices alone don't settle it.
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
    for (size_t i = 0, n = CountSides(closed); i < n; ++i)
        if (GeSegmentCrossesRect(GetSide(i), box)) return true;
    return false;
}

void CGeVertexList::Rotate(const CGePoint& center, double angle) {
    for (CGeVertex& v : vertices) GeRotatePoint(center, v.point, angle);
}

bool CGeVertexList::TrimStartAt(double station, const CGePoint& point) {
    UpdateStations();
    const auto behind = std::upper_bound(vertices.begin(), vertices.end(), station,
                                         [](double cut, const CGeVertex& v) { return cut < v.station; });
    if (!(station > 0) || behind == vertices.end()) return false;
    // With stations 0, 10, 20 and a cut at 15, `behind` is the third vertex: the first goes and
    // the second moves to the point. A station above 0 guarantees a vertex before `behind`.
    vertices.erase(vertices.begin(), behind - 1);
    vertices.front().point = point;
    UpdateStations();
    return true;
}

bool CGeVertexList::TrimEndAt(double station, const CGePoint& point) {
    const auto last = std::lower_bound(vertices.begin(), vertices.end(), station,
                                       [](const CGeVertex& v, double cut) { return v.station < cut; });
    if (last == vertices.begin() || last == vertices.end() || !(vertices.back().station > station)) return false;
    // With stations 0, 10, 20 and a cut at 15, the third vertex stays and moves to the point. Its
    // stored station remains 20 until UpdateStations runs.
    vertices.erase(last + 1, vertices.end());
    vertices.back().point = point;
    return true;
}

bool CGeVertexList::Split(CGeVertexList& rest, double station1, const CGePoint& point1, double station2,
                          const CGePoint& point2) {
    // The copy has to be taken before the end is cut off here. Both trims run even if the first
    // fails, and one that fails leaves its points as they were.
    rest.CopyPoints(*this);
    const bool first = TrimEndAt(station1, point1);
    return rest.TrimStartAt(station2, point2) && first;
}

/// The square of the distance between a side and a point, without a root: only the nearest side has to be measured.
static double GetSquareTo(const CGePoint& a, const CGePoint& b, const CGePoint& point) {
    const CGePoint d = b - a, p = point - a, q = point - b;
    // For a side from (0,0) to (10,0) and the point (3,4), `along` is 30, `length` 100 and
    // `across` 40, which gives 1600 / 100 = 16. A side without length has `along` 0 and so avoids
    // the division.
    const double along = p.x * d.x + p.y * d.y, length = d.x * d.x + d.y * d.y, across = d.x * p.y - d.y * p.x;
    return along <= 0 ? p.x * p.x + p.y * p.y : along >= length ? q.x * q.x + q.y * q.y : across * across / length;
}

double CGeVertexList::NearestPoint(const CGePoint& point, CGePoint* nearest, double* station) const {
    if (station) *station = 0;
    if (vertices.size() < 2) return 0;
    size_t best = 0;
    double best_square = HUGE_VAL;
    for (size_t i = 0; i + 1 < vertices.size(); ++i) {
        const double square = GetSquareTo(vertices[i].point, vertices[i + 1].point, point);
        if (!(square < best_square)) continue;
        best = i;
        best_square = square;
    }
    CGePoint at;
    const double distance = GeNearestPointOnSegment(GetSide(best), point, &at);
    if (nearest) *nearest = at;
    if (station) {
        for (size_t i = 0; i < best; ++i) *station += GetSide(i).GetLength();
        *station += GeDistance(vertices[best].point, at);
    }
    return distance;
}
