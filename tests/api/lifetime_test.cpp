// lifetime_test.cpp: hosts that delete what the engine is working on, hold handles of what is gone, or run out of memory.
#include "morvelant.h"
#include "tests/engine.h"

#include <gtest/gtest.h>

#include <fstream>
#include <vector>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Gives each test an engine, a drawing, its first block (table 5) and its first view (table 7).
// Members are initialised in the order of declaration, so engine must stay first and drawing must
// come before the handles taken from it.
class Lifetime : public testing::Test {
protected:
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* view = qmDrwGetFirstObject(drawing, 7);

    void TearDown() override {
        // The callbacks capture locals of the test body, which are gone by now. An event fired
        // while the drawing is deleted must not reach them.
        engine.during = nullptr;
        qmDeleteDrawing(drawing);
    }
    std::vector<void*> AddLines(int count) {
        std::vector<void*> lines;
        for (int i = 0; i < count; ++i) lines.push_back(qmBlockAddLine(model, i, 0, i, 10));
        return lines;
    }
    // Walks the block from entity to entity and counts whatever it finds, whatever its kind. It
    // relies on model being a live handle, so tests that load or renew the drawing fetch model
    // again first.
    int CountLines() const {
        int count = 0;
        for (void* e = qmBlockGetFirstEnt(model); e; e = qmBlockGetNextEnt(model, e)) ++count;
        return count;
    }
    std::u16string File(const char* name) const { return (engine.folder / name).u16string(); }
};

}  // namespace

TEST_F(Lifetime, HandlesOfADeletedDrawingAreDead) {
    const std::vector<void*> lines = AddLines(3000);
    qmDeleteDrawing(drawing);
    for (void* line : lines) ASSERT_EQ(qmEntMove(line, 1, 1), 0);
    EXPECT_EQ(qmDeleteDrawing(drawing), 0);
    // TearDown deletes whatever drawing holds, so it gets a live one again.
    drawing = qmCreateDrawing();
}

/// In each event the host deletes something that the engine is just using.
TEST_F(Lifetime, AHostMayDeleteAnythingFromItsCallbacks) {
    const std::u16string file = File("a.qmd"), other = File("b.qmd");
    AddLines(10);
    ASSERT_EQ(qmDrwSave(drawing, other.c_str(), 0, nullptr), 1);
    // What the host does in the middle of a call. Each of these five acts is paired with each of
    // the nine calls below, which makes 45 rounds, each on a fresh drawing.
    const struct {
        const char* name;
        std::function<void(void* drawing, void* model, void* line)> act;
    } deletions[] = {
        {"clear the block", [](void*, void* model, void*) { qmBlockClear(model, nullptr); }},
        {"delete the drawing", [](void* drawing, void*, void*) { qmDeleteDrawing(drawing); }},
        {"new drawing", [](void* drawing, void*, void*) { qmDrwNew(drawing, nullptr, nullptr); }},
        {"load", [&](void* drawing, void*, void*) { qmDrwLoad(drawing, other.c_str(), nullptr, nullptr); }},
        {"delete a layer",
         [](void* drawing, void*, void*) {
             // Takes the layer after the first one. The loop below adds "unused" to each victim,
             // so there is one that no line needs.
             qmDrwDeleteObject(drawing, qmDrwGetNextObject(drawing, qmDrwGetFirstObject(drawing, 1)));
         }},
    };
    const std::function<void(void* drawing, void* model, void* line)> calls[] = {
        [](void*, void*, void* line) { qmEntMove(line, 1, 1); },
        [](void*, void*, void* line) { qmEntErase(line, 1); },
        [](void*, void*, void* line) { qmPropPutFloat(line, 3121, 5); },
        [](void*, void* model, void*) { qmBlockSelectEnt(model, nullptr, 1); },
        [](void* drawing, void*, void*) { qmDrwRegenViews(drawing, nullptr); },
        [](void* drawing, void*, void*) {
            std::vector<char> picture(1 << 20);
            qmViewRasterizeMem(qmDrwGetFirstObject(drawing, 7), picture.data(), 0, 0, 100, 100, 1);
        },
        [](void* drawing, void*, void*) {
            qmDrwAddViewPaper(drawing, u"Sheet", 0, 0, 297, 210);
            qmDrwDeleteObject(drawing, qmDrwGetObjectByName(drawing, 7, u"Sheet"));
        },
        [&](void* drawing, void*, void*) { qmDrwSave(drawing, file.c_str(), 0, nullptr); },
        [&](void* drawing, void*, void*) { qmDrwLoad(drawing, other.c_str(), nullptr, nullptr); },
    };
    for (const auto& deletion : deletions) {
        SCOPED_TRACE(deletion.name);
        for (const auto& call : calls) {
            void* const victim = qmCreateDrawing();
            void* const space = qmDrwGetFirstObject(victim, 5);
            qmDrwAddLayer(victim, u"unused", nullptr, nullptr, 0);
            void* line = nullptr;
            for (int i = 0; i < 10; ++i) line = qmBlockAddLine(space, i, 0, i, 10);
            // Done before the callback is set, so that done can only be set by an event of the
            // call under test.
            qmDrwRegenViews(victim, nullptr);
            bool done = false;
            engine.during = [&](const FiredEvent&) {
                // done is set before the deletion runs, so events that the deletion itself fires
                // do not start another one. Only the first event of a call deletes.
                if (!std::exchange(done, true)) deletion.act(victim, space, line);
            };
            engine.RecordEvents();
            call(victim, space, line);
            // A call that fires no event would test nothing, so this makes sure that the deletion
            // took place.
            EXPECT_TRUE(done);
            engine.during = nullptr;
            // Both handles may be dead by now, depending on the deletion. The answers are left
            // unchecked; the calls only have to survive that.
            qmEntMove(line, 1, 1);
            qmDeleteDrawing(victim);
        }
    }
}

