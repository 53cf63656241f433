// blocks.cpp: the blocks of a drawing, with a picture of the one that is chosen.
#include "dialogs/blocks.h"

#include "commands/dialogs.h"
#include "database/block_table.h"
#include "dialogs/dialog.h"
#include "dialogs/grid.h"
#include "dialogs/preview.h"
#include "foundation/options.h"

// Collects the user blocks that pass and answers their ids instead of pointers, so that a list can
// outlive a block in it.
std::vector<uint64_t> DgListBlocks(const QmDrawing& drawing, const std::function<bool(const QmDbBlock&)>& passes) {
    std::vector<const QmDbBlock*> found;
    for (const QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext())
        if (block->type == BlockUser && passes(*block)) found.push_back(block);
    // The higher first user integer comes first, and names decide between equal ones, ignoring
    // case: 5 "b", 0 "a", 0 "C". Blocks equal in both keep the order of the table.
    std::stable_sort(found.begin(), found.end(), [](const QmDbBlock* a, const QmDbBlock* b) {
        const int32_t first = a->user_ints[0], second = b->user_ints[0];
        return first != second ? first > second : CompareNoCase(a->GetName(), b->GetName()) < 0;
    });
    std::vector<uint64_t> ids;
    for (const QmDbBlock* block : found) ids.push_back(block->id);
    return ids;
}

DgColumn<QmDbBlock> DgBlockPictures::MakeColumn(int id) const {
    // The column holds a copy of this object, not a pointer to it; the copy reaches the same
    // bitmaps through `pictures`. The extra 8 pixels leave 4 on either side of the centred
    // picture.
    return {id, u"", Size.cx + 8, Unsorted, &QmDbBlock::GetName, [*this](const QmDbBlock& block, const DgCell& cell) {
                Paint(block, cell);
            }};
}

void DgBlockPictures::Draw(QmDbBlock& block, HDC dc) const {
    const RECT place{0, 0, Size.cx, Size.cy};
    // A block with too many entities gets a plain field, so that scrolling through the list does
    // not wait for it.
    if (block.CountShown() > MostShown) return Look::Fill(dc, place, Look::Field);
    preview.ShowBlock(&block);
    preview.Paint({.hDC = dc, .rcItem = place}, 0.9);
}

// Keeps one bitmap per block id and copies it into the cell. It is drawn anew when the drawing's
// change count differs from the one noted with it, so a change anywhere in the drawing renews each
// picture the next time its cell is painted.
void DgBlockPictures::Paint(const QmDbBlock& block, const DgCell& cell) const {
    Picture& picture = (*pictures)[block.id];
    const HDC dc = CreateCompatibleDC(cell.dc);
    // Made to match the cell's context: a fresh memory context holds a monochrome bitmap, and one
    // made to match that would have no colours.
    if (!picture.bitmap) picture.bitmap = CreateCompatibleBitmap(cell.dc, Size.cx, Size.cy);
    const HGDIOBJ before = SelectObject(dc, picture.bitmap);
    const QmDrawing& drawing = *block.drawing;
    // The lookup by id yields a block that is not const, as Draw needs.
    if (picture.changes != drawing.change_count) Draw(*drawing.blocks->FindRecord(block.id), dc);
    picture.changes = drawing.change_count;
    // Centres the picture: one 100 wide in a cell from 10 to 118 starts at (10 + 118 - 100) / 2 =
    // 14.
    const int x = (cell.place.left + cell.place.right - Size.cx) / 2,
              y = (cell.place.top + cell.place.bottom - Size.cy) / 2;
    BitBlt(cell.dc, x, y, Size.cx, Size.cy, dc, 0, 0, SRCCOPY);
    // The bitmap must be out of the context before that is deleted, since it is kept and selected
    // into another one later.
    SelectObject(dc, before);
    DeleteDC(dc);
}

