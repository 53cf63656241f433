// polyline.cpp: the vertices of polylines, multilines and rectangles, as hosts add, find and delete them.
#include "entities/polyline.h"
#include "api/arguments.h"
#include "entities/multiline.h"
#include "entities/rectangle.h"
#include "geometry/fillet.h"

#include "morvelant.h"

/* Null for an entity of another kind. Those that begin with "Edit" are for what adds or deletes vertices. */

template <class... Reals>
static QmDbPolyline* AsPolyline(void* handle, Reals... reals) {
    return AsKind<QmDbPolyline>(AsEntity(handle, reals...), EntPolyline);
}
template <class... Reals>
static QmDbPolyline* EditPolyline(void* handle, Reals... reals) {
    return AsKind<QmDbPolyline>(EditEntity(handle, reals...), EntPolyline);
}
template <class... Reals>
static QmDbMline* AsMline(void* handle, Reals... reals) {
    return AsKind<QmDbMline>(AsEntity(handle, reals...), EntMline);
}
template <class... Reals>
static QmDbMline* EditMline(void* handle, Reals... reals) {
    return AsKind<QmDbMline>(EditEntity(handle, reals...), EntMline);
}

/// Null also for a vertex of another chain, and one that has gone.
static const QmVertex* AsVertex(void* handle, const QmDbChain& chain) {
    // The chain is compared by address, so a vertex of an equal but separate chain is refused. A
    // chain keeps plain and simple vertices in two lists, and the index counts in the list that
    // `simple` names, so it has to be measured against the size of that one.
    const QmVertex* vertex = KwFromHandle<QmVertex>(handle, TagVertex);
    return vertex && &vertex->chain == &chain && vertex->GetIndex() < chain.GetVertices(vertex->simple).size()
               ? vertex
               : nullptr;
}

/// The index of a vertex that can be edited; where there is none, the number of vertices or more.
static size_t FindVertex(void* handle, const QmDbChain& chain) {
    const QmVertex* vertex = AsVertex(handle, chain);
    // A simple vertex is refused because its index counts in the other list and would hit an
    // unrelated plain vertex.
    return vertex && !vertex->simple ? vertex->GetIndex() : chain.GetCount();
}

/* Adding and deleting. */

static void* AddVertex(QmDbChain* chain, void* before, const CGePlineVertex& vertex) {
    if (!chain) return nullptr;
    // Without `before` the vertex goes to the end: in a chain of 3 the index is 3. With `before`
    // at index 1 the new vertex becomes vertex 1.
    const size_t index = before ? FindVertex(before, *chain) : chain->GetCount();
    // FindVertex reports a handle it cannot place as the count, which is also the index for
    // appending. Without this test a bad `before` would quietly add the vertex at the end.
    if (before && index >= chain->GetCount()) return nullptr;
    chain->InsertVertex(index, vertex);
    return KwToHandle(chain->GetVertex(index));
}

// Measures from `from`, or from the last vertex where it is null, but adds at the end in both
// cases. In a chain of 4 with `from` at index 1, the point is reckoned from vertex 1 and becomes
// vertex 4.
static void* AddVertexToward(QmDbChain* chain, void* from, double angle, double distance) {
    // An empty chain has nothing to measure from. The test has to come before GetCount() - 1,
    // which would wrap round at 0.
    if (!chain || !chain->GetCount()) return nullptr;
    const size_t index = from ? FindVertex(from, *chain) : chain->GetCount() - 1;
    if (index >= chain->GetCount()) return nullptr;
    // The null `before` asks AddVertex to append.
    return AddVertex(chain, nullptr, {GePolarPoint(chain->GetVertices(false)[index].point, angle, distance)});
}

// Just the point is given here; qmPlineAddVer2 also passes the bulge and both widths.
void* qmPlineAddVer(void* polyline, void* before, double x, double y) {
    return AddVertex(EditPolyline(polyline, x, y), before, {{x, y}});
}

