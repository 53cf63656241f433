/*
 * Writes properties by number through the functions that hosts call, and checks the answer, the
 * value read back, the events sent and whether the drawing counts as modified. The type held by a
 * Value chooses the function: Put and Get turn it into the call for Bool, Int, Float, Str or
 * Handle, and Check runs a table of such writes on one object. The rows of a table share that
 * object, so a row often relies on what the rows before it have left. Each test gets its own
 * engine and a drawing with one line. The last test has no tables of expected values and sweeps a
 * wide range of numbers with odd values instead.
 */
#include "api/arguments.h"
#include "database/linetype.h"
#include "fonts/font.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <limits>
#include <numbers>
#include <variant>

using std::numbers::pi;
using Value = std::variant<bool, int32_t, double, std::u16string, void*>;

// Only the type of like matters, not its value: 0.0 reads with qmPropGetFloat, 0 with
// qmPropGetInt. The cases follow the order of the types in Value, so a type put in between there
// shifts them here and in Put.
static Value Get(void* object, int32_t id, const Value& like) {
    switch (like.index()) {
        case 0:
            return qmPropGetBool(object, id) != 0;
        case 1:
            return qmPropGetInt(object, id);
        case 2:
            return qmPropGetFloat(object, id);
        case 3:
            // Copied at once, so the comparison does not depend on how long the engine keeps the
            // text.
            return std::u16string(qmPropGetStr(object, id));
        default:
            return qmPropGetHandle(object, id);
    }
}

static int32_t Put(void* object, int32_t id, const Value& value) {
    switch (value.index()) {
        case 0:
            return qmPropPutBool(object, id, std::get<0>(value));
        case 1:
            return qmPropPutInt(object, id, std::get<1>(value));
        case 2:
            return qmPropPutFloat(object, id, std::get<2>(value));
        case 3:
            return qmPropPutStr(object, id, std::get<3>(value).c_str());
        default:
            return qmPropPutHandle(object, id, std::get<4>(value));
    }
}

/// A write, whether it answers 1, and what is read afterwards.
struct Write {
    // Shown when a check fails, to tell which row it was.
    const char* name;
    int32_t id;
    // Its type picks the function that writes, as that of read picks the one that reads. The two
    // may differ: a colour can be put as text and read as a number.
    Value put;
    // An answer of 1 does not mean that the value was stored. Some numbers accept a value out of
    // range and keep the old one, others refuse it with 0.
    int32_t taken;
    Value read;
};

// Rows run in order on the same object and a failure does not stop them, so one wrong row can make
// later ones fail too. Real numbers are compared exactly.
static void Check(void* object, std::initializer_list<Write> writes) {
    for (const Write& write : writes) {
        EXPECT_EQ(Put(object, write.id, write.put), write.taken) << write.name;
        EXPECT_TRUE(Get(object, write.id, write.read) == write.read) << write.name;
    }
}

struct Properties : ::testing::Test {
    // Declared first, so it exists before the drawing is created and goes only after the
    // destructor below has deleted the drawing.
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    // The second argument picks the table: 5 is the blocks, of which the model is the first.
    void* model = qmDrwGetFirstObject(drawing, 5);
    // It spans 1 to 4 in x and 2 to 6 in y; the test of the views reads the 4 back.
    void* line = qmBlockAddLine(model, 1, 2, 4, 6);

    ~Properties() override { qmDeleteDrawing(drawing); }
};

