/*
 * Turns the messages of a drawing window into command steps, picks, view changes and events for
 * the host. DrawingWndProc keeps the window in memory while DispatchWndMessage fits the view,
 * brings the picture up to date before mouse input and then chooses a handler. Input goes to the
 * running command while that takes it, and otherwise to picking, menus or the host. The handlers
 * share the window's state: mouse, pixel, cursor, panning and took_focus carry over from one
 * message to the next. Host code can run inside many of these calls, so the view and the command
 * are tested again afterwards.
 */
#include "view/window_messages.h"

#include "database/block.h"
#include "database/drawing.h"
#include "entities/viewport.h"
#include "foundation/engine.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"
#include "foundation/lifetime.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "platform/windows/message.h"
#include "view/command.h"
#include "view/cursor.h"
#include "view/menu_ids.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

/// The pointers of the library that show what the mouse does with the view.
enum { CursorGrab = 101, CursorPan = 102, CursorZoom = 103 };

// LoadCursorW hands out shared cursors, so none has to be destroyed.
void ShowCursor(int resource) { SetCursor(LoadCursorW(OwnPictures, MAKEINTRESOURCEW(resource))); }

/// The crosshair stands in for the pointer.
void ShowCursor() { SetCursor(Options->cursor_arrow ? ViewGetCursor() : nullptr); }

// Reads the low half for 0 and the high half for 1. Places left of or above the client area are
// negative but arrive as large numbers: 65535 becomes -1, while 120 stays 120.
int32_t GetHalf(uintptr_t value, int which) {
    const auto half = static_cast<int32_t>(value >> 16 * which & 0xFFFF);
    return half > 32000 ? half - 65536 : half;
}

POINT GetPlace(LPARAM lparam) {
    const auto value = static_cast<uintptr_t>(lparam);
    return {GetHalf(value, 0), GetHalf(value, 1)};
}

// GetKeyState sets the highest bit of its 16-bit result for a held key, which makes the number
// negative.
bool IsDown(int key) { return GetKeyState(key) < 0; }

/// Left, right and middle as hosts know them.
int32_t GetButtons(uint32_t keys) {
    // Left (1) and right (2) keep their bits, and the middle button's 16 becomes 4: left and
    // middle together, 17, give 5.
    return static_cast<int32_t>(keys & (MK_LBUTTON | MK_RBUTTON)) | (keys & MK_MBUTTON ? 4 : 0);
}

/// One that is done takes no input, even if its loop does not know yet.
bool TakesInput(const QmWindow& window) { return window.command && !window.command->done; }
// A command that lets the user select leaves clicks to OnWndPick but still takes the right button
// and the keyboard.
bool TakesClicks(const QmWindow& window) { return TakesInput(window) && !window.command->selecting; }

/// Lets the running command know of the mouse.
QmCommand& Tell(QmWindow& window, uint32_t keys, POINT pixel) {
    // There must be a command; callers test that. Flags and pixel are stored before its handler
    // runs, so that the handler finds those of this message.
    QmCommand& command = *window.command;
    command.mouse_flags = keys;
    command.pixel = pixel;
    return command;
}

/* The mouse. */

void Pan(QmWindow& window, POINT at) {
    ShowCursor(CursorPan);
    // The two differences are taken in opposite order because pixels count downwards: 10 pixels to
    // the right give dx = -10, and 10 pixels down give dy = 10. At 0.5 units per pixel that is 5
    // units.
    const int32_t dx = window.pixel.x - at.x, dy = at.y - window.pixel.y;
    // A move within the step leaves window.pixel alone, so small moves add up until together they
    // exceed it.
    if (std::max(std::abs(dx), std::abs(dy)) <= Options->pan_step) return;
    window.pixel = at;
    // The tag 5 makes the steps of a drag count as one change in the view's history.
    ViewWndMoveView(window, 5, [=](QmDbView& view) { view.Pan(dx * view.units_per_pixel, dy * view.units_per_pixel); });
}

