/*
 * Turns the stored points of a glyph into strokes and places them in the drawing. GetOutline
 * resolves curves and keeps the result for each number of segments; BuildStroke takes one stroke
 * of it and maps its points through the axes of the placement. The other methods of the placement
 * work out where the next character begins and where the lines above and below run, in the same
 * text heights.
 */
#include "fonts/glyph.h"

#include "geometry/spline.h"

#include <numeric>

const QmGlyph& QmGlyph::GetDefaultBox() {
    static const QmGlyph box = [] {
        QmGlyph glyph;
        // A single stroke that goes around the outer edge and then around the inner one.
        glyph.points = {{0, 0},      {0, 1},       {0.8, 1},     {0.8, 0},     {0.1, 0},
                        {0.1, 0.05}, {0.75, 0.05}, {0.75, 0.95}, {0.05, 0.95}, {0.05, 0}};
        glyph.strokes = {10};
        glyph.width = 0.8;
        glyph.advance = 0.9;
        return glyph;
    }();
    return box;
}

bool QmGlyph::HasShapeOf(const QmGlyph& other) const {
    return points == other.points && pens == other.pens && strokes == other.strokes && width == other.width &&
           advance == other.advance && name == other.name;
}

uint32_t QmGlyph::GetMemSize() const {
    const size_t text = name.empty() ? 0 : 2 * (name.size() + 1);
    // The default box, with 10 points, one stroke and no name, comes to 170 + 4 + 32 = 206.
    return static_cast<uint32_t>(points.size() * 17 + strokes.size() * 4 + 32 + text);
}

/// The outline through the points, where curves run between the control points among them.
static std::vector<CGePoint> Flatten(std::span<const CGePoint> points, std::span<const uint8_t> pens, int segments) {
    // A run reaches from one point on the outline to the next, with the control points between
    // them. There has to be at least one point.
    std::vector<CGePoint> outline, run{points[0]};
    CGePoint start = points[0];
    for (size_t i = 1; i < points.size(); ++i) {
        run.push_back(points[i]);
        // The last point ends its run even if it is marked as a control point, so nothing is left
        // over.
        const bool is_control = !pens[i] && i + 1 < points.size();
        if (is_control) continue;
        // Each run adds its start but not its end, which is the start of the next one.
        if (run.size() == 2) {
            outline.push_back(start);
        } else if (segments <= 1) {
            outline.push_back(run[0]);
            // Without pieces to spare, a curve is reduced to the points it passes between its
            // controls: a run P, A, B, Q gives P and the middle of A and B.
            for (size_t k = 1; k + 2 < run.size(); ++k) outline.push_back(GeMidPoint(run[k], run[k + 1]));
        } else {
            GeQuadSplinePoints(run, segments, outline);
            // The end of the curve comes again as the start of the next run.
            outline.pop_back();
        }
        start = points[i];
        run = {start};
    }
    // The end is left out when it meets the first point, as BuildStroke closes the stroke anyway.
    if (outline.empty() || !GeIsNearPoint(start, outline[0], 0.0001)) outline.push_back(start);
    return outline;
}

QmGlyph::Outline QmGlyph::GetOutline(int segments) const {
    if (pens.empty()) return {points, strokes};
    // The spans returned point into this map, whose nodes stay in place when other numbers of
    // segments are added. Points changed after the first call would not show up.
    const auto [found, is_new] = resolved.try_emplace(segments);
    Resolved& outline = found->second;
    if (is_new) {
        size_t from = 0;
        for (const uint32_t count : strokes) {
            const size_t before = outline.points.size();
            if (count > 1) {
                const auto stroke = Flatten({&points[from], count}, {&pens[from], count}, segments);
                outline.points.insert(outline.points.end(), stroke.begin(), stroke.end());
            }
            // A stroke of one point or none gets the size 0 but keeps its entry, so the indexes
            // still agree with strokes.
            outline.sizes.push_back(static_cast<uint32_t>(outline.points.size() - before));
            from += count;
        }
    }
    return {outline.points, outline.sizes};
}

/* In the drawing. */

QmTextAxes QmTextPlacement::GetAxes() const {
    // Height 2 and width factor 0.5 give an along of (1, 0) and an up of (0, 2) without slant or
    // rotation; backward turns the first into (-1, 0).
    const double width = backward ? -height * width_factor : height * width_factor;
    const double lean = backward ? -height * std::tan(oblique) : height * std::tan(oblique);
    const QmTextAxes flat{{width, 0}, {lean, upside_down ? -height : height}};
    return rotation == 0 ? flat
                         : QmTextAxes{GeRotatedPoint({}, flat.along, rotation), GeRotatedPoint({}, flat.up, rotation)};
}

bool QmTextPlacement::BuildStroke(const QmGlyph& glyph, size_t index, int segments, CGeVertexList& stroke) const {
    stroke.Clear();
    const QmTextAxes axes = GetAxes();
    if (segments == 0) {
        if (index) return false;
        for (const CGePoint& corner :
             {CGePoint(0, 0), CGePoint(0, 1), CGePoint(glyph.width, 1), CGePoint(glyph.width, 0)})
            stroke.AddVertex(axes.Map(origin, corner));
        return stroke.closed = true;
    }
    const QmGlyph::Outline outline = glyph.GetOutline(segments);
    if (index >= outline.sizes.size()) return false;
    const auto size = outline.sizes.begin() + static_cast<ptrdiff_t>(index);
    // The strokes lie one after the other: with sizes 4, 3 and 5, the one of index 2 starts at
    // point 7.
    const size_t from = std::accumulate(outline.sizes.begin(), size, size_t{0});
    for (const CGePoint& p : outline.points.subspan(from, *size)) stroke.AddVertex(axes.Map(origin, p));
    // Glyphs without pens consist of open pen strokes, which must not get a line back to their
    // start.
    stroke.closed = !glyph.pens.empty() && stroke.GetCount() > 2;
    return true;
}

CGePoint QmTextPlacement::MoveAlong(double distance) const {
    return GePolarPoint(origin, rotation, backward ? -distance : distance);
}

CGePoint QmTextPlacement::GetNextOrigin(const QmGlyph& glyph) const {
    // Height 2, width factor 0.5, advance 0.9 and spacing 0.1 move the origin by 1.
    return MoveAlong(height * width_factor * (glyph.advance + spacing));
}

CGeLine QmTextPlacement::GetRule(const QmGlyph& glyph, double at) const {
    // Upside down, the overline lands below the base line and the underline above it. At height 2
    // they are normally 2.4 above and 0.4 below.
    const double up = (upside_down ? -at : at) * height, length = height * width_factor * glyph.advance;
    const CGePoint start(origin.x, origin.y + up), end(origin.x + (backward ? -length : length), origin.y + up);
    return {GeRotatedPoint(origin, start, rotation), GeRotatedPoint(origin, end, rotation)};
}

CGeLine QmTextPlacement::GetOverline(const QmGlyph& glyph) const { return GetRule(glyph, 1.2); }
CGeLine QmTextPlacement::GetUnderline(const QmGlyph& glyph) const { return GetRule(glyph, -0.2); }
