/*
 * Builds lines from straight and curved stretches, and flattens, offsets and measures them. The
 * adding methods append to one list of points, and record as bends the index ranges that are
 * cubics; bends stay in ascending order, and one may begin where the last ended. Readers walk both
 * lists side by side. Arcs go through AddEllipse, offsets take their directions from
 * GetNeighbours, and both searches for a place on the line share ForEachFoot.
 */
#include "geometry/trace.h"

#include "geometry/mitre.h"
#include "geometry/turn.h"

/* One cubic. */

CGePoint GeCubic::PointAt(double at) const {
    // Newton's form of the polynomial through four evenly spaced points. At 2 the twist drops out,
    // and `points[0] + 2 * step + bend` is exactly the third point.
    return points[0] + (step + (bend + twist * ((at - 2) / 3)) * ((at - 1) / 2)) * at;
}

CGePoint GeCubic::GetTangent(double at) const {
    // The derivative by the parameter, not a unit vector: a straight, even cubic of length 3 has a
    // tangent of length 1.
    return step + bend * (at - 0.5) + twist * ((3 * at * at - 6 * at + 2) / 6);
}

/// A chord is off by an eighth of the second derivative, times the square of the step.
static double CountChords(double bent, double allowed) { return std::sqrt(bent / (8 * allowed)); }

double GeCubic::GetBend(const GeSight& sight) const {
    // It changes evenly, so that it is largest at one of the ends.
    const CGePoint start = bend - twist, end = bend + twist * 2;
    const double bent = std::max(GeLength(start.x, start.y), GeLength(end.x, end.y));
    // Without a width the bend of the line itself is enough.
    if (sight.half_width == 0) return bent;
    const CGePoint way = points[3] - points[0];
    const double speed = (way.x * way.x + way.y * way.y) / 9;
    // Enough for the side of a line that is as wide as the picture.
    constexpr double most = 64;
    // The outer side bends more, by the half width times the curvature. With bent 2, half width 10
    // and speed 4 it is 2 * (1 + 5) = 12. Where a bent cubic ends at its start, speed is 0 and the
    // quotient infinite, and the limit takes over.
    return std::max(bent, std::min(bent * (1 + bent * sight.half_width / speed), most * most * sight.allowed));
}

double GeCubic::CountChords(const GeSight& sight) const { return 3 * ::CountChords(GetBend(sight), sight.allowed); }

void GeCubic::Flatten(const GeSight& sight, std::vector<CGePoint>& line) const {
    const double bent = GetBend(sight);
    // Points nearer to each other can't be told apart, unless the way between them leads there and back.
    const CGeRect all(points[0], points[3]);
    const double hair = 1e-15 * std::max({-all.xmin, -all.ymin, all.xmax, all.ymax});
    // Adds the points behind `start`, with `end`. The lambda gets itself as an argument in order
    // to call itself for smaller parts.
    const auto add = [&](auto& again, double from, double to, const CGePoint& start, const CGePoint& end) -> void {
        constexpr double most = 8;
        const double size = to - from, chords = size * ::CountChords(bent, sight.allowed),
                     rise = bent * size * size / 8;
        // The curve leaves its chord by no more than the rise, so this box holds all of the part.
        // If it misses the sight, one straight line will do.
        const CGeRect box(start, end), reach(box.xmin - rise, box.ymin - rise, box.xmax + rise, box.ymax + rise);
        // Written so that a count that is infinite or not a number also ends in one line, and not
        // in an endless division.
        if (!(chords > 1 && chords < HUGE_VAL) || !sight.box.Overlaps(reach) ||
            (rise <= hair && GeIsNearPoint(start, end, hair)))
            return line.push_back(end);
        // More than 8 chords are divided first, so that parts out of sight stay coarse. 20 chords
        // become 8 parts of 2.5, and each part in sight becomes 3 lines.
        const double count = std::min(std::ceil(chords), most);
        CGePoint last = start;
        for (double i = 1; i <= count; ++i) {
            const double before = from + size * (i - 1) / count, at = from + size * i / count;
            // The end is taken as given and not computed, so that neighbouring parts meet exactly.
            const CGePoint next = i < count ? PointAt(at) : end;
            chords > most ? again(again, before, at, last, next) : line.push_back(next);
            last = next;
        }
    };
    add(add, 0, 3, points[0], points[3]);
}

