// image_table.cpp: the images of a drawing, and what shows them.
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/image.h"
#include "foundation/paths.h"
#include "raster/image_ref.h"

// The image joins the table first and comes back whatever SetNameIfFree makes of the name, since
// its outcome is not asked for. An image added while none is active becomes the active one.
QmDbImage* QmDbImageTable::AddNew(std::u16string_view name, QmDbImage* image) {
    Add(image);
    if (!active) active = image;
    SetNameIfFree(name, image);
    return image;
}

QmDbImage* QmDbImageTable::AddFromFile(std::u16string_view name, std::u16string_view file) {
    // The name is cut before the lookup, so that the text searched for is the very text that the
    // new image is given.
    const std::u16string chosen(
        CutText(name.empty() ? KwGetFileName(file, false) : std::u16string(name), QmDbTableRecord::MaxName));
    // Asked before anything is allocated, so a name that is taken leaves the table as it was.
    if (FindByName(chosen)) return nullptr;
    auto* image = new QmDbImage(drawing);
    image->SetFileName(file);
    AddNew(chosen, image);
    image->LoadPixels();
    return image;
}

QmDbImage* QmDbImageTable::AddBlank(std::u16string_view name, int32_t width, int32_t height, int32_t bit_count) {
    auto* image = new QmDbImage(drawing);
    image->Create(width, height, bit_count);
    return AddNew(name, image);
}

QmDbImage* QmDbImageTable::FindOrCopy(const QmDbImage& other) {
    // The name alone decides: an image already here under it is used even if its file or pixels
    // differ from the other's.
    if (QmDbImage* found = FindByName(other.GetName())) return found;
    auto* image = new QmDbImage(drawing);
    image->CopyFrom(other);
    return AddNew(other.GetName(), image);
}

void QmDbImageTable::LoadPictures() {
    for (QmDbImage* image = GetFirst(); image; image = image->GetNext()) image->LoadPixels();
}

/// As a list, since the host may change the drawing while it hears of them.
static std::vector<QmDbImageRef*> FindRefs(const QmDbImage& image) {
    std::vector<QmDbImageRef*> found;
    for (QmDbBlock* block = image.drawing->blocks->GetFirst(); block; block = block->GetNext()) {
        for (QmDbEntity* entity = block->GetFirst(); entity; entity = entity->GetNext()) {
            if (entity->kind != EntImageRef) continue;
            auto* ref = static_cast<QmDbImageRef*>(entity);
            if (ref->GetImage() == &image) found.push_back(ref);
        }
    }
    return found;
}

void DbRegenImageRefs(QmDbImage& image) {
    for (QmDbImageRef* ref : FindRefs(image)) image.drawing->RegenViews(*ref);
    image.Changed();
}

bool QmDrawing::DeleteImage(QmDbImage& image) {
    // For an image of another table the list stays empty, so no reference is touched and the
    // answer rests with Delete.
    const std::vector<QmDbImageRef*> refs =
        image.table == images.get() ? FindRefs(image) : std::vector<QmDbImageRef*>();
    // Also the erased ones, which can come back, and those that the host wants to keep.
    for (QmDbImageRef* ref : refs) ref->ForgetImage();
    if (!images->Delete(&image)) return false;
    // From here on the image may no longer exist, so this loop works from the list gathered before
    // and does not touch the image.
    for (QmDbImageRef* ref : refs)
        if (!ref->IsGone()) ref->SetErased(true);
    SetModified();
    return true;
}
