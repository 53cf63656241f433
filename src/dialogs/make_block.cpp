// make_block.cpp: what of the selection is to become a block, and what becomes of the selection.
#include "commands/make_block.h"
#include "commands/dialogs.h"
#include "database/block_table.h"
#include "dialogs/dialog.h"
#include "dialogs/preview.h"
#include "dialogs/records.h"

namespace {

// Works on a copy of the caller's request, together with the space whose selection goes into the
// block and a preview of it. The fields of the table read and write that copy; Accept, which runs
// for OK alone, checks it and settles which block is redefined. The two pick buttons end the
// dialog without these checks, each with an answer of its own. DgBlockDef copies the request part
// back once a button has ended the dialog and the space still exists, so a cancelled dialog hands
// back no edited values.
struct Definition : QmBlockRequest {
    QmDbBlock* space;
    DgPreview preview;

    Definition(const QmBlockRequest& request, QmDbBlock& space)
        : QmBlockRequest(request), space(&space), preview(*space.drawing) {}

    QmDbBlockTable& GetTable() const { return *space->drawing->blocks; }
    std::u16string GetQuotedName() const { return u'"' + name + u'"'; }

    std::vector<DgChoice> ListNames() const {
        return DgListRecords(GetTable(), [](const QmDbTableRecord& record) {
            return static_cast<const QmDbBlock&>(record).type == BlockUser && !(record.flags & BlkAnonymous) &&
                   !record.IsMarked();
        });
    }
    /// Typed, or a block out of the list: the user goes on from what that was made with.
    void SetName(const QmPropExchange& in) {
        name = CutText(in.text, QmDbTableRecord::MaxName);
        const QmDbBlock* const chosen = in.number ? GetTable().FindBySerial(in.number) : nullptr;
        // Without a number, or when its block is gone, the name is all that changes.
        if (!chosen) return;
        description = chosen->GetDescription();
        // With entities selected, the base point at hand stays; with none, that of the chosen
        // block comes along too.
        if (space->selection.CountEdited()) return;
        base = {chosen->base_x, chosen->base_y};
        base_z = chosen->base_z;
    }

    std::u16string DescribeCount() const {
        const uint32_t count = space->selection.CountEdited();
        return count ? KwTranslateFormat(u"DG_BLK_NSEL", static_cast<int32_t>(count)) : KwTranslate(u"DG_BLK_NSEL0");
    }
    /// As the entities will look in the block, and not as what is selected does.
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        const auto select = [this](bool on) {
            space->selection.ForEachEdited([on](QmDbEntity& entity) { entity.SetFlag(EntSelected, on); });
        };
        preview.Show(space->drawing->change_count,
                     [this](CDorvaView& view) { CmdRegenSelectionPreview(*space, view); });
        // Off just for the painting and on again below: a return in between would leave the
        // selected entities without their flag.
        select(false);
        preview.Paint(item, 0.97);
        select(true);
    }

    bool Accept(DgDialog& dialog) {
        if (name.empty()) return Refuse(dialog, KwTranslate(u"BLK_NONAME"));
        if (!space->selection.CountEdited()) return Refuse(dialog, KwTranslateFormat(u"BLK_NOTHING", GetQuotedName()));
        redefined = GetTable().FindKept(name);
        if (!redefined) return true;
        if (dialog.Ask(KwTranslateFormat(u"BLK_EXIST", GetQuotedName()), MB_YESNO | MB_ICONWARNING) != IDYES)
            return false;
        // The host may have deleted it meanwhile.
        redefined = GetTable().FindKept(name);
        // A block cannot contain itself, so a selection that refers to the one to be redefined is
        // refused. If that block is gone by now, null is kept and the name counts as a new one.
        return !redefined || !CmdSelectionHasBlockRef(*space, *redefined) ||
               Refuse(dialog, KwTranslateFormat(u"BLK_SELFREF", GetQuotedName()));
    }
    // The result is false in every case, so that Accept can give the reason and stay open in one
    // return.
    static bool Refuse(const DgDialog& dialog, std::u16string_view text) {
        dialog.Ask(text);
        return false;
    }
};

std::u16string PrintCoordinate(const QmPropExchange& value, const QmPropOwner&) {
    return FormatText(u"%.4f", value.real);
}

// Also what DgRun returns when one of the two ends the dialog.
enum { PickButton = 102, SelectButton = 106 };

}  // namespace

QmDefineAnswer DgBlockDef(HWND owner, QmDbBlock& space, QmBlockRequest& request) {
    using enum ControlKind;
    using D = Definition;
    static const QmPropFormat coordinate{PropEdit, PrintCoordinate, AsReal.parse};
    static const DgValue objects{[](const D& d) -> int32_t { return d.objects; },
                                 [](D& d, int32_t chosen) { d.objects = static_cast<D::Objects>(chosen); }};
    static const DgTable<D> table(
        {.number = 1911, .title = u"DG_CREBLOCK", .help = 28},
        {{Label, 151, u"DG_BLK_NAME"},
         {EditChoice, 101, DgValue{[](const D& d) { return d.name; }, &D::SetName}, DgListOf{&D::ListNames}, Wide},
         {Box},
         {Group, 152, u"DG_BLK_BASEPNT"},
         {Button, PickButton, u"DG_BLK_PICKBASE"},
         {Label, 0, u"X :"},
         {Edit, 103, coordinate, DgPart(&D::base, &CGePoint::x)},
         {Label, 0, u"Y :"},
         {Edit, 104, coordinate, DgPart(&D::base, &CGePoint::y)},
         {Label, 0, u"Z :"},
         {Edit, 105, coordinate, &D::base_z},
         {End},
         {Group, 153, u"DG_BLK_OBJECTS"},
         {Button, SelectButton, u"DG_BLK_SELECT"},
         {Radio, 107, u"DG_BLK_RETAIN", objects, DgIs{D::Retain}},
         {Radio, 108, u"DG_BLK_CONVERT", objects, DgIs{D::Convert}},
         {Radio, 109, u"DG_BLK_DELETE", objects, DgIs{D::Delete}},
         {Label, 110, &D::DescribeCount},
         {End},
         {End},
         {Group, 154, u"DG_BLK_PREVIEW", Beside},
         {Picture, 211, SIZE{260, 240}, &D::PaintPreview},
         {End},
         {Label, 155, u"DG_BLK_DESCR"},
         {Memo, 112, &D::description, Wide, SIZE{40, 2}},
         {DefaultButton, IDOK, u"DG_OK", &D::Accept}});
    // Cleared before the copy is made, so that a block found in an earlier round does not pass for
    // one found now.
    request.redefined = nullptr;
    Definition edited(request, space);
    const int button = DgRun(table, edited, owner, space.drawing);
    if (!button || space.IsGone()) return DefineCancelled;
    // Slices off space and preview. The pick buttons come through here too, so what was entered
    // before picking is handed back as well.
    request = edited;
    return button == PickButton ? DefinePickPoint : button == SelectButton ? DefineSelect : DefineNow;
}
