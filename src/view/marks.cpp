/*
 * Draws with GDI what lies over the picture of a view: snap figures, the corners of the aperture,
 * the selection window, grips and the handles of viewports. Snap figures are kept as lines in half
 * sizes and become pixels when they are drawn, while grips and viewports start from drawing points
 * that the view converts. The aperture box, the plain selection window and the dragged viewport
 * use the pen that the caller has selected; the others bring their own. A background mode that is
 * changed here is set back before the function returns.
 */
#include "view/marks.h"

#include "database/block.h"
#include "database/snap.h"
#include "display/markers.h"
#include "entities/viewport.h"
#include "foundation/options.h"
#include "view/paint.h"
#include "view/window.h"

#include <algorithm>
#include <iterator>

/* Object snap. */

namespace {

using Points = std::vector<CGePoint>;

/// In half sizes; y goes down.
struct Figure {
    // Compared for equality, so a figure is found for a single kind and not for a mask of several.
    uint32_t kind;
    // Each is a polyline of its own. One that ends where it began counts as closed.
    std::vector<Points> lines;
    // The radius, in half sizes too; 0 means no circle.
    double circle = 0;
    /// The exact place is marked.
    bool has_center = false;
};

const std::vector<Figure>& GetFigures() {
    const Points falling = {{-1, -1}, {1, 1}}, rising = {{-1, 1}, {1, -1}};
    // Built on the first call and kept, so the returned reference stays valid.
    static const std::vector<Figure> figures = {
        {SnapNode, {falling, rising}, 0.9},
        {SnapEnd, {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}}}, 0, true},
        {SnapMid, {{{0, -1}, {-1, 1}, {1, 1}, {0, -1}}}, 0, true},
        {SnapCenter, {}, 1, true},
        {SnapNear, {{{-1, -1}, {1, -1}, {-1, 1}, {1, 1}, {-1, -1}}}},
        {SnapIntersection, {falling, rising}},
        {SnapPerpendicular, {{{-1, -1}, {-1, 1}, {1, 1}}, {{-1, 0}, {0, 0}, {0, 1}}}},
        {SnapTangent, {{{-1, -1}, {1, -1}}}, 1, true},
        {SnapQuadrant, {{{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {-1, 0}}}, 0, true},
        {SnapInsert,
         {{{-1, -1}, {0.2, -1}, {0.2, -0.2}, {1, -0.2}, {1, 1}, {-0.2, 1}, {-0.2, 0.2}, {-1, 0.2}, {-1, -1}}}},
    };
    return figures;
}

// A polygon of 16 sides, given as 17 points because the last comes round to the first.
Points GetCircle(double radius) {
    constexpr int sides = 16;
    Points points;
    for (int i = 0; i <= sides; ++i) points.push_back(GeDirFromAngle(i * TwoPi / sides) * radius);
    return points;
}

// The casts cut toward zero, which keeps a figure even on both sides of its middle: 0.9 at size 5
// gives 4 pixels either way. The line must not be empty, and an open one needs two points.
void DrawFigureLine(HDC dc, POINT at, int32_t size, const Points& line) {
    std::vector<POINT> pixels;
    for (const CGePoint& point : line)
        pixels.push_back({at.x + static_cast<LONG>(point.x * size), at.y + static_cast<LONG>(point.y * size)});
    // An open line leaves out its last pixel.
    if (line.front() != line.back()) {
        // GDI's Polyline does not draw the end point, so that point is pushed one pixel further in
        // the direction of the last segment: a line from (0, 0) to (5, -5) then ends at (6, -6).
        const POINT before = pixels[pixels.size() - 2];
        POINT& last = pixels.back();
        last.x += last.x > before.x ? 1 : last.x < before.x ? -1 : 0;
        last.y += last.y > before.y ? 1 : last.y < before.y ? -1 : 0;
    }
    Polyline(dc, pixels.data(), static_cast<int>(pixels.size()));
}

}  // namespace

