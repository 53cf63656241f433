#include "display/list.h"

#include "display/lines.h"
#include "display/shape.h"
#include "geometry/vertices.h"

DispDrawSettings DrawSettings;

void CDispList::Clear() {
    groups.clear();
    arena.Clear();
    drawn.clear();
    current = nullptr;
    extents.SetZero();
    extents_valid = true;
}

CDispGroup* CDispList::FindGroup(const CDispDbEnt* entity) const {
    const auto at = [&](size_t i) { return const_cast<CDispGroup*>(&groups[i]); };
    // The place in this list is mostly the one in the list that showed the entity last.
    if (entity->group_hint < groups.size() && groups[entity->group_hint].entity == entity) return at(entity->group_hint);
    for (size_t i = 0; i < groups.size(); ++i)
        if (groups[i].entity == entity) return at(entity->group_hint = static_cast<uint32_t>(i));
    return nullptr;
}

void CDispList::BeginGroup(CDispDbEnt* entity) {
    entity->group_hint = static_cast<uint32_t>(groups.size());
    current = &groups.emplace_back(entity);
}

bool CDispList::ReuseGroup(CDispDbEnt* entity) {
    current = FindGroup(entity);
    if (!current) return false;
    current->Clear();
    extents_valid = false;
    return true;
}

void CDispList::EndGroup() {
    if (!current) return;
    part = 0;
    current->CalcExtents();
    if (!extents_valid) return;
    if (extents.IsZero())
        extents = current->extents;
    else
        extents.AddRect(current->extents);
}

const CGeRect& CDispList::GetExtents() const {
    if (extents_valid) return extents;
    extents.SetZero();
    for (const CDispGroup& group : groups) {
        if (group.entity->IsErased() || !group.entity->IsShown()) continue;
        if (extents.IsZero())
            extents = group.extents;
        else
            extents.AddRect(group.extents);
    }
    extents_valid = true;
    return extents;
}

bool CDispList::GetEntityExtents(const CDispDbEnt* entity, CGeRect& box) const {
    const CDispGroup* group = FindGroup(entity);
    box = group ? group->extents : CGeRect();
    return group;
}

/// Gives a new object its colours and lineweight and puts it on top of the current group.
template <class T>
T* CDispList::AddObject(T* object, Stamp stamp) {
    uint32_t border;
    const uint32_t color = object->entity->GetColor(&border, part);
    object->color = stamp.border ? border : color;
    object->fill_color = stamp.fill ? color : 0;
    if (stamp.weighted) {
        object->lineweight = object->entity->GetLineweight(part, false);
        object->raw_lineweight = static_cast<int16_t>(object->entity->GetLineweight(part, true));
    }
    current->Add(object);
    return object;
}

CDispObj* CDispList::AddDot(CDispDbEnt* entity, const CGePoint& at) {
    return current ? AddObject(arena.Make<CDispLine>(entity, at, at, true), {}) : nullptr;
}

CDispObj* CDispList::AddLine(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, bool continuous) {
    if (!current) return nullptr;
    double scale;
    if (const CDispLinetype* linetype = continuous ? nullptr : entity->GetLinetype(scale)) {
        CDispShape* shape = AddShape(entity, 2, 1, false, false, linetype, scale);
        shape->SetPoint(0, start);
        shape->SetPoint(1, end);
        return shape;
    }
    return AddObject(arena.Make<CDispLine>(entity, start, end, false), {.weighted = true});
}

CDispXline* CDispList::AddXline(CDispDbEnt* entity, const CGePoint& base, double angle, bool ray) {
    return current ? AddObject(arena.Make<CDispXline>(entity, CGeXline{base, angle, ray}), {}) : nullptr;
}

CDispShape* CDispList::AddShape(CDispDbEnt* entity, uint32_t points, uint32_t parts, bool filled, bool outline,
                                const CDispLinetype* linetype, double scale) {
    if (!current) return nullptr;
    if (!linetype) linetype = entity->GetLinetype(scale);
    return AddObject(arena.Make<CDispShape>(entity, arena, points, parts, filled, outline, linetype, scale),
                     {.border = filled, .fill = true, .weighted = true});
}

CDispShape* CDispList::AddShapeFromVertices(CDispDbEnt* entity, const CGeVertexList& list, bool filled,
                                            const CDispLinetype* linetype, double scale) {
    const auto& vertices = list.vertices;
    const auto ends = std::count_if(vertices.begin(), vertices.end(), [](const CGeVertex& v) { return v.mark == 1; });
    const auto count = static_cast<uint32_t>(vertices.size());
    CDispShape* shape = AddShape(entity, count, static_cast<uint32_t>(ends), filled, false, linetype, scale);
    if (!shape || !ends) return shape;
    size_t part = 0, begin = 0;
    for (size_t i = 0; i < vertices.size(); ++i) {
        shape->GetPoints()[i] = vertices[i].point;
        if (vertices[i].mark != 1) continue;
        shape->GetPartSizes()[part++] = static_cast<uint32_t>(i + 1 - begin);
        begin = i + 1;
    }
    return shape;
}

CDispWidseg* CDispList::AddWidseg(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end,
                                  const CGePoint (&corners)[4], double width) {
    if (!current) return nullptr;
    CDispWidseg* segment = AddObject(arena.Make<CDispWidseg>(entity, CGeLine(start, end), corners, width), {.fill = true});
    segment->lineweight = 1;
    return segment;
}

CDispObj* CDispList::AddCustom(CDispDbEnt* entity, const CGeRect& box) {
    if (!current) return nullptr;
    const int32_t outer = std::exchange(part, 0);
    CDispObj* object = AddObject(arena.Make<CDispUnknown>(entity, box), {.weighted = true});
    part = outer;
    return object;
}
