// paint.cpp: how a view is painted: the background or the paper, the drawing, and the grid over it.
#include "view/paint.h"

#include "database/drawing.h"
#include "database/view.h"
#include "display/markers.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/options.h"

#include <cmath>

/* Colours. */

uint32_t CDorvaView::GetScreenColor(uint32_t QmDrawingHeader::*own, uint32_t KwOptions::*common) const {
    // The drawing's own colours come first; a view without a header takes the common ones of the
    // options.
    return header ? header->*own : (*Options).*common;
}

// Each row holds the model colour and the paper colour of one role, with the drawing's field
// beside the option that stands in for it. The rows must keep the order of the role numbers, since
// role - 1 picks the row.
uint32_t CDorvaView::GetColor(int32_t role, bool paper) const {
    using H = QmDrawingHeader;
    using O = KwOptions;
    static constexpr struct {
        uint32_t H::*own;
        uint32_t O::*common;
    } colors[][2] = {{{&H::back_model, &O::color_back_model}, {&H::paper, &O::color_paper}},
                     {{&H::cursor_model, &O::color_cursor_model}, {&H::cursor_paper, &O::color_cursor_paper}},
                     {{&H::fore_model, &O::color_fore_model}, {&H::fore_paper, &O::color_fore_paper}}};
    // Anything outside the table gives 0, which keeps the index below within its rows.
    if (role < ColorBackground || role > ColorForeground) return 0;
    // The condition becomes index 0 or 1. A layout takes the paper column whatever the caller
    // passes, so `paper` matters only for a view that is no layout.
    const auto& [own, common] = colors[role - 1][paper || IsLayout()];
    return GetScreenColor(own, common);
}

// In a layout this is what surrounds the sheet, while GetColor(ColorBackground) gives the colour
// of the sheet itself.
uint32_t CDorvaView::GetBackColor() const {
    return IsLayout() ? GetScreenColor(&QmDrawingHeader::back_paper, &KwOptions::color_back_paper)
                      : GetColor(ColorBackground);
}

KwColor ViewGetForeground(const QmDbView& view) { return view.GetColor(ColorForeground); }

/* Painting. */

/// Everything that drawing takes from the options and from the drawing.
static DispDrawSettings GetDrawSettings(const CDorvaView& view) {
    const KwOptions& options = *Options;
    // The header and the options both hold units, and the cast gives the two branches one type to
    // refer to. A view without a header so takes its point style from the options.
    const KwUnits& units = view.header ? static_cast<const KwUnits&>(*view.header) : options;
    return {
        .tiny_as_pixel = options.pixel_entities,
        .low_resolution_pan = options.pan_low_resolution,
        .point_mode = units.pdmode,
        .point_size = units.pdsize,
        .foreground = view.GetColor(ColorForeground),
        .background = view.GetColor(ColorBackground),
        .highlight = {options.select_pen_style, options.select_pen_size, options.select_pen_color},
        .drag = {options.drag_pen_style, options.drag_pen_size, options.drag_pen_color},
        .glyph_box_size = options.char_box_size,
        .glyph_fill_size = options.char_fill_size,
        .show_lineweights = view.show_lineweights,
        .pan_fills = options.pan_filling,
        .pan_hatches = options.pan_hatch,
        .pan_wide_lines = options.pan_pline_width,
        .pan_lineweights = options.pan_lineweight,
        .pan_linetypes = options.pan_linetype,
        .pan_glyph_fills = options.pan_fill_chars,
        .pan_glyph_boxes = options.pan_rect_chars,
    };
}

CDispDrawParams CDorvaView::GetDrawing(HDC dc) const {
    const RECT pixels = GetPixelRect();
    CDispDrawParams drawing;
    drawing.dc = dc;
    // The right and bottom of a RECT lie one past the last pixel, while the drawing wants the last
    // pixel itself: 0 to 800 becomes 0 to 799.
    drawing.pixels = {pixels.left, pixels.top, pixels.right - 1, pixels.bottom - 1};
    drawing.center = visible_box.GetCenter();
    drawing.units_per_pixel = units_per_pixel;
    drawing.settings = GetDrawSettings(*this);
    return drawing;
}

// The order makes the layers: background, sheet, drawing, grid, base point. When the list gives
// up, the answer is false, and neither the grid nor the host's second call follows.
bool CDorvaView::Paint(const QmPaintCtx& request) {
    const HDC dc = request.dc;
    const RECT pixels = GetPixelRect();
    if (!request.print) {
        const HGDIOBJ background = CreateSolidBrush(GetBackColor());
        FillRect(dc, &pixels, background);
        DeleteObject(background);
        if (IsLayout()) DrawPaper(dc);
    }
    // Stage 0 comes before the drawing and stage 1 after all of it. A request without a view, as
    // printing makes it, tells the host nothing.
    const auto tell_host = [&](int32_t stage) {
        if (request.view)
            HostEvents.Paint.Fire(request.window, KwToHandle(request.view), stage, dc, pixels.left, pixels.top,
                                  pixels.right - 1, pixels.bottom - 1);
    };
    tell_host(0);

    // The host may have changed the drawing or painted another view.
    if (request.view) request.view->Refresh();
    // Viewports show what the first view has.
    if (IsLayout() && this->drawing) this->drawing->views->GetFirst()->Refresh();
    // Or it looks elsewhere now.
    if (request.view) UpdateTransform();
    // Gathered only now, because the host's call and the refreshing above may have changed the
    // centre, the scale or the colours.
    CDispDrawParams drawing = GetDrawing(dc);
    // Paper takes the paper foreground even when the view is no layout, since no background was
    // filled in that the model colour would suit.
    if (request.print) {
        drawing.print = {request.print->scale_lineweights, request.print->scale, request.print->all_black};
        drawing.settings.foreground = GetColor(ColorForeground, true);
    }
    drawing.window = request.input;
    drawing.pan = request.pan;
    drawing.aside = !request.window;
    if (!list.Draw(drawing)) return false;

    if (!request.print && grid_on) DrawGrid(dc);
    if (!request.print && show_block_base) DrawBasePoint(dc);
    tell_host(1);
    return true;
}

