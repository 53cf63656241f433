#include "display/shape.h"

#include "display/arena.h"
#include "display/linetype.h"
#include "display/list.h"
#include "geometry/vertices.h"

CDispShape::CDispShape(CDispDbEnt* entity, CDispArena& arena, uint32_t point_count, uint32_t part_count, bool filled,
                       bool outline, const CDispLinetype* linetype, double scale)
    : CDispObj(DispShape, entity),
      linetype(linetype),
      linetype_scale(scale > 0 ? scale : 1),
      filled(filled),
      outline(outline) {
    if (!point_count || !part_count) return;
    points = {arena.MakeArray<CGePoint>(point_count), point_count};
    parts = {arena.MakeArray<uint32_t>(part_count), part_count};
    if (part_count == 1) parts[0] = point_count;
}

void CDispShape::SetPoint(uint32_t index, const CGePoint& point) {
    if (index < points.size()) points[index] = point;
}

void CDispShape::SetPoints(const CGePoint* all, const uint32_t* sizes) {
    std::copy_n(all, points.size(), points.begin());
    std::copy_n(sizes, parts.size(), parts.begin());
}

template <class Visit>
void CDispShape::ForEachPart(Visit visit) const {
    size_t from = 0;
    for (const uint32_t size : parts) {
        const size_t count = std::min<size_t>(size, points.size() - from);
        if (!visit(std::span<const CGePoint>(points).subspan(from, count))) return;
        from += count;
    }
}

void CDispShape::CalcExtents() {
    if (points.empty()) return SetExtents({});
    CGeRect box(points[0], points[0]);
    for (const CGePoint& p : points) box.AddPoint(p);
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

void CDispShape::Fill(HDC dc, CDispList& list) const {
    BeginPath(dc);
    bool whole = !points.empty();
    ForEachPart([&](std::span<const CGePoint> part) {
        if (part.size() < 2) return whole = false;
        const auto& kept = ThinOut(part, list.GetUnitsPerPixel());
        list.AddToPath(dc, kept.data(), kept.size());
        return true;
    });
    EndPath(dc);
    if (!whole) return;
    if (outline || list.GetPass() != DispPass::Normal)
        StrokeAndFillPath(dc);
    else
        FillPath(dc);
}

void CDispShape::Draw(HDC dc, CDispList& list) {
    const double units = list.GetUnitsPerPixel();
    const bool dragging = list.GetPass() == DispPass::Drag, panning = !dragging && list.IsPanning();
    if (filled && !dragging && !(panning && !DrawSettings.pan_fills)) return Fill(dc, list);

    const bool patterned = linetype && !dragging && (!panning || DrawSettings.pan_linetypes) &&
                           linetype->IsVisible(linetype_scale, units);
    const double band = !dragging && !panning && width / units > 1.75 ? width : 0;
    ForEachPart([&](std::span<const CGePoint> part) {
        if (part.size() < 2) return false;
        const auto& kept = ThinOut(part, units);
        if (patterned) {
            CDispPatternWalk(*linetype, list, dc, linetype_scale, band).Draw(kept);
        } else if (band > 0) {
            list.FillBand(dc, kept.data(), kept.size(), band);
        } else {
            list.DrawPolyline(dc, kept.data(), kept.size(), false);
        }
        return true;
    });
}

bool CDispShape::HitFence(const CGeVertexList& polygon) const {
    bool hit = false;
    ForEachPart([&](std::span<const CGePoint> part) {
        for (size_t i = 1; i < part.size() && !hit; ++i) hit = polygon.SegmentCrosses({part[i - 1], part[i]});
        return !hit;
    });
    return hit;
}

bool CDispShape::HitRect(const CGeRect& box, const CDispList&) const {
    bool hit = false;
    ForEachPart([&](std::span<const CGePoint> part) {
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
    for (const CGePoint& p : points)
        if (!polygon.ClassifyPoint(p)) return false;
    return !points.empty();
}

bool CDispShape::HitPoint(const CGePoint& point) const {
    if (points.size() < 4) return false;
    // What lies inside an odd number of closed parts is not in one of their holes.
    bool inside = false;
    ForEachPart([&](std::span<const CGePoint> part) {
        if (part.size() < 4 || !GeIsNearPoint(part.front(), part.back(), GeTolerance)) return true;
        CGeVertexList outline;
        outline.SetPoints(part.data(), part.size() - 1, true);
        if (outline.ClassifyPoint(point) == CGeVertexList::Inside) inside = !inside;
        return true;
    });
    return inside;
}
