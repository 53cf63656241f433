/*
 * Shows text in two ways: CDispText hands a string to GDI, CDispChar draws one letter from its own
 * outlines or strokes. CDispTStyle measures a font once and derives font sizes and text widths
 * from that, with which the constructor of CDispText lays out its anchor and box. Texts sized in
 * pixels keep both relative to the insertion point, and GetBox turns the box into drawing units
 * for the view at hand. CDispText::Draw sets neither font nor alignment, so its caller has to
 * select those of MakeFont and GetAlign beforehand.
 */
#include "display/text.h"

#include "display/canvas.h"
#include "geometry/vertices.h"
#include "platform/graphics/device.h"
#include "platform/graphics/gdi.h"

/// Calls `measure(dc)` with a font on a device context that shows nothing.
template <class Measure>
static void MeasureWith(HGDIOBJ font, Measure measure) {
    // Takes over the font and deletes it. The device context goes first, since a font must not be
    // deleted while it is selected into one.
    const HDC dc = CreateScreenDC();
    SelectObject(dc, font);
    measure(dc);
    DeleteDC(dc);
    DeleteObject(font);
}

// GDI takes a negative height as that of the letters without the leading above them, and a width
// of 0 as the font's own. Escapement and orientation are the same angle, so the letters stand
// upright on a turned base line.
static HGDIOBJ MakeFontOf(const DispTextLooks& looks, int height, int width, int escapement) {
    return CreateFontW(-height, width, escapement, escapement, looks.bold ? FW_BOLD : FW_NORMAL, looks.italic,
                       looks.underline, looks.strike_out, DEFAULT_CHARSET, 0, 0, 0, 0, looks.face.c_str());
}

CDispTStyle::CDispTStyle(const DispTextLooks& looks) : looks(looks) {
    constexpr int size = 1000;
    MeasureWith(MakeFontOf(looks, size, 0, 0), [&](HDC dc) {
        TEXTMETRICW metrics{};
        if (GetTextMetricsW(dc, &metrics)) average_width = static_cast<double>(metrics.tmAveCharWidth) / size;
        const MAT2 identity{{0, 1}, {0, 0}, {0, 0}, {0, 1}};
        GLYPHMETRICS letter{};
        if (GetGlyphOutlineW(dc, u'I', GGO_METRICS, &letter, 0, nullptr, &identity) != GDI_ERROR && letter.gmBlackBoxY)
            cap_ratio = static_cast<double>(letter.gmBlackBoxY) / size;
    });
}

int CDispTStyle::GetFontHeight(double pixels) const {
    constexpr double most = 1 << 24;
    // With a cap_ratio of 0.8, capitals of 20 pixels need a font height of 25. The upper limit is
    // applied before the cast, which a larger number could overflow; the lower one is there
    // because GDI takes 0 as a default height.
    return std::max(static_cast<int>(std::min((looks.in_pixels ? looks.height : pixels) / cap_ratio + 0.5, most)), 1);
}

HGDIOBJ CDispTStyle::MakeFont(double pixels, double view_angle) const {
    const int height = GetFontHeight(pixels);
    // A height of 25, an average width of 0.4 and a factor of 1.2 give 12 pixels. GetWidth has to
    // use the same formula, or boxes would not fit the drawn text.
    const int width = looks.width_factor > 0 ? static_cast<int>(height * average_width * looks.width_factor + 0.5) : 0;
    // GDI counts in tenths of a degree: a text at 45 degrees in a view turned by 30 gets 150.
    return MakeFontOf(looks, height, width, static_cast<int>(std::fmod(looks.angle - view_angle, 360) * 10 + 0.5));
}

double CDispTStyle::GetWidth(std::u16string_view text) const {
    constexpr double pixels = 200;
    const int height = GetFontHeight(pixels);
    const int width = looks.width_factor > 0 ? static_cast<int>(height * average_width * looks.width_factor + 0.5) : 0;
    SIZE size{};
    MeasureWith(MakeFontOf(looks, height, width, 0),
                [&](HDC dc) { GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size); });
    // Scales from the measured capitals to those wanted. With a cap_ratio of 0.8 the font height
    // is 250; a text 400 pixels wide then comes to 400 / 0.8 / 250 = 2 times the height of its
    // capitals, or 10 for a height of 5. Texts in pixels were measured at their real size.
    return looks.in_pixels ? size.cx : size.cx / cap_ratio / height * looks.height;
}

