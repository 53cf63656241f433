#include "view/raster.h"

#include "database/drawing.h"
#include "database/view.h"
#include "foundation/events.h"
#include "platform/device.h"
#include "platform/files.h"
#include "view/paint.h"

#include <cmath>
#include <cstring>

namespace {

/// The measures of a picture with 24 bits to a pixel.
struct Raster {
    int32_t width = 0, height = 0;
    /// Bytes, a multiple of 4.
    size_t row = 0;

    Raster(const CGeRect& region, double scale) {
        const double w = region.GetWidth() * scale, h = region.GetHeight() * scale;
        constexpr double most = 2e9;
        if (!(w >= 2 && h >= 2 && std::ceil(0.75 * w) * 4 * std::floor(h) + 2048 <= most)) return;
        width = static_cast<int32_t>(w);
        height = static_cast<int32_t>(h);
        row = (static_cast<size_t>(width) * 3 + 3) / 4 * 4;
    }

    static constexpr uint32_t HeadSize = 14 + sizeof(BITMAPINFOHEADER);
    size_t GetPixelSize() const { return row * static_cast<size_t>(height); }
    /// 0 when the picture is refused.
    size_t GetFileSize() const { return row ? HeadSize + GetPixelSize() : 0; }

    /// What stands before the pixels in a file.
    void GetHead(uint8_t (&head)[HeadSize]) const {
        constexpr LONG dots_per_meter = 5905;  // 150 to the inch
        const BITMAPINFOHEADER info{.biSize = sizeof info,
                                    .biWidth = width,
                                    .biHeight = height,
                                    .biPlanes = 1,
                                    .biBitCount = 24,
                                    .biSizeImage = static_cast<DWORD>(GetPixelSize()),
                                    .biXPelsPerMeter = dots_per_meter,
                                    .biYPelsPerMeter = dots_per_meter};
        const uint32_t sizes[] = {static_cast<uint32_t>(GetFileSize()), 0, HeadSize};
        std::memcpy(head, "BM", 2);
        std::memcpy(head + 2, sizes, sizeof sizes);
        std::memcpy(head + 14, &info, sizeof info);
    }
};

}  // namespace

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
static bool Render(QmDbView& record, const CGeRect& region, const Raster& raster, Put put) {
    // A large picture is painted in strips, so that it takes little memory. But a host that paints along does it once.
    constexpr int32_t strip_pixels = 1 << 24;
    const bool in_one = HostEvents.enabled && HostEvents.Paint.callback;
    const int32_t strip = in_one ? raster.height : std::clamp(strip_pixels / raster.width, 1, raster.height);
    const std::shared_ptr<Surface> surface = CreateSurface(raster.width, strip);
    if (!surface) return false;

    CDorvaView& view = record;
    view.show_lineweights = record.drawing->header.show_lineweights;
    CDorvaView::Saved saved = view.SaveState();
    view.has_limits = false;
    view.SetViewBox(region);
    view.SetPixelSize(raster.width, raster.height);

    std::vector<uint8_t> row(raster.row);
    bool good = true;
    for (int32_t bottom = raster.height; good && bottom > 0; bottom -= strip) {
        const int32_t top = std::max(bottom - strip, 0);
        const HDC dc = CreateSurfaceDC(surface, {0, -top}, Region(RECT{0, 0, raster.width, bottom - top}));
        view.Paint({.dc = dc, .view = &record});
        DeleteDC(dc);
        for (int32_t y = bottom - top; good && y-- > 0;) {
            CopyRow(surface->GetRow(y), raster.width, row.data());
            good = put(row);
        }
    }
    view.RestoreState(std::move(saved));
    return good;
}

static CGeRect GetRegion(QmDbView& view, const CGeRect& region) {
    view.Refresh();
    return region.IsZero() ? view.GetExtents() : region;
}

size_t ViewRasterizeToMemory(QmDbView& view, const CGeRect& given, double scale, void* buffer) {
    const CGeRect region = GetRegion(view, given);
    const Raster raster(region, scale);
    if (!buffer || !raster.row) return raster.GetFileSize();
    auto* to = static_cast<uint8_t*>(buffer);
    uint8_t head[Raster::HeadSize];
    raster.GetHead(head);
    to = std::copy(std::begin(head), std::end(head), to);
    const bool good = Render(view, region, raster, [&](const std::vector<uint8_t>& row) {
        to = std::copy(row.begin(), row.end(), to);
        return true;
    });
    return good ? raster.GetFileSize() : 0;
}

bool ViewRasterizeToFile(QmDbView& view, const CGeRect& given, double scale, std::u16string_view name) {
    const CGeRect region = GetRegion(view, given);
    const Raster raster(region, scale);
    if (!raster.row) return false;
    File file(name, File::Write);
    if (!file.IsOpen()) return false;
    uint8_t head[Raster::HeadSize];
    raster.GetHead(head);
    file.Put(head, sizeof head);
    const auto put = [&](const std::vector<uint8_t>& row) { return file.Put(row.data(), row.size()); };
    return Render(view, region, raster, put) && file.Close();
}

std::vector<uint8_t> ViewRenderPreview(QmDbView& view) {
    constexpr double width = 301, height = 226;
    const CGeRect shown = view.visible_box;
    const double scale = std::min(height / (shown.GetHeight() + 1e-6), width / (shown.GetWidth() + 1e-6));
    std::vector<uint8_t> picture(shown.IsZero() ? 0 : ViewRasterizeToMemory(view, shown, scale, nullptr));
    if (!picture.empty() && !ViewRasterizeToMemory(view, shown, scale, picture.data())) picture.clear();
    return picture;
}
