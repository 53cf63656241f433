#include "display/lines.h"
#include "display/list.h"
#include "display/pens.h"
#include "geometry/mitre.h"
#include "platform/clock.h"

void CDispDrawParams::Set(HDC to, HWND of, const RECT& rect, const CGeRect& box, bool viewport) {
    dc = to;
    window = of;
    pixels = rect;
    center = box.GetCenter();
    units_per_pixel = box.GetWidth() / (rect.right - rect.left + 1);
    inside_viewport = viewport;
}

/* From the drawing to pixels and back. */

void CDispList::SetView(const RECT& rect, const CGePoint& center, double units, double angle) {
    pixels = rect;
    pixel_center = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    origin = center;
    units_per_pixel = units;
    rotation = angle;
    cosine = std::cos(angle);
    sine = std::sin(angle);

    visible.SetCenterSize(center, (rect.right - rect.left + 1.0) * units, (rect.bottom - rect.top + 1.0) * units);
    if (angle == 0) return;
    CGePoint corners[4];
    visible.GetCorners(corners);
    visible = CGeRect(center, center);
    for (const CGePoint& corner : corners) visible.AddPoint(GeRotatedPoint(center, corner, -angle));
}

/// Whole numbers from here on would not stand the sums of a line's algorithm.
constexpr double FarPixel = 1 << 29;

/// Cuts the fraction off, as pixels need it; what lies far outside goes no farther than a pixel can be.
static int32_t ToWhole(double value) { return static_cast<int32_t>(std::clamp(value, -FarPixel, FarPixel)); }

POINT CDispList::ToPixel(const CGePoint& p) const {
    const double dx = p.x - origin.x, dy = origin.y - p.y;
    if (rotation == 0)
        return {ToWhole(dx / units_per_pixel + 0.5) + pixel_center.x, ToWhole(dy / units_per_pixel + 0.5) + pixel_center.y};
    const double u = dx * cosine + dy * sine, v = dy * cosine - dx * sine;
    return {ToWhole(u / units_per_pixel) + pixel_center.x, ToWhole(v / units_per_pixel) + pixel_center.y};
}

CGePoint CDispList::ToWorld(POINT pixel) const {
    const double u = (pixel.x - pixel_center.x) * units_per_pixel, v = (pixel.y - pixel_center.y) * units_per_pixel;
    return {u * cosine - v * sine + origin.x, origin.y - (v * cosine + u * sine)};
}

/* Lines and areas. Those that reach beyond the pixels there can be are cut in drawing units first, so that they keep
 * their direction. */

static bool IsFar(POINT p) { return std::abs(p.x) > FarPixel / 2 || std::abs(p.y) > FarPixel / 2; }

/// The part of a segment inside a box; false when there is none.
static bool ClipSegment(const CGeRect& box, CGePoint& a, CGePoint& b) {
    double from = 0, to = 1;
    const CGePoint d = b - a;
    const auto clip = [&](double along, double room) {
        if (along == 0) return room >= 0;
        const double t = room / along;
        if (along < 0)
            from = std::max(from, t);
        else
            to = std::min(to, t);
        return from <= to;
    };
    if (!clip(-d.x, a.x - box.xmin) || !clip(d.x, box.xmax - a.x) || !clip(-d.y, a.y - box.ymin) ||
        !clip(d.y, box.ymax - a.y))
        return false;
    const CGePoint start = a;
    if (from > 0) a = start + d * from;
    if (to < 1) b = start + d * to;
    return true;
}

/// What is left of an area inside a box, edge by edge; outside parts shrink onto the edges.
static std::vector<CGePoint> ClipArea(const CGeRect& box, std::vector<CGePoint> area) {
    const auto cut = [&](auto depth) {
        std::vector<CGePoint> kept;
        for (size_t i = 0; i < area.size(); ++i) {
            const CGePoint &a = area[i ? i - 1 : area.size() - 1], &b = area[i];
            const double in_a = depth(a), in_b = depth(b);
            if ((in_a < 0) != (in_b < 0)) kept.push_back(a + (b - a) * (in_a / (in_a - in_b)));
            if (in_b >= 0) kept.push_back(b);
        }
        area = std::move(kept);
    };
    cut([&](const CGePoint& p) { return p.x - box.xmin; });
    cut([&](const CGePoint& p) { return box.xmax - p.x; });
    cut([&](const CGePoint& p) { return p.y - box.ymin; });
    cut([&](const CGePoint& p) { return box.ymax - p.y; });
    return area;
}

