/*
 * Carries what interactive commands share, above all the running of steps from a table. Ask makes
 * a step current and shows its prompt; clicks, typed text, dialogs and the menu then end up in the
 * functions which that step names. Typed points take the same path as clicks, and mouse moves draw
 * the preview. Dialogs, menus and host events can end the command or take away its drawing, so the
 * code checks again after them before it goes on.
 */
#include "commands/command.h"

#include "commands/prompt.h"
#include "commands/recording.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "display/markers.h"
#include "foundation/events.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/remembered.h"
#include "foundation/temporary.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "platform/dialogs/menu.h"
#include "platform/windows/message.h"

#include <algorithm>
#include <map>

/* What all commands have. */

void QmCommand::Stop() {
    // Only a flag is set, so the caller's code still runs on afterwards. Code that has waited for
    // the user tests it.
    done = true;
    // A host may ask for this in a loop of its own.
    WakeLoops();
    // The view may be gone already when a command is stopped.
    if (window.view) window.view->osnap.ClearLastSnap();
}

void QmCommand::BeginSelect() {
    selecting = hides_crosshair = hides_snaps = true;
    window.select_state = SelectPick;
    ViewWndShowBuffer(window);
    CmdSetPrompt(window, u"SELECT_OBJECTS");
}

void QmCommand::EndSelect() {
    // Without this test, a call with no selection under way would show the crosshair and snaps
    // that a command had hidden for itself.
    if (!selecting) return;
    selecting = hides_crosshair = hides_snaps = false;
    window.select_state = SelectNothing;
    ViewWndShowBuffer(window);
}

void QmCommand::CursorPrompt(const char16_t* key) {
    if (Options->cursor_prompt <= 0) return;
    // Setting 2 shows the bare prompt, any other above 0 puts the command's name before it, and 0
    // or less shows nothing.
    std::u16string text = Options->cursor_prompt == 2 ? std::u16string() : name + u": ";
    CmdSetCursorPrompt(window, text + KwTranslate(key));
}

void QmCommand::FireMouseDown(const CGePoint& at) {
    // The flag is up only while the host is being told, and falls back when this method returns.
    const KwTemporary tells(tells_of_click, true);
    if (HostEvents.enabled)
        HostEvents.CmdMouseDown.Fire(KwToHandle(this), 1, static_cast<int32_t>(mouse_flags), pixel.x, pixel.y, at.x,
                                     at.y);
}

/* Steps. */

const QmCmdStep* QmStepCommand::FindStep(int32_t number) const {
    const auto found = std::find_if(steps.begin(), steps.end(), [=](auto& known) { return known.number == number; });
    return found == steps.end() ? nullptr : &*found;
}

void QmStepCommand::Ask(int32_t number) {
    // Set before the prompt is made, so that GetPrompt and the conditions of the menu see the new
    // step. A number without a row in the table still becomes the step, but changes no prompt.
    step = number;
    if (const QmCmdStep* asked = GetStep()) CmdSetPromptText(window, GetPrompt(*asked));
    ViewWndShowBuffer(window);
}

// The step and all that was gathered before it stay; only the question is put again.
void QmStepCommand::Refuse() {
    CmdSetPrompt(window, u"INVALID_VALUE");
    Ask(step);
}

std::u16string QmStepCommand::GetPrompt(const QmCmdStep& asked) const { return KwTranslate(asked.prompt); }

bool QmStepCommand::OnText(std::u16string_view text) {
    if (!CanGoOn()) return Stop(), false;
    const QmCmdStep* asked = GetStep();
    if (text.empty() && asked && asked->enter) return (this->*asked->enter)(), true;
    // A comma, < or @ marks a point: "5" is a number, "3,4" a point. A number at a step that takes
    // no value is tried as a point as well.
    const bool is_number = !text.empty() && text.find_first_of(u",<@") == text.npos;
    if (is_number && asked && asked->value) {
        // A word is not 0.
        double number = 0;
        // Reading moves along a copy, as TakeText needs the whole text.
        std::u16string_view rest = text;
        if (!TakeFloat(rest, number) || !TakeText(*asked, text)) Refuse();
        // True means that the text was dealt with, even if it was refused.
        return true;
    }
    CGePoint point;
    if (!CmdParsePoint(window, text, false, point)) return false;
    TakeTypedPoint(point);
    return true;
}

void QmStepCommand::TakeTypedPoint(const CGePoint& at) {
    // Lets the click handling tell a typed point from one of the mouse, for the length of this
    // call.
    const KwTemporary typed(takes_typed_point, true);
    OnLButtonDown(at);
}

void QmStepCommand::OnLButtonDown(const CGePoint& at) {
    if (!CanGoOn()) return Stop();
    const QmCmdStep* asked = GetStep();
    if (asked && asked->click) (this->*asked->click)(at);
}

void QmStepCommand::OnMouseMove(HDC dc, const CGePoint& at) {
    const QmCmdStep* asked = GetStep();
    if (!asked || !CanGoOn()) return;
    CursorPrompt(asked->tooltip);
    // The drawing helpers below draw on this context, so they belong in code that Show calls.
    const KwTemporary drawn_on(rubber, dc);
    Show(*asked, at);
}

