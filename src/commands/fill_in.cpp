/*
 * Makes an entity, lets a dialog fill it in, and then asks on the screen for what the dialog has
 * left open. Settle clears the bits of what is done and follows the next fitting step, or
 * completes the command when there is none. Before each step it saves the entity's value, which a
 * right click or Enter puts back before going on.
 */
#include "commands/fill_in.h"

#include <algorithm>

bool QmFillInCommand::Start(int32_t) {
    if (!Make(kind_of_entity.type)) return false;
    Prepare();
    open = left_to_screen;
    const bool goes_on = FillIn();
    // FillIn also returns false when the dialog left nothing open; complete tells that from a
    // cancelled dialog, so this choice is remembered too.
    if (goes_on || complete) Remember(open);
    return goes_on;
}

void QmFillInCommand::OnRButtonDown(const CGePoint&) {
    ForgetTries();
    FillIn();
}

void QmFillInCommand::ForgetTries() {
    if (QmDbEntity* const entity = FindNew(); entity && settled) entity->PutValue(*settled);
}

void QmFillInCommand::Keep() {
    ForgetTries();
    Next();
}

bool QmFillInCommand::FillIn() {
    // The host hears of what is prepared, too.
    const bool answered = FindNew() && AskAll();
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
    // While the dialog was open, anything may have happened.
    if (!answered || done || !FindNew()) return Stop(), false;
    Settle(0);
    return !done;
}

void QmFillInCommand::Settle(uint32_t things) {
    open &= ~things;
    // The first step whose bits are all still open wins, so one that settles size and turn
    // together has to stand before those that settle only one of them.
    const auto next = std::find_if(steps.begin(), steps.end(), [&](const QmCmdStep& known) {
        const auto asked = static_cast<uint32_t>(known.number / StepVariant);
        return (open & asked) == asked;
    });
    if (next == steps.end()) return Complete();
    const QmDbEntity* const entity = FindNew();
    if (!entity) return Stop();
    settled = entity->TakeValue();
    points.clear();
    if (!(open & PlaceOnScreen)) KeepPoint(GetPlace());
    Follow({next->number});
}
