/*
 * Keeps, draws and edits a note whose arrow runs from def1 over a short landing to a text around
 * text_point. Setters store a value and report it through Edited. Update lays out the text, and
 * its size then decides where the landing lies. The landing's ends are not stored: GetLanding
 * works them out anew for the picture, the grips and the properties, so these agree as long as the
 * layout is current.
 */
#include "annotation/leader.h"

#include "annotation/draw.h"
#include "database/text_style.h"
#include "foundation/color.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "text/cells.h"
#include "text/styled_text.h"

/* Edits. */

void QmDbLeader::SetOrigin(const CGePoint& point) {
    def1 = point;
    Edited(4520);
}

void QmDbLeader::SetTextPoint(const CGePoint& point) {
    text_point = point;
    Edited(4519);
}

bool QmDbLeader::SetLandingDistance(double value) {
    // Written this way round, the test refuses NaN as well as negative values.
    if (!(value >= 0)) return false;
    landing = value;
    Edited(4513);
    return true;
}

void QmDbLeader::SetLandingFromPoint(const CGePoint& point) {
    const auto axis = Is(DimVertical) ? &CGePoint::y : &CGePoint::x;
    // Measured from the end at the text, which doesn't depend on the landing distance. With the
    // end at 10 and the origin to the left, a point at 7 gives 3; with the origin to the right, 13
    // does. A point on the wrong side of the end gives 0.
    const double way = GetLanding().end.*axis - point.*axis;
    SetLandingDistance(std::max(def1.*axis <= text_point.*axis ? way : -way, 0.0));
}

// Cleans and stores the text without reporting an edit; SetContent adds the report.
void QmDbLeader::StoreText(std::u16string_view value) { text = QmDbStyledText::CleanText(value); }

void QmDbLeader::SetContent(std::u16string_view value) {
    StoreText(value);
    Edited(4503);
}

void QmDbLeader::SetAlignment(int32_t value) {
    // GetFormat uses the alignment as an index into three entries, so nothing else may get in.
    if (value < 0 || value > 2) return;
    alignment = value;
    Edited(4504);
}

void QmDbLeader::SetLandingMark(QmDimMark mark, bool on) {
    Mark(mark, on);
    Edited(4518);
}

void QmDbLeader::CopyValue(const QmDbEntity& source) {
    QmDbDim::CopyValue(source);
    // The cast is unchecked: the source has to be a leader.
    alignment = static_cast<const QmDbLeader&>(source).alignment;
}

void QmDbLeader::Scale(const CGePoint& base, double sx, double sy) {
    // A negative factor mirrors, and the distance must not become negative by it: -2 doubles it,
    // as 2 does.
    landing *= std::fabs(sx);
    QmDbDim::Scale(base, sx, sy);
}

/* Geometry. */

QmMTextFormat QmDbLeader::GetFormat() const {
    QmMTextFormat format;
    format.height = style->set.text_height;
    // In the order of the alignment: centre, left, right. It has to match the side that
    // GetTextPosition picks.
    constexpr int8_t middle[] = {4, 3, 5};
    format.attachment = middle[alignment];
    return format;
}

CGePoint QmDbLeader::GetTextPosition() const {
    // The text hangs from its left edge, its right edge or its middle, but its block stays centred
    // on text_point. With a width of 6, alignment 1 starts 3 to the left of it.
    const double side = alignment == 1 ? -1 : alignment == 2 ? 1 : 0;
    return text_point + CGePoint(side * layout.width / 2, 0);
}

void QmDbLeader::Update() {
    // Kept so that Regen can tell when the letters have changed and the layout must be made again.
    laid_out = GetLetters();
    layout.LayOut(text, GetFormat(), GetTextStyle());
}

