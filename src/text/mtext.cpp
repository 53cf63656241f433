/*
 * Keeps a text of several lines in step with its layout, and stores, draws, edits and explodes it.
 * The layout holds cells relative to the position, before the text is turned, so moving or turning
 * calls Reshaped and leaves the cells alone, while changes of size, wrapping or mirroring call
 * Edited. Views, grips and Explode read the layout as it was last made. SaveData and LoadData have
 * to name the same fields in the same order.
 */
#include "text/mtext.h"

#include "database/drawing.h"
#include "database/selection.h"
#include "foundation/stream.h"
#include "text/cells.h"

#include <algorithm>

// The remainder by 3 gives the side at which the text stands (left, middle, right), the quotient
// the height (bottom, middle, top). So 5 means right and middle.
bool QmDbMText::SetAlign(int32_t value) {
    return 0 <= value && value <= 8 && PutLaidOut(attachment, static_cast<int8_t>(value), 3454);
}

// Writes the fields directly and tells nobody. Without a style the text keeps its values.
void QmDbMText::TakeStyle() {
    if (!style) return;
    height = style->height;
    width_factor = style->width_factor;
    // A slant beyond the limit is passed over, and the text keeps its own.
    if (std::fabs(style->oblique) <= TxtMaxOblique) oblique = style->oblique;
    rotation = GeNormalizeAngle(style->rotation);
    attachment = static_cast<int8_t>(style->alignment <= 8 ? style->alignment : 0);
    line_spacing = style->line_spacing;
    char_spacing = style->char_spacing;
    mirrored = style->flags & StyBackward;
}

void QmDbMText::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    // The string is handed to the layout apart from the value, and is copied apart from it too.
    CopyText(source);
}

/* In files. */

bool QmDbMText::SaveData(CKwStream& stream) const {
    // 0 stands for no style. The layout is not written, as it can be made again from these fields.
    stream.WriteInt8("Text style ID", static_cast<int64_t>(style ? style->id : 0));
    stream.WriteFloat8("Position X", position.x);
    stream.WriteFloat8("Position Y", position.y);
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Rotation angle", rotation);
    stream.WriteInt1("Alignment", static_cast<uint8_t>(attachment));
    stream.WriteInt1("Mirror", mirrored);
    stream.WriteFloat8("Word-wrap width", wrap_width);
    stream.WriteFloat8("Line spacing", line_spacing);
    stream.WriteFloat8("Char spacing", char_spacing);
    stream.WriteFloat8("Width Scale", width_factor);
    stream.WriteFloat8("Oblique angle", oblique);
    stream.WriteText("Text string (Unicode)", text);
    return !stream.HasError();
}

// Reads what SaveData writes, and the older forms by the version of the file: three more reals
// before version 41, a z before 54, and neither width factor nor slant before 55.
bool QmDbMText::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    ReadStyle(stream);
    if (version < 41) stream.SkipReals(3);
    stream.ReadFloat8(position.x);
    stream.ReadFloat8(position.y);
    if (version < 54) stream.ReadFloat8(z);
    stream.ReadFloat8(height);
    stream.ReadFloat8(rotation);
    // Keeps the alignment within 0 to 8, on which the arithmetic with 3 relies: a byte of 200
    // becomes 8.
    attachment = static_cast<int8_t>(std::min<uint8_t>(stream.ReadInt1(), 8));
    mirrored = stream.ReadInt1();
    stream.ReadFloat8(wrap_width);
    stream.ReadFloat8(line_spacing);
    stream.ReadFloat8(char_spacing);
    // Set first, so that files before version 55 get upright letters of plain width instead of
    // whatever the object held.
    width_factor = 1;
    oblique = 0;
    if (version >= 55) {
        stream.ReadFloat8(width_factor);
        stream.ReadFloat8(oblique);
    }
    StoreText(stream.ReadText());
    // The cells still belong to the earlier text, so a new layout is asked for.
    flags |= EntNeedsUpdate;
    return !stream.HasError();
}

/* In views. */

