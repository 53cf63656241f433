// old_versions_test.cpp: a small drawing as every version of the format kept it, and what we make of it.
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "database/view.h"
#include "entities/line.h"
#include "foundation/options.h"
#include "foundation/stream.h"

#include <gtest/gtest.h>

namespace {

// 36 characters and the closing zero, so Guid + 36 is the end of the text.
constexpr char Guid[] = "01234567-89ab-cdef-0123-456789abcdef";

/// In old files it takes 4 bytes, which have to be extended.
constexpr int64_t LineId = -100;

// Text differs from Binary in the stream's text_mode. Memory differs in the width of ids and in
// being loaded from a block, not a file.
enum Form { Binary, Text, Memory };

// Writes a drawing field by field as version v laid it out. Nothing tells the reader where a field
// begins, so one value too many or too few shifts what comes after it. The values mostly differ
// from one another and from the defaults, so that the test can tell which field was read, and
// whether it was read at all.
class OldWriter {
public:
    OldWriter(CKwStream& out, int version, Form form, bool all_kinds = false)
        : out(out), v(version), in_memory(form == Memory), all_kinds(all_kinds) {}

    void WriteDrawing() {
        // "QMD" and four digits make seven characters, and the closing zero is the eighth: version
        // 31 gives QMD0031 and a zero, all of them written.
        char signature[8];
        std::snprintf(signature, sizeof signature, "QMD%04d", v);
        out.WriteData("", signature, 8);
        // A length and as many bytes, which the text form does not have.
        if (!out.text_mode) {
            out.WriteInt4("", 3);
            out.WriteData("", "abc", 3);
        }
        WriteOwnValues();
        WriteTables();
        WriteBlocks();
        WriteViews();
    }

private:
    // Ids from 2 to 10, used both in the records' own heads and wherever another record refers to
    // them. The other ids of records and entities, such as 11, LineId and those from 1001 on, must
    // stay clear of these.
    enum { Continuous = 2, Layer, TextStyle, DimStyle, Mline, Model, Paper, View, Layout };

    CKwStream& out;
    const int v;
    const bool in_memory;
    /// Else the blocks hold only lines.
    const bool all_kinds;

    // Three layouts: 8 bytes from version 49 on and in memory, a plain 4 bytes below 40, and from
    // 40 to 48 4 bytes followed by 4 more. The 12345 in those must not get into the id, as the
    // test expects LineId back unchanged.
    void Id(int64_t id) {
        if (v >= 49 || in_memory) return out.WriteInt8("", id);
        out.WriteInt4("", static_cast<int32_t>(id));
        if (v >= 40) out.WriteInt4("", 12345);
    }
    void Reals(std::initializer_list<double> values) {
        for (const double value : values) out.WriteFloat8("", value);
    }
    /// Not a number, as it may stand where nobody looks any more.
    void Unused(int count) {
        while (count-- > 0) out.WriteInt8("", -1);
    }
    void Bytes(std::initializer_list<int> values) {
        for (const int value : values) out.WriteInt1("", static_cast<uint8_t>(value));
    }
    // The head that table records, blocks and views start with. The data bit is set in all
    // versions, though the data itself follows only from 45 on, and it must not stay in the flags:
    // the layer is written with 2 and expected to have 2.
    void Base(int64_t id, const char16_t* name, uint32_t flags = 0) {
        constexpr uint32_t has_data = 0x40000000;
        Id(id);
        out.WriteText("", name);
        out.WriteText("", u"about");
        out.WriteInt4("", static_cast<int32_t>(flags | has_data));
        if (v < 45) return;
        for (int i = 0; i < 5; ++i) out.WriteInt4("", i);
        Reals({0, 1, 2, 3, 4});
        out.WriteInt4("", 3);
        // The line break belongs to the 3 bytes, so in the text form the data has to be read by
        // its length and not up to the end of a line.
        out.WriteRaw("x\ny", 3);
    }

