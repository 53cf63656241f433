// file.h: drawings in files and in memory, in the engine's own format.
#pragma once

#include "database/block.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

class CKwStream;
class QmDrawing;

/// The version that is written, and the oldest one that is read.
constexpr int32_t DrawingVersion = 62, OldestDrawingVersion = 31;

/* The format itself. Fields stand in the same order in all its forms: binary, text, and a copy in memory. */

/// False when the stream has failed. The preview is a picture file; a text file has none.
bool DbWriteDrawing(const QmDrawing& drawing, CKwStream& stream, const std::vector<uint8_t>& preview);
/// Into a drawing with empty tables. A failure leaves the records that were read until then.
bool DbReadDrawing(QmDrawing& drawing, CKwStream& stream);
/// Sets the stream's version. False when it holds no drawing.
bool DbReadSignature(CKwStream& stream);
/// Finds fonts, references and outlines. The views have to be regenerated then.
void DbFixupAfterLoad(QmDrawing& drawing);

/* Files (.qmd, and as text .qmt; all others through plug-ins) and copies in memory. */

/// What was in the drawing is gone in any case. After a failure `message` is what a plug-in has to say of it.
bool DbLoadDrawingFile(QmDrawing& drawing, const std::u16string& file, std::u16string* message = nullptr);
/// After a failure the drawing is a new one.
bool DbLoadDrawingMem(QmDrawing& drawing, const void* image, size_t size);
/// The same for a drawing that only lives while something is copied from it. The host hears how far the reading is, and so
/// of the drawing, too: it has a place of its own, as all that hosts know, but is not for them to change.
bool DbLoadSource(QmDrawing& source, const std::u16string& file, std::u16string* message = nullptr);
bool DbLoadSource(QmDrawing& source, const void* image, size_t size);
/// Copies the model of the drawing in the file into ours.
bool DbInsertDrawing(QmDrawing& drawing, const std::u16string& file, QmBlockMode mode, HWND window,
                     std::u16string* message = nullptr);

/// An existing file is replaced only by one that is complete. Numbers that are not finite are saved as the nearest ones
/// that are, and leave an error code.
bool DbSaveDrawingFile(QmDrawing& drawing, const std::u16string& file, const std::vector<uint8_t>& preview);
/// Answers the size of the block that is needed; without a block it only counts. With too small a block it leaves
/// `fits` false; after any other error the answer is 0.
uint64_t DbSaveDrawingMem(const QmDrawing& drawing, void* block, size_t size, bool& fits);

/// Fills a new drawing with the lines, arcs, circles and points that make up what can be printed of the model of another
/// one. Defined in entities/.
void DbSaveExploded(QmDrawing& source, QmDrawing& target);

/* What can be told of a file without loading it. */

/// Unpacks the preview picture and answers its size, 0 when there is none, -1 when it does not fit.
int64_t DbReadFilePreview(std::u16string_view file, void* picture, size_t capacity);

struct QmFileInfo {
    std::u16string guid, comment;
    int32_t user_ints[2] = {};
};
bool DbReadFileInfo(std::u16string_view file, QmFileInfo& info);

/* Progress: the host hears how many items follow, and then of each one. */

void DbBeginProgress(const QmDrawing& drawing, int32_t total);
void DbStepProgress(const QmDrawing& drawing);
