/*
 * Selects entities in a model block, edits, joins and undoes them or makes blocks of them, and
 * checks what is left. Selection has the helpers that draw, select and read the selection back;
 * Joining adds polylines to them, and Undo has the block record its edits as steps. The edits work
 * on what is selected and by default let go of it, so the tests select anew before the next one.
 * What is erased, exploded or joined is marked as erased and keeps its handle until it is purged,
 * which lets undo bring it back and the tests ask for its state.
 */
#include "commands/make_block.h"
#include "database/leaving.h"
#include "foundation/options.h"
#include "tests/entities/scene.h"

namespace {

struct Selection : Scene {
    void* Line(double x0, double y0, double x1, double y1) const { return qmBlockAddLine(model, x0, y0, x1, y1); }
    void Select(std::initializer_list<void*> entities) const {
        for (void* entity : entities) EXPECT_EQ(qmBlockSelectEnt(model, entity, 1), 1);
    }
    // The block itself holds the place of the walk, so this puts an end to a walk that a test has
    // begun.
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

/// Points of an open polyline, or of a closed one.
struct Chain {
    std::vector<CGePoint> points;
    bool closed = false;
};

struct Joining : Selection {
    void* Add(const Chain& chain) const {
        void* const line = qmBlockAddPolyline(model, 0, chain.closed, 0);
        for (const CGePoint& p : chain.points) qmPlineAddVer(line, nullptr, p.x, p.y);
        return line;
    }
    /// Joins everything in its order.
    void* JoinAll(double tolerance = 1e-6) const {
        // Null stands for everything in the block. The order matters, since the chain begins with
        // the first piece.
        qmBlockSelectEnt(model, nullptr, 1);
        void* const joined = qmBlockSelJoin(model, tolerance);
        EXPECT_EQ(qmBlockGetLastEnt(model) == joined, joined != nullptr);
        return joined;
    }
    static std::vector<CGePoint> GetPoints(void* line) {
        std::vector<CGePoint> points;
        for (int i = 0; i < qmPropGetInt(line, 3302); ++i) points.push_back(GetPoint(qmPlineGetVer(line, i), 5001));
        return points;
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
    // The numbers tell whether entities were added or taken out, how many, with 0 for the whole
    // block, and how many are selected afterwards. Here everything is let go and then all 3 are
    // selected; taking one out below gives 0 1 2.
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
        // Each line is taken out as soon as it is reached, so the walk must find the next one
        // without the member it stood on.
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
    // Of the picked two, b is selected already and c is not. With pick_add and toggle b goes and c
    // is not added, so a alone is left. With pick_add off the picked ones take the place of the
    // others, unless toggle is on, which then adds.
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
        engine.events.clear();
        Options->pick_add = pick_add;
        Block().SelectPicked({&Entity(b), &Entity(c)}, toggle);
        EXPECT_EQ(engine.TakeEvents(), events) << name;
        EXPECT_EQ(GetSelected().size(), left) << name;
    }
}

TEST_F(Selection, WhatIsEditedCanStaySelected) {
    Options->unselect_after = false;
    void* const line = Line(0, 0, 1, 0);
    Select({line});
    // Copies the line from 0 to 5, and the copy takes its place in the selection. Moved twice more
    // it ends at 5 + 5 + 5 = 15, and the 1 at the end of the last move lets go of it.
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
    // start is where the point (1, 0) must land: moved by (3, 4) at (4, 4), scaled by 3 at (3, 0),
    // mirrored on y = 1 at (1, 2). Among the copying edits, move alone tells of an added entity.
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
            // A copying edit leaves the line where it was, and undo erases the copy; otherwise
            // undo moves the line back. Either way the next case begins at (1, 0).
            void* const edited = copy ? qmBlockGetLastEnt(model) : line;
            ExpectNear(GetPoint(edited, 3121), start);
            EXPECT_TRUE(Block().Undo());
            EXPECT_EQ(GetPoint(line, 3121), CGePoint(1, 0));
            EXPECT_EQ(IsErased(edited), copy);
        }
}

TEST_F(Undo, OnlyWhatWasThereComesBack) {
    void *const a = Line(0, 0, 1, 0), *const b = Line(0, 1, 1, 1);
    // Erased before the recorded step, so a is no part of it although everything is selected next,
    // and undo must not bring it back.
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
    // One more than the hundred steps that are kept, so the first move can't be undone and 0.1 is
    // as far back as it goes.
    for (int i = 0; i < 101; ++i) {
        Select({line});
        qmBlockSelMove(model, 0.1, 0, 0, 0);
    }
    const double end = Get(line, 3121);
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(Block().Undo());
    EXPECT_FALSE(Block().Undo());
    // Adding 0.1 again and again rounds, and taking it off a hundred times need not give exactly
    // 0.1, yet undo must.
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
    // The moves led to 7 and two undos back to 1, so this one gives 9, and the undone 2 and 4
    // can't be redone.
    move(8);
    EXPECT_FALSE(Block().Redo());
    EXPECT_EQ(Get(line, 3121), 9);
    Block().recording_undo = false;
    // Not recorded, so the two undos below take the moves by 8 and by 1, and there is no third.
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
    // Removes the erased a for good and with it the step that erased it. The undone move of b can
    // still be redone, and the two undos after it go past the missing step back to 0.
    qmBlockPurge(model);
    EXPECT_TRUE(Block().Redo());
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    EXPECT_FALSE(Block().Undo());
    EXPECT_EQ(Get(b, 3121), 0);
    qmBlockClear(model, nullptr);
    EXPECT_FALSE(Block().Redo());

    void *const kept = Line(0, 0, 1, 0), *const gone = Line(0, 1, 1, 1);
    qmBlockSelectEnt(model, gone, 1);
    Select({kept, gone});
    qmBlockSelErase(model);
    DbWithdraw(*KwFromHandle<QmDbEntity>(gone, TagEntity));
    EXPECT_TRUE(Block().Undo()) << "what is left of the step";
    ExpectErased({{kept, false}});
}

TEST_F(Undo, KeepsApartWhatWasExplodedAndItsParts) {
    // Two paths, which become polylines, and then lines.
    void* const whole = qmBlockAddPolyline(model, 0, 0, 0);
    for (int i = 0; i < 6; ++i) qmPlineAddVer(whole, nullptr, 10 * i, i % 2);
    // Begins the second path at the third vertex, which gives pieces of two and of four vertices.
    qmPropPutBool(qmPlineGetVer(whole, 2), 5005, 1);
    const auto explode = [&](void* entity) {
        Select({entity});
        qmBlockSelExplode(model);
    };
    explode(whole);
    void* const part = qmBlockGetLastEnt(model);
    explode(part);
    void* const line = qmBlockGetLastEnt(model);
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    // The part was made by the first step and erased by the second, so it must be erased at both
    // ends of the way and be there only between them.
    ExpectErased({{whole, false}, {part, true}, {line, true}});
    EXPECT_TRUE(Block().Redo() && Block().Redo());
    ExpectErased({{whole, true}, {part, true}, {line, false}});
}

TEST_F(Joining, MakesOnePolylineOfWhatMeets) {
    // Pieces are turned as needed to meet. The triangle comes back to its beginning, so it is
    // closed and (0, 0) stands in it once. The three ways are back at (0, 0) after the second
    // piece, too, but the third still fits there, so the chain goes on and stays open.
    const struct {
        const char* name;
        std::vector<Chain> pieces;
        std::vector<CGePoint> points;
        bool closed = false;
    } cases[] = {
        {"two lines", {{{{0, 0}, {10, 0}}}, {{{10, 0}, {10, 5}}}}, {{0, 0}, {10, 0}, {10, 5}}},
        {"the first one turned", {{{{10, 0}, {0, 0}}}, {{{10, 0}, {10, 5}}}}, {{0, 0}, {10, 0}, {10, 5}}},
        {"a triangle", {{{{0, 0}, {4, 0}}}, {{{4, 3}, {4, 0}}}, {{{4, 3}, {0, 0}}}}, {{0, 0}, {4, 0}, {4, 3}}, true},
        {"three ways between two points",
         {{{{0, 0}, {10, 0}}}, {{{0, 0}, {5, 5}, {10, 0}}}, {{{0, 0}, {5, -5}, {10, 0}}}},
         {{0, 0}, {10, 0}, {5, 5}, {0, 0}, {5, -5}, {10, 0}}},
    };
    for (const auto& [name, pieces, points, closed] : cases) {
        SCOPED_TRACE(name);
        qmBlockClear(model, nullptr);
        std::vector<void*> sources;
        for (const Chain& piece : pieces) {
            const auto& p = piece.points;
            sources.push_back(p.size() == 2 ? Line(p[0].x, p[0].y, p[1].x, p[1].y) : Add(piece));
        }
        void* const joined = JoinAll();
        ASSERT_TRUE(joined);
        EXPECT_EQ(GetPoints(joined), points);
        EXPECT_EQ(qmPropGetBool(joined, 3310), closed);
        for (void* source : sources) EXPECT_TRUE(IsErased(source));
        EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    }
}

TEST_F(Joining, ArcsKeepTheirShape) {
    void* const line = Line(0, 20, 0, 10);
    // Runs from (10, 0) to (0, 10), where the line ends, so it is joined turned. Its bulge, the
    // tangent of a quarter of the swept angle, is tan(22.5°) = 0.41421356, and negative because
    // the arc now runs clockwise.
    void* const arc = qmBlockAddArc(model, 0, 0, 10, 0, Pi / 2);
    Entity(line).SetColor(0x123456);
    Block().recording_undo = true;
    void* const joined = JoinAll();
    ASSERT_EQ(qmPropGetInt(joined, 3302), 3);
    const CGePoint points[] = {{0, 20}, {0, 10}, {10, 0}};
    for (int i = 0; i < 3; ++i) ExpectNear(GetPoint(qmPlineGetVer(joined, i), 5001), points[i]);
    EXPECT_NEAR(Get(qmPlineGetVer(joined, 1), 5021), -0.41421356, 1e-8);
    EXPECT_EQ(Entity(joined).color, 0x123456u);
    EXPECT_TRUE(Block().Undo());
    ExpectErased({{line, false}, {arc, false}, {joined, true}});
    EXPECT_TRUE(Block().Redo());
    ExpectErased({{line, true}, {arc, true}, {joined, false}});
}

TEST_F(Joining, RoundCornersBecomeArcsBesideOtherPieces) {
    void* const round = qmBlockAddPolyline(model, 101, 0, 0);
    for (const CGePoint& p : {CGePoint(0, 0), CGePoint(10, 0), CGePoint(10, 10)})
        qmPlineAddVer(round, nullptr, p.x, p.y);
    qmPropPutFloat(qmPlineGetVer(round, 1), 5007, 2);
    // The last argument is the angle swept, so this is half a circle from (10, 10) to (10, 20), 5
    // * Pi long. Joined with it, the polyline of type 101 becomes one of type 0, and its round
    // corner must keep its length.
    qmBlockAddArc(model, 10, 15, 5, -Pi / 2, Pi);
    const double length = Get(round, 3308) + 5 * Pi;
    void* const joined = JoinAll();
    EXPECT_EQ(qmPropGetInt(joined, 3301), 0);
    EXPECT_NEAR(Get(joined, 3308), length, 1e-9);

    // A straight piece has nothing that a corner could not have.
    qmBlockClear(model, nullptr);
    void* const again = qmBlockAddPolyline(model, 101, 0, 0);
    for (const CGePoint& p : {CGePoint(0, 0), CGePoint(10, 0), CGePoint(10, 10)})
        qmPlineAddVer(again, nullptr, p.x, p.y);
    Line(10, 10, 20, 10);
    EXPECT_EQ(qmPropGetInt(JoinAll(), 3301), 101);
}

TEST_F(Joining, LeavesWhatDoesNotMeet) {
    void *const a = Line(0, 0, 1, 0), *const b = Line(5, 5, 6, 5);
    EXPECT_EQ(JoinAll(), nullptr);
    // The nearest ends, (1, 0) and (5, 5), are 4 apart in x and 5 in y. The tolerance holds for
    // each direction by itself, so 3.9 is too little and 5 is enough, though the distance is about
    // 6.4.
    EXPECT_EQ(JoinAll(3.9), nullptr);
    ExpectErased({{a, false}, {b, false}});
    EXPECT_NE(JoinAll(5), nullptr) << "both ways";
}

TEST_F(Joining, MakesRectanglesOfPolylinesThatAreSome) {
    void* const line = Add({{{0, 0}, {10, 0}, {10, 4}, {0, 4}}, true});
    Entity(line).SetColor(0x123456);
    qmBlockSelectEnt(model, nullptr, 1);
    // Null tells that no polyline was joined; the rectangle is made all the same and is found as
    // the last entity.
    EXPECT_EQ(qmBlockSelJoin(model, 1e-6), nullptr);
    void* const rect = qmBlockGetLastEnt(model);
    EXPECT_EQ(qmPropGetInt(rect, 3025), 118);
    ExpectNear(GetPoint(rect, 3371), {5, 2});
    // The same shape told as 4 by 10 and turned by a quarter, not as 10 by 4.
    EXPECT_EQ(Get(rect, 3374), 4);
    EXPECT_EQ(Get(rect, 3375), 10);
    EXPECT_NEAR(Get(rect, 3376), Pi / 2, 1e-8);
    EXPECT_EQ(Entity(rect).color, 0x123456u);
    EXPECT_TRUE(IsErased(line));

    void* const with_arc = Add({{{0, 0}, {10, 0}, {10, 4}, {0, 4}}, true});
    // A bulge of 1 makes one side half a circle. Null comes back as it does for a rectangle, so
    // the erased mark has to tell the two apart.
    qmPropPutFloat(qmPlineGetVer(with_arc, 1), 5021, 1);
    Select({with_arc});
    EXPECT_EQ(qmBlockSelJoin(model, 1e-6), nullptr);
    EXPECT_FALSE(IsErased(with_arc)) << "a rectangle has no arcs";
}

TEST_F(Undo, BlocksAreMadeOfCopies) {
    void *const a = Line(0, 0, 1, 0), *const b = Line(0, 1, 1, 1);
    const auto make = [&](QmBlockRequest::Objects objects, const char16_t* name, QmDbBlock* redefined) {
        QmDbEntity* reference = nullptr;
        return CmdMakeBlockFromSelection(Block(), {name, u"Two lines", {5, 6}, 0, objects, redefined}, Block(),
                                         &reference);
    };
    Select({a, b});
    QmDbBlock* const made = make(QmBlockRequest::Delete, u"Pair", nullptr);
    ASSERT_TRUE(made);
    EXPECT_EQ(made->CountEntities(), 2u);
    EXPECT_EQ(made->base_x, 5);
    ExpectErased({{a, true}, {b, true}});
    EXPECT_TRUE(Block().Undo());
    ExpectErased({{a, false}, {b, false}});

    Select({a});
    // Undo brought the lines back but left the block, whose name is found without regard to case.
    EXPECT_EQ(make(QmBlockRequest::Retain, u"pair", nullptr), nullptr) << "there is one of that name";
    EXPECT_EQ(make(QmBlockRequest::Retain, u"*Model_Space", &Block()), nullptr);
    EXPECT_EQ(Block().CountEntities(), 2u);
    // Given as the one to redefine, the block stays the same object, and its two lines give way to
    // one.
    EXPECT_EQ(make(QmBlockRequest::Retain, u"Pair", made), made);
    EXPECT_EQ(made->CountEntities(), 1u);
    ExpectErased({{a, false}, {b, false}});

    Select({a});
    // Erased after it was selected, so there is nothing to copy, and the block must keep the line
    // it has.
    qmEntErase(a, 1);
    EXPECT_EQ(make(QmBlockRequest::Delete, u"Pair", made), nullptr) << "of what is gone";
    EXPECT_EQ(made->CountEntities(), 1u);
}

TEST_F(Undo, ReferencesComeBackWhenTheirPartsHadBeenExploded) {
    void* const block = qmDrwAddBlock(drawing, u"Corner", 0, 0);
    void* const inside = qmBlockAddPolyline(block, 0, 0, 0);
    for (const CGePoint& p : {CGePoint(0, 0), CGePoint(10, 0), CGePoint(10, 10)})
        qmPlineAddVer(inside, nullptr, p.x, p.y);
    void* const reference = qmBlockAddBlockRef(model, block, 5, 5, 1, 0);
    Select({reference});
    qmBlockSelExplode(model);
    void* const part = qmBlockGetLastEnt(model);
    ASSERT_EQ(qmPropGetInt(part, 3025), 102);
    Select({part});
    qmBlockSelExplode(model);
    void* const line = qmBlockGetLastEnt(model);
    EXPECT_TRUE(Block().Undo() && Block().Undo());
    ExpectErased({{reference, false}, {part, true}, {line, true}});
    EXPECT_TRUE(Block().Redo() && Block().Redo());
    ExpectErased({{reference, true}, {part, true}, {line, false}});
}

TEST_F(Undo, NoBlockIsMadeOfItself) {
    void *const a = qmDrwAddBlock(drawing, u"A", 0, 0), *const b = qmDrwAddBlock(drawing, u"B", 0, 0);
    void* const line = qmBlockAddLine(a, 0, 0, 1, 1);
    qmBlockAddBlockRef(b, a, 0, 0, 1, 0);
    void* const reference = qmBlockAddBlockRef(model, b, 0, 0, 1, 0);
    auto* const redefined = static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(a, TagRecord));
    QmDbEntity* made = nullptr;
    Select({reference});
    // B refers to A, so A made of a reference to B would contain itself. The request is refused,
    // and A still has its line.
    EXPECT_EQ(CmdMakeBlockFromSelection(Block(), {u"A", {}, {}, 0, QmBlockRequest::Convert, redefined}, Block(), &made),
              nullptr);
    EXPECT_EQ(qmBlockGetFirstEnt(a), line);
    // The refusal has left the reference selected. A new block may hold it, and with objects left
    // out a reference to C takes its place.
    EXPECT_TRUE(CmdMakeBlockFromSelection(Block(), {u"C", {}, {3, 4}, 0}, Block(), &made));
    ASSERT_TRUE(made);
    EXPECT_EQ(qmPropGetInt(made, 3025), 105);
    EXPECT_TRUE(IsErased(reference));
}
