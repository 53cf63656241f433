// strokes.h: lines and areas given in drawing units, put on a device context with the pen and brush that are selected.
#pragma once

#include "display/transform.h"

struct DispPlace;

class CDispStrokes {
public:
    const HDC dc;
    const CDispTransform view;

    /// `visible` is what of the drawing is in sight.
    CDispStrokes(HDC dc, const CDispTransform& view, const CGeRect& visible) : dc(dc), view(view), visible(visible) {}

    const CGeRect& GetVisibleBox() const { return visible; }
    double GetUnitsPerPixel() const { return view.units_per_pixel; }
    POINT ToPixel(const CGePoint& point) const { return view.ToPixel(point); }

    /// The ends of a line; false when none of it lies near the picture.
    bool ToPixels(const CGePoint& from, const CGePoint& to, POINT (&ends)[2]) const;

    void DrawDot(const CGePoint& at) const;
    void DrawSegment(const CGePoint& from, const CGePoint& to) const;
    void DrawPolyline(const CGePoint* points, size_t count, bool close) const;
    void FillPolygon(const CGePoint* points, size_t count) const;
    /// One outline of an area that a path is made of.
    void AddToPath(const CGePoint* points, size_t count) const;
    /// Lines so many pixels apart, in both directions, inside a rectangle that can be turned.
    void DrawGrid(const DispPlace& place, int pixels) const;
    /// Fills what lies within half the width of a line, with mitred corners.
    void FillBand(const CGePoint* points, size_t count, double width) const;

private:
    CGeRect visible;

    /// What of the drawing is not far away.
    CGeRect GetNearBox() const;
};
