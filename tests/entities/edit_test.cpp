// edit_test.cpp: what hosts do to single entities.
#include "tests/entities/scene.h"

#include "entities/fillet.h"
#include "entities/offset.h"
#include "morvelant_windows.h"

#include <functional>
#include <limits>
#include <numbers>

using std::numbers::pi;

TEST_F(Scene, EditsAreDoneAndTold) {
    void* const line = qmBlockAddLine(model, 1, 1, 2, 3);
    engine.RecordEvents();
    const struct {
        int32_t (*edit)(void*);
        CGeLine line;
        const char* event;
    } edits[] = {
        {[](void* e) { return qmEntScale(e, 0, 0, 2); }, {2, 2, 4, 6}, "EntScale 0 0 2 0"},
        {[](void* e) { return qmEntMove(e, -2, -2); }, {0, 0, 2, 4}, "EntMove -2 -2 0"},
        {[](void* e) { return qmEntRotate(e, 0, 0, pi / 2); }, {0, 0, -4, 2}, "EntRotate 0 0 1.570796327 0"},
        {[](void* e) { return qmEntMirror(e, 0, 0, 0, 1); }, {0, 0, 4, 2}, "EntMirror 0 0 0 1 0"},
    };
    for (const auto& [edit, expected, event] : edits) {
        EXPECT_EQ(edit(line), 1);
        EXPECT_EQ(engine.TakeEvents(), std::string("PropChanged 599; ") + event);
        ExpectNear(GetPoint(line, 3121), expected.start);
        ExpectNear(GetPoint(line, 3124), expected.end);
        for (void* none : {static_cast<void*>(nullptr), model}) EXPECT_EQ(edit(none), 0);
        EXPECT_EQ(engine.TakeEvents(), "");
    }
    EXPECT_EQ(qmEntMove(line, std::numeric_limits<double>::infinity(), 0), 0) << "it could not be saved any more";
    EXPECT_EQ(Get(line, 3121), 0);
}

TEST_F(Scene, OffsetsLieBesideTheirEntity) {
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    qmPropPutInt(line, 3002, 77);
    qmPropPutFloat(line, 3123, 4);
    ASSERT_EQ(qmEntOffset(line, 1), 1);
    void* const parallel = qmBlockGetLastEnt(model);
    EXPECT_EQ(GetPoint(parallel, 3121), CGePoint(0, -1));
    EXPECT_EQ(GetPoint(parallel, 3124), CGePoint(10, -1));
    EXPECT_EQ(qmPropGetInt(parallel, 3002), 0);
    EXPECT_EQ(Get(parallel, 3123), 0);

    const auto offset = [&](void* entity, double distance, int32_t id) {
        return qmEntOffset(entity, distance) ? Get(qmBlockGetLastEnt(model), id) : -1;
    };
    void* const circle = qmBlockAddCircle(model, 0, 0, 2, 1);
    EXPECT_EQ(offset(circle, -0.5, 3204), 1.5);
    EXPECT_EQ(qmPropGetBool(qmBlockGetLastEnt(model), 3208), 1);
    void* const slice = qmBlockAddArc(model, 0, 0, 2, 1, -1);
    qmPropPutBool(slice, 3250, 1);
    EXPECT_EQ(offset(slice, 1, 3234), 3);
    EXPECT_EQ(qmPropGetBool(qmBlockGetLastEnt(model), 3250), 1);
    void* const ellipse = qmBlockAddEllipse(model, 0, 0, 2, 1, 0, 0, 0);
    EXPECT_EQ(offset(ellipse, 1, 3264), 3);
    EXPECT_EQ(Get(qmBlockGetLastEnt(model), 3265), 1.5);
    EXPECT_EQ(offset(qmBlockAddXline(model, 0, 0, 0, 1), 2, 3142), -2);
    EXPECT_EQ(qmPropGetBool(qmBlockGetLastEnt(model), 3147), 1);

    // Where nothing is left, nothing is made.
    void* const arc = qmBlockAddArc(model, 0, 0, 2, 1, 1);
    const uint32_t count = Block().CountEntities();
    for (void* round : {circle, arc, ellipse}) EXPECT_EQ(qmEntOffset(round, -2), 0);
    EXPECT_EQ(Block().CountEntities(), count);
    EXPECT_EQ(qmEntOffset(qmBlockAddPoint(model, 0, 0), 1), 0);
    EXPECT_EQ(qmEntOffset(circle, 0), 0) << "nobody would find the copy";
}

