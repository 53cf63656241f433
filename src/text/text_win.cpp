/*
 * Shows one line through the system's text output in place of drawn letters. `Regen` measures
 * nothing: it expands the codes, asks the view's list for a text style that matches font, flags,
 * size and angle, and adds a single text item. The edits therefore only have to keep position,
 * height and rotation right, and `start`, `second` and `width` are not touched here. A label is
 * marked by the flag `EntLabel` and shifted by an offset in pixels.
 */
#include "text/text_win.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/view.h"
#include "foundation/stream.h"

#include <cmath>

bool QmDbTextWin::SaveData(CKwStream& stream) const {
    // Obliquing angle, spacing, mirror flags and second point are left out, since `Regen` does not
    // use them. `LoadData` has to read in this same order.
    WritePlacing(stream);
    stream.WriteInt1("Alignment", static_cast<uint8_t>(alignment));
    stream.WriteText("Text string (Unicode)", text);
    return !stream.HasError();
}

bool QmDbTextWin::LoadData(CKwStream& stream) {
    // Must come before `ReadPlacing`, because the style's id stands ahead of the position in the
    // file.
    ReadStyle(stream);
    ReadPlacing(stream);
    alignment = static_cast<int8_t>(stream.ReadInt1());
    StoreText(stream.ReadText());
    return !stream.HasError();
}

void QmDbTextWin::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    const double size = GetShownHeight();
    // A text without a style ends up with a null font and gets the cross as well. Each arm reaches
    // a quarter of the height to both sides: at height 2 the cross measures 1 across.
    const QmFont* const font = style ? style->font : nullptr;
    if (!font || !font->is_truetype) {
        // The system has no such font: a cross marks the place.
        for (const CGePoint& arm : {CGePoint(size / 4, 0), CGePoint(0, size / 4)})
            view.list.AddLine(this, GeTransformedPoint(chain, position - arm),
                              GeTransformedPoint(chain, position + arm), true);
        return;
    }
    // Reads `style` without a test: a font was found above, so there is a style.
    const auto has = [this](uint32_t flag) { return (style->flags & flag) != 0; };
    // A negative size marks a label. The rotation is kept in radians and handed over in degrees.
    const CDispTStyle* const looks =
        view.list.GetTStyle(font->name, has(StyBold), has(StyItalic), has(StyUnderline), has(StyStrikeOut),
                            Has(EntLabel) ? -size : size, GetShownWidthFactor(), rotation * 180 / Pi);
    view.list.AddText(this, ExpandCodes(text), GeTransformedPoint(chain, position), alignment, looks,
                      {label_x, label_y});
}

/* Edits. */

void QmDbTextWin::SetLabel(bool on) {
    SetFlag(EntLabel, on);
    Changed(3439);
}

bool QmDbTextWin::SetHeight(double value) {
    // A negative height is a short way to ask for a label: -12 switches the flag on and stores 12.
    // A positive one leaves the flag as it is, so it does not end a label.
    if (value < 0) SetLabel(true);
    height = std::fabs(value);
    Edited(3438);
    return true;
}

bool QmDbTextWin::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 1) return false;
    // Both grips sit at the position. The index, known to be 0 or 1 here, serves as the mark of
    // the grip that turns.
    grip.Set(position, static_cast<uint8_t>(index));
    if (index == 1) grip.angle = rotation;
    return true;
}

bool QmDbTextWin::PutGrip(int index, const CGePoint& point, double angle, bool) {
    if (index < 0 || index > 1) return false;
    // No `Update` follows, unlike for drawn letters, since `Regen` works straight from position
    // and rotation.
    if (index == 0)
        SetPosition(point);
    else
        SetAngle(angle);
    return true;
}

void QmDbTextWin::Move(const CGePoint& by) {
    position = position + by;
    Edited();
}

void QmDbTextWin::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    position.Scale(base, sx, sy);
    // The shown height turns a 0 for the style's into a real number that can be scaled. Only the
    // size of the factor counts: height 3 and a factor of -2 give 6.
    height = std::fabs(sy) * GetShownHeight();
    Edited();
}

void QmDbTextWin::Rotate(const CGePoint& center, double angle) {
    position.Rotate(center, angle);
    rotation = GeNormalizeAngle(rotation + angle);
    Edited();
}

void QmDbTextWin::Mirror(const CGePoint& a, const CGePoint& b) {
    // Place and angle are mirrored but no flag is set, so the letters themselves stay readable.
    rotation = GeMirrorAngle(a, b, rotation);
    position.Mirror(a, b);
    Edited();
}

/* Properties. */

const QmTextIds& QmDbTextWin::GetIds() const {
    // The setters report their edits by these numbers, so they must agree with the rows of
    // `GetProps`. Fields that are not named stay 0, such as `oblique` and `backward`.
    static constexpr QmTextIds ids{.style = 3431,
                                   .text = 3432,
                                   .align = 3435,
                                   .position = 3444,
                                   .x = 3436,
                                   .y = 3437,
                                   .height = 3438,
                                   .width_factor = 3442,
                                   .angle = 3443,
                                   .label = 3439};
    return ids;
}

const QmPropTable<QmDbEntity>& QmDbTextWin::GetProps() const {
    using T = QmDbTextWin;
    static const QmProps<T> props(
        u"PROP_TEXTWIN",
        {
            {3432, AsLongText, u"PROP_TEXT_TEXT", &T::text, &T::SetText},
            {3431, AsTextStyle, u"PROP_TEXT_STYLE", &T::style, &T::SetStyle},
            {3436, AsReal, u"PROP_TEXT_X", [](auto& text) { return text.position.x; }, &T::SetPositionX},
            {3437, AsReal, u"PROP_TEXT_Y", [](auto& text) { return text.position.y; }, &T::SetPositionY},
            {3035, AsReal, u"PROP_ENT_Z", &T::z, &T::SetZ},
            {3435, AsTextAlign, u"PROP_TEXT_ALIGN", [](auto& text) { return int32_t{text.alignment}; }, &T::SetAlign},
            {3438, AsStyledLength, u"PROP_TEXT_H", &T::height, &T::SetHeight},
            {3443, AsTurn, u"PROP_TEXT_ANGLE", &T::rotation, &T::SetAngle},
            {3442, AsStyledLength, u"PROP_TEXT_W", &T::width_factor, &T::SetWidthFactor},
            {3439, AsYesNo, u"PROP_TEXT_LABEL", [](auto& text) { return text.Has(EntLabel); }, &T::SetLabel},
            {3433, "text as it is shown", [](auto& text) { return ExpandCodes(text.text); }},
            {3434, "number of characters", [](auto& text) { return text.text.size(); }},
            {3440, "pixels from its position X; not saved", &T::label_x, &T::SetLabelOffsetX},
            {3441, "pixels from its position Y; not saved", &T::label_y, &T::SetLabelOffsetY},
        });
    return props;
}