uint32_t QmDbMText::GetPartColor(int32_t part) const { return TxtGetPartColor(part, color); }

void QmDbMText::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    TxtShowCells(*this, view, chain, preview, layout, GetValue(), position);
    CGePoint corners[4];
    if (preview && GetFrame(corners))
        for (int i = 0; i < 4; ++i)
            view.list.AddLine(this, GeTransformedPoint(chain, corners[i]),
                              GeTransformedPoint(chain, corners[(i + 1) % 4]), true);
}

bool QmDbMText::Explode(std::vector<QmDbEntity*>& made) {
    // The pieces are made from the cells, which must fit the present text first.
    UpdateIfNeeded();
    // The caller's list may already hold pieces of other objects. Only those from here on are told
    // of, and only they count for the answer.
    const size_t before = made.size();
    const auto explode = [&](const QmMTextCell& cell, const QmTextPlacement& placement, const QmTextAxes& axes) {
        if (!cell.IsLetter()) return;
        TxtExplodeLetter(*this, cell.font, TxtGetGlyph(cell), made,
                         [&](const CGePoint& p) { return axes.Map(placement.origin, p); });
    };
    TxtForEachCell(layout, GetValue(), position, explode);
    // The span is taken after the last letter is added, since a growing vector moves its elements.
    // From here on the text itself is not touched, as a host that hears of the letters may have
    // removed it.
    TxtTellOfLetters(std::span(made).subspan(before));
    return made.size() > before;
}

bool QmDbMText::GetFrame(CGePoint (&corners)[4]) const {
    // Written this way round, the test also turns away a width that is not a number.
    if (!(wrap_width > 0)) return false;
    // With a width of 10 and alignment 5 the frame begins 10 left of the position and half the
    // layout's height below it. The quotient by 3 has to be a whole number.
    const double left = position.x - wrap_width * (attachment % 3) / 2;
    const double bottom = position.y - layout.height * (attachment / 3) / 2;
    CGeRect(left, bottom, left + wrap_width, bottom + layout.height).GetCorners(corners);
    for (CGePoint& corner : corners) {
        // Mirrored about the upright line through the position, and only then turned: the other
        // order would mirror across the wrong line.
        if (mirrored) corner.x = 2 * position.x - corner.x;
        corner.Rotate(position, rotation);
    }
    return true;
}

bool QmDbMText::GetGrip(int index, QmGrip& grip) const {
    CGePoint corners[4];
    // Grips 0 and 1 exist for any text, 2 to 5 only with a frame. For the first two GetFrame is
    // not called, and the corners are not read.
    if (index < 0 || index > 5 || (index > 1 && !GetFrame(corners))) return false;
    grip.Set(index < 2 ? position : corners[index - 2], index == 1);
    grip.angle = index == 1 ? rotation : 0;
    return true;
}

bool QmDbMText::PutGrip(int index, const CGePoint& point, double angle, bool) {
    if (index < 0 || index > 5) return false;
    if (index == 0) SetPosition(point);
    if (index == 1) SetAngle(angle);
    if (index < 2) return true;
    // The side at which the text stands does not move.
    const int place = attachment % 3, fixed = index < 4 ? 0 : 2;
    if (place == fixed) return false;
    // The point is turned back by the text's angle, so that only its distance along the lines
    // counts. In a centred text both sides move: a corner dragged 4 from the middle gives a width
    // of 8.
    const double away = std::fabs(GeRotatedPoint(position, point, -rotation).x - position.x);
    return SetWrapWidth(place == 1 ? 2 * away : away);
}

/* Edits. */

void QmDbMText::Move(const CGePoint& by) {
    position = position + by;
    // The cells are relative to the position and stay valid.
    Reshaped();
}

