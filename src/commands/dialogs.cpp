// dialogs.cpp: commands that only open a dialog, and do what it answers.
#include "commands/dialogs.h"

#include "commands/edit_selection.h"
#include "commands/table.h"
#include "database/block.h"
#include "database/drawing.h"

#include <optional>

/// While a dialog is open, the host may show something else in the window: then the answer counts for nothing.
template <class Ask>
static bool AskFor(const QmWindow& window, Ask ask) {
    // The view is remembered by its address before the dialog runs. Callers read window.view again
    // only after true has come back, so they change the view that the question was about.
    const QmDbView* const view = window.view;
    // The order matters: ask() has to end before the views are compared, since the view can change
    // only while the dialog is open.
    return ask() && window.view == view;
}

// The dialog writes into the caller's colour, so callers pass a local copy and use it only when
// this returns true.
static bool AskColor(QmWindow& window, KwColor& color) {
    return AskFor(window, [&] { return DgColor(window.hwnd, color, *window.view, true); });
}

static void Remember(QmDrawing& drawing, KwColor color) {
    int32_t index;
    drawing.AddUsedColor(color, index);
}

// The dialog begins with the active colour, even if what is selected has another one. With a
// selection only the selected entities get the answer and the active colour stays; without one it
// becomes the active colour.
void CmdAskColor(QmWindow& window) {
    QmDrawing& drawing = *window.GetDrawing();
    KwColor color = drawing.header.color;
    if (!AskColor(window, color)) return;
    // Fetched after the dialog, so that the selection is judged as it is when the answer is used.
    QmDbBlock* const block = window.GetBlock();
    if (block && block->selection.GetCount())
        CmdSetSelectionColor(*block, color);
    else
        drawing.SetActiveColor(color);
    Remember(drawing, color);
}

void CmdAskBorderColor(QmWindow& window) {
    QmDrawing& drawing = *window.GetDrawing();
    KwColor color = drawing.header.border_color;
    if (!AskColor(window, color)) return;
    drawing.SetActiveBorderColor(color);
    Remember(drawing, color);
}

void CmdAskPointStyle(QmWindow& window) { DgSelPtype(window.hwnd, *window.GetDrawing()); }
void CmdAskUnits(QmWindow& window) { DgDrwUnits(window.hwnd, *window.GetDrawing()); }

void CmdAskLimits(QmWindow& window) {
    QmLimits limits{window.view->has_limits, window.view->limits_low, window.view->limits_high};
    QmLimitsAnswer answer = LimitsCancelled;
    // The answer doubles as a truth value: LimitsCancelled is 0 and ends the command here, while
    // LimitsTaken (1) and LimitsToZoom (2) both go on. It is kept outside of the lambda because
    // the last line must tell those two apart.
    if (!AskFor(window, [&] { return answer = DgLimits(window.hwnd, limits, window.GetDrawing()); })) return;
    QmDbView& view = *window.view;
    view.Arrange([&] {
        view.SetLimits(limits.low, limits.high);
        view.SetHasLimits(limits.on);
    });
    // Comes after the new limits are set, as it is these that the view should zoom to.
    if (answer == LimitsToZoom) view.ZoomLimits();
}

static void AskAids(QmWindow& window, std::optional<int32_t> page) {
    // A copy for the dialog to edit; the view itself changes only once the answer counts.
    CDorvaAids aids = *window.view;
    if (!AskFor(window, [&] { return DgDraftSettings(window.hwnd, *window.view, aids, page); })) return;
    QmDbView& view = *window.view;
    // Copied before SetAids, so that the comparison below is with the origin from before the
    // dialog.
    const CGePoint old_origin = view.grid_origin;
    view.Arrange([&] {
        view.SetAids(aids);
        // The grid begins inside of the limits; where it was before, it may stay.
        if (aids.grid_origin != old_origin) view.SetGridOrigin(aids.grid_origin);
    });
    // The menu of snaps leads here, too.
    ViewWndRedraw(window);
}
void CmdAskGrid(QmWindow& window) { AskAids(window, GridPage); }
void CmdAskPolar(QmWindow& window) { AskAids(window, PolarPage); }
void CmdAskSnaps(QmWindow& window) { AskAids(window, SnapPage); }
void CmdAskAids(QmWindow& window) { AskAids(window, {}); }

void CmdAskOptions(QmWindow& window) { DgOptions(window.hwnd, *window.GetDrawing()); }
void CmdShowDrawingInfo(QmWindow& window) { DgDrwInfo(window.hwnd, *window.GetDrawing()); }
void CmdShowPlugins(QmWindow& window) { DgPlugins(window.hwnd); }

void CmdEditDimStyles(QmWindow& window) { DgDimStyles(window.hwnd, *window.GetDrawing()); }
void CmdEditLinetypes(QmWindow& window) { DgLinetypes(window.hwnd, *window.GetDrawing()); }
void CmdEditTextStyles(QmWindow& window) { DgTextStyles(window.hwnd, *window.GetDrawing()); }
void CmdEditMlineStyles(QmWindow& window) { DgMlStyles(window.hwnd, *window.GetDrawing()); }
void CmdEditLayouts(QmWindow& window) { DgLayouts(window); }
