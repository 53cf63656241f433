/*
 * Stores, draws and edits a line without end, or a ray that begins at its base. The direction is
 * kept as an angle, and a second point one unit along it is made whenever the geometry needs a
 * line through two points.
 */
#include "entities/xline.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/snap.h"
#include "database/view.h"
#include "foundation/stream.h"

bool QmDbXline::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("Base point X", base.x);
    stream.WriteFloat8("Base point Y", base.y);
    stream.WriteFloat8("Direction angle", angle);
    stream.WriteInt1("1-Ray, 0-Xline", ray);
    return !stream.HasError();
}

bool QmDbXline::LoadData(CKwStream& stream) {
    stream.ReadFloat8(base.x);
    stream.ReadFloat8(base.y);
    if (stream.file_version >= 54) {
        stream.ReadFloat8(angle);
    } else {
        // Older files give z and then the direction as a vector. Its length does not matter, as
        // only the angle is kept; the third real is skipped to reach what follows.
        CGePoint direction;
        stream.ReadFloat8(z);
        stream.ReadFloat8(direction.x);
        stream.ReadFloat8(direction.y);
        stream.SkipReals(1);
        angle = direction.GetAngle();
    }
    // The version is tested first so that no byte is taken from a file that has no such flag.
    // Those lines are no rays.
    ray = stream.file_version >= 38 && stream.ReadInt1();
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbXline::GetProps() const {
    static const QmProps<QmDbXline> props(
        u"PROP_XLINE",
        {
            {3141, AsReal, u"PROP_XLINE_X0", [](auto& line) { return line.base.x; }, &QmDbXline::SetBaseX},
            {3142, AsReal, u"PROP_XLINE_Y0", [](auto& line) { return line.base.y; }, &QmDbXline::SetBaseY},
            {3035, AsReal, u"PROP_ENT_Z", &QmDbXline::z, &QmDbXline::SetZ},
            {3144, AsTurn, u"PROP_XLINE_ANG", &QmDbXline::angle, &QmDbXline::SetAngle},
            {3145, AsReal, u"PROP_XLINE_DIRX", [](auto& line) { return line.GetDirection().x; }},
            {3146, AsReal, u"PROP_XLINE_DIRY", [](auto& line) { return line.GetDirection().y; }},
            {3147, AsYesNo, u"PROP_XLINE_RAY", &QmDbXline::ray, &QmDbXline::SetRay},
        });
    return props;
}

bool QmDbXline::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    // The foot is on the endless line, and a negative `along` puts it behind the base. A ray has
    // nothing there, so its nearest point is the base.
    const GeProjection on = GeProjectPointOnLine({base, base + GetDirection()}, request.cursor);
    if (ray) choice.Add(SnapEnd, base);
    choice.Add(SnapNear, ray && on.along < 0 ? base : on.foot);
    if (request.base_valid) {
        const GeProjection from_base = GeProjectPointOnLine({base, base + GetDirection()}, request.base);
        // A point on the line itself has no perpendicular to drop, hence the small tolerance.
        if (from_base.distance > 0.0001) choice.Add(SnapPerpendicular, from_base.foot);
    }
    return choice.Answer();
}

void QmDbXline::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    // An insert can scale X and Y differently and so change the angle, which is why two points are
    // transformed and the angle measured again. At 2 to 1, a direction of 45 degrees becomes about
    // 26.6. If both points fall together there is no direction, and nothing is drawn.
    const CGePoint from = GeTransformedPoint(chain, base), to = GeTransformedPoint(chain, base + GetDirection());
    if (from != to) view.list.AddXline(this, from, chain ? GeAngleOfLine(from, to) : angle, ray);
}

bool QmDbXline::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 1) return false;
    // Both grips sit on the base: 0 moves the line, 1 turns it.
    grip.Set(base, static_cast<uint8_t>(index));
    grip.angle = angle;
    return true;
}

bool QmDbXline::PutGrip(int index, const CGePoint& point, double value, bool) {
    if (index == 0) SetBasePoint(point);
    if (index == 1) SetAngle(value);
    return index == 0 || index == 1;
}

bool QmDbXline::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    // The sign tells the side of the line. A point on it gives 0 and false, as no side is chosen.
    // A ray is measured as if it had no end.
    distance = GeSignedDistToLine({base, base + GetDirection()}, point);
    return distance != 0;
}
