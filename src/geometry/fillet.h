// fillet.h: the arc that rounds a corner.
#pragma once

#include "geometry/line.h"

/// Where a fillet touches the legs of its corner, and its middle. The bulge is that of the arc from the start to the
/// end.
struct GeFillet {
    CGePoint start, middle, end;
    double bulge = 0;
};

/// A corner is given by the point before it, itself and the point behind it. False for no radius, a straight corner,
/// and legs too short for the radius.
bool GeFilletCorner(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double radius,
                    GeFillet& fillet);
/// How far from the corner the arc touches the legs, and how far away its middle is.
bool GeFilletTangentLength(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double radius,
                           double* tangent, double* apex);
/// The radius that gives one of these lengths; 0 at a straight corner, which no radius rounds.
double GeFilletRadiusFromTangent(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double tangent);
double GeFilletRadiusFromApex(const CGePoint& before, const CGePoint& corner, const CGePoint& after, double apex);

/// Rounds the corner of two lines that need not reach it.
class QmFilletState {
public:
    /// The far end of the first line, where the arc begins, its middle and its end, the far end of the second line, and
    /// twice the corner.
    CGePoint points[7];
    bool valid = false;

    /// False for parallel lines.
    bool SetLines(const CGeLine& first, const CGeLine& second);
    /// The first value above 0 counts; without one the corner stays sharp. False, with nothing changed, when the lines
    /// are too short.
    bool Fillet(double radius, double apex, double tangent);
};
