// cut.h: what is left of a line, an arc or an outline that is trimmed or broken, and how far one is extended.
#pragma once

#include "geometry/point.h"

#include <vector>

/// A place along a way.
struct GeStation {
    double at = 0;
    CGePoint point;
};

/// On a ring it can lead through the start: then `to` comes before `from`.
struct GeStretch {
    GeStation from, to;
};

/// From its start at 0 to its end. A ring ends where it starts.
struct GeWay {
    GeStation start, end;
    bool ring = false;

    double GetLength() const { return end.at; }
    double GetLength(const GeStretch& part) const;
    /// What is shorter is no part of its own.
    double GetHair() const { return 1e-6 * std::min(1.0, end.at); }
};

/* Each answers the parts that are left. None: it cannot be done. */

/// Takes out the part with the pick, up to the next cut on both sides.
std::vector<GeStretch> GeTrim(const GeWay& way, const std::vector<GeStation>& cuts, double pick);
/// Takes out what lies between the points; on a ring that is from the first one on to the second.
std::vector<GeStretch> GeBreak(const GeWay& way, const GeStation& first, const GeStation& second);
/// Only divides it.
std::vector<GeStretch> GeBreakAt(const GeWay& way, const GeStation& point);
/// Goes on beyond an end, or back beyond the start, to the nearest of the edges.
std::vector<GeStretch> GeExtend(const GeWay& way, const std::vector<GeStation>& edges, bool at_start);
