// dib_test.cpp: pictures in memory, in files and on the screen.
#include "canvas.h"
#include "platform/system/files.h"

#include <filesystem>

/// A picture whose pixels are all different.
static CKwDib MakePicture(int width, int height, int bits) {
    CKwDib picture;
    EXPECT_TRUE(picture.Create(width, height, bits));
    // Seven is odd, so the byte values repeat only after 256 bytes: 1, 8, 15 and so on. The loop
    // runs over the whole image size, so the filler at the end of each row gets values too and
    // later comparisons include it.
    for (uint32_t i = 0; i < picture.header.biSizeImage; ++i) picture.pixels[i] = static_cast<uint8_t>(i * 7 + 1);
    return picture;
}

// SaveToMemory is called twice: with a null pointer it only tells the size, then it writes into a
// buffer of that size. The vector must have its full length before the second call.
static std::vector<uint8_t> GetFile(const CKwDib& picture) {
    std::vector<uint8_t> file(picture.SaveToMemory(nullptr));
    EXPECT_EQ(picture.SaveToMemory(file.data()), file.size());
    return file;
}

static void ExpectSame(const CKwDib& a, const CKwDib& b) {
    // ASSERT_TRUE leaves only this function, not the test that called it, and keeps the
    // comparisons below from reading through null pointers.
    ASSERT_TRUE(a.HasPixels() && b.HasPixels());
    EXPECT_EQ(std::memcmp(&a.header, &b.header, sizeof a.header), 0);
    // A palette has 2, 16 or 256 colours for 1, 4 or 8 bits. At 24 bits the count is 0 and the
    // comparison of palettes passes without reading anything.
    const size_t colors = a.header.biBitCount <= 8 ? size_t{1} << a.header.biBitCount : 0;
    EXPECT_EQ(std::memcmp(a.palette, b.palette, colors * sizeof(RGBQUAD)), 0);
    EXPECT_EQ(std::memcmp(a.pixels.get(), b.pixels.get(), a.header.biSizeImage), 0);
}

TEST(Dib, Formats) {
    struct Case {
        int width, height, bits;
        uint32_t stride;
        size_t file;
    };
    // The size of a file is 54 bytes of headers, 4 bytes for each palette colour, and stride times
    // height. For 33 pixels of 1 bit, the row is rounded up to a multiple of 32 bits: 64 bits or 8
    // bytes, so 54 + 8 + 2 * 8. A file size of 0 marks a format that Create has to refuse, leaving
    // a stride of 0 and nothing to save.
    const Case cases[] = {{33, 2, 1, 8, 54 + 8 + 16}, {9, 3, 4, 8, 54 + 64 + 24}, {5, 2, 8, 8, 54 + 1024 + 16},
                          {100, 100, 24, 300, 30054}, {2, 2, 24, 8, 54 + 16},     {1, 2, 24, 0, 0},
                          {2, 2, 16, 0, 0},           {2, 2, 32, 0, 0},           {0x7FFFFFFF, 0x7FFFFFFF, 24, 0, 0}};
    for (const Case& c : cases) {
        CKwDib picture;
        EXPECT_EQ(picture.Create(c.width, c.height, c.bits), c.file > 0) << c.width << "x" << c.bits;
        EXPECT_EQ(picture.stride, c.stride);
        EXPECT_EQ(picture.SaveToMemory(nullptr), c.file);
    }
    CKwDib palette = MakePicture(9, 2, 4);
    // Four bits give the indices 0 to 15, so 15 is the last that is taken. A picture of 24 bits
    // has no palette and refuses even index 0.
    EXPECT_TRUE(palette.SetPalColor(15, 1, 2, 3));
    EXPECT_FALSE(palette.SetPalColor(16, 1, 2, 3));
    EXPECT_FALSE(palette.SetPalColor(-1, 1, 2, 3));
    EXPECT_FALSE(MakePicture(2, 2, 24).SetPalColor(0, 1, 2, 3));
    // Without pixels there is no height to divide by, and the aspect is the fixed value 1e9.
    // Otherwise it is width by height, here 9 / 2.
    EXPECT_EQ(CKwDib().GetAspect(), 1e9);
    EXPECT_EQ(palette.GetAspect(), 4.5);
}

