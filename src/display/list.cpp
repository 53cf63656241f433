/*
 * Builds the groups of objects by which entities are shown, and keeps the boxes used to find them.
 * BeginGroup or ReuseGroup opens a group, the Add methods make objects in the arena that `memory`
 * points to and chain them behind `last`, and EndGroup works out the boxes of group, bunch and
 * shelf. One group is open at a time, since `current`, `last`, `part` and `memory` serve whichever
 * it is. The extents of the whole list are kept until a change makes them doubtful, and are worked
 * out again when asked for.
 */
#include "display/list.h"

#include "display/curves.h"
#include "display/image.h"
#include "display/lines.h"
#include "display/point.h"
#include "display/shape.h"
#include "display/viewport.h"
#include "geometry/vertices.h"

// Pointers to objects and text styles handed out before end here. `tree_count` and `loose` refer
// to places of groups, so they have to go with the bunches.
void CDispList::Clear() {
    bunches.clear();
    shelves.clear();
    count = 0;
    places.clear();
    all_memory.Clear();
    own_memory.clear();
    text_styles.clear();
    first_text_style = nullptr;
    tree.Clear();
    tree_count = 0;
    loose.clear();
    loose_limit = MostLoose;
    current = nullptr;
    extents.SetZero();
    extents_valid = true;
    extents_time = DispStateChanges;
}

// The hint holds only if the group at that place is the entity's: another list may have written
// it, or LetGo may have emptied the group. The map is then filled once from all groups, and
// BeginGroup and LetGo keep it up to date.
uint32_t CDispList::FindGroup(const CDispDbEnt* entity) const {
    const uint32_t hint = entity->group_hint;
    if (hint == CDispDbEnt::NoGroup) return hint;
    if (hint < count && GetGroup(hint).entity == entity) return hint;
    if (places.empty())
        for (uint32_t i = 0; i < count; ++i) places.emplace(GetGroup(i).entity, i);
    const auto found = places.find(entity);
    return found == places.end() ? CDispDbEnt::NoGroup : found->second;
}

void CDispList::BeginGroup(CDispDbEnt* entity) {
    ++begun;
    entity->group_hint = count;
    if (!places.empty()) places.emplace(entity, count);
    // Both tests see the old count: at 4096, which is 64 * 64, a new shelf and the bunch with
    // index 64 begin together.
    if (count % (Bunch::Size * ShelfSize) == 0) shelves.emplace_back();
    if (count++ % Bunch::Size == 0) bunches.emplace_back();
    // Taken anew each time, since a growing vector moves its bunches. The groups stay where they
    // are on the heap, so pointers to them can be keys of `own_memory`.
    current_bunch = &bunches.back();
    current = &current_bunch->groups[current_bunch->count++];
    current->entity = entity;
    memory = &all_memory;
    last = nullptr;
}

bool CDispList::ReuseGroup(CDispDbEnt* entity) {
    const uint32_t place = FindGroup(entity);
    // Stays null if the entity has no group here, so that Add methods and EndGroup do nothing
    // afterwards.
    current = nullptr;
    if (place == CDispDbEnt::NoGroup) return false;
    current_bunch = &bunches[place / Bunch::Size];
    current = &current_bunch->groups[place % Bunch::Size];
    // The tree still has the old box of this group. Recording stops one past the limit: with 1000,
    // the list ends at 1001 entries.
    if (place < tree_count && loose.size() <= loose_limit && (loose.empty() || loose.back() != place))
        loose.push_back(place);
    // Only a box that reaches the border has a part in the extents of all.
    const CGeRect& old = current->extents;
    // With extents from 0 to 100 each way, a box from 20 to 30 can go without a trace, but one
    // from 0 to 30 may be what held the border at 0.
    if (old.xmin <= extents.xmin || old.ymin <= extents.ymin || old.xmax >= extents.xmax || old.ymax >= extents.ymax)
        extents_valid = false;
    current->Clear();
    last = nullptr;
    // An entity that is shown anew will be so again: what it leaves behind each time must not pile up.
    memory = &GetOwnMemory();
    // Comes after the group has dropped its objects. Those made under BeginGroup lie in
    // `all_memory` and stay there until the whole list is cleared.
    memory->Clear();
    return true;
}

