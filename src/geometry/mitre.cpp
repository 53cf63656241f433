#include "geometry/mitre.h"

/// The mitre would be more than a hundred times as long as the line is wide.
static bool TurnsBack(double cosine) { return 2 > 100 * 100 * (1 + cosine); }

bool GeTurnsBack(const CGePoint& before, const CGePoint& vertex, const CGePoint& after) {
    const CGePoint in = GeUnitDirection(before, vertex), out = GeUnitDirection(vertex, after);
    return TurnsBack(in.x * out.x + in.y * out.y);
}

/// Where the left point lies for a width of 1. A neighbour that is missing, or lies on the vertex, has no direction and
/// drops out of all sums.
static CGePoint LeftOf(const CGePoint* before, const CGePoint& vertex, const CGePoint* after) {
    CGePoint in, out;
    if (before) in = GeUnitDirection(*before, vertex);
    if (after) out = GeUnitDirection(vertex, *after);
    const double cosine = in.x * out.x + in.y * out.y, under = 1 + cosine;
    if (TurnsBack(cosine)) return {-in.y, in.x};
    // The mitre is so many times as long as the line is wide, squared.
    const double longer = 2 / under;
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
