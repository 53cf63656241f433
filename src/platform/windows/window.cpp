// window.cpp: window classes, and windows from their making to their end.
#include "platform/windows/window.h"

#include "platform/graphics/handles.h"
#include "platform/system/utf.h"
#include "platform/windows/input.h"
#include "platform/windows/message.h"
#include "platform/windows/window_frame.h"
#include "platform/windows/window_paint.h"
#include "platform/windows/window_tree.h"

#include <algorithm>

namespace {

/// Never destroyed: a host may end its windows from its last exit handlers.
struct Tree {
    // Each class is allocated on its own, so the pointers that windows keep to it hold while the
    // vector grows.
    std::vector<std::unique_ptr<WindowClass>> classes;
    // Holds the records themselves. The lists of siblings have bare pointers to them, so a record
    // must leave its list before it leaves this table.
    TokenTable<WindowRecord> windows;
    std::vector<WindowRecord*> top_level;  // the topmost first
};

Tree& GetTree() {
    static Tree& tree = *new Tree;
    return tree;
}

WindowClass* FindClass(std::u16string_view name) {
    for (const auto& known : GetTree().classes)
        if (EqualNoCase(known->name, name)) return known.get();
    return nullptr;
}

// Returns the list itself, not a copy: callers insert and erase in it to change the order from
// front to back.
std::vector<WindowRecord*>& GetSiblings(WindowRecord& window) {
    return window.parent ? window.parent->children : GetTree().top_level;
}

/// Children line up behind those made before. Nothing but another topmost window goes in front of the topmost ones.
void Insert(WindowRecord& window, bool front) {
    auto& siblings = GetSiblings(window);
    auto place = siblings.end();
    // With two topmost windows T1, T2 and then plain A, B, a plain newcomer stops at A and lands
    // between T2 and A. A topmost one stops at T1 and becomes the first.
    if (front)
        place = std::find_if(siblings.begin(), siblings.end(), [&](const WindowRecord* other) {
            return window.ex_style & WS_EX_TOPMOST || !(other->ex_style & WS_EX_TOPMOST);
        });
    siblings.insert(place, &window);
}

// Takes a handle and not a record, because a handler may end the window between the two messages.
// WM_MOVE carries the corner of the client area: on the screen for a top-level window, in the
// parent's client area for a child.
void SendPlace(HWND handle, bool moved, bool sized) {
    const WindowRecord* window = FindWindowRecord(handle);
    if (moved && window)
        SendMessageW(handle, WM_MOVE, 0,
                     Pack(window->place.left + window->client.left, window->place.top + window->client.top));
    window = FindWindowRecord(handle);
    if (sized && window) SendMessageW(handle, WM_SIZE, 0, Pack(GetWidth(window->client), GetHeight(window->client)));
}

/// The new place with all that follows from it; the messages are sent before this returns.
void Place(WindowRecord& window, const RECT& place, bool repaint) {
    // Both are copies, since the next two lines overwrite what they are compared with.
    const RECT old = window.place, old_client = window.client;
    window.place = place;
    LayOutFrame(window);
    const bool moved = old.left != place.left || old.top != place.top;
    // WM_SIZE reports the client area, so its size decides here and not that of the whole window.
    const bool sized =
        GetWidth(old_client) != GetWidth(window.client) || GetHeight(old_client) != GetHeight(window.client);
    if (window.IsTopLevel()) {
        if (sized) ResizePicture(window);
    } else if (repaint && (moved || sized)) {
        // The parent has to draw both what the child uncovers and what it now covers.
        Uncover(*window.parent, old);
        Uncover(*window.parent, place);
    } else {
        InvalidateFrame(window);
    }
    // This comes last, when place, layout and invalid areas agree, because handlers may ask for
    // any of them or end the window. The record must not be touched afterwards.
    SendPlace(window.handle, moved, sized);
}

RECT MakePlace(int x, int y, int width, int height) {
    // Sums beyond the range of a coordinate would turn the rectangle round.
    const auto add = [](int a, int b) {
        // A negative width or height counts as 0. With x = 2147483600 and a width of 100, the
        // right edge stops at 2147483647.
        return static_cast<int>(std::min<int64_t>(int64_t{a} + std::max(b, 0), INT32_MAX));
    };
    return {x, y, add(x, width), add(y, height)};
}

/// Asks the window what it would make of the smallest size, so that the screen can hold the user to it.
void FindMinimumSize(WindowRecord& window) {
    if (!(window.style & WS_THICKFRAME)) return;
    const HWND handle = window.handle;
    // The procedure is offered 1 by 1 and may enlarge the rectangle. If it makes that 300 by 200,
    // this becomes the minimum; if it leaves it alone, the minimum stays 1 by 1.
    RECT rect = MakePlace(window.place.left, window.place.top, 1, 1);
    // The same sum that AcceptPlace forms for the bottom right corner: 6 for the bottom and 2 for
    // the right.
    constexpr int bottom_right = 8;
    SendMessageW(handle, WM_SIZING, bottom_right, reinterpret_cast<LPARAM>(&rect));
    if (FindWindowRecord(handle)) GetPresenter().SetMinimumSize(handle, {GetWidth(rect), GetHeight(rect)});
}

// The handle must name an existing window. Any call that can run a window procedure may end it, so
// the record is looked up again after each before it is used.
void Show(HWND handle, bool visible, bool activate) {
    WindowRecord* window = FindWindowRecord(handle);
    if (visible != bool(window->style & WS_VISIBLE)) {
        // The message goes out before the flag changes, so the handler still finds the old
        // visibility.
        SendMessageW(handle, WM_SHOWWINDOW, visible, 0);
        window = FindWindowRecord(handle);
        if (!window) return;
        window->style ^= WS_VISIBLE;
        if (!visible) ReleaseInput(handle);
        window = FindWindowRecord(handle);
        if (!window) return;
        // A child has no window of its own on the screen. Whether it appears or goes, the parent's
        // area at its place is uncovered, and activation is left out.
        if (!window->IsTopLevel()) return Uncover(*window->parent, window->place);
        if (visible) {
            InvalidateAll(*window);
            FindMinimumSize(*window);
        }
        if (FindWindowRecord(handle)) GetPresenter().Show(handle, visible);
    }
    // Also reached when the window was visible already, so showing it again still activates it.
    // The lookup stands before the use of the pointer, which may be stale by now.
    if (visible && activate && FindWindowRecord(handle) && window->IsTopLevel()) ActivateWindow(handle);
}

/// The window hears that it goes before its children do. Any of them may have ended the others meanwhile.
void Destroy(HWND handle) {
    WindowRecord* window = FindWindowRecord(handle);
    // A child that ends its parent from its own WM_DESTROY is met here a second time by the
    // parent's loop. The flag keeps it from getting the message twice, while the rest of its
    // ending still takes place.
    if (!window->dying) {
        window->dying = true;
        SendMessageW(handle, WM_DESTROY, 0, 0);
    }
    while ((window = FindWindowRecord(handle)) && !window->children.empty()) Destroy(window->children.back()->handle);
    if (!window) return;
    // By now no children are left, so this is the last message that Destroy sends to the window.
    SendMessageW(handle, WM_NCDESTROY, 0, 0);
    window = FindWindowRecord(handle);
    if (!window) return;
    ReleaseInput(handle);
    window = FindWindowRecord(handle);
    if (!window) return;
    ForgetMessages(handle);
    if (window->IsTopLevel()) GetPresenter().Close(handle);
    // The siblings are found through the record, and their list points to it, so this must come
    // before the table gives the record up.
    std::erase(GetSiblings(*window), window);
    GetTree().windows.Remove(handle);
}

int CopyText(std::u16string_view text, WCHAR* out, size_t size) {
    if (!out || !size) return 0;
    // The size counts the closing null. For "Hello" and a size of 4, "Hel" is written and 3
    // returned.
    const size_t count = text.copy(out, size - 1);
    out[count] = 0;
    return static_cast<int>(count);
}

/// Where a window keeps what the index names; null when that is nothing it keeps.
intptr_t* FindExtra(WindowRecord& window, int index) {
    // With slots of eight bytes, index 16 names slot 2, while 12 lies between two slots and gives
    // null. A negative index fails the first test below, whatever the division made of it.
    const size_t at = static_cast<size_t>(index) / sizeof(intptr_t);
    return index >= 0 && index % sizeof(intptr_t) == 0 && at < window.extra.size() ? &window.extra[at] : nullptr;
}

}  // namespace

