#include "commands/grow.h"

#include "commands/prompt.h"
#include "database/drawing.h"

bool QmGrowCommand::Start(int32_t parameter) {
    cancelled = false;
    known = 0;
    if (parameter != 1) {
        if (!Make(type)) return false;
        Prepare();
        Ask(First);
        return true;
    }
    QmDbEntity* const old = FindOld();
    if (!old || old->block != window.GetBlock() || old->IsErased()) return false;
    GoOnWith(*old);
    known = GetCount();
    if (!known) return false;
    GoOnFromEnd();
    AskNext();
    return true;
}

void QmGrowCommand::Finish() {
    complete = !cancelled && made.Find() && GetCount() > 1;
    QmNewCommand::Finish();
}

void QmGrowCommand::GoOnFromEnd() {
    GoOnFrom(GetEnd(), GetCount() > 1 ? GetEndDirection() : GetView().last_direction);
    SetBasePoint(GetEnd());
}

void QmGrowCommand::ShowChange() {
    // With one vertex there is nothing to be seen, and giving up costs nothing.
    if (shown_in_views && GetCount() > 1) GetView().drawing->RegenViews(*FindNew());
    ViewWndRedraw(window);
}

void QmGrowCommand::TakePoint(const CGePoint& at) {
    // A second click on the same place.
    if (GetCount() && GetEnd() == at) return;
    Add(at);
    if (!HasEnd()) return Stop();
    GoOnFromEnd();
    ShowChange();
    AskNext();
}

void QmGrowCommand::ChooseUndo(int32_t) {
    // Only what this run has added.
    if (GetCount() <= known || !DeleteLast() || !HasEnd()) return;
    GoOnFromEnd();
    ShowChange();
}

void QmGrowCommand::ChooseCancel(int32_t) {
    CmdSetPrompt(window, u"CANCEL_COMMAND");
    cancelled = true;
    Stop();
}
