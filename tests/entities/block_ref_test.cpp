// block_ref_test.cpp: blocks inserted into others, and the attributes that each reference has.
#include "entities/block_ref.h"
#include "commands/preview.h"
#include "database/snap.h"
#include "foundation/stream.h"
#include "tests/entities/scene.h"
#include "text/attrib.h"

#include <numbers>

using std::numbers::pi;

namespace {

struct References : Scene {
    void* AddBlock(const char16_t* name, double x = 0, double y = 0) { return qmDrwAddBlock(drawing, name, x, y); }
    void* Insert(void* into, void* block, double x = 0, double y = 0, double scale = 1, double rotation = 0) {
        return qmBlockAddBlockRef(into, block, x, y, scale, rotation);
    }
    void* AddAttDef(void* block, const char16_t* tag, const char16_t* value, double x = 0, double y = 0) {
        return qmBlockAddAttDef(block, 0, tag, u"Which?", value, x, y, 0, 1, 1, 0, 0);
    }
    static QmDbBlockRef& Reference(void* handle) { return static_cast<QmDbBlockRef&>(Entity(handle)); }
    // A missing text becomes "none", as no string can be built from null: the comparison then
    // fails and the program goes on.
    static std::u16string GetText(void* entity, int32_t id) {
        const char16_t* text = qmPropGetStr(entity, id);
        return text ? text : u"none";
    }
    static int32_t CountShown(void* block) { return qmPropGetInt(block, 1319); }
    /// "TAG=value" of each attribute.
    static std::u16string GetValues(void* reference) {
        std::u16string all;
        for (void* att = qmBlkRefGetFirstAtt(reference); att; att = qmBlkRefGetNextAtt(reference, att))
            all += GetText(att, 3503) + u"=" + GetText(att, 3505) + u" ";
        return all;
    }
    /// Saves and loads.
    void Reload() {
        // The first call has no buffer and just returns the size; the second one fills the image.
        std::string image(static_cast<size_t>(qmDrwSaveMem(drawing, nullptr, 0)), '\0');
        const auto size = static_cast<int32_t>(image.size());
        ASSERT_GT(qmDrwSaveMem(drawing, image.data(), size), 0);
        ASSERT_EQ(qmDrwLoadMem(drawing, image.data(), nullptr), 1);
    }
    // Asks the drawing each time, for use after Reload, when `model` still holds the handle from
    // before the loading.
    void* GetModel() const { return qmDrwGetFirstObject(drawing, 5); }
};

}  // namespace

TEST_F(References, ABlockIsShownScaledAndTurned) {
    void* const block = AddBlock(u"B", 1, 1);
    qmBlockAddLine(block, 2, 1, 1, 2);
    void* const reference = Insert(model, block, 10, 5, 2, pi / 2);
    EXPECT_EQ(qmPropGetBool(reference, 3539), 1);
    // From here on the two scales differ, so 3539 turns false. Seen from the base point (1, 1) the
    // line goes from (1, 0) to (0, 1). Scaled by 2 and 3 that is (2, 0) to (0, 3), after the
    // quarter turn (0, 2) to (-3, 0), and moved to (10, 5) it is (10, 7) to (7, 5).
    EXPECT_EQ(qmPropPutFloat(reference, 3537, 3), 1);
    EXPECT_EQ(qmPropGetBool(reference, 3539), 0);
    ExpectNear(Show(reference), {7, 5, 10, 7});

    ASSERT_EQ(qmEntExplode(reference, 0), 1);
    // Exploding leaves the reference where it is, so there are two: the reference and the line
    // made from it.
    EXPECT_EQ(CountShown(model), 2);
    void* const line = qmBlockGetLastEnt(model);
    EXPECT_EQ(qmPropGetInt(line, 3025), 101);
    ExpectNear(GetPoint(line, 3121), {10, 7});
    ExpectNear(GetPoint(line, 3124), {7, 5});
}

