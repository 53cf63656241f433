/*
 * Draws small figures and box outlines with GDI, and puts a bitmap resource on a device context.
 * The outlines go through one Polyline helper; filled figures use Polygon or Ellipse, which take
 * the brush as well. Nothing here selects a pen or brush, so the caller must do that first.
 */
#include "display/markers.h"

#include "display/dib.h"
#include "platform/system/resources.h"

#include <iterator>

template <size_t N>
static void Draw(HDC dc, const POINT (&points)[N]) {
    Polyline(dc, points, N);
}

/* A line leaves out its last pixel, so most end one farther. */

void DispDrawPlusMarker(int a, HDC dc, int x, int y) {
    Draw(dc, {{x - a, y}, {x + a + 1, y}});
    Draw(dc, {{x, y - a}, {x, y + a + 1}});
}

void DispDrawCrossMarker(int a, HDC dc, int x, int y) {
    Draw(dc, {{x - a, y - a}, {x + a + 1, y + a + 1}});
    // With a = 2 at (10, 10) this runs from (8, 12) towards (13, 7), so (12, 8) is its last pixel.
    Draw(dc, {{x - a, y + a}, {x + a + 1, y - a - 1}});
}

void DispDrawSquareMarker(int a, HDC dc, int x, int y, bool filled) {
    // The first corner comes again to close the polyline. Polygon closes itself and takes only
    // four.
    const POINT corners[] = {{x - a, y - a}, {x + a, y - a}, {x + a, y + a}, {x - a, y + a}, {x - a, y - a}};
    if (a == 0)
        Draw(dc, {{x, y}, {x + 1, y + 1}});
    else if (filled)
        Polygon(dc, corners, 4);
    else
        Draw(dc, corners);
}

// `filled` stands before x and y here, unlike in the square and the circle. Swapped arguments
// would still compile, as bool and int convert to one another.
void DispDrawDiamondMarker(int a, HDC dc, bool filled, int x, int y) {
    const POINT corners[] = {{x - a, y}, {x, y - a}, {x + a, y}, {x, y + a}, {x - a, y}};
    if (filled)
        Polygon(dc, corners, 4);
    else
        Draw(dc, corners);
}

void DispDrawCircleMarker(int a, HDC dc, int x, int y, bool filled) {
    const int left = x - a, top = y - a, right = x + a + 1, bottom = y + a + 1;
    // Arc with the same start and end point draws the whole ellipse without filling it.
    if (filled)
        Ellipse(dc, left, top, right, bottom);
    else
        Arc(dc, left, top, right, bottom, left, top, left, top);
}

void DispDrawRectOutline(const RECT& r, HDC dc) {
    Draw(dc, {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}, {r.left, r.top}});
}

void DispDrawThickRectOutline(const RECT& r, HDC dc) {
    for (int i = -1; i <= 1; ++i) {
        Draw(dc, {{r.left + i, r.bottom}, {r.left + i, r.top}});
        Draw(dc, {{r.right + i, r.bottom}, {r.right + i, r.top}});
        Draw(dc, {{r.left, r.top + i}, {r.right, r.top + i}});
        Draw(dc, {{r.left, r.bottom + i}, {r.right, r.bottom + i}});
    }
}

bool DispDrawResBitmap(int id, HDC dc, int x, int y, int width, int height, COLORREF transparent) {
    const std::string_view file = FindResource("BITMAP", id);
    CKwDib picture;
    if (!picture.LoadFromMemory(file.data(), file.size())) return false;
    if (transparent != NoTransparentColor) {
        picture.transparency = CKwDib::OneColor;
        picture.transparent_color = transparent;
    }
    CKwDibDrawReq request;
    request.dc = dc;
    request.x = x;
    // The request gets the bottom row: y = 10 with a height of 16 gives 25.
    request.y = y + height - 1;
    request.width = static_cast<uint32_t>(width);
    request.height = static_cast<uint32_t>(height);
    return picture.Draw(request);
}
