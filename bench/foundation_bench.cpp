// foundation_bench.cpp: writing and reading a million mixed fields through the field stream.
#include "foundation/stream.h"
#include "ratio.h"

#include <charconv>
#include <cstring>
#include <filesystem>
#include <random>
#include <vector>

namespace {

/// The fields of an entity as drawing files keep them, ten to a record.
struct Record {
    // With the widest fields first, no gaps arise between them; only the end is padded.
    int64_t id, layer, linetype;
    double x1, y1, x2, y2;
    int32_t color, flags;
    int16_t type;
};

// Comes to 66 bytes. The size of the struct would be larger, as alignment rounds it up to a
// multiple of eight.
constexpr size_t RecordSize = 3 * 8 + 4 * 8 + 2 * 4 + 2;

std::vector<Record> MakeRecords(size_t count) {
    // A fixed seed, and a braced list that is evaluated from left to right, give the same records
    // every time.
    std::mt19937_64 random(1);
    std::uniform_real_distribution<double> place(-100000, 100000);
    std::vector<Record> records(count);
    int64_t id = 0;
    // Ids count up from 1, layers stay in 0 to 99, linetypes in 0 to 19 and flags below 65,536.
    // The color keeps the low 32 bits of a random number, so it may be negative.
    for (Record& r : records)
        r = {++id,
             int64_t(random() % 100),
             int64_t(random() % 20),
             place(random),
             place(random),
             place(random),
             place(random),
             int32_t(random()),
             int32_t(random() % 0x10000),
             101};
    return records;
}

// The order and width of the fields must match those in Read, which passes no names and so can't
// notice a field out of place.
void Write(CKwStream& stream, const std::vector<Record>& records) {
    for (const Record& r : records) {
        stream.WriteInt2("ENTITY TYPE", r.type);
        stream.WriteInt8("ID", r.id);
        stream.WriteInt8("Layer ID", r.layer);
        stream.WriteInt8("Linetype ID", r.linetype);
        stream.WriteInt4("Color", r.color);
        stream.WriteInt4("Flags", r.flags);
        stream.WriteFloat8("Start X", r.x1);
        stream.WriteFloat8("Start Y", r.y1);
        stream.WriteFloat8("End X", r.x2);
        stream.WriteFloat8("End Y", r.y2);
    }
}

// Reads as many records as the vector already holds, so the caller sizes it like the one that was
// written.
void Read(CKwStream& stream, std::vector<Record>& records) {
    for (Record& r : records) {
        r.type = stream.ReadInt2();
        r.id = stream.ReadInt8();
        r.layer = stream.ReadInt8();
        r.linetype = stream.ReadInt8();
        r.color = stream.ReadInt4();
        r.flags = stream.ReadInt4();
        r.x1 = stream.ReadFloat8();
        r.y1 = stream.ReadFloat8();
        r.x2 = stream.ReadFloat8();
        r.y2 = stream.ReadFloat8();
    }
}

/// The same fields in the same order, for the floors. Each comes out of and goes to memory for itself.
template <class Records, class Each>
void ForEachField(Records& records, Each each) {
    // Records may be const or not, so the same loop serves for taking fields out and for filling
    // them in.
    for (auto& r : records) {
        each(r.type), each(r.id), each(r.layer), each(r.linetype), each(r.color), each(r.flags);
        each(r.x1), each(r.y1), each(r.x2), each(r.y2);
    }
}

// An empty instruction that claims to touch all memory. The compiler can't merge or drop the
// copies around it, so each field is moved by itself.
void KeepInMemory() { asm volatile("" ::: "memory"); }

}  // namespace

int main() {
    // At ten fields each, these make the million.
    const std::vector<Record> records = MakeRecords(100'000);
    std::vector<Record> read(records.size());
    std::vector<char> block(records.size() * RecordSize + 1), plain(block.size());
    const std::string file = (std::filesystem::temp_directory_path() / "stream.bench").string();
    const std::u16string path(file.begin(), file.end());

    bool fast = PrintRatio(
        "binary fields, written to memory and read", 4,
        [&] {
            CKwStream stream;
            stream.OpenMemory(block.data(), block.size());
            Write(stream, records);
            // Opening the same memory again takes the stream back to its start, where Read finds
            // the first record.
            stream.OpenMemory(block.data(), block.size());
            Read(stream, read);
        },
        [&] {
            char* to = plain.data();
            ForEachField(records, [&](const auto& value) {
                // Fields lie packed, so the eight bytes of the id start at offset 2; memcpy allows
                // that where a plain store through a pointer would need alignment.
                std::memcpy(to, &value, sizeof value);
                to += sizeof value;
                KeepInMemory();
            });
            const char* from = plain.data();
            ForEachField(read, [&](auto& value) {
                std::memcpy(&value, from, sizeof value);
                from += sizeof value;
                KeepInMemory();
            });
        });
    // Allows 32 characters for each field. The longest, such as -100000.00000000 with its line
    // end, needs 17, so the results of to_chars go unchecked.
    std::vector<char> text(records.size() * 10 * 32);
    fast &= PrintRatio(
        "the same fields, written to a text file and read", 3,
        [&] {
            // Replacing a file would wait for the disk.
            std::filesystem::remove(file);
            CKwStream stream;
            stream.text_mode = true;
            stream.Open(path, true);
            Write(stream, records);
            // Closed before it is opened for reading, so that the whole text is in the file by
            // then.
            stream.Close();
            stream.Open(path, false);
            Read(stream, read);
        },
        [&] {
            char* to = text.data();
            char* const end = to + text.size();
            ForEachField(records, [&](auto value) {
                // Floating values get eight decimals, so 12.5 becomes 12.50000000; whole numbers
                // are written as they are.
                if constexpr (std::is_floating_point_v<decltype(value)>)
                    to = std::to_chars(to, end, value, std::chars_format::fixed, 8).ptr;
                else
                    to = std::to_chars(to, end, value).ptr;
                *to++ = '\n';
            });
            const char* from = text.data();
            // Parsing stops at the line end, and the 1 steps over it to the next field.
            ForEachField(read, [&](auto& value) { from = std::from_chars(from, end, value).ptr + 1; });
        });
    std::filesystem::remove(file);
    return !fast;
}
