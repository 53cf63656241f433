// device.cpp: device contexts and what can be selected into them.
#include "platform/graphics/device.h"

#include "platform/graphics/gdi.h"
#include "platform/graphics/handles.h"
#include "platform/graphics/look.h"
#include "platform/graphics/raster.h"
#include "platform/graphics/text_font.h"

#include <algorithm>
#include <map>
#include <new>

namespace {

/// Never destroyed: windows and hosts may still use them while the program ends.
struct Objects {
    // Contexts and tools have tables of their own; the map remembers the token that each stock
    // object got when it was first asked for.
    TokenTable<DeviceContext> contexts;
    TokenTable<GdiObject> tools;
    std::map<int, HGDIOBJ> stock;
};

Objects& GetObjects() {
    // Created on first use, so initializers that run before main can already rely on it.
    static Objects& objects = *new Objects;
    return objects;
}

std::shared_ptr<GdiObject> MakeStockObject(int which) {
    static constexpr COLORREF grays[] = {0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040, 0};
    // The stock brushes are numbered from 0 in the order of the grays, so the number serves as the
    // index.
    if (WHITE_BRUSH <= which && which <= BLACK_BRUSH)
        return std::make_shared<BrushObject>(BrushObject::Solid, grays[which]);
    switch (which) {
        case NULL_BRUSH:
            return std::make_shared<BrushObject>(BrushObject::Nothing, 0);
        case WHITE_PEN:
            return std::make_shared<PenObject>(PS_SOLID, 1, 0xFFFFFF);
        case BLACK_PEN:
            return std::make_shared<PenObject>(PS_SOLID, 1, 0);
        case NULL_PEN:
            return std::make_shared<PenObject>(PS_NULL, 1, 0);
        case SYSTEM_FONT:
        case DEFAULT_GUI_FONT:
            return MakeStockFont(which);
        default:
            return nullptr;
    }
}

}  // namespace

// The table owns the context; the pointer must not be used after DeleteDC. An unknown token gives
// null.
DeviceContext* FindContext(HDC dc) { return GetObjects().contexts.Find(dc); }

// Checks the kind as well, which is what allows callers to cast the result without asking again.
std::shared_ptr<GdiObject> FindObject(HGDIOBJ token, GdiObject::Kind kind) {
    std::shared_ptr<GdiObject> object = GetObjects().tools.Share(token);
    return object && object->kind == kind ? object : nullptr;
}

HGDIOBJ AddObject(std::shared_ptr<GdiObject> object) { return GetObjects().tools.Add(std::move(object)); }

HGDIOBJ GetStockObject(int which) {
    Objects& objects = GetObjects();
    const auto found = objects.stock.find(which);
    if (found != objects.stock.end()) return found->second;
    std::shared_ptr<GdiObject> object = MakeStockObject(which);
    if (!object) return nullptr;
    // The mark keeps DeleteObject from removing it and lets a stock bitmap be selected into
    // several contexts.
    object->is_stock = true;
    return objects.stock[which] = AddObject(std::move(object));
}

// Refuses while any context, or any state saved by SaveDC, still has the object selected. For a
// stock object it reports success and leaves it in place.
BOOL DeleteObject(HGDIOBJ token) {
    const GdiObject* object = GetObjects().tools.Find(token);
    if (!object) return false;
    if (object->is_stock) return true;
    return !object->selected && GetObjects().tools.Remove(token);
}

/* Contexts. */