// The first box is taken as it is, so that the default rectangle has no part in the union. A reach
// can only grow here.
void CDispList::Reach::Add(const CDispGroup& group) {
    if (any)
        extents.AddRect(group.extents);
    else
        extents = group.extents;
    any = true;
    unbounded |= group.unbounded;
}

void CDispList::EndGroup() {
    if (!current) return;
    part = 0;
    current->CalcExtents();
    // The last group of a bunch, as a new one is, is simply added, which spares going through the
    // others. If it was reused, the box may stay too large, and CanTouch then only lets more
    // through.
    if (current + 1 == current_bunch->end()) {
        current_bunch->Add(*current);
    } else {
        // It was larger before, perhaps.
        static_cast<Reach&>(*current_bunch) = {};
        // Only the Reach part was reset: the count and the groups are kept, and at most 64 are
        // added again.
        for (const CDispGroup& group : *current_bunch) current_bunch->Add(group);
    }
    // Bunch 130 is on shelf 2, as 130 / 64 gives 2. The pointer must still lie in `bunches`, so a
    // group has to end before the next begins.
    shelves[static_cast<size_t>(current_bunch - bunches.data()) / ShelfSize].Add(*current);
    if (extents_valid && extents_time == DispStateChanges) AddExtents(*current);
}

void CDispList::LetGo(CDispDbEnt* entity) {
    if (!ReuseGroup(entity)) return;
    places.erase(entity);
    // The place stays taken, so that those of later groups do not shift. The entity's hint still
    // leads here, but FindGroup no longer accepts it.
    current->entity = nullptr;
    EndGroup();
    current = nullptr;
}

void CDispList::AddExtents(const CDispGroup& group) const {
    const uint8_t state = group.GetState();
    // Such a group still counts in the sum, but the sum is not kept: the next GetExtents works it
    // out again.
    if (state & DispUncounted) extents_valid = false;
    if (state & (DispErased | DispNotShown)) return;
    // Zero stands for nothing yet. A first box from 50 to 60 is taken as it is, not stretched to
    // the origin.
    if (extents.IsZero())
        extents = group.extents;
    else
        extents.AddRect(group.extents);
}

const CGeRect& CDispList::GetExtents() const {
    if (extents_valid && extents_time == DispStateChanges) return extents;
    extents.SetZero();
    // Set before the loop, because AddExtents may take it back.
    extents_valid = true;
    extents_time = DispStateChanges;
    ForEachGroup([&](const CDispGroup& group) { AddExtents(group); });
    return extents;
}

bool CDispList::GetEntityExtents(const CDispDbEnt* entity, CGeRect& box) const {
    const uint32_t place = FindGroup(entity);
    const bool found = place != CDispDbEnt::NoGroup;
    box = found ? GetGroup(place).extents : CGeRect();
    return found;
}

// Relies on `last` being null while the group is empty, as BeginGroup and ReuseGroup leave it: the
// object then becomes the first of the chain.
template <class T>
T* CDispList::Append(T* object) {
    object->nested = nested;
    (last ? last->next : current->first) = object;
    last = object;
    return object;
}

/// Gives a new object its colours and lineweight and puts it on top of the current group.
template <class T>
T* CDispList::AddObject(T* object, Stamp stamp) {
    const CDispDbEnt& entity = *object->entity;
    uint32_t border = 0;
    // The object's entity may be only a part of the group's, so the group's entity is passed along
    // for what is ByBlock. The border colour is asked for only if it is needed.
    const uint32_t color = entity.GetColor(stamp.border ? &border : nullptr, part, *current->entity);
    object->color = stamp.border ? border : color;
    object->fill_color = stamp.fill ? color : 0;
    if (stamp.weighted) object->lineweight = entity.GetLineweight(part, false, *current->entity);
    object->raw_lineweight = static_cast<int16_t>(entity.GetLineweight(part, true, *current->entity));
    return Append(object);
}

template <class T>
T* CDispList::AddWhole(T* object) {
    // The whole object takes the looks of part 0, whatever part the caller has set, and that part
    // is put back for what follows.
    const int32_t outer = std::exchange(part, 0);
    AddObject(object, {.weighted = true});
    part = outer;
    return object;
}

