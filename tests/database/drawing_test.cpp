/*
 * Checks what a drawing holds and which changes its tables and blocks allow, mostly through the
 * functions that hosts call with opaque handles. Where those functions do not reach, Drawing()
 * turns a handle into the object behind it and the test works on its tables directly. An engine is
 * made before the first drawing and outlives the last one, so drawings are deleted by hand or by
 * the fixture. Tests that move things between drawings share TwoDrawings, which gives each drawing
 * one line in its model.
 */
#include "database/drawing.h"
#include "database/block_table.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "foundation/handle.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <functional>

// The expected counts add up to nine records, which is why the first entity of a new drawing gets
// id 10 in EntitiesAreWalkedFoundAndDeleted.
TEST(Drawing, ANewOneHoldsWhatEveryDrawingNeeds) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    // Table numbers start at 1, so the count of table t stands at t - 1: table 2, the linetypes,
    // has 3 records and table 6 has none.
    const int counts[] = {1, 3, 1, 1, 1, 0, 1, 1};
    for (int table = 1; table <= 8; ++table) EXPECT_EQ(qmDrwCountObjects(drawing, table), counts[table - 1]) << table;
    // A number beyond the last table counts as an empty table.
    EXPECT_EQ(qmDrwCountObjects(drawing, 9), 0);
    EXPECT_EQ(qmDeleteDrawing(drawing), 1);
    // A null handle is refused with 0, and the reason stays behind as error code 2.
    EXPECT_EQ(qmDeleteDrawing(nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 2);
}

// A record can go only when nothing refers to it. Hence the order at the end: the layer first,
// then the linetype that it used.
TEST(Drawing, RecordsInUseStay) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    EXPECT_EQ(qmDrwDeleteObject(drawing, model), 0);
    EXPECT_EQ(qmDrwDeleteObject(drawing, qmDrwGetFirstObject(drawing, 1)), 0) << "layer 0";
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25");
    void* layer = qmDrwAddLayer(drawing, u"Walls", u"red", dashed, 25);
    ASSERT_NE(layer, nullptr);
    // Names are compared without regard to case, so WALLS collides with Walls and no layer is
    // made. The lookup of "walls" finds the first one for the same reason.
    EXPECT_EQ(qmDrwAddLayer(drawing, u"WALLS", u"", nullptr, 25), nullptr);
    EXPECT_EQ(qmDrwGetObjectByName(drawing, 1, u"walls"), layer);
    // Walls still has this linetype. The same call succeeds two lines further on, once the layer
    // has gone.
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 0);
    EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 1);
    // These are the three linetypes that a new drawing starts with.
    EXPECT_EQ(qmDrwCountObjects(drawing, 2), 3);
    qmDeleteDrawing(drawing);
}

// Follows the use count of one layer, and later of its linetype, through adding, cloning, clearing
// and deleting. A count that misses one of these steps would either block a deletion for good or
// allow one that leaves a reference behind.
TEST(Drawing, UsesAreCountedAfterEachChange) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25");
    void* layer = qmDrwAddLayer(drawing, u"Walls", u"red", dashed, 25);
    // Property 1099 is the number of uses. The lambda asks for it anew at each call, so nothing
    // here can hold an old count.
    const auto get_uses = [&] { return qmPropGetInt(layer, 1099); };
    EXPECT_EQ(get_uses(), 0);
    void* line = qmBlockAddLine(model, 0, 0, 1, 1);
    EXPECT_EQ(get_uses(), 0);
    // A new line is not on Walls by itself; setting its layer makes the first use.
    qmPropPutHandle(line, 3013, layer);
    EXPECT_EQ(get_uses(), 1);
    // The clone keeps the layer of the line, so it counts as a second use.
    qmBlockAddClone(model, line);
    EXPECT_EQ(get_uses(), 2);
    // Clearing the block gives back both uses, that of the line and that of its clone.
    qmBlockClear(model, nullptr);
    EXPECT_EQ(get_uses(), 0);

    // A layout goes with all that is on its paper.
    void* layout = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    // Property 1355 of a layout is the block that holds what is on its paper.
    void* paper = qmPropGetHandle(layout, 1355);
    qmPropPutHandle(qmBlockAddLine(paper, 0, 0, 1, 1), 3013, layer);
    // The only use left is the line on the paper. Deleting the layout takes paper and line along,
    // so the block count falls back to 1, the model, and the layer can go.
    EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 0);
    EXPECT_EQ(qmDrwDeleteObject(drawing, layout), 1);
    EXPECT_EQ(qmDrwCountObjects(drawing, 5), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 1);
    // With the layer its use of the linetype has gone as well.
    EXPECT_EQ(qmPropGetInt(dashed, 1099), 0);

    void* style = qmDrwAddMlineStyle(drawing, u"Track");
    EXPECT_EQ(qmPropGetInt(dashed, 1099), 0);
    // A style is made with two lines. The one added here with 0 comes between them, at index 1,
    // which is why deleting index 1 below frees the linetype again.
    ASSERT_EQ(qmMLStyleAddLine(style, 0, nullptr, dashed), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 0);
    ASSERT_EQ(qmMLStyleDelLine(style, 1), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 1);
    qmDeleteDrawing(drawing);
}