std::shared_ptr<Surface> CreateSurface(int width, int height) {
    auto surface = std::make_shared<Surface>();
    // Negative sizes count as 0, which gives a surface without pixels and not a failure.
    surface->width = std::max(width, 0);
    surface->height = std::max(height, 0);
    surface->stride = surface->width;
    const size_t count = static_cast<size_t>(surface->width) * static_cast<size_t>(surface->height);
    // At 4 bytes a pixel this comes to 4 GiB. Both this limit and a failed allocation give null,
    // so callers have to check.
    constexpr size_t most = size_t{1} << 30;
    if (count > most) return nullptr;
    try {
        surface->memory.assign(count, 0xFFFFFF);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
    surface->pixels = surface->memory.data();
    return surface;
}

// Works out afresh where drawing may go: the fixed bounds, cut to the surface and then by each
// clip in turn. It has to run whenever the surface, the bounds or the clips change, or drawing
// would go by the old area.
void DeviceContext::UpdateArea() {
    area = bounds;
    area.Intersect(RECT{0, 0, surface->width, surface->height});
    for (const auto& clip : state.clips) {
        const RECT& box = clip->box;
        if (clip->corners.empty())
            area.Intersect(GetBox(box.left, box.top, box.right, box.bottom));
        else
            area.Intersect(GetPolygonRegion(clip->corners, origin, area.GetBounds()));
    }
    area_box = area.GetBounds();
    is_simple = area.GetCount() <= 1;
    ++area_version;
    // The separate boxes are listed only when there are several; otherwise the bounding box alone
    // describes the area.
    parts.clear();
    for (int i = 0, n = is_simple ? 0 : area.GetCount(); i < n; ++i) parts.push_back(area.GetRect(i));
}

static void Select(std::shared_ptr<GdiObject>& place, HGDIOBJ& token, std::shared_ptr<GdiObject> object,
                   HGDIOBJ value) {
    // The counts tell DeleteObject and SelectObject what is in use. Choosing the same object again
    // lowers and raises its count, so it stays the same.
    if (place) --place->selected;
    if (object) ++object->selected;
    place = std::move(object);
    token = value;
}

// Chooses no bitmap. A context that has none refuses bitmaps in SelectObject, and only
// CreateCompatibleDC gives it one to begin with.
static void SelectStock(DrawState& state) {
    const auto choose = [](std::shared_ptr<GdiObject>& place, HGDIOBJ& token, int which) {
        const HGDIOBJ stock = GetStockObject(which);
        Select(place, token, GetObjects().tools.Share(stock), stock);
    };
    choose(state.pen, state.pen_token, BLACK_PEN);
    choose(state.brush, state.brush_token, WHITE_BRUSH);
    choose(state.font, state.font_token, SYSTEM_FONT);
}

// The clip given here becomes the lasting bounds, which later clips can narrow but not widen.
HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const Region& clip) {
    auto context = std::make_shared<DeviceContext>();
    context->surface = std::move(surface);
    context->origin = origin;
    context->bounds = clip;
    SelectStock(context->state);
    context->UpdateArea();
    return GetObjects().contexts.Add(std::move(context));
}

// The surface has no pixels, so the area is empty. Such a context still holds state and tools.
HDC CreateScreenDC() { return CreateSurfaceDC(std::make_shared<Surface>(), {}, {}); }

HDC CreateDCW(const char16_t*, const char16_t*, const char16_t*, const void*) { return CreateScreenDC(); }

// A context with a bitmap draws into that bitmap's surface, with the whole of it as bounds. Any
// other keeps its surface and just gets its area computed again.
static void UpdateSurface(DeviceContext& context) {
    if (context.state.bitmap) {
        context.surface = static_cast<const BitmapObject&>(*context.state.bitmap).surface;
        context.bounds = Region(RECT{0, 0, context.surface->width, context.surface->height});
    }
    context.UpdateArea();
}

/// One pixel, which stands for no bitmap and can be selected into any number of contexts.
static HGDIOBJ GetNoBitmap() {
    static const HGDIOBJ none = [] {
        auto bitmap = std::make_shared<BitmapObject>(CreateSurface(1, 1));
        bitmap->is_stock = true;
        return AddObject(std::move(bitmap));
    }();
    return none;
}

HDC CreateCompatibleDC(HDC) {
    const HDC dc = CreateScreenDC();
    DeviceContext& context = *FindContext(dc);
    const HGDIOBJ none = GetNoBitmap();
    // Having a bitmap at all is what marks the context as one in memory, so that SelectObject
    // accepts others later.
    Select(context.state.bitmap, context.state.bitmap_token, FindObject(none, GdiObject::Bitmap), none);
    UpdateSurface(context);
    return dc;
}