TEST(Dib, Files) {
    const auto folder = std::filesystem::temp_directory_path() / "morvelant-dib";
    std::filesystem::create_directories(folder);
    const std::u16string path = (folder / "Picture.BMP").u16string();
    for (const int bits : {1, 4, 8, 24}) {
        CKwDib picture = MakePicture(21, 5, bits), loaded;
        // Index 1 exists even in the palette of two colours, so the same call gives each palette a
        // colour of its own to carry through the file.
        if (bits <= 8) picture.SetPalColor(1, 10, 20, 30);
        EXPECT_TRUE(picture.SaveFile(path));
        EXPECT_TRUE(loaded.LoadFile(path));
        ExpectSame(picture, loaded);
        EXPECT_EQ(loaded.file_size, picture.SaveToMemory(nullptr));
        CKwDib copy;
        EXPECT_TRUE(copy.CopyFrom(loaded));
        ExpectSame(picture, copy);
    }
    EXPECT_FALSE(CKwDib().LoadFile((folder / "none.bmp").u16string()));
    // A picture without pixels is refused before a file is left behind, which the next check makes
    // sure of.
    EXPECT_FALSE(CKwDib().SaveFile((folder / "empty.bmp").u16string()));
    EXPECT_FALSE(std::filesystem::exists(folder / "empty.bmp"));
    std::filesystem::remove_all(folder);
}

TEST(Dib, FilesThatAreNotWhole) {
    const CKwDib picture = MakePicture(10, 10, 24);
    const std::vector<uint8_t> good = GetFile(picture);
    // Each call changes its own copy of the good file, so the cases do not influence each other,
    // and loads it into a new picture.
    const auto load = [&](auto change) {
        std::vector<uint8_t> file = good;
        change(file);
        // So that reading past the end is noticed.
        file.shrink_to_fit();
        return CKwDib().LoadFromMemory(file.data(), file.size());
    };
    const auto put = [](size_t at, std::vector<uint8_t> bytes) {
        // The bytes and the offset are captured by value, because this function object is used
        // after put has returned.
        return [=](std::vector<uint8_t>& file) {
            std::copy(bytes.begin(), bytes.end(), file.begin() + static_cast<long>(at));
        };
    };
    EXPECT_TRUE(load([](auto&) {}));
    // A row has 10 * 3 = 30 bytes and is filled up to 32. The two bytes cut off here are only
    // filler, so no pixel is missing.
    EXPECT_TRUE(load([](auto& file) { file.resize(file.size() - 2); })) << "the last bytes of the last row";
    // These sizes end in the file header, one byte before the end of both headers, just after
    // them, and among the pixels.
    for (const size_t size : {0, 1, 13, 53, 54, 100, 300})
        EXPECT_FALSE(load([&](auto& file) { file.resize(size); })) << size;
    EXPECT_FALSE(load(put(0, {'X'}))) << "signature";
    EXPECT_FALSE(load(put(14, {124}))) << "another header";
    EXPECT_FALSE(load(put(30, {1}))) << "compressed";
    EXPECT_FALSE(load(put(28, {16}))) << "16 bits";
    EXPECT_FALSE(load(put(28, {0}))) << "no bits";
    // Numbers are stored with the lowest byte first, so these four bytes are 0x7FFFFFFF. Those of
    // the next case are -10: the right number of rows, but with the sign that stands for rows
    // stored from top to bottom.
    EXPECT_FALSE(load(put(18, {0xFF, 0xFF, 0xFF, 0x7F}))) << "too wide";
    EXPECT_FALSE(load(put(22, {0xF6, 0xFF, 0xFF, 0xFF}))) << "from top to bottom";
    EXPECT_FALSE(load(put(10, {0xFF, 0xFF, 0xFF, 0xFF}))) << "pixels beyond the end";

    // A palette of 16 colours in a file of 8 bits is saved with all 256.
    CKwDib few = MakePicture(6, 6, 8), loaded;
    std::vector<uint8_t> file = GetFile(few);
    // Offset 46 holds the number of colours used and offset 10 the start of the pixels. That start
    // was 1078, which takes two bytes, so the upper one at offset 11 has to be cleared for the new
    // value 118.
    file[46] = 16;
    file.erase(file.begin() + 54 + 64, file.begin() + 54 + 1024);
    file[10] = 54 + 64;
    file[11] = 0;
    EXPECT_TRUE(loaded.LoadFromMemory(file.data(), file.size()));
    file = GetFile(loaded);
    EXPECT_EQ(file.size(), 54u + 1024 + 48);
    EXPECT_TRUE(loaded.LoadFromMemory(file.data(), file.size()));
    EXPECT_EQ(std::memcmp(loaded.pixels.get(), few.pixels.get(), 48), 0);
    // Colour 15 is the last one the shortened file contains; those after it have to be zero.
    EXPECT_EQ(loaded.palette[15].rgbRed, 15);
    EXPECT_EQ(loaded.palette[16].rgbRed, 0);
}

