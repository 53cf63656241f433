// surface.h: a surface of triangles, and the section of it along a line of straight pieces and arcs.
#pragma once

#include "geometry/box_tree.h"
#include "geometry/line.h"
#include "terrain/shape.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

/// A host reads these from the buffer itself, as four doubles each.
struct CSurfPoint {
    double x = 0, y = 0, z = 0;
    /// The way along the plan.
    double station = 0;
};
static_assert(sizeof(CSurfPoint) == 32);

class CSurface {
public:
    std::vector<CTinShape> triangles;

    /// False for one that is a point in the plan.
    bool AddTriangle(const CTinShape& triangle);
    void ClearTriangles();
    /// Where they lie is learned anew.
    void ForgetTree() { tree.Clear(); }
    /// The first triangle that covers the point, with its edges; null for none.
    const CTinShape* Find(const CGePoint& point) const;
    /// 0 beside the surface.
    double GetZ(const CGePoint& point) const;

    /// Arcs are divided by an angle in degrees.
    CSurfPoint* MakeBuffer(size_t points, double step);
    void FreeBuffer();

    void ClearPlan() { plan.clear(); }
    /// The bulge is that of the piece behind the vertex. False for the last vertex again.
    bool AddPlanVertex(const CGePoint& point, double bulge);
    /// Fills the buffer and answers the number of points. What finds no place is left out.
    size_t MakeSection();
    const CSurfPoint* GetSectionPoint(size_t index) const { return index < count ? &section[index] : nullptr; }

private:
    struct PlanVertex {
        CGePoint point;
        double bulge;
    };
    std::vector<PlanVertex> plan;
    struct FreeMemory {
        void operator()(CSurfPoint* points) const { std::free(points); }
    };
    /// The system gives its pages when they are first written to: a host may ask for far more than it needs.
    std::unique_ptr<CSurfPoint[], FreeMemory> section;
    size_t capacity = 0, count = 0;
    double angle_step = 0;
    /// Made when it is first needed.
    mutable CGeBoxTree tree;

    const CGeBoxTree& GetTree() const;
    void Record(const CGePoint& at, double z, double station);
    void Walk(const CGeLine& piece, double& station);
};