// Property 3002 is the key that the host gives to an entity. The lookup is repeated after each
// change of key or order, so that an index which is not kept up to date gives itself away.
TEST(Block, EntitiesAreFoundByTheHostsKey) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* lines[4];
    for (int i = 0; i < 4; ++i) {
        // Asked before the key exists as well as after, so a "not found" that was remembered would
        // fail the second lookup.
        EXPECT_EQ(qmBlockGetEntByKey(model, 10 + i), nullptr);
        lines[i] = qmBlockAddLine(model, 0, 0, i, 1);
        qmPropPutInt(lines[i], 3002, 10 + i);
        EXPECT_EQ(qmBlockGetEntByKey(model, 10 + i), lines[i]);
    }
    // Of several the first in the order of drawing is found, whatever happens to them.
    qmPropPutInt(lines[1], 3002, 13);
    // The only line with key 11 has just become 13, so nothing may be found under the old key.
    EXPECT_EQ(qmBlockGetEntByKey(model, 11), nullptr);
    // Now lines[1] and lines[3] both have key 13, and lines[1] is drawn earlier.
    EXPECT_EQ(qmBlockGetEntByKey(model, 13), lines[1]);
    // Moving lines[3] to the bottom puts it before lines[1] in the order of drawing, so the answer
    // changes although no key did.
    qmEntToBottom(lines[3]);
    EXPECT_EQ(qmBlockGetEntByKey(model, 13), lines[3]);
    qmPropPutInt(lines[3], 3002, 0);
    EXPECT_EQ(qmDrwGetEntByKey(drawing, 13), lines[1]);
    // Zero is looked up like other keys. The lines have 10, 13, 12 and 0 by now, so only lines[3]
    // fits.
    EXPECT_EQ(qmBlockGetEntByKey(model, 0), lines[3]);
    // An erased entity stays in its block and can be found until the block is purged.
    qmEntErase(lines[0], 1);
    EXPECT_EQ(qmBlockGetEntByKey(model, 10), lines[0]);
    qmBlockPurge(model);
    EXPECT_EQ(qmBlockGetEntByKey(model, 10), nullptr);
    // Purging removes only what was erased; the other keys still work.
    EXPECT_EQ(qmBlockGetEntByKey(model, 12), lines[2]);
    qmDeleteDrawing(drawing);
}

TEST(Drawing, MultilineStylesKeepTwoLinesAndTakeSixteen) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* style = qmDrwAddMlineStyle(drawing, u"");
    // An empty name is replaced by one that is made up, here Style1.
    EXPECT_EQ(qmDrwGetObjectByName(drawing, 8, u"Style1"), style);
    // Two lines are the least that a style keeps, so neither of the first two can be deleted.
    EXPECT_EQ(qmMLStyleDelLine(style, 0), 0);
    // The two lines of a new style and these 14 make 16, so the next one is refused.
    for (int i = 0; i < 14; ++i) EXPECT_EQ(qmMLStyleAddLine(style, 0.5, u"", nullptr), 1);
    EXPECT_EQ(qmMLStyleAddLine(style, 0.5, u"", nullptr), 0);
    // An index of -1 takes away as many lines as may go: afterwards the style is at its minimum
    // again and deleting index 0 fails.
    EXPECT_EQ(qmMLStyleDelLine(style, -1), 1);
    EXPECT_EQ(qmMLStyleDelLine(style, 0), 0);
    qmDeleteDrawing(drawing);
}

