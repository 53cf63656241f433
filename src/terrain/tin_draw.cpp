// tin_draw.cpp: how a terrain is drawn: its triangles, lines of equal height and points, as far as they are in sight.
#include "database/view.h"
#include "display/canvas.h"
#include "foundation/text.h"
#include "platform/graphics/gdi.h"
#include "terrain/tin_entity.h"

// Adds the whole terrain as one entry, whatever the number of its triangles; what is shown of it
// is chosen later, in Draw, from the switches in look.
void QmDbTIN::Regen(CDorvaView& view, const CGeInsertLink*, bool) { view.list.AddCustom(this, GetRange().plan); }

namespace {

/// A thin pen and a brush, where things are drawn in colours of their own.
class Ink {
public:
    // SaveDC runs before the first SelectObject, so that the destructor can bring back what the
    // context held before.
    Ink(const CDispCanvas& canvas, uint32_t color) : dc(canvas.dc), saved(SaveDC(dc)) {
        SetBkMode(dc, TRANSPARENT);
        LOGFONTW letters{};
        letters.lfHeight = static_cast<LONG>(-12 * canvas.screen_pixel);
        SelectObject(dc, font = CreateFontIndirectW(&letters));
        // In the other passes the pen, brush and text colour already in the context stay in use,
        // and the two handles stay null.
        if (canvas.pass != DispPass::Normal) return;
        const uint32_t shown = canvas.Resolve(color & 0xFFFFFF);
        SelectObject(dc, pen = CreatePen(PS_SOLID, 1, shown));
        SelectObject(dc, brush = CreateSolidBrush(shown));
        SetTextColor(dc, shown);
    }
    // RestoreDC comes first: GDI does not delete a pen or brush that is still selected into a
    // context.
    ~Ink() {
        RestoreDC(dc, saved);
        DeleteObject(font);
        if (pen) DeleteObject(pen);
        if (brush) DeleteObject(brush);
    }
    Ink(const Ink&) = delete;

private:
    // Stands before saved, whose initialiser reads it: members are set in the order they are
    // declared.
    const HDC dc;
    const int saved;
    HGDIOBJ font = nullptr, pen = nullptr, brush = nullptr;
};

/// In drawing units.
double GetScreenPixel(const CDispCanvas& canvas) { return canvas.screen_pixel * canvas.GetUnitsPerPixel(); }

/// So many pixels of the screen beside a point.
void Write(const CDispCanvas& canvas, const CGePoint& point, POINT beside, UINT align, std::u16string_view text) {
    const POINT at = canvas.ToPixel(point);
    const auto to_dots = [&](int pixels) { return static_cast<int>(pixels * canvas.screen_pixel); };
    SetTextAlign(canvas.dc, align);
    TextOutW(canvas.dc, at.x + to_dots(beside.x), at.y + to_dots(beside.y), text.data(), static_cast<int>(text.size()));
}

/// These two are for `ForEach`.
auto Touches(const CGeRect& box) {
    return [box](const CGeRect& other) { return box.Overlaps(other); };
}
/// What is in sight. Where everything in a box falls on one pixel, that is drawn at once.
auto InSight(const CDispCanvas& canvas) {
    return [&canvas](const CGeRect& box) {
        if (!canvas.GetVisibleBox().Overlaps(box)) return false;
        // The longer side decides: with 0.5 units per pixel, a box of 0.1 by 0.6 is passed on, and
        // one of 0.1 by 0.4 becomes a dot.
        if (std::max(box.GetWidth(), box.GetHeight()) >= canvas.GetUnitsPerPixel()) return true;
        canvas.DrawDot(box.GetLowerLeft());
        return false;
    };
}

/// White is the highest place of the terrain, and black the lowest.
void Shade(const CDispCanvas& canvas, const CTinShape& triangle, const CKwTIN::Range& range) {
    TRIVERTEX corners[3];
    for (int i = 0; i < 3; ++i) {
        const POINT at = canvas.ToPixel(triangle.GetCorner(i));
        const double part = (triangle.corners[i].z - range.zmin) / (range.zmax - range.zmin);
        // Between heights 100 and 300, a corner at 150 has part 0.25 and gets grey 16384. On flat
        // ground 0 / 0 is not a number, fails the comparison and gives black.
        const auto grey = static_cast<WORD>(part > 0 ? std::min(part * 65535 + 0.5, 65535.0) : 0);
        corners[i] = {at.x, at.y, grey, grey, grey, 0};
    }
    const GRADIENT_TRIANGLE all{0, 1, 2};
    GradientFill(canvas.dc, corners, 3, &all, 1, GRADIENT_FILL_TRIANGLE);
}

/// Points downhill; the steeper, the longer.
void DrawArrow(const CDispCanvas& canvas, const CTinShape& triangle, const CTinLook& look) {
    const CGePoint slope = triangle.GetSlope();
    // With a slope of 0.75 the divisor is 1.25, so the arrow is 0.6 of vector_scale long; however
    // steep the triangle, it gets no longer than vector_scale.
    const CGePoint way = slope * (-look.vector_scale / GeLength(1, GeLength(slope.x, slope.y)));
    const double length = GeLength(way.x, way.y);
    if (!(length > look.min_vector_pixels * GetScreenPixel(canvas))) return;
    // The tip lies a fifth beyond to: a way of (30, 0) gives the head (6, 0) and the side (0, 1).
    const CGePoint from = triangle.GetMiddle(), to = from + way, head = way * 0.2, side(-head.y / 6, head.x / 6);
    canvas.DrawSegment(from, to);
    const CGePoint corners[] = {to + head, to + side, to - side};
    canvas.FillPolygon(corners, 3);
}

}  // namespace