TEST_F(Scene, TheOffsetThroughAPointIsFound) {
    void* const corner = qmBlockAddPolyline(model, 0, 0, 0);
    for (const CGePoint& p : {CGePoint(0, 0), {10, 0}, {10, 10}}) qmPlineAddVer(corner, nullptr, p.x, p.y);
    const struct {
        void* entity;
        CGePoint point;
        double distance;
    } cases[] = {
        {qmBlockAddLine(model, 0, 0, 10, 0), {5, 3}, -3},
        {qmBlockAddLine(model, 0, 0, 10, 0), {5, 0}, 0},
        {qmBlockAddCircle(model, 0, 0, 5, 0), {0, 3}, -2},
        {qmBlockAddArc(model, 0, 0, 5, 0, 1), {9, 0}, 4},
        {qmBlockAddXline(model, 0, 0, pi / 2, 0), {3, 0}, 3},
        {qmBlockAddEllipse(model, 0, 0, 5, 2, pi / 2, 0, 0), {4, 0}, 5},
        {qmBlockAddPoint(model, 0, 0), {4, 0}, 0},
        {corner, {12, 5}, 2},
        {corner, {5, 1}, -1},
    };
    for (const auto& c : cases) {
        double distance = 0;
        EXPECT_EQ(Entity(c.entity).OffsetDistanceTo(c.point, distance), c.distance != 0);
        EXPECT_NEAR(distance, c.distance, 1e-9);
    }
}

TEST_F(Scene, AnOffsetWhileTheBlockRecordsIsOneStep) {
    QmDbEntity& line = Entity(qmBlockAddLine(model, 0, 0, 10, 0));
    std::vector<QmDbEntity*> made;
    EXPECT_TRUE(EntOffsetWithUndo(line, 1, made));
    EXPECT_FALSE(Block().Undo());
    Block().recording_undo = true;
    EXPECT_TRUE(EntOffsetWithUndo(line, 2, made));
    EXPECT_TRUE(Block().Undo());
    EXPECT_FALSE(made[0]->IsErased());
    EXPECT_TRUE(made[1]->IsErased());
}

TEST_F(Scene, GripsAreShownBesideTheirPointAndTurnTowardsTheCursor) {
    const auto grip = [](void* entity, int32_t index) {
        double x = 7, y = 7;
        const int32_t found = qmEntGetGrip(entity, index, &x, &y);
        return found ? CGePoint(x, y) : x == 0 && y == 0 ? CGePoint(-1, -1) : CGePoint(-2, -2);
    };
    void* const line = qmBlockAddLine(model, 0, 0, 4, 2);
    EXPECT_EQ(grip(line, 2), CGePoint(2, 1));
    EXPECT_EQ(grip(line, 3), CGePoint(-1, -1));
    EXPECT_EQ(grip(nullptr, 0), CGePoint(-1, -1));

    void* const arc = qmBlockAddArc(model, 0, 0, 10, 0, pi / 2);
    EXPECT_EQ(grip(arc, 4), CGePoint(32, 0));
    EXPECT_EQ(grip(arc, 5), CGePoint(26, 0));
    EXPECT_EQ(qmEntPutGrip(arc, 4, 0, 50), 1);
    EXPECT_NEAR(Get(arc, 3235), pi / 2, 1e-12);
    EXPECT_NEAR(Get(arc, 3236), pi / 2, 1e-12);
    // The end, to a half arc with the same start.
    EXPECT_EQ(qmEntPutGrip(arc, 6, 0, -3), 1);
    EXPECT_NEAR(Get(arc, 3235), pi / 2, 1e-12);
    EXPECT_NEAR(Get(arc, 3236), pi, 1e-12);
    EXPECT_EQ(qmEntPutGrip(arc, 0, 5, -10), 1);
    ExpectNear(GetPoint(arc, 3238), {5, -10});
    EXPECT_EQ(qmEntPutGrip(arc, 8, 0, 0), 0);

    void* const curve = qmBlockAddBezier(model, 0, 0, 0, 10, 10, pi / 2);
    ExpectNear(grip(curve, 4), {10, 0});
    ExpectNear(grip(curve, 2), {29, 0});
    EXPECT_EQ(grip(curve, 5), CGePoint(-1, -1));
    EXPECT_EQ(qmEntPutGrip(curve, 3, 10, 5), 1) << "now it arrives from above";
    EXPECT_EQ(Row(curve, 3746), u"270.0");

    void* const ellipse = qmBlockAddEllipse(model, 0, 0, 5, 2, 0, 0, 0);
    EXPECT_EQ(qmEntPutGrip(ellipse, 1, -9, 0), 1);
    EXPECT_NEAR(Get(ellipse, 3267), pi, 1e-12);
}