TEST_F(Properties, OfTheEngine) {
    // The handle 0 stands for the engine. Both ways of turning down a value occur: 40 for property
    // 47 answers 1 and leaves 4, while 30 for property 102 answers 0 and leaves 15. After the
    // model is accepted for 5301, the refused line must leave it there.
    Check(nullptr, {
                       {"too large is ignored", 47, 40, 1, 4},
                       {"the largest", 47, 30, 1, 30},
                       {"the command line refuses what does not fit", 102, 30, 0, 15},
                       {"a switch", 41, false, 1, false},
                       {"a switch takes no number", 41, 1, 0, false},
                       {"a real kept as a whole number", 81, 7, 1, 7},
                       {"separators end at a blank", 112, u"d m", 1, u"d"},
                       {"a file that is not there", 19, u"none.qmd", 1, u""},
                       {"a folder that is not there", 13, u".\\none", 0, u""},
                       {"hidden are the erased ones", 111, true, 1, true},
                       {"a pointer that there is not", 31, 12, 0, true},
                       {"an insertion needs a size", 5304, 0.0, 0, 1.0},
                       {"an insertion in x and y", 5304, 2.0, 1, 2.0},
                       {"a model can be inserted", 5301, model, 1, model},
                       {"a line cannot", 5301, line, 0, model},
                       {"an icon that is not there", 113, u"none.ico", 0, KwEngine().small_icon},
                       {"an unknown one", 77777, 1, 0, 0},
                       {"one to read", 132, 9, 0, 1},
                   });
    for (int32_t icon : {113, 114}) EXPECT_NE(qmPropGetHandle(nullptr, icon), nullptr) << icon;
    qmPropPutStr(nullptr, 136, u"Host");
    // The table above was refused a folder that did not exist. With the folder made, a path of the
    // same form is taken.
    std::filesystem::create_directory(engine.folder / "Fonts");
    EXPECT_EQ(qmPropPutStr(nullptr, 13, u".\\Fonts"), 1);
    // Looks for the folder's name only, so the test does not fix how the path in front of it is
    // written.
    EXPECT_NE(std::u16string(qmPropGetStr(nullptr, 13)).find(u"Fonts"), std::u16string::npos);
}

TEST_F(Properties, LanguageKeysAreWalked) {
    // "*F" puts the walk on a first key and "*N" moves it on until the answer is 0. Properties 251
    // and 253 read the key and the text where the walk stands.
    ASSERT_EQ(qmStrSet(u"", u"*F"), 1);
    const std::u16string key = qmPropGetStr(nullptr, 251);
    EXPECT_EQ(qmPropGetStr(nullptr, 253), std::u16string(qmStrGet(key.c_str())));
    while (qmStrSet(u"", u"*N")) continue;
    EXPECT_STREQ(reinterpret_cast<const char*>(qmPropGetStr(nullptr, 251)), "");
}

TEST_F(Properties, OfADrawing) {
    void* walls = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 25);
    void* door = qmDrwAddBlock(drawing, u"Door", 0, 0);
    // The cast makes this the handle type of Value; a bare nullptr would fit the constructor of
    // the text as well.
    const Value none = static_cast<void*>(nullptr);
    // Some values are changed rather than refused: an angle of 2.5 pi is kept as 0.5 pi, and 7 for
    // property 428 as 1. The colour "255, 0, 0" reads as 255 because red is the lowest byte.
    // Refused layers and blocks must leave what an accepted row set before, so those rows cannot
    // be reordered freely.
    Check(drawing, {
                       {"a unit that there is not", 422, 6, 1, 2},
                       {"an angle of more than a turn", 427, 2.5 * pi, 1, std::fmod(2.5 * pi, 2 * pi)},
                       {"clockwise", 428, 7, 1, 1},
                       {"counter-clockwise as a flag", 428, false, 1, 0},
                       {"a scale that is too small", 431, 0.0005, 1, 1.0},
                       {"three numbers are a colour", 414, u"255, 0, 0", 1, 255},
                       {"a name is none here", 414, u"red", 0, u"255, 0, 0"},
                       {"a name is one here", 501, u"red", 1, u"1"},
                       {"any value makes it ByLayer", 503, false, 1, true},
                       {"ByBlock by its number", 507, 0, 1, 0},
                       {"a colour number that is none", 507, 300, 1, 0},
                       {"a layer by name", 511, u"WALLS", 1, walls},
                       {"a layer that is not there", 511, u"Roof", 0, walls},
                       {"a line is no layer", 511, line, 0, walls},
                       {"the model is never the block to insert", 518, model, 0, model},
                       {"a block to insert", 518, door, 1, door},
                       {"no block to insert", 518, none, 1, none},
                       {"a text", 580, u"north", 1, u"north"},
                       {"a whole number", 569, -5, 1, -5},
                       {"a guid that is none", 401, u"xyz", 0, u"00000000-0000-0000-0000-000000000000"},
                       {"not a number", 430, std::numeric_limits<double>::infinity(), 0, -3.0},
                       {"data without room", 590, 256000000, 1, 0},
                       {"an id is no drawing's", 3001, 5, 0, 0},
                   });
    EXPECT_EQ(qmPropGetHandle(drawing, 539), model);
    EXPECT_STREQ(reinterpret_cast<const char*>(qmPropGetStr(drawing, 99999)), "");
}

