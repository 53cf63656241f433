// point.h: points, directions and angles. Angles are radians, counter-clockwise from the x axis.
#pragma once

#include "foundation/angle.h"

#include <algorithm>
#include <cmath>

constexpr double Pi = 3.141592653589793;
constexpr double HalfPi = 1.5707963267948966;
constexpr double ThreeHalfPi = 4.71238898038469;
constexpr double TwoPi = 6.283185307179586;

/// What counts as nothing and as the same place.
constexpr double GeTolerance = 1e-7;
/// Where endless lines are cut when a segment is needed.
constexpr double GeFarDistance = 1e9;

class CGePoint {
public:
    double x = 0, y = 0;

    constexpr CGePoint() = default;
    constexpr CGePoint(double x, double y) : x(x), y(y) {}

    constexpr CGePoint operator+(const CGePoint& p) const { return {x + p.x, y + p.y}; }
    constexpr CGePoint operator-(const CGePoint& p) const { return {x - p.x, y - p.y}; }
    constexpr CGePoint operator-() const { return {-x, -y}; }
    constexpr CGePoint operator*(double f) const { return {x * f, y * f}; }
    constexpr bool operator==(const CGePoint&) const = default;

    constexpr bool IsNonZero() const { return x != 0 || y != 0; }
    void Move(double dx, double dy) {
        x += dx;
        y += dy;
    }
    void MovePolar(double angle, double distance);
    void Rotate(const CGePoint& center, double angle);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
    /// Of the vector, in [0, 2 pi); 0 where there is none.
    double GetAngle() const;
};

class CGePoint3 {
public:
    double x = 0, y = 0, z = 0;

    constexpr CGePoint3() = default;
    constexpr CGePoint3(double x, double y, double z) : x(x), y(y), z(z) {}

    CGePoint3& SetZero() { return *this = {}; }
    void SetXy(const CGePoint& p) { *this = {p.x, p.y, 0}; }
    double GetAngle() const { return CGePoint(x, y).GetAngle(); }
};

inline void GeCopyPoint(CGePoint& to, const CGePoint& from) { to = from; }
constexpr bool GeIsSamePoint(const CGePoint& a, const CGePoint& b) { return a == b; }
inline bool GeIsNearPoint(const CGePoint& a, const CGePoint& b, double tolerance) {
    return std::fabs(a.x - b.x) <= tolerance && std::fabs(a.y - b.y) <= tolerance;
}
constexpr CGePoint GeMidPoint(const CGePoint& a, const CGePoint& b) { return {(a.x + b.x) * 0.5, (a.y + b.y) * 0.5}; }
/// `std::hypot` in the few cases where the squares would not fit, or are no numbers; then the answer is "endless".
double GeLengthOfExtreme(double dx, double dy);
inline double GeLength(double dx, double dy) {
    const double square = dx * dx + dy * dy;
    return square > 1e-280 && square < 1e300 ? std::sqrt(square) : GeLengthOfExtreme(dx, dy);
}
inline double GeDistance(const CGePoint& a, const CGePoint& b) { return GeLength(b.x - a.x, b.y - a.y); }
inline double GeDistance3(const CGePoint3& a, const CGePoint3& b) {
    return GeLength(GeLength(b.x - a.x, b.y - a.y), b.z - a.z);
}

