// road.cpp: road plans, as hosts lay them out and ask them.
#include "api/arguments.h"
#include "terrain/road_plan.h"

#include "morvelant.h"

// Builds road plans from vertices and answers two questions about them: which place lies at a
// station, and which station is nearest to a point. AsPlan and EditPlan turn a host's handle into
// a plan, while a vertex handle leads to a record that knows its plan and its index. FindVertex
// checks that the two belong together, and GetVertex leads from an index back to a handle. Calls
// that set a curve or a position need the vertex alone and reach the plan through it.
template <class... Reals>
static QmDbRPlan* AsPlan(void* handle, Reals... reals) {
    return AsKind<QmDbRPlan>(AsEntity(handle, reals...), EntRPlan);
}
template <class... Reals>
static QmDbRPlan* EditPlan(void* handle, Reals... reals) {
    // EditEntity has to agree first; AsPlan then checks the kind and receives the numbers.
    return EditEntity(handle) ? AsPlan(handle, reals...) : nullptr;
}
static QmRPlanRec* AsVertex(void* handle) { return KwFromHandle<QmRPlanRec>(handle, TagRoadElement); }
/// `None` also for a vertex of another plan.
static size_t FindVertex(const QmDbRPlan* plan, void* handle) {
    const QmRPlanRec* record = AsVertex(handle);
    // Without comparing the plans, vertex 2 of another plan would pass for vertex 2 of this one.
    return plan && record && &record->plan == plan ? record->index : QmDbRPlan::None;
}
static void* GetVertex(QmDbRPlan* plan, size_t index) { return plan ? KwToHandle(plan->GetRecord(index)) : nullptr; }

void* qmBlockAddRPlan(void* handle) {
    QmDbBlock* block = EditBlock(handle);
    return block ? KwToHandle(block->New(EntRPlan)) : nullptr;
}

/* Edits. */

void* qmRPlanAddVer(void* handle, double x, double y) {
    QmDbRPlan* plan = EditPlan(handle, x, y);
    if (!plan) return nullptr;
    plan->AddVertex({{x, y}});
    // The new vertex is reached as the plan's current one, so nothing that moves the current
    // vertex may come between the two calls.
    return GetVertex(plan, plan->GetCurrent());
}

int32_t qmRPlanDeleteVer(void* handle, void* vertex) {
    QmDbRPlan* plan = EditPlan(handle);
    if (!plan) return 0;
    // `None` is passed on for a vertex that is not found. A null handle instead clears the whole
    // plan below.
    if (vertex) return plan->DeleteVertex(FindVertex(plan, vertex));
    plan->Clear();
    return 1;
}

int32_t qmRPlanSetCurve(void* handle, double radius, double clothoid1, double clothoid2) {
    const QmRPlanRec* record = AsVertex(handle);
    // The order matters: the record is tested before its plan is touched, and the plan is changed
    // only after EditEntity agrees.
    return record && EditEntity(KwToHandle(&record->plan)) &&
           record->plan.SetCurve(record->index, radius, clothoid1, clothoid2);
}

int32_t qmRPlanSetPos(void* handle, double x, double y) {
    const QmRPlanRec* record = AsVertex(handle);
    return record && EditEntity(KwToHandle(&record->plan), x, y) && record->plan.SetPoint(record->index, {x, y});
}

/* The walk through the vertices. An index below 0 is one that no vertex has. */

void* qmRPlanGetVer(void* plan, int32_t index) { return GetVertex(AsPlan(plan), static_cast<size_t>(int64_t{index})); }
void* qmRPlanGetFirstVer(void* plan) { return qmRPlanGetVer(plan, 0); }
void* qmRPlanGetLastVer(void* handle) {
    QmDbRPlan* plan = AsPlan(handle);
    // In an empty plan the index wraps to the largest size_t, which no vertex has.
    return plan ? GetVertex(plan, plan->GetCount() - 1) : nullptr;
}
static void* GetNeighbour(QmDbRPlan* plan, void* vertex, size_t by) {
    const size_t index = FindVertex(plan, vertex);
    // `None` has to be caught before the sum, which could otherwise wrap to a real index.
    return index == QmDbRPlan::None ? nullptr : GetVertex(plan, index + by);
}
void* qmRPlanGetNextVer(void* plan, void* vertex) { return GetNeighbour(AsPlan(plan), vertex, 1); }
// Adding the largest size_t is a step back: 3 becomes 2, and 0 becomes an index without a vertex.
void* qmRPlanGetPrevVer(void* plan, void* vertex) { return GetNeighbour(AsPlan(plan), vertex, size_t(-1)); }

/* Stations. */

int32_t qmRPlanGetPoint(void* handle, double station, double* x, double* y, double* direction, int32_t* side) {
    const QmDbRPlan* plan = AsPlan(handle, station);
    QmDbRPlan::Place place;
    // On failure the host's variables keep their values.
    if (!plan || !plan->GetPlaceAt(station, place)) return 0;
    Put(x, y, place.point);
    Put(direction, place.direction);
    Put(side, place.side);
    return 1;
}

int32_t qmRPlanGetDist(void* handle, double x, double y, double* near_x, double* near_y, double* station,
                       double* distance) {
    const QmDbRPlan* plan = AsPlan(handle, x, y);
    CGePoint point;
    double along, away;
    // `along` and `away` start without a value, so they may be read only after GetNearest has
    // succeeded.
    if (!plan || !plan->GetNearest({x, y}, point, along, away)) return 0;
    Put(near_x, near_y, point);
    Put(station, along);
    Put(distance, away);
    return 1;
}