TEST_F(Properties, ANewDrawing) {
    void* fresh = qmCreateDrawing();
    // Property 558 is the id that the next object gets. Ids read as hexadecimal text, so the first
    // line has "a", which is 10, and the counter goes on to 11.
    EXPECT_EQ(qmPropGetInt(fresh, 558), 10);
    EXPECT_EQ(qmPropGetBool(fresh, 599), 0);
    void* first = qmBlockAddLine(qmDrwGetFirstObject(fresh, 5), 0, 0, 1, 1);
    EXPECT_EQ(qmPropGetStr(first, 3001), std::u16string(u"a"));
    EXPECT_EQ(qmPropGetInt(fresh, 558), 11);
    // Adding a line is enough to mark the drawing as modified.
    EXPECT_EQ(qmPropGetBool(fresh, 599), 1);
    // The fixture deletes only its own drawing.
    qmDeleteDrawing(fresh);
}

TEST_F(Properties, DataOfTheHost) {
    char16_t bytes[2] = {u'h', u'i'}, read[2] = {};
    // For each kind of object, one number holds the size and another the bytes.
    const struct {
        void* object;
        int32_t size, data;
    } places[] = {{drawing, 590, 591}, {line, 3031, 3032}, {model, 1013, 1014}};
    for (const auto& [object, size, data] : places) {
        // The size comes first, since it says how many bytes the write of the data copies: here 4,
        // two characters of two bytes.
        EXPECT_EQ(qmPropPutInt(object, size, sizeof bytes), 1);
        EXPECT_EQ(qmPropPutHandle(object, data, nullptr), 0);
        EXPECT_EQ(qmPropPutHandle(object, data, bytes), 1);
        std::memcpy(read, qmPropGetHandle(object, data), sizeof read);
        // The second character shows that the copy went to the end and not just over the first
        // one.
        EXPECT_EQ(read[1], u'i');
        // Size 0 drops the data, so the handle reads as null and a further write of data is
        // refused.
        EXPECT_EQ(qmPropPutInt(object, size, 0), 1);
        EXPECT_EQ(qmPropGetHandle(object, data), nullptr);
    }
    EXPECT_EQ(qmPropPutHandle(line, 3032, bytes), 0) << "there is no room any more";
}

TEST_F(Properties, OfEveryEntity) {
    void* walls = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 25);
    void* other = qmCreateDrawing();
    // A real layer, but of another drawing: the line must not take it although the handle is
    // valid.
    void* foreign = qmDrwGetFirstObject(other, 1);
    // Properties 3033 and 3034 share one place: once a note is written, no guid can be read there.
    // Property 3029 takes 64 bits as hexadecimal text, and read as Int gives the lower 32,
    // 0x9abcdef0, which is negative as int32_t. Colour 300 answers 1 but leaves 256, the index of
    // ByLayer that the row for 3005 has set.
    Check(line,
          {
              {"a layer by name", 3013, u"walls", 1, walls},
              {"a layer of another drawing", 3013, foreign, 0, walls},
              {"any value makes it ByLayer", 3005, false, 1, true},
              {"a colour number that is none", 3009, 300, 1, 256},
              {"a colour number", 3009, 3, 1, 3},
              {"red, green and blue", 3010, 0x0000FF, 1, 0x0000FF},
              {"a colour as text", 3003, u"10, 20, 30", 1, u"10, 20, 30"},
              {"a text that is no colour", 3003, u"dark", 0, u"10, 20, 30"},
              {"a scale that is too large", 3015, 1000.5, 0, 1.0},
              {"a lineweight that no file can hold", 3016, 70000, 0, -1},
              {"its kind", 3025, 102, 0, 101},
              {"a guid", 3034, u"6F9619FF-8B86-D011-B42D-00C04FC964FF", 1, u"6f9619ff-8b86-d011-b42d-00c04fc964ff"},
              {"a text in its place", 3033, u"note", 1, u"note"},
              {"which is no guid", 3034, u"", 0, u""},
              {"a tag of 64 bits", 3029, u"123456789abcdef0", 1, u"123456789abcdef0"},
              {"its lower half", 3029, false, 0, static_cast<int32_t>(0x9abcdef0)},
          });
    EXPECT_EQ(qmPropGetHandle(line, 3018), drawing);
    EXPECT_EQ(qmPropPutBool(line, 3027, 1), 1);
    // The answer is not checked, only that the line is still there once 3027 protects it.
    qmPropPutBool(line, 3026, 1);
    EXPECT_EQ(qmPropGetBool(line, 3026), 0) << "it is protected";
    qmDeleteDrawing(other);
}

