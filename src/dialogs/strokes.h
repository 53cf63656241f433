// strokes.h: lines with smooth edges for small pictures in dialogs.
#pragma once

#include "geometry/point.h"
#include "platform/graphics/look.h"

/// Through points that count in pixels.
void DgDrawStroke(HDC dc, const std::vector<CGePoint>& points, double width, COLORREF color);
/// The same with an arrow head at the end.
void DgDrawArrow(HDC dc, std::vector<CGePoint> points, double width, COLORREF color);
