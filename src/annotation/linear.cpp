/*
 * Turns two definition points, a text point and an angle into a dimension line, its length and its
 * picture. GetLine projects both points onto the line that runs through the text at `angle`, and
 * the measurement, the drawing, the grips and the catching of the text all start from it. Moving
 * the text off the line therefore moves the line too. Aligned dimensions take their angle from the
 * two points in Update, while rotated ones store and save their own. The setters change the points
 * and then hand a property number to Edited.
 */
#include "annotation/linear.h"

#include "annotation/draw.h"
#include "foundation/stream.h"

std::u16string QmDbDimLinear::GetShownText() const { return Compose(FormatLength(!IsAligned())); }

/* Geometry. */

CGeLine QmDbDimLinear::GetLine() const {
    const CGePoint u = GeDirFromAngle(angle);
    const auto project = [&](const CGePoint& p) {
        const CGePoint way = p - text_point;
        // The dot product with the unit vector `u` gives the distance along the line. With the
        // text at (5, 3) and angle 0, the point (0, 0) has way (-5, -3), product -5, and lands on
        // (0, 3).
        return text_point + u * (way.x * u.x + way.y * u.y);
    };
    return {project(def1), project(def2)};
}

void QmDbDimLinear::Update() {
    // The angle has to be fresh before GetLine reads it. For the points (0, 0) and (3, 4), an
    // aligned dimension measures 5, but a rotated one with angle 0 measures 3.
    if (IsAligned()) angle = GeAngleOfLine(def1, def2);
    measurement = GetLine().GetLength();
}

void QmDbDimLinear::SetDef(CGePoint QmDimValue::*which, const CGePoint& point) {
    this->*which = point;
    // An aligned line turns with its points, so the angle must be renewed before the middle is
    // taken below.
    Update();
    if (Is(DimCentered)) text_point = GetLine().GetMidPoint();
    // These numbers follow the six coordinate rows of GetProps: 4057 and 4058 for aligned
    // dimensions, 4128 and 4129 for rotated ones.
    const int32_t first = IsAligned() ? 4057 : 4128;
    Edited(which == &QmDimValue::def1 ? first : first + 1);
}

void QmDbDimLinear::SetTextPoint(const CGePoint& point, double tolerance, bool along) {
    // Taken before text_point changes, because GetLine runs through the text and would otherwise
    // give the new line.
    const CGeLine line = GetLine();
    const double reach = GetCatch(tolerance);
    Mark(DimCentered, false);
    text_point = point;
    if (reach > 0) {
        const CGePoint u = GeDirFromAngle(angle), way = point - line.GetMidPoint();
        // `beside` is the signed distance from the old line, and `from_middle` the signed distance
        // along it from its middle.
        const double beside = way.y * u.x - way.x * u.y, from_middle = way.x * u.x + way.y * u.y;
        const bool caught = !along && std::fabs(beside) < reach;
        if (caught) text_point = text_point - CGePoint(-u.y, u.x) * beside;
        // With the line from (0, 3) to (10, 3) and a reach of 1, the point (5.4, 3.2) is caught
        // twice and becomes (5, 3), centred. The point (5.4, 6) is not caught: the line moves up
        // to it and the text stays uncentred.
        if ((caught || along) && std::fabs(from_middle) < reach) {
            text_point = text_point - u * from_middle;
            Mark(DimCentered, true);
        }
    }
    Edited(IsAligned() ? 4059 : 4130);
}

void QmDbDimLinear::SetAngle(double value) {
    // The text point stays where it is, so the line turns about the text.
    angle = GeNormalizeAngle(value);
    Edited(4121);
}

/* The picture. */

void QmDbDimLinear::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    const QmDimLabel label = MakeLabel(angle);
    QmDimPainter painter(*this, view, chain, preview);
    painter.DrawLabel(label);

    // Along the dimension line, from one extension line to the other.
    const CGeLine line = GetLine();
    // The direction comes from the ends and not from `angle`, since the second point may project
    // before the first, and then the two are opposite.
    const double length = line.GetLength(), direction = GeAngleOfLine(line.start, line.end);
    const CGePoint u = GeDirFromAngle(direction), to_text = text_point - line.start;
    const double middle = to_text.x * u.x + to_text.y * u.y;
    const double half = style->set.text_horizontal ? 0 : label.GetLength() / 2;
    const double pull1 = GetArrowPull(0), pull2 = GetArrowPull(1), room1 = GetArrowRoom(0), room2 = GetArrowRoom(1);
    // Arrows go outside unless both fit with 15 percent to spare: two rooms of 2.5 need 5.75, so a
    // length of 5 puts them outside and 6 keeps them inside.
    const bool outside = 1.15 * (room1 + room2) > length;
    const auto add = [&](double from, double to) {
        const CGeLine piece(line.start + u * from, line.start + u * to);
        double enter, leave;
        // One that is hidden behind the text is there all the same.
        if (!label.Cuts(piece, enter, leave) || (enter == 0 && leave == 1))
            return painter.AddLine(piece.start, piece.end);
        // `enter` and `leave` are fractions of the piece: 0.4 and 0.6 leave a gap for the text in
        // its middle fifth.
        if (enter > 0) painter.AddLine(piece.start, piece.PointAt(enter));
        if (leave < 1) painter.AddLine(piece.PointAt(leave), piece.end);
    };
    if (outside) {
        // The tail is two arrow rooms long, or reaches the far edge of a text that stands further
        // out. With a room of 3 and half a text of 2, a text at -10 starts it at -12, one at -4 at
        // -6.
        add(middle < -2 * room1 ? middle - half : -2 * room1, -pull1);
        add(0, length);
        add(length + pull2, middle > length + 2 * room2 ? middle + half : length + 2 * room2);
    } else {
        // The arrows fit inside here, but a text beyond an end still gets a line running out to
        // it.
        if (middle < 0) add(middle - half, 0);
        add(pull1, length - pull2);
        if (middle > length) add(length, middle + half);
    }
    // The pieces so far belong to the dimension line. The extension lines are added only
    // afterwards, as they are drawn as another part.
    painter.DrawLines(DimLinePart);

    painter.AddExtension(def1, line.start);
    painter.AddExtension(def2, line.end);
    painter.DrawLines(DimExtensionPart);

    const double turn = outside ? Pi : 0;
    painter.DrawArrow(0, line.start, direction + turn);
    painter.DrawArrow(1, line.end, direction + Pi + turn);
}