TEST_F(References, NoBlockStandsInItself) {
    void *const a = AddBlock(u"A"), *const b = AddBlock(u"B"), *const c = AddBlock(u"C");
    void* const line = qmBlockAddLine(a, 0, 0, 1, 0);
    void* const a_in_b = Insert(b, a);
    void* const b_in_c = Insert(c, b);
    const int32_t before = CountShown(a);
    // A would hold itself at once, through B, or through C and B.
    for (void* other : {a, b, c}) EXPECT_EQ(Insert(a, other), nullptr);
    // A clone is checked like a new reference: this one would put A into A, the next one B into B.
    EXPECT_EQ(qmBlockAddClone(a, a_in_b), nullptr);
    EXPECT_EQ(qmBlockAddClone(b, b_in_c), nullptr);
    EXPECT_EQ(CountShown(a), before);
    // The reference lies in B, so it can take neither C, which holds B, nor B itself. Names are
    // found in either case, as the "a" further down shows, so "b" is refused for the circle and
    // not as unknown.
    EXPECT_EQ(qmPropPutHandle(a_in_b, 3531, c), 0);
    EXPECT_EQ(qmPropPutStr(a_in_b, 3531, u"b"), 0);
    // A refused change leaves the old block in place.
    EXPECT_EQ(qmPropGetHandle(a_in_b, 3531), a);
    // What does not close a circle is allowed, also twice.
    EXPECT_NE(Insert(c, a), nullptr);
    EXPECT_EQ(qmPropPutStr(b_in_c, 3531, u"a"), 1);
    EXPECT_NE(line, nullptr);
}

TEST_F(References, CirclesInAFileAreBroken) {
    void *const a = AddBlock(u"A"), *const b = AddBlock(u"B");
    for (void* block : {a, b}) qmBlockAddLine(block, 0, 0, 3, 4);
    // Unbound, so nobody objects yet.
    qmBlockAddBlockRefID(a, qmPropGetInt(b, 1001), 0, 0, 1, 0);
    qmBlockAddBlockRefID(b, qmPropGetInt(a, 1001), 0, 0, 1, 0);
    // B now holds itself as well as A, so there are two circles to break, one of them of a single
    // block.
    qmBlockAddBlockRefID(b, qmPropGetInt(b, 1001), 0, 0, 1, 0);
    qmBlockAddBlockRefID(model, qmPropGetInt(a, 1001), 0, 0, 1, 0);
    qmBlockAddBlockRefIDH(model, u"FFFFFF", 0, 0, 1, 0);
    Reload();
    // The reference to A stays, while the one with an id that no block has is dropped.
    EXPECT_EQ(CountShown(GetModel()), 1);
    // Two lines and one of the three references are left. The sum is compared because it does not
    // matter in which block the surviving reference lies.
    EXPECT_EQ(CountShown(qmDrwGetObjectByName(drawing, 5, u"A")) + CountShown(qmDrwGetObjectByName(drawing, 5, u"B")),
              3);
    ExpectNear(View().GetExtents(), {0, 0, 3, 4});
}

