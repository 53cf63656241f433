#include "tests/engine.h"

#include "database/drawing.h"
#include "database/view.h"
#include "foundation/handle.h"

#include <cstring>

namespace {

/// A picture of a view, with pixel 0, 0 at the top left.
struct Picture {
    std::vector<uint8_t> file;
    int32_t width = 0, height = 0;

    Picture(void* view, double x1, double y1, double x2, double y2, double scale) {
        file.resize(static_cast<size_t>(qmViewRasterizeMem(view, nullptr, x1, y1, x2, y2, scale)));
        if (file.empty()) return;
        EXPECT_EQ(qmViewRasterizeMem(view, file.data(), x1, y1, x2, y2, scale), static_cast<int32_t>(file.size()));
        std::memcpy(&width, &file[18], 4);
        std::memcpy(&height, &file[22], 4);
    }
    /// 0xRRGGBB.
    uint32_t At(int x, int y) const {
        const size_t row = static_cast<size_t>(width * 3 + 3) / 4 * 4;
        const uint8_t* pixel = &file[54 + row * static_cast<size_t>(height - 1 - y) + static_cast<size_t>(x) * 3];
        return pixel[2] << 16 | pixel[1] << 8 | pixel[0];
    }
    /// The pixels that are not of the given colour, as in "10-58,89 30,5".
    std::string Others(uint32_t background) const {
        std::string text;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                if (At(x, y) == background) continue;
                const int from = x;
                while (x + 1 < width && At(x + 1, y) == At(from, y)) ++x;
                text += (text.empty() ? "" : " ") + std::to_string(from) + (x > from ? "-" + std::to_string(x) : "") + "," +
                        std::to_string(y);
            }
        return text;
    }
};

struct Raster : testing::Test {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* view = qmDrwGetFirstObject(drawing, 7);
    ~Raster() override { qmDeleteDrawing(drawing); }
    CDorvaView& View() const { return *static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(view, TagRecord)); }
};

TEST_F(Raster, ALineCoversItsPixelsButTheLast) {
    qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    const Picture picture(view, 0, 0, 100, 100, 1);
    EXPECT_EQ(picture.file.size(), 30054u);
    EXPECT_EQ(std::memcmp(picture.file.data(), "BM", 2), 0);
    EXPECT_EQ(picture.Others(0), "10-58,89");
    EXPECT_EQ(picture.At(10, 89), 0xFFFFFFu);
}

}  // namespace
