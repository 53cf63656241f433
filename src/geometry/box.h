// box.h: boxes along the axes, which hold the extents of everything.
#pragma once

#include "geometry/point.h"

#include <algorithm>

/// All four values 0 means no extents; growing a box does not treat that specially.
class CGeRect {
public:
    double xmin = 0, ymin = 0, xmax = 0, ymax = 0;

    constexpr CGeRect() = default;
    /// Takes the corners in any order.
    constexpr CGeRect(double x1, double y1, double x2, double y2)
        : xmin(std::min(x1, x2)), ymin(std::min(y1, y2)), xmax(std::max(x1, x2)), ymax(std::max(y1, y2)) {}
    constexpr CGeRect(const CGePoint& a, const CGePoint& b) : CGeRect(a.x, a.y, b.x, b.y) {}
    constexpr bool operator==(const CGeRect&) const = default;

    void Set(double x1, double y1, double x2, double y2) { *this = CGeRect(x1, y1, x2, y2); }
    void SetCorners(const CGePoint& a, const CGePoint& b) { *this = CGeRect(a, b); }
    void SetZero() { *this = CGeRect(); }
    void SetCenterSize(const CGePoint& center, double width, double height) {
        xmin = center.x - width * 0.5;
        ymin = center.y - height * 0.5;
        xmax = center.x + width * 0.5;
        ymax = center.y + height * 0.5;
    }
    void SetCenterHalf(const CGePoint& center, double half) {
        xmin = center.x - half;
        ymin = center.y - half;
        xmax = center.x + half;
        ymax = center.y + half;
    }
    void SetWidth(double width) {
        if (width > 0) xmax = xmin + width;
    }
    void SetHeight(double height) {
        if (height > 0) ymax = ymin + height;
    }
    void Normalize() {
        if (xmax < xmin) std::swap(xmin, xmax);
        if (ymax < ymin) std::swap(ymin, ymax);
    }

    constexpr double GetWidth() const { return xmax - xmin; }
    constexpr double GetHeight() const { return ymax - ymin; }
    constexpr CGePoint GetLowerLeft() const { return {xmin, ymin}; }
    constexpr CGePoint GetUpperRight() const { return {xmax, ymax}; }
    constexpr CGePoint GetUpperLeft() const { return {xmin, ymax}; }
    constexpr CGePoint GetLowerRight() const { return {xmax, ymin}; }
    constexpr CGePoint GetCenter() const { return {(xmin + xmax) * 0.5, (ymin + ymax) * 0.5}; }
    /// From the lower left one clockwise.
    void GetCorners(CGePoint (&corners)[4]) const {
        corners[0] = GetLowerLeft();
        corners[1] = GetUpperLeft();
        corners[2] = GetUpperRight();
        corners[3] = GetLowerRight();
    }

    constexpr bool IsZero() const { return xmin == 0 && ymin == 0 && xmax == 0 && ymax == 0; }
    constexpr bool IsNonZero() const { return !IsZero(); }
    /// A point on the border lies outside.
    constexpr bool ContainsPoint(const CGePoint& p) const {
        return xmin < p.x && p.x < xmax && ymin < p.y && p.y < ymax;
    }
    /// Boxes that share an edge count.
    constexpr bool ContainsRect(const CGeRect& r) const {
        return r.xmin >= xmin && r.xmax <= xmax && r.ymin >= ymin && r.ymax <= ymax;
    }
    /// Boxes that only touch overlap.
    constexpr bool Overlaps(const CGeRect& r) const {
        // All four at once: where a box lies cannot be predicted, but mostly it is elsewhere.
        return (xmin <= r.xmax) & (xmax >= r.xmin) & (ymax >= r.ymin) & (ymin <= r.ymax);
    }

    void AddPoint(const CGePoint& p) {
        xmin = std::min(xmin, p.x);
        ymin = std::min(ymin, p.y);
        xmax = std::max(xmax, p.x);
        ymax = std::max(ymax, p.y);
    }
    void AddRect(const CGeRect& r) {
        xmin = std::min(xmin, r.xmin);
        ymin = std::min(ymin, r.ymin);
        xmax = std::max(xmax, r.xmax);
        ymax = std::max(ymax, r.ymax);
    }
    void Offset(double dx, double dy) {
        xmin += dx;
        ymin += dy;
        xmax += dx;
        ymax += dy;
    }
    /// About the box's centre or the origin; only for a factor above 0.
    void Scale(double factor, bool about_center) {
        if (!(factor > 0)) return;
        if (about_center)
            SetCenterSize(GetCenter(), factor * GetWidth(), factor * GetHeight());
        else
            *this = CGeRect(xmin * factor, ymin * factor, xmax * factor, ymax * factor);
    }
};
