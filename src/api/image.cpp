// image.cpp: raster images, as hosts add them and change their pixels.
#include "database/image.h"
#include "api/arguments.h"

#include "morvelant.h"

// Images are added to a drawing, shown in blocks by reference, and changed pixel by pixel. The
// pixel functions share a helper that checks handle, depth and position and returns an address
// inside the picture itself, so a write takes effect in place. Colour values need a picture of 24
// bits and index values one of 8 bits, whose colours stand in the palette.
void* qmDrwAddImage(void* handle, const char16_t* name, const char16_t* file) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->images->AddFromFile(AsText(name), AsText(file))) : nullptr;
}

void* qmDrwAddImage2(void* handle, const char16_t* name, int32_t width, int32_t height, int32_t bits) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->images->AddBlank(AsText(name), width, height, bits)) : nullptr;
}

void* qmBlockAddImageRef(void* handle, void* image, double x, double y, double width, double height, int32_t border) {
    QmDbBlock* block = EditBlock(handle, x, y, width, height);
    // The block's own drawing is passed along, so the image is looked up with regard to it.
    // Without a block there is no drawing to name, hence the test first.
    auto* shown = block ? AsRecord<QmDbImage>(image, TableImage, block->drawing) : nullptr;
    return shown ? KwToHandle(block->AddImageRef(*shown, {x, y}, width, height, border)) : nullptr;
}

void* qmBlockAddEcw(void* handle, const char16_t* file) {
    QmDbBlock* block = EditBlock(handle);
    return block ? KwToHandle(block->AddEcw(AsText(file))) : nullptr;
}

/* Pixels. */

/// Null where the picture has no such pixel, or others than those of that depth.
static uint8_t* GetPixel(void* handle, uint32_t x, uint32_t y, int bits) {
    const auto* image = AsRecord<QmDbImage>(handle, TableImage);
    if (!image) return nullptr;
    const CKwDib& picture = image->bitmap;
    const auto width = static_cast<uint32_t>(picture.header.biWidth),
               height = static_cast<uint32_t>(picture.header.biHeight);
    // The coordinates are unsigned, so a host's -1 arrives as 4294967295 and the upper bound alone
    // refuses it.
    if (picture.header.biBitCount != bits || x >= width || y >= height) return nullptr;
    // A pixel takes 3 bytes at 24 bits and 1 at 8 bits: x = 10 lies 30 or 10 bytes into its row.
    return picture.GetRow(static_cast<int32_t>(y)) + size_t{x} * static_cast<size_t>(bits / 8);
}

int32_t qmImageSetPixelRGB(void* image, uint32_t x, uint32_t y, int32_t red, int32_t green, int32_t blue) {
    uint8_t* const pixel = GetPixel(image, x, y, 24);
    if (!pixel) return 0;
    // The bytes of a pixel stand in the order blue, green, red. The casts keep the low byte, so
    // 300 is stored as 44 and not as 255.
    pixel[0] = static_cast<uint8_t>(blue);
    pixel[1] = static_cast<uint8_t>(green);
    pixel[2] = static_cast<uint8_t>(red);
    return 1;
}

int32_t qmImageGetPixelRGB(void* image, uint32_t x, uint32_t y, int32_t* red, int32_t* green, int32_t* blue) {
    const uint8_t* const pixel = GetPixel(image, x, y, 24);
    if (!pixel) return 0;
    Put(red, pixel[2]);
    Put(green, pixel[1]);
    Put(blue, pixel[0]);
    return 1;
}

int32_t qmImageSetPixelI(void* image, uint32_t x, uint32_t y, int32_t index) {
    uint8_t* const pixel = GetPixel(image, x, y, 8);
    if (pixel) *pixel = static_cast<uint8_t>(index);
    return pixel != nullptr;
}

int32_t qmImageGetPixelI(void* image, uint32_t x, uint32_t y, int32_t* index) {
    const uint8_t* const pixel = GetPixel(image, x, y, 8);
    // The output may be null; the answer then only says whether there is such a pixel.
    if (pixel && index) *index = *pixel;
    return pixel != nullptr;
}

int32_t qmImageSetPalColor(void* handle, int32_t index, int32_t red, int32_t green, int32_t blue) {
    auto* image = AsRecord<QmDbImage>(handle, TableImage);
    return image && image->bitmap.SetPalColor(index, static_cast<uint8_t>(red), static_cast<uint8_t>(green),
                                              static_cast<uint8_t>(blue));
}

int32_t qmImageGetPalColor(void* handle, int32_t index, int32_t* red, int32_t* green, int32_t* blue) {
    const auto* image = AsRecord<QmDbImage>(handle, TableImage);
    // Indices run from 0 to one below the number of colours; if that is 0, every index is refused.
    if (!image || index < 0 || static_cast<uint32_t>(index) >= image->bitmap.CountColors()) return 0;
    const RGBQUAD& color = image->bitmap.palette[index];
    Put(red, color.rgbRed);
    Put(green, color.rgbGreen);
    Put(blue, color.rgbBlue);
    return 1;
}

int32_t qmImageSetTranColor(void* handle, int32_t on, int32_t red, int32_t green, int32_t blue) {
    auto* image = AsRecord<QmDbImage>(handle, TableImage);
    if (!image || !image->bitmap.HasPixels()) return 0;
    // Switching off changes only the mode and leaves the stored colour, as the colour is written
    // only when switching on.
    image->bitmap.transparency = on ? CKwDib::OneColor : CKwDib::Opaque;
    if (on)
        image->bitmap.transparent_color =
            RGB(static_cast<BYTE>(red), static_cast<BYTE>(green), static_cast<BYTE>(blue));
    return 1;
}

int32_t qmImageResize(void*, int32_t, int32_t) { return 0; }