/// In [0, 2 pi), and exact for horizontal and vertical lines, on which comparisons of angles rely.
double GeAngleOfLine(const CGePoint& from, const CGePoint& to);
inline double GeAngleOfLine3(const CGePoint3& a, const CGePoint3& b) { return GeAngleOfLine({a.x, a.y}, {b.x, b.y}); }
/// From the ray towards b to the ray towards a, counter-clockwise.
double GeAngleAtVertex(const CGePoint& vertex, const CGePoint& a, const CGePoint& b);
inline double GeDeflectionAtVertex(const CGePoint& vertex, const CGePoint& a, const CGePoint& b) {
    return Pi - GeAngleAtVertex(vertex, a, b);
}
/// Into [0, 2 pi); what is no finite angle becomes 0.
inline double GeWrapAngle(double angle) {
    // Enough for the difference of two directions.
    if (angle < 0) angle += TwoPi;
    if (!(angle >= 0 && angle < TwoPi)) angle -= TwoPi * std::floor(angle / TwoPi);
    return angle >= 0 && angle < TwoPi ? angle : 0;
}
/// How far apart rounding can put one and the same place: at map coordinates, points are no more exact.
inline double GeGetRounding(const CGePoint& at) { return 1e-15 * (std::fabs(at.x) + std::fabs(at.y)); }
/// How far the directions from a centre to one and the same point can differ.
inline double GeGetDirectionSlack(const CGePoint& center, double distance) {
    return 1e-9 + GeGetRounding(center) / distance;
}
/// An angle that is not finite counts as 0.
inline CGePoint GeDirFromAngle(double angle) {
    return std::isfinite(angle) ? CGePoint(std::cos(angle), std::sin(angle)) : CGePoint(1, 0);
}
/// Positive when a, b, c run counter-clockwise.
constexpr double GeTriangleArea2(const CGePoint& a, const CGePoint& b, const CGePoint& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
/// (0, 0) between equal points.
CGePoint GeUnitDirection(const CGePoint& from, const CGePoint& to);

/// The cosine and sine of the last angle asked for: all points of a turned block or text line share one.
struct GePolarCache {
    double angle = 0, cosine = 1, sine = 0;

    void Set(double to) {
        if (to != angle) Compute(to);
    }

private:
    void Compute(double to);
};
extern constinit GePolarCache PolarCache;

inline CGePoint GePolarPoint(const CGePoint& center, double angle, double distance) {
    PolarCache.Set(angle);
    return {center.x + distance * PolarCache.cosine, center.y + distance * PolarCache.sine};
}
/// Exact along the axes: no double is a quarter of a turn.
CGePoint GeVector(double angle, double length);
inline void CGePoint::MovePolar(double angle, double distance) { *this = GePolarPoint(*this, angle, distance); }

inline CGePoint GeRotatedPoint(const CGePoint& center, const CGePoint& p, double angle) {
    PolarCache.Set(angle);
    const double dx = p.x - center.x, dy = p.y - center.y;
    return {center.x + PolarCache.cosine * dx - PolarCache.sine * dy,
            center.y + PolarCache.sine * dx + PolarCache.cosine * dy};
}
inline void GeRotatePoint(const CGePoint& center, CGePoint& p, double angle) { p = GeRotatedPoint(center, p, angle); }
inline void GeScalePoint(const CGePoint& base, CGePoint& p, double sx, double sy) {
    p = {base.x + (p.x - base.x) * sx, base.y + (p.y - base.y) * sy};
}
/// Negative when the point lies behind the reference along the direction.
double GeSignedDistAlong(const CGePoint& p, const CGePoint& reference, double angle);

/// What can be a radius or a length.
constexpr bool GeIsSize(double value) { return value > 0 && value < HUGE_VAL; }
/// What users and hosts can make one: larger than a speck that nobody would find again.
constexpr bool GeIsVisibleSize(double value) { return value > 1e-6 && value < HUGE_VAL; }
/// What a figure can be scaled by without getting lost.
inline bool GeCanScale(double sx, double sy) { return GeIsSize(std::fabs(sx)) && GeIsSize(std::fabs(sy)); }

/// About the line y = slope x + intercept.
void GeMirrorPointSlope(CGePoint& p, double slope, double intercept);
/// About the endless line through two points.
void GeMirrorPoint(const CGePoint& a, const CGePoint& b, CGePoint& p);
inline void CGePoint::Rotate(const CGePoint& center, double angle) { GeRotatePoint(center, *this, angle); }
inline void CGePoint::Scale(const CGePoint& base, double sx, double sy) { GeScalePoint(base, *this, sx, sy); }
inline void CGePoint::Mirror(const CGePoint& a, const CGePoint& b) { GeMirrorPoint(a, b, *this); }
/// What becomes of a direction. One that is scaled to nothing stays.
inline double GeScaleAngle(double angle, double sx, double sy) {
    const CGePoint u = GeDirFromAngle(angle), scaled(u.x * sx, u.y * sy);
    return (sx == sy && sx > 0) || !scaled.IsNonZero() ? angle : scaled.GetAngle();
}
inline double GeMirrorAngle(const CGePoint& a, const CGePoint& b, double angle) {
    return GeWrapAngle(2 * (a.x == b.x ? HalfPi : GeAngleOfLine(a, b)) - angle);
}

/// How one block reference places its block. Links of nested references lead outwards, and the chain owns none.
class CGeInsertLink {
public:
    CGePoint base, insertion;
    double scale_x = 1, scale_y = 1;
    double rotation = 0, cosine = 1, sine = 0;
    const CGeInsertLink* next = nullptr;

    void SetRotation(double angle) {
        rotation = angle;
        cosine = std::cos(angle);
        sine = std::sin(angle);
    }
};

/// The point carried from the innermost block out to the drawing. Without a chain it stays.
inline CGePoint GeTransformedPoint(const CGeInsertLink* link, CGePoint p) {
    for (; link; link = link->next) {
        const double a = (p.x - link->base.x) * link->scale_x, b = (p.y - link->base.y) * link->scale_y;
        p = {a * link->cosine - b * link->sine + link->insertion.x,
             a * link->sine + b * link->cosine + link->insertion.y};
    }
    return p;
}
/// Whether what runs counter-clockwise in the block runs clockwise in the drawing.
inline bool GeIsMirrored(const CGeInsertLink* link) {
    bool mirrored = false;
    for (; link; link = link->next) mirrored ^= (link->scale_x < 0) != (link->scale_y < 0);
    return mirrored;
}
/// For what has one size in all directions, as a width.
inline double GeGetMeanScale(const CGeInsertLink* link) {
    double scale = 1;
    for (; link; link = link->next) scale *= std::sqrt(std::fabs(link->scale_x * link->scale_y));
    return scale;
}
inline void GeTransformPoint(const CGeInsertLink* link, CGePoint& p) { p = GeTransformedPoint(link, p); }