/// The first press takes a handle, the second one leaves it there.
void MoveViewport(QmWindow& window, QmDbBlock& block, POINT pixel) {
    // Read before CursorToDrawPoint, so that a handle which becomes hot during that call is not
    // put down by the same press.
    QmActVport* const entry = block.GetHotActVport();
    CursorToDrawPoint(window, pixel, true);
    if (!entry) return DrawMouseOverlay(window);
    block.DragActVportHandle(window.cursor, *entry);
    // The host has heard of it, and may have ended that.
    if (QmActVport* const hot = block.GetHotActVport()) hot->hot = -1;
    ViewWndRedraw(window);
}

/// The mouse may rest, but what follows it belongs to the next step now.
void ShowNextStep(QmWindow& window) {
    if (TakesInput(window)) DrawMouseOverlay(window);
}

void OnLButtonDown(QmWindow& window, POINT at, uint32_t keys) {
    if (window.print_preview) return;
    window.mouse = at;
    window.took_focus = !window.HasFocus();
    if (window.took_focus) return ViewWndSetFocus(window);

    // Kept before CursorToDrawPoint, for the comparison with the pixel of this press below.
    const POINT last = window.pixel;
    POINT pixel = at;
    if (QmDbBlock* const block = window.GetBlock(); block && !block->active_viewports.empty())
        return MoveViewport(window, *block, pixel);
    CursorToDrawPoint(window, pixel, true);
    if (TakesClicks(window)) {
        // The command gets the click if its pixel is the one last stored, for which the user has
        // seen the cursor. With 100, 50 stored and 101, 50 now, nothing happens.
        if (pixel.x != last.x || pixel.y != last.y) return;
        QmCommand& command = Tell(window, keys, pixel);
        // Noted before OnLButtonDown, which may go on to another step.
        command.step_at_click = command.step;
        // A copy, so that the command and the host get the same point even if the cursor changes
        // in between.
        const CGePoint point = window.cursor;
        command.OnLButtonDown(point);
        if (command.GetTag() == TagCommand) command.FireMouseDown(point);
        // A snap chosen for one point ends with that point. The view may be gone after the calls
        // above.
        if (window.view) window.view->osnap.override_modes = 0;
        return ShowNextStep(window);
    }
    OnWndPick(window, pixel, keys);
}

void OnLButtonUp(QmWindow& window, POINT at, uint32_t keys) {
    if (window.took_focus) {
        window.took_focus = false;
        // The release counts as a mere move without buttons, which brings the cursor to the mouse
        // now that the window has the focus.
        return OnWndMouseMove(window, at, 0);
    }
    if (keys & MK_CONTROL && keys & MK_SHIFT && at.x < 7 && at.y < 7) return ViewWndShowAbout(window);
    if (TakesClicks(window)) Tell(window, keys, at).OnLButtonUp(window.cursor);
    // The host hears of the release if picking had no use for it. The button is passed as 1
    // because the keys of a release no longer contain it.
    if (!OnWndPickEnd(window, keys)) FireWndMouse(HostEvents.MouseUp, window, 1, at, keys);
}

void OnLButtonDblClk(QmWindow& window, POINT at, uint32_t keys) {
    window.mouse = at;
    if (window.print_preview) return void(ExecWndCommand(window, IdPrint, 0));
    const QmDbBlock* const block = window.GetBlock();
    const QmDbViewport* const viewport =
        block && window.view->IsLayout() ? block->FindViewportAt(window.cursor) : nullptr;
    if (viewport) {
        // Decided before the command is cancelled, which may change things.
        // ViewWndSetViewportActive then looks for the viewport under the cursor anew, so this
        // pointer is not used again.
        const bool activates = !viewport->active;
        CancelWndCommand(window);
        if (window.view) ViewWndSetViewportActive(window, activates);
        return;
    }
    FireWndMouse(HostEvents.MouseDblClk, window, GetButtons(keys), at, keys);
}

