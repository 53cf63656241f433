/*
 * Does the work that all kinds of dimension share: style and text, look of the parts, label, files
 * and edits of the points. A change to the stored values ends in Edited, which derives the rest
 * through the kind's own Update. Loading calls Update itself. The style is used without a check
 * for null in much of this code, so whatever replaces it has to supply a real one.
 */
#include "annotation/dim.h"

#include "annotation/arrow.h"
#include "database/layer.h"
#include "database/text_style.h"
#include "foundation/color.h"
#include "foundation/stream.h"

QmDbDim::QmDbDim(QmDbBlock* block, QmEntType type, uint64_t id)
    : QmDbValued(block, type, id), style(block->drawing->dim_styles->GetActive()) {}

/* Style and text. */

void QmDbDim::Edited(int32_t property) {
    // Update runs before Reshaped, so that whatever Reshaped reaches finds the derived values
    // already matching the edit.
    Update();
    flags |= EntNeedsUpdate;
    Reshaped(property);
}

bool QmDbDim::SetStyle(QmDbDimStyle* value) {
    if (!value) return false;
    style = value;
    Edited(4001);
    return true;
}

void QmDbDim::StoreText(std::u16string_view value) {
    text = value;
    // Turns each "%%c", in either case, into one diameter sign: "%%C20" becomes a sign and "20".
    // The search goes on behind the sign just put in.
    for (size_t at = 0; (at = FindNoCase(text, u"%%c", at)) != text.npos; ++at) text.replace(at, 3, 1, u'\u2205');
}

void QmDbDim::SetText(std::u16string_view value) {
    // Only edits refuse an empty text. Loading goes straight to StoreText, where empty means that
    // just the measurement is shown.
    if (value.empty()) return;
    StoreText(value);
    Edited(4004);
}

QmDbTextStyle* QmDbDim::GetTextStyle() const {
    return style->text_style ? style->text_style : GetDrawing()->text_styles->GetFirst();
}

const QmDimArrow& QmDbDim::GetArrow(int which) const {
    const QmDimSettings& set = style->set;
    return DimGetArrow(which == 0 ? set.arrow1 : which == 1 ? set.arrow2 : set.leader_arrow);
}
double QmDbDim::GetArrowPull(int which) const { return GetArrow(which).pull_back * style->set.arrow_size; }
// A length of 0.5 with an arrow size of 3 takes 1.5 drawing units.
double QmDbDim::GetArrowRoom(int which) const { return GetArrow(which).length * style->set.arrow_size; }

void QmDbDim::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    const auto& dim = static_cast<const QmDbDim&>(source);
    // The pointer is taken as it is and still belongs to the source's drawing. For a copy into
    // another drawing, CopyRefs looks up the style there.
    style = dim.style;
    text = dim.text;
}

void QmDbDim::CopyRefs(const QmDbEntity& source, QmDrawing& target) {
    const QmDbDimStyle* original = static_cast<const QmDbDim&>(source).style;
    // A style of the same name in the target wins and keeps its own values. Only a newly added one
    // takes over those of the original, and if none can be added the target's first style serves.
    style = target.dim_styles->FindByName(original->GetName());
    if (!style && (style = target.dim_styles->Add(original->GetName()))) style->CopyValues(*original);
    if (!style) style = target.dim_styles->GetFirst();
}

void QmDbDim::ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const { visit(style); }

/* The parts of a dimension take after its style. */

uint32_t QmDbDim::GetPartColor(int32_t part) const {
    const QmDimSettings& set = style->set;
    const int16_t by_part[] = {0, set.line_color, set.extension_color, set.text_color};
    // The low two bits of the part choose the colour: 1 line, 2 extension line, 3 text. With 0, or
    // an index outside 1 to 256, the entity's own colour stays.
    const int32_t index = by_part[part & 3];
    uint32_t found = color;
    if (0 < index && index <= 256) KwColorFromIndex(index, found);
    return found;
}

int32_t QmDbDim::GetPartLineweight(int32_t part) const {
    // These bits lie above the two for the colour, so one number carries both: 10 is 2 + 8, an
    // extension line in colour and weight. If both weight bits are set, the extension's weight
    // wins.
    constexpr int32_t of_line = 4, of_extension = 8;
    int32_t weight = LweightByBlock;
    if (part & of_line) weight = style->set.line_lineweight;
    if (part & of_extension) weight = style->set.extension_lineweight;
    return weight == LweightByBlock ? lineweight : weight;
}

/* The text in its place. */

QmDimLabel QmDbDim::MakeLabel() const {
    const QmDbTextStyle* letters = GetTextStyle();
    QmDimLabel label;
    label.font = letters ? letters->font : nullptr;
    label.letter_height = style->set.text_height;
    // The sign of the gap is dropped here, but the overload with a direction still reads it from
    // the style.
    label.gap = std::fabs(style->set.text_gap);
    label.SetText(GetShownText());
    return label;
}