CGeLine QmDbLeader::GetLanding() const {
    const auto along = Is(DimVertical) ? &CGePoint::y : &CGePoint::x,
               across = Is(DimVertical) ? &CGePoint::x : &CGePoint::y;
    // From the middle of the text to its frame. For a text of 4 by 2 at (10, 5), a gap of 1, a
    // landing of 3 and the origin at (0, 0), a level landing ends at x = 7 and starts at x = 4.
    // Its y is 5, or 3 when it is attached at the corner.
    const CGePoint half(layout.width / 2 + GetGap(), layout.height / 2 + GetGap());
    // An origin level with the text point counts as lying on the lower side, the same choice that
    // SetLandingFromPoint makes. Both have to agree, or a dragged landing would be measured the
    // wrong way.
    const auto toward_origin = [&](double CGePoint::*axis) { return def1.*axis <= text_point.*axis ? -1 : 1; };
    CGeLine line(text_point, text_point);
    for (CGePoint* p : {&line.start, &line.end}) {
        p->*along += toward_origin(along) * half.*along;
        if (Is(DimAtCorner)) p->*across += toward_origin(across) * half.*across;
    }
    line.start.*along += toward_origin(along) * landing;
    return line;
}

/* The picture. */

uint32_t QmDbLeader::GetPartColor(int32_t part) const { return TxtGetPartColor(part, QmDbDim::GetPartColor(part)); }

void QmDbLeader::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    // This comes first, because the text position, the frame and the landing below all depend on
    // the size of the layout.
    if (laid_out != GetLetters()) Update();
    TxtShowCells(*this, view, chain, preview, layout, GetFormat(), GetTextPosition(), DimTextPart);

    QmDimPainter painter(*this, view, chain, preview);
    // A negative gap in the style asks for a frame. The first corner is given again at the end to
    // close it.
    if (style->set.text_gap < 0 && !layout.cells.empty()) {
        CGeRect frame;
        frame.SetCenterSize(text_point, layout.width + 2 * GetGap(), layout.height + 2 * GetGap());
        CGePoint c[4];
        frame.GetCorners(c);
        painter.AddLine({c[0], c[1], c[2], c[3], c[0]});
    }
    const CGeLine line = GetLanding();
    const double direction = GeAngleOfLine(def1, line.start);
    // The line begins some way from the tip, as far as the arrow asks for, while the arrow itself
    // is drawn at def1.
    painter.AddLine({GePolarPoint(def1, direction, GetArrowPull(2)), line.start, line.end});
    painter.DrawLines(DimLinePart);
    painter.DrawArrow(2, def1, direction);
}

/* Grips. */

bool QmDbLeader::GetGrip(int index, QmGrip& grip) const {
    const CGePoint points[] = {def1, GetLanding().start, text_point};
    if (index < 0 || index > 2) return false;
    grip.Set(points[index], 0);
    return true;
}

bool QmDbLeader::PutGrip(int index, const CGePoint& point, double, bool) {
    if (index < 0 || index > 2) return false;
    // The landing's grip follows the point only along the landing; what lies across is ignored.
    // Moving the origin or the text past the other one puts the landing on the other side of the
    // text, since GetLanding chooses the side anew.
    index == 0 ? SetOrigin(point) : index == 1 ? SetLandingFromPoint(point) : SetTextPoint(point);
    return true;
}

/* Files. */

bool QmDbLeader::SaveData(CKwStream& stream) const {
    QmDbDim::SaveData(stream);
    stream.WriteInt1("Alignment", static_cast<uint8_t>(alignment));
    return !stream.HasError();
}

bool QmDbLeader::LoadData(CKwStream& stream) {
    if (!QmDbDim::LoadData(stream)) return false;
    const uint8_t value = stream.ReadInt1();
    // The byte has no sign, so one comparison covers whatever a file may hold; an unknown value
    // becomes 0.
    alignment = value <= 2 ? value : 0;
    return !stream.HasError();
}

void QmDbLeader::SavePoints(CKwStream& stream) const {
    DimSavePoint(stream, "Origin point X", "Origin point Y", def1);
    DimSavePoint(stream, "Text point X", "Text point Y", text_point);
    stream.WriteFloat8("Landing distance", landing);
}

void QmDbLeader::LoadPoints(CKwStream& stream) {
    // The order is that of SavePoints: origin, text point, then the distance.
    DimLoadPoints(stream, {&def1, &text_point});
    stream.ReadFloat8(landing);
    // The rule of SetLandingDistance, for files: a negative distance would run the landing into
    // the text, and NaN would spoil its start.
    if (!(landing >= 0)) landing = 0;
    LoadOldZ(stream);
}