namespace {

// DgBlocks compares the button that ended the dialog with these to choose its answer.
enum : int { EditButton = 113, InsertButton = 116, CloseButton = 111 };

// The state behind the dialog, whose controls call the methods here. The block is held by id and
// looked up at each use, so a block or drawing that the host deletes shows up as no choice.
struct Blocks {
    QmDrawing* drawing;
    /// The user only looks for a block to insert.
    bool only_chooses;
    /// When the user asks it for help. Of all else it hears nothing while the dialog is open.
    bool tells_host;
    /// By its id. The opener wants to know it also when the dialog was cancelled.
    uint64_t* chosen;
    DgPreview preview;
    DgBlockPictures pictures;
    // Set by Open, which has to run before Fill or Hear.
    CKwGrid* grid = nullptr;
    /// What was typed about the block, until it is stored.
    std::optional<std::u16string> comment = {};

    QmDbBlockTable& GetTable() const { return *drawing->blocks; }
    /// The host may delete the drawing while the user is asked something.
    bool IsThere() const { return KwIsHandle(KwToHandle(drawing), SignDrawing); }
    // The handle is tested first, because GetTable reads the drawing.
    QmDbBlock* GetChosen() const { return IsThere() ? GetTable().FindRecord(*chosen) : nullptr; }
    bool HasNone() const { return !GetChosen(); }
    bool CannotEdit() const { return HasNone() || drawing->read_only; }
    // Each of these tests starts with a weaker one that ends in HasNone, so the chosen block may
    // be used behind the `||`.
    bool CannotDelete() const { return CannotEdit() || GetChosen()->use_count > 0; }
    bool CannotOpen() const { return CannotEdit() || only_chooses; }
    // A block without entities cannot be inserted.
    bool CannotInsert() const { return CannotOpen() || !GetChosen()->GetFirst(); }

    void Open(HWND control);
    void Fill();
    void Hear(DgDialog& dialog) {
        // An event without a current row leaves the choice as it was.
        if (dialog.event == GRN_SELCHANGE && grid->GetCurrent()) Choose(grid->GetCurrent());
    }
    void Choose(uint64_t id) {
        if (id == *chosen) return;
        // Has to come before the id changes, or the typed text would end up in the newly chosen
        // block.
        StoreComment();
        *chosen = id;
    }

    /* What there is to say of the block. */

    std::u16string DescribeEntities() const { return Describe(&QmDbBlock::CountNonErased); }
    std::u16string DescribeUses() const { return Describe(&QmDbBlock::use_count); }
    template <class Count>
    std::u16string Describe(Count count) const {
        // Count may be a member function or a data member; std::invoke reads both, so one method
        // serves entities and uses.
        const QmDbBlock* const block = GetChosen();
        return block ? FormatText(u"%d", static_cast<int32_t>(std::invoke(count, *block))) : std::u16string();
    }
    std::u16string GetComment() const {
        constexpr size_t long_name = 40;
        const QmDbBlock* const block = GetChosen();
        // Text that has been typed goes before what the block holds, even when it was typed empty.
        if (comment || !block) return comment.value_or(std::u16string());
        // A long name may be cut in the list.
        return block->GetDescription().empty() && block->GetName().size() >= long_name ? block->GetName()
                                                                                       : block->GetDescription();
    }
    // Held back until StoreComment, so that typing does not touch the drawing at each key.
    void SetComment(const std::u16string& text) { comment = text; }
    void StoreComment() {
        QmDbBlock* const block = GetChosen();
        // When nothing was typed, the drawing is not marked as modified.
        if (comment && block) {
            block->SetDescription(*comment);
            drawing->SetModified();
        }
        comment.reset();
    }

    /* What can be done with it. */

    void Rename(DgDialog& dialog);
    void Delete(DgDialog& dialog);
    void AddFromFile(DgDialog& dialog) {
        // The new id is set directly and not through Choose, so the text for the present block
        // must be stored here. An answer of 0 keeps the choice.
        StoreComment();
        if (const uint64_t added = DgSelBlocksFromFile(dialog.window, *drawing)) *chosen = added;
        Fill();
    }
    // Stores what was typed last, which no change of choice has stored yet.
    bool End(DgDialog&) {
        StoreComment();
        return true;
    }

    void AskHelp(DgDialog&) const {
        constexpr int32_t topic = 22;
        if (tells_host) HostEvents.Help.FireAnyway(KwToHandle(drawing), topic);
    }

    static bool ShowsHidden(const Blocks&) { return Options->show_hidden_blocks; }
    void ShowHidden(bool on) {
        // An option of the program, not of this dialog, so it still holds the next time the dialog
        // is opened.
        Options->show_hidden_blocks = on;
        Fill();
    }
    static bool ShowsBase(const Blocks&) { return Options->show_block_base; }
    static void ShowBase(Blocks&, bool on) { Options->show_block_base = on; }

