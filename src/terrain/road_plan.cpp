/*
 * Keeps the vertices of a road plan and handles their edits, undo values, files, grips and
 * properties. The records that hosts hold run parallel to the vertices, so adding or removing a
 * vertex has to go through SetRecords as well. The layout is only a cache: an edit clears
 * is_laid_out, and the next GetLayout works it out again. Some edits use this as a trial, by
 * making the change, asking whether the layout is valid, and then repairing or taking back what
 * does not fit.
 */
#include "terrain/road_plan.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/property.h"
#include "foundation/lifetime.h"
#include "foundation/stream.h"

#include <algorithm>

/* What hosts hold. */

QmRPlanRec* QmDbRPlan::GetRecord(size_t index) {
    if (index >= vertices.size()) return nullptr;
    // The list grows on demand, so it may be shorter than the vertices and have null entries. A
    // second call for the same vertex gives the same record.
    if (index >= records.size()) records.resize(index + 1);
    if (!records[index]) records[index] = new QmRPlanRec(*this, index);
    return records[index];
}

void QmDbRPlan::SetRecords(size_t first, size_t gone, size_t come) {
    // No records are held from here on, and a missing entry means the same as a null one.
    if (first >= records.size()) return;
    const size_t end = std::min(first + gone, records.size());
    for (size_t i = first; i < end; ++i) KwDelete(records[i]);
    const auto at = records.begin() + static_cast<std::ptrdiff_t>(first);
    records.insert(records.erase(at, records.begin() + static_cast<std::ptrdiff_t>(end)), come, nullptr);
    // The records behind the change have moved and must learn their new places. With five records
    // and number 2 gone, the former 3 and 4 become 2 and 3.
    for (size_t i = first; i < records.size(); ++i)
        if (records[i]) records[i]->index = i;
}

void QmDbRPlan::Retire() {
    QmDbEntity::Retire();
    for (QmRPlanRec* record : records)
        if (record) record->Retire();
}

/* Edits. */

bool QmDbRPlan::SetCurrent(int32_t index) {
    // The sign is tested before the cast, which would turn a negative index into a huge one. A
    // wrong index leaves the current vertex as it is.
    const bool is_there = index >= 0 && static_cast<size_t>(index) < vertices.size();
    if (is_there) current = static_cast<size_t>(index);
    return is_there;
}

void QmDbRPlan::ChangedSilently() {
    is_laid_out = false;
    // A plan that is in no block has no drawing to mark.
    if (!block) return;
    block->drawing->modified = true;
    ++block->drawing->change_count;
}

// The place may equal the number of vertices, which appends; a larger one is not allowed and not
// checked here.
void QmDbRPlan::InsertVertex(size_t before, const QmRPlanVertex& vertex) {
    vertices.insert(vertices.begin() + static_cast<std::ptrdiff_t>(before), vertex);
    SetRecords(before, 0, 1);
    current = before;
    is_laid_out = false;
    Reshaped();
}

bool QmDbRPlan::DeleteVertex(size_t index) {
    // The last remaining vertex cannot be deleted this way; Clear empties the plan.
    if (index >= vertices.size() || vertices.size() == 1) return false;
    vertices.erase(vertices.begin() + static_cast<std::ptrdiff_t>(index));
    SetRecords(index, 1, 0);
    // Keeps the same vertex current if it lay behind the deleted one, else falls back to the one
    // before. With number 2 gone, 4 becomes 3, 2 becomes 1 and 1 stays.
    if (current >= index && current > 0) --current;
    is_laid_out = false;
    // The vertices beside the gap now turn differently and have other straights, so their curves
    // may no longer fit. Those that do not lose radius and clothoids and become plain corners.
    if (!GetLayout().valid) {
        for (size_t i = 0; i < vertices.size(); ++i)
            if (layout.vertices[i].invalid) vertices[i] = {vertices[i].point};
        // The layout just used still describes the curves that were taken away.
        is_laid_out = false;
    }
    Reshaped();
    return true;
}

