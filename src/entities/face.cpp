/*
 * Keeps a face of three or four corners in space, edits it in plan, and draws its visible edges
 * from above. A triangle repeats its third corner in the fourth slot, and this repetition is what
 * loading uses to tell the two shapes apart. Saving and the plan operations therefore run over all
 * four slots, while grips, snaps and drawn edges stop at `count`. The property rows reach the same
 * data by arithmetic on their ids.
 */
#include "entities/face.h"

#include "database/property.h"
#include "database/snap.h"
#include "database/view.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "foundation/text.h"

// Indexed by axis number, so the order x, y, z has to match both the order of the reals in a file
// and the order of the coordinate rows.
static constexpr double CGePoint3::*const Axes[] = {&CGePoint3::x, &CGePoint3::y, &CGePoint3::z};

// Exact comparison is enough: both slots of a triangle get the same value, and the plan operations
// compute the same result for both.
static bool IsSame(const CGePoint3& a, const CGePoint3& b) { return a.x == b.x && a.y == b.y && a.z == b.z; }

// Lets a plan operation work on a plain point for each slot and then puts the old height back. The
// repeated corner of a triangle is changed too, which keeps it equal to the third.
template <class Change>
void CGeFace::ForEachCorner(Change change) {
    for (CGePoint3& corner : corners) {
        CGePoint above(corner.x, corner.y);
        change(above);
        corner = {above.x, above.y, corner.z};
    }
}

void CGeFace::Move(double dx, double dy) {
    ForEachCorner([&](CGePoint& p) { p.Move(dx, dy); });
}
void CGeFace::Rotate(const CGePoint& center, double angle) {
    ForEachCorner([&](CGePoint& p) { p.Rotate(center, angle); });
}
void CGeFace::Scale(const CGePoint& base, double sx, double sy) {
    ForEachCorner([&](CGePoint& p) { p.Scale(base, sx, sy); });
}
void CGeFace::Mirror(const CGePoint& a, const CGePoint& b) {
    ForEachCorner([&](CGePoint& p) { p.Mirror(a, b); });
}

// `count` isn't written, since LoadData derives it from the corners.
bool QmDbFace::SaveData(CKwStream& stream) const {
    stream.WriteInt1("Flags", hidden_edges);
    for (const CGePoint3& corner : corners) {
        stream.WriteFloat8("Vertex X", corner.x);
        stream.WriteFloat8("Vertex Y", corner.y);
        stream.WriteFloat8("Vertex Z", corner.z);
    }
    return !stream.HasError();
}

bool QmDbFace::LoadData(CKwStream& stream) {
    hidden_edges = stream.ReadInt1();
    for (CGePoint3& corner : corners)
        for (const auto axis : Axes) stream.ReadFloat8(corner.*axis);
    // Corners ending in (4, 3, 0), (4, 3, 0) give 3. A quadrilateral saved with its last two
    // corners equal also comes back as a triangle.
    count = IsSame(corners[2], corners[3]) ? 3 : 4;
    return !stream.HasError();
}

/* Properties. */

/// A triangle has no rows for the fourth corner and the fourth edge.
static auto HiddenWithout(int corner) {
    // With a count of 3, corner 3 is hidden because 3 <= 3, and corner 2 still shows.
    return HiddenIf([=](const QmDbFace& face) { return face.GetValue().count <= corner; });
}

// Three ids in a row belong to one corner. 3928 is 7 past the first: 7 / 3 gives corner 2 and 7 %
// 3 gives axis 1, so it is the y of the third corner.
static QmProp<QmDbFace> Coordinate(int32_t id, const char16_t* key) {
    const int corner = (id - 3921) / 3;
    const auto axis = Axes[(id - 3921) % 3];
    return {id,
            AsLength,
            key,
            [=](auto& face) { return face.GetValue().corners[corner].*axis; },
            [=](QmDbFace& face, double value) { return face.SetCorner(corner, axis, value); },
            HiddenWithout(corner)};
}

/// Hosts ask whether an edge is visible; its row shows whether it is hidden.
static QmProp<QmDbFace> Edge(int32_t id, const char16_t* key) {
    // The two conversions have to stay inverse to each other: true prints as 0, and 0 parses as
    // true. The labels follow the same order, visible for 0 and hidden for 1.
    static const QmPropFormat visible_hidden = {
        PropState,
        [](const QmPropExchange& value, const QmPropOwner&) -> std::u16string { return value.flag ? u"0" : u"1"; },
        [](std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
            value.cell = value.Bool;
            value.flag = ParseInt(text) == 0;
            return true;
        },
        [](QmPropDesc& row, const QmPropOwner&) {
            row.SetValueLabels(KwTranslate(u"PROP_FACE_VISIBLE"), KwTranslate(u"PROP_FACE_HIDDEN"), {});
        },
    };
    // Id 3935 gives bit 4, the third edge. With a mask of 5, showing that edge leaves 1, and
    // hiding the second one as well would give 7.
    const int bit = 1 << (id - 3933);
    return {id,
            visible_hidden,
            key,
            [=](auto& face) { return !(face.GetValue().hidden_edges & bit); },
            [=](QmDbFace& face, bool on) {
                const uint8_t edges = face.GetValue().hidden_edges;
                face.SetEdgeFlags(on ? edges & ~bit : edges | bit);
            },
            HiddenWithout(id - 3933)};
}

