/*
 * Finds the closed areas between two lines of a cross section. Each piece of a line is entered by
 * Begin, AddPoint and End, which turns the points into segments; CalcAreas comes after all pieces.
 * It cuts both lines at common places, then walks them side by side, with one chain of points for
 * each line since they last met. Every further meeting closes the two chains into a polygon
 * through AddArea. The stored lines are themselves sorted, cut and trimmed on the way.
 */
#include "terrain/cross_section.h"

#include <algorithm>
#include <utility>

/// Points come from lists in millimetres: the foot of a slope lies no nearer to the ground.
constexpr double Hair = 0.001;

void CRoadCrossSection::Begin(int32_t line) {
    current = line;
    points.clear();
}

bool CRoadCrossSection::AddPoint(const CGePoint& point) {
    // Measured from the last point kept, not the last one offered: of x = 0, 0.0006 and 0.0012 the
    // second is refused and the third kept.
    if (!points.empty() && GeIsNearPoint(point, points.back(), Hair)) return false;
    points.push_back(point);
    return true;
}

void CRoadCrossSection::End() {
    for (size_t i = 1; i < points.size(); ++i) lines[current != 0].push_back({points[i - 1], points[i]});
}

static double GetEnd(const std::vector<CGeLine>& line) { return line.back().end.x; }

/// Where the segments of a line begin and end, from left to right.
static std::vector<double> GetStops(const std::vector<CGeLine>& line) {
    std::vector<double> stops;
    for (const CGeLine& s : line) stops.insert(stops.end(), {s.start.x, s.end.x});
    std::sort(stops.begin(), stops.end());
    stops.erase(std::unique(stops.begin(), stops.end()), stops.end());
    return stops;
}

static void Split(std::vector<CGeLine>& line, const std::vector<double>& stops) {
    std::vector<CGeLine> pieces;
    for (const CGeLine& whole : line) {
        CGeLine rest = whole;
        // Only stops strictly inside a segment cut it, so upright ones stay whole. Stops 4 and 10
        // cut (0,0)-(10,5) into (0,0)-(4,2) and (4,2)-(10,5).
        for (auto x = std::upper_bound(stops.begin(), stops.end(), whole.start.x); x != stops.end() && *x < whole.end.x;
             ++x) {
            // Takes x from the stop itself, since CalcAreas later compares x for equality, and the
            // height from the whole segment, so that rounding does not pile up.
            const CGePoint cut(*x, whole.PointAt((*x - whole.start.x) / (whole.end.x - whole.start.x)).y);
            pieces.push_back({rest.start, cut});
            rest.start = cut;
        }
        pieces.push_back(rest);
    }
    line = std::move(pieces);
}

void CRoadCrossSection::CalcAreas() {
    areas.clear();
    auto& [first, second] = lines;
    if (first.empty() || second.empty()) return;
    // The sort must be stable: an upright step and the segment after it begin at the same x and
    // have to keep their order.
    for (auto& line : lines)
        std::stable_sort(line.begin(), line.end(),
                         [](const CGeLine& a, const CGeLine& b) { return a.start.x < b.start.x; });
    const double from = second.front().start.x, to = GetEnd(second);
    if (first.front().start.x > from || GetEnd(first) < to) return;

    // The order matters. Once the first line is cut at the ends of the second, whole pieces can be
    // dropped: a line from 0 to 10 against one from 2 to 8 keeps 2 to 8. Then the second is cut at
    // what remains.
    Split(first, GetStops(second));
    std::erase_if(first, [&](const CGeLine& s) { return s.start.x < from || s.end.x > to; });
    Split(second, GetStops(first));

    // What both have passed since they met, or since the start.
    std::vector<CGePoint> chains[2];
    bool met = false;
    const auto go = [&](std::vector<CGePoint>& chain, const CGePoint& to) {
        if (chain.empty() || chain.back() != to) chain.push_back(to);
    };
    // The second line may be a hair beside the place.
    const auto meet = [&](const CGePoint& at, const CGePoint& beside) {
        go(chains[1], beside);
        for (auto& chain : chains) go(chain, at);
        // The first meeting only starts the chains. What lies before it, or after the last one, is
        // not closed and gives no area.
        if (met) AddArea(chains[0], chains[1]);
        for (auto& chain : chains) chain.assign(1, at);
        go(chains[1], beside);
        met = true;
    };
    // Beside a steep bank, a hair to the side is more in height; beside a wall that would be anything.
    const auto is_same = [](double gap, const CGeLine& ground) {
        const CGePoint way = ground.end - ground.start;
        // On level ground 0.001 counts as touching, on a slope of 2 in 1 it is 0.003, and from 10
        // in 1 upwards 0.011. Upright ground is back at 0.001.
        return std::fabs(gap) <= Hair * (way.x > 0 ? 1 + std::min(std::fabs(way.y) / way.x, 10.0) : 1);
    };
    bool touching = false;
    CGePoint end = first.front().start, other_end = second.front().start;
    for (auto a = first.begin(), b = second.begin();;) {
        // Where one of them steps straight up or down, the other one waits.
        const bool step = a != first.end() && a->start.x == a->end.x;
        const bool other_step = b != second.end() && b->start.x == b->end.x;
        if (step == other_step) {
            if (a == first.end() || b == second.end()) break;
            if (a->start.x != b->start.x) {  // one of them has a gap
                // Moves on the line that lies behind until both begin at the same x again. The
                // chains are dropped, as no area may reach across a gap.
                ++(a->start.x < b->start.x ? a : b);
                for (auto& chain : chains) chain.clear();
                met = false;
                continue;
            }
        }
        // A waiting line stands in as a segment without length at its last end, so the heights
        // below are compared as usual.
        const CGeLine s = step || !other_step ? *a++ : CGeLine(end, end);
        const CGeLine t = other_step || !step ? *b++ : CGeLine(other_end, other_end);
        end = s.end;
        other_end = t.end;

        const double before = t.start.y - s.start.y, behind = t.end.y - s.end.y;
        if (chains[0].empty()) {
            touching = is_same(before, s);
            if (touching) meet(s.start, t.start);
            go(chains[0], s.start);
            go(chains[1], t.start);
        }
        const bool touched = std::exchange(touching, is_same(behind, s));
        if (touching) {
            meet(s.end, t.end);
            continue;
        }
        // After touching, the sign of the gap at the start is mere rounding and must not count as
        // a crossing. Otherwise a gap of 2 before and -1 behind puts the crossing at 2/3 of the
        // segment.
        if (!touched && (before < 0) != (behind < 0)) {
            const CGePoint crossing = s.PointAt(before / (before - behind));
            meet(crossing, crossing);
        }
        go(chains[0], s.end);
        go(chains[1], t.end);
    }
}

void CRoadCrossSection::AddArea(const std::vector<CGePoint>& there, const std::vector<CGePoint>& back) {
    if (areas.size() == MaxAreas) return;
    CGeVertexList& area = areas.emplace_back();
    for (const CGePoint& p : there) area.AddVertex(p);
    // Both chains share their first and last point, so the way back leaves these out: of four
    // points it adds numbers 2 and 1.
    for (size_t i = back.size() - 1; i-- > 1;) area.AddVertex(back[i]);
}
