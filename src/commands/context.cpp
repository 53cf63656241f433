// context.cpp: what the menu of a right click does with grips, with a vertex, and with the block of a reference.
#include "commands/dialogs.h"
#include "commands/recording.h"
#include "database/drawing.h"
#include "entities/polyline.h"
#include "foundation/language.h"
#include "foundation/remembered.h"
#include "foundation/text.h"
#include "terrain/road_plan.h"
#include "view/command.h"
#include "view/menu_ids.h"
#include "view/window_messages.h"

#include <algorithm>

/* Grips that are being dragged. */

/// For the next point, as the items follow each other.
static constexpr uint32_t GripSnaps[] = {SnapEnd,      SnapMid,     SnapIntersection,  SnapCenter,
                                         SnapQuadrant, SnapTangent, SnapPerpendicular, SnapNode,
                                         SnapInsert,   SnapNear,    SnapNone};

// True only when a typed coordinate has placed the grips. Dropping them, choosing a snap or
// leaving the dialog without a point all answer false, and so does an id that comes when no grip
// is being dragged.
static bool OnGripCommand(QmWindow& window, int32_t id) {
    if (!ViewWndGetDraggedGrip(window)) return false;
    if (id == MenuDropGrips) {
        ViewWndDropGrips(window);
    } else if (id == MenuGripInput) {
        CGePoint point = window.cursor;
        if (!DgInputCoord(window, point)) return false;
        ViewWndPlaceGrips(window, point);
        return true;
    } else {
        // The id serves as an index into the table: MenuGripSnapEnd gives entry 0, SnapEnd, and
        // the id two above it gives SnapIntersection. The ids must therefore run without gaps in
        // the order of the table.
        window.view->osnap.override_modes = GripSnaps[id - MenuGripSnapEnd];
    }
    return false;
}

/* The vertex that the menu was opened on. */

/// Radius of the corners that the menu rounds.
static constinit KwRemembered<double, 1> FilletRadius;

static bool AskFilletRadius(QmWindow& window) {
    constexpr size_t most = 30;
    std::u16string text = KwFormatFloat(*FilletRadius, 5);
    const POINT at = window.view->PointToPixel(window.cursor);
    if (!DgInputValue(window.hwnd, at, KwTranslate(u"FILLET_VAL_TITLE"), KwTranslate(u"FILLET_VAL_RADIUS"), text, most))
        return false;
    const double radius = ParseFloat(WithDecimalPoint(text));
    // Written as a negation so that a NaN is refused along with negative numbers. A radius of 0
    // passes. A refused value leaves the remembered one as it was.
    if (!(radius >= 0)) return false;
    *FilletRadius = radius;
    return true;
}

namespace {

/// Each answers whether it has changed anything.
struct VertexEdit {
    // Points to a member and not to an id, since polylines and multilines have menus with ids of
    // their own. One table thus serves both.
    int32_t QmVertexMenu::*item;
    bool (*edit)(const QmWindow& window, QmDbChain& chain, size_t vertex);
};

// Success is read from the number of vertices before and after. The distance is fixed on the
// screen: at 0.2 units a pixel, 50 pixels make 10 units.
bool Insert(const QmWindow& window, QmDbChain& chain, size_t vertex) {
    constexpr double pixels = 50;
    const size_t count = chain.GetCount();
    chain.InsertVertexAfter(vertex, pixels * window.GetPixelSize());
    return chain.GetCount() > count;
}

bool Delete(const QmWindow&, QmDbChain& chain, size_t vertex) {
    // A polyline of two vertices refuses here, and one of three goes on to DeleteVertex. For other
    // kinds of chain DeleteVertex alone decides.
    return (chain.kind != EntPolyline || chain.GetCount() > 2) && chain.DeleteVertex(vertex);
}

bool Fillet(const QmWindow&, QmDbChain& chain, size_t vertex) {
    // The cast holds for polylines only, so no other chain may get here. The radius is the one
    // that AskFilletRadius has just stored.
    return static_cast<QmDbPolyline&>(chain).FilletVertex(vertex, *FilletRadius);
}

bool Reverse(const QmWindow&, QmDbChain& chain, size_t) {
    chain.Reverse();
    return true;
}

template <bool on>
bool Fix(const QmWindow&, QmDbChain& chain, size_t vertex) {
    return chain.GetVertex(vertex)->SetFixed(on);
}

constexpr VertexEdit VertexEdits[] = {
    {&QmVertexMenu::insert, Insert},   {&QmVertexMenu::remove, Delete}, {&QmVertexMenu::fillet, Fillet},
    {&QmVertexMenu::reverse, Reverse}, {&QmVertexMenu::fix, Fix<true>}, {&QmVertexMenu::unfix, Fix<false>},
};

}  // namespace