QmDimLabel QmDbDim::MakeLabel(double direction) const {
    const QmDimSettings& set = style->set;
    QmDimLabel label = MakeLabel();
    // The offset of the text point from the label's lower edge. Half the height centres the text
    // on the line, and a negative value lifts it above: a gap of 2 gives -2, while a gap of -2
    // gives -3.8.
    const double below = !set.text_above ? label.height / 2 : set.text_gap < 0 ? -1.9 * label.gap : -label.gap;
    label.Place(text_point, set.text_horizontal ? 0 : DimMakeReadable(direction), {label.width / 2, below});
    return label;
}

/* Files. */

bool QmDbDim::SaveData(CKwStream& stream) const {
    // The order is the file format, and LoadData reads in the same one: style, flags, points,
    // text.
    stream.WriteInt8("Dimension style ID", static_cast<int64_t>(style->id));
    stream.WriteInt4("Flags", static_cast<int32_t>(marks));
    SavePoints(stream);
    stream.WriteText(GetTextLabel(), text);
    return !stream.HasError();
}

bool QmDbDim::LoadData(CKwStream& stream) {
    style = block->drawing->dim_styles->FindRecord(stream.ReadId());
    if (!style) {
        // The entity still gets a style, so that later use of it holds, but loading fails and the
        // rest is not read.
        style = block->drawing->dim_styles->GetFirst();
        stream.SetError();
        return false;
    }
    marks = static_cast<uint32_t>(stream.ReadInt4());
    LoadPoints(stream);
    StoreText(stream.ReadText());
    // After a read error the points may be incomplete, so nothing is derived from them.
    if (!stream.HasError()) Update();
    flags |= EntNeedsUpdate;
    return !stream.HasError();
}

void QmDbDim::LoadOldZ(CKwStream& stream) {
    // From version 54 on this reads nothing, so LoadPoints can call it without a check of its own,
    // after the last point.
    if (stream.file_version < 54) stream.ReadFloat8(z);
}

void DimSavePoint(CKwStream& stream, const char* label_x, const char* label_y, const CGePoint& point) {
    stream.WriteFloat8(label_x, point.x);
    stream.WriteFloat8(label_y, point.y);
}

void DimLoadPoints(CKwStream& stream, std::initializer_list<CGePoint*> points) {
    // The order of the list is the order in the file, with x before y as DimSavePoint writes them.
    for (CGePoint* point : points) {
        stream.ReadFloat8(point->x);
        stream.ReadFloat8(point->y);
    }
}

/* Edits of all points. */

template <class Edit>
void QmDbDim::EditPoints(Edit edit) {
    // Goes through all points, including those that the kind does not use. It ends the edit, so a
    // caller has to change the angle beforehand.
    for (CGePoint QmDimValue::*point : Points) edit(this->*point);
    Edited();
}

void QmDbDim::Move(const CGePoint& by) {
    EditPoints([&](CGePoint& p) { p = p + by; });
}

void QmDbDim::Scale(const CGePoint& base, double sx, double sy) {
    // A length is told along the same way as before. A negative factor mirrors.
    const double stretched = GeScaleAngle(angle, std::fabs(sx), std::fabs(sy));
    // One negative factor flips the direction: 30 degrees with factors -2 and 2 becomes -30, the
    // same line as 150. Two negative ones are a half turn, which leaves a line's direction as it
    // is.
    angle = GeNormalizeAngle((sx < 0) == (sy < 0) ? stretched : -stretched);
    EditPoints([&](CGePoint& p) { p.Scale(base, sx, sy); });
}

void QmDbDim::Rotate(const CGePoint& about, double by) {
    angle = GeNormalizeAngle(angle + by);
    EditPoints([&](CGePoint& p) { p.Rotate(about, by); });
}

void QmDbDim::Mirror(const CGePoint& a, const CGePoint& b) {
    angle = GeMirrorAngle(a, b, angle);
    EditPoints([&](CGePoint& p) { p.Mirror(a, b); });
}

void QmDbDim::StretchPoints(const CGePoint& by) {
    // Each point is tested by itself, so a stretch can move one end and change the measurement.
    for (CGePoint QmDimValue::*point : Points)
        if (block->selection.InStretchWindow(this->*point)) this->*point = this->*point + by;
}

void QmDbDim::Stretch(const CGePoint& by) {
    StretchPoints(by);
    Edited();
}

/* Rows. */

QmPropLine<QmDbEntity> DimStyleRow() {
    return QmProp<QmDbDim>(4001, AsDimStyle, u"PROP_DIM_STYLE", &QmDbDim::style, &QmDbDim::SetStyle);
}
QmPropLine<QmDbEntity> DimMeasureRow() {
    // There is a getter only, since the measurement is derived from the points.
    return QmProp<QmDbDim>(4003, AsReal, u"PROP_DIM_MEAS", [](auto& dim) { return dim.GetValue().measurement; });
}
QmPropLine<QmDbEntity> DimTextRow() {
    // Shows the text as stored, with "<>" still in it, and not the one that GetShownText composes.
    return QmProp<QmDbDim>(4004, AsPlainText, u"PROP_DIM_TEXT", &QmDbDim::text, &QmDbDim::SetText);
}
