/*
 * Runs the row of tabs below a drawing window and the four thin strips that frame the drawing.
 * ViewWndCreateTabs makes them as child windows beside the drawing window and gives the tabs their
 * owner; before that, messages go straight to the base class. The tabs hold ids instead of view
 * pointers, so what the user does to a tab begins with a lookup in the owner's present drawing.
 * ViewWndPlaceTabs shares out a rectangle among tabs, frame and drawing.
 */
#include "view/tabs.h"

#include "database/block_table.h"
#include "database/drawing.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/lifetime.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "view/command.h"
#include "view/window.h"

static constexpr char16_t StripClass[] = u"CKwTabsClass";
static const bool HasViewTabs = RegisterControl<QmViewTabs>(StripClass, CS_HREDRAW | CS_DBLCLKS);

/* The tabs. */

QmViewTabs* QmViewTabs::Find(const QmWindow& window) { return static_cast<QmViewTabs*>(Control::Find(window.tabs)); }

// Null when the window shows no drawing, and the callers also take null for a tab whose view is
// gone.
QmDbView* QmViewTabs::FindView(uint64_t id) const {
    const QmDrawing* const drawing = owner->GetDrawing();
    return drawing ? drawing->views->FindRecord(id) : nullptr;
}

// Builds the row anew from the view table, so it may be called after any change. Marked views and
// hidden names get no tab.
void QmViewTabs::Fill() {
    Clear();
    const QmDrawing* const drawing = owner->GetDrawing();
    if (!drawing) return;
    for (const QmDbView* view = drawing->views->GetFirst(); view; view = view->GetNext())
        if (!view->IsMarked() && !view->IsHiddenName()) Add(view->GetDisplayName(), view->id);
    // GetDrawing has answered a drawing, which it can only do through a view, so owner->view is
    // not null here.
    Show(owner->view->id);
}

LRESULT QmViewTabs::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // Without an owner there is nothing for QmWindowUse to hold.
    if (!owner) return CKwCtrlTabs::Handle(message, wparam, lparam);
    // Any host may delete the window when it hears what the user does.
    const KwFrame frame;
    const QmWindowUse use(*owner);
    return CKwCtrlTabs::Handle(message, wparam, lparam);
}

// `which` is the index into the keys, so their order has to follow that of Button.
std::u16string QmViewTabs::GetTip(Button which) const {
    static constexpr const char16_t* keys[] = {u"LTT_SCROLLLEFT", u"LTT_SCROLLRIGHT", u"LTT_FCLOSE"};
    return KwTranslate(keys[which]);
}

// Refuses while a block is being edited, since another view would take that block away from under
// the work.
bool QmViewTabs::OnSelectTab(uint64_t id) {
    QmDbView* const view = FindView(id);
    if (!view || owner->IsEditingBlock()) return false;
    // ViewWndSetView would drop the grips, end a print preview and tell the host of a selection,
    // all for the view that is already there.
    if (view == owner->view) return true;
    ViewWndSetView(*owner, view);
    ViewWndSetFocus(*owner);
    return true;
}

// The model, a view without a block and a drawing that is read-only are refused without a word;
// only a layout that still has something on it brings a message.
bool QmViewTabs::OnCloseTab(uint64_t id) {
    QmDbView* const view = FindView(id);
    if (!view || !view->IsLayout() || !view->block || owner->IsEditingBlock() || view->drawing->read_only) return false;
    if (view->block->CountNonErased()) {
        ViewWndAsk(*owner, KwTranslateFormat(u"PAGE_NODEL2", view->GetName()), MB_ICONWARNING);
        return false;
    }
    // The record stays in the table and is merely marked; Fill leaves it out from then on.
    view->SetMarked(true);
    return true;
}

// Zero must stay free: OnContextMenu makes a separator of an item with that id.
enum { MenuNew = 2, MenuManager = 3, MenuDelete = 5, MenuViewport = 7, MenuPrint = 10 };

void QmViewTabs::OnContextMenu(POINT at) {
    // The items below ask owner->view whether it is a layout, so there has to be one.
    if (!owner->view || owner->IsEditingBlock()) return;
    struct Item {
        int32_t id;
        const char16_t* key = nullptr;
        bool only_of_layouts = false;
    };
    // The separator before the viewport item is of layouts only, too. So the model gets new,
    // separator, manager, separator, print, and never two separators in a row.
    static constexpr Item items[] = {
        {MenuNew, u"PAGE_NEWPAPER"}, {MenuDelete, u"PAGE_DELETE", true},   {0}, {MenuManager, u"PAGE_MANAGER"},
        {0, nullptr, true},          {MenuViewport, u"PAGE_VP_ADD", true}, {0}, {MenuPrint, u"PAGE_PRINT"}};
    const HMENU menu = CreatePopupMenu();
    for (const Item& item : items)
        if (!item.only_of_layouts || owner->view->IsLayout())
            AppendMenuW(menu, item.id ? MF_STRING : MF_SEPARATOR, static_cast<uintptr_t>(item.id),
                        item.key ? KwTranslate(item.key) : nullptr);
    // Without TPM_RETURNCMD the choice comes as a WM_COMMAND message and not as the result, so the
    // menu can be destroyed right after.
    TrackPopupMenu(menu, TPM_LEFTALIGN | TPM_TOPALIGN, at.x, at.y, 0, window, nullptr);
    DestroyMenu(menu);
}