WindowRecord* FindWindowRecord(HWND handle) { return GetTree().windows.Find(handle); }

const std::vector<WindowRecord*>& GetTopLevelWindows() { return GetTree().top_level; }

// Climbs through parents and not through owners: an owned dialog is its own top level. The
// argument must not be null.
WindowRecord* GetTopLevel(WindowRecord* window) {
    while (window->parent) window = window->parent;
    return window;
}

// The result counts from the outer corner of the top-level window, not from the screen. A child
// placed at (10, 20) with its client area at (2, 2), in a top-level window whose client area
// starts at (8, 30), gives (20, 52).
POINT GetClientOrigin(const WindowRecord& window) {
    POINT origin{window.client.left, window.client.top};
    for (const WindowRecord* at = &window; at->parent; at = at->parent) {
        origin.x += at->place.left + at->parent->client.left;
        origin.y += at->place.top + at->parent->client.top;
    }
    return origin;
}

// The point counts from the window's own outer corner, so each step down subtracts the client
// corner and then the child's place. The first child that fits wins, as the front comes first.
// Hidden, disabled and transparent children are passed over, so the point falls to a sibling
// behind them or to the parent.
WindowRecord* FindWindowAt(WindowRecord& window, POINT point) {
    if (IsInside(window.client, point)) {
        const POINT inside{point.x - window.client.left, point.y - window.client.top};
        for (WindowRecord* const child : window.children) {
            if (!(child->style & WS_VISIBLE) || child->style & WS_DISABLED || child->ex_style & WS_EX_TRANSPARENT ||
                !IsInside(child->place, inside))
                continue;
            return FindWindowAt(*child, {inside.x - child->place.left, inside.y - child->place.top});
        }
    }
    return &window;
}

