/*
 * Renders views into bitmaps in memory and checks single pixels, lists of pixels or whole files
 * against what should be there. Picture asks for the size, has the file written and reads colours
 * out of its bytes, and ListPixels turns what differs from the background into a short text to
 * compare. Entities are added through the handles of the Raster fixture and the views regenerated
 * before a picture is taken. Later tests cover what surrounds a drawing, such as grid, paper and
 * base point, and the guides drawn straight onto a device context.
 */
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/view.h"
#include "display/image.h"
#include "geometry/arc.h"
#include "view/paint.h"

#include <cstring>

namespace {

/// The pixels that are not of the background's colour, as in "10-58,89 30,90". Neighbours have one colour.
template <class Get>
std::string ListPixels(int width, int height, uint32_t background, Get get) {
    // Goes row by row from the top, which fixes the order of the text. A run ends at the edge of
    // the picture or where the colour changes, so two colours side by side give two entries.
    std::string text;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            if (get(x, y) == background) continue;
            // The loop below moves x itself to the last pixel of the run, so the outer loop goes
            // on behind it.
            const int from = x;
            while (x + 1 < width && get(x + 1, y) == get(from, y)) ++x;
            text += (text.empty() ? "" : " ") + std::to_string(from) + (x > from ? "-" + std::to_string(x) : "") + "," +
                    std::to_string(y);
        }
    return text;
}

/// A picture of a view, with pixel 0, 0 at the top left.
struct Picture {
    std::vector<uint8_t> file;
    int32_t width = 0, height = 0;

    Picture(void* view, double x1, double y1, double x2, double y2, double scale) {
        // Without a buffer the call just returns the size in bytes. It is 0 when there can be no
        // picture; then width and height stay 0 and At must not be called.
        file.resize(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, x1, y1, x2, y2, scale)));
        if (file.empty()) return;
        EXPECT_EQ(qmViewRasterizeMem(view, file.data(), x1, y1, x2, y2, scale), static_cast<int32_t>(file.size()));
        // A BMP file has its width at byte 18 and its height at byte 22. They are copied out
        // because neither place is aligned for an int32_t.
        std::memcpy(&width, &file[18], 4);
        std::memcpy(&height, &file[22], 4);
    }
    /// 0xRRGGBB.
    uint32_t At(int x, int y) const {
        // Rows are filled up to a multiple of four bytes: 3 pixels have 9 bytes and take 12, 100
        // pixels have 300 and take just that.
        const size_t row = static_cast<size_t>(width * 3 + 3) / 4 * 4;
        // The pixels begin behind 54 bytes of headers with the lowest row, so y is turned over.
        // Each has blue first and red last.
        const uint8_t* pixel = &file[54 + row * static_cast<size_t>(height - 1 - y) + static_cast<size_t>(x) * 3];
        return pixel[2] << 16 | pixel[1] << 8 | pixel[0];
    }
    std::string Others(uint32_t background) const {
        return ListPixels(width, height, background, [&](int x, int y) { return At(x, y); });
    }
};

// The engine comes first among the members since the handles are made with it. It also outlives
// them, because the drawing is deleted in the destructor's body, before any member goes.
struct Raster : testing::Test {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* view = qmDrwGetFirstObject(drawing, 7);
    ~Raster() override { qmDeleteDrawing(drawing); }
    CDorvaView& View() const { return *AsRecord<QmDbView>(view, TableView); }
};

TEST_F(Raster, ALineCoversItsPixelsButTheLast) {
    qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    const Picture picture(view, 0, 0, 100, 100, 1);
    // 54 bytes of headers and 100 rows of 300 bytes.
    EXPECT_EQ(picture.file.size(), 30054u);
    EXPECT_EQ(std::memcmp(picture.file.data(), "BM", 2), 0);
    // The y axis points up while rows count downwards, which puts y 10 near the bottom.
    EXPECT_EQ(picture.Others(0), "10-58,89");
    EXPECT_EQ(picture.At(10, 89), 0xFFFFFFu);
}

