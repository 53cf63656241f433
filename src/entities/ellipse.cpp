/*
 * Stores, shows and edits an ellipse or a part of one. The inherited CGeEllipse does the geometry,
 * and the setters here wrap its setters and then call Reshaped with the number of the property
 * that changed. Property table and grips both end in these setters, while loading goes past them
 * to the plain geometry. Angles are kept relative to the ellipse's own axis, so rotation is
 * subtracted from a direction in the drawing and added again on the way out. Drawing, exploding
 * and hatch outlines all turn the curve into points first.
 */
#include "entities/ellipse.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/snap.h"
#include "database/view.h"
#include "entities/outline.h"
#include "foundation/options.h"
#include "foundation/stream.h"

// The names do not come back when reading, so the order of these writes is the format: LoadData
// has to take the values in the same order.
bool QmDbEllipse::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("Center X", center.x);
    stream.WriteFloat8("Center Y", center.y);
    stream.WriteFloat8("Radius1", radius1);
    stream.WriteFloat8("Radius2", radius2);
    stream.WriteFloat8("Rotation angle", rotation);
    stream.WriteFloat8("Start angle", start);
    stream.WriteFloat8("Arc included angle", sweep);
    stream.WriteInt1("Ellipse Flags", sector);
    return !stream.HasError();
}