/// What is chosen comes back as a command.
void ShowMenu(QmWindow& window, POINT at, bool (*build)(QmWindow& window, HMENU menu)) {
    const HMENU menu = CreatePopupMenu();
    // TrackPopupMenu expects screen coordinates, while mouse messages bring those of the client
    // area.
    ClientToScreen(window.hwnd, &at);
    // While others are asked for what can be pasted, the host may close the drawing.
    if (build(window, menu) && window.view)
        TrackPopupMenu(menu, TPM_LEFTALIGN | TPM_TOPALIGN, at.x, at.y, 0, window.hwnd, nullptr);
    DestroyMenu(menu);
    ViewWndRedraw(window);
}

void OnRButtonDown(QmWindow& window, POINT at, uint32_t keys) {
    window.mouse = at;
    if (window.print_preview) return void(ExecWndCommand(window, IdPrint, 0));
    if (!window.HasFocus()) {
        // Without it the cursor has not come along.
        ViewWndSetFocus(window);
        OnWndMouseMove(window, at, keys);
    }
    if (!window.command) {
        // The host is asked first; if it answers true, or the view is gone afterwards, no menu
        // appears.
        if (!FireWndMouse(HostEvents.MouseDown, window, 2, at, keys) && window.view)
            ShowMenu(window, at, BuildWndContextMenu);
        return;
    }
    if (!TakesInput(window)) return;
    window.command->EndSelect();
    Tell(window, keys, at).OnRButtonDown(window.cursor);
}

void OnRButtonUp(QmWindow& window, POINT at, uint32_t keys) {
    // Needs a command: DispatchWndMessage calls this while one takes input.
    Tell(window, keys, at).OnRButtonUp(window.cursor);
    FireWndMouse(HostEvents.MouseUp, window, 2, at, keys);
}

void OnMButtonDown(QmWindow& window, POINT at, uint32_t keys) {
    // While a command runs, Shift reverses the option: with snap_menu on, a plain press opens the
    // menu and Shift pans; with it off, Shift opens the menu. Without a command the press pans.
    if (window.command && Options->snap_menu != static_cast<bool>(keys & MK_SHIFT))
        return ShowMenu(window, at, CmdAppendSnapMenu);
    if (!window.HasFocus()) ViewWndSetFocus(window);
    window.pixel = at;
    // With the capture the moves keep coming when the mouse leaves the window, and so does the
    // release that ends the panning.
    SetCapture(window.hwnd);
    window.panning = true;
    ViewWndShowBuffer(window);
    ShowCursor(CursorGrab);
}

void EndPan(QmWindow& window) {
    if (!window.panning) return;
    // Cleared before the capture is released: ReleaseCapture sends WM_CAPTURECHANGED, which calls
    // EndPan again, and that call must return at once.
    window.panning = false;
    ViewWndRedraw(window);
    if (GetCapture() == window.hwnd) ReleaseCapture();
    ShowCursor();
}

void OnMouseWheel(QmWindow& window, int32_t delta, POINT at) {
    ShowCursor(CursorZoom);
    // Unlike the other mouse messages, the wheel brings its place in screen coordinates.
    ScreenToClient(window.hwnd, &at);
    ViewWndMoveView(window, 1, [=](QmDbView& view) {
        // The point under the mouse is worked out before the scale changes, and the zoom is made
        // about it. Of delta the sign alone counts, so a message is one step however far the wheel
        // was turned.
        const CGePoint about = view.PixelToPoint(at);
        delta > 0 ? view.ZoomIn(&about) : view.ZoomOut(&about);
    });
}

/* The keyboard. */

struct KeyCommand {
    int key;
    int32_t command;
};

