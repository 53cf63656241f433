// blocks_of_file.cpp: blocks out of another drawing, for the user to choose from.
#include "dialogs/blocks.h"

#include "commands/dialogs.h"
#include "database/block_table.h"
#include "database/file.h"
#include "dialogs/dialog.h"
#include "foundation/engine.h"
#include "foundation/paths.h"

#include <unordered_set>

namespace {

// What the dialog edits and shows. The constructor makes everything but grid, which stays null
// until Open has run. The answer of the dialog is in ticked alone.
struct Source {
    QmDrawing* drawing;
    DgPreview preview;
    DgBlockPictures pictures;
    /// All of the drawing first, then its blocks.
    std::vector<uint64_t> listed;
    std::unordered_set<uint64_t> ticked = {};
    CKwGrid* grid = nullptr;

    explicit Source(QmDrawing& drawing)
        : drawing(&drawing),
          preview(drawing),
          pictures(drawing),
          listed(DgListBlocks(drawing, [](const QmDbBlock&) { return true; })) {
        // The id of the model space goes to the front and stands for the whole drawing. So listed
        // has at least one entry, and the blocks begin at index 1.
        listed.insert(listed.begin(), drawing.GetModelSpace()->id);
    }

    bool IsTicked(const QmDbBlock& block) const { return ticked.contains(block.id); }
    void Tick(uint64_t id, bool on) { on ? void(ticked.insert(id)) : void(ticked.erase(id)); }
    template <bool on>
    void TickAll(DgDialog&) {
        // Leaves out index 0, the whole drawing: with 3 blocks, listed holds 4 ids and only 1 to 3
        // change.
        for (size_t i = 1; i < listed.size(); ++i) Tick(listed[i], on);
    }

    void Open(HWND control);
    /// What a click has changed shows in other places, too.
    static void Hear(Source&, DgDialog&) {}
    std::u16string DescribeTicked() const { return FormatText(u"%d", static_cast<int32_t>(ticked.size())); }
    std::u16string DescribePlace() const {
        // The dialog prints its labels before its controls exist, while grid is still null. Then
        // the first entry counts as the current one, and the text for 12 entries is "1/12".
        const auto place = std::find(listed.begin(), listed.end(), grid ? grid->GetCurrent() : listed.front());
        return FormatText(u"%d/%d", static_cast<int32_t>(place - listed.begin()) + 1,
                          static_cast<int32_t>(listed.size()));
    }
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        // The block is set anew at each painting, so the preview follows the current row without
        // being told of a change.
        preview.ShowBlock(drawing->blocks->FindRecord(grid->GetCurrent()));
        preview.Paint(item, 0.9);
    }
};

void Source::Open(HWND control) {
    using B = QmDbBlock;
    const auto paint_tick = [this](const B& block, const DgCell& cell) {
        const int size = Look::GetMarkSize();
        // Centres the box in the cell: a mark of 13 in a cell from 0 to 26 begins at (26 - 13) / 2
        // = 6.
        const POINT at{(cell.place.left + cell.place.right - size) / 2,
                       (cell.place.top + cell.place.bottom - size) / 2};
        const RECT box{at.x, at.y, at.x + size, at.y + size};
        Look::DrawBox(cell.dc, box, Look::Field, Look::Line);
        if (IsTicked(block)) Look::DrawCheckMark(cell.dc, box, Look::Text);
    };
    // The first function answers the state that a click leads to, the opposite of the present one;
    // the second sets it.
    const DgPick tick{[this](const B& block, HWND) { return std::optional(!IsTicked(block)); },
                      [this](const B& block, bool on) { Tick(block.id, on); }};
    const DgColumns<B> columns = {{1, u"", 26, &B::GetName, paint_tick, tick, ForAllMarked, Unsorted},
                                  pictures.MakeColumn(2),
                                  {3, u"DG_BLKS_NAME2", 200, &B::GetName, Unsorted}};
    grid = static_cast<CKwGrid*>(Control::Find(control));
    // A picture is 34 high, so a row takes 38 and leaves 4 pixels between pictures.
    grid->row_height = DgBlockPictures::Size.cy + 4;
    grid->SetColumns({columns.begin(), columns.end()}, nullptr,
                     [table = drawing->blocks.get()](uint64_t id) { return table->FindRecord(id); });
    grid->Fill(listed);
    grid->Select(listed.front());
}