TEST_F(Properties, AnIdIsNeverGivenTwice) {
    EXPECT_EQ(qmPropPutInt(line, 3001, 0), 0);
    // The text is hexadecimal, so "ff" is 255 and the line is found by that number.
    EXPECT_EQ(qmPropPutStr(line, 3001, u"ff"), 1);
    EXPECT_EQ(qmBlockGetEntByID(model, 255), line);
    // The counter has to jump past an id given by hand: after 255 comes 256, so a new line cannot
    // meet it.
    EXPECT_EQ(qmPropGetInt(qmBlockAddLine(model, 0, 0, 1, 1), 3001), 256);
    // Counting never comes so far.
    EXPECT_EQ(qmPropPutInt(line, 3001, -1), 1);
    EXPECT_EQ(qmPropGetStr(line, 3001), std::u16string(u"ffffffffffffffff"));
    EXPECT_EQ(qmPropGetInt(qmBlockAddLine(model, 0, 0, 1, 1), 3001), 257);
}

TEST_F(Properties, OfLayersAndLinetypes) {
    void* layer = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 25);
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25");
    // Read beforehand, because the refused id of another layer must leave this one.
    const int32_t id = qmPropGetInt(layer, 1001);
    // Names are compared without regard to case, yet a layer may change the case of its own:
    // "Roof" to "ROOF" is no clash with itself. The same holds for writing its own id. Property
    // 1142 belongs to linetypes, so a layer refuses it and reads 0.
    Check(layer, {
                     {"a free name", 1002, u"Roof", 1, u"Roof"},
                     {"its own name in other letters", 1002, u"ROOF", 1, u"ROOF"},
                     {"the id of another layer", 1001, qmPropGetInt(qmDrwGetFirstObject(drawing, 1), 1001), 0, id},
                     {"its own id", 1001, id, 1, id},
                     {"a lineweight that there is not", 1132, INT32_MAX, 1, 25},
                     {"a lineweight", 1132, 300, 1, 300},
                     {"a colour", 1125, u"3", 1, u"3"},
                     {"a linetype", 1131, u"dashed", 1, dashed},
                     {"a layer is no linetype", 1131, layer, 0, dashed},
                     {"not printed", 1134, true, 1, true},
                     {"off", 1135, false, 1, false},
                     {"a linetype's", 1142, 2.0, 0, 0.0},
                     {"an order", 1012, 5, 1, 5},
                     {"a key", 1010, u"ABC", 1, u"abc"},
                     {"a number of the user", 1025, 1.5, 1, 1.5},
                     {"a text of the user", 1015, u"brick", 1, u"brick"},
                     {"used by nothing", 1099, 1, 0, 0},
                 });
    EXPECT_EQ(qmPropPutStr(qmDrwGetFirstObject(drawing, 1), 1002, u"Zero"), 0) << "layer 0 keeps its name";
    // One repeat is the sum of the lengths without their signs, .5 + .25 = 0.75. Property 1099
    // reads 1 because the layer above has taken this linetype. A definition needs numbers: a
    // symbol alone is refused and the former definition stays.
    Check(dashed, {
                      {"a definition without an element", 1141, u"A", 0, u"A,.5,-.25"},
                      {"no scale is scale 1", 1142, 0.0, 1, 1.0},
                      {"one repeat", 1144, 3.0, 0, 0.75},
                      {"in use", 1099, 0, 0, 1},
                      {"symbols in front of the numbers", 1141, u"A,[\"GAS\",Standard],.5,-.25", 1,
                       u"A,[\"GAS\",Standard],.5,-.25"},
                      {"belong to the first", 1143, 0, 0, 2},
                      {"and leave it its length", 1145, 0.0, 0, 0.5},
                      {"but are no element alone", 1141, u"A,[\"GAS\",Standard]", 0, u"A,[\"GAS\",Standard],.5,-.25"},
                  });
    // The symbol stands before the first number in the text but is kept in the first part, next to
    // its length, and without its quotes.
    EXPECT_EQ(static_cast<QmDbLinetype*>(AsRecord(dashed))->GetParts()[0].text, u"GAS");
}

