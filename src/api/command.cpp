// command.cpp: what a host calls to add commands of its own, and while they run.
#include "api/arguments.h"
#include "commands/host.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "database/view.h"
#include "display/markers.h"
#include "foundation/events.h"
#include "foundation/options.h"

#include "morvelant.h"

#include <cmath>

/// Null also when its window is gone.
static QmHostCommand* AsCommand(void* handle) {
    auto* const command = KwFromHandle<QmHostCommand>(handle, TagHostCommand);
    return command && command->window.IsLive() ? command : nullptr;
}

void* qmCreateCommand(void* handle, int32_t id, const char16_t* name, int32_t select_first) {
    auto* const window = KwFromHandle<QmWindow>(handle, SignWindow);
    // Ids below FirstId are refused, as is a window that is no longer live, before any command is
    // made.
    if (!window || !window->IsLive() || id < QmHostCommand::FirstId) return nullptr;
    // The new command is handed over as a unique_ptr, so the host gets only a handle and never
    // owns the object.
    return KwToHandle(
        RegisterWndCommand(*window, std::make_unique<QmHostCommand>(*window, id, AsText(name), select_first)));
}

// The assignment is also the answer, so this gives 1 whether or not a command is running.
int32_t qmCmdExit() { return HostEvents.return_code = 1; }

int32_t qmCmdPrompt(void* handle, const char16_t* text) {
    QmHostCommand* const command = AsCommand(handle);
    if (!command) return 0;
    // An own copy, because both calls below take a pointer from c_str and a view need not end in a
    // null character.
    const std::u16string key(AsText(text));
    if (command->rubber)
        command->CursorPrompt(key.c_str());
    else
        CmdSetPrompt(command->window, key.c_str());
    return 1;
}

int32_t qmCmdRedraw(void* handle) {
    QmHostCommand* const command = AsCommand(handle);
    if (command) ViewWndRedraw(command->window);
    return command != nullptr;
}

int32_t qmCmdSetFocus(void* handle) {
    QmHostCommand* const command = AsCommand(handle);
    if (!command) return 0;
    const QmWindowUse use(command->window);
    ViewWndSetFocus(command->window);
    return 1;
}

int32_t qmCmdRegen(void* handle, void* entity_handle) {
    QmHostCommand* const command = AsCommand(handle);
    QmDbEntity* const entity = AsEntity(entity_handle);
    // A null entity handle means everything, but one that is given and does not resolve is
    // refused, so a stale handle never turns into a regeneration of the whole drawing.
    if (!command || (entity_handle && !entity) || !command->window.view) return 0;
    const QmWindowUse use(command->window);
    QmDrawing& drawing = *command->window.GetDrawing();
    entity ? drawing.RegenViews(*entity) : drawing.RegenViews();
    ViewWndRedraw(command->window);
    return 1;
}

/* Entities. */

void* qmCmdGetEntByPoint(void* handle, int32_t px, int32_t py) {
    QmHostCommand* const command = AsCommand(handle);
    return command ? KwToHandle(CmdPickEntity(command->window, {px, py})) : nullptr;
}

int32_t qmCmdSelectEnt(void* handle, void* entity_handle, int32_t select) {
    QmHostCommand* const command = AsCommand(handle);
    // A command whose window shows no block ends like a dead handle, with 0.
    QmDbBlock* const block = command ? command->window.GetBlock() : nullptr;
    if (!block) return 0;
    if (entity_handle) {
        QmDbEntity* const entity = AsEntity(entity_handle);
        // The entity must lie in the very block that the window shows; one from another block is
        // refused before SelectEntity is called, whose own answer is passed on otherwise.
        return entity && entity->block == block && block->SelectEntity(entity, select);
    }
    // Without an entity handle the call is for the whole block.
    if (select)
        block->SelectAll();
    else
        block->UnselectAll();
    return 1;
}

/* Points. */

int32_t qmCmdClearPoints(void* handle) {
    QmHostCommand* const command = AsCommand(handle);
    if (command) command->points.clear();
    return command != nullptr;
}

int32_t qmCmdAddPoint(void* handle, int32_t index, double x, double y) {
    QmHostCommand* const command = AsCommand(handle);
    // Writes over a point already stored under this index, or adds it; indices may come in any
    // order and with gaps.
    if (command) command->points[index] = {x, y};
    return command != nullptr;
}

int32_t qmCmdGetPoint(void* handle, int32_t index, double* x, double* y) {
    const QmHostCommand* const command = AsCommand(handle);
    if (!command) return 0;
    const auto found = command->points.find(index);
    // An index that was never added leaves x and y as they were.
    if (found == command->points.end()) return 0;
    Put(x, y, found->second);
    return 1;
}

int32_t qmCmdSetBasePoint(void* handle, int32_t set, double x, double y) {
    QmHostCommand* const command = AsCommand(handle);
    if (!command) return 0;
    // When set is 0 the coordinates are ignored and the base point is taken away.
    if (set)
        CmdSetBasePoint(command->window, {x, y});
    else
        CmdClearBasePoint(command->window);
    return 1;
}

int32_t qmCmdEqualPoints(void* handle, double x1, double y1, double x2, double y2, int32_t pixels) {
    const QmHostCommand* const command = AsCommand(handle);
    // Turns pixels into drawing units: 5 pixels of size 0.2 allow a difference of 1.0. With no
    // command the limit is -1, which no absolute difference can meet, so the answer is 0.
    const double most = command ? pixels * command->window.GetPixelSize() : -1;
    // Each axis is compared by itself, so the tolerance is a square around the point and not a
    // circle.
    return std::fabs(x1 - x2) <= most && std::fabs(y1 - y2) <= most;
}

/* What follows the mouse. */

int32_t qmCmdDrawLine(void* handle, double x1, double y1, double x2, double y2) {
    const QmHostCommand* const command = AsCommand(handle);
    // Needs both the rubber surface, to draw on, and a view, which does the drawing.
    if (!command || !command->rubber || !command->window.view) return 0;
    command->window.view->DrawLine(command->rubber, {x1, y1}, {x2, y2});
    return 1;
}

int32_t qmCmdDrawPickbox(void* handle, int32_t px, int32_t py) {
    const QmHostCommand* const command = AsCommand(handle);
    // No view is needed here, as the marker is placed in pixels straight on the rubber surface.
    if (!command || !command->rubber) return 0;
    DispDrawSquareMarker(Options->pick_box, command->rubber, px, py, false);
    return 1;
}
