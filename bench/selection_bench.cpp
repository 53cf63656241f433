// selection_bench.cpp: many of a hundred thousand lines, selected, moved, put back, shown as they would be, and joined.
#include "api/arguments.h"
#include "commands/edit_selection.h"
#include "database/view.h"
#include "entities/line.h"
#include "morvelant.h"
#include "ratio.h"

#include <vector>

namespace {

// Times edits of a large selection against the same work done line by line. Drawing holds 100,000
// lines and keeps every second one; main moves those through the library and takes the move back,
// both against MovePoints. MeasurePreview shows the dragged lines, against regenerating and
// painting them alone, and MeasureJoin links shuffled pieces, against building the finished
// polyline. The undo comparison needs the steps that the moves before it left behind.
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
        model.drawing->RegenViews();
        // Switched on after the lines were made, so that making them is not recorded.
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
        for (QmDbLine* line : edited) model.drawing->RegenViews(*line);
    }
};

/// What a mouse move shows while the user moves a tenth of them, against making and painting the same picture alone.
bool MeasurePreview() {
    constexpr int width = 800, height = 600;
    Drawing drawing;
    QmDbBlock& model = drawing.model;
    // Every fifth of the 50,000 edited lines, which makes 10,000.
    for (size_t i = 0; i < drawing.edited.size(); i += 5) model.selection.AddRemove(drawing.edited[i], true);
    QmDbView& view = *model.drawing->views->GetActive();
    view.SetPixelSize(width, height);
    view.ZoomExtents(false);

    const HDC screen = GetDC(nullptr), dc = CreateCompatibleDC(screen);
    // The bitmap is made from the screen's context, since a new memory context holds a monochrome
    // bitmap and would give another one. The bitmap that was selected before is kept for the end.
    const HGDIOBJ before = SelectObject(dc, CreateCompatibleBitmap(screen, width, height));
    const auto show = [&] { CmdMoveDragPreview(model, {50, 50}, dc, view); };
    const auto floor = [&] {
        CDorvaView shown(view);
        for (QmDbEntity* line : model.selection.GetMembers()) {
            shown.list.BeginGroup(line);
            line->Regen(shown, nullptr, true);
            shown.list.EndGroup();
        }
        shown.DrawDrag(dc);
    };
    const bool fast = PrintRatio("10,000 of 100,000 lines, shown elsewhere", 3, show, floor);
    // SelectObject puts the first bitmap back and returns ours, which can be deleted once no
    // context holds it.
    DeleteObject(SelectObject(dc, before));
    DeleteDC(dc);
    ReleaseDC(nullptr, screen);
    return fast;
}

/// Contour lines in pieces, in any order, against one polyline of the same points and as many lines less.
bool MeasureJoin() {
    constexpr int pieces = 10'000;
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    std::vector<QmDbEntity*> lines;
    const auto get_point = [](int i) { return CGePoint(4e6 + i * 0.7, 5e6 + i % 97); };
    // Runs before each join and each floor, since both use up the separate lines.
    const auto draw = [&] {
        model.ClearEntities();
        lines.clear();
        // Shares no factor with 10,000, so each piece comes up exactly once but out of order: 0,
        // 7919, 5838, 3757 and so on.
        constexpr int step = 7'919;
        for (int i = 0; i < pieces; ++i) {
            const int at = i * step % pieces;
            lines.push_back(model.AddLine(get_point(at), get_point(at + 1)));
            model.selection.AddRemove(lines.back(), true);
        }
    };
    const auto join = [&] { qmBlockSelJoin(&model, 1e-6); };
    const auto floor = [&] {
        void* const line = qmBlockAddPolyline(&model, 0, 0, 0);
        // A chain of 10,000 pieces has 10,001 points, hence the <=.
        for (int i = 0; i <= pieces; ++i) qmPlineAddVer(line, nullptr, get_point(i).x, get_point(i).y);
        for (QmDbEntity* piece : lines) piece->SetErased(true);
        model.UnselectAll();
        model.drawing->RegenViews();
    };
    const bool fast = PrintRatio("10,000 pieces, joined", 5, join, floor, 9, draw);
    qmDeleteDrawing(drawing);
    return fast;
}

}  // namespace

int main() {
    qmInitialize();
    Drawing drawing;
    QmDbBlock& model = drawing.model;
    const auto floor = [&] { drawing.MovePoints(); };
    const auto move = [&] { qmBlockSelMove(&model, 0.1, 0, 0, 0); };

    bool fast = PrintRatio("50,000 of 100,000 lines, moved", 5, move, floor, 9, [&] { drawing.Select(); });
    // Redo runs uncounted before each Undo, so that the move taken back is there again.
    fast &= PrintRatio(
        "and put back", 5, [&] { model.Undo(); }, floor, 9, [&] { model.Redo(); });
    fast &= MeasurePreview();
    fast &= MeasureJoin();
    return !fast;
}
