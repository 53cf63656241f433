// file.cpp: drawings in files and in memory, as hosts reach them.
#include "database/file.h"
#include "api/arguments.h"
#include "commands/dialogs.h"
#include "database/block_table.h"
#include "database/recent.h"
#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/events.h"
#include "foundation/lifetime.h"
#include "foundation/memory.h"
#include "foundation/options.h"
#include "foundation/paths.h"
#include "foundation/temporary.h"
#include "foundation/text.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "platform/system/files.h"
#include "view/raster.h"

#include <algorithm>
#include <utility>

// Drawings are read from and written to files and memory here, and previews and file details are
// fetched without loading. Failures mostly pass through one helper, which returns 0 and stores its
// code only if LastErrorCode is still empty, so the earlier and more exact cause survives. Because
// a host may delete a drawing while a dialog is open or a load is announced, its handle is looked
// up again afterwards instead of keeping the pointer.
static int32_t Fail(QmErrorCode code) {
    if (!LastErrorCode) LastErrorCode = code;
    return 0;
}

/* Loading. */

static int32_t Load(QmDrawing* drawing, const std::u16string& file) {
    if (file.size() > QmDrawing::MaxFileName) return Fail(ErrFileName);
    std::u16string message;
    if (!DbLoadDrawingFile(*drawing, file, &message)) {
        KwSetFileError(message.c_str());
        return Fail(ErrLoad);
    }
    // It is loaded, also when memory runs out now.
    KwWithMemory([&] {
        if (!Options->add_to_recent) return;
        RecentFiles->Push(drawing->GetFileName());
        if (KwEngine().save_recent_at_once) RecentFiles->Save();
    });
    return 1;
}

int32_t qmDrwLoad(void* handle, const char16_t* name, void* parent, void* window) {
    // Tested before a dialog opens, so the user is not asked for a file that no drawing could
    // take.
    if (!OpenDrawing(handle)) return 0;
    std::u16string file(AsText(name));
    const HWND owner = AsWindowOrActive(parent);
    // An empty name and <Dialog> both lead to the file dialog. <Recent> shows the recent files
    // first, and since the answer there may be to browse, the file dialog is tested for after it.
    // Other text is the file name itself.
    QmRecentAnswer answer = file.empty() || file == u"<Dialog>" ? RecentBrowse : RecentChosen;
    if (file == u"<Recent>") answer = DgRecent(owner, file);
    if (answer == RecentBrowse) answer = DgOpenFile(owner, file) ? RecentChosen : RecentCancelled;
    // No template is named, so FindTemplate falls back on the one in the options.
    if (answer == RecentNew) return qmDrwNewT(handle, nullptr, nullptr, window);
    // The host may have deleted the drawing while the user chose.
    QmDrawing* const drawing = answer == RecentChosen ? OpenDrawing(handle) : nullptr;
    // A cancelled choice and a drawing that has gone meanwhile end alike: the window gets the
    // focus back and nothing is loaded.
    if (!drawing) {
        qmWndSetFocus(window);
        return Fail(ErrCancelled);
    }
    const int32_t loaded = Load(drawing, file);
    // The window is given the drawing after a failed load too; only the return value tells the
    // difference.
    ShowIn(window, handle);
    return loaded;
}

int32_t qmDrwLoadMem(void* handle, void* image, void* window) {
    // Nobody tells how large the copy is. What is wrong in it ends the reading soon.
    constexpr size_t any_size = 0x7FFFFFFF;
    QmDrawing* drawing = OpenDrawing(handle);
    if (!drawing) return 0;
    const bool loaded = DbLoadDrawingMem(*drawing, image, any_size);
    ShowIn(window, handle);
    if (loaded) return 1;
    KwSetFileError(u"Can't load from memory");
    return Fail(ErrLoad);
}

// A name with a slash or backslash counts as a path of its own. A bare name is joined to the
// template folder, if one is set: with C:\Plans, the name a.dwg is sought in that folder, while
// sub\a.dwg goes to KwGetTemplatePath.
static std::u16string FindTemplate(std::u16string_view name) {
    if (name.empty()) name = Options->template_drawing;
    const bool has_folder = name.find_first_of(u"/\\") != name.npos;
    const std::u16string& folder = Options->template_folder;
    return has_folder || name.empty() || folder.empty() ? KwGetTemplatePath(name) : KwJoinPath(folder, name);
}

