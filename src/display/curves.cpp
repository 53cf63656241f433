#include "display/curves.h"

#include "display/canvas.h"
#include "display/linetype.h"
#include "geometry/vertices.h"

/// No chord may be seen beside its arc: it stays within a quarter of a pixel.
constexpr double Allowed = 0.25;

/// Enough points for a curve that takes so many pixels; one larger still is refined where it is in sight.
static int CountForFullTurn(double diameter) {
    static constexpr struct {
        double below;
        int points;
    } steps[] = {{6.5, 8}, {26, 16}, {103, 32}, {415, 64}, {1660, 128}};
    for (const auto& step : steps)
        if (diameter < step.below) return step.points;
    return 360;
}

/// How far a chord is from its arc at the most.
static double GetRise(double radius, double chord) {
    const double half = chord / 2;
    return half < radius ? half * half / (radius + std::sqrt(radius * radius - half * half)) : radius;
}

/// Puts more points on a large curve where it is in sight, until no chord is seen to be off.
void CDispCurve::Refine(const CDispCanvas& canvas, std::vector<CGePoint>& points) const {
    const CGeCircle circle = GetCircle();
    const double allowed = Allowed * canvas.GetUnitsPerPixel();
    CGeRect picture = canvas.GetVisibleBox();
    picture.Scale(1.2, true);  // wide pens reach into it from outside
    static std::vector<CGePoint> fine;
    fine.clear();
    // `longest` ends it where points are too far out to come any closer.
    const auto add = [&](auto& again, const CGePoint& from, const CGePoint& to, double longest) -> void {
        const double chord = GeDistance(from, to), rise = GetRise(circle.radius, chord);
        CGeRect reach(from, to);
        reach = CGeRect(reach.xmin - rise, reach.ymin - rise, reach.xmax + rise, reach.ymax + rise);
        if (rise > allowed && chord < longest && picture.Overlaps(reach)) {
            const CGePoint middle = (from + to) * 0.5, top = middle + GeUnitDirection(circle.center, middle) * rise;
            again(again, from, top, 0.6 * chord);
            again(again, top, to, 0.6 * chord);
        } else {
            fine.push_back(to);
        }
    };
    fine.push_back(points[0]);
    for (size_t i = 1; i < points.size(); ++i) {
        // The straight sides of a sector.
        if (points[i] == circle.center || points[i - 1] == circle.center)
            fine.push_back(points[i]);
        else
            add(add, points[i - 1], points[i], HUGE_VAL);
    }
    points.swap(fine);
}

void CDispCurve::Draw(const CDispCanvas& canvas) const {
    const double units = canvas.GetUnitsPerPixel(), radius = GetCircle().radius;
    int count = CountPoints(CountForFullTurn(2 * radius / units));
    const bool rough = canvas.IsPanning() && canvas.settings.low_resolution_pan;
    if (rough && count > 16) count = count / 2 + 1;
    static std::vector<CGePoint> points;
    GetOutline(count, points);
    if (!rough && GetRise(radius, radius * TwoPi / 360) > Allowed * units) Refine(canvas, points);

    if (filled && canvas.ShowsFills()) {
        BeginPath(canvas.dc);
        canvas.AddToPath(points.data(), points.size());
        canvas.PaintPath(outline);
    }
    if (linetype && canvas.ShowsLinetypes() && linetype->IsVisible(linetype_scale, units))
        CDispPatternWalk(*linetype, canvas, linetype_scale, 0).Draw(points);
    else
        canvas.DrawPolyline(points.data(), points.size(), false);
}

/// For tests against a polygon.
static CGeVertexList Flatten(const std::vector<CGePoint>& points) {
    CGeVertexList list;
    list.SetPoints(points.data(), points.size(), false);
    return list;
}

bool CDispCurve::AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const {
    std::vector<CGePoint> points;
    GetOutline(90, points);
    for (size_t i = 1; i < points.size(); ++i)
        if (test({points[i - 1], points[i]})) return true;
    return false;
}

bool CDispCurve::InsideRegion(const CGeVertexList& polygon) const {
    std::vector<CGePoint> points;
    GetOutline(90, points);
    return polygon.ContainsList(Flatten(points));
}

void CDispCircle::GetOutline(int count, std::vector<CGePoint>& points) const {
    GetPoints(count, points);
    points.push_back(points.front());
}

int CDispArc::CountPoints(int full_turn) const {
    const int count = static_cast<int>(std::fabs(sweep) / TwoPi * full_turn + 1.8);
    return count < 10 ? count + 2 : count;
}

void CDispArc::GetOutline(int count, std::vector<CGePoint>& points) const {
    GetPoints(count + sector, points);
    if (sector) points.push_back(points.front());
}
