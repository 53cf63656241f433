// image_test.cpp: raster images in drawings: their pixels, their files, and how blocks show them.
#include "database/image.h"
#include "platform/system/files.h"
#include "raster/image_ref.h"
#include "raster/libraries.h"
#include "tests/entities/scene.h"
#include "tests/full_disk.h"

#include <cstring>
#include <fstream>
#include <random>

namespace {

// Tests raster images through the engine's handles: a picture is made in memory or written as a
// file, added to a drawing, placed by references, and then checked through properties, rasters or
// a save and load. The fixture supplies pictures whose pixels tell where they came from, and a
// raster of 100 x 100 units at one pixel to a unit. A raster is taken after the views are
// regenerated, so it shows the changes made just before. Names matter between steps, since adding
// a file under a name already taken gives null.
struct Images : Scene {
    QmDrawing& Drawing() const { return *KwFromHandle<QmDrawing>(drawing, SignDrawing); }
    static QmDbImage& Image(void* handle) {
        // The cast down to an image is unchecked, so the handle must be that of an image and not
        // of another table record.
        return *static_cast<QmDbImage*>(KwFromHandle<QmDbTableRecord>(handle, TagRecord));
    }
    std::u16string Path(const char* name) const { return (engine.folder / name).u16string(); }
    void* Add(const char* file, const char16_t* name = nullptr) const {
        return qmDrwAddImage(drawing, name, Path(file).c_str());
    }

    /// Red, green, and above them blue and white.
    void* AddFourColors(int side) const {
        void* const image = qmDrwAddImage2(drawing, u"four", side, side, 24);
        constexpr int colors[4][3] = {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {255, 255, 255}};
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                // Integer division picks the half: with a side of 100 the pixel (75, 25) gives 0 *
                // 2 + 1 = 1, green. Row 0 is the bottom one.
                const auto& c = colors[y * 2 / side * 2 + x * 2 / side];
                qmImageSetPixelRGB(image, static_cast<uint32_t>(x), static_cast<uint32_t>(y), c[0], c[1], c[2]);
            }
        return image;
    }
    /// A picture whose pixels are all different, as a file.
    CKwDib SaveNoise(const char* file, int width, int height, int bits) const {
        CKwDib picture;
        picture.Create(width, height, bits);
        // The fixed seed gives the same noise on every run.
        std::minstd_rand random(1);
        // The size counts the padding at the end of rows too, so those bytes are noise as well.
        for (uint32_t i = 0; i < picture.header.biSizeImage; ++i)
            picture.pixels[i] = static_cast<uint8_t>(random() >> 8);
        EXPECT_TRUE(picture.SaveFile(Path(file)));
        return picture;
    }

    /// What the drawing shows from (0, 0) to (100, 100), one pixel to a unit.
    struct Raster {
        // 54 bytes of headers and 100 rows of 300 bytes, which need no padding because 300 is a
        // multiple of 4.
        std::vector<uint8_t> file = std::vector<uint8_t>(30054);
        uint32_t At(int x, int y) const {
            // Rows are stored from the bottom up, so y grows upwards as in the drawing. Bytes lie
            // as blue, green, red and come back as 0xRRGGBB.
            const uint8_t* const pixel = &file[static_cast<size_t>(54 + 300 * y + 3 * x)];
            return static_cast<uint32_t>(pixel[2] << 16 | pixel[1] << 8 | pixel[0]);
        }
    };
    Raster Rasterize(void* shown = nullptr) const {
        Raster raster;
        qmDrwRegenViews(drawing, nullptr);
        // Without a view of its own the call shows the model. The returned size, 54 + 30000,
        // proves that the whole raster was written.
        EXPECT_EQ(qmViewRasterizeMem(shown ? shown : view, raster.file.data(), 0, 0, 100, 100, 1), 30054);
        return raster;
    }
};

bool HasSamePixels(const CKwDib& a, const CKwDib& b) {
    // Equal sizes are checked first, so that the comparison stays within both buffers. Two
    // pictures without pixels do not count as the same, and palettes are not compared.
    return a.HasPixels() && b.HasPixels() && a.header.biSizeImage == b.header.biSizeImage &&
           std::memcmp(a.pixels.get(), b.pixels.get(), a.header.biSizeImage) == 0;
}

