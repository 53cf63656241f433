// picture_dib.cpp: pictures as files and programs keep them: rows of 1, 4, 8, 24 or 32 bits a pixel, padded to 4 bytes.
#include "platform/graphics/gdi.h"
#include "platform/graphics/picture.h"
#include "platform/system/resources.h"

#include <array>
#include <cstring>
#include <map>

namespace {

// With both sides limited, a picture has at most 2^26 bytes a row and 2^24 rows, so 64-bit sizes
// can't overflow.
constexpr int LongestSide = 1 << 24;

/// What a header describes. `is_valid` is false for what can't be read.
struct Dib {
    // The palette is copied, but `bits` only points into the caller's memory, which has to stay
    // while rows are read.
    bool is_valid = false, is_top_down = false;
    int width = 0, height = 0, depth = 0;
    size_t stride = 0;
    const uint8_t* bits = nullptr;
    std::array<uint32_t, 256> palette{};

    // Each early return leaves `is_valid` false. `bits` may be null, as only the header and the
    // palette are read here; `GetDIBits` and `ReadBitmapFile` use that to learn the size of a
    // picture first.
    Dib(const BITMAPINFO* info, const void* bits, UINT usage) : bits(static_cast<const uint8_t*>(bits)) {
        if (!info || usage != DIB_RGB_COLORS) return;
        const BITMAPINFOHEADER& header = info->bmiHeader;
        width = header.biWidth;
        is_top_down = header.biHeight < 0;
        // The smallest int can't be negated, so the height is limited before its sign is turned.
        // What was limited becomes LongestSide + 1 and is refused below.
        height = std::max(header.biHeight, -LongestSide - 1);
        height = is_top_down ? -height : height;
        depth = header.biBitCount;
        const bool is_known = depth == 1 || depth == 4 || depth == 8 || depth == 24 || depth == 32;
        if (!is_known || header.biCompression != BI_RGB || header.biSize < sizeof header) return;
        if (width < 1 || height < 1 || width > LongestSide || height > LongestSide) return;
        // Rounds up to whole groups of 32 bits. Five pixels of 24 bits are 120 bits: (120 + 31) /
        // 32 = 4 groups, or 16 bytes, of which 15 are used.
        stride = (static_cast<size_t>(depth) * static_cast<size_t>(width) + 31) / 32 * 4;
        if (depth <= 8) {
            // A count of 0 stands for a full palette, and a larger one than the depth allows is
            // cut, so that `palette` can't overflow. Entries beyond the count stay black.
            const size_t most = size_t{1} << depth,
                         count = header.biClrUsed ? std::min<size_t>(header.biClrUsed, most) : most;
            // Counted by `biSize`, so longer headers are skipped as a whole.
            const char* const colors = reinterpret_cast<const char*>(info) + header.biSize;
            for (size_t i = 0; i < count; ++i) {
                RGBQUAD color;
                std::memcpy(&color, colors + i * sizeof color, sizeof color);
                palette[i] = static_cast<uint32_t>(color.rgbRed << 16 | color.rgbGreen << 8 | color.rgbBlue);
            }
        }
        is_valid = true;
    }

    /// Counted from the top.
    const uint8_t* GetRow(int y) const { return bits + stride * static_cast<size_t>(is_top_down ? y : height - 1 - y); }
};

/// The pixels of one depth; those of 32 bits with their fourth byte, the others without any.
template <int Depth>
struct DibPixels {
    const Dib& dib;
    // Set in each colour: 0xFF000000 for drawing, which makes it opaque, or 0 for copying, which
    // keeps the pixel as it is.
    uint32_t always;