// A visible child in a hidden parent is not shown. Owners don't count.
bool IsShown(const WindowRecord& window) {
    return window.style & WS_VISIBLE && (!window.parent || IsShown(*window.parent));
}

bool IsUsable(const WindowRecord& window) {
    return !(window.style & WS_DISABLED) && (!window.parent || IsUsable(*window.parent));
}

// For changes that alter the frame while the outer place stays. The handle must name an existing
// window.
void ChangeFrame(HWND handle) {
    WindowRecord& window = *FindWindowRecord(handle);
    const RECT old = window.client;
    LayOutFrame(window);
    if (IsShown(window)) InvalidateAll(window);
    // The whole rectangles are compared, so WM_SIZE also comes when the client area has merely
    // shifted at the same size.
    SendPlace(handle, false, window.client != old);
}

void AcceptPlace(HWND handle, const RECT& place) {
    WindowRecord* window = FindWindowRecord(handle);
    if (!window) return;
    const RECT old = window->place;
    RECT wanted = place;
    if (GetWidth(place) != GetWidth(old) || GetHeight(place) != GetHeight(old)) {
        // The codes of WM_SIZING add up: left 1, right 2, top 3, bottom 6. Dragging the left and
        // bottom edges gives 1 + 6 = 7, the bottom left corner. An edge that stayed adds 0.
        const int side = place.left != old.left ? 1 : place.right != old.right ? 2 : 0;
        const int edge = place.top != old.top ? 3 : place.bottom != old.bottom ? 6 : 0;
        SendMessageW(handle, WM_SIZING, edge + side, reinterpret_cast<LPARAM>(&wanted));
        window = FindWindowRecord(handle);
        if (!window) return;
    }
    // The handler may have changed the rectangle through the pointer. The presenter hears of it
    // just when it did.
    if (wanted != place) GetPresenter().Place(handle, wanted);
    Place(*window, wanted, true);
}

// ---- Classes

WORD RegisterClassW(const WNDCLASSW* made) {
    // A name that is already taken, in whatever case, is refused and the first registration stays.
    if (!made || !made->lpszClassName || !made->lpfnWndProc || FindClass(made->lpszClassName)) return 0;
    auto& classes = GetTree().classes;
    classes.push_back(std::make_unique<WindowClass>(WindowClass{made->lpszClassName, *made}));
    // The copied structure still points to the caller's string, which may not last. From here on
    // it points to the name that the class itself keeps.
    classes.back()->info.lpszClassName = classes.back()->name.c_str();
    // The count includes the new class, so the first gets 0xC001 and success differs from the 0 of
    // a refusal.
    return static_cast<WORD>(0xC000 + classes.size());
}

BOOL GetClassInfoW(HMODULE, const WCHAR* name, WNDCLASSW* info) {
    const WindowClass* const found = name ? FindClass(name) : nullptr;
    // Without info the call merely tells whether the class is known. The name handed out belongs
    // to the class.
    if (found && info) *info = found->info;
    return found != nullptr;
}