TEST_F(Images, AreMadeInManySizes) {
    const struct {
        // The size is in bytes, with rows filled up to 4: 33 pixels of 1 bit need 5 bytes, so 8,
        // and two rows make 16. A size of 0 marks a width, height or depth that is refused; the
        // image is still created, but without pixels.
        int width, height, bits, size;
    } cases[] = {{33, 2, 1, 16}, {9, 2, 4, 16}, {5, 3, 24, 48}, {1, 5, 24, 0}, {5, 32768, 1, 0}, {5, 3, 16, 0}};
    for (const auto& c : cases) {
        void* const image = qmDrwAddImage2(drawing, u"same name", c.width, c.height, c.bits);
        ASSERT_NE(image, nullptr);
        EXPECT_EQ(qmPropGetInt(image, 1406), c.size) << c.width;
        EXPECT_EQ(qmPropGetInt(image, 1407), c.size ? c.width : 0);
        EXPECT_EQ(qmPropGetBool(image, 1413), 1);
        EXPECT_EQ(qmPropPutBool(image, 1412, 1), 0) << "it has no file to be embedded from";
    }
    // Images made in memory may be given a name twice: all six are there.
    EXPECT_EQ(qmDrwCountObjects(drawing, 6), 6);
}

TEST_F(Images, PixelsAreReadAndWrittenWithinTheirBounds) {
    int32_t r = 0, g = 0, b = 0, index = 0;
    void* const colors = qmDrwAddImage2(drawing, u"colors", 3, 2, 24);
    EXPECT_EQ(qmImageSetPixelRGB(colors, 2, 1, 10, 20, 30), 1);
    EXPECT_EQ(qmImageGetPixelRGB(colors, 2, 1, &r, &g, &b), 1);
    EXPECT_TRUE(r == 10 && g == 20 && b == 30);
    // Just past each edge, and then values that would be negative as signed numbers and so slip
    // through a check of the upper bound alone.
    for (const auto& [x, y] : {std::pair(3u, 0u), {0u, 2u}, {0xFFFFFFFFu, 0u}, {0u, 0x80000000u}}) {
        EXPECT_EQ(qmImageSetPixelRGB(colors, x, y, 1, 1, 1), 0);
        EXPECT_EQ(qmImageGetPixelRGB(colors, x, y, &r, &g, &b), 0);
    }
    EXPECT_EQ(qmImageSetPixelI(colors, 0, 0, 1), 0) << "has no indexes";
    EXPECT_EQ(qmImageSetPalColor(colors, 0, 1, 1, 1), 0);

    void* const indexes = qmDrwAddImage2(drawing, u"indexes", 3, 2, 8);
    EXPECT_EQ(qmImageSetPixelI(indexes, 1, 1, 200), 1);
    EXPECT_EQ(qmImageGetPixelI(indexes, 1, 1, &index), 1);
    EXPECT_EQ(index, 200);
    EXPECT_EQ(qmImageSetPixelRGB(indexes, 0, 0, 1, 1, 1), 0);
    // Entry 200 has had no colour set, so it still holds the grey that the palette starts with.
    EXPECT_EQ(qmImageGetPalColor(indexes, 200, &r, &g, &b), 1);
    EXPECT_EQ(g, 200) << "begins with greys";
    EXPECT_EQ(qmImageSetPalColor(indexes, 256, 1, 1, 1), 0);

    EXPECT_EQ(qmImageSetTranColor(indexes, 1, 1, 2, 3), 1);
    // Switching transparency off leaves the colour as it was: 1, 2, 3 is read back below as
    // 0x030201, with red in the lowest byte.
    EXPECT_EQ(qmImageSetTranColor(indexes, 0, 9, 9, 9), 1);
    EXPECT_EQ(qmPropGetInt(indexes, 1417), 0x030201);
    EXPECT_EQ(qmImageSetTranColor(drawing, 1, 1, 2, 3), 0);
}

