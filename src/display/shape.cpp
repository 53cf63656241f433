#include "display/shape.h"

#include "display/canvas.h"
#include "display/linetype.h"
#include "geometry/vertices.h"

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

void CDispShape::CalcExtents() {
    if (parts.points.empty()) return SetExtents({});
    CGeRect box(parts.points[0], parts.points[0]);
    for (const CGePoint& p : parts.points) box.AddPoint(p);
    SetExtents(box);
}

/// The points of a part that can be told apart on the screen: the first, the last, and each that lies more than three
/// pixels of way behind the one before.
static const std::vector<CGePoint>& ThinOut(std::span<const CGePoint> part, double units_per_pixel) {
    static std::vector<CGePoint> kept;
    kept.assign(1, part.front());
    double way = 0;
    for (size_t i = 1; i + 1 < part.size(); ++i) {
        way += GeDistance(part[i - 1], part[i]);
        if (way / units_per_pixel <= 3) continue;
        kept.push_back(part[i]);
        way = 0;
    }
    kept.push_back(part.back());
    return kept;
}

void CDispShape::Fill(const CDispCanvas& canvas) const {
    BeginPath(canvas.dc);
    bool whole = !parts.points.empty();
    parts.ForEach([&](std::span<const CGePoint> part) {
        if (part.size() < 2) return whole = false;
        const auto& kept = ThinOut(part, canvas.GetUnitsPerPixel());
        canvas.AddToPath(kept.data(), kept.size());
        return true;
    });
    if (whole)
        canvas.PaintPath(outline);
    else
        EndPath(canvas.dc);
}

void CDispShape::Draw(const CDispCanvas& canvas) const {
    if (filled && canvas.ShowsFills()) return Fill(canvas);

    const double units = canvas.GetUnitsPerPixel();
    const bool patterned = linetype && canvas.ShowsLinetypes() && linetype->IsVisible(linetype_scale, units);
    const bool has_width = canvas.pass != DispPass::Drag && !canvas.IsPanning() && width / units > 1.75;
    parts.ForEach([&](std::span<const CGePoint> part) {
        if (part.size() < 2) return false;
        const auto& kept = ThinOut(part, units);
        if (patterned)
            CDispPatternWalk(*linetype, canvas, linetype_scale, has_width ? width : 0).Draw(kept);
        else if (has_width)
            canvas.FillBand(kept.data(), kept.size(), width);
        else
            canvas.DrawPolyline(kept.data(), kept.size(), false);
        return true;
    });
}

bool CDispShape::HitFence(const CGeVertexList& polygon) const {
    bool hit = false;
    parts.ForEach([&](std::span<const CGePoint> part) {
        for (size_t i = 1; i < part.size() && !hit; ++i) hit = polygon.SegmentCrosses({part[i - 1], part[i]});
        return !hit;
    });
    return hit;
}

bool CDispShape::HitRect(const CGeRect& box, const CDispTransform&) const {
    bool hit = false;
    parts.ForEach([&](std::span<const CGePoint> part) {
        if (part.size() < 2) {
            hit = part.size() == 1 && box.ContainsPoint(part[0]);
            return false;
        }
        for (size_t i = 1; i < part.size() && !hit; ++i) hit = GeSegmentCrossesRect({part[i - 1], part[i]}, box);
        return !hit;
    });
    return hit;
}

bool CDispShape::InsideRegion(const CGeVertexList& polygon) const {
    for (const CGePoint& p : parts.points)
        if (!polygon.ClassifyPoint(p)) return false;
    return !parts.points.empty();
}

bool CDispShape::HitPoint(const CGePoint& point) const {
    if (parts.points.size() < 4) return false;
    // What lies inside an odd number of closed parts is not in one of their holes.
    bool inside = false;
    parts.ForEach([&](std::span<const CGePoint> part) {
        if (part.size() < 4 || !GeIsNearPoint(part.front(), part.back(), GeTolerance)) return true;
        CGeVertexList outline;
        outline.SetPoints(part.data(), part.size() - 1, true);
        if (outline.ClassifyPoint(point) == CGeVertexList::Inside) inside = !inside;
        return true;
    });
    return inside;
}