void KnowWindowClass(const char16_t* name, WNDPROC procedure, UINT style) {
    // Repeated calls do nothing, and a class registered earlier under this name keeps its
    // procedure.
    if (FindClass(name)) return;
    WNDCLASSW made{};
    made.style = style;
    made.lpfnWndProc = procedure;
    made.lpszClassName = name;
    RegisterClassW(&made);
}

// ---- Making and ending

HWND CreateWindowExW(DWORD ex_style, const WCHAR* class_name, const WCHAR* title, DWORD style, int x, int y, int width,
                     int height, HWND parent, HMENU menu, HMODULE module, void* param) {
    // The fields of CREATESTRUCTW run in the opposite order to the parameters.
    return MakeWindow({param, module, menu, parent, height, width, y, x, style, title, class_name, ex_style}, 0);
}

HWND MakeWindow(CREATESTRUCTW create, NativeWindow native_parent, POINT origin) {
    WindowClass* const window_class = create.lpszClass ? FindClass(create.lpszClass) : nullptr;
    WindowRecord* const above = FindWindowRecord(create.hwndParent);
    const DWORD style = create.style;
    // WS_POPUP outweighs WS_CHILD: with both set, the window is a top-level one and the parent
    // given becomes its owner.
    const bool child = (style & (WS_CHILD | WS_POPUP)) == WS_CHILD;
    // A parent that is already ending takes no new children, since its ending waits until none are
    // left.
    if (!window_class || (create.hwndParent && !above) || (child && (!above || above->dying))) return nullptr;

    // The record is in the table before the first message, so the procedure can use its handle
    // from WM_NCCREATE on.
    const HWND handle = GetTree().windows.Add(std::make_shared<WindowRecord>());
    WindowRecord& window = *FindWindowRecord(handle);
    window.handle = handle;
    NewWindow made(handle);
    window.window_class = window_class;
    window.procedure = window_class->info.lpfnWndProc;
    // The window counts as hidden until it is made. Show at the end then finds a change, sends
    // WM_SHOWWINDOW and sets the flag.
    window.style = style & ~WS_VISIBLE;
    window.ex_style = create.dwExStyle;
    // Rounded up to whole slots: 12 bytes with slots of eight give (12 + 7) / 8 = 2. A negative
    // count gives none, and new slots start at 0.
    window.extra.resize((std::max(window_class->info.cbWndExtra, 0) + sizeof(intptr_t) - 1) / sizeof(intptr_t));
    if (create.lpszName) window.text = create.lpszName;
    if (child) {
        window.parent = above;
        // For a child, the menu parameter carries its id.
        window.id = reinterpret_cast<intptr_t>(create.hMenu);
    } else if (above) {
        // When the caller names a control, the top-level window around it becomes the owner. A
        // handle is kept rather than a pointer, so it can be looked up after the owner has gone.
        window.owner = GetTopLevel(above)->handle;
    }
    window.embedded = native_parent;
    Insert(window, !child);
    window.place = MakePlace(create.x, create.y, create.cx, create.cy);
    LayOutFrame(window);
    if (!child) {
        // A window counts as modal when its owner is disabled at this moment, so a dialog must
        // disable the owner before it makes its window.
        GetPresenter().Open({.window = handle,
                             .place = window.place,
                             .owner = window.owner,
                             .native_parent = native_parent,
                             .managed = !above || IsFramedByScreen(window),
                             .framed = IsFramedByScreen(window),
                             .modal = above && !IsUsable(*GetTopLevel(above)),
                             .resizable = bool(style & WS_THICKFRAME),
                             .topmost = bool(create.dwExStyle & WS_EX_TOPMOST),
                             .transparent = bool(create.dwExStyle & WS_EX_TRANSPARENT),
                             .origin = origin});
        GetPresenter().SetTitle(handle, window.text);
        ResizePicture(window);
    }

    const LPARAM data = reinterpret_cast<LPARAM>(&create);
    // The procedure can refuse twice: with 0 to WM_NCCREATE or with -1 to WM_CREATE. Neither place
    // messages nor showing follow then.
    if (!CallWindow(handle, WM_NCCREATE, 0, data) || CallWindow(handle, WM_CREATE, 0, data) == -1) return nullptr;
    // Sent even though nothing changed, so that a procedure learns its first place and size after
    // WM_CREATE.
    SendPlace(handle, true, true);
    // A part of a foreign window has the focus only when it is asked for.
    if (FindWindowRecord(handle) && style & WS_VISIBLE) Show(handle, true, !native_parent);
    return made.Keep();
}