// Backspace shortens the line, a space or Enter finishes it, and other characters are added.
// Characters beyond MaxTyped are dropped.
void Type(QmWindow& window, char16_t character) {
    if (character == u'\b') {
        if (!window.typed.empty()) window.typed.pop_back();
        return CmdEchoInput(window, window.typed);
    }
    if (character != u' ' && character != u'\r') {
        if (window.typed.size() < QmWindow::MaxTyped) window.typed += character;
        return CmdEchoInput(window, window.typed);
    }
    // While the command lets the user select, a space or Enter ends the selection with the same
    // two calls as the right button.
    if (TakesInput(window) && window.command->selecting) {
        window.command->EndSelect();
        window.command->OnRButtonDown(window.cursor);
        return ShowNextStep(window);
    }
    // The line is emptied before it runs, so that whatever is typed meanwhile starts a new one. An
    // empty line is run as well.
    const std::u16string text = std::exchange(window.typed, {});
    RunCommandLine(window, text);
    // What was of no use is gone, too. The last answer to a command goes into the history when that ends.
    if (!window.command || !window.command->done) CmdEchoInput(window, window.typed);
    ShowNextStep(window);
}

void OnEscape(QmWindow& window) {
    const QmDbBlock* const block = window.GetBlock();
    // The question comes last, when Escape has nothing else to end: a block is being edited, no
    // command runs and nothing is selected.
    const bool leaves = window.IsEditingBlock() && !window.command && block && !block->selection.GetCount() &&
                        ViewWndAsk(window, KwTranslate(u"EDITBLOCK_EXIT"), MB_YESNO | MB_ICONQUESTION) == IDYES;
    // Runs whatever the answer was. ViewWndEndBlockEdit tests for itself whether a block is still
    // being edited, since that may have ended by now.
    CancelWndCommand(window);
    if (leaves) ViewWndEndBlockEdit(window);
}

