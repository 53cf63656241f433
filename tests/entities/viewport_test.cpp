// viewport_test.cpp: windows of a layout through which the model is seen.
#include "entities/viewport.h"
#include "foundation/stream.h"
#include "tests/entities/scene.h"

#include <numbers>

using std::numbers::pi;

namespace {

struct Viewports : Scene {
    void* const layout = qmDrwAddViewPaper(drawing, u"L1", 0, 0, 297, 210);
    void* const paper = qmPropGetHandle(layout, 1355);

    void* Add(double x, double y, double width, double height, double cx = 0, double cy = 0, double scale = 1,
              double twist = 0) const {
        return qmBlockAddViewport(paper, x, y, width, height, cx, cy, scale, twist);
    }
    static QmDbViewport& Viewport(void* handle) { return static_cast<QmDbViewport&>(Entity(handle)); }
    static CGeRect GetFrame(void* handle) { return Viewport(handle).GetValue().frame; }
};

}  // namespace

TEST_F(Viewports, StandOnlyOnPaper) {
    EXPECT_EQ(qmBlockAddViewport(model, 0, 0, 10, 10, 0, 0, 1, 0), nullptr);
    void* const viewport = Add(0, 0, 20, 10, 100, 50, 2, 0);
    EXPECT_EQ(Get(viewport, 3709), 100);
    EXPECT_EQ(Get(viewport, 3711), 2);
    EXPECT_EQ(qmPropPutFloat(viewport, 3703, 5), 1);
    EXPECT_EQ(Get(viewport, 3703), 5);
    EXPECT_EQ(Get(viewport, 3707), 20);
    EXPECT_EQ(qmPropPutFloat(viewport, 3711, 3), 0) << "hosts have a function for it";
    EXPECT_EQ(qmBlockAddClone(model, viewport), nullptr);
    EXPECT_NE(qmBlockAddClone(paper, viewport), nullptr);
}

TEST_F(Viewports, ShowAPartOfTheModel) {
    void* const viewport = Add(0, 0, 20, 10, 100, 50, 2, 0);
    ExpectNear(Viewport(viewport).GetModelBox(), {80, 40, 120, 60});
    EXPECT_EQ(qmVportSetView(viewport, 100, 50, -1, pi / 2), 1);
    ExpectNear(Viewport(viewport).GetModelBox(), {90, 30, 110, 70});
    // The view of the model is 120 by 120.
    void* const fitting = Add(0, 0, 20, 10, 7, 7, 0, 1);
    ExpectNear(GetPoint(fitting, 3709), {50, 50});
    EXPECT_NEAR(Get(fitting, 3711), 12 * 1.02, 1e-9);
}