BOOL DestroyWindow(HWND handle) {
    WindowRecord* const window = FindWindowRecord(handle);
    // While a window is ending, calls from its own handlers stop here.
    if (!window || window->dying) return false;
    // What it owns goes with it.
    for (size_t i = 0; i < GetTopLevelWindows().size();) {
        const WindowRecord* const other = GetTopLevelWindows()[i];
        // Ending one window may end any number of others and shift the list, so the search starts
        // over. Where DestroyWindow refuses, as for one that is already ending, it moves on, or
        // the loop would not end.
        i = other->owner == handle && DestroyWindow(other->handle) ? 0 : i + 1;
    }
    // Hidden while its children still exist. The lookup comes first, because handlers of the owned
    // windows may have ended this one.
    if (FindWindowRecord(handle) && window->style & WS_VISIBLE) Show(handle, false, false);
    if (FindWindowRecord(handle)) Destroy(handle);
    // A loop that waits for this window to go would otherwise sleep on, as no message tells it.
    WakeLoops();
    return true;
}

BOOL IsWindow(HWND handle) { return FindWindowRecord(handle) != nullptr; }

BOOL ShowWindow(HWND handle, int show) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    const bool was_visible = window->style & WS_VISIBLE;
    // SW_HIDE hides and SW_SHOWNA shows without activating. Any other value shows and activates.
    Show(handle, show != SW_HIDE, show != SW_SHOWNA);
    return was_visible;
}

BOOL IsWindowVisible(HWND handle) {
    const WindowRecord* const window = FindWindowRecord(handle);
    return window && IsShown(*window);
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    const bool was_disabled = window->style & WS_DISABLED;
    // Already as wanted: no message is sent. The result tells whether the window was disabled
    // before, not whether the call succeeded.
    if (was_disabled == !enable) return was_disabled;
    window->style ^= WS_DISABLED;
    if (!enable) ReleaseInput(handle);
    SendMessageW(handle, WM_ENABLE, enable, 0);
    return was_disabled;
}

BOOL IsWindowEnabled(HWND handle) {
    const WindowRecord* const window = FindWindowRecord(handle);
    // Looks at the window's own flag alone, where IsUsable also asks the parents.
    return window && !(window->style & WS_DISABLED);
}

// ---- Relations

HWND GetParent(HWND handle) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return nullptr;
    // For a top-level window this is the owner, or null when it has none.
    return window->parent ? window->parent->handle : window->owner;
}

bool IsChild(HWND parent, HWND handle) {
    const WindowRecord* window = FindWindowRecord(handle);
    // The climb starts at the parent, so a window is not its own child. Any depth counts, owners
    // don't.
    while (window && window->parent)
        if ((window = window->parent)->handle == parent) return true;
    return false;
}

HWND GetDlgItem(HWND handle, int id) {
    // Searches direct children and not theirs. Of several with the same id, the frontmost is
    // found.
    if (const WindowRecord* const window = FindWindowRecord(handle))
        for (const WindowRecord* const child : window->children)
            if (child->id == id) return child->handle;
    return nullptr;
}

HWND GetWindow(HWND handle, UINT which) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return nullptr;
    if (which == GW_OWNER) return window->owner;
    if (which == GW_CHILD) return window->children.empty() ? nullptr : window->children.front()->handle;
    const auto& siblings = GetSiblings(*window);
    const size_t at = std::find(siblings.begin(), siblings.end(), window) - siblings.begin();
    // For the first window, at - 1 wraps round to the largest size_t and fails the range test
    // below, just as at + 1 does for the last. An unknown request takes the size itself and gives
    // null, too.
    const size_t wanted = which == GW_HWNDNEXT ? at + 1 : which == GW_HWNDPREV ? at - 1 : siblings.size();
    return wanted < siblings.size() ? siblings[wanted]->handle : nullptr;
}

