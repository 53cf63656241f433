#include "display/clip.h"
#include "display/list.h"
#include "display/pens.h"
#include "geometry/mitre.h"
#include "platform/clock.h"
#include "platform/device.h"

void CDispDrawParams::Set(HDC to, HWND of, const RECT& rect, const CGeRect& box, bool viewport) {
    dc = to;
    window = of;
    pixels = rect;
    center = box.GetCenter();
    units_per_pixel = box.GetWidth() / (rect.right - rect.left + 1);
    inside_viewport = viewport;
}

void CDispList::SetView(const RECT& rect, const CGePoint& center, double units, double angle) {
    pixels = rect;
    view = CDispTransform(rect, center, units, angle);
    visible.SetCenterSize(center, (rect.right - rect.left + 1.0) * units, (rect.bottom - rect.top + 1.0) * units);
    if (angle == 0) return;
    CGePoint corners[4];
    visible.GetCorners(corners);
    visible = CGeRect(center, center);
    for (const CGePoint& corner : corners) visible.AddPoint(GeRotatedPoint(center, corner, -angle));
}

/* Lines and areas. Ends that lie very far outside the picture are cut off in drawing units: as pixels they would be
 * rounded to somewhere else, and the line would run askew. */

/// Wide pens draw with numbers that end at 8 million.
constexpr double FarPixel = 1 << 21;

static bool IsFar(POINT p) {
    constexpr int32_t far = 1 << 21;
    return p.x > far || p.x < -far || p.y > far || p.y < -far;
}

/// What of the drawing is not far.
static CGeRect GetNearBox(const CDispList& list) {
    CGeRect box;
    const double size = FarPixel * list.GetUnitsPerPixel();
    box.SetCenterSize(list.GetOrigin(), size, size);
    return box;
}

void CDispList::DrawDot(HDC dc, const CGePoint& at) const {
    const POINT pixel = ToPixel(at), one[] = {pixel, {pixel.x + 1, pixel.y + 1}};
    Polyline(dc, one, 2);
}

void CDispList::DrawSegment(HDC dc, const CGePoint& from, const CGePoint& to) const {
    POINT ends[] = {ToPixel(from), ToPixel(to)};
    if (IsFar(ends[0]) || IsFar(ends[1])) {
        CGePoint a = from, b = to;
        if (!DispClipSegment(GetNearBox(*this), a, b)) return;
        ends[0] = ToPixel(a);
        ends[1] = ToPixel(b);
    }
    Polyline(dc, ends, 2);
}

void CDispList::DrawPolyline(HDC dc, const CGePoint* points, size_t count, bool close) const {
    static std::vector<POINT> line;
    line.clear();
    bool far = false;
    for (size_t i = 0; i < count; ++i) {
        line.push_back(ToPixel(points[i]));
        far |= IsFar(line.back());
    }
    if (close && count) line.push_back(line.front());
    if (!far) {
        Polyline(dc, line.data(), static_cast<int>(line.size()));
        return;
    }
    for (size_t i = 1; i < line.size(); ++i) DrawSegment(dc, points[i - 1], points[i == count ? 0 : i]);
}

void CDispList::AddToPath(HDC dc, const CGePoint* points, size_t count) const {
    const auto is_far = [&](const CGePoint& p) { return IsFar(ToPixel(p)); };
    if (std::none_of(points, points + count, is_far)) return DrawPolyline(dc, points, count, false);
    const std::vector<CGePoint> area = DispClipArea(GetNearBox(*this), {points, points + count});
    if (area.size() > 2) DrawPolyline(dc, area.data(), area.size(), true);
}

void CDispList::FillPolygon(HDC dc, const CGePoint* points, size_t count) const {
    BeginPath(dc);
    AddToPath(dc, points, count);
    EndPath(dc);
    FillPath(dc);
}

void CDispList::FillBand(HDC dc, const CGePoint* line, size_t n, double width) const {
    const bool closed = n > 2 && line[0] == line[n - 1];
    std::vector<CGePoint> band(2 * n);
    for (size_t i = 0; i < n; ++i) {
        const CGePoint* before = i ? &line[i - 1] : closed ? &line[n - 2] : nullptr;
        const CGePoint* after = i + 1 < n ? &line[i + 1] : closed ? &line[1] : nullptr;
        GeOffsetVertex(before, line[i], after, width * 0.5, &band[i], &band[2 * n - 1 - i]);
    }
    FillPolygon(dc, band.data(), band.size());
}

