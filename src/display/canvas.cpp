/*
 * Prepares one pass of drawing: from a request it works out the transform between world and
 * pixels, the box of the world that is in sight, and a wider box for the marks of points.
 * DrawModel goes the other way and makes a request for a model seen through a viewport. It sets
 * the flag and the paper's rectangle by which FindVisibleBox then cuts the view down to what
 * shows.
 */
#include "display/canvas.h"

#include "display/list.h"
#include "display/point.h"
#include "platform/graphics/gdi.h"

static CDispTransform GetTransform(const CDispDrawParams& request) {
    return CDispTransform::FromMiddle(request.pixels, request.center, request.units_per_pixel, request.rotation);
}

static CGeRect FindVisibleBox(const CDispDrawParams& request) {
    const RECT &all = request.pixels, &paper = request.paper_pixels;
    if (request.inside_viewport) {
        // Of a viewport that is larger than the picture only a part is in sight. The margin keeps what is only a pixel
        // large from being cut in two.
        constexpr int margin = 3;
        // A viewport from -500 to 2000 on paper from 0 to 800 is cut to -3 and 803.
        const LONG left = std::max(all.left, paper.left - margin), right = std::min(all.right, paper.right + margin);
        const LONG top = std::max(all.top, paper.top - margin), bottom = std::min(all.bottom, paper.bottom + margin);
        if (left != all.left || right != all.right || top != all.top || bottom != all.bottom) {
            const CDispTransform view = GetTransform(request);
            CGeRect part(view.ToWorld({left, top}), view.ToWorld({right, bottom}));
            // In a turned view two opposite corners do not span the whole box, so the other two
            // are added.
            part.AddPoint(view.ToWorld({right, top}));
            part.AddPoint(view.ToWorld({left, bottom}));
            return part;
        }
    }
    CGeRect box;
    // The last pixel counts as well: from 0 to 799 there are 800.
    box.SetCenterSize(request.center, (all.right - all.left + 1.0) * request.units_per_pixel,
                      (all.bottom - all.top + 1.0) * request.units_per_pixel);
    if (request.rotation == 0) return box;
    CGePoint corners[4];
    box.GetCorners(corners);
    // Begins as a point in the middle and grows to hold each turned corner, which gives the
    // upright box around the turned picture.
    box = CGeRect(request.center, request.center);
    for (const CGePoint& corner : corners) box.AddPoint(GeRotatedPoint(request.center, corner, -request.rotation));
    return box;
}

static CGeRect GetReach(const CDispDrawParams& request, const CGeRect& visible) {
    // Half a mark in units of the world: 20 pixels at 0.5 units each give 5.
    const double half = DispGetMarkPixels(request.settings.point_size, request) * request.units_per_pixel / 2;
    return {visible.xmin - half, visible.ymin - half, visible.xmax + half, visible.ymax + half};
}

// The base comes first, because `reach` is made from its visible box. The request is kept by
// reference and must outlive the canvas. For printing, a device with 600 dots per inch gives a
// `screen_pixel` of 6.25.
CDispCanvas::CDispCanvas(const CDispDrawParams& request)
    : CDispStrokes(request.dc, GetTransform(request), FindVisibleBox(request)),
      request(request),
      settings(request.settings),
      pass(request.pass),
      reach(GetReach(request, GetVisibleBox())),
      screen_pixel(request.print ? GetDeviceCaps(request.dc, LOGPIXELSY) / 96.0 : 1) {}

void CDispCanvas::PaintPath(bool outline) const {
    EndPath(dc);
    // In passes other than the normal one the edge is drawn even if `outline` is false.
    if (outline || pass != DispPass::Normal)
        StrokeAndFillPath(dc);
    else
        FillPath(dc);
}

void CDispCanvas::DrawModel(CDispList& model, const RECT& frame, const CGePoint& center, double scale,
                            double twist) const {
    const RECT& paper = request.pixels;
    // A frame wholly beside the paper is skipped; one that only touches its edge is still drawn.
    if (frame.left > paper.right || frame.right < paper.left || frame.top > paper.bottom || frame.bottom < paper.top)
        return;
    // It looks and is printed like the paper around it.
    CDispDrawParams inside = request;
    inside.window = nullptr;
    inside.pixels = frame;
    inside.center = center;
    // Units of the model for one pixel: at 50 to one unit of paper, and 0.1 units of paper to a
    // pixel, this is 5.
    inside.units_per_pixel = scale * GetUnitsPerPixel();
    inside.rotation = twist;
    inside.inside_viewport = inside.clip = true;
    inside.fill_background = false;
    inside.pass = DispPass::Normal;
    inside.paper_units_per_pixel = GetUnitsPerPixel();
    inside.paper_pixels = paper;
    model.Draw(inside);
}