void GeCubic::AddExtents(CGeRect& box) const {
    const auto add = [&](double CGePoint::*axis) {
        // The derivative is a + b u + c u^2.
        const double a = step.*axis - bend.*axis / 2 + twist.*axis / 3, b = bend.*axis - twist.*axis,
                     c = twist.*axis / 2;
        // Adding the root with the sign of b avoids the loss of digits when both nearly cancel.
        // Without real roots, or with c = 0, a quotient is infinite or not a number, and the range
        // test below drops it.
        const double root = std::sqrt(b * b - 4 * a * c), q = -0.5 * (b + std::copysign(root, b));
        for (const double at : {q / c, a / q})
            if (at > 0 && at < 3) box.AddPoint(PointAt(at));
    };
    add(&CGePoint::x);
    add(&CGePoint::y);
}

/* Whole lines. */

void CGeTrace::AddCubics(std::span<const CGePoint> on_curve, bool smoothly) {
    if (!smoothly) AddPoint(on_curve.front());
    // The index of the start, whether AddPoint has just added it or found it there.
    const auto first = static_cast<uint32_t>(points.size() - 1);
    points.insert(points.end(), on_curve.begin() + 1, on_curve.end());
    if (!smoothly) bends.push_back({first, 0});
    // Going on smoothly only makes the last bend longer, so there must be one, and it must end at
    // the last point.
    bends.back().last = static_cast<uint32_t>(points.size() - 1);
}

void CGeTrace::AddEllipse(const CGePoint& center, const CGePoint& axis, const CGePoint& other, double from,
                          double sweep) {
    // Of so small a part a cubic differs by two billionths of the radius.
    constexpr double largest = Pi / 16, most = TwoPi / largest;
    // A quarter turn gives 8 cubics; the small deduction keeps rounding from making it 9. A sweep
    // of 0 still gets one.
    const int count = std::max(1, static_cast<int>(std::min(most, std::ceil(std::fabs(sweep) / largest - 1e-9))));
    // The usual length of the handles of a Bézier arc. One such arc is built on the unit circle
    // from angle 0, and then turned into place for each part.
    const double turn = sweep / count, reach = 4.0 / 3 * std::tan(turn / 4);
    const CGePoint end = GeDirFromAngle(turn),
                   controls[] = {{1, reach}, {end.x + reach * end.y, end.y - reach * end.x}};
    const auto get_third = [&](double a, double b, double c, double d) {
        return (CGePoint(1, 0) * a + controls[0] * b + controls[1] * c + end * d) * (1 / 27.0);
    };
    // Bends keep points on the curve, not handles, so the arc is evaluated at a third and two
    // thirds of its way.
    const CGePoint thirds[] = {get_third(8, 12, 6, 1), get_third(1, 6, 12, 8)};
    const auto place = [&](double x, double y) { return center + axis * x + other * y; };

    const CGePoint start = GeDirFromAngle(from), last = GeDirFromAngle(from + sweep);
    const CGePoint begin = place(start.x, start.y);
    // A point already within tolerance serves as the start and stays unchanged, so the line has no
    // tiny gap. After BeginPart there is none to share.
    if (points.size() == part || !GeIsNearPoint(points.back(), begin, GeTolerance)) points.push_back(begin);
    const size_t first = points.size() - 1;
    points.resize(first + 1 + 3 * static_cast<size_t>(count));
    // Taken only after the resize, which may move the points.
    CGePoint* const out = &points[first];
    GeTurn(from, turn, count, [&](int i, double x, double y) {
        if (i) out[3 * i] = place(x, y);
        for (int k = 0; k < 2; ++k)
            out[3 * i + k + 1] = place(x * thirds[k].x - y * thirds[k].y, y * thirds[k].x + x * thirds[k].y);
    });
    // A full turn repeats its first point exactly, because IsClosed compares without tolerance.
    points.back() = std::fabs(sweep) == TwoPi ? points[first] : place(last.x, last.y);
    bends.push_back({static_cast<uint32_t>(first), static_cast<uint32_t>(points.size() - 1)});
}

