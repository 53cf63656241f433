// parallel.h: parallels of polylines.
#pragma once

#include "geometry/polyline.h"

/// To the right of the way along it, or to the left for a negative distance. Has no vertices when nothing is left.
///
/// Lines and arcs keep their distance and meet where they cross; where they don't, an arc about the corner joins them.
/// What is too short for the distance is not cut out. Of curves and round corners the vertices are moved.
CGePolyline GeGetParallel(const CGePolyline& line, double distance);
/// The distance at which the parallel passes through a point.
double GeGetOffsetTo(const CGePolyline& line, const CGePoint& point);
