// spline.h: smooth curves as points. All functions add to a list that the caller keeps and uses again, so that a curve
// allocates nothing.
#pragma once

#include "geometry/vertices.h"

#include <span>
#include <vector>

using GeSplineBuffer = std::vector<CGePoint>;

/// Adds a piece without its end, which is the next piece's start. Refused where the list would reach 120 points;
/// callers begin each piece with an empty one.
bool GeAppendQuadBezier(const CGePoint& start, const CGePoint& control, const CGePoint& end, int count,
                        GeSplineBuffer& points);
/// Adds a piece with both its ends; at least 2 points.
void GeQuadBezierPoints(const CGePoint& start, const CGePoint& control, const CGePoint& end, int count,
                        GeSplineBuffer& points);
/// Adds the curve of a glyph's outline: it begins and ends on the outer control points, and passes midway between the
/// others. With at most 1 step a piece it is the control points themselves.
void GeQuadSplinePoints(std::span<const CGePoint> controls, int steps, GeSplineBuffer& points);
/// Adds the span between the two middle control points of a uniform B-spline, without its end.
void GeCubicBSplinePoints(const CGePoint (&controls)[4], int count, GeSplineBuffer& points);

/// The natural cubic spline through all vertices, so many steps from each to the next. Empty when there are fewer than
/// 2, or one lies beyond all measure.
void GeFitNaturalSpline(const CGeVertexList& through, int steps, CGeVertexList& curve);
