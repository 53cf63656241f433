/*
 * Lays out one line of text from the glyphs of its style's font, draws it and edits it. `Update`
 * expands the codes and measures the line; from this it finds the start and end for a text with
 * one point, or the angle and the fitting height or width factor for a text between two. Drawing,
 * exploding and listing strokes all go through `ForEachLetter`, which steps along the base line
 * from `start`. They depend on a current layout, so `Explode` and `ForEachStroke` bring it up to
 * date first, while edits mark it as stale.
 */
#include "text/text.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/view.h"
#include "foundation/stream.h"
#include "text/letters.h"

#include <algorithm>
#include <cmath>

/// As files keep them.
enum { FileBackward = 2, FileUpsideDown = 4 };

void QmDbText::TakeStyle() {
    if (!style) return;
    QmDbTextLine::TakeStyle();
    // A style's angle beyond 70 degrees to either side is passed over and the text keeps its own.
    // `SetOblique` has the same limit.
    if (std::fabs(style->oblique) <= TxtMaxOblique) oblique = style->oblique;
    backward = style->flags & StyBackward;
    upside_down = style->flags & StyUpsideDown;
}

/* In files. */

void QmDbText::WriteAlignment(CKwStream& stream) const {
    // The alignment has to come first, for the reader learns from it whether a fit point follows.
    // A text with one point does not save `second`, since `Update` works it out again.
    stream.WriteInt1("Alignment", static_cast<uint8_t>(alignment));
    if (IsBetweenPoints()) {
        stream.WriteFloat8("Fit point X", second.x);
        stream.WriteFloat8("Fit point Y", second.y);
    }
    // Both flags share one byte: a text that is backward and upside down writes 6.
    stream.WriteInt1("Generation flags", (backward ? FileBackward : 0) | (upside_down ? FileUpsideDown : 0));
}

void QmDbText::ReadAlignment(CKwStream& stream) {
    alignment = static_cast<int8_t>(stream.ReadInt1());
    // Tests the alignment read just before. The code is taken as it comes; `PlaceAtPosition`
    // treats one that is no alignment as left.
    if (IsBetweenPoints()) {
        stream.ReadFloat8(second.x);
        stream.ReadFloat8(second.y);
    }
    const uint8_t file_flags = stream.ReadInt1();
    backward = file_flags & FileBackward;
    upside_down = file_flags & FileUpsideDown;
}

bool QmDbText::SaveData(CKwStream& stream) const {
    WritePlacing(stream);
    stream.WriteFloat8("Obliquing angle", oblique);
    stream.WriteFloat8("Char space", char_spacing);
    WriteAlignment(stream);
    stream.WriteText("Text string (Unicode)", text);
    return !stream.HasError();
}

bool QmDbText::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    ReadStyle(stream);
    // Older files hold three more numbers here. Unless they are skipped, every later field is read
    // from the wrong place.
    if (version < 41) stream.SkipReals(3);
    ReadPlacing(stream);
    stream.ReadFloat8(oblique);
    // Files before 35 have no spacing, so the member keeps the value it has.
    if (version >= 35) stream.ReadFloat8(char_spacing);
    ReadAlignment(stream);
    StoreText(stream.ReadText());
    // Set directly and not through `Edited`, so that loading marks the layout as stale without
    // calling `Reshaped`.
    flags |= EntNeedsUpdate;
    return !stream.HasError();
}

/* Layout. */

double QmDbText::Measure(std::u16string_view shown, double letter_height, double factor) const {
    // `at` is where the next letter begins, `end` the right edge of the last one. Two letters of
    // width 0.6 and advance 0.8 with a spacing of 0.1 give `end` 1.5 and `at` 1.8; at height 2 and
    // factor 1 that is 3 for a text and 3.6 for an attribute. Style and font must exist, which
    // `Update` has checked.
    double at = 0, end = 0;
    for (const char16_t c : shown) {
        const QmGlyph& glyph = style->font->GetShape(c);
        end = at + glyph.width;
        at += glyph.advance + char_spacing;
    }
    // An attribute ends where another letter would begin.
    return (kind == EntAttrib ? at : end) * letter_height * factor;
}

