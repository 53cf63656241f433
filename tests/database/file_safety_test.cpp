// file_safety_test.cpp: damaged files do no harm when they are read, and no failure harms a file that is written.
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/layer.h"
#include "database/view.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "tests/full_disk.h"

#include <gtest/gtest.h>
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <ctime>
#include <fstream>
#include <iterator>
#include <random>
#include <set>

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

// Returns the whole file; one that cannot be opened gives an empty string.
static std::string GetBytes(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

static void SetBytes(const fs::path& file, std::string_view bytes) {
    // Some file systems take their time when a file is written over.
    fs::remove(file);
    std::ofstream(file, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
}

static int32_t Load(void* drawing, const fs::path& file) {
    return qmDrwLoad(drawing, file.u16string().c_str(), nullptr, nullptr);
}
static int32_t Save(void* drawing, const fs::path& file) {
    return qmDrwSave(drawing, file.u16string().c_str(), 0, nullptr);
}

// Asks for the model afresh, because it is also called after a file has been loaded into the
// drawing.
static int CountLines(void* drawing) {
    void* const model = qmDrwGetFirstObject(drawing, 5);
    int count = 0;
    for (void* line = qmBlockGetFirstEnt(model); line; line = qmBlockGetNextEnt(model, line)) ++count;
    return count;
}

/* Reading. */

static std::string Damage(std::string bytes, std::minstd_rand& random) {
    // Without this a position would be chosen by a remainder of zero, which is undefined.
    if (bytes.empty()) return bytes;
    const auto any = [&](size_t below) { return random() % below; };
    static constexpr uint32_t numbers[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x0000FFFF, 255999999, 0x7FF00000};
    const size_t at = any(bytes.size()), count = any(40);
    switch (any(6)) {
        case 0:
            // This may leave nothing at all, which is why Damage accepts empty input when it is
            // applied several times.
            bytes.resize(at);
            break;
        case 1:
            bytes[at] = static_cast<char>(random());
            break;
        case 2:
            // The count, at most 39, may reach past the end; erase then stops there.
            bytes.erase(at, count);
            break;
        case 3:
            bytes.insert(at, bytes.substr(any(bytes.size()), count));
            break;
        case 4:
            bytes[at] ^= 1 << any(8);
            break;
        case 5:
            // Overwrites four bytes at any alignment, hence memcpy. It does nothing when fewer
            // than four are left.
            if (at + 4 <= bytes.size()) std::memcpy(&bytes[at], &numbers[any(std::size(numbers))], 4);
            break;
    }
    return bytes;
}

/// The most memory that the process has had, in megabytes.
static double GetPeakMemory() {
    // Linux gives this in kilobytes. The peak never falls, so a difference of two readings shows
    // only what went beyond all earlier use.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

TEST(DamagedFile, IsRefusedOrReadSoon) {
    // This is the number of damaged copies made of each drawing.
    constexpr size_t copies = 60;
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    // Only the build without the address sanitizer compares it, hence the attribute.
    [[maybe_unused]] const double memory = GetPeakMemory();
    // Some of them the fuzzer has found: they are damaged already.
    std::set<fs::path> files;
    for (const auto& entry : fs::directory_iterator(TEST_DATA "/drawings"))
        if (entry.path().has_extension()) files.insert(entry.path());
    // The seed is fixed and the set sorts the paths, so the same files are damaged in the same way
    // in each run, whatever order the folder lists them in.
    std::minstd_rand random(1);
    size_t loaded = 0;
    for (const fs::path& path : files) {
        const std::string good = GetBytes(path);
        // The extension is kept because the text form and the binary form are told apart by it.
        const fs::path file = engine.folder / ("damaged" + path.extension().string());
        for (size_t i = 0; i < copies; ++i) {
            std::string bytes = good;
            // Damages the copy one to four times: once for i = 0, four times for i = 3.
            for (int times = i % 4; times >= 0; --times) bytes = Damage(bytes, random);
            SetBytes(file, bytes);
            // This is processor time, so a busy machine does not make the limit of one second
            // fail.
            const std::clock_t start = std::clock();
            loaded += Load(drawing, file);
            ASSERT_LT(std::clock() - start, CLOCKS_PER_SEC) << path << ' ' << i;
            // A refused file may have put up a message; it is dropped before the next one is
            // loaded.
            DriveReset();
        }
    }
    // Some damage does not show, the rest does.
    EXPECT_GT(loaded, files.size());
    EXPECT_LT(loaded, files.size() * copies);
#ifndef __SANITIZE_ADDRESS__
    EXPECT_LT(GetPeakMemory() - memory, 50);
#endif
    qmDeleteDrawing(drawing);
}

#ifndef __SANITIZE_ADDRESS__
// If each of the 900 views held its own display of the 4000 lines, there would be 3,600,000 of
// them, far more than the 50 megabytes allowed.
TEST(DamagedFile, ManyViewsOfOneBlockTakeNoMoreThanOne) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    for (int i = 0; i < 4000; ++i) qmBlockAddLine(model, i, 0, 0, i);
    for (int i = 0; i < 900; ++i) AsDrawing(drawing)->views->AddView({}, AsBlock(model));
    const fs::path file = engine.folder / "a.qmd";
    ASSERT_EQ(Save(drawing, file), 1);
    // Taken after building and saving, so that only what loading needs beyond that is counted.
    const double memory = GetPeakMemory();
    ASSERT_EQ(Load(drawing, file), 1);
    EXPECT_LT(GetPeakMemory() - memory, 50);
    qmDeleteDrawing(drawing);
}

TEST(DamagedFile, BlankRecordsDoNotFillTheMemory) {
    TestEngine engine;
    const fs::path file = engine.folder / "a.qmd";
    // Each case adds records that hold next to nothing, and so take little room in the file,
    // directly to the tables.
    const struct {
        const char* name;
        void (*add)(QmDrawing& drawing);
        int count;
    } cases[] = {
        {"views", [](QmDrawing& drawing) { drawing.views->NewForLoad()->block = drawing.GetModelSpace(); }, 20'000},
        {"filters", [](QmDrawing& drawing) { drawing.layers->filters.AddChild(FilterAll, {}); }, 500'000},
        {"states", [](QmDrawing& drawing) { drawing.layers->NewState({})->id = ++drawing.last_id; }, 500'000},
    };
    for (const auto& c : cases) {
        void* drawing = qmCreateDrawing();
        for (int i = 0; i < c.count; ++i) c.add(*AsDrawing(drawing));
        ASSERT_EQ(Save(drawing, file), 1);
        qmDeleteDrawing(drawing);
        // Loading goes into a new drawing, so the measured growth does not have the built records
        // in its starting value.
        drawing = qmCreateDrawing();
        const size_t before = mallinfo2().uordblks;
        EXPECT_EQ(Load(drawing, file), 1) << c.name;
        // The limit grows with the file: memory for records may be at most eight times the bytes
        // that describe them.
        EXPECT_LT(mallinfo2().uordblks - before, 8 * fs::file_size(file)) << c.name;
        qmDeleteDrawing(drawing);
    }
}
#endif

/* Writing. */

TEST(SavedFile, SurvivesAFullDisk) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    for (const char* name : {"a.qmd", "a.qmt"}) {
        const fs::path file = engine.folder / name;
        ASSERT_EQ(Save(drawing, file), 1);
        const std::string old = GetBytes(file);
        void* const model = qmDrwGetFirstObject(drawing, 5);
        // In the binary form a line takes about 100 bytes, as SizesInMemory shows, so 10,000 of
        // them need about twice the 500,000 that the disk will take.
        for (int i = 0; i < 10'000; ++i) qmBlockAddLine(model, i, 0, 0, i);

        {
            // The disk is full only within these braces, so that the old file can be read back
            // normally.
            const FullDisk full(500'000);
            EXPECT_EQ(Save(drawing, file), 0);
        }
        EXPECT_EQ(qmGetErrorCode(), 5);
        EXPECT_TRUE(GetBytes(file) == old) << name;
        EXPECT_EQ(std::distance(fs::directory_iterator(engine.folder), {}), 1) << "nothing else is left there";
        // The second pass expects to find a single file in the folder again.
        fs::remove(file);
    }
    qmDeleteDrawing(drawing);
}

// Child processes save over existing files and are killed at random moments. Afterwards a file
// must load and hold either its old lines or all the new ones, never something in between.
TEST(SavedFile, IsOldOrNewWhenTheProcessIsKilled) {
    constexpr int saves = 200, at_once = 8;
    TestEngine engine;
    void *drawing = qmCreateDrawing(), *other = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    const auto get_file = [&](int i) { return engine.folder / (std::to_string(i) + ".qmd"); };
    for (int i = 0; i < 3000; ++i) qmBlockAddLine(model, i, 0, 0, i);
    // Holds how many lines each file had when it was last looked at.
    int old[at_once];
    for (int i = 0; i < at_once; ++i) {
        ASSERT_EQ(Save(drawing, get_file(i)), 1);
        old[i] = CountLines(drawing);
    }
    // Each in a process of its own, which ends at some time between 0 and the given one.
    std::minstd_rand random(1);
    const auto save_all = [&](double microseconds) {
        const auto start = Clock::now();
        for (int i = 0; i < at_once; ++i) {
            // At least 1, because a timer set to zero would not start at all.
            const long end = 1 + static_cast<long>(microseconds * (random() % 1000) / 1000);
            // The parent goes on to start the next child; the rest of the loop body runs in the
            // child.
            if (fork()) continue;
            sigevent killed{};
            killed.sigev_notify = SIGEV_SIGNAL;
            killed.sigev_signo = SIGKILL;
            timer_t timer;
            // Splits microseconds into seconds and nanoseconds: 1,500,000 become 1 and
            // 500,000,000.
            const itimerspec when{{}, {end / 1'000'000, end % 1'000'000 * 1000}};
            // Made in the child because timers are not inherited through fork. _exit keeps the
            // child from running the destructors and the other tests of its parent.
            if (timer_create(CLOCK_MONOTONIC, &killed, &timer) || timer_settime(timer, 0, &when, nullptr)) _exit(1);
            Save(drawing, get_file(i));
            _exit(0);
        }
        // The files may be read only when no child is writing any more.
        for (int i = 0; i < at_once; ++i) wait(nullptr);
        return std::chrono::duration<double, std::micro>(Clock::now() - start).count();
    };
    constexpr double never = 1e12;
    // With a limit this far away the saves run to their end, which tells how long a round takes.
    const double one_save = save_all(never);

    int replaced = 0;
    for (int done = 0; done < saves; done += at_once) {
        // One more line in each round makes the new content differ from the old by its count.
        qmBlockAddLine(model, done, 0, 0, done);
        // Kill times spread over twice the time of a round fall about as often before the end of a
        // save as after it.
        save_all(2 * one_save);
        for (int i = 0; i < at_once; ++i) {
            ASSERT_EQ(Load(other, get_file(i)), 1) << done << " " << i;
            const int found = CountLines(other), now = CountLines(drawing);
            ASSERT_TRUE(found == old[i] || found == now) << found;
            replaced += found == now;
            // A file that was not replaced keeps its older count, which may lie several rounds
            // back.
            old[i] = found;
        }
    }
    // These saves are not interrupted. They must also clear away what the killed processes left in
    // the folder, so that eight files remain.
    for (int i = 0; i < at_once; ++i) ASSERT_EQ(Save(drawing, get_file(i)), 1);
    EXPECT_EQ(std::distance(fs::directory_iterator(engine.folder), {}), at_once) << "nothing is left of the others";
    // The processes were killed before the end as well as after it.
    EXPECT_GT(replaced, 0);
    EXPECT_LT(replaced, saves);
    qmDeleteDrawing(other);
    qmDeleteDrawing(drawing);
}
