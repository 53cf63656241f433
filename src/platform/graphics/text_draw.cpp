/*
 * Turns a placed line of text into pixels of a device context. DrawLetters takes one of two ways:
 * small fonts have kept pictures that DrawImage lays down, while large ones go through
 * ForEachOutline, which makes curves into straight steps, and FillSmooth, which cuts them to the
 * visible area and lets FreeType report how much of each pixel is covered. Both ways end in Ink,
 * which mixes the colour into the runs that ForEachRun hands out. Points are in surface pixels
 * with y downwards, and FillSmooth turns them into 64ths of a pixel for FreeType.
 */
#include "platform/graphics/text_draw.h"

#include "platform/graphics/glyph.h"
#include "platform/graphics/raster.h"

#include FT_IMAGE_H

#include <cmath>

namespace {

/// Lays a colour over pixels, as much of it as a letter covers.
class Ink {
public:
    // Red and blue have an empty byte between them, so one multiplication can serve both without
    // one running into the other.
    explicit Ink(uint32_t pixel) : pixel(pixel), red_blue(pixel & 0xFF00FF), green(pixel & 0xFF00) {}

    void Put(uint32_t& at, uint32_t coverage) const {
        if (coverage == 0) return;
        if (coverage == 255) {
            at = pixel;
            return;
        }
        // Of 256 parts.
        const uint32_t part = coverage + (coverage >> 7), old_red_blue = at & 0xFF00FF, old_green = at & 0xFF00;
        // The two weights add up to 256, so dividing is a shift and no sum outgrows 32 bits. A
        // coverage of 128 counts as 129 parts: green 255 over 0 gives 255 * 129 / 256 = 128.
        at = ((old_red_blue * (256 - part) + red_blue * part) >> 8 & 0xFF00FF) |
             ((old_green * (256 - part) + green * part) >> 8 & 0xFF00);
    }

private:
    uint32_t pixel, red_blue, green;
};

void DrawImage(const DeviceContext& dc, const GlyphImage& image, int64_t x, int64_t y, const Ink& ink) {
    const RECT& box = dc.area_box;
    // Sums are made in 64 bits, as a letter may be placed far outside. Only after the test against
    // the box are they narrowed to int.
    const int64_t left = x + image.left, top = y + image.top;
    if (left >= box.right || left + image.width <= box.left || top >= box.bottom || top + image.height <= box.top)
        return;
    const int first = static_cast<int>(std::max<int64_t>(top, box.top)),
              last = static_cast<int>(std::min<int64_t>(top + image.height, box.bottom));
    for (int row = first; row < last; ++row) {
        const uint8_t* const coverage = image.coverage.get() + (row - top) * image.width;
        ForEachRun(dc, row, static_cast<int>(left), static_cast<int>(left + image.width),
                   [&](uint32_t* at, int count, int column, int) {
                       // A run may begin to the right of the letter's edge, so its own column
                       // picks the coverage.
                       const uint8_t* const part = coverage + (column - left);
                       for (int i = 0; i < count; ++i) ink.Put(at[i], part[i]);
                   });
    }
}

/* Large letters are too many pixels to keep; they are filled as outlines, of which only what is near the picture
 * counts. */

/// Adds what follows the last point, in steps that look round where they can be seen.
void AddCurve(std::vector<Vector>& outline, Vector control, Vector end, const Box& box) {
    // A copy, because adding points may move the storage of the outline.
    const Vector start = outline.back();
    // A curve stays between its three points. When they all lie beyond the same side of the box,
    // its roundness can't be seen and one straight step will do.
    const auto is_beyond = [&](double Vector::*axis, double low, double high) {
        return std::max({start.*axis, control.*axis, end.*axis}) < low ||
               std::min({start.*axis, control.*axis, end.*axis}) > high;
    };
    // A quarter of this is the furthest the curve gets from its chord. Halving the curve divides
    // it by four, which ends the recursion: from (0, 0) by (5, 10) to (10, 0) it goes 20, 5, 1.25,
    // 0.3125, which makes eight steps.
    const double bend = std::hypot(start.x - 2 * control.x + end.x, start.y - 2 * control.y + end.y);
    constexpr double error = 0.1;
    if (bend > 4 * error && !is_beyond(&Vector::x, box.left, box.right) &&
        !is_beyond(&Vector::y, box.top, box.bottom)) {
        const auto middle = [](Vector a, Vector b) { return Vector{(a.x + b.x) / 2, (a.y + b.y) / 2}; };
        const Vector a = middle(start, control), b = middle(control, end), half = middle(a, b);
        // The first half must come first: the second one starts from the last point added.
        AddCurve(outline, a, half, box);
        AddCurve(outline, b, end, box);
        return;
    }
    outline.push_back(end);
}

/// Cuts an outline off at one side of a box, without changing what it encloses inside.
template <class Inside>
void CutOff(std::vector<Vector>& outline, double Vector::*axis, double limit, Inside is_inside) {
    static std::vector<Vector> kept;
    kept.clear();
    for (size_t i = 0; i < outline.size(); ++i) {
        // The point before the first is the last, which closes the outline.
        const Vector a = outline[i ? i - 1 : outline.size() - 1], b = outline[i];
        const bool a_inside = is_inside(a.*axis), b_inside = is_inside(b.*axis);
        // Where an edge crosses the side, the crossing is kept: before `b` on the way in, in place
        // of it on the way out.
        if (a_inside != b_inside) {
            // The ends lie on different sides of the limit, so they differ and the division holds.
            // With the limit 0, an edge from -2 to 6 is cut at 0.25 of its length.
            const double part = (limit - a.*axis) / (b.*axis - a.*axis);
            Vector cut{a.x + part * (b.x - a.x), a.y + part * (b.y - a.y)};
            // Set outright, as rounding could leave it a little beside the limit.
            cut.*axis = limit;
            kept.push_back(cut);
        }
        if (b_inside) kept.push_back(b);
    }
    outline.swap(kept);
}

}  // namespace

