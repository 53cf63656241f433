// aids_bench.cpp: what the cursor catches, and what a window selects, among half a million lines.
#include "api/arguments.h"
#include "database/view.h"
#include "morvelant.h"
#include "ratio.h"

#include <random>

namespace {

/// Eight lines under the cursor at (500, 500), the others all over a site of 1000 x 1000, but not there.
struct Plan {
    // The order of the members matters: model is looked up in drawing, and view in model, so each
    // has to be declared after the one it needs.
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();

    // Counts down to 8 with scattered lines and leaves the last eight to AddNear. From 500 the
    // loop adds 492 lines, and turns 400, 350 and so on to 50 add the eight near ones, 500 in all.
    // From 500,000 the same eight turns occur, since larger multiples of 50 are passed by, so both
    // sites offer the cursor the same lines.
    explicit Plan(int count) {
        std::mt19937 random(1);
        std::uniform_real_distribution<double> place(0, 1000), length(0, 5);
        while (count > 8) {
            const double x = place(random), y = place(random);
            // A rejected place leaves count as it is, so the total stays exact. Lines grow by at
            // most 5 in x and y, so one that starts at 480 still ends well before the cursor.
            if (std::fabs(x - 500) < 20 && std::fabs(y - 500) < 20) continue;
            qmBlockAddLine(&model, x, y, x + length(random), y + length(random));
            if (--count % 50 == 0 && count < 450) AddNear(count);
        }
        model.drawing->RegenViews();
    }
    ~Plan() { qmDeleteDrawing(drawing); }

    // Turn 300 gives 300 % 7 = 6 and 300 % 5 = 0: a line from (499, 500.6) to (510, 505).
    void AddNear(int turn) { qmBlockAddLine(&model, 499, 500 + turn % 7 * 0.1, 510 + turn % 5, 505); }

    // Moves the cursor by 0.1 in a thousand steps, so it stays among the near lines. The sum ends
    // in a volatile in main, which keeps the loop from being optimised away.
    double Snap() {
        double sum = 0;
        for (int i = 0; i < 1000; ++i) {
            CGePoint point(500 + i * 0.0001, 500.2);
            view.FindSnap(point, 1, SnapEnd | SnapMid | SnapIntersection, nullptr);
            sum += point.x;
        }
        return sum;
    }
    /// Reads each box once.
    double ReadBoxes() const {
        double sum = 0;
        view.list.ForEachGroup([&](const CDispGroup& group) { sum += group.extents.xmin + group.extents.ymax; });
        return sum;
    }
};

}  // namespace

int main() {
    qmInitialize();
    Plan large(500'000), small(500);
    volatile double result = 0;
    bool fast = PrintRatio(
        "1,000 snaps among 500,000 lines; among 500", 1.5, [&] { result = large.Snap(); },
        [&] { result = small.Snap(); }, 51);

    // About a hundred.
    const CGeRect window(100, 100, 116, 116);
    // Half a line per square unit makes about 128 starts in a window of 16 x 16. The last function
    // clears the selection that SelectPicked leaves behind. With &= this is measured even if the
    // snaps were too slow.
    fast &= PrintRatio(
        "100 of 500,000 lines selected by a window", 1.5,
        [&] { large.model.SelectPicked(large.view.PickInWindow(window, false, false), false); },
        [&] { result = large.ReadBoxes(); }, 21, [&] { large.model.UnselectAll(); });
    std::printf("%zu lines in that window\n", large.view.PickInWindow(window, false, false).size());
    return !fast;
}