const QmPropTable<QmDbEntity>& QmDbFace::GetProps() const {
    // Built on the first call and shared by all faces. The ids of the corners and edges must stay
    // consecutive, as Coordinate and Edge compute with them.
    static const QmProps<QmDbFace> props(u"PROP_FACE",
                                         {
                                             Coordinate(3921, u"PROP_FACE_X0"),
                                             Coordinate(3922, u"PROP_FACE_Y0"),
                                             Coordinate(3923, u"PROP_FACE_Z0"),
                                             Coordinate(3924, u"PROP_FACE_X1"),
                                             Coordinate(3925, u"PROP_FACE_Y1"),
                                             Coordinate(3926, u"PROP_FACE_Z1"),
                                             Coordinate(3927, u"PROP_FACE_X2"),
                                             Coordinate(3928, u"PROP_FACE_Y2"),
                                             Coordinate(3929, u"PROP_FACE_Z2"),
                                             Coordinate(3930, u"PROP_FACE_X3"),
                                             Coordinate(3931, u"PROP_FACE_Y3"),
                                             Coordinate(3932, u"PROP_FACE_Z3"),
                                             Edge(3933, u"PROP_FACE_EDGE1"),
                                             Edge(3934, u"PROP_FACE_EDGE2"),
                                             Edge(3935, u"PROP_FACE_EDGE3"),
                                             Edge(3936, u"PROP_FACE_EDGE4"),
                                             {3937, "edges that are invisible: 1, 2, 4, 8", &QmDbFace::hidden_edges,
                                              [](QmDbFace& face, uint8_t edges) { face.SetEdgeFlags(edges); }},
                                         });
    return props;
}

// Passing the third corner twice fills the fourth slot. The count has to be lowered afterwards
// because Set4 writes 4.
void QmDbFace::Set3(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c) {
    Set4(edges, a, b, c, c);
    count = 3;
}

void QmDbFace::Set4(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c, const CGePoint3& d) {
    // Only the four low bits are edges, so 21 is stored as 5.
    SetValue({{a, b, c, d}, 4, static_cast<uint8_t>(edges & 15)});
    Reshaped();
}

void QmDbFace::SetEdgeFlags(int32_t edges) { Put(hidden_edges, static_cast<uint8_t>(edges & 15), 3937); }

bool QmDbFace::SetCorner(int corner, double CGePoint3::*axis, double value) {
    if (corner >= count) return false;
    corners[corner].*axis = value;
    // Without this, the two slots would differ and the triangle would load as a quadrilateral.
    if (count == 3 && corner == 2) corners[3].*axis = value;
    Reshaped(3938);
    return true;
}

/* In views. */

bool QmDbFace::GetSnapPoint(QmSnapRequest& request) {
    if (!(request.modes & SnapEnd)) return false;
    // The cursor lies at height 0, so a corner's height counts in its distance: from the origin,
    // (4, 0, 0) at 4 wins over (3, 0, 4) at 5.
    const CGePoint3 cursor(request.cursor.x, request.cursor.y, 0);
    double nearest = 1e15;
    for (int i = 0; i < count; ++i) {
        const double distance = GeDistance3(cursor, corners[i]);
        // Written this way, a distance that is not a number is skipped too. Of equally near
        // corners, the first stays.
        if (!(distance < nearest)) continue;
        nearest = distance;
        request.point = {corners[i].x, corners[i].y};
    }
    // No corner was taken, so the request is still as it came.
    if (nearest == 1e15) return false;
    request.kind = SnapEnd;
    request.distance = nearest;
    return true;
}

void QmDbFace::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    CGePoint above[4];
    for (int i = 0; i < 4; ++i) above[i] = GeTransformedPoint(chain, {corners[i].x, corners[i].y});
    // The remainder leads the last edge back to the first corner, after 2 in a triangle and after
    // 3 in a quadrilateral. A mask of 5 leaves the second and fourth edges of a quadrilateral.
    for (int i = 0; i < count; ++i)
        if (!(hidden_edges & 1 << i)) view.list.AddLine(this, above[i], above[(i + 1) % count], false);
}

bool QmDbFace::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index >= count) return false;
    grip.Set({corners[index].x, corners[index].y}, 0);
    return true;
}

bool QmDbFace::PutGrip(int index, const CGePoint& point, double, bool final) {
    if (index < 0 || index >= count) return false;
    // The third grip of a triangle moves slots 2 and 3 together; any other grip moves its own
    // slot. Heights stay.
    for (int i = index; i < (index == 2 && count == 3 ? 4 : index + 1); ++i)
        corners[i] = {point.x, point.y, corners[i].z};
    // During a drag only the corners change; the change is announced with the last position.
    if (final) Reshaped();
    return true;
}