// Takes drawing and block from the window, so callers first make sure that it still shows the
// block of the entity.
static void ShowEdited(QmWindow& window, QmDbEntity& entity) {
    window.GetDrawing()->RegenViews(entity);
    window.GetBlock()->selection.BuildGrips();
    ViewWndRedraw(window);
}

static void OnRoadCommand(QmWindow& window, int32_t id) {
    constexpr size_t fewest = 2;
    const auto* const record = KwFromHandle<QmRPlanRec>(window.menu_vertex, TagRoadElement);
    QmDbBlock* const block = window.GetBlock();
    if (!record || record->plan.block != block) return;
    QmDbRPlan& road = record->plan;
    const size_t vertex = record->index;
    // Compared again after the switch: a cancelled dialog or a refused deletion leaves the count
    // alone, and then no undo step is recorded.
    const uint32_t changes = block->drawing->change_count;
    QmUndoStep step;
    switch (id) {
        case MenuRoadCurrent:
            road.SetCurrent(static_cast<int32_t>(vertex));
            return;
        case MenuRoadContinue:
            ExecWndCommand(window, IdRoadPlan, 1);
            return;
        case MenuRoadInsert:
            // Kept before the change, as the step has to hold the road as it was.
            step.Keep(road);
            // Behind the vertex of the menu: opened on vertex 3, the new one gets index 4.
            road.InsertVertex(vertex + 1, {window.menu_point});
            break;
        case MenuRoadDelete:
            step.Keep(road);
            if (road.GetCount() > fewest) road.DeleteVertex(vertex);
            break;
        case MenuRoadValues:
            // The dialog is handed the road without an index, so the vertex is made the current
            // one first.
            road.SetCurrent(static_cast<int32_t>(vertex));
            step.Keep(road);
            DgInputRPlanVertex(window.hwnd, road);
            break;
        default:
            return;
    }
    // The order matters: the block is only dereferenced once the window is known to show it still,
    // since a dialog may have run in between.
    if (road.IsGone() || window.GetBlock() != block || block->drawing->change_count == changes) return;
    block->RecordUndo(std::move(step));
    ShowEdited(window, road);
}

static void OnVertexCommand(QmWindow& window, int32_t id) {
    // Asked before the vertex is looked up, so that no pointer has to outlast the dialog. The kind
    // of chain isn't known yet, hence the direct use of PolylineMenu.
    if (id == PolylineMenu.fillet && !AskFilletRadius(window)) return;
    const QmVertex* const vertex = KwFromHandle<QmVertex>(window.menu_vertex, TagVertex);
    QmDbBlock* const block = window.GetBlock();
    if (!vertex || vertex->chain.block != block) return;
    QmDbChain& chain = vertex->chain;
    const size_t index = vertex->GetIndex();
    const bool is_polyline = chain.kind == EntPolyline;
    const QmVertexMenu& menu = is_polyline ? PolylineMenu : MultilineMenu;
    if (id == menu.set_current) return chain.SetCurrent(static_cast<int32_t>(index));
    // The command goes on from the vertex.
    if (id == menu.go_on) return void(ExecWndCommand(window, is_polyline ? IdPline : IdMline, 1));

    const auto* const found = std::find_if(std::begin(VertexEdits), std::end(VertexEdits),
                                           [&](const VertexEdit& known) { return id == menu.*known.item; });
    if (found == std::end(VertexEdits)) return;
    QmUndoStep step;
    step.Keep(chain);
    // An edit that changed nothing drops the step unrecorded, and so does a chain that is gone
    // after it.
    if (!found->edit(window, chain, index) || chain.IsGone()) return;
    block->RecordUndo(std::move(step));
    // The undo step belongs to the block whatever the window shows, while views and grips are
    // renewed only if that block is still on display.
    if (window.GetBlock() == block) ShowEdited(window, chain);
}

bool OnWndContextCommand(QmWindow& window, int32_t id) {
    if (!window.view) return false;
    const QmWindowUse use(window);
    bool placed = false;
    {
        const QmUndoRecording recording(window);
        // The ranges of ids decide who gets the command: up to MenuGripSnapNone the grips, from
        // MenuRoadCurrent on the road, and between them the vertex, apart from MenuEditBlock. A
        // new id has to be placed accordingly. Only the branch behind the grips is closed to
        // read-only drawings.
        if (id <= MenuGripSnapNone)
            placed = OnGripCommand(window, id);
        else if (window.view && !window.GetDrawing()->read_only)
            id == MenuEditBlock     ? void(ViewWndBeginBlockEdit(window, window.GetDrawing()->blocks->GetActive()))
            : id >= MenuRoadCurrent ? OnRoadCommand(window, id)
                                    : OnVertexCommand(window, id);
    }
    ViewWndSetFocus(window);
    return placed;
}
