// x11_pixels.h: brings pixels to X11 windows.
#pragma once

#include "platform/screen/x11_display.h"

#include <X11/extensions/XShm.h>

/// Through memory that the display shares with us, or through the connection when it is on another machine.
class X11Pixels {
public:
    explicit X11Pixels(X11Display& x11);
    ~X11Pixels();
    X11Pixels(const X11Pixels&) = delete;

    /// The pixels may change as soon as this returns.
    void Put(Window window, const WindowPicture& picture, const RECT& area);

private:
    X11Display& x11;
    const GC context;
    bool can_share;
    XShmSegmentInfo shared{};
    size_t size = 0;  ///< of the shared memory

    bool Share(size_t bytes);
    void EndSharing();
    XImage Describe(int width, int height, int stride, const void* pixels) const;
};