// Each side cuts what the one before has left. An outline wholly beyond one side comes out empty.
void CutOff(std::vector<Vector>& outline, const Box& box) {
    CutOff(outline, &Vector::x, box.left, [&](double x) { return x >= box.left; });
    CutOff(outline, &Vector::x, box.right, [&](double x) { return x <= box.right; });
    CutOff(outline, &Vector::y, box.top, [&](double y) { return y >= box.top; });
    CutOff(outline, &Vector::y, box.bottom, [&](double y) { return y <= box.bottom; });
}

// One pixel more on every side keeps the edges that cutting makes out of sight.
static Box GetBoxAround(const RECT& rect) {
    return {rect.left - 1.0, rect.top - 1.0, rect.right + 1.0, rect.bottom + 1.0};
}

void ForEachOutline(const TextLine& line, const Box& box,
                    const std::function<void(const std::vector<std::vector<Vector>>&)>& take) {
    for (const PlacedGlyph& placed : line.glyphs) {
        // A letter may come from a helper font, which has its own scale; the direction is still
        // that of the line.
        const SizedFont& font = *placed.glyph->font;
        const FT_BBox& bounds = font.face->file->bbox;
        // A corner of the bounds is at most 1.42 times the larger extent away, so 1.5 times it
        // suffices for every direction.
        const auto reach = static_cast<double>(std::max({bounds.xMax, -bounds.xMin, bounds.yMax, -bounds.yMin})) * 1.5 *
                           std::max(font.scale_x, font.scale_y);
        const Vector place = line.GetPoint(placed.along, 0);
        if (place.x + reach < box.left || place.x - reach > box.right || place.y + reach < box.top ||
            place.y - reach > box.bottom)
            continue;
        const FT_Outline* const outline = font.face->LoadOutline(placed.glyph->index);
        if (!outline) continue;
        std::vector<std::vector<Vector>> flat;
        for (const GlyphContour& contour : GetContours(*outline, font.scale_x, font.scale_y, 0.1)) {
            // Positions wrap round, so that the last curve can end at the first point.
            const auto at = [&](size_t i) {
                return line.GetPoint(placed.along + contour[i % contour.size()].x, contour[i % contour.size()].y);
            };
            std::vector<Vector>& points = flat.emplace_back(1, at(0));
            for (size_t i = 1; i < contour.size(); ++i) {
                if (contour[i].on_curve) {
                    points.push_back(at(i));
                    continue;
                }
                const Vector control = at(i), next = at(i + 1);
                // Between two control points in a row lies an unwritten point on the curve,
                // halfway: (4, 8) and (8, 8) meet at (6, 8).
                const bool ends = contour[(i + 1) % contour.size()].on_curve;
                AddCurve(points, control, ends ? next : Vector{(control.x + next.x) / 2, (control.y + next.y) / 2},
                         box);
                // An end point that was written down is used up with its curve. After an unwritten
                // one, the next point is still to be taken as a control.
                i += ends;
            }
        }
        // All contours of a letter go together, since a hole shows only when it is filled along
        // with what surrounds it.
        take(flat);
    }
}