TEST_F(Properties, OfStyles) {
    // A width of 0 is replaced by 1, but 0.04 is refused. Line spacing 3.5 answers 1 and still
    // leaves 1.0.
    Check(qmDrwGetFirstObject(drawing, 3), {
                                               {"no width is width 1", 1178, 0.0, 1, 1.0},
                                               {"too narrow", 1178, 0.04, 0, 1.0},
                                               {"slanted by 81 degrees", 1179, 81 * pi / 180, 0, 0.0},
                                               {"an alignment that there is not", 1181, 9, 0, 0},
                                               {"backward", 1182, true, 1, true},
                                               {"lines too far apart", 1184, 3.5, 1, 1.0},
                                               {"the standard one", 1186, false, 0, true},
                                           });
    void* font_style = qmDrwGetFirstObject(drawing, 3);
    // Property 1215 is one arrow seen in two ways: put as "_closed" it reads as 2, and as text it
    // reads "_CLOSED". A template of 20 characters is cut to 15 rather than refused.
    Check(qmDrwGetFirstObject(drawing, 4),
          {
              {"digits", 1221, 4, 1, 4},
              {"more digits than are printed", 1221, 5000, 1, 4},
              {"an arrow by name", 1215, u"_closed", 1, 2},
              {"an arrow that there is not", 1215, 20, 0, u"_CLOSED"},
              {"a template that is too long", 1230, u"12345678901234567890", 1, u"123456789012345"},
              {"a text style by name", 1236, u"STANDARD", 1, font_style},
          });
    // Property 1444 selects a line, counted from 0, and the offset and colour after it belong to
    // that line. It must come first. A new style has two lines, so 2 is refused and 1 stays
    // selected.
    Check(qmDrwGetFirstObject(drawing, 8), {
                                               {"the second line", 1444, 1, 1, 1},
                                               {"its offset", 1447, -3.0, 1, -3.0},
                                               {"its colour", 1445, u"5", 1, u"5"},
                                               {"a third line", 1444, 2, 0, 1},
                                               {"joints", 1434, true, 1, true},
                                               {"a fill colour that is none", 1431, u"dark", 0, u"ByLayer"},
                                           });
}

TEST_F(Properties, OfFonts) {
    // A font with nothing but a name, which no file was loaded into. Selecting the character 'A'
    // works even so, but its handle is null.
    QmFont font;
    font.name = u"Plain";
    Check(KwToHandle(&font), {
                                 {"its name", 282, u"other", 0, u"Plain"},
                                 {"a character", 287, 'A', 1, 'A'},
                                 {"which it lacks", 288, 1, 0, static_cast<void*>(nullptr)},
                             });
}

TEST_F(Properties, OfBlocksAndViews) {
    void* door = qmDrwAddBlock(drawing, u"Door", 3, 4);
    // An inch is 25.4 mm, so the scale that can only be read follows from the unit written above
    // it. Unit 21 answers 1 and leaves inches.
    Check(door, {
                    {"its base", 1305, 5.0, 1, 5.0},
                    {"which stays in y", 1306, 4.0, 1, 4.0},
                    {"inches", 1309, 1, 1, 1},
                    {"a unit that there is not", 1309, 21, 1, 1},
                    {"its scale in a drawing in millimetres", 1310, 1.0, 0, 25.4},
                });
    EXPECT_EQ(qmPropGetInt(model, 1319), 1);
    void* layout = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    void* view = qmDrwGetFirstObject(drawing, 7);
    // The view's extents are read below and come from a regeneration.
    qmDrwRegenViews(drawing, nullptr);
    Check(view, {
                    {"where all lies", 1363, 0.0, 0, 4.0},
                    {"paper cannot be shown by a view of the model", 1355, qmPropGetHandle(layout, 1355), 0, model},
                    {"it has no paper", 1395, 1.0, 0, 0.0},
                    {"object snap", 1384, 7, 1, 7},
                });
    Check(layout, {{"where the paper begins", 1395, 10.0, 1, 10.0}, {"the shorter side", 1393, 1.0, 0, 210.0}});
    // With paper code 0 the sides decide: 297 by 210 is found as paper 5, landscape.
    Check(qmDrwAddViewPaper(drawing, u"", 0, 0, 297, 210),
          {{"A4 by its sides", 1391, 0, 0, 5}, {"and landscape", 1392, 0, 0, 1}});
    qmBlockClear(model, nullptr);
    // Clearing the block must be enough, as no regeneration comes in between.
    EXPECT_EQ(qmPropGetFloat(view, 1366), 0) << "what is gone is not seen any more";
}

