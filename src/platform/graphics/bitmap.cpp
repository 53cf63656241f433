// bitmap.cpp: pictures in memory, and copying between them.
#include "platform/graphics/gdi.h"
#include "platform/graphics/raster.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

HGDIOBJ CreateCompatibleBitmap(HDC, int width, int height) {
    if (width < 1 || height < 1) return nullptr;
    auto surface = CreateSurface(width, height);
    // A size that CreateSurface refuses ends as a null handle, too.
    return surface ? AddObject(std::make_shared<BitmapObject>(std::move(surface))) : nullptr;
}

BitmapPixels GetBitmapPixels(HGDIOBJ token) {
    const auto bitmap = FindObject(token, GdiObject::Bitmap);
    if (!bitmap) return {};
    const Surface& surface = *static_cast<BitmapObject&>(*bitmap).surface;
    // The pointer does not keep the bitmap alive, so it must not outlast it. The stride is
    // negative for bitmaps that lie bottom row first.
    return {surface.pixels, surface.width, surface.height, surface.stride};
}

BOOL BitBlt(HDC handle, int x, int y, int width, int height, HDC from_handle, int sx, int sy, DWORD rop) {
    // Other operations are passed on without the source.
    if (rop != SRCCOPY) return PatBlt(handle, x, y, width, height, rop);
    const DeviceContext *const to = FindContext(handle), *const from = FindContext(from_handle);
    if (!to || !from || from->printer) return false;
    // A printer has no pixels to write to; blending with full opacity amounts to a plain copy.
    if (to->printer)
        return AlphaBlend(handle, x, y, width, height, from_handle, sx, sy, width, height, {AC_SRC_OVER, 0, 255, 0});
    // The way from a pixel to the one that it is copied from; only what is there can be copied.
    const int64_t dx = int64_t{sx} + from->origin.x - x - to->origin.x,
                  dy = int64_t{sy} + from->origin.y - y - to->origin.y;
    const Surface& source = *from->surface;
    const RECT there = MakeRect(-dx, -dy, source.width - dx, source.height - dy);
    const RECT box =
        Intersect(Intersect(to->GetBox(x, y, int64_t{x} + width, int64_t{y} + height), there), to->area_box);
    if (IsEmpty(box)) return true;
    // Within one picture, nothing may be written over that is still to be read.
    const bool same = from->surface == to->surface, upwards = same && dy < 0;
    std::vector<uint32_t> kept;
    for (int i = 0; i < GetHeight(box); ++i) {
        const int row = upwards ? box.bottom - 1 - i : box.top + i;
        const uint32_t* pixels = source.GetRow(static_cast<int>(row + dy)) + box.left + dx;
        // Source and target may overlap within a row, which memcpy does not allow, and a clipped
        // row is written in several runs.
        if (same) {
            kept.assign(pixels, pixels + GetWidth(box));
            pixels = kept.data();
        }
        ForEachRun(*to, row, box.left, box.right, [&](uint32_t* at, int count, int column, int) {
            std::memcpy(at, pixels + (column - box.left), static_cast<size_t>(count) * 4);
        });
    }
    return true;
}

/* Bitmaps whose memory the caller sees. */

namespace {

struct Section24;

/// All that exist. Never destroyed: hosts may delete theirs while the program ends.
std::vector<Section24*>& sections = *new std::vector<Section24*>;

/// Drawn with 32 bits a pixel and handed out with 24.
struct Section24 : BitmapObject {
    const bool top_down;
    // Rows are padded to 4 bytes: 5 pixels take 15 bytes and get 16. The members are initialized
    // in this order, and the memory below depends on this size.
    const size_t row_size = (static_cast<size_t>(surface->width) * 3 + 3) / 4 * 4;
    /// Null when there is not that much memory.
    const std::unique_ptr<uint8_t[]> bytes{new (std::nothrow)
                                               uint8_t[row_size * static_cast<size_t>(surface->height)]()};

    Section24(std::shared_ptr<Surface> surface, bool top_down) : BitmapObject(std::move(surface)), top_down(top_down) {
        sections.push_back(this);
    }
    ~Section24() override { std::erase(sections, this); }

    // Copies one way, from the surface to the caller's memory; what the caller writes there is
    // replaced. The bytes of a pixel go blue, green, red.
    void Update() const {
        for (int y = 0; y < surface->height; ++y) {
            const uint32_t* from = surface->GetRow(y);
            uint8_t* to = bytes.get() + row_size * static_cast<size_t>(top_down ? y : surface->height - 1 - y);
            for (int x = 0; x < surface->width; ++x, to += 3) {
                to[0] = static_cast<uint8_t>(from[x]);
                to[1] = static_cast<uint8_t>(from[x] >> 8);
                to[2] = static_cast<uint8_t>(from[x] >> 16);
            }
        }
    }
};

}  // namespace

HGDIOBJ CreateDIBSection(HDC, const BITMAPINFO* info, UINT, void** bits, HGDIOBJ, DWORD) {
    if (!info) return nullptr;
    const BITMAPINFOHEADER& header = info->bmiHeader;
    const bool top_down = header.biHeight < 0;
    // A negative height means that the top row comes first. The smallest integer has no positive
    // counterpart, so it is refused before its absolute value is taken.
    if (header.biWidth < 1 || !header.biHeight || header.biHeight == INT32_MIN) return nullptr;
    if (header.biBitCount != 24 && header.biBitCount != 32) return nullptr;
    auto surface = CreateSurface(header.biWidth, std::abs(header.biHeight));
    if (!surface) return nullptr;
    // New surfaces are white, but a section starts out zeroed.
    std::fill(surface->memory.begin(), surface->memory.end(), 0);
    if (header.biBitCount == 24) {
        auto section = std::make_shared<Section24>(std::move(surface), top_down);
        if (!section->bytes) return nullptr;
        if (bits) *bits = section->bytes.get();
        return AddObject(std::move(section));
    }
    // The caller gets the start of the memory, so this must happen before the pointer moves to the
    // top row. With 3 rows of 4 pixels, the top row then begins at pixel 8 and the stride is -4.
    if (bits) *bits = surface->pixels;
    if (!top_down) {
        surface->pixels += surface->stride * (surface->height - 1);
        surface->stride = -surface->stride;
    }
    return AddObject(std::make_shared<BitmapObject>(std::move(surface)));
}

BOOL GdiFlush() {
    // Every section is copied whole, whether anything was drawn or not.
    for (const Section24* const section : sections) section->Update();
    return true;
}
