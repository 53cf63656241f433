/*
 * Checks how pictures are stretched, blended, read back and refused, by drawing tiny ones and
 * comparing the pixels. Dib turns rows of letters into picture bits in memory, and Paper is a
 * bitmap to draw on that can be read back as letters of the same kind, so an expected result can
 * be seen as text. Most drawing goes from Dib::Draw through StretchDIBits into the context of a
 * Paper. Where opacity matters, the tests go to the bitmap's pixels directly, because letters and
 * COLORREF values do not show it.
 */
#include "platform/graphics/gdi.h"

#include <gtest/gtest.h>

#include <climits>
#include <cstring>
#include <string>
#include <vector>

namespace {

// A COLORREF has red in its lowest byte and blue in the third, the reverse of the pixels in a
// bitmap.
constexpr COLORREF Red = 0x0000FF, Green = 0x00FF00, Blue = 0xFF0000, White = 0xFFFFFF, Black = 0;

// Owns a memory context and the bitmap selected into it. Untouched pixels read as white, which is
// why the expected texts are full of dots.
struct Paper {
    HDC dc = CreateCompatibleDC(nullptr);
    // Must stay below dc, since members are initialised in this order and the bitmap is made from
    // dc.
    HGDIOBJ bitmap;

    explicit Paper(int width = 8, int height = 6) : bitmap(CreateCompatibleBitmap(dc, width, height)) {
        SelectObject(dc, bitmap);
    }
    ~Paper() {
        // The context goes first, so that the bitmap is no longer selected when it is deleted.
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    std::string Read() const {
        const BitmapPixels picture = GetBitmapPixels(bitmap);
        // GetPixel gives no colour outside the clip, so the clip is taken away before reading. It
        // is not put back: what is drawn after Read is unclipped.
        SelectClipRgn(dc, nullptr);
        std::string text;
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const COLORREF color = GetPixel(dc, x, y);
                text += color == Red     ? 'r'
                        : color == Green ? 'g'
                        : color == Blue  ? 'b'
                        : color == Black ? '#'
                        : color == White ? '.'
                                         : '?';
            }
            text += '\n';
        }
        return text;
    }
};

/// A picture in memory with the palette black, red, green, blue, from letters for its rows, the top one first.
struct Dib {
    // Laid out as a BITMAPINFO with room for four colours, so that Get can pass it as one.
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[4];
    } info;
    std::vector<uint8_t> bits;

    // A top-down picture is marked by a negative height. The header counts two colours at a depth
    // of 1, four at 4 and 8, and none from 24 on, where pixels hold their colours themselves.
    Dib(int depth, const std::vector<std::string>& rows, bool top_down = false)
        : info{{sizeof(BITMAPINFOHEADER), static_cast<LONG>(rows[0].size()),
                static_cast<LONG>(rows.size()) * (top_down ? -1 : 1), 1, static_cast<WORD>(depth), BI_RGB, 0, 0, 0,
                depth < 24 ? (depth == 1 ? 2u : 4u) : 0u, 0},
               {{0, 0, 0, 0}, {0, 0, 255, 0}, {0, 255, 0, 0}, {255, 0, 0, 0}}} {
        // Rows are padded to whole groups of 4 bytes: three pixels of 24 bits are 72 bits, and (72
        // + 31) / 32 * 4 gives 12 bytes.
        const size_t stride = (rows[0].size() * static_cast<size_t>(depth) + 31) / 32 * 4;
        bits.resize(stride * rows.size());
        for (size_t y = 0; y < rows.size(); ++y)
            for (size_t x = 0; x < rows[0].size(); ++x) {
                // The place of the letter in "#rgb" is its palette index. Bottom-up pictures store
                // the last row first, so the row is counted from the end.
                const size_t color = std::string("#rgb").find(rows[top_down ? y : rows.size() - 1 - y][x]),
                             at = x * static_cast<size_t>(depth);
                // Below 24 bits several pixels may share a byte, the leftmost in the highest bits:
                // at depth 4, pixel 0 is shifted by 4 and pixel 1 by 0. From 24 on, the first 3 or
                // 4 bytes of the palette entry are already in the order blue, green, red.
                uint8_t* const byte = &bits[y * stride + at / 8];
                if (depth >= 24)
                    std::memcpy(byte, &info.colors[color], static_cast<size_t>(depth / 8));
                else
                    *byte |= static_cast<uint8_t>(color << (8 - static_cast<size_t>(depth) - at % 8));
            }
    }
    const BITMAPINFO* Get() const { return reinterpret_cast<const BITMAPINFO*>(&info); }
    int Draw(HDC dc, int x, int y, int width, int height) const {
        return StretchDIBits(dc, x, y, width, height, 0, 0, info.header.biWidth, std::abs(info.header.biHeight),
                             bits.data(), Get(), DIB_RGB_COLORS, SRCCOPY);
    }
};

}  // namespace

