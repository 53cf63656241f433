/*
 * Creates, names, finds and deletes the blocks of a drawing and brings in blocks from other
 * drawings and files. The model space has to come first: as long as the table is empty, Add and
 * AddViewPaper answer null. For an import, IsWanted decides whether the name may be filled, and
 * Fill then gets the block from Add and has CopyFrom copy the contents. A QmBlockCopy on the stack
 * spans these steps, so that the BlkFilled marks last until the outermost copy ends. Blocks marked
 * for deletion stay in the table, but FindKept takes their names away and the counts pass over
 * them.
 */
#include "database/block_table.h"

#include "database/file.h"
#include "database/nesting.h"
#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/errors.h"
#include "foundation/language.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"

#include <algorithm>

QmDbBlock* QmDbBlockTable::CreateModelSpace() {
    if (head || drawing->views->head) return nullptr;
    auto* block = new QmDbBlock(drawing, BlockModel);
    // The base class is named because this class has an Add of its own, which takes a name and
    // hides the other.
    QmDbSymbolTable::Add(block);
    active = block;
    block->SetName(u"*Model_Space");
    return drawing->views->AddView({}, block) ? block : nullptr;
}

QmDbBlock* QmDbBlockTable::Add(std::u16string_view name, bool* existed) {
    if (!head) return nullptr;
    // Cut before the search, so that a name that is too long is compared in the form in which it
    // would be stored.
    name = CutText(name, QmDbTableRecord::MaxName);
    QmDbBlock* found = name.empty() ? nullptr : FindKept(name);
    if (existed) *existed = found;
    // A caller that passes `existed` can tell an old block from a new one, so it gets the old one.
    // For others null says that the name is taken.
    if (found) return existed ? found : nullptr;
    auto* block = new QmDbBlock(drawing, BlockUser);
    QmDbSymbolTable::Add(block);
    NameBlock(block, name);
    return block;
}

// This search can change the table: a marked block that has the name is renamed, after which Add
// can give the name to a new block.
QmDbBlock* QmDbBlockTable::FindKept(std::u16string_view name) {
    QmDbBlock* const found = FindByName(name);
    if (!found || !found->IsMarked()) return found;
    // It may come back with what refers to it, so it needs a name.
    found->SetName(MakeNumberedName(u"*Deleted%d", 1, INT32_MAX));
    return nullptr;
}

// References are counted only when at least one block is marked. The second loop goes on from that
// first marked block, as those before it have no mark to lose.
void QmDbBlockTable::KeepUsed() {
    QmDbBlock* block = GetFirst();
    while (block && !block->IsMarked()) block = block->GetNext();
    if (!block) return;
    drawing->CountTableRefs();
    for (; block; block = block->GetNext())
        if (block->use_count) block->flags &= ~RecMarked;
}

bool QmDbBlockTable::NameBlock(QmDbBlock* block, std::u16string_view name) {
    return SetNameIfFree(name.empty() ? MakeNumberedName(u"block %d", 1, 99) : std::u16string(name), block);
}

QmDbBlock* QmDbBlockTable::AddViewPaper(std::u16string_view layout, QmDbView** view) {
    if (!head) return nullptr;
    QmDbViewTable& views = *drawing->views;
    // Both names are settled before the block is created, so a refusal up to here leaves the table
    // as it was. The first layout gets *Paper_Space, and numbering for later ones starts at
    // *Paper_Space2.
    const std::u16string view_name = layout.empty() ? views.MakeViewName(true, false) : std::u16string(layout);
    if (view_name.empty() || views.FindByName(view_name)) return nullptr;
    const std::u16string name =
        FindByName(u"*Paper_Space") ? MakeNumberedName(u"*Paper_Space%d", 2, 999) : std::u16string(u"*Paper_Space");
    if (name.empty()) return nullptr;

    auto* block = new QmDbBlock(drawing, BlockPaper);
    QmDbSymbolTable::Add(block);
    block->SetName(name);
    // The host has heard of it.
    if (!block->GetTag()) return nullptr;
    QmDbView* added = views.AddView(view_name, block);
    if (view) *view = added;
    return block;
}

