// fill_in.h: the commands that begin with a dialog. What this leaves to the screen, the user then shows there, one after
// the other:
//
//     const QmCmdStep Polygon::Steps[] = {
//         {ForOpen(PlaceOnScreen), u"PGON_CENTER", &Polygon::SetCenter},
//         {ForOpen(SizeOnScreen | TurnOnScreen), u"PGON_RADIUS", &Polygon::SetBoth},  // one click for both
//         {ForOpen(SizeOnScreen), u"PGON_RADIUS", AskLength, &Polygon::SetRadius, 0},
//         {ForOpen(TurnOnScreen), u"PGON_ANGLE", AskDirection, &Polygon::SetRotation, 0},
//     };
#pragma once

#include "commands/create.h"

/// The number of a step that settles what the dialog has left open: bits of `QmOnScreen`. Hosts know it by `number`.
constexpr int32_t ForOpen(uint32_t things, int32_t number = 1) {
    return number + StepVariant * static_cast<int32_t>(things);
}

class QmFillInCommand : public QmShapeCommand {
public:
    bool Start(int32_t) override;
    /// The dialog again, for what is still open.
    void OnRButtonDown(const CGePoint&) override;

protected:
    /// What is still to be shown on the screen; bits of `QmOnScreen`.
    uint32_t open = 0;
    /// As the dialog begins; stays for the next run.
    uint32_t left_to_screen = PlaceOnScreen | SizeOnScreen | TurnOnScreen | HeightOnScreen;

    QmFillInCommand(QmWindow& window, QmEntType type, std::span<const QmCmdStep> steps)
        : QmShapeCommand(window, {type}, steps, {}) {}

    /// The new entity is there, as it was made.
    virtual void Prepare() {}
    /// Opens the dialog, which edits the new entity and `open`. False when the user cancelled it.
    virtual bool AskAll() = 0;
    /// From where the next thing is measured. The place itself is settled.
    virtual CGePoint GetPlace() const = 0;
    /// In the first dialog of a run, the user has left these to the screen.
    virtual void Remember(uint32_t things) { left_to_screen = things; }

    /// Enter: what is asked for stays as the dialog has it.
    void Keep();
    /// Asks for what is open then, if anything.
    void Settle(uint32_t things);
    void Done() override { Settle(static_cast<uint32_t>(step / StepVariant)); }

private:
    /// Of the entity, without what the mouse has only tried.
    std::unique_ptr<QmEntValue> settled;

    void ForgetTries();
    /// False when there is nothing left to ask for.
    bool FillIn();
};