TEST(Pictures, OfEveryDepthAreDrawnInAnySize) {
    // The minus sign stands for a top-down picture, which must look the same as the others.
    for (const int depth : {4, 8, 24, 32, -24}) {
        SCOPED_TRACE(depth);
        const Dib dib(std::abs(depth), {"rgb", "##r"}, depth < 0);
        Paper paper;
        EXPECT_EQ(dib.Draw(paper.dc, 1, 1, 3, 2), 2);
        EXPECT_EQ(paper.Read(), "........\n.rgb....\n.##r....\n........\n........\n........\n");
        Paper large;
        // Each pixel becomes 3 by 3, and starting at -2 cuts off two columns, so one column of the
        // first is left before three of the next.
        dib.Draw(large.dc, -2, 0, 9, 6);
        EXPECT_EQ(large.Read(), "rgggbbb.\nrgggbbb.\nrgggbbb.\n####rrr.\n####rrr.\n####rrr.\n");
    }
    // Eleven pixels of one bit do not fit into one byte, so a row goes on into a second.
    Paper paper(12, 2);
    Dib(1, {"#r#r#r#r#r#", "rrrrrrrrrr#"}).Draw(paper.dc, 0, 0, 11, 2);
    EXPECT_EQ(paper.Read(), "#r#r#r#r#r#.\nrrrrrrrrrr#.\n");
}

TEST(Pictures, ShrinkToOnePixelOfManyOrToTheirMean) {
    std::vector<std::string> rows(64, std::string(64, 'r'));
    // Red where x + y is even and black elsewhere, so half of each block of 8 by 8 is red.
    for (size_t y = 0; y < 64; ++y)
        for (size_t x = 0; x < 64; ++x)
            if ((x + y) % 2) rows[y][x] = '#';
    const Dib dib(24, rows);
    Paper paper(8, 8);
    dib.Draw(paper.dc, 0, 0, 8, 8);
    // One source pixel stands for its whole block. On the diagonal it has x equal to y, an even
    // sum, and so is red rather than a mixture.
    EXPECT_EQ(GetPixel(paper.dc, 3, 3), Red);
    // The call returns the mode that was set before, which shows that COLORONCOLOR is the default.
    EXPECT_EQ(SetStretchBltMode(paper.dc, HALFTONE), COLORONCOLOR);
    dib.Draw(paper.dc, 0, 0, 8, 8);
    // Half of 255 is 127.5, hence the tolerance of 1. The whole COLORREF is compared, so any green
    // or blue would make the number far too large.
    for (int i = 0; i < 8; ++i) EXPECT_NEAR(static_cast<int>(GetPixel(paper.dc, i, 7 - i)), 128, 1);
}

TEST(Pictures, ObeyTheClip) {
    Paper paper;
    const POINT corners[] = {{0, 0}, {6, 0}, {0, 6}};
    const HGDIOBJ region = CreatePolygonRgn(corners, 3, ALTERNATE);
    SelectClipRgn(paper.dc, region);
    // The context keeps a copy of the region, so this one can go at once.
    DeleteObject(region);
    // The triangle leaves 6 pixels in the top row and one fewer in each row below. The picture's
    // own borders lie at x = 4 and y = 3.
    Dib(8, {"rg", "b#"}).Draw(paper.dc, 0, 0, 8, 6);
    EXPECT_EQ(paper.Read(), "rrrrgg..\nrrrrg...\nrrrr....\nbbb.....\nbb......\nb.......\n");
}

