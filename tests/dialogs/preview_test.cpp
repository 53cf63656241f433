// preview_test.cpp: small pictures of drawings in dialogs.
#include "dialogs/preview.h"

#include "database/block_table.h"
#include "foundation/handle.h"
#include "platform/graphics/gdi.h"
#include "tests/window_scene.h"

namespace {

// Paints previews into a 41 by 41 bitmap in memory and reads them back along one row of pixels, so
// that a picture becomes a list of columns. A test shows a sample or a block, paints it into
// `item` and compares what Find gives. The middle pixel is 20, from which the expected columns
// follow.
class PreviewTest : public WindowScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    const HGDIOBJ bitmap = CreateCompatibleBitmap(nullptr, 41, 41);
    DRAWITEMSTRUCT item{.hDC = CreateCompatibleDC(nullptr), .rcItem = {0, 0, 41, 41}};

    PreviewTest() { SelectObject(item.hDC, bitmap); }
    // A bitmap cannot be deleted while a device context has it selected, so the context goes
    // first.
    ~PreviewTest() override {
        DeleteDC(item.hDC);
        DeleteObject(bitmap);
    }
    /// What is not background in a row of pixels, from the first to the last.
    std::string Find(int y, COLORREF color) const {
        std::string found;
        for (int x = 1; x < 40; ++x)
            if (GetPixel(item.hDC, x, y) == color) found += std::to_string(x) + ' ';
        return found;
    }
};

TEST_F(PreviewTest, CostsTheDrawingNothing) {
    plan.header.fore_model = RGB(0, 200, 0);
    plan.header.color = KwColorByBlock + 1;
    const uint64_t last_id = plan.last_id;
    engine.RecordEvents();
    const DgPreview preview(plan);
    int drawn = 0;
    const auto show = [&](double x) {
        preview.ShowSample(x, [&](QmDrawing&, QmDbBlock& space) {
            ++drawn;
            space.AddLine({x, -1}, {x, 1});
        });
        preview.PaintBox(item, {-1, -1, 1, 1});
    };
    for (const double x : {0.0, 0.0, 0.5}) show(x);
    EXPECT_EQ(drawn, 2) << "only what is new is drawn";
    // The box runs from -1 to 1 over the 41 pixels, so x = 0.5 lies at about 20 + 0.5 * 20 = 30.
    // No 20 in the list means that the line of the earlier sample is gone.
    EXPECT_EQ(Find(20, RGB(0, 200, 0)), "30 ") << "in the colours of the plan, but not in its current one";
    EXPECT_EQ(engine.TakeEvents(), "");
    EXPECT_EQ(plan.last_id, last_id);
    EXPECT_FALSE(plan.modified);
}

TEST_F(PreviewTest, ShowsBlocks) {
    qmDrwAddBlock(drawing, u"A", 20, 0);
    QmDbBlock* const block = plan.blocks->FindByName(u"A");
    ASSERT_TRUE(block);
    block->AddLine({0, -10}, {0, 10});
    block->AddLine({10, -10}, {10, 10});
    engine.RecordEvents();
    const DgPreview preview(plan);
    preview.ShowBlock(block);
    preview.Paint(item, 0.5);
    const COLORREF color = plan.header.fore_model;
    EXPECT_EQ(Find(20, color), "16 25 ");
    preview.Paint(item, 0.5, true);
    // The base point at x = 20 now counts towards the size. The lines, 10 units apart, lie at 11
    // and 20, so the base is near 31, with the sides of its square at 28 and 34.
    EXPECT_EQ(Find(20, color), "11 20 28 34 ") << "with a square around the base point";
    EXPECT_EQ(engine.TakeEvents(), "");

    block->AddLine({5, -10}, {5, 10});
    preview.ShowBlock(block);
    preview.Paint(item, 0.5);
    EXPECT_EQ(Find(20, color), "16 20 25 ");
    preview.ShowBlock(nullptr);
    preview.Paint(item);
    EXPECT_EQ(Find(20, color), "");
}

}  // namespace
