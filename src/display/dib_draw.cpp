// dib_draw.cpp: pictures on device contexts, and what shines through them.
#include "display/dib.h"

#include "platform/graphics/device.h"
#include "platform/graphics/gdi.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <vector>

// Drawing functions want the palette right behind the header.
static_assert(offsetof(CKwDib, palette) == offsetof(CKwDib, header) + sizeof(BITMAPINFOHEADER));

bool CKwDib::Draw(const CKwDibDrawReq& request) const {
    if (!pixels) return false;
    int width = header.biWidth, height = header.biHeight;
    // y grows downwards and `bottom` is the lowest row included: 10 rows around y = 100 have
    // bottom 105 and fill 96 to 105.
    int left = request.x - width / 2, bottom = request.y + height / 2;
    if (request.width && request.height) {
        if (request.width < 2 || request.height < 2) return false;
        // Larger sizes are cut to this before they become int, which could not hold all of them.
        constexpr uint32_t most = 1 << 30;
        width = static_cast<int>(std::min(request.width, most));
        height = static_cast<int>(std::min(request.height, most));
        left = request.x;
        bottom = request.y;
    }
    const RECT box{left, bottom - height + 1, left + width, bottom + 1};
    RECT seen = box;
    if (request.clip) {
        const RECT& clip = request.clip_box;
        // The clip box includes its right and bottom pixels while a RECT here ends before them,
        // hence the 1.
        seen = {std::max(box.left, clip.left), std::max(box.top, clip.top), std::min(box.right, clip.right + 1),
                std::min(box.bottom, clip.bottom + 1)};
    }
    // Nothing in sight counts as drawn, not as a failure.
    if (seen.left >= seen.right || seen.top >= seen.bottom) return true;

    const HDC dc = request.dc;
    const int saved = SaveDC(dc);
    // Stretch always draws the whole box, so this is what keeps it inside the visible part.
    // RestoreDC takes the clipping and the stretch mode back.
    IntersectClipRect(dc, seen.left, seen.top, seen.right, seen.bottom);
    SetStretchBltMode(dc, COLORONCOLOR);
    const bool sees_through = has_alpha || transparency == OneColor || transparency == ConstantAlpha;
    // If the transparent way fails, the picture is still shown, but opaque.
    if (!sees_through || !BlitTransparent(dc, box, seen)) Stretch(dc, box);
    RestoreDC(dc, saved);
    return true;
}

void CKwDib::Stretch(HDC dc, const RECT& box) const {
    // The header is passed as a BITMAPINFO, whose colours are read from the palette that lies
    // right behind it.
    StretchDIBits(dc, box.left, box.top, box.right - box.left, box.bottom - box.top, 0, 0, header.biWidth,
                  header.biHeight, pixels.get(), reinterpret_cast<const BITMAPINFO*>(&header), DIB_RGB_COLORS, SRCCOPY);
}

/// A colour as blending wants it: its parts multiplied by its opacity, which stands above them.
static uint32_t Dim(int color, uint32_t opacity) {
    uint32_t dimmed = opacity << 24;
    // Adding 127 rounds to the nearest: a part of 200 at opacity 128 gives (25600 + 127) / 255 =
    // 100. AlphaBlend needs parts multiplied like this when it uses the alpha of each pixel.
    for (int part = 0; part < 24; part += 8)
        dimmed |= ((static_cast<uint32_t>(color) >> part & 0xFF) * opacity + 127) / 255 << part;
    return dimmed;
}

