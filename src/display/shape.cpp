/*
 * Draws, measures and picks polylines and filled areas of one or more parts, whose points lie in
 * one array with the bends counted over all of it. Two walks cut this array into parts:
 * ForEachTrace gives the exact points and bends for extents and picking, ForEachShown gives points
 * thinned for the screen, which Draw and Fill pass on to the canvas. Both go through the bends
 * once, so these have to come in the order of the points. CalcExtents works from points, bends and
 * width, and has to run after they are set.
 */
#include "display/shape.h"

#include "display/canvas.h"
#include "display/linetype.h"
#include "geometry/vertices.h"

// A scale of 0, below 0 or NaN becomes 1.
CDispShape::CDispShape(CDispDbEnt* entity, CDispArena& arena, uint32_t point_count, uint32_t part_count, bool filled,
                       bool outline, const CDispLinetype* linetype, double scale)
    : CDispObj(DispShape, entity),
      linetype(linetype),
      linetype_scale(scale > 0 ? scale : 1),
      filled(filled),
      outline(outline),
      parts(arena, point_count, part_count) {}

void CDispShape::SetPoint(uint32_t index, const CGePoint& point) {
    if (index < parts.points.size()) parts.points[index] = point;
}

// The bends are copied, so the caller's vector may go away, but the arena has to outlive the
// shape. An empty list leaves earlier bends in place.
void CDispShape::SetBends(CDispArena& arena, const std::vector<GeBend>& all) {
    if (all.empty()) return;
    const std::span<GeBend> own(arena.MakeArray<GeBend>(all.size()), all.size());
    std::copy(all.begin(), all.end(), own.begin());
    bends = own;
}

template <class Visit>
void CDispShape::ForEachTrace(Visit visit) const {
    // One trace serves all parts, so a visitor must not hold on to it.
    CGeTrace trace;
    uint32_t offset = 0;
    auto bend = bends.begin();
    parts.ForEach([&](std::span<const CGePoint> part) {
        const auto end = offset + static_cast<uint32_t>(part.size());
        trace.points.assign(part.begin(), part.end());
        trace.bends.clear();
        // A trace counts from the first point of its part. With parts of 4 and 7 points, the bend
        // from 4 to 10 is left by the first part, as 4 < 4 fails, and reaches the second as 0 to
        // 6.
        for (; bend != bends.end() && bend->first < end; ++bend)
            trace.bends.push_back({bend->first - offset, bend->last - offset});
        offset = end;
        return part.empty() || visit(trace);
    });
}

static void AddExtents(std::span<const CGePoint> points, std::span<const GeBend> bends, CGeRect& box) {
    for (const CGePoint& p : points) box.AddPoint(p);
    // Neighbouring cubics share an end: a bend from 0 to 6 is read as points 0 to 3 and 3 to 6, so
    // its length has to be a multiple of 3.
    for (const GeBend& bend : bends)
        for (size_t i = bend.first; i < bend.last; i += 3) GeCubic(&points[i]).AddExtents(box);
}

void CDispShape::CalcExtents() {
    if (parts.points.empty()) return SetExtents({});
    CGeRect box(parts.points[0], parts.points[0]);
    AddExtents(parts.points, bends, box);
    // The box takes in both edges of a wide line, as a mitred corner lies farther out than half
    // the width.
    if (width > 0)
        ForEachTrace([&](const CGeTrace& trace) {
            CGeTrace side;
            for (const double half : {width / 2, -width / 2}) {
                trace.GetParallel(half, side);
                AddExtents(side.points, side.bends, box);
            }
            return true;
        });
    SetExtents(box);
}

namespace {

/// The points of a line that can be told apart on the screen: the first, the last, and each that lies more than three
/// pixels of way behind the one before. Bends are followed exactly.
class Thinner {
public:
    Thinner(const CDispCanvas& canvas, double width, bool patterned)
        : most(3 * canvas.GetUnitsPerPixel()),
          patterned(patterned),
          sight{0.25 * canvas.GetUnitsPerPixel(), canvas.GetVisibleBox(), width / 2} {
        // Wide pens and lines reach into the picture from outside.
        sight.box.Scale(1.2, true);
        sight.box =
            CGeRect(sight.box.xmin - width, sight.box.ymin - width, sight.box.xmax + width, sight.box.ymax + width);
    }

