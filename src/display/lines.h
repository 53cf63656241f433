// lines.h: single lines, wide segments, and construction lines, which are cut to the view when they are drawn.
#pragma once

#include "display/object.h"
#include "geometry/line.h"

#include <span>
#include <vector>

class CDispArena;
struct GeSight;

class CDispLine : public CDispObj, public CGeLine {
public:
    /// Drawn as one pixel.
    const bool dot;

    CDispLine(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, bool dot)
        : CDispObj(DispLine, entity), CGeLine(start, end), dot(dot) {}

    void CalcExtents() override { SetExtents(CGeLine::GetExtents()); }
    void Draw(const CDispCanvas& canvas) const override;
    bool HitRect(const CGeRect& box, const CDispTransform&) const override {
        return !dot && GeSegmentCrossesRect(*this, box);
    }
    bool AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const override {
        return !dot && test(*this);
    }
    bool InsideRegion(const CGeVertexList& polygon) const override;
};

/// The strokes of a hatch, of which there can be a million: only those in sight cost anything. A dot is a line that ends
/// where it starts.
class CDispHatch : public CDispObj {
public:
    /// To be filled before the group ends.
    const std::span<CGeLine> lines;

    CDispHatch(CDispDbEnt* entity, CDispArena& arena, size_t count);

    void CalcExtents() override;
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;

private:
    /// Those that follow one another lie near each other, and have a box in common.
    static constexpr size_t BunchSize = 64;
    const std::span<CGeRect> boxes;

    template <class Visit>
    bool VisitTouching(const CGeRect& box, Visit visit) const;
};

/// One segment of a polyline with a width.
class CDispWidseg : public CDispObj, public CGeLine {
public:
    CDispWidseg(CDispDbEnt* entity, const CGeLine& center, const CGePoint (&outline)[4], double width);
    /// Of a bend: cubics through four points each, for the middle, the left and the right side.
    void SetCurves(CDispArena& arena, const CGePoint* const (&all)[3]);

    void CalcExtents() override;
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool UsesBrush() const override { return true; }

private:
    CGePoint corners[4];
    double width;
    /// Of a bend, four points each.
    enum Curve { Middle, Left, Right, Curves };
    const CGePoint* curves = nullptr;

    void GetCurve(Curve which, const GeSight& sight, std::vector<CGePoint>& line) const;
    void GetOutline(const GeSight& sight, std::vector<CGePoint>& line) const;
};

class CDispXline : public CDispObj, public CGeXline {
public:
    CDispXline(CDispDbEnt* entity, const CGeXline& line) : CDispObj(DispXline, entity), CGeXline(line) {}

    void CalcExtents() override { SetExtents(CGeRect(base, base)); }
    bool IsUnbounded() const override { return true; }
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool HitRect(const CGeRect& box, const CDispTransform&) const override { return CrossesRect(box); }
};
