// x11.cpp: shows windows on an X11 display and reports what happens there.
#include "platform/screen/x11_clipboard.h"
#include "platform/screen/x11_keys.h"
#include "platform/screen/x11_pixels.h"
#include "platform/screen/x11_pointer.h"
#include "platform/system/clock.h"
#include "platform/system/utf.h"

#include <X11/Xatom.h>
#include <X11/extensions/shape.h>
#include <errno.h>
#include <poll.h>

#include <algorithm>
#include <string>
#include <utility>

namespace {

constexpr long WatchedEvents = ExposureMask | VisibilityChangeMask | StructureNotifyMask | FocusChangeMask |
                               PointerMotionMask | ButtonPressMask | ButtonReleaseMask | OwnerGrabButtonMask |
                               EnterWindowMask | LeaveWindowMask;
constexpr long KeyEvents = KeyPressMask | KeyReleaseMask;
constexpr int LongestSide = 32767;

int ClampSide(int length) { return std::clamp(length, 1, LongestSide); }

/// A top-level window as the display has it.
struct Shown {
    HWND handle;
    Window window;
    bool managed, framed, modal, resizable, topmost;
    RECT place;         ///< as both sides know it
    int width, height;  ///< as last reported
    SIZE minimum{1, 1};
    Window around;             ///< the foreign window that it is a part of, else 0
    POINT origin{};            ///< of that one, on the screen
    bool moved = false;        ///< reported, but not yet told
    bool visible = false;      ///< as we want it
    bool viewable = false;     ///< it is there, though others may cover it; else it can't have the keyboard
    unsigned long placed = 0;  ///< the request that last gave it a place; what is older tells nothing new
};

class X11Presenter : public Presenter {
public:
    explicit X11Presenter(std::unique_ptr<X11Display> made)
        : x11(std::move(made)),
          display(x11->display),
          pixels(*x11),
          keys(*x11),
          pointers(*x11),
          clipboard(*x11),
          screen{DisplayWidth(display, x11->visual.screen), DisplayHeight(display, x11->visual.screen)} {
        // Monitors come and go.
        XSelectInput(display, x11->root, StructureNotifyMask);
    }
    ~X11Presenter() override {
        for (const Shown& shown : windows) XDestroyWindow(display, shown.window);
    }

    SIZE GetScreenSize() override { return screen; }
    RECT GetFreeArea() override;
    std::optional<POINT> GetOrigin(NativeWindow window) override {
        POINT origin{};
        Window child;
        if (!XTranslateCoordinates(display, window, x11->root, 0, 0, &origin.x, &origin.y, &child)) return {};
        return origin;
    }

    void Open(const PresentedWindow& made) override;
    void Close(HWND handle) override;
    void Place(HWND handle, const RECT& place) override;
    void Show(HWND handle, bool visible) override;
    void Raise(HWND handle) override {
        const Shown* const shown = Find(handle);
        if (shown) shown->visible ? XMapRaised(display, shown->window) : XRaiseWindow(display, shown->window);
    }
    void SetTitle(HWND handle, std::u16string_view title) override;
    void SetMinimumSize(HWND handle, SIZE size) override;
    void Activate(HWND handle) override;

    void Present(HWND handle, const WindowPicture& picture, const RECT& area) override {
        if (const Shown* const shown = Find(handle)) pixels.Put(shown->window, picture, area);
    }
    void SetPointer(const PointerShape& shape) override {
        pointer = pointers.Get(shape);
        for (const Shown& shown : windows) XDefineCursor(display, shown.window, pointer);
    }
    void HoldPointer(HWND handle) override;
    void OwnClipboard() override { clipboard.Own(); }
    bool OwnsClipboard() override { return clipboard.IsOwned(); }
    std::optional<std::string> ReadClipboard(const std::string& name) override { return clipboard.Read(name); }

