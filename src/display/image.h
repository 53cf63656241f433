// image.h: raster pictures in a rectangle that can be turned.
#pragma once

#include "display/object.h"

class CKwDib;

/// How a picture is placed: the lower left corner, about which it is turned, and its size.
struct DispPlace {
    CGePoint at;
    double width = 0, height = 0, angle = 0;

    void GetCorners(CGePoint (&corners)[4]) const;
    /// The box around the turned rectangle.
    CGeRect GetExtents() const;
};

class CDispImage : public CDispObj {
public:
    /// Null or without pixels: nothing but the outline can be drawn.
    CDispImage(CDispDbEnt* entity, const CKwDib* picture, const DispPlace& place)
        : CDispObj(DispImage, entity), picture(picture), place(place) {
        place.GetCorners(corners);
    }

    void CalcExtents() override { SetExtents(place.GetExtents()); }
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const override {
        return DispAnySide(corners, test);
    }
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool IsFilled() const override { return true; }
    bool HitPoint(const CGePoint& point) const override;

private:
    void DrawPicture(const CDispCanvas& canvas) const;

    const CKwDib* picture;
    DispPlace place;
    CGePoint corners[4];
};