TEST_F(Lifetime, ACallWhoseObjectHasGoneAnswersNothing) {
    void* const line = AddLines(1)[0];
    bool done = false;
    engine.during = [&](const FiredEvent&) {
        if (!std::exchange(done, true)) qmBlockClear(model, nullptr);
    };
    engine.RecordEvents();
    // The callback clears the block while the move is under way. The line no longer exists when
    // the engine goes on, so the answer is 0 and not the usual 1.
    EXPECT_EQ(qmEntMove(line, 1, 1), 0);
    EXPECT_EQ(CountLines(), 0);
}

TEST_F(Lifetime, ADrawingStaysAsItIsWhileItIsWritten) {
    const std::u16string file = File("a.qmd");
    void* const line = AddLines(10)[3];
    engine.during = [&](const FiredEvent& event) {
        // Progress events come from within the saving. Only there must changes be refused: what
        // would add something answers null, what would erase, clear, renew or delete answers 0.
        if (!event.what.starts_with("FioProgress")) return;
        EXPECT_EQ(qmBlockAddLine(model, 0, 0, 1, 1), nullptr);
        EXPECT_EQ(qmDrwAddLayer(drawing, u"new", nullptr, nullptr, 0), nullptr);
        EXPECT_EQ(qmEntErase(line, 1), 0);
        EXPECT_EQ(qmBlockClear(model, nullptr), 0);
        EXPECT_EQ(qmDrwNew(drawing, nullptr, nullptr), 0);
        EXPECT_EQ(qmDeleteDrawing(drawing), 0);
        // The answer to this change of a property is not checked; the save must succeed either
        // way.
        qmPropPutBool(line, 3026, 1);
    };
    engine.RecordEvents();
    EXPECT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    engine.during = nullptr;
    EXPECT_EQ(qmDrwLoad(drawing, file.c_str(), nullptr, nullptr), 1);
    // Loading replaces the contents, so the block is fetched anew before its lines are counted.
    // Ten lines mean that nothing was added or erased during the save.
    model = qmDrwGetFirstObject(drawing, 5);
    EXPECT_EQ(CountLines(), 10);
}

/// A linetype that nothing uses any more can still be in the last picture.
TEST_F(Lifetime, PicturesForgetWhatIsDeleted) {
    void* const dashed = qmDrwAddLinetype(drawing, u"D", u"A,1,-1");
    void* const line = AddLines(1)[0];
    ASSERT_EQ(qmPropPutHandle(line, 3014, dashed), 1);
    void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
    qmBlockAddLine(block, 0, 0, 100, 100);
    qmDrwRegenViews(drawing, nullptr);
    // Takes the last use of the linetype away, so that it can be deleted. The views are not
    // regenerated in between, so the picture still stems from the time when the line was dashed.
    ASSERT_EQ(qmPropPutHandle(line, 3014, qmDrwGetFirstObject(drawing, 2)), 1);
    ASSERT_EQ(qmDrwDeleteObject(drawing, dashed), 1);
    std::vector<char> picture(1 << 20);
    EXPECT_GT(qmViewRasterizeMem(view, picture.data(), 0, 0, 100, 100, 1), 0);

    qmPropPutHandle(view, 1355, block);
    qmDrwRegenViews(drawing, nullptr);
    // The view was last regenerated with the block in it. The block is then cleared, and the point
    // (50, 50) lies on its erased line from (0, 0) to (100, 100). The search may find nothing or
    // the line of the model, but never that one.
    qmPropPutHandle(view, 1355, model);
    qmBlockClear(block, nullptr);
    void* found = qmViewGetEntByPoint(view, 50, 50, 1);
    EXPECT_TRUE(!found || found == line);
}

