/*
 * Draws small pictures through the GDI calls and compares them as text, so that a failure prints
 * both pictures. Canvas holds a memory context with its bitmap, and Read turns the bitmap into
 * rows of "#" and ".". What is expected is a written picture, a rule worked out in whole numbers
 * for one pixel at a time, or a second canvas drawn in a plainer way. FromAnywhere feeds such
 * rules with corners out to the limits of 32 bits. Other tests follow tools, saved states and
 * paths through their lives and pass bad input.
 */
#include "platform/graphics/gdi.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <random>
#include <string>
#include <vector>

namespace {

/// A small black picture that is read back as text, "#" where a pixel is not black.
struct Canvas {
    // Stands before the bitmap because the constructor needs the context to make and select it.
    HDC dc = CreateCompatibleDC(nullptr);
    HGDIOBJ bitmap;
    int width, height;

    explicit Canvas(int width = 12, int height = 8) : width(width), height(height) {
        bitmap = CreateCompatibleBitmap(dc, width, height);
        SelectObject(dc, bitmap);
        // A fresh bitmap is white here, so inverting it once gives the black ground on which Read
        // shows dots.
        PatBlt(dc, 0, 0, width, height, DSTINVERT);
        // A black pen would leave no trace on black. The brush stays the context's own, and the
        // filled cases count on it not being black.
        SelectObject(dc, GetStockObject(WHITE_PEN));
    }
    // The context goes first: a tool that is still selected refuses to be deleted, and the bitmap
    // stays selected for the whole life of the canvas.
    ~Canvas() {
        DeleteDC(dc);
        DeleteObject(bitmap);
    }