/// What a key adds to the command line: in upper case, and nothing for most keys that write no letter.
std::u16string GetTypedText(const QmWindow& window, int key, bool as_shortcut) {
    // A comma stands between coordinates, also where the numeric pad has one.
    if (key == VK_DECIMAL) return u".";
    // Ctrl+1 and Ctrl+E are these keys also where they write other things.
    const bool is_named = (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z');
    if (as_shortcut && is_named) return std::u16string(1, static_cast<char16_t>(key));
    const std::u16string text = GetKeyText(window.hwnd, key);
    // Tab counts as a key without text, so it is looked up as a hot key by its code and adds
    // nothing to the line.
    return key == VK_TAB ? u"" : UpperCase(text);
}

/// What is typed has a sense: a point or a number is asked for, or has been begun.
bool IsTyping(const QmWindow& window) {
    // While this is true, plus and minus of the number pad are left to the command line as signs
    // instead of zooming.
    return window.command_line && (!window.typed.empty() || (TakesClicks(window) && window.command->wants_points));
}

void OnKeyDown(QmWindow& window, int key, int32_t data) {
    const bool ctrl = IsDown(VK_CONTROL), shift = IsDown(VK_SHIFT);
    // The host comes first and can keep the key by answering true. Its code may also have moved
    // the focus, and then the key is no longer meant for this window.
    if (HostEvents.KeyDown.Fire(KwToHandle(&window), key, data, ctrl, shift) || !window.HasFocus()) return;

    // Looked up before everything else, whatever Ctrl and Shift are and even during typing: Delete
    // erases and does not edit the line.
    static constexpr KeyCommand always[] = {
        {VK_PRIOR, IdPreviousLayout}, {VK_NEXT, IdNextLayout}, {VK_HOME, IdModel},
        {VK_LEFT, IdPanLeft},         {VK_UP, IdPanUp},        {VK_RIGHT, IdPanRight},
        {VK_DOWN, IdPanDown},         {VK_DELETE, IdErase}};
    static constexpr KeyCommand of_number_pad[] = {{VK_ADD, IdZoomIn}, {VK_SUBTRACT, IdZoomOut}};
    static constexpr KeyCommand with_ctrl[] = {
        {'Z', IdUndo}, {'Y', IdRedo}, {'X', IdCut}, {'C', IdCopyToClipboard}, {'V', IdPaste}};
    // Generic, because the tables differ in length. It answers whether the key is in the table,
    // not whether the command could run.
    const auto run = [&](const auto& table) {
        const auto* found =
            std::find_if(std::begin(table), std::end(table), [=](auto& entry) { return entry.key == key; });
        if (found == std::end(table)) return false;
        ExecWndCommand(window, found->command, 0);
        return true;
    };
    if (run(always) || (!IsTyping(window) && run(of_number_pad))) return;
    // Has to stand before the Ctrl table, where V would paste.
    if (ctrl && shift && key == 'V') return ViewWndShowAbout(window);
    if (ctrl && run(with_ctrl)) return;
    if (shift && key == VK_INSERT) {
        ExecWndCommand(window, IdPaste, 0);
        return;
    }
    // Stands before the test for the print preview, so that Escape works there too, while of the
    // keys that get further Enter alone does something.
    if (key == VK_ESCAPE) return OnEscape(window);
    if (window.print_preview) {
        if (key == VK_RETURN) ExecWndCommand(window, IdPrint, 0);
        return;
    }

    const std::u16string text = GetTypedText(window, key, ctrl && !shift);
    // A key that writes something is looked up by its first character, others by their key code;
    // the second argument tells which of the two it is.
    const QmHotKey* const hot_key =
        FindHotKey(text.empty() ? key : text[0], !text.empty(), (shift ? KeyShift : 0) | (ctrl ? KeyCtrl : 0));
    if (hot_key) return void(ExecWndCommand(window, hot_key->command, hot_key->parameter));
    // A combination with Ctrl that is no hot key must not end up as text in the command line.
    if (ctrl) return;
    for (const char16_t character : text) Type(window, character);
}

/* All messages. */

void OnSetFocus(QmWindow& window) {
    ViewWndResetSelectState(window);
    window.GetDrawing()->SetActiveView(window.view);
}

/// Answers whether the message has been handled.
bool DispatchWndMessage(QmWindow& window, UINT message, WPARAM wparam, LPARAM lparam) {
    // Done for each message because another window may show the same view and have given it its
    // own size.
    window.FitView();
    // Comes before the test for a view, since a window without one still has its idle text to
    // paint.
    if (message == WM_PAINT) return OnWndPaint(window), true;
    if (message == WM_DESTROY) {
        // The answer stays false, so that DefWindowProcW gets the message as well.
        if (window.command) window.command->Stop();
        return false;
    }
    if (!window.view) return false;
    // The range holds the move and the messages of the left, right and middle buttons; the wheel,
    // its upper bound, is left out.
    const bool by_mouse = message >= WM_MOUSEMOVE && message < WM_MOUSEWHEEL;
    if (by_mouse && !window.panning && !window.fast_pan) ViewWndCatchUp(window);
    if (!window.view) return false;

    const POINT at = GetPlace(lparam);
    const auto keys = static_cast<uint32_t>(wparam);
    // The host may have exchanged the two buttons.
    const bool swapped = KwEngine().swap_mouse_buttons;
    // With the buttons exchanged the middle one opens the menu and the right one pans.
    const auto is = [=](UINT plain, UINT other) { return message == (swapped ? other : plain); };
    if (is(WM_RBUTTONDOWN, WM_MBUTTONDOWN)) return OnRButtonDown(window, at, keys), true;
    if (is(WM_MBUTTONDOWN, WM_RBUTTONDOWN)) return OnMButtonDown(window, at, keys), true;
    // Without a command that takes input the answer is false, and the release goes to
    // DefWindowProcW.
    if (is(WM_RBUTTONUP, WM_MBUTTONUP)) return TakesInput(window) && (OnRButtonUp(window, at, keys), true);
    if (is(WM_MBUTTONUP, WM_RBUTTONUP)) return window.panning && (EndPan(window), true);

    switch (message) {
        case WM_SETFOCUS:
            return OnSetFocus(window), true;
        case WM_KILLFOCUS:
            window.select_state = SelectNothing;
            return ViewWndShowBuffer(window), true;
        case WM_CAPTURECHANGED:
            return EndPan(window), true;
        case WM_KEYDOWN:
            return OnKeyDown(window, static_cast<int>(wparam), static_cast<int32_t>(lparam)), true;
        case WM_COMMAND: {
            // The upper half of wparam tells where the command comes from and must not get into
            // the id.
            const auto id = static_cast<int32_t>(wparam & 0xFFFF);
            const bool of_menu = MenuFirst <= id && id <= MenuLast;
            return of_menu ? OnWndContextCommand(window, id) : ExecWndCommand(window, id, 0);
        }
        case WM_HSCROLL:
        case WM_VSCROLL:
            return ViewWndScroll(window, message == WM_VSCROLL, wparam & 0xFFFF, wparam >> 16 & 0xFFFF), true;
        case WM_MOUSEMOVE:
            // Set before the move is handled: OnWndMouseMove asks for WM_MOUSELEAVE only when this
            // is false.
            window.mouse_away = false;
            return OnWndMouseMove(window, at, keys), true;
        case WM_LBUTTONDOWN:
            return OnLButtonDown(window, at, keys), true;
        case WM_LBUTTONUP:
            return OnLButtonUp(window, at, keys), true;
        case WM_LBUTTONDBLCLK:
            return OnLButtonDblClk(window, at, keys), true;
        case WM_MOUSEWHEEL:
            return OnMouseWheel(window, GetHalf(wparam, 1), at), true;
        case WM_MOUSELEAVE:
            window.mouse_away = true;
            ViewWndShowBuffer(window);
            HostEvents.MouseLeave.Fire(KwToHandle(&window));
            return true;
        default:
            return false;
    }
}

}  // namespace