HWND FindWindowExW(HWND parent, HWND after, const char16_t* class_name, const char16_t* text) {
    const WindowRecord* const window = FindWindowRecord(parent);
    // A null parent means the top-level windows, but a handle that names nothing must not be
    // mistaken for that.
    if (parent && !window) return nullptr;
    bool behind = !after;
    for (const WindowRecord* const child : window ? window->children : GetTopLevelWindows()) {
        if (behind && (!class_name || EqualNoCase(child->window_class->name, class_name)) &&
            (!text || child->text == text))
            return child->handle;
        // Set after the test, so the window named by after is not found itself. Among A, B, C with
        // after = A, the search begins at B.
        behind = behind || child->handle == after;
    }
    return nullptr;
}

HWND WindowFromPoint(POINT point) {
    for (WindowRecord* const window : GetTopLevelWindows()) {
        const RECT& place = window->place;
        // The first window that fits decides. If it is disabled, the answer is null and nothing
        // behind it is tried, whereas a disabled child leaves the point to its parent.
        if (window->style & WS_VISIBLE && !(window->ex_style & WS_EX_TRANSPARENT) && IsInside(place, point))
            return window->style & WS_DISABLED
                       ? nullptr
                       : FindWindowAt(*window, {point.x - place.left, point.y - place.top})->handle;
    }
    return nullptr;
}

// ---- What a window keeps

intptr_t GetWindowLongPtrW(HWND handle, int index) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return 0;
    switch (index) {
        case GWLP_WNDPROC:
            return reinterpret_cast<intptr_t>(window->procedure);
        case GWLP_ID:
            return window->id;
        case GWL_STYLE:
            return window->style;
        case GWL_EXSTYLE:
            return window->ex_style;
        case GWLP_USERDATA:
            return window->user_data;
    }
    // Any other index is an offset into the extra bytes. One that fits no slot reads as 0.
    const intptr_t* const extra = FindExtra(*window, index);
    return extra ? *extra : 0;
}

intptr_t SetWindowLongPtrW(HWND handle, int index, intptr_t value) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return 0;
    const intptr_t old = GetWindowLongPtrW(handle, index);
    switch (index) {
        case GWLP_WNDPROC:
            window->procedure = reinterpret_cast<WNDPROC>(value);
            return old;
        case GWLP_ID:
            window->id = value;
            return old;
        case GWL_STYLE:
            // Just the stored flags change: no layout, drawing or message follows from here.
            window->style = static_cast<DWORD>(value);
            return old;
        case GWL_EXSTYLE:
            window->ex_style = static_cast<DWORD>(value);
            return old;
        case GWLP_USERDATA:
            window->user_data = value;
            return old;
    }
    if (intptr_t* const extra = FindExtra(*window, index)) *extra = value;
    return old;
}

BOOL SetWindowTextW(HWND handle, const WCHAR* text) {
    // Goes through a message so that the window's procedure can handle the text its own way. Null
    // becomes an empty text, since the default handler reads the pointer unchecked.
    return IsWindow(handle) && SendMessageW(handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : u""));
}

int GetWindowTextW(HWND handle, WCHAR* text, int size) {
    if (!text || size <= 0) return 0;
    *text = 0;
    // The buffer was emptied before, so it holds a valid string even if the procedure writes
    // nothing.
    return static_cast<int>(SendMessageW(handle, WM_GETTEXT, size, reinterpret_cast<LPARAM>(text)));
}

// ---- Places

BOOL MoveWindow(HWND handle, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(handle, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    if (!(flags & SWP_NOZORDER)) {
        auto& siblings = GetSiblings(*window);
        // Set before Insert runs, which reads this flag to choose the place.
        if (after == HWND_TOPMOST) window->ex_style |= WS_EX_TOPMOST;
        const WindowRecord* const before = FindWindowRecord(after);
        // Taken out before the search, so a window named as its own predecessor isn't found and
        // goes to the front. The same happens with null or a window that is no sibling.
        std::erase(siblings, window);
        const auto found = std::find(siblings.begin(), siblings.end(), before);
        if (found != siblings.end())
            siblings.insert(found + 1, window);
        else
            Insert(*window, true);
        if (window->IsTopLevel())
            GetPresenter().Raise(handle);
        else if (!(flags & SWP_NOREDRAW))
            Uncover(*window->parent, window->place);
    }
    const RECT& old = window->place;
    if (flags & SWP_NOMOVE) x = old.left, y = old.top;
    if (flags & SWP_NOSIZE) width = GetWidth(old), height = GetHeight(old);
    const RECT place = MakePlace(x, y, width, height);
    // An unchanged place sends no messages, which also stops a handler that repeats the same
    // request.
    if (place != old) {
        if (window->IsTopLevel()) {
            GetPresenter().Place(handle, place);
            // Places the user gave earlier may still wait and would later undo this one.
            ForgetPlaces(handle);
        }
        Place(*window, place, !(flags & SWP_NOREDRAW));
    }
    // Either flag prevents activation. IsWindowVisible looks the handle up afresh and must come
    // before the pointer is used, as the messages sent by Place may have ended the window.
    if (!(flags & (SWP_NOZORDER | SWP_NOACTIVATE)) && IsWindowVisible(handle) && window->IsTopLevel())
        ActivateWindow(handle);
    return true;
}

BOOL GetWindowRect(HWND handle, RECT* rect) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    // ClientToScreen adds the client corner, so starting at its negative leaves the outer corner.
    // With a place at (100, 50) and a client area at (8, 30), the start is (-8, -30) and the
    // result (100, 50).
    POINT corner{-window->client.left, -window->client.top};
    ClientToScreen(handle, &corner);
    *rect = {corner.x, corner.y, corner.x + GetWidth(window->place), corner.y + GetHeight(window->place)};
    return true;
}

