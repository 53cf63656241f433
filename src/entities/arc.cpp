/*
 * Makes an editable entity of a circular arc that is kept as center, radius, start angle and
 * signed sweep. Its end and middle points are worked out from these, for snaps and grips alike.
 * Edits go one of two ways: a setter changes a single value and reports it, or three points are
 * solved for a new arc, which is then reported as a whole.
 */
#include "entities/arc.h"

#include "database/block.h"
#include "database/property.h"
#include "database/snap.h"
#include "database/view.h"
#include "display/curves.h"
#include "entities/circle.h"
#include "entities/outline.h"
#include "foundation/stream.h"

bool QmDbArc::SaveData(CKwStream& stream) const {
    // LoadData reads the values by their order, so both must change together.
    stream.WriteFloat8("Center X", center.x);
    stream.WriteFloat8("Center Y", center.y);
    stream.WriteFloat8("Radius", radius);
    stream.WriteFloat8("Start Angle", start);
    stream.WriteFloat8("Arc Angle", sweep);
    stream.WriteInt1("Arc flags", sector);
    return !stream.HasError();
}

bool QmDbArc::LoadData(CKwStream& stream) {
    EntLoadCenter(stream, *this, center);
    EntLoadRadius(stream, radius);
    // Read into copies and handed to the setters of CGeArc, not to those of the entity, which
    // would report a change while loading.
    double from = start, turn = sweep;
    stream.ReadFloat8(from);
    stream.ReadFloat8(turn);
    CGeArc::SetStartAngle(from);
    CGeArc::SetSweep(turn);
    // Files before 39 have no such byte. It must not be read there, or what follows would be taken
    // from the wrong place; their arcs are no sectors.
    sector = stream.file_version >= 39 && stream.ReadInt1();
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbArc::GetProps() const {
    // Built at the first call and shared by all arcs. End points, end angle, length and area have
    // no setter, since they follow from the stored values.
    static const QmProps<QmDbArc> props(
        u"PROP_ARC",
        {
            {3231, AsLength, u"PROP_ARC_XCEN", [](auto& arc) { return arc.center.x; }, &QmDbArc::SetCenterX},
            {3232, AsLength, u"PROP_ARC_YCEN", [](auto& arc) { return arc.center.y; }, &QmDbArc::SetCenterY},
            PropZ(),
            {3238, AsLength, u"PROP_ARC_XSTA", [](auto& arc) { return arc.GetStartPoint().x; }},
            {3239, AsLength, u"PROP_ARC_YSTA", [](auto& arc) { return arc.GetStartPoint().y; }},
            {3241, AsLength, u"PROP_ARC_XEND", [](auto& arc) { return arc.GetEndPoint().x; }},
            {3242, AsLength, u"PROP_ARC_YEND", [](auto& arc) { return arc.GetEndPoint().y; }},
            {3234, AsLength, u"PROP_ARC_RAD", &QmDbArc::radius, &QmDbArc::SetRadius},
            {3235, AsTurn, u"PROP_ARC_ANGSTA", &QmDbArc::start, &QmDbArc::SetStartAngle},
            {3236, AsSweep, u"PROP_ARC_ANGARC", &QmDbArc::sweep, &QmDbArc::SetArcAngle},
            {3237, AsTurn, u"PROP_ARC_ANGEND", &QmDbArc::GetEndAngle},
            {3244, AsLength, u"PROP_ARC_LEN", &QmDbArc::GetLength},
            {3245, AsLength, u"PROP_ARC_CHLEN", &QmDbArc::GetChordLength},
            {3246, AsReal, u"PROP_ARC_AREA", &QmDbArc::GetSegmentArea},
            {3247, "runs counter-clockwise", &QmDbArc::IsCounterClockwise},
            {3250, AsYesNo, u"PROP_ARC_SECTOR", &QmDbArc::sector, &QmDbArc::SetSector},
            PropFilled(3248, u"PROP_ARC_FILLED"),
            PropHasBorder(3249, u"PROP_ARC_BORDER"),
            PropBorderColor(),
        });
    return props;
}

bool QmDbArc::SetRadius(double value) {
    // Too small a radius is refused before anything is changed or reported.
    if (!GeIsVisibleSize(value)) return false;
    // The number is that of the row in GetProps, as in the other setters.
    Put(radius, value, 3234);
    return true;
}

void QmDbArc::SetStartAngle(double value) {
    CGeArc::SetStartAngle(value);
    Reshaped(3235);
}

void QmDbArc::SetArcAngle(double value) {
    CGeArc::SetSweep(value);
    Reshaped(3236);
}

bool QmDbArc::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    const CGePoint from = GetStartPoint(), to = GetEndPoint();
    // For points that are found on the full circle: those outside the sweep are dropped.
    const auto add_on_arc = [&](QmOsnapMode mode, const CGePoint& point) {
        if (IsPointInSweep(point)) choice.Add(mode, point);
    };
    choice.Add(SnapEnd, from);
    choice.Add(SnapEnd, to);
    choice.Add(SnapMid, GetMidPoint());
    choice.Add(SnapCenter, center);
    for (const CGePoint& side : {CGePoint(radius, 0), CGePoint(0, radius), CGePoint(-radius, 0), CGePoint(0, -radius)})
        add_on_arc(SnapQuadrant, center + side);
    // The nearest point lies in the direction of the cursor. When the arc does not reach that
    // direction, the ends take its place, if they are within the aperture.
    if (IsPointInSweep(request.cursor))
        choice.Add(SnapNear, PointAt(GeAngleOfLine(center, request.cursor)));
    else
        for (const CGePoint& end : {from, to})
            if (GeDistance(end, request.cursor) <= request.aperture) choice.Add(SnapNear, end);
    // Both of these snaps depend on where the line starts. Until that is known, they are put off.
    if (!request.base_valid) {
        choice.Defer(SnapPerpendicular, this);
        choice.Defer(SnapTangent, this);
        return choice.Answer();
    }
    // A line through the center meets the circle at a right angle twice. Around (0, 0) with a
    // radius of 5, a base at (8, 0) gives (5, 0) and (-5, 0).
    const CGePoint foot = PointAt(GeAngleOfLine(center, request.base)), opposite = center * 2 - foot;
    for (const CGePoint& point : {foot, opposite})
        if (GeDistance(point, request.base) > GeTolerance) add_on_arc(SnapPerpendicular, point);
    CGePoint touching[2];
    for (int i = 0, count = GetTangentPoints(request.base, touching); i < count; ++i)
        choice.Add(SnapTangent, touching[i]);
    return choice.Answer();
}

