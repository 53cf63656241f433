// window_menu.cpp: the menu of a right click while no command runs. What is chosen comes back as a command.
#include "database/drawing.h"
#include "entities/intersect.h"
#include "entities/multiline.h"
#include "entities/polyline.h"
#include "entities/viewport.h"
#include "foundation/language.h"
#include "platform/dialogs/menu.h"
#include "terrain/road_plan.h"
#include "view/command.h"
#include "view/menu_ids.h"
#include "view/window_messages.h"

namespace {

/// 0 is a line between items.
struct Item {
    // Comes back in the low 16 bits of WM_COMMAND: ids from MenuFirst to MenuLast go to
    // OnWndContextCommand, others to ExecWndCommand.
    int32_t id;
    const char16_t* key = nullptr;
};

void AddText(HMENU menu, int32_t id, const char16_t* text) {
    AppendMenuW(menu, id ? MF_STRING : MF_SEPARATOR, static_cast<uintptr_t>(id), text);
}

// Items are appended in order, so a menu can be put together by several calls. A line has no key,
// and its null is not sent through KwTranslate.
void Add(HMENU menu, std::initializer_list<Item> items) {
    for (const Item& item : items) AddText(menu, item.id, item.key ? KwTranslate(item.key) : nullptr);
}

void AddZooms(HMENU menu) {
    Add(menu, {{IdZoomExtents, u"LMI_ZOOMEXT"}, {IdZoomWindow, u"LMI_ZOOMWIN"}, {IdZoomPrevious, u"LMI_ZOOMPREV"}});
}

// Adds nothing while no command has run in the view. Whoever wants a line behind this item has to
// test the same condition.
void AddRepeat(const QmWindow& window, HMENU menu) {
    const std::u16string& last = window.view->last_command;
    if (!last.empty()) AddText(menu, 1002, KwTranslateFormat(u"LMI_REPEAT", last).c_str());
}

/* Vertices. */

/// Whether the cursor is on one of the entity's vertices.
bool AddVertexItems(QmWindow& window, HMENU menu, QmDbEntity& entity) {
    const bool is_polyline = entity.kind == EntPolyline;
    if (!is_polyline && entity.kind != EntMline) return false;
    auto& chain = static_cast<QmDbChain&>(entity);
    // The size of the pickbox is the reach around the cursor. A miss shows in the next step, as an
    // index for which GetVertex gives null.
    const size_t index = chain.FindVertexAt(window.cursor, window.view->GetPickboxSize());
    QmVertex* const vertex = chain.GetVertex(index);
    if (!vertex) return false;
    // The menu item carries just an id, so the vertex it is meant for is remembered in the window.
    window.menu_vertex = vertex;

    const QmVertexMenu& ids = is_polyline ? PolylineMenu : MultilineMenu;
    // Setting the current vertex and reversing are offered while a property window exists.
    // IsWindow also answers false for null and for a handle that has been destroyed.
    const bool shows_values = IsWindow(window.property_window);
    if (shows_values) Add(menu, {{ids.set_current, u"LMI_CURVER"}, {0}});
    // Only the last path can go on.
    if (vertex->GetNext() || !vertex->IsLast())
        Add(menu, {{ids.insert, u"LMI_INSVER"}});
    else
        Add(menu, {{ids.go_on, u"LMI_CONTINUE"}});
    Add(menu, {{ids.remove, u"LMI_DELVER"}});

    const CGePolyline& line = chain.GetLine();
    if (line.fit == FitLinQuad) {
        // There is no corner at the ends.
        if (line.IsOpenEnd(index)) return true;
        // A value of 0 means fixed, so such a vertex gets the item that unfixes it; one with the
        // value 1 gets the item that fixes it.
        const bool fixed = vertex->Get().value == 0;
        Add(menu, {{0}, fixed ? Item{ids.unfix, u"LMI_UNFIXVER"} : Item{ids.fix, u"LMI_FIXVER"}});
    }
    // The kind is tested first because the cast to QmDbPolyline holds for a polyline alone; a
    // multiline arrives here as well.
    if (is_polyline && line.fit == FitBulge && static_cast<QmDbPolyline&>(chain).CanFilletVertex(index))
        Add(menu, {{0}, {ids.fillet, u"LMI_FILLET"}});
    if (shows_values) Add(menu, {{0}, {ids.reverse, u"LMI_REVERS"}});
    return true;
}

/// The same for a road, or on one of its straight lines.
bool AddRoadItems(QmWindow& window, HMENU menu, QmDbEntity& entity) {
    if (entity.kind != EntRPlan) return false;
    auto& road = static_cast<QmDbRPlan&>(entity);
    const double aperture = window.view->GetPickboxSize();
    const size_t vertex = road.FindVertexAt(window.cursor, aperture);
    if (vertex == QmDbRPlan::None) {
        // No vertex was hit, so a straight line is looked for, and FindStraightAt puts the place
        // for a new vertex into menu_point. Without a line the record is null, nothing is added
        // and the answer is false.
        window.menu_vertex = road.GetRecord(road.FindStraightAt(window.cursor, aperture, window.menu_point));
        if (window.menu_vertex) Add(menu, {{MenuRoadInsert, u"LMI_INSVER"}});
        return window.menu_vertex;
    }
    window.menu_vertex = road.GetRecord(vertex);
    Add(menu, {{MenuRoadValues, u"LMI_RPVERPRM"}});
    if (IsWindow(window.property_window)) Add(menu, {{MenuRoadCurrent, u"LMI_CURVER"}});
    Add(menu, {{0}});
    // Going on is possible from the last vertex: of 5 vertices, the one with index 4 gets this
    // item.
    if (vertex + 1 == road.GetCount()) Add(menu, {{MenuRoadContinue, u"LMI_CONTINUE"}});
    Add(menu, {{MenuRoadDelete, u"LMI_DELVER"}});
    return true;
}

/* What is selected. */

void AddSelectionItems(const QmWindow& window, HMENU menu, QmDbEntity* only) {
    // Null for `only` stands for several selected entities; the items that depend on a single one
    // are then left out, and making a block is offered.
    AddRepeat(window, menu);
    Add(menu, {{IdCancel, u"LMI_UNSELALL"},
               {0},
               {IdCopy, u"LMI_COPY"},
               {IdCopyToClipboard, u"LMI_CBCOPY"},
               {IdMove, u"LMI_MOVE"},
               {IdRotate, u"LMI_ROTATE"},
               {IdScale, u"LMI_SCALE"},
               {IdMirror, u"LMI_MIRROR"},
               {IdExplode, u"LMI_EXPLODE"},
               {IdJoin, u"LMI_JOIN"}});
    if (only && EntCanMeet(only->kind)) Add(menu, {{IdOffset, u"LMI_OFFSET"}});
    Add(menu, {{0}, {IdErase, u"LMI_ERASE"}, {0}});
    QmDbBlock* const inserted = only ? only->GetReferencedBlock() : nullptr;
    if (!inserted) return Add(menu, {{IdMakeBlock, u"LMI_CREBLOCK"}});
    // The item that follows has no room for the block, so the block is made the drawing's active
    // one beforehand.
    window.GetDrawing()->SetActiveBlock(inserted);
    Add(menu, {{MenuEditBlock, u"LMI_EDITBLOCK"}});
}

}  // namespace