    void WriteOwnValues() {
        if (v >= 34) out.WriteText("", std::u16string(Guid, Guid + 36));
        if (v >= 46) out.WriteText("", u"comment");
        // One integer below version 46, ten from there on: 70 to 79, so that user_ints[9] is 79 or
        // stays 0.
        for (int i = 0; i < (v >= 46 ? 10 : 1); ++i) out.WriteInt4("", 70 + i);
        for (int i = 0; i < 10 && v >= 46; ++i) out.WriteFloat8("", i);
        for (int i = 0; i < 10 && v >= 46; ++i) out.WriteText("", i ? u"" : u"string");
        out.WriteInt4("", 2);
        out.WriteData("", "xy", 2);

        // From version 47 on, eight colours numbered by their place. The test looks at the first
        // and the last, cursor_model as 1 and back_paper as 8, which shows that none was skipped
        // between them.
        for (int i = 1; i <= 8 && v >= 47; ++i) out.WriteInt4("", i);
        if (v >= 48) {
            out.WriteInt2("", 34);
            out.WriteFloat4("", 5);
            Bytes({7});  // out of range
            // More than a full turn: the test expects 7 less two pi, about 0.717.
            out.WriteFloat8("", 7);
            Bytes({1, 4});
        }
        out.WriteInt4("", 255);
        out.WriteInt4("", 254);
        out.WriteInt2("", 50);
        out.WriteInt2("", 30);
        out.WriteInt2("", 10);
        Bytes({1});
        out.WriteFloat4("", 2);
        Bytes({6});
        // Before version 48 the point mode and size stand here. Odd versions get a size of 6 and
        // keep the mode 35. Even ones get 0, for which the test expects the mode of the options,
        // 33, and a size of -3: so version 33 gives 35 and 6, version 34 gives 33 and -3.
        if (v < 48) {
            out.WriteInt2("", 35);
            out.WriteFloat4("", v % 2 ? 6.0 : 0);
        }
        // Filler that has to be skipped by its exact length, or the tables would be read from the
        // wrong place.
        if (v < 47) out.WriteData("", std::string(230, 'x').data(), 230);
        if (v >= 50) Bytes({4, 5});
        if (v >= 56) Bytes({1});
        if (v >= 57) {
            Bytes({2});
            out.WriteFloat4("", 3);
        }
    }

    // The tables in the order of the format. Each one written with records has their number first
    // and the id of the current record last, which is why a record's id often comes twice.
    void WriteTables() {
        out.WriteInt4("", 1);
        Base(Continuous, u"Continuous", 1);
        out.WriteText("", u"");
        out.WriteFloat8("", 1);
        Bytes({0});
        Id(Continuous);

        out.WriteInt4("", 1);
        Base(Layer, u"Walls", 2);
        // A layer cannot take its colour from a layer, so the test expects this one to become
        // KwColorForeground.
        out.WriteInt4("", static_cast<int32_t>(KwColorByLayer));
        out.WriteInt4("", 0x0000FF);
        Id(Continuous);
        out.WriteInt2("", 70);
        Reals({1, 2});
        Id(Layer);
        out.WriteInt4("", 3);
        const char16_t* const filters[] = {u"root", u"used", u"Group"};
        // Types 0, 1 and 3 take the names at 0, 1 and 2, which is what std::min is for. The type 3
        // comes last because the list of layers written after the loop belongs to it.
        for (int type : {0, 1, 3}) {
            out.WriteInt4("", type ? 2 : 1);
            out.WriteText("", filters[std::min(type, 2)]);
            out.WriteInt4("", type);
        }
        out.WriteInt4("", 1);
        Id(Layer);
        // Written in another case than the filter's own name "Group". The test expects the current
        // filter to be the one that holds the layer.
        out.WriteText("", u"group");
        Bytes({1, 1});
        out.WriteInt4("", 1);
        Id(17);
        out.WriteText("", u"State");
        out.WriteInt4("", 1);
        Id(Layer);
        Bytes({0, 1, 0});
        out.WriteInt4("", 1);
        out.WriteInt4("", 2);
        Id(0);
        // The line weight that the saved state keeps for the layer, apart from the layer's own 70.
        out.WriteInt2("", 13);

        out.WriteInt4("", 1);
        Base(TextStyle, u"Small");
        out.WriteText("", u"simplex");
        Reals({0.25, 0.75, 3, 0.5});
        Bytes({4});
        Reals({1.5, 0.25});
        Id(TextStyle);
        // Version 41 has neither the obsolete list nor dimension styles, so neither condition can
        // be widened to meet the other.
        if (v < 41) WriteObsoleteList();
        if (v >= 42) WriteDimStyle();
        if (v >= 57) {
            out.WriteInt4("", 1);
            Base(Mline, u"Double");
            out.WriteInt4("", 1);
            Reals({1, 2});
            Bytes({1});
            out.WriteInt4("", 3);
            Id(Continuous);
            out.WriteFloat8("", 0.5);
            Id(Mline);
        }
        out.WriteInt4("", 0);
    }