bool QmStepCommand::TakeText(const QmCmdStep& asked, std::u16string_view text) {
    if (asked.value_kind == AskLength) return TakeValue(asked, ParseFloat(text));
    const KwUnits& units = GetView().drawing->header;
    // Answers true after refusing, or else OnText would refuse a second time.
    if (!KwIsAngle(text, &units)) return Refuse(), true;
    return TakeValue(asked, KwParseAngle(text, &units, asked.value_kind == AskTurn));
}

bool QmStepCommand::AskText(const char16_t* title, const char16_t* prompt, std::u16string& text) {
    constexpr size_t most = 30;
    // Kept to compare with after the dialog: an answer counts only if the window still shows the
    // same view and the command still runs.
    const QmDbView* const view = window.view;
    const bool answered =
        DgInputValue(window.hwnd, CmdGetCursorPixel(window), KwTranslate(title), KwTranslate(prompt), text, most);
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
    return answered && window.view == view && CanGoOn() && !done;
}

void QmStepCommand::AskValue(int32_t number, const char16_t* title, const char16_t* prompt) {
    using Key = std::pair<std::u16string, bool>;
    static constinit KwRemembered<std::map<Key, std::u16string>> last;
    const QmCmdStep* const asked = FindStep(number);
    if (!asked) return;
    // The last answer is offered again by title and kind, so a length and an angle under one title
    // do not mix. A reference into a map stays valid while other entries are added, even during
    // the dialog.
    std::u16string& text = (*last)[{title, asked->value_kind == AskLength}];
    if (!AskText(title, prompt, text)) return;
    // An override of TakeValue can tell by this that the value came from the dialog, as the one
    // for circles does.
    const KwTemporary from_dialog(in_dialog, true);
    TakeText(*asked, WithDecimalPoint(text));
}

/* The menu. */

/// Kinds of snap by the id of their items; 0 is a line between them.
static constexpr struct {
    int32_t id;
    const char16_t* key;
    uint32_t mode;
} Snaps[] = {
    {IdSnapEnd, u"SNAP_MENU_ENDPOINT", SnapEnd},
    {IdSnapMid, u"SNAP_MENU_MIDPOINT", SnapMid},
    {IdSnapIntersection, u"SNAP_MENU_INTERSEC", SnapIntersection},
    {},
    {IdSnapCenter, u"SNAP_MENU_CENTER", SnapCenter},
    {IdSnapQuadrant, u"SNAP_MENU_QUADRANT", SnapQuadrant},
    {IdSnapTangent, u"SNAP_MENU_TANGENT", SnapTangent},
    {},
    {IdSnapPerpendicular, u"SNAP_MENU_PERPEND", SnapPerpendicular},
    {IdSnapNode, u"SNAP_MENU_NODE", SnapNode},
    {IdSnapInsert, u"SNAP_MENU_INSERT", SnapInsert},
    {IdSnapNear, u"SNAP_MENU_NEAR", SnapNear},
    {IdSnapNone, u"SNAP_MENU_NONE", SnapNone},
    {},
    {IdSnapSettings, u"SNAP_MENU_SETTINGS", 0},
};

bool CmdAppendSnapMenu(QmWindow&, HMENU menu) {
    for (const auto& snap : Snaps)
        AppendMenuW(menu, snap.id ? MF_STRING : MF_SEPARATOR, static_cast<uintptr_t>(snap.id),
                    snap.id ? KwTranslate(snap.key) : nullptr);
    return true;
}

bool CmdChooseSnap(QmWindow& window, int32_t id) {
    const auto* found = std::find_if(std::begin(Snaps), std::end(Snaps), [=](auto& snap) { return snap.id == id; });
    // The lines in the table have the id 0, and so has a menu closed without a choice; neither may
    // count as a snap.
    if (!id || found == std::end(Snaps)) return false;
    // The entry without a mode is the one for the settings, which opens them instead of setting a
    // snap.
    if (window.view && found->mode)
        window.view->osnap.override_modes = found->mode;
    else if (window.view)
        CmdAskSnaps(window);
    return true;
}

std::u16string QmStepCommand::GetItemText(const QmCmdItem& item) const { return KwTranslate(item.key); }