TEST(Block, EntitiesAreWalkedFoundAndDeleted) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* a = qmBlockAddLine(model, 0, 0, 10, 0);
    void* b = qmBlockAddLine(model, 0, 5, 10, 5);
    // Nine records came before the first entity.
    EXPECT_EQ(qmBlockGetEntByID(model, 10), a);
    // Ids are also looked up as hexadecimal text. The second line has id 11, which is B.
    EXPECT_EQ(qmDrwGetEntByIDH(drawing, u"B"), b);
    EXPECT_EQ(qmBlockGetFirstEnt(model), a);
    EXPECT_EQ(qmBlockGetNextEnt(model, a), b);
    EXPECT_EQ(qmBlockGetNextEnt(model, b), nullptr);
    EXPECT_EQ(qmBlockGetPrevEnt(model, qmBlockGetLastEnt(model)), a);
    EXPECT_EQ(qmBlockSelectEnt(model, b, 1), 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), b);
    EXPECT_EQ(qmBlockGetNextSel(model), nullptr);
    // The views are regenerated once with the lines and once after they have gone, so that
    // anything the first display kept of them would be met by the second.
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
    EXPECT_EQ(qmBlockClear(model, nullptr), 1);
    // Clearing the block also empties its selection, in which b still was.
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    EXPECT_EQ(qmBlockGetFirstEnt(model), nullptr);
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
    qmDeleteDrawing(drawing);
}

// The result is dereferenced at once, so the handle has to be that of a living drawing.
static QmDrawing& Drawing(void* handle) { return *KwFromHandle<QmDrawing>(handle, SignDrawing); }

/// Two drawings, each with a line.
struct TwoDrawings : ::testing::Test {
    // Members are initialised in the order of declaration: the engine must come before the
    // drawings, the drawings before their models and the models before the lines.
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* other = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* other_model = qmDrwGetFirstObject(other, 5);
    void* line = qmBlockAddLine(model, 0, 0, 10, 0);
    void* other_line = qmBlockAddLine(other_model, 0, 0, 5, 5);

    // This body runs before the engine is destroyed, so both drawings are gone by then.
    ~TwoDrawings() override {
        if (other) qmDeleteDrawing(other);
        qmDeleteDrawing(drawing);
    }
    void DeleteOther() {
        qmDeleteDrawing(other);
        // Without this the destructor would delete the drawing a second time.
        other = nullptr;
    }
};

// Whatever is taken over must be copied with all that it needs, and a handle of the other drawing
// must not be stored.
TEST_F(TwoDrawings, NothingPointsFromOneIntoTheOther) {
    void* dashed = qmDrwAddLinetype(other, u"Dashed", u"A,.5,-.25");
    qmPropPutHandle(other_line, 3013, qmDrwAddLayer(other, u"Walls", u"red", dashed, 25));
    // The clone brings its layer and the linetype of that layer along, as records of the drawing
    // that receives it.
    void* copy = qmBlockAddClone(model, other_line);
    void* layer = qmDrwAddLayer(drawing, u"Roof", u"", dashed, 25);
    // The linetype that was passed belongs to the other drawing, so the new layer falls back to
    // Continuous.
    EXPECT_EQ(qmPropGetStr(layer, 1131), std::u16string(u"Continuous"));
    // The line is not in this block, so nothing gets selected.
    qmBlockSelectEnt(model, other_line, 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    // From here on a pointer into the other drawing would lead to freed memory when the copy is
    // read or the views are regenerated.
    DeleteOther();
    EXPECT_EQ(qmPropGetHandle(copy, 3013), qmDrwGetObjectByName(drawing, 1, u"walls"));
    EXPECT_EQ(qmPropGetStr(qmPropGetHandle(copy, 3013), 1131), std::u16string(u"Dashed"));
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
}

TEST_F(TwoDrawings, LettersOfLinetypesFollowTheirTextStyle) {
    void* const style = qmDrwAddTextStyle(drawing, u"Pipes", u"simplex");
    // The pattern names the text style as "pipes". It is found without regard to case and counts
    // as a use of Pipes.
    void* const gas = qmDrwAddLinetype(drawing, u"Gas", u"A,.5,-.2,[\"GAS\", pipes,S=.1],-.25");
    qmPropPutHandle(line, 3014, gas);
    // What is drawn of the letters.
    const auto get_letters = [](void* owner) {
        // Collects the points of all elements of Gas, so two results are equal only if the letters
        // are drawn alike. It stays empty if the drawing has no such linetype.
        std::vector<CGePoint> points;
        if (const QmDbLinetype* const found = Drawing(owner).linetypes->FindByName(u"Gas"))
            for (const CDispLinetype::Element& element : found->GetElements())
                points.insert(points.end(), element.points.begin(), element.points.end());
        return points;
    };
    const std::vector<CGePoint> plain = get_letters(drawing);
    EXPECT_FALSE(plain.empty());
    EXPECT_EQ(qmPropGetInt(style, 1099), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, style), 0);

    // Another font must reach the linetype at once, although the linetype itself is not touched.
    qmPropPutStr(style, 1175, u"complex");
    const std::vector<CGePoint> fine = get_letters(drawing);
    EXPECT_NE(fine, plain);
    // Linetypes keep no more than 31 characters of it.
    const std::u16string name = u"Pipes that lie in the street or below";
    // The new name has 37 characters, so the 31 that are kept end after "or". The letters must
    // still find their style, and the pattern read below must show the name in full.
    EXPECT_EQ(qmPropPutStr(style, 1002, name.c_str()), 1);
    EXPECT_EQ(get_letters(drawing), fine);
    EXPECT_EQ(std::u16string(qmPropGetStr(gas, 1141)), u"A,.5,-.2,[\"GAS\", " + name + u",S=.1],-.25");

    // Taking the drawing in as a block brings the linetype and its text style along, under the
    // long name.
    EXPECT_NE(qmDrwAddBlockFromDrw(other, u"copy", drawing, 0, nullptr), nullptr);
    EXPECT_NE(qmDrwGetObjectByName(other, 3, name.c_str()), nullptr);
    EXPECT_EQ(get_letters(other), fine);
    // The first call, without a buffer, only tells the size; the second fills the buffer.
    std::string image(static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)), '\0');
    qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size()));
    EXPECT_EQ(qmDrwLoadMem(other, image.data(), nullptr), 1);
    EXPECT_EQ(get_letters(other), fine);
    EXPECT_EQ(qmDrwDeleteObject(drawing, gas), 0) << "the line has it";
    // The uses form a chain from line to linetype to text style, so it has to be undone in that
    // order.
    qmPropPutStr(line, 3014, u"ByLayer");
    EXPECT_EQ(qmDrwDeleteObject(drawing, gas), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, style), 1);
}

