// picture_bench.cpp: pictures scaled down, and the texts of a large drawing.
#include "platform/graphics/font.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text_font.h"
#include "ratio.h"

#include <cmath>
#include <cstring>
#include <string>

// Times GDI work on a bitmap in memory: shrinking a large picture, and writing texts in 1, 360 and
// 3,600 directions. Each is set against a loop that does the bare pixel work straight in the
// memory of the same bitmap. For that, main selects the bitmap into the device context and takes
// its pixels before the first ratio.
constexpr int Width = 1920, Height = 1080;

static bool ScalePicture(HDC dc, const BitmapPixels& target) {
    // A row takes 30,000 bytes, a multiple of four as bitmap rows have to be, so it needs no
    // padding.
    constexpr int side = 10000, columns = 1000, rows = 800, stride = side * 3;
    std::vector<uint8_t> bits(size_t(stride) * side);
    for (size_t i = 0; i < bits.size(); ++i) bits[i] = static_cast<uint8_t>(i * 7);
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), side, side, 1, 24, BI_RGB, 0, 0, 0, 0, 0}, {}};
    return PrintRatio(
        "10,000 x 10,000 pixels shown as 1,000 x 800", 1.5,
        [&] { StretchDIBits(dc, 0, 0, columns, rows, 0, 0, side, side, bits.data(), &info, DIB_RGB_COLORS, SRCCOPY); },
        [&] {
            for (int y = 0; y < rows; ++y) {
                // A positive height means that the bottom row is stored first. Target row 0
                // therefore reads source row 9,999, and row 799 reads row 12.
                const uint8_t* from = &bits[size_t(side - 1 - y * side / rows) * stride];
                uint32_t* const to = target.pixels + y * target.stride;
                // Takes one pixel of every ten, 30 bytes on, without any averaging.
                for (int x = 0; x < columns; ++x, from += side / columns * 3)
                    to[x] = static_cast<uint32_t>(from[0] | from[1] << 8 | from[2] << 16);
            }
        });
}

/// Against the bare mixing of as many pixels as the letters take.
static bool WriteTexts(const char* name, double limit, HDC dc, const BitmapPixels& target, int directions) {
    constexpr int count = 100'000, letters = 10;
    std::vector<HGDIOBJ> fonts;
    // Angles are in tenths of a degree: 360 directions are one degree apart, 3,600 a tenth.
    for (int i = 0; i < directions; ++i)
        fonts.push_back(CreateFontW(-11, 0, i * 3600 / directions, 0, 400, 0, 0, 0, 1, 0, 0, 0, 0, u"DejaVu Sans"));
    // Scatters texts over x from 0 to 1819 and y from 50 to 1029. The 64 bits are needed, as
    // 99,999 * 104,729 is more than an int holds.
    const auto get_place = [](int64_t i) {
        return POINT{static_cast<LONG>(i * 7919 % (Width - 100)), static_cast<LONG>(i * 104729 % (Height - 100) + 50)};
    };
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_BASELINE);
    const std::vector<uint8_t> coverage(8 * 9, 100);
    const bool good = PrintRatio(
        name, limit,
        [&] {
            for (int i = 0; i < count; ++i) {
                // With a single direction the font is selected once; otherwise it changes with
                // every text.
                if (directions > 1 || i == 0) SelectObject(dc, fonts[size_t(i % directions)]);
                const POINT p = get_place(i);
                TextOutW(dc, p.x, p.y, u"12.50 Room", letters);
            }
        },
        [&] {
            // Counts letters, not texts: i / letters is the text and i % letters the place in it,
            // seven pixels apart. Even the last letter stays inside the bitmap.
            for (int i = 0; i < count * letters; ++i) {
                const POINT p = get_place(i / letters);
                for (int y = 0; y < 9; ++y) {
                    uint32_t* const to = target.pixels + (p.y - y) * target.stride + p.x + i % letters * 7;
                    for (int x = 0; x < 8; ++x) {
                        const uint32_t part = coverage[size_t(y * 8 + x)], old = to[x];
                        // Mixes black in at 100 parts of 256. Red and blue share one
                        // multiplication, as the gap between them takes the overflow; green goes
                        // alone. A channel of 200 becomes 200 * 156 / 256 = 121.
                        to[x] = ((old & 0xFF00FF) * (256 - part) >> 8 & 0xFF00FF) |
                                ((old & 0xFF00) * (256 - part) >> 8 & 0xFF00);
                    }
                }
            }
        });
    // A font that is still selected must not be deleted, so a stock font takes its place first.
    SelectObject(dc, GetStockObject(SYSTEM_FONT));
    for (const HGDIOBJ font : fonts) DeleteObject(font);
    return good;
}

int main() {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ bitmap = CreateCompatibleBitmap(dc, Width, Height);
    SelectObject(dc, bitmap);
    const BitmapPixels target = GetBitmapPixels(bitmap);
    bool good = ScalePicture(dc, target);
    good &= WriteTexts("100,000 texts", 2, dc, target, 1);
    good &= WriteTexts("100,000 texts in 360 directions", 6, dc, target, 360);
    good &= WriteTexts("100,000 texts in 3,600 directions", 6, dc, target, 3600);
    return !good;
}
