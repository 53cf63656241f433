// images.cpp: the properties of raster images.
#include "database/image.h"
#include "properties/tables.h"

#include <cstring>

using I = QmDbImage;

// The member is a template argument, so each use in the table below is a plain function without
// state, and members of different widths come out alike as int32_t.
template <auto BITMAPINFOHEADER::*field>
static int32_t Get(const I& image) {
    return static_cast<int32_t>(image.bitmap.header.*field);
}

/// What the host gives an address of has to be as large as what it replaces.
static bool Fill(void* to, size_t size, const void* from) {
    // `size` is what the image itself holds, so `from` has to supply at least that many bytes. A
    // null address or a size of zero copies nothing and makes the setter fail.
    if (to && size && from) std::memcpy(to, from, size);
    return to && size && from;
}

const QmPropTable<QmDbTableRecord>& GetImageProps() {
    using Header = BITMAPINFOHEADER;
    // Built on the first call and kept for later ones, as callers get a reference to it.
    static const QmProps<I> props(Saved<I>({
        {1405, "file", &I::GetFileName, &I::SetFileName},
        {1406, "size of the pixels in bytes", Get<&Header::biSizeImage>},
        {1407, "width in pixels", Get<&Header::biWidth>},
        {1408, "height in pixels", Get<&Header::biHeight>},
        {1409, "bits of a pixel", Get<&Header::biBitCount>},
        {1410, "pixels have colours of their own", [](auto& image) { return image.bitmap.CountColors() == 0; }},
        {1412, "saved in the drawing", [](auto& image) { return (image.flags & ImageEmbedded) != 0; },
         [](I& image, bool on) {
             // Switching on can fail and hands on the answer of Embed, while switching off just
             // clears the flag.
             if (on) return image.Embed();
             image.flags &= ~ImageEmbedded;
             return true;
         }},
        {1413, "made without a file", [](auto& image) { return (image.flags & ImageCreated) != 0; }},
        {1414, "address of the palette, 4 bytes to a colour",
         [](auto& image) -> void* {
             const CKwDib& picture = image.bitmap;
             return picture.CountColors() ? const_cast<RGBQUAD*>(picture.palette) : nullptr;
         },
         [](I& image, void* colors) {
             // 256 colours take 256 * 4 = 1024 bytes; without a palette the size is 0, so Fill
             // refuses.
             return Fill(image.bitmap.palette, image.bitmap.CountColors() * sizeof(RGBQUAD), colors);
         }},
        {1415, "address of the pixels, the lowest row first",
         [](auto& image) -> void* { return image.bitmap.pixels.get(); },
         [](I& image, void* pixels) {
             if (!Fill(image.bitmap.pixels.get(), image.bitmap.header.biSizeImage, pixels)) return false;
             // Has to follow the copy, so that it works on the new pixels.
             image.bitmap.FindAlpha();
             return true;
         }},
        {1416, "one colour is transparent",
         [](auto& image) { return image.bitmap.HasPixels() && image.bitmap.transparency == CKwDib::OneColor; },
         [](I& image, bool on) {
             // Off means opaque, whatever the transparency was before; without pixels nothing
             // changes and the setter fails.
             if (image.bitmap.HasPixels()) image.bitmap.transparency = on ? CKwDib::OneColor : CKwDib::Opaque;
             return image.bitmap.HasPixels();
         }},
        {1417, "that colour", [](auto& image) { return image.bitmap.HasPixels() ? image.bitmap.transparent_color : 0; },
         [](I& image, uint32_t color) {
             // Setting the colour does not switch transparency on; that is left to 1416.
             if (image.bitmap.HasPixels()) image.bitmap.transparent_color = color;
             return image.bitmap.HasPixels();
         }},
    }));
    return props;
}
