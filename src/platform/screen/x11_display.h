// x11_display.h: the connection to an X11 display, and what all parts of its presenter need of it.
#pragma once

#include "platform/screen/presenter.h"

// These define many plain words as macros: no header of ours may come after them.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

/// A connection of our own: what a host's toolkit does on the same screen stays its affair.
class X11Display {
public:
    /// Null without a display, or when it cannot show our pixels.
    static std::unique_ptr<X11Display> Open();
    ~X11Display();
    X11Display(const X11Display&) = delete;

    Display* const display;
    const Window root;
    /// Pixels 0x00RRGGBB.
    const XVisualInfo visual;
    const Colormap colors;
    bool lost = false;

    Atom GetAtom(const char* name) const { return XInternAtom(display, name, False); }

private:
    X11Display(Display* display, const XVisualInfo& visual);
};