/// `box` is where the picture lies, `seen` what of it can be seen.
bool CKwDib::BlitTransparent(HDC dc, const RECT& box, const RECT& seen) const {
    const int width = seen.right - seen.left, height = seen.bottom - seen.top;
    // Only as large as the visible part, so a picture magnified far beyond the screen does not
    // take memory for all of its box. Draw has made sure that this part is not empty.
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, width, height);
    if (!bitmap) return false;
    const HDC memory = CreateCompatibleDC(dc);
    if (has_alpha) {
        std::vector<uint8_t> copy(size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height));
        uint8_t* to = copy.data();
        // Goes upwards because the bitmap below has a positive height and so wants its bottom row
        // first. Rows of 4 byte pixels need no padding.
        for (int y = seen.bottom - 1; y >= seen.top; --y) {
            // Each pixel takes the nearest one before it: with 100 rows shown in 50, the pixel 10
            // below the top shows row 20 from the top, which is row 79 in memory. 64 bits keep the
            // product from overflowing.
            const int64_t from_top = (int64_t{y} - box.top) * header.biHeight / (box.bottom - box.top);
            const uint8_t* const row = GetRow(header.biHeight - 1 - static_cast<int>(from_top));
            for (int x = seen.left; x < seen.right; ++x, to += 4) {
                const uint8_t* from = row + 4 * ((int64_t{x} - box.left) * header.biWidth / (box.right - box.left));
                const uint32_t color = Dim(from[0] | from[1] << 8 | from[2] << 16, from[3]);
                std::memcpy(to, &color, sizeof color);
            }
        }
        const BITMAPINFO info{
            {.biSize = sizeof header, .biWidth = width, .biHeight = height, .biPlanes = 1, .biBitCount = 32}, {}};
        // Must come before SelectObject: SetDIBits wants a bitmap that is not selected into a
        // device context.
        SetDIBits(memory, bitmap, 0, static_cast<UINT>(height), copy.data(), &info, DIB_RGB_COLORS);
    }
    SelectObject(memory, bitmap);
    // The box is shifted so that the corner of `seen` falls on (0, 0) of the bitmap; the scale
    // stays that of the whole picture.
    if (!has_alpha)
        Stretch(memory, {box.left - seen.left, box.top - seen.top, box.right - seen.left, box.bottom - seen.top});
    // Alpha in the pixels goes before the `transparency` setting, whose constant opacity is then
    // not used.
    const BLENDFUNCTION blend =
        has_alpha ? BLENDFUNCTION{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA} : BLENDFUNCTION{AC_SRC_OVER, 0, constant_alpha, 0};
    const bool drawn =
        has_alpha || transparency == ConstantAlpha
            ? AlphaBlend(dc, seen.left, seen.top, width, height, memory, 0, 0, width, height, blend)
            : TransparentBlt(dc, seen.left, seen.top, width, height, memory, 0, 0, width, height, transparent_color);
    // The context goes first, since a bitmap cannot be deleted while it is selected into one.
    DeleteDC(memory);
    DeleteObject(bitmap);
    return drawn;
}

/* Slanting pictures. */

/// Those pixels of a row that show something of the picture, which lies between 0 and `size` on this axis.
static void Narrow(double start, double step, double size, double& first, double& end) {
    // Without a step the whole row has the same place on this axis: it stays as it is or becomes
    // empty.
    if (step == 0) {
        if (!(start >= 0 && start < size)) end = first;
        return;
    }
    // Start -10, step 2 and size 100 give 5 and 55. A negative step swaps the two, hence min and
    // max. The range is only ever narrowed, so both axes can be applied in turn.
    const double a = -start / step, b = (size - start) / step;
    first = std::max(first, std::min(a, b));
    end = std::min(end, std::max(a, b));
}

// Walks each device row through the picture in equal steps and writes colours ready for
// AlphaBlend. Pixels that miss the picture are left untouched, so the target has to be transparent
// beforehand.
template <int Bits>
void CKwDib::FillSlanting(const CKwDibSlant& slant, const BitmapPixels& target) const {
    // Places in the picture are whole numbers, of which the lower 32 bits are the fraction.
    const auto to_fixed = [](double place) {
        // The limit of 2^30 keeps the result within 2^62. Floor, not truncation, puts -0.5 at -1,
        // so that places just outside do not count as column or row 0.
        constexpr double one = 4294967296.0, farthest = 1 << 30;
        return static_cast<int64_t>(std::floor(std::clamp(place, -farthest, farthest) * one));
    };
    const int64_t dx = to_fixed(slant.right.x), dy = to_fixed(slant.right.y);
    const auto is_inside = [&](int64_t x, int64_t y) {
        return 0 <= x >> 32 && x >> 32 < header.biWidth && 0 <= y >> 32 && y >> 32 < header.biHeight;
    };
    // In a picture that is shown much smaller any pixel nearby will do. Rows that neighbours share are in reach already:
    // else each pixel would be a way to memory of its own.
    int64_t shared_rows = 1;
    while (shared_rows * 6 <= GeLength(slant.right.y, slant.down.y)) shared_rows *= 2;
    uint32_t colors[256];
    const uint32_t opacity = transparency == ConstantAlpha ? constant_alpha : 255;
    // A colour here has 24 bits at most, so 0xFFFFFFFF matches none.
    const uint32_t hole = transparency == OneColor ? GetPixelOf(transparent_color) : 0xFFFFFFFF;
    const auto show = [&](int color) {
        if (static_cast<uint32_t>(color) == hole) return 0u;
        return opacity == 255 ? static_cast<uint32_t>(color) | 0xFF000000 : Dim(color, opacity);
    };
    // With a palette, opacity and hole are settled once for each entry instead of for each pixel.
    if constexpr (Bits <= 8)
        for (uint32_t i = 0; i < CountColors(); ++i)
            colors[i] = show(palette[i].rgbBlue | palette[i].rgbGreen << 8 | palette[i].rgbRed << 16);

    for (int row = 0; row < target.height; ++row) {
        uint32_t* const to = target.pixels + row * target.stride;
        // Computed afresh for every row, so the rounding of the steps does not add up down the
        // picture.
        const CGePoint begin = slant.start + slant.down * row;
        double first = 0, end = target.width;
        Narrow(begin.x, slant.right.x, header.biWidth, first, end);
        Narrow(begin.y, slant.right.y, header.biHeight, first, end);
        if (!(first < end)) continue;
        // These come from floating point and may be off by a pixel, which the loops below correct
        // with the same whole numbers that the walk uses.
        int i = static_cast<int>(first), last = static_cast<int>(std::ceil(end)) - 1;
        int64_t x = to_fixed(begin.x + slant.right.x * i), y = to_fixed(begin.y + slant.right.y * i);
        // Both ends are exact only now.
        for (; i <= last && !is_inside(x, y); ++i) x += dx, y += dy;
        while (i <= last && !is_inside(x + (last - i) * dx, y + (last - i) * dy)) --last;
        // The places lie on a straight line and both its ends are inside, so those between are
        // too. That is why no pixel is tested here.
        for (; i <= last; ++i, x += dx, y += dy) {
            // The mask clears the lowest bits of the row: when rows lie 12 apart shared_rows is 4,
            // and row 7 is read as row 4. Rounding down cannot leave the picture.
            const uint8_t* const line = pixels.get() + static_cast<size_t>(y >> 32 & -shared_rows) * stride;
            const auto column = static_cast<size_t>(x >> 32);
            if constexpr (Bits <= 8) {
                constexpr size_t in_byte = 8 / Bits;
                // The leftmost pixel has the highest bits: at 4 bits column 4 is shifted by 4, and
                // column 5, in the same byte, by 0.
                const size_t shift = (in_byte - 1 - column % in_byte) * Bits;
                to[i] = colors[line[column / in_byte] >> shift & ((1 << Bits) - 1)];
            } else {
                const uint8_t* const pixel = line + column * (Bits / 8);
                const int color = pixel[0] | pixel[1] << 8 | pixel[2] << 16;
                to[i] = Bits == 32 && has_alpha ? Dim(color, pixel[3]) : show(color);
            }
        }
    }
}