/* Properties. */

template <const QmPropFormat& like, const char16_t*... keys>
static void NameStates(QmPropDesc& row, const QmPropOwner&) {
    // The empty label at the end fills the third place when there are only two keys. With three it
    // isn't read, and fewer than two would reach past the array.
    const std::u16string_view labels[] = {KwTranslate(keys)..., u""};
    row.SetValueLabels(labels[0], labels[1], labels[2]);
}
// Named arrays, because a string literal can't be a template argument.
static constexpr char16_t Center[] = u"PROP_CENTER", Left[] = u"PROP_LEFT", Right[] = u"PROP_RIGHT",
                          Horizontal[] = u"PROP_LDR_HOR", Vertical[] = u"PROP_LDR_VERT",
                          AtMiddle[] = u"PROP_LDR_CENTER", AtCorner[] = u"PROP_LDR_CORNER";
/// A state whose values have names of their own.
template <const QmPropFormat& like, const char16_t*... keys>
static constexpr QmPropFormat AsState = {PropState, PrintLike<like>, ParseLike<like>, NameStates<like, keys...>};

const QmPropTable<QmDbEntity>& QmDbLeader::GetProps() const {
    using L = QmDbLeader;
    using V = QmDimValue;
    constexpr auto x = &CGePoint::x, y = &CGePoint::y;
    // Makes the getter for one coordinate of one end. It copies the member pointers, since the
    // table outlives this call. The rows made with it have no setter: the ends follow from the
    // text, the origin and the distance.
    const auto landing_at = [](CGePoint CGeLine::*end, double CGePoint::*axis) {
        return [=](auto& leader) { return leader.GetLanding().*end.*axis; };
    };
    // Built at the first call and then shared by all leaders, so rows must reach values through
    // the leader they are given, not through `this`.
    static const QmProps<L> props(
        u"PROP_LEADER",
        {
            {4503, AsTextLines, u"PROP_LDR_TEXT", &L::text, &L::SetContent},
            {4502, AsDimStyle, u"PROP_DIM_STYLE", &L::style, &L::SetStyle},
            {4504, AsState<AsWhole, Center, Left, Right>, u"PROP_LDR_ALIGN", &L::alignment, &L::SetAlignment},
            DimRow<L>(4507, u"PROP_LDR_P0X", &V::def1, x, &L::SetOrigin),
            DimRow<L>(4508, u"PROP_LDR_P0Y", &V::def1, y, &L::SetOrigin),
            DimRow<L>(4505, u"PROP_DIM_TPX", &V::text_point, x, &L::SetTextPoint),
            DimRow<L>(4506, u"PROP_DIM_TPY", &V::text_point, y, &L::SetTextPoint),
            {4513, AsReal, u"PROP_LDR_LDIST", &V::landing, &L::SetLandingDistance},
            {4514, AsState<AsYesNo, Horizontal, Vertical>, u"PROP_LDR_LDIR", [](auto& l) { return l.Is(DimVertical); },
             &L::SetVertical},
            {4515, AsState<AsYesNo, AtMiddle, AtCorner>, u"PROP_LDR_LATT", [](auto& l) { return l.Is(DimAtCorner); },
             &L::SetAtCorner},
            PropZ(),
            {4001, "dimension style", &L::style, &L::SetStyle},
            {4003, "always 0", &V::measurement},
            {4004, "the same as 4503", &L::text, &L::SetContent},
            {4509, "start of the landing X", landing_at(&CGeLine::start, x)},
            {4510, "start of the landing Y", landing_at(&CGeLine::start, y)},
            {4511, "end of the landing X", landing_at(&CGeLine::end, x)},
            {4512, "end of the landing Y", landing_at(&CGeLine::end, y)},
            {4516, "width of the text", [](auto& l) { return l.layout.width; }},
            {4517, "height of the text", [](auto& l) { return l.layout.height; }},
        });
    return props;
}
