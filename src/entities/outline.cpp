#include "entities/outline.h"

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

std::vector<CGePoint>& EntOutline() {
    static constinit KwLasting<std::vector<CGePoint>> points;
    return *points;
}

void EntShowOutline(QmDbEntity& entity, CDorvaView& view, const CGeInsertLink* chain, bool closed) {
    std::vector<CGePoint>& points = EntOutline();
    if (closed) points.push_back(points.front());
    const auto count = static_cast<uint32_t>(points.size());
    CDispShape* shape =
        view.list.AddShape(&entity, count, 1, closed && entity.Has(EntFilled), entity.Has(EntHasBorder));
    if (!shape) return;
    for (uint32_t i = 0; i < count; ++i) shape->SetPoint(i, GeTransformedPoint(chain, points[i]));
    EntPickInside(entity, shape);
}

int EntCountExploded(double sweep) {
    return std::max(static_cast<int>(std::fabs(sweep) / TwoPi * 4 * Options->spline_segments + 0.5), 3);
}

bool EntExplodeOutline(const QmDbEntity& entity, bool closed, std::vector<QmDbEntity*>& made) {
    if (!Options->explode_arcs) return false;
    CGePolyline line;
    line.Set(PlineClosed, closed);
    for (const CGePoint& point : EntOutline()) line.vertices.push_back({point});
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
