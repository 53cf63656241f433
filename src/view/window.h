// window.h: a drawing window: the child of a host's window that shows a view, and in which commands run.
#pragma once

#include "database/drawing.h"
#include "database/view.h"
#include "foundation/list.h"
#include "geometry/line.h"
#include "platform/windows/window.h"
#include "view/touched.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

class QmCommand;
class QmDbBlock;
class QmGrip;

/// What a click does while no command wants it.
enum QmSelectState : int32_t {
    SelectNothing = 0,
    SelectPick = 1,
    /// The first corner of a window is there.
    SelectWindow = 2,
};

/// What `qmCreateWindow` makes of its flags.
enum QmWindowFlag : int32_t {
    WndScrollX = 1,
    WndScrollY = 2,
    WndThinBorder = 4,
    WndSunkenEdge = 8,
    WndStaticEdge = 16,
    /// Below the drawing, to its layouts.
    WndTabs = 256,
};

/// Two points that relative input refers to: the last that was fixed, and the one before.
struct QmBasePoints {
    CGePoint point, previous;
    bool is_set = false, has_previous = false;

    void Set(const CGePoint& at) { *this = {at, is_set ? point : previous, true, is_set || has_previous}; }
    void Clear() { is_set = has_previous = false; }
};

/// While a block is edited in place the view of the model shows it. What ends that may come from elsewhere: see
/// `QmWindow::IsEditingBlock`.
struct QmBlockEdit {
    /// The id of the view that was shown before; 0: nothing is edited.
    uint64_t view = 0;
    /// What was visible of the model.
    CGeRect model_box;

    explicit operator bool() const { return view; }
};

/// What the cursor has caught: an entity, of which the kind of snap tells, or a ray that it follows.
struct QmCaught {
    uint32_t kind = 0;
    CGePoint point;
    bool follows = false;
    CGeLine ray;
};

/// Grips that follow the mouse. Each is known by its entity and the number that this has for it; the first one is the
/// one that was hit.
struct QmGripDrag {
    std::vector<std::pair<uint64_t, int32_t>> grips;
    /// Where the mouse was.
    CGePoint start;

    explicit operator bool() const { return !grips.empty(); }
};

/// Any call of a host's code, and so any message, may delete the window: whoever goes on working for it afterwards
/// holds a `QmWindowUse`, and asks anew what the window shows.
class QmWindow : public CKwHandled {
public:
    static constexpr size_t MaxTyped = 63, MaxPoints = 100;

    HWND hwnd = nullptr;
    /// Beside it, when it was asked for: the tabs, and what stands around the drawing then; see tabs.h.
    HWND tabs = nullptr, frame[4] = {};
    /// Of the client area, in pixels.
    int32_t width = 0, height = 0;
    /// Null: the window shows its idle text.
    QmDbView* view = nullptr;
    std::u16string idle_text;

    /* Of the host. */
    int32_t host_value = 0;
    void* host_handle = nullptr;
    CGePoint points[MaxPoints];

    /* The mouse. */

    /// Where it is, and the pixel that the cursor's point was taken from: what it snapped to.
    POINT mouse{}, pixel{};
    CGePoint cursor, previous_cursor;
    QmCaught caught;
    QmSelectState select_state = SelectNothing;
    /// The first corner of the window that selects.
    CGePoint corner;
    QmGripDrag drag;
    bool panning = false;
    /// Nothing follows the mouse while it is elsewhere.
    bool mouse_away = true;
    /// The press did nothing but bring the focus; neither does its release.
    bool took_focus = false;
    /// Also while nothing is being picked.
    bool shows_pickbox = false;
    QmBasePoints base;

    /* Commands. */

    CKwList commands;
    /// Of the commands that are over as soon as they have begun.
    std::unique_ptr<QmCommand> one_step;
    /// The one that runs.
    QmCommand* command = nullptr;
    /// Follows it.
    int32_t next_command = 0;
    /// The paper lies over the view until the user prints, or goes on drawing. Nothing else can be done meanwhile.
    bool print_preview = false;
    /// A command moves the view at the moment: it is painted roughly.
    bool fast_pan = false;
    /// The frame of the command line, if the host has connected one.
    HWND command_line = nullptr;
    std::u16string typed;
    /// Beside the cursor.
    std::u16string cursor_prompt;

    /// The frame of the property window, if the host has connected one.
    HWND property_window = nullptr;
    /// The `QmVertex` that the menu was opened on. PLINE and MLINE can go on from there.
    void* menu_vertex = nullptr;
    /// On the line behind a vertex of a road: where a new one goes.
    CGePoint menu_point;
    QmBlockEdit block_edit;

    /* The picture of the view, without what follows the mouse. */

    HGDIOBJ picture = nullptr;
    SIZE picture_size{};
    /// Where the screen shows more than the picture.
    QmTouched touched;
    /// What it shows. The view may have gone on since, in another window or by the host.
    struct {
        uint64_t block = 0;
        CGeRect box;
        QmDrawing::Changes changes;
    } painted;
    /// What is drawn on at the moment, by hosts too.
    HDC dc = nullptr;
    bool paint_again = false;

    QmWindow(HWND parent, int32_t flags, const RECT& place);
    /// Also of one that memory did not suffice for.
    ~QmWindow() override;

    bool IsLive() const { return IsWindow(hwnd); }
    bool HasFocus() const { return hwnd && GetFocus() == hwnd; }
    QmDrawing* GetDrawing() const;
    /// The block that the view shows; null without a view.
    QmDbBlock* GetBlock() const;
    /// In place of the model, by who works in this window.
    bool IsEditingBlock() const;
    /// And not yet the one before.
    bool ShowsItsBlock() const;
    /// In drawing units; 0 without a view.
    double GetPixelSize() const;

