/*
 * Keeps a terrain model in a drawing: it saves and loads the model, offers its values as
 * properties, and tells whether a box meets it. SaveData and LoadData handle the same items in the
 * same order: the file name, the embedded flag and, if that is set, the model itself. LoadFile
 * sets the two fields they share, and so decides whether a later load takes the model from the
 * drawing or from its file. The property tables are built at the first call and then shared by the
 * objects of their type.
 */
#include "terrain/tin_entity.h"

#include "database/block.h"
#include "database/property.h"
#include "foundation/stream.h"
#include "foundation/text.h"

void QmDbTIN::Retire() {
    QmDbEntity::Retire();
    points.Retire();
    triangles.Retire();
}

/* Files. */

bool QmDbTIN::SaveData(CKwStream& stream) const {
    stream.WriteText("TIN filename (Unicode)", file_name);
    stream.WriteInt1("Embedded", embedded);
    if (embedded) Write(stream);
    return !stream.HasError();
}

bool QmDbTIN::LoadData(CKwStream& stream) {
    file_name = stream.ReadText(MaxFileName);
    embedded = stream.ReadInt1() != 0;
    if (embedded) return Read(stream);
    // Without the file, whatever Load left is cleared and a triangle with heights 11, 12 and 13
    // takes its place, so that there is something to see and pick. The name is kept and embedded
    // stays false, so a drawing saved now will look for the file again.
    if (!Load(file_name)) {
        Clear();
        CTinPoint* const corners[] = {AddPoint({0, 0, 11}), AddPoint({100, 0, 12}), AddPoint({50, 100, 13})};
        AddTriangle(corners[0], corners[1], corners[2]);
    }
    // Tells only of the drawing's own stream: a terrain file that could not be loaded does not
    // make the drawing fail.
    return !stream.HasError();
}

bool QmDbTIN::LoadFile(std::u16string_view file, bool embed) {
    // LoadData reads no more than this, so a longer name is refused before the model is touched.
    if (file.size() > MaxFileName) return false;
    const bool loaded = Load(file);
    file_name = loaded ? file : std::u16string_view();
    // After a failed load there is no name to read again, so the model is saved in the drawing
    // even if embed is false.
    embedded = embed || !loaded;
    return loaded;
}

/* Properties. */

/// A colour of its own, not one that the drawing uses.
static const QmPropFormat AsRgb = {PropRgb, PrintLike<AsWhole>, ParseLike<AsWhole>};

