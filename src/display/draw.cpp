// draw.cpp: the draw loop: what is drawn at all, and with which pen.
#include "display/list.h"
#include "display/pens.h"
#include "platform/clock.h"
#include "platform/device.h"

#include <optional>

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

void CDispList::CutVisible(const RECT& outer) {
    // With a margin, so that what is only a pixel large is not cut in two.
    constexpr int margin = 3;
    const LONG left = std::max(pixels.left, outer.left - margin), right = std::min(pixels.right, outer.right + margin);
    const LONG top = std::max(pixels.top, outer.top - margin), bottom = std::min(pixels.bottom, outer.bottom + margin);
    if (left == pixels.left && right == pixels.right && top == pixels.top && bottom == pixels.bottom) return;
    const CGePoint corner = ToWorld({left, top});
    visible = CGeRect(corner, corner);
    for (const POINT other : {POINT{right, top}, POINT{right, bottom}, POINT{left, bottom}})
        visible.AddPoint(ToWorld(other));
}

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
    if (inside_viewport) CutVisible(request.paper_pixels);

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
        finished = DrawGroups(dc, &pens, request.window, request.drag ? nullptr : &skipped_selected);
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

void CDispList::DrawModel(HDC dc, CDispList& model, const RECT& frame, const CGePoint& center, double scale,
                          double twist) const {
    if (frame.left > pixels.right || frame.right < pixels.left || frame.top > pixels.bottom ||
        frame.bottom < pixels.top)
        return;
    CDispDrawParams request;
    request.dc = dc;
    request.pixels = frame;
    request.center = center;
    request.units_per_pixel = scale * view.units_per_pixel;
    request.rotation = twist;
    request.inside_viewport = true;
    request.pan = pan;
    request.paper_units_per_pixel = view.units_per_pixel;
    request.paper_pixels = pixels;
    // What is printed through a viewport is printed like the paper around it.
    if (printing) model.SetPrintMode(scale_lineweights, force_black, lineweight_scale);
    model.Draw(request);
}

/// Sets the pixels that stand for what cannot be made out. There can be a million of them.
class CDispList::DotPainter {
public:
    DotPainter(const CDispList& list, HDC dc) : list(list), view(list.view), dc(dc) {
        const DeviceContext* device = FindContext(dc);
        if (!device || device->printer || !device->is_simple || device->state.rop != R2_COPYPEN) return;
        const RECT& box = device->area_box;
        from = {box.left - device->origin.x, box.top - device->origin.y};
        width = static_cast<uint32_t>(box.right - box.left);
        height = static_cast<uint32_t>(box.bottom - box.top);
        if (!width || !height) return;
        first = device->surface->GetRow(box.top) + box.left;
        stride = device->surface->stride;
    }
    [[gnu::always_inline]] void Set(const CGeRect& box, uint32_t color) {
        if (!is_wanted) return;
        if (color != last_color) UseColor(color);
        const POINT at = view.ToPixel(box.GetLowerLeft());
        if (!first) {
            SetPixelV(dc, at.x, at.y, GetPixelOf(pixel));
            return;
        }
        const auto x = static_cast<uint32_t>(at.x - from.x), y = static_cast<uint32_t>(at.y - from.y);
        if (x >= width || y >= height) return;
        uint32_t& place = first[y * stride + x];
        // Most fall on one another, and reading costs less than writing.
        if (place != pixel) place = pixel;
    }

private:
    const CDispList& list;
    const CDispTransform view;
    const HDC dc;
    const bool is_wanted = DrawSettings.tiny_as_pixel;

    /// The area that may be drawn on, when it is plain pixels in a box.
    uint32_t* first = nullptr;
    POINT from{};
    uint32_t width = 0, height = 0;
    ptrdiff_t stride = 0;

    uint32_t last_color = NoColor, pixel = 0;
    static constexpr uint32_t NoColor = 0xFF000000;

    [[gnu::noinline]] void UseColor(uint32_t color) {
        last_color = color;
        pixel = GetPixelOf(list.pass == DispPass::Highlight ? DrawSettings.highlight.color : list.Resolve(color));
    }
};

/// One pass over the groups.
struct CDispList::Pass {
    const HDC dc;
    CDispPens* const pens;
    const HWND window;
    DotPainter dots;
    /// Below this size nothing can be made out; but 0 is the size of a point.
    const double tiny;

    uint64_t start = GetTickCount();
    int objects = 0;

