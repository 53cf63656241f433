/*
 * Keeps a terrain as points and triangles that know each other, and answers questions about
 * heights, crossings and edges. Each point heads a chain of its triangles, linked through the
 * triangles themselves, and every edit has to keep these chains whole. The lists find candidates
 * through box trees built on demand; edits that change a box in the plan must make them forget.
 * The range of the points is likewise worked out only when asked for. Contours need just the shape
 * of one triangle.
 */
#include "terrain/tin.h"

#include "geometry/line.h"

#include <algorithm>
#include <set>

/* Points. */

CTinPoint::Texts& CTinPoint::MakeTexts() {
    if (!texts) texts = std::make_unique<Texts>();
    return *texts;
}

void CTinPoint::SetName(std::u16string_view name) {
    if (name.size() > MaxName) name = {};
    // An empty name allocates nothing for a point without texts, but still wipes a name that is
    // there.
    if (texts || !name.empty()) MakeTexts().name = name;
}

void CTinPoint::SetCode(std::u16string_view code) {
    if (texts || !code.empty()) MakeTexts().code = code;
}

// Both trees hold boxes in the plan, and the triangles at this point change theirs with it.
void CTinPoint::MoveTo(const CGePoint& to) {
    at.x = to.x;
    at.y = to.y;
    model.points.Forget();
    model.triangles.Forget();
    model.ForgetRange();
}

// Boxes have no height, so the trees stay valid and only the range is out of date.
void CTinPoint::SetZ(double z) {
    at.z = z;
    model.ForgetRange();
}

/* Triangles, which their corners know. */

CTinTrian::CTinTrian(CTinPoint* const (&corners)[3]) {
    SetTag(TagTerrainTriangle);
    // The corners must be three different points, since IndexOf finds a corner's link by the point
    // alone. CKwTIN::AddTriangle sees to that.
    for (int i = 0; i < 3; ++i) Join(i, corners[i]);
}

// Puts the triangle at the head of the corner's chain, so the newest one comes first.
void CTinTrian::Join(int i, CTinPoint* corner) {
    corners[i] = corner;
    next_at[i] = corner->triangles;
    corner->triangles = this;
}

// Follows the links, not the triangles, so that the head of the chain needs no special case. The
// triangle must be in this corner's chain, or the walk runs off its end.
void CTinTrian::Leave(int i) {
    CTinTrian** link = &corners[i]->triangles;
    while (*link != this) link = &(*link)->next_at[(*link)->IndexOf(corners[i])];
    *link = next_at[i];
}

void CTinTrian::LeaveCorners() {
    for (int i = 0; i < 3; ++i) Leave(i);
}

// `old` must be a corner, as IndexOf answers 2 for any stranger. The box changes, but the list
// isn't told: the caller has to call Forget, as SwapEdge does.
void CTinTrian::ReplaceCorner(const CTinPoint* old, CTinPoint* corner) {
    const int i = IndexOf(old);
    Leave(i);
    Join(i, corner);
}

void CTinTrian::SwapCorners() {
    std::swap(corners[1], corners[2]);
    // Each link must stay in the same slot as its corner. The chains themselves point to
    // triangles, not slots, and need no change.
    std::swap(next_at[1], next_at[2]);
}

/* Edits. */

void CKwTIN::Clear() {
    // Triangles go before the points that their corners refer to.
    ClearTriangles();
    points.Clear();
    boundary.clear();
    profile.clear();
    range = {};
    is_edited = false;
}

// Drops all chains at once instead of unlinking triangle by triangle. The points live on, so their
// heads must be reset.
void CKwTIN::ClearTriangles() {
    triangles.Clear();
    for (CTinPoint* p = points.GetFirst(); p; p = points.GetNext(p)) p->triangles = nullptr;
}

CTinPoint* CKwTIN::AddPoint(const CGePoint3& at) {
    auto* point = new CTinPoint(*this, at);
    points.Add(point);
    ForgetRange();
    return point;
}

CTinTrian* CKwTIN::AddTriangle(CTinPoint* a, CTinPoint* b, CTinPoint* c) {
    if (!a || !b || !c || a == b || b == c || a == c) return nullptr;
    if (&a->model != this || &b->model != this || &c->model != this) return nullptr;
    auto* triangle = new CTinTrian({a, b, c});
    triangles.Add(triangle);
    return triangle;
}

// Each deletion takes the head off this point's chain, so the loop ends when no triangle uses the
// point. The boundary holds plain pointers and must lose this one, too.
void CKwTIN::DeletePoint(CTinPoint& point) {
    while (point.triangles) DeleteTriangle(*point.triangles);
    std::erase(boundary, &point);
    points.Remove(&point);
    ForgetRange();
}

