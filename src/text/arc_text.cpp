/*
 * Lays a line of text along a circle, and draws, edits, stores and explodes it. Distances along
 * the text become directions through AngleAt, which divides by the radius of the circle the
 * letters stand on. ForEachLetter holds the layout for both Regen and Explode, which differ only
 * in what they do with a placed glyph. It starts at minus GetOffset, which rests on Measure, and
 * the start and end angles rest on the same two, so they must change together. The edits alter the
 * stored value and then call Reshaped.
 */
#include "text/arc_text.h"

#include "database/drawing.h"
#include "database/selection.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "text/letters.h"

void QmDbArcText::TakeStyle() {
    if (!style) return;
    height = style->height;
    width_factor = style->width_factor;
}

// GetOffset shifts the text back by alignment / 2 of its length, so 0, 1 and 2 mean nothing, half
// or all of it; other values are refused.
bool QmDbArcText::SetAlign(int32_t value) {
    if (value < 0 || value > 2) return false;
    Put(alignment, static_cast<int8_t>(value), 3495);
    return true;
}

void QmDbArcText::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    CopyText(source);
}

/* In files. */

bool QmDbArcText::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("Center X", center.x);
    stream.WriteFloat8("Center Y", center.y);
    stream.WriteFloat8("Radius", radius);
    stream.WriteFloat8("Position Angle", angle);
    stream.WriteInt1("Text direction", clockwise);
    stream.WriteInt8("Text style ID", static_cast<int64_t>(style ? style->id : 0));
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Width scale factor", width_factor);
    stream.WriteFloat8("Char space", char_spacing);
    stream.WriteInt1("Alignment", static_cast<uint8_t>(alignment));
    // Only the label depends on the text. The field is written even when empty, so the reader
    // meets the same sequence of fields.
    stream.WriteText(text.empty() ? "Empty Text string" : "Text string (Unicode)", text);
    return !stream.HasError();
}

bool QmDbArcText::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    // Fields come in the order of SaveData. Files before 41 have three more reals in front, and
    // those before 54 have a z after the centre; both must be consumed or every later field is
    // read from the wrong place.
    if (version < 41) stream.SkipReals(3);
    stream.ReadFloat8(center.x);
    stream.ReadFloat8(center.y);
    if (version < 54) stream.ReadFloat8(z);
    double read = radius;
    stream.ReadFloat8(read);
    // A number that is no size leaves the radius as it was, because GetStretch and AngleAt divide
    // by it.
    if (GeIsSize(read)) radius = read;
    stream.ReadFloat8(angle);
    clockwise = stream.ReadInt1();
    ReadStyle(stream);
    stream.ReadFloat8(height);
    stream.ReadFloat8(width_factor);
    stream.ReadFloat8(char_spacing);
    const uint8_t code = stream.ReadInt1();
    alignment = static_cast<int8_t>(code <= 2 ? code : 0);
    StoreText(stream.ReadText());
    return !stream.HasError();
}

/* Layout. */

double QmDbArcText::Measure(std::u16string_view shown) const {
    // `at` sums the advances, while `end` keeps the right edge of the latest glyph, so the gap
    // after the last letter does not count. Two glyphs of width 0.8 and advance 1 give 1.8, not 2;
    // at height 10 and width factor 1 that is 18. Empty text gives 0.
    double at = 0, end = 0;
    for (const char16_t c : shown) {
        const QmGlyph& glyph = style && style->font ? style->font->GetShape(c) : QmGlyph::GetDefaultBox();
        end = at + glyph.width;
        at += glyph.advance;
    }
    return end * GetShownHeight() * GetShownWidthFactor();
}

double QmDbArcText::GetStartAngle() const { return GeWrapAngle(AngleAt(-GetOffset(ExpandCodes(text)))); }

