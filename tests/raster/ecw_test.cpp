// ecw_test.cpp: ECW images, read by an adapter of the tests.
#include "platform/system/module.h"
#include "raster/libraries.h"
#include "tests/entities/scene.h"

#include <fstream>

// Follows an ECW image from its file to the raster and back out of a saved drawing. The helper
// must link the test adapter into the engine's folder before the library is loaded. The adapter
// keeps the last requested window in a static struct and colours cells by their coordinates, so
// the test can see both what was asked for and which cell a pixel shows.
static bool HasAdapter(const TestEngine& engine) {
    std::filesystem::create_symlink(ECW_ADAPTER, engine.folder / "libmorvelant-ecw.so");
    return ImgLoadEcwLibrary();
}

TEST_F(Scene, EcwImagesLieWhereTheirFileSaysAndCostWhatIsSeen) {
    const std::u16string file = (engine.folder / "photo.ecw").u16string();
    std::ofstream(engine.folder / "photo.ecw") << "one picture";
    ASSERT_TRUE(HasAdapter(engine));
    // The adapter opens any name, so this refusal has to come from the engine.
    EXPECT_EQ(qmBlockAddEcw(model, u"none.ecw"), nullptr);
    void* const image = qmBlockAddEcw(model, file.c_str());
    ASSERT_NE(image, nullptr);
    ExpectNear(GetPoint(image, 3603), {1000, 3000});
    ExpectNear(GetPoint(image, 3607), {1000, 2000});
    EXPECT_EQ(Row(image, 2), u"2000 x 4000 x 3");
    EXPECT_EQ(Entity(image).GetPropCount(), 13);
    EXPECT_EQ(qmBlockAddClone(model, image), nullptr);
    EXPECT_EQ(qmEntPutGrip(image, 2, 0, 0), 0);

    // 100 x 50 cells, none of them whole at the edge, on 800 x 400 pixels.
    qmPropPutBool(image, 3614, 0);
    qmDrwRegenViews(drawing, nullptr);
    std::vector<uint8_t> raster(54 + 800 * 400 * 3);
    const auto show = [&](double x, double y, double width, double scale) {
        return qmViewRasterizeMem(view, raster.data(), x, y, x + width, y + width / 2, scale);
    };
    EXPECT_EQ(show(1100.25, 4000.25, 50, 16), static_cast<int32_t>(raster.size()));
    const uint32_t* const window = Module(std::u16string_view(std::filesystem::path(ECW_ADAPTER).u16string()))
                                       .Find<const uint32_t* (*)()>("GetWindow")();
    // The left edge lies at (1100.25 - 1000) / 0.5 = 200.5 and the right one at 300.5, which
    // touches cells 200 to 300, 101 in all. Rows count down from 5000: the top, 4025.25, gives
    // 1949.5.
    EXPECT_EQ(std::vector(window, window + 6), std::vector<uint32_t>({200, 1949, 300, 1999, 101, 51}));
    // The pixel 20 to the right and 20 up shows what lies there.
    const uint8_t* const pixel = &raster[54 + 20 * 2400 + 20 * 3];
    EXPECT_EQ(pixel[2], 203);
    EXPECT_EQ(pixel[1], 1996 % 256);
    EXPECT_GT(show(1100.1, 4000.1, 1e-3, 8e5), 0) << "inside one cell";
    EXPECT_EQ(window[4] * window[5], 1u);
    EXPECT_GT(show(0, 0, 8000, 0.1), 0) << "all of it";
    // At 0.1 pixels to a unit the 1000 units of the image fill 100 pixels, so 100 columns are read
    // instead of 2000.
    EXPECT_EQ(window[4], 100u);

    // A drawing keeps the place for when the file is gone.
    const std::u16string plan = (engine.folder / "plan.qmd").u16string();
    qmDrwSave(drawing, plan.c_str(), 0, nullptr);
    for (const bool is_there : {true, false}) {
        if (!is_there) std::filesystem::remove(engine.folder / "photo.ecw");
        ASSERT_EQ(qmDrwLoad(drawing, plan.c_str(), nullptr, nullptr), 1);
        void* const read = qmBlockGetFirstEnt(qmDrwGetFirstObject(drawing, 5));
        EXPECT_EQ(qmPropGetBool(read, 3602), is_there);
        ExpectNear(GetPoint(read, 3603), {1000, 3000});
    }
}
