/*
 * Checks the views of a real drawing, mostly through the calls that hosts use, and looks at the
 * records behind the handles to see what came of it. Each test starts with a new drawing that has
 * one model view. Entities have to be drawn by a regeneration before picking by point or rectangle
 * can find them, so tests add, regenerate and then ask. The rectangle search leaves its results in
 * a list that outlives the call and is read by index. Further tests cover names, paper, saved
 * records and the grips of selected entities.
 */
#include "tests/engine.h"

#include "api/arguments.h"
#include "database/block_table.h"
#include "database/layer.h"
#include "database/view.h"
#include "foundation/errors.h"
#include "foundation/stream.h"

#include <cmath>
#include <limits>

namespace {

std::string Text(const CGeRect& box) {
    char text[100];
    std::snprintf(text, sizeof text, "%.6g %.6g %.6g %.6g", box.xmin, box.ymin, box.xmax, box.ymax);
    return text;
}

struct Views : testing::Test {
    TestEngine engine;
    // Made after the engine and deleted in the destructor, while the engine is still there. The
    // model block and the view are looked up in it, so they follow.
    void* drawing = qmCreateDrawing();
    void* model = qmDrwGetFirstObject(drawing, 5);
    void* view = qmDrwGetFirstObject(drawing, 7);
    ~Views() override { qmDeleteDrawing(drawing); }

