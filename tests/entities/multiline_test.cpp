// multiline_test.cpp: parallel lines along a chain of vertices.
#include "database/mline_style.h"
#include "tests/entities/scene.h"

#include <cmath>
#include <numbers>

struct Multilines : Scene {
    // The style that new lines of this drawing get, so flags set on it change how lines made later
    // are drawn.
    void* const style = qmDrwGetFirstObject(drawing, 8);

    void* Make(int32_t fit, bool closed, std::initializer_list<CGePoint> points) const {
        void* const line = qmBlockAddMline(model, fit, closed);
        for (const CGePoint& p : points) qmMlineAddVer(line, nullptr, p.x, p.y);
        return line;
    }
    /// Lines, arcs and joints that are drawn.
    size_t CountObjects(void* line) const {
        // Has to come first, since the count walks the view's list as this call leaves it. Lines
        // made earlier in a test do not add to the number, although they are still in the model.
        Show(line);
        size_t count = 0;
        View().list.ForEachGroup([&](const CDispGroup& group) {
            for (CDispObj* object = group.first; object; object = object->next) ++count;
        });
        return count;
    }
};

TEST_F(Multilines, RunOnTheSideThatTheyAreJustifiedTo) {
    void* const line = Make(0, false, {{0, 0}, {10, 0}});
    // The style is 2 wide about the vertices. With 3353 at 2 it is 4 wide, and 3352 then puts the
    // whole width below a line that runs to the right (0) or above it (2).
    ExpectNear(Show(line), {0, -1, 10, 1});
    EXPECT_EQ(qmPropPutInt(line, 3352, 0), 1);
    EXPECT_EQ(qmPropPutFloat(line, 3353, 2), 1);
    ExpectNear(Show(line), {0, -4, 10, 0});
    EXPECT_EQ(qmPropPutInt(line, 3352, 2), 1);
    ExpectNear(Show(line), {0, 0, 10, 4});
    EXPECT_EQ(qmPropPutInt(line, 3352, 3), 0);
    EXPECT_EQ(qmPropPutFloat(line, 3353, 0), 0);
    EXPECT_EQ(qmEntOffset(line, 1), 0);
    EXPECT_EQ(qmEntExplode(line, 0), 0);
}

TEST_F(Multilines, HaveCapsAndJointsAsTheStyleTells) {
    const auto line = [this](bool closed) { return Make(0, closed, {{0, 0}, {10, 0}, {10, 10}}); };
    EXPECT_EQ(CountObjects(line(false)), 2u);
    auto& looks = *static_cast<QmDbMlineStyle*>(KwFromHandle<QmDbTableRecord>(style, TagRecord));
    looks.SetFlag(MlsStartLine | MlsStartArc | MlsEndArc, true);
    // Two parallels, a line and an arc at the start, and an arc at the end: 2 + 2 + 1.
    EXPECT_EQ(CountObjects(line(false)), 5u);
    EXPECT_EQ(CountObjects(line(true)), 2u) << "no ends";
    // The arcs lie outside.
    ExpectNear(Show(Make(0, false, {{0, 0}, {10, 0}})), {-1, -1, 11, 1}, 0.01);
    // A joint is drawn where two segments meet. The open chain has one such corner, 5 + 1, and the
    // closed one has three, 2 + 3.
    looks.SetFlag(MlsShowJoints, true);
    EXPECT_EQ(CountObjects(line(false)), 6u);
    EXPECT_EQ(CountObjects(line(true)), 5u);
}

