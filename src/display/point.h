// point.h: points, drawn as marks whose shape and size are the point's own or the drawing's.
#pragma once

#include "display/object.h"
#include "display/settings.h"

enum DispPointMode : int32_t {
    PointDot = 0,
    PointNothing = 1,
    PointPlus = 2,
    PointCross = 3,
    PointTick = 4,
    PointMark = 31,  ///< the bits that hold one of these
    PointCircle = 32,
    PointSquare = 64,
    PointDiamond = 128,
    PointFilled = 256,
};

/// How large a mark is, in pixels.
int DispGetMarkPixels(double size, const CDispDrawParams& request);

class CDispPoint : public CDispObj, public CGePoint {
public:
    /// Bits of `DispPointMode`; below 0 the drawing's mode and size hold.
    const int32_t mode;
    /// Drawing units; negative: percent of the picture's height; 0: two percent.
    const double mark_size;
    /// Of filled marks.
    uint32_t border_color = 0;

    CDispPoint(CDispDbEnt* entity, const CGePoint& at, int32_t mode, double size)
        : CDispObj(DispPoint, entity), CGePoint(at), mode(mode), mark_size(size) {}

    void CalcExtents() override;
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const override {
        return test({*this, *this});
    }
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool UsesBrush() const override { return true; }
    uint32_t GetPenColor(const DispDrawSettings& settings) const override {
        return GetLooks(settings) & PointFilled ? border_color : color;
    }

private:
    int32_t GetLooks(const DispDrawSettings& settings) const { return mode < 0 ? settings.point_mode : mode; }
};
