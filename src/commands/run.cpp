// run.cpp: how a command runs, and what happens at once.
#include "commands/clipboard.h"
#include "commands/command.h"
#include "commands/prompt.h"
#include "commands/recording.h"
#include "commands/table.h"
#include "database/block_table.h"
#include "database/drawing.h"
#include "foundation/events.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/message.h"
#include "view/window_messages.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

/* What happens at once. */

constexpr struct {
    // `Zoom` uses what it finds here without a check, so every id that `Actions` sends to `Zoom`
    // needs a row.
    int32_t id;
    void (*change)(QmDbView& view);
} Moves[] = {
    {IdZoomIn, [](QmDbView& view) { view.ZoomIn(nullptr); }},
    {IdZoomOut, [](QmDbView& view) { view.ZoomOut(nullptr); }},
    {IdZoomExtents, [](QmDbView& view) { view.ZoomExtents(false); }},
    {IdZoomLimits, [](QmDbView& view) { view.ZoomLimits(); }},
    {IdZoomSelection, [](QmDbView& view) { view.ZoomSelection(); }},
    // Left, right, up and down.
    {IdPanLeft, [](QmDbView& view) { view.PanStep(0); }},
    {IdPanRight, [](QmDbView& view) { view.PanStep(2); }},
    {IdPanUp, [](QmDbView& view) { view.PanStep(1); }},
    {IdPanDown, [](QmDbView& view) { view.PanStep(3); }},
};

void Zoom(QmWindow& window, int32_t id) {
    const auto* const move =
        std::find_if(std::begin(Moves), std::end(Moves), [=](auto& known) { return known.id == id; });
    // The change is handed over as a function for `ViewWndMoveView` to apply. `ZoomPrevious` works
    // on the view directly and so updates scroll bars and picture itself.
    ViewWndMoveView(window, 0, move->change);
}

void ZoomPrevious(QmWindow& window, int32_t) {
    window.view->ZoomPrevious();
    ViewWndUpdateScrollBars(window);
    ViewWndRedraw(window);
}

void Select(QmWindow& window, int32_t id) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return;
    // Stays 0 when the selection is cleared, and that is what gets reported.
    uint32_t found = 0;
    if (id == IdSelectLayer) found = block->SelectCurrentLayer();
    if (id == IdSelectAll) found = block->SelectAll();
    if (id == IdSelectNothing) block->UnselectAll();
    CmdReportSelection(window, found);
    ViewWndRedraw(window);
}

// When there is nothing left to undo or redo, the user is told instead of the window being
// redrawn.
void Undo(QmWindow& window, int32_t id) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return;
    const bool undo = id == IdUndo;
    if (undo ? block->Undo() : block->Redo())
        ViewWndRedraw(window);
    else
        ViewWndAsk(window, KwTranslate(undo ? u"UNDO_EMPTY" : u"REDO_EMPTY"), MB_ICONWARNING);
}

template <auto go>
void Go(QmWindow& window, int32_t) {
    // Lets functions that take just a window stand in `Actions`; the id is dropped.
    go(window);
}
void ActivateViewport(QmWindow& window, int32_t id) { ViewWndSetViewportActive(window, id == IdActivateViewport); }

/// Cut, or copy.
void PutOnClipboard(QmWindow& window, int32_t id) { CmdCopySelToClipboard(window, id == IdCut); }

void Help(QmWindow& window, int32_t) { HostEvents.Help.Fire(KwToHandle(window.GetDrawing()), 0); }
void Repeat(QmWindow& window, int32_t) {
    // While a command runs, repeating counts as empty input to it. Otherwise the last command runs
    // again, if there has been one.
    if (window.command)
        window.command->OnText({});
    else if (!window.view->last_command.empty())
        RepeatWndCommand(window);
}
void Cancel(QmWindow& window, int32_t) { CancelWndCommand(window); }

/// "Save", or "Save as".
void Save(QmWindow& window, int32_t id) { CmdSaveDrawing(window, id == IdSaveAs); }
void EndBlockEdit(QmWindow& window, int32_t) { ViewWndEndBlockEdit(window); }

/// What ids from `IdGridOn` on switch.
constexpr struct {
    // The rows are found by `id - IdGridOn`, so their order has to be that of the ids up to
    // `IdOrthoOn`.
    const char16_t *off, *on;
    bool (*get)(const QmDbView& view);
    void (*set)(QmDbView& view, bool on);
    // True where switching changes the picture itself, which then has to be redrawn; for the
    // others showing the buffer is enough.
    bool is_painted = false;
} Aids[] = {
    {u"GRID_OFF", u"GRID_ON", [](auto& view) { return view.grid_on; }, [](auto& view, bool on) { view.SetGridOn(on); },
     true},
    {u"SNAP_OFF", u"SNAP_ON", [](auto& view) { return view.grid_snap_on; },
     [](auto& view, bool on) { view.SetGridSnapOn(on); }},
    {u"LWEIGHT_OFF", u"LWEIGHT_ON", [](auto& view) { return view.drawing->header.show_lineweights; },
     [](auto& view, bool on) { view.drawing->SetShowLineweights(on); }, true},
    {u"OSNAP_OFF", u"OSNAP_ON", [](auto& view) { return view.osnap.IsActive(); },
     [](auto& view, bool on) { view.SetOsnapOn(on); }},
    {u"PSNAP_OFF", u"PSNAP_ON", [](auto& view) { return view.polar.on; },
     [](auto& view, bool on) { view.SetPolarOn(on); }},
    {u"ORTHO_OFF", u"ORTHO_ON", [](auto& view) { return view.ortho_on; },
     [](auto& view, bool on) { view.SetOrthoOn(on); }},
};

