// draw.cpp: the draw loop: what is drawn at all, and with which pen.
#include "display/lines.h"
#include "display/list.h"
#include "display/pens.h"
#include "display/viewport.h"
#include "platform/graphics/raster.h"
#include "platform/system/clock.h"

bool CDispList::Draw(const CDispDrawParams& request) {
    const RECT& pixels = request.pixels;
    // A damaged file can hold a viewport that shows itself.
    if (drawing || pixels.right < 1 || pixels.bottom < 1) return false;
    drawing = true;
    struct Restore {
        bool& drawing;
        ~Restore() { drawing = false; }
    } restore{drawing};
    CDispCanvas canvas(request);
    if (!request.aside) picture = canvas.view;

    const HDC dc = request.dc;
    // A viewport is drawn while the paper around it is: its clip must not outlast it, nor let it out of the paper's.
    const int saved = request.clip ? SaveDC(dc) : 0;
    if (request.clip) IntersectClipRect(dc, pixels.left, pixels.top, pixels.right + 1, pixels.bottom + 1);

    bool finished = true, skipped_selected = false;
    if (request.pass == DispPass::DrawAll) {
        DrawGroups(canvas, nullptr, skipped_selected);
    } else {
        CDispPens pens(canvas);
        if (request.pass == DispPass::Drag) {
            pens.SelectDragPen();
        } else if (request.fill_background) {
            const RECT all{pixels.left, pixels.top, pixels.right + 1, pixels.bottom + 1};
            const HGDIOBJ background = CreateSolidBrush(canvas.settings.background);
            FillRect(dc, &all, background);
            DeleteObject(background);
        }
        finished = DrawGroups(canvas, &pens, skipped_selected);
        if (finished && skipped_selected) {
            canvas.pass = DispPass::Highlight;
            pens.SelectHighlight();
            DrawGroups(canvas, &pens, skipped_selected);
        }
    }
    if (saved) RestoreDC(dc, saved);
    return finished;
}

/// Draws what there can be a million of: short lines, and the pixels that stand for what cannot be made out.
class CDispList::PixelPainter {
public:
    explicit PixelPainter(const CDispCanvas& canvas) : canvas(canvas), view(canvas.view) {
        const DeviceContext* device = FindContext(canvas.dc);
        if (!device || device->printer || !device->is_simple || device->state.rop != R2_COPYPEN) return;
        const RECT& box = device->area_box;
        from = {box.left - device->origin.x, box.top - device->origin.y};
        width = static_cast<uint32_t>(box.right - box.left);
        height = static_cast<uint32_t>(box.bottom - box.top);
        if (!width || !height) return;
        first = device->surface->GetRow(box.top) + box.left;
        stride = device->surface->stride;
    }
    [[gnu::always_inline]] void SetDot(const CGeRect& box, uint32_t color) {
        if (!shows_dots) return;
        if (color != last_color) UseColor(color);
        const POINT at = view.ToPixel(box.GetLowerLeft());
        if (!first) {
            SetPixelV(canvas.dc, at.x, at.y, GetPixelOf(pixel));
            return;
        }
        uint32_t* const place = Find(at);
        // Most fall on one another, and reading costs less than writing.
        if (place && *place != pixel) *place = pixel;
    }
    /// One pixel wide. False when a part of it may lie outside, and nothing is drawn.
    bool DrawLine(const CDispLine& line) {
        const POINT start = view.ToPixel(line.start), end = view.ToPixel(line.end);
        uint32_t* const place = Find(start);
        if (!place || !Find(end)) return false;
        if (line.color != last_color) UseColor(line.color);
        DrawLineInside(place, end.x - start.x, end.y - start.y, stride, pixel);
        return true;
    }

private:
    const CDispCanvas& canvas;
    const CDispTransform view;
    const bool shows_dots = canvas.settings.tiny_as_pixel;

    /// The area that may be drawn on, when it is plain pixels in a box.
    uint32_t* first = nullptr;
    POINT from{};
    uint32_t width = 0, height = 0;
    ptrdiff_t stride = 0;

    uint32_t last_color = NoColor, pixel = 0;
    static constexpr uint32_t NoColor = 0xFF000000;

    /// Null outside of that area.
    uint32_t* Find(POINT at) const {
        const auto x = static_cast<uint32_t>(at.x - from.x), y = static_cast<uint32_t>(at.y - from.y);
        return x < width && y < height ? first + y * stride + x : nullptr;
    }
    [[gnu::noinline]] void UseColor(uint32_t color) {
        last_color = color;
        pixel =
            GetPixelOf(canvas.pass == DispPass::Highlight ? canvas.settings.highlight.color : canvas.Resolve(color));
    }
};

/// One pass over the groups.
struct CDispList::Pass {
    const CDispCanvas& canvas;
    CDispPens* const pens;
    PixelPainter pixels{canvas};
    /// Below this size nothing can be made out; but 0 is the size of a point.
    const double tiny = 2 * canvas.GetUnitsPerPixel();

    uint64_t start = GetTickCount();
    int objects = 0;

    bool IsTiny(double size) const { return 0 < size && size < tiny; }
    bool DrawLine(const CDispObj& object) {
        if (object.kind != DispLine || object.hatch_line || canvas.pass != DispPass::Normal) return false;
        const auto& line = static_cast<const CDispLine&>(object);
        return !line.dot && pens->GetWidth(line) == 1 && pixels.DrawLine(line);
    }
    void SelectTools(const CDispObj& object);
};

