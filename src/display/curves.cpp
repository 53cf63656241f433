#include "display/curves.h"

#include "display/canvas.h"
#include "display/linetype.h"
#include "geometry/vertices.h"

/// The more pixels a curve takes, the more points it gets.
static int CountForFullTurn(double diameter) {
    static constexpr struct {
        double below;
        int points;
    } steps[] = {{16, 8}, {80, 16}, {300, 32}, {1500, 120}};
    for (const auto& step : steps)
        if (diameter < step.below) return step.points;
    return 360;
}

void CDispCurve::Draw(const CDispCanvas& canvas) const {
    const double units = canvas.GetUnitsPerPixel();
    int count = CountPoints(CountForFullTurn(2 * GetRadius() / units));
    if (canvas.IsPanning() && canvas.settings.low_resolution_pan && count > 16) count = count / 2 + 1;
    static std::vector<CGePoint> points;
    GetOutline(count, points);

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

bool CDispCurve::HitFence(const CGeVertexList& polygon) const {
    std::vector<CGePoint> points;
    GetOutline(90, points);
    for (size_t i = 1; i < points.size(); ++i)
        if (polygon.SegmentCrosses({points[i - 1], points[i]})) return true;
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