/// Says so in the history, too.
void Switch(QmWindow& window, int32_t id) {
    const auto& aid = Aids[id - IdGridOn];
    // Read before `set`, since both the message and the new state follow from the old one.
    const bool on = !aid.get(*window.view);
    CmdMessage(window, on ? aid.on : aid.off);
    aid.set(*window.view, on);
    aid.is_painted ? ViewWndRedraw(window) : ViewWndShowBuffer(window);
}

void ChooseSnap(QmWindow& window, int32_t id) { CmdChooseSnap(window, id); }

constexpr struct {
    // Both ends belong to the range. It relies on the ids between them being consecutive and meant
    // for the same action, and the first matching row wins.
    int32_t first, last;
    void (*act)(QmWindow& window, int32_t id);
} Actions[] = {
    {IdSave, IdSaveAs, Save},
    {IdEndBlockEdit, IdEndBlockEdit, EndBlockEdit},
    {IdSelectLayer, IdSelectNothing, Select},
    {IdCut, IdCopyToClipboard, PutOnClipboard},
    {IdUndo, IdRedo, Undo},
    {IdZoomIn, IdZoomLimits, Zoom},
    {IdZoomPrevious, IdZoomPrevious, ZoomPrevious},
    {IdZoomSelection, IdPanDown, Zoom},
    {IdNextLayout, IdNextLayout, Go<ViewWndNextLayout>},
    {IdPreviousLayout, IdPreviousLayout, Go<ViewWndPrevLayout>},
    {IdModel, IdModel, Go<ViewWndShowModel>},
    {IdSwitchViewport, IdSwitchViewport, Go<ViewWndSwitchViewport>},
    {IdActivateViewport, IdDeactivateViewport, ActivateViewport},
    {IdHelp, IdHelp, Help},
    {IdRepeat, IdRepeat, Repeat},
    {IdCancel, IdCancel, Cancel},
    {IdGridOn, IdOrthoOn, Switch},
    {IdSnapNone, IdSnapSettings, ChooseSnap},
};

/// What a running command has done belongs to the steps, and where it draws has to stay: it ends first.
bool HasToWait(const QmWindow& window, int32_t id) {
    if (!window.command) return false;
    const bool ends_block_edit = id == IdSave || id == IdSaveAs || id == IdEndBlockEdit;
    // Redo waits just for a command that holds an entity. Saving counts as ending a block edit
    // because `CmdSaveDrawing` ends it before writing.
    return id == IdUndo || (id == IdRedo && window.command->holds_entity) ||
           (ends_block_edit && window.IsEditingBlock());
}

/// False for the id of a command.
bool Act(QmWindow& window, int32_t id) {
    // A false here makes `ExecWndCommand` stop the running command and keep the id, so that the
    // action follows once the command has ended.
    if (HasToWait(window, id)) return false;
    const auto* const found = std::find_if(std::begin(Actions), std::end(Actions),
                                           [=](auto& action) { return action.first <= id && id <= action.last; });
    if (found == std::end(Actions)) return false;
    found->act(window, id);
    return true;
}

/* Commands. */

/// A command that runs. Those of other windows may run inside of it, and end in any order: each loop also looks after the
/// runs around its own.
class CommandRun {
public:
    // Puts the command in charge of the window and remembers the selection state for `End`. `done`
    // is cleared because the command object may have run before.
    CommandRun(QmWindow& window, QmCommand& command)
        : window(window), command(command), select_state(window.select_state), around(innermost) {
        innermost = this;
        window.command = &command;
        window.select_state = SelectNothing;
        command.done = false;
    }
    ~CommandRun() {
        // Runs lie nested on the stack, so the one around this is innermost again.
        innermost = around;
        // Memory has run out.
        if (recording) window.command = nullptr;
    }
    CommandRun(const CommandRun&) = delete;

    void Loop();
    /// Once.
    void End();

private:
    // Head of the chain of runs of all windows, linked outwards through `around`.
    static inline CommandRun* innermost = nullptr;

    QmWindow& window;
    QmCommand& command;
    const QmSelectState select_state;
    CommandRun* const around;
    // Also tells whether the run still has to be ended: `End` empties it, and `Loop`, `LookAfter`
    // and `End` itself do nothing more once it is empty.
    std::optional<QmUndoRecording> recording{window};
    /// Of the window, while nothing but the loop works for it.
    int32_t uses = 0;

    // Besides a finished command, a closed window or one without a view ends the run.
    bool IsOver() const { return command.done || !window.IsLive() || !window.view; }
    void LookAfter();
};