void QmViewTabs::OnCommand(int32_t id) {
    constexpr int32_t layouts = 514, add_viewport = 215, print = 7;
    if (id == MenuNew) ViewWndNewLayout(*owner);
    if (id == MenuDelete) Remove(GetCurrent());
    if (id == MenuManager) ExecWndCommand(*owner, layouts, 0);
    if (id == MenuViewport) ExecWndCommand(*owner, add_viewport, 0);
    if (id == MenuPrint) ExecWndCommand(*owner, print, 0);
}

void ViewWndNewLayout(QmWindow& window) {
    QmDrawing* const drawing = window.GetDrawing();
    if (!drawing || drawing->read_only) return;
    QmDbView* view = nullptr;
    QmDbBlock* const paper = drawing->blocks->AddViewPaper({}, &view);
    // The host hears of both.
    if (!paper || !view || window.GetDrawing() != drawing) return;
    // With an empty model a viewport would have nothing to show, and the sheet stays bare.
    if (drawing->GetModelSpace()->CountNonErased()) {
        CGeRect frame = ViewGetPaperBox(*view->page);
        frame.Scale(0.8, true);
        constexpr double to_fit = 0;
        paper->AddViewport(frame, {}, to_fit, 0);
    }
    view->RegenAll();
    // This fills the tabs again, too, which is how the new layout gets its own.
    ViewWndSetView(window, view);
}

/* What stands around the drawing. */

static constexpr int32_t FrameWidth = 3;
// The values are the index into the window's frame and the class names as well as the child id,
// from which the painting learns its side.
enum { FrameLeft, FrameTop, FrameRight, FrameBottom };

/// Of the four strips, each with a line where the frame ends.
static void PaintTabFrameStrip(HWND strip) {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(strip, &paint);
    RECT all{};
    GetClientRect(strip, &all);
    Look::Fill(dc, all, Look::Face);
    RECT line = all;
    // The id that ViewWndCreateTabs gave to the strip as its menu handle.
    const auto side = GetWindowLongPtrW(strip, GWLP_ID);
    if (side == FrameLeft) line.right = 1;
    if (side == FrameTop) line.bottom = 1;
    if (side == FrameRight) line.left = line.right - 1;
    // `line` begins as the whole strip and is cut to one pixel at the outer edge for three sides.
    // For the bottom it is still whole, and filling it would cover the strip with the line's
    // colour.
    if (side != FrameBottom) Look::Fill(dc, line, Look::Line);
    EndPaint(strip, &paint);
}

static LRESULT TabFrameWndProc(HWND strip, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message != WM_PAINT) return DefWindowProcW(strip, message, wparam, lparam);
    PaintTabFrameStrip(strip);
    return 0;
}

// Needs window.hwnd, as the new windows become children of the same parent. They start without a
// size and get their places from ViewWndPlaceTabs.
void ViewWndCreateTabs(QmWindow& window) {
    static constexpr const char16_t* classes[] = {u"QmTabFrameL", u"QmTabFrameT", u"QmTabFrameR", u"QmTabFrameB"};
    const HWND parent = GetParent(window.hwnd);
    const auto create = [=](const char16_t* name, intptr_t id) {
        return CreateWindowExW(0, name, u"", WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, parent, reinterpret_cast<HMENU>(id),
                               nullptr, nullptr);
    };
    for (int side = FrameLeft; side <= FrameBottom; ++side) {
        KnowWindowClass(classes[side], TabFrameWndProc);
        window.frame[side] = create(classes[side], side);
    }
    window.tabs = create(StripClass, 0);
    if (QmViewTabs* const tabs = QmViewTabs::Find(window)) tabs->owner = &window;
}

// These are siblings of the drawing window, not its children, so they would outlive it if nobody
// destroyed them here.
void ViewWndDestroyTabs(QmWindow& window) {
    for (const HWND strip : window.frame) DestroyWindow(strip);
    DestroyWindow(window.tabs);
}

// With a place from 0, 0 to 800, 600 and tabs of height h, the drawing gets 3 to 797 across and 3
// to 598 - h down: three pixels of frame on each side, but only two at the bottom.
RECT ViewWndPlaceTabs(const QmWindow& window, const RECT& place) {
    if (!IsWindow(window.tabs)) return place;
    constexpr int f = FrameWidth;
    const int x = place.left, y = place.top, width = GetWidth(place), height = GetHeight(place) - CKwCtrlTabs::Height;
    const auto put = [](HWND strip, int left, int top, int wide, int high) {
        MoveWindow(strip, left, top, std::max(wide, 0), std::max(high, 0), true);
    };
    put(window.tabs, x, y + height, width, CKwCtrlTabs::Height);
    put(window.frame[FrameLeft], x, y, f, height);
    // Starting one pixel in leaves the corner to the line of the left strip. The right strip
    // begins one pixel down for the same reason, and the bottom one leaves out both outer columns.
    put(window.frame[FrameTop], x + 1, y, width - 1, f);
    put(window.frame[FrameRight], x + width - f, y + 1, f, height - 1);
    put(window.frame[FrameBottom], x + 1, y + height - f + 1, width - 2, f - 1);
    // In a place narrower than the frame the right edge would fall left of the left one. With a
    // width of 4 it is lifted from x + 1 to x + 3, which gives an empty rectangle and not a
    // negative one.
    return {x + f, y + f, std::max(x + f, x + width - f), std::max(y + f, y + height - f + 1)};
}
