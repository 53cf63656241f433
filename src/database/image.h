// image.h: the raster images of a drawing. Entities place them in blocks; the image itself has no place.
#pragma once

#include "database/table.h"
#include "display/dib.h"

enum QmImageFlag : uint32_t {
    /// The file was found, or the pixels came with the drawing.
    ImageFound = 0x1,
    ImageLoaded = 0x2,
    /// The pixels are saved in the drawing. Never without any.
    ImageEmbedded = 0x10,
    /// Made without a file. Only its size and depth are saved.
    ImageCreated = 0x20,
};

/// The functions of both classes are defined in raster/.
class QmDbImage : public QmDbTableRecord {
public:
    static constexpr size_t MaxFileName = 255;
    /// Files keep sides in 16 bits.
    static constexpr int32_t MaxCreatedSide = 32767;

    /// Without pixels while the image is unloaded or its file is missing. Display lists point at it.
    CKwDib bitmap;

    explicit QmDbImage(QmDrawing* drawing) : QmDbTableRecord(drawing, TableImage) {}

    QmDbImage* GetNext() const { return static_cast<QmDbImage*>(next); }

    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;
    bool IsFixed() const override { return false; }

    /// The full path, once the file was found.
    const std::u16string& GetFileName() const { return file_name; }
    void SetFileName(std::u16string_view path);
    /// In pixels; also of an image whose file is missing now.
    int32_t GetColumns() const { return bitmap.HasPixels() ? bitmap.header.biWidth : columns; }
    int32_t GetRows() const { return bitmap.HasPixels() ? bitmap.header.biHeight : rows; }

    /// A new picture in one colour. One that is refused leaves none.
    void Create(int32_t width, int32_t height, int32_t bit_count);
    /// Reads the file anew, which is looked for beside the drawing, too. Only for an image that lives in a file.
    bool LoadPixels();
    /// Takes another file, also for an embedded image. One that cannot be read changes nothing.
    bool LoadPixelsFrom(std::u16string_view path);
    /// Forgets the pixels of an image that lives in a file.
    bool Unload();
    /// Only for a picture that is loaded, and that a drawing has room for.
    bool Embed();
    /// Everything but the name, with the pixels.
    void CopyFrom(const QmDbImage& other);

private:
    std::u16string file_name;
    /// When the pixels were there last.
    int32_t columns = 0, rows = 0;

    void NotePixels(uint32_t state);
    bool ReadPixels(CKwStream& stream);
    std::u16string FindFile(std::u16string_view path) const;
};

class QmDbImageTable : public QmDbTableOf<QmDbImage, TableImage> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// The first one becomes the current one. Without a name the image is called after its file. Null when the name is
    /// taken; a missing file is none of the reasons.
    QmDbImage* AddFromFile(std::u16string_view name, std::u16string_view file);
    /// Has no name when the given one is taken.
    QmDbImage* AddBlank(std::u16string_view name, int32_t width, int32_t height, int32_t bit_count);
    /// The image of that name, or a copy of one of another drawing.
    QmDbImage* FindOrCopy(const QmDbImage& other);

    /// After loading: gets the pictures that lie in files of their own.
    void LoadPictures();

private:
    QmDbImage* AddNew(std::u16string_view name, QmDbImage* image);
};

/// Shows an image anew wherever it is.
void DbRegenImageRefs(QmDbImage& image);