TEST_F(Scene, WithCtrlALineKeepsItsDirection) {
    void* const line = qmBlockAddLine(model, 0, 0, 10, 0);
    DriveKeyState(VK_CONTROL, -128);
    const struct {
        int32_t grip;
        CGePoint to;
        CGeLine line;
    } drags[] = {
        {0, {2, 5}, {2, 0, 10, 0}},
        {1, {20, 5}, {2, 0, 20, 0}},
        {2, {17, -3}, {2, -3, 20, -3}},
        {0, {2, 5}, {2, -3, 20, -3}},
    };
    for (const auto& drag : drags) {
        EXPECT_EQ(qmEntPutGrip(line, drag.grip, drag.to.x, drag.to.y), 1);
        ExpectNear(GetPoint(line, 3121), drag.line.start);
        ExpectNear(GetPoint(line, 3124), drag.line.end);
    }
    DriveReset();
}

TEST_F(Scene, TheDrawingOrderChanges) {
    void* const a = qmBlockAddLine(model, 0, 0, 1, 0);
    void* const b = qmBlockAddLine(model, 0, 0, 1, 0);
    void* const c = qmBlockAddLine(model, 0, 0, 1, 0);
    const auto order = [&] {
        std::string text;
        for (void* e = qmBlockGetFirstEnt(model); e; e = qmBlockGetNextEnt(model, e))
            text += e == a ? 'a' : e == b ? 'b' : 'c';
        return text;
    };
    const struct {
        int32_t answer;
        const char* order;
    } steps[] = {
        {qmEntToTop(a), "bca"},      {qmEntToBottom(a), "abc"},   {qmEntToAbove(a, b), "bac"},
        {qmEntToUnder(c, b), "cba"}, {qmEntToAbove(b, b), "cba"}, {qmEntToTop(a), "cba"},
    };
    // The table was filled step by step; only the end can be seen.
    for (const auto& step : steps) EXPECT_EQ(step.answer, 1);
    EXPECT_EQ(order(), std::end(steps)[-1].order);
    void* const block = qmDrwAddBlock(drawing, u"Other", 0, 0);
    EXPECT_EQ(qmEntToAbove(a, qmBlockAddLine(block, 0, 0, 1, 1)), 0);
    EXPECT_EQ(order(), "cba");
}

TEST_F(Scene, CommonValuesAreTakenOver) {
    void* const source = qmBlockAddCircle(model, 0, 0, 1, 1);
    void* const layer = qmDrwAddLayer(drawing, u"Walls", u"red", nullptr, 25);
    qmPropPutHandle(source, 3013, layer);
    qmPropPutStr(source, 3003, u"blue");
    qmPropPutFloat(source, 3035, 5);
    void* const target = qmBlockAddLine(model, 0, 0, 1, 1);
    qmPropPutInt(target, 3002, 7);
    qmPropPutStr(target, 3033, u"own data");
    qmBlockSelectEnt(model, target, 1);
    EXPECT_EQ(qmEntCopyBase(target, source), 1);
    EXPECT_EQ(qmPropGetHandle(target, 3013), layer);
    EXPECT_EQ(std::u16string(qmPropGetStr(target, 3003)), std::u16string(qmPropGetStr(source, 3003)));
    EXPECT_EQ(Get(target, 3035), 5);
    EXPECT_EQ(qmPropGetInt(target, 3002), 0);
    EXPECT_EQ(std::u16string(qmPropGetStr(target, 3033)), u"own data");
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr) << "neither selected nor known as such";
    EXPECT_EQ(qmEntCopyBase(target, model), 0);
    void *const text = qmBlockAddTextWin(model, u"A", 0, 0), *const point = qmBlockAddPoint2(model, 0, 0, 1, 1);
    EXPECT_EQ(qmEntCopyBase(text, point), 1);
    EXPECT_EQ(qmPropGetBool(text, 3439), 0) << "the point has a style of its own, the text is no label";
    EXPECT_EQ(qmEntCopyBase(qmBlockAddPoint(model, 0, 0), point), 1);
    EXPECT_EQ(qmPropGetBool(qmBlockGetLastEnt(model), 3105), 1);

    // From another drawing the layer comes along, and lives on when that drawing is gone.
    void* const other = qmCreateDrawing();
    void* const stranger = qmBlockAddClone(qmDrwGetFirstObject(other, 5), source);
    void* const own_layer = qmPropGetHandle(stranger, 3013);
    EXPECT_NE(own_layer, layer);
    EXPECT_EQ(qmDrwGetObjectByName(other, 1, u"walls"), own_layer);
    EXPECT_EQ(qmEntCopyBase(stranger, target), 1);
    EXPECT_EQ(qmPropGetHandle(stranger, 3013), own_layer);

    qmPropPutInt(target, 3029, 7);
    void* const clone = qmBlockAddClone(qmDrwGetFirstObject(other, 5), target);
    EXPECT_EQ(std::u16string(qmPropGetStr(clone, 3033)), u"") << "a clone has neither data";
    EXPECT_EQ(qmPropGetInt(clone, 3029), 0) << "nor a sort key of its own";
    qmDeleteDrawing(other);
}