    bool IsTiny(double size) const { return 0 < size && size < tiny; }
};

bool CDispList::DrawGroups(HDC dc, CDispPens* pens, HWND window, bool* skipped_selected) {
    const bool culls = pass == DispPass::Normal || pass == DispPass::Highlight;
    const bool only_selected = pass == DispPass::Highlight || pass == DispPass::Drag;
    const bool skips_selected = pass == DispPass::Normal && highlight_selected && !printing && !inside_viewport;
    // What is left of an entity's state after this keeps it from being drawn.
    const uint8_t turned = only_selected ? DispSelected : 0;
    const uint8_t watched = DispErased | DispHidden | (printing ? DispNotPrinted : 0) |
                            (only_selected || skips_selected ? DispSelected : 0);
    Pass run{dc, pens, window, DotPainter(*this, dc), 2 * view.units_per_pixel};
    if (pass == DispPass::Normal) drawn.clear();

    for (const Bunch& bunch : bunches) {
        const bool all_whole = !culls || visible.ContainsRect(bunch.extents);
        if (!all_whole && !bunch.CanTouch(visible)) continue;
        for (const CDispGroup& group : bunch) {
            if (!all_whole && !group.CanTouch(visible)) continue;
            if (const int left = (group.GetState() ^ turned) & watched) {
                if (left == DispSelected && skipped_selected) *skipped_selected = true;
                continue;
            }
            const bool whole = all_whole || group.unbounded || visible.ContainsRect(group.extents);
            if (culls) {
                if (whole && run.IsTiny(group.GetSize())) {
                    run.dots.Set(group.extents, group.color);
                    continue;
                }
                if (drawn.size() < MaxDrawn) drawn.push_back({group.entity, &group});
            }
            if (!DrawObjects(run, group, whole)) return false;
        }
    }
    return true;
}

bool CDispList::DrawObjects(Pass& run, const CDispGroup& group, bool whole) {
    for (CDispObj* object = group.first; object; object = object->next) {
        // What a block reference shows belongs to the entities of its block.
        if (object->entity != group.entity && object->entity->IsHidden()) continue;
        if (pan && object->hatch_line && !DrawSettings.pan_hatches) continue;
        if (!whole && !object->IsUnbounded() && !visible.Overlaps(object->extents)) continue;
        if (run.IsTiny(object->size)) {
            run.dots.Set(object->extents, object->GetMainColor());
            continue;
        }
        if (pass == DispPass::Normal) {
            const bool fills =
                !pan || DrawSettings.pan_fills || (object->kind == DispChar && DrawSettings.pan_glyph_fills);
            // Discs are drawn with a rim in any case.
            const bool is_disc = object->kind == DispCircle || object->kind == DispArc;
            if (!fills || is_disc || object->UsesPen()) run.pens->SelectPen(*object);
            if (fills && object->UsesBrush()) run.pens->SelectBrush(*object);
        }
        if (object->kind == DispText && run.pens) run.pens->SelectText(static_cast<const CDispText&>(*object));
        object->Draw(run.dc, *this);
        if (object->kind == DispVport) {
            int32_t active = 0;
            if (!object->entity->IsShown() || (object->entity->QueryState(1, active) && active)) break;
        }
        if (run.window && ++run.objects > 5000) {
            run.objects = 0;
            if (GetTickCount() - run.start <= 100) continue;
            if (IsInputWaiting(run.window)) return false;
            run.start = GetTickCount();
        }
    }
    return true;
}

bool CDispList::IsInputWaiting(HWND window) const {
    static constexpr WPARAM keys[] = {
        VK_LEFT,        VK_UP,          VK_RIGHT,       VK_DOWN,        '2',    '4',        '6', '8', 'A',
        VK_NUMPAD0 + 2, VK_NUMPAD0 + 4, VK_NUMPAD0 + 6, VK_NUMPAD0 + 8, VK_ADD, VK_SUBTRACT};
    MSG message;
    if (pan && PeekMessageW(&message, window, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_NOREMOVE)) return true;
    if (PeekMessageW(&message, window, WM_MOUSEWHEEL, WM_MOUSEWHEEL, PM_NOREMOVE)) return true;
    return PeekMessageW(&message, window, WM_KEYDOWN, WM_KEYDOWN, PM_NOREMOVE) &&
           std::find(std::begin(keys), std::end(keys), message.wParam) != std::end(keys);
}
