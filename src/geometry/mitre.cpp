#include "geometry/mitre.h"

/// Where the left point lies for a width of 1. A neighbour that is missing, or lies on the vertex, has no direction and
/// drops out of all sums.
static CGePoint LeftOf(const CGePoint* before, const CGePoint& vertex, const CGePoint* after) {
    CGePoint in, out;
    if (before) in = GeUnitDirection(*before, vertex);
    if (after) out = GeUnitDirection(vertex, *after);
    const double under = 1 + in.x * out.x + in.y * out.y;
    // The mitre is so many times as long as the line is wide, squared.
    const double longer = 2 / under;
    if (longer > 100 * 100) return {-in.y, in.x};
    const CGePoint mitre = (in + out) * ((longer > 10 * 10 ? 10 / std::sqrt(longer) : 1) / under);
    return {-mitre.y, mitre.x};
}

void GeOffsetVertex(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double half_width,
                    CGePoint* left, CGePoint* right) {
    const CGePoint offset = LeftOf(before, vertex, after) * half_width;
    if (left) *left = vertex + offset;
    if (right) *right = vertex - offset;
}

CGePoint GeOffsetVertexOneSide(const CGePoint* before, const CGePoint& vertex, const CGePoint* after, double distance) {
    return vertex - LeftOf(before, vertex, after) * distance;
}
