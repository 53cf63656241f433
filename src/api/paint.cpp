// paint.cpp: hosts draw over a view, in drawing units, while it is painted or the mouse moves.
#include "view/paint.h"
#include "api/arguments.h"
#include "database/view.h"
#include "display/markers.h"
#include "foundation/lasting.h"
#include "geometry/arc.h"
#include "geometry/circle.h"
#include "view/window.h"

#include "morvelant.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace {

/// Between `qmPaintBegin` and `qmPaintEnd`. The window may be deleted meanwhile: its handle tells.
struct Painting {
    // Null means that no painting is under way, which is how beginning and ending tell whether
    // there is something to end.
    void* window = nullptr;
    HDC dc = nullptr;
    // The background mode that the device context had before, for End to put back.
    int back_mode = 0;
    std::optional<QmPaintTool> pen, brush, font;
    /// Of the next polyline; they outlast a painting.
    std::vector<CGePoint> vertices;

    // The former tool is destroyed before its successor is built on the device context, so there
    // is at most one of a kind at a time.
    void Use(std::optional<QmPaintTool>& tool, HGDIOBJ made) {
        tool.reset();
        tool.emplace(dc, made);
    }
    // The tools go while the device context is still known, and clearing the window last makes
    // GetView answer null from then on. The vertices are left alone.
    void End() {
        pen.reset();
        brush.reset();
        font.reset();
        SetBkMode(dc, back_mode);
        window = dc = nullptr;
    }
};
constinit KwLasting<Painting> painting;

// Only the low byte of each part counts: 256 becomes 0 and -1 becomes 255.
COLORREF GetColor(int32_t red, int32_t green, int32_t blue) {
    return RGB(static_cast<uint8_t>(red), static_cast<uint8_t>(green), static_cast<uint8_t>(blue));
}

/// What is painted on; null outside of a painting.
const QmDbView* GetView() {
    const auto* const window = KwFromHandle<QmWindow>(painting->window, SignWindow);
    return window ? window->view : nullptr;
}

/// Whether a box is to be seen, if only by its edge.
bool Touches(const CGeRect& a, const CGeRect& b) {
    return a.xmin <= b.xmax && b.xmin <= a.xmax && a.ymin <= b.ymax && b.ymin <= a.ymax;
}

// Halves are rounded up, so 2.5 gives 3 and -2.5 gives -2. The clamp comes before the cast,
// because converting a double beyond the range of int32_t is undefined.
int32_t RoundPixels(double pixels) { return static_cast<int32_t>(std::clamp(std::floor(pixels + 0.5), -1e6, 1e6)); }
int32_t ToPixels(double length, const CDorvaView& view) { return RoundPixels(length / view.units_per_pixel); }

/// As many as an outline of that radius needs to look round.
int CountPoints(double radius, double turns, const CDorvaView& view) {
    // The count grows with the square root of the radius in pixels, between 8 and 360. A full
    // circle of 200 pixels gives the root of 1600 and so 40 points, a quarter of it 20; a radius
    // of 4 pixels would give 6 and is raised to 8.
    return static_cast<int>(std::fmax(8, std::fmin(std::sqrt(8 * radius / view.units_per_pixel * turns) + 0.5, 360)));
}

}  // namespace

int32_t qmPaintBegin(void* handle) {
    // A painting that was left open is ended first, so that its tools are released before the
    // device context is replaced.
    if (painting->window) painting->End();
    const auto* const window = KwFromHandle<QmWindow>(handle, SignWindow);
    if (!window || !window->view) return 0;
    // Window and device context must be set before the tools: Use builds them on the device
    // context, and qmPaintSetFont finds its view through the window.
    painting->window = handle;
    painting->dc = window->dc;
    const COLORREF color = window->view->GetColor(ColorForeground);
    painting->Use(painting->pen, CreatePen(PS_SOLID, 1, color));
    painting->Use(painting->brush, CreateSolidBrush(color));
    qmPaintSetFont(u"Arial", 5, 0, 0, 0, 0, 0);
    SetTextColor(painting->dc, color);
    painting->back_mode = SetBkMode(painting->dc, TRANSPARENT);
    return 1;
}

int32_t qmPaintEnd() {
    const bool painted = painting->window;
    if (painted) painting->End();
    return painted;
}

/* Tools. */