void QmDbRPlan::Clear() {
    // Needs the old number of vertices, so it comes before they are cleared.
    SetRecords(0, vertices.size(), 0);
    vertices.clear();
    current = None;
    ChangedSilently();
}

bool QmDbRPlan::SetCurve(size_t index, double radius, double clothoid1, double clothoid2) {
    // Also refuses infinity and values that are no number, as these fail one of the comparisons.
    const auto is_length = [](double value) { return value >= 0 && value < HUGE_VAL; };
    if (!IsInner(index) || !is_length(radius) || !is_length(clothoid1) || !is_length(clothoid2)) return false;
    const auto& laid = GetLayout().vertices;
    constexpr double hair = 0.00001;
    const auto get_room = [&](size_t other, double tangent) {
        // What the neighbour's curve leaves of the straight between them. At a distance of 100
        // with a neighbour's tangent of 30, the new tangent must stay below 69.99999.
        return GeDistance(vertices[index].point, vertices[other].point) - hair - tangent;
    };
    const double turn = GetTurn(index);
    CGeTransCurve curve;
    // Solved into a local curve, so a refusal leaves the plan and its layout untouched.
    if (!GeTransCurveSolve(turn >= 0, curve, std::fabs(turn), radius, clothoid1, clothoid2)) return false;
    if (!(get_room(index - 1, laid[index - 1].curve.tangent2) > curve.tangent1) ||
        !(get_room(index + 1, laid[index + 1].curve.tangent1) > curve.tangent2))
        return false;
    vertices[index] = {vertices[index].point, radius, clothoid1, clothoid2};
    ChangedSilently();
    return true;
}

bool QmDbRPlan::SetPoint(size_t index, const CGePoint& point) {
    if (index >= vertices.size()) return false;
    // The point is moved first and then judged by the layout. If a curve no longer fits, the old
    // point returns, and the layout made for the refused one is dropped too.
    const CGePoint old = std::exchange(vertices[index].point, point);
    is_laid_out = false;
    if (!GetLayout().valid) {
        vertices[index].point = old;
        is_laid_out = false;
        return false;
    }
    Reshaped(5031);
    return true;
}

/* Copies of the value. */

void QmDbRPlan::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    // The index may not suit the copied vertices, so the last of them becomes current.
    current = vertices.empty() ? None : vertices.size() - 1;
    is_laid_out = false;
}

void QmDbRPlan::PutValue(const QmEntValue& kept) {
    // The host may have added or deleted vertices meanwhile: these stay as they are.
    const std::vector<QmRPlanVertex> now = vertices;
    QmDbValued::PutValue(kept);
    // The result has as many vertices as now, so records and current index still fit. With 3 kept
    // and 5 now, the first 3 come from the kept value and the last 2 stay; with 5 kept and 3 now,
    // the kept ones are cut to 3.
    vertices.resize(std::min(vertices.size(), now.size()));
    vertices.insert(vertices.end(), now.begin() + static_cast<std::ptrdiff_t>(vertices.size()), now.end());
    is_laid_out = false;
}

void QmDbRPlan::SwapValue(QmEntValue& kept) {
    const std::vector<QmRPlanVertex> old = vertices;
    QmDbValued::SwapValue(kept);
    // The others are the same as before.
    const size_t most = std::min(old.size(), vertices.size());
    size_t first = 0;
    while (first < most && old[first] == vertices[first]) ++first;
    // The first vertex that differs shows where some came or went, and the records are shifted
    // there. With 5 before, 4 after and a difference at 2, record 2 goes. With equal numbers each
    // record stays at its index.
    if (old.size() != vertices.size()) SetRecords(first, old.size() - most, vertices.size() - most);
    if (current >= vertices.size()) current = vertices.size() - 1;
    is_laid_out = false;
}

/* Files. */

