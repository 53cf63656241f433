// x11_clipboard.h: hands what was copied to other programs, and takes what they have.
#pragma once

#include "platform/screen/x11_display.h"

#include <string>

class X11Clipboard {
public:
    explicit X11Clipboard(const X11Display& x11);
    ~X11Clipboard() { XDestroyWindow(display, window); }
    X11Clipboard(const X11Clipboard&) = delete;

    /// Others ask us from now on, until somebody else copies.
    void Own();
    bool IsOwned() const { return is_owned; }
    /// What another program has in this form. Waits for it, but not for one that has stopped answering.
    std::optional<std::string> Read(const std::string& name);

    /// True for what concerns the clipboard only.
    bool Handle(const XEvent& event);

private:
    /// Data on its way to a window that takes it piece by piece.
    struct Delivery {
        Window to;
        Atom property, type;
        std::string data;
        size_t sent;
    };

    const X11Display& x11;
    Display* const display;
    const Window window;
    const Atom clipboard, property, text, targets, pieces;
    bool is_owned = false;
    std::vector<Delivery> deliveries;

    bool WaitFor(int type, XEvent& event);
    std::string TakeProperty(Atom* type);
    bool Deliver(Window to, Atom property, Atom target);
    void SendPiece(Delivery& delivery);
};
