// pick.h: what commands have in common that change entities which the user picks one by one.
#pragma once

#include "commands/command.h"
#include "commands/prompt.h"

/// While it picks, the cursor is a box that nothing attracts.
class QmPickCommand : public QmStepCommand {
public:
    /// Points are only clicked.
    bool OnText(std::u16string_view) override { return false; }
    void Finish() override;

protected:
    /// What the next steps are about.
    QmEntityRef picked;

    using QmStepCommand::QmStepCommand;

    /// Null when it has been erased meanwhile, or the window shows another block by now.
    QmDbEntity* FindPicked() const;

    /// Nothing is selected then.
    void BeginPicking();
    void EndPicking() { hides_crosshair = hides_snaps = false; }
    void ShowPickbox(const CGePoint& cursor) { DrawPickbox(cursor); }

    /// Without grips.
    void Select(QmDbEntity* entity, bool on = true);
    /// Makes anew what views show of these entities.
    void Show(const std::vector<QmDbEntity*>& changed);

private:
    /// Where something was picked. The window may show another block by now.
    void* space = nullptr;

    void Unselect() const;
};