bool QmDbBlockTable::Delete(QmDbTableRecord* record) {
    auto* block = static_cast<QmDbBlock*>(record);
    const QmDbView* shown = drawing->views->FindByBlock(block);
    if (block->IsFixed() || (shown && shown->fixed && shown->IsLayout())) return false;
    // Several views can show the block. The loop ends because each pass takes one of them away
    // from it, either by deleting the view or by sending it to the model space.
    while (QmDbView* view = drawing->views->FindByBlock(block)) {
        if (block->type == BlockPaper)
            drawing->views->QmDbSymbolTable::Delete(view);
        else
            // It was being edited there.
            view->SetBlock(drawing->GetModelSpace(), true);
    }
    // Noted before the record goes. The current block is given up only once the base class has
    // really deleted it.
    const bool was_active = active == block;
    if (!QmDbSymbolTable::Delete(block)) return false;
    if (was_active) active = nullptr;
    return true;
}

// Null is accepted and means that no block is current. Otherwise it must be a user block that is
// neither anonymous nor marked for deletion.
bool QmDbBlockTable::SetCurrentBlock(QmDbBlock* block) {
    if (block && (block->type != BlockUser || (block->flags & BlkAnonymous) || block->IsMarked())) return false;
    active = block;
    return true;
}

bool QmDbBlockTable::SetCurrentBlockByName(std::u16string_view name) {
    auto* block = FindByName(name);
    // The second test makes an unknown name answer false, since SetCurrentBlock accepts null and
    // clears the current block.
    return SetCurrentBlock(block) && block;
}

int32_t QmDbBlockTable::CountBlocks() const {
    int32_t count = 0;
    for (const QmDbBlock* block = GetFirst(); block; block = block->GetNext()) count += !block->IsMarked();
    return count;
}

int32_t QmDbBlockTable::CountAllEntities() const {
    int32_t count = 0;
    for (const QmDbBlock* block = GetFirst(); block; block = block->GetNext())
        if (!block->IsMarked()) count += static_cast<int32_t>(block->CountNonErased());
    return count;
}

/* Blocks from other drawings. */

bool QmDbBlockTable::IsWanted(std::u16string_view name, QmBlockMode mode, HWND window, QmDbBlock*& kept) {
    kept = name.empty() ? nullptr : FindKept(name);
    if (!kept) return true;
    // This copy has already settled the block, by filling it or by an answer to keep it. It is
    // handed back in `kept` without a second question.
    if (kept->flags & BlkFilled) return false;
    const bool is_user = kept->type == BlockUser;
    // Any mode other than these two keeps the block. The name of a model or layout block is never
    // filled, and `kept` becomes null because such a block cannot serve as the result.
    const bool is_wanted =
        is_user && (mode == BlockReplace || (mode == BlockAsk && DgAskBlockReload(window, kept->GetName())));
    // The host may have deleted it while the user was asked.
    if (!is_user || kept->IsGone()) kept = nullptr;
    return is_wanted;
}

QmDbBlock* QmDbBlockTable::Fill(std::u16string_view name, QmDbBlock& source, QmBlockMode mode, HWND window) {
    bool existed = false;
    // Passing `existed` makes Add hand over a block that already has the name instead of null.
    QmDbBlock* const block = Add(name, &existed);
    if (!block) return nullptr;
    if (existed) {
        block->ClearEntities();
        block->flags |= BlkChanged;
    }
    block->CopyFrom(source, true, false, mode, window);
    return block;
}

QmDbBlock* QmDbBlockTable::CopyBlockFrom(QmDbBlock& source, QmBlockMode mode, HWND window) {
    QmDbBlock* kept;
    // Keeps the count of running copies above zero. Without it the QmBlockCopy inside CopyFrom
    // would be the outermost one and would wipe the BlkFilled marks when it ends.
    const QmBlockCopy copying(*drawing);
    return IsWanted(source.GetName(), mode, window, kept) ? Fill(source.GetName(), source, mode, window) : kept;
}

/// The copy is over: what refers to changed blocks is refreshed.
static QmDbBlock* FinishCopy(QmDrawing& drawing, QmDbBlock* result) {
    drawing.FixupAfterMerge();
    drawing.SyncBlockRefs(nullptr, true);
    drawing.ClearBlockChangeFlags();
    return result;
}