// Lowers the counts but leaves the pointers as they are. The state must be dropped or overwritten
// afterwards, or its objects would be counted down twice.
static void Deselect(DrawState& state) {
    for (std::shared_ptr<GdiObject>* object : {&state.pen, &state.brush, &state.font, &state.bitmap})
        if (*object) --(*object)->selected;
}

BOOL DeleteDC(HDC dc) {
    DeviceContext* context = FindContext(dc);
    if (!context) return false;
    Deselect(context->state);
    // Saved states hold counts of their own. Without this, their objects could not be deleted any
    // more.
    for (DrawState& saved : context->saved) Deselect(saved);
    return GetObjects().contexts.Remove(dc);
}

// The saved copy refers to the same objects, so each is counted once more. The result is the
// number of the saved state, starting at 1, or 0 for an unknown context.
int SaveDC(HDC dc) {
    DeviceContext* context = FindContext(dc);
    if (!context) return 0;
    const DrawState& state = context->state;
    for (const std::shared_ptr<GdiObject>* object : {&state.pen, &state.brush, &state.font, &state.bitmap})
        if (*object) ++(*object)->selected;
    context->saved.push_back(state);
    return static_cast<int>(context->saved.size());
}

BOOL RestoreDC(HDC dc, int saved) {
    DeviceContext* context = FindContext(dc);
    if (!context) return false;
    const int count = static_cast<int>(context->saved.size());
    // Negative numbers count back from the latest: with 3 states saved, -1 means the third and -3
    // the first.
    if (saved < 0) saved += count + 1;
    if (saved < 1 || saved > count) return false;
    Deselect(context->state);
    // Returning to state 2 of 3 gives up the current state and the third. The counts of the second
    // pass over to the current state together with its pointers, so they are left alone.
    for (int i = saved; i < count; ++i) Deselect(context->saved[static_cast<size_t>(i)]);
    context->state = std::move(context->saved[static_cast<size_t>(saved - 1)]);
    context->saved.resize(static_cast<size_t>(saved - 1));
    // The restored state may have another bitmap and other clips.
    UpdateSurface(*context);
    return true;
}

// Returns the token that was selected before, for the caller to put back later. For a region it is
// the region's own token, and null means that nothing was changed.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ token) {
    DeviceContext* context = FindContext(dc);
    std::shared_ptr<GdiObject> object = GetObjects().tools.Share(token);
    if (!context || !object) return nullptr;
    DrawState& state = context->state;
    const auto select = [&](std::shared_ptr<GdiObject>& place, HGDIOBJ& place_token) {
        const HGDIOBJ old = place_token;
        Select(place, place_token, object, token);
        return old;
    };
    switch (object->kind) {
        case GdiObject::Pen:
            return select(state.pen, state.pen_token);
        case GdiObject::Brush:
            return select(state.brush, state.brush_token);
        case GdiObject::Font:
            return select(state.font, state.font_token);
        case GdiObject::Area:
            // A region is not counted as selected, so its token may be deleted right away; the
            // context shares ownership of the region itself.
            return SelectClipRgn(dc, token) ? token : nullptr;
        case GdiObject::Bitmap:
            break;
    }
    // A bitmap belongs to one context at a time.
    const bool is_taken = object->selected && !object->is_stock && token != state.bitmap_token;
    if (!state.bitmap || is_taken) return nullptr;
    const HGDIOBJ old = select(state.bitmap, state.bitmap_token);
    UpdateSurface(*context);
    return old;
}

// Gives back the former value, or zero for an unknown context. Values are not checked here.
template <class T>
static T Replace(HDC dc, T DrawState::*field, T value) {
    DeviceContext* context = FindContext(dc);
    return context ? std::exchange(context->state.*field, value) : T();
}

int SetPolyFillMode(HDC dc, int mode) { return Replace(dc, &DrawState::fill_mode, mode); }
int SetBkMode(HDC dc, int mode) { return Replace(dc, &DrawState::back_mode, mode); }
COLORREF SetBkColor(HDC dc, COLORREF color) { return Replace(dc, &DrawState::back_color, color); }
COLORREF SetTextColor(HDC dc, COLORREF color) { return Replace(dc, &DrawState::text_color, color); }
COLORREF GetTextColor(HDC dc) {
    // Reads the color by replacing it and putting it back at once.
    const COLORREF color = SetTextColor(dc, 0);
    SetTextColor(dc, color);
    return color;
}
UINT SetTextAlign(HDC dc, UINT align) { return Replace(dc, &DrawState::text_align, align); }
// A mode out of range is refused with 0 and leaves the old one in force.
int SetROP2(HDC dc, int mode) { return R2_BLACK <= mode && mode <= R2_WHITE ? Replace(dc, &DrawState::rop, mode) : 0; }
int SetStretchBltMode(HDC dc, int mode) { return Replace(dc, &DrawState::stretch_mode, mode); }

