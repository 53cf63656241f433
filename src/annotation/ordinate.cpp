/*
 * Shows the X or the Y of one point, with a leader from that point to the text. GetAxis picks the
 * coordinate by the DimAlongX mark, and the measurement and the catching of the text both go by
 * it, while the leader runs along the other axis. A text caught level with the point is marked
 * DimCentered, and from then on it follows the point on the measured axis.
 */
#include "annotation/ordinate.h"

#include "annotation/draw.h"

std::u16string QmDbDimOrd::GetShownText() const { return Compose(FormatLength(false)); }

// This is the coordinate itself, not a distance, so it may be negative. The point (12, 5) gives 12
// along X and 5 otherwise.
void QmDbDimOrd::Update() { measurement = def1.*GetAxis(); }

void QmDbDimOrd::SetDefPoint(const CGePoint& point) {
    def1 = point;
    // Only the measured coordinate follows, which keeps the leader straight. Along X, with the
    // text at (12, 20), moving the point to (15, 7) puts the text at (15, 20).
    if (Is(DimCentered)) text_point.*GetAxis() = point.*GetAxis();
    Edited(4106);
}

void QmDbDimOrd::SetTextPoint(const CGePoint& point, double tolerance) {
    const auto axis = GetAxis();
    // Only the measured axis is compared, however far off the text is on the other. With the point
    // at X 12 and a reach of 1, a text put at (12.6, 20) goes to (12, 20).
    const bool caught = std::fabs(point.*axis - def1.*axis) < GetCatch(tolerance);
    text_point = point;
    if (caught) text_point.*axis = def1.*axis;
    Mark(DimCentered, caught);
    Edited(4107);
}

void QmDbDimOrd::SetXDatum(bool on) {
    Mark(DimAlongX, on);
    Edited(4101);
}

void QmDbDimOrd::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    // The text is turned to run along the leader, which is upright when X is told.
    const QmDimLabel label = MakeLabel(Is(DimAlongX) ? HalfPi : 0);
    QmDimPainter painter(*this, view, chain, preview);
    painter.DrawLabel(label);
    painter.DrawDot(def1, DimExtensionPart);

    // From the point straight towards the text, and with a bend to the middle of its near side.
    const QmDimSettings& set = style->set;
    const auto across = Is(DimAlongX) ? &CGePoint::y : &CGePoint::x;
    // `side` points from the point towards the text, and is 1 when both are level.
    const double side = def1.*across > text_point.*across ? -1 : 1, half = label.GetLength() / 2;
    const auto move = [&](CGePoint p, double by) {
        p.*across += side * by;
        return p;
    };
    // The bend lies one text height before the text's near edge. With the text's middle at 30,
    // half its length 4 and a height of 2, a leader from the left bends at 24 and meets the text
    // at 26.
    const CGePoint bend = move(text_point, -half - set.text_height);
    const CGeLine last(bend, move(text_point, half));
    double enter, leave;
    const bool cut = label.Cuts(last, enter, leave);
    // The straight start is two arrow sizes long and begins past the extension offset. The last
    // stretch aims at the far edge, so that Cuts can tell where it meets the text.
    painter.AddLine({move(def1, set.extension_offset), move(def1, set.extension_offset + 2 * set.arrow_size), bend,
                     cut ? last.PointAt(enter) : last.end});
    painter.DrawLines(DimExtensionPart);
}

bool QmDbDimOrd::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 1) return false;
    grip.Set(index ? text_point : def1, 0);
    return true;
}

bool QmDbDimOrd::PutGrip(int index, const CGePoint& point, double, bool) {
    if (index < 0 || index > 1) return false;
    index ? SetTextPoint(point) : SetDefPoint(point);
    return true;
}

void QmDbDimOrd::SavePoints(CKwStream& stream) const {
    DimSavePoint(stream, "Def point X", "Def point Y", def1);
    DimSavePoint(stream, "Text point X", "Text point Y", text_point);
}

void QmDbDimOrd::LoadPoints(CKwStream& stream) {
    // The points must be read in the order in which SavePoints writes them.
    DimLoadPoints(stream, {&def1, &text_point});
    LoadOldZ(stream);
}

const QmPropTable<QmDbEntity>& QmDbDimOrd::GetProps() const {
    using O = QmDbDimOrd;
    using V = QmDimValue;
    constexpr auto x = &CGePoint::x, y = &CGePoint::y;
    // The rows give single coordinates, but their setters take whole points and pass 4106 or 4107
    // to Edited.
    static const QmProps<O> props(
        u"PROP_DIM", {
                         DimStyleRow(),
                         {4101, "tells X, not Y", [](auto& dim) { return dim.Is(DimAlongX); }, &O::SetXDatum},
                         DimRow<O>(4102, u"PROP_DIM_DPX", &V::def1, x, &O::SetDefPoint),
                         DimRow<O>(4103, u"PROP_DIM_DPY", &V::def1, y, &O::SetDefPoint),
                         DimRow<O>(4104, u"PROP_DIM_TPX", &V::text_point, x, &O::PutTextPoint),
                         DimRow<O>(4105, u"PROP_DIM_TPY", &V::text_point, y, &O::PutTextPoint),
                         PropZ(),
                         DimMeasureRow(),
                         DimTextRow(),
                     });
    return props;
}