    // The flags of an entry decide its length: none adds nothing, 0x1000 an id and one number,
    // 0x2000 an id and two numbers. The three entries cover nothing, the first alone and both
    // together. In version 31 as a binary file the last has 4 + 8 + 4 + 16 = 32 bytes more than
    // the first.
    void WriteObsoleteList() {
        out.WriteInt4("", 3);
        for (const int flags : {0, 0x1000, 0x3000}) {
            Id(1);
            out.WriteText("", u"old");
            out.WriteText("", u"older");
            out.WriteInt4("", flags);
            if (flags & 0x1000) Id(2), Unused(1);
            if (flags & 0x2000) Id(2), Unused(2);
            out.WriteInt2("", 1);
            Unused(1);
        }
        Id(0);
    }

    /// The numbers are those of the fields in the order of version 60; -1, -2 and -8 stand for fields that were given
    /// up, by their size, and -16 for data.
    void WriteDimStyle() {
        static constexpr int before_60[] = {1,  -1, -1, -8, -8, -16, 2,  4,  5,  6,  7,  8,  -8, -8, 11,
                                            12, 13, 14, -1, 17, 18,  -1, 19, -1, -1, -8, 21, -8, -1, -1,
                                            -1, -8, -8, 22, -8, -1,  20, -1, 24, -2, -1, -2, -1, 3,  9,
                                            -1, -1, -1, -1, -2, -1,  -1, 23, -1, -2, 10, -2, 15, 16};
        // Bytes taken by each field, with a 0 in front so that the field's number is the index:
        // field 2 takes 8, field 17 takes 16.
        static constexpr int sizes[] = {0, 2, 8, 2, 2, 8, 2, 2, 2, 2, 2, 8, 8, 8, 8, 2, 2, 16, 8, 8, 1, 1, 8, 2, 1};
        // A field's value is its own number, so an expected 14 means that field 14 was read.
        // Negative values, those of the given up fields, come out as -1 bits, 255 or -2, which
        // would show up if they were taken for a real one.
        const auto write = [&](int size, int value) {
            if (size == 1) out.WriteInt1("", static_cast<uint8_t>(value));
            if (size == 2) out.WriteInt2("", static_cast<int16_t>(value));
            if (size == 8) value < 0 ? Unused(1) : out.WriteFloat8("", value);
            if (size == 16 && v >= 60) out.WriteText("", u"<> mm");
            // Exactly 16 bytes: five of text, a zero and ten x. The text has to end at the zero,
            // as the test expects "<> mm" and no x.
            if (size == 16 && v < 60) out.WriteData("", "<> mm\0xxxxxxxxxx", 16);
        };
        out.WriteInt4("", 1);
        Base(DimStyle, u"Plan");
        if (v >= 60)
            for (int field = 1; field <= 24; ++field) write(sizes[field], field);
        else
            for (const int field : before_60) write(field < 0 ? -field : sizes[field], field);
        // The arrows' ids, of which the test checks the last as leader_arrow. The text style and
        // then the current style follow.
        for (const int arrow : {3, 4, 5}) Id(arrow);
        Id(TextStyle);
        Id(DimStyle);
    }

    void WriteBlocks() {
        out.WriteInt4("", 2);
        out.WriteInt4("", 2);
        for (const bool paper : {false, true}) {
            Base(paper ? Paper : Model, paper ? u"*Paper_Space" : u"*Model_Space", 1);
            Bytes({paper ? 2 : 1});
            Reals({1, 2, 3});
            Bytes({0});
            // Six numbers that only the model space has, and only from version 36 to 53.
            if (36 <= v && v <= 53 && !paper) Unused(6);
            if (all_kinds && !paper)
                WriteKinds();
            else
                out.WriteInt4("", 1);
            // Written last in both blocks, after the other kinds if there are any, and counted in
            // the number before them. Hence WriteKinds counts one entity more than it writes.
            WriteLine(paper ? 11 : LineId);
        }
    }