void* qmPlineAddVer2(void* polyline, void* before, double x, double y, double bulge, double start_width,
                     double end_width) {
    return AddVertex(EditPolyline(polyline, x, y, bulge, start_width, end_width), before,
                     {{x, y}, bulge, start_width, end_width});
}

void* qmPlineAddVerDir(void* polyline, void* from, double angle, double distance) {
    return AddVertexToward(EditPolyline(polyline, angle, distance), from, angle, distance);
}

int32_t qmPlineDeleteVer(void* handle, void* vertex) {
    QmDbPolyline* polyline = EditPolyline(handle);
    if (!polyline) return 0;
    // A vertex that is not found arrives as an index past the end, so this relies on DeleteVertex
    // to turn such an index down and return 0.
    if (vertex) return polyline->DeleteVertex(FindVertex(vertex, *polyline));
    // A null vertex stands for all of them, so hosts that pass on a failed search empty the
    // polyline.
    polyline->ClearVertices();
    return 1;
}

static int32_t Reverse(QmDbChain* chain) {
    if (chain) chain->Reverse();
    // The result tells whether there was a chain to edit, not whether its order changed.
    return chain != nullptr;
}
int32_t qmPlineReverse(void* polyline) { return Reverse(EditPolyline(polyline)); }
int32_t qmMlineReverse(void* multiline) { return Reverse(EditMline(multiline)); }

void* qmMlineAddVer(void* multiline, void* before, double x, double y) {
    return AddVertex(EditMline(multiline, x, y), before, {{x, y}});
}

void* qmMlineAddVerDir(void* multiline, void* from, double angle, double distance) {
    return AddVertexToward(EditMline(multiline, angle, distance), from, angle, distance);
}

// Null has no special meaning here, unlike in qmPlineDeleteVer: it goes through FindVertex as any
// other handle does, and the multiline is not cleared.
int32_t qmMlineDeleteVer(void* handle, void* vertex) {
    QmDbMline* multiline = EditMline(handle);
    return multiline && multiline->DeleteVertex(FindVertex(vertex, *multiline));
}

/* Walking and finding. */

/// An index below 0 is one that no vertex has.
static void* GetVertex(const QmDbChain* chain, bool simple, size_t index) {
    if (!chain) return nullptr;
    return KwToHandle(simple ? chain->GetSimpleVertex(index) : chain->GetVertex(index));
}
static void* GetVertex(const QmDbChain* chain, int32_t index) {
    // The simple list is walked where the chain has one, so hosts may receive simple vertices,
    // which FindVertex then refuses for edits. Widening and casting turns -1 into the largest
    // size_t, so a negative index is handled as one past the end.
    return GetVertex(chain, chain && chain->HasSimpleVertices(), static_cast<size_t>(int64_t{index}));
}
static void* GetLast(const QmDbChain* chain) {
    const bool simple = chain && chain->HasSimpleVertices();
    // With 4 vertices this asks for index 3. In an empty list 0 - 1 wraps to the largest size_t,
    // which no vertex has.
    return chain ? GetVertex(chain, simple, chain->GetVertices(simple).size() - 1) : nullptr;
}
static void* GetNeighbour(const QmDbChain* chain, void* handle, int32_t by) {
    const QmVertex* vertex = chain ? AsVertex(handle, *chain) : nullptr;
    // The walk stays in the list that the vertex came from, whatever the chain has now. A step of
    // -1 is added as the largest size_t: index 3 wraps to 2, and index 0 gives an index that no
    // vertex has.
    return vertex ? GetVertex(chain, vertex->simple, vertex->GetIndex() + static_cast<size_t>(int64_t{by})) : nullptr;
}
static void* GetVertexAt(const QmDbChain* chain, const CGePoint& point, double tolerance) {
    // This gives a plain vertex even where the chain has simple ones, so the result can serve as
    // `before` or `from`. A miss is not tested for here: GetVertex has to answer the index that
    // FindVertexAt then gives.
    return chain ? KwToHandle(chain->GetVertex(chain->FindVertexAt(point, tolerance))) : nullptr;
}