/// The sheet of a layout, and its shadow.
void CDorvaView::DrawPaper(HDC dc) const {
    const CGeRect paper = ViewGetPaperBox(*page);
    const auto fill = [&](CGeRect box, uint32_t border, uint32_t inside) {
        const POINT a = PointToPixel(box.GetLowerLeft()), b = PointToPixel(box.GetUpperRight());
        const POINT corners[] = {a, {a.x, b.y}, b, {b.x, a.y}};
        const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, border)), brush(dc, CreateSolidBrush(inside));
        Polygon(dc, corners, 4);
    };
    CGeRect shadow = paper;
    // The shadow lies a 125th of the longer side to the right and below: for a sheet of 297 by 210
    // that is 297 / 125 = 2.376 units. It is filled first, so that the sheet covers all but its
    // edge.
    const double away = std::max(paper.GetWidth(), paper.GetHeight()) / 125;
    shadow.Offset(away, -away);
    const uint32_t dark = GetScreenColor(&QmDrawingHeader::paper_shadow, &KwOptions::color_paper_shadow);
    fill(shadow, dark, dark);
    fill(paper, RGB(96, 96, 96), GetScreenColor(&QmDrawingHeader::paper, &KwOptions::color_paper));
}

/// Of a block that is being edited.
void CDorvaView::DrawBasePoint(HDC dc) const {
    const POINT at = PointToPixel(block_base);
    {
        // The block puts the red pen away before the next one is selected, so that the squares
        // come out in the foreground colour over the red cross.
        const QmPaintTool red(dc, CreatePen(PS_SOLID, 1, RGB(255, 0, 0)));
        DispDrawPlusMarker(10, dc, at.x, at.y);
    }
    const QmPaintTool pen(dc, CreatePen(PS_SOLID, 1, GetColor(ColorForeground)));
    DispDrawSquareMarker(3, dc, at.x, at.y, false);
    DispDrawSquareMarker(0, dc, at.x, at.y, false);
}

// Draws dots where grid lines would cross, as far as they are in sight. Which points appear
// depends on how far apart they come out in pixels.
void CDorvaView::DrawGrid(HDC dc) const {
    CGeRect area = visible_box;
    if (IsLayout()) {
        const CGeRect paper = ViewGetPaperBox(*page);
        if (!area.Overlaps(paper)) return;
        // What the view shows and the sheet have in common; outside the paper a layout has no
        // grid.
        area = CGeRect(std::max(area.xmin, paper.xmin), std::max(area.ymin, paper.ymin),
                       std::min(area.xmax, paper.xmax), std::min(area.ymax, paper.ymax));
    }
    const CDispTransform view = GetTransform();
    const auto for_each_point = [&](const CGePoint& step, auto draw) {
        // Numbers can be so large that one more is the same: there the loops end.
        const auto first = [](double from, double origin, double step) {
            // The number of the first grid line at or after the edge: with origin 0, step 10 and
            // an edge at 23 it is ceil(2.3) = 3, so the line at 30.
            const double i = std::ceil((from - origin) / step);
            // So far out that one step more is the same place there is no grid.
            return origin + (i + 1) * step > origin + i * step ? i : HUGE_VAL;
        };
        // A start of HUGE_VAL fails the condition at once, as infinity plus one is no greater.
        // Each place is reckoned from the origin and not from the place before, so rounding errors
        // don't add up.
        for (double i = first(area.xmin, grid_origin.x, step.x); i + 1 > i; ++i) {
            const double x = grid_origin.x + i * step.x;
            // Written with a negation so that a value that is not a number ends the loop too.
            if (!(x <= area.xmax)) break;
            for (double j = first(area.ymin, grid_origin.y, step.y); j + 1 > j; ++j) {
                const double y = grid_origin.y + j * step.y;
                if (!(y <= area.ymax)) break;
                draw(view.ToPixel({x, y}));
            }
        }
    };
    // Black under this mode is the reverse of what is there, so that the grid shows on any colour.
    const int old_mode = SetROP2(dc, R2_NOTXORPEN);
    const auto dot = [=](POINT p) { SetPixelV(dc, p.x, p.y, 0); };
    // The step of the bold points, in drawing units: a grid step of 10 with a bold step of 5 puts
    // them 50 apart.
    const CGePoint bold(grid_step.x * bold_step_x, grid_step.y * bold_step_y);
    // The narrower step must take up at least 20 pixels. At 0.5 units per pixel that is 10 units.
    // This also bounds the number of points, however far the user zooms out.
    const auto is_wide_enough = [&](const CGePoint& step) { return std::min(step.x, step.y) >= 20 * units_per_pixel; };
    if (is_wide_enough(grid_step)) {
        for_each_point(grid_step, dot);
        // Only the four neighbours are drawn, which makes a small cross with the dot of the first
        // pass. A second dot in the middle would reverse that one back.
        for_each_point(bold, [=](POINT p) {
            for (const POINT beside :
                 {POINT{p.x - 1, p.y}, POINT{p.x + 1, p.y}, POINT{p.x, p.y - 1}, POINT{p.x, p.y + 1}})
                dot(beside);
        });
    } else if (is_wide_enough(bold)) {
        // Too dense for the full grid, so the bold points stand alone, as single dots.
        for_each_point(bold, dot);
    }
    // The device context belongs to the caller, and whatever is drawn next must not be reversed.
    SetROP2(dc, old_mode);
}