TEST_F(Images, ShowTheirPixelsWhereTheyStand) {
    // With two pixels on a side, each covers 50 x 50 units, and the points below are their
    // middles.
    qmBlockAddImageRef(model, AddFourColors(2), 0, 0, 100, 100, 0);
    const Raster raster = Rasterize();
    EXPECT_EQ(raster.At(25, 25), 0xFF0000u);
    EXPECT_EQ(raster.At(75, 25), 0x00FF00u);
    EXPECT_EQ(raster.At(25, 75), 0x0000FFu);
    EXPECT_EQ(raster.At(75, 75), 0xFFFFFFu);
}

TEST_F(Images, TurnedOnesFillTheirPlaceAndNothingElse) {
    // A quarter turn about (100, 0) takes the picture back over the square from (0, 0) to (100,
    // 100), with its bottom row along the right side.
    void* const ref = qmBlockAddImageRef(model, AddFourColors(100), 100, 0, 100, 100, 0);
    qmPropPutFloat(ref, 3561, HalfPi);
    const Raster quarter = Rasterize();
    // The outermost pixels are left out, as the edge of the turned picture runs along them.
    for (int y = 1; y < 99; ++y)
        for (int x = 1; x < 99; ++x) {
            const uint32_t color = x >= 50 ? (y < 50 ? 0xFF0000 : 0x00FF00) : (y < 50 ? 0x0000FF : 0xFFFFFF);
            ASSERT_EQ(quarter.At(x, y), color) << x << ' ' << y;
        }

    // On its tip: the corners of the raster stay free.
    qmPropPutFloat(ref, 3561, Pi / 4);
    // A side of 70.7107 has a diagonal of 100, so the tips just touch the sides of the raster.
    qmPropPutFloat(ref, 3556, 70.7107);
    qmPropPutFloat(ref, 3557, 70.7107);
    // These two are the centre of the picture.
    qmPropPutFloat(ref, 3554, 50);
    qmPropPutFloat(ref, 3555, 50);
    const Raster tip = Rasterize();
    const uint32_t paper = tip.At(2, 2);
    int outside = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x) outside += tip.At(x, y) == paper;
    // The square covers 70.7107 * 70.7107 = 5000 of the 10000 pixels, and 100 are allowed for the
    // slanted edges. The count relies on the paper not being white, or the white quarter would add
    // about 1250.
    EXPECT_NEAR(outside, 5000, 100);
    EXPECT_EQ(tip.At(50, 10), 0xFF0000u);
    EXPECT_EQ(tip.At(90, 50), 0x00FF00u);
    EXPECT_EQ(tip.At(10, 50), 0x0000FFu);
}

TEST_F(Images, TurnWithAViewport) {
    qmBlockAddImageRef(model, AddFourColors(100), 0, 0, 100, 100, 0);
    void* const sheet = qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 100, 100);
    void* const paper = qmPropGetHandle(sheet, 1355);
    for (const double twist : {HalfPi, Pi / 4}) {
        void* const viewport = qmBlockAddViewport(paper, 0, 0, 100, 100, 50, 50, 1, twist);
        const Raster raster = Rasterize(sheet);
        // The middles of the four colours, seen from the middle of the picture.
        const CGePoint middles[] = {{-25, -25}, {25, -25}, {-25, 25}, {25, 25}};
        constexpr uint32_t colors[] = {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFFFF};
        for (int i = 0; i < 4; ++i) {
            // The middles lie 35.4 from the centre, so at any twist they stay within the 50 that
            // the sheet has on each side.
            const CGePoint at = GeRotatedPoint({0, 0}, middles[i], twist) + CGePoint(50, 50);
            EXPECT_EQ(raster.At(static_cast<int>(at.x), static_cast<int>(at.y)), colors[i]) << twist << ' ' << i;
        }
        // The viewport of the last twist must go, or it would be drawn together with the next one.
        qmEntErase(viewport, true);
    }
}

