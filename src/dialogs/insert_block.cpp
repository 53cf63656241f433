// insert_block.cpp: which block is inserted, where, how large and how it is turned.
#include "commands/insert.h"
#include "database/block_table.h"
#include "dialogs/dialog.h"
#include "dialogs/records.h"
#include "foundation/options.h"
#include "foundation/units.h"

namespace {

// The working copy behind the dialog: the caller's choice plus the drawing it refers to. The
// controls in the table read and write it through member pointers, and only its QmInsertChoice
// part goes back to the caller.
struct Insertion : QmInsertChoice {
    QmDrawing* drawing;

    // Blocks marked for deletion are left out, and anonymous ones are listed only if the option
    // for hidden blocks is on.
    std::vector<DgChoice> ListBlocks() const {
        return DgListRecords(*drawing->blocks, [](const QmDbTableRecord& record) {
            return static_cast<const QmDbBlock&>(record).type == BlockUser && !record.IsMarked() &&
                   (Options->show_hidden_blocks || !(record.flags & BlkAnonymous));
        });
    }
    /// Looks for a block among the pictures of all.
    void Browse(DgDialog& dialog) {
        // The choice holds a serial while the dialog with pictures works on a pointer, so it is
        // translated there and back. No block becomes serial 0.
        QmDbBlock* chosen = drawing->blocks->FindBySerial(inserted);
        DgBlocks(dialog.window, *drawing, chosen, true);
        inserted = chosen ? chosen->serial : 0;
    }

    bool HasNoScale() const { return on_screen & SizeOnScreen; }
    bool HasOneScale() const { return HasNoScale() || is_uniform; }
    void SetUniform(bool on) {
        is_uniform = on;
        // Only x counts when the scales are tied: x 2 and y 3 become 2 and 2. Untying leaves y as
        // it is.
        if (on) scale_y = scale_x;
    }
    /// A block can be mirrored, but not be flat.
    template <double QmInsertion::*scale>
    bool SetScale(double value) {
        if (!QmDbBlockRef::CanScale(value)) return false;
        this->*scale = value;
        // Ties y to the new x again: if uniform, x going from 2 to 3 takes y to 3 as well. A
        // refused value returns earlier and changes neither scale.
        SetUniform(is_uniform);
        return true;
    }
};

std::u16string PrintSixDecimals(const QmPropExchange& value, const QmPropOwner&) {
    return KwFormatFloat(value.real, 6);
}

}  // namespace

bool DgInsBlock(HWND owner, QmDrawing& drawing, QmInsertChoice& choice) {
    using enum ControlKind;
    using I = Insertion;
    static const QmPropFormat real{PropEdit, PrintSixDecimals, AsReal.parse};
    // Each check box is one bit of the same on_screen value. The getters also serve to grey the
    // fields that the user will answer on screen instead.
    static const auto asks_place = DgBit(&I::on_screen, PlaceOnScreen), asks_size = DgBit(&I::on_screen, SizeOnScreen),
                      asks_turn = DgBit(&I::on_screen, TurnOnScreen);
    static const DgTable<I> table(
        {.number = 1912, .title = u"DG_INSBLOCK", .help = 23},
        {{Label, 136, u"DG_INS_NAME"},
         {Choice, 101, &I::inserted, DgListOf{&I::ListBlocks}, Wide},
         {Button, 102, u"DG_INS_BROWSE", Beside, &I::Browse},
         {Group, 137, u"DG_INS_INSPNT"},
         {Check, 103, u"DG_INS_ONSCR", asks_place},
         {Label, 0, u"X :"},
         {Edit, 104, real, DgPart(&I::point, &CGePoint::x), GreyIf(asks_place.get)},
         {Label, 0, u"Y :"},
         {Edit, 105, real, DgPart(&I::point, &CGePoint::y), GreyIf(asks_place.get)},
         {Label, 0, u"Z :"},
         {Edit, 106, real, &I::z, GreyIf(asks_place.get)},
         {End},
         {Group, 138, u"DG_INS_SCALE", Beside},
         {Check, 107, u"DG_INS_ONSCR", asks_size},
         {Label, 0, u"X :"},
         {Edit, 108, real, DgValue{&I::scale_x, &I::SetScale<&I::scale_x>}, GreyIf(&I::HasNoScale)},
         {Label, 0, u"Y :"},
         {Edit, 109, real, DgValue{&I::scale_y, &I::SetScale<&I::scale_y>}, GreyIf(&I::HasOneScale)},
         {Check, 111, u"DG_INS_UNISCALE", DgValue{&I::is_uniform, &I::SetUniform}, GreyIf(&I::HasNoScale)},
         {End},
         {Group, 139, u"DG_INS_ROT", Beside},
         {Check, 112, u"DG_INS_ONSCR", asks_turn},
         {Label, 140, u"DG_INS_ANGLE"},
         {Edit, 113, AsTurn, &I::angle, GreyIf(asks_turn.get)},
         {End},
         {Check, 114, u"DG_INS_EXPLODE", &I::explode}});
    const QmDbBlock* const active = drawing.blocks->GetActive();
    // Kept as an id, since the record may be gone when the dialog ends. 0 stands for no active
    // block.
    const uint64_t before = active ? active->id : 0;
    Insertion edited{choice, &drawing};
    const std::vector<DgChoice> blocks = edited.ListBlocks();
    const auto is_inserted = [&](const DgChoice& block) { return block.value == edited.inserted; };
    // A choice that is no longer in the list, such as a deleted block, gives way to the first
    // entry. With an empty list it stays as it was.
    if (!blocks.empty() && std::none_of(blocks.begin(), blocks.end(), is_inserted)) edited.inserted = blocks[0].value;

    const bool accepted = DgRun(table, edited, owner, &drawing);
    // The drawing may have been closed while the dialog was open, so its handle is checked before
    // anything in it is touched. The caller's choice then stays unchanged.
    if (!KwIsHandle(KwToHandle(&drawing), SignDrawing)) return false;
    if (accepted) choice = edited;
    // The chosen one is the current one from now on, unless it is hidden.
    drawing.SetActiveBlock(accepted ? drawing.blocks->FindBySerial(choice.inserted)
                                    : drawing.blocks->FindRecord(before));
    return accepted;
}