// The end lies one stretched length after the start. With a length of 18, radius 90, centred and
// clockwise, the text runs from -9 to 9 along the circle, which is from angle + 0.1 to angle -
// 0.1.
double QmDbArcText::GetEndAngle() const {
    const std::u16string shown = ExpandCodes(text);
    return GeWrapAngle(AngleAt(Measure(shown) * GetStretch() - GetOffset(shown)));
}

/// Calls `visit(font, glyph, map)` for each letter but blanks; `map` carries points of the glyph into the block.
template <class Visit>
void QmDbArcText::ForEachLetter(Visit visit) const {
    const std::u16string shown = ExpandCodes(text);
    QmFont* const font = style ? style->font : nullptr;
    const double high = GetShownHeight(), wide = high * GetShownWidthFactor();
    // `step` turns glyph advances into distance on the base circle. Under a circle of radius 10
    // with height 2 the base is 12 and the stretch 1.2, which cancels the larger divisor in
    // AngleAt.
    const double base = GetBaseRadius(), step = wide * GetStretch() * (1 + char_spacing);
    double way = -GetOffset(shown);
    for (const char16_t c : shown) {
        const QmGlyph& glyph = font ? font->GetShape(c) : QmGlyph::GetDefaultBox();
        if (c != u' ') {
            // The letter stands on the tangent at its middle.
            const double cell = glyph.width * wide, middle = AngleAt(way + cell / 2);
            // The start of the cell lies on the circle, a little inside the tangent at the middle.
            // The lift makes up the difference: a cell of 2 on a base of 10 spans half an angle of
            // 0.1, so it is about 0.05.
            const double lift = base * (1 - std::cos(cell / (2 * base)));
            const CGePoint at = GePolarPoint(GePolarPoint(center, AngleAt(way), base), middle, lift);
            // At the top of the circle, a middle of 90 degrees gives a turn of 0; at the bottom,
            // text running the other way gets 270 + 90, again upright.
            const double turn = clockwise ? middle - HalfPi : middle + HalfPi;
            const CGePoint along = GeDirFromAngle(turn) * wide, up = GeDirFromAngle(turn + HalfPi) * high;
            visit(font, glyph, [=](const CGePoint& p) { return at + along * p.x + up * p.y; });
        }
        // Blanks are not visited but still take up their advance.
        way += glyph.advance * step;
    }
}

void QmDbArcText::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    const int quality = TxtGetQuality(preview);
    const double size = GetShownHeight() * TxtGetScale(chain);
    bool any = false;
    ForEachLetter([&](const QmFont* font, const QmGlyph& glyph, auto map) {
        TxtShowLetter(*this, view.list, font, glyph, quality, size,
                      [&](const CGePoint& p) { return GeTransformedPoint(chain, map(p)); });
        any = true;
    });
    // Without a letter there would be nothing to pick.
    if (!any) view.list.AddDot(this, GeTransformedPoint(chain, GetPositionPoint()));
}

bool QmDbArcText::Explode(std::vector<QmDbEntity*>& made) {
    // The list may already hold entities from earlier calls; only those added here are passed on.
    const size_t before = made.size();
    ForEachLetter(
        [&](const QmFont* font, const QmGlyph& glyph, auto map) { TxtExplodeLetter(*this, font, glyph, made, map); });
    TxtTellOfLetters(std::span(made).subspan(before));
    return true;
}

/* Edits. */

bool QmDbArcText::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 2) return false;
    // Grips 1 and 2 share one point; only the last carries the angle.
    grip.Set(index == 0 ? center : GetPositionPoint(), index == 2 ? 2 : 0);
    grip.angle = index == 2 ? angle : 0;
    return true;
}

bool QmDbArcText::PutGrip(int index, const CGePoint& point, double turn, bool) {
    if (index == 0) SetCenter(point);
    if (index == 1) SetRadius(GeDistance(center, point));
    if (index == 2) SetAngle(turn);
    // The answer tells whether the index names a grip, not whether SetRadius accepted the
    // distance.
    return 0 <= index && index <= 2;
}

