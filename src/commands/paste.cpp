// paste.cpp: PASTE: what is on the clipboard follows the mouse to its place.
#include "commands/clipboard.h"
#include "commands/command.h"
#include "commands/preview.h"
#include "commands/recording.h"
#include "commands/table.h"

namespace {

// Start pastes the entities and shifts them under the mouse, then the one step waits for a click.
// Drop or ChooseOriginal ends it, and Finish settles whether the entities stay.
class Paste : public QmStepCommand {
public:
    explicit Paste(QmWindow& window);

    bool Start(int32_t) override;
    void Finish() override;

protected:
    // The first entity that can still be found decides for all. With none left the answer is
    // false, which is also how Start notices that the clipboard gave nothing.
    bool CanGoOn() const override {
        for (const QmEntityRef& kept : pasted)
            if (const QmDbEntity* const entity = kept.Find()) return entity->block == window.GetBlock();
        return false;
    }

private:
    enum Step { Place = 1 };
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    /// Where the corner of the pasted entities is.
    CGePoint from;
    // References instead of pointers, because entities can disappear between two steps.
    std::vector<QmEntityRef> pasted;
    // While this is false, Finish takes the entities away again, unless an undo comes next.
    bool placed = false;

    /// Without those that the host has deleted meanwhile.
    std::vector<QmDbEntity*> FindPasted() const {
        std::vector<QmDbEntity*> found;
        for (const QmEntityRef& kept : pasted)
            if (QmDbEntity* const entity = kept.Find()) found.push_back(entity);
        return found;
    }
    void MovePasted(const CGePoint& by);
    void Drop(const CGePoint& at) {
        // A click where the corner already lies does not count as placing: the step is asked
        // again.
        if (IsSame(from, at)) return Ask(Place);
        MovePasted(at - from);
        placed = true;
        Stop();
    }
    void ShowMoved(const CGePoint& cursor);
    /// Exactly where it was in its drawing.
    void ChooseOriginal(int32_t);
};

bool Paste::Start(int32_t) {
    pasted.clear();
    placed = false;
    CGePoint corner;
    for (QmDbEntity* entity : PasteFromClipboard(window, &corner)) {
        pasted.emplace_back(entity);
        // Held from here until Finish or ChooseOriginal lets go of them.
        entity->SetHeld(true);
    }
    if (!CanGoOn()) return false;
    GetSpace().selection.BuildGrips();
    POINT pixel{};
    GetCursorPos(&pixel);
    ScreenToClient(window.hwnd, &pixel);
    from = GetView().PixelToPoint(pixel);
    // With the corner at (10, 5) and the mouse at (40, 25) all move by (30, 20), so that the
    // corner lies at from. Later moves are measured from there.
    MovePasted(from - corner);
    // Moving has fired host events, so the block is checked once more.
    if (!CanGoOn()) return false;
    ViewWndRedraw(window);
    Ask(Place);
    return !done;
}

/// What has found no place goes again, as a step of its own: the user may want it back.
void Paste::Finish() {
    const std::vector<QmDbEntity*> held = FindPasted();
    pasted.clear();
    if (!held.empty()) {
        QmDbBlock& space = *held[0]->block;
        // This record comes before anything is erased, so that pasting and taking away are two
        // steps.
        CmdRecord(space, {.appeared = held});
        // An undo that follows takes back the paste itself.
        const bool stays = placed || window.next_command == IdUndo;
        for (QmDbEntity* entity : held) {
            if (!stays && !entity->IsGone()) entity->SetErased(true);
            entity->SetHeld(false);
        }
        if (!stays) CmdRecord(space, {.vanished = held});
        if (!space.IsGone()) space.UnselectAll();
    }
    ViewWndRedraw(window);
    ViewWndSetFocus(window);
}

/// How it comes to its place is no step of its own.
void Paste::MovePasted(const CGePoint& by) {
    const std::vector<QmDbEntity*> held = FindPasted();
    // The host hears only of entities for which EditFinite answers true.
    for (QmDbEntity* entity : held)
        if (!entity->IsGone() && entity->EditFinite([&] { entity->Move(by); }))
            HostEvents.EntMove.Fire(entity, by.x, by.y, 0);
    if (!held.empty()) held[0]->GetDrawing()->RegenViews(held);
}

void Paste::ShowMoved(const CGePoint& cursor) {
    const CGePoint by = cursor - from;
    DrawLine(from, cursor);
    DrawCross(from);
    CDorvaView shown(GetView());
    {
        // The braces end the preview before DrawDrag, and with it the quiet for host events.
        const QmPreview preview(GetSpace());
        for (QmDbEntity* entity : FindPasted())
            preview.Show(shown, *entity, [&] {
                preview.Edit([&] { entity->Move(by); });
                if (preview.tells_host) HostEvents.EntMove.FireAnyway(entity, by.x, by.y, 1);
                return true;
            });
    }
    shown.DrawDrag(GetRubber());
}

void Paste::ChooseOriginal(int32_t) {
    for (QmDbEntity* entity : FindPasted()) {
        if (!entity->IsGone()) entity->SetErased(true);
        entity->SetHeld(false);
    }
    // No corner is wanted, as these are not moved. They join the list so that Finish records them
    // too.
    for (QmDbEntity* entity : PasteFromClipboard(window, nullptr)) pasted.emplace_back(entity);
    placed = true;
    Stop();
}

const QmCmdStep Paste::Steps[] = {{Place, u"PASTE_PT0", &Paste::Drop, &Paste::ShowMoved}};

const QmCmdItem Paste::Menu[] = {
    ExitItem(3), {4, u"PASTE_MENU_BYPLACE", &Paste::ChooseOriginal}, Separator, InputItem(1), Separator, OpenSnapItems,
};

Paste::Paste(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakePaste(QmWindow& window) { return new Paste(window); }
