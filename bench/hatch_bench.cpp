// hatch_bench.cpp: hatches with long boundaries and many strokes.
#include "annotation/hatch_fill.h"
#include "api/arguments.h"
#include "commands/edit_selection.h"
#include "database/drawing.h"
#include "ratio.h"

#include "morvelant.h"

#include <cmath>

/// A ragged outline of 32,000 points under 5,000 lines, against sorting all places where they meet.
static bool Fill() {
    constexpr int count = 32000, lines = 5000;
    QmHatchLoops loops;
    for (int i = 0; i < count; ++i) {
        const double angle = i * TwoPi / count, radius = lines / 2.0 * (0.9 + 0.1 * std::sin(i * 0.1));
        loops.points.push_back(GePolarPoint({}, angle, radius));
    }
    loops.sizes = {count};
    std::vector<CGeLine> strokes;
    const auto fill = [&] {
        strokes.clear();
        HatFillWithLine(loops, {.dy = 1}, 1, 0, strokes);
    };
    fill();
    std::vector<std::pair<double, double>> all, sorted;
    for (const CGeLine& stroke : strokes)
        for (const CGePoint& p : {stroke.start, stroke.end}) all.push_back({std::round(p.y), p.x});
    for (size_t i = all.size(); i-- > 1;) std::swap(all[i], all[i * 7919 % (i + 1)]);
    return PrintRatio("32,000 points under 5,000 lines", 3, fill, [&] {
        sorted = all;
        std::sort(sorted.begin(), sorted.end());
    });
}

/// A square of that size, with a thousand strokes to a hundred units; answers its view.
static void* Draw(double size) {
    void* const drawing = qmCreateDrawing();
    void* const hatch = qmBlockAddHatch(qmDrwGetFirstObject(drawing, 5), nullptr, nullptr, 1, 0);
    qmHatchBoundStart(hatch);
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}}) qmHatchBoundPoint(hatch, x * size, y * size);
    qmHatchBoundEndLoop(hatch);
    qmHatchBoundEnd(hatch);
    qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,1,0.5,-0.5", 1, 0);
    qmDrwRegenViews(drawing, nullptr);
    return qmDrwGetFirstObject(drawing, 7);
}

/// Of a million strokes a thousandth is in sight.
static bool Paint() {
    void *const large = Draw(1000), *const small = Draw(60);
    std::vector<uint8_t> raster(54 + 3 * 500 * 500);
    const auto paint = [&](void* view) { qmViewRasterizeMem(view, raster.data(), 10, 10, 41, 41, 16); };
    return PrintRatio(
        "a corner of a million strokes", 1.5, [&] { paint(large); }, [&] { paint(small); }, 51);
}

/// Circles with a hatch each, which are selected; answers their block.
static QmDbBlock& AddHatched(int count) {
    void* const model = qmDrwGetFirstObject(qmCreateDrawing(), 5);
    std::vector<void*> circles;
    for (int i = 0; i < count; ++i) {
        circles.push_back(qmBlockAddCircle(model, i % 100 * 10, i / 100 * 10, 4, 0));
        qmBlockSelectEnt(model, circles.back(), 1);
        qmBlockAddHatch(model, nullptr, u"45,0,0,0,1", 1, 0);
        qmBlockUnselect(model);
    }
    for (void* const circle : circles) qmBlockSelectEnt(model, circle, 1);
    return *AsBlock(model);
}

/// Four times as many take a little more than four times as long.
static bool Edit() {
    QmDbBlock *many = nullptr, *few = nullptr;
    const auto edit = [](QmDbBlock& block) {
        CmdMoveSelection(block, {1, 0}, false, false);
        block.Undo();
        for (QmDbEntity* entity = block.GetFirst(); entity; entity = entity->GetNext())
            if (entity->kind == EntCircle) block.SelectEntity(entity, true);
        CmdEraseSelection(block, {});
        block.Undo();
    };
    return PrintRatio(
        "16,000 hatched shapes moved, erased, undone; 4,000", 5, [&] { edit(*many); }, [&] { edit(*few); }, 5,
        [&] {
            for (QmDbBlock* const block : {many, few})
                if (block) qmDeleteDrawing(block->drawing);
            many = &AddHatched(16'000);
            few = &AddHatched(4'000);
        });
}

int main() {
    qmInitialize();
    bool good = Fill();
    good &= Paint();
    good &= Edit();
    return !good;
}
