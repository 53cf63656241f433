/*
 * Creates an entity at the start of a command, reshapes it as the mouse moves, and in the end
 * keeps it or takes it out again. A way is a list of step numbers that are asked for one by one;
 * clicks, mouse moves and typed values all shape the entity through the same step functions. The
 * entity is looked up anew through its reference, because the host may delete it during a
 * callback. Finish decides by `complete` and by whether an old state was kept: a new entity is
 * announced or withdrawn, an old one is recorded for undo or restored.
 */
#include "commands/create.h"

#include "commands/preview.h"
#include "commands/prompt.h"
#include "commands/recording.h"
#include "database/leaving.h"
#include "foundation/language.h"

#include <algorithm>

/* The entity. */

QmDbEntity* QmNewCommand::Make(QmEntType type) {
    complete = holds_entity = recorded = false;
    before = {};
    QmDrawing& drawing = *GetSpace().drawing;
    // An entity that may yet be withdrawn must not mark the drawing as modified, so the flag is
    // put back after New.
    const bool was_modified = drawing.modified;
    QmDbEntity* const entity = GetSpace().New(type);
    if (entity) entity->SetHeld(true);
    drawing.modified = was_modified;
    made = QmEntityRef(entity);
    return entity;
}

void QmNewCommand::GoOnWith(QmDbEntity& old) {
    complete = false;
    // With `recorded` set from the start, RecordNew never reports an old entity as one that has
    // appeared.
    holds_entity = recorded = true;
    before = {};
    before.Keep(old);
    made = QmEntityRef(&old);
}

QmDbEntity* QmNewCommand::FindNew() const {
    QmDbEntity* const entity = made.Find();
    return entity && entity->block == window.GetBlock() ? entity : nullptr;
}

void QmNewCommand::FinishOld(QmDbEntity& entity) {
    const QmEntValue* const old = before.changed[0].value.get();
    // The same version means that nothing was changed, so there is nothing to record or restore.
    if (!old || old->version == entity.version) return;
    if (complete) {
        CmdRecord(*entity.block, std::move(before));
    } else {
        entity.PutValue(*old);
        entity.Changed();
    }
    entity.GetDrawing()->RegenViews(entity);
}

void QmNewCommand::RecordNew() {
    QmDbEntity& entity = *made.Find();
    // Tests and sets the flag in one go, so a second call records nothing.
    if (!std::exchange(recorded, true)) CmdRecord(*entity.block, {.appeared = {&entity}});
}

void QmNewCommand::CommitNew(QmDbEntity& entity) {
    entity.block->NotifyEntityAdded(&entity);
    // The host has just been told and may have deleted the entity; the reference to it must not be
    // used before this check.
    if (!made.Find()) return;
    RecordNew();
    entity.GetDrawing()->RegenViews(entity);
}

