/*
 * Holds the steps that entities with a curved outline share: reading centre and radius, showing,
 * snapping and exploding. To show itself, an entity takes the trace from EntOutline, fills it and
 * hands it to EntShowOutline, which changes it in place and passes it to the display list. There
 * is one such trace for all, and each call of EntOutline empties it, so its points must be used up
 * before the next call.
 */
#include "entities/outline.h"

#include "database/snap.h"
#include "database/view.h"
#include "display/shape.h"
#include "entities/polyline.h"
#include "foundation/lasting.h"
#include "foundation/stream.h"

#include <algorithm>

void EntLoadCenter(CKwStream& stream, QmDbEntity& entity, CGePoint& center) {
    if (stream.file_version < 41) stream.SkipReals(3);
    stream.ReadFloat8(center.x);
    stream.ReadFloat8(center.y);
    if (stream.file_version < 54) stream.ReadFloat8(entity.z);
}

void EntLoadRadius(CKwStream& stream, double& radius) {
    constexpr double smallest = 1e-6;
    stream.ReadFloat8(radius);
    if (stream.text_mode && radius == 0) radius = smallest;
}

CGeTrace& EntOutline() {
    static constinit KwLasting<CGeTrace> trace;
    trace->Clear();
    return *trace;
}

// A closed trace needs at least one point, since its first is read here. That point is repeated
// before the transform, so it is carried through the insertions like the others.
void EntShowOutline(QmDbEntity& entity, CDorvaView& view, const CGeInsertLink* chain, CGeTrace& trace, bool closed) {
    if (closed) trace.AddPoint(trace.points.front());
    trace.Transform(chain);
    const auto count = static_cast<uint32_t>(trace.points.size());
    EntPickInside(entity, view.list.AddTrace(&entity, trace, {&count, 1}, closed && entity.Has(EntFilled),
                                             entity.Has(EntHasBorder)));
}

void EntSnapToTrace(const CGeTrace& trace, const QmSnapRequest& request, QmSnapChoice& choice) {
    if (request.modes & SnapNear) choice.Add(SnapNear, trace.GetNearest(request.cursor));
    CGePoint foot;
    if (request.base_valid && (request.modes & SnapPerpendicular) &&
        trace.GetFoot(request.base, request.cursor, request.aperture, foot))
        choice.Add(SnapPerpendicular, foot);
}

// Four times spline_segments points make a full turn, rounded to the nearest whole number. With 8
// segments a full circle gets 32 and a quarter 8; a sweep of 0.1 radians would get 1 and is raised
// to 3.
int EntCountExploded(double sweep) {
    return std::max(static_cast<int>(std::fabs(sweep) / TwoPi * 4 * Options->spline_segments + 0.5), 3);
}

bool EntExplodeOutline(const QmDbEntity& entity, const std::vector<CGePoint>& points, bool closed,
                       std::vector<QmDbEntity*>& made) {
    if (!Options->explode_arcs) return false;
    CGePolyline line;
    line.Set(PlineClosed, closed);
    for (const CGePoint& point : points) line.vertices.push_back({point});
    auto* const piece = new QmDbPolyline(entity.block, 0);
    piece->SetValue(std::move(line));
    entity.AddPiece(piece, made);
    // An arc that is no sector has no inside.
    if (!closed) piece->SetFlag(EntFilled, false);
    return true;
}

QmPropLine<QmDbEntity> PropFilled(int32_t id, const char16_t* key) {
    return QmProp<QmDbEntity>(
        id, AsYesNo, key, [](auto& entity) { return entity.Has(EntFilled); }, &QmDbEntity::SetFilled);
}

QmPropLine<QmDbEntity> PropHasBorder(int32_t id, const char16_t* key) {
    return QmProp<QmDbEntity>(
        id, AsYesNo, key, [](auto& entity) { return entity.Has(EntHasBorder); }, &QmDbEntity::SetHasBorder,
        LockedIf([](auto& entity) { return !entity.Has(EntFilled); }));
}