BOOL GetClientRect(HWND handle, RECT* rect) {
    const WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    *rect = {0, 0, GetWidth(window->client), GetHeight(window->client)};
    return true;
}

/// Hosts may give any numbers: what lies beyond the last coordinate counts as there.
static LONG ToCoordinate(int64_t value) { return static_cast<LONG>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

BOOL ClientToScreen(HWND handle, POINT* point) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return false;
    // This origin counts from the top-level window, whose place then leads to the screen. With a
    // place at (100, 50) and a client area at (8, 30), the point (5, 5) becomes (113, 85).
    const POINT origin = GetClientOrigin(*window);
    const RECT& place = GetTopLevel(window)->place;
    *point = {ToCoordinate(int64_t{point->x} + place.left + origin.x),
              ToCoordinate(int64_t{point->y} + place.top + origin.y)};
    return true;
}

BOOL ScreenToClient(HWND handle, POINT* point) {
    // Converting (0, 0) gives the client corner on the screen, which is then subtracted.
    POINT corner{};
    if (!ClientToScreen(handle, &corner)) return false;
    *point = {ToCoordinate(int64_t{point->x} - corner.x), ToCoordinate(int64_t{point->y} - corner.y)};
    return true;
}

int GetSystemMetrics(int index) {
    switch (index) {
        case SM_CXSCREEN:
            return GetPresenter().GetScreenSize().cx;
        case SM_CYSCREEN:
            return GetPresenter().GetScreenSize().cy;
        case SM_CXVSCROLL:
        case SM_CYHSCROLL:
            return ScrollBarWidth;
    }
    return 0;
}

// ---- What windows do when they don't do it themselves

LRESULT DefWindowProcW(HWND handle, UINT message, WPARAM wparam, LPARAM lparam) {
    WindowRecord* const window = FindWindowRecord(handle);
    if (!window) return 0;
    switch (message) {
        case WM_NCCREATE:
            // MakeWindow gives up on 0, so a procedure that passes this message on needs true
            // here.
            return true;
        case WM_CLOSE:
            DestroyWindow(handle);
            return 0;
        case WM_PAINT: {
            PAINTSTRUCT paint;
            BeginPaint(handle, &paint);
            EndPaint(handle, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            return EraseBackground(*window, reinterpret_cast<HDC>(wparam));
        case WM_ACTIVATE:
            // Focus that is already on the window or inside it stays, so activating a dialog
            // doesn't take it from a control. A wparam of 0 means deactivation.
            if (wparam && GetFocus() != handle && !IsChild(handle, GetFocus())) SetFocus(handle);
            return 0;
        case WM_SETCURSOR:
            return SetDefaultCursor(*window, reinterpret_cast<HWND>(wparam), lparam & 0xFFFF);
        case WM_SETTEXT:
            window->text = reinterpret_cast<const WCHAR*>(lparam);
            if (window->IsTopLevel()) GetPresenter().SetTitle(handle, window->text);
            return true;
        case WM_GETTEXT:
            return CopyText(window->text, reinterpret_cast<WCHAR*>(lparam), wparam);
        case WM_GETTEXTLENGTH:
            // Without the closing null, so a buffer for WM_GETTEXT needs one character more.
            return window->text.size();
    }
    return 0;
}
