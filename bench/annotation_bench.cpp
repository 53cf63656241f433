// annotation_bench.cpp: showing 10,000 dimensions, against their lines, arrows and texts as entities of their own.
#include "ratio.h"

#include "annotation/create.h"
#include "database/view.h"
#include "foundation/engine.h"

#include "morvelant.h"

int main() {
    qmInitialize();
    void *const drawing = qmCreateDrawing(), *const parts = qmCreateDrawing();
    void *const model = qmDrwGetFirstObject(drawing, 5), *const plain = qmDrwGetFirstObject(parts, 5);
    for (int i = 0; i < 10'000; ++i) {
        // A grid of 100 in a row: i = 1234 gives x = 34 * 50 = 1700, y = 12 * 20 = 240 and size =
        // 34. The size stays below 40, so neighbours 50 apart do not overlap.
        const double x = i % 100 * 50, y = i / 100 * 20, size = 30 + i % 10;
        qmBlockAddDimHor(model, x, y, x + size, y, y + 10, nullptr);
        // The line stops 2.5 short of both ends, where the bodies of the arrows begin.
        qmBlockAddLine(plain, x + 2.5, y + 10, x + size - 2.5, y + 10);
        for (const double at : {x, x + size}) {
            qmBlockAddLine(plain, at, y + 0.6, at, y + 11.2);
            // Both tips point outwards, so the body lies to the right of the left tip and to the
            // left of the right one. Comparing doubles for equality works because at is a plain
            // copy of x.
            const double body = at == x ? 2.5 : -2.5;
            void* const arrow = qmBlockAddPolyline(plain, 0, 1, 1);
            qmPlineAddVer(arrow, nullptr, at, y + 10);
            qmPlineAddVer(arrow, nullptr, at + body, y + 10.4);
            qmPlineAddVer(arrow, nullptr, at + body, y + 9.6);
        }
        qmBlockAddText2(plain, u"30,0", x + size / 2, y + 10.6, 1, 2.5, 1, 0, 0);
    }
    // Both drawings are complete by now, so only the regeneration is compared, not the adding.
    const bool fast = PrintRatio(
        "regenerating 10,000 dimensions", 3, [&] { qmDrwRegenViews(drawing, nullptr); },
        [&] { qmDrwRegenViews(parts, nullptr); });
    qmDeleteDrawing(drawing);
    qmDeleteDrawing(parts);
    qmUninitialize(0);
    return !fast;
}
