// references_bench.cpp: fifty thousand references to symbols, against the same lines without any block.
#include "api/arguments.h"
#include "database/block_table.h"
#include "database/view.h"
#include "morvelant.h"
#include "platform/graphics/device.h"
#include "ratio.h"

#include <memory>
#include <vector>

// Times 50,000 references to a block of 100 lines against a second drawing whose display list gets
// the same 5,000,000 lines directly. The steps build on each other: the first comparison fills the
// display lists of both views, the second paints them, and the third times binding the references
// against looking up their blocks by id.
static constexpr int References = 50'000, Entities = 100, Width = 1920, Height = 1080;

// The members are initialised in the order they stand in, and model, view and dc each use one
// declared before them.
struct Plan {
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    std::shared_ptr<Surface> surface = CreateSurface(Width, Height);
    HDC dc = CreateSurfaceDC(surface, {}, Region(RECT{0, 0, Width, Height}));

    ~Plan() {
        DeleteDC(dc);
        qmDeleteDrawing(drawing);
    }
    // 250 columns and 200 rows share the picture, 7.68 by 5.4 apart: i = 1,003 is column 3, row 4,
    // at (23.04, 21.6).
    static CGePoint GetPlace(int i) { return {i % 250 * (Width / 250.0), i / 250 * (Height / 200.0)}; }
    void Paint() {
        CDispDrawParams request;
        request.dc = dc;
        request.pixels = {0, 0, Width - 1, Height - 1};
        request.units_per_pixel = 1;
        request.center = {Width / 2, Height / 2};
        view.list.Draw(request);
    }
};

// For i = 37 the line goes from (3.5, 1.5) to (5.5, 6.5). The 100 lines stay within 7 by 7.5.
static CGeLine GetLine(int i) { return {i % 10 * 0.5, i / 10 * 0.5, 7 - i / 10 * 0.5, 3 + i % 10 * 0.5}; }

int main() {
    qmInitialize();
    Plan symbols, plain;
    void* const symbol = qmDrwAddBlock(symbols.drawing, u"Symbol", 0, 0);
    for (int i = 0; i < Entities; ++i) {
        const CGeLine line = GetLine(i);
        qmBlockAddLine(symbol, line.start.x, line.start.y, line.end.x, line.end.y);
    }
    for (int i = 0; i < References; ++i) {
        const CGePoint at = Plan::GetPlace(i);
        qmBlockAddBlockRef(&symbols.model, symbol, at.x, at.y, 1, 0);
    }
    // The one entity of the plain drawing; it stands as the owner of every line that add_lines
    // puts into the list.
    QmDbEntity* const owner = AsEntity(qmBlockAddLine(&plain.model, 0, 0, 1, 1));
    const auto add_lines = [&] {
        CDispList& list = plain.view.list;
        list.Clear();
        for (int i = 0; i < References; ++i) {
            const CGePoint at = Plan::GetPlace(i);
            for (int k = 0; k < Entities; ++k) {
                const CGeLine line = GetLine(k);
                list.BeginGroup(owner);
                list.AddLine(owner, at + line.start, at + line.end, false);
                list.EndGroup();
            }
        }
    };
    bool fast = PrintRatio(
        "fifty thousand references, regenerated", 1.5, [&] { symbols.view.RegenAll(); }, add_lines, 3);
    fast &= PrintRatio(
        "and painted", 1.5, [&] { symbols.Paint(); }, [&] { plain.Paint(); }, 3);

    // Collected before the timing, so that the floor pays for the lookups alone.
    std::vector<uint64_t> ids;
    for (const QmDbEntity* entity = symbols.model.GetFirst(); entity; entity = entity->GetNext())
        ids.push_back(entity->GetReferencedBlock()->id);
    uint64_t sum = 0;
    fast &= PrintRatio(
        "and bound to their blocks", 10, [&] { symbols.model.drawing->ResolveBlockRefs(); },
        [&] {
            for (const uint64_t id : ids) sum += symbols.model.drawing->blocks->FindRecord(id)->id;
        });
    // Using sum here keeps the lookups from being optimised away.
    return !fast || sum == 0;
}
