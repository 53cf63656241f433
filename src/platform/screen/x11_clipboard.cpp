/*
 * Offers the program's own clipboard data to others through an X11Offer, and fetches another
 * program's data through a property of a small window. Read clears away old events and data, asks
 * for the conversion, waits in WaitFor for the answer, and has TakeProperty collect and delete it.
 * A long answer comes in pieces, where each deletion calls for the next one.
 */
#include "platform/screen/x11_clipboard.h"

#include "platform/screen/clipboard.h"
#include "platform/screen/presenter.h"

#include <poll.h>

#include <chrono>

constexpr int LongestWait = 2000;  // milliseconds, for each step

X11Clipboard::X11Clipboard(const X11Display& x11)
    : x11(x11),
      display(x11.display),
      window(XCreateSimpleWindow(display, x11.root, 0, 0, 1, 1, 0, 0, 0)),
      clipboard(x11.GetAtom("CLIPBOARD")),
      property(x11.GetAtom("MORVELANT_DATA")),
      pieces(x11.GetAtom("INCR")) {
    XSelectInput(display, window, PropertyChangeMask);
}

void X11Clipboard::Own() {
    X11Offer::Forms forms;
    for (const std::string& name : GetClipboardNames())
        forms[x11.GetAtom(name.c_str())] = std::make_shared<const std::string>(GetClipboardBytes(name));
    if (!offer) offer = std::make_unique<X11Offer>(x11);
    offer->Make(std::move(forms));
}

/// False when nothing came in time.
bool X11Clipboard::WaitFor(int type, XEvent& event) {
    // The end is fixed once, so events of other kinds that wake poll do not prolong the wait.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(LongestWait);
    while (!x11.lost) {
        if (XCheckTypedWindowEvent(display, window, type, &event)) return true;
        const auto left =
            std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()).count();
        if (left <= 0) break;
        // It may be the host itself that has to answer.
        XFlush(display);
        if (LetHostRun(static_cast<int>(left))) continue;
        pollfd connection{ConnectionNumber(display), POLLIN, 0};
        poll(&connection, 1, static_cast<int>(left));
    }
    return false;
}

/// Deleting it tells the other side that we have it.
std::string X11Clipboard::TakeProperty(Atom* type) {
    std::string data;
    int format = 0;
    unsigned long count = 0, left = 0;
    unsigned char* bytes = nullptr;
    constexpr long all = 0x1FFFFFFF;
    if (XGetWindowProperty(display, window, property, 0, all, True, AnyPropertyType, type, &format, &count, &left,
                           &bytes) == Success &&
        bytes) {
        // The announcement of a transfer in pieces has format 32, so it gives an empty string
        // here, and Read goes by the type instead.
        if (format == 8) data.assign(reinterpret_cast<const char*>(bytes), count);
        XFree(bytes);
    }
    return data;
}

std::optional<std::string> X11Clipboard::Read(const std::string& name) {
    XEvent event;
    // What is left of a program that answered too late.
    while (XCheckTypedWindowEvent(display, window, SelectionNotify, &event)) {
    }
    XDeleteProperty(display, window, property);
    XConvertSelection(display, clipboard, x11.GetAtom(name.c_str()), property, window, CurrentTime);
    if (!WaitFor(SelectionNotify, event) || !event.xselection.property) return {};
    // Notices about the property so far are dropped before TakeProperty deletes it: that deletion
    // calls for the first piece, whose notice has to stay in the queue.
    while (XCheckTypedWindowEvent(display, window, PropertyNotify, &event)) {
    }
    Atom type = 0;
    std::string data = TakeProperty(&type);
    if (type != pieces) return data;
    while (WaitFor(PropertyNotify, event)) {
        if (event.xproperty.atom != property || event.xproperty.state != PropertyNewValue) continue;
        const std::string piece = TakeProperty(&type);
        if (piece.empty()) return data;
        data += piece;
    }
    // A transfer that stops halfway gives no value at all, rather than the part that came.
    return {};
}
