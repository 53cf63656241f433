// geometry.cpp: calculations for hosts that draw shapes of their own.
#include "api/arguments.h"
#include "entities/intersect.h"
#include "foundation/lasting.h"
#include "geometry/fillet.h"

#include "morvelant.h"

// Hosts get polar points, fillets and intersections calculated here. Fillets and intersections
// take several calls: one computes and leaves the result in static state, and others fetch its
// points by index. A host must therefore fetch what it needs before it computes the next one.
void qmGetPolarPoint(double x, double y, double angle, double distance, double* out_x, double* out_y) {
    Put(out_x, out_y, GePolarPoint({x, y}, angle, distance));
}

/// One corner at a time, for all three functions.
static constinit QmFilletState FilletState;

int32_t qmFilletSetLines(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4) {
    return FilletState.SetLines({x1, y1, x2, y2}, {x3, y3, x4, y4});
}

int32_t qmFillet(double radius, double apex, double tangent) { return FilletState.Fillet(radius, apex, tangent); }

int32_t qmFilletGetPoint(uint32_t index, double* x, double* y) {
    // The index is unsigned, so -1 arrives as 4294967295 and is refused along with 7.
    if (!FilletState.valid || index > 6) return 0;
    Put(x, y, FilletState.points[index]);
    return 1;
}

/* Intersections. */

static constinit KwLasting<std::vector<CGePoint>> Intersections;

int32_t qmIntersection(void* entity1, void* entity2) {
    const QmDbEntity *a = AsEntity(entity1), *b = AsEntity(entity2);
    // 0 stands both for no intersection and for a handle without an entity.
    return a && b && EntIntersect(*a, *b, ExtendNone, *Intersections) ? static_cast<int32_t>(Intersections->size()) : 0;
}

int32_t qmInterGetPoint(uint32_t index, double* x, double* y) {
    const bool found = index < Intersections->size();
    Put(x, y, found ? (*Intersections)[index] : CGePoint());
    return found;
}