TEST(Dib, Clipboard) {
    for (const int bits : {4, 24}) {
        const CKwDib picture = MakePicture(10, 10, bits);
        const std::vector<uint8_t> file = GetFile(picture);
        for (const size_t missing : {0, 50}) {
            // The clipboard holds a picture without the 14 bytes of the file header. Cutting off
            // 50 more bytes takes away real pixels, not just filler.
            const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, file.size() - 14 - missing);
            std::memcpy(GlobalLock(block), file.data() + 14, file.size() - 14 - missing);
            GlobalUnlock(block);
            CKwDib pasted;
            EXPECT_EQ(pasted.LoadClipboardDib(block), !missing);
            if (!missing) ExpectSame(pasted, picture);
            // The block still belongs to the test after loading, whether that succeeded or not, so
            // LoadClipboardDib must not free it.
            GlobalFree(block);
        }
    }
    EXPECT_FALSE(CKwDib().LoadClipboardDib(nullptr));
}

TEST(Dib, DrawnSlanting) {
    Canvas canvas(6, 4);
    const auto draw = [&](const CKwDib& picture, const CKwDibSlant& slant) {
        canvas.Clear();
        picture.DrawSlanting(canvas.request.dc, {0, 0, 6, 4}, slant);
        return canvas.Show();
    };
    // Turned by a quarter, two pixels to one of the picture: the row goes up.
    const CKwDibSlant quarter{{1.75, 0.25}, {0, 0.5}, {-0.5, 0}};
    for (const int bits : {1, 4, 8, 24, 32}) {
        SCOPED_TRACE(bits);
        CKwDib picture;
        // Create refuses 32 bits, as the Formats test shows, so the format is set directly.
        picture.SetFormat(CKwDib::GetFormat(2, 2, bits));
        if (bits <= 8) {
            // Each row holds index 0 and then index 1, packed for 1, 4 and 8 bits. Dividing the
            // bits by 4 gives 0, 1 and 2 as the place in this table.
            const struct { uint8_t row[2]; } rows[] = {{{0x40, 0}}, {{0x01, 0}}, {{0, 1}}};
            picture.SetPalColor(0, 255, 0, 0);
            picture.SetPalColor(1, 0, 255, 0);
            for (int y = 0; y < 2; ++y) std::memcpy(picture.GetRow(y), rows[bits / 4].row, 2);
        } else {
            const int next = bits / 8;
            for (int y = 0; y < 2; ++y) picture.GetRow(y)[2] = picture.GetRow(y)[next + 1] = 255;
        }
        EXPECT_EQ(draw(picture, quarter),
                  "\ngggg.."
                  "\ngggg.."
                  "\nrrrr.."
                  "\nrrrr..");
        picture.transparency = CKwDib::OneColor;
        picture.transparent_color = Red;
        EXPECT_EQ(draw(picture, quarter),
                  "\ngggg.."
                  "\ngggg.."
                  "\n......"
                  "\n......");
    }
    // What is no place, or far away, is not drawn, and nothing else happens.
    CKwDib picture = MakePicture(2, 2, 24);
    // No comparison with a NaN is true, so a check has to be written so that it refuses what is
    // not known to be inside.
    for (const double far : {1e17, 1e300, std::numeric_limits<double>::quiet_NaN()})
        for (const CKwDibSlant& slant : {CKwDibSlant{{far, 0}, {1, 0}, {0, -1}},
                                         {{0, 0}, {far, 0}, {0, -1}},
                                         {{-far, far}, {far / 1e10, 0}, {0, far}}})
            EXPECT_EQ(draw(picture, slant).find_first_not_of("\n."), std::string::npos);
}

