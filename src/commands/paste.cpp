// paste.cpp: PASTE: what is on the clipboard follows the mouse to its place.
#include "commands/clipboard.h"
#include "commands/command.h"
#include "commands/table.h"
#include "foundation/options.h"
#include "foundation/temporary.h"

#include <utility>

namespace {

class Paste : public QmStepCommand {
public:
    explicit Paste(QmWindow& window);

    bool Start(int32_t) override;
    /// What has found no place goes again.
    void Finish() override;

private:
    enum Step { Place = 1 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    /// Where the corner of the pasted entities is.
    CGePoint from;
    std::vector<QmEntityRef> pasted;
    bool had_grips = false;

    void KeepPasted() {
        for (QmDbEntity* entity : GetSpace().selection.GetMembers()) pasted.emplace_back(entity);
    }
    /// Undoing takes all of the paste back: how it came to its place is no step of its own.
    void MovePasted(const CGePoint& by) {
        QmDbBlock& space = GetSpace();
        const KwTemporary records(space.undo.open, false), unselects(Options->unselect_after, false);
        space.MoveSelection(by, false, false);
    }
    void End() {
        pasted.clear();
        if (QmDbBlock* const space = window.GetBlock()) space->UnselectAll();
        Stop();
    }
    void Drop(const CGePoint& at) {
        if (IsSame(from, at)) return Ask(Place);
        MovePasted(at - from);
        End();
    }
    void ShowMoved(const CGePoint& cursor) {
        DrawLine(from, cursor);
        DrawCross(from);
        GetSpace().MoveDragPreview(cursor - from, GetRubber(), GetView());
    }
    /// Exactly where it was in its drawing.
    void ChooseOriginal(int32_t) {
        GetSpace().Undo();
        pasted.clear();
        if (window.GetBlock()) PasteFromClipboard(window, nullptr);
        End();
    }
};

bool Paste::Start(int32_t) {
    had_grips = Options->grips;
    pasted.clear();
    CGePoint corner;
    if (!PasteFromClipboard(window, &corner)) return false;
    KeepPasted();
    POINT pixel{};
    GetCursorPos(&pixel);
    ScreenToClient(window.hwnd, &pixel);
    from = GetView().PixelToPoint(pixel);
    MovePasted(from - corner);
    if (!window.GetBlock()) return false;
    Options->grips = false;
    ViewWndRedraw(window);
    Ask(Place);
    return !done;
}

void Paste::Finish() {
    Options->grips = had_grips;
    QmDbBlock* space = nullptr;
    for (const QmEntityRef& kept : std::exchange(pasted, {})) {
        QmDbEntity* const entity = kept.Find();
        if (!entity) continue;
        if (!space) (space = entity->block)->UnselectAll();
        space->selection.AddRemove(entity, true);
    }
    if (space) space->EraseSelection();
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

const QmCmdStep Paste::Steps[] = {{Place, u"PASTE_PT0", &Paste::Drop, &Paste::ShowMoved}};

const QmCmdItem Paste::Menu[] = {
    ExitItem(3), {4, u"PASTE_MENU_BYPLACE", &Paste::ChooseOriginal}, Separator, InputItem(1), Separator, OpenSnapItems,
};

Paste::Paste(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakePaste(QmWindow& window) { return new Paste(window); }