    const uint8_t* GetRow(int y) const { return dib.GetRow(y); }
    uint32_t Get(const uint8_t* row, int x) const {
        if constexpr (Depth == 32) {
            uint32_t pixel;
            // The block may lie at any address, so the pixel is copied instead of read through a
            // cast pointer.
            std::memcpy(&pixel, row + ptrdiff_t{x} * 4, 4);
            return pixel | always;
        } else if constexpr (Depth == 24) {
            const uint8_t* const bytes = row + ptrdiff_t{x} * 3;
            return static_cast<uint32_t>(bytes[0] | bytes[1] << 8 | bytes[2] << 16) | always;
        } else {
            constexpr int in_byte = 8 / Depth;
            // The leftmost pixel is in the highest bits of a byte. With 4 bits, x = 3 is in byte 1
            // and is shifted by (2 - 1 - 1) * 4 = 0, which gives the lower half.
            return dib.palette[row[x / in_byte] >> (in_byte - 1 - x % in_byte) * Depth & ((1 << Depth) - 1)] | always;
        }
    }
};

/// Calls `use` with the pixels, as it has to be compiled for each depth.
template <class Use>
void WithPixels(const Dib& dib, uint32_t always, Use use) {
    // A valid `Dib` has one of these depths. For an invalid one `use` might not be called at all,
    // so callers check first.
    switch (dib.depth) {
        case 1:
            return use(DibPixels<1>{dib, always});
        case 4:
            return use(DibPixels<4>{dib, always});
        case 8:
            return use(DibPixels<8>{dib, always});
        case 24:
            return use(DibPixels<24>{dib, always});
        case 32:
            return use(DibPixels<32>{dib, always});
    }
}

Surface* FindSurface(HGDIOBJ token) {
    // The kind is checked before the cast. The result is borrowed: it shares no ownership and
    // lasts only as long as the bitmap keeps its surface.
    const auto bitmap = FindObject(token, GdiObject::Bitmap);
    return bitmap ? static_cast<BitmapObject&>(*bitmap).surface.get() : nullptr;
}

/// Calls `copy(row in the bitmap, row in the block, columns)` for the rows that both have. The block begins with the
/// row `first` of the picture that its header describes, and that is the lowest one unless it is top-down.
template <class Copy>
int ForEachRow(const Surface& surface, const Dib& dib, UINT first, UINT rows, Copy copy) {
    // Taken in 64 bits, so that a `first` beyond the height gives 0 rows instead of wrapping
    // around. With a height of 10, first 8 and 5 rows asked for, 2 are left.
    const int64_t count = std::clamp<int64_t>(int64_t(dib.height) - first, 0, rows);
    for (int64_t i = 0; i < count; ++i) {
        const int64_t line = first + i, y = dib.is_top_down ? line : surface.height - 1 - line;
        if (y >= 0 && y < surface.height)
            copy(surface.GetRow(static_cast<int>(y)), i, std::min(surface.width, dib.width));
    }
    // Lines that were passed over count as well.
    return static_cast<int>(count);
}

}  // namespace

int StretchDIBits(HDC handle, int x, int y, int width, int height, int sx, int sy, int swidth, int sheight,
                  const void* bits, const BITMAPINFO* info, UINT usage, DWORD rop) {
    const DeviceContext* const dc = FindContext(handle);
    const Dib dib(info, bits, usage);
    // Mirrored targets, with a negative width or height, are refused, as is any operation but
    // plain copying.
    if (!dc || !bits || !dib.is_valid || rop != SRCCOPY || width < 1 || height < 1) return 0;
    // The source counts from its first row in memory.
    const PixelBox from{sx, dib.is_top_down ? sy : int64_t(dib.height) - sy - sheight, swidth, sheight};
    // The part must lie wholly in the picture, since its rows are read unchecked. For 100 rows
    // stored bottom-up, `sy` 10 and `sheight` 20 give a top of 100 - 10 - 20 = 70.
    if (sx < 0 || from.top < 0 || swidth < 1 || sheight < 1 || from.left + swidth > dib.width ||
        from.top + sheight > dib.height)
        return 0;
    const PixelBox to{int64_t(x) + dc->origin.x, int64_t(y) + dc->origin.y, width, height};
    // Full opacity is forced, so the fourth byte of 32-bit pixels has no effect here.
    WithPixels(dib, 0xFF000000, [&](const auto& pixels) { DrawPicture(*dc, to, from, pixels); });
    return sheight;
}

int SetDIBits(HDC, HGDIOBJ bitmap, UINT first, UINT rows, const void* bits, const BITMAPINFO* info, UINT usage) {
    Surface* const surface = FindSurface(bitmap);
    const Dib dib(info, bits, usage);
    if (!surface || !bits || !dib.is_valid) return 0;
    int copied = 0;
    // Nothing is added to the pixels, so 32-bit ones keep their fourth byte in the bitmap.
    WithPixels(dib, 0, [&](const auto& pixels) {
        copied = ForEachRow(*surface, dib, first, rows, [&](uint32_t* to, int64_t row, int columns) {
            // Counted in memory order and not by `GetRow`: the block starts with row `first`, and
            // `ForEachRow` has already found the line of the bitmap that belongs to it.
            const uint8_t* const from = dib.bits + dib.stride * static_cast<size_t>(row);
            for (int x = 0; x < columns; ++x) to[x] = pixels.Get(from, x);
        });
    });
    return copied;
}