/* Lines of text. */

CDispText::CDispText(CDispDbEnt* entity, CDispArena& arena, std::u16string_view characters, const CGePoint& at,
                     int alignment, const CDispTStyle& style, POINT offset)
    : CDispObj(DispText, entity), style(style), insertion(at) {
    // Something has to be there to be picked.
    if (characters.empty()) characters = u" ";
    // The characters are copied into the arena, but the style is only referred to and has to
    // outlive the text.
    char16_t* const copy = arena.MakeArray<char16_t>(characters.size());
    std::copy(characters.begin(), characters.end(), copy);
    text = {copy, characters.size()};

    if (alignment < 0 || alignment > 8) alignment = 0;
    static constexpr UINT across[] = {TA_LEFT, TA_CENTER, TA_RIGHT};
    text_align = across[alignment % 3] | TA_BASELINE;
    const double width = style.GetWidth(characters), height = style.looks.height;
    // Alignment 4 with a width of 10 and a height of 4 gives 5 and 2: the box reaches from 5 left
    // of the point to 5 right, and from 2 below to 2 above. The anchor moves down only, as
    // TA_CENTER and TA_RIGHT make GDI do the shift sideways.
    const double left = width * (alignment % 3) / 2, below = height * (alignment / 3) / 2;
    const CGePoint from = style.looks.in_pixels ? CGePoint() : insertion;
    const CGePoint base = style.looks.in_pixels ? CGePoint(offset.x, offset.y) : insertion;
    anchor = {base.x, base.y - below};
    CGeRect(base.x - left, base.y - below, base.x - left + width, base.y - below + height).GetCorners(corners);
    if (style.looks.angle == 0) return;
    const double angle = style.looks.angle * 0.0174532925199433;
    // Texts in pixels turn around the insertion point too, so their offset turns with them.
    GeRotatePoint(from, anchor, angle);
    for (CGePoint& corner : corners) GeRotatePoint(from, corner, angle);
}

static CGeRect GetBoxAround(const CGePoint (&corners)[4]) {
    CGeRect box(corners[0], corners[1]);
    box.AddPoint(corners[2]);
    box.AddPoint(corners[3]);
    return box;
}

void CDispText::CalcExtents() {
    // How much of the drawing a text in pixels covers changes with the zoom, so only its insertion
    // point counts here.
    SetExtents(style.looks.in_pixels ? CGeRect(insertion, insertion) : GetBoxAround(corners));
    size = extents.GetHeight();
}

/// So many pixels to the right and up.
static POINT MovePixel(POINT at, const CGePoint& way) {
    // Pixels count downwards: from (100, 50), a way of (3, 4) leads to (103, 46).
    return {at.x + CDispTransform::CutFraction(way.x), at.y - CDispTransform::CutFraction(way.y)};
}

void CDispText::GetBox(const CDispTransform& picture, CGePoint (&box)[4]) const {
    std::copy(corners, corners + 4, box);
    if (!style.looks.in_pixels) return;
    const POINT at = picture.ToPixel(insertion);
    for (CGePoint& p : box) p = picture.ToWorld(MovePixel(at, p));
}

void CDispText::Draw(const CDispCanvas& canvas) const {
    const DispPass pass = canvas.pass;
    POINT at = canvas.ToPixel(style.looks.in_pixels ? insertion : anchor);
    if (style.looks.in_pixels) at = MovePixel(at, anchor);
    // Only while panning: a height of 2 at 0.5 units per pixel makes 4 pixels, and with
    // pan_glyph_boxes at 6 just the box is drawn.
    const bool too_small = canvas.IsPanning() && !style.looks.in_pixels &&
                           style.looks.height / canvas.GetUnitsPerPixel() < canvas.settings.pan_glyph_boxes;
    if (!too_small && (pass == DispPass::Normal || pass == DispPass::Highlight))
        TextOutW(canvas.dc, at.x, at.y, text.data(), static_cast<int>(text.size()));
    // A highlighted text gets its box in addition to its letters; the passes that put out no
    // letters show the box alone.
    if (!too_small && pass == DispPass::Normal) return;
    CGePoint box[4];
    GetBox(canvas.view, box);
    canvas.DrawPolyline(box, 4, true);
}