TEST_F(Raster, APointIsACrossOfThreePercentOfTheHeight) {
    qmBlockAddPoint(model, 30, 30);
    qmDrwRegenViews(drawing, nullptr);
    // The middle is at 30,69 and the arms reach two pixels along both diagonals. The list goes by
    // rows, so the two arms alternate in it.
    EXPECT_EQ(Picture(view, 0, 0, 100, 100, 1).Others(0), "28,67 32,67 29,68 31,68 30,69 29,70 31,70 28,71 32,71");
}

TEST_F(Raster, FilledPointsHaveABorderFromTheFirstPictureOn) {
    constexpr int32_t point_mode = 429, filled_square = 256 + 64 + 1;
    qmPropPutInt(drawing, point_mode, filled_square);
    // Colours are given with red in the lowest byte here, whereas At has red on top. So this one
    // is read back as 0xFF0000.
    AsEntity(qmBlockAddPoint(model, 50, 50))->SetBorderColor(0x0000FF);
    qmDrwRegenViews(drawing, nullptr);
    const Picture picture(view, 0, 0, 100, 100, 5);
    // At 5 pixels a unit the point at 50 is in the middle of 500 pixels. Seven pixels to the left
    // of it is the border.
    EXPECT_EQ(picture.At(249, 249), 0xFFFFFFu);
    EXPECT_EQ(picture.At(242, 249), 0xFF0000u);
}

TEST_F(Raster, WhatIsRoundLooksRoundAtAnySize) {
    // A bulge is the tangent of a quarter of the arc's angle: 1 for a half circle, and tan 22.5° =
    // 0.41421356 for a quarter.
    constexpr double radius = 10, corner = 0.41421356;
    const auto add_polyline = [&](std::vector<std::array<double, 3>> vertices, double width = 0) {
        void* const line = qmBlockAddPolyline(model, 0, 1, 0);
        for (const auto& [x, y, bulge] : vertices) qmPlineAddVer2(line, nullptr, x, y, bulge, width, width);
        return line;
    };
    // The line runs at radius 9 and is 2 wide, so its outer edge is at 10 like that of the other
    // shapes.
    void* const ring = add_polyline({{9, 0, 1}, {-9, 0, 1}});
    qmPropPutFloat(ring, 3305, 2);
    qmPropPutBool(view, 1381, 0);
    // Each shape has its outside on the circle of radius 10 around 0, 0, at least where the
    // pictures are taken. The arc ends at an angle of 2, well past 0.795.
    const struct {
        const char* name;
        void* entity;
        /// Round outside, and filled.
        bool wide = false;
    } cases[] = {
        {"circle", qmBlockAddCircle(model, 0, 0, radius, 0)},
        {"arc", qmBlockAddArc(model, 0, 0, radius, 0, 2)},
        {"ellipse", qmBlockAddEllipse(model, 0, 0, radius, radius, 0, 0, 0)},
        {"half circles", add_polyline({{radius, 0, 1}, {-radius, 0, 1}})},
        {"rounded rectangle", qmBlockAddRect2(model, -radius, -radius, 2 * radius, 2 * radius, radius, 0)},
        {"quarters",
         add_polyline({{radius, 0, corner}, {0, radius, corner}, {-radius, 0, corner}, {0, -radius, corner}})},
        {"arcs with widths of their own", add_polyline({{9, 0, 1}, {-9, 0, 1}}, 2), true},
        {"a ring", ring, true},
    };
    for (const auto& one : cases) {
        // Erases all but the one under test, because the shapes lie on top of each other.
        for (const auto& other : cases) qmEntErase(other.entity, &other != &one);
        qmDrwRegenViews(drawing, nullptr);
        for (const double pixels : {1.0, 8.0, 15.0, 50.0, 2e3, 1e5, 1e7}) {
            // Between the ends of what curves are made of.
            const CGePoint at = GeDirFromAngle(0.795) * radius;
            // Gives a picture of 200 by 200 pixels at each scale, from the whole shape at 1 pixel
            // a unit down to a piece 0.00002 units wide at 1e7.
            const double half = 100 / pixels;
            const Picture picture(view, at.x - half, at.y - half, at.x + half, at.y + half, pixels);
            int count = 0;
            double least = HUGE_VAL, most = -HUGE_VAL;
            for (int row = 0; row < picture.height; ++row)
                for (int column = 0; column < picture.width; ++column) {
                    if (!picture.At(column, row)) continue;
                    // Goes back from the pixel to the drawing: column 99 and row 99 are the point
                    // aimed at, and rows count against y.
                    const CGePoint seen = at + CGePoint(column - 99, 99 - row) * (1 / pixels);
                    // Distance from the true circle in pixels, negative inside. Measuring in
                    // pixels allows one tolerance for all scales.
                    const double outside = (GeLength(seen.x, seen.y) - radius) * pixels;
                    least = std::min(least, outside);
                    most = std::max(most, outside);
                    ++count;
                }
            // The ends of lines are rounded to whole pixels, by up to one and a half in both directions.
            constexpr double hair = 2.4;
            EXPECT_NEAR(most, 0, hair) << one.name << " " << pixels;
            // Wide shapes are filled inwards from the circle, so their innermost pixel says
            // nothing about roundness.
            if (!one.wide) {
                EXPECT_NEAR(least, 0, hair) << one.name << " " << pixels;
            }
            // Asks for enough pixels that a curve with large gaps does not pass: 5 at 1 pixel a
            // unit, 40 at 8, and 100 from 20 upwards.
            EXPECT_GE(count, std::min(5 * pixels, 100.0)) << one.name << " " << pixels;
        }
    }
}

