// records_test.cpp: entities as files of all ages hold them.
#include "foundation/stream.h"
#include "tests/entities/scene.h"

#include <cmath>
#include <fstream>
#include <functional>
#include <limits>
#include <numbers>

using std::numbers::pi;

namespace {

void Put(CKwStream& out, std::initializer_list<double> reals) {
    for (double value : reals) out.WriteFloat8(nullptr, value);
}
void PutByte(CKwStream& out, uint8_t value) { out.WriteInt1(nullptr, value); }

// One case: write puts the bytes this type stored at this version, and values pairs property ids
// with what they must give after loading. Booleans stand there as 0 or 1 beside the reals.
struct OldRecord {
    const char* name;
    int32_t type, version;
    std::function<void(CKwStream&)> write;
    std::vector<std::pair<int32_t, double>> values;  // by property
};

}  // namespace

TEST_F(Scene, OldRecordsAreRead) {
    const OldRecord records[] = {
        {"line with points in space",
         101,
         53,
         [](auto& out) {
             // Points still carry x, y, z. The end's height 9 becomes 3035, the start's 8 is
             // dropped, and 3123 and 3126 stay 0.
             Put(out, {1, 2, 8, 3, 4, 9});
         },
         {{3121, 1}, {3122, 2}, {3123, 0}, {3124, 3}, {3125, 4}, {3126, 0}, {3035, 9}}},
        {"line without heights",
         101,
         56,
         [](auto& out) {
             Put(out, {1, 2, 3, 4});
         },
         {{3124, 3}, {3123, 0}, {3126, 0}}},
        {"line",
         101,
         59,
         [](auto& out) {
             Put(out, {1, 2, 3, 4, 5, 6});
         },
         {{3123, 5}, {3126, 6}}},
        {"first circle",
         103,
         40,
         [](auto& out) {
             // Three reals precede the center and must be skipped, or 3201 would get 0 instead of
             // 3. The version 53 record below begins with the center.
             Put(out, {0, 0, 1, 3, 4, 9, 2});
         },
         {{3201, 3}, {3202, 4}, {3035, 9}, {3204, 2}}},
        {"circle in space",
         103,
         53,
         [](auto& out) {
             Put(out, {3, 4, 9, 2});
         },
         {{3201, 3}, {3035, 9}, {3204, 2}}},
        {"circle without a radius",
         103,
         62,
         [](auto& out) {
             // A stored radius of 0 is replaced by 1. No height stands between center and radius
             // any more.
             Put(out, {3, 4, 0});
         },
         {{3201, 3}, {3204, 1}}},
        {"arc without flags",
         104,
         38,
         [](auto& out) {
             Put(out, {0, 0, 1, 3, 4, 9, 2, 1, -2});
         },
         {{3231, 3}, {3035, 9}, {3234, 2}, {3235, 1}, {3236, -2}, {3250, 0}}},
        {"arc in space",
         104,
         53,
         [](auto& out) {
             Put(out, {3, 4, 9, 2, 1, -2}), PutByte(out, 1);
         },
         {{3035, 9}, {3236, -2}, {3250, 1}}},
        {"arc that turns and turns",
         104,
         62,
         [](auto& out) {
             // Start and sweep are reduced by whole turns: 7 loses one and becomes 7 - 2 pi, about
             // 0.717, and 5 pi loses two and becomes pi.
             Put(out, {3, 4, 2, 7, 5 * pi}), PutByte(out, 0);
         },
         {{3235, 7 - 2 * pi}, {3236, pi}}},
        {"first ellipse",
         109,
         40,
         [](auto& out) {
             Put(out, {0, 0, 1, 3, 4, 9, 5, 2, 1, 2, 0.5}), PutByte(out, 1);
         },
         {{3261, 3}, {3035, 9}, {3264, 5}, {3265, 2}, {3267, 1}, {3268, 2}, {3269, 0.5}, {3282, 1}}},
        {"construction line with a vector",
         108,
         37,
         [](auto& out) {
             // The direction is a vector, turned into an angle from 0 up: 0, -1 gives 1.5 pi, not
             // -pi / 2. No byte follows, so 3147 is 0.
             Put(out, {3, 4, 9, 0, -1, 0});
         },
         {{3141, 3}, {3035, 9}, {3144, 1.5 * pi}, {3147, 0}}},
        {"ray with a vector",
         108,
         53,
         [](auto& out) {
             Put(out, {3, 4, 9, 0, 2, 0}), PutByte(out, 1);
         },
         {{3144, pi / 2}, {3147, 1}}},
        {"first point",
         107,
         40,
         [](auto& out) {
             // Two integers come before the position, four reals and a text behind it. No property
             // is checked for them, but the size check below fails if the reader leaves them
             // unread.
             out.WriteInt4(nullptr, 7), out.WriteInt4(nullptr, 0);
             Put(out, {3, 4, 9, 1, 1, 1, 1});
             out.WriteText(nullptr, u"A text");
         },
         {{3102, 3}, {3103, 4}, {3035, 9}}},
        {"point in space",
         107,
         53,
         [](auto& out) {
             Put(out, {3, 4, 9});
         },
         {{3102, 3}, {3035, 9}}},
    };
    for (const OldRecord& record : records) {
        SCOPED_TRACE(record.name);
        char memory[300] = {};
        CKwStream stream;
        stream.OpenMemory(memory, sizeof memory);
        record.write(stream);
        // Opening the memory again starts the count anew, so this number has to be taken first.
        // Loading must use up exactly as much.
        const uint64_t size = stream.GetBytesMoved();
        stream.versioned = true;
        stream.file_version = record.version;
        stream.OpenMemory(memory, sizeof memory);
        QmDbEntity* entity = Block().New(static_cast<QmEntType>(record.type));
        ASSERT_TRUE(entity->LoadData(stream));
        EXPECT_EQ(stream.GetBytesMoved(), size) << "what follows would be misread";
        // Adding both getters lets one column serve reals and booleans, as the getter that does
        // not fit the property is expected to give 0.
        for (const auto& [id, value] : record.values)
            EXPECT_NEAR(Get(KwToHandle(entity), id) + qmPropGetBool(KwToHandle(entity), id), value, 1e-9) << id;
    }
}