int GetDIBits(HDC, HGDIOBJ bitmap, UINT first, UINT rows, void* bits, BITMAPINFO* info, UINT usage) {
    const Surface* const surface = FindSurface(bitmap);
    if (!surface || !info) return 0;
    BITMAPINFOHEADER& header = info->bmiHeader;
    // Without memory for pixels this is a question for the format. The header is filled in,
    // keeping a depth of 24 if the caller set it and taking 32 otherwise; the positive height
    // means bottom-up.
    if (!bits) {
        const WORD depth = header.biBitCount == 24 ? 24 : 32;
        header = {sizeof header, surface->width, surface->height, 1, depth, BI_RGB, 0, 0, 0, 0, 0};
    }
    // Made only now, so that it sees the header that may just have been written.
    const Dib dib(info, bits, usage);
    // Depths with a palette are refused, as no palette is made here.
    if (!dib.is_valid || dib.depth < 24) return 0;
    header.biSizeImage = static_cast<DWORD>(dib.stride * static_cast<size_t>(dib.height));
    if (!bits) return dib.height;
    return ForEachRow(*surface, dib, first, rows, [&](const uint32_t* from, int64_t row, int columns) {
        uint8_t* to = static_cast<uint8_t*>(bits) + dib.stride * static_cast<size_t>(row);
        if (dib.depth == 32) {
            std::memcpy(to, from, static_cast<size_t>(columns) * 4);
            return;
        }
        // The lowest three bytes of a pixel are blue, green and red in memory, which is the order
        // of 24-bit rows.
        for (int x = 0; x < columns; ++x, to += 3) std::memcpy(to, &from[x], 3);
    });
}

HGDIOBJ CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD init, const void* bits, const BITMAPINFO* info,
                       UINT usage) {
    // Also keeps `std::abs` below from the smallest int, which has no positive counterpart.
    if (!header || header->biHeight <= -LongestSide) return nullptr;
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, header->biWidth, std::abs(header->biHeight));
    // Without CBM_INIT the bitmap is returned as it was created. With it, no copied rows means
    // failure, and the new bitmap is deleted again.
    if (!(init & CBM_INIT) ||
        SetDIBits(dc, bitmap, 0, static_cast<UINT>(std::abs(header->biHeight)), bits, info, usage))
        return bitmap;
    DeleteObject(bitmap);
    return nullptr;
}

/// From a file in memory; null when it is damaged.
static HGDIOBJ ReadBitmapFile(std::string_view file) {
    // The part after the two letters "BM". It is read separately because a struct that began with
    // them would get padding. Together, 2 + 12 + 40 bytes make the least size of a file.
    struct FileHeader {
        uint32_t size, reserved, pixels;
    } start;
    BITMAPINFO info;
    constexpr size_t header_size = 2 + sizeof start + sizeof info.bmiHeader;
    if (!file.starts_with("BM") || file.size() < header_size) return nullptr;
    std::memcpy(&start, file.data() + 2, sizeof start);
    std::memcpy(&info.bmiHeader, file.data() + 2 + sizeof start, sizeof info.bmiHeader);
    // `info` has room for a single colour, so `Dib` would read a palette beyond its end.
    if (info.bmiHeader.biBitCount < 24) return nullptr;
    const Dib dib(&info, nullptr, DIB_RGB_COLORS);
    const size_t size = dib.stride * static_cast<size_t>(dib.height);
    // The order counts: only after `start.pixels` is known to be within the file can it be
    // subtracted from the size without wrapping around.
    if (!dib.is_valid || start.pixels > file.size() || size > file.size() - start.pixels) return nullptr;
    return CreateDIBitmap(nullptr, &info.bmiHeader, CBM_INIT, file.data() + start.pixels, &info, DIB_RGB_COLORS);
}

HGDIOBJ LoadIconW(HMODULE, const char16_t* name) {
    const auto id = reinterpret_cast<uintptr_t>(name);
    // Resources are known by number, passed in place of a pointer; a real string has a higher
    // address and isn't looked up.
    if (id > 0xFFFF) return nullptr;
    // Each is made once and stays, for hosts keep icons as they like.
    static auto& made = *new std::map<uintptr_t, HGDIOBJ>;
    const auto [icon, is_new] = made.try_emplace(id);
    // A failed read leaves null in the map, so it isn't tried again.
    if (is_new) icon->second = ReadBitmapFile(FindResource("ICON", static_cast<int64_t>(id)));
    return icon->second;
}

// Unlike icons, each call makes a new bitmap, which the caller has to delete.
HGDIOBJ LoadBitmapW(HMODULE, const char16_t* name) {
    const auto id = reinterpret_cast<uintptr_t>(name);
    return id <= 0xFFFF ? ReadBitmapFile(FindResource("BITMAP", static_cast<int64_t>(id))) : nullptr;
}
