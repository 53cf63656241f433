// properties_bench.cpp: the property window with a hundred thousand entities selected: how long its values take, and a new
// one for all of them.
#include "api/arguments.h"
#include "database/view.h"
#include "morvelant.h"
#include "properties/rows.h"
#include "ratio.h"

#include <vector>

namespace {

// Measures the rows of the property window over a selection of 100,000 lines. Refresh lists the
// rows of a kind and then fetches their values in one call; main times it for all kinds and for
// lines, against reading one property of each line. Last it times setting a value on the whole
// selection against setting it line by line.
constexpr int Count = 100'000;

/// What the window does when the view was moved.
void Refresh(QmDbView& view, int32_t kind) {
    QmSelRows rows(view);
    rows.Choose(kind);
    std::vector<int32_t> ids;
    QmPropDesc row;
    for (int i = 0; rows.GetSelPropDesc(i, row); ++i) ids.push_back(row.id);
    rows.GetSelPropValues(ids);
}

}  // namespace

int main() {
    qmInitialize();
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    std::vector<void*> lines;
    for (int i = 0; i < Count; ++i)
        lines.push_back(qmBlockAddLine(&model, i % 1000 * 10, i / 1000 * 10, i % 1000 * 10 + 8, i / 1000 * 10 + 5));
    QmDbView& view = *model.drawing->views->GetActive();
    model.drawing->RegenViews();
    model.SelectAll();

    const auto read = [&] {
        int64_t sum = 0;
        for (void* const line : lines) sum += qmPropGetInt(line, 3002);
        return sum;
    };
    bool fast = PrintRatio(
        "all values of 100,000 lines, read for all kinds", 3, [&] { Refresh(view, QmSelRows::AllKinds); }, read);
    fast &= PrintRatio(
        "and for lines", 3, [&] { Refresh(view, EntLine); }, read);

    const auto apply = [&] { QmSelRows(view).PropSetSelValue(3015, u"2"); };
    // Two loops, so that the values are set first and each line is then regenerated once.
    const auto floor = [&] {
        for (void* const line : lines) qmPropPutFloat(line, 3015, 2);
        for (void* const line : lines) qmDrwRegenViews(drawing, line);
    };
    fast &= PrintRatio("a value for all of them, each shown anew once", 1.5, apply, floor);
    qmDeleteDrawing(drawing);
    return !fast;
}