const QmPropTable<QmDbEntity>& QmDbTIN::GetProps() const {
    using T = QmDbTIN;
    // Returns a reference, so that one function serves both to read a field and, for rows marked
    // Stored, to write it.
    const auto look = [](auto CTinLook::*field) {
        return [=](auto& tin) -> auto& { return tin.look.*field; };
    };
    const auto range = [](double CKwTIN::Range::*field) { return [=](auto& tin) { return tin.GetRange().*field; }; };
    const auto plan = [](double CGeRect::*field) { return [=](auto& tin) { return tin.GetRange().plan.*field; }; };
    // The cast to CKwTIN comes before the one to void*: it is the second base, at an address of
    // its own, and whoever takes the pointer must cast it back to CKwTIN.
    const auto model = [](auto& tin) {
        return static_cast<void*>(const_cast<CKwTIN*>(static_cast<const CKwTIN*>(&tin)));
    };
    // Rows without a setter, such as the range and the counts, are only read. The step of the
    // isolines goes through SetIsolineStep, unlike the other fields of look.
    static const QmProps<T> props(
        u"PROP_TIN", {
                         {3841, AsWhole, u"PROP_TIN_NPT", [](auto& tin) { return tin.points.GetCount(); }},
                         {3842, AsWhole, u"PROP_TIN_NTR", [](auto& tin) { return tin.triangles.GetCount(); }},
                         {3843, AsReal, u"PROP_TIN_SCALETRV", look(&CTinLook::vector_scale), Stored, PropRowOnly},
                         {3844, AsReal, u"PROP_TIN_ISOSTEP", look(&CTinLook::isoline_step), &T::SetIsolineStep},
                         PropCaption(u"PROP_TIN_VIEW"),
                         {3851, AsYesNo, u"PROP_TIN_VIEWPT", look(&CTinLook::show_points), Stored},
                         {3852, AsYesNo, u"PROP_TIN_VIEWPTT", look(&CTinLook::show_point_type), Stored},
                         {3853, AsYesNo, u"PROP_TIN_VIEWPTI", look(&CTinLook::show_point_index), Stored},
                         {3854, AsYesNo, u"PROP_TIN_VIEWPTZ", look(&CTinLook::show_point_z), Stored},
                         {3855, AsYesNo, u"PROP_TIN_VIEWTR", look(&CTinLook::show_triangles), Stored},
                         {3856, AsYesNo, u"PROP_TIN_VIEWTRF", look(&CTinLook::fill_triangles), Stored},
                         {3857, AsYesNo, u"PROP_TIN_VIEWTRI", look(&CTinLook::show_triangle_index), Stored},
                         {3858, AsYesNo, u"PROP_TIN_VIEWTRV", look(&CTinLook::show_triangle_vector), Stored},
                         {3859, AsYesNo, u"PROP_TIN_VIEWIZO", look(&CTinLook::show_isolines), Stored},
                         PropCaption(u"PROP_TIN_COLOR"),
                         {3860, AsRgb, u"PROP_TIN_COLTR", look(&CTinLook::triangle_color), Stored},
                         {3861, AsRgb, u"PROP_TIN_COLTRI", look(&CTinLook::triangle_index_color), Stored},
                         {3862, AsRgb, u"PROP_TIN_COLTRV", look(&CTinLook::triangle_vector_color), Stored},
                         {3863, AsRgb, u"PROP_TIN_COLISO", look(&CTinLook::isoline_color), Stored},
                         {3831, "least X", plan(&CGeRect::xmin)},
                         {3832, "greatest X", plan(&CGeRect::xmax)},
                         {3833, "least Y", plan(&CGeRect::ymin)},
                         {3834, "greatest Y", plan(&CGeRect::ymax)},
                         {3835, "least height", range(&CKwTIN::Range::zmin)},
                         {3836, "greatest height", range(&CKwTIN::Range::zmax)},
                         {3837, "size in X", [](auto& tin) { return tin.GetRange().plan.GetWidth(); }},
                         {3838, "size in Y", [](auto& tin) { return tin.GetRange().plan.GetHeight(); }},
                         {3839, "size in height", [](auto& tin) { return tin.GetRange().zmax - tin.GetRange().zmin; }},
                         {3840, "always 0", [](auto&) { return 0; }},
                         {3865, "the model", model},
                     });
    return props;
}

const QmPropTable<CTinPoint>& GetTinPointProps() {
    using P = CTinPoint;
    // A new X or Y goes through MoveTo together with the other coordinate. An index lasts only
    // until CKwTIN::Write numbers the points anew.
    static const QmProps<P> props({
        {5051, "index", &P::index},
        {5052, "X", [](auto& p) { return p.at.x; },
         [](P& p, double x) {
             p.MoveTo({x, p.at.y});
         }},
        {5053, "Y", [](auto& p) { return p.at.y; },
         [](P& p, double y) {
             p.MoveTo({p.at.x, y});
         }},
        {5054, "height", [](auto& p) { return p.at.z; }, &P::SetZ},
    });
    return props;
}

const QmPropTable<CTinTrian>& GetTinTrianProps() {
    using T = CTinTrian;
    static const QmProps<T> props({
        {5061, "flags", &T::flags},
        {5062, "first corner", [](auto& t) { return t.GetCorner(0); }},
        {5063, "second corner", [](auto& t) { return t.GetCorner(1); }},
        {5064, "third corner", [](auto& t) { return t.GetCorner(2); }},
    });
    return props;
}

/* What lies where. */

bool QmDbTIN::HitRect(const CGeRect& box, const CDispTransform&) {
    // Tests the three edges, the last from corner 2 back to 0. A box wholly inside a triangle
    // crosses none and is no hit; the points are tried only if no edge is found.
    const auto crosses = [&](const CTinTrian& t) {
        const CTinShape shape = t.GetShape();
        for (int i = 0; i < 3; ++i)
            if (GeSegmentCrossesRect({shape.GetCorner(i), shape.GetCorner((i + 1) % 3)}, box)) return true;
        return false;
    };
    // Any edge will do, which is found sooner than the nearest.
    return triangles.FindFirst(box, crosses) ||
           points.FindFirst(box, [&](const CTinPoint& p) { return box.ContainsPoint(p.InPlan()); });
}