    // The stride counts pixels, not bytes, and may differ from the width. A pixel shows as "#" as
    // soon as its value is not zero, so even the nearly black colour 1 is seen. A canvas of 12 by
    // 8 gives 8 rows of 13 characters, line ends included.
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
    // The lambdas capture nothing, so they turn into plain function pointers and reach the canvas
    // through its context alone.
    struct Case {
        const char* name;
        Draw draw;
        const char* picture;
    };
    // The pictures are 8 by 4 pixels. Corners may come in either order: the rectangle 6, 2, 1, 1
    // covers columns 1 to 5 of row 1. An arc whose start and end are the same point is the whole
    // ellipse; the one from (8,4) to (4,0) runs against the clock, from the right to the top,
    // which is the upper right quarter.
    const Case cases[] = {
        {"a line stops before its last pixel",
         [](HDC dc) {
             // From x 1 to x 5 gives the pixels 1 to 4, so that lines joined end to end do not
             // draw their common point twice.
             const POINT p[] = {{1, 1}, {5, 1}};
             Polyline(dc, p, 2);
         },
         "........\n.####...\n........\n........\n"},
        {"a dot",
         [](HDC dc) {
             const POINT p[] = {{2, 2}, {3, 3}};
             Polyline(dc, p, 2);
         },
         "........\n........\n..#.....\n........\n"},
        {"a filled path",
         [](HDC dc) {
             // The last side is not given; filling closes the figure. Columns 1 to 4 and rows 1
             // and 2 are set, while column 5 and row 3, the right and bottom edges, stay black.
             const POINT p[] = {{1, 1}, {5, 1}, {5, 3}, {1, 3}};
             BeginPath(dc);
             Polyline(dc, p, 4);
             EndPath(dc);
             FillPath(dc);
         },
         "........\n.####...\n.####...\n........\n"},
        {"a hole",
         [](HDC dc) {
             // Each Polyline starts a figure of its own within the path. Pixels in columns 2 to 4
             // of rows 1 and 2 lie inside both figures, an even number, and stay empty.
             const POINT outer[] = {{0, 0}, {7, 0}, {7, 4}, {0, 4}}, inner[] = {{2, 1}, {5, 1}, {5, 3}, {2, 3}};
             BeginPath(dc);
             Polyline(dc, outer, 4);
             Polyline(dc, inner, 4);
             EndPath(dc);
             FillPath(dc);
         },
         "#######.\n##...##.\n##...##.\n#######.\n"},
        {"a rectangle without a brush",
         [](HDC dc) {
             // With the context's own brush the inside would be filled too, and the outline could
             // not be told from it.
             SelectObject(dc, GetStockObject(NULL_BRUSH));
             Rectangle(dc, 1, 0, 6, 4);
         },
         ".#####..\n.#...#..\n.#...#..\n.#####..\n"},
        {"a rectangle one pixel high", [](HDC dc) { Rectangle(dc, 6, 2, 1, 1); },
         "........\n.#####..\n........\n........\n"},
        {"an ellipse", [](HDC dc) { Arc(dc, 0, 0, 7, 4, 0, 0, 0, 0); }, ".#####..\n#.....#.\n#.....#.\n.#####..\n"},
        {"a quarter of one", [](HDC dc) { Arc(dc, 0, 0, 8, 8, 8, 4, 4, 0); },
         "....##..\n......#.\n.......#\n.......#\n"},
        {"dots",
         [](HDC dc) {
             // In the opaque mode the gaps between the dots would be painted with the background
             // colour.
             SetBkMode(dc, TRANSPARENT);
             SelectObject(dc, CreatePen(PS_DOT, 1, 1));
             // Three points are used, the fourth is not. The pattern is three pixels on and three
             // off, and it runs on around the corner: x 0 to 2 are set, x 3, 4 and the corner
             // (5,1) are the gap, then (5,2) and (5,3) are set.
             const POINT p[] = {{0, 1}, {5, 1}, {5, 4}, {0, 4}};
             Polyline(dc, p, 3);
         },
         "........\n###.....\n.....#..\n.....#..\n"},
        {"a wide line has round ends",
         [](HDC dc) {
             // A pen wider than one pixel draws without gaps in spite of its dotted style. Half
             // the width, 2, is added around the line from x 3 to x 5, which gives columns 1 to 6
             // and rows 0 to 3.
             SelectObject(dc, CreatePen(PS_DOT, 4, 1));
             const POINT p[] = {{3, 2}, {5, 2}};
             Polyline(dc, p, 2);
         },
         "..####..\n.######.\n.######.\n..####..\n"},
        {"a hatch",
         [](HDC dc) {
             SetBkMode(dc, TRANSPARENT);
             const RECT all{0, 0, 8, 4};
             // The hatch repeats every 8 pixels: set are those with x equal to y and those where x
             // and y add up to 8, such as (7,1), (6,2) and (5,3).
             FillRect(dc, &all, CreateHatchBrush(HS_DIAGCROSS, 1));
         },
         "#.......\n.#.....#\n..#...#.\n...#.#..\n"},
        {"clipped",
         [](HDC dc) {
             const HGDIOBJ region = CreateRectRgn(2, 0, 4, 4);
             SelectClipRgn(dc, region);
             // The context keeps a copy of the region, so the clip still holds while the line is
             // drawn. Of the pixels 0 to 7 the columns 2 and 3 remain.
             DeleteObject(region);
             const POINT p[] = {{0, 1}, {8, 1}};
             Polyline(dc, p, 2);
         },
         "........\n..##....\n........\n........\n"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A new canvas for each case keeps pens, modes and clips of one case out of the next.
        Canvas canvas(8, 4);
        c.draw(canvas.dc);
        EXPECT_EQ(canvas.Read(), c.picture);
    }
}

TEST(Surface, ARoundMarkIsSevenPixelsWide) {
    Canvas canvas(7, 7);
    // Outline and filling both read as "#", so the rows show the full width of the mark: 3, 5, 7,
    // 7, 7, 5, 3.
    Ellipse(canvas.dc, 0, 0, 7, 7);
    EXPECT_EQ(canvas.Read(), "..###..\n.#####.\n#######\n#######\n#######\n.#####.\n..###..\n");
}

/// Ends and corners near and far, and a canvas that is large enough to show many of the lines between them.
class FromAnywhere : public testing::TestWithParam<int> {
protected:
    static constexpr int Width = 30, Height = 20;
    // The seed is fixed, and a test gets a fixture of its own, so each of them sees the same
    // points again on every run.
    std::mt19937 random{7};

