// x11_pointer.h: the shapes of the pointer on an X11 display.
#pragma once

#include "platform/screen/x11_display.h"

#include <map>

class X11Pointers {
public:
    explicit X11Pointers(X11Display& x11) : x11(x11) {}

    /// Each shape is made once.
    Cursor Get(const PointerShape& shape);

private:
    X11Display& x11;
    std::map<std::pair<int, const uint32_t*>, Cursor> made;

    Cursor Make(const WindowPicture& picture, POINT hot) const;
};
