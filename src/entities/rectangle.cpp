/*
 * Stores, lists, draws, snaps to, drags and breaks up a rectangle that is kept as a centre, two
 * sizes, a turn and a corner radius. Outlines are derived from these values whenever they are
 * needed: drawing and snapping use a trace, exploding and offset distances a polyline. New sizes
 * from the property table and from grips meet in SetSide, which refuses those next to nothing and
 * reports the change.
 */
#include "entities/rectangle.h"

#include "database/property.h"
#include "database/view.h"
#include "entities/outline.h"
#include "entities/polyline.h"
#include "foundation/stream.h"
#include "geometry/parallel.h"

/* Files. */

bool QmDbRect::SaveData(CKwStream& stream) const {
    // LoadData reads by position and never looks at the names, so both must keep the same order:
    // centre, width, height, angle, radius, chamfer.
    stream.WriteFloat8("Center X", center.x);
    stream.WriteFloat8("Center Y", center.y);
    stream.WriteFloat8("Width", width);
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Rotation angle", angle);
    stream.WriteFloat8("Corner radius", radius);
    stream.WriteInt1("0-fillet, 1-chamfer", chamfer);
    return !stream.HasError();
}

bool QmDbRect::LoadData(CKwStream& stream) {
    EntLoadCenter(stream, *this, center);
    stream.ReadFloat8(width);
    stream.ReadFloat8(height);
    stream.ReadFloat8(angle);
    stream.ReadFloat8(radius);
    chamfer = stream.ReadInt1();
    // Mirrored ones were once stored with negative sizes.
    for (double* size : {&width, &height, &radius}) *size = std::fabs(*size);
    return !stream.HasError();
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbRect::GetProps() const {
    using R = QmDbRect;
    // Built on the first call and shared by all rectangles, so the entries hold members and
    // functions, not values of one object. Those without a setter, perimeter and area, can only be
    // read.
    static const QmProps<R> props(
        u"PROP_RECT", {
                          {3371, AsLength, u"PROP_RECT_X", [](auto& rect) { return rect.center.x; }, &R::SetCenterX},
                          {3372, AsLength, u"PROP_RECT_Y", [](auto& rect) { return rect.center.y; }, &R::SetCenterY},
                          PropZ(),
                          {3374, AsLength, u"PROP_RECT_W", &R::width, &R::SetWidth},
                          {3375, AsLength, u"PROP_RECT_H", &R::height, &R::SetHeight},
                          {3376, AsTurn, u"PROP_RECT_ANGLE", &R::angle, &R::SetAngle},
                          {3377, AsLength, u"PROP_RECT_RAD", &R::radius, &R::SetRadius},
                          {3378, AsYesNo, u"PROP_RECT_CHAMFER", &R::chamfer, &R::SetChamfer},
                          {3381, AsLength, u"PROP_RECT_PERIM", &R::GetPerimeter},
                          {3382, AsReal, u"PROP_RECT_AREA", &R::GetArea},
                          PropFilled(3379, u"PROP_RECT_FILLED"),
                          PropHasBorder(3380, u"PROP_RECT_BORDER"),
                          PropBorderColor(),
                      });
    return props;
}

void QmDbRect::Set(const CGePoint& middle, double across, double along, double corner, bool cut, double turn) {
    center = middle;
    if (across > Smallest) width = across;
    if (along > Smallest) height = along;
    // The base version is called because the class's own SetRadius would report a change by
    // itself; here a single Reshaped covers everything. It comes after the sizes so that the
    // radius is set against the new ones.
    CGeRectangle::SetRadius(corner > Smallest ? corner : radius);
    chamfer = cut;
    angle = turn;
    Reshaped();
}

bool QmDbRect::SetSide(double& side, double value, int32_t property) {
    // Written as a negation so that a NaN is refused too. The side is then untouched, and PutGrip
    // relies on the false answer.
    if (!(value > Smallest)) return false;
    side = value;
    // The radius is set again, though unchanged, because the side it has to go with is a new one.
    CGeRectangle::SetRadius(radius);
    Reshaped(property);
    return true;
}

/* In views. */

void QmDbRect::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    CGeTrace& outline = EntOutline();
    GetTrace(outline);
    EntShowOutline(*this, view, chain, outline, true);
}

void QmDbRect::GetBoundary(CGeVertexList& outline, int steps) const {
    std::vector<CGePoint> points;
    GetPoints(steps, points);
    outline.SetPoints(points.data(), points.size(), false);
}

bool QmDbRect::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    CGePoint key[8];
    GetKeyPoints(key);
    choice.Add(SnapCenter, center);
    // Key points alternate between corners, at even places, and middles of sides, at odd ones. The
    // grips depend on the same order.
    for (size_t i = 0; i < 8; ++i) choice.Add(i % 2 ? SnapMid : SnapEnd, key[i]);
    CGeTrace outline;
    GetTrace(outline);
    EntSnapToTrace(outline, request, choice);
    return choice.Answer();
}

bool QmDbRect::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 9) return false;
    CGePoint key[8];
    GetKeyPoints(key);
    // Grips 0 and 1 both sit at the centre, and the key points follow from 2 on. So grip 5 is
    // key[3], the middle of a side, and the even grips from 2 to 8 are corners.
    grip.Set(index < 2 ? center : key[index - 2], index == 1);
    grip.angle = index == 1 ? angle : 0;
    return true;
}

bool QmDbRect::PutGrip(int index, const CGePoint& point, double turn, bool final) {
    if (index < 0 || index > 9) return false;
    const CGePoint to = ToOwnAxes(point);
    // Measured from the centre along the rectangle's own sides, these are half sizes, hence the
    // doubling below. The aspect must be taken now, before SetWidth changes the width.
    const double dx = std::fabs(to.x), dy = std::fabs(to.y), aspect = height / width;
    if (index == 0) {
        center = point;
        // While dragging goes on only the centre follows; the change is reported once, at the end.
        if (final) Reshaped();
    } else if (index == 1) {
        SetAngle(turn);
    } else if (index == 3 || index == 7) {
        SetWidth(2 * dx);
    } else if (index == 5 || index == 9) {
        SetHeight(2 * dy);
    } else {
        // A corner keeps the shape and goes as far as the nearer axis allows.
        const double across = aspect > dy / dx ? 2 * dx : 2 * dy / aspect;
        // If the width is refused the height must stay as well, or the shape would be lost.
        if (SetWidth(across)) SetHeight(across * aspect);
    }
    return true;
}

bool QmDbRect::OffsetDistanceTo(const CGePoint& point, double& distance) const {
    // It runs clockwise.
    distance = -GeGetOffsetTo(GetPolyline(), point);
    // Zero still means that there is no distance, as a negated zero also compares equal to 0.
    return distance != 0;
}

// Makes one polyline of the whole outline, not separate sides, and passes it on to AddPiece, whose
// answer is returned.
bool QmDbRect::Explode(std::vector<QmDbEntity*>& made) {
    auto* line = new QmDbPolyline(block, 0);
    line->SetValue(GetPolyline());
    return AddPiece(line, made);
}