    // The part that entities of all kinds start with. Flags take 2 bytes below version 41 and 4
    // from there on, where the two high bits do not fit into the old size. The selected bit is
    // there to be dropped on loading, and the old mark is expected to last only from version 58
    // on.
    void WriteCommon(int16_t type, int64_t id) {
        constexpr int32_t has_border = 0x20, has_old_data = 0x1000, selected = 8, old_mark = 0x20000,
                          has_data = 0x80000;
        out.WriteInt2("", type);
        Id(id);
        Id(Layer);
        Id(Continuous);
        out.WriteInt4("", 0x112233);
        out.WriteFloat4("", 4);
        const int32_t flags = has_border | has_old_data | selected;
        if (v >= 41)
            out.WriteInt4("", flags | old_mark | has_data);
        else
            out.WriteInt2("", flags);
        out.WriteInt2("", 15);
        out.WriteInt4("", 0x445566);
        // From version 54 on the height stands here. Before that it is among the numbers of the
        // kind itself, as in WriteLine.
        if (v >= 54) out.WriteFloat8("", 9);
        out.WriteInt4("", 321);
        if (v >= 51) {
            // Version 51 alone has these 16 bytes before the data.
            if (v == 51) out.WriteData("", "0123456789abcdef", 16);
            out.WriteInt4("", 2);
            // Four bytes follow a count of 2, and the test expects the entity to have 2 bytes of
            // data.
            out.WriteRaw("\0\0no", 4);
        }
        if (41 <= v && v <= 53) Unused(3);
    }
    // Before version 54 a number follows the start and the height follows the end. From 59 on two
    // more come last, and the test expects the second of them, 6, as end_z, while z stays at the 9
    // of the common part.
    void WriteLine(int64_t id) {
        WriteCommon(101, id);
        out.WriteFloat8("", 1), out.WriteFloat8("", 2);
        if (v < 54) Unused(1);
        out.WriteFloat8("", 3), out.WriteFloat8("", 4);
        if (v < 54) out.WriteFloat8("", 9);
        if (v >= 59) Reals({5, 6});
    }

