// file_bench.cpp: saving and loading a drawing with a million lines.
#include "database/block.h"
#include "database/drawing.h"
#include "database/file.h"
#include "foundation/handle.h"
#include "foundation/stream.h"
#include "morvelant.h"
#include "ratio.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

namespace {

// Times saving and loading a drawing of a million random lines. Saving is set against
// WritePlainly, which puts the same kind of records into a file by hand, and loading against
// adding the lines one by one. The load reads the file that the save left, so saving has to come
// first. Both files are removed at the end.
constexpr int Lines = 1'000'000;

// Grouped so that main can set the four coordinates at once and leave the rest of a Record at its
// defaults.
struct Ends {
    double x1, y1, x2, y2;
};

/// A line as files keep it.
struct Record {
    int16_t type = 101;
    int64_t id = 0, layer = 6, linetype = 5;
    int32_t color = 1;
    float ltscale = 1;
    int32_t flags = 0x2000;
    int16_t lineweight = -1;
    double z = 0;
    int32_t key = 0;
    Ends ends{};
    double start_z = 0, end_z = 0;
};

/// Field by field through a buffer into a file beside the old one, which it then replaces for good.
void WritePlainly(const std::vector<Record>& records, const std::string& file) {
    const std::string temporary = file + ".new";
    const int handle = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0666);
    std::vector<char> buffer(1 << 18);
    char *const begin = buffer.data(), *to = begin;
    const auto put = [&](const auto& value) {
        // Copied field by field without the padding of the struct, a record takes 40 + 60 = 100
        // bytes.
        std::memcpy(to, &value, sizeof value);
        to += sizeof value;
        asm volatile("" ::: "memory");
    };
    const auto flush = [&] {
        // A short write counts as a failure too, and ends the program rather than giving a wrong
        // time.
        if (write(handle, begin, to - begin) != to - begin) std::abort();
        to = begin;
    };
    for (const Record& r : records) {
        // Flushes when fewer than 200 bytes are left, so a record of 100 always fits and put needs
        // no check of its own.
        if (to - begin > (1 << 18) - 200) flush();
        put(r.type), put(r.id), put(r.layer), put(r.linetype), put(r.color), put(r.ltscale), put(r.flags),
            put(r.lineweight);
        put(r.z), put(r.key), put(r.ends.x1), put(r.ends.y1), put(r.ends.x2), put(r.ends.y2), put(r.start_z),
            put(r.end_z);
    }
    flush();
    // The contents have to be on the disk before the rename, or a crash could leave the final name
    // on an incomplete file.
    fsync(handle);
    close(handle);
    std::filesystem::rename(temporary, file);
    // The rename is a change to the folder, so the folder is synced as well to make it last.
    const int folder = open(std::filesystem::path(file).parent_path().c_str(), O_RDONLY | O_DIRECTORY);
    fsync(folder);
    close(folder);
}

}  // namespace

int main() {
    // A fixed seed gives the same lines in every run of the program.
    std::mt19937_64 random(1);
    std::uniform_real_distribution<double> place(-100000, 100000);
    std::vector<Record> records(Lines);
    for (Record& r : records) r.ends = {place(random), place(random), place(random), place(random)};

    qmInitialize();
    const auto add_lines = [&](void* drawing) {
        void* const model = qmDrwGetFirstObject(drawing, 5);
        for (const Record& r : records) qmBlockAddLine(model, r.ends.x1, r.ends.y1, r.ends.x2, r.ends.y2);
    };
    void* const drawing = qmCreateDrawing();
    add_lines(drawing);
    auto& own = *KwFromHandle<QmDrawing>(drawing, SignDrawing);

    const std::string folder = std::filesystem::temp_directory_path().string(), file = folder + "/file_bench.qmd",
                      plain = folder + "/file_bench";
    const std::u16string path(file.begin(), file.end());
    constexpr int rounds = 5;
    bool fast = PrintRatio(
        "a million lines saved", 2, [&] { DbSaveDrawingFile(own, path, {}); }, [&] { WritePlainly(records, plain); },
        rounds);

    // Both begin with nothing, and throwing the last one away does not count.
    void* made = nullptr;
    const auto start_over = [&] {
        if (made) qmDeleteDrawing(made);
        made = qmCreateDrawing();
    };
    fast &= PrintRatio(
        "a million lines loaded, without regeneration", 3,
        [&] {
            auto& loaded = *KwFromHandle<QmDrawing>(made, SignDrawing);
            // A new drawing already has tables with objects in them, so they are emptied before
            // those of the file are read.
            loaded.ClearTables();
            CKwStream stream;
            stream.versioned = true;
            // A load that fails must not pass for a quick one.
            if (!stream.Open(path, false) || !DbReadDrawing(loaded, stream)) std::abort();
            DbFixupAfterLoad(loaded);
        },
        [&] { add_lines(made); }, rounds, start_over);
    qmDeleteDrawing(made);
    qmDeleteDrawing(drawing);
    qmUninitialize(0);
    std::filesystem::remove(file);
    std::filesystem::remove(plain);
    return !fast;
}
