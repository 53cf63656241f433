// context.cpp: what the menu of a right click does with grips, with a vertex, and with the block of a reference.
#include "commands/dialogs.h"
#include "commands/recording.h"
#include "database/drawing.h"
#include "entities/polyline.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "terrain/road_plan.h"
#include "view/command.h"
#include "view/window_messages.h"

#include <algorithm>

/* Grips that are being dragged. */

/// For the next point.
static constexpr uint32_t GripSnaps[] = {SnapEnd,      SnapMid,     SnapIntersection,  SnapCenter,
                                         SnapQuadrant, SnapTangent, SnapPerpendicular, SnapNode,
                                         SnapInsert,   SnapNear,    SnapNone};

static bool OnGripCommand(QmWindow& window, int32_t id) {
    constexpr int32_t drop = 32101, input = 32102, first_snap = 32103;
    if (!ViewWndGetDraggedGrip(window)) return false;
    if (id == drop) {
        ViewWndDropGrips(window);
    } else if (id == input) {
        CGePoint point = window.cursor;
        if (!DgInputCoord(window, point)) return false;
        ViewWndPlaceGrips(window, point);
        return true;
    } else {
        window.view->osnap.override_modes = GripSnaps[id - first_snap];
    }
    return false;
}

/* The vertex that the menu was opened on. */

/// Radius of the corners that the menu rounds.
static double FilletRadius = 1;

static bool AskFilletRadius(QmWindow& window) {
    constexpr size_t most = 30;
    std::u16string text = KwFormatFloat(FilletRadius, 5);
    const POINT at = window.view->PointToPixel(window.cursor);
    if (!DgInputValue(window.hwnd, at, KwTranslate(u"FILLET_VAL_TITLE"), KwTranslate(u"FILLET_VAL_RADIUS"), text, most))
        return false;
    const double radius = ParseFloat(text);
    if (!(radius >= 0)) return false;
    FilletRadius = radius;
    return true;
}

namespace {

/// Each answers whether it has changed anything.
struct VertexEdit {
    int32_t of_polyline, of_multiline;
    bool (*edit)(const QmWindow& window, QmDbChain& chain, size_t vertex);
};

bool Insert(const QmWindow& window, QmDbChain& chain, size_t vertex) {
    constexpr double pixels = 50;
    const size_t count = chain.GetCount();
    chain.InsertVertexAfter(vertex, pixels * window.GetPixelSize());
    return chain.GetCount() > count;
}

bool Delete(const QmWindow&, QmDbChain& chain, size_t vertex) {
    return (chain.kind != EntPolyline || chain.GetCount() > 2) && chain.DeleteVertex(vertex);
}

bool Fillet(const QmWindow&, QmDbChain& chain, size_t vertex) {
    return static_cast<QmDbPolyline&>(chain).FilletVertex(vertex, FilletRadius);
}

bool Reverse(const QmWindow&, QmDbChain& chain, size_t) {
    chain.Reverse();
    return true;
}

template <bool on>
bool Fix(const QmWindow&, QmDbChain& chain, size_t vertex) {
    return chain.GetVertex(vertex)->SetFixed(on);
}

constexpr int32_t FilletId = 32125;
constexpr VertexEdit VertexEdits[] = {
    {32122, 32132, Insert},  {32124, 32134, Delete},    {FilletId, 0, Fillet},
    {32126, 32135, Reverse}, {32127, 32136, Fix<true>}, {32128, 32137, Fix<false>},
};

}  // namespace

static void ShowEdited(QmWindow& window, QmDbEntity& entity) {
    window.GetDrawing()->RegenViews(entity);
    window.GetBlock()->selection.BuildGrips();
    ViewWndRedraw(window);
}

static void OnRoadCommand(QmWindow& window, int32_t id) {
    enum : int32_t { SetCurrent = 32141, Continue, Insert, Delete, AskValues = 32146 };
    constexpr size_t fewest = 2;
    const auto* const record = KwFromHandle<QmRPlanRec>(window.menu_vertex, TagRoadElement);
    QmDbBlock* const block = window.GetBlock();
    if (!record || record->plan.block != block) return;
    QmDbRPlan& road = record->plan;
    const size_t vertex = record->index;
    QmUndoStep step;
    switch (id) {
        case SetCurrent:
            road.SetCurrent(static_cast<int32_t>(vertex));
            return;
        case Continue:
            ExecWndCommand(window, 242, 1);
            return;
        case Insert:
            step.Keep(road);
            road.InsertVertex(vertex + 1, {window.menu_point});
            break;
        case Delete:
            if (road.GetCount() <= fewest) return;
            step.Keep(road);
            road.DeleteVertex(vertex);
            break;
        case AskValues:
            road.SetCurrent(static_cast<int32_t>(vertex));
            step.Keep(road);
            if (!DgInputRPlanVertex(window.hwnd, road)) return;
            break;
        default:
            return;
    }
    if (road.IsGone() || window.GetBlock() != block) return;
    block->RecordUndo(std::move(step));
    ShowEdited(window, road);
}

static void OnVertexCommand(QmWindow& window, int32_t id) {
    if (id == FilletId && !AskFilletRadius(window)) return;
    const QmVertex* const vertex = KwFromHandle<QmVertex>(window.menu_vertex, TagVertex);
    QmDbBlock* const block = window.GetBlock();
    if (!vertex || vertex->chain.block != block) return;
    QmDbChain& chain = vertex->chain;
    const size_t index = vertex->GetIndex();
    if (id == 32121 || id == 32131) return chain.SetCurrent(static_cast<int32_t>(index));
    // PLINE and MLINE go on from the vertex.
    if (id == 32123 || id == 32133) return void(ExecWndCommand(window, id == 32123 ? 205 : 240, 1));

    const auto* const found =
        std::find_if(std::begin(VertexEdits), std::end(VertexEdits), [&](const VertexEdit& known) {
            return id == (chain.kind == EntPolyline ? known.of_polyline : known.of_multiline);
        });
    if (found == std::end(VertexEdits)) return;
    QmUndoStep step;
    step.Keep(chain);
    if (!found->edit(window, chain, index) || chain.IsGone()) return;
    block->RecordUndo(std::move(step));
    ShowEdited(window, chain);
}

bool OnWndContextCommand(QmWindow& window, int32_t id) {
    constexpr int32_t last_of_grips = 32113, first_of_roads = 32141, edit_block = 32151;
    if (!window.view) return false;
    const QmWindowUse use(window);
    bool placed = false;
    {
        const QmUndoRecording recording(window);
        if (id <= last_of_grips)
            placed = OnGripCommand(window, id);
        else if (window.view && !window.GetDrawing()->read_only)
            id == edit_block       ? void(ViewWndBeginBlockEdit(window, window.GetDrawing()->blocks->GetActive()))
            : id >= first_of_roads ? OnRoadCommand(window, id)
                                   : OnVertexCommand(window, id);
    }
    ViewWndSetFocus(window);
    return placed;
}
