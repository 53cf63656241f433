#include "fonts/glyph.h"

#include "geometry/spline.h"

#include <numeric>

const QmGlyph& QmGlyph::GetDefaultBox() {
    static const QmGlyph box{.points = {{0, 0}, {0, 1}, {0.8, 1}, {0.8, 0}, {0.1, 0}, {0.1, 0.05}, {0.75, 0.05}, {0.75, 0.95},
                                        {0.05, 0.95}, {0.05, 0}},
                             .pens = {},
                             .strokes = {10},
                             .width = 0.8,
                             .advance = 0.9,
                             .name = {}};
    return box;
}

uint32_t QmGlyph::GetMemSize() const {
    const size_t text = name.empty() ? 0 : 2 * (name.size() + 1);
    return static_cast<uint32_t>(points.size() * 17 + strokes.size() * 4 + 32 + text);
}

/* In the drawing. */

CGePoint QmTextPlacement::Map(const CGePoint& p) const {
    const double up = p.y * height, along = p.x * height * width_factor + up * std::tan(oblique);
    const CGePoint flat(origin.x + (backward ? -along : along), origin.y + (upside_down ? -up : up));
    return rotation == 0 ? flat : GeRotatedPoint(origin, flat, rotation);
}

/// The outline through the points, where curves run between the control points among them.
static std::vector<CGePoint> Flatten(std::span<const CGePoint> points, std::span<const uint8_t> pens, int segments) {
    std::vector<CGePoint> outline, run{points[0]};
    CGePoint start = points[0];
    for (size_t i = 1; i < points.size(); ++i) {
        run.push_back(points[i]);
        const bool is_control = !pens[i] && i + 1 < points.size();
        if (is_control) continue;
        if (run.size() == 2) {
            outline.push_back(start);
        } else if (segments <= 1) {
            outline.push_back(run[0]);
            for (size_t k = 1; k + 2 < run.size(); ++k) outline.push_back(GeMidPoint(run[k], run[k + 1]));
        } else {
            GeQuadSplinePoints(run, segments, outline);
            outline.pop_back();
        }
        start = points[i];
        run = {start};
    }
    if (outline.empty() || !GeIsNearPoint(start, outline[0], 0.0001)) outline.push_back(start);
    return outline;
}

bool QmTextPlacement::BuildStroke(const QmGlyph& glyph, size_t index, int segments, CGeVertexList& stroke) const {
    stroke.Clear();
    if (segments == 0) {
        if (index) return false;
        for (const CGePoint& corner : {CGePoint(0, 0), CGePoint(0, 1), CGePoint(glyph.width, 1), CGePoint(glyph.width, 0)})
            stroke.AddVertex(Map(corner));
        return stroke.closed = true;
    }
    if (index >= glyph.strokes.size()) return false;
    const size_t from = std::accumulate(glyph.strokes.begin(), glyph.strokes.begin() + static_cast<ptrdiff_t>(index), size_t{0});
    const std::span<const CGePoint> points(glyph.points.data() + from, glyph.strokes[index]);
    if (glyph.pens.empty()) {
        for (const CGePoint& p : points) stroke.AddVertex(Map(p));
        return true;
    }
    if (points.size() < 2) return true;
    for (const CGePoint& p : Flatten(points, {glyph.pens.data() + from, points.size()}, segments)) stroke.AddVertex(Map(p));
    stroke.closed = stroke.GetCount() > 2;
    return true;
}

CGePoint QmTextPlacement::MoveAlong(double distance) const { return GePolarPoint(origin, rotation, backward ? -distance : distance); }

CGePoint QmTextPlacement::GetNextOrigin(const QmGlyph& glyph) const {
    return MoveAlong(height * width_factor * (glyph.advance + spacing));
}

CGePoint QmTextPlacement::GetCellEnd(const QmGlyph& glyph) const { return MoveAlong(height * width_factor * glyph.width); }

CGeLine QmTextPlacement::GetRule(const QmGlyph& glyph, double at) const {
    const double up = (upside_down ? -at : at) * height, length = height * width_factor * glyph.advance;
    const CGePoint start(origin.x, origin.y + up), end(origin.x + (backward ? -length : length), origin.y + up);
    return {GeRotatedPoint(origin, start, rotation), GeRotatedPoint(origin, end, rotation)};
}

CGeLine QmTextPlacement::GetOverline(const QmGlyph& glyph) const { return GetRule(glyph, 1.2); }
CGeLine QmTextPlacement::GetUnderline(const QmGlyph& glyph) const { return GetRule(glyph, -0.2); }