TEST_F(Scene, ADamagedRealCostsOneValueAndNotTheDrawing) {
    void* arc = qmBlockAddArc(model, 3, 4, 2, 1, 2);
    char memory[300] = {};
    for (const double bad : {std::numeric_limits<double>::infinity(), std::nan("")}) {
        // Center x, y, radius, start, sweep.
        for (int field = 0; field < 5; ++field) {
            CKwStream stream;
            stream.OpenMemory(memory, sizeof memory);
            Entity(arc).SaveData(stream);
            // An arc's record begins with five reals of 8 bytes, so field 2, the radius, lies at
            // bytes 16 to 23. SaveData has just rewritten them all, which undoes the damage of the
            // pass before.
            std::memcpy(memory + 8 * field, &bad, sizeof bad);
            stream.OpenMemory(memory, sizeof memory);
            QmDbEntity* read = Block().New(EntArc);
            ASSERT_TRUE(read->LoadData(stream));
            // A damaged value falls back to its own default while its neighbours stay: with the
            // radius broken, the arc reads as 3, 4, 1, 1, 2.
            const double expected[] = {3, 4, 2, 1, 2}, defaults[] = {0, 0, 1, 0, 1};
            const int32_t ids[] = {3231, 3232, 3234, 3235, 3236};
            for (int i = 0; i < 5; ++i) EXPECT_EQ(Get(KwToHandle(read), ids[i]), (i == field ? defaults : expected)[i]);
        }
    }
}

TEST_F(Scene, UnknownKindsKeepTheirBytes) {
    const std::string data = "\1\2\3 anything\0 at all";
    char memory[200] = {};
    CKwStream stream;
    stream.OpenMemory(memory, sizeof memory);
    stream.WriteInt4(nullptr, static_cast<int32_t>(data.size()));
    stream.WriteData(nullptr, data.data(), data.size());
    stream.OpenMemory(memory, sizeof memory);
    QmDbEntity& custom = *Block().New(EntCustom);
    ASSERT_TRUE(custom.LoadData(stream));

    char again[200] = {};
    stream.OpenMemory(again, sizeof again);
    EXPECT_TRUE(custom.SaveData(stream));
    // Both buffers began as zeros, so comparing them whole also shows that nothing was written
    // behind the record.
    EXPECT_EQ(std::memcmp(again, memory, sizeof memory), 0);
    EXPECT_EQ(qmBlockAddClone(model, KwToHandle(&custom)), nullptr);
    EXPECT_EQ(custom.GetPropCount(), 0);

    // More than there is, and less than nothing.
    for (const int32_t size : {100'000'000, -1}) {
        std::memcpy(memory, &size, sizeof size);
        stream.OpenMemory(memory, sizeof memory);
        EXPECT_FALSE(custom.LoadData(stream));
        stream.OpenMemory(again, sizeof again);
        EXPECT_TRUE(custom.SaveData(stream));
        // Four bytes are the count alone: a failed load also drops what an earlier one had
        // brought.
        EXPECT_EQ(stream.GetBytesMoved(), 4u) << "holds nothing now";
    }
}

