// create.cpp: how blocks make the entities of this folder, with their geometry.
#include "database/drawing.h"
#include "raster/ecw_image.h"
#include "raster/image_ref.h"

QmDbEntity* QmDbBlock::AddImageRef(QmDbImage& image, const CGePoint& at, double width, double height, bool border) {
    const double columns = image.GetColumns(), rows = image.GetRows();
    const double aspect = columns > 0 && rows > 0 ? columns / rows : 1;
    // Two zeros are allowed and stay zeros. Otherwise one side may be left at 0 or less and
    // follows from the other: an image of 400 by 200 cells with height 50 gets width 100.
    const bool is_empty = width == 0 && height == 0;
    if (!is_empty && width <= 0 && height <= 0) return nullptr;
    if (width <= 0) width = height * aspect;
    if (height <= 0) height = width / aspect;
    auto* ref = new QmDbImageRef(this, 0);
    AddEntity(ref);
    ref->SetImage(&image);
    ref->SetPosition(at);
    ref->SetWidth(width);
    ref->SetHeight(height);
    ref->SetBorder(border);
    return ref;
}

QmDbEntity* QmDbBlock::AddImageRefDpi(QmDbImage& image, const CGePoint& at, double dpi, bool border) {
    // An inch is 25.4 mm, so a drawing unit counts as a millimetre: 254 dpi makes 1000 columns 100
    // wide.
    const double pixel = 25.4 / dpi;
    return AddImageRef(image, at, image.GetColumns() * pixel, image.GetRows() * pixel, border);
}

QmDbEntity* QmDbBlock::AddEcw(std::u16string_view file) {
    auto image = std::make_unique<QmDbECW>(this, 0);
    // The block takes over the image after a successful opening; otherwise the pointer deletes it.
    return image->OpenFile(file) ? AddEntity(image.release()) : nullptr;
}
