// hatch.cpp: HATCH fills what is selected with a pattern.
#include "annotation/hatch.h"
#include "commands/edit.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "database/leaving.h"

#include <algorithm>
#include <utility>

/// Whether something that can bound a hatch is selected, and the box around all such things in the view.
static bool GetBoundaryExtents(const QmDbBlock& block, const CDorvaView& view, CGeRect& box) {
    constexpr QmEntType bounding[] = {EntPolyline, EntCircle, EntArc, EntEllipse, EntRect};
    bool any = false, is_first = true;
    box = {};
    block.selection.ForEachEdited([&](QmDbEntity& entity) {
        if (std::find(std::begin(bounding), std::end(bounding), entity.kind) == std::end(bounding)) return;
        any = true;
        CGeRect extents;
        if (!view.GetEntityExtents(entity, extents)) return;
        if (std::exchange(is_first, false)) box = extents;
        box.AddRect(extents);
    });
    return any;
}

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
    const bool has_area = GetBoundaryExtents(space, GetView(), settings.box);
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
