// image.cpp: an image of a drawing: its file, its pixels and its record.
#include "database/image.h"
#include "database/drawing.h"
#include "foundation/compress.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/stream.h"

#include <algorithm>
#include <utility>

// Longer paths are cut, because LoadRecord reads no more than this length back.
void QmDbImage::SetFileName(std::u16string_view path) { file_name = CutText(path, MaxFileName); }

/// The full path; empty when there is no such file.
std::u16string QmDbImage::FindFile(std::u16string_view path) const {
    // Relative paths are looked up from the folder of the drawing. A drawing without a file name
    // has none, so the library folder takes its place.
    const std::u16string& own = drawing->GetFileName();
    std::u16string found;
    const bool is_there =
        KwFindFile(path, &found, own.empty() ? KwEngine().library_folder : KwGetFileFolder(own, false)) != NotFound;
    return is_there ? found : std::u16string();
}

/// The picture is there now, and the drawing shows something new.
void QmDbImage::NotePixels(uint32_t state) {
    // ImageEmbedded is dropped unless the caller passes it in again, as LoadRecord does. The sides
    // are copied from the bitmap and stay known after Unload has freed it.
    flags = (flags & ~uint32_t{ImageEmbedded}) | state;
    columns = bitmap.header.biWidth;
    rows = bitmap.header.biHeight;
    Changed();
}

// A picture with a side that is too long is still marked as created but gets no new pixels. The
// mark makes LoadPixels and LoadPixelsFrom refuse, as there is no file behind it.
void QmDbImage::Create(int32_t width, int32_t height, int32_t bit_count) {
    flags |= ImageCreated;
    if (width <= MaxCreatedSide && height <= MaxCreatedSide) bitmap.Create(width, height, bit_count);
}

// For linked images only. False with ImageFound set means that the file is there but could not be
// read; without it, no file was found.
bool QmDbImage::LoadPixels() {
    if (flags & (ImageCreated | ImageEmbedded)) return false;
    flags &= ~(ImageFound | ImageLoaded);
    bitmap.Free();
    const std::u16string found = FindFile(file_name);
    if (found.empty()) return false;
    flags |= ImageFound;
    // Half a path would not be found again.
    if (found.size() <= MaxFileName) file_name = found;
    if (!bitmap.LoadFile(found)) return false;
    NotePixels(ImageLoaded);
    return true;
}

bool QmDbImage::LoadPixelsFrom(std::u16string_view path) {
    if (flags & ImageCreated) return false;
    // The old pixels may be the only copy there is.
    CKwDib read;
    // Everything that can fail happens before the first member changes, so after false the image
    // is as it was.
    const std::u16string found = FindFile(path);
    if (found.empty() || found.size() > MaxFileName || !read.LoadFile(found)) return false;
    // Transparency is a choice made for this image and not part of the file, so it is carried
    // over.
    read.transparency = bitmap.transparency;
    read.transparent_color = bitmap.transparent_color;
    bitmap = std::move(read);
    file_name = found;
    NotePixels(ImageFound | ImageLoaded);
    return true;
}

// True also when the pixels were gone already. An embedded image refuses, since the file may no
// longer exist to load them again.
bool QmDbImage::Unload() {
    if (!(flags & ImageFound) || (flags & ImageEmbedded)) return false;
    if (!(flags & ImageLoaded)) return true;
    flags &= ~ImageLoaded;
    bitmap.Free();
    Changed();
    return true;
}

// SaveToMemory with null only tells the size. The limit keeps it below 2,147,483,647, as
// SaveRecord writes it as a signed 32-bit number.
bool QmDbImage::Embed() {
    constexpr size_t most = 2'000'000'000;
    if (!(flags & ImageLoaded) || !bitmap.HasPixels() || bitmap.SaveToMemory(nullptr) > most) return false;
    flags |= ImageEmbedded;
    Changed();
    return true;
}

