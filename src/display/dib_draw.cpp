// dib_draw.cpp: pictures on device contexts, and what shines through them.
#include "display/dib.h"

#include <algorithm>
#include <cstddef>
#include <vector>

// Drawing functions want the palette right behind the header.
static_assert(offsetof(CKwDib, palette) == offsetof(CKwDib, header) + sizeof(BITMAPINFOHEADER));

bool CKwDib::Draw(const CKwDibDrawReq& request) const {
    if (!pixels) return false;
    int width = header.biWidth, height = header.biHeight;
    int left = request.x - width / 2, bottom = request.y + height / 2;
    if (request.width && request.height) {
        if (request.width < 2 || request.height < 2) return false;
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
        seen = {std::max(box.left, clip.left), std::max(box.top, clip.top), std::min(box.right, clip.right + 1),
                std::min(box.bottom, clip.bottom + 1)};
    }
    if (seen.left >= seen.right || seen.top >= seen.bottom) return true;

    const HDC dc = request.dc;
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, seen.left, seen.top, seen.right, seen.bottom);
    SetStretchBltMode(dc, COLORONCOLOR);
    const bool has_alpha = HasAlpha(),
               sees_through = has_alpha || transparency == OneColor || transparency == ConstantAlpha;
    if (!sees_through || !BlitTransparent(dc, box, seen, has_alpha)) Stretch(dc, box);
    RestoreDC(dc, saved);
    return true;
}

void CKwDib::Stretch(HDC dc, const RECT& box) const {
    StretchDIBits(dc, box.left, box.top, box.right - box.left, box.bottom - box.top, 0, 0, header.biWidth,
                  header.biHeight, pixels.get(), reinterpret_cast<const BITMAPINFO*>(&header), DIB_RGB_COLORS, SRCCOPY);
}

bool CKwDib::HasAlpha() const {
    // Many programs write 32 bits and leave the last 8 empty.
    if (header.biBitCount != 32) return false;
    const uint8_t* const end = pixels.get() + header.biSizeImage;
    for (const uint8_t* alpha = pixels.get() + 3; alpha < end; alpha += 4)
        if (*alpha) return true;
    return false;
}

/// `box` is where the picture lies, `seen` what of it can be seen.
bool CKwDib::BlitTransparent(HDC dc, const RECT& box, const RECT& seen, bool has_alpha) const {
    const int width = seen.right - seen.left, height = seen.bottom - seen.top;
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, width, height);
    if (!bitmap) return false;
    const HDC memory = CreateCompatibleDC(dc);
    if (has_alpha) {
        std::vector<uint8_t> copy(size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height));
        uint8_t* to = copy.data();
        for (int y = seen.bottom - 1; y >= seen.top; --y) {
            const int64_t from_top = (int64_t{y} - box.top) * header.biHeight / (box.bottom - box.top);
            const uint8_t* const row = GetRow(header.biHeight - 1 - static_cast<int>(from_top));
            for (int x = seen.left; x < seen.right; ++x, to += 4) {
                const uint8_t* from = row + 4 * ((int64_t{x} - box.left) * header.biWidth / (box.right - box.left));
                // Blending wants colours that are multiplied by alpha.
                for (int c = 0; c < 3; ++c) to[c] = static_cast<uint8_t>((from[c] * from[3] + 127) / 255);
                to[3] = from[3];
            }
        }
        const BITMAPINFO info{
            {.biSize = sizeof header, .biWidth = width, .biHeight = height, .biPlanes = 1, .biBitCount = 32}, {}};
        SetDIBits(memory, bitmap, 0, static_cast<UINT>(height), copy.data(), &info, DIB_RGB_COLORS);
    }
    SelectObject(memory, bitmap);
    if (!has_alpha)
        Stretch(memory, {box.left - seen.left, box.top - seen.top, box.right - seen.left, box.bottom - seen.top});
    const BLENDFUNCTION blend =
        has_alpha ? BLENDFUNCTION{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA} : BLENDFUNCTION{AC_SRC_OVER, 0, constant_alpha, 0};
    const bool drawn =
        has_alpha || transparency == ConstantAlpha
            ? AlphaBlend(dc, seen.left, seen.top, width, height, memory, 0, 0, width, height, blend)
            : TransparentBlt(dc, seen.left, seen.top, width, height, memory, 0, 0, width, height, transparent_color);
    DeleteDC(memory);
    DeleteObject(bitmap);
    return drawn;
}