bool QmDbBlockTable::ModelShows(std::u16string_view name) const {
    const QmDbBlock* const twin = FindByName(name);
    if (!twin) return false;
    bool found = false;
    const auto enter = [&](const QmDbBlock* outer, const QmDbBlock& inner) {
        // What is erased is not copied either.
        const auto is_seen = [&](const auto& insertion) { return insertion.block == &inner && insertion.count; };
        // A block is entered only through an insertion that still counts. The start of the walk
        // has no outer block and passes.
        if (outer && !std::ranges::any_of(outer->GetContents().insertions, is_seen)) return false;
        // Once the twin is met, `found` stays true and every further block is refused, so the walk
        // runs out quickly.
        return !(found |= &inner == twin);
    };
    QmBlockWalk().Visit(*drawing->GetModelSpace(), enter, [](QmDbBlock&) {});
    return found;
}

QmDbBlock* QmDbBlockTable::AddDrawingAsBlock(std::u16string_view name, QmDrawing& source, QmBlockMode mode,
                                             HWND window) {
    std::u16string chosen = name.empty() ? KwGetFileName(source.GetFileName(), false) : std::u16string(name);
    // Shortened just as Add would do it, so that IsWanted and ModelShows look for the name that
    // the block will really have.
    chosen.resize(CutText(chosen, QmDbTableRecord::MaxName).size());
    if (chosen.empty()) return nullptr;
    QmDbBlock* block = nullptr;
    const QmBlockCopy copying(*drawing);
    if (!IsWanted(chosen, mode, window, block)) return block;
    // Tested before Fill, which would empty an existing block. If the model inserts a block "Door"
    // and is itself to become "Door", BringBlock would find the block being filled instead of the
    // inserted one.
    if (source.blocks->ModelShows(chosen)) {
        LastErrorCode = ErrBlockReference;
        return nullptr;
    }
    block = Fill(chosen, *source.GetModelSpace(), mode, window);
    if (!block) return nullptr;
    // CopyFrom has taken over the flags of the source's model space. With BlkAnonymous among them,
    // SetCurrentBlock would refuse the block.
    block->flags &= ~BlkAnonymous;
    block->SetDescription(CutText(source.GetFileName(), 255));
    return FinishCopy(*drawing, block);
}

QmDbBlock* QmDbBlockTable::AddBlocksOfDrawing(const std::vector<QmDbBlock*>& wanted, QmBlockMode mode, HWND window) {
    // Held for the whole list. If A refers to B and both are wanted, copying A also fills B; when
    // B's turn comes it still has BlkFilled and is returned as it is.
    const QmBlockCopy copying(*drawing);
    QmDbBlock* first = nullptr;
    for (QmDbBlock* block : wanted) {
        QmDbBlock* const copy = CopyBlockFrom(*block, mode, window);
        // A block that gives null does not stop the others; the answer is the first copy that is
        // not null.
        if (!first) first = copy;
    }
    return FinishCopy(*drawing, first);
}

static void ShowError(HWND window, const std::u16string& text) {
    MessageBoxW(window, text.c_str(), KwEngine().base_name.c_str(), MB_ICONERROR);
}

QmDbBlock* QmDbBlockTable::AddFromFile(std::u16string_view name, const std::u16string& file, QmBlockMode mode,
                                       HWND window) {
    // Lives until the function returns, while the resulting block belongs to this table's drawing.
    const auto source = std::make_unique<QmDrawing>();
    if (!DbLoadSource(*source, file)) return nullptr;
    QmDbBlock* block = AddDrawingAsBlock(name, *source, mode, window);
    if (!block && window) ShowError(window, FormatText(u"%s\n%s\n%s", KwTranslate(u"BLK_ERR_LOAD"), name, file));
    return block;
}

QmDbBlock* QmDbBlockTable::AddBlocksOfFile(std::u16string_view name, const std::u16string& file, QmBlockMode mode,
                                           HWND window) {
    const auto source = std::make_unique<QmDrawing>();
    if (!DbLoadSource(*source, file)) {
        ShowError(window, FormatText(u"%s\n%s", KwTranslate(u"BLK_ERR_OPENFILE"), file));
        return nullptr;
    }
    // These pointers belong to `source`, which must outlive the copying. If no block matches, the
    // list stays empty and the answer is null.
    std::vector<QmDbBlock*> wanted;
    for (QmDbBlock* block = source->blocks->GetFirst(); block; block = block->GetNext())
        if (block->type == BlockUser && (name.empty() || EqualNoCase(block->GetName(), name))) wanted.push_back(block);
    return AddBlocksOfDrawing(wanted, mode, window);
}