void CGeTrace::AddPiece(const CGePoint& start, const CGePoint& end, double bulge) {
    AddPoint(start);
    CGeArc arc;
    if (!GeArcFromChordHeight(start, end, bulge, arc)) return AddPoint(end);
    // The arc's own ends can lie a hair beside these.
    AddArc(arc);
    // With the exact end in place, the next piece that starts there adds no second point.
    points.back() = end;
}

void CGeTrace::GetNeighbours(std::vector<CGePoint>& before, std::vector<CGePoint>& after) const {
    before.resize(points.size());
    after.resize(points.size());
    for (size_t i = 1; i < points.size(); ++i) {
        before[i] = points[i - 1];
        after[i - 1] = points[i];
    }
    for (const GeBend& bend : bends)
        for (size_t i = bend.first; i < bend.last; i += 3) {
            const GeCubic cubic(&points[i]);
            for (size_t k = 0; k < 4; ++k) {
                const CGePoint along = cubic.GetTangent(static_cast<double>(k));
                // The first point of a cubic gets only a direction onward, and the last only one
                // back. So at the ends of a bend the other side still shows the straight line or
                // the next bend.
                if (k < 3) after[i + k] = points[i + k] + along;
                if (k > 0) before[i + k] = points[i + k] - along;
            }
        }
    // An open line leaves the outer two entries without meaning; GetParallel passes null for them.
    if (!IsClosed()) return;
    before.front() = before.back();
    after.back() = after.front();
}

bool GeIsCorner(const CGePoint& before, const CGePoint& at, const CGePoint& after) {
    const CGePoint in = at - before, out = after - at;
    constexpr double slight = 1e-3;
    // A turn of up to about a thousandth of a radian is no corner: from (1, 0) on to (1, 0.0005)
    // is none, to (1, 0.002) is one. Turning back always is, as the right side is then negative.
    return !(std::fabs(in.x * out.y - in.y * out.x) <= slight * (in.x * out.x + in.y * out.y));
}

void CGeTrace::GetParallel(double distance, CGeTrace& parallel) const {
    const bool closed = IsClosed();
    std::vector<CGePoint> before, after;
    GetNeighbours(before, after);
    // The result has to be another trace, since this one is still read below.
    parallel.Clear();
    auto bend = bends.begin();
    for (size_t i = 0; i < points.size(); ++i) {
        const bool comes = i || closed, goes = i + 1 < points.size() || closed;
        const auto add = [&](bool in, bool out) {
            parallel.points.push_back(
                GeOffsetVertexOneSide(in ? &before[i] : nullptr, points[i], out ? &after[i] : nullptr, distance));
            return static_cast<uint32_t>(parallel.points.size() - 1);
        };
        // A bend keeps its shape up to a corner, and goes straight on to where the lines meet.
        const bool corner = comes && goes && GeIsCorner(before[i], points[i], after[i]);
        const bool ends = bend != bends.end() && bend->last == i;
        if (ends) ++bend;
        // Looked up after the ended bend was passed, so that one point can end a bend and begin
        // the next.
        const bool begins = bend != bends.end() && bend->first == i;
        // A corner between two bends becomes three points: the end of the first, the mitre, and
        // the start of the second. Inner points of a bend give one each, so its length stays a
        // multiple of three.
        if (ends && corner) parallel.bends.back().last = add(true, false);
        uint32_t at = add(comes, goes);
        if (ends && !corner) parallel.bends.back().last = at;
        if (begins && corner) at = add(false, true);
        if (begins) parallel.bends.push_back({at, 0});
    }
}

