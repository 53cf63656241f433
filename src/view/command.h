// command.h: a command as its window sees it. What commands are made of stands in commands/command.h.
#pragma once

#include "foundation/command_ids.h"
#include "foundation/handle.h"
#include "geometry/point.h"
#include "platform/windows/window.h"

#include <string>
#include <string_view>

class CDorvaView;
class QmDbBlock;
class QmWindow;

/// Lives as long as its window. What a click, a text or the mouse on its way means, each command says itself. Behind
/// any call that tells the host of something, the window may be closed and its view gone.
class QmCommand : public CKwObject {
public:
    static constexpr size_t MaxName = 15;

    QmWindow& window;
    std::u16string name;
    int32_t id = 0;

    /// What is asked for. Hosts see the lower half.
    int32_t step = 0;
    /// The step as the button went down, which hosts see instead while they hear of the click.
    int32_t step_at_click = 0;
    bool tells_of_click = false;

    /// Object snap and tracking apply to the cursor, and ortho unless it is forbidden.
    bool wants_points = false;
    bool ortho_allowed = true;
    /// The user selects objects: clicks are not for the command.
    bool selecting = false;
    /// While the command runs, and whatever the options say: no crosshair; no snap to objects or the grid.
    bool hides_crosshair = false, hides_snaps = false;
    /// The only kinds of object snap while the command runs; 0: those of the view.
    uint32_t snap_modes = 0;
    bool done = false;
    /// It changes an entity that was there before, which no step of undo or redo may do meanwhile.
    bool holds_entity = false;
    /// It tells `window.touched` where it draws for the mouse. For others all of the picture is put back.
    bool tells_where = false;

    HCURSOR cursor = nullptr;
    /// Of the last mouse message.
    uint32_t mouse_flags = 0;
    POINT pixel{};

    explicit QmCommand(QmWindow& window, QmClassTag tag = TagCommand) : window(window) { SetTag(tag); }

    /// Answers whether the command goes on; else it is over, or refuses.
    virtual bool Start(int32_t parameter) = 0;
    /// Comes once after each start, also when the window shows nothing any more.
    virtual void Finish() {}
    /// Answers whether the typed text was of use.
    virtual bool OnText(std::u16string_view text) { return false; }
    virtual void OnLButtonDown(const CGePoint& at) {}
    virtual void OnLButtonUp(const CGePoint& at) {}
    virtual void OnRButtonDown(const CGePoint& at) {}
    virtual void OnRButtonUp(const CGePoint& at) {}
    /// Draws what follows the mouse, with a pen in the colour of the cursor.
    virtual void OnMouseMove(HDC dc, const CGePoint& at) {}
    /// Draws what stays until the next repaint.
    virtual void Paint(HDC dc) {}

    /* These are defined in commands/. */

    /// Ends the run as soon as the message is through.
    void Stop();
    /// The user selects until he clicks with the right button, which then comes to the command.
    void BeginSelect();
    void EndSelect();
    /// A text beside the cursor.
    void CursorPrompt(const char16_t* key);
    /// Tells the host of a click. While it runs, the step is what it was before.
    void FireMouseDown(const CGePoint& at);
};

/* These are defined in commands/, too. */

/// All commands that a new window begins with.
void CmdCreateCommands(QmWindow& window);

/// Does what the id stands for: an action at once, or a command, which has ended when this returns. False for an id
/// that nothing is known of, and while another command runs: that one ends, and this one follows.
bool ExecWndCommand(QmWindow& window, int32_t id, int32_t parameter);
/// What came from the context menu.
bool OnWndContextCommand(QmWindow& window, int32_t id);
/// Esc: ends what is under way and selects nothing.
void CancelWndCommand(QmWindow& window);
/// Once more the one that the view has had last.
void RepeatWndCommand(QmWindow& window);
/// Also under a name that the user chooses: in any case with `ask`.
bool CmdSaveDrawing(QmWindow& window, bool ask);
/// Enter behind a typed text.
void RunCommandLine(QmWindow& window, std::u16string_view text);
/// Adds the kinds of object snap that can be chosen for the next point. Answers true.
bool CmdAppendSnapMenu(QmWindow& window, HMENU menu);
/// Shows what has been typed so far.
void CmdEchoInput(QmWindow& window, std::u16string_view text);
/// Puts all hot grips of the block on one point. The angle is the direction in which they went.
void CmdMoveGrips(QmDbBlock& block, CGePoint point, double angle);
/// Adds to the view's display list how the entities look then; they stay as they are. The view is a copy.
void CmdGripDragPreview(QmDbBlock& block, CDorvaView& view, CGePoint point, double angle);
/// Whether something can be pasted.
bool CmdClipboardHasDrawing();
/// Writes how many entities were found, and how many are selected now.
void CmdReportSelection(QmWindow& window, uint32_t found);
/// The command line shows what belongs to the view.
void ViewWndRefreshCmdwin(QmWindow& window);
