// turn.h: directions of evenly spaced angles, for a fraction of what their sines and cosines cost.
#pragma once

#include "geometry/point.h"

/// Calls `put(i, cosine, sine)` for the angles first + i * step.
template <class Put>
inline void GeTurn(double first, double step, int count, Put put) {
    const CGePoint turn = GeDirFromAngle(step);
    for (int i = 0; i < count;) {
        CGePoint u = GeDirFromAngle(first + i * step);
        // Each is the one before, turned by a step. A fresh start now and then keeps rounding errors out of sight.
        for (const int end = std::min(i + 16, count); i < end; ++i) {
            put(i, u.x, u.y);
            u = {u.x * turn.x - u.y * turn.y, u.x * turn.y + u.y * turn.x};
        }
    }
}