TEST_F(Properties, TextsInBuffers) {
    qmPropPutStr(drawing, 559, u"über");
    char buffer[8];
    // The count is in bytes of UTF-8 without the closing zero: "über" has four letters, but the
    // first takes two bytes.
    EXPECT_EQ(qmPropGetStrA(drawing, 559, buffer, sizeof buffer), 5);
    EXPECT_STREQ(buffer, "über");
    // Two bytes leave room for one and the closing zero, too little for the first letter. It is
    // not split; the buffer gets an empty text.
    EXPECT_EQ(qmPropGetStrA(drawing, 559, buffer, 2), 0) << "half a letter is none";
    EXPECT_STREQ(buffer, "");
    // A mark that shows whether a size of 0 or less leaves the buffer untouched.
    buffer[0] = 'x';
    EXPECT_EQ(qmPropGetStrA(drawing, 559, buffer, 0), 0);
    EXPECT_EQ(qmPropGetStrA(drawing, 559, buffer, -5), 0);
    EXPECT_EQ(buffer[0], 'x');
    EXPECT_EQ(qmPropGetStrA(drawing, 559, nullptr, 10), 0);
    EXPECT_EQ(qmPropPutStr(drawing, 559, std::u16string(5000, u'a').c_str()), 1);
    // A text that is too long is cut, and the write still answers 1.
    EXPECT_EQ(std::u16string(qmPropGetStr(drawing, 559)).size(), 4095u);
    EXPECT_EQ(qmPropPutStr(drawing, 559, nullptr), 1);
    EXPECT_EQ(qmPropGetStr(drawing, 559), std::u16string());
}