    /// Every second one lies opposite the one before, so that lines cross the canvas however far they reach.
    POINT GetPoint() {
        // Both limits are included. The lowest one asked for is -INT32_MAX, which still fits, as
        // INT32_MIN does not come up.
        const auto get = [&](int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); };
        // Hands out the stored partner and clears it in one step, so the next call makes a new
        // pair.
        if (opposite) return *std::exchange(opposite, std::nullopt);
        const POINT point{get(-GetParam(), GetParam()), get(-GetParam(), GetParam())};
        // Four fifths of the way from a point to its partner the line is at four fifths of the
        // random canvas place, the far parts cancelling out. With x 3000 and the place 10 the
        // partner is 10 - 750 = -740, and 3000 - 0.8 * 3740 = 8. A quarter of the reach also
        // leaves room for the place without overflow.
        opposite = POINT{get(0, Width - 1) - point.x / 4, get(0, Height - 1) - point.y / 4};
        return point;
    }

private:
    // Outlives a round of a test: with five or three corners a round ends in the middle of a pair,
    // and its partner opens the next round.
    std::optional<POINT> opposite;
};

// 40 reaches just past the canvas. With INT32_MAX the difference between two ends no longer fits
// in 32 bits.
INSTANTIATE_TEST_SUITE_P(Reach, FromAnywhere, testing::Values(40, 3000, 1'000'000, INT32_MAX));

TEST_P(FromAnywhere, ALineHasThePixelsThatLieNearest) {
    for (int i = 0; i < 300; ++i) {
        // The order matters: "from" is drawn first, so "to" is the point opposite it.
        const POINT from = GetPoint(), to = GetPoint(), line[] = {from, to};
        Canvas canvas(Width, Height);
        Polyline(canvas.dc, line, 2);
        const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
        // Exactly diagonal lines count as flat; a steep line has one pixel in a row, a flat one
        // has one in a column.
        const bool steep = std::abs(dy) > std::abs(dx);
        std::string plain;
        for (int y = 0; y < Height; ++y) {
            for (int x = 0; x < Width; ++x) {
                // Measures along the longer axis and across it on the shorter one, so that one
                // formula serves both kinds of line. The length keeps its sign, which tells the
                // direction.
                const int64_t along = steep ? y - int64_t{from.y} : x - int64_t{from.x}, length = steep ? dy : dx;
                const int64_t across = steep ? x - int64_t{from.x} : y - int64_t{from.y}, rise = steep ? dx : dy;
                // The first end belongs to the line and the last does not, in either direction.
                // When both ends are the same the length is 0 and no pixel qualifies.
                const bool between = length > 0 ? along >= 0 && along < length : along <= 0 && along > length;
                // Twice the way from the line to the pixel: less than 1, or just 1 to the right or down.
                const __int128 off = 2 *
                                     (static_cast<__int128>(rise) * along - static_cast<__int128>(length) * across) *
                                     (length < 0 ? -1 : 1);
                // The products are doubled and can pass 64 bits, hence the wide type. For the line
                // from (0,0) to (4,2) at x 1 the true height is one half: pixel y 0 gives 4, which
                // is still let in, and y 1 gives -4, which is not. The sign factor lets a tie fall
                // to the same pixel when the line runs backwards.
                plain += between && off > -std::abs(length) && off <= std::abs(length) ? '#' : '.';
            }
            plain += '\n';
        }
        ASSERT_EQ(canvas.Read(), plain) << from.x << "," << from.y << " - " << to.x << "," << to.y;
    }
}

TEST_P(FromAnywhere, AnAreaHasThePixelsInsideAnOddNumberOfOutlines) {
    for (int i = 0; i < 300; ++i) {
        const POINT corners[] = {GetPoint(), GetPoint(), GetPoint(), GetPoint(), GetPoint()};
        Canvas canvas(Width, Height);
        BeginPath(canvas.dc);
        // Leaves the side from the fifth corner to the first open; FillPath closes it, as the
        // remainder by 5 does in the loop below.
        Polyline(canvas.dc, corners, 5);
        EndPath(canvas.dc);
        FillPath(canvas.dc);
        std::string plain;
        for (int y = 0; y < Height; ++y) {
            for (int x = 0; x < Width; ++x) {
                bool inside = false;
                for (int k = 0; k < 5; ++k) {
                    POINT a = corners[k], b = corners[(k + 1) % 5];
                    // Works on copies, so the corners stay as they are. With the upper end first
                    // the height is positive, and the inequality below can be multiplied by it
                    // without turning around.
                    if (a.y > b.y) std::swap(a, b);
                    // The upper end counts and the lower does not, so a corner where two sides
                    // meet is not counted twice on its row. Level sides drop out here, which also
                    // keeps the height from being 0.
                    if (y < a.y || y >= b.y) continue;
                    const __int128 height = int64_t{b.y} - a.y, width = int64_t{b.x} - a.x;
                    // Flips for a side that lies at or to the left of the pixel. For a side from
                    // (0,0) to (4,2) at y 1 that is 4 * 1 <= 2 * x, true from x 2 on. A pixel on a
                    // left edge is therefore inside and one on a right edge outside.
                    inside ^= width * (int64_t{y} - a.y) <= height * (int64_t{x} - a.x);
                }
                plain += inside ? '#' : '.';
            }
            plain += '\n';
        }
        ASSERT_EQ(canvas.Read(), plain);
    }
}

TEST_P(FromAnywhere, AClipLeavesThePixelsOfTheWhole) {
    // A frame and a hole in one list: the step from (2,1) to (9,5) and the closing side back from
    // (9,5) run over the same pixels, so under the alternate rule they cancel out.
    const POINT hole[] = {{2, 1}, {28, 1}, {28, 18}, {2, 18}, {2, 1}, {9, 5}, {9, 12}, {20, 15}, {17, 4}, {9, 5}};
    const HGDIOBJ region = CreatePolygonRgn(hole, 10, ALTERNATE);
    const HGDIOBJ pens[] = {CreatePen(PS_SOLID, 1, RGB(255, 0, 0)), CreatePen(PS_DASHDOT, 1, RGB(255, 0, 0)),
                            CreatePen(PS_SOLID, 4, RGB(255, 0, 0))};
    for (int i = 0; i < 300; ++i) {
        // One canvas is drawn without a clip, one with it, and the third is filled through the
        // clip to show which pixels it lets through.
        Canvas whole(Width, Height), clipped(Width, Height), allowed(Width, Height);
        SelectClipRgn(clipped.dc, region);
        SelectClipRgn(allowed.dc, region);
        const RECT all{0, 0, Width, Height};
        FillRect(allowed.dc, &all, GetStockObject(WHITE_BRUSH));
        const POINT corners[] = {GetPoint(), GetPoint(), GetPoint()};
        for (const Canvas* canvas : {&whole, &clipped}) {
            // Pen, mixing mode and figure change with periods of 3, 2 and 5, so 30 rounds go
            // through their combinations. Dashes must keep their places even where the clip hides
            // the start of the line.
            SelectObject(canvas->dc, pens[i % 3]);
            SetROP2(canvas->dc, i % 2 ? R2_COPYPEN : R2_XORPEN);
            if (i % 5 == 0)
                Ellipse(canvas->dc, corners[0].x, corners[0].y, corners[1].x, corners[1].y);
            else
                Polygon(canvas->dc, corners, 3);
        }
        // Takes the whole picture and blanks what the mask does not allow. The line ends stand at
        // the same places in both texts and are left alone.
        std::string expected = whole.Read();
        const std::string mask = allowed.Read();
        for (size_t k = 0; k < mask.size(); ++k)
            if (mask[k] == '.') expected[k] = '.';
        ASSERT_EQ(clipped.Read(), expected) << i;
    }
    // The canvases of the loop are gone by now, so no context holds a pen any more.
    for (const HGDIOBJ tool : pens) DeleteObject(tool);
    DeleteObject(region);
}

// A pixel inverted twice would be black again. Comparing with the same line drawn by plain copying
// therefore finds any pixel that is touched twice, above all at the turns, where the pieces of the
// wide line overlap.
TEST(Surface, ALineInvertsEachPixelOnce) {
    const POINT turns[] = {{2, 2}, {9, 2}, {4, 6}, {9, 5}};
    for (const int width : {1, 3}) {
        Canvas canvas, plain;
        const HGDIOBJ pen = CreatePen(PS_SOLID, width, 0xFFFFFF);
        for (const Canvas* one : {&canvas, &plain}) SelectObject(one->dc, pen);
        Polyline(plain.dc, turns, 4);
        SetROP2(canvas.dc, R2_XORPEN);
        Polyline(canvas.dc, turns, 4);
        EXPECT_EQ(canvas.Read(), plain.Read()) << width;
    }
}

TEST(Surface, ShadesRunFromCornerToCorner) {
    Canvas canvas(16, 16);
    const TRIVERTEX corners[] = {
        {0, 0, 0, 0, 0, 0}, {16, 0, 0xFFFF, 0, 0, 0}, {0, 16, 0, 0xFFFF, 0, 0}, {16, 16, 0xFFFF, 0xFFFF, 0, 0}};
    // Both halves share the diagonal between corners 1 and 2, which must show neither a gap nor a
    // seam.
    const GRADIENT_TRIANGLE halves[] = {{0, 1, 2}, {1, 2, 3}};
    EXPECT_TRUE(GradientFill(canvas.dc, corners, 4, halves, 2, GRADIENT_FILL_TRIANGLE));
    // Red grows with x alone and green with y alone, in 16 bits of which the upper 8 are kept. At
    // x 8 that is 8 * 65535 / 16 = 32767, and shifted by 8 it is 127.
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x)
            EXPECT_EQ(GetPixel(canvas.dc, x, y), RGB(unsigned(x) * 0xFFFF / 16 >> 8, unsigned(y) * 0xFFFF / 16 >> 8, 0))
                << x << "," << y;
    EXPECT_FALSE(GradientFill(canvas.dc, corners, 3, halves, 2, GRADIENT_FILL_TRIANGLE))
        << "a corner that is not there";
}

