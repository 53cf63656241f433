// sections.cpp: areas of cross sections, and sections of a surface, as hosts ask for them.
#include "api/arguments.h"
#include "foundation/lasting.h"
#include "terrain/cross_section.h"
#include "terrain/surface.h"

#include "morvelant.h"

// Works out the areas of a cross section, and heights and sections of a surface made of triangles.
// The calls take no handle: they all work on two shared objects, so what one job leaves behind is
// there for the next until it is cleared. For areas, the host begins a line, adds points, ends it,
// calculates, and then reads results by index. For the surface, triangles come before questions
// about height, and triangles and plan vertices before the section is made.
static constinit KwLasting<CRoadCrossSection> CrossSection;
static constinit KwLasting<CSurface> Surface;

// The comma drops whatever the call gives, and the host gets 1.
int32_t qmCSectClear() { return CrossSection->Clear(), 1; }
int32_t qmCSectBegin(int32_t line) { return CrossSection->Begin(line), 1; }
int32_t qmCSectAddPoint(double x, double y) {
    return std::isfinite(x) && std::isfinite(y) && CrossSection->AddPoint({x, y});
}
int32_t qmCSectEnd() { return CrossSection->End(), 1; }

int32_t qmCSectCalcArea() {
    CrossSection->CalcAreas();
    // The count bounds the index for qmCSectGetArea: with 3 areas, 0 to 2.
    return static_cast<int32_t>(CrossSection->GetAreas().size());
}

static const CGeVertexList* GetArea(int32_t index) {
    const auto& areas = CrossSection->GetAreas();
    // The pointer leads into the shared list, so it must be used before the areas change.
    return 0 <= index && static_cast<size_t>(index) < areas.size() ? &areas[static_cast<size_t>(index)] : nullptr;
}

int32_t qmCSectGetArea(int32_t index, double* area, int32_t* points) {
    const CGeVertexList* polygon = GetArea(index);
    if (!polygon) return 0;
    // The sign is turned: where GetArea gives -12.5, the host reads 12.5.
    Put(area, -polygon->GetArea());
    Put(points, static_cast<int32_t>(polygon->GetCount()));
    return 1;
}

int32_t qmCSectGetAreaPoint(int32_t index, int32_t point, double* x, double* y) {
    const CGeVertexList* polygon = GetArea(index);
    CGePoint at;
    // The lower bound is tested before the cast; the upper one is left to GetPointAt.
    if (!polygon || point < 0 || !polygon->GetPointAt(static_cast<size_t>(point), at)) return 0;
    Put(x, y, at);
    return 1;
}

void* qmSurfInitialize(int32_t capacity, double step) {
    // A negative capacity counts as 0, as the cast would make a huge size of it.
    return Surface->MakeBuffer(static_cast<size_t>(std::max(capacity, 0)), step);
}
int32_t qmSurfUnInitialize() { return Surface->FreeBuffer(), 1; }
int32_t qmSurfClearTriangles() { return Surface->ClearTriangles(), 1; }

int32_t qmSurfAddTriangle(double x1, double y1, double z1, double x2, double y2, double z2, double x3, double y3,
                          double z3) {
    // All nine numbers are tested first, so a triangle is added whole or not at all.
    for (double value : {x1, y1, z1, x2, y2, z2, x3, y3, z3})
        if (!std::isfinite(value)) return 0;
    return Surface->AddTriangle({{{x1, y1, z1}, {x2, y2, z2}, {x3, y3, z3}}});
}

int32_t qmSurfGetZ(double x, double y, double* z) {
    const CTinShape* triangle = Surface->Find({x, y});
    // Outside the triangles z becomes 0, which may also be a real height; only the result tells
    // them apart.
    Put(z, triangle ? triangle->GetHeight({x, y}) : 0);
    return triangle != nullptr;
}

int32_t qmSurfGetZ_dbg(double x, double y, double* z, double* x1, double* y1, double* z1, double* x2, double* y2,
                       double* z2, double* x3, double* y3, double* z3) {
    const CTinShape* triangle = Surface->Find({x, y});
    // A default triangle stands in for a miss, so the corners are written either way.
    const CTinShape found = triangle ? *triangle : CTinShape();
    double* const to[3][3] = {{x1, y1, z1}, {x2, y2, z2}, {x3, y3, z3}};
    for (int i = 0; i < 3; ++i) {
        Put(to[i][0], to[i][1], found.corners[i]);
        Put(to[i][2], found.corners[i].z);
    }
    return qmSurfGetZ(x, y, z);
}

int32_t qmSurfClearPlan() { return Surface->ClearPlan(), 1; }
int32_t qmSurfAddPlanVer(double x, double y, double bulge) {
    return std::isfinite(x) && std::isfinite(y) && std::isfinite(bulge) && Surface->AddPlanVertex({x, y}, bulge);
}
int32_t qmSurfMakeSection() { return static_cast<int32_t>(Surface->MakeSection()); }

int32_t qmSurfGetSectPoint(int32_t index, double* x, double* y, double* z) {
    const CSurfPoint* point = index < 0 ? nullptr : Surface->GetSectionPoint(static_cast<size_t>(index));
    // Without a point, x and y keep the host's values while z is set to 0.
    if (point) {
        Put(x, point->x);
        Put(y, point->y);
    }
    Put(z, point ? point->z : 0);
    return point != nullptr;
}