TEST_F(Scene, NoEditLeadsBeyondWhatNumbersCanHold) {
    constexpr double huge = 1.7e308;
    void* const circle = qmBlockAddCircle(model, 1, 2, 3, 0);
    void* const shapes[] = {
        qmBlockAddLine(model, 1, 2, 3, 4),   circle,
        qmBlockAddArc(model, 1, 2, 3, 0, 1), qmBlockAddPoint(model, 1, 2),
        qmBlockAddText(model, u"A", 1, 2),   qmBlockAddFace(model, 0, 1, 2, 0, 3, 4, 0, 5, 6, 0),
    };
    for (void* shape : shapes) {
        EXPECT_EQ(qmEntMove(shape, huge, 0), 1);
        EXPECT_EQ(qmEntMove(shape, huge, 0), 0) << qmPropGetInt(shape, 3025);
        EXPECT_EQ(qmEntScale(shape, 0, 0, 1e10), 0) << qmPropGetInt(shape, 3025);
        EXPECT_EQ(qmEntMove(shape, -huge, 0), 1);
    }
    EXPECT_EQ(qmPropPutFloat(circle, 3205, huge), 1);
    EXPECT_EQ(qmPropPutFloat(circle, 3204, 3), 1);
    qmEntPutGrip(circle, 1, huge, huge);
    EXPECT_EQ(Get(circle, 3204), 3);
    EXPECT_GT(qmDrwSaveMem(drawing, nullptr, 0), 0);
    EXPECT_EQ(qmGetErrorCode(), 0);
}

TEST_F(Scene, ErasingCanBeRefused) {
    void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
    engine.RecordEvents();
    engine.answers["EntErase"] = 1;
    EXPECT_EQ(qmEntErase(line, 1), 1);
    EXPECT_EQ(qmPropGetBool(line, 3026), 0);
    engine.answers.clear();
    EXPECT_EQ(qmEntErase(line, 1), 1);
    EXPECT_EQ(qmPropGetBool(line, 3026), 1);
    EXPECT_EQ(qmEntErase(line, 0), 1);
    EXPECT_EQ(qmPropGetBool(line, 3026), 0);
    EXPECT_EQ(qmEntUpdate(line), 1);
    EXPECT_EQ(qmEntExplode(line, 0), 0);
}