    const std::vector<CGePoint>& ThinOut(std::span<const CGePoint> line) {
        kept.assign(1, line.front());
        AddStraight(line);
        return kept;
    }
    // Straight stretches and bends take turns, each beginning at the point where the last one
    // ended; the + 1 takes in that shared point. Between the bends 0 to 3 and 3 to 6 the stretch
    // is a single point, and AddStraight adds nothing.
    const std::vector<CGePoint>& ThinOut(std::span<const CGePoint> line, std::span<const GeBend> bends, size_t offset) {
        kept.assign(1, line.front());
        size_t from = 0;
        for (const GeBend& bend : bends) {
            const size_t first = bend.first - offset, last = bend.last - offset;
            AddStraight(line.subspan(from, first - from + 1));
            AddBend(line.subspan(first, last - first + 1));
            from = last;
        }
        AddStraight(line.subspan(from));
        return kept;
    }

private:
    const double most;
    const bool patterned;
    GeSight sight;
    // One buffer for every Thinner: what ThinOut returns holds only until the next call.
    static inline std::vector<CGePoint> kept;

    /// These begin where the line has ended.
    void AddStraight(std::span<const CGePoint> line) {
        if (line.size() < 2) return;
        double way = 0;
        // With `most` at 3 and points at 0, 2, 4, 5 and 9 along a line, 2 is passed over, 4 is
        // kept as the way has grown to 4, 5 is passed over, and 9 is kept as the end.
        for (size_t i = 1; i + 1 < line.size(); ++i) {
            way += GeDistance(line[i - 1], line[i]);
            if (way <= most) continue;
            kept.push_back(line[i]);
            way = 0;
        }
        kept.push_back(line.back());
    }
    void AddBend(std::span<const CGePoint> bend) {
        // What has been passed over since the last point, and how much of a chord that takes.
        double way = 0, chords = 0;
        for (size_t i = 0; i + 3 < bend.size(); i += 3) {
            const GeCubic cubic(&bend[i]);
            const double needed = cubic.CountChords(sight), length = GeDistance(bend[i], bend[i + 3]);
            // Short cubics are gathered into one chord until the next would make it too long or
            // too coarse; then the chord ends where that cubic begins. A cubic that is over a
            // limit by itself also passes this test, so nothing is pending when it is flattened.
            if (way > 0 && (chords + needed > 1 || way + length > most)) {
                kept.push_back(bend[i]);
                way = chords = 0;
            }
            if (needed > 1 || length > most) {
                // If flattening added a single point, the two inner points go in before it: the
                // way through them is at least as long as the bare chord.
                const size_t before = kept.size();
                cubic.Flatten(sight, kept);
                // A pattern has to know how long the way out of sight is.
                if (patterned && kept.size() == before + 1) kept.insert(kept.end() - 1, {bend[i + 1], bend[i + 2]});
            } else {
                way += length;
                chords += needed;
            }
        }
        if (way > 0) kept.push_back(bend.back());
    }
};

}  // namespace

/// Calls `visit(points)` for each part as it is drawn, until one answers false.
template <class Visit>
void CDispShape::ForEachShown(const CDispCanvas& canvas, double shown_width, bool patterned, Visit visit) const {
    Thinner thinner(canvas, shown_width, patterned);
    size_t offset = 0;
    auto bend = bends.begin();
    parts.ForEach([&](std::span<const CGePoint> part) {
        // Such a part ends the whole walk, so the parts after it are not drawn either.
        if (part.size() < 2) return false;
        const auto first = bend;
        const size_t end = offset + part.size();
        while (bend != bends.end() && bend->first < end) ++bend;
        // The bends from `first` up to `bend` are those of this part. They still count from the
        // start of the shape, hence the offset.
        const auto& kept = first == bend ? thinner.ThinOut(part) : thinner.ThinOut(part, {first, bend}, offset);
        offset = end;
        return visit(kept);
    });
}