TEST(Pictures, BlendByOneOpacityOrByThatOfEachPixel) {
    struct Case {
        const char* name;
        // Written as alpha, red, green, blue from the highest byte down, unlike the COLORREF
        // values beside it.
        uint32_t pixel;
        BLENDFUNCTION blend;
        COLORREF below, result;
    };
    // Colours with AC_SRC_ALPHA are already multiplied by their opacity. Half there over white
    // gives 128 + 255 * 127 / 255 = 255 for red and 127 for the rest; dimmed by 128 over black,
    // red is 128 * 128 / 255, about 64. A sum above 255 stops there. Without that flag the one
    // opacity counts: 127 * 61 / 255 is about 30.
    const Case cases[] = {
        {"a selection frame", 0x007FFF, {AC_SRC_OVER, 0, 61, 0}, Black, RGB(0, 30, 61)},
        {"over its own colour", 0xFFFFFF, {AC_SRC_OVER, 0, 61, 0}, White, White},
        {"solid", 0x00123456, {AC_SRC_OVER, 0, 255, 0}, White, RGB(0x12, 0x34, 0x56)},
        {"half there", 0x80800000, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA}, White, RGB(255, 127, 127)},
        {"not there", 0x00000000, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA}, Green, Green},
        {"half there, dimmed", 0x80800000, {AC_SRC_OVER, 0, 128, AC_SRC_ALPHA}, Black, RGB(64, 0, 0)},
        {"brighter than its opacity allows",
         0x80FF00FF,
         {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA},
         White,
         RGB(255, 127, 255)},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Paper from(1, 1), to(2, 2);
        // Set directly, because a COLORREF could not carry the opacity.
        GetBitmapPixels(from.bitmap).pixels[0] = c.pixel;
        SetPixelV(to.dc, 1, 1, c.below);
        EXPECT_TRUE(AlphaBlend(to.dc, 0, 0, 2, 2, from.dc, 0, 0, 1, 1, c.blend));
        EXPECT_EQ(GetPixel(to.dc, 1, 1), c.result);
    }
}

TEST(Pictures, LeaveOutTheirTransparentColour) {
    Paper from(3, 1), to;
    Dib(24, {"rgr"}).Draw(from.dc, 0, 0, 3, 1);
    // Each source pixel covers 2 by 2. The red ones are left out, so only the green of the middle
    // arrives, at x = 3 and 4.
    EXPECT_TRUE(TransparentBlt(to.dc, 1, 1, 6, 2, from.dc, 0, 0, 3, 1, Red));
    EXPECT_EQ(to.Read(), "........\n...gg...\n...gg...\n........\n........\n........\n");
    EXPECT_FALSE(TransparentBlt(to.dc, 0, 0, 6, 2, from.dc, 1, 0, 3, 1, Red)) << "there is no fourth pixel";
    EXPECT_FALSE(TransparentBlt(to.dc, 0, 0, 6, 2, to.dc, 1, 0, 3, 1, Red)) << "onto itself";
}

TEST(Pictures, AreReadAndPutBack) {
    Paper paper;
    Dib(24, {"rgb", "##r"}).Draw(paper.dc, 1, 1, 3, 2);
    const std::string before = paper.Read();
    // BITMAPINFO has a place for one colour; 255 more make room for the largest palette.
    struct {
        BITMAPINFO info;
        RGBQUAD more[255];
    } room{};
    room.info.bmiHeader.biSize = sizeof(BITMAPINFOHEADER);
    // With a bit count of 0 and no buffer, the call fills in the header alone.
    EXPECT_TRUE(GetDIBits(paper.dc, paper.bitmap, 0, 0, nullptr, &room.info, DIB_RGB_COLORS));
    EXPECT_EQ(room.info.bmiHeader.biWidth, 8);
    EXPECT_EQ(room.info.bmiHeader.biHeight, 6);
    for (const int depth : {32, 24}) {
        room.info.bmiHeader.biBitCount = static_cast<WORD>(depth);
        // With a depth set but still no buffer, it works out biSizeImage, by which the buffer is
        // then made.
        EXPECT_TRUE(GetDIBits(paper.dc, paper.bitmap, 0, 0, nullptr, &room.info, DIB_RGB_COLORS));
        std::vector<uint8_t> bits(room.info.bmiHeader.biSizeImage);
        EXPECT_EQ(bits.size(), static_cast<size_t>(depth == 32 ? 32 * 6 : 24 * 6));
        EXPECT_EQ(GetDIBits(paper.dc, paper.bitmap, 0, 6, bits.data(), &room.info, DIB_RGB_COLORS), 6);
        // Wipes the paper with the default white brush, so that the picture can only come back
        // through SetDIBits.
        PatBlt(paper.dc, 0, 0, 8, 6, PATCOPY);
        // 100 rows are asked for, but the picture has 6, and the result counts those.
        EXPECT_EQ(SetDIBits(paper.dc, paper.bitmap, 0, 100, bits.data(), &room.info, DIB_RGB_COLORS), 6);
        EXPECT_EQ(paper.Read(), before);
    }
}

