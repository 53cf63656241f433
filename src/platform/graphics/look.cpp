/*
 * Measures and draws the parts that controls are made of: texts, boxes, marks, arrows and
 * pictures. Shapes are built as outlines of points and all end in FillOutlines, which shifts them
 * by the origin of the context and fills them smoothly in one colour. Texts go through DrawTextW,
 * and those to be measured use a Ruler, a screen context that lives only as long as the question.
 * Unless a font is given, measuring uses the one set by SetFont, while DrawLine uses whatever the
 * context has selected.
 */
#include "platform/graphics/look.h"

#include "platform/graphics/gdi.h"
#include "platform/graphics/text_draw.h"

#include <cmath>
#include <numbers>

namespace {

// Null stands for the stock font. The handle is only kept here, never deleted, so it has to
// outlive its use.
HGDIOBJ chosen_font = nullptr;

/// Measures texts in a font.
class Ruler {
public:
    explicit Ruler(HGDIOBJ font) : dc(CreateScreenDC()) { SelectObject(dc, font ? font : Look::GetFont()); }
    ~Ruler() { DeleteDC(dc); }
    Ruler(const Ruler&) = delete;

    const HDC dc;

    int GetWidth(std::u16string_view line) const {
        SIZE size{};
        GetTextExtentPoint32W(dc, line.data(), static_cast<int>(line.size()), &size);
        return size.cx;
    }
};

std::vector<Vector> RoundRect(const RECT& rect, double inset, double radius) {
    const double left = rect.left + inset, top = rect.top + inset, right = rect.right - inset,
                 bottom = rect.bottom - inset;
    // The lower limit matters to DrawBox, whose inner radius falls below 0 when the line is
    // thicker than the corner is round. The upper one keeps the arcs from overlapping.
    radius = std::clamp(radius, 0.0, std::min(right - left, bottom - top) / 2);
    const Vector centers[] = {{right - radius, bottom - radius},
                              {left + radius, bottom - radius},
                              {left + radius, top + radius},
                              {right - radius, top + radius}};
    constexpr int steps = 8;
    std::vector<Vector> points;
    for (int corner = 0; corner < 4; ++corner)
        for (int i = 0; i <= steps; ++i) {
            // Each corner covers a quarter turn in the order of the centers. As y grows downwards,
            // angle 0 points right and a quarter turn points down, so the outline runs clockwise
            // on the screen. The straight sides arise between the end of one arc and the start of
            // the next.
            const double angle = (corner + double(i) / steps) * std::numbers::pi / 2;
            points.push_back(
                {centers[corner].x + radius * std::cos(angle), centers[corner].y + radius * std::sin(angle)});
        }
    return points;
}

// Takes the outlines by value because it moves their points. They are filled together, so that one
// can be a hole in another.
void FillOutlines(HDC handle, std::vector<std::vector<Vector>> outlines, COLORREF color) {
    const DeviceContext* const dc = FindContext(handle);
    if (!dc) return;
    for (auto& outline : outlines)
        for (Vector& point : outline) point = {point.x + dc->origin.x, point.y + dc->origin.y};
    FillSmooth(*dc, outlines, GetPixelOf(color));
}

}  // namespace