TEST_F(TwoDrawings, GroupsOfLayersForgetThoseThatHaveGone) {
    void* const layer = qmDrwAddLayer(other, u"Walls", u"", nullptr, 25);
    QmLayFilter& group = *Drawing(other).layers->filters.AddChild(FilterGroup, u"Group");
    group.AddLayerId(Drawing(other).layers->FindByName(u"Walls")->id);
    // The group holds the layer by its id. Deleting the layer must take the id out, or it would be
    // saved with the group.
    EXPECT_EQ(qmDrwDeleteObject(other, layer), 1);
    std::string image(static_cast<size_t>(qmDrwSaveMem(other, nullptr, 0)), '\0');
    qmDrwSaveMem(other, image.data(), static_cast<int32_t>(image.size()));
    EXPECT_EQ(qmDrwLoadMem(drawing, image.data(), nullptr), 1);
    const QmDbLayerTable& layers = *Drawing(drawing).layers;
    // One filter is there in any new table, so the group is the second child.
    ASSERT_EQ(layers.filters.children.size(), 2u);
    EXPECT_TRUE(layers.filters.children[1]->layers.empty()) << "the next layer would get that id";
}

TEST_F(TwoDrawings, WhatIsSavedMakesTheDrawingModified) {
    void* const layout = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    void* const first = qmDrwAddTextStyle(drawing, u"a", u"");
    void* const second = qmDrwAddTextStyle(drawing, u"b", u"");
    const struct {
        const char* name;
        std::function<int32_t()> change;
    } cases[] = {
        {"paper", [&] { return qmViewSetPaperSize(layout, 0, 0, 123, 45); }},
        {"limits", [&] { return qmViewSetLimits(layout, 0, 0, 7, 7); }},
        {"grid", [&] { return qmViewSetGrid(layout, 0, 0, 3, 3); }},
        {"order of a table", [&] { return qmDrwSortObjects(drawing, 3); }},
        {"texts of the host", [&] { return qmDrwClearXData(drawing, 0, 0); }},
    };
    engine.RecordEvents();
    for (const bool read_only : {true, false}) {
        // The two numbers are swapped between the rounds, so that sorting the table has something
        // to move in both.
        qmPropPutInt(first, 1012, read_only ? 2 : 1);
        qmPropPutInt(second, 1012, read_only ? 1 : 2);
        // A read-only drawing takes the changes too, with result 1, but is not marked as modified.
        qmPropPutBool(drawing, 403, read_only);
        if (!read_only) {
            // The first round has already set the values that the cases set. Others are put in
            // here, or the second round would change nothing.
            qmViewSetPaperSize(layout, 0, 0, 100, 45);
            qmViewSetLimits(layout, 0, 0, 8, 8);
            qmViewSetGrid(layout, 0, 0, 4, 4);
        }
        for (const auto& c : cases) {
            // Property 599 tells whether the drawing is modified. It is cleared, and the events
            // are thrown away, right before the change, so that only the change itself is
            // measured.
            qmPropPutBool(drawing, 599, 0);
            engine.TakeEvents();
            EXPECT_EQ(c.change(), 1) << c.name;
            EXPECT_EQ(engine.TakeEvents(), "") << c.name;
            EXPECT_EQ(qmPropGetBool(drawing, 599), !read_only) << c.name;
        }
    }
    qmPropPutBool(drawing, 599, 0);
    // The grid already has these values, and setting them again must not count as a change.
    cases[2].change();
    EXPECT_EQ(qmPropGetBool(drawing, 599), 0) << "hosts set it whenever they open a drawing";
}