TEST_F(Scene, UnknownKindsAreKeptWholeInTextFiles) {
    // Far longer than any other line.
    std::string data(20'000, '\0');
    // As 7 and 256 share no factor, all byte values occur, line ends and zeros among them, and the
    // text format has to carry them unharmed.
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<char>(i * 7);
    std::vector<char> memory(data.size() + 5), again(memory);
    CKwStream stream;
    stream.OpenMemory(memory.data(), memory.size());
    stream.WriteInt4(nullptr, static_cast<int32_t>(data.size()));
    stream.WriteData(nullptr, data.data(), data.size());
    stream.OpenMemory(memory.data(), memory.size());
    ASSERT_TRUE(Block().New(EntCustom)->LoadData(stream));
    // The line follows the long entity in the file, so it is found again only if the reader stops
    // exactly where the data ends.
    void* const line = qmBlockAddLine(model, 1, 2, 3, 4);
    ASSERT_EQ(qmDrwSave(drawing, (engine.folder / "a.qmt").u16string().c_str(), 0, nullptr), 1);
    // Asked for before loading, which replaces the drawing's contents; afterwards the model is
    // fetched anew and the line is found by this id.
    const int32_t line_id = qmPropGetInt(line, 3001);
    ASSERT_EQ(qmDrwLoad(drawing, (engine.folder / "a.qmt").u16string().c_str(), nullptr, nullptr), 1);

    void* const loaded = qmDrwGetFirstObject(drawing, 5);
    stream.OpenMemory(again.data(), again.size());
    EXPECT_TRUE(Entity(qmBlockGetFirstEnt(loaded)).SaveData(stream));
    EXPECT_EQ(again, memory);
    EXPECT_EQ(Get(qmBlockGetEntByID(loaded, line_id), 3125), 4);
}

TEST_F(Scene, ALineInATextFile) {
    qmBlockAddLine(model, 1, 2, 4, 6);
    qmDrwRegenViews(drawing, nullptr);
    const std::filesystem::path file = engine.folder / "line.qmt";
    ASSERT_EQ(qmDrwSave(drawing, file.u16string().c_str(), 0, nullptr), 1);
    std::ifstream in(file, std::ios::binary);
    const std::string text(std::istreambuf_iterator<char>(in), {});
    const size_t begin = text.find("// Int 2 ENTITY TYPE: LINE -----------\r\n101\r\n// Int 8 ID\r\n");
    ASSERT_NE(begin, text.npos);
    const size_t color = text.find("// Int 4 Color", begin);
    ASSERT_NE(color, text.npos);
    // Each value has a comment with type and name above it; 4-byte reals have six decimals, 8-byte
    // ones eight. The heights come after both points, as in the version 59 record.
    EXPECT_TRUE(text.substr(color).starts_with(
        "// Int 4 Color\r\n-2147483392\r\n// Float 4 Linetype scale\r\n1.000000\r\n// Int 4 Flags\r\n0\r\n"
        "// Int 2 Lineweight\r\n-1\r\n// Float 8 Z coord\r\n0.00000000\r\n// Int 4 UserData\r\n0\r\n"
        "// Float 8 Start X\r\n1.00000000\r\n// Float 8 Start Y\r\n2.00000000\r\n// Float 8 End X\r\n4.00000000\r\n"
        "// Float 8 End Y\r\n6.00000000\r\n// Float 8 Start Z\r\n0.00000000\r\n// Float 8 End Z\r\n0.00000000\r\n"))
        << text.substr(color, 500);
}