/// A box wide enough that no pen drawn along its edges shows.
static CGeRect WidenForPens(CGeRect box, double units_per_pixel) {
    const double margin = 2000 * units_per_pixel;
    return CGeRect(box.xmin - margin, box.ymin - margin, box.xmax + margin, box.ymax + margin);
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
    const CGeRect box = WidenForPens(visible, units_per_pixel);
    for (size_t i = 1; i < line.size(); ++i) {
        CGePoint a = points[i - 1], b = points[i == count ? 0 : i];
        if (!ClipSegment(box, a, b)) continue;
        const POINT ends[] = {ToPixel(a), ToPixel(b)};
        Polyline(dc, ends, 2);
    }
}

void CDispList::AddToPath(HDC dc, const CGePoint* points, size_t count) const {
    const auto is_far = [&](const CGePoint& p) { return IsFar(ToPixel(p)); };
    if (std::none_of(points, points + count, is_far)) return DrawPolyline(dc, points, count, false);
    const std::vector<CGePoint> area = ClipArea(WidenForPens(visible, units_per_pixel), {points, points + count});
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
    struct Restore {
        CDispList& list;
        ~Restore() { list.printing = list.force_black = list.inside_viewport = false; }
    } restore{*this};
    if (request.pixels.right < 1 || request.pixels.bottom < 1) return false;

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

/// Whether a size can be made out: below two pixels it cannot, but 0 is the size of a point.
static bool IsTiny(double size, double units_per_pixel) {
    const double pixels = size / units_per_pixel;
    return 0 < pixels && pixels < 2;
}

bool CDispList::DrawGroups(HDC dc, CDispPens* pens, HWND window, bool* skipped_selected) {
    const bool skip_selected = highlight_selected && !printing && !inside_viewport;
    const bool culls = pass == DispPass::Normal || pass == DispPass::Highlight;
    if (pass == DispPass::Normal) drawn.clear();
    uint64_t start = GetTickCount();
    int objects = 0;

    const auto set_pixel = [&](const CGeRect& box, uint32_t color) {
        if (!DrawSettings.tiny_as_pixel) return;
        const POINT at = ToPixel(box.GetLowerLeft());
        SetPixelV(dc, at.x, at.y, pass == DispPass::Highlight ? DrawSettings.highlight.color : DrawSettings.Resolve(color));
    };

    for (CDispGroup& group : groups) {
        bool whole = !culls;
        if (culls) {
            // Most of a drawing lies outside the picture: these two need nothing but the group itself.
            whole = group.unbounded || visible.ContainsRect(group.extents);
            if (!whole && !visible.Overlaps(group.extents)) continue;
        }
        CDispDbEnt* entity = group.entity;
        if (entity->IsErased() || entity->IsHidden() || (printing && entity->IsNotPrinted())) continue;
        if (pass == DispPass::Highlight || pass == DispPass::Drag) {
            if (!entity->IsSelected()) continue;
        } else if (pass == DispPass::Normal && skip_selected && entity->IsSelected()) {
            if (skipped_selected) *skipped_selected = true;
            continue;
        }
        if (culls) {
            if (whole && IsTiny(group.size, units_per_pixel)) {
                if (group.first) set_pixel(group.extents, group.first->color);
                continue;
            }
            if (drawn.size() < MaxDrawn) drawn.push_back({entity, &group});
        }

        const bool is_reference = entity->GetTypeCode() == 105;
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
            if (IsTiny(object->size, units_per_pixel)) {
                set_pixel(object->extents, object->color);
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