TEST(Surface, InvertingTwiceRestoresThePicture) {
    Canvas canvas;
    // The frame comes back to its first point. As lines leave out their last pixel, the corners
    // are still inverted once per drawing.
    const POINT old[] = {{0, 3}, {12, 3}}, frame[] = {{2, 1}, {9, 1}, {9, 6}, {2, 6}, {2, 1}};
    Polyline(canvas.dc, old, 2);
    const std::string before = canvas.Read();
    SelectObject(canvas.dc, GetStockObject(BLACK_PEN));
    // The call answers with the mode that was set before. The new one gives the inverse of pen xor
    // picture, which with a black pen is simply the inverse of the picture.
    EXPECT_EQ(SetROP2(canvas.dc, R2_NOTXORPEN), R2_COPYPEN);
    Polyline(canvas.dc, frame, 5);
    EXPECT_EQ(GetPixel(canvas.dc, 2, 1), 0xFFFFFFu) << "black on black is the inverse of what is there";
    // Here the frame crosses the older white line at y 3, so the inverse is black.
    EXPECT_EQ(GetPixel(canvas.dc, 9, 3), 0u);
    Polyline(canvas.dc, frame, 5);
    EXPECT_EQ(canvas.Read(), before);
    SetPixelV(canvas.dc, 0, 0, 0);
    // Single pixels follow the mixing mode too: black set upon black comes out white.
    EXPECT_EQ(GetPixel(canvas.dc, 0, 0), 0xFFFFFFu);
}

