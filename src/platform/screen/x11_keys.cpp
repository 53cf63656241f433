#include "platform/screen/x11_keys.h"

#include "platform/system/utf.h"

#include <X11/XKBlib.h>
#include <X11/keysym.h>

#include <algorithm>

X11Keys::X11Keys(X11Display& x11)
    : x11(x11), input(XCreateWindow(x11.display, x11.root, -1, -1, 1, 1, 0, 0, InputOnly, nullptr, 0, nullptr)) {
    // A key that is held down repeats as presses without releases.
    XkbSetDetectableAutoRepeat(x11.display, True, nullptr);
    // Accents and the like are put together here. Whole words are for input methods, which none of our texts need.
    const std::string before = XSetLocaleModifiers(nullptr) ? XSetLocaleModifiers(nullptr) : "";
    XSetLocaleModifiers("@im=none");
    method = XOpenIM(x11.display, nullptr, nullptr, nullptr);
    XSetLocaleModifiers(before.c_str());
    if (!method) return;
    context = XCreateIC(method, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow, input,
                        XNFocusWindow, input, nullptr);
    if (context) XSetICFocus(context);
}

X11Keys::~X11Keys() {
    if (context) XDestroyIC(context);
    if (method) XCloseIM(method);
    XDestroyWindow(x11.display, input);
}

UINT X11Keys::GetHeld(unsigned state) {
    static constexpr struct {
        unsigned mask;
        UINT flag;
    } flags[] = {{Button1Mask, MK_LBUTTON},
                 {Button2Mask, MK_MBUTTON},
                 {Button3Mask, MK_RBUTTON},
                 {ShiftMask, MK_SHIFT},
                 {ControlMask, MK_CONTROL}};
    UINT held = 0;
    for (const auto& known : flags)
        if (state & known.mask) held |= known.flag;
    return held;
}

int X11Keys::GetCode(const XKeyEvent& key, const KeyPosition& position) const {
    if (position.IsOnNumericPad() || (position.plain && position.plain <= u' ')) return position.key;
    // Of the state, only the chosen one of several layouts counts.
    const auto get_written = [&](unsigned shift) {
        unsigned used;
        KeySym symbol = NoSymbol;
        XkbLookupKeySym(x11.display, static_cast<KeyCode>(key.keycode),
                        XkbBuildCoreState(shift, XkbGroupForCoreState(key.state)), &used, &symbol);
        return symbol < 0x7F ? static_cast<char16_t>(symbol) : u'\0';
    };
    return GetKeyByText(position, get_written(0), get_written(ShiftMask));
}

std::u16string X11Keys::ReadText(XKeyEvent& key, KeySym& symbol) {
    char text[32];
    int length = 0;
    // Keys held with Ctrl are no part of something longer.
    if (!context || key.type == KeyRelease || key.state & ControlMask) {
        key.state &= ~ControlMask;
        length = XLookupString(&key, text, sizeof text, &symbol, nullptr);
        return ToUtf16({text, static_cast<size_t>(length)});
    }
    XEvent event{};
    event.xkey = key;
    XLookupString(&key, nullptr, 0, &symbol, nullptr);
    if (XFilterEvent(&event, input)) {
        // Part of something longer. With its last key the whole comes as an event that no key has made.
        if (!XEventsQueued(x11.display, QueuedAlready)) return {};
        XPeekEvent(x11.display, &event);
        if (event.type != KeyPress || event.xkey.keycode) return {};
        XNextEvent(x11.display, &event);
    }
    Status status;
    length = Xutf8LookupString(context, &event.xkey, text, sizeof text, nullptr, &status);
    return status == XBufferOverflow ? u"" : ToUtf16({text, static_cast<size_t>(length)});
}

bool X11Keys::IsDown(int virtual_key) const {
    return std::find(std::begin(down), std::end(down), virtual_key) != std::end(down);
}

bool X11Keys::Read(XKeyEvent& key, DeviceEvent& event) {
    const bool press = key.type == KeyPress;
    KeySym symbol = NoSymbol;
    const unsigned state = key.state;
    std::u16string text = ReadText(key, symbol);
    const KeyPosition* const position = FindKeyAt(static_cast<int>(key.keycode) - 8);
    int code = position ? GetCode(key, *position) : text.empty() ? 0 : KeyOfText;
    if (position && position->unlocked && symbol >= XK_KP_Home && symbol <= XK_KP_Delete) code = position->unlocked;
    uint8_t& pressed_as = down[key.keycode & 255];
    // Another layout or Num Lock may hold by now.
    if (!press && pressed_as) code = pressed_as;
    if (!code) return false;

    event.kind = press ? DeviceEvent::KeyDown : DeviceEvent::KeyUp;
    event.code = code;
    event.scan_code = position ? position->scan_code : 0;
    event.repeated = press && pressed_as;
    pressed_as = static_cast<uint8_t>(press ? code : 0);

    // The state is that from before the event.
    event.held = GetHeld(state);
    event.alt = state & Mod1Mask;
    event.caps_lock = state & LockMask;
    const auto hold = [&](int which, UINT flag) {
        if (code == which) event.held = IsDown(which) ? event.held | flag : event.held & ~flag;
    };
    hold(VK_SHIFT, MK_SHIFT);
    hold(VK_CONTROL, MK_CONTROL);
    // On many keyboards the right one is there for a third character on each key.
    if (code == VK_MENU) event.alt = IsDown(VK_MENU) && symbol != XK_ISO_Level3_Shift;
    // The lock is taken off only when the key goes up again, but counts as off from the press.
    if (code == VK_CAPITAL) event.caps_lock = caps_lock = press && !event.repeated ? !event.caps_lock : caps_lock;

    if (!press) return true;
    // The keys that write no letter write the same everywhere.
    if (position && position->plain && position->plain < u' ')
        text = position->plain;
    else if (!text.empty() && (text[0] < u' ' || text[0] == 0x7F))
        text.clear();
    text.copy(event.text, std::size(event.text));
    return true;
}

void X11Keys::Forget() {
    std::fill(std::begin(down), std::end(down), 0);
    if (context) XFree(Xutf8ResetIC(context));
}
