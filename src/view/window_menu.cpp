// window_menu.cpp: the menu of a right click while no command runs. What is chosen comes back as a command.
#include "database/drawing.h"
#include "entities/multiline.h"
#include "entities/polyline.h"
#include "entities/viewport.h"
#include "foundation/language.h"
#include "platform/dialogs/menu.h"
#include "terrain/road_plan.h"
#include "view/command.h"
#include "view/window_messages.h"

namespace {

/// 0 is a line between items.
struct Item {
    int32_t id;
    const char16_t* key = nullptr;
};

void AddText(HMENU menu, int32_t id, const char16_t* text) {
    AppendMenuW(menu, id ? MF_STRING : MF_SEPARATOR, static_cast<uintptr_t>(id), text);
}

void Add(HMENU menu, std::initializer_list<Item> items) {
    for (const Item& item : items) AddText(menu, item.id, item.key ? KwTranslate(item.key) : nullptr);
}

void AddZooms(HMENU menu) { Add(menu, {{403, u"LMI_ZOOMEXT"}, {421, u"LMI_ZOOMWIN"}, {405, u"LMI_ZOOMPREV"}}); }

void AddRepeat(const QmWindow& window, HMENU menu) {
    const std::u16string& last = window.view->last_command;
    if (!last.empty()) AddText(menu, 1002, KwTranslateFormat(u"LMI_REPEAT", last).c_str());
}

/* Vertices. */

struct VertexItems {
    int32_t set_current, insert, go_on, remove, fillet, reverse, fix, unfix;
};
constexpr VertexItems PolylineItems = {32121, 32122, 32123, 32124, 32125, 32126, 32127, 32128};
constexpr VertexItems MultilineItems = {32131, 32132, 32133, 32134, 0, 32135, 32136, 32137};

/// Whether the cursor is on one of the entity's vertices.
bool AddVertexItems(QmWindow& window, HMENU menu, QmDbEntity& entity) {
    const bool is_polyline = entity.kind == EntPolyline;
    if (!is_polyline && entity.kind != EntMline) return false;
    auto& chain = static_cast<QmDbChain&>(entity);
    const size_t index = chain.FindVertexAt(window.cursor, window.view->GetPickboxSize());
    QmVertex* const vertex = chain.GetVertex(index);
    if (!vertex) return false;
    window.menu_vertex = vertex;

    const VertexItems& ids = is_polyline ? PolylineItems : MultilineItems;
    const bool shows_values = IsWindow(window.property_window);
    if (shows_values) Add(menu, {{ids.set_current, u"LMI_CURVER"}, {0}});
    if (vertex->GetNext())
        Add(menu, {{ids.insert, u"LMI_INSVER"}});
    else
        Add(menu, {{ids.go_on, u"LMI_CONTINUE"}});
    Add(menu, {{ids.remove, u"LMI_DELVER"}});

    const CGePolyline& line = chain.GetLine();
    if (line.fit == FitLinQuad) {
        // There is no corner at the ends.
        if (!line.IsClosed() && (vertex->IsFirst() || vertex->IsLast())) return true;
        const bool fixed = vertex->Get().value == 0;
        Add(menu, {{0}, fixed ? Item{ids.unfix, u"LMI_UNFIXVER"} : Item{ids.fix, u"LMI_FIXVER"}});
    }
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
        window.menu_vertex = road.GetRecord(road.FindStraightAt(window.cursor, aperture, window.menu_point));
        if (window.menu_vertex) Add(menu, {{32143, u"LMI_INSVER"}});
        return window.menu_vertex;
    }
    window.menu_vertex = road.GetRecord(vertex);
    Add(menu, {{32146, u"LMI_RPVERPRM"}});
    if (IsWindow(window.property_window)) Add(menu, {{32141, u"LMI_CURVER"}});
    Add(menu, {{0}});
    if (vertex + 1 == road.GetCount()) Add(menu, {{32142, u"LMI_CONTINUE"}});
    Add(menu, {{32144, u"LMI_DELVER"}});
    return true;
}

/* What is selected. */

bool HasParallel(uint16_t kind) {
    static constexpr uint16_t kinds[] = {EntLine, EntPolyline, EntCircle, EntArc, EntXline, EntEllipse, EntRect};
    return std::find(std::begin(kinds), std::end(kinds), kind) != std::end(kinds);
}