TEST_F(Images, AreSeenThroughAViewportFromVeryNear) {
    void* const image = AddFourColors(2);
    qmImageSetTranColor(image, 1, 255, 0, 0);
    qmBlockAddImageRef(model, image, 0, 0, 100, 100, 0);
    void* const sheet = qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 100, 100);
    void* const paper = qmPropGetHandle(sheet, 1355);
    for (const double twist : {0.0, 0.1}) {
        void* const viewport = qmBlockAddViewport(paper, 0, 0, 100, 100, 50, 50, 1, twist);
        qmDrwRegenViews(drawing, nullptr);
        // The frame has 40000 pixels on each side.
        Raster raster;
        // A quarter of a unit at 400 pixels to a unit gives 100 pixels, so the raster keeps its
        // size while the viewport around it is far larger.
        constexpr double half = 0.125;
        ASSERT_EQ(qmViewRasterizeMem(sheet, raster.file.data(), 50 - half, 50 - half, 50 + half, 50 + half, 400),
                  30054);
        // Instead of red there is the paper.
        constexpr uint32_t colors[] = {0xFFFFFF, 0x00FF00, 0x0000FF, 0xFFFFFF};
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 100; ++x) {
                // 49.5 takes the middle of the pixel relative to the centre of the raster. Turning
                // it back by the twist tells in which quarter of the picture it lies.
                const CGePoint at = GeRotatedPoint({0, 0}, {x - 49.5, y - 49.5}, -twist);
                // Within two pixels of a seam either colour may be right.
                if (std::min(std::fabs(at.x), std::fabs(at.y)) < 2) continue;
                // The index is built as in AddFourColors: above counts 2 and right counts 1.
                ASSERT_EQ(raster.At(x, y), colors[(at.y > 0) * 2 + (at.x > 0)]) << twist << ' ' << x << ' ' << y;
            }
        qmEntErase(viewport, true);
    }
}

TEST_F(Images, ThinAndLargeOnesCostNothing) {
    void* const image = qmDrwAddImage2(drawing, u"large", 2000, 2000, 24);
    // Each row is width, height, angle and x. The last one gives no size at all and still has to
    // yield a reference.
    const double places[][4] = {
        {1, 100, 0.7, 0}, {6, 90, 0.7, 0}, {1e-9, 1e9, 1, 0}, {1e17, 1e17, 0.3, 0}, {0, 0, 1, 1}};
    for (const auto& [width, height, angle, x] : places) {
        void* const ref = qmBlockAddImageRef(model, image, x, 0, width, height, 1);
        ASSERT_NE(ref, nullptr);
        qmPropPutFloat(ref, 3561, angle);
    }
    // What counts is that the raster is finished and whole, even with references 1e17 units wide
    // that reach far beyond it.
    Rasterize();
}

TEST_F(Images, ReferencesKeepProportions) {
    void* const image = qmDrwAddImage2(drawing, u"a", 400, 200, 8);
    // A height of 0 is worked out from the image: 100 * 200 / 400 = 50. Likewise a height of 100
    // gives a width of 200, while negative sizes give no reference.
    void* const ref = qmBlockAddImageRef(model, image, 0, 0, 100, 0, 0);
    EXPECT_EQ(Get(ref, 3557), 50);
    EXPECT_EQ(Get(qmBlockAddImageRef(model, image, 0, 0, 0, 100, 0), 3556), 200);
    EXPECT_EQ(qmBlockAddImageRef(model, image, 0, 0, -1, -1, 0), nullptr);
    EXPECT_EQ(Get(ref, 3558), 0.25);

    engine.RecordEvents();
    // Setting one scale to 0.5 brings the width along, 400 * 0.5 = 200, yet a single change is
    // reported, for the property that was set.
    EXPECT_EQ(qmPropPutFloat(ref, 3559, 0.5), 1);
    EXPECT_EQ(engine.TakeEvents(), "PropChanged 599; EntProp 3559");
    EXPECT_EQ(Get(ref, 3556), 200);
    EXPECT_EQ(qmPropGetBool(ref, 3562), 0);
    // A negative width is refused and the old one stays.
    EXPECT_EQ(qmPropPutFloat(ref, 3556, -1), 0);
    EXPECT_EQ(Get(ref, 3556), 200);

    void* const turned = qmBlockAddImageRef(model, image, 0, 0, 10, 5, 0);
    qmPropPutFloat(turned, 3561, HalfPi);
    // Half the size, (5, 2.5), turned by a quarter becomes (-2.5, 5). The top left corner, (0, 5),
    // becomes (-5, 0) in the same way.
    ExpectNear(GetPoint(turned, 3554), {-2.5, 5});
    QmGrip grip;
    Entity(turned).GetGrip(2, grip);
    ExpectNear(grip.point, {-5, 0});
}

