// hatch.cpp: HATCH fills what is selected with a pattern.
#include "annotation/hatch.h"
#include "commands/edit.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "database/leaving.h"

namespace {

class Hatch : public QmEditCommand {
public:
    explicit Hatch(QmWindow& window) : QmEditCommand(window, {}, {}) {}

    bool Start(int32_t given) override {
        step = 0;
        return QmEditCommand::Start(given);
    }
    void Finish() override {
        if (QmDbBlock* const space = window.GetBlock()) space->UnselectAll();
        QmEditCommand::Finish();
    }

private:
    enum Step { NothingToFill = 1 };
    /// They stay for the next run.
    HatDialogSettings settings;

    void Begin() override;
    void Fill(QmDbBlock& space, bool tells_host);
};

void Hatch::Begin() {
    const bool was_asked = step != 0;
    QmDbBlock& space = GetSpace();
    const bool has_area = space.SelectionBoundaryExtents(&GetView(), &settings.box);
    // The user sees what is selected, and ends it himself.
    if (!has_area && !was_asked) return void(step = NothingToFill);
    if (has_area && DgHatch(window.hwnd, *space.drawing, settings) && window.GetBlock() == &space)
        Fill(space, !was_asked);
    Stop();
}

/// The host hears only of those whose outlines were selected before.
void Hatch::Fill(QmDbBlock& space, bool tells_host) {
    QmDbEntity* const hatch = space.AddHatch(settings.pattern, settings.pattern_file, settings.scale, settings.angle);
    // What is selected may be open.
    if (!static_cast<QmDbHatch*>(hatch)->Follows()) return DbWithdraw(*hatch);
    if (tells_host) space.NotifyEntityAdded(hatch);
    if (window.GetBlock() == &space) space.drawing->RegenViews();
}

}  // namespace

QmCommand* CmdMakeHatch(QmWindow& window) { return new Hatch(window); }
