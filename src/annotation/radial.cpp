/*
 * Dimensions a circle given by its centre and one point on it, as a radius or a diameter. Angle
 * and measurement are derived from these two points in Update. The setters keep the text and the
 * point on the circle on one ray and then call Place, which marks whether the text is inside the
 * circle. That mark decides the sign of the text's distance in SetDef, and in Regen which lines
 * and arrows are drawn.
 */
#include "annotation/radial.h"

#include "annotation/draw.h"

#include <algorithm>

std::u16string QmDbDimRadial::GetShownText() const {
    return Compose(FormatLength(false), IsDiameter() ? u"\u2205" : u"R");
}

/* Geometry. */

void QmDbDimRadial::Update() {
    // With the centre at (0, 0) and the point at (3, 4), the radius measures 5 and the diameter
    // 10.
    angle = GeAngleOfLine(center, def1);
    measurement = GetRadius() * (IsDiameter() ? 2 : 1);
}

void QmDbDimRadial::Place(int32_t property) {
    // A text exactly on the circle counts as outside. The points must be final before this runs,
    // because SetDef and Regen rely on the mark.
    Mark(DimTextInside, GeDistance(center, text_point) < GetRadius());
    Edited(property);
}

void QmDbDimRadial::SetDef(CGePoint QmDimValue::*which, const CGePoint& point) {
    // The text keeps its distance from the circle.
    const double distance = GeDistance(def1, text_point) * (Is(DimTextInside) ? -1 : 1);
    // The distance above had to be taken first, from the old point and the old mark.
    this->*which = point;
    // A negative distance leads back towards the centre. With the centre at (0, 0) and the point
    // moved from (10, 0) to (0, 20), a text at (13, 0) goes to (0, 23), and one at (6, 0) goes to
    // (0, 16).
    text_point = GePolarPoint(def1, GeAngleOfLine(center, def1), distance);
    const int32_t first = IsDiameter() ? 4079 : 4092;
    Place(which == &QmDimValue::center ? first : first + 1);
}

void QmDbDimRadial::SetTextPoint(const CGePoint& point, double tolerance) {
    const double radius = GetRadius(), reach = GetCatch(tolerance);
    // This is the place on the present ray that is as far from the centre as the new point, so
    // catching the text turns it but keeps its distance.
    const CGePoint on_ray = GePolarPoint(center, GeAngleOfLine(center, def1), GeDistance(center, point));
    const bool caught = reach > 0 && GeIsNearPoint(point, on_ray, reach);
    text_point = caught ? on_ray : point;
    // The circle keeps its size and only its point goes round. With the centre at (0, 0) and a
    // radius of 10, a text put at (0, 15) takes the point to (0, 10).
    if (!caught) def1 = GePolarPoint(center, GeAngleOfLine(center, point), radius);
    Place(IsDiameter() ? 4081 : 4094);
}

void QmDbDimRadial::Scale(const CGePoint& base, double sx, double sy) {
    // Circles stay round, and take the smaller factor.
    const double radius = GetRadius() * std::min(std::fabs(sx), std::fabs(sy));
    // This moves the points, so the radius had to be worked out before. Factors of 2 and 3 turn a
    // radius of 10 into 20.
    QmDbDim::Scale(base, sx, sy);
    if (std::fabs(sx) == std::fabs(sy)) return;
    // Uneven factors leave the point at some other distance, so it is put back on the round circle
    // along its new direction. The text may then be on the other side, which Place finds out.
    def1 = GePolarPoint(center, GeAngleOfLine(center, def1), radius);
    Place(0);
}

/* The picture. */

