/*
 * Stores, draws and edits a straight line whose ends lie in the plane, with a separate height
 * carried for each. Property rows and grips change it through the setters of the class, which
 * report the change under an id. Loading fills the fields directly and has to follow the layout of
 * each file version.
 */
#include "entities/line.h"

#include "database/property.h"
#include "database/view.h"
#include "foundation/stream.h"
#include "morvelant_windows.h"

bool QmDbLine::SaveData(CKwStream& stream) const {
    // Both heights come after both points; LoadData reads newer files in exactly this order.
    stream.WriteFloat8("Start X", start.x);
    stream.WriteFloat8("Start Y", start.y);
    stream.WriteFloat8("End X", end.x);
    stream.WriteFloat8("End Y", end.y);
    stream.WriteFloat8("Start Z", start_z);
    stream.WriteFloat8("End Z", end_z);
    return !stream.HasError();
}

bool QmDbLine::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    if (version >= 59) {
        stream.ReadFloats8(start.x, start.y, end.x, end.y, start_z, end_z);
        return !stream.HasError();
    }
    stream.ReadFloat8(start.x);
    stream.ReadFloat8(start.y);
    // Before version 54 the height of the start is skipped and that of the end becomes the
    // entity's: 1, 2, 5, 4, 6, 7 loads as (1, 2) to (4, 6) with `z` 7.
    if (version < 54) stream.SkipReals(1);
    stream.ReadFloat8(end.x);
    stream.ReadFloat8(end.y);
    // Old files have a height at each point instead of one for the entity.
    if (version < 54) stream.ReadFloat8(z);
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbLine::GetProps() const {
    static const QmProps<QmDbLine> props(
        u"PROP_LINE",
        {
            {3121, AsLength, u"PROP_LINE_X0", [](auto& line) { return line.start.x; }, &QmDbLine::SetStartX},
            {3122, AsLength, u"PROP_LINE_Y0", [](auto& line) { return line.start.y; }, &QmDbLine::SetStartY},
            {3123, AsLength, u"PROP_LINE_Z0", &QmDbLine::start_z, &QmDbLine::SetStartZ},
            {3124, AsLength, u"PROP_LINE_X1", [](auto& line) { return line.end.x; }, &QmDbLine::SetEndX},
            {3125, AsLength, u"PROP_LINE_Y1", [](auto& line) { return line.end.y; }, &QmDbLine::SetEndY},
            {3126, AsLength, u"PROP_LINE_Z1", &QmDbLine::end_z, &QmDbLine::SetEndZ},
            // The user moves the end by these.
            {3127, AsLength, u"PROP_LINE_DX", [](auto& line) { return line.end.x - line.start.x; },
             [](QmDbLine& line, double value) { line.SetEndX(line.start.x + value); }, PropHostReads},
            {3128, AsLength, u"PROP_LINE_DY", [](auto& line) { return line.end.y - line.start.y; },
             [](QmDbLine& line, double value) { line.SetEndY(line.start.y + value); }, PropHostReads},
            {3129, AsLength, u"PROP_LINE_DZ", [](auto& line) { return line.end_z - line.start_z; },
             [](QmDbLine& line, double value) { line.SetEndZ(line.start_z + value); }, PropRowOnly},
            {3131, AsLength, u"PROP_LINE_LEN", &QmDbLine::GetLength, &QmDbLine::SetLength},
            {3130, AsTurn, u"PROP_LINE_ANG", &QmDbLine::GetAngle, &QmDbLine::SetAngle, MatchedBy([](auto& line) {
                 // The slope alone is the same for (1, 1) and (-1, -1), so the second value tells
                 // whether the line points left. Upright lines differ by the sign of their
                 // infinite slope.
                 const CGePoint way = line.end - line.start;
                 return std::pair(way.y / way.x, way.x < 0);
             })},
        });
    return props;
}

void QmDbLine::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    view.list.AddLine(this, GeTransformedPoint(chain, start), GeTransformedPoint(chain, end), false);
}

bool QmDbLine::GetSnapPoint(QmSnapRequest& request) {
    // Candidates are only collected here; Answer settles which one the request gets.
    QmSnapChoice choice(request);
    choice.Add(SnapEnd, end);
    choice.Add(SnapEnd, start);
    choice.Add(SnapMid, GetMidPoint());
    CGePoint nearest;
    GeNearestPointOnSegment(*this, request.cursor, &nearest);
    choice.Add(SnapNear, nearest);
    if (request.base_valid) {
        const GeProjection on = GeProjectPointOnLine(*this, request.base);
        // A base that lies on the line is its own foot and gives no perpendicular.
        if (on.distance > 0.0001) choice.Add(SnapPerpendicular, on.foot);
    } else {
        choice.Defer(SnapPerpendicular, this);
    }
    return choice.Answer();
}

bool QmDbLine::GetGrip(int index, QmGrip& grip) const {
    // Grip 0 is the start, 1 the end and 2 the middle.
    if (index < 0 || index > 2) return false;
    grip.Set(index == 0 ? start : index == 1 ? end : GetMidPoint(), 0);
    return true;
}

bool QmDbLine::PutGrip(int index, const CGePoint& point, double, bool) {
    if (index < 0 || index > 2) return false;
    CGePoint target = point;
    // A negative state means that the key is down.
    if (GetKeyState(VK_CONTROL) < 0) {
        // The ends slide along the line, and its middle moves across it.
        CGeLine guide = *this;
        // For a line from (0, 0) to (10, 0) and the cursor at (7, 3), the end slides to (7, 0),
        // while the middle goes to (5, 3) and takes the line with it.
        if (index == 2) guide.TurnAboutMid();
        const GeProjection on = GeProjectPointOnLine(guide, point);
        if (on.along == 0) return true;
        target = on.foot;
    }
    if (index == 0)
        SetStart(target);
    else if (index == 1)
        SetEnd(target);
    else
        Move(target - GetMidPoint());
    return true;
}

void QmDbLine::Stretch(const CGePoint& by) {
    // An end outside the window stays, so the line changes its length and direction unless both
    // ends are inside.
    for (CGePoint* point : {&start, &end})
        if (block->selection.InStretchWindow(*point)) *point = *point + by;
}

bool QmDbLine::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    distance = GeSignedDistToLine(*this, point);
    // A point on the line names no side for the parallel.
    return distance != 0;
}