    /// The point that an entity is known by, with its height.
    void Place(double x, double y) {
        if (v < 41) Unused(3);
        // The height is written here whatever the version, which fits 40 and 53, the two that
        // write these kinds. From 54 on it would stand twice.
        Reals({x, y, 9});
    }
    void Lined(std::initializer_list<double> values, const char16_t* text) {
        Reals(values);
        out.WriteText("", text);
    }
    /// Entities of the kinds that these versions had, and before them their number, with one for the line.
    void WriteKinds() {
        const bool has_dimensions = v >= 42;
        // 17 kinds and the line make 18, and seven dimensions bring it to 25. Whoever adds a kind
        // here has to raise both numbers and add it to the test's list at the same place.
        out.WriteInt4("", has_dimensions ? 25 : 18);
        int64_t id = 1000;
        const auto begin = [&](int16_t type) { WriteCommon(type, ++id); };

        begin(102);
        out.WriteInt4("", 0x1 | 0x80);
        Bytes({0});
        if (v < 41) Unused(3);
        out.WriteFloat8("", 9);
        out.WriteInt4("", 3);
        // Corners (0, 0), (10, 0) and (10, 10), with a bulge of 1, a half circle, on the second
        // side. The triangle has 50 and the half circle of radius 5 has 39.26991, hence the
        // 89.26991 in the test.
        Reals({0, 0, 0, 10, 0, 1, 10, 10, 0});
        begin(103), Place(1, 2), Reals({3});
        begin(104), Place(1, 2), Reals({3, 0.5, 1}), Bytes({1});
        begin(107);
        if (v < 41) Id(5);
        Reals({1, 2, 9});
        if (v < 41) Unused(4), out.WriteText("", u"old");
        begin(108), Reals({1, 2, 9, 0, 5}), Unused(1), Bytes({1});
        begin(109), Place(1, 2), Reals({4, 3, 0.5, 0, 0}), Bytes({0});
        begin(118), Place(1, 2), Reals({4, 3, 0.5, 1}), Bytes({1});

        begin(110), Id(TextStyle), Place(1, 2), Reals({4, 1, 0.5, 0.25, 0.125}), Bytes({4, 0});
        out.WriteText("", u"one line");
        begin(111), Id(TextStyle), Reals({1, 2, 9, 4, 1, 0.5}), Bytes({4});
        out.WriteText("", u"system");
        begin(122), Id(TextStyle), Place(1, 2), Reals({4, 0.5}), Bytes({4, 0});
        // The \P is a line break within the text, which the test expects as "two\nlines".
        Lined({20, 1, 0}, u"two\\Plines");
        begin(123), Place(1, 2), Reals({30, 1}), Bytes({1}), Id(TextStyle), Reals({4, 1, 0}), Bytes({1});
        out.WriteText("", u"around");
        begin(120), out.WriteInt2("", 0), Id(TextStyle), Place(1, 2), Reals({4, 1, 0.5, 0}), Bytes({0, 0});
        for (const char16_t* const text : {u"TAG", u"Which?", u"value"}) out.WriteText("", text);

        begin(124), out.WriteText("", u"LINES"), Bytes({0, 0, 0, 1}), Reals({1, 0.5, 2, 9}), Bytes({1});
        Reals({0, 0, 0, 0, 1, 0}), out.WriteInt2("", 0);
        out.WriteInt4("", 3), Reals({0, 0, 10, 0, 10, 10}), out.WriteInt2("", 1), out.WriteInt4("", 3);
        begin(125), Bytes({0}), Reals({1, 2, 0, 10, 10, 1.5});
        begin(126), Bytes({2}), Reals({1, 2, 3, 4, 5, 6, 7, 8, 10, 7, 8, 10});
        begin(141), out.WriteInt4("", 0), Bytes({1}), Reals({15}), out.WriteInt4("", 2);
        // Two points of five numbers each, (1, 2) and (101, 2), which are 100 apart: the test
        // expects "100.0".
        Reals({1, 2, 0, 0, 0, 101, 2, 0, 0, 0});
        begin(105), Id(Paper), Place(1, 2), Reals({0.5, 2, 3}), Unused(1), out.WriteInt2("", 0);
        if (!has_dimensions) return;

        const auto dimension = [&](int16_t type, int32_t marks) {
            begin(type);
            Id(DimStyle);
            out.WriteInt4("", marks);
        };
        dimension(131, 0), Lined({0, 0, 10, 5, 5, 8, 9, 0}, u"text");
        dimension(132, 0), Lined({0, 0, 10, 0, 5, 8, 9}, u"text");
        dimension(133, 0), Lined({1, 2, 5, 8, 9}, u"text");
        // This kind and the next get the same numbers. From (0, 0) to (3, 4) is 5, which the test
        // expects here, and twice that, 10, for 135.
        dimension(134, 0), Lined({0, 0, 3, 4, 9, 12, 9}, u"text");
        dimension(135, 0), Lined({0, 0, 3, 4, 9, 12, 9}, u"text");
        dimension(136, 0), Lined({0, 0, 10, 0, 0, 10, 5, 5, 0.5, 9}, u"text");
        dimension(137, 0), Lined({0, 0, 20, 10, 3, 9}, u"text"), Bytes({1});
    }

    void WriteViews() {
        // 1 before version 54 and 0 after, the number of unused values that follow each pair of
        // the grid.
        const int z = v < 54;
        out.WriteInt4("", 2);
        for (const bool layout : {false, true}) {
            Base(layout ? Layout : View, layout ? u"Layout1" : u"");
            Id(layout ? Paper : Model);
            // The larger corner comes first, and the test expects the box put in order, from (0,
            // 0) to (10, 20).
            Reals({10, 20, 0, 0});
            Bytes({1});
            Reals({-50, -60, 70, 80});
            Bytes({1});
            if (v < 36) Unused(2);
            Bytes({1});
            if (v < 36) {
                // Below version 36 the step comes before the origin, and later the other way
                // round. Both have to end up as the origin (1, 3) and the step (2, 4).
                Reals({2, 4, 1, 3});
                Unused(1);
            } else {
                Reals({1, 3}), Unused(z);
                Reals({2, 4}), Unused(z);
                // The 5 is taken for x, but for 1.4 the test expects 10 in y, the same as when the
                // file has no such numbers.
                Reals({5, 1.4}), Unused(z);
            }
            Bytes({1, 1});
            out.WriteInt4("", 6);
            Bytes({1, 3, 0, 1});
            out.WriteFloat8("", 2.5);
            Bytes({1, 2});
            Reals({0.25, 0.125});
            // Without a page, in versions 31 and 32, the layout is expected to have the paper code
            // 5 and a drawing length of 1.
            if (layout && v >= 33) WritePage();
        }
        Id(View);
    }

