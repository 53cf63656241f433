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
    QmDbEntity& entity = *FindNew();
    const bool was_seen = entity.IsSeen();
    // From the second vertex on it stays, however the run ends, and others may edit it: their steps come behind this one.
    if (!known) entity.SetHeld(GetCount() < 2);
    if (entity.IsSeen()) RecordNew();
    if (shown_in_views && (was_seen || entity.IsSeen())) entity.GetDrawing()->RegenViews(entity);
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
    // A file may have it already.
    if (FindNew()->IsInDrawing()) GetView().drawing->modified = true;
    cancelled = true;
    Stop();
}