bool CKwDib::DrawSlanting(HDC dc, const RECT& box, const CKwDibSlant& slant) const {
    // Of a picture that is thinner than a pixel by far nothing is to be seen.
    constexpr double longest_step = 1 << 28;
    // Written as a negation so that a step that is not a number is refused as well.
    for (const double step : {slant.right.x, slant.right.y, slant.down.x, slant.down.y})
        if (!(std::fabs(step) < longest_step)) return false;
    const int box_width = box.right - box.left, box_height = box.bottom - box.top;
    if (!pixels || box_width < 1 || box_height < 1) return false;
    // A printer's page has more pixels than anybody can tell apart.
    constexpr int most = 8192;
    // A box 20000 wide gets step 3 and a bitmap 6667 wide, of which each pixel stands for 3 by 3
    // of the device.
    const int step = 1 + (std::max(box_width, box_height) - 1) / most;
    const int width = (box_width + step - 1) / step, height = (box_height + step - 1) / step;
    // The place shown is that of the middle of such a block: 1 pixel in for step 3, none for step
    // 1.
    const double middle = (step - 1) / 2.0;
    const CKwDibSlant seen{slant.start + slant.right * (box.left + middle) + slant.down * (box.top + middle),
                           slant.right * step, slant.down * step};

    // It begins without any opacity.
    const BITMAPINFO info{
        {.biSize = sizeof header, .biWidth = width, .biHeight = -height, .biPlanes = 1, .biBitCount = 32}, {}};
    // The negative height puts the top row first, as FillSlanting counts its rows downwards.
    const HGDIOBJ bitmap = CreateDIBSection(dc, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
    if (!bitmap) return false;
    const BitmapPixels target = GetBitmapPixels(bitmap);
    switch (header.biBitCount) {
        case 1:
            FillSlanting<1>(seen, target);
            break;
        case 4:
            FillSlanting<4>(seen, target);
            break;
        case 8:
            FillSlanting<8>(seen, target);
            break;
        case 24:
            FillSlanting<24>(seen, target);
            break;
        case 32:
            FillSlanting<32>(seen, target);
            break;
    }
    const HDC memory = CreateCompatibleDC(dc);
    SelectObject(memory, bitmap);
    // Enlarged by exactly `step`, to keep the places computed above. The result can therefore
    // reach up to step - 1 pixels beyond the box: 6667 * 3 = 20001.
    const bool drawn = AlphaBlend(dc, box.left, box.top, width * step, height * step, memory, 0, 0, width, height,
                                  {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    DeleteDC(memory);
    DeleteObject(bitmap);
    return drawn;
}