TEST_F(Raster, SizesAreWholePixels) {
    struct Case {
        const char* name;
        double x2, y2, scale;
        int32_t size;
    };
    // The size is 54 bytes plus the filled-up rows. 3.9 by 2.9 becomes 3 by 2 pixels with rows of
    // 12 bytes, thus 78 in all. At 1.5 pixels just one would be left, which is refused, and a
    // scale of 1e6 asks for more bytes than an int32_t can count.
    const Case cases[] = {
        {"ten pixels for a unit", 100, 50, 10, 1500054},
        {"1.5 pixels wide", 0.15, 50, 10, 0},
        {"fractions of pixels are left out", 3.9, 2.9, 1, 54 + 12 * 2},
        {"more than there can be", 100, 50, 1e6, 0},
        {"no scale", 100, 50, 0, 0},
        {"a negative scale", 100, 50, -1, 0},
        {"everything, and there is nothing", 0, 0, 1, 0},
    };
    for (const Case& one : cases)
        EXPECT_EQ(qmViewRasterizeMem(view, nullptr, 0, 0, one.x2, one.y2, one.scale), one.size) << one.name;
    // Sizes that cannot be drawn return 0 without raising an error, while a handle that is no view
    // sets one.
    EXPECT_EQ(qmGetErrorCode(), 0);
    EXPECT_EQ(qmViewRasterizeMem(model, nullptr, 0, 0, 100, 50, 1), 0);
    EXPECT_EQ(qmGetErrorCode(), 2);
}

TEST_F(Raster, LeavesTheViewAsItWas) {
    // 640 pixels for 64 units make the 0.1 units per pixel that are expected again at the end.
    View().SetPixelSize(640, 480);
    View().ZoomBox(CGeRect(0, 0, 64, 48));
    // Gives ZoomPrevious a box to return to. Were the pictures to touch the history, it would lead
    // elsewhere.
    View().PushHistory(0);
    // What the host paints on the way, and another picture in the middle of it, change nothing.
    engine.RecordEvents();
    int depth = 0;
    std::vector<uint8_t> inner(30054);
    engine.during = [&](const FiredEvent&) {
        // The inner picture fires events of its own, which come back here. Starting one at the
        // first event alone keeps this from going on without end.
        if (++depth == 1) qmViewRasterizeMem(view, inner.data(), 7, 7, 107, 107, 1);
    };
    std::vector<uint8_t> outer(30054);
    EXPECT_EQ(qmViewRasterizeMem(view, outer.data(), 0, 0, 100, 100, 1), 30054);
    // The events nest: the outer picture begins, the inner one begins and ends, then the outer one
    // ends.
    EXPECT_EQ(engine.TakeEvents(), "Paint 0 0 0 99 99; Paint 0 0 0 99 99; Paint 1 0 0 99 99; Paint 1 0 0 99 99");
    EXPECT_EQ(View().units_per_pixel, 0.1);
    EXPECT_EQ(View().visible_box, CGeRect(0, 0, 64, 48));
    View().Pan(1, 1);
    View().ZoomPrevious();
    EXPECT_EQ(View().view_box, CGeRect(0, 0, 64, 48));
}