void QmNewCommand::Finish() {
    // The window may show something else by now, or nothing.
    if (QmDbEntity* const entity = made.Find()) {
        // Only GoOnWith fills `before`, so an empty one means that the entity was made by this
        // command.
        if (!before.IsEmpty())
            FinishOld(*entity);
        else
            complete ? CommitNew(*entity) : DbWithdraw(*entity);
    }
    before = {};
    made = {};
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

void QmNewCommand::ShowNew(const std::function<void()>& change) const {
    QmDbEntity* const entity = FindNew();
    if (!entity) return;
    CDorvaView shown(GetView());
    {
        const QmPreview preview(*entity->block);
        preview.Show(shown, *entity, [&] {
            if (change) preview.Edit(change);
            return true;
        });
    }
    // Drawn after the scope above has closed, so the preview of the block has ended by then.
    shown.DrawPreview(GetRubber());
}

/* Its shape. */

bool QmShapeCommand::Start(int32_t parameter) {
    // Counts from 1: a 2 selects the way at index 1. With 0, or a number beyond the last way, the
    // way of the previous run stays.
    if (1 <= parameter && static_cast<size_t>(parameter) <= ways.size()) way = static_cast<size_t>(parameter) - 1;
    if (!Make(kind_of_entity.type)) return false;
    Begin();
    return !done;
}

void QmShapeCommand::Begin() {
    points.clear();
    if (kind_of_entity.mode) CmdSetPromptText(window, DescribeWay());
    const auto& steps = ways[way].steps;
    // Copies the numbers up to the first 0: {101, 102, 103, 0, 0} becomes three steps.
    Follow({steps, std::find(std::begin(steps), std::end(steps), 0)});
}

std::u16string QmShapeCommand::DescribeWay() const {
    return KwTranslate(kind_of_entity.mode) + std::u16string(u"  ") + KwTranslate(ways[way].name);
}

void QmShapeCommand::Follow(std::vector<int32_t> numbers) {
    left = std::move(numbers);
    Next();
}

void QmShapeCommand::Next() {
    if (left.empty()) return Done();
    const int32_t next = left.front();
    // Removed before it is asked for, so `left` holds only what comes after the current step.
    left.erase(left.begin());
    Ask(next);
}

void QmShapeCommand::KeepPoint(const CGePoint& at) {
    points.push_back(at);
    SetBasePoint(at);
}

bool QmShapeCommand::IsTaken(const CGePoint& at) const {
    const auto taken = GetTaken();
    const double near = GetReach(least_distance);
    return std::any_of(taken.begin(), taken.end(), [&](auto& given) { return GeIsNearPoint(given, at, near); });
}

bool QmShapeCommand::ShapeBy(const QmCmdStep& asked, double value) {
    return FindNew() && FindNew()->EditFinite([&] { return (this->*asked.value)(value); });
}

bool QmShapeCommand::Shape(const QmCmdStep& asked, const CGePoint& at) {
    // A function for points comes first. Without one, a value is measured from the origin: for a
    // length, (0,0) to (3,4) gives 5. A step with neither merely needs the entity to be there.
    if (asked.shape) return FindNew() && FindNew()->EditFinite([&] { return (this->*asked.shape)(at); });
    if (!asked.value) return FindNew();
    const CGePoint& origin = GetOrigin(asked);
    return ShapeBy(asked, asked.value_kind == AskLength ? GeDistance(origin, at) : GeAngleOfLine(origin, at));
}

bool QmShapeCommand::TakeValue(const QmCmdStep& asked, double value) {
    if (!ShapeBy(asked, value)) return false;
    // No point is kept for a typed value, so the indices that `origin` uses count given points and
    // not steps.
    Next();
    return true;
}

void QmShapeCommand::OnLButtonDown(const CGePoint& at) {
    const QmCmdStep* const asked = GetStep();
    if (!FindNew() || !asked || asked->click) return QmNewCommand::OnLButtonDown(at);
    // Either refusal leaves the step standing, and the user can click again.
    if (IsTaken(at) || !Shape(*asked, at)) return;
    if (asked->shape || !asked->value) KeepPoint(at);
    Next();
}

void QmShapeCommand::Show(const QmCmdStep& asked, const CGePoint& at) {
    if (asked.click) return QmNewCommand::Show(asked, at);
    const bool is_shaped = asked.shape || asked.value;
    // The host hears of each change, and may do anything.
    if ((is_shaped && !Shape(asked, at)) || !FindNew()) return;
    for (const CGePoint& given : points) DrawCross(given);
    if (asked.move)
        QmNewCommand::Show(asked, at);
    else if (!points.empty())
        DrawLine(GetOrigin(asked), at);
    if (is_shaped) ShowNew();
}

/* The menu. */

void QmShapeCommand::ChooseWay(int32_t id) {
    // Choosing the way that is already running must not throw away the points given so far, which
    // Begin would do.
    if (IsWay(id)) return;
    const auto found = std::find_if(ways.begin(), ways.end(), [=](const QmCmdWay& known) { return known.item == id; });
    way = static_cast<size_t>(found - ways.begin());
    Begin();
}

void QmShapeCommand::ChooseValue(int32_t) { AskValue(step, kind_of_entity.title, GetStep()->question); }

std::u16string QmShapeCommand::GetItemText(const QmCmdItem& item) const {
    if (item.key) return QmNewCommand::GetItemText(item);
    for (const QmCmdWay& known : ways)
        if (known.item == item.id) return KwTranslate(known.name);
    // Neither a key nor a way is left for angle and length items. Their conditions show them only
    // while a step with an item text is being asked, so GetStep has one to offer.
    return KwTranslate(GetStep()->item);
}