TEST(Pictures, KeepTheirOpacityInABitmap) {
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), 2, 2, 1, 32, BI_RGB, 0, 0, 0, 0, 0}, {}};
    // The height is positive, so the last two values are the top row and come first in the bitmap.
    // Their opacity has to survive the change of order.
    const uint32_t pixels[] = {0x80800000, 0, 0xFF0000FF, 0xFF00FF00};
    const HGDIOBJ bitmap = CreateDIBitmap(nullptr, &info.bmiHeader, CBM_INIT, pixels, &info, DIB_RGB_COLORS);
    EXPECT_EQ(GetBitmapPixels(bitmap).pixels[0], 0xFF0000FF);
    EXPECT_EQ(GetBitmapPixels(bitmap).pixels[2], 0x80800000);
    DeleteObject(bitmap);
}

TEST(Pictures, WhatIsWrongIsRefused) {
    Paper paper;
    const Dib good(24, {"rgb", "##r"});
    // Each call spoils one field in a fresh copy of the good picture, so every refusal has a
    // single cause.
    const auto draw_changed = [&](auto change) {
        Dib dib = good;
        change(dib.info.header);
        return dib.Draw(paper.dc, 0, 0, 8, 6);
    };
    EXPECT_EQ(draw_changed([](BITMAPINFOHEADER& h) { h.biBitCount = 16; }), 0);
    EXPECT_EQ(draw_changed([](BITMAPINFOHEADER& h) { h.biCompression = 1; }), 0);
    EXPECT_EQ(draw_changed([](BITMAPINFOHEADER& h) { h.biWidth = 0; }), 0);
    EXPECT_EQ(draw_changed([](BITMAPINFOHEADER& h) { h.biSize = 12; }), 0);
    EXPECT_EQ(draw_changed([](BITMAPINFOHEADER& h) { h.biHeight = INT_MAX; }), 0);
    // Three pixels from x = 1 on would need a fourth column.
    EXPECT_EQ(StretchDIBits(paper.dc, 0, 0, 8, 6, 1, 0, 3, 2, good.bits.data(), good.Get(), DIB_RGB_COLORS, SRCCOPY),
              0);
    EXPECT_EQ(
        StretchDIBits(paper.dc, 0, 0, 8, 6, 0, 0, INT_MAX, 2, good.bits.data(), good.Get(), DIB_RGB_COLORS, SRCCOPY),
        0);
    EXPECT_EQ(good.Draw(nullptr, 0, 0, 8, 6), 0);
    EXPECT_EQ(good.Draw(paper.dc, 0, 0, -8, 6), 0);
    // The refused calls must not have drawn anything either.
    const std::string white = paper.Read();
    EXPECT_EQ(white.find_first_not_of(".\n"), white.npos);
    // As large as numbers allow: each pixel of the screen lies in one of the picture.
    good.Draw(paper.dc, INT_MIN, -5, INT_MAX, 6);
    // Pixel 4 lies about 1,000,000,004 / 2,147,483,647 = 0.466 of the way in. Of three columns
    // that is 1.40, so column 1, and of two rows 0.93, so the top one: the green of "rgb".
    good.Draw(paper.dc, -1'000'000'000, -1'000'000'000, INT_MAX, INT_MAX);
    EXPECT_EQ(GetPixel(paper.dc, 4, 4), Green);
}

TEST(Pictures, ThatAreBuiltInAreLoadedById) {
    const HGDIOBJ checked = LoadBitmapW(nullptr, MAKEINTRESOURCEW(108));
    const BitmapPixels picture = GetBitmapPixels(checked);
    EXPECT_EQ(picture.width, 13);
    EXPECT_EQ(picture.height, 14);
    EXPECT_TRUE(DeleteObject(checked));
    EXPECT_EQ(LoadBitmapW(nullptr, MAKEINTRESOURCEW(9999)), nullptr);
    // A picture can be asked for by number only; a real name finds nothing.
    EXPECT_EQ(LoadBitmapW(nullptr, u"name"), nullptr);
}
