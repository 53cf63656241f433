/*
 * Gives hosts lasting objects for the vertices of a chain, while the values themselves stay in the
 * chain. A vertex holds just its chain and the index where it was last found, so a read or a write
 * first looks up the present index and then goes to the chain. The handle list follows the chain's
 * edits by counts: the caller says how many vertices went and came, or that their order was
 * reversed. Single fields are written through one helper that refuses vertices of a simplified
 * curve and reports the change, while the segment setters move the next vertex.
 */
#include "entities/vertex.h"

#include "database/property.h"
#include "entities/chain.h"
#include "foundation/lifetime.h"
#include "geometry/arc.h"

#include <utility>

/* Handles. */

QmVertex& QmVertexHandles::Get(QmDbChain& chain, bool simple, size_t index) {
    // The list grows just far enough for the index asked for, so it can be shorter than the chain,
    // and places nobody asked for hold null.
    if (index >= handles.size()) handles.resize(index + 1);
    if (!handles[index]) handles[index] = new QmVertex(chain, simple, index);
    return *handles[index];
}

// Edits shift handles without updating the place each remembers, so that place is a hint and is
// checked against the list first. If it is stale, the neighbourhood of the last hit is tried, and
// after that all handles are numbered afresh in one pass, which makes the following lookups quick.
size_t QmVertexHandles::Find(const QmVertex& vertex) const {
    const auto is_at = [&](size_t index) { return index < handles.size() && handles[index] == &vertex; };
    if (!is_at(vertex.place)) {
        constexpr size_t near = 4;
        // With `last_found` at 10 this tries 6 to 13. With 2 it starts at 0, as the subtraction is
        // capped to keep the unsigned index from wrapping round.
        size_t index = last_found - std::min(last_found, near);
        const size_t end = last_found + near;
        while (index < end && !is_at(index)) ++index;
        vertex.place = index;
        if (index == end)
            for (index = 0; index < handles.size(); ++index)
                if (handles[index]) handles[index]->place = index;
    }
    return last_found = vertex.place;
}

// Handles in the overlap of old and new vertices survive and now stand for the new ones.
// Replace(2, 3, 1) keeps the handle at 2, deletes those at 3 and 4 and moves the rest down by two;
// Replace(2, 1, 3) keeps 2 and puts two nulls behind it.
void QmVertexHandles::Replace(size_t first, size_t gone, size_t come) {
    const size_t from = first + std::min(gone, come), to = std::min(first + gone, handles.size());
    // Nobody has a handle out there, so nothing has to shift, and an iterator beyond the end would
    // be invalid.
    if (from > handles.size()) return;
    const auto at = handles.begin() + static_cast<std::ptrdiff_t>(from);
    if (come >= gone) {
        if (from < handles.size()) handles.insert(at, come - gone, nullptr);
        return;
    }
    for (size_t i = from; i < to; ++i) KwDelete(handles[i]);
    if (from < to) handles.erase(at, handles.begin() + static_cast<std::ptrdiff_t>(to));
}

void QmVertexHandles::Reverse(size_t count) {
    if (handles.empty()) return;
    // The missing places at the end must be filled before the turn. Of 5 vertices with handles for
    // 0 and 1 alone, these have to land at 4 and 3, not at 1 and 0.
    handles.resize(count);
    std::reverse(handles.begin(), handles.end());
}

void QmVertexHandles::Retire() {
    for (QmVertex* vertex : handles)
        if (vertex) vertex->Retire();
}

/* The vertex and its neighbours. */

size_t QmVertex::GetIndex() const { return chain.FindVertex(*this); }

// An index outside the chain yields a shared default vertex, so readers need no check of their
// own.
const CGePlineVertex& QmVertex::Get() const {
    static const CGePlineVertex none;
    const auto& vertices = chain.GetVertices(simple);
    const size_t index = GetIndex();
    return index < vertices.size() ? vertices[index] : none;
}

const CGePlineVertex* QmVertex::GetNext() const {
    const auto& vertices = chain.GetVertices(simple);
    // Points made of a curve run straight through and never wrap; for real vertices the line
    // decides what follows. An index past the end means there is no next one.
    const size_t next = simple ? GetIndex() + 1 : chain.GetLine().NextOf(GetIndex());
    return next < vertices.size() ? &vertices[next] : nullptr;
}