    // Has no limit on the number of entities, unlike the small pictures in the list.
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        if (HasNone()) return Look::DrawBox(item.hDC, item.rcItem, Look::Face, Look::SoftLine, 1, 0);
        preview.ShowBlock(GetChosen());
        preview.Paint(item, 0.9, Options->show_block_base);
    }
};

void Blocks::Open(HWND control) {
    const DgColumns<QmDbBlock> columns = {pictures.MakeColumn(1),
                                          {2, u"DG_BLKS_NAME2", 200, &QmDbBlock::GetName, Unsorted}};
    grid = static_cast<CKwGrid*>(Control::Find(control));
    grid->row_height = DgBlockPictures::Size.cy + 4;
    // The grid gets ids from Fill and turns them into blocks with this function.
    grid->SetColumns({columns.begin(), columns.end()}, nullptr, [table = &GetTable()](uint64_t id) {
        return KwIsHandle(KwToHandle(table->drawing), SignDrawing) ? table->FindRecord(id) : nullptr;
    });
    Fill();
}

// Builds the list anew after anything that may change it, and keeps the choice if it is still
// listed.
void Blocks::Fill() {
    if (!IsThere()) return;
    drawing->CountTableRefs();
    const std::vector<uint64_t> ids = DgListBlocks(*drawing, [](const QmDbBlock& block) {
        // Blocks marked by Delete leave the list at once. Anonymous ones are listed when the
        // option for hidden blocks is on.
        return !block.IsMarked() && (Options->show_hidden_blocks || !(block.flags & BlkAnonymous));
    });
    // Happens, for example, when hidden blocks are switched off while one is chosen. Choose stores
    // the typed comment with the old block before the first listed one, or none, takes over.
    if (std::find(ids.begin(), ids.end(), *chosen) == ids.end()) Choose(ids.empty() ? 0 : ids.front());
    grid->Fill(ids);
    grid->Select(*chosen);
}

void Blocks::Rename(DgDialog& dialog) {
    std::u16string name = GetChosen()->GetName();
    const char16_t* const title = KwTranslate(u"DG_BLKS_RENAMEBLK");
    const auto ask = [&] {
        return DgInputValue(dialog.window, {-1, -1}, title, KwTranslate(u"DG_BLKS_NEWNAME"), name, QmDbBlock::MaxName);
    };
    // Asks again until the name is free or the user cancels. `name` keeps what was typed, so the
    // next try starts from it. The block is looked for after each answer, since the host may have
    // deleted it meanwhile.
    while (ask() && !HasNone()) {
        if (!name.empty() && GetTable().FindKept(name)) {
            MessageBoxW(dialog.window, KwTranslate(u"DG_BLKS_DUPNAME"), title, MB_ICONWARNING);
            continue;
        }
        QmDbBlock& block = *GetChosen();
        GetTable().NameBlock(&block, name);
        // A block "*U3" renamed to "Door" is no longer anonymous, and so stays listed when hidden
        // blocks are not shown.
        if (!name.starts_with(u'*')) block.flags &= ~BlkAnonymous;
        return Fill();
    }
}

// Marks blocks instead of removing them from the table; Fill then leaves them out.
void Blocks::Delete(DgDialog& dialog) {
    struct Question {
        std::u16string name;
        bool all_unused = false;
    };
    using enum ControlKind;
    static const DgTable<Question> table({.number = 1915, .title = u"DG_DELBLOCK"},
                                         {{Label, 101, u"DG_BLKS_ASKDELETE"},
                                          {Label, 102, &Question::name, SIZE{50, 0}},
                                          {Check, 103, u"DG_BLKS_DELUNUSED", &Question::all_unused},
                                          {DefaultButton, IDOK, u"DG_DELETE"}});
    // Completes the question with the name in quotes, as in "Door" ?
    Question question{u'"' + GetChosen()->GetName() + u"\" ?"};
    // The block may have gone while the question was open, so it is looked up again before it is
    // marked.
    if (!DgRun(table, question, dialog.window) || HasNone()) return;
    if (question.all_unused) {
        const int32_t count = drawing->MarkUnusedBlocks();
        dialog.Ask(KwTranslateFormat(u"DG_BLKS_NUMDELETED", count), MB_ICONINFORMATION);
    } else {
        GetChosen()->SetMarked(true);
    }
    comment.reset();
    *chosen = 0;
    // The choice is 0 by now, which is not in the list, so Fill moves it to the first block left.
    Fill();
}

}  // namespace

