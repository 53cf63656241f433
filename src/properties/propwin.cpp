/*
 * Runs a child window that lists the values of what is selected in an attached drawing window, and
 * turns mouse, keys and notifications into changes of those rows. Update marks the rows as stale;
 * Refresh, called before painting and before input is acted on, compares a snapshot of view, block
 * and selection with the last one and reads the rows again. An open editor belongs to one row id,
 * so code that changes the rows or their places closes it first. Accepting a value can run foreign
 * code, so IsGone is asked before work goes on.
 */
#include "properties/propwin.h"

#include "commands/table.h"
#include "database/block.h"
#include "database/drawing.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/lifetime.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "platform/controls/control.h"
#include "platform/screen/input_keys.h"
#include "view/command.h"

#include <algorithm>

static constexpr char16_t FrameClass[] = u"QmPropWnd";
static constexpr int SplitterCursor = 134, WheelStep = 60;

/* The toolbar. */

/// Commands of hosts: we have none with these ids.
static constexpr int32_t ButtonCommands[] = {0, 122, 123};
// Indexed by button like ButtonCommands. Entry 0 there is a filler, since button 0 switches an
// option instead of running a command.
static constexpr const char16_t* ButtonTips[] = {u"PROP_TIP_BUTTON1", u"PROP_TIP_BUTTON2", u"PROP_TIP_BUTTON3"};

bool QmPropWnd::IsEnabled(int button) const {
    QmWindow* const window = GetWindow();
    // Button 0 needs just an attached window; the others also need their command to be found.
    return window && (button == 0 || FindWndCommand(*window, ButtonCommands[button]));
}

/* The window. */

QmPropWnd* QmPropWnd::Create(HWND parent, const RECT& place) {
    // CS_DBLCLKS turns the second of two quick presses into WM_LBUTTONDBLCLK, which Handle treats
    // as another press.
    KnowWindowClass(FrameClass, HandleFrame, CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS);
    const HWND frame =
        CreateWindowExW(0, FrameClass, u"", WS_CHILD | WS_VISIBLE | WS_BORDER | WS_CLIPCHILDREN, place.left, place.top,
                        GetWidth(place), GetHeight(place), parent, nullptr, nullptr, nullptr);
    // The object belongs to its frame: it is deleted at WM_DESTROY, not by the caller.
    return frame ? new QmPropWnd(frame) : nullptr;
}

