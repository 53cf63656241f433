#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

TEST(Drawing, ANewOneHoldsWhatEveryDrawingNeeds) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    const int counts[] = {1, 3, 1, 1, 1, 0, 1, 1};
    for (int table = 1; table <= 8; ++table) EXPECT_EQ(qmDrwCountObjects(drawing, table), counts[table - 1]) << table;
    EXPECT_EQ(qmDrwCountObjects(drawing, 9), 0);
    EXPECT_EQ(qmDeleteDrawing(drawing), 1);
    EXPECT_EQ(qmDeleteDrawing(nullptr), 0);
    EXPECT_EQ(qmGetErrorCode(), 2);
}

TEST(Drawing, RecordsInUseStay) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    EXPECT_EQ(qmDrwDeleteObject(drawing, model), 0);
    EXPECT_EQ(qmDrwDeleteObject(drawing, qmDrwGetFirstObject(drawing, 1)), 0) << "layer 0";
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,.5,-.25");
    void* layer = qmDrwAddLayer(drawing, u"Walls", u"red", dashed, 25);
    ASSERT_NE(layer, nullptr);
    EXPECT_EQ(qmDrwAddLayer(drawing, u"WALLS", u"", nullptr, 25), nullptr);
    EXPECT_EQ(qmDrwGetObjectByName(drawing, 1, u"walls"), layer);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 0);
    EXPECT_EQ(qmDrwDeleteObject(drawing, layer), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, dashed), 1);
    EXPECT_EQ(qmDrwCountObjects(drawing, 2), 3);
    qmDeleteDrawing(drawing);
}

TEST(Drawing, MultilineStylesKeepTwoLinesAndTakeSixteen) {
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* style = qmDrwAddMlineStyle(drawing, u"");
    EXPECT_EQ(qmDrwGetObjectByName(drawing, 8, u"Style1"), style);
    EXPECT_EQ(qmMLStyleDelLine(style, 0), 0);
    for (int i = 0; i < 14; ++i) EXPECT_EQ(qmMLStyleAddLine(style, 0.5, u"", nullptr), 1);
    EXPECT_EQ(qmMLStyleAddLine(style, 0.5, u"", nullptr), 0);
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
    EXPECT_EQ(qmDrwGetEntByIDH(drawing, u"B"), b);
    EXPECT_EQ(qmBlockGetFirstEnt(model), a);
    EXPECT_EQ(qmBlockGetNextEnt(model, a), b);
    EXPECT_EQ(qmBlockGetNextEnt(model, b), nullptr);
    EXPECT_EQ(qmBlockGetPrevEnt(model, qmBlockGetLastEnt(model)), a);
    EXPECT_EQ(qmBlockSelectEnt(model, b, 1), 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), b);
    EXPECT_EQ(qmBlockGetNextSel(model), nullptr);
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
    EXPECT_EQ(qmBlockClear(model, nullptr), 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    EXPECT_EQ(qmBlockGetFirstEnt(model), nullptr);
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
    qmDeleteDrawing(drawing);
}