TEST(Dib, Drawn) {
    Canvas canvas(8, 6);
    CKwDib picture;
    picture.Create(2, 2, 24);
    uint8_t *low = picture.GetRow(0), *high = picture.GetRow(1);
    low[2] = 255;      // red, green
    low[3 + 1] = 255;  // blue, white
    high[0] = high[3] = high[4] = high[5] = 255;
    CKwDibDrawReq request;
    request.dc = canvas.request.dc;
    const auto draw = [&] {
        canvas.Clear();
        EXPECT_TRUE(picture.Draw(request));
        return canvas.Show();
    };
    request.x = 1;
    request.y = 4;
    request.width = 6;
    // The y of a request is the lowest row and the picture reaches up from it: y 4 and height 4
    // cover the rows 1 to 4.
    request.height = 4;
    const std::string whole =
        "\n........"
        "\n.bbb###."
        "\n.bbb###."
        "\n.rrrggg."
        "\n.rrrggg."
        "\n........";
    EXPECT_EQ(draw(), whole);
    // No transparent colour is chosen here, so the default applies, and the white quarter is left
    // out.
    picture.transparency = CKwDib::OneColor;
    EXPECT_EQ(draw(),
              "\n........"
              "\n.bbb...."
              "\n.bbb...."
              "\n.rrrggg."
              "\n.rrrggg."
              "\n........");
    picture.transparency = CKwDib::Opaque;

    // Larger than the picture that shows it: each part has to be where it is without a clip box.
    request.x = -3;
    request.y = 10;
    request.width = 14;
    request.height = 14;
    const std::string large = draw();
    request.clip = true;
    // The box covers the whole canvas of 8 by 6 pixels, its right and lower edges included, so
    // clipping must not change anything.
    request.clip_box = {0, 0, 7, 5};
    EXPECT_EQ(draw(), large);
    request.width = 1;
    EXPECT_FALSE(picture.Draw(request));
    EXPECT_FALSE(CKwDib().Draw(request));

    // At its own size, in the middle of a point.
    request = {canvas.request.dc, 4, 3};
    EXPECT_EQ(draw(),
              "\n........"
              "\n........"
              "\n........"
              "\n...b#..."
              "\n...rg..."
              "\n........");
}

TEST(Dib, DrawnWithAlpha) {
    Canvas canvas(4, 4);
    CKwDib picture;
    picture.SetFormat({.biWidth = 4, .biHeight = 4, .biBitCount = 32});
    for (uint32_t i = 0; i < picture.header.biSizeImage; i += 4)
        picture.pixels[i] = picture.pixels[i + 1] = picture.pixels[i + 2] = 255;
    const auto draw = [&] {
        canvas.Clear();
        CKwDibDrawReq request{canvas.request.dc, 0, 3, 4, 4};
        picture.Draw(request);
    };
    draw();
    EXPECT_EQ(canvas.Count(0xFFFFFF), 16) << "without any alpha the picture is opaque";
    picture.pixels[3] = 128;
    // Changing pixels does not make the picture look for alpha again. Until this call it counts as
    // opaque, afterwards the 15 pixels whose alpha is 0 vanish.
    picture.FindAlpha();
    draw();
    // The first pixel in memory is the left one of the lowest row. White with an alpha of 128 over
    // black gives 128, or 0x80, in each channel.
    EXPECT_EQ(canvas.At(0, 3), 0x808080u);
    EXPECT_EQ(canvas.Count(0), 15);
}
