// surface_bench.cpp: lines and areas against the same pixels written by a bare loop, and against Cairo.
#include "platform/graphics/gdi.h"
#include "ratio.h"

#include <cairo.h>

#include <cmath>
#include <cstdlib>
#include <random>

// Draws a million short lines, wide lines and large areas with the GDI calls and times them
// against bare loops over the pixels and against Cairo. The picture ours takes the GDI output and
// plain that of the other side; where the floor is a bare loop, compare then also holds the two
// pictures against each other. The Cairo surface lies on the memory of plain, and what it draws is
// not compared. Before the areas, clear wipes both pictures so that they start alike.
constexpr int Width = 1920, Height = 1080;

/// A picture for each of the two that are compared.
struct Picture {
    HDC dc = CreateCompatibleDC(nullptr);
    HGDIOBJ bitmap = CreateCompatibleBitmap(dc, Width, Height);
    uint32_t* pixels = GetBitmapPixels(bitmap).pixels;

    Picture() { SelectObject(dc, bitmap); }
    // The order counts, not just the values: the pixels 1, 2 give 33 and 2, 1 give 63. The sum
    // wraps around at 32 bits.
    uint32_t GetSum() const {
        uint32_t sum = 0;
        for (int i = 0; i < Width * Height; ++i) sum = sum * 31 + pixels[i];
        return sum;
    }
};

/// The textbook's way: the error decides after each pixel whether the line moves across.
static void DrawPlainLine(uint32_t* pixels, POINT from, POINT to, uint32_t pixel) {
    // Nothing is clipped, so both ends have to lie inside the picture.
    int along = std::abs(to.x - from.x), across = std::abs(to.y - from.y);
    int along_step = from.x < to.x ? 1 : -1, across_step = from.y < to.y ? Width : -Width;
    if (across > along) {
        std::swap(along, across);
        std::swap(along_step, across_step);
    }
    uint32_t* at = pixels + from.y * Width + from.x;
    // Writes as many pixels as the longer side counts and thus leaves out the end point, as
    // Polyline does. From (0, 0) to (4, 1) the error starts at -2 and the pixels are (0, 0), (1,
    // 0), (2, 0) and (3, 1).
    for (int left = along, error = 2 * across - along; left > 0; --left) {
        *at = pixel;
        at += along_step;
        // On a tie the pixel above or to the left is taken.
        if (error > 0 || (error == 0 && across_step < 0)) {
            at += across_step;
            error -= 2 * along;
        }
        error += 2 * across;
    }
}

int main() {
    Picture ours, plain;
    bool good = true;

    std::mt19937 random(1);
    std::vector<POINT> lines;
    for (int i = 0; i < 1'000'000; ++i) {
        // A margin of 60 around the starts and a length of 50 keep each end at least 10 pixels
        // inside the picture.
        const int x = 60 + static_cast<int>(random() % (Width - 120)),
                  y = 60 + static_cast<int>(random() % (Height - 120));
        const double angle = static_cast<double>(random() % 6283) / 1000;
        lines.push_back({x, y});
        lines.push_back({x + static_cast<int>(50 * std::cos(angle)), y + static_cast<int>(50 * std::sin(angle))});
    }
    const auto draw_lines = [&](size_t count) {
        for (size_t i = 0; i < count; ++i) Polyline(ours.dc, &lines[2 * i], 2);
    };
    const auto compare = [&](const char* what) {
        if (ours.GetSum() == plain.GetSum()) return;
        std::printf("%s: the pixels differ\n", what);
        good = false;
    };
    good &= PrintRatio(
        "a million lines of 50 pixels, against a bare loop", 1.5, [&] { draw_lines(1'000'000); },
        [&] {
            for (size_t i = 0; i < lines.size(); i += 2) DrawPlainLine(plain.pixels, lines[i], lines[i + 1], 0);
        });
    compare("lines");

    cairo_surface_t* const surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(plain.pixels),
                                                                         CAIRO_FORMAT_RGB24, Width, Height, Width * 4);
    cairo_t* const cairo = cairo_create(surface);
    cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    const auto stroke_lines = [&](double width) {
        cairo_set_line_width(cairo, width);
        for (size_t i = 0; i < 40'000; i += 2) {
            // Cairo puts whole numbers on the corners between pixels; the half moves the line to
            // the centres.
            cairo_move_to(cairo, lines[i].x + 0.5, lines[i].y + 0.5);
            cairo_line_to(cairo, lines[i + 1].x + 0.5, lines[i + 1].y + 0.5);
            cairo_stroke(cairo);
        }
    };
    good &= PrintRatio(
        "20,000 of them, against Cairo", 0.125, [&] { draw_lines(20'000); }, [&] { stroke_lines(1); });
    const HGDIOBJ wide = CreatePen(PS_SOLID, 3, 0), old = SelectObject(ours.dc, wide);
    good &= PrintRatio(
        "the same, three pixels wide", 0.25, [&] { draw_lines(20'000); }, [&] { stroke_lines(3); });
    SelectObject(ours.dc, old);

    // The spans below are written as 0x808080, so the brush has to be this grey.
    SelectObject(ours.dc, GetStockObject(GRAY_BRUSH));
    const auto make_outline = [](auto radius) {
        std::vector<POINT> outline;
        for (int i = 0; i < 1000; ++i) {
            const double angle = 2 * M_PI * i / 1000, r = radius(i, angle);
            outline.push_back({static_cast<int>(Width / 2 + r * std::cos(angle)),
                               static_cast<int>(Height / 2 + r * std::sin(angle))});
        }
        return outline;
    };
    // Between BeginPath and EndPath the outline is recorded, not drawn. FillPath closes the figure
    // and uses up the path, so each call records it anew.
    const auto fill = [&](const std::vector<POINT>& outline) {
        BeginPath(ours.dc);
        Polyline(ours.dc, outline.data(), static_cast<int>(outline.size()));
        EndPath(ours.dc);
        FillPath(ours.dc);
    };
    const auto clear = [&] {
        for (Picture* picture : {&ours, &plain}) std::fill_n(picture->pixels, Width * Height, 0);
    };

    const std::vector<POINT> smooth = make_outline([](int, double angle) { return 460 + 60 * std::cos(5 * angle); });
    clear();
    fill(smooth);
    struct Span {
        int start, length;
    };
    std::vector<Span> spans;
    for (int i = 0; i < Width * Height; ++i) {
        if (!ours.pixels[i]) continue;
        // A run starts where the pixel before is empty: 0, 9, 9, 0, 9 gives the spans {1, 2} and
        // {4, 1}. Any pixel that is not zero counts as part of the area, which is why clear has to
        // run before the fill.
        if (i == 0 || !ours.pixels[i - 1]) spans.push_back({i, 0});
        ++spans.back().length;
    }
    good &= PrintRatio(
        "a smooth area of 1,000 corners, against its spans", 3, [&] { fill(smooth); },
        [&] {
            for (const Span& span : spans) std::fill_n(plain.pixels + span.start, span.length, 0x808080);
        },
        51);
    compare("areas");

    const std::vector<POINT> star = make_outline([](int i, double) { return i % 2 ? 530 : 200; });
    good &= PrintRatio(
        "a star of 1,000 corners, against Cairo", 1.5, [&] { fill(star); },
        [&] {
            // Without a current point the first cairo_line_to acts as a move, and cairo_fill
            // closes the outline and clears the path for the next round.
            for (const POINT& p : star) cairo_line_to(cairo, p.x + 0.5, p.y + 0.5);
            cairo_fill(cairo);
        },
        51);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
    return !good;
}
