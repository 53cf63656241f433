// device.cpp: what windows need of device contexts so far. The rest of the drawing functions is still to come.
#include "platform/device.h"

#include <algorithm>
#include <new>
#include <unordered_map>

namespace {

struct DeviceContext {
    // Shared, so the pixels live on until DeleteDC even if the caller lets go of the surface.
    std::shared_ptr<Surface> surface;
    POINT origin{};
    // In pixels of the surface and already cut to its bounds by CreateSurfaceDC; FillRect relies
    // on this and checks no bounds itself.
    Region clip;
};

/// Never destroyed, as the windows that use them.
struct Objects {
    std::unordered_map<HDC, DeviceContext> contexts;
    std::unordered_map<HGDIOBJ, COLORREF> brushes;
    // Contexts and brushes draw from the same counter, so no handle stands for both. The first one
    // is 0x60000004.
    uintptr_t last = 0x60000000;
};

Objects& GetObjects() {
    static Objects& objects = *new Objects;
    return objects;
}

}  // namespace

std::shared_ptr<Surface> CreateSurface(int width, int height) {
    auto surface = std::make_shared<Surface>();
    surface->width = surface->stride = std::max(width, 0);
    surface->height = std::max(height, 0);
    // A size too large for the vector throws as well as a lack of memory, and both end in null.
    try {
        surface->memory.assign(size_t(surface->stride) * surface->height, 0xFFFFFF);
    } catch (const std::exception&) {
        return nullptr;
    }
    surface->pixels = surface->memory.data();
    return surface;
}

HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const Region& clip) {
    Objects& objects = GetObjects();
    const HDC dc = reinterpret_cast<HDC>(objects.last += 4);
    Region inside = clip;
    // Has to come before `surface` is moved away in the next statement.
    inside.Intersect(RECT{0, 0, surface->width, surface->height});
    objects.contexts[dc] = {std::move(surface), origin, std::move(inside)};
    return dc;
}

HDC CreateScreenDC() {
    // A surface of 0 by 0 leaves an empty clip, so FillRect succeeds without ever touching the
    // null pixels.
    return CreateSurfaceDC(std::make_shared<Surface>(), {}, {});
}

BOOL DeleteDC(HDC dc) {
    return GetObjects().contexts.erase(dc) != 0;
}

HGDIOBJ CreateSolidBrush(COLORREF color) {
    Objects& objects = GetObjects();
    const HGDIOBJ brush = reinterpret_cast<HGDIOBJ>(objects.last += 4);
    objects.brushes[brush] = color;
    return brush;
}

BOOL DeleteObject(HGDIOBJ object) {
    return GetObjects().brushes.erase(object) != 0;
}

int FillRect(HDC dc, const RECT* rect, HGDIOBJ brush) {
    const auto context = GetObjects().contexts.find(dc);
    const auto color = GetObjects().brushes.find(brush);
    if (!rect || context == GetObjects().contexts.end() || color == GetObjects().brushes.end()) return 0;
    const auto& [surface, origin, clip] = context->second;
    // Red and blue change places: 0x0000FF becomes 0xFF0000.
    const uint32_t pixel = GetPixelOf(color->second);
    for (int i = 0; i < clip.GetCount(); ++i) {
        // The rectangle moves from the context's coordinates to those of the surface: with an
        // origin of (5, 5), {0, 0, 10, 10} becomes {5, 5, 15, 15}. A part with no width or height
        // is passed over below.
        const RECT part = Intersect(clip.GetRect(i), Offset(*rect, origin.x, origin.y));
        for (int y = part.top; y < part.bottom && part.left < part.right; ++y)
            std::fill_n(surface->pixels + size_t(y) * surface->stride + part.left, GetWidth(part), pixel);
    }
    return 1;
}
