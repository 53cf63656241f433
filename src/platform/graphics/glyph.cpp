/*
 * Turns the outlines of a font into the records that Windows programs expect, and lists the
 * characters a font has. GetContours first brings every contour into one form: it starts on the
 * curve, has only lines and quadratic curves, and closes itself. WriteContour relies on that form
 * when it cuts a contour into runs. GetGlyphOutlineW sends the contours through a RecordWriter
 * twice, first to count and check, then to write, so a buffer that is too small stays untouched.
 */
#include "platform/graphics/glyph.h"

#include "platform/graphics/gdi.h"
#include "platform/graphics/text_font.h"

#include FT_BBOX_H

#include <algorithm>
#include <cmath>
#include <cstring>

/* Outlines. */

/// From the last point of the contour to `p3`, which is left out when the contour ends there.
static void AddCubic(GlyphContour& contour, GlyphPoint p1, GlyphPoint p2, GlyphPoint p3, bool is_last,
                     double tolerance) {
    const GlyphPoint p0 = contour.back();
    // This is zero when the cubic is really a quadratic curve. The error falls with the cube of
    // the number of pieces: a bend of 1000 with a tolerance of 0.5 gives the cube root of 96.2,
    // about 4.6, hence 5 pieces. The upper limit keeps a tiny tolerance from making endless
    // points.
    const double bend = std::hypot(p3.x - 3 * p2.x + 3 * p1.x - p0.x, p3.y - 3 * p2.y + 3 * p1.y - p0.y);
    const int count = std::clamp(static_cast<int>(std::ceil(std::cbrt(bend * std::sqrt(3) / 36 / tolerance))), 1, 100);
    const auto mix = [&](double GlyphPoint::*axis, double t) {
        const double s = 1 - t;
        return s * s * s * (p0.*axis) + 3 * s * s * t * (p1.*axis) + 3 * s * t * t * (p2.*axis) +
               t * t * t * (p3.*axis);
    };
    const auto slope = [&](double GlyphPoint::*axis, double t) {
        const double s = 1 - t;
        return 3 * (s * s * (p1.*axis - p0.*axis) + 2 * s * t * (p2.*axis - p1.*axis) + t * t * (p3.*axis - p2.*axis));
    };
    for (int i = 0; i < count; ++i) {
        const double from = double(i) / count, to = double(i + 1) / count;
        // The mean of where the tangents at both ends lead to.
        const auto control = [&](double GlyphPoint::*axis) {
            // For a quadratic curve both tangents meet in the same control point, half a piece's
            // length along each; for a cubic they differ a little, and the mean shares out the
            // error.
            return (mix(axis, from) + mix(axis, to)) / 2 + (slope(axis, from) - slope(axis, to)) * (to - from) / 4;
        };
        contour.push_back({control(&GlyphPoint::x), control(&GlyphPoint::y), false});
        if (i + 1 < count) contour.push_back({mix(&GlyphPoint::x, to), mix(&GlyphPoint::y, to), true});
    }
    // The end is added as it was given, not calculated, so no rounding creeps in where the next
    // curve begins.
    if (!is_last) contour.push_back(p3);
}

