/*
 * Two commands that work for a host: one fetches a single point, the other hands text and mouse
 * input on as events. The host command fires CmdStart at once, or after the user has selected
 * something if it was made that way. From then on a nonzero answer to a click or to text ends it,
 * while the answer to a mouse move is ignored. Its Finish tells the host and gives the view a
 * redraw and the focus.
 */
#include "commands/host.h"

#include "commands/prompt.h"
#include "commands/table.h"
#include "database/block.h"
#include "foundation/events.h"
#include "foundation/text.h"

#include <algorithm>
#include <iterator>

/* One point. */

QmCommand* CmdMakeUserPoint(QmWindow& window) { return new QmUserPointCommand(window); }

// The result is dereferenced and cast unchecked: CmdUserPoint has to be known to the window and
// made by CmdMakeUserPoint.
QmUserPointCommand& CmdGetUserPoint(QmWindow& window) {
    return static_cast<QmUserPointCommand&>(*FindWndCommand(window, CmdUserPoint));
}

bool QmUserPointCommand::Start(int32_t index) {
    step = index;
    // Stays false when the run ends without a click or a typed point, which tells the caller that
    // point holds nothing new.
    got_point = false;
    if (window.view) window.view->osnap.override_modes = snap;
    CmdSetPrompt(window, prompt.c_str());
    return true;
}

bool QmUserPointCommand::OnText(std::u16string_view text) {
    CGePoint at;
    if (!CmdParsePoint(window, text, false, at)) return false;
    OnLButtonDown(at);
    return true;
}

void QmUserPointCommand::OnLButtonDown(const CGePoint& at) {
    point = at;
    got_point = true;
    // Any index is allowed, but only 0 to MaxPoints - 1 has a place in the window. With -1, say,
    // the result is in point alone.
    if (0 <= step && step < static_cast<int32_t>(QmWindow::MaxPoints)) window.points[step] = at;
    ViewWndRedraw(window);
    Stop();
}

void QmUserPointCommand::OnMouseMove(HDC dc, const CGePoint& at) {
    CursorPrompt(prompt.c_str());
    if (!window.view) return;
    // Has to live until the event returns, as the host may draw while it handles it.
    const QmHostDrawing drawing(window, dc);
    HostEvents.GetPoint.Fire(KwToHandle(&window), KwToHandle(window.view), step, at.x, at.y);
}

/* Commands of hosts. */

QmHostCommand::QmHostCommand(QmWindow& window, int32_t number, std::u16string_view called, bool select_first)
    : QmCommand(window, TagHostCommand), select_first(select_first) {
    name = CutText(called, MaxName);
    id = number;
    wants_points = true;
}

bool QmHostCommand::HasSelection() const {
    const QmDbBlock* const block = window.GetBlock();
    return block && block->selection.GetCount();
}

bool QmHostCommand::Start(int32_t given) {
    // The object serves several runs, so what the host stored in the last one is cleared before it
    // hears of this one.
    std::fill(std::begin(user_ints), std::end(user_ints), 0);
    std::fill(std::begin(user_reals), std::end(user_reals), 0.0);
    std::fill(std::begin(user_handles), std::end(user_handles), nullptr);
    user_text.clear();
    parameter = given;
    if (!HostEvents.CmdStart.callback) return false;
    if (select_first && !HasSelection()) {
        BeginSelect();
        // CmdStart waits until a right click ends the selecting; the parameter is kept for it
        // until then.
        step = Selecting;
        return true;
    }
    // A nonzero answer means that the host wants no run, hence the negation.
    return !HostEvents.CmdStart.Fire(KwToHandle(this), parameter);
}

void QmHostCommand::Finish() {
    HostEvents.CmdFinish.Fire(KwToHandle(this));
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

/// The host ends the command by its answer.
template <class Event>
void QmHostCommand::Tell(const Event& event, int32_t button, const CGePoint& at) {
    if (event.Fire(KwToHandle(this), button, static_cast<int32_t>(mouse_flags), pixel.x, pixel.y, at.x, at.y)) Stop();
}

bool QmHostCommand::OnText(std::u16string_view text) {
    CGePoint at;
    // Text that reads as a point arrives at the host as a press of button 1, not as CmdString.
    if (CmdParsePoint(window, text, true, at)) {
        OnLButtonDown(at);
        return true;
    }
    // Only the stored text is cut to MaxTyped; the event carries all of it.
    typed_text = CutText(text, MaxTyped);
    if (HostEvents.CmdString.Fire(KwToHandle(this), std::u16string(text).c_str())) Stop();
    return true;
}

void QmHostCommand::OnLButtonDown(const CGePoint& at) { Tell(HostEvents.CmdMouseDown, 1, at); }
void QmHostCommand::OnLButtonUp(const CGePoint& at) { Tell(HostEvents.CmdMouseUp, 1, at); }
void QmHostCommand::OnRButtonUp(const CGePoint& at) { Tell(HostEvents.CmdMouseUp, 2, at); }

void QmHostCommand::OnRButtonDown(const CGePoint& at) {
    if (!HostEvents.CmdMouseDown.callback) return;
    if (step != Selecting) return Tell(HostEvents.CmdMouseDown, 2, at);
    step = 0;
    // With nothing selected the command stops without ever firing CmdStart, because the first test
    // already decides.
    if (!HasSelection() || HostEvents.CmdStart.Fire(KwToHandle(this), parameter)) Stop();
}

void QmHostCommand::OnMouseMove(HDC dc, const CGePoint& at) {
    // Valid only while the event runs; it is taken back afterwards, so that nothing draws into a
    // device context that may be gone.
    rubber = dc;
    HostEvents.CmdMouseMove.Fire(KwToHandle(this), dc, static_cast<int32_t>(mouse_flags), pixel.x, pixel.y, at.x, at.y);
    rubber = nullptr;
}