void DrawLetters(const DeviceContext& dc, const TextLine& line, uint32_t pixel) {
    const SizedFont& font = line.font;
    if (!font.HasImages())
        return ForEachOutline(line, GetBoxAround(dc.area_box),
                              [&](const auto& outlines) { FillSmooth(dc, outlines, pixel); });
    const Ink ink(pixel);
    constexpr int phases = SizedFont::Phases;
    for (const PlacedGlyph& placed : line.glyphs) {
        const Vector place = line.GetPoint(placed.along, 0);
        // Counts quarters of a pixel, rounded. 10.3 becomes 41, which is pixel 10 and phase 1;
        // -0.3 becomes -1, which is pixel -1 and phase 3, as shift and mask both round down.
        const auto x = static_cast<int64_t>(std::floor(place.x * phases + 0.5));
        // Upright text has phase 0 here, and must: GetImage keeps no other rows of pictures for
        // it.
        const auto y = font.is_turned ? static_cast<int64_t>(std::floor(place.y * phases + 0.5))
                                      : static_cast<int64_t>(place.y) * phases;
        // Good only until the next call of GetImage, which may drop all pictures of that font.
        const GlyphImage& image = placed.glyph->font->GetImage(*placed.glyph, static_cast<int>(x & (phases - 1)),
                                                               static_cast<int>(y & (phases - 1)));
        // No coverage means that the picture could not be made.
        if (image.coverage) DrawImage(dc, image, x >> SizedFont::PhaseBits, y >> SizedFont::PhaseBits, ink);
    }
}

void FillSmooth(const DeviceContext& dc, const std::vector<std::vector<Vector>>& outlines, uint32_t pixel) {
    struct Target {
        const DeviceContext& dc;
        const Ink ink;
        int left;
    };
    // Widths are counted in 16 bits.
    constexpr int widest = 32000;
    // An area 70000 wide is filled in parts of 32000, 32000 and 6000.
    for (int left = dc.area_box.left; left < dc.area_box.right; left += widest) {
        const RECT part{left, dc.area_box.top, std::min(left + widest, dc.area_box.right), dc.area_box.bottom};
        const Box box = GetBoxAround(part);
        std::vector<FT_Vector> points;
        std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> ends;
        // Taken by value, because cutting changes it and the next part needs it whole.
        for (std::vector<Vector> outline : outlines) {
            CutOff(outline, box);
            // Fewer than three points enclose nothing, and FreeType's outline counts its points in
            // 16 bits.
            if (outline.size() < 3 || points.size() + outline.size() > 32767) continue;
            for (const Vector& p : outline)
                points.push_back({std::lround((p.x - left) * 64), std::lround((p.y - part.top) * 64)});
            // FreeType wants the index of the last point of each contour, not a count.
            ends.push_back(static_cast<short>(points.size() - 1));
        }
        if (points.empty()) continue;
        // The curves are already made into steps, so each point lies on the outline.
        std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags(points.size(), FT_CURVE_TAG_ON);
        FT_Outline outline{static_cast<short>(ends.size()),
                           static_cast<short>(points.size()),
                           points.data(),
                           tags.data(),
                           ends.data(),
                           0};
        Target target{dc, Ink(pixel), left};
        FT_Raster_Params params{};
        // Spans go straight to `gray_spans` with no bitmap between. They come in the coordinates
        // of the points, so y stays downwards without being turned over.
        params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
        params.clip_box = {0, 0, GetWidth(part), GetHeight(part)};
        params.user = &target;
        params.gray_spans = [](int y, int count, const FT_Span* spans, void* user) {
            const Target& to = *static_cast<const Target*>(user);
            for (int i = 0; i < count; ++i) {
                // The points were counted from the left of the part, which is added again here.
                const int x = to.left + spans[i].x;
                ForEachRun(to.dc, to.dc.area_box.top + y, x, x + spans[i].len, [&](uint32_t* at, int length, int, int) {
                    for (int k = 0; k < length; ++k) to.ink.Put(at[k], spans[i].coverage);
                });
            }
        };
        FT_Outline_Render(GetFreeType(), &outline, &params);
    }
}