void AddSelectionItems(const QmWindow& window, HMENU menu, QmDbEntity* only) {
    AddRepeat(window, menu);
    Add(menu, {{1003, u"LMI_UNSELALL"},
               {0},
               {306, u"LMI_COPY"},
               {302, u"LMI_CBCOPY"},
               {308, u"LMI_MOVE"},
               {309, u"LMI_ROTATE"},
               {310, u"LMI_SCALE"},
               {311, u"LMI_MIRROR"},
               {312, u"LMI_EXPLODE"},
               {314, u"LMI_JOIN"}});
    if (only && HasParallel(only->kind)) Add(menu, {{320, u"LMI_OFFSET"}});
    Add(menu, {{0}, {307, u"LMI_ERASE"}, {0}});
    QmDbBlock* const inserted = only ? only->GetReferencedBlock() : nullptr;
    if (!inserted) return Add(menu, {{508, u"LMI_CREBLOCK"}});
    window.GetDrawing()->SetActiveBlock(inserted);
    Add(menu, {{32151, u"LMI_EDITBLOCK"}});
    if (inserted->flags & BlkHasAttributes) Add(menu, {{32152, u"LMI_EDITATT"}});
}

}  // namespace

/// Whether the cursor is on a viewport, or in the model on what one shows that is being moved there.
static bool AddViewportItems(const QmWindow& window, const QmDbBlock& block, HMENU menu) {
    const QmDbViewport* const viewport = window.view->IsLayout() ? block.FindViewportAt(window.cursor) : nullptr;
    if (viewport) {
        if (viewport->active)
            Add(menu, {{426, u"LMI_VP_MODEL"}, {428, u"LMI_VP_DEACT"}});
        else
            Add(menu, {{427, u"LMI_VP_ACT"}});
        Add(menu, {{501, u"LMI_VP_LAYERS"}, {0}});
    } else if (block.FindActVportAt(window.cursor)) {
        Add(menu, {{426, u"LMI_VP_LAYOUT"}, {0}});
    } else {
        return false;
    }
    AddZooms(menu);
    if (CmdClipboardHasDrawing()) Add(menu, {{0}, {303, u"LMI_CBPASTE"}});
    return true;
}

bool BuildWndContextMenu(QmWindow& window, HMENU menu) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return false;
    window.menu_vertex = nullptr;
    if (AddViewportItems(window, *block, menu)) return true;
    const uint32_t selected = block->selection.GetCount();
    QmDbEntity* const only = selected == 1 ? block->selection.GetMembers()[0] : nullptr;
    if (window.IsEditingBlock()) Add(menu, {{317, u"LMI_CLOSEBLOCK"}, {0}});
    if (!selected) {
        AddRepeat(window, menu);
        if (!window.view->last_command.empty()) Add(menu, {{0}});
        if (CmdClipboardHasDrawing()) Add(menu, {{303, u"LMI_CBPASTE"}, {0}});
        AddZooms(menu);
        Add(menu, {{0}, {106, u"LMI_DAIDS"}});
    } else if (window.drag) {
        Add(menu, {{32102, u"ENT_MENU_INPUT"},
                   {0},
                   {32103, u"SNAP_MENU_ENDPOINT"},
                   {32104, u"SNAP_MENU_MIDPOINT"},
                   {32105, u"SNAP_MENU_INTERSEC"},
                   {32106, u"SNAP_MENU_CENTER"},
                   {32107, u"SNAP_MENU_QUADRANT"},
                   {32108, u"SNAP_MENU_TANGENT"},
                   {32109, u"SNAP_MENU_PERPEND"},
                   {32110, u"SNAP_MENU_NODE"},
                   {32111, u"SNAP_MENU_INSERT"},
                   {32112, u"SNAP_MENU_NEAR"},
                   {32113, u"SNAP_MENU_NONE"},
                   {0},
                   {32101, u"ENT_MENU_UNHOOK"}});
    } else if (!only || (!AddVertexItems(window, menu, *only) && !AddRoadItems(window, menu, *only))) {
        AddSelectionItems(window, menu, only);
    }
    return true;
}