TEST(Surface, ToolsLiveUntilNothingHoldsThem) {
    Canvas canvas;
    // The pen is made before it is selected, as the names in one declaration are set up from left
    // to right.
    const HGDIOBJ pen = CreatePen(PS_SOLID, 1, RGB(255, 0, 0)), old = SelectObject(canvas.dc, pen);
    EXPECT_EQ(old, GetStockObject(WHITE_PEN));
    // Refused while the context holds the pen; the handle stays good, as the next line gets it
    // back.
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_EQ(SelectObject(canvas.dc, old), pen);
    EXPECT_TRUE(DeleteObject(pen));
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_EQ(SelectObject(canvas.dc, pen), nullptr);
    EXPECT_EQ(SelectObject(canvas.dc, old), old) << "a dead token changes nothing";
    // Deleting a stock tool reports success but leaves it alive, so that it can be selected again.
    EXPECT_TRUE(DeleteObject(GetStockObject(WHITE_PEN)));
    EXPECT_NE(SelectObject(canvas.dc, GetStockObject(WHITE_PEN)), nullptr);

    const int saved = SaveDC(canvas.dc);
    IntersectClipRect(canvas.dc, 0, 0, 1, 1);
    SetTextColor(canvas.dc, 5);
    EXPECT_TRUE(RestoreDC(canvas.dc, saved));
    // Setting a colour answers with the one before, so 0 shows that the 5 was taken back.
    EXPECT_EQ(SetTextColor(canvas.dc, 0), 0u);
    const POINT line[] = {{0, 0}, {12, 0}};
    Polyline(canvas.dc, line, 2);
    // The full 12 pixels also prove that the clip was restored: under the clip of one pixel the
    // count would be 1.
    EXPECT_EQ(canvas.Count(), 12);
}

