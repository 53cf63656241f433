// shape.h: polylines, outlines and areas of one or more parts.
#pragma once

#include "display/object.h"
#include "display/parts.h"
#include "geometry/trace.h"

class CDispLinetype;

class CDispShape : public CDispObj {
public:
    /// Drawn along the parts; null for a continuous line.
    const CDispLinetype* const linetype;
    const double linetype_scale;
    /// The parts are closed areas; `outline` draws their border too.
    const bool filled, outline;
    /// Set by those who make closed areas: the shape is picked by a point inside it as well.
    bool pick_as_area = false;
    /// In drawing units.
    double width = 0;

    /// Without points or without parts it draws nothing. A single part has all points.
    CDispShape(CDispDbEnt* entity, CDispArena& arena, uint32_t points, uint32_t parts, bool filled, bool outline,
               const CDispLinetype* linetype, double scale);

    /// An index beyond the points changes nothing.
    void SetPoint(uint32_t index, const CGePoint& point);
    void SetPoints(const CGePoint* all, const uint32_t* sizes) { parts.Set(all, sizes); }
    /// None reaches from one part into another.
    void SetBends(CDispArena& arena, const std::vector<GeBend>& all);
    std::span<CGePoint> GetPoints() { return parts.points; }
    std::span<uint32_t> GetPartSizes() { return parts.sizes; }

    void CalcExtents() override;
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool IsFilled() const override { return pick_as_area; }
    bool HitPoint(const CGePoint& point) const override;
    bool UsesPen() const override { return !filled || outline; }
    bool UsesBrush() const override { return filled || width > 0; }

private:
    DispParts parts;
    std::span<const GeBend> bends;

    /// Calls `visit(trace)` for each part, until it answers false.
    template <class Visit>
    void ForEachTrace(Visit visit) const;
    template <class Visit>
    void ForEachShown(const CDispCanvas& canvas, double shown_width, bool patterned, Visit visit) const;
    void Fill(const CDispCanvas& canvas) const;
};
