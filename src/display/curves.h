// curves.h: circles and arcs, which become chains of points only when they are drawn, as many as their size asks for.
#pragma once

#include "display/object.h"
#include "geometry/arc.h"

#include <vector>

class CDispLinetype;

class CDispCurve : public CDispObj {
public:
    /// Null for a continuous line.
    const CDispLinetype* const linetype;
    const double linetype_scale;
    /// `outline` draws the border of what is filled in a colour of its own.
    const bool filled, outline;
    /// Set by those who make closed areas: the curve is picked by a point inside it as well.
    bool pick_as_area = false;

    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool IsFilled() const override { return pick_as_area; }
    bool UsesPen() const override { return !filled || outline; }
    bool UsesBrush() const override { return filled; }

protected:
    CDispCurve(CDispKind kind, CDispDbEnt* entity, const CDispLinetype* linetype, double scale, bool filled,
               bool outline)
        : CDispObj(kind, entity),
          linetype(linetype),
          linetype_scale(scale > 0 ? scale : 1),
          filled(filled),
          outline(outline) {}
    ~CDispCurve() = default;

    virtual CGeCircle GetCircle() const = 0;
    /// How many points the curve gets when a full turn has so many.
    virtual int CountPoints(int full_turn) const = 0;
    /// When the curve is closed, the last point is the first again.
    virtual void GetOutline(int count, std::vector<CGePoint>& points) const = 0;

private:
    void Refine(const CDispCanvas& canvas, std::vector<CGePoint>& points) const;
};

class CDispCircle : public CDispCurve, public CGeCircle {
public:
    CDispCircle(CDispDbEnt* entity, const CGeCircle& circle, const CDispLinetype* linetype, double scale, bool filled,
                bool outline)
        : CDispCurve(DispCircle, entity, linetype, scale, filled, outline), CGeCircle(circle) {}

    void CalcExtents() override { SetExtents(CGeCircle::GetExtents()); }
    bool HitRect(const CGeRect& box, const CDispTransform&) const override { return CrossesRect(box); }
    bool HitPoint(const CGePoint& point) const override { return GeDistance(center, point) < radius; }

protected:
    CGeCircle GetCircle() const override { return *this; }
    int CountPoints(int full_turn) const override { return full_turn; }
    void GetOutline(int count, std::vector<CGePoint>& points) const override;
};

class CDispArc : public CDispCurve, public CGeArc {
public:
    CDispArc(CDispDbEnt* entity, const CGeArc& arc, const CDispLinetype* linetype, double scale, bool filled,
             bool outline)
        : CDispCurve(DispArc, entity, linetype, scale, filled && arc.sector, outline), CGeArc(arc) {}

    void CalcExtents() override { SetExtents(CGeArc::GetExtents()); }
    bool HitRect(const CGeRect& box, const CDispTransform&) const override { return CrossesRect(box); }
    bool HitPoint(const CGePoint& point) const override { return SectorContainsPoint(point); }

protected:
    CGeCircle GetCircle() const override { return {center, radius}; }
    int CountPoints(int full_turn) const override;
    void GetOutline(int count, std::vector<CGePoint>& points) const override;
};
