// arc.h: circular arcs, given by centre, radius, start angle and signed sweep, and the many ways to make one.
#pragma once

#include "geometry/circle.h"
#include "geometry/line.h"

class CGeArc {
public:
    CGePoint center;
    double radius = 1;
    double start = 0;
    /// Runs clockwise when negative.
    double sweep = 1;
    /// Closed through its centre, like a slice of a pie.
    bool sector = false;

    void SetStartAngle(double angle) { start = GeNormalizeAngle(angle); }
    /// At most a full turn, from which whole turns are taken off. Next to nothing is ignored.
    void SetSweep(double value);

    bool IsCounterClockwise() const { return sweep >= 0; }
    const CGePoint& GetCenter() const { return center; }
    CGePoint PointAt(double angle) const { return GePolarPoint(center, angle, radius); }
    CGePoint GetStartPoint() const { return PointAt(start); }
    CGePoint GetMidPoint() const { return PointAt(start + sweep * 0.5); }
    CGePoint GetEndPoint() const { return PointAt(start + sweep); }
    /// Both in [0, 2 pi]; the tangent is the direction of travel.
    double GetEndAngle() const;
    double GetEndTangentAngle() const;

    /// The tangent of a quarter of the sweep.
    double GetBulge() const { return std::tan(sweep * 0.25); }
    double GetLength() const { return std::fabs(sweep) * radius; }
    double GetChordLength() const { return 2 * radius * std::fabs(std::sin(sweep * 0.5)); }
    /// Between the arc and its chord.
    double GetSegmentArea() const { return radius * radius * (std::fabs(sweep) - std::sin(std::fabs(sweep))) * 0.5; }
    CGeRect GetExtents() const;

    /// Replaces the list by so many points, at least 3, from the start to the end. Those of a sector end with the
    /// centre.
    void GetPoints(int count, std::vector<CGePoint>& points) const;
    CGePoint PointAtDistance(double distance, double* angle = nullptr) const;

    /// How far the arc turns from its start to the direction of a point; in [0, 2 pi), whatever the sweep.
    double GetTurnTo(const CGePoint& point) const { return GetTurnTo(GeAngleOfLine(center, point)); }
    double GetTurnTo(double angle) const;
    double DistanceToPoint(const CGePoint& point) const { return radius * GetTurnTo(point); }
    /// By its direction from the centre alone. The start belongs to the arc, the end does not.
    bool IsPointInSweep(const CGePoint& point) const { return GetTurnTo(point) < std::fabs(sweep) - GetHair(); }
    bool SectorContainsPoint(const CGePoint& point) const {
        return sector && GeDistance(center, point) < radius && IsPointInSweep(point);
    }
    /// Where lines from a point outside touch the arc, a hair inside it. Answers how many there are.
    int GetTangentPoints(const CGePoint& from, CGePoint (&points)[2]) const;
    /// Whether the arc, or a straight side of a sector, meets the box; false when one lies inside the other.
    bool CrossesRect(const CGeRect& box) const;

    void Move(double dx, double dy) { center.Move(dx, dy); }
    void Rotate(const CGePoint& about, double angle);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
    /// Away from the centre for a positive distance. False, and nothing changed, when no arc is left.
    bool Offset(double distance);
    /// Carries it from a block out to the drawing. False, and nothing changed, when it becomes part of an ellipse on the way.
    bool Insert(const CGeInsertLink* chain);
    /// Both ends move so far along the circle, unless they would meet.
    void Lengthen(double distance);

private:
    /// Directions that differ by less are the same.
    double GetHair() const { return std::min(GeGetDirectionSlack(center, radius), std::fabs(sweep) / 4); }
};

/// The following write centre, radius, start and sweep. False when there is no such arc.
bool GeArcFromThreePoints(const CGePoint& start, const CGePoint& middle, const CGePoint& end, CGeArc& arc);
bool GeCircleFromThreePoints(const CGePoint& a, const CGePoint& b, const CGePoint& c, CGeCircle& circle);
/// The tangent angle is the direction of travel at the start.
bool GeArcFromStartTangentEnd(const CGePoint& start, const CGePoint& end, double tangent, CGeArc& arc);
/// The bulge is the height over the chord divided by half the chord, negative for a clockwise arc. Next to none makes
/// no arc.
bool GeArcFromChordHeight(const CGePoint& start, const CGePoint& end, double bulge, CGeArc& arc);
/// The shorter of the two arcs. A radius that is too small becomes half the chord.
bool GeArcFromStartEndRadius(const CGePoint& start, const CGePoint& end, double radius, bool clockwise, CGeArc& arc);
bool GeArcFromStartEndSweep(const CGePoint& start, const CGePoint& end, double sweep, CGeArc& arc);
/// The end point gives no more than a direction.
bool GeArcFromCenterStartEnd(const CGePoint& center, const CGePoint& start, const CGePoint& end, bool clockwise,
                             CGeArc& arc);
bool GeArcFromCenterStartSweep(const CGePoint& center, const CGePoint& start, double sweep, CGeArc& arc);
/// Counter-clockwise; a chord of 0, or one too long, makes a half circle.
bool GeArcFromCenterStartChord(const CGePoint& center, const CGePoint& start, double chord, CGeArc& arc);