bool QmDbRPlan::SaveData(CKwStream& stream) const {
    stream.WriteInt4("Flags", stored_flags);
    stream.WriteInt1("Display arc markers", shows_markers);
    stream.WriteFloat8("Size of arc marker", marker_size);
    stream.WriteInt4("Number of vertices", static_cast<int32_t>(vertices.size()));
    for (const QmRPlanVertex& v : vertices) {
        stream.WriteFloat8("X", v.point.x);
        stream.WriteFloat8("Y", v.point.y);
        stream.WriteFloat8("Radius", v.radius);
        stream.WriteFloat8("Length clotoid 1", v.clothoid1);
        stream.WriteFloat8("Length clotoid 2", v.clothoid2);
    }
    return !stream.HasError();
}

bool QmDbRPlan::LoadData(CKwStream& stream) {
    Clear();
    stored_flags = stream.ReadInt4();
    shows_markers = stream.ReadInt1() != 0;
    stream.ReadFloat8(marker_size);
    // Five numbers of 8 bytes each, as SaveData writes them for a vertex.
    constexpr size_t vertex_size = 40;
    for (uint32_t left = stream.ReadCount(vertex_size); left > 0 && !stream.HasError(); --left) {
        QmRPlanVertex v;
        for (double* value : {&v.point.x, &v.point.y, &v.radius, &v.clothoid1, &v.clothoid2}) stream.ReadFloat8(*value);
        // Negative lengths from a file become 0, in keeping with SetCurve, which refuses them.
        for (double* length : {&v.radius, &v.clothoid1, &v.clothoid2}) *length = std::max(*length, 0.0);
        vertices.push_back(v);
    }
    if (!vertices.empty()) current = vertices.size() - 1;
    // After an error the vertices read so far stay in the plan, and the caller learns of it from
    // false.
    return !stream.HasError();
}

/* Grips. */

bool QmDbRPlan::GetGrip(int index, QmGrip& grip) const {
    // Grips have the same numbers as the vertices.
    if (index < 0 || static_cast<size_t>(index) >= vertices.size()) return false;
    grip.Set(vertices[static_cast<size_t>(index)].point, 0);
    return true;
}

bool QmDbRPlan::PutGrip(int index, const CGePoint& point, double, bool) {
    // Goes through SetPoint, so a drag that leaves a curve without room is refused and the vertex
    // stays.
    return index >= 0 && SetPoint(static_cast<size_t>(index), point);
}

/* Properties. */

/// With the side to which the road turns.
static const QmPropFormat AsDeflection = {
    PropEdit,
    [](const QmPropExchange& value, const QmPropOwner& owner) {
        const std::u16string turn = AsOpening.print(value, owner);
        // The side is added only to a turn other than zero, for a straight road has none.
        return value.real == 0 ? turn : turn + u' ' + KwTranslate(value.flag ? u"PROP_LEFT" : u"PROP_RIGHT");
    },
    nullptr,
};

/// From here on the values are those of the current vertex.
constexpr int32_t FirstOfVertex = 3783;