    bool Wait(std::optional<int> milliseconds, std::vector<DeviceEvent>& events) override;
    bool HasReports() override { return XPending(display); }
    int GetConnection() override { return x11->lost ? -1 : ConnectionNumber(display); }
    NativeWindow GetNativeWindow(HWND handle) override {
        const Shown* const shown = Find(handle);
        return shown ? shown->window : 0;
    }

private:
    const std::unique_ptr<X11Display> x11;
    Display* const display;  ///< of the same
    X11Pixels pixels;
    X11Keys keys;
    X11Pointers pointers;
    X11Clipboard clipboard;
    Cursor pointer = 0;
    SIZE screen;

    std::vector<Shown> windows;
    HWND active = nullptr;       ///< who has the keyboard, or will have it when our requests are done
    Window keyboard_before = 0;  ///< who had it before a window of ours inside a foreign one
    bool focus_moved = false;    ///< reported, but not yet told
    bool pressed = false;        ///< a button, as far as we have heard
    std::optional<uint32_t> clock_difference;
    bool told_loss = false;

    Shown* Find(HWND handle) {
        const auto found =
            std::find_if(windows.begin(), windows.end(), [=](const Shown& s) { return s.handle == handle; });
        return found == windows.end() ? nullptr : &*found;
    }
    Shown* FindWindow(Window window) {
        const auto found =
            std::find_if(windows.begin(), windows.end(), [=](const Shown& s) { return s.window == window; });
        return found == windows.end() ? nullptr : &*found;
    }

    /// Up to four numbers that a window manager has left at a window, from that place on.
    bool ReadNumbers(Window window, const char* property, long from, long (&numbers)[4]);
    void SetAtoms(Window window, const char* property, const std::vector<const char*>& values);
    void SetState(const Shown& shown);
    void SetFrame(const Shown& shown);
    void SetHints(const Shown& shown);
    Window WatchAround(Window window);
    void SetActive(HWND handle);
    Window GetKeyboardOwner() {
        Window owner = 0;
        int revert;
        XGetInputFocus(display, &owner, &revert);
        return owner;
    }

    bool KeepKeyboard(Window owner);
    Window TakeKeyboardAtPointer();

    void Read(std::vector<DeviceEvent>& events);
    void ReadChanges(std::vector<DeviceEvent>& events);
    void ReadEvent(XEvent& event, std::vector<DeviceEvent>& events);
    void ReadPointer(const XEvent& event, DeviceEvent report, std::vector<DeviceEvent>& events);
    void ReportPlace(Shown& shown, std::vector<DeviceEvent>& events);
    void ReportActive(std::vector<DeviceEvent>& events);
    uint64_t GetTicks(Time time);
};

// ---- Windows

void X11Presenter::Open(const PresentedWindow& made) {
    Shown shown{};
    shown.handle = made.window;
    shown.managed = made.managed && !made.native_parent;
    shown.framed = made.framed;
    shown.modal = made.modal;
    shown.resizable = made.resizable;
    shown.topmost = made.topmost;
    shown.place = made.place;
    shown.width = ClampSide(made.place.right - made.place.left);
    shown.height = ClampSide(made.place.bottom - made.place.top);
    shown.around = made.native_parent;
    shown.origin = made.origin;

    XSetWindowAttributes attributes{};
    attributes.bit_gravity = NorthWestGravity;
    attributes.override_redirect = !shown.managed && !shown.around;
    attributes.event_mask = WatchedEvents | (shown.around ? 0 : KeyEvents);
    attributes.colormap = x11->colors;
    attributes.cursor = pointer;
    // Without a background, nothing flickers before our own pixels come.
    shown.window = XCreateWindow(
        display, shown.around ? shown.around : x11->root, made.place.left - shown.origin.x,
        made.place.top - shown.origin.y, shown.width, shown.height, 0, x11->visual.depth, InputOutput,
        x11->visual.visual,
        CWBackPixmap | CWBorderPixel | CWBitGravity | CWOverrideRedirect | CWEventMask | CWColormap | CWCursor,
        &attributes);
    if (made.transparent)
        XShapeCombineRectangles(display, shown.window, ShapeInput, 0, 0, nullptr, 0, ShapeSet, Unsorted);

    if (shown.around) {
        WatchAround(shown.around);
        // It may have moved before we watched it.
        shown.moved = true;
    } else if (shown.managed) {
        SetAtoms(shown.window, "WM_PROTOCOLS", {"WM_DELETE_WINDOW"});
        if (made.owner) SetAtoms(shown.window, "_NET_WM_WINDOW_TYPE", {"_NET_WM_WINDOW_TYPE_DIALOG"});
        SetFrame(shown);
        XWMHints hints{};
        hints.flags = InputHint | StateHint;
        hints.input = True;
        hints.initial_state = NormalState;
        XSetWMHints(display, shown.window, &hints);
        XClassHint name{program_invocation_short_name, program_invocation_short_name};
        XSetClassHint(display, shown.window, &name);
        SetHints(shown);
    }
    if (const Shown* const owner = Find(made.owner))
        XSetTransientForHint(display, shown.window, owner->around ? WatchAround(owner->around) : owner->window);
    windows.push_back(shown);
}

void X11Presenter::Close(HWND handle) {
    const Shown* const shown = Find(handle);
    if (!shown) return;
    if (active == handle) Activate(nullptr);
    XDestroyWindow(display, shown->window);
    windows.erase(windows.begin() + (shown - windows.data()));
}

bool X11Presenter::ReadNumbers(Window window, const char* property, long from, long (&numbers)[4]) {
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, left;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, x11->GetAtom(property), from, std::size(numbers), False, XA_CARDINAL, &type,
                       &format, &count, &left, &data);
    const bool is_there = data && format == 32 && count;
    if (is_there) std::copy_n(reinterpret_cast<const long*>(data), count, numbers);
    if (data) XFree(data);
    return is_there;
}

