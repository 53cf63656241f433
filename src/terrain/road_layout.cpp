// road_layout.cpp: where a road runs, how it is drawn, and what lies how far along it.
#include "database/block.h"
#include "database/view.h"
#include "entities/outline.h"
#include "terrain/road_plan.h"

#include <algorithm>
#include <utility>

/* The curves, one after the other. */

double QmDbRPlan::GetTurn(size_t index) const {
    // The two ends of the road have a neighbour on one side only, so they do not turn.
    if (!IsInner(index)) return 0;
    return GeDeflectionAtVertex(vertices[index].point, vertices[index - 1].point, vertices[index + 1].point);
}

// Works in two passes, because a straight piece is what the curves at both its ends leave over, so
// all curves must be solved before any station is known. The result is kept until an edit clears
// is_laid_out.
void QmDbRPlan::Lay() const {
    layout = {};
    is_laid_out = true;
    auto& laid = layout.vertices;
    laid.resize(vertices.size());
    const auto refuse = [&](QmRPlanLayout::Vertex& v) {
        v.invalid = true;
        layout.valid = false;
    };
    for (size_t i = 1; i + 1 < laid.size(); ++i) {
        const QmRPlanVertex& v = vertices[i];
        const double turn = GetTurn(i);
        if (!GeTransCurveSolve(turn >= 0, laid[i].curve, std::fabs(turn), v.radius, v.clothoid1, v.clothoid2))
            refuse(laid[i]);
    }
    for (size_t i = 1; i < laid.size(); ++i) {
        // With vertices 100 apart and tangents of 30 and 20, a straight of 50 remains. Below zero
        // the two curves overlap, and both are marked, since either could be at fault.
        const double straight =
            GeDistance(vertices[i - 1].point, vertices[i].point) - laid[i - 1].curve.tangent2 - laid[i].curve.tangent1;
        if (straight < 0) {
            refuse(laid[i - 1]);
            refuse(laid[i]);
        }
        // The running length doubles as the station: after a straight of 50 and a curve of 40 from
        // the start of the road, station1 is 50, station2 is 90 and so is the length.
        laid[i].station1 = layout.length += straight;
        laid[i].station2 = layout.length += laid[i].curve.total_length;
    }
}

bool QmDbRPlan::HasCurve(size_t index) const {
    const QmRPlanLayout::Vertex& v = GetLayout().vertices[index];
    // A curve that does not fit counts as none, so the road is drawn with a plain corner there.
    return v.curve.radius > 0 && !v.invalid;
}

CGePoint QmDbRPlan::GetCurvePoint(size_t index, double along, double* direction) const {
    // Without a curve the answer is the vertex itself, whatever along is, with the direction of
    // the straight that leads to it. Callers pass -1 for the end of a curve.
    CGePoint point = vertices[index].point;
    if (HasCurve(index))
        GeTransCurvePoint(GetLayout().vertices[index].curve, point, GetDirectionTo(index), along, point, direction);
    else if (direction)
        *direction = GetDirectionTo(index);
    return point;
}

void QmDbRPlan::AddAxis(double per_radian, CGeTrace& axis) const {
    std::vector<CGePoint> curve;
    for (size_t i = 0; i < vertices.size(); ++i) {
        if (!HasCurve(i)) {
            axis.AddPoint(vertices[i].point);
            continue;
        }
        const CGeTransCurve& c = GetLayout().vertices[i].curve;
        axis.AddPoint(GetCurvePoint(i, 0));
        const struct {
            double from, length, angle;
        } parts[] = {{0, c.length1, c.spiral1},
                     {c.length1, c.arc_length, c.arc_angle},
                     {c.total_length - c.length2, c.length2, c.spiral2}};
        for (const auto& part : parts) {
            if (!(part.length > 0)) continue;
            // The count is a multiple of 3, at least 3, so that each cubic gets its three further
            // points. An angle of 0.2 at 57.3 per radian gives 11.5, a third of that rounds up to
            // 4, and so 12 steps.
            const int count = 3 * std::max(static_cast<int>(std::ceil(part.angle * per_radian / 3)), 1);
            // Begins at the last point already in the axis, so that the parts join without a gap.
            curve.assign(1, axis.points.back());
            for (int k = 1; k <= count; ++k) curve.push_back(GetCurvePoint(i, part.from + k * part.length / count));
            axis.AddCubics(curve);
        }
    }
}

/* Questions. */

bool QmDbRPlan::GetPlaceAt(double station, Place& place) const {
    constexpr double hair = 0.001;
    const auto& laid = GetLayout().vertices;
    const auto found =
        std::partition_point(laid.begin(), laid.end(), [&](auto& v) { return station >= v.station2 + hair; });
    // Vertex 0 has no straight before it, so a station at the very start is looked up on the way
    // to vertex 1.
    const size_t i = std::max<size_t>(static_cast<size_t>(found - laid.begin()), 1);
    // Written this way round, the test turns away a station that is no number as well as a
    // negative one.
    if (i >= laid.size() || !(station >= 0)) return false;
    const double from = laid[i].station1, to = laid[i].station2;
    if (station > from - hair) {
        // Within a hair of either end the place snaps to that end. For a curve from 50 to 90,
        // station 49.9995 gives 0 and 90.0005 gives 40.
        const double along = station - from < hair ? 0 : to - station < hair ? to - from : station - from;
        place.point = GetCurvePoint(i, along, &place.direction);
        place.side = vertices[i].radius == 0 ? 0 : GetTurn(i) > 0 ? 1 : -1;
    } else {
        // On the straight line before it.
        const CGeLine line(GetCurvePoint(i - 1, -1), GetCurvePoint(i, 0));
        place = {line.PointAtDistance(station - laid[i - 1].station2), GetDirectionTo(i), 0};
    }
    return true;
}

