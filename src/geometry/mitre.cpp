#include "geometry/mitre.h"

/// How far and in which direction the left point lies, for a width of 1.
static CGePoint LeftOf(const CGePoint* before, const CGePoint& vertex, const CGePoint* after) {
    if (before && after) {
        const double to_next = GeAngleOfLine(vertex, *after);
        double between = GeAngleOfLine(vertex, *before) - to_next;
        if (between < 0) between += TwoPi;
        const double half = between / 2, factor = 1 / std::cos(std::fabs(half - HalfPi));
        if (factor <= 100) return GeDirFromAngle(to_next + half) * std::min(factor, 10.0);
    }
    const double along = before ? GeAngleOfLine(*before, vertex) : after ? GeAngleOfLine(vertex, *after) : 0;
    return GeDirFromAngle(along + HalfPi);
}

void GeOffsetVertex(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double half_width, CGePoint* left,
                    CGePoint* right) {
    const CGePoint offset = LeftOf(before, vertex, after) * half_width;
    if (left) *left = vertex + offset;
    if (right) *right = vertex - offset;
}

CGePoint GeOffsetVertexOneSide(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double distance) {
    return vertex - LeftOf(before, vertex, after) * distance;
}
