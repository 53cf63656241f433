/*
 * Makes an editable entity of a curve that is stored as two end points and the directions there.
 * The corner where these directions meet is not stored but derived, and can still be set as a
 * property or dragged as a grip. Property edits pass through Reshape, while PutGrip changes the
 * values directly and reports at the end. The measured length comes from a chain of straight
 * pieces, not from a formula.
 */
#include "entities/bezier.h"

#include "database/property.h"
#include "database/view.h"
#include "entities/outline.h"
#include "foundation/options.h"
#include "foundation/stream.h"

bool QmDbBezier2::SaveData(CKwStream& stream) const {
    stream.WriteInt1("Flags", file_flags);
    stream.WriteFloat8("Start X", start.x);
    stream.WriteFloat8("Start Y", start.y);
    stream.WriteFloat8("Start Angle", start_angle);
    stream.WriteFloat8("End X", end.x);
    stream.WriteFloat8("End Y", end.y);
    stream.WriteFloat8("End Angle", end_angle);
    return !stream.HasError();
}

bool QmDbBezier2::LoadData(CKwStream& stream) {
    // Kept as it was read, so that SaveData can write the same byte back.
    file_flags = stream.ReadInt1();
    // The order is that of SaveData, with each angle after its point.
    for (double* value : {&start.x, &start.y, &start_angle, &end.x, &end.y, &end_angle}) stream.ReadFloat8(*value);
    return !stream.HasError();
}

/* Rows of the property window; hosts reach none of them by number. */

static QmProp<QmDbBezier2> Coordinate(int32_t id, const char16_t* key, CGePoint CGeBezier::*point,
                                      double CGePoint::*axis) {
    // One function serves four rows, as the pointers to members choose the end and the axis. The
    // outer functions copy these pointers, because the table outlives this call.
    return {
        id,
        AsLength,
        key,
        [=](auto& curve) { return curve.GetValue().*point.*axis; },
        [=](QmDbBezier2& curve, double value) { curve.Reshape([&](CGeBezier& shape) { shape.*point.*axis = value; }); },
        PropRowOnly};
}

static QmProp<QmDbBezier2> Angle(int32_t id, const char16_t* key, double CGeBezier::*angle) {
    return {id,
            AsTurn,
            key,
            angle,
            [=](QmDbBezier2& curve, double value) { curve.Reshape([&](CGeBezier& shape) { shape.*angle = value; }); },
            PropRowOnly};
}

static QmProp<QmDbBezier2> Vertex(int32_t id, const char16_t* key, double CGePoint::*axis) {
    return {id,
            AsLength,
            key,
            [=](auto& curve) { return curve.GetValue().GetCorner().vertex.*axis; },
            [=](QmDbBezier2& curve, double value) {
                // The corner has to be set as a whole, so the other coordinate is taken from the
                // present one: with the corner at (4, 3), setting X to 6 asks for (6, 3).
                CGePoint vertex = curve.GetValue().GetCorner().vertex;
                vertex.*axis = value;
                curve.Reshape([&](CGeBezier& shape) { shape.SetVertex(vertex); });
            },
            PropRowOnly};
}

const QmPropTable<QmDbEntity>& QmDbBezier2::GetProps() const {
    static const QmProps<QmDbBezier2> props(
        u"PROP_BEZ", {
                         Coordinate(3741, u"PROP_BEZ_X1", &CGeBezier::start, &CGePoint::x),
                         Coordinate(3742, u"PROP_BEZ_Y1", &CGeBezier::start, &CGePoint::y),
                         Angle(3743, u"PROP_BEZ_ANG1", &CGeBezier::start_angle),
                         Coordinate(3744, u"PROP_BEZ_X2", &CGeBezier::end, &CGePoint::x),
                         Coordinate(3745, u"PROP_BEZ_Y2", &CGeBezier::end, &CGePoint::y),
                         Angle(3746, u"PROP_BEZ_ANG2", &CGeBezier::end_angle),
                         Vertex(3747, u"PROP_BEZ_XV", &CGePoint::x),
                         Vertex(3748, u"PROP_BEZ_YV", &CGePoint::y),
                         {3749, AsLength, u"PROP_BEZ_LEN", &QmDbBezier2::GetLength, nullptr, PropRowOnly},
                         {3750, AsOpening, u"PROP_BEZ_INCANG", [](auto& curve) { return curve.GetCorner().angle; },
                          nullptr, PropRowOnly},
                     });
    return props;
}

void QmDbBezier2::Set(const CGePoint& from, const CGePoint& to, double from_angle, double to_angle) {
    // Both must be 0. From (0, 0) to (10, 10) they then become 45 degrees, the direction of the
    // chord; with 0 and 30 they stay as given.
    const bool straight = from_angle == 0 && to_angle == 0;
    const double chord = GeAngleOfLine(from, to);
    SetValue({from, to, straight ? chord : from_angle, straight ? chord : to_angle});
}

void QmDbBezier2::GetOutline(std::vector<CGePoint>& points) const {
    constexpr int most = 100;
    const int count = Options->spline_segments;
    // A corner sharper than a right angle bends the curve more and gets twice as many segments, up
    // to the limit: 40 become 80, but 60 become 100 instead of 120.
    GetPoints(std::min(GetCorner().angle < HalfPi ? 2 * count : count, most), points);
}

double QmDbBezier2::GetLength() const {
    std::vector<CGePoint> points;
    GetOutline(points);
    double length = 0;
    // Adds up chords, so the result depends on the segments set in the options. Fewer than two
    // points give 0.
    for (size_t i = 1; i < points.size(); ++i) length += GeDistance(points[i - 1], points[i]);
    return length;
}

void QmDbBezier2::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    CGeTrace& outline = EntOutline();
    GetTrace(outline);
    EntShowOutline(*this, view, chain, outline, false);
}

bool QmDbBezier2::GetGrip(int index, QmGrip& grip) const {
    // The order is shared with PutGrip. Two grips stand on each end: the first moves the point,
    // the other turns the direction there.
    const struct {
        CGePoint point;
        uint8_t kind;
        double angle;
    } grips[] = {
        {start, 0, 0}, {end, 0, 0}, {start, 3, start_angle}, {end, 3, end_angle}, {GetCorner().vertex, 0, 0},
    };
    if (index < 0 || index >= static_cast<int>(std::size(grips))) return false;
    grip.Set(grips[index].point, grips[index].kind);
    grip.angle = grips[index].angle;
    return true;
}

bool QmDbBezier2::PutGrip(int index, const CGePoint& point, double angle, bool final) {
    switch (index) {
        case 0:
            start = point;
            break;
        case 1:
            end = point;
            break;
        case 2:
            start_angle = GeNormalizeAngle(angle);
            break;
        case 3:
            end_angle = angle;
            break;
        case 4:
            // Moves the corner between the ends, which reshapes the curve without an angle being
            // given.
            SetVertex(point);
            break;
        default:
            return false;
    }
    // The values above have changed even when this is not final; just the report waits for the end
    // of the drag.
    if (final) Reshaped();
    return true;
}

void QmDbBezier2::Stretch(const CGePoint& by) {
    // Each end is tested on its own. With both in the window the curve is shifted as it is; with
    // one, it is stretched while both end directions stay.
    for (CGePoint* point : {&start, &end})
        if (block->selection.InStretchWindow(*point)) *point = *point + by;
}