/* The draw loop. */

void CDispList::SetPrintMode(bool with_lineweights, bool black, double scale) {
    printing = true;
    scale_lineweights = with_lineweights;
    force_black = black;
    lineweight_scale = scale;
}

bool CDispList::Draw(const CDispDrawParams& request) {
    // A damaged file can hold a viewport that shows itself.
    if (drawing) return false;
    struct Restore {
        CDispList& list;
        ~Restore() { list.drawing = list.printing = list.force_black = list.inside_viewport = false; }
    } restore{*this};
    if (request.pixels.right < 1 || request.pixels.bottom < 1) return false;

    drawing = true;
    inside_viewport = request.inside_viewport;
    lineweight_units_per_pixel = inside_viewport ? request.paper_units_per_pixel : request.units_per_pixel;
    pan = request.pan;
    SetView(request.pixels, request.center, request.units_per_pixel, request.rotation);

    const HDC dc = request.dc;
    // A viewport is drawn while the paper around it is: its clip must not outlast it, nor let it out of the paper's.
    const int saved = request.clip ? SaveDC(dc) : 0;
    if (request.clip) IntersectClipRect(dc, pixels.left, pixels.top, pixels.right + 1, pixels.bottom + 1);

    bool finished = true;
    if (request.draw_all) {
        pass = DispPass::DrawAll;
        DrawGroups(dc, nullptr, request.window, nullptr);
    } else {
        CDispPens pens(*this, dc);
        pass = request.drag ? DispPass::Drag : DispPass::Normal;
        if (request.drag) {
            pens.SelectDragPen();
        } else if (fill_background) {
            const RECT all{pixels.left, pixels.top, pixels.right + 1, pixels.bottom + 1};
            const HGDIOBJ background = CreateSolidBrush(DrawSettings.background);
            FillRect(dc, &all, background);
            DeleteObject(background);
        }
        bool skipped_selected = false;
        finished = DrawGroups(dc, &pens, request.window, &skipped_selected);
        if (finished && skipped_selected) {
            pass = DispPass::Highlight;
            pens.SelectHighlight();
            DrawGroups(dc, &pens, request.window, nullptr);
        }
    }
    if (saved) RestoreDC(dc, saved);
    pass = DispPass::Normal;
    return finished;
}

void CDispList::DrawModel(HDC dc, CDispList& model, const RECT& frame, const CGePoint& center, double scale, double twist) const {
    CDispDrawParams request;
    request.dc = dc;
    request.pixels = frame;
    request.center = center;
    request.units_per_pixel = scale * view.units_per_pixel;
    request.rotation = twist;
    request.inside_viewport = true;
    request.pan = pan;
    request.paper_units_per_pixel = view.units_per_pixel;
    // What is printed through a viewport is printed like the paper around it.
    if (printing) model.SetPrintMode(scale_lineweights, force_black, lineweight_scale);
    model.Draw(request);
}

/// Sets the pixels that stand for what cannot be made out. There can be a million of them.
class DotPainter {
public:
    explicit DotPainter(HDC dc) : dc(dc) {
        const DeviceContext* device = FindContext(dc);
        if (!device || device->printer || !device->is_simple || device->state.rop != R2_COPYPEN) return;
        const RECT& box = device->area_box;
        from = {box.left - device->origin.x, box.top - device->origin.y};
        width = static_cast<uint32_t>(box.right - box.left);
        height = static_cast<uint32_t>(box.bottom - box.top);
        first = device->surface->GetRow(box.top) + box.left;
        stride = device->surface->stride;
    }
    void Set(POINT at, COLORREF color) const {
        if (!first) {
            SetPixelV(dc, at.x, at.y, color);
            return;
        }
        const auto x = static_cast<uint32_t>(at.x - from.x), y = static_cast<uint32_t>(at.y - from.y);
        if (x >= width || y >= height) return;
        uint32_t& pixel = first[y * stride + x];
        // Most fall on one another, and reading costs less than writing.
        if (pixel != GetPixelOf(color)) pixel = GetPixelOf(color);
    }

private:
    const HDC dc;
    /// The area that may be drawn on, when it is plain pixels in a box.
    uint32_t* first = nullptr;
    POINT from{};
    uint32_t width = 0, height = 0;
    ptrdiff_t stride = 0;
};