/// What would make it endless or nothing is left as it was.
void QmDbText::FitBetweenPoints(std::u16string_view shown) {
    width = GeDistance(position, second);
    // With both points in one place there is no direction and no length to fill. Written this way,
    // the test also catches a width that is not a number.
    if (!(width > 0)) return;
    rotation = GeAngleOfLine(position, second);
    const bool aligned = alignment == AlignAligned;
    // Length grows in proportion to height and to width factor, so the line is measured with the
    // wanted one at 1, and the quotient is the answer. With points 10 apart, an aligned text that
    // measures 4 at height 1 gets height 2.5; a fitted one that measures 8 at factor 1 gets factor
    // 1.25.
    const double measure = aligned ? Measure(shown, 1, GetShownWidthFactor()) : Measure(shown, GetShownHeight(), 1);
    const double fitting = width / measure;
    // An empty text measures 0, and the quotient is infinite. It is dropped here, and the old
    // height or factor stays.
    if (measure > 0 && std::isfinite(fitting)) (aligned ? height : width_factor) = fitting;
}

void QmDbText::PlaceAtPosition() {
    const int place = IsBetweenPoints() || !DbIsAlignment(alignment) ? int{AlignLeft} : alignment;
    // The code splits into a column, `place % 3`, and a row, `place / 3`. Code 4 is column 1 and
    // row 1: with width 10 and height 2 the start lies 5 to the left of the position and 1 below
    // it.
    const double left = width * (place % 3) / 2, down = GetShownHeight() * (place / 3) / 2;
    // Backward letters run to the left of the start and upside-down ones hang below it, so the
    // offset changes its side with each flag.
    start = {position.x + (backward ? left : -left), position.y + (upside_down ? down : -down)};
    // The offset was worked out for an upright line, so it is turned about the position
    // afterwards. The end follows from the turned start.
    if (rotation != 0) GeRotatePoint(position, start, rotation);
    second = GePolarPoint(start, rotation, width);
}

void QmDbText::Update() {
    // Comes before the returns: a text without a font still gets a start, and for one between
    // points this is the only place in the layout that sets it.
    start = position;
    if (!style || !style->font) return;
    const std::u16string shown = GetShownText();
    if (IsBetweenPoints()) return FitBetweenPoints(shown);
    width = Measure(shown, GetShownHeight(), GetShownWidthFactor());
    PlaceAtPosition();
}

QmTextPlacement QmDbText::GetPlacement() const {
    QmTextPlacement placement;
    placement.origin = start;
    placement.height = GetShownHeight();
    placement.width_factor = GetShownWidthFactor();
    placement.rotation = rotation;
    // Height and width factor have getters that fall back on the style; for the obliquing angle
    // this is done here.
    placement.oblique = oblique == 0 && style ? style->oblique : oblique;
    placement.upside_down = upside_down;
    placement.backward = backward;
    placement.spacing = char_spacing;
    return placement;
}

/// Calls `visit(font, glyph, map)` for each letter but blanks; `map` carries points of the glyph into the block.
template <class Visit>
void QmDbText::ForEachLetter(std::u16string_view shown, Visit visit) const {
    const QmTextPlacement placement = GetPlacement();
    const QmTextAxes axes = placement.GetAxes();
    QmFont* const font = style ? style->font : nullptr;
    CGePoint at = placement.origin;
    for (const char16_t c : shown) {
        const QmGlyph& glyph = font ? font->GetShape(c) : QmGlyph::GetDefaultBox();
        // `map` holds its own copy of `at`, which moves on with the next letter, but only a
        // reference to `axes`. It must not be kept after `visit` returns.
        if (c != u' ') visit(font, glyph, [&axes, at](const CGePoint& p) { return axes.Map(at, p); });
        // Blanks are not visited but move the pen like any other letter. The step goes through the
        // axes, so it follows the text's rotation and mirroring.
        at = axes.Map(at, {glyph.advance + char_spacing, 0});
    }
}

void QmDbText::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    // Without a letter there would be nothing to pick.
    const std::u16string shown = GetShownText();
    // True of an empty text as well as of one made up of blanks.
    if (shown.find_first_not_of(u' ') == shown.npos) {
        view.list.AddDot(this, GeTransformedPoint(chain, position));
        return;
    }
    const int quality = TxtGetQuality(preview);
    const double size = GetShownHeight() * TxtGetScale(chain);
    ForEachLetter(shown, [&](const QmFont* font, const QmGlyph& glyph, auto map) {
        // The order matters: `map` carries a point of the glyph into the block, and then the chain
        // of inserts carries it on from there.
        TxtShowLetter(*this, view.list, font, glyph, quality, size,
                      [&](const CGePoint& p) { return GeTransformedPoint(chain, map(p)); });
    });
}