int32_t QmStepCommand::AskMenu() {
    const HMENU shown = CreatePopupMenu();
    // Conditions may leave nothing between two lines, or behind the last one.
    bool any = false, line_due = false;
    for (const QmCmdItem& item : menu) {
        if (item.is_there && !(this->*item.is_there)(item.id)) continue;
        if (item.kind == QmCmdItem::Line) {
            // A line is only noted here and drawn before the next item that shows. With Cancel, a
            // line and then nothing but hidden items, the menu holds Cancel alone.
            line_due = any;
            continue;
        }
        if (line_due) AppendMenuW(shown, MF_SEPARATOR, 0, nullptr);
        line_due = false;
        any = true;
        if (item.kind == QmCmdItem::OpenSnaps) {
            CmdAppendSnapMenu(window, shown);
            continue;
        }
        auto id = static_cast<uintptr_t>(item.id);
        UINT flags = MF_STRING;
        if (item.is_checked && (this->*item.is_checked)(item.id)) flags |= MF_CHECKED;
        if (item.kind == QmCmdItem::Snaps) {
            const HMENU snaps = CreatePopupMenu();
            CmdAppendSnapMenu(window, snaps);
            // With MF_POPUP the id is the handle of the submenu. It then belongs to the menu shown
            // and is destroyed along with it.
            id = reinterpret_cast<uintptr_t>(snaps);
            flags |= MF_POPUP;
        }
        AppendMenuW(shown, flags, id, GetItemText(item).c_str());
    }
    POINT at = CmdGetCursorPixel(window);
    ClientToScreen(window.hwnd, &at);
    // TPM_RETURNCMD returns the chosen id rather than sending a message, and 0 when nothing was
    // chosen.
    const int32_t chosen = TrackPopupMenu(shown, TPM_RETURNCMD | TPM_NONOTIFY, at.x, at.y, 0, window.hwnd, nullptr);
    DestroyMenu(shown);
    ViewWndRedraw(window);
    return chosen;
}

void QmStepCommand::OnRButtonDown(const CGePoint&) {
    // A command without a menu ends with a right click.
    if (menu.empty()) return Stop();
    const int32_t chosen = AskMenu();
    // While the menu was open, anything may have happened.
    if (done || !CanGoOn() || CmdChooseSnap(window, chosen)) return;
    // Snap ids have been tried before this, so an item of a command must not share one. Rows
    // without a function are passed over.
    const auto item =
        std::find_if(menu.begin(), menu.end(), [=](auto& known) { return known.choose && known.id == chosen; });
    if (item != menu.end()) (this->*item->choose)(chosen);
}

void QmStepCommand::ChooseInput(int32_t) {
    // The dialog starts from where the cursor is.
    CGePoint point = window.cursor;
    // Meanwhile the host may have ended the command, or taken away what it works on.
    if (DgInputCoord(window, point) && !done && CanGoOn()) TakeTypedPoint(point);
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

/* Points and entities. */

void QmStepCommand::SetBasePoint(const CGePoint& at) { CmdSetBasePoint(window, at); }

bool QmStepCommand::IsSame(const CGePoint& a, const CGePoint& b) const { return GeIsNearPoint(a, b, GetReach(2)); }

QmDbEntity* QmStepCommand::PickAt(const CGePoint& at) const {
    QmDbEntity* const top = CmdPickEntityAt(window, at);
    // A hatch on top gives way to something else within the pickbox, searched from the back of the
    // list. If there are only hatches, the top one is the answer.
    if (!top || top->kind != EntHatch) return top;
    CGeRect box;
    box.SetCenterHalf(at, CmdGetPickboxSize(window));
    const std::vector<QmDbEntity*> found = window.view->PickInWindow(box, true, false);
    const auto below =
        std::find_if(found.rbegin(), found.rend(), [](const QmDbEntity* one) { return one->kind != EntHatch; });
    return below != found.rend() ? *below : top;
}

QmDbEntity* QmEntityRef::Find() const {
    QmDbEntity* const entity = KwFromHandle<QmDbEntity>(handle, TagEntity);
    // The handle alone is not enough: the id must match too, or a different entity found under the
    // same handle would pass for the old one.
    return entity && entity->id == id ? entity : nullptr;
}

void QmStepCommand::GoOnFrom(const CGePoint& end, double direction) {
    GetView().last_point = end;
    GetView().last_direction = direction;
}

void QmStepCommand::Commit(QmDbEntity* entity, bool tells_host) {
    if (!entity) return;
    // Taken before the host is told, as the host may erase the entity. It is recorded for undo and
    // drawn only if it is still there.
    const QmEntityRef made(entity);
    if (tells_host) entity->block->NotifyEntityAdded(entity);
    entity = made.Find();
    if (!entity) return;
    CmdRecord(*entity->block, {.appeared = {entity}});
    entity->GetDrawing()->RegenViews(*entity);
    ViewWndRedraw(window);
}

void QmStepCommand::DrawLine(const CGePoint& a, const CGePoint& b) const {
    GetView().DrawLine(rubber, a, b);
    // The pixels drawn on are added to the touched area, here as in the other drawing helpers.
    window.touched.AddLine(GetView().PointToPixel(a), GetView().PointToPixel(b));
}

void QmStepCommand::DrawCross(const CGePoint& at) const {
    GetView().DrawCross(rubber, at);
    window.touched.AddSquare(GetView().PointToPixel(at), 3);
}

void QmStepCommand::DrawPickbox(const CGePoint& at) const {
    const POINT pixel = GetView().PointToPixel(at);
    DispDrawSquareMarker(Options->pick_box, rubber, pixel.x, pixel.y, false);
    window.touched.AddSquare(pixel, Options->pick_box);
}

void QmStepCommand::DrawRect(const CGeRect& rect) const {
    CGePoint corners[4];
    rect.GetCorners(corners);
    // The remainder leads the fourth side from corner 3 back to corner 0.
    for (int i = 0; i < 4; ++i) DrawLine(corners[i], corners[(i + 1) % 4]);
}