TEST_F(Raster, LimitsDoNotMoveThePicture) {
    qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    // The limits cover a quarter of the picture. The result must equal that of the line without
    // limits, and the view must still have them afterwards.
    qmViewSetLimits(view, 0, 0, 50, 50);
    View().SetHasLimits(true);
    EXPECT_EQ(Picture(view, 0, 0, 100, 100, 1).Others(0), "10-58,89");
    EXPECT_TRUE(View().has_limits);
}

TEST_F(Raster, LineweightsShowWhenTheDrawingShowsThem) {
    void* line = qmBlockAddLine(model, 10, 50, 90, 50);
    AsEntity(line)->SetLineweight(50);
    qmDrwRegenViews(drawing, nullptr);
    // This row is just beside the thin line, so it is lit only when the line is drawn with its
    // weight.
    EXPECT_EQ(Picture(view, 0, 0, 100, 100, 1).At(50, 48), 0u);
    AsDrawing(drawing)->SetShowLineweights(true);
    EXPECT_EQ(Picture(view, 0, 0, 100, 100, 1).At(50, 48), 0xFFFFFFu);
}

TEST_F(Raster, StripsOfALargePictureFitTogether) {
    // The lines slant across the whole height of 2100 pixels, so they pass from strip to strip. A
    // thick line, selected ones and one with its ends far outside would each show a seam if a
    // strip began its work afresh.
    void* wide = qmBlockAddLine(model, 1, 2, 81, 20.7);
    AsEntity(wide)->SetLineweight(200);
    for (const double x : {1.0, 2.01, 3.02, 4.03}) qmBlockSelectEnt(model, qmBlockAddLine(model, x, 1, 80, 21), 1);
    qmBlockAddLine(model, -1000, -300, 1000, 310);
    AsDrawing(drawing)->SetShowLineweights(true);
    qmDrwRegenViews(drawing, nullptr);
    const auto draw = [&] {
        std::vector<uint8_t> file(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, 0, 0, 82, 21, 100)));
        EXPECT_EQ(qmViewRasterizeMem(view, file.data(), 0, 0, 82, 21, 100), static_cast<int32_t>(file.size()));
        return file;
    };
    const std::vector<uint8_t> strips = draw();
    // With a host that paints along there is but one.
    engine.RecordEvents();
    const std::vector<uint8_t> whole = draw();
    EXPECT_TRUE(strips == whole);
}

TEST_F(Raster, FilesHoldTheSamePicture) {
    qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    const std::filesystem::path path = engine.folder / "plan.bmp";
    // The corners are given the wrong way round on purpose to this reading: 100, 100 to 0, 0 must
    // yield the same picture as 0, 0 to 100, 100.
    ASSERT_EQ(qmViewRasterize(view, path.u16string().c_str(), 100, 100, 0, 0, 1), 1);
    const std::vector<uint8_t> memory = Picture(view, 0, 0, 100, 100, 1).file;
    // One byte more than expected, so that a file which is too long is noticed when the count is
    // compared.
    std::string file(memory.size() + 1, 0);
    std::FILE* in = std::fopen(path.c_str(), "rb");
    EXPECT_EQ(std::fread(file.data(), 1, file.size(), in), memory.size());
    std::fclose(in);
    EXPECT_EQ(std::memcmp(file.data(), memory.data(), memory.size()), 0);
    // A folder that does not exist and a path that is null both end in 0.
    EXPECT_EQ(qmViewRasterize(view, (engine.folder / "nowhere" / "plan.bmp").u16string().c_str(), 0, 0, 100, 100, 1),
              0);
    EXPECT_EQ(qmViewRasterize(view, nullptr, 0, 0, 100, 100, 1), 0);
}

