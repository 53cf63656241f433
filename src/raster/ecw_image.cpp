/*
 * Keeps an ECW image as an entity of a drawing: opening, saving, properties, painting and picking.
 * The place and size come from the georeference in the image and are also saved with the entity,
 * so an image whose file can't be opened keeps its frame. The open view and its `info` are not
 * saved; loading opens the file again by its name. `Regen` enters the image in the display list of
 * a view, and `Draw` later paints what is in sight.
 */
#include "raster/ecw_image.h"

#include "database/property.h"
#include "database/selection.h"
#include "database/view.h"
#include "display/canvas.h"
#include "display/image.h"
#include "display/shape.h"
#include "foundation/paths.h"
#include "foundation/stream.h"
#include "geometry/vertices.h"
#include "platform/system/files.h"

/// Cells of a positive size lead away from the origin, others towards it.
static void Place(double origin, double cell, uint32_t count, double& start, double& size) {
    // With origin 100 and ten cells of -2 the size is 20 and the start is 80; cells of +2 would
    // start at 100. The size is therefore not negative, and the start is the lower end.
    size = std::fabs(cell * count);
    start = cell > 0 ? origin : origin - size;
}

bool QmDbECW::OpenFile(std::u16string_view path) {
    file = ImgEcwView(path);
    info = {};
    if (!file || !file.GetInfo(info)) return false;
    // One sum tests all the values together, since an infinity or a NaN in any term carries
    // through to the result. Such a file is closed again before the position is touched.
    if (!std::isfinite(info.origin_x + info.origin_y + info.cell_x * info.columns + info.cell_y * info.rows)) {
        file = ImgEcwView();
        return false;
    }
    // Half a path would not be found again. What is no file may have a name of another kind.
    file_name = CutText(FileExists(path) ? KwGetFullPath(path) : std::u16string(path), MaxFileName);
    // The georeference of the file replaces the position and size that the entity had. A failed
    // opening returns earlier and leaves them alone.
    Place(info.origin_x, info.cell_x, info.columns, position.x, width);
    Place(info.origin_y, info.cell_y, info.rows, position.y, height);
    Changed();
    return true;
}

/* Files. */

bool QmDbECW::SaveData(CKwStream& stream) const {
    // `LoadData` reads these values in the same order and types, so a change here needs the same
    // change there.
    stream.WriteText("Image filename (Unicode)", file_name);
    stream.WriteFloat8("Position X", position.x);
    stream.WriteFloat8("Position Y", position.y);
    stream.WriteFloat8("Width", width);
    stream.WriteFloat8("Height", height);
    stream.WriteInt1("Border line", border);
    return !stream.HasError();
}

