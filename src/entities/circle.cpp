/*
 * Saves, shows, snaps to, edits and takes apart a circle that is kept as a centre and a radius.
 * Diameter, circumference and area are worked out from the radius when read, and their setters
 * turn them back into it. Drawing uses a real circle as long as the chain of inserts allows that
 * and an outline otherwise, while exploding and hatching work on points along the circle.
 */
#include "entities/circle.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/snap.h"
#include "database/view.h"
#include "display/curves.h"
#include "entities/outline.h"
#include "foundation/stream.h"

bool QmDbCircle::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("Center X", center.x);
    stream.WriteFloat8("Center Y", center.y);
    stream.WriteFloat8("Radius", radius);
    return !stream.HasError();
}

bool QmDbCircle::LoadData(CKwStream& stream) {
    EntLoadCenter(stream, *this, center);
    // Starts from the present radius and goes through the setter of the base class, as
    // QmDbCircle::SetRadius would store it as an edit of property 3204.
    double size = radius;
    EntLoadRadius(stream, size);
    CGeCircle::SetRadius(size);
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbCircle::GetProps() const {
    static const QmProps<QmDbCircle> props(
        u"PROP_CIRCLE",
        {
            {3201, AsLength, u"PROP_CIRCLE_X", [](auto& circle) { return circle.center.x; }, &QmDbCircle::SetCenterX},
            {3202, AsLength, u"PROP_CIRCLE_Y", [](auto& circle) { return circle.center.y; }, &QmDbCircle::SetCenterY},
            PropZ(),
            {3204, AsLength, u"PROP_CIRCLE_RAD", &QmDbCircle::radius, &QmDbCircle::SetRadius},
            {3205, AsLength, u"PROP_CIRCLE_DIAM", [](auto& circle) { return 2 * circle.radius; },
             &QmDbCircle::SetDiameter},
            {3206, AsLength, u"PROP_CIRCLE_CFER", [](auto& circle) { return TwoPi * circle.radius; },
             &QmDbCircle::SetCircumference},
            {3207, AsReal, u"PROP_CIRCLE_AREA", [](auto& circle) { return Pi * circle.radius * circle.radius; },
             &QmDbCircle::SetArea},
            PropFilled(3208, u"PROP_CIRCLE_FILLED"),
            PropHasBorder(3209, u"PROP_CIRCLE_BORDER"),
            PropBorderColor(),
        });
    return props;
}

bool QmDbCircle::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    choice.Add(SnapCenter, center);
    for (const CGePoint& side : {CGePoint(radius, 0), CGePoint(-radius, 0), CGePoint(0, radius), CGePoint(0, -radius)})
        choice.Add(SnapQuadrant, center + side);
    choice.Add(SnapNear, GePolarPoint(center, GeAngleOfLine(center, request.cursor), radius));
    // Both of these depend on where the line comes from, so without a base point they are put off.
    if (!request.base_valid) {
        choice.Defer(SnapPerpendicular, this);
        choice.Defer(SnapTangent, this);
        return choice.Answer();
    }
    // With the centre at (0, 0), radius 5 and the base at (10, 0), `foot` is (5, 0) and `opposite`
    // is (-5, 0).
    const CGePoint foot = GePolarPoint(center, GeAngleOfLine(center, request.base), radius),
                   opposite = center * 2 - foot;
    if (GeDistance(center, request.base) > GeTolerance) choice.Add(SnapPerpendicular, foot);
    if (GeDistance(opposite, request.base) > GeTolerance) choice.Add(SnapPerpendicular, opposite);
    CGePoint touching[2];
    // In the same example the tangents touch at (2.5, 4.33) and (2.5, -4.33).
    if (GeTangentPointsOfCircle(request.base, *this, touching))
        for (const CGePoint& point : touching) choice.Add(SnapTangent, point);
    return choice.Answer();
}

void QmDbCircle::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    // A copy, because Insert changes the shape and the entity has to keep its own.
    CGeCircle shown = *this;
    if (shown.Insert(chain)) {
        EntPickInside(*this, view.list.AddCircle(this, shown.center, shown.radius, Has(EntFilled), Has(EntHasBorder)));
        return;
    }
    CGeTrace& outline = EntOutline();
    // Built from the circle's own centre and radius, not from `shown`; the chain is applied later,
    // by EntShowOutline.
    outline.AddEllipse(center, {radius, 0}, {0, radius}, 0, TwoPi);
    EntShowOutline(*this, view, chain, outline, true);
}

bool QmDbCircle::GetGrip(int index, QmGrip& grip) const {
    // The order is that of the indices: the centre first, then right, left, top and bottom.
    const CGePoint to[] = {{0, 0}, {radius, 0}, {-radius, 0}, {0, radius}, {0, -radius}};
    if (index < 0 || index > 4) return false;
    grip.Set(center + to[index], 0);
    return true;
}

bool QmDbCircle::PutGrip(int index, const CGePoint& point, double, bool) {
    // The four outer grips all do the same, as only the distance counts: with the centre at (0,
    // 0), dragging one to (3, 4) gives radius 5.
    if (index == 0)
        SetCenter(point);
    else if (1 <= index && index <= 4)
        SetRadius(GeDistance(center, point));
    return 0 <= index && index <= 4;
}

bool QmDbCircle::Explode(std::vector<QmDbEntity*>& made) {
    std::vector<CGePoint> points;
    GetPoints(EntCountExploded(TwoPi), points);
    return EntExplodeOutline(*this, points, true, made);
}

bool QmDbCircle::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    // Negative inside: with radius 5, a point 3 from the centre gives -2. A point on the circle
    // itself gives no offset, hence false.
    distance = GeDistance(center, point) - radius;
    return distance != 0;
}

void QmDbCircle::GetBoundary(CGeVertexList& outline) const {
    std::vector<CGePoint> points;
    GetPoints(72, points);
    // The standard lets push_back take an element of the vector itself.
    points.push_back(points.front());
    outline.SetPoints(points.data(), points.size(), false);
}