TEST_F(References, WhatIsNestedTooOftenOrTooDeepIsAFrame) {
    void* inner = AddBlock(u"0");
    qmBlockAddLine(inner, 0, 0, 1, 1);
    // As many as there can be are still shown, but not ten times that.
    void* largest_shown = nullptr;
    // Each level holds ten of the one before, so level 7 stands for ten million lines. Level 20
    // stands for 10^20, which is more than 64 bits can count: a plain product would wrap around
    // and could look small.
    for (int level = 1; level <= 20; ++level) {
        void* const outer = AddBlock(FormatText(u"%d", level).c_str());
        for (int i = 0; i < 10; ++i) ASSERT_NE(Insert(outer, inner, i), nullptr);
        inner = outer;
        if (level == 7) largest_shown = outer;
    }
    EXPECT_TRUE(Reference(Insert(model, largest_shown)).ShowsBlock(nullptr));
    void* const bomb = Insert(AddBlock(u"B"), inner, 5, 5);
    EXPECT_FALSE(Reference(bomb).ShowsBlock(nullptr));
    // The frame is made from the insertion points of the ten references directly inside, 0 to 9
    // along x, moved by (5, 5). That is why it has no height.
    ExpectNear(Show(bomb), {5, 5, 14, 5});
    QmSnapRequest end;
    end.modes = SnapEnd;
    // The search for a snap point must stop at the frame too, or it would visit all of the nested
    // copies.
    EXPECT_FALSE(Entity(bomb).GetSnapPoint(end));
    // Also when there is nothing at the bottom of it.
    qmBlockClear(qmDrwGetObjectByName(drawing, 5, u"0"), nullptr);
    EXPECT_FALSE(Reference(bomb).ShowsBlock(nullptr));

    // A chain that no stack would stand.
    QmDrawing& owner = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    QmDbBlock* last = nullptr;
    for (int i = 0; i < 100'000; ++i) {
        auto* block = new QmDbBlock(&owner, BlockUser);
        owner.GetTable(TableBlock)->Add(block);
        if (last)
            block->AddBlockRefById(last->id, {1, 0}, 1, 1, 0);
        else
            block->AddLine({0, 0}, {1, 1});
        last = block;
    }
    EXPECT_EQ(qmDrwResolveBlocks(drawing, 0), 1);
    void* const deep = Insert(model, KwToHandle(last));
    ASSERT_NE(deep, nullptr);
    // The search for circles has to go down all 100,000 levels here, which recursion could not do.
    EXPECT_EQ(Insert(KwToHandle(last), KwToHandle(last)), nullptr);
    EXPECT_FALSE(last->GetNext());
    // Each level moves by 1 along x, so a box around x = 101 shows that the walk gave up after
    // about a hundred levels. The line at the bottom would begin at x = 99,999.
    ExpectNear(Show(deep), {100.5, -0.5, 101.5, 0.5});
    EXPECT_FALSE(Entity(deep).GetSnapPoint(end));
}

