/*
 * Answers which triangle covers a point and how high it lies there, and cuts a section along a
 * plan of lines and arcs. A box tree, built at the first question after an edit, narrows each
 * search. MakeSection needs the plan and the buffer beforehand: it breaks arcs into chords, lets
 * Walk record crossings, then sorts them and drops doubles.
 */
#include "terrain/surface.h"

#include "geometry/arc.h"

#include <algorithm>

bool CSurface::AddTriangle(const CTinShape& triangle) {
    const CGeRect box = triangle.GetBox();
    // An upright triangle is kept: it covers no point, but a section can still cross its edges.
    if (box.GetLowerLeft() == box.GetUpperRight()) return false;
    triangles.push_back(triangle);
    tree.Clear();
    return true;
}

void CSurface::ClearTriangles() {
    triangles = std::vector<CTinShape>();
    tree.Clear();
}

// Box i belongs to triangle i, so the tree's numbers are indexes into `triangles`. Whoever changes
// that public vector directly must call ForgetTree.
const CGeBoxTree& CSurface::GetTree() const {
    if (tree.IsEmpty() && !triangles.empty()) {
        std::vector<CGeRect> boxes;
        boxes.reserve(triangles.size());
        for (const CTinShape& t : triangles) boxes.push_back(t.GetBox());
        tree.Build(boxes);
    }
    return tree;
}

const CTinShape* CSurface::Find(const CGePoint& point) const {
    size_t found = triangles.size();
    GetTree().ForEach(
        [&](const CGeRect& box) {
            return box.Overlaps({point, point});
        },
        [&](size_t i) {
            if (i < found && triangles[i].Covers(point)) found = i;
        });
    return found < triangles.size() ? &triangles[found] : nullptr;
}

double CSurface::GetZ(const CGePoint& point) const {
    const CTinShape* triangle = Find(point);
    return triangle ? triangle->GetHeight(point) : 0;
}

// The surface keeps ownership: the pointer holds until the next MakeBuffer or FreeBuffer. Without
// memory it is null and the capacity stays 0, so nothing gets recorded.
CSurfPoint* CSurface::MakeBuffer(size_t points, double step) {
    FreeBuffer();
    section.reset(points ? static_cast<CSurfPoint*>(std::calloc(points, sizeof(CSurfPoint))) : nullptr);
    if (section) capacity = points;
    angle_step = step;
    return section.get();
}

void CSurface::FreeBuffer() {
    section.reset();
    capacity = count = 0;
}

bool CSurface::AddPlanVertex(const CGePoint& point, double bulge) {
    if (!plan.empty() && plan.back().point == point) return false;
    plan.push_back({point, bulge});
    return true;
}

void CSurface::Record(const CGePoint& at, double z, double station) {
    if (count < capacity) section[count++] = {at.x, at.y, z, station};
}

// Records the start but not the end, which the next piece or MakeSection adds. The station moves
// on even when nothing is recorded, so later points keep their true distance.
void CSurface::Walk(const CGeLine& piece, double& station) {
    if (!triangles.empty() && count < capacity) {
        Record(piece.start, GetZ(piece.start), station);
        std::vector<size_t> touched;
        GetTree().ForEach(CGeLineTouches(piece.start, piece.end, GeTolerance), [&](size_t i) { touched.push_back(i); });
        // When the buffer is full, the crossings with the first triangles are those that are in it.
        std::sort(touched.begin(), touched.end());
        for (size_t i : touched)
            for (int side = 0; side < 3; ++side) {
                const CGePoint3 &a = triangles[i].corners[side], &b = triangles[i].corners[(side + 1) % 3];
                const CGeLine edge(CTinShape::InPlan(a), CTinShape::InPlan(b));
                CGePoint at;
                if (GeIntersectSegmentsEx(piece, edge, {0, 1}, {0, 1}, &at) != SegmentsMeet) continue;
                // Heights 10 and 14 on an edge of length 8, met 2 from its start: part is 0.25,
                // the height 11.
                const double length = edge.GetLength(), part = length > 0 ? GeDistance(edge.start, at) / length : 0;
                Record(at, a.z + part * (b.z - a.z), station + GeDistance(piece.start, at));
            }
    }
    station += piece.GetLength();
}

size_t CSurface::MakeSection() {
    count = 0;
    if (plan.empty()) return 0;
    double station = 0;
    std::vector<CGePoint> points;
    for (size_t i = 1; i < plan.size(); ++i) {
        const PlanVertex &from = plan[i - 1], &to = plan[i];
        CGeArc arc;
        points.assign({from.point, to.point});
        if (angle_step > 0 && GeArcFromChordHeight(from.point, to.point, from.bulge, arc)) {
            // More points than these can't be told from the arc.
            const double steps = std::min(std::fabs(arc.sweep) * 180 / Pi / angle_step + 0.5, 100'000.0);
            if (steps >= 3) arc.GetPoints(static_cast<int>(steps), points);
        }
        for (size_t k = 1; k < points.size(); ++k) Walk({points[k - 1], points[k]}, station);
    }
    Record(plan.back().point, GetZ(plan.back().point), station);

    CSurfPoint *const begin = section.get(), *const end = begin + count;
    std::stable_sort(begin, end, [](const CSurfPoint& a, const CSurfPoint& b) { return a.station < b.station; });
    // Triangles that share an edge have both found the same point.
    const auto is_same = [](const CSurfPoint& a, const CSurfPoint& b) {
        return std::fabs(a.x - b.x) < 0.0001 && std::fabs(a.y - b.y) < 0.0001;
    };
    // Only neighbours in the sorted order are compared, and without their heights. Doubles have
    // used up room in the buffer until here, so it must be larger than the final count.
    count = static_cast<size_t>(std::unique(begin, end, is_same) - begin);
    return count;
}