/// Everything goes on while a command runs: it is the messages that bring it its points.
void CommandRun::Loop() {
    // The count to compare with later: if it differs, some other call is still working for the
    // window further down the stack.
    uses = window.CountUses();
    MSG message;
    while (recording && !IsOver()) {
        // 0 is the quit message and -1 an error; both end the loop.
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) {
            // The loops around this one have to end, too.
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        TranslateMessage(&message);
        DispatchMessageW(&message);
        // The message may have gone to a window whose own loop is waiting further out on the stack
        // and can't see to its run before this loop returns.
        for (CommandRun* run = this; run; run = run->around) run->LookAfter();
    }
}

/// What was asked for meanwhile follows at once, unless the run's own loop is there to see to it.
void CommandRun::LookAfter() {
    if (!recording) return;
    recording->Follow();
    // The innermost run is left to its own loop, which tests `IsOver` next. An outer one is ended
    // from here, but not while a call for its window is still under way, as that call may still
    // use the command.
    if (this == innermost || !IsOver() || window.CountUses() != uses) return;
    End();
    // Emptied before it is used, so the `ExecWndCommand` that began the ended run finds 0 later
    // and doesn't run the same command twice.
    if (const int32_t next = std::exchange(window.next_command, 0)) ExecWndCommand(window, next, 0);
}

// May be called twice, by `LookAfter` from an inner loop and then by `Run` when the stack unwinds;
// the second call returns at once.
void CommandRun::End() {
    if (!recording) return;
    command.done = true;
    command.EndSelect();
    command.Finish();
    // Not before `Finish`, so that what the command does to the block at its end can still be
    // undone.
    recording.reset();
    // Its loop may run around the one that has ended it.
    WakeLoops();
    window.command = nullptr;
    window.select_state = select_state;
    window.cursor_prompt.clear();
    CmdClearBasePoint(window);
    CmdSetPrompt(window, nullptr);
    if (QmDbView* const view = window.view) {
        if (view->block) view->block->selection.BuildGrips();
        view->osnap.override_modes = 0;
        // What `Repeat` looks at when no command is running.
        view->last_command = command.name;
    }
    ViewWndRedraw(window);
}

// Needs a window with a view, which `ExecWndCommand` has checked. The run is set up before
// `Start`, so a command finds itself registered and its edits recorded from the first step.
void Run(QmWindow& window, QmCommand& command, int32_t parameter) {
    ViewWndDropGrips(window);
    CommandRun run(window, command);
    ViewWndShowBuffer(window);
    window.view->osnap.override_modes = 0;
    CmdClearBasePoint(window);
    if (command.cursor) SetCursor(command.cursor);
    // Another command may have been asked for already.
    if (command.Start(parameter)) {
        // The mouse may have come here before the focus did, and rest.
        OnWndMouseMove(window, window.mouse, 0);
        run.Loop();
    }
    // Also reached when `Start` has refused, so the window is put back in order without the loop
    // having run.
    run.End();
}

}  // namespace

// True when the action or command has been carried out and nothing is left to follow. False when
// the id is unknown or refused, when the view is gone, or when the id has to wait for the running
// command.
bool ExecWndCommand(QmWindow& window, int32_t id, int32_t parameter) {
    if (!window.view) return false;
    if (window.GetDrawing()->read_only && IdPoint <= id && id <= 400) return false;
    // Counts this call as work for the window, so `LookAfter` won't end a run beneath it.
    const QmWindowUse use(window);
    if (window.print_preview && id != IdPrint && id != IdCancel) {
        ViewWndAsk(window, KwTranslate(u"NOCMD_PRNPREVIEW"), MB_ICONERROR);
        return false;
    }
    if (Act(window, id)) return true;
    if (window.command) {
        window.command->Stop();
        // The running command can't be replaced from inside its own loop. With a line being drawn,
        // asking for a rectangle stops the line and leaves the id here; the outer call takes it up
        // after `Run` returns.
        window.next_command = id;
        return false;
    }
    do {
        QmCommand* const command = FindWndCommand(window, id);
        if (!command) return false;
        Run(window, *command, parameter);
        // What was asked for during the run may be a command or an action that had to wait.
        // Commands go round the loop again, while `Act` ends it.
        id = std::exchange(window.next_command, 0);
        if (!id) return true;
        // The command, or messages during it, may have taken the view away.
        if (!window.view) return false;
    } while (!Act(window, id));
    return true;
}

void CancelWndCommand(QmWindow& window) {
    ViewWndDropGrips(window);
    window.typed.clear();
    CmdEchoInput(window, {});
    ViewWndResetSelectState(window);
    if (QmDbBlock* const block = window.GetBlock(); block && block->selection.GetCount()) {
        block->UnselectAll();
        CmdMessage(window, u"SELECT_EMPTY");
        ViewWndRedraw(window);
    }
    if (window.view) window.view->osnap.ClearLastSnap();
    // With a command running it ends here; the print preview is left when there is none.
    if (window.command) return window.command->Stop();
    window.print_preview = false;
    ViewWndRedraw(window);
}