    void WritePage() {
        Bytes({1});
        out.WriteInt2("", 4);
        Reals({297, 420});
        Bytes({1});
        Reals({5, 6});
        Bytes({3});
        // The last number is a scale of 0.01, which the test expects as 100 units of the drawing:
        // 1 / 0.01.
        Reals({1, 2, 3, 4, 5, 6, 0.01});
        Bytes({5});
        out.WriteInt2("", 2);
    }
};

// The engine is declared before the drawing, so it is there when the drawing is made, and still
// there when the destructor deletes it.
class OldVersion : public testing::TestWithParam<std::tuple<int, Form>> {
protected:
    const int v = std::get<int>(GetParam());
    const Form form = std::get<Form>(GetParam());
    TestEngine engine;
    void* const handle = qmCreateDrawing();
    QmDrawing& drawing = *AsDrawing(handle);

    ~OldVersion() override { qmDeleteDrawing(handle); }

    // Writes the drawing, loads it into the one of the test and returns what the loader does, 1
    // for success.
    int WriteAndLoad(bool all_kinds = false) {
        CKwStream stream;
        if (form == Memory) {
            // The loader is given no size and has to find the end by what it reads. The block must
            // have room for the largest drawing written, the one with all kinds.
            std::string block(20000, '\0');
            stream.OpenMemory(block.data(), block.size());
            OldWriter(stream, v, form, all_kinds).WriteDrawing();
            return qmDrwLoadMem(handle, block.data(), nullptr);
        }
        const std::u16string file = (engine.folder / (form == Text ? "old.qmt" : "old.qmd")).u16string();
        stream.text_mode = form == Text;
        stream.Open(file, true);
        OldWriter(stream, v, form, all_kinds).WriteDrawing();
        // Closed before loading, so that the loader finds the whole file.
        stream.Close();
        return qmDrwLoad(handle, file.c_str(), nullptr, nullptr);
    }
    template <class Record>
    const Record& Find(int32_t table, const char16_t* name) {
        // The cast is not checked: Record has to be the type that the table holds, and the name
        // has to exist.
        return *static_cast<Record*>(AsRecord(qmDrwGetObjectByName(handle, table, name)));
    }
};

std::string GetName(const testing::TestParamInfo<std::tuple<int, Form>>& info) {
    static constexpr const char* forms[] = {"Binary", "Text", "Memory"};
    return forms[std::get<Form>(info.param)] + std::to_string(std::get<int>(info.param));
}

}  // namespace

// Range leaves out its end, so these are versions 31 to 62 in three forms, 96 cases, with names
// such as Text45.
INSTANTIATE_TEST_SUITE_P(All, OldVersion,
                         testing::Combine(testing::Range(31, 63), testing::Values(Binary, Text, Memory)), GetName);

