#include "commands/clipboard.h"

#include "commands/edit_selection.h"
#include "commands/recording.h"
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/file.h"
#include "foundation/language.h"
#include "platform/dialogs/dialog.h"
#include "platform/screen/clipboard.h"
#include "view/command.h"

#include <algorithm>

/// The whole drawing goes along, with a mark on what was copied and on the block that it is in.
static UINT GetFormat() { return RegisterClipboardFormatW(u"CF_QUENMAR2"); }

/* Copying. */

namespace {

/// On the drawing only while it is written.
class Marks {
public:
    explicit Marks(QmDbBlock& block) : block(block), marked(block.selection.GetMembers()) { Set(true); }
    ~Marks() { Set(false); }
    Marks(const Marks&) = delete;

private:
    QmDbBlock& block;
    /// The host hears how far the writing is, and may select something else.
    const std::vector<QmDbEntity*> marked;

    void Set(bool on) const {
        block.flags = on ? block.flags | BlkCopied : block.flags & ~BlkCopied;
        for (QmDbEntity* entity : marked) entity->SetFlag(EntCopyMark, on);
    }
};

}  // namespace

/// Null when it cannot be written.
static HGLOBAL MakeImage(QmDbBlock& block) {
    // This is no file that a host could follow, and nobody is to see the marks.
    const KwQuiet quiet;
    const Marks marks(block);
    const QmDrawing& drawing = *block.drawing;
    bool fits = false;
    const uint64_t size = DbSaveDrawingMem(drawing, nullptr, 0, fits);
    // The last 32 bytes stay 0; 8 of them are in the size already.
    constexpr size_t more = 24;
    const HGLOBAL image = size ? GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, size + more) : nullptr;
    void* const memory = GlobalLock(image);
    const bool written = memory && DbSaveDrawingMem(drawing, memory, size, fits) == size && fits;
    GlobalUnlock(image);
    if (written) return image;
    GlobalFree(image);
    return nullptr;
}

/// Without what a command still holds.
static std::vector<QmDbEntity*> GetSelected(const QmDbBlock& block) {
    std::vector<QmDbEntity*> members = block.selection.GetMembers();
    std::erase_if(members, [](const QmDbEntity* entity) { return !entity->IsInDrawing(); });
    return members;
}

bool CmdCopySelToClipboard(QmWindow& window, bool cut) {
    QmDbBlock* const block = window.GetBlock();
    if (!block || GetSelected(*block).empty() || !OpenClipboard(window.hwnd)) return false;
    const HGLOBAL image = MakeImage(*block);
    // What was there stays until there is something else.
    const bool copied = image && EmptyClipboard() && SetClipboardData(GetFormat(), image);
    CloseClipboard();
    if (copied) {
        const QmUndoRecording recording(window);
        cut ? CmdEraseSelection(*block) : block->UnselectAll();
    } else {
        GlobalFree(image);
        ViewWndAsk(window, KwTranslate(u"CB_ERRWRITE"), MB_ICONERROR);
    }
    ViewWndRedraw(window);
    return copied;
}

bool CmdClipboardHasDrawing() {
    if (!OpenClipboard(nullptr)) return false;
    const bool has = GetClipboardData(GetFormat());
    CloseClipboard();
    return has;
}

/* Pasting. */

/// Null when all is well, or else the key of what the user is told; empty when somebody else has the clipboard.
static const char16_t* ReadClipboard(QmWindow& window, QmDrawing& source) {
    if (!OpenClipboard(window.hwnd)) return u"";
    const HGLOBAL data = GetClipboardData(GetFormat());
    const void* const image = GlobalLock(data);
    const char16_t* error = data ? u"CB_ERRREAD" : u"CB_EMPTY";
    if (image && DbLoadSource(source, image, GlobalSize(data))) error = nullptr;
    GlobalUnlock(data);
    CloseClipboard();
    return error;
}

/// The block out of which something was copied.
static QmDbBlock* FindCopied(const QmDrawing& source) {
    QmDbBlock* block = source.blocks->GetFirst();
    while (block && !(block->flags & BlkCopied)) block = block->GetNext();
    return block;
}

static bool HasCopiedReference(const QmDbBlock& block) {
    for (const QmDbEntity* entity = block.GetFirst(); entity; entity = entity->GetNext())
        if (entity->kind == EntBlockRef && entity->Has(EntCopyMark)) return true;
    return false;
}

/// Answers nothing, after telling the user why.
static std::vector<QmDbEntity*> Refuse(QmWindow& window, const char16_t* key) {
    if (*key) ViewWndAsk(window, KwTranslate(key), MB_ICONWARNING);
    ViewWndRedraw(window);
    return {};
}

std::vector<QmDbEntity*> PasteFromClipboard(QmWindow& window, CGePoint* base) {
    QmDbBlock* const block = window.GetBlock();
    if (!block) return {};
    QmDrawing& drawing = *block->drawing;
    block->UnselectAll();
    const auto made = std::make_unique<QmDrawing>();
    QmDrawing& source = *made;
    const char16_t* const error = ReadClipboard(window, source);
    // While others were asked for it, the host may have closed the drawing or the window.
    if (window.GetBlock() != block) return {};
    if (error) return Refuse(window, error);
    QmDbBlock* const copied = FindCopied(source);
    if (!copied) return Refuse(window, u"CB_EMPTY");
    if (window.IsEditingBlock() && HasCopiedReference(*copied)) return Refuse(window, u"EDITBLOCK_PASTE");

    block->CopyFrom(*copied, false, true, BlockAsk, window.hwnd);
    // The host has heard of this, and the user may have been asked about blocks.
    if (window.GetBlock() != block) return {};
    drawing.FixupAfterMerge();
    drawing.SyncBlockRefs(nullptr, true);
    drawing.ClearBlockChangeFlags();
    const std::vector<QmDbEntity*> pasted = GetSelected(*block);
    if (pasted.empty()) return Refuse(window, u"CB_EMPTY");
    drawing.RegenViews(pasted);
    // A block that came along has made all pictures stale: without one, nobody knows where the pasted things lie.
    window.view->Refresh();
    if (window.GetBlock() != block) return {};

    CGeRect box;
    if (!base)
        ViewWndMoveView(window, 0, [](QmDbView& view) {
            if (!view.ZoomSelection()) view.ZoomExtents(false);
        });
    else if (window.view->GetSelExtents(box))
        *base = box.GetLowerLeft();
    ViewWndRedraw(window);
    return GetSelected(*block);
}