bool CDispText::AnyLine(const CGeRect&, const CDispTransform& picture, const LineTest& test) const {
    CGePoint cell[4];
    GetBox(picture, cell);
    return DispAnySide(cell, test);
}

bool CDispText::HitRect(const CGeRect& box, const CDispTransform& picture) const {
    CGePoint cell[4];
    GetBox(picture, cell);
    CGeVertexList outline;
    outline.SetPoints(cell, 4, true);
    // A rectangle wholly within the text crosses none of its sides, but its centre lies inside.
    return outline.CrossesRect(box) || outline.ClassifyPoint(box.GetCenter());
}

static bool AreInside(const CGeVertexList& polygon, std::span<const CGePoint> points) {
    return std::all_of(points.begin(), points.end(), [&](const CGePoint& p) { return polygon.ClassifyPoint(p); });
}

bool CDispText::InsideRegion(const CGeVertexList& polygon) const {
    return style.looks.in_pixels ? polygon.ClassifyPoint(insertion) : AreInside(polygon, corners);
}

/* Letters as outlines. */

CDispChar::CDispChar(CDispDbEnt* entity, CDispArena& arena, uint32_t point_count, uint32_t part_count,
                     double letter_size, bool filled)
    : CDispObj(DispChar, entity), parts(arena, point_count, part_count), filled(filled) {
    size = letter_size;
}

void CDispChar::SetCorner(uint32_t index, const CGePoint& point) {
    if (index > 3) return;
    corners[index] = point;
    // The extents are made here, as CalcExtents does nothing for letters. Corner 3 therefore has
    // to be set last, and again after a change to another corner.
    if (index == 3) extents = GetBoxAround(corners);
}

void CDispChar::SetPoints(const CGePoint* all, const uint32_t* sizes, const CGePoint (*cell)[4]) {
    parts.Set(all, sizes);
    for (uint32_t i = 0; cell && i < 4; ++i) SetCorner(i, (*cell)[i]);
}

/// A line that ends on the pixel where it begins would draw nothing, and an umlaut would lose its dots.
static bool IsDot(std::span<const CGePoint> part, const CDispCanvas& canvas) {
    if (part.size() < 2) return false;
    const POINT first = canvas.ToPixel(part[0]);
    return std::all_of(part.begin() + 1, part.end(), [&](const CGePoint& p) {
        const POINT at = canvas.ToPixel(p);
        return at.x == first.x && at.y == first.y;
    });
}

void CDispChar::Draw(const CDispCanvas& canvas) const {
    const double pixels = size / canvas.GetUnitsPerPixel();
    const DispDrawSettings& settings = canvas.settings;
    const bool panning = canvas.IsPanning();
    if (pixels < settings.glyph_box_size || (panning && pixels < settings.pan_glyph_boxes))
        return canvas.DrawPolyline(corners, 4, true);

    // Letters go from cell to outline to filled area as they grow. With glyph_box_size at 4 and
    // glyph_fill_size at 8, a letter of 6 pixels is drawn as outlines.
    const bool fills = filled && pixels >= settings.glyph_fill_size &&
                       (canvas.pass == DispPass::Normal || canvas.pass == DispPass::Highlight) &&
                       (!panning || settings.pan_glyph_fills);
    // All outlines go into one path: filled one by one, the inner ones would be painted over as
    // well.
    if (fills) BeginPath(canvas.dc);
    parts.ForEach([&](std::span<const CGePoint> part) {
        if (fills)
            canvas.AddToPath(part.data(), part.size());
        else if (IsDot(part, canvas))
            canvas.DrawDot(part[0]);
        else
            canvas.DrawPolyline(part.data(), part.size(), filled);
        return true;
    });
    if (fills) canvas.PaintPath(false);
}

bool CDispChar::AnyLine(const CGeRect&, const CDispTransform&, const LineTest& test) const {
    bool hit = false;
    parts.ForEach([&](std::span<const CGePoint> part) {
        for (size_t i = 1; i < part.size() && !hit; ++i) hit = test({part[i - 1], part[i]});
        // Outlines close themselves.
        if (filled && part.size() > 2) hit = hit || test({part.back(), part.front()});
        // A part of fewer than two points ends the search, even if others follow.
        return !hit && part.size() > 1;
    });
    return hit;
}

// The corners of the cell decide, not the outlines.
bool CDispChar::InsideRegion(const CGeVertexList& polygon) const { return AreInside(polygon, corners); }