/// Through another reference, and edited as a whole.
TEST_F(References, TurnedOnesAreScaledAlongTheAxesOfTheDrawing) {
    void* const block = AddBlock(u"B");
    qmBlockAddLine(block, 0, 0, 3, 1);
    // The scaling acts on what is already turned. In the second case the corner (3, 1) is turned
    // to (-1, 3) first, and doubling x then makes it (-2, 3), so it is the block's own height that
    // grows.
    const struct {
        double turn, sx, sy;
        CGeRect box;
    } cases[] = {
        {0, 2, 1, {0, 0, 6, 1}},   {pi / 2, 2, 1, {-2, 0, 0, 3}}, {pi, 1, 5, {-3, -5, 0, 0}},
        {0, -1, 1, {-3, 0, 0, 1}}, {pi / 2, -1, 1, {0, 0, 1, 3}}, {pi / 2, -2, -1, {0, -3, 2, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.turn << " " << c.sx << " " << c.sy);
        void* const reference = Insert(model, block, 0, 0, 1, c.turn);
        Entity(reference).Scale({0, 0}, c.sx, c.sy);
        ExpectNear(Show(reference), c.box);
    }
}

// A point (x, y) of the block lands on (10 - 2y, 10 + 2(x - 1)). The ends are thus (10, 10), (10,
// 18) and (6, 10), and the erased line lies at (10, 14).
TEST_F(References, ObjectSnapReachesIntoTheBlock) {
    void* const block = AddBlock(u"B", 1, 0);
    qmBlockAddLine(block, 1, 0, 5, 0);
    qmEntErase(qmBlockAddLine(block, 3, 0, 3, 0), 1);
    qmBlockAddLine(block, 1, 0, 1, 2);
    void* const reference = Insert(model, block, 10, 10, 2, pi / 2);
    // The cursor at (10, 14.1) is 3.9 from the upper end and 4.1 from the lower one, so (10, 18)
    // wins once the erased line is passed over. Where both modes are on, `kind` tells which one
    // supplied the point.
    const struct {
        const char* name;
        uint32_t modes;
        CGePoint cursor;
        uint32_t kind;
        CGePoint point;
    } cases[] = {
        {"the nearest end, not the first", SnapEnd, {7, 10}, SnapEnd, {6, 10}},
        {"the far end", SnapEnd, {10, 17}, SnapEnd, {10, 18}},
        {"nothing that is erased", SnapEnd, {10, 14.1}, SnapEnd, {10, 18}},
        {"the insertion point is one of them", SnapEnd | SnapInsert, {10, 17}, SnapEnd, {10, 18}},
        {"the insertion point", SnapInsert, {0, 0}, SnapInsert, {10, 10}},
        {"no centre there", SnapCenter, {10, 10}, 0, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        QmSnapRequest request;
        request.modes = c.modes;
        request.cursor = c.cursor;
        // A kind of 0 in the table stands for no snap at all.
        ASSERT_EQ(Entity(reference).GetSnapPoint(request), c.kind != 0);
        EXPECT_EQ(request.kind, c.kind);
        if (!c.kind) continue;
        ExpectNear(request.point, c.point);
        // The distance is measured in the drawing and not in the block, where it would be half as
        // long.
        EXPECT_NEAR(request.distance, GeDistance(c.cursor, c.point), 1e-9);
    }
}

TEST_F(References, ObjectSnapTakesThePointsOfWhatTheCursorTouches) {
    void* const flange = AddBlock(u"Flange");
    qmBlockAddCircle(flange, 0, 0, 20, 0);
    qmBlockAddCircle(flange, 15, 0, 2, 0);
    void* const outer = AddBlock(u"Outer");
    // With `outer` at 5 the flanges have their centres at 10 and 23, and their small holes at 25
    // and 38.
    for (const double x : {5, 18}) Insert(outer, flange, x, 0);
    Insert(model, outer, 5, 0);
    qmDrwRegenViews(drawing, nullptr);
    // At x = 30 the cursor is on the large rim around 10, although the centres at 23 and 25 are
    // nearer. At x = 27 it is on the hole around 25. So what is touched decides first, not the
    // distance to the centre.
    for (const auto& [rim, center] : {std::pair(30, 10), {27, 25}}) {
        CGePoint point(rim, 0);
        EXPECT_EQ(View().FindSnap(point, 0.5, SnapCenter, nullptr), SnapCenter);
        ExpectNear(point, CGePoint(center, 0));
    }
}

TEST_F(References, TypedValuesSurviveWhateverBecomesOfTheBlock) {
    void* const block = AddBlock(u"Title");
    AddAttDef(block, u"part no", u"?");
    void* const scale = AddAttDef(block, u"SCALE", u"1:1");
    void* const reference = Insert(model, block);
    // A tag is kept in capitals and with an underscore for the blank, and is found whatever its
    // case.
    EXPECT_EQ(GetValues(reference), u"PART_NO=? SCALE=1:1 ");
    qmPropPutStr(qmBlkRefGetAtt(reference, u"Part_No"), 3505, u"4711");
    EXPECT_EQ(qmBlkRefGetAtt(reference, u"none"), nullptr);

    // Resolving compares the attributes with their definitions again, which must not bring back
    // the "?" of the definition.
    EXPECT_EQ(qmDrwResolveBlocks(drawing, 0), 1);
    EXPECT_EQ(GetValues(reference), u"PART_NO=4711 SCALE=1:1 ");
    void* const copy = qmBlockAddClone(model, reference);
    EXPECT_EQ(GetValues(copy), u"PART_NO=4711 SCALE=1:1 ");

    // The definition of one goes, another comes.
    qmEntErase(scale, 1);
    AddAttDef(block, u"DATE", u"today");
    // This attribute has no definition in the block, so the next resolving removes it, together
    // with SCALE, whose definition is erased.
    qmBlkRefAddAtt(reference, u"own", u"gone soon");
    qmDrwResolveBlocks(drawing, 0);
    EXPECT_EQ(GetValues(reference), u"PART_NO=4711 DATE=today ");

    // A newer block from another drawing takes the place of this one.
    void* const other = qmCreateDrawing();
    void* const newer = qmDrwAddBlock(other, u"Title", 0, 0);
    for (const char16_t* tag : {u"PART_NO", u"AUTHOR"}) AddAttDef(newer, tag, u"new");
    qmBlockAddBlockRef(qmDrwGetFirstObject(other, 5), newer, 0, 0, 1, 0);
    // An erased reference has to be brought up to date as well, as undoing the erasure would
    // otherwise show the attributes of the old block.
    qmEntErase(copy, 1);
    qmDrwAddBlockFromDrw(drawing, u"Plan", other, 1, nullptr);
    // PART_NO is in both blocks, so its typed value stays. AUTHOR is new and starts with the value
    // of its definition, and DATE goes.
    EXPECT_EQ(GetValues(reference), u"PART_NO=4711 AUTHOR=new ");
    EXPECT_EQ(GetValues(copy), u"PART_NO=4711 AUTHOR=new ") << "it may come back";
    qmDeleteDrawing(other);

    Reload();
    EXPECT_EQ(GetValues(qmBlockGetFirstEnt(GetModel())), u"PART_NO=4711 AUTHOR=new ");

    // Only another block begins anew.
    void* const plain = AddBlock(u"Plain");
    void* const loaded = qmBlockGetFirstEnt(GetModel());
    EXPECT_EQ(qmPropPutHandle(loaded, 3531, plain), 1);
    EXPECT_EQ(GetValues(loaded), u"");
}

TEST_F(References, ACopyOfAnAttributeWithoutALayerHasOne) {
    void* const attribute = qmBlkRefAddAtt(Insert(model, AddBlock(u"B")), u"own", u"x");
    // Its layer is the one that a new entity gets, and so the one expected for the copy.
    void* const line = qmBlockAddLine(model, 0, 0, 1, 1);
    void* const layer = qmPropGetHandle(line, 3013);
    EXPECT_EQ(qmPropGetHandle(qmBlockAddClone(model, attribute), 3013), layer);
    // Copying the common properties from an attribute without a layer must leave the line the
    // layer it has.
    EXPECT_EQ(qmEntCopyBase(line, attribute), 1);
    EXPECT_EQ(qmPropGetHandle(line, 3013), layer);
    EXPECT_EQ(qmBlockSortEnts(model, 1), 1);
}

TEST_F(References, AttributesFollowTheirDefinitionsUnlessChanged) {
    void* const block = AddBlock(u"B");
    void* const definition = AddAttDef(block, u"A", u"x", 1, 2);
    void* const reference = Insert(model, block, 10, 0, 1, 0);
    // A locked one has no grip.
    Entity(reference).PutGrip(2, {15, 5}, 0, true);
    qmPropPutFloat(definition, 3507, 9);
    qmPropPutFloat(definition, 3510, 3);
    // What was changed is kept apart for each property: the position was dragged and stays, while
    // 3510 was left alone and follows the definition to 3.
    Reference(reference).SyncAttributes();
    void* const attribute = qmBlkRefGetFirstAtt(reference);
    ExpectNear(GetPoint(attribute, 3507), {5, 5});
    EXPECT_EQ(Get(attribute, 3510), 3);

    QmGrip grip;
    EXPECT_TRUE(Entity(reference).GetGrip(2, grip));
    // The lock belongs to the attribute of this one reference and takes effect without another
    // SyncAttributes.
    qmPropPutInt(attribute, 3501, AttLockPosition);
    EXPECT_FALSE(Entity(reference).GetGrip(2, grip));

    // One between two points moves with both, but not when one of them is its own.
    for (const double y : {5, 7}) {
        void* const fit = AddAttDef(block, y == 5 ? u"FIT" : u"OWN", u"x", 5, 5);
        qmPropPutInt(fit, 3506, AlignFit);
        qmPropPutFloat(fit, 3516, 45);
        qmPropPutFloat(fit, 3517, 5);
        Reference(reference).SyncAttributes();
        void* const following = qmBlkRefGetAtt(reference, y == 5 ? u"FIT" : u"OWN");
        // Writing 5 changes nothing, so FIT still follows. Writing 7 gives OWN a second point of
        // its own, and then its first point stays behind as well when the definition moves by 30.
        qmPropPutFloat(following, 3517, y);
        qmDrwResolveBlocks(drawing, 0);
        Entity(fit).Move({0, 30});
        Reference(reference).SyncAttributes();
        ExpectNear(GetPoint(following, 3507), {5, y == 5 ? 35.0 : 5});
        ExpectNear(GetPoint(following, 3516), {45, y == 5 ? 35 : y});
    }
}

TEST_F(References, AttributesStayAsTheyAreWhenAMoveIsUndone) {
    void* const block = AddBlock(u"B");
    void* const first = AddAttDef(block, u"ONE", u"1", 0, 3);
    AddAttDef(block, u"TWO", u"2", 0, 12);
    void* const reference = Insert(model, block);
    Block().recording_undo = true;
    QmUndoStep step;
    step.edit = [](QmDbEntity& entity, bool back) { entity.Move({back ? -5.0 : 5.0, 0}); };
    // Keep has to come before the edit, as it holds the state that Undo returns to.
    step.Keep(Entity(reference));
    step.edit(Entity(reference), false);
    Block().RecordUndo(std::move(step));

    // Now the step remembers two attributes and the reference has one. Undo must not match them by
    // position, which would put TWO at (0, 3), the place of ONE.
    qmEntErase(first, 1);
    Reference(reference).SyncAttributes();
    EXPECT_TRUE(Block().Undo());
    ExpectNear(GetPoint(reference, 3532), {0, 0});
    void* const attribute = qmBlkRefGetFirstAtt(reference);
    ExpectNear(GetPoint(attribute, 3507), {0, 12});

    // Changed after the step was recorded, so Redo may move the reference but not bring back the
    // older value.
    qmPropPutFloat(attribute, 3510, 7);
    EXPECT_TRUE(Block().Redo());
    ExpectNear(GetPoint(reference, 3532), {5, 0});
    EXPECT_EQ(Get(attribute, 3510), 7);
}

TEST_F(References, AnAttributeThatIsPutBackFollowsAgain) {
    void* const block = AddBlock(u"B");
    void* const definition = AddAttDef(block, u"A", u"1", 0, 3);
    void* const reference = Insert(model, block);
    Block().recording_undo = true;
    // This step has no `edit`, so Undo and Redo exchange the kept state, including whether the
    // attribute has a place of its own.
    QmUndoStep step;
    step.Keep(Entity(reference));
    ASSERT_TRUE(Entity(reference).PutGrip(2, {5, 5}, 0, true));
    Block().RecordUndo(std::move(step));
    double y = 3;
    for (const bool is_back : {true, false}) {
        EXPECT_TRUE(is_back ? Block().Undo() : Block().Redo());
        Entity(definition).Move({0, 10});
        Reference(reference).SyncAttributes();
        // After Undo it follows its definition from 3 to 13. After Redo it is at (5, 5) again and
        // stays there, although the definition moves on to 23.
        ExpectNear(GetPoint(qmBlkRefGetFirstAtt(reference), 3507), is_back ? CGePoint(0, y += 10) : CGePoint(5, 5));
    }
}

TEST_F(References, AttributesStayInTheirPlacesWhenOneGoesWhileAMoveIsTried) {
    void* const block = AddBlock(u"B");
    void* const first = AddAttDef(block, u"ONE", u"1", 0, 3);
    AddAttDef(block, u"TWO", u"2", 0, 12);
    void* const reference = Insert(model, block);
    CDorvaView copy(View());
    // The preview takes back what the function does to the reference. Inside, ONE is erased and
    // resolved away, so the remembered places no longer fit the attributes one by one.
    QmPreview(Block()).Show(copy, Entity(reference), [&] {
        Entity(reference).Move({5, 0});
        qmEntErase(first, 1);
        qmDrwResolveBlocks(drawing, 0);
        return true;
    });
    ExpectNear(GetPoint(reference, 3532), {0, 0});
    ExpectNear(GetPoint(qmBlkRefGetFirstAtt(reference), 3507), {0, 12});
}

TEST_F(References, AttributesStandWhereTheBlockIsTurnedAndMirroredTo) {
    void* const block = AddBlock(u"B");
    AddAttDef(block, u"A", u"XXXX", 10, 2);
    // The place (10, 2) is scaled first and then turned: by -1 and 2 it becomes (-10, 4), and a
    // quarter turn makes that (-4, -10).
    const struct {
        double sx, sy, turn;
        CGePoint at;
    } cases[] = {{2, 3, 0, {20, 6}}, {2, 3, pi / 2, {-6, 20}}, {-1, 1, 0, {-10, 2}}, {-1, 2, pi / 2, {-4, -10}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.sx << " " << c.sy << " " << c.turn);
        void* const reference = Insert(model, block, 0, 0, 1, c.turn);
        Reference(reference).SetScale(c.sx, c.sy);
        QmGrip grip;
        ASSERT_TRUE(Entity(reference).GetGrip(2, grip));
        ExpectNear(grip.point, c.at);
        // The text runs on from there, as it can be read.
        const CGeRect box = Show(reference);
        // Turned back, the text is level again. The smaller x is its left edge, and it must be
        // where the text begins even if the block is mirrored.
        const CGePoint start = GeRotatedPoint({}, box.GetLowerLeft(), -c.turn),
                       end = GeRotatedPoint({}, box.GetUpperRight(), -c.turn);
        EXPECT_NEAR(std::min(start.x, end.x), GeRotatedPoint({}, c.at, -c.turn).x, 0.3);
        // What is dragged stays there.
        ASSERT_TRUE(Entity(reference).PutGrip(2, {7, 8}, 0, true));
        ASSERT_TRUE(Entity(reference).GetGrip(2, grip));
        ExpectNear(grip.point, {7, 8});
    }
}

TEST_F(References, AttributesAreNoMembersOfTheBlock) {
    void* const block = AddBlock(u"B");
    AddAttDef(block, u"A", u"x");
    void* const reference = Insert(model, block);
    qmBlockAddLine(model, 0, 0, 1, 1);
    void* const attribute = qmBlkRefGetFirstAtt(reference);
    // An attribute belongs to its reference. Calls that work on the members of a block must
    // therefore pass it over: selecting, changing the order and finding by key.
    qmBlockSelectEnt(model, attribute, 1);
    EXPECT_EQ(qmBlockGetFirstSel(model), nullptr);
    for (const auto move : {qmEntToTop, qmEntToBottom}) EXPECT_EQ(move(attribute), 0);
    EXPECT_EQ(qmEntToAbove(attribute, reference), 0);
    EXPECT_EQ(qmEntToAbove(reference, attribute), 0);
    qmPropPutInt(attribute, 3002, 77);
    EXPECT_EQ(qmBlockGetEntByKey(model, 77), nullptr);
    qmPropPutStr(attribute, 3505, u"a long value");
    // It can still be redrawn by its own handle, and the wider extents show that the new text was
    // used.
    EXPECT_EQ(qmDrwRegenViews(drawing, attribute), 1);
    EXPECT_GT(View().GetExtents().GetWidth(), 5);
    // Its handle dies with it, and no picture remembers it.
    qmPropPutStr(reference, 3531, u"none");
    qmPropPutHandle(reference, 3531, AddBlock(u"C"));
    EXPECT_EQ(qmPropGetInt(attribute, 3025), 0);
    qmDrwRegenViews(drawing, nullptr);
    // Just the line is left, as the attribute that reached beyond it is gone from the view too.
    EXPECT_EQ(View().GetExtents(), CGeRect(0, 0, 1, 1));
}

TEST_F(References, DefinitionsArePickedUnlessTheyAreInvisibleOrTheirLayerIsOff) {
    void* const hidden = qmDrwAddLayer(drawing, u"Hidden", u"red", nullptr, 0);
    qmPropPutBool(hidden, 1135, 0);
    qmPropPutHandle(AddAttDef(model, u"A", u"x"), 3013, hidden);
    qmPropPutInt(AddAttDef(model, u"PRICE", u"x"), 3501, AttInvisible);
    void* const part = AddAttDef(model, u"PART", u"x");
    qmDrwRegenViews(drawing, nullptr);
    // All three definitions stand at the origin inside the window, so only their visibility tells
    // them apart.
    EXPECT_EQ(View().PickInWindow({-9, -9, 9, 9}, false, false), std::vector{&Entity(part)});
}

TEST_F(References, AnUnboundOneAnswersNothing) {
    void* const reference = qmBlockAddBlockRefID(model, 12345, 1, 2, 3, 0);
    EXPECT_EQ(qmPropGetHandle(reference, 3531), nullptr);
    EXPECT_EQ(qmPropGetBool(reference, 3541), 0);
    EXPECT_EQ(Row(reference, 2), u"Undefined");
    EXPECT_EQ(qmEntExplode(reference, 0), 0);
    EXPECT_EQ(Entity(reference).GetPropCount(), 10);
    // Nothing is expected of the picture; drawing just has to cope without a block.
    Show(reference);
    // Resolving finds no block with this id and erases the reference, which 3026 then tells.
    EXPECT_EQ(qmDrwResolveBlocks(drawing, 0), 1);
    EXPECT_EQ(qmPropGetBool(reference, 3026), 1);
}

TEST_F(References, ADeletedBlockIsLetGo) {
    void* const layout = qmDrwAddViewPaper(drawing, u"L", 0, 0, 200, 100);
    void* const paper = qmPropGetHandle(layout, 1355);
    qmBlockAddLine(paper, 0, 0, 9, 9);
    void* const reference = Insert(model, paper);
    ASSERT_NE(reference, nullptr);
    // The paper goes with its layout, and the reference in the model must not keep pointing to it.
    // The views are drawn afterwards to prove that nothing still uses it.
    EXPECT_EQ(qmDrwDeleteObject(drawing, layout), 1);
    EXPECT_EQ(qmPropGetHandle(reference, 3531), nullptr);
    EXPECT_EQ(qmDrwRegenViews(drawing, nullptr), 1);
}

TEST_F(References, OldFilesKeptMore) {
    // The layout changes at 37, 41 and 54, and these versions lie on either side of each change.
    for (const int32_t version : {36, 40, 53, 62}) {
        SCOPED_TRACE(version);
        char memory[200] = {};
        CKwStream stream;
        stream.OpenMemory(memory, sizeof memory);
        const auto reals = [&](std::initializer_list<double> values) {
            for (const double value : values) stream.WriteFloat8("", value);
        };
        stream.WriteInt8("", 77);
        // NAN would spoil any value it got into, so this shows that the three numbers are skipped.
        if (version < 41) reals({NAN, NAN, NAN});
        reals({1, 2});
        if (version < 54) reals({3});
        reals({0.5, 4, 5});
        if (version < 54) reals({6});
        if (version >= 37) stream.WriteInt2("", 0);
        // Loading must read exactly as many bytes as were written, or whatever follows in a file
        // would be read from the wrong place.
        const uint64_t size = stream.GetBytesMoved();
        stream.OpenMemory(memory, sizeof memory);
        stream.file_version = version;
        auto* reference = static_cast<QmDbBlockRef*>(Block().New(EntBlockRef));
        ASSERT_TRUE(reference->LoadData(stream));
        EXPECT_EQ(stream.GetBytesMoved(), size);
        EXPECT_EQ(reference->block_id, 77u);
        const QmInsertion& value = reference->GetValue();
        EXPECT_EQ(value.point, CGePoint(1, 2));
        EXPECT_EQ(value.angle, 0.5);
        EXPECT_EQ(value.scale_x, 4);
        EXPECT_EQ(value.scale_y, 5);
        EXPECT_EQ(reference->z, version < 54 ? 3 : 0);
    }
}