TEST_F(Properties, WhoHearsOfAWrite) {
    engine.RecordEvents();
    // The order matters: 435 is announced when it changes and stays silent when the same value is
    // written again. Properties 422 and 3029 change without an event.
    const struct {
        void* object;
        int32_t id;
        Value value;
        const char* events;
    } cases[] = {
        {drawing, 402, u"plan.qmd", "PropChanged 402"},
        {drawing, 599, false, "PropChanged 599"},
        {drawing, 422, 4, ""},
        {drawing, 435, true, "PropChanged 599; PropChanged 435"},
        {drawing, 435, true, ""},
        {line, 3029, 5, ""},
        {line, 3002, 5, "PropChanged 599; EntProp 3002"},
        {line, 3021, true, "PropChanged 599; EntProp 3021"},
        {qmDrwGetFirstObject(drawing, 8), 1432, 0.5, "PropChanged 599"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(Put(one.object, one.id, one.value), 1) << one.id;
        // Taking the events also empties the record, so each row sees only its own.
        EXPECT_EQ(engine.TakeEvents(), one.events) << one.id;
    }
    EXPECT_EQ(qmPropGetBool(drawing, 599), 1);

    qmPropPutBool(drawing, 599, 0);
    engine.TakeEvents();
    // The host answers 1 to EntErase and so stops the erasing. The write still answers 1, but the
    // line stays and no PropChanged 599 follows.
    engine.answers["EntErase"] = 1;
    EXPECT_EQ(qmPropPutBool(line, 3026, 1), 1);
    EXPECT_EQ(qmPropGetBool(line, 3026), 0);
    EXPECT_EQ(engine.TakeEvents(), "EntErase") << "nothing has changed";
}

TEST_F(Properties, WhatIsSavedMakesTheDrawingModified) {
    void *layer = qmDrwAddLayer(drawing, u"Walls", u"", nullptr, 25), *other = qmBlockAddLine(model, 0, 0, 1, 1);
    void *dims = qmDrwGetFirstObject(drawing, 4), *mlines = qmDrwGetFirstObject(drawing, 8);
    // Four bytes, as many as the row "room for data" asks for, so that row must stay before the
    // one that copies from here.
    int32_t bytes = 1;
    // The changes are functions, so each runs inside the loop after the flag has been cleared, not
    // while the table is built.
    const struct {
        const char* name;
        std::function<int32_t()> change;
        bool is_saved;
    } cases[] = {
        {"comment", [&] { return qmPropPutStr(drawing, 559, u"a"); }, true},
        {"the same again", [&] { return qmPropPutStr(drawing, 559, u"a"); }, false},
        {"user value", [&] { return qmPropPutFloat(drawing, 575, 1); }, true},
        {"user value of a layer", [&] { return qmPropPutInt(layer, 1017, 1); }, true},
        {"unit", [&] { return qmPropPutInt(drawing, 422, 4); }, true},
        {"a unit that there is not", [&] { return qmPropPutInt(drawing, 422, 40); }, false},
        {"colour of the screen", [&] { return qmPropPutInt(drawing, 414, 7); }, true},
        {"room for data", [&] { return qmPropPutInt(drawing, 590, 4); }, true},
        {"data", [&] { return qmPropPutHandle(drawing, 591, &bytes); }, true},
        {"dimension style", [&] { return qmPropPutFloat(dims, 1212, 5); }, true},
        {"another line", [&] { return qmMLStyleAddLine(mlines, 0.5, u"", nullptr); }, true},
        {"one line less", [&] { return qmMLStyleDelLine(mlines, 0); }, true},
        {"to the bottom", [&] { return qmEntToBottom(other); }, true},
        {"above", [&] { return qmEntToAbove(other, line); }, true},
        {"sorted already", [&] { return qmBlockSortEnts(model, 0); }, false},
        {"current layer", [&] { return qmPropPutHandle(drawing, 511, layer); }, false},
        {"read-only", [&] { return qmPropPutBool(drawing, 403, 1); }, false},
    };
    engine.RecordEvents();
    for (const auto& c : cases) {
        // Clearing the flag may send an event itself, which is taken away before the change is
        // made.
        qmPropPutBool(drawing, 599, 0);
        engine.TakeEvents();
        EXPECT_EQ(c.change(), 1) << c.name;
        // These changes set the flag without telling the host; only 599 shows them.
        EXPECT_EQ(engine.TakeEvents(), "") << c.name;
        EXPECT_EQ(qmPropGetBool(drawing, 599), c.is_saved) << c.name;
    }
    // A row above has made the layer current. Another takes its place before the layer is deleted.
    qmPropPutHandle(drawing, 511, qmDrwGetFirstObject(drawing, 1));
    qmPropPutBool(drawing, 599, 0);
    engine.TakeEvents();
    EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 1);
    // Unlike the changes in the table, deleting a record is announced.
    EXPECT_EQ(engine.TakeEvents(), "PropChanged 599");
    EXPECT_EQ(qmPropGetBool(drawing, 599), 1);
}

TEST_F(Properties, AnyNumberWithAnyValueIsSafe) {
    // These copy as many bytes as a number before has asked for.
    const auto is_data = [](int32_t id) { return id == 591 || id == 1014 || id == 3032; };
    // As large as the biggest Int among the values, because a size of 70000 written earlier makes
    // the data numbers read that many bytes from here.
    std::vector<char> bytes(70000);
    // Among them a real number far beyond any int32_t, half of a surrogate pair and a null handle.
    const Value values[] = {true, -1, 70000, 1e300, std::u16string(u"\xD800 x"), model, static_cast<void*>(nullptr)};
    std::vector<void*> objects = {nullptr, drawing, line, qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0)};
    qmDrwAddBlock(drawing, u"Door", 0, 0);
    // The handles of the records in all eight tables are gathered before the first write, so the
    // walk is not disturbed by what the sweep changes.
    for (int32_t table = 1; table <= 8; ++table)
        for (void* record = qmDrwGetFirstObject(drawing, table); record; record = qmDrwGetNextObject(drawing, record))
            objects.push_back(record);
    for (void* object : objects)
        for (int32_t id = -1; id < 10000; ++id)
            for (const Value& value : values) {
                // The model's handle would be read as plain bytes by the data numbers, past the
                // end of the object. They get the buffer instead; the other values go in as they
                // are.
                Put(object, id, is_data(id) && value == Value(model) ? Value(static_cast<void*>(bytes.data())) : value);
                Get(object, id, value);
            }
    // Answers inside the sweep are not checked. What counts is that it comes to an end and that
    // the drawing can still be shown and saved.
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
    EXPECT_GT(qmDrwSaveMem(drawing, nullptr, 0), 0);
}
