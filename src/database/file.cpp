/*
 * Loads and saves whole drawings and tells the host how far that has come. The extension of a file
 * picks the way: binary, text, or a plug-in. Loading empties the tables, reads, resolves what was
 * read and then draws the views; if reading or resolving fails, the drawing is started anew, and
 * the host is told in both cases. The item counter is shared by loading and saving, so
 * `DbBeginProgress` has to come before the first `DbStepProgress` of a run.
 */
#include "database/file.h"

#include "database/block_table.h"
#include "database/drawing.h"
#include "database/plugins.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/errors.h"
#include "foundation/events.h"
#include "foundation/memory.h"
#include "foundation/paths.h"
#include "foundation/stream.h"
#include "foundation/temporary.h"

#include <unordered_set>
#include <utility>

/* Progress. */

enum FileProgress : int32_t { ProgressLoading = 0, ProgressSaving = 1, ProgressTotal = 2, ProgressItem = 3 };

// One counter for all drawings: counted runs have to follow one another, since a second
// `DbBeginProgress` starts the numbers again.
static int32_t ItemsDone = 0;

// Savers hold the drawing as const, but the event wants it changeable, and `in_file` is set while
// the host's handler runs.
static void Report(const QmDrawing& drawing, FileProgress kind, int32_t value, const char16_t* file = nullptr) {
    auto& changing = const_cast<QmDrawing&>(drawing);
    const KwTemporary in_file(changing.in_file, true);
    HostEvents.FioProgress.Fire(&changing, kind, value, file);
}

void DbBeginProgress(const QmDrawing& drawing, int32_t total) {
    Report(drawing, ProgressTotal, total);
    ItemsDone = 0;
}

// Counts before it reports, so that after a total of 3 the host hears 1, 2 and 3.
void DbStepProgress(const QmDrawing& drawing) { Report(drawing, ProgressItem, ++ItemsDone); }

/* Loading. */

enum class FileForm { Foreign, Binary, Text };

static FileForm GetForm(std::u16string_view file) {
    const std::u16string extension = KwGetFileExt(file);
    return extension == u"qmd" ? FileForm::Binary : extension == u"qmt" ? FileForm::Text : FileForm::Foreign;
}

// The stream's modes are set before `Open`. Only the plug-in way fills `message`; for our own
// formats it stays as it was.
static bool ReadFile(QmDrawing& drawing, const std::u16string& file, std::u16string& message) {
    const FileForm form = GetForm(file);
    if (form == FileForm::Foreign) return DbImportDrawing(drawing, file, message);
    CKwStream stream;
    stream.text_mode = form == FileForm::Text;
    stream.versioned = true;
    return stream.Open(file, false) && DbReadDrawing(drawing, stream);
}

/// Answers true.
static bool FinishLoading(QmDrawing& drawing) {
    DbFixupAfterLoad(drawing);
    drawing.text_styles->ResolveFonts();
    // The host hears how far the views are, too.
    const KwTemporary in_file(drawing.in_file, true);
    // What several views show is drawn for the first of them. The others wait until somebody looks.
    std::unordered_set<const QmDbBlock*> drawn;
    for (QmDbView* view = drawing.views->GetFirst(); view; view = view->GetNext()) {
        // `insert` answers true only for a block not met before. With views A, B and C on one
        // block and C active, A and C are drawn and B forgets its display.
        const bool is_first = drawn.insert(view->block).second;
        if (is_first || view == drawing.views->active)
            view->RegenAll();
        else
            view->ForgetDisplay();
    }
    return true;
}

// Called after a failure too, because the drawing is then a new one. `modified` is cleared first,
// so a handler of the event finds it false.
static void TellLoaded(QmDrawing& drawing, KwQuiet& quiet) {
    quiet.End();
    drawing.modified = false;
    KwFirePropChanged(&drawing, 599, &drawing);
}

bool DbLoadDrawingFile(QmDrawing& drawing, const std::u16string& file, std::u16string* message) {
    KwQuiet quiet;
    std::u16string unwanted;
    // Pictures are looked for beside the drawing.
    drawing.SetFileName(GetRealPath(file));
    drawing.ClearTables();
    Report(drawing, ProgressLoading, 0, file.c_str());
    bool loaded = KwWithMemory([&] { return ReadFile(drawing, file, message ? *message : unwanted); });
    // Sent whether or not the reading went well, so that the 0 sent before it gets its 1.
    Report(drawing, ProgressLoading, 1, file.c_str());
    loaded = loaded && KwWithMemory([&] { return FinishLoading(drawing); });
    // A failed read leaves the records it got as far as; `InitNew` replaces them.
    if (!loaded) drawing.InitNew();
    TellLoaded(drawing, quiet);
    return loaded;
}