TEST_F(Images, GripsKeepWhatLiesOpposite) {
    void* const image = qmDrwAddImage2(drawing, u"a", 8, 4, 8);
    // The reference starts as 100 x 50 at (0, 0). Grips 0 and 8 move it, by its lower left corner
    // and its centre. 1, 3, 5 and 7 shift one side and ignore the other coordinate. 2, 4 and 6 are
    // corners that keep the proportions and follow the larger demand: (300, 60) asks for 300 wide
    // and gets 150 high, (300, 200) asks for 200 high and gets 400 wide. A corner dragged onto its
    // opposite changes nothing.
    const struct {
        int grip;
        CGePoint to;
        CGeRect box;
    } cases[] = {
        {0, {10, 20}, {10, 20, 110, 70}}, {1, {-20, 9}, {-20, 0, 100, 50}}, {2, {-100, 60}, {-100, 0, 100, 100}},
        {3, {7, 80}, {0, 0, 100, 80}},    {4, {300, 60}, {0, 0, 300, 150}}, {4, {300, 200}, {0, 0, 400, 200}},
        {5, {120, 9}, {0, 0, 120, 50}},   {6, {200, 0}, {0, -50, 200, 50}}, {7, {7, -10}, {0, -10, 100, 50}},
        {8, {50, 35}, {0, 10, 100, 60}},  {4, {0, 0}, {0, 0, 100, 50}},
    };
    for (const auto& c : cases) {
        void* const ref = qmBlockAddImageRef(model, image, 0, 0, 100, 50, 1);
        qmEntPutGrip(ref, c.grip, c.to.x, c.to.y);
        SCOPED_TRACE(testing::Message() << c.grip << " to " << c.to.x << ' ' << c.to.y);
        ExpectNear(Show(ref), c.box);
    }
}

TEST_F(Images, MirroredOnesCoverTheMirroredPlace) {
    void* const ref = qmBlockAddImageRef(model, AddFourColors(100), 0, 0, 100, 100, 0);
    // The axis is x = 50. The place is mirrored but the pixels are only turned by Pi about the new
    // corner (100, 100), so red ends at the top right and not at the bottom right.
    qmEntMirror(ref, 50, 0, 50, 1);
    EXPECT_NEAR(Get(ref, 3561), Pi, 1e-9);
    ExpectNear(GetPoint(ref, 3552), {100, 100});
    EXPECT_EQ(Rasterize().At(75, 75), 0xFF0000u);
}

/* Files. */

TEST_F(Images, EmbeddedOnesComeBackWithoutTheirFile) {
    const CKwDib picture = SaveNoise("noise.bmp", 300, 300, 24);
    for (const char* const file : {"plan.qmd", "plan.qmt"}) {
        SCOPED_TRACE(file);
        void* const image = Add("noise.bmp");
        EXPECT_EQ(std::u16string(qmPropGetStr(image, 1002)), u"noise");
        EXPECT_EQ(Add("noise.bmp"), nullptr) << "the name is taken";
        qmImageSetTranColor(image, 1, 1, 2, 3);
        EXPECT_EQ(qmPropPutBool(image, 1412, 1), 1);
        EXPECT_FALSE(Image(image).Unload()) << "it would be lost";
        qmBlockAddImageRef(model, image, 0, 0, 10, 10, 1);
        ASSERT_EQ(qmDrwSave(drawing, Path(file).c_str(), 0, nullptr), 1);
        // With the file out of the way, the pixels can only come from the drawing.
        std::filesystem::rename(engine.folder / "noise.bmp", engine.folder / "away.bmp");

        ASSERT_EQ(qmDrwLoad(drawing, Path(file).c_str(), nullptr, nullptr), 1);
        std::filesystem::rename(engine.folder / "away.bmp", engine.folder / "noise.bmp");
        void* const read = qmDrwGetFirstObject(drawing, 6);
        EXPECT_TRUE(HasSamePixels(Image(read).bitmap, picture));
        EXPECT_EQ(qmPropGetBool(read, 1416), 1);
        EXPECT_EQ(qmPropGetInt(read, 1417), 0x030201);

        // A file that is none leaves the only copy alone.
        std::ofstream(engine.folder / "none.bmp") << "BM";
        EXPECT_FALSE(Image(read).LoadPixelsFrom(Path("none.bmp")));
        EXPECT_TRUE(HasSamePixels(Image(read).bitmap, picture));
        EXPECT_EQ(qmPropGetBool(read, 1412), 1);
        // Pixels taken from a file that can be read replace the embedded ones, and the image is
        // linked again.
        EXPECT_TRUE(Image(read).LoadPixelsFrom(Path("noise.bmp")));
        EXPECT_EQ(qmPropGetBool(read, 1412), 0);
        // Empties the drawing, so that the name "noise" is free for the second format.
        qmDrwNew(drawing, nullptr, nullptr);
    }
}

