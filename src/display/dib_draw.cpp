// dib_draw.cpp: pictures on device contexts: only the part in sight, and what shines through.
#include "display/dib.h"

#include <algorithm>
#include <cstddef>
#include <vector>

// Drawing functions want the palette right behind the header.
static_assert(offsetof(CKwDib, palette) == offsetof(CKwDib, header) + sizeof(BITMAPINFOHEADER));

/// Pixels of the picture, counted from the top left one, and where they go.
struct CKwDib::Part {
    int x, y, width, height;
    int column, row, columns, rows;
};

/// One direction of a picture that reaches out of its clip box.
struct Range {
    int64_t from, size;
    int first, count;

    /// The picture lies at `low` to `high`; its `length` pixels are `scale` wide each, and can only be taken in groups.
    Range(int64_t low, int64_t high, int64_t clip_low, int64_t clip_high, double scale, int length, int group) {
        const auto pixel_at = [&](int64_t place) { return std::clamp(static_cast<int>((place - low) / scale), 0, length - 1); };
        const auto place_of = [&](int pixel, double round) { return low + static_cast<int64_t>(scale * pixel + round); };
        int last = high > clip_high ? pixel_at(clip_high) : length - 1;
        first = low < clip_low ? pixel_at(clip_low) : 0;
        if (group > 1) {
            first = first / group * group;
            last = std::min((last + group - 1) / group * group, length - 1);
            from = place_of(first, 0.5);
            size = static_cast<int64_t>(scale * (last - first + 1) + 0.5);
        } else {
            from = low < clip_low ? place_of(first, 0) : low;
            size = (high > clip_high ? place_of(last + 1, 0) : high) - from + 1;
        }
        count = last - first + 1;
    }
};

bool CKwDib::Draw(const CKwDibDrawReq& request) const {
    if (!pixels) return false;
    const int32_t columns = header.biWidth, rows = header.biHeight;
    int64_t left, right, top, bottom;
    double scale_x = 1, scale_y = 1;
    if (request.width && request.height) {
        if (request.width < 2 || request.height < 2) return false;
        left = request.x;
        right = left + request.width - 1;
        bottom = request.y;
        top = bottom - request.height + 1;
        scale_x = static_cast<double>(request.width) / columns;
        scale_y = static_cast<double>(request.height) / rows;
    } else {
        left = int64_t{request.x} - columns / 2;
        right = left + columns - 1;
        bottom = int64_t{request.y} + rows / 2;
        top = bottom - rows + 1;
    }
    const RECT& clip = request.clip_box;
    const bool inside =
        !request.clip || (left >= clip.left && right <= clip.right && top >= clip.top && bottom <= clip.bottom);
    if (!inside && (left > clip.right || right < clip.left || top > clip.bottom || bottom < clip.top)) return true;

    const int group = header.biBitCount < 8 ? 8 / header.biBitCount : 1;
    const Range across = inside ? Range(left, right, left, right, scale_x, columns, 1)
                                : Range(left, right, clip.left, clip.right, scale_x, columns, group);
    const Range down = inside ? Range(top, bottom, top, bottom, scale_y, rows, 1)
                              : Range(top, bottom, clip.top, clip.bottom, scale_y, rows, 1);
    Blit(request.dc, {static_cast<int>(across.from), static_cast<int>(down.from), static_cast<int>(across.size),
                      static_cast<int>(down.size), across.first, down.first, across.count, down.count});
    return true;
}

void CKwDib::Blit(HDC dc, const Part& part) const {
    const int mode = SetStretchBltMode(dc, COLORONCOLOR);
    const bool sees_through = transparency == OneColor || transparency == ConstantAlpha || HasAlpha();
    if (!sees_through || !BlitTransparent(dc, part))
        StretchDIBits(dc, part.x, part.y, part.width, part.height, part.column, header.biHeight - part.row - part.rows,
                      part.columns, part.rows, pixels.get(), GetInfo(), DIB_RGB_COLORS, SRCCOPY);
    SetStretchBltMode(dc, mode);
}

bool CKwDib::HasAlpha() const {
    // Many programs write 32 bits and leave the last 8 empty.
    if (header.biBitCount != 32) return false;
    const uint8_t* const end = pixels.get() + header.biSizeImage;
    for (const uint8_t* alpha = pixels.get() + 3; alpha < end; alpha += 4)
        if (*alpha) return true;
    return false;
}

bool CKwDib::BlitTransparent(HDC dc, const Part& part) const {
    // No more pixels than there are to be seen, nor more than there are.
    const int width = std::min(part.width, part.columns), height = std::min(part.height, part.rows);
    const HDC memory = CreateCompatibleDC(dc);
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, width, height);
    const int bottom_row = header.biHeight - part.row - part.rows;
    bool drawn = false;
    if (HasAlpha()) {
        std::vector<uint8_t> copy(size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height));
        uint8_t* to = copy.data();
        for (int j = 0; j < height; ++j) {
            const uint8_t* row = GetRow(bottom_row + static_cast<int>(int64_t{j} * part.rows / height));
            for (int i = 0; i < width; ++i, to += 4) {
                const uint8_t* from = row + 4 * (part.column + int64_t{i} * part.columns / width);
                // Blending wants colours that are multiplied by alpha.
                for (int c = 0; c < 3; ++c) to[c] = static_cast<uint8_t>((from[c] * from[3] + 127) / 255);
                to[3] = from[3];
            }
        }
        BITMAPINFO info{header, {}};
        info.bmiHeader.biWidth = width;
        info.bmiHeader.biHeight = height;
        SetDIBits(memory, bitmap, 0, static_cast<UINT>(height), copy.data(), &info, DIB_RGB_COLORS);
        SelectObject(memory, bitmap);
        drawn = AlphaBlend(dc, part.x, part.y, part.width, part.height, memory, 0, 0, width, height,
                           {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    } else {
        SelectObject(memory, bitmap);
        StretchDIBits(memory, 0, 0, width, height, part.column, bottom_row, part.columns, part.rows, pixels.get(), GetInfo(),
                      DIB_RGB_COLORS, SRCCOPY);
        drawn = transparency == OneColor
                    ? TransparentBlt(dc, part.x, part.y, part.width, part.height, memory, 0, 0, width, height, transparent_color)
                    : AlphaBlend(dc, part.x, part.y, part.width, part.height, memory, 0, 0, width, height,
                                 {AC_SRC_OVER, 0, constant_alpha, 0});
    }
    DeleteDC(memory);
    DeleteObject(bitmap);
    return drawn;
}