bool CDispList::DrawGroups(const CDispCanvas& canvas, CDispPens* pens, bool& skipped_selected) {
    const DispPass pass = canvas.pass;
    const CGeRect visible = canvas.reach;
    const bool printing = canvas.request.print.has_value();
    const bool culls = pass == DispPass::Normal || pass == DispPass::Highlight;
    const bool only_selected = pass == DispPass::Highlight || pass == DispPass::Drag;
    const bool skips_selected = pass == DispPass::Normal && !printing && !canvas.request.inside_viewport;
    // What is left of an entity's state after this keeps it from being drawn.
    const uint8_t turned = only_selected ? DispSelected : 0;
    const uint8_t watched = DispErased | DispHidden | (printing ? DispNotPrinted : 0) |
                            (only_selected || skips_selected ? DispSelected : 0);
    Pass run{canvas, pens};

    for (const Bunch& bunch : bunches) {
        const bool all_whole = !culls || visible.ContainsRect(bunch.extents);
        if (!all_whole && !bunch.CanTouch(visible)) continue;
        for (const CDispGroup& group : bunch) {
            if (!all_whole && !group.CanTouch(visible)) continue;
            if (const int left = (group.GetState() ^ turned) & watched) {
                if (skips_selected && left == DispSelected) skipped_selected = true;
                continue;
            }
            const bool whole = all_whole || group.unbounded || visible.ContainsRect(group.extents);
            if (culls && whole && run.IsTiny(group.GetSize())) {
                run.pixels.SetDot(group.extents, group.color);
                continue;
            }
            if (!DrawObjects(run, group, whole)) return false;
        }
    }
    return true;
}

static bool IsInputWaiting(const CDispDrawParams& request) {
    static constexpr WPARAM keys[] = {
        VK_LEFT,        VK_UP,          VK_RIGHT,       VK_DOWN,        '2',    '4',        '6', '8', 'A',
        VK_NUMPAD0 + 2, VK_NUMPAD0 + 4, VK_NUMPAD0 + 6, VK_NUMPAD0 + 8, VK_ADD, VK_SUBTRACT};
    const HWND window = request.window;
    MSG message;
    if (request.pan && PeekMessageW(&message, window, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_NOREMOVE)) return true;
    if (PeekMessageW(&message, window, WM_MOUSEWHEEL, WM_MOUSEWHEEL, PM_NOREMOVE)) return true;
    return PeekMessageW(&message, window, WM_KEYDOWN, WM_KEYDOWN, PM_NOREMOVE) &&
           std::find(std::begin(keys), std::end(keys), message.wParam) != std::end(keys);
}

void CDispList::Pass::SelectTools(const CDispObj& object) {
    if (canvas.pass == DispPass::Normal) {
        const DispDrawSettings& settings = canvas.settings;
        const bool fills =
            !canvas.request.pan || settings.pan_fills || (object.kind == DispChar && settings.pan_glyph_fills);
        // Discs are drawn with a rim in any case.
        const bool is_disc = object.kind == DispCircle || object.kind == DispArc;
        if (!fills || is_disc || object.UsesPen()) pens->SelectPen(object);
        if (fills && object.UsesBrush()) pens->SelectBrush(object);
    }
    if (object.kind == DispText && pens) pens->SelectText(static_cast<const CDispText&>(object));
}

bool CDispObj::IsLeftOut(const CDispDbEnt& shown, bool printing) const {
    // Layer "0" hides what is on it. But a reference there may show other layers, and is on the layer of the outer one.
    if (entity != &shown && (entity->IsHidden(*entity) || (printing && entity->IsNotPrinted(shown)))) return true;
    for (const CDispNested* around = nested; around; around = around->outer) {
        const CDispDbEnt& reference = *around->reference;
        if (reference.IsHidden(shown) || (printing && reference.IsNotPrinted(shown))) return true;
    }
    return false;
}

bool CDispList::DrawObjects(Pass& run, const CDispGroup& group, bool whole) {
    const CDispCanvas& canvas = run.canvas;
    const DispDrawSettings& settings = canvas.settings;
    const bool pan = canvas.request.pan, printing = canvas.request.print.has_value();
    for (CDispObj* object = group.first; object; object = object->next) {
        if (object->IsLeftOut(*group.entity, printing)) continue;
        if (pan && object->hatch_line && !settings.pan_hatches) continue;
        if (!whole && !object->IsUnbounded() && !canvas.reach.Overlaps(object->extents)) continue;
        // Pixels for the parts of a wide line would leave gaps between them.
        if (run.IsTiny(object->size) && object->kind != DispWidseg) {
            run.pixels.SetDot(object->extents, object->GetMainColor());
            continue;
        }
        if (!run.DrawLine(*object)) {
            run.SelectTools(*object);
            object->Draw(canvas);
        }
        if (object->kind == DispVport &&
            (!object->entity->IsShown() || static_cast<const CDispVport*>(object)->IsMarked(canvas)))
            break;
        if (canvas.request.window && ++run.objects > 5000) {
            run.objects = 0;
            if (GetTickCount() - run.start <= 100) continue;
            if (IsInputWaiting(canvas.request)) return false;
            run.start = GetTickCount();
        }
    }
    return true;
}
