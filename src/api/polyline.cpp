// polyline.cpp: the vertices of polylines, as hosts add, find and delete them.
#include "entities/polyline.h"
#include "api/arguments.h"
#include "geometry/fillet.h"

#include "morvelant.h"

static QmDbPolyline* AsPolyline(QmDbEntity* entity) {
    return entity && entity->kind == EntPolyline ? static_cast<QmDbPolyline*>(entity) : nullptr;
}
template <class... Reals>
static QmDbPolyline* AsPolyline(void* handle, Reals... reals) {
    return AsPolyline(AsEntity(handle, reals...));
}
/// For what adds or deletes vertices.
template <class... Reals>
static QmDbPolyline* EditPolyline(void* handle, Reals... reals) {
    return AsPolyline(EditEntity(handle, reals...));
}

/// Null also for a vertex of another chain, and one that has gone.
static const QmVertex* AsVertex(void* handle, const QmDbChain& chain) {
    const QmVertex* vertex = KwFromHandle<QmVertex>(handle, TagVertex);
    return vertex && &vertex->chain == &chain && vertex->GetIndex() < chain.GetVertices(vertex->simple).size()
               ? vertex
               : nullptr;
}

/// The index of a vertex that can be edited; where there is none, the number of vertices or more.
static size_t FindVertex(void* handle, const QmDbChain& chain) {
    const QmVertex* vertex = AsVertex(handle, chain);
    return vertex && !vertex->simple ? vertex->GetIndex() : chain.GetCount();
}

/* Adding and deleting. */

static void* AddVertex(QmDbChain* chain, void* before, const CGePlineVertex& vertex) {
    if (!chain) return nullptr;
    const size_t index = before ? FindVertex(before, *chain) : chain->GetCount();
    if (before && index >= chain->GetCount()) return nullptr;
    chain->InsertVertex(index, vertex);
    return KwToHandle(chain->GetVertex(index));
}

static void* AddVertexToward(QmDbChain* chain, void* from, double angle, double distance) {
    if (!chain || !chain->GetCount()) return nullptr;
    const size_t index = from ? FindVertex(from, *chain) : chain->GetCount() - 1;
    if (index >= chain->GetCount()) return nullptr;
    return AddVertex(chain, nullptr, {GePolarPoint(chain->GetVertices(false)[index].point, angle, distance)});
}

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
    if (vertex) return polyline->DeleteVertex(FindVertex(vertex, *polyline));
    polyline->ClearVertices();
    return 1;
}

int32_t qmPlineReverse(void* handle) {
    QmDbPolyline* polyline = EditPolyline(handle);
    if (polyline) polyline->Reverse();
    return polyline != nullptr;
}

/* Walking and finding. */

static void* GetVertex(const QmDbPolyline& polyline, bool simple, size_t index) {
    return KwToHandle(simple ? polyline.GetSimpleVertex(index) : polyline.GetVertex(index));
}

void* qmPlineGetVer(void* handle, int32_t index) {
    const QmDbPolyline* polyline = AsPolyline(handle);
    return polyline && index >= 0 ? GetVertex(*polyline, polyline->HasSimpleVertices(), static_cast<size_t>(index))
                                  : nullptr;
}

void* qmPlineGetFirstVer(void* polyline) { return qmPlineGetVer(polyline, 0); }

void* qmPlineGetLastVer(void* handle) {
    const QmDbPolyline* polyline = AsPolyline(handle);
    if (!polyline) return nullptr;
    const bool simple = polyline->HasSimpleVertices();
    return GetVertex(*polyline, simple, polyline->GetVertices(simple).size() - 1);
}

/// Before the first one comes an index that no vertex has.
static void* GetNeighbour(void* handle, void* vertex_handle, size_t by) {
    const QmDbPolyline* polyline = AsPolyline(handle);
    const QmVertex* vertex = polyline ? AsVertex(vertex_handle, *polyline) : nullptr;
    return vertex ? GetVertex(*polyline, vertex->simple, vertex->GetIndex() + by) : nullptr;
}

void* qmPlineGetNextVer(void* polyline, void* vertex) { return GetNeighbour(polyline, vertex, 1); }
void* qmPlineGetPrevVer(void* polyline, void* vertex) { return GetNeighbour(polyline, vertex, SIZE_MAX); }

void* qmPlineGetVerPt(void* handle, double x, double y, double tolerance) {
    const QmDbPolyline* polyline = AsPolyline(handle, x, y, tolerance);
    return polyline ? KwToHandle(polyline->GetVertex(polyline->FindVertexAt({x, y}, tolerance))) : nullptr;
}

void* qmPlineGetSeg(void* handle, double x, double y, double half_size) {
    const QmDbPolyline* polyline = AsPolyline(handle, x, y, half_size);
    return polyline ? KwToHandle(polyline->GetVertex(polyline->FindSegmentAt({x, y}, half_size))) : nullptr;
}

/* The curve. */

int32_t qmPlineSimple(void* handle, int32_t on, int32_t steps) {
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
    if (!polyline || index >= polyline->GetCount()) return 0;
    GeFillet corner;
    const bool is_round = polyline->GetRoundParams(index, corner);
    const auto put = [](double* to, double value) {
        if (to) *to = value;
    };
    put(x1, corner.start.x);
    put(y1, corner.start.y);
    put(bulge, corner.bulge);
    put(x2, corner.end.x);
    put(y2, corner.end.y);
    return is_round;
}