bool CDispList::DrawGroups(HDC dc, CDispPens* pens, HWND window, bool* skipped_selected) {
    const bool skip_selected = highlight_selected && !printing && !inside_viewport;
    const bool culls = pass == DispPass::Normal || pass == DispPass::Highlight;
    const uint8_t left_out = DispErased | DispHidden | (printing ? DispNotPrinted : 0);
    // Below this size nothing can be made out; but 0 is the size of a point.
    const double tiny = 2 * view.units_per_pixel;
    const DotPainter dots(dc);
    const CDispTransform to_pixels = view;
    if (pass == DispPass::Normal) drawn.clear();
    uint64_t start = GetTickCount();
    int objects = 0;

    const auto set_dot = [&](const CGeRect& box, uint32_t color) {
        if (DrawSettings.tiny_as_pixel)
            dots.Set(to_pixels.ToPixel(box.GetLowerLeft()), pass == DispPass::Highlight ? DrawSettings.highlight.color : Resolve(color));
    };

    for (const Bunch& bunch : bunches) {
        const bool all_inside = !culls || visible.ContainsRect(bunch.extents);
        if (!all_inside && !bunch.CanTouch(visible)) continue;
        for (const CDispGroup& group : bunch) {
        const bool whole = all_inside || group.unbounded || visible.ContainsRect(group.extents);
        if (!whole && !visible.Overlaps(group.extents)) continue;
        const uint8_t state = group.GetState();
        if (state & left_out) continue;
        const bool selected = state & DispSelected;
        if (pass == DispPass::Highlight || pass == DispPass::Drag) {
            if (!selected) continue;
        } else if (pass == DispPass::Normal && skip_selected && selected) {
            if (skipped_selected) *skipped_selected = true;
            continue;
        }
        if (culls) {
            const double size = group.GetSize();
            if (whole && 0 < size && size < tiny) {
                set_dot(group.extents, group.color);
                continue;
            }
            if (drawn.size() < MaxDrawn) drawn.push_back({group.entity, &group});
        }

        const bool is_reference = group.entity->GetTypeCode() == 105;
        for (CDispObj* object = group.first; object; object = object->next) {
            if (is_reference && object->entity->IsHidden()) continue;
            if (pan && object->hatch_line && !DrawSettings.pan_hatches) continue;
            if (!whole && !object->IsUnbounded() && !visible.Overlaps(object->extents)) continue;
            if (pass == DispPass::Normal) {
                const bool fills = !pan || DrawSettings.pan_fills ||
                                   (object->kind == DispChar && DrawSettings.pan_glyph_fills);
                if (!fills || object->UsesPen()) pens->SelectPen(*object);
                if (fills && object->UsesBrush()) pens->SelectBrush(*object);
            }
            if (0 < object->size && object->size < tiny) {
                set_dot(object->extents, object->color);
                continue;
            }
            if (object->kind == DispText && pens && pass != DispPass::Highlight) pens->SetTextColor(object->color);
            object->Draw(dc, *this);
            if (object->kind == DispVport) {
                int32_t active = 0;
                if (!object->entity->IsShown() || (object->entity->QueryState(1, active) && active)) break;
            }
            if (!window || ++objects <= 5000) continue;
            objects = 0;
            if (GetTickCount() - start <= 100) continue;
            if (IsInputWaiting(window)) return false;
            start = GetTickCount();
        }
        }
    }
    return true;
}

bool CDispList::IsInputWaiting(HWND window) const {
    static constexpr WPARAM keys[] = {VK_LEFT, VK_UP,      VK_RIGHT,   VK_DOWN,    '2',    '4',        '6',
                                      '8',     'A',        VK_NUMPAD0 + 2, VK_NUMPAD0 + 4, VK_NUMPAD0 + 6,
                                      VK_NUMPAD0 + 8, VK_ADD, VK_SUBTRACT};
    MSG message;
    if (pan && PeekMessageW(&message, window, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_NOREMOVE)) return true;
    if (PeekMessageW(&message, window, WM_MOUSEWHEEL, WM_MOUSEWHEEL, PM_NOREMOVE)) return true;
    return PeekMessageW(&message, window, WM_KEYDOWN, WM_KEYDOWN, PM_NOREMOVE) &&
           std::find(std::begin(keys), std::end(keys), message.wParam) != std::end(keys);
}
