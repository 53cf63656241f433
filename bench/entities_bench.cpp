// entities_bench.cpp: a million circles and arcs, made, shown, stored and changed.
#include "api/arguments.h"
#include "database/view.h"
#include "display/curves.h"
#include "entities/arc.h"
#include "entities/circle.h"
#include "foundation/stream.h"
#include "morvelant.h"
#include "ratio.h"

#include <memory>
#include <vector>

namespace {

// Times five kinds of work on a drawing that Fill has filled, each against a yardstick of bare
// memory traffic. The first builds and deletes a drawing of its own in each run; the others share
// one, which is regenerated, given new radii, saved to a buffer and loaded from it. Loading reads
// what saving left there, so that order has to stay. Each result is joined into one flag, and main
// returns 0 only if all of them held.
constexpr int Count = 1'000'000;

/// Every second one is an arc.
void Fill(void* block, int count) {
    for (int i = 0; i < count; ++i) {
        // Integer arithmetic makes a grid of 1,000 columns: number 12,345 lands at x = 3450, y =
        // 120. With radius 4 and a step of 10, neighbours don't touch.
        const double x = i % 1000 * 10, y = i / 1000 * 10;
        i % 2 ? qmBlockAddArc(block, x, y, 4, 1, 2) : qmBlockAddCircle(block, x, y, 4, 0);
    }
}

struct Drawing {
    // Members are initialized in this order, and the block is looked up through the handle, so the
    // handle has to come first.
    void* const handle = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(handle, TableBlock));
    ~Drawing() { qmDeleteDrawing(handle); }
};

/// Takes memory as the objects do, and fills it.
template <size_t... sizes>
void Allocate(int count) {
    std::vector<std::unique_ptr<char[]>> blocks;
    blocks.reserve(static_cast<size_t>(count) * sizeof...(sizes));
    // The fold makes one block for each size in every round and writes all its bytes. They are
    // freed on return, so that time counts too.
    for (int i = 0; i < count; ++i) (std::fill_n(blocks.emplace_back(new char[sizes]).get(), sizes, 1), ...);
}

}  // namespace

int main() {
    qmInitialize();
    bool fast = PrintRatio(
        "a million circles and arcs, added and deleted", 3,
        [] {
            Drawing drawing;
            Fill(&drawing.model, Count);
        },
        [] { Allocate<sizeof(QmDbArc)>(Count); }, 5);

    Drawing drawing;
    Fill(&drawing.model, Count);
    QmDbView& view = *drawing.model.drawing->views->GetFirst();
    fast &= PrintRatio(
        "the same, shown", 4, [&] { view.RegenAll(); }, [] { Allocate<sizeof(CDispGroup) + sizeof(CDispArc)>(Count); },
        5);

    std::vector<QmDbCircle*> circles;
    for (QmDbEntity* entity = drawing.model.GetFirst(); entity; entity = entity->GetNext())
        if (entity->kind == EntCircle) circles.push_back(static_cast<QmDbCircle*>(entity));
    double radius = 4;
    fast &= PrintRatio(
        "half a million radii, set while no host listens", 3,
        [&] {
            // Grows in each run of either side, so that no run sets a radius that is already
            // there.
            radius += 0.1;
            for (QmDbCircle* circle : circles) circle->SetRadius(radius);
        },
        [&] {
            radius += 0.1;
            for (QmDbCircle* circle : circles) const_cast<CGeCircle&>(circle->GetValue()).radius = radius;
        });

    std::vector<char> records(200 * Count), copy(records.size());
    CKwStream stream;
    stream.OpenMemory(records.data(), records.size());
    const auto save = [&] {
        stream.OpenMemory(records.data(), records.size());
        for (QmDbEntity* entity = drawing.model.GetFirst(); entity; entity = entity->GetNext())
            entity->SaveBase(stream);
    };
    save();
    // The save above has run once just to learn how many bytes the yardstick has to copy.
    const size_t size = stream.GetBytesMoved();
    const auto copy_by_eight = [&] {
        // The last step may pass the size by up to seven bytes, which the larger buffers have room
        // for.
        for (size_t i = 0; i < size; i += 8) {
            std::copy_n(&records[i], 8, &copy[i]);
            asm volatile("" ::: "memory");
        }
    };
    fast &= PrintRatio("the records of a million, written to memory", 4, save, copy_by_eight, 5);
    fast &= PrintRatio(
        "and read again", 4,
        [&] {
            stream.OpenMemory(records.data(), records.size());
            for (QmDbEntity* entity = drawing.model.GetFirst(); entity; entity = entity->GetNext())
                entity->LoadBase(stream);
        },
        copy_by_eight, 5);
    return !fast;
}
