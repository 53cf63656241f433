#include "platform/screen/x11_display.h"

#include "platform/screen/x11_errors.h"

#include <algorithm>

#include <unistd.h>

std::unique_ptr<X11Display> X11Display::Open() {
    Display* const display = OpenDisplay();
    if (!display) return nullptr;
    XVisualInfo wanted{};
    wanted.screen = DefaultScreen(display);
    wanted.depth = 24;
    wanted.c_class = TrueColor;
    wanted.red_mask = 0xFF0000;
    wanted.green_mask = 0xFF00;
    wanted.blue_mask = 0xFF;
    int count = 0;
    XVisualInfo* const found = XGetVisualInfo(display,
                                              VisualScreenMask | VisualDepthMask | VisualClassMask | VisualRedMaskMask |
                                                  VisualGreenMaskMask | VisualBlueMaskMask,
                                              &wanted, &count);
    if (!found) {
        bool lost;
        SurviveErrors(display, lost);
        XCloseDisplay(display);
        ForgetErrors(display);
        return nullptr;
    }
    // The display's own, when it is among them: what takes pictures of screens does best with that.
    const VisualID usual = XVisualIDFromVisual(DefaultVisual(display, wanted.screen));
    const XVisualInfo* const best =
        std::find_if(found, found + count, [=](const XVisualInfo& info) { return info.visualid == usual; });
    std::unique_ptr<X11Display> made(new X11Display(display, best == found + count ? *found : *best));
    XFree(found);
    return made;
}

X11Display::X11Display(Display* display, const XVisualInfo& visual)
    : display(display),
      root(DefaultRootWindow(display)),
      visual(visual),
      colors(visual.visual == DefaultVisual(display, visual.screen)
                 ? DefaultColormap(display, visual.screen)
                 : XCreateColormap(display, root, visual.visual, AllocNone)) {
    SurviveErrors(display, lost);
    // Windows are shown, moved and drawn on outside of our loops, too. Nothing waits for the next one.
    XSetAfterFunction(display, XFlush);
}

X11Display::~X11Display() {
    // Where an extension was being asked for when the display went, Xlib falls over what it has kept of that.
    if (lost)
        close(ConnectionNumber(display));
    else
        XCloseDisplay(display);
    ForgetErrors(display);
}
