/*
 * Opens the X display that the environment names and keeps the connection together with its root
 * window, a 24-bit true colour visual and a colormap for that visual; Open gives null when there
 * is no display or no such visual.
 */
#include "platform/x11_display.h"

#include "platform/x11_errors.h"

std::unique_ptr<X11Display> X11Display::Open() {
    Display* const display = XOpenDisplay(nullptr);
    if (!display) return nullptr;
    XVisualInfo wanted{};
    wanted.screen = DefaultScreen(display);
    wanted.depth = 24;
    wanted.c_class = TrueColor;
    // Pixels have to be laid out as 0xRRGGBB.
    wanted.red_mask = 0xFF0000;
    wanted.green_mask = 0xFF00;
    wanted.blue_mask = 0xFF;
    int count = 0;
    XVisualInfo* const found = XGetVisualInfo(display,
                                              VisualScreenMask | VisualDepthMask | VisualClassMask | VisualRedMaskMask |
                                                  VisualGreenMaskMask | VisualBlueMaskMask,
                                              &wanted, &count);
    if (!found) {
        XCloseDisplay(display);
        return nullptr;
    }
    std::unique_ptr<X11Display> made(new X11Display(display, *found));
    XFree(found);
    return made;
}

X11Display::X11Display(Display* display, const XVisualInfo& visual)
    : display(display),
      root(DefaultRootWindow(display)),
      visual(visual),
      colors(XCreateColormap(display, root, visual.visual, AllocNone)) {
    SurviveErrors(display, lost);
    // Windows are shown, moved and drawn on outside of our loops, too. Nothing waits for the next one.
    XSetAfterFunction(display, XFlush);
}

X11Display::~X11Display() {
    // Closing still syncs with the server, so errors of earlier requests can arrive here; the
    // display is forgotten only afterwards.
    XCloseDisplay(display);
    ForgetErrors(display);
}
