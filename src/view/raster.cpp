/*
 * Paints a region of a view into a 24-bit bitmap, in memory or in a file, with no window involved.
 * GetFormat settles the size or refuses it, which callers test before they paint. Render then
 * borrows the view, paints it in strips and hands over the rows one by one, from the bottom up, as
 * bitmap files store them; its callers differ only in where they put each row.
 */
#include "view/raster.h"

#include "database/drawing.h"
#include "database/view.h"
#include "display/dib.h"
#include "foundation/events.h"
#include "foundation/paths.h"
#include "platform/graphics/device.h"
#include "platform/system/files.h"
#include "view/paint.h"

#include <cmath>
#include <cstring>

/// The picture of a region, with a width of 0 when it is refused.
static BITMAPINFOHEADER GetFormat(const CGeRect& region, double scale) {
    const double width = region.GetWidth() * scale, height = region.GetHeight() * scale;
    constexpr double most = 2e9;
    // A row takes 3 bytes a pixel, rounded up to a multiple of 4: 10 pixels need ceil(7.5) * 4 =
    // 32. With 2048 to spare for the head the whole stays within 32-bit sizes, and the negation
    // also refuses what is not a number.
    if (!(width >= 2 && height >= 2 && std::ceil(0.75 * width) * 4 * std::floor(height) + 2048 <= most)) return {};
    return CKwDib::GetFormat(static_cast<int32_t>(width), static_cast<int32_t>(height), 24);
}

static size_t GetFileSize(const BITMAPINFOHEADER& format) {
    return format.biWidth ? CKwDib::FileHeadSize + format.biSizeImage : 0;
}

/// Blue, green and red of each pixel.
static void CopyRow(const uint32_t* from, int32_t width, uint8_t* to) {
    for (int32_t x = 0; x < width; ++x, to += 3) {
        to[0] = static_cast<uint8_t>(from[x]);
        to[1] = static_cast<uint8_t>(from[x] >> 8);
        to[2] = static_cast<uint8_t>(from[x] >> 16);
    }
}

/// Calls `put(row)` for each row of the picture, from the bottom up, until it answers false.
template <class Put>
static bool Render(QmDbView& record, const CGeRect& region, const BITMAPINFOHEADER& format, Put put) {
    const int32_t width = format.biWidth, height = format.biHeight;
    // A large picture is painted in strips, so that it takes little memory. But a host that paints along does it once.
    constexpr int32_t strip_pixels = 1 << 24;
    const bool in_one = HostEvents.enabled && HostEvents.Paint.callback;
    // A width of 4000 gives strips of 16777216 / 4000 = 4194 rows. The lower bound of 1 is for
    // pictures wider than the whole allowance.
    const int32_t strip = in_one ? height : std::clamp(strip_pixels / width, 1, height);
    const std::shared_ptr<Surface> surface = CreateSurface(width, strip);
    if (!surface) return false;

    CDorvaView& view = record;
    view.show_lineweights = record.drawing->header.show_lineweights;
    CDorvaFrame saved = view.SaveState();
    // Limits restrict what the user sees, not what is asked for here.
    view.has_limits = false;
    view.SetViewBox(region);
    view.SetPixelSize(width, height);

    // Includes the padding at the end of a row, which CopyRow never writes and which so stays 0.
    std::vector<uint8_t> row(format.biSizeImage / static_cast<size_t>(height));
    bool good = true;
    // With 10000 rows and strips of 4194 the bottoms are 10000, 5806 and 1612, and the last strip
    // is only 1612 rows high.
    for (int32_t bottom = height; good && bottom > 0; bottom -= strip) {
        const int32_t top = std::max(bottom - strip, 0);
        // The view keeps the pixel size of the whole picture; moving the origin up by `top` brings
        // this strip to the first row of the surface.
        const HDC dc = CreateSurfaceDC(surface, {0, -top}, Region(RECT{0, 0, width, bottom - top}));
        view.Paint({.dc = dc, .view = &record});
        DeleteDC(dc);
        for (int32_t y = bottom - top; good && y-- > 0;) {
            CopyRow(surface->GetRow(y), width, row.data());
            good = put(row);
        }
    }
    // Reached also when `put` has stopped the loop, so the view never keeps the picture's box.
    view.RestoreState(std::move(saved));
    return good;
}

static CGeRect GetRegion(QmDbView& view, const CGeRect& region) {
    // Refreshed first, so that the extents are current when a zero region asks for the whole
    // drawing.
    view.Refresh();
    return region.IsZero() ? view.GetExtents() : region;
}

size_t ViewRasterizeToMemory(QmDbView& view, const CGeRect& given, double scale, void* buffer) {
    const CGeRect region = GetRegion(view, given);
    const BITMAPINFOHEADER format = GetFormat(region, scale);
    // Without a buffer the answer is the size to allocate; a second call with the same region and
    // scale then fills it. A refused picture gives 0 either way.
    if (!buffer || !format.biWidth) return GetFileSize(format);
    uint8_t head[CKwDib::FileHeadSize];
    CKwDib::GetFileHead(format, head);
    uint8_t* to = std::copy(std::begin(head), std::end(head), static_cast<uint8_t*>(buffer));
    const bool good = Render(view, region, format, [&](const std::vector<uint8_t>& row) {
        to = std::copy(row.begin(), row.end(), to);
        return true;
    });
    return good ? GetFileSize(format) : 0;
}

bool ViewRasterizeToFile(QmDbView& view, const CGeRect& given, double scale, std::u16string_view name) {
    const CGeRect region = GetRegion(view, given);
    const BITMAPINFOHEADER format = GetFormat(region, scale);
    if (!format.biWidth) return false;
    // Rows go to the file as they are painted, so the whole picture is never held in memory here.
    if (KwGetFileExt(name) == u"bmp") {
        File file(name, File::Write);
        if (!file.IsOpen()) return false;
        uint8_t head[CKwDib::FileHeadSize];
        CKwDib::GetFileHead(format, head);
        file.Put(head, sizeof head);
        const auto put = [&](const std::vector<uint8_t>& row) { return file.Put(row.data(), row.size()); };
        return Render(view, region, format, put) && file.Close();
    }
    // Other files are written by a library that wants the whole picture.
    CKwDib picture;
    if (!picture.Create(format.biWidth, format.biHeight, format.biBitCount)) return false;
    uint8_t* to = picture.pixels.get();
    const bool good = Render(view, region, format, [&](const std::vector<uint8_t>& row) {
        to = std::copy(row.begin(), row.end(), to);
        return true;
    });
    return good && picture.SaveFile(name);
}

std::vector<uint8_t> ViewRenderPreview(QmDbView& view) {
    constexpr double width = 301, height = 226;
    const CGeRect shown = view.GetShownBox();
    // The smaller scale lets the whole box fit, and the tiny addition avoids dividing by 0. A box
    // of 602 by 226 gets just under 0.5, and cutting off the fractions leaves 300 by 112 pixels.
    const double scale = std::min(height / (shown.GetHeight() + 1e-6), width / (shown.GetWidth() + 1e-6));
    std::vector<uint8_t> picture(ViewRasterizeToMemory(view, shown, scale, nullptr));
    // A failed painting gives an empty result, not a half-filled picture.
    if (!picture.empty() && !ViewRasterizeToMemory(view, shown, scale, picture.data())) picture.clear();
    return picture;
}