void ViewDrawSnapMarker(HDC dc, POINT at, uint32_t kind, int32_t size, COLORREF color, bool outline) {
    const auto& figures = GetFigures();
    const auto figure = std::find_if(figures.begin(), figures.end(), [=](auto& known) { return known.kind == kind; });
    if (figure == figures.end()) return;
    {
        // The braces end the use of this pen before the thin one for the centre is made.
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, outline ? 1 : 2, outline ? RGB(0, 0, 0) : color));
        for (const Points& line : figure->lines) DrawFigureLine(dc, at, size, line);
        if (figure->circle > 0) DrawFigureLine(dc, at, size, GetCircle(figure->circle));
    }
    if (!figure->has_center || outline) return;
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, color));
    DispDrawPlusMarker(1, dc, at.x, at.y);
}

void ViewDrawApertureBox(HDC dc, POINT at, int32_t half) {
    for (const int32_t x : {-1, 1})
        for (const int32_t y : {-1, 1}) {
            const POINT corner{at.x + x * half, at.y + y * half};
            // Both arms run 3 pixels inward from the corner: with the middle at x = 100 and a half
            // size of 10, the right corner is at 110 and its arm reaches 107.
            const POINT line[] = {{corner.x - x * 3, corner.y}, corner, {corner.x, corner.y - y * 3}};
            Polyline(dc, line, 3);
        }
}

/* Selecting. */

void ViewDrawSelectionWindow(HDC dc, const RECT& box, bool crossing, COLORREF color) {
    constexpr BYTE opacity = 61;
    // Leaves the outline untinted: from left 0 to right 10 the tint starts at 1 and is 9 wide. The
    // box has to be in order, since reversed sides give negative sizes and no tint.
    const int width = box.right - box.left - 1, height = box.bottom - box.top - 1;
    if (width > 2 && height > 2) {
        // One pixel of colour is enough, as AlphaBlend stretches it over the whole area. An
        // opacity of 61 out of 255 lets about three quarters of the picture through.
        const HDC tint = CreateCompatibleDC(dc);
        const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, 1, 1), before = SelectObject(tint, bitmap);
        SetPixelV(tint, 0, 0, crossing ? RGB(0, 255, 63) : RGB(0, 127, 255));
        AlphaBlend(dc, box.left + 1, box.top + 1, width, height, tint, 0, 0, 1, 1, {AC_SRC_OVER, 0, opacity, 0});
        // A bitmap has to be out of its DC before it can be deleted.
        SelectObject(tint, before);
        DeleteObject(bitmap);
        DeleteDC(tint);
    }
    if (!crossing) return DispDrawRectOutline(box, dc);
    const int mode = SetBkMode(dc, TRANSPARENT);
    {
        const QmPaintTool pen(dc, CreatePen(PS_DOT, 1, color));
        DispDrawRectOutline(box, dc);
    }
    SetBkMode(dc, mode);
}

/* Grips. */

static void DrawGripLine(HDC dc, POINT from, POINT to, int style, int width) {
    const QmPaintTool pen(dc, CreatePen(style, width, Options->grip_color));
    const POINT line[] = {from, to};
    Polyline(dc, line, 2);
}

/// An arrow that points along the grip's angle.
static void DrawGripArrow(HDC dc, POINT at, double angle) {
    const CGePoint way = GeDirFromAngle(angle);
    const auto get_corner = [&](double along, double aside) {
        // Turns the corner with y going up; the next line flips it for the screen. At an angle of
        // a quarter turn the tip (8, 0) comes to lie 8 pixels above the middle.
        const double right = along * way.x - aside * way.y, up = along * way.y + aside * way.x;
        return POINT{at.x + static_cast<LONG>(std::lround(right)), at.y - static_cast<LONG>(std::lround(up))};
    };
    const POINT corners[] = {get_corner(8, 0), get_corner(-2, 4), get_corner(-2, -4)};
    Polygon(dc, corners, 3);
}