    // Goes through the handle without a check, so it is meant for handles that are known to be
    // views.
    static QmDbView& Record(void* handle) { return *AsRecord<QmDbView>(handle, TableView); }
    QmDbView& View() const { return Record(view); }
    QmDbViewTable& Table() const { return *AsDrawing(drawing)->views; }
    std::string Shown() const { return Text(View().GetShownBox()); }
};

TEST_F(Views, HostsChooseWhatIsShown) {
    EXPECT_EQ(Shown(), "-10 -10 110 110");
    // Takes the middle and the size: (50, 25) with 100 x 50 gives 0 to 100 and 0 to 50.
    EXPECT_EQ(qmViewSetRect(view, 50, 25, 100, 50), 1);
    EXPECT_EQ(Shown(), "0 0 100 50");
    // A width of 0 moves the middle only. The old 100 x 50 around (10, 20) gives -40 to 60 and -5
    // to 45, and the height of 3 is not used.
    EXPECT_EQ(qmViewSetRect(view, 10, 20, 0, 3), 1);
    EXPECT_EQ(Shown(), "-40 -5 60 45") << "without a width the size stays";
    // Takes two corners in either order and sorts them.
    EXPECT_EQ(qmViewSetRect2(view, 10, 20, -5, 3), 1);
    EXPECT_EQ(Shown(), "-5 3 10 20");

    void* layer = qmDrwGetFirstObject(drawing, 1);
    for (void* wrong : {layer, drawing, model, static_cast<void*>(nullptr)}) {
        EXPECT_EQ(qmViewSetRect(wrong, 0, 0, 1, 1), 0);
        EXPECT_EQ(qmViewSetLimits(wrong, 0, 0, 1, 1), 0);
        EXPECT_EQ(qmViewRegen(wrong, nullptr), 0);
        EXPECT_EQ(qmViewGetEntByPoint(wrong, 0, 0, 1), nullptr);
        EXPECT_EQ(qmViewDrawLine(wrong, 0, 0, 1, 1), 0);
    }
    EXPECT_EQ(qmViewRegen(view, layer), 0) << "not an entity";
    EXPECT_EQ(qmViewDrawLine(view, 0, 0, 1, 1), 1) << "nothing to draw on";
}

TEST_F(Views, StandAnyNumber) {
    qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    View().SetPixelSize(100, 100);
    const double infinity = std::numeric_limits<double>::infinity(), nan = std::numeric_limits<double>::quiet_NaN();
    for (const double value : {0.0, -1.0, 1e-300, 1e90, -1e90, 1.7e308, -1.7e308, infinity, -infinity, nan}) {
        // Magnitudes from 1e100 on are refused, and so is NaN, for which the comparison is false.
        // Tiny, zero and negative values are accepted.
        const bool good = std::fabs(value) < 1e100;
        EXPECT_EQ(qmViewSetRect(view, value, 0, value, value), good) << value;
        EXPECT_EQ(qmViewSetRect2(view, -value, value, value, 3), good) << value;
        EXPECT_EQ(qmViewSetLimits(view, value, -value, 2, value), good) << value;
        EXPECT_EQ(qmViewSetGrid(view, value, value, value, value), good) << value;
        // Whatever limits were accepted are switched on, so the zooms below have to work with
        // limits that are empty, reversed or huge.
        View().SetHasLimits(true);
        View().UpdateTransform();
        View().Zoom(value, nullptr);
        View().ZoomBox(CGeRect(value, value, 1, 2));
        EXPECT_GT(View().units_per_pixel, 0) << value;
        qmViewGetEntByPoint(view, value, value, value);
        qmViewGetEntsByRect(view, value, 0, 1, value, 1, -1);
        std::vector<char> picture(100000);
        for (const double x : {0.0, value}) {
            // Without a buffer the call tells the size that is needed. The picture is made in a
            // second call, and only if it fits into the 100000 bytes.
            const int32_t size = qmViewRasterizeMem(view, nullptr, x, x, x + 20, x + 20, 1);
            if (0 < size && size < 100000) qmViewRasterizeMem(view, picture.data(), x, x, x + 20, x + 20, 1);
        }
    }
}

TEST_F(Views, TheTopmostEntityIsPicked) {
    void* below = qmBlockAddLine(model, 10, 10, 60, 10);
    void* above = qmBlockAddLine(model, 10, 10, 60, 10);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(qmViewGetEntByPoint(view, 30, 10, 1), above);
    // 2 away from the lines with a reach of 1.
    EXPECT_EQ(qmViewGetEntByPoint(view, 30, 12, 1), nullptr);
    auto* locked = AsRecord<QmDbLayer>(qmDrwAddLayer(drawing, u"Locked", u"red", nullptr, 25), TableLayer);
    locked->SetLocked(true);
    // Entities on a locked layer are passed over, so the pick falls through to the line below, and
    // to nothing once that is locked too.
    AsEntity(above)->SetLayer(locked);
    EXPECT_EQ(qmViewGetEntByPoint(view, 30, 10, 1), below);
    AsEntity(below)->SetLayer(locked);
    EXPECT_EQ(qmViewGetEntByPoint(view, 30, 10, 1), nullptr);
}

TEST_F(Views, ARectangleFindsEntitiesInDrawingOrder) {
    void* lines[3];
    // The lines begin at x = 10, 11 and 12. A rectangle that ends at x = 11 therefore touches the
    // first two and misses the third.
    for (int i = 0; i < 3; ++i) lines[i] = qmBlockAddLine(model, 10 + i, 10, 60, 10 + i);
    qmDrwRegenViews(drawing, nullptr);
    struct Case {
        const char* name;
        double x1, y1, x2, y2;
        int32_t crossing, most, found;
    };
    // A negative limit means no limit, while 0 finds nothing. Four zeros stand for everything
    // visible instead of an empty rectangle.
    const Case cases[] = {
        {"all inside", 0, 0, 100, 100, 0, -1, 3},         {"corners the other way round", 100, 100, 0, 0, 0, -1, 3},
        {"any negative limit", 0, 0, 100, 100, 0, -7, 3}, {"only as many as wanted", 0, 0, 100, 100, 0, 2, 2},
        {"none wanted", 0, 0, 100, 100, 0, 0, 0},         {"two cross", 0, 0, 11, 100, 1, -1, 2},
        {"but none is inside", 0, 0, 11, 100, 0, -1, 0},  {"everything visible", 0, 0, 0, 0, 0, -1, 3},
    };
    for (const Case& one : cases) {
        EXPECT_EQ(qmViewGetEntsByRect(view, one.x1, one.y1, one.x2, one.y2, one.crossing, one.most), one.found)
            << one.name;
        for (int i = 0; i < one.found; ++i) EXPECT_EQ(qmViewGetEntity(i), lines[i]) << one.name;
        // One past the last result gives null, which is how a caller can find the end.
        EXPECT_EQ(qmViewGetEntity(one.found), nullptr) << one.name;
    }
    EXPECT_EQ(qmViewGetEntity(-2), nullptr);
    EXPECT_NE(qmViewGetEntity(0), nullptr) << "only -1 forgets the list";
    qmViewGetEntity(-1);
    EXPECT_EQ(qmViewGetEntity(0), nullptr);

    EXPECT_EQ(qmViewGetEntsByRect(view, 0, 0, 100, 100, 0, -1), 3);
    // The list does not hand out entities that have been deleted since the search.
    qmBlockClear(model, nullptr);
    EXPECT_EQ(qmViewGetEntity(0), nullptr) << "it is deleted";
    EXPECT_EQ(qmViewGetEntsByRect(view, 0, 0, 100, 100, 0, -1), 0);
}

TEST_F(Views, ARectangleLargerThanAllPicturesFindsCurves) {
    void* const arc = qmBlockAddEllipse(model, 0, 0, 1e60, 1e60, 0, 0, 3);
    qmDrwRegenViews(drawing, nullptr);
    EXPECT_EQ(qmViewGetEntsByRect(view, 0, 0, 1e60, 1e60, 1, -1), 1);
    EXPECT_EQ(qmViewGetEntity(0), arc);
    // The far corner is about 9.9e59 from the centre, less than the radius of 1e60, so the whole
    // rectangle lies inside the curve without touching it.
    EXPECT_EQ(qmViewGetEntsByRect(view, 0, 0, 7e59, 7e59, 1, -1), 0) << "it passes by";
}

TEST_F(Views, NamesAreFoundForThem) {
    EXPECT_TRUE(View().fixed);
    EXPECT_EQ(View().GetName(), u"");
    // Numbering goes on from the views there are. A lone "*" asks for a hidden name with the next
    // number, and names that differ only in case count as the same, so "MODEL2" is refused.
    EXPECT_EQ(Table().AddView({}, nullptr)->GetName(), u"Model2");
    EXPECT_EQ(Table().AddView(u"*", nullptr)->GetName(), u"*Model3");
    EXPECT_TRUE(Table().AddView(u"*", nullptr)->IsHiddenName());
    EXPECT_EQ(Table().AddView(u"MODEL2", nullptr), nullptr);
    for (const char16_t* name : {u"Layout1", u"Layout2", u"Layout3"})
        EXPECT_EQ(Record(qmDrwAddViewPaper(drawing, u"", 5, 0, 0, 0)).GetName(), name);
    EXPECT_EQ(Table().GetFirst(), &View()) << "sorted by name, but the first stays first";
}

TEST_F(Views, ModelAndPaperKeepApart) {
    void* layout = qmDrwAddViewPaper(drawing, u"Sheet", 5, 1, 0, 0);
    QmDbBlock *paper = Record(layout).block, *space = View().block;
    EXPECT_EQ(Text(Record(layout).view_box), "0 0 297 210");
    // A model view can't take a paper block, nor a layout the model's. The refusal leaves the
    // block as it was and tells why in LastErrorCode.
    EXPECT_FALSE(View().SetBlock(paper, true));
    EXPECT_EQ(LastErrorCode, ErrPaperBlock);
    EXPECT_FALSE(Record(layout).SetBlock(space, true));
    EXPECT_EQ(LastErrorCode, ErrModelBlock);
    EXPECT_EQ(View().block, space);

    // A box without a size is replaced on regeneration: by 0 to 100 when there is nothing to see,
    // otherwise by the extents of what is drawn.
    View().SetViewBox(CGeRect(5, 5, 5, 5));
    View().RegenAll();
    EXPECT_EQ(Shown(), "0 0 100 100") << "there is nothing to see";
    qmBlockAddLine(model, 10, 10, 60, 20);
    View().SetViewBox(CGeRect(5, 5, 5, 5));
    View().RegenAll();
    EXPECT_EQ(Shown(), "10 10 60 20");
}

TEST_F(Views, LookAtEverything) {
    View().SetPixelSize(100, 100);
    qmBlockAddPoint(model, 500, 500);
    View().RegenAll();
    View().ZoomExtents(false);
    // The size stays 120 and its middle moves to the point: 500 - 60 = 440.
    EXPECT_EQ(Shown(), "440 440 560 560") << "one point is no reason to change the size";
    void* line = qmBlockAddLine(model, 400, 500, 600, 500);
    View().RegenAll();
    View().ZoomExtents(false);
    // The line is 200 wide and gets 1 more on either side. The picture is square, so the height is
    // 202 as well, centred on 500.
    EXPECT_EQ(Shown(), "399 399 601 601");
    EXPECT_FALSE(View().ZoomSelection());
    qmBlockSelectEnt(model, line, 1);
    EXPECT_TRUE(View().ZoomSelection());
    // A selection gets more room: 1.5 times its width of 200 makes 300. Without a selection the
    // call fails and changes nothing.
    EXPECT_EQ(Shown(), "350 350 650 650");
}

TEST_F(Views, PaperSizesBelongToTheirLayout) {
    void* layout = qmDrwAddViewPaper(drawing, u"Sheet", 5, 0, 0, 0);
    const auto set = [&](int32_t code, int32_t landscape, double width, double height) {
        const int32_t done = qmViewSetPaperSize(layout, code, landscape, width, height);
        return done ? Text(ViewGetPaperBox(*Record(layout).page)) : "refused";
    };
    EXPECT_EQ(set(4, 1, 0, 0), "0 0 420 297");
    EXPECT_EQ(Text(Record(layout).view_box), "0 0 420 297") << "the whole sheet is shown";
    // -1 keeps the paper and just turns it. An unknown code does the same, so each expected box
    // depends on the call before.
    EXPECT_EQ(set(-1, 0, 0, 0), "0 0 297 420");
    EXPECT_EQ(set(99, 1, 0, 0), "0 0 420 297") << "there is no such paper";
    // Code 0 takes the size given. It must not be 0, or the call is refused.
    EXPECT_EQ(set(0, 0, 500, 100), "0 0 500 100");
    EXPECT_EQ(set(0, 0, 0, 100), "refused");
    // The limits of a layout are its paper. Those given by the host have no effect, and a new
    // paper size brings new limits.
    qmViewSetLimits(layout, 0, 0, 1, 1);
    EXPECT_EQ(Text(Record(layout).limits), "0 0 500 100");
    set(5, 0, 0, 0);
    EXPECT_EQ(Text(Record(layout).limits), "0 0 210 297");
}

/// What one view has saved, as another one reads it.
void Copy(const QmDbView& from, QmDbView& to) {
    // Declared before both streams, because they work on its memory.
    std::vector<char> block(100000);
    CKwStream out;
    out.OpenMemory(block.data(), block.size());
    EXPECT_TRUE(from.SaveRecord(out));
    // Writing is finished before the same memory is opened for reading.
    out.Close();
    CKwStream in;
    in.OpenMemory(block.data(), block.size());
    EXPECT_TRUE(to.LoadRecord(in));
}

TEST_F(Views, RecordsKeepTheirSettings) {
    qmDrwAddViewPaper(drawing, u"Sheet", 3, 1, 0, 0);
    // The model block comes first in the table, so the next one is the block of the new layout.
    QmDbView& layout = *Table().FindByBlock(static_cast<QmDbBlock*>(AsDrawing(drawing)->blocks->GetFirst()->GetNext()));
    ASSERT_TRUE(layout.IsLayout());
    layout.SetLimits({}, {1, 1});
    layout.page->print.scale = 0.01;
    layout.polar.SetIncrementType(3);
    layout.polar.AddAngle(1);
    layout.SetBoldStepX(7);
    QmDbView& copy = *Table().NewForLoad();
    Copy(layout, copy);
    // The limits of 1 x 1 set above are not taken over: sheet 3 laid across gives 594 x 420.
    EXPECT_EQ(Text(copy.limits), "0 0 594 420") << "limits of the paper that was read";
    // Worked out from the scale that was read: 1 / 0.01 = 100.
    EXPECT_EQ(copy.page->print.drawing_length, 100);
    // The added angle is read back as well, but added angles are not switched on, so there are 16
    // and not 17.
    EXPECT_EQ(copy.polar.GetAngles().size(), 16u) << "at 22.5 degrees";
    EXPECT_EQ(copy.polar.GetAngle(0), 1);
    EXPECT_EQ(copy.bold_step_x, 7);

    // Values that can't be used are replaced on loading: a scale of 0 by 1, and paper without a
    // width by an A4 sheet that is still landscape.
    layout.page->print.scale = 0;
    layout.page->paper.width = 0;
    Copy(layout, copy);
    EXPECT_EQ(copy.page->print.scale, 1);
    EXPECT_EQ(Text(ViewGetPaperBox(*copy.page)), "0 0 297 210");
}

TEST_F(Views, OnlyGripsThatLieOnEachOtherAreDraggedTogether) {
    void* const dense = qmBlockAddPolyline(model, 0, 0, 0);
    // Vertices lie 0.3 apart, so several are within reach of the click. Vertex 2, at 10 + 2 * 0.3
    // = 10.6, coincides with the start of the line, and just these two grips are taken.
    for (int i = 0; i < 10; ++i) qmPlineAddVer(dense, nullptr, 10 + i * 0.3, 10);
    void* const line = qmBlockAddLine(model, 10.6, 10, 60, 10);
    for (void* const entity : {dense, line}) qmBlockSelectEnt(model, entity, 1);
    View().units_per_pixel = 0.1;
    engine.RecordEvents();
    ASSERT_NE(View().HitGrips({10.65, 10.1}, 1), nullptr);
    EXPECT_EQ(engine.TakeEvents(), "GripSelect 2 10.6 10; GripSelect 0 10.6 10");
    // The click that takes them has been drawn to a grip before.
    CGePoint click(10.65, 10.1);
    EXPECT_TRUE(View().SnapToGrip(click, nullptr, 1));
    EXPECT_EQ(click, CGePoint(10.6, 10));
}

TEST_F(Views, HostsMayUnselectWhatTheyPick) {
    void* line = qmBlockAddLine(model, 10, 10, 60, 10);
    qmBlockSelectEnt(model, line, 1);
    CGePoint point(10.5, 10.5);
    EXPECT_TRUE(View().SnapToGrip(point, nullptr, 1));
    EXPECT_EQ(point, CGePoint(10, 10));
    // The grip that was just found is now given as the second argument, and there is nothing left
    // to snap to.
    EXPECT_FALSE(View().SnapToGrip(point, &point, 1));

    engine.RecordEvents();
    ASSERT_NE(View().HitGrips({10, 10}, 1), nullptr);
    EXPECT_EQ(engine.TakeEvents(), "GripSelect 0 10 10");
    // Unselecting removes the grips while HitGrips is still reporting them. It has to notice that
    // and return null instead of a grip that is gone.
    engine.during = [&](const FiredEvent& event) {
        if (event.what.starts_with("GripSelect")) qmBlockUnselect(model);
    };
    EXPECT_EQ(View().HitGrips({35, 10}, 30), nullptr);
}

}  // namespace
