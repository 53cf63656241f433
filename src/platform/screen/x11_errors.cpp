#include "platform/screen/x11_errors.h"

#include <X11/Xlibint.h>

#include <csetjmp>
#include <csignal>

static unsigned refused;
static Display* watched;
/// What the rest of the program does about displays that go away.
static XIOErrorHandler others;

static int CountRefused(Display*, XErrorEvent*, xError*) {
    ++refused;
    return False;  // nobody else hears of it
}

static int HandleLoss(Display* display) { return display == watched ? 0 : others(display); }

/// Xlib asks the display for several things before it hands it over, and knows no other way out of there.
Display* OpenDisplay() {
    static std::jmp_buf lost;
    // Else the system ends a program that writes to a display which has just gone. A host's own choice stays.
    if (const auto chosen = std::signal(SIGPIPE, SIG_IGN); chosen != SIG_DFL) std::signal(SIGPIPE, chosen);
    const XIOErrorHandler usual = XSetIOErrorHandler([](Display*) -> int { std::longjmp(lost, true); });
    Display* const display = setjmp(lost) ? nullptr : XOpenDisplay(nullptr);
    XSetIOErrorHandler(usual);
    return display;
}

void SurviveErrors(Display* display, bool& lost) {
    for (int code = 1; code < 256; ++code) XESetWireToError(display, code, CountRefused);
    watched = display;
    others = XSetIOErrorHandler(HandleLoss);
    XSetIOErrorExitHandler(
        display, [](Display*, void* flag) { *static_cast<bool*>(flag) = true; }, &lost);
}

void ForgetErrors(Display* display) {
    if (watched != display) return;
    watched = nullptr;
    const XIOErrorHandler current = XSetIOErrorHandler(others);
    // Somebody came after us, and may still call us.
    if (current != HandleLoss) XSetIOErrorHandler(current);
}

unsigned CountErrors() { return refused; }