QmPropWnd::QmPropWnd(HWND frame) : CKwHandled(SignPropwin), frame(frame) {
    // From here on Find knows the object. Messages sent while the frame was being created came
    // before this and went to DefWindowProcW.
    SetWindowLongPtrW(frame, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    const auto add = [=](const char16_t* class_name, DWORD style, intptr_t id) {
        return CreateWindowExW(0, class_name, u"", WS_CHILD | style, 0, 0, 0, 0, frame, reinterpret_cast<HMENU>(id),
                               nullptr, nullptr);
    };
    kind_list = add(u"COMBOBOX", WS_VISIBLE | CBS_DROPDOWNLIST | WS_VSCROLL, KindsId);
    scroll_bar = add(u"SCROLLBAR", SBS_VERT, 0);
    tip = CreateWindowExW(WS_EX_TOPMOST, u"tooltips_class32", u"", WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX, 0, 0, 0, 0,
                          frame, nullptr, nullptr, nullptr);
    // The text is asked for by WM_NOTIFY, as one tool serves all buttons and the answer depends on
    // which is hot.
    const TOOLINFOW tool{sizeof tool, TTF_SUBCLASS, frame, 0, {}, nullptr, LPSTR_TEXTCALLBACKW};
    SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
    bold = CreateFontW(Look::GetLineHeight(), 0, 0, 0, 700, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"MS Sans Serif");
    LayOut();
    // Comes last, because it fills the kind list and reads the rows at once, for which the
    // children must exist.
    Update(true);
}

// The font is no window and has to be deleted here; the children and the tip go with the frame.
QmPropWnd::~QmPropWnd() { DeleteObject(bold); }

/// Null also for a window of another kind.
QmPropWnd* QmPropWnd::Find(HWND frame) {
    return KwFromHandle<QmPropWnd>(reinterpret_cast<void*>(GetWindowLongPtrW(frame, GWLP_USERDATA)), SignPropwin);
}

void PropWndRefresh(const QmWindow& window) {
    if (QmPropWnd* const values = QmPropWnd::Find(window.property_window)) values->Update(false);
}

void QmPropWnd::Attach(QmWindow* window) {
    CloseEditor(false);
    // Cuts the link from the old window while `shown` still leads to it.
    if (QmWindow* const old = GetWindow()) old->property_window = nullptr;
    if (window) {
        // Another property window that shows the same drawing window lets go first. Its Attach
        // clears window->property_window, so our frame is stored after that; with null it does not
        // come back here.
        if (QmPropWnd* const other = Find(window->property_window); other && other != this) other->Attach(nullptr);
        window->property_window = frame;
    }
    shown = window ? window->hwnd : nullptr;
    Update(true);
}

void QmPropWnd::Resize(const RECT& place) {
    MoveWindow(frame, place.left, place.top, GetWidth(place), GetHeight(place), true);
}

void QmPropWnd::SetVisible(bool on) {
    if (on == visible) return;
    CloseEditor(false);
    visible = on;
    ShowWindow(frame, on ? SW_SHOW : SW_HIDE);
}

void QmPropWnd::SetSplitter(double share) {
    constexpr double least = 0.2, most = 0.8;
    // A share outside the limits is ignored, not clamped, so a drag beyond them leaves the
    // splitter at the last valid place. Written this way, the test refuses NaN, too.
    if (!(least < share && share < most)) return;
    splitter = share;
    InvalidateRect(frame, nullptr, false);
}

/* What it shows. */

QmWindow* QmPropWnd::GetWindow() const {
    // Looked up through the handle at each call, as the drawing window can go in the meantime; a
    // handle that is no longer valid gives 0 and so null.
    return reinterpret_cast<QmWindow*>(shown ? GetWindowLongPtrW(shown, GWLP_USERDATA) : 0);
}
QmDbView* QmPropWnd::GetView() const {
    const QmWindow* const window = GetWindow();
    return window ? window->view : nullptr;
}

QmPropWnd::Source::Source(const QmDbView* view) {
    if (!view) return;
    // Numbers instead of pointers let a snapshot be compared after its view is gone. Zeros stand
    // for no view or no block.
    this->view = view->serial;
    if (!view->block) return;
    block = view->block->serial;
    selection = view->block->selection.GetVersion();
}

void QmPropWnd::Update(bool rebuild) {
    // Has to be set before Refresh, which returns at once when nothing is stale.
    is_stale = true;
    if (rebuild) {
        CloseEditor(false);
        // So that the texts follow the language, too.
        source = Source(nullptr);
        kinds.clear();
        SendMessageW(kind_list, CB_RESETCONTENT, 0, 0);
        rows.clear();
        Refresh();
    }
    InvalidateRect(frame, nullptr, false);
}

void QmPropWnd::Refresh() {
    // The mark is cleared first, so further calls cost nothing until the next Update.
    if (!std::exchange(is_stale, false)) return;
    QmDbView* const view = GetView();
    const Source now(view);
    const bool is_other = !(now == source);
    // What is being typed belongs to what was selected before.
    if (is_other) CloseEditor(false);
    source = now;
    if (!view) {
        kinds.clear();
        rows.clear();
        SendMessageW(kind_list, CB_RESETCONTENT, 0, 0);
        EnableWindow(kind_list, false);
        return PlaceRows();
    }
    QmSelRows selection(*view);
    if (is_other) {
        std::vector<QmSelKind> selected = selection.ListKinds();
        // Kinds beyond the limit get no entry of their own and are missing from the count of the
        // entry for all.
        if (selected.size() > MaxKinds) selected.resize(MaxKinds);
        // When the kinds are the same as before, the list is left alone and keeps the user's
        // choice. An empty list is filled in any case, even with no kinds, as it then says that
        // nothing is selected.
        if (selected != kinds || !SendMessageW(kind_list, CB_GETCOUNT, 0, 0)) {
            kinds = std::move(selected);
            ListKinds();
        }
    }
    // Asked after ListKinds, which puts the choice back to the first entry.
    selection.Choose(GetChosenKind());
    ReadRows(*view, selection);
}

void QmPropWnd::ListKinds() {
    const auto add = [this](const std::u16string& text) {
        SendMessageW(kind_list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    };
    const auto count = [](std::u16string_view name, uint32_t number) { return FormatText(u"%s (%d)", name, number); };
    SendMessageW(kind_list, CB_RESETCONTENT, 0, 0);
    EnableWindow(kind_list, true);
    uint32_t all = 0;
    for (const QmSelKind& kind : kinds) all += kind.count;
    if (kinds.empty()) add(KwTranslate(u"PROP_NOSEL"));
    if (kinds.size() > 1) add(count(KwTranslate(u"PROP_ALL"), all));
    // Three objects of one kind and two of another give an entry for all with 5, then entries with
    // 3 and 2. Four of a single kind give one entry with 4, and a lone object just its name.
    for (const QmSelKind& kind : kinds) add(all > 1 ? count(kind.name, kind.count) : kind.name);
    SendMessageW(kind_list, CB_SETCURSEL, 0, 0);
}

int32_t QmPropWnd::GetChosenKind() const {
    const auto chosen = static_cast<size_t>(SendMessageW(kind_list, CB_GETCURSEL, 0, 0));
    // With several kinds, all of them stand first.
    const size_t kind = chosen - (kinds.size() > 1);
    // With two kinds, entry 0 becomes 0 - 1, which wraps to a huge number and so means all kinds,
    // and entry 2 becomes kinds[1]. No choice at all (CB_ERR) ends as a huge number, too.
    return kind < kinds.size() ? kinds[kind].type : QmSelRows::AllKinds;
}

void QmPropWnd::ReadRows(const QmDbView& view, const QmSelRows& selection) {
    std::vector<Row> made;
    std::vector<int32_t> ids;
    for (Row row; made.size() < MaxRows && selection.GetSelPropDesc(static_cast<int>(made.size()), row);) {
        // A read-only drawing makes its rows read-only, whatever the property itself allows.
        row.read_only |= view.drawing->read_only;
        ids.push_back(row.id);
        made.push_back(row);
    }
    const auto values = selection.GetSelPropValues(ids);
    for (size_t i = 0; i < made.size(); ++i) {
        // A missing value means that the selected objects differ; the row then shows a text in its
        // place.
        made[i].varies = !values[i];
        made[i].value = values[i] ? *values[i] : KwTranslate(u"PROP_VARIES");
    }
    // Only id, kind and name count: when nothing but values changed, an open editor stays with
    // what was typed.
    const bool are_others = !std::equal(made.begin(), made.end(), rows.begin(), rows.end(), [](auto& a, auto& b) {
        return a.id == b.id && a.kind == b.kind && a.name == b.name;
    });
    if (are_others) CloseEditor(false);
    rows = std::move(made);
    // New rows start with top = -1, which counts as hidden, until they are placed.
    PlaceRows();
}

const QmPropWnd::Row* QmPropWnd::FindRow(int32_t id) const {
    const auto found = std::find_if(rows.begin(), rows.end(), [=](const Row& row) { return row.id == id; });
    // Id 0 finds nothing, as `current` and `edited` use it for none. The pointer leads into `rows`
    // and lasts until they are read again.
    return id && found != rows.end() ? &*found : nullptr;
}

/* The mouse. */

void QmPropWnd::Press(POINT at) {
    // Accepts what was typed, which can end this window; hence the question after it.
    CloseEditor(true);
    if (IsGone()) return;
    // The accepted value may have changed which rows there are, so the row under the pointer is
    // looked for after this.
    Refresh();
    SetFocus(frame);
    pressed = FindButton(at);
    if (IsOnSplitter(at)) {
        drags_splitter = true;
        SetCapture(frame);
    } else if (const Row* const row = FindRowAt(at); row && row->kind == PropCategory) {
        ToggleHeading(*row);
    } else if (row) {
        const int32_t id = row->id;
        // True for a second press on the same row, which also opens the editors that a first one
        // does not.
        const bool was_current = id == std::exchange(current, id);
        if (!row->read_only) OpenEditor(was_current);
    }
    if (!IsGone()) InvalidateRect(frame, nullptr, false);
}

void QmPropWnd::Release(POINT at) {
    if (std::exchange(drags_splitter, false)) ReleaseCapture();
    const int button = std::exchange(pressed, -1);
    QmWindow* const window = GetWindow();
    InvalidateRect(frame, nullptr, false);
    // A button acts when it is released where it was pressed. IsEnabled also ensures that `window`
    // is not null below.
    if (button < 0 || button != FindButton(at) || !IsEnabled(button)) return;
    if (button == 0)
        Options->pick_add = !Options->pick_add;
    else
        ExecWndCommand(*window, ButtonCommands[button], 0);
}

void QmPropWnd::Move(POINT at) {
    // In a grid 200 wide, 60 from its left edge gives 0.3, while 20 gives 0.1, which SetSplitter
    // ignores. A grid without width divides by 1.
    if (drags_splitter) return SetSplitter(double(at.x - grid.left) / std::max(GetWidth(grid), 1));
    if (std::exchange(hot, FindButton(at)) == hot) return;
    SendMessageW(tip, TTM_UPDATE, 0, 0);
    InvalidateRect(frame, nullptr, false);
}

void QmPropWnd::ToggleHeading(const Row& heading) {
    // erase returns 0 for a heading that was open, which is then closed. Names are kept, not rows,
    // so headings stay closed when the rows are read anew.
    if (!closed.erase(heading.name)) closed.insert(heading.name);
    PlaceRows();
}

/* The keys. */

void QmPropWnd::GoTo(int32_t id) {
    current = id;
    // Scrolls just as far as needed. With rows of 20 in a grid of 200, a row at 300 is seen whole
    // from 120 to 300: a scroll of 0 becomes 120, 400 becomes 300, and 150 stays.
    if (const Row* const row = FindRow(id); row && row->top >= 0)
        ScrollTo(std::clamp(scroll, row->top + GetRowHeight() - GetHeight(grid), row->top));
    InvalidateRect(frame, nullptr, false);
}

void QmPropWnd::Step(int by) {
    const Row* const from = FindRow(current);
    // Without a current row the search starts just outside the list, so going down finds the first
    // row and going up the last.
    auto at = from ? from - rows.data() : by > 0 ? -1 : std::ssize(rows);
    while (0 <= (at += by) && at < std::ssize(rows)) {
        const Row& row = rows[static_cast<size_t>(at)];
        // Passes over rows without an id, read-only ones and those under closed headings. When
        // none is left, the current row stays.
        if (row.id && !row.read_only && row.top >= 0) return GoTo(row.id);
    }
}

bool QmPropWnd::HandleKey(WPARAM key) {
    const bool was_open = editor;
    // Tab and Escape are taken but do nothing here, so the caller does not send them on to the
    // drawing window.
    if (!was_open && (key == VK_TAB || key == VK_ESCAPE)) return true;
    if (key != VK_TAB && key != VK_ESCAPE && key != VK_RETURN && key != VK_UP && key != VK_DOWN) return false;
    if (was_open) {
        // Keys go on where the editor was.
        CloseEditor(key != VK_ESCAPE);
        if (IsGone()) return true;
        SetFocus(frame);
    }
    // The value just accepted can have changed the rows that Step walks through.
    Refresh();
    if (key == VK_TAB || key == VK_DOWN) Step(1);
    if (key == VK_UP) Step(-1);
    // Return either closes an editor or opens one: `was_open` keeps it from reopening what it has
    // just closed.
    if (key == VK_RETURN && !was_open)
        if (const Row* const row = FindRow(current); row && !row->read_only) OpenEditor(true);
    return true;
}

/* Messages. */

LRESULT QmPropWnd::HandleFrame(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const KwFrame call;
    QmPropWnd* const values = Find(window);
    // Without an object, before the constructor has stored it or after WM_DESTROY has cleared it,
    // the default handling applies.
    return values ? values->Handle(message, wparam, lparam) : DefWindowProcW(window, message, wparam, lparam);
}

void QmPropWnd::Hear(int id, int code, HWND from) {
    if (id == KindsId && code == CBN_SELCHANGE) {
        CloseEditor(false);
        // Marking as stale is enough: the next painting reads the rows of the chosen kind, and the
        // list stays as the selection is the same.
        Update(false);
    }
    // What is typed behind a choice is no search in its list.
    if (id == KindsId && code == CBN_CLOSEUP && GetFocus() == from) SetFocus(frame);
    // CloseEditor clears `editor` before it destroys the window, so what a dying editor still
    // sends ends here.
    if (!editor || from != editor) return;
    // Keys that end an editor come as codes above a base: a code of EN_ENDKEY + 13 gives 13, which
    // is VK_RETURN.
    const int key = code - (id == ListId ? int{CBN_ENDKEY} : int{EN_ENDKEY});
    if (key > 0) {
        HandleKey(static_cast<WPARAM>(key));
    } else if (id == FieldId) {
        if (code == EN_KILLFOCUS) CloseEditor(true);
    } else if (code == CBN_SELENDOK) {
        // A list also reports CBN_SELCHANGE while arrows move through it. Only after this code
        // does a change count as a choice, and closing up without it is a cancel.
        has_chosen = true;
    } else if (code == CBN_SELCHANGE && has_chosen) {
        TakeChoice();
    } else if (code == CBN_CLOSEUP && !has_chosen) {
        // Asked first, because the focus is lost with the editor.
        const bool had_focus = GetFocus() == editor;
        CloseEditor(false);
        if (had_focus) SetFocus(frame);
    }
}

LRESULT QmPropWnd::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    const POINT at{GetX(lparam), GetY(lparam)};
    switch (message) {
        case WM_DESTROY:
            // The children still exist at this point, which Attach needs to empty the kind list.
            // The pointer is cleared before the object goes, as more messages follow WM_DESTROY.
            Attach(nullptr);
            SetWindowLongPtrW(frame, GWLP_USERDATA, 0);
            KwDelete(this);
            return 0;
        case WM_SIZE:
            CloseEditor(false);
            LayOut();
            return 0;
        case WM_PAINT: {
            // Done before BeginPaint, so that what it invalidates is covered by this same
            // painting.
            Refresh();
            PAINTSTRUCT paint;
            Paint(BeginPaint(frame, &paint));
            EndPaint(frame, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            return true;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            InvalidateRect(frame, nullptr, false);
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTALLKEYS;
        case WM_SETCURSOR: {
            POINT pointer{};
            GetCursorPos(&pointer);
            ScreenToClient(frame, &pointer);
            // During a drag the cursor stays, even when the pointer has left the splitter.
            if (!drags_splitter && !IsOnSplitter(pointer)) break;
            SetCursor(LoadCursorW(OwnPictures, MAKEINTRESOURCEW(SplitterCursor)));
            return true;
        }
        case WM_NOTIFY:
            if (auto& asked = *reinterpret_cast<NMTTDISPINFOW*>(lparam); asked.hdr.code == UINT(TTN_GETDISPINFOW))
                asked.lpszText = hot < 0 ? nullptr : const_cast<char16_t*>(KwTranslate(ButtonTips[hot]));
            return 0;
        case WM_COMMAND:
            Hear(LowWord(wparam), HighWord(wparam), reinterpret_cast<HWND>(lparam));
            return 0;
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lparam);
            // Draws an entry of the open list, whose item data is the choice. It depends on
            // `edited` being set before the list is created; once that is cleared no row is found.
            const Row* const row = FindRow(edited);
            QmDbView* const view = GetView();
            if (!row || !view || !row->format || !row->format->draw) return true;
            QmSelRows selection(*view);
            selection.Choose(GetChosenKind());
            row->format->draw(item.hDC, item.rcItem, static_cast<int32_t>(item.itemData), selection.GetOwner());
            return true;
        }
        case WM_KEYDOWN:
            if (!HandleKey(wparam)) ViewWndTakeKey(GetWindow(), frame, wparam, lparam);
            return 0;
        case WM_MOUSEMOVE:
            Move(at);
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(at);
            return 0;
        case WM_LBUTTONUP:
            Release(at);
            return 0;
        case WM_RBUTTONDOWN:
            CloseEditor(false);
            Refresh();
            if (const Row* const row = FindRowAt(at); row && row->id) OpenTable(*row);
            return 0;
        case WM_MOUSEWHEEL:
            CloseEditor(false);
            // A notch of the wheel counts 120, so turning it by one away from the user scrolls up
            // by 60.
            ScrollTo(scroll - WheelStep * HighWord(wparam) / 120);
            return 0;
        case WM_VSCROLL: {
            CloseEditor(false);
            constexpr int line = 10, page = 50;
            // The thumb's position is asked for, as the message itself carries just 16 bits of it.
            SCROLLINFO info{sizeof info, SIF_TRACKPOS};
            GetScrollInfo(scroll_bar, SB_CTL, &info);
            // In the order of the codes, from SB_LINEUP to SB_THUMBTRACK.
            const int to[] = {scroll - line, scroll + line,  scroll - page,
                              scroll + page, info.nTrackPos, info.nTrackPos};
            // Later codes, such as SB_ENDSCROLL, lie past the array and change nothing.
            if (const auto code = static_cast<size_t>(LowWord(wparam)); code < std::size(to)) ScrollTo(to[code]);
            return 0;
        }
    }
    return DefWindowProcW(frame, message, wparam, lparam);
}