void QmDbImage::CopyFrom(const QmDbImage& other) {
    constexpr uint32_t needs_pixels = ImageLoaded | ImageEmbedded;
    // When the pixels did not come along, the flags must not claim them: the copy of an embedded
    // image then becomes a linked one that knows its file name.
    const bool copied = bitmap.CopyFrom(other.bitmap) && bitmap.HasPixels();
    flags = copied ? uint32_t{other.flags} : other.flags & ~needs_pixels;
    SetDescription(other.GetDescription());
    CopyUserValues(other);
    file_name = other.file_name;
    columns = other.columns;
    rows = other.rows;
}

/* Files. */

bool QmDbImage::SaveRecord(CKwStream& stream) const {
    // The record has 16 bits for a side. Without the limit 40000 would be written as -25536. An
    // embedded image gets its true sides back from its pixels.
    const auto write_side = [&](const char* label, int32_t pixels) {
        stream.WriteInt2(label, static_cast<int16_t>(std::min(pixels, MaxCreatedSide)));
    };
    SaveBase(stream, "RASTER IMAGE");
    stream.WriteText("Filename", file_name);
    write_side("Width", GetColumns());
    write_side("Height", GetRows());
    if (flags & ImageCreated) {
        stream.WriteInt1("Color Depth", static_cast<uint8_t>(bitmap.header.biBitCount));
    } else if (flags & ImageEmbedded) {
        // The first call measures, the second fills.
        std::vector<uint8_t> file(bitmap.SaveToMemory(nullptr));
        bitmap.SaveToMemory(file.data());
        const std::vector<uint8_t> packed = KwCompress(file, 7);
        // Without its pixels the drawing could not be read again.
        if (packed.empty()) stream.SetError();
        stream.WriteInt4("Size of Image", static_cast<int32_t>(file.size()));
        stream.WriteInt4("compressed size", static_cast<int32_t>(packed.size()));
        stream.WriteData("Data of Image", packed.data(), packed.size());
    }
    stream.WriteInt1("Transparency", bitmap.transparency == CKwDib::OneColor);
    stream.WriteInt4("Transparent color", static_cast<int32_t>(bitmap.transparent_color));
    return !stream.HasError();
}

/// Those of an embedded image.
bool QmDbImage::ReadPixels(CKwStream& stream) {
    // ReadPixels takes the fields in the order in which SaveRecord wrote them: full size, packed
    // size, data. The test comes before the memory is asked for, so a damaged size can't demand
    // gigabytes: 100 packed bytes allow at most 100 * 1032 + 64 = 103264.
    const int32_t size = stream.ReadInt4();
    const uint32_t packed_size = stream.ReadCount(1);
    // Nothing can be packed more tightly.
    if (size <= 0 || !packed_size || static_cast<uint64_t>(size) > uint64_t{packed_size} * 1032 + 64) return false;
    std::vector<uint8_t> packed(packed_size);
    if (!stream.ReadData(packed.data(), packed.size())) return false;
    std::vector<uint8_t> file(static_cast<size_t>(size));
    const int64_t read = KwUncompress(file.data(), file.size(), packed.data(), packed.size());
    return read > 0 && bitmap.LoadFromMemory(file.data(), static_cast<size_t>(read));
}

bool QmDbImage::LoadRecord(CKwStream& stream) {
    constexpr int32_t version_with_transparency = 61;
    if (!LoadBase(stream)) return false;
    file_name = stream.ReadText(MaxFileName);
    columns = stream.ReadInt2();
    rows = stream.ReadInt2();
    // A linked picture is not opened here, so it counts as neither found nor loaded until
    // LoadPixels has run.
    flags &= ~(ImageFound | ImageLoaded);
    if (flags & ImageCreated) flags &= ~ImageEmbedded;
    if (flags & ImageCreated) {
        Create(columns, rows, stream.ReadInt1());
    } else if (flags & ImageEmbedded) {
        if (!ReadPixels(stream)) return false;
        NotePixels(ImageFound | ImageLoaded | ImageEmbedded);
    }
    // Older files lack these two fields; reading them anyway would eat into what follows.
    if (stream.file_version >= version_with_transparency) {
        bitmap.transparency = stream.ReadInt1() ? CKwDib::OneColor : CKwDib::Opaque;
        bitmap.transparent_color = static_cast<COLORREF>(stream.ReadInt4());
    }
    return !stream.HasError();
}