bool QmDbText::Explode(std::vector<QmDbEntity*>& made) {
    UpdateIfNeeded();
    // `made` may already hold entities of others. Only what is added after this mark is reported
    // below and counts for the answer, so a text of blanks answers false.
    const size_t before = made.size();
    ForEachLetter(GetShownText(), [&](const QmFont* font, const QmGlyph& glyph, auto map) {
        TxtExplodeLetter(*this, font, glyph, made, map);
    });
    TxtTellOfLetters(std::span(made).subspan(before));
    return made.size() > before;
}

void QmDbText::ForEachStroke(const std::function<void(std::span<const CGePoint>, bool)>& visit) {
    UpdateIfNeeded();
    std::vector<CGePoint> points;
    ForEachLetter(GetShownText(), [&](const QmFont* font, const QmGlyph& glyph, auto map) {
        const auto [outline, sizes] = glyph.GetOutline(TxtGetQuality(false));
        // The buffer is used again for the next letter, so the spans given to `visit` hold only
        // during the call.
        points.resize(outline.size());
        std::transform(outline.begin(), outline.end(), points.begin(), map);
        std::span<const CGePoint> rest = points;
        for (const uint32_t size : sizes) {
            // The strokes of a glyph lie one behind the other in `points`: sizes 4 and 3 give
            // points 0 to 3 and then 4 to 6. The minimum keeps `first` within what is left.
            const size_t count = std::min<size_t>(size, rest.size());
            visit(rest.first(count), (font && font->filled) || !glyph.pens.empty());
            rest = rest.subspan(count);
        }
    });
}

/* Edits. */

void QmDbText::MovePosition(const CGePoint& to) {
    // Needs the old position, so it has to come before the assignment. The start moves along
    // without a new layout.
    start = start + (to - position);
    position = to;
}

void QmDbText::SetSecondPoint(const CGePoint& point) {
    // Lasting only for a text between points; for the others the next layout replaces it with the
    // end of the base line.
    second = point;
    Edited(GetIds().second);
}

bool QmDbText::SetHeight(double value) {
    // Also refuses what is not a number. 0 is allowed and stands for the style's height.
    if (!(value >= 0)) return false;
    height = value;
    Edited(GetIds().height);
    return true;
}

bool QmDbText::SetOblique(double angle) {
    if (!(std::fabs(angle) <= TxtMaxOblique)) return false;
    oblique = angle;
    Edited(GetIds().oblique);
    return true;
}

bool QmDbText::SetCharSpace(double value) {
    if (!(0 <= value && value <= 3)) return false;
    char_spacing = value;
    // `QmTextIds` has no field for the spacing, so the number stands here. It must agree with the
    // row in `GetProps`.
    Edited(3415);
    return true;
}

void QmDbText::SetBackward(bool on) {
    backward = on;
    Edited(GetIds().backward);
}

void QmDbText::SetUpsideDown(bool on) {
    upside_down = on;
    Edited(GetIds().upside_down);
}

bool QmDbText::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 1) return false;
    // Grip 1 is the second point of a text between points. Otherwise it sits at the position, like
    // grip 0, and turns the text.
    const bool turns = index == 1 && !IsBetweenPoints();
    grip.Set(index == 1 && !turns ? second : position, turns);
    if (turns) grip.angle = rotation;
    return true;
}

bool QmDbText::PutGrip(int index, const CGePoint& point, double angle, bool) {
    if (index < 0 || index > 1) return false;
    if (index == 0)
        SetPosition(point);
    else if (IsBetweenPoints())
        SetSecondPoint(point);
    else
        SetAngle(angle);
    // Laid out at once, since start, end and width follow from what the grip has changed.
    Update();
    return true;
}

void QmDbText::Move(const CGePoint& by) {
    MovePosition(position + by);
    // A text between points is laid out from both, so moving just the position would stretch it.
    second = second + by;
    Edited();
}

void QmDbText::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    position.Scale(base, sx, sy);
    second.Scale(base, sx, sy);
    // Uses the shown height, because a stored 0 times any factor would remain 0 and the text would
    // not grow. With a style height of 2.5 and a factor of 2 it becomes 5 and no longer follows
    // the style.
    height = std::fabs(sy) * GetShownHeight();
    // A negative factor mirrors. Between two points, letters never run backward.
    const bool mirrors = (sx < 0) != (sy < 0);
    // With -1 and 1 as factors, a text with one point turns backward and its angle changes sign.
    // With -1 and -1 it gets both flags and keeps its angle, while between points no flag changes:
    // the scaled points already turn the line around.
    if (IsBetweenPoints() ? mirrors : sy < 0) upside_down = !upside_down;
    if (!IsBetweenPoints() && sx < 0) backward = !backward;
    if (mirrors) rotation = GeNormalizeAngle(-rotation);
    Edited();
}