// Calls `visit` for the places where the way from the point meets the line at a right angle, in
// the order of the line. There must be at least one point.
template <class Visit>
void CGeTrace::ForEachFoot(const CGePoint& from, double beyond, Visit visit) const {
    // How far the foot lies ahead of a place, or behind it, times the length of the tangent there.
    const auto ahead = [&](const CGePoint& at, const CGePoint& along) {
        return (from.x - at.x) * along.x + (from.y - at.y) * along.y;
    };
    const auto project = [&](const CGePoint& at, const CGePoint& along) {
        return at + along * (ahead(at, along) / (along.x * along.x + along.y * along.y));
    };
    CGePoint first, last;
    // Where a bend begins or ends without a corner, rounding may put the foot on neither side.
    const auto go_on = [&](const CGePoint& at, const CGePoint& along) {
        const double cosine = last.x * along.x + last.y * along.y, sine = last.x * along.y - last.y * along.x;
        if (std::fabs(sine) < 1e-6 * cosine && (ahead(at, last) > 0) != (ahead(at, along) > 0)) visit(at);
        if (!first.IsNonZero()) first = along;
    };
    auto bend = bends.begin();
    for (size_t i = 0; i + 1 < points.size();) {
        if (bend == bends.end() || bend->first != i) {
            const CGePoint along = points[i + 1] - points[i];
            go_on(points[i], along);
            // The foot lies on the segment when it is not behind its start and not ahead of its
            // end.
            if (ahead(points[i], along) >= 0 && ahead(points[i + 1], along) <= 0) visit(project(points[i], along));
            last = along;
            ++i;
            continue;
        }
        for (; i < bend->last; i += 3) {
            const GeCubic cubic(&points[i]);
            const auto is_ahead = [&](double at) { return ahead(cubic.PointAt(at), cubic.GetTangent(at)) > 0; };
            go_on(points[i], cubic.GetTangent(0));
            constexpr double step = 0.5;
            bool before = is_ahead(0);
            for (double at = step; at <= 3; at += step) {
                const bool here = is_ahead(at);
                // Between two samples with different signs there is a foot. Fifty halvings narrow
                // the half step to about 4e-16.
                if (here != before) {
                    double low = at - step, high = at;
                    for (int halved = 0; halved < 50; ++halved) {
                        const double middle = (low + high) / 2;
                        (is_ahead(middle) == before ? low : high) = middle;
                    }
                    visit(cubic.PointAt(low));
                }
                before = here;
            }
            last = cubic.GetTangent(3);
        }
        ++bend;
    }
    if (points.front() == points.back()) return go_on(points.front(), first);
    // The first tangent is negated, so that both directions lead outward and one test serves both
    // ends.
    for (const auto& [at, along] : {std::pair(points.front(), -first), std::pair(points.back(), last)}) {
        const CGePoint foot = project(at, along);
        if (ahead(at, along) > 0 && GeDistance(at, foot) <= beyond) visit(foot);
    }
}

CGePoint CGeTrace::GetNearest(const CGePoint& to) const {
    CGePoint nearest;
    double least = HUGE_VAL;
    const auto take = [&](const CGePoint& at) {
        const double distance = GeDistance(at, to);
        if (!(distance < least)) return;
        least = distance;
        nearest = at;
    };
    // The points are candidates too, since the nearest place can be a corner or an end, where no
    // right angle is needed.
    for (const CGePoint& p : points) take(p);
    ForEachFoot(to, 0, take);
    return nearest;
}

bool CGeTrace::GetFoot(const CGePoint& from, const CGePoint& near, double beyond, CGePoint& foot) const {
    double least = HUGE_VAL;
    ForEachFoot(from, beyond, [&](const CGePoint& at) {
        const double distance = GeDistance(at, near);
        // From a point of the line itself there is no way to it.
        if (GeDistance(at, from) <= 0.0001 || !(distance < least)) return;
        least = distance;
        foot = at;
    });
    // Still infinite when no foot was accepted; `foot` is then unchanged.
    return least < HUGE_VAL;
}

void CGeTrace::Flatten(const GeSight& sight, std::vector<CGePoint>& line) const {
    line.clear();
    size_t next = 0;
    for (const GeBend& bend : bends) {
        // From the first point not yet taken up to the start of the bend. Of 10 points with a bend
        // from 2 to 5, this copies 0 to 2, the cubic adds the way to 5, and 6 to 9 follow after
        // the loop. Where bends touch, the range is empty.
        line.insert(line.end(), points.begin() + static_cast<ptrdiff_t>(next), points.begin() + bend.first + 1);
        for (size_t i = bend.first; i < bend.last; i += 3) GeCubic(&points[i]).Flatten(sight, line);
        next = bend.last + 1;
    }
    line.insert(line.end(), points.begin() + static_cast<ptrdiff_t>(next), points.end());
}
