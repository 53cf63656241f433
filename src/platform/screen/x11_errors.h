// x11_errors.h: what happens when an X11 display refuses something, or goes away. Xlib alone would end the program.
#pragma once

struct _XDisplay;

/// Null without a display, also when it goes away at this moment.
_XDisplay* OpenDisplay();
/// Refused requests of this connection are only counted: other programs may end their windows at any time. `lost`
/// becomes true when the display goes away; from then on no request does anything.
void SurviveErrors(_XDisplay* display, bool& lost);
/// Before the connection is closed.
void ForgetErrors(_XDisplay* display);
/// How many requests were refused so far.
unsigned CountErrors();
