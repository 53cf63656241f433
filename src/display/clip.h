// clip.h: what is left of lines and areas inside a box.
#pragma once

#include "geometry/box.h"

#include <vector>

/// Cuts off what lies outside; false when nothing is left. An end inside stays exactly where it is.
bool DispClipSegment(const CGeRect& box, CGePoint& a, CGePoint& b);
/// Parts outside shrink onto the edges of the box.
std::vector<CGePoint> DispClipArea(const CGeRect& box, std::vector<CGePoint> area);