void QmDbArcText::Move(const CGePoint& by) {
    center = center + by;
    Reshaped();
}

void QmDbArcText::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    center.Scale(base, sx, sy);
    radius *= std::fabs(sx);
    // A height of 0 stands for the style's and would stay 0 when multiplied, so the shown height
    // is scaled and becomes the text's own: a style height of 2.5 with sy 2 is stored as 5.
    height = GetShownHeight() * std::fabs(sy);
    angle = GeNormalizeAngle(GeScaleAngle(angle, sx, sy));
    Reshaped();
}

void QmDbArcText::Rotate(const CGePoint& about, double turn) {
    center.Rotate(about, turn);
    angle = GeNormalizeAngle(angle + turn);
    Reshaped();
}

void QmDbArcText::Mirror(const CGePoint& a, const CGePoint& b) {
    // Only the place is mirrored. The direction flag stays, so the letters remain readable.
    angle = GeNormalizeAngle(GeMirrorAngle(a, b, angle));
    center.Mirror(a, b);
    Reshaped();
}

/* Properties. */

const QmTextIds& QmDbArcText::GetIds() const {
    static constexpr QmTextIds ids{.style = 3481, .text = 3482};
    return ids;
}

/// Left, centre or right.
static const QmPropFormat AsSide = {
    PropState,
    PrintLike<AsWhole>,
    ParseLike<AsWhole>,
    [](QmPropDesc& row, const QmPropOwner&) {
        // The order of the labels is that of the values 0, 1 and 2.
        row.SetValueLabels(KwTranslate(u"PROP_LEFT"), KwTranslate(u"PROP_CENTER"), KwTranslate(u"PROP_RIGHT"));
    },
};

const QmPropTable<QmDbEntity>& QmDbArcText::GetProps() const {
    using T = QmDbArcText;
    // Row numbers equal those the setters hand to Put, 3487 for the radius for example, so a
    // change is announced under the number of its row. The start and end angles are computed and
    // have no setter.
    static const QmProps<T> props(
        u"PROP_ATEXT",
        {
            {3482, AsLongText, u"PROP_ATEXT_TEXT", &T::text, &T::SetText},
            {3481, AsTextStyle, u"PROP_ATEXT_STYLE", &T::style, &T::SetStyle},
            {3485, AsLength, u"PROP_ATEXT_XCEN", [](auto& text) { return text.center.x; }, &T::SetCenterX},
            {3486, AsLength, u"PROP_ATEXT_YCEN", [](auto& text) { return text.center.y; }, &T::SetCenterY},
            PropZ(),
            {3492, AsStyledLength, u"PROP_ATEXT_H", &T::height, &T::SetHeight},
            {3487, AsLength, u"PROP_ATEXT_RAD", &T::radius, &T::SetRadius},
            {3488, AsTurn, u"PROP_ATEXT_ANGLE", &T::angle, &T::SetAngle},
            {3495, AsSide, u"PROP_TEXT_ALIGN", [](auto& text) { return int32_t{text.alignment}; }, &T::SetAlign},
            {3491, AsYesNo, u"PROP_ATEXT_DIR", &T::clockwise, &T::SetClockwise},
            {3494, AsReal, u"PROP_ATEXT_CSPACE", &T::char_spacing, &T::SetCharSpacing},
            {3493, AsStyledLength, u"PROP_ATEXT_W", &T::width_factor, &T::SetWidthFactor},
            {3489, AsTurn, u"PROP_ATEXT_ANGSTA", &T::GetStartAngle},
            {3490, AsTurn, u"PROP_ATEXT_ANGEND", &T::GetEndAngle},
            {3483, "text as it is shown", [](auto& text) { return ExpandCodes(text.text); }},
            {3484, "number of characters", [](auto& text) { return text.text.size(); }},
        });
    return props;
}