RECT X11Presenter::GetFreeArea() {
    RECT area{0, 0, screen.cx, screen.cy};
    long desktop[4]{}, free[4]{}, frame[4]{};
    ReadNumbers(x11->root, "_NET_CURRENT_DESKTOP", 0, desktop);
    if (ReadNumbers(x11->root, "_NET_WORKAREA", 4 * desktop[0], free) && free[2] > 0 && free[3] > 0)
        area = {static_cast<int>(free[0]), static_cast<int>(free[1]), static_cast<int>(free[0] + free[2]),
                static_cast<int>(free[1] + free[3])};
    // All frames are alike.
    for (const Shown& shown : windows)
        if (shown.managed && ReadNumbers(shown.window, "_NET_FRAME_EXTENTS", 0, frame) && frame[2]) break;
    return {area.left + static_cast<int>(frame[0]), area.top + static_cast<int>(frame[2]),
            area.right - static_cast<int>(frame[1]), area.bottom - static_cast<int>(frame[3])};
}

void X11Presenter::SetAtoms(Window window, const char* property, const std::vector<const char*>& values) {
    std::vector<Atom> atoms;
    for (const char* const value : values) atoms.push_back(x11->GetAtom(value));
    XChangeProperty(display, window, x11->GetAtom(property), XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(atoms.data()), static_cast<int>(atoms.size()));
}

/// How a window manager is to show it. It forgets that when the window is hidden.
void X11Presenter::SetState(const Shown& shown) {
    std::vector<const char*> states;
    if (shown.topmost) states.push_back("_NET_WM_STATE_ABOVE");
    if (shown.modal) states.push_back("_NET_WM_STATE_MODAL");
    // Panels would lie over a program that has the screen to itself.
    const RECT& place = shown.place;
    if (!shown.framed && place.left <= 0 && place.top <= 0 && place.right >= screen.cx && place.bottom >= screen.cy)
        states.push_back("_NET_WM_STATE_FULLSCREEN");
    SetAtoms(shown.window, "_NET_WM_STATE", states);
}