std::vector<GlyphContour> GetContours(const FT_Outline& outline, double scale_x, double scale_y, double tolerance) {
    std::vector<GlyphContour> contours;
    int first = 0;
    for (int c = 0; c < outline.n_contours; ++c) {
        // FreeType stores the index of each contour's last point, so the next one begins right
        // behind it.
        const int count = outline.contours[c] - first + 1;
        const auto tag = [&](int i) { return FT_CURVE_TAG(outline.tags[first + i % count]); };
        const auto point = [&](int i) {
            const FT_Vector& p = outline.points[first + i % count];
            return GlyphPoint{static_cast<double>(p.x) * scale_x, static_cast<double>(p.y) * scale_y,
                              tag(i) == FT_CURVE_TAG_ON};
        };
        // A single point encloses nothing and is left out.
        if (count > 1) {
            GlyphContour contour;
            int start = 0;
            while (start < count && tag(start) != FT_CURVE_TAG_ON) ++start;
            if (start == count) {
                // All points are controls, so the curve passes half way between the last and the
                // first. That made-up point is the beginning, and -1 lets the loop below visit
                // every real point.
                const GlyphPoint a = point(count - 1), b = point(0);
                contour.push_back({(a.x + b.x) / 2, (a.y + b.y) / 2, true});
                start = -1;
            } else {
                contour.push_back(point(start));
            }
            // One round without the starting point: with 4 points and a start at 2, the loop
            // visits 3, 0 and 1.
            const int end = start < 0 ? count : start + count;
            for (int i = start + 1; i < end; ++i) {
                if (tag(i) == FT_CURVE_TAG_CUBIC && i + 1 < end) {
                    // Two controls and an end belong together. If the end lies past the round, the
                    // index wraps to the starting point, which is already in the contour and must
                    // not come twice.
                    AddCubic(contour, point(i), point(i + 1), point(i + 2), i + 2 >= end, tolerance);
                    i += 2;
                } else {
                    contour.push_back(point(i));
                }
            }
            contours.push_back(std::move(contour));
        }
        first = outline.contours[c] + 1;
    }
    return contours;
}

/* Handing them out. */

namespace {

constexpr DWORD Failure = GDI_ERROR;

/// Writes records one behind the other, or only counts their bytes.
class RecordWriter {
public:
    size_t size = 0;
    // Once false it stays so: some number did not fit its field, and the records are of no use.
    bool is_valid = true;

    explicit RecordWriter(char* memory) : memory(memory) {}

    // Returns where the value was put, so that PutAt can fill it in later. Copying bytes spares
    // the caller's buffer any need for alignment.
    template <class T>
    size_t Put(const T& value) {
        if (memory) std::memcpy(memory + size, &value, sizeof value);
        return std::exchange(size, size + sizeof value);
    }
    template <class T>
    void PutAt(size_t place, const T& value) {
        if (memory) std::memcpy(memory + place, &value, sizeof value);
    }
    void PutPoint(const GlyphPoint& p) { Put(POINTFX{ToFixed(p.x), ToFixed(p.y)}); }

private:
    char* memory;

    FIXED ToFixed(double value) {
        const double whole = std::round(value * 65536);
        // Written as a negation so that it catches NaN too. Within the range, 1.5 becomes value 1
        // and fract 0x8000, while -0.25 becomes value -1 and fract 0xC000, as the fraction always
        // counts upwards.
        if (!(std::abs(whole) < 2147483648.0)) return is_valid = false, FIXED{};
        const auto bits = static_cast<int32_t>(whole);
        return {static_cast<WORD>(bits & 0xFFFF), static_cast<int16_t>(bits >> 16)};
    }
};

void WriteContour(RecordWriter& out, const GlyphContour& contour) {
    // Holds the place of the contour's length, which is known only at the end.
    const size_t begin = out.Put(DWORD{0});
    out.Put(DWORD{TT_POLYGON_TYPE});
    out.PutPoint(contour[0]);
    const size_t count = contour.size();
    for (size_t i = 1; i < count;) {
        // Points of one kind form a run. On, off, off, on, on gives a curve of three points, which
        // takes the fourth point as its end, and then a line of one. On, off, off gives one curve
        // whose third point wraps round to the first.
        const bool is_line = contour[i].on_curve;
        size_t end = i;
        while (end < count && contour[end].on_curve == is_line) ++end;
        // A curve ends in a point of its own, the last one where the contour began.
        const size_t points = end - i + !is_line;
        out.Put(static_cast<WORD>(is_line ? TT_PRIM_LINE : TT_PRIM_QSPLINE));
        out.Put(static_cast<WORD>(points));
        out.is_valid &= points <= 0xFFFF;
        for (size_t p = i; p < i + points; ++p) out.PutPoint(contour[p % count]);
        i += points;
    }
    out.PutAt(begin, static_cast<DWORD>(out.size - begin));
}

void FillMetrics(GLYPHMETRICS& metrics, FT_Outline& outline, const SizedFont& font, double advance) {
    metrics = {};
    metrics.gmCellIncX = static_cast<int16_t>(std::clamp(std::round(advance), -32768.0, 32767.0));
    // A space has no points; it keeps its advance and an empty box.
    if (!outline.n_points) return;
    FT_BBox box;
    // The box of the curve itself, not of its control points, which may lie further out.
    FT_Outline_Get_BBox(&outline, &box);
    // A hair beyond a pixel does not take up the next one.
    constexpr double hair = 1e-6;
    const auto down = [&](FT_Pos value, double scale) {
        return ToPixel(std::floor(static_cast<double>(value) * scale + hair));
    };
    const auto up = [&](FT_Pos value, double scale) {
        return ToPixel(std::ceil(static_cast<double>(value) * scale - hair));
    };
    metrics.gmptGlyphOrigin = {down(box.xMin, font.scale_x), up(box.yMax, font.scale_y)};
    metrics.gmBlackBoxX = static_cast<UINT>(up(box.xMax, font.scale_x) - metrics.gmptGlyphOrigin.x);
    metrics.gmBlackBoxY = static_cast<UINT>(metrics.gmptGlyphOrigin.y - down(box.yMin, font.scale_y));
}

bool IsIdentity(const MAT2& m) {
    // The fraction counts as well, or 1.5 would pass for 1.
    const auto is = [](FIXED value, int whole) { return value.value == whole && !value.fract; };
    return is(m.eM11, 1) && is(m.eM12, 0) && is(m.eM21, 0) && is(m.eM22, 1);
}

}  // namespace