TEST_F(Multilines, VerticesWorkLikeThoseOfPolylines) {
    void* const line = Make(0, false, {{0, 0}, {10, 0}, {10, 10}});
    engine.RecordEvents();
    EXPECT_EQ(qmPropPutFloat(qmMlineGetFirstVer(line), 5021, 0.5), 1);
    EXPECT_EQ(engine.TakeEvents(), "");
    EXPECT_EQ(qmPropPutFloat(qmMlineGetLastVer(line), 5021, 0.25), 1);
    EXPECT_EQ(Get(qmMlineGetLastVer(line), 5021), 0.25) << "for the vertex that follows";
    EXPECT_EQ(qmMlineReverse(line), 1);
    // The value belongs to the segment that begins at a vertex. Reversed, that segment runs from
    // (10,0) to (0,0), so its value is found at index 1 and changes its sign to bend to the same
    // side.
    EXPECT_EQ(Get(qmMlineGetVer(line, 1), 5021), -0.5);
    EXPECT_EQ(GetPoint(qmMlineGetLastVer(line), 5001), CGePoint(0, 0));
    EXPECT_EQ(qmPropPutBool(line, 3355, 1), 1);
    // The three corners alone enclose 50; the arcs bulge outwards and add to it.
    EXPECT_GT(Get(line, 3358), 50);
    EXPECT_EQ(qmPropPutInt(line, 3356, 99), 0);
    EXPECT_EQ(qmPropPutInt(line, 3356, 5), 1);
    EXPECT_EQ(Get(qmMlineGetVer(line, 1), 5021), -0.5) << "kept for later";
    EXPECT_EQ(qmPropPutInt(line, 3356, 101), 1);
    EXPECT_EQ(Get(qmMlineGetVer(line, 1), 5021), 0);
    // Null is refused here, while qmPlineDeleteVer takes it to mean the whole chain.
    EXPECT_EQ(qmMlineDeleteVer(line, nullptr), 0);
    EXPECT_EQ(qmMlineDeleteVer(line, qmMlineGetVer(line, 2)), 1);
    EXPECT_EQ(qmMlineDeleteVer(line, qmMlineGetVer(line, 1)), 1);
    EXPECT_EQ(qmPropGetBool(line, 3355), 0) << "one vertex can't be closed";
    EXPECT_EQ(qmMlineDeleteVer(line, qmMlineGetVer(line, 0)), 0);
    EXPECT_EQ(qmPlineGetFirstVer(line), nullptr);
}

TEST_F(Multilines, UndoingAMoveKeepsWhatCameLater) {
    void* const line = Make(0, false, {{0, 0}, {10, 0}});
    Block().recording_undo = true;
    qmBlockSelectEnt(model, line, 1);
    qmBlockSelMove(model, 5, 0, 0, 0);
    // Comes after the recorded move. Undo has to take back the shift in x and leave this 7 alone,
    // so putting back the old point (10,0) as a whole would be wrong.
    qmPropPutFloat(qmMlineGetLastVer(line), 5002, 7);
    EXPECT_TRUE(Block().Undo());
    EXPECT_EQ(GetPoint(qmMlineGetLastVer(line), 5001), CGePoint(10, 7));
}

TEST_F(Multilines, KeepAStyleWhateverHappensToIt) {
    void* const own = qmDrwAddMlineStyle(drawing, u"Road");
    void* const line = Make(0, false, {{0, 0}, {10, 0}});
    EXPECT_EQ(qmPropPutHandle(line, 3351, own), 1);
    EXPECT_EQ(qmDrwDeleteObject(drawing, own), 0) << "in use";
    void* const other = qmCreateDrawing();
    // A clone in another drawing needs a style there. It gets one of the same name but with a
    // handle of its own, so deleting that drawing leaves the first one's style alone.
    void* const copy = qmBlockAddClone(qmDrwGetFirstObject(other, 5), line);
    EXPECT_EQ(std::u16string(qmPropGetStr(copy, 3351)), u"Road");
    EXPECT_NE(qmPropGetHandle(copy, 3351), own);
    qmDeleteDrawing(other);
    // A style can be given by its name too. This also releases Road, which is why the deletion
    // that was refused above succeeds at the end.
    EXPECT_EQ(qmPropPutStr(line, 3351, u"standard"), 1);
    EXPECT_EQ(qmPropGetHandle(line, 3351), style);
    EXPECT_EQ(qmDrwDeleteObject(drawing, own), 1);
}