int32_t qmPaintSetPen(int32_t style, int32_t width, int32_t red, int32_t green, int32_t blue) {
    if (!GetView()) return 0;
    // Style and width go to Windows as they are, so the width is not in drawing units and does not
    // follow the zoom.
    painting->Use(painting->pen, CreatePen(style, width, GetColor(red, green, blue)));
    return 1;
}

int32_t qmPaintSetBrush(int32_t red, int32_t green, int32_t blue) {
    if (!GetView()) return 0;
    painting->Use(painting->brush, CreateSolidBrush(GetColor(red, green, blue)));
    return 1;
}

int32_t qmPaintSetFont(const char16_t* name, double height, double angle, int32_t bold, int32_t italic,
                       int32_t underline, int32_t strike_out) {
    const QmDbView* const view = GetView();
    // A height above 0 is in drawing units, one below 0 goes to Windows as a character height in
    // pixels. At 0.5 units per pixel, 5 gives 10, while -12 stays -12.
    if (!view || height == 0 || !std::isfinite(height) || !std::isfinite(angle)) return 0;
    // Too small to read is still not the standard size, which 0 would mean.
    const int32_t pixels =
        height > 0 ? std::max(ToPixels(height, *view), 1) : static_cast<int32_t>(std::clamp(height, -1e6, -1.0));
    // Windows wants tenths of a degree: Pi / 2 gives 900.
    const auto tenths = static_cast<int>(std::floor(GeNormalizeAngle(angle) * 1800 / Pi + 0.5));
    painting->Use(painting->font, CreateFontW(pixels, 0, tenths, tenths, bold ? 700 : 400, italic != 0, underline != 0,
                                              strike_out != 0, 1, 0, 0, 0, 0, std::u16string(AsText(name)).c_str()));
    return 1;
}

int32_t qmPaintSetTextColor(int32_t red, int32_t green, int32_t blue) {
    if (!painting->dc) return 0;
    SetTextColor(painting->dc, GetColor(red, green, blue));
    return 1;
}

/* Points and texts. */

int32_t qmPaintPixel(double x, double y, int32_t size, int32_t red, int32_t green, int32_t blue) {
    const QmDbView* const view = GetView();
    if (!view || !view->visible_box.ContainsPoint({x, y})) return 0;
    const POINT at = view->WorldToPixel(x, y);
    const COLORREF color = GetColor(red, green, blue);
    // Of these nine pixels, size 0 sets the middle one, size 1 sets five in the shape of a plus,
    // and size 2 or more sets them all.
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
            // Those beside it from size 1 on, and from 2 on those at the corners.
            if (std::abs(dx) + std::abs(dy) <= size || (!dx && !dy))
                SetPixelV(painting->dc, at.x + dx, at.y + dy, color);
    return 1;
}

int32_t qmPaintPoint(double x, double y, int32_t mode, double size) {
    const QmDbView* const view = GetView();
    if (!view || !view->visible_box.ContainsPoint({x, y}) || !std::isfinite(size)) return 0;
    const POINT at = view->WorldToPixel(x, y);
    const HDC dc = painting->dc;
    // A size below 0 is a percentage of the window's height.
    if (size == 0) size = -2;
    const int32_t reach = size > 0 ? ToPixels(size, *view) : RoundPixels(-size / 100 * view->pixel_height);
    const int32_t half = size > 0 ? reach / 2 : std::max(reach / 2, 1);
    // The mode packs several choices: the low five bits pick a sign, 32 adds a circle, 64 a square
    // and 128 a diamond, and 256 fills these. So 98 is 64 + 32 + 2, a square, a circle and a plus.
    const bool filled = mode & 256;
    if (mode & 64) DispDrawSquareMarker(half, dc, at.x, at.y, filled);
    if (mode & 32) DispDrawCircleMarker(half, dc, at.x, at.y, filled);
    if (mode & 128) DispDrawDiamondMarker(half, dc, filled, at.x, at.y);
    const auto draw_line = [&](int32_t dx, int32_t dy) {
        const POINT ends[] = {at, {at.x + dx, at.y + dy}};
        Polyline(dc, ends, 2);
    };
    // Values without a case, such as 1, draw no sign, but the shapes above are still drawn.
    switch (mode & 31) {
        case 0:
            draw_line(1, 0);
            break;
        case 2:
            DispDrawPlusMarker(reach, dc, at.x, at.y);
            break;
        case 3:
            // Dividing by about the root of 2 keeps the slanted arms near the length of the plus:
            // a reach of 12 becomes 8.
            DispDrawCrossMarker(reach * 1000 / 1414, dc, at.x, at.y);
            break;
        case 4:
            // Pixel rows count downwards, so the minus makes the line go up.
            draw_line(0, -half);
    }
    return 1;
}

