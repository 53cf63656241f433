// dib.h: a picture in memory, as BMP files keep it.
#pragma once

#include "geometry/point.h"
#include "morvelant_windows.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>
#include <string_view>

struct BitmapPixels;

struct CKwDibDrawReq {
    HDC dc = nullptr;
    /// The lower left pixel of the picture, or its middle when no size is given.
    int32_t x = 0, y = 0;
    /// In pixels; 0 for the picture's own size.
    uint32_t width = 0, height = 0;
    bool clip = false;
    /// The right and bottom pixels included.
    RECT clip_box{};
};

/// How a picture that is not level lies under the pixels of a device: places in it are counted in its own pixels from the
/// lower left corner.
struct CKwDibSlant {
    /// What the middle of the device's pixel (0, 0) shows.
    CGePoint start;
    /// How far the next pixel to the right, and the next one below, lie from there.
    CGePoint right, down;
};

/// Rows of 1, 4 or 8 bits to a pixel, which count colours of the palette, or of 24 (blue, green, red) or 32 (and
/// alpha). The bottom row comes first, and each begins at a multiple of 4 bytes.
class CKwDib {
    struct FreeMemory {
        void operator()(uint8_t* memory) const { std::free(memory); }
    };

public:
    enum Transparency { Opaque = 0, OneColor = 1, ConstantAlpha = 2 };

    BITMAPINFOHEADER header{};
    RGBQUAD palette[256]{};
    /// Null when there is no picture. Of a large one the system gives only the memory that is written to.
    std::unique_ptr<uint8_t[], FreeMemory> pixels;
    /// Bytes in a row.
    uint32_t stride = 0;
    /// Of the file that the picture was loaded from, else 0.
    uint64_t file_size = 0;
    /// Of 32 bits the last 8 say how opaque a pixel is. Many programs leave them empty: then they say nothing.
    bool has_alpha = false;

    /* How it is drawn. */

    int32_t transparency = Opaque;
    COLORREF transparent_color = 0xFFFFFF;
    uint8_t constant_alpha = 128;

    bool HasPixels() const { return pixels != nullptr; }
    uint8_t* GetRow(int32_t y) const { return pixels.get() + size_t{stride} * static_cast<size_t>(y); }
    /// Of the pixel at 24 bits.
    void GetPixelRGB(int32_t x, int32_t y, uint8_t& red, uint8_t& green, uint8_t& blue) const;
    /// In the palette.
    uint32_t CountColors() const { return CountColors(header.biBitCount); }
    /// False when the picture has no such colour.
    bool SetPalColor(int32_t index, uint8_t red, uint8_t green, uint8_t blue);
    /// Width by height.
    double GetAspect() const;

    /// Forgets the picture, but not how it is to be drawn.
    void Free();
    /// Makes a black picture with sides of at least 2, and copies the rows into it when some are given.
    bool Create(int32_t width, int32_t height, int32_t bit_count, const void* rows = nullptr);
    /// What describes a picture of that size and depth.
    static BITMAPINFOHEADER GetFormat(int32_t width, int32_t height, int32_t bit_count);
    /// Makes room for a picture of this size and depth, in one colour. False when there can be no such picture.
    bool SetFormat(const BITMAPINFOHEADER& format);
    /// Sets `has_alpha`, after somebody else has written the pixels.
    void FindAlpha();
    bool CopyFrom(const CKwDib& other);

    /// By the extension; other files than BMP need the image library.
    bool LoadFile(std::u16string_view path);
    bool SaveFile(std::u16string_view path) const;
    bool LoadBmp(std::u16string_view path);
    bool SaveBmp(std::u16string_view path) const;
    /// The content of a BMP file. Answers its size, also for null; 0 without a picture.
    size_t SaveToMemory(void* buffer) const;
    /// What stands in a BMP file before the colours and the pixels.
    static constexpr size_t FileHeadSize = 54;
    static void GetFileHead(const BITMAPINFOHEADER& format, uint8_t (&head)[FileHeadSize]);
    bool LoadFromMemory(const void* file, size_t size);
    /// What other programs put on the clipboard.
    bool LoadClipboardDib(HGLOBAL block);

    bool Draw(const CKwDibDrawReq& request) const;
    /// The part of a slanting picture that shows in a box of the device.
    bool DrawSlanting(HDC dc, const RECT& box, const CKwDibSlant& slant) const;

private:
    static uint32_t CountColors(int bits) { return bits && bits <= 8 ? 1u << bits : 0; }
    template <class Read>
    bool ReadPicture(const BITMAPINFOHEADER& format, std::span<const uint8_t> colors, uint64_t available, Read read);
    template <class ReadAt>
    bool ReadBmp(std::span<const uint8_t> head, uint64_t file_size, ReadAt read_at);

    void Stretch(HDC dc, const RECT& box) const;
    bool BlitTransparent(HDC dc, const RECT& box, const RECT& seen) const;
    template <int Bits>
    void FillSlanting(const CKwDibSlant& slant, const BitmapPixels& target) const;
};

/* Files that are no BMP files, through the image library; defined in raster/. */

bool ImgLoadWithFreeImage(std::u16string_view path, CKwDib& picture);
bool ImgSaveWithFreeImage(const CKwDib& picture, std::u16string_view path);
