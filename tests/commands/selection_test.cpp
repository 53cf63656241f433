#include "foundation/options.h"
#include "tests/entities/scene.h"

namespace {

struct Selection : Scene {
    void* Line(double x0, double y0, double x1, double y1) const { return qmBlockAddLine(model, x0, y0, x1, y1); }
    void Select(std::initializer_list<void*> entities) const {
        for (void* entity : entities) EXPECT_EQ(qmBlockSelectEnt(model, entity, 1), 1);
    }
    std::vector<void*> GetSelected() const {
        std::vector<void*> found;
        for (void* entity = qmBlockGetFirstSel(model); entity; entity = qmBlockGetNextSel(model))
            found.push_back(entity);
        return found;
    }
    static bool IsErased(void* entity) { return qmPropGetBool(entity, 3026); }
    static void ExpectErased(std::initializer_list<std::pair<void*, bool>> states) {
        int i = 0;
        for (const auto& [entity, erased] : states) EXPECT_EQ(IsErased(entity), erased) << "number " << i++;
    }
};

/// As while a command runs.
struct Undo : Selection {
    Undo() { Block().recording_undo = true; }
};

}  // namespace

TEST_F(Selection, TheHostHearsOfEachChangeOnce) {
    void* const line = Line(0, 0, 1, 0);
    Line(0, 1, 1, 1), Line(0, 2, 1, 2);
    Select({line});
    HostEvents = {};
    engine.RecordEvents();
    EXPECT_EQ(qmBlockSelectEnt(model, line, 1), 1);
    EXPECT_EQ(engine.TakeEvents(), "");
    EXPECT_EQ(qmBlockSelectEnt(model, nullptr, 1), 1);
    EXPECT_EQ(engine.TakeEvents(), "Selection 0 0 0; Selection 1 0 3");
    EXPECT_EQ(qmBlockSelectEnt(model, line, 0), 1);
    EXPECT_EQ(engine.TakeEvents(), "Selection 0 1 2");
    void* const other = qmDrwAddBlock(drawing, u"Other", 0, 0);
    EXPECT_EQ(qmBlockSelectEnt(model, qmBlockAddLine(other, 0, 0, 1, 1), 1), 0);
    EXPECT_EQ(qmBlockSelectEnt(model, model, 1), 0);
}

TEST_F(Selection, AWalkGoesOnWhileMembersComeAndGo) {
    std::vector<void*> lines;
    for (int i = 0; i < 100; ++i) Select({lines.emplace_back(Line(0, i, 1, i))});
    int walked = 0;
    for (void* line = qmBlockGetFirstSel(model); line; line = qmBlockGetNextSel(model)) {
        ASSERT_EQ(line, lines[walked++]);
        qmBlockSelectEnt(model, line, 0);
    }
    EXPECT_EQ(walked, 100);
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    Select({lines[7], lines[3]});
    EXPECT_EQ(qmBlockGetFirstSel(model), lines[7]);
    Select({lines[5]});
    EXPECT_EQ(GetSelected(), (std::vector{lines[7], lines[3], lines[5]}));
    EXPECT_EQ(qmBlockGetNextSel(model), nullptr);
}

TEST_F(Selection, PickedEntitiesAreAddedOrTakenOut) {
    const struct {
        const char* name;
        bool pick_add, toggle;
        size_t left;
        const char* events;
    } cases[] = {
        {"added", true, false, 3, "Selection 1 1 3"},
        {"taken out", true, true, 1, "Selection 0 1 1"},
        {"in place of the others", false, false, 2, "Selection 0 0 0; Selection 1 2 2"},
        {"added with Shift", false, true, 3, "Selection 1 1 3"},
    };
    void *const a = Line(0, 0, 1, 0), *const b = Line(0, 1, 1, 1), *const c = Line(0, 2, 1, 2);
    engine.RecordEvents();
    for (const auto& [name, pick_add, toggle, left, events] : cases) {
        qmBlockUnselect(model);
        Select({a, b});
        for (void* picked : {b, c}) Entity(picked).SetPickMark(true);
        engine.events.clear();
        Options->pick_add = pick_add;
        Block().SelectPicked(toggle);
        EXPECT_EQ(engine.TakeEvents(), events) << name;
        EXPECT_EQ(GetSelected().size(), left) << name;
        EXPECT_FALSE(Entity(b).Has(EntPickMark)) << name;
    }
}

TEST_F(Selection, WhatIsEditedCanStaySelected) {
    Options->unselect_after = false;
    void* const line = Line(0, 0, 1, 0);
    Select({line});
    EXPECT_EQ(qmBlockSelMove(model, 5, 0, 1, 1), 1);
    void* const copy = qmBlockGetLastEnt(model);
    EXPECT_EQ(GetSelected(), std::vector{copy});
    EXPECT_EQ(Get(line, 3121), 0);
    EXPECT_EQ(qmBlockSelMove(model, 5, 0, 0, 0), 1);
    EXPECT_EQ(GetSelected(), std::vector{copy});
    EXPECT_EQ(qmBlockSelMove(model, 5, 0, 0, 1), 1);
    EXPECT_EQ(GetSelected(), std::vector<void*>());
    EXPECT_EQ(Get(copy, 3121), 15);
}