TEST_F(Images, LinkedOnesAreFoundBesideTheDrawing) {
    const std::filesystem::path other = engine.folder / "other";
    std::filesystem::create_directory(other);
    SaveNoise("photo.bmp", 20, 10, 8);
    void* const ref = qmBlockAddImageRef(model, Add("photo.bmp"), 0, 0, 20, 0, 1);
    EXPECT_EQ(Get(ref, 3557), 10);
    // This image has no file, so its pixels have to travel inside the drawing.
    qmDrwAddImage2(drawing, u"blank", 7, 5, 4);
    qmDrwSave(drawing, Path("plan.qmd").c_str(), 0, nullptr);
    // Both files move together, so the old path leads nowhere and the picture must be found next
    // to the drawing.
    for (const char* const name : {"plan.qmd", "photo.bmp"})
        std::filesystem::rename(engine.folder / name, other / name);

    ASSERT_EQ(qmDrwLoad(drawing, (other / "plan.qmd").u16string().c_str(), nullptr, nullptr), 1);
    void* const image = qmDrwGetFirstObject(drawing, 6);
    EXPECT_EQ(qmPropGetInt(image, 1407), 20);
    EXPECT_EQ(qmPropGetStr(image, 1405), (other / "photo.bmp").u16string());
    void* const blank = qmDrwGetNextObject(drawing, image);
    EXPECT_EQ(qmPropGetInt(blank, 1407), 7);
    EXPECT_EQ(qmPropGetInt(blank, 1409), 4);

    // Without the file the drawing is still a drawing, and the frame shows where the picture was.
    std::filesystem::remove(other / "photo.bmp");
    ASSERT_EQ(qmDrwLoad(drawing, (other / "plan.qmd").u16string().c_str(), nullptr, nullptr), 1);
    void* const missing = qmDrwGetFirstObject(drawing, 6);
    EXPECT_EQ(qmPropGetInt(missing, 1407), 0);
    EXPECT_FALSE(Image(missing).flags & ImageFound);
    ExpectNear(Show(qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5))), CGeRect(0, 0, 20, 10));
}

TEST_F(Images, FromThisFolderAreFoundFromAnyOther) {
    SaveNoise("photo.bmp", 20, 10, 8);
    const std::filesystem::path other = engine.folder / "other", before = std::filesystem::current_path();
    std::filesystem::create_directory(other);
    std::filesystem::current_path(engine.folder);
    // The folder belongs to the whole process. A check that ends the test here would leave it
    // changed for the tests that follow.
    EXPECT_NE(qmDrwAddImage(drawing, nullptr, u"photo.bmp"), nullptr);
    // From here on the bare name leads nowhere, neither from the current folder nor from beside
    // the drawing, so the image must remember the full path.
    std::filesystem::current_path(before);
    const std::u16string file = (other / "plan.qmd").u16string();
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
    EXPECT_EQ(qmPropGetInt(qmDrwGetFirstObject(drawing, 6), 1407), 20);
}

