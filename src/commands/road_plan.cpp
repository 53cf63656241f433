// road_plan.cpp: RPLAN: the straight lines of a road. Curves come later, vertex by vertex.
#include "terrain/road_plan.h"
#include "commands/grow.h"
#include "commands/table.h"

namespace {

// Grows a road plan by one vertex per point. The base class drives the steps and reaches the plan
// through the overrides here, which count, read, add and delete vertices of the new entity.
class RoadPlan : public QmGrowCommand {
public:
    explicit RoadPlan(QmWindow& window);

private:
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    QmDbRPlan& GetPlan() const { return GetNew<QmDbRPlan>(); }

    // The plan whose vertex the menu was opened on. The handle is resolved by its tag, and one
    // that gives no road element yields null.
    QmDbEntity* FindOld() const override {
        const auto* const record = KwFromHandle<QmRPlanRec>(window.menu_vertex, TagRoadElement);
        return record ? &record->plan : nullptr;
    }
    size_t GetCount() const override { return GetPlan().GetCount(); }
    CGePoint GetPoint(size_t index) const override { return GetPlan().GetValue().vertices[index].point; }
    void Add(const CGePoint& at) override { GetPlan().AddVertex({at}); }
    // Needs at least one vertex: with none, the unsigned `GetCount() - 1` would wrap around to a
    // huge index. The menu offers the undo under `HasVertex`.
    bool DeleteLast() override { return GetPlan().DeleteVertex(GetCount() - 1); }
};

const QmCmdStep RoadPlan::Steps[] = {
    {First, u"RPLAN_START", &RoadPlan::TakePoint},
    {Next, u"RPLAN_NEXT", &RoadPlan::TakePoint, &RoadPlan::ShowSegment},
};

const QmCmdItem RoadPlan::Menu[] = {
    QmCmdItem{1, u"PLINE_MENU_ENTER", &QmStepCommand::ChooseExit}.If(&RoadPlan::HasVertex),
    {3, u"ENT_MENU_CANCEL", &RoadPlan::ChooseCancel},
    Separator,
    {2, u"PLINE_MENU_UNDO", &RoadPlan::ChooseUndo, nullptr, &RoadPlan::HasVertex},
    Separator,
    InputItem(5),
    SnapItems,
};

RoadPlan::RoadPlan(QmWindow& window) : QmGrowCommand(window, EntRPlan, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeRPlan(QmWindow& window) { return new RoadPlan(window); }