/* What lies around the drawing. */

TEST_F(Raster, TheGridShowsWhereItIsWideEnough) {
    // Steps of 1, and bold ones of 10: at 2 pixels a unit the bold ones alone are 20 pixels apart.
    const Picture bold(view, 0, 0, 20, 20, 2);
    // The points at 0 and 10 fall on pixels 0 and 20. The next one would be at 40, beyond the last
    // pixel, which is 39.
    EXPECT_EQ(bold.Others(0), "0,0 20,0 0,20 20,20");
    const Picture fine(view, -0.5, -0.5, 1.5, 1.5, 20);
    // At 20 pixels a unit the steps of 1 are wide enough. The units 0 and 1 are at columns 10 and
    // 30, and the origin, a bold point, is the small cross around 10,30.
    EXPECT_EQ(fine.Others(0), "10,10 30,10 10,29 9-11,30 30,30 10,31");
    // Doubles are 16 apart at 1e17, so steps of 1 no longer lead from one point to the next.
    EXPECT_EQ(Picture(view, 1e17, 0, 1e17 + 128, 20, 1).Others(0), "") << "so far out there is none";
    View().SetGridOn(false);
    EXPECT_EQ(Picture(view, 0, 0, 20, 20, 2).Others(0), "");
}

TEST_F(Raster, ALayoutLiesOnItsPaper) {
    void* layout = qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 100, 125);
    CDorvaView& sheet = *AsRecord<QmDbView>(layout, TableView);
    sheet.SetGridOn(false);
    // One pixel is one unit and the picture starts at -10, so the left edge of the paper is at
    // column 10 and the right one near 110.
    const Picture picture(layout, -10, -10, 110, 130, 1);
    struct Case {
        const char* name;
        int x, y;
        uint32_t color;
    };
    const Case cases[] = {{"around the paper", 5, 5, 0xA9A9A9},
                          {"its edge", 10, 50, 0x606060},
                          {"the paper", 11, 50, 0xFFFFFF},
                          {"the shadow", 111, 50, 0x404040},
                          {"beyond the shadow", 112, 50, 0xA9A9A9}};
    for (const Case& one : cases) EXPECT_EQ(picture.At(one.x, one.y), one.color) << one.name;

    // The grid ends with the paper, wherever that lies.
    sheet.SetGridOn(true);
    // Moves the paper to x 40 up to 140. At 2 pixels a unit, columns 80 and 120 are x 30 and 50,
    // both places for a point of the grid. The first is now off the paper and has none, the second
    // is on it.
    sheet.page->origin_x = 40;
    const Picture moved(layout, -10, -10, 110, 130, 2);
    EXPECT_EQ(moved.At(80, 140), 0xA9A9A9u);
    EXPECT_EQ(moved.At(120, 140), 0u);
}

TEST_F(Raster, TheBasePointOfAnEditedBlockIsMarked) {
    void* block = qmDrwAddBlock(drawing, u"Chair", 30, 40);
    View().SetGridOn(false);
    ASSERT_TRUE(AsRecord<QmDbView>(view, TableView)->SetBlock(AsBlock(block), true));
    const Picture picture(view, 0, 0, 100, 100, 1);
    // The base point is at column 30 and, as y is 40, row 60. The mark reaches 10 pixels to either
    // side, with the foreground colour in its middle, and the columns next to its ends are
    // background.
    const std::pair<int, uint32_t> row[] = {{19, 0},        {20, 0xFF0000}, {27, 0xFFFFFF}, {30, 0xFFFFFF},
                                            {33, 0xFFFFFF}, {40, 0xFF0000}, {41, 0}};
    for (const auto& [x, color] : row) EXPECT_EQ(picture.At(x, 60), color) << x;
}

/* What is drawn over a view. */