int32_t qmPaintText(const char16_t* text, double x, double y, int32_t alignment) {
    const QmDbView* const view = GetView();
    const std::u16string_view shown = AsText(text);
    // The position is not tested against the visible box, since a text can begin outside of it and
    // still reach in.
    if (!view || shown.empty()) return 0;
    const POINT at = view->WorldToPixel(x, y);
    SetTextAlign(painting->dc, static_cast<UINT>(alignment));
    TextOutW(painting->dc, at.x, at.y, shown.data(), static_cast<int>(shown.size()));
    return 1;
}

/* Lines and areas. */

int32_t qmPaintLine(double x1, double y1, double x2, double y2) {
    const QmDbView* const view = GetView();
    if (!view || !Touches(CGeRect(x1, y1, x2, y2), view->visible_box)) return 0;
    view->DrawLine(painting->dc, {x1, y1}, {x2, y2});
    return 1;
}

int32_t qmPaintPlineVer(double x, double y) {
    painting->vertices.push_back({x, y});
    return 1;
}

int32_t qmPaintPline(int32_t closed, int32_t filled, int32_t outlined) {
    constexpr size_t most = 16380;
    // The list is emptied before anything is tested, so the vertices of a refused polyline do not
    // turn up in the next one.
    const std::vector<CGePoint> points = std::exchange(painting->vertices, {});
    const QmDbView* const view = GetView();
    if (!view || points.size() < 3) return 0;
    CGeRect box(points[0], points[0]);
    for (const CGePoint& point : points) box.AddPoint(point);
    if (!Touches(box, view->visible_box)) return 0;

    const HDC dc = painting->dc;
    // Points beyond this number are left out, and what comes before them is still drawn.
    const size_t count = std::min(points.size(), most);
    if (!filled) {
        view->DrawPolyline(dc, points.data(), count, closed);
        return 1;
    }
    std::vector<POINT> pixels;
    for (size_t i = 0; i < count; ++i) pixels.push_back(view->PointToPixel(points[i]));
    // Between these calls Polyline only records the outline. Filling closes an open figure by
    // itself, which is why closed plays no part here.
    BeginPath(dc);
    Polyline(dc, pixels.data(), static_cast<int>(count));
    EndPath(dc);
    outlined ? StrokeAndFillPath(dc) : FillPath(dc);
    return 1;
}

int32_t qmPaintCircle(double x, double y, double radius, int32_t filled, int32_t outlined) {
    const QmDbView* const view = GetView();
    // Written as a negation so that a NaN is refused as well, which radius <= 0 would let through.
    if (!view || !(radius > 0)) return 0;
    CGeCircle circle;
    circle.center = {x, y};
    circle.radius = radius;
    circle.GetPoints(CountPoints(radius, 1, *view), painting->vertices);
    return qmPaintPline(true, filled, outlined);
}

int32_t qmPaintArc(double x, double y, double radius, double start, double sweep) {
    const QmDbView* const view = GetView();
    if (!view || !(radius > 0) || !(std::fabs(sweep) >= 0.0001)) return 0;
    CGeArc arc;
    arc.center = {x, y};
    arc.radius = radius;
    arc.SetStartAngle(start);
    arc.SetSweep(sweep);
    // The share of a full turn is taken without its sign, so a sweep of Pi or -Pi gives 0.5 and
    // the same number of points.
    arc.GetPoints(CountPoints(radius, std::fabs(arc.sweep) / TwoPi, *view), painting->vertices);
    return qmPaintPline(false, false, false);
}

/* On any device context or window. */

int32_t qmTextOut(void* dc, int32_t px, int32_t py, const char16_t* text, int32_t color) {
    const std::u16string_view shown = AsText(text);
    // These settings remain on the host's device context afterwards. With this alignment, py is
    // the baseline of the text and not its top.
    SetTextAlign(dc, TA_BASELINE);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, static_cast<COLORREF>(color));
    return TextOutW(dc, px, py, shown.data(), static_cast<int>(shown.size()));
}

int32_t qmGetClientSize(void* window, int32_t* width, int32_t* height) {
    RECT client{};
    const bool known = GetClientRect(window, &client);
    // A client area begins at (0, 0), so right and bottom are its width and height.
    Put(width, known ? client.right : 0);
    Put(height, known ? client.bottom : 0);
    return known;
}
