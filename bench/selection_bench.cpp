// selection_bench.cpp: half of a hundred thousand lines, selected, moved, and put back.
#include "api/arguments.h"
#include "database/view.h"
#include "entities/line.h"
#include "morvelant.h"
#include "ratio.h"

#include <vector>

namespace {

constexpr int Count = 100'000;

/// Every second one is edited.
struct Drawing {
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    std::vector<QmDbLine*> edited;

    Drawing() {
        for (int i = 0; i < Count; ++i) {
            const double x = i % 1000 * 10, y = i / 1000 * 10;
            auto* line = static_cast<QmDbLine*>(model.AddLine({x, y}, {x + 8, y + 5}));
            if (i % 2) edited.push_back(line);
        }
        model.drawing->RegenViews(nullptr);
        model.recording_undo = true;
    }
    ~Drawing() { qmDeleteDrawing(handle); }

    void Select() {
        for (QmDbLine* line : edited) model.selection.AddRemove(line, true);
    }
    /// Every point read and written, and the lines shown anew.
    void MovePoints() {
        for (QmDbLine* line : edited) {
            CGeLine points = line->GetValue();
            points.Move(0.1, 0);
            line->SetValue({points});
        }
        for (QmDbLine* line : edited) model.drawing->RegenViews(line);
    }
};

}  // namespace

int main() {
    qmInitialize();
    Drawing drawing;
    QmDbBlock& model = drawing.model;
    const auto floor = [&] { drawing.MovePoints(); };
    const auto move = [&] { qmBlockSelMove(&model, 0.1, 0, 0, 0); };

    bool fast = PrintRatio("50,000 of 100,000 lines, moved", 5, move, floor, 9, [&] { drawing.Select(); });
    fast &= PrintRatio(
        "and put back", 5, [&] { model.Undo(); }, floor, 9, [&] { model.Redo(); });
    return !fast;
}