/// What a window manager puts around a window, and lets the user do with it.
void X11Presenter::SetFrame(const Shown& shown) {
    constexpr unsigned long HasFunctions = 1, HasDecorations = 2;
    constexpr unsigned long All = 1, Resize = 2, Move = 4, Maximize = 16, Close = 32;
    // Nobody could go on while a dialog is out of sight.
    const unsigned long functions = !shown.modal ? All : Move | Close | (shown.resizable ? Resize | Maximize : 0ul);
    const unsigned long hints[] = {HasFunctions | HasDecorations, functions, shown.framed ? All : 0ul, 0, 0};
    const Atom name = x11->GetAtom("_MOTIF_WM_HINTS");
    XChangeProperty(display, shown.window, name, name, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(hints), std::size(hints));
}

/// What a window manager has to know of place and size.
void X11Presenter::SetHints(const Shown& shown) {
    if (!shown.managed) return;
    XSizeHints hints{};
    hints.flags = USPosition | PPosition | PSize | PMinSize | PWinGravity;
    hints.x = shown.place.left;
    hints.y = shown.place.top;
    hints.width = shown.width;
    hints.height = shown.height;
    hints.min_width = shown.resizable ? shown.minimum.cx : shown.width;
    hints.min_height = shown.resizable ? shown.minimum.cy : shown.height;
    if (!shown.resizable) {
        hints.flags |= PMaxSize;
        hints.max_width = shown.width;
        hints.max_height = shown.height;
    }
    // Our places are those of the picture, not of the frame around it.
    hints.win_gravity = StaticGravity;
    XSetWMNormalHints(display, shown.window, &hints);
}

void X11Presenter::Place(HWND handle, const RECT& place) {
    Shown* const shown = Find(handle);
    if (!shown) return;
    XWindowChanges changes{};
    changes.x = place.left - shown->origin.x;
    changes.y = place.top - shown->origin.y;
    changes.width = ClampSide(place.right - place.left);
    changes.height = ClampSide(place.bottom - place.top);
    unsigned what = 0;
    if (place.left != shown->place.left || place.top != shown->place.top) what |= CWX | CWY;
    if (changes.width != shown->width || changes.height != shown->height) what |= CWWidth | CWHeight;
    shown->place = place;
    if (!what) return;
    shown->width = changes.width;
    shown->height = changes.height;
    SetHints(*shown);
    shown->placed = NextRequest(display);
    XConfigureWindow(display, shown->window, what, &changes);
}

void X11Presenter::Show(HWND handle, bool visible) {
    Shown* const shown = Find(handle);
    if (!shown) return;
    shown->visible = visible;
    if (visible && shown->managed) SetState(*shown);
    if (visible)
        XMapRaised(display, shown->window);
    else
        XWithdrawWindow(display, shown->window, x11->visual.screen);
    shown->viewable = false;
}

void X11Presenter::SetTitle(HWND handle, std::u16string_view title) {
    const Shown* const shown = Find(handle);
    if (!shown) return;
    const std::string text = ToUtf8(title);
    Xutf8SetWMProperties(display, shown->window, text.c_str(), text.c_str(), nullptr, 0, nullptr, nullptr, nullptr);
    XChangeProperty(display, shown->window, x11->GetAtom("_NET_WM_NAME"), x11->GetAtom("UTF8_STRING"), 8,
                    PropModeReplace, reinterpret_cast<const unsigned char*>(text.data()),
                    static_cast<int>(text.size()));
}

void X11Presenter::SetMinimumSize(HWND handle, SIZE size) {
    Shown* const shown = Find(handle);
    if (!shown) return;
    shown->minimum = {ClampSide(size.cx), ClampSide(size.cy)};
    SetHints(*shown);
}