TEST_F(Lifetime, AViewNeverShowsABlockThatIsGone) {
    void* const block = qmDrwAddBlock(drawing, u"b", 0, 0);
    // A selection makes the change of block fire a Selection event, in which the callback deletes
    // the very block the view is about to show.
    ASSERT_EQ(qmBlockSelectEnt(model, AddLines(1)[0], 1), 1);
    engine.during = [&](const FiredEvent& event) {
        if (event.what.starts_with("Selection")) qmDrwDeleteObject(drawing, block);
    };
    engine.RecordEvents();
    // The change has to notice that its target has gone: it answers 0 and the view keeps the
    // model.
    EXPECT_EQ(qmPropPutHandle(view, 1355, block), 0);
    EXPECT_EQ(qmPropGetHandle(view, 1355), model);
}

TEST_F(Lifetime, AWrongHandleIsNotAll) {
    AddLines(3);
    void* const layer = qmDrwAddLayer(drawing, u"gone", nullptr, nullptr, 0);
    void* const block = qmDrwAddBlock(drawing, u"gone", 0, 0);
    ASSERT_EQ(qmDrwDeleteObject(drawing, layer), 1);
    ASSERT_EQ(qmDrwDeleteObject(drawing, block), 1);
    // A null handle here means everything, as in the other calls of qmBlockClear. A dead handle
    // must not be taken for null, or all three lines would go.
    EXPECT_EQ(qmBlockClear(model, layer), 0);
    EXPECT_EQ(qmLayerClear(qmDrwGetFirstObject(drawing, 1), block), 0);
    EXPECT_EQ(CountLines(), 3);
}

#ifndef __SANITIZE_ADDRESS__
/// In a process of its own, which may not take more than it has.
template <class Work>
static void WithLittleMemory(Work work) {
    // Limit and filler exist only in the child, so the tests that follow keep their memory.
    const pid_t child = fork();
    if (child == 0) {
        void* const filler = qmDrwGetFirstObject(qmCreateDrawing(), 5);
        long pages = 0;
        // The first number in statm is the size of the address space in pages, taken here as 4096
        // bytes each. The limit is that size plus whatever more allows.
        std::ifstream("/proc/self/statm") >> pages;
        const auto allow = [=](rlim_t more) {
            const rlimit limit{static_cast<rlim_t>(pages) * 4096 + more, RLIM_INFINITY};
            setrlimit(RLIMIT_AS, &limit);
        };
        // What earlier tests have left free would serve, too.
        allow(0);
        // Uses up what the heap still has free until an addition answers null. Only then do the 20
        // MiB granted next mean what they say.
        while (qmBlockAddLine(filler, 0, 0, 1, 1)) {
        }
        allow(20 << 20);
        // Leaves without running the exit handlers and destructors inherited from the parent, and
        // passes the result on as exit code. A child that dies from a signal fails the check below
        // too.
        _exit(work() ? 0 : 1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << status;
}

TEST_F(Lifetime, WithoutMemoryACallAnswersNothingAndTheHostGoesOn) {
    const std::u16string file = File("large.qmd");
    AddLines(200'000);
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    // The lines are needed only in the file. Emptying the drawing before the fork keeps it at one
    // object in table 5, which the second child checks.
    qmDrwNew(drawing, nullptr, nullptr);
    model = qmDrwGetFirstObject(drawing, 5);
    void* const other = qmCreateDrawing();
    WithLittleMemory([&] {
        while (qmBlockAddLine(model, 0, 0, 1, 1)) {
        }
        // Asked right after the failure, before the next calls. Clearing must then work without
        // memory and free enough for one more line.
        const bool told = qmGetErrorCode() == 12;
        return told && qmBlockClear(model, nullptr) == 1 && qmBlockAddLine(model, 0, 0, 1, 1);
    });
    WithLittleMemory([&] {
        // A load that runs out of memory must leave its target with a single block and the other
        // drawing untouched.
        return qmDrwLoad(other, file.c_str(), nullptr, nullptr) == 0 && qmDrwCountObjects(other, 5) == 1 &&
               qmDrwCountObjects(drawing, 5) == 1;
    });
    qmDeleteDrawing(other);
}
#endif
