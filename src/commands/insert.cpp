// insert.cpp: INSERT places a reference to a block. BLOCKS shows all blocks first, and can also edit one in its place.
#include "commands/insert.h"

#include "commands/fill_in.h"
#include "commands/preview.h"
#include "commands/recording.h"
#include "commands/table.h"
#include "database/leaving.h"
#include "foundation/language.h"
#include "platform/dialogs/dialog.h"

// Places references to blocks, either through a dialog, by repeating the last insertion, or from
// the list of all blocks. PlaceBlock does the common work: AskAll settles the block and the
// values, the steps change only `next`, and Done writes `next` into the reference. Insert and
// Blocks differ in how they pick the block in Start and in what Finish does with the placed
// reference. InsertSettings carries values between runs and drawings as plain handles, so CmdLetGo
// has to clear them when their objects leave.
constinit KwRemembered<QmInsertSettings> InsertSettings;

void CmdLetGo(const QmLeaving& leaving) {
    const auto* block = KwFromHandle<QmDbTableRecord>(InsertSettings->block, TagRecord);
    // A block is forgotten when it leaves by itself or along with its whole drawing.
    if (block && (block == leaving.record || (leaving.IsAll() && block->drawing == &leaving.drawing)))
        InsertSettings->block = nullptr;
    const auto* reference = KwFromHandle<QmDbEntity>(InsertSettings->last_reference, TagEntity);
    // When only part of the drawing leaves, a reference is forgotten if its id is 0; otherwise it
    // stays remembered.
    if (reference && reference->GetDrawing() == &leaving.drawing && (leaving.IsAll() || reference->id == 0))
        InsertSettings->last_reference = nullptr;
}

namespace {

// Keeps the insertion in `next` and not in the reference, because Draw sets the reference to the
// origin to take its picture. Derived classes set `inserted` before they call Start, since AskAll
// looks the block up by that serial number.
class PlaceBlock : public QmFillInCommand {
public:
    explicit PlaceBlock(QmWindow& window) : QmFillInCommand(window, EntBlockRef, Steps) { least_distance = 1; }

    bool Start(int32_t parameter) override {
        left_to_screen = InsertSettings->on_screen;
        return QmFillInCommand::Start(parameter);
    }
    void OnRButtonDown(const CGePoint&) override { Stop(); }
    void Finish() override {
        // The picture holds a view of its own, which is not kept between runs.
        picture = {};
        QmFillInCommand::Finish();
    }

protected:
    /// Where the reference goes; stays for the next run. The reference itself takes it when all is settled.
    QmInsertion next;
    /// Serial number of the block.
    int32_t inserted = 0;
    bool has_dialog = true;

    QmDbBlockRef& GetReference() const { return GetNew<QmDbBlockRef>(); }
    /// False, and the user hears of it, for a block in which the one shown here stands.
    bool CanInsert(const QmDbBlock& block) const {
        // A block that contains the current space would end up containing itself through the new
        // reference.
        if (!block.ContainsBlock(GetSpace())) return true;
        // Without a dialog the refusal is silent.
        if (has_dialog) ViewWndAsk(window, KwTranslate(u"INS_EDITED"), MB_ICONERROR);
        return false;
    }

private:
    static const QmCmdStep Steps[3];

    /// The block as it looks at the origin, in the proportions of one scale.
    struct Picture {
        std::unique_ptr<CDorvaView> view;
        double scale_x = 0, scale_y = 0;
        uint32_t changes = 0;
    };
    mutable Picture picture;

    bool AskAll() override;
    CGePoint GetPlace() const override { return next.point; }
    void Remember(uint32_t things) override { InsertSettings->on_screen = things; }
    void Done() override {
        GetReference().SetValue(next);
        QmFillInCommand::Done();
    }

    bool SetPlace(const CGePoint& at) { return next.point = at, true; }
    bool SetScale(double scale);
    /// As far as the block reaches.
    bool SetSize(double reach) { return SetScale(reach / GetReach()); }
    bool SetTurn(double angle) { return next.angle = GeNormalizeAngle(angle), true; }
    /// What is typed for the size is the scale.
    bool TakeValue(const QmCmdStep& asked, double value) override {
        // A length pointed at goes through SetSize, which divides it by the reach of the block. A
        // typed 2 must skip that division and mean scale 2.
        if (asked.number != ForOpen(SizeOnScreen, 2)) return QmFillInCommand::TakeValue(asked, value);
        if (!FindNew() || !SetScale(value)) return false;
        Next();
        return true;
    }