/// Windows around ours move without ours hearing of it. Returns the one that the window manager knows.
Window X11Presenter::WatchAround(Window window) {
    const Atom state = x11->GetAtom("WM_STATE");
    Window managed = window;
    bool found = false;
    while (window && window != x11->root) {
        if (!FindWindow(window)) XSelectInput(display, window, StructureNotifyMask);
        Atom type = 0;
        int format;
        unsigned long count, left;
        unsigned char* data = nullptr;
        XGetWindowProperty(display, window, state, 0, 0, False, AnyPropertyType, &type, &format, &count, &left, &data);
        if (data) XFree(data);
        // Without a window manager, it is the outermost.
        if (!found) managed = window;
        found |= type != 0;
        Window root, parent = 0, *children = nullptr;
        unsigned child_count;
        if (!XQueryTree(display, window, &root, &parent, &children, &child_count)) break;
        if (children) XFree(children);
        window = parent;
    }
    return managed;
}

// ---- The keyboard and the pointer

void X11Presenter::SetActive(HWND handle) {
    if (handle == active) return;
    // A foreign window's keys come to us whenever the pointer is over ours. They are meant for others then.
    if (const Shown* const old = Find(active); old && old->around) XSelectInput(display, old->window, WatchedEvents);
    if (const Shown* const now = Find(handle); now && now->around)
        XSelectInput(display, now->window, WatchedEvents | KeyEvents);
    active = handle;
    keys.Forget();
}

void X11Presenter::Activate(HWND handle) {
    const Shown* const shown = Find(handle);
    if (!shown) {
        const Shown* const old = Find(active);
        if (old && old->around && keyboard_before)
            XSetInputFocus(display, keyboard_before, RevertToParent, CurrentTime);
        return SetActive(nullptr);
    }
    if (handle == active) return;
    if (shown->around) {
        const Window before = GetKeyboardOwner();
        if (!FindWindow(before)) keyboard_before = before;
    }
    XSetInputFocus(display, shown->window, RevertToParent, CurrentTime);
    SetActive(handle);
}

void X11Presenter::HoldPointer(HWND handle) {
    const Shown* const shown = Find(handle);
    if (!shown) {
        XUngrabPointer(display, CurrentTime);
        return;
    }
    XGrabPointer(display, shown->window, False,
                 PointerMotionMask | ButtonPressMask | ButtonReleaseMask | EnterWindowMask | LeaveWindowMask,
                 GrabModeAsync, GrabModeAsync, 0, 0, CurrentTime);
}

// ---- What happened

/// The display counts its own milliseconds. The shortest way that an event ever took is taken for no time at all.
uint64_t X11Presenter::GetTicks(Time time) {
    const uint64_t now = GetTickCount();
    const uint32_t difference = static_cast<uint32_t>(now) - static_cast<uint32_t>(time);
    if (!clock_difference || static_cast<int32_t>(difference - *clock_difference) < 0) clock_difference = difference;
    return now - (difference - *clock_difference);
}

void X11Presenter::ReadPointer(const XEvent& event, DeviceEvent report, std::vector<DeviceEvent>& events) {
    // These four kinds of events begin alike.
    const XButtonEvent& button = event.xbutton;
    const bool crossing = event.type == EnterNotify || event.type == LeaveNotify;
    const unsigned state = crossing ? event.xcrossing.state : button.state;
    report.at = {button.x, button.y};
    report.held = X11Keys::GetHeld(state);
    report.caps_lock = state & LockMask;
    report.alt = state & Mod1Mask;
    report.time = GetTicks(button.time);
    if (event.type == LeaveNotify) {
        report.kind = DeviceEvent::PointerLeft;
    } else if (event.type == EnterNotify || event.type == MotionNotify) {
        report.kind = DeviceEvent::PointerMoved;
    } else if (button.button == Button4 || button.button == Button5) {
        if (event.type == ButtonRelease) return;
        report.kind = DeviceEvent::Wheel;
        report.code = button.button == Button4 ? 120 : -120;
    } else {
        static constexpr UINT flags[] = {0, MK_LBUTTON, MK_MBUTTON, MK_RBUTTON};
        if (button.button >= std::size(flags)) return;
        const bool press = pressed = event.type == ButtonPress;
        report.kind = press ? DeviceEvent::ButtonDown : DeviceEvent::ButtonUp;
        report.code = static_cast<int>(flags[button.button]);
        // The state is that from before the event.
        report.held = press ? report.held | flags[button.button] : report.held & ~flags[button.button];
    }
    events.push_back(report);
}