TEST_F(TwoDrawings, ADrawingBecomesABlockOfAnother) {
    enum { Keep, Replace };
    // Property 1319 is the number of entities in the block: one, like the model of the other
    // drawing.
    void* block = qmDrwAddBlockFromDrw(drawing, u"Part", other, Keep, nullptr);
    EXPECT_EQ(qmPropGetInt(block, 1319), 1);
    qmBlockAddLine(other_model, 0, 0, 1, 1);
    // With Keep the existing block is returned as it is, though the other model has two lines by
    // now.
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"PART", other, Keep, nullptr), block);
    EXPECT_EQ(qmPropGetInt(block, 1319), 1);
    // The other model has as many lines as the loop variable says: 2 in the first pass, and 3
    // after the line that is added at its end.
    for (int lines = 2; lines <= 3; ++lines) {
        EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Part", other, Replace, nullptr), block);
        EXPECT_EQ(qmPropGetInt(block, 1319), lines);
        qmBlockAddLine(other_model, 0, 0, 1, 1);
    }
    // The model of the drawing cannot be replaced in this way, and its line is still there.
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"*Model_Space", other, Replace, nullptr), nullptr);
    EXPECT_EQ(qmBlockGetFirstEnt(model), line);

    // The other model now shows a block that is itself called Part. Replacing Part by that model
    // would need both under one name, so it is refused with code 7.
    qmBlockAddBlockRef(other_model, qmDrwAddBlock(other, u"Part", 0, 0), 0, 0, 1, 0);
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Part", other, Replace, nullptr), nullptr) << "it would lose its own part";
    EXPECT_EQ(qmGetErrorCode(), 7);
    EXPECT_EQ(qmPropGetInt(block, 1319), 3) << "and the old one stays";
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Part", other, Keep, nullptr), block) << "nothing is lost then";
    // The last entity is the reference, and once it is erased nothing needs the inner Part.
    qmEntErase(qmBlockGetLastEnt(other_model), 1);
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, u"Part", other, Replace, nullptr), block) << "what is erased is not shown";
}

TEST_F(TwoDrawings, ABlockWithTheNameOfALongFileIsKept) {
    const std::u16string name(200, u'n'), file = (engine.folder / (name + u".qmd")).u16string();
    // Saving gives the other drawing its file name, from which the block is named below, where no
    // name is passed.
    ASSERT_EQ(qmDrwSave(other, file.c_str(), 0, nullptr), 1);
    void* const block = qmDrwAddBlock(drawing, name.c_str(), 0, 0);
    for (int i = 0; i < 3; ++i) qmBlockAddLine(block, 0, 0, 1, i);
    EXPECT_EQ(qmDrwAddBlockFromDrw(drawing, nullptr, other, BlockKeep, nullptr), block);
    // The other model has a single line, so 3 shows that the block was found by its full 200
    // characters and left alone.
    EXPECT_EQ(qmPropGetInt(block, 1319), 3);
}