bool ChooseBlocks(HWND owner, const std::u16string& file, Source& source) {
    using enum ControlKind;
    using S = Source;
    // Hear is empty, but has to be there: a custom control without an action is not listened to,
    // and the labels and the preview would stay as they were after a click.
    static const DgTable<S> table({.number = 1914, .resizable = true},
                                  {{Box},
                                   {Custom, 104, CKwGrid::ClassName, SIZE{300, 330}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&S::Open}, S::Hear},
                                   {Label, 101, u"DG_BLF_NSEL"},
                                   {Label, 102, &S::DescribeTicked, Beside, SIZE{6, 0}},
                                   {Label, 103, &S::DescribePlace, Beside, Wide},
                                   {End},
                                   {Box, 0, Beside},
                                   {Picture, 105, SIZE{300, 300}, Wide, &S::PaintPreview},
                                   {End},
                                   {Button, 106, u"DG_BLF_SELALL", &S::TickAll<true>},
                                   {Button, 107, u"DG_BLF_UNSELALL", Beside, &S::TickAll<false>}});
    const std::u16string title = KwTranslate(u"DG_ADDBLOCKF") + std::u16string(u":  ") + KwGetFileName(file, true);
    return DgRun(table, source, owner, source.drawing, {title, {}});
}

}  // namespace

// The file is loaded into a drawing of its own, which ends with this function. The id answered
// therefore belongs to the drawing that receives the blocks, not to the loaded one.
uint64_t DgSelBlocksFromFile(HWND owner, QmDrawing& drawing) {
    std::u16string file;
    if (!DgOpenFile(owner, file)) return 0;
    const auto made = std::make_unique<QmDrawing>();
    QmDrawing& loaded = *made;
    if (!DbLoadSource(loaded, file)) {
        MessageBoxW(owner, KwTranslateFormat(u"APP_CANT_OPEN_FILE", file).c_str(), KwEngine().base_name.c_str(),
                    MB_ICONERROR);
        return 0;
    }
    Source source(loaded);
    if (!ChooseBlocks(owner, file, source)) return 0;

    const QmDbBlock* last = nullptr;
    // A tick at the whole drawing goes before all others: it comes in as one block named after the
    // file, and single ticks are ignored.
    if (source.IsTicked(*loaded.GetModelSpace())) {
        const std::u16string name = KwGetFileName(file, false);
        last = drawing.blocks->AddDrawingAsBlock(name, loaded, BlockAsk, owner);
        // Nothing was added. If the loaded model itself shows a block of that name, the new block
        // would contain itself, and the user is told so.
        if (!last && loaded.blocks->ModelShows(name))
            MessageBoxW(owner, KwTranslateFormat(u"BLK_SELFREF", u'"' + name + u'"').c_str(),
                        KwEngine().base_name.c_str(), MB_ICONWARNING);
    } else {
        std::vector<QmDbBlock*> wanted;
        // Goes through listed because ticked has no order. With 5, 8, 9 listed and 9, 5 ticked,
        // wanted gets 5 and then 9, and 9 counts as the last.
        for (const uint64_t id : source.listed)
            if (source.ticked.contains(id)) wanted.push_back(loaded.blocks->FindRecord(id));
        if (wanted.empty()) return 0;
        drawing.blocks->AddBlocksOfDrawing(wanted, BlockAsk, owner);
        // The pointers in wanted are blocks of the loaded drawing, so the counterpart in the
        // receiving one is looked up by name.
        last = drawing.blocks->FindByName(wanted.back()->GetName());
    }
    return last ? last->id : 0;
}