TEST_F(Selection, EachEditTellsOfWhatItChanges) {
    void* const line = Line(1, 0, 2, 0);
    const struct {
        const char* name;
        std::function<int32_t(int32_t copy)> edit;
        const char *events, *copying;
        CGePoint start;
    } cases[] = {
        {"move",
         [&](int32_t copy) { return qmBlockSelMove(model, 3, 4, copy, 0); },
         "EntMove 3 4 0",
         "AddEntity; EntMove 3 4 0",
         {4, 4}},
        {"scale",
         [&](int32_t copy) { return qmBlockSelScale(model, 0, 0, 3, copy, 0); },
         "EntScale 0 0 3 0",
         "EntScale 0 0 3 0",
         {3, 0}},
        {"rotate", [&](int32_t copy) { return qmBlockSelRotate(model, 0, 0, 3.5, copy, 0); }, "EntRotate 0 0 3.5 0",
         "EntRotate 0 0 3.5 0", GePolarPoint({}, 3.5, 1)},
        {"mirror",
         [&](int32_t copy) { return qmBlockSelMirror(model, 0, 1, 1, 1, copy, 0); },
         "EntMirror 0 1 1 1 0",
         "EntMirror 0 1 1 1 0",
         {1, 2}},
    };
    engine.RecordEvents();
    HostEvents.PropChanged.callback = nullptr;
    HostEvents.EntProp.callback = nullptr;
    Block().recording_undo = true;
    for (const auto& [name, edit, events, copying, start] : cases)
        for (const bool copy : {false, true}) {
            SCOPED_TRACE(name);
            Select({line});
            engine.events.clear();
            EXPECT_EQ(edit(copy), 1);
            EXPECT_EQ(engine.TakeEvents(), std::string(copy ? copying : events) + "; Selection 0 0 0");
            void* const edited = copy ? qmBlockGetLastEnt(model) : line;
            ExpectNear(GetPoint(edited, 3121), start);
            EXPECT_TRUE(Block().Undo());
            EXPECT_EQ(GetPoint(line, 3121), CGePoint(1, 0));
            EXPECT_EQ(IsErased(edited), copy);
        }
}

TEST_F(Undo, OnlyWhatWasThereComesBack) {
    void *const a = Line(0, 0, 1, 0), *const b = Line(0, 1, 1, 1);
    qmEntErase(a, 1);
    qmBlockSelectEnt(model, nullptr, 1);
    EXPECT_EQ(qmBlockSelErase(model), 1);
    ExpectErased({{a, true}, {b, true}});
    EXPECT_TRUE(Block().Undo());
    ExpectErased({{a, true}, {b, false}});
    EXPECT_TRUE(Block().Redo());
    ExpectErased({{a, true}, {b, true}});
    EXPECT_FALSE(Block().Redo());
}

TEST_F(Undo, GoesAHundredStepsBack) {
    void* const line = Line(0, 0, 1, 0);
    for (int i = 0; i < 101; ++i) {
        Select({line});
        qmBlockSelMove(model, 0.1, 0, 0, 0);
    }
    const double end = Get(line, 3121);
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(Block().Undo());
    EXPECT_FALSE(Block().Undo());
    EXPECT_EQ(Get(line, 3121), 0.1) << "to the last bit";
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(Block().Redo());
    EXPECT_FALSE(Block().Redo());
    EXPECT_EQ(Get(line, 3121), end);
}

TEST_F(Undo, ANewEditTakesThePlaceOfWhatWasUndone) {
    void* const line = Line(0, 0, 1, 0);
    const auto move = [&](double dx) {
        Select({line});
        qmBlockSelMove(model, dx, 0, 0, 0);
    };
    move(1), move(2), move(4);
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    move(8);
    EXPECT_FALSE(Block().Redo());
    EXPECT_EQ(Get(line, 3121), 9);
    Block().recording_undo = false;
    move(16);
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    EXPECT_FALSE(Block().Undo());
}

TEST_F(Undo, LeavesWhatIsNoneOfItsSteps) {
    void *const line = Line(0, 0, 1, 0), *const other = Line(0, 1, 1, 1);
    const auto starts = [&] { return std::pair(Get(line, 3121), Get(other, 3121)); };
    Select({line, other});
    qmBlockSelMove(model, 0.1, 0, 0, 0);
    // A host's edit is no step.
    qmEntMove(line, 5, 0);
    EXPECT_TRUE(Block().Undo());
    EXPECT_EQ(starts(), std::pair(5.0, 0.0));
    EXPECT_TRUE(Block().Redo());
    EXPECT_EQ(starts(), std::pair(5.1, 0.1));
    EXPECT_TRUE(Block().Undo());
    EXPECT_EQ(starts(), std::pair(5.0, 0.0));
}

TEST_F(Undo, ForgetsTheStepsOfDeletedEntities) {
    void *const a = Line(0, 0, 1, 0), *const b = Line(0, 1, 1, 1);
    Select({b});
    qmBlockSelMove(model, 1, 0, 0, 0);
    Select({a});
    qmBlockSelErase(model);
    Select({b});
    qmBlockSelMove(model, 2, 0, 0, 0);
    EXPECT_TRUE(Block().Undo());
    qmBlockPurge(model);
    EXPECT_TRUE(Block().Redo());
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    EXPECT_FALSE(Block().Undo());
    EXPECT_EQ(Get(b, 3121), 0);
    qmBlockClear(model, nullptr);
    EXPECT_FALSE(Block().Redo());
}