    /// How many work for it at the moment.
    int32_t CountUses() const { return uses; }

    /// After the window's size has changed.
    void ReadClientSize();
    /// Gives the view the window's size: another window may show it, too.
    void FitView();
    /// The host lets go of the window. Its handle is dead at once.
    void Delete();

private:
    QmWindow();
    void CloseWindows();

    friend class QmWindowUse;
    int32_t uses = 0;
    bool deleted = false;

    /* Of the scroll bars, as last set. What exceeds 16 bits is divided by the factor. */
    friend void ViewWndShowScrollBars(QmWindow& window);
    friend void ViewWndScroll(QmWindow& window, bool vertical, int32_t code, int32_t thumb);
    struct {
        int32_t position = 0, factor = 1;
    } bars[2];
};

/// While one lives, the window stays in memory.
class QmWindowUse {
public:
    explicit QmWindowUse(QmWindow& window) : window(window) { ++window.uses; }
    ~QmWindowUse() {
        if (--window.uses == 0 && window.deleted) delete &window;
    }
    QmWindowUse(const QmWindowUse&) = delete;

private:
    QmWindow& window;
};

/// While one lives, the host can draw over the picture with the pen that is selected.
class QmHostDrawing {
public:
    QmHostDrawing(QmWindow& window, HDC dc);
    ~QmHostDrawing();
    QmHostDrawing(const QmHostDrawing&) = delete;

private:
    QmWindow& window;
    QmDbView* const view;
};

/* Each of these does nothing for a window, or without a view, that is gone. */

void ViewWndSetView(QmWindow& window, QmDbView* view);
void ViewWndResize(QmWindow& window, const RECT& place);
void ViewWndSetFocus(QmWindow& window);
/// What is typed beside a drawing is meant for its command line: a key that `from` has no use for.
void ViewWndTakeKey(QmWindow* window, HWND from, WPARAM key, LPARAM data);
/// Null when no window uses it.
QmWindow* ViewFindWndOfLine(HWND command_line);
/// The view is painted anew as soon as nothing else waits.
void ViewWndRedraw(QmWindow& window);
/// Before the mouse is used, which means what the user sees: paints what the view shows by now.
void ViewWndCatchUp(QmWindow& window);
/// Takes away what follows the mouse, until it moves.
void ViewWndShowBuffer(QmWindow& window);
void ViewWndShowScrollBars(QmWindow& window);
/// After each change of what is visible: tells the host of it, too.
void ViewWndUpdateScrollBars(QmWindow& window);
void ViewWndScroll(QmWindow& window, bool vertical, int32_t code, int32_t thumb);
/// Lines separated by ";"; without a text, the version of the engine.
void ViewWndSetIdleText(QmWindow& window, std::u16string_view text);
void ViewWndShowAbout(QmWindow& window);
/// A question or message to the user; the window has the focus afterwards.
int ViewWndAsk(QmWindow& window, std::u16string_view text, UINT type);

/// Clicks pick when the running command lets the user select, or without one when the options say so.
void ViewWndResetSelectState(QmWindow& window);
/// Selects what lies inside a box, or also what crosses it. `shift` is held.
void ViewWndSelectWindow(QmWindow& window, const CGeRect& box, bool crossing, bool shift);
/// Selects what was found.
void ViewWndSelectFound(QmWindow& window, const std::vector<QmDbEntity*>& found, bool shift);

/// The grip that was hit, and all that follow the mouse with it are hot. Null, and the drag is over, when it is gone.
const QmGrip* ViewWndGetDraggedGrip(QmWindow& window);
/// Puts them at a point.
void ViewWndPlaceGrips(QmWindow& window, const CGePoint& at);
/// Leaves them where they are.
void ViewWndDropGrips(QmWindow& window);

/// The kinds of object snap that count for the next point; 0: none.
uint32_t ViewWndGetSnapModes(const QmWindow& window);
/// To the nearest whole step.
double ViewRoundTo(double step, double value);

/// Shows a block of the user's in place of the model, to be edited. False for another one.
bool ViewWndBeginBlockEdit(QmWindow& window, QmDbBlock* block);
/// Shows what was there before. False when no block is edited.
bool ViewWndEndBlockEdit(QmWindow& window);
/// The same before another view is shown.
void ViewWndLeaveBlock(QmWindow& window);

/* Between the model and its layouts. The first two answer whether there was another one. */

bool ViewWndNextLayout(QmWindow& window);
bool ViewWndPrevLayout(QmWindow& window);
void ViewWndShowModel(QmWindow& window);
/// From the viewport under the cursor to what it shows, or from there to the viewport.
void ViewWndSwitchViewport(QmWindow& window);
/// What the viewport under the cursor shows can be moved in the model, by handles, or no longer.
void ViewWndSetViewportActive(QmWindow& window, bool activate);

void ViewWndEndPrintPreview(QmWindow& window);

/* Zooming and panning: what was visible goes on the view's history. */

/// Runs a change of the view and shows it. Changes with the same tag, if not 0, count as one.
template <class Change>
void ViewWndMoveView(QmWindow& window, int32_t tag, Change change) {
    if (!window.view) return;
    window.view->PushHistory(tag);
    change(*window.view);
    ViewWndUpdateScrollBars(window);
    ViewWndRedraw(window);
}
void ViewWndZoomRect(QmWindow& window, const CGePoint& a, const CGePoint& b);
void ViewWndZoomScale(QmWindow& window, double factor);
void ViewWndPan(QmWindow& window, double dx, double dy);
void ViewWndZoomExtents(QmWindow& window);

/* Defined in properties/. */

/// The property window of this one, if it has any, is to show what has changed.
void PropWndRefresh(const QmWindow& window);