TEST(Surface, BitmapsBelongToContextsInMemory) {
    Canvas canvas, other;
    EXPECT_EQ(SelectObject(other.dc, canvas.bitmap), nullptr) << "another one has it";
    const HDC screen = CreateDCW(u"DISPLAY", nullptr, nullptr, nullptr);
    const HGDIOBJ free = CreateCompatibleBitmap(screen, 5, 5);
    // A context for the screen takes no bitmap, though this one was made to match it.
    EXPECT_EQ(SelectObject(screen, free), nullptr);
    DeleteDC(screen);

    const int saved = SaveDC(canvas.dc);
    EXPECT_EQ(SelectObject(canvas.dc, free), canvas.bitmap);
    // Restoring puts the canvas's bitmap back in place of the other, so the pixel set next lands
    // where Count looks. It also lets go of the other bitmap, which can then be selected
    // elsewhere.
    EXPECT_TRUE(RestoreDC(canvas.dc, saved));
    SetPixelV(canvas.dc, 11, 7, 0xFFFFFF);
    EXPECT_EQ(canvas.Count(), 1);

    const HDC dc = CreateCompatibleDC(nullptr);
    // This is what a new memory context holds before it is given a bitmap. It can be selected
    // again even after the attempt to delete it.
    const HGDIOBJ none = SelectObject(dc, free);
    EXPECT_TRUE(DeleteObject(none)) << "nothing happens to it";
    EXPECT_EQ(SelectObject(dc, none), free);
    EXPECT_TRUE(DeleteObject(free));
    DeleteDC(dc);
}