int32_t qmDrwNewT(void* handle, const char16_t* name, const char16_t* template_name, void* window) {
    const std::u16string file = FindTemplate(AsText(template_name));
    const auto load = [&] {
        // Load reads this option, so while it is off the template does not get among the recent
        // files.
        const KwTemporary adds_to_recent(Options->add_to_recent, false);
        return !file.empty() && qmDrwLoad(handle, file.c_str(), nullptr, window);
    };
    // A missing or unreadable template still gives the host a new drawing; 0 then says that it was
    // made without one.
    if (!load()) {
        qmDrwNew(handle, name, window);
        return 0;
    }
    // The host may have deleted it when it heard that it was loaded.
    QmDrawing* drawing = AsDrawing(handle);
    if (!drawing) return 0;
    // Loading left the template's file name in the drawing. If it stayed, saving to <Origin> would
    // write over the template.
    drawing->SetFileName(AsText(name));
    drawing->comment.clear();
    // What is pasted between two drawings from one template comes from another drawing.
    drawing->SetGuidText({});
    return 1;
}

int32_t qmDrwInsert(void* handle, const char16_t* name, int32_t mode, void* parent) {
    QmDrawing* drawing = OpenDrawing(handle);
    std::u16string file(AsText(name));
    // An insertion offers only the file dialog, not the list of recent files.
    if (!drawing || file == u"<Recent>") return 0;
    if ((file.empty() || file == u"<Dialog>") && !DgOpenFile(AsWindowOrActive(parent), file)) return Fail(ErrCancelled);
    // The pointer from above may be stale once the dialog has been open.
    if (!(drawing = OpenDrawing(handle))) return 0;
    if (file.size() > QmDrawing::MaxFileName) return Fail(ErrFileName);
    std::u16string message;
    if (DbInsertDrawing(*drawing, file, static_cast<QmBlockMode>(mode), AsWindow(parent), &message)) return 1;
    KwSetFileError(message.c_str());
    return Fail(ErrLoad);
}

void* qmDrwAddBlockFromFile(void* handle, const char16_t* name, const char16_t* file, int32_t mode, void* parent) {
    QmDrawing* drawing = EditDrawing(handle);
    if (!drawing) return nullptr;
    return KwToHandle(drawing->blocks->AddBlocksOfFile(AsText(name), std::u16string(AsText(file)),
                                                       static_cast<QmBlockMode>(mode), AsWindow(parent)));
}

void* qmDrwAddBlockFile(void* handle, const char16_t* name, const char16_t* file, int32_t mode, void* parent) {
    QmDrawing* drawing = EditDrawing(handle);
    if (!drawing) return nullptr;
    return KwToHandle(drawing->blocks->AddFromFile(AsText(name), std::u16string(AsText(file)),
                                                   static_cast<QmBlockMode>(mode), AsWindow(parent)));
}

/* Saving. */

/// Null while some of it is still being read or stands elsewhere for a preview, or when memory did not suffice even for
/// an empty one: half a drawing must not take the place of a whole one.
static QmDrawing* WholeDrawing(void* handle) {
    QmDrawing* const drawing = OpenDrawing(handle);
    if (!drawing || (!drawing->importing && !drawing->IsPreviewing() && drawing->GetModelSpace())) return drawing;
    // Set directly and not through Fail, so it replaces an earlier code. A handle without a
    // drawing returns above and does not get this code.
    LastErrorCode = ErrWrongObject;
    return nullptr;
}

/// The host does not hear of painting that it cannot see.
static std::vector<uint8_t> MakePreview(const QmDrawing& drawing) {
    auto* view = drawing.views->GetActive();
    const KwQuiet quiet;
    // Without an active view the preview is empty, and the saving goes on.
    return view ? ViewRenderPreview(*view) : std::vector<uint8_t>();
}