void QmDbMText::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    position.Scale(base, sx, sy);
    wrap_width *= std::fabs(sx);
    // A height of 0 stands for the style's and would stay 0 under any factor, so the shown height
    // becomes the text's own. The width factor is left alone: a pure stretch along x widens the
    // lines, not the letters.
    height = GetShownHeight() * std::fabs(sy);
    // Negative factors mirror or turn.
    if ((sx < 0) != (sy < 0)) {
        mirrored = !mirrored;
        rotation = -rotation;
    }
    // Two negative factors make a half turn without mirroring. A negative sy alone mirrors and
    // turns: an angle of 0 becomes Pi.
    rotation = GeNormalizeAngle(sy < 0 ? rotation + Pi : rotation);
    Edited();
}

void QmDbMText::Rotate(const CGePoint& center, double angle) {
    position.Rotate(center, angle);
    rotation = GeNormalizeAngle(rotation + angle);
    Reshaped();
}

void QmDbMText::Mirror(const CGePoint& a, const CGePoint& b) {
    // A mirrored text runs backwards from its position, so the half turn brings its direction
    // back. Across a level line, an angle of 0 becomes Pi, and together with the mirroring the
    // letters keep their x and stand upside down.
    rotation = GeNormalizeAngle(GeMirrorAngle(a, b, rotation) + Pi);
    position.Mirror(a, b);
    // Comes last, as it reports the edit for the angle and the position too.
    SetMirror(!mirrored);
}

/* Properties. */

const QmTextIds& QmDbMText::GetIds() const {
    static constexpr QmTextIds ids{.style = 3451, .text = 3452};
    return ids;
}

const QmPropTable<QmDbEntity>& QmDbMText::GetProps() const {
    using T = QmDbMText;
    // One table serves all texts and is built at the first call. Its numbers must agree with those
    // the setters report and with GetIds. Row 1 counts the cells of the last layout, while 3453
    // counts the raw string with its codes.
    static const QmProps<T> props(
        u"PROP_MTEXT",
        {
            {3452, AsTextLines, u"PROP_MTEXT_TEXT", &T::text, &T::SetText},
            {1, AsWhole, u"PROP_MTEXT_NCHARS", [](auto& text) { return text.layout.cells.size(); }, nullptr,
             PropRowOnly},
            {3451, AsTextStyle, u"PROP_MTEXT_STYLE", &T::style, &T::SetStyle},
            {3455, AsLength, u"PROP_MTEXT_X", [](auto& text) { return text.position.x; }, &T::SetPositionX},
            {3456, AsLength, u"PROP_MTEXT_Y", [](auto& text) { return text.position.y; }, &T::SetPositionY},
            PropZ(),
            {3454, AsTextAlign, u"PROP_MTEXT_ALIGN", [](auto& text) { return int32_t{text.attachment}; }, &T::SetAlign},
            {3464, AsLength, u"PROP_MTEXT_W", &T::wrap_width, &T::SetWrapWidth},
            {3458, AsStyledLength, u"PROP_MTEXT_H", &T::height, &T::SetHeight},
            {3460, AsTurn, u"PROP_MTEXT_ANGLE", &T::rotation, &T::SetAngle},
            {3465, AsReal, u"PROP_MTEXT_LINESPACE", &T::line_spacing, &T::SetLineSpacing},
            {2, AsLength, u"PROP_MTEXT_LSDIST", &T::GetLineSpacingDist, &T::SetLineSpacingDist, PropRowOnly},
            {3466, AsReal, u"PROP_MTEXT_CHARSPACE", &T::char_spacing, &T::SetCharSpacing},
            {3459, AsStyledLength, u"PROP_TEXT_W", &T::width_factor, &T::SetWidthFactor},
            {3461, AsOblique, u"PROP_TEXT_OBL", &T::oblique, &T::SetOblique},
            {3463, AsLength, u"PROP_MTEXT_AH", [](auto& text) { return text.layout.height; }},
            {3462, AsLength, u"PROP_MTEXT_AW", [](auto& text) { return text.layout.width; }},
            {3467, AsYesNo, u"PROP_MTEXT_MIRROR", &T::mirrored, &T::SetMirror},
            {3453, "number of characters", [](auto& text) { return text.text.size(); }},
        });
    return props;
}
