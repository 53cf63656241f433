/*
 * Turns quadratic pieces, uniform B-splines and natural cubic splines into lists of points. Pieces
 * are sampled at even steps of their parameter and mostly leave out their end, so that the next
 * piece can begin there without a double point. The natural spline takes two passes: it first
 * solves for the second derivatives at all vertices together, then samples each chord on its own.
 */
#include "geometry/spline.h"

static CGePoint PointOnQuad(const CGePoint& start, const CGePoint& control, const CGePoint& end, double t) {
    const double s = 1 - t;
    return start * (s * s) + control * (2 * t * s) + end * (t * t);
}

/// The start and so many steps, without the end.
static void AddQuad(const CGePoint& start, const CGePoint& control, const CGePoint& end, int steps,
                    GeSplineBuffer& points) {
    points.push_back(start);
    for (int i = 1; i < steps; ++i) points.push_back(PointOnQuad(start, control, end, static_cast<double>(i) / steps));
}

bool GeAppendQuadBezier(const CGePoint& start, const CGePoint& control, const CGePoint& end, int count,
                        GeSplineBuffer& points) {
    constexpr size_t limit = 120;
    // Tested before anything is added, so a refusal leaves the list as it was. An empty list takes
    // 119 points, but not 120.
    if (count < 1 || points.size() + static_cast<size_t>(count) >= limit) return false;
    AddQuad(start, control, end, count, points);
    return true;
}

void GeQuadBezierPoints(const CGePoint& start, const CGePoint& control, const CGePoint& end, int count,
                        GeSplineBuffer& points) {
    // The count includes both ends: 5 gives the parameters 0, 0.25, 0.5 and 0.75, and then the end
    // itself.
    AddQuad(start, control, end, std::max(count, 2) - 1, points);
    points.push_back(end);
}

void GeQuadSplinePoints(std::span<const CGePoint> controls, int steps, GeSplineBuffer& points) {
    if (controls.size() < 2) return;
    if (controls.size() == 2 || steps <= 1) {
        points.insert(points.end(), controls.begin(), controls.end());
        return;
    }
    const size_t last = controls.size() - 1;
    CGePoint start = controls[0];
    for (size_t i = 1; i < last; ++i) {
        // Four controls make two pieces, which meet midway between the second and the third. With
        // 8 steps that is 16 points, and the last control makes 17.
        const CGePoint end = i + 1 == last ? controls[last] : GeMidPoint(controls[i], controls[i + 1]);
        AddQuad(start, controls[i], end, steps, points);
        start = end;
    }
    points.push_back(start);
}

void GeCubicBSplinePoints(const CGePoint (&controls)[4], int count, GeSplineBuffer& points) {
    const auto& [p0, p1, p2, p3] = controls;
    // The B-spline as a polynomial in t. Its start is a, a weighted mean of three controls, so the
    // curve passes near them and not through them. Controls at 0, 6, 12 and 18 give 6 + 6t.
    const CGePoint a = (p0 + p1 * 4 + p2) * (1 / 6.0), b = (p2 - p0) * 0.5, c = (p0 - p1 * 2 + p2) * 0.5;
    const CGePoint d = (p3 - p0 + (p1 - p2) * 3) * (1 / 6.0);
    for (int i = 0; i < count; ++i) {
        const double t = static_cast<double>(i) / count;
        points.push_back(a + (b + (c + d * t) * t) * t);
    }
}

/// The second derivatives of the spline at its points: 0 at both ends, and between them such that the slopes agree.
static std::vector<CGePoint> GetCurvatures(const std::vector<CGeVertex>& v, const std::vector<double>& chords) {
    std::vector<CGePoint> curvatures(v.size());
    std::vector<double> factors(v.size());
    const auto slope = [&](size_t i) { return (v[i + 1].point - v[i].point) * (1 / chords[i]); };
    for (size_t i = 1; i + 1 < v.size(); ++i) {
        const double before = chords[i - 1], behind = chords[i];
        // Elimination from the front in a system where each row ties a vertex to its two
        // neighbours. The zeros at index 0 serve as the row before the first. With chords above 0
        // the pivot stays larger than `before + 2 * behind`, so the divisions hold.
        const double pivot = 2 * (before + behind) - before * factors[i - 1];
        factors[i] = behind / pivot;
        curvatures[i] = ((slope(i) - slope(i - 1)) * 6 - curvatures[i - 1] * before) * (1 / pivot);
    }
    // Back substitution, from the last inner vertex to the first. It needs at least 2 vertices;
    // with just 2 it does nothing, and the curve is straight.
    for (size_t i = v.size() - 1; i-- > 1;) curvatures[i] = curvatures[i] - curvatures[i + 1] * factors[i];
    return curvatures;
}

void GeFitNaturalSpline(const CGeVertexList& through, int steps, CGeVertexList& curve) {
    // A copy, so that both arguments may be the same list, which is cleared next.
    const std::vector<CGeVertex> v = through.vertices;
    curve.Clear();
    if (v.size() < 2) return;
    std::vector<double> chords(v.size() - 1);
    for (size_t i = 0; i < chords.size(); ++i) {
        chords[i] = GeDistance(v[i].point, v[i + 1].point);
        // Vertices in the same place would otherwise make the slope a division by 0.
        if (chords[i] == 0) chords[i] = GeTolerance;
        if (!GeIsSize(chords[i])) return;
    }
    const std::vector<CGePoint> curvatures = GetCurvatures(v, chords);

    steps = std::max(steps, 1);
    curve.vertices.reserve(chords.size() * static_cast<size_t>(steps) + 1);
    curve.AddVertex(v[0].point);
    for (size_t i = 0; i < chords.size(); ++i) {
        const CGePoint &a = v[i].point, &b = v[i + 1].point;
        const double h = chords[i];
        for (int k = 1; k < steps; ++k) {
            // The straight way between the ends, and how far the curve leaves it.
            const double t = static_cast<double>(k) / steps, s = 1 - t;
            // Both terms vanish at t = 0 and t = 1, so the curve meets its vertices. For
            // curvatures of 1 and a chord of 2, the middle is off by -0.75 * 4 / 6 = -0.5.
            const CGePoint off = curvatures[i] * (s * s * s - s) + curvatures[i + 1] * (t * t * t - t);
            curve.AddVertex(a + (b - a) * t + off * (h * h / 6));
        }
        curve.AddVertex(b);
    }
}