/* Tools. */

COLORREF GetSysColor(int which) {
    switch (which) {
        case COLOR_WINDOW:
        case COLOR_BTNHIGHLIGHT:
            return Look::Field;
        case COLOR_HIGHLIGHT:
            return Look::Accent;
        case COLOR_HIGHLIGHTTEXT:
            return Look::AccentText;
        case COLOR_BTNFACE:
            return Look::Face;
        case COLOR_BTNSHADOW:
            return Look::Line;
        case COLOR_GRAYTEXT:
            return Look::DimText;
        default:
            return Look::Text;
    }
}

HGDIOBJ CreatePen(int style, int width, COLORREF color) {
    // The sign is dropped and 0 becomes 1, so -3 gives a pen of 3. The smallest integer has no
    // positive counterpart in 32 bits, hence the wider type and the upper limit.
    const auto size = static_cast<int>(std::clamp<int64_t>(std::abs(int64_t{width}), 1, INT32_MAX));
    // Only thin lines have dashes.
    const bool is_possible = style == PS_NULL || (PS_SOLID <= style && style < PS_NULL && size == 1);
    return AddObject(std::make_shared<PenObject>(is_possible ? style : PS_SOLID, size, color));
}

HGDIOBJ CreateSolidBrush(COLORREF color) { return AddObject(std::make_shared<BrushObject>(BrushObject::Solid, color)); }

HGDIOBJ CreateHatchBrush(int hatch, COLORREF color) {
    // IsOnHatch uses the style as an index, so others must not get past this point.
    return HS_HORIZONTAL <= hatch && hatch <= HS_DIAGCROSS ? AddObject(std::make_shared<BrushObject>(hatch, color))
                                                           : nullptr;
}

HGDIOBJ CreateRectRgn(int left, int top, int right, int bottom) {
    // The corners may come in any order.
    const RECT box{std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    return AddObject(std::make_shared<RegionObject>(box));
}

HGDIOBJ CreatePolygonRgn(const POINT* points, int count, int) {
    // Fewer than three corners enclose nothing. The fill mode passed in is not used.
    if (!points || count < 3) return nullptr;
    return AddObject(std::make_shared<RegionObject>(std::vector<POINT>(points, points + count)));
}

/* Clips. */

static int AddClip(DeviceContext& context, std::shared_ptr<const RegionObject> region) {
    auto& clips = context.state.clips;
    // However many boxes there are, only what they have in common counts.
    if (!clips.empty() && clips.back()->corners.empty() && region->corners.empty()) {
        // A new object, because the old one may be shared with a saved state or still have a
        // token.
        region = std::make_shared<RegionObject>(Intersect(clips.back()->box, region->box));
        clips.pop_back();
    }
    clips.push_back(std::move(region));
    context.UpdateArea();
    return 1;
}

// Replaces all clips by one region; a null token just removes them. A token that is not a region's
// gives 0 and changes nothing.
int SelectClipRgn(HDC dc, HGDIOBJ token) {
    DeviceContext* const context = FindContext(dc);
    const auto region = std::static_pointer_cast<RegionObject>(FindObject(token, GdiObject::Area));
    if (!context || (token && !region)) return 0;
    context->state.clips.clear();
    if (region) return AddClip(*context, region);
    context->UpdateArea();
    return 1;
}

// Adds to the clips in force, so the area can only shrink; RestoreDC or SelectClipRgn can widen it
// again.
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    DeviceContext* const context = FindContext(dc);
    return context ? AddClip(*context, std::make_shared<RegionObject>(RECT{left, top, right, bottom})) : 0;
}