// Shift counts 1 and Ctrl 2, so both give 3. The host gets the pixel and also the cursor's point
// in the drawing, which may have snapped elsewhere. Its answer is handed back to the caller.
bool FireWndMouse(const HostEvent<QmOnMouseDown>& event, QmWindow& window, int32_t buttons, POINT at, uint32_t keys) {
    const int32_t held = (keys & MK_SHIFT ? 1 : 0) | (keys & MK_CONTROL ? 2 : 0);
    return event.Fire(KwToHandle(&window), buttons, held, at.x, at.y, window.cursor.x, window.cursor.y);
}

void OnWndMouseMove(QmWindow& window, POINT at, uint32_t keys) {
    window.mouse = at;
    if (!window.view) return;
    // Without the focus the cursor's point is not updated and nothing follows the mouse; the
    // pointer is shown instead of the crosshair.
    if (!window.HasFocus()) {
        SetCursor(ViewGetCursor());
        return;
    }
    if (window.panning) return Pan(window, at);
    ShowCursor();
    CursorToDrawPoint(window, at, false);
    // The picture may have been painted anew around a mouse that rests.
    const bool moved = at.x != window.pixel.x || at.y != window.pixel.y || window.cursor != window.previous_cursor;
    // Stored after the comparison above, which needs the pixel of the move before.
    window.pixel = at;
    if (window.command) Tell(window, keys, at);
    DrawMouseOverlay(window);
    window.previous_cursor = window.cursor;
    if (moved) TellHostOfMove(window, GetButtons(keys), keys);
    if (window.mouse_away) return;
    // Windows sends WM_MOUSELEAVE once for a request, so it is asked for again with each move
    // inside the window.
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, window.hwnd, 0};
    TrackMouseEvent(&leave);
}

LRESULT DrawingWndProc(HWND hwnd, UINT message, WPARAM wparam, LPARAM lparam) {
    const KwFrame frame;
    // The pointer is null until it has been stored with the handle; messages before that go
    // straight to DefWindowProcW.
    if (auto* const window = reinterpret_cast<QmWindow*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA))) {
        // If a handler deletes the window, its memory is freed when this goes out of scope. The
        // call below therefore uses the handle and no longer the window.
        const QmWindowUse use(*window);
        if (DispatchWndMessage(*window, message, wparam, lparam)) return 0;
    }
    return DefWindowProcW(hwnd, message, wparam, lparam);
}
