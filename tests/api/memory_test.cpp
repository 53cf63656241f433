// memory_test.cpp: single allocations that fail, one after the other, in the midst of ordinary work.
#include "foundation/command_ids.h"
#include "platform/dialogs/dialog.h"
#include "tests/window_scene.h"

#include <cstdlib>
#include <new>
#include <random>

#include <unistd.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

/// How many allocations are still granted before one fails; none fails while it is negative.
static int Granted = -1;
/// All that follow fail, too.
static bool FailsForGood = false, HasFailed = false;

// Replaces the allocation of the whole program and counts Granted down. With Granted at 2, two
// allocations succeed and the third throws. Then Granted goes back to -1 and later ones succeed,
// unless FailsForGood keeps it at 0.
void* operator new(size_t size) {
    if (Granted == 0) {
        HasFailed = true;
        if (!FailsForGood) Granted = -1;
        throw std::bad_alloc();
    }
    if (Granted > 0) --Granted;
    // malloc may answer null for a size of 0, which would look like a failure, so one byte is
    // asked for.
    if (void* const made = std::malloc(size ? size : 1)) return made;
    throw std::bad_alloc();
}
// GCC doesn't see that both belong together.
#pragma GCC diagnostic ignored "-Wmismatched-new-delete"
void operator delete(void* memory) noexcept { std::free(memory); }
// Memory comes from malloc above, so both forms of delete must hand it to free.
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

// Runs ordinary work in a window scene while chosen allocations fail. Tests give TryAll the work
// and a check; the check runs with memory available again and looks at what the failure left
// behind.
class LittleMemory : public WindowScene {
protected:
#ifdef __SANITIZE_ADDRESS__
    // What cannot be freed without memory stays.
    const __lsan::ScopedDisabler ignore;
#endif
    const std::u16string file = File("plan.qmd"), copy = File("copy.qmd");

    std::u16string File(const char* name) const { return (engine.folder / name).u16string(); }

    /// Does it again and again, and each time a later allocation fails, until none does. The steps grow.
    template <class Work, class Check>
    void TryAll(Work work, Check check) {
        // Not seeded, so each run tries the same sequence of failures and a failing number can be
        // found again.
        std::minstd_rand random;
        // Below 16 the step is 1, so each of the first allocations fails once. At 160 the step
        // lies between 1 and 11, which keeps long work affordable.
        for (unsigned failing = 0;; failing += 1 + random() % (1 + failing / 16)) {
            SCOPED_TRACE(failing);
            HasFailed = false;
            Granted = static_cast<int>(failing);
            work();
            // Must come before the check, which allocates itself and would otherwise hit a failure
            // that the work did not reach.
            Granted = -1;
            // Nothing failed, so the work had all it needed. The check still runs for this round
            // and so covers full success as well.
            const bool is_last = !HasFailed;
            check();
            if (is_last || HasFailure()) return;
        }
    }
    /// It may be empty, but is whole.
    void ExpectWhole(void* checked) {
        EXPECT_EQ(qmDrwSave(checked, copy.c_str(), 0, nullptr), 1);
        void* const read = qmCreateDrawing();
        EXPECT_EQ(qmDrwLoad(read, copy.c_str(), nullptr, nullptr), 1);
        for (const int table : {1, 2, 3, 4, 5, 7, 8}) EXPECT_GT(qmDrwCountObjects(checked, table), 0) << table;
        qmDeleteDrawing(read);
    }
    /// For whatever waits for the user; keys may get lost.
    static BOOL PressEscape(void*) { return DriveKey(VK_ESCAPE, true), DriveKey(VK_ESCAPE, false), true; }
    int CountEntities(void* counted) const { return Int(qmDrwGetFirstObject(counted, 5), 1319); }
};

}  // namespace