TEST_F(TwoDrawings, WhatIsOnlyAddedLeavesTheBlockInPlace) {
    void* door = qmDrwAddBlock(drawing, u"Door", 3, 4);
    QmDbBlock& block = static_cast<QmDbBlock&>(*Drawing(drawing).blocks->FindByName(u"Door"));
    // The result is the number of entities copied, the one line of the other model. The base point
    // must remain the block's own, with 3 as its first coordinate.
    EXPECT_EQ(block.CopyFrom(*Drawing(other).GetModelSpace(), false, false, BlockKeep, nullptr), 1u);
    EXPECT_EQ(qmPropGetFloat(door, 1305), 3);
    EXPECT_EQ(qmPropGetBool(door, 1315), 0) << "it is not anonymous";
}

TEST_F(TwoDrawings, ABlockThatIsBeingEditedCanGo) {
    void *door = qmDrwAddBlock(drawing, u"Door", 0, 0), *view = qmDrwGetFirstObject(drawing, 7);
    // The view now shows the block instead of the model. That does not count as a use that forbids
    // deletion; the view simply goes back to the model.
    EXPECT_EQ(qmPropPutHandle(view, 1355, door), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, door), 1);
    EXPECT_EQ(qmPropGetHandle(view, 1355), model);
    // This is the only view, and the last one cannot be deleted.
    EXPECT_EQ(qmDrwDeleteObject(drawing, view), 0);
    // A layout goes with its paper.
    void* layout = qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0);
    // It also works the other way round: deleting the paper takes the layout along, and one view
    // remains.
    EXPECT_EQ(qmDrwDeleteObject(drawing, qmPropGetHandle(layout, 1355)), 1);
    EXPECT_EQ(qmDrwCountObjects(drawing, 7), 1);
}

TEST_F(TwoDrawings, NewLayersAlwaysFindAName) {
    void* layer = nullptr;
    // With an empty name the table makes one up that is still free, so the 400th layer becomes
    // Layer400.
    for (int i = 0; i < 400; ++i) layer = qmDrwAddLayer(drawing, u"", u"7", nullptr, 25);
    EXPECT_EQ(std::u16string(qmPropGetStr(layer, 1002)), u"Layer400");
}

TEST_F(TwoDrawings, WhatIsLeftIsStillFound) {
    QmDbLayerTable& layers = *Drawing(drawing).layers;
    const auto add = [&](const char16_t* name) { return layers.Add(name, 7, nullptr, 25); };
    QmDbLayer *const a = add(u"a"), *const b = add(u"b"), *const twin = add(u"c");
    const uint64_t id = b->id;
    // The deleted layer must vanish from the lookup by name and from that by id, while its
    // neighbour is still found.
    EXPECT_TRUE(layers.Delete(b));
    EXPECT_TRUE(!layers.FindByName(u"b") && !layers.FindRecord(id) && layers.FindByName(u"a") == a);
    // Files may hold two of one name.
    twin->SetName(u"a");
    // The name must not be dropped together with the first of the two layers, because the twin
    // still has it.
    EXPECT_TRUE(layers.Delete(a));
    EXPECT_EQ(layers.FindByName(u"a"), twin);
}

TEST_F(TwoDrawings, LayersAreSwitchedByFilter) {
    QmDbLayerTable& layers = *Drawing(drawing).layers;
    QmDbLayer *zero = layers.GetFirst(), *walls = layers.Add(u"Walls", 1, nullptr, 25);
    QmLayFilter* group = layers.filters.AddChild(FilterGroup, u"Group");
    group->AddLayerId(walls->id);
    // The group holds Walls alone, so layer 0 stays unlocked.
    layers.SetFilteredLocked(*group, true);
    EXPECT_TRUE(zero->IsUnlocked() && !walls->IsUnlocked());
    // From now on a filter stands for the layers that are not in it: here layer 0, which is the
    // current one.
    layers.invert_filter = true;
    // The function is asked about the current layer, and true leaves it on. Without a function, as
    // in the next call, the current layer is switched off like the others.
    layers.SetFilteredVisible(*group, false, [] { return true; });
    EXPECT_TRUE(zero->IsOn()) << "the current one was asked for";
    layers.SetFilteredVisible(*group, false);
    EXPECT_TRUE(!zero->IsOn() && walls->IsOn());

    layers.NewState(u"Now");
    // The table object survives this call, so the reference is still good. The states and the
    // group go, and the one filter of a new table remains.
    qmDrwNew(drawing, u"", nullptr);
    EXPECT_TRUE(layers.states.empty());
    EXPECT_EQ(layers.filters.CountDescendants(), 1);
}