    const Picture& Draw(double scale_x, double scale_y) const;
    /// At the scale 1.
    double GetReach() const;
    void ShowNew(const std::function<void()>&) const override;
};

const QmCmdStep PlaceBlock::Steps[3] = {
    {ForOpen(PlaceOnScreen, 1), u"INS_INSPNT", &PlaceBlock::SetPlace},
    {ForOpen(SizeOnScreen, 2), u"INS_SCALE", AskLength, &PlaceBlock::SetSize, 0},
    {ForOpen(TurnOnScreen, 3), u"INS_ANGLE", AskDirection, &PlaceBlock::SetTurn, 0},
};

// Starts from the remembered settings, but `next` overrides their insertion values. Without a
// dialog the same path runs with those values unchanged, so both ways end in the same checks and
// the same assignments to the reference.
bool PlaceBlock::AskAll() {
    QmDrawing& drawing = *window.GetDrawing();
    QmInsertChoice choice = *InsertSettings;
    static_cast<QmInsertion&>(choice) = next;
    choice.inserted = inserted;
    choice.z = GetReference().z;
    choice.on_screen = open;
    if (has_dialog && (!DgInsBlock(window.hwnd, drawing, choice) || !FindNew())) return false;
    // Only the insertion part of the choice is copied; the rest is handed on one by one below.
    next = choice;
    next.angle = GeNormalizeAngle(next.angle);
    open = choice.on_screen;
    InsertSettings->is_uniform = choice.is_uniform;
    InsertSettings->explode = choice.explode;
    QmDbBlock* const block = drawing.blocks->FindBySerial(choice.inserted);
    // The dialog can name another block than Start did, so it is checked here again. CanInsert may
    // show a message, after which the new reference has to be looked up once more.
    if (!block || !CanInsert(*block) || !FindNew()) return false;
    QmDbBlockRef& reference = GetReference();
    reference.SetBlock(block);
    reference.z = choice.z;
    reference.SetValue(next);
    return true;
}

/* What follows the mouse. */

const PlaceBlock::Picture& PlaceBlock::Draw(double scale_x, double scale_y) const {
    QmDbBlockRef& reference = GetReference();
    const uint32_t changes = reference.GetDrawing()->change_count;
    // Cross-multiplying compares the proportions without dividing. A picture at (1, 1) serves for
    // (2, 2), but not for (1, 2), nor for (-1, -1), where the product is negative. The initial
    // scale of 0 matches nothing.
    const bool is_alike = scale_x * picture.scale_y == scale_y * picture.scale_x && scale_x * picture.scale_x > 0;
    if (picture.view && is_alike && picture.changes == changes) return picture;
    picture = {std::make_unique<CDorvaView>(GetView()), scale_x, scale_y, changes};
    const QmPreview preview(*reference.block);
    preview.Show(*picture.view, reference, [&] {
        // The reference itself is drawn, unturned and at the origin, so that ShowNew can move,
        // turn and scale the finished picture.
        reference.SetValue({{}, scale_x, scale_y, 0});
        return true;
    });
    return picture;
}

// The largest distance from the origin along either axis. Draw may return a picture made at
// another scale, hence the division: a reach of 50 in a picture at scale 2 gives 25. A block
// without any extent counts as 1.
double PlaceBlock::GetReach() const {
    const Picture& drawn = Draw(1, 1);
    const CGeRect& box = drawn.view->GetExtents();
    const double reach = std::max({std::fabs(box.xmin), std::fabs(box.ymin), std::fabs(box.xmax), std::fabs(box.ymax)});
    return reach > 0 ? reach / drawn.scale_x : 1;
}

bool PlaceBlock::SetScale(double scale) {
    // Written as a negation so that a scale that is not a number is refused too.
    if (!(scale > 0 && QmDbBlockRef::CanScale(scale))) return false;
    next.scale_x = next.scale_y = scale;
    return true;
}

void PlaceBlock::ShowNew(const std::function<void()>&) const {
    const Picture& drawn = Draw(next.scale_x, next.scale_y);
    drawn.view->RestoreState(GetView());
    CGeInsertLink placed;
    placed.insertion = next.point;
    // One factor is enough, because Draw only returns pictures of the same proportions: scale 3
    // with a picture at 1.5 gives 2.
    placed.scale_x = placed.scale_y = next.scale_x / drawn.scale_x;
    placed.SetRotation(next.angle);
    drawn.view->DrawPreview(GetRubber(), &placed);
}

/* The commands. */

class Insert : public PlaceBlock {
public:
    using PlaceBlock::PlaceBlock;

