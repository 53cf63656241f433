// bmp2png IN.bmp OUT.png: turns a 24- or 32-bit bitmap file into a picture that every viewer shows.
#include <cairo.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <vector>

// Reads a little-endian 32-bit number. The top byte is made unsigned first, as 0x80 or more
// shifted by 24 would not fit an int. The caller makes sure that at + 3 lies in the file.
static int32_t Int(const std::vector<uint8_t>& file, size_t at) {
    return static_cast<int32_t>(file[at] | file[at + 1] << 8 | file[at + 2] << 16 | uint32_t{file[at + 3]} << 24);
}

int main(int argc, char** argv) {
    if (argc != 3) return fprintf(stderr, "usage: bmp2png IN.bmp OUT.png\n"), 2;
    std::vector<uint8_t> file;
    // A file that cannot be opened leaves the vector empty and fails the size check below.
    if (FILE* in = fopen(argv[1], "rb")) {
        uint8_t block[65536];
        while (size_t got = fread(block, 1, sizeof block, in)) file.insert(file.end(), block, block + got);
        fclose(in);
    }
    if (file.size() < 54 || file[0] != 'B' || file[1] != 'M') return fprintf(stderr, "%s: not a bitmap\n", argv[1]), 1;

    const int64_t data = Int(file, 10), width = Int(file, 18), stored = Int(file, 22), height = std::abs(stored);
    const int bytes = file[28] / 8;
    // Rows are padded to multiples of four bytes: 5 pixels of 3 bytes take 16, not 15.
    const int64_t row = (width * bytes + 3) / 4 * 4;
    if ((bytes != 3 && bytes != 4) || width < 1 || height < 1 || data < 54 ||
        data + row * height > static_cast<int64_t>(file.size()))
        return fprintf(stderr, "%s: not a whole 24- or 32-bit bitmap\n", argv[1]), 1;

    cairo_surface_t* picture = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    if (cairo_surface_status(picture)) return fprintf(stderr, "%s: too large\n", argv[1]), 1;
    uint8_t* pixels = cairo_image_surface_get_data(picture);
    const int stride = cairo_image_surface_get_stride(picture);
    for (int64_t y = 0; y < height; ++y) {
        // A positive height means that the bottom row is stored first.
        const uint8_t* from = file.data() + data + row * (stored > 0 ? height - 1 - y : y);
        uint32_t* to = reinterpret_cast<uint32_t*>(pixels + y * stride);
        // Blue comes first in the file; a fourth byte is skipped, as the target has no alpha.
        for (int64_t x = 0; x < width; ++x, from += bytes) to[x] = from[0] | from[1] << 8 | from[2] << 16;
    }
    // Tells cairo that the pixels were written directly.
    cairo_surface_mark_dirty(picture);
    const cairo_status_t status = cairo_surface_write_to_png(picture, argv[2]);
    cairo_surface_destroy(picture);
    if (status) return fprintf(stderr, "%s: %s\n", argv[2], cairo_status_to_string(status)), 1;
}