const CGePlineVertex* QmVertex::GetPrev() const {
    const auto& vertices = chain.GetVertices(simple);
    // For index 0 the subtraction wraps to the largest size_t, which fails the range test below
    // and so gives null.
    const size_t prev = simple ? GetIndex() - 1 : chain.GetLine().PrevOf(GetIndex());
    return prev < vertices.size() ? &vertices[prev] : nullptr;
}

bool QmVertex::IsLast() const { return GetIndex() + 1 == chain.GetVertices(simple).size(); }
bool QmVertex::EndsPath() const { return simple ? IsLast() : chain.GetLine().EndsPath(GetIndex()); }

/* Setters. */

template <class T>
bool QmVertex::Put(T CGePlineVertex::*field, const std::type_identity_t<T>& value, int32_t property) {
    const size_t index = GetIndex();
    // Index and kind are tested before `EditLine`, so a refused write leaves the chain untouched
    // and reports nothing.
    if (simple || index >= chain.GetCount()) return false;
    chain.EditLine().vertices[index].*field = value;
    chain.EditLine().KeepRadius(index);
    property ? chain.TellVertex(property) : chain.ChangedSilently();
    return true;
}

bool QmVertex::SetPoint(const CGePoint& point) { return Put(&CGePlineVertex::point, point, 5031); }
// A point is written whole, so the other coordinate is read back and passed on unchanged.
bool QmVertex::SetX(double x) { return Put(&CGePlineVertex::point, {x, Get().point.y}, 5001); }
bool QmVertex::SetY(double y) { return Put(&CGePlineVertex::point, {Get().point.x, y}, 5002); }
bool QmVertex::SetZ(double z) { return Put(&CGePlineVertex::z, z, 5003); }
bool QmVertex::SetEndOfPath(bool on) { return Put(&CGePlineVertex::ends_path, on, 5005); }
// A corner is stored as 0 in the same field that holds bulges and radii; property 5006 reads it
// back by comparing with 0.
bool QmVertex::SetFixed(bool on) { return Put(&CGePlineVertex::value, on ? 0 : 1, 5006); }

// Hosts give a vertex of a multiline its value while it is still the last one.
bool QmVertex::SetBulge(double value) {
    if (chain.GetLine().HasConstRadius()) return false;
    // Here a 0 is stored whatever was asked for, and property 0 keeps it from being announced. The
    // call still succeeds.
    const bool starts_none = chain.kind == EntPolyline && !chain.GetLine().IsClosed() && EndsPath();
    return Put(&CGePlineVertex::value, starts_none ? 0 : value, starts_none ? 0 : 5021);
}

bool QmVertex::SetRadius(double value) {
    if (chain.GetLine().HasConstRadius()) return false;
    const bool is_end = chain.kind == EntPolyline && chain.GetLine().IsOpenEnd(GetIndex());
    return Put(&CGePlineVertex::value, is_end ? 0 : value, is_end ? 0 : 5007);
}

bool QmVertex::SetStartWidth(double width) { return SetWidth(&CGePlineVertex::start_width, width, 5011); }
bool QmVertex::SetEndWidth(double width) { return SetWidth(&CGePlineVertex::end_width, width, 5012); }

bool QmVertex::SetWidth(double CGePlineVertex::*field, double width, int32_t property) {
    // A negative width counts as none: -2 is stored as 0, and the chain is told 0 as well.
    width = std::max(width, 0.0);
    if (!Put(field, width, property)) return false;
    chain.OnWidthChange(width);
    return true;
}

/* The segment. */

CGePoint QmVertex::GetDelta() const {
    const CGePlineVertex* next = GetNext();
    return next ? next->point - Get().point : CGePoint();
}

// Moves the far end of the segment, and the chain is changed silently, without a property number.
// A missing next vertex or a coordinate that is not finite is refused before anything is edited.
bool QmVertex::MoveNext(const CGePoint& point) {
    const size_t next = chain.GetLine().NextOf(GetIndex());
    if (simple || next >= chain.GetCount() || !std::isfinite(point.x) || !std::isfinite(point.y)) return false;
    chain.EditLine().vertices[next].point = point;
    chain.ChangedSilently();
    return true;
}