void X11Presenter::ReadEvent(XEvent& event, std::vector<DeviceEvent>& events) {
    if (clipboard.Handle(event)) return;
    if (event.type == MappingNotify) {
        XRefreshKeyboardMapping(&event.xmapping);
        return;
    }
    if (event.type == ConfigureNotify && event.xconfigure.window == x11->root) {
        screen = {event.xconfigure.width, event.xconfigure.height};
        return;
    }
    Shown* const shown = FindWindow(event.xany.window);
    if (!shown) {
        // A window around ours, or a dead one.
        if (event.type != ConfigureNotify && event.type != ReparentNotify) return;
        for (Shown& inside : windows) {
            if (inside.around && event.type == ReparentNotify) WatchAround(inside.around);
            inside.moved |= inside.around != 0;
        }
        return;
    }
    DeviceEvent report{};
    report.window = shown->handle;
    switch (event.type) {
        case Expose: {
            const XExposeEvent& expose = event.xexpose;
            report.kind = DeviceEvent::Exposed;
            report.area = {expose.x, expose.y, expose.x + expose.width, expose.y + expose.height};
            events.push_back(report);
            break;
        }
        case VisibilityNotify:
            // Now it can have the keyboard that it could not have before. A window manager sees to that itself.
            if (!std::exchange(shown->viewable, true) && active == shown->handle && !shown->managed)
                XSetInputFocus(display, shown->window, RevertToParent, CurrentTime);
            break;
        case ConfigureNotify:
            if (event.xany.serial < shown->placed) break;
            shown->width = event.xconfigure.width;
            shown->height = event.xconfigure.height;
            shown->moved = true;
            break;
        case ReparentNotify:
            shown->moved = true;
            break;
        case DestroyNotify:
            report.kind = DeviceEvent::Gone;
            events.push_back(report);
            break;
        case ClientMessage:
            if (static_cast<Atom>(event.xclient.data.l[0]) != x11->GetAtom("WM_DELETE_WINDOW")) break;
            report.kind = DeviceEvent::CloseAsked;
            events.push_back(report);
            break;
        case KeyPress:
        case KeyRelease:
            report.time = GetTicks(event.xkey.time);
            if (keys.Read(event.xkey, report)) events.push_back(report);
            break;
        case ButtonPress:
        case ButtonRelease:
        case MotionNotify:
        case EnterNotify:
        case LeaveNotify:
            ReadPointer(event, report, events);
            break;
    }
}

void X11Presenter::ReportPlace(Shown& shown, std::vector<DeviceEvent>& events) {
    shown.moved = false;
    const std::optional<POINT> corner = GetOrigin(shown.window);
    if (!corner) return;
    if (shown.around) shown.origin = GetOrigin(shown.around).value_or(shown.origin);
    const RECT& old = shown.place;
    if (corner->x == old.left && corner->y == old.top && shown.width == ClampSide(old.right - old.left) &&
        shown.height == ClampSide(old.bottom - old.top))
        return;
    shown.place = {corner->x, corner->y, corner->x + shown.width, corner->y + shown.height};
    DeviceEvent report{DeviceEvent::Moved, shown.handle, shown.place};
    events.push_back(report);
}

/// Some window managers leave the keyboard to whatever is under the pointer when a window closes. Takes it when that is a
/// window of ours; where there is none at all, who had it keeps it.
Window X11Presenter::TakeKeyboardAtPointer() {
    const Shown* owner = Find(active);
    Window at = x11->root, root, inside = 0;
    int x, y, own_x, own_y;
    unsigned held;
    while (XQueryPointer(display, at, &root, &inside, &x, &y, &own_x, &own_y, &held) && inside) {
        owner = FindWindow(at = inside);
        if (owner) break;
    }
    if (!owner || !owner->managed) return 0;
    XSetInputFocus(display, owner->window, RevertToParent, CurrentTime);
    return owner->window;
}