/// Whether the cursor is on a viewport, or in the model on what one shows that is being moved there.
static bool AddViewportItems(const QmWindow& window, const QmDbBlock& block, HMENU menu) {
    // Viewports are looked up in a layout. Elsewhere the pointer stays null, and the entries of
    // active viewports are tried instead.
    const QmDbViewport* const viewport = window.view->IsLayout() ? block.FindViewportAt(window.cursor) : nullptr;
    if (viewport) {
        if (viewport->active)
            Add(menu, {{IdSwitchViewport, u"LMI_VP_MODEL"}, {IdDeactivateViewport, u"LMI_VP_DEACT"}});
        else
            Add(menu, {{IdActivateViewport, u"LMI_VP_ACT"}});
        Add(menu, {{IdLayers, u"LMI_VP_LAYERS"}, {0}});
    } else if (block.FindActVportAt(window.cursor)) {
        Add(menu, {{IdSwitchViewport, u"LMI_VP_LAYOUT"}, {0}});
    } else {
        return false;
    }
    AddZooms(menu);
    if (CmdClipboardHasDrawing()) Add(menu, {{0}, {IdPaste, u"LMI_CBPASTE"}});
    return true;
}

// The first case that fits decides: a viewport under the cursor, nothing selected, grips being
// dragged, a vertex or road line of a single entity, and at last the selection as a whole. False
// means that there is no menu to show.
bool BuildWndContextMenu(QmWindow& window, HMENU menu) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return false;
    // Cleared before the first branch, so that a vertex from an earlier menu is not left behind
    // when this one is for something else.
    window.menu_vertex = nullptr;
    if (AddViewportItems(window, *block, menu)) return true;
    const uint32_t selected = block->selection.GetCount();
    QmDbEntity* const only = selected == 1 ? block->selection.GetMembers()[0] : nullptr;
    // Stands in front of whatever items follow, whether something is selected or not.
    if (window.IsEditingBlock()) Add(menu, {{IdEndBlockEdit, u"LMI_CLOSEBLOCK"}, {0}});
    if (!selected) {
        AddRepeat(window, menu);
        // Goes with AddRepeat, which adds nothing for an empty name; without the test the menu
        // would begin with a line.
        if (!window.view->last_command.empty()) Add(menu, {{0}});
        if (CmdClipboardHasDrawing()) Add(menu, {{IdPaste, u"LMI_CBPASTE"}, {0}});
        AddZooms(menu);
        Add(menu, {{0}, {IdDraftingSettings, u"LMI_DAIDS"}});
    } else if (window.drag) {
        // While grips follow the mouse the menu offers input, snaps for the next point and letting
        // go, in place of the items for the selection.
        Add(menu, {{MenuGripInput, u"ENT_MENU_INPUT"},
                   {0},
                   {MenuGripSnapEnd, u"SNAP_MENU_ENDPOINT"},
                   {MenuGripSnapMid, u"SNAP_MENU_MIDPOINT"},
                   {MenuGripSnapIntersection, u"SNAP_MENU_INTERSEC"},
                   {MenuGripSnapCenter, u"SNAP_MENU_CENTER"},
                   {MenuGripSnapQuadrant, u"SNAP_MENU_QUADRANT"},
                   {MenuGripSnapTangent, u"SNAP_MENU_TANGENT"},
                   {MenuGripSnapPerpendicular, u"SNAP_MENU_PERPEND"},
                   {MenuGripSnapNode, u"SNAP_MENU_NODE"},
                   {MenuGripSnapInsert, u"SNAP_MENU_INSERT"},
                   {MenuGripSnapNear, u"SNAP_MENU_NEAR"},
                   {MenuGripSnapNone, u"SNAP_MENU_NONE"},
                   {0},
                   {MenuDropGrips, u"ENT_MENU_UNHOOK"}});
    } else if (!only || (!AddVertexItems(window, menu, *only) && !AddRoadItems(window, menu, *only))) {
        // Both helpers answer false before they have added an item, so the menu holds nothing of
        // theirs when this fallback fills it.
        AddSelectionItems(window, menu, only);
    }
    return true;
}