bool DbLoadDrawingMem(QmDrawing& drawing, const void* image, size_t size) {
    KwQuiet quiet;
    drawing.ClearTables();
    CKwStream stream;
    // It is only read.
    const bool loaded = KwWithMemory([&] {
        if (!stream.OpenMemory(const_cast<void*>(image), size) || !DbReadDrawing(drawing, stream)) return false;
        drawing.SetFileName({});
        return FinishLoading(drawing);
    });
    if (!loaded) drawing.InitNew();
    TellLoaded(drawing, quiet);
    return loaded;
}

// The outer quiet lasts until `in_file` is set, although the load within ends its own. The flag
// stays set when this returns.
template <class Load>
static bool LoadSource(QmDrawing& source, Load load) {
    const KwQuiet quiet;
    const bool loaded = load();
    source.in_file = true;
    return loaded;
}

bool DbLoadSource(QmDrawing& source, const std::u16string& file, std::u16string* message) {
    return LoadSource(source, [&] { return DbLoadDrawingFile(source, file, message); });
}

bool DbLoadSource(QmDrawing& source, const void* image, size_t size) {
    return LoadSource(source, [&] { return DbLoadDrawingMem(source, image, size); });
}

bool DbInsertDrawing(QmDrawing& drawing, const std::u16string& file, QmBlockMode mode, HWND window,
                     std::u16string* message) {
    const auto source = std::make_unique<QmDrawing>();
    // Ours is not touched before the source has loaded, so a failure here leaves it as it was.
    if (!DbLoadSource(*source, file, message)) return false;
    drawing.GetModelSpace()->CopyFrom(*source->GetModelSpace(), false, false, mode, window);
    drawing.FixupAfterMerge();
    drawing.SyncBlockRefs(nullptr, false);
    drawing.ClearBlockChangeFlags();
    drawing.RegenViews();
    if (auto* view = drawing.views->GetActive()) view->ZoomExtents(false);
    return true;
}

/* Saving. */

/// The drawing is saved, but it had numbers in it that no file can hold.
static void TellMended(const CKwStream& stream) {
    if (stream.HasMended()) LastErrorCode = ErrSave;
}

static bool WriteFile(QmDrawing& drawing, const std::u16string& file, const std::vector<uint8_t>& preview) {
    const FileForm form = GetForm(file);
    if (form == FileForm::Foreign) return DbExportDrawing(drawing, file, preview);
    CKwStream stream;
    stream.text_mode = form == FileForm::Text;
    stream.lasting = true;
    if (!stream.Open(file, true)) return false;
    // While previewing, `DbWriteDrawing` answers false without marking the stream. The mark is
    // needed before `Close`, or the file would pass for complete and the answer be true.
    if (!DbWriteDrawing(drawing, stream, preview)) stream.SetError();
    stream.Close();
    TellMended(stream);
    return !stream.HasError();
}

bool DbSaveDrawingFile(QmDrawing& drawing, const std::u16string& file, const std::vector<uint8_t>& preview) {
    KwSetFileError(nullptr);
    Report(drawing, ProgressSaving, 0, file.c_str());
    const bool saved = WriteFile(drawing, file, preview);
    // After a failed save the drawing stays modified and keeps its old name.
    if (saved) {
        drawing.modified = false;
        KwFirePropChanged(&drawing, 599, &drawing);
        drawing.SetFileName(file);
    }
    Report(drawing, ProgressSaving, 1, file.c_str());
    return saved;
}

uint64_t DbSaveDrawingMem(const QmDrawing& drawing, void* block, size_t size, bool& fits) {
    constexpr uint64_t spare = 8;
    CKwStream stream;
    stream.OpenMemory(block, block ? size : 1);
    fits = DbWriteDrawing(drawing, stream, {});
    TellMended(stream);
    // 1000 bytes moved give 1008. A full block still gets a size, so the caller can come back with
    // a larger one.
    return fits || stream.IsFull() ? stream.GetBytesMoved() + spare : 0;
}