void* qmPlineGetVer(void* polyline, int32_t index) { return GetVertex(AsPolyline(polyline), index); }
void* qmPlineGetFirstVer(void* polyline) { return GetVertex(AsPolyline(polyline), 0); }
void* qmPlineGetLastVer(void* polyline) { return GetLast(AsPolyline(polyline)); }
void* qmPlineGetNextVer(void* polyline, void* vertex) { return GetNeighbour(AsPolyline(polyline), vertex, 1); }
void* qmPlineGetPrevVer(void* polyline, void* vertex) { return GetNeighbour(AsPolyline(polyline), vertex, -1); }
void* qmPlineGetVerPt(void* polyline, double x, double y, double tolerance) {
    return GetVertexAt(AsPolyline(polyline, x, y, tolerance), {x, y}, tolerance);
}

void* qmMlineGetVer(void* multiline, int32_t index) { return GetVertex(AsMline(multiline), index); }
void* qmMlineGetFirstVer(void* multiline) { return GetVertex(AsMline(multiline), 0); }
void* qmMlineGetLastVer(void* multiline) { return GetLast(AsMline(multiline)); }
void* qmMlineGetNextVer(void* multiline, void* vertex) { return GetNeighbour(AsMline(multiline), vertex, 1); }
void* qmMlineGetPrevVer(void* multiline, void* vertex) { return GetNeighbour(AsMline(multiline), vertex, -1); }
void* qmMlineGetVerPt(void* multiline, double x, double y, double distance) {
    return GetVertexAt(AsMline(multiline, x, y, distance), {x, y}, distance);
}

void* qmPlineGetSeg(void* handle, double x, double y, double half_size) {
    const QmDbPolyline* polyline = AsPolyline(handle, x, y, half_size);
    // A segment has no handle of its own; the host gets the vertex at the segment's index.
    return polyline ? KwToHandle(polyline->GetVertex(polyline->FindSegmentAt({x, y}, half_size))) : nullptr;
}
void* qmMlineGetSeg(void*) { return nullptr; }

/* The curve. */

int32_t qmPlineSimple(void* handle, int32_t on, int32_t steps) {
    // qmPlineGetVer and qmPlineGetLastVer ask for simple vertices at each call, so an index that
    // the host kept from before this call may lead to another vertex afterwards.
    QmDbPolyline* polyline = AsPolyline(handle);
    return polyline && polyline->BuildSimpleVertices(on, steps);
}

int32_t qmPlineContainPoint(void* handle, double x, double y) {
    const QmDbPolyline* polyline = AsPolyline(handle, x, y);
    return polyline ? polyline->ContainsPoint({x, y}) : 0;
}

int32_t qmPlineGetRoundPrm(void* handle, void* vertex, double* x1, double* y1, double* bulge, double* x2, double* y2) {
    const QmDbPolyline* polyline = AsPolyline(handle);
    const size_t index = polyline ? FindVertex(vertex, *polyline) : 0;
    // The outputs stay untouched on this way out, also for a simple vertex, which FindVertex
    // refuses.
    if (!polyline || index >= polyline->GetCount()) return 0;
    GeFillet corner;
    // The values are written even if the corner is not round, so hosts have to go by the result
    // and not by the outputs.
    const bool is_round = polyline->GetRoundParams(index, corner);
    Put(x1, y1, corner.start);
    Put(bulge, corner.bulge);
    Put(x2, y2, corner.end);
    return is_round;
}

/* Rectangles. */

int32_t qmRectGetPolyline(void* handle, double* x, double* y, double* bulge) {
    const QmDbRect* rect = AsKind<QmDbRect>(AsEntity(handle), EntRect);
    // All three arrays are required. No size is passed, so the host must have room in each for the
    // whole outline.
    if (!rect || !x || !y || !bulge) return 0;
    int32_t count = 0;
    for (const CGePlineVertex& v : rect->GetValue().GetOutline()) {
        x[count] = v.point.x;
        y[count] = v.point.y;
        // The count goes up with the last of the three writes, so x, y and bulge of one vertex
        // share an index.
        bulge[count++] = v.value;
    }
    return count;
}