TEST_F(Scene, LinesAreJoinedByAnArc) {
    const auto make = [this](double x1, double y1, double x2, double y2) {
        return static_cast<QmDbLine*>(&Entity(qmBlockAddLine(model, x1, y1, x2, y2)));
    };
    std::vector<QmDbEntity*> made;
    const auto is_shown = [](const QmDbEntity* entity) { return !entity->IsErased(); };
    QmDbLine *const up = make(0, 1, 0, 10), *const right = make(10, 0, -3, 0);
    EXPECT_FALSE(EntFilletLines(*up, *make(5, 3, 5, 4), 2, made)) << "parallel";
    EXPECT_FALSE(EntFilletLines(*up, *right, 20, made)) << "too short";
    right->SetProtected(true);
    EXPECT_FALSE(EntFilletLines(*up, *right, 2, made)) << "protected";
    right->SetProtected(false);
    EXPECT_TRUE(is_shown(up) && is_shown(right));
    const uint32_t count = Block().CountEntities();
    up->SetColor(5);
    EXPECT_TRUE(EntFilletLines(*up, *right, 2, made));
    EXPECT_FALSE(is_shown(up) || is_shown(right));
    ASSERT_EQ(Block().CountEntities(), count + 3);
    void *const last = qmBlockGetLastEnt(model), *const arc = qmBlockGetPrevEnt(model, last);
    void* const first = qmBlockGetPrevEnt(model, arc);
    ExpectNear(GetPoint(first, 3121), {0, 10});
    ExpectNear(GetPoint(first, 3124), {0, 2});
    ExpectNear(GetPoint(arc, 3231), {2, 2});
    EXPECT_NEAR(Get(arc, 3234), 2, 1e-12);
    ExpectNear(GetPoint(last, 3121), {2, 0});
    ExpectNear(GetPoint(last, 3124), {10, 0});
    EXPECT_EQ(Entity(arc).color, up->color);
    EXPECT_TRUE(is_shown(&Entity(first)) && is_shown(&Entity(arc)) && is_shown(&Entity(last)));
    // With no radius they just meet.
    EXPECT_TRUE(EntFilletLines(*make(0, 1, 0, 10), *make(10, 0, 1, 0), 0, made));
    ExpectNear(GetPoint(qmBlockGetLastEnt(model), 3121), {0, 0});
    EXPECT_EQ(Block().CountEntities(), count + 3 + 4);
    // A radius as long as the lines leaves nothing of them, not even a speck.
    const CGePoint corner(1, 2), a = GePolarPoint(corner, 0.3, 10), b = GePolarPoint(corner, 0.3 + pi / 2, 10);
    made.clear();
    EXPECT_TRUE(EntFilletLines(*make(a.x, a.y, 1, 2), *make(1, 2, b.x, b.y), 10, made));
    ASSERT_EQ(made.size(), 1u);
    EXPECT_EQ(made[0]->kind, EntArc);
}

TEST_F(Scene, OnlyConstructionLinesTakeADirection) {
    void* const line = qmBlockAddXline2P(model, 1, 1, 2, 2, 0);
    EXPECT_NEAR(Get(line, 3144), pi / 4, 1e-12);
    EXPECT_EQ(qmXlinePutDir(line, 0, 1), 1);
    EXPECT_NEAR(Get(line, 3144), pi / 2, 1e-12);
    EXPECT_EQ(qmXlinePutDir(qmBlockAddCircle(model, 0, 0, 1, 0), 0, 1), 0);
    EXPECT_EQ(qmXlinePutDir(nullptr, 0, 1), 0);
    // Mirrored, its direction follows; the corner of its picture does not show that.
    Entity(line).Rotate({1, 1}, -1);
    Entity(line).Scale({0, 0}, -1, 1);
    EXPECT_NEAR(Get(line, 3144), pi / 2 + 1, 1e-12);
}

TEST_F(Scene, LinesTouchTwoCircles) {
    void* const circle = qmBlockAddCircle(model, 0, 0, 2, 0);
    void* const arc = qmBlockAddArc(model, 10, 0, 1, 0, 1);
    for (int variant = 0; variant < 4; ++variant) {
        void* const line = qmBlockAddLineTan(model, circle, arc, variant);
        ASSERT_NE(line, nullptr);
        const CGeLine drawn(GetPoint(line, 3121), GetPoint(line, 3124));
        EXPECT_NEAR(GeDistPointToLine({0, 0}, drawn), 2, 1e-9);
        EXPECT_NEAR(GeDistPointToLine({10, 0}, drawn), 1, 1e-9);
    }
    EXPECT_EQ(qmBlockAddLineTan(model, circle, arc, 4), nullptr);
    EXPECT_EQ(qmBlockAddLineTan(model, circle, arc, -1), nullptr);
    EXPECT_EQ(qmBlockAddLineTan(model, circle, qmBlockAddPoint(model, 0, 0), 0), nullptr);
    void* const overlapping = qmBlockAddCircle(model, 2, 0, 2, 0);
    EXPECT_NE(qmBlockAddLineTan(model, circle, overlapping, 1), nullptr);
    EXPECT_EQ(qmBlockAddLineTan(model, circle, overlapping, 2), nullptr);
}
