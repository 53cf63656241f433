#include "platform/screen/x11_clipboard.h"

#include "platform/screen/clipboard.h"
#include "platform/screen/presenter.h"

#include <X11/Xatom.h>
#include <poll.h>

#include <algorithm>
#include <chrono>

/// Every display takes requests of this size.
constexpr size_t PieceSize = 200'000;
constexpr int LongestWait = 2000;  // milliseconds, for each step

X11Clipboard::X11Clipboard(const X11Display& x11)
    : x11(x11),
      display(x11.display),
      window(XCreateSimpleWindow(display, x11.root, 0, 0, 1, 1, 0, 0, 0)),
      clipboard(x11.GetAtom("CLIPBOARD")),
      property(x11.GetAtom("MORVELANT_DATA")),
      text(x11.GetAtom("UTF8_STRING")),
      targets(x11.GetAtom("TARGETS")),
      pieces(x11.GetAtom("INCR")) {
    XSelectInput(display, window, PropertyChangeMask);
}

void X11Clipboard::Own() {
    XSetSelectionOwner(display, clipboard, window, CurrentTime);
    is_owned = XGetSelectionOwner(display, clipboard) == window;
}

// ---- Giving

void X11Clipboard::SendPiece(Delivery& delivery) {
    const size_t size = std::min(delivery.data.size() - delivery.sent, PieceSize);
    XChangeProperty(display, delivery.to, delivery.property, delivery.type, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(delivery.data.data()) + delivery.sent,
                    static_cast<int>(size));
    delivery.sent += size;
}

bool X11Clipboard::Deliver(Window to, Atom to_property, Atom target) {
    const std::vector<std::string> names = GetClipboardNames();
    if (target == targets) {
        std::vector<Atom> atoms = {targets};
        for (const std::string& name : names) atoms.push_back(x11.GetAtom(name.c_str()));
        XChangeProperty(display, to, to_property, XA_ATOM, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(atoms.data()), static_cast<int>(atoms.size()));
        return true;
    }
    const auto name = std::find_if(names.begin(), names.end(),
                                   [&](const std::string& known) { return x11.GetAtom(known.c_str()) == target; });
    if (name == names.end()) return false;
    Delivery delivery{to, to_property, target, GetClipboardBytes(*name), 0};
    if (delivery.data.size() <= PieceSize) return SendPiece(delivery), true;
    // The other side deletes each piece when it has it, and then gets the next. An empty one is the end.
    const long size = static_cast<long>(delivery.data.size());
    XSelectInput(display, to, PropertyChangeMask);
    XChangeProperty(display, to, to_property, pieces, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(&size), 1);
    deliveries.push_back(std::move(delivery));
    return true;
}

bool X11Clipboard::Handle(const XEvent& event) {
    if (event.type == PropertyNotify) {
        const XPropertyEvent& change = event.xproperty;
        const auto delivery = std::find_if(deliveries.begin(), deliveries.end(), [&](const Delivery& known) {
            return known.to == change.window && known.property == change.atom;
        });
        if (delivery != deliveries.end() && change.state == PropertyDelete) {
            const bool done = delivery->sent == delivery->data.size();
            SendPiece(*delivery);
            if (done) {
                if (delivery->to != window) XSelectInput(display, delivery->to, 0);
                deliveries.erase(delivery);
            }
        }
        return true;
    }
    if (event.xany.window != window) return false;
    if (event.type == SelectionClear) is_owned = false;
    if (event.type != SelectionRequest) return true;
    const XSelectionRequestEvent& request = event.xselectionrequest;
    // Old programs name no property.
    const Atom to_property = request.property ? request.property : request.target;
    XEvent answer{};
    answer.xselection = {SelectionNotify,
                         0,
                         True,
                         display,
                         request.requestor,
                         request.selection,
                         request.target,
                         Deliver(request.requestor, to_property, request.target) ? to_property : None,
                         request.time};
    XSendEvent(display, request.requestor, False, 0, &answer);
    return true;
}

// ---- Taking

/// False when nothing came in time.
bool X11Clipboard::WaitFor(int type, XEvent& event) {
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
    return {};
}