CDispObj* CDispList::AddDot(CDispDbEnt* entity, const CGePoint& at) {
    return current ? AddObject(memory->Make<CDispLine>(entity, at, at, true), {}) : nullptr;
}

CDispObj* CDispList::AddLine(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end, bool continuous) {
    if (!current) return nullptr;
    double scale;
    // A pattern needs a shape, here of two points in one part; `scale` is read only when there is
    // a linetype.
    if (const CDispLinetype* linetype = continuous ? nullptr : entity->GetLinetype(scale, *current->entity)) {
        CDispShape* shape = AddShape(entity, 2, 1, false, false, linetype, scale);
        shape->SetPoint(0, start);
        shape->SetPoint(1, end);
        return shape;
    }
    return AddObject(memory->Make<CDispLine>(entity, start, end, false), {.weighted = true});
}

std::span<CGeLine> CDispList::AddHatchLines(CDispDbEnt* entity, size_t count) {
    // The span points into the group's memory, and is empty if there is no group or nothing to
    // hold.
    if (!current || !count) return {};
    return AddObject(memory->Make<CDispHatch>(entity, *memory, count), {.weighted = true})->lines;
}

CDispXline* CDispList::AddXline(CDispDbEnt* entity, const CGePoint& base, double angle, bool ray) {
    return current ? AddObject(memory->Make<CDispXline>(entity, CGeXline{base, angle, ray}), {}) : nullptr;
}

CDispShape* CDispList::AddShape(CDispDbEnt* entity, uint32_t points, uint32_t parts, bool filled, bool outline,
                                const CDispLinetype* linetype, double scale) {
    if (!current) return nullptr;
    // The entity's own linetype brings its scale, which replaces the argument.
    if (!linetype) linetype = entity->GetLinetype(scale, *current->entity);
    return AddObject(memory->Make<CDispShape>(entity, *memory, points, parts, filled, outline, linetype, scale),
                     {.border = filled, .fill = true, .weighted = true});
}

CDispShape* CDispList::AddTrace(CDispDbEnt* entity, const CGeTrace& trace, std::span<const uint32_t> sizes, bool filled,
                                bool outline, const CDispLinetype* linetype, double scale) {
    // SetPoints gets bare pointers, so the numbers of points and parts have to be right here.
    CDispShape* const shape = AddShape(entity, static_cast<uint32_t>(trace.points.size()),
                                       static_cast<uint32_t>(sizes.size()), filled, outline, linetype, scale);
    if (!shape) return nullptr;
    shape->SetPoints(trace.points.data(), sizes.data());
    shape->SetBends(*memory, trace.bends);
    return shape;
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
        // Mark 1 ends a part: marks 0, 0, 1, 0, 1 give two parts of 3 and 2 points. Vertices after
        // the last mark belong to no part. The local `part` hides the member, which AddShape has
        // already used.
        if (vertices[i].mark != 1) continue;
        shape->GetPartSizes()[part++] = static_cast<uint32_t>(i + 1 - begin);
        begin = i + 1;
    }
    return shape;
}

CDispWidseg* CDispList::AddWidseg(CDispDbEnt* entity, const CGePoint& start, const CGePoint& end,
                                  const CGePoint (&corners)[4], double width) {
    if (!current) return nullptr;
    CDispWidseg* segment =
        AddObject(memory->Make<CDispWidseg>(entity, CGeLine(start, end), corners, width), {.fill = true});
    // Fixed, whatever lineweight the entity has, which is why the stamp is not weighted.
    segment->lineweight = 1;
    return segment;
}

CDispWidseg* CDispList::AddWideBend(CDispDbEnt* entity, const CGePoint* const (&curves)[3], double width) {
    const auto& [middle, left, right] = curves;
    // The corners go around the outline: left start, left end, right end, right start.
    CDispWidseg* const segment = AddWidseg(entity, middle[0], middle[3], {left[0], left[3], right[3], right[0]}, width);
    if (segment) segment->SetCurves(*memory, curves);
    return segment;
}