TEST_F(Raster, GuidesCoverTheirPixels) {
    // One pixel for each unit, so x is the column and 100 - y the row.
    View().SetPixelSize(100, 100);
    View().ZoomBox(CGeRect(0, 0, 100, 100));
    AsDrawing(drawing)->header.fore_model = 0;
    using P = CGePoint;
    // More points than one call takes. All lie on one spot except one at the left edge, so if any
    // part with it were drawn, a line would show.
    std::vector<CGePoint> many(20000, CGePoint(50, 50));
    many[16380] = {0, 50};
    struct Case {
        const char* name;
        std::function<void(const CDorvaView&, HDC)> draw;
        const char* pixels;
    };
    // The dots are 7 pixels apart and the first is one step from the start; the line to 15 goes on
    // to 21. The ray shows 3 pixels, leaves out 3 and runs to the edge.
    const Case cases[] = {
        {"a cross", [](auto& v, HDC dc) { v.DrawCross(dc, P(50, 50)); }, "50,48 50,49 48-52,50 50,51 50,52"},
        {"a line without its last pixel", [](auto& v, HDC dc) { v.DrawLine(dc, P(10, 50), P(14, 50)); }, "10-13,50"},
        {"a line that ends far away", [](auto& v, HDC dc) { v.DrawLine(dc, P(95, 50), P(1e15, 50)); }, "95-99,50"},
        {"a box", [](auto& v, HDC dc) { v.DrawRect(dc, CGeRect(10, 48, 12, 50)); }, "10-12,50 10,51 12,51 10-12,52"},
        {"a single point", [&](auto& v, HDC dc) { v.DrawPolyline(dc, many.data(), 1, true); }, "50,50"},
        {"no point", [&](auto& v, HDC dc) { v.DrawPolyline(dc, many.data(), 0, true); }, ""},
        {"too many points", [&](auto& v, HDC dc) { v.DrawPolyline(dc, many.data(), many.size(), false); }, ""},
        {"dots", [](auto& v, HDC dc) { v.DrawDottedLine(dc, P(0, 50), P(15, 50), 0); }, "7,50 14,50 21,50"},
        {"dots to the edge", [](auto& v, HDC dc) { v.DrawDottedRay(dc, P(80, 50), P(81, 50), 0); }, "87,50 94,50"},
        {"a ray", [](auto& v, HDC dc) { v.DrawGuideLine(dc, P(90, 50), P(91, 50), true); }, "90-92,50 96-98,50"},
        {"on nothing", [](auto& v, HDC) { v.DrawGuideLine(nullptr, P(90, 50), P(91, 50), true); }, ""},
    };
    for (const Case& one : cases) {
        const HDC dc = CreateCompatibleDC(nullptr);
        const HGDIOBJ bitmap = CreateCompatibleBitmap(nullptr, 100, 100), none = SelectObject(dc, bitmap);
        one.draw(View(), dc);
        EXPECT_EQ(ListPixels(100, 100, 0xFFFFFF, [=](int x, int y) { return GetPixel(dc, x, y); }), one.pixels)
            << one.name;
        // A bitmap cannot be deleted while it is selected into a device context, so the former one
        // goes back first.
        SelectObject(dc, none);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
}

TEST_F(Raster, GuidesComeToAnEndWhenTheHostAsksForAFarLargerBox) {
    View().SetPixelSize(100, 100);
    View().ZoomBox(CGeRect(0, 0, 100, 100));
    // The pixels stay as large until the view is painted.
    constexpr double far = 1e15;
    // The box is 2e15 units wide while a pixel is still one unit. Anything that went through it
    // pixel by pixel would not finish, so the test passes by getting to its end.
    ASSERT_EQ(qmViewSetRect2(view, -far, -far, far, far), 1);
    const HDC dc = CreateCompatibleDC(nullptr);
    View().DrawArc(dc, CGeArc{{0, 0}, far / 2, 0, 6});
    CDispStrokes(dc, View().GetTransform(), View().GetShownBox()).DrawGrid({{-far, -far}, 2 * far, 2 * far}, 8);
    DeleteDC(dc);
}

}  // namespace