void QmDbDimRadial::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    const QmDimLabel label = MakeLabel(angle);
    QmDimPainter painter(*this, view, chain, preview);
    painter.DrawLabel(label);

    const bool inside = Is(DimTextInside);
    const CGePoint u = GeDirFromAngle(angle);
    // `side` turns the leader inwards for a text inside the circle.
    const double side = inside ? -1 : 1, radius = GetRadius();
    if (inside) {
        painter.DrawDot(center, DimLinePart);
    } else if (IsDiameter()) {
        // A short tail behind the far arrow, starting two arrow sizes outside the circle: 15 from
        // the centre for a radius of 10 and arrows of 2.5. The line across the whole circle
        // follows.
        painter.AddLine(center - u * (radius + 2 * style->set.arrow_size), center - u * (radius + GetArrowPull(1)));
        painter.AddLine(GetOppositePoint(), def1);
    } else {
        painter.AddLine(center, def1);
    }
    // The leader ends at the text, or runs along it to its end.
    const CGeLine leader(def1 + u * (side * GetArrowPull(1)), text_point + u * (side * label.GetLength() / 2));
    double enter, leave;
    // A leader that misses the text, or lies wholly behind it, is drawn whole. One that meets the
    // text stops there, and one that starts within it shows only what comes out at the far end.
    if (!label.Cuts(leader, enter, leave) || (enter == 0 && leave == 1))
        painter.AddLine(leader.start, leader.end);
    else if (enter > 0)
        painter.AddLine(leader.start, leader.PointAt(enter));
    else
        painter.AddLine(leader.PointAt(leave), leader.end);
    painter.DrawLines(DimLinePart);

    painter.DrawArrow(1, def1, inside ? angle + Pi : angle);
    // The second arrow belongs to the line across the circle, which is not drawn when the text is
    // inside.
    if (IsDiameter() && !inside) painter.DrawArrow(0, GetOppositePoint(), angle + Pi);
}

/* Grips. */

bool QmDbDimRadial::GetGrip(int index, QmGrip& grip) const {
    const CGePoint points[] = {center, def1, IsDiameter() ? GetOppositePoint() : text_point, text_point};
    // A radius has three grips, the last being the text. A diameter has its other end third and
    // the text fourth.
    if (index < 0 || index > (IsDiameter() ? 3 : 2)) return false;
    grip.Set(points[index], 0);
    return true;
}

bool QmDbDimRadial::PutGrip(int index, const CGePoint& point, double, bool) {
    QmGrip grip;
    // GetGrip serves as the range check, so both methods accept the same numbers.
    if (!GetGrip(index, grip)) return false;
    // Dragging the other end of a diameter sets the point opposite to it, and the centre stays.
    // With the centre at (5, 5), a drag to (1, 5) sets the point to (9, 5).
    if (index == 0)
        SetCenter(point);
    else if (index == 1)
        SetRadialPoint(point);
    else if (index == 2 && IsDiameter())
        SetRadialPoint(center * 2 - point);
    else
        SetTextPoint(point);
    return true;
}

/* Files. */

void QmDbDimRadial::SavePoints(CKwStream& stream) const {
    DimSavePoint(stream, "Center point X", "Center point Y", center);
    DimSavePoint(stream, "Radial point X", "Radial point Y", def1);
    DimSavePoint(stream, "Text point X", "Text point Y", text_point);
}

void QmDbDimRadial::LoadPoints(CKwStream& stream) {
    // The same order as in SavePoints. The angle is not in the file, since Update derives it.
    DimLoadPoints(stream, {&center, &def1, &text_point});
    LoadOldZ(stream);
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbDimRadial::GetProps() const {
    using R = QmDbDimRadial;
    using V = QmDimValue;
    // Between the numbers of the two points and those of the text, a diameter has those of its other end.
    const auto rows = [](int32_t first, int32_t text, std::vector<QmProp<R>> others) {
        constexpr auto x = &CGePoint::x, y = &CGePoint::y;
        std::vector<QmProp<R>> all{
            DimStyleRow(),
            DimRow<R>(first, u"PROP_DIM_CPX", &V::center, x, &R::SetCenter),
            DimRow<R>(first + 1, u"PROP_DIM_CPY", &V::center, y, &R::SetCenter),
            DimRow<R>(first + 2, u"PROP_DIM_RPX", &V::def1, x, &R::SetRadialPoint),
            DimRow<R>(first + 3, u"PROP_DIM_RPY", &V::def1, y, &R::SetRadialPoint),
            DimRow<R>(text, u"PROP_DIM_TPX", &V::text_point, x, &R::PutTextPoint),
            DimRow<R>(text + 1, u"PROP_DIM_TPY", &V::text_point, y, &R::PutTextPoint),
            PropZ(),
            DimMeasureRow(),
            DimTextRow(),
        };
        // The extra rows come last in the list, although their numbers lie before those of the
        // text.
        all.insert(all.end(), others.begin(), others.end());
        return all;
    };
    static const QmProps<R> radius(u"PROP_DIM", rows(4086, 4090, {}));
    // The other end has no setters here, so these two rows only tell its coordinates.
    static const QmProps<R> diameter(
        u"PROP_DIM", rows(4071, 4077,
                          {{4075, "other end of the diameter X", [](auto& dim) { return dim.GetOppositePoint().x; }},
                           {4076, "other end of the diameter Y", [](auto& dim) { return dim.GetOppositePoint().y; }}}));
    return IsDiameter() ? diameter : radius;
}
