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
    file_flags = stream.ReadInt1();
    for (double* value : {&start.x, &start.y, &start_angle, &end.x, &end.y, &end_angle}) stream.ReadFloat8(*value);
    return !stream.HasError();
}

const QmPropTable<QmDbEntity>& QmDbBezier2::GetProps() const {
    using Bezier = QmDbBezier2;
    // Hosts reach none of them by number.
    constexpr uint8_t row = PropRowOnly;
    static const QmProps<Bezier> props(u"PROP_BEZ", {
        {3741, AsLength, u"PROP_BEZ_X1", [](auto& curve) { return curve.start.x; }, [](Bezier& curve, double x) { curve.start.x = x; }, row},
        {3742, AsLength, u"PROP_BEZ_Y1", [](auto& curve) { return curve.start.y; }, [](Bezier& curve, double y) { curve.start.y = y; }, row},
        {3743, AsTurn, u"PROP_BEZ_ANG1", &Bezier::start_angle, [](Bezier& curve, double angle) { curve.start_angle = angle; }, row},
        {3744, AsLength, u"PROP_BEZ_X2", [](auto& curve) { return curve.end.x; }, [](Bezier& curve, double x) { curve.end.x = x; }, row},
        {3745, AsLength, u"PROP_BEZ_Y2", [](auto& curve) { return curve.end.y; }, [](Bezier& curve, double y) { curve.end.y = y; }, row},
        {3746, AsTurn, u"PROP_BEZ_ANG2", &Bezier::end_angle, [](Bezier& curve, double angle) { curve.end_angle = angle; }, row},
        {3747, AsLength, u"PROP_BEZ_XV", [](auto& curve) { return curve.GetCorner().vertex.x; },
         [](Bezier& curve, double x) { curve.SetVertex({x, curve.GetCorner().vertex.y}); }, row},
        {3748, AsLength, u"PROP_BEZ_YV", [](auto& curve) { return curve.GetCorner().vertex.y; },
         [](Bezier& curve, double y) { curve.SetVertex({curve.GetCorner().vertex.x, y}); }, row},
        {3749, AsLength, u"PROP_BEZ_LEN", &Bezier::GetLength, nullptr, row},
        {3750, AsTurn, u"PROP_BEZ_INCANG", [](auto& curve) { return curve.GetCorner().angle; }, nullptr, row},
    });
    return props;
}

void QmDbBezier2::Set(const CGePoint& from, const CGePoint& to, double from_angle, double to_angle) {
    const bool straight = from_angle == 0 && to_angle == 0;
    const double chord = GeAngleOfLine(from, to);
    SetShape({from, to, straight ? chord : from_angle, straight ? chord : to_angle});
}

void QmDbBezier2::SetVertex(const CGePoint& vertex) {
    SetCorner(vertex);
    Changed();
}

void QmDbBezier2::GetOutline(std::vector<CGePoint>& points) const {
    constexpr int most = 100;
    const int count = Options->spline_segments;
    GetPoints(std::min(GetCorner().angle < HalfPi ? 2 * count : count, most), points);
}

double QmDbBezier2::GetLength() const {
    std::vector<CGePoint> points;
    GetOutline(points);
    double length = 0;
    for (size_t i = 1; i < points.size(); ++i) length += GeDistance(points[i - 1], points[i]);
    return length;
}

void QmDbBezier2::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    GetOutline(EntOutline());
    EntShowOutline(*this, view, chain, false);
}

bool QmDbBezier2::GetGrip(int index, QmGrip& grip) const {
    const struct { CGePoint point; uint8_t kind; double angle; } grips[] = {
        {start, 0, 0}, {end, 0, 0}, {start, 3, start_angle}, {end, 3, end_angle}, {GetCorner().vertex, 0, 0},
    };
    if (index < 0 || index >= static_cast<int>(std::size(grips))) return false;
    grip.Set(grips[index].point, grips[index].kind);
    grip.angle = grips[index].angle;
    return true;
}

bool QmDbBezier2::PutGrip(int index, const CGePoint& point, double angle, bool final) {
    switch (index) {
        case 0: start = point; break;
        case 1: end = point; break;
        case 2: start_angle = GeNormalizeAngle(angle); break;
        case 3: end_angle = angle; break;
        case 4: SetCorner(point); break;
        default: return false;
    }
    if (final) Changed();
    return true;
}

void QmDbBezier2::Stretch(const CGePoint& by) {
    for (CGePoint* point : {&start, &end})
        if (block->selection.InStretchWindow(*point)) *point = *point + by;
}
