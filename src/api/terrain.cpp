// terrain.cpp: terrains, as hosts fill and ask them.
#include "api/arguments.h"
#include "terrain/tin_entity.h"

#include "morvelant.h"

template <class... Reals>
static QmDbTIN* AsTin(void* handle, Reals... reals) {
    return AsKind<QmDbTIN>(AsEntity(handle, reals...), EntTIN);
}
template <class... Reals>
static QmDbTIN* EditTin(void* handle, Reals... reals) {
    return EditEntity(handle) ? AsTin(handle, reals...) : nullptr;
}
static CTinPoint* AsPoint(void* handle) { return KwFromHandle<CTinPoint>(handle, TagTerrainPoint); }
static CTinTrian* AsTriangle(void* handle) { return KwFromHandle<CTinTrian>(handle, TagTerrainTriangle); }

void* qmBlockAddTIN(void* handle) {
    QmDbBlock* block = EditBlock(handle);
    return block ? KwToHandle(block->New(EntTIN)) : nullptr;
}

/* Edits. */

int32_t qmTinClear(void* handle, int32_t only_triangles) {
    QmDbTIN* tin = EditTin(handle);
    if (tin) only_triangles ? tin->ClearTriangles() : tin->Clear();
    return tin != nullptr;
}

int32_t qmTinLoad(void* handle, const char16_t* file, int32_t embed) {
    QmDbTIN* tin = EditTin(handle);
    return tin && tin->LoadFile(AsText(file), embed);
}

int32_t qmTinSave(void* handle, const char16_t* file, int32_t) {
    const QmDbTIN* tin = AsTin(handle);
    return tin && tin->Save(AsText(file));
}

void* qmTinAddPoint(void* handle, int32_t, double x, double y, double z) {
    QmDbTIN* tin = EditTin(handle, x, y, z);
    return tin ? KwToHandle(tin->AddPoint({x, y, z})) : nullptr;
}

void* qmTinAddTrian(void* handle, void* point1, void* point2, void* point3) {
    QmDbTIN* tin = EditTin(handle);
    return tin ? KwToHandle(tin->AddTriangle(AsPoint(point1), AsPoint(point2), AsPoint(point3))) : nullptr;
}

int32_t qmTinDelPoint(void* handle, void* point_handle) {
    QmDbTIN* tin = EditTin(handle);
    CTinPoint* point = AsPoint(point_handle);
    if (!tin || !point || &point->model != tin) return 0;
    tin->DeletePoint(*point);
    return 1;
}

int32_t qmTinDelTrian(void* handle, void* triangle_handle) {
    QmDbTIN* tin = EditTin(handle);
    CTinTrian* triangle = AsTriangle(triangle_handle);
    if (!tin || !triangle) return 0;
    if (&triangle->GetModel() == tin) tin->DeleteTriangle(*triangle);
    return 1;
}

int32_t qmTinNormalize(void* handle) {
    QmDbTIN* tin = EditTin(handle);
    if (tin) tin->Normalize();
    return tin != nullptr;
}

/* Questions. */

int32_t qmTinGetZ(void* handle, double x, double y, double* z) {
    const QmDbTIN* tin = AsTin(handle, x, y);
    double height;
    if (!tin || !tin->GetZ({x, y}, height)) return 0;
    Put(z, height);
    return 1;
}

int32_t qmTinInterLine(void* handle, double x0, double y0, double x1, double y1) {
    QmDbTIN* tin = AsTin(handle, x0, y0, x1, y1);
    return tin ? static_cast<int32_t>(tin->IntersectLine({x0, y0}, {x1, y1})) : 0;
}

int32_t qmTinInterGetPoint(void* handle, int32_t index, double* x, double* y, double* z) {
    const QmDbTIN* tin = AsTin(handle);
    if (!tin) return 0;
    const CGePoint3* point = index < 0 ? nullptr : tin->GetProfilePoint(static_cast<size_t>(index));
    const CGePoint3 at = point ? *point : CGePoint3();
    Put(x, y, at);
    Put(z, at.z);
    return point != nullptr;
}

/* The walk through the points and the triangles. */

void* qmTinPointGetFirst(void* handle) {
    const QmDbTIN* tin = AsTin(handle);
    return tin ? KwToHandle(tin->points.GetFirst()) : nullptr;
}

void* qmTinPointGetNext(void* handle, void* point) {
    return AsTin(handle) && AsPoint(point) ? KwToHandle(AsPoint(point)->next) : nullptr;
}

void* qmTinPointGetByPos(void* handle, double x, double y, double distance) {
    const QmDbTIN* tin = AsTin(handle, x, y, distance);
    return tin ? KwToHandle(tin->FindPoint({x, y}, distance)) : nullptr;
}

void* qmTinTrianGetFirst(void* handle) {
    const QmDbTIN* tin = AsTin(handle);
    return tin ? KwToHandle(tin->triangles.GetFirst()) : nullptr;
}

void* qmTinTrianGetNext(void* handle, void* triangle) {
    return AsTin(handle) && AsTriangle(triangle) ? KwToHandle(AsTriangle(triangle)->next) : nullptr;
}

void* qmTinTrianGetByPos(void* handle, double x, double y) {
    const QmDbTIN* tin = AsTin(handle, x, y);
    return tin ? KwToHandle(tin->FindTriangle({x, y})) : nullptr;
}