TEST_P(OldVersion, IsLoaded) {
    // Three different values, set before loading, show where a setting came from if the file does
    // not have it. Below version 48 aunits is expected from the options, 2, and not as the 3 that
    // the header had before.
    drawing.header.aunits = 3;
    Options->aunits = 2;
    Options->pdmode = 33;
    ASSERT_EQ(WriteAndLoad(), 1);

    const QmDrawingHeader& header = drawing.header;
    EXPECT_EQ(drawing.GetGuidText() == std::u16string(Guid, Guid + 36), v >= 34);
    EXPECT_EQ(drawing.comment, v >= 46 ? u"comment" : u"");
    EXPECT_EQ(drawing.user_ints[0], 70);
    EXPECT_EQ(drawing.user_ints[9], v >= 46 ? 79 : 0);
    EXPECT_EQ(drawing.user_strings[0], v >= 46 ? u"string" : u"");
    ASSERT_EQ(drawing.extra_data.GetSize(), 2);
    EXPECT_EQ(std::memcmp(drawing.extra_data.GetBytes(), "xy", 2), 0);
    EXPECT_EQ(header.cursor_model, v >= 47 ? 1u : 0xFFFFFFu);
    EXPECT_EQ(header.back_paper, v >= 47 ? 8u : 0xA9A9A9u);
    EXPECT_EQ(header.aunits, v >= 48 ? 3 : 2);
    EXPECT_EQ(header.pdmode, v >= 48 ? 34 : v % 2 ? 35 : 33);
    EXPECT_EQ(header.pdsize, v >= 48 ? 5 : v % 2 ? 6 : -3);
    EXPECT_NEAR(header.angbase, v >= 48 ? 7 - TwoPi : 0, 1e-9);
    EXPECT_EQ(header.color, 255u);
    EXPECT_EQ(header.lineweight, 50);
    EXPECT_EQ(header.insunits, 6);
    EXPECT_EQ(header.lunits, v >= 50 ? 4 : 2);
    EXPECT_EQ(header.luprec, v >= 50 ? 5 : 3);
    EXPECT_EQ(header.sync_zoom, v >= 56);
    EXPECT_EQ(header.mline_scale, v >= 57 ? 3 : 1);

    // What every drawing needs is there, whether the file had it or not.
    const int counts[] = {2, 3, 2, v >= 42 ? 2 : 1, 2, 0, 2, v >= 57 ? 2 : 1};
    // The tables are numbered from 1, the counts from 0. The file has a single layer, yet 2 are
    // expected, as missing ones are added.
    for (int table = 1; table <= 8; ++table) EXPECT_EQ(qmDrwCountObjects(handle, table), counts[table - 1]) << table;

    const auto& layer = Find<QmDbLayer>(1, u"walls");
    EXPECT_EQ(layer.GetDescription(), u"about");
    EXPECT_EQ(layer.flags, 2u);
    EXPECT_EQ(layer.user_reals[4], v >= 45 ? 4 : 0);
    EXPECT_EQ(layer.xdata.GetSize(), v >= 45 ? 3 : 0);
    EXPECT_EQ(layer.color, KwColorForeground);
    EXPECT_EQ(layer.lineweight, 70);
    EXPECT_EQ(drawing.layers->active, &layer);
    EXPECT_EQ(drawing.layers->filters.FindCurrent()->layers, std::vector<uint64_t>{layer.id});
    ASSERT_EQ(drawing.layers->states.size(), 1u);
    EXPECT_EQ(drawing.layers->states[0]->layers[0].lineweight, 13);

    EXPECT_EQ(Find<QmDbTextStyle>(3, u"Small").char_spacing, 0.25);
    if (v >= 42) {
        const auto& style = Find<QmDbDimStyle>(4, u"Plan");
        const auto& set = style.set;
        EXPECT_EQ(set.angle_precision, 1);
        EXPECT_EQ(set.arrow_size, 2);
        EXPECT_EQ(set.angle_format, 3);
        EXPECT_EQ(set.angle_zeros, 4);
        EXPECT_EQ(set.text_color, 8);
        EXPECT_EQ(set.precision, 8);
        EXPECT_EQ(set.separator, 10);
        EXPECT_EQ(set.measure_scale, 14);
        EXPECT_EQ(set.extension_lineweight, 16);
        EXPECT_EQ(set.text_template, u"<> mm");
        EXPECT_EQ(set.overall_scale, 19);
        EXPECT_EQ(set.text_above, 20);
        EXPECT_EQ(set.text_horizontal, 21);
        EXPECT_EQ(set.text_height, 22);
        EXPECT_EQ(set.zeros, 24);
        EXPECT_EQ(set.leader_arrow, 5);
        EXPECT_EQ(style.text_style, &Find<QmDbTextStyle>(3, u"Small"));
    }
    if (v >= 57) {
        EXPECT_EQ(Find<QmDbMlineStyle>(8, u"Double").GetLineOffset(0), 0.5);
    }

    const QmDbBlock& model = *drawing.GetModelSpace();
    EXPECT_EQ(model.base_z, 3);
    ASSERT_EQ(model.CountEntities(), 1u);
    const auto& line = *static_cast<const QmDbLine*>(model.GetFirst());
    EXPECT_EQ(line.id, static_cast<uint64_t>(LineId));
    EXPECT_EQ(line.layer, &layer);
    EXPECT_EQ(line.color, 0x112233u);
    EXPECT_EQ(line.border_color, 0x445566u);
    EXPECT_EQ(line.ltscale, 4);
    EXPECT_EQ(line.lineweight, 15);
    EXPECT_EQ(line.key, 321);
    EXPECT_FALSE(line.IsSelected());
    EXPECT_EQ(line.Has(EntOldMark), v >= 58);
    EXPECT_EQ(line.xdata.GetSize(), v >= 51 ? 2 : 0);
    EXPECT_EQ(line.GetValue().start, CGePoint(1, 2));
    EXPECT_EQ(line.GetValue().end, CGePoint(3, 4));
    EXPECT_EQ(line.z, 9);
    EXPECT_EQ(line.GetValue().end_z, v >= 59 ? 6 : 0);

    const QmDbView &view = *drawing.views->GetFirst(), &layout = *view.GetNext();
    EXPECT_EQ(view.block, &model);
    EXPECT_TRUE(view.IsFixed());
    EXPECT_EQ(view.view_box, CGeRect(0, 0, 10, 20));
    EXPECT_EQ(view.limits, CGeRect(-50, -60, 70, 80));
    EXPECT_EQ(view.grid_origin, CGePoint(1, 3));
    EXPECT_EQ(view.grid_step, CGePoint(2, 4));
    EXPECT_EQ(view.bold_step_x, v >= 36 ? 5 : 10);
    EXPECT_EQ(view.bold_step_y, 10);
    EXPECT_EQ(view.osnap.modes, 6u);
    EXPECT_EQ(view.polar.increment, 3);
    EXPECT_EQ(view.polar.GetAngleCount(), 2);
    EXPECT_EQ(layout.GetName(), u"Layout1");
    EXPECT_TRUE(layout.IsLayout());
    EXPECT_EQ(layout.page->paper.code, v >= 33 ? 4 : 5);
    EXPECT_EQ(layout.page->print.drawing_length, v >= 33 ? 100 : 1);
    EXPECT_EQ(drawing.views->active, &view);

    // Ids go on behind the largest one, and no two are the same.
    std::set<uint64_t> ids;
    size_t records = 0;
    for (int32_t table = 1; table <= 8; ++table)
        for (const QmDbTableRecord* record = drawing.GetTable(table)->GetFirst(); record;
             record = record->GetNext(), ++records)
            ids.insert(record->id);
    // The set drops duplicates, so it is as large as the number of records only if no id came
    // twice.
    EXPECT_EQ(ids.size(), records);
    EXPECT_FALSE(ids.contains(0));
}