bool QmDbEllipse::LoadData(CKwStream& stream) {
    EntLoadCenter(stream, *this, center);
    // Everything is read into locals first, so that SetRadii gets both radii at once. They start
    // from the present radii, which EntLoadRadius receives by reference.
    double along = radius1, across = radius2, turned = 0, from = 0, turn = 0;
    for (double* value : {&along, &across}) EntLoadRadius(stream, *value);
    for (double* value : {&turned, &from, &turn}) stream.ReadFloat8(*value);
    SetRadii(along, across);
    // The qualified calls reach the plain geometry setters. The ones of this class would call
    // Reshaped for an entity that is only half loaded.
    CGeEllipse::SetRotation(turned);
    CGeEllipse::SetStartAngle(from);
    SetSweep(turn);
    sector = stream.ReadInt1();
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbEllipse::GetProps() const {
    // Built on the first call and shared by all ellipses. An entry without a setter, such as the
    // end point or the length, is derived and can only be read. The numbers are the ones the
    // setters report, so both places must change together.
    static const QmProps<QmDbEllipse> props(
        u"PROP_ELLIPSE",
        {
            {3261, AsLength, u"PROP_ELL_XCEN", [](auto& ellipse) { return ellipse.center.x; },
             &QmDbEllipse::SetCenterX},
            {3262, AsLength, u"PROP_ELL_YCEN", [](auto& ellipse) { return ellipse.center.y; },
             &QmDbEllipse::SetCenterY},
            PropZ(),
            {3271, AsLength, u"PROP_ELL_XSTA", [](auto& ellipse) { return ellipse.GetStartPoint().x; }},
            {3272, AsLength, u"PROP_ELL_YSTA", [](auto& ellipse) { return ellipse.GetStartPoint().y; }},
            {3273, AsLength, u"PROP_ELL_XEND", [](auto& ellipse) { return ellipse.GetEndPoint().x; }},
            {3274, AsLength, u"PROP_ELL_YEND", [](auto& ellipse) { return ellipse.GetEndPoint().y; }},
            {3264, AsLength, u"PROP_ELL_R1", &QmDbEllipse::radius1, &QmDbEllipse::SetRadius1},
            {3265, AsLength, u"PROP_ELL_R2", &QmDbEllipse::radius2, &QmDbEllipse::SetRadius2},
            {3266, AsLength, u"PROP_ELL_RATIO", &QmDbEllipse::GetRatio, &QmDbEllipse::SetRatio},
            {3267, AsTurn, u"PROP_ELL_ROTATION", &QmDbEllipse::rotation, &QmDbEllipse::SetRotation},
            {3268, AsTurn, u"PROP_ELL_ANGSTA", &QmDbEllipse::start, &QmDbEllipse::SetStartAngle},
            {3269, AsSweep, u"PROP_ELL_ANGARC", &QmDbEllipse::sweep, &QmDbEllipse::SetArcAngle},
            {3270, AsTurn, u"PROP_ELL_ANGEND", &QmDbEllipse::GetEndAngle},
            {3276, AsLength, u"PROP_ELL_LEN", &QmDbEllipse::GetLength},
            {3277, AsReal, u"PROP_ELL_AREA", &QmDbEllipse::GetArea},
            {3278, "closed", &QmDbEllipse::IsClosed},
            {3279, "runs counter-clockwise", [](auto& ellipse) { return ellipse.sweep >= 0; }},
            {3282, AsYesNo, u"PROP_ARC_SECTOR", &QmDbEllipse::sector, &QmDbEllipse::SetSector},
            PropFilled(3280, u"PROP_ELL_FILLED"),
            PropHasBorder(3281, u"PROP_ARC_BORDER"),
            PropBorderColor(),
        });
    return props;
}

bool QmDbEllipse::SetRadius1(double value) {
    // A refused radius leaves without Reshaped, so nothing is reported as changed.
    if (!CGeEllipse::SetRadius1(value)) return false;
    Reshaped(3264);
    return true;
}

bool QmDbEllipse::SetRadius2(double value) {
    if (!CGeEllipse::SetRadius2(value)) return false;
    Reshaped(3265);
    return true;
}

void QmDbEllipse::SetRatio(double value) {
    CGeEllipse::SetRatio(value);
    Reshaped(3266);
}

void QmDbEllipse::SetRotation(double value) {
    CGeEllipse::SetRotation(value);
    Reshaped(3267);
}

void QmDbEllipse::SetStartAngle(double value) {
    CGeEllipse::SetStartAngle(value);
    Reshaped(3268);
}

void QmDbEllipse::SetArcAngle(double value) {
    SetSweep(value);
    Reshaped(3269);
}

bool QmDbEllipse::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    const CGePoint ends[] = {GetStartPoint(), GetEndPoint()};
    if (IsArc())
        for (const CGePoint& end : ends) choice.Add(SnapEnd, end);
    choice.Add(SnapCenter, center);
    CGePoint axes[4];
    GetAxisPoints(axes);
    // Points 0 and 1 lie on the first axis, 2 and 3 on the second, as PutGrip treats them too.
    // This order therefore goes round the ellipse. Those outside the arc are passed over.
    for (int i : {0, 2, 1, 3})
        if (IsPointInSweep(axes[i])) choice.Add(SnapQuadrant, axes[i]);
    // Where the cursor's direction meets the arc, the near point lies in that direction from the
    // centre, which is not quite the closest one. Elsewhere an end counts if it is within the
    // aperture.
    if (IsPointInSweep(request.cursor))
        choice.Add(SnapNear, PointAtPolarAngle(GeAngleOfLine(center, request.cursor) - rotation));
    else
        for (const CGePoint& end : ends)
            if (GeDistance(end, request.cursor) <= request.aperture) choice.Add(SnapNear, end);
    if (request.base_valid && (request.modes & SnapPerpendicular)) {
        // An ellipse has at most four perpendiculars from a point. A foot within 0.0001 of the
        // base is dropped, since a base on the curve would otherwise snap to itself.
        CGePoint feet[4];
        for (int i = 0, count = GetFeet(request.base, feet); i < count; ++i)
            if (IsPointInSweep(feet[i]) && GeDistance(feet[i], request.base) > 0.0001)
                choice.Add(SnapPerpendicular, feet[i]);
    }
    return choice.Answer();
}

int QmDbEllipse::GetPointCount(int quarter) const {
    if (quarter <= 0) quarter = Options->spline_segments;
    const double size = std::fabs(sweep);
    // Counts begun quarters, whichever way the arc runs. A sweep of 200 degrees takes 3 quarters,
    // so with 8 lines for each that is 3 * 8 + 1 = 25 points. Exactly 180 degrees still takes 2.
    const int quarters = IsClosed() || size > ThreeHalfPi ? 4 : size > Pi ? 3 : size > HalfPi ? 2 : 1;
    return quarters * quarter + 1;
}