    bool Start(int32_t parameter) override;
    void Finish() override;

private:
    /// The current one, or the first that can be it. Null when the drawing has none.
    static const QmDbBlock* FindBlock(QmDrawing& drawing);
    void Explode(QmDbEntity& reference);
};

// Has a side effect: when the active block does not qualify, the first user block that
// SetActiveBlock accepts becomes the active one.
const QmDbBlock* Insert::FindBlock(QmDrawing& drawing) {
    const QmDbBlock* const active = drawing.blocks->GetActive();
    if (active && active->type == BlockUser && !active->IsMarked()) return active;
    QmDbBlock* block = drawing.blocks->GetFirst();
    while (block && (block->type != BlockUser || !drawing.SetActiveBlock(block))) block = block->GetNext();
    return block;
}

/// With 1 it begins with the dialog from now on, with 2 it repeats the last insertion without one.
bool Insert::Start(int32_t parameter) {
    QmDrawing& drawing = *window.GetDrawing();
    // Other parameters keep the mode of the previous run.
    if (parameter == 1 || parameter == 2) has_dialog = parameter == 1;
    if (!has_dialog) {
        next = *InsertSettings;
        // Hosts can give one that no reference takes.
        if (!QmDbBlockRef::CanScale(next.scale_x)) next.scale_x = next.scale_y = 1;
        auto* const last = KwFromHandle<QmDbTableRecord>(InsertSettings->block, TagRecord);
        // The remembered block counts only in its own drawing. Making it active is enough, as
        // FindBlock looks at the active block first.
        if (last && last->drawing == &drawing) drawing.SetActiveBlock(static_cast<QmDbBlock*>(last));
    }
    const QmDbBlock* const block = FindBlock(drawing);
    if (!block) {
        ViewWndAsk(window, KwTranslate(u"BLK_NOBLOCKS"), MB_ICONERROR);
        return false;
    }
    inserted = block->serial;
    return PlaceBlock::Start(parameter);
}

void Insert::Finish() {
    QmDbEntity* const reference = complete ? made.Find() : nullptr;
    // Also runs after a cancelled insertion, which leaves no last reference.
    InsertSettings->last_reference = KwToHandle(reference);
    if (reference) {
        static_cast<QmInsertion&>(*InsertSettings) = next;
        InsertSettings->block = KwToHandle(reference->GetReferencedBlock());
        if (InsertSettings->explode) Explode(*reference);
    }
    // Comes last, since the steps above still need `made`.
    PlaceBlock::Finish();
}

/// All that is to be seen afterwards is one step.
void Insert::Explode(QmDbEntity& reference) {
    QmDbBlock& space = *reference.block;
    space.NotifyEntityAdded(&reference);
    // The host may have deleted the reference on hearing of it, so it is looked up again and the
    // parameter is not used any more.
    QmDbEntity* const placed = made.Find();
    QmUndoStep step;
    if (!placed || !placed->Explode(step.appeared)) return;
    // Emptied only after exploding has worked, so that the base does not find the erased
    // reference. Otherwise the base finishes with the whole reference as usual.
    made = {};
    placed->SetErased(true);
    for (QmDbEntity* part : step.appeared) space.drawing->RegenViews(*part);
    CmdRecord(space, std::move(step));
}

class Blocks : public PlaceBlock {
public:
    using PlaceBlock::PlaceBlock;

    bool Start(int32_t parameter) override;
    void Finish() override;
};

bool Blocks::Start(int32_t parameter) {
    const QmDbView* const view = window.view;
    QmDrawing& drawing = *window.GetDrawing();
    QmDbBlock* chosen = drawing.blocks->GetActive();
    const QmBlocksAnswer answer = DgBlocks(window.hwnd, drawing, chosen, false);
    // The view may have changed or the command ended while the dialog was open; `chosen` must not
    // be used then.
    if (window.view != view || done) return false;
    if (answer != BlocksInsert) {
        answer == BlocksEdit ? ViewWndBeginBlockEdit(window, chosen) : ViewWndEndBlockEdit(window);
        return false;
    }
    inserted = chosen->serial;
    // Refuses an unsuitable block before any placing begins.
    return CanInsert(*chosen) && PlaceBlock::Start(parameter);
}

/// What was inserted here stays.
void Blocks::Finish() {
    if (QmDbEntity* const reference = complete ? made.Find() : nullptr) {
        made = {};
        // Fetched before the host is told, because the reference may not exist afterwards. The
        // drawing too is compared with that of the window before it is used.
        QmDrawing* const drawing = reference->GetDrawing();
        reference->block->NotifyEntityAdded(reference);
        if (drawing == window.GetDrawing()) drawing->RegenViews();
    }
    PlaceBlock::Finish();
}

}  // namespace

QmCommand* CmdMakeInsert(QmWindow& window) { return new Insert(window); }
QmCommand* CmdMakeBlocks(QmWindow& window) { return new Blocks(window); }