void CKwTIN::DeleteTriangle(CTinTrian& triangle) {
    // Has to come before Remove, which deletes the triangle while its corners would still lead to
    // it.
    triangle.LeaveCorners();
    triangles.Remove(&triangle);
}

void CKwTIN::Normalize() {
    for (CTinTrian* t = triangles.GetFirst(); t; t = triangles.GetNext(t))
        if (t->GetShape().GetTurn() > 0) t->SwapCorners();
}

void CKwTIN::CalcRange() const {
    is_edited = false;
    const CTinPoint* first = points.GetFirst();
    // Starts from a real point, or the origin would wrongly count as part of the range.
    range.plan = first ? first->GetBox() : CGeRect();
    if (first) range.zmin = range.zmax = first->at.z;
    for (const CTinPoint* p = first; p; p = points.GetNext(p)) {
        range.plan.AddPoint(p->InPlan());
        range.zmin = std::min(range.zmin, p->at.z);
        range.zmax = std::max(range.zmax, p->at.z);
    }
}

bool CKwTIN::SetIsolineStep(double step) {
    if (!GeIsSize(step)) return false;
    look.isoline_step = step;
    return true;
}

/* Questions. */

CTinPoint* CKwTIN::FindPoint(const CGePoint& at, double half_size) const {
    CGeRect box;
    box.SetCenterHalf(at, half_size);
    return points.FindFirst(box, [&](const CTinPoint& p) { return box.ContainsPoint(p.InPlan()); });
}

CTinTrian* CKwTIN::FindTriangle(const CGePoint& at) const {
    return triangles.FindFirst({at, at}, [&](const CTinTrian& t) { return t.GetShape().Contains(at); });
}

// `z` is left untouched when the answer is false, which includes points right on an edge.
bool CKwTIN::GetZ(const CGePoint& at, double& z) const {
    const CTinTrian* triangle = FindTriangle(at);
    if (triangle) z = triangle->GetShape().GetHeight(at);
    return triangle;
}

size_t CKwTIN::IntersectLine(const CGePoint& from, const CGePoint& to) {
    profile.clear();
    const CGeLine cut(from, to);
    std::vector<const CTinTrian*> touched;
    // Ends that miss an edge by a hair still meet it.
    constexpr double hair = 2e-5;
    triangles.ForEach(CGeLineTouches(from, to, hair), [&](const CTinTrian& t) { touched.push_back(&t); });
    // The tree visits in no order. Sorting by place makes the result repeatable, also for
    // crossings at equal distances.
    std::sort(touched.begin(), touched.end(), [](auto* a, auto* b) { return a->place < b->place; });

    // Two triangles share an edge, which is cut once.
    std::set<std::pair<const CTinPoint*, const CTinPoint*>> done;
    for (const CTinTrian* t : touched)
        for (int i = 0; i < 3; ++i) {
            const CTinPoint *a = t->GetCorner(i), *b = t->GetCorner((i + 1) % 3);
            const CGeLine edge(a->InPlan(), b->InPlan());
            CGePoint at;
            // An edge is known by its two points in a fixed order, whichever way a triangle runs
            // along it. It is remembered only once it has been cut.
            if (!GeIntersectLineLine(edge, cut, BothBounded, at) || !done.insert(std::minmax(a, b)).second) continue;
            const double length = edge.GetLength(), part = length > 0 ? GeDistance(edge.start, at) / length : 0;
            profile.push_back({{at.x, at.y, a->at.z + (b->at.z - a->at.z) * part}, GeDistance(from, at)});
        }
    std::stable_sort(profile.begin(), profile.end(),
                     [](const ProfilePoint& a, const ProfilePoint& b) { return a.distance < b.distance; });
    return profile.size();
}

CKwTIN::Edge CKwTIN::PickEdge(const CGeRect& box) const {
    Edge edge;
    // The nearest one; of its two triangles, the first.
    std::pair<double, uint32_t> best{HUGE_VAL, 0};
    const auto pick = [&](CTinTrian& t) {
        for (int i = 0; i < 3; ++i) {
            CTinPoint *a = t.GetCorner(i), *b = t.GetCorner((i + 1) % 3);
            // In one direction, so that both triangles tell the same distance.
            const auto [from, to] = std::minmax(a, b);
            const CGeLine line(from->InPlan(), to->InPlan());
            if (!GeSegmentCrossesRect(line, box)) continue;
            // Pairs compare by distance first and by place second, so equal distances go to the
            // earlier triangle.
            const std::pair found(GeNearestPointOnSegment(line, box.GetCenter(), nullptr), t.place);
            if (found >= best) continue;
            best = found;
            edge.triangle = &t;
            edge.start = a;
            edge.end = b;
        }
    };
    triangles.ForEach([&](const CGeRect& around) { return box.Overlaps(around); }, pick);
    if (!edge.triangle) return edge;
    // The triangle that came first stands last at its corners.
    for (CTinTrian* t = edge.start->triangles; t; t = t->GetNextAt(edge.start))
        if (t != edge.triangle && t->Has(edge.end)) edge.neighbour = t;
    // On the rim of the net the neighbour stays null.
    return edge;
}