/// One with heights and styles of the first entities, and the last before both changed.
TEST_P(OldVersion, KeepsEveryKind) {
    // The other versions pass here without loading anything.
    if (v != 40 && v != 53) return;
    ASSERT_EQ(WriteAndLoad(true), 1);
    const struct {
        int32_t type, id;
        const char16_t* value;
    } kinds[] = {
        {102, 3309, u"89.26991"}, {103, 3204, u"3.0"},        {104, 3244, u"3.0"},    {107, 3103, u"2.0"},
        {108, 3142, u"2.0"},      {109, 3265, u"3.0"},        {118, 3377, u"1.0"},    {110, 3402, u"one line"},
        {111, 3432, u"system"},   {122, 3452, u"two\nlines"}, {123, 3482, u"around"}, {120, 3733, u"value"},
        {124, 3633, u"2.0"},      {125, 3745, u"10.0"},       {126, 3929, u"10.0"},   {141, 3771, u"100.0"},
        {105, 3537, u"3.0"},      {131, 4003, u"10.0"},       {132, 4003, u"10.0"},   {133, 4003, u"2.0"},
        {134, 4003, u"5.0"},      {135, 4003, u"10.0"},       {136, 4034, u"0.5"},    {137, 4503, u"text"},
        {101, 3124, u"3.0"},
    };
    // The list above is in the order in which WriteKinds writes, with the line at the end, so both
    // are walked side by side.
    const QmDbEntity* entity = drawing.GetModelSpace()->GetFirst();
    for (const auto& kind : kinds) {
        // Version 40 was written without dimensions, so the entity must not move on for them.
        if (v < 42 && IsDimension(static_cast<uint16_t>(kind.type))) continue;
        ASSERT_TRUE(entity) << kind.type;
        EXPECT_EQ(entity->kind, kind.type);
        std::u16string text;
        EXPECT_TRUE(entity->GetPropValue(kind.id, text)) << kind.type;
        EXPECT_EQ(text, kind.value) << kind.type;
        // Three kinds have no height among what is written for them here, so theirs is 0.
        EXPECT_EQ(entity->z, kind.type == 125 || kind.type == 126 || kind.type == 141 ? 0 : 9) << kind.type;
        entity = entity->GetNext();
    }
    // Nothing may be left over, such as an entity that was read twice.
    EXPECT_FALSE(entity);
}