CDispPoint* CDispList::AddPoint(CDispDbEnt* entity, const CGePoint& at, int32_t mode, double size) {
    if (!current) return nullptr;
    CDispPoint* point = AddObject(memory->Make<CDispPoint>(entity, at, mode, size), {.fill = true});
    // Fetched apart from AddObject, whose border stamp would put this colour in place of the
    // point's own.
    entity->GetColor(&point->border_color, part, *current->entity);
    return point;
}

CDispCircle* CDispList::AddCircle(CDispDbEnt* entity, const CGePoint& center, double radius, bool filled,
                                  bool outline) {
    if (!current) return nullptr;
    double scale;
    const CDispLinetype* linetype = entity->GetLinetype(scale, *current->entity);
    return AddObject(memory->Make<CDispCircle>(entity, CGeCircle(center, radius), linetype, scale, filled, outline),
                     {.border = filled, .fill = true, .weighted = true});
}

CDispArc* CDispList::AddArc(CDispDbEnt* entity, const CGeArc& arc, bool filled, bool outline) {
    if (!current) return nullptr;
    double scale;
    const CDispLinetype* linetype = entity->GetLinetype(scale, *current->entity);
    // An arc that is no sector keeps the entity's colour for its line, even if `filled` is asked
    // for.
    return AddObject(memory->Make<CDispArc>(entity, arc, linetype, scale, filled, outline),
                     {.border = filled && arc.sector, .fill = true, .weighted = true});
}

CDispImage* CDispList::AddImage(CDispDbEnt* entity, const CKwDib* picture, const CGePoint& at, double width,
                                double height, double angle) {
    if (!current) return nullptr;
    return AddWhole(memory->Make<CDispImage>(entity, picture, DispPlace{at, width, height, angle}));
}

CDispVport* CDispList::AddViewport(CDispDbEnt* entity, const CGeRect& frame, const CGePoint& center, CDispList* model,
                                   double scale, double twist) {
    if (!current) return nullptr;
    // Appended without a stamp: it gets no colour or lineweight from the entity.
    return Append(memory->Make<CDispVport>(entity, frame, center, model, scale, twist));
}

CDispChar* CDispList::AddChar(CDispDbEnt* entity, uint32_t points, uint32_t parts, double size, bool filled) {
    if (!current) return nullptr;
    return AddObject(memory->Make<CDispChar>(entity, *memory, points, parts, size, filled),
                     {.fill = true, .weighted = true});
}

CDispText* CDispList::AddText(CDispDbEnt* entity, std::u16string_view text, const CGePoint& at, int32_t alignment,
                              const CDispTStyle* style, POINT pixel_offset) {
    // Still null if GetTStyle has not been called since the last Clear; then no text is added.
    if (!style) style = first_text_style;
    if (!current || !style) return nullptr;
    return AddObject(memory->Make<CDispText>(entity, *memory, text, at, alignment, *style, pixel_offset), {});
}

const CDispTStyle* CDispList::GetTStyle(std::u16string_view face, bool bold, bool italic, bool underline,
                                        bool strike_out, double height, double width_factor, double angle) {
    constexpr size_t longest_name = 63;
    DispTextLooks looks{std::u16string(face.substr(0, longest_name)), bold, italic, underline, strike_out};
    // Equal looks must give equal keys, and a NaN would upset the order of the map. A height of
    // -12 becomes 12 in pixels; width factors of 1, 0 and -2 all become 0.
    looks.height = std::isfinite(height) ? std::fabs(height) : 0;
    looks.in_pixels = height < 0;
    looks.width_factor = width_factor > 0 && width_factor != 1 ? width_factor : 0;
    looks.angle = std::isfinite(angle) ? angle : 0;
    // An existing style is reused. Nodes of a map do not move, so the pointer holds until Clear.
    const CDispTStyle* style = &text_styles.try_emplace(looks, looks).first->second;
    if (!first_text_style) first_text_style = style;
    return style;
}

CDispObj* CDispList::AddCustom(CDispDbEnt* entity, const CGeRect& box) {
    return current ? AddWhole(memory->Make<CDispUnknown>(entity, box)) : nullptr;
}
