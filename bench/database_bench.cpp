// database_bench.cpp: a million lines added, walked, read, sorted and found through the functions that hosts call.
#include "api/arguments.h"
#include "entities/line.h"
#include "foundation/text.h"
#include "ratio.h"

#include "morvelant.h"

#include <random>
#include <unordered_map>
#include <vector>

namespace {

// The labels below state figures that follow from these two, such as the 200,000 to sort, so they
// have to change together.
constexpr int Batch = 100000, Batches = 10;

using Reader = double (*)(const QmDbLine&);
/// What reading a property cannot do without: a call that a table chooses.
const Reader Readers[] = {
    [](const QmDbLine& line) { return line.GetValue().start.x; },
    [](const QmDbLine& line) { return line.GetValue().start.y; },
    [](const QmDbLine& line) { return line.GetValue().start_z; },
    [](const QmDbLine& line) { return line.GetValue().end.x; },
    [](const QmDbLine& line) { return line.GetValue().end.y; },
};

// Results are stored here because the compiler may not drop a volatile write, nor the loop that
// leads to it.
volatile double Sink;

}  // namespace

int main() {
    qmInitialize();
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    bool fast = true;

    // One warm-up and nine rounds make the million.
    std::vector<void*> objects;
    // Room for the million pointers is made beforehand, so that the yardstick measures allocations
    // and not the growth of this vector.
    objects.reserve(Batch * Batches);
    fast &= PrintRatio(
        "adding lines / allocating their memory", 5,
        [&] {
            for (int i = 0; i < Batch; ++i) qmBlockAddLine(model, i, 0, i, 10);
        },
        [&] {
            // The parentheses set the bytes to zero, so the memory is really touched and not just
            // reserved.
            for (int i = 0; i < Batch; ++i) objects.push_back(new char[sizeof(QmDbLine)]());
        });
    // Freed as char arrays, as they were allocated, and only after the measurement.
    for (void* object : objects) delete[] static_cast<char*>(object);

    // Taken after the lines were added, as the block was empty before. The two yardsticks below
    // start from it.
    const QmDbEntity* first = AsBlock(model)->GetFirst();
    fast &= PrintRatio(
        "walking them / walking a bare list", 2,
        [&] {
            double count = 0;
            // Two calls of the interface frame the loop and one is made per line, while the
            // yardstick follows bare next pointers.
            for (void* e = qmBlockGetFirstEnt(model); e; e = qmBlockGetNextEnt(model, e)) ++count;
            Sink = count;
        },
        [&] {
            double count = 0;
            for (const CKwObject* e = first; e; e = e->next) ++count;
            Sink = count;
        });

    fast &= PrintRatio(
        "reading five properties / calls through a table", 5,
        [&] {
            double sum = 0;
            for (void* e = qmBlockGetFirstEnt(model); e; e = qmBlockGetNextEnt(model, e))
                for (int32_t id = 3121; id <= 3125; ++id) sum += qmPropGetFloat(e, id);
            Sink = sum;
        },
        [&] {
            double sum = 0;
            for (const QmDbEntity* e = first; e; e = e->GetNext())
                for (const Reader reader : Readers) sum += reader(static_cast<const QmDbLine&>(*e));
            Sink = sum;
        });

    // One search ahead of the measurement, its result unused, so whatever only a first search
    // costs falls outside the rounds.
    qmBlockGetEntByID(model, 1);
    std::unordered_map<uint64_t, QmDbEntity*> by_id;
    std::vector<int32_t> ids;
    for (QmDbEntity* e = AsBlock(model)->GetFirst(); e; e = e->GetNext()) {
        by_id[e->id] = e;
        // A million ids fit into the 32 bits that the interface takes.
        ids.push_back(static_cast<int32_t>(e->id));
    }
    std::mt19937 random(1);
    // In a mixed order neither side gains from entities that lie side by side in memory. The fixed
    // seed repeats the same order in each run.
    std::shuffle(ids.begin(), ids.end(), random);
    fast &= PrintRatio(
        "finding by id / in a hash table", 4,
        [&] {
            for (const int32_t id : ids) Sink = qmBlockGetEntByID(model, id) != nullptr;
        },
        [&] {
            for (const int32_t id : ids) Sink = by_id.find(id)->second != nullptr;
        });

    void* keyed = qmDrwAddBlock(drawing, u"Keyed", 0, 0);
    std::unordered_map<int32_t, QmDbEntity*> by_key;
    // Both functions count this up and never back, so a key is new whenever it is looked up and
    // both sides take the path that adds.
    int32_t last_key = 0;
    fast &= PrintRatio(
        "looking for a key, else adding / adding to a block and a hash table", 3,
        [&] {
            // A search that finds nothing, then an entity that is given the key, so that later
            // searches have more keys to pass over.
            for (int i = 0; i < Batch; ++i)
                if (!qmBlockGetEntByKey(keyed, ++last_key))
                    qmPropPutInt(qmBlockAddLine(keyed, 0, 0, 1, 1), 3002, last_key);
        },
        [&] {
            // operator[] puts in a null pointer for a missing key, and the reference lets the same
            // lookup store the new entity.
            for (int i = 0; i < Batch; ++i)
                if (QmDbEntity*& entity = by_key[++last_key]; !entity)
                    entity = AsEntity(qmBlockAddLine(keyed, 0, 0, 1, 1));
        });

    std::vector<void*> layers;
    // A hundred answers may cost at most twice as much as one, which holds only if the uses are
    // not counted anew for each layer. The line added first changes the model between rounds.
    fast &= PrintRatio(
        "the uses of 100 layers / of one", 2,
        [&] {
            qmBlockAddLine(model, 0, 0, 1, 1);
            for (void* layer : layers) Sink = qmPropGetInt(layer, 1099);
        },
        [&] {
            // Fills the list once, when this function first runs. Until then the other one has no
            // layers to ask.
            if (layers.empty())
                for (int i = 0; i < 100; ++i) layers.push_back(qmDrwAddLayer(drawing, u"", u"", nullptr, 25));
            qmBlockAddLine(model, 0, 0, 1, 1);
            Sink = qmPropGetInt(layers[0], 1099);
        });

    // Hash and comparison both ignore case, as they must agree for a lookup to find its entry.
    std::unordered_map<std::u16string, void*, NoCaseHash, NoCaseEqual> by_name;
    std::vector<std::u16string> names;
    for (int i = 0; i < 1000; ++i) {
        names.push_back(FormatText(u"Storey %d", i));
        by_name[names.back()] = qmDrwAddLayer(drawing, names.back().c_str(), u"", nullptr, 25);
    }
    fast &= PrintRatio(
        "finding a layer by name / in a hash table", 2,
        [&] {
            for (const std::u16string& name : names) Sink = qmDrwGetObjectByName(drawing, 1, name.c_str()) != nullptr;
        },
        [&] {
            // The view is made from the bare pointer, so the length has to be counted here just as
            // the interface has to count it.
            for (const std::u16string& name : names)
                Sink = by_name.find(std::u16string_view(name.c_str())) != by_name.end();
        });

    void* block = qmDrwAddBlock(drawing, u"To sort", 0, 0);
    std::vector<QmDbEntity*> entities;
    for (int i = 0; i < 2 * Batch; ++i) entities.push_back(AsEntity(qmBlockAddLine(block, 0, 0, 1, 1)));
    // Gives the entities new random keys. Both sides call it within their time, as sorting what is
    // already in order would show little.
    const auto mix = [&] {
        for (QmDbEntity* e : entities) e->sort_key = random();
    };
    // Both find the entities in the order in which the last round has left them.
    fast &= PrintRatio(
        "sorting 200,000 / std::stable_sort", 2,
        [&] {
            mix();
            qmBlockSortEnts(block, 0);
        },
        [&] {
            mix();
            // Reorders only the vector of pointers, so it leaves the order in the block as
            // qmBlockSortEnts made it.
            std::stable_sort(entities.begin(), entities.end(),
                             [](auto* a, auto* b) { return a->sort_key < b->sort_key; });
        });

    qmDeleteDrawing(drawing);
    qmUninitialize(0);
    return !fast;
}