const QmPropTable<QmDbEntity>& QmDbRPlan::GetProps() const {
    using P = QmDbRPlan;
    using V = QmRPlanVertex;
    using Laid = QmRPlanLayout::Vertex;
    // These getters index by the current vertex without a check. They rely on the guards at the
    // end of this function and in GetTypedProp for a plan that has none.
    const auto given = [](double V::*field) { return [=](const P& p) { return p.vertices[p.current].*field; }; };
    const auto laid = [](double Laid::*field) {
        return [=](const P& p) { return p.GetLayout().vertices[p.current].*field; };
    };
    const auto curve = [](double CGeTransCurve::*field) {
        return [=](const P& p) { return p.GetLayout().vertices[p.current].curve.*field; };
    };
    // From the end of one curve to the start of the next one.
    const auto straight = [](size_t behind) {
        return [=](const P& p) {
            const auto& all = p.GetLayout().vertices;
            const size_t to = p.current + behind;
            // With 0 it is the straight before the current vertex, with 1 the one after. The first
            // vertex has none before it and the last none after it, which gives 0.
            return 0 < to && to < all.size() ? all[to].station1 - all[to - 1].station2 : 0.0;
        };
    };
    const auto length = [](const P& p) { return p.GetLayout().length; };
    const auto markers = [](auto& p) -> auto& { return p.shows_markers; };
    const auto marker_size = [](auto& p) -> auto& { return p.marker_size; };
    const auto index = [](const P& p) { return static_cast<int32_t>(p.current); };
    const auto x = [](const P& p) { return p.vertices[p.current].point.x; };
    const auto y = [](const P& p) { return p.vertices[p.current].point.y; };
    const auto turn = [](const P& p) { return std::fabs(p.GetTurn(p.current)); };
    const auto turn_and_side = [](const P& p) {
        // The size and the side travel apart: AsDeflection prints the first and takes the second
        // as its flag, true for left.
        return std::pair(std::fabs(p.GetTurn(p.current)), p.GetTurn(p.current) > 0);
    };
    const auto direction = [](const P& p) {
        return p.current + 1 < p.vertices.size() ? p.GetDirectionTo(p.current + 1) : 0.0;
    };
    // Built once and shared by all plans. That works because the getters receive the plan as an
    // argument and capture nothing of this one.
    static const QmProps<P> props(u"PROP_RPLAN", [&] {
        std::vector<QmProp<P>> lines = {
            {3771, AsLength, u"PROP_RPLAN_LEN", length},
            {3772, AsYesNo, u"PROP_RPLAN_MARKARC", markers, Stored},
            {3773, AsLength, u"PROP_RPLAN_MARKSIZE", marker_size, Stored, PropHostReads},
            {3781, AsWhole, u"PROP_RPLAN_NVERS", &P::GetCount},
            PropCaption(u"PROP_RPLAN_VER"),
            {3782, AsWhole, u"PROP_RPLAN_IVER", index, &P::SetCurrent, PropSilent},
            {3783, AsLength, u"PROP_RPLAN_X", x},
            {3784, AsLength, u"PROP_RPLAN_Y", y},
            {3785, AsDeflection, u"PROP_RPLAN_ANGLE", turn_and_side, nullptr, PropRowOnly},
            {3785, "how much the road turns at the current vertex", turn},
            {3786, AsTurn, u"PROP_RPLAN_DIRANG", direction},
            {3787, AsLength, u"PROP_RPLAN_R", given(&V::radius)},
            {3788, AsLength, u"PROP_RPLAN_L1", given(&V::clothoid1)},
            {3794, AsLength, u"PROP_RPLAN_ARCLEN", curve(&CGeTransCurve::arc_length)},
            {3789, AsLength, u"PROP_RPLAN_L2", given(&V::clothoid2)},
            {3790, AsOpening, u"PROP_RPLAN_ANGL1", curve(&CGeTransCurve::spiral1)},
            {3791, AsOpening, u"PROP_RPLAN_ANGARC", curve(&CGeTransCurve::arc_angle)},
            {3792, AsOpening, u"PROP_RPLAN_ANGL2", curve(&CGeTransCurve::spiral2)},
            {3793, AsLength, u"PROP_RPLAN_BISEC", curve(&CGeTransCurve::external)},
            {3796, AsLength, u"PROP_RPLAN_LINE1", straight(0)},
            {3797, AsLength, u"PROP_RPLAN_T1", curve(&CGeTransCurve::tangent1)},
            {3798, AsLength, u"PROP_RPLAN_T2", curve(&CGeTransCurve::tangent2)},
            {3799, AsLength, u"PROP_RPLAN_LINE2", straight(1)},
            {3800, AsLength, u"PROP_RPLAN_DIST1", laid(&Laid::station1)},
            {3795, AsLength, u"PROP_RPLAN_CURVLEN", curve(&CGeTransCurve::total_length)},
            {3801, AsLength, u"PROP_RPLAN_DIST2", laid(&Laid::station2)},
        };
        for (QmProp<P>& line : lines)
            if (line.id >= FirstOfVertex) line = {line, EmptyIf([](const P& p) { return p.current == None; })};
        return lines;
    }());
    return props;
}

bool QmDbRPlan::GetTypedProp(int32_t id, QmPropExchange& value) const {
    // The same guard for values asked for by number: an empty plan still answers for its length or
    // markers, but not for a vertex.
    return (id < FirstOfVertex || current != None) && QmDbValued::GetTypedProp(id, value);
}
