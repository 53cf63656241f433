// stretch.cpp: pictures of any depth and size, put on device contexts and bitmaps.
#include "platform/raster.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

/// The rows of a picture that the caller holds in memory.
struct Rows {
    const uint8_t* bits;
    const BITMAPINFO* info;
    int depth, width, height;
    size_t stride;

    Rows(const void* bits, const BITMAPINFO* info)
        : bits(static_cast<const uint8_t*>(bits)),
          info(info),
          depth(info->bmiHeader.biBitCount),
          width(info->bmiHeader.biWidth),
          height(std::abs(info->bmiHeader.biHeight)),
          stride((static_cast<size_t>(depth) * static_cast<size_t>(width) + 31) / 32 * 4) {}

    bool IsValid() const {
        const bool known = depth == 1 || depth == 4 || depth == 8 || depth == 24 || depth == 32;
        return bits && known && width > 0 && height > 0 && info->bmiHeader.biCompression == BI_RGB;
    }
    /// In the order of the picture, from the top.
    const uint8_t* GetRow(int y) const {
        return bits + stride * static_cast<size_t>(info->bmiHeader.biHeight > 0 ? height - 1 - y : y);
    }
    /// With the alpha of 32 bits.
    uint32_t GetPixel(const uint8_t* row, int x) const {
        if (depth >= 24) {
            const uint8_t* pixel = row + x * (depth / 8);
            return (depth == 32 ? uint32_t{pixel[3]} << 24 : 0) | uint32_t{pixel[2]} << 16 | uint32_t{pixel[1]} << 8 | pixel[0];
        }
        const int in_byte = 8 / depth, shift = (in_byte - 1 - x % in_byte) * depth;
        const RGBQUAD& color = info->bmiColors[row[x / in_byte] >> shift & ((1 << depth) - 1)];
        return uint32_t{color.rgbRed} << 16 | uint32_t{color.rgbGreen} << 8 | color.rgbBlue;
    }
};

}  // namespace

/// Calls `put(pixel, column, row)` for the pixels of a box that may be drawn on, with the place in the source that each
/// one shows.
template <class Put>
static void ForEachStretched(const DeviceContext& dc, const RECT& box, const RECT& source, Put put) {
    const RECT shown = Intersect(box, dc.area_box);
    if (IsEmpty(shown)) return;
    const auto scale = [](int at, int size, int to) { return static_cast<int>(int64_t{at} * to / size); };
    std::vector<int> columns;
    for (int x = shown.left; x < shown.right; ++x)
        columns.push_back(source.left + scale(x - box.left, GetWidth(box), GetWidth(source)));
    for (int y = shown.top; y < shown.bottom; ++y) {
        const int row = source.top + scale(y - box.top, GetHeight(box), GetHeight(source));
        ForEachRun(dc, y, shown.left, shown.right, [&](uint32_t* at, int count, int x, int) {
            const int* column = &columns[static_cast<size_t>(x - shown.left)];
            for (int i = 0; i < count; ++i) put(at[i], column[i], row);
        });
    }
}

static bool IsInside(const RECT& a, const RECT& b) {
    return a.left >= b.left && a.top >= b.top && a.right <= b.right && a.bottom <= b.bottom;
}

static RECT GetBox(const DeviceContext& dc, int x, int y, int width, int height) {
    return Offset({x, y, x + width, y + height}, dc.origin.x, dc.origin.y);
}

int StretchDIBits(HDC handle, int x, int y, int width, int height, int sx, int sy, int swidth, int sheight, const void* bits,
                  const BITMAPINFO* info, UINT, DWORD rop) {
    const DeviceContext* dc = FindContext(handle);
    if (!dc || !info || rop != SRCCOPY) return 0;
    const Rows rows(bits, info);
    // The source is counted from its first row in memory.
    const int from_top = info->bmiHeader.biHeight > 0 ? rows.height - sy - sheight : sy;
    const RECT source{sx, from_top, sx + swidth, from_top + sheight}, box = GetBox(*dc, x, y, width, height);
    if (!rows.IsValid() || IsEmpty(box) || IsEmpty(source) || !IsInside(source, {0, 0, rows.width, rows.height})) return 0;
    ForEachStretched(*dc, box, source, [&](uint32_t& pixel, int column, int row) {
        pixel = rows.GetPixel(rows.GetRow(row), column) & 0xFFFFFF;
    });
    return sheight;
}

