#include "platform/gdi.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

namespace {

/// A small black picture that is read back as text, "#" where a pixel is not black.
struct Canvas {
    HDC dc = CreateCompatibleDC(nullptr);
    HGDIOBJ bitmap;
    int width, height;

    explicit Canvas(int width = 12, int height = 8) : width(width), height(height) {
        bitmap = CreateCompatibleBitmap(dc, width, height);
        SelectObject(dc, bitmap);
        PatBlt(dc, 0, 0, width, height, DSTINVERT);
        SelectObject(dc, GetStockObject(WHITE_PEN));
    }
    ~Canvas() {
        DeleteDC(dc);
        DeleteObject(bitmap);
    }

    std::string Read() const {
        const BitmapPixels picture = GetBitmapPixels(bitmap);
        std::string text;
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) text += picture.pixels[y * picture.stride + x] ? '#' : '.';
            text += '\n';
        }
        return text;
    }
    int Count() const {
        const std::string text = Read();
        return static_cast<int>(std::count(text.begin(), text.end(), '#'));
    }
};

}  // namespace

TEST(Surface, OutlinesAndAreasLeaveOutRightAndBottomEdges) {
    using Draw = void (*)(HDC);
    struct Case { const char* name; Draw draw; const char* picture; };
    const Case cases[] = {
        {"a line stops before its last pixel", [](HDC dc) { const POINT p[] = {{1, 1}, {5, 1}}; Polyline(dc, p, 2); },
         "........\n.####...\n........\n........\n"},
        {"a dot", [](HDC dc) { const POINT p[] = {{2, 2}, {3, 3}}; Polyline(dc, p, 2); },
         "........\n........\n..#.....\n........\n"},
        {"a filled path", [](HDC dc) {
             const POINT p[] = {{1, 1}, {5, 1}, {5, 3}, {1, 3}};
             BeginPath(dc); Polyline(dc, p, 4); EndPath(dc); FillPath(dc);
         }, "........\n.####...\n.####...\n........\n"},
        {"a hole", [](HDC dc) {
             const POINT outer[] = {{0, 0}, {7, 0}, {7, 4}, {0, 4}}, inner[] = {{2, 1}, {5, 1}, {5, 3}, {2, 3}};
             BeginPath(dc); Polyline(dc, outer, 4); Polyline(dc, inner, 4); EndPath(dc); FillPath(dc);
         }, "#######.\n##...##.\n##...##.\n#######.\n"},
        {"a rectangle without a brush", [](HDC dc) { SelectObject(dc, GetStockObject(NULL_BRUSH)); Rectangle(dc, 1, 0, 6, 4); },
         ".#####..\n.#...#..\n.#...#..\n.#####..\n"},
        {"clipped", [](HDC dc) {
             const HGDIOBJ region = CreateRectRgn(2, 0, 4, 4);
             SelectClipRgn(dc, region);
             DeleteObject(region);
             const POINT p[] = {{0, 1}, {8, 1}};
             Polyline(dc, p, 2);
         }, "........\n..##....\n........\n........\n"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Canvas canvas(8, 4);
        c.draw(canvas.dc);
        EXPECT_EQ(canvas.Read(), c.picture);
    }
}

TEST(Surface, ARoundMarkIsSevenPixelsWide) {
    Canvas canvas(7, 7);
    Ellipse(canvas.dc, 0, 0, 7, 7);
    EXPECT_EQ(canvas.Read(), "..###..\n.#####.\n#######\n#######\n#######\n.#####.\n..###..\n");
}

TEST(Surface, AClippedLineHasThePixelsOfTheWholeOne) {
    std::mt19937 random(7);
    for (const int reach : {40, 3000, 1000000}) {
        std::uniform_int_distribution<int> any(-reach, reach);
        for (int i = 0; i < 300; ++i) {
            const POINT line[] = {{any(random), any(random)}, {any(random), any(random)}};
            Canvas canvas(30, 20);
            Polyline(canvas.dc, line, 2);
            // The same line, walked in the plainest way.
            const int64_t dx = std::abs(line[1].x - line[0].x), dy = std::abs(line[1].y - line[0].y);
            const int sx = line[1].x < line[0].x ? -1 : 1, sy = line[1].y < line[0].y ? -1 : 1;
            Canvas plain(30, 20);
            int64_t x = line[0].x, y = line[0].y, error = dx >= dy ? 2 * dy - dx : 2 * dx - dy;
            for (int64_t left = std::max(dx, dy); left > 0; --left) {
                if (x >= 0 && x < 30 && y >= 0 && y < 20) SetPixelV(plain.dc, static_cast<int>(x), static_cast<int>(y), 0xFFFFFF);
                const bool across = error > 0;
                if (dx >= dy) {
                    x += sx;
                    if (across) y += sy, error -= 2 * dx;
                    error += 2 * dy;
                } else {
                    y += sy;
                    if (across) x += sx, error -= 2 * dy;
                    error += 2 * dx;
                }
            }
            ASSERT_EQ(canvas.Read(), plain.Read()) << line[0].x << "," << line[0].y << " - " << line[1].x << "," << line[1].y;
        }
    }
    // From one end of the numbers to the other.
    Canvas canvas(4, 4);
    const POINT diagonal[] = {{INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}};
    Polyline(canvas.dc, diagonal, 2);
    EXPECT_EQ(canvas.Read(), "#...\n.#..\n..#.\n...#\n");
}

TEST(Surface, InvertingTwiceRestoresThePicture) {
    Canvas canvas;
    const POINT old[] = {{0, 3}, {12, 3}}, frame[] = {{2, 1}, {9, 1}, {9, 6}, {2, 6}, {2, 1}};
    Polyline(canvas.dc, old, 2);
    const std::string before = canvas.Read();
    SelectObject(canvas.dc, GetStockObject(BLACK_PEN));
    EXPECT_EQ(SetROP2(canvas.dc, R2_NOTXORPEN), R2_COPYPEN);
    Polyline(canvas.dc, frame, 5);
    EXPECT_EQ(GetPixel(canvas.dc, 2, 1), 0xFFFFFFu) << "black on black is the inverse of what is there";
    EXPECT_EQ(GetPixel(canvas.dc, 9, 3), 0u);
    Polyline(canvas.dc, frame, 5);
    EXPECT_EQ(canvas.Read(), before);
    SetPixelV(canvas.dc, 0, 0, 0);
    EXPECT_EQ(GetPixel(canvas.dc, 0, 0), 0xFFFFFFu);
}

TEST(Surface, ToolsLiveUntilNothingHoldsThem) {
    Canvas canvas;
    const HGDIOBJ pen = CreatePen(PS_SOLID, 1, RGB(255, 0, 0)), old = SelectObject(canvas.dc, pen);
    EXPECT_EQ(old, GetStockObject(WHITE_PEN));
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_EQ(SelectObject(canvas.dc, old), pen);
    EXPECT_TRUE(DeleteObject(pen));
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_EQ(SelectObject(canvas.dc, pen), nullptr);
    EXPECT_EQ(SelectObject(canvas.dc, old), old) << "a dead token changes nothing";
    EXPECT_TRUE(DeleteObject(GetStockObject(WHITE_PEN)));
    EXPECT_NE(SelectObject(canvas.dc, GetStockObject(WHITE_PEN)), nullptr);

    const int saved = SaveDC(canvas.dc);
    IntersectClipRect(canvas.dc, 0, 0, 1, 1);
    SetTextColor(canvas.dc, 5);
    EXPECT_TRUE(RestoreDC(canvas.dc, saved));
    EXPECT_EQ(SetTextColor(canvas.dc, 0), 0u);
    const POINT line[] = {{0, 0}, {12, 0}};
    Polyline(canvas.dc, line, 2);
    EXPECT_EQ(canvas.Count(), 12);
}

TEST(Surface, BadCallsAnswerFailure) {
    EXPECT_FALSE(Polyline(nullptr, nullptr, 2));
    EXPECT_EQ(CreateCompatibleBitmap(nullptr, 0, 5), nullptr);
    EXPECT_EQ(CreateCompatibleBitmap(nullptr, 1 << 30, 1 << 30), nullptr);
    const HDC dc = CreateCompatibleDC(nullptr);
    EXPECT_TRUE(DeleteDC(dc));
    EXPECT_FALSE(DeleteDC(dc));
    EXPECT_EQ(SetPixel(dc, 0, 0, 0), 0xFFFFFFFFu);
}

TEST(Surface, ReadablePixelsStandAsTheCallerAskedFor) {
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), 3, 2, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    for (const int bits : {24, 32}) {
        info.bmiHeader.biBitCount = static_cast<WORD>(bits);
        void* memory = nullptr;
        const HGDIOBJ section = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &memory, nullptr, 0);
        const HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, section);
        SetPixelV(dc, 1, 0, RGB(1, 2, 3));
        GdiFlush();
        // The bottom row comes first.
        const auto* bytes = static_cast<const uint8_t*>(memory) + (bits == 24 ? 12 + 3 : 12 + 4);
        EXPECT_EQ(bytes[0], 3);
        EXPECT_EQ(bytes[1], 2);
        EXPECT_EQ(bytes[2], 1);
        DeleteDC(dc);
        EXPECT_TRUE(DeleteObject(section));
    }
}