namespace Look {

HGDIOBJ GetFont() { return chosen_font ? chosen_font : GetStockObject(DEFAULT_GUI_FONT); }

void SetFont(HGDIOBJ font) { chosen_font = font; }

int GetLineHeight() { return Measure(u"").cy; }

// A negative width means no wrapping; otherwise lines break between words. An ampersand is
// measured as a plain character.
SIZE Measure(std::u16string_view text, int width, HGDIOBJ font) {
    const Ruler ruler(font);
    RECT rect{0, 0, std::max(width, 0), 0};
    DrawTextW(ruler.dc, text.data() ? text.data() : u"", static_cast<int>(text.size()), &rect,
              DT_CALCRECT | DT_NOPREFIX | (width < 0 ? 0 : DT_WORDBREAK));
    return {rect.right, rect.bottom};
}

size_t Fit(std::u16string_view line, int width, HGDIOBJ font) {
    const Ruler ruler(font);
    // No letter is narrower than a pixel.
    size_t least = 0, most = std::min(line.size(), static_cast<size_t>(std::max(width, 0)));
    while (least < most) {
        // The first `least` characters are known to fit, and no more than `most` can. Rounding up
        // is needed for the search to end: between 3 and 4 it tries 4, where rounding down would
        // try 3 forever.
        const size_t middle = (least + most + 1) / 2;
        if (ruler.GetWidth(line.substr(0, middle)) <= width)
            least = middle;
        else
            most = middle - 1;
    }
    return least;
}

void Fill(HDC dc, const RECT& rect, COLORREF color) {
    const HGDIOBJ brush = CreateSolidBrush(color);
    FillRect(dc, &rect, brush);
    DeleteObject(brush);
}

void DrawBox(HDC dc, const RECT& rect, COLORREF fill, COLORREF line, int thickness, double radius) {
    // The whole box is filled in the line's colour first and the inside is laid over it, so what
    // remains visible is the border. The inner radius is smaller by the thickness, which keeps the
    // border even round the corners.
    FillOutlines(dc, {RoundRect(rect, 0, radius)}, line);
    if (fill != line) FillOutlines(dc, {RoundRect(rect, thickness, radius - thickness)}, fill);
}

void DrawFrame(HDC dc, const RECT& rect, COLORREF line) {
    std::vector<Vector> inside = RoundRect(rect, 1, Corner - 1);
    // Turning the other way, it is a hole.
    std::reverse(inside.begin(), inside.end());
    // Both go into one filling, so what is already drawn inside the frame stays.
    FillOutlines(dc, {RoundRect(rect, 0, Corner), std::move(inside)}, line);
}

void DrawShape(HDC dc, POINT at, const std::vector<ShapePoint>& outline, COLORREF color) {
    std::vector<Vector> points;
    for (const ShapePoint& point : outline) points.push_back({at.x + point.x, at.y + point.y});
    FillOutlines(dc, {std::move(points)}, color);
}

void DrawCheckMark(HDC dc, const RECT& rect, COLORREF color) {
    // Drawn for 13 pixels.
    const double size = std::min(GetWidth(rect), GetHeight(rect)) / 13.0;
    std::vector<ShapePoint> points = {{2.3, 6.6}, {3.6, 5.3}, {5.5, 7.2}, {9.6, 3.1}, {10.9, 4.4}, {5.5, 9.8}};
    for (ShapePoint& point : points) point = {point.x * size, point.y * size};
    DrawShape(dc, {rect.left, rect.top}, points, color);
}

void DrawArrow(HDC dc, const RECT& rect, Arrow direction, COLORREF color) {
    // The half of a square that stands on its corner.
    constexpr double along = 2, across = 4;
    const bool upright = direction == Arrow::Up || direction == Arrow::Down;
    const double sign = direction == Arrow::Down || direction == Arrow::Right ? 1 : -1;
    const double x = GetWidth(rect) / 2.0, y = GetHeight(rect) / 2.0;
    // It points down, 8 wide and 4 high, around the middle of the rectangle. A sign of -1 turns it
    // over, and for left and right the axes change places: the tip (0, 2) lands 2 to the right of
    // the middle for Right.
    std::vector<ShapePoint> points = {{-across, -along}, {across, -along}, {0, along}};
    for (ShapePoint& point : points)
        point = upright ? ShapePoint{x + point.x, y + sign * point.y} : ShapePoint{x + sign * point.y, y + point.x};
    DrawShape(dc, {rect.left, rect.top}, points, color);
}

void DrawPicture(HDC dc, const RECT& rect, HGDIOBJ bitmap, bool enabled) {
    const BitmapPixels picture = GetBitmapPixels(bitmap);
    if (!picture.pixels) return;
    const int left = rect.left + (GetWidth(rect) - picture.width) / 2,
              top = rect.top + (GetHeight(rect) - picture.height) / 2;
    // The colour of the top left pixel counts as transparent wherever it appears in the picture.
    const uint32_t free = *picture.pixels;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const uint32_t pixel = picture.pixels[y * picture.stride + x];
            if (pixel == free) continue;
            // Half as strong, where it can't be used.
            const uint32_t shown = enabled ? pixel : (pixel >> 1 & 0x7F7F7F) + (GetPixelOf(Face) >> 1 & 0x7F7F7F);
            // Red and blue change places between a pixel and a COLORREF, and the same swap leads
            // back.
            SetPixelV(dc, left + x, top + y, GetPixelOf(shown));
        }
}

void DrawLine(HDC dc, const RECT& rect, std::u16string_view text, COLORREF color, UINT format) {
    std::u16string shown(text.substr(0, text.find_first_of(u"\r\n")));
    const auto fits = [&] {
        SIZE size{};
        GetTextExtentPoint32W(dc, shown.data(), static_cast<int>(shown.size()), &size);
        return size.cx <= GetWidth(rect);
    };
    if (!fits()) {
        // The longest beginning that leaves room for the ellipsis.
        size_t least = 0, most = shown.size();
        while (least < most) {
            const size_t middle = (least + most + 1) / 2;
            shown = std::u16string(text.substr(0, middle)) + u'\u2026';
            if (fits())
                least = middle;
            else
                most = middle - 1;
        }
        // Built anew, because the last try of the search may have been one that was too wide. If
        // nothing fits, the ellipsis stands alone.
        shown = std::u16string(text.substr(0, least)) + u'\u2026';
    }
    SetTextColor(dc, color);
    SetBkMode(dc, TRANSPARENT);
    RECT place = rect;
    DrawTextW(dc, shown.data(), static_cast<int>(shown.size()), &place,
              format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

}  // namespace Look