/* Grips. */

bool QmDbDimLinear::GetGrip(int index, QmGrip& grip) const {
    const CGeLine line = GetLine();
    const CGePoint points[] = {def1, def2, text_point, line.start, line.end};
    // PutGrip goes by the same numbers: the definition points, the text, then the ends of the
    // line.
    if (index < 0 || index > 4) return false;
    grip.Set(points[index], 0);
    return true;
}

bool QmDbDimLinear::PutGrip(int index, const CGePoint& point, double, bool) {
    switch (index) {
        case 0:
            SetDef1(point);
            return true;
        case 1:
            SetDef2(point);
            return true;
        case 2:
            SetTextPoint(point);
            return true;
        case 3:
        case 4: {
            // The line goes through the point, and the text keeps its place along it.
            const CGePoint n = GeDirFromAngle(angle + HalfPi), way = point - text_point;
            // Only the way across the line counts. At angle 0, with the text at (5, 3), dragging
            // an end to (9, 7) puts the text at (5, 7).
            text_point = text_point + n * (way.x * n.x + way.y * n.y);
            Edited();
            return true;
        }
    }
    return false;
}

void QmDbDimLinear::Stretch(const CGePoint& by) {
    const QmSelSet& selection = block->selection;
    // Asked before anything moves, since afterwards the points are no longer where the window was
    // laid.
    const bool moves1 = selection.InStretchWindow(def1), moves2 = selection.InStretchWindow(def2);
    // All at once: one after the other, they would turn the line on its way.
    StretchPoints(by);
    // The point is set to its own value to run SetDef, which centres the text again once all
    // points are in place.
    if (moves1) SetDef1(def1);
    if (moves2) SetDef2(def2);
    Edited();
}

/* Files. */

void QmDbDimLinear::SavePoints(CKwStream& stream) const {
    DimSavePoint(stream, "Def point1 X", "Def point1 Y", def1);
    DimSavePoint(stream, "Def point2 X", "Def point2 Y", def2);
    DimSavePoint(stream, "Text point X", "Text point Y", text_point);
    // An aligned dimension needs no angle in the file, as Update derives it from the points.
    // LoadPoints must keep the same order and condition.
    if (!IsAligned()) stream.WriteFloat8("Rotation angle", angle);
}

void QmDbDimLinear::LoadPoints(CKwStream& stream) {
    DimLoadPoints(stream, {&def1, &def2, &text_point});
    LoadOldZ(stream);
    if (!IsAligned()) stream.ReadFloat8(angle);
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbDimLinear::GetProps() const {
    using L = QmDbDimLinear;
    using V = QmDimValue;
    const auto rows = [](int32_t first) {
        constexpr auto x = &CGePoint::x, y = &CGePoint::y;
        return std::vector<QmProp<L>>{
            DimRow<L>(first, u"PROP_DIM_DP1X", &V::def1, x, &L::SetDef1),
            DimRow<L>(first + 1, u"PROP_DIM_DP1Y", &V::def1, y, &L::SetDef1),
            DimRow<L>(first + 2, u"PROP_DIM_DP2X", &V::def2, x, &L::SetDef2),
            DimRow<L>(first + 3, u"PROP_DIM_DP2Y", &V::def2, y, &L::SetDef2),
            DimRow<L>(first + 4, u"PROP_DIM_TPX", &V::text_point, x, &L::PutTextPoint),
            DimRow<L>(first + 5, u"PROP_DIM_TPY", &V::text_point, y, &L::PutTextPoint),
            PropZ(),
            DimMeasureRow(),
            DimTextRow(),
        };
    };
    const auto with = [](std::vector<QmProp<L>> begin, const std::vector<QmProp<L>>& rest) {
        begin.insert(begin.end(), rest.begin(), rest.end());
        return begin;
    };
    // Each table is built once, on first use, and shared. Two are needed because the numbers
    // differ and only rotated dimensions offer an angle.
    static const QmProps<L> rotated(
        u"PROP_DIM", with({DimStyleRow(), {4121, AsTurn, u"PROP_DIM_ANGLE", &V::angle, &L::SetAngle}}, rows(4122)));
    static const QmProps<L> aligned(u"PROP_DIM", with({DimStyleRow()}, rows(4051)));
    return IsAligned() ? aligned : rotated;
}