TEST_F(Viewports, EditsKeepTheFrameUpright) {
    const struct {
        const char* name;
        void (*edit)(QmDbViewport&);
        CGeRect frame;
    } cases[] = {
        {"left", [](auto& v) { v.SetLeft(5); }, {5, 0, 25, 10}},
        {"right", [](auto& v) { v.SetRight(5); }, {0, 0, 5, 10}},
        {"right beyond the left", [](auto& v) { v.SetRight(-5); }, {-5, 0, 0, 10}},
        {"no width", [](auto& v) { v.SetWidth(0); }, {0, 0, 20, 10}},
        {"moved",
         [](auto& v) {
             v.Move({1, 2});
         },
         {1, 2, 21, 12}},
        {"turned",
         [](auto& v) {
             v.Rotate({0, 0}, pi / 2);
         },
         {-15, 5, 5, 15}},
        {"mirrored by its scale",
         [](auto& v) {
             v.Scale({0, 0}, -2, 1);
         },
         {-40, 0, 0, 10}},
        {"scaled to nothing",
         [](auto& v) {
             v.Scale({0, 0}, 0, 1);
         },
         {0, 0, 20, 10}},
        {"a corner past the others",
         [](auto& v) {
             v.PutGrip(1, {30, 20}, 0, true);
         },
         {20, 10, 30, 20}},
        {"by its middle",
         [](auto& v) {
             v.PutGrip(0, {0, 0}, 0, true);
         },
         {-10, -5, 10, 5}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        void* const viewport = Add(0, 0, 20, 10, 100, 50, 2, 0);
        c.edit(Viewport(viewport));
        ExpectNear(GetFrame(viewport), c.frame);
        ExpectNear(GetPoint(viewport, 3709), {100, 50});
    }
}

TEST_F(Viewports, KnowTheirFrozenLayers) {
    void* const viewport = Add(0, 0, 20, 10);
    void *const a = qmDrwAddLayer(drawing, u"A", u"red", nullptr, 0), *const b = qmDrwAddLayer(drawing, u"B", u"red",
                                                                                               nullptr, 0);
    for (void* layer : {a, b, a}) EXPECT_EQ(qmVportFrolAdd(viewport, layer), 1);
    EXPECT_EQ(qmPropGetInt(viewport, 3714), 2);
    EXPECT_EQ(qmVportFrolGet(viewport, 1), b);
    EXPECT_EQ(qmVportFrolGet(viewport, 2), nullptr);
    EXPECT_EQ(qmVportFrolGet(viewport, -1), nullptr);
    // One that is deleted is forgotten.
    EXPECT_EQ(qmDrwDeleteObject(drawing, a), 1);
    EXPECT_EQ(qmVportFrolGet(viewport, 0), b);
    EXPECT_EQ(qmVportFrolGet(viewport, 1), nullptr);
    EXPECT_EQ(qmVportIsFrol(viewport, b), 1);
    EXPECT_EQ(qmVportFrolClear(viewport), 1);
    EXPECT_EQ(qmVportIsFrol(viewport, b), 0);
    EXPECT_EQ(qmVportFrolAdd(qmBlockAddLine(paper, 0, 0, 1, 1), b), 0);
}

TEST_F(Viewports, OldFilesKeptAWindowOfTheModel) {
    const struct {
        int32_t version;
        std::vector<double> view;
        CGePoint center;
        double scale;
    } cases[] = {
        {31, {20, 10, 20}, {20, 10}, 2}, {40, {0, 0, 40, 20}, {20, 10}, 2}, {53, {0, 5, 40, 5}, {20, 5}, 1},
        {62, {20, 10, 2}, {20, 10}, 2},  {62, {20, 10, -2}, {20, 10}, 1},   {62, {20, 10, NAN}, {20, 10}, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        char memory[200] = {};
        CKwStream stream;
        stream.OpenMemory(memory, sizeof memory);
        const double frame[] = {20, 0, 0, 10};
        for (const double value : frame) stream.WriteFloat8("", value);
        if (c.version < 54) stream.WriteInt8("", 5);
        for (const double value : c.view) stream.WriteRaw(&value, sizeof value);
        stream.WriteFloat8("", 0.5);
        stream.WriteInt4("", 1);
        stream.WriteInt8("", 99);
        const uint64_t size = stream.GetBytesMoved();
        stream.OpenMemory(memory, sizeof memory);
        stream.file_version = c.version;
        QmDbViewport viewport(static_cast<QmDbBlock*>(KwFromHandle<QmDbTableRecord>(paper, TagRecord)), 1);
        ASSERT_TRUE(viewport.LoadData(stream));
        EXPECT_EQ(stream.GetBytesMoved(), size);
        ExpectNear(viewport.GetValue().frame, {0, 0, 20, 10});
        ExpectNear(viewport.GetValue().center, c.center);
        EXPECT_EQ(viewport.GetValue().scale, c.scale);
        EXPECT_EQ(viewport.GetValue().angle, 0.5);
    }
}

/// Handles in the model move what a viewport shows.
TEST_F(Viewports, AreEditedInPlace) {
    QmDbBlock& space = Block();
    void* const handle = Add(0, 0, 20, 10, 100, 50, 2, 0);
    QmDbViewport& viewport = Viewport(handle);
    EXPECT_EQ(viewport.block->FindViewportAt({5, 5}), &viewport);
    EXPECT_EQ(viewport.block->FindViewportAt({0, 5}), nullptr);
    for (int i = 0; i < 2; ++i) space.ActivateViewport(true, &viewport);
    ASSERT_EQ(space.active_viewports.size(), 1u);
    int32_t active = 0;
    EXPECT_TRUE(viewport.QueryState(1, active) && active);

    EXPECT_EQ(space.FindActVportAt({80, 50}), nullptr) << "on its edge";
    QmActVport& entry = *space.FindActVportAt({81, 50});
    CGePoint point(100.5, 50.5);
    EXPECT_FALSE(space.HitActVportHandle(point, true, 0.4));
    EXPECT_FALSE(space.DragActVportHandle(point, entry));
    EXPECT_TRUE(space.HitActVportHandle(point, true, 0.5));
    EXPECT_EQ(point, CGePoint(100, 50));
    EXPECT_EQ(space.GetHotActVport(), &entry);
    EXPECT_TRUE(space.DragActVportHandle({90, 40}, entry));
    ExpectNear(GetPoint(handle, 3709), {90, 40});

    entry.hot = 1;
    EXPECT_TRUE(space.DragActVportHandle({90, 60}, entry));
    EXPECT_NEAR(Get(handle, 3712), 3 * pi / 2, 1e-9);
    ExpectNear(entry.handles[1], {90, 50});
    ExpectNear(entry.handles[2], {100, 20});

    entry.hot = 2;
    EXPECT_TRUE(space.DragActVportHandle({110, 0}, entry));
    EXPECT_NEAR(Get(handle, 3711), 4, 1e-9);
    viewport.SetFixedScale(true);
    EXPECT_TRUE(space.DragActVportHandle({111, 0}, entry));
    EXPECT_NEAR(Get(handle, 3711), 4, 1e-9);
    ExpectNear(GetPoint(handle, 3709), {91, 40});
    // The host changes it, too.
    qmVportSetView(handle, 0, 0, 1, 0);
    ExpectNear(entry.handles[0], {0, 0});

    // And what is undone, or was only shown.
    const std::unique_ptr<QmEntValue> before = viewport.TakeValue();
    qmEntScale(handle, 0, 0, 3);
    const CGePoint scaled = entry.handles[2];
    viewport.SwapValue(*before);
    EXPECT_NE(entry.handles[2], scaled);
    viewport.SwapValue(*before);
    EXPECT_EQ(entry.handles[2], scaled);

    // It goes with its viewport, and with the layout of that.
    qmEntErase(handle, 1);
    qmBlockPurge(paper);
    EXPECT_TRUE(space.active_viewports.empty());
    space.ActivateViewport(true, &Viewport(Add(0, 0, 20, 10)));
    EXPECT_TRUE(qmDrwDeleteObject(drawing, layout));
    EXPECT_TRUE(space.active_viewports.empty());
}
