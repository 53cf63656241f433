// picture.h: pictures drawn in any size, whatever their pixels look like.
#pragma once

#include "platform/graphics/printer_page.h"
#include "platform/graphics/raster.h"

#include <cmath>

/// Pixels from the top left corner; sums of coordinates fit as well.
struct PixelBox {
    int64_t left, top, width, height;
};

/// Lays a colour 0xAARRGGBB, whose parts are already as dim as its opacity makes them, over a pixel.
[[gnu::always_inline]] inline void LayOver(uint32_t& at, uint32_t color) {
    const uint32_t opacity = color >> 24;
    if (opacity == 255) {
        at = color & 0xFFFFFF;
    } else if (color) {
        // Two channels at a time: divided by 255, and never brighter than white.
        const auto mix = [=](uint32_t old, uint32_t added) {
            const uint32_t product = old * (255 - opacity) + 0x800080;
            const uint32_t sum = ((product + (product >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF) + added,
                           above = sum & 0x1000100;
            return (sum | (above - (above >> 8))) & 0xFF00FF;
        };
        at = mix(at & 0xFF00FF, color & 0xFF00FF) | mix(at >> 8 & 0xFF, color >> 8 & 0xFF) << 8;
    }
}

/// Where the pixels of a target come from, along one axis. Each is `samples` of the source's.
class PixelSteps {
public:
    PixelSteps(int64_t from, int64_t from_size, int64_t to, int64_t to_size, int samples)
        : from(from), from_size(from_size), to(to), to_size(to_size), samples(samples) {}

    int Get(int64_t pixel, int sample) const {
        return static_cast<int>(from + ((pixel - to) * samples + sample) * from_size / (to_size * samples));
    }

private:
    int64_t from, from_size, to, to_size;
    int samples;
};

/// `source.GetRow(y)` gives what `source.Get(row, x)` finds a colour in, as for `LayOver`. `from` must lie inside it.
/// The cost follows the target, whatever the size of the source.
template <class Source>
void DrawPicture(const DeviceContext& dc, const PixelBox& to, const PixelBox& from, const Source& source) {
    if (to.width < 1 || to.height < 1 || from.width < 1 || from.height < 1) return;
    if (dc.printer) {
        // The paper takes the picture as it is, but no finer than it can show.
        constexpr int64_t most = 16384;
        const int width = static_cast<int>(std::min({from.width, to.width, most}));
        const int height = static_cast<int>(std::min({from.height, to.height, most}));
        const PixelSteps columns(from.left, from.width, 0, width, 1), rows(from.top, from.height, 0, height, 1);
        std::vector<uint32_t> pixels;
        pixels.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
        for (int y = 0; y < height; ++y) {
            const auto row = source.GetRow(rows.Get(y, 0));
            for (int x = 0; x < width; ++x) pixels.push_back(source.Get(row, columns.Get(x, 0)));
        }
        return dc.printer->DrawPicture(dc, to.left, to.top, to.width, to.height, pixels.data(), width, height);
    }

    const int left = static_cast<int>(std::max<int64_t>(to.left, dc.area_box.left));
    const int right = static_cast<int>(std::min<int64_t>(to.left + to.width, dc.area_box.right));
    const int top = static_cast<int>(std::max<int64_t>(to.top, dc.area_box.top));
    const int bottom = static_cast<int>(std::min<int64_t>(to.top + to.height, dc.area_box.bottom));
    if (left >= right || top >= bottom) return;
    // Fine drawings stay readable when a pixel is the mean of several.
    constexpr double most_samples = 8;
    const double reduction = std::max(double(from.width) / double(to.width), double(from.height) / double(to.height));
    const int samples =
        dc.state.stretch_mode == HALFTONE ? static_cast<int>(std::ceil(std::clamp(reduction, 1.0, most_samples))) : 1;
    const PixelSteps columns(from.left, from.width, to.left, to.width, samples),
        rows(from.top, from.height, to.top, to.height, samples);
    static std::vector<int> places;
    places.clear();
    for (int x = left; x < right; ++x)
        for (int i = 0; i < samples; ++i) places.push_back(columns.Get(x, i));

    for (int y = top; y < bottom; ++y) {
        if (samples == 1) {
            const auto row = source.GetRow(rows.Get(y, 0));
            ForEachRun(dc, y, left, right, [&](uint32_t* at, int count, int x, int) {
                const int* const place = &places[static_cast<size_t>(x - left)];
                for (int i = 0; i < count; ++i) LayOver(at[i], source.Get(row, place[i]));
            });
            continue;
        }
        ForEachRun(dc, y, left, right, [&](uint32_t* at, int count, int x, int) {
            for (int i = 0; i < count; ++i) {
                const int* const place = &places[static_cast<size_t>((x - left + i) * samples)];
                uint32_t sums[4] = {};
                for (int line = 0; line < samples; ++line) {
                    const auto row = source.GetRow(rows.Get(y, line));
                    for (int k = 0; k < samples; ++k) {
                        const uint32_t color = source.Get(row, place[k]);
                        for (int channel = 0; channel < 4; ++channel) sums[channel] += color >> 8 * channel & 0xFF;
                    }
                }
                const auto all = static_cast<uint32_t>(samples * samples);
                uint32_t mean = 0;
                for (int channel = 0; channel < 4; ++channel) mean |= (sums[channel] + all / 2) / all << 8 * channel;
                LayOver(at[i], mean);
            }
        });
    }
}