// Outlines and shading come first, while triangles large enough for a label are gathered; numbers
// and arrows follow in loops of their own, so that no neighbour's shading covers them.
static void DrawTriangles(const CDispCanvas& canvas, const CKwTIN& tin) {
    const CTinLook& look = tin.look;
    const double readable = 30 * GetScreenPixel(canvas);
    const bool shades = look.fill_triangles && canvas.pass == DispPass::Normal && canvas.ShowsFills();
    std::vector<const CTinTrian*> large;
    {
        const Ink ink(canvas, look.triangle_color);
        tin.triangles.ForEach(InSight(canvas), [&](const CTinTrian& t) {
            const CTinShape shape = t.GetShape();
            const CGeRect box = shape.GetBox();
            if (shades) Shade(canvas, shape, tin.GetRange());
            const CGePoint corners[] = {shape.GetCorner(0), shape.GetCorner(1), shape.GetCorner(2)};
            canvas.DrawPolyline(corners, 3, true);
            // The shorter side counts: 100 by 20 screen pixels gets no label, 40 by 31 does.
            if (std::min(box.GetWidth(), box.GetHeight()) > readable) large.push_back(&t);
        });
    }
    if (look.show_triangle_index) {
        const Ink ink(canvas, look.triangle_index_color);
        for (const CTinTrian* t : large)
            Write(canvas, t->GetShape().GetMiddle(), {0, 0}, TA_LEFT, FormatText(u"%d", t->place));
    }
    if (look.show_triangle_vector) {
        const Ink ink(canvas, look.triangle_vector_color);
        for (const CTinTrian* t : large) DrawArrow(canvas, t->GetShape(), look);
    }
}

static void DrawIsolines(const CDispCanvas& canvas, const CKwTIN& tin) {
    if (!(tin.GetRange().zmax > tin.GetRange().zmin)) return;
    const Ink ink(canvas, tin.look.isoline_color);
    std::vector<CTinContour> contours;
    tin.triangles.ForEach(Touches(canvas.GetVisibleBox()), [&](const CTinTrian& t) {
        // TinAddContours appends, so without this the lines of earlier triangles would be drawn
        // again.
        contours.clear();
        TinAddContours(t.GetShape(), tin.look.isoline_step, contours);
        for (const CTinContour& c : contours) canvas.DrawSegment(c.line.start, c.line.end);
    });
}

static void DrawPoints(const CDispCanvas& canvas, const CKwTIN& tin) {
    constexpr uint32_t red = 0x0000FF;
    const CTinLook& look = tin.look;
    const Ink ink(canvas, red);
    // Beyond 0.3 units per screen pixel there are no squares or labels; the callback is empty
    // because InSight draws the dots itself.
    if (GetScreenPixel(canvas) > 0.3) return tin.points.ForEach(InSight(canvas), [](const CTinPoint&) {});
    // A screen_pixel of 1 gives half 1 and a square 3 dots wide, 2 gives half 2 and 5 dots;
    // Rectangle leaves out its right and bottom edges, hence the + 1 below.
    const auto half = static_cast<int>(1.5 * canvas.screen_pixel - 0.5);
    tin.points.ForEach(Touches(canvas.GetVisibleBox()), [&](const CTinPoint& p) {
        const POINT at = canvas.ToPixel(p.InPlan());
        Rectangle(canvas.dc, at.x - half, at.y - half, at.x + half + 1, at.y + half + 1);
        if (look.show_point_index) Write(canvas, p.InPlan(), {4, -1}, TA_BOTTOM, FormatText(u"%d", p.place));
        if (look.show_point_z) Write(canvas, p.InPlan(), {0, 3}, TA_CENTER, FormatText(u"%.3f", p.at.z));
    });
}

// The calls follow the layers: lines of equal height lie over the shading, and points over both.
void QmDbTIN::Draw(const CDispCanvas& canvas) {
    if (look.show_triangles) DrawTriangles(canvas, *this);
    if (look.show_isolines) DrawIsolines(canvas, *this);
    if (look.show_points) DrawPoints(canvas, *this);
}
