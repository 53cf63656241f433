// x11_clipboard.h: hands what was copied to other programs, and takes what they have.
#pragma once

#include "platform/screen/x11_offer.h"

class X11Clipboard {
public:
    explicit X11Clipboard(const X11Display& x11);
    ~X11Clipboard() { XDestroyWindow(display, window); }
    X11Clipboard(const X11Clipboard&) = delete;

    /// Others ask us from now on, until somebody else copies.
    void Own();
    bool IsOwned() const { return offer && XGetSelectionOwner(display, clipboard) == offer->GetWindow(); }
    /// What another program has in this form. Waits for it, but not for one that has stopped answering.
    std::optional<std::string> Read(const std::string& name);

    /// True for what concerns the clipboard only.
    bool Handle(const XEvent& event) const { return event.xany.window == window; }

private:
    const X11Display& x11;
    Display* const display;
    const Window window;
    const Atom clipboard, property, pieces;
    std::unique_ptr<X11Offer> offer;  ///< from the first copy on

    bool WaitFor(int type, XEvent& event);
    std::string TakeProperty(Atom* type);
};
