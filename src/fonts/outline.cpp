#include "fonts/outline.h"

#include "platform/graphics/device.h"
#include "platform/graphics/gdi.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>

/// The height of the font, so that whole units are fine enough.
constexpr int OutlineHeight = 10000;

/// Calls `work(dc)` with the font on a device context that shows nothing.
template <class Work>
static void WithFont(const std::u16string& face, Work work) {
    const HDC dc = CreateScreenDC();
    const HGDIOBJ font =
        CreateFontW(OutlineHeight, 0, 0, 0, FW_NORMAL, false, false, false, DEFAULT_CHARSET, 0, 0, 0, 0, face.c_str());
    SelectObject(dc, font);
    work(dc);
    // The context goes first: GDI doesn't delete a font that is still selected into one.
    DeleteDC(dc);
    DeleteObject(font);
}

static bool CoversChar(HDC dc, char16_t code) {
    // The first call only asks for the size, which is 0 on failure; the second fills the buffer.
    std::vector<std::byte> data(GetFontUnicodeRanges(dc, nullptr));
    if (data.size() < sizeof(GLYPHSET)) return false;
    auto* const set = reinterpret_cast<GLYPHSET*>(data.data());
    GetFontUnicodeRanges(dc, set);
    // The end is exclusive: a range from 0x41 with 26 glyphs covers 0x41 to 0x5A.
    return std::any_of(set->ranges, set->ranges + set->cRanges,
                       [=](const WCRANGE& range) { return range.wcLow <= code && code < range.wcLow + range.cGlyphs; });
}

/// Takes what is needed off the front of the bytes; false when they are too few.
template <class T>
static bool Take(std::string_view& bytes, T* value, size_t size = sizeof(T)) {
    if (bytes.size() < size) return false;
    std::memcpy(value, bytes.data(), size);
    bytes.remove_prefix(size);
    return true;
}

static void AddPoint(QmGlyph& glyph, const POINTFX& at, bool on_outline, double scale) {
    // Only the whole part of the fixed-point number is used. A stroke must have been begun before,
    // since its count goes up here.
    glyph.points.emplace_back(at.x.value / scale, at.y.value / scale);
    glyph.pens.push_back(on_outline);
    ++glyph.strokes.back();
}

static void AddContours(QmGlyph& glyph, std::string_view bytes, double scale) {
    constexpr size_t curve_head = offsetof(TTPOLYCURVE, apfx);
    // The size in the header includes the header itself, so a smaller one would make the
    // subtraction below wrap around.
    for (TTPOLYGONHEADER head; Take(bytes, &head) && head.cb >= sizeof head;) {
        std::string_view curves = bytes.substr(0, head.cb - sizeof head);
        bytes.remove_prefix(curves.size());
        glyph.strokes.push_back(0);
        AddPoint(glyph, head.pfxStart, true, scale);
        // The structure declares one point of its own, so only the part in front of it is taken
        // here; the points follow one by one.
        for (TTPOLYCURVE curve; Take(curves, &curve, curve_head);) {
            POINTFX point;
            // In a spline all points but the last are control points: of three, two get the pen 0
            // and the third lies on the outline. The points of a line all lie on it.
            for (int left = curve.cpfx; left > 0 && Take(curves, &point); --left)
                AddPoint(glyph, point, curve.wType != TT_PRIM_QSPLINE || left == 1, scale);
        }
    }
}

std::unique_ptr<QmGlyph> QmOutlineCtx::ReadOutline(char16_t code, double scale) const {
    std::unique_ptr<QmGlyph> glyph;
    WithFont(face, [&](HDC dc) {
        // Every font has a sign for diameters: at least the letter that looks like it.
        const char16_t shown = code == 0x2205 && !CoversChar(dc, code) ? 0xD8 : code;
        // A FIXED holds its fraction first, so {0, 1} is the number 1.
        const MAT2 identity{{0, 1}, {0, 0}, {0, 0}, {0, 1}};
        GLYPHMETRICS metrics{};
        const DWORD size = GetGlyphOutlineW(dc, shown, GGO_NATIVE, &metrics, 0, nullptr, &identity);
        if (size == GDI_ERROR) return;
        std::string bytes(size, 0);
        // A size of 0 is no error: a space has no outline, but its glyph still needs the advance.
        if (size && GetGlyphOutlineW(dc, shown, GGO_NATIVE, &metrics, size, bytes.data(), &identity) == GDI_ERROR)
            return;
        glyph = std::make_unique<QmGlyph>();
        AddContours(*glyph, bytes, scale);
        // The right edge of the black box, measured from the origin: a box of 600 that begins at
        // 100 gives 700 before scaling.
        glyph->width = (static_cast<double>(metrics.gmBlackBoxX) + metrics.gmptGlyphOrigin.x) / scale;
        glyph->advance = std::abs(metrics.gmCellIncX) / scale;
    });
    return glyph;
}

QmOutlineCtx::QmOutlineCtx(std::u16string_view face) : face(face), cap_height(0) {
    if (const auto letter = ReadOutline(u'I', 1))
        for (const CGePoint& p : letter->points) cap_height = std::max(cap_height, p.y);
    // Keeps MakeGlyph from dividing by 0 when the face has no usable I.
    if (cap_height <= 0) cap_height = OutlineHeight;
}

std::unique_ptr<QmGlyph> QmOutlineCtx::MakeGlyph(char16_t code) const { return ReadOutline(code, cap_height); }