void QmDbText::Rotate(const CGePoint& center, double angle) {
    position.Rotate(center, angle);
    second.Rotate(center, angle);
    rotation = GeNormalizeAngle(rotation + angle);
    Edited();
}

void QmDbText::Mirror(const CGePoint& a, const CGePoint& b) {
    // A mirrored angle plus letters turned upside down make the mirror image, so `backward` is
    // left alone. Across a vertical line, angle 0 becomes 180 degrees. `SetUpsideDown` also ends
    // the edit, which is why it comes last.
    rotation = GeMirrorAngle(a, b, rotation);
    position.Mirror(a, b);
    second.Mirror(a, b);
    SetUpsideDown(!upside_down);
}

/* Properties. */

const QmTextIds& QmDbText::GetIds() const {
    // The numbers must agree with the rows of `GetProps`. 3423 and 3424 stand for a whole point
    // and have no row; `label` stays 0, as this kind has none.
    static constexpr QmTextIds ids{.style = 3401,
                                   .text = 3402,
                                   .align = 3405,
                                   .position = 3423,
                                   .x = 3406,
                                   .y = 3407,
                                   .height = 3411,
                                   .width_factor = 3412,
                                   .angle = 3413,
                                   .second = 3424,
                                   .oblique = 3414,
                                   .upside_down = 3421,
                                   .backward = 3422};
    return ids;
}

const QmPropTable<QmDbEntity>& QmDbText::GetProps() const {
    using T = QmDbText;
    const auto is = [](int code) { return [=](auto& text) { return text.alignment == code; }; };
    const auto has_one_point = [](auto& text) { return !text.IsBetweenPoints(); };
    // Built on the first call and shared by all texts, so the conditions get the text as an
    // argument. Changing the alignment rebuilds the rows because it decides which are empty,
    // locked or grey.
    static const QmProps<T> props(
        u"PROP_TEXT",
        {
            {3402, AsLongText, u"PROP_TEXT_TEXT", &T::text, &T::SetText},
            {3401, AsTextStyle, u"PROP_TEXT_STYLE", &T::style, &T::SetStyle},
            {3406, AsLength, u"PROP_TEXT_X", [](auto& text) { return text.position.x; }, &T::SetPositionX},
            {3407, AsLength, u"PROP_TEXT_Y", [](auto& text) { return text.position.y; }, &T::SetPositionY},
            PropZ(),
            {3405, AsTextAlign, u"PROP_TEXT_ALIGN", [](auto& text) { return int32_t{text.alignment}; }, &T::SetAlign,
             PropRebuildsRows},
            {3419, AsLength, u"PROP_TEXT_ADX", [](auto& text) { return text.second.x; }, &T::SetSecondPointX,
             EmptyIf(has_one_point)},
            {3420, AsLength, u"PROP_TEXT_ADY", [](auto& text) { return text.second.y; }, &T::SetSecondPointY,
             EmptyIf(has_one_point)},
            // What follows from two points cannot be changed.
            {3411, AsStyledLength, u"PROP_TEXT_H", &T::height, &T::SetHeight, LockedIf(is(AlignAligned))},
            {3412, AsStyledLength, u"PROP_TEXT_W", &T::width_factor, &T::SetWidthFactor, LockedIf(is(AlignFit))},
            {3413, AsTurn, u"PROP_TEXT_ANGLE", &T::rotation, &T::SetAngle, LockedIf(&T::IsBetweenPoints)},
            {3414, AsOblique, u"PROP_TEXT_OBL", &T::oblique, &T::SetOblique},
            {3421, AsYesNo, u"PROP_TEXT_UPDOWN", &T::upside_down, &T::SetUpsideDown},
            {3422, AsYesNo, u"PROP_TEXT_BACKWARD", &T::backward, &T::SetBackward, GreyIf(&T::IsBetweenPoints)},
            {3415, AsReal, u"PROP_TEXT_CHARSPACE", &T::char_spacing, &T::SetCharSpace},
            {3403, "text as it is shown", [](auto& text) { return ExpandCodes(text.text); }},
            {3404, "number of characters", [](auto& text) { return text.text.size(); }},
            {3416, "width", &T::width},
            {3417, "first letter X", [](auto& text) { return text.start.x; }},
            {3418, "first letter Y", [](auto& text) { return text.start.y; }},
        });
    return props;
}