// Runs the dialog and answers how it ended. `chosen` gives the block to begin with and receives
// the last choice, also after a cancel; it is null when there is none or the drawing has been
// deleted.
QmBlocksAnswer DgBlocks(HWND owner, QmDrawing& drawing, QmDbBlock*& chosen, bool only_chooses) {
    using enum ControlKind;
    using D = Blocks;
    // Built at the first call and used again by later ones, so it must not hold anything of one
    // particular drawing; the handlers get that from Blocks.
    static const DgTable<D> table(
        {.number = 1913, .title = u"DG_BLOCKS", .has_own_buttons = true, .resizable = true},
        {{Box},
         {Custom, 103, CKwGrid::ClassName, SIZE{300, 380}, Wide, First, DgStyle{WS_BORDER | WS_TABSTOP},
          DgOpen{&D::Open}, &D::Hear},
         {Check, 110, u"DG_BLKS_HIDDEN", DgValue{D::ShowsHidden, &D::ShowHidden}},
         {End},
         {Box, 0, Beside},
         {Picture, 211, SIZE{330, 250}, Wide, &D::PaintPreview},
         {Check, 109, u"DG_BLKS_SHOWBASE", DgValue{D::ShowsBase, D::ShowBase}, GreyIf(&D::HasNone)},
         {Label, 106, u"DG_BLKS_NENTS"},
         {Label, 107, &D::DescribeEntities, Beside},
         {Label, 104, u"DG_BLKS_NREFS"},
         {Label, 105, &D::DescribeUses, Beside},
         {Label, 123, u"DG_BLKS_COMMENT"},
         {Memo, 124, DgValue{&D::GetComment, &D::SetComment}, SIZE{30, 4}, Wide, GreyIf(&D::CannotEdit)},
         {End},
         {Button, 112, u"DG_BLKS_RENAME", &D::Rename, GreyIf(&D::CannotEdit)},
         {Button, 115, u"DG_DELETE", Beside, &D::Delete, GreyIf(&D::CannotDelete)},
         {Button, EditButton, u"DG_BLKS_EDIT", Beside, &D::End, GreyIf(&D::CannotOpen)},
         {Button, 114, u"DG_BLKS_ADD", Beside, &D::AddFromFile,
          GreyIf([](const D& d) { return d.drawing->read_only; })},
         {Button, InsertButton, u"DG_BLKS_INSERT", GreyIf(&D::CannotInsert)},
         {DefaultButton, CloseButton, u"DG_CLOSE", &D::End},
         {Button, 9, u"DG_HELP", &D::AskHelp}});
    // Read before KwQuiet silences the events, as the help button needs to know whether the host
    // was listening.
    const bool tells_host = HostEvents.enabled;
    const KwQuiet quiet;
    drawing.blocks->KeepUsed();
    // A block of another type is not in the list. It counts as no choice, and Fill then takes the
    // first one.
    uint64_t id = chosen && chosen->type == BlockUser ? chosen->id : 0;
    D blocks{&drawing, only_chooses, tells_host, &id, DgPreview(drawing), DgBlockPictures(drawing)};
    const int button = DgRun(table, blocks, owner, &drawing);
    // Cleared before the handle is tested, so that the caller is not left with a pointer into a
    // deleted drawing.
    chosen = nullptr;
    if (!KwIsHandle(KwToHandle(&drawing), SignDrawing)) return BlocksClosed;
    chosen = drawing.blocks->FindRecord(id);
    const QmDbBlock* const active = drawing.blocks->GetActive();
    // With no choice the active block is left alone, unless it was marked for deletion: then null
    // is set in its place.
    if (chosen || (active && active->IsMarked())) drawing.SetActiveBlock(chosen);
    return button == EditButton ? BlocksEdit : button == InsertButton ? BlocksInsert : BlocksClosed;
}
