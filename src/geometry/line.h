// line.h: segments: on which side a point lies, where two of them meet, what is nearest, and how they are edited.
#pragma once

#include "geometry/box.h"
#include "geometry/point.h"

class CGeLine {
public:
    CGePoint start, end{1, 0};

    constexpr CGeLine() = default;
    constexpr CGeLine(const CGePoint& start, const CGePoint& end) : start(start), end(end) {}
    constexpr CGeLine(double x1, double y1, double x2, double y2) : start(x1, y1), end(x2, y2) {}

    void SetEnd(const CGePoint& p) { end = p; }
    double GetLength() const { return GeDistance(start, end); }
    double GetAngle() const { return GeAngleOfLine(start, end); }
    constexpr CGePoint GetMidPoint() const { return GeMidPoint(start, end); }
    constexpr CGePoint PointAt(double t) const {
        return {start.x + t * (end.x - start.x), start.y + t * (end.y - start.y)};
    }
    /// Of length 1; a line without a length runs to the right.
    CGePoint GetDirection() const {
        const CGePoint u = GeUnitDirection(start, end);
        return u.IsNonZero() ? u : CGePoint(1, 0);
    }
    CGePoint PointAtDistance(double distance) const { return start + GetDirection() * distance; }
    CGeRect GetExtents() const { return CGeRect(start, end); }

    /// These keep the start, and the direction or the length.
    void SetLength(double length) { end = PointAtDistance(length); }
    void SetAngle(double angle) { end = GePolarPoint(start, angle, GetLength()); }

    void Move(double dx, double dy) {
        start.Move(dx, dy);
        end.Move(dx, dy);
    }
    void Rotate(const CGePoint& center, double angle) {
        GeRotatePoint(center, start, angle);
        GeRotatePoint(center, end, angle);
    }
    void Scale(const CGePoint& base, double sx, double sy) {
        GeScalePoint(base, start, sx, sy);
        GeScalePoint(base, end, sx, sy);
    }
    void Mirror(const CGePoint& a, const CGePoint& b) {
        GeMirrorPoint(a, b, start);
        GeMirrorPoint(a, b, end);
    }
    /// To the right of the direction for a positive distance.
    bool Offset(double distance) {
        const CGePoint u = GetDirection();
        Move(u.y * distance, -u.x * distance);
        return true;
    }
    void Extend(double before_start, double behind_end) {
        const CGePoint u = GetDirection();
        start = start - u * before_start;
        end = end + u * behind_end;
    }
    void Reverse() { std::swap(start, end); }
    /// By 90 degrees clockwise.
    void TurnAboutMid();
};

/// A construction line, or a ray that starts at its base.
class CGeXline {
public:
    CGePoint base;
    double angle = 0;
    bool ray = false;

    /// Cut at `GeFarDistance`.
    CGeLine GetLine() const;
    /// However far away the base is.
    bool CrossesRect(const CGeRect& box) const;

    void Move(double dx, double dy) { base.Move(dx, dy); }
    void Rotate(const CGePoint& center, double by) {
        base.Rotate(center, by);
        angle = GeNormalizeAngle(angle + by);
    }
    void Scale(const CGePoint& about, double sx, double sy) {
        base.Scale(about, sx, sy);
        angle = GeScaleAngle(angle, sx, sy);
    }
    void Mirror(const CGePoint& a, const CGePoint& b) {
        base.Mirror(a, b);
        angle = GeMirrorAngle(a, b, angle);
    }
    /// To the right of the direction for a positive distance.
    bool Offset(double distance) {
        base.MovePolar(angle - HalfPi, distance);
        return true;
    }
};

enum GePointOnSegment {
    LeftOfSegment = 0,
    RightOfSegment = 1,
    BehindStart = 2,
    BeyondEnd = 3,
    OnSegment = 4,
    AtStart = 5,
    AtEnd = 6,
};
int GeClassifyPointToSegment(const CGeLine& segment, const CGePoint& point);

/// How far along a line, from 0 at the start to 1 at the end, a crossing counts.
struct GeWindow {
    double min, max;
};
/// For a line that ends: a hair beyond its ends still counts, but never more than a hair in drawing units, or a ray
/// would be hit far behind its start.
inline GeWindow GeParamWindow(const CGeLine& line) {
    const double hair = 1e-5 / std::max(1.0, line.GetLength());
    return {-hair, 1 + hair};
}

enum GeLineRelation { LinesCollinear = 0, LinesParallel = 1, LinesCross = 2 };
/// Of the endless lines; t is where the crossing lies along a.
int GeIntersectLinesParam(const CGeLine& a, const CGeLine& b, double& t);

enum GeSegmentRelation { SegmentsFold = 0, SegmentsParallel = 1, SegmentsMeet = 3, SegmentsMiss = 4 };
/// Segments joined end to end meet, unless one folds back over the other.
int GeIntersectSegmentsEx(const CGeLine& a, const CGeLine& b, GeWindow window_a, GeWindow window_b, CGePoint* point);

enum GeBounds { BothBounded = 0, FirstBounded = 1, SecondBounded = 2, BothInfinite = 3 };
bool GeIntersectLineLine(const CGeLine& a, const CGeLine& b, int bounds, CGePoint& point);

/// At inner points of both.
bool GeSegmentsCross(const CGeLine& a, const CGeLine& b);
bool GeSegmentCrossesAny(const CGeLine& segment, const CGeLine (&sides)[4]);
bool GeIsSameSegment(const CGeLine& a, const CGeLine& b);
bool GeIsReversedSegment(const CGeLine& a, const CGeLine& b);

/// Positive to the right of the endless line.
double GeSignedDistToLine(const CGeLine& segment, const CGePoint& point);
/// Answers the distance.
double GeNearestPointOnSegment(const CGeLine& segment, const CGePoint& point, CGePoint* nearest);

struct GeProjection {
    double along;  // distance from the start, negative behind it
    CGePoint foot;
    double distance;
};
/// On the endless line.
GeProjection GeProjectPointOnLine(const CGeLine& line, const CGePoint& point);
/// Where the foot lies: `BehindStart`, `BeyondEnd`, `OnSegment`, `AtStart` or `AtEnd`.
int GePerpendicularFoot(const CGeLine& line, const CGePoint& point, CGePoint* foot);
double GeDistPointToLine(const CGePoint& point, const CGeLine& line);

/// Whether the segment meets a side of the box. One wholly inside counts only when it is horizontal or vertical;
/// callers look at the extents first.
bool GeSegmentCrossesRect(const CGeLine& segment, const CGeRect& box);
