/*
 * Checks a straight line entity from two sides: the property calls that a host makes, and the rows
 * in which the entity shows and takes its values as text. Each test starts with a new drawing and
 * the same line, whose run of 3 and rise of 4 give the length 5 and the angle 53.13 degrees, so
 * expected values can be worked out by hand. Both sides share the same ids, and what is written
 * through rows is read back through the host calls.
 */
#include "database/property.h"
#include "tests/engine.h"

#include "morvelant.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>

using std::numbers::pi;

/// A drawing with one line from (1,2) to (4,6).
struct LineEntity : ::testing::Test {
    // Has to stay the first member: the engine is then up before the drawing is created, and goes
    // down after the destructor's body has deleted that drawing.
    TestEngine engine;
    void* drawing = qmCreateDrawing();
    void* line = qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 1, 2, 4, 6);
    QmDbEntity& entity = *KwFromHandle<QmDbEntity>(line, TagEntity);

    ~LineEntity() override { qmDeleteDrawing(drawing); }
    double Get(int32_t id) { return qmPropGetFloat(line, id); }
    std::u16string Row(int32_t id) {
        std::u16string text;
        return entity.GetPropValue(id, text) ? text : u"none";
    }
};

TEST_F(LineEntity, HostsReadAndWriteIt) {
    EXPECT_EQ(Get(3121), 1);
    EXPECT_EQ(Get(3125), 6);
    EXPECT_EQ(Get(3127), 3);
    EXPECT_EQ(Get(3131), 5);
    EXPECT_EQ(Get(3129), 0) << "has only a row";
    EXPECT_EQ(Get(3204), 0) << "a circle's";
    EXPECT_EQ(qmPropPutFloat(line, 3127, 9), 0);
    // The start and the direction stay, so the end moves from (4,6) to (1 + 6, 2 + 8) = (7,10).
    EXPECT_EQ(qmPropPutFloat(line, 3131, 10), 1);
    EXPECT_EQ(Get(3124), 7);
    // The end swings round the start at the new length of 10, which gives (11,2).
    EXPECT_EQ(qmPropPutFloat(line, 3130, 0), 1);
    EXPECT_EQ(Get(3124), 11);
    EXPECT_EQ(Get(3125), 2);
    EXPECT_EQ(qmPropPutInt(line, 3121, 5), 0) << "not a whole number's place";
    EXPECT_EQ(qmPropPutFloat(line, 3121, std::numeric_limits<double>::quiet_NaN()), 0);
    EXPECT_EQ(Get(3121), 1);
}

TEST_F(LineEntity, EveryChangeIsToldOnce) {
    engine.RecordEvents();
    for (const int32_t id : {3121, 3130, 3131}) {
        qmPropPutBool(drawing, 599, 0);
        // Takes away what clearing 599 may have logged, so that the string compared below holds
        // nothing but the events of the write under test.
        engine.TakeEvents();
        EXPECT_EQ(qmPropPutFloat(line, id, 1), 1);
        EXPECT_EQ(engine.TakeEvents(), "PropChanged 599; EntProp " + std::to_string(id));
    }
    // Extended data is no single property.
    EXPECT_EQ(qmPropPutInt(line, 3031, 8), 1);
    EXPECT_EQ(engine.TakeEvents(), "PropChanged 599");
    EXPECT_EQ(qmPropPutFloat(line, 3015, 0), 0);
    EXPECT_EQ(engine.TakeEvents(), "");
}

TEST_F(LineEntity, ShowsItselfInRows) {
    // One heading and eleven properties.
    EXPECT_EQ(entity.GetPropCount(), 12);
    QmPropDesc row;
    ASSERT_TRUE(entity.GetPropDesc(0, row));
    EXPECT_EQ(row.name, u"Line");
    EXPECT_EQ(row.kind, PropCategory);
    const int32_t ids[] = {3121, 3122, 3123, 3124, 3125, 3126, 3127, 3128, 3129, 3131, 3130};
    for (int i = 0; i < 11; ++i) {
        ASSERT_TRUE(entity.GetPropDesc(i + 1, row));
        EXPECT_EQ(row.id, ids[i]);
        EXPECT_FALSE(row.read_only);
    }
    // The loop leaves its last row behind, index 11 with id 3130.
    EXPECT_EQ(row.name, u"Angle");
    EXPECT_EQ(row.description, u"Specifies the angle of the line");
    EXPECT_FALSE(entity.GetPropDesc(12, row));
    EXPECT_EQ(Row(3131), u"5.0");
    EXPECT_EQ(Row(3129), u"0.0");
    EXPECT_EQ(Row(3130), u"53.13");
    EXPECT_EQ(Row(3201), u"none");
}

TEST_F(LineEntity, IsEditedThroughItsRows) {
    EXPECT_TRUE(entity.SetPropValue(3127, u"5"));
    EXPECT_EQ(Get(3124), 6);
    EXPECT_EQ(Get(3121), 1);
    EXPECT_TRUE(entity.SetPropValue(3129, u"2"));
    EXPECT_EQ(Get(3126), 2);
    // Rows speak of angles in degrees, host calls in radians.
    EXPECT_TRUE(entity.SetPropValue(3130, u"90"));
    EXPECT_NEAR(Get(3130), pi / 2, 1e-12);
    EXPECT_FALSE(entity.SetPropValue(3201, u"1"));
}