/// Draws what another context shows, pixel by pixel.
template <class Mix>
static bool StretchFrom(HDC handle, int x, int y, int width, int height, HDC from_handle, int sx, int sy, int swidth,
                        int sheight, Mix mix) {
    const DeviceContext *to = FindContext(handle), *from = FindContext(from_handle);
    if (!to || !from) return false;
    const Surface& picture = *from->surface;
    const RECT source = GetBox(*from, sx, sy, swidth, sheight), box = GetBox(*to, x, y, width, height);
    if (IsEmpty(box) || IsEmpty(source) || !IsInside(source, {0, 0, picture.width, picture.height})) return false;
    ForEachStretched(*to, box, source,
                     [&](uint32_t& pixel, int column, int row) { pixel = mix(picture.GetRow(row)[column], pixel); });
    return true;
}

BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth, int sheight, UINT color) {
    const uint32_t left_out = GetPixelOf(color);
    return StretchFrom(dc, x, y, width, height, source, sx, sy, swidth, sheight, [=](uint32_t from, uint32_t to) {
        from &= 0xFFFFFF;
        return from == left_out ? to : from;
    });
}

BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth, int sheight,
                BLENDFUNCTION blend) {
    const uint32_t constant = blend.SourceConstantAlpha;
    const bool has_alpha = blend.AlphaFormat & AC_SRC_ALPHA;
    const auto part = [](uint32_t value, uint32_t of_255) { return (value * of_255 + 127) / 255; };
    return StretchFrom(dc, x, y, width, height, source, sx, sy, swidth, sheight, [=](uint32_t from, uint32_t to) {
        // Colours with an alpha are multiplied by it already.
        const uint32_t rest = 255 - (has_alpha ? part(from >> 24, constant) : constant);
        uint32_t mixed = 0;
        for (const int shift : {0, 8, 16})
            mixed |= std::min(part(from >> shift & 0xFF, constant) + part(to >> shift & 0xFF, rest), 255u) << shift;
        return mixed;
    });
}

/* Whole rows of bitmaps. */

static std::shared_ptr<Surface> FindBitmap(HGDIOBJ token) {
    const auto bitmap = FindObject(token, GdiObject::Bitmap);
    return bitmap ? static_cast<BitmapObject&>(*bitmap).surface : nullptr;
}

int SetDIBits(HDC, HGDIOBJ bitmap, UINT first, UINT count, const void* bits, const BITMAPINFO* info, UINT) {
    const auto surface = FindBitmap(bitmap);
    if (!surface || !info || !bits) return 0;
    const Rows rows(bits, info);
    if (!rows.IsValid()) return 0;
    const int width = std::min(rows.width, surface->width);
    const int last = std::min({static_cast<int>(first + count), rows.height, surface->height});
    // Rows are counted from the bottom, unless the picture has the top one first.
    for (int i = static_cast<int>(first); i < last; ++i) {
        const uint8_t* from = rows.bits + rows.stride * (static_cast<size_t>(i) - first);
        uint32_t* to = surface->GetRow(info->bmiHeader.biHeight > 0 ? surface->height - 1 - i : i);
        for (int x = 0; x < width; ++x) to[x] = rows.GetPixel(from, x);
    }
    return std::max(last - static_cast<int>(first), 0);
}

int GetDIBits(HDC, HGDIOBJ bitmap, UINT first, UINT count, void* bits, BITMAPINFO* info, UINT) {
    const auto surface = FindBitmap(bitmap);
    if (!surface || !info) return 0;
    BITMAPINFOHEADER& header = info->bmiHeader;
    if (!bits) {
        header = {.biSize = sizeof header, .biWidth = surface->width, .biHeight = surface->height, .biPlanes = 1, .biBitCount = 32};
        header.biSizeImage = static_cast<DWORD>(surface->width) * static_cast<DWORD>(surface->height) * 4;
        return surface->height;
    }
    const size_t bytes = header.biBitCount / 8u;
    if ((bytes != 3 && bytes != 4) || header.biWidth < 1) return 0;
    const size_t stride = (bytes * static_cast<size_t>(header.biWidth) + 3) / 4 * 4;
    const int width = std::min(header.biWidth, surface->width), last = std::min(static_cast<int>(first + count), surface->height);
    for (int i = static_cast<int>(first); i < last; ++i) {
        uint8_t* to = static_cast<uint8_t*>(bits) + stride * (static_cast<size_t>(i) - first);
        const uint32_t* from = surface->GetRow(header.biHeight > 0 ? surface->height - 1 - i : i);
        for (int x = 0; x < width; ++x, to += bytes) std::memcpy(to, &from[x], bytes);
    }
    return std::max(last - static_cast<int>(first), 0);
}