bool QmDbRPlan::GetNearest(const CGePoint& from, CGePoint& point, double& station, double& distance) const {
    const auto& laid = GetLayout().vertices;
    distance = HUGE_VAL;
    const auto offer = [&](const CGePoint& at, double there) {
        const double away = GeDistance(at, from);
        // At equal distance the earlier offer stays.
        if (!(away < distance)) return;
        point = at;
        station = there;
        distance = away;
    };
    for (size_t i = 1; i < laid.size(); ++i) {
        // The straights include the points where curves begin and end, so for the curves only
        // places in between need a search.
        const CGeLine line(GetCurvePoint(i - 1, -1), GetCurvePoint(i, 0));
        CGePoint foot;
        GeNearestPointOnSegment(line, from, &foot);
        offer(foot, laid[i - 1].station2 + GeDistance(line.start, foot));
        if (!HasCurve(i)) continue;
        // The place nearest to a curve lies neither ahead nor behind. Each piece turns by ten degrees at most.
        const CGeTransCurve& curve = laid[i].curve;
        const auto is_ahead = [&](double along) {
            double direction = 0;
            const CGePoint at = GetCurvePoint(i, along, &direction);
            return GeSignedDistAlong(from, at, direction) > 0;
        };
        // Length over radius is the turn in radians, and 18 / Pi makes tens of degrees of it. A
        // length of 100 at radius 50 gives 11.46, hence 12 pieces.
        const int count = static_cast<int>(curve.total_length / curve.radius * 18 / Pi) + 1;
        const double step = curve.total_length / count;
        bool was_ahead = is_ahead(0);
        for (int k = 0; k < count; ++k) {
            double low = k * step, high = low + step;
            const bool is_behind = !is_ahead(high);
            // The distance has a low point only where the place is ahead at the start of a piece
            // and behind at its end. The opposite change marks a farthest place and is passed
            // over.
            if (!std::exchange(was_ahead, !is_behind) || !is_behind) continue;
            // No place in the piece is nearer than its start by more than the piece is long, so a
            // hopeless one is skipped before the halving.
            if (GeDistance(GetCurvePoint(i, low), from) - step > distance) continue;
            for (int halved = 0; halved < 48; ++halved) {
                const double middle = (low + high) * 0.5;
                (is_ahead(middle) ? low : high) = middle;
            }
            offer(GetCurvePoint(i, low), laid[i].station1 + low);
        }
    }
    return layout.length != 0 && distance < HUGE_VAL;
}

size_t QmDbRPlan::FindVertexAt(const CGePoint& point, double half_size) const {
    CGeRect box;
    box.SetCenterHalf(point, half_size);
    const auto found =
        std::find_if(vertices.begin(), vertices.end(), [&](auto& v) { return box.ContainsPoint(v.point); });
    return found == vertices.end() ? None : static_cast<size_t>(found - vertices.begin());
}

size_t QmDbRPlan::FindStraightAt(const CGePoint& point, double tolerance, CGePoint& foot) const {
    constexpr double margin = 0.01;
    for (size_t i = 1; i < vertices.size(); ++i) {
        const CGeLine line(GetCurvePoint(i - 1, -1), GetCurvePoint(i, 0));
        const GeProjection on = GeProjectPointOnLine(line, point);
        // The ends of a straight do not count, which leaves them to the vertices. One shorter than
        // 0.02 is thus never found. The first match wins, even if a later one is nearer.
        if (!(on.distance < tolerance) || on.along <= margin || on.along >= line.GetLength() - margin) continue;
        foot = on.foot;
        return i - 1;
    }
    foot = {};
    return None;
}

/* The picture. */

void QmDbRPlan::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    CGeTrace& axis = EntOutline();
    // Asks for at least one step per degree of turn.
    AddAxis(180 / Pi, axis);
    if (!axis.points.empty()) EntShowOutline(*this, view, chain, axis, false);
    for (size_t i = 0; shows_markers && i < vertices.size(); ++i)
        if (HasCurve(i)) DrawMarkers(i, view, chain);
}

void QmDbRPlan::DrawMarkers(size_t index, CDorvaView& view, const CGeInsertLink* chain) {
    const CGeTransCurve& curve = GetLayout().vertices[index].curve;
    const auto draw = [&](const CGePoint& a, const CGePoint& b) {
        view.list.AddLine(this, GeTransformedPoint(chain, a), GeTransformedPoint(chain, b), true);
    };
    // Each runs across the road to the inside of the curve; where a straight line ends, with a foot on the other side.
    const auto mark = [&](double along, bool is_end) {
        double direction = 0;
        const CGePoint at = GetCurvePoint(index, along, &direction);
        const CGePoint u = GeDirFromAngle(direction),
                       inwards = CGePoint(-u.y, u.x) * (curve.left ? marker_size : -marker_size);
        if (!is_end) return draw(at + inwards * 0.5, at);
        const CGePoint foot = at - inwards * 0.2, half = u * (marker_size * 0.1);
        draw(at + inwards, foot);
        draw(foot - half, foot + half);
    };
    mark(0, true);
    // A spiral without length would put this mark on top of the one at the end.
    if (curve.length1 > 0) mark(curve.length1, false);
    if (curve.length2 > 0) mark(curve.total_length - curve.length2, false);
    mark(curve.total_length, true);
}