void ViewDrawGrips(const QmWindow& window, HDC dc) {
    // The window must have a view here, and the view a block.
    const QmDbView& view = *window.view;
    const QmSelSet& selection = view.block->selection;
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, RGB(128, 128, 128)));
    // Red ones move with a stretch.
    const QmPaintTool brush(dc,
                            CreateSolidBrush(selection.stretch_windows.empty() ? Options->grip_color : RGB(255, 0, 0)));
    const int mode = SetBkMode(dc, TRANSPARENT);
    CGeRect near = view.visible_box;
    near.Scale(2, true);
    for (const QmGrip& grip : selection.grips) {
        // A grip may be drawn away from the point it stands for, depending on the zoom. The test
        // below looks at the drawn place, so a connecting line may start far outside.
        const CGePoint place = grip.GetDrawPos(view.units_per_pixel);
        if (!near.ContainsPoint(place)) continue;
        const POINT from = view.PointToPixel(grip.point), at = view.PointToPixel(place);
        if (grip.kind == 0) {
            DispDrawSquareMarker(Options->grip_size, dc, at.x, at.y, true);
        } else if (grip.kind == 6) {
            DrawGripArrow(dc, at, grip.angle);
        } else {
            // The line comes first, so that the filled octagon covers its end.
            grip.kind == 1 ? DrawGripLine(dc, from, at, PS_SOLID, 2) : DrawGripLine(dc, from, at, PS_DOT, 1);
            static constexpr POINT octagon[] = {{-3, -1}, {-1, -3}, {1, -3}, {3, -1}, {3, 1}, {1, 3}, {-1, 3}, {-3, 1}};
            POINT corners[std::size(octagon)];
            std::transform(std::begin(octagon), std::end(octagon), corners, [=](POINT p) {
                return POINT{at.x + p.x, at.y + p.y};
            });
            Polygon(dc, corners, std::size(corners));
        }
    }
    SetBkMode(dc, mode);
}

void ViewDrawDraggedViewport(QmWindow& window, HDC dc) {
    if (!window.view) return;
    const QmDbView& view = *window.view;
    QmActVport* const entry = view.block ? view.block->GetHotActVport() : nullptr;
    CGePoint handles[std::size(QmActVport().handles)];
    const CGePoint cursor = view.PixelToPoint(window.pixel);
    // Without a viewport whose handle is being dragged there is nothing to draw. The corners for
    // the cursor's place go into the local array.
    if (!entry || !EntDragHandle(*entry, cursor, handles)) return;
    constexpr int32_t turn = 1;
    constexpr size_t corner = 2;
    // When turning, the line starts at the middle, handle 0; otherwise at the handle that was
    // seized, so hot 3 starts at handle 3.
    view.DrawLine(dc, entry->handles[entry->hot == turn ? 0 : entry->hot], cursor);
    view.DrawPolyline(dc, handles + corner, 4, true);
    // How far the figure reaches is not worked out, so the whole picture counts as drawn on.
    window.touched.AddAll();
}

void ViewDrawActiveViewports(const QmWindow& window, HDC dc) {
    const QmDbView& view = *window.view;
    if (view.IsLayout() || !view.block) return;
    for (const auto& entry : view.block->active_viewports) {
        // The middle, the handle that turns, the corners, and a mark at the upper side.
        constexpr size_t turn = 1, corner = 2, mark = 6;
        POINT at[std::size(entry->handles)];
        std::transform(std::begin(entry->handles), std::end(entry->handles), at,
                       [&](const CGePoint& point) { return view.PointToPixel(point); });
        // The first corner is repeated to close the frame.
        const POINT frame[] = {at[corner], at[corner + 1], at[corner + 2], at[corner + 3], at[corner]};
        const POINT sign[] = {at[mark], at[0], at[turn]};
        {
            const QmPaintTool pen(dc, CreatePen(PS_SOLID, 3, Options->select_pen_color));
            Polyline(dc, frame, std::size(frame));
            Polyline(dc, sign, std::size(sign));
        }
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, RGB(128, 128, 128)));
        const QmPaintTool brush(dc, CreateSolidBrush(Options->grip_color));
        // The squares go over the lines. The loop stops before the mark at the upper side, which
        // has no handle.
        for (size_t i = 0; i < mark; ++i) DispDrawSquareMarker(Options->grip_size, dc, at[i].x, at[i].y, true);
    }
}