DWORD GetGlyphOutlineW(HDC handle, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD size, void* buffer,
                       const MAT2* matrix) {
    const DeviceContext* const dc = FindContext(handle);
    const SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    if (!font || !metrics || !matrix || !IsIdentity(*matrix) || (format != GGO_METRICS && format != GGO_NATIVE))
        return Failure;
    const FontFace& face = *font->face;
    const uint32_t glyph = face.GetGlyph(character);
    FT_Outline* const outline = face.LoadOutline(glyph);
    if (!outline) return Failure;
    FillMetrics(*metrics, *outline, *font, face.GetAdvance(glyph) * font->scale_x);
    if (format == GGO_METRICS) return 0;

    // A 4000th of the em's height: 0.01 for letters 40 high.
    const auto contours = GetContours(*outline, font->scale_x, font->scale_y, face.em * font->scale_y / 4000);
    // The dry run finds the size and any number out of range before a byte is written. Without a
    // buffer, or with a size of 0, its count is the whole answer.
    RecordWriter counter(nullptr);
    for (const GlyphContour& contour : contours) WriteContour(counter, contour);
    if (!counter.is_valid) return Failure;
    if (buffer && size) {
        if (size < counter.size) return Failure;
        RecordWriter out(static_cast<char*>(buffer));
        for (const GlyphContour& contour : contours) WriteContour(out, contour);
    }
    return static_cast<DWORD>(counter.size);
}

DWORD GetFontUnicodeRanges(HDC handle, GLYPHSET* ranges) {
    const DeviceContext* const dc = FindContext(handle);
    const SizedFont* const font = dc ? GetSelectedFont(*dc) : nullptr;
    if (!font) return 0;
    const FT_Face file = font->face->file;
    std::vector<WCRANGE> found;
    DWORD characters = 0;
    FT_UInt glyph;
    // FreeType goes through the characters in rising order and reports glyph 0 at the end, so a
    // range can only grow at its end. 0x41, 0x42 and 0x61 become two ranges, of 2 characters and
    // of 1.
    for (FT_ULong c = FT_Get_First_Char(file, &glyph); glyph && c < 0xFFFF;
         c = FT_Get_Next_Char(file, c, &glyph), ++characters) {
        if (found.empty() || found.back().wcLow + found.back().cGlyphs != static_cast<int>(c))
            found.push_back({static_cast<char16_t>(c), 0});
        ++found.back().cGlyphs;
    }
    // Counted from where the array starts, since GLYPHSET itself already includes one range.
    const size_t size = offsetof(GLYPHSET, ranges) + found.size() * sizeof(WCRANGE);
    if (ranges) {
        *ranges = {static_cast<DWORD>(size), 0, characters, static_cast<DWORD>(found.size()), {}};
        std::copy(found.begin(), found.end(), ranges->ranges);
    }
    return static_cast<DWORD>(size);
}