/// Which corner of a triangle the other one lacks; -1 when that is not just one.
static int FindOffCorner(const CTinTrian& triangle, const CTinTrian& other) {
    int off = -1;
    for (int i = 0; i < 3; ++i) {
        if (other.Has(triangle.GetCorner(i))) continue;
        if (off >= 0) return -1;
        off = i;
    }
    return off;
}

// With `one` as (a, behind, before) and `other` as (b, before, behind), the result is (a, behind,
// b) and (b, before, a): both keep their direction. All tests come before the first change, so a
// refusal leaves the net as it was.
bool CKwTIN::SwapEdge(CTinTrian& one, CTinTrian& other) {
    const int off = FindOffCorner(one, other), other_off = FindOffCorner(other, one);
    if (off < 0 || other_off < 0) return false;
    CTinPoint *const a = one.GetCorner(off), *const b = other.GetCorner(other_off);
    CTinPoint *const before = one.GetCorner((off + 2) % 3), *const behind = one.GetCorner((off + 1) % 3);
    const CGeLine edge(before->InPlan(), behind->InPlan()), diagonal(a->InPlan(), b->InPlan());
    const auto crosses = [](const CGeLine& line, const CGeLine& by) {
        double t;
        // Tested both ways, so the edge and the diagonal must each be crossed between 8 and 92
        // percent of their length. This keeps out quadrilaterals with a dent and very thin
        // results.
        return GeIntersectLinesParam(line, by, t) == LinesCross && 0.08 < t && t < 0.92;
    };
    if (!crosses(edge, diagonal) || !crosses(diagonal, edge)) return false;
    one.ReplaceCorner(before, b);
    other.ReplaceCorner(behind, a);
    triangles.Forget();
    return true;
}

/* Lines of equal height. */

static bool FindContour(const CTinShape& triangle, double level, CGeLine& line) {
    // Heights 0, 4, 2 at level 1: the first edge is cut at 0.25, the second is skipped, the third
    // is cut at 0.5, and the line joins the two cuts.
    bool started = false;
    for (int i = 0; i < 3; ++i) {
        const CGePoint3 &a = triangle.corners[i], &b = triangle.corners[(i + 1) % 3];
        if (level < std::min(a.z, b.z) || level > std::max(a.z, b.z)) continue;
        const CGeLine edge(CTinShape::InPlan(a), CTinShape::InPlan(b));
        // Past the test above, a level edge lies exactly at this height. It is the line itself,
        // and dividing by its rise would fail.
        if (a.z == b.z) {
            line = edge;
            return true;
        }
        // Two edges that meet at this height have to tell the same place.
        const CGePoint at = level == b.z ? edge.end : edge.PointAt((level - a.z) / (b.z - a.z));
        if (!started) {
            line.start = at;
            started = true;
        } else if (at != line.start) {
            line.end = at;
            return true;
        }
    }
    return false;
}

void TinAddContours(const CTinShape& triangle, double step, std::vector<CTinContour>& contours) {
    constexpr int most = 50;
    const auto& c = triangle.corners;
    const auto [low, high] = std::minmax({c[0].z, c[1].z, c[2].z});
    // Levels are whole multiples of the step: from 2.3 to 4.1 with step 1, level 2 is skipped as
    // too low, 3 and 4 are tried, and 5 ends the loop.
    const double first = std::floor(low / step);
    // Where the terrain only touches a level there is no line, which can happen at both ends.
    for (int i = 0, found = 0; found < most && i < most + 3; ++i) {
        const double level = (first + i) * step;
        // Written this way round, the test also stops when a step of 0 makes the level NaN.
        if (!(level <= high)) return;
        if (level < low) continue;
        // A flat triangle at this very level gives its three edges, and no other level can meet
        // it.
        if (low == high) {
            for (int k = 0; k < 3; ++k)
                contours.push_back({{triangle.GetCorner(k), triangle.GetCorner((k + 1) % 3)}, level});
            return;
        }
        CGeLine line;
        if (!FindContour(triangle, level, line)) continue;
        contours.push_back({line, level});
        ++found;
    }
}