TEST_F(Images, DamagedFilesGiveImagesWithoutPixels) {
    SaveNoise("good.bmp", 10, 10, 8);
    std::ifstream in(engine.folder / "good.bmp", std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(in), {}};
    // The places are offsets into the headers of a BMP file: 10 is where the pixels begin, 26
    // holds the planes with the depth above them, 46 the number of colours used. Too large a
    // number of colours is tolerated; the other values leave the image empty.
    const struct {
        const char* name;
        size_t at;
        int32_t value;
        bool is_read;
    } cases[] = {
        {"colors", 46, 100000, true}, {"offset", 10, 99999, false},       {"width", 18, 1 << 30, false},
        {"height", 22, -5, false},    {"depth", 26, 1 | 16 << 16, false}, {"compression", 30, 1, false},
    };
    for (const auto& c : cases) {
        std::string bytes = good;
        std::memcpy(&bytes[c.at], &c.value, 4);
        std::ofstream(engine.folder / "bad.bmp", std::ios::binary) << bytes;
        // The name comes from the case, because "bad" would be taken from the second file on.
        void* const image = Add("bad.bmp", std::u16string(c.name, c.name + std::strlen(c.name)).c_str());
        ASSERT_NE(image, nullptr);
        EXPECT_EQ(qmPropGetInt(image, 1407), c.is_read ? 10 : 0) << c.name;
    }
    std::ofstream(engine.folder / "half.bmp", std::ios::binary) << good.substr(0, good.size() / 2);
    EXPECT_EQ(qmPropGetInt(Add("half.bmp"), 1407), 0);
    EXPECT_EQ(qmPropGetInt(Add("not there.bmp"), 1407), 0);
}

/* Who refers to what. */

TEST_F(Images, InUseStayUntilAllThatShowsThemGoes) {
    void* const image = AddFourColors(2);
    void* const ref = qmBlockAddImageRef(model, image, 0, 0, 100, 100, 0);
    void* const kept = qmBlockAddImageRef(model, image, 0, 0, 50, 50, 0);
    qmPropPutBool(kept, 3027, 1);
    // The call by handle refuses while references exist. DeleteImage below goes ahead and erases
    // them, except for the protected one.
    EXPECT_EQ(qmDrwDeleteObject(drawing, image), 0);
    EXPECT_TRUE(Drawing().DeleteImage(Image(image)));
    EXPECT_EQ(qmPropGetBool(ref, 3026), 1);
    EXPECT_EQ(qmPropGetBool(kept, 3026), 0) << "is protected";
    Rasterize();
    // Brings the erased reference back, now without an image, so that drawing and saving have to
    // cope with two of that kind.
    qmEntErase(ref, 0);
    Rasterize();
    ASSERT_EQ(qmDrwSave(drawing, Path("a.qmd").c_str(), 0, nullptr), 1);
    ASSERT_EQ(qmDrwLoad(drawing, Path("a.qmd").c_str(), nullptr, nullptr), 1) << "references without an image";
    void* const block = qmDrwGetFirstObject(drawing, 5);
    int count = 0;
    for (void* entity = qmBlockGetFirstEnt(block); entity; entity = qmBlockGetNextEnt(block, entity)) {
        EXPECT_EQ(qmPropGetHandle(entity, 3551), nullptr);
        ++count;
    }
    EXPECT_EQ(count, 2);

    void* const unused = qmDrwAddImage2(drawing, u"unused", 2, 2, 24);
    EXPECT_EQ(qmDrwDeleteObject(drawing, unused), 1);
}

TEST_F(Images, GoWithTheirReferencesIntoOtherDrawings) {
    qmBlockAddImageRef(model, AddFourColors(2), 0, 0, 10, 10, 0);
    void* const other = qmCreateDrawing();
    for (const char16_t* const name : {u"first", u"second"}) {
        void* const block = qmDrwAddBlockFromDrw(other, name, drawing, 1, nullptr);
        void* const image = qmPropGetHandle(qmBlockGetFirstEnt(block), 3551);
        // The copied reference points to an image of the new drawing, not to that of the source,
        // and the second import shares the one brought by the first.
        EXPECT_EQ(image, qmDrwGetFirstObject(other, 6));
        int32_t r = 0, g = 0, b = 0;
        qmImageGetPixelRGB(image, 0, 0, &r, &g, &b);
        EXPECT_EQ(r, 255);
    }
    EXPECT_EQ(qmDrwCountObjects(other, 6), 1);
    qmDeleteDrawing(other);
}