// The next vertex keeps its other coordinate, which is why it must exist before it is read. With
// this vertex at x = 3, a `dx` of 5 puts the next one at x = 8.
bool QmVertex::SetDeltaX(double dx) { return GetNext() && MoveNext({Get().point.x + dx, GetNext()->point.y}); }
bool QmVertex::SetDeltaY(double dy) { return GetNext() && MoveNext({GetNext()->point.x, Get().point.y + dy}); }
// The length is read before the move, so the next vertex swings round this one at its old
// distance.
bool QmVertex::SetSegAngle(double angle) { return MoveNext(GePolarPoint(Get().point, angle, GetSegLength())); }
bool QmVertex::SetSegLength(double length) {
    return length > 0 && MoveNext(GePolarPoint(Get().point, GetSegAngle(), length));
}

/* Its arc. */

static CGeArc GetArc(const QmVertex& vertex) {
    CGeArc arc;
    // These zeros are the answer for a vertex that ends its path, where no arc is worked out.
    arc.radius = arc.sweep = 0;
    const CGePlineVertex& v = vertex.Get();
    if (!vertex.EndsPath()) GeArcFromChordHeight(v.point, vertex.GetNext()->point, v.value, arc);
    return arc;
}

double QmVertex::GetArcAngle() const { return GetArc(*this).sweep; }
// The bulge is the height over half the chord: 0.5 on a chord of 10 gives 2.5.
double QmVertex::GetArcHeight() const { return GetArc(*this).GetBulge() * GetArc(*this).GetChordLength() / 2; }
double QmVertex::GetArcLength() const { return GetArc(*this).GetLength(); }
double QmVertex::GetArcRadius() const { return GetArc(*this).radius; }

bool QmVertex::SetArcAngle(double angle) {
    if (EndsPath()) return false;
    // The tangent of a quarter of the angle grows without bound towards a full turn, and a segment
    // without length has no arc, so such cases become straight. Half a turn gives tan(Pi / 4) = 1.
    const bool is_arc = angle != 0 && std::fabs(angle) < TwoPi - 0.001 && GetDelta().IsNonZero();
    return SetBulge(is_arc ? std::tan(angle / 4) : 0);
}

bool QmVertex::SetArcHeight(double height) {
    // The reverse of `GetArcHeight`: a height of 2.5 on a segment of 10 gives a bulge of 2.5 / 5 =
    // 0.5. A segment without length gets 0 rather than a division by zero.
    const double half_chord = GetSegLength() / 2;
    return !EndsPath() && SetBulge(half_chord > 0 ? height / half_chord : 0);
}

/* Properties. */

const QmPropTable<QmVertex>& GetVertexProps() {
    using V = QmVertex;
    // Built on the first call and shared from then on. Index, first, last, and the arc's length
    // and radius have no setter.
    static const QmProps<V> props({
        {5001, "X", [](auto& v) { return v.Get().point.x; }, &V::SetX},
        {5002, "Y", [](auto& v) { return v.Get().point.y; }, &V::SetY},
        {5003, "Z", [](auto& v) { return v.Get().z; }, &V::SetZ},
        {5005, "the last one of a path", [](auto& v) { return v.Get().ends_path; }, &V::SetEndOfPath},
        {5006, "the curve has a corner there", [](auto& v) { return v.Get().value == 0; }, &V::SetFixed},
        {5007, "radius of the corner", [](auto& v) { return v.Get().value; }, &V::SetBulge},
        {5008, "index", &V::GetIndex},
        {5009, "the first one", &V::IsFirst},
        {5010, "the last one", &V::IsLast},
        {5011, "width of the segment at its start", [](auto& v) { return v.Get().start_width; }, &V::SetStartWidth},
        {5012, "width of the segment at its end", [](auto& v) { return v.Get().end_width; }, &V::SetEndWidth},
        {5013, "way to the next vertex in X", [](auto& v) { return v.GetDelta().x; }, &V::SetDeltaX},
        {5014, "way to the next vertex in Y", [](auto& v) { return v.GetDelta().y; }, &V::SetDeltaY},
        {5015, "direction to the next vertex", &V::GetSegAngle, &V::SetSegAngle},
        {5016, "distance to the next vertex", &V::GetSegLength, &V::SetSegLength},
        {5021, "bulge of the segment: the tangent of a quarter of its angle", [](auto& v) { return v.Get().value; },
         &V::SetBulge},
        {5022, "angle of the arc", &V::GetArcAngle, &V::SetArcAngle},
        {5023, "height of the arc", &V::GetArcHeight, &V::SetArcHeight},
        {5024, "length of the arc", &V::GetArcLength},
        {5025, "radius of the arc", &V::GetArcRadius},
    });
    return props;
}