TEST_F(LittleMemory, LosesNoFileAndNoDrawing) {
    for (int i = 0; i < 5; ++i) qmBlockAddLine(model, 0, i, 100, i);
    void* const block = qmDrwAddBlock(drawing, u"Table", 0, 0);
    qmBlockAddCircle(block, 0, 0, 10, 0);
    qmBlockAddBlockRef(model, block, 50, 50, 1, 0);
    qmBlockAddText(model, u"Kitchen", 10, 10);
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    const int count = CountEntities(drawing);

    void* other = qmCreateDrawing();
    int32_t answer = 0;
    TryAll([&] { answer = qmDrwLoad(other, file.c_str(), nullptr, nullptr); },
           [&] {
               // Loading is all or nothing: either the file's entities are there and the answer is
               // not 0, or the drawing is empty. Entities of the round before must not remain.
               EXPECT_EQ(CountEntities(other), answer ? count : 0);
               ExpectWhole(other);
           });
    // Saves over the only good file. Whether or not it succeeds, the file must load again with the
    // same count, so a failed save may not damage what was there.
    TryAll([&] { answer = qmDrwSave(drawing, file.c_str(), 1, nullptr); },
           [&] {
               EXPECT_EQ(qmDrwLoad(other, file.c_str(), nullptr, nullptr), 1) << answer;
               EXPECT_EQ(CountEntities(other), count);
           });
    TryAll([&] { qmDrwNew(other, nullptr, nullptr); }, [&] { ExpectWhole(other); });
    qmDeleteDrawing(other);

    TryAll([&] { other = qmCreateDrawing(); },
           [&] {
               // Creation may fail with null, but a drawing that is handed out must be whole.
               if (!other) return;
               ExpectWhole(other);
               qmDeleteDrawing(other);
           });
    other = qmCreateDrawing();
    TryAll([&] { answer = qmDeleteDrawing(other); },
           [&] {
               // Deleting has to succeed whichever allocation fails. The check then makes and
               // fills a new drawing, so that the next round has something to delete; the last one
               // is deleted after the loop.
               EXPECT_EQ(answer, 1);
               other = qmCreateDrawing();
               qmDrwLoad(other, file.c_str(), nullptr, nullptr);
           });
    qmDeleteDrawing(other);
}

TEST_F(LittleMemory, LeavesNoWindowBehindThatIsHalfMadeOrDisabled) {
    qmBlockAddLine(model, 0, 0, 100, 100);
    void* made = nullptr;
    TryAll(
        [&] {
            made = qmCreateWindow(host, 0x13F, 0, 0, 200, 200);
            if (made) qmWndSelectView(made, view);
            if (made) qmWndZoomRect(made, 0, 0, 100, 100);
            Rest();
        },
        [&] {
            Rest();
            // A window may be missing, but one that was handed out must be deletable, and the host
            // window must be enabled afterwards.
            EXPECT_TRUE(!made || qmDeleteWindow(made));
            Rest();
            EXPECT_TRUE(IsWindowEnabled(host));
        });
    for (const int command : {IdLayers, IdLimits, IdOptions, IdLine}) {
        SCOPED_TRACE(command);
        TryAll(
            [&] {
                // Escape ends whatever dialog or command is waiting for input, as the work would
                // otherwise not come back. The check takes it off again before it looks at the
                // focus.
                DriveIdle(PressEscape, nullptr);
                qmWndExeCommand(window, command, 0);
                Rest();
            },
            [&] {
                DriveIdle(nullptr, nullptr);
                Rest();
                EXPECT_EQ(GetFocus(), hwnd);
                EXPECT_TRUE(IsWindowEnabled(host));
                // #32770 is the window class of dialogs, so none of them may be left open.
                EXPECT_EQ(FindWindowExW(nullptr, nullptr, u"#32770", nullptr), nullptr);
            });
    }
}