/* Other files than BMP. */

TEST_F(Images, OtherFormatsComeFromTheLibrary) {
    ASSERT_TRUE(ImgLoadFreeImage()) << "libfreeimage3 is missing";
    CKwDib picture;
    for (const int bits : {1, 4, 8, 24}) {
        SCOPED_TRACE(bits);
        picture.Create(9, 5, bits);
        // A different first byte in each row shows whether rows come back in the right order.
        for (int y = 0; y < 5; ++y) picture.GetRow(y)[0] = static_cast<uint8_t>(0x10 * (y + 1));
        picture.SetPalColor(1, 10, 20, 30);
        for (const char* const file : {"a.png", "a.tif"}) {
            // Each capture has to be ended by the read below before the next one begins, so the
            // checks between them must not leave the test.
            testing::internal::CaptureStderr();
            EXPECT_TRUE(picture.SaveFile(Path(file))) << file;
            CKwDib read;
            EXPECT_TRUE(read.LoadFile(Path(file))) << file;
            EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "the host's output is not ours";
            EXPECT_EQ(read.header.biBitCount, bits);
            EXPECT_TRUE(HasSamePixels(read, picture)) << file;
            // With 24 bits there is no palette, so the colour set above is not expected to come
            // back.
            EXPECT_EQ(read.palette[1].rgbGreen, bits <= 8 ? 20 : 0) << file;
        }
    }
    // The picture still has the 24 bits of the last pass, while a GIF holds at most 256 colours,
    // so saving has to reduce them.
    EXPECT_TRUE(picture.SaveFile(Path("a.gif")));
    EXPECT_TRUE(picture.SaveFile(Path("a.JPG")));
    EXPECT_FALSE(picture.SaveFile(Path("a.webp")));
    EXPECT_FALSE(std::filesystem::exists(engine.folder / "a.webp"));
    EXPECT_FALSE(std::filesystem::exists(engine.folder / "a.gif.part"));

    // On a full disk the old file stays.
    for (const char* const file : {"a.png", "a.tif", "a.gif", "a.JPG"}) {
        // The limit ends with each pass. A file longer than 20 bytes afterwards is the old one and
        // not a cut new one.
        const FullDisk full(20);
        EXPECT_FALSE(picture.SaveFile(Path(file))) << file;
        EXPECT_GT(std::filesystem::file_size(engine.folder / file), 20u) << file;
    }

    // The content counts, not the name.
    std::filesystem::rename(engine.folder / "a.png", engine.folder / "x.jpg");
    EXPECT_EQ(qmPropGetInt(Add("x.jpg"), 1407), 9);
    std::ofstream(engine.folder / "none.xyz") << "nothing that anybody knows";
    EXPECT_EQ(qmPropGetInt(Add("none.xyz"), 1407), 0);
    EXPECT_TRUE(ImgOpenFilter().starts_with(u"All image files|*.bmp;*.cut;"));
    EXPECT_NE(ImgOpenFilter().find(u"*.koa;*.mng;*.pbm;*.pcd;"), std::u16string::npos);

    ImgFreeFreeImage();
    // The PNG content can no longer be read. The image needs a new name, as "x" is taken by the
    // one above.
    EXPECT_EQ(qmPropGetInt(Add("x.jpg", u"again"), 1407), 0);
    EXPECT_FALSE(picture.SaveFile(Path("b.png")));
    EXPECT_EQ(ImgOpenFilter(), u"Windows bitmap  (*.bmp)|*.bmp");
    EXPECT_EQ(ImgSaveFilter(), ImgOpenFilter());
    EXPECT_TRUE(picture.SaveFile(Path("b.bmp")));
    // The library is shared by the process, so it is loaded again for later tests.
    ImgLoadFreeImage();
}

}  // namespace