/// Some window managers give the keyboard to the host's window just before each click into it, also when the click is for
/// a window of ours inside. Takes it back then.
bool X11Presenter::KeepKeyboard(Window owner) {
    const Shown* const inside = Find(active);
    if (!inside || !inside->around || owner <= PointerRoot || WatchAround(owner) != WatchAround(inside->around))
        return false;
    Window root, child;
    int x, y, own_x, own_y;
    unsigned held;
    if (!XQueryPointer(display, inside->window, &root, &child, &x, &y, &own_x, &own_y, &held)) return false;
    if (own_x < 0 || own_y < 0 || own_x >= inside->width || own_y >= inside->height) return false;
    // The click is on its way, or waits already, maybe with its end.
    constexpr unsigned buttons = Button1Mask | Button2Mask | Button3Mask;
    bool clicked = !pressed && held & buttons;
    const auto look = [](Display*, XEvent* event, XPointer found) -> Bool {
        *reinterpret_cast<bool*>(found) |= event->type == ButtonPress;
        return False;
    };
    XEvent none;
    XCheckIfEvent(display, &none, look, reinterpret_cast<XPointer>(&clicked));
    if (!clicked) return false;
    XSetInputFocus(display, inside->window, RevertToParent, CurrentTime);
    return true;
}

/// Asks who has the keyboard now. The events on the way there may be older than what we asked for last.
void X11Presenter::ReportActive(std::vector<DeviceEvent>& events) {
    Window owner = GetKeyboardOwner();
    if (owner == PointerRoot) owner = TakeKeyboardAtPointer();
    const Shown* const shown = FindWindow(owner);
    const HWND now = shown ? shown->handle : nullptr, before = active;
    if (now == before) return;
    if (!now && KeepKeyboard(owner)) return;
    // Its turn comes when it is there.
    if (const Shown* const next = Find(before); next && !next->viewable) return;
    SetActive(now);
    if (before) events.push_back({DeviceEvent::Deactivated, before});
    if (now) events.push_back({DeviceEvent::Activated, now});
}

/// Many changes of place or focus come at once; only what they lead to counts.
void X11Presenter::ReadChanges(std::vector<DeviceEvent>& events) {
    for (Shown& shown : windows)
        // Window managers push new windows about until they show them.
        if (shown.moved && shown.viewable) ReportPlace(shown, events);
    if (std::exchange(focus_moved, false)) ReportActive(events);
}

void X11Presenter::Read(std::vector<DeviceEvent>& events) {
    while (XPending(display)) {
        XEvent event;
        XPeekEvent(display, &event);
        // What keys and buttons mean depends on what changed before them.
        if (event.type >= KeyPress && event.type <= LeaveNotify) ReadChanges(events);
        XNextEvent(display, &event);
        focus_moved |= event.type == FocusIn || event.type == FocusOut;
        // One that goes along with the pointer comes without a word.
        focus_moved |= event.type == EnterNotify && event.xcrossing.focus && !active;
        ReadEvent(event, events);
    }
    ReadChanges(events);
    if (x11->lost && !std::exchange(told_loss, true)) events.push_back({DeviceEvent::ScreenLost});
}

bool X11Presenter::Wait(std::optional<int> milliseconds, std::vector<DeviceEvent>& events) {
    const size_t before = events.size();
    Read(events);
    if (events.size() == before && milliseconds != 0 && !x11->lost) {
        pollfd connection{ConnectionNumber(display), POLLIN, 0};
        poll(&connection, 1, milliseconds.value_or(-1));
        Read(events);
    }
    return !x11->lost || events.size() != before;
}

}  // namespace

std::unique_ptr<Presenter> MakeX11Presenter() {
    std::unique_ptr<X11Display> x11 = X11Display::Open();
    if (!x11) return nullptr;
    return std::make_unique<X11Presenter>(std::move(x11));
}