void CDispShape::Fill(const CDispCanvas& canvas) const {
    BeginPath(canvas.dc);
    size_t whole = 0;
    ForEachShown(canvas, 0, false, [&](const std::vector<CGePoint>& kept) {
        canvas.AddToPath(kept.data(), kept.size());
        return ++whole > 0;
    });
    // An area is painted only with all its parts, since a missing one could be a hole. Otherwise
    // the path is still ended, or the device context would go on collecting what is drawn next.
    if (whole && whole == parts.sizes.size())
        canvas.PaintPath(outline);
    else
        EndPath(canvas.dc);
}

void CDispShape::Draw(const CDispCanvas& canvas) const {
    if (filled && canvas.ShowsFills()) return Fill(canvas);

    const double units = canvas.GetUnitsPerPixel();
    const bool patterned = linetype && canvas.ShowsLinetypes() && linetype->IsVisible(linetype_scale, units);
    // A width of 0.5 at 0.25 units per pixel makes 2 pixels and is drawn as a band; at 0.5 units
    // it makes 1 and becomes a plain line. While dragging or panning, lines are always plain.
    const bool has_width = canvas.pass != DispPass::Drag && !canvas.IsPanning() && width / units > 1.75;
    const double shown_width = has_width ? width : 0;
    ForEachShown(canvas, shown_width, patterned, [&](const std::vector<CGePoint>& kept) {
        if (patterned)
            CDispPatternWalk(*linetype, canvas, linetype_scale, shown_width).Draw(kept);
        else if (has_width)
            canvas.FillBand(kept.data(), kept.size(), width);
        else
            canvas.DrawPolyline(kept.data(), kept.size(), false);
        return true;
    });
}

bool CDispShape::AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const {
    const auto any = [&](std::span<const CGePoint> line) {
        for (size_t i = 1; i < line.size(); ++i)
            if (test({line[i - 1], line[i]})) return true;
        // A lone point is tested as a line without length.
        return line.size() == 1 && test({line[0], line[0]});
    };
    bool hit = false;
    // Without bends and width the stored points are the line itself and need no copy.
    if (bends.empty() && !(width > 0)) {
        parts.ForEach([&](std::span<const CGePoint> part) {
            hit = any(part);
            return !hit && part.size() > 1;
        });
        return hit;
    }
    const GeSight sight = GeSight::Near(near, 0.25 * picture.units_per_pixel);
    std::vector<CGePoint> line;
    ForEachTrace([&](const CGeTrace& trace) {
        trace.Flatten(sight, line);
        hit = any(line);
        CGeTrace side;
        // The edges of a wide line can be hit as well as its middle. They are worked out only if
        // nothing has been hit so far.
        for (const double half : {width / 2, -width / 2}) {
            if (hit || !(width > 0)) break;
            trace.GetParallel(half, side);
            side.Flatten(sight, line);
            hit = any(line);
        }
        return !hit && trace.points.size() > 1;
    });
    return hit;
}

// Only the stored points count: bends are not flattened and the width is left out. A shape without
// points is never inside.
bool CDispShape::InsideRegion(const CGeVertexList& polygon) const {
    for (const CGePoint& p : parts.points)
        if (!polygon.ClassifyPoint(p)) return false;
    return !parts.points.empty();
}

bool CDispShape::HitPoint(const CGePoint& point) const {
    // The smallest closed part is a triangle with its first point repeated at the end.
    if (parts.points.size() < 4) return false;
    // What lies inside an odd number of closed parts is not in one of their holes.
    bool inside = false;
    // A curve has to be exact only where it passes the point.
    const GeSight sight{1e-6 * size, {point, point}};
    std::vector<CGePoint> line;
    ForEachTrace([&](const CGeTrace& trace) {
        // Open parts enclose nothing and are passed over, without ending the walk.
        if (trace.points.size() < 4 || !GeIsNearPoint(trace.points.front(), trace.points.back(), GeTolerance))
            return true;
        trace.Flatten(sight, line);
        CGeVertexList area;
        // The last point repeats the first and is left out.
        area.SetPoints(line.data(), line.size() - 1, true);
        if (area.ClassifyPoint(point) == CGeVertexList::Inside) inside = !inside;
        return true;
    });
    return inside;
}
