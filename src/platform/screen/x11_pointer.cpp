/*
 * Turns pointer shapes into X cursors and keeps each one for the next time. Get takes a glyph of
 * the cursor font for the system shapes in the table, and otherwise has Make build a cursor in
 * black and white from the picture. A shape with neither becomes a single transparent pixel, which
 * shows nothing.
 */
#include "platform/screen/x11_pointer.h"

#include <X11/cursorfont.h>

#include <algorithm>

struct SystemPointer {
    int id;
    unsigned glyph;
};
static const SystemPointer SystemPointers[] = {
    {IDC_ARROW, XC_left_ptr}, {IDC_IBEAM, XC_xterm}, {IDC_WAIT, XC_watch}, {IDC_CROSS, XC_crosshair},
    {IDC_SIZEALL, XC_fleur},  {IDC_NO, XC_X_cursor}, {IDC_HAND, XC_hand2}, {IDC_HELP, XC_question_arrow},
};

Cursor X11Pointers::Get(const PointerShape& shape) {
    // The key holds the address of the pixels, not their content. Assigning through the reference
    // stores the new cursor.
    Cursor& cursor = made[{shape.system, shape.picture.pixels}];
    if (cursor) return cursor;
    const auto system = std::find_if(std::begin(SystemPointers), std::end(SystemPointers),
                                     [&](const SystemPointer& known) { return known.id == shape.system; });
    if (system != std::end(SystemPointers)) return cursor = XCreateFontCursor(x11.display, system->glyph);
    static constexpr uint32_t nothing = 0;
    return cursor = shape.picture.pixels ? Make(shape.picture, shape.hot) : Make({&nothing, 1, 1, 1}, {});
}

/// Black and white are all that every display can do.
Cursor X11Pointers::Make(const WindowPicture& picture, POINT hot) const {
    const int bytes = (picture.width + 7) / 8;
    std::vector<char> black(size_t(bytes) * picture.height), shown(black.size());
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const uint32_t pixel = picture.pixels[ptrdiff_t{y} * picture.stride + x];
            // The lowest bit is the leftmost pixel: x = 10 sets the value 4 in the second byte of
            // its row.
            const char bit = static_cast<char>(1 << x % 8);
            if (pixel >> 24 < 128) continue;
            shown[size_t(y) * bytes + x / 8] |= bit;
            // Green alone decides on the brightness: 127 becomes black, 128 white.
            if ((pixel >> 8 & 255) < 128) black[size_t(y) * bytes + x / 8] |= bit;
        }
    const auto make = [&](const std::vector<char>& bits) {
        return XCreateBitmapFromData(x11.display, x11.root, bits.data(), picture.width, picture.height);
    };
    const Pixmap source = make(black), mask = make(shown);
    XColor dark{}, light{};
    light.red = light.green = light.blue = 0xFFFF;
    // Set bits of the source take the first colour, and the mask decides which pixels show at all.
    const Cursor cursor = XCreatePixmapCursor(x11.display, source, mask, &dark, &light, hot.x, hot.y);
    XFreePixmap(x11.display, source);
    XFreePixmap(x11.display, mask);
    return cursor;
}