void QmDbArc::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    // A copy, since the insertions change it and the entity must keep its own values. If it cannot
    // be inserted as an arc, the unchanged one is traced and the chain is applied to its outline.
    CGeArc shown = *this;
    if (shown.Insert(chain)) {
        EntPickInside(*this, view.list.AddArc(this, shown, Has(EntFilled), Has(EntHasBorder)));
        return;
    }
    CGeTrace& outline = EntOutline();
    outline.AddArc(*this);
    if (sector) outline.AddPoint(center);
    EntShowOutline(*this, view, chain, outline, sector);
}

bool QmDbArc::GetGrip(int index, QmGrip& grip) const {
    // A third of the way, so that the radius grip keeps clear of the middle and the ends: at 29.7
    // degrees for a sweep from 0 to 90.
    const double on_radius = start + 0.33 * sweep;
    // PutGrip goes by the same order, so a grip that is added or moved here must be so there too.
    const struct {
        CGePoint point;
        uint8_t kind;
        double angle;
    } grips[] = {
        {GetStartPoint(), 0, 0},
        {GetMidPoint(), 0, 0},
        {GetEndPoint(), 0, 0},
        {center, 0, 0},
        {center, 1, start},
        {GetStartPoint(), 2, start},
        {GetEndPoint(), 2, GetEndAngle()},
        {PointAt(on_radius), 6, on_radius},
    };
    if (index < 0 || index >= static_cast<int>(std::size(grips))) return false;
    grip.Set(grips[index].point, grips[index].kind);
    grip.angle = grips[index].angle;
    return true;
}

bool QmDbArc::PutGrip(int index, const CGePoint& point, double angle, bool final) {
    // Taken before any change: case 5 sets the start first, and the sweep must still reach to the
    // old end.
    const CGePoint ends[] = {GetStartPoint(), GetMidPoint(), GetEndPoint()};
    // From one direction to another, the way the arc runs.
    const auto turn = [this](const CGePoint& from, const CGePoint& to) {
        // Keeps the sign of the sweep, so dragging an end does not make the arc run the other way.
        return sweep >= 0 ? GeAngleAtVertex(center, to, from) : -GeAngleAtVertex(center, from, to);
    };
    switch (index) {
        case 0:
        case 1:
        case 2: {
            // The dragged point replaces one of the three, and the arc is solved anew through
            // them. This fails when no arc fits.
            const auto at = [&](int i) { return i == index ? point : ends[i]; };
            if (!GeArcFromThreePoints(at(0), at(1), at(2), *this)) return false;
            if (final) Reshaped();
            break;
        }
        case 3:
            SetCenter(point);
            break;
        case 4:
            SetStartAngle(angle);
            break;
        case 5:
            SetStartAngle(GeAngleOfLine(center, point));
            SetArcAngle(turn(point, ends[2]));
            break;
        case 6:
            SetArcAngle(turn(ends[0], point));
            break;
        case 7:
            SetRadius(GeDistance(center, point));
            break;
        default:
            return false;
    }
    return true;
}

void QmDbArc::Stretch(const CGePoint& by) {
    // The middle counts as a point of its own. With all three in the window the arc is shifted;
    // with fewer, it is bent to go through the moved and the unmoved ones.
    CGePoint points[] = {GetStartPoint(), GetMidPoint(), GetEndPoint()};
    for (CGePoint& point : points)
        if (block->selection.InStretchWindow(point)) point = point + by;
    if (GeArcFromThreePoints(points[0], points[1], points[2], *this)) Reshaped();
}

bool QmDbArc::Explode(std::vector<QmDbEntity*>& made) {
    std::vector<CGePoint> points;
    GetPoints(EntCountExploded(sweep), points);
    return EntExplodeOutline(*this, points, sector, made);
}

bool QmDbArc::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    // Negative inside the circle: with a radius of 5, a point 7 from the center gives 2 and one 3
    // away gives -2. On the circle there is no side to offset to, hence false.
    distance = GeDistance(center, point) - radius;
    return distance != 0;
}

void QmDbArc::GetBoundary(CGeVertexList& outline) const {
    std::vector<CGePoint> points;
    GetPoints(72, points);
    outline.SetPoints(points.data(), points.size(), false);
}

bool EntGetCircle(const QmDbEntity* entity, CGeCircle& circle) {
    // The circle is left untouched when the answer is false.
    if (!entity || (entity->kind != EntCircle && entity->kind != EntArc)) return false;
    if (entity->kind == EntCircle) {
        circle = static_cast<const QmDbCircle*>(entity)->GetValue();
    } else {
        const CGeArc& arc = static_cast<const QmDbArc*>(entity)->GetValue();
        circle = {arc.center, arc.radius};
    }
    return true;
}
