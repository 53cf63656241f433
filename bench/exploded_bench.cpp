// exploded_bench.cpp: ten thousand references made into the half a million entities that they show.
#include "api/arguments.h"
#include "database/block_table.h"
#include "database/file.h"
#include "foundation/lifetime.h"
#include "morvelant.h"
#include "ratio.h"

// Times DbSaveExploded, which turns references to a block into plain entities of a second drawing,
// against adding as many entities directly. Ten thousand references to a block of fifty make half
// a million.
static constexpr int References = 10'000, Entities = 50;

static void AddSymbol(void* block) {
    // Every fifth is a circle, so a block holds ten circles and forty lines.
    for (int i = 0; i < Entities; ++i)
        if (i % 5)
            qmBlockAddLine(block, i, 0, i, 10);
        else
            qmBlockAddCircle(block, i, 5, 2, 0);
}

int main() {
    qmInitialize();
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, TableBlock);
    void* const symbol = qmDrwAddBlock(drawing, u"Symbol", 0, 0);
    AddSymbol(symbol);
    // A grid of 100 by 100: reference 250 goes to x = 2500, y = 40.
    for (int i = 0; i < References; ++i) qmBlockAddBlockRef(model, symbol, i % 100 * 50, i / 100 * 20, 1, 0.1);

    void* made = nullptr;
    const auto start_over = [&] {
        // Null only the first time; later the former target goes first, and the last one is
        // deleted at the end.
        if (made) qmDeleteDrawing(made);
        made = qmCreateDrawing();
    };
    const bool fast = PrintRatio(
        "ten thousand references exploded", 3, [&] { DbSaveExploded(*AsDrawing(drawing), *AsDrawing(made)); },
        [&] {
            void* const target = qmDrwGetFirstObject(made, TableBlock);
            for (int i = 0; i < References; ++i) AddSymbol(target);
        },
        9, start_over);
    qmDeleteDrawing(made);
    qmDeleteDrawing(drawing);
    qmUninitialize(0);
    return !fast;
}