bool QmDbECW::LoadData(CKwStream& stream) {
    file_name = stream.ReadText(MaxFileName);
    stream.ReadFloat8(position.x);
    stream.ReadFloat8(position.y);
    stream.ReadFloat8(width);
    stream.ReadFloat8(height);
    border = stream.ReadInt1();
    // The values from the stream must be complete before the file is tried. The name is passed
    // below as a copy, because `OpenFile` takes a view of the text and assigns `file_name` itself.
    if (stream.HasError()) return false;
    // Without its file it stays where it was.
    OpenFile(std::u16string(file_name));
    // A file that can't be opened is no error of loading, so the result of `OpenFile` is not
    // looked at.
    return true;
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbECW::GetProps() const {
    using E = QmDbECW;
    static const QmProps<E> props(
        u"PROP_ECW",
        {
            {1, AsPlainText, u"PROP_ECW_NAME", [](auto& e) { return KwGetFileName(e.file_name, true); }, nullptr,
             PropRowOnly},
            {3601, AsPlainText, u"PROP_ECW_PATH", &E::file_name},
            {2, AsPlainText, u"PROP_ECW_SIZE",
             [](auto& e) { return FormatText(u"%d x %d x %d", e.info.columns, e.info.rows, e.info.bands); }, nullptr,
             PropRowOnly},
            {3602, "the file is open", [](auto& e) { return static_cast<bool>(e.file); }},
            PropCaption(u"PROP_GEOM"),
            {3603, AsLength, u"PROP_ECW_XMIN", [](auto& e) { return e.GetBox().xmin; }},
            {3604, AsLength, u"PROP_ECW_YMIN", [](auto& e) { return e.GetBox().ymin; }},
            {3605, AsLength, u"PROP_ECW_XMAX", [](auto& e) { return e.GetBox().xmax; }},
            {3606, AsLength, u"PROP_ECW_YMAX", [](auto& e) { return e.GetBox().ymax; }},
            {3607, AsLength, u"PROP_ECW_W", &E::width},
            {3608, AsLength, u"PROP_ECW_H", &E::height},
            {3609, "width in pixels", [](auto& e) { return e.info.columns; }},
            {3610, "height in pixels", [](auto& e) { return e.info.rows; }},
            {3611, "bits of a pixel", [](auto& e) { return e.info.bands * 8; }},
            {3612, AsLength, u"PROP_ECW_SCALEX", &E::GetPixelSizeX},
            {3613, AsLength, u"PROP_ECW_SCALEY", &E::GetPixelSizeY},
            {3614, "has a border", &E::border, &E::SetBorder},
        });
    return props;
}

/* In views. */

void QmDbECW::Regen(CDorvaView& view, const CGeInsertLink*, bool) {
    // An open file is drawn by `Draw`. Without file or size a point marks the position, so that
    // something is there to see.
    const bool has_size = width > 0 && height > 0;
    if (file)
        view.list.AddCustom(this, GetBox());
    else if (!has_size)
        view.list.AddPoint(this, position, -1, 0);
    // A frame is added to an open image if it has a border, and to a sized one without its file in
    // any case. Its five points run over corners 0, 1, 2, 3 and 0 again, which closes it.
    if (!has_size || (file && !border)) return;
    CGePoint corners[4];
    GetBox().GetCorners(corners);
    CDispShape* const outline = view.list.AddShape(this, 5, 1, false, false);
    for (uint32_t i = 0; outline && i < 5; ++i) outline->SetPoint(i, corners[i % 4]);
}

void QmDbECW::Draw(const CDispCanvas& canvas) {
    const DispPass pass = canvas.pass;
    // Pixels can't be turned with the view.
    const bool is_turned = canvas.request.inside_viewport && canvas.request.rotation != 0;
    // Dragging skips the pixels and shows the frame with its grid alone. Highlighting shows both,
    // and other passes just the pixels. In a turned viewport the frame and grid stand in for the
    // image in each pass.
    if (!is_turned && pass != DispPass::Drag) file.Draw(canvas, GetBox(), info.columns, info.rows);
    if (!is_turned && pass != DispPass::Highlight && pass != DispPass::Drag) return;
    CGePoint corners[4];
    GetBox().GetCorners(corners);
    canvas.DrawPolyline(corners, 4, true);
    canvas.DrawGrid({position, width, height}, 16);
}

bool QmDbECW::HitRect(const CGeRect& rect, const CDispTransform&) {
    CGePoint corners[4];
    GetBox().GetCorners(corners);
    CGeVertexList outline;
    outline.SetPoints(corners, 4, true);
    return outline.CrossesRect(rect);
}

bool QmDbECW::HitPoint(const CGePoint& point) {
    // The whole inside can be picked, not only the frame. The comparisons are strict, so a point
    // exactly on the edge misses, as does any point on an image without size.
    const CGeRect box = GetBox();
    return box.xmin < point.x && point.x < box.xmax && box.ymin < point.y && point.y < box.ymax;
}

bool QmDbECW::GetGrip(int index, QmGrip& grip) const {
    // The four grips are the corners of the box; for another index `grip` is left untouched.
    if (index < 0 || index > 3) return false;
    CGePoint corners[4];
    GetBox().GetCorners(corners);
    grip.Set(corners[index], 0);
    return true;
}
