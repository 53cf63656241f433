// edit.cpp: ERASE, EXPLODE and JOIN, and what all commands have in common that change what is selected.
#include "commands/edit.h"

#include "commands/edit_selection.h"
#include "commands/table.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "platform/dialogs/dialog.h"

/// As hosts know it.
static constexpr int32_t Selecting = 101;

bool QmEditCommand::Start(int32_t given) {
    parameter = given;
    if (!Options->pick_first) {
        GetSpace().UnselectAll();
        ViewWndRedraw(window);
    }
    // The host may have closed the window.
    const QmDbBlock* const space = window.GetBlock();
    if (!space) return false;
    if (space->selection.CountEdited()) {
        Begin();
    } else {
        step = Selecting;
        BeginSelect();
    }
    return !done;
}

void QmEditCommand::OnRButtonDown(const CGePoint& at) {
    if (step != Selecting) return QmStepCommand::OnRButtonDown(at);
    const QmDbBlock* const space = window.GetBlock();
    space && space->selection.CountEdited() ? Begin() : Stop();
}

void QmEditCommand::Finish() {
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

namespace {

/// Over as soon as it has something to work on.
class EditAtOnce : public QmEditCommand {
public:
    using Edit = void(QmWindow& window);

    EditAtOnce(QmWindow& window, Edit* edit) : QmEditCommand(window, {}, {}), edit(edit) { wants_points = false; }

private:
    Edit* const edit;

    void Begin() override {
        edit(window);
        Stop();
    }
};

void Join(QmWindow& window) {
    constexpr double pixels = 1.5;
    if (CmdJoinSelection(*window.GetBlock(), nullptr, pixels * window.GetPixelSize())) return;
    ViewWndAsk(window, KwTranslate(u"JOIN_FAIL"), MB_ICONWARNING);
}

}  // namespace

QmCommand* CmdMakeErase(QmWindow& window) {
    return new EditAtOnce(window, [](QmWindow& of) { CmdEraseSelection(*of.GetBlock()); });
}
QmCommand* CmdMakeExplode(QmWindow& window) {
    return new EditAtOnce(window, [](QmWindow& of) { CmdExplodeSelection(*of.GetBlock()); });
}
QmCommand* CmdMakeJoin(QmWindow& window) { return new EditAtOnce(window, Join); }
