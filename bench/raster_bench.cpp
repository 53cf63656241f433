// raster_bench.cpp: large images in a drawing, and their pixels.
#include "database/view.h"
#include "foundation/handle.h"
#include "morvelant.h"
#include "platform/graphics/device.h"
#include "ratio.h"
#include "view/paint.h"

#include <cstring>

// Times the painting of a 10,000 by 10,000 picture placed fifty times in a view, upright and
// turned, and the setting of its pixels through the library. Paint rebuilds the references at an
// angle, paints into a surface in memory and compares that with a loop copying one picture pixel
// for each screen pixel. main fills the picture once and shares it between the runs; WritePixels
// comes last because it overwrites a corner of it.
constexpr int Side = 10000, References = 50, Columns = 10, Width = 1000, Height = 500;

/// Fifty small places of one large picture against the pixels written by a bare loop.
static bool Paint(const char* name, double limit, void* drawing, void* image, double angle) {
    void* const model = qmDrwGetFirstObject(drawing, 5);
    QmDbView& view = *static_cast<QmDbView*>(KwFromHandle<QmDbTableRecord>(qmDrwGetFirstObject(drawing, 7), TagRecord));
    // main calls this three times with the same drawing, so the references of the run before have
    // to go first.
    qmBlockClear(model, nullptr);
    constexpr double size = double(Width) / Columns;
    for (int i = 0; i < References; ++i) {
        void* const ref = qmBlockAddImageRef(model, image, 0, 0, size, size, 0);
        qmPropPutFloat(ref, 3561, angle);
        // The middle of a place in a grid of 10 columns and 5 rows of size 100: i = 23 is column
        // 3, row 2 and gets 350 and 250.
        qmPropPutFloat(ref, 3554, (i % Columns + 0.5) * size);
        qmPropPutFloat(ref, 3555, (i / Columns + 0.5) * size);
    }
    qmDrwRegenViews(drawing, nullptr);
    view.SetPixelSize(Width, Height);
    view.ZoomBox({0, 0, Width, Height});
    QmPaintCtx request;
    request.dc = CreateSurfaceDC(CreateSurface(Width, Height), {}, Region(RECT{0, 0, Width, Height}));
    const auto* const pixels = static_cast<const uint8_t*>(qmPropGetHandle(image, 1415));
    std::vector<uint32_t> screen(Width * Height);
    const bool good = PrintRatio(
        name, limit, [&] { view.Paint(request); },
        [&] {
            // This is 100 picture pixels for one on the screen: x = 250, y = 130 reads column
            // 5,000 of row 3,000.
            constexpr int step = Side * Columns / Width;
            for (int y = 0; y < Height; ++y)
                for (int x = 0; x < Width; ++x) {
                    const size_t row = size_t(y % (Width / Columns)) * step,
                                 column = size_t(x % (Width / Columns)) * step;
                    const uint8_t* const from = pixels + (row * Side + column) * 3;
                    screen[size_t(y) * Width + size_t(x)] = uint32_t(from[0] | from[1] << 8 | from[2] << 16);
                }
        });
    DeleteDC(request.dc);
    return good;
}

/// Against a check of the bounds and a store. Each call also passes the border of the library.
static bool WritePixels(void* image) {
    constexpr uint32_t side = 3000;
    auto* const pixels = static_cast<uint8_t*>(qmPropGetHandle(image, 1415));
    // volatile keeps the compiler from working out the bounds check beforehand, so the floor pays
    // for it at each pixel.
    volatile uint32_t width = Side;
    return PrintRatio(
        "9,000,000 pixels set", 25,
        [&] {
            for (uint32_t y = 0; y < side; ++y)
                for (uint32_t x = 0; x < side; ++x) qmImageSetPixelRGB(image, x, y, 1, 2, 3);
        },
        [&] {
            for (uint32_t y = 0; y < side; ++y)
                for (uint32_t x = 0; x < side; ++x)
                    if (x < width && y < width) std::memcpy(pixels + (size_t(y) * Side + x) * 3, "\3\2\1", 3);
        },
        5);
}

int main() {
    qmInitialize();
    void* const drawing = qmCreateDrawing();
    void* const image = qmDrwAddImage2(drawing, u"photo", Side, Side, 24);
    auto* const pixels = static_cast<uint8_t*>(qmPropGetHandle(image, 1415));
    // 7 and 256 share no factor, so the bytes run through all 256 values before they repeat.
    for (size_t i = 0; i < size_t{3} * Side * Side; ++i) pixels[i] = static_cast<uint8_t>(i * 7);
    bool good = Paint("50 places of 10,000 x 10,000 pixels", 1.5, drawing, image, 0);
    good &= Paint("the same turned a little", 4, drawing, image, 0.1);
    good &= Paint("the same turned by a quarter", 4, drawing, image, 1.5707963267948966);
    good &= WritePixels(image);
    qmDeleteDrawing(drawing);
    return !good;
}