void QmDbEllipse::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    CGeTrace& outline = EntOutline();
    GetTrace(outline);
    EntShowOutline(*this, view, chain, outline, IsClosed() || sector);
}

bool QmDbEllipse::GetGrip(int index, QmGrip& grip) const {
    CGePoint axes[4];
    GetAxisPoints(axes);
    // The place in this list is the grip index that PutGrip switches on, so the two must stay in
    // step. Grips 0 and 1 share the centre: one moves, the other turns. Angles here are directions
    // in the drawing, hence the added rotation.
    const struct {
        CGePoint point;
        uint8_t kind;
        double angle;
    } grips[] = {
        {center, 0, 0},
        {center, 1, rotation},
        {axes[0], 0, 0},
        {axes[1], 0, 0},
        {axes[2], 0, 0},
        {axes[3], 0, 0},
        {GetStartPoint(), 2, start + rotation},
        {GetEndPoint(), 3, GetEndAngle() + rotation},
    };
    if (index < 0 || index >= static_cast<int>(std::size(grips))) return false;
    grip.Set(grips[index].point, grips[index].kind);
    grip.angle = grips[index].angle;
    return true;
}

bool QmDbEllipse::PutGrip(int index, const CGePoint& point, double angle, bool final) {
    // Both ends are taken before anything changes, because a new start angle moves the end along
    // with it.
    const CGePoint from = GetStartPoint(), to = GetEndPoint();
    // From one direction to another, the way the arc runs.
    const auto turn = [this](const CGePoint& a, const CGePoint& b) {
        return sweep >= 0 ? GeAngleAtVertex(center, b, a) : -GeAngleAtVertex(center, a, b);
    };
    switch (index) {
        case 0:
            center = point;
            // While dragging, the centre moves without Reshaped, which is called for the final
            // position.
            if (final) Reshaped();
            break;
        case 1:
            SetRotation(angle);
            break;
        case 2:
        case 3:
            SetRadius1(GeDistance(center, point));
            break;
        case 4:
        case 5:
            SetRadius2(GeDistance(center, point));
            break;
        case 6:
            // Moves the start and then fits the sweep so that the end stays put: an arc from 10 to
            // 100 degrees whose start goes to 40 gets a sweep of 60. The plain setter is used, so
            // that Reshaped runs once, when both values agree.
            CGeEllipse::SetStartAngle(GeAngleOfLine(center, point) - rotation);
            SetArcAngle(turn(point, to));
            break;
        case 7:
            SetArcAngle(turn(from, point));
            break;
        default:
            return false;
    }
    return true;
}

bool QmDbEllipse::Explode(std::vector<QmDbEntity*>& made) {
    std::vector<CGePoint> points;
    // A closed one is counted as a full turn whatever its sweep says; a sector asks for two points
    // more than its arc.
    GetPoints(IsClosed() ? EntCountExploded(TwoPi) : EntCountExploded(sweep) + 2 * sector, points);
    return EntExplodeOutline(*this, points, IsClosed() || sector, made);
}

bool QmDbEllipse::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    const CGePoint on = PointAtPolarAngle(GeAngleOfLine(center, point) - rotation);
    // Compares the distances of the point and of the curve from the centre in the same direction,
    // and scales that by radius1. With radius1 10, a point twice as far out as the curve gives 10,
    // one halfway in gives -5. On the curve it is 0, which answers false.
    distance = radius1 * (GeDistance(center, point) / GeDistance(center, on) - 1);
    return distance != 0;
}

void QmDbEllipse::GetBoundary(CGeVertexList& outline, int quarter) const {
    std::vector<CGePoint> points;
    GetPoints(GetPointCount(quarter), points);
    // Joins the outline up even where the ends of an arc lie apart.
    points.push_back(points.front());
    outline.SetPoints(points.data(), points.size(), false);
}
