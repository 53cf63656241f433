/*
 * Works out the measures, outlines and changes of a rectangle that is held as a centre, two sides
 * along its own axes and an angle. Outlines are laid out unturned around the origin, then turned
 * and moved to the centre. Polyline, points and trace all start from the same corner vertices, so
 * that round and cut corners follow one rule.
 */
#include "geometry/rectangle.h"

#include "geometry/trace.h"

#include <algorithm>

/// Of a quarter of a circle, clockwise; hosts know it with these digits.
constexpr double QuarterBulge = -0.41421356;

double CGeRectangle::GetPerimeter() const {
    // What a corner saves of its two legs.
    const double saved = chamfer ? 2 - std::sqrt(2.0) : 2 - HalfPi;
    // Each sharp corner has two legs as long as the radius. At 10 by 6 with round corners of
    // radius 1 this gives 32 - 4 * 0.429, about 30.28.
    return 2 * (width + height) - 4 * radius * saved;
}

double CGeRectangle::GetArea() const {
    const double lost = chamfer ? 0.5 : 1 - HalfPi / 2;
    return width * height - 4 * radius * radius * lost;
}

std::vector<CGePlineVertex> CGeRectangle::GetOutline() const {
    const double w = width / 2, h = height / 2, r = radius, bulge = chamfer ? 0 : QuarterBulge;
    std::vector<CGePlineVertex> outline;
    if (r > 0)
        outline = {{{r - w, -h}, bulge}, {{-w, r - h}}, {{-w, h - r}, bulge}, {{r - w, h}},
                   {{w - r, h}, bulge},  {{w, h - r}},  {{w, r - h}, bulge},  {{w - r, -h}}};
    else
        outline = {{{-w, -h}}, {{-w, h}}, {{w, h}}, {{w, -h}}};
    for (CGePlineVertex& v : outline) v.point = center + GeRotatedPoint({}, v.point, angle);
    return outline;
}

CGePolyline CGeRectangle::GetPolyline() const {
    CGePolyline line;
    line.vertices = GetOutline();
    line.Set(PlineClosed, true);
    return line;
}

void CGeRectangle::GetPoints(int steps, std::vector<CGePoint>& points) const {
    points.clear();
    const std::vector<CGePlineVertex> outline = GetOutline();
    std::vector<CGePoint> corner;
    for (size_t i = 0; i < outline.size(); ++i) {
        points.push_back(outline[i].point);
        CGeArc arc;
        // The last vertex has the value 0, and that is tested before the vertex behind is read, so
        // the index stays in the list. Below 3 steps a round corner is only its chord.
        if (steps < 3 || outline[i].value == 0 ||
            !GeArcFromChordHeight(outline[i].point, outline[i + 1].point, outline[i].value, arc))
            continue;
        arc.GetPoints(steps, corner);
        // Both ends of the arc are vertices of the outline, which the loop adds itself.
        points.insert(points.end(), corner.begin() + 1, corner.end() - 1);
    }
    points.push_back(points.front());
}

void CGeRectangle::GetTrace(CGeTrace& trace) const {
    CGePolyline line;
    line.traits = PlineClosed;
    line.vertices = GetOutline();
    line.GetTrace(line.vertices, trace);
}

void CGeRectangle::GetKeyPoints(CGePoint (&points)[8]) const {
    const double w = width / 2, h = height / 2;
    const CGePoint own[] = {{-w, -h}, {-w, 0}, {-w, h}, {0, h}, {w, h}, {w, 0}, {w, -h}, {0, -h}};
    for (size_t i = 0; i < 8; ++i) points[i] = center + GeRotatedPoint({}, own[i], angle);
}

void CGeRectangle::SetRadius(double value) {
    radius = value > Smallest ? std::min(value, std::min(width, height) / 2) : 0;
}

void CGeRectangle::Scale(const CGePoint& base, double sx, double sy) {
    center.Scale(base, sx, sy);
    width *= std::fabs(sx);
    height *= std::fabs(sy);
    // The limit is taken from the sides as already scaled: 10 by 6 with radius 2, scaled by 0.2
    // and 1, ends with radius 1.
    radius = std::min(radius * std::fabs(sy), std::min(width, height) / 2);
    // One negative factor mirrors the rectangle; two make half a turn, which leaves it as it was.
    if ((sx < 0) != (sy < 0)) angle = GeWrapAngle(-angle);
}

bool CGeRectangle::Offset(double distance) {
    if (!(width + 2 * distance > 0) || !(height + 2 * distance > 0)) return false;
    width += 2 * distance;
    height += 2 * distance;
    // The slant of a corner moves as far as the sides do.
    if (radius > 0) radius = std::max(radius + (chamfer ? 2 - std::sqrt(2) : 1) * distance, 0.0);
    return true;
}