/// If a backup is wanted, the old file is kept as .bak where it turns out to be this one.
static int32_t Save(void* handle, const char16_t* name, bool backup, void* parent, const std::u16string& own_file) {
    QmDrawing* drawing = WholeDrawing(handle);
    if (!drawing) return 0;
    std::u16string file(AsText(name));
    if (file.empty() || file.size() > QmDrawing::MaxFileName) return Fail(ErrFileName);
    // A drawing without a file name has no origin yet, so <Origin> then opens the dialog just as
    // <Dialog> does.
    const bool to_origin = file == u"<Origin>" && !drawing->GetFileName().empty();
    if (to_origin) file = drawing->GetFileName();
    if (file == u"<Dialog>" || file == u"<Origin>") {
        file = drawing->GetFileName();
        if (!DgSaveFile(AsWindowOrActive(parent), file)) return Fail(ErrCancelled);
        // Looked up and tested for wholeness again, as both may have changed while the dialog was
        // open.
        if (!(drawing = WholeDrawing(handle))) return 0;
    }
    file = GetRealPath(file);
    // The backup has to come before the writing, and if it fails the old file is left as it is.
    // The caller supplies own_file because the drawing being saved may be an exploded copy, whose
    // name is not the one to compare with.
    if (backup && !to_origin && IsSameFile(file, own_file) && !KwMakeBackup(file)) return Fail(ErrSave);
    return DbSaveDrawingFile(*drawing, file, MakePreview(*drawing)) || Fail(ErrSave);
}

int32_t qmDrwSave(void* handle, const char16_t* name, int32_t backup, void* parent) {
    const QmDrawing* const drawing = AsDrawing(handle);
    return Save(handle, name, backup, parent, drawing ? drawing->GetFileName() : std::u16string());
}

int32_t qmDrwSaveExploded(void* handle, const char16_t* name, int32_t backup, void* parent) {
    QmDrawing* const drawing = WholeDrawing(handle);
    if (!drawing) return 0;
    const std::u16string own_file = drawing->GetFileName();
    auto* copy = new QmDrawing;
    DbSaveExploded(*drawing, *copy);
    // Save tests the copy for wholeness as well, so one for which memory did not suffice is not
    // written.
    const int32_t saved = Save(KwToHandle(copy), name, backup, parent, own_file);
    // The host hears of it while it is saved, and may delete it.
    KwDelete(AsDrawing(KwToHandle(copy)));
    return saved;
}

int32_t qmDrwSaveMem(void* handle, void* block, int32_t size) {
    const QmDrawing* drawing = WholeDrawing(handle);
    if (!drawing) return 0;
    bool fits;
    // The size needed is returned even when the block is too small, so a host can ask with size 0
    // and call again with enough room. A negative size counts as 0, and a need beyond INT32_MAX is
    // answered with 0.
    const uint64_t needed = DbSaveDrawingMem(*drawing, block, std::max(size, 0), fits);
    if (!fits || needed > INT32_MAX) Fail(ErrSave);
    return needed > INT32_MAX ? 0 : static_cast<int32_t>(needed);
}

/* Without loading. */

int32_t qmExtractPreview(const char16_t* file, void* memory, int32_t capacity) {
    void* picture = GlobalLock(memory);
    if (!picture || capacity < 0) return 0;
    // The smaller of the host's figure and the block's real size is the limit: 5000 for a block of
    // 4096 bytes allows 4096.
    const int64_t size = DbReadFilePreview(AsText(file), picture, std::min<size_t>(capacity, GlobalSize(memory)));
    GlobalUnlock(memory);
    return static_cast<int32_t>(size);
}

int32_t qmExtractFileInfo(const char16_t* file, char16_t* guid, char16_t* comment, int32_t* user_int0,
                          int32_t* user_int1) {
    // The call carries no sizes, so the host's buffers must have these rooms, 40 for the guid and
    // 4096 for the comment.
    constexpr size_t guid_room = 40, comment_room = 4096, longest_comment = 4090;
    QmFileInfo info;
    // The outputs are filled even if this fails, from info as it then stands; only the return
    // value tells.
    const bool read = DbReadFileInfo(AsText(file), info);
    if (guid) CopyText(guid, guid_room, info.guid);
    if (comment) CopyText(comment, comment_room, CutText(info.comment, longest_comment));
    Put(user_int0, info.user_ints[0]);
    Put(user_int1, info.user_ints[1]);
    return read;
}