TEST(Surface, CopyingWithinAPictureTakesTheOldPixels) {
    // The shifts go right, left, down, up and aslant. Whatever order a copy walks in, one of them
    // would make it read pixels that it has already overwritten.
    for (const POINT way : {POINT{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {2, 1}, {-1, -2}}) {
        Canvas canvas, expected;
        // Scatters 24 different pixels without a regular edge; from i 24 on the places repeat.
        for (int i = 0; i < 30; ++i) SetPixelV(canvas.dc, i * 7 % 12, i * 5 % 8, 0xFFFFFF);
        // The first copy supplies the border that the shifted one does not cover. Both must come
        // before the canvas is copied onto itself, as it is their source.
        BitBlt(expected.dc, 0, 0, 12, 8, canvas.dc, 0, 0, SRCCOPY);
        BitBlt(expected.dc, way.x, way.y, 12, 8, canvas.dc, 0, 0, SRCCOPY);
        BitBlt(canvas.dc, way.x, way.y, 12, 8, canvas.dc, 0, 0, SRCCOPY);
        EXPECT_EQ(canvas.Read(), expected.Read()) << way.x << "," << way.y;
    }
}

TEST(Surface, LinesOfAPathEncloseAnArea) {
    Canvas canvas(20, 20);
    SelectObject(canvas.dc, GetStockObject(WHITE_BRUSH));
    BeginPath(canvas.dc);
    for (const int x : {2, 12}) {
        // Moving starts a new figure, so the two squares are not joined by a side.
        MoveToEx(canvas.dc, x, 2, nullptr);
        LineTo(canvas.dc, x + 5, 2);
        LineTo(canvas.dc, x + 5, 7);
        LineTo(canvas.dc, x, 7);
    }
    EndPath(canvas.dc);
    FillPath(canvas.dc);
    int filled = 0;
    for (int i = 0; i < 400; ++i) filled += GetPixel(canvas.dc, i % 20, i / 20) == RGB(255, 255, 255);
    // A square from 2 to 7 fills columns and rows 2 to 6, which makes 25 pixels. Lines drawn into
    // a path leave no ink of their own, or there would be more.
    EXPECT_EQ(filled, 2 * 5 * 5);
}

TEST(Surface, BadCallsAnswerFailure) {
    EXPECT_FALSE(Polyline(nullptr, nullptr, 2));
    EXPECT_EQ(CreateCompatibleBitmap(nullptr, 0, 5), nullptr);
    // Each side fits in an int but their product does not, so the size must be refused rather than
    // wrapped around.
    EXPECT_EQ(CreateCompatibleBitmap(nullptr, 1 << 30, 1 << 30), nullptr);
    EXPECT_EQ(CreateHatchBrush(6, 0), nullptr);
    EXPECT_EQ(GetStockObject(99), nullptr);
    BITMAPINFO info{};
    // A negative height means rows from the top down, and this one has no positive counterpart in
    // 32 bits.
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), INT32_MAX, INT32_MIN, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    EXPECT_EQ(CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0), nullptr);
    const HDC dc = CreateCompatibleDC(nullptr);
    // Walks a path through its states: none, being made, ended, and used up by the first call that
    // fills it.
    EXPECT_FALSE(FillPath(dc)) << "there is no path";
    BeginPath(dc);
    EXPECT_FALSE(FillPath(dc)) << "it is still being made";
    EXPECT_TRUE(EndPath(dc));
    EXPECT_TRUE(FillPath(dc));
    EXPECT_FALSE(StrokeAndFillPath(dc)) << "it is used up";
    EXPECT_TRUE(DeleteDC(dc));
    EXPECT_FALSE(DeleteDC(dc));
    EXPECT_EQ(SetPixel(dc, 0, 0, 0), 0xFFFFFFFFu);
}

