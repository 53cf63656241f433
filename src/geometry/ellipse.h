// ellipse.h: ellipses and elliptic arcs.
#pragma once

#include "geometry/vertices.h"

#include <vector>

class CGeTrace;

/// Start angle and sweep are directions seen from the centre, measured from the first axis. The "parameter" of a point
/// is the angle whose cosine and sine, stretched by the radii, lead to it.
class CGeEllipse {
public:
    CGePoint center;
    /// Along the rotation, and across it.
    double radius1 = 1, radius2 = 1;
    double rotation = 0;
    double start = 0;
    /// 0 for a closed ellipse; runs clockwise when negative.
    double sweep = 0;
    /// An arc closed through the centre.
    bool sector = false;
    /// The setters keep the first radius the larger one.
    bool keep_major = false;

    /// False for a radius that is no size; everything else is set even then.
    bool Set(const CGePoint& center, double radius1, double radius2, double rotation, double start, double sweep);
    bool SetRadii(double value1, double value2);
    bool SetRadius1(double value);
    bool SetRadius2(double value);
    /// Of the second radius to the first; 0 means 1.
    bool SetRatio(double ratio);
    void SetRotation(double angle) { rotation = GeNormalizeAngle(angle); }
    void SetStartAngle(double angle) { start = GeNormalizeAngle(angle); }
    /// Next to nothing, and next to a full turn, close the ellipse.
    void SetSweep(double value);

    double GetRatio() const { return radius2 / radius1; }
    double GetSweep() const { return sweep; }
    bool IsArc() const { return sweep != 0; }
    bool IsClosed() const { return sweep == 0; }

    CGePoint PointAtAngle(double angle) const;
    CGePoint PointAtPolarAngle(double angle) const { return PointAtAngle(angle); }
    CGePoint PointAtParam(double param) const;
    CGePoint GetStartPoint() const { return PointAtAngle(start); }
    CGePoint GetEndPoint() const { return PointAtAngle(start + sweep); }
    /// In [0, 2 pi].
    double GetEndAngle() const;
    /// The ends of the first axis, then of the second, each on its positive side first.
    void GetAxisPoints(CGePoint (&points)[4]) const;

    double GetLength() const;
    /// 0 for an arc.
    double GetArea() const { return IsClosed() ? Pi * radius1 * radius2 : 0; }
    /// How far the arc turns from its start to the direction of a point; in [0, 2 pi).
    double GetTurnTo(const CGePoint& point) const;
    /// Roughly the way along the arc.
    double DistanceToPoint(const CGePoint& point) const { return radius1 * GetTurnTo(point); }
    bool IsPointInSweep(const CGePoint& point) const;
    /// Where lines from a point meet the whole ellipse at right angles. Answers how many there are.
    int GetFeet(const CGePoint& from, CGePoint (&feet)[4]) const;
    /// Replaces the list by so many points. Those of a closed ellipse don't repeat the first one; those of a sector end
    /// with the centre.
    void GetPoints(int count, std::vector<CGePoint>& points) const;
    /// The same as a line that can be followed exactly.
    void GetTrace(CGeTrace& trace) const;
    void GetVertexList(int count, CGeVertexList& outline) const;

    void Move(double dx, double dy) { center.Move(dx, dy); }
    void Rotate(const CGePoint& about, double angle);
    /// The shape stays: of unequal factors the smaller one counts for the radii.
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
    /// An ellipse of the same shape, larger for a positive distance. False, and nothing changed, when none is left.
    bool Offset(double distance);
    /// Both ends of an arc move by about so much, unless they would meet.
    void Lengthen(double distance);

    /// What a drag changes and puts back.
    struct State {
        CGePoint center;
        double radius1, radius2, rotation, start, sweep;
        bool sector;
    };
    State SaveState() const { return {center, radius1, radius2, rotation, start, sweep, sector}; }
    void RestoreState(const State& state);

private:
    /// The part of `Mirror` that does not depend on where the line lies.
    void MirrorAngles(const CGePoint& a, const CGePoint& b);
    /// Directions that differ by less are the same.
    double GetHair() const {
        return std::min(GeGetDirectionSlack(center, std::min(radius1, radius2)), std::fabs(sweep) / 4);
    }
};

/// The parameter that belongs to a direction, for a ratio of the second radius to the first; in [0, 2 pi).
double GeEllipseParamAngle(double angle, double ratio);