TEST_F(LittleMemory, LeavesPicturesWhole) {
    void* const inner = qmDrwAddBlock(drawing, u"Chair", 0, 0);
    void* const rail = qmBlockAddPolyline(inner, 5, 0, 0);
    for (int i = 0; i < 9; ++i) qmPlineAddVer(rail, nullptr, 10 * i, 30 * (i % 2));
    void* const room = qmDrwAddBlock(drawing, u"Room", 0, 0);
    // The chair stands in the room and the room in the model, so regenerating has to pass through
    // blocks within blocks.
    qmBlockAddBlockRef(room, inner, 0, 0, 1, 0);
    qmBlockAddLine(model, 0, 0, 100, 100);
    qmBlockAddBlockRef(model, room, 50, 50, 1, 0);
    // Nothing is compared here. A picture cut short by a failure must only not upset the next
    // regeneration and redraw.
    TryAll([&] { qmDrwRegenViews(drawing, nullptr); },
           [&] {
               qmDrwRegenViews(drawing, nullptr);
               qmWndRedraw(window);
               Rest();
           });
}

/// Says something only where nobody has needed such a text before.
TEST_F(LittleMemory, LeavesNoTextOut) {
    TryAll([] { qmStrSet(u"PRINT_DONE", u""); }, [] {});
    EXPECT_EQ(GetOwnText(u"PRINT_DONE"), std::u16string(u"Printed: %s"));
}

TEST_F(LittleMemory, SavesNothingThatIsNoDrawing) {
    for (int i = 0; i < 5; ++i) qmBlockAddLine(model, 0, i, 100, i);
    ASSERT_EQ(qmDrwSave(drawing, file.c_str(), 0, nullptr), 1);
    // From the first failure on nothing more is granted until TryAll resets Granted, so the
    // handling of the failure has to do without memory as well.
    FailsForGood = true;
    void* const other = qmCreateDrawing();
    int32_t answer = 0;
    TryAll([&] { answer = qmDrwLoad(other, file.c_str(), nullptr, nullptr); },
           [&] {
               // A failed load may leave the handle without even a first block. The load must then
               // have answered 0, and saving must be refused rather than write a file. qmDrwNew
               // makes it a whole drawing again for the next round.
               const bool is_drawing = qmDrwGetFirstObject(other, 5);
               EXPECT_TRUE(is_drawing || !answer);
               EXPECT_EQ(qmDrwSave(other, copy.c_str(), 0, nullptr), is_drawing);
               EXPECT_EQ(qmDrwNew(other, nullptr, nullptr), 1);
               ExpectWhole(other);
           });
    TryAll([&] { answer = qmDrwSave(drawing, file.c_str(), 1, nullptr); },
           [&] { EXPECT_EQ(qmDrwLoad(other, file.c_str(), nullptr, nullptr), 1) << answer; });
    qmDeleteDrawing(other);
    void* made = nullptr;
    TryAll([&] { made = qmCreateWindow(host, 0x13F, 0, 0, 200, 200); }, [&] { Rest(), qmDeleteWindow(made), Rest(); });
    // The flag is static and would otherwise carry over into the tests that follow.
    FailsForGood = false;
}

/// Only that makes room again.
TEST_F(LittleMemory, IsNotNeededToClearAndDelete) {
    FailsForGood = true;
    void* const line = qmBlockAddLine(model, 0, 0, 100, 100);
    void* const other = qmCreateDrawing();
    int32_t cleared = 0, deleted = 0;
    engine.RecordEvents();
    engine.during = [&](const FiredEvent&) {
        HostEvents = {};
        // With FailsForGood set, no allocation succeeds until Granted is reset below. The answers
        // are kept in variables and compared later, since a failing expectation would need memory
        // for its message.
        Granted = 0;
        cleared = qmBlockClear(model, nullptr);
        deleted = qmDeleteDrawing(other);
        Granted = -1;
    };
    // Moving the line fires the event in which the block is cleared, so this call loses its own
    // line on the way. Its answer is not checked.
    qmEntMove(line, 1, 1);
    FailsForGood = false;
    EXPECT_EQ(cleared, 1);
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(CountEntities(drawing), 0);
}