// Calls drawing functions at random with extreme numbers and with handles of the wrong kind. Their
// results are not looked at: what counts is that they return, and that the canvas can still be
// drawn on at the end.
TEST(Surface, AnyNumbersAndHandlesAreSafe) {
    std::mt19937 random(3);
    const int numbers[] = {INT32_MIN, INT32_MIN + 1, -70000, -1, 0, 1, 2, 7, 30, 70000, INT32_MAX - 1, INT32_MAX};
    const auto n = [&] { return numbers[random() % std::size(numbers)]; };
    Canvas canvas;
    HGDIOBJ tools[] = {nullptr, canvas.dc, canvas.bitmap, GetStockObject(GRAY_BRUSH), CreateHatchBrush(HS_CROSS, 7),
                       nullptr};
    // Three of the six are the true context, so that about half of the calls get as far as
    // drawing. The others are a bitmap, nothing and a number that was never a handle.
    const HDC dcs[] = {canvas.dc, canvas.dc, canvas.dc, canvas.bitmap, nullptr, reinterpret_cast<HDC>(-1)};
    for (int i = 0; i < 5000; ++i) {
        const HDC dc = dcs[random() % std::size(dcs)];
        const HGDIOBJ tool = tools[random() % std::size(tools)];
        const POINT points[] = {{n(), n()}, {n(), n()}, {n(), n()}, {n(), n()}};
        const RECT rect{n(), n(), n(), n()};
        const int count = static_cast<int>(random() % 5);
        switch (random() % 22) {
            case 0:
                Polyline(dc, points, count);
                break;
            case 1:
                Polygon(dc, points, count);
                break;
            case 2:
                Rectangle(dc, n(), n(), n(), n());
                break;
            case 3:
                Ellipse(dc, n(), n(), n(), n());
                break;
            case 4:
                Arc(dc, n(), n(), n(), n(), n(), n(), n(), n());
                break;
            case 5:
                FillRect(dc, &rect, tool);
                break;
            case 6:
                PatBlt(dc, n(), n(), n(), n(), random() % 2 ? PATCOPY : DSTINVERT);
                break;
            case 7:
                DrawFocusRect(dc, &rect);
                break;
            case 8:
                SetPixel(dc, n(), n(), static_cast<COLORREF>(n()));
                break;
            case 9:
                MoveToEx(dc, n(), n(), nullptr);
                break;
            case 10:
                LineTo(dc, n(), n());
                break;
            case 11:
                BitBlt(dc, n(), n(), n(), n(), dcs[random() % std::size(dcs)], n(), n(), SRCCOPY);
                break;
            case 12:
                SelectObject(dc, tool);
                break;
            case 13:
                SetROP2(dc, n());
                break;
            case 14:
                random() % 2 ? BeginPath(dc) : EndPath(dc);
                break;
            case 15:
                random() % 2 ? FillPath(dc) : StrokeAndFillPath(dc);
                break;
            case 16:
                IntersectClipRect(dc, n(), n(), n(), n());
                break;
            case 17:
                SelectClipRgn(dc, random() % 2 ? tool : nullptr);
                break;
            case 18:
                SetBkMode(dc, n());
                break;
            case 19: {
                const TRIVERTEX corners[] = {
                    {n(), n(), 1, 2, 3, 0}, {n(), n(), 65535, 0, 0, 0}, {n(), n(), 0, 0, 65535, 0}};
                const GRADIENT_TRIANGLE triangle{0, 1, 2};
                GradientFill(dc, corners, 3, &triangle, 1, GRADIENT_FILL_TRIANGLE);
                break;
            }
            case 20:
                // -1 takes back the latest save, and often there is none.
                random() % 2 ? SaveDC(dc) : RestoreDC(dc, -1);
                break;
            case 21: {
                // One tool of any kind is made anew all the time.
                HGDIOBJ& made = tools[std::size(tools) - 1];
                DeleteObject(made);
                // A third of the time this is a rectangular region, otherwise a pen or a region
                // with corners in equal parts. The corners may number from 0 to 4.
                made = random() % 3 == 0   ? CreateRectRgn(n(), n(), n(), n())
                       : random() % 2 == 0 ? CreatePen(n(), n(), static_cast<COLORREF>(n()))
                                           : CreatePolygonRgn(points, count, ALTERNATE);
                break;
            }
        }
    }
    // Going back to the first saved state drops the later ones as well, so this ends as soon as
    // none is left.
    while (RestoreDC(canvas.dc, 1)) {
    }
    // The state that remains may itself hold a clip and a mixing mode from the random calls.
    SelectClipRgn(canvas.dc, nullptr);
    SetROP2(canvas.dc, R2_COPYPEN);
    EXPECT_TRUE(PatBlt(canvas.dc, 0, 0, 12, 8, DSTINVERT));
}

TEST(Surface, ReadablePixelsStandAsTheCallerAskedFor) {
    BITMAPINFO info{};
    // The positive height of 2 asks for rows from the bottom up.
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), 3, 2, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    for (const int bits : {24, 32}) {
        info.bmiHeader.biBitCount = static_cast<WORD>(bits);
        void* memory = nullptr;
        const HGDIOBJ section = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &memory, nullptr, 0);
        const HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, section);
        SetPixelV(dc, 1, 0, RGB(1, 2, 3));
        // Drawing may be held back; this makes sure that it has reached the memory before it is
        // read directly.
        GdiFlush();
        // The bottom row comes first.
        const auto* bytes = static_cast<const uint8_t*>(memory) + (bits == 24 ? 12 + 3 : 12 + 4);
        // Rows are filled up to a multiple of 4 bytes: three pixels of 3 bytes take 12 instead of
        // 9, and three of 4 bytes take 12 as well. The top row thus starts at 12, and pixel 1 is 3
        // or 4 bytes further. The colours lie as blue, green, red.
        EXPECT_EQ(bytes[0], 3);
        EXPECT_EQ(bytes[1], 2);
        EXPECT_EQ(bytes[2], 1);
        DeleteDC(dc);
        EXPECT_TRUE(DeleteObject(section));
    }
}
